#include "content/Photographer.h"

#include "engine/base/Text.h"
#include "engine/render/Graphics.h"
#include "engine/render/Studio.h"
#include "engine/resources/Pictures.h"
#include "engine/scene/Renderers.h"

namespace content {

namespace {

// Where a shop's photographer would stand.
Studio StudioFor(const ItemRecipe& item) {
    Studio studio;
    studio.background = Color::Bytes(255, 255, 255);
    studio.margin = .08f;
    const float width = item.size.x, height = item.size.y, depth = item.size.z;
    switch (item.place) {
        case Place::Floor:
            if (height < 6) studio.pitch = 58, studio.yaw = 200;  // rugs
            else if (height < .45f * std::max(width, depth)) studio.pitch = 24;
            break;
        case Place::Wall:
            studio.hasShadow = false;
            studio.yaw = 200, studio.pitch = 8;
            break;
        case Place::Ceiling:
            studio.hasShadow = false;
            studio.pitch = 4;
            break;
        case Place::Opening:
        case Place::Curtain:
            studio.hasShadow = false;
            studio.yaw = 192, studio.pitch = 4;
            break;
    }
    return studio;
}

}  // namespace

Photographer::Photographer() : window_(Window::OffScreen(64, 64)) {
    if (!Graphics::Start(*window_)) throw RecipeError("pictures of items need a display");
}

Photographer::~Photographer() { Graphics::Stop(); }

Ref<Texture> Photographer::TakePicture(SceneObject& model, const ItemRecipe& item, int side) {
    for (MeshRenderer* renderer : model.GetAllBelow<MeshRenderer>(false))
        for (const char* property : {"_MainTex", "_BumpMap"})
            if (const auto named = renderer->OwnMaterial()->GetTexture(property)) {
                Ref<Texture>& texture = textures_[named->name];
                if (!texture) texture = Pictures::Packaged(named->name);
                if (!texture) throw RecipeError(named->name + " can't be read");
                renderer->OwnMaterial()->SetTexture(property, texture);
            }
    return StudioFor(item).TakePicture(model, side, side);
}

}  // namespace content
