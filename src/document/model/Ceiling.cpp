#include "document/model/Ceiling.h"

namespace document {

void Ceiling::SetShape(Outline value) {
    const auto centre = [&] { return Point(-Center().x, Center().y); };
    Ref<class Furniture> centred;
    if (!shape_.IsNone()) {
        const float near = 0.15f * Size().Max();
        for (auto* lamp : Furniture())
            if (!centred && Point::Distance(lamp->Position(), centre()) < near) centred = lamp;
    }
    SetProperty("Shape", shape_, std::move(value));
    if (centred) centred->SetPosition(centre());
}

const PropertyList& Ceiling::Properties() const {
    static const auto* list = new PropertyList(
        AbstractPlain::Properties(), {Recorded<&Ceiling::height_>("Height"), Recorded<&Ceiling::shape_>("Shape")});
    return *list;
}

}  // namespace document
