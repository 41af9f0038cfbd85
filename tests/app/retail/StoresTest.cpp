/*
 * Checks how the application finds shops, looks products up in them and reads what they answer,
 * with a local server in the shops' place. A test fills answers, where the first entry whose text
 * occurs in the address wins, so narrow entries stand before wide ones. StartIn runs the
 * application anew in a culture, after which the test drives the screen or calls the shop code
 * directly. Answers may change between calls, which is why Find empties the cache first. The page
 * reader is tested without an application and sets the global shop addresses itself.
 */
#include "Shops.h"
#include "app/retail/OpenProductPage.h"
#include "app/retail/ikea/HtmlParseHelper.h"
#include "app/retail/ikea/IkeaDataTool.h"
#include "app/retail/ikea/IkeaProductPage.h"
#include "app/retail/ikea/IkeaSearchApi.h"
#include "app/retail/ikea/IkeaStoreLocator.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/catalog/AssetSettings.h"
#include "document/catalog/CatalogIndexWriter.h"
#include "document/catalog/EntityStorage.h"
#include "document/core/CacheProvider.h"
#include "engine/resources/Resources.h"

namespace app {

namespace {

using Texts = std::vector<std::string>;

// The same sofa as Sofa() makes by hand, but as a catalogue source. Its OnSale list lets the data
// tool test see countries stay, go and join.
constexpr char kSofa[] =
    R"(<Item Tags="Sofa" Caption="Sofa" Collection="Lund" Price="300" Width="200" Height="80" Depth="90">
    <Variations><Item Id="11111111" Caption="Red" OnSale="us,gb,de"/></Variations></Item>)";

// Holds traps for the reader: a script with a closing tag inside a string, another product's price
// ahead of the real one, a paragraph that is never closed, and JSON in attributes quoted in two
// ways. The 7 among the dimensions is an entry of the wrong kind, to be skipped.
constexpr char kPage[] =
    R"(<!DOCTYPE html><html><head><meta charset="utf-8"><script>if (a<b) x("</div>")</script></head><body>
    <a href="/other?a=1&b=2"><span class="range-revamp-price__integer">1</span></a>
    <div class="range-revamp-header-section__description">Canap&Atilde;&copy;, red</div>
    <span class="product-pip__price__value">$&nbsp;1,299.50 each</span>
    <div id="metric">Width: 200 cm<br>Depth: 90 cm <a href="x">more</a></div><p id=designer>Å. B &amp; C
    <div class="js-stockcheck-section" data-initial-props='{"itemNo":"33333333","itemName":"LUND"}'></div>
    <div class="js-product-information-section range-revamp-product-information-section" data-initial-props="{&quot;dimensionProps&quot;:
      {&quot;dimensions&quot;:[{&quot;name&quot;:&quot;Width&quot;,&quot;measure&quot;:&quot;200 cm&quot;},7]}}"></div>
    <div class="js-product-style-picker range-revamp-product-styles"
      data-initial-props='{"selectedOption":"red","options":[{"title":"blue","linkId":"4","priceProps":{"priceNumeral":5}}]}'></div>)";

// The id goes into both the article number and the page address, so an opened address tells which
// answer was used.
TestServer::Answer Article(const std::string& id) {
    return {R"({"searchBox":{"universal":[{"product":{"id":")" + id + R"(","typeName":"Couch","priceNumeral":129.95,
        "itemMeasureReferenceText":"200x80x90 cm","pipUrl":"https://store.example/p/)" +
            id + R"("}}]}})"};
}

class Stores : public AmongShops {
protected:
    static Ref<FurnitureVariationInfo> Sofa() {
        const auto entity = Make<Entity>();
        entity->path = "Models/sofas/1/1", entity->tags = {"Sofa", "BrandIkea"};
        entity->attributes = {{"Width", "200"}, {"Height", "80"},       {"Depth", "90"},    {"Caption", "Sofa"},
                              {"Price", "300"}, {"Collection", "Lund"}, {"Id", "11111111"}, {"Colors", "Red"}};
        return Make<FurnitureVariationInfo>(Make<FurnitureInfo>(entity));
    }
    // Keeps the order in which the stores come, so an expectation on the joined text checks the
    // ranking too. An empty list counts as no answer yet and ends in a failed wait.
    std::string Nearest() {
        Texts locales;
        IkeaStoreLocator::FindNearestStores([&](const auto& stores) {
            for (const IkeaStore& store : stores) locales.push_back(store.Locale());
        });
        EXPECT_TRUE(driver.WaitFor([&] { return !locales.empty(); }));
        return Join(locales, " ");
    }
    IkeaSearchApi::Result Find(const char* locale, IkeaSearchApi::Options options = {}) {
        // Tests change the answers between calls for the same product and store, and a kept answer
        // would hide that.
        CacheProvider::Clean(true);
        std::vector<IkeaSearchApi::Result> results;
        Run(IkeaSearchApi::SearchProduct(
            Sofa(), IkeaStore(locale), [&](const auto& found) { results.push_back(found); }, options));
        // The routine has ended, but a wrong second callback might still come in one of the next
        // frames. Exactly one result is allowed.
        driver.Frames(5);
        EXPECT_EQ(results.size(), 1u);
        return results.at(0);
    }
};

TEST_F(Stores, TheUserChoosesOnceAndTheProductsPageOpensThere) {
    // The entry with the article number must come first, because the plain Italian entry matches
    // the same address. German has no entry and gets a 404, so two Swiss stores remain.
    answers = {
        {"/find/ch/it/search-box?q=11111111", Article("11111111")}, {"/find/ch/fr/", {"{}"}}, {"/find/ch/it/", {"{}"}}};
    StartIn("de-CH");
    EXPECT_EQ(Nearest(), "fr-CH it-CH");
    EXPECT_TRUE(IkeaStoreLocator::IsLocalStore() && IkeaStoreLocator::CanChooseIkeaStore());
    for (const bool isAsked : {true, false}) {
        OpenProductPage::Create(Sofa())->Click();
        driver.Seconds(.8f);
        // In the second round nothing is tapped, so the page opens only if the earlier choice is
        // used without asking again.
        if (isAsked) Tap("Italian (Switzerland)");
        ASSERT_TRUE(driver.WaitFor([&] { return !native->calls.empty(); }));
        EXPECT_EQ(native->calls.back(), "Open https://store.example/p/11111111");
        // The new application has the same folder, so the chosen store can lead the list only if
        // the choice was stored there.
        StartIn("de-CH");
        EXPECT_EQ(Nearest(), "it-CH fr-CH");
    }
}

TEST_F(Stores, WithoutOneAtHomeThoseOfTheContinentAreTaken) {
    // Both stores speak the user's language, but only the French one lies on the same continent as
    // Monaco, so the Canadian one must not appear.
    answers = {{"/find/ca/fr/", {"{}"}}, {"/find/fr/fr/", {"{}"}}};
    StartIn("fr-MC");
    EXPECT_EQ(Nearest(), "fr-FR");
    EXPECT_FALSE(IkeaStoreLocator::IsLocalStore());
}

TEST_F(Stores, WhatIsFoundOfflineIsNeitherKeptNorTakenForAChoice) {
    // Each store's answer breaks off, so no store can be confirmed. The caller still gets one to
    // work with, but it must not be recorded as the user's choice.
    answers = {{"/find/", {.body = "{}", .breakOff = 1}}};
    StartIn("tr-TR");
    std::string taken;
    IkeaStoreLocator::ChooseIkeaStore([&](const IkeaStore& store) { taken = store.Locale(); }, false);
    ASSERT_TRUE(driver.WaitFor([&] { return !taken.empty(); }));
    EXPECT_EQ(IkeaStoreLocator::UserSelectedIkeaStore(), "");
    EXPECT_FALSE(IkeaStoreLocator::IsLocalStore());
}

TEST_F(Stores, WithoutShopsNothingIsAskedAndOnlyWebAddressesOpen) {
    StartIn("de-DE", [](ShopAddresses& shops) { shops = {}; });
    bool hasAnswered = false;
    IkeaStoreLocator::FindNearestStores([&](const auto&) { hasAnswered = true; });
    // Checked without running a frame: with no shop addresses the callback is called before
    // FindNearestStores returns.
    EXPECT_TRUE(hasAnswered);
    EXPECT_FALSE(OpenProductPage::Create(Sofa()));
    // The address is set on a copy, so the catalogue's own variation stays unchanged.
    const auto other = Clone(Variation("701"));
    // Only the last one opens. Its scheme is in capitals, so the comparison must ignore case; the
    // other two end in the error message.
    for (const char* url : {"file:///etc/passwd", "mailto:a@b.example", "HTTPS://shop.example/1"}) {
        other->url = url;
        OpenProductPage::Create(other)->Click();
    }
    driver.Seconds(.8f);
    EXPECT_TRUE(driver.Shows(I18n::Translate("#ErrorNavigating404")));
    EXPECT_EQ(native->calls, Texts{"Open HTTPS://shop.example/1"});
    EXPECT_EQ(Asked("/products") + Asked("/find") + Asked("/store"), 0);
}

TEST_F(Stores, TheSearchGoesFromNumbersToRelatedArticlesToWords) {
    StartIn("en-US");
    // The server knows nothing yet, so what is left is the address of the store's own web search
    // for the words. With onlyById and no related search, even that is withheld.
    EXPECT_EQ(Find("en-GB").url, server.Url("/store/gb/en/search/?q=Lund%20sofa"));
    EXPECT_EQ(Find("en-GB", {.onlyById = true, .allowRelatedSearch = false}).url, "");
    // The search by number finds a different article, whose id is moreover a number instead of a
    // string, so it isn't taken and the words decide.
    answers = {{"q=11111111", {R"({"searchBox":{"products":[{"product":{"id":7}}]}})"}}, {"q=Lund sofa", Article("5")}};
    EXPECT_EQ(Find("en-GB").article->articleNumber, "5");

    // Related articles now come before the words. The sofa is red, so Dark red wins over Blue; the
    // 3 is a mangled entry to skip. The text q=11111111 doesn't occur in query=11111111, so the
    // first entry leaves this request alone.
    answers.push_back(
        {"/furniture/search?query=11111111", {R"([{"variations":[3,{"articles":[{"id":"S11111111","name":"Red"},
        {"id":"6","name":"Blue"},{"id":"7","name":"Dark red"}]}]}])"}});
    for (const std::string id : {"6", "7", "8"}) answers.push_back({"q=" + id, Article(id)});
    EXPECT_EQ(Find("en-GB").article->articleNumber, "7");
    EXPECT_FALSE(Find("en-GB", {.onlyById = true}).article);
    // Index 2 is the entry for related articles. Under onlyById, Dark red is too loose a match,
    // while Rot counts as the same colour in another language, so article 8 is taken.
    answers[2].second.body =
        R"([{"variations":[{"articles":[{"id":"7","name":"Dark red"},{"id":"8","name":"Rot"}]}]}])";
    EXPECT_EQ(Find("en-GB", {.onlyById = true}).article->articleNumber, "8");

    answers[0].second = Article("11111111");
    const auto found = Find("en-GB", {.trySearchWebIfJsonEmpty = true});
    EXPECT_EQ(found.article->dimensionsNumeric, Vec3(200, 80, 90));
    // Counts over the whole test: the web search address was handed out before, but the
    // application itself never fetched it.
    EXPECT_EQ(Asked("/store/"), 0);

    // Without a page address in the answer the article is still found, and the address falls back
    // to the web search.
    answers[0].second = {R"({"searchBox":{"universal":[{"product":{"id":"11111111","typeName":"Couch"}}]}})"};
    const auto withoutPage = Find("en-GB");
    EXPECT_EQ(withoutPage.article->articleNumber, "11111111");
    EXPECT_EQ(withoutPage.url, server.Url("/store/gb/en/search/?q=Lund%20sofa"));
}

TEST_F(Stores, PagesAreTriedInTurnAndReadThroughTheCleaner) {
    // The ampersand has to be replaced first, or those of the new entities would be escaped a
    // second time.
    const std::string escaped = Replaced(Replaced(Replaced(kPage, "&", "&amp;"), "<", "&lt;"), ">", "&gt;");
    // The cleaner's requests carry the page's address in their query, so its entries must stand
    // before the page's own. It has text only for the number with the S in front.
    answers = {{"S11111111&_html", {"<textarea rows=2 id=\"data\">" + escaped + "</textarea>"}},
               {"/tidy/", {"no data"}},
               {"/tr/catalog/products/", {"a page"}}};
    StartIn("en-US", [&](ShopAddresses& shops) { shops.pageCleaner = server.Url(""); });
    // The cleaner gives nothing readable for the plain number, but the page exists, so its address
    // is good enough. With onlyById an article must be read, which leads on to the S number.
    EXPECT_EQ(Find("tr-TR").url, server.Url("/tr/catalog/products/11111111"));
    const auto read = Find("tr-TR", {.onlyById = true});
    EXPECT_EQ(read.url, server.Url("/tr/catalog/products/S11111111"));
    EXPECT_EQ(read.article.value().currencyCode, "TRY");
    // A page with this text means that the shop found nothing, so no address may be returned
    // although the request succeeds.
    answers[2].second.body = "serpNoHitsWrapper";
    EXPECT_EQ(Find("tr-TR").url, "");
    EXPECT_EQ(Asked("/find/tr/"), 0);
}

TEST(ProductPages, AreReadAndMangledOnesRefused) {
    LogCapture log;
    const auto read = [](const std::string& html, const char* locale = "en-US") {
        return IkeaProductPage::Read(html, "u", IkeaStore(locale), false);
    };
    const IkeaVariation article = read(kPage).value();
    // The two entities in the name are the bytes C3 A9 of é read as single characters, and have to
    // be joined again. The line break in the measures becomes a newline, and the link's text is
    // dropped.
    EXPECT_EQ((Texts{article.name, article.collection, article.articleNumber, article.color, article.metric,
                     article.designer}),
              (Texts{"Canapé", "Lund", "33333333", "Red", "Width: 200 cm\nDepth: 90 cm", "Å. B & C"}));
    // The comma separates thousands here, and the 1 from the link above isn't taken.
    EXPECT_EQ(article.priceNumeric, 1299.5f);
    // Only the width stands in the JSON. The depth in the visible text doesn't count.
    EXPECT_EQ(article.dimensionsNumeric, Vec3(200, 0, 0));
    EXPECT_EQ(article.colors.at(0).color + article.colors[0].currencyCode, "BlueUSD");
    EXPECT_EQ(read("<span data-price='49.90 €'>x</span>", "de-DE")->priceNumeric, 49.9f);
    EXPECT_EQ(read("<span data-price='ask'>x</span>")->priceNumeric, 0);

    // A hundred thousand open elements: a parser that called itself for each level could run out
    // of stack.
    std::string deep;
    for (int i = 0; i < 100'000; i++) deep += "<div></b>";
    // The second text has its length given because it holds a zero byte. In the fourth the script
    // never ends and swallows the page; the last has a result count, as a list of hits does.
    for (const std::string& html :
         {std::string(), std::string("\xff<<\0>", 5), deep + kPage, "<script>" + Replaced(kPage, "</script>", ""),
          std::string(kPage) + "<b class='results-count__count'>1</b>"})
        EXPECT_FALSE(read(html)) << html.substr(0, 40);
    // C2 B0 is the degree sign. The characters 89 and AD alone are read as É and í, whose second
    // UTF-8 bytes they are, while the escaped ampersand stays escaped.
    EXPECT_EQ(HtmlParseHelper::ReplaceHtmlTokens("&Acirc;&deg;\u0089&shy;&yuml;&Ntilde;&amp;&lrm;"), "°ÉíÿÑ&amp;");

    ShopAddresses::Current().store = "http://store.example";
    // Scheme and the host's case may differ from the shop's address. The s is dropped, and of the
    // twelve digits the first ten are kept.
    const auto address = IkeaProductPage::TryParseProductUrl("https://STORE.example/us/en/p/9-sofa-s123456789012/");
    EXPECT_EQ(address.value().store.Locale() + " " + address->articleNumber, "en-US 1234567890");
    EXPECT_FALSE(IkeaProductPage::TryParseProductUrl("https://other.example/us/en/p/sofa-12345678"));
    ShopAddresses::Current() = {};
}

TEST_F(Stores, TheSheetShowsWhatTheStoreTellsAsPlainText) {
    // Markup in the texts must appear as typed. The bare 7 among the reviews is skipped, which
    // leaves two.
    answers = {{"/furniture/scrape?urls=", {R"({"Name":"LUND 2","Description":"<b>soft","Rating":4.5,"RatingCount":12,
        "Reviews":[{"Title":"<i>Good","Content":"Sits well.","Author":"Ada","Rating":3.5,"Created":"2020-01-02T03:04:05Z"},7,{"Title":"Fine"}],
        "Variations":[{"ArticleNumber":"99999999"},{"ArticleNumber":"S11111111","Images":["file:///etc/passwd"]}]})"}}};
    StartIn("en-US");
    OpenPlan();
    Catalog().FurnitureDetails(Sofa());
    ASSERT_TRUE(driver.WaitFor([&] { return bool(driver.Shows("LUND 2")); }));
    driver.Seconds(1);
    driver.Keep("reviews");
    for (const char* text : {"4.5 (12)", "111.111.11", "<b>soft", "<i>Good", "2 reviews", "Product details"})
        EXPECT_TRUE(driver.Shows(text));
}

TEST_F(Stores, TheDataToolWritesWhatWasAnsweredAndLeavesTheRest) {
    answers = {{"/find/fr/fr/search-box?q=11111111", Article("22222222")}, {"/find/de/", {.status = 503}}};
    StartIn("en-US");
    const TemporaryFolder sources;
    for (const char* file : {"Models/sofas/2019/2019.xml", "Models/sofas/2020/2020.xml"})
        WriteFile(sources / file, kSofa);
    // Mounts the assets beside the running program and then the given folders, and reloads the
    // catalogue, which would otherwise still show the former mounts.
    const auto mount = [](const Texts& own) {
        Resources::UnmountAll();
        for (const Path& each : ListFolders(std::filesystem::read_symlink("/proc/self/exe").parent_path() / "Assets"))
            Resources::Mount(each);
        for (const std::string& each : own) Resources::Mount(each);
        FurnitureCatalog::Reload();
    };
    // The index is written while only the sources are mounted, and before the reload that needs
    // it.
    Resources::UnmountAll(), Resources::Mount(sources), CatalogIndexWriter::Write(sources);
    mount({sources.Get()});
    Run(IkeaDataTool::DownloadAndSaveFurnitureInfo({.languageCodes = {"en-GB", "de-DE", "fr-FR"}}, sources, nullptr,
                                                   nullptr));

    // From the menu, and from the first model on, which has no file.
    const TemporaryFolder authored;
    const auto update = Make<DebugCheckIkeaFurnitureOnSale>();
    Settings::SetIsDebug(true);
    EXPECT_FALSE(update->Visible());
    AssetSettings::SetAuthoringFolder(authored);
    EXPECT_TRUE(update->Visible());
    // A file cut off in its first tag, so the tool has to name it instead of writing to it.
    WriteFile(authored / "Models/sofas/2020/2020.xml", "<Item");
    update->Click(), driver.Seconds(.8f);
    driver.Press(Key::A, true), driver.Type("0");
    Tap("Start");
    EXPECT_TRUE(driver.Shows("Can't be read: " + (authored / "Models/sofas/2020/2020.xml").string()));
    // These settings and the mounts outlive the test's own folders, so they are put back before
    // the results are read.
    AssetSettings::SetAuthoringFolder({}), Settings::SetIsDebug(false);
    mount({});

    EXPECT_EQ(ReadFile(sources / "Models/sofas/2019/2019.xml"), kSofa);
    const std::string written = ReadFile(sources / "Models/sofas/2020/2020.xml").value();
    // Britain answered 404 and goes, Germany failed with 503 and stays, France was found and
    // joins, and us wasn't asked about. The price 129.95 is written as 129. The date is compared
    // only up to its century.
    for (const char* part :
         {R"(OnSale="us,de,fr" Id2="22222222" PriceFR="129")", "<ProductTypeFR>Couch<", " Added=\"20"})
        EXPECT_TRUE(Contains(written, part)) << written;
}

}  // namespace

}  // namespace app
