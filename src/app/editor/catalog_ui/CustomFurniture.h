#pragma once

#include <string>

#include "document/model/Furniture.h"

namespace app {

using namespace document;

// Items that show a photo of the user's. `path` is that of the stored photo, `ratio` its width / height. Each keeps the
// photo's proportions; none, logged, when the catalog lacks the item that it is made from.
class CustomFurniture {
public:
    // For a wall, within a square of 1 m.
    static Ref<Furniture> CreatePicture(const std::string& path, float ratio);
    // Within a square of 1 m.
    static Ref<Furniture> CreateRug(const std::string& path, float ratio);
    // Flat and standing, within a square of 1.75 m. The photo's background is transparent.
    static Ref<Furniture> CreateFigure(const std::string& path, float ratio);

    // Into the open project, in the place of `toReplace` if there is one, as one step. It is selected, and the catalog
    // closes. Answers what stands in the plan now; none when it has found no place.
    static Ref<Furniture> AddFurniture(const Ref<Furniture>& item, const Ref<Furniture>& toReplace);
};

}  // namespace app
