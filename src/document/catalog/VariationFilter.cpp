/*
 * Builds filters that pick matching variations and tests catalog entities against them.
 * GenerateValue writes either "#" and an id or a plain caption, and IsMatched tells the two apart
 * by that first character. CreateColorFilter adds a rule for sofa modules on top.
 */
#include "document/catalog/VariationFilter.h"

#include <algorithm>

#include "document/catalog/CatalogServices.h"
#include "engine/base/Text.h"

namespace document {

VariationFilter::VariationFilter(const FurnitureVariationInfo& variation)
    : VariationFilter(variation.item->SearchTags(), GenerateValue(variation)) {}

bool VariationFilter::IsMatched(const Entity& variation) const {
    const auto is = [&](const char* attribute, std::string_view wanted) {
        const std::string* text = variation.attributes.Find(attribute);
        return !text || *text == wanted;
    };
    // An empty value lets everything through; the check also guards the look at the first
    // character below.
    if (value.empty()) return true;
    if (value[0] != '#') return is("Caption", value);
    // "Id2" is consulted only for an entity without "Id". For "#12" the text compared is "12".
    return is(variation.attributes.Has("Id") ? "Id" : "Id2", std::string_view(value).substr(1));
}

std::string VariationFilter::ToString() const { return "[" + Join(tags, ",") + "=" + value + "]"; }

bool VariationFilter::Supports(const std::vector<std::string>& tags) {
    return std::find(tags.begin(), tags.end(), "HandleLayout") == tags.end();
}

bool VariationFilter::Supports(const FurnitureVariationInfo& variation) { return Supports(variation.item->Tags()); }

std::string VariationFilter::GenerateValue(const FurnitureVariationInfo& variation) {
    const bool isModular = !variation.moduleInfo->IsEmpty() && !variation.id2.empty();
    // Layouts once had ids that began with a number of four digits.
    const std::string start = variation.id.substr(0, 4);
    const bool hasOldId = !variation.moduleInfo->IsEmpty() && start.size() == 4 &&
                          std::all_of(start.begin(), start.end(), [](char c) { return c >= '0' && c <= '9'; });
    // An empty id leads to the caption even when id2 is set. With module info and no id2, "1018-a"
    // counts as old and gives the caption, while "12" is too short for that and gives "#12".
    if (variation.id.empty() || variation.item->IsOldCabinet() || (hasOldId && !isModular)) return variation.caption;
    return "#" + (isModular ? variation.id2 : variation.id);
}

std::optional<VariationFilter> VariationFilter::CreateColorFilter(const FurnitureVariationInfo& variation) {
    if (variation.colors.empty() || !Supports(variation)) return {};
    const auto& tags = variation.item->Tags();
    // Sofa modules are matched by caption under this single tag, so the filter reaches beyond
    // items that share all search tags.
    if (std::find(tags.begin(), tags.end(), "SofaModule") != tags.end())
        return VariationFilter({"SofaModule"}, variation.caption);
    return VariationFilter(variation);
}

}  // namespace document
