#include "content/Photographer.h"

#include "engine/base/Text.h"
#include "engine/render/Graphics.h"
#include "engine/render/Studio.h"
#include "engine/resources/Pictures.h"
#include "engine/scene/Renderers.h"

namespace content {

namespace {

constexpr float kMargin = .08f;  // as a share of the picture

// Where a shop's photographer would stand.
Studio StudioFor(const ItemRecipe& item) {
    Studio studio;
    studio.background = Color::Bytes(255, 255, 255);
    studio.margin = kMargin;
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

// Shadows end softly in the margin, not at the picture's edge.
void FadeEdge(Texture& picture) {
    const int width = picture.Width(), height = picture.Height();
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const int edge = std::min({x, y, width - 1 - x, height - 1 - y});
            const float white = 1 - float(edge) / (float(width) * (kMargin - .01f));
            if (white <= 0) continue;
            uint8_t* pixel = &picture.MutablePixels()[size_t(y * width + x) * 4];
            for (int k = 0; k < 3; k++) pixel[k] = uint8_t(float(pixel[k]) + float(255 - pixel[k]) * white + .5f);
        }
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
    const Ref<Texture> picture = StudioFor(item).TakePicture(model, side, side);
    if (picture) FadeEdge(*picture);
    return picture;
}

}  // namespace content
