#pragma once

#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/walls/WallController.h"

// The lengths behind the labels of the plan, and the release of those that stay locked once they are typed.
namespace app {

// The length of one wall, whatever is selected.
class ChangeByMarkerWallLength final : public ChangeDimension {
public:
    ChangeByMarkerWallLength(document::Caption title, WallController* wall)
        : ChangeDimension(IChangeLengthController::Length, false, std::move(title)), wall_(wall) {}
    IChangeLengthController* GetLengthController() const override;

private:
    WeakRef<WallController> wall_;
};

// The width of a door or window. It is locked afterwards.
class ChangeByMarkerOpeningLength final : public ChangeDimensionBase {
public:
    ChangeByMarkerOpeningLength(document::Caption title, OpeningFurnitureController* opening)
        : ChangeDimensionBase(std::move(title)), opening_(opening) {}

    OpeningFurnitureController* GetOpening() const { return opening_.Get(); }
    float Value() const override;
    void SetValue(float metres) override;
    float LikelyMost() const override;

private:
    WeakRef<OpeningFurnitureController> opening_;
};

// The stretch of wall beside a door or window, which moves for it. The stretch is locked afterwards.
class ChangeByMarkerOpeningPos final : public ChangeDimensionBase {
public:
    // `shiftDir`: 1 for the stretch on the opening's right, -1 for that on its left.
    ChangeByMarkerOpeningPos(document::Caption title, OpeningFurnitureController* opening, float segmentSize,
                             int shiftDir)
        : ChangeDimensionBase(std::move(title)), opening_(opening), segmentSize_(segmentSize), shiftDir_(shiftDir) {}

    OpeningFurnitureController* GetOpening() const { return opening_.Get(); }
    int ShiftDir() const { return shiftDir_; }
    float Value() const override { return segmentSize_; }
    void SetValue(float metres) override;
    float MinValue() const override { return 0; }
    float LikelyMost() const override;

private:
    WeakRef<OpeningFurnitureController> opening_;
    float segmentSize_;
    int shiftDir_;
};

// The distance from the selected item to something beside it. The item moves; for a curtain, its window.
class ChangeByMarkerFurniturePos final : public ChangeDimensionBase {
public:
    // `markerPos`: where the label stands in the world. `direction`: from the item to it, in the frame of the item's
    // surface; without one, the axis along which the label is farther away.
    ChangeByMarkerFurniturePos(document::Caption title, float length, Vec3 markerPos, std::optional<Vec2> direction)
        : ChangeDimensionBase(std::move(title)), length_(length), markerPos_(markerPos), direction_(direction) {}

    float Value() const override { return length_; }
    void SetValue(float metres) override;
    float MinValue() const override { return 0; }
    float MaxValue() const override;

private:
    Vec2 CalcShift(Vec2 toMarker, float metres) const;

    float length_;
    Vec3 markerPos_;
    std::optional<Vec2> direction_;
};

// The keypad's "Unlock": applies what was typed, then releases the lock. Enabled while there is one.
class UnlockCommand : public Command {
public:
    // The one that suits the length; none for lengths that know no lock.
    static Ref<UnlockCommand> For(const ChangeDimensionBase& dimension, std::function<void()> onApply);

    bool Enabled() const override { return IsLocked(); }
    void Click() override;
    virtual bool IsLocked() const = 0;

protected:
    UnlockCommand(OpeningFurnitureController* opening, std::function<void()> onApply)
        : opening_(opening ? &opening->GetOpening() : nullptr), onApply_(std::move(onApply)) {}
    virtual void Unlock() = 0;

    Ref<Opening> opening_;  // another controller may show it after the change

private:
    std::function<void()> onApply_;
};

class UnlockOpeningController final : public UnlockCommand {
public:
    UnlockOpeningController(const ChangeByMarkerOpeningLength& dims, std::function<void()> onApply)
        : UnlockCommand(dims.GetOpening(), std::move(onApply)) {}
    bool IsLocked() const override { return opening_ && opening_->Locked(); }

private:
    void Unlock() override;
};

class UnlockWallFragmentController final : public UnlockCommand {
public:
    UnlockWallFragmentController(const ChangeByMarkerOpeningPos& dims, std::function<void()> onApply)
        : UnlockCommand(dims.GetOpening(), std::move(onApply)), direction_(dims.ShiftDir()) {}
    bool IsLocked() const override;

private:
    void Unlock() override;

    int direction_;
};

}  // namespace app
