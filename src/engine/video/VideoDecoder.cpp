/*
 * A worker thread decodes into two queues, pictures and sounds, from which callers take what is
 * due by their own clock. One mutex guards queues and flags. Opening, seeking and decoding run
 * without it, so that callers don't wait for a slow file.
 */
#include "engine/video/VideoDecoder.h"

#include <algorithm>

namespace engine {

namespace {

constexpr size_t kPicturesAhead = 12;

}  // namespace

// The thread is declared last and so started last: Run() finds the other members ready.
VideoDecoder::VideoDecoder(std::string url) : source_(VideoSource::Load()), thread_([this, url] { Run(url); }) {}

VideoDecoder::~VideoDecoder() {
    {
        // The flag is atomic for the source, which reads it without the lock. The lock is needed
        // too: otherwise the worker could check its condition, miss the notification and sleep for
        // good.
        const std::lock_guard lock(mutex_);
        isClosing_ = true;
    }
    changed_.notify_all();
    thread_.join();
}

void VideoDecoder::Run(const std::string& url) {
    const bool isOpen = source_ && source_->Open(url, isClosing_);
    std::unique_lock lock(mutex_);
    isAtEnd_ = !isOpen;
    if (!isOpen) return;
    duration_ = source_->Duration();
    while (true) {
        // At the end the worker sleeps instead of leaving, because a seek can set it going again.
        // Sounds don't count towards the limit.
        changed_.wait(lock, [&] { return isClosing_ || seekTo_ || (!isAtEnd_ && pictures_.size() < kPicturesAhead); });
        if (isClosing_) return;
        // Emptied here, so that a value found after decoding can only be a newer seek.
        const auto seekTo = std::exchange(seekTo_, {});
        lock.unlock();
        if (seekTo) source_->Seek(*seekTo);
        VideoSource::Decoded decoded;
        const bool goesOn = source_->Decode(decoded);
        lock.lock();
        if (seekTo_) continue;  // that was from the place before
        std::ranges::move(decoded.pictures, std::back_inserter(pictures_));
        std::ranges::move(decoded.sounds, std::back_inserter(sounds_));
        isPrepared_ |= !pictures_.empty();
        isAtEnd_ = !goesOn;
    }
}

VideoDecoder::State VideoDecoder::Now() const {
    const std::lock_guard lock(mutex_);
    return {.isPrepared = isPrepared_,
            .hasFailed = isAtEnd_ && !isPrepared_,
            .hasPicture = !pictures_.empty(),
            .isOver = isAtEnd_ && pictures_.empty(),
            .duration = duration_};
}

std::optional<VideoDecoder::Picture> VideoDecoder::TakePicture(double time) {
    const std::lock_guard lock(mutex_);
    std::optional<Picture> due;
    for (; !pictures_.empty() && pictures_.front().time <= time; pictures_.pop_front())
        due = std::move(pictures_.front());
    changed_.notify_all();
    return due;
}

std::vector<int16_t> VideoDecoder::TakeSound(double time) {
    const std::lock_guard lock(mutex_);
    std::vector<int16_t> due;
    for (; !sounds_.empty() && sounds_.front().time <= time; sounds_.pop_front())
        due.insert(due.end(), sounds_.front().samples.begin(), sounds_.front().samples.end());
    return due;
}

void VideoDecoder::Seek(double time) {
    const std::lock_guard lock(mutex_);
    // This also leaves isAtEnd_ set after a failed opening, when no worker is left.
    if (!isPrepared_) return;
    seekTo_ = time, isAtEnd_ = false;
    pictures_.clear(), sounds_.clear();
    changed_.notify_all();
}

}  // namespace engine
