/*
 * Renders models off screen and turns each render into a finished picture. Both ways to take a
 * picture first dress the model's materials, then let a Studio shoot it on a clear ground, then
 * rework the pixels in place. The order of those last steps matters: the shadow steps tell thing,
 * shadow and ground apart by alpha, and PutOnWhite sets all alpha to 255, so it has to come last.
 * Loaded textures are kept by name and shared by all models that one Photographer takes.
 */
#include "content/Photographer.h"

#include "engine/base/Text.h"
#include "engine/render/Graphics.h"
#include "engine/render/Studio.h"
#include "engine/resources/Pictures.h"
#include "engine/scene/Renderers.h"

namespace content {

namespace {

// SoftenShadow fades the shadow over a band of this share of the height, too, so a change here
// moves both.
constexpr float kMargin = .08f;  // as a share of the picture

// Where a shop's photographer would stand.
Studio StudioFor(const ItemRecipe& item) {
    Studio studio;
    studio.background = Color(0, 0, 0, 0);
    studio.margin = kMargin;
    const float width = item.size.x, height = item.size.y, depth = item.size.z;
    switch (item.place) {
        case Place::Floor:
            // Flat things are seen from steeply above. Next come low ones: 200 wide and 50 high is
            // below .45 * 200 = 90 and gets 24. Taller ones keep the Studio's own angles.
            if (height < 6) studio.pitch = 58, studio.yaw = 200;  // rugs
            else if (height < .45f * std::max(width, depth)) studio.pitch = 24;
            break;
        case Place::Wall:
        case Place::Middle:
            // TakePicture reads this as well: without a shadow on the ground, SoftenShadow is left
            // out.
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

// The shadow on the ground is the sum of a few dozen sharp ones, and a tall thing shows them as steps. This evens them
// out and lets the shadow end within the picture.
void SoftenShadow(Texture& picture) {
    // Each pass averages up to 9 pixels, 4 on either side.
    constexpr int kRadius = 4;
    const int width = picture.Width(), height = picture.Height();
    auto& pixels = picture.MutablePixels();
    std::vector<float> shadow(size_t(width * height));  // below 0 where a thing is seen
    const auto isThing = [&](int i) {
        // Clamped, because the first and last pixels ask for neighbours outside the picture.
        const uint8_t* pixel = &pixels[size_t(std::clamp(i, 0, width * height - 1)) * 4];
        // A shadow is faint and dark. So what is more solid than 88 of 255 is a thing, and so is a
        // fainter pixel with enough red.
        return pixel[3] > 88 || (pixel[3] >= 8 && pixel[0] >= 64);
    };
    for (int i = 0; i < width * height; i++) {
        // Pixels beside a thing count as the thing, so that its smoothed edges are neither blurred
        // nor painted in the shadow's colour.
        const bool isNear = isThing(i) || isThing(i - 1) || isThing(i + 1) || isThing(i - width) || isThing(i + width);
        shadow[size_t(i)] = isNear ? -1 : float(pixels[size_t(i) * 4 + 3]);
    }
    // Two passes along the rows and two along the columns, in turn. Together they come close to a
    // round blur at little cost.
    for (int pass = 0; pass < 4; pass++) {
        // A pass reads from this copy, or it would average values that it has just written.
        const std::vector<float> before = shadow;
        const int count = pass % 2 ? height : width, step = pass % 2 ? width : 1;
        for (int i = 0; i < width * height; i++) {
            if (before[size_t(i)] < 0) continue;
            const int at = pass % 2 ? i / width : i % width;
            float sum = 0, spots = 0;
            // The window is cut off at the picture's edges, and things are left out of sum and
            // count. The pixel itself counts, so spots is at least 1.
            for (int k = std::max(-kRadius, -at); k <= std::min(kRadius, count - 1 - at); k++)
                if (const float value = before[size_t(i + k * step)]; value >= 0) sum += value, spots++;
            shadow[size_t(i)] = sum / spots;
        }
    }
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const size_t i = size_t(y * width + x);
            if (shadow[i] < 0) continue;
            // In a picture 500 high the band is 40 pixels wide: 10 pixels from the edge, a quarter
            // of the shadow is left, and at the edge none.
            const float edge = float(std::min({x, y, width - 1 - x, height - 1 - y})) / (float(height) * kMargin);
            pixels[i * 4] = 31, pixels[i * 4 + 1] = 26, pixels[i * 4 + 2] = 20;
            pixels[i * 4 + 3] = uint8_t(shadow[i] * std::min(1.f, edge) + .5f);
        }
}

// A soft shadow behind a flat thing that has none on the ground. Without it, a white door is lost on white.
void ShadeBehind(Texture& picture) {
    constexpr int kRadius = 5;
    constexpr float kDepth = .5f, kGrey = 40;
    const int width = picture.Width(), height = picture.Height();
    auto& pixels = picture.MutablePixels();
    std::vector<float> shadow(size_t(width * height));  // glass casts none
    // Only what is nearly solid, above 200 of 255, casts this shadow.
    for (size_t i = 0; i < shadow.size(); i++) shadow[i] = pixels[i * 4 + 3] > 200 ? kDepth : 0;
    for (int pass = 0; pass < 4; pass++) {
        const std::vector<float> before = shadow;
        const int count = pass % 2 ? height : width, step = pass % 2 ? width : 1;
        for (int i = 0; i < width * height; i++) {
            const int at = pass % 2 ? i / width : i % width;
            float sum = 0;
            for (int k = std::max(-kRadius, -at); k <= std::min(kRadius, count - 1 - at); k++)
                sum += before[size_t(i + k * step)];
            // Divided by the full 11 even at the picture's edges, where fewer are summed: what
            // lies outside counts as empty.
            shadow[size_t(i)] = sum / (2 * kRadius + 1);
        }
    }
    for (size_t i = 0; i < shadow.size(); i++) {
        uint8_t* pixel = &pixels[i * 4];
        // The thing covers its shadow, so a solid pixel gets none and stays as it was. A clear one
        // with the full .5 behind it becomes grey 40 with alpha 128. Skipping 0 also keeps the
        // division below from dividing by 0.
        const float own = float(pixel[3]) / 255, behind = shadow[i] * (1 - own);
        if (behind <= 0) continue;
        for (int k = 0; k < 3; k++) pixel[k] = uint8_t((float(pixel[k]) * own + kGrey * behind) / (own + behind) + .5f);
        pixel[3] = uint8_t((own + behind) * 255 + .5f);
    }
}

// What is clear takes the colour beside it. Shown smaller, a white thing would else get a rim from the black around it.
void SpreadColors(Texture& picture) {
    const int width = picture.Width(), count = width * picture.Height();
    auto& pixels = picture.MutablePixels();
    std::vector<bool> isKnown(size_t(count), false);
    // Nearly clear pixels have no colour worth keeping and get one from their neighbours.
    for (int i = 0; i < count; i++) isKnown[size_t(i)] = pixels[size_t(i) * 4 + 3] > 6;
    // Each pass reaches one pixel further, so colours spread five pixels out. Alpha stays as it
    // is.
    for (int pass = 0; pass < 5; pass++) {
        const std::vector<bool> before = isKnown;
        for (int i = 0; i < count; i++)
            for (const int beside : {i - 1, i + 1, i - width, i + width})
                if (!isKnown[size_t(i)] && beside >= 0 && beside < count && before[size_t(beside)]) {
                    // The first known neighbour wins. It was known before this pass, so its colour
                    // doesn't change while it is read.
                    std::copy_n(&pixels[size_t(beside) * 4], 3, &pixels[size_t(i) * 4]);
                    isKnown[size_t(i)] = true;
                }
    }
}

void PutOnWhite(Texture& picture) {
    auto& pixels = picture.MutablePixels();
    for (size_t i = 0; i < pixels.size(); i += 4) {
        // Whole numbers, rounded by the 127: black with alpha 128 becomes 255 - 128 = 127.
        for (size_t k = i; k < i + 3; k++) pixels[k] = uint8_t(255 - ((255 - pixels[k]) * pixels[i + 3] + 127) / 255);
        pixels[i + 3] = 255;
    }
}

}  // namespace

// The window is only there for the graphics to start on; pictures get their sizes from
// TakePicture. When this throws, the destructor doesn't run, so Stop isn't called.
Photographer::Photographer() : window_(Window::OffScreen(64, 64)) {
    if (!Graphics::Start(*window_)) throw RecipeError("pictures of items need a display");
}

// Members go after this body, so the window still exists while the graphics stop.
Photographer::~Photographer() { Graphics::Stop(); }

void Photographer::Dress(SceneObject& model) {
    for (MeshRenderer* renderer : model.GetAllBelow<MeshRenderer>(false)) {
        Material& material = *renderer->OwnMaterial();
        for (const char* property : {"_MainTex", "_BumpMap"})
            if (const auto named = material.GetTexture(property)) {
                // A reference into the map, so a texture loaded below is kept at once. After a
                // failure the entry stays empty, and the next model that names it tries again.
                Ref<Texture>& texture = textures_[named->name];
                if (!texture) texture = Pictures::Packaged(named->name);
                if (!texture) throw RecipeError(named->name + " can't be read");
                material.SetTexture(property, texture);
            }
        // Cut out, it would stay as clear as the ground behind it.
        if (material.BlendMode() == Material::Blend::Cutout) material.SetBlendMode(Material::Blend::Fade);
    }
}

Ref<Texture> Photographer::TakePicture(SceneObject& model, const PhotoRecipe& photo) {
    Dress(model);
    // A PNG keeps its clear ground and fills nearly the whole picture; other files have no use for
    // alpha and are put on white with more room around.
    const bool isClear = photo.path.ends_with(".png");
    Studio studio;
    studio.yaw = 202, studio.pitch = 14;
    studio.margin = isClear ? .02f : .2f;
    studio.background = Color(0, 0, 0, 0);
    const Ref<Texture> picture = studio.TakePicture(model, photo.size.x, photo.size.y);
    if (picture) SoftenShadow(*picture);
    if (picture) isClear ? SpreadColors(*picture) : PutOnWhite(*picture);
    return picture;
}

Ref<Texture> Photographer::TakePicture(SceneObject& model, const ItemRecipe& item, int side) {
    Dress(model);
    const Studio studio = StudioFor(item);
    const Ref<Texture> picture = studio.TakePicture(model, side, side);
    if (picture && studio.hasShadow) SoftenShadow(*picture);
    // StudioFor gives openings no shadow on the ground, so only one of the two shadow steps runs.
    if (picture && item.place == Place::Opening) ShadeBehind(*picture);
    if (picture) PutOnWhite(*picture);
    return picture;
}

}  // namespace content
