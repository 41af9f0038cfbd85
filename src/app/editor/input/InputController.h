#pragma once

#include <optional>

#include "app/editor/input/RotateAction.h"
#include "app/editor/scene/AbstractController.h"
#include "app/shell/gestures/GestureSystem.h"
#include "document/model/Furniture.h"

namespace app {

// Decides what the fingers do in an open project: select, drag the selected item, turn it, or move the camera. There is
// one for each session.
//
// A touch begins undecided. Its first real movement over the selected item drags that, any other one moves the camera;
// without a movement, what lies under the finger is selected when it is lifted.
class InputController final : public Object {
public:
    // A touch there is meant for the editor, not for the interface above it.
    static bool AllowDrag(Vec2 pixels);
    // Or a tap is meant for a length's label, and a drag for what lies below that.
    static bool AllowDragFrom(Vec2 pixels);
    // The finger has come down on such a label, and hasn't gone farther than one slips in a tap.
    static bool MayBeTap(Vec2 pixels);
    // Nothing else follows the fingers, and with two of them they go the same way. Where they are by now doesn't
    // matter: during a slow frame they come to what lay beside them.
    static bool AllowCameraDrag();
    // What the two fingers of the present touch mean.
    static TwoFingerAction TwoFinger();
    // The on-screen joystick is pushed; it moves the camera.
    static bool IsJoystickHeld();

    // A tool of the plan has taken the finger for itself.
    static inline auto& IsHeldByTool = *new Hook<bool()>("InputController::IsHeldByTool");

    // A touch stopped a gliding camera: it selects nothing. The view inputs say so.
    bool isCameraMoving = false;

    // ---- An item from the catalog follows the finger that took it ----
    void BeginAdding(const Ref<Furniture>& furniture, const TouchInfo& touch);
    // `byButton`: no finger is on it.
    void DragAdded(const TouchInfo& touch, bool byButton);
    // It came by a button, and stays where it is.
    void KeepAdded();
    void EndAdding(const TouchInfo& touch);
    // While the finger is still down. The rest of its way does nothing.
    void CancelAdding();

    // ---- What else wants to know, filled by the tools ----
    // The menu beside the selection: a touch began; it was the last finger, and it dragged; a drag began; a tap.
    static inline auto& MenuTouchBegan = *new Event<>();
    static inline auto& MenuTouchEnded = *new Event<bool /*wasDragged*/, bool /*isLast*/>();
    static inline auto& DragStarted = *new Event<>();
    static inline auto& MenuTapped = *new Event<const TouchInfo&>();

protected:
    void Init() override;

private:
    enum class State { None, Undecided, Item, Camera };

    void TouchBegan(const TouchEvent& event);
    void Begin(const TouchEvent& event);
    void Dragged(const TouchInfo& touch);
    void Decide(const TouchInfo& touch);
    void TakeBackDrag();
    void Hold(const TouchInfo& touch);
    void StartDrag(Vec3 point, bool isAdding);
    void TouchEnded(const TouchInfo& touch);
    void Finish(const TouchInfo& touch);
    void Tapped(const TouchInfo& touch);
    void Rotated(float degrees);
    void EndRotate();
    void Pinched(const PinchEvent& event);

    State state_ = State::None;
    TwoFingerAction twoFinger_ = TwoFingerAction::None;
    Ref<AbstractController> controller_;  // under the first finger, or being added
    std::optional<TouchEvent> first_;
    std::optional<TouchEvent> onMeasure_;  // until it is dragged
    double beganAt_ = 0;
    float beganWithin_ = 0;            // seconds before that
    std::optional<double> pinchedAt_;  // until one of the two fingers is lifted
    int fingers_ = 0;                  // that came down on the scene since none was down
    bool isOnInterface_ = false;       // where the first finger was lifted, before a menu came there
    bool isAdding_ = false;
    bool isFromCatalog_ = false;  // dragged from there: however short the rest of its way, it is no tap
    std::optional<RotateAction> rotate_;
};

}  // namespace app
