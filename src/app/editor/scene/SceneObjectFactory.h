#pragma once

#include <array>
#include <functional>
#include <vector>

#include "document/catalog/FurnitureVariationInfo.h"
#include "document/model/Furniture.h"
#include "engine/base/Routine.h"
#include "engine/physics/Colliders.h"
#include "engine/resources/Models.h"
#include "engine/scene/Renderers.h"

namespace app {

using namespace document;

class AbstractController;

// What stands for an object of the plan: a wrapper at first, then the model below it.
class SceneObjectFactory {
public:
    // Names that tell what kind of model a controller has.
    static constexpr char RealObjectName[] = "AssetObj", TempObjectName[] = "TempAssetObj",
                          RealInternalObjectName[] = "AssetObjInternal";
    // Curtains are that much wider than their window.
    static constexpr float CurtainKoefForWindow = 1.4f;

    struct Result {
        Ref<SceneObject> object;
        Box bounds = Box::Around(Vec3(0), Vec3(0));  // in the wrapper's frame, metres
        Quat rotation = kNoTurn;                     // for the model below the wrapper
        Vec3 scale{1};
    };
    // The empty wrapper of any object.
    static Result Create(const DomainObject& object, SceneObject* parent);

    // For an item without a model: a flat body of its width and height, which looks along z.
    static Result CreateFlatBody(const Furniture& furniture, SceneObject& wrapper);

    // ---- Models ----
    // Loads the item's model and puts it in the placeholder's place, then calls `loaded`. Several load at a time, and
    // none holds up the frame. An item whose model can't be built keeps its placeholder.
    static void LoadAssetObject(AbstractController& controller, std::function<void(AbstractController&)> loaded);
    // While one lives, models of the package come at once, however long that takes: something is to stand on them.
    struct AtOnce {
        AtOnce() { ++count; }
        AtOnce(const AtOnce&) = delete;
        ~AtOnce() { --count; }
        static inline int count = 0;
    };
    // An item keeps its placeholder, for now or for good. Told once for each.
    static inline auto& ModelFailed = *new Event<const Furniture&>();
    // Models that are still to come. Dialogs wait for 0.
    static int AllLoadingAssetObjectsCount();
    // A copy of the bundle's model for that item, in its size, with colliders and the soft shadow that it leaves on the
    // floor.
    static Result CreateForAssetFurniture(const Furniture& furniture, const SceneObject& model,
                                          const Ref<Bundle>& assets, SceneObject* parent);
    // The collider that rays hit: a box where that is near enough, else the mesh itself.
    static Collider& AddCollider(SceneObject& part, const FurnitureVariationInfo& variation);
    // The box around what modules stand in a piece of modular furniture.
    static Routine RecalculateInitialBounds(Ref<AbstractController> controller);

    // ---- Boxes ----
    static Box GetDimensions(const Box& initialBounds, Quat initialRotation, Vec3 scale);
    // (+ + +), (+ + -), (- + -), (- + +), (- - +), (+ - +), (+ - -), (- - -).
    static std::array<Vec3, 8> GetBoxVertices(Vec3 position, Quat rotation, float extendOffset, const Box& bounds);
    // Around all points in the main camera's picture, y from the top. Empty without a camera.
    static Rect GetScreenBounds(Vec3 center, const std::vector<Vec3>& points);
};

}  // namespace app
