#include "app/editor/PlanOfRooms.h"
#include "app/editor/RunningHome.h"
#include "app/editor/catalog_ui/FurnitureAdding.h"
#include "app/editor/furnishing/Tidiness.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/views3d/PanoramaView.h"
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

bool IsOnScreen(Vec3 point) {
    const Vec3 pixels = Camera::Main()->WorldToScreen(point);
    return pixels.z > 0 && Rect{0, 0, Camera::ScreenSize().x, Camera::ScreenSize().y}.Contains(Vec2(pixels));
}

// All of a small thing, of a large one the middle.
bool IsSeen(const std::array<Vec3, 8>& corners, Vec3 way = Vec3(0)) {
    const bool isSmall = glm::distance(corners[0], corners[7]) < 1.2f;
    return IsOnScreen((corners[0] + corners[7]) / 2.f + way) &&
           (!isSmall || std::ranges::all_of(corners, [&](Vec3 each) { return IsOnScreen(each + way); }));
}

Box BoxOf(const std::array<Vec3, 8>& corners) {
    Box box;
    for (const Vec3 each : corners) box.Grow(each);
    return box;
}

// Somewhere in the room, turned as it is, it would be seen and stand beside the others, with some space about it.
bool HasPlaceInSight(const std::array<Vec3, 8>& corners, const std::vector<Box>& others) {
    constexpr float kSpare = .15f, kFrom = .1f, kTo = 3.9f;  // from wall to wall
    const Box box = BoxOf(corners);
    const auto isFree = [&](Vec3 way) {
        const Vec3 low = box.min + way - kSpare, high = box.max + way + kSpare;
        return std::ranges::none_of(others, [&](const Box& other) {
            return low.x < other.max.x && high.x > other.min.x && low.z < other.max.z && high.z > other.min.z;
        });
    };
    for (float x = kFrom + kSpare - box.min.x; x <= kTo - kSpare - box.max.x; x += .05f)
        for (float z = kFrom + kSpare - box.min.z; z <= kTo - kSpare - box.max.z; z += .05f)
            if (isFree({x, 0, z}) && IsSeen(corners, {x, 0, z - kSpare}) && IsSeen(corners, {x, 0, z + kSpare}))
                return true;
    return false;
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
        const Vec3 eye = home.Eye().Owner().Position();
        const Quat way = home.Eye().Owner().Rotation();
        const auto* circling = dynamic_cast<PanoramaView*>(BaseEditorView::Current());
        const float angle = circling ? circling->HorizAngle() : 0;
        for (const auto& item : Items()) {
            refusals = 0;
            for (int i = 0; i < 3 && refusals == 0; i++) {
                FurnitureAdding::EmulateFurnitureAdd(Camera::ScreenSize() / 2.f, First(*item), true);
                for (int k = 0; k < 8; k++) Frame::Run(.1f);
                home.Load();
                // The camera turns to what finds room only out of sight.
                if (auto* now = dynamic_cast<PanoramaView*>(BaseEditorView::Current())) {
                    while (now->isAnimationInProgress) Frame::Run(.1f);
                    now->SetHorizAngle(angle), now->SetCamera(eye, way);
                    Frame::Run(.1f);
                }
            }
            if (refusals == 0) {
                count++;
                EXPECT_EQ(Tidiness::Since({}, level), "") << item->id << " in " << view;
                // A door or window is there on both faces of its wall.
                int seen = 0;
                bool isOnWall = false;
                std::vector<std::array<Vec3, 8>> unseen;
                std::vector<Box> boxes;
                for (const auto& each : LevelFurniture::FindAll(level)) {
                    const auto* shown = AbstractController::For<DraggableFurnitureController>(each.Get());
                    if (CatalogItemOf(*each) != item.Get() || !shown) continue;
                    const auto corners = shown->GetBoxVertices();
                    const bool hangs = shown->DomainPlacement().IsOnWall();
                    isOnWall |= hangs;
                    // What stands right before a camera that has moved is hidden until it is selected.
                    if ((shown->Visible() || !hangs) && IsSeen(corners)) seen++, boxes.push_back(BoxOf(corners));
                    else unseen.push_back(corners);
                }
                // Only a third of the floor is in sight in 3D: when that is full, the next one goes beside the camera.
                const bool mayBeFull = view == std::string("3D") && !isOnWall && seen > 0;
                // There only two corners are: the camera turns to the third one.
                const bool isForCorner = item->IsSwappableFurniture() && std::ranges::count(item->Tags(), "Corner") > 0;
                const int wanted = view == std::string("3D") && isForCorner ? 2 : 3;
                EXPECT_TRUE(seen >= wanted ||
                            (mayBeFull && std::ranges::none_of(
                                              unseen, [&](const auto& each) { return HasPlaceInSight(each, boxes); })))
                    << item->id << " in " << view << ": " << seen << " are seen";
            }
            while (history.CanUndo()) history.Undo();
            Frame::Run();
        }
    }
    EXPECT_GT(count, 3 * 200);
}

}  // namespace app
