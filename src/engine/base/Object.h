#pragma once

#include <concepts>
#include <cstddef>
#include <functional>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

#include "engine/base/Subscription.h"

namespace engine {

template <class T>
class Ref;

// The base of everything with an identity. Held by Ref (counted) or WeakRef, made by Make<T>().
//
// Destroy() takes effect in every question at once: each Ref and WeakRef to the object reads as none.
// Its memory stays valid while somebody still holds a Ref, and, inside a frame, until that frame ends.
// When the last Ref goes, the object is destroyed in the same way.
class Object {
public:
    Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    void Destroy();
    bool IsDestroyed() const { return destroyed_; }

    // Ends `subscription` when this object is destroyed.
    void Own(Subscription subscription);

protected:
    virtual ~Object();

    // The second half of construction: runs after the most derived constructor, so virtual calls reach it.
    virtual void Init() {}
    // Runs once, however the object dies. The object already reads as none.
    virtual void OnDestroy() {}

private:
    template <class T>
    friend class Ref;
    template <class T>
    friend class WeakRef;
    template <class T, class... Args>
    friend Ref<T> Make(Args&&... args);
    friend class Graveyard;

    struct Tracker {
        Object* object;
        int watchers;
    };

    void Retain() { ++references_; }
    void Release() {
        if (--references_ == 0) LastRefGone();
    }
    void LastRefGone();
    void Free();
    Tracker* Track();

    int references_ = 0;
    bool destroyed_ = false;
    bool buried_ = false;
    Tracker* tracker_ = nullptr;
    std::vector<Subscription> owned_;
};

// Keeps objects that died inside a frame until the frame ends.
class Graveyard {
public:
    // While one of these lives, objects without a Ref keep their memory. The frame loop holds one for each frame.
    class Scope {
    public:
        Scope();
        ~Scope();
    };

private:
    friend class Object;
    static bool Bury(Object* object);
};

// A counted reference. False, and equal to nullptr, when the object was destroyed; what it points to can still be
// read through `->` then.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : object_(object) {
        if (object_) Base()->Retain();
    }
    Ref(const Ref& other) : Ref(other.object_) {}
    Ref(Ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    template <class U>
        requires std::convertible_to<U*, T*>
    Ref(const Ref<U>& other) : Ref(static_cast<T*>(other.Raw())) {}
    ~Ref() {
        if (object_) Base()->Release();
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }

    // The living object, or nullptr.
    T* Get() const { return *this ? object_ : nullptr; }
    // The object, destroyed or not.
    T* Raw() const { return object_; }
    T* operator->() const { return object_; }
    T& operator*() const { return *object_; }
    explicit operator bool() const { return object_ && !Base()->IsDestroyed(); }

    // The same object as a U, or none when it isn't one.
    template <class U>
    Ref<U> As() const {
        return Ref<U>(dynamic_cast<U*>(Get()));
    }

    friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }
    template <class U>
    friend bool operator==(const Ref& a, const Ref<U>& b) {
        return static_cast<const void*>(a.Get()) == static_cast<const void*>(b.Get());
    }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }

private:
    Object* Base() const { return const_cast<std::remove_const_t<T>*>(object_); }

    T* object_ = nullptr;
};

// A reference that doesn't keep its object alive.
template <class T>
class WeakRef {
public:
    WeakRef() = default;
    WeakRef(std::nullptr_t) {}
    WeakRef(T* object) : object_(object), tracker_(object ? Base(object)->Track() : nullptr) {
        if (tracker_) ++tracker_->watchers;
    }
    template <class U>
        requires std::convertible_to<U*, T*>
    WeakRef(const Ref<U>& other) : WeakRef(static_cast<T*>(other.Get())) {}
    WeakRef(const WeakRef& other) : object_(other.object_), tracker_(other.tracker_) {
        if (tracker_) ++tracker_->watchers;
    }
    WeakRef(WeakRef&& other) noexcept
        : object_(std::exchange(other.object_, nullptr)), tracker_(std::exchange(other.tracker_, nullptr)) {}
    ~WeakRef() {
        if (tracker_ && --tracker_->watchers == 0 && !tracker_->object) delete tracker_;
    }
    WeakRef& operator=(WeakRef other) noexcept {
        std::swap(object_, other.object_);
        std::swap(tracker_, other.tracker_);
        return *this;
    }

    T* Get() const { return tracker_ && tracker_->object && !tracker_->object->IsDestroyed() ? object_ : nullptr; }
    Ref<T> Lock() const { return Ref<T>(Get()); }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
    explicit operator bool() const { return Get() != nullptr; }

    friend bool operator==(const WeakRef& a, std::nullptr_t) { return !a; }
    friend bool operator==(const WeakRef& a, const WeakRef& b) { return a.Get() == b.Get(); }
    friend bool operator==(const WeakRef& a, const T* b) { return a.Get() == b; }
    template <class U>
    friend bool operator==(const WeakRef& a, const Ref<U>& b) {
        return static_cast<const void*>(a.Get()) == static_cast<const void*>(b.Get());
    }

private:
    static Object* Base(T* object) { return const_cast<std::remove_const_t<T>*>(object); }

    T* object_ = nullptr;
    Object::Tracker* tracker_ = nullptr;
};

// Constructs a T, then runs its Init().
template <class T, class... Args>
Ref<T> Make(Args&&... args) {
    Ref<T> object(new T(std::forward<Args>(args)...));
    static_cast<Object*>(object.Raw())->Init();
    return object;
}

// The short name of a type: no namespace, no template arguments.
std::string ClassName(const std::type_info& type);
template <class T>
std::string ClassName() {
    return ClassName(typeid(T));
}
// The short name of the object's most derived class.
inline std::string ClassName(const Object& object) { return ClassName(typeid(object)); }
template <class T>
std::string ClassName(const Ref<T>& object) {
    return object.Raw() ? ClassName(typeid(*object)) : std::string();
}

}  // namespace engine

template <class T>
struct std::hash<engine::Ref<T>> {
    size_t operator()(const engine::Ref<T>& ref) const { return std::hash<const void*>()(ref.Raw()); }
};
