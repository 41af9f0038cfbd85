/*
 * Drives the editor with taps, drags and keys and checks when the menu of the selected item comes
 * up, where it stands and what closes it. Much of it is about time: a press shortly after another
 * may be the second half of a double tap, so the tests wait between steps or deliberately press
 * twice within .1 s. The results are read from ContextToolbar, the session's selection, the viewed
 * room and the name of the screen.
 */
#include "app/editor/context_menu/ContextToolbar.h"

#include "app/editor/furnishing/FurnishedEditor.h"
#include "app/editor/furniture_edit/RemoveCommands.h"
#include "app/editor/scene/EditorCanvas.h"
#include "app/editor/views3d/PanoramaView.h"
#include "app/editor_screen/ViewCommands.h"
#include "app/ui/Screens.h"
#include "app/ui/commands/DomainCommand.h"
#include "app/ui/popups/NotificationBox.h"

using namespace app;

namespace {

// Counts its clicks; offered for every item.
struct Counting final : DomainCommand {
    // Shown only while the active controller is a draggable piece of furniture, so the floor's
    // menu doesn't offer it.
    void OnSelectionChanged() override { SetVisible(bool(activeController.As<DraggableFurnitureController>())); }
    void Click() override { clicks++; }
    int clicks = 0;
};

class ContextMenuInEditor : public FurnishedEditor {
protected:
    void OpenWithTable() {
        OpenPlan();
        table = Put("781", *RoomNumber().Floor(), {2, 2});
        // The command is also kept in the member, as the tests read its clicks later.
        ContextToolbar::Menu()->AddToolbarButton(Make<ToolbarButton>(command = Make<Counting>(), "Building"));
    }
    // The default wait lets a tap stand on its own; with .1 the next tap can still join it into a
    // double tap.
    void TapPlan(Vec2 plan, float wait = 1) {
        driver.TapAt(Camera::Main()->WorldToScreen({plan.x, 0, plan.y}));
        driver.Seconds(wait);
    }
    static bool HasToolbars() { return Main::TopToolbar().Owner().IsActive(); }

    Ref<Furniture> table;
    Ref<Counting> command;
};

}  // namespace

TEST_F(ContextMenuInEditor, ATapShowsItAndTheNextOneHidesIt) {
    OpenWithTable();
    TapPlan({2, 2});
    EXPECT_TRUE(ContextToolbar::IsShown());
    // The menu of an item takes the place of the top toolbar, while that of the floor, further
    // down, leaves it there.
    EXPECT_FALSE(HasToolbars());
    TapPlan({2, 2});
    EXPECT_FALSE(ContextToolbar::IsShown());
    EXPECT_TRUE(HasToolbars());

    // A tap on the floor beside it only closes the item's menu; the next one opens the floor's.
    TapPlan({2, 2});
    TapPlan({3.6f, .4f});
    EXPECT_FALSE(ContextToolbar::IsShown());
    TapPlan({3.6f, .4f});
    EXPECT_TRUE(ContextToolbar::IsShown());
    EXPECT_TRUE(HasToolbars());

    // Outside the house nothing is selected any more, so there is none to be rid of.
    TapPlan({2, 2});
    TapPlan({-1, 2});
    EXPECT_FALSE(ContextToolbar::IsShown());
    TapPlan({3.6f, .4f});
    EXPECT_TRUE(ContextToolbar::IsShown());

    // Escape closes the menu and nothing more; the editor stays open.
    driver.Press(Key::Escape);
    EXPECT_FALSE(ContextToolbar::IsShown());
    EXPECT_EQ(ScreenName(), "EditorAppScreen");
}

TEST_F(ContextMenuInEditor, ASlowTapShowsIt) {
    OpenWithTable();
    // The button is held for a whole second before it is let go, and this must still count as a
    // tap.
    Input::MouseMove(PixelsOf({2, 0, 2})), Input::MouseDown(MouseButton::Left), driver.Seconds(1);
    Input::MouseUp(MouseButton::Left), driver.Seconds(1);
    EXPECT_TRUE(ContextToolbar::IsShown());
}

TEST_F(ContextMenuInEditor, ANoticeStaysWhileOneTapsAndMovesThePlanAndKeepsNoToolbarsAway) {
    OpenWithTable();
    TapPlan({2, 2});
    NotificationBox::Show("Saved");
    driver.Seconds(.5f);
    TapPlan({3.6f, .4f});
    EXPECT_FALSE(ContextToolbar::IsShown());
    // The notice is still up here, but only the item's menu may keep the toolbar away, and that
    // has just been closed.
    EXPECT_TRUE(HasToolbars());
    // It starts at x -1, outside the house, so that it moves the plan and not a piece in it.
    driver.DragFrom(PixelsOf({-1, 0, 2}), PixelsOf({-1, 0, 3}));
    driver.Seconds(.5f);
    EXPECT_TRUE(driver.Shows("Saved"));
}

TEST_F(ContextMenuInEditor, ACornerHasItsOwnBesideThatOfItsWall) {
    OpenPlan();
    EditorHelper::SetEditRoomMode(true);
    driver.Seconds(1);
    for (const Vec2 corner : {Vec2(0, 4), Vec2(4, 4)}) {
        // The wall's menu is open when the corner is tapped. That must bring up the corner's own
        // menu, and only a second tap on the corner closes it.
        for (const Vec2 place : {Vec2(2, 4), corner}) {
            TapPlan(place);
            EXPECT_TRUE(ContextToolbar::IsShown()) << place.x;
        }
        TapPlan(corner);
        EXPECT_FALSE(ContextToolbar::IsShown());
    }
    EditorHelper::SetEditRoomMode(false);
}

TEST_F(ContextMenuInEditor, EscapeGoesBackOneStepAtATime) {
    OpenPlan(PlanOfRooms(2));
    table = Put("781", *RoomNumber().Floor(), {2, 2});
    BaseEditorView::Current()->PanToController(RoomShown(), RoomShown().Floor()->Center3(), false);
    driver.Seconds(2);
    ASSERT_FALSE(BaseEditorView::ViewRoom()->IsLevel());
    TapPlan({2, 2});
    const auto press = [&] { driver.Press(Key::Escape), driver.Seconds(2); };
    // One press takes back one thing, in this order: the menu, the selection, the single room,
    // then the drawing of walls, and last the editor itself.
    press();
    EXPECT_FALSE(ContextToolbar::IsShown());
    EXPECT_TRUE(Session().selection->Get());
    press();
    EXPECT_FALSE(Session().selection->Get());
    EXPECT_FALSE(BaseEditorView::ViewRoom()->IsLevel());
    press();
    EXPECT_TRUE(BaseEditorView::ViewRoom()->IsLevel()) << "all rooms";
    EditorHelper::SetDrawWallsMode(true);
    press();
    EXPECT_FALSE(EditorHelper::DrawWallsMode());
    EXPECT_EQ(ScreenName(), "EditorAppScreen");
    press();
    EXPECT_EQ(ScreenName(), "HomeAppScreen");
}

// The way out of the editor has the same place.
TEST_F(ContextMenuInEditor, TwoQuickPressesOnTheWayBackToAllRoomsDontLeaveIt) {
    OpenPlan(PlanOfRooms(2));
    BaseEditorView::Current()->PanToController(RoomShown(), RoomShown().Floor()->Center3(), false);
    driver.Seconds(2);
    TapPlan({2, 2});
    ASSERT_TRUE(ContextToolbar::IsShown());
    // The place is read before the first tap, because that tap changes what is shown there. The
    // second one then falls on the same pixels.
    const Rect button = Rectangle::Of(driver.Find("2-#RoomAllMany-BackToAllRooms"))->ScreenRect();
    const Vec2 arrow(button.x + 20, button.Center().y);
    driver.TapAt(arrow), driver.Seconds(.1f), driver.TapAt(arrow);
    driver.Seconds(2);
    EXPECT_FALSE(ContextToolbar::IsShown()) << "the room's, which nothing shows any more";
    ASSERT_EQ(ScreenName(), "EditorAppScreen");
    EXPECT_TRUE(BaseEditorView::ViewRoom()->IsLevel());
}

TEST_F(ContextMenuInEditor, TwoQuickPressesThatEndAModeDontLeaveTheEditor) {
    OpenPlan();
    const auto press = [&](const char* name) {
        // Inside the lambda a failed assertion leaves only the lambda, and the test goes on with
        // the next mode.
        ASSERT_TRUE(driver.Find(name)) << name;
        const Vec2 button = Rectangle::Of(driver.Find(name))->ScreenRect().Center();
        driver.TapAt(button), driver.Seconds(.1f), driver.TapAt(button);
        driver.Seconds(2);
        EXPECT_EQ(ScreenName(), "EditorAppScreen") << name;
    };
    ASSERT_TRUE(driver.Tap("Draw walls"));
    driver.Seconds(1);
    press("Done");
    EXPECT_FALSE(EditorHelper::DrawWallsMode());
    EditorHelper::SetIsMeasuringMode(true);
    driver.Seconds(1);
    press("Back");
    EXPECT_FALSE(EditorHelper::IsMeasuringMode());
}

TEST_F(ContextMenuInEditor, TwoQuickPressesBeginToDrawWalls) {
    OpenPlan();
    const Vec2 button = Rectangle::Of(driver.Find("Draw walls"))->ScreenRect().Center();
    // The first tap begins the mode and the second, .1 s later, must not end it again.
    driver.TapAt(button), driver.Seconds(.1f), driver.TapAt(button);
    EXPECT_TRUE(EditorHelper::DrawWallsMode());
    // After another .4 s a tap on the same place counts again, and ends the mode.
    driver.Seconds(.4f);
    driver.TapAt(button);
    EXPECT_FALSE(EditorHelper::DrawWallsMode());
}

TEST_F(ContextMenuInEditor, TwoQuickPressesOnRemoveDontWalkToWhatIsBehind) {
    Open(PlanOfRooms(), "ScreenView=WalkView");
    const auto table = Put("781", *RoomNumber().Floor(), {2, 3});
    const Vec3 eye(2, 1.5f, .5f);
    Look(eye, {2, .3f, 3});
    driver.TapAt(PixelsOf(BoxOf(table).Center()));
    driver.Seconds(1);
    ASSERT_TRUE(ContextToolbar::IsShown());
    // Asked for while the menu is open. After the first tap the table is gone, and the second must
    // not be taken as a step towards the floor behind.
    const Vec2 button = ContextToolbar::Menu()->GetButton<RemoveItem>()->ItemTemplate()->ScreenRect().Center();
    driver.TapAt(button), driver.Seconds(.1f), driver.TapAt(button);
    driver.Seconds(2);
    EXPECT_FALSE(RoomNumber().Floor()->Furniture().Contains(table));
    // The eye must be where it was put: a walk would have moved it by more than .01.
    EXPECT_LT(glm::distance(Main::MainCamera().Owner().Position(), eye), .01f);
}

TEST_F(ContextMenuInEditor, ACopyThatComesBehindThePersonIsShown) {
    Open(PlanOfRooms(), "ScreenView=WalkView");
    const auto bed = Put("801", *RoomNumber().Floor(), {1.1f, 2.9f});
    Look({1.9f, 1.5f, 2.1f}, {.9f, .3f, 3.1f});
    driver.TapAt(PixelsOf(BoxOf(bed).Center()));
    driver.Seconds(1);
    ASSERT_TRUE(driver.Tap("Duplicate"));
    driver.Seconds(2);
    const auto* copy = dynamic_cast<DraggableFurnitureController*>(EditorHelper::Selection()->ActiveController().Get());
    // The copy must be the selected one, so the controller has to hold another item than the bed.
    ASSERT_TRUE(copy && &copy->Item() != bed.Get());
    const Vec3 seen = Main::MainCamera().WorldToScreen(copy->GetBoxCenter());
    // The depth is checked as well, because a point behind the camera can also fall within the
    // screen's rectangle.
    EXPECT_GT(seen.z, 0);
    EXPECT_TRUE(Rect(0, 0, 1280, 800).Contains(Vec2(seen))) << seen.x << " " << seen.y << " " << seen.z;
}

TEST_F(ContextMenuInEditor, DragsDoubleTapsAndLostSelectionsLeaveItHidden) {
    OpenWithTable();
    TapPlan({2, 2});
    driver.DragFrom({30, 400}, {90, 400});
    driver.Seconds(2);
    EXPECT_FALSE(ContextToolbar::IsShown());

    TapPlan({2, 2});
    ASSERT_TRUE(ContextToolbar::IsShown());
    // Removed through the document and not by the menu's own button, so the menu has to notice
    // that its item is gone.
    Change([&] { RoomNumber().Floor()->Furniture().Remove(table); });
    EXPECT_FALSE(ContextToolbar::IsShown());
    EXPECT_TRUE(HasToolbars());

    // The table is no longer there, so this double tap falls on the floor, whose menu must not
    // come up either.
    TapPlan({2, 2}, .1f);
    TapPlan({2, 2});
    EXPECT_FALSE(ContextToolbar::IsShown());
}

TEST_F(ContextMenuInEditor, ItsButtonsWaitOutADoubleTap) {
    OpenWithTable();
    TapPlan({2, 2}, .1f);
    EXPECT_TRUE(driver.Tap("Building"));
    // The button came only .1 s after the tap that opened the menu, so it may belong to a double
    // tap and isn't counted. A second later the same button works.
    EXPECT_EQ(command->clicks, 0);
    driver.Seconds(1);
    EXPECT_TRUE(driver.Tap("Building"));
    EXPECT_EQ(command->clicks, 1);
}

TEST_F(ContextMenuInEditor, RotateStaysUnderThePointerForAWholeTurn) {
    OpenPlan(PlanOfRooms(2, 2));
    const auto bed = Put("801", *RoomNumber().Floor(), RoomNumber().Center());
    TapPlan(RoomNumber().Center());
    ASSERT_TRUE(driver.Find("Rotate"));
    // Read once and used for all the turns: if the menu moved along with the bed, a later tap
    // would miss.
    const Vec2 button = Rectangle::Of(driver.Find("Rotate"))->ScreenRect().Center();
    // Seven steps of 45 go up to 315. An eighth would make 360, where the wrapped angle no longer
    // equals the plain product.
    for (int turns = 1; turns < 8; turns++) {
        driver.TapAt(button);
        driver.Seconds(1);
        ASSERT_NEAR(WrapDegrees(bed->Rotation()), 45.f * float(turns), .1f);
    }
}

TEST_F(ContextMenuInEditor, StandsBesideItsItemAgainAfterATurnOfTheScreen) {
    OpenWithTable();
    TapPlan({2, 2});
    Camera::SetScreenSize({800, 1280});
    driver.Seconds(1);
    // No new tap was made, so the menu must have stayed open through the turn and found its item's
    // new place, within 200 pixels.
    ASSERT_TRUE(ContextToolbar::IsShown());
    EXPECT_FALSE(HasToolbars());
    const Vec2 button = ContextToolbar::Menu()->GetButton<RemoveItem>()->ItemTemplate()->ScreenRect().Center();
    EXPECT_LT(glm::distance(button, Vec2(Camera::Main()->WorldToScreen({2, 0, 2}))), 200);
}

TEST_F(ContextMenuInEditor, NeverShowsInAVisitedRoom) {
    Open(PlanOfRooms(), "ScreenView=Plan2DView&visitRoomMode=true");
    // Selected and shown directly, without a tap, so that Show itself has to refuse.
    Session().selection->Set(RoomNumber().Floor(), RoomShown().Floor());
    ContextToolbar::Show();
    EXPECT_FALSE(ContextToolbar::IsShown());
}

TEST_F(ContextMenuInEditor, LeadsFromAWallIn3DToItsPlan) {
    Open3D();
    Look({2, 1.5f, 1}, {2, 1.5f, 4});
    driver.TapAt({640, 300});
    driver.Seconds(1);
    ASSERT_TRUE(ContextToolbar::IsShown());
    const Rect bar = ContextMenu::PlaceOf(*driver.Find("ContextToolbar"));
    // Taps count y from the lower edge, so 300 of 800 is in the lower half. The bar's place counts
    // from the top, where over 600 is low.
    EXPECT_GT(bar.y, 600) << "a tap in the lower half puts it at the lower edge";
    driver.TapAt(Rectangle::Of(&ContextToolbar::Menu()->GetButton<Open2DView>()->ItemTemplate()->Owner())
                     ->ScreenRect()
                     .Center());
    driver.Seconds(1);
    EXPECT_EQ(EditorHelper::ViewedWallSide(), &Face({0, 0, 1}).Side());
}

// Also where the floor's menu comes to lie below the finger.
TEST_F(ContextMenuInEditor, ATapAnywhereOnAFloorIn3DLeadsToItsRoom) {
    AppScreen::RegisterView<PanoramaView>();
    Open3D(PlanOfRooms(2, 2));
    Camera::SetScreenSize({412, 892});
    int taps = 0;
    for (const float y : {.5f, 2.f, 3.5f, 4.5f, 6.f, 7.5f})
        for (const float x : {.5f, 2.f, 3.5f, 4.5f, 6.f, 7.5f}) {
            // Back to the whole plan with nothing selected before each of the 36 points, else a
            // tap could merely close the menu left by the one before.
            BaseEditorView::Current()->SetFloorplanActive();
            Session().selection->Set(nullptr);
            driver.Seconds(2);
            TapPlan({x, y}, 2);
            const auto floor = Session().selection->ActiveController().As<FloorController>();
            // Some points select something other than a floor, or nothing, and are passed over.
            // The count at the end makes sure that enough were left to prove anything.
            if (!floor) continue;
            taps++;
            EXPECT_EQ(BaseEditorView::ViewRoom(), floor->ParentRoom()) << x << " " << y;
        }
    EXPECT_GT(taps, 10);
}

TEST_F(ContextMenuInEditor, LeavesTheHandlesOfItsItemFreeOnEveryScreen) {
    for (const Screen& screen : {kScreens[0], kScreens[3], kScreens[4]}) {
        // The editor is shut down before the screen and language change and started again after
        // that. It is also shut down at the end of the round, while on still exists.
        Kill();
        // Phones run in Arabic, which is written from right to left, so the menu is tried in that
        // direction too.
        const OnScreen on(screen, screen.kind == Device::Kind::Phone ? "ar" : "en");
        Start();
        OpenPlan();
        for (const auto& [id, turn] :
             {std::pair("781", 0.f), {"781", 130.f}, {"702", 0.f}, {"702", 180.f}, {"801", 90.f}}) {
            const auto item = Put(id, *RoomNumber().Floor(), {2, 2}, turn);
            Session().selection->Set(item, &Shown(item));
            ContextToolbar::Show();
            driver.Seconds(1);
            SCOPED_TRACE(Concat(screen.name, " ", id, " ", turn));
            on.SavePicture(Concat("item-menu-", id, "-", turn));
            ASSERT_TRUE(ContextToolbar::IsShown());
            for (const auto& marker : EditorCanvas::Get()->Children()) {
                // A marker that is inactive or scaled to nothing has no handle to reach, and is
                // skipped.
                const auto knob =
                    marker->IsActive() && marker->LocalScale().x > 0 ? marker->Find("ImageContainer") : nullptr;
                if (!knob) continue;
                const auto hits = EventSystem::HitsAt(Camera::Main()->WorldToScreen(knob->Position()));
                // A first hit at distance 0 counts as something lying over the handle; one further
                // away is let pass.
                EXPECT_TRUE(hits.empty() || hits[0].distance > 0)
                    << marker->Name() << " is under " << hits[0].object->Name();
            }
            ContextToolbar::Hide();
            // Taken out again so that the next item stands alone in the same place.
            Change([&] { RoomNumber().Floor()->Furniture().Remove(item); });
        }
        Kill();
    }
}
