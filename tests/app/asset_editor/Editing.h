/*
 * Adds to the importing fixture a room in the editor and the steps that tests of the asset dialog
 * share. A room can be opened only once the application runs, so Start comes before OpenRoom, and
 * the static helpers rely on both.
 */
#pragma once

#include "app/asset_editor/Importing.h"
#include "app/asset_editor/dialog/AssetEditorDialog.h"
#include "app/editor/PlanOfRooms.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/session/ProjectController.h"
#include "app/shell/Screens.h"
#include "app/state/EditorHelper.h"

namespace app::test {

// The same with a new room in the editor.
class Editing : public Importing {
protected:
    void OpenRoom() {
        Screens::OpenInEditor(PlanOfRooms(), Screens::WayBack::Home);
        ASSERT_TRUE(driver.WaitFor([] { return EditorHelper::IsLoaded() && !App::IsNavigating(); }));
        driver.Seconds(1);
    }
    void StartAuthoring() {
        MakeFolder(folder / "authored");
        // This has to precede Start, which looks at the authoring setting to turn on the debug
        // furniture mode.
        AssetSettings::SetAuthoringFolder(folder / "authored");
        Start();
        OpenRoom();
    }
    // Each in turn, waiting for what slides.
    testing::AssertionResult Tap(std::initializer_list<const char*> names) {
        for (const char* name : names) {
            // The result is ignored because the tap that follows reports a missing name itself.
            driver.WaitFor([&] { return driver.Find(name); });
            driver.Seconds(.5f);
            if (const auto tapped = driver.Tap(name); !tapped) return tapped;
            driver.Seconds(.5f);
        }
        return testing::AssertionSuccess();
    }
    // The cast holds because Start installs a RecordingNative.
    static RecordingNative& Desktop() { return static_cast<RecordingNative&>(Native::Get()); }
    static Ref<AssetEditorDialog> Editor() { return PopupsManager::GetActive<AssetEditorDialog>(); }
    static std::vector<Ref<Furniture>> Placed() {
        auto all = ProjectHelper::FindAllFurniture(*EditorHelper::ViewedLevel());
        // Openings and plinths count as furniture too, but they are not what a test has placed.
        std::erase_if(all, [](const Ref<Furniture>& each) { return each.As<Opening>() || each.As<Plinth>(); });
        return all;
    }
};

}  // namespace app::test
