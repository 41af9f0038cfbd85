#pragma once

#include "engine/base/Routine.h"
#include "engine/scene/Texture.h"

namespace app {

using namespace engine;

// Covers the screen with one picture and the wait indicator while something large loads behind it.
class BigLoadingImage {
public:
    // Start it, or run it to its end at once to show the cover without a wait. It hides itself after the time-out.
    // A panorama fills the screen; other pictures keep their proportions.
    static Routine Show(Ref<Texture> texture, bool isFast = false, float timeoutInSeconds = 15,
                        bool isPanorama = false);
    static void Hide();
    static bool Enabled();
};

}  // namespace app
