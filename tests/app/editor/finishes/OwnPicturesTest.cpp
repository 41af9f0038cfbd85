/*
 * Tries out a person's own picture as a finish for walls, murals, window views, framed pictures
 * and rugs, from the picker's answer to the saved project and the drawn texture. A case usually
 * offers bytes as the picker's answer, then chooses the custom tile of a material list and lets
 * the driver run for a second so that the answer can arrive. Results are read from the material in
 * the project, from what is drawn, or from the undo history. The recording Native is global, so an
 * offer has to be made before the choice that asks for it.
 */
#include <filesystem>

#include "app/editor/catalog_ui/AddCustomPicture.h"
#include "app/editor/catalog_ui/AddOrReplaceFurnitureList.h"
#include "app/editor/catalog_ui/FurnitureColors.h"
#include "app/editor/finishes/FinishesEditor.h"
#include "app/editor/finishes/FurnitureMaterialLists.h"
#include "app/editor/finishes/StreetViewPopup.h"
#include "app/editor/finishes/SurfaceMaterialLists.h"
#include "app/editor/furniture_edit/WallInfoPopup.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/core/TextureUtils.h"
#include "engine/canvas/Slider.h"
#include "engine/resources/Pictures.h"
#include "support/RecordingNative.h"

namespace app {
namespace {

class OwnPictures : public FinishesEditor {
protected:
    // Native is global: left in place, the recording one would go on answering in the tests that
    // follow.
    ~OwnPictures() override { Native::Use(nullptr); }

    // Makes the file the picker's only answer. The name stays holiday.png even where the bytes are
    // no PNG, so a case can offer anything.
    void Offer(const std::string& bytes) {
        WriteFile(file, bytes);
        RecordingNative::Use().files = {file};
    }
    static std::string Photo(int width, int height) {
        return Pictures::EncodePng(*TextureUtils::CreateTexture({0, .5f, 1}, width, height));
    }
    // Selecting the custom tile is what asks for the photo; the second after it lets the answer
    // reach the wall. A `chip` narrows the list first and must be the id of an existing filter
    // item, as the result of find is used at once.
    Ref<MaterialList> ChooseForWall(const std::string& chip = "") {
        Click(&Face(kNorth).Side());
        const auto list = Make<ReplaceWallMaterial>(false);
        if (!chip.empty())
            list->filter->SetSelectedItem(*std::ranges::find(list->filter->Items(), chip, &GalleryItem::id));
        list->SetSelectedItem(TileOf(list, MaterialList::CUSTOM_IMAGE_ITEM_ID));
        driver.Seconds(1);
        return list;
    }

    const Path file = folder.Get() / "holiday.png";
};

TEST_F(OwnPictures, APhotoOutlivesItsFileAndTheTemporaryCache) {
    Open3D();
    Offer(Photo(1200, 600));
    const auto list = ChooseForWall();
    const auto finish = Face(kNorth).Side().Material();
    EXPECT_TRUE(TextOf(finish->texturePath).ends_with(".jpg")) << "nothing of it is transparent";
    // The width becomes 100 and the height follows from the photo's shape: 100 * 600 / 1200 = 50.
    EXPECT_EQ(Vec2(finish->width, finish->height), Vec2(100, 50));
    EXPECT_TRUE(driver.Shows("Pattern size"));
    // The custom tile asks a question and is no finish itself, so it does not stay selected.
    EXPECT_FALSE(list->SelectedItem());
    ExpectOneStep();

    // With the photo and the cache deleted before the restart, the picture can come only from what
    // was saved in the project.
    const auto project = Project::Open(Session().project->Save());
    Close();
    Kill();
    std::filesystem::remove(file);
    std::filesystem::remove_all(folder.Get() / "cache");
    Start();
    Open3D(project);
    const auto drawn = Drawn(&Face(kNorth).Side(), "[custom]");
    ASSERT_TRUE(drawn);
    // The longer side is brought down to 1024 and the shape is kept: 600 * 1024 / 1200 = 512.
    EXPECT_EQ(Vec2(drawn->MainTexture()->Width(), drawn->MainTexture()->Height()), Vec2(1024, 512));
}

TEST_F(OwnPictures, WhatIsSeeThroughInAPhotoIsWhiteOnAWall) {
    Open3D();
    const auto photo = Make<Texture>(40, 20);  // black, and half or wholly see-through
    // The left half gets alpha .5, the right half alpha 0. Laid on white, black gives 0 * .5 + 1 *
    // .5 = .5 on the left and 1 on the right, which the pixels at x = 10 and x = 30 must show.
    for (int i = 0; i < 40 * 20; i++) photo->SetPixel(i % 40, i / 40, {0, 0, 0, i % 40 < 20 ? .5f : 0});
    Offer(Pictures::EncodePng(*photo));
    ChooseForWall();
    const auto drawn = Drawn(&Face(kNorth).Side(), "[custom]");
    ASSERT_TRUE(drawn);
    EXPECT_NEAR(drawn->MainTexture()->PixelAt(10, 10).r, .5f, .02f);
    EXPECT_NEAR(drawn->MainTexture()->PixelAt(30, 10).r, 1, .02f);
}

// The system's picker is a window of its own.
TEST_F(OwnPictures, APhotoThatIsPickedAfterItsProjectWasLeftDoesNotComeIntoTheNextOne) {
    OpenPlan();
    Offer(Photo(40, 20));
    auto& native = static_cast<RecordingNative&>(Native::Get());
    // The answer is held back until pick(), which leaves time to change the project between
    // question and answer.
    native.takesTime = true;
    AddCustomPicture();
    OpenPlan();
    native.pick();
    driver.Seconds(1);
    EXPECT_FALSE(Session().History().CanUndo());
    // Without a change of project the same steps do give an undo step, so the check above cannot
    // pass merely because the picker brings nothing.
    AddCustomPicture();
    native.pick();
    driver.Seconds(1);
    EXPECT_TRUE(Session().History().CanUndo());
}

TEST_F(OwnPictures, TwoQuickPressesAskForOnePhoto) {
    Open3D();
    auto& native = RecordingNative::Use();
    native.takesTime = true;
    Click(&Face(kNorth).Side());
    WallInfoPopup::Create();
    driver.Seconds(1);
    Tap("Color");
    // Drops what was recorded while the sheet opened, so that only the two taps count. The first
    // question is still unanswered at the second tap, because takesTime holds its answer back.
    native.calls.clear();
    for (int i = 0; i < 2; i++) EXPECT_TRUE(driver.Tap(I18n::Translate("Choose a photo")));
    driver.Seconds(1);
    EXPECT_EQ(native.calls.size(), 1);
}

TEST_F(OwnPictures, TheWallsSheetWaitsForTheChoiceAndThenOffersItsTurnAndSize) {
    Open3D();
    Offer(Photo(40, 20));
    Click(&Face(kNorth).Side());
    WallInfoPopup::Create();
    driver.Seconds(1);
    // Held by reference, because the sheet is hidden while the finishes are open and is then not
    // the popup to ask the manager for.
    const Ref<SceneObject> sheet = PopupsManager::GetActivePopup()->Instance();
    // Looked up at each use, so the checks see the slider that the sheet has at that moment.
    const auto slider = [&] { return sheet->GetBelow<Slider>(); };
    EXPECT_FALSE(slider()->IsActive() || driver.Shows(I18n::Translate("#TextureScaleBtn")));

    Tap("Color");
    EXPECT_FALSE(sheet->IsActive()) << "it would hide the wall";
    Tap("Choose a photo");
    for (int i = 0; i < 2; i++) driver.Press(Key::Escape), driver.Seconds(1);  // its size, the finishes
    ASSERT_TRUE(sheet && sheet->IsActive());
    EXPECT_TRUE(slider()->IsActive() && driver.Shows(I18n::Translate("#TextureScaleBtn")));

    before = Text();
    const Rect track = Rectangle::Of(&slider()->Owner())->ScreenRect();
    // From the left end to the middle is half of a full turn, so about 180 degrees; the margin of
    // 30 allows for where the track is grabbed. The whole drag has to be one step.
    driver.DragFrom({track.x + 4, track.Center().y}, track.Center());
    driver.Frames(3);
    EXPECT_NEAR(Face(kNorth).Side().Material()->rotation, 180, 30);
    ExpectOneStep();
    Session().History().Undo();
    EXPECT_EQ(slider()->Value(), 0);

    before = Text();
    Tap("Input");
    // Selects the old number, so that the digits replace it instead of joining it.
    driver.Press(Key::A, true);
    for (const char* digit : {"1", "3", "5"}) driver.Type(digit), driver.Frames(3);
    driver.Press(Key::Return);
    driver.Frames(3);
    EXPECT_EQ(Face(kNorth).Side().Material()->rotation, 135);
    ExpectOneStep();

    // What one taps next is a step of its own.
    Tap("Input");
    driver.Press(Key::A, true);
    for (const char* digit : {"9", "0"}) driver.Type(digit), driver.Frames(3);
    // There is no Return this time: the angle is on the wall while it is typed. `before` is read
    // after that, so the step counted next is the plinths' alone and undoing it must leave the 90
    // degrees.
    EXPECT_EQ(Face(kNorth).Side().Material()->rotation, 90);
    before = Text();
    Tap(I18n::Translate("#AddPlinths"));
    driver.Frames(3);
    ExpectOneStep();
    Session().History().Undo();
    EXPECT_EQ(Face(kNorth).Side().Material()->rotation, 90);
}

TEST_F(OwnPictures, AMuralCoversTheWallOnce) {
    Open3D();
    Offer(Photo(40, 20));
    ChooseForWall("PhotoWallpaper");
    EXPECT_TRUE(Face(kNorth).Side().Material()->noTiling);
    EXPECT_FALSE(driver.Shows("Pattern size"));

    // So it does at a wall's free end, and the view behind a window fills that.
    const auto screen = ProjectHelper::CreateWall({1, 2}, {2, 2}, 3, .2f, nullptr, false, false);
    Change([&] { FirstLevel().Walls().Add(screen); });
    const auto murals = Make<ReplaceWallMaterial>(false, screen->Right());
    for (const auto& mural : {Face(kNorth).Side().Material(), TileOf(murals, "Green_garden")->GetMaterialData()}) {
        // A clone, so that the free end and the north wall do not share one material object.
        Change([&] { screen->Right()->SetMaterial(Clone(mural)); });
        const auto* end = AbstractController::For<WallSideController>(screen->Right().Get());
        // Coordinates from 0 to 1 show the picture at most once; beyond them it would begin to
        // repeat. The .001 is for rounding.
        for (const Vec2 uv : end->FrontSide()->Get<MeshRenderer>()->SharedMesh()->uvs)
            EXPECT_TRUE(uv.x > -.001f && uv.x < 1.001f && uv.y > -.001f && uv.y < 1.001f) << TextOf(mural->caption);
    }
    Click(Put("011", Face(kNorth).Side(), {0, .8f}));
    const auto views = Make<StreetViewList>();
    views->SetSelectedItem(TileOf(views, MaterialList::CUSTOM_IMAGE_ITEM_ID));
    driver.Seconds(1);
    EXPECT_TRUE(Has(Face(kNorth).Side().View(), "[custom]"));
    EXPECT_FALSE(driver.Shows("Pattern size"));
}

TEST_F(OwnPictures, APhotoFillsItsFrameOnceAndUndistorted) {
    Open3D();
    Click(Put("084", Face(kNorth).Side(), {0, 1.4f}));
    for (const auto& [width, height] : {std::pair(60, 40), {40, 60}}) {
        Offer(Photo(width, height));
        const auto print = FurnitureMaterialHelper::GetMaterialCategories(*Clicked()).at(0);
        const auto list = Make<ReplaceFurnitureMaterial>(nullptr, print, false);
        list->SetSelectedItem(TileOf(list, MaterialList::CUSTOM_IMAGE_ITEM_ID));
        driver.Seconds(1);
        EXPECT_FALSE(driver.Shows("Pattern size"));
        for (const float wider : {1.f, 2.f}) {
            Change([&] { Clicked()->SetScale({wider, 1, 1}); });
            const auto drawn = Drawn(Clicked().Get(), "[custom]");
            ASSERT_TRUE(drawn);
            // The texture scale is the share of the photo that is shown along each axis. With the
            // larger share at 1, the photo neither repeats nor loses more than its shape demands.
            const Vec2 share = drawn->TextureScale("_MainTex");
            EXPECT_NEAR(std::max(share.x, share.y), 1, 1e-3f);
            // The part shown must have the shape of the print, 82 : 52 times the stretch. At scale
            // 1 that is 1.577, so a 60 x 40 photo shows its full width and 1.5 / 1.577 = .951 of
            // its height.
            EXPECT_NEAR(share.x * float(width) / (share.y * float(height)), wider * 82 / 52, .01f) << width;
        }
    }
}

TEST_F(OwnPictures, TheSheetOfARugOrPictureMarksNoColourBesideAPhoto) {
    Open3D();
    // Joins the ids of all selected tiles, so that a mark too many is noticed as well as a missing
    // one.
    const auto marked = [] {
        std::vector<std::string> ids;
        for (const auto& tile : Canvas::PopupLayer().Owner().GetBelow<UIGalleryBase>()->Contents())
            if (tile->IsSelected()) ids.push_back(tile->id);
        return Join(ids, ", ");
    };
    for (const auto& item : {Put("201", Floor(), {2, 2}), Put("082-200x140", Face(kNorth).Side(), {0, 1.4f})}) {
        Click(item);
        FurnitureColors::Show(item, true);
        driver.Seconds(1);
        const std::string first = marked();
        EXPECT_TRUE(first.starts_with(item->Info()->item->id)) << first;
        Offer(Photo(60, 40));
        ASSERT_TRUE(Pick("CUSTOM_"));
        ASSERT_TRUE(Drawn(Clicked().Get(), "[custom]"));
        EXPECT_EQ(marked(), "");
        ASSERT_TRUE(Pick(first));
        EXPECT_EQ(marked(), first);
        EXPECT_FALSE(Drawn(Clicked().Get(), "[custom]"));
        Close();
    }
}

TEST_F(OwnPictures, APatternOnAPicturesFrameKeepsItsSize) {
    Open3D();
    Click(Put("084", Face(kNorth).Side(), {0, 1.4f}));
    Offer(Photo(60, 40));
    // Category 0 is the print and 1 the frame, where a photo is tiled as on a wall.
    const auto frame = FurnitureMaterialHelper::GetMaterialCategories(*Clicked()).at(1);
    const auto list = Make<ReplaceFurnitureMaterial>(nullptr, frame, false);
    list->SetSelectedItem(TileOf(list, MaterialList::CUSTOM_IMAGE_ITEM_ID));
    driver.Seconds(1);
    EXPECT_TRUE(driver.Shows("Pattern size"));
    const auto drawn = Drawn(Clicked().Get(), "[custom]");
    ASSERT_TRUE(drawn);
    // At a width of 100 a 60 x 40 photo is 66.7 high, so over a length of 100 it fits once across
    // and 1.5 times upwards.
    EXPECT_LT(glm::distance(drawn->TextureScale("_MainTex"), Vec2(1, 1.5f)), .001f);
}

TEST_F(OwnPictures, WhatIsNoUsablePictureGetsAMessageAndChangesNothing) {
    Open3D();
    const std::string huge = Photo(Pictures::kLargestSide + 1, 1);
    // Nothing at all, text, a PNG cut short, and one pixel too many. A PNG's signature and header
    // take 33 bytes, so the 60 bytes still state a size of 200 x 200 but lack most of the pixels.
    for (const auto& [bytes, message] : {std::pair(std::string(), "#PictureUnreadable"),
                                         {"no picture", "#PictureUnreadable"},
                                         {Photo(200, 200).substr(0, 60), "#PictureUnreadable"},
                                         {huge, "#PictureTooLarge"}}) {
        SCOPED_TRACE(bytes.size());
        Offer(bytes);
        ChooseForWall();
        EXPECT_TRUE(driver.Shows(I18n::Translate(message)));
        EXPECT_TRUE(Text() == before);
        // Gives the message time to go, or the next round could pass on the one before.
        driver.Seconds(5);
    }
    RecordingNative::Use();  // cancelled
    ChooseForWall();
    EXPECT_TRUE(Text() == before);
    EXPECT_FALSE(driver.Shows(I18n::Translate("#PictureUnreadable")));
}

TEST_F(OwnPictures, TheCatalogMakesARugOfOne) {
    Open3D();
    Offer(Photo(40, 20));
    const auto rugs =
        Make<AddOrReplaceFurnitureList>(Make<SearchInfo>(*FurnitureCategoriesStorage::GetCategory("Rugs")));
    // The list is made without a popup around it, so the test itself has to tell it that it is
    // shown.
    rugs->Shown();
    driver.Seconds(1);
    rugs->SetSelectedItem(rugs->Items().at(0));
    driver.WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; });
    driver.Frames(3);
    ASSERT_TRUE(Clicked());
    EXPECT_TRUE(Drawn(Clicked().Get(), "[custom]"));
}

}  // namespace
}  // namespace app
