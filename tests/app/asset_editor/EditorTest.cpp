/*
 * Drives the asset editor from upload to placement, mostly through the screen as a user would,
 * with a few tests on the view model alone. A typical test starts the backend and the application,
 * signs in, opens a room and then the dialog, chooses a file and waits until the imported model
 * appears in the form. Imports, saves and resizes finish later, so each such step is followed by a
 * wait before the next one touches the form. The dialog and its view model are fetched anew
 * through Editor() and Form(), which are usable only while the dialog is open.
 */
#include "app/asset_editor/Editing.h"
#include "app/asset_editor/categories/AssetCategorySearchFilter.h"
#include "app/asset_editor/commands/AssetCommands.h"
#include "app/asset_editor/commands/AssetGoTo.h"
#include "app/asset_editor/commands/VariationCommands.h"
#include "app/asset_editor/geometry/PlacementTabList.h"
#include "app/asset_editor/geometry/SizeCommands.h"
#include "app/asset_editor/model/UserAssetStorage.h"
#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/catalog_ui/FurnitureInfoDialog.h"
#include "app/editor/catalog_ui/FurnitureVariationList.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/catalog/EntityStorage.h"
#include "document/core/I18n.h"
#include "document/core/UnitBase.h"

namespace app::test {

using namespace model_files;
using Texts = std::vector<std::string>;

class AssetEditor : public Editing {
protected:
    // The backend must run before Start, which takes its address, and the sign-in needs both. The
    // shorter check period is set on the running processor, so it comes after Start as well.
    void StartAdding() {
        StartBackend();
        Start();
        ASSERT_TRUE(SignInAs(driver, *backend, "Ada"));
        OpenRoom();
        Processor()->checkModelsPeriodInSeconds = 1;
        AddAsset::BackToCatalog();
        driver.Seconds(1);
        driver.Keep("catalog");
        ASSERT_TRUE(Tap({"Add new item"}));
        ASSERT_TRUE(Editor());
    }
    void Choose(const char* button, const std::string& name, const std::string& bytes) {
        WriteFile(folder / name, bytes);
        // The file that the native dialog will hand over is set before the tap that asks for it.
        Desktop().files = {folder / name};
        ASSERT_TRUE(Tap({button}));
    }
    // The menu button is found by the end of its full name, which is then used for the tap. After
    // a failed tap the remaining keys are skipped and that failure is returned.
    testing::AssertionResult FromMenu(std::initializer_list<const char*> keys) {
        std::string menu;
        for (const Button* button : Editor()->Instance()->GetAllBelow<Button>())
            if (button->Owner().Name().ends_with("ShowAssetMenu")) menu = button->Owner().Name();
        auto result = Tap({menu.c_str()});
        for (const char* key : keys)
            if (result) result = Tap({I18n::Translate(key).c_str()});
        return result;
    }
    static AssetEditorDialogViewModel& Form() { return Editor()->ViewModel(); }
    static bool HasModel() { return Form().GetFurnitureController(); }
};

TEST_F(AssetEditor, AModelIsUploadedEditedSavedFoundAndPlaced) {
    ASSERT_NO_FATAL_FAILURE(StartAdding());
    driver.Keep("empty");
    Choose("UploadArea", "table.zip", Zip(ObjTable()));
    ASSERT_TRUE(Eventually(HasModel));
    const Ref<Asset> asset = &Form().GetAsset();
    EXPECT_TRUE(Form().IsDimensionsValid());

    // Its name suggests categories.
    ASSERT_TRUE(Tap({"Title input"}));
    // The caption is trimmed and gets a capital first letter: " coffee table " is kept as "Coffee
    // table".
    driver.Press(Key::A, true), driver.Type(" coffee table "), driver.Press(Key::Return);
    EXPECT_EQ(asset->caption, "Coffee table");
    driver.WaitFor([&] { return driver.Find("Coffee Tables"); });
    driver.Seconds(1);
    driver.Keep("categories");
    // The second tap happens only while no category tag is set, so a category that is already
    // chosen is not tapped again.
    for (int taps = 0; taps < 2 && Form().CategoryTags().empty(); taps++) ASSERT_TRUE(Tap({"Coffee Tables"}));
    EXPECT_FALSE(Form().CategoryTags().empty());

    // A second colour, in which one part is of walnut.
    ASSERT_TRUE(Tap({"Add colour"}));
    driver.Keep("model");
    Make<EditAssetVariation>(&Form())->Click();
    ASSERT_TRUE(Tap({"foot", "Recommended"}));
    driver.Keep("finishes");
    ASSERT_TRUE(Tap({"Walnut", "Done"}));
    Dialog::HideLastPopup();
    // Looks up the finish of the part "foot" in one variation. Variation 0 is the model's own and
    // 1 is the added colour, so walnut may appear only in the latter.
    const auto foot = [&](size_t variation) {
        const FurnitureMaterialCategory part{.forKeys = {"foot"}};
        return FurnitureMaterialHelper::GetMaterial(*asset->variations.at(variation)->info, &part);
    };
    EXPECT_TRUE(foot(1) && foot(1)->HasTexture());
    EXPECT_FALSE(foot(0));  // as the model has it
    EXPECT_TRUE(driver.WaitFor([] { return !ProjectHelper::ReplaceFurnitureInAssetEditor; }));

    ASSERT_TRUE(Tap({"OptionsButton", "#IsFlippableFurniture switch"}));
    for (const auto& [tab, isOnWall] : {std::pair{"By a wall", true}, {"On the floor", false}}) {
        ASSERT_TRUE(Tap({tab}));
        EXPECT_EQ(asset->furnitureInfo->IsWallFurniture(), isOnWall);
    }
    driver.Keep("settings");
    EXPECT_TRUE(asset->furnitureInfo->AllowFlip());
    Dialog::HideLastPopup();

    ASSERT_TRUE(Tap({"PivotButton", "Left", "RotateY"}));
    driver.Keep("pivot");
    ASSERT_TRUE(Tap({"SaveButton"}));
    EXPECT_NEAR(asset->RotatedSize().x, 50, 1);

    // The model follows a declared size on request.
    ASSERT_TRUE(Eventually(HasModel));
    // The declared size is now twice the model's, which makes the dimensions invalid. ApplyToModel
    // scales the model to match, after which there is no differing model size left to offer.
    asset->SetRotatedSize(asset->RotatedSize() * 2.f);
    Form().NotifyChanged();
    ASSERT_TRUE(Eventually(HasModel));
    EXPECT_FALSE(Form().IsDimensionsValid());
    driver.Keep("sizes");
    Make<ApplyToModel>(&Form())->Click();
    ASSERT_TRUE(Eventually([] { return HasModel() && !Form().IsModelDimensionsAvailable(); }));

    ASSERT_TRUE(Tap({"Done"}));
    ASSERT_TRUE(Eventually([] { return !Editor() && !PleaseWaitPopup::IsShown(); }));
    // The catalog lists variations and not assets, so one table in two colours counts as two.
    EXPECT_EQ(MyItems().size(), 2u);
    driver.Seconds(1);
    driver.Keep("my-items");
    const auto listed = driver.Texts();
    // The tile may write the caption in another case, so its exact text is read from the screen
    // and then used for the tap.
    const auto tile =
        std::ranges::find_if(listed, [](const auto& text) { return ContainsIgnoringCase(text, "Coffee table"); });
    ASSERT_NE(tile, listed.end()) << Join(listed, "|");
    ASSERT_TRUE(Tap({tile->c_str()}));
    driver.Keep("sheet");
    EXPECT_TRUE(driver.Shows("Edit"));
    EXPECT_TRUE(driver.WaitFor([&] {
        // Going up two parents from one swatch reaches the container of them all. Images with
        // other names pass the check, and each swatch must have its sprite.
        const auto swatches = driver.Find("Swatch")->Parent()->Parent()->GetAllBelow<Image>();
        return std::ranges::all_of(swatches,
                                   [](Image* each) { return each->Owner().Name() != "Swatch" || each->GetSprite(); });
    })) << "also the model's own picture is shown";
    ASSERT_TRUE(Tap({"AddToRoomButton"}));
    ASSERT_TRUE(driver.WaitFor([] { return Placed().size() == 1; }));
    // The placed item has the size that was applied to the model, in metres here, while the form
    // counts in centimetres.
    EXPECT_NEAR(Placed()[0]->Info()->item->height, .9f, .01f);
}

TEST_F(AssetEditor, AFlatModelHasASoundSize) {
    ASSERT_NO_FATAL_FAILURE(StartAdding());
    // All four points have y = 0, so the model is 2 by 1 with no height. A height of zero must not
    // make the size invalid. The corners run 4 3 2 1 so that the face looks upwards.
    Choose("UploadArea", "rug.obj", "v 0 0 0\nv 2 0 0\nv 2 0 1\nv 0 0 1\nf 4 3 2 1\n");
    ASSERT_TRUE(Eventually(HasModel));
    ASSERT_EQ(Form().GetAsset().height, 0);
    EXPECT_TRUE(Form().IsDimensionsValid());
    EXPECT_FALSE(Form().IsModelDimensionsAvailable());
}

TEST_F(AssetEditor, APlainColourIsSeenInItsSwatch) {
    ASSERT_NO_FATAL_FAILURE(StartAdding());
    // The material has only a diffuse colour and no texture. Pure red gives 1 - 0 = 1 for red less
    // green, well above the .9 asked for, which white or grey could not reach.
    Choose("UploadArea", "box.zip",
           Zip({{"box.obj", "mtllib box.mtl\nusemtl lid\nv 0 0 0\nv 1 0 0\nv 1 1 0\nv 0 1 1\nf 1 2 3 4\n"},
                {"box.mtl", "newmtl lid\nKd 1 0 0\n"}}));
    ASSERT_TRUE(Eventually(HasModel));
    driver.Seconds(1);
    EXPECT_TRUE(std::ranges::any_of(Editor()->Instance()->GetAllBelow<Image>(),
                                    [](const Image* each) { return each->GetColor().r - each->GetColor().g > .9f; }));

    // Also in the sheet of the item.
    const auto swatch = Make<FurnitureVariationListItem>(Form().SelectedInfo());
    swatch->LoadContent();
    ASSERT_TRUE(driver.WaitFor([&] { return bool(swatch->GetTexture()); }));
    EXPECT_GT(swatch->GetTexture()->PixelAt(0, 0).r - swatch->GetTexture()->PixelAt(0, 0).g, .9f);
}

TEST_F(AssetEditor, SomebodyElsesModelIsNotEdited) {
    StartBackend();
    Start();
    ASSERT_TRUE(SignInAs(driver, *backend, "Ada"));
    OpenRoom();
    const auto asset = UserAssetStorage::CreateAsset();
    ASSERT_EQ(Upload(asset, "table.zip", Zip(ObjTable())), "");
    ASSERT_EQ(Settled(*asset), "Ready");
    const auto item = FurnitureCatalog::GetFurnitureById(asset->id);
    // The right to edit depends on who is signed in: the same item is asked about twice, and only
    // the user changes in between.
    EXPECT_TRUE(EditFurnitureVariation::CanEdit(item.Get()));
    ASSERT_TRUE(SignInAs(driver, *backend, "Bob"));
    EXPECT_FALSE(EditFurnitureVariation::CanEdit(item.Get()));
}

TEST_F(AssetEditor, SizesAreTypedAndAModelIsImportedAgainAndDeleted) {
    ASSERT_NO_FATAL_FAILURE(StartAdding());
    Choose("UploadArea", "table.zip", Zip(ObjTable()));
    ASSERT_TRUE(Eventually(HasModel));
    const Ref<Asset> asset = &Form().GetAsset();
    ASSERT_EQ(Settled(*asset), "Ready");
    // A new size may load the model again, so each entry waits until the form has one. An
    // assertion that fails in here leaves only the lambda, and the test goes on.
    const auto type = [&](const char* button, const char* centimetres) {
        ASSERT_TRUE(Tap({button}));
        driver.Type(centimetres), driver.Press(Key::Return);
        driver.Seconds(1);
        ASSERT_TRUE(Eventually(HasModel));
    };
    const auto modelWidth = [] { return Form().GetFurnitureController()->GetInitialSize().x; };
    // Typed numbers are read in the unit in use, so it is fixed before "150" can mean 150 cm. The
    // model's own size is in metres, hence 1.5.
    GuiUtils::SetUsedUnit(UnitsList::GetUnit("cm", 0));
    type("SizeButton", "150");
    EXPECT_NEAR(asset->width, 150, .1f);
    EXPECT_NEAR(modelWidth(), 1.5f, .01f);
    ASSERT_TRUE(Tap({"..."}));
    // This changes the declared size alone: 120 cm is declared while the model stays 1.5 m wide.
    // Setting the model's size to 120 as well makes the two agree again.
    type(I18n::Translate("#CustomizeDisplaySize").c_str(), "120");
    EXPECT_NEAR(modelWidth(), 1.5f, .01f);
    type("ModelSizeButton", "120");
    EXPECT_NEAR(modelWidth(), 1.2f, .01f);
    EXPECT_FALSE(Form().IsModelDimensionsAvailable());

    // Removing a colour closes its sheet and no other. The model's own picture is there also after the pivot's sheet.
    {
        const LogCapture log;
        ASSERT_TRUE(Tap({"PivotButton", "SaveButton", "Add colour"}));
        ASSERT_TRUE(Eventually(HasModel));
        Make<EditAssetVariation>(&Form())->Click();
        ASSERT_TRUE(Tap({"Remove", "Delete"}));
        EXPECT_EQ(asset->variations.size(), 1u);
        EXPECT_FALSE(driver.Find("foot") || log.Contains("Unable to find material"));
    }

    // The id is copied because the reimport gives the same asset object a new one. The list must
    // still end with a single item, so the old entry may not remain beside it.
    const std::string firstId = asset->id;
    ASSERT_TRUE(FromMenu({"Force Reimport", "Confirm"}));
    ASSERT_TRUE(Eventually([] { return !Editor() && !PleaseWaitPopup::IsShown(); })) << Join(driver.Texts(), "|");
    EXPECT_NE(asset->id, firstId);
    ASSERT_EQ(Settled(*asset), "Ready");
    ASSERT_TRUE(driver.WaitFor([] { return MyItems().size() == 1; }));

    AssetEditorDialog::Show("Edit", asset, "", nullptr, nullptr);
    ASSERT_TRUE(Eventually(HasModel));
    // Metres are turned into centimetres for the comparison, about 1.2 * 100 against 120.
    EXPECT_NEAR(modelWidth() * 100, asset->RotatedSize().x, 1) << "the declared size is still the model's";
    ASSERT_TRUE(FromMenu({"#DeleteItem", "#DeleteItem"}));
    ASSERT_TRUE(Eventually([] { return !Editor(); }));
    EXPECT_TRUE(MyItems().empty());
}

TEST_F(AssetEditor, AnAuthorPublishesTidiesAndDeletesAnItem) {
    StartBackend();
    StartAuthoring();
    AddAsset::OnImportModel3D();
    Choose("UploadArea", "table.zip", Zip(ObjTable()));
    ASSERT_TRUE(Eventually(HasModel));
    const Ref<Asset> asset = &Form().GetAsset();
    ASSERT_EQ(Settled(*asset), "Ready");
    const Path xml = asset->Storage().XmlPath(), stray = xml.parent_path() / "Model/old.jpg";
    // An unpublished item is told by the word "Debug" in its file, which is read from disk at each
    // call.
    const auto isDraft = [&] { return Contains(ReadFile(xml).value(), "Debug"); };
    // Publishing, unpublishing and reimporting close the dialog. The asset has to come to rest
    // before the dialog is shown again, and the next menu command needs it open with its model.
    const auto closesAndReopens = [&] {
        ASSERT_TRUE(Eventually([] { return !Editor() && !PleaseWaitPopup::IsShown(); })) << Join(driver.Texts(), "|");
        ASSERT_EQ(Settled(*asset), "Ready");
        AssetEditorDialog::Show("Edit", asset, "", nullptr, nullptr);
        ASSERT_TRUE(Eventually(HasModel));
    };
    ASSERT_TRUE(FromMenu({"#Publish"}));
    ASSERT_NO_FATAL_FAILURE(closesAndReopens());
    EXPECT_FALSE(isDraft());
    EXPECT_TRUE(FurnitureCatalog::GetFurnitureById(asset->id));
    ASSERT_TRUE(FromMenu({"#Unpublish", "#Unpublish"}));
    ASSERT_NO_FATAL_FAILURE(closesAndReopens());
    EXPECT_TRUE(isDraft());
    // The stray file lies beside the model's own files but is not used by the item. The reimport
    // leaves it in place, and only the clean-up may remove it, while the model itself must stay.
    WriteFile(stray, std::string(5000, 'x'));
    ASSERT_TRUE(FromMenu({"Force Reimport", "Confirm"}));
    ASSERT_NO_FATAL_FAILURE(closesAndReopens());

    ASSERT_TRUE(Tap({I18n::Translate("#DeleteUnusedFiles", {"4"}).c_str(), "Delete Unused"}));
    EXPECT_FALSE(FileExists(stray));
    EXPECT_TRUE(FileExists(xml.parent_path() / asset->model));
    ASSERT_TRUE(FromMenu({"#DeleteItem", "#DeleteItem"}));
    // Deleting an authored item takes its whole folder from the disk, not just its entry in the
    // catalog.
    EXPECT_FALSE(Editor() || FolderExists(xml.parent_path()));
}

TEST_F(AssetEditor, EveryCategoryLeadsToAChoiceWithinIt) {
    Start();
    OpenRoom();
    const LogCapture quiet;  // about the kinds that no item has
    const auto all = Make<AssetCategoryList>();
    all->Shown();
    int split = 0;
    for (size_t row = 0; row < all->Items().size(); row++) {
        // A selection can replace the items of the filter, so each row starts with a fresh one.
        // Its rows match those of the list above because both come from an AssetCategoryList.
        const auto filter = Make<AssetCategorySearchFilter>(Make<AssetCategoryList>());
        filter->Shown();
        std::optional<AssetCategory> chosen;
        const auto choice = filter->CategorySelected.Subscribe([&] { chosen = filter->GetSearchResult(); });
        const auto category = filter->Items().at(row).As<CategoryListItem>()->category;
        SCOPED_TRACE(category->name);
        filter->SetSelectedItem(filter->Items()[row]);
        // A category with subdivisions reports no choice at first but shows its parts, of which
        // the last is taken. The count proves at the end that this path was taken at least once.
        if (!chosen && !filter->Items().empty()) split++, filter->SetSelectedItem(filter->Items().back());
        EXPECT_TRUE(chosen && EntityStorage::HasTagsMatch(category->Tags(), chosen->GroupTags()));
        filter->Dispose();
    }
    EXPECT_GT(split, 0);
}

TEST_F(AssetEditor, FailuresEndWithAMessageAndLeaveTheWayOn) {
    ASSERT_NO_FATAL_FAILURE(StartAdding());
    // One byte above the limit is the smallest file that must be refused. It is refused at once,
    // so no waiting is needed before the message.
    Choose("UploadArea", "huge.obj", std::string(size_t(ReplaceAssetModel::kLargestFile) + 1, ' '));
    EXPECT_TRUE(driver.Shows("This file is too large"));
    ASSERT_TRUE(Tap({"OK"}));

    // The extension is accepted but the text holds no geometry, so the failure comes from the
    // import and arrives later as a status.
    Choose("UploadArea", "letter.obj", "Dear Ada");
    ASSERT_TRUE(Eventually([] { return Form().GetAsset().GetStatus() == AssetStatus::BundleError; }));
    driver.Seconds(1);
    driver.Keep("failed");
    EXPECT_TRUE(Contains(Join(driver.Texts(), " "), "The model couldn’t be imported"));
    EXPECT_FALSE(driver.Find("Spinner") || PleaseWaitPopup::IsShown());

    // The same dialog must take another file after the failure, and the old message has to go.
    Choose("ReuploadButton", "sail.gltf", GltfSail());
    ASSERT_TRUE(Eventually(HasModel));
    EXPECT_FALSE(Contains(Join(driver.Texts(), " "), "couldn’t"));

    // With the backend gone the save cannot succeed. The dialog must stay open so that the edits
    // are not lost, and the waiting popup must not stay over it.
    backend.reset();
    Editor()->SaveAndClose();
    ASSERT_TRUE(Eventually(
        [&] { return Contains(Join(driver.Texts(), " "), "Unable to save") && !PleaseWaitPopup::IsShown(); }));
    EXPECT_TRUE(Editor());
}

TEST_F(AssetEditor, OpensForAnItemWithoutAModelAlsoFromTheSheetOfAnother) {
    StartBackend();
    Start();
    ASSERT_TRUE(SignInAs(driver, *backend, "Ada"));
    Settings::SetBool("AppRateDialogShown", true);  // its question would stand over the sheet
    const auto asset = UserAssetStorage::CreateAsset();
    asset->caption = "Later";
    ASSERT_EQ(Save(*asset), "");
    OpenRoom();
    FurnitureCatalogController& catalog = FurnitureCatalogController::Instance();
    catalog.FurnitureDetails(FurnitureCatalog::GetFurnitureById("011")->DefaultVariation());
    driver.Seconds(1);
    ASSERT_TRUE(PopupsManager::GetActivePopup().As<FurnitureInfoDialog>());
    // The asset was saved without a model, so asking for its details leads to the editor instead
    // of a sheet, even though the sheet of another item is already open.
    catalog.ExpandFurnitureDetails(asset->furnitureInfo->DefaultVariation());
    EXPECT_TRUE(driver.WaitFor([] { return bool(Editor()); }));
}

TEST_F(AssetEditor, AsksBeforeItGivesUpWhatWasTyped) {
    Start();
    OpenRoom();
    const auto open = [&] {
        AssetEditorDialog::Show("Edit", UserAssetStorage::CreateAsset(), "", nullptr, nullptr);
        driver.Seconds(1);
    };
    open();
    driver.Press(Key::Escape), driver.Seconds(1);
    EXPECT_FALSE(Editor()) << "nothing was changed";
    open();
    ASSERT_TRUE(driver.Tap("Armchair"));
    driver.Type("Stool");
    driver.Press(Key::Escape), driver.Seconds(1);
    ASSERT_TRUE(Editor() && driver.Find("Leave without saving"));
    // A second Escape dismisses only the question. The editor stays with "Stool" in it, and a tap
    // beside the sheet asks again.
    driver.Press(Key::Escape), driver.Seconds(1);
    ASSERT_TRUE(Editor());
    EXPECT_EQ(Editor()->ViewModel().Caption(), "Stool");
    driver.TapAt({5, 400}), driver.Seconds(1);  // beside the sheet
    ASSERT_TRUE(driver.Tap("Leave without saving"));
    driver.Seconds(1);
    EXPECT_FALSE(Editor());
}

TEST_F(AssetEditor, TheFormKeepsTextsTagsAndPlacementInOrder) {
    Start();
    const auto asset = Make<Asset>();
    asset->id = "temp1", asset->tags = {"UserAsset"};
    const auto form = Make<AssetEditorDialogViewModel>(asset, "unknown");
    const auto placements = Make<PlacementTabList>(form);
    placements->SetPlacement(FurniturePlane::WallsAndFloor);
    EXPECT_EQ(PlacementTabList::GetPlacementFromViewModel(*form), FurniturePlane::WallsAndFloor);
    // A new placement replaces the tag of the one before, so nothing of WallsAndFloor is left
    // beside "Ceiling".
    placements->SetPlacement(FurniturePlane::Ceiling);
    EXPECT_EQ(asset->tags, (Texts{"UserAsset", "Ceiling"}));

    // Spaces and commas both separate tags, and the empty one between two commas is dropped. The
    // typed tags replace earlier typed ones, while "UserAsset" and the placement are kept behind
    // them.
    form->SetTagsString("Sofa Chair,,Armchair");
    EXPECT_EQ(asset->tags, (Texts{"Sofa", "Chair", "Armchair", "UserAsset", "Ceiling"}));
    // A variation title equal to the item's caption adds nothing and is stored as empty. The brand
    // is trimmed, so the search text is "oak table Acme" with its spaces encoded.
    form->SetCaption("oak table"), form->SetBrand(" Acme "), form->SetVariationTitle("oak table");
    EXPECT_EQ(form->SelectedVariation()->caption, "");
    EXPECT_TRUE(Contains(Make<AssetGoTo>(form)->GetGoogleUrl(), "q=Oak%20table%20Acme&"));

    form->SetCollection("first");
    Make<AddAssetVariation>(form)->Click();
    // The collection belongs to the item as a whole: set while the new variation is selected, it
    // also changes the first one.
    form->SetCollection("second");
    EXPECT_EQ(asset->variations[0]->collection, "Second");
    // A text without a number leaves the price as it was, here 1200.5.
    form->SetPriceText("1,200.50"), form->SetPriceText("dear");
    EXPECT_FLOAT_EQ(form->SelectedInfo()->Price(), 1200.5f);
    for (const char* text : {"$120", "120.00 $", "Rs. 120", "$ 1\u00A0 20"}) {
        // Setting 1 first makes a text that is not understood visible, since otherwise the 120 of
        // the round before would pass. The dot of "Rs." is no decimal point, and both kinds of
        // space within the number are skipped.
        form->SetPriceText("1"), form->SetPriceText(text);
        EXPECT_FLOAT_EQ(form->SelectedInfo()->Price(), 120) << text;
    }
    // There are two variations, so the second call meets the last one, which must not be removed.
    form->RemoveSelectedVariation(), form->RemoveSelectedVariation();
    EXPECT_EQ(asset->variations, std::vector{form->SelectedVariation()});
}

TEST_F(AssetEditor, APriceIsSeenWhereItWasTypedAndCanBeCorrected) {
    Start();
    const auto asset = Make<Asset>();
    asset->id = "temp1", asset->tags = {"UserAsset"};
    const auto form = Make<AssetEditorDialogViewModel>(asset, "unknown");
    for (const char* culture : {"de-DE", "fr-FR", "en-US"}) {
        I18n::SetCultureName(culture);
        for (const char* price : {"120", "470"}) {
            form->SetPriceText(price);
            EXPECT_TRUE(Contains(form->PriceText(), price)) << culture << ": " << form->PriceText();
            // The price is typed in the currency of the culture but kept in dollars. The bounds
            // only catch a gross error and leave room for exchange rates: 120 may become anything
            // between 60 and 240.
            const float dollars = form->SelectedInfo()->Price(), typed = *ParseFloat(price);
            EXPECT_TRUE(dollars > typed / 2 && dollars < typed * 2) << culture << ": " << dollars;
        }
    }
}

TEST_F(AssetEditor, AnAuthorMakesAnItemOfAPicture) {
    StartAuthoring();
    // The second round imports a file of the same name, and its id must get "-1" rather than take
    // over the first item.
    for (const char* id : {"Models/decor/1498/1498-beach-photo", "Models/decor/1498/1498-beach-photo-1"}) {
        WriteFile(folder / "beach-photo.jpg", Pictures::EncodeJpeg(*Make<Texture>(40, 20)));
        Desktop().files = {folder / "beach-photo.jpg"};
        Make<AddAsset>()->Click();
        ASSERT_TRUE(Tap({"Import image"}));
        // The dialog is checked first because HasModel reaches through it.
        ASSERT_TRUE(Eventually([] { return Editor() && HasModel(); }));
        const Ref<Asset> asset = &Form().GetAsset();
        EXPECT_EQ(asset->id, id);
        EXPECT_EQ(asset->caption, "Beach photo");
        // The picture of 40 by 20 pixels keeps its ratio of 2 to 1 as 100 by 50, with a depth of
        // 1.
        EXPECT_EQ(asset->Size(), Vec3(100, 50, 1));
        EXPECT_FALSE(driver.Find("Add colour"));
        ASSERT_TRUE(Tap({"Done"}));
        ASSERT_TRUE(driver.WaitFor([] { return !Editor(); })) << Join(driver.Texts(), "|");
    }
}

TEST_F(AssetEditor, IsNotSeenWithoutDebugMode) {
    // The second argument switches debug mode off, and without it the catalog offers neither the
    // button nor the user's own items.
    Start("first", false);
    OpenRoom();
    AddAsset::BackToCatalog();
    driver.Seconds(1);
    EXPECT_FALSE(driver.Find("Add new item") || driver.Find("My items"));
}

}  // namespace app::test
