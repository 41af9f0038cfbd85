#pragma once

#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/base/Object.h"

namespace engine {

class Component;
class SceneObject;

// Decides where an object stands within its parent, for objects whose place follows from something else (a canvas
// rectangle). Asked whenever the place is read and something above or in the object has changed.
class Placer {
public:
    virtual ~Placer() = default;
    virtual Vec3 PlaceInParent() = 0;
    // Somebody put the object there by hand.
    virtual void PutInParent(Vec3 /*position*/) {}
    // The object's turn, scale, parent, layer, order among its siblings or activity changed, or is about to.
    virtual void ObjectChanged() {}
};

// A node of the scene: a name, a place in space, children and components. The scene keeps it until Destroy().
// World values are right in the statement after a write, for children too.
class SceneObject final : public Object {
public:
    // Without a parent it becomes a root of the scene.
    static Ref<SceneObject> Create(std::string name, SceneObject* parent = nullptr);
    static const std::vector<Ref<SceneObject>>& Roots();
    // The first of exactly that name in the whole scene, inactive ones included.
    static Ref<SceneObject> FindInScene(std::string_view name);
    static void DestroyAll();

    const std::string& Name() const { return name_; }
    void SetName(std::string name) { name_ = std::move(name); }
    const std::string& Tag() const { return tag_; }
    void SetTag(std::string tag) { tag_ = std::move(tag); }

    // ---- Tree ----
    SceneObject* Parent() const { return parent_.Get(); }
    // Becomes the last child. The local values stay as they are unless the place in the world is to be kept.
    void SetParent(SceneObject* parent, bool keepWorldPlace = false);
    const std::vector<Ref<SceneObject>>& Children() const { return children_; }
    // Makes it a template, together with all below: out of the scene, so that no search finds it and nothing in it is
    // active. Its clones are ordinary objects. Whoever made it destroys it.
    void LeaveScene();
    bool IsBelow(const SceneObject& ancestor) const;  // true for the object itself
    int SiblingIndex() const;
    // Ends at that index; the others shift.
    void SetSiblingIndex(int index);
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling();
    // The object itself, then depth first, inactive ones included.
    Ref<SceneObject> Find(std::string_view name) const;
    // Calls `action` with the object itself, then all below, parents first. `action` may change the tree.
    template <class Action>
    void ForEach(Action&& action, bool includeInactive = true) {
        if (!includeInactive && !isActive_) return;
        action(*this);
        const auto children = children_;
        for (const auto& child : children)
            if (child) child->ForEach(action, includeInactive);
    }
    // A copy with all below and with those components that can be copied, placed last beside the original (or below
    // `parent`). Listeners and controllers are not copied.
    Ref<SceneObject> Clone(SceneObject* parent = nullptr) const;

    // ---- Switches ----
    bool IsActive() const { return isActive_; }
    void SetActive(bool active);
    bool IsActiveInHierarchy() const { return isActiveInHierarchy_; }
    int Layer() const { return layer_; }  // 0 to 31
    void SetLayer(int layer, bool withAllBelow = false);

    // ---- Place ----
    Vec3 LocalPosition() const;
    void SetLocalPosition(Vec3 position);
    Quat LocalRotation() const { return rotation_; }
    void SetLocalRotation(Quat rotation);
    Vec3 LocalEuler() const { return ToEuler(rotation_); }
    void SetLocalEuler(Vec3 degrees) { SetLocalRotation(FromEuler(degrees)); }
    Vec3 LocalScale() const { return scale_; }
    void SetLocalScale(Vec3 scale);

    const Mat4& WorldMatrix() const;
    Vec3 Position() const { return Vec3(WorldMatrix()[3]); }
    void SetPosition(Vec3 position);
    Quat Rotation() const;
    void SetRotation(Quat rotation);
    Vec3 Euler() const { return ToEuler(Rotation()); }
    void SetEuler(Vec3 degrees) { SetRotation(FromEuler(degrees)); }
    // The product of the scales along the parents.
    Vec3 WorldScale() const;
    Vec3 ToWorld(Vec3 localPoint) const { return Vec3(WorldMatrix() * Vec4(localPoint, 1)); }
    Vec3 ToLocal(Vec3 worldPoint) const { return Vec3(glm::inverse(WorldMatrix()) * Vec4(worldPoint, 1)); }
    Vec3 Right() const { return Rotation() * kRight; }
    Vec3 Up() const { return Rotation() * kUp; }
    Vec3 Forward() const { return Rotation() * kForward; }

    // ---- Components ----
    // Constructs a T on this object; its Created() has run when the call returns.
    template <class T, class... Args>
    T* Add(Args&&... args);
    // The first that is a T: a class or an interface.
    template <class T>
    T* Get() const;
    template <class T>
    T* GetOrAdd() {
        T* existing = Get<T>();
        return existing ? existing : Add<T>();
    }
    // On the object itself, else depth first.
    template <class T>
    T* GetBelow(bool includeInactive = true) const;
    template <class T>
    std::vector<T*> GetAllBelow(bool includeInactive = true) const;
    // On the object itself, else on the nearest ancestor.
    template <class T>
    T* GetAbove() const;
    const std::vector<Ref<Component>>& Components() const { return components_; }

    // ---- For components ----
    void SetPlacer(Placer* placer);
    Placer* GetPlacer() const { return placer_; }
    // The placer's answer, or a scale or rotation, changed.
    void PlaceChanged();

private:
    friend class Component;
    template <class T, class... Args>
    friend Ref<T> Make(Args&&... args);

    explicit SceneObject(std::string name) : name_(std::move(name)) {}
    ~SceneObject() override;
    void OnDestroy() override;
    void Attach(Ref<Component> component, int callbacks);
    std::vector<Ref<SceneObject>>& Siblings() const;
    void Leave();
    void TellPlacer();
    void UpdateActive();

    std::string name_, tag_;
    Ref<SceneObject> parent_;  // counted, so that a dying child can still read its place
    std::vector<Ref<SceneObject>> children_;
    std::vector<Ref<Component>> components_;
    std::vector<Component*> moveWatchers_;
    mutable std::vector<SceneObject*> upToDate_;  // the children whose matrix isn't old: only they hear of a move
    Placer* placer_ = nullptr;
    bool isActive_ = true, isActiveInHierarchy_ = true, isTemplate_ = false;
    int8_t layer_ = 0;

    mutable Vec3 position_{0};
    Quat rotation_ = kNoTurn;
    Vec3 scale_{1};
    mutable bool isMatrixOld_ = true;
    mutable Mat4 matrix_{1};
};

}  // namespace engine

#include "engine/scene/Component.h"
