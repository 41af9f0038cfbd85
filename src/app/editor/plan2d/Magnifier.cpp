/*
 * Draws a small dragged item a second time, in a square picture beside the finger. Show tests the
 * item and adds the component to a new object; Created gives it a camera that copies the main one
 * but draws into a texture, and the popup shows that texture. From then on LateStep follows the
 * selected item and the finger, and ends the loupe when either is gone. One loupe exists at a
 * time, held by Shown.
 */
#include "app/editor/plan2d/Magnifier.h"

#include "app/editor/scene/AbstractController.h"
#include "app/shell/gestures/GestureSystem.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "app/ui/GuiUtils.h"
#include "document/core/AppSettingsController.h"
#include "document/model/Opening.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

// Pixels.
int FingerSize() { return int(Device::FingerSizeInPixels()); }
int MaxObjectSize() { return FingerSize() / 2; }
int MagnifierSize() { return 3 * FingerSize(); }

Vec2 Finger() { return GuiUtils::InputToGui(GestureSystem::PointerPosition()); }

Ref<SceneObject>& Shown() {
    // Allocated once and never freed, so no destructor runs for it when the program ends.
    static auto* object = new Ref<SceneObject>();
    return *object;
}

bool CanShow(const AbstractController& item) {
    if (!AppSettingsController::AppSettingsData().showMagnifier || !Camera::Main() || item.Domain().As<Opening>())
        return false;
    const Rect bounds = item.GetScreenBounds(false, false);
    // With a finger of 80 pixels, the item must be under 40 in both directions and its centre less
    // than 20 from the finger along each axis.
    const Vec2 away = glm::abs(Finger() - bounds.Center());
    return std::max(bounds.width, bounds.height) < float(MaxObjectSize()) &&
           std::max(away.x, away.y) < float(MaxObjectSize() / 2);
}

}  // namespace

void Magnifier::Show(AbstractController& item) {
    if (!CanShow(item)) return;
    Hide();
    Shown() = SceneObject::Create("MagnifierCamera");
    Shown()->Add<Magnifier>(&item);
}

void Magnifier::Hide() {
    if (Shown()) Shown()->Destroy();
}

Magnifier::Magnifier(AbstractController* item) : item_(item) {}
Magnifier::~Magnifier() = default;

void Magnifier::Created() {
    camera_ = Owner().Add<Camera>();
    camera_->CopyFrom(*Camera::Main());
    camera_->mask &= ~Layers::Mask(Layers::SizeMarkersNew, Layers::UI);  // measures and handles would hide the item
    camera_->clear = Camera::Clear::Color;
    camera_->background.a = 1;
    camera_->viewport = {0, 0, 1, 1};
    camera_->target = Make<RenderTexture>(MagnifierSize(), MagnifierSize());
    popup_ = Templates::Instantiate("Hints/Magnifier", &Canvas::PopupLayer().Owner());
    if (!popup_) return;
    Rectangle& area = *Rectangle::Of(popup_.Get());
    if (area.IsMirrored()) area.Mirror();
    // The texture is sized in pixels, the popup in interface units, hence the division.
    area.SetSize(Vec2(float(MagnifierSize()) / Device::DpiScale()));
    popup_->GetBelow<RawImage>()->SetTexture(camera_->target);
    UpdatePosition();
}

void Magnifier::Destroyed() {
    if (popup_) popup_->Destroy();
}

void Magnifier::LateStep() {
    // On another surface the item has another controller.
    SelectionManager* selection = EditorHelper::Selection();
    item_ = selection ? selection->ActiveController().As<AbstractController>().Get() : nullptr;
    // UpdatePosition uses the item, the popup and the main camera without a test, so this must
    // come first.
    if (!item_ || !popup_ || !Camera::Main() || GestureSystem::TouchCount() == 0) return Hide();
    UpdatePosition();
}

void Magnifier::UpdatePosition() {
    const Camera& main = *Camera::Main();
    const SceneObject& eye = main.Owner();
    const Vec3 item = item_->GetBoxCenter(), way = item - eye.Position();
    // The loupe's part of the main view's height: 240 of 1200 pixels give 0.2. Seeing only that
    // part of the scene keeps the item at its size on the screen.
    const float share = float(MagnifierSize()) / main.PixelSize().y;
    if (main.isOrthographic) {
        // Moves the eye sideways only, until the item lies straight ahead. Its depth stays the
        // same.
        Owner().SetPosition(item - eye.Forward() * glm::dot(way, eye.Forward()));
        Owner().SetRotation(eye.Rotation());
        camera_->orthographicSize = main.orthographicSize * share;
    } else {
        Owner().SetPosition(eye.Position());
        Owner().SetRotation(LookRotation(way, eye.Up()));
        // Half the height that the loupe covers at the item's depth. At depth 10, with a field of
        // view of 60 degrees and a share of 0.2, that is about 1.15, which gives the loupe some 13
        // degrees. The clamp keeps the sine in range and the angle above zero.
        const float half = glm::dot(way, eye.Forward()) * std::tan(ToRadians(main.fieldOfView) / 2) * share;
        camera_->fieldOfView = 2 * ToDegrees(std::asin(std::clamp(half / glm::length(way), .001f, .9f)));
    }
    const Vec2 place = GetMagnifierObjectPosition(Finger() / Device::DpiScale());
    // The place counts y downwards from the top, the anchored position upwards.
    Rectangle::Of(popup_.Get())->SetAnchoredPosition({place.x, -place.y});
}

Vec2 Magnifier::GetMagnifierObjectPosition(Vec2 finger) {
    const float half = float(MagnifierSize()) / 2 / Device::DpiScale();
    // With a finger of 80 pixels and a scale of 2, half is 60, away 100 and needed 160. A finger
    // at y 200 puts the middle at 100, so the loupe spans 40 to 160 and clears the finger's centre
    // by 40. At y 120 it would leave the screen.
    const float away = float(FingerSize()) / Device::DpiScale() + half, needed = away + half;
    if (finger.y >= needed) return finger - Vec2(0, away);
    if (!Device::IsLandscape()) return finger + Vec2(0, away);
    // Goes right when there is no room on the left: with needed at 160, x 100 gives 200, and x 300
    // gives 200 as well.
    return finger + Vec2(finger.x < needed ? away : -away, 0);
}

}  // namespace app
