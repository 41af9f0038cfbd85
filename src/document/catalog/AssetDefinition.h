#pragma once

#include <string>
#include <string_view>

#include <pugixml.hpp>

#include "document/catalog/FurnitureInfo.h"

namespace document {

// The definition of one item that isn't a file of the package: it is being edited, or came from a server. What is
// refused is logged.
class AssetDefinition {
public:
    // Its root "Item". The empty node for any other text, for one that is larger or deeper than an item can be, and
    // for one that is made of other items.
    static pugi::xml_node Parse(pugi::xml_document& document, std::string_view text, std::string_view source);
    // An item with that id, of which the catalog doesn't know. None when its sizes or its date can't be read.
    static Ref<FurnitureInfo> ItemOf(pugi::xml_node root, const std::string& id);
};

}  // namespace document
