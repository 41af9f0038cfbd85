#pragma once

#include "app/editor/scene/AbstractController.h"

namespace app {

// What is meant by a touch in the editor. Not simply what lies in front: a small selected item is easier to hit, one
// taps through a selected curtain, a tap on the plan means a room, a wall or an item as its mode asks for.
class HitTest {
public:
    struct Options {
        bool isDrag = false;
        // A drag right after the camera came to rest moves the camera on; a tap or a slow press
        // needn't wait, and means what it touches.
        bool atOnce = false;
        bool onlyViewedRoom = false;  // in the plan
        Vec2 way{0};                  // the drag's first pixels
    };
    struct Hit {
        Ref<AbstractController> controller;  // none: nothing is meant
        Vec3 point{0};                       // in the world
    };
    static Hit At(Vec2 pixels, Options options);

    // The controller that a part of the scene belongs to, or none. A cabinet's modules stand for the cabinet, a plinth
    // for its wall.
    static AbstractController* Find(SceneObject& part, bool includeInvisible = false, bool includeModules = false);

    // Floors, walls, doors and windows of the plan: they move only while rooms are edited.
    static bool IsRoomEditingItem(AbstractController* controller);
    static bool IsRoomEditingDragger(AbstractController* controller);

    // A hint of the first steps asks for a wall to be dragged: one may take it at a door or window, too, and drag these
    // themselves along their wall.
    static inline auto& AreWallsMeant = *new Hook<bool()>("HitTest::AreWallsMeant");
};

}  // namespace app
