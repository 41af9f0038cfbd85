/*
 * Keeps a centred lamp in the centre when the ceiling's outline changes.
 */
#include "document/model/Ceiling.h"

namespace document {

void Ceiling::SetShape(Outline value) {
    // Mirrors x for the lamps: an outline centred at (2, 1) gives (-2, 1).
    const auto centre = [&] { return Point(-Center().x, Center().y); };
    const Point before = centre();
    Ref<class Furniture> centred;
    if (!shape_.IsNone()) {
        // For a ceiling of 4 by 3 metres that is 0.6 metres; the first lamp within it is taken.
        const float near = 0.15f * Size().Max();
        for (auto* lamp : Furniture())
            if (!centred && Point::Distance(lamp->Position(), before) < near) centred = lamp;
    }
    // The lamp must be chosen before this, against the old outline; afterwards centre() gives the
    // new one.
    SetProperty("Shape", shape_, std::move(value));
    // A corner may only have come to a straight wall, or slid along that.
    if (centred && Point::Distance(before, centre()) > 1e-4f) centred->SetPosition(centre());
}

const PropertyList& Ceiling::Properties() const {
    static const auto* list = new PropertyList(
        AbstractPlain::Properties(), {Recorded<&Ceiling::height_>("Height"), Recorded<&Ceiling::shape_>("Shape")});
    return *list;
}

}  // namespace document
