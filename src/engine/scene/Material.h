#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>

#include "engine/scene/Texture.h"

namespace engine {

// How a surface looks: a shader by name, and properties by name. Changing the shader keeps the properties.
//
// Shaders in light: "StandardDoubleSide", "Standard" (one side only), "Standard (Specular setup)", "FX/MirrorReflection" (a
// mirror where it is flat, else polished metal).
// Shaders that show their exact colours: "Unlit/Color", "Unlit/Texture", "Mobile/Background"; "Unlit/Transparent Cutout"
// (nothing where alpha is below _Cutoff); blended by alpha "Transparent/Diffuse" and "Sprites/Default" (times the mesh's
// colours); "MaskedTexture" (a shadow: as dark as the texture is bright); "Unlit/Shadow" (only the sun's shadows on it);
// "Skybox/Panoramic" (by direction from the object's middle); "Unlit/Drawing" (times the mesh's colours; _Paleness: 1 is white;
// lines as wide on the screen at every zoom: it moves each vertex by the metres of its uv times _Stroke in the object's x and z).
// Colours: _Color _EmissionColor _SpecColor. Numbers: _Glossiness (0 rough to 1 smooth) _Metallic _Cutoff
// _ReflectionBlend _Mode _SrcBlend _DstBlend _ZWrite _Rotation (of its textures, degrees). Textures: _MainTex _BumpMap
// _OcclusionMap _DetailAlbedoMap _DetailNormalMap.
class Material : public Object {
public:
    enum class Blend { Opaque, Cutout, Fade, Transparent };
    struct TextureSlot {
        Ref<Texture> texture;
        Vec2 scale{1}, offset{0};  // uv * scale + offset
    };

    explicit Material(std::string shader = "Standard") : shader_(std::move(shader)) {}

    static bool IsShader(std::string_view name);

    const std::string& Shader() const { return shader_; }
    void SetShader(std::string shader) { shader_ = std::move(shader), Changed(); }
    Blend BlendMode() const { return blend_; }
    void SetBlendMode(Blend blend) { blend_ = blend, Changed(); }
    // -1: the shader's own place.
    int RenderQueue() const { return renderQueue_; }
    void SetRenderQueue(int queue) { renderQueue_ = queue, Changed(); }

    // True when the shader knows the property or it was set.
    bool Has(std::string_view property) const;
    float GetFloat(std::string_view property, float missing = 0) const;
    void SetFloat(std::string_view property, float value);
    Color GetColor(std::string_view property, Color missing = {}) const;
    void SetColor(std::string_view property, Color value);
    Ref<Texture> GetTexture(std::string_view property) const;
    void SetTexture(std::string_view property, Ref<Texture> texture);
    Vec2 TextureScale(std::string_view property) const;
    Vec2 TextureOffset(std::string_view property) const;
    void SetTextureScale(std::string_view property, Vec2 scale);
    void SetTextureOffset(std::string_view property, Vec2 offset);
    bool HasKeyword(std::string_view keyword) const { return keywords_.contains(keyword); }
    void SetKeyword(std::string_view keyword, bool on);

    // _Color and _MainTex.
    Color MainColor() const { return GetColor("_Color"); }
    void SetMainColor(Color color) { SetColor("_Color", color); }
    Ref<Texture> MainTexture() const { return GetTexture("_MainTex"); }
    void SetMainTexture(Ref<Texture> texture) { SetTexture("_MainTex", std::move(texture)); }

    Ref<Material> Copy() const;
    // Takes over the shader and every property, not the name.
    void CopyFrom(const Material& other);

    std::string name;

    MirrorSlot mirror;

private:
    void OnDestroy() override { mirror.Set(nullptr); }
    void Changed() { mirror.Changed(); }

    std::string shader_;
    Blend blend_ = Blend::Opaque;
    int renderQueue_ = -1;
    std::map<std::string, float, std::less<>> floats_;
    std::map<std::string, Color, std::less<>> colors_;
    std::map<std::string, TextureSlot, std::less<>> textures_;
    std::set<std::string, std::less<>> keywords_;
};

}  // namespace engine
