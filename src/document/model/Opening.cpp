/*
 * Adds to furniture what only an opening has: the list of its recorded properties, a check of its
 * scale and a copy that is no image of another opening.
 */
#include "document/model/Opening.h"

#include "document/core/ErrorHelper.h"

namespace document {

void Opening::SetScale(Vec3 value) {
    constexpr float kLeast = 0.0001f;
    // Only x is compared by magnitude: -1 is a mirrored opening and passes, while -1 in y or z is
    // logged. The check only reports; the value is applied either way.
    if (value.z < kLeast || std::abs(value.x) < kLeast || value.y < kLeast)
        ErrorHelper::LogError("Opening scale is too small");
    Furniture::SetScale(value);
}

const PropertyList& Opening::Properties() const {
    static const auto* list =
        new PropertyList(Furniture::Properties(),
                         {Recorded<&Opening::curtain_>("Curtain"), Recorded<&Opening::openOutside_>("OpenOutside"),
                          Recorded<&Opening::view_>("View"), Recorded<&Opening::slopesMaterial_>("SlopesMaterial"),
                          Recorded<&Opening::lockedLeft_>("LockedLeft"),
                          Recorded<&Opening::lockedRight_>("LockedRight"), Recorded<&Opening::locked_>("Locked")});
    return *list;
}

// Another door.
SerializableObjectBase* Opening::MakeCopy() const {
    auto* copy = new Opening(*this);
    // The copy constructor took the link along; left in place, Door() of the copy would still
    // answer with the original's door.
    copy->door_ = nullptr;
    return copy;
}

}  // namespace document
