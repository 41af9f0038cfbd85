#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include <pugixml.hpp>

#include "document/storage/XmlWriter.h"
#include "engine/base/Maths.h"
#include "engine/base/Numbers.h"
#include "engine/base/Object.h"

// How every value in a stored document is spelt. Numbers, texts and flags are attributes; vectors, points and colours are
// child elements whose attributes are their parts; an object writes itself as a child element.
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
// The attribute `name`, or the trimmed text of the child element of that name.
std::optional<std::string> ReadText(pugi::xml_node node, const char* name);
std::optional<float> ReadFloat(pugi::xml_node node, const char* name);
std::optional<double> ReadDouble(pugi::xml_node node, const char* name);
std::optional<int64_t> ReadInteger(pugi::xml_node node, const char* name, int64_t min, int64_t max);
std::optional<bool> ReadBool(pugi::xml_node node, const char* name);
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

// Never fails. A missing or unreadable number, text, flag or 3D vector is `otherwise`; the parts that a vector, point or
// colour lacks are 0, also when all of it is missing. As an optional, a missing value of any kind is none.
template <class T>
T DeserializeProperty(pugi::xml_node node, const char* name, const T& otherwise) {
    if constexpr (codec::Optional<T>::value) {
        using Value = typename codec::Optional<T>::Value;
        if constexpr (std::is_same_v<Value, std::string>) {
            const auto text = codec::ReadText(node, name);
            return text ? text : otherwise;
        } else {
            if (!node.attribute(name) && !node.child(name)) return otherwise;
            return DeserializeProperty(node, name, otherwise.value_or(Value()));
        }
    } else if constexpr (std::is_same_v<T, bool>) {
        return codec::ReadBool(node, name).value_or(otherwise);
    } else if constexpr (std::is_same_v<T, float>) {
        return codec::ReadFloat(node, name).value_or(otherwise);
    } else if constexpr (std::is_same_v<T, double>) {
        return codec::ReadDouble(node, name).value_or(otherwise);
    } else if constexpr (std::is_integral_v<T>) {
        const auto [min, max] = std::pair(std::numeric_limits<T>::min(), std::numeric_limits<T>::max());
        return T(codec::ReadInteger(node, name, min, max).value_or(otherwise));
    } else if constexpr (std::is_same_v<T, std::string>) {
        return codec::ReadText(node, name).value_or(otherwise);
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

// What a list held that can't be read here, such as furniture of a larger catalog. It is kept as text with its place in the
// list, and written back when the list is saved: opening a project never costs anything in it.
class UnreadElements {
public:
    // `place`: how many readable items stand before it.
    void Keep(pugi::xml_node element, size_t place);
    // Those from `place` up to `end`.
    void Write(XmlWriter& writer, size_t place, size_t end) const;
    bool IsEmpty() const { return elements_.empty(); }

private:
    struct Element {
        size_t place;
        std::string xml;
    };
    std::vector<Element> elements_;
};

// The element `listName` with one element `itemName` for each item.
template <class Items>
void SerializeList(XmlWriter& writer, std::string_view listName, std::string_view itemName, const Items& items,
                   const UnreadElements& unread = {}) {
    writer.Begin(listName);
    size_t place = 0;
    for (const auto& item : items) {
        unread.Write(writer, place, place + 1);
        item->Serialize(writer, itemName);
        ++place;
    }
    unread.Write(writer, place, std::string::npos);
    writer.End();
}

// Texts that hold vectors: "150,80" are centimetres and become (1.5, 0.8) metres. None for a malformed text.
std::optional<Vec2> StringToVector2(std::string_view text);
std::optional<Vec3> StringToVector3(std::string_view text);
// As it is, without a change of unit: "1.5,0,-2".
std::string Vector3ToString(Vec3 vector);
// "yyyy-MM-dd" as ticks (see Clock). None for any other form.
std::optional<int64_t> StringToDate(std::string_view text);
// What follows the last `fragment` in the path, "/" as separator, without the resource prefix.
std::string GetRelativePath(std::string_view fragment, std::string_view path);

}  // namespace document
