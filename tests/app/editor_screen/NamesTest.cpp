/*
 * Gives the storeys and rooms of a plan names that could be mistaken for something else: a word
 * with a translation, the key of a text, and rich text markup. Each name gets a fresh project and
 * is then looked for, letter by letter, on the plan, in the main menu, in the cost statistics and
 * in the question before deleting. Each of these is closed before the next is opened.
 */
#include "app/editor/furnishing/FurnishedEditor.h"
#include "app/editor/plan2d/LevelCommands.h"
#include "app/home/menu/MainMenuController.h"
#include "app/retail/costs/ShowStatisticsMenu.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/I18n.h"

using namespace app;
using namespace app::test;

using Names = FurnishedEditor;

// What people call their storeys and rooms is neither the key of a text nor markup.
TEST_F(Names, ShowAsTheyWereTyped) {
    I18n::SetLanguageCodeUI("de");
    // Unless German has another word for it, a name that was wrongly translated would look the
    // same as one that was left alone.
    ASSERT_NE(I18n::Translate("Storage"), "Storage");
    for (const std::string name : {"Storage", "#Cancel", "<size=200>Loft</size>"}) {
        const auto project = PlanOfRooms();
        project->building->Levels().Add(Clone(*PlanOfRooms()->building->Levels()[0]));
        for (const Ref<Level>& level : project->building->Levels()) {
            level->SetLevelName(name);
            level->Rooms()[0]->SetRoomName(name);
        }
        OpenPlan(project);
        BaseEditorView::Current()->SetViewRoom(&RoomShown());
        driver.Seconds(1);
        EXPECT_EQ(std::ranges::count(driver.Texts(), name), 2) << "the storey's button and the room on the plan";

        // Builds the expected sentence from the translated text with the raw name filled in.
        const auto shows = [&](const char* key) { return driver.Shows(Filled(I18n::Translate(key), {name})); };
        MainMenuController::Show();
        driver.Seconds(1);
        EXPECT_TRUE(driver.Shows(name + ","));
        MainMenuController::Hide();
        Make<RoomDecorationCosts>()->Click();
        driver.Seconds(1);
        EXPECT_TRUE(shows("#RoomDecorationCostsWithTitle"));
        Dialog::HideAll(true);
        RemoveLevel::StaticClick(0, nullptr);
        driver.Seconds(1);
        EXPECT_TRUE(shows("#DeleteNamedItem"));
        driver.Keep("question-" + std::to_string(name.size()));
        EXPECT_TRUE(driver.Tap(I18n::Translate("Cancel")));
        App::NavigateBack();
        driver.Seconds(2);
    }
    I18n::SetLanguageCodeUI("en");
}
