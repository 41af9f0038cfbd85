#include "app/asset_editor/Editing.h"
#include "app/asset_editor/commands/AssetCommands.h"
#include "app/asset_editor/commands/AssetGoTo.h"
#include "app/asset_editor/commands/VariationCommands.h"
#include "app/asset_editor/geometry/PlacementTabList.h"
#include "app/asset_editor/geometry/SizeCommands.h"
#include "app/editor/furniture/FurnitureController.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/PleaseWaitPopup.h"

namespace app::test {

using namespace model_files;
using Texts = std::vector<std::string>;

class AssetEditor : public Editing {
protected:
    void StartAdding() {
        StartBackend();
        Start();
        ASSERT_TRUE(SignInAs(driver, *backend, "Ada"));
        OpenRoom();
        Processor()->checkModelsPeriodInSeconds = 1;
        AddAsset::BackToCatalog();
        driver.Seconds(1);
        Picture("catalog");
        ASSERT_TRUE(Tap({"Add new item"}));
        ASSERT_TRUE(Editor());
    }
    void Choose(const char* button, const std::string& name, const std::string& bytes) {
        WriteFile(folder / name, bytes);
        Desktop().files = {folder / name};
        ASSERT_TRUE(Tap({button}));
    }
    static AssetEditorDialogViewModel& Form() { return Editor()->ViewModel(); }
    static bool HasModel() { return Form().GetFurnitureController(); }
};

TEST_F(AssetEditor, AModelIsUploadedEditedSavedFoundAndPlaced) {
    ASSERT_NO_FATAL_FAILURE(StartAdding());
    Picture("empty");
    Choose("UploadArea", "table.zip", Zip(ObjTable()));
    ASSERT_TRUE(Eventually(HasModel));
    const Ref<Asset> asset = &Form().GetAsset();
    EXPECT_TRUE(Form().IsDimensionsValid());

    // Its name suggests categories.
    ASSERT_TRUE(Tap({"Title input"}));
    driver.Press(Key::A, true), driver.Type(" coffee table "), driver.Press(Key::Return);
    EXPECT_EQ(asset->caption, "Coffee table");
    driver.WaitFor([&] { return driver.Find("Coffee Tables"); });
    driver.Seconds(1);
    Picture("categories");
    for (int taps = 0; taps < 2 && Form().CategoryTags().empty(); taps++) ASSERT_TRUE(Tap({"Coffee Tables"}));
    EXPECT_FALSE(Form().CategoryTags().empty());

    // A second colour, in which one part is black.
    ASSERT_TRUE(Tap({"Add colour"}));
    Picture("model");
    Make<EditAssetVariation>(&Form())->Click();
    ASSERT_TRUE(Tap({"foot", "Recommended"}));
    Picture("finishes");
    ASSERT_TRUE(Tap({"Black", "Done"}));
    Dialog::HideLastPopup();
    const auto foot = [&](size_t variation) {
        const FurnitureMaterialCategory part{.forKeys = {"foot"}};
        return FurnitureMaterialHelper::GetMaterial(*asset->variations.at(variation)->info, &part);
    };
    EXPECT_TRUE(foot(1) && foot(1)->HasTexture());
    EXPECT_FALSE(foot(0));  // as the model has it

    ASSERT_TRUE(Tap({"OptionsButton", "#IsFlippableFurniture switch"}));
    for (const auto& [tab, isOnWall] : {std::pair{"By a wall", true}, {"On the floor", false}}) {
        ASSERT_TRUE(Tap({tab}));
        EXPECT_EQ(asset->furnitureInfo->IsWallFurniture(), isOnWall);
    }
    Picture("settings");
    EXPECT_TRUE(asset->furnitureInfo->AllowFlip());
    Dialog::HideLastPopup();

    ASSERT_TRUE(Tap({"PivotButton", "Left", "RotateY"}));
    Picture("pivot");
    ASSERT_TRUE(Tap({"SaveButton"}));
    EXPECT_NEAR(asset->RotatedSize().x, 50, 1);

    // The model follows a declared size on request.
    ASSERT_TRUE(Eventually(HasModel));
    asset->SetRotatedSize(asset->RotatedSize() * 2.f);
    Form().NotifyChanged();
    ASSERT_TRUE(Eventually(HasModel));
    EXPECT_FALSE(Form().IsDimensionsValid());
    Picture("sizes");
    Make<ApplyToModel>(&Form())->Click();
    ASSERT_TRUE(Eventually([] { return HasModel() && !Form().IsModelDimensionsAvailable(); }));

    ASSERT_TRUE(Tap({"Done"}));
    ASSERT_TRUE(Eventually([] { return !Editor() && !PleaseWaitPopup::IsShown(); }));
    EXPECT_EQ(MyItems().size(), 2u);
    driver.Seconds(1);
    Picture("my-items");
    const auto listed = driver.Texts();
    const auto tile =
        std::ranges::find_if(listed, [](const auto& text) { return ContainsIgnoringCase(text, "Coffee table"); });
    ASSERT_NE(tile, listed.end()) << Join(listed, "|");
    ASSERT_TRUE(Tap({tile->c_str()}));
    Picture("sheet");
    EXPECT_TRUE(driver.Shows("Edit"));
    ASSERT_TRUE(Tap({"AddToRoomButton"}));
    ASSERT_TRUE(driver.WaitFor([] { return Placed().size() == 1; }));
    EXPECT_NEAR(Placed()[0]->Info()->item->height, .9f, .01f);
}

TEST_F(AssetEditor, FailuresEndWithAMessageAndLeaveTheWayOn) {
    ASSERT_NO_FATAL_FAILURE(StartAdding());
    Choose("UploadArea", "huge.obj", std::string(size_t(ReplaceAssetModel::kLargestFile) + 1, ' '));
    EXPECT_TRUE(driver.Shows("This file is too large"));
    ASSERT_TRUE(Tap({"OK"}));

    Choose("UploadArea", "letter.obj", "Dear Ada");
    ASSERT_TRUE(Eventually([] { return Form().GetAsset().GetStatus() == AssetStatus::BundleError; }));
    driver.Seconds(1);
    Picture("failed");
    EXPECT_TRUE(Contains(Join(driver.Texts(), " "), "The model couldn’t be imported"));
    EXPECT_FALSE(driver.Find("Spinner") || PleaseWaitPopup::IsShown());

    Choose("ReuploadButton", "sail.gltf", GltfSail());
    ASSERT_TRUE(Eventually(HasModel));
    EXPECT_FALSE(Contains(Join(driver.Texts(), " "), "couldn’t"));

    backend.reset();
    Editor()->SaveAndClose();
    ASSERT_TRUE(Eventually(
        [&] { return Contains(Join(driver.Texts(), " "), "Unable to save") && !PleaseWaitPopup::IsShown(); }));
    EXPECT_TRUE(Editor());
}

TEST_F(AssetEditor, TheFormKeepsTextsTagsAndPlacementInOrder) {
    Start();
    const auto asset = Make<Asset>();
    asset->id = "temp1", asset->tags = {"UserAsset"};
    const auto form = Make<AssetEditorDialogViewModel>(asset, "unknown");
    const auto placements = Make<PlacementTabList>(form);
    placements->SetPlacement(FurniturePlane::WallsAndFloor);
    EXPECT_EQ(PlacementTabList::GetPlacementFromViewModel(*form), FurniturePlane::WallsAndFloor);
    placements->SetPlacement(FurniturePlane::Ceiling);
    EXPECT_EQ(asset->tags, (Texts{"UserAsset", "Ceiling"}));

    form->SetTagsString("Sofa Chair,,Armchair");
    EXPECT_EQ(asset->tags, (Texts{"Sofa", "Chair", "Armchair", "UserAsset", "Ceiling"}));
    form->SetCaption("oak table"), form->SetBrand(" Acme "), form->SetVariationTitle("oak table");
    EXPECT_EQ(form->SelectedVariation()->caption, "");
    EXPECT_TRUE(Contains(Make<AssetGoTo>(form)->GetGoogleUrl(), "q=Oak%20table%20Acme&"));

    form->SetCollection("first");
    Make<AddAssetVariation>(form)->Click();
    form->SetCollection("second");
    EXPECT_EQ(asset->variations[0]->collection, "Second");
    form->SetPriceText("1,200.50"), form->SetPriceText("dear");
    EXPECT_FLOAT_EQ(form->SelectedInfo()->Price(), 1200.5f);
    form->RemoveSelectedVariation(), form->RemoveSelectedVariation();
    EXPECT_EQ(asset->variations, std::vector{form->SelectedVariation()});
}

TEST_F(AssetEditor, AnAuthorMakesAnItemOfAPicture) {
    StartAuthoring();
    for (const char* id : {"Models/decor/1498/1498-beach-photo", "Models/decor/1498/1498-beach-photo-1"}) {
        WriteFile(folder / "beach-photo.jpg", Pictures::EncodeJpeg(*Make<Texture>(40, 20)));
        Desktop().files = {folder / "beach-photo.jpg"};
        Make<AddAsset>()->Click();
        ASSERT_TRUE(Tap({"Import image"}));
        ASSERT_TRUE(Eventually([] { return Editor() && HasModel(); }));
        const Ref<Asset> asset = &Form().GetAsset();
        EXPECT_EQ(asset->id, id);
        EXPECT_EQ(asset->caption, "Beach photo");
        EXPECT_EQ(asset->Size(), Vec3(100, 50, 1));
        EXPECT_FALSE(driver.Find("Add colour"));
        ASSERT_TRUE(Tap({"Done"}));
        ASSERT_TRUE(driver.WaitFor([] { return !Editor(); })) << Join(driver.Texts(), "|");
    }
}

TEST_F(AssetEditor, IsNotSeenWithoutDebugMode) {
    Start("first", false);
    OpenRoom();
    AddAsset::BackToCatalog();
    driver.Seconds(1);
    EXPECT_FALSE(driver.Find("Add new item") || driver.Find("My items"));
}

}  // namespace app::test
