/*
 * Turns the measures of an item, from the catalog or placed in a plan, into a short text. A list
 * of titles decides which of width, height and depth count, since a length with an empty title is
 * dropped. What is left is put in reading order, formatted and joined. Lengths stay in metres
 * until the text is made.
 */
#include "document/catalog/FurnitureDimensions.h"

#include "document/catalog/SpecialVariations.h"
#include "document/core/Distance.h"
#include "document/core/VectorUtils.h"
#include "document/model/Furniture.h"
#include "document/retail/HouzzFurnitureVariationInfo.h"
#include "document/retail/IkeaUtils.h"

namespace document {

namespace {

Vec3 Turned(Vec3 size, const FurnitureInfo& item) {
    return item.rotation == Vec3(0) ? size : VectorUtils::RotateAbsolute(size, item.rotation);
}

}  // namespace

FurnitureDimensions::Titles FurnitureDimensions::GetFurnitureDimensions(const FurnitureVariationInfo& variation,
                                                                        bool showAll) {
    const FurnitureInfo& item = *variation.item;
    const auto has = [&](std::string_view tag) { return std::ranges::find(item.Tags(), tag) != item.Tags().end(); };
    // The empty height leaves two lengths, which OrderDimensionList doesn't touch: a carpet of 1.6
    // x 0.01 x 2.3 m tells 1.6 and 2.3.
    if (item.IsCarpet() || MaterialRegionHelper::IsFloorRegion(&variation) ||
        MaterialRegionHelper::IsCeilingRegion(&variation))
        return {"Length", showAll ? "Height" : "", "Width"};
    // A niche is an opening too, yet it keeps its depth.
    const bool isFlat = item.IsAbstractPicture() || has("TowelStand") || (item.IsOpening() && !item.IsNiche()) ||
                        MaterialRegionHelper::IsWallRegion(&variation) || item.depth == 0;
    return {"Width", "Height", isFlat && !showAll ? "" : has("Bed") ? "Length" : "Depth"};
}

std::string FurnitureDimensions::GetTextDimensionsFurniture(const Titles& titles, Vec3 size, bool isWallFurniture,
                                                            bool showAll) {
    std::vector<float> lengths;
    for (int i = 0; i < 3; i++)
        if (!titles[size_t(i)].IsEmpty()) lengths.push_back(size[i]);
    // With all three titles set, 1.6 x 0.9 x 2 m becomes 1.6, 2, 0.9 for an item on the floor,
    // which then loses the 0.9. On a wall the order stays, and the depth of 2 goes.
    OrderDimensionList(lengths, isWallFurniture, showAll);
    std::vector<std::string> texts;
    for (size_t i = 0; i < lengths.size(); i++) {
        const bool isLast = i + 1 == lengths.size();
        texts.push_back(Distance(lengths[i]).ToStringCentimeters(!isLast));
        // The unit stays on the last length alone; the others are cut down to digits and
        // separators.
        if (!isLast) std::erase_if(texts.back(), [](char c) { return (c < '0' || c > '9') && c != '.' && c != ','; });
    }
    return Distance::Times(texts);
}

std::string FurnitureDimensions::GetTextDimensionsFurniture(const FurnitureVariationInfo& variation) {
    // A product brings its own size text, which is passed on unchanged.
    if (const HouzzFurniture* product = HouzzFurnitureVariationInfo::ProductOf(variation)) return product->size;
    const FurnitureInfo& item = *variation.item;
    const bool isCabinet = item.IsBaseCabinet() || item.IsWallCabinet();
    // As large as it will be in the plan.
    const Vec3 size =
        isCabinet && IkeaUtils::UseMetodCabinets() ? IkeaUtils::ConvertCabinetSizeToMetric(item.Size()) : SizeOf(item);
    return GetTextDimensionsFurniture(GetFurnitureDimensions(variation, false), size, item.IsWallFurniture(), false);
}

std::string FurnitureDimensions::GetTextDimensionsFurniture(const Furniture& furniture) {
    const FurnitureVariationInfo* variation = furniture.Info();
    if (!variation) return "";
    return GetTextDimensionsFurniture(GetFurnitureDimensions(*variation, false), SizeOf(furniture),
                                      variation->item->IsWallFurniture(), false);
}

Vec3 FurnitureDimensions::SizeOf(const Furniture& furniture) {
    const Vec3 size(furniture.Width(), furniture.Height(), furniture.Depth());
    const FurnitureVariationInfo* variation = furniture.Info();
    // Turned before it is scaled, so the scale acts along the turned axes. Mirroring makes a scale
    // negative: 2 m times -1.5 gives 3 m.
    return glm::abs((variation && variation->item ? Turned(size, *variation->item) : size) * furniture.Scale());
}

Vec3 FurnitureDimensions::SizeOf(const FurnitureInfo& item) { return Turned(item.Size(), item); }

// The result is a factor, not a length: a pillar of 2.4 m in a storey of 3 m gets 1.25. Stairs are
// divided by 3 m whatever their own height, so a storey of 2.7 m gives 0.9.
std::optional<float> FurnitureDimensions::StretchIn(float storey, const FurnitureInfo& item) {
    constexpr float kStairsStorey = 3;  // what the catalog's stairs climb; lower ones are ladders
    if (item.IsPillar()) return storey / item.height;
    const bool isStaircase = std::ranges::count(item.Tags(), "Stairs") > 0 && !item.IsUserAsset();
    return isStaircase && item.height >= kStairsStorey ? std::optional(storey / kStairsStorey) : std::nullopt;
}

}  // namespace document
