#pragma once

#include <optional>

#include "app/editor/dimensions/ChangeDimensionBase.h"
#include "app/editor/dimensions/DimensionMarker.h"

// What makes a measure tappable: add one of these to the object of a DimensionMarker that has its place. A tap opens
// the keypad for the length that it shows. It ends with that object.
namespace app {

class AbstractController;
class OpeningFurnitureController;
class WallController;
class WallSideController;

// Shows by the text's colour whether the measure can be tapped, and rings it while its keypad is open.
class MarkerBaseController : public Component {
public:
    DimensionMarker& Marker() const { return *marker_; }
    // It is large enough on the screen for a finger, and the editor's view and mode allow it.
    virtual bool IsClickable() const;
    // After a change of view or mode; zooming is followed by itself. `forceThumbnail`: for a picture, never tappable.
    void UpdateColor(bool forceThumbnail = false);
    // A lock, where its length is locked.
    virtual void ShowIcon() {}
    // What a tap does.
    void ShowPopup();

    void Created() override;

protected:
    virtual Ref<ChangeDimensionBase> MakeCommand() = 0;
    virtual document::Caption PopupTitle() const;
    virtual bool HasLock() const { return false; }

private:
    void ClickAreaSwitcher();

    WeakRef<DimensionMarker> marker_;
    bool hasProperScale_ = true, isThumbnail_ = false;
    Subscription closing_;  // of the keypad that it opened
};

// The sizes of walls and openings: tappable while rooms are edited.
class MarkerSizeController : public MarkerBaseController {
public:
    bool IsClickable() const override;
};

// The whole length of a wall.
class MarkerWallController final : public MarkerSizeController {
public:
    explicit MarkerWallController(WallController* wall);
    ~MarkerWallController() override;

private:
    Ref<ChangeDimensionBase> MakeCommand() override;

    WeakRef<WallController> wall_;
};

// The width of a door or window.
class MarkerOpeningController final : public MarkerSizeController {
public:
    explicit MarkerOpeningController(OpeningFurnitureController* opening);
    ~MarkerOpeningController() override;
    void ShowIcon() override;

private:
    Ref<ChangeDimensionBase> MakeCommand() override;
    bool HasLock() const override { return true; }

    WeakRef<OpeningFurnitureController> opening_;
};

// A stretch of a face between its corners and openings. The nearest opening on its left moves for it, else that on
// its right.
class MarkerWallFragmentController final : public MarkerSizeController {
public:
    MarkerWallFragmentController(WallSideController* wallSide, float segmentSize);
    ~MarkerWallFragmentController() override;
    void ShowIcon() override;

private:
    struct Neighbour {
        OpeningFurnitureController* opening = nullptr;
        int shiftDirection = -1;  // the side of it on which the stretch lies
    };
    Neighbour DetectOpeningForMove() const;
    Ref<ChangeDimensionBase> MakeCommand() override;
    bool HasLock() const override { return true; }

    WeakRef<WallSideController> wallSide_;
    float segmentSize_;
};

// The distance from the selected item to something beside it. Not tappable where its text lies on the item.
class MarkerFurnitureController final : public MarkerBaseController {
public:
    // Whenever the length is set, also to the same.
    Event<> OnUpdateLength;
    // In the present view.
    static bool IsFurnitureMarkersClickable();

    // `direction`: from the item to the measure, in the frame of the item's surface.
    explicit MarkerFurnitureController(std::optional<Vec2> direction = {}) : direction_(direction) {}
    void SetDirection(std::optional<Vec2> direction) { direction_ = direction; }
    float Length() const { return length_; }
    void SetLength(float metres);
    // After the measure has been placed. Beside a door or window in 3D it then shows the gap along the wall.
    void UpdateMarker(float length);
    bool IsClickable() const override;

private:
    Ref<ChangeDimensionBase> MakeCommand() override;
    document::Caption PopupTitle() const override { return "#SetDistance"; }
    bool EnableClickArea() const;
    // One doesn't see its text.
    bool IsBehind(const AbstractController& item) const;
    void CorrectLengthValue();

    std::optional<Vec2> direction_;
    float length_ = 0;
};

}  // namespace app
