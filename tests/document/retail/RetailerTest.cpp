/*
 * Checks how products get their article numbers, store addresses and country sizes, and how size
 * texts and shortened product names are read. The fixture loads a small catalog and fills two
 * process-wide settings, the shop addresses and the culture; its destructor empties the first and
 * sets the second back to en-US. Several answers depend on the current culture, so tests switch it
 * between two calls on the same item. The tests of plain text need neither setting and run without
 * the fixture.
 */
#include <gtest/gtest.h>

#include <ctime>

#include "document/catalog/TestCatalog.h"
#include "document/core/I18n.h"
#include "document/model/Furniture.h"
#include "document/retail/IkeaNames.h"
#include "document/retail/IkeaUtils.h"
#include "document/retail/ShopAddresses.h"
#include "engine/base/Log.h"

using namespace document;

namespace {

using Texts = std::vector<std::string>;

class Retailer : public testing::Test {
protected:
    Retailer() {
        // The members below are built before this body runs, so the catalog is loaded before
        // addresses and culture are set.
        ShopAddresses::Current() = {
            .store = "http://store.example",
            .search = "https://find.example",
            .national = {{"tr", "http://tr.example"}, {"il", "https://il.example"}, {"tw", "http://tw.example"}}};
        I18n::SetCultureName("en-US");
    }
    ~Retailer() override { ShopAddresses::Current() = {}, I18n::SetCultureName("en-US"); }
    static Ref<FurnitureVariationInfo> Of(const char* id) {
        // An item without a Variations element still has one variation, as entries 2 and 3 show.
        return FurnitureCatalog::GetFurnitureById(id)->GetVariations().at(0);
    }

    LogCapture log;
    TestCatalog catalog{
        {{"Models/sofas/1/1.xml",
          R"(<Item Tags="Sofa" Caption="Sofa" Collection="Lund" Width="9" Height="9" Depth="9"><Variations>
            <Item Id="11111111" Id2="22222222" Id3="abc,33333333, 44444444" Caption="Red"/></Variations></Item>)"},
         {"Models/sofas/2/2.xml", R"(<Item Tags="Sofa" Url="http://other.example/2" Width="9" Height="9" Depth="9"/>)"},
         {"Models/kitchen/3/3.xml", R"(<Item Tags="WallCabinet" Width="61" Height="76" Depth="38"/>)"}}};
};

TEST_F(Retailer, ItsProductsAreKnownByTheirNumbers) {
    const auto sofa = Of("1");
    EXPECT_EQ(sofa->BrandTag(), "BrandIkea");
    // From Id3 comes 33333333: abc is no number, and the 44444444 after it is left out.
    EXPECT_EQ(IkeaUtils::GetArticleNumbers(*sofa), (Texts{"11111111", "22222222", "33333333"}));
    EXPECT_EQ(IkeaUtils::GetFormattedArticleNumber(*sofa), "111.111.11");
    // The culture picks the number that stands for the product: Id under en-US, Id2 under de-DE.
    I18n::SetCultureName("de-DE");
    EXPECT_EQ(IkeaUtils::GetFormattedArticleNumber(*sofa), "222.222.22");
    EXPECT_EQ(IkeaUtils::GetFormattedArticleNumber(*Of("2")), "");
    EXPECT_EQ(IkeaUtils::GetFormattedArticleNumber(" S123.456.7 "), "123.456.7");
    // Six and twelve digits are the wrong length; a letter or an inner blank spoils the other two.
    for (const char* id : {"123456", "123456789012", "S12345678", "1234 5678"})
        EXPECT_FALSE(IkeaUtils::IsIkeaId(id)) << id;

    const Texts urls = IkeaUtils::GetUrls(*sofa, IkeaStore("en-GB"));
    // Ends the test on a short list, since the lines below read up to index 6.
    ASSERT_GT(urls.size(), 7u);
    EXPECT_EQ(urls[0], "http://store.example/gb/en/catalog/products/11111111");
    EXPECT_EQ(urls[1], "http://store.example/gb/en/catalog/products/S11111111");
    EXPECT_EQ(urls[6], "http://store.example/gb/en/search/?q=Lund%20sofa");
}

TEST_F(Retailer, EachStoreFormsItsOwnAddresses) {
    // Without a keyword the address leads to product 7, with one to a search. The language in the
    // path may differ from the locale's: en-AT gives at/de and en-TW gives zh. tr, il and tw take
    // their host from the national table, and bg-BG gets an empty address.
    for (const auto& [locale, keyword, url] :
         std::vector<std::array<std::string, 3>>{{"de-DE", "", "http://store.example/de/de/catalog/products/7"},
                                                 {"nb-NO", "", "http://store.example/no/no/p/product-7"},
                                                 {"en-AT", "a&b", "http://store.example/at/de/search/?q=a%26b"},
                                                 {"tr-TR", "a", "http://tr.example/arama/?k=a"},
                                                 {"ar-IL", "a", "https://il.example/search/a"},
                                                 {"en-TW", "", "http://tw.example/zh/catalog/products/7"},
                                                 {"bg-BG", "", ""}})
        EXPECT_EQ(IkeaStore(locale).GetUrl("7", keyword), url) << locale;
    EXPECT_EQ(IkeaStore("en-SG").GetJsonSearchUrl("a b"), "https://find.example/sg/zh/search-box?q=a%20b");
    // An address on another host comes back unchanged, although its path has a us/en part.
    EXPECT_EQ(IkeaStore("de-DE").LocalizeUrl("http://other.example/us/en/7"), "http://other.example/us/en/7");
    EXPECT_EQ(IkeaStore("de-DE").EnglishTitle(), "German (Germany)");
    EXPECT_EQ(IkeaStore("en-SA").EnglishTitle(), "English (Saudi Arabia)");
    EXPECT_EQ(IkeaStore("de").Locale(), "");
}

TEST_F(Retailer, CabinetsTakeTheSizesOfTheUsersCountry) {
    // The catalog gives centimetres and the item holds metres, hence the factor 100. A mirrored
    // item shows a negative width.
    const auto size = [](const Furniture& cabinet) {
        return glm::round(100.f * cabinet.Scale() * Vec3(cabinet.Width(), cabinet.Height(), cabinet.Depth()));
    };
    EXPECT_EQ(size(*Of("3")->CreateFurniture()), Vec3(61, 76, 38));
    I18n::SetCultureName("de-DE");
    const auto cabinet = Of("3")->CreateFurniture();
    EXPECT_EQ(size(*cabinet), Vec3(60, 80, 37));
    cabinet->SetScale(cabinet->Scale() * Vec3(-1, 1, 1));
    // The second argument is the culture the size comes from; the current one is the target.
    // Between fr-FR and de-DE nothing changes, and the mirrored width keeps its sign.
    IkeaUtils::ConvertSizeToSektionOrMetod(*cabinet, "fr-FR");
    EXPECT_EQ(size(*cabinet), Vec3(-60, 80, 37));
    I18n::SetCultureName("en-CA");
    // The way back: 60 x 80 x 37 from de-DE becomes 61 x 76 x 38 for en-CA, still mirrored.
    IkeaUtils::ConvertSizeToSektionOrMetod(*cabinet, "de-DE");
    EXPECT_EQ(size(*cabinet), Vec3(-61, 76, 38));
}

TEST(SizeTexts, AreReadInAllTheirForms) {
    // Without a unit a number counts as inches: 200 gives 508 cm. The 2 passed in fills a missing
    // third size, but after a trailing x it is 0. A single size serves twice: 6' 2'' is 74 inches,
    // so 187.96 by 187.96. For a wall the second and third sizes change places. A text that can't
    // be read gives zeros.
    for (const auto& [text, isWall, size] :
         std::vector<std::tuple<const char*, bool, Vec3>>{{"80x40x200 cm", false, {80, 40, 200}},
                                                          {"80 × 40 × 200 cm", true, {80, 200, 40}},
                                                          {"W 200 / D 80 / H 90", false, {508, 228.6f, 203.2f}},
                                                          {"W 200 / D 300 / H 90", false, {762, 508, 228.6f}},
                                                          {"L 10\" / W 20\"", false, {25.4f, 50.8f, 2}},
                                                          {"5' x 8'", false, {152.4f, 243.84f, 2}},
                                                          {"10\"W x 20\"H", false, {25.4f, 50.8f, 2}},
                                                          {"6' 2''", false, {187.96f, 187.96f, 2}},
                                                          {"2 m 50", false, {250, 250, 2}},
                                                          {"1.5 meter", false, {150, 150, 2}},
                                                          {"15 3 см", false, {3, 3, 2}},
                                                          {"40 x 20 x", false, {101.6f, 50.8f, 0}},
                                                          {"10 x 10 (25 cm)", false, {}},
                                                          {"large", false, {}}})
        EXPECT_LT(glm::distance(IkeaUtils::ParseDimensions(text, 2, isWall, false), size), .01f) << text;
}

TEST(SizeTexts, MangledOnesTakeNoTime) {
    const std::clock_t begin = std::clock();
    // Long repetitions with an ending that fits no size would make a backtracking reader try
    // countless splits. The results are ignored; what counts is the processor time of the seven
    // texts together.
    for (const std::string piece : {"1", "1 ", " ", "1in.", "1m1", "1in.1in.1in.1in.1in. ", "W 1in.1in."}) {
        std::string text;
        while (text.size() < 100'000) text += piece;
        IkeaUtils::ParseDimensions(text + "!x", 2, false, false);
    }
    EXPECT_LT(double(std::clock() - begin) / CLOCKS_PER_SEC, 1);
}

TEST(ProductNames, AreWrittenOutAndMadeComparable) {
    // The plus becomes a slash, the lone x and the brand vanish, and bb grows into black-brown.
    EXPECT_EQ(IkeaNames::FixShortenings("stor+shlf ut x 3 w IKEA bb-wh"),
              "storage/shelving unit 3 with black-brown-white");
    const auto entry = IkeaNames::ParseIndexLine("LUND cff tbl 90x55 Oak wh/gry");
    ASSERT_TRUE(entry);
    EXPECT_EQ((Texts{entry->collection, entry->name, entry->metric, entry->color}),
              (Texts{"Lund", "Coffee table", "90x55", "White/gray"}));
    // Without a size such as 90x55 the line gives no entry.
    EXPECT_FALSE(IkeaNames::ParseIndexLine("LUND table white"));
    EXPECT_EQ(IkeaNames::FixColorName("Schwarz-Braun"), "black brown");
    EXPECT_EQ(IkeaNames::FixColorName("Oak veneer"), "white stained oak");
    // Of three colours joined by slashes the last is returned, with a capital.
    EXPECT_EQ(IkeaNames::GetVariationColorName("red/very dark blue/green"), "Green");
    EXPECT_EQ(IkeaNames::CutCaseInsensitive("a.b  sofa,  red", "A.B"), "sofa, red");
}

}  // namespace
