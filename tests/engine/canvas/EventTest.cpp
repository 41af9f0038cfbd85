/*
 * Sends touches, wheel turns and mouse input to overlapping boxes and checks who hears of them.
 * Listening components append their name and the action to a string of the fixture, which Take
 * returns and empties between steps. An event starts at the front-most element hit and climbs
 * through the parents to one that handles that action, so different actions of one touch can end
 * at different objects. Most tests call the event system directly. The window test goes through
 * Input, whose state takes effect when a frame runs.
 */
#include "engine/canvas/EventSystem.h"

#include <gtest/gtest.h>

#include "engine/base/Frame.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/ScrollView.h"
#include "engine/input/Input.h"
#include "engine/scene/Camera.h"

using namespace engine;

namespace {

// Writes down what reaches it.
class Listening : public Component, public PointerHandler {
public:
    // Keeps a reference to the fixture's string, so the component must be destroyed before the
    // fixture is. TearDown sees to that.
    Listening(std::string& log, std::string name, std::vector<PointerAction> actions)
        : log(log), name(std::move(name)), actions(std::move(actions)) {}
    // Answering no lets an action climb on to the parent, so the list decides which actions stop
    // here.
    bool Handles(PointerAction action) const override { return std::ranges::find(actions, action) != actions.end(); }
    void OnPointer(PointerAction action, PointerEvent&) override {
        // Indexed by the value of the action, so the names must stand in the order of
        // PointerAction.
        static const char* const kNames[] = {"enter",     "leave", "down", "up",  "click", "long",
                                             "potential", "begin", "drag", "end", "wheel"};
        log += name + "." + kNames[int(action)] + " ";
    }
    std::string& log;
    std::string name;
    std::vector<PointerAction> actions;
};

class Events : public testing::Test {
protected:
    void SetUp() override {
        Camera::SetScreenSize({800, 600});
        EventSystem::Reset();
    }
    void TearDown() override {
        EventSystem::Reset();
        SceneObject::DestroyAll();
    }
    // Something to be seen and touched, given from its lower left corner.
    Rectangle* Box(Rectangle* parent, Rect place) {
        Rectangle* area = Rectangle::Create("box", &parent->Owner());
        // With anchors and pivot in the lower left corner, a position is simply the distance from
        // the parent's corner. The image added below makes the area catch touches.
        area->SetAnchors({0, 0}, {0, 0});
        area->SetPivot({0, 0});
        area->SetAnchoredPosition({place.x, place.y});
        area->SetSize(place.Size());
        area->Owner().Add<Image>();
        return area;
    }
    void Listen(Rectangle* area, const char* name, std::vector<PointerAction> actions) {
        area->Owner().Add<Listening>(log, name, std::move(actions));
    }
    std::string Take() { return std::exchange(log, ""); }
    std::string log;
};

using enum PointerAction;

}  // namespace

TEST_F(Events, GoToTheFrontMostElementThenUpToWhoeverHandlesThem) {
    Rectangle* row = Box(&Canvas::ToolbarLayer(), {100, 100, 400, 100});
    Rectangle* remove = Box(row, {0, 0, 50, 50});
    Rectangle* picture = Box(row, {100, 0, 50, 50});
    Listen(row, "row", {Down, Click});
    Listen(remove, "remove", {Click});
    // This point is in "remove", which doesn't handle Down. The press therefore climbs to the row,
    // while the click stays with "remove".
    EventSystem::Tap({110, 110});
    EXPECT_EQ(Take(), "row.down remove.click ") << "each action goes to the nearest that handles it, and only there";
    // The picture is hit here but has no listener, so both actions climb to the row.
    EventSystem::Tap({210, 110});
    EXPECT_EQ(Take(), "row.down row.click ");

    Rectangle* cover = Box(&Canvas::PopupLayer(), {0, 0, 800, 600});
    cover->Owner().Get<Image>()->SetColor({0, 0, 0, 0});
    EventSystem::Tap({210, 110});
    EXPECT_EQ(Take(), "") << "a clear picture still takes touches";
    cover->Owner().Get<Image>()->SetCatchesTouches(false);
    EventSystem::Tap({210, 110});
    EXPECT_EQ(Take(), "row.down row.click ");
    // Set on the row, this also covers the boxes within it, so nothing at all is hit.
    row->Owner().Add<TransparencyGroup>()->SetTakesTouches(false);
    EXPECT_TRUE(EventSystem::HitsAt({210, 110}).empty());
    row->Owner().Get<TransparencyGroup>()->Destroy();
    // The destroyed group has lost its effect at once, without a frame. The picture comes first
    // because a child lies in front of its parent.
    EXPECT_EQ(EventSystem::HitsAt({210, 110}).front().object.Get(), &picture->Owner());
    row->Owner().Add<Mask>();
    // Spans x 50 to 90 on the screen, left of the row's edge at 100, so the mask cuts off all of
    // it.
    Rectangle* outside = Box(row, {-50, 0, 40, 40});
    EXPECT_TRUE(EventSystem::HitsAt({60, 110}).empty()) << "what a mask hides can't be touched";
    row->Owner().Get<Mask>()->Destroy();
    EXPECT_EQ(EventSystem::HitsAt({60, 110}).front().object.Get(), &outside->Owner());
}

TEST_F(Events, APressThatMovesBecomesADragAndNoClick) {
    Rectangle* list = Box(&Canvas::ToolbarLayer(), {0, 0, 400, 400});
    Rectangle* cell = Box(list, {0, 0, 100, 100});
    Listen(list, "list", {PotentialDrag, BeginDrag, Drag, EndDrag});
    Listen(cell, "cell", {Down, Up, Click});
    EventSystem::Down(1, {50, 50});
    // Five pixels are still a press. The move to x 70 makes it 20, which is enough for a drag.
    EventSystem::Move(1, {55, 50});
    EXPECT_EQ(Take(), "cell.down list.potential ") << "not far enough";
    EventSystem::Move(1, {70, 50});
    // The cell is told Up as soon as the drag begins, so it doesn't stay pressed. Beginning and
    // first step come from the same move.
    EXPECT_EQ(Take(), "cell.up list.begin list.drag ");
    EventSystem::EndDrag();
    EventSystem::Move(1, {90, 50});
    // Lifted over the cell where the press began, yet no click follows, since the press had become
    // a drag.
    EventSystem::Up(1, {50, 50});
    EXPECT_EQ(Take(), "list.end ") << "ended by code, the rest of the drag goes nowhere";

    EventSystem::Down(1, {50, 50});
    // The finger jumps with the lift itself and no move is sent, so no drag begins. The press ends
    // away from the cell and isn't a click.
    EventSystem::Up(1, {300, 300});
    EXPECT_EQ(Take(), "cell.down list.potential cell.up ") << "lifted elsewhere";
}

TEST_F(Events, LongPressesReplaceTheClick) {
    Rectangle* cell = Box(&Canvas::ToolbarLayer(), {0, 0, 100, 100});
    Listen(cell, "cell", {LongPress, Click});
    EventSystem::Down(1, {50, 50});
    // After 0.4 seconds nothing has come, after 0.8 the long press has. It comes once, and lifting
    // the finger then gives no click.
    for (int i = 0; i < 4; i++) Frame::Run(0.1f);
    EXPECT_EQ(Take(), "");
    for (int i = 0; i < 4; i++) Frame::Run(0.1f);
    EventSystem::Up(1, {50, 50});
    EXPECT_EQ(Take(), "cell.long ");
}

TEST_F(Events, AButtonThatIsHeldWhenTheWindowGoesIsNotChosen) {
    Listen(Box(&Canvas::ToolbarLayer(), {0, 0, 100, 100}), "button", {Down, Up, Click});
    Input::Reset();
    // Runs the same steps as a mouse and as a finger, since both must release a held button
    // without choosing it.
    for (const bool isFinger : {false, true}) {
        Input::SetMouseIsFinger(isFinger);
        Input::MouseMove({50, 50});
        Input::MouseDown(MouseButton::Left);
        Frame::Run();
        // The next frame turns this into an Up without a Click, although the pointer is still over
        // the button.
        Input::LetGo();
        Frame::Run();
        EXPECT_EQ(Take(), "button.down button.up ");
        Frame::Run();
    }
    Input::Reset();
}

TEST_F(Events, SurviveHandlersThatDestroyEverything) {
    Rectangle* panel = Box(&Canvas::ToolbarLayer(), {0, 0, 200, 200});
    auto* button = Box(panel, {0, 0, 100, 100})->Owner().Add<Button>();
    int clicks = 0;
    button->Clicked.Subscribe(*button, [&] {
        ++clicks;
        // Destroys the button while its own event is being told. The second tap then finds nothing
        // to hit, so the count stays at one.
        panel->Owner().Destroy();
    });
    button->Clicked.Subscribe(*button, [&] { ++clicks; });
    EventSystem::Tap({50, 50});
    EventSystem::Tap({50, 50});
    EXPECT_EQ(clicks, 1) << "the second handler ended with its owner";
    // Lets one more frame pass, to show that nothing still refers to the destroyed objects.
    Frame::Run();
}

TEST_F(Events, ButtonsSwitchedOffTakeTheTouchButDoNothing) {
    Rectangle* row = Box(&Canvas::ToolbarLayer(), {0, 0, 200, 200});
    Listen(row, "row", {Click});
    auto* button = Box(row, {0, 0, 100, 100})->Owner().Add<Button>();
    int clicks = 0;
    button->Clicked.Subscribe(*button, [&] { ++clicks; });
    button->SetInteractable(false);
    EventSystem::Tap({50, 50});
    // A click made by code is refused as well, not just one by touch.
    button->Click();
    EXPECT_EQ(clicks, 0);
    // The row handles Click but hears nothing: a button that is switched off keeps the touch
    // instead of letting it climb.
    EXPECT_EQ(Take(), "");
    button->SetInteractable(true);
    EventSystem::Tap({50, 50});
    EXPECT_EQ(clicks, 1);
    button->Clicked.Clear();
    button->Click();
    EXPECT_EQ(clicks, 1);
}

TEST_F(Events, ScrollViewsPassOnDragsTheyDoNotWant) {
    // Makes an area scroll along one axis. The content is fixed to the upper left corner, so
    // scrolling down gives a positive y and scrolling right a negative x.
    const auto scrolling = [&](Rectangle* area, Vec2 content, bool horizontal) {
        Rectangle* inner = Box(area, {0, 0, content.x, content.y});
        inner->SetAnchors({0, 1}, {0, 1});
        inner->SetPivot({0, 1});
        auto* view = area->Owner().Add<ScrollView>();
        view->SetContent(inner);
        view->SetAxes(horizontal, !horizontal);
        return view;
    };
    Rectangle* listArea = Box(&Canvas::ToolbarLayer(), {0, 0, 400, 400});
    ScrollView* list = scrolling(listArea, {400, 1000}, false);
    // The strip lies 200 to 300 below the top of the list's content. With the list scrolled by 100
    // it covers y 200 to 300 on the screen, so the drags below begin on it.
    ScrollView* strip = scrolling(Box(list->Content(), {0, 700, 400, 100}), {1000, 100}, true);
    const auto drag = [&](Vec2 way) {
        EventSystem::Down(1, {200, 250});
        for (int i = 1; i <= 10; i++) EventSystem::Move(1, Vec2(200, 250) + way * (float(i) / 10));
        EventSystem::Up(1, Vec2(200, 250) + way);
        // Stops both views, so that a remaining glide can't change the positions the next check
        // starts from.
        list->Stop(), strip->Stop();
        return std::pair(strip->Content()->AnchoredPosition().x, list->Content()->AnchoredPosition().y);
    };
    list->Content()->SetAnchoredPosition({0, 100});
    // The touch begins on the strip, but goes mostly upwards. The list moves the full 200 from 100
    // to 300, and the strip stays at 0.
    EXPECT_EQ(drag({-30, 200}), std::pair(0.f, 300.f)) << "upwards: the list's";
    list->Content()->SetAnchoredPosition({0, 100});
    EXPECT_EQ(drag({-100, 20}), std::pair(-100.f, 100.f)) << "sideways: the strip's";
    // The strip under the pointer scrolls sideways only, so the turn passes to the list and moves
    // it by 60.
    EventSystem::Wheel({0, -1}, {200, 250});
    EXPECT_EQ(list->Content()->AnchoredPosition().y, 160) << "the wheel turns the list";

    // The content is now as high as the view and leaves nothing to scroll. The strip is moved so
    // that it still lies under the pointer.
    list->Content()->SetSizeDelta({400, 400}), list->Content()->SetAnchoredPosition({0, 0});
    strip->Area().SetAnchoredPosition({0, 200});
    EventSystem::Wheel({0, -1}, {200, 250});
    EXPECT_EQ(strip->Content()->AnchoredPosition().x, -160) << "all of the list is seen, so it turns the strip";
}

TEST_F(Events, TheWheelBringsAnotherRowUnderThePointer) {
    auto* list = Box(&Canvas::ToolbarLayer(), {0, 0, 400, 400})->Owner().Add<ScrollView>();
    // The rows reach from y -400 to 400, so the first covers 200 to 250 and the second 150 to 200.
    Rectangle* rows = Box(&list->Area(), {0, -400, 400, 800});
    list->SetContent(rows);
    Listen(Box(rows, {0, 600, 400, 50}), "first", {Enter, Leave});
    Listen(Box(rows, {0, 550, 400, 50}), "second", {Enter, Leave});
    EventSystem::Move(0, {200, 225});
    EXPECT_EQ(Take(), "first.enter ");
    // The rows rise by 60 and the second now covers 210 to 260. The pointer at 225 hasn't moved,
    // so the scrolling itself must renew what is under it.
    EventSystem::Wheel({0, -1}, {200, 225});
    EXPECT_EQ(Take(), "first.leave second.enter ");
}
