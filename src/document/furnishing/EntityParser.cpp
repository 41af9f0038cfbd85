/*
 * Carries the attributes of a catalog entity over to a layout area. Parse goes through them once:
 * angle, sides and position are set at once, while the size is collected and set after the loop,
 * as is the spacing. The helpers throw std::invalid_argument for a value they can't read, and
 * Parse turns that into an error that names the entity and the attribute.
 */
#include "document/furnishing/EntityParser.h"

#include <algorithm>
#include <stdexcept>

#include "document/catalog/Entity.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace document {

namespace {

float ParseNumber(const std::string& text) {
    const auto number = ParseFloat(text);
    if (!number) throw std::invalid_argument(text);
    return *number;
}

std::vector<std::string> Words(const std::string& text) { return Split(Replaced(text, ",", " "), " ", false); }

// By its name or its number.
template <class Align>
Align ParseAlign(const std::string& word, std::initializer_list<std::string_view> names) {
    // The index in `names` becomes the enum value, so the names must stand in the order of the
    // enum. For the horizontal ones "Left" and "2" both give 2; an unknown word gives -1 and is
    // refused.
    const auto found = std::ranges::find(names, word);
    const int number = found != names.end() ? int(found - names.begin()) : ParseInt(word).value_or(-1);
    if (number < 0 || number >= int(names.size())) throw std::invalid_argument(word);
    return Align(number);
}

void ParsePosition(const std::string& text, LayoutArea& area) {
    const std::vector<std::string> words = Words(text);
    if (words.size() < 2) throw std::invalid_argument(text);
    const auto across =
        ParseAlign<HorizontalAlign>(words[0], {"None", "OuterLeft", "Left", "Center", "Right", "OuterRight"});
    // "Center" is good for both directions, though the vertical list calls it "Middle". Both words
    // are parsed before the area is touched, so a bad second one doesn't leave half a position.
    const auto inDepth = ParseAlign<VerticalAlign>(words[1] == "Center" ? "Middle" : words[1],
                                                   {"None", "OuterTop", "Top", "Middle", "Bottom", "OuterBottom"});
    area.SetHorizontal(across), area.SetVertical(inDepth);
}

int ParseSides(const std::string& text) {
    int sides = 0;
    // Upper and lower case are the same here, and an unknown word adds no side instead of
    // throwing.
    for (const std::string& word : Words(ToLower(text)))
        sides |= word == "left"     ? LayoutArea::Left
                 : word == "right"  ? LayoutArea::Right
                 : word == "top"    ? LayoutArea::Top
                 : word == "bottom" ? LayoutArea::Bottom
                                    : 0;
    return sides;
}

}  // namespace

void EntityParser::Parse(const Entity& entity, LayoutArea& area) {
    // A destructor resumes the layout, so that it also happens when a value throws. For an area
    // that is no container the pointer is null and nothing is suspended.
    struct Suspension {
        explicit Suspension(ContainerArea* container) : container(container) {
            if (container) container->SuspendLayout();
        }
        ~Suspension() {
            if (container) container->UnsuspendLayout();
        }
        ContainerArea* container;
    } suspension(dynamic_cast<ContainerArea*>(&area));

    // Zero stands for not given. The parts wait here because only after the last attribute is it
    // known whether there is a Depth.
    Vec3 size(0);
    for (const auto& [name, text] : entity.attributes) try {
            if (name == "Width") size.x = ParseNumber(text) / 100;
            else if (name == "Height") size.y = ParseNumber(text) / 100;
            else if (name == "Depth") size.z = ParseNumber(text) / 100;
            else if (name == "Angle") area.SetLocalRotation(ParseNumber(text));
            else if (name == "BackSides") area.SetBackSides(ParseSides(text));
            else if (name == "Position") ParsePosition(text, area);
            else if (name.starts_with("Spacing")) ParseNumber(text);  // used below, all together
        } catch (const std::invalid_argument&) {
            throw std::runtime_error(Concat(entity.path, ": ", name, " can't be read: ", text));
        }
    // Spacing equal to the default leaves the clearances that the area has.
    if (const auto spacing = FurnitureArea::SpacingOf(entity); spacing != LayoutArea::Spacing())
        area.SetClearances(spacing);
    // Width 120 and Height 60 alone give 1.2 by 0.6 in two dimensions; with Depth 50 they give
    // 1.2, 0.6 and 0.5. With none of the three the area keeps its dimensions.
    if (size.z > 0) area.SetDimensions(size);
    else if (size != Vec3(0)) area.SetDimensions2D({size.x, size.y});
}

}  // namespace document
