#pragma once

namespace app {

// The line of advice while walls are drawn; once for each project that is opened.
class DrawWallsHintController {
public:
    static void ShowHint();
    static void DestroyHint();
};

}  // namespace app
