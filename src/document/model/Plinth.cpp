/*
 * Extends the recorded properties of furniture with the flag that hides the strip.
 */
#include "document/model/Plinth.h"

namespace document {

const PropertyList& Plinth::Properties() const {
    static const auto* list = new PropertyList(Furniture::Properties(), {Recorded<&Plinth::isHidden_>("IsHidden")});
    return *list;
}

}  // namespace document
