/*
 * Decides when the menu beside the selection opens, moves and closes. Create() subscribes to
 * touches, camera moves and the late phase of the frame, and one shared state holds the menu, what
 * it was last shown for and the places it has kept clear of. The start of a touch records whether
 * the menu stood there, its end decides whether to show it, and the late step moves it along with
 * the camera and the controls around it. Toolbars that were hidden for the menu come back from
 * that late step, not from Hide().
 */
#include "app/editor/context_menu/ContextToolbar.h"

#include <algorithm>

#include "app/editor/context_menu/MenuTarget.h"
#include "app/editor/furniture/AbstractMarkers.h"
#include "app/editor/input/InputController.h"
#include "app/editor/scene/AbstractRoomController.h"
#include "app/editor/scene/SelectionView.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/WallLengths.h"
#include "app/editor/walls/WallSideController.h"
#include "app/shell/Main.h"
#include "app/state/EditorHelper.h"
#include "app/ui/AppHooks.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/NotificationPrompt.h"
#include "app/ui/popups/PopupsManager.h"
#include "app/ui/toolbars/ExtraToolbar.h"
#include "app/ui/widgets/UISimpleJoystick.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Canvas.h"

namespace app {

namespace {

// Dispose() replaces it as a whole, so a field added here starts afresh with each menu unless
// Create() carries it over, as it does with hasHiddenToolbars.
struct State {
    Ref<ContextMenu> menu;
    // What it was last shown for.
    WeakRef<DomainObject> object;
    // Weak, so that remembering a controller doesn't keep it alive; LateStep() hides the menu once
    // it is gone.
    WeakRef<AbstractController> controller;
    ClickZone part = ClickZone::Center;
    // What it has kept clear of; handles and lengths come a frame after their selection.
    std::vector<Rect> bars, knobs, lengths;
    bool isInUse = false;  // one of its buttons has moved the knobs
    bool wasShownOnTouchBegan = false, hasHiddenToolbars = false, hasCameraMoved = false;
    std::vector<Subscription> listening;
};

State& Now() {
    // Never deleted, so it is still there whatever else is destroyed at exit.
    static auto* state = new State();
    return *state;
}

AbstractController* Active() {
    SelectionManager* selection = EditorHelper::Selection();
    return selection ? selection->ActiveController().As<AbstractController>().Get() : nullptr;
}

// A wall and its corners have a menu each.
ClickZone PartOf(AbstractController* controller) {
    const auto* wall = dynamic_cast<IWallInPlan*>(controller);
    return wall ? wall->HeldAt() : ClickZone::Center;
}

// Also called where the menu stays hidden, so that the next tap is compared with what was selected
// last.
void Remember(Ref<DomainObject> object, AbstractController* controller) {
    State& now = Now();
    now.object = object, now.controller = controller, now.part = PartOf(controller);
}

// Parts of the house, which one edits together with the plan.
bool KeepsToolbars(AbstractController* controller) {
    return dynamic_cast<WallSideController*>(controller) || dynamic_cast<FloorController*>(controller) ||
           dynamic_cast<AbstractRoomController*>(controller) || dynamic_cast<IWallInPlan*>(controller);
}

// What the editor's own bars and open panels cover.
std::vector<Rect> Bars() {
    Layout::Now();
    // The result is compared exactly with the one kept from before: an element that comes, goes or
    // shifts makes the menu look for a new place.
    std::vector<Rect> taken;
    const auto add = [&](const SceneObject* element) {
        if (Rectangle::Of(element) && element->IsActiveInHierarchy()) taken.push_back(ContextMenu::PlaceOf(*element));
    };
    add(&Main::TopToolbar().Owner());
    // Takes the buttons one by one rather than the whole bar, so the room between them stays free
    // for the menu.
    for (const Button* button : Main::BottomToolbar().Owner().GetAllBelow<Button>(false)) add(&button->Owner());
    for (const auto* joystick : Main::BottomToolbar().Owner().GetAllBelow<UISimpleJoystick>(false))
        add(&joystick->Owner());
    for (const ExtraToolbar* strip : Canvas::ToolbarLayer().Owner().GetAllBelow<ExtraToolbar>(false))
        add(&strip->Owner());
    // Returning false keeps the search going, so that each open popup is added and not just the
    // first.
    PopupsManager::Any([&](IPopup& popup) { return add(popup.Instance()), false; });
    return taken;
}

// The handles that turn and move the selection.
std::vector<Rect> Knobs() {
    std::vector<Rect> taken;
    for (const SceneObject* knob : AbstractMarkers::ShownKnobs())
        if (Rectangle::Of(knob) && knob->IsActiveInHierarchy()) taken.push_back(ContextMenu::PlaceOf(*knob));
    return taken;
}

std::vector<Rect> Lengths() {
    std::vector<Rect> texts;
    for (const SceneObject* text : ContextToolbar::LengthsToType()) texts.push_back(ContextMenu::PlaceOf(*text));
    return texts;
}

// Never from under the pointer, which may want to press "Rotate" again; and after that only for a knob that it hides.
bool GivesWayToKnobs() {
    State& now = Now();
    if (Knobs() == now.knobs && Lengths() == now.lengths) return false;
    // Under the pointer the menu stays, and isInUse remembers that. If "Rotate" shifts the knobs,
    // the menu stands still; once the pointer has left, it moves only if it covers the centre of a
    // knob. Without the flag, the changed knobs alone would be enough to move it. UpdatePosition()
    // clears the flag.
    if (now.menu->Covers(GestureSystem::PointerPosition())) return now.isInUse = true, false;
    return !now.isInUse || std::ranges::any_of(AbstractMarkers::ShownKnobs(), [&](const SceneObject* knob) {
        return Rectangle::Of(knob) && now.menu->Covers(Rectangle::Of(knob)->ScreenRect().Center());
    });
}

void UpdatePosition(AbstractController& controller) {
    State& now = Now();
    // Kept as the measure for later frames: LateStep() compares the present places with these, so
    // they must be renewed whenever the menu is placed.
    now.bars = Bars(), now.knobs = Knobs(), now.lengths = Lengths(), now.isInUse = false;
    std::vector<Rect> taken = now.bars;
    taken.insert(taken.end(), now.knobs.begin(), now.knobs.end());
    ContextMenu::Target target = MenuTargetOf(controller);
    target.texts = now.lengths;
    now.menu->Show(target, taken);
}

void TouchBegan() {
    // Recorded now, since the menu may already be hidden by this same touch when TouchEnded()
    // asks.
    Now().wasShownOnTouchBegan = ContextToolbar::IsShown() && !NotificationPrompt::IsShown();
    if (Now().wasShownOnTouchBegan) Dialog::HideAllButNotices();
}

void TouchEnded(bool wasDragged) {
    const ProjectController* session = ProjectController::Instance();
    if (!session || wasDragged) return;
    State& now = Now();
    const Ref<DomainObject> selected = session->selection->Get(), clicked = session->selection->GetClicked();
    const auto* floor = dynamic_cast<FloorController*>(Active());
    // Nothing, a level, or the floor that belongs to a level as a whole: a tap on these closes the
    // menu. The selection is remembered all the same, for the comparison at the next tap.
    if (!selected || selected.As<Level>() || (floor && floor->ParentRoom() && floor->ParentRoom()->IsLevel())) {
        Remember(selected, Active());
        return ContextToolbar::Hide();
    }
    // Tapped again, it stays closed.
    if (now.wasShownOnTouchBegan && selected.Get() == now.object.Get() && Active() == now.controller.Get() &&
        PartOf(Active()) == now.part)
        return;
    // Who taps beside furniture wants to be rid of its menu, not to have that of the floor or the wall.
    const bool wasFurniture = dynamic_cast<Furniture*>(now.object.Get()) && !KeepsToolbars(now.controller.Get());
    // Once the floor or wall is remembered in place of the furniture, wasFurniture is false, so
    // the next tap on it can show its menu.
    if (wasFurniture && clicked.As<AbstractPlain>()) {
        Remember(selected, Active());
        return ContextToolbar::Hide();
    }
    if (!session->input->isCameraMoving && !InputController::IsJoystickHeld()) ContextToolbar::Show();
}

// Other than a notice, which is no reason to wait.
bool IsAnySheetOpen() {
    return PopupsManager::Any([](IPopup& popup) { return !dynamic_cast<NotificationBox*>(&popup); });
}

void LateStep() {
    State& now = Now();
    // Read and cleared in one go: many camera moves within a frame place the menu once, and those
    // made while it is hidden don't linger.
    const bool hasCameraMoved = std::exchange(now.hasCameraMoved, false);
    if (ContextToolbar::IsShown()) {
        const SelectionManager* selection = EditorHelper::Selection();
        // Has to come before UpdatePosition(), which takes the controller by reference and so
        // needs one that still exists.
        if (!now.controller || now.controller->IsDisposed() || !selection || selection->Get().Get() != now.object.Get())
            ContextToolbar::Hide();
        else if (hasCameraMoved || Bars() != now.bars || GivesWayToKnobs()) UpdatePosition(*now.controller);
    } else if (now.hasHiddenToolbars && GestureSystem::TouchCount() == 0 && !IsAnySheetOpen()) {
        // Cleared so that the toolbars are brought back once, not in each frame that follows.
        now.hasHiddenToolbars = false;
        AppHooks::ShowEditorToolbars(true);
    }
}

}  // namespace

ContextMenu& ContextToolbar::Create() {
    // Dispose() resets the state. Without this copy, toolbars hidden for the former menu would
    // stay hidden, as LateStep() would not know of them.
    const bool hasHiddenToolbars = Now().hasHiddenToolbars;
    Dispose();
    State& now = Now();
    now.hasHiddenToolbars = hasHiddenToolbars;
    now.menu = Make<ContextMenu>();
    now.listening.push_back(InputController::MenuTouchBegan.Subscribe(TouchBegan));
    now.listening.push_back(
        InputController::MenuTouchEnded.Subscribe([](bool wasDragged, bool) { TouchEnded(wasDragged); }));
    now.listening.push_back(InputController::DragStarted.Subscribe(Dialog::HideAllButNotices));
    now.listening.push_back(InputController::MenuTapped.Subscribe([](const TouchInfo& touch) {
        if (touch.tapCount == 2) Hide();
    }));
    now.listening.push_back(EditorHelper::CameraMoved.Subscribe([] { Now().hasCameraMoved = true; }));
    now.listening.push_back(Frame::On(Frame::Phase::Late).Subscribe(LateStep));
    return *now.menu;
}

void ContextToolbar::Dispose() {
    // The state is emptied before the menu is disposed, so code that asks for the menu meanwhile
    // finds none rather than one that is half gone.
    const State before = std::exchange(Now(), {});
    if (before.menu) before.menu->Dispose();
}

ContextMenu* ContextToolbar::Menu() { return Now().menu.Get(); }

void ContextToolbar::Show(AbstractController* controller) {
    State& now = Now();
    if (!now.menu || !ProjectController::Instance() || EditorHelper::IsVisitRoomMode()) return Hide();
    EditorHelper::SetResizeMode(false);
    // A controller that is already disposed counts as none given.
    if (!controller || controller->IsDisposed()) controller = Active();
    Remember(EditorHelper::Selection()->Get(), controller);
    if (!controller || controller->IsDisposed() || !now.menu->HasButtons()) return Hide();

    // True for furniture, for instance; LateStep() acts on it after the menu is hidden. For parts
    // of the house it is false, and the toolbars show beside the menu at once.
    now.hasHiddenToolbars = !KeepsToolbars(controller);
    AppHooks::ShowEditorToolbars(!now.hasHiddenToolbars);
    UpdatePosition(*controller);
    // Its menu stands at the screen's edge: a flash says what is meant.
    if (EditorHelper::Is3D() && IsMenuAtScreenEdge(*controller)) {
        const auto face = controller->Owner().Find("FRONT_SIDE");
        if (SceneObject* meant = face ? face.Get() : controller->Asset())
            SelectionView::Show(*meant, SelectionType::HighlightOnce);
    }
    // The second tap of a double tap must not land on a button.
    now.menu->SuspendInteraction(GestureSystem::TimeBetweenTaps());
    Shown.Raise(*controller);
}

void ContextToolbar::Hide() {
    if (Now().menu) Now().menu->Hide();
}

bool ContextToolbar::IsShown() { return Now().menu && Now().menu->IsShown(); }

}  // namespace app
