/*
 * Checks the catalog search from the typed words to the pages of results, along with the word
 * scores, usage lists and sorting that it rests on. Most tests build a small shop of XML texts,
 * make a request and step through the results, which may hold an empty value while the search
 * waits. Clock, language and translation service are global, so the tests that change them set
 * them back at the end.
 */
#include <gtest/gtest.h>

#include "TestCatalog.h"
#include "document/catalog/CatalogServices.h"
#include "document/catalog/FurnitureSortingHelper.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/catalog/SearchWords.h"
#include "document/core/I18n.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"

using namespace document;

namespace {

using Texts = std::vector<std::string>;
using Files = std::map<std::string, std::string>;

std::string PathOf(const std::string& id) { return "Models/x/" + id + "/" + id + ".xml"; }

// Stores an item of size 1 x 1 x 1 under its path; the same id again replaces the earlier text.
// The attributes carry their own single quotes.
void Add(Files& files, const std::string& id, const std::string& attributes, const std::string& below = "") {
    files[PathOf(id)] = "<Item Width='1' Height='1' Depth='1' " + attributes + ">" + below + "</Item>";
}

Files Shop() {
    // The usage list names s2 before s1, which decides between sofas that are otherwise equal. The
    // folder also holds a list for another style with s2 alone.
    Files files = {
        {"Catalog.xml", R"(<Catalog><Category name="Seats" thumbnailPhoto="0">
        <Category name="Sofas" tags="Sofa" thumbnailPhoto="1" aliases="couch"/><Category name="Chairs" tags="Chair" thumbnailPhoto="2"/></Category>
        <Category name="Lamps" tags="Lamp" thumbnailPhoto="3"/><Category name="New Arrivals" tags="IsNew" thumbnailPhoto="4"/>
        <Category name="Wallpapers" tags="Wallpaper" thumbnailPhoto="5"/><Category name="Other Rooms"/></Catalog>)"},
        {"Config.xml", "<Config ModuleFurniture='Front'/>"},
        {"UsageStats/AddOrReplaceFurnitureList--Other.txt", "Models/x/s2/s2\n"},
        {"UsageStats/AddOrReplaceFurnitureList--.txt", "Models/x/s2/s2\nModels/x/s2/s2-s2\nModels/x/s1/s1\n"}};
    Add(files, "s1", "Tags='Sofa' Caption='Deep sofa'");
    Add(files, "s2", "Tags='Sofa,Soft' Caption='Small sofa'");
    // The one item of the shop with a date; it leads the sofas and is the one new arrival.
    Add(files, "s3", "Tags='Sofa' Caption='Sofa' Added='2020-05-05'");
    Add(files, "c1", "Tags='Chair' Caption='Leather chair'");
    Add(files, "c2", "Tags='Chair' Caption='Chair'",
        "<Variations><Item Id='l' Caption='Leather'/><Item Id='w' Caption='Wool'/></Variations>");
    // Chairs are mentioned only in the description, so the lamp must be found for them, but last.
    Add(files, "l1", "Tags='Lamp' Caption='Reading light'",
        "<Description><en>For your favourite chairs, and beds</en></Description>");
    // Front is declared as module furniture in the configuration. This item and the draft below
    // match "sofa" but must not appear in any result.
    Add(files, "f1", "Tags='Sofa,Front' Caption='Part of a sofa'");
    Add(files, "d1", "Tags='Sofa,Debug' Caption='Draft'");
    return files;
}

Ref<SearchInfo> Asking(const Texts& keywords, const std::string& category = "", const Texts& tags = {}) {
    const auto request = Make<SearchInfo>();
    request->searchKeywords = keywords;
    request->categoryName = category;
    request->tags = tags;
    return request;
}

// The items shown, each once; "..." where the search waits.
Texts Results(const Ref<SearchInfo>& request) {
    Texts found;
    // Stops at 100 entries, so a search that waits without end can't hang the test: the first
    // "..." is kept, and its repeats are dropped below.
    for (auto results = FurnitureCatalog::SearchFurnitureVariations(request); results.Next() && found.size() < 100;) {
        const auto& variation = results.Value();
        // An empty value means that the search isn't ready to give an item yet.
        const std::string id = variation ? variation->item->entity->id : "...";
        // Only neighbours are joined. An item whose variations are ranked apart shows up again, as
        // c2 does for "wool chair".
        if (found.empty() || found.back() != id) found.push_back(id);
    }
    return found;
}

TEST(CatalogSearch, AnswersTheBestFirst) {
    const TestCatalog catalog(Shop());
    const struct {
        Texts keywords;
        const char* category;
        Texts tags, found;
    } cases[] = {
        {{}, "Sofas", {}, {"s3", "s2", "s1"}},  // the later date, then what homes use most
        {{}, "", {"Soft"}, {"s2"}},
        {{"sofa"}, "", {}, {"s3", "s2", "s1"}},
        {{"couches"}, "", {}, {"s3", "s2", "s1"}},              // an alias, in the plural
        {{"sofq"}, "", {}, {"s3", "s2", "s1"}},                 // a letter wrong
        {{"sof"}, "", {}, {"s3", "s2", "s1"}},                  // only begun
        {{"chairs"}, "", {}, {"c2", "c1", "l1"}},               // the lamp only speaks of chairs
        {{"wool", "chair"}, "", {}, {"c2", "c1", "c2", "l1"}},  // the woollen one first
        {{"light"}, "", {}, {"l1"}},
        {{"nothing"}, "", {}, {}},
        {{}, "Wallpapers", {}, {}},
        {{}, "", {"Front"}, {}},
    };
    for (const auto& [keywords, category, tags, found] : cases) {
        // For "wool chair" the woollen variation of c2 leads, c1 follows, and then comes the
        // leather variation of c2. That is why c2 stands there twice.
        EXPECT_EQ(Results(Asking(keywords, category, tags)), found)
            << Join(keywords, " ") << category << Join(tags, ",");
    }
    const auto one = Asking({});
    one->furnitureId = "c2";
    EXPECT_EQ(Results(one), Texts{"c2"});
    const auto named = Asking({"lamp"});
    // Run for its effect on the request: the search writes the matched category into it.
    Results(named);
    EXPECT_EQ(named->customCategoryMatched->name, "Lamps");
}

TEST(CatalogSearch, NewArrivalsAreAMonthOld) {
    const TestCatalog catalog(Shop());
    // The sofa was added on 5 May, 27 days before this date.
    Clock::SetUtcNow([] { return Clock::Join({2020, 6, 1}); });
    EXPECT_EQ(Results(Asking({}, "New Arrivals")), Texts{"s3"});
    EXPECT_TRUE(FurnitureCatalog::HasFurniture({"IsNew"}));
    // Now 57 days have passed, so the tag IsNew finds nothing, though the item itself is
    // unchanged.
    Clock::SetUtcNow([] { return Clock::Join({2020, 7, 1}); });
    EXPECT_EQ(Results(Asking({}, "New Arrivals")), Texts{});
    EXPECT_FALSE(FurnitureCatalog::HasFurniture({"IsNew"}));
    EXPECT_TRUE(FurnitureCatalog::HasFurniture({"Sofa"}));
    EXPECT_FALSE(FurnitureCatalog::HasFurniture({"Front"})) << "a part of others";
    // Gives the real clock back to the tests that follow.
    Clock::SetUtcNow({});
}

TEST(CatalogSearch, APageOpensOnlyWhatItShows) {
    Files files = Shop();
    Texts ids;
    // 35 benches carry the later date and therefore come before the other 55.
    for (int i = 0; i < 90; ++i)
        Add(files, Concat("n", i),
            "Tags='Bench' Caption='Garden bench' Added='2019-01-" + std::string(i < 35 ? "02" : "01") + "'");
    TestCatalog catalog(files);
    // Damaged after the catalog was made: it still lists these items, but opening one fails and
    // leaves a line in the log. The log thus shows whether a search opened more than it needed.
    for (int i = 35; i < 90; ++i) catalog.Replace(PathOf(Concat("n", i)), "<damaged");
    const LogCapture log;
    for (const auto& request : {Asking({}, "", {"Bench"}), Asking({"bench"}), Asking({"garden", "benches"})}) {
        auto pages = FurnitureCatalog::SearchFurnitureVariationsPaged(request);
        ASSERT_TRUE(pages.Next());
        // By tag the first page holds the 35 intact items; with typed words a page has 20.
        EXPECT_EQ(pages.Value()->size(), request->searchKeywords.empty() ? 35u : 20u);
    }
    // No first page of the three requests touched a damaged item.
    EXPECT_FALSE(log.Contains("Unable to load"));
    auto pages = FurnitureCatalog::SearchFurnitureVariationsPaged(Asking({}, "", {"Bench"}));
    // Going through all the pages must open the damaged ones too. They cost a line in the log, not
    // the rest of the results.
    int count = 0;
    while (pages.Next()) count += int(pages.Value()->size());
    EXPECT_EQ(count, 35) << "damaged items are left out";
    EXPECT_TRUE(log.Contains("Unable to load"));
}

TEST(CatalogSearch, PagesEndWhereTheResultsEnd) {
    // No results still give one empty page, so the caller has something to show. Exactly 20 give
    // one page with no empty one after it, and 41 give 20 + 20 + 1.
    for (const auto& [count, sizes] : std::map<int, std::vector<size_t>>{{0, {0}}, {20, {20}}, {41, {20, 20, 1}}}) {
        Files files = Shop();
        for (int i = 0; i < count; ++i) Add(files, Concat("n", i), "Tags='Bench' Caption='Bench'");
        const TestCatalog catalog(files);
        std::vector<size_t> found;
        for (auto pages = FurnitureCatalog::SearchFurnitureVariationsPaged(Asking({"bench"})); pages.Next();)
            found.push_back(pages.Value()->size());
        EXPECT_EQ(found, sizes);
    }
}

TEST(CatalogSearch, WaitsForTheWordsOfAnotherLanguage) {
    const TestCatalog catalog(Shop());
    I18n::SetCultureName("de-DE");
    // Keeps the callback of the search, so the test itself decides when the translation arrives.
    std::function<void(std::string)> answer;
    CatalogServices::Instance().translateToEnglish.Set(
        [&](const std::string& text, std::function<void(std::string)> done) {
            EXPECT_EQ(text, "leuchte");
            answer = std::move(done);
        });
    auto results = FurnitureCatalog::SearchFurnitureVariations(Asking({"leuchte"}));
    // Before the answer the search goes on giving empty values; it neither ends nor blocks.
    for (int i = 0; i < 5; ++i) {
        ASSERT_TRUE(results.Next());
        EXPECT_FALSE(results.Value());
    }
    // From here the search works with the English word and finds the lamp as its single result.
    answer("Lamps");
    ASSERT_TRUE(results.Next());
    EXPECT_EQ(results.Value()->item->entity->id, "l1");
    EXPECT_FALSE(results.Next());
    // The handler refers to a local variable of this test and must not outlive it.
    CatalogServices::Instance().translateToEnglish.Reset();
    I18n::SetCultureName("en-US");
}

TEST(CatalogSearch, TellsTheCategoriesItFinds) {
    const TestCatalog catalog(Shop());
    Texts names;
    int estimate = 0;
    const auto found = std::make_shared<FurnitureCatalog::Found>();
    auto results = FurnitureCatalog::SearchFurnitureVariations(
        Asking({"chair"}), {.onCategoryFound =
                                [&](const auto& categories) {
                                    // Each call brings the categories anew, so the names of the
                                    // call before are dropped.
                                    names.clear();
                                    for (const auto& category : categories) names.push_back(category->name);
                                },
                            .onCountEstimateUpdated = [&](int count) { estimate = count; },
                            .found = found});
    // The results themselves don't matter here; what the callbacks gathered is judged once the
    // search has run to its end.
    while (results.Next()) {
    }
    // Lamps comes second, through the lamp whose description speaks of chairs.
    EXPECT_EQ(names, (Texts{"Chairs", "Lamps"}));
    EXPECT_GT(estimate, 0);
    // The key is the path of the file without its ending.
    EXPECT_TRUE(found->items.Contains("Models/x/c1/c1"));
}

TEST(SearchWords, AreAnsweredByWhatANameNames) {
    // A line of aliases replaces what stands before the semicolon: "couch" becomes "sofa", "l
    // shaped" becomes "corner", and "with" becomes nothing. So "l shaped couch" is answered best
    // by "corner sofa".
    const TestCatalog catalog({{"Catalog.xml", "<Catalog><Category name='Other Rooms'/></Catalog>"},
                               {"SearchAliases/FurnitureSearchAliases.txt", "couch;sofa\nwith;\nl shaped;corner\n"},
                               {PathOf("b"), "<Item Tags='Bed' Caption='Bunk bed' Width='1' Height='1' Depth='1'/>"}});
    // Scores a name against the typed words, with the second text left empty, so the name alone
    // counts.
    const auto sum = [](const Texts& typed, const char* name) {
        const SearchWords words(typed);
        return words.Sum(words.ByName(name, ""));
    };
    // The scores are compared in pairs and not with fixed numbers, so the weights may change as
    // long as the order holds.
    const struct {
        Texts typed;
        const char *better, *worse;
    } cases[] = {
        {{"table"}, "coffee table", "table lamp"},  // what it is, not what it is for
        {{"table", "with", "a", "drawer"}, "table with a drawer", "drawer"},
        {{"bedside", "lamp"}, "table lamp", "bedside table"},
        {{"lamp"}, "desklamp", "clamp"},
        {{"bed"}, "beds", "bedside table"},  // too short to count within a word
        {{"de", "table"}, "side table", "desk"},
        {{"couches"}, "sofa", "chair"},
        {{"l", "shaped", "couch"}, "corner sofa", "sofa"},
        {{"bunkbed"}, "bunk bed", "bed"},  // two words in one
        {{"red", "chair"}, "chair", "red lamp"},
        {{"bnuk"}, "bunk bed", "bed"},
    };
    for (const auto& [typed, better, worse] : cases)
        EXPECT_GT(sum(typed, better), sum(typed, worse)) << Join(typed, " ") << ": " << better << ", " << worse;
    EXPECT_EQ(sum({"red", "sofa"}, "red chair"), 0) << "a colour says nothing";
    EXPECT_GT(sum({"red"}, "red chair"), 0) << "unless nothing else was asked for";
    // Accents go, capitals become small, and the curved apostrophe becomes a plain one.
    EXPECT_EQ(SearchWords::Folded("Canapé d’Été"), "canape d'ete");
}

TEST(UsageStatsStorage, AShortListGivesWay) {
    // Gives exactly that many lines: the first key and then k1 up to k(count - 1).
    const auto list = [](const std::string& first, int count) {
        std::string text = first + "\n";
        for (int i = 1; i < count; ++i) text += Concat("k", i, "\n");
        return text;
    };
    // The two lists lie on either side of the limit: 200 lines are enough, 199 are not.
    const TestCatalog catalog({{"UsageStats/K-hall-Contemporary.txt", list("long", 200)},
                               {"UsageStats/K-hall-Other.txt", list("short", 199)},
                               {"UsageStats/K-hall-.txt", "a\nb:2\na\r\n\n"},
                               {"UsageStats/K--Traditional.txt", "x"},
                               {"UsageStats/K--.txt", "all"}});
    // The name is the first part of the file names; room and style follow after hyphens, and
    // either may be empty.
    const UsageStatsStorage usage("K");
    const struct {
        std::optional<RoomStyles> style;
        const char *room, *key;
        int position;
    } cases[] = {{RoomStyles::Contemporary, "hall", "long", 0},
                 {RoomStyles::Other, "hall", "b", 2},
                 {RoomStyles::Other, "hall", "a", 3},
                 {RoomStyles::Traditional, "hall", "all", 0},
                 {{}, "bedroom", "all", 0}};
    // The short hall list of the style Other gives way to the hall list without a style. There a
    // later line for a key replaces its earlier place, so a stands at 3 and not at 0, and the
    // carriage return doesn't become part of the key. The one line for Traditional gives way to
    // K--.txt.
    for (const auto& [style, room, key, position] : cases) {
        const auto order = usage.ReloadOrders(style, room);
        // Stops here if the key is missing, because the next line reads through the iterator.
        ASSERT_TRUE(order.contains(key)) << room << key;
        EXPECT_EQ(order.find(key)->second, position);
    }
    // There is no list for this style in the bedroom, nor one for the style alone, and K--.txt
    // doesn't step in for lists that are absent.
    EXPECT_TRUE(usage.ReloadOrders(RoomStyles::Contemporary, "bedroom").empty());
}

TEST(FurnitureSortingHelper, SortsAsAskedFor) {
    // The prices are chosen so that the order tells how they are compared: as text, 250000 would
    // come before 99.1, and cut to whole numbers, 99.4 and 99.1 would be equal.
    Files files = Shop();
    for (const auto& [id, price] :
         std::map<std::string, std::string>{{"p1", "99.4"}, {"p2", "99.1"}, {"p3", "300000"}, {"p4", "250000"}})
        Add(files, id, "Tags='Bench' Caption='" + id + "' Price='" + price + "'");
    const TestCatalog catalog(files);
    // Collects the variations afresh for each order, so one sorting can't influence the next.
    const auto sorted = [](SortType order) {
        FurnitureCatalog::Variations variations;
        for (const auto& item : FurnitureCatalog::GetFurniture({"Bench"}, false))
            variations.push_back(item->DefaultVariation());
        FurnitureSortingHelper::Sort(order, variations);
        Texts ids;
        for (const auto& variation : variations) ids.push_back(variation->item->entity->id);
        return ids;
    };
    EXPECT_EQ(sorted(SortType::PriceLow), (Texts{"p2", "p1", "p4", "p3"}));
    EXPECT_EQ(sorted(SortType::PriceHigh), (Texts{"p3", "p4", "p1", "p2"}));
    EXPECT_EQ(sorted(SortType::Caption), (Texts{"p1", "p2", "p3", "p4"}));
    // Unsorted leaves the order in which the catalog gives the items.
    EXPECT_EQ(sorted(SortType::Unsorted), (Texts{"p1", "p2", "p3", "p4"}));
}

}  // namespace
