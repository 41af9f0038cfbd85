#pragma once

#include "app/editor/furniture/FurnitureController.h"
#include "app/editor/walls/WallMap.h"
#include "app/editor/walls/WallMeshes.h"
#include "app/editor/walls/WallSideController.h"
#include "app/editor/walls/WallSyncController.h"
#include "app/editor/walls/WallVisibility.h"
#include "document/model/ModelSettings.h"

namespace app {

// The part of a wall that a touch is on.
enum class ClickZone { Start, Center, End };

// Shows a wall: its four faces, its top, and what is left of it while it is cut away so that one sees into the room.
// Its wrapper stands in the middle of the wall's foot, x towards the wall's start (see WallFrame.h).
//
// A wall that the user has hidden leaves nothing but a plain surface on the outline of the house.
//
// It follows the walls that it meets: when one of them moves, this one is joined to it anew. A wall lower than its
// level is handled like a piece of furniture that stands on the level's ground, but it is kept with the level's walls.
class WallController final : public FurnitureController {
public:
    Wall& GetWall() const { return Domain<Wall>(); }
    WallSideController* Front() const { return sides_[0].Get(); }
    WallSideController* Back() const { return sides_[2].Get(); }
    // Front, right, back, left; none for a face that the wall lacks.
    const std::array<Ref<WallSideController>, 4>& Sides() const { return sides_; }
    // The wall of a wall's, a face's or a plan outline's controller, else none.
    static WallController* FindIn(IDomainController* controller);

    // What it covers of the plan, its corners joined to the walls that it meets.
    const WallFootprint& Footprint() const { return footprint_; }
    // Where its faces end for whoever measures them, also while the plan is ahead of what is drawn: at the floor's
    // corners.
    WallFootprint Measured() const;
    // Which walls meet it.
    const WallMap& Map() const { return *map_; }
    // What the present view shows of it.
    const WallFaces& Faces() const { return faces_; }

    // ---- What kind of wall ----
    // It reaches the ceiling.
    static bool IsFullHeight(const Wall& wall, const Room& room) { return wall.Height() >= room.Height() - 1e-4f; }
    bool IsFullHeight() const;
    // A lower one always; others while rooms are edited in the plan.
    bool IsEditable() const;
    // It bounds no room, and no other wall touches it.
    bool IsSeparateWallWithoutSiblings() const;
    bool IsSeparateWall() const;
    bool IsExteriorWall() const;
    // On the outline of the level, seen from outside.
    bool IsWallInExteriorContour() const;
    // It bounds the viewed room or stands in it.
    bool InActiveRoom() const;
    // Its face that looks into that room, none for a separate wall; into the viewed one.
    WallSideController* SideIn(const Ref<Room>& room) const;
    WallSideController* ActiveRoomSide() const;
    // An inner wall beside the viewed room.
    bool IsFloorplanInnerWall() const { return !InActiveRoom() && !IsExteriorWall(); }
    // Both its lengths are shown: it stands free and they differ.
    bool HasSecondaryLength() const;

    // ---- Sizes ----
    float GetLength(Dimension which) const override;
    static constexpr float kLeastThickness = .01f;  // that can be typed, metres
    float GetMinLength(Dimension which) const override {
        return which == Depth ? kLeastThickness : ModelSettings::WallMinLength();
    }
    float GetMaxLength(Dimension which) const override;
    bool SetLength(float metres, Dimension which) override;
    float GetOriginalLength(Dimension which) const override { return GetLength(which); }
    // Length of its middle line, height, thickness.
    Vec3 GetUserDimensions() const override;
    // No lower than its doors and windows.
    bool Allows(float metres, Dimension which) const override;
    // No higher than its room. The walls around rooms are as high as their level, which so follows.
    void SetDimensions(Vec3 size) override;
    // How the plan gives a wall another length, measured along its primary or its other face, or another thickness,
    // with all that follows for its neighbours; it is locked afterwards. `against`, if given, becomes the room whose
    // typed size is why it can't be. Filled by the plan's tools.
    static inline auto& TrySetLength =
        *new Hook<bool(Ref<Wall> wall, float metres, bool isPrimary, Ref<Room>* against)>(
            "WallController::TrySetLength");
    static inline auto& TrySetDepth = *new Hook<bool(Ref<Wall> wall, float metres)>("WallController::TrySetDepth");

    // ---- As a piece of furniture ----
    BasePlainController* ParentPlain() const override;
    bool IsRotatable() const override;
    Drag* GetDrag() const override;
    bool NeedShowMarkers() const override { return IsSelected() && !IsFullHeight(); }
    bool NeedShowMarkers(AbstractMarkers::Kind kind) const override;
    void UpdateMarkers() override;
    using FurnitureController::UpdateMarkers;
    void ShowSelection() override;
    void HideSelection() override;

    // ---- Following the plan ----
    // The top of a low wall looks like its front, or the moulding there.
    Ref<MaterialData> GetTopSideMaterial() const;
    void UpdateTopSideMaterial();
    void DomainUpdate() override;
    void AssetChanged() override { AbstractController::AssetChanged(); }
    void Dispose() override;
    // In the plan, its outline there shows that a wall is selected; this one only where it is lower.
    void SetIsSelected(bool selected) override;
    void SetVisible(bool visible) override;
    // Its parts follow Faces() instead.
    void HideShowObject(SceneObject&, bool) override {}
    bool IsShownIn2D() const override;
    bool IsShownIn3D() const override;
    bool AsksOnlyViewpoint() const override { return true; }
    Vec3 DomainScale() const override { return TemporaryScale().value_or(Vec3(1)); }

protected:
    void Build(AbstractController* parent) override;
    // While a low wall is moved, turned or stretched by hand, its outline in the plan goes along.
    void ShowPlacement(const ItemPlacement& place) override;
    void UpdateSymbol() override;

private:
    // Of its doors and windows, metres.
    float OpeningsTop() const;
    void Place();
    void Measure();
    void DrawTop();
    void DrawFrames();
    void UpdateHighlight();

    std::shared_ptr<WallMap> map_;
    WallFootprint footprint_;
    float drawnHeight_ = -1;
    std::array<Vec2, 2> drawnEnds_{};
    Subscription sizes_;
    std::array<Ref<WallSideController>, 4> sides_;
    std::unique_ptr<WallSyncController> openings_;  // the same ones on both faces
    Ref<AbstractController> inPlan_;
    Ref<SceneObject> top_, foot_, beam_;  // the latter two are made when the wall is first cut away
    std::vector<WallHole> footHoles_;
    mutable WallFaces faces_;
    WallFaces shownFaces_;
};

}  // namespace app
