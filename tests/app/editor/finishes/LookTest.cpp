/*
 * Opens the sheets of finishes one after another and saves a picture of each, for several pairs of
 * screen and language. The fixture restarts the editor on the wanted screen, and the one test then
 * walks from walls to a sofa, a base unit and a window, closing the open sheets before it turns to
 * the next object.
 */
#include "app/editor/catalog_ui/FurnitureColors.h"
#include "app/editor/finishes/BackgroundRemovalPopup.h"
#include "app/editor/finishes/FinishesEditor.h"
#include "app/editor/finishes/ReplaceColor.h"
#include "app/editor/finishes/StreetViewPopup.h"
#include "app/ui/Screens.h"
#include "document/core/TextureUtils.h"
#include "document/storage/CustomImages.h"

namespace app {
namespace {

// The sheets on each kind of screen: no text is cut. PICTURES=folder shows them.
class FinishesLook : public FinishesEditor, public testing::WithParamInterface<std::pair<int, const char*>> {
protected:
    // The screen has to be in place before the editor starts, so the running one is ended first
    // and started again after it.
    FinishesLook() {
        Kill();
        on.emplace(kScreens[GetParam().first], GetParam().second);
        Start();
    }
    // Ends the editor while the screen still exists, as members are destroyed only after this
    // body.
    ~FinishesLook() override { Kill(); }

    void Show(const char* name) {
        driver.Seconds(.8f);
        on->SavePicture(Concat("finishes-", name));
    }
    // A photo of a dark square on white.
    static std::string KeepPhoto() {
        const auto photo = TextureUtils::CreateTexture({1, 1, 1}, 60, 60);
        photo->hasAlpha = false;
        for (int y = 15; y < 45; y++)
            for (int x = 15; x < 45; x++) photo->SetPixel(x, y, {.2f, .3f, .6f});
        return CustomImages::AddCustomTexture(*photo);
    }

    // Optional, so that it can be made in the constructor's body, after Kill.
    std::optional<::OnScreen> on;
};

TEST_P(FinishesLook, Sheets) {
    Open3D();
    Click(&Face(kNorth).Side());
    Make<ReplaceColor<WallSide>>()->Click();
    Show("colours");
    Tap("Bricks");
    ASSERT_TRUE(Pick("brick-white"));
    Show("bricks");
    Tap("Settings");
    Show("settings");

    Close();
    Click(Put(kSofa, Floor(), {2, 3}));
    FurnitureColors::Show(Clicked(), false);
    Show("sofa");
    FurnitureColors::ShowMaterialNames(Clicked());
    Show("parts");
    Make<ReplaceColor<Furniture>>()->Click();
    Show("part");
    // In a mirrored layout the way back lies on the other side, so the arrow turns round.
    EXPECT_TRUE(driver.Shows(Templates::IsMirrored() ? ">" : "<")) << "the way back points outwards";

    Close();
    Click(Put(kBase, Floor(), {1, 3.5f}));
    FurnitureColors::Show(Clicked(), false);
    Show("fronts");
    Tap("Countertop");
    Show("worktops");

    Close();
    Click(Put(kWindow, Face(kNorth).Side(), {0, 1.5f}));
    StreetViewPopup::Create();
    Show("view");
    BackgroundRemovalPopup::Create(KeepPhoto(), 60, 60, nullptr);
    Show("background");
}

INSTANTIATE_TEST_SUITE_P(Screens, FinishesLook,
                         testing::Values(std::pair(0, "ar"), std::pair(3, "ar"), std::pair(3, "en"),
                                         std::pair(4, "en")));

}  // namespace
}  // namespace app
