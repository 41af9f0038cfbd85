#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/base/Object.h"

namespace app {

// What is remembered while one project is open in the editor.
struct SessionInfo {
    bool isNewProject = false;
    bool isNewOnlineProject = false;  // new, with the furniture of an online project
    bool isVisitRoomMode = false;     // to look at, not to change
    bool hasChanged = false;          // whether saved since or not
    bool roomShapeChanged = false;
    int addedFurnitureCount = 0;
    float customWallThickness = 0;  // metres, for new walls; 0: the default
    std::vector<int> newRoomsIndexes;
    std::string recent3DView;                     // to return to from the plan
    std::optional<std::string> folderOfOnlyRoom;  // where its kind has last taken the project
    bool allFurnitureDownloaded = false;
    struct ShoppingTicks {
        engine::WeakRef<engine::Object> room;  // or storey
        std::shared_ptr<std::set<std::string>> notToBuy = std::make_shared<std::set<std::string>>();
    };
    std::vector<ShoppingTicks> shoppingTicks;  // variations that were unticked in each shopping list

    // ---- Hints and questions ----
    bool needShowAddFurnitureHint = false;
    bool skipAllHints = false;
    bool drawWallsHintShowed = false;
    bool measuringModeHintShowed = false;
    bool changeOnlineProjectShapeHintShowed = false;
    bool moveToFloorplanAsked = false;
};

}  // namespace app
