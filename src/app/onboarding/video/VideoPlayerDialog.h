#pragma once

#include <functional>

#include "app/ui/popups/Popup.h"
#include "engine/base/Routine.h"
#include "engine/video/VideoPlayer.h"

namespace app {

// Plays a video across the screen. Its controls fade while it runs, and a tap brings them back. When it can't begin,
// the person is told and it closes.
class VideoPlayerDialog final : public Popup {
public:
    static constexpr float PrepareWaitSeconds = 10;
    using Callback = std::function<void(bool isError)>;

    // `callback` runs once, when it has closed.
    static void Show(std::string url, Callback callback = nullptr) {
        Make<VideoPlayerDialog>(std::move(url), std::move(callback));
    }
    VideoPlayerDialog(std::string url, Callback callback)
        : Popup("VideoPlayer/VideoPlayer"), url_(std::move(url)), callback_(std::move(callback)) {}

    bool IsModal() const override { return true; }
    void DestroyPopup() override { Hide(false); }

private:
    void Init() override;
    static Routine Playing(WeakRef<VideoPlayerDialog> dialog);
    void ShowState();
    void Hide(bool isError);

    std::string url_;
    Callback callback_;
    Ref<VideoPlayer> player_;
    double touchedAt_ = 0;
};

}  // namespace app
