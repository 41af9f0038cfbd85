#pragma once

#include <pugixml.hpp>
#include <string>

#include "engine/base/OrderedMap.h"

namespace app {

// Rewrites an asset's definition for those who read the catalog's files: what all variations have in common is said
// once, and nothing stands in an element of its own that needs none. It describes the same item afterwards.
// `captions`: of the groups of finishes, by their slots.
void OptimizeXmlForHumans(pugi::xml_node root, const std::string& assetId,
                          const engine::OrderedMap<std::string>& captions);

}  // namespace app
