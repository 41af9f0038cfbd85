// The stored form of the plain records: materials, lights, the camera.

#include "document/model/LightData.h"
#include "document/model/MaterialData.h"
#include "document/storage/Backward.h"
#include "document/storage/Elements.h"

namespace document {

namespace {

// One list of names and fields serves both directions: SerializeInner passes a const material with
// WriteProperties, Deserialize a mutable one with ReadProperties. A field added here is written
// and read under the same name. After a change of name, values stored under the former one are no
// longer found.
template <class Material, class Properties>
void WalkMaterial(Material& material, const Properties& properties) {
    properties("ShaderName", material.shaderName);
    properties("MaterialName", material.materialName);
    properties("TexturePath", material.texturePath);
    properties("Caption", material.caption);
    properties("Width", material.width);
    properties("Height", material.height);
    properties("BumpPath", material.bumpPath);
    properties("ModelBumpPath", material.modelBumpPath);
    properties("ModelBumpHTiling", material.modelBumpHTiling);
    properties("ModelBumpVTiling", material.modelBumpVTiling);
    properties("Shininess", material.shininess);
    properties("NoTiling", material.noTiling);
    properties("Rotation", material.rotation);
    properties("Collection", material.collection);
    properties("Url", material.url);
    properties("TextureRecolor", material.textureRecolor);
    properties("Color", material.color);
}

template <class Light, class Properties>
void WalkLight(Light& light, const Properties& properties) {
    properties("Intensity", light.intensity);
    properties("Range", light.range);
    // The key keeps its stored spelling, which differs from the field's name; existing files have
    // the value under this exact text.
    properties("ShadowStreight", light.shadowStrength);
    properties("Position", light.position);
    properties("Rotation", light.rotation);
    properties("Color", light.color);
}

// Several keys differ from their fields, as "ActiveLevelIndex" from viewLevelIndex, so these pairs
// are what ties the stored form to the camera.
template <class Camera, class Properties>
void WalkCamera(Camera& camera, const Properties& properties) {
    properties("ActiveLevelIndex", camera.viewLevelIndex);
    properties("ActiveRoomIndex", camera.viewRoomIndex);
    properties("VerticalAngle", camera.verticalAngle);
    properties("HorizontalAngle", camera.horizontalAngle);
    properties("PersonHeight", camera.personHeight, 1.7f);
    properties("ZoomDistanceOffset", camera.zoomDistanceOffset);
    properties("FieldOfView", camera.fieldOfView);
    properties("OrtographicSize", camera.orthographicSize);
    properties("Position", camera.position);
    properties("Rotation", camera.rotation);
    properties("CameraViewPosition", camera.cameraViewPosition);
}

}  // namespace

void MaterialData::SerializeInner(XmlWriter& writer) const {
    // Written as it will be read, so that the next save gives the same text.
    MaterialData stored(*this);
    // The fixes go to a copy, since saving must leave the material in use as it is.
    Backward::FixMaterialData(stored);
    if (materialName) stored.materialName = MaterialName();
    // Keeps what follows the last slash: "a/b/c" becomes "c". Without a slash rfind gives npos,
    // npos + 1 wraps to 0, and the whole name stays.
    if (collection) stored.collection = collection->substr(collection->rfind('/') + 1);
    if (mode) writer.Attribute("Mode", BlendModeName(*mode));
    WalkMaterial(std::as_const(stored), WriteProperties{writer});
    // Tiling and offset are not in WalkMaterial because reading them goes through setters, so both
    // directions name them by hand.
    SerializeProperty(writer, "Tiling", tiling_);
    SerializeProperty(writer, "Offset", offset_);
}

bool MaterialData::Deserialize(pugi::xml_node node) {
    if (!node) return false;
    WalkMaterial(*this, ReadProperties{node});
    mode = ParseBlendMode(DeserializeProperty(node, "Mode", ""));
    SetTiling(DeserializeProperty(node, "Tiling", Vec2(0)));
    SetOffset(DeserializeProperty(node, "Offset", Vec2(0)));
    // The fixes come after the fields have been read, because reading later would overwrite them.
    Backward::FixMaterialData(*this);
    Backward::FixDefaultColor(*this, node);
    return true;
}

void LightData::SerializeInner(XmlWriter& writer) const { WalkLight(*this, WriteProperties{writer}); }

// A missing node leaves the light's values as they were and gives false.
bool LightData::Deserialize(pugi::xml_node node) {
    if (node) WalkLight(*this, ReadProperties{node});
    return bool(node);
}

void CameraPosition::SerializeInner(XmlWriter& writer) const { WalkCamera(*this, WriteProperties{writer}); }

bool CameraPosition::Deserialize(pugi::xml_node node) {
    if (node) WalkCamera(*this, ReadProperties{node});
    return bool(node);
}

}  // namespace document
