#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "app/editor/furniture/ItemPlacement.h"
#include "app/editor/walls/WallMeshes.h"
#include "document/furnishing/CabinetRow.h"
#include "document/furnishing/FurnitureArea.h"

namespace app {

class CarriedItems;
class DraggableFurnitureController;
class NearWalls;

// The other items on a wall's face or a ceiling, measured once for a drag. They attract the dragged one, so that things
// line up and cabinets close up; cabinets make way for it. All in the surface's frame, metres.
class Neighbours {
public:
    static constexpr float MagnetDistance = .05f;

    // Of a face, what stands on the floor against it counts too, and cabinets at those that continue it. `held`: what
    // the dragged one takes along.
    Neighbours(const DraggableFurnitureController& dragged, BasePlainController& plain, const NearWalls& walls,
               const CarriedItems& held);
    Neighbours(const Neighbours&) = delete;
    // Those that weren't put down return.
    ~Neighbours();

    BasePlainController& Plain() const { return *plain_; }
    // A row of cabinets goes on over all faces in one line.
    bool HasRowAt(const BasePlainController& plain) const { return row_ && isCabinet_ && IsInLine(plain); }
    // The dragged item as the surface sees it.
    struct Outline {
        Rect area;
        Point origin;
    };
    Outline OutlineOf(const DraggableFurnitureController& item, const ItemPlacement& place) const;

    // ---- Magnets: the way to the nearest one within reach ----
    std::optional<float> PullX(const Outline& dragged) const;
    std::optional<float> PullY(const Outline& dragged) const;

    // ---- Cabinets ----
    void MakeWayFor(const Outline& dragged);
    void Leave();
    // One step of the way to where they belong. False when all have arrived.
    bool Slide();
    // From where it is let go to the place that they have freed, or the nearest free one; they may move along a little
    // for it. None if there is no room.
    std::optional<float> ComeIn(const Outline& dragged) { return row_ ? row_->ComeIn(dragged.area) : 0; }
    // They move along for one that nobody drags; the way to its place, none if there is no room.
    std::optional<float> MakeRoomFor(Rect added) { return row_ ? row_->MakeRoomFor(added) : std::nullopt; }
    int TouchedSideOf(Rect place, bool isCorner) const { return row_ ? row_->TouchedSideOf(place, isCorner) : 0; }
    // Where they belong, however far they have come. Within the caller's transaction.
    void PutDown();

private:
    struct Neighbour {
        WeakRef<DraggableFurnitureController> item;  // none for a mere line
        Outline outline;
        bool pullsX, pullsY;
        float shownShift = 0;
        std::unique_ptr<CarriedItems> carried;  // what stands on it, once it makes way
    };
    void Add(const DraggableFurnitureController& dragged, DraggableFurnitureController& other);
    void AddLeaf(const FurnitureArea& leaf, float depth);
    Rect FromTheFront(const std::array<Vec3, 8>& corners) const;
    void AddLines(const DraggableFurnitureController& dragged);
    bool IsInLine(const BasePlainController& plain) const;
    bool HasBackToWall(const DraggableFurnitureController& other) const;
    BasePlainController* FaceAt(const ItemPlacement& place) const;
    float ShiftOf(size_t index) const;
    void Show(Neighbour& neighbour, float shift);

    WeakRef<BasePlainController> plain_;
    const CarriedItems& held_;
    bool isWall_, isHanging_, isCabinet_;
    WallStretch line_{};          // of a face and those that continue it
    std::vector<Neighbour> all_;  // the items first
    std::optional<CabinetRow> row_;
    size_t rowCount_ = 0;
};

}  // namespace app
