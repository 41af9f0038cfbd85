#pragma once

#include <vector>

#include "engine/scene/Texture.h"

namespace document {
class Room;
}

namespace app {

using namespace engine;

class AbstractRoomController;
class LevelController;

// The pictures that one takes to a builder: of the viewed level, or of one of its rooms. Each is taken within the call,
// from any view, and leaves the editor as it was. There is none where there is nothing to show or nothing can be drawn.
//
// What is shown fits 1920 x 1080 pixels; a border comes on top, and grows where doors or measures need more.
class ScreenshotController {
public:
    // ---- In colour. Those of the level leave it selected ----
    // Walls, doors, windows and floors, without a border.
    static Ref<Texture> GetFloorPlan2DScreenshot();
    static Ref<Texture> GetFloorPlan2DScreenshotWithFurniture();
    static Ref<Texture> GetRoom2DScreenshotWithFurniture(const AbstractRoomController& room);
    // From just above the walls, in perspective.
    static Ref<Texture> GetFloorPlan3DScreenshot();

    // ---- In black and white; the architectural ones with measures ----
    static Ref<Texture> GetRealEstateScreenshot();
    static Ref<Texture> GetRealEstateScreenshot(const AbstractRoomController& room);
    static Ref<Texture> GetArchitecturalScreenshot();
    static Ref<Texture> GetArchitecturalScreenshot(const AbstractRoomController& room);
    // Whatever the user's unit is.
    static Ref<Texture> GetArchitecturalScreenshotFeets();
    static Ref<Texture> GetArchitecturalScreenshotMeters();

    // ---- From below, so left and right have changed places ----
    static Ref<Texture> GetCeilingScreenshot();
    static Ref<Texture> GetCeilingScreenshot(const document::Room& room);

    // ---- From the front, all at one scale ----
    // First all walls in one strip, which can be wider than a picture that is drawn; then each straight run of them.
    // `hideFurniture` leaves only doors, windows, switches, outlets, sconces and plain shapes.
    static std::vector<Ref<Texture>> GetAllWallsScreenshot(const document::Room& room, bool hideFurniture);
    static int GetAllWallsScreenshotsCount(const AbstractRoomController& room);

    // ---- What they show: metres in the plan, and pixels for a metre ----
    // Around its rooms; without any, around its walls.
    static Rect GetLevelBounds(const LevelController& level);
    static Rect GetRoomBounds(const AbstractRoomController& room);
    // The level's bounds, a square for one straight wall, empty for nothing.
    static Rect ProcessBoundsForEmptyProject(const LevelController* level);
    static float GetScale(Vec2 size);
};

}  // namespace app
