#include "app/editor/input/InputController.h"

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/input/HitTest.h"
#include "app/editor/scene/Drag.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/Device.h"
#include "document/core/Settings.h"
#include "engine/base/Frame.h"
#include "engine/canvas/EventSystem.h"

namespace app {

namespace {

constexpr float kSweep = 60;      // fingers in a second: no hand that aims at something starts so fast
constexpr double kTogether = .2;  // seconds within which two fingers come down that are to zoom

// What the finger would drag: a wall for the parts of one that can be changed, a window for its curtain.
Ref<AbstractController> DraggedFor(AbstractController* controller) {
    if (!controller || controller->IsDisposed() || controller->GetDrag()) return controller;
    const auto* part = dynamic_cast<const DraggableFurnitureController*>(controller);
    if (part && part->Whole()) return DraggedFor(part->Whole());
    auto* wall = WallController::FindIn(controller);
    return wall && wall->IsEditable() ? wall : controller;
}

Ref<AbstractController> Selected() {
    return DraggedFor(EditorHelper::Selection()->ActiveController().As<AbstractController>().Get());
}

// The wheel turns what lies under the pointer, and zooms elsewhere.
bool IsOverSelection(Vec2 pixels) {
    return Selected() && Selected()->GetScreenBounds(false, false).Contains(GuiUtils::InputToGui(pixels));
}

bool IsDraggable(AbstractController* controller) {
    const auto dragged = DraggedFor(controller);
    if (!dragged || dragged->IsDisposed() || !dragged->GetDrag()) return false;
    return !EditorHelper::IsFloor2D() || !HitTest::IsRoomEditingDragger(controller) || EditorHelper::EditRoomMode();
}

Drag* ActiveDrag() {
    const auto active = Selected();
    return active && !active->IsDisposed() ? active->GetDrag() : nullptr;
}

// Nothing keeps touches from the editor.
bool IsFree() { return !InputController::IsJoystickHeld() && !PleaseWaitPopup::IsShown() && !Dialog::IsShownModal(); }

BaseEditorView* ViewAtRest() {
    BaseEditorView* view = BaseEditorView::Current();
    return view && view->Stopped() ? view : nullptr;
}

}  // namespace

void InputController::Init() {
    GestureSystem::TwoFinger.Subscribe(*this, [this](TwoFingerAction action) {
        const bool isTurn = action == TwoFingerAction::Rotate;
        const bool isElsewhere = Input::Wheel().y != 0 && !IsOverSelection(Input::MousePosition());
        twoFinger_ = isTurn && (isElsewhere || !RotateAction::OfSelection()) ? TwoFingerAction::Pinch : action;
    });
    GestureSystem::Rotate.Subscribe(*this, [this](float degrees) { Rotated(degrees); });
    GestureSystem::Pinch.Subscribe(*this, [this](const PinchEvent& event) {
        Pinched(event);
        if (!event.fingers) twoFinger_ = TwoFingerAction::None;  // after the wheel a drag goes on
    });
    GestureSystem::TouchBegan.Subscribe(*this, [this](const TouchEvent& event) { TouchBegan(event); });
    GestureSystem::Drag.Subscribe(*this, [this](const TouchInfo& touch) { Dragged(touch); });
    GestureSystem::TouchEnded.Subscribe(*this, [this](const TouchEvent& event) { TouchEnded(event.touch); });
    GestureSystem::Tap.Subscribe(*this, [this](const TouchInfo& touch) { Tapped(touch); });
}

// ---- May it? ---------------------------------------------------------------------------------------------------

bool InputController::IsJoystickHeld() { return Input::Axis("Horizontal") != 0 || Input::Axis("Vertical") != 0; }

bool InputController::AllowDrag(Vec2 pixels) { return IsFree() && !GestureSystem::IsOverInterface(pixels); }

bool InputController::AllowDragFrom(Vec2 pixels) {
    if (AllowDrag(pixels)) return true;
    const auto hits = EventSystem::HitsAt(pixels);
    const bool isInScene = !hits.empty() && hits.front().distance > 0;
    return IsFree() && isInScene && !EventSystem::HandlerAtOrAbove(hits.front().object.Get(), PointerAction::Drag);
}

bool InputController::MayBeTap(Vec2 pixels) {
    const ProjectController* session = ProjectController::Instance();
    if (!session || !session->input || !session->input->onMeasure_) return false;
    return glm::distance(session->input->onMeasure_->touch.position, pixels) < EventSystem::DragThreshold();
}

bool InputController::AllowCameraDrag() {
    if (IsJoystickHeld()) return true;
    if (IsHeldByTool() || !IsFree()) return false;
    const ProjectController* session = ProjectController::Instance();
    if (session && session->input && session->input->state_ == State::Item) return false;
    return GestureSystem::TouchCount() <= 1 || TwoFinger() == TwoFingerAction::DragHorizontally ||
           TwoFinger() == TwoFingerAction::DragVertically;
}

TwoFingerAction InputController::TwoFinger() {
    const ProjectController* session = ProjectController::Instance();
    return session && session->input ? session->input->twoFinger_ : TwoFingerAction::None;
}

// ---- One touch, from its beginning to its end ------------------------------------------------------------------

void InputController::TouchBegan(const TouchEvent& event) {
    twoFinger_ = TwoFingerAction::None;
    if (GestureSystem::TouchCount() == 1) fingers_ = 0, isCameraMoving = false;  // the view's inputs say so when it is
    if (event.touch.finger == 0) beganAt_ = Frame::Now(), beganWithin_ = Input::MoveTime();
    const Vec2 pixels = event.touch.position;
    const bool isFree = AllowDrag(pixels), isOnMeasure = !isFree && AllowDragFrom(pixels),
               isOnly = GestureSystem::TouchCount() == 1;
    const bool wasOnMeasure = std::exchange(onMeasure_, {}).has_value();
    // Two fingers zoom, and the label goes with the one that is on it.
    if (!isOnly && (wasOnMeasure || isOnMeasure)) EventSystem::CancelPress();
    if (isOnMeasure && isOnly) onMeasure_ = event;
    else if (isFree || isOnMeasure) Begin(event);
}

void InputController::Begin(const TouchEvent& event) {
    fingers_++;
    if (event.touch.finger != 0) {
        if (Frame::Now() - beganAt_ < kTogether) TakeBackDrag();
        return MenuTouchEnded.Raise(true, false);
    }
    state_ = State::Undecided;
    first_ = event, isFromCatalog_ = false;
    MenuTouchBegan.Raise();
}

void InputController::Dragged(const TouchInfo& touch) {
    isAdding_ = false;
    if (MayBeTap(touch.position)) return;
    if (const auto began = std::exchange(onMeasure_, {})) {
        EventSystem::CancelPress();
        Begin(*began);
    }
    if (state_ == State::Undecided && first_) Decide(touch);
    if (state_ == State::Camera && twoFinger_ != TwoFingerAction::Rotate) {
        if (BaseEditorView* view = BaseEditorView::Current()) view->DoDrag(touch);
    } else if (state_ == State::Item && twoFinger_ != TwoFingerAction::Pinch) {
        if (Drag* drag = ActiveDrag()) drag->Move(touch);
    }
}

// Between the two fingers of a pinch the first one may have slipped: that draws no wall, and moves nothing.
void InputController::TakeBackDrag() {
    Drag* drag = state_ == State::Item && first_ && !isFromCatalog_ ? ActiveDrag() : nullptr;
    if (!drag) return;
    TouchInfo back = first_->touch;
    back.phase = TouchInfo::Phase::Canceled;
    drag->End(back);
    StartDrag({}, false);
}

void InputController::Decide(const TouchInfo& touch) {
    const Vec2 way = touch.position - first_->touch.position;
    const auto hit = HitTest::At(first_->center, {.isDrag = true, .onlyViewedRoom = EditorHelper::Is2D(), .way = way});
    controller_ = hit.controller;
    // Who sweeps over the plan wants to move it, not the wall where the finger happened to land. Its first report holds
    // all of its way, also what it went in the frame in which it came down.
    const float seconds = float(Frame::Now() - beganAt_) + beganWithin_;
    const bool isSweep = glm::length(touch.delta) > kSweep * Device::FingerSizeInPixels() * seconds;
    if (controller_ && fingers_ == 1 && ViewAtRest() && !isSweep && EditorHelper::EditRoomMode()) {
        if (HitTest::IsRoomEditingDragger(controller_.Get())) controller_->SetIsSelected(true);
        AbstractRoomController* viewed = BaseEditorView::ViewRoom();
        if (EditorHelper::DrawWallsMode() && !controller_->IsSelected() && viewed &&
            RoomSearch::GetRoomByController(controller_.Get()) == viewed) {
            controller_ = viewed;
            controller_->SetIsSelected(true);
        }
    }
    StartDrag(hit.point, false);
}

void InputController::StartDrag(Vec3 point, bool isAdding) {
    DragStarted.Raise();
    if (!first_) return;
    const bool isOne = isAdding || GestureSystem::TouchCount() == 1;
    const bool isSelected = controller_ && (controller_->IsSelected() || DraggedFor(controller_.Get()) == Selected());
    if (isOne && isSelected && IsDraggable(controller_.Get()) && !EditorHelper::IsVisitRoomMode()) {
        if (Drag* drag = ActiveDrag()) {
            state_ = State::Item;
            drag->Start(first_->center, point);
        }
    } else if (BaseEditorView* view = BaseEditorView::Current()) {
        state_ = State::Camera;
        view->StartDrag(first_->touch);
    }
}

void InputController::TouchEnded(const TouchInfo& touch) {
    isAdding_ = false;
    if (const auto last = std::exchange(pinchedAt_, {}))
        if (BaseEditorView* view = BaseEditorView::Current())
            view->EndPinch(GestureSystem::IsPause(Frame::Now() - *last));
    if (touch.finger != 0) return;
    isOnInterface_ = GestureSystem::IsOverInterface(touch.position);
    onMeasure_.reset();
    EndRotate();
    if (!first_) return;
    const Ref<InputController> self(this);  // the project may be closed by what follows
    const Ref<HistoryManager> history(&ProjectController::Instance()->History());
    history->OpenTransaction();
    Guarded("the end of a touch", [&] { Finish(touch); });
    first_.reset();
    history->CommitTransaction();
    state_ = State::None;
    controller_ = nullptr;
}

void InputController::Finish(const TouchInfo& touch) {
    SelectionManager& selection = *EditorHelper::Selection();
    // Whatever has moved something is no tap, however short and quick it was. A finger that rests is one, however long,
    // unless it has aimed at the beginning of a wall.
    const float time = EditorHelper::DrawWallsMode() ? float(Frame::Now() - beganAt_) : 0;
    const bool wasDragged = EditorHelper::RenderMode() || isFromCatalog_ || state_ == State::Item ||
                            state_ == State::Camera || fingers_ > 1 ||
                            GestureSystem::IsDragged(touch.position - first_->touch.position, time);
    bool isMissed = false;  // what lies under the finger is not what is selected now
    if (state_ == State::Camera) {
        if (BaseEditorView* view = BaseEditorView::Current()) view->EndDrag();
    } else if (state_ == State::Item) {
        if (Drag* drag = ActiveDrag()) drag->End(touch);
    } else if (state_ == State::Undecided && !EditorHelper::IsVisitRoomMode()) {
        if (!isCameraMoving && fingers_ == 1) {
            controller_ = HitTest::At(first_->center, {.isDrag = wasDragged, .atOnce = true}).controller;
            if (controller_) selection.Set(controller_->Domain(), controller_);
            else selection.Set(nullptr);
        }
        selection.lastTouchPosition = touch.position;
        selection.lastTouchInPlan = Camera::Main()->ScreenToWorld({touch.position, 0});
        isMissed = selection.ActiveController() != controller_;
    }
    MenuTouchEnded.Raise(wasDragged || isMissed, true);
    // What came by a button was no tap.
    if (!wasDragged && state_ != State::None && !isOnInterface_)
        if (BaseEditorView* view = ViewAtRest()) view->TouchEnded();
}

void InputController::Tapped(const TouchInfo& touch) {
    MenuTapped.Raise(touch);
    BaseEditorView* view = ViewAtRest();
    // A menu may have come there by this tap, or gone by the second of two.
    if (!view || !IsFree() || (isOnInterface_ && GestureSystem::IsOverInterface(touch.position))) return;
    if (touch.tapCount != 2) return view->OnTap(touch);
    const auto hit = HitTest::At(touch.position, {});
    if (hit.controller) view->PanToController(*hit.controller, hit.point, true);
}

// ---- Two fingers, or the wheel ---------------------------------------------------------------------------------

void InputController::Rotated(float degrees) {
    if (twoFinger_ != TwoFingerAction::Rotate || EditorHelper::IsVisitRoomMode() || Dialog::IsShownModal()) return;
    if (!rotate_ || !rotate_->GoesOn()) rotate_ = RotateAction::OfSelection(rotate_);
    if (!rotate_) return;
    rotate_->Add(degrees);
    // Nothing stays open after a notch of the wheel, whatever is held beside it.
    if (GestureSystem::TouchCount() == 0 || Input::Wheel().y != 0) EndRotate();
}

void InputController::EndRotate() {
    if (rotate_) rotate_->End();
}

void InputController::Pinched(const PinchEvent& event) {
    BaseEditorView* view = BaseEditorView::Current();
    if (!view || twoFinger_ != TwoFingerAction::Pinch || Dialog::IsShownModal()) return;
    if (event.fingers) pinchedAt_ = Frame::Now();
    view->OnPinch(event);
}

// ---- From the catalog ------------------------------------------------------------------------------------------

void InputController::BeginAdding(const Ref<Furniture>& furniture, const TouchInfo& touch) {
    beganAt_ = Frame::Now();
    MenuTouchBegan.Raise();
    EditorHelper::Selection()->Set(furniture);
    Hold(touch);
}

void InputController::Hold(const TouchInfo& touch) {
    first_ = TouchEvent{touch, touch.position};
    controller_ = EditorHelper::Selection()->ActiveController().As<AbstractController>();
}

void InputController::DragAdded(const TouchInfo& touch, bool byButton) {
    if (!first_) Hold(touch);  // the finger was lifted in the frame in which the item left the catalog
    if (!controller_ || controller_->IsDisposed()) return;
    if (Drag* drag = ActiveDrag()) drag->TakeFromCatalog();
    StartDrag(controller_->GetBoxCenter(), true);
    Dragged(touch);
    if (Drag* drag = ActiveDrag(); drag && !byButton) drag->CommitTransactionOnEndDrag();
    isAdding_ = true, isFromCatalog_ = !byButton;
}

void InputController::KeepAdded() {
    DragStarted.Raise();
    isAdding_ = true;
}

void InputController::EndAdding(const TouchInfo& touch) {
    if (!isAdding_) return;
    TouchEnded(touch);
    // Who was quick to undo it, or to minimise the window, has ended the step.
    ProjectController* session = ProjectController::Instance();
    if (session && !session->History().TransactionClosed()) session->History().CommitTransaction();
}

void InputController::CancelAdding() {
    if (state_ != State::Item || !isFromCatalog_ || !first_) return;
    TouchInfo back = first_->touch;
    back.phase = TouchInfo::Phase::Canceled;
    TouchEnded(back);
}

}  // namespace app
