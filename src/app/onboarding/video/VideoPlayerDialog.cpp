/*
 * Plays one video in a popup and keeps the controls in step with it. Init connects the buttons and
 * starts Playing, which waits until the player is prepared and then advances it and calls
 * ShowState in every frame. Taps and seeks write touchedAt_, from which ShowState tells whether
 * the controls show. The close button, a failed start and DestroyPopup all end in Hide.
 */
#include "app/onboarding/video/VideoPlayerDialog.h"

#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Animator.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Slider.h"

namespace app {

namespace {

constexpr float kControlsSeconds = 3;

}  // namespace

void VideoPlayerDialog::Init() {
    Popup::Init();
    // Without an instance player_ stays null, and Hide then runs no callback.
    if (!Instance()) return;
    player_ = Make<VideoPlayer>(url_);
    touchedAt_ = Frame::Now();
    const auto onClick = [this](const char* button, std::function<void()> action) {
        Instance()->Find(button)->Get<Button>()->Clicked.Subscribe(*this, [this, action] {
            touchedAt_ = Frame::Now();
            action();
        });
    };
    // The tap has no action of its own; noting its time is enough to bring the controls back.
    onClick("Ground", [] {});
    onClick("Close", [this] { Hide(false); });
    // Pauses when it plays, and resumes when it doesn't.
    onClick("Play", [this] { player_->SetPaused(player_->IsPlaying()); });
    Instance()->GetBelow<Slider>()->Changed.Subscribe(*this, [this](float share) {
        touchedAt_ = Frame::Now();
        player_->Seek(share * player_->Duration());
    });
    StartRoutine(*Instance(), Playing(this));
}

Routine VideoPlayerDialog::Playing(WeakRef<VideoPlayerDialog> dialog) {
    const auto wheel = LoadingImage::Create(dialog->Instance());
    LoadingImage::Show(wheel);
    // Readiness is tested before failure and the deadline, so a video that is prepared in the last
    // moment still plays.
    for (const double end = Frame::Now() + PrepareWaitSeconds; !dialog->player_->IsPrepared(); co_await NextFrame())
        if (dialog->player_->HasFailed() || Frame::Now() > end) {
            dialog->Hide(true);
            co_return;
        }
    LoadingImage::Hide(wheel, true);
    // The time noted in Init may be long past: after a load of 5 seconds the controls would be
    // hidden from the start.
    dialog->touchedAt_ = Frame::Now();
    // Has no exit of its own; the routine is bound to the instance on which Init started it.
    for (;; co_await NextFrame()) {
        dialog->player_->Advance(Frame::Time());
        dialog->ShowState();
    }
}

void VideoPlayerDialog::ShowState() {
    if (const Ref<Texture>& picture = player_->Picture(); !picture->IsEmpty()) {
        const auto screen = Instance()->Find("Screen");
        screen->SetActive(true);
        screen->Get<RawImage>()->SetTexture(picture);
        screen->Get<AspectFitter>()->SetRatio(float(picture->Width()) / float(picture->Height()));
        Rectangle::Of(screen.Get())->LookChanged();
    }
    // Paused, the controls stay. Playing, a touch at 20.0 keeps them until 23.0.
    const bool isPlaying = player_->IsPlaying(),
               showsControls = !isPlaying || Frame::Now() - touchedAt_ < kControlsSeconds;
    if (auto* controls = Instance()->Find("Controls")->Get<Animator>(); controls->IsOpen() != showsControls)
        controls->SetOpen(showsControls);
    Instance()->Find("PlayIcon")->Get<Image>()->SetSprite(Sprite::Load(isPlaying ? "icon:pause" : "icon:play_arrow"));
    // A slider under the finger is left alone, and the duration is tested before it divides.
    // Setting the value silently keeps playback from seeking through Changed.
    if (auto* slider = Instance()->GetBelow<Slider>(); !slider->IsPressed() && player_->Duration() > 0)
        slider->SetValueSilently(float(player_->Time() / player_->Duration()));
}

void VideoPlayerDialog::Hide(bool isError) {
    const Ref<VideoPlayerDialog> self(this);
    // The base's version by name: the override calls Hide and would come back here.
    Popup::DestroyPopup();
    // A null player marks the dialog as closed already, so a second call tells nobody again. The
    // callback comes last, after the popup has been taken down.
    if (!std::exchange(player_, nullptr)) return;
    if (isError) NotificationBox::Show("#CheckInternetConnectionAndTryAgain", true);
    if (callback_) callback_(isError);
}

}  // namespace app
