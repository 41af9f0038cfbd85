#pragma once

#include <concepts>
#include <string_view>

#include <pugixml.hpp>

#include "engine/base/Object.h"

namespace document {
using namespace engine;

class XmlWriter;

// Everything that is stored as an element of a project file. The element's name is its owner's choice.
class SerializableObjectBase : public Object {
public:
    // A whole element: begins it, writes what is in it, ends it.
    void Serialize(XmlWriter& writer, std::string_view name) const;
    // The attributes, then the child elements. A subclass writes its own attributes before its base's.
    virtual void SerializeInner(XmlWriter& writer) const = 0;
    // Fills this new object. False when there is no such element or nothing can be made of it: drop the object then.
    virtual bool Deserialize(pugi::xml_node node) = 0;

    // Whether storing `other` in this one's place would change nothing. The same object, unless a class compares
    // values.
    virtual bool Equals(const SerializableObjectBase& other) const { return this == &other; }

protected:
    SerializableObjectBase() = default;
    // A copy has the same values, its own copies of what is Owned, and no listeners.
    SerializableObjectBase(const SerializableObjectBase&) : Object() {}

private:
    template <std::derived_from<SerializableObjectBase> T>
    friend Ref<T> Clone(const T& object);
    // `return new Wall(*this);`
    virtual SerializableObjectBase* MakeCopy() const = 0;
};

template <std::derived_from<SerializableObjectBase> T>
Ref<T> Clone(const T& object) {
    return Ref<T>(static_cast<T*>(static_cast<const SerializableObjectBase&>(object).MakeCopy()));
}
// None for none.
template <class T>
Ref<T> Clone(const Ref<T>& object) {
    return object ? Clone(*object) : Ref<T>();
}

// A reference to a part: copying the object that holds it copies the part too.
template <class T>
class Owned : public Ref<T> {
public:
    Owned() = default;
    Owned(Ref<T> part) : Ref<T>(std::move(part)) {}
    Owned(const Owned& other) : Ref<T>(Clone(static_cast<const Ref<T>&>(other))) {}
    Owned(Owned&&) noexcept = default;
    Owned& operator=(Owned other) noexcept {
        static_cast<Ref<T>&>(*this) = std::move(other);
        return *this;
    }
};

}  // namespace document
