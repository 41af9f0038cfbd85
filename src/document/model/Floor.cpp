/*
 * Adds the floor's own Shape to the properties that its base lists.
 */
#include "document/model/Floor.h"

namespace document {

const PropertyList& Floor::Properties() const {
    static const auto* list = new PropertyList(AbstractPlain::Properties(), {Recorded<&Floor::shape_>("Shape")});
    return *list;
}

}  // namespace document
