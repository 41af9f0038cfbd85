/*
 * Keeps one loading cover for the whole program: a picture on the popup layer, a background under
 * it and the wait indicator. Show() is a coroutine that puts them up, waits a moment and then
 * starts a timer that calls Hide(). Because the state is shared between calls, a second Show()
 * reuses a cover that still exists and replaces its background and timer.
 */
#include "app/ui/popups/BigLoadingImage.h"

#include "app/ui/AppHooks.h"
#include "app/ui/popups/Background.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/ErrorHelper.h"
#include "document/core/RunAsync.h"
#include "engine/base/Numbers.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Templates.h"

namespace app {

using namespace document;

namespace {

struct State {
    WeakRef<SceneObject> cover;
    Ref<Background> background;
    RunningRoutine timeout;
};

State& Get() {
    // Allocated on first use and never deleted, so no destructor runs at program exit.
    static auto* state = new State();
    return *state;
}

Routine HideLater(float seconds) {
    co_await Seconds(seconds);
    BigLoadingImage::Hide();
}

}  // namespace

Routine BigLoadingImage::Show(Ref<Texture> texture, bool isFast, float timeoutInSeconds, bool isPanorama) {
    constexpr Color kGrey{0.3254f, 0.3254f, 0.3254f, 1};
    State& state = Get();
    if (!state.cover) state.cover = Templates::Instantiate("big-loading-image", &Canvas::PopupLayer().Owner());
    if (!state.cover) co_return;
    if (texture) {
        if (texture->IsEmpty()) {
            ErrorHelper::LogError(Concat("invalid texture, width:", texture->Width(), ", height:", texture->Height()));
        } else if (auto* image = state.cover->GetBelow<Image>()) {
            image->SetSprite(Make<Sprite>(texture));
            image->SetPreserveAspect(!isPanorama);
            image->SetEnabled(true);
        }
    }
    if (state.background) state.background->Hide();
    state.background = Background::Show(isFast ? 0 : 0.25f, AppHooks::IsDetailsScreen() ? kGrey : Colors::kWhite);
    state.cover->SetAsLastSibling();
    state.background->PutUnder(*state.cover);
    state.background->EnableTimeout();
    PleaseWaitPopup::Begin();
    // The waits last longer than the 0.25 given to the background, so whoever awaits this goes on
    // with the cover in place.
    co_await EndOfFrame();
    co_await EndOfFrame();
    co_await Seconds(0.35f);
    // Hide() may have run during the waits; without this test a timer would start for a cover that
    // is gone. A time-out of 0 or less means no timer at all.
    if (timeoutInSeconds <= 0 || !Enabled()) co_return;
    state.timeout.Stop();
    state.timeout = StartRoutine(RoutineHost(), HideLater(timeoutInSeconds));
}

void BigLoadingImage::Hide() {
    State& state = Get();
    std::exchange(state.timeout, {}).Stop();
    if (const auto background = std::exchange(state.background, nullptr)) background->Hide();
    if (state.cover) state.cover->Destroy();
    PleaseWaitPopup::End();
}

bool BigLoadingImage::Enabled() { return Get().cover && Get().cover->IsActive(); }

}  // namespace app
