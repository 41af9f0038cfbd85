/*
 * Encodes small textures as PNG or JPEG and decodes them again, comparing sides and pixels:
 * exactly for PNG, within limits for JPEG. Other tests cover turning photos by the orientation
 * they carry, refusing huge sizes and sharing packaged pictures. Rows count from the bottom
 * throughout, so a high y is the upper part of a picture.
 */
#include "engine/resources/Pictures.h"

#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"
#include "support/CameraPhoto.h"

using namespace engine;

TEST(Pictures, KeepTheirPixelsAndSidesAsPng) {
    auto texture = Make<Texture>(2, 3);
    texture->SetPixel(0, 0, Color::Bytes(10, 20, 30, 40));
    texture->SetPixel(1, 2, Color::Bytes(200, 100, 50));
    for (const bool hasAlpha : {true, false}) {
        texture->hasAlpha = hasAlpha;
        const std::string bytes = Pictures::EncodePng(*texture);
        EXPECT_EQ(Pictures::SizeOf(bytes), Vec2(2, 3));
        const auto back = Pictures::Decode(bytes, "picture");
        EXPECT_EQ(back->hasAlpha, hasAlpha);
        // Without alpha the 40 is dropped and the pixel comes back opaque.
        EXPECT_EQ(back->PixelAt(0, 0), Color::Bytes(10, 20, 30, hasAlpha ? 40 : 255));
        EXPECT_EQ(back->PixelAt(1, 2), Color::Bytes(200, 100, 50));
    }
}

TEST(Pictures, KeepTheirSidesAsJpegAndShrinkWithTheQuality) {
    auto texture = Make<Texture>(64, 32);
    // The lower 16 rows are plain red. The upper ones step through shades of blue, detail that
    // costs bytes at a high quality.
    for (int i = 0; i < 64 * 32; i++)
        texture->SetPixel(i % 64, i / 64, i / 64 < 16 ? Color{1, 0, 0} : Color{0, 0, i % 7 / 7.f});
    const std::string best = Pictures::EncodeJpeg(*texture, 100);
    EXPECT_GT(best.size(), Pictures::EncodeJpeg(*texture, 10).size());
    const auto back = Pictures::Decode(best, "photo");
    ASSERT_EQ(back->Height(), 32);
    EXPECT_FALSE(back->hasAlpha);
    EXPECT_GT(back->PixelAt(30, 2).r, 0.9f);  // the red half is at the bottom
    EXPECT_LT(back->PixelAt(30, 30).r, 0.1f);
}

TEST(Pictures, OfACameraAreTurnedUpright) {
    auto texture = Make<Texture>(64, 32);
    for (int i = 0; i < 64 * 32; i++)  // red at the upper left
        texture->SetPixel(i % 64, i / 64, i % 64 < 32 && i / 64 >= 16 ? Color(1, 0, 0) : Color(0, 0, 1));
    const std::string jpeg = Pictures::EncodeJpeg(*texture, 100);
    // Where the red corner belongs after turning, by orientation. They count from 1 to 8, so the
    // first entry only fills place 0.
    const char* corners[] = {"upper left", "upper left",  "upper right", "lower right", "lower left",
                             "upper left", "upper right", "lower right", "lower left"};
    for (int orientation = 1; orientation <= 8; orientation++) {
        const std::string bytes = HeldAs(orientation, jpeg);
        const auto photo = Pictures::Decode(bytes, "photo");
        // Decoding leaves the pixels as stored; the orientation is read from the same bytes
        // afterwards.
        Pictures::TurnUpright(*photo, bytes);
        const int width = photo->Width(), height = photo->Height();
        // Orientations 5 to 8 lie on their side, so 64 x 32 becomes 32 x 64.
        EXPECT_EQ(Vec2(width, height), orientation > 4 ? Vec2(32, 64) : Vec2(64, 32)) << orientation;
        const bool isAbove = corners[orientation][0] == 'u',
                   isLeft = std::string(corners[orientation]).ends_with("left");
        // Looks at one pixel near each corner, away from the blurred edges of the colors. At 32 x
        // 64 these are x 4 or 27 and y 4 or 59, and only the expected corner may be red.
        for (const bool above : {true, false})
            for (const bool left : {true, false})
                EXPECT_EQ(photo->PixelAt(left ? 4 : width - 5, above ? height - 5 : 4).r > .5f,
                          above == isAbove && left == isLeft)
                    << orientation;
    }
}

TEST(Pictures, OfSixteenBitsAreAsDarkAsTheyWereMade) {
    const std::string grey =
        FromBase64("iVBORw0KGgoAAAANSUhEUgAAAAEAAAABEAAAAABq7kcWAAAAC0lEQVR4nGMwNgYAAJwAZylJzZUAAAAASUVORK5CYII=");
    // Grey becomes three equal channels, brought down to eight bits without getting lighter or
    // darker.
    EXPECT_EQ(Pictures::Decode(grey, "scan")->PixelAt(0, 0), Color::Bytes(0x33, 0x33, 0x33));
}

TEST(Pictures, TooLargeOnesAreRefusedBeforeTheyTakeMemory) {
    const LogCapture log;
    std::string bytes = Pictures::EncodePng(*Texture::Of({}));
    // In a PNG the width and height follow 8 bytes of signature and 8 of chunk header, highest
    // byte first. At four bytes a pixel this would take 16 GiB.
    bytes.replace(16, 8, std::string("\0\1\0\0\0\1\0\0", 8));  // 65536 x 65536
    // A refused picture is an empty texture, not a null one, so it can be asked directly.
    EXPECT_TRUE(Pictures::Decode(bytes, "huge")->IsEmpty());
    EXPECT_TRUE(log.Contains("huge"));
}

TEST(Pictures, PackagedOnesAreShared) {
    const TemporaryFolder folder;
    WriteFile(folder / "Gui" / "add.png", Pictures::EncodePng(*Texture::Of({1, 0, 0})));
    Resources::UnmountAll();
    Resources::Mount(folder);
    const auto first = Pictures::Packaged("gui/Add");
    ASSERT_TRUE(first);
    // Upper and lower case, the leading folders and the ending make no difference: both names lead
    // to one texture.
    EXPECT_EQ(first, Pictures::Packaged("Assets/Resources/Gui/add.png"));
    EXPECT_FALSE(Pictures::Packaged("gui/remove"));
    Resources::UnmountAll();
}
