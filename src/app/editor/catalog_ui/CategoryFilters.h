#pragma once

#include <pugixml.hpp>

#include "app/ui/commands/ListCommand.h"

namespace app {

// The strip of filters above a category's list, from its element in "Config.xml": text tabs, icons or colours.
//
//     <Filter name="Colors4" thumbnailSize="28,28"><Item tags="White" thumbnailColor="246,246,244"/>...
//
// A value that can't be read is logged, and the usual one taken.
class CategoryFilters {
public:
    // None for an empty node.
    static Ref<ListCommand> Create(pugi::xml_node definition);
};

}  // namespace app
