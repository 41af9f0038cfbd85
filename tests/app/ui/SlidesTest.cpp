#include <gtest/gtest.h>

#include "app/ui/Screens.h"
#include "app/ui/gallery/ImageGalleryItem.h"
#include "app/ui/gallery/SlidesNavigatorController.h"
#include "app/ui/gallery/UISlideShow.h"
#include "app/ui/gallery/UITileGallery.h"
#include "app/ui/popups/DetailsPopup.h"
#include "app/ui/widgets/ScrollRectNested.h"
#include "app/ui/widgets/ScrollRectPinchable.h"
#include "engine/base/Text.h"

using namespace app;

namespace {

struct Slide : GalleryItem {
    explicit Slide(const std::string& name) { caption = name; }
    void Load(Rectangle* cell) override {
        GalleryItem::Load(cell);
        cell->Owner().GetBelow<Label>()->SetText(caption);
    }
};
struct NewProjectTile final : Slide, IHideAtFullscreen {
    NewProjectTile() : Slide("new") {}
};
struct Photo final : Slide, IZoomableSlide {
    Photo() : Slide("photo") {}
    bool CanSlide() const override { return !isZoomed; }
    void OnReduceDrag(float y) override { pulled = y; }
    bool isZoomed = false;
    float pulled = 0;
};

class Slides : public testing::Test {
protected:
    explicit Slides(const char* language = "en") : on(kScreens[0], language) {
        show = UIGalleryBase::Create<UISlideShow>(Canvas::ToolbarLayer().Owner());
        show->SetContents({Make<NewProjectTile>(), Make<Slide>("a"), Make<NewProjectTile>(), photo, Make<Slide>("c")});
        show->SetSelectionIndex(show->GetFirstItemIndex());
        on.driver.Frames(2);
    }
    // What is seen afterwards.
    std::string Swipe(Vec2 by) {
        on.driver.DragFrom({640, 400}, Vec2(640, 400) + by);
        return Seen();
    }
    std::string Seen() {
        on.driver.Seconds(.3f);
        return Join(on.driver.Texts(), " ");
    }

    OnScreen on;
    UISlideShow* show;
    Ref<Photo> photo = Make<Photo>();
};

struct SlidesInArabic : Slides {
    SlidesInArabic() : Slides("ar") {}
};

}  // namespace

TEST_F(Slides, FollowSwipesAndTheWheel) {
    EXPECT_EQ(Swipe({400, 0}), "a") << "there is none before the first";
    EXPECT_EQ(Swipe({-15, 0}), "a") << "too short";
    EXPECT_EQ(Swipe({-400, 0}), "photo");
    EXPECT_EQ(show->SelectionIndex(), 3);
    EXPECT_EQ(Swipe({-400, 0}), "c");
    EXPECT_EQ(Swipe({-400, 0}), "c");
    EXPECT_NEAR(show->Contents()[4]->ItemTemplate()->ScreenRect().x, 0, .1);
    on.driver.Wheel({0, 1}, {640, 400});
    EXPECT_EQ(Seen(), "photo");
    show->SetSelectionIndex(1);
    EXPECT_EQ(Seen(), "a");
}

TEST_F(SlidesInArabic, GoTheOtherWay) {
    EXPECT_EQ(Swipe({-400, 0}), "a");
    EXPECT_EQ(Swipe({400, 0}), "photo");
    EXPECT_NEAR(photo->ItemTemplate()->ScreenRect().x, 0, .1);
}

TEST_F(Slides, LeaveAZoomedPictureItsDragsAndTellOfTaps) {
    std::vector<int> taps;
    show->OnClick.Subscribe(*show, [&](int index) { taps.push_back(index); });
    show->isScrollDisabled = true;
    EXPECT_EQ(Swipe({-400, 0}), "a");
    on.driver.TapAt({640, 400});
    EXPECT_EQ(taps, std::vector{1});

    show->isScrollDisabled = false;
    show->SetSelectionIndex(3);
    EXPECT_EQ(Swipe({0, -200}), "photo");
    EXPECT_NEAR(photo->pulled, 200 / Device::DpiScale(), 1);
    photo->isZoomed = true;
    EXPECT_EQ(Swipe({-400, 0}), "photo");
}

TEST_F(Slides, KeepInStepWithTheirDots) {
    auto* dots = UIGalleryBase::Create<UITileGallery>(Rectangle::Create("dots", &Canvas::PopupLayer().Owner())->Owner(),
                                                      {.isVertical = false});
    const auto navigator = Make<SlidesNavigatorController>(*dots, *show, true);
    EXPECT_EQ(dots->Contents().size(), 5u);
    EXPECT_EQ(dots->SelectionIndex(), 1);
    dots->SetSelectionIndex(4);
    EXPECT_EQ(Seen(), "c");
    show->SetSelectionIndex(3);
    EXPECT_EQ(dots->SelectionIndex(), 3);
}

TEST(DetailsPopup, ShowsAListsSelectedItemAndBringsSwipesBack) {
    OnScreen on(kScreens[0], "en");
    EXPECT_FALSE(DetailsPopup::Create(nullptr));
    const auto list = Make<ListCommand>();
    list->SetItems({Make<Slide>("a"), Make<Slide>("b"), Make<Slide>("c")});
    list->SetSelectedItem(list->Items()[1]);
    const auto popup = DetailsPopup::Create(list);
    on.driver.Seconds(1);
    EXPECT_EQ(on.driver.Texts(), std::vector<std::string>{"b"});
    on.SavePicture("slides");
    on.driver.DragFrom({900, 400}, {300, 400});
    on.driver.Seconds(.3f);
    EXPECT_EQ(list->SelectedIndex(), 2);
    popup->Dispose();
    on.driver.Seconds(1);
    EXPECT_TRUE(on.driver.Texts().empty());
    EXPECT_FALSE(list->IsDisposed());
}

TEST(ScrollRectNested, TakesLinkedViewsAlongUnlessItIgnoresSwipes) {
    OnScreen on(kScreens[0], "en");
    UIGalleryBase* lists[2];
    for (auto& list : lists) {
        list = UIGalleryBase::Create<UITileGallery>(Canvas::ToolbarLayer().Owner());
        list->SetContents({Make<Slide>("a"), Make<Slide>("b"), Make<Slide>("c"), Make<Slide>("d")});
        list->Scroll().SetInertia(false);
    }
    auto& front = dynamic_cast<ScrollRectNested&>(lists[0]->Scroll());
    front.AddGallery(lists[1]->Scroll());
    front.ignoreSwipe = true;
    on.driver.DragFrom({640, 200}, {640, 400});
    EXPECT_EQ(lists[0]->ScrollPos() + lists[1]->ScrollPos(), 0);
    front.ignoreSwipe = false;
    on.driver.DragFrom({640, 200}, {640, 400});
    EXPECT_GT(lists[0]->ScrollPos(), 100);
    EXPECT_EQ(lists[1]->ScrollPos(), lists[0]->ScrollPos());
}

TEST(ScrollRectPinchable, ZoomsAroundThePointerWithinItsLimits) {
    OnScreen on(kScreens[0], "en");
    Rectangle* view = Rectangle::Create("view", &Canvas::ToolbarLayer().Owner());
    Rectangle* picture = Rectangle::Create("picture", &view->Owner());
    view->Fill(), picture->Fill();
    picture->Owner().Add<Image>();
    auto* scroll = view->Owner().Add<ScrollRectPinchable>();
    scroll->SetContent(picture), scroll->SetAxes(true, true);

    on.driver.Wheel({0, 1}, {320, 200});
    on.driver.Seconds(1);
    EXPECT_NEAR(picture->ScreenRect().width, 1280 * 1.1, 2);
    EXPECT_NEAR(picture->ScreenRect().x, -32, 1);

    Input::FingerDown(1, {600, 400}), Input::FingerDown(2, {700, 400});
    on.driver.Frames(2);
    Input::FingerMove(2, {800, 400});
    on.driver.Frames(2);
    EXPECT_NEAR(scroll->Zoom(), 2.2, .01);
    Input::FingerUp(2, {800, 400});
    on.driver.Seconds(1);
    const Vec2 before = picture->AnchoredPosition();
    Input::FingerMove(1, {500, 300});
    on.driver.Frames(2);
    EXPECT_EQ(picture->AnchoredPosition(), before) << "the finger that stays doesn't pan";
    Input::FingerUp(1, {500, 300});

    for (int i = 0; i < 30; i++) on.driver.Wheel({0, 1}, {320, 200});
    EXPECT_EQ(scroll->Zoom(), 10);
}
