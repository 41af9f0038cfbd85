#pragma once

#include <algorithm>

#include "document/catalog/CategoryInfo.h"
#include "document/catalog/FurnitureInfo.h"

namespace app {

using namespace document;

// Where an asset belongs in the catalog, and an item that stands for that. Either may be none.
struct AssetCategory {
    Ref<CategoryInfo> category;
    Ref<FurnitureInfo> item;

    // Of all the category's groups, each once.
    std::vector<std::string> GroupTags() const;
};

// Appends those that aren't there yet.
inline void Unite(std::vector<std::string>& texts, const std::vector<std::string>& more) {
    for (const std::string& text : more)
        if (std::ranges::count(texts, text) == 0) texts.push_back(text);
}

inline std::vector<std::string> AssetCategory::GroupTags() const {
    std::vector<std::string> tags;
    if (category)
        for (const auto& group : category->Groups()) Unite(tags, group->Tags());
    return tags;
}

// An item of which nothing else is known, to ask what these tags mean.
inline Ref<FurnitureInfo> ItemWithTags(std::vector<std::string> tags) {
    const auto item = Make<FurnitureInfo>();
    item->SetTags(std::move(tags));
    return item;
}

}  // namespace app
