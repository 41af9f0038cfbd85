/*
 * Turns a room order into a project and opens it in the editor. BuildRoom shows the wait popup
 * around LoadFurnitureLayout, which calls Build once navigation has ended. Build takes a ready
 * design as it is, or reads a shape and works on that project in place: size, camera, finishes,
 * fittings, openings, street view. The order of these steps matters, since openings are replaced
 * before they are fitted and finishes are looked up by the room type set earlier. A null project
 * stands for failure, which LoadFurnitureLayout reports.
 */
#include "app/editor/session/RoomBuilder.h"

#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/scene/CameraHelper.h"
#include "app/editor/session/NewRoom.h"
#include "app/editor/walls/StreetView.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/shell/Screens.h"
#include "app/state/EditorHelper.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/BigLoadingImage.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/core/Distance.h"
#include "document/core/ErrorHelper.h"
#include "document/core/VectorUtils.h"
#include "document/model/FloorOutline.h"
#include "document/model/ModelSettings.h"
#include "document/storage/MyProjectsStorage.h"
#include "document/storage/ProjectStorage.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace app {

namespace {

constexpr float kSame = 1e-4f;
constexpr float kSmallRoom = 10;  // square metres

const FurnitureInfo* KindOf(const Furniture& item) { return item.Info() ? item.Info()->item.Get() : nullptr; }

// A path takes precedence over corners, and fewer than three corners make no room. A packaged
// project must have a level, because Build goes straight to the first one. Unless it is furnished,
// its stored camera is dropped, so that ApplyCameraChanges starts from none, and with inches in
// use the wall depths of the first level are rounded to them.
Ref<Project> ReadShape(const RoomOrder& order) {
    if (order.shapeProjectPath.empty())
        return order.shape.size() < 3 ? nullptr
                                      : NewRoom::WithShape(RoomBuilderStorage::GetRoomTypeInfo(order.roomType),
                                                           order.shape, ModelSettings::DefaultCeilingHeight());
    const auto text = Resources::Read(order.shapeProjectPath);
    const Ref<Project> project = text ? ProjectStorage::OpenProjectFromXml(*text, order.shapeProjectPath) : nullptr;
    if (!project || project->building->Levels().Count() == 0) return nullptr;
    project->directoryPath.clear();
    if (order.isFurnished) return project;
    project->initialCameraPosition = nullptr;
    if (GuiUtils::UseInches())
        for (Wall* wall : project->building->Levels()[0]->Walls())
            wall->SetDepth(float(Distance::RoundInches(wall->Depth())));
    return project;
}

// ---- Size ----

// Doors keep their width; whatever else is in the face grows with it.
void StretchOpenings(const WallSide& side, float ratio) {
    // An opening's X is counted from the wall's middle, so it is multiplied by the same ratio as
    // the wall. At a ratio of 1.5 a window 1.2 wide at .8 becomes 1.8 wide at 1.2; a door there
    // moves to 1.2 as well but keeps its width.
    for (Opening* opening : side.Openings()) {
        opening->SetPosition({opening->Position().X * ratio, opening->Position().Y});
        const FurnitureInfo* kind = KindOf(*opening);
        const float width = std::abs(opening->Scale().x * opening->Width());
        if ((kind && kind->IsDoor()) || width <= 0) continue;
        const float target = kind && kind->IsArch() ? std::max(ratio * width, 1.f) : ratio * width;
        opening->SetScale(opening->Scale() * Vec3(target / width, 1, 1));
    }
}

// Scales around the plan's origin: walls, outline and lamps are multiplied by the same factors, so
// they keep their places relative to one another. The openings of a wall get their ratio from its
// length before and after, which for a slanted wall is neither of the two factors alone.
void CorrectRoomBySize(const Level& level, Room& room, Vec2 scale) {
    for (const auto& wall : level.GetBoundingWalls(room)) {
        const float before = wall->Length();
        wall->SetStartEnd(wall->Start() * scale, wall->End() * scale);
        for (const auto& side : {wall->Front(), wall->Back()}) StretchOpenings(*side, wall->Length() / before);
    }
    std::vector<Vec2> outline = room.Shape();
    for (Vec2& corner : outline) corner *= scale;
    for (Furniture* lamp : room.Ceiling()->Furniture()) lamp->SetPosition(Vec2(lamp->Position()) * scale);
    room.Ceiling()->SetShape(outline);
    room.Floor()->SetShape(outline);
}

// Between the walls' inner faces.
Vec2 InnerSize(const Level& level, const Room& room) {
    return Vec2(VectorUtils::GetPolygonSize(room.GetSimilarShape(level.GetBoundingWalls(room), true)));
}

void ApplyRoomSize(const Level& level, Room& room, const RoomOrder& order) {
    const float area = room.GetArea(level.GetBoundingWalls(room));
    if (area <= 0) return;
    // Above the upper bound the room shrinks to it, below the lower one it grows, otherwise its
    // area stays. 40 with an upper bound of 30 gives 30; 20 with bounds of 25 and 30 gives 25. An
    // upper bound of 0 is passed over.
    const float target = order.areaTo > 0 && order.areaTo < area ? order.areaTo : std::max(order.areaFrom, area);
    // The area grows with the square of the sides, hence the root. A room of 5 by 4 that must have
    // 30 is stretched by 1.22 to 6.12 by 4.9 and rounded to 6 by 5. Rounding comes last, so the
    // area may miss the target a little.
    Vec2 size = InnerSize(level, room) * std::sqrt(target / area);
    for (const int axis : {0, 1})
        size[axis] = std::max(
            GuiUtils::UseInches() ? float(Distance::RoundInches(size[axis])) : std::nearbyint(size[axis]), 1.f);
    // The walls keep their thickness, and slanted ones change what it takes away: it comes out exact in a few rounds.
    for (int round = 0; round < 4; round++) {
        // Walls are placed by their middle lines, but the wanted size is that between their faces,
        // so the difference is added to the outline. With 5 inside, 5.2 between the middles and 6
        // wanted, the factor is 6.2 / 5.2, and walls .2 thick leave 6.
        const Vec2 missing = size - InnerSize(level, room), outline(room.Size());
        if (glm::length(missing) < kSame) return;
        CorrectRoomBySize(level, room, (outline + missing) / outline);
    }
}

// A small room is seen whole only through a wide lens.
void ApplyCameraChanges(Project& project, const Room& room) {
    const float area = VectorUtils::GetPolygonArea(room.Shape());
    // The allowance keeps a room of exactly 10 on the small side in spite of rounding errors.
    if (area > kSmallRoom + kSame) return;
    const Vec2 size(room.Size());
    const auto camera = project.initialCameraPosition = Make<CameraPosition>();
    camera->fieldOfView = CameraHelper::GetHorizontalFOV(
        CameraHelper::GetMaxFieldOfView(std::max(size.x, size.y), room.Height(), area), Main::MainCamera().Aspect());
    camera->personHeight = room.Height() / 2;
}

// ---- Finishes and fittings ----

Ref<MaterialData> CreateMaterial(const ModelSettings::MaterialPath& path) {
    // A path the catalog doesn't know falls back to the default wall and ceiling finish, for
    // floors too.
    const auto found = MaterialCatalog::FindMaterial(path);
    return found ? found : MaterialCatalog::FindMaterial(ModelSettings::DefaultWallAndCeilingMaterialData());
}

void Paint(const Wall& wall, const Ref<MaterialData>& finish) {
    for (WallSide* side : wall.Sides())
        if (side) side->SetMaterial(Clone(finish));
}

void SetDefaultRoomMaterials(const Level& level) {
    for (const Room* room : level.Rooms()) {
        const RoomTypeInfo& type = RoomBuilderStorage::GetRoomTypeInfo(room->RoomType());
        room->Floor()->SetMaterial(CreateMaterial(type.floorMaterial));
        room->Ceiling()->SetMaterial(CreateMaterial(type.ceilingMaterial));
        // Another room may be built behind a wall.
        const auto behind = CreateMaterial(RoomBuilderStorage::DefaultRoomTypeInfo().wallMaterial);
        for (const Wall* wall : level.Walls()) Paint(*wall, behind);
        for (const auto& face : level.GetAllWalls(room)) face->SetMaterial(CreateMaterial(type.wallMaterial));
    }
}

// The catalog's id of what takes an item's place. None: it stays. Empty: it goes.
using Replacement = std::optional<std::string>;

// The new item is in `list` then, and is the answer. What the catalog lacks replaces nothing.
template <class T>
Ref<T> Replace(DomainCollection<T>& list, const Ref<T>& old, const Replacement& id) {
    if (!id) return nullptr;
    const auto item = id->empty() ? nullptr : FurnitureCatalog::GetFurnitureById(*id);
    const auto variations = item ? item->GetVariations() : FurnitureCatalog::Variations();
    const Ref<T> made = variations.empty() ? nullptr : variations[0]->CreateFurniture().template As<T>();
    // The three cases part here. A found item is swapped in, an empty id just removes the old one,
    // and an id that yields no furniture of type T leaves the list as it was.
    if (made || id->empty()) list.Remove(old);
    if (made) list.Add(made);
    return made;
}

void ReplaceLightingAndOpenings(const Level& level, const Replacement& lighting, const Replacement& window,
                                const Replacement& door) {
    const auto all = [](const auto&) { return true; };
    for (const auto& side : level.GetAllWalls())
        for (const Ref<Opening>& old : side->Openings().FindAll(all)) {
            const FurnitureInfo* kind = KindOf(*old);
            // An opening that is neither window nor door, or has no catalog info, gets the empty
            // id and is removed, even where doors are told to stay.
            const bool isWindow = kind && kind->IsWindow(), isDoor = kind && kind->IsDoor();
            const auto made = Replace(side->Openings(), old, isWindow ? window : isDoor ? door : "");
            if (made && isWindow) made->SetPosition({old->Position().X, 1.5f});
        }
    for (const Room* room : level.Rooms())
        for (const Ref<Furniture>& old : room->Ceiling()->Furniture().FindAll(all))
            if (const auto made = Replace(room->Ceiling()->Furniture(), old, lighting)) {
                made->SetPosition(old->Position());
                Project::CalculateCeilingLight(*made);
            }
}

// Changes three kinds of room and leaves the others as they are. An absent id and an empty one
// differ: a home cinema passes {} for doors, which stay, and an empty string for windows, which
// go.
void FitOut(const Level& level, const std::string& type) {
    if (type == RoomTypes::Garage)
        ReplaceLightingAndOpenings(level, "1007", ModelSettings::DefaultGarageWindowId,
                                   ModelSettings::DefaultGarageDoorId);
    if (type == RoomTypes::HomeCinema) ReplaceLightingAndOpenings(level, "1007", "", {});
    if (type != RoomTypes::Outdoor) return;
    ReplaceLightingAndOpenings(level, "", "", "1497-97x210_doors");
    // The wall with the door is that of the house.
    for (const Wall* wall : level.Walls())
        if (wall->Front()->Openings().Count() + wall->Back()->Openings().Count() > 0)
            return Paint(*wall, CreateMaterial({"Textures/wall/bricks", "defaultOutdoorWall"}));
}

// Doors and windows of another kind of room may be wider than what this shape has between its corners. They are made
// narrower, and left out where hardly anything would be left.
void FitOpenings(const Level& level, const Room& room) {
    constexpr float kMargin = .02f, kLeast = .4f;  // metres
    // Example: in a wall whose inner corners lie 1.4 either side of its middle and the outer ones
    // 1.6, the nearer ones count, and the margin leaves -1.38 to 1.38. A window of 3 is scaled by
    // .92 to 2.76 and centred; a door of .9 at 1.2 moves to .93.
    const RoomShape loop = level.GetRoomShape(room);
    const size_t count = loop.shape.size();
    const std::vector<float> depths = DepthsOf(loop.walls);
    for (size_t i = 0; i < count; i++) {
        // A hole lies between the corners of both faces. Counted from the wall's middle towards its end.
        const Wall& wall = *loop.walls[i];
        float low = -INFINITY, high = INFINITY;
        for (const size_t corner : {i, (i + 1) % count})
            for (const bool inside : {true, false}) {
                const Vec2 point = VectorUtils::GetShapePoint(loop.shape, depths, int(corner), inside);
                const float along = glm::dot(point - wall.Center(), wall.Vector());
                along < 0 ? low = std::max(low, along) : high = std::min(high, along);
            }
        low += kMargin, high -= kMargin;
        for (const auto& side : {wall.Front(), wall.Back()})
            for (const Ref<Opening>& opening : side->Openings().FindAll([](const auto&) { return true; })) {
                if (high - low < kLeast) {
                    side->Openings().Remove(opening);
                    continue;
                }
                const float width = std::abs(opening->Scale().x) * opening->Width(),
                            fitting = std::min(width, high - low);
                if (fitting < width) opening->SetScale(opening->Scale() * Vec3(fitting / width, 1, 1));
                // On the front face X runs against the wall's direction: .5 there lies at -.5
                // along the wall. Multiplying by the sign again after the clamp turns the place
                // back into the face's own X.
                const float sign = side == wall.Front() ? -1.f : 1.f;
                const float place = std::clamp(opening->Position().X * sign, low + fitting / 2, high - fitting / 2);
                opening->SetPosition({place * sign, opening->Position().Y});
            }
    }
}

void SetDefaultStreetView(const Level& level) {
    const auto views = MaterialCatalog::GetMaterials("Textures/streetview");
    if (views.empty()) return;
    const auto preferred = std::ranges::find_if(
        views, [](const auto& view) { return Contains(view->Id(), ModelSettings::DefaultStreetViewMaterial); });
    // A view is given just to faces that have none and hold an opening IsGeneralView accepts. This
    // has to follow FitOpenings, which may remove openings.
    for (const auto& side : level.GetAllWalls())
        if (!side->View() && !side->Openings().FindAll(StreetView::IsGeneralView).empty())
            side->SetView(Clone(preferred == views.end() ? views[0] : *preferred));
}

}  // namespace

Ref<Project> RoomBuilder::Build(const RoomOrder& order) {
    const RoomTypeInfo& type = RoomBuilderStorage::GetRoomTypeInfo(order.roomType);
    const Ref<Project> project = order.furnitureProject ? order.furnitureProject : ReadShape(order);
    if (!project) return nullptr;
    // Done ahead of the return below, so a ready design gets a new title as well.
    project->title = MyProjectsStorage::Instance().GetAvailableProjectTitle(type.Title());
    if (order.furnitureProject) return project;

    Level& level = *project->building->Levels()[0];
    project->roomType = type.type;
    project->styles = order.styles;
    // A shape is that of any kind of room; the catalog goes by the kind.
    if (level.Rooms().Count() == 1 && type.type != RoomTypes::FloorPlan) level.Rooms()[0]->SetRoomType(type.type);
    if (order.isFurnished) return project;

    project->initialViewName = "Plan2DView";
    if (level.Rooms().Count() > 0) {
        ApplyRoomSize(level, *level.Rooms()[0], order);
        ApplyCameraChanges(*project, *level.Rooms()[0]);
    }
    if (order.picture) level.SetBlueprint(order.picture);
    for (const Level* each : project->building->Levels()) SetDefaultRoomMaterials(*each), FitOut(*each, type.type);
    for (const Room* room : level.Rooms()) FitOpenings(level, *room);
    SetDefaultStreetView(level);
    for (const auto& side : level.GetAllWalls()) {
        if (side->Plinth()) side->TogglePlinth(false);
        if (side->CeilingMolding()) side->ToggleMolding(false);
    }
    return project;
}

void RoomBuilder::BuildRoom(RoomOrder order, bool visitRoomMode) {
    PleaseWaitPopup::Show("RoomBuilder", LoadFurnitureLayout(std::move(order), visitRoomMode));
}

// The order is taken by value because the coroutine goes on after its caller has returned; a
// reference could dangle.
Routine RoomBuilder::LoadFurnitureLayout(RoomOrder order, bool visitRoomMode) {
    co_await NextFrame();
    while (App::IsNavigating()) co_await NextFrame();
    const Ref<Project> project = Build(order);
    if (!project) {
        // No editor opens on this way, so the loading image has to be taken away here.
        BigLoadingImage::Hide();
        ErrorHelper::LogError("The room shape " + order.shapeProjectPath + " can't be opened");
        NotificationBox::Show("Error opening project. Please contact support.", true);
        co_return;
    }
    Screens::OpenInEditor(project, Screens::WayBack::Present,
                          {{"isNewProject", std::string("true")},
                           {"isFromBlueprint", std::string(order.picture ? "true" : "false")},
                           {"isNewOnlineProject", std::string(order.furnitureProject ? "true" : "false")},
                           {"visitRoomMode", std::string(visitRoomMode ? "True" : "False")}});
}

}  // namespace app
