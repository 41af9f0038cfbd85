/*
 * Tells each balloon where to point and when to go. Target works out the place anew at each call,
 * from a button or toolbar on screen or from a stored point, and CloseConditionsMatched compares
 * the present state of the editor with the situation the balloon speaks of. Two of them also
 * remember that they were shown, one in Settings and one in the session, by overriding EndHint.
 * The camera hint has no target: it sets its own position and listens for the gesture it asks for.
 */
#include "app/onboarding/hints/EditorBalloons.h"

#include "app/editor/catalog_ui/AddFurniture.h"
#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/plan2d/ModeCommands.h"
#include "app/editor/plan2d/WallCommands.h"
#include "app/editor/views3d/RenderCommands.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "app/ui/GuiUtils.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"

namespace app {

// ---- A wall or the floor ----

WallFloorBalloonHint::WallFloorBalloonHint(std::string text, Vec2 pixels)
    : BalloonHint(std::move(text), Device::IsLandscape() ? BalloonSide::Below : BalloonSide::Right),
      pixels_(pixels),
      activeController_(EditorHelper::Selection()->ActiveController()) {}

std::optional<Rect> WallFloorBalloonHint::Target() const {
    constexpr float kMenu = 68;
    // Turns screen pixels into interface units and centres the square on them: pixel 200 at scale
    // 2 is 100, so the corner lies at 66 and the square ends at 134.
    const Vec2 corner = pixels_ / Canvas::Scale() - kMenu / 2;
    return Rect{corner.x, corner.y, kMenu, kMenu};
}

// The controller was noted when the balloon was made, so selecting another wall closes it even
// while the toolbar stays up. The selection is tested before it is dereferenced.
bool WallFloorBalloonHint::CloseConditionsMatched() {
    return !ContextToolbar::IsShown() || !EditorHelper::Selection() ||
           EditorHelper::Selection()->ActiveController() != activeController_.Get();
}

// ---- Drawing walls ----

bool DrawWallsBalloonHint::IsActive() { return Target() && !CloseConditionsMatched() && BalloonHint::IsActive(); }

// However the balloon ends, it counts as shown. CloseConditionsMatched reads the same setting,
// which keeps IsActive false afterwards.
void DrawWallsBalloonHint::EndHint() {
    Settings::DrawWallsHintShowed.Set(true);
    BalloonHint::EndHint();
}

std::optional<Rect> DrawWallsBalloonHint::Target() const { return PlaceOf(FindScreenButton<DrawWall>()); }

bool DrawWallsBalloonHint::CloseConditionsMatched() {
    return EditorHelper::DrawWallsMode() || Settings::DrawWallsHintShowed();
}

// ---- Editing rooms ----

void EditRoomModeHint::SetContent(SceneObject& panel) {
    // The constructor passes an empty text, so it is filled in here, with the caption of the
    // button it points at put into the sentence.
    SetText(panel, "Text", I18n::Translate("#EditRoomHere", {"#ChangeRoom"}));
}

std::optional<Rect> EditRoomModeHint::Target() const { return PlaceOf(FindScreenButton<EditRoomModeSwitch>()); }
// Entering the room mode is what the balloon asks for; leaving 2D makes it pointless.
bool EditRoomModeHint::CloseConditionsMatched() { return !EditorHelper::Is2D() || EditorHelper::EditRoomMode(); }

// ---- Adding furniture ----

bool EditAddFurnitureHintFlowItem::IsActive() {
    // Asking whether this balloon is active can therefore close it.
    if (CloseConditionsMatched()) Close();
    return BalloonHint::IsActive();
}

void EditAddFurnitureHintFlowItem::EndHint() {
    // Without a panel the balloon hasn't been seen, and the flag stays set so that it can still
    // come. The panel is checked before the base class ends the hint.
    if (Panel() && EditorHelper::Session()) EditorHelper::Session()->needShowAddFurnitureHint = false;
    BalloonHint::EndHint();
}

std::optional<Rect> EditAddFurnitureHintFlowItem::Target() const {
    return EditorHelper::Is3D() && !EditorHelper::RenderMode() ? PlaceOf(FindScreenButton<AddFurniture>())
                                                               : std::nullopt;
}

bool EditAddFurnitureHintFlowItem::CloseConditionsMatched() {
    // A missing session counts as done, which also guards the dereference after it.
    return !EditorHelper::Session() || !EditorHelper::Session()->needShowAddFurnitureHint;
}

// ---- Photos ----

std::optional<Rect> EditMakePhotoBlueHintFlowItem::Target() const {
    auto shutter = PlaceOf(FindScreenButton<MakePhoto>());
    // The choice between photo and panorama stands above it, and stays free.
    const auto choice = PlaceOf(Main::BottomToolbar().Owner().Find("RenderModeUI").Get());
    // Stretches the target upwards to the top of that choice, so that a balloon above it clears
    // both. A shutter at 20 with a height of 60 and a choice ending at 120 give max(60, 100) =
    // 100. If either is missing, the target stays as found.
    if (shutter && choice) shutter->height = std::max(shutter->height, choice->Top() - shutter->y);
    return shutter;
}

bool EditMakePhotoBlueHintFlowItem::CloseConditionsMatched() {
    return !EditorHelper::Is3D() || !EditorHelper::RenderMode();
}

void EditCameraDragHintFlowItem::SetContent(SceneObject& panel) {
    // Any action other than the vertical drag gets the horizontal picture and text.
    const bool isVertical = dragAction_ == TwoFingerAction::DragVertically;
    GuiUtils::SetIcon(
        *panel.Find("Image")->Get<Image>(),
        isVertical ? "icon_3d_editor/icon/help/3d_help_v4@2x.png" : "icon_3d_editor/icon/help/3d_help_v3@2x.png",
        Color());
    SetText(panel, "Text",
            I18n::Translate(!isVertical           ? "#CameraHorizontallyDragHint"
                            : Device::IsDesktop() ? "#CameraVerticallyDragHintDesktop"
                                                  : "#CameraVerticallyDragHint"));
    // Once the right gesture has been seen, isDone_ stays true whatever gestures follow, and
    // CloseConditionsMatched picks it up.
    GestureSystem::TwoFinger.Subscribe(*this, [this](TwoFingerAction action) { isDone_ |= action == dragAction_; });
}

bool EditCameraDragHintFlowItem::SetPosition(Rectangle& panel) {
    // Placed 8 units below the top menu, whatever else is on screen.
    panel.SetAnchoredPosition({0, -float(GuiUtils::TopMenuHeight() + 8)});
    return true;
}

bool EditCameraDragHintFlowItem::CloseConditionsMatched() {
    return isDone_ || !EditorHelper::Is3D() || !EditorHelper::RenderMode();
}

// ---- Other people's designs ----

void FindIdeasHint::SetContent(SceneObject& panel) {
    BalloonHint::SetContent(panel);
    // Added to the base class's content: the button in the panel closes the hint by hand.
    panel.Find("Button")->Get<Button>()->Clicked.Subscribe(*this, [this] { Close(); });
}

std::optional<Rect> FindIdeasHint::Target() const {
    const SceneObject& middle = Main::TopToolbar().Panel("MiddleToolbar");
    // Where the title can't be placed, the balloon points at the whole middle of the toolbar.
    const auto title = PlaceOf(middle.Find("ViewTitle").Get());
    return title ? title : PlaceOf(&middle);
}

bool FindIdeasHint::CloseConditionsMatched() {
    // The screen is tested first, since there may be none to ask for its view.
    return !App::CurrentScreen() || App::CurrentScreen()->CurrentViewName() != "OnlineProjectsView";
}

}  // namespace app
