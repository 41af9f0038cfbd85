/*
 * Builds a catalog item from its entity, answers what kind of item it is, and makes its
 * variations. The constructor reads tags and measures once; questions about kinds are then
 * answered from the tags, partly through a cached mask of tag groups. Variations are made on
 * demand and remembered weakly, because each holds its item. Items marked as shared also hold
 * theirs strongly, so later calls get the same objects back.
 */
#include "document/catalog/FurnitureInfo.h"

#include <algorithm>
#include <stdexcept>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/EntityReader.h"
#include "document/catalog/EntityStorage.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/catalog/ModuleVariations.h"
#include "document/core/ErrorHelper.h"
#include "document/core/SerializationHelper.h"
#include "document/core/VectorUtils.h"
#include "engine/base/Log.h"

namespace document {

namespace {

// Stops the loading of the item with a message that names the entity, the attribute and its raw
// text.
template <class T>
T Checked(const std::optional<T>& value, const Entity& entity, const std::string& name) {
    if (value) return *value;
    throw std::runtime_error(Concat(entity.path, ": ", name, " can't be read: ", entity.attributes.Get(name)));
}

}  // namespace

FurnitureInfo::FurnitureInfo() = default;
// Has neither entity nor tags, and so counts as floor furniture.
FurnitureInfo::FurnitureInfo(Vec3 size) : width(size.x), height(size.y), depth(size.z) {}
FurnitureInfo::~FurnitureInfo() = default;

FurnitureInfo::FurnitureInfo(Ref<Entity> source) : entity(std::move(source)) {
    if (!entity) return;
    id = entity->path;
    // Tags come before everything else, since the checks for own items and drafts at the end of
    // this constructor read them.
    SetTags(entity->IsItem() ? entity->tags : Split(entity->attributes.Get("Tags"), ",", false));
    for (const auto& [name, value] : entity->attributes) {
        const auto centimetres = [&, &name = name, &value = value] {
            // Attributes are in centimetres, fields in metres: "160" becomes 1.6.
            return Checked(ParseFloat(value), *entity, name) / 100;
        };
        if (name == "Width") width = centimetres();
        else if (name == "Height") height = centimetres();
        else if (name == "Depth") depth = centimetres();
        else if (name == "Added") dateAdded = Checked(StringToDate(value), *entity, name);
        else if (name == "GroundSize") groundSize = Checked(StringToVector2(value), *entity, name);
        else if (name == "Animator") animator = value;
        else if (name == "WallMaterial") wallMaterial = value;
        else if (name.starts_with("Description")) description.Set(name.substr(11), value);
        else if (name == "Model") {
            isModelTemp = Contains(value, "!TEMP!");
            // A placeholder gets the id as its path, so the path isn't empty and IsAsset() still
            // holds.
            path = isModelTemp ? id : entity->ResolveFilePath(value);
        }
    }
    if (entity->IsItem()) {
        position = entity->position;
        rotation = entity->rotation;
        scale = entity->scale;
    }
    // Applies only when all three lengths are missing; an own item with some of them set keeps the
    // zeros in the others. It must run before the return below.
    if (IsUserAsset() && Size() == Vec3(0)) width = BoxSize.x, height = BoxSize.y, depth = BoxSize.z;
    if (IsDraft() || IsUserAsset()) return;
    // One centimetre replaces a missing length, so that later divisions by a size, such as the
    // stretching of pillars, don't divide by zero.
    for (const auto& [name, size] : {std::pair("Width", &width), {"Height", &height}, {"Depth", &depth}}) {
        if (*size != 0) continue;
        ErrorHelper::LogError(Concat(name, " is 0 for id:", id, ", path:", path));
        *size = 0.01f;
    }
}

// A box is 0.5 m wide. Resized by 3 it is 1.5 m, so a model 2 m wide needs 3 * 0.5 / 2 = 0.75 to
// keep that width. An axis with a scale of 1 was not resized and stays at 1, which gives the
// model's own length.
Vec3 FurnitureInfo::ScaleAfterBox(Vec3 scale) const {
    // The size is turned first, so that its axes match those of the scale. The sign is put aside
    // here and comes back for x at the end.
    const Vec3 size = VectorUtils::RotateAbsolute(Size(), rotation), resized = glm::abs(scale);
    Vec3 now(1);
    for (int axis = 0; axis < 3; axis++)
        if (resized[axis] != 1 && size[axis] > 0) now[axis] = resized[axis] * BoxSize[axis] / size[axis];
    // The factor of the height then holds for each axis.
    if (RequiresProportionalResize()) now = Vec3(now.y);  // all of them were resized together
    return now * Vec3(scale.x < 0 ? -1 : 1, 1, 1);
}

void FurnitureInfo::SetTags(std::vector<std::string> tags) {
    tags_ = std::move(tags);
    // The mask was worked out from the old tags; the next Is() makes a new one.
    groups_.reset();
}

std::vector<std::string> FurnitureInfo::SearchTags() const {
    std::vector<std::string> found = tags_;
    // Taken from a copy, as tags_ must keep them: IsModularSofa() looks for a collection tag.
    std::erase_if(found, [](const auto& tag) { return tag.starts_with("Collection") || tag.starts_with("Brand"); });
    return found;
}

bool FurnitureInfo::IsNew() const { return EntityReader::IsNewDateAdded(dateAdded) && !IsDraft() && !IsUserAsset(); }

// ---- Kinds ----

bool FurnitureInfo::Has(std::string_view tag) const {
    return std::find(tags_.begin(), tags_.end(), tag) != tags_.end();
}

bool FurnitureInfo::HasAny(std::initializer_list<std::string_view> tags) const {
    return std::any_of(tags.begin(), tags.end(), [&](std::string_view tag) { return Has(tag); });
}

bool FurnitureInfo::Is(TagGroup group) const {
    if (!groups_) groups_ = ConfigStorage::GroupsOf(tags_);
    // Each group has one bit at the position of its enum value, so value 3 tests 8. Values must
    // stay below 32 to fit the mask.
    return *groups_ & (1u << int(group));
}

// Exactly one of Floor, WallSide and Ceiling is set, and Floor wins when an item fits several.
// Wall and Opening are added on top: an opening that goes on walls alone gives 4 + 2 = 6.
int FurnitureInfo::GetFurnitureType() const {
    return (IsWall() ? Wall : 0) | (IsOpening() ? Opening : 0) |
           (IsFloorFurniture()  ? Floor
            : IsWallFurniture() ? WallSide
                                : Ceiling);
}

bool FurnitureInfo::IsFloorFurniture() const {
    // The floor is also the fallback for items that belong neither on a wall nor on a ceiling, so
    // each item has a place.
    return !entity || Has("Floor") || Is(TagGroup::FloorFurniture) || (!IsWallFurniture() && !IsCeilingFurniture());
}

bool FurnitureInfo::IsTableTopFurniture() const {
    // An item for both floor and wall doesn't count as table top, unless it is a ceiling lamp.
    return Is(TagGroup::TableTopFurniture) && !(IsFloorFurniture() && IsWallFurniture() && !IsCeilingLamp());
}

bool FurnitureInfo::IsRotatableWallFurniture() const {
    return Is(TagGroup::RotatableWallFurniture) && (!IsFloorFurniture() || IsSloppedCeiling());
}

bool FurnitureInfo::RequiresProportionalResize() const {
    return IsAbstractPicture() || IsAlive() ||
           HasAny({"Plant", "StandPlant", "CeilingLamp", "FloorLamp", "ReadingFloorLamp", "TableLamp", "Clock"});
}

bool FurnitureInfo::ShouldHaveShadow() const {
    return !isModelTemp && IsFloorFurniture() && !IsCarpet() && !IsAbstractPicture() && !IsWall() && !IsCurtains() &&
           !IsModuleFurniture() && !IsModularSofa() && !IsOpening();
}

bool FurnitureInfo::IsNotStretchedTexture() const { return IsPrimitive() || (IsOpening() && !Contains(id, "1497")); }

// ---- Variations ----

Ref<FurnitureVariationInfo> FurnitureInfo::DefaultVariation() const {
    // When nobody holds the last one any more, the lock fails and a new one is made. Callers
    // should keep the returned reference for as long as they need the same object.
    Ref<FurnitureVariationInfo> variation = defaultVariation_.Lock();
    if (!variation) {
        variation = Make<FurnitureVariationInfo>(Self());
        defaultVariation_ = variation;
        // Item and variation now hold each other, so they stay alive until this reference is
        // cleared.
        if (isShared_) keptDefault_ = variation;
    }
    return variation;
}

void FurnitureInfo::SetDefaultVariation(const Ref<FurnitureVariationInfo>& variation) { defaultVariation_ = variation; }

bool FurnitureInfo::IsDefaultVariation(const FurnitureVariationInfo& variation) const {
    // Compares identity, not content, and doesn't create a default to compare with.
    return defaultVariation_ == &variation;
}

std::string FurnitureInfo::DefaultCaption() const {
    const Ref<FurnitureVariationInfo> variation = DefaultVariation();
    // A retail product has a caption of its own, so the item's name is read from the entity
    // instead.
    if (!variation->IsRetailProduct()) return variation->caption;
    return entity ? entity->attributes.Get("Caption") : "";
}

std::string FurnitureInfo::DefaultCollection() const {
    // Asks a default variation that is alive but doesn't make one; otherwise the entity's
    // attribute answers.
    if (const auto variation = defaultVariation_.Lock()) return variation->Collection();
    return entity ? entity->attributes.Get("Collection") : "";
}

void FurnitureInfo::SetVariations(const std::vector<Ref<FurnitureVariationInfo>>& variations) {
    // Held weakly, so the caller must keep them alive. Once one is gone, GetVariations() falls
    // back to the default variation for an item without entity.
    variations_.assign(variations.begin(), variations.end());
}

// Looks through all groups for "Id" first and then again for "Caption", so a group with ids wins
// over an earlier one with captions. The result points into the entity and is null when no group
// fits.
const EntityVariations* FurnitureInfo::OwnVariations(const Entity& entity) {
    // Items with an id are variations for certain; a caption may also name a slot, and stand in its group's attributes.
    for (const char* name : {"Id", "Caption"})
        for (const EntityVariations& group : entity.variations)
            if (!group.attributes.Has("Source") &&
                std::any_of(group.items.begin(), group.items.end(),
                            [&](const auto& item) { return item->attributes.Has(name); }))
                return &group;
    // An entity with an id of its own may have a lone variation without id or caption; a group
    // with one item and no "For" is taken as that.
    if (entity.attributes.Has("Id"))
        for (const EntityVariations& group : entity.variations)
            if (!group.attributes.Has("For") && group.items.size() == 1) return &group;
    return nullptr;
}

std::vector<Ref<FurnitureVariationInfo>> FurnitureInfo::GetVariations(const VariationFilters* filters) const {
    std::optional<VariationFilters> styles;
    if (entity && !filters && HasModularThumbnails()) styles = CatalogServices::Instance().modularFilter(Self());

    std::vector<Ref<FurnitureVariationInfo>> variations;
    // Remembered variations serve unfiltered calls alone, and modular items only while the styles
    // are those they were made with.
    if (!entity || (!filters && styles == styles_)) {
        for (const auto& known : variations_)
            if (auto variation = known.Lock()) variations.push_back(std::move(variation));
        // One expired entry is enough to make all of them again: two alive out of three is not a
        // full list.
        if (!variations.empty() && variations.size() == variations_.size()) return variations;
    }
    if (!entity) return {DefaultVariation()};

    // The styles limit the modules of a layout even when no filters were given; the filters also
    // choose among the item's own variations.
    variations = MakeVariations(filters, filters ? filters : styles ? &*styles : nullptr);
    // A filtered list is partial, so it must not replace the remembered one.
    if (!filters) {
        variations_.assign(variations.begin(), variations.end());
        // Moved only now, because MakeVariations() above still reads the styles through a pointer.
        styles_ = std::move(styles);
        if (isShared_) kept_ = variations;
    }
    return variations;
}

// The first filter whose tags match the item is the one that counts; later ones are ignored. Null
// means that nothing is filtered out.
const VariationFilter* FurnitureInfo::ActiveFilter(const VariationFilters* filters) const {
    // This dishwasher stands among the cabinets but has no fronts of its own to choose.
    const bool isPlain = Contains(id, "h90-w61-d61-us-base-dishwasher");
    if (!filters) return nullptr;
    for (const VariationFilter& filter : *filters) {
        if (isPlain && filter.tags == std::vector<std::string>{"BaseCabinet"}) continue;
        if (EntityStorage::HasTagsMatchFast(filter.tags, tags_)) return &filter;
    }
    return nullptr;
}

std::vector<Ref<FurnitureVariationInfo>> FurnitureInfo::MakeVariations(const VariationFilters* filters,
                                                                       const VariationFilters* styles) const {
    std::vector<Ref<FurnitureVariationInfo>> variations;
    const auto add = [&](const Ref<FurnitureVariationInfo>& variation) {
        // Finishes are chosen for each result, so two layouts of the same source may differ in
        // them.
        LoadDefaultMaterials(*variation);
        variations.push_back(variation);
    };
    const EntityVariations* own = OwnVariations(*entity);
    const VariationFilter* filter = ActiveFilter(filters);
    // Without a group of its own the item still gets one pass, with a null source, which makes a
    // variation of the item itself.
    for (const Ref<Entity>& source : own ? own->items : EntityList{nullptr}) {
        if (source && filter && !filter->IsMatched(*source)) continue;
        const auto variation = Make<FurnitureVariationInfo>(Self());
        if (source) {
            variation->Load(source);
            variation->MaterialSlots().Load(*source, &own->attributes);
        } else if (variation->id.empty()) {
            const auto named = Make<Entity>();
            // The last part of the path serves as id: "Models/sofas/021/021" gives "021". Without
            // a slash rfind returns npos, and adding 1 wraps to 0, so the whole id is taken.
            named->attributes.Set("Id", id.substr(id.rfind('/') + 1));
            variation->Load(named);
        }
        if (variation->moduleInfo->IsEmpty()) {
            add(variation);
            continue;
        }
        // Layouts of these items depend on styles, so without any the source is logged and
        // skipped.
        if (!styles && HasModularThumbnails()) {
            ErrorHelper::LogError("Generate variations for without filters for module furniture " + path);
            continue;
        }
        // The layouts take the place of the variation they were made from, which isn't added
        // itself.
        for (const auto& layout : ModuleVariations::GetAll(variation, styles)) add(layout);
    }
    return variations;
}

void FurnitureInfo::LoadDefaultMaterials(FurnitureVariationInfo& variation) const {
    if (!entity) return;
    const EntityVariations* own = OwnVariations(*entity);
    for (const EntityVariations& group : entity->variations) {
        // This group lists the item's variations, not finishes for a slot.
        if (&group == own) continue;
        const auto items = group.Items();
        if (!items)
            ErrorHelper::LogError(Concat("Please fix XML for ", id,
                                         ". 'Variations' tag should not be used to set single "
                                         "material. Use 'Item' subtag instead"));
        // A group that can't be read or is empty leaves its slot as it is; the remaining groups
        // are still loaded.
        if (!items || items->empty()) continue;
        if (items->size() > 1 && group.source.empty() && !items->front()->attributes.Has("Id"))
            Log::Debug(Concat("Random material item selected for ", id,
                              ". Most probably each Item should be wrapped with "
                              "separate Variations tag"));
        // With one item the choice is fixed; with several, repeated calls can give different
        // finishes.
        variation.MaterialSlots().Load(*(*items)[Random::Next(int(items->size()))], &group.attributes);
    }
}

}  // namespace document
