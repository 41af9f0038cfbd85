/*
 * Works out what the menu of a controller stands beside, and at which angle. MenuTargetOf() tries
 * the cases in order: a wall in the plan, a surface that fills the view, a floor seen from above,
 * then any other item. Screen bounds come in pixels and are divided by the DPI scale, so that
 * targets are in interface units.
 */
#include "app/editor/context_menu/MenuTarget.h"

#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallLengths.h"
#include "app/editor/walls/WallPlinthController.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "app/ui/GuiUtils.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

using Target = ContextMenu::Target;

Rect InUnits(const Rect& pixels) {
    // With a scale of 2, 200 by 80 pixels at (100, 40) become 100 by 40 units at (50, 20).
    const float scale = Device::DpiScale();
    return {pixels.x / scale, pixels.y / scale, pixels.width / scale, pixels.height / scale};
}

Rect Enclosing(const std::vector<Vec3>& points) {
    return points.empty() ? Rect() : InUnits(SceneObjectFactory::GetScreenBounds(points[0], points));
}

// A room stands for its floor. Null for other controllers, and for a room without a floor.
FloorController* FloorOf(AbstractController& controller) {
    const auto* room = dynamic_cast<AbstractRoomController*>(&controller);
    return room ? room->Floor() : dynamic_cast<FloorController*>(&controller);
}

// The corner that was tapped, or the wall. Of an oblique wall only its middle: its rectangle is mostly empty.
Target OfWallInPlan(const WallController& shown, const IWallInPlan& inPlan) {
    const Wall& wall = shown.GetWall();
    const float altitude = shown.ParentLevel()->GetAltitude();
    const auto around = [&](std::initializer_list<Vec2> places, float reach) {
        std::vector<Vec3> points;
        // Each place adds two opposite corners of a square, so that a single point still has an
        // extent: a reach of 0.2 about (1, 1) gives (0.8, 0.8) and (1.2, 1.2).
        for (const Vec2 place : places)
            for (const float side : {-reach, reach}) points.emplace_back(place.x + side, altitude, place.y + side);
        return Enclosing(points);
    };
    if (inPlan.HeldAt() != ClickZone::Center)
        return {.object = around({inPlan.HeldPoint()}, wall.Depth()), .angle = Device::IsLandscape() ? 0.f : 90.f};

    // Measures how far the wall is from the nearest axis: 135 degrees leave 45, which is oblique;
    // 175 leave 85, so 5 to the axis, which is not.
    const float slant = std::fmod(std::abs(VectorUtils::GetAngle(wall.Vector(), Vec2(1, 0))), 90.f);
    const bool isOblique = std::min(slant, 90 - slant) > 10;
    const WallSideController& front = *shown.Front();
    const Vec3 beside = front.Center3() - front.Normal() * wall.Depth();
    return {.object = isOblique ? around({Vec2(beside.x, beside.z)}, wall.Depth())
                                : around({wall.Start(), wall.End()}, wall.Depth() / 2),
            .angle = VectorUtils::GetAngle(wall.Normal(), Vec3(1, 0, 0)),
            .isClose = true};
}

Target AtScreenEdge() {
    const Vec2 screen = GuiUtils::ScreenSize();
    const Vec2 touch = GuiUtils::InputToGui(EditorHelper::Selection()->lastTouchPosition) / Device::DpiScale();
    // A point without size at the nearer edge: with a height of 800, a touch at 500 gives 800 and
    // one at 300 gives 0.
    if (Device::IsLandscape()) return {.object = {touch.x, touch.y > screen.y / 2 ? screen.y : 0, 0, 0}, .angle = 90};
    return {.object = {touch.x > screen.x / 2 ? screen.x : 0, touch.y, 0, 0}, .angle = 0};
}

Target OfItem(AbstractController& item) {
    const Rect all = InUnits(item.GetScreenBounds());
    Target target{.object = InUnits(item.GetScreenBounds(false, false)), .angle = Device::IsLandscape() ? 90.f : 0.f};
    const bool isOpeningInPlan = dynamic_cast<OpeningFurnitureController*>(&item) && EditorHelper::IsFloor2D();
    const bool isFurniture = dynamic_cast<DraggableFurnitureController*>(&item);
    if (isOpeningInPlan || (isFurniture && ContextToolbarPositioning::NeedsBar(all))) {
        target.object = InUnits(item.GetScreenBounds(true, false));
        // A thin item still gets a target of at least 50 units each way: 20 by 120 becomes 50 by
        // 120.
        target.object.width = std::max(50.f, target.object.width);
        target.object.height = std::max(50.f, target.object.height);
        return target;
    }
    target.ring = all;
    if (item.Owner().LocalEuler() == Vec3(0)) target.ringWithoutMarkers = target.object;
    return target;
}

}  // namespace

bool IsMenuAtScreenEdge(AbstractController& controller) {
    if (FloorOf(controller)) return !EditorHelper::Is2D();
    return dynamic_cast<BasePlainController*>(&controller) || dynamic_cast<WallPlinthController*>(&controller);
}

Target MenuTargetOf(AbstractController& controller) {
    // Asked first, so that a wall in the plan is placed by its own shape even where
    // IsMenuAtScreenEdge() would hold for its controller.
    if (const auto* inPlan = dynamic_cast<IWallInPlan*>(&controller))
        return OfWallInPlan(*WallController::FindIn(&controller), *inPlan);
    if (IsMenuAtScreenEdge(controller)) return AtScreenEdge();
    if (const FloorController* floor = FloorOf(controller))
        return {.object = Enclosing(floor->Shape()), .angle = 90, .isClose = true, .isGround = true};
    return OfItem(controller);
}

}  // namespace app
