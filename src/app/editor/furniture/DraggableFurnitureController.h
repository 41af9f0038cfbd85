#pragma once

#include <array>

#include "app/editor/furniture/AbstractMarkers.h"
#include "app/editor/furniture/ItemPlacement.h"
#include "app/editor/furniture/PlanSymbol.h"
#include "app/editor/scene/BasePlainController.h"
#include "app/editor/scene/IChangeLengthController.h"
#include "document/catalog/FurnitureVariationInfo.h"

namespace app {

class CarriedItems;
class FurnitureDrag;

// Shows a placed item: what stands on a floor, hangs from a ceiling, is fixed to a wall's face or set into it. It gives
// the model its place, turn, size, mirroring and finish; the subclasses know what is particular to their surface. Which
// class serves an item follows from the collection that holds it.
//
// An item may be part of another one, which then gives it its place: a cabinet's door, a window's curtain.
class DraggableFurnitureController : public AbstractController, public IChangeLengthController {
public:
    // What lies flat on a surface is this far before it, metres.
    static constexpr float PictureOffset = .003f;

    DraggableFurnitureController();
    ~DraggableFurnitureController() override;

    Furniture& Item() const { return Domain<Furniture>(); }
    // None for an item that the catalog lacks.
    const FurnitureInfo* Info() const;
    virtual BasePlainController* ParentPlain() const { return dynamic_cast<BasePlainController*>(Parent()); }
    // What this is a part of, or none.
    AbstractController* Whole() const { return whole_.Get(); }
    Ref<DomainObject> SelectedByClick() const override;

    // ---- Place ----
    // The world position of a point of the surface, and of the item itself.
    virtual Vec3 GetPosition(Point point, const BasePlainController& plain, float planeOffset) const;
    Vec3 DomainPosition() const;
    // In the world, degrees about the surface's normal and from it.
    virtual Quat GetRotation(const BasePlainController& plain, float rotation, float tilt) const = 0;
    // The rotation that is seen. Setting it changes nothing in the plan.
    float LocalRotationValue() const { return shownRotation_; }
    void SetLocalRotationValue(float degrees);
    virtual bool IsRotatable() const { return false; }
    virtual bool IsRotatableOnly90Degrees() const { return false; }
    // To the nearest wall of the viewed room, or eighth of a turn, when that is less than 5 degrees away.
    static float FixRotateAngle(float degrees);
    // While it is turned by its handle.
    virtual float SnapRotation(float degrees) const { return FixRotateAngle(degrees); }

    // The point of the world about which it turns: what hangs on a wall turns about its middle.
    Vec3 Pivot() const { return PivotAt(DomainPlacement()); }
    // Around a turn by hand, within its transaction: what stands on the item turns with it.
    void StartRotate();
    // `pivot`: from before the first of several turns, none of which takes it further away.
    void RotateTo(float degrees, std::optional<Vec3> pivot = {});
    void EndRotate();
    void CancelRotate();

    // ---- Moving it ----
    // None for a part of another item. See drag/FurnitureDrag.h.
    Drag* GetDrag() const override;
    // Where the plan has it, and where it is seen.
    ItemPlacement DomainPlacement() const;
    ItemPlacement ShownPlacement() const;
    // By how much it is seen beside its true place.
    Vec3 Nudge() const { return nudge_; }
    // Shows it elsewhere, whatever the plan says meanwhile. None: at its own place again.
    void ShowAt(std::optional<ItemPlacement> place);
    // Write to the plan, within the caller's transaction: where it is shown, in the room that lies there; or exactly
    // that. On another surface the item gets another controller, and this one is disposed.
    void PutDown();
    void PutAt(const ItemPlacement& place);
    // Its box in the world, were it there; in the order of GetBoxVertices().
    std::array<Vec3, 8> CornersAt(const ItemPlacement& place) const;
    // The surface beside its own that it lies flush with, or none.
    BasePlainController* NeighbourPlane() const { return neighbourPlane_.Get(); }

    // ---- Sizes ----
    // What it covers of that surface.
    document::Size GetSizeOnPlane(const BasePlainController& plain) const;
    float GetLength(Dimension which) const override;
    virtual float GetOriginalLength(Dimension which) const;
    // Of one with its usual size: stairs and pillars are as high as their storey.
    Vec3 StandardScale() const;
    // A picture, rug or figure that shows a photo of the user's. It has that one's proportions, not the catalog's.
    bool IsOwnPhoto() const;
    float GetMinLength(Dimension which) const override { return which == PlaneOffset ? 0 : .01f; }
    float GetMaxLength(Dimension which) const override;
    bool SetLength(float metres, Dimension which) override;
    // Any change of its size or place, within the caller's transaction: what stands on it does so afterwards, too.
    bool ChangeSize(const std::function<void()>& change) override;
    // For a size that was typed or chosen: where there is no room for it nothing changes, and the person is told. False
    // then.
    bool ChooseSize(const std::function<void()>& change);
    // Its place alone: what stands on it goes along.
    void ChangePlace(const std::function<void()>& change);
    // Where a kitchen cabinet of that size has room among the others of its row, which move along into the gaps; none
    // when the row is full. One that is narrower than `before` stays beside its neighbour. What belongs in no row keeps
    // its place. Within the caller's transaction.
    std::optional<ItemPlacement> InRow(const ItemPlacement& place, Vec3 before, Vec3 size,
                                       const CarriedItems& carried) const;
    // Shows the item in another size, as GetDimensions() measures it, while a handle is dragged. None: in its own
    // again.
    virtual void SetTemporarySize(std::optional<Vec3> size);
    Vec3 DomainScale() const override { return temporaryScale_.value_or(Item().Scale()); }

    // ---- What is seen ----
    bool IsShownIn2D() const override;
    bool IsShownIn3D() const override;
    void HideShowObject(SceneObject& object, bool visible) override;
    void ShowSelection() override;
    void HideSelection() override;

    // ---- Its symbol in the plan ----
    // It follows the style of the plan when it is shown.
    void SetVisible(bool visible) override;
    bool IsBlackAndWhite() const { return isBlackAndWhite_; }

    // ---- Markers ----
    virtual bool NeedShowMarkers() const { return IsSelected(); }
    // Whether markers of that kind are wanted around the selected item.
    virtual bool NeedShowMarkers(AbstractMarkers::Kind kind) const;
    // The sides on which it has handles for its size, with y up.
    virtual std::vector<Vec2> GetBaseResizeMarkers() const { return {{0, 1}, {0, -1}, {-1, 0}, {1, 0}}; }
    void UpdateMarkers() override { UpdateMarkers(nullptr); }
    void UpdateMarkers(BasePlainController* dragPlain);
    void HideMarkers();
    // None while no tool makes that kind.
    AbstractMarkers* Markers(AbstractMarkers::Kind kind) const { return markers_[kind].get(); }
    // A sheet with the wheels for its sizes is open.
    static inline bool isResizeDialogOpen = false;

    void DomainUpdate() override;
    void AssetChanged() override;
    void Dispose() override;

protected:
    void Build(AbstractController* parent) override;
    std::vector<Vec3> GetScreenPoints(bool withRotateMarkers, bool withMoveMarkers) const override;

    // Where its model has its origin at that place, and how it is turned; in the world.
    struct Pose {
        Vec3 position;
        Quat rotation;
    };
    virtual Pose PoseAt(const ItemPlacement& place) const;
    // Puts the wrapper there, with all that depends on its place.
    virtual void ShowPlacement(const ItemPlacement& place);
    const std::optional<Vec3>& TemporaryScale() const { return temporaryScale_; }

    // What the model was made to lie on.
    enum class NativePlane { Floor, Wall, Ceiling };
    NativePlane GetNativePlane() const;
    // It is turned when it comes to lie on another surface than that.
    bool TurnsWithPlane() const;
    virtual int GetLayer() const = 0;
    virtual float GetDefaultMaxLength(Dimension which) const;
    // A camera that comes nearer doesn't see it.
    virtual float GetMinVisibilityDistanceToCamera() const;

    virtual void UpdateMaterial();
    // Puts the finishes of `item` on the model.
    void SetMaterial(const Furniture& item);
    // What else is done to each of its materials.
    virtual std::function<void(Material&)> GetAdjustment() const { return {}; }

    // Of no interest in the plan. That draws no models, so what stands or hangs high has its symbol, too, but for
    // cubes: a lower ceiling would hide the room. The architects' drawings leave all of it out.
    virtual bool ShouldBeHidden() const;
    bool IsHigherThanMaxHeight() const;
    // Above the item, so that lower things don't cover higher ones. What stands on something, or hangs higher than a
    // radiator, lies above all that stands on the floor, the higher its foot the higher: no bed or bath covers what
    // lies in it.
    virtual Vec3 GetSymbolPosition() const;
    virtual void UpdateSymbol();

    PlanSymbol symbol_;

private:
    friend class FurnitureDrag;

    // What shows the item after a change, selected again if it was: on the next piece of its wall it has another
    // controller, and the one before may be gone.
    static DraggableFurnitureController* Now(const Ref<Furniture>& item, bool wasSelected);
    Vec3 PivotAt(const ItemPlacement& place) const;
    ItemPlacement TurnedAbout(Vec3 pivot, ItemPlacement place, float degrees) const;
    void ShowScale(Vec3 scale);
    bool ReachesInto(const BasePlainController& plain) const;

    WeakRef<AbstractController> whole_;
    mutable Ref<FurnitureDrag> drag_;
    std::optional<ItemPlacement> shown_;
    std::unique_ptr<CarriedItems> turnedAlong_;
    WeakRef<BasePlainController> neighbourPlane_;
    bool isOffsetLocked_ = false;  // the user typed its height above the floor
    Vec3 nudge_{0};
    float shownRotation_ = 0;
    std::optional<Vec3> temporaryScale_;
    bool areMarkersShown_ = false;
    bool isBlackAndWhite_ = false;
    std::array<std::unique_ptr<AbstractMarkers>, AbstractMarkers::Count> markers_;
};

}  // namespace app
