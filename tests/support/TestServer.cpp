/*
 * Serves HTTP from inside the frame loop, with sockets that don't block and no thread of its own.
 * In each frame's input phase Step accepts clients, gathers their bytes and lets Read parse a
 * request once it is complete; Read calls the handler and leaves the answer in the connection,
 * from where Step sends it when its time has come. Nothing moves unless frames run, so a test that
 * waits for an answer must go through Wait or WaitFor, or run frames itself.
 */
#include "support/TestServer.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <stdexcept>

#include "engine/base/Clock.h"
#include "engine/base/Frame.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

using namespace engine;

// Owns its socket: erasing a connection from the list closes it. `in` may hold part of a request
// or more than one, `out` what is still to be sent.
struct TestServer::Connection {
    explicit Connection(int socket) : socket(socket) {}
    Connection(const Connection&) = delete;
    ~Connection() { close(socket); }

    int socket;
    std::string in, out;
    double sendAt = 0;
    bool isAnswered = false, endsThen = false;
};

TestServer::TestServer(Handler handler) : handler_(std::move(handler)) {
    // Keeps a proxy set in the environment from catching requests to this server.
    setenv("no_proxy", "127.0.0.1", 1);
    socket_ = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    // The port is left at 0, so the system picks a free one, and getsockname below tells which.
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {.s_addr = htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    auto* generic = reinterpret_cast<sockaddr*>(&address);
    if (bind(socket_, generic, size) != 0 || listen(socket_, 64) != 0 || getsockname(socket_, generic, &size) != 0)
        throw std::runtime_error("no port for the test server");
    port_ = ntohs(address.sin_port);
    frame_ = Frame::On(Frame::Phase::Input).Subscribe([this] { Step(); });
}

TestServer::~TestServer() { close(socket_); }

std::string TestServer::Url(const std::string& path) const { return Concat("http://127.0.0.1:", port_, path); }

bool TestServer::Wait(WebRequest& request) {
    request.Send();
    return WaitFor([&] { return request.IsDone(); });
}

bool TestServer::WaitFor(const std::function<bool()>& condition) {
    // Real time limits the wait, however fast frame time runs. The condition is asked once more
    // after the loop, so one that comes true in the last frame still counts.
    const double end = Clock::Steady() + 10;
    while (!condition() && Clock::Steady() < end) Frame::Run();
    return condition();
}

void TestServer::Step() {
    for (int client; (client = accept4(socket_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC)) >= 0;)
        connections_.push_back(std::make_unique<Connection>(client));
    std::erase_if(connections_, [this](const auto& each) {
        Connection& connection = *each;
        char buffer[65536];
        ssize_t count = 0;
        while ((count = recv(connection.socket, buffer, sizeof buffer, 0)) > 0)
            connection.in.append(buffer, size_t(count));
        // 0 means that the client has closed, and the connection goes even if an answer is
        // pending. With nothing to read for now, recv gives -1 and the work goes on.
        if (count == 0) return true;
        // `isAnswered` stays set until the answer is out, so the handler runs once for a request,
        // however many frames its delay or sending takes.
        if (!connection.isAnswered && !Read(connection)) return false;
        if (Frame::Now() < connection.sendAt) return false;
        while (!connection.out.empty() &&
               (count = send(connection.socket, connection.out.data(), connection.out.size(), MSG_NOSIGNAL)) > 0)
            connection.out.erase(0, size_t(count));
        // The socket took only a part; the rest follows in the next frame.
        if (!connection.out.empty()) return false;
        connection.isAnswered = false;  // ready for the next one
        return connection.endsThen;
    });
}

// Answers when a whole request has arrived.
bool TestServer::Read(Connection& connection) {
    const size_t end = connection.in.find("\r\n\r\n");
    if (end == std::string::npos) return false;
    const auto lines = Split(connection.in.substr(0, end), "\r\n");
    Request request;
    for (size_t i = 1; i < lines.size(); i++) {
        const size_t colon = lines[i].find(':');
        request.headers[lines[i].substr(0, colon)] = Trimmed(lines[i].substr(colon + 1));
    }
    const size_t length = size_t(ParseInt(request.headers["Content-Length"]).value_or(0));
    // The body isn't complete yet. Nothing has been removed from `in`, so the next frame parses
    // the headers again.
    if (connection.in.size() < end + 4 + length) return false;
    request.body = connection.in.substr(end + 4, length);
    if (request.headers["Content-Encoding"] == "gzip") request.body = Gunzip(request.body);
    // Bytes beyond this request belong to the next one and stay.
    connection.in.erase(0, end + 4 + length);
    const auto words = Split(lines[0], " ");
    // "/a?x=1" gives the path "/a" and the query "x=1".
    const auto address = Split(words[1], "?");
    request.method = words[0], request.path = address[0], request.query = address.size() > 1 ? address[1] : "";
    // Recorded before the handler runs, which therefore finds the current request last in
    // Requests().
    requests_.push_back(request);

    const Answer answer = handler_(request);
    // The length is that of the whole body even when it is broken off: of 10 bytes with `breakOff`
    // 4, the client is promised 10, gets 4 and sees the connection end.
    connection.out = Concat("HTTP/1.1 ", answer.status, " Test\r\nContent-Length: ", answer.body.size(), "\r\n");
    for (const auto& [name, value] : answer.headers) connection.out += Concat(name, ": ", value, "\r\n");
    connection.out += "\r\n" + answer.body.substr(0, answer.breakOff);
    connection.endsThen = answer.breakOff < answer.body.size();
    connection.sendAt = Frame::Now() + double(answer.delay);
    return connection.isAnswered = true;
}
