#pragma once

#include "app/editor/walls/WallLengths.h"

namespace app {

// Shows a wall in the plan: what it covers of the ground, in one colour. A wall lower than its room is drawn as an
// outline, a hidden one as a dashed line.
class WallInPlanController final : public AbstractController, public IWallInPlan {
public:
    WallController& ParentWall() const { return static_cast<WallController&>(*Parent()); }
    ClickZone HeldAt() const override { return heldAt_; }

    // A change of this wall would spoil the plan.
    void SetBad(bool bad);

    void DomainUpdate() override;
    bool IsShownIn2D() const override;
    int RefreshesMarkersWhen() const override { return RoomMarkersChange; }
    void UpdateMarkers() override;
    void ShowSelection() override { UpdateMarkers(); }
    void HideSelection() override { UpdateMarkers(); }

protected:
    void Build(AbstractController* parent) override;

private:
    static bool IsAllInView();
    // It belongs to the viewed room, or all of the level is viewed.
    bool IsInView() const;
    std::vector<Vec2> Band() const;
    Color GetColor() const;
    void Place();
    void Draw();

    ClickZone heldAt_ = ClickZone::Center;
    bool isBad_ = false;
    Color drawnIn_;
    Ref<Room> drawnFor_;  // the viewed one
};

}  // namespace app
