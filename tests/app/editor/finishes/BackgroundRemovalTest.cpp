/*
 * Gives made-up photos, a plain ground with a rectangle as the figure, to the background removal
 * popup and checks what comes back. Offer stores a photo, opens the popup on it and collects the
 * answers in `applied`; a test then taps an option and Done, closes the popup, or finds that it
 * answered without opening. The last test goes the whole way from a catalog tile to a placed
 * figure.
 */
#include "app/editor/dimensions/NumericKeypadPopup.h"
#include "app/editor/finishes/BackgroundRemovalPopup.h"
#include "app/editor/finishes/PhotoEditor.h"
#include "document/core/CacheProvider.h"
#include "document/storage/CustomImages.h"

namespace app {
namespace {

constexpr Color kWhite{1, 1, 1, 1};
// Centred in a 96 by 96 photo, with margins of 32 and 16. It is twice as high as wide, which the
// expected sizes below rest on.
constexpr Rect kFigure{32, 16, 32, 64};

class BackgroundRemoval : public PhotoEditor {
protected:
    // Answers the photo's path.
    std::string Offer(const Ref<Texture>& photo) {
        const std::string path = CustomImages::AddCustomTexture(*photo);
        BackgroundRemovalPopup::Create(path, photo->Width(), photo->Height(),
                                       [this](const std::string& chosen, int width, int height) {
                                           applied.emplace_back(chosen, Vec2(width, height));
                                       });
        // Time for the popup to open, or to answer by itself when there is nothing to remove.
        driver.Seconds(1);
        return path;
    }
    static bool IsOpen() { return PopupsManager::IsShown<BackgroundRemovalPopup>(); }
    static bool ShowsSquares() { return Part("preview-container")->Find("Background")->IsActive(); }

    std::vector<std::pair<std::string, Vec2>> applied;
};

TEST_F(BackgroundRemoval, APhotoWithoutALightBackgroundGoesThroughAsItIs) {
    // A mid-grey ground is not light enough, and a white one with zero alpha is already
    // transparent. Both come back under their own path and size.
    for (const Color ground : {Color(.5f, .5f, .5f, 1), Color(1, 1, 1, 0)}) {
        const std::string path = Offer(Photo({96, 96}, ground, kFigure));
        EXPECT_FALSE(IsOpen());
        EXPECT_EQ(std::exchange(applied, {}), (decltype(applied){{path, Vec2(96)}}));
    }
}

TEST_F(BackgroundRemoval, OnlySettingsThatFindABackgroundAreOffered) {
    // The number of options depends on the photo: a ground of 243 is found by two settings where
    // pure white is found by four. The last photo is black with a white patch in one corner, which
    // is enough for all four.
    const struct {
        Ref<Texture> photo;
        size_t options;
    } cases[] = {{Photo({96, 96}, kWhite, kFigure), 4},
                 {Photo({96, 96}, Color::Bytes(243, 243, 243), kFigure), 2},
                 {Photo({96, 96}, kWhite, kFigure, Color::Bytes(225, 225, 225)), 3},  // one would leave nothing
                 {Photo({96, 96}, {0, 0, 0, 1}, {80, 0, 16, 16}, kWhite), 4}};
    for (const auto& [photo, options] : cases) {
        Offer(photo);
        ASSERT_TRUE(IsOpen());
        const auto& tiles = Gallery("filters-container").Contents();
        // One tile more than there are options, and the last has the highest number, so the extra
        // one stands before them.
        EXPECT_EQ(tiles.size(), options + 1);
        EXPECT_EQ(tiles.back()->caption.Text(), Concat("Option ", options));
        Tap("Close");
        EXPECT_TRUE(!IsOpen() && applied.empty());
    }
}

TEST_F(BackgroundRemoval, TheChosenPictureIsCroppedAndKept) {
    const std::string original = Offer(Photo({96, 96}, kWhite, kFigure));
    EXPECT_FALSE(ShowsSquares());
    Tap("Option 2");
    EXPECT_TRUE(ShowsSquares());
    driver.Keep("background");
    // The screen is turned twice between choosing and Done, so the choice has to survive a new
    // layout.
    SetScreen(Device::Kind::Phone, {1688, 780}), driver.Keep("background-landscape");
    SetScreen(Device::Kind::Phone, {780, 1688}), driver.Keep("background-portrait");
    Tap("Done");
    ASSERT_EQ(applied.size(), 1u);
    const auto& [path, size] = applied[0];
    EXPECT_TRUE(path != original && path.ends_with(".png") && CacheProvider::Exists(path, true));
    // The cut may miss the 32 by 64 figure by less than three pixels.
    EXPECT_LT(glm::distance(size, kFigure.Size()), 3);
    const auto kept = Pictures::Decode(*CacheProvider::GetItem(path), path);
    EXPECT_EQ(Vec2(kept->Width(), kept->Height()), size);
    // The middle of a 32 by 64 crop lies well inside the figure, so it must still be opaque and
    // keep its blue.
    EXPECT_TRUE(kept->PixelAt(16, 32).a == 1 && kept->PixelAt(16, 32).b > .9f);
}

TEST_F(BackgroundRemoval, APhotoBecomesAFigureWhoseSizeIsAskedFor) {
    OpenPlan();
    WillPick(Photo({96, 96}, kWhite, kFigure));
    OpenCategory("Characters");
    TapTile(0);
    driver.Seconds(1);
    EXPECT_TRUE(Placed().empty());
    Tap("Option 1"), Tap("Done");
    ASSERT_EQ(Placed().size(), 1u);
    EXPECT_NEAR(Placed()[0]->Height() * Placed()[0]->Scale().y, 1.75f, .01f);
    // Half of 1.75, as the figure is half as wide as high. The tolerance lets the crop be two
    // pixels too wide: 34 / 64 * 1.75 is about .93.
    EXPECT_NEAR(Placed()[0]->Width() * Placed()[0]->Scale().x, .875f, .06f);
    EXPECT_TRUE(PopupsManager::IsShown<NumericKeypadPopup>());
    // Picking, cutting out and placing make one step to undo.
    EXPECT_EQ(UndoAll(), 1);
}

}  // namespace
}  // namespace app
