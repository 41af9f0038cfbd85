/*
 * Turns a scene material into an instance of one of the compiled shaders and fills in its
 * parameters. Update picks the shader from the material's shader name, blend mode and textures,
 * takes a new instance only when that choice or the mirror's look differs, and then lets the
 * setter for that kind of shader write the numbers and textures. The order of the Shader values
 * carries meaning: sums and comparisons on them decide which shader is taken, which setter runs
 * and whether the result counts as see-through.
 */
#include "engine/render/GpuMaterial.h"

#include <algorithm>

#include "engine/render/GpuTexture.h"
#include "engine/render/SceneShape.h"

namespace engine {

namespace {

using filament::MaterialInstance;
using filament::math::float3;
using filament::math::float4;

constexpr std::string_view kDetails[] = {"_BumpMap", "_OcclusionMap", "_DetailAlbedoMap", "_DetailNormalMap"};

// The first match wins, so the exact "Unlit/..." names must be asked before the prefix, which
// would make all of them opaque.
Shader ShaderOf(const Material& material) {
    const std::string& name = material.Shader();
    if (name == "Skybox/Panoramic") return Shader::Panorama;
    if (name == "Unlit/Shadow") return Shader::Shadow;
    if (name == "Unlit/Drawing")
        return material.BlendMode() >= Material::Blend::Fade ? Shader::DrawingTransparent : Shader::DrawingOpaque;
    if (name == "Unlit/Transparent Cutout") return Shader::UnlitMasked;
    if (name == "Sprites/Default" || name == "Transparent/Diffuse" || name == "MaskedTexture")
        return Shader::UnlitTransparent;
    if (name.starts_with("Unlit/") || name == "Mobile/Background") return Shader::UnlitOpaque;
    const bool isRich = std::any_of(std::begin(kDetails), std::end(kDetails),
                                    [&](auto property) { return bool(material.GetTexture(property)); });
    // The blend mode is added as a number, so the lit and the rich shaders must each stand in the
    // enum in the order of Material::Blend, beginning with the opaque one.
    return Shader(int(isRich ? Shader::RichOpaque : Shader::LitOpaque) + int(material.BlendMode()));
}

}  // namespace

void GpuMaterial::Update(bool) {
    if (HasUsers()) SceneShape::NoteChange();
    // Forgets the textures used last time; SetTexture registers the present ones again.
    UseNothing();
    const Shader shader = ShaderOf(material_);
    const bool isMirror = material_.Shader() == "FX/MirrorReflection";
    const Color glass = isMirror ? material_.MainColor().WithAlpha(material_.GetFloat("_ReflectionBlend", 1)) : Color();
    // Users keep the bare instance pointer and copy the glass when they build, so both a new
    // shader and a new glass must reach them through TellUsers. Other changes are written into the
    // instance they already hold.
    if (!instance_ || shader != shader_ || isMirror != isMirror_ || glass != glass_) {
        isMirror_ = isMirror, glass_ = glass;
        shader_ = shader;
        instance_ = Shaders::NewInstance(shader);
        TellUsers();
    }
    if (shader == Shader::Panorama) {
        // This shader takes the turn as a share of the full circle: 90 degrees become 0.25.
        // SetTurn hands over a cosine and a sine instead.
        instance_->setParameter("turn", material_.GetFloat("_Rotation") / 360);
        SetTexture("picture", "_MainTex", GpuTexture::White(), false);
    } else if (shader == Shader::Shadow) {
        instance_->setParameter("color", ToFloat4(material_.MainColor()));
    } else if (shader < Shader::UnlitOpaque) {
        // The comparison above holds only while the lit and rich shaders stand before UnlitOpaque
        // in the enum.
        SetLit();
    } else if (shader == Shader::DrawingOpaque || shader == Shader::DrawingTransparent) {
        SetDrawing();
    } else {
        SetUnlit();
    }
}

// A texture that is absent or empty is replaced by `missing`, so the parameter is bound in either
// case. Only a material that names a texture becomes a user of what is bound.
void GpuMaterial::SetTexture(const char* parameter, std::string_view property, Texture& missing, bool isForLight) {
    const Ref<Texture> texture = material_.GetTexture(property);
    auto& kept = Of<GpuTexture>(texture && !texture->IsEmpty() ? *texture : missing);
    if (texture) Use(kept);
    instance_->setParameter(parameter, isForLight ? kept.ForLight() : kept.AsItIs(), kept.Sampler());
}

void GpuMaterial::SetPlace(const char* parameter, std::string_view property) {
    const Vec2 scale = material_.TextureScale(property), offset = material_.TextureOffset(property);
    instance_->setParameter(parameter, float4(scale.x, scale.y, offset.x, offset.y));
}

void GpuMaterial::SetUnlit() {
    const std::string& name = material_.Shader();
    instance_->setParameter("color", ToFloat4(material_.MainColor()));
    instance_->setParameter("vertexColors", name == "Sprites/Default" ? 1.f : 0.f);
    instance_->setParameter("shadow", name == "MaskedTexture" ? 1.f : 0.f);
    instance_->setParameter("multiplied",
                            material_.MainTexture() && material_.MainTexture()->IsRenderTarget() ? 1.f : 0.f);
    SetTexture("picture", "_MainTex", GpuTexture::White(), false);
    SetPlace("place", "_MainTex");
    // Only the masked shader gets a threshold; half is taken when the material has none.
    if (shader_ == Shader::UnlitMasked) instance_->setMaskThreshold(material_.GetFloat("_Cutoff", 0.5f));
}

void GpuMaterial::SetDrawing() {
    instance_->setParameter("color", ToFloat4(material_.MainColor()));
    instance_->setParameter("stroke", material_.GetFloat("_Stroke"));
    instance_->setParameter("paleness", material_.GetFloat("_Paleness"));
    SetTurn();
    SetTexture("picture", "_MainTex", GpuTexture::White(), false);
    SetPlace("place", "_MainTex");
}

// 0 degrees become (1, 0) and 90 degrees (0, 1).
void GpuMaterial::SetTurn() {
    const float turn = ToRadians(material_.GetFloat("_Rotation"));
    instance_->setParameter("turn", filament::math::float2(std::cos(turn), std::sin(turn)));
}

void GpuMaterial::SetLit() {
    const std::string& name = material_.Shader();
    Color color = material_.MainColor();
    float metallic = material_.GetFloat("_Metallic"), reflectance = 0.5f;
    float smoothness = material_.GetFloat("_Glossiness", 0.3f);
    if (isMirror_) {
        // This look is what remains of a mirror whose part isn't flat, since GpuMirror::For then
        // gives none.
        color = Color::Bytes(235, 238, 240), metallic = 1, smoothness = 1;
    } else if (name != "Standard") {
        // A highlight as strong as a metal's means metal, and then the highlight's colour is the metal's.
        const Color highlight = material_.GetColor("_SpecColor", {0.2f, 0.2f, 0.2f});
        const float strength = std::max({ToLinear(highlight.r), ToLinear(highlight.g), ToLinear(highlight.b)});
        // The library reckons the reflection seen head-on as 0.16 times the reflectance squared,
        // and this solves for the reflectance: a strength of 0.04 gives 0.5. Above 0.16 it stays 1
        // and the metal share begins instead: 0.31 is half metal, 0.46 and more all metal.
        reflectance = std::sqrt(std::min(strength, 0.16f) / 0.16f);
        const float metal = std::clamp((strength - 0.16f) / 0.3f, 0.f, 1.f);
        metallic = std::max(metallic, metal);
        // The highlight takes over the colour only; the alpha stays the material's own, so
        // transparency doesn't depend on the highlight.
        color = Mix(color, highlight.WithAlpha(color.a), metal);
    }
    instance_->setParameter("color", ToLinear(color));
    const Color emission = material_.HasKeyword("_EMISSION") ? material_.GetColor("_EmissionColor") : Color(0, 0, 0);
    instance_->setParameter("emission", ToLinear(emission).rgb);
    // The library wants roughness, the opposite of smoothness. The floor keeps a perfectly smooth
    // surface from having a highlight too small to draw.
    instance_->setParameter("surface", float3(std::clamp(1 - smoothness, 0.045f, 1.f), metallic, reflectance));
    if (shader_ == Shader::LitMasked || shader_ == Shader::RichMasked)
        instance_->setMaskThreshold(material_.GetFloat("_Cutoff", 0.5f));
    // Back faces need both settings: this one lights them with the normal turned round, the next
    // keeps them from being culled.
    instance_->setDoubleSided(name != "Standard");
    instance_->setCullingMode(name == "Standard" ? MaterialInstance::CullingMode::BACK
                                                 : MaterialInstance::CullingMode::NONE);

    // All five maps are set whether the lit or the rich shader was chosen, so both must declare
    // these parameters.
    SetTexture("picture", "_MainTex", GpuTexture::White(), true);
    SetTexture("bumps", "_BumpMap", GpuTexture::FlatNormal(), false);
    SetTexture("occlusion", "_OcclusionMap", GpuTexture::White(), false);
    SetTexture("detail", "_DetailAlbedoMap", GpuTexture::MidGrey(), true);
    SetTexture("detailBumps", "_DetailNormalMap", GpuTexture::FlatNormal(), false);
    SetTurn();
    SetPlace("place", "_MainTex");
    SetPlace("detailPlace", "_DetailAlbedoMap");
}

// Masked materials count as solid, because their blend mode lies below Fade.
bool GpuMaterial::IsSeeThrough() const {
    return shader_ == Shader::UnlitTransparent || shader_ == Shader::DrawingTransparent || shader_ == Shader::Shadow ||
           (shader_ < Shader::UnlitOpaque && material_.BlendMode() >= Material::Blend::Fade);
}

// A negative queue means the middle, 4. Otherwise whole thousands count: 2000 and 2450 give 4,
// 3000 gives 5, and from 4000 on it stays 6.
uint8_t GpuMaterial::Priority() const {
    const int queue = material_.RenderQueue();
    return queue < 0 ? 4 : uint8_t(std::clamp(queue / 1000 + 2, 1, 6));
}

}  // namespace engine
