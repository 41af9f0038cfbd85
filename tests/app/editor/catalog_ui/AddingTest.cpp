/*
 * Drives the running editor through the ways of adding things (a tile dragged out of the catalog,
 * the button, a sheet, a tip, a replacement) and checks where the new item lands and what the undo
 * history holds afterwards. A test usually builds a scene with Put and Change, adds through
 * ByButton or a drag, lets frames pass, and then reads the new item from the selection or from
 * Placed(). The frames matter, because item, selection and boxes are read only after the driver
 * has run. Loops that reuse one plan undo everything at the end of a round, so that each round
 * starts from the same room. Most expectations are plain geometry in metres: the usual room spans
 * 0 to 4 on both axes, and its wall faces lie at .1 and 3.9.
 */
#include "app/editor/PackagedHome.h"
#include "app/editor/catalog_ui/AddFurnitureByTip.h"
#include "app/editor/catalog_ui/CatalogEditor.h"
#include "app/editor/catalog_ui/CustomFurniture.h"
#include "app/editor/catalog_ui/DownloadDialogController.h"
#include "app/editor/catalog_ui/FurnitureAdding.h"
#include "app/editor/catalog_ui/ReplaceSimilarPopup.h"
#include "app/editor/furnishing/Tidiness.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/session/RoomBuilder.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/shell/Main.h"
#include "app/ui/popups/PopupsManager.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/catalog/RecentFurnitureController.h"
#include "document/catalog/SpecialVariations.h"
#include "document/catalog/Wire2DFurnitureHelper.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Settings.h"
#include "document/core/VectorUtils.h"
#include "document/storage/NewProjectsStorage.h"
#include "engine/physics/Colliders.h"

namespace app {

namespace {

// The fixture is built anew for each test, so a plan is open before the first line of a test runs
// and nothing carries over from the test before. Tests that need other rooms call OpenPlan again
// and go on with the home that was opened last. The helpers below return what the tests compare: a
// variation for a tag, an id for an item.
class Adding : public CatalogEditor {
protected:
    Adding() { OpenPlan(); }

    // The point handed over is the same one each time, the middle of the usual room, so where the
    // item ends up is decided by the search for a place and not by the caller. The last argument
    // says that the button was used and not a drag. The second that passes afterwards is needed
    // before the selection or a box is read; callers count on the new item being selected by then.
    void ByButton(const Ref<FurnitureVariationInfo>& variation) {
        FurnitureAdding::EmulateFurnitureAdd(OnScreen({2, 2}), variation, true);
        driver.Seconds(1);
    }
    // All rooms of a packaged home are viewed, with their doors and windows alone.
    LevelController& OpenEmptiedHome() {
        // The packaged home is opened first and the whole level is made the view before anything
        // is removed. What callers get back is the level's controller, which RoomSearch needs to
        // tell in which room a box lies. It belongs to the home opened here, so it must not be
        // kept beyond another OpenPlan.
        OpenPlan(PackagedHome("Tutorial"));
        LevelController& level = *BaseEditorView::ViewLevel();
        BaseEditorView::Current()->SetViewRoom(&level);
        Change([&] {
            // Openings are skipped, since rooms without doors and windows would be furnished by
            // other rules. Each other item is taken out of the surface that holds it, whether
            // floor, wall or ceiling, because the removal has to go through that surface's own
            // list. All of it happens within one Change and is thus one step of the history.
            for (const auto& item : Placed())
                if (!item.As<Opening>()) LevelFurniture::FindSurface(*item, FirstLevel())->Furniture().Remove(item);
        });
        driver.Seconds(1);
        return level;
    }
    // Takes the first variation of the first item with this tag, so the result follows the order
    // of the catalog. Tests that use it may depend on the kind of thing but not on the measures of
    // a certain model; those that need exact sizes name an id through Variation instead.
    static Ref<FurnitureVariationInfo> First(const std::string& tag) {
        return FurnitureCatalog::GetFurniture({tag}, false).at(0)->GetVariations().at(0);
    }
    // Compares variations by id and not by object, which also holds for an item that carries an
    // info of its own.
    static std::string IdOf(const Ref<Furniture>& item) { return item->Info()->UniqueId(); }
};

}  // namespace

// The drag is tried slowly, fast and within a single frame, and has to give the same result each
// time: one item within 10 cm of the finger, no sheet (a drag is no tap), a closed transaction and
// an entry among the recent ones. One Undo must then empty both the room and the history, which
// proves that the drag was one step and not several.
TEST_F(Adding, ATileThatIsDraggedOutLandsUnderTheFingerAsOneStep) {
    // The second hand lets go in the moment in which the tile leaves the list, the last one even in the same frame.
    for (const int frames : {30, 2, 0}) {
        OpenCategory("Armchairs");
        const Ref<FurnitureVariationInfo> variation = Tile(0)->variation;
        const Vec2 from = PlaceOf(Tile(0)), to = OnScreen({1.5f, 2.5f});
        if (frames > 0) {
            driver.DragFrom(from, to, frames);
        } else {
            // The hand of the last case: it touches the tile, moves 20 pixels to the left so that
            // the drag begins, and then jumps to the goal and lifts without a frame between the
            // two. Both events are therefore handled in the same frame, in which the tile has
            // hardly left the list.
            Input::FingerDown(1, from), driver.Frames();
            Input::FingerMove(1, from - Vec2(20, 0)), driver.Frames();
            Input::FingerMove(1, to), Input::FingerUp(1, to);
        }
        driver.Seconds(1);
        ASSERT_EQ(Placed().size(), 1u) << frames;
        EXPECT_EQ(Placed()[0]->Info(), variation.Get());
        EXPECT_LT(glm::distance(Vec2(Placed()[0]->Position()), Vec2(1.5f, 2.5f)), .1f)
            << Placed()[0]->Position().ToString();
        EXPECT_FALSE(Part("PopupRect"));
        EXPECT_TRUE(Session().History().TransactionClosed());
        EXPECT_EQ(RecentFurnitureController::GetVariations().at(0), variation);
        Session().History().Undo();
        EXPECT_TRUE(Placed().empty());
        EXPECT_FALSE(Session().History().CanUndo());
    }
    // Three rounds added one item each, and each was undone. The counter still says 3: taking a
    // step back does not lower it.
    EXPECT_EQ(Settings::AddedFurnitureCount(), 3);
}

// On a phone a wall ends where the list begins, and the first tiles are less than a finger's width away.
TEST_F(Adding, TheRoomBeginsRightBesideTheList) {
    // Distances are given in finger widths, so the cases keep their meaning on screens of other
    // densities. In each pair the first number is how far inside the list the hand begins, the
    // second how far it moves down or, if negative, up. The hand ends 2 pixels outside of the
    // list, which is just inside the room.
    const float finger = Device::FingerSizeInPixels();
    // Items stay in the room from case to case, so the expected count is carried along: a drag
    // that must add raises it with ++placed, one that must scroll is compared with the unchanged
    // number. A drag that wrongly adds would therefore also show in the cases after it.
    size_t placed = 0;
    for (const auto& [across, along] : {std::pair(2.f, 0.f), {2.f, 2.4f}, {.8f, 0.f}, {.8f, 2.4f}}) {
        OpenCategory("Armchairs");
        const Vec2 beside(Gallery().Area().ScreenRect().x - 2, PlaceOf(Tile(0)).y);
        driver.DragFrom(beside + Vec2(across * finger, 0), beside + Vec2(0, along * finger), 30);
        driver.Seconds(1);
        EXPECT_EQ(Placed().size(), ++placed) << across << ", " << along;
    }
    // In 3D the floor lies far below the first tiles.
    OpenCategory("Armchairs");
    const Vec2 edge(Gallery().Area().ScreenRect().x, PlaceOf(Tile(0)).y);
    driver.DragFrom(edge + Vec2(.8f * finger, 0), edge + Vec2(-.7f, 5) * finger, 30);
    driver.Seconds(1);
    EXPECT_EQ(Placed().size(), ++placed);
    // Who scrolls far may end as far beside the list.
    OpenCategory("Armchairs");
    // This hand goes 6 fingers down for .9 across and must scroll, while the one before went 5
    // down for 1.5 across and must add. Both end at about the same distance beside the list, so
    // the end point alone cannot tell them apart.
    driver.DragFrom(edge + Vec2(.3f * finger, 0), edge + Vec2(-.6f, 6) * finger, 30);
    driver.Seconds(1);
    EXPECT_EQ(Placed().size(), placed);
    // Whoever scrolls doesn't keep quite straight.
    for (const auto& [across, along] : {std::pair(.7f, 2.4f), {.7f, -4.f}, {1.1f, -4.f}}) {
        OpenCategory("Armchairs");
        const Vec2 beside(Gallery().Area().ScreenRect().x - 2, PlaceOf(Tile(0)).y);
        // The steepness parts these from the cases above. The steepest drag that must add goes 5
        // down for 1.5 across, about 3.3 to 1; the flattest that must scroll goes 2.4 for .7,
        // about 3.4 to 1. There is hardly any room between the two, so a change to how a drag out
        // of the list is recognised will quickly break one side or the other.
        driver.DragFrom(beside + Vec2(across * finger, 0), beside + Vec2(0, along * finger), 30);
        driver.Seconds(1);
        EXPECT_EQ(Placed().size(), placed) << across << ", " << along;
    }
}

// The plan has four walls, so the new one is number 4 and the count goes from 4 to 5 and back. Its
// centre must be within 10 cm of (2, 2) for the button as for the hands, and a single Undo must
// leave nothing more to undo.
TEST_F(Adding, AWallComesAsOneStepHoweverItIsTaken) {
    // By its button, and by ever slower hands.
    for (const int frames : {0, 2, 3, 4, 30}) {
        SCOPED_TRACE(frames);
        OpenCategory("Interior Wall");
        // Zero frames stands for the button here, not for a drag without frames as in the armchair
        // test.
        if (frames == 0) ByButton(Tile(2)->variation);
        else driver.DragFrom(PlaceOf(Tile(2)), OnScreen({2, 2}), frames);
        driver.Seconds(1);
        EXPECT_TRUE(Session().History().TransactionClosed());
        ASSERT_EQ(FirstLevel().Walls().Count(), 5);
        EXPECT_LT(glm::distance(FirstLevel().Walls()[4]->Center(), Vec2(2)), .1f);
        Session().History().Undo();
        EXPECT_EQ(FirstLevel().Walls().Count(), 4);
        EXPECT_FALSE(Session().History().CanUndo());
    }
}

// A new room comes with a lamp, which the plan hides.
TEST_F(Adding, WhoHangsALampSeesAllLampsOfTheCeiling) {
    // The counts build on exactly one lamp at the start, which is why a default one is added only
    // if the ceiling has none. Trace: 0 shown, the old and the new one make 2, without a selection
    // 0 again, a further one makes 3, and undoing that hides all of them.
    CeilingController& ceiling = *AbstractController::For<CeilingController>(FirstLevel().Rooms()[0]->Ceiling().Get());
    if (ceiling.Furniture().Count() == 0) ceiling.AddDefaultLight();
    driver.Seconds(1);
    // A lamp counts as seen only if its controller is shown, its symbol exists and the symbol's
    // renderer is enabled. Any of the three alone could hold for a lamp that the plan doesn't
    // draw. It is a function and not a value, because it has to be asked again after each step.
    const auto shown = [&] {
        return std::ranges::count_if(ceiling.Furniture().All(), [](const AbstractController* lamp) {
            const auto symbol = lamp->Owner().Find("furnitureObj");
            return lamp->IsShown() && symbol && symbol->Get<MeshRenderer>()->IsEnabled();
        });
    };
    EXPECT_EQ(shown(), 0);
    ByButton(First("CeilingLamp"));
    EXPECT_EQ(shown(), 2);
    Session().selection->Set(nullptr);
    driver.Seconds(1);
    EXPECT_EQ(shown(), 0);
    ByButton(First("CeilingLamp"));
    EXPECT_EQ(shown(), 3);
    Session().History().Undo();
    driver.Seconds(1);
    EXPECT_EQ(shown(), 0);
}

// With two rooms of 4 m side by side, x = 2 is the middle of room 0 and x = 6 that of room 1. Each
// has its default lamp, so a room whose lamps are shown has 2 while it holds the new one. After
// the drag the room that was left must hide its remaining lamp, and the other must show both of
// its own.
TEST_F(Adding, AmongAllRoomsALampCanBeDraggedIntoTheNextOne) {
    OpenPlan(PlanOfRooms(2));
    BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
    for (const Room* room : FirstLevel().Rooms())
        AbstractController::For<CeilingController>(room->Ceiling().Get())->AddDefaultLight();
    const auto shown = [&](int room) {
        const auto* ceiling = AbstractController::For<CeilingController>(FirstLevel().Rooms()[room]->Ceiling().Get());
        return std::ranges::count_if(ceiling->Furniture().All(), &AbstractController::IsShown);
    };
    ByButton(First("CeilingLamp"));
    const Ref<Furniture> lamp = Session().selection->Get().As<Furniture>();
    const Vec3 place = BoxOf(lamp).Center();
    // The button may choose either room. The test therefore asks which one shows lamps and drags
    // into the other, rather than relying on a certain choice.
    const int here = shown(0) > 0 ? 0 : 1, there = 1 - here;
    EXPECT_EQ(shown(here), 2);
    driver.DragFrom(OnScreen({place.x, place.z}), OnScreen({there ? 6.f : 2.f, 1}), 30);
    driver.Seconds(1);
    EXPECT_EQ(Session().selection->Get(), lamp);
    EXPECT_EQ(shown(here), 0);
    EXPECT_EQ(shown(there), 2);
    Session().selection->Set(nullptr);
    driver.Seconds(1);
    EXPECT_EQ(shown(there), 0);
}

// Clearing the selection in the middle of the drag takes the new wall back while the finger is
// still down. What remains to be proved is the end: the finger lifts over the room afterwards, and
// that must neither add the wall again nor leave a transaction open, which would swallow the next
// change into the same step.
TEST_F(Adding, AWallWhoseDragIsTakenBackLeavesNoStepOpen) {
    OpenCategory("Interior Wall");
    const Vec2 from = PlaceOf(Tile(2)), to = OnScreen({2, 2});
    Input::FingerDown(1, from);
    // Twenty-one moves, at 0, .05, .1 and so on up to 1 of the way, each followed by a frame, so
    // that the drag is seen on its way and not only at its goal.
    for (int i = 0; i <= 20; i++) Input::FingerMove(1, glm::mix(from, to, float(i) / 20)), driver.Frames();
    ASSERT_EQ(FirstLevel().Walls().Count(), 5);
    Session().selection->Set(nullptr);
    driver.Frames();
    Input::FingerUp(1, to);
    driver.Seconds(1);
    EXPECT_EQ(FirstLevel().Walls().Count(), 4);
    EXPECT_TRUE(Session().History().TransactionClosed());
}

// An armchair, a window and a wall each go through their own kind of dragging, so all three are
// tried. The text of the project is taken before and compared after: it must differ during the
// drag, be the same right after Escape, and stay so while the finger, which is still down, moves
// on and lifts. Escape must not go further and leave the editor's screen.
TEST_F(Adding, EscapeTakesBackWhatIsDraggedOutOfTheCatalog) {
    for (const auto& [category, index] : {std::pair("Armchairs", 0), {"Windows", 0}, {"Interior Wall", 2}}) {
        SCOPED_TRACE(category);
        const std::string before = Text();
        OpenCategory(category);
        const Vec2 from = PlaceOf(Tile(size_t(index))), to = OnScreen({2, 2}), on = OnScreen({3, 3});
        Input::FingerDown(1, from);
        for (int i = 0; i <= 20; i++) Input::FingerMove(1, glm::mix(from, to, float(i) / 20)), driver.Frames();
        // Compared inside EXPECT_FALSE, and below inside EXPECT_TRUE, because EXPECT_NE and
        // EXPECT_EQ would print the complete texts on a failure.
        EXPECT_FALSE(Text() == before);
        driver.Press(Key::Escape);
        EXPECT_TRUE(Text() == before);
        for (int i = 0; i <= 10; i++) Input::FingerMove(1, glm::mix(to, on, float(i) / 10)), driver.Frames();
        Input::FingerUp(1, on);
        driver.Seconds(1);
        EXPECT_TRUE(Text() == before);
        EXPECT_FALSE(Session().selection->Get());
        EXPECT_TRUE(Session().History().TransactionClosed() && !Session().History().CanUndo());
        EXPECT_EQ(ScreenName(), "EditorAppScreen");
        EXPECT_TRUE(Main::TopToolbar().Owner().IsActive()) << "the bars are back";
    }
}

TEST_F(Adding, APauseMayEndTheStepOfATileThatIsStillDragged) {
    OpenCategory("Armchairs");
    const Vec2 from = PlaceOf(Tile(0)), to = OnScreen({2, 2});
    const LogCapture log;
    Input::FingerDown(1, from);
    for (int i = 0; i <= 20; i++) {
        Input::FingerMove(1, glm::mix(from, to, float(i) / 20)), driver.Frames();
        // At three quarters of the way the application is paused for a frame and goes on with the
        // finger still down. The pause may close the open step, so the five moves and the lifting
        // after it meet a transaction that has already ended. They must cope with that: one item,
        // a closed history and no complaint about a second commit.
        if (i == 15) Main::Instance()->Pause(), driver.Frames(), Main::Instance()->Resume();
    }
    Input::FingerUp(1, to);
    driver.Seconds(1);
    EXPECT_EQ(Placed().size(), 1u);
    EXPECT_TRUE(Session().History().TransactionClosed());
    EXPECT_FALSE(log.Contains("already committed"));
}

// The camera looks straight down from above z = -102, about a hundred metres away from the home,
// and the item is added at the middle of the screen. Taken literally that would be far out in the
// open; the item has to be less than 10 m from the origin instead.
TEST_F(Adding, APlanThatIsPushedFarAwayStillTakesTheItemIntoTheHouse) {
    const LogCapture log;
    BaseEditorView::Current()->SetCamera({2, 20, -102}, FromEuler(90, 0, 0));
    FurnitureAdding::EmulateFurnitureAdd(Camera::ScreenSize() / 2.f, First("CornerSofa"), true);
    driver.Seconds(1);
    ASSERT_EQ(Placed().size(), 1u);
    EXPECT_LT(glm::length(Vec2(Placed()[0]->Position())), 10);
    EXPECT_EQ(log.Count(Log::Channel::Error), 0);
}

// The check for changes is called right after the adding, without a frame between them, so it
// meets an item that may still be on its way. Both rounds must end with the item in the home,
// whether it came by the button or not, which makes two sofas.
TEST_F(Adding, WhoLeavesInTheMomentInWhichSomethingIsAddedTakesItAlong) {
    const LogCapture log;
    for (const bool byButton : {true, false}) {
        FurnitureAdding::EmulateFurnitureAdd(Camera::ScreenSize() / 2.f, First("CornerSofa"), byButton);
        bool isSaved = false;
        App::CheckModified([&] { isSaved = true; });
        EXPECT_TRUE(driver.WaitFor([&] { return isSaved; }));
    }
    EXPECT_EQ(Placed().size(), 2u);
    // The opposite order: one frame after the adding the step is undone. What is left of the
    // adding must then not bring the sofa back, so there are still two after a second.
    FurnitureAdding::EmulateFurnitureAdd(Camera::ScreenSize() / 2.f, First("CornerSofa"), true);
    driver.Frames();
    Session().History().Undo();
    driver.Seconds(1);
    EXPECT_EQ(Placed().size(), 2u);
    EXPECT_EQ(log.Count(Log::Channel::Error), 0);
}

// The view is zoomed in on the middle of the left room, so the walls, where a window has to go,
// are outside of the picture. The window must be selected nonetheless, and the view must stay on
// the whole level and not switch to a single room.
TEST_F(Adding, AWindowThatComesOutOfSightIsSelectedAmongAllRooms) {
    OpenPlan(PlanOfRooms(2));
    Main::MainCamera().orthographicSize = 1;
    BaseEditorView::Current()->SetCamera({2, 20, 2}, FromEuler(90, 0, 0));
    ByButton(FurnitureCatalog::GetFurnitureById("011")->GetVariations().at(0));
    EXPECT_TRUE(Session().selection->Get().As<Opening>());
    EXPECT_TRUE(BaseEditorView::ViewRoom()->IsLevel());
}

// First the sheet is closed in two ways, by its handle and by the back key, and must lead back to
// the list both times. Then another colour is tapped: that only marks it and places nothing yet.
// The button adds the colour that was marked last and not the one the sheet was opened with,
// closes everything and leaves one step.
TEST_F(Adding, TheSheetLeadsFromColourToColourAndAddsTheLastOne) {
    OpenCategory("Sofas");
    for (const bool byBackKey : {false, true}) {
        TapTile(2);
        EXPECT_FALSE(Part("PopupRect"));
        if (byBackKey) driver.Press(Key::Escape), driver.Seconds(.8f);
        else Tap("Handle");
        EXPECT_EQ(Title(), "Sofas") << "closing the sheet leads back";
    }

    const Ref<FurnitureVariationInfo> tapped = Tile(2)->variation;
    TapTile(2);
    EXPECT_TRUE(driver.Shows(ToUpper(tapped->item->DefaultCaption())));
    EXPECT_TRUE(driver.Shows("~" + tapped->GetPriceText()));
    // Ids have the form of item, colon, variation. The colon belongs to the comparison: without it
    // an item 70 would also rule out 701 and its like.
    for (const auto& id : Ids("Similar")) EXPECT_FALSE(id.starts_with(tapped->item->id + ":"));
    const Ref<FurnitureVariationInfo> other = Tile(1, "Colors")->variation;
    // Without this the rest would prove nothing: if the second colour were the tapped one, adding
    // the wrong one of the two could not be noticed.
    ASSERT_NE(other, tapped);
    TapTile(1, "Colors");
    EXPECT_TRUE(Tile(1, "Colors")->IsSelected());
    EXPECT_TRUE(Placed().empty());

    Tap("Add to room");
    driver.Seconds(1);
    ASSERT_EQ(Placed().size(), 1u);
    EXPECT_EQ(IdOf(Placed()[0]), other->UniqueId());
    EXPECT_EQ(Session().selection->Get(), Placed()[0]);
    EXPECT_FALSE(PopupsManager::IsAnyActive());
    Session().History().Undo();
    EXPECT_FALSE(Session().History().CanUndo());
}

// The sheet slides away below the hand, and its list of similar items passes there.
TEST_F(Adding, ADoubleTapOnTheSheetsButtonAddsWhatTheSheetShowed) {
    for (const int frames : {0, 1, 2, 3}) {
        OpenCategory("Sofas");
        const Ref<FurnitureVariationInfo> tapped = Tile(2)->variation;
        TapTile(2);
        // The place of the button is read before the first tap, since afterwards the sheet moves.
        // The second tap, 0 to 3 frames later, goes to the same point of the screen, whatever lies
        // there by then. It must neither add a second item nor change which one is added.
        const Vec2 button = Rectangle::Of(driver.Find("AddToRoomButton"))->ScreenRect().Center();
        driver.TapAt(button);
        driver.Frames(frames);
        driver.TapAt(button);
        driver.Seconds(1);
        ASSERT_EQ(Placed().size(), 1u) << frames;
        EXPECT_EQ(IdOf(Placed()[0]), tapped->UniqueId()) << frames;
        Session().History().Undo();
    }
}

TEST_F(Adding, TheSheetOfAPlacedItemChangesItsSizeAndSide) {
    const auto sofa = Add(First("CornerSofa")->item->id);
    // A scale of -1.5 means one and a half times as wide and mirrored. Tapping the standard size
    // must put the width back to 1 and keep the sign, which gives -1. The entry for the own size
    // then loses its measures and reads just "Custom".
    sofa->SetScale({-1.5f, 1, 1});
    Select(sofa);
    Catalog().FurnitureDetails(sofa->Info());
    driver.Seconds(1);
    EXPECT_TRUE(Ids("Sizes").at(1).starts_with("Custom: "));
    TapTile(0, "Sizes");
    EXPECT_EQ(sofa->Scale(), Vec3(-1, 1, 1));
    EXPECT_EQ(Ids("Sizes").at(1), "Custom");
    // The same direction is tapped twice on purpose. Each tile stands for one side: the first tap
    // turns -1 into 1 and the second changes nothing. If the tile turned the sofa over each time,
    // two taps would lead back to -1.
    for (int i = 0; i < 2; i++) TapTile(1, "Directions");
    EXPECT_EQ(sofa->Scale(), Vec3(1));

    TapTile(1, "Colors");
    EXPECT_EQ(Placed().at(0), sofa) << "the sheet only shows other colours";
    Tap("Handle");
    EXPECT_FALSE(Catalog().IsOpen());
}

// Unlike the sofa above, a cabinet is replaced at once when another front is tapped, so the
// selection holds a new object. The sheet must follow it: its subtitle changes, and the size that
// is tapped next has to reach the new cabinet, whose depth goes from .8 back to 1, and not the old
// one, which is no longer in the room.
TEST_F(Adding, TheSheetOfACabinetGoesOnWithItsNewFront) {
    OpenPlan();
    const auto cabinet = Add("h90-w61-d61-base-door");
    cabinet->SetScale({1, 1, .8f});
    Select(cabinet);
    Catalog().FurnitureDetails(cabinet->Info());
    driver.Seconds(1);
    const std::string before = Part("Subtitle")->GetBelow<Label>()->Text();
    TapTile(2, "Colors");
    const auto now = Session().selection->Get().As<Furniture>();
    ASSERT_NE(now, cabinet);
    EXPECT_NE(Part("Subtitle")->GetBelow<Label>()->Text(), before);
    TapTile(0, "Sizes");
    EXPECT_EQ(now->Scale(), Vec3(1));
}

// The lamp takes over the place of the sofa and the selection, and the room still holds one item.
// The second half sends a ceiling lamp through the same list: it cannot stand where a floor lamp
// does, so its sheet opens instead and nothing is replaced. That this left no step is seen from
// the end, where a single Undo already brings back the sofa.
TEST_F(Adding, ATapReplacesTheSelectedItemOfItsKind) {
    const auto sofa = Put("701", *RoomNumber().Floor(), {1.5f, 2});
    Select(sofa);
    Catalog().ReplaceFurniture({"FloorLamp"});
    driver.Seconds(1);
    const Ref<FurnitureVariationInfo> lamp = Tile(0)->variation;
    TapTile(0);
    ASSERT_EQ(Placed().size(), 1u);
    EXPECT_EQ(IdOf(Placed()[0]), lamp->UniqueId());
    EXPECT_AT(Placed()[0]->Position(), 1.5f, 2);
    EXPECT_EQ(Session().selection->Get(), Placed()[0]);

    // Another kind only shows its sheet.
    const auto list = Make<AddOrReplaceFurnitureList>(Make<SearchInfo>());
    list->SetValue(First("CeilingLamp"));
    driver.Seconds(1);
    EXPECT_TRUE(driver.Shows("Add to room"));
    Session().History().Undo();
    EXPECT_EQ(Placed().at(0), sofa);
}

TEST_F(Adding, AWindowTakesThePlaceOfTheOneBehindTheSelectedCurtains) {
    const auto window = Put("011", Face({0, 0, 1}).Plain(), {0, 1}).As<Opening>();
    // The red marks the old window. The new one must have the same colour, which shows that the
    // material is handed on and not made anew, and that the window was replaced rather than a
    // second one added.
    window->SetSlopesMaterial(Make<MaterialData>(Color(1, 0, 0, 1)));
    const auto curtains = Add(First("Curtains")->item->id);
    Select(curtains);
    const auto other = First("SashWindow");
    Make<AddOrReplaceFurnitureList>(Make<SearchInfo>())->SetValue(other);
    const auto& openings = Face({0, 0, 1}).Plain().Openings();
    ASSERT_EQ(openings.Count(), 1);
    EXPECT_EQ(IdOf(openings[0]), other->UniqueId());
    EXPECT_EQ(openings[0]->SlopesMaterial()->color, Color(1, 0, 0, 1));
}

// Hanging curtains sets them on their window and selects that window, all in one step. The window
// itself must not move. One Undo takes off the curtain, and the window, which was put there
// before, stays.
TEST_F(Adding, CurtainsAreHungAndSelectedAsOneStep) {
    const auto window = Put("011", Face({0, 0, 1}).Plain(), {0, 1}).As<Opening>();
    const LogCapture logged;
    ByButton(First("Curtains"));
    ASSERT_TRUE(window->Curtain());
    EXPECT_EQ(Session().selection->Get(), window) << "a curtain stands for its window";
    EXPECT_TRUE(driver.Shows("Added to Windows")) << "the plan has no symbol for them";
    EXPECT_FALSE(logged.Contains("activeController is null"));
    EXPECT_AT(window->Position(), 0, 1);
    EXPECT_TRUE(Session().History().TransactionClosed());
    Session().History().Undo();
    EXPECT_FALSE(window->Curtain());
}

TEST_F(Adding, AmongAllRoomsCurtainsHangInTheOneWhereTheyAreLetGo) {
    OpenPlan(PlanOfRooms(2));
    Ref<Opening> windows[3];  // in the left room, and two in the right one
    // With i > 0 as the number of the room, window 0 goes into the left room at -1, and windows 1
    // and 2 go into the right one at 0 and 1. Two windows in one room show that curtains dropped
    // there are hung at both of them.
    for (int i = 0; i < 3; i++) windows[i] = Put("011", Face({0, 0, 1}, i > 0).Plain(), {i - 1.f, .8f}).As<Opening>();
    BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
    driver.Seconds(1);
    struct Case {
        Vec2 to;
        bool isRight;
        int frames;
    };
    const Vec3 window = ProjectHelper::GetFurnitureController(*windows[1])->GetBoxCenter();
    // Curtains are let go on a window of the right room, then far from any window in the same room
    // with a quick hand, and last in the left room, half a metre from the wall between them. The
    // room under the finger counts in each case: all of its windows get curtains, and those of the
    // other room none.
    for (const auto& [to, isRight, frames] :
         {Case{{window.x, window.z}, true, 30}, {{6, 1}, true, 2}, {{3.5f, 2}, false, 30}}) {
        SCOPED_TRACE(testing::Message() << to.x << ", " << to.y);
        OpenCategory("Curtains");
        driver.DragFrom(PlaceOf(Tile(0)), OnScreen(to), frames);
        driver.Seconds(1);
        EXPECT_EQ(bool(windows[0]->Curtain()), !isRight);
        EXPECT_EQ(bool(windows[1]->Curtain()), isRight);
        EXPECT_EQ(bool(windows[2]->Curtain()), isRight);
        EXPECT_TRUE(Session().History().TransactionClosed());
        Session().History().Undo();
        EXPECT_FALSE(windows[0]->Curtain() || windows[1]->Curtain());
    }
    // A window shows up on both faces of its wall. After the button has dressed the rooms, the
    // openings on the opposite faces, which look outside, are checked for having no curtains.
    ByButton(First("Curtains"));
    for (const bool isRight : {false, true})
        for (const Opening* outside : Face({0, 0, 1}, isRight).Opposite()->Side().Openings())
            EXPECT_FALSE(outside->Curtain());
}

// The colours make the order visible. Room 0 selected: only its window gets colour 0. Room 2,
// which has no window: colour 1 goes to the bare window 1, and window 0 keeps its own. Window 1
// selected: its room changes to colour 2. Nothing selected and nothing bare: both change to colour
// 1. The steps build on each other and can't be reordered.
TEST_F(Adding, AmongAllRoomsCurtainsByTheButtonAreForTheSelectedRoomOrForBareWindows) {
    OpenPlan(PlanOfRooms(3));
    Ref<Opening> windows[2];  // the third room has none
    for (int i = 0; i < 2; i++) windows[i] = Put("011", Face({0, 0, 1}, i).Plain(), {0, .8f}).As<Opening>();
    BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
    const auto colours = First("Curtains")->item->GetVariations();
    const auto add = [&](const Ref<DomainObject>& selected, size_t colour) {
        Session().selection->Set(selected);
        driver.Seconds(1);
        ByButton(colours.at(colour));
    };
    const auto hangs = [&](int window, size_t colour) {
        return windows[window]->Curtain() && IdOf(windows[window]->Curtain()) == colours.at(colour)->UniqueId();
    };
    add(&RoomNumber(0), 0);
    EXPECT_TRUE(hangs(0, 0) && !windows[1]->Curtain());
    add(&RoomNumber(2), 1);
    EXPECT_TRUE(hangs(0, 0) && hangs(1, 1)) << "only bare windows";
    add(windows[1], 2);
    EXPECT_TRUE(hangs(0, 0) && hangs(1, 2)) << "the selected window's room";
    add(nullptr, 1);
    EXPECT_TRUE(hangs(0, 1) && hangs(1, 1)) << "none is bare";
}

TEST_F(Adding, AmongAllRoomsTheOneThatWasSelectedBeforeTheCatalogOpenedIsMeant) {
    OpenPlan(PlanOfRooms(2));
    BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
    // Adds the first tile of a category by its sheet and tells the room by the item's middle: the
    // wall between the two rooms is at x = 4. It throws where a test would otherwise use
    // ASSERT_TRUE, because that macro returns without a value and can't be used in a function that
    // gives back a number.
    const auto roomOf = [&](const std::string& category) {
        OpenCategory(category);
        TapTile(0);
        Tap("Add to room");
        driver.Seconds(1);
        const auto added = Session().selection->Get().As<Furniture>();
        if (!added) throw std::logic_error("nothing was added");
        return BoxOf(added).Center().x < 4 ? 0 : 1;
    };
    for (const int room : {0, 1})
        for (const char* category : {"Ceiling Lamps", "Armchairs"}) {
            Session().selection->Set(&RoomNumber(room));
            driver.Seconds(1);
            EXPECT_EQ(roomOf(category), room) << category;
            Session().History().Undo();
        }

    // It may be gone by then.
    Session().selection->Set(&RoomNumber(1));
    driver.Seconds(1);
    OpenCategory("Armchairs");
    // The last wall goes while the catalog is open, and with it the selected room is no longer
    // closed. What was remembered on opening the catalog may then point to a room that doesn't
    // exist any more; the adding has to find another one and not fail.
    FirstLevel().Walls().Remove(FirstLevel().Walls()[FirstLevel().Walls().Count() - 1]);
    driver.Seconds(1);
    ByButton(First("Armchair"));
    EXPECT_TRUE(Session().selection->Get().As<Furniture>());
}

// The window is in the wall between the house and the garden and so has a face in each. The
// assertion first makes sure that the garden's side really has its opening; only then does the
// last line prove that the curtain was kept away from it.
TEST_F(Adding, AmongAllRoomsCurtainsHangInTheHouseAndNotInItsGarden) {
    OpenPlan(PlanOfRooms(2));
    RoomNumber(1).SetRoomType(document::RoomTypes::Outdoor);
    auto& inside = Face(kRight);
    const auto window = Put("011", inside.Plain(), {0, .8f}).As<Opening>();
    BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
    driver.Seconds(1);
    ASSERT_EQ(inside.Opposite()->Side().Openings().Count(), 1);
    ByButton(First("Curtains"));
    EXPECT_TRUE(window->Curtain());
    EXPECT_FALSE(inside.Opposite()->Side().Openings()[0]->Curtain());
}

TEST_F(Adding, AmongAllRoomsStairsComeIntoTheHouseAndNotIntoItsGarden) {
    // Both rooms take their turn as the house, so a search that simply takes the first or the last
    // room fails in one of the two rounds.
    for (const int house : {0, 1}) {
        OpenPlan(PlanOfRooms(2));
        RoomNumber(house).SetRoomType(RoomTypes::Livingroom);
        RoomNumber(1 - house).SetRoomType(RoomTypes::Outdoor);
        BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
        driver.Seconds(1);
        ByButton(Variation("621"));
        const Vec3 middle = BoxOf(Session().selection->Get().As<Furniture>()).Center();
        EXPECT_EQ(RoomSearch::GetRoomByPosition(middle, *BaseEditorView::ViewLevel()), &RoomShown(house));
    }
}

// The popup begins with the sofa itself and replaces it at each tap, so the room keeps a single
// item throughout. Index 3 is tapped twice: a tap on the chosen tile must leave it as it is. The
// list also takes the part of the screen away from the item, which is why the same border of 400
// is expected on different sides for a sofa at z = 1 and one at z = 3.4.
TEST_F(Adding, SimilarItemsAreTriedOneAfterTheOther) {
    const auto sofa = Put("706", *RoomNumber().Floor(), {2, 1});
    Select(sofa);
    ReplaceSimilarPopup::Create();
    driver.Seconds(1);
    EXPECT_EQ(Tile(0)->variation->UniqueId(), IdOf(sofa));
    EXPECT_GT(Gallery().Area().ScreenRect().y, 400) << "the sofa stays in sight";
    for (const size_t index : {1, 3, 3}) {
        TapTile(index);
        ASSERT_EQ(Placed().size(), 1u);
        EXPECT_EQ(IdOf(Placed()[0]), Tile(index)->variation->UniqueId());
    }
    EXPECT_TRUE(Tile(3)->IsSelected());
    // The row moves on to the chosen one: a second press at once would take the next.
    Gallery().SetScrollPos(0), driver.Frames(2);
    const Vec2 place = PlaceOf(Tile(2));
    // Both taps go to the same point, 12 frames apart, while the row is moving to the chosen tile.
    // The second one must not choose whatever has come under the finger in the meantime.
    driver.TapAt(place), driver.Frames(12), driver.TapAt(place), driver.Seconds(1);
    EXPECT_EQ(IdOf(Placed()[0]), Tile(2)->variation->UniqueId());

    Select(Put("706", *RoomNumber().Floor(), {2, 3.4f}));
    ReplaceSimilarPopup::Create();
    driver.Seconds(1);
    EXPECT_LT(Gallery().Area().ScreenRect().y, 400);

    Select(Put("582", Face({0, 0, 1}).Plain(), {0, 0}));
    // A door stands in the wall, and the popup is opened on its second group, the arches. The tap
    // replaces the door by an arch in the same wall, and the other tab still leads back to doors.
    ReplaceSimilarPopup::Create(1);
    driver.Seconds(1);
    EXPECT_LT(Gallery().Area().ScreenRect().y, 400);
    EXPECT_TRUE(std::ranges::count(Tile(0)->tags, "Arch"));
    TapTile(0);
    EXPECT_TRUE(Face({0, 0, 1}).Plain().Openings()[0]->Info()->item->IsArch());
    Tap("Doors");
    EXPECT_TRUE(std::ranges::count(Tile(0)->tags, "Door"));
}

TEST_F(Adding, AShallowCabinetOrAModularArmchairIsTheFirstOfThoseLikeIt) {
    for (const char* id : {"h90-w61-d38-base-door", "733"}) {
        const auto item = Add(id);
        Select(item);
        ReplaceSimilarPopup::Create();
        driver.Seconds(1);
        EXPECT_EQ(Tile(0)->variation->UniqueId(), IdOf(item));
    }
}

TEST_F(Adding, ATapOnABuiltInOvenMeansItsCabinet) {
    Open3D();
    const auto cabinet = Put("h90-w61-d61-base-oven", *RoomNumber().Floor(), {2, 2});
    // The cabinet is tapped from both sides, with the camera at z = .2 and at z = 3.8. A ray that
    // hits the oven and one that hits the back of the cabinet must both select the cabinet and
    // never the part inside it.
    for (const float z : {.2f, 3.8f}) {
        Look({2, 1, z}, {2, .5f, 2});
        Session().selection->Set(nullptr);
        driver.TapAt(Camera::Main()->WorldToScreen({2, .55f, 2}));
        driver.Seconds(1);
        EXPECT_EQ(Session().selection->Get(), cabinet) << z;
    }
}

// The click adds the item and leaves its list open, so the tiles that follow replace it: there is
// one item each time, at the tip's own place and with its turn of 90 degrees. With something
// standing there, the tip has served its purpose and must not be visible any longer.
TEST_F(Adding, ATipAddsAtItsPlaceOnceAndIsGoneThen) {
    const auto tip = Make<AddFurnitureByTip>(Variation("701")->item, RoomShown().Floor(), Point(1.5f, 2), 90);
    EXPECT_EQ(tip->caption, "Add Sofa");
    ASSERT_TRUE(tip->Visible());
    tip->Click();
    driver.Seconds(1);
    for (const size_t index : {0, 1}) {
        TapTile(index);
        ASSERT_EQ(Placed().size(), 1u);
        EXPECT_EQ(IdOf(Placed()[0]), Tile(index)->variation->UniqueId());
        EXPECT_AT(Placed()[0]->Position(), 1.5f, 2);
        EXPECT_EQ(Placed()[0]->Rotation(), 90);
    }
    EXPECT_FALSE(tip->Visible());
}

TEST_F(Adding, ATipForACushionIsThereWithTheSofaAndPutsItOntoThat) {
    // The last argument is a height above the floor, about that of a seat. Of the two sofas only
    // the one at (2, 2) is below the tip's point, so only that one can carry the cushion. There
    // are three items after each tile, two sofas and a cushion that is exchanged, not added again.
    const auto tip = Make<AddFurnitureByTip>(Variation("107")->item, RoomShown().Floor(), Point(1.2f, 2), 0, .44f);
    EXPECT_FALSE(tip->Visible()) << "there is only the bare floor";
    const auto other = Put("701", *RoomNumber().Floor(), {2, 3.4f}, 180),
               sofa = Put("701", *RoomNumber().Floor(), {2, 2});
    Session().selection->Set(sofa), Session().selection->Set(nullptr);
    ASSERT_TRUE(tip->Visible());
    tip->Click();
    driver.Seconds(1);
    for (const size_t index : {0, 1}) {
        TapTile(index);
        ASSERT_EQ(Placed().size(), 3u);
        EXPECT_TRUE(Stacking(Shown(Placed()[2])).RestsOn(Shown(sofa))) << index;
        EXPECT_FALSE(tip->Visible()) << index;
    }
}

TEST_F(Adding, ATipAddsAtItsVeryPlaceInAnyRoomAndAlsoBehindAWardrobe) {
    constexpr int kLast = 2;
    OpenPlan(PlanOfRooms(3));
    BaseEditorView::Current()->SetViewRoom(&RoomShown(kLast));
    const auto wardrobe = Put("1496", *RoomNumber(kLast).Floor(), {10, 3.65f});
    // The wardrobe is stretched to 3.7 m and so covers nearly the whole back wall of the third
    // room, which lies between x = 8 and 12. The second tip points to that wall at 1.2 m height,
    // behind the wardrobe. A search for a free place would move the item away; a tip must keep to
    // its very place.
    Change([&] { Shown(wardrobe).SetUserDimensions({3.7f, 2.9f, .5f}); });
    int complaints = 0;
    const auto counting = ProjectHelper::NoFreePlace.Subscribe([&](Furniture&) { complaints++; });
    const std::tuple<const char*, BasePlainController*, Point> tips[] = {
        {"701", RoomShown(kLast).Floor(), {9.5f, 1.5f}}, {"331", &Face({0, 0, 1}, kLast), {-1.3f, 1.2f}}};
    for (const auto& [id, plain, place] : tips) {
        Make<AddFurnitureByTip>(Variation(id)->item, plain, place, 0)->Click();
        driver.Seconds(1);
        TapTile(0);
        const auto& items = plain->Plain().Furniture();
        ASSERT_GT(items.Count(), 0) << id;
        // The new item is the last one of its plain, so the position can be read without relying
        // on the selection, which the list may have changed. The count of complaints at the end
        // shows that no place was given up for want of room.
        EXPECT_AT(items[items.Count() - 1]->Position(), place.X, place.Y);
        driver.Press(Key::Escape), driver.Seconds(1);
    }
    EXPECT_EQ(complaints, 0);
}

TEST_F(Adding, ByTheButtonASmallRugComesOntoTheLargeOneWhereTheRoomIsFull) {
    // The rugs come in both orders, and in both the small one must lie on top, above the large one
    // but by less than 5 mm. When the small one was there first, adding the large one has to lift
    // it. This is why the end looks at its offset again: Undo must lower it back to the floor and
    // not just remove the large rug.
    for (const bool isLargeFirst : {true, false}) {
        OpenPlan();
        Put(isLargeFirst ? "202" : "206", *RoomNumber().Floor(), {2, 2});
        ByButton(Variation(isLargeFirst ? "206" : "202"));
        ASSERT_EQ(Placed().size(), 2u);
        const Box large = BoxOf(Placed()[isLargeFirst ? 0 : 1]), small = BoxOf(Placed()[isLargeFirst ? 1 : 0]);
        EXPECT_GT(small.min.y, large.max.y) << isLargeFirst;
        EXPECT_LT(small.min.y, large.max.y + .005f) << isLargeFirst;
        Session().History().Undo();
        EXPECT_EQ(Placed().size(), 1u);
        EXPECT_LT(Placed()[0]->PlaneOffset(), .005f);
    }
}

// The ratio is width by height. For pictures the longer side is 1 m: a ratio of 2 gives 1 by .5, a
// ratio of .5 gives .5 by 1. A figure is 1.75 m high whatever its width, so .5 gives .875. The
// photo must be set on a material of the item's own, as the catalog's one is used by other items
// too.
TEST_F(Adding, APhotoBecomesAnItemOfItsProportions) {
    struct Case {
        Ref<Furniture> (*create)(const std::string&, float);
        float ratio;
        Vec3 size;
    };
    const std::string photo = "Textures/floor/wood/floor-herringbone";
    for (const Case& c :
         {Case{CustomFurniture::CreatePicture, 2, {1, .5f, .04f}},
          Case{CustomFurniture::CreatePicture, .5f, {.5f, 1, .04f}}, Case{CustomFurniture::CreateRug, 1, {1, .01f, 1}},
          Case{CustomFurniture::CreateFigure, .5f, {.875f, 1.75f, .07f}}}) {
        const auto item = c.create(photo, c.ratio);
        EXPECT_LT(glm::distance(FurnitureDimensions::SizeOf(*item), c.size), 1e-4f) << item->Info()->item->id;
        EXPECT_EQ(item->Info()->GetColorMaterial()->texturePath, photo);
        EXPECT_NE(Variation(item->Info()->item->id)->GetColorMaterial()->texturePath, photo)
            << "the catalog's is shared";
    }
    const auto first = CustomFurniture::AddFurniture(CustomFurniture::CreatePicture(photo, 1), nullptr);
    const auto second = CustomFurniture::AddFurniture(CustomFurniture::CreatePicture(photo, 2), first);
    EXPECT_EQ(Placed(), std::vector{second});
    EXPECT_LT(glm::distance(FurnitureDimensions::SizeOf(*second), {1, .5f, .04f}), 1e-4f);
    // Doubling the picture of 1 by .5 makes it 2 by 1. The next photo with a ratio of .5 takes
    // over the longer side of 2, which now is its height, and gets 1 by 2. The thickness isn't
    // taken over and is .04 again. First, second, scaling and third are four steps, hence four
    // times Undo.
    Change([&] { second->SetScale(second->Scale() * 2.f); });
    const auto third = CustomFurniture::AddFurniture(CustomFurniture::CreatePicture(photo, .5f), second);
    EXPECT_LT(glm::distance(FurnitureDimensions::SizeOf(*third), {1, 2, .04f}), 1e-4f) << "as long as the one before";
    Session().History().Undo(), Session().History().Undo();
    Session().History().Undo(), Session().History().Undo();
    EXPECT_FALSE(Session().History().CanUndo());
}

// Adding a door in this mode keeps the editor in it, and the catalog then opens on its page for
// walls, doors and windows. From there one step back leads to its first page and no further.
// Adding a sofa ends the mode, since furniture doesn't belong to it.
TEST_F(Adding, DoorsBelongToEditingRoomsAndFurnitureDoesNot) {
    AppSettingsController::ApplyStartupAppSettings("marbelvine://?appsettings&editRoomMode=true");
    Settings::AddFurnitureHintShowed.Set(true), Settings::MoveWallHintShowed.Set(true);
    ByButton(Variation("582"));
    ASSERT_TRUE(EditorHelper::EditRoomModeStrict());
    Tap("Add");  // beside the menu of the new door
    EXPECT_EQ(Title(), "Walls, Doors and Windows");
    Tap("BackButton");
    EXPECT_FALSE(Catalog().AllowBack());
    Tap("CloseButton");
    ByButton(Variation("701"));
    EXPECT_FALSE(EditorHelper::EditRoomMode());
}

TEST_F(Adding, ByTheButtonBedsStandAtAWallNightstandsBesideThemAndCabinetsInARow) {
    const auto add = [&](const std::string& tag) {
        ByButton(First(tag));
        return Session().selection->Get().As<Furniture>();
    };
    const auto apart = [&](const Ref<Furniture>& one, const Ref<Furniture>& other) {
        const Box a = BoxOf(one), b = BoxOf(other);
        // The gap between two boxes: on each axis the distance from one box to the other, or 0
        // where they overlap, and then the length of these three. Boxes from 0 to 1 and from 1.3
        // to 2 along x are .3 apart if they overlap on the other axes; touching or overlapping
        // boxes give 0.
        return glm::length(glm::max(glm::max(a.min - b.max, b.min - a.max), Vec3(0)));
    };
    // Not before the window, though that wall is as near.
    Put("011", Face(kForward).Plain(), {0, .8f});
    // The initialisers run from left to right, and the order is needed: the bed first, then the
    // nightstands that look for it. A bed with its head to the wall with the window would have a
    // rotation of 180, which is ruled out below.
    const auto bed = add("DoubleBed"), left = add("Nightstand"), right = add("Nightstand");
    EXPECT_NE(bed->Rotation(), 180);
    for (const auto& item : {bed, left, right}) {
        // The middle of the item's back: from its centre half its depth against the way it faces.
        // The smallest distance of that point to the outline of the room must be .1, which is
        // where the faces of the walls are, so each back really touches a wall.
        const Vec3 back = BoxOf(item).Center() -
                          TurnAbout(kUp, item->Rotation()) * kForward * (FurnitureDimensions::SizeOf(*item).z / 2);
        EXPECT_NEAR(std::min({back.x, back.z, 4 - back.x, 4 - back.z}), .1f, .01f);
        EXPECT_EQ(item->Rotation(), bed->Rotation());
    }
    EXPECT_LT(apart(bed, left), .01f);
    EXPECT_LT(apart(bed, right), .01f);
    // The bed is between the two nightstands, so they have to be at least its width apart; two on
    // the same side would be much closer. The copy made after the Undo is held against the same
    // numbers, as it must find the side that has become free.
    EXPECT_GT(apart(left, right), 1.5f);
    Session().History().Undo();
    EXPECT_EQ(std::ranges::count(Placed(), right), 0) << "each is one step";
    EXPECT_EQ(std::ranges::count(Placed(), left), 1);
    const auto copy = ProjectHelper::DuplicateFurniture(left);
    EXPECT_LT(apart(bed, copy), .01f) << "on the other side of the bed";
    EXPECT_GT(apart(left, copy), 1.5f);
    while (Session().History().CanUndo()) Session().History().Undo();

    const auto fridge = add("Fridge"), base = add("BaseCabinet"), upper = add("WallCabinet");
    // Fridge and base cabinet stand edge to edge, with 5 mm of tolerance. The wall cabinet is
    // compared by its gap of less than .6 and by its wall. The cooker may join the row at either
    // end, so the smaller one of its two gaps counts.
    EXPECT_LT(apart(fridge, base), .005f);
    EXPECT_LT(apart(base, upper), .6f) << "above it";
    EXPECT_EQ(Shown(upper).ParentPlain(), Shown(base).ParentPlain());
    ByButton(Variation("513"));  // a range cooker
    const auto cooker = Session().selection->Get().As<Furniture>();
    EXPECT_LT(std::min(apart(cooker, fridge), apart(cooker, base)), .005f);
    EXPECT_EQ(Shown(cooker).ParentPlain(), Shown(base).ParentPlain());
}

// In an emptied home, what an item is decides on the room. The items stay where they are, so later
// ones meet the earlier ones. A selected bedroom then overrules this for an armchair, and the
// armchair, which is selected after its adding, draws the next one to it. The coffee table still
// goes to the living room, so the selection doesn't overrule everything.
TEST_F(Adding, AmongAllRoomsWhatComesByTheButtonGoesToARoomOfItsKindOrToTheSelection) {
    LevelController& level = OpenEmptiedHome();
    const auto add = [&](const std::string& tag) {
        ByButton(First(tag));
        const auto item = Session().selection->Get().As<Furniture>();
        return RoomSearch::GetRoomByPosition(BoxOf(item).Center(), level)->GetRoom().RoomType();
    };
    for (const auto& [tag, room] : {std::pair("Sofa", RoomTypes::Livingroom),
                                    {"Toilet", RoomTypes::Bathroom},
                                    {"DoubleBed", RoomTypes::Bedroom},
                                    {"SingleBed", RoomTypes::Bedroom},
                                    {"BaseCabinet", RoomTypes::Kitchen},
                                    {"CoatRack", RoomTypes::Hall},
                                    {"Tv", RoomTypes::Livingroom}})
        EXPECT_EQ(add(tag), room) << tag;
    for (Room* room : FirstLevel().Rooms())
        if (room->RoomType() == RoomTypes::Bedroom) Session().selection->Set(room);
    driver.Seconds(1);
    EXPECT_EQ(add("Armchair"), RoomTypes::Bedroom) << "the selected room";
    EXPECT_EQ(add("Armchair"), RoomTypes::Bedroom) << "beside the other one";
    EXPECT_EQ(add("CoffeeTable"), RoomTypes::Livingroom);
}

TEST_F(Adding, AmongAllRoomsAWallThatWasSelectedIsMeantForWhatHangsUntilTheCatalogIsClosed) {
    LevelController& level = OpenEmptiedHome();
    const auto* living = AbstractController::For<AbstractRoomController>(
        FirstLevel()
            .Rooms()
            .FindAll([](const Room& each) { return each.RoomType() == RoomTypes::Livingroom; })[0]
            .Get());
    WallSideController* face = EditingContext::GetLongestWall(*living);
    // The wall is selected together with its face, as the side alone wouldn't tell which room is
    // meant. The toilet stands on the floor and belongs to a bathroom, so it must not follow a
    // selected wall of the living room.
    Session().selection->Set(&face->Side(), face);
    driver.Seconds(1);
    OpenCategory("Armchairs");
    ByButton(First("Toilet"));
    const auto toilet = Session().selection->Get().As<Furniture>();
    EXPECT_EQ(RoomSearch::GetRoomByPosition(BoxOf(toilet).Center(), level)->GetRoom().RoomType(), RoomTypes::Bathroom);

    // The catalog is closed by its button, by a tap beside it and by Escape. While it is open, the
    // wall is still the one meant for adding; after any of the three it must be forgotten, or a
    // later item would hang on a wall that nobody sees selected. The difference of the pointers in
    // the message is the number of the way.
    const std::function<void()> ways[] = {[&] { Tap("CloseButton"); },
                                          [&] {
                                              driver.TapAt({100, 400});
                                          },
                                          [&] { driver.Press(Key::Escape); }};
    for (const auto& close : ways) {
        Session().selection->Set(&face->Side(), face);
        driver.Seconds(1);
        OpenCategory("Armchairs");
        EXPECT_EQ(Session().selection->ControllerForAdding(), face);
        close(), driver.Seconds(1);
        EXPECT_FALSE(Session().selection->ControllerForAdding()) << &close - ways;
    }
}

TEST_F(Adding, AmongAllRoomsEachNewCeilingLampHangsInAnotherOneOrInTheSelectedOne) {
    OpenPlan(PackagedHome("Tutorial"));
    LevelController& level = *BaseEditorView::ViewLevel();
    BaseEditorView::Current()->SetViewRoom(&level);
    Change([&] {
        for (Room* room : FirstLevel().Rooms()) room->Ceiling()->Furniture().Clear();
    });
    driver.Seconds(1);
    const auto lamps = [](const Room* room) { return room->Ceiling()->Furniture().Count(); };
    Room* bedroom =
        FirstLevel().Rooms().FindAll([](const Room& each) { return each.RoomType() == RoomTypes::Bedroom; })[0].Get();
    // The bedroom is selected before each of the two lamps, because the first one takes over the
    // selection when it is added. Both must hang there, although the other rooms are still dark.
    for (int i = 0; i < 2; i++) {
        Session().selection->Set(bedroom);
        driver.Seconds(1);
        ByButton(First("CeilingLamp"));
        EXPECT_EQ(lamps(bedroom), i + 1);
    }
    // Counts from 1, since the bedroom has its lamps already: one press for each of the other
    // rooms. Each of them must end up with exactly one, which fails if a room is served twice or
    // left out.
    for (int i = 1; i < FirstLevel().Rooms().Count(); i++) ByButton(First("CeilingLamp"));
    for (const Room* room : FirstLevel().Rooms()) EXPECT_EQ(lamps(room), room == bedroom ? 2 : 1) << room->RoomType();
}

TEST_F(Adding, ANewCabinetIsAsHighAsTheOthers) {
    const auto heightOf = [](const Ref<Furniture>& item) { return FurnitureDimensions::SizeOf(*item).y; };
    // The third cabinet is set to .9 m on purpose. The new one must be .95 high like the two
    // others, so the height can't simply be that of the last one or of the catalog. The scale is
    // the wanted height divided by .9, the cabinet's own height. Tiles that are dragged out follow
    // the same rule.
    for (const float height : {.95f, .95f, .9f}) {
        ByButton(Variation("h90-w61-d61-base-door"));
        const auto cabinet = Session().selection->Get().As<Furniture>();
        Change([&] { cabinet->SetScale({1, height / .9f, 1}); });
    }
    ByButton(Variation("h90-w76-d61-base-drawers"));
    EXPECT_NEAR(heightOf(Session().selection->Get().As<Furniture>()), .95f, .001f);
    OpenCategory("Base Cabinets");
    const size_t before = Placed().size();
    driver.DragFrom(PlaceOf(Tile(0)), OnScreen({2, 2}), 30);
    driver.Seconds(1);
    ASSERT_EQ(Placed().size(), before + 1);
    EXPECT_NEAR(heightOf(Session().selection->Get().As<Furniture>()), .95f, .001f);
}

TEST_F(Adding, ANewWallCabinetAndASwitchHangAsHighAsTheOthers) {
    const auto footOf = [] { return BoxOf(Session().selection->Get().As<Furniture>()).min.y; };
    // As with the heights above, two of three hang at 1.15 and the last one at 1.6, and the new
    // one must join the two. The position on a wall has its height as Y, and the box's lowest
    // point is compared with it.
    for (const float foot : {1.15f, 1.15f, 1.6f}) {
        ByButton(Variation("h76-w76-d38-wall-doors"));
        const auto cabinet = Session().selection->Get().As<Furniture>();
        Change([&] { cabinet->SetPosition({cabinet->Position().X, foot}); });
    }
    ByButton(Variation("h76-w76-d38-wall-doors"));
    EXPECT_NEAR(footOf(), 1.15f, .001f);
    OpenCategory("Wall Cabinets");
    const size_t before = Placed().size();
    driver.DragFrom(PlaceOf(Tile(0)), OnScreen({2, 2}), 30);
    driver.Seconds(1);
    ASSERT_EQ(Placed().size(), before + 1);
    EXPECT_NEAR(footOf(), 1.15f, .001f);

    // Of the cabinets in another room it takes nothing.
    OpenPlan(PlanOfRooms(2));
    // The neighbour's cabinet hangs at .85. In the room that is viewed the new one must come to
    // 1.35, so what hangs in another room has no say.
    for (const char* id : {"h76-w76-d38-wall-doors", "635"}) Put(id, Face(kForward, 1).Side(), {0, .85f});
    for (const auto& [id, foot] : {std::pair("h76-w76-d38-wall-doors", 1.35f), {"635", .85f}}) {
        BaseEditorView::Current()->SetViewRoom(&RoomShown(0));
        driver.Seconds(1);
        ByButton(Variation(id));
        EXPECT_NEAR(footOf(), foot, .001f) << id;
    }
}

// Also where their wall is full.
TEST_F(Adding, AmongAllRoomsACabinetJoinsTheOthers) {
    OpenPlan(PackagedHome("Tutorial"));
    LevelController& level = *BaseEditorView::ViewLevel();
    BaseEditorView::Current()->SetViewRoom(&level);
    driver.Seconds(1);
    for (int i = 0; i < 2; i++) {
        // The selection is cleared before each round. Otherwise the cabinet of the first round
        // would be selected, and the second one would find the kitchen by it and not by the row
        // that stands there.
        Session().selection->Set(nullptr);
        ByButton(First("BaseCabinet"));
        const Vec3 place = BoxOf(Session().selection->Get().As<Furniture>()).Center();
        EXPECT_EQ(RoomSearch::GetRoomByPosition(place, level)->GetRoom().RoomType(), RoomTypes::Kitchen) << i;
    }
}

TEST_F(Adding, DoorsSwingOutOfACorridorAndThroughNoOtherOnesLeaf) {
    OpenPlan(PackagedHome("Tutorial"));
    const auto isDoor = [](const Opening& each) { return each.Info()->item->IsDoor(); };
    for (const auto& [type, count] : {std::pair(RoomTypes::Hall, 6), {RoomTypes::Kitchen, 3}}) {
        // Each round starts with a home that has no doors and an empty floor, so the doors of the
        // hall don't disturb those of the kitchen. Only floors are cleared, and RemoveAt(0) is
        // repeated until the list is empty rather than running an index over a list that shrinks.
        Change([&] {
            for (const auto& side : FirstLevel().GetAllWalls())
                for (const auto& door : side->Openings().FindAll(isDoor)) side->Openings().Remove(door);
            for (Room* room : FirstLevel().Rooms())
                while (room->Floor()->Furniture().Count() > 0) room->Floor()->Furniture().RemoveAt(0);
        });
        for (Room* room : FirstLevel().Rooms())
            if (room->RoomType() == type)
                BaseEditorView::Current()->SetViewRoom(AbstractController::For<AbstractRoomController>(room));
        driver.Seconds(1);
        for (int i = 0; i < count; i++) {
            ByButton(First("Door"));
            const auto door = Session().selection->Get().As<Opening>();
            const auto& face = static_cast<const WallSideController&>(*Shown(door).ParentPlain());
            const FreePlace::Areas leaf = RoomObstacles::LeavesOf(*door, face);
            // The leaf is the floor that the door sweeps on this face's side, and nothing at all
            // if it swings to the other side. In a hall it has to be empty, except where the other
            // side is outdoors: such a door opens into the hall.
            if (type == RoomTypes::Hall) EXPECT_EQ(leaf.empty(), !RoomSearch::IsOutdoors(*face.Opposite())) << i;
            // The new door is handed over to be left out, since it would otherwise collide with
            // its own leaf. If the leaf is empty, there is nothing to compare and the door passes.
            for (const FurnitureArea& other : RoomObstacles::In(*face.ParentRoom(), RoomObstacles::Leaves, door.Get()))
                for (const FurnitureArea& each : leaf) EXPECT_FALSE(each.IntersectsWith(other)) << type << i;
        }
    }
}

TEST_F(Adding, ByTheButtonANightstandStandsBesideABedBehindWhoseWallTheRoomGoesOn) {
    OpenPlan(PackagedHome("Corner1"));
    const auto bed = Put("801", *RoomNumber().Floor(), {0, 0}, 270);
    // The bed is put anywhere first, because its depth is needed for its place. With a rotation of
    // 270 its back points to +x, so a centre at 2.9 minus half its depth brings the back to x =
    // 2.9. The nightstand must then begin where the bed ends along z, and face the same way.
    Change([&] { bed->SetPosition({2.9f - FurnitureDimensions::SizeOf(*bed).z / 2, 3.3f}); });
    ByButton(First("Nightstand"));
    const auto nightstand = Session().selection->Get().As<Furniture>();
    EXPECT_EQ(nightstand->Rotation(), bed->Rotation());
    EXPECT_NEAR(BoxOf(nightstand).min.z, BoxOf(bed).max.z, .01f);
}

TEST_F(Adding, ByTheButtonAKettleComesOntoTheWorktopBesideSinkAndHobAndAPlateOntoTheTable) {
    std::vector<Ref<Furniture>> all;
    for (const char* id :
         {"h90-w61-d61-base-hob", "h90-w76-d61-base-sink", "h90-w61-d61-base-door", "762", "517", "110"})
        ByButton(Variation(id)), all.push_back(Session().selection->Get().As<Furniture>());
    // By number: 0 is the cabinet with the hob, 1 the one with the sink, 2 the plain one, 3 the
    // table. The kettle (4) must be on the plain worktop and the plate (5) on the table. The order
    // of the ids is therefore part of the test.
    EXPECT_TRUE(Stacking(Shown(all[4])).RestsOn(Shown(all[2])));
    EXPECT_TRUE(Stacking(Shown(all[5])).RestsOn(Shown(all[3])));
}

TEST_F(Adding, AHobThatFindsNoCabinetSaysThatItBelongsElsewhere) {
    // With a cabinet the hob lies on its worktop, more than .8 m above the floor, and nothing is
    // said. Without one it still comes into the room, but together with the message. Each round
    // must show exactly one of the two.
    for (const bool hasCabinet : {true, false}) {
        if (hasCabinet) ByButton(Variation("h90-w61-d61-base-door"));
        ByButton(Variation("501"));
        EXPECT_EQ(Session().selection->Get().As<Furniture>()->PlaneOffset() > .8f, hasCabinet);
        EXPECT_EQ(bool(driver.Shows("There is no free place here. Move it to where it fits")), !hasCabinet);
        while (Session().History().CanUndo()) Session().History().Undo();
    }
}

TEST_F(Adding, ByTheButtonARowOfWallCabinetsGoesOnRoundTheCornerWhereAWindowEndsIt) {
    for (const Vec3 wall : {kForward, -kForward, kRight, -kRight}) {
        auto& face = Face(wall);
        Put("011", face.Plain(), {.5f, .8f});
        // The corner cabinet is 66 cm wide, so .33 from the end of the face puts its edge into the
        // corner. The window at .5 leaves too little wall beside it, and the row can only go on
        // along the next wall. All four walls are tried, since the corner is at the right end of
        // each but on another side of the room.
        const float end = face.Size().Width / 2 - .33f;
        const auto corner = Put("h76-w66-d66-wall-corner", face.Plain(), {end, 1.35f});
        driver.Frames(2);
        Box row = BoxOf(corner);
        for (int i = 0; i < 2; i++) {
            ByButton(Variation("h76-w61-d38-wall-door"));
            const Box next = BoxOf(Session().selection->Get().As<Furniture>());
            // The gap between the new cabinet and the row so far, 0 where they touch. The row is
            // kept as one box that grows. Once it has gone round the corner, that box also covers
            // the floor between its two arms, so the second cabinet is checked more loosely than
            // the first.
            const Vec3 apart = glm::max(glm::max(next.min - row.max, row.min - next.max), Vec3(0));
            EXPECT_LT(glm::length(apart), .01f) << wall.x << " " << wall.z << " " << i;
            row = {glm::min(row.min, next.min), glm::max(row.max, next.max)};
        }
        while (Session().History().CanUndo()) Session().History().Undo();
    }
}

TEST_F(Adding, ByTheButtonACornerCabinetComesIntoACornerAndTheRowGoesOnFromIt) {
    for (const auto& [corner, next] : {std::pair("h90-w89-d89-base-corner", "h90-w61-d61-base-door"),
                                       {"h76-w66-d66-wall-corner", "h76-w61-d38-wall-door"}})
        for (const bool isFirst : {true, false}) {
            SCOPED_TRACE(Concat(corner, isFirst ? " first" : " second"));
            std::vector<Box> boxes;
            // Two orders, each ending with a second corner cabinet: corner, next, corner and next,
            // corner, corner. Whether the corner cabinet comes first or has to fit in with another
            // one, it must touch two walls at once.
            for (const char* each : {isFirst ? corner : next, isFirst ? next : corner, corner}) {
                ByButton(Variation(each));
                boxes.push_back(BoxOf(Session().selection->Get().As<Furniture>()));
                // This compares pointers and not texts, which works because the list holds the
                // very pointer that corner is. Ids written out again as literals could differ here
                // although they read the same.
                if (each != corner) continue;
                const Box& box = boxes.back();
                EXPECT_NEAR(std::min(box.min.x, 4 - box.max.x), .1f, .02f);
                EXPECT_NEAR(std::min(box.min.z, 4 - box.max.z), .1f, .02f);
            }
            EXPECT_GT(glm::distance(boxes[2].Center(), boxes[isFirst ? 0 : 1].Center()), 1) << "each in its own corner";
            EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
            while (Session().History().CanUndo()) Session().History().Undo();
        }
}

TEST_F(Adding, ByTheButtonARowOfCabinetsBeginsInACornerAwayFromTheDoorAndFillsItsWall) {
    for (const float x : {1.f, 3.f}) {
        const auto door = Put("582", Face(-kForward).Plain(), {Face(-kForward).ProjectTo2D({x, 0, .1f}).X, 0});
        // Which way counts as outside depends on whether the room is at the front or the back of
        // its wall. With IsBack the door swings into this room, with IsFront away from it. The
        // position is projected from a point of the room for a similar reason: the faces of a wall
        // count their X in different directions.
        Change([&] { door.As<Opening>()->SetOpenOutside(Face(-kForward).IsBack()); });
        std::vector<Ref<Furniture>> row;
        for (const char* id : {"h90-w61-d61-base-door", "h90-w61-d61-base-hob", "h90-w61-d61-base-oven",
                               "h90-w61-d61-us-base-dishwasher", "h206-w61-d61-high-doors"})
            ByButton(Variation(id)), row.push_back(Session().selection->Get().As<Furniture>());
        ByButton(First("Fridge")), row.push_back(Session().selection->Get().As<Furniture>());
        // The five cabinets of 61 cm take 3.05 m of the 3.8 m between the walls, which leaves .75
        // m for the fridge. They only fit on one wall if they leave no gaps and begin right in a
        // corner, and that corner must be more than 3 m from the door's middle.
        for (const auto& each : row) EXPECT_EQ(Shown(each).ParentPlain(), Shown(row[0]).ParentPlain()) << x;
        const Vec3 first = BoxOf(row[0]).Center();
        EXPECT_GT(glm::distance(first, {x, first.y, .1f}), 3) << first.x << " " << first.z;
        // More than that wall has room for comes to the next corner, not into the middle of a wall.
        ByButton(Variation("h90-w61-d61-base-door"));
        const Box next = BoxOf(Session().selection->Get().As<Furniture>());
        EXPECT_NEAR(std::min(next.min.x, 4 - next.max.x), .1f, .02f);
        EXPECT_NEAR(std::min(next.min.z, 4 - next.max.z), .1f, .02f);
        while (Session().History().CanUndo()) Session().History().Undo();
    }
}

TEST_F(Adding, In3DARowOfCabinetsGoesOnWhereTheCameraMustTurn) {
    App::CurrentScreen()->SetCurrentView("PanoramaView");
    driver.Seconds(1);
    std::vector<Ref<Furniture>> row;
    for (int i = 0; i < 4; i++) {
        ByButton(Variation("h90-w61-d61-base-door"));
        row.push_back(Session().selection->Get().As<Furniture>());
        EXPECT_EQ(Shown(row[size_t(i)]).ParentPlain(), Shown(row[0]).ParentPlain()) << i;
    }
    // The box is taken before the corner cabinet comes. Afterwards the row may have moved on to
    // make way, and the new cabinet has to be where the first one stood, hence the overlap with
    // the old box.
    const Box first = BoxOf(row[0]);
    ByButton(Variation("h90-w89-d89-base-corner"));
    EXPECT_TRUE(BoxOf(Session().selection->Get().As<Furniture>()).Overlaps(first)) << "it is in the row's corner";
    ByButton(Variation("h90-w61-d61-base-hob"));
    const Vec3 hob = BoxOf(Session().selection->Get().As<Furniture>()).Center();
    // Whoever looks away from it.
    BaseEditorView::Current()->SetCamera({2, 1.6f, 2}, LookRotation(Vec3(2 - hob.x, 0, 2 - hob.z)));
    driver.Frames(3);
    ByButton(Variation("514"));
    const Vec3 hood = BoxOf(Session().selection->Get().As<Furniture>()).Center();
    EXPECT_LT(glm::distance(Vec2(hob.x, hob.z), Vec2(hood.x, hood.z)), .2f);
}

TEST_F(Adding, ByTheButtonACornerCabinetThatComesLaterGetsTheCornerWhereTheRowBeginsButNoHobLeavesItsHood) {
    // In the first two cases the row moves along its wall and the corner cabinet gets the corner
    // where it began. In the third a hood hangs above the hob that stands there, so moving the hob
    // would part the two: it stays, and the corner cabinet goes elsewhere.
    const struct {
        std::vector<const char*> row;
        const char* corner;
        bool makesWay;
    } cases[] = {
        {{"h90-w61-d61-base-door", "h90-w76-d61-base-sink", "h90-w61-d61-base-hob"}, "h90-w89-d89-base-corner", true},
        {{"h76-w61-d38-wall-door", "h76-w61-d38-wall-door"}, "h76-w66-d66-wall-corner", true},
        {{"h90-w61-d61-base-hob", "514"}, "h90-w89-d89-base-corner", false}};
    for (const auto& [ids, corner, makesWay] : cases) {
        SCOPED_TRACE(Concat(corner, " ", ids.size()));
        std::vector<Ref<Furniture>> row;
        for (const char* id : ids) ByButton(Variation(id)), row.push_back(Session().selection->Get().As<Furniture>());
        const Box first = BoxOf(row[0]);
        ByButton(Variation(corner));
        const Box box = BoxOf(Session().selection->Get().As<Furniture>()), moved = BoxOf(row[0]);
        EXPECT_EQ(box.Overlaps(first), makesWay) << "it is in that corner";
        // A row that makes way shifts by more than half a metre, as a whole corner cabinet comes
        // before it, and must touch that cabinet afterwards. Otherwise nothing may move. Adding
        // and shifting are one step: a single Undo has to bring the first item back to within a
        // centimetre.
        EXPECT_EQ(glm::distance(first.Center(), moved.Center()) > .5f, makesWay);
        if (makesWay)
            EXPECT_LT(glm::length(glm::max(glm::max(box.min - moved.max, moved.min - box.max), Vec3(0))), .01f);
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
        Session().History().Undo();
        EXPECT_LT(glm::distance(BoxOf(row[0]).Center(), first.Center()), .01f) << "it is one step";
        while (Session().History().CanUndo()) Session().History().Undo();
    }
}

TEST_F(Adding, ByTheButtonACornerCabinetGetsItsCornerWhicheverWallTheRowStandsAt) {
    for (const float side : {3.6f, 5.f}) {
        OpenPlan(PlanOfRooms(1, 1, side));
        for (const Vec3 wall : {kForward, -kForward, kRight, -kRight})
            for (const float way : {-1.f, 1.f}) {
                SCOPED_TRACE(Concat(side, ": ", wall.x, " ", wall.z, " ", way));
                // The face reaches side / 2 - .1 from its middle, and half the cabinet is .305, so
                // this puts it 5 mm short of the corner. For a side of 3.6 its middle is at 1.39
                // and it ends at 1.695 of 1.7. Eight such places, two on each of four walls, must
                // all be made free for the corner cabinet.
                const float end = way * (side / 2 - .41f);
                const Box before = BoxOf(Put("h90-w61-d61-base-door", Face(wall).Plain(), {end, 0}));
                ByButton(Variation("h90-w89-d89-base-corner"));
                EXPECT_TRUE(BoxOf(Session().selection->Get().As<Furniture>()).Overlaps(before));
                EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
                while (Session().History().CanUndo()) Session().History().Undo();
            }
    }
}

TEST_F(Adding, ByTheButtonACornerCabinetOpensIntoTheRoomAlsoFromAShortWall) {
    for (const float width : {1.f, 1.2f, 1.4f, 2.f}) {
        // The outline leaves out the piece from 0 to width along x and from 0 to 2 along z. What
        // remains at the left is a niche 2 m deep along z, whose lower wall is as short as width.
        // Its corner at (0, 2) is the one that isInNiche looks for, and one of the four cabinets
        // has to come there.
        OpenPlan(RoomBuilder::Build({.shape = {{0, 4}, {4, 4}, {4, 0}, {width, 0}, {width, 2}, {0, 2}}}));
        const std::vector<Vec2> floor = FirstLevel().Rooms()[0]->Floor()->Shape();
        bool isInNiche = false;
        for (int i = 0; i < 4; i++) {
            ByButton(Variation("h90-w89-d89-base-corner"));
            const auto& cabinet = Shown(Session().selection->Get().As<Furniture>());
            const Vec3 middle = cabinet.GetBoxCenter();
            // A point .85 m from the cabinet's middle, diagonally to its front and right (.6 on
            // each axis). It must lie within the floor: for a cabinet turned the wrong way in its
            // corner it would be in or behind a wall.
            const Vec3 before = middle + cabinet.Owner().Rotation() * (kForward + kRight) * .6f;
            EXPECT_TRUE(VectorUtils::PolygonContainsPoint(floor, {before.x, before.z}))
                << width << ": " << middle.x << " " << middle.z;
            isInNiche |= middle.x < 1 && middle.z < 3;
        }
        EXPECT_TRUE(isInNiche) << width;
    }
}

TEST_F(Adding, ByTheButtonACornerCabinetStandsInNoDoorwayAndIn3DRatherInACornerOutOfSightThanInTheMiddleOfAWall) {
    const auto place = [&] {
        ByButton(Variation("h90-w89-d89-base-corner"));
        const Box box = BoxOf(Session().selection->Get().As<Furniture>());
        EXPECT_NEAR(std::min(box.min.x, 4 - box.max.x), .1f, .02f);
        EXPECT_NEAR(std::min(box.min.z, 4 - box.max.z), .1f, .02f);
        return box;
    };
    // The door opens to the other side, and the row of the next wall ends before it.
    const auto door = Put("582", Face(-kRight).Plain(), {Face(-kRight).ProjectTo2D({.1f, 0, .65f}).X, 0});
    Change([&] { door.As<Opening>()->SetOpenOutside(Face(-kRight).IsFront()); });
    // The four cabinets have their middles at 1.41, 2.02, 2.63 and 3.24, so the row begins at
    // 1.105. The corner at the origin thus looks free for a cabinet of 89 cm, but the doorway in
    // the left wall is there, from .2 to 1.1 along z. Another corner has to be taken.
    for (int i = 0; i < 4; i++)
        Put("h90-w61-d61-base-door", Face(-kForward).Plain(),
            {Face(-kForward).ProjectTo2D({1.41f + .61f * float(i), 0, .1f}).X, 0});
    const Box beside = place();
    EXPECT_TRUE(beside.min.x > 1.1f || beside.min.z > 1) << beside.min.x << " " << beside.min.z;
    while (Session().History().CanUndo()) Session().History().Undo();

    App::CurrentScreen()->SetCurrentView("PanoramaView");
    driver.Seconds(1);
    // The camera stands past the middle of the room and looks at the back wall. The cabinet is
    // still held to the same rule, a corner on both axes, even if that corner isn't in the
    // picture.
    Look({2, 1.6f, 2.6f}, {2, 1.2f, 4});
    place();
}

TEST_F(Adding, ByTheButtonNoCabinetStandsRightBeforeTheFridge) {
    const auto add = [&](const char* id) {
        ByButton(Variation(id));
        return BoxOf(Session().selection->Get().As<Furniture>());
    };
    const auto putRow = [&](int count) {
        std::vector<Ref<Furniture>> row;
        // The row begins in the right corner, with its first middle at 3.59, and goes to the left
        // by .61 each time. Four of them reach down to x = 1.455 and three to 2.065, while the
        // fridge stands at the left end of the same corner.
        for (int i = 0; i < count; i++)
            row.push_back(Put("h90-w61-d61-base-door", Face(kForward).Plain(),
                              {Face(kForward).ProjectTo2D({3.59f - .61f * float(i), 0, 3.9f}).X, 0}));
        return row;
    };
    // It stands in the corner, and the row of the next wall leaves 70 cm before it.
    const auto putFridge = [&] {
        return BoxOf(Put("511", Face(-kRight).Plain(), {Face(-kRight).ProjectTo2D({.1f, 0, 3.59f}).X, 0}));
    };
    Box fridge = putFridge();
    putRow(4);
    const Box next = add("h90-w61-d61-base-door");
    // Either the new cabinet keeps more than .6 m of floor before the fridge, or it isn't in front
    // of it at all but further along the left wall. The second part below holds a row that is
    // shifted for a corner cabinet to nearly the same distance, as moving it could close the gap
    // just as well.
    EXPECT_TRUE(next.min.x > fridge.max.x + .6f || next.max.z < fridge.min.z + .01f) << next.min.x << " " << next.min.z;
    while (Session().History().CanUndo()) Session().History().Undo();

    // Nor does the row come there when a corner cabinet wants its other end.
    fridge = putFridge();
    const auto row = putRow(3);
    add("h90-w89-d89-base-corner");
    for (const auto& each : row) EXPECT_GT(BoxOf(each).min.x, fridge.max.x + .59f);
}

TEST_F(Adding, ByTheButtonStairsLeaveRoomBeforeTheirFoot) {
    constexpr float kSide = 4.2f, kStep = .5f;
    OpenPlan(PlanOfRooms(1, 1, kSide));
    ByButton(Variation("621"));
    const auto stairs = Session().selection->Get().As<Furniture>();
    // The point half a metre before the foot of the stairs: from the middle half their length and
    // another .5 the way they face. Both of its coordinates must be between .1 and 4.1, thus
    // inside the walls of a room of 4.2 m, so that one can step off.
    const Vec3 foot = BoxOf(stairs).Center() + TurnAbout(kUp, stairs->Rotation()) * kForward *
                                                   (FurnitureDimensions::SizeOf(*stairs).z / 2 + kStep);
    for (const float at : {foot.x, foot.z}) EXPECT_NEAR(at, kSide / 2, kSide / 2 - .1f);
}

TEST_F(Adding, ByTheButtonACornerWallCabinetHangsAboveTheOneOnTheFloorAndNotAboveAHobInTheNextCorner) {
    const auto inPlan = [](const Ref<Furniture>& item) {
        const Vec3 middle = BoxOf(item).Center();
        return Vec2(middle.x, middle.z);
    };
    const auto add = [&](const char* id) {
        ByButton(Variation(id));
        return Session().selection->Get().As<Furniture>();
    };
    // Once the corner wall cabinet is the first thing to hang, and once two others are there
    // before it. In both rounds it has to come above the corner cabinet on the floor, and the
    // place above the oven has to stay free for the hood, which is added last.
    for (const int wallCabinets : {0, 2}) {
        SCOPED_TRACE(wallCabinets);
        Put("011", Face(kForward).Plain(), {0, .8f});
        const auto corner = add("h90-w89-d89-base-corner");
        for (const char* id : {"h90-w61-d61-base-door", "h90-w76-d61-base-sink", "h90-w76-d61-base-doors"}) add(id);
        const auto hob = add("h90-w61-d61-base-oven");
        for (int i = 0; i < wallCabinets; i++) add("h76-w61-d38-wall-door");
        EXPECT_LT(glm::distance(inPlan(add("h76-w66-d66-wall-corner")), inPlan(corner)), .3f);
        EXPECT_LT(glm::distance(inPlan(add("514")), inPlan(hob)), .2f);
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
        while (Session().History().CanUndo()) Session().History().Undo();
    }
}

TEST_F(Adding, ByTheButtonWallCabinetsMakeWayInTheirCornerAlsoWhereAHoodHangsAndItStaysAboveItsHob) {
    std::vector<Ref<Furniture>> added;
    for (const char* id :
         {"h90-w89-d89-base-corner", "h90-w61-d61-base-door", "h90-w76-d61-base-sink", "h90-w61-d61-base-hob", "514",
          "h76-w61-d38-wall-door", "h76-w46-d38-wall-door", "h76-w66-d66-wall-corner"}) {
        ByButton(Variation(id));
        added.push_back(Session().selection->Get().As<Furniture>());
    }
    const auto apart = [&](size_t a, size_t b) {
        const Vec3 way = BoxOf(added[a]).Center() - BoxOf(added[b]).Center();
        return glm::length(Vec2(way.x, way.z));
    };
    // By number: the hood (4) above the hob (3), and the corner wall cabinet (7) above the corner
    // cabinet (0). The two wall cabinets between them are added before the corner one and have to
    // move for it, while the hood must not move along with them.
    EXPECT_LT(apart(4, 3), .2f);
    EXPECT_LT(apart(7, 0), .3f);
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
}

TEST_F(Adding, ByTheButtonACornerCabinetLeavesTheOneInAFullRowAndTheNextRoom) {
    for (const auto& [corner, next] : {std::pair("h90-w89-d89-base-corner", "h90-w61-d61-base-door"),
                                       {"h76-w66-d66-wall-corner", "h76-w61-d38-wall-door"}}) {
        SCOPED_TRACE(corner);
        // A corner cabinet of 89 cm and five of 61 cm need 3.94 m, more than the 3.8 m of a wall,
        // so the base row has to go round a corner. The second corner cabinet then finds no row
        // that could still shift, and must go where it disturbs nothing.
        for (const char* each : {corner, next, next, next, next, next, corner}) ByButton(Variation(each));
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
        while (Session().History().CanUndo()) Session().History().Undo();
    }
    OpenPlan(PlanOfRooms(2, 1));
    // Six cabinets at steps of .62 fill the wall between the two rooms from end to end. The corner
    // cabinet must neither push them nor change over to the other room: it stands at the left wall
    // of its own, where x is .1.
    for (int i = 0; i < 6; i++) Put("h90-w61-d61-base-door", Face(kRight).Plain(), {(float(i) - 2.5f) * .62f, 0});
    ByButton(Variation("h90-w89-d89-base-corner"));
    EXPECT_NEAR(BoxOf(Session().selection->Get().As<Furniture>()).min.x, .1f, .02f);
}

TEST_F(Adding, ByTheButtonACookerHoodComesAboveTheHob) {
    for (const char* id : {"h90-w61-d61-base-hob", "513", "501"}) {
        std::vector<Box> boxes;
        for (const char* each : {"h90-w76-d61-base-sink", "h90-w61-d61-base-door", id, "514"})
            ByButton(Variation(each)), boxes.push_back(BoxOf(Session().selection->Get().As<Furniture>()));
        // Only the way in plan counts for being above; the height is checked on its own, with at
        // least .3 m between the two. The hob comes in three forms, built into a cabinet, as a
        // cooker and as a loose hob, and the cabinets before it give the hood other things to hang
        // over.
        const Vec3 way = boxes[3].Center() - boxes[2].Center();
        EXPECT_LT(glm::length(Vec2(way.x, way.z)), .2f) << id;
        EXPECT_GT(boxes[3].min.y, boxes[2].max.y + .3f) << id;
        while (Session().History().CanUndo()) Session().History().Undo();
    }
}

TEST_F(Adding, ByTheButtonAMirrorComesAboveTheWashbasin) {
    for (const char* basin : {"321", "322"})
        for (const char* mirror : {"331", "332"}) {
            SCOPED_TRACE(Concat(basin, ", ", mirror));
            std::vector<Box> boxes;
            for (const char* each : {"312", "341", basin, mirror})
                ByButton(Variation(each)), boxes.push_back(BoxOf(Session().selection->Get().As<Furniture>()));
            const Vec3 way = boxes[3].Center() - boxes[2].Center();
            EXPECT_LT(glm::length(Vec2(way.x, way.z)), .3f);
            EXPECT_GT(boxes[3].min.y, boxes[2].max.y);
            while (Session().History().CanUndo()) Session().History().Undo();
        }
}

TEST_F(Adding, ByTheButtonASecondMirrorComesAboveTheSecondWashbasin) {
    // The basins are told from the mirrors by the second digit of the id, 2 or 3, so other ids
    // can't be added here without looking at that. In the first order each basin gets its mirror
    // before the next one comes, in the second both basins are there first.
    for (const auto& order : {std::array{"321", "331", "321", "331"}, {"322", "322", "331", "332"}}) {
        std::vector<Vec3> basins, mirrors;
        for (const char* each : order) {
            ByButton(Variation(each));
            (each[1] == '2' ? basins : mirrors).push_back(BoxOf(Session().selection->Get().As<Furniture>()).Center());
        }
        for (const Vec3 basin : basins) {
            // The basin's place is given the height of the mirror, so only the distance in plan
            // counts. Exactly one mirror for each basin is asked for: two above the first and none
            // above the second would be wrong for both.
            const auto isAbove = [&](Vec3 each) { return glm::distance(each, {basin.x, each.y, basin.z}) < .3f; };
            EXPECT_EQ(std::ranges::count_if(mirrors, isAbove), 1) << order[0];
        }
        while (Session().History().CanUndo()) Session().History().Undo();
    }
}

// Also beside a window, at the screen's edge, and before a wall's front.
TEST_F(Adding, ByTheButtonWhatHangsAboveAnotherThingIsRightAboveIt) {
    struct Case {
        const char *lower, *upper;
        float x;
    };
    // The third name is no view of the application. It stands for the 2D view with a wall as its
    // target, and that target has to be handed over as a parameter before the view is switched on.
    // The assertion below makes sure that the wall view really is there, or the case would
    // silently repeat the first one.
    for (const char* view : {"Plan2DView", "PanoramaView", "before the wall"})
        for (const Case& each :
             {Case{"322", "331", .9f}, {"322", "332", 2.8f}, {"322", "091", .9f}, {"501", "514", 3}}) {
            SCOPED_TRACE(Concat(view, ": ", each.lower, ", ", each.upper));
            OpenPlan();
            const bool isAtWall = std::string_view(view) == "before the wall";
            Put("012", Face(kForward).Plain(), {0, .9f});
            const auto lower = Put(each.lower, *RoomNumber().Floor(), {each.x, 3.65f});
            if (isAtWall)
                App::CurrentScreen()->AddCustomParameter(Plan2DView::TargetPlainParamName,
                                                         Ref<AbstractPlain>(&Face(kForward).Side()));
            App::CurrentScreen()->SetCurrentView(isAtWall ? "Plan2DView" : view, true);
            driver.Seconds(1);
            ASSERT_EQ(EditorHelper::IsWall2D(), isAtWall);
            ByButton(Variation(each.upper));
            const Box box = BoxOf(Session().selection->Get().As<Furniture>());
            // The upper thing has to keep the x of the lower one to 2 cm, although the window in
            // the middle of the wall would allow more light or room elsewhere. Reaching beyond z =
            // 3.85 means that it hangs on the back wall, whose face is at 3.9.
            EXPECT_NEAR(box.Center().x, each.x, .02f);
            EXPECT_GT(box.max.z, 3.85f);
            EXPECT_GT(box.min.y, BoxOf(lower).max.y);
        }
}

TEST_F(Adding, ByTheButtonASecondMirrorLeavesAWashbasinBelowAWindowWhoseMirrorHangsBesideThat) {
    Put("012", Face(kForward).Plain(), {0, .9f});
    Put("322", *RoomNumber().Floor(), {2, 3.65f});
    ByButton(Variation("331"));
    // The first basin stands below the window and has its mirror beside that, so nothing hangs
    // right above it. The second mirror must not take this for a basin without one: it belongs to
    // the new basin at the right wall, at z = 1.5.
    Put("321", *RoomNumber().Floor(), {3.65f, 1.5f}, 90);
    ByButton(Variation("331"));
    const Vec3 second = BoxOf(Session().selection->Get().As<Furniture>()).Center();
    EXPECT_LT(glm::distance(Vec2(second.x, second.z), Vec2(3.88f, 1.5f)), .1f) << second.x << " " << second.z;
}

TEST_F(Adding, ByTheButtonWallCabinetsHangAboveTheRowAndLeaveThePlaceAboveTheHobToTheHood) {
    const auto add = [&](const char* id) {
        ByButton(Variation(id));
        return BoxOf(Session().selection->Get().As<Furniture>()).Center();
    };
    add("h90-w61-d61-base-door");
    const Vec3 hob = add("h90-w61-d61-base-hob");
    add("h90-w61-d61-base-door");
    // The floor row runs along one wall, so wall cabinets above it share the z of the hob to
    // within 20 cm. The three that follow are more than the wall holds; they may go anywhere
    // except above the hob, which the hood at the end shows by having the same x as the hob.
    for (int i = 0; i < 3; i++) EXPECT_NEAR(add("h76-w61-d38-wall-door").z, hob.z, .2f) << i;
    // More than that wall has room for.
    for (int i = 0; i < 3; i++) add("h76-w61-d38-wall-door");
    EXPECT_NEAR(add("514").x, hob.x, .02f);
}

// The hob is narrower than its cabinet and the hood, and a window may end above it.
TEST_F(Adding, ByTheButtonWallCabinetsLeaveRoomForTheHoodAboveAHobThatLiesOnACabinetAlsoBesideAWindow) {
    for (const bool hasWindow : {false, true}) {
        if (hasWindow) Put("011", Face(kForward).Plain(), {-.88f, .8f});
        for (const float along : {-.61f, 0.f, .61f}) Put("h90-w61-d61-base-door", Face(kForward).Plain(), {along, 0});
        ByButton(Variation("501"));
        const Vec3 hob = BoxOf(Session().selection->Get().As<Furniture>()).Center();
        // Six of 61 cm would cover 3.66 m of a wall of 3.8 m and thus the place above the hob as
        // well, if they only asked for bare wall. The hood that comes after them must still find
        // it free.
        for (int i = 0; i < 6; i++) ByButton(Variation("h76-w61-d38-wall-door"));
        ByButton(Variation("514"));
        const Vec3 hood = BoxOf(Session().selection->Get().As<Furniture>()).Center();
        EXPECT_NEAR(hood.x, hob.x, .03f) << hasWindow;
        EXPECT_NEAR(hood.z, hob.z, .2f) << hasWindow;
        while (Session().History().CanUndo()) Session().History().Undo();
    }
}

TEST_F(Adding, ByTheButtonACookerHoodHangsOnTheWallBehindAHobThatStandsInACorner) {
    for (const Vec3 wall : {kForward, -kForward, kRight, -kRight})
        for (const float aside : {-1.f, 1.f}) {
            auto& face = Face(wall);
            // Half of the cabinet's width and a little more, so that it stands at the very end of
            // the wall. There the side wall is as near to the hob as the one behind it, and only
            // the latter is right for the hood: both items must have the same parent plain.
            const float end = face.Size().Width / 2 - .32f;
            const auto hob = Put("h90-w61-d61-base-hob", face.Plain(), {aside * end, .455f - face.Size().Height / 2});
            ByButton(Variation("514"));
            const auto hood = Session().selection->Get().As<Furniture>();
            EXPECT_EQ(Shown(hood).ParentPlain(), Shown(hob).ParentPlain()) << wall.x << " " << wall.z << " " << aside;
            while (Session().History().CanUndo()) Session().History().Undo();
        }
}

TEST_F(Adding, ByTheButtonACookerHoodHangsBesideTheWindowAboveTheHobAndNotNearTheFloor) {
    App::CurrentScreen()->SetCurrentView("PanoramaView");
    driver.Seconds(1);
    for (const float x : {-.95f, .95f}) Put("011", Face(kForward).Plain(), {x, .8f});
    for (const char* id : {"h90-w61-d61-base-door", "h90-w61-d61-base-hob"}) ByButton(Variation(id));
    const Box hob = BoxOf(Session().selection->Get().As<Furniture>());
    ByButton(Variation("514"));
    EXPECT_GT(BoxOf(Session().selection->Get().As<Furniture>()).min.y, hob.max.y + .3f);
}

TEST_F(Adding, ByTheButtonAWallHungToiletARadiatorAndASocketHangWhereTheyAreOfUse) {
    // The numbers are the greatest height that the top of each may reach. They keep the toilet,
    // the radiator and the socket from being treated like pictures, which go to the height of the
    // eyes.
    for (const auto& [id, highest] : {std::pair("312", .5f), {"342", .8f}, {"636", .4f}}) {
        ByButton(Variation(id));
        EXPECT_LT(BoxOf(Session().selection->Get().As<Furniture>()).max.y, highest) << id;
    }
}

TEST_F(Adding, ByTheButtonFurnitureStandsBeforeSockets) {
    const auto addSockets = [&](std::initializer_list<float> places) {
        for (const Vec3 wall : {kForward, -kForward, kRight, -kRight})
            for (const float x : places) Put("636", Face(wall).Side(), {x, .3f});
    };
    // A socket in the middle of each wall must not split the row. Five cabinets side by side are
    // 3.05 m long, and the longer side of the box around them shows any gap, whichever wall they
    // stand at.
    addSockets({0});
    std::vector<Ref<Furniture>> row;
    for (int i = 0; i < 5; i++)
        ByButton(Variation("h90-w61-d61-base-door")), row.push_back(Session().selection->Get().As<Furniture>());
    Box all;
    for (const auto& each : row) all.Grow(BoxOf(each).min), all.Grow(BoxOf(each).max);
    EXPECT_NEAR(std::max(all.Size().x, all.Size().z), 5 * .61f, .02f) << "without a gap";
    addSockets({-1.2f, -.4f, .4f, 1.2f});
    ByButton(First("Sideboard"));
    const Box box = BoxOf(Session().selection->Get().As<Furniture>());
    // The distance to the nearest of the four wall faces, which are at .1 and 3.9. Less than a
    // centimetre means that the item stands against a wall, even though the walls are now full of
    // sockets. The same expression is used for this further below.
    EXPECT_LT(std::min({box.min.x - .1f, box.min.z - .1f, 3.9f - box.max.x, 3.9f - box.max.z}), .01f);
}

TEST_F(Adding, ByTheButtonThingsComeAgainstAndOntoTiles) {
    const auto tile = [&](const char* category, AbstractPlain& surface, Point place, Vec3 size) {
        const auto panel =
            Make<MaterialRegionVariationInfo>(Make<MaterialData>(Color(1, 1, 1)), category)->CreateFurniture();
        panel->SetPosition(place);
        // The panel is made from a cube of half a metre, so a scale of twice the wanted size gives
        // that size: 3.8 m needs 7.6. With 3.8 m the tiles cover walls and floor from face to
        // face, and nothing finds a bare spot.
        panel->SetScale(size * 2.f);  // of a cube of half a metre
        Change([&] { surface.Furniture().Add(panel); });
    };
    for (const Vec3 wall : {kForward, -kForward, kRight, -kRight})
        tile("WallRegion", Face(wall).Side(), {}, {3.8f, 2, .005f});
    tile("FloorRegion", *RoomNumber().Floor(), {2, 2}, {3.8f, .005f, 3.8f});
    bool isFull = false;
    const auto full = ProjectHelper::NoFreePlace.Subscribe([&](Furniture&) { isFull = true; });
    // Being 5 mm thick, the tiles must count as part of the wall and not as something in the way.
    // Items therefore have to reach the wall to within a centimetre, stay below 1.2 m instead of
    // climbing over the tiles, and never report that there is no place.
    for (const char* id : {"311", "321", "312", "636", "635"}) {
        SCOPED_TRACE(id);
        ByButton(Variation(id));
        const Box box = BoxOf(Session().selection->Get().As<Furniture>());
        EXPECT_LT(std::min({box.min.x - .1f, box.min.z - .1f, 3.9f - box.max.x, 3.9f - box.max.z}), .01f);
        EXPECT_LT(box.min.y, 1.2f) << "not above the tiles";
        EXPECT_FALSE(isFull);
    }
    ByButton(First("Door"));
    EXPECT_TRUE(Session().selection->Get().As<Opening>());
    EXPECT_FALSE(isFull);
}

TEST_F(Adding, ByTheButtonPicturesHangSideBySideOnAnotherWallRatherThanBelowWindows) {
    App::CurrentScreen()->SetCurrentView("PanoramaView");
    driver.Seconds(1);
    for (const float x : {-.95f, .95f}) Put("011", Face(kForward).Plain(), {x, .8f});
    std::vector<Box> boxes;
    for (int i = 0; i < 3; i++) {
        ByButton(Variation("083"));
        boxes.push_back(BoxOf(Session().selection->Get().As<Furniture>()));
        // Above 1 m rules out the strip below the windows, and an equal lowest edge to within a
        // centimetre makes the three pictures a row.
        EXPECT_GT(boxes[size_t(i)].min.y, 1);
        EXPECT_NEAR(boxes[size_t(i)].min.y, boxes[0].min.y, .01f);
    }
}

TEST_F(Adding, ByTheButtonNothingHangsBehindCurtains) {
    const auto window = Put("011", Face(kForward).Plain(), {0, .8f}).As<Opening>();
    ByButton(First("Curtains"));
    ShowPlan(&Face(kForward).Plain());
    driver.Seconds(1);
    Box curtains = BoxOf(window->Curtain());
    // Curtains hang a little before the wall. The box is stretched to the wall's surface so that a
    // switch or a picture in the gap behind them counts as overlapping, too.
    curtains.Grow(Face(kForward).ProjectTo3D({0, 1}));  // as far as the wall
    for (const char* id : {"635", "083", "636", "083"}) {
        ByButton(Variation(id));
        EXPECT_FALSE(BoxOf(Session().selection->Get().As<Furniture>()).Overlaps(curtains)) << id;
    }
}

// They are wider than their window, which the plan doesn't show.
TEST_F(Adding, ByTheButtonAWardrobeStandsBesideTheCurtains) {
    std::vector<Ref<Opening>> windows;
    // Every wall gets a window at .9, so that the wardrobe can't avoid the curtains by choosing a
    // wall without any. It must still touch a wall, beside the curtains and not before them.
    for (const Vec3 wall : {kForward, -kForward, kRight, -kRight})
        windows.push_back(Put("011", Face(wall).Plain(), {.9f, .8f}).As<Opening>());
    ByButton(First("Curtains"));
    ByButton(Variation("861"));
    const Box wardrobe = BoxOf(Session().selection->Get().As<Furniture>());
    for (const auto& window : windows) EXPECT_FALSE(wardrobe.Overlaps(BoxOf(window->Curtain())));
    EXPECT_NEAR(std::min({wardrobe.min.x, wardrobe.min.z, 4 - wardrobe.max.x, 4 - wardrobe.max.z}), .1f, .01f);
}

TEST_F(Adding, ByTheButtonNothingStandsWhereADoorOpensWhileThereIsAnotherPlace) {
    // In a corner, opening into the room over (0.55 ... 1.45, 0.1 ... 1), with its hinge at either end.
    for (const float side : {1.f, -1.f}) {
        const auto door = Put("582", Face(-kForward).Plain(), {Face(-kForward).ProjectTo2D({1, 0, .1f}).X, 0});
        Change([&] { door->SetScale({side, 1, 1}), door.As<Opening>()->SetOpenOutside(Face(-kForward).IsBack()); });
        // The direction from the door's middle to its hinge, as it points in the room. The door is
        // .9 wide with its middle at x = 1, so the hinge is at 1.45 or at .55, and the leaf swings
        // on the other side of it. A negative scale mirrors the door and thereby changes the end.
        const Vec3 across = TurnAbout(kUp, Face(-kForward).Angle()) * kRight * side;
        const Vec2 hinge(1 + across.x * .45f, .1f);
        for (const char* kind : {"Fridge", "BaseCabinet", "BaseCabinet", "BaseCabinet", "BaseCabinet", "BaseCabinet",
                                 "BaseCabinet", "Chest", "DoubleBed", "Chair", "Chair"}) {
            ByButton(First(kind));
            const auto item = Session().selection->Get().As<Furniture>();
            const Box box = BoxOf(item);
            // The point of the item's box that is nearest to the hinge. The leaf sweeps a quarter
            // circle with a radius of .9, so this point must be more than .89 away. An item that
            // lies wholly behind the hinge is let off by isOnSide, as the leaf never gets there.
            const Vec2 nearest = glm::clamp(hinge, Vec2(box.min.x, box.min.z), Vec2(box.max.x, box.max.z));
            const bool isOnSide = (box.max.x - hinge.x) * -across.x > .01f || (hinge.x - box.min.x) * across.x > .01f;
            EXPECT_TRUE(!isOnSide || glm::distance(nearest, hinge) > .89f)
                << kind << " at " << nearest.x << ", " << nearest.y;
        }
        while (Session().History().CanUndo()) Session().History().Undo();
    }
}

TEST_F(Adding, ThePlanShowsASlidingDoorWithinItsWall) {
    const WallSideController& face = Face(-kForward);
    const auto reachOf = [&](const char* id) {
        const auto door = Put(id, Face(-kForward).Plain(), {face.ProjectTo2D({1.5f, 0, .1f}).X, 0}).As<Opening>();
        Change([&] { door->SetOpenOutside(face.IsBack()); });
        const auto* shown = AbstractController::For<OpeningFurnitureController>(door.Get());
        // The size across the wall of the panel that the plan draws and that can be hit. For a
        // door that swings it includes the leaf, more than .8 m; a sliding one must not go beyond
        // the thickness of its wall, or it would keep free a floor that it never uses.
        const float reach = shown->Owner().Find("openingPanel")->Get<BoxCollider>()->WorldBounds().Size().z;
        while (Session().History().CanUndo()) Session().History().Undo();
        return reach;
    };
    EXPECT_GT(reachOf("582"), .8f);
    EXPECT_LT(reachOf("587"), face.Side().Thickness() + .01f);
}

TEST_F(Adding, ThePlanShowsAGapDownToTheFloorAsADoorway) {
    const WallSideController& face = Face(-kForward);
    const auto drawingOf = [&](const char* id, float height) {
        const auto gap = Put(id, face.Plain(), {face.ProjectTo2D({1.5f, 0, .1f}).X, height}).As<Opening>();
        Change([&] { gap->SetOpenOutside(face.IsBack()); });
        const auto* shown = AbstractController::For<OpeningFurnitureController>(gap.Get());
        const Ref<Mesh> mesh = shown->Owner().Find("openingPanel")->Get<MeshRenderer>()->SharedMesh();
        while (Session().History().CanUndo()) Session().History().Undo();
        return mesh;
    };
    const auto doorway = drawingOf("592", 0);
    // The drawings are compared as shared meshes, so equal means the very same one. At 1.05 the
    // second gap reaches down to the floor and has to look like a doorway; half a metre higher it
    // doesn't, and has to be drawn in another way. The height decides here and not the model.
    EXPECT_EQ(drawingOf("593", 1.05f), doorway);
    EXPECT_NE(drawingOf("593", 1.6f), doorway) << "a hatch";
}

TEST_F(Adding, ByTheButtonAWardrobeStandsAtTheLastFreePieceOfWallRatherThanWhereADoorOpens) {
    for (const bool hasWindow : {false, true}) {
        OpenPlan(PlanOfRooms(1, 1, 2.53f));
        // Its leaf swings over (0.1 ... 0.9, 0.15 ... 0.95): beside it a wardrobe fits with 3 cm to spare.
        auto& left = Face(-kRight);
        const auto door = Put("582", left.Plain(), {left.ProjectTo2D({.1f, 0, .55f}).X, 0}).As<Opening>();
        // The scale of -.8 / .9 mirrors the door and makes it .8 wide instead of .9. Between its
        // leaf, which ends at x = .9, and the right wall's face at 2.43 there remain 1.53 m of the
        // back wall, the last piece where the wardrobe fits.
        Change([&] { door->SetScale({-.8f / .9f, 1, 1}), door->SetOpenOutside(left.IsBack()); });
        auto& back = Face(-kForward);
        if (hasWindow) Put("011", back.Plain(), {back.ProjectTo2D({1.5f, 0, .1f}).X, .8f});
        Put("803", *RoomNumber().Floor(), {1.39f, 1.94f}, 90);
        ByButton(Variation("861"));
        const Box box = BoxOf(Session().selection->Get().As<Furniture>());
        // In the second round a window is in that very piece of wall. Standing before a window is
        // still better than standing where the door opens, so the expected place is the same in
        // both rounds.
        EXPECT_LT(box.min.z, .12f) << hasWindow;
        EXPECT_GT(box.min.x, .85f) << hasWindow;
    }
}

TEST_F(Adding, ByTheButtonThingsForTablesComeOntoThemAndCushionsOntoTheSofa) {
    struct Case {
        const char *carrier, *thing;
        int fit;  // so many of them
    };
    for (const Case& c : {Case{"746", "845", 1}, Case{"747", "846", 1}, Case{"881", "883", 1}, Case{"741", "102", 3},
                          Case{"701", "107", 2}, Case{"801", "107", 2}, Case{"771", "887", 2}}) {
        ByButton(Variation("863"));  // nothing goes onto a wardrobe
        ByButton(Variation(c.carrier));
        const auto carrier = Session().selection->Get().As<Furniture>();
        // The first c.fit things must be on their carrier. Beyond that some more may still find
        // room there; the first one that doesn't has to stand on the floor, and the loop ends with
        // it. The wardrobe, added before, is there to tempt: its top is free, but nothing may go
        // up there.
        for (int i = 0; i < c.fit + 8; i++) {
            ByButton(Variation(c.thing));
            const auto thing = Session().selection->Get().As<Furniture>();
            const bool isOn = Stacking(Shown(thing)).RestsOn(Shown(carrier));
            EXPECT_TRUE(isOn || i >= c.fit) << c.thing << " on " << c.carrier << ", number " << i;
            EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "") << c.thing << " on " << c.carrier;
            if (isOn) continue;
            EXPECT_EQ(thing->PlaneOffset(), 0) << "the others stand on the floor";
            break;
        }
        while (Session().History().CanUndo()) Session().History().Undo();
    }
}

TEST_F(Adding, ByTheButtonThingsComeOntoTheDeskAlsoBelowAShelfOrARaisedBed) {
    for (const bool isBed : {false, true}) {
        Put("746", *RoomNumber().Floor(), {.5f, .4f});
        const auto desk = Put("771", *RoomNumber().Floor(), {2, 3.55f}, 180);
        // The bed is lifted to 1.4 m above the desk, the shelf hangs at 1.5 m. Either covers the
        // desk as seen from above, so a search that takes whatever is on top would miss it. The
        // nightstand in the corner is free and must not be preferred.
        if (isBed) Put("803", *RoomNumber().Floor(), {2, 3.4f}, 90, 1.4f);
        else Put("875", Face({0, 0, 1}).Plain(), {0, 1.5f});
        for (const char* thing : {"847", "887"}) {
            ByButton(Variation(thing));
            EXPECT_TRUE(Stacking(Shown(Session().selection->Get().As<Furniture>())).RestsOn(Shown(desk)))
                << thing << (isBed ? " below a bed" : " below a shelf");
        }
        while (Session().History().CanUndo()) Session().History().Undo();
    }
}

TEST_F(Adding, AmongAllRoomsAThingForTablesStaysInTheSelectedRoomAndBesideOthersLikeIt) {
    OpenPlan(PlanOfRooms(2));
    BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
    const auto nightstand = Put("746", *RoomNumber(0).Floor(), {2, 3.6f}),
               desk = Put("771", *RoomNumber(1).Floor(), {6, 3.6f});
    const auto addsOnto = [&](const Ref<Furniture>& carrier) {
        ByButton(Variation("845"));
        return Stacking(Shown(Session().selection->Get().As<Furniture>())).RestsOn(Shown(carrier));
    };
    Session().selection->Set(&RoomNumber(1));
    driver.Seconds(1);
    // The selected room decides first, so the lamp goes to the desk. It is then selected itself,
    // and the next one joins it there. Without a selection the nightstand, where such a lamp
    // belongs rather, wins although it is in the other room.
    EXPECT_TRUE(addsOnto(desk));
    EXPECT_TRUE(addsOnto(desk)) << "beside the selected one";
    Session().selection->Set(nullptr);
    driver.Seconds(1);
    EXPECT_TRUE(addsOnto(nightstand));
    // There is no table for a chair.
    Put("761", *RoomNumber(0).Floor(), {2, 2});
    // Only room 0 has a table, but room 1 is selected: the chair stays at x > 4 without a table
    // rather than leave the chosen room.
    Session().selection->Set(&RoomNumber(1));
    driver.Seconds(1);
    ByButton(Variation("781"));
    EXPECT_GT(BoxOf(Session().selection->Get().As<Furniture>()).Center().x, 4);
}

TEST_F(Adding, ABenchIsDrawnLongAndAPoufRound) {
    EXPECT_EQ(Wire2DFurnitureHelper::GetSymbol(*Variation("712")->item), "furniture/rectangle");
    EXPECT_EQ(Wire2DFurnitureHelper::GetSymbol(*Variation("711")->item), "furniture/pouf");
}

TEST_F(Adding, ByTheButtonChairsComeToTheirTableAndFaceIt) {
    struct Case {
        const char *table, *chair;
        int seats;
    };
    for (const Case& c : {Case{"761", "781", 8}, Case{"762", "781", 4}, Case{"771", "786", 1}, Case{"531", "532", 4},
                          Case{"641", "642", 6}}) {
        EXPECT_EQ(Wire2DFurnitureHelper::GetSymbol(*Variation(c.chair)->item), "furniture/chair") << c.chair;
        ByButton(Variation(c.table));
        const auto table = Session().selection->Get().As<Furniture>();
        for (int i = 0; i <= c.seats; i++) {
            ByButton(Variation(c.chair));
            const auto chair = Session().selection->Get().As<Furniture>();
            // The table's middle as seen from the chair: turned back by the chair's rotation, z is
            // how far ahead it is and x how far aside. Less half the chair's depth this is the
            // distance from its front edge, and it must be half the table's depth or half its
            // width, depending on the side where the chair stands. A chair that faces away has a
            // negative z and fails.
            const Vec3 way =
                TurnAbout(kUp, -chair->Rotation()) * (Shown(table).GetBoxCenter() - Shown(chair).GetBoxCenter());
            const float toEdge = way.z - chair->Depth() / 2;
            const bool isAtTable =
                std::min(std::abs(toEdge - table->Depth() / 2), std::abs(toEdge - table->Width() / 2)) < .01f &&
                std::abs(way.x) < table->Width() / 2;
            // One chair more than there are seats is added. It must not be at the table, so the
            // number of seats is checked from both sides.
            EXPECT_EQ(isAtTable, i < c.seats) << c.chair << " number " << i << " at " << c.table;
            EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "") << c.chair << " number " << i << " at " << c.table;
        }
        while (Session().History().CanUndo()) Session().History().Undo();
    }
}

// Which has gaps between its slats.
TEST_F(Adding, ByTheButtonChairsAndFlowersComeToAGardenTableAlsoBelowAParasol) {
    const auto table = Put("641", *RoomNumber().Floor(), {2, 2});
    for (const bool hasParasol : {false, true}) {
        if (hasParasol) Put("645", *RoomNumber().Floor(), {2, 2});
        ByButton(Variation("642"));
        const auto chair = Session().selection->Get().As<Furniture>();
        // The floor's Y is the room's z. The chair stands before or behind the table, and half of
        // both depths between the middles means that they touch. The parasol, which in the second
        // round covers them both from above, must change nothing about this.
        EXPECT_NEAR(std::abs(chair->Position().Y - 2), (table->Depth() + chair->Depth()) / 2, .01f) << hasParasol;
        ByButton(Variation("238"));
        const auto flowers = Session().selection->Get().As<Furniture>();
        EXPECT_TRUE(Stacking(Shown(flowers)).RestsOn(Shown(table))) << hasParasol;
    }
}

TEST_F(Adding, ByTheButtonAParasolComesOverTheGardenTable) {
    OpenPlan(PlanOfRooms(1, 1, 8));
    const auto table = Put("641", *RoomNumber().Floor(), {4, 4});
    ByButton(Variation("645"));
    const auto parasol = Session().selection->Get().As<Furniture>();
    const float apart = Point::Distance(parasol->Position(), table->Position());
    // The foot stands outside of the table, but less than half the parasol's width from the
    // table's middle, so that this is in the shade. It needs the 8 m of this room; the next test
    // has the opposite case.
    EXPECT_GT(apart, table->Depth() / 2);
    EXPECT_LT(apart, parasol->Width() / 2);
}

TEST_F(Adding, ByTheButtonAParasolGoesThroughItsTableOnASmallTerraceAndIsSeenIn3D) {
    OpenPlan(PlanOfRooms(1, 1, 4.4f));
    const auto table = Put("641", *RoomNumber().Floor(), {2.2f, 2.2f});
    for (const char* id : {"642", "642", "642", "642", "238"}) ByButton(Variation(id));
    const auto flowers = Session().selection->Get().As<Furniture>();
    int refusals = 0;
    const Subscription counting = ProjectHelper::NoFreePlace.Subscribe([&](Furniture&) { refusals++; });
    ByButton(Variation("645"));
    const auto parasol = Session().selection->Get().As<Furniture>();
    EXPECT_EQ(refusals, 0);
    // Four chairs leave no room for the foot beside the table, so it goes through the table: on
    // its middle line, inside its top, and clear of the vase that already stands there. This
    // counts as a proper place, hence no refusal.
    EXPECT_NEAR(parasol->Position().Y, table->Position().Y, .01f);
    EXPECT_LT(Point::Distance(parasol->Position(), table->Position()), table->Width() / 2);
    EXPECT_GT(Point::Distance(parasol->Position(), flowers->Position()), flowers->Width() / 2);
    Open3D(Session().project);
    Look({.6f, 1.6f, .6f}, {2.2f, 1.6f, 2.2f});
    EXPECT_TRUE(Shown(parasol).Visible());
}

TEST_F(Adding, ByTheButtonToiletAndBasinStandAtWallsAlsoWhereAllOfTheRoomIsInTheDoorsWay) {
    for (const bool opensOut : {false, true}) {
        OpenPlan(PlanOfRooms(1, 1, 1.4f));
        auto& wall = Face(kRight);
        const auto door = Put("584", wall.Plain(), {0, 0}).As<Opening>();
        Change([&] { door->SetOpenOutside(wall.IsBack() != opensOut); });
        for (const char* id : {"311", "321"}) {
            ByButton(Variation(id));
            const Box box = BoxOf(Session().selection->Get().As<Furniture>());
            // The faces of the walls are .1 from the outline, so less than .11 means touching one.
            // In a room of 1.4 m the leaf sweeps nearly everything when it opens inwards; the rule
            // about doors then has to give way, but not the one that these things stand at a wall.
            EXPECT_LT(std::min({box.min.x, box.min.z, 1.4f - box.max.x, 1.4f - box.max.z}), .11f) << id << opensOut;
        }
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "") << opensOut;
    }
}

TEST_F(Adding, AWardrobeThatFindsNoPlaceButWhereADoorOpensSaysSo) {
    // Only the last metre before the right wall is free, and the door is in its middle.
    const auto filling = Put("1496", *RoomNumber().Floor(), {1.5f, 2});
    // Filled like this, x from .1 to 2.9 is taken over the full depth, and one metre remains
    // before the right wall. The door is added only in the second round and stays out of the first
    // by the order of the values; the Undo at the end takes back just the wardrobe.
    Change([&] { Shown(filling).SetUserDimensions({2.8f, 2, 3.8f}); });
    for (const bool hasDoor : {false, true}) {
        if (hasDoor) {
            auto& wall = Face(kRight);
            const auto door = Put("582", wall.Plain(), {0, 0}).As<Opening>();
            Change([&] { door->SetOpenOutside(wall.IsBack()); });
        }
        ByButton(Variation("861"));
        const Box box = BoxOf(Session().selection->Get().As<Furniture>());
        EXPECT_GT(box.min.x, 2.85f);
        EXPECT_EQ(bool(driver.Shows("There is no free place here. Move it to where it fits")), hasDoor)
            << box.min.z << " " << box.max.z;
        Session().History().Undo();
    }
}

TEST_F(Adding, ByTheButtonNothingStandsInTheDoorwayOfASmallBathroom) {
    for (const float side : {1.5f, 1.7f, 2.f})
        for (const bool opensOut : {false, true}) {
            OpenPlan(PlanOfRooms(1, 1, side));
            auto& wall = Face(kRight);
            const auto door = Put("584", wall.Plain(), {0, 0}).As<Opening>();
            Change([&] { door->SetOpenOutside(wall.IsBack() != opensOut); });
            for (const char* id : {"311", "321", "351"}) {
                ByButton(Variation(id));
                const Box box = BoxOf(Session().selection->Get().As<Furniture>()), way = BoxOf(door);
                // An item is in the doorway if it comes within 4 cm of the wall's face (side - .1)
                // and overlaps the door by more than 10 cm along the wall. Standing elsewhere on
                // the swept floor isn't counted here, as a room of 1.5 m may have nothing else.
                const bool isInDoorway =
                    box.max.x > side - .14f && box.min.z < way.max.z - .1f && box.max.z > way.min.z + .1f;
                EXPECT_FALSE(isInDoorway) << id << " " << side << opensOut;
            }
        }
}

TEST_F(Adding, ByTheButtonASecondBedLeavesRoomBeforeADoorThatOpensOutwards) {
    for (const float at : {-.9f, -.4f}) {
        OpenPlan();
        auto& wall = Face(kRight);
        const auto door = Put("582", wall.Plain(), {at, 0}).As<Opening>();
        Change([&] { door->SetOpenOutside(wall.IsFront()); });
        for (const char* kind : {"SingleBed", "Wardrobe", "Desk", "SingleBed"}) {
            ByButton(First(kind));
            const Box box = BoxOf(Session().selection->Get().As<Furniture>()), way = BoxOf(door);
            // Items that share a piece of z with the door must end at 3.31, which leaves .6 m to
            // the wall's face at 3.9, plus a centimetre of tolerance. The others may go right up
            // to the wall. A door that opens outwards sweeps nothing in this room, so it is the
            // way through it that is kept free.
            const bool isBefore = box.min.z < way.max.z - .01f && box.max.z > way.min.z + .01f;
            EXPECT_LT(box.max.x, isBefore ? 3.31f : 3.91f) << kind << " " << at;
        }
    }
}

TEST_F(Adding, ByTheButtonWhatIsHighOrHasABackStandsAtAWall) {
    ByButton(First("CoffeeTable"));
    for (const char* kind : {"Tv", "FloorLamp", "StandPlant", "FloorLamp", "StandPlant", "ClothesRail",
                             "BathroomCabinet", "Workbench", "BuiltIn", "LaundryBasket"}) {
        ByButton(First(kind));
        const Box box = BoxOf(Session().selection->Get().As<Furniture>());
        EXPECT_LT(std::min({box.min.x - .1f, box.min.z - .1f, 3.9f - box.max.x, 3.9f - box.max.z}), .01f) << kind;
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "") << kind;
    }
}

TEST_F(Adding, In3DWhatBelongsToAWallComesToTheOneBehindThePersonWhenNoOtherIsFree) {
    Open3D();
    Look({2, 1.6f, .3f}, {2, .9f, 3});
    for (const float x : {.6f, 1.5f, 2.4f, 3.3f})
        for (const Vec3 way : {kForward, kRight, -kRight}) Put("861", Face(way).Side(), {x - 2, 0});
    ByButton(First("ClothesRail"));
    EXPECT_LT(BoxOf(Session().selection->Get().As<Furniture>()).min.z, .11f);
}

TEST_F(Adding, In3DALampForTablesRatherComesOntoOneOutOfSightThanOntoTheFloor) {
    Open3D();
    const auto seen = Put("746", *RoomNumber().Floor(), {2, 3.6f}),
               behind = Put("746", *RoomNumber().Floor(), {3, .4f});
    Look({2, 1.6f, 1}, {2, .9f, 3});
    // A nightstand has room for one such lamp. The first goes to the one in the picture, and the
    // second, which finds that taken, to the one behind the camera. The order of the two is part
    // of the expectation.
    for (const auto& nightstand : {seen, behind}) {
        ByButton(Variation("845"));
        EXPECT_TRUE(Stacking(Shown(Session().selection->Get().As<Furniture>())).RestsOn(Shown(nightstand)));
    }
}

TEST_F(Adding, ByTheButtonAChairComesToTheFarSideOfItsTableWhenOnlyThatIsOnTheScreen) {
    Open3D();
    Put("761", *RoomNumber().Floor(), {2, 2});
    Look({2, 1.6f, .3f}, {2, .9f, 3});
    ByButton(First("DiningChair"));
    const auto chair = Session().selection->Get().As<Furniture>();
    // The table is .9 deep, so its far edge is at 2.45, and the chair's middle is half its depth
    // beyond that. Its X is compared with itself: along the table any seat will do.
    EXPECT_AT(chair->Position(), chair->Position().X, 2 + .45f + chair->Depth() / 2);
}

TEST_F(Adding, In3DChairsComeToTheirTableAlsoOutOfSightButToNoneBehindAWall) {
    Open3D(PlanOfRooms(2));
    BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
    Put("761", *RoomNumber(1).Floor(), {6, 2});
    const auto add = [&] {
        // The camera is set again for every chair, since adding in 3D may turn it. The first chair
        // finds a table only in the next room and must stay in this one, at x < 4. With a table at
        // (2, 2) the four after it have to touch that, including those on the side that the camera
        // doesn't see.
        Look({2, 1.6f, 1.5f}, {2, .9f, 3});
        ByButton(First("DiningChair"));
        return BoxOf(Session().selection->Get().As<Furniture>());
    };
    EXPECT_LT(add().max.x, 4);
    const Box table = BoxOf(Put("761", *RoomNumber().Floor(), {2, 2}));
    for (int i = 0; i < 4; i++) {
        const Box chair = add();
        EXPECT_LT(glm::length(glm::max(glm::max(chair.min - table.max, table.min - chair.max), Vec3(0))), .01f) << i;
    }
}

TEST_F(Adding, ByTheButtonASideboardStandsAtAWallAlsoOutOfSight) {
    // The camera is moved 50 m aside, so no part of the room is in the picture, and the item is
    // added without a point on the screen. It still has to end up against a wall.
    Main::MainCamera().Owner().SetPosition(Main::MainCamera().Owner().Position() + kRight * 50.f);
    FurnitureAdding::AddFurniture(First("Sideboard"));
    driver.Seconds(1);
    ASSERT_EQ(Placed().size(), 1u);
    const Box box = BoxOf(Placed()[0]);
    EXPECT_LT(std::min({box.min.x - .1f, box.min.z - .1f, 3.9f - box.max.x, 3.9f - box.max.z}), .01f);
}

TEST_F(Adding, InASmallBedroomAWardrobeStandsAtAWallCloseToTheBedNotInTheMiddle) {
    const auto bed = Put("801", *RoomNumber().Floor(), {2.5f, 2}, 270);
    Change([&] { bed->SetScale({1.1f, 1, 1.2f}); });
    Put("582", Face(-kRight).Side(), {0, 0});
    ByButton(Variation("861"));
    const Box box = BoxOf(Session().selection->Get().As<Furniture>());
    EXPECT_LT(std::min({box.min.x - .1f, box.min.z - .1f, 3.9f - box.max.x, 3.9f - box.max.z}), .01f);
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
}

TEST_F(Adding, InAFullLivingRoomOneSitsAtTheDeskAndNotBetweenItAndTheSofa) {
    // As it is packaged, and with the round inner sizes that a new room gets.
    const std::string shape = NewProjectsStorage::GetProject("Rectangular")->GetProjectPath();
    for (const auto& home : {PackagedHome("Rectangular"), RoomBuilder::Build({.shapeProjectPath = shape})}) {
        OpenPlan(home);
        for (const char* id : {"703", "741", "881", "883", "721", "868"}) ByButton(Variation(id));
        ByButton(Variation("771"));
        const auto desk = Session().selection->Get().As<Furniture>();
        ByButton(Variation("786"));
        const auto chair = Session().selection->Get().As<Furniture>();
        // The chair's middle as seen from the desk. It must be right before the desk, with their
        // edges touching, and not stick out beyond either end. The room is filled first, so that
        // the sofa group is close enough to draw the chair away.
        const Vec3 way = TurnAbout(kUp, -desk->Rotation()) * (Shown(chair).GetBoxCenter() - Shown(desk).GetBoxCenter());
        EXPECT_NEAR(way.z, (desk->Depth() + chair->Depth()) / 2, .01f);
        EXPECT_LT(std::abs(way.x), (desk->Width() - chair->Width()) / 2);
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
    }
}

// It fills one wall, so that the hob comes between the windows.
TEST_F(Adding, InANewKitchenTheHoodHangsAboveTheHobAndTwoChairsLeaveItFree) {
    const std::string shape = NewProjectsStorage::GetProject("Rectangular")->GetProjectPath();
    OpenPlan(RoomBuilder::Build({.shapeProjectPath = shape}));
    std::vector<Vec3> places;
    for (const char* id : {"h90-w30-d61-base-door", "h90-w76-d61-base-sink", "h90-w61-d61-base-door",
                           "h90-w61-d61-base-door", "h90-w61-d61-base-hob", "514", "762", "781", "781"}) {
        ByButton(Variation(id));
        places.push_back(Shown(Session().selection->Get().As<Furniture>()).GetBoxCenter());
    }
    // The distance in plan between two of the nine items, by their number in the list above: 4 is
    // the hob, 5 the hood, 6 the table, 7 and 8 the chairs. Both chairs must be within a metre of
    // the table and more than a metre from the hob.
    const auto apart = [&](size_t a, size_t b) {
        return glm::distance(Vec2(places[a].x, places[a].z), {places[b].x, places[b].z});
    };
    EXPECT_LT(apart(5, 4), .2f);
    for (const size_t chair : {7, 8}) {
        EXPECT_LT(apart(chair, 6), 1);
        EXPECT_GT(apart(chair, 4), 1);
    }
}

TEST_F(Adding, AWardrobeRatherStandsRightBesideAWindowThanWhereOneGetsIntoBed) {
    OpenPlan(PlanOfRooms(1, 1, 3.5f));
    const auto bed = Put("801", *RoomNumber().Floor(), {1.75f, 1.17f});
    Put("582", Face(-kRight).Side(), {0, 0});
    Put("011", Face(kForward).Side(), {-.5f, .9f});
    ByButton(Variation("861"));
    EXPECT_GT(BoxOf(Session().selection->Get().As<Furniture>()).min.z, BoxOf(bed).max.z + .4f);
    EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
}

TEST_F(Adding, AnArchComesToNoHalfWallHoweverNear) {
    // The half wall is only 1.2 m high and stands free in the room, close to the back wall, which
    // three windows nearly fill. An arch would find plenty of length on it, but it needs a full
    // wall. The count of 8 is three windows and the arch, seen from two sides each.
    const auto half = ProjectHelper::CreateWall({1.5f, 2.5f}, {3.5f, 2.5f}, 1.2f, .1f, nullptr, false, false);
    Change([&] { FirstLevel().Walls().Add(half); });
    WallSideController& face = Face({0, 0, 1});
    for (const float x : {-1.2f, 0.f, 1.2f}) Put("011", face.Side(), {x, .8f});
    const auto arch = First("Arch")->CreateFurniture();
    Change(
        [&] { ProjectHelper::AddFurniture(arch, &RoomShown(), &face, BaseEditorView::ViewLevel(), {}, true, false); });
    EXPECT_EQ(half->Front()->Openings().Count() + half->Back()->Openings().Count(), 0);
    EXPECT_EQ(Placed().size(), 8u) << "each on both faces of its wall";
}

TEST_F(Adding, InARoomWithARecessTheBacksAreAtItsWallsNotInLineWithThem) {
    OpenPlan(PackagedHome("Corner1"));
    const auto outline = RoomShown().Shape();
    for (const char* tag : {"DoubleBed", "Nightstand", "Nightstand", "Wardrobe", "Chest", "Sideboard"}) {
        ByButton(First(tag));
        const auto item = Session().selection->Get().As<Furniture>();
        const Vec3 half = FurnitureDimensions::SizeOf(*item) / 2.f;
        for (const float side : {-.9f, .9f}) {
            // Two points 3 cm behind the back, near its left and its right end. Both must be
            // outside of the room's outline. Where a wall steps back, an item could be in line
            // with one part of it and still have floor behind the other end; a single point in the
            // middle might miss that.
            const Vec3 behind = TurnAbout(kUp, item->Rotation()) * Vec3(side * half.x, 0, -half.z - .03f);
            EXPECT_FALSE(VectorUtils::PolygonContainsPoint(outline, Vec2(item->Position()) + Vec2(behind.x, behind.z)))
                << tag << " at " << item->Position().ToString();
        }
    }
}

TEST_F(Adding, WhatCannotBeAddedSaysWhy) {
    ByButton(First("Curtains"));
    EXPECT_TRUE(driver.Shows("Curtains need a window. Add one first"));
    EXPECT_TRUE(Session().History().TransactionClosed());

    App::CurrentScreen()->SetCurrentView("PanoramaView");
    driver.Seconds(6);
    ByButton(Variation("1499"));
    EXPECT_TRUE(driver.Shows("Walls up to the ceiling are added in the 2D plan"));
    EXPECT_FALSE(Session().History().CanUndo());
}

TEST_F(Adding, AFullRoomAndAMissingModelSaySo) {
    for (int i = 0; i < 4; i++) Add("011");  // in the middle of each wall: no second one fits beside it
    ByButton(Variation("011"));
    EXPECT_TRUE(driver.Shows("There is no free place here. Move it to where it fits"));
    driver.Seconds(6);

    // An info of its own is made from the entity before the path is changed, so that the catalog's
    // entry keeps its model. The model at the new path doesn't exist, and the room has to show a
    // box and the message instead of failing.
    const auto item = Make<FurnitureInfo>(Variation("741")->item->entity);
    item->path = "Assets/Resources/Models/tables/gone/Model/gone.glb";
    const LogCapture log;
    Change([&] { RoomNumber().Floor()->Furniture().Add(item->DefaultVariation()->CreateFurniture()); });
    driver.Seconds(1);
    EXPECT_TRUE(driver.Shows("A model could not be loaded. A box stands in its place"));
}

TEST_F(Adding, TheBannerTellsHowFarTheLoadingIs) {
    int left = 20;
    bool isStopped = false;
    int completed = 0;
    const auto start = [&] {
        StartRoutine(Session(), DownloadDialogController::ProcessDownloading(
                                    &Canvas::ToolbarLayer().Owner(), "", [&] { return left; },
                                    [&] { return isStopped; }, [&] { completed++; }));
    };
    start();
    // The share is taken of the 20 that were left at the start: 10 left are 50 %. It never reads
    // less than 10, so 1 of 20 done, which is 5 %, still gives 10, and so does a number that has
    // grown to 25, which would otherwise be negative.
    for (const auto& [now, percent] : {std::pair(20, "10"), {19, "10"}, {10, "50"}, {25, "10"}}) {
        left = now;
        driver.Frames(2);
        EXPECT_TRUE(driver.Shows(std::string("Loading furniture: ") + percent + "%"));
    }
    // Being stopped ends the banner and counts as completed once. Started again with nothing left,
    // the routine ends at once, without a frame, and calls back for the second time. This is why
    // the count is already 2 right after start().
    isStopped = true;
    driver.Frames(2);
    EXPECT_FALSE(driver.Find("Pill"));
    isStopped = false, left = 0;
    start();
    EXPECT_EQ(completed, 2);
}

TEST_F(Adding, ByTheButtonTheRowOfCabinetsGoesOnBelowAWindowAlsoWithAHobAndATap) {
    App::CurrentScreen()->SetCurrentView("PanoramaView");
    driver.Seconds(1);
    // Both sills are lower than a worktop of .9 m, so the window seems to be in the way of
    // everything below it. The row must still go on from the cabinet at the wall's middle.
    for (const float sill : {.8f, .6f}) {
        Put("011", Face(kForward).Plain(), {0, sill});
        std::vector<Box> row{BoxOf(Put("h90-w46-d61-base-door", Face(kForward).Plain(), {0, 0}))};
        for (const char* id : {"h90-w76-d61-base-sink", "h90-w61-d61-base-hob"})
            ByButton(Variation(id)), row.push_back(BoxOf(Session().selection->Get().As<Furniture>()));
        // The new cabinets may join on either side, so the boxes are put in order along x first.
        // Then each must begin where the one before ends, to within 2 cm.
        std::ranges::sort(row, {}, [](const Box& each) { return each.min.x; });
        EXPECT_NEAR(row[0].max.x, row[1].min.x, .02f) << sill;
        EXPECT_NEAR(row[1].max.x, row[2].min.x, .02f) << sill;
        while (Session().History().CanUndo()) Session().History().Undo();
    }
}

}  // namespace app
