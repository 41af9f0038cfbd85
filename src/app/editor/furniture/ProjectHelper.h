#pragma once

#include <functional>
#include <vector>

#include "document/model/Level.h"

namespace document {
class FurnitureInfo;
class FurnitureVariationInfo;
}  // namespace document

namespace app {

using namespace document;

class AbstractRoomController;
class BasePlainController;
class DraggableFurnitureController;
class LevelController;
class WallSideController;

// The furniture of the open project: adding, replacing, duplicating, finding and counting it. "The edited" room, level
// and face are those of EditingContext. Metres.
class ProjectHelper {
public:
    // ---- Adding. The caller's transaction records it ----
    // Puts a new item where its kind belongs in the edited room, at a free place near the middle that can be seen.
    // Curtains go on every window of the room, and one of them is the answer; among all rooms, on those of the room
    // with the selection, or else on those that have none, if there are any. None when nothing was added. `isHeld`: a
    // finger takes it along at once, so the lengths that were typed beside a door or window there still hold.
    static Ref<Furniture> AddFurniture(const Ref<Furniture>& furniture, bool isHeld = false);
    // `start` is where the search for a free place begins: on the floor the way from the room's middle, on a wall or
    // the ceiling a point of that. A floor item is turned like `wallSide`, if there is one, and stands before it while
    // the plan shows that. Without a free place the item stands at `start`, and NoFreePlace is raised. `onlyThere`: a
    // door or window comes into that very face, or isn't added.
    static Ref<Furniture> AddFurniture(const Ref<Furniture>& furniture, AbstractRoomController* room,
                                       WallSideController* wallSide, LevelController* level, Point start,
                                       bool isWallFurniture, bool isCeilingFurniture, bool onlyThere = false,
                                       bool isHeld = false);
    // Where the person wants a thing while all rooms are viewed: in the selected one, or beside the selected thing if
    // that is like it. None when that says nothing.
    static const AbstractRoomController* RoomMeantFor(const FurnitureInfo& kind);
    // Of its floor, where that way begins. The middle of a room with a recess may lie in a wall, or outside: then a
    // point well within.
    static Vec2 MiddleOf(const AbstractRoomController& room);
    // Where on a face the search for a new item's place begins: a wall cabinet as high as most of them in the room, a
    // light switch as most of the storey.
    static Point StartOnWall(const Furniture& furniture, const WallSideController& face, Point wanted);
    static inline auto& NoFreePlace = *new Event<Furniture&>();
    // At its place in that face. Before it lies the same street as before the other windows of the room.
    static void AddOpening(const Ref<Opening>& opening, WallSideController& face, const AbstractRoomController& room,
                           bool isHeld = false);
    // A window gets curtains like those that the room has already, or none.
    static void HangCurtainsLikeOthers(Opening& opening, const AbstractRoomController& room);

    // ---- Replacing and duplicating ----
    // On the edited level, as one step. An item of the same kind takes the old one's place, with its back to the same
    // wall, and its size if it is the same item or another solid, a cabinet its height; another kind the nearest free
    // one on its own surface. The answer is what now stands in the plan; none when the old one has stayed.
    static Ref<Furniture> ReplaceFurniture(Ref<Furniture> old, const Ref<Furniture>& replacement,
                                           WallSideController* wallSide = nullptr, bool keepsOwnSize = false);
    // Worktops are even: a cabinet becomes as high as most of its kind that have the same height in the catalog.
    static void TakeHeightInRow(Furniture& cabinet, std::vector<Ref<Furniture>> others);
    // It is where the old one stands, and may be larger or smaller: then it still has its back to the same wall, is all
    // in the room, and others of its row make way.
    static void KeepInPlace(Furniture& furniture, const Furniture& old, const Level& level);
    // Only the exchange, which the selection follows; without a replacement it removes. False, logged, when the level
    // doesn't hold the old item.
    static bool ReplaceFurnitureInProject(Ref<Furniture> old, const Ref<Furniture>& replacement, Level& level);
    // While it is set, ReplaceFurniture() hands it the new variation and leaves the plan alone.
    static inline auto& ReplaceFurnitureInAssetEditor = *new std::function<void(Ref<FurnitureVariationInfo>)>();
    // A copy at the nearest free place beside it, on the same surface; of a chair rather at the same table. The
    // caller's transaction records it.
    static Ref<Furniture> DuplicateFurniture(const Ref<Furniture>& furniture);

    // ---- Finding ----
    // Of the ceiling, of the floor, then face by face: its items, each opening and its curtain, plinth and moulding.
    // Each item is listed once. Not among a level's: the lamps of a room that lost a wall, which can't be seen until it
    // is enclosed again.
    static std::vector<Ref<Furniture>> FindAllFurniture(const AbstractRoomController* room);
    static std::vector<Ref<Furniture>> FindAllFurniture(const Level& level);
    // Of the selected item, or of one on the viewed level.
    static DraggableFurnitureController* GetFurnitureController(const Furniture& furniture);
    // Of the selected item, if it was made from this very variation.
    static DraggableFurnitureController* GetFurnitureController(const FurnitureVariationInfo& variation);
    // The floor, ceiling or face that carries it. None for a wall; none, logged, when the level doesn't hold it.
    static BasePlainController* FindFurnitureContainer(const Furniture* furniture, const LevelController& level);

    // ---- Counting: how many items are lacking to a number. See LevelFurniture ----
    static int AvailableFurnitureCount(const Level* level, int limit);
    static int AvailableFurnitureCount(const Level* level, const AbstractRoomController& room, int limit);
    static bool FurnitureLimitReached(const Level* level, int limit) {
        return AvailableFurnitureCount(level, limit) == 0;
    }

    // ---- A new wall, not yet on any level ----
    // Made from the catalog's wall. A thickness of 0 means the session's. Each face gets its own copy of the material.
    static Ref<Wall> CreateWall(Vec2 start, Vec2 end, float height, float thickness, const MaterialData* material,
                                bool plinth, bool molding);
};

}  // namespace app
