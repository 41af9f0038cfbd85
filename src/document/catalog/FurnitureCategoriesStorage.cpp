/*
 * Keeps the category tree of the catalog, prepared for the kind of room on view, and answers
 * questions about it by name, by tags or by parent. Lookups go through Prepared, which builds the
 * tree on first use and again when the kind of room differs from that of the last call. The nodes
 * and cached answers belong to that tree and die with it, so no node may be kept across a rebuild;
 * callers get CategoryInfo objects instead. The tree is shared without a lock, so use it from one
 * thread at a time.
 */
#include "document/catalog/FurnitureCategoriesStorage.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <set>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/EntityStorage.h"
#include "document/catalog/FileSystem.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Settings.h"
#include "document/core/XmlHelper.h"
#include "engine/base/Log.h"

namespace document {

namespace {

using Categories = FurnitureCategoriesStorage::Categories;
using Tags = FurnitureCategoriesStorage::Tags;
using Nodes = std::vector<pugi::xml_node>;

bool IsCategory(pugi::xml_node node) { return node.name() == std::string_view("Category"); }

// All categories below `node` that satisfy the condition, in document order.
Nodes Find(pugi::xml_node node, const std::function<bool(pugi::xml_node)>& condition) {
    // The result is a list of its own, so callers can move or remove categories while they go
    // through it. A parent comes before what lies below it.
    Nodes found;
    for (const auto child : node.children("Category")) {
        if (condition(child)) found.push_back(child);
        const Nodes deeper = Find(child, condition);
        found.insert(found.end(), deeper.begin(), deeper.end());
    }
    return found;
}

// Whether the attribute lists the kind of room, with `mark` before it. Names count by their beginning.
bool Lists(pugi::xml_node category, const char* attribute, std::string_view roomType, const char* mark = "") {
    // For "bath", the list "kitchen,bathroom" matches by ",bath"; with a space after the comma it
    // wouldn't. An empty room type without a mark matches whenever the attribute is there.
    const std::string list = category.attribute(attribute).value(), entry = mark + std::string(roomType);
    return category.attribute(attribute) && (list.starts_with(entry) || Contains(list, "," + entry));
}

// "bedroom,kids": only there. "!bathroom": everywhere else.
bool IsExcluded(pugi::xml_node category, std::string_view roomType) {
    // "bedroom,kids" keeps the category for "kids" and excludes it for "kitchen". "!bathroom"
    // excludes it for "bathroom", and the early return keeps it for "kitchen". Without the
    // attribute it is kept everywhere.
    const std::string list = category.attribute("room").value();
    if (!category.attribute("room")) return false;
    const bool isNegated = Lists(category, "room", roomType, "!");
    if (list.starts_with('!') && !Contains(list, ",") && !isNegated) return false;
    return !Lists(category, "room", roomType) || isNegated;
}

void Expand(pugi::xml_node catalog, std::string_view roomType) {
    for (auto category : Find(catalog, [&](auto node) { return Lists(node, "expandfor", roomType); })) {
        const std::string name = category.attribute("name").value();
        // Each move takes the first child out, so the loop ends when the category is empty. The
        // children end up in its place in their old order.
        while (auto child = category.first_child()) {
            const auto moved = category.parent().insert_move_before(child, category);
            // A copy, as the attribute is about to be overwritten. The removed parent's name lives
            // on as an alias: a child with aliases "Bunks" below "Sleep" gets "Bunks,Sleep".
            const std::string aliases = moved.attribute("aliases").value();
            if (IsCategory(moved))
                XmlHelper::SetAttribute(moved, "aliases", aliases.empty() ? name : aliases + "," + name);
        }
        category.parent().remove_child(category);
    }
}

// The prepared document, and each category's tags, since items are matched against all of them.
struct Tree {
    struct Entry {
        pugi::xml_node node;
        Tags tags;
        bool isBrand;
    };

    pugi::xml_document document;
    // None while no room is on view, "all" for a room without a type.
    std::optional<std::string> roomType;
    std::vector<Entry> entries;
    // Kept inside the tree because the answers depend on the kind of room. The second map holds
    // answers cut off after the first path, so it can't serve a request for all paths.
    std::map<std::string, std::vector<Categories>> paths, singlePaths;  // by joined tags

    pugi::xml_node Root() const { return document.document_element(); }
};

Tree* tree = nullptr;

Tree& Prepared() {
    const auto room = CatalogServices::Instance().viewedRoom();
    std::optional<std::string> roomType;
    if (room) roomType = room->type.empty() ? "all" : room->type;
    if (tree && tree->roomType == roomType) return *tree;

    // Frees the former document, so nodes, entries and cache references taken from an earlier call
    // are no longer valid.
    delete std::exchange(tree, new Tree());
    tree->roomType = roomType;
    const auto text = FileSystemFactory::ResourceFileSystem().Read("Catalog.xml");
    XmlHelper::Parse(tree->document, text.value_or(""), "Catalog.xml");
    // Must come before the entries are gathered, since it moves and frees nodes that they would
    // point to.
    FurnitureCategoriesStorage::CleanupCategories(Settings::AppId(), roomType.value_or(""), tree->Root());
    for (const auto node : Find(tree->Root(), [](auto) { return true; })) {
        bool isBrand = false;
        // Starts at the parent, so "Brands" itself doesn't count as a brand, but whatever lies
        // below it does, at any depth.
        for (auto above = node.parent(); IsCategory(above); above = above.parent())
            isBrand |= above.attribute("name").value() == std::string_view("Brands");
        tree->entries.push_back({node, Split(node.attribute("tags").value(), ",", false), isBrand});
    }
    return *tree;
}

pugi::xml_node FindByName(std::string_view name, const char* attribute = "name") {
    // The second condition passes over namesakes without the attribute: GetCategoryTags asks for
    // "tags" and so gets the first category that has some. When nothing fits, the result is a null
    // node, which has no attributes and no children.
    for (const Tree::Entry& entry : Prepared().entries)
        if (entry.node.attribute("name").value() == name && entry.node.attribute(attribute)) return entry.node;
    return {};
}

Categories ChildrenOf(pugi::xml_node node) {
    Categories categories;
    for (const auto child : node.children("Category")) categories.push_back(Make<CategoryInfo>(child));
    return categories;
}

std::vector<Categories> FindPaths(const Tags& tags, bool fullMatch, bool singleCategoryOnly) {
    std::vector<Categories> paths;
    if (tags.empty()) return paths;
    for (const Tree::Entry& entry : Prepared().entries) {
        // A category without tags asks for nothing and would take in every item.
        if (entry.tags.empty() || entry.isBrand) continue;
        // The two ways swap who asks. An item with "Sofa" and "Leather" fits the category "Sofa"
        // when the category asks, but not with a full match, where "Leather" would have to be
        // there too.
        if (!(fullMatch ? EntityStorage::HasTagsMatch(tags, entry.tags)
                        : EntityStorage::HasTagsMatch(entry.tags, tags)))
            continue;
        Categories path;
        // Gathered from the match upwards, then turned round to begin at the top. The matching
        // category is always in it, so a path is never empty.
        for (auto node = entry.node; IsCategory(node); node = node.parent()) path.push_back(Make<CategoryInfo>(node));
        std::reverse(path.begin(), path.end());
        paths.push_back(std::move(path));
        if (singleCategoryOnly) break;
    }
    return paths;
}

}  // namespace

void FurnitureCategoriesStorage::CleanupCategories(std::string_view appId, std::string_view roomType,
                                                   pugi::xml_node catalog) {
    Nodes first = Find(catalog, [&](auto node) { return Lists(node, "topfor", roomType); });
    // Each goes to the front of its own parent, one after the other, so of two siblings the later
    // one ends up first.
    if (first.size() < 500)
        for (const auto category : first) category.parent().prepend_move(category);
    // Has to come before the exclusion: children that take their parent's place are then judged by
    // their own rooms and don't vanish with it.
    Expand(catalog, roomType);

    const bool isAllEdition = appId == "all";
    const auto isOtherRooms = [](auto node) {
        return node.attribute("name").value() == std::string_view("Other Rooms");
    };
    const Nodes found = Find(catalog, isOtherRooms);
    pugi::xml_node otherRooms = found.empty() ? pugi::xml_node() : found[0];
    if (!otherRooms) Log::Error("'Other Rooms' not found in Catalog.xml");

    Nodes removed;
    for (const auto category : Find(catalog, [&](auto node) { return IsExcluded(node, roomType); })) {
        // In the "all" edition, a top category that doesn't suit the room moves to "Other Rooms",
        // and only deeper ones are removed. Other editions remove both kinds, and "Other Rooms" as
        // well.
        if (!isAllEdition || category.parent() != catalog) removed.push_back(category);
        else if (otherRooms) otherRooms.append_move(category);
    }
    if (!isAllEdition && otherRooms) removed.push_back(otherRooms);
    // Only the outermost: what lies within them is freed with them.
    const std::set<pugi::xml_node> all(removed.begin(), removed.end());
    Nodes outermost;
    for (const auto category : all) {
        auto above = category.parent();
        while (above && !all.contains(above)) above = above.parent();
        if (!above) outermost.push_back(category);
    }
    for (const auto category : outermost) category.parent().remove_child(category);
    // Runs again now that "Other Rooms" is filled, so that categories moved there are expanded
    // too.
    if (isAllEdition) Expand(catalog, "all");
}

void FurnitureCategoriesStorage::Reload() { delete std::exchange(tree, nullptr); }

Ref<CategoryInfo> FurnitureCategoriesStorage::GetCategory(std::string_view name) {
    const auto node = FindByName(name);
    return node ? Make<CategoryInfo>(node) : nullptr;
}

Tags FurnitureCategoriesStorage::GetCategoryTags(std::string_view name) {
    return Split(FindByName(name, "tags").attribute("tags").value(), ",", false);
}

Categories FurnitureCategoriesStorage::GetAllCategories(bool tagsOnly, bool excludeBrands) {
    // Excluding brands drops what lies below "Brands", not that category itself.
    Categories categories;
    for (const Tree::Entry& entry : Prepared().entries)
        if ((!tagsOnly || entry.node.attribute("tags")) && !(excludeBrands && entry.isBrand))
            categories.push_back(Make<CategoryInfo>(entry.node));
    return categories;
}

Categories FurnitureCategoriesStorage::GetSubcategories(const CategoryInfo& category) {
    if (!category.Tags().empty()) return {};
    return ChildrenOf(category.name.empty() ? Prepared().Root() : FindByName(category.name));
}

std::vector<Categories> FurnitureCategoriesStorage::GetCategoryPathsByTags(const Tags& itemTags, bool fullMatch,
                                                                           bool singleCategoryOnly) {
    Tags tags = itemTags;
    // Tags such as "Wall" don't say where an item belongs. A lone tag is kept whatever it is, but
    // "Wall" with "Floor" leaves nothing and so finds no path.
    if (tags.size() > 1) std::erase_if(tags, IsOptionTag);
    if (fullMatch) return FindPaths(tags, true, singleCategoryOnly);
    Tree& prepared = Prepared();
    const std::string key = Join(tags, ",");
    if (const auto known = prepared.paths.find(key); known != prepared.paths.end()) {
        const auto& paths = known->second;
        // Both searches go through the entries in the same order, so the first of all paths is
        // what a search for a single one would give.
        return singleCategoryOnly && !paths.empty() ? std::vector<Categories>{paths[0]} : paths;
    }
    auto& cache = singleCategoryOnly ? prepared.singlePaths : prepared.paths;
    // An empty answer is stored too, so tags without a category are searched for once per tree.
    // The place lies inside the prepared tree: the kind of room must not change before the answer
    // is copied out.
    const auto [place, isNew] = cache.try_emplace(key);
    if (isNew) place->second = FindPaths(tags, false, singleCategoryOnly);
    return place->second;
}

Categories FurnitureCategoriesStorage::GetCategoriesByTags(const Tags& tags, bool fullMatch) {
    const auto paths = GetCategoryPathsByTags(tags, fullMatch, false);
    Categories categories;
    for (const Categories& path : paths)
        if (!path.back()->hidden && !path.back()->thumbnailPhoto.empty()) categories.push_back(path.back());
    // When all matches are hidden or lack a photo, the first still counts. After this the list is
    // empty only if no path was found, and that is the case reported below.
    if (categories.empty() && !paths.empty()) categories.push_back(paths[0].back());
    if (const auto room = CatalogServices::Instance().viewedRoom(); room && categories.empty() && !tags.empty())
        AppAnalytics::LogEventOnce(room->type, "FurnitureNotInRoomCatalog", tags[0], -1);
    return categories;
}

Ref<CategoryInfo> FurnitureCategoriesStorage::GetCategoryByTags(const Tags& tags, bool fullMatch) {
    const Categories categories = GetCategoriesByTags(tags, fullMatch);
    return categories.empty() ? nullptr : categories[0];
}

std::map<std::string, std::string> FurnitureCategoriesStorage::GetBrandThumbnails() {
    std::map<std::string, std::string> thumbnails;
    for (const auto& brand : GetSubcategories(CategoryInfo("Brands"))) {
        std::string key = Join(brand->Tags(), ",");
        // Without this, the brand would share the empty key with any other that has no tags, and
        // the last one would win.
        if (key.empty() && EqualIgnoringCase(brand->name, "ikea")) key = "BrandIkea";
        thumbnails[key] = brand->thumbnail;
    }
    return thumbnails;
}

// Compares whole tags, case included; only the last two are beginnings, so "CollectionOslo" counts
// as well. GetCategoryPathsByTags drops these before it matches, so a tag added here no longer
// helps an item with several tags to find its category.
bool FurnitureCategoriesStorage::IsOptionTag(std::string_view tag) {
    for (const char* option :
         {"Debug", "Published", "UserAsset", "Wall", "Ceiling", "Floor", "AllowFlip", "TablePlaneFurniture",
          "SwappableFurniture", "TableTopFurniture", "Rounded", "FullDragOnPlanes", "AutorotateVerticalToHorizontal",
          "TiltByAxisX", "TiltByAxisZ", "AbstractPicture", "IsNew"})
        if (tag == option) return true;
    return tag.starts_with("Collection") || tag.starts_with("Brand");
}

}  // namespace document
