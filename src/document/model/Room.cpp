/*
 * Derives a room's measures on request from its two parts: the outline from the floor, the height
 * from the ceiling. The room keeps no copy of them, so they follow each change of a part. Without
 * a floor the outline is empty, and without a ceiling the default height is given. GetArea
 * measures the inner shape that GetSimilarShape makes from the walls its caller passes.
 */
#include "document/model/Room.h"

#include "document/core/ErrorHelper.h"
#include "document/core/VectorUtils.h"
#include "document/model/FloorOutline.h"
#include "document/model/ModelSettings.h"
#include "document/model/RoomTypes.h"

namespace document {

Room::Room(std::optional<float> ceilingHeight)
    : ceiling_(Make<class Ceiling>()),
      floor_(Make<class Floor>()),
      roomType_(RoomBuilderStorage::DefaultRoomTypeInfo().type) {
    ceiling_->SetHeight(ceilingHeight.value_or(ModelSettings::DefaultCeilingHeight()));
}

Outline Room::Shape() const { return floor_ ? floor_->Shape() : Outline(); }

float Room::Height() const { return ceiling_ ? ceiling_->Height() : ModelSettings::DefaultCeilingHeight(); }

void Room::SetHeight(float value) {
    if (ceiling_) ceiling_->SetHeight(value);
}

Vec2 Room::Center() const { return VectorUtils::GetPolygonCenter(Shape(), VectorUtils::PolygonCenterFormula::Center); }

Vec2 Room::CenterOfMass() const {
    return VectorUtils::GetPolygonCenter(Shape(), VectorUtils::PolygonCenterFormula::CenterOfMass);
}

document::Size Room::Size() const { return VectorUtils::GetPolygonSize(Shape()); }

std::vector<Vec2> Room::GetSimilarShape(const std::vector<Ref<Wall>>& boundingWalls, bool inside) const {
    std::vector<float> depths = DepthsOf(boundingWalls);
    // Without walls to take depths from, one default thickness is passed on for the whole outline.
    if (depths.empty()) depths = {ModelSettings::DefaultWallThickness()};
    const Outline outline = Shape();
    // This result may have another number of corners than the outline, so its points can't be
    // matched to the outline's by index. When it is empty, the loop below moves the corners one by
    // one and keeps their number and order.
    if (inside)
        if (auto floor = FloorOutline(outline, depths).Corners(); !floor.empty()) return floor;
    std::vector<Vec2> moved;
    moved.reserve(outline.size());
    for (size_t i = 0; i < outline.size(); ++i)
        moved.push_back(VectorUtils::GetShapePoint(outline, depths, int(i), inside));
    return moved;
}

float Room::GetArea(const std::vector<Ref<Wall>>& boundingWalls) const {
    // The result is small but not zero, so a caller may still divide by it.
    if (!floor_) {
        ErrorHelper::LogError("Room Floor is null");
        return 0.01f;
    }
    return VectorUtils::GetPolygonArea(GetSimilarShape(boundingWalls, true));
}

const PropertyList& Room::Properties() const {
    // The names are those that the setters pass to SetProperty.
    static const auto* list = new PropertyList(
        DomainObject::Properties(),
        {Recorded<&Room::ceiling_>("Ceiling"), Recorded<&Room::floor_>("Floor"), Recorded<&Room::roomType_>("RoomType"),
         Recorded<&Room::roomName_>("RoomName"), Recorded<&Room::typedSize_>("TypedSize")});
    return *list;
}

}  // namespace document
