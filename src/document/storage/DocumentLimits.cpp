/*
 * Walks a parsed project once and corrects it in place. Each element's name is looked up in a
 * table that gives ranges for its numbers and vectors, sizes for its lists and a length for its
 * texts; an element without an entry still has its texts and its nesting of modules checked. An
 * element is dealt with before its children, so items cut from a list are never walked. The table
 * and the count of log lines belong to one Limiter, which lives for a single call of Apply.
 */
#include "document/storage/DocumentLimits.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "document/core/SerializationHelper.h"
#include "document/core/XmlHelper.h"
#include "document/model/ModelSettings.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace document::DocumentLimits {

namespace {

// Metres from the plan's origin, metres of one object, degrees, and factors.
constexpr float kFar = 1000, kLong = 300, kHigh = 100, kTurns = 36000, kScale = 1000;
constexpr int kLongestText = 4000;  // characters
// Counts Module elements inside one another; the Modules lists between them don't count. The ninth
// level is removed with everything below it, which also bounds the recursion through modules.
constexpr int kDeepestModule = 8;

// Both ends belong to the range. `instead` takes the place of NaN and infinity, for which there is
// no sensible nearest value, so it should lie within the range itself.
struct Number {
    const char* name;
    float low, high, instead = 0;
};
using Numbers = std::vector<Number>;

// What an element may hold.
struct Limits {
    // Scalars of the element itself, each with its own range.
    Numbers numbers = {};
    // Children that are vectors, points or colours; one range for all their parts.
    Numbers vectors = {};
    // Children that are lists, with the most items; a doubled list goes on counting.
    std::vector<std::pair<const char*, int>> lists = {};
    int longestText = kLongestText;
};
using Table = std::unordered_map<std::string_view, Limits>;

// The ranges that placed objects share. Negative widths and heights are let through here. A width
// or scale that is no number becomes 1 rather than 0, so that the object keeps an extent.
Limits Placed(float longest = kLong, float leastDepth = -kLong, float mostDepth = kLong) {
    return {.numbers = {{"Width", -longest, longest, 1},
                        {"Height", -kLong, kLong},
                        {"Depth", leastDepth, mostDepth, ModelSettings::DefaultWallThickness()},
                        {"Rotation", -kTurns, kTurns},
                        {"Tilt", -kTurns, kTurns},
                        {"PlaneOffset", -kHigh, kHigh}},
            .vectors = {{"Position", -kFar, kFar}, {"Scale", -kScale, kScale, 1}}};
}

Table MakeTable() {
    Table table;
    // The keys are views, so the names passed in must outlive the table; string literals do.
    // Adding a name a second time replaces its earlier limits.
    const auto add = [&](std::initializer_list<std::string_view> names, const Limits& limits) {
        for (const std::string_view name : names) table[name] = limits;
    };
    add({"CameraPosition"}, {.numbers = {{"VerticalAngle", -kTurns, kTurns},
                                         {"HorizontalAngle", -kTurns, kTurns},
                                         {"PersonHeight", -kHigh, kHigh, 1.7f},
                                         {"ZoomDistanceOffset", -kFar, kFar},
                                         {"FieldOfView", 0, 179},
                                         {"OrtographicSize", 0, kFar}},
                             .vectors = {{"Position", -10 * kFar, 10 * kFar},
                                         {"Rotation", -kTurns, kTurns},
                                         {"CameraViewPosition", -10 * kFar, 10 * kFar}}});
    add({"Units"}, {.numbers = {{"Delimeter", 0, 1000}}});
    add({"Building"}, {.numbers = {{"Altitude", -kFar, kFar}}, .lists = {{"Levels", 100}}});
    // A room of an older document holds its outline and its faces itself.
    add({"Level", "FloorPlan", "Room"},
        {.numbers = {{"Height", 0, kHigh}, {"TypedWidth", 0, kLong}, {"TypedLength", 0, kLong}},
         .lists = {{"Walls", 2000}, {"Rooms", 1000}, {"Shape", 1000}}});
    add({"Floor", "Ceiling"},
        {.numbers = {{"Height", 0, kHigh}},
         .lists = {{"Shape", 1000}, {"FurnitureCollection", 10000}, {"InteriorWallCollection", 200}}});
    add({"Shape"}, {.vectors = {{"Vector2", -kFar, kFar}}});

    const Limits face{.numbers = {{"Thickness", 0, 5}, {"Height", 0, kHigh}, {"TypedLength", 0, kLong}},
                      .lists = {{"FurnitureCollection", 1000}, {"Openings", 200}}};
    // The faces of a wall; the same limits are merged into the wall's own below.
    add({"Front", "Back", "Left", "Right"}, face);
    // From one end of the plan to the other. In an older document that element is a face.
    Limits wall = Placed(2 * kFar, 0, 5);
    // Height now stands in the list twice, and both ranges are applied in turn, the wider one
    // first. A height of -5 passes -300 to 300 and then becomes 0; one of 250 becomes 100.
    wall.numbers.insert(wall.numbers.end(), face.numbers.begin(), face.numbers.end());
    wall.lists = face.lists;
    add({"Wall", "InteriorWall"}, wall);
    // Not the Wall above: names are case-sensitive, and this is the small element inside it that
    // holds the wall's own values.
    add({"wall"}, {.numbers = {{"OffPictureX", -kFar, kFar}, {"OffPictureY", -kFar, kFar}}});
    add({"Furniture", "Opening", "Curtain", "Plinth", "CeiliningMolding"}, Placed());
    Limits picture = Placed();
    picture.vectors.insert(
        picture.vectors.end(),
        {{"SizeSegmentStart", -kFar, kFar}, {"SizeSegmentEnd", -kFar, kFar}, {"SizeSegmentRotation", -kTurns, kTurns}});
    add({"Blueprint"}, picture);

    add({"Info"}, {.numbers = {{"Price", 0, 1e7f}}, .lists = {{"Materials", 500}, {"Modules", 100}}});
    // Their places are centimetres.
    add({"Module"},
        {.vectors = {{"Position", -100 * kHigh, 100 * kHigh}, {"Rotation", -kTurns, kTurns}, {"Scale", -20, 20, 1}},
         .lists = {{"Modules", 100}}});
    // So are the sizes of a finish.
    add({"Material", "MaterialData", "View", "SlopesMaterial"},
        {.numbers = {{"Width", -100 * kFar, 100 * kFar},
                     {"Height", -100 * kFar, 100 * kFar},
                     {"ModelBumpHTiling", -1e4f, 1e4f},
                     {"ModelBumpVTiling", -1e4f, 1e4f},
                     {"Shininess", -1, 1000},
                     {"Rotation", -kTurns, kTurns}},
         .vectors = {
             {"Color", 0, 16}, {"TextureRecolor", 0, 16}, {"Tiling", -1e5f, 1e5f, 1}, {"Offset", -1e5f, 1e5f, 1}}});
    add({"HouzzFurniture"}, {.longestText = 100'000});  // a shop's whole record
    add({"Light"}, {.numbers = {{"Intensity", 0, 1000}, {"Range", 0, 10 * kFar}, {"ShadowStreight", 0, 100}},
                    .vectors = {{"Position", -kHigh, kHigh}, {"Rotation", -kTurns, kTurns}, {"Color", 0, 16}}});
    return table;
}

// Every range holds 0 to 1, as most numbers of a document do; they needn't be read twice.
bool IsPlainlySmall(std::string_view text) {
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    // "0.25" needs no parsing, while "-0.25", "1.0" and "1e-3" take the longer way and are judged
    // by their value. A new range that doesn't hold all of 0 to 1 would be skipped for such texts.
    return text == "0" || text == "1" || (text.starts_with("0.") && std::ranges::all_of(text.substr(2), isDigit));
}

class Limiter {
public:
    // `modules`: how many lie around the element.
    void Visit(pugi::xml_node element, int modules) {
        // The limits come first and the children after, so that what a list loses costs no further
        // work.
        const std::string_view name = element.name();
        const auto found = table_.find(name);
        if (found != table_.end()) Limit(element, found->second);
        const int longest = found == table_.end() ? kLongestText : found->second.longestText;
        for (auto attribute : element.attributes()) LimitText(element, attribute.value(), attribute, longest);
        for (auto child = element.first_child(); child;) {
            // Taken before the child is handled, since the child may be removed and can't lead on
            // to its sibling then.
            const auto next = child.next_sibling();
            const bool isModule = std::string_view(child.name()) == "Module";
            // Text between tags is held to the length allowed for the element around it, just like
            // that element's attributes.
            if (child.type() != pugi::node_element) LimitText(element, child.value(), child, longest);
            else if (isModule && modules == kDeepestModule) Tell(element, "Module"), element.remove_child(child);
            else Visit(child, modules + isModule);
            child = next;
        }
    }

private:
    void Limit(pugi::xml_node element, const Limits& limits) {
        for (const Number& number : limits.numbers) {
            if (IsPlainlySmall(element.attribute(number.name).value())) continue;
            // Where no value can be read nothing is written, so an absent number stays absent.
            if (const auto value = codec::ReadScalar<float>(element, number.name))
                LimitNumber(element, number.name, *value, number);
        }
        for (const auto& [name, most] : limits.lists) LimitList(element, name, most);
        // A plane vector may also stand in its owner's own attributes.
        const bool isVector = bool(element.attribute("x"));
        for (const Number& range : limits.vectors) {
            if (isVector) LimitParts(element, range);
            for (const auto vector : element.children(range.name)) LimitParts(vector, range);
        }
    }

    void LimitParts(pugi::xml_node vector, const Number& range) {
        // A part is known by its one-letter name, such as x or y; attributes with longer names are
        // left alone.
        for (const auto part : vector.attributes())
            if (std::string_view(part.name()).size() == 1 && !IsPlainlySmall(part.value()))
                LimitNumber(vector, part.name(), codec::ReadPart(vector, part.name()), range);
    }

    void LimitNumber(pugi::xml_node element, const char* name, float value, const Number& range) {
        // NaN fails both comparisons and so goes on to be replaced.
        if (value >= range.low && value <= range.high) return;
        // With a range of -36000 to 36000, a rotation of 40000 becomes 36000, but an infinite one
        // becomes `instead`, here 0.
        const float sound = std::isfinite(value) ? std::clamp(value, range.low, range.high) : range.instead;
        XmlHelper::SetAttribute(element, name, SerializeFloat(sound));
        Tell(element, name);
    }

    // The count runs on over all lists of that name. With at most 2 items and two lists of 1 and
    // 3, the first keeps its item, the second keeps one and loses two. However many go, the log
    // gets one line for the owner.
    void LimitList(pugi::xml_node owner, const char* name, int most) {
        int count = 0;
        for (auto list : owner.children(name))
            for (auto item = list.first_child(); item;) {
                const auto next = item.next_sibling();
                if (++count > most) list.remove_child(item);
                item = next;
            }
        if (count > most) Tell(owner, name);
    }

    template <class Holder>
    void LimitText(pugi::xml_node element, std::string_view text, Holder holder, int longest) {
        // A text never has more characters than bytes, so the cheap byte length settles nearly
        // every case and only long texts are counted. The holder is an attribute or a text node;
        // both offer set_value and name.
        if (std::ssize(text) <= longest || CharacterCount(text) <= longest) return;
        holder.set_value(Characters(text, 0, longest).c_str());
        Tell(element, holder.name());
    }

    // The log has its limit too.
    void Tell(pugi::xml_node element, std::string_view what) {
        // The first 20 corrections are logged; later ones are still made, but silently.
        if (++told_ <= 20) Log::Warning(Concat("Beyond its limit: \"", what, "\" of <", element.name(), ">"));
    }

    const Table table_ = MakeTable();
    int told_ = 0;
};

}  // namespace

// A new Limiter for each project starts the log count afresh, and the walk begins outside any
// module.
void Apply(pugi::xml_node project) { Limiter().Visit(project, 0); }

}  // namespace document::DocumentLimits
