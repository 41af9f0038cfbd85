/*
 * Finds catalog entities by key, id or tags and reads their files only when they are needed. The
 * text indexes turn an id or a tag into file names, the loader reads those files, and EntityReader
 * puts the results into namedEntities_ through Set, where Named picks them up. The indexes live
 * outside the instance: Reset drops the entities alone, Reload both. SaveEntity and DeleteEntity
 * change the entities and the indexes together, so that later questions agree with them.
 */
#include "document/catalog/EntityStorage.h"

#include <algorithm>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/EntityLoader.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/core/ErrorHelper.h"
#include "document/core/Settings.h"

#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace document {

namespace {

// A space separates alternatives just as "|" does.
constexpr std::string_view kAlternatives = "| ";

std::string WithoutExtension(const std::string& path) { return path.substr(0, path.rfind('.')); }

std::string FileName(const std::string& path) { return path.substr(path.rfind('/') + 1); }

// Calls the predicate for each alternative until one returns true. Empty ones are skipped: "Sofa|
// |Armchair" gives "Sofa" and "Armchair".
template <class Predicate>
bool AnyAlternative(std::string_view tag, Predicate&& predicate) {
    for (size_t begin = tag.find_first_not_of(kAlternatives); begin != tag.npos;) {
        const size_t end = std::min(tag.size(), tag.find_first_of(kAlternatives, begin));
        if (predicate(tag.substr(begin, end - begin))) return true;
        begin = tag.find_first_not_of(kAlternatives, end);
    }
    return false;
}

EntityStorage* instance = nullptr;

// Each index is read when it is first asked for.
constexpr const char* kIndexes[] = {"EntityIndex", "TagsIndex", "KeywordsIndex"};
TextIndex* indexes[3] = {};

TextIndex& Index(int which) {
    if (!indexes[which]) {
        const auto path = Resources::Find(kIndexes[which], Resources::Kind::Text);
        // Without the resource an index over no text is kept, so it isn't looked for again at each
        // question.
        indexes[which] = new TextIndex(path ? MappedText(*path) : MappedText(), kIndexes[which]);
    }
    return *indexes[which];
}

}  // namespace

TextIndex& EntityStorage::IdMapping() { return Index(0); }
TextIndex& EntityStorage::TagMapping() { return Index(1); }
TextIndex& EntityStorage::KeywordMapping() { return Index(2); }

EntityStorage::EntityStorage() : loader_(new EntityLoader(FileSystemFactory::ResourceFileSystem(), *this)) {}
EntityStorage::~EntityStorage() = default;

EntityStorage& EntityStorage::Instance() {
    if (!instance) instance = new EntityStorage();
    return *instance;
}

void EntityStorage::Reset() { delete std::exchange(instance, nullptr); }

void EntityStorage::Reload() {
    Reset();
    // References from IdMapping, TagMapping and KeywordMapping end here.
    for (TextIndex*& index : indexes) delete std::exchange(index, nullptr);
}

Ref<Entity> EntityStorage::GetFile(const std::string& path) {
    loader_->UpdateFile(path);
    // The loader reads a file once, so a repeated call costs little more than this lookup. Null
    // when the file gave no entity.
    return Named(WithoutExtension(path));
}

// Takes an entity out so that the next question reads its file again. This works only for a
// registered one without children whose file is still there, and not once its folder keeps a list
// from FindMaterialOrFurniture.
bool EntityStorage::Forget(const Ref<Entity>& item) {
    const Ref<Entity> folder = item->parent.Lock();
    const std::string file = item->path + ".xml";
    // RemoveChild stands last because it changes the tree; the conditions before it only look.
    if (!folder || Named(item->path) != item || !item->Children().empty() ||
        !FileSystemFactory::ResourceFileSystem().Exists(file) || !folder->RemoveChild(*item))
        return false;
    // Both are needed: a key left behind would make Set report a duplicate at the next reading,
    // and a file still marked as read wouldn't be read at all.
    namedEntities_.erase(item->path);
    loader_->Forget(file);
    // An emptied folder goes as well, unless its own parent refuses. This goes up one level, not
    // further.
    if (folder->Children().empty() && folder->parent && folder->parent->RemoveChild(*folder))
        namedEntities_.erase(folder->path);
    return true;
}

Ref<Entity> EntityStorage::Named(const std::string& key) const {
    const auto found = namedEntities_.find(key);
    return found == namedEntities_.end() ? nullptr : found->second;
}

Ref<Entity> EntityStorage::Get(const std::string& pathOrId) {
    if (pathOrId.empty()) {
        ErrorHelper::LogError("pathOrId is IsNullOrEmpty");
        return {};
    }
    // A user asset comes before a catalog entity of the same name.
    if (Ref<Entity> asset = CatalogServices::Instance().findUserAsset(pathOrId)) return asset;
    std::string key = pathOrId;
    const bool isPath = Contains(pathOrId, "/");
    // Only ids are looked up in the index: "021" may give "Models/sofas/021/021.xml", and the key
    // is that without its extension. A path, or an id the index doesn't know, is taken as the
    // beginning of file paths.
    if (const auto files = isPath ? Tags() : IdMapping().Find(pathOrId); !files.empty()) {
        for (const std::string& file : files) loader_->UpdateFile(file);
        // All files of the id are read and the first one answers. For ids with a "-" several files
        // are no error.
        if (files.size() > 1 && !Contains(pathOrId, "-"))
            ErrorHelper::LogError(Concat("Multiple IdMapping entity(", files.size(), ") for '", pathOrId, "'"));
        key = WithoutExtension(files[0]);
    } else {
        // The prefix is plain text, so "Models/sofas/02" also reads what lies in
        // "Models/sofas/021/".
        loader_->UpdateDirectory(pathOrId);
    }
    Ref<Entity> entity = Named(key);
    if (!entity) ErrorHelper::LogError(Concat("No such model: ", pathOrId, key == pathOrId ? "" : " at " + key));
    return entity;
}

Ref<Entity> EntityStorage::Get(const std::string& listName, const std::string& itemId) {
    const Ref<Entity> list = Get(listName);
    if (!list) return {};
    // Without the item the list still gives something to show: its "white", or else its first
    // child. Null is left for a list that is unknown or has no children.
    if (Ref<Entity> found = list->FindEntityById(itemId)) return found;
    ErrorHelper::LogError(Concat("Unable to find item in list: ", listName, "/@", itemId));
    if (Ref<Entity> white = list->FindEntityById("white")) return white;
    return list->Children().empty() ? nullptr : list->Children()[0];
}

std::vector<std::string_view> EntityStorage::ListsOf(std::string_view tag, bool isSearch) {
    if (tag.empty()) return {TagMapping().List("")};
    std::vector<std::string_view> lists;
    AnyAlternative(tag, [&](std::string_view alternative) {
        // Keywords are asked for in lower case, tags as they are written.
        const std::string word = ToLower(alternative);
        const bool isWord = isSearch && KeywordMapping().Has(word);
        lists.push_back(isWord ? KeywordMapping().List(word) : TagMapping().List(alternative));
        // Never true, so that AnyAlternative goes on and each alternative adds its list.
        return false;
    });
    return lists;
}

EntityList EntityStorage::Get(const Tags& searchTags, bool isSearch, bool silent) {
    EntityList found;
    if (searchTags.empty()) {
        // A copy, so the user assets added below don't get into the list that the folder keeps.
        if (const Ref<Entity> models = Get("Models")) found = models->FindMaterialOrFurniture();
    } else {
        // The first tag alone chooses the files to read; the others can only drop some of them
        // later. A rare tag in front therefore saves reading.
        for (std::string_view list : ListsOf(searchTags[0], isSearch))
            for (std::string_view file; !(file = TextIndex::TakeFile(list)).empty();) {
                if (Ref<Entity> entity = GetFile(std::string(file))) found.push_back(std::move(entity));
                // Smaller editions carry a part of the catalog with the indexes of the whole.
                else if (Settings::App() == Settings::AppType::All)
                    ErrorHelper::LogError(Concat("NamedEntities does not contain id, xml: ", file));
            }
    }
    // User assets are added whatever was asked for and have to pass the same filter as the rest.
    const EntityList userAssets = CatalogServices::Instance().userAssets();
    found.insert(found.end(), userAssets.begin(), userAssets.end());
    // Without tags nothing is filtered, so "Debug" items stay in.
    if (searchTags.empty()) return found;

    std::erase_if(found, [&](const Ref<Entity>& entity) {
        // A search may have found an item by a keyword that isn't among its tags, so the tags
        // aren't compared then.
        return (!isSearch && !HasTagsMatch(searchTags, entity->tags)) ||
               (entity->HasTag("Debug") && !Settings::DebugFurnitureMode());
    });
    if (found.empty() && !silent && !isSearch && Settings::IsDebug() &&
        !std::all_of(searchTags.begin(), searchTags.end(), FurnitureCategoriesStorage::IsOptionTag))
        ErrorHelper::LogError("Unable to find furniture that matches condition: " + Join(searchTags, ","));
    return found;
}

bool EntityStorage::HasTagsMatch(const Tags& searchTags, const std::function<bool(std::string_view)>& has) {
    return std::all_of(searchTags.begin(), searchTags.end(),
                       [&](const std::string& wanted) { return has(wanted) || AnyAlternative(wanted, has); });
}

bool EntityStorage::HasTagsMatch(const Tags& searchTags, const Tags& tags) {
    return HasTagsMatch(searchTags,
                        [&](std::string_view tag) { return std::find(tags.begin(), tags.end(), tag) != tags.end(); });
}

// Compares whole tags without splitting them, so "Sofa|Armchair" isn't met by "Sofa". For lists
// without alternatives.
bool EntityStorage::HasTagsMatchFast(const Tags& searchTags, const Tags& tags) {
    return std::all_of(searchTags.begin(), searchTags.end(), [&](const std::string& wanted) {
        return std::find(tags.begin(), tags.end(), wanted) != tags.end();
    });
}

void EntityStorage::Set(const std::string& name, const Ref<Entity>& entity, bool allowOverride) {
    Ref<Entity>& place = namedEntities_[name];
    // The error is only reported; the new entity takes the place all the same.
    if (place && !allowOverride) ErrorHelper::LogError(Concat("Entity Item with same key ", name, " already exists."));
    place = entity;
}

void EntityStorage::SaveEntity(const std::string& id, const Ref<Entity>& entity) {
    if (!entity) return;
    Set(id, entity, true);
    // The id "Models/sofas/021/021" is entered as "021" with the file "Models/sofas/021/021.xml",
    // which is how Get finds it by its short id.
    IdMapping().Add(FileName(id), id + ".xml");
    for (const std::string& tag : entity->tags)
        for (TextIndex* index : {&TagMapping(), &KeywordMapping()}) index->Add(tag, id + ".xml");
}

bool EntityStorage::IsPublished(const std::string& id) {
    // Goes by the tag index, not by the entity, so EntityReader can ask while the entity is still
    // being made.
    return std::ranges::count(TagMapping().Find(PublishedTag), id + ".xml") > 0;
}

// Undoes SaveEntity; neither of them touches the children of a parent.
void EntityStorage::DeleteEntity(const std::string& id, bool silent) {
    const Ref<Entity> entity = Named(id);
    if (!entity || !entity->IsItem()) {
        if (!silent) ErrorHelper::LogError(Concat("Unable to delete Entity Item with key ", id, ". Entity not found."));
        return;
    }
    namedEntities_.erase(id);
    IdMapping().Remove(FileName(id), id + ".xml");
    // Goes by the tags the entity has now. If they changed after SaveEntity, the entries under the
    // old ones stay, so delete before changing tags.
    for (const std::string& tag : entity->tags)
        for (TextIndex* index : {&TagMapping(), &KeywordMapping()}) index->Remove(tag, id + ".xml");
}

}  // namespace document
