/*
 * Plays a user's way through the furniture catalog panel: simulated taps, drags, searches and
 * screen turns, followed by checks on the page title, the tiles, the filters and the scroll
 * position. Most tests go through the panel itself, while some build lists, pages or searches
 * directly and page through them by hand. Device kind, clock, finger mode and analytics are
 * settings shared by the whole process, so a test that changes one of them puts it back before it
 * ends. Waits between steps matter, because pages and the camera move over several frames and a
 * check made too early would see the old state.
 */
#include "app/editor/catalog_ui/AddFurniture.h"
#include "app/editor/catalog_ui/CatalogEditor.h"
#include "app/editor/catalog_ui/CatalogPages.h"
#include "app/editor/catalog_ui/CategoryFilters.h"
#include "app/editor/catalog_ui/CategoryList.h"
#include "app/editor/catalog_ui/CategoryListItem.h"
#include "app/editor/plan2d/WallSizeCommands.h"
#include "app/editor/session/EditingContext.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/toolbars/TabItem.h"
#include "app/ui/widgets/GalleryWidget.h"
#include "document/catalog/CatalogServices.h"
#include "document/catalog/EntityStorage.h"
#include "document/catalog/RecentFurnitureController.h"
#include "engine/resources/Resources.h"

namespace app {

namespace {

class Browsing : public CatalogEditor {
protected:
    // The first room becomes a bedroom before the 3D view opens, which is why the tests expect
    // "Bedroom" as the title of the panel's first page.
    Browsing() {
        const auto project = PlanOfRooms();
        project->building->Levels()[0]->Rooms()[0]->SetRoomType("bedroom");
        Open3D(project);
    }
};

// Usage events, as "action label".
class Events : public AnalyticsService {
public:
    void LogEvent(const AnalyticsEventData& event) override { seen.push_back(event.action + " " + event.label); }
    // Compares whole strings, so a test must give the action, one space and the exact label; a
    // partial match counts as zero.
    int Count(const std::string& event) const { return int(std::ranges::count(seen, event)); }
    std::vector<std::string> seen;
};

}  // namespace

TEST_F(Browsing, GoesDownThroughCategoriesAndBackTheSameWay) {
    Tap("Add furniture");
    EXPECT_EQ(Title(), "Bedroom");
    // The first page has nothing beneath it, so no back button may be there yet.
    EXPECT_FALSE(driver.Find("BackButton"));
    EXPECT_FALSE(driver.Find("Add furniture")) << "the toolbars make room";
    TapCategory("Tables");
    TapCategory("Desks");
    EXPECT_EQ(Title(), "Desks");
    EXPECT_TRUE(std::ranges::count(Tile(0)->tags, "Desk"));

    Tap("BackButton");
    EXPECT_EQ(Title(), "Tables");
    // A page that one comes back to still works.
    TapCategory("Dining Tables");
    const Vec2 list = Gallery().Area().ScreenRect().Center();
    // The mouse goes first on purpose: its stroke must leave "Dining Tables" open, so that the
    // finger's stroke then has a page to leave. In the other order the first stroke would already
    // end on "Tables" and the mouse check would fail.
    for (const bool byFinger : {false, true}) {
        Input::SetMouseIsFinger(byFinger);
        driver.DragFrom(list - Vec2(100, 0), list + Vec2(100, 0), 5);
        driver.Seconds(.5f);
        EXPECT_EQ(Title(), byFinger ? "Tables" : "Dining Tables") << "a finger's stroke to the right goes back";
    }
    Input::SetMouseIsFinger(false);
    Tap("BackButton");
    EXPECT_EQ(Title(), "Bedroom");
    // The first page was scrolled down to reach "Tables". Coming back must restore that place, and
    // a position near 0 would mean that the page was built anew at its top.
    EXPECT_GT(Gallery().ScrollPos(), 100) << "where the tables are";
    // Going back from the first page must change nothing, neither closing the panel nor emptying
    // it.
    Catalog().NavigateBack();
    EXPECT_EQ(Title(), "Bedroom");

    Tap("CloseButton");
    EXPECT_FALSE(Part("PopupRect"));
    EXPECT_TRUE(driver.Find("Add furniture"));
}

TEST_F(Browsing, ATapBesideItClosesItButNotTheSecondOfADoubleTap) {
    ASSERT_TRUE(driver.Tap("Add furniture"));
    // The first tap beside the panel comes .3 s after the opening and must be taken for the rest
    // of a double tap. The same tap another .6 s later, about .9 s after the opening, is a real
    // one and closes the panel.
    driver.Seconds(.3f);
    driver.TapAt({100, 400});
    driver.Seconds(.6f);
    ASSERT_TRUE(Catalog().IsOpen());
    driver.TapAt({100, 400});
    EXPECT_FALSE(Catalog().IsOpen());
    // Also while it is still on its way out.
    Make<AddFurniture>()->Click();
    // The click above came with no wait after the closing tap. A full second lets both movements
    // run out, so a close that finished late and took the new page with it would show up here.
    driver.Seconds(1);
    ASSERT_TRUE(Catalog().IsOpen());
    EXPECT_EQ(Title(), "Bedroom");
    EXPECT_FALSE(driver.Find("Add furniture"));
}

TEST_F(Browsing, TheSecondOfTwoQuickPressesChoosesNothingFromThePageThatCame) {
    // Taps the same spot twice, .15 s apart, so the second press lands on whatever has come up
    // under the pointer by then. The second of waiting afterwards lets a wrongly opened page show
    // its title.
    const auto pressTwice = [&](Vec2 place) {
        driver.TapAt(place), driver.Seconds(.15f), driver.TapAt(place);
        driver.Seconds(1);
    };
    pressTwice(Rectangle::Of(driver.Find("Add furniture"))->ScreenRect().Center());
    EXPECT_EQ(Title(), "Bedroom");
    const auto ids = Ids();
    const auto tables = size_t(std::ranges::find(ids, "Tables") - ids.begin());
    // Brings the tile to 20 units below the top of the gallery. The frames after it let the layout
    // follow, since the place to press is read from the screen.
    Gallery().SetScrollPos(Gallery().Contents().at(tables)->rect.y - 20);
    driver.Frames(2);
    pressTwice(PlaceOf(Gallery().Contents()[tables]));
    // Had the second press counted, the title would be that of some category inside "Tables".
    EXPECT_EQ(Title(), "Tables");
}

TEST_F(Browsing, OpensWhereItWasLeftButNotInAnotherProject) {
    Tap("Add furniture");
    TapCategory("Sofas, Armchairs");
    TapCategory("Sofas");
    Gallery().SetScrollPos(400);
    driver.Frames(2);
    // A tile is taken from the visible ones, because after the scroll to 400 the first tiles of
    // the list may no longer be on screen.
    const Vec2 tile = PlaceOf(Gallery().VisibleItems()[2].item);
    // Dragging the tile sideways out of the list places the item, and the assertion makes sure of
    // that before the panel is opened again.
    driver.DragFrom(tile, {400, tile.y}, 20);
    driver.Seconds(1);
    ASSERT_EQ(Placed().size(), 1u);

    Tap("Add furniture");
    EXPECT_EQ(Title(), "Sofas");
    EXPECT_NEAR(Gallery().ScrollPos(), 400, 1);
    Tap("BackButton");
    // The tile is found by its name, "Sofas, Armchairs", but the title is the text shown to the
    // user, so the two differ.
    EXPECT_EQ(Title(), "Sofas and Armchairs");
    // Leaves the panel closed with pages beneath the current one. If that history outlived the
    // project, going back would be possible in the next one and the last check would fail.
    TapCategory("Poufs");
    Tap("CloseButton");

    App::NavigateHomePage();
    driver.Seconds(2);
    OpenPlan();
    Catalog().AddFurniture(Make<CategoryInfo>());
    EXPECT_FALSE(Catalog().AllowBack());
}

TEST_F(Browsing, EveryCategoryOnOfferHasAPictureAndItemsAndEveryItemIsInOne) {
    const LogCapture log;
    int leaves = 0;
    std::set<std::string> listed;
    // Shows a list and extends it until no page is left, running a frame after each extension. It
    // gathers the ids of the items rather than of their variations, because the closing check asks
    // whether an item can be reached at all.
    const auto read = [&](const Ref<ListCommand>& list) {
        list->Shown();
        while (list->CanExtendItems()) list->ExtendItems(), driver.Frames();
        for (const auto& item : list->Items())
            if (const auto tile = item.As<FurnitureListItem>()) listed.insert(tile->variation->item->id);
    };
    // Walks the category tree depth first, opening the page of a category, reading its lists and
    // then calling itself for the tiles on it. It keeps no record of where it has been, so it ends
    // only if no category leads back to one above it.
    const std::function<void(const Ref<CategoryInfo>&)> visit = [&](const Ref<CategoryInfo>& category) {
        if (category->name == "Add Level") return;  // a command, with no page
        const auto page = CatalogPages::GetCategoryView(category);
        const auto tabs = CatalogPages::GetTabsFromView(page);
        if (tabs) {
            tabs->Shown();
            for (const auto& tab : tabs->Items()) {
                // The active view belongs to the selected tab, so a tab must be selected before
                // its list can be fetched.
                tabs->SetSelectedItem(tab);
                const auto own = GalleryWidget::GetListCommandFromView(tabs->ActiveView());
                read(own);
                EXPECT_FALSE(own->Items().empty()) << category->name << ": " << tab->id;
            }
        }
        // On a page with tabs this is the list of the last tab, as the loop left it selected.
        // Reading it again does no harm, since the ids go into a set.
        const auto list = GalleryWidget::GetListCommandFromView(tabs ? tabs->ActiveView() : page);
        ASSERT_TRUE(list) << category->name;
        read(list);
        EXPECT_FALSE(list->Items().empty()) << category->name;
        // A list that is not a CategoryList offers no further categories of that kind, so it
        // counts as a leaf; the comparison adds 1 or 0.
        leaves += !list.As<CategoryList>();
        for (const auto& item : list->Items()) {
            const auto tile = item.As<CategoryListItem>();
            // Switch tiles are CategoryListItems too, but they have no page to visit.
            if (!tile || tile.As<ToggleListItem>()) continue;
            if (ClassName(tile) == "CategoryListItem")  // a style's tile shows its present finish
                EXPECT_TRUE(Resources::Has(tile->category->GetThumbnailAssetPath(), Resources::Kind::Texture))
                    << item->id;
            visit(tile->category);
        }
        // Disposed after the recursion, because the loop above still walks over this page's items
        // while the deeper pages are open.
        page->Dispose();
    };
    visit(Make<CategoryInfo>());
    EXPECT_GT(leaves, 60);
    // Takes the whole catalog and leaves out plinths, ceiling moldings, module furniture and items
    // tagged "Debug", which need not appear in a category.
    for (const auto& item : FurnitureCatalog::GetFurniture({}, false))
        if (!item->IsPlinthOrCeilingMolding() && !item->IsModuleFurniture() &&
            !std::ranges::count(item->Tags(), "Debug"))
            EXPECT_TRUE(listed.contains(item->id)) << item->id;
    // The text after the check is evaluated on failure alone, so front() is not called on an empty
    // log when there were no errors.
    EXPECT_EQ(log.Count(Log::Channel::Error), 0) << log.Lines().front().text;
}

TEST_F(Browsing, NewArrivalsAreOnOfferWhileThereAreAny) {
    // Days are counted from the date of this one item, so the test leans on it being among the
    // latest. Something dated 10 days later would be just 21 days old on day 31 and might still be
    // on offer.
    const int64_t added = FurnitureCatalog::GetFurnitureById("662")->dateAdded;
    for (const auto& [days, isOffered] : {std::pair(1, true), {31, false}, {3650, false}}) {
        Clock::SetUtcNow([&] { return added + days * Clock::kTicksPerDay; });
        const auto list = Make<CategoryList>(Make<CategoryInfo>());
        list->Shown();
        // Compares a count with a bool, so an offered category must be there exactly once and a
        // doubled one fails as well.
        EXPECT_EQ(std::ranges::count(list->Items(), "New Arrivals", &GalleryItem::id), isOffered) << days;
        list->Dispose();
    }
    // The clock holds a function that refers to variables of this test, so it has to be replaced
    // before they go out of scope.
    Clock::SetUtcNow({});
}

TEST_F(Browsing, RecommendsWhatTheRoomLacksUntilThatIsClosed) {
    // Collects the recommended tiles in gallery order. The checks below rely on that order, as
    // first[0] is taken to be the tile at place 0.
    const auto recommended = [] {
        std::vector<std::string> names;
        for (const auto& tile : Gallery().Contents())
            if (tile.As<CategoryListItem>()->IsRecommended()) names.push_back(tile->id);
        return names;
    };
    Tap("Add furniture");
    const auto first = recommended();
    ASSERT_EQ(first.size(), 2u);
    // A recommended category must not turn up a second time at its ordinary place.
    EXPECT_EQ(std::ranges::count(Ids(), first[0]), 1);
    // Tile 1 is the second recommendation and tile 2 an ordinary one, so this compares the wide
    // shape with the normal one.
    EXPECT_GT(Gallery().Contents()[1]->rect.width, 2 * Gallery().Contents()[2]->rect.width);
    EXPECT_EQ(std::ranges::count(Ids(), "Recent"), 0);

    // Closing the first recommendation must move the second one up to place 0.
    driver.TapAt(Rectangle::Of(Gallery().Contents()[0]->ItemTemplate()->Owner().Find("close-button").Get())
                     ->ScreenRect()
                     .Center());
    driver.Frames(2);
    EXPECT_EQ(recommended().at(0), first[1]);
    Tap("CloseButton");

    // Picks any item that fits the remaining recommendation. Once it stands in the room, neither
    // of the first two may be recommended: one was closed, the other is no longer lacking.
    const auto item =
        FurnitureCatalog::GetFurniture(FurnitureCategoriesStorage::GetCategoryTags(first[1]), false).at(0);
    Add(item->id);
    RecentFurnitureController::AddFurniture(Variation("702", 1));
    Tap("Add furniture");
    for (const auto& name : first) EXPECT_EQ(std::ranges::count(recommended(), name), 0) << name;
    TapCategory("Recent");
    // Index 1 comes back as "702-2", as indexes start at 0 and these ids at 1. The item put into
    // the room above is not in the list, so adding it that way does not make it recent.
    EXPECT_EQ(Ids(), std::vector<std::string>{"Models/sofas/702/702:702-2"});
}

TEST_F(Browsing, WhileRoomsAreEditedOpeningsAndWallsComeFirst) {
    App::CurrentScreen()->SetCurrentView("Plan2DView");
    driver.Seconds(1);
    Tap("Add");
    const auto ids = Ids();
    EXPECT_EQ(Join({ids.begin(), ids.begin() + 3}, ","), "Windows,Doors,Arches");
    EXPECT_EQ(ids.at(6), "Interior Wall");
    TapCategory("Doors");
    EXPECT_TRUE(std::ranges::count(Tile(0)->tags, "Door"));
    // Tapped on the page of the doors without going back first, so the arches must be reachable
    // from there.
    Tap("Arches");
    EXPECT_TRUE(std::ranges::count(Tile(0)->tags, "Arch"));
}

TEST_F(Browsing, CabinetsComeInTwoDepths) {
    // The tab captions looked for below contain a depth in figures, so the unit is settled before
    // the page is built.
    GuiUtils::SetUsedUnit(UnitsList::Meters()[0]);
    OpenCategory("Base Cabinets");
    // A bar in a tag means either of the two: a tile under "Standard 60" passes with Depth61 or as
    // a corner cabinet, whereas "Shallow 37" accepts Depth38 alone.
    for (const auto& [tab, tag] : {std::pair("Standard 60", "Depth61|Corner"), {"Shallow 37", "Depth38"}}) {
        Tap(tab);
        for (const auto& tile : Gallery().Contents())
            EXPECT_TRUE(EntityStorage::HasTagsMatch({tag}, tile->tags)) << tile->id;
        for (const auto& seen : Gallery().VisibleItems()) EXPECT_TRUE(seen.item->GetTexture()) << seen.item->id;
    }
}

TEST_F(Browsing, ThePlanThatMadeRoomComesBackHoweverTheCatalogCloses) {
    OpenPlan(PlanOfRooms(3));
    driver.Seconds(1);
    const auto place = [] { return Main::MainCamera().Owner().Position(); };
    const Vec3 before = place();
    // The second way is a tile that runs a command instead of opening a page, and so closes the
    // panel without its close button.
    const std::function<void()> ways[] = {[&] { Tap("CloseButton"); }, [&] { TapCategory("Add Level"); }};
    for (const auto& close : ways) {
        Catalog().AddFurniture(Make<CategoryInfo>());
        driver.Seconds(1.5f);
        // Proves that opening really moved the camera; otherwise the check for its return would
        // pass with nothing having happened.
        EXPECT_GT(glm::distance(place(), before), .1f);
        close();
        driver.Seconds(1);
        EXPECT_LT(glm::distance(place(), before), .01f);
    }
}

TEST_F(Browsing, ATileSwitchesThePlinthsOfTheRoom) {
    OpenCategory("Building");
    // Aims far beyond the expected length of the list to reach its end. The switch is looked up in
    // the tile's template, which exists only while the tile has a cell, so the tile must be
    // scrolled into view first.
    Gallery().SetScrollPos(1e4f);
    driver.Frames(2);
    const bool before = EditingContext::EditingRoomPlinths();
    const auto ids = Ids();
    EXPECT_TRUE(std::ranges::count(ids, "Baseboards")) << "their finishes";
    const auto tile = Gallery().Contents().at(size_t(std::ranges::find(ids, "AddPlinths") - ids.begin()));
    driver.TapAt(Rectangle::Of(tile->ItemTemplate()->Owner().Find("Switch").Get())->ScreenRect().Center());
    driver.Frames(2);
    EXPECT_NE(EditingContext::EditingRoomPlinths(), before);
    // The switch acts in place, and the tap must not open a page as a tap on a category would.
    EXPECT_EQ(Title(), "Building");
}

// Both kinds are toggled in, yet the first two sofas must still be marked as recommended, as they
// are for a room without furniture.
TEST_F(Browsing, ARoomWithNothingButPlinthsIsEmpty) {
    for (const bool isPlinth : {true, false}) TogglePlinthsInRoom::StaticClick(true, isPlinth);
    OpenCategory("Sofas");
    EXPECT_TRUE(Tile(0)->isRecommended && Tile(1)->isRecommended) << "the first results, whatever they are";
}

TEST_F(Browsing, FiltersNarrowTheListAlsoAfterComingBackToIt) {
    const auto allHave = [](const std::string& tag) {
        // The test for an empty list is needed because all_of is true for no elements, and a
        // filter that removed everything would pass as a good one.
        return !Ids().empty() && std::ranges::all_of(Gallery().Contents(), [&](const auto& tile) {
            return std::ranges::count(tile->tags, tag) > 0;
        });
    };
    OpenCategory("Sofas");
    // Without the filter some tile must lack the tag, or the check after the tap would prove
    // nothing.
    ASSERT_FALSE(allHave("Grey"));
    const auto colors = Ids("Filters");
    TapTile(size_t(std::ranges::find(colors, "Grey") - colors.begin()), "Filters");
    EXPECT_TRUE(allHave("Grey"));

    OpenCategory("Rugs");
    // Puts a page of results on top of "Rugs" and then leaves it, so the filter tapped below
    // belongs to a page that was covered and shown again.
    Search("sofa");
    Tap("BackButton");
    ASSERT_FALSE(allHave("LargeSize"));
    Tap("Large");
    EXPECT_TRUE(allHave("LargeSize"));
}

TEST_F(Browsing, PagesComeAsOneScrollsAndNothingComesTwice) {
    const auto request = Make<SearchInfo>();
    request->categoryName = "Seats", request->tags = {"Sofa|Armchair|DiningChair|Pouf"};
    const auto list = Make<AddOrReplaceFurnitureList>(request);
    list->Shown();
    const size_t firstPage = list->Items().size();
    EXPECT_LE(firstPage, 37u);
    // The limit of 50 keeps a list that claims to be extendable forever from hanging the test;
    // stopping too early would show in the comparison of totals below.
    for (int i = 0; i < 50 && list->CanExtendItems(); i++) list->ExtendItems();
    const size_t count = list->Items().size();
    ASSERT_GT(count, firstPage);

    std::set<std::string> ids;
    for (size_t i = 0; i < count; i++) {
        const auto tile = list->Items()[i].As<FurnitureListItem>();
        // insert reports false for an id already present, so an item repeated on a later page
        // fails here under its own name.
        EXPECT_TRUE(ids.insert(tile->id).second) << tile->id;
        EXPECT_EQ(tile->isRecommended, i < 2);
        EXPECT_FALSE(tile->GetTexture()) << "pictures are for what is seen";
    }
    // Counts the same request straight from the search, independently of the paging, so an item
    // lost between two pages is noticed as well.
    size_t all = 0;
    for (auto results = FurnitureCatalog::SearchFurnitureVariations(request); results.Next();) all++;
    EXPECT_EQ(count, all);
    // Places 0 and 1 are the recommended tiles, so place 2 is where the popular ones begin; they
    // must have run out before the end of the list.
    EXPECT_TRUE(list->Items()[2].As<FurnitureListItem>()->isPopular);
    EXPECT_FALSE(list->Items().back().As<FurnitureListItem>()->isPopular);
}

TEST_F(Browsing, ATileFarDownHoldsItsVariationOnlyWhileItHasACell) {
    FurnitureCatalog::CloseFiles();  // an item stays once its whole folder was listed
    Tap("Add furniture");
    Search("chair");
    const auto tile = Tile(1);
    // These two references keep the variations alive on their own, so they can still be compared
    // after the tile has let go of its one.
    const Ref<FurnitureVariationInfo> own = tile->variation, other = Tile(0)->variation;
    tile->MarkFarDown();
    ASSERT_FALSE(tile->variation.IsHeld());
    EXPECT_TRUE(tile->variation.Is(*own));
    // Asking which variation it is must not load it again, hence the second look at IsHeld after
    // both comparisons.
    EXPECT_FALSE(tile->variation.Is(*other) || tile->variation.IsHeld());

    Gallery().Refresh();
    EXPECT_TRUE(tile->variation.IsHeld() && tile->GetTexture());
    // Compared by id, because the variation fetched again need not be the same object as before.
    EXPECT_EQ(tile->variation->UniqueId(), own->UniqueId());
    // The same release, this time through scrolling: the tile loses its cell, and with it the
    // template and the variation.
    Gallery().SetScrollPos(Gallery().FullGalleryLength());
    driver.Frames(2);
    EXPECT_FALSE(tile->ItemTemplate());
    EXPECT_FALSE(tile->variation.IsHeld());
}

TEST_F(Browsing, ASearchShowsItsResultsOrSaysThatThereAreNone) {
    const auto events = Make<Events>();
    AppAnalytics::AddService(events);
    Device::SetKind(Device::Kind::Tablet);  // nothing leaves a desktop
    Tap("Add furniture");
    // The spaces are cut off for the title, and the event checked further down carries the text in
    // lower case.
    Search(" Lamp ");
    EXPECT_EQ(Title(), "Lamp");
    ASSERT_GT(Ids("Filters").size(), 2u);
    const auto kinds = Ids("Filters");
    TapTile(size_t(std::ranges::find(kinds, "Table Lamps") - kinds.begin()), "Filters");
    for (const auto& tile : Gallery().Contents()) EXPECT_TRUE(std::ranges::count(tile->tags, "TableLamp")) << tile->id;

    Search("qqqq");
    EXPECT_TRUE(driver.Shows("Nothing found"));
    EXPECT_EQ(events->Count("SearchFurnitureFailed qqqq"), 1);
    // The failure of a search is reported when the next one replaces it, which is why the event
    // for "lamp" is checked after searching for "qqqq".
    EXPECT_EQ(events->Count("SearchAndAddFurnitureFailed lamp"), 1) << "nothing was taken from the first one";

    Search("desk");
    // Taking a result makes the search a success, so leaving it afterwards must not report a
    // failure for "desk".
    TapTile(0);
    Tap("Handle");
    Tap("BackButton");
    EXPECT_EQ(events->Count("SearchAndAddFurnitureFailed desk"), 0);
    Search("  ");
    EXPECT_TRUE(driver.Shows("Type what you are looking for"));
    events->Destroy();
    Device::SetKind(Device::Kind::Desktop);
}

TEST_F(Browsing, EveryCategoryThatASearchOffersHasSomeOfItsResults) {
    std::set<std::string> texts;
    // Titles and aliases go into a set, so a word shared by several categories is searched for
    // once.
    for (const auto& category : FurnitureCategoriesStorage::GetAllCategories(false, true)) {
        texts.insert(category->GetTranslatedTitle());
        texts.insert(category->aliases.begin(), category->aliases.end());
    }
    ASSERT_GT(texts.size(), 100u);
    for (const std::string& text : texts)
        FurnitureCatalogController::Search(text, [&](const auto&, const auto& list) {
            // The tags of the offered category are the pattern and those of the result are matched
            // against it; swapping the two would ask a different question.
            const auto has = [&](const Ref<GalleryItem>& offered) {
                return std::ranges::any_of(list->Items(), [&](const auto& item) {
                    return EntityStorage::HasTagsMatch(offered->tags, item->tags);
                });
            };
            // A search may come without a filter, so the pointer is tested in the loop condition.
            // The list is extended just until a match appears, and what was loaded for one
            // category stays there for the next.
            for (size_t i = 0; list->filter && i < list->filter->Items().size(); i++) {
                const auto offered = list->filter->Items()[i];
                while (!has(offered) && list->CanExtendItems()) list->ExtendItems(), driver.Frames();
                EXPECT_TRUE(has(offered)) << text << ": " << offered->id;
            }
            list->Dispose();
        }).RunToEnd();
}

TEST_F(Browsing, ASearchTakesThePlaceOfTheOneBefore) {
    Tap("Add furniture");
    for (const char* text : {"chair", "lamp", "wallpaper"}) Search(text);
    EXPECT_EQ(Title(), "Wallpapers") << "finishes have a page of their own";
    EXPECT_GT(Ids().size(), 3u);
    // One step back from the third search leads to the first page, so the earlier two left no
    // pages behind.
    Tap("BackButton");
    EXPECT_EQ(Title(), "Bedroom");
    EXPECT_FALSE(Catalog().AllowBack());
}

TEST_F(Browsing, AnotherKindOfRoomBeginsAtItsOwnFirstPage) {
    const auto project = PlanOfRooms(3);
    const auto& rooms = project->building->Levels()[0]->Rooms();
    // Rooms 0 and 1 become bedrooms and room 2 a living room, giving one change within a kind and
    // one between kinds.
    for (size_t i = 0; i < 3; i++) rooms[i]->SetRoomType(i < 2 ? "bedroom" : "livingroom");
    Open3D(project);
    const auto openIn = [&](size_t room) {
        BaseEditorView::Current()->SetViewRoom(AbstractController::For<AbstractRoomController>(rooms[room]));
        driver.Seconds(1);
        Tap("Add furniture");
        return Title();
    };
    openIn(0);
    Search("rug");
    // Stores the search page before the panel is closed, as this is the page that the second
    // bedroom must open with.
    Catalog().RememberView();
    Tap("CloseButton");
    EXPECT_EQ(openIn(1), "rug") << "a room of the same kind goes on";
    Tap("CloseButton");
    EXPECT_EQ(openIn(2), "Living room");
    EXPECT_FALSE(Catalog().AllowBack());
}

TEST_F(Browsing, ThePlanKeepsTheRoomInSightBesideThePanel) {
    OpenPlan(PlanOfRooms(4));
    const auto& rooms = FirstLevel().Rooms();
    // The first and the last of the four rooms are tried, so that the view has to shift for rooms
    // in different places.
    for (const auto& room : {rooms[0], rooms[3]}) {
        const auto shape = room->Floor()->Shape();
        BaseEditorView::Current()->SetViewRoom(AbstractController::For<AbstractRoomController>(room));
        // The camera must have come to rest before the corners are noted, or the comparison after
        // closing would use places from halfway through its movement.
        driver.Seconds(2);
        std::vector<Vec2> before;
        for (const Vec2 corner : shape) before.push_back(OnScreen(corner));
        Catalog().AddFurniture(Make<CategoryInfo>());
        driver.Seconds(2);
        const Rect panel = Rectangle::Of(Part("PopupRect"))->ScreenRect();
        for (const Vec2 corner : shape) {
            EXPECT_GT(OnScreen(corner).x, 0);
            // The corners must lie between the left edge of the screen and the left edge of the
            // panel, so the panel may not cover them.
            EXPECT_LT(OnScreen(corner).x, panel.x);
        }
        Tap("CloseButton");
        driver.Seconds(2);
        for (size_t i = 0; i < shape.size(); i++)
            EXPECT_LT(glm::distance(OnScreen(shape[i]), before[i]), 1) << "it comes back";
    }
}

TEST_F(Browsing, ThePlanKeepsTheRoomInSightWhenThePhoneIsTurned) {
    OpenPlan(PlanOfRooms(1));
    const auto shape = FirstLevel().Rooms()[0]->Floor()->Shape();
    Catalog().AddFurniture(Make<CategoryInfo>());
    for (const Vec2 screen : {Vec2(800, 1280), Vec2(1280, 800)}) {
        Camera::SetScreenSize(screen);
        driver.Seconds(2);
        // Read anew after each turn, since the place of the panel depends on the size of the
        // screen.
        const Rect panel = Rectangle::Of(Part("PopupRect"))->ScreenRect();
        for (const Vec2 corner : shape) {
            EXPECT_GT(OnScreen(corner).x, 0) << screen.x;
            EXPECT_LT(OnScreen(corner).x, panel.x) << screen.x;
        }
    }
}

TEST_F(Browsing, ATurnedPhoneShowsAsManyItemsSideBySideAsThereIsRoomFor) {
    OpenPlan(PlanOfRooms(1));
    Device::SetKind(Device::Kind::Phone);
    const auto turn = [&](Vec2 screen) { Camera::SetScreenSize(screen), driver.Seconds(.5f); };
    // Two neighboring tiles with the same left edge stand one below the other, which means a
    // single column.
    const auto isOneColumn = [] { return Tile(0)->rect.x == Tile(1)->rect.x; };
    turn({412, 892});
    OpenCategory("Armchairs");
    EXPECT_TRUE(isOneColumn());
    turn({892, 412});
    EXPECT_FALSE(isOneColumn());
    Tap("CloseButton");
    // The turn happens with the panel closed, so the number of columns must be worked out on
    // opening and not only when the screen changes.
    turn({412, 892});
    Catalog().AddFurniture(Make<CategoryInfo>()), driver.Seconds(1);
    EXPECT_TRUE(isOneColumn()) << "turned while it was closed";
    Device::SetKind(Device::Kind::Desktop);
}

TEST_F(Browsing, AnArticleNumberIsOneWord) {
    std::vector<std::string> words;
    FurnitureCatalogController::Search("Sofa 102.345.67", [&](const auto& request, const auto&) {
        words = request->searchKeywords;
    }).RunToEnd();
    // The dots are dropped instead of splitting the number, so 102.345.67 becomes 10234567, and
    // "Sofa" is put in lower case.
    EXPECT_EQ(Join(words, "|"), "sofa|10234567");
}

TEST(CategoryList, PositionsCountBehindTheRecommendedAndNeverTakeTheLastPlace) {
    CategoryList::Categories categories;
    // A position of -1 means none. Without R and the hidden category, a, b and c keep their order;
    // "first" goes to place 0 behind R, and "far", whose 50 lies beyond the end, stops one short
    // of it, leaving c last.
    for (const auto& [name, position] :
         {std::pair("R", -1), {"a", -1}, {"far", 50}, {"b", -1}, {"hidden", 0}, {"first", 0}, {"c", -1}}) {
        categories.push_back(Make<CategoryInfo>(name));
        categories.back()->positionIndex = position;
    }
    // The hidden category also asks for position 0, so this shows that it is dropped without
    // pushing "first" aside.
    categories[0]->recommended = true, categories[4]->hidden = true;
    std::string order;
    for (const auto& category : CategoryList::InFixedPositions(categories)) order += category->name + " ";
    EXPECT_EQ(order, "R first a b far c ");
}

TEST(CategoryFilters, AreReadFromTheirElementAndSurviveBadValues) {
    // The document is gone when this returns, so Create must copy what it keeps from the element.
    // An empty text leaves a null node, for which the last check expects no filters at all.
    const auto read = [](const char* xml) {
        pugi::xml_document document;
        document.load_string(xml);
        return CategoryFilters::Create(document.first_child());
    };
    const auto tabs = read(
        "<Filter showTabs='True' showCaption='True' rowPattern='1,2;3,4' fitColumns='3'>"
        "<Item tags=' A ,, B'/></Filter>");
    ASSERT_TRUE(tabs->Items().at(0).As<TabItem>());
    // Tags are split at commas, trimmed, and empty ones dropped. With no caption given, the first
    // tag serves as one.
    EXPECT_EQ(Join(tabs->Items()[0]->tags, "|"), "A|B");
    EXPECT_EQ(tabs->Items()[0]->caption.Text(), "A");
    // Semicolons separate the rows and commas the numbers within a row.
    EXPECT_EQ(tabs->RowsPattern(), (std::vector<std::vector<int>>{{1, 2}, {3, 4}}));
    EXPECT_EQ(tabs->FitColumns(), 3);

    // Created after the good element was read, so the count covers the damaged one alone.
    const LogCapture log;
    const auto damaged = read(
        "<Filter showCaption='true' rowPattern='1;x' fitColumns='many' thumbnailSize='3'>"
        "<Item tags='A' caption='Oak' thumbnailColor='1,2'/></Filter>");
    // Lower-case 'true' does not switch captions on, so even the given "Oak" stays hidden.
    EXPECT_EQ(damaged->Items().at(0)->caption.Text(), "");
    // The readable row survives and the one with "x" is left out, so one bad part does not cost
    // the whole pattern.
    EXPECT_EQ(damaged->RowsPattern(), (std::vector<std::vector<int>>{{1}}));
    EXPECT_EQ(log.Count(Log::Channel::Error), 4);
    EXPECT_FALSE(read(""));
}

}  // namespace app
