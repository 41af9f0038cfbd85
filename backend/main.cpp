#include <signal.h>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>
#include <future>

#include "engine/base/FolderLock.h"
#include "paths/OwnDesigns.h"
#include "paths/Paths.h"
#include "service/Front.h"

using namespace backend;

namespace {

constexpr char kHelp[] =
    R"(marbelvine-backend: the service behind Marbelvine, on this machine. Its first line is its address.

  --data FOLDER      where it keeps everything; else "backend" in the application's data folder
  --port NUMBER      else the one it had last time, or any free one
  --job-seconds N    how long a photo or a conversion may take
  --designs FOLDER   the package's "Designs", to be published in the gallery
  --with-parent      ends when the program that started it does
)";

void Announce(const std::string& address) {
    std::puts(address.c_str());
    std::fflush(stdout);
}

std::string LastAddress(const Path& folder) { return ReadFile(folder / "address").value_or(""); }

// One service to a folder: where the one is that has it. "" when the folder is free; one that is ending no longer
// answers.
std::string FirstAddress(FolderLock& lock, const Path& folder) {
    for (; !lock.Try(); std::this_thread::sleep_for(std::chrono::milliseconds(50)))
        if (const std::string address = LastAddress(folder); Front::IsAt(address)) return address;
    return "";
}

int Serve(const Path& folder, const std::map<std::string, std::string>& options) {
    const auto number = [&](const char* name) {
        return options.contains(name) ? ParseInt(options.at(name)).value_or(0) : 0;
    };
    FolderLock lock(folder);
    const std::string first = FirstAddress(lock, folder);
    if (!first.empty()) {
        Announce(first);
        // The first may end with its application while this one's goes on.
        if (!options.contains("--with-parent")) return 0;
        lock.Wait();
    }

    // Every thread leaves these to the waiting below.
    sigset_t ending;
    sigemptyset(&ending);
    for (const int each : {SIGTERM, SIGINT, SIGHUP}) sigaddset(&ending, each);
    sigprocmask(SIG_BLOCK, &ending, nullptr);

    Service service(folder);
    AddAllPaths(service);
    if (number("--job-seconds") > 0) service.jobs.SetSeconds(number("--job-seconds"));
    // Links that were passed on, and pictures that devices have kept, go by the address: it stays where it can.
    Front front(service);
    const std::string lastAddress = LastAddress(folder);
    const int lastPort = ParseInt(lastAddress.substr(lastAddress.rfind(':') + 1)).value_or(0);
    if (!(options.contains("--port") ? front.Open(number("--port")) : front.Open(lastPort) || front.Open(0))) {
        std::fputs("That port can't be had.\n", stderr);
        return 1;
    }
    WriteFile(folder / "address", service.address, true);
    if (options.contains("--designs")) PublishOwnDesigns(service, options.at("--designs"));
    service.jobs.Start();
    const auto answering = std::async(std::launch::async, [&] { front.Run(); });
    if (first.empty()) Announce(service.address);

    int signal = 0;
    sigwait(&ending, &signal);
    front.Stop();
    service.jobs.Stop();
    // Browsers keep connections open for later: those end with the program.
    if (answering.wait_for(std::chrono::seconds(1)) != std::future_status::ready) _exit(0);
    return 0;
}

}  // namespace

int main(int count, char** arguments) {
    std::map<std::string, std::string> options;
    for (int i = 1; i < count; ++i) {
        const std::string name = arguments[i];
        if (name == "--with-parent") {
            options[name];
        } else if ((name == "--data" || name == "--port" || name == "--job-seconds" || name == "--designs") &&
                   i + 1 < count) {
            options[name] = arguments[++i];
        } else {
            std::fputs(kHelp, name == "--help" ? stdout : stderr);
            return name == "--help" ? 0 : 2;
        }
    }
    if (options.contains("--with-parent")) prctl(PR_SET_PDEATHSIG, SIGTERM);
    umask(0077);
    int result = 1;
    Guarded("Backend", [&] {
        result = Serve(options.contains("--data") ? Path(options["--data"]) : DataFolder() / "backend", options);
    });
    return result;
}
