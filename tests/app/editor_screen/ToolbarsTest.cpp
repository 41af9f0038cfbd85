/*
 * Opens small plans in the editor and checks what surrounds them: the buttons that a visitor is
 * left with, the list that closing leads to, and pictures of the plan and panorama views on
 * various screens in a left-to-right and a right-to-left language.
 */
#include "app/editor/OpenEditor.h"
#include "app/editor_screen/ViewCommands.h"
#include "app/ui/Screens.h"

using namespace app;
using namespace app::test;

using EditorToolbars = EditorTest;

TEST_F(EditorToolbars, AVisitorHasNoButtonsThatChangeOrCopyTheRoom) {
    Open(PlanOfRooms(1, 1), "visitRoomMode=true");
    for (auto* bar : {&AppScreen::RightToolbar(), &AppScreen::BottomMiddleToolbar(), &AppScreen::BottomRightToolbar()})
        EXPECT_TRUE(bar->ToolbarButtons().empty());
    EXPECT_EQ(AppScreen::BottomLeftToolbar().ToolbarButtons().size(), 2u);
}

// Behind a new room are the pages on which it was made.
TEST_F(EditorToolbars, WhatHasChangedIsClosedIntoItsListAlsoOnceItIsSaved) {
    for (const bool hasChanged : {false, true})
        for (const bool leadsOn : {false, true}) {
            Open(PlanOfRooms(1, 1), "isNewProject=true");
            driver.Seconds(16);
            if (hasChanged) SetHeight(2.5f);
            // Once nothing is left to save, both cases look unmodified, so the view that closing
            // leads to must depend on whether the project was ever changed.
            ASSERT_TRUE(driver.WaitFor([] { return !Session().IsModified(); }));
            if (leadsOn) {
                App::Navigate("HomeAppScreen?ScreenView=MyPhotosView"), driver.Seconds(2);
                App::NavigateBack(), driver.Seconds(2);
            }
            Make<CloseEditor>()->Click(), driver.Seconds(2);
            EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), hasChanged ? "MyProjectsView" : "RoomTypesView");
        }
}

TEST_F(EditorToolbars, FitOnEveryScreen) {
    for (const Screen& screen : kScreens)
        for (const char* language : {"en", "ar"}) {
            Kill();
            // The screen and language are set between Kill and Start, so the application starts up
            // with them.
            const OnScreen on(screen, language);
            Start();
            for (const char* view : {"Plan2DView", "PanoramaView"}) {
                Open(PlanOfRooms(2, 1), std::string("ScreenView=") + view);
                BaseEditorView::Current()->SetViewRoom(
                    AbstractController::For<AbstractRoomController>(FirstLevel().Rooms()[0]));
                driver.Frames(2);
                on.SavePicture(view);
                App::NavigateBack();
                driver.Seconds(2);
            }
        }
    // The loop ends only the application of the round before, so the last one is ended here.
    Kill();
}
