#include "app/asset_editor/Editing.h"
#include "app/debug/DebugGenerateModularThumbnails.h"
#include "app/debug/DebugUpdateOnlineProjectsMetadata.h"
#include "app/debug/ModelChecks.h"
#include "app/home/menu/MainMenuController.h"
#include "engine/canvas/Canvas.h"

namespace app::test {

using DebugTools = Editing;

TEST_F(DebugTools, AreOfferedOnlyInDebugMode) {
    for (const bool isDebug : {false, true}) {
        Start("first", isDebug);
        driver.Seconds(1);
        EXPECT_EQ(bool(driver.Find("Open")), isDebug);
        MainMenuController::Show();
        driver.Seconds(1);
        EXPECT_EQ(bool(Canvas::PopupLayer().Owner().Find("Open project URL")) || driver.Find("Open project URL"),
                  isDebug);
    }
    EXPECT_TRUE(DebugOpenOnlineProjectByLink::IsAccepted("marbelvine://project/12"));
    EXPECT_FALSE(DebugOpenOnlineProjectByLink::IsAccepted("file:///etc/passwd"));
}

TEST_F(DebugTools, AWalkStepsThroughTheCatalogAndLeavesNothing) {
    Start();
    OpenRoom();
    const auto walk = Make<DebugCheckModelBounds>();
    walk->Start("sofas/702");
    const auto& items = walk->AllFurniture();
    const auto start = size_t(
        std::ranges::find(items, "Models/sofas/702/702", [](const auto& item) { return item->id; }) - items.begin());
    for (const auto& [button, place] : {std::pair{"PrevFurniture", start - 1}, {"NextFurniture", start}}) {
        ASSERT_TRUE(Tap({button}));
        ASSERT_EQ(Placed().size(), 1u);
        EXPECT_EQ(Placed()[0]->Info()->item->id, walk->AllFurniture()[place]->id);
    }
    ASSERT_TRUE(Tap({"CloseCheckModelMode"}));
    EXPECT_TRUE(Placed().empty());
    EXPECT_FALSE(driver.Find("NextFurniture"));
}

TEST_F(DebugTools, TheChecksFindNothingInThePackagedCatalog) {
    StartAuthoring();
    for (const Ref<DebugCheckModelBase>& walk :
         std::vector<Ref<DebugCheckModelBase>>{Make<DebugCheckModelXmlSize>(), Make<DebugCheckModelShadow>()}) {
        walk->Start("");
        EXPECT_GT(walk->AllFurniture().size(), 100u);
        ASSERT_TRUE(Eventually([&] { return walk->IsWaiting(); }));
        EXPECT_FALSE(Editor()) << ClassName(walk) << " stopped at " << Editor()->ViewModel().GetAsset().id;
        walk->Close(true);
    }
}

TEST_F(DebugTools, ThumbnailScenesHoldTheItemAlone) {
    StartAuthoring();
    const auto cabinet = FurnitureCatalog::GetFurniture({"WallCabinet"}, false).at(0)->GetVariations().at(0);
    const auto running = StartRoutine(RoutineHost(), DebugGenerateModularThumbnails::DoWork(cabinet, false));
    ASSERT_TRUE(Eventually([&] { return !running.IsRunning(); }));
    const auto scenes = ListFiles(folder / "authored", true);
    ASSERT_GT(scenes.size(), 1u);
    const std::string scene = ReadFile(scenes[0]).value();
    EXPECT_TRUE(Contains(scene, "<Furniture"));
    EXPECT_FALSE(Contains(scene, "<Walls") || Contains(scene, "<Camera"));
    EXPECT_TRUE(Placed().empty());
}

TEST_F(DebugTools, TheUpdateOfDesignsEndsWhenNoneIsLeft) {
    StartBackend();
    Start();
    StartRoutine(ServerApi::Host(), DebugUpdateOnlineProjectsMetadata::Run(false));
    EXPECT_TRUE(driver.WaitFor([&] { return driver.Find("Generate 2D floorplans"); }));
}

}  // namespace app::test
