#pragma once

#include <string>

#include "engine/base/Event.h"
#include "engine/base/FolderLock.h"

namespace engine {

// One program at a time works in a folder. The first one holds it while this lives, or until it dies; a later one
// leaves a message for the first and ends.
//
//     SingleInstance instance(DataFolder(), link);
//     if (!instance.IsFirst()) return 0;
class SingleInstance {
public:
    // `message` is a line of at most 4,000 bytes; any other arrives as an empty one.
    SingleInstance(const Path& folder, const std::string& message);
    ~SingleInstance();
    SingleInstance(const SingleInstance&) = delete;

    bool IsFirst() const { return isFirst_; }
    // With the message of a later start, at the beginning of a frame.
    Event<std::string> StartedAgain;
    // It is about to end: a later one waits for that, and then is the first.
    void StopListening();

private:
    void Listen(const Path& pipe);
    void Poll();

    FolderLock folder_;
    int pipe_ = -1;
    bool isFirst_ = true;
    std::string received_;
    Subscription polling_;
};

}  // namespace engine
