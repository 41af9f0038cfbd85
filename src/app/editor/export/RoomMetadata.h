#pragma once

#include "document/model/ServerRoomInfo.h"
#include "engine/base/Object.h"

namespace document {
class MaterialData;
}

namespace app {

using namespace document;

class AbstractRoomController;
class LevelController;

// Tells what a room of the open project is like, in the terms of the gallery's filters. It changes nothing.
class RoomMetadata {
public:
    // With the area and the style of its whole level. Empty outside the editor.
    static ServerRoomInfo OfViewedRoom();
    // All but the style.
    static ServerRoomInfo Of(const AbstractRoomController& room, const LevelController& level);

    // By the finish's collection, else by the folder of its picture.
    static std::optional<RoomMaterialTypes> GetMaterialType(const MaterialData& material);
    // Each class once; Light or Dark only where it clearly outweighs the other.
    static std::vector<RoomColors> FilterLightDarkColors(const std::vector<RoomColors>& colors);
    // From one entry for each vote: Light or Dark in the same way, then every family with a fifth of the families'
    // votes.
    static std::vector<RoomColors> ElectColors(const std::vector<RoomColors>& votes);
};

}  // namespace app
