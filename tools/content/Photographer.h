#pragma once

#include <memory>
#include <string>

#include "content/CatalogFiles.h"
#include "engine/render/Window.h"

namespace content {

// Takes the catalog's pictures of items with the application's own renderer. Needs a display.
class Photographer {
public:
    // The finishes' pictures come from the mounted package. Throws a RecipeError without a display.
    explicit Photographer(const FinishBook& finishes);
    ~Photographer();

    // On white. None for an item without parts.
    Ref<Texture> TakePicture(const ItemRecipe& item, const std::map<std::string, Shape>& slots, size_t look, int side);

private:
    const FinishBook& finishes_;
    std::unique_ptr<Window> window_;
    std::map<std::string, Ref<Texture>> textures_;  // stay loaded
};

}  // namespace content
