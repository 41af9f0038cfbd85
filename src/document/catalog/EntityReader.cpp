/*
 * Builds an entity, with all that stands below it, from an element of a definition file. Read
 * takes the element's own data first, then its special children, then its path, and only then
 * calls itself for the nested entities, which need that path. The finished entity is added to its
 * parent and registered in the storage last. An "Include" goes the other way: it asks the shared
 * EntityStorage for another file, which may start a further reading in the middle of this one.
 */
#include "document/catalog/EntityReader.h"

#include <map>

#include "document/catalog/AssetSettings.h"
#include "document/catalog/EntityStorage.h"
#include "document/core/SerializationHelper.h"
#include "document/retail/IkeaUtils.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"

namespace document {

namespace {

std::vector<std::string> TagsOf(pugi::xml_node element, const std::string& parentPath) {
    std::string tags = element.attribute("Tags").value();
    // An element without tags of its own doesn't get the brand either.
    if (!tags.empty() && IkeaUtils::IsIkeaEntity(element, parentPath)) tags += ",BrandIkea";
    for (const std::string& name : EntityReader::ParseCollections(element.attribute("Collection").value()))
        tags += ",Collection" + Replaced(name, " ", "");
    // Spaces beside commas go, those inside a tag stay. Tags "Sofa, Red" with the collection
    // "Nordic Line" become "Sofa", "Red" and "CollectionNordicLine".
    return Split(Replaced(Replaced(tags, ", ", ","), " ,", ","), ",", false);
}

void ReadPlacement(pugi::xml_node element, Entity& entity) {
    // Files give centimetres, entities hold metres: 250 becomes 2.5. Rotation and scale are taken
    // as written.
    entity.position = DeserializeProperty(element, "Position", Vec3(0)) / 100.f;
    entity.rotation = DeserializeProperty(element, "Rotation", Vec3(0));
    entity.scale = DeserializeProperty(element, "Scale", Vec3(1));
}

void ReadItem(pugi::xml_node element, const std::string& parentPath, Entity& item) {
    item.tags = TagsOf(element, parentPath);
    item.caption = element.attribute("Caption").value();
    ReadPlacement(element, item);
    item.tiling = DeserializeProperty(element, "Tiling", Vec2(0));
    item.offset = DeserializeProperty(element, "Offset", Vec2(0));
    const auto added = StringToDate(element.attribute("Added").value());
    if (added && EntityReader::IsNewDateAdded(*added)) item.AddTag(EntityStorage::IsNewTag);
}

// The attribute "Include": copies of all items below another entity. They also get the attributes written before it.
void IncludeItems(const std::string& name, Entity& entity) {
    EntityStorage& storage = EntityStorage::Instance();
    // Loads the file of exactly this name first; the question below then finds its entity by key
    // or through the index.
    storage.GetFile(name + ".xml");
    const Ref<Entity> source = storage.Get(name);
    if (!source) return;
    // From here on the source keeps its list and refuses to give up children, so
    // EntityStorage::Forget fails for those directly below it.
    for (const Ref<Entity>& item : source->FindMaterialOrFurniture()) {
        const auto copy = Make<Entity>();
        copy->caption = item->caption;
        copy->tags = item->tags;
        copy->attributes = entity.attributes;
        // Set after the attributes of the including entity, so the item's own value wins where
        // both have one. Placement isn't copied and stays at the defaults.
        for (const auto& [key, value] : item->attributes) copy->attributes.Set(key, value);
        entity.AddChild(copy);
    }
}

void ReadVariations(pugi::xml_node element, Entity& entity) {
    // The reference holds while the items are read, since they are entities of their own and add
    // nothing to this list of variations.
    EntityVariations& group = entity.variations.emplace_back();
    for (const auto attribute : element.attributes()) group.attributes.Set(attribute.name(), attribute.value());
    // With any child element the group counts as written out, and "Source" is then just a default
    // for its items.
    if (!element.first_child()) group.source = group.attributes.Get("Source");
    for (const auto child : element.children()) {
        // Without parent, path and storage, an item belongs to its group alone and can't be found
        // by key.
        const Ref<Entity> item = EntityReader::Read(child, {}, {});
        if (!item) continue;
        // Only fills gaps: with Color="Red" on the group, an item with Color="Blue" stays blue and
        // one without a color turns red.
        for (const auto& [key, value] : group.attributes)
            if (!item->attributes.Has(key)) item->attributes.Set(key, value);
        group.items.push_back(item);
    }
}

void ReadOnWall(pugi::xml_node element, Entity& entity) {
    entity.onWall = Make<Entity>();
    entity.onWall->attributes.Set("BackSides", "Top,Bottom,Left,Right");
    for (const auto child : element.children())
        if (const Ref<Entity> part = EntityReader::Read(child, {}, {})) entity.onWall->AddChild(part);
}

void ReadDescription(pugi::xml_node element, Entity& entity) {
    // Each child with text becomes an attribute named after it: an element "Short" is kept as
    // "DescriptionShort".
    for (const auto text : element.children())
        if (text.text()) entity.attributes.Set(std::string("Description") + text.name(), text.text().get());
}

}  // namespace

Ref<Entity> EntityReader::Read(pugi::xml_node element, const Ref<Entity>& parent, const Options& options) {
    using Kind = Entity::Kind;
    static const std::map<std::string_view, Kind> kinds = {
        {"Item", Kind::Item},      {"Items", Kind::Item},      {"Area", Kind::Item},    {"Module", Kind::Module},
        {"Modules", Kind::Module}, {"Include", Kind::Include}, {"Select", Kind::Select}};
    const auto kind = kinds.find(element.name());
    // The loop over children in Read relies on this: "OnWall", "Description" and "Variations"
    // reach it as well and are dropped here.
    if (kind == kinds.end()) return {};

    const auto entity = Make<Entity>(kind->second);
    entity->id = options.id;
    if (entity->IsItem()) ReadItem(element, options.parentPath, *entity);
    if (kind->second == Kind::Module) {
        // True when the attribute is missing, not when its text is empty. Such a module gets the
        // scale 0 instead of a placement.
        if (element.attribute("name").empty()) entity->scale = Vec3(0);
        else ReadPlacement(element, *entity);
    }
    // The order of the attributes counts: IncludeItems copies those set so far, so what follows
    // "Include" stays off the copies.
    for (const auto attribute : element.attributes()) {
        const std::string_view name = attribute.name();
        if (name == "Id" && options.takesIdFromElement) entity->id = attribute.value();
        else if (name == "Include") IncludeItems(attribute.value(), *entity);
        else entity->attributes.Set(name, attribute.value());
    }
    for (const auto child : element.children()) {
        const std::string_view name = child.name();
        if (name == "OnWall") ReadOnWall(child, *entity);
        else if (name == "Description") ReadDescription(child, *entity);
        else if (name == "Variations") ReadVariations(child, *entity);
    }
    // The parent path "Models/sofas/021" and the id "021" give "Models/sofas/021/021". Without an
    // id the path stays empty, and the entity is neither registered nor marked as published.
    if (!entity->id.empty())
        entity->path = options.parentPath.empty() ? entity->id : options.parentPath + "/" + entity->id;
    if (entity->IsItem() && !entity->path.empty() && AssetSettings::SupportsBuiltinAssets() &&
        EntityStorage::IsPublished(entity->path))
        entity->AddTag(EntityStorage::PublishedTag);
    // Nested elements are given no id and may not take one from "Id", which therefore stays a
    // plain attribute on them.
    for (const auto child : element.children())
        Read(child, entity, {.parentPath = entity->path, .storage = options.storage});
    // Not before the path is set, since AddChild sorts by it.
    if (parent) parent->AddChild(entity);
    if (options.storage && !entity->path.empty()) options.storage->Set(entity->path, entity, false);
    return entity;
}

std::vector<std::string> EntityReader::ParseCollections(std::string_view text) {
    std::vector<std::string> names;
    for (const std::string& part : Split(Replaced(text, "/", ","), ","))
        if (std::string name = Trimmed(part); !name.empty()) names.push_back(std::move(name));
    return names;
}

std::string EntityReader::FirstNewDay() {
    // Rounds up to the next midnight, to agree with IsNewDateAdded. At 15:00 on 2024-03-02 the
    // limit is 15:00 on 2024-02-01; that day began before it, so the first new day is 2024-02-02.
    // The tick taken off keeps 2024-02-01 when it is exactly midnight.
    const auto day = Clock::Split(Clock::LocalNow() - IsNewForDays * Clock::kTicksPerDay + Clock::kTicksPerDay - 1);
    char text[32];
    std::snprintf(text, sizeof text, "%04d-%02d-%02d", day.year, day.month, day.day);
    return text;
}

bool EntityReader::IsNewDateAdded(int64_t ticks) {
    return Clock::LocalNow() - ticks <= IsNewForDays * Clock::kTicksPerDay;
}

}  // namespace document
