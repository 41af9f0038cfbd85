/*
 * Drives the debugging tools inside the running application, by taps or by starting their routines
 * directly, and checks both their result and what they leave behind. Several tests count the
 * furniture before and after a tool has run, and capture the log to show that nothing at the level
 * of a warning or above was written. The tools work over many frames, so a test waits for a
 * routine to end, for a walk to report that it is waiting or for a popup to appear before it
 * looks. Others read what a tool wrote to disk or changed on the backend.
 */
#include <nlohmann/json.hpp>

#include "app/asset_editor/Editing.h"
#include "app/debug/DebugCheckModelPerformance.h"
#include "app/debug/DebugGenerateModularThumbnails.h"
#include "app/debug/DebugUpdateOnlineProjectsMetadata.h"
#include "app/debug/ModelChecks.h"
#include "app/debug/TestCvImageLoader.h"
#include "app/editor/plan2d/AddLevel.h"
#include "app/home/menu/MainMenuController.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/core/I18n.h"
#include "document/core/TextureUtils.h"
#include "document/furnishing/LevelFurniture.h"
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
        // The entry may stand in the popup layer or in the ordinary tree, and either one counts;
        // outside debug mode both must lack it.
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
    EXPECT_TRUE(std::ranges::any_of(items, [](const auto& item) { return item->IsWallCabinet(); }))
        << "their folders aren't numbers";
    // The position of the item that the walk was told to start from. It must not be 0, since start
    // - 1 would wrap around.
    const auto start = size_t(
        std::ranges::find(items, "Models/sofas/702/702", [](const auto& item) { return item->id; }) - items.begin());
    // With a start of 40, the first tap must show item 39 and the second item 40 again. One placed
    // item after each tap means that the one before was taken away.
    for (const auto& [button, place] : {std::pair{"PrevFurniture", start - 1}, {"NextFurniture", start}}) {
        ASSERT_TRUE(Tap({button}));
        ASSERT_EQ(Placed().size(), 1u);
        EXPECT_EQ(Placed()[0]->Info()->item->id, walk->AllFurniture()[place]->id);
    }
    // Opened only now, so the lines judged are those of the undo and of closing the walk, which
    // then finds its item already gone.
    const LogCapture log;
    EditorHelper::OpenProject()->history->Undo();  // one may take it away oneself
    ASSERT_TRUE(Tap({"CloseCheckModelMode"}));
    EXPECT_TRUE(Placed().empty());
    EXPECT_FALSE(driver.Find("NextFurniture"));
    // Channels compare by severity, so whatever lies below Warning passes; the text is shown for
    // one that doesn't.
    for (const auto& [channel, text] : log.Lines()) EXPECT_LT(channel, Log::Channel::Warning) << text;
}

TEST_F(DebugTools, AWalkLeavesNothingOnAnotherStorey) {
    Start();
    OpenRoom();
    // Held by reference, because the viewed level changes below while the count must be taken on
    // this one.
    const Ref<Level> first = EditorHelper::ViewedLevel();
    const size_t before = LevelFurniture::FindAll(*first).size();
    const auto walk = Make<DebugCheckModelBounds>();
    walk->Start("sofas/702");
    // The walk has to have reached an item before the storey changes, or there would be nothing to
    // leave behind.
    ASSERT_TRUE(Eventually([&] { return walk->IsWaiting(); }));
    const LogCapture log;
    AddLevel::StaticClick(), driver.Seconds(1);
    ASSERT_TRUE(driver.Tap("Add floor"));
    driver.Seconds(1);
    // If the view had stayed on the first storey, the count below would prove nothing about
    // closing from another one.
    ASSERT_NE(EditorHelper::ViewedLevel(), first);
    walk->Close(true);
    EXPECT_EQ(LevelFurniture::FindAll(*first).size(), before);
    for (const auto& [channel, text] : log.Lines()) EXPECT_LT(channel, Log::Channel::Warning) << text;
}

TEST_F(DebugTools, TheChecksFindNothingInThePackagedCatalog) {
    // Captured before the start, so that warnings from loading the catalog are judged as well.
    const LogCapture log;
    StartAuthoring();
    FurnitureSearchStorage::Reload();
    FurnitureSearchStorage::GetFixedKeywords({"couch"});  // reads the aliases
    // The vector's type is spelled out because the two checks are of different classes and meet
    // only in their base.
    for (const Ref<DebugCheckModelBase>& walk :
         std::vector<Ref<DebugCheckModelBase>>{Make<DebugCheckModelXmlSize>(), Make<DebugCheckModelShadow>()}) {
        walk->Start("");
        // Keeps the check from passing merely because the list was empty.
        EXPECT_GT(walk->AllFurniture().size(), 100u);
        ASSERT_TRUE(Eventually([&] { return walk->IsWaiting(); }));
        // An open editor means that the walk stopped at an item. The message is evaluated only on
        // failure, when there is an editor to ask for the id.
        EXPECT_FALSE(Editor()) << ClassName(walk) << " stopped at " << Editor()->ViewModel().GetAsset().id;
        walk->Close(true);
    }
    for (const auto& [channel, text] : log.Lines()) EXPECT_LT(channel, Log::Channel::Warning) << text;
}

TEST_F(DebugTools, ThumbnailScenesHoldTheItemAlone) {
    StartAuthoring();
    const auto cabinet = FurnitureCatalog::GetFurniture({"WallCabinet"}, false).at(0)->GetVariations().at(0);
    const auto running = StartRoutine(RoutineHost(), DebugGenerateModularThumbnails::DoWork(cabinet, false));
    ASSERT_TRUE(Eventually([&] { return !running.IsRunning(); }));
    const auto scenes = ListFiles(folder / "authored", true);
    // Also guards the access to the first scene below.
    ASSERT_GT(scenes.size(), 1u);
    const std::string scene = ReadFile(scenes[0]).value();
    EXPECT_TRUE(Contains(scene, "<Furniture"));
    // The tags are searched without their closing bracket, so that ones with attributes are found
    // too.
    EXPECT_FALSE(Contains(scene, "<Walls") || Contains(scene, "<Camera"));
    EXPECT_TRUE(Placed().empty());
}

TEST_F(DebugTools, EachOfOnesDesignsIsDescribedAnew) {
    // Answers each order for a picture with the same small JPEG, so the test doesn't depend on
    // real rendering.
    const StandIn photographer = StandIn::Photographer(Pictures::EncodeJpeg(*Make<Texture>(40, 20)));
    StartBackend({photographer.Setting()});
    const std::string token = backend->SignIn("Ada");
    const Path designs = Resources::Find("Designs/List")->parent_path();
    for (const size_t i : {0, 1}) {
        Form order;
        order.Add("type", "render"), order.Add("room", "all"), order.Add("export", "<Scene/>");
        // The list names one folder per line; the first two designs are ordered.
        order.Add("project", *ReadFile(designs / Split(*ReadFile(designs / "List"), "\n")[i] / "project.xml"));
        const std::string id = JsonText(ParseJson(backend->Ask("POST", "/projects/", order, token).body), "_id");
        // Publishing is tried again until the backend accepts it with 200.
        ASSERT_TRUE(
            Eventually([&] { return backend->Ask("POST", "/projects/" + id + "/publish", {}, token).status == 200; }));
    }
    // Asks anew at each call. The lower bound on the area leaves both published projects out until
    // the tool has described them, hence 0 before and 2 after.
    const auto described = [&] { return ParseJson(backend->Ask("GET", "/projects/list?areaFrom=5").body); };
    EXPECT_EQ(described().size(), 0u);
    Start();
    ASSERT_TRUE(SignInAs(driver, *backend, "Ada"));
    OpenRoom();
    StartRoutine(ServerApi::Host(), DebugUpdateOnlineProjectsMetadata::Run(false));
    // The routine's handle isn't kept; this entry appearing is the sign that the work is done.
    ASSERT_TRUE(Eventually([&] { return driver.Find("Generate 2D floorplans"); }));
    EXPECT_EQ(described().size(), 2u);
}

TEST_F(DebugTools, FrameRatesAreReportedAndNothingIsLeft) {
    StartBackend();
    Start();
    OpenRoom();
    const auto check = Make<DebugCheckModelPerformance>();
    check->frameTimeout = 0;
    const auto items = DebugCheckModelBase::WholeCatalog();
    const auto count = [] { return ProjectHelper::FindAllFurniture(*EditorHelper::ViewedLevel()).size(); };
    const size_t before = count();
    const LogCapture log;
    // Starting at the third item from the end keeps the run short: the last item must be reported
    // and the first one not.
    const auto running =
        StartRoutine(RoutineHost(), DebugCheckModelPerformance::Measure(check, ToLower(items[items.size() - 3]->id)));
    // No frame has run since the start, so the routine must have placed its copies before it first
    // paused.
    EXPECT_GE(count(), before + 12);  // a window counts on both sides of its wall
    ASSERT_TRUE(Eventually([&] { return !running.IsRunning() && !PleaseWaitPopup::IsShown(); }));
    EXPECT_TRUE(log.Contains(items.back()->id + ";W:"));
    EXPECT_FALSE(log.Contains(items.front()->id + ";W:"));
    EXPECT_EQ(count(), before);
}

TEST_F(DebugTools, APhotoLosesItsBackground) {
    Start();
    const auto photo = Make<Texture>(60, 40);
    for (int y = 0; y < 40; y++)
        for (int x = 0; x < 60; x++)
            photo->SetPixel(x, y,
                            std::abs(x - 30) < 12 && std::abs(y - 20) < 12 ? Color{0, 0, 1, 1} : Color{1, 1, 1, 1});
    WriteFile(folder / "photo.png", TextureUtils::SaveAsPng(photo));
    // The file to be chosen is laid out before the tap that asks for one.
    Desktop().files = {folder / "photo.png"};
    Make<TestCvImageLoader>();
    ASSERT_TRUE(Tap({I18n::Translate("#ChoosePhoto").c_str()}));
    driver.Keep("background");
    EXPECT_TRUE(driver.Find("preImage"));
    const auto result = TextureUtils::LoadFromDisk(TestCvImageLoader::ResultFile());
    ASSERT_TRUE(result);
    EXPECT_EQ(result->PixelAt(0, 0).a, 0);
    // The centre is taken from the result's own size, so it needn't be 60 by 40.
    EXPECT_EQ(result->PixelAt(result->Width() / 2, result->Height() / 2).a, 1);
}

}  // namespace app::test
