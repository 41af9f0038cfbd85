#pragma once

#include <array>
#include <functional>
#include <optional>
#include <vector>

#include "app/editor/scene/Layers.h"
#include "app/state/IDomainController.h"
#include "engine/base/Event.h"
#include "engine/resources/Models.h"

namespace document {
class ModuleInfo;
}

namespace app {

class Drag;
class LevelController;
struct SelectionChange;

// The base of all scene controllers. A controller shows one object of the plan: it is a component on a scene object of
// its own, the wrapper, and everything that it draws lies below that. It owns the wrapper, never the plan's object.
//
// Its life, the first four steps within Create():
//     Build(parent)     makes meshes and child controllers (CollectionController follows a collection by itself)
//     AssetChanged()    the visible model is another one; again when a loaded model has taken the placeholder's place
//     DomainUpdate()    draws what the object says; again after each finished change of the object
//     VisibleChanged    in the next frame the present view decides what is shown
//     Dispose()         the children first, then the base; the object may be destroyed in the same statement
// Whoever overrides one of these calls the base's: first in all but Dispose(), where it comes last.
class AbstractController : public IDomainController {
public:
    using Loaded = std::function<void(AbstractController&)>;
    using Factory = AbstractController* (*)(SceneObject&);
    template <class T>
    static constexpr Factory FactoryOf() {
        return [](SceneObject& wrapper) -> AbstractController* { return wrapper.Add<T>(); };
    }

    // The controller for `object` below the scene object `place`, drawn when the call returns; only a furniture model
    // may still be loading. `loaded` is called once the model stands there. None after a failure, which is logged and
    // leaves nothing behind. Use Controllers::Create unless you know the class.
    static Ref<AbstractController> Create(Factory factory, Ref<DomainObject> object, SceneObject* place,
                                          AbstractController* parent, const Loaded& loaded = {});

    // The controller of class T that shows the object, or none. Costs the same in every home.
    template <class T>
    static T* For(const Object* object) {
        for (AbstractController* each : AllFor(object))
            if (T* found = dynamic_cast<T*>(each)) return found;
        return nullptr;
    }
    // A wall has one in the room and one in the plan.
    static const std::vector<AbstractController*>& AllFor(const Object* object);

    Ref<DomainObject> Domain() const final { return domain_; }
    // As what it is: controller.Domain<Wall>().
    template <class T>
    T& Domain() const {
        return static_cast<T&>(*domain_);
    }
    // The controller that made this one.
    AbstractController* Parent() const { return parent_.Get(); }
    // None for the building.
    LevelController* ParentLevel() const { return parentLevel_.Get(); }

    // Ends it: no update reaches it any more, a selected object is no longer selected, the wrapper is destroyed.
    virtual void Dispose();
    bool IsDisposed() const final { return isDisposed_; }

    // ---- Following the plan ----
    // Draws what the domain object says.
    virtual void DomainUpdate() {}
    // Asks for a DomainUpdate() when the plan has settled. A change of the own object does so by itself; call it when
    // something else that is drawn has changed.
    void SetDirty();
    // Now. Does nothing once disposed.
    void OnDomainUpdate();

    // ---- What is seen ----
    bool Visible() const { return isVisible_; }
    virtual void SetVisible(bool visible);
    // A parent may hide it: a ceiling its lamps. Both must agree.
    void SetParentVisible(bool visible);
    // Visible, and so is its parent.
    bool IsShown() const { return isVisible_ && isParentVisible_; }
    Event<AbstractController&> VisibleChanged;
    // What is hidden isn't drawn, but still casts its shadow. Acts on all that belongs to this controller below
    // `object`, not on its child controllers.
    virtual void HideShowObject(SceneObject& object, bool visible);
    // Asked after the camera moved: the objects of the viewed level in the plan, of the levels up to it in 3D.
    virtual bool IsShownIn2D() const;
    virtual bool IsShownIn3D() const;
    // It learns of the camera only through Viewpoint, or not at all: it needn't be asked after every movement.
    virtual bool AsksOnlyViewpoint() const { return false; }
    // Decides it anew; with `force` the renderers are set even when the answer is the same.
    void UpdateVisibleState(bool force = false);

    // ---- Selection ----
    bool IsSelected() const { return isSelected_; }
    virtual void SetIsSelected(bool selected);
    virtual void ShowSelection() {}
    virtual void HideSelection() {}
    // How it is dragged; none for what stands still.
    virtual Drag* GetDrag() const { return nullptr; }

    // ---- Markers: what is written and drawn beside it ----
    enum MarkerReasons { NoMarkers = 0, SizesChange = 1, RoomMarkersChange = 2 | SizesChange, SelectionChanges = 4 };
    // When its markers are to be refreshed. SizesChange: after each redraw.
    virtual int RefreshesMarkersWhen() const { return NoMarkers; }
    virtual void UpdateMarkers() {}
    // UpdateMarkers() in the next frame, however often it is asked until then.
    void UpdateMarkersLater();

    // ---- The model ----
    // Below the wrapper: the placeholder, then the loaded model; the wrapper itself for what has no model.
    SceneObject* Asset() const { return asset_.Get(); }
    // What came with the model, for looking up its textures.
    const Ref<Bundle>& Assets() const { return assets_; }
    // The model's box in the wrapper's frame at the scale 1, and the model's own turn and scale.
    const Box& InitialBounds() const { return initialBounds_; }
    Quat InitialRotation() const { return initialRotation_; }
    Vec3 InitialScale() const { return initialScale_; }
    virtual void SetInitialBounds(const Box& bounds) { initialBounds_ = bounds; }
    // Takes the place of the asset before it, which is destroyed.
    void SetAsset(Ref<SceneObject> asset, Ref<Bundle> assets, const Box& bounds, Quat rotation, Vec3 scale);
    virtual void AssetChanged();

    // ---- Sizes, in metres ----
    // Of a piece of furniture its scale; else 1.
    virtual Vec3 DomainScale() const;
    // The box at its present scale or at another one, around the wrapper's origin, not turned with it.
    Box GetDimensions(std::optional<Vec3> domainScale = {}) const;
    Vec3 GetInitialSize() const { return GetDimensions(Vec3(1)).Size(); }
    // In the world, at its own place or at another one: (+ + +), (+ + -), (- + -), (- + +), (- - +), (+ - +), (+ - -),
    // (- - -).
    std::array<Vec3, 8> GetBoxVertices(std::optional<Vec3> position = {}, std::optional<Vec3> domainScale = {}) const;
    Vec3 GetBoxCenter(std::optional<Vec3> domainScale = {}) const;
    // What the user reads and types: width, height, depth. The catalog's sizes, unless the model's are quite different.
    virtual Vec3 GetUserDimensions() const;
    void SetUserDimensions(Vec3 size);
    // Of the model, as it was measured. Keeps a mirrored item mirrored.
    virtual void SetDimensions(Vec3 size);
    // Any change of its size, with what that does to its place and to others. False when it has grown into these, which
    // have no room to make way.
    virtual bool ChangeSize(const std::function<void()>& change) { return change(), true; }
    // The part of the screen that it covers in the main camera, y from the top; with its markers where they are shown.
    Rect GetScreenBounds(bool withRotateMarkers = true, bool withMoveMarkers = true) const;

    void Destroyed() final;

protected:
    AbstractController();
    ~AbstractController() override;

    virtual void Build(AbstractController* parent);
    void SetParentLevel(LevelController* level);
    // What GetScreenBounds() encloses: the box; add the markers.
    virtual std::vector<Vec3> GetScreenPoints(bool withRotateMarkers, bool withMoveMarkers) const;
    virtual Vec3 GetScreenCenter() const { return Owner().Position(); }
    // The selection changed in a way that concerns this object. True draws the highlight anew even if it stays
    // selected.
    virtual bool ForceProcessSelection(bool /*wasSelected*/, bool /*isSelected*/) { return false; }
    // For operations that need a living controller and answer something harmless without.
    void LogDisposedError(const char* operation) const;

private:
    friend class SceneUpdates;

    void Attach(Ref<DomainObject> object);
    void CreateModules(Factory factory, AbstractController* parent, const ModuleInfo& modules);
    void SelectionChanged(const SelectionChange& change);
    Vec3 GetUserDimensionsDelta() const;

    Ref<DomainObject> domain_;
    WeakRef<AbstractController> parent_;
    WeakRef<LevelController> parentLevel_;
    Subscription changing_;
    int64_t number_;  // parents have lower ones than their children
    bool isDisposed_ = false, isDirty_ = false, isSelected_ = false;
    bool isVisible_ = true, isParentVisible_ = true, isForced_ = false;
    bool isMarkerRefreshDue_ = false, isCheckDue_ = false;

    Ref<SceneObject> asset_;
    Ref<Bundle> assets_;
    Box initialBounds_ = Box::Around(Vec3(0), Vec3(0));
    Quat initialRotation_ = kNoTurn;
    Vec3 initialScale_{1};
};

}  // namespace app
