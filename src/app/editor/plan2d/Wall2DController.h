#pragma once

#include <array>

#include "app/editor/plan2d/WallSiblings.h"
#include "app/editor/walls/WallLengths.h"

namespace app {

// Shows a wall in the plan: what it covers of the ground, in one colour, and a dot on each of its corners while rooms
// are edited. A wall lower than its room is drawn as an outline, a hidden one as a dashed band.
//
// Its wrapper lies on top of the wall's middle, x towards the wall's end and z through its front (FootprintPoint).
// It can be taken at three places, its two corners and its body; WallDrag moves it from there.
class Wall2DController final : public AbstractController, public IWallInPlan {
public:
    WallController& ParentWall() const { return static_cast<WallController&>(*Parent()); }
    Wall& GetWall() const { return Domain<Wall>(); }

    // ---- Where it is held ----
    bool Hit(Vec2 pixels) override;
    ClickZone HeldAt() const override { return heldAt_; }
    void HoldAt(ClickZone zone);
    bool IsCornerClicked() const { return heldAt_ != ClickZone::Center; }
    Vec2 HeldPoint() const override;
    bool HasSelectableParts() const override { return true; }
    Drag* GetDrag() const override;

    // ---- Its look ----
    // A change of this wall would spoil the plan.
    void SetBad(bool bad);
    // Of the dots, metres: they are halved when the camera is near.
    static float CornerSize();
    void UpdateCorners();

    void DomainUpdate() override;
    bool IsShownIn2D() const override;
    bool AsksOnlyViewpoint() const override { return true; }
    int RefreshesMarkersWhen() const override { return RoomMarkersChange; }
    void UpdateMarkers() override;
    void ShowSelection() override { SelectionMoved(); }
    void HideSelection() override { SelectionMoved(); }

protected:
    void Build(AbstractController* parent) override;
    bool ForceProcessSelection(bool wasSelected, bool isSelected) override;

private:
    static bool IsAllInView();
    static bool IsChosen(Vec2 corner);
    // It belongs to the viewed room, or all of the level is viewed.
    bool IsInView() const;
    bool NeedShowCorners() const;
    // Along x. That of a free end lies a little within the wall.
    float CornerPlace(ClickZone end, float length, float size) const;
    std::vector<Vec2> Band() const;
    Color GetColor() const;
    void SelectionMoved();
    void UpdateWithCorners();
    void UpdateOpeningHandles() const;
    void Place();
    void Draw();

    ClickZone heldAt_ = ClickZone::Center, shownHeldAt_ = ClickZone::Center;
    std::array<Ref<SceneObject>, 2> corners_;  // start and end; none while a room is only visited
    bool isBad_ = false, isPictured_ = false, drawnHidden_ = false;
    Color drawnIn_;
    Ref<Room> drawnFor_;  // the viewed one
};

}  // namespace app
