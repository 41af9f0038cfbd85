#pragma once

#include <functional>
#include <optional>
#include <string>

#include "document/catalog/FurnitureVariationInfo.h"
#include "document/model/Furniture.h"
#include "engine/resources/Models.h"
#include "engine/scene/Renderers.h"

namespace app {

using namespace document;

// Turns the finishes of the plan into materials and puts them on what is drawn. Textures appear in their real size,
// however large the surface is: the texture coordinates of all surfaces count metres.
//
// Surfaces with the same finish share one material as long as anybody wears it. So never write to a material that you
// got here; ask for a change by `adjust`, which works on a copy.
class MaterialUtils {
public:
    using Adjust = std::function<void(Material&)>;

    // A wall painted white gives back nine tenths of the light. As white as a screen, rooms would have no shades.
    static constexpr Color WhitestPaint{.95f, .95f, .95f};
    // Of painted walls; other painted things are duller.
    static constexpr float WallGloss = .4f;

    // None for no finish. A picture that must be fetched first appears on the material when it is there.
    static Ref<Material> CreateMaterial(const Ref<MaterialData>& finish, const Ref<Bundle>& assets = nullptr,
                                        const Adjust& adjust = {});

    // Older models and projects tell mirrors and glass by the name of a material or its shader: this gives those their
    // look, and every material a shader that is drawn here. `source`: the finish that it was made from, or none.
    static void AssetMaterialBackward(Material& material, const MaterialData* source);

    // Where nobody chose a finish.
    static const Ref<MaterialData>& White();

    // What the object itself draws.
    static void SetMaterial(SceneObject& object, const Ref<MaterialData>& finish, const Ref<Bundle>& assets = nullptr,
                            const Adjust& adjust = {});
    // The same for a wall's face, on which plain paint has a little sheen.
    static void SetWallMaterial(SceneObject& face, const Ref<MaterialData>& finish, const Adjust& adjust = {});
    // A whole item: one finish for all of it, or one for each material slot of its model. Its shadow on the floor
    // stays.
    static void SetMaterial(SceneObject& object, const Furniture& item, const Ref<Bundle>& assets = nullptr,
                            const Adjust& adjust = {});

    // Of the shadow's texture and of its object.
    static std::string GetShadowName(const FurnitureVariationInfo& variation);

    // One of the pictures that the catalog's frames hold.
    static bool IsPrint(const MaterialData& finish);
    // For `adjust`: fits a picture to a surface of another shape. It covers all of it, undistorted, and loses as much
    // on both sides.
    static void ScaleMaterialByObject(Material& material, const MaterialData& picture, Vec2 surface);
    static void AdjustLightness(Material& material, float factor);
    // Of the texture, else the finish's own colour; none when nobody chose one.
    static std::optional<Color> GetAverageColor(const Ref<MaterialData>& finish);

    // Fetches one of the user's own pictures into the cache, then calls `done`. Filled by the backend's client.
    static inline auto& FetchPicture =
        *new Hook<void(std::string path, std::function<void()> done)>("MaterialUtils::FetchPicture");
};

}  // namespace app
