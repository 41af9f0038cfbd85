/*
 * Shows one shared waiting popup while work runs, and turns its wheel. Show records the kind of
 * work in the shared State and starts Working, which calls Begin, awaits the work and leaves it to
 * its Guard to erase the kind and call End. End does nothing until the last kind is gone, so
 * overlapping work shares one popup. Begin hands the wheel to LoadingImage, whose routine rotates
 * it until the icon is inactive or gone.
 */
#include "app/ui/popups/PleaseWaitPopup.h"

#include <cmath>
#include <set>

#include "app/ui/popups/Background.h"
#include "document/core/RunAsync.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Templates.h"

namespace app {

using namespace document;

namespace {

struct State {
    std::set<std::string> kinds;  // of the work that goes on
    Ref<Background> background;
    WeakRef<SceneObject> instance;
};

State& Get() {
    static auto* state = new State();
    return *state;
}

void HideBackground() {
    if (const auto background = std::exchange(Get().background, nullptr)) background->Hide();
}

Routine Working(std::string kind, Routine worker, std::function<void()> complete, bool isModal, float fade) {
    // Also when the work fails.
    struct Guard {
        std::string kind;
        ~Guard() {
            Get().kinds.erase(kind);
            PleaseWaitPopup::End();
        }
    } guard{kind};
    PleaseWaitPopup::Begin(isModal, fade);
    co_await EndOfFrame();
    co_await EndOfFrame();  // so that it is seen before the work starts
    co_await std::move(worker);
    // The guard still holds the kind here, so the popup stays up while this runs, and a Show of
    // the same kind from inside it is ignored.
    if (complete) complete();
}

Routine Doing(std::function<void()> action) {
    if (action) action();
    co_return;
}

// A ring that fades out along its way round.
Ref<Sprite> Wheel() {
    static auto* sprite = new Ref<Sprite>();
    if (*sprite) return *sprite;
    constexpr int kSize = 128;
    const auto texture = Make<Texture>(kSize, kSize);
    texture->wrap = Texture::Wrap::Clamp;
    for (int y = 0; y < kSize; ++y)
        for (int x = 0; x < kSize; ++x) {
            const Vec2 at = (Vec2(x, y) + .5f) / float(kSize) * 2.f - 1.f;
            const float radius = glm::length(at), turn = std::atan2(at.x, at.y) / (2 * kPi);
            // One unit of radius is 64 pixels, so the ring from .81 to .97 has edges that fade
            // over one pixel. At its middle, .08 * 64 = 5.12 is clamped to 1.
            const float ring = std::clamp((.08f - std::abs(radius - .89f)) * float(kSize) / 2, 0.f, 1.f);
            // The turn counts from the +y axis and becomes the opacity: .25 on the +x side, and
            // -.25 + 1 = .75 on the -x side.
            texture->SetPixel(x, y, Color(1, 1, 1, ring * (turn < 0 ? turn + 1 : turn)));
        }
    return *sprite = Make<Sprite>(texture);
}

Routine Turning(Ref<SceneObject> icon) {
    const double start = Frame::Now();
    while (icon && icon->IsActive()) {
        const double seconds = Frame::Now() - start;
        // One turn a second: after 2.25 seconds the angle is -90.
        icon->SetLocalEuler({0, 0, -360 * float(seconds - std::floor(seconds))});
        co_await EndOfFrame();
    }
}

}  // namespace

void PleaseWaitPopup::Begin(bool isModal, float fadeTimeInSeconds) {
    HideBackground();
    if (isModal) {
        Get().background = Background::Show(fadeTimeInSeconds);
        Get().background->EnableTimeout();
    }
    if (!Get().instance) {
        const auto made = Templates::Instantiate("Popup/please-wait-popup", &Canvas::Screen().Owner());
        Get().instance = made;
        if (const auto wheel = made ? made->Find("Wheel") : nullptr) LoadingImage::Show(wheel);
    }
    if (Get().instance) Get().instance->SetActive(true);
}

void PleaseWaitPopup::End() {
    if (!Get().kinds.empty()) return;
    HideBackground();
    if (Get().instance) Get().instance->Destroy();
}

bool PleaseWaitPopup::IsShown() { return Get().instance && Get().instance->IsActive(); }

void PleaseWaitPopup::Show(const std::string& kind, Routine worker, std::function<void()> complete, bool modalBox,
                           float fadeTimeInSeconds) {
    // When the kind is already there, the new worker is dropped and its `complete` is not called.
    if (!Get().kinds.insert(kind).second) return;
    StartRoutine(RoutineHost(), Working(kind, std::move(worker), std::move(complete), modalBox, fadeTimeInSeconds));
}

void PleaseWaitPopup::Show(std::function<void()> action, std::function<void()> complete, bool modalBox) {
    // Plain actions share one kind, so a second one is dropped while the first goes on.
    Show("action", Doing(std::move(action)), std::move(complete), modalBox);
}

Ref<SceneObject> LoadingImage::Create(SceneObject* parent) {
    const auto icon = parent ? Templates::Instantiate("loading-icon", parent) : nullptr;
    Show(icon);
    return icon;
}

void LoadingImage::Show(const Ref<SceneObject>& loadingIcon) {
    if (!loadingIcon) return;
    // Turning ends once it finds the icon inactive, so this must come before it starts.
    loadingIcon->SetActive(true);
    if (auto* image = loadingIcon->Get<Image>(); image && !image->GetSprite()) image->SetSprite(Wheel());
    StartRoutine(*loadingIcon, Turning(loadingIcon));
}

void LoadingImage::Hide(const Ref<SceneObject>& loadingIcon, bool needDestroy) {
    if (!loadingIcon) return;
    loadingIcon->SetActive(false);
    if (needDestroy) loadingIcon->Destroy();
}

}  // namespace app
