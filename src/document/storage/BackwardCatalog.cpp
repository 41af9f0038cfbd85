// Catalog items, slots and paths that moved since a document was written.

#include <algorithm>

#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureInfo.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/catalog/ModuleInfo.h"
#include "document/core/ErrorHelper.h"
#include "document/model/Furniture.h"
#include "document/model/MaterialData.h"
#include "document/model/RoomTypes.h"
#include "document/storage/Backward.h"
#include "document/storage/CustomImages.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace document {

namespace {

// Gives "a/b" for "a\b\c", and an empty text for a path without a folder, which FixMaterialInfo
// takes as nothing to move.
std::string FolderOf(std::string_view path) {
    const std::string normal = Replaced(path, "\\", "/");
    const size_t end = normal.rfind('/');
    return end == std::string::npos ? "" : normal.substr(0, end);
}

// Puts a copy of the finish in slot `from` into each of the others.
void Spread(Backward::MaterialMap& materials, const char* from, const std::vector<std::string>& slots) {
    // Held here so that the finish outlives its removal from the map. Each slot gets a clone, so
    // that a later change to one does not show in the others.
    const Ref<MaterialData> material = materials.Get(from);
    materials.Remove(from);
    for (const auto& slot : slots) materials.Set(slot, Clone(material));
}

}  // namespace

void Backward::FixFurniture(Furniture& furniture, bool isOnFloor) {
    // Has to come first: it can give the furniture another info, and everything below measures
    // against the catalog item of that info.
    FixKitchenCabinets(furniture);
    const auto* variation = dynamic_cast<FurnitureVariationInfo*>(furniture.Info<SerializableObjectBase>());
    if (!variation || !variation->item) return;
    const FurnitureInfo& item = *variation->item;

    // The stored size, read before any setter runs: the tests and the new scale both depend on it.
    const Vec3 size{furniture.Width(), furniture.Height(), furniture.Depth()};
    const bool isStretchedByScale = item.IsCarpet() || item.IsAbstractPicture();
    const bool wasBox = item.IsUserAsset() && size == FurnitureInfo::BoxSize;
    const bool wasUnsized = item.IsUserAsset() && size == Vec3(0);  // as boxes once were
    if ((isStretchedByScale || wasBox || wasUnsized) && size != item.Size() && item.Size() * item.Size() != Vec3(0)) {
        // The scale takes over what the size loses, so the item looks as large as before: a carpet
        // stored 3 wide at scale 1, with a catalog width of 2, gets scale 1.5. An item stored
        // without a size keeps its scale, since multiplying by zero would make it vanish.
        if (wasBox) furniture.SetScale(item.ScaleAfterBox(furniture.Scale()));
        else if (!wasUnsized) furniture.SetScale(furniture.Scale() * size / item.Size());
        furniture.SetWidth(item.width);
        furniture.SetHeight(item.height);
        furniture.SetDepth(item.depth);
    }
    // It once counted the railing on the next floor.
    if (std::ranges::count(item.Tags(), "Stairs") && !item.IsUserAsset() && item.height > 0)
        furniture.SetHeight(item.height);
    if (item.IsBaseCabinet()) {
        // It once counted what stands on the worktop, and was stored in whole centimetres.
        if (item.height > 0 && std::abs(furniture.Height() - item.height) > 1e-4f) {
            // A stretch that amounts to less than half a centimetre is taken for rounding and
            // dropped: 1.004 at a height of 0.9 is 0.0036 and becomes 1, while 1.01 is 0.009 and
            // stays. This needs the stored height, so it comes before SetHeight.
            const Vec3 scale = furniture.Scale();
            if (std::abs(scale.y - 1) * furniture.Height() < .005f) furniture.SetScale({scale.x, 1, scale.z});
            furniture.SetHeight(item.height);
        }
        // Away from the floor the cabinet keeps its X, and its other coordinate returns to 0.
        if (!isOnFloor) furniture.SetPosition({furniture.Position().X, 0});
    }
}

void Backward::FixFurnitureVariationId(pugi::xml_node variation) {
    if (variation.child("Modules")) return;  // each of them is read by itself
    // Looks at every attribute of one node, whatever its name. The test for "[" spares most values
    // the call to IsCustomImagePath.
    const auto showsOwnPicture = [](pugi::xml_node node) {
        for (auto each = node.first_attribute(); each; each = each.next_attribute())
            if (*each.value() == '[' && CustomImages::IsCustomImagePath(each.value())) return true;
        return false;
    };
    // find_node searches only below the node, so the variation's own attributes need a test of
    // their own.
    if (!showsOwnPicture(variation) && !variation.find_node(showsOwnPicture)) return;
    // A price that was stored with a finish of one's own stays.
    if (!Contains(variation.attribute("Id").value(), FurnitureVariationInfo::CustomId))
        variation.remove_attribute("Price");
    // Adds the attribute when it is absent. The price test above reads the old Id, so it has to
    // stay ahead of these calls.
    const auto set = [&](const char* name, const char* value) {
        if (!variation.attribute(name)) variation.append_attribute(name);
        variation.attribute(name) = value;
    };
    set("Id", FurnitureVariationInfo::CustomId);
    set("Caption", "");
}

std::string Backward::FixFurnitureId(std::string id, pugi::xml_node variation) {
    if (id.empty()) {
        // Without an id, the folder just before "Thumbnail" in the picture's path can still name
        // the item: "x/082/Thumbnail/y.png" gives "082-15x15". The test against begin() protects
        // the step back by one.
        const auto parts = Split(variation.attribute("Thumbnail").value(), "/");
        const auto thumbnail = std::find(parts.begin(), parts.end(), "Thumbnail");
        if (thumbnail != parts.end() && thumbnail != parts.begin() && thumbnail[-1] == "082") id = "082-15x15";
    }
    constexpr std::pair<const char*, const char*> kMoved[] = {{"1089", "1496"}, {"1089wall", "1496"},
                                                              {"1018", "1496"}, {"1019", "1495"},
                                                              {"1809", "2176"}, {"1498-50x50_app", "1498-30x30_app"},
                                                              {"164", "163"}};
    // One step is enough: no present id in the table is also listed as a former one, so a second
    // run changes nothing.
    for (const auto& [before, now] : kMoved)
        if (id == before) return now;
    return id;
}

void Backward::FixMaterialInfo(MaterialMap& materials, std::string_view furnitureId,
                               std::string_view currentFurnitureId) {
    // The ids are paths here, and only their folders count. If either has none, there is nothing
    // to search for or to put in its place.
    const std::string before = FolderOf(furnitureId), now = FolderOf(currentFurnitureId);
    if (furnitureId == currentFurnitureId || before.empty() || now.empty()) return;
    // From "sofas/old/12" to "sofas/new/12", the path "sofas/old/wood.jpg" becomes
    // "sofas/new/wood.jpg". A path that does not contain the former folder only gets its slashes
    // turned.
    for (const auto& [slot, material] : materials) {
        if (!material) continue;
        for (auto* path : {&material->texturePath, &material->bumpPath})
            if (!TextOf(*path).empty()) *path = Replaced(Replaced(**path, "\\", "/"), before, now);
    }
}

bool Backward::IsRenamedMaterial(std::string_view slot, std::string_view modelId) {
    // Each pair is the model first and then the slot, the reverse of the parameters. Both must
    // match: slot "2" is gone from model 942 alone.
    constexpr std::pair<std::string_view, std::string_view> kGone[] = {
        {"942", "2"}, {"1066", "CBoy0002"}, {"1651", "body"}, {"1653", "body"}};
    return std::any_of(std::begin(kGone), std::end(kGone),
                       [&](const auto& gone) { return gone.first == modelId && gone.second == slot; });
}

void Backward::FixCustomMaterials(Furniture& furniture) {
    auto* variation = furniture.Info();
    if (!variation || !variation->item) return;
    const bool isCube = variation->item->IsCube(), isSlope = variation->item->IsSloppedCeiling();
    auto& materials = variation->MaterialInfo().Materials();
    // The name of the slot when the map holds exactly one finish under one of the two old names,
    // otherwise null. A map with several finishes is thus never spread over the slots.
    const char* single = materials.Count() != 1            ? nullptr
                         : materials.Has("1")              ? "1"
                         : materials.Has("CustomMaterial") ? "CustomMaterial"
                                                           : nullptr;
    if (single && isCube) {
        Spread(materials, single, {"back", "front", "bottom", "right", "top", "left"});
    } else if (single && isSlope) {
        Spread(materials, single, {"back", "right", "top", "left", "slope"});
    } else if (single && materials.Has("CustomMaterial")) {
        // Collects the slots of all parts, except parts that still have a slot called
        // "CustomMaterial". With the parts {"seat", "legs"} and {"CustomMaterial"}, the finish
        // goes to "seat" and "legs".
        std::vector<std::string> slots;
        for (const auto& part : SlotsOfParts(furniture))
            if (std::find(part.begin(), part.end(), "CustomMaterial") == part.end())
                slots.insert(slots.end(), part.begin(), part.end());
        // Spread removes the old slot first, so with no slots to fill the finish would be lost. It
        // then stays where it is.
        if (!slots.empty()) Spread(materials, "CustomMaterial", slots);
    } else if (isCube && materials.Count() == 7 && materials.Has("back") && materials.Has("bottom")) {
        // Six faces and one more entry: the finish for the whole cube is left over beside those of
        // its faces.
        materials.Remove("1");
    }
    // Runs after the spreading, so that "top" is already there for a cube or slope that has just
    // been converted. A material of its own is kept.
    if ((isCube || isSlope) && !furniture.Material() && materials.Has("top"))
        furniture.SetMaterial(Clone(materials.Get("top")));
}

std::string Backward::SuggestRoomType(const std::vector<const Furniture*>& roomFurniture) {
    static const std::pair<const char*, std::vector<std::string>> kTags[] = {
        {RoomTypes::Bathroom, {"Bath", "Toilet", "Urinal", "Shower", "ShowerWall"}},
        {RoomTypes::Kitchen, {"BaseCabinet", "WallCabinet", "HighCabinet"}},
        {RoomTypes::BabyAndKids, {"Kid", "2Levels", "Twin", "Crib", "KidTable", "KidChair"}},
        {RoomTypes::Bedroom, {"Bed"}},
        {RoomTypes::Livingroom, {"Sofa", "TVStand", "TVStorage", "TVWall", "Fireplace"}}};
    // Holds the kinds found, with their counts, in the order of the table. On equal counts
    // min_element takes the first, so two cabinets and two beds give the kitchen.
    std::vector<std::pair<long, std::string>> matched;
    for (const auto& [type, tags] : kTags) {
        // An item counts once for a kind, however many of its tags match, but it can count for
        // several kinds.
        const long count = std::count_if(roomFurniture.begin(), roomFurniture.end(), [&](const Furniture* item) {
            const auto* variation = dynamic_cast<FurnitureVariationInfo*>(item->Info<SerializableObjectBase>());
            if (!variation || !variation->item) return false;
            const auto& own = variation->item->Tags();
            return std::find_first_of(own.begin(), own.end(), tags.begin(), tags.end()) != own.end();
        });
        if (count > 0) matched.emplace_back(count, type);
    }
    const auto has = [&](const char* type) {
        return std::any_of(matched.begin(), matched.end(), [&](const auto& each) { return each.second == type; });
    };
    // These two pairs are settled whatever the counts, and have to be tested before the next line,
    // which gives up on a bathroom beside anything else.
    if (matched.size() == 2 && has(RoomTypes::Bathroom) && has(RoomTypes::Bedroom)) return RoomTypes::Bedroom;
    if (matched.size() == 2 && has(RoomTypes::Kitchen) && has(RoomTypes::Livingroom)) return RoomTypes::Livingroom;
    if (matched.empty() || (matched.size() > 1 && has(RoomTypes::Bathroom))) return "";
    // A bed says little beside a cot: the rarer kind decides.
    return std::min_element(matched.begin(), matched.end(),
                            [](const auto& a, const auto& b) { return a.first < b.first; })
        ->second;
}

// ---- Kitchen cabinets ----

bool Backward::RequireKitchenBackward(const FurnitureInfo* item) { return item && item->IsOldCabinet(); }

VariationFilters Backward::GetBackwardVariationFilter(const FurnitureInfo& item) {
    VariationFilters filters;
    const std::string text = item.entity ? item.entity->attributes.Get("Filter") : "";
    // "Front=white;Frame=oak" gives the filters Front with "#white" and Frame with "#oak". A part
    // that does not split into exactly two at "=" is logged and skipped, and the others still
    // count.
    for (const auto& part : Split(text, ";", false)) {
        const auto pair = Split(part, "=");
        if (pair.size() == 2) filters.emplace_back(std::vector{pair[0]}, "#" + pair[1]);
        else ErrorHelper::LogError(Filled("Invalid Filter attribute: [{0}] at {1}", {text, item.path}));
    }
    return filters;
}

// Finds what the cabinet is called today: an item with the same tags, in the variation with the same finishes.
void Backward::FixKitchenCabinets(Furniture& furniture) {
    auto* before = dynamic_cast<FurnitureVariationInfo*>(furniture.Info<SerializableObjectBase>());
    if (!before || !RequireKitchenBackward(before->item.Get())) return;
    const FurnitureInfo& item = *before->item;
    const auto has = [](const std::vector<std::string>& tags, std::string_view tag) {
        return std::find(tags.begin(), tags.end(), tag) != tags.end();
    };
    const VariationFilters own = GetBackwardVariationFilter(item);
    VariationFilters filters = GetFilterByFurniture(furniture);
    filters.insert(filters.end(), own.begin(), own.end());
    std::vector<std::string> tags = item.Tags();
    // The search should not ask for this tag. The worktop it stands for is carried over by
    // CopyCountertop further down.
    std::erase(tags, "CountertopFrame");

    FurnitureCatalog::Items items;
    std::vector<Ref<FurnitureVariationInfo>> variations;
    for (const auto& candidate : FurnitureCatalog::GetFurniture(tags, false)) {
        // A candidate can have more tags than were asked for. Without this test a plain cabinet
        // could turn into one with a sink; a cabinet that had the sink before may still get one.
        const auto isOtherModule = [&](const char* tag) {
            return has(candidate->Tags(), tag) && !has(item.Tags(), tag);
        };
        constexpr const char* kModules[] = {"KitchenSink", "Ovens", "Corner", "Cooktop"};
        if (RequireKitchenBackward(candidate.Get()) ||
            std::any_of(std::begin(kModules), std::end(kModules), isOtherModule))
            continue;
        // Kept even when no variation matches, so that the message below can tell a missing item
        // from a missing finish.
        items.push_back(candidate);
        const auto matched = candidate->GetVariations(&filters);
        variations.insert(variations.end(), matched.begin(), matched.end());
    }
    // Without a match the furniture keeps its old info and size.
    if (variations.empty()) {
        ErrorHelper::LogError(
            items.empty() ? Concat("Backward: Unable to find new furniture for ", item.path, ": ", Join(tags, ", "))
                          : Concat("Backward: ", before->caption, " variation not found for ", items[0]->path,
                                   " (backward for ", item.path, ")"));
        return;
    }
    if (items.size() > 1) Log::Warning("Backward: Multiple furniture alternatives found for " + item.path);
    // A clone, because CopyCountertop writes into it and the catalog's own variation must not
    // change.
    const Ref<FurnitureVariationInfo> now = Clone(variations[0]);
    if (has(item.Tags(), "CountertopFrame")) CopyCountertop(*before, *now);
    // Replaces the info that `before` and `item` point into, so both are last used above this
    // line.
    furniture.SetInfo(now);
    // With the new item's size set here, FixFurniture finds no difference to turn into a scale.
    furniture.SetWidth(now->item->width);
    furniture.SetHeight(now->item->height);
    furniture.SetDepth(now->item->depth);
}

}  // namespace document
