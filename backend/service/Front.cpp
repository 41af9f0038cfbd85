#include "service/Front.h"

#include <httplib.h>

#include "engine/net/Form.h"

namespace backend {

class Front::Server : public httplib::Server {
public:
    // The library lets five connections wait; a screen of pictures opens more at once.
    void LetManyWait() { ::listen(svr_sock_, SOMAXCONN); }
};

namespace {

constexpr char kHost[] = "127.0.0.1";

// A browser lets any page send forms to this machine, and read the answers once the page's own host name points here.
bool IsFromAnotherSite(const httplib::Request& request) {
    const std::string host = request.get_header_value("Host"), name = host.substr(0, host.find(':'));
    return (name != kHost && name != "localhost") ||
           (request.has_header("Origin") && request.get_header_value("Origin") != "http://" + host);
}

// The status with which it is refused; 0 when it has been read.
int ReadBody(Call& call, const httplib::Request& request, const httplib::ContentReader& read) {
    if (!request.has_header("Content-Length") && !request.has_header("Transfer-Encoding")) return 0;
    // The library would unpack by itself, and take a body that is cut off for a whole one.
    const bool isPacked = request.get_header_value("Content-Encoding") == "gzip";
    const_cast<httplib::Request&>(request).headers.erase("Content-Encoding");
    size_t size = 0;
    std::string* into = &call.body;
    // Who is cut off while sending never hears why. Nothing is kept of what is announced as too large.
    const bool isKept = request.get_header_value<uint64_t>("Content-Length") <= Front::kLargestBody;
    const auto take = [&](const char* bytes, size_t count) {
        if ((size += count) <= Front::kLargestBody && isKept) into->append(bytes, count);
        return size <= 2 * Front::kLargestBody;
    };
    const auto beginField = [&](const httplib::MultipartFormData& field) {
        into = &call.fields.emplace(field.name, "")->second;
        return call.fields.size() <= Call::kMostFields;
    };
    const bool isWhole = request.is_multipart_form_data() ? read(beginField, take) : read(take);
    if (size > Front::kLargestBody || !isKept) return 413;
    if (!isWhole) return 400;
    if (isPacked && (call.body = Gunzip(call.body, Front::kLargestBody)).empty()) return 400;
    if (request.get_header_value("Content-Type").starts_with("application/x-www-form-urlencoded"))
        call.AddFields(std::exchange(call.body, {}));
    return 0;
}

void Respond(Service& service, const httplib::Request& request, httplib::Response& response,
             const httplib::ContentReader* read) {
    Call call(service);
    const size_t mark = request.target.find('?');
    call.method = request.method == "HEAD" ? "GET" : request.method;
    call.path = request.target.substr(0, mark);
    if (mark != std::string::npos) call.AddFields(std::string_view(request.target).substr(mark + 1));
    if (const std::string header = request.get_header_value("Authorization"); header.starts_with("Bearer "))
        call.token = header.substr(7);
    if (const int status = read ? ReadBody(call, request, *read) : 0) {
        response.status = status;
        response.set_header("Connection", "close");
        return;
    }

    Answer answer = service.Handle(call);
    response.status = answer.status;
    response.set_header("X-Content-Type-Options", "nosniff");
    if (!answer.location.empty()) response.set_header("Location", answer.location);
    if (answer.body.empty()) return;
    // Handed over in this way it isn't packed, which would take longer than its way across this machine.
    const size_t size = answer.body.size();
    const auto body = std::make_shared<std::string>(std::move(answer.body));
    response.set_content_provider(size, answer.type, [body](size_t from, size_t count, httplib::DataSink& sink) {
        return from < body->size() && sink.write(body->data() + from, std::min(count, body->size() - from));
    });
}

}  // namespace

bool Front::IsAt(const std::string& address) {
    httplib::Client client(address);
    client.set_connection_timeout(1);
    client.set_read_timeout(1);
    const auto answer = client.Get("/status");
    return answer && answer->body == "OK";
}

Front::Front(Service& service) : service_(service), server_(std::make_unique<Server>()) {
    server_->new_task_queue = [] { return new httplib::ThreadPool(32); };
    // An open connection holds a thread, and opening one costs nothing here.
    server_->set_keep_alive_max_count(1).set_tcp_nodelay(true);
    // The application connects in one frame and goes on in the next ones, and a frame may take many seconds.
    constexpr time_t kPatienceSeconds = 20;
    server_->set_keep_alive_timeout(kPatienceSeconds);
    server_->set_read_timeout(kPatienceSeconds).set_write_timeout(kPatienceSeconds);
    // The library's own choice would let two services share one port.
    server_->set_socket_options([](socket_t socket) {
        const int on = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    });

    using Request = const httplib::Request&;
    const httplib::Server::HandlerWithContentReader withBody = [&](Request request, httplib::Response& response,
                                                                   const httplib::ContentReader& read) {
        Respond(service, request, response, &read);
    };
    constexpr char kAll[] = "[^]*";
    server_->Get(kAll,
                 [&](Request request, httplib::Response& response) { Respond(service, request, response, nullptr); });
    server_->Post(kAll, withBody).Put(kAll, withBody).Delete(kAll, withBody);
    // For any other method the library would read the body by itself, without a limit.
    server_->set_pre_routing_handler([](Request request, httplib::Response& response) {
        static const std::set<std::string> kKnown = {"GET", "HEAD", "POST", "PUT", "DELETE"};
        constexpr size_t kLongestPath = 4000;
        if (!kKnown.contains(request.method)) response.status = 405;
        else if (request.path.size() > kLongestPath) response.status = 414;
        else if (IsFromAnotherSite(request)) response.status = 403;
        else return httplib::Server::HandlerResponse::Unhandled;
        return httplib::Server::HandlerResponse::Handled;
    });
}

Front::~Front() = default;

int Front::Open(int port) {
    if (port == 0) port = server_->bind_to_any_port(kHost);
    else if (!server_->bind_to_port(kHost, port)) return 0;
    if (port <= 0) return 0;
    server_->LetManyWait();
    service_.address = Concat("http://", kHost, ":", port);
    return port;
}

void Front::Run() { server_->listen_after_bind(); }

void Front::Stop() {
    while (!server_->is_running()) std::this_thread::yield();
    server_->stop();
}

}  // namespace backend
