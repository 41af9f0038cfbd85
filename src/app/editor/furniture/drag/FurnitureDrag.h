#pragma once

#include <memory>

#include "app/editor/furniture/ItemPlacement.h"
#include "app/editor/scene/Drag.h"
#include "engine/base/Routine.h"

namespace app {

class DraggableFurnitureController;
class Neighbours;
struct PlaneChange;

// Moves a placed item by a finger, in every view. Each step asks anew where the finger wants it, and lets the rules of
// this folder correct that, in turn:
//
//     Grip, DragSurfaces   under the finger, on the surface that it means, within that
//     PlaneChange          onto a wall or off it; turned to a wall; flush with it
//     Neighbours           cabinets make way; magnets
//     Stacking             on top of what lies below
//
// No rule builds on its own last answer, so nothing trembles or creeps. Until the finger lifts, the item and all that
// moves with it are only shown elsewhere; only doors and windows, and a change of surface, reach the plan before. The
// drag goes on with the new controller that the item gets then, and all of it is one step of the history.
class FurnitureDrag final : public Object, public Drag {
public:
    explicit FurnitureDrag(DraggableFurnitureController& item);
    ~FurnitureDrag() override;

    void Start(Vec2 pixels, Vec3 point) override;
    void Move(const TouchInfo& touch) override;
    void End(const TouchInfo& touch) override;
    void TakeFromCatalog() override { isFromCatalog_ = true; }
    void CommitTransactionOnEndDrag() override;

    bool IsDragging() const { return bool(state_); }
    // The item has changed under the finger: its model has come, or it was turned.
    void ItemChanged();
    // No finger will end it. What wasn't written to the plan returns.
    void Abandon();

    // For what is shown only during a drag, or only without one: a loupe, sizes, hints.
    static inline auto& Started = *new Event<DraggableFurnitureController&>();
    static inline auto& Ended = *new Event<DraggableFurnitureController&, bool /*hasMoved*/>();

private:
    struct State;

    void Step();
    ItemPlacement UnderFinger(bool hasSwitched);
    ItemPlacement Turned(float rotation);
    bool ChangePlane(const PlaneChange& change, const ItemPlacement& place);
    void ComeOnto(const ItemPlacement& to, float heading);
    void Attract(ItemPlacement& place);
    void Rest(ItemPlacement& place, const Ray& finger);
    void Show(const ItemPlacement& place);
    Neighbours* NeighboursAt(const ItemPlacement& place);
    void BeginOnSurface();
    void BeginInRow();
    void LookLikeOthers();
    void ComeToFreePlace();
    void LeaveCabinets();
    void HangAboveTables();
    void ReturnToStart();
    void TakeBack();
    void TakeOut();
    void HandOver(const std::function<void()>& change);
    void HoldStep();
    void WatchHistory();
    static Routine Animating(WeakRef<FurnitureDrag> drag);

    WeakRef<DraggableFurnitureController> item_;
    std::unique_ptr<State> state_;  // from Start() to End()
    bool isFromCatalog_ = false, commitsAtEnd_ = false;
    bool holdsStep_ = false;  // a transaction of its own is open
    Subscription history_;
};

}  // namespace app
