#pragma once

#include <memory>
#include <string>

#include "engine/scene/Texture.h"

namespace engine {

class VideoDecoder;

// One video, from a file or the web. It is opened in the background, and plays once it is prepared. Seconds.
//
//     const auto player = Make<VideoPlayer>(url);
//     image->SetTexture(player->Picture());
//     player->Advance(Frame::Time());   // in every frame
class VideoPlayer final : public Object {
public:
    explicit VideoPlayer(const std::string& url);
    ~VideoPlayer() override;

    // Its first picture is there.
    bool IsPrepared() const;
    // It will never be prepared. What goes wrong later only ends it early.
    bool HasFailed() const;

    // Lets that much time pass; less while pictures are late.
    void Advance(double seconds);
    // The same texture throughout; 0 x 0 before the first picture.
    const Ref<Texture>& Picture() const { return picture_; }
    double Time() const { return time_; }
    double Duration() const;

    // Neither paused nor at its end.
    bool IsPlaying() const;
    // Going on at its end begins anew.
    void SetPaused(bool paused);
    void Seek(double time);

private:
    void PlaySound();

    std::unique_ptr<VideoDecoder> decoder_;
    const Ref<Texture> picture_ = Make<Texture>();
    double time_ = 0;
    bool isPaused_ = false;
    bool hasAskedForSpeaker_ = false;
    uint32_t speaker_ = 0;  // none
};

}  // namespace engine
