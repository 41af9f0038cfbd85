/*
 * Runs another program without a shell and gathers what it prints through a pipe. Nothing here
 * blocks: the owner calls HasEnded again and again, which collects output on the way, and the
 * result counts only once that has answered true.
 */
#include "engine/native/Process.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

extern char** environ;

namespace engine {

std::unique_ptr<Process> Process::Start(const std::vector<std::string>& arguments) {
    std::vector<char*> list;
    for (const std::string& argument : arguments) list.push_back(const_cast<char*>(argument.c_str()));
    list.push_back(nullptr);
    int ends[2];
    if (pipe2(ends, O_CLOEXEC | O_NONBLOCK) != 0) return nullptr;
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    // The copy made by dup2 loses O_CLOEXEC, so the program keeps its standard output but neither
    // of the pipe's own ends.
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    pid_t id = 0;
    const int error = posix_spawnp(&id, list[0], &actions, nullptr, list.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    close(ends[1]);
    if (error == 0) return std::unique_ptr<Process>(new Process(id, ends[0]));
    close(ends[0]);
    return nullptr;
}

Process::~Process() {
    close(pipe_);
    if (id_) waitpid(id_, nullptr, WNOHANG);
}

bool Process::HasEnded() {
    if (!id_) return true;
    int status = 0;
    // Asked before the pipe is read: if it has ended, all it wrote is already there, and the loop
    // below gets the last of it.
    const bool hasEnded = waitpid(id_, &status, WNOHANG) == id_;
    char buffer[4096];
    for (ssize_t count; (count = read(pipe_, buffer, sizeof buffer)) > 0;) output_.append(buffer, size_t(count));
    if (!hasEnded) return false;
    // The system may give a collected id to another process, so it mustn't be waited for again.
    id_ = 0;
    // -1 when a signal ended it, so 0 stands only for a normal exit with success.
    result_ = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    return true;
}

}  // namespace engine
