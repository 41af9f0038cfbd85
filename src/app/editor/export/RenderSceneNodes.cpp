/*
 * Writes the XML elements that describe furniture, bare meshes and finishes to the renderer. A
 * furniture element gets its identity first, with the catalog variation as a nested XML text, then
 * its place, its light, and on request a mesh and a material of its own. GetMaterialInfo serves
 * both the variation, where its pairs become attributes, and the "Material" element, where they
 * become children. Positions and scales change from the scene's axes to the document's on the way
 * out.
 */
#include "app/editor/export/RenderSceneNodes.h"

#include <algorithm>
#include <cstdio>
#include <glm/gtc/epsilon.hpp>
#include <sstream>

#include "app/editor/export/RenderSceneLights.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/furniture/TextureFit.h"
#include "app/editor/walls/WallSideController.h"
#include "app/server/assets/FurnitureAssetHelper.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "engine/physics/Colliders.h"

namespace app {

namespace {

using Nodes = RenderSceneNodes;

constexpr size_t kValuesAPart = 200;

// Only a hidden thing carries the attribute; without it the element counts as visible.
pugi::xml_node Begin(pugi::xml_node parent, const char* name, bool isVisible) {
    auto element = parent.append_child(name);
    if (!isVisible) element.append_attribute("Visible") = "False";
    return element;
}

void AppendIdentity(pugi::xml_node element, const std::string& variationXml) {
    Nodes::Append(element, "VariationId", "1");
    Nodes::Append(element, "VariationXml", variationXml);
    Nodes::Append(element, "Guid", NewGuid());
}

// The scale is in the document's frame already.
void AppendPlace(pugi::xml_node element, Vec3 position, Quat rotation, Vec3 scale) {
    const Vec3 euler = ToEuler(rotation);
    Nodes::Append(element, "Position", Nodes::Text(Nodes::TransformXYZ(position)));
    // Height is the third axis here, so the turn about the scene's y goes last, and its direction
    // is reversed. An unturned object gets [0,0,180], one turned by 90 about y gets [0,0,90].
    Nodes::Append(element, "Rotation", Nodes::Text(Vec3(euler.x, euler.z, 180 - euler.y)));
    Nodes::Append(element, "Scale", Nodes::Text(scale));
}

void CreatePartInfoNode(pugi::xml_node parent, const char* name, const std::vector<std::string>& values) {
    auto list = parent.append_child(name);
    size_t first = 0;
    // The body runs at least once, so an empty list still gets one empty "Part" at 0. With 450
    // values the parts begin at 0, 200 and 400.
    do {
        const size_t end = std::min(first + kValuesAPart, values.size());
        auto part = list.append_child("Part");
        part.append_attribute("Position") = first;
        part.text() = Join({values.begin() + ptrdiff_t(first), values.begin() + ptrdiff_t(end)}, ", ").c_str();
        first = end;
    } while (first < values.size());
}

// Keys of render attributes come from the catalog, and become names of elements.
bool IsName(const std::string& key) {
    // A digit may not come first, as XML forbids it in a name: "Size2" passes, "2Size" and an
    // empty key don't.
    const auto isLetter = [](char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '_'; };
    return !key.empty() && isLetter(key[0]) &&
           std::ranges::all_of(key, [&](char c) { return isLetter(c) || (c >= '0' && c <= '9'); });
}

std::string GenerateXmlVariation(const FurnitureVariationInfo* variation, const AbstractController* controller) {
    pugi::xml_document document;
    auto root = document.append_child("Item");
    // Without a variation the text is a bare "Item", which CreateMeshFrameNode relies on. With
    // one, a controller must be given too, since its scale is read below.
    if (!variation) return Nodes::Text(document);
    const FurnitureInfo& item = *variation->item;
    auto slots = variation->MaterialInfo().Materials();
    const auto* opening = dynamic_cast<const OpeningFurnitureController*>(controller);
    // The slot that stands for the wall shows the finish of the face the opening sits in, not the
    // catalog's.
    if (opening && !item.wallMaterial.empty())
        slots.Set(item.wallMaterial, opening->ParentWallSide()->Side().Material());
    for (auto [slot, material] : slots) {
        if (!material || material->IsEmpty()) continue;
        if (const auto fit = TextureFit::Of(item, slot, *material, controller->DomainScale())) {
            // The fit holds for this item at its present scale, so it goes into a copy; other
            // users of the material keep their tiling and offset.
            material = Clone(material);
            material->SetTiling(fit->scale), material->SetOffset(fit->offset);
        }
        auto group = root.append_child("Variations");
        group.append_attribute("For") = slot.c_str();
        auto finish = group.append_child("Item");
        finish.append_attribute("Id") = 1;
        finish.append_attribute("Caption") = TextOf(material->caption).c_str();
        const Vec2 scale = opening ? Vec2(opening->DomainScale()) : Vec2(0);
        for (const auto& [key, value] : Nodes::GetMaterialInfo(*material, true, item.IsNotStretchedTexture(), scale)) {
            // A render attribute may be named "Id" or "Caption" as well. pugixml would append a
            // second attribute of that name, which is not well-formed XML, so the earlier one goes
            // first.
            finish.remove_attribute(key.c_str());
            finish.append_attribute(key.c_str()) = value.c_str();
        }
    }
    return Nodes::Text(document);
}

// The ground is there to be touched, and isn't drawn.
Ref<Mesh> MeshOf(const SceneObject& part) {
    if (const auto* renderer = part.Get<MeshRenderer>()) return renderer->SharedMesh();
    return part.Get<MeshCollider>() ? part.Get<MeshCollider>()->SharedMesh() : nullptr;
}

bool HasModules(const Furniture* furniture) {
    return furniture && furniture->Info() && !furniture->Info()->moduleInfo->modules.IsEmpty();
}

// A catalog model is scaled as its item is. What the editor fits or builds itself is measured in the scene.
Vec3 ScaleOf(const Nodes::Thing& thing, const SceneObject& asset, const FurnitureInfo* item) {
    if (thing.part || !item) return Nodes::TransformXYZ(asset.WorldScale());
    const bool isFitted = item->IsMultiproductVariation() || item->IsCurtains();
    // For a plain catalog model the user's scale is multiplied by the catalog's, and the scale of
    // the loaded model is left out.
    if (!isFitted && !item->IsModuleFurniture() && !dynamic_cast<const OpeningFurnitureController*>(thing.controller))
        return Nodes::TransformXYZ(thing.controller->Domain<Furniture>().Scale() * item->scale);
    const Vec3 scale = isFitted ? asset.WorldScale() : asset.WorldScale() / thing.controller->InitialScale();
    const Vec3 sign = glm::mix(Vec3(1), Vec3(-1), glm::lessThan(scale, Vec3(0)));
    // The turn by 90 about x swaps y and z, together with the model's own turn, and the absolute
    // value drops the minus it brings. An unturned model of scale (1, 2, 3) comes out as (1, 3,
    // 2), as TransformXYZ would give.
    return sign * glm::abs(FromEuler(asset.LocalEuler() + Vec3(90, 0, 0)) * scale);
}

}  // namespace

// ---- Values ----

std::string Nodes::Text(float value) { return ToGeneralText(value + 0.f, 7); }
// Each component goes through the form for one float, whose added 0 turns a minus zero into a
// plain one.
std::string Nodes::Text(Vec2 value) { return Concat("[", Text(value.x), ",", Text(value.y), "]"); }
std::string Nodes::Text(Vec3 value) { return Concat("[", Text(value.x), ",", Text(value.y), ",", Text(value.z), "]"); }

// A second call with the same name adds a second element and replaces nothing.
void Nodes::Append(pugi::xml_node parent, const char* name, const std::string& text) {
    parent.append_child(name).text() = text.c_str();
}

std::string Nodes::Text(const pugi::xml_document& document) {
    std::ostringstream text;
    // Raw and without a declaration, because the text is put inside another element; pugixml
    // escapes its angle brackets when that document is saved.
    document.save(text, "", pugi::format_raw | pugi::format_no_declaration);
    return std::move(text).str();
}

// ---- Things ----

void Nodes::CreateFurnitureNode(pugi::xml_node parent, const Thing& thing, RenderSceneLights& lights) {
    // A disposed controller counts as none. With a part the element can still be written, but then
    // without a variation, a path or a light.
    AbstractController* controller = thing.controller && !thing.controller->IsDisposed() ? thing.controller : nullptr;
    if (!thing.part && !controller)
        return ErrorHelper::LogError(
            Concat("CreateFurnitureNode error, go is null, ac is ", thing.controller ? "disposed" : "null"));
    const SceneObject& object = thing.part ? *thing.part : controller->Owner();
    const SceneObject* asset = thing.part ? thing.part : controller->Asset();
    if (!asset) return ErrorHelper::LogError("aObj is null in CreateFurnitureNode");

    const auto furniture = controller ? controller->Domain().As<Furniture>() : nullptr;
    if (HasModules(furniture.Get())) {
        // A module that is made of modules itself is passed over, and the others get an element
        // each. They take over the name, visibility and room, but not the material or mesh asked
        // for the whole.
        for (auto* module : asset->GetAllBelow<DraggableFurnitureController>())
            if (!HasModules(&module->Item()))
                CreateFurnitureNode(parent, {thing.name, module, thing.isVisible, thing.room}, lights);
        return;
    }

    const FurnitureVariationInfo* variation = furniture ? furniture->Info() : nullptr;
    const FurnitureInfo* item = variation ? variation->item.Get() : nullptr;
    const auto element = Begin(parent, thing.name, thing.isVisible);
    AppendIdentity(element, GenerateXmlVariation(variation, controller));
    const std::string bundle = item ? FurnitureAssetHelper::GetAssetBundlePath(*item) : "";
    // Within a bundle the file name is enough: "a/b/chair.obj" becomes "chair.obj". Without a
    // bundle the whole path is kept.
    if (item && !item->path.empty())
        Append(element, "Path", bundle.empty() ? item->path : Path(item->path).filename().string());
    if (!bundle.empty()) {
        Append(element, "BundlePath", bundle);
        Append(element, "FurnitureServerId", FurnitureAssetHelper::GetAssetServerId(*item));
    }
    // A catalog turn with a length below .1 counts as none. A real one is multiplied on the right,
    // so it applies in the item's own frame, before the object's turn.
    const bool isTurned = item && glm::dot(item->rotation, item->rotation) >= .01f;
    AppendPlace(element, asset->Position(),
                isTurned ? object.Rotation() * FromEuler(item->rotation) : object.Rotation(),
                ScaleOf(thing, *asset, item));
    // The element must hang in its parent by now, since BalanceLights later tells ceiling lights
    // by the name of the element above the item.
    if (const auto* placed = dynamic_cast<DraggableFurnitureController*>(controller))
        lights.Add(element, *placed, thing.room);
    if (thing.withMesh) AppendMeshInfo(element, thing.part, thing.isVisible, thing.meshCenter);
    AppendMaterialInfo(element, thing.material.Get());
}

void Nodes::CreateMeshFrameNode(pugi::xml_node parent, const SceneObject& part, const MaterialData* material,
                                Vec3 meshCenter) {
    const auto element = Begin(parent, "Furniture", part.IsActive());
    AppendIdentity(element, GenerateXmlVariation(nullptr, nullptr));
    AppendPlace(element, part.Position(), part.Rotation(), TransformXYZ(part.WorldScale()));
    AppendMeshInfo(element, &part, part.IsActive(), meshCenter);
    AppendMaterialInfo(element, material);
}

void Nodes::AppendMeshInfo(pugi::xml_node parent, const SceneObject* part, bool isVisible,
                           std::optional<Vec3> meshCenter) {
    const auto shared = part ? MeshOf(*part) : nullptr;
    if (!shared) return;
    const Mesh& mesh = *shared;
    const auto element = Begin(parent, "Mesh", isVisible);
    const Vec3 shift = part->Position() + meshCenter.value_or(Vec3(0));
    if (meshCenter) Append(element, "Pivot", Text(TransformXYZ(shift)));

    // One text stands for a whole vertex, but for only one corner of a triangle. A "Part" of 200
    // corners holds 66 triangles and two corners of the next, so the parts must be joined before
    // triangles are read.
    std::vector<std::string> vertices, corners;
    for (const Vec3 position : mesh.positions) vertices.push_back(Text(TransformXYZ(position + shift)));
    // Two axes have changed places, which would turn every triangle to its other side.
    for (const auto& triangles : mesh.parts)
        for (size_t i = 0; i + 2 < triangles.size(); i += 3)
            for (const size_t corner : {i + 1, i, i + 2}) corners.push_back(ToText(triangles[corner]));
    // The triangles of all mesh parts form one list. Their numbers stay right because the parts
    // index the same positions.
    CreatePartInfoNode(element, "Vertices", vertices);
    CreatePartInfoNode(element, "Triangles", corners);
}

// ---- Finishes ----

void Nodes::AppendMaterialInfo(pugi::xml_node parent, const MaterialData* material) {
    if (!material || material->IsEmpty()) return;
    const auto element = parent.append_child("Material");
    for (const auto& [key, value] : GetMaterialInfo(*material, false, false, Vec2(0)))
        Append(element, key.c_str(), value);
}

OrderedMap<std::string> Nodes::GetMaterialInfo(const MaterialData& material, bool forVariation, bool notStretched,
                                               Vec2 scale) {
    OrderedMap<std::string> info;
    const auto add = [&](const char* key, const std::optional<std::string>& text) {
        if (!TextOf(text).empty()) info.Set(key, *text);
    };
    const auto isAbout = [](Vec2 value, float other) { return glm::all(glm::epsilonEqual(value, Vec2(other), 1e-4f)); };
    // Attributes from the catalog go in first, and those whose key can't name an element are
    // dropped. The material's own type is used only where they give none.
    for (const auto& [key, value] : material.renderAttributes)
        if (IsName(key)) info.Set(key, value);
    if (!info.Has("Type")) add("Type", material.Type());

    add(forVariation ? "Source" : "TexturePath", material.texturePath);
    Vec2 size = material.HasTexture() ? Vec2(material.width, material.height) : Vec2(0);
    // The size is in centimetres. For a texture that isn't stretched, tiling counts repeats in a
    // metre, so 2 gives 50; the test for 0 prevents a division by it.
    if (const Vec2 tiling = material.Tiling(); material.HasTexture() && notStretched && tiling.x * tiling.y != 0)
        size = 100.f / tiling;
    const bool hasSize = size.x > 0 && size.y > 0;
    if (scale.x > 0 && scale.y > 0) size *= scale;
    if (hasSize) add("Width", Text(size.x)), add("Height", Text(size.y));

    // -1 means that no shininess is set. Truncating also catches values near it, such as -1.3,
    // while -.5 is still written.
    if (std::trunc(material.shininess) != -1) add("Shininess", Text(material.shininess));
    add(forVariation ? "SourceBump" : "BumpPath", material.bumpPath);
    add("ModelBumpPath", material.modelBumpPath);
    const auto byte = [](float share) { return Round(std::clamp(share, 0.f, 1.f) * 255); };
    // A fully transparent colour is left out. (1, .2, 0) becomes "#FF3300" in a variation and
    // "255,51,0" in an element.
    if (const auto color = material.color; color && color->a > 0) {
        char text[16];
        std::snprintf(text, sizeof text, forVariation ? "#%02X%02X%02X" : "%d,%d,%d", byte(color->r), byte(color->g),
                      byte(color->b));
        add("Color", text);
    }
    // The inverse of the opacity: 0 for an opaque finish, 204 for an alpha of .2. It is written
    // even when the material has no colour, from the defaults.
    add("Refraction", ToText(byte(1 - material.ColorOrMaterialDefaults().a)));
    if (material.rotation > 0) add("Angle", ToText(material.rotation));
    // "Width" and "Height" already tell how often a texture repeats, so tiling is written only
    // without them, and not when it is about 0 or 1 on both axes.
    if (!hasSize && !isAbout(material.Tiling(), 0) && !isAbout(material.Tiling(), 1))
        add("Tiling", Text(material.Tiling()));
    if (!isAbout(material.Offset(), 0)) add("Offset", Text(material.Offset()));
    return info;
}

Ref<MaterialData> Nodes::CreateQuadMaterialData(const MaterialData& material, Vec2 size) {
    const auto quad = Clone(material);
    const Vec2 centimetres = size * 100.f;
    // Here tiling counts repeats over the whole surface: 2 m with a tiling of 4 gives a texture 50
    // cm wide. A tiling of 0 is taken as 1, and a negative one loses its sign.
    if (material.noTiling) {
        const Vec2 tiling = glm::abs(material.Tiling());
        quad->width = centimetres.x / (tiling.x > 0 ? tiling.x : 1);
        quad->height = centimetres.y / (tiling.y > 0 ? tiling.y : 1);
        quad->SetOffset(Vec2(0));
    } else if (quad->width > 0 && quad->height > 0) {
        // Half the surface is measured in textures and only the fraction is kept: 3 m with a
        // texture of 80 cm gives 150 / 80 = 1.875, so an offset of -.875. A texture without a size
        // keeps its offset.
        quad->SetOffset(
            -Vec2(std::fmod(centimetres.x / 2 / quad->width, 1.f), std::fmod(centimetres.y / 2 / quad->height, 1.f)));
    }
    return quad;
}

Ref<MaterialData> Nodes::CreateCenteredWindowViewMaterialData(const MaterialData& view, const SceneObject& picture) {
    const auto copy = Clone(view);
    // The tiling comes from the material the picture wears in the scene, so the picture must have
    // a renderer. If it wears none, the view's own tiling stays.
    if (const auto& worn = picture.Get<MeshRenderer>()->SharedMaterials(); !worn.empty() && worn[0])
        copy->SetTiling(worn[0]->TextureScale("_MainTex"));
    // A surface of 1 m makes the size 100 cm divided by the tiling, if the view has `noTiling`
    // set.
    return CreateQuadMaterialData(*copy, Vec2(1));
}

}  // namespace app
