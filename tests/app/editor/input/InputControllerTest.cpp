/*
 * Checks who receives a touch, click or wheel turn in the plan editor: the interface, the selected
 * item or the camera. The fixture lets Cube control floor furniture and adds a 1 m cube at (2, 2);
 * tests that need real turning or doors call RegisterControllers first and then make new items.
 * The item and the camera leave words in NotingView, and reading them empties the list, so a
 * comparison covers what happened since the last reading. Input goes in through the driver or
 * straight through Input, and the outcome is read from the selection, the item and the undo
 * history.
 */
#include "app/editor/input/InputController.h"

#include "app/editor/OpenEditor.h"
#include "app/editor/OpenHome.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/input/HitTest.h"
#include "app/editor/scene/Controllers.h"
#include "app/editor/scene/Drag.h"
#include "app/editor/scene/FloorController.h"
#include "app/ui/popups/MessageBox.h"
#include "engine/physics/Colliders.h"

using namespace app;
using namespace app::test;

namespace {

// A cube that stands on the floor and follows the finger.
class Cube final : public AbstractController, public Drag {
public:
    // The plan's Y becomes the scene's Z, with the item's base at height 0. The box is centred
    // half its height above that, so a 1 m cube spans 0 to 1 and stands on the floor.
    void DomainUpdate() override {
        const auto& item = Domain<Furniture>();
        Owner().SetPosition({item.Position().X, 0, item.Position().Y});
        Owner().SetLayer(Layers::FloorFurniture);
        const Vec3 size(item.Width(), item.Height(), item.Depth());
        // Added once, as this method can run again for the same item and would otherwise pile up
        // colliders.
        if (!Owner().Get<BoxCollider>()) Owner().Add<BoxCollider>(Box::Around(kUp * size.y / 2.f, size));
        SetInitialBounds(Box::Around(kUp * size.y / 2.f, size));
    }
    Drag* GetDrag() const override { return const_cast<Cube*>(this); }

    // Start and End hold one transaction open around the moves, which makes the whole drag a
    // single undo step.
    void Start(Vec2, Vec3) override {
        NotingView::Note("item start");
        EditorHelper::OpenProject()->history->OpenTransaction();
    }
    void Move(const TouchInfo& touch) override {
        // 100 pixels are one metre in this plan: a delta of (100, 50) moves the item by (1, .5).
        const Vec2 way = touch.delta / 100.f;
        Domain<Furniture>().SetPosition(Vec2(Domain<Furniture>().Position()) + way);
    }
    void End(const TouchInfo&) override {
        NotingView::Note("item end");
        EditorHelper::OpenProject()->history->CommitTransaction();
    }
};

class EditorInput : public EditorTest {
protected:
    void SetUp() override {
        // Set before the plan is opened and the cube added, so that the cube gets this controller.
        Controllers::Use<Cube>(Shown::FloorFurniture);
        Open(PlanOfRooms(), "ScreenView=Plan2DView");
        cube = Add({2, 2}, 1);
        // Adding the cube must not count as a step, or an undo in a test could take it away.
        // Reading the notes drops what opening the plan left there.
        Session().History().Clear();
        NotingView::Notes();
    }
    // The choice of controllers outlives the fixture, so the usual ones are put back for the tests
    // that follow.
    void TearDown() override { RegisterControllers(); }

    Ref<Furniture> Add(Vec2 place, float size) {
        auto item = Make<Furniture>(size, size, size);
        item->SetPosition(place);
        FirstLevel().Rooms()[0]->Floor()->Furniture().Add(item);
        driver.Frames(2);
        return item;
    }
    static Ref<DomainObject> Selected() { return Session().selection->Get(); }
    // The second of waiting keeps the next tap from joining this one as a double tap.
    void Tap(Vec2 place) {
        driver.TapAt(Plan2DView::At(place));
        driver.Seconds(1);
    }
    // Longer than a gliding camera needs.
    void Drag(Vec2 from, Vec2 to) {
        driver.Seconds(1);
        driver.DragFrom(Plan2DView::At(from), Plan2DView::At(to));
    }

    Ref<Furniture> cube;
};

}  // namespace

TEST_F(EditorInput, ATapSelectsADragMovesWhatIsSelectedElseTheCamera) {
    // The drag begins on the cube, but nothing is selected yet, so the camera takes it.
    Drag({2, 2}, {3, 2});
    EXPECT_EQ(NotingView::Notes(), "start, drag, end");
    EXPECT_FALSE(Selected());

    Tap({2, 2});
    EXPECT_EQ(Selected(), cube);
    EXPECT_EQ(NotingView::Notes(), "tap");
    Drag({2, 2}, {3, 2.5f});
    EXPECT_EQ(NotingView::Notes(), "item start, item end");
    EXPECT_LT(glm::distance(Vec2(cube->Position()), Vec2(3, 2.5f)), .01f);
    EXPECT_EQ(Selected(), cube);
    Session().History().Undo();  // the whole drag
    EXPECT_EQ(Vec2(cube->Position()), Vec2(2));
    // Neither selecting nor moving the camera has left a step behind.
    EXPECT_FALSE(Session().History().CanUndo());

    // The cube reaches from 1.5 to 2.5, so this begins beside it and moves the camera although the
    // cube is still selected.
    Drag({1, 1}, {1, 3});
    EXPECT_EQ(NotingView::Notes(), "start, drag, end");
    Tap({.5f, .5f});
    EXPECT_EQ(Selected(), FirstLevel().Rooms()[0]);
    // Two taps without a pause are a double tap. The notes below also cover the tap on the floor,
    // as nothing has read them in between.
    driver.TapAt(Plan2DView::At({2, 2})), driver.TapAt(Plan2DView::At({2, 2}));
    driver.Seconds(1);
    EXPECT_EQ(NotingView::Notes(), "tap, pan to Cube");
}

TEST_F(EditorInput, WhatBeginsOnTheInterfaceBelongsToIt) {
    const Vec2 bar(600, 780);
    ASSERT_TRUE(GestureSystem::IsOverInterface(bar));
    // Where a touch begins decides: it leaves the bar for (600, 480), yet the camera hears nothing
    // of it.
    driver.DragFrom(bar, bar - Vec2(0, 300));
    EXPECT_EQ(NotingView::Notes(), "");
    Tap({2, 2});  // and doesn't confuse what follows
    EXPECT_EQ(Selected(), cube);

    MessageBox::Show("Question", "");
    driver.Seconds(1);
    // Drops the note of the tap on the cube, so that what follows is judged alone.
    NotingView::Notes();
    driver.Wheel({0, 1}, Plan2DView::At({1, 1}));
    Drag({1, 1}, {2, 1});
    EXPECT_EQ(NotingView::Notes(), "");
    EXPECT_EQ(Selected(), cube);
}

TEST_F(EditorInput, PinchAndWheelZoom) {
    driver.Wheel({0, 1}, Plan2DView::At({1, 1}));
    EXPECT_EQ(NotingView::Notes(), "nearer");
    const Vec2 a = Plan2DView::At({1, 1}), b = Plan2DView::At({3, 1});
    Input::FingerDown(1, a), Input::FingerDown(2, b);
    driver.Frames();
    // Each finger goes 3 pixels a step towards the other, 60 in all, so the gap shrinks by 120
    // pixels.
    for (int i = 1; i <= 20; i++) {
        Input::FingerMove(1, a + Vec2(3 * i, 0)), Input::FingerMove(2, b - Vec2(3 * i, 0));
        driver.Frames();
    }
    Input::FingerUp(1, a + Vec2(60, 0)), Input::FingerUp(2, b - Vec2(60, 0));
    driver.Frames(3);
    EXPECT_TRUE(Contains(NotingView::Notes(), "farther"));
    EXPECT_FALSE(Selected());
}

TEST_F(EditorInput, AClickWithinOneFrameSelectsAndIsNoDragForTheMenu) {
    std::vector<bool> dragged;
    const auto menu = InputController::MenuTouchEnded.Subscribe([&](bool was, bool) { dragged.push_back(was); });
    Input::MouseMove(Plan2DView::At({2, 2}));
    Input::MouseDown(MouseButton::Left), Input::MouseUp(MouseButton::Left);
    driver.Frames();
    EXPECT_EQ(Selected(), cube);
    // Comparing the whole list also proves that the event came exactly once.
    EXPECT_EQ(dragged, std::vector{false});
}

TEST_F(EditorInput, TheWheelLeavesNothingOpenWhileAButtonIsHeld) {
    // Cube can't be turned, so the usual controllers are needed, and a new item that gets one of
    // them. It spans 2.75 to 3.25, clear of the first cube.
    RegisterControllers();
    cube = Add({3, 3}, .5f);
    Session().selection->Set(cube);
    Input::MouseMove(Plan2DView::At({3, 3})), Input::MouseDown(MouseButton::Middle);
    driver.Frames(2);
    driver.Wheel({0, -2}, Plan2DView::At({3, 3}));
    EXPECT_EQ(cube->Rotation(), 8);
    // Checked with the button still down: the step has to be closed without waiting for its
    // release.
    EXPECT_TRUE(Session().History().TransactionClosed());
    Input::MouseUp(MouseButton::Middle);
    driver.Frames(2);
}

TEST_F(EditorInput, TheWheelTurnsWhatIsSelectedUnderThePointerAndZoomsElsewhere) {
    Session().selection->Set(cube);
    driver.Wheel({0, 1}, Plan2DView::At({2, 2}));
    EXPECT_EQ(NotingView::Notes(), "nearer") << "unless it can't be turned";

    RegisterControllers();
    cube = Add({3, 3}, .5f);
    Session().selection->Set(cube);
    // Sends the notches one by one and returns the angle reached. A notch is 4 degrees, and
    // negative notches increase the angle.
    const auto turn = [&](int notches) {
        for (int i = 0; i < std::abs(notches); i++) driver.Wheel({0, notches < 0 ? -1 : 1}, Plan2DView::At({3, 3}));
        return cube->Rotation();
    };
    EXPECT_EQ(turn(-2), 8);
    EXPECT_EQ(turn(2), 0);
    EXPECT_EQ(NotingView::Notes(), "");
    driver.Wheel({0, -1}, Plan2DView::At({1, 1}));
    EXPECT_EQ(NotingView::Notes(), "farther");
    EXPECT_EQ(cube->Rotation(), 0);

    // Notches are one step, until the hand rests.
    const int before = Session().History().Count();
    turn(-3), turn(3);
    EXPECT_EQ(Session().History().Count(), before) << "turned back";
    EXPECT_EQ(turn(-1), 4);
    driver.Seconds(1.1f);
    // The pause has closed the first step, so this is a second one: 4 + 11 * 4 = 48. The two undos
    // below lead back to 4 and then to 0.
    EXPECT_EQ(turn(-11), 48);
    for (const float rotation : {4, 0}) {
        Session().History().Undo();
        EXPECT_EQ(cube->Rotation(), rotation);
    }
    EXPECT_EQ(Session().History().Count(), before);
    // Eight eighths make one notch, 4 degrees. Each is worth half a degree, which is close enough
    // to a wall's line to be drawn back to it, so the parts have to add up before that can hold
    // the item at 0.
    for (int i = 0; i < 8; i++) driver.Wheel({0, -.125f}, Plan2DView::At({3, 3}));  // as two fingers on a touchpad
    EXPECT_EQ(cube->Rotation(), 4) << "away from the wall's line";

    // Ends the wheel's step, so that the undo after the twist leads back to 4 and not to 0.
    driver.Seconds(1.1f);
    const Vec2 a = Plan2DView::At({1, 1}), b = Plan2DView::At({3, 1});
    Input::FingerDown(1, a), Input::FingerDown(2, b);
    driver.Frames();
    // The fingers circle (2, 1), away from the item, and still turn it as it is selected. Of the
    // 32 * 3 = 96 degrees, 87 count: 4 + 87 = 91, which is drawn to 90.
    for (int i = 1; i <= 32; i++) {  // clockwise, by 87 degrees once they are understood
        const Vec2 way = Vec2(-std::cos(ToRadians(3.f * float(i))), std::sin(ToRadians(3.f * float(i)))) * 100.f;
        Input::FingerMove(1, Plan2DView::At({2, 1}) + way), Input::FingerMove(2, Plan2DView::At({2, 1}) - way);
        driver.Frames();
    }
    Input::FingerUp(1, a), Input::FingerUp(2, b);
    driver.Frames(3);
    EXPECT_EQ(cube->Rotation(), 90);  // in line with the walls
    Session().History().Undo();
    EXPECT_EQ(cube->Rotation(), 4);
}

TEST(RotateAction, StaysInLineWithWalls) {
    // Right angles to a wall's line count too: 145 goes to 56.30993 + 90. An angle 2.9 degrees off
    // is drawn in, one 4 degrees off is left alone, and Snap then returns no value.
    for (const auto& [degrees, shown] : std::vector<std::pair<float, float>>{
             {88, 90}, {92.9f, 90}, {94, 94}, {-1, 0}, {56, 56.30993f}, {145, 146.30993f}, {166.93f, 166.93f}})
        EXPECT_NEAR(RotateAction::Snap(degrees, {0, -90, 56.30993f}).value_or(degrees), shown, 1e-3f) << degrees;
    EXPECT_FALSE(RotateAction::Snap(0, {}));
}

TEST_F(EditorInput, TheRightOneOfSeveralIsMeant) {
    const auto tiny = Add({1, 1}, .02f);
    struct Case {
        const char* what;
        Ref<DomainObject> selected;
        Vec2 place;
        Ref<DomainObject> meant;
    };
    const Ref<DomainObject> room = FirstLevel().Rooms()[0];
    // At 100 pixels a metre, the tap beside the tiny item misses its edge by 7 pixels and the one
    // beside the cube by 10. A tiny item gets such a margin once it is selected; the large one
    // gets none even then.
    for (const Case& each : std::vector<Case>{{"an item before the floor", nullptr, {2, 2}, cube},
                                              {"beside a tiny item", nullptr, {1.08f, 1}, room},
                                              {"beside a tiny item that is selected", tiny, {1.08f, 1}, tiny},
                                              {"beside a large one", cube, {2.6f, 2}, room},
                                              {"outside", nullptr, {-1, -1}, nullptr}}) {
        Session().selection->Set(each.selected);
        driver.Frames();
        Tap(each.place);
        EXPECT_EQ(Selected(), each.meant) << each.what;
    }
}

TEST_F(EditorInput, AnItemFromTheCatalogFollowsTheFinger) {
    InputController& input = *Session().input;
    TouchInfo touch{.position = {100, 100}};
    // Opened before the item is added, so that adding and dragging share the step that EndAdding
    // closes. The undo then leaves just the fixture's cube.
    Session().History().OpenTransaction();
    const auto added = Add({1, 1}, .5f);
    input.BeginAdding(added, touch);
    EXPECT_EQ(Selected(), added);
    touch.phase = TouchInfo::Phase::Moved, touch.delta = {100, 0};
    input.DragAdded(touch, false);
    EXPECT_EQ(Vec2(added->Position()), Vec2(2, 1));
    touch.phase = TouchInfo::Phase::Ended;
    bool wasDragged = false;
    const Subscription ended =
        InputController::MenuTouchEnded.Subscribe([&](bool dragged, bool) { wasDragged = dragged; });
    input.EndAdding(touch);
    EXPECT_TRUE(wasDragged) << "however short the way since it left the catalog";
    EXPECT_TRUE(Session().History().TransactionClosed());
    Session().History().Undo();  // one step: added and placed
    EXPECT_EQ(FirstLevel().Rooms()[0]->Floor()->Furniture().Count(), 1);
}

TEST_F(EditorInput, ADoorsSwingDoesNotCoverTheFloor) {
    RegisterControllers();
    Open(PackagedHome("Square"), "ScreenView=Plan2DView");
    // Counted because a home without door panels would pass the loop with nothing checked.
    int doors = 0;
    for (const auto& side : FirstLevel().GetAllWalls())
        for (Opening* opening : side->Openings()) {
            auto* door = AbstractController::For<OpeningFurnitureController>(opening);
            const auto panel = door->Info()->IsDoor() ? door->Owner().Find("openingPanel") : nullptr;
            if (!panel) continue;
            doors++;
            // The offset is in the panel's own axes, so the same three points serve however the
            // door is turned. Height is dropped on the way to the plan.
            const auto meant = [&](Vec3 offset) {
                const Vec3 place = panel->Position() + panel->Rotation() * offset;
                return HitTest::At(Plan2DView::At({place.x, place.z}), {.atOnce = true}).controller.Get();
            };
            EXPECT_EQ(meant({0, 0, 0}), door);
            EXPECT_EQ(meant({.3f, 0, -.3f}), door);
            EXPECT_NE(meant({.3f, 0, .3f}), door);
        }
    EXPECT_GT(doors, 0);
}
