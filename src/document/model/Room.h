#pragma once

#include <optional>
#include <string>

#include "document/model/Ceiling.h"
#include "document/model/Floor.h"
#include "document/model/Wall.h"

namespace document {

// A room: a floor, whose outline is the room's, and a ceiling, whose height is the room's.
class Room : public DomainObject {
public:
    // Metres; the default height when none is given. Floor and ceiling have no outline yet.
    explicit Room(std::optional<float> ceilingHeight = {});

    const Ref<class Ceiling>& Ceiling() const { return ceiling_; }
    void SetCeiling(Ref<class Ceiling> value) { SetProperty("Ceiling", ceiling_, std::move(value)); }
    const Ref<class Floor>& Floor() const { return floor_; }
    void SetFloor(Ref<class Floor> value) { SetProperty("Floor", floor_, std::move(value)); }
    // A key of the room-type table.
    const std::string& RoomType() const { return roomType_; }
    void SetRoomType(std::string value) { SetProperty("RoomType", roomType_, std::move(value)); }
    // The user's own name for it.
    const std::string& RoomName() const { return roomName_; }
    void SetRoomName(std::string value) { SetProperty("RoomName", roomName_, std::move(value)); }

    // Width and length between its walls, as a person has typed them; 0: never. The room may have become another size
    // since.
    Vec2 TypedSize() const { return typedSize_; }
    void SetTypedSize(Vec2 value) { SetProperty("TypedSize", typedSize_, value); }

    virtual Outline Shape() const;
    virtual float Height() const;
    // Does nothing without a ceiling.
    virtual void SetHeight(float value);
    // Of the outline's box, and of the area within it.
    Vec2 Center() const;
    Vec2 CenterOfMass() const;
    document::Size Size() const;

    // The outline with each edge moved by half the thickness of its wall. Inside, that is the floor one can walk on,
    // and has other corners where the room has a niche narrower than its walls (see FloorOutline).
    std::vector<Vec2> GetSimilarShape(const std::vector<Ref<Wall>>& boundingWalls, bool inside) const;
    // Of the floor inside the walls, square metres.
    float GetArea(const std::vector<Ref<Wall>>& boundingWalls) const;

    const PropertyList& Properties() const override;
    void SerializeInner(XmlWriter& writer) const override;
    bool Deserialize(pugi::xml_node node) override;

private:
    SerializableObjectBase* MakeCopy() const override { return new Room(*this); }

    Owned<class Ceiling> ceiling_;
    Owned<class Floor> floor_;
    std::string roomType_, roomName_;
    Vec2 typedSize_{0};
};

}  // namespace document
