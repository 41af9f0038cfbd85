/*
 * Keeps a material's properties in maps by name and answers which ones its shader knows. The
 * shader table serves only IsShader and Has: any shader name can be set, and any property stored,
 * whether the table lists it or not. Getters never add entries, setters do, and a stored entry
 * makes Has true from then on. Each setter ends in Changed(), after the new value is in place, so
 * that the mirror learns of it.
 */
#include "engine/scene/Material.h"

#include <algorithm>
#include <array>

namespace engine {

namespace {

struct ShaderInfo {
    std::string_view name;
    bool isLit;
    // Every name needs a space after it, the last one too, because Has searches for the name
    // together with that space.
    std::string_view properties;  // beside _Color and _MainTex
};

constexpr std::string_view kLit =
    "_EmissionColor _Glossiness _Metallic _Cutoff _BumpMap _OcclusionMap _DetailAlbedoMap _DetailNormalMap "
    "_ReflectionBlend _Mode _SrcBlend _DstBlend _ZWrite ";
// The count must match the entries. With a larger one the rest would have empty names, and
// IsShader("") would become true.
constexpr std::array<ShaderInfo, 14> kShaders{{
    {"StandardDoubleSide", true, ""},
    {"Standard", true, ""},
    {"Standard (Specular setup)", true, "_SpecColor "},
    {"FX/MirrorReflection", true, "_SpecColor "},
    {"Unlit/Color", false, ""},
    {"Unlit/Texture", false, ""},
    {"Unlit/Shadow", false, ""},
    {"Unlit/Drawing", false, "_Stroke _Paleness _Rotation "},
    {"Unlit/Transparent Cutout", false, "_Cutoff "},
    {"Transparent/Diffuse", false, ""},
    {"MaskedTexture", false, "_Mask "},
    {"Sprites/Default", false, ""},
    {"Mobile/Background", false, ""},
    {"Skybox/Panoramic", false, "_Rotation "},
}};

// Compares the exact name, letter case included. The pointer leads into the constant table and
// stays valid; an unknown name gives nullptr.
const ShaderInfo* FindShader(std::string_view name) {
    const auto found = std::find_if(kShaders.begin(), kShaders.end(), [&](const auto& each) { return each.name == name; });
    return found == kShaders.end() ? nullptr : &*found;
}

template <class Value>
Value ValueOf(const std::map<std::string, Value, std::less<>>& values, std::string_view property, Value missing) {
    // The maps compare with std::less<>, so a string_view is looked up without building a string.
    const auto found = values.find(property);
    return found == values.end() ? missing : found->second;
}

template <class Value>
Value& Slot(std::map<std::string, Value, std::less<>>& values, std::string_view property) {
    const auto found = values.find(property);
    // A new entry starts from the default value, so setting only a texture's scale creates a slot
    // without a texture and with offset 0. Map entries don't move, so the reference outlives later
    // insertions.
    return found != values.end() ? found->second : values.emplace(std::string(property), Value()).first->second;
}

}  // namespace

bool Material::IsShader(std::string_view name) { return FindShader(name) != nullptr; }

bool Material::Has(std::string_view property) const {
    // True even when nothing is stored; the getters then return their `missing` value.
    if (property == "_Color" || property == "_MainTex") return true;
    if (floats_.contains(property) || colors_.contains(property) || textures_.contains(property)) return true;
    const ShaderInfo* info = FindShader(shader_);
    // The added space keeps the beginning of a name from matching: "_Bump " isn't found in
    // "_BumpMap ".
    const std::string word = std::string(property) + " ";
    return info && (info->properties.find(word) != std::string_view::npos ||
                    (info->isLit && kLit.find(word) != std::string_view::npos));
}

float Material::GetFloat(std::string_view property, float missing) const { return ValueOf(floats_, property, missing); }
Color Material::GetColor(std::string_view property, Color missing) const { return ValueOf(colors_, property, missing); }
Ref<Texture> Material::GetTexture(std::string_view property) const { return ValueOf(textures_, property, {}).texture; }
Vec2 Material::TextureScale(std::string_view property) const { return ValueOf(textures_, property, {}).scale; }
Vec2 Material::TextureOffset(std::string_view property) const { return ValueOf(textures_, property, {}).offset; }

void Material::SetFloat(std::string_view property, float value) { Slot(floats_, property) = value, Changed(); }
void Material::SetColor(std::string_view property, Color value) { Slot(colors_, property) = value, Changed(); }
void Material::SetTexture(std::string_view property, Ref<Texture> texture) {
    // Setting a null texture keeps the slot with its scale and offset, so Has still answers true.
    Slot(textures_, property).texture = std::move(texture), Changed();
}
void Material::SetTextureScale(std::string_view property, Vec2 scale) { Slot(textures_, property).scale = scale, Changed(); }
void Material::SetTextureOffset(std::string_view property, Vec2 offset) {
    Slot(textures_, property).offset = offset, Changed();
}

void Material::SetKeyword(std::string_view keyword, bool on) {
    if (on) keywords_.emplace(keyword);
    else if (const auto found = keywords_.find(keyword); found != keywords_.end()) keywords_.erase(found);
    Changed();
}

Ref<Material> Material::Copy() const {
    auto copy = Make<Material>(shader_);
    copy->name = name;
    // The name is set apart because CopyFrom leaves it out. The maps are the copy's own, but the
    // textures in them are shared with this material.
    copy->CopyFrom(*this);
    return copy;
}

void Material::CopyFrom(const Material& other) {
    // Properties set here but not in `other` are lost, for the maps are replaced, not merged.
    shader_ = other.shader_, blend_ = other.blend_, renderQueue_ = other.renderQueue_;
    floats_ = other.floats_, colors_ = other.colors_, textures_ = other.textures_, keywords_ = other.keywords_;
    Changed();
}

}  // namespace engine
