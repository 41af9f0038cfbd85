#include "app/editor/catalog_ui/FurnitureAdding.h"

#include <map>

#include "app/editor/catalog_ui/DownloadDialogController.h"
#include "app/editor/furniture/CarrierSearch.h"
#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/PlaceSearch.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/furniture/RowSearch.h"
#include "app/editor/furniture/SeatSearch.h"
#include "app/editor/furniture_edit/AnimationHelper.h"
#include "app/editor/input/HitTest.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/styles/ModularFurnitureController.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/server/account/UserProfile.h"
#include "app/ui/AppHooks.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PopupsManager.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/catalog/RecentFurnitureController.h"
#include "document/catalog/SpecialVariations.h"
#include "document/core/Settings.h"
#include "document/core/VectorUtils.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

// The finger will say where the item goes.
bool isTakenByHand = false;
// While an item comes from the catalog; whether it has found no free place.
bool isAdding = false, isFull = false;

// A moment later, when the drag with which an item comes in is over.
void Notify(const char* key, bool isError = false, const char* name = "") {
    RunAsync(
        [=] {
            if (!EditorHelper::IsLoaded()) return;
            if (!isError) NotificationBox::Tell(I18n::Translate(key, {I18n::Translate(name)}));
            else if (!NotificationBox::IsShown()) NotificationBox::Show(I18n::Translate(key), true);
        },
        .2f);
}

// False for a wall that would divide the room where its plan isn't seen.
bool PrepareWall(Wall& wall) {
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    if (EditorHelper::Is3D() && room && WallController::IsFullHeight(wall, room->GetRoom())) {
        Notify("#AddWallsIn2DMessage");
        return false;
    }
    const bool hasPlinths = EditingContext::EditingRoomPlinths(), hasMoldings = EditingContext::EditingRoomMoldings();
    for (WallSide* side : wall.Sides()) {
        if (side && !hasPlinths) side->TogglePlinth(false);
        if (side && !hasMoldings) side->ToggleMolding(false);
    }
    return true;
}

// Doors, windows and walls belong to the editing of rooms; furniture doesn't.
void ChooseMode(const FurnitureVariationInfo& variation) {
    if (!EditorHelper::Is2D()) return;
    if (variation.item->IsOpening() || variation.item->IsWall()) EditorHelper::SetEditRoomMode(true);
    else if (variation.UIPrice() > 0) EditorHelper::SetEditRoomMode(false);
}

// The finger takes it away from the free place that it was given.
void PrepareForDrag(Furniture& placed, const FurnitureInfo& kind) {
    const LevelController* level = BaseEditorView::ViewLevel();
    // Who looks at a wall has it before that already.
    if (!level || !Camera::Main() || EditorHelper::IsWall2D()) return;
    if (kind.IsFloorFurniture() && !kind.IsWallFurniture()) {
        // It comes from where the person stands, unless a plan seen from afar has been pushed beyond the ground.
        const Vec2 below = level->Floor()->ProjectTo2D(Camera::Main()->Owner().Position());
        if (VectorUtils::PolygonContainsPoint(level->GetLevel().Floor()->Shape(), below)) placed.SetPosition(below);
    } else if (EditorHelper::IsFloor2D() && !kind.IsCurtains()) {
        // In the plan it keeps its height, which mustn't be that of a gap on some other wall.
        const AbstractPlain* surface = LevelFurniture::FindSurface(placed, level->GetLevel());
        if (const auto* face = AbstractController::For<WallSideController>(surface))
            placed.SetPosition(ProjectHelper::StartOnWall(placed, *face, {placed.Position().X, 0}));
    }
}

// A floor lamp, a palm or a laundry basket has no back, but stands in the way in the middle of a room, and a television
// without a table. Stairs leave the more room before their foot.
bool BelongsToWall(const FurnitureInfo& kind) {
    const auto isInWay = [](const std::string& tag) {
        return tag == "FloorLamp" || tag == "StandPlant" || tag == "Basket" || tag == "Tv" || tag == "Stairs";
    };
    return kind.SupportsAutoRotate() || std::ranges::any_of(kind.Tags(), isInWay);
}

// A bed or a wardrobe stands with its back to a wall, if there is room, and a nightstand beside the bed.
bool PutAgainstWall(Furniture& placed, const FurnitureInfo& kind) {
    const LevelController* level = BaseEditorView::ViewLevel();
    if (!level || !BelongsToWall(kind) || EditorHelper::IsWall2D()) return false;
    const AbstractPlain* surface = LevelFurniture::FindSurface(placed, level->GetLevel());
    const ItemPlacement now{AbstractController::For<BasePlainController>(surface), placed.Position(),
                            placed.PlaneOffset(), placed.Rotation()};
    if (!now.IsOnFloor() || !now.plain->ParentRoom()) return false;
    const PlaceSearch search(placed, *now.plain->ParentRoom(), &placed);
    auto place = search.BesideBed(now);
    if (!place) place = search.AgainstWall(now, now.point);
    if (!place) return false;
    placed.SetPosition(place->point), placed.SetRotation(place->rotation);
    return true;
}

// A lamp for tables comes onto one, a cushion onto the sofa, a chair to its table. Among all rooms it stays in the
// selected one, and rather beside a selected thing like it.
bool PutToFurniture(const Furniture& placed) {
    auto* shown = ProjectHelper::GetFurnitureController(placed);
    const AbstractRoomController* room = EditingContext::EditingRoom();
    if (!shown || !room) return false;
    const auto find = [&](const AbstractRoomController& in) {
        const auto place = CarrierSearch::Find(*shown, in);
        return place ? place : SeatSearch::Find(placed, in);
    };
    const AbstractRoomController* meant = room->IsLevel() ? ProjectHelper::RoomMeantFor(*shown->Info()) : nullptr;
    auto place = find(meant ? *meant : *room);
    if (!place && meant && EditorHelper::Selection()->ControllerForAdding()->Domain().As<Furniture>())
        place = find(*room);
    if (place) shown->PutAt(*place);
    return place.has_value();
}

// The end of a face at which another one stands across before it.
bool EndsInCorner(const WallSideController& face, Vec3 end, const AbstractRoomController& room) {
    return std::ranges::any_of(room.WallSides(), [&](const Ref<WallSide>& side) {
        const auto* other = AbstractController::For<WallSideController>(side.Get());
        return other && std::abs(other->Plane().DistanceTo(end)) < .02f &&
               glm::dot(other->Normal(), face.Right()) > .99f &&
               std::abs(other->ProjectTo2D(end).X) < side->Length() / 2 + .02f;
    });
}

// A corner cabinet goes into the free corner that is nearest to the others, if possible in sight.
bool PutIntoCorner(const Furniture& placed, const FurnitureInfo& kind) {
    constexpr float kNear = 1, kFar = 100;  // metres
    auto* shown = ProjectHelper::GetFurnitureController(placed);
    const AbstractRoomController* room = EditingContext::EditingRoom();
    if (!shown || !room || !kind.IsSwappableFurniture() || !kind.IsCorner()) return false;
    std::vector<const DraggableFurnitureController*> others;
    for (const auto& each : ProjectHelper::FindAllFurniture(room))
        if (const FurnitureInfo* other = CatalogItemOf(*each);
            other && other->IsSwappableFurniture() && each != &placed)
            if (const auto* cabinet = ProjectHelper::GetFurnitureController(*each)) others.push_back(cabinet);
    const bool isFirst = others.empty();
    if (isFirst) others.push_back(shown);
    const PlaceSearch search(placed, *room, &placed);
    const ItemPlacement now = shown->DomainPlacement();
    const float reach = FurnitureDimensions::SizeOf(placed).x / 2;
    std::optional<ItemPlacement> best;
    std::tuple<bool, bool, float> least;
    std::multimap<float, ItemPlacement> taken;
    for (const auto& side : room->WallSides()) {
        auto* face = AbstractController::For<WallSideController>(side.Get());
        if (!face || face->IsExternalWallSide() || !face->Visible()) continue;
        const float end = face->Extent().right;
        const ItemPlacement place{face, {end - reach, now.point.Y}, now.offset, now.rotation};
        if (!EndsInCorner(*face, face->ProjectTo3D({end, 0}), *room) ||
            !RowSearch::IsClearInCorner(placed, place, *room))
            continue;
        const auto isThere = [&](const std::optional<ItemPlacement>& free) {
            return free && Point::Distance(free->point, place.point) < .001f;
        };
        // A low one may stand a little before a window.
        const bool isClear = isThere(search.Beside(place));
        const bool isFree = search.IsFree(place);
        // In 3D the camera turns to it, rather to the end of the row than elsewhere.
        const bool canTurn = EditorHelper::Is3D() && face->ParentRoom() == now.plain->ParentRoom();
        const bool isSeen = search.IsInSight(place) || (canTurn && RowSearch::IsInRow(placed, place, *room));
        if (!(isSeen || (canTurn && isFree)) ||
            (isFree && !isClear && !(kind.IsBaseCabinet() && isThere(search.InWall(place)))))
            continue;
        const Vec3 there = face->ProjectTo3D(place.point);
        // None is near in the next room, right behind its wall.
        const auto distance = [&](const DraggableFurnitureController* other) {
            const Vec3 way = other->GetBoxCenter() - there;
            if (other->ParentPlain()->ParentRoom() != face->ParentRoom()) return INFINITY;
            // A wall cabinet belongs to those on the wall, and above the corner one below.
            const bool isMeant = other->Info()->IsWallCabinet() == kind.IsWallCabinet() || other->Info()->IsCorner();
            return glm::length(Vec2(way.x, way.z)) + (isMeant ? 0 : kFar);
        };
        // Those above the first one need a corner without a window.
        const float away = distance(std::ranges::min(others, {}, distance));
        if (away == INFINITY) continue;
        const std::tuple rank{!isSeen, isFirst && !isClear, away};
        if (!isFree) taken.emplace(away, place);
        else if (!best || rank < least) best = place, least = rank;
    }
    // Rather in the corner where their row begins than in one far from it.
    const bool isInRow = best && RowSearch::IsInRow(placed, *best, *room);
    const auto way = std::ranges::find_if(taken, [&](const auto& each) {
        return (!isInRow || each.first + kNear < std::get<float>(least)) &&
               RowSearch::MakeWayInCorner(*shown, each.second, *room);
    });
    if (way != taken.end()) best = way->second;
    if (best) shown->PutAt(*best);
    return best.has_value();
}

// Cabinets stand side by side, and the first one in a corner.
bool PutIntoRow(const Furniture& placed) {
    auto* shown = ProjectHelper::GetFurnitureController(placed);
    const AbstractRoomController* room = EditingContext::EditingRoom();
    const auto start = shown && room && !EditorHelper::IsWall2D() ? RowSearch::Find(*shown, *room) : std::nullopt;
    if (start) shown->PutAt(*start);
    return start.has_value();
}

// One without a cabinet of its own: on the floor it is of no use.
bool IsHob(const FurnitureInfo& kind) {
    return kind.IsTableTopFurniture() && std::ranges::count(kind.Tags(), "Cooktop") > 0;
}

// What it hangs above: a cooker hood above the hob, a mirror above the washbasin. Among all rooms a mirror may be meant
// for another one, unless it is made for bathrooms.
std::string_view TagBelow(const FurnitureInfo& kind, bool isAmongAllRooms) {
    const auto has = [&](const char* tag) { return std::ranges::count(kind.Tags(), tag) > 0; };
    if (!kind.IsWallFurniture()) return "";
    return has("CookerHood") ? "Cooktop" : has("Mirror") && (has("Bathroom") || !isAmongAllRooms) ? "Washbasin" : "";
}

// Also where the screen or a window ends close beside that.
bool PutAbove(const Furniture& placed, const FurnitureInfo& kind, WallSideController* face, Point place) {
    auto* shown = ProjectHelper::GetFurnitureController(placed);
    const AbstractRoomController* room = EditingContext::EditingRoom();
    if (!shown || !room || !face || TagBelow(kind, false).empty()) return false;
    const ItemPlacement now = shown->DomainPlacement();
    const auto above =
        PlaceSearch(placed, *room, &placed).Beside({face, {place.X, now.point.Y}, now.offset, now.rotation});
    if (above) shown->PutAt(*above);
    return above.has_value();
}

// Cabinets stand in a row: beside those that one sees, or above them.
std::pair<WallSideController*, Point> PlaceInRow(const FurnitureInfo& kind) {
    const AbstractRoomController* room = EditingContext::EditingRoom();
    const std::string_view below = room ? TagBelow(kind, room->IsLevel()) : "";
    const bool isInRow = kind.IsSwappableFurniture() && kind.IsWallFurniture() && !EditorHelper::IsWall2D();
    if (!room || !Camera::Main() || (!isInRow && below.empty())) return {};
    // Those that stand in a corner belong to both of its walls.
    std::vector<const DraggableFurnitureController*> under, above, corners;
    for (const auto& each : ProjectHelper::FindAllFurniture(room)) {
        const FurnitureInfo* other = CatalogItemOf(*each);
        const auto* shown = ProjectHelper::GetFurnitureController(*each);
        if (!other || !shown) continue;
        if (std::ranges::count(other->Tags(), below)) under.push_back(shown);
        if (!below.empty() && TagBelow(*other, false) == below) above.push_back(shown);
        if (other->IsSwappableFurniture() && other->IsCorner()) corners.push_back(shown);
    }
    const auto isLike = [&](const FurnitureInfo& other) { return other.IsWallCabinet() == kind.IsWallCabinet(); };
    const auto likeness = [&](const FurnitureInfo& other) { return isLike(other) ? 2000.f : 1000.f; };
    // A second mirror belongs above the second washbasin, also where the first one hangs beside a window.
    const auto isTaken = [&](const DraggableFurnitureController* lower) {
        return std::ranges::any_of(above, [&](const auto* each) {
            const auto distance = [&](const auto* other) {
                const Vec3 way = other->GetBoxCenter() - each->GetBoxCenter();
                return glm::length(Vec2(way.x, way.z));
            };
            return distance(lower) < 1 && std::ranges::min(under, {}, distance) == lower;
        });
    };
    const Rect screen{0, 0, Camera::ScreenSize().x, Camera::ScreenSize().y};
    const auto isSeen = [&](Vec3 point) {
        const Vec3 pixels = Camera::Main()->WorldToScreen(point);
        return pixels.z > 0 && screen.Contains(Vec2(pixels));
    };
    // In 3D a row may end out of sight, and the hob with it: there the camera turns to the hood.
    const bool canTurn = EditorHelper::Is3D() && !room->IsLevel() && !below.empty();
    std::pair<WallSideController*, Point> best;
    float most = 0;
    for (const auto& side : room->WallSides()) {
        auto* face = AbstractController::For<WallSideController>(side.Get());
        if (!face || face->IsExternalWallSide() || !(face->IsFront() || face->IsBack()) || !face->Visible()) continue;
        const auto consider = [&](float weight, Point point) {
            if (!isSeen(face->ProjectTo3D(point))) weight = canTurn ? weight / 100 : 0;
            if (weight > most) most = weight, best = {face, {point.X, 0}};
        };
        // In a corner, that is the wall behind it.
        for (const auto* each : under)
            if (const Point point = face->ProjectTo2D(each->GetBoxCenter());
                std::abs(face->Plane().DistanceTo(each->GetBoxCenter())) < .6f &&
                std::abs(point.X) < side->Length() / 2)
                consider((181 - AngleApart(each->DomainPlacement().Heading(), ItemPlacement{face, {}}.Heading())) /
                             (isTaken(each) ? 200 : 1),
                         point);
        if (!below.empty()) continue;
        for (const Furniture* each : side->Furniture())
            if (const FurnitureInfo* other = CatalogItemOf(*each); other && other->IsSwappableFurniture())
                consider(likeness(*other) + float(side->Furniture().Count()) / 100, each->Position());
        // The row rather goes on where no window ends it.
        for (const auto* corner : corners)
            if (const Vec3 middle = corner->GetBoxCenter(); std::abs(face->Plane().DistanceTo(middle)) < .6f)
                if (const Point point = face->ProjectTo2D(middle); std::abs(point.X) < side->Length() / 2)
                    consider(likeness(*corner->Info()) + (isLike(*corner->Info()) && side->Openings().Count() == 0),
                             point);
    }
    return best;
}

Routine RunAddAnimation(WeakRef<ProjectController> session, TouchInfo touch, Ref<AbstractController> controller,
                        bool byAddClick) {
    const auto isOpen = [session] { return session && session.Get() == ProjectController::Instance(); };
    co_await EndOfFrame();
    if (!isOpen()) co_return;
    if (!controller || controller->IsDisposed()) {
        session->History().CheckAndLogLastTransaction(false);
        co_return;
    }
    // A quick hand has let go already. What comes by a button has its place; only a wall joins others as it is let go.
    const bool isPutDown = byAddClick || GestureSystem::TouchCount() == 0;
    if (byAddClick && !controller->Domain().As<Wall>()) session->input->KeepAdded();
    else session->input->DragAdded(touch, isPutDown);
    if (controller) controller->UpdateMarkers();
    StartRoutine(*session, AnimationHelper::ShowAdded(session->selection->ActiveController().As<AbstractController>()));
    co_await NextFrame();
    if (!isOpen()) co_return;
    if (isPutDown) session->input->EndAdding(touch);
    // On a phone most of a room is out of sight, and what is in sight may be full.
    const auto* item = dynamic_cast<DraggableFurnitureController*>(controller.Get());
    if (BaseEditorView* view = BaseEditorView::Current(); view && item && byAddClick) view->BringIntoSight(*item);
    // The item's menu may have opened after the catalog closed. Whoever adds by the button mostly adds more.
    if (byAddClick && !PopupsManager::IsAnyActive()) AppHooks::ShowEditorToolbars(true);
    co_await DownloadDialogController::ProcessDownloading(&Canvas::ToolbarLayer().Owner(), "",
                                                          SceneObjectFactory::AllLoadingAssetObjectsCount,
                                                          [isOpen] { return !isOpen(); });
}

// In a full room it may have found no better place.
bool StandsBeforeDoor(const Furniture& placed) {
    const auto* shown = ProjectHelper::GetFurnitureController(placed);
    const ItemPlacement place = shown ? shown->DomainPlacement() : ItemPlacement();
    if (!place.IsOnFloor() || !place.plain->ParentRoom() || RoomObstacles::IsRug(placed)) return false;
    FurnitureArea area = RoomObstacles::AreaAt(placed, place);
    area.size *= .99f;  // it may touch the leaf
    area.spacing = {};
    // A table in the middle of a small room may stand close to a doorway.
    const FurnitureInfo* kind = CatalogItemOf(placed);
    const int doorways = kind && BelongsToWall(*kind) ? RoomObstacles::Doorways : 0;
    const auto ways = RoomObstacles::In(*place.plain->ParentRoom(), RoomObstacles::Leaves | doorways);
    return std::ranges::any_of(ways, [&](const auto& way) { return way.IntersectsWith(area); });
}

// Among all rooms the finger says whose windows are meant.
Routine HangWhereLetGo(WeakRef<ProjectController> session, Ref<FurnitureVariationInfo> curtains, Vec2 pixels) {
    for (; GestureSystem::TouchCount() > 0; co_await NextFrame()) pixels = GestureSystem::PointerPosition();
    if (session && session.Get() == ProjectController::Instance())
        FurnitureAdding::EmulateFurnitureAdd(pixels, curtains, false);
}

}  // namespace

void FurnitureAdding::EmulateFurnitureAdd(Vec2 pixels, const Ref<FurnitureVariationInfo>& variation, bool byAddClick) {
    ProjectController* session = ProjectController::Instance();
    if (!session || !variation) return;
    AbstractRoomController* room = nullptr;
    if (variation->item->IsCurtains() && !byAddClick && BaseEditorView::ViewRoom() == BaseEditorView::ViewLevel()) {
        if (GestureSystem::TouchCount() > 0) {
            StartRoutine(*session, HangWhereLetGo(session, variation, pixels));
            return;
        }
        room = RoomSearch::GetRoomByController(HitTest::At(pixels, {.atOnce = true}).controller.Get());
    }
    HistoryManager& history = session->History();
    history.OpenTransaction(false, true);
    isTakenByHand = !byAddClick;
    const auto furniture = AddFurniture(variation, room);
    isTakenByHand = false;
    if (!furniture) {
        history.CommitTransaction();
        if (variation->item->IsCurtains()) Notify("#AddWindowsFirstMessage");
        return;
    }
    ChooseMode(*variation);
    // They hang where the windows are: there is nothing to drag.
    if (variation->item->IsCurtains()) {
        history.CommitTransaction();
        // The plan doesn't show them.
        if (EditorHelper::IsFloor2D()) Notify("#AddedTo", false, "Windows");
        return session->selection->Set(furniture);
    }
    if (const auto* shown = ProjectHelper::GetFurnitureController(*furniture); shown && byAddClick)
        pixels = Camera::Main()->WorldToScreen(shown->GetBoxCenter());
    const TouchInfo touch{.position = pixels, .tapCount = 0, .phase = TouchInfo::Phase::Moved};
    session->input->BeginAdding(furniture, touch);
    if (const auto controller = session->selection->ActiveController().As<AbstractController>()) {
        StartRoutine(RoutineHost(), RunAddAnimation(session, touch, controller, byAddClick));
        return;
    }
    history.CommitTransaction();
    ErrorHelper::LogError("activeController is null after selection set, id: " + variation->UniqueId());
}

Ref<Furniture> FurnitureAdding::AddFurniture(const Ref<FurnitureVariationInfo>& variation,
                                             AbstractRoomController* room) {
    ProjectController* session = ProjectController::Instance();
    const auto created = session ? CreateFurniture(variation) : nullptr;
    if (!created) return nullptr;
    if (const auto wall = created.As<Wall>(); wall && !PrepareWall(*wall)) return nullptr;
    if (variation->UIPrice() > 0) {
        Settings::AddedFurnitureCount.Set(Settings::AddedFurnitureCount() + 1);
        session->info.addedFurnitureCount++;
        UserProfile::Current().AddSkills(SkillValues::SkillPerFurniture, true);
        PricedItemAdded.Raise(*variation);
    }
    session->History().OpenTransaction();
    isAdding = true, isFull = false;
    const auto [face, start] = isTakenByHand ? std::pair<WallSideController*, Point>() : PlaceInRow(*variation->item);
    if (face && face->ParentRoom())
        ProjectHelper::TakeHeightInRow(*created, ProjectHelper::FindAllFurniture(face->ParentRoom()));
    const auto placed = face || room ? ProjectHelper::AddFurniture(created, room ? room : EditingContext::EditingRoom(),
                                                                   face ? face : EditingContext::EditingWallSide(),
                                                                   EditingContext::EditingLevel(), start, true, false)
                                     : ProjectHelper::AddFurniture(created, isTakenByHand);
    isAdding = false;
    if (placed && isTakenByHand) PrepareForDrag(*placed, *variation->item);
    else if (placed && !PutAbove(*placed, *variation->item, face, start) && !PutIntoCorner(*placed, *variation->item) &&
             !PutIntoRow(*placed) && !PutToFurniture(*placed) &&
             ((!PutAgainstWall(*placed, *variation->item) && isFull) || IsHob(*variation->item) ||
              StandsBeforeDoor(*placed)))
        Notify("#NoFreePlace", true);
    session->History().CommitTransaction();
    RecentFurnitureController::AddFurniture(variation);
    return placed;
}

Ref<Furniture> FurnitureAdding::CreateFurniture(const Ref<FurnitureVariationInfo>& variation) {
    const auto styled = ModularFurnitureController::ProcessCreatedVariationInfo(variation);
    if (auto* picture = dynamic_cast<IProcessImage*>(styled.Get())) picture->AddImageToProject();
    const auto furniture = styled->CreateFurniture();
    if (const AbstractRoomController* room = EditingContext::EditingRoom())
        ProjectHelper::TakeHeightInRow(*furniture, ProjectHelper::FindAllFurniture(room));
    return furniture;
}

void FurnitureAdding::TellOfTrouble() {
    static auto* listening = new std::array<Subscription, 2>();
    *listening = {ProjectHelper::NoFreePlace.Subscribe([](Furniture&) {
                      if (isAdding) isFull = true;
                      else Notify("#NoFreePlace", true);
                  }),
                  SceneObjectFactory::ModelFailed.Subscribe([](const Furniture&) { Notify("#ModelNotLoaded", true); })};
}

}  // namespace app
