/*
 * Keeps a clock that Advance() moves on, and shows by it the latest picture due, in one texture
 * that stays the same. Sound goes to a queue of SDL's, on a device that is opened with the first
 * samples.
 */
#include "engine/video/VideoPlayer.h"

#include <SDL.h>

#include "engine/video/VideoDecoder.h"

namespace engine {

VideoPlayer::VideoPlayer(const std::string& url) : decoder_(std::make_unique<VideoDecoder>(url)) {
    picture_->hasMipmaps = picture_->hasAlpha = false;
    picture_->wrap = Texture::Wrap::Clamp;
}

VideoPlayer::~VideoPlayer() {
    // PlaySound() has already shut the audio system down again if no device opened.
    if (!speaker_) return;
    SDL_CloseAudioDevice(speaker_);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

bool VideoPlayer::IsPrepared() const { return decoder_->Now().isPrepared; }
bool VideoPlayer::HasFailed() const { return decoder_->Now().hasFailed; }
double VideoPlayer::Duration() const { return decoder_->Now().duration; }
bool VideoPlayer::IsPlaying() const { return !isPaused_ && !decoder_->Now().isOver; }

void VideoPlayer::Advance(double seconds) {
    // Without a waiting picture the clock stands still, so late decoding delays the video and
    // skips nothing.
    if (IsPlaying() && decoder_->Now().hasPicture) time_ += seconds;
    if (auto picture = decoder_->TakePicture(time_)) {
        picture_->Reset(picture->width, picture->height, std::move(picture->pixels));
        picture_->Changed();
    }
    // The last picture is due before the end, and once it is taken the clock no longer moves;
    // hence the jump.
    if (decoder_->Now().isOver && Duration() > 0) time_ = Duration();
    PlaySound();
}

// A machine without a speaker plays the pictures alone.
void VideoPlayer::PlaySound() {
    // At 2 s, sound up to 2.1 s is queued, which bridges the gap between frames.
    constexpr double kAhead = .1;
    const auto sound = decoder_->TakeSound(time_ + kAhead);
    if (sound.empty()) return;
    // Asked once, even if it fails.
    if (!std::exchange(hasAskedForSpeaker_, true) && SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) {
        const SDL_AudioSpec wanted{
            .freq = VideoDecoder::kSampleRate, .format = AUDIO_S16SYS, .channels = 2, .samples = 1024};
        speaker_ = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
        if (!speaker_) SDL_QuitSubSystem(SDL_INIT_AUDIO);
        else SDL_PauseAudioDevice(speaker_, isPaused_);
    }
    if (speaker_) SDL_QueueAudio(speaker_, sound.data(), uint32_t(sound.size() * sizeof(sound[0])));
}

void VideoPlayer::SetPaused(bool paused) {
    if (!paused && decoder_->Now().isOver) Seek(0);
    isPaused_ = paused;
    if (speaker_) SDL_PauseAudioDevice(speaker_, paused);
}

void VideoPlayer::Seek(double time) {
    time_ = std::clamp(time, 0., Duration());
    decoder_->Seek(time_);
    // What is still queued belongs to the old place.
    if (speaker_) SDL_ClearQueuedAudio(speaker_);
}

}  // namespace engine
