// Adding, replacing and duplicating.
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/scene/BuildingController.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/walls/StreetView.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditStep.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "document/core/ErrorHelper.h"
#include "document/core/PolyLabel.h"
#include "document/core/VectorUtils.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

std::string IdOf(const Furniture* furniture) {
    return furniture && furniture->Info() ? furniture->Info()->UniqueId() : "NULL";
}

bool TakesCurtains(const Opening& opening) {
    const FurnitureInfo* item = CatalogItemOf(opening);
    return item && item->CanAddCurtains() && !item->IsDoorOrArch();
}

// The answer is the curtain of the last window that is seen, else of the first.
Ref<Furniture> HangCurtains(FurnitureVariationInfo& variation, const AbstractRoomController& room) {
    const EditStep step;
    Ref<Furniture> seen;
    for (const auto& side : room.WallSides())
        for (Opening* opening : side->Openings()) {
            if (!TakesCurtains(*opening)) continue;
            opening->SetCurtain(variation.CreateFurniture());
            auto* window = AbstractController::For<OpeningFurnitureController>(opening);
            if (window) window->OnDomainUpdate();  // like any added item, it is shown and can be selected at once
            if (!seen || (window && window->Visible())) seen = opening->Curtain();
        }
    return seen;
}

// A new window is like the others of its room: their curtains, their street.
void AddOpening(const Ref<Opening>& opening, const WallSideController& face, const AbstractRoomController& room) {
    const float height = room.GetRoom().Height();
    if (!CatalogItemOf(*opening)->IsFloorFurniture() && height < opening->Height())
        opening->SetScale({opening->Scale().x, height / opening->Height(), opening->Scale().z});
    if (const float wall = face.Side().Thickness();
        CatalogItemOf(*opening)->IsNiche() && opening->Depth() * opening->Scale().z > wall)
        opening->SetScale({opening->Scale().x, opening->Scale().y, wall / opening->Depth()});
    bool needsView = StreetView::IsGeneralView(*opening) && face.WindowCount() == 0;
    for (const auto& side : room.WallSides()) {
        for (const Opening* other : side->Openings())
            if (!opening->Curtain() && TakesCurtains(*opening) && other->Curtain() && other->Curtain()->Info())
                opening->SetCurtain(other->Curtain()->Info()->CreateFurniture());
        if (!needsView || !side->View()) continue;
        if (side.Get() != &face.Side()) face.Side().SetView(Clone(side->View()));
        needsView = false;
    }
    face.Side().Openings().Add(opening);
}

// The middle of a room with a recess may lie in a wall, or outside.
Vec2 MiddleOf(const AbstractRoomController& room) {
    const Vec2 middle = room.Floor()->ProjectTo2D(room.Floor()->Center3());
    const auto shape = room.Shape();
    if (room.IsLevel() || shape.size() <= 4) return middle;
    for (const Vec2 way : {Vec2(1, 1), Vec2(1, -1), Vec2(-1, -1), Vec2(-1, 1)})
        if (!VectorUtils::PolygonContainsPoint(shape, middle + way * .75f)) return PolyLabel::GetPolyLabel(shape, .05f);
    return middle;
}

bool PlaceOnFloor(Furniture& furniture, const AbstractRoomController& room, const WallSideController* face,
                  Point start) {
    FurnitureArea box = FurnitureArea::Of(*CatalogItemOf(furniture));
    box.position = room.Floor()->ProjectTo3D(Point(MiddleOf(room)) + start);
    box.rotation = face ? face->Angle() : 0;
    const Vec3 first = face ? face->Right() : kForward, second = face ? face->Normal() : kRight;
    const bool isFree = FreePlace::Find(box, {first, -first, second, -second},
                                        RoomObstacles::In(room, RoomObstacles::All), RoomObstacles::Around(room));
    furniture.SetPosition(room.Floor()->ProjectTo2D(box.position));
    furniture.SetRotation(box.rotation);
    return isFree;
}

bool PlaceOnWall(Furniture& furniture, const AbstractRoomController& room, const WallSideController& face,
                 Point start) {
    using Kinds = RoomObstacles::Kinds;
    const FurnitureInfo& item = *CatalogItemOf(furniture);
    start = FreePlace::StartOnWall(furniture, face.Side(), start);
    FurnitureArea box = RoomObstacles::OnWall(furniture, face, start);
    const Vec3 from = box.position;
    std::vector directions{-face.Right(), face.Right()};
    if (!item.IsFloorFurniture() && !item.IsOpening()) directions.insert(directions.end(), {-kUp, kUp});
    auto bounds = RoomObstacles::Around(room);
    for (const FurnitureArea& end : RoomObstacles::EndsOf(face)) bounds.push_back(end);

    // Rather behind a sofa than nowhere.
    const int passes[] = {Kinds::All, Kinds::Openings | Kinds::OnWalls,
                          item.IsOpening() ? Kinds::Openings : Kinds::OnWalls};
    const bool isFree = std::ranges::any_of(
        passes, [&](int kinds) { return FreePlace::Find(box, directions, RoomObstacles::In(room, kinds), bounds); });
    furniture.SetPosition(start + Point(glm::dot(box.position - from, face.Right()), box.position.y - from.y));
    return isFree;
}

// Where an item goes.
struct Destination {
    AbstractRoomController* room;
    WallSideController* face;
    LevelController* level;
    bool isOnWall, isOnCeiling;

    bool IsKnown() const {
        if (!room || !level) ErrorHelper::LogError("room is null in AddFurniture");
        else if (isOnWall && !face) ErrorHelper::LogError("wallSide is null in AddFurniture");
        else return true;
        return false;
    }
    // At the place that it has.
    Ref<Furniture> Receive(const Ref<Furniture>& furniture) const {
        if (isOnCeiling) room->GetRoom().Ceiling()->Furniture().Add(furniture);
        else if (!isOnWall && furniture.As<Wall>()) level->GetLevel().Walls().Add(furniture.As<Wall>());
        else if (!isOnWall) room->GetRoom().Floor()->Furniture().Add(furniture);
        else if (CatalogItemOf(*furniture)->IsCurtains()) return HangCurtains(*furniture->Info(), *room);
        else if (const auto opening = furniture.As<Opening>()) AddOpening(opening, *face, *room);
        else face->Side().Furniture().Add(furniture);
        return furniture;
    }
};

// Under the open sky a sloped ceiling is a roof, and stands on the floor.
bool IsRoof(const FurnitureInfo& item, const AbstractRoomController& room, const LevelController& level) {
    const int levels = EditorHelper::OpenProject()->building->Levels().Count();
    return item.IsSloppedCeiling() && levels > 1 && level.LevelIndex() == levels - 1 && !room.Ceiling()->Visible();
}

// The old item's place, as the start of the search on the surface of the new one.
Point StartFor(const Furniture& old, const Destination& to) {
    const AbstractPlain* surface = LevelFurniture::FindSurface(old, to.level->GetLevel());
    const BasePlainController* from = AbstractController::For<BasePlainController>(surface);
    const Vec3 world = (from ? from : to.room->Floor())->ProjectTo3D(old.Position());
    if (to.isOnCeiling) return to.room->Ceiling()->ProjectTo2D(world);
    if (!to.isOnWall) return to.room->Floor()->ProjectTo2D(world) - Point(MiddleOf(*to.room));
    return from == to.face ? old.Position() : Point(to.face->ProjectTo2D(world).X, 0);
}

}  // namespace

// ---- Adding ----------------------------------------------------------------------------------------------------

Ref<Furniture> ProjectHelper::AddFurniture(const Ref<Furniture>& furniture) {
    const FurnitureInfo* item = furniture ? CatalogItemOf(*furniture) : nullptr;
    if (!item) return nullptr;
    BasePlainController* plain = EditingContext::CurrentPlain();
    auto* face = dynamic_cast<WallSideController*>(plain);
    AbstractRoomController* room = EditingContext::EditingRoom();
    LevelController* level = EditingContext::EditingLevel();

    bool isOnWall = item->IsWallFurniture();
    bool isOnCeiling = (item->IsCeilingFurniture() && (!isOnWall || dynamic_cast<CeilingController*>(plain))) ||
                       item->IsCeilingLamp() || item->IsSloppedCeiling();
    if (room && level && IsRoof(*item, *room, *level)) isOnWall = isOnCeiling = false;
    const Point start =
        room && isOnCeiling ? room->Ceiling()->ProjectTo2D(room->Floor()->ProjectTo3D(MiddleOf(*room))) : Point();

    const auto added = AddFurniture(furniture, room, face ? face : EditingContext::EditingWallSide(), level, start,
                                    isOnWall, isOnCeiling);
    if (!added && !item->IsCurtains()) ErrorHelper::LogError("furniture not added: " + IdOf(furniture.Get()));
    return added;
}

Ref<Furniture> ProjectHelper::AddFurniture(const Ref<Furniture>& furniture, AbstractRoomController* room,
                                           WallSideController* wallSide, LevelController* level, Point start,
                                           bool isWallFurniture, bool isCeilingFurniture) {
    const Destination to{room, wallSide, level, isWallFurniture && !isCeilingFurniture, isCeilingFurniture};
    if (!furniture || !CatalogItemOf(*furniture) || !to.IsKnown()) return nullptr;
    bool isFree = true;
    if (to.isOnCeiling) furniture->SetPosition(start);
    else if (!to.isOnWall) isFree = PlaceOnFloor(*furniture, *room, wallSide, start);
    else if (!CatalogItemOf(*furniture)->IsCurtains()) isFree = PlaceOnWall(*furniture, *room, *wallSide, start);
    const auto added = to.Receive(furniture);
    if (!isFree) NoFreePlace.Raise(*furniture);
    return added;
}

// ---- Replacing -------------------------------------------------------------------------------------------------

Ref<Furniture> ProjectHelper::ReplaceFurniture(Ref<Furniture> old, const Ref<Furniture>& replacement,
                                               WallSideController* wallSide) {
    const FurnitureInfo* is = replacement ? CatalogItemOf(*replacement) : nullptr;
    if (is && ReplaceFurnitureInAssetEditor) {
        ReplaceFurnitureInAssetEditor(replacement->Info());
        if (SelectionManager* selection = EditorHelper::Selection()) selection->Set(replacement);
        return replacement;
    }
    LevelController* level = EditingContext::EditingLevel();
    if (!is || !old || !level) return nullptr;
    const FurnitureInfo* was = CatalogItemOf(*old);
    if (was && (was->id == is->id || (was->IsPrimitive() && is->IsPrimitive()))) replacement->SetScale(old->Scale());
    if (const auto from = old.As<Opening>(), to = replacement.As<Opening>(); from && to) {
        to->SetOpenOutside(from->OpenOutside());
        to->SetView(from->View());
    }

    EditStep step;
    if (was && was->GetFurnitureType() == is->GetFurnitureType()) {
        LevelFurniture::RestorePosition(*replacement, *old);
        return ReplaceFurnitureInProject(old, replacement, level->GetLevel()) ? replacement : nullptr;
    }
    const Destination to{EditingContext::EditingRoom(), wallSide ? wallSide : EditingContext::EditingWallSide(), level,
                         is->IsWallFurniture() && !is->IsCeilingFurniture(), is->IsCeilingFurniture()};
    if (!to.IsKnown()) return nullptr;
    const Point start = StartFor(*old, to);
    ReplaceFurnitureInProject(old, nullptr, level->GetLevel());
    const auto added = AddFurniture(replacement, to.room, to.face, level, start, to.isOnWall, to.isOnCeiling);
    if (!added) step.RollBack();
    return added;
}

bool ProjectHelper::ReplaceFurnitureInProject(Ref<Furniture> old, const Ref<Furniture>& replacement, Level& level) {
    SelectionManager* selection = EditorHelper::Selection();
    const bool wasSelected = selection && old && (selection->Get() == old || selection->GetClicked() == old);
    if (wasSelected) selection->Set(nullptr);
    const bool isReplaced = LevelFurniture::Replace(old, replacement, level);
    if (wasSelected) selection->Set(isReplaced ? replacement : old);
    if (!isReplaced)
        ErrorHelper::LogError(
            Concat("Unable to find furniture ", IdOf(old.Get()), " in room to replace with ", IdOf(replacement.Get())));
    return isReplaced;
}

// ---- Duplicating -----------------------------------------------------------------------------------------------

Ref<Furniture> ProjectHelper::DuplicateFurniture(const Ref<Furniture>& furniture) {
    const LevelController* level = EditingContext::EditingLevel();
    BasePlainController* plain = level ? FindFurnitureContainer(furniture.Get(), *level) : nullptr;
    auto* face = dynamic_cast<WallSideController*>(plain);
    return DuplicateFurniture(furniture, face, face, dynamic_cast<CeilingController*>(plain));
}

Ref<Furniture> ProjectHelper::DuplicateFurniture(const Ref<Furniture>& furniture, WallSideController* wallSide,
                                                 bool isWallFurniture, bool isCeilingFurniture) {
    if (!furniture) return nullptr;
    // It stays in the room of its original, also while the whole level is viewed.
    const auto* original = AbstractController::For<DraggableFurnitureController>(furniture.Get());
    const Destination to{
        original && original->ParentPlain() ? original->ParentPlain()->ParentRoom() : EditingContext::EditingRoom(),
        wallSide, EditingContext::EditingLevel(), isWallFurniture && !isCeilingFurniture, isCeilingFurniture};
    const auto copy = Clone(*furniture);
    const auto beside = [](float length) { return std::max(length * .2f, .15f); };
    copy->SetPosition(furniture->Position() +
                      Point(beside(furniture->Width()), to.isOnWall ? 0 : beside(furniture->Depth())));
    const auto added = to.IsKnown() && (CatalogItemOf(*copy) || !to.isOnWall) ? to.Receive(copy) : nullptr;
    if (!added) ErrorHelper::LogError("furniture not duplicated:" + IdOf(furniture.Get()));
    return added;
}

}  // namespace app
