/*
 * Describes a surface by optional parts, such as a texture, a colour, a material name or a source
 * material, and derives from them what to draw, show and compare. Missing parts fall back on
 * others: a colour on the source material's and then on a default, a shader on the double-sided
 * standard one. MaterialName swaps some names on mobile devices, and the colours, ids and
 * comparisons go through it, while Type reads the name as stored.
 */
#include "document/model/MaterialData.h"

#include <algorithm>
#include <iterator>

#include "document/core/ColorUtils.h"
#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace document {

namespace {

// The position is the enum's value, in parsing as in naming, so the order must follow BlendMode.
constexpr std::string_view kBlendModes[] = {"Opaque", "Cutout", "Fade", "Transparent"};

bool AlmostEqual(Vec2 a, Vec2 b) { return engine::AlmostEqual(a, b); }
// The squared distance stays below 1e-10, so the channels differ by less than 0.00001. One step of
// an 8-bit channel, about 0.004, is already a difference.
bool AlmostEqual(Color a, Color b) {
    const Vec4 difference(a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a);
    return glm::dot(difference, difference) < 1e-10f;
}
// Both absent, or both there and equal.
bool AlmostEqual(const std::optional<Color>& a, const std::optional<Color>& b) {
    return a && b ? AlmostEqual(*a, *b) : !a && !b;
}

// Without folder and extension.
std::string_view FileName(std::string_view path) {
    // Without a slash, npos + 1 wraps to 0 and nothing is cut. The folder goes first, so that a
    // dot in its name isn't taken for the extension: \"v1.2/oak\" gives \"oak\".
    path.remove_prefix(std::min(path.size(), path.find_last_of("/\\") + 1));
    return path.substr(0, path.rfind('.'));
}

Color Scaled(Color color, float factor) { return {color.r * factor, color.g * factor, color.b * factor, color.a}; }

}  // namespace

MaterialData::MaterialData(std::string texturePath, float width, float height, std::optional<std::string> bumpPath)
    : texturePath(std::move(texturePath)), width(width), height(height), bumpPath(std::move(bumpPath)) {}

MaterialData::MaterialData(Ref<engine::Material> source) : shaderName(source->Shader()), sourceMaterial(source) {
    // The source must not be null. Its colour is taken over only without a main texture and with a
    // shader of the Standard family.
    if (!source->MainTexture() && source->Shader().starts_with("Standard")) color = source->MainColor();
}

// Takes a name or its number: \"Fade\" and \"2\" both give the third mode, while \"7\" or an
// unknown word gives none.
std::optional<MaterialData::BlendMode> MaterialData::ParseBlendMode(std::string_view text) {
    const auto found = std::ranges::find(kBlendModes, text);
    const int mode = found != std::end(kBlendModes) ? int(found - kBlendModes) : ParseInt(text).value_or(-1);
    return mode >= 0 && mode < 4 ? std::optional(BlendMode(mode)) : std::nullopt;
}

std::string_view MaterialData::BlendModeName(BlendMode mode) { return kBlendModes[int(mode)]; }

void MaterialData::SetTiling(Vec2 value) { tiling_ = ErrorHelper::FixNaN(value, Vec2(1), "MaterialData tiling error"); }
void MaterialData::SetOffset(Vec2 value) { offset_ = ErrorHelper::FixNaN(value, Vec2(1), "MaterialData Offset error"); }

// On mobile devices steel and cast iron become one name, so they share an id there and can compare
// equal.
const std::string& MaterialData::MaterialName() const {
    static const std::string kMobileSteel = "mtl_steel_android";
    const std::string& name = TextOf(materialName);
    return (name == "mtl_steel" || name == "mtl_metal-cast-iron") && Device::IsMobile() ? kMobileSteel : name;
}

// A colour that is nearly transparent, or equal to the ambient light, counts as no colour.
bool MaterialData::IsEmpty() const {
    return !HasTexture() && TextOf(modelBumpPath).empty() && TextOf(materialName).empty() && !sourceMaterial &&
           (!color || color->a < 0.001f || AlmostEqual(*color, ColorUtils::AmbientLight));
}

// Returns the literal, never `name` itself, so the view stays valid after the caller's string is
// gone.
std::string_view MaterialData::KnownShader(std::string_view name) {
    for (const std::string_view special :
         {"FX/MirrorReflection", "MaskedTexture", "Unlit/Transparent Cutout", "Mobile/Background", "Unlit/Color"})
        if (name == special) return special;
    return "StandardDoubleSide";
}

std::string MaterialData::CalculatedShader() const {
    return TextOf(shaderName).empty() ? std::string(KnownShader("")) : *shaderName;
}

Color MaterialData::ColorOrMaterialDefaults() const {
    Color chosen = DefaultMaterialColor();
    if (color && !IsEmpty()) chosen = *color;
    else if (sourceMaterial && sourceMaterial->Has("_Color")) chosen = sourceMaterial->MainColor();
    // Written as a negation so that NaN, too, becomes opaque, along with zero and negative alpha.
    if (!(chosen.a > 0)) chosen.a = 1;
    return MaterialName() == "mtl_steel_android" ? Scaled(chosen, 0.9f) : chosen;
}

Color MaterialData::ThumbnailColor() const {
    if (IsMirror()) return {0, 0, 0, 0};
    // On mobile devices the name is already the replaced one and ColorOrMaterialDefaults has
    // darkened it, so the factor applies once in either case: 0.5 becomes 0.45.
    return MaterialName() == "mtl_steel" ? Scaled(ColorOrMaterialDefaults(), 0.9f) : ColorOrMaterialDefaults();
}

std::string MaterialData::Id() const {
    const std::string& name = MaterialName();
    // With one kind of slash, the same path gives the same id however it was written. A texture
    // hides the colour.
    if (HasTexture()) return name + "/.../" + Replaced(*texturePath, "\\", "/");
    return color ? name + "/.../" + ToHex(*color) : name;
}

std::string MaterialData::Type() const {
    if (const auto* type = renderAttributes.Find("Type")) return *type;
    const std::string& name = TextOf(materialName);
    static constexpr std::pair<std::string_view, const char*> kTypes[] = {{"", ""},
                                                                          {"mtl_glass", "mtl_glass"},
                                                                          {"mtl_steel", "mtl_metal"},
                                                                          {"mtl_mesh_colored", "mtl_mesh"},
                                                                          {"mtl_metal-cast-iron", "mtl_semi_gloss"},
                                                                          {"mtl_mesh", "mtl_mesh"},
                                                                          {"mtl_plastic", "mtl_plastic"},
                                                                          {"mtl_mirror", "mtl_mirror"}};
    for (const auto& [known, type] : kTypes)
        if (name == known) return type;
    // Only names outside the table get here; an empty one has matched the first entry.
    return !HasTexture() && color ? "mtl_plastic" : "";
}

std::string MaterialData::ColorCaption() const {
    const std::string& text = TextOf(caption);
    if (!color || HasTexture()) return "";
    if (text == "Mirror") return I18n::Translate("Mirrors");
    if (text != "Glass" && !Contains(text, "RAL") && !Contains(text, "#")) return "";
    // \"Color #12\" is shortened to \"#12\" before it is translated.
    return I18n::Translate(I18n::Drawn(Replaced(text, "Color #", "#")));
}

// Folder and extension don't count: \"a/oak.png\" equals \"b/oak.jpg\". An absent path equals an
// empty one, but no other.
bool MaterialData::TexturePathEquals(const std::optional<std::string>& a, const std::optional<std::string>& b) {
    const std::string &first = TextOf(a), &second = TextOf(b);
    return first == second || (!first.empty() && !second.empty() && FileName(first) == FileName(second));
}

bool MaterialData::TexturePropertiesEquals(const MaterialData* other) const {
    return other && TextureFileNameEquals(*other) && Type() == other->Type() &&
           MaterialName() == other->MaterialName() && AlmostEqual(color, other->color);
}

// Compares what is meant rather than what is stored: unknown shaders count as the standard one,
// and a negative shininess as 0. Sizes and rotation must match exactly. The caption isn't
// compared. A new field that should tell two materials apart has to be added here.
bool MaterialData::Equals(const SerializableObjectBase& object) const {
    if (this == &object) return true;
    const auto* other = dynamic_cast<const MaterialData*>(&object);
    return other && TexturePathEquals(texturePath, other->texturePath) && MaterialName() == other->MaterialName() &&
           sourceMaterial == other->sourceMaterial && AlmostEqual(offset_, other->offset_) &&
           KnownShader(TextOf(shaderName)) == KnownShader(TextOf(other->shaderName)) &&
           AlmostEqual(color, other->color) && rotation == other->rotation &&
           TexturePathEquals(bumpPath, other->bumpPath) && TexturePathEquals(modelBumpPath, other->modelBumpPath) &&
           mode == other->mode && AlmostEqual(tiling_, other->tiling_) && modelBumpHTiling == other->modelBumpHTiling &&
           modelBumpVTiling == other->modelBumpVTiling && width == other->width && height == other->height &&
           renderQueue == other->renderQueue && std::max(0.f, shininess) == std::max(0.f, other->shininess) &&
           AlmostEqual(textureRecolor, other->textureRecolor) && noTiling == other->noTiling;
}

}  // namespace document
