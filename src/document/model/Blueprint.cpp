/*
 * Places the picture of a plan by its corners and moves it along with its measuring segment.
 */
#include "document/model/Blueprint.h"

#include "document/core/VectorUtils.h"

namespace document {

Outline Blueprint::Shape() const {
    const float w = Width() / 2, d = Depth() / 2;
    // Runs from the left bottom corner by the left top: width 4 and depth 2 give (-2, -1), (-2,
    // 1), (2, 1), (2, -1).
    return {{-w, -d}, {-w, d}, {w, d}, {w, -d}};
}

Outline Blueprint::CornersInPlan() const {
    std::vector<Vec2> corners = VectorUtils::Rotate(Shape(), Rotation());
    for (Vec2& corner : corners) corner = corner * Vec2(Scale().x, Scale().z) + Vec2(Position());
    return corners;
}

void Blueprint::MoveBy(Vec2 way) {
    // The plan's y is the world's z, so a way of (1, 2) shifts the segment by (1, 0, 2). Each
    // setter announces its own change.
    SetPosition(Vec2(Position()) + way);
    SetSizeSegmentStart(sizeSegmentStart_ + Vec3(way.x, 0, way.y));
    SetSizeSegmentEnd(sizeSegmentEnd_ + Vec3(way.x, 0, way.y));
}

const PropertyList& Blueprint::Properties() const {
    static const auto* list = new PropertyList(
        Furniture::Properties(),
        {Recorded<&Blueprint::sizeSegmentStart_>("SizeSegmentStart"),
         Recorded<&Blueprint::sizeSegmentEnd_>("SizeSegmentEnd"),
         Recorded<&Blueprint::sizeSegmentRotation_>("SizeSegmentRotation"),
         Recorded<&Blueprint::sizeStructureInitialized_>("SizeStructureInitialized"),
         Recorded<&Blueprint::visible_>("Visible"), Recorded<&Blueprint::transparent_>("Transparent")});
    return *list;
}

}  // namespace document
