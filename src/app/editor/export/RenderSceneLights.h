#pragma once

#include <map>
#include <pugixml.hpp>
#include <string>
#include <vector>

#include "document/catalog/FurnitureInfo.h"

namespace app {

using namespace document;

class AbstractRoomController;
class DraggableFurnitureController;

// The lights of one render scene: daylight in the openings of outer walls, and lamps. The lamps of a room share their
// light; it is more in a large room, between dark walls and without a window.
class RenderSceneLights {
public:
    RenderSceneLights(int brightness, bool nightMode) : brightness_(brightness), nightMode_(nightMode) {}

    // Windows, glazed doors and what is open.
    static bool LetsDaylightIn(const FurnitureInfo& item);

    // From 1/8 at the brightness 0, over 1 at 50, to 8 at 100.
    float GetIntensityFactor() const;
    // Gives the item's element a "Light", if it shines.
    void Add(pugi::xml_node element, const DraggableFurnitureController& item, const AbstractRoomController* room);
    // Once, when all are there.
    void BalanceLights();

private:
    pugi::xml_node AddLight(pugi::xml_node element, const char* type, const AbstractRoomController* room);

    const int brightness_;
    const bool nightMode_;
    std::map<const AbstractRoomController*, std::map<std::string, std::vector<pugi::xml_node>>> byRoomAndType_;
};

}  // namespace app
