#pragma once

#include "document/core/Settings.h"

namespace app {

// Which of the basic things the person has ever done.
struct UserActionsController {
    using Flag = document::Setting<bool>;
    static constexpr Flag FurnitureAdded{"FurnitureAdded"}, FurnitureRotated{"FurnitureRotated"},
        FurnitureRemoved{"FurnitureRemoved"}, RoomResizedByDialog{"RoomResizedByDialog"},
        RoomResizedByDrag{"RoomResizedByDrag"};
};

}  // namespace app
