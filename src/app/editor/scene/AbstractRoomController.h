#pragma once

#include "app/editor/scene/CeilingController.h"
#include "app/editor/scene/FloorController.h"
#include "app/editor/scene/LevelPlan.h"
#include "document/model/RoomTypes.h"

namespace app {

class RoomLight;

// A room, or a whole level, which counts as one: a floor, a ceiling, the faces of the walls around it, and its light.
// Walls are given as the plan's objects; AbstractController::For() finds their controllers.
class AbstractRoomController : public AbstractController {
public:
    AbstractRoomController();
    ~AbstractRoomController() override;

    Room& GetRoom() const { return Domain<Room>(); }
    FloorController* Floor() const { return floor_.Get(); }
    CeilingController* Ceiling() const { return ceiling_.Get(); }
    virtual bool IsLevel() const { return false; }

    virtual const RoomTypeInfo& Info() const = 0;
    // The user's name for it, else that of its type.
    virtual std::string RoomName() const = 0;
    virtual void SetRoomName(const std::string& name) = 0;

    // ---- Its walls ----
    // The faces that look into it: one for each edge of the outline, then those of walls that stand within it.
    virtual std::vector<Ref<WallSide>> WallSides() const = 0;
    // Only the first kind.
    std::vector<Ref<WallSide>> ContourWallSides() const;
    // The walls along the edges of the outline.
    virtual std::vector<Ref<Wall>> GetBoundingWalls() const = 0;
    // It stands within a larger room.
    virtual bool IsInscribedRoom() const { return false; }

    // ---- Sizes, in metres ----
    // The outline along the inner faces of its walls, and along the outer ones.
    virtual std::vector<Vec2> Shape() const { return GetRoom().GetSimilarShape(GetBoundingWalls(), true); }
    std::vector<Vec2> OuterShape() const { return GetRoom().GetSimilarShape(GetBoundingWalls(), false); }
    virtual document::Size Size() const;
    virtual float GetArea() const;
    // Of its walls: with doors and windows, without them, and of one or the other alone.
    float WallWithOpeningArea() const;
    float WallWithoutOpeningArea() const { return WallWithOpeningArea() - OpeningArea(false, false); }
    float WindowArea() const { return OpeningArea(true, false); }
    float DoorArea() const { return OpeningArea(false, true); }
    // All walls around it wear one and the same finish.
    bool WallsMaterialIsEqual() const;

    // ---- Changes, each one step of the history ----
    // With its furniture and with those walls that bound nothing else.
    void Remove();
    // How the plan gives a room another width (axis 0) or length (1), or its floor another height (2), and how it moves
    // and removes a wall, with all that follows for its neighbours. `against`: the room whose typed size is why it
    // can't be, if it is for one. `at`: the face at which its length was typed, if any. Filled by the plan's tools.
    static inline auto& TrySetLength =
        *new Hook<bool(Room& room, int axis, float metres, Ref<Room>& against, const Ref<WallSide>& at)>(
            "AbstractRoomController::TrySetLength");
    // Says so to the user: that room would lose what was typed for it, or `text` if there is none.
    static void TellRefused(const char* text, const Ref<Room>& against);
    static inline auto& TryMoveWall =
        *new Hook<bool(Ref<Wall> wall, Vec2 offset)>("AbstractRoomController::TryMoveWall");
    static inline auto& RemoveWalls =
        *new Hook<void(const std::vector<Ref<Wall>>& walls)>("AbstractRoomController::RemoveWalls");
    // While walls are drawn, a drag on a room or a level draws one. Filled by the plan's tools.
    static inline auto& WallDrawing = *new Hook<Drag*(LevelController& level)>("AbstractRoomController::WallDrawing");
    Drag* GetDrag() const override;

    // Its own light, until the viewed room is settled again: for a camera on its way into it.
    void EnableDefaultLights(bool on);
    // A lamp was moved.
    void UpdateLightPosition();

    void DomainUpdate() override;
    void Dispose() override;
    bool AsksOnlyViewpoint() const override { return true; }
    int RefreshesMarkersWhen() const override { return RoomMarkersChange; }
    // Also switches its light: only the viewed room has one.
    void UpdateMarkers() override;
    // Its outline, in the plan of a level with several rooms.
    void ShowSelection() override;
    void HideSelection() override;

protected:
    void Build(AbstractController* parent) override;
    // The outline or another property of its floor has changed; the plan may still be changing.
    virtual void RoomSizeChanged() {}
    Vec3 GetScreenCenter() const override;
    std::vector<Vec3> GetScreenPoints(bool, bool) const override;

private:
    // That look into it.
    std::vector<BasePlainController*> InnerFaces() const;
    std::vector<BasePlainController*> ShownFaces() const;
    float OpeningArea(bool onlyWindows, bool onlyDoors) const;

    Ref<FloorController> floor_;
    Ref<CeilingController> ceiling_;
    std::unique_ptr<RoomLight> light_;
    Subscription floorChanges_, lampChanges_;
};

}  // namespace app
