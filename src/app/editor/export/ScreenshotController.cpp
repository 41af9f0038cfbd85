/*
 * Turns each request for a picture into an area in metres and a drawing style, and leaves the
 * drawing to PlanPicture, or to WallPictures for views from the front. OfLevel() serves the level
 * in view and OfRoom() one of its rooms. Both give null when their subject isn't on view, and
 * callers have to expect that. The bounds and the scale at the end are public because other
 * pictures are measured by them too.
 */
#include "app/editor/export/ScreenshotController.h"

#include <algorithm>

#include "app/editor/export/PlanPicture.h"
#include "app/editor/export/WallPictures.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/ui/GuiUtils.h"

namespace app {

namespace {

using Style = PlanPicture::Style;

constexpr Vec2 kFrame{1920, 1080};
// Extents below this count as zero, so rounding in the coordinates doesn't turn a straight wall
// into a thin area.
constexpr float kNothing = .0001f;  // metres

// Starts from the first point and not from zero, which would draw the origin into the bounds of a
// plan that lies far from it.
Rect Around(const std::vector<Vec2>& points) {
    if (points.empty()) return {};
    Vec2 low = points[0], high = low;
    for (const Vec2 point : points) low = glm::min(low, point), high = glm::max(high, point);
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Ref<Texture> OfLevel(Style style) {
    const LevelController* level = BaseEditorView::ViewLevel();
    return level ? PlanPicture::Take(*level, ScreenshotController::ProcessBoundsForEmptyProject(level), style)
                 : nullptr;
}

// None on another level.
const AbstractRoomController* OnViewedLevel(const Room& room) {
    const LevelController* level = BaseEditorView::ViewLevel();
    return level ? level->Rooms().Find<AbstractRoomController>(&room) : nullptr;
}

// The room is looked up on the viewed level even when the caller already had a controller, so a
// room of another level gives null.
Ref<Texture> OfRoom(const Room& room, Style style) {
    const AbstractRoomController* shown = OnViewedLevel(room);
    return shown ? PlanPicture::Take(*shown, ScreenshotController::GetRoomBounds(*shown), style) : nullptr;
}

Ref<Texture> MeasuredIn(const Ref<UnitBase>& unit) {
    // Reads the user's unit before it is changed below, and its destructor puts it back after the
    // picture is taken, also when an exception ends the call. It must stay above SetUsedUnit, or
    // it would keep the wrong unit.
    struct UnitKept {
        Ref<UnitBase> unit = GuiUtils::UsedUnit();
        ~UnitKept() { GuiUtils::SetUsedUnit(unit); }
    } const kept;
    GuiUtils::SetUsedUnit(unit);
    return OfLevel(Style::Architectural);
}

}  // namespace

// ---- The pictures ----------------------------------------------------------------------------------------------

Ref<Texture> ScreenshotController::GetFloorPlan2DScreenshot() { return OfLevel(Style::Layout); }
Ref<Texture> ScreenshotController::GetFloorPlan2DScreenshotWithFurniture() { return OfLevel(Style::Color); }
Ref<Texture> ScreenshotController::GetFloorPlan3DScreenshot() { return OfLevel(Style::Perspective); }
Ref<Texture> ScreenshotController::GetRealEstateScreenshot() { return OfLevel(Style::RealEstate); }
Ref<Texture> ScreenshotController::GetArchitecturalScreenshot() { return OfLevel(Style::Architectural); }
Ref<Texture> ScreenshotController::GetArchitecturalScreenshotFeets() { return MeasuredIn(UnitsList::Feets().front()); }
Ref<Texture> ScreenshotController::GetArchitecturalScreenshotMeters() {
    return MeasuredIn(UnitsList::Meters().front());
}
Ref<Texture> ScreenshotController::GetCeilingScreenshot() { return OfLevel(Style::Ceiling); }
Ref<Texture> ScreenshotController::GetCeilingScreenshot(const Room& room) { return OfRoom(room, Style::Ceiling); }

Ref<Texture> ScreenshotController::GetRoom2DScreenshotWithFurniture(const AbstractRoomController& room) {
    return OfRoom(room.GetRoom(), Style::Color);
}

Ref<Texture> ScreenshotController::GetRealEstateScreenshot(const AbstractRoomController& room) {
    return OfRoom(room.GetRoom(), Style::RealEstate);
}

Ref<Texture> ScreenshotController::GetArchitecturalScreenshot(const AbstractRoomController& room) {
    return OfRoom(room.GetRoom(), Style::Architectural);
}

std::vector<Ref<Texture>> ScreenshotController::GetAllWallsScreenshot(const Room& room, bool hideFurniture) {
    const AbstractRoomController* shown = OnViewedLevel(room);
    return shown ? WallPictures(*shown).Take(hideFurniture) : std::vector<Ref<Texture>>();
}

// Doesn't ask whether the room is on the viewed level, unlike the pictures themselves. Four
// straight runs count as 5, with the strip.
int ScreenshotController::GetAllWallsScreenshotsCount(const AbstractRoomController& room) {
    return WallPictures(room).Count();
}

// ---- What they show --------------------------------------------------------------------------------------------

Rect ScreenshotController::GetLevelBounds(const LevelController& level) {
    std::vector<Vec2> points;
    for (const auto* room : level.Rooms().All<AbstractRoomController>())
        std::ranges::copy(room->OuterShape(), std::back_inserter(points));
    // Just the end points enter, so a single wall along an axis gives a rectangle without width or
    // height. ProcessBoundsForEmptyProject deals with that.
    if (points.empty())
        for (const Wall* wall : level.GetLevel().Walls()) points.insert(points.end(), {wall->Start(), wall->End()});
    return Around(points);
}

Rect ScreenshotController::GetRoomBounds(const AbstractRoomController& room) { return Around(room.OuterShape()); }

Rect ScreenshotController::ProcessBoundsForEmptyProject(const LevelController* level) {
    if (!level || level->IsDisposed() || level->Walls().Count() == 0) return {};
    const Rect bounds = GetLevelBounds(*level);
    const float side = std::max(bounds.width, bounds.height);
    // Walls without any length leave nothing to show.
    if (side < kNothing) return {};
    if (std::min(bounds.width, bounds.height) >= kNothing) return bounds;
    // Widens the flat side around the middle. A wall from (0, 0) to (4, 0) has bounds of 4 x 0 and
    // gets the square from (0, -2) to (4, 2). A slanting wall already has two sides and was
    // returned above.
    return {bounds.Center().x - side / 2, bounds.Center().y - side / 2, side, side};
}

// The smaller ratio lets both sides fit. For 8 x 6 metres these are 240 and 180, so 180 pixels a
// metre give 1440 x 1080.
float ScreenshotController::GetScale(Vec2 size) { return std::min(kFrame.x / size.x, kFrame.y / size.y); }

}  // namespace app
