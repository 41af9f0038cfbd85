/*
 * Asks each plan command whether it is visible now, and puts a button into a message box for each
 * that is.
 */
#include "app/editor_screen/ShowPlanMenu.h"

#include "app/editor/furniture_edit/AddLevel.h"
#include "app/editor/plan2d/BlueprintCommands.h"
#include "app/editor/plan2d/ModeCommands.h"
#include "app/ui/popups/MessageBox.h"

namespace app {

void ShowPlanMenu::Click() {
    DialogParameters box{.title = "#RoomAll", .isVertical = true};
    const auto offer = [&](const char* caption, Ref<Command> command) {
        if (!command->Visible()) return;
        // The captured reference keeps the command alive after Click has returned. Visibility is
        // asked again at the press, since it may have changed while the box was open.
        box.buttons.emplace_back(caption, [command] {
            if (command->Visible()) command->Click();
        });
    };
    offer("Measure", Make<MeasuringModeState>(true));
    offer("#AddLevel", Make<AddLevel>());
    offer("#ShowBlueprint", Make<BlueprintVisibility>(true));
    offer("#HideBlueprint", Make<BlueprintVisibility>(false));
    offer(ViewedBlueprint() ? "#ChangeBlueprint" : "#AddBlueprint", Make<ChangeBlueprint>());
    offer("#RemoveBlueprint", Make<RemoveBlueprint>());
    offer("#ChangeBlueprintScale", Make<BlueprintMeasuringModeState>());
    MessageBox::Show(std::move(box));
}

}  // namespace app
