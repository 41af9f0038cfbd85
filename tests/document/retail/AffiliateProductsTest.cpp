/*
 * Follows a shop's product from its JSON record to an item that can be placed in a plan. A record
 * becomes a HouzzFurniture, which gives a caption and is wrapped in a variation with size, price
 * and tags. Carpets and pictures go through Placeable::Create, whose second argument chooses
 * between them. Rugs are written to XML and read back, while posters take their proportions from a
 * photo and have their image cut out of it. Photos are drawn by the test itself, so it needs no
 * image files.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "document/core/TextureUtils.h"
#include "document/core/XmlWriter.h"
#include "document/retail/HouzzPictureOrCarpetVariationInfo.h"
#include "engine/base/Log.h"

using namespace document;
using nlohmann::json;

namespace {

using Placeable = HouzzPictureOrCarpetVariationInfo;

// Adds an id and a currency where the record has none: emplace leaves an existing key alone, so a
// record with "EUR" keeps it.
HouzzFurniture Product(json record) {
    record.emplace("Id", "a/1"), record.emplace("Currency", "USD");
    return HouzzFurniture::FromJson(record).value();
}

// Sizes are held in metres. Rounding to whole centimetres hides the remainder of inches: 5 feet
// are 152.4 and compare as 152.
Vec3 Centimetres(const FurnitureVariationInfo& variation) { return glm::round(variation.item->Size() * 100.f); }

TEST(AffiliateProducts, ANameIsSplitIntoTitleAndSubtitle) {
    // Sizes at the end and quotation marks are left out, and the kind of product starts the
    // subtitle. A name that says no kind gets "Picture", and one with nothing but a comma is kept
    // whole.
    for (const auto& [name, title, subtitle] : std::vector<std::array<std::string, 3>>{
             {"Blue Abstract 3-Panel Canvas Wall Art, Set of 3", "Blue Abstract", "3-Panel Canvas Wall Art, Set of 3"},
             {"\"Sunrise,\" Framed Print, Oak Frame, 24\"x36\"", "Sunrise", "Framed Print, Oak Frame"},
             {"Golden Hour Canvas Print", "Golden Hour", "Canvas Print"},
             {"Waves, XL, 1x2x3", "Waves", "XL"},
             {"Abstract Waves", "Abstract Waves", "Picture"},
             {",", ",", "Picture"}}) {
        const auto caption = Product({{"Name", name}, {"Category", "Artwork"}}).GetCaption();
        EXPECT_EQ(caption.title + "|" + caption.subtitle, title + "|" + subtitle);
    }
}

TEST(AffiliateProducts, ARecordBecomesAVariationWhateverItLacks) {
    LogCapture log;
    const auto make = [](json record) {
        return Make<HouzzFurnitureVariationInfo>(Product(std::move(record)), nullptr);
    };
    const auto whole = make({{"Name", "Luxe Rug, 5'x8'"},
                             {"Currency", "EUR"},
                             {"CurrentPrice", "100"},
                             {"StockAvailability", "InStock"},
                             {"Additional", {{"leadTimeString", "Ready to ship within 3 weeks to Canada"}}}});
    // The record has no size, so 5'x8' comes from the name; 100 euros are turned into 119 dollars.
    EXPECT_EQ(Centimetres(*whole), Vec3(152, 244, 1));
    EXPECT_EQ(whole->Price(), 119);
    EXPECT_EQ(whole->onSale, "us,ca");
    EXPECT_EQ(whole->Product().additional.leadTimeStringShort(), "Ship within 3 weeks to Canada");

    // Values of an unexpected type or range must not stop the variation from being made. The huge
    // number ends as 1 cm while the others, read as inches, round from 2.54 to 3; an unknown
    // currency gives a price of 0.
    const auto odd = make({{"Name", 3},
                           {"Currency", "ZZZ"},
                           {"CurrentPrice", "9"},
                           {"Size", "9999999999 x 1 x 1"},
                           {"Colors", "red"},
                           {"ImageUrl", "/etc/passwd"},
                           {"Additional", json::array()}});
    EXPECT_EQ(Centimetres(*odd), Vec3(1, 3, 3));
    EXPECT_EQ(odd->Price(), 0);
    EXPECT_EQ(odd->thumbnail + odd->onSale, "");
    EXPECT_FALSE(HouzzFurniture::FromJson(json::array()));
}

TEST(AffiliateProducts, ARugComesBackFromItsElementAndADamagedOneDoesNoHarm) {
    LogCapture log;
    const auto rug = Placeable::Create(Product({{"Size", "5'x8'"}, {"Gtin", "<42>"}, {"CurrentPrice", "80.5"}}), false);
    XmlWriter writer;
    rug->Serialize(writer, "Info");
    pugi::xml_document stored;
    ASSERT_TRUE(stored.load_string(writer.Result().c_str()));
    const auto read = FurnitureVariationInfo::Read(stored.document_element()).As<Placeable>();
    ASSERT_TRUE(read);
    // A carpet lies flat: its longer side goes along x and its thickness of 1 cm is the height.
    EXPECT_EQ(Centimetres(*read), Vec3(244, 1, 152));
    EXPECT_EQ(read->item->Tags(), (std::vector<std::string>{"BrandHouzz", "Carpet", "MediumSize"}));
    // The slash in the product id "a/1" becomes a dash, so it doesn't add a level to the path.
    EXPECT_EQ(read->item->id, "Models/decor.carpets.Carpet/029/029-houzz-a-1");
    EXPECT_EQ(read->Price(), 80.5f);
    // The angle brackets show that the JSON is escaped inside the XML and comes back unchanged.
    EXPECT_EQ(json::parse(read->Product().ToJson())["Gtin"], "<42>");

    // The product is stored as JSON text in this child element. Cut short, it must give no carpet
    // instead of a half-filled one.
    stored.document_element().child("HouzzFurniture").text().set("{\"Id\":");
    EXPECT_FALSE(FurnitureVariationInfo::Read(stored.document_element()).As<Placeable>());
}

TEST(AffiliateProducts, APosterTakesTheShapeOfItsPhoto) {
    // A landscape photo turns 60 x 90 into 90 x 60 with no difference to report. A photo three
    // times as wide as high stretches 60 x 60 to 180 x 60, and the result is 200. Depth is 3 where
    // the size names none, and 12 is brought down to 10.
    for (const auto& [size, photo, diff, face] :
         std::vector<std::tuple<const char*, Vec2, int, Vec3>>{{"60 x 90 cm", {900, 600}, 0, {90, 60, 3}},
                                                               {"60 x 60 cm", {1800, 600}, 200, {180, 60, 3}},
                                                               {"60 x 12 x 90 cm", {600, 900}, 0, {60, 90, 10}}}) {
        const auto poster = Placeable::Create(Product({{"Size", size}}), true);
        EXPECT_EQ(poster->AdjustDimensions(int(photo.x), int(photo.y)), diff) << size;
        EXPECT_EQ(Centimetres(*poster), face) << size;
    }
}

// On white: red in its upper half, blue in its lower one. `narrowing`: how much lower it is at its right edge.
Ref<Texture> PhotoOfPoster(Vec2 size, float degrees, float narrowing) {
    const auto photo = TextureUtils::CreateTexture({1, 1, 1, 1}, 400, 400);
    const float sine = std::sin(glm::radians(degrees)), cosine = std::cos(glm::radians(degrees));
    for (int y = -200; y < 200; y++)
        for (int x = -200; x < 200; x++) {
            // Turns the pixel back into the poster's own axes and divides by its size, so the
            // poster covers -0.5 to 0.5 both ways.
            const Vec2 at = Vec2(cosine * float(x) + sine * float(y), cosine * float(y) - sine * float(x)) / size;
            // The height shrinks evenly from left to right: with a narrowing of 0.15 the limit is
            // 0.5 at the left edge and 0.425 at the right.
            if (std::abs(at.x) < .5f && std::abs(at.y) < .5f * (1 - narrowing * (at.x + .5f)))
                photo->SetPixel(x + 200, y + 200, at.y > 0 ? Color{.8f, 0, 0, 1} : Color{0, 0, .8f, 1});
        }
    return photo;
}

TEST(AffiliateProducts, APosterIsCutOutOfItsPhotoAndSetStraight) {
    LogCapture log;
    // A turn of 3 degrees is corrected silently; 8 degrees either way or a narrowing is reported
    // as well.
    for (const auto& [degrees, narrowing, doubt] : {std::tuple(0.f, 0.f, ""),
                                                    {3, 0, ""},
                                                    {8, 0, "rotated picture"},
                                                    {-8, 0, "rotated picture"},
                                                    {0, .15f, "perspective picture"}}) {
        SCOPED_TRACE(Concat(degrees, " degrees, narrowing by ", narrowing));
        std::string doubted;
        // The callback writes to the string by reference, so the string is declared first and
        // outlives the subscription.
        const auto listening = Placeable::PhotoDoubted.Subscribe(
            [&](const HouzzFurniture&, const std::string& reason) { doubted += reason; });
        const auto poster = Placeable::Create(Product({{"Size", "60 x 90 cm"}}), true);
        const auto cut = poster->AdjustImage(*PhotoOfPoster({200, 300}, degrees, narrowing), 150);
        EXPECT_EQ(doubted, doubt);
        EXPECT_EQ(Centimetres(*poster), Vec3(60, 90, 3));
        // At a height of 150 a poster of 60 x 90 is 100 wide. The tolerance grows with the turn,
        // to 14 pixels at 8 degrees.
        EXPECT_NEAR(cut->Width(), 100, 2 + 1.5f * std::abs(degrees));  // a turned one is measured by its box

        int white = 0;
        std::vector<int> blue(size_t(cut->Width()));  // in each column
        // Green tells white from both poster colours, which have none; low red tells blue from red
        // and white.
        for (int y = 0; y < cut->Height(); y++)
            for (int x = 0; x < cut->Width(); x++)
                white += cut->PixelAt(x, y).g > .5f, blue[size_t(x)] += cut->PixelAt(x, y).r < .4f;
        EXPECT_LT(white, cut->Width() * cut->Height() / 25);
        // Equal amounts of blue near both edges mean that the border between the colours is level.
        // Left at 8 degrees, it would differ by about 11 pixels over the 80 columns between.
        EXPECT_NEAR(blue[10], blue[blue.size() - 10], 3);
    }
}

}  // namespace
