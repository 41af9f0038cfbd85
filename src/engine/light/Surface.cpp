/*
 * Turns a material into what light does at a point of it. The constructor reads the settings once,
 * and ReadLit adds those of shaders that react to light; others become pictures, which glow in
 * their own colours. At then mixes colour, texture and metal into a Skin, and NormalAt joins two
 * bump textures, both through Layer::At. Colours are decoded to linear light before they are mixed
 * or multiplied.
 */
#include "engine/light/Surface.h"

namespace engine {

namespace {

float ToLinear(float coded) { return coded <= .04045f ? coded / 12.92f : std::pow((coded + .055f) / 1.055f, 2.4f); }
Vec4 ToLinear(Color color) { return {ToLinear(color.r), ToLinear(color.g), ToLinear(color.b), color.a}; }

// One entry for each value of a byte: a lookup in a layer decodes twelve of them, and a power for
// each would be slow.
const std::array<float, 256> kLinear = [] {
    std::array<float, 256> table;
    for (size_t i = 0; i < table.size(); i++) table[i] = ToLinear(float(i) / 255);
    return table;
}();

// The prefix takes in the variants of Standard too, which ReadLit then tells apart by the exact
// name.
bool IsLit(std::string_view shader) { return shader.starts_with("Standard") || shader == "FX/MirrorReflection"; }

}  // namespace

Vec3 Surface::LightOf(Color color) { return Vec3(ToLinear(color)); }

// ---- Textures --------------------------------------------------------------------------------------------------

Surface::Layer::Layer(const Material& material, std::string_view property, std::string_view place, bool isColor)
    : scale(material.TextureScale(place)), offset(material.TextureOffset(place)) {
    // `property` names the texture and `place` the one whose scale and offset it follows, so bumps
    // can lie exactly on the main picture. A texture without pixels counts as none.
    texture = material.GetTexture(property);
    if (!texture || texture->IsEmpty() || texture->Pixels().empty()) texture = nullptr;
    this->isColor = isColor && texture && !texture->isLinear;
}

Vec4 Surface::Layer::At(Vec2 uv) const {
    // White leaves whatever it is multiplied with unchanged. NormalAt can't use it as a direction
    // and checks for the texture itself.
    if (!texture.Raw()) return Vec4(1);
    const int width = texture->Width(), height = texture->Height();
    // Texels have their middle at a half: in a width of 4, .5 becomes 1.5, halfway between texels
    // 1 and 2.
    const Vec2 at = (uv * scale + offset) * Vec2(width, height) - .5f, low = glm::floor(at), rest = at - low;
    const auto inside = [&](float place, int size) {
        if (texture->wrap == Texture::Wrap::Clamp) return std::clamp(int(place), 0, size - 1);
        // The remainder of a negative number is negative: -1 in a width of 4 gives -1, and adding
        // 4 makes it 3, the last texel.
        const int rest = int(place) % size;
        return rest < 0 ? rest + size : rest;
    };
    const int left = inside(low.x, width), right = inside(low.x + 1, width);
    const auto texel = [&](int x, int y) {
        const uint8_t* bytes = &texture->Pixels()[(size_t(y) * size_t(width) + size_t(x)) * 4];
        // Cover isn't coded like the colours, so it is just scaled.
        return isColor ? Vec4(kLinear[bytes[0]], kLinear[bytes[1]], kLinear[bytes[2]], float(bytes[3]) / 255)
                       : Vec4(bytes[0], bytes[1], bytes[2], bytes[3]) / 255.f;
    };
    const auto row = [&](float place) {
        const int y = inside(place, height);
        return glm::mix(texel(left, y), texel(right, y), rest.x);
    };
    return glm::mix(row(low.y), row(low.y + 1), rest.y);
}

// ---- Materials -------------------------------------------------------------------------------------------------

Surface::Surface(const MeshRenderer& object, const Material& material, bool isOfBody) : isOfBody_(isOfBody) {
    const std::string& shader = material.Shader();
    isMadeUp_ = shader == "MaskedTexture" || shader == "Unlit/Shadow";
    isPicture_ = !IsLit(shader);
    isHidden_ = object.Shadows() == ShadowMode::Only;
    castsShadow_ = object.Shadows() != ShadowMode::Off;
    onlyGivesLight_ = isHidden_ && material.GetFloat("_OnlyLight") > 0;
    // Relies on the order of the blend modes: Fade and those after it let light through.
    isSeeThrough_ =
        material.BlendMode() >= Material::Blend::Fade || shader == "Transparent/Diffuse" || shader == "Sprites/Default";
    if (material.BlendMode() == Material::Blend::Cutout || shader == "Unlit/Transparent Cutout")
        cutoff_ = material.GetFloat("_Cutoff", .5f);
    color_ = ToLinear(material.MainColor());
    picture_ = {material, "_MainTex", "_MainTex", true};
    const float turn = ToRadians(material.GetFloat("_Rotation"));
    turn_ = {std::cos(turn), std::sin(turn)};
    // A picture keeps the defaults of what ReadLit would set, among them layers without a texture.
    if (!isPicture_) ReadLit(material);
}

void Surface::ReadLit(const Material& material) {
    const std::string& shader = material.Shader();
    isOneSided_ = shader == "Standard";
    metal_ = material.GetFloat("_Metallic");
    blur_ = 1 - material.GetFloat("_Glossiness", .3f);
    shine_ = Vec3(.04f);
    if (shader == "FX/MirrorReflection") {
        color_ = ToLinear(Color::Bytes(235, 238, 240)), metal_ = 1, blur_ = 0;
    } else if (shader != "Standard") {
        // A highlight as strong as a metal's means metal, and then the highlight's colour is the metal's.
        const Vec3 highlight(ToLinear(material.GetColor("_SpecColor", {.2f, .2f, .2f})));
        const float strength = std::max({highlight.r, highlight.g, highlight.b});
        // A highlight up to .16 is no metal, .31 is half and .46 or more is all metal; shine_
        // keeps at most .16, as At mixes in the metal's part.
        const float metal = std::clamp((strength - .16f) / .3f, 0.f, 1.f);
        shine_ = Vec3(std::min(strength, .16f));
        metal_ = std::max(metal_, metal);
        color_ = Vec4(glm::mix(Vec3(color_), highlight, metal), color_.a);
    }
    if (material.HasKeyword("_EMISSION")) {
        const Color light = material.GetColor("_EmissionColor");
        // Seen is less of it, or a shade of cloth has no colour; with none, one of white glass doesn't look lit.
        const float unseen = std::sqrt(std::max(material.GetFloat("_Brightened", 1), .01f));
        // Divided before decoding, so the light falls by more than `unseen`: at _Brightened 4 a
        // coded .8 becomes .4, which is .13 instead of .60 in light. strength_ is then about 4.5,
        // by which Sources makes up for it in what the lamp gives.
        glow_ = LightOf({light.r / unseen, light.g / unseen, light.b / unseen});
        if (glow_ != Vec3(0)) strength_ = Brightness(LightOf(light)) / Brightness(glow_);
    }
    translucency_ = material.GetFloat("_Translucency");
    bumps_ = {material, "_BumpMap", "_MainTex", false};
    detail_ = {material, "_DetailAlbedoMap", "_DetailAlbedoMap", true};
    fineBumps_ = {material, "_DetailNormalMap", "_DetailAlbedoMap", false};
}

Skin Surface::At(Vec2 uv) const {
    const Vec2 turned = Turned(uv);
    const Vec4 texel = picture_.At(turned);
    Vec3 color = Vec3(color_) * Vec3(texel);
    const float cover = color_.a * texel.a;
    // Cover divides a see-through picture between its own glow and what shows from behind.
    if (isPicture_ && isSeeThrough_) return {.clear = Vec3(1 - cover), .glow = color * cover};
    if (isPicture_) return {.glow = color};
    if (detail_.texture.Raw()) color *= Vec3(detail_.At(turned)) * 4.59f;  // mid grey leaves it as it is
    color = glm::min(color, Vec3(.95f));                                   // nothing throws back more than fresh snow
    // Metal moves the colour from the matt part to the shine, so a full metal scatters nothing.
    Skin skin{.matt = color * (1 - metal_),
              .translucency = translucency_,
              .shine = glm::mix(shine_, color, metal_),
              .blur = std::clamp(blur_, 0.f, 1.f),
              .glow = glow_ * Vec3(texel)};
    if (!isSeeThrough_) return skin;
    // What is smooth as well is glass, which colours what is behind it and scatters nothing.
    const bool isGlass = skin.blur < .35f;
    // With cover .3, glass of colour .5 lets .85 through, while something rough lets .7 through
    // and scatters with the other .3.
    skin.clear = isGlass ? glm::mix(Vec3(1), color, cover) : Vec3(1 - cover);
    skin.matt *= isGlass ? 0 : cover;
    return skin;
}

Vec3 Surface::NormalAt(Vec2 uv) const {
    const Vec2 turned = Turned(uv);
    const auto read = [&](const Layer& layer) {
        const Vec3 texel(layer.At(turned));
        // Bytes can't hold negative numbers, so 0 to 1 stands for -1 to 1. The lower bound on z
        // keeps the normal from pointing into the surface, and a missing layer is flat.
        return layer.texture.Raw() ? Vec3(Vec2(texel) * 2.f - 1.f, std::max(texel.z * 2 - 1, .01f)) : Vec3(0, 0, 1);
    };
    const Vec3 coarse = read(bumps_), fine = read(fineBumps_);
    // Leanings add up and a flat layer changes nothing: its x and y are 0 and its z is 1.
    const Vec3 both = glm::normalize(Vec3(Vec2(coarse) + Vec2(fine), coarse.z * fine.z));
    // In the texture's axes before its turn.
    return {both.x * turn_.x + both.y * turn_.y, both.y * turn_.x - both.x * turn_.y, both.z};
}

}  // namespace engine
