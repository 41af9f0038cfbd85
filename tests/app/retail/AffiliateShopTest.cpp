/*
 * Drives the affiliate shop from its pages and lists to products placed in a plan, with a test
 * server in the place of the retailer. Tests append pairs of request text and reply to the
 * fixture's answers before the app or a list asks for them, and Asked then counts the requests
 * that carried a given text. Page builds the product replies and Loaded waits for a list of its
 * own. The last test needs no server, since it hands the category tree and the taxonomy over as
 * text.
 */
#include <nlohmann/json.hpp>

#include "Shops.h"
#include "app/editor/catalog_ui/AddOrReplaceFurnitureList.h"
#include "app/editor/context_menu/ContextToolbar.h"
#include "app/retail/affiliate/FurnitureCategoriesStorageHelper.h"
#include "app/retail/affiliate/HouzzFurnitureList.h"
#include "app/server/api/ServerApi.h"
#include "app/state/SelectionManager.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/core/CacheProvider.h"
#include "document/core/TextureUtils.h"
#include "document/retail/HouzzPictureOrCarpetVariationInfo.h"
#include "support/TestBackend.h"

namespace app {

namespace {

class AffiliateShop : public AmongShops {
protected:
    // The coloured box covers x 60 to 139 and y 20 to 179, so 80 by 160 pixels within a photo of
    // 200 by 200. The photo's address goes into the answers here, and tests append to them rather
    // than replace them, or products would lose their picture.
    AffiliateShop() {
        // Twice as high as wide, on white.
        const auto photo = TextureUtils::CreateTexture({1, 1, 1, 1}, 200, 200);
        for (int y = 20; y < 180; y++)
            for (int x = 60; x < 140; x++) photo->SetPixel(x, y, {.1f, .3f, .6f, 1});
        answers = {{"/photo", {TextureUtils::SaveAsPng(photo)}}};
    }
    // Hides the inherited Start, which stays reachable as EditorTest::Start. Assigning the whole
    // struct resets every other shop address to its default, so the affiliate shop is the one that
    // is on.
    void Start() {
        StartIn("en-US", [](ShopAddresses& shops) { shops = {.hasAffiliateShop = true}; });
    }
    // Builds one reply with count good products. The part of a name before the comma ends up as
    // the caption, so "Poster 0, Wool" is expected as "Poster 0" once placed. A non-empty next is
    // put into the address of the following page, and an empty one marks the last page.
    TestServer::Answer Page(const std::string& name, int count, const std::string& next = "") const {
        // Two broken entries lead every page, a bare number and an object without an id. The list
        // has to skip them, which is why the tests' item counts equal count alone.
        Json items = Json::array({7, {{"Name", "no id"}}});
        for (int i = 0; i < count; i++)
            items.push_back({{"Id", Concat(name, ".", i)},
                             {"Name", Concat(name, " ", i, ", Wool")},
                             {"Size", name == "Poster" ? "100 x 50 cm" : "50 x 100 cm"},  // its photo turns it
                             {"Currency", "USD"},
                             {"CurrentPrice", "49"},
                             {"StockAvailability", "InStock"},
                             {"Url", "https://shop.example/" + name},
                             {"ImageUrl", server.Url("/photo")},
                             {"Additional",
                              {{"isFreeShipping", true},
                               {"leadTimeString", "Ready to ship in 2 days"},
                               {"averageRateDisplay", 4}}}});
        return {Json{{"Items", items}, {"nextpageuri", next.empty() ? "" : "/p?PageSize=20&AfterId=" + next}}.dump()};
    }
    // Makes a new list at each call, so two calls with the same request show what lists share and
    // what they keep to themselves. A timeout is reported but does not stop the test.
    Ref<HouzzFurnitureList> Loaded(const char* request) {
        const auto list = Make<HouzzFurnitureList>(Make<CategoryInfo>("", request), "");
        EXPECT_TRUE(driver.WaitFor([&] { return !list->IsLoading(); }));
        return list;
    }
};

TEST_F(AffiliateShop, IsBrowsedAndSearchedDownToAProductsPage) {
    // The key spells out category, stock filter and page size, so a query put together differently
    // would find no desks.
    answers.push_back(
        {"Query=Category='Furniture > Tables > Desks' AND StockAvailability='InStock'&PageSize=20", Page("Desk", 3)});
    Start();
    Tap("Shop");
    driver.Keep("shop");
    Tap("Tables"), Tap("Desks");
    ASSERT_TRUE(
        driver.WaitFor([&] { return driver.Shows("Ship in 2 days") && CacheProvider::Exists(server.Url("/photo")); }));
    driver.Seconds(.5f);
    driver.Keep("shop-products");
    Tap("Desk 1 Wool");
    driver.Keep("shop-product");
    EXPECT_TRUE(driver.Shows("Ready to ship in 2 days"));
    EXPECT_FALSE(driver.Find("AddToRoomButton"));
    Tap("BuyNowButton");
    EXPECT_EQ(native->calls.back(), "Open https://shop.example/Desk");
    driver.Press(Key::Escape), driver.Seconds(.8f);

    // The first words match nothing; the second pair differs in case from the category and cuts
    // its other word short, yet must lead to the desks.
    for (const auto& [words, shown] : {std::pair("zeppelin", "Nothing found"), {"DESK furn", "Desk 2 Wool"}}) {
        Tap("search-field(Clone)");
        driver.Press(Key::A, true), driver.Type(words), driver.Press(Key::Return), driver.Seconds(.5f);
        EXPECT_TRUE(driver.Shows(shown));
    }
    // The desks were shown twice, by browsing and by searching, but fetched once.
    EXPECT_EQ(Asked("Desks"), 1);
}

TEST_F(AffiliateShop, EachListPagesByItselfAndEndsWithItsLastPage) {
    // Follow-up requests carry the category as well as AfterId, so the entries for AfterId stand
    // ahead of the one for 'A'. The id a%3D1 in the next address has to arrive as a=1, neither
    // lost nor escaped a second time.
    answers.insert(answers.end(), {{"AfterId=a=1", Page("A2", 8, "a2")},
                                   {"AfterId=a2", Page("A3", 1)},
                                   {"'A'", Page("A1", 4, "a%3D1")},
                                   {"'B'", Page("B", 12)},
                                   {"'C'", {.status = 500}}});
    Start();
    const auto first = Loaded("A");
    // The first page holds just 4 products, so the list fetches the next by itself: 4 + 8 = 12.
    EXPECT_EQ(first->Items().size(), 12u);
    EXPECT_EQ(Loaded("B")->Items().size(), 12u);
    // The first call brings the last product, 12 + 1 = 13, and the other two must ask for nothing,
    // as that page names no successor.
    for (int i = 0; i < 3; i++) first->ExtendItems(), driver.WaitFor([&] { return !first->IsLoading(); });
    EXPECT_EQ(first->Items().size(), 13u);
    // A fresh list begins with the first two pages again, without the thirteenth item that the
    // other list went on to.
    EXPECT_EQ(Loaded("A")->Items().size(), 12u);
    // One first page and two follow-ups, all for the first list: the second list for A was filled
    // without another request.
    EXPECT_EQ(Asked("'A'"), 3);
    EXPECT_EQ(Asked("AfterId"), 2);

    EXPECT_EQ(Loaded("C")->EmptyItemsTitle(), "#NoInternetError");
    // A failing host is asked three times before the list gives up with its error title.
    EXPECT_EQ(Asked("'C'"), 3);
}

TEST_F(AffiliateShop, APosterAndARugArePlacedWithTheirPhotosAndComeBackWithoutTheShop) {
    answers.insert(answers.end(), {{"Posters", Page("Poster", 1)}, {"Rugs", Page("Rug", 1)}});
    Start();
    ASSERT_TRUE(
        driver.WaitFor([] { return HouzzCatalog::HouzzPictures().size() + HouzzCatalog::HouzzCarpets().size() == 2; }));
    OpenPlan();
    for (const char* category : {"Pictures", "Rugs"}) {
        OpenCategory(category);
        // Looked up anew at each use, since the gallery's contents can change while the products
        // arrive.
        const auto last = [] { return Gallery().Contents().back().As<FurnitureListItem>(); };
        ASSERT_TRUE(driver.WaitFor([&] {
            Gallery().SetScrollPos(last()->rect.y);
            return last()->variation->IsRetailProduct() && last()->GetTexture();
        }));
        // Integer division makes this 82, give or take 3. That takes in the 80 pixels of the
        // coloured box and rules out the 200 of the whole photo, so the white margin must have
        // been cut off.
        EXPECT_NEAR(last()->GetTexture()->Width(), 165 / 2, 3);
        TapTile(Gallery().Contents().size() - 1);
        if (driver.Find("AddToRoomButton")) Tap("AddToRoomButton");
    }
    // Checks each placed product and sums it up in a line of caption, size in centimetres, price
    // and photo name. A set makes the order of placing irrelevant, so the result can be compared
    // before saving and after loading.
    const auto described = [&] {
        EXPECT_TRUE(driver.WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; }));
        std::set<std::string> lines;
        for (const auto& item : Placed()) {
            auto& finishes = item->Info()->MaterialInfo().Materials();
            const auto photo = finishes.Get(item->Info()->item->IsCarpet() ? "glass" : "2");
            const Vec3 size = glm::round(100.f * item->Scale() * Vec3(item->Width(), item->Height(), item->Depth()));
            EXPECT_LT(glm::distance(100.f * Shown(item).GetDimensions().Size(), size), 1) << "that of its model";
            EXPECT_LT(glm::distance(100.f * Shown(item).GetUserDimensions(), size), 1);
            // The photo has the shape of the side that it covers.
            const std::string path = photo ? TextOf(photo->texturePath) : "";
            const auto stored = TextureUtils::LoadFromBytes(CacheProvider::GetItem(path).value_or(""));
            // For the poster this is 50 / 100 = 0.5. The rug lies 100 wide and 50 deep, so its
            // upright photo must have been stored on its side, with a ratio of 2. A missing photo
            // counts as 0 and fails.
            EXPECT_NEAR(stored ? float(stored->Width()) / float(stored->Height()) : 0,
                        size.x / std::max(size.y, size.z), .05f)
                << path;
            lines.insert(Concat(item->Info()->caption, " ", size.x, "x", size.y, "x", size.z, " $",
                                item->Info()->Price(), " ", Path(path).stem().string()));
        }
        return lines;
    };
    const std::set<std::string> expected{"Poster 0 50x100x3 $49 [custom]Poster-0", "Rug 0 100x1x50 $49 [custom]Rug-0"};
    EXPECT_EQ(described(), expected);
    EXPECT_FALSE(driver.Shows(I18n::Translate("#ModelNotLoaded")));
    for (const auto& item : Placed()) {
        // A search for other colours needs an item of the catalog itself, with variations to
        // offer, and not the shop's product id.
        const auto request = AddOrReplaceFurnitureList::CreateSearchInfoForColors(*item->Info());
        const auto known = FurnitureCatalog::GetFurnitureById(request->furnitureId);
        ASSERT_TRUE(known) << request->furnitureId;
        EXPECT_FALSE(known->GetVariations().empty());
    }
    const auto rug = [&] {
        auto placed = Placed();
        std::erase_if(placed, [](const auto& item) { return !item->Info()->item->IsCarpet(); });
        return placed.at(0);
    };
    const std::string before = Text();
    Session().selection->Set(rug(), AbstractController::For<AbstractController>(rug().Get()));
    ContextToolbar::Show();
    driver.Seconds(1);
    Tap("Colour");
    TapTile(0);
    EXPECT_NE(Text(), before);
    // In metres: the rug keeps the 100 cm of the product when it changes colour.
    EXPECT_NEAR(FurnitureDimensions::SizeOf(*rug()).x, 1, .01f) << "not the size of the model's item";
    Session().History().Undo();
    EXPECT_EQ(Text(), before);

    const std::string file = Session().project->Save();
    // The second start goes past this fixture's Start and its shop addresses, so size, price and
    // photo have to come from what was stored.
    Kill(), EditorTest::Start();
    Open(Project::Open(file));
    EXPECT_EQ(described(), expected);
}

TEST_F(AffiliateShop, OurOwnBackendKnowsNoProducts) {
    EXPECT_FALSE(driver.Find("Shop"));
    const TestBackend backend;
    ServerAddresses::Current() = backend.Url();
    const auto list = Loaded("Home & Garden > Decor > Rugs");
    // An empty reply is a search without results, unlike the failing host above, which gives the
    // connection error.
    EXPECT_EQ(list->EmptyItemsTitle(), "#SearchNotFound");
    EXPECT_EQ(backend.Ask("GET", "/furniture/search?query=1").body, "[]");
}

TEST(ShopCategories, IncludesAreResolvedAndTheTaxonomyIsSearched) {
    // The first Include is replaced in place by the children of B/C, giving 1 and 2 ahead of Z,
    // and the one for X, which leads nowhere, vanishes. The taxonomy mixes three kinds of line
    // ends on purpose.
    const auto shop = Make<FurnitureCategoriesStorageHelper>(
        R"({"Subcategories":[{"Name":"A","Subcategories":[{"Name":"Include","Request":"B/C"},{"Name":"Include","Request":"X"},{"Name":"Z"}]},
                             {"Name":"B","Subcategories":[{"Name":"C","Subcategories":[{"Name":"1"},{"Name":"2"}]}]}]})",
        "Decor\r\nDecor > Rugs\rDecor > Rugs > Area Rugs\nBeds");
    const auto names = [](const auto& categories) {
        std::string all;
        for (const auto& each : categories) all += each->name + ";";
        return all;
    };
    EXPECT_EQ(names(shop->RootCategory()->subcategories[0]->subcategories), "1;2;Z;");
    const auto decor = shop->SearchCategory("decor");
    EXPECT_EQ(names(shop->GetTaxonomyCategories(*decor)), "Rugs;Area Rugs;");
    // Words match in any order, case and spacing, but all within one line of the taxonomy; "rugs
    // beds" below fails because its words stand on different lines.
    EXPECT_EQ(shop->SearchCategory(" rugs  AREA")->request, "Decor > Rugs > Area Rugs");
    EXPECT_FALSE(shop->SearchCategory("rugs beds"));
}

}  // namespace

}  // namespace app
