/*
 * Looks up recorded properties by name and supplies the base list, with the finish.
 */
#include "document/model/DomainObject.h"

#include <algorithm>

namespace document {

const Property* PropertyList::Find(std::string_view name) const {
    const auto found = std::find_if(begin(), end(), [&](const Property& each) { return each.name == name; });
    return found == end() ? nullptr : &*found;
}

const PropertyList& DomainObject::Properties() const {
    // Never freed, so references to the list stay valid until the end.
    static const auto* list = new PropertyList({Recorded<&DomainObject::material_>("Material")});
    return *list;
}

}  // namespace document
