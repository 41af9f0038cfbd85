#pragma once

#include "app/onboarding/flow/HintRunner.h"
#include "document/core/Settings.h"
#include "engine/base/PerRun.h"

namespace app {

using namespace document;

class BaseCatalogPromptHint;

// The hints' scripts. Nothing of one runs before a runner asks for its first item; then it tests its conditions and
// notes that it has been shown.
class TutorialActions {
public:
    static constexpr int ShortTimeout = 200, MediumTimeout = 1000, LongTimeout = 1500;  // milliseconds
    static Ref<BaseOnboardingFlowItem> WaitShort() { return Make<TimerFlowItem>(ShortTimeout); }
    static Ref<BaseOnboardingFlowItem> WaitMedium() { return Make<TimerFlowItem>(MediumTimeout); }
    static Hints WaitLong(int times = 1);

    // True once: it sets the flag.
    static bool IsFirstTime(const Setting<bool>& showed);
    // The viewed level holds enough for a photo.
    static bool IsFurnished();

    // ---- In the plan ----
    static Hints CanMoveWall();
    static Hints AddEditRoomModeHint();
    // The switch between plan and 3D.
    static Hints EditRoomSizeHint(bool checkShowed);

    // ---- In 3D ----
    static Hints EditRoomSizeOnlineProjectHint();
    static Hints AddJoystick3DHint();
    static Hints Room3DTutorialHint();
    static Hints ShowCongratsAfterWizardFinished();
    static Hints AddFurnitureHint(bool waitForExit2DView, bool force);
    static Hints AddCameraHints();
    static Hints AddRateHint();

    // ---- Elsewhere ----
    static Hints CanAddFurnitureInCatalog();
    static Hints FindIdeasHint();

    // ---- The questions about the viewed room, and which of them is at hand (TutorialItems.cpp) ----
    static const std::vector<Ref<BaseCatalogPromptHint>>& TutorialItems();
    static int TutorialProgressCount() { return int(TutorialItems().size()); }
    static inline PerRun<int> tutorialSelectedIndex;
    // Unless there are some. `alsoStyle`: though one has been chosen.
    static void FillTutorialItems(bool alsoStyle = false);
    // The panel that asks them goes, too.
    static void ClearItems();
    // None when there are none.
    static Ref<BaseCatalogPromptHint> CurrentHint();
    // Asks it at once, beside the runners.
    static void StartCurrentHint();
    static void MoveNext();
    static void MovePrev();
};

}  // namespace app
