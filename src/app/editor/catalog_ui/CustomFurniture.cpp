/*
 * Makes furniture that shows a photo and puts it into the open project. The three Create methods
 * differ in the catalog item they start from and the size they ask for; GetFurniture puts the
 * photo on that item's first variation and scales it. AddFurniture then places the result or swaps
 * it for another item.
 */
#include "app/editor/catalog_ui/CustomFurniture.h"

#include <algorithm>

#include "app/editor/catalog_ui/FurnitureCatalogPopup.h"
#include "app/editor/catalog_ui/FurnitureInfoDialog.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/styles/FurnitureMaterialHelper.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/model/OneStep.h"

namespace app {

namespace {

// In metres.
constexpr float kFrameDepth = .04f, kRugHeight = .01f, kFigureHeight = 1.75f;

// Within a square of 1 x 1.
Vec2 Fitted(float ratio) { return ratio < 1 ? Vec2(ratio, 1) : Vec2(1, 1 / ratio); }

Ref<Furniture> GetFurniture(const std::string& id, const Ref<MaterialData>& photo, Vec3 size) {
    const auto item = FurnitureCatalog::GetFurnitureById(id);
    const auto variations = item ? item->GetVariations() : FurnitureCatalog::Variations();
    // Written as a negation so that NaN fails too. A ratio of 0, below 0 or infinite also ends
    // here, as the product of the sides is then not above 0.
    if (variations.empty() || !(size.x * size.y * size.z > 0)) return nullptr;
    const auto furniture =
        FurnitureMaterialHelper::CreateCustomMaterialVariation(*variations[0], photo, nullptr, nullptr)
            ->CreateFurniture();
    // A flat item has no depth to scale.
    const auto factor = [](float wanted, float own) { return own > 0 ? wanted / own : 1; };
    // Scale is wanted size over catalog size: an item 2 wide that should be .5 gets .25.
    furniture->SetScale({factor(size.x, item->width), factor(size.y, item->height), factor(size.z, item->depth)});
    return furniture;
}

float LongestSide(const Furniture& item) {
    const Vec3 size = FurnitureDimensions::SizeOf(item);
    return std::max({size.x, size.y, size.z});
}

// In its own proportions, but for its thickness.
void MakeAsLongAs(const Furniture& other, Furniture& item) {
    // If the other is 2 long, an item of 1 x .5 x .04 becomes 2 x 1 x .04. The scale is set only
    // after the loop, because LongestSide must measure the unchanged item for each axis.
    const Vec3 size = FurnitureDimensions::SizeOf(item);
    Vec3 scale = item.Scale();
    for (int axis = 0; axis < 3; axis++)
        if (size[axis] > std::min({size.x, size.y, size.z})) scale[axis] *= LongestSide(other) / LongestSide(item);
    item.SetScale(scale);
}

}  // namespace

Ref<Furniture> CustomFurniture::CreatePicture(const std::string& path, float ratio) {
    return GetFurniture("082-200x140", Make<MaterialData>(path, 0, 0), Vec3(Fitted(ratio), kFrameDepth));
}

Ref<Furniture> CustomFurniture::CreateRug(const std::string& path, float ratio) {
    // A rug lies flat, so the photo's height becomes its depth: ratio 2 gives 1 x .01 x .5.
    return GetFurniture("088", Make<MaterialData>(path, 0, 0), {Fitted(ratio).x, kRugHeight, Fitted(ratio).y});
}

Ref<Furniture> CustomFurniture::CreateFigure(const std::string& path, float ratio) {
    const auto photo = Make<MaterialData>(path, 0, 0);
    photo->materialName = "mtl_mesh";
    photo->SetType("mtl_mesh");
    // The factor applies to the depth as well: ratio .5 gives .875 x 1.75 x .07.
    return GetFurniture("1498-cutout-man-1", photo, Vec3(Fitted(ratio), kFrameDepth) * kFigureHeight);
}

Ref<Furniture> CustomFurniture::AddFurniture(const Ref<Furniture>& item, const Ref<Furniture>& toReplace) {
    ProjectController* session = ProjectController::Instance();
    if (!session || !item) return nullptr;
    Ref<Furniture> placed;
    {
        // The block ends the step before the selection changes and the popups close.
        const document::OneStep step(session->History());
        if (toReplace) MakeAsLongAs(*toReplace, *item);
        placed = toReplace ? ProjectHelper::ReplaceFurniture(toReplace, item, nullptr, true)
                           : ProjectHelper::AddFurniture(item);
    }
    if (placed) session->selection->Set(placed);
    // The popups close even when nothing was placed.
    PopupsManager::DisposePopup<FurnitureCatalogPopup>();
    PopupsManager::DisposePopup<FurnitureInfoDialog>();
    return placed;
}

}  // namespace app
