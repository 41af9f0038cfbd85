#pragma once

#include <string>

#include "app/onboarding/flow/HintRunner.h"
#include "app/onboarding/hints/BalloonHint.h"

namespace document {
class Furniture;
}

namespace app {

// Decides which hints a moment calls for, and plays them. There are two runners: short hints that belong to an open
// sheet or menu don't wait behind the others.
//
// A hint that comes only once is marked in the preferences when it is queued, not when it is seen.
class OnboardingFlowController {
public:
    // ---- Playing ----
    static HintRunner& Normal();
    static HintRunner& Asap();
    static Ref<BaseOnboardingFlowItem> CurrentActiveItem();
    // One step; they may come at any interval.
    static void Update();
    // Once a frame.
    static void GuiRepaint();
    // See HintRunner.
    static void Stop();
    static void Clear();

    // ---- In the editor ----
    // What a new project calls for in the present view and mode.
    static void ShowNextEditorHints();
    // The question at hand about the room; with `wait`, once the person has done what they are doing.
    static void ShowRoom3DHint(bool wait);
    static void ShowCongratsAfterWizard();
    static void ShowWallHint(Vec2 pixels);
    static void ShowFloorHint(Vec2 pixels);

    // ---- In sheets and menus ----
    static void StartFurnitureAddInCatalog();
    static void StartFurnitureAddPanelInCatalog();
    static void ShowCloneHint(const Ref<document::Furniture>& furniture);
    static void ShowToolbarButtonBalloonHint(std::string text, Ref<ToolbarButton> button, BalloonSide side,
                                             int closeTimeoutInSeconds);

    // ---- Photos ----
    static void ShowPhotoJoystickHint();
    static void ShowMakePhotoHintWhenFurnitureAdded();

    // ---- Among other people's designs ----
    static void ShowFindIdeasHint();
};

}  // namespace app
