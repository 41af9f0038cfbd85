// The stored form of a building: levels, rooms, floors and ceilings.

#include "document/model/Building.h"
#include "document/model/MaterialData.h"
#include "document/model/ModelSettings.h"
#include "document/storage/Elements.h"

namespace document {

using elements::ReadItems;
using elements::ReadPart;

namespace {

// An empty outline still gives an empty Shape element, so ReadShape can tell it from a missing
// one. The names Shape and Vector2 stand in ReadShape and in the table of document limits too, and
// have to change in all three together.
void WriteShape(XmlWriter& writer, const Outline& shape) {
    writer.Begin("Shape");
    for (const Vec2 point : shape) {
        writer.Begin("Vector2");
        writer.Attribute("x", ToGeneralText(point.x, 7));
        writer.Attribute("y", ToGeneralText(point.y, 7));
        writer.End();
    }
    writer.End();
}

// Without a Shape the loop runs over the children of a null node, which are none, so the answer is
// an empty outline and a line in the log.
Outline ReadShape(pugi::xml_node surface) {
    const auto shape = elements::Child(surface, "Shape");
    if (!shape) elements::LogMissing(surface, "Shape");
    std::vector<Vec2> points;
    for (const auto point : shape.children("Vector2")) points.push_back(DeserializeProperty(point, "", Vec2(0)));
    return points;
}

// A missing height reads as 0, which is below what both callers pass as `least`, and so becomes
// the default ceiling height. So does NaN, which fails the comparison. With a least of 0.01, a
// height of 0.005 is replaced and 2.5 stays.
float ReadHeight(pugi::xml_node node, float least) {
    const float height = DeserializeProperty(node, "Height", 0.f);
    return height >= least ? height : ModelSettings::DefaultCeilingHeight();
}

}  // namespace

void Floor::SerializeInner(XmlWriter& writer) const {
    // A floor always has a finish when it is read.
    SerializeProperty(writer, "Material", Material() ? Material() : Make<MaterialData>());
    WriteShape(writer, shape_);
    SerializeList(writer, "FurnitureCollection", "Furniture", Furniture());
}

bool Floor::Deserialize(pugi::xml_node node) {
    if (!node) return false;
    const auto material = ReadPart<MaterialData>(node, "Material");
    SetMaterial(material ? material : Make<MaterialData>());
    SetShape(ReadShape(node));
    // The word `class` is needed because the member function Furniture() hides the type's name
    // here.
    ReadItems<class Furniture>(node, "FurnitureCollection", "Furniture", Furniture());
    return true;
}

void Ceiling::SerializeInner(XmlWriter& writer) const {
    SerializeProperty(writer, "Height", height_);
    SerializeProperty(writer, "Material", Material());
    WriteShape(writer, shape_);
    SerializeList(writer, "FurnitureCollection", "Furniture", Furniture());
}

bool Ceiling::Deserialize(pugi::xml_node node) {
    if (!node) return false;
    // Unlike a floor, a ceiling may go without a material: a missing one is set as null.
    SetMaterial(ReadPart<MaterialData>(node, "Material"));
    SetShape(ReadShape(node));
    // The next float above 0.01 makes the bound exclusive: a ceiling of exactly 0.01 gets the
    // default height, while a level, whose bound is 0.01 itself, keeps it.
    SetHeight(ReadHeight(node, std::nextafter(0.01f, 1.f)));
    ReadItems<class Furniture>(node, "FurnitureCollection", "Furniture", Furniture());
    return true;
}

void Room::SerializeInner(XmlWriter& writer) const {
    SerializeProperty(writer, "RoomType", roomType_);
    SerializeProperty(writer, "RoomName", roomName_);
    SerializeProperty(writer, "TypedWidth", typedSize_.x, true);
    SerializeProperty(writer, "TypedLength", typedSize_.y, true);
    SerializeProperty(writer, "Floor", Floor());
    SerializeProperty(writer, "Ceiling", Ceiling());
}

bool Room::Deserialize(pugi::xml_node node) {
    if (!node) return false;
    SetRoomType(DeserializeProperty(node, "RoomType", roomType_));
    SetRoomName(DeserializeProperty(node, "RoomName", ""));
    SetTypedSize({DeserializeProperty(node, "TypedWidth", 0.f), DeserializeProperty(node, "TypedLength", 0.f)});
    // A room always has both. For one that is missing it keeps its own, in the other's outline.
    const auto floor = ReadPart<class Floor>(node, "Floor");
    const auto ceiling = ReadPart<class Ceiling>(node, "Ceiling");
    if (floor) SetFloor(floor);
    else elements::LogMissing(node, "Floor");
    if (ceiling) SetCeiling(ceiling);
    else elements::LogMissing(node, "Ceiling");
    // The order matters. The floor takes the outline of the ceiling that was read, and only then
    // may the ceiling take the floor's. With neither stored, the floor's outline becomes empty and
    // the ceiling copies that.
    if (!floor) Floor()->SetShape(ceiling ? ceiling->Shape() : Outline(std::vector<Vec2>()));
    if (!ceiling) Ceiling()->SetShape(Floor()->Shape());
    return true;
}

void Level::SerializeInner(XmlWriter& writer) const {
    SerializeProperty(writer, "Height", Height());
    SerializeProperty(writer, "LevelName", levelName_, true);
    SerializeProperty(writer, "IsLowerLevel", isLowerLevel_);
    SerializeProperty(writer, "Floor", Floor());
    SerializeProperty(writer, "Ceiling", Ceiling());
    SerializeProperty(writer, "Blueprint", Blueprint());
    SerializeList(writer, "Walls", "Wall", Walls());
    SerializeList(writer, "Rooms", "Room", Rooms());
}

bool Level::Deserialize(pugi::xml_node node) {
    if (!node) return false;
    // Comes before the rooms, since each Room below is made with this height.
    SetHeight(ReadHeight(node, 0.01f));
    SetLevelName(DeserializeProperty(node, "LevelName", ""));
    SetIsLowerLevel(DeserializeProperty(node, "IsLowerLevel", false));
    // A part that can't be read leaves the level's present one in place instead of setting null.
    if (const auto floor = ReadPart<class Floor>(node, "Floor")) SetFloor(floor);
    if (const auto ceiling = ReadPart<class Ceiling>(node, "Ceiling")) SetCeiling(ceiling);
    if (const auto blueprint = ReadPart<class Blueprint>(node, "Blueprint")) SetBlueprint(blueprint);
    ReadItems<Wall>(node, "Walls", "Wall", Walls(), Bare());
    // ReadItems only appends, so rooms the level already holds would stand beside the stored ones.
    // Without a Rooms element they are kept.
    if (node.child("Rooms")) Rooms().Clear();
    ReadItems<Room>(node, "Rooms", "Room", Rooms(), std::optional(Height()));
    return true;
}

void Building::SerializeInner(XmlWriter& writer) const {
    SerializeProperty(writer, "Altitude", altitude_);
    SerializeList(writer, "Levels", "Level", Levels());
}

bool Building::Deserialize(pugi::xml_node node) {
    if (!node) return false;
    SetAltitude(DeserializeProperty(node, "Altitude", 0.f));
    // As with a level's rooms: levels already present give way to a stored list, even an empty
    // one, and stay if there is no list.
    if (node.child("Levels")) Levels().Clear();
    ReadItems<Level>(node, "Levels", "Level", Levels());
    return true;
}

}  // namespace document
