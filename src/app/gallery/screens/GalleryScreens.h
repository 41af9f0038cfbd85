#pragma once

#include "app/shell/AppScreen.h"

// Each shows its own view, unless the parameter "ScreenView" names another.
namespace app {

// One project or photo over the whole screen.
class DetailsAppScreen final : public AppScreen {
public:
    static bool IsCurrent();
    void Started() override;

protected:
    // Who steers a panorama is led back to its picture first.
    void OnBackKey() override;
};

// The gallery of designs, to begin a room from.
class OnlineProjectsAppScreen final : public AppScreen {
public:
    void Started() override;
};

}  // namespace app
