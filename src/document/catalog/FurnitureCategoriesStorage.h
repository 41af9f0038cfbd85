#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include <pugixml.hpp>

#include "document/catalog/CategoryInfo.h"

namespace document {

// The category tree of "Catalog.xml", as this edition shows it for the kind of room that the editor shows: some
// categories come first, some stand in for their parent, some are left out.
class FurnitureCategoriesStorage {
public:
    using Categories = std::vector<Ref<CategoryInfo>>;
    using Tags = std::vector<std::string>;

    // None for an unknown name.
    static Ref<CategoryInfo> GetCategory(std::string_view name);
    // Of the first category of that name that has any.
    static Tags GetCategoryTags(std::string_view name);
    static Categories GetAllCategories(bool tagsOnly, bool excludeBrands);
    // None for a category with tags, the top ones for one without a name.
    static Categories GetSubcategories(const CategoryInfo& category);

    // Where an item with these tags belongs: each path runs from a top category down to one that matches. With
    // `fullMatch` the category must have all the tags, otherwise the item all the category's.
    static std::vector<Categories> GetCategoryPathsByTags(const Tags& tags, bool fullMatch, bool singleCategoryOnly);
    // Those to offer: visible ones with a photo; else the first.
    static Categories GetCategoriesByTags(const Tags& tags, bool fullMatch = false);
    static Ref<CategoryInfo> GetCategoryByTags(const Tags& tags, bool fullMatch = false);

    // File names of icons by brand tag.
    static std::map<std::string, std::string> GetBrandThumbnails();
    // Whether a tag says how an item behaves or who makes it, not what it is.
    static bool IsOptionTag(std::string_view tag);

    // Prepares a tree for an edition ("all", "kitchen", ...) and a kind of room.
    static void CleanupCategories(std::string_view appId, std::string_view roomType, pugi::xml_node catalog);
    // The next use reads the file again.
    static void Reload();
};

}  // namespace document
