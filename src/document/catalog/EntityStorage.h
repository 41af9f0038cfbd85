#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "document/catalog/Entity.h"
#include "document/catalog/TextIndex.h"

namespace document {

class EntityLoader;

// All entities of the catalog, by key: the path of the definition file without its extension, or that of a folder. A
// file is read when something in it is first asked for; the indexes say which files that takes. Lookups that find
// nothing log it and answer none; a file that can't be read is logged and left out.
class EntityStorage {
public:
    using Tags = std::vector<std::string>;
    static constexpr char IsNewTag[] = "IsNew", PublishedTag[] = "Published";

    static EntityStorage& Instance();
    // The next use reads all files anew from the package. The indexes stay, with what was changed in them.
    static void Reset();
    // The same, with new indexes: the package itself has changed.
    static void Reload();

    // By id, else by key. A key brings in all files below it.
    Ref<Entity> Get(const std::string& pathOrId);
    // Below the entity `listName`: the one with that id, else the one named "white", else the first.
    Ref<Entity> Get(const std::string& listName, const std::string& itemId);
    // The items that satisfy all search tags; without any, all models and all the user's own assets. A search looks the
    // first tag up among the search words too and doesn't test the others. An item may come more than once.
    EntityList Get(const Tags& searchTags, bool isSearch, bool silent = false);

    // Each search tag must be among `tags`, as a whole or by one of its alternatives ("Sofa|Armchair", "Sofa
    // Armchair").
    static bool HasTagsMatch(const Tags& searchTags, const Tags& tags);
    static bool HasTagsMatch(const Tags& searchTags, const std::function<bool(std::string_view tag)>& has);
    // Without alternatives.
    static bool HasTagsMatchFast(const Tags& searchTags, const Tags& tags);

    // What a definition file holds; none when it can't be read. Each file is read once.
    Ref<Entity> GetFile(const std::string& path);
    // Lets go of an item that is all of its file; who holds it keeps it, the next question reads it anew.
    bool Forget(const Ref<Entity>& item);
    // The lists of files (see TextIndex) for each alternative of a tag. A search looks among the search words first.
    // The empty tag lists all items.
    static std::vector<std::string_view> ListsOf(std::string_view tag, bool isSearch);

    // ---- For the asset editor: changes in memory ----
    void Set(const std::string& name, const Ref<Entity>& entity, bool allowOverride);
    void SaveEntity(const std::string& id, const Ref<Entity>& entity);
    void DeleteEntity(const std::string& id, bool silent);
    // An item that was made or changed by authoring, and is no draft.
    static bool IsPublished(const std::string& id);

    static TextIndex& IdMapping();
    static TextIndex& TagMapping();
    static TextIndex& KeywordMapping();

private:
    friend class EntityLoader;

    EntityStorage();
    ~EntityStorage();
    Ref<Entity> Named(const std::string& key) const;

    std::unordered_map<std::string, Ref<Entity>> namedEntities_;
    std::unique_ptr<EntityLoader> loader_;
};

}  // namespace document
