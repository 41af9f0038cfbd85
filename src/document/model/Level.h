#pragma once

#include "document/model/Blueprint.h"
#include "document/model/Room.h"

namespace document {

// A closed loop of walls, clockwise. The k-th wall runs along the edge from corner k to the next one; the k-th side is
// its face that looks into the loop.
struct RoomShape {
    std::vector<Vec2> shape;
    std::vector<Ref<WallSide>> wallSides;
    std::vector<Ref<Wall>> walls;
    // The outer loops of groups of walls that stand free within this one, counter-clockwise.
    std::vector<RoomShape> islands;

    // Of the floor between the walls, square metres.
    float Area() const;
};

// A storey: its walls, its rooms, and a floor and ceiling of its own that span all of it.
class Level final : public Room {
public:
    static constexpr float kSize = 150;  // of its own floor, metres

    // With one room that has no outline yet.
    explicit Level(std::optional<float> ceilingHeight = {}, float maxSize = kSize);

    DomainCollection<Room>& Rooms() const { return *rooms_; }
    DomainCollection<Wall>& Walls() const { return *walls_; }
    const Ref<class Blueprint>& Blueprint() const { return blueprint_; }
    void SetBlueprint(Ref<class Blueprint> value) { SetProperty("Blueprint", blueprint_, std::move(value)); }
    // A basement.
    bool IsLowerLevel() const { return isLowerLevel_; }
    void SetIsLowerLevel(bool value) { SetProperty("IsLowerLevel", isLowerLevel_, value); }
    const std::string& LevelName() const { return levelName_; }
    void SetLevelName(std::string value) { SetProperty("LevelName", levelName_, std::move(value)); }

    // The box around rooms, walls and a visible plan picture, at least a few metres wide.
    Outline Shape() const override;
    // The same where that picture isn't shown: in 3D, in pictures of the home.
    Outline ShapeOfHome() const { return BoxAround(false); }
    // Rooms follow, and so do walls that were as high as the storey or would now stick out of it.
    void SetHeight(float value) override;

    // ---- Rooms and the walls around them ----
    // The smallest closed loops of the given walls. Walls may also meet and cross between their ends. A wall that ends
    // freely bounds nothing.
    static std::vector<RoomShape> GetRoomShapes(const std::vector<Ref<Wall>>& walls);
    // The loop with the corners of `outline`, turned to begin at its first; none when there is no such loop.
    static std::optional<RoomShape> GetCurrentRoomShape(const std::vector<RoomShape>& shapes,
                                                        const std::vector<Vec2>& outline);
    // The walls that are as high as the room. Lower ones don't bound it.
    std::vector<Ref<Wall>> GetFullHeightWalls(const Room& room) const;
    // Empty when no loop of walls matches the room's outline, and for a level.
    RoomShape GetRoomShape(const Room& room) const;
    std::vector<Ref<Wall>> GetBoundingWalls(const Room& room) const { return GetRoomShape(room).walls; }
    // The faces that look into the room; without a room, or for this level, all faces of all walls.
    std::vector<Ref<WallSide>> GetAllWalls(const Room* room = nullptr) const;
    // Of all its rooms, inside the walls, square metres.
    float GetArea() const;

    const PropertyList& Properties() const override;
    void SerializeInner(XmlWriter& writer) const override;
    bool Deserialize(pugi::xml_node node) override;

private:
    SerializableObjectBase* MakeCopy() const override { return new Level(*this); }
    Outline BoxAround(bool withPicture) const;

    // The loops of the walls that are as high as the room. They are found once, until one of those walls changes.
    const std::vector<RoomShape>& LoopsAround(const Room& room, bool cutsWalls = true) const;
    struct KnownLoops {
        struct Source {
            Ref<Wall> wall;
            Ref<WallSide> front, back;
            Vec2 start, end;
            friend bool operator==(const Source&, const Source&) = default;
        };
        float height;
        bool cutsWalls;
        std::vector<Source> sources;
        std::vector<RoomShape> loops;
    };
    mutable std::vector<KnownLoops> known_;

    Owned<class Blueprint> blueprint_;
    Owned<DomainCollection<Room>> rooms_ = Make<DomainCollection<Room>>();
    Owned<DomainCollection<Wall>> walls_ = Make<DomainCollection<Wall>>();
    bool isLowerLevel_ = false;
    std::string levelName_;
};

}  // namespace document
