#pragma once

#include <optional>
#include <pugixml.hpp>
#include <string>

#include "document/model/MaterialData.h"
#include "engine/scene/SceneObject.h"

namespace app {

using namespace document;

class AbstractController;
class AbstractRoomController;
class RenderSceneLights;

// The elements of a render scene that stand for one thing each. All are appended to `parent`.
class RenderSceneNodes {
public:
    // ---- Values ----
    // The scene's y is up, the document's z.
    static Vec3 TransformXYZ(Vec3 v) { return {v.x, v.z, v.y}; }
    static std::string Text(float value);
    static std::string Text(Vec2 value);
    static std::string Text(Vec3 value);
    static void Append(pugi::xml_node parent, const char* name, const std::string& text);
    static std::string Text(const pugi::xml_document& document);

    // ---- Things ----
    struct Thing {
        const char* name = "Furniture";
        AbstractController* controller = nullptr;
        bool isVisible = true;
        const AbstractRoomController* room = nullptr;  // whose lights its own joins
        const SceneObject* part = nullptr;             // in place of the controller's wrapper and model
        Ref<MaterialData> material;
        bool withMesh = false;  // the part's
        std::optional<Vec3> meshCenter;
    };
    // Its place, its catalog variation with all finishes, and its light. Modular furniture is written as its modules.
    static void CreateFurnitureNode(pugi::xml_node parent, const Thing& thing, RenderSceneLights& lights);
    // Something that only its mesh describes.
    static void CreateMeshFrameNode(pugi::xml_node parent, const SceneObject& part, const MaterialData* material,
                                    Vec3 meshCenter);
    // Nothing without a mesh. Its vertices are in its own frame, moved by the object's position and the centre; with a
    // centre, "Pivot" says by how much.
    static void AppendMeshInfo(pugi::xml_node parent, const SceneObject* part, bool isVisible,
                               std::optional<Vec3> meshCenter = {});

    // ---- Finishes ----
    static void AppendMaterialInfo(pugi::xml_node parent, const MaterialData* material);
    // `scale` multiplies the size of its texture, unless it is 0.
    static OrderedMap<std::string> GetMaterialInfo(const MaterialData& material, bool forVariation, bool notStretched,
                                                   Vec2 scale);
    // A copy whose texture lies in the middle of a surface of that size, in metres.
    static Ref<MaterialData> CreateQuadMaterialData(const MaterialData& material, Vec2 size);
    // A copy that covers the picture behind a window as it does in the scene.
    static Ref<MaterialData> CreateCenteredWindowViewMaterialData(const MaterialData& view, const SceneObject& picture);
};

}  // namespace app
