/*
 * Works off the jobs table with one thread, a lane, for each kind. Add inserts a row and wakes the
 * lanes; a lane takes the first row of its kind, lets the kind prepare a folder and a command,
 * runs that as a process, and has the result stored or the failure told. The worker runs between
 * transactions, not within one, so requests go on meanwhile. Kinds must be added before Start,
 * which makes lanes for those it finds.
 */
#include "service/Jobs.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include "service/Service.h"

namespace backend {

namespace {

// Tries are counted before the run: a job with 0, 1 or 2 earlier ones runs, one with 3 fails at
// once. 1200 pauses of 50 ms are a minute.
constexpr int kMostTries = 3, kPausesAfterFailure = 1200;

void Pause() { std::this_thread::sleep_for(std::chrono::milliseconds(50)); }

// True when the program ended well, and in time. Nothing that it started outlives it.
bool RunWorker(const std::vector<std::string>& command, const Path& folder, double seconds,
               const std::atomic<bool>& isStopping) {
    std::vector<char*> arguments;
    for (const std::string& each : command) arguments.push_back(const_cast<char*>(each.c_str()));
    arguments.push_back(nullptr);
    const pid_t worker = fork();
    if (worker == 0) {
        // A group of its own, so that one kill reaches the worker and what it starts.
        setpgid(0, 0);
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        sigset_t none;
        sigemptyset(&none);
        // A signal mask outlives exec; with SIGTERM blocked the worker wouldn't notice the polite
        // end.
        sigprocmask(SIG_SETMASK, &none, nullptr);
        setpriority(PRIO_PROCESS, 0, 5);  // the person at this machine comes first
        dup2(open("/dev/null", O_WRONLY), STDOUT_FILENO);
        close_range(3, ~0u, 0);
        if (chdir(folder.c_str()) == 0) execvp(arguments[0], arguments.data());
        // Not exit(), which would run the service's own exit handlers in this copy of it. 127
        // counts as a failure.
        _exit(127);
    }
    if (worker < 0) return false;
    // Done on both sides, since either may run first and the group must exist before it is killed.
    setpgid(worker, worker);

    // It isn't reaped before its group is dead, so that the number can't be somebody else's by then.
    const auto hasEnded = [&] {
        siginfo_t info{};
        // WNOWAIT leaves the ended worker unreaped. While it runs, si_pid stays 0.
        return waitid(P_PID, id_t(worker), &info, WEXITED | WNOHANG | WNOWAIT) != 0 || info.si_pid != 0;
    };
    const double end = Clock::Steady() + seconds;
    while (!hasEnded() && !isStopping && Clock::Steady() < end) Pause();
    // Asked before the kill, so that a worker ended by it never counts as in time, even if it
    // exits with 0.
    const bool isInTime = hasEnded();
    kill(-worker, SIGTERM);
    Pause();
    kill(-worker, SIGKILL);
    int status = -1;
    waitpid(worker, &status, 0);
    return isInTime && status == 0;
}

}  // namespace

Jobs::Jobs(Service& service) : service_(service) {
    service.db.Upgrade("jobs", {R"(
        CREATE TABLE IF NOT EXISTS jobs (id INTEGER PRIMARY KEY AUTOINCREMENT, kind, subject, rank, tries DEFAULT 0);
        CREATE INDEX IF NOT EXISTS jobsInOrder ON jobs (kind, rank, id))"});
}

// An earlier version of the service gave a higher rank to what nobody was waiting for.
void Jobs::Add(const std::string& kind, const std::string& subject) {
    service_.db.Run("INSERT INTO jobs (kind, subject, rank) VALUES (?, ?, 0)", {kind, subject});
    WakeLanes();  // which wait for the end of this transaction
}

void Jobs::SetSeconds(double seconds) {
    for (auto& [name, kind] : kinds_) kind.seconds = seconds;
}

void Jobs::Start() {
    DeleteFileOrFolder(service_.folder / "work");
    for (const auto& [name, kind] : kinds_)
        lanes_.emplace_back([this, &name, &kind] {
            while (!isStopping_) {
                // Read before the look for a job: an Add after this changes the number, and the
                // wait below returns at once instead of missing it.
                const int seen = wakes_;
                bool hasWorked = false;
                const bool isWell = Guarded("Jobs", [&] { hasWorked = RunNext(name, kind); });
                if (isWell && !hasWorked && !isStopping_) wakes_.wait(seen);
                // As on a full disk, which the log must not fill even more.
                for (int i = 0; i < kPausesAfterFailure && !isWell && !isStopping_; ++i) Pause();
            }
        });
}

void Jobs::WakeLanes() {
    ++wakes_;
    wakes_.notify_all();
}

void Jobs::Stop() {
    isStopping_ = true;
    WakeLanes();
    // The lanes are taken out first, so a second Stop, as from the destructor, finds none to join.
    for (std::thread& lane : std::exchange(lanes_, {})) lane.join();
}

bool Jobs::RunNext(const std::string& name, const Kind& kind) {
    Database& db = service_.db;
    std::optional<Row> job;
    // The try is committed before the work starts, so it counts even if the job brings the whole
    // service down.
    service_.Transaction([&] {
        job = db.One("SELECT * FROM jobs WHERE kind = ? ORDER BY rank, id LIMIT 1", {name});
        if (job) db.Run("UPDATE jobs SET tries = tries + 1 WHERE id = ?", {job->Number("id")});
    });
    if (!job) return false;

    const int64_t id = job->Number("id");
    const std::string subject = job->Text("subject");
    const Path folder = std::filesystem::absolute(service_.folder / "work" / NewId());
    const auto step = [&](const std::function<void()>& work) {
        try {
            return Guarded("Jobs", [&] { service_.Transaction(work); });
        } catch (const Refusal&) {
            return false;
        }
    };
    const auto remove = [&] { db.Run("DELETE FROM jobs WHERE id = ?", {id}); };

    std::vector<std::string> command;
    // The row was read before the update, so this is the number of earlier tries. Without a
    // command no worker runs, and the job counts as done.
    bool isDone = job->Number("tries") < kMostTries && MakeFolder(folder) &&
                  step([&] { command = kind.prepare(subject, folder); }) &&
                  (command.empty() || RunWorker(command, folder, kind.seconds, isStopping_));
    // Result and removal share one transaction: if either fails, neither stays, and the job is
    // treated as failed.
    isDone = isDone && step([&] {
                 if (!command.empty()) kind.finish(subject, folder);
                 remove();
             });
    // Being stopped isn't the job's fault, so the try is given back and the row stays for the next
    // start.
    if (!isDone && isStopping_) {
        step([&] { db.Run("UPDATE jobs SET tries = tries - 1 WHERE id = ?", {id}); });
    } else if (!isDone) {
        Log::Warning("The " + name + " " + subject + " failed");
        // Apart from the removal, so that a handler that throws can't keep the job in the queue.
        step([&] { kind.fail(subject, folder); });
        step(remove);
    }
    DeleteFileOrFolder(folder);
    return true;
}

Path Jobs::Program(const std::string& name) {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path() / name;
}

}  // namespace backend
