#pragma once

#include <concepts>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

#include "document/core/Point.h"
#include "document/core/SerializableObjectBase.h"
#include "document/model/DomainCollection.h"
#include "document/model/MaterialData.h"
#include "engine/base/Event.h"

namespace document {

class DomainObject;

// A property's value at the time of a change. Objects, materials and collections travel as references.
using PropertyValue = std::variant<std::monostate, bool, float, Point, Vec2, Vec3, std::string, Outline, Ref<Object>>;

struct PropertyChange {
    std::string_view name;  // as in the class's list of properties
    PropertyValue oldValue, newValue;
    friend bool operator==(const PropertyChange&, const PropertyChange&) = default;
};

// A recorded property: whoever has only its name reads and writes it through this.
struct Property {
    std::string_view name;
    PropertyValue (*get)(const DomainObject& object);
    // Straight into the field, with the usual announcements but without what else the setter does: what was once stored
    // comes back exactly.
    void (*set)(DomainObject& object, std::string_view name, const PropertyValue& value);
    // A domain object, or a collection of them, that belongs to this object.
    bool isPart;
};

// The base's properties, then the class's own.
class PropertyList {
public:
    PropertyList(std::initializer_list<Property> own) : properties_(own) {}
    PropertyList(const PropertyList& base, std::initializer_list<Property> own) : properties_(base.properties_) {
        properties_.insert(properties_.end(), own);
    }

    auto begin() const { return properties_.begin(); }
    auto end() const { return properties_.end(); }
    // nullptr for a name that isn't in the list.
    const Property* Find(std::string_view name) const;

private:
    std::vector<Property> properties_;
};

// The base of the plan's objects: a finish, and two events by which every change is announced.
//
// A property is a field, a setter of one line and an entry in the class's list:
//
//     void Furniture::SetWidth(float value) { SetProperty("Width", width_, value); }
//     {..., Recorded<&Furniture::width_>("Width"), ...}  // in Furniture::Properties()
class DomainObject : public SerializableObjectBase {
public:
    // The old value can still be read.
    Event<DomainObject&, std::string_view> PropertyChanging;
    // The new value is stored.
    Event<DomainObject&, const PropertyChange&> PropertyChanged;

    const Ref<MaterialData>& Material() const { return material_; }
    void SetMaterial(Ref<MaterialData> value) { SetProperty("Material", material_, std::move(value)); }

    virtual const PropertyList& Properties() const;

protected:
    DomainObject() = default;
    DomainObject(const DomainObject& other) : SerializableObjectBase(other), material_(other.material_) {}

    // Does nothing for an equal value; else announces, stores, announces.
    template <class Field>
    void SetProperty(std::string_view name, Field& field, std::type_identity_t<Field> value);
    // Both are stored before anybody hears of either.
    template <class Field>
    void SetTwoPropertiesAtOnce(std::string_view name1, Field& field1, std::type_identity_t<Field> value1,
                                std::string_view name2, Field& field2, std::type_identity_t<Field> value2);
    // For what follows from a property within the object. Runs before the listeners of PropertyChanged.
    virtual void OnPropertyChanged(std::string_view /*name*/) {}

    template <auto Field>
    static constexpr Property Recorded(std::string_view name);

private:
    template <class Field>
    void Announce(std::string_view name, const Field& oldValue, const Field& newValue);

    Owned<MaterialData> material_;
};

// ---- How it works ----

namespace properties {

template <class T>
std::type_identity<T> TargetOf(const Ref<T>*);
std::type_identity<void> TargetOf(const void*);
// What a Ref or Owned refers to; void for any other value.
template <class Value>
using Target = typename decltype(TargetOf(static_cast<const Value*>(nullptr)))::type;
template <class Value>
constexpr bool kIsReference = !std::is_void_v<Target<Value>>;

template <class Value>
bool IsSame(const Value& a, const Value& b) {
    if constexpr (std::is_same_v<Value, float>) return IsSameFloat(a, b);
    else if constexpr (std::derived_from<Target<Value>, SerializableObjectBase>)
        return a == b || (a && b && a->Equals(*b));
    else return a == b;
}

template <class Value>
PropertyValue Boxed(const Value& value) {
    if constexpr (kIsReference<Value>) return Ref<Object>(value.Get());
    else return value;
}

template <class Value>
Value Unboxed(const PropertyValue& value) {
    if constexpr (kIsReference<Value>)
        return Ref<Target<Value>>(static_cast<Target<Value>*>(std::get<Ref<Object>>(value).Raw()));
    else return std::get<Value>(value);
}

template <class OwnerClass, class FieldType>
struct FieldOf {
    using Owner = OwnerClass;
    using Value = FieldType;
    using Part = Target<FieldType>;
    static constexpr bool kIsPart =
        std::derived_from<Part, DomainObject> || std::derived_from<Part, DomainCollectionBase>;
};
template <class Owner, class Value>
FieldOf<Owner, Value> Describe(Value Owner::*);

}  // namespace properties

template <auto Field>
constexpr Property DomainObject::Recorded(std::string_view name) {
    using Described = decltype(properties::Describe(Field));
    using Owner = typename Described::Owner;
    using Value = typename Described::Value;
    return {name,
            [](const DomainObject& object) { return properties::Boxed(static_cast<const Owner&>(object).*Field); },
            [](DomainObject& object, std::string_view property, const PropertyValue& value) {
                object.SetProperty(property, static_cast<Owner&>(object).*Field, properties::Unboxed<Value>(value));
            },
            Described::kIsPart};
}

template <class Field>
void DomainObject::Announce(std::string_view name, const Field& oldValue, const Field& newValue) {
    OnPropertyChanged(name);
    if (PropertyChanged.HasHandlers())
        PropertyChanged.Raise(*this, {name, properties::Boxed(oldValue), properties::Boxed(newValue)});
}

template <class Field>
void DomainObject::SetProperty(std::string_view name, Field& field, std::type_identity_t<Field> value) {
    if (properties::IsSame(field, value)) return;
    PropertyChanging.Raise(*this, name);
    std::swap(field, value);
    Announce(name, value, field);
}

template <class Field>
void DomainObject::SetTwoPropertiesAtOnce(std::string_view name1, Field& field1, std::type_identity_t<Field> value1,
                                          std::string_view name2, Field& field2, std::type_identity_t<Field> value2) {
    if (properties::IsSame(field1, value1)) return SetProperty(name2, field2, std::move(value2));
    if (properties::IsSame(field2, value2)) return SetProperty(name1, field1, std::move(value1));
    PropertyChanging.Raise(*this, name1);
    PropertyChanging.Raise(*this, name2);
    std::swap(field1, value1);
    std::swap(field2, value2);
    Announce(name1, value1, field1);
    Announce(name2, value2, field2);
}

}  // namespace document
