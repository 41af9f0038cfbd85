#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "engine/video/VideoSource.h"

namespace engine {

// Decodes a video on a thread of its own, a few pictures ahead of whoever takes them. Times are seconds from its start.
class VideoDecoder {
public:
    static constexpr int kSampleRate = VideoSource::kSampleRate;
    using Picture = VideoSource::Picture;
    struct State {
        bool isPrepared = false, hasFailed = false;
        bool hasPicture = false;  // one waits to be taken
        bool isOver = false;      // the last one has been
        double duration = 0;
    };

    explicit VideoDecoder(std::string url);
    // Breaks off whatever the thread waits for.
    ~VideoDecoder();

    State Now() const;
    // The latest that is due; those before it are dropped.
    std::optional<Picture> TakePicture(double time);
    // All that is due: 16 bits, left and right in turn.
    std::vector<int16_t> TakeSound(double time);
    void Seek(double time);

private:
    void Run(const std::string& url);

    const std::unique_ptr<VideoSource> source_;  // for the thread
    mutable std::mutex mutex_;
    std::condition_variable changed_;
    std::deque<Picture> pictures_;
    std::deque<VideoSource::Sound> sounds_;
    std::optional<double> seekTo_;
    bool isPrepared_ = false, isAtEnd_ = false;
    double duration_ = 0;
    std::atomic<bool> isClosing_ = false;
    std::thread thread_;
};

}  // namespace engine
