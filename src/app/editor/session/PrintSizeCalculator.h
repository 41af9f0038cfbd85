#pragma once

#include "engine/base/Maths.h"

namespace app {

using namespace engine;

// How large a picture of the viewed level's plan is, and its texts, so that it can be printed on an A3 sheet.
class PrintSizeCalculator {
public:
    static constexpr Vec2 A3{5000, 7000};  // pixels

    // It would fit a sheet of the screen's shape better if that was turned.
    static bool ShouldSwapScreenSides();
    // By how much a picture of that size is enlarged: to 150 pixels a metre, within what can be drawn; at least 1.
    static float GetResolutionCoefficient(Vec2 size);
    // For the plan's markers, whose texts are so many pixels high at their usual size of 30: from 30 to 75.
    static float GetScreenshotFontSize(float textHeightInPixels);
    // A height of text that reads well on the sheet.
    static float GetBetterFontInPixels(float fontInPixels);
    static float GetScaleFactorA3();
    // How many times larger than on the screen the plan's measures are in a picture of it.
    static float TextEnlargement();
};

}  // namespace app
