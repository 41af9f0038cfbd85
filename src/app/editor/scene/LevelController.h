#pragma once

#include "app/editor/scene/AbstractRoomController.h"

namespace app {

// Shows a storey: its walls, its rooms, the picture under its plan, and the ground that spans all of it. Drawing,
// dragging and joining walls is the work of the plan's tools (editor/plan2d), which use it from outside.
class LevelController : public AbstractRoomController {
public:
    Level& GetLevel() const { return Domain<Level>(); }
    CollectionController& Walls() const { return *walls_; }
    CollectionController& Rooms() const { return *rooms_; }
    AbstractController* Blueprint() const { return blueprint_.Get(); }
    // Which walls bound which rooms.
    LevelPlan& Plan() const { return *plan_; }

    // The lowest is 0.
    int LevelIndex() const;
    // The height of its floor in the world, metres.
    float GetAltitude() const;
    // The user's name for it, else its place in the building. A name that says the same isn't kept, so that it follows
    // when levels change places.
    std::string Title() const;
    void SetTitle(const std::string& title);
    // False, and the person is told, when the doors and windows of its walls are higher.
    bool AllowsHeight(float metres) const;
    bool SetHeight(float metres);
    // The same for who types it.
    bool TypeHeight(float metres);

    // Walls have enclosed a room on a level that had none, or made several of the only one.
    static inline auto &FirstRoomAdded = *new Event<LevelController&>(),
                       &OnlyRoomJoined = *new Event<LevelController&>();
    // The plan's markers are made anew in the next frame, however often it is asked until then.
    void UpdateRoomMarkersLater();

    // The wall that is being dragged is a new one.
    bool drawNewWall = false;

    bool IsLevel() const override { return true; }
    const RoomTypeInfo& Info() const override { return RoomBuilderStorage::GetRoomTypeInfo(RoomTypes::FloorPlan); }
    std::string RoomName() const override { return Info().Title(); }
    void SetRoomName(const std::string& name) override;
    std::vector<Ref<WallSide>> WallSides() const override { return GetLevel().GetAllWalls(); }
    std::vector<Ref<Wall>> GetBoundingWalls() const override { return {}; }
    std::vector<Vec2> Shape() const override { return GetLevel().Shape(); }
    // What a picture has to show: the corners of the walls, however small the home is; without any, all that there is.
    std::vector<Vec2> PicturedShape() const;
    document::Size Size() const override { return GetRoom().Size(); }
    // Of all its rooms.
    float GetArea() const override;

    void DomainUpdate() override;
    void Dispose() override;

protected:
    void Build(AbstractController* parent) override;

private:
    void UpdateAltitude();
    void UpdateBlueprint();
    void SelectionChanged(const SelectionChange& change) const;

    std::unique_ptr<LevelPlan> plan_;
    std::unique_ptr<CollectionController> walls_, rooms_;
    Ref<AbstractController> blueprint_;
    std::vector<Subscription> changes_;
    Subscription pictureChanges_;
    bool areRoomMarkersDue_ = false;
};

}  // namespace app
