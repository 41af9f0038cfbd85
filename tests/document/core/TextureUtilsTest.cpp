/*
 * Checks loading, converting, scaling, turning and measuring of pictures. Many tests draw a map
 * whose pixels tell their own place, change it and read from the result where a pixel came from;
 * others use a few known colours or a black product on white. Pictures to be loaded are encoded
 * here and written to a temporary folder, part of which is mounted as resources.
 */
#include "document/core/TextureUtils.h"

#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Camera.h"

using namespace document;

namespace {

// Each pixel tells where it stood: red its column, green its row.
Ref<Texture> MakeMap(int width, int height) {
    // The place is stored in bytes, so no side may be longer than 256 pixels.
    auto texture = Make<Texture>(width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) texture->SetPixel(x, y, Color::Bytes(x, y, 0));
    return texture;
}

// Reads a place back from a pixel of MakeMap. Rounding takes the nearest place where scaling has
// mixed neighbours.
Vec2 PlaceAt(const Texture& texture, int x, int y) {
    const Color color = texture.PixelAt(x, y);
    return {engine::Round(color.r * 255), engine::Round(color.g * 255)};
}

// White with a black rectangle over columns 20 to 79 and rows 30 to 69.
Ref<Texture> MakePhoto() {
    auto photo = Make<Texture>(100, 100);
    for (int y = 30; y < 70; y++)
        for (int x = 20; x < 80; x++) photo->SetPixel(x, y, {0, 0, 0});
    return photo;
}

}  // namespace

TEST(TextureUtils, LoadsTheFirstPictureThatIsThere) {
    const TemporaryFolder folder;
    const std::string red = Pictures::EncodePng(*Texture::Of({1, 0, 0})),
                      blue = Pictures::EncodePng(*Texture::Of({0, 0, 1}));
    // The resource is asked for as "b.png" although its file ends in ".bytes"; the other picture
    // has no extension and is found by its full path.
    WriteFile(folder / "package" / "b.png.bytes", red);
    WriteFile(folder / "photo", blue);
    WriteFile(folder / "broken.png", "no picture");
    Resources::UnmountAll();
    Resources::Mount(folder / "package");
    // Empty and missing names are passed over and the order of the list decides: in the second
    // call the photo stands before "b.png", so the result is blue.
    EXPECT_EQ(TextureUtils::Load({"", "a.png", "b.png"})->PixelAt(0, 0), Color(1, 0, 0));
    EXPECT_EQ(TextureUtils::Load({"a.png", (folder / "photo").string(), "b.png"})->PixelAt(0, 0), Color(0, 0, 1));
    const LogCapture log;
    // An empty list gives null, but a file that can't be decoded gives an empty texture, so
    // callers have to tell the two apart.
    EXPECT_FALSE(TextureUtils::Load(std::vector<std::string>()));
    EXPECT_TRUE(log.Contains("load texture is null"));
    EXPECT_TRUE(TextureUtils::Load((folder / "broken.png").string())->IsEmpty());
    EXPECT_TRUE(log.Contains("invalid texture"));
    // The mount points into the temporary folder, so it is taken away before the folder goes.
    Resources::UnmountAll();
}

TEST(TextureUtils, ConvertsPixels) {
    auto texture = Make<Texture>(6, 1);
    texture->SetPixel(0, 0, Color::Bytes(10, 20, 30, 0)), texture->SetPixel(1, 0, Color::Bytes(10, 20, 30, 1));
    texture->SetPixel(2, 0, {0, 0, 0}), texture->SetPixel(3, 0, Color::Bytes(200, 200, 200));
    const auto opaque = TextureUtils::ConvertToRGB(texture), keyed = TextureUtils::ConvertToARGB(texture);
    // Only an alpha of 0 loses its colour; an alpha of 1 is enough to keep it and become opaque.
    EXPECT_EQ(opaque->PixelAt(0, 0), Color());
    EXPECT_EQ(opaque->PixelAt(1, 0), Color::Bytes(10, 20, 30));
    EXPECT_EQ(keyed->PixelAt(2, 0).a, 0);
    // With true the grey is turned round and also becomes the alpha: 255 - 200 = 55 for the
    // colour, 200 for the alpha.
    EXPECT_EQ(TextureUtils::ConvertToARGB(texture, true)->PixelAt(3, 0), Color::Bytes(55, 55, 55, 200));
    EXPECT_TRUE(TextureUtils::IsPng(TextureUtils::ConvertToJpgIfNotTransparent({texture, "a/b.png"}).Texture));
    // Of the six pixels only 0 and 5 are looked at. Pixel 0 was transparent and kept the picture a
    // PNG; now that it is opaque the picture becomes a JPG, whatever the alpha of pixel 1.
    texture->SetPixel(0, 0, {});
    const auto converted = TextureUtils::ConvertToJpgIfNotTransparent({texture, "a/b.png"});  // looks at every fifth
    EXPECT_EQ(converted.Name, "b.jpg");
    EXPECT_FALSE(TextureUtils::IsPng(converted.Texture));

    const auto map = MakeMap(3, 2);
    // Texture rows count from the bottom, those of the mat from the top. So the mat begins with
    // row 1 of the map, whose green, the second channel, is 1.
    EXPECT_EQ(TextureUtils::TextureToMat(map).data[1], 1);  // the top row first
    EXPECT_EQ(TextureUtils::MatToTexture(TextureUtils::TextureToMat(map))->Pixels(), map->Pixels());
    const auto swatch = TextureUtils::CreateTexture({1, 0, 0}, 20, 20, true);
    // Column 3 belongs to the frame, column 15 to the gap inside it, and column 14, one further
    // in, has the colour asked for.
    EXPECT_EQ(swatch->PixelAt(3, 10), Color::Bytes(112, 146, 190));
    EXPECT_EQ(swatch->PixelAt(15, 10), Color());
    EXPECT_EQ(swatch->PixelAt(14, 5), Color(1, 0, 0));
}

TEST(TextureUtils, Resizes) {
    // The height fits already, so the sides are cut: of 200 columns, 51 to 150 stay.
    const auto square = TextureUtils::ResampleAndCrop(*MakeMap(200, 100), 100, 100);
    EXPECT_EQ(PlaceAt(*square, 0, 0), Vec2(51, 0));
    EXPECT_EQ(PlaceAt(*square, 99, 7), Vec2(150, 7));
    const auto large = Make<Texture>(400, 300), small = Make<Texture>(100, 80);
    // The longer side is brought to the limit: 300 * 204.8 / 400 = 153.6, rounded to 154. What is
    // within the limit comes back as the same object.
    EXPECT_EQ(TextureUtils::ResizeLargeTexture(large, 204.8f)->Height(), 154);
    EXPECT_EQ(TextureUtils::ResizeLargeTexture(small, 204), small);
}

TEST(TextureUtils, ScalesTurnsAndCutsInPlace) {
    using Change = void (*)(Texture&);
    // Halving 4 columns takes pixel 1 from column 2. A single row has no neighbour to mix with and
    // is repeated. A size of 0 or less leaves the picture as it is.
    const struct {
        const char* what;
        int width, height;
        Change change;
        Vec2 newSize, at, place;  // what stands at a place came from there
    } cases[] = {
        {"every second pixel", 4, 4, [](Texture& map) { TextureUtils::Point(map, 2, 2); }, {2, 2}, {1, 1}, {2, 2}},
        {"a single row", 3, 1, [](Texture& map) { TextureUtils::Bilinear(map, 2, 5); }, {2, 5}, {1, 4}, {1, 0}},
        {"on several cores",
         200,
         100,
         [](Texture& map) { TextureUtils::Bilinear(map, 1000, 1000); },
         {1000, 1000},
         {500, 999},
         {100, 99}},
        {"a new canvas",
         4,
         4,
         [](Texture& map) { TextureUtils::ResizeTextureCanvas(map, 6, 2); },
         {6, 2},
         {3, 1},
         {3, 1}},
        {"no size", 4, 4, [](Texture& map) { TextureUtils::ResizeTextureCanvas(map, 0, -1); }, {4, 4}, {3, 3}, {3, 3}},
        {"no size", 4, 4, [](Texture& map) { TextureUtils::Point(map, 0, 2); }, {4, 4}, {3, 3}, {3, 3}},
    };
    for (const auto& each : cases) {
        const auto map = MakeMap(each.width, each.height);
        each.change(*map);
        EXPECT_EQ(Vec2(map->Width(), map->Height()), each.newSize) << each.what;
        EXPECT_EQ(PlaceAt(*map, int(each.at.x), int(each.at.y)), each.place) << each.what;
        // Only the new canvas is 6 wide; its columns 4 and 5 had nothing to copy and are
        // transparent.
        if (each.newSize.x == 6) EXPECT_EQ(map->PixelAt(4, 1).a, 0);
    }
    const auto photo = MakeMap(4, 4);
    // Cutting rows off adds nothing transparent, so the picture stays without alpha; growing from
    // 2 to 3 rows adds an empty one and must switch alpha on.
    photo->hasAlpha = false;
    TextureUtils::ResizeTextureCanvas(*photo, 4, 2);
    EXPECT_FALSE(TextureUtils::IsPng(photo));
    TextureUtils::ResizeTextureCanvas(*photo, 4, 3);
    EXPECT_TRUE(TextureUtils::IsPng(photo)) << "what was added would be stored black";

    const auto map = MakeMap(200, 200);
    const struct {
        float angle;
        // Gives the map's pixel that should stand at x, y after the turn; at 90 degrees the pixel
        // at 0, 0 comes from 199, 0.
        Vec2 (*from)(int x, int y);
    } turns[] = {{0, [](int x, int y) { return Vec2(x, y); }},
                 {90, [](int x, int y) { return Vec2(199 - y, x); }},
                 {180, [](int x, int y) { return Vec2(199 - x, 199 - y); }}};
    for (const auto& [angle, from] : turns) {
        const auto turned = TextureUtils::RotateTexture(*map, angle);
        // Counts the misses, so a wrong turn gives one message instead of up to 40000.
        int wrong = 0;
        for (int i = 0; i < 200 * 200; i++) wrong += PlaceAt(*turned, i % 200, i / 200) != from(i % 200, i / 200);
        EXPECT_EQ(wrong, 0) << angle;
    }
    EXPECT_EQ(TextureUtils::RotateTexture(*MakeMap(10, 10), 45)->PixelAt(0, 0).a, 0);
}

TEST(TextureUtils, FindsAColourOfThePicture) {
    auto texture = Make<Texture>(2, 1);
    texture->SetPixel(0, 0, {1, 0, 0}), texture->SetPixel(1, 0, {0, 0, 1});
    // A true mean: 255 / 2 = 127.5, cut to 127. GetTextureAverageColor doesn't mix but returns a
    // colour that occurs in the picture.
    EXPECT_EQ(TextureUtils::GetAverageColor(*texture), Color::Bytes(127, 0, 127));
    const Color color = TextureUtils::GetTextureAverageColor(texture);
    EXPECT_TRUE(color == Color(1, 0, 0) || color == Color(0, 0, 1));
    EXPECT_EQ(TextureUtils::GetTextureAverageColor(nullptr, {0, 1, 0}), Color(0, 1, 0));
    // The sides that a wide window leaves free beside a tall picture.
    auto tall = Make<Texture>(100, 200);
    // Columns 0 to 14 and 85 to 99 are green, the 70 between them red. So the whole picture counts
    // as red and its sides as green.
    for (int i = 0; i < 100 * 200; i++)
        tall->SetPixel(i % 100, i / 100, i % 100 < 15 || i % 100 > 84 ? Color{0, 1, 0} : Color{1, 0, 0});
    Camera::SetScreenSize({800, 600});
    EXPECT_EQ(TextureUtils::GetTextureAverageColor(tall, {}, true), Color(0, 1, 0));
    EXPECT_EQ(TextureUtils::GetTextureAverageColor(tall), Color(1, 0, 0));
}

TEST(TextureUtils, MeasuresProductsOnTheirBackground) {
    const auto photo = MakePhoto();
    for (const auto& info :
         {TextureUtils::GetTextureParsingInfo(*photo, false), TextureUtils::GetFullTextureParsingInfo(*photo)}) {
        // The first black column is 20 and the last 79. The right margin is counted from the full
        // width, 100 - 79 = 21, and the lower one likewise, 100 - 69 = 31.
        EXPECT_EQ(info.CropTopLeft, Vec2(20, 30));
        EXPECT_EQ(info.CropBottomRight, Vec2(21, 31));
    }
    const auto cropped = TextureUtils::CropWhiteMargins(photo, 10, false);
    // 100 - 20 - 21 = 59 columns and 100 - 30 - 31 = 39 rows remain, and the margin of 10 is added
    // on both sides.
    EXPECT_EQ(Vec2(cropped->Width(), cropped->Height()), Vec2(79, 59));
    const auto turned = TextureUtils::ResampleAndCrop(*photo, photo->Width(), photo->Height(), 5);
    EXPECT_NEAR(std::abs(TextureUtils::GetTextureParsingInfo(*turned, true).RotationAngle), 5, 2);
    // A picture without a product has nothing to crop to and comes back as the same object.
    const auto empty = Make<Texture>(10, 10);
    EXPECT_EQ(TextureUtils::CropWhiteMargins(empty, 0, false), empty);
}
