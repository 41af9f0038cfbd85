#pragma once

#include "engine/scene/SceneObject.h"

namespace engine {

// Behaviour and data on a scene object, which owns it.
//
// Order of life: Created (inside the call that adds it), Started (before its first step, once object and component are
// active), Step / LateStep / FixedStep while active, Destroyed (once, however it dies). Override only what is needed:
// what isn't overridden costs nothing per frame.
class Component : public Object {
public:
    SceneObject& Owner() const { return *owner_; }

    bool IsEnabled() const { return isEnabled_; }
    void SetEnabled(bool enabled);
    // Enabled, on an object that is active together with all above it.
    bool IsActive() const { return isEnabled_ && owner_->IsActiveInHierarchy() && !IsDestroyed(); }

    virtual void Created() {}
    virtual void Started() {}
    virtual void Step() {}
    virtual void LateStep() {}
    virtual void FixedStep() {}
    virtual void Destroyed() {}
    // IsActive() has another answer than before.
    virtual void ActiveChanged() {}
    // The object's world matrix is no longer what it was when last read, or its layer. Called only after WatchMoves().
    virtual void Moved() {}
    // Adds a component with the same settings to `target`. Without this, a clone goes without it.
    virtual void CopyTo(SceneObject& /*target*/) const {}

protected:
    void WatchMoves();

private:
    friend class SceneObject;
    friend class ComponentCalls;

    enum Callbacks { CallsStarted = 1, CallsStep = 2, CallsLateStep = 4, CallsFixedStep = 8 };
    template <class T>
    static constexpr int CallbacksOf() {
        return (std::is_same_v<decltype(&T::Started), void (Component::*)()> ? 0 : CallsStarted) |
               (std::is_same_v<decltype(&T::Step), void (Component::*)()> ? 0 : CallsStep) |
               (std::is_same_v<decltype(&T::LateStep), void (Component::*)()> ? 0 : CallsLateStep) |
               (std::is_same_v<decltype(&T::FixedStep), void (Component::*)()> ? 0 : CallsFixedStep);
    }
    void OnDestroy() final;
    void NoticeActive();

    Ref<SceneObject> owner_;
    bool isEnabled_ = true, wasActive_ = false, isStarted_ = false;
};

// A component of which all living ones can be listed, in the order they were made.
template <class T>
class Listed : public Component {
public:
    static const std::vector<T*>& All() { return Living(); }

    void Created() override { Living().push_back(static_cast<T*>(this)); }
    void Destroyed() override { std::erase(Living(), static_cast<T*>(this)); }

private:
    static std::vector<T*>& Living() {
        static auto* living = new std::vector<T*>();
        return *living;
    }
};

template <class T, class... Args>
T* SceneObject::Add(Args&&... args) {
    Ref<T> component(new T(std::forward<Args>(args)...));
    Attach(component, Component::CallbacksOf<T>());
    return component.Raw();
}

template <class T>
T* SceneObject::Get() const {
    for (const auto& component : components_)
        if (T* found = dynamic_cast<T*>(component.Get())) return found;
    return nullptr;
}

template <class T>
T* SceneObject::GetBelow(bool includeInactive) const {
    if (!includeInactive && !isActive_) return nullptr;
    if (T* found = Get<T>()) return found;
    for (const auto& child : children_)
        if (T* found = child->GetBelow<T>(includeInactive)) return found;
    return nullptr;
}

template <class T>
std::vector<T*> SceneObject::GetAllBelow(bool includeInactive) const {
    std::vector<T*> all;
    const_cast<SceneObject*>(this)->ForEach(
        [&](SceneObject& object) {
            for (const auto& component : object.components_)
                if (T* found = dynamic_cast<T*>(component.Get())) all.push_back(found);
        },
        includeInactive);
    return all;
}

template <class T>
T* SceneObject::GetAbove() const {
    for (const SceneObject* object = this; object; object = object->parent_.Raw())
        if (T* found = object->Get<T>()) return found;
    return nullptr;
}

}  // namespace engine
