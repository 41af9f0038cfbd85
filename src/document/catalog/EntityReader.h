#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include <pugixml.hpp>

#include "document/catalog/Entity.h"

namespace document {

class EntityStorage;

// Makes entities from the elements of definition files.
class EntityReader {
public:
    struct Options {
        std::string parentPath;
        std::string id;
        bool takesIdFromElement = false;
        // Registers the entity and all below it by key.
        EntityStorage* storage = nullptr;
    };

    // With all that stands below it. None for an element that is no entity, such as "Description".
    static Ref<Entity> Read(pugi::xml_node element, const Ref<Entity>& parent, const Options& options);

    // "Nordic Line, Oak/Light" names three collections.
    static std::vector<std::string> ParseCollections(std::string_view text);
    // Whether something added on that day (local time, in ticks) still counts as new.
    static bool IsNewDateAdded(int64_t ticks);
    // The first day that does: "2024-02-01".
    static std::string FirstNewDay();
    static constexpr int IsNewForDays = 30;
};

}  // namespace document
