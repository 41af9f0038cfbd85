#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include <pugixml.hpp>

#include "document/core/XmlWriter.h"
#include "engine/base/Maths.h"
#include "engine/base/Numbers.h"
#include "engine/base/Object.h"

// How every value in a stored document is spelt. Numbers, texts and flags are attributes; vectors, points and colours
// are child elements whose attributes are their parts; an object writes itself as a child element.
//
//     SerializeProperty(writer, "Width", width_);                   // all attributes before the first child element
//     SerializeProperty(writer, "Scale", scale_);
//     width_ = DeserializeProperty(node, "Width", 0.f);             // the default when missing or unreadable
//     scale_ = DeserializeProperty(node, "Scale", Vec3(1));
namespace document {
using namespace engine;

// Whole numbers without decimals, also those that arithmetic missed by less than 0.00005; else 7 digits, or 9 where
// 7 don't read back as the same number.
std::string SerializeFloat(float value);

// A plan point or anything else with the parts X and Y.
template <class T>
concept PointLike = requires(T point) {
    point.X;
    point.Y;
};

namespace codec {

struct Part {
    const char* name;
    float value;
};

template <class T>
struct Optional : std::false_type {};
template <class T>
struct Optional<std::optional<T>> : std::true_type {
    using Value = T;
};

void WriteParts(XmlWriter& writer, std::string_view name, std::initializer_list<Part> parts);
float ReadPart(pugi::xml_node node, const char* name);

template <class T>
concept Scalar = std::is_arithmetic_v<T> || std::is_same_v<T, std::string>;
// From the attribute `name`, or the trimmed text of the child element of that name. None when missing or unreadable.
// Attributes that are read in the order in which they stand are found at once through `hint`.
template <Scalar T>
std::optional<T> ReadScalar(pugi::xml_node node, const char* name, pugi::xml_attribute& hint);
template <Scalar T>
std::optional<T> ReadScalar(pugi::xml_node node, const char* name) {
    pugi::xml_attribute hint;
    return ReadScalar<T>(node, name, hint);
}
// `node` itself when it carries the attribute `part`, else its child `name`: lists hold bare vectors.
pugi::xml_node VectorNode(pugi::xml_node node, const char* name, const char* part);

}  // namespace codec

// An absent value (an empty optional or Ref) writes nothing. `skipZero` leaves out 0, false and the empty text.
template <class T>
void SerializeProperty(XmlWriter& writer, std::string_view name, const T& value, bool skipZero = false) {
    if constexpr (codec::Optional<T>::value) {
        if (value) SerializeProperty(writer, name, *value, skipZero);
    } else if constexpr (std::is_same_v<T, bool>) {
        if (value || !skipZero) writer.Attribute(name, value ? "True" : "False");
    } else if constexpr (std::is_same_v<T, float>) {
        if (value != 0 || !skipZero) writer.Attribute(name, SerializeFloat(value));
    } else if constexpr (std::is_same_v<T, double>) {
        if (value != 0 || !skipZero) writer.Attribute(name, ToGeneralText(value, 15));
    } else if constexpr (std::is_integral_v<T>) {
        if (value != 0 || !skipZero) writer.Attribute(name, std::to_string(value));
    } else if constexpr (std::is_convertible_v<const T&, std::string_view>) {
        const std::string_view text = value;
        if (!text.empty() || !skipZero) writer.Attribute(name, text);
    } else if constexpr (std::is_same_v<T, Vec2>) {
        codec::WriteParts(writer, name, {{"x", value.x}, {"y", value.y}});
    } else if constexpr (std::is_same_v<T, Vec3>) {
        codec::WriteParts(writer, name, {{"x", value.x}, {"y", value.y}, {"z", value.z}});
    } else if constexpr (std::is_same_v<T, Color>) {
        codec::WriteParts(writer, name, {{"r", value.r}, {"g", value.g}, {"b", value.b}, {"a", value.a}});
    } else if constexpr (PointLike<T>) {
        codec::WriteParts(writer, name, {{"X", value.X}, {"Y", value.Y}});
    } else {
        if (value) value->Serialize(writer, name);
    }
}

// Never fails. A missing or unreadable number, text, flag or 3D vector is `otherwise`; the parts that a vector, point
// or colour lacks are 0, also when all of it is missing. As an optional, a missing value of any kind is none.
template <class T>
T DeserializeProperty(pugi::xml_node node, const char* name, const T& otherwise) {
    if constexpr (codec::Scalar<T>) {
        return codec::ReadScalar<T>(node, name).value_or(otherwise);
    } else if constexpr (codec::Optional<T>::value) {
        using Value = typename codec::Optional<T>::Value;
        if constexpr (codec::Scalar<Value>) {
            const auto value = codec::ReadScalar<Value>(node, name);
            return value ? value : otherwise;
        } else {
            return node.child(name) ? T(DeserializeProperty(node, name, Value())) : otherwise;
        }
    } else if constexpr (std::is_same_v<T, Vec2>) {
        const auto vector = codec::VectorNode(node, name, "x");
        return {codec::ReadPart(vector, "x"), codec::ReadPart(vector, "y")};
    } else if constexpr (std::is_same_v<T, Vec3>) {
        const auto vector = node.child(name);
        if (!vector) return otherwise;
        return {codec::ReadPart(vector, "x"), codec::ReadPart(vector, "y"), codec::ReadPart(vector, "z")};
    } else if constexpr (std::is_same_v<T, Color>) {
        const auto color = node.child(name);
        return {codec::ReadPart(color, "r"), codec::ReadPart(color, "g"), codec::ReadPart(color, "b"),
                codec::ReadPart(color, "a")};
    } else {
        static_assert(PointLike<T>, "Objects read themselves: call Deserialize on a new one");
        const auto point = codec::VectorNode(node, name, "X");
        T read = otherwise;
        read.X = codec::ReadPart(point, "X");
        read.Y = codec::ReadPart(point, "Y");
        return read;
    }
}
inline std::string DeserializeProperty(pugi::xml_node node, const char* name, const char* otherwise) {
    return DeserializeProperty(node, name, std::string(otherwise));
}

// The element `listName` with one element `itemName` for each item.
template <class Items>
void SerializeList(XmlWriter& writer, std::string_view listName, std::string_view itemName, const Items& items) {
    writer.Begin(listName);
    for (const auto& item : items) item->Serialize(writer, itemName);
    writer.End();
}

// A plain record lists its properties once, for both ways:
//
//     template <class Light, class Properties>
//     void Walk(Light& light, const Properties& properties) {
//         properties("Intensity", light.intensity);
//     }
//     Walk(*this, WriteProperties{writer});
//     Walk(*this, ReadProperties{node});
struct WriteProperties {
    XmlWriter& writer;
    template <class T>
    void operator()(const char* name, const T& value, const std::type_identity_t<T>& = {}) const {
        SerializeProperty(writer, name, value);
    }
};
struct ReadProperties {
    pugi::xml_node node;
    mutable pugi::xml_attribute hint = {};
    template <class T>
    void operator()(const char* name, T& value, const std::type_identity_t<T>& otherwise = {}) const {
        if constexpr (codec::Scalar<T>) {
            value = codec::ReadScalar<T>(node, name, hint).value_or(otherwise);
        } else if constexpr (std::is_same_v<T, std::optional<std::string>>) {
            value = codec::ReadScalar<std::string>(node, name, hint);
            if (!value) value = otherwise;
        } else {
            value = DeserializeProperty(node, name, otherwise);
        }
    }
};

// Texts that hold vectors: "150,80" are centimetres and become (1.5, 0.8) metres. None for a malformed text.
std::optional<Vec2> StringToVector2(std::string_view text);
// "yyyy-MM-dd" as ticks (see Clock). None for any other form.
std::optional<int64_t> StringToDate(std::string_view text);
// What follows the last `fragment` in the path, "/" as separator, without the resource prefix.
std::string GetRelativePath(std::string_view fragment, std::string_view path);

}  // namespace document
