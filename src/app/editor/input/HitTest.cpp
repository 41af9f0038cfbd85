#include "app/editor/input/HitTest.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/input/InputController.h"
#include "app/editor/scene/FloorController.h"
#include "app/editor/scene/SceneTools.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallLengths.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/SelectionManager.h"
#include "app/ui/GuiUtils.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "engine/canvas/EventSystem.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

using Controller = Ref<AbstractController>;

constexpr float kPauseAfterCamera = .3f;  // seconds
constexpr float kAtTheEyes = .1f;         // metres

bool IsOpening(const Controller& controller) { return controller && controller->Domain().As<Opening>(); }
// Anything placed but walls, doors and windows.
bool IsItem(const Controller& controller) {
    return controller && controller->Domain().As<Furniture>() && !IsOpening(controller) &&
           !controller->Domain().As<Wall>();
}
bool IsFloorItem(const Controller& controller) {
    return IsItem(controller) && dynamic_cast<FloorController*>(controller->Parent());
}
// On a table, a wall or the ceiling: in the plan it may lie over what is selected, and a drag means that.
bool StandsHigher(const Controller& controller) {
    return IsItem(controller) &&
           (!IsFloorItem(controller) || controller->Domain().As<Furniture>()->PlaneOffset() > .1f);
}
bool IsRoom(const Controller& controller) { return bool(controller.As<AbstractRoomController>()); }

const FurnitureInfo* CatalogItem(const Controller& controller) {
    const auto furniture = controller ? controller->Domain().As<Furniture>() : nullptr;
    return furniture && furniture->Info() ? furniture->Info()->item.Get() : nullptr;
}
bool IsCurtain(const Controller& controller) {
    return CatalogItem(controller) && CatalogItem(controller)->IsCurtains();
}

Controller Selected() {
    SelectionManager* selection = EditorHelper::Selection();
    const auto active = selection ? selection->ActiveController().As<AbstractController>() : nullptr;
    return active && !active->IsDisposed() ? active : nullptr;
}

// Itself, or what is built into it.
bool IsSelected(const Controller& item) {
    const Controller selected = Selected();
    const auto* part = dynamic_cast<const DraggableFurnitureController*>(selected.Get());
    return item == selected || (part && part->Whole() == item.Get());
}

bool CanTouchItems(bool atOnce) {
    const BaseEditorView* view = BaseEditorView::Current();
    if (InputController::IsJoystickHeld() || EditorHelper::RenderMode()) return false;
    return atOnce || !view || view->StoppedTime() >= kPauseAfterCamera;
}

// A very small item can be touched beside it, too.
bool IsNearSmall(const Controller& item, Vec2 pixels) {
    if (!item) return false;
    const float least = 2 * Device::TapPositionTolerance();
    const Rect bounds = item->GetScreenBounds(false, false);
    if (bounds.width >= least && bounds.height >= least) return false;
    const Vec2 size = glm::max(bounds.Size(), Vec2(least)), corner = bounds.Center() - size * .5f;
    return Rect{corner.x, corner.y, size.x, size.y}.Contains(GuiUtils::InputToGui(pixels));
}

// One taps through a selected curtain. A drag means its window.
bool IsPassedThrough(const Controller& hit, const Controller& selected, bool isDrag) {
    return !isDrag && hit == selected && IsCurtain(hit);
}

// The symbol of a door's swing or a window's sash lies over the floor and what stands there. It counts at its middle,
// and a door's also on the half next to the wall.
bool SkipOpeningPanelHit(const Controller& opening, const RayHit& hit, const Camera& camera) {
    const SceneObject& panel = hit.Object();
    const bool isDoor = CatalogItem(opening) && CatalogItem(opening)->IsDoor();
    if (isDoor && glm::dot(hit.point - panel.Position(), -panel.Forward()) > 0) return false;
    return glm::distance(Vec2(camera.WorldToScreen(hit.point)), Vec2(camera.WorldToScreen(panel.Position()))) >
           Device::FingerSizeInPixels() / 2;
}

bool IsAlongItsWall(const Controller& opening, Vec2 way, const Camera& camera) {
    const Vec3 middle = opening->Owner().Position();
    const Vec2 across = camera.WorldToScreen(middle + opening->Owner().Forward()) - camera.WorldToScreen(middle);
    return std::abs(glm::dot(way, across)) <= std::abs(way.x * across.y - way.y * across.x);
}

// In the plan there is hardly a place beside it, or beside others in its row, where one could take the wall.
bool FillsItsWall(const Controller& opening) {
    auto* face = dynamic_cast<WallSideController*>(opening->Parent());
    if (!face || !EditorHelper::IsFloor2D() || !EditorHelper::EditRoomMode()) return false;
    const OpeningRow row = face->Fragments().Row();
    for (int i = 0; i <= row.Count(); i++)
        if (row.StretchLength(i) > 2 * ModelSettings::DefaultWallThickness()) return false;
    return true;
}

float RayLength(const AbstractRoomController& room, const Camera& camera) {
    if (EditorHelper::Is3D() && camera.Owner().Position().y > room.GetRoom().Height()) return 150;
    const document::Size size = room.Size();
    return 2 * std::max({20.f, room.GetRoom().Height(), size.Width, size.Height});
}

// A box may stand for an item and the air about it: a lamp before a dressing table's mirror is within the table's.
HitTest::Hit SeenWithin(const Controller& item, Vec2 pixels, const std::vector<RayHit>& hits, const Camera& camera) {
    const auto isAround = [&](const RayHit& hit, Vec3 point) {
        return HitTest::Find(hit.Object()) == item.Get() && hit.collider->WorldBounds().SquaredDistance(point) == 0;
    };
    for (const RayHit& seen : Physics::RayCast(camera.ScreenRay(pixels), Physics::kNoEnd, camera.mask,
                                               Physics::Sides::Front, Physics::Shapes::Drawn)) {
        const Controller controller = HitTest::Find(seen.Object());
        if (!controller || seen.distance < kAtTheEyes) continue;
        // A stool below the table, too, but not its rug.
        const bool isOffFloor = StandsHigher(controller) ||
                                (IsItem(controller) && seen.point.y > controller->ParentLevel()->GetAltitude() + .1f);
        const bool isWithin = controller != item && isOffFloor &&
                              std::ranges::any_of(hits, [&](const RayHit& hit) { return isAround(hit, seen.point); });
        return isWithin ? HitTest::Hit{controller, seen.point} : HitTest::Hit{};
    }
    return {};
}

HitTest::Hit FindCandidate(Vec2 pixels, const HitTest::Options& options, const AbstractRoomController& room,
                           const Camera& camera) {
    const bool isDrag = options.isDrag;
    const Controller selected = Selected();
    if (selected)
        for (const PointerHit& hit : EventSystem::HitsAt(pixels))
            for (const SceneObject* part : {hit.object.Get(), hit.object->Parent()})
                if (part && Contains(part->Name(), "MoveMarker")) return {selected, part->Position()};

    // Also at a selected window: the hint may point at it, and a tap there selects it.
    const auto isWallMeant = [&](const Controller& opening) {
        return isDrag && IsOpening(opening) && !IsAlongItsWall(opening, options.way, camera) &&
               (HitTest::AreWallsMeant() || (opening != selected && FillsItsWall(opening)));
    };
    HitTest::Hit found{nullptr, camera.ScreenToWorld({pixels, camera.nearClip})};
    const bool isSelectionPreferred = IsItem(selected);  // also when something stands a little before it
    const auto hits = Physics::RayCast(camera.ScreenRay(pixels), RayLength(room, camera), camera.mask);
    for (size_t i = 0; i < hits.size(); i++) {
        const RayHit& hit = hits[i];
        Controller controller = HitTest::Find(hit.Object());
        // Right before the eyes a box may stand for an item that isn't seen there; a wall is what it shows.
        if (hit.distance < kAtTheEyes && !WallController::FindIn(controller.Get())) controller = nullptr;
        if (isWallMeant(controller)) controller = HitTest::Find(controller->Parent()->Owner());
        if (!controller) continue;
        const auto floor = controller.As<FloorController>();
        if (floor || IsRoom(controller)) {
            if (EditorHelper::Is2D() && controller->ParentLevel() != BaseEditorView::ViewLevel()) continue;
            if (found.controller) break;
        }
        if (floor && floor->ParentRoom()->IsLevel()) {  // the ground outside means nothing
            found.point = hit.point;
            break;
        }
        const bool isPanel = IsOpening(controller) && hit.Object().Name() == "openingPanel";
        if (isPanel && SkipOpeningPanelHit(controller, hit, camera)) continue;
        if (IsPassedThrough(controller, selected, isDrag)) continue;
        const bool isSelection = controller == selected && !(CatalogItem(selected) && CatalogItem(selected)->IsGap());
        if (!found.controller || isSelection) found = {controller, hit.point};
        if (isSelection) break;
        if (isPanel) continue;  // a selected item below it wins
        // A slow press means what it touches.
        const bool isAbove = isDrag && !options.atOnce && EditorHelper::IsFloor2D() && StandsHigher(controller);
        if (!isSelectionPreferred || i + 1 == hits.size() || (!isAbove && hits[i + 1].distance - hit.distance >= .1f))
            break;
    }

    if (EditorHelper::Is3D() && IsItem(found.controller) && !(isDrag && found.controller == selected))
        if (const HitTest::Hit inside = SeenWithin(found.controller, pixels, hits, camera); inside.controller)
            found = inside;

    const bool isItemInFront =
        IsItem(found.controller) && found.controller->Domain().As<Furniture>()->PlaneOffset() != 0;
    const bool isDoorInWall = IsOpening(found.controller) && selected && selected->Domain().As<Wall>();
    if (found.controller != selected && !isItemInFront && !isDoorInWall && !isWallMeant(selected) &&
        IsNearSmall(selected, pixels))
        return {selected, camera.ScreenToWorld({pixels, camera.nearClip})};
    return found;
}

// A wall is taken a little beside it, too, and at its corners. Where several meet, the selected one comes first.
Controller WallUnder(Vec2 pixels, const LevelController& level, bool isAnyRoom) {
    const auto isHit = [&](AbstractController* shown) {
        auto* inPlan = dynamic_cast<IWallInPlan*>(shown);
        const WallController* wall = inPlan && shown->ParentLevel() == &level ? WallController::FindIn(shown) : nullptr;
        if (!wall) return false;
        const auto isInTheOpen = [&] { return wall->IsSeparateWall() && wall->IsExteriorWall(); };
        return (isAnyRoom || wall->InActiveRoom() || isInTheOpen()) && inPlan->Hit(pixels);
    };
    if (const Controller selected = Selected(); isHit(selected.Get())) return selected;
    for (const Wall* wall : level.GetLevel().Walls())
        if (auto* shown = dynamic_cast<AbstractController*>(AbstractController::For<IWallInPlan>(wall)); isHit(shown))
            return shown;
    return nullptr;
}

// In the plan what was hit may stand for its room.
Controller InPlan(Controller target, Vec2 pixels, const HitTest::Options& options, AbstractRoomController& viewed) {
    LevelController& level = *BaseEditorView::ViewLevel();
    const Controller room = RoomSearch::GetRoomByController(target.Get());
    const bool isElsewhere = !viewed.IsLevel() && options.onlyViewedRoom && target && room != &viewed;
    if (isElsewhere) target = room;
    else if (viewed.IsLevel() && EditorHelper::EditRoomModeMixed() && !HitTest::IsRoomEditingItem(target.Get()) &&
             level.Rooms().Count() > 0 && !IsItem(target) && !WallController::FindIn(target.Get()))
        target = room;

    if (!EditorHelper::EditRoomMode()) {
        const auto* wall = WallController::FindIn(target.Get());
        return IsOpening(target) || (wall && wall->IsFullHeight()) ? room : target;
    }
    if (EditorHelper::DrawWallsMode()) {
        // A drag draws a wall. Who taps before the first one wants to begin there.
        if (options.isDrag || level.GetLevel().Walls().IsEmpty()) return &viewed;
        EditorHelper::SetDrawWallsMode(false);
    }
    if (!target || target == &level || isElsewhere ||
        (HitTest::IsRoomEditingItem(target.Get()) && !IsOpening(target))) {
        if (const Controller wall = WallUnder(pixels, level, viewed.IsLevel())) return wall;
    }
    const auto only = target.As<AbstractRoomController>();
    return only && !only->IsLevel() && level.Rooms().Count() <= 1 ? Controller(only->Floor()) : target;
}

// Also what the catalog offers on its own, where it is built in: the plan holds the cabinet, not its oven.
bool IsModule(const Controller& controller) {
    if (const FurnitureInfo* item = CatalogItem(controller); item && item->IsModuleFurniture()) return true;
    const auto* part = dynamic_cast<const DraggableFurnitureController*>(controller.Get());
    const auto whole = part && part->Whole() ? part->Whole()->Domain().As<Furniture>() : nullptr;
    return whole && !whole.As<Opening>() && whole->Info() && !whole->Info()->moduleInfo->IsEmpty();
}

}  // namespace

HitTest::Hit HitTest::At(Vec2 pixels, Options options) {
    AbstractRoomController* viewed = BaseEditorView::ViewRoom();
    const Camera* camera = Camera::Main();
    if (!viewed || !camera) return {};
    Hit hit{nullptr, camera->ScreenToWorld({pixels, camera->nearClip})};
    if (EditorHelper::IsMeasuringMode()) return hit;  // every finger moves the plan under the target
    const Hit touched = FindCandidate(pixels, options, *viewed, *camera);
    if (CanTouchItems(options.atOnce)) hit = touched;
    else if ((IsItem(touched.controller) || IsOpening(touched.controller)) && IsSelected(touched.controller))
        return hit;  // the camera moves on, and not the wall behind it

    // The picture under the plan is meant only by a tap that means nothing else.
    if (hit.controller && hit.controller->Domain().As<Blueprint>()) {
        const bool mayBeMeant = !options.isDrag && !EditorHelper::DrawWallsMode();
        const Controller other = InPlan(nullptr, pixels, options, *viewed);
        if (other || !mayBeMeant) hit.controller = other;
        return hit;
    }

    // Only what is selected is dragged: on other furniture, a finger means the wall beside it, or the plan.
    if (options.onlyViewedRoom && EditorHelper::EditRoomMode() && IsItem(hit.controller) &&
        !IsRoomEditingDragger(hit.controller.Get()) && !IsSelected(hit.controller))
        hit.controller = nullptr;

    const auto* wall = dynamic_cast<WallController*>(hit.controller.Get());
    if (EditorHelper::IsFloor2D() && !IsFloorItem(hit.controller)) {
        hit.controller = InPlan(hit.controller, pixels, options, *viewed);
        // A wall lower than its room is an item like others.
        wall = WallController::FindIn(hit.controller.Get());
        if (wall && !wall->IsFullHeight()) hit.controller = const_cast<WallController*>(wall);
    } else if (wall && !wall->IsEditable()) {
        hit.controller = viewed;
    }
    return hit;
}

AbstractController* HitTest::Find(SceneObject& part, bool includeInvisible, bool includeModules) {
    for (SceneObject* object = &part; object; object = object->Parent()) {
        const Controller controller = dynamic_cast<AbstractController*>(GetDomainController(*object));
        if (!controller || (!includeModules && IsModule(controller)) || controller->Domain().As<Plinth>()) continue;
        const auto* face = dynamic_cast<WallSideController*>(controller.Get());
        const auto* wall = face ? face->ParentWall() : nullptr;
        const bool isHiddenOutside = wall && wall->GetWall().IsHidden() && wall->IsWallInExteriorContour();
        return includeInvisible || controller->IsShown() || isHiddenOutside ? controller.Get() : nullptr;
    }
    return nullptr;
}

bool HitTest::IsRoomEditingItem(AbstractController* controller) {
    if (const auto* wall = WallController::FindIn(controller)) return wall->IsFullHeight();
    return dynamic_cast<FloorController*>(controller) || IsOpening(controller) ||
           (IsRoom(controller) && controller->GetDrag());
}

bool HitTest::IsRoomEditingDragger(AbstractController* controller) {
    return controller && !controller->IsDisposed() && controller->GetDrag() &&
           (IsRoomEditingItem(controller) || IsCurtain(controller));
}

}  // namespace app
