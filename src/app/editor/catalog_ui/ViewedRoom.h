#pragma once

#include <string>
#include <vector>

#include "document/catalog/FurnitureCatalog.h"

namespace app {

using namespace document;

// What the catalog wants to know of the room that is viewed. Without one every answer is empty.
class ViewedRoom {
public:
    // Of all that stands and hangs in it.
    static FurnitureCatalog::Variations Variations();
    static FurnitureCatalog::Categories GetRecommendedCategories();

    // The names of those whose recommendation the person has closed, for as long as the project is open.
    static std::vector<std::string> SkippedCategories();
    static void SkipCategory(const std::string& name);
};

}  // namespace app
