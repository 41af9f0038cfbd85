#include "app/editor/PlanOfRooms.h"
#include "app/editor/RunningHome.h"
#include "app/editor/catalog_ui/FurnitureAdding.h"
#include "app/editor/furnishing/Tidiness.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/walls/WallSideController.h"
#include "app/shell/AppScreen.h"
#include "document/catalog/FurnitureCatalog.h"

namespace app {
namespace {

// All of the catalog that can be put into an empty room of 4 m x 4 m.
std::vector<Ref<FurnitureInfo>> Items() {
    auto items = FurnitureCatalog::GetFurniture({}, false);
    std::erase_if(items, [](const auto& item) {
        return item->IsModuleFurniture() || item->IsPlinthOrCeilingMolding() || item->IsCurtains() || item->IsWall() ||
               item->IsDraft() || std::max(item->width, item->depth) > 3.6f || item->height > 3;
    });
    return items;
}

Ref<FurnitureVariationInfo> First(const FurnitureInfo& item) {
    const VariationFilters anyStyle;
    const auto variations = item.GetVariations(&anyStyle);
    return variations.empty() ? item.DefaultVariation() : variations[0];
}

WallSideController& NorthernFace(const Room& room) {
    for (const auto& side : AbstractController::For<AbstractRoomController>(&room)->WallSides())
        if (auto* face = AbstractController::For<WallSideController>(side.Get()); face->Normal().z > .9f) return *face;
    throw std::logic_error("no such face");
}

// All of a small thing, of a large one the middle.
bool IsSeen(const DraggableFurnitureController& shown) {
    const auto corners = shown.GetBoxVertices();
    std::vector<Vec3> points{(corners[0] + corners[7]) / 2.f};
    if (glm::distance(corners[0], corners[7]) < 1.2f) points.insert(points.end(), corners.begin(), corners.end());
    return shown.Visible() && std::ranges::all_of(points, [](Vec3 point) {
               const Vec3 pixels = Camera::Main()->WorldToScreen(point);
               return pixels.z > 0 && Rect{0, 0, Camera::ScreenSize().x, Camera::ScreenSize().y}.Contains(Vec2(pixels));
           });
}

}  // namespace

TEST(EveryItem, AddedThreeTimesByItsButtonStandsFreeAndInSight) {
    RunningHome home;
    home.Open(PlanOfRooms());
    const Level& level = home.FirstLevel();
    HistoryManager& history = ProjectController::Instance()->History();
    int refusals = 0, count = 0;
    const Subscription refused = ProjectHelper::NoFreePlace.Subscribe([&](const Furniture&) { refusals++; });
    for (const char* view : {"the plan", "3D", "a wall"}) {
        if (view == std::string("a wall")) ShowPlan(&NorthernFace(*level.Rooms()[0]).Plain());
        else App::CurrentScreen()->SetCurrentView(view == std::string("3D") ? "PanoramaView" : "Plan2DView");
        for (int i = 0; i < 20; i++) Frame::Run(.2f);
        for (const auto& item : Items()) {
            refusals = 0;
            for (int i = 0; i < 3 && refusals == 0; i++) {
                FurnitureAdding::EmulateFurnitureAdd(Camera::ScreenSize() / 2.f, First(*item), true);
                for (int k = 0; k < 8; k++) Frame::Run(.1f);
                home.Load();
            }
            if (refusals == 0) {
                count++;
                EXPECT_EQ(Tidiness::Since({}, level), "") << item->id << " in " << view;
                // A door or window is there on both faces of its wall.
                const auto seen = std::ranges::count_if(LevelFurniture::FindAll(level), [&](const auto& each) {
                    const auto* shown = AbstractController::For<DraggableFurnitureController>(each.Get());
                    return CatalogItemOf(*each) == item.Get() && shown && IsSeen(*shown);
                });
                // Half of the room is in sight in 3D: a third sofa may have to go beside the camera.
                EXPECT_GE(seen, view == std::string("3D") && item->width > 1.2f ? 2 : 3) << item->id << " in " << view;
            }
            while (history.CanUndo()) history.Undo();
            Frame::Run();
        }
    }
    EXPECT_GT(count, 3 * 200);
}

}  // namespace app
