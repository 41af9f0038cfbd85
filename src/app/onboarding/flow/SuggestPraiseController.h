#pragma once

namespace app {

// A friendly word for a choice that a question led to.
class SuggestPraiseController {
public:
    static inline bool isRecommended = false, isPopular = false;  // the item that was taken from the catalog
    static inline bool fromTutorial = false;                      // a question opened the list that is shown

    // Never with the same first line twice in a row; furniture gets a second one. Clears the flags.
    static void ShowPraise(bool fromFurniture);
    static void ClearFlags() { isRecommended = isPopular = fromTutorial = false; }
};

}  // namespace app
