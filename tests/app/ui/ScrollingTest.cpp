// What belongs to scrolled pages and lists.
#include <gtest/gtest.h>

#include "app/ui/Screens.h"
#include "app/ui/gallery/UIHorizontalGalleryContainer.h"
#include "app/ui/gallery/UIScrollFilters.h"
#include "app/ui/widgets/LineController.h"
#include "app/ui/widgets/ScrollRectNested.h"
#include "app/ui/widgets/ScrollRectPinchable.h"
#include "app/ui/widgets/StickyButtonController.h"
#include "app/ui/widgets/TouchOutsideObjectDetector.h"
#include "engine/input/Input.h"

using namespace app;

namespace {

// Every test here runs on the 1280 x 800 desktop screen in English, so the coordinates in the
// tests are chosen for that size.
class Scrolling : public testing::Test {
protected:
    // Anchors and pivot at zero make place.x and place.y the offset of the lower left corner from
    // that of the parent, with y growing upwards.
    Rectangle* Area(const char* name, SceneObject& parent, Rect place) {
        Rectangle* area = Rectangle::Create(name, &parent);
        area->SetAnchors(Vec2(0), Vec2(0)), area->SetPivot(Vec2(0));
        area->SetSize(place.Size()), area->SetAnchoredPosition({place.x, place.y});
        return area;
    }
    // Twenty blank items are more than a 500 high list can show, so there is something to scroll.
    // Inertia is off, so a list stands still as soon as the finger lifts; a test about rolling has
    // to turn it on again.
    UITileGallery* List(Rect place) {
        auto* list = UIGalleryBase::Create<UITileGallery>(Area("list", Canvas::ToolbarLayer().Owner(), place)->Owner());
        ListCommand::ItemList items(20);
        for (auto& item : items) item = Make<GalleryItem>();
        list->SetContents(items);
        list->Scroll().SetInertia(false);
        return list;
    }
    OnScreen on{kScreens[0], "en"};
};

// The same 100 pixel stroke is made twice, once with frames between its steps and once with all
// steps falling into a single long frame. The speed at release has to come out about the same both
// times.
TEST_F(Scrolling, AfterASlowFrameAListRollsOnAsFarAsElsewhere) {
    UITileGallery* list = List({0, 0, 300, 500});
    list->Scroll().SetInertia(true);
    const auto rolled = [&](bool isSlow) {
        const float before = list->ScrollPos();
        // The first stroke leaves the pointer at y = 300. Moving it back and running a frame
        // before the press keeps that jump out of the next stroke.
        Input::MouseMove({100, 200}), on.driver.Frames();
        Input::MouseDown(MouseButton::Left);
        for (int i = 1; i <= 20; i++) {
            if (!isSlow) on.driver.Frames();
            Input::MouseMove({100, 200 + 5 * i});
        }
        // This one frame of a third of a second receives all twenty moves at once.
        if (isSlow) Frame::Run(1 / 3.f);
        on.driver.Frames(), Input::MouseUp(MouseButton::Left);
        // Long enough for the rolling to end, so that the difference covers the whole way.
        on.driver.Seconds(4);
        return list->ScrollPos() - before;
    };
    const float smoothly = rolled(false);
    // The finger itself covers only 20 * 5 = 100 pixels, so more than 150 means that the list
    // rolled on after the release.
    EXPECT_GT(smoothly, 150);
    EXPECT_NEAR(rolled(true), smoothly, 30);
}

TEST_F(Scrolling, LinkedViewsComeAlong) {
    UITileGallery *list = List({0, 0, 300, 500}), *other = List({400, 0, 300, 500});
    auto* nested = list->Scroll().Owner().Add<ScrollRectNested>();
    nested->AddGallery(other->Scroll());
    float pulled = 0;
    const Subscription listening = nested->onDrag.Subscribe([&](float pixels) { pulled += pixels; });
    on.driver.DragFrom({100, 200}, {100, 400});
    EXPECT_GT(list->ScrollPos(), 100);
    // Exact equality is possible because neither list has inertia: both positions come from the
    // drag alone.
    EXPECT_EQ(other->ScrollPos(), list->ScrollPos());
    EXPECT_GT(pulled, 100);

    const float before = other->ScrollPos();
    // Switching the link off keeps the other list registered; it merely stays where it is until
    // the link is switched on again.
    nested->enableOtherScroll = false;
    on.driver.DragFrom({100, 200}, {100, 300});
    EXPECT_GT(list->ScrollPos(), before);
    EXPECT_EQ(other->ScrollPos(), before);

    nested->enableOtherScroll = true;
    // The link is cut from inside the drag, after the other list has begun to follow. That list
    // must still be told that the drag is over, or it would stay in the dragged state.
    const Subscription ending = nested->onDrag.Subscribe([&](float) { nested->enableOtherScroll = false; });
    on.driver.DragFrom({100, 200}, {100, 300});
    EXPECT_FALSE(other->Scroll().IsDragged()) << "linked no longer when the finger was lifted";

    nested->enableOtherScroll = true;
    const float reached = list->ScrollPos();
    // The linked list disappears while it is still registered. The next drag has to pass over it
    // and move the remaining list as before.
    other->Owner().Destroy();
    on.driver.DragFrom({100, 200}, {100, 300});
    EXPECT_GT(list->ScrollPos(), reached);
}

TEST_F(Scrolling, AHeaderStaysWhenItNoLongerFollowsItsGallery) {
    UITileGallery* list = List({0, 0, 300, 500});
    // The header sits directly above the list, which ends at y = 500. The strip fills it, and the
    // line is its topmost pixel row.
    Rectangle* header = Area("header", Canvas::ToolbarLayer().Owner(), {0, 500, 300, 40});
    Rectangle* strip = Area("strip", header->Owner(), {0, 0, 300, 40});
    const Rectangle* line = Area("line", header->Owner(), {0, 39, 300, 1});
    auto* filters = header->Owner().Add<UIScrollFilters>();
    filters->Link(*list);
    list->SetScrollPos(100);
    on.driver.Frames(2);
    // The list was scrolled by 100, but the strip moves by no more than the header's height of 40.
    EXPECT_EQ(strip->AnchoredPosition().y, 40);
    filters->EnableScrollGallery(false);
    // No frame runs in between: switching off puts the strip back at once, and switching on
    // further down moves it at once too.
    EXPECT_EQ(strip->AnchoredPosition().y, 0);
    EXPECT_EQ(line->AnchoredPosition().y, 39);
    list->SetScrollPos(200);
    on.driver.Frames(2);
    EXPECT_EQ(strip->AnchoredPosition().y, 0);
    filters->EnableScrollGallery(true);
    EXPECT_EQ(strip->AnchoredPosition().y, 40);
}

TEST_F(Scrolling, TwoFingersAndTheWheelZoomAroundTheirPlace) {
    Rectangle* view = Rectangle::Create("view", &Canvas::ToolbarLayer().Owner());
    Rectangle* picture = Rectangle::Create("picture", &view->Owner());
    view->Fill(), picture->Fill();
    picture->Owner().Add<Image>();
    auto* scroll = view->Owner().Add<ScrollRectPinchable>();
    scroll->SetContent(picture), scroll->SetAxes(true, true);

    // One notch enlarges by 1.1 around the pointer. The point at x = 320 stays put, so the left
    // edge goes to 320 - 320 * 1.1 = -32.
    on.driver.Wheel({0, 1}, {320, 200});
    on.driver.Seconds(1);
    EXPECT_NEAR(picture->ScreenRect().width, 1280 * 1.1, 2);
    EXPECT_NEAR(picture->ScreenRect().x, -32, 1);

    Input::FingerDown(1, {600, 400}), Input::FingerDown(2, {700, 400});
    on.driver.Frames(2);
    // The distance between the fingers grows from 100 to 200, which doubles the zoom from 1.1 to
    // 2.2.
    Input::FingerMove(2, {800, 400});
    on.driver.Frames(2);
    EXPECT_NEAR(scroll->Zoom(), 2.2, .01);
    Input::FingerUp(2, {800, 400});
    on.driver.Seconds(1);
    // Taken after a second, so that any movement left over from the pinch isn't mistaken for
    // panning by the remaining finger.
    const Vec2 before = picture->AnchoredPosition();
    Input::FingerMove(1, {500, 300});
    on.driver.Frames(2);
    EXPECT_EQ(picture->AnchoredPosition(), before) << "the finger that stays doesn't pan";
    Input::FingerUp(1, {500, 300});
    on.driver.Frames(2);
    on.driver.DragFrom({600, 400}, {500, 300});
    EXPECT_LT(picture->AnchoredPosition().x, before.x - 50);

    // Thirty notches of 1.1 would take 2.2 to about 38, so exactly 10 shows the upper limit.
    for (int i = 0; i < 30; i++) on.driver.Wheel({0, 1}, {320, 200});
    EXPECT_EQ(scroll->Zoom(), 10);
}

TEST_F(Scrolling, AButtonStaysInSightUntilItsPlaceIs) {
    Rectangle* view = Area("view", Canvas::PopupLayer().Owner(), {100, 100, 200, 100});
    // The page is 400 high and starts at -300, so its top meets the top of the 100 high view and
    // its lower end, with the button's place, is out of sight.
    Rectangle* page = Area("page", view->Owner(), {0, -300, 200, 400});
    Rectangle* place = Area("place", page->Owner(), {0, 30, 200, 40});
    Rectangle* button = Area("button", place->Owner(), {0, 5, 200, 30});
    Rectangle* gradient = Area("gradient", place->Owner(), {0, 0, 200, 60});
    auto* scroll = view->Owner().Add<ScrollView>();
    scroll->SetContent(page);
    place->Owner().Add<StickyButtonController>()->gradient = gradient;
    // Height of the button's lower edge above that of the view; the 30 is the offset of its place
    // within the page. Unmoved, the button would start at 5 + 30 - 300 = -265, yet it is held at
    // 25.
    const auto above = [&] { return button->AnchoredPosition().y + 30 + page->AnchoredPosition().y; };
    on.driver.Frames(2);
    EXPECT_NEAR(above(), 25, 1e-3f);
    EXPECT_TRUE(gradient->Owner().IsActive());
    scroll->SetVerticalPosition(0.5f);
    EXPECT_NEAR(above(), 25, 1e-3f) << "also between two frames";
    scroll->SetVerticalPosition(0);
    // Scrolled to the end, the page is at 0 and the button's own place at 5 + 30 = 35. That is
    // above 25, so the button rests there and the gradient goes.
    EXPECT_NEAR(above(), 35, 1e-3f);
    EXPECT_FALSE(gradient->Owner().IsActive());
}

TEST_F(Scrolling, OnlyTouchesBesideAnObjectAreTold) {
    Rectangle* balloon = Area("balloon", Canvas::ToolbarLayer().Owner(), {300, 300, 100, 100});
    int count = 0;
    balloon->Owner().Add<TouchOutsideObjectDetector>()->onTouchOutside.Subscribe(*balloon, [&] { count++; });
    on.driver.TapAt({350, 350});
    on.driver.Frames(2);
    EXPECT_EQ(count, 0);
    on.driver.TapAt({10, 10});
    on.driver.Frames(2);
    EXPECT_EQ(count, 1);
}

TEST_F(Scrolling, ALineLiesAlongOneSide) {
    Rectangle* panel = Area("panel", Canvas::ToolbarLayer().Owner(), {100, 100, 200, 100});
    // A layout group arranges the children of its object, so this makes sure that the line keeps
    // to its edge in spite of one.
    panel->Owner().Add<VerticalGroup>();
    const auto line = Make<LineController>(panel->Owner(), Side::Bottom, 1.f, .25f);
    const auto place = [&] {
        // Lays out at once, so that a change can be measured without running a frame.
        Layout::Now();
        const Rect area = line->Area()->LocalRect();
        const Vec2 corner = line->Area()->PointIn(*panel, {area.x, area.y});
        return Rect{corner.x, corner.y, area.width, area.height};
    };
    // The inset of .25 takes 200 * .25 = 50 from the start of the side, which leaves a width of
    // 150.
    EXPECT_EQ(place(), (Rect{50, 0, 150, 1}));
    line->UpdateData(Side::Right, 2);
    // Without an inset the line covers the full height, and its thickness of 2 puts it at 200 - 2
    // = 198.
    EXPECT_EQ(place(), (Rect{198, 0, 2, 100}));
    line->Dispose();
    EXPECT_FALSE(line->Area());
    EXPECT_TRUE(panel->Children().empty());
    line->UpdateData(Side::Left, 1);  // nothing is left to place
}

TEST_F(Scrolling, AStripOwnsItsListAndItsButtons) {
    const auto list = Make<ListCommand>();
    list->SetItems({Make<GalleryItem>()});
    Rectangle* page = Area("page", Canvas::ToolbarLayer().Owner(), {0, 0, 600, 400});
    const auto strip = Make<UIHorizontalGalleryContainer>(list, page->Owner(), "#RoomBedroom", 120.f,
                                                          std::vector<std::vector<int>>{}, 0);
    on.driver.Frames(2);
    EXPECT_EQ(list->CellMargin(), 10);
    EXPECT_EQ(list->StartPadding(), 10);
    EXPECT_EQ(strip->Instance().Owner().GetBelow<Label>()->Text(), "Bedroom");
    EXPECT_EQ(strip->Gallery().Area().Height(), 120);
    // Asking twice must give the same toolbar, not a new one for each call.
    EXPECT_EQ(&strip->RightToolbar(), &strip->RightToolbar());
    strip->Dispose();
    // A second call has to be harmless. The list goes with the strip, though the test still holds
    // a reference to it.
    strip->Dispose();
    EXPECT_TRUE(list->IsDisposed());
    EXPECT_TRUE(page->Children().empty());
}

}  // namespace
