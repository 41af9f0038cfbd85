#include "document/catalog/EntityStorage.h"

#include <algorithm>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/EntityLoader.h"

#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace document {

namespace {

constexpr std::string_view kAlternatives = "| ";

std::string WithoutExtension(const std::string& path) { return path.substr(0, path.rfind('.')); }

std::string FileName(const std::string& path) { return path.substr(path.rfind('/') + 1); }

template <class Predicate>
bool AnyAlternative(std::string_view tag, Predicate&& predicate) {
    for (size_t begin = tag.find_first_not_of(kAlternatives); begin != tag.npos;) {
        const size_t end = std::min(tag.size(), tag.find_first_of(kAlternatives, begin));
        if (predicate(tag.substr(begin, end - begin))) return true;
        begin = tag.find_first_not_of(kAlternatives, end);
    }
    return false;
}

struct Indexes {
    TextIndex ids{Resources::Read("EntityIndex").value_or(""), "EntityIndex"};
    TextIndex tags{Resources::Read("TagsIndex").value_or(""), "TagsIndex"};
    TextIndex keywords{Resources::Read("KeywordsIndex").value_or(""), "KeywordsIndex"};
};

EntityStorage* instance = nullptr;
Indexes* indexes = nullptr;

Indexes& LoadedIndexes() {
    if (!indexes) indexes = new Indexes();
    return *indexes;
}

}  // namespace

TextIndex& EntityStorage::IdMapping() { return LoadedIndexes().ids; }
TextIndex& EntityStorage::TagMapping() { return LoadedIndexes().tags; }
TextIndex& EntityStorage::KeywordMapping() { return LoadedIndexes().keywords; }

EntityStorage::EntityStorage() : loader_(new EntityLoader(FileSystemFactory::ResourceFileSystem(), *this)) {}
EntityStorage::~EntityStorage() = default;

EntityStorage& EntityStorage::Instance() {
    if (!instance) instance = new EntityStorage();
    return *instance;
}

void EntityStorage::Reset() {
    delete std::exchange(instance, nullptr);
    FileSystemFactory::UseResourceStorage();
}

void EntityStorage::Reload() {
    Reset();
    delete std::exchange(indexes, nullptr);
}

void EntityStorage::UpdateFile(const std::string& path) { loader_->UpdateFile(path); }

Ref<Entity> EntityStorage::Named(const std::string& key) const {
    const auto found = namedEntities_.find(key);
    return found == namedEntities_.end() ? nullptr : found->second;
}

Ref<Entity> EntityStorage::Get(const std::string& pathOrId) {
    if (pathOrId.empty()) {
        Log::Error("pathOrId is IsNullOrEmpty");
        return {};
    }
    if (Ref<Entity> asset = CatalogServices::Instance().findUserAsset(pathOrId)) return asset;
    std::string key = pathOrId;
    if (const auto files = IdMapping().Find(pathOrId); !files.empty()) {
        for (const std::string& file : files) loader_->UpdateFile(file);
        if (files.size() > 1 && !Contains(pathOrId, "-"))
            Log::Error(Concat("Multiple IdMapping entity(", files.size(), ") for '", pathOrId, "'"));
        key = WithoutExtension(files[0]);
    } else {
        loader_->UpdateDirectory(pathOrId);
    }
    Ref<Entity> entity = Named(key);
    if (!entity) Log::Error(Concat("No such model: ", pathOrId, key == pathOrId ? "" : " at " + key));
    return entity;
}

Ref<Entity> EntityStorage::Get(const std::string& listName, const std::string& itemId) {
    const Ref<Entity> list = Get(listName);
    if (!list) return {};
    if (Ref<Entity> found = list->FindEntityById(itemId)) return found;
    Log::Error(Concat("Unable to find item in list: ", listName, "/@", itemId));
    if (Ref<Entity> white = list->FindEntityById("white")) return white;
    return list->Children().empty() ? nullptr : list->Children()[0];
}

EntityList EntityStorage::Get(const Tags& searchTags, bool isSearch, bool silent) {
    const EntityList userAssets = CatalogServices::Instance().userAssets();
    EntityList found;
    const auto add = [&](const EntityList& entities) { found.insert(found.end(), entities.begin(), entities.end()); };
    if (searchTags.empty()) {
        if (const Ref<Entity> models = Get("Models")) add(models->FindMaterialOrFurniture());
        add(userAssets);
        return found;
    }
    AnyAlternative(searchTags[0], [&](std::string_view tag) {
        const std::string word = ToLower(tag);
        const bool isWord = isSearch && KeywordMapping().Has(word);
        for (const std::string& file : isWord ? KeywordMapping().Find(word) : TagMapping().Find(tag)) {
            if (file.empty()) continue;
            loader_->UpdateFile(file);
            if (const Ref<Entity> entity = Named(WithoutExtension(file))) found.push_back(entity);
            // Smaller editions carry a part of the catalog with the indexes of the whole.
            else Log::Error("NamedEntities does not contain id, xml: " + file);
        }
        add(userAssets);
        return false;
    });
    std::erase_if(found, [&](const Ref<Entity>& entity) {
        return (!isSearch && !HasTagsMatch(searchTags, entity->tags)) || entity->HasTag("Debug");
    });
    return found;
}

bool EntityStorage::HasTagsMatch(const Tags& searchTags, const Tags& tags) {
    const auto has = [&](std::string_view tag) { return std::find(tags.begin(), tags.end(), tag) != tags.end(); };
    return std::all_of(searchTags.begin(), searchTags.end(),
                       [&](const std::string& wanted) { return has(wanted) || AnyAlternative(wanted, has); });
}

bool EntityStorage::HasTagsMatchFast(const Tags& searchTags, const Tags& tags) {
    return std::all_of(searchTags.begin(), searchTags.end(), [&](const std::string& wanted) {
        return std::find(tags.begin(), tags.end(), wanted) != tags.end();
    });
}

void EntityStorage::Set(const std::string& name, const Ref<Entity>& entity, bool allowOverride) {
    Ref<Entity>& place = namedEntities_[name];
    if (place && !allowOverride) Log::Error(Concat("Entity Item with same key ", name, " already exists."));
    place = entity;
}

void EntityStorage::SaveEntity(const std::string& id, const Ref<Entity>& entity) {
    if (!entity) return;
    Set(id, entity, true);
    IdMapping().Add(FileName(id), id + ".xml");
    for (const std::string& tag : entity->tags)
        for (TextIndex* index : {&TagMapping(), &KeywordMapping()}) index->Add(tag, id + ".xml");
}

void EntityStorage::DeleteEntity(const std::string& id, bool silent) {
    const Ref<Entity> entity = Named(id);
    if (!entity || !entity->IsItem()) {
        if (!silent) Log::Error(Concat("Unable to delete Entity Item with key ", id, ". Entity not found."));
        return;
    }
    namedEntities_.erase(id);
    IdMapping().Remove(FileName(id), id + ".xml");
    for (const std::string& tag : entity->tags)
        for (TextIndex* index : {&TagMapping(), &KeywordMapping()}) index->Remove(tag, id + ".xml");
}

}  // namespace document
