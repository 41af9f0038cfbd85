/*
 * A lock on the folder decides which process is the first, and a named pipe in that folder carries
 * messages from later ones. The constructor retries until it either holds the lock and listens, or
 * has handed its message over through the pipe. In the first process a frame subscription reads
 * the pipe, gathers bytes in received_ and raises StartedAgain for each full line.
 */
#include "engine/native/SingleInstance.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <climits>
#include <utility>

#include "engine/base/Frame.h"
#include "engine/base/Log.h"

namespace engine {

namespace {

constexpr int kTries = 60, kMicrosecondsBetween = 50'000;

// Whether the first one has heard it; it may end before. A line that fits PIPE_BUF is never mixed with another's.
bool Send(const Path& pipe, const std::string& message) {
    // Without a reader this open fails at once, so a pipe left behind by a dead process counts as
    // nobody listening.
    const int handle = open(pipe.c_str(), O_WRONLY | O_NONBLOCK | O_CLOEXEC);
    if (handle < 0) return false;
    const bool fits = message.size() < PIPE_BUF && message.find('\n') == std::string::npos;
    const std::string line = (fits ? message : "") + "\n";
    bool isSent = write(handle, line.data(), line.size()) > 0;
    for (int tries = 1, unread = 0; isSent && tries < kTries; tries++) {
        pollfd reader{handle, POLLOUT, 0};
        // Asked before the unread count: a reader that takes the line and then ends still counts
        // as having heard it. Bytes left with no reader mean the message is lost.
        const bool isAlone = poll(&reader, 1, 0) > 0 && (reader.revents & POLLERR);
        if (ioctl(handle, FIONREAD, &unread) != 0 || unread == 0) break;
        if (isAlone) isSent = false;
        else usleep(kMicrosecondsBetween);
    }
    close(handle);
    return isSent;
}

}  // namespace

SingleInstance::SingleInstance(const Path& folder, const std::string& message) : folder_(folder) {
    const Path pipe = folder / "running";
    // The first one may be just starting, or just ending.
    for (int tries = 1; !folder_.Try(); tries++) {
        // With 60 tries there are at most 59 pauses of 50 ms, about 3 seconds. After the last one
        // this process isn't the first, even if its message went nowhere.
        if (Send(pipe, message) || tries == kTries) {
            isFirst_ = false;
            return;
        }
        usleep(kMicrosecondsBetween);
    }
    Listen(pipe);
}

SingleInstance::~SingleInstance() { StopListening(); }

void SingleInstance::StopListening() {
    polling_.End();
    // The exchange makes a second call harmless. The folder stays locked, so a later start finds
    // no reader and keeps trying until the lock is free.
    if (const int pipe = std::exchange(pipe_, -1); pipe >= 0) close(pipe);
}

void SingleInstance::Listen(const Path& pipe) {
    // The lock is held here, so a pipe that already exists is a leftover.
    unlink(pipe.c_str());
    // Being open for writing too, the pipe never reports its end when a sender closes it.
    if (mkfifo(pipe.c_str(), 0600) == 0) pipe_ = open(pipe.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC);
    if (pipe_ < 0) return Log::Warning("A second start won't be heard of: " + pipe.string());
    polling_ = Frame::On(Frame::Phase::Input).Subscribe([this] { Poll(); });
}

void SingleInstance::Poll() {
    char buffer[PIPE_BUF];
    if (const ssize_t count = read(pipe_, buffer, sizeof buffer); count > 0) received_.append(buffer, size_t(count));
    for (size_t end; (end = received_.find('\n')) != std::string::npos;) {
        const std::string message = received_.substr(0, end);
        // Taken out before the event is raised; an unfinished line stays for the next frame.
        received_.erase(0, end + 1);
        StartedAgain.Raise(message);
    }
}

}  // namespace engine
