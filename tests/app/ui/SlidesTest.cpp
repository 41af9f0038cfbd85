/*
 * Drives a slide show with swipes, wheel and taps and reads from the visible texts which slide is
 * shown. The fixture fills the show with captioned slides, two of them tiles that a full screen
 * view leaves out, so that positions in the list and visible slides differ. Swipe() and Seen() let
 * the movement finish before they read the texts. The last tests tie the show to a row of dots and
 * to a popup, where a selection has to travel in both directions.
 */
#include <gtest/gtest.h>

#include "app/ui/Screens.h"
#include "app/ui/gallery/ImageGalleryItem.h"
#include "app/ui/gallery/SlidesNavigatorController.h"
#include "app/ui/gallery/UISlideShow.h"
#include "app/ui/gallery/UITileGallery.h"
#include "app/ui/popups/DetailsPopup.h"
#include "engine/base/Text.h"

using namespace app;

namespace {

struct Slide : GalleryItem {
    explicit Slide(const std::string& name) { caption = name; }
    // The base class loads the cell first; then the caption is written into its label, so that the
    // driver's texts tell which slide is in sight.
    void Load(Rectangle* cell) override {
        GalleryItem::Load(cell);
        cell->Owner().GetBelow<Label>()->SetText(caption.Text());
    }
};
// The interface alone marks the tile as one to be skipped; it still takes up an index.
struct NewProjectTile final : Slide, IHideAtFullscreen {
    NewProjectTile() : Slide("new") {}
};
// Refuses to slide while it is zoomed, and keeps the last vertical drag it was told of.
struct Photo final : Slide, IZoomableSlide {
    Photo() : Slide("photo") {}
    bool CanSlide() const override { return !isZoomed; }
    void OnReduceDrag(float y) override { pulled = y; }
    bool isZoomed = false;
    float pulled = 0;
};

class Slides : public testing::Test {
protected:
    // By index: 0 tile, 1 "a", 2 tile, 3 photo, 4 "c". The first item that counts is therefore 1.
    // The screen is a member initialised before this body runs, so language and device are set
    // when the show is created.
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
    // Waits until the slides have come to rest; during the movement two of them would be visible.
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
    // From 1 to 3: the tile at 2 was passed over but still counts.
    EXPECT_EQ(show->SelectionIndex(), 3);
    EXPECT_EQ(Swipe({-400, 0}), "c");
    EXPECT_EQ(Swipe({-400, 0}), "c");
    // A pull past the last slide has to spring back to the left edge of the screen.
    EXPECT_NEAR(show->Contents()[4]->ItemTemplate()->ScreenRect().x, 0, .1);
    on.driver.Wheel({0, 1}, {640, 400});
    EXPECT_EQ(Seen(), "photo");
    show->SetSelectionIndex(1);
    EXPECT_EQ(Seen(), "a");
}

TEST_F(Slides, GoOnByOneForAStrokeOnATouchpad) {
    show->SetContents({Make<Slide>("a"), Make<Slide>("b"), Make<Slide>("c"), Make<Slide>("d")});
    show->SetSelectionIndex(0);
    for (const char* next : {"b", "c"}) {
        // Fifteen wheel events in a row make up one stroke and may move the show by one slide
        // only; the pause in Seen() separates it from the next stroke.
        for (int i = 0; i < 15; i++) on.driver.Wheel({1, 0}, {640, 400});  // half a second
        EXPECT_EQ(Seen(), next);
    }
}

// In a language written from right to left the next slide comes in from the left, so a swipe to
// the right goes on and one to the left finds nothing before the first.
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
    // Disabled scrolling stops swipes only: a tap still reports the index of the slide.
    on.driver.TapAt({640, 400});
    EXPECT_EQ(taps, std::vector{1});

    show->isScrollDisabled = false;
    show->SetSelectionIndex(3);
    EXPECT_EQ(Swipe({0, -200}), "photo");
    // A vertical drag goes to the photo instead of changing the slide, converted from pixels by
    // the DPI scale.
    EXPECT_NEAR(photo->pulled, 200 / Device::DpiScale(), 1);
    photo->isZoomed = true;
    EXPECT_EQ(Swipe({-400, 0}), "photo");
}

TEST_F(Slides, KeepInStepWithTheirDots) {
    auto* dots = UIGalleryBase::Create<UITileGallery>(Rectangle::Create("dots", &Canvas::PopupLayer().Owner())->Owner(),
                                                      {.isVertical = false});
    const auto navigator = Make<SlidesNavigatorController>(*dots, *show, true);
    // Dots are made for all five entries, hidden tiles included, so both selections use the same
    // indices.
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
    // 600 pixels to the left lead from "b" to "c", and the list that the popup was made from must
    // learn of it.
    on.driver.DragFrom({900, 400}, {300, 400});
    on.driver.Seconds(.3f);
    EXPECT_EQ(list->SelectedIndex(), 2);
    popup->Dispose();
    on.driver.Seconds(1);
    EXPECT_TRUE(on.driver.Texts().empty());
    // The popup only borrows the list; whoever made it goes on using it.
    EXPECT_FALSE(list->IsDisposed());
}
