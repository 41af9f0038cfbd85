#pragma once

#include "app/shell/AppScreen.h"
#include "app/ui/commands/Command.h"
#include "app/ui/toolbars/ExtraToolbar.h"
#include "engine/base/Routine.h"

namespace app {

// The screen of the editor: opens the project that is among its parameters, shows it in one of the editor's views, and
// closes it when it is left. Parameters, all optional:
//     projectInfo          Ref<Project>; a new room when it can't be opened
//     dirty                "true": it has changes that aren't saved
//     isNewProject         "true": it was just made;   isNewOnlineProject: from an online one
//     hasChanged           "true": it had when it was left for another screen, from which it comes back
//     visitRoomMode        "true": to look at only
//     ScreenView           the view to begin with, in place of the project's own
class EditorAppScreen final : public AppScreen {
public:
    // Builds the buttons for the present view anew. It happens by itself when another view is entered.
    static void InitToolbars();
    static void HideShowToolbars(bool show);

    // The project is shown; later, all its furniture is there.
    static inline auto &Opened = *new Event<>(), &FurnitureLoaded = *new Event<>();

    void Started() override;
    void Step() override;
    void Dispose() override;
    void OnScreenResolutionChanged() override;

private:
    void OnBackKey() override;
    static Routine Open(WeakRef<EditorAppScreen> screen);
    static void InitContextToolbar();
    bool OpenView();

    WeakRef<ExtraToolbar> levels_, tips_;
    Ref<Command> undo_, redo_;  // of the buttons, and of the keys
};

}  // namespace app
