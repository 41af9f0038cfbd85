#pragma once

#include "app/editor/export/pages/ExportItem.h"

namespace app {

class AbstractRoomController;

// Lists what the viewed level can export. Nothing is drawn for that.
class ExportItemsHelper {
public:
    // The whole plan, when it has several rooms, then each room. Made when it is first asked for, and kept until
    // Clear().
    static const ExportList& CommonItems();
    static void Clear();

    // One of each kind of picture, with English titles, for trying them out. Ceiling and walls are those of the viewed
    // room, and left out while the whole level is viewed.
    static std::vector<Ref<ExportItem>> FixedItems();

    // The render shows a room of that kind, size and shape.
    static bool IsSameRoom(const AbstractRoomController& room, document::ProjectData& record);
    // Finds the area and the shape of the room that it shows where they aren't known, and stores them.
    static void UpdateProjectData(document::ProjectData& record);
};

}  // namespace app
