/*
 * Finds an element's named children and words the log lines for parts that are doubled, missing or
 * unreadable.
 */
#include "document/storage/Elements.h"

#include <sstream>

#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace document::elements {

pugi::xml_node Child(pugi::xml_node owner, const char* name) {
    const auto child = owner.child(name);
    // A missing child is a null node, which has no siblings, so this is false for it too.
    if (child.next_sibling(name))
        Log::Warning(Concat("More than one <", name, "> in <", owner.name(), ">: the first counts"));
    return child;
}

void LogMissing(pugi::xml_node owner, const char* name) {
    Log::Warning(Concat("No <", name, "> in <", owner.name(), ">"));
}

void LogUnreadable(pugi::xml_node element) {
    std::ostringstream xml;
    element.print(xml, "", pugi::format_raw);
    // Cut to 1000 characters, so that one large element can't fill the log.
    Log::Warning(Concat("Left out, since it can't be read: ", Characters(xml.str(), 0, 1000)));
}

}  // namespace document::elements
