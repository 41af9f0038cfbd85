#pragma once

#include <memory>

#include "app/editor/scene/Drag.h"
#include "engine/base/Event.h"
#include "engine/scene/Component.h"

namespace app {

class LevelController;
class Wall2DController;

// A finger moves the selected wall of a level, by a corner or by its body; or, while walls are drawn, it draws a new
// one. All of it is one step of the history, or nothing: a drag that ends on a spoilt plan, is cancelled or loses its
// wall is taken back.
//
// Each step starts from the plan as the drag found it: the finger's offset is snapped (WallMagnets, right angles), the
// walls are moved (WallMover), and the result is shown (PlanEdit).
class WallDrag final : public Component, public Drag {
public:
    static WallDrag& Of(LevelController& level);
    WallDrag();
    ~WallDrag() override;

    void Start(Vec2 pixels, Vec3 point) override;
    void Move(const TouchInfo& touch) override;
    void End(const TouchInfo& touch) override;
    void TakeFromCatalog() override { isFromCatalog_ = true; }
    void CommitTransactionOnEndDrag() override;
    void Step() override;

    // None while nothing is dragged.
    Wall2DController* Dragged() const;
    // After each step, and at the end.
    static inline auto& Stepped = *new Event<WallDrag&>();
    // A wall was drawn or moved by hand, or, with false, that was tried.
    static inline auto& Finished = *new Event<bool>();

private:
    struct State;
    LevelController& GetLevel() const;
    Wall2DController* StartWall();
    Vec2 FirstPoint(Vec2 way) const;
    void BeginAt(Vec2 point);
    bool GoesOn();
    void Draw(Vec2 finger);
    void SnapFixedEnd();
    void StraightenTo(Vec2 corner, Vec2 way);
    void GoOnStraight();
    Vec2 MeetLevel(document::Wall& met, Vec2 corner, Vec2 way);
    Vec2 Squared(Vec2 target, Vec2 from) const;
    void MoveHeld(Vec2 target);
    void DrawMagnetMarkers();
    void GoOnWithLastMove(State& state);
    void JoinAside(Vec2 end);
    void Finish(bool isWanted);

    std::unique_ptr<State> state_;
    struct {
        Vec2 finger{INFINITY}, end{0};
        bool followsSlope = false;  // in the picture, though it may have been put straight
    } lifted_;                      // of the last drawn wall, in the plan
    bool isFromCatalog_ = false;    // of the next drag
};

}  // namespace app
