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
    Photographer();
    ~Photographer();

    // On white, from where that item is best seen. None for a model without surfaces.
    Ref<Texture> TakePicture(SceneObject& model, const ItemRecipe& item, int side);
    Ref<Texture> TakePicture(SceneObject& model, const PhotoRecipe& photo);

private:
    // Gives the materials the pictures that they name.
    void Dress(SceneObject& model);

    std::unique_ptr<Window> window_;
    std::map<std::string, Ref<Texture>> textures_;  // stay loaded
};

}  // namespace content
