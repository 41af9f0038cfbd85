/*
 * Runs the backend as a child process and talks to it over HTTP with blocking calls. The first
 * line that the child prints is its address, and the URL of each request given as a bare path is
 * built on it, so nothing can be sent before Start has returned. The process number is the shared
 * state: Kill sets it to 0 once the child is reaped, and the destructor then has nothing left to
 * end. Signing in is layered on the plain requests: SignIn takes the link from FillInSignInPage,
 * which posts through Ask, which adds its headers and hands over to Send.
 */
#include "support/TestBackend.h"

#include <curl/curl.h>
#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <stdexcept>

#include "engine/base/Text.h"

using namespace engine;

TestBackend::TestBackend(std::vector<std::string> options, std::vector<std::string> environment)
    : options_(std::move(options)), environment_(std::move(environment)) {
    Start();
}

TestBackend::~TestBackend() {
    if (!process_) return;
    End();
    // Waiting reaps the child and also keeps the data folder in place until the program has ended,
    // since members are destroyed after this body.
    waitpid(process_, nullptr, 0);
}

void TestBackend::End() { kill(process_, SIGTERM); }

void TestBackend::Kill() {
    if (!process_) return;
    kill(process_, SIGKILL);
    waitpid(std::exchange(process_, 0), nullptr, 0);
}

void TestBackend::Start() {
    // Going through env adds the variables to the inherited environment instead of replacing it.
    std::vector<std::string> command = {"env"};
    command.insert(command.end(), environment_.begin(), environment_.end());
    command.push_back(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "marbelvine-backend");
    command.insert(command.end(), {"--with-parent", "--data", folder_.Get()});
    command.insert(command.end(), options_.begin(), options_.end());
    std::vector<char*> arguments;
    // These pointers lead into the strings of `command`, which must not change from here until the
    // spawn.
    for (std::string& each : command) arguments.push_back(each.data());
    arguments.push_back(nullptr);

    int ends[2];
    // Close-on-exec keeps both pipe ends out of the child; only the copy made as its standard
    // output survives.
    if (pipe2(ends, O_CLOEXEC) != 0) throw std::runtime_error("No pipe");
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    posix_spawnp(&process_, arguments[0], &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    // Our writing end has to go first: otherwise a child that dies early would never give an end
    // of file, and the loop below would hang.
    close(ends[1]);
    address_.clear();
    for (char each; read(ends[0], &each, 1) == 1 && each != '\n';) address_ += each;
    close(ends[0]);
    if (address_.empty()) throw std::runtime_error("The backend didn't start");
}

TestBackend::Reply TestBackend::Send(const std::string& method, const std::string& path, const std::string& body,
                                     Headers headers) const {
    Reply reply;
    CURL* transfer = curl_easy_init();
    // An empty "Expect:" stops curl from announcing a large body and waiting for the server's
    // consent.
    curl_slist* lines = curl_slist_append(nullptr, "Expect:");
    for (const auto& [name, value] : headers) lines = curl_slist_append(lines, (name + ": " + value).c_str());
    curl_easy_setopt(transfer, CURLOPT_URL, (path.starts_with("http") ? path : Url(path)).c_str());
    // Keeps "/../" in a path as written, so that the backend gets to see it.
    curl_easy_setopt(transfer, CURLOPT_PATH_AS_IS, 1L);
    curl_easy_setopt(transfer, CURLOPT_PROXY, "");
    curl_easy_setopt(transfer, CURLOPT_CUSTOMREQUEST, method.c_str());
    curl_easy_setopt(transfer, CURLOPT_HTTPHEADER, lines);
    if (method != "GET") {
        // The size is given explicitly, so a body may contain zero bytes. Curl doesn't copy the
        // body, which is fine as it outlives the transfer.
        curl_easy_setopt(transfer, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(body.size()));
        curl_easy_setopt(transfer, CURLOPT_POSTFIELDS, body.data());
    }
    curl_easy_setopt(transfer, CURLOPT_WRITEDATA, &reply.body);
    curl_easy_setopt(
        transfer, CURLOPT_WRITEFUNCTION, +[](char* bytes, size_t, size_t count, std::string* into) {
            into->append(bytes, count);
            return count;
        });
    const CURLcode result = curl_easy_perform(transfer);
    long status = 0;
    curl_easy_getinfo(transfer, CURLINFO_RESPONSE_CODE, &status);
    // A server may refuse an upload and close before it has read everything. Curl then reports an
    // error although a status such as 413 has arrived, so that status counts. A success cut off
    // midway stays 0.
    if (result == CURLE_OK || status >= 400) reply.status = int(status);
    if (curl_header* header = nullptr;
        curl_easy_header(transfer, "Location", 0, CURLH_HEADER, -1, &header) == CURLHE_OK)
        reply.location = header->value;
    curl_slist_free_all(lines);
    curl_easy_cleanup(transfer);
    return reply;
}

TestBackend::Reply TestBackend::Ask(const std::string& method, const std::string& path, const Form& form,
                                    const std::string& token) const {
    Headers headers = {{"Content-Type", form.ContentType()}};
    if (!token.empty()) headers["Authorization"] = "Bearer " + token;
    return Send(method, path, form.Body(), std::move(headers));
}

std::string TestBackend::FillInSignInPage(const std::string& address, const std::string& name) const {
    Form form;
    form.Add("name", name);
    const std::string page = Ask("POST", address, form).body;
    const size_t link = page.find("href=\"marbelvine://");
    if (link == std::string::npos) return "";
    const size_t start = page.find('"', link) + 1;
    return Replaced(page.substr(start, page.find('"', start) - start), "&#38;", "&");
}

std::string TestBackend::SignIn(const std::string& name) const {
    const std::string link = FillInSignInPage("/signin/google", name);
    // The token is the value of the link's first parameter, up to "&" or the end. A refused
    // sign-in gives an empty link and so an empty token, which is still posted.
    const size_t start = link.find('=') + 1;
    Form form;
    form.Add("access_token", link.substr(start, link.find('&') - start));
    return Ask("POST", "/accounts/login/google", form).body;
}
