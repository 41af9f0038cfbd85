#pragma once

#include "engine/base/PerRun.h"

namespace app {

// A friendly word for a choice that a question led to.
class SuggestPraiseController {
public:
    static inline engine::PerRun<bool> isRecommended, isPopular;  // the item that was taken from the catalog
    static inline engine::PerRun<bool> fromTutorial;              // a question opened the list that is shown

    // Never with the same first line twice in a row; furniture gets a second one. Clears the flags.
    static void ShowPraise(bool fromFurniture);
    static void ClearFlags() { isRecommended = false, isPopular = false, fromTutorial = false; }
};

}  // namespace app
