/*
 * Drives item galleries on a simulated 800 x 600 screen and checks which items hold a cell, where
 * tiles land, and how scrolling, choosing, dragging and filtering behave. The fixture makes a
 * panel and Show puts a gallery into it. Items come either straight from SetContents or from a
 * list command, which a GalleryController ties to the gallery and which adds a page when asked for
 * more. Cells are counted in one global that SetUp clears, so a test starts from zero whatever the
 * one before it left behind.
 */
#include <gtest/gtest.h>

#include "app/ui/commands/TagsFilter.h"
#include "app/ui/gallery/GalleryController.h"
#include "app/ui/gallery/UIGallery.h"
#include "app/ui/gallery/UITileGallery.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Device.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Templates.h"
#include "support/Driver.h"

using namespace app;

namespace {

int loaded = 0;  // items that have a cell now

class Row : public GalleryItem {
public:
    // The caption is built from the id set just before it: number 7 gives id "7" and "Item 7", the
    // text that driver.Tap and driver.Find look for.
    explicit Row(int number) {
        id = std::to_string(number), caption = "Item " + id;
        SetItemTemplateName("zelSquareButton");
    }
    // The label is looked up in the cell itself, so this needs a real cell and a template that has
    // a Label.
    void Load(Rectangle* cell) override {
        GalleryItem::Load(cell);
        cell->Owner().GetBelow<Label>()->SetText(caption.Text());
        ++loaded;
    }
    void Unload() override {
        // Has to be read before the base class unloads the item. The bool counts as 1 or 0, so
        // unloading an item that has no cell takes nothing off.
        loaded -= IsLoaded();
        GalleryItem::Unload();
    }
    Vec2 Size() const override { return size; }
    Vec2 size{100, 100};
};

// Numbering starts at 0, so an item's id is also its index in the list.
UIGalleryBase::ItemList Rows(int count) {
    UIGalleryBase::ItemList rows;
    for (int i = 0; i < count; i++) rows.push_back(Make<Row>(i));
    return rows;
}

// Has 20 more items whenever somebody comes to its end.
class Numbers : public ListCommand, public IDraggableCommand {
public:
    // The first page comes from here: the list is empty until it is shown.
    void Shown() override { ExtendItems(); }
    void ExtendItems() override {
        // Checked before a whole page is added, so a limit that is no multiple of 20 is overshot:
        // with 30 the list stops at 40.
        if (int(Items().size()) >= limit) return;
        ItemList items = Items();
        // The size grows with each push, so ids run on from the page before: the second page holds
        // 20 to 39.
        for (int i = 0; i < 20; i++) items.push_back(Make<Row>(int(items.size())));
        SetItems(std::move(items));
    }
    bool IsDraggable() const override { return true; }
    // Only records the call. The tests read these two fields to learn whether, and where, an item
    // left the gallery.
    void DragStart(const Ref<GalleryItem>& item, Vec2 pixels) override { dragged = item->id, draggedTo = pixels; }

    int limit = 10000;
    std::string dragged;
    Vec2 draggedTo{0};
};

class Galleries : public testing::Test {
protected:
    void SetUp() override {
        // The counter outlives a test, and one that ends with its gallery still open may leave it
        // above zero.
        loaded = 0;
        document::Device::SetFacts({.dpi = 164 / 1.5f});  // a pixel for each unit
    }
    // The facts are global too, so they go back to their defaults for the tests that follow.
    void TearDown() override { document::Device::SetFacts({}); }

    template <class T = UITileGallery>
    T* Show(const GalleryForm& form = {}) {
        return UIGalleryBase::Create<T>(panel->Owner(), form);
    }
    // Works only for an item that has a cell now, so run frames and scroll it into view first.
    static Vec2 MiddleOf(const Ref<GalleryItem>& item) { return item->ItemTemplate()->ScreenRect().Center(); }

    // Members are made in the order they are declared, so the driver stands before the panel is
    // created on the popup layer.
    Driver driver{800, 600};
    // The right half of the screen.
    Rectangle* panel = [] {
        auto* made = Rectangle::Create("Panel", &Canvas::PopupLayer().Owner());
        made->SetAnchors({0.5f, 0}, {1, 1});
        // With nothing added to the anchors the panel is exactly their span: x from 400 to 800 and
        // the full height of 600. The pixel positions in the tests rely on this.
        made->SetSizeDelta({0, 0});
        return made;
    }();
};

}  // namespace

TEST_F(Galleries, OnlyItemsNearTheViewHaveCells) {
    auto* gallery = Show();
    gallery->rows = {{1}, {2}, {3}, {4}};  // 100 x 100 each
    gallery->SetContents(Rows(10000));
    // 10000 items in 4 lanes make 2500 lines of 100.
    EXPECT_EQ(gallery->FullGalleryLength(), 250000);
    // The view shows 6 lines of 4. The counts fit one more line before it and four after it: 6 + 4
    // = 10 lines at the start, 1 + 6 + 4 = 11 in the middle, and 1 + 6 = 7 at the end, where
    // 249400 is 250000 less the view of 600.
    for (const auto& [position, cells] : {std::pair(0.f, 40), std::pair(130000.f, 44), std::pair(249400.f, 28)}) {
        gallery->SetScrollPos(position);
        driver.Frames();
        EXPECT_EQ(loaded, cells) << position;
        EXPECT_EQ(int(gallery->ContentRect().Children().size()), loaded);
        EXPECT_EQ(gallery->VisibleItems().size(), 24u);
        // The division is done in whole numbers, line first and then lane: 130000 / 100 * 4 =
        // 5200.
        EXPECT_EQ(gallery->VisibleItems()[0].index, int(position) / 100 * 4);
    }
    gallery->Dispose();
    EXPECT_EQ(loaded, 0);
}

TEST_F(Galleries, CellsStayWhileTheListOnlyGrows) {
    auto* gallery = Show();
    const auto items = Rows(5);
    gallery->SetContents({items.begin(), items.begin() + 3});
    // This Ref does not keep the cell alive: it turns false once the cell is destroyed, which is
    // what the checks below look for.
    const Ref<Rectangle> cell = items[0]->ItemTemplate();
    gallery->SetContents(items);
    EXPECT_EQ(items[0]->ItemTemplate(), cell.Get());
    // Taking an item out of the middle is no mere growth, so even items[0], which stays in the
    // list, gets a new cell.
    gallery->SetContents({items[0], items[2]});
    EXPECT_FALSE(cell);
    EXPECT_EQ(loaded, 2);
    const Ref<Rectangle> second = items[0]->ItemTemplate();
    // The items are the same, yet Refresh rebuilds their cells; the count shows that the old ones
    // were unloaded first.
    gallery->Refresh();
    EXPECT_FALSE(second);
    EXPECT_EQ(loaded, 2);
}

// Where the item stands: x, y, width, height in a gallery of 400 x 600.
TEST_F(Galleries, TilesFollowThePattern) {
    // Each inner list is a lane, and equal numbers mark the cells that one item covers. In
    // largeFirst item 1 takes a 2 x 2 block, and 2 and 3 share the column after it.
    const std::vector<std::vector<int>> threeLanes = {{1}, {2}, {3}}, largeFirst = {{1, 1, 2}, {1, 1, 3}};
    struct Case {
        std::vector<std::vector<int>> rows;
        bool isVertical;
        float fitColumns;
        int item;
        Rect place;
        float length;  // of 7 items
    };
    // Margins and pattern are set before SetContents, which lays the items out at once; no frame
    // is needed before rect is read.
    const auto check = [&](auto* gallery, const Case& c) {
        gallery->rows = c.rows, gallery->fitColumns = c.fitColumns;
        gallery->padding = gallery->startPadding = gallery->endPadding = 20;
        gallery->rowCellMargin = gallery->colCellMargin = 10;
        const auto items = Rows(7);
        gallery->SetContents(items);
        const Rect& place = items[size_t(c.item)]->rect;
        EXPECT_EQ(place, c.place) << place.x << " " << place.y << " " << place.width << " " << place.height;
        EXPECT_EQ(gallery->FullGalleryLength(), c.length);
    };
    for (const Case& c : {
             // One lane is 400 - 2 * 20 = 360 wide. Item 2 starts at 20 + 2 * (360 + 10) = 760,
             // and the length is 20 + 7 * 360 + 6 * 10 + 20 = 2620. In the first largeFirst case,
             // one pattern is 550 + 10 + 270 long, so item 3, the first of the next pattern,
             // starts at 20 + 830 + 10 = 860.
             Case{{{1}}, true, 0, 2, {20, 760, 360, 360}, 2620},
             Case{threeLanes, true, 0, 4, {143, 143, 113, 113}, 399},
             Case{threeLanes, true, 2.5f, 3, {20, 244, 113, 214}, 702},
             Case{threeLanes, false, 0, 3, {206, 26, 176, 176}, 588},
             Case{largeFirst, false, 0, 0, {20, 25, 550, 550}, 2270},
             Case{largeFirst, false, 0, 3, {860, 25, 550, 550}, 2270},
             Case{{{1}}, false, 2.5f, 1, {172, 25, 142, 550}, 1094},
         })
        check(Show({.isVertical = c.isVertical}), c);
    // The steps are 175 + 10, so item 2 starts at 20 + 2 * 185 = 390. Across the strip it is
    // centred: (600 - 350) / 2 = 125.
    check(Show<UIFloorPlanGallery>({.isVertical = false}), {{{1, 2}}, false, 0, 2, {390, 125, 175, 350}, 1325});
    // Here an item keeps its own Size of 100 x 100 and is centred: (400 - 100) / 2 = 150.
    check(Show<UIResizableTileGallery>(), {{{1}}, true, 0, 2, {150, 240, 100, 100}, 800});
}

TEST_F(Galleries, ARowThatIsNotFullCanBeLeftOut) {
    // Two lanes in a width of 200 give lines of 100. The fifth item would begin a third line
    // alone, so the length stays 200 until the sixth fills it.
    for (const auto& [count, length] : {std::pair(4, 200.f), std::pair(5, 200.f), std::pair(6, 300.f)}) {
        auto* gallery = Show();
        gallery->rows = {{1}, {2}}, gallery->cropUnfulfilledColumns = true;
        panel->SetSize({200, 600});
        gallery->SetContents(Rows(count));
        EXPECT_EQ(gallery->FullGalleryLength(), length) << count;
    }
}

TEST_F(Galleries, ChoosingPagingAndDraggingOutByMouseAndFinger) {
    for (const bool byFinger : {false, true}) {
        Input::SetMouseIsFinger(byFinger);
        auto* gallery = Show({.hasHandle = true});
        const auto list = Make<Numbers>();
        list->SetRowsPattern({{1}, {2}});
        const auto controller = Make<GalleryController>(*gallery, list);
        EXPECT_EQ(gallery->Owner().Name(), "zelGallery-Numbers");
        EXPECT_EQ(list->Items().size(), 40u) << "pages are fetched until the view, and some more, is full";

        EXPECT_TRUE(driver.Tap("Item 1"));
        EXPECT_EQ(list->SelectedIndex(), 1);
        // The choice is made on the list, not the gallery; after a frame the gallery has taken it
        // over and scrolled the item into view.
        list->SetSelectedItem(list->Items()[15]);
        driver.Frames();
        EXPECT_EQ(gallery->SelectionIndex(), 15);
        EXPECT_TRUE(driver.Find("Item 15"));

        // A fling goes on, and the finger that stops it chooses nothing.
        for (int i = 0; i < 3; i++) driver.DragFrom({600, 100}, {600, 500}, 4);
        const float position = gallery->ScrollPos();
        driver.Frames(3);
        EXPECT_GT(gallery->ScrollPos(), position);
        EXPECT_GT(list->Items().size(), 40u);
        driver.TapAt({600, 300});
        EXPECT_EQ(list->SelectedIndex(), 15);
        driver.TapAt({600, 300});
        EXPECT_NE(list->SelectedIndex(), 15);

        const auto item = list->Items()[gallery->VisibleItems()[0].index];
        // The panel's left edge is at x = 400, and the first visible item lies in the left lane.
        // This drag ends before the item counts as having left.
        driver.DragFrom(MiddleOf(item), MiddleOf(item) - Vec2(100, 0));
        EXPECT_EQ(list->dragged, "") << "it didn't leave the panel";
        driver.DragFrom(MiddleOf(item), {100, 300});
        EXPECT_EQ(list->dragged, item->id);
        // 400 is the panel's edge and 100 the end of the drag, so the position reported lies
        // between the two.
        EXPECT_LT(list->draggedTo.x, 400);
        EXPECT_GT(list->draggedTo.x, 100) << "the drag goes on elsewhere as soon as the item has left";
        EXPECT_FALSE(SceneObject::FindInScene("DragDropObject"));

        // The controller goes before its gallery, and that alone takes the cells away.
        controller->Dispose();
        EXPECT_EQ(loaded, 0);
        gallery->Dispose();
    }
    Input::SetMouseIsFinger(false);
}

TEST_F(Galleries, StripsBeginWhereLinesBegin) {
    for (const bool isMirrored : {false, true}) {
        Templates::SetMirrored(isMirrored);
        auto* gallery = Show({.isVertical = false});
        // Four items share the 400, so each is 100 wide and the centres of the first two are 450
        // and 550, or 750 and 650 when mirrored.
        gallery->fitColumns = 4;  // the panel is 400 wide
        const auto items = Rows(20);
        gallery->SetContents(items);
        driver.Frames();
        const int onward = isMirrored ? 1 : -1;
        EXPECT_EQ(MiddleOf(items[0]).x, isMirrored ? 750 : 450);
        EXPECT_EQ(MiddleOf(items[1]).x, isMirrored ? 650 : 550);
        driver.DragFrom({600, 300}, {600 + 150.f * float(onward), 300}, 30);
        EXPECT_NEAR(gallery->ScrollPos(), 150, 15);
        // What is left of the fling would otherwise move the position set next.
        gallery->Scroll().Stop();
        // Far past the end on purpose: the position is held at 20 * 100 - 400 = 1600.
        gallery->SetScrollPos(1e9f);
        driver.Frames();
        EXPECT_EQ(gallery->ScrollPos(), 1600);
        EXPECT_EQ(MiddleOf(items[19]).x, isMirrored ? 450 : 750);
        gallery->Dispose();
    }
    // Mirroring is global and would turn the layouts of later tests around.
    Templates::SetMirrored(false);
}

TEST_F(Galleries, WhereADoubleTapMeansSomethingElseItChoosesNothing) {
    auto* gallery = Show();
    gallery->tapSupport = true;
    gallery->SetContents(Rows(1));
    driver.Frames();
    // Two taps within the waiting time cancel the choice, while a single one is carried out once
    // that time has passed.
    for (const int taps : {2, 1}) {
        for (int i = 0; i < taps; i++) driver.TapAt({600, 400});
        EXPECT_EQ(gallery->SelectionIndex(), -1) << "a second tap could follow";
        driver.Seconds(0.5f);
        EXPECT_EQ(gallery->SelectionIndex(), taps == 1 ? 0 : -1);
        gallery->SetSelectionIndex(-1);
        driver.TapAt({600, 400});
        // Also lets the pause run out, so that the next round's taps are accepted again.
        driver.Seconds(1);
        EXPECT_EQ(gallery->SelectionIndex(), -1) << "for a second it takes no more taps";
    }
}

TEST_F(Galleries, ARowKeepsThreeCellsAtEitherEnd) {
    auto* gallery = Show<UIGallery>({.isVertical = false});
    const auto rows = Rows(100);
    gallery->SetContents(rows);
    const float length = rows[0]->rect.width, view = gallery->Area().Width();
    gallery->SetScrollPos(10 * length);
    driver.Frames(2);
    // The view starts at 10 lengths, so cells exist for items that start after 10 - 3 = 7 lengths
    // and before the view's end plus 3. Items exactly on either bound have none.
    for (const auto& row : rows)
        EXPECT_EQ(row->IsLoaded(), row->rect.x > 7 * length && row->rect.x < 13 * length + view) << row->id;
}

namespace {

// Every fifth item is a sofa. Pages come two frames after they were asked for.
class Shop : public ListCommand {
public:
    bool IsLoading() const override { return loading_.IsRunning(); }
    void ExtendItems() override {
        // Counted before the test below, so requests that start nothing show up as well.
        ++asked;
        // One page at a time: a request made while a page is on its way is dropped, not queued.
        if (isOnline && !IsLoading()) loading_ = StartRoutine(*this, Load(this));
    }
    bool isOnline = true;
    int asked = 0;

private:
    void Init() override {
        ListCommand::Init();
        SetCanExtendItems(true);
    }
    // The weak reference keeps the waiting routine from holding the shop alive.
    static Routine Load(WeakRef<Shop> shop) {
        co_await NextFrame();
        co_await NextFrame();
        ItemList items = shop->Items();
        for (int i = 0; i < 10; i++) {
            items.push_back(Make<Row>(int(items.size())));
            // The size already includes the new item, so the sofas are at index 4, 9, 14 and so
            // on, two in each page of 10.
            items.back()->tags = {items.size() % 5 == 0 ? "Sofa" : "Chair"};
        }
        // Set before SetItems, so whoever reacts to the new items already finds the right answer.
        // It turns false at 100 items.
        shop->SetCanExtendItems(items.size() < 100);
        shop->SetItems(std::move(items));
    }
    RunningRoutine loading_;
};

Ref<Tags> MakeStrip() {
    const auto strip = Make<Tags>();
    UIGalleryBase::ItemList tags;
    for (const char* tag : {"Sofa", "Chair", "Lamp"}) {
        tags.push_back(Make<Row>(0));
        tags.back()->tags = {tag};
    }
    strip->SetItems(tags);
    return strip;
}

}  // namespace

TEST_F(Galleries, TagsNarrowAList) {
    const auto shop = Make<Shop>();
    const auto strip = MakeStrip();
    const auto sofa = strip->Items()[0];
    shop->filter = strip;
    auto* gallery = Show();
    const auto list = Make<TagsFilter>(shop);
    const auto controller = Make<GalleryController>(*gallery, list);
    driver.Frames(20);
    ASSERT_EQ(list->Items().size(), shop->Items().size());
    EXPECT_EQ(strip->Items().size(), 2u) << "there are no lamps";

    // What is chosen stays chosen while the list around it changes.
    gallery->SetSelectionIndex(4);
    const auto chosen = shop->Items()[4];
    strip->SetSelectedItem(sofa);
    EXPECT_EQ(shop->SelectedItem(), chosen);
    EXPECT_EQ(gallery->SelectionIndex(), 0);
    // Ten sofas take five pages of 10, each two frames or more in coming.
    driver.Frames(60);
    EXPECT_GE(list->Items().size(), 10u) << "pages are fetched until enough of it match";
    for (const auto& item : list->Items()) EXPECT_EQ(item->tags, std::vector<std::string>{"Sofa"});

    strip->SetSelectedItem(sofa);
    EXPECT_EQ(list->Items().size(), shop->Items().size()) << "choosing the tag again shows all";
    // The sofa is still chosen and is back at index 4 in the full list, so this second choice
    // clears it.
    gallery->SetSelectionIndex(4);
    EXPECT_EQ(gallery->SelectionIndex(), -1) << "so does choosing the item again";
    controller->Dispose();
    gallery->Dispose();
    list->Dispose();
}

TEST_F(Galleries, AFilterDoesNotWaitForWhatNeverComes) {
    const auto shop = Make<Shop>();
    shop->isOnline = false;
    const auto list = Make<TagsFilter>(shop);
    driver.Frames(50);
    // Offline, the request starts no loading. The filter must not ask again in each of the 50
    // frames.
    EXPECT_EQ(shop->asked, 1);
    list->Dispose();
}
