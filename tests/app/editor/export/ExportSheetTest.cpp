/*
 * Drives the sheet for exporting a plan through its buttons, and asks ExportItemsHelper directly
 * which pictures it would offer. A test opens a plan, stores renders if it needs them, opens the
 * sheet and then reads the texts on the screen, the written files and the recorded native calls.
 * The items are kept by the helper and not by the sheet, so they have to be cleared before a
 * changed plan or storage is listed again.
 */
#include <malloc.h>

#include "app/editor/export/ExportingEditor.h"
#include "app/editor/export/pages/ExportItemsHelper.h"
#include "app/editor/export/pages/ExportPlanPopup.h"
#include "app/editor/scene/LevelController.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/Screens.h"
#include "app/ui/popups/Dialog.h"
#include "engine/resources/Pictures.h"

namespace app::test {
namespace {

// Nothing is drawn here, so the pictures that come are those of stored renders.
class ExportSheet : public ExportingEditor {
protected:
    // The helper's items are static and would otherwise reach the next test with pictures of a
    // home that is gone.
    ~ExportSheet() override { ExportItemsHelper::Clear(); }

    // A short time leaves the sheet while its pictures are still being made, which the test of
    // closing it in the middle needs.
    void OpenSheet(float seconds = 1) {
        Settings::SetIsDebug(true);
        Tap(ButtonOf("ShowExportMenu")), Tap("Save as PDF", seconds);
    }
    static SceneObject& Sheet() { return *PopupsManager::GetActive<ExportPlanPopup>()->Instance(); }
    // With the wheel, until the last group is seen.
    void ScrollToEnd() { driver.Wheel({0, -400}, {640, 300}), driver.Seconds(2); }
    // Each item as its filter and its number of pictures, such as "#Wall2DPlan0*5". Clearing
    // afterwards makes the next call list anew, so renders stored in between are counted.
    static Names Filters() {
        Names filters;
        for (const auto& item : ItemsOf(ExportItemsHelper::CommonItems()))
            filters.push_back(Concat(item->filter, "*", item->Pictures().size()));
        ExportItemsHelper::Clear();
        return filters;
    }
    // A render that belongs to the shown room: same type, and a saved project whose view room is
    // the first. A plan must be open. It isn't stored yet, so a test can change it before that.
    Ref<ProjectData> RenderOfRoom(int width, int height = 20) {
        BaseEditorView::Current()->SetViewRoom(&RoomShown());
        const auto render = NewRender(Plain({}, width, height));
        render->roomType = RoomShown().Info().type;
        const auto project = Session().CreateProject();
        project->initialCameraPosition->viewRoomIndex = 0;
        render->project = project->Save();
        return render;
    }

    // Listens from the start of the test, so messages from opening the plan are in it too.
    LogCapture log;
};

TEST_F(ExportSheet, ListsThePlanAndEachRoomWithTheRendersThatShowIt) {
    OpenPlan(PlanOfRooms(2));
    EXPECT_EQ(Join(Filters(), " "),
              "#FullColorPlan*1 #RealEstatePlan*1 #ArchitecturalPlan*1 #CeilingPlan*1 #PhotosHeading00*0 "
              "#FullColorRoomPlan0*1 #RealEstateRoomPlan0*1 #ArchitecturalRoomPlan0*1 #CeilingRoomPlan0*1 "
              "#Wall2DPlan0*5 #PhotosHeading0*0 "
              "#FullColorRoomPlan1*1 #RealEstateRoomPlan1*1 #ArchitecturalRoomPlan1*1 #CeilingRoomPlan1*1 "
              "#Wall2DPlan1*5 #PhotosHeading1*0");

    // Each case changes a matching render before it is stored. An area of 0 alone still matches,
    // but not when the project can't be read either, so the two cases together show that the
    // project stands in for a missing area.
    const struct {
        const char* what;
        void (*change)(ProjectData&);
        bool isSame;
    } cases[] = {{"as it was ordered", [](ProjectData&) {}, true},
                 {"without an area", [](ProjectData& render) { render.roomArea = 0; }, true},
                 {"larger", [](ProjectData& render) { render.roomArea += .001f; }, false},
                 {"another shape", [](ProjectData& render) { render.roomShapeIndex = "c2c8c2c8"; }, false},
                 {"another kind", [](ProjectData& render) { render.roomType = RoomTypes::Kitchen; }, false},
                 {"damaged", [](ProjectData& render) { render.roomArea = 0, render.project = "<no"; }, false}};
    for (const auto& each : cases) {
        const auto render = RenderOfRoom(40);
        each.change(*render);
        EXPECT_EQ(ExportItemsHelper::IsSameRoom(RoomShown(), *Store(render)), each.isSame) << each.what;
        if (each.isSame) EXPECT_TRUE(Contains(*ReadFile(render->GetMetadataPath()), "roomShapeIndex")) << each.what;
    }
    // Entry 10 comes after five of the whole plan and five of the first room. Six renders were
    // stored, and only the two that count as the same room are listed.
    EXPECT_EQ(Filters()[10], "#PhotosHeading0*2");
}

TEST_F(ExportSheet, TheFixedSetHasPicturesOfARoomOnlyWhileOneIsViewed) {
    OpenPlan(PlanOfRooms(2));
    const auto titles = [](AbstractRoomController* viewed) {
        BaseEditorView::Current()->SetViewRoom(viewed);
        std::string all;
        for (const auto& item : ExportItemsHelper::FixedItems()) all += item->PdfTitle() + ";";
        return all;
    };
    // Viewing the level itself means that no single room is viewed, so the ceiling and the walls
    // are missing.
    EXPECT_EQ(titles(BaseEditorView::ViewLevel()),
              "Real Estate 2D;Design Project 2D;Floor Layout;3D Floorplan Layout;");
    EXPECT_EQ(titles(&RoomShown()),
              "Real Estate 2D;Design Project 2D;Floor Layout;Ceiling Layout;3D Floorplan Layout;All Walls Full;All "
              "Walls Electricity;");
}

TEST_F(ExportSheet, AGroupExportsItsTickedPicturesAlsoBeforeTheyCame) {
    OpenPlan();
    // The first is stored at 14:07:09 and the second an hour later. Their widths tell them apart
    // in the exported file.
    for (const int width : {30, 40}) Store(RenderOfRoom(width)), SetTime(15);
    OpenSheet();
    EXPECT_TRUE(driver.Shows("Export pages (11)"));
    EXPECT_FALSE(driver.Shows("3D scene") || driver.Shows("Link")) << "there is no backend";
    ScrollToEnd();
    // Only a tenth of a second passes before the export is asked for, so it can begin while
    // pictures are still to come.
    Tap("CheckButton", .1f);
    EXPECT_TRUE(driver.Shows("Export pages (10)"));
    Tap("ShareButton"), Tap("Save as pictures", 0);
    ASSERT_TRUE(driver.WaitFor([&] { return !native.calls.empty(); }));
    ASSERT_EQ(NamesIn(Exports()).size(), 1u);
    EXPECT_TRUE(NamesIn(Exports())[0].ends_with(".png"));
    EXPECT_EQ(Pictures::SizeOf(*ReadFile(Exports() / NamesIn(Exports())[0])), Vec2(40, 20)) << "the newer stands first";

    const auto cells = Sheet().GetAllBelow<Button>();
    const auto isCheck = [](const Button* button) { return button->Owner().Name() == "CheckButton"; };
    // Searched from the end, so std::next gives the button that stands just before the last check
    // button. Tapping it unticks the other picture of the group, and 10 becomes 9.
    const auto last = std::find_if(cells.rbegin(), cells.rend(), isCheck);
    driver.TapAt((*std::next(last))->Area().ScreenRect().Center());
    EXPECT_TRUE(driver.Shows("Export pages (9)"));
    Tap("ShareButton");
    EXPECT_FALSE(driver.Shows("Save as pictures")) << "nothing of it is ticked";
}

TEST_F(ExportSheet, FitsOnEveryScreen) {
    for (const auto& [screen, language] : {std::pair(0, "en"), {3, "ar"}, {4, "en"}}) {
        // The editor has to be gone before the screen and language change, and is started again
        // under them.
        Kill();
        const OnScreen on(kScreens[screen], language);
        Start(), OpenPlan();
        AppSettingsController::BackendUrl.Set([] { return "http://127.0.0.1:1"; });
        App::ShareUrl.Set([] { return "https://share.example"; });
        ExportPlanPopup::Create();
        driver.Seconds(1);
        on.SavePicture("export");
        const float width = Rectangle::Of(&Sheet())->Width();
        // On a phone held upright the sheet takes the whole width, elsewhere it is 400 wide.
        EXPECT_EQ(width, Device::IsPortraitPhone() ? GuiUtils::ScreenSize().x : 400);
        AppSettingsController::BackendUrl.Reset(), App::ShareUrl.Reset();
        Kill();
    }
    EXPECT_FALSE(log.Contains("unable load texture"));
}

TEST_F(ExportSheet, IsMadeAnewForAnotherScreen) {
    OpenPlan();
    OpenSheet();
    Tap("CheckButton"), Tap("Export pages (8)");
    // The sheet is made again with everything ticked, so 8 becomes 9. The counts of exactly one
    // below show that the old sheet doesn't stay beside the new one.
    Camera::SetScreenSize({700, 1000}), Device::Update();
    driver.Seconds(1);
    Tap("Cancel", 2);
    EXPECT_EQ(std::ranges::count(driver.Texts(), "Export pages (9)"), 1);
    EXPECT_EQ(std::ranges::count(driver.Texts(), "Files"), 1);
    EXPECT_NEAR(Rectangle::Of(&Sheet())->Height(), GuiUtils::ScreenSize().y - 26, 1);
}

TEST_F(ExportSheet, ClosedInTheMiddleItLeavesNothingBehind) {
    OpenPlan(PlanOfRooms(3, 3));
    for (const bool closesProject : {false, true}) {
        OpenSheet(.4f);
        // A weak reference, so the test itself doesn't keep the item alive. It is empty at the end
        // only if everyone else has let go as well.
        const WeakRef<ExportItem> item = ExportItemsHelper::CommonItems().back().items[0];
        closesProject ? App::Navigate("/HomeAppScreen") : Tap("Done", 0);
        driver.Seconds(2);
        // Messages of the first two seconds are allowed. Only further ones in the next three would
        // show that work goes on.
        const size_t errors = log.Lines().size();
        driver.Seconds(3);
        EXPECT_EQ(log.Lines().size(), errors) << "nothing more is tried";
        EXPECT_EQ(log.Count(Log::Channel::Exception), 0);
        EXPECT_FALSE(item);
        EXPECT_FALSE(Dialog::IsShown());
        EXPECT_TRUE(closesProject || (driver.Find(ButtonOf("ShowExportMenu")) && !Session().History().CanUndo()));
    }
}

TEST_F(ExportSheet, TwentyExportsKeepNoMoreMemoryThanTwo) {
    OpenPlan();
    Store(RenderOfRoom(400, 300));
    // Bytes in use from the heap's arenas plus those in blocks mapped on their own, where large
    // pictures may be.
    const auto used = [] { return int64_t(mallinfo2().uordblks + mallinfo2().hblkhd); };
    int64_t afterSecond = 0;
    for (size_t count = 1; count <= 20; count++) {
        ExportPlanPopup::Create();
        driver.Seconds(.4f);
        Tap("PDF document", 0);
        ASSERT_TRUE(driver.WaitFor([&] { return native.calls.size() == count; }));
        Dialog::HideAll(false);
        driver.Seconds(.5f);
        // What is allocated once, in the first two exports, is thus not counted. The other 18 may
        // add less than 200 000 bytes together, while a single picture of 400 x 300 at four bytes
        // a pixel has 480 000.
        if (count == 2) afterSecond = used();
    }
    EXPECT_EQ(NamesIn(Exports()).size(), 20u);
    EXPECT_LT(used() - afterSecond, 200'000);
}

}  // namespace
}  // namespace app::test
