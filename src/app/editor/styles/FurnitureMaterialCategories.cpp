// How FurnitureMaterialHelper finds the parts of an item.

#include <algorithm>
#include <map>
#include <set>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/styles/FurnitureMaterialHelper.h"
#include "app/editor/styles/ModularFurnitureController.h"
#include "document/core/I18n.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

using Helper = FurnitureMaterialHelper;
using Categories = Helper::Categories;
using Keys = Helper::Keys;

constexpr char kNoName[] = "Material";

// A key that isn't there gets the list's length. Holds() relies on that, and the sort by volume
// puts such a key last among ties.
size_t IndexOf(const Keys& keys, const std::string& key) { return size_t(std::ranges::find(keys, key) - keys.begin()); }
bool Holds(const Keys& keys, const std::string& key) { return IndexOf(keys, key) < keys.size(); }
Keys SlotsOf(const OrderedMap<std::string>& attributes) { return Split(attributes.Get("For"), ",", false); }

// Parts have keys of their own, for "Back" and "Feet" mean something else elsewhere.
std::string PartKey(const std::string& caption) {
    // Translate() gives the key itself back when it has no text for it: "Back" is titled
    // "Part/Back" where that has a translation, and "Back" otherwise.
    const std::string key = "Part/" + caption;
    return I18n::Translate(key) == key ? caption : key;
}

// A group of finishes has its own; the group of the item's variations is called like the item.
std::string TitleOf(const EntityVariations& group, const EntityList& members, const FurnitureInfo& item) {
    // A caption on a group with an id doesn't name a part: such a group lists variations and takes
    // the item's name, as does one whose first member has an id.
    if (group.attributes.Has("Caption") && !group.attributes.Has("Id")) return PartKey(group.attributes.Get("Caption"));
    const bool isOfVariations = group.attributes.Has("Id") || (!members.empty() && members[0]->attributes.Has("Id"));
    return isOfVariations && !item.DefaultCaption().empty() ? item.DefaultCaption() : kNoName;
}

// The first part that the catalog names is the main one.
Keys MainPartOf(const FurnitureInfo& item) {
    for (const EntityVariations& group : item.entity->variations)
        if (Keys keys = SlotsOf(group.attributes); !keys.empty()) return keys;
    return {};
}

// Slots with the same finish are one part.
Categories GroupByFinish(const FurnitureVariationInfo& variation, const std::string& title) {
    const auto& slots = variation.MaterialInfo().Materials();
    Categories groups;
    for (const auto& [key, finish] : slots) {
        // Comparing with a group's first slot is enough, as the rest equal it. Slots a = oak, b =
        // white, c = oak give {a, c} and {b}; slots without a finish share one group.
        const auto same = std::ranges::find_if(groups, [&](const auto& group) {
            const auto other = slots.Get(group.forKeys[0]);
            return finish && other ? finish->Equals(*other) : finish == other;
        });
        if (same == groups.end()) groups.push_back({title, {key}});
        else same->forKeys.push_back(key);
    }
    return groups;
}

Categories FromDefinition(const FurnitureInfo& item, const FurnitureVariationInfo* shown) {
    // The order in these lists counts, for Finish leaves a slot in the first part that has it.
    // `parts` holds the main part and those that groups name; `lesser` collects the slots of
    // single members and goes to the end.
    Categories parts, lesser;
    const Keys main = MainPartOf(item);
    for (const EntityVariations& group : item.entity->variations) {
        EntityList members = group.Items().value_or(EntityList());
        const std::string title = TitleOf(group, members, item);
        if (Keys keys = SlotsOf(group.attributes); !keys.empty()) {
            parts.push_back({title, std::move(keys)});
            continue;
        }
        // The item's own name stands for its main part.
        if (parts.empty() && !main.empty()) parts.push_back({title, main});
        if (shown && shown->id == FurnitureVariationInfo::CustomId) {
            Categories groups = GroupByFinish(*shown, title);
            // A part that the catalog names keeps its name when the item is repainted.
            for (const EntityVariations& other : item.entity->variations)
                for (const std::string& key : SlotsOf(other.attributes))
                    for (auto& each : groups) std::erase(each.forKeys, key);
            std::erase_if(groups, [](const auto& each) { return each.forKeys.empty(); });
            parts.insert(parts.end(), groups.begin(), groups.end());
        } else if (shown) {
            const auto own =
                std::ranges::find(members, shown->id, [](auto& each) { return each->attributes.Get("Id"); });
            // Brings the shown variation to the front while the others keep their order: A, B, C
            // with C shown becomes C, A, B. If no part is known yet, its slots then become the
            // first one.
            if (own != members.end()) std::rotate(members.begin(), own, own + 1);
        }
        const auto read = [&](const Entity& entity) {
            if (Keys keys = SlotsOf(entity.attributes); !keys.empty())
                (parts.empty() ? parts : lesser).push_back({title, std::move(keys)});
        };
        for (const auto& member : members) {
            read(*member);
            for (const auto& child : member->Children()) read(*child);
        }
    }
    parts.insert(parts.end(), lesser.begin(), lesser.end());
    return parts;
}

// A slot that is a part by itself somewhere is one everywhere.
Categories SplitOffSingles(const Categories& parts) {
    // Given {a, b}, {b} and {a, c}, the first pass sees b as single and yields {a}, {b}, {b}, {a,
    // c}. Now a is single too, so the next pass gives {a}, {b}, {b}, {c}, {a}. Finish drops the
    // repeats.
    std::set<std::string> singles;
    for (const auto& part : parts)
        if (part.forKeys.size() == 1) singles.insert(part.forKeys[0]);
    Categories split;
    bool hasNewSingle = false;
    for (const auto& part : parts) {
        auto rest = part;
        if (part.forKeys.size() > 1)
            std::erase_if(rest.forKeys, [&](const auto& key) { return singles.contains(key); });
        if (!rest.forKeys.empty()) split.push_back(rest);
        if (rest.forKeys.size() == part.forKeys.size()) continue;
        hasNewSingle = true;
        for (auto key = part.forKeys.rbegin(); key != part.forKeys.rend(); ++key)
            if (singles.contains(*key)) split.push_back({part.title, {*key}});
    }
    // It ends because every further pass follows one that took a slot out of a larger part.
    return hasNewSingle ? SplitOffSingles(split) : split;
}

void AddSlots(Categories& parts, const FurnitureVariationInfo* variation) {
    if (!variation) return;
    for (const auto& [key, finish] : variation->MaterialInfo().Materials()) parts.push_back({kNoName, {key}});
}

void AddFromModel(Categories& parts, const SceneObject& model) {
    if (model.Name() == SceneObjectFactory::TempObjectName) return;
    for (const auto* renderer : model.GetAllBelow<MeshRenderer>(false)) {
        // The nearest item above the mesh is recorded as the source, so a mesh within a nested
        // item is tied to that one. CreateCustomMaterialModuleVariation uses the id to find where
        // the slot belongs.
        const auto* owner = renderer->Owner().GetAbove<DraggableFurnitureController>();
        const FurnitureVariationInfo* variation = owner ? owner->Item().Info() : nullptr;
        if (variation && renderer->Owner().Name() == MaterialUtils::GetShadowName(*variation)) continue;
        // The material is carried along for GetMaterial, which falls back on it when no slot holds
        // a finish.
        for (const auto& material : renderer->SharedMaterials())
            if (material && !material->name.empty())
                parts.push_back({kNoName, {material->name}, material, variation ? variation->item->id : ""});
    }
}

void SortBySize(Categories& parts, const FurnitureInfo& item, const SceneObject& model) {
    Keys defaultOrder;
    if (item.GetVariations().size() >= 2)
        for (const auto& part : parts)
            for (const std::string& key : part.forKeys)
                if (!Holds(defaultOrder, key)) defaultOrder.push_back(key);
    const Keys names = Helper::GetMaterialNamesSortedByVolume(model, defaultOrder);
    // The sort must be stable: of parts with the same single slot the earlier stays ahead, and
    // Finish keeps that one.
    std::ranges::stable_sort(parts, {}, [&](const auto& part) {
        size_t rank = names.size();
        // The best-placed slot counts, and one that the model doesn't show counts as 0 and brings
        // its part to the front. With names {wood, metal}, {metal} ranks 2, {metal, wood} 1 and
        // {glass} 0.
        for (const std::string& key : part.forKeys)
            rank = std::min(rank, Holds(names, key) ? IndexOf(names, key) + 1 : 0);
        return rank;
    });
}

// All slots of a style are one part.
void JoinAndOverrideCategoryTitle(Categories& parts, const BaseModularStyleController& style, const char* title) {
    const auto isOfStyle = [&](const auto& part) {
        return part.forKeys.size() == 1 && Holds(style.traits.materialNames, part.forKeys[0]);
    };
    const auto first = std::ranges::find_if(parts, isOfStyle);
    if (first == parts.end()) return;
    first->title = title;
    // The slots are gathered before anything is erased. With "fasad" and "facade" in the style,
    // {fasad}, {other}, {facade} becomes {fasad, facade}, {other}. Parts that already have several
    // slots are left alone.
    for (auto other = first + 1; other != parts.end(); ++other)
        if (isOfStyle(*other)) first->forKeys.push_back(other->forKeys[0]);
    parts.erase(std::remove_if(first + 1, parts.end(), isOfStyle), parts.end());
}

void JoinCabinetParts(Categories& parts, const FurnitureInfo& item) {
    if (!item.IsBaseCabinet() && !item.IsWallCabinet()) return;
    const auto& styles = ModularFurnitureController::Instance();
    // Several slots that one call has joined are out of reach of the next, which looks at single
    // slots only. So the order of the calls matters for a slot that two styles list.
    if (item.IsBaseCabinet()) {
        JoinAndOverrideCategoryTitle(parts, styles.baseCabinets, "BaseCabinetFront");
        if (item.IsCountertop()) JoinAndOverrideCategoryTitle(parts, styles.countertop, "Countertop");
    }
    if (item.IsWallCabinet()) JoinAndOverrideCategoryTitle(parts, styles.wallCabinets, "WallCabinetFront");
    JoinAndOverrideCategoryTitle(parts, styles.frames, "Cabinet Frames");
}

// Each slot stays in the first part that has it; parts of one title are numbered. The name of one's own model stands as
// it was typed.
Categories Finish(Categories parts, const FurnitureInfo& item) {
    // Done before the slots are claimed, so a slot with a named part never ends up under
    // "Material", even if the unnamed part was sorted ahead.
    std::ranges::stable_partition(parts, [](const auto& part) { return part.title != kNoName; });
    std::set<std::string> seen;
    std::map<std::string, int> counts;
    Categories finished;
    for (auto& part : parts) {
        std::erase_if(part.forKeys, [&](const std::string& key) { return !seen.insert(key).second; });
        if (part.forKeys.empty()) continue;
        if (!part.title.empty()) {
            // Counts start at 1 and the first title stays bare: "Material", "Material 2",
            // "Material 3". An empty title stays empty and isn't counted.
            const int number = ++counts[part.title];
            const bool isTyped = item.IsUserAsset() && part.title == item.DefaultCaption();
            const Caption title = isTyped ? Caption(part.title) : Caption::Key(part.title);
            part.title = number == 1 ? title.Text() : I18n::Concat({title, " ", ToText(number)});
        }
        finished.push_back(std::move(part));
    }
    return finished;
}

}  // namespace

Categories Helper::GetMaterialCategories(const Furniture& furniture, AbstractController* controller) {
    const FurnitureInfo* item = CatalogItemOf(furniture);
    if (!item || item->IsCube() || item->IsSloppedCeiling()) return {};
    return GetMaterialCategories(*item, controller ? controller : ProjectHelper::GetFurnitureController(furniture),
                                 furniture.Info());
}

Categories Helper::GetMaterialCategories(const FurnitureInfo& item, AbstractController* controller,
                                         const FurnitureVariationInfo* variation) {
    if (!item.entity) return {};
    const auto shownItem = controller && !controller->IsDisposed() ? controller->Domain().As<Furniture>() : nullptr;
    const FurnitureVariationInfo* shown = shownItem ? shownItem->Info() : nullptr;

    // Split before AddSlots: that adds every slot as a part by itself, and splitting afterwards
    // would break up the groups that hold those slots.
    Categories parts = SplitOffSingles(FromDefinition(item, shown));
    AddSlots(parts, variation);
    if (shown) {
        AddSlots(parts, shown);
        if (controller->Asset()) AddFromModel(parts, *controller->Asset());
        if (item.IsOpening() && !item.wallMaterial.empty()) {
            for (auto& part : parts) std::erase(part.forKeys, item.wallMaterial);
            std::erase_if(parts, [](const auto& part) { return part.forKeys.empty(); });
        }
        if (controller->Asset()) SortBySize(parts, item, *controller->Asset());
    }
    // After the sort, so that the joined part takes the place of its foremost slot; and after the
    // split, since only single slots are joined.
    JoinCabinetParts(parts, item);
    return Finish(std::move(parts), item);
}

Keys Helper::GetMaterialNamesSortedByVolume(const SceneObject& model, const Keys& defaultOrder) {
    Keys names;
    std::map<std::string, std::vector<const Renderer*>> wearers;
    for (const auto* renderer : model.GetAllBelow<MeshRenderer>(false))
        for (const auto& material : renderer->SharedMaterials()) {
            if (!material) continue;
            if (!wearers.contains(material->name)) names.push_back(material->name);
            wearers[material->name].push_back(renderer);
        }
    std::map<std::string, float> volumes;
    for (const auto& [name, renderers] : wearers) volumes[name] = GetVolume(renderers);
    std::ranges::stable_sort(names, {}, [&](const std::string& name) {
        // False comes before true, so the default's first name leads whatever its size. Then the
        // larger volume, here negated, goes first, and ties follow the default order. With volumes
        // a = 1, b = 3, c = 2 and the default {a}, the result is a, b, c.
        return std::tuple(defaultOrder.empty() || name != defaultOrder[0], -volumes[name], IndexOf(defaultOrder, name));
    });
    return names;
}

float Helper::GetVolume(const std::vector<const Renderer*>& renderers) {
    if (renderers.empty()) return 0;
    Box all = renderers[0]->WorldBounds();
    float sum = 0;
    for (const Renderer* renderer : renderers) {
        const Box own = renderer->WorldBounds();
        all.min = glm::min(all.min, own.min), all.max = glm::max(all.max, own.max);
        sum += glm::length(own.Size());
    }
    // Sizes are lengths of box diagonals. The sum keeps distant pieces from counting the space
    // between them: two of 1 that lie 10 apart give 2, not over 10. The common box keeps
    // overlapping pieces from counting twice: two of 1 in the same place give 1.
    return std::min(glm::length(all.Size()), sum);
}

}  // namespace app
