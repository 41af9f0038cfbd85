/*
 * Measures a surface from its outline anew at each call, so centre and size can't lag behind a
 * changed shape.
 */
#include "document/model/AbstractPlain.h"

#include "document/core/VectorUtils.h"

namespace document {

Vec2 AbstractPlain::Center() const {
    return VectorUtils::GetPolygonCenter(Shape(), VectorUtils::PolygonCenterFormula::Center);
}

document::Size AbstractPlain::Size() const { return VectorUtils::GetPolygonSize(Shape()); }

const PropertyList& AbstractPlain::Properties() const {
    // The base's entries come first, then these two.
    static const auto* list = new PropertyList(
        DomainObject::Properties(),
        {Recorded<&AbstractPlain::furniture_>("Furniture"), Recorded<&AbstractPlain::openings_>("Openings")});
    return *list;
}

}  // namespace document
