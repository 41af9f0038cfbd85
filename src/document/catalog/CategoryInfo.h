#pragma once

#include <optional>
#include <string>
#include <vector>

#include <pugixml.hpp>

#include "engine/base/Object.h"

namespace document {

using namespace engine;

// The order of a result list.
enum class SortType { PriceLow, PriceHigh, Unsorted, Caption, InStock, Date };

// One category of the catalog, or of a shop's list. A record: whoever asks for one gets one of their own.
class CategoryInfo : public Object {
public:
    CategoryInfo() = default;
    explicit CategoryInfo(std::string name, std::string request = "")
        : name(std::move(name)), request(std::move(request)) {}
    // From an element of "Catalog.xml".
    explicit CategoryInfo(pugi::xml_node element);

    std::string name;
    std::string title;  // a translation key; empty when the name is shown
    // File names of icons.
    std::string thumbnail, thumbnailGray, thumbnailPhoto;
    std::string filterName;            // of its filter bar in "Config.xml"
    std::string request;               // its path in a shop's list
    std::vector<std::string> aliases;  // other words for it
    SortType sort = SortType::PriceLow;
    int positionIndex = -1;
    bool hidden = false, isNew = false, beta = false, recommended = false, addCategoryFilters = false;
    WeakRef<CategoryInfo> parent;
    std::vector<Ref<CategoryInfo>> subcategories;  // of shops' lists; for the catalog ask FurnitureCategoriesStorage

    // What its items must have, each with alternatives: "Sofa|Armchair".
    const std::vector<std::string>& Tags() const { return tags_; }
    void SetTags(std::vector<std::string> tags);
    // One for each choice of alternatives; a category without a choice is split by its filter bar.
    const std::vector<Ref<CategoryInfo>>& Groups();

    std::string GetTranslatedTitle() const;
    // The icon as a resource path, with and without extension; empty without one.
    std::string GetThumbnailFullPath() const;
    std::string GetThumbnailAssetPath() const;

private:
    void AddGroups(size_t place, const std::vector<std::string>& chosen);
    void AddFilterGroups();

    std::vector<std::string> tags_;
    std::optional<std::vector<Ref<CategoryInfo>>> groups_;
};

}  // namespace document
