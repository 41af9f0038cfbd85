#pragma once

#include <optional>
#include <string>

#include "document/core/SerializableObjectBase.h"
#include "engine/base/OrderedMap.h"
#include "engine/scene/Material.h"

namespace document {

class Entity;

// The text, or an empty one when it is absent.
inline const std::string& TextOf(const std::optional<std::string>& text) {
    static const std::string kEmpty;
    return text ? *text : kEmpty;
}

// The finish of a surface, or of one material slot of a furniture model. A plain record: whoever owns it announces a
// new finish by storing another record.
class MaterialData final : public SerializableObjectBase {
public:
    enum class BlendMode { Opaque, Cutout, Fade, Transparent };
    // From a name or a number.
    static std::optional<BlendMode> ParseBlendMode(std::string_view text);
    static std::string_view BlendModeName(BlendMode mode);

    MaterialData() = default;
    explicit MaterialData(Color color) : color(color) {}
    // Sizes of one repeat in centimetres.
    MaterialData(std::string texturePath, float width, float height, std::optional<std::string> bumpPath = {});
    explicit MaterialData(Ref<engine::Material> source);
    // A value that doesn't read as its kind is logged and left at its default.
    explicit MaterialData(const Entity& entity);

    std::optional<BlendMode> mode;
    std::optional<Color> color;
    std::optional<std::string> shaderName;
    std::optional<std::string> texturePath;
    std::optional<std::string> caption;
    float width = 0, height = 0;  // of one repeat of the texture, centimetres
    std::optional<std::string> bumpPath;
    std::optional<std::string> modelBumpPath;  // belongs to the model's geometry
    float modelBumpHTiling = 0, modelBumpVTiling = 0;
    float shininess = -1;  // negative: matte
    int rotation = 0;      // of the texture, degrees
    Color textureRecolor{0, 0, 0, 0};
    bool noTiling = false;                    // stretched, not repeated
    std::optional<std::string> url;           // the finish's product page
    std::optional<std::string> collection;    // a path of catalog collections
    std::optional<std::string> materialName;  // a kind, such as "mtl_glass"; see MaterialName()

    // Not stored in files.
    std::optional<std::string> entityId;  // the catalog entity it came from
    std::optional<std::string> roomType;  // that entity's tags, in lower case
    bool inStock = false, isNew = false;
    Ref<engine::Material> sourceMaterial;
    std::optional<int> renderQueue;
    OrderedMap<std::string> renderAttributes;  // hints for the renders: "Type", "ModelBumpHTiling", ...

    Vec2 Tiling() const { return tiling_; }
    void SetTiling(Vec2 value);
    Vec2 Offset() const { return offset_; }
    void SetOffset(Vec2 value);

    // The kind as this device draws and stores it: phones and tablets have a steel of their own. Empty for none.
    const std::string& MaterialName() const;
    bool HasTexture() const { return !TextOf(texturePath).empty(); }
    bool IsGlass() const { return materialName == "mtl_glass"; }
    bool IsMirror() const { return materialName == "mtl_mirror"; }
    // Says nothing about how the surface looks.
    bool IsEmpty() const;

    // The explicit shader, else the one that follows from the other values.
    std::string CalculatedShader() const;
    // The shader that draws a surface for which `name` was asked: one of the special ones, else "StandardDoubleSide".
    static std::string_view KnownShader(std::string_view name);
    // Of a surface for which nobody chose a colour.
    static constexpr Color DefaultMaterialColor() { return {0.8f, 0.8f, 0.8f, 1}; }
    Color ColorOrMaterialDefaults() const;
    Color ThumbnailColor() const;

    // Name and texture, or name and colour: the same text for the same finish.
    std::string Id() const;
    // The kind of surface that the renders know.
    std::string Type() const;
    void SetType(std::string value) { renderAttributes.Set("Type", std::move(value)); }
    // The translated name of a plain colour; empty for any other finish.
    std::string ColorCaption() const;

    // By file name, without folder and extension.
    static bool TexturePathEquals(const std::optional<std::string>& a, const std::optional<std::string>& b);
    bool TextureFileNameEquals(const MaterialData& other) const {
        return TexturePathEquals(texturePath, other.texturePath);
    }
    // The same texture, kind and colour.
    bool TexturePropertiesEquals(const MaterialData* other) const;
    // By value: they look the same. Captions, links and catalog facts don't count; textures count by file name.
    bool Equals(const SerializableObjectBase& other) const override;

    void SerializeInner(XmlWriter& writer) const override;
    bool Deserialize(pugi::xml_node node) override;

private:
    SerializableObjectBase* MakeCopy() const override { return new MaterialData(*this); }

    Vec2 tiling_{0}, offset_{0};
};

}  // namespace document
