/*
 * Checks what the properties popup and its size controls do to placed items: which rows they show,
 * which sizes count as usual, and what else moves along. A test places an item, opens the popup or
 * makes a control directly, then drags, types or clicks and compares the item with expected
 * numbers. Many tests also count undo steps, for which they clear the history after the setup, so
 * that only the tested action is left in it. Frames have to pass between a change and a check
 * wherever the shown item or the popup follows the document later.
 */
#include "app/editor/catalog_ui/AddCustomPicture.h"
#include "app/editor/catalog_ui/CatalogEditor.h"
#include "app/editor/catalog_ui/FurnitureInfoPopup.h"
#include "app/editor/catalog_ui/FurniturePropertyLists.h"
#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/dimensions/MarkerCommands.h"
#include "app/editor/furniture_edit/ItemCommands.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/core/ReadingOrder.h"
#include "document/core/TextureUtils.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Slider.h"
#include "engine/resources/Pictures.h"
#include "support/RecordingNative.h"

namespace app {

namespace {

class Properties : public CatalogEditor {
protected:
    Properties() {
        // With this unit a typed 1 means a length of 1 in the document, which the keypad tests
        // rely on.
        GuiUtils::SetUsedUnit(UnitsList::Meters()[0]);
        OpenPlan();
    }
    void Show(const Ref<Furniture>& item) {
        Select(item);
        FurnitureInfoPopup::Create();
        driver.Seconds(1);
    }
    // From its beginning to that share of its way.
    void Slide(size_t index, float share) {
        // Sliders are addressed by their order in the popup: for an item that can be tilted, 0
        // turns it and 1 tilts it.
        const Rect way = Part("FurnitureInfoPopup")->GetAllBelow<Slider>().at(index)->Area().ScreenRect();
        // The drag starts 12 inside the left end, where the handle of an unturned item is, and
        // takes 20 moves. A share of .5 ends in the middle: 180 degrees on the first slider, 45 on
        // the second.
        driver.DragFrom({way.x + 12, way.Center().y}, {way.x + way.width * share, way.Center().y}, 20);
        driver.Frames(3);
    }
    static std::string Tiltable() {
        // The first match is enough. Only items that stand on the floor count, as the tests put
        // the result there.
        for (const auto& item : FurnitureCatalog::GetFurniture({}, false))
            if (item->SupportsTilt() && item->GetFurnitureType() == FurnitureInfo::Floor) return item->id;
        throw std::logic_error("nothing can be tilted");
    }
};

}  // namespace

TEST_F(Properties, EachKindOfItemHasItsOwnRows) {
    struct Case {
        const char* tag;
        std::vector<const char*> shown, hidden;
    };
    // Each tag is tried on the first catalog item that has it. Texts must match a label as a
    // whole, so a changed caption has to be changed here too; a hidden one would otherwise pass
    // unnoticed.
    for (const Case& c : {Case{"Carpet", {"Length", "Width", "Above the floor"}, {"Height", "Area"}},
                          Case{"Window", {"Width", "Height", "Area"}, {"Depth", "From the wall"}},
                          Case{"Painting", {"From the wall"}, {"Depth", "Tilt"}},
                          Case{"CeilingLamp", {"Below the ceiling", "Depth"}, {"Right-hand"}},
                          Case{"CornerSofa", {"Properties: Sofas", "Right-hand"}, {"Tilt"}}}) {
        Show(Add(FurnitureCatalog::GetFurniture({c.tag}, false).at(0)->id));
        std::set<std::string> texts;
        for (const Label* label : Part("FurnitureInfoPopup")->GetAllBelow<Label>(false)) texts.insert(label->Text());
        for (const char* text : c.shown) EXPECT_TRUE(texts.contains(text)) << c.tag << ": " << text;
        for (const char* text : c.hidden) EXPECT_FALSE(texts.contains(text)) << c.tag << ": " << text;
    }
}

TEST_F(Properties, TheSideOfASofaCanBeReadInArabic) {
    I18n::SetLanguageCodeUI("ar");
    Show(Add(FurnitureCatalog::GetFurniture({"CornerSofa"}, false).at(0)->id));
    std::set<std::string> texts;
    // The labels are read while the language is still Arabic, and turned into reading order to be
    // comparable with the literal below.
    for (const Label* label : Part("FurnitureInfoPopup")->GetAllBelow<Label>(false))
        texts.insert(ToReadingOrder(label->Text()));
    // The language is set back before the check, so the tests that follow find English again.
    I18n::SetLanguageCodeUI("en");
    EXPECT_TRUE(texts.contains("الجهة (عكس)")) << Join(std::vector(texts.begin(), texts.end()), ", ");
}

TEST_F(Properties, AnOwnPhotoIsSeenBesideItsName) {
    TemporaryFolder folder;
    const Path file = folder.Get() / "photo.png";
    WriteFile(file, Pictures::EncodePng(*TextureUtils::CreateTexture({0, .5f, 1}, 60, 40)));
    // These files are the answer to the program's request for a file, so no dialog of the system
    // is needed.
    RecordingNative::Use().files = {file};
    AddCustomPicture();
    driver.Seconds(1);
    Show(Session().selection->Get().As<Furniture>());
    EXPECT_TRUE(Part("FurnitureInfoPopup")->Find("Image")->Get<Image>()->GetSprite());
    Native::Use(nullptr);
}

// The catalog's item, of which it is made, has others.
TEST_F(Properties, AnOwnPhotoAndItsCopyKeepTheirProportions) {
    TemporaryFolder folder;
    const Path file = folder.Get() / "photo.png";
    WriteFile(file, Pictures::EncodePng(*TextureUtils::CreateTexture({0, .5f, 1}, 60, 30)));
    RecordingNative::Use().files = {file};
    for (const auto& add : {AddCustomPicture, AddCustomRug}) {
        // A pointer to a function carries no default arguments, so the argument that
        // AddCustomPicture() can go without is given here.
        add(nullptr);
        driver.Seconds(1);
        const auto photo = Session().selection->Get().As<Furniture>();
        ASSERT_TRUE(photo);
        // One factor for all axes: the photo of 60 x 30 stays twice as wide as high. That is why
        // the reset button has to stay hidden below although the size has changed.
        Change([&] { photo->SetScale(photo->Scale() * 1.5f); });
        Select(photo);
        const std::vector<Ref<ChangeDimensionBase>> sizes{
            Make<ChangeDimension>(IChangeLengthController::Length, true, "Size")};
        EXPECT_FALSE(Make<ResetSizeFurniture>(sizes)->Visible());

        Catalog().FurnitureDetails(photo->Info());
        driver.Seconds(1);
        Tap("Add to room");
        driver.Seconds(1);
        const auto copy = Session().selection->Get().As<Furniture>();
        ASSERT_TRUE(copy && copy != photo);
        // The copy is made from the photo's info, and has to bring along the enlarged scale as
        // well as the picture itself.
        EXPECT_EQ(copy->Scale(), photo->Scale());
        EXPECT_EQ(copy->Info()->GetColorMaterial()->texturePath, photo->Info()->GetColorMaterial()->texturePath);
        const Box one = BoxOf(photo), other = BoxOf(copy);
        // More than .5 between the middles shows that the copy wasn't put on top of the first
        // photo.
        EXPECT_GT(glm::distance(one.Center(), other.Center()), .5f);
    }
    Native::Use(nullptr);
}

// They are made for the room or the country.
TEST_F(Properties, ANewCabinetOrPillarHasItsUsualSize) {
    // The usual size may differ with the culture, so both the reset button and the chips are asked
    // under each one. A new item must count as unchanged in both places.
    for (const char* culture : {"de-DE", "en-US"}) {
        I18n::SetCultureName(culture);
        for (const char* tag : {"BaseCabinet", "Pillar"}) {
            const auto item = Add(FurnitureCatalog::GetFurniture({tag}, false).at(0)->id);
            Select(item);
            std::vector<Ref<ChangeDimensionBase>> sizes;
            for (const auto which : {IChangeLengthController::Length, IChangeLengthController::Height})
                sizes.push_back(Make<ChangeDimension>(which, true, "Size"));
            EXPECT_FALSE(Make<ResetSizeFurniture>(sizes)->Visible()) << tag << " in " << culture;
            const auto list = Make<FurnitureSizeList>(item->Info(), item);
            // The first chip is the usual size; other tests choose it to get that size back.
            EXPECT_TRUE(list->Items().at(0).As<FurniturePropertyListItem>()->isChosen) << tag << " in " << culture;
        }
    }
    I18n::SetCultureName("en-US");
}

// Pillars reach the ceiling and stairs the next floor, until somebody gives them another height. A ladder stays.
TEST_F(Properties, PillarsAndStairsAreAsHighAsTheStorey) {
    LevelController& level = *AbstractController::For<LevelController>(&FirstLevel());
    ASSERT_TRUE(level.TypeHeight(2.5f));
    const auto pillar = Add("631"), stairs = Add("621"), spiral = Add("622"), ladder = Add("624"), own = Add("631");
    // The pillar's height is set by hand, so it no longer follows the storey. The spiral is only
    // mirrored, with its height kept, so it still has to follow and stay mirrored.
    Change([&] { own->SetScale({1, .5f, 1}), spiral->SetScale({-1, spiral->Scale().y, 1}); });
    const auto expect = [&](float storey) {
        EXPECT_NEAR(BoxOf(pillar).Size().y, storey, .01f);
        // The stairs are 3 high at scale 1, so a storey of 2.5 gives a scale of .833 and one of
        // 2.8 gives .933.
        EXPECT_NEAR(stairs->Scale().y, storey / 3, .001f);
        EXPECT_NEAR(Shown(stairs).GetLength(IChangeLengthController::Height), storey, .001f) << "without the railing";
        EXPECT_NEAR(spiral->Scale().y, storey / 3, .001f);
        EXPECT_EQ(spiral->Scale().x, -1);
        EXPECT_EQ(ladder->Scale().y, 1);
        EXPECT_EQ(own->Scale().y, .5f);
    };
    expect(2.5f);
    for (const float storey : {2.8f, 2.6f, 3.f}) {
        ASSERT_TRUE(level.TypeHeight(storey));
        driver.Frames(3);
        expect(storey);
    }
    // Takes back only the last height, from 3 to 2.6, and the items have to return with it in the
    // same step.
    Session().History().Undo();
    driver.Frames(3);
    expect(2.6f);
}

TEST_F(Properties, PillarsAndStairsFollowTheirStoreyWhileAnotherOneIsViewed) {
    const auto pillar = Add("631"), stairs = Add("621");
    auto& levels = Session().project->building->Levels();
    // The copy above gets a height of 2.2, unlike the 2.6 typed for the storey below. A size taken
    // from the viewed level instead of the item's own would therefore show.
    Change([&] { levels.Add(Clone(FirstLevel())), levels[1]->SetHeight(2.2f); });
    BaseEditorView::SetViewLevel(*AbstractController::For<LevelController>(levels[1]));
    ASSERT_TRUE(AbstractController::For<LevelController>(levels[0])->TypeHeight(2.6f));
    EXPECT_NEAR(FurnitureDimensions::SizeOf(*pillar).y, 2.6f, .001f);
    EXPECT_NEAR(stairs->Scale().y, 2.6f / 3, .001f);
    EXPECT_NEAR(Shown(pillar).GetOriginalLength(IChangeLengthController::Height), 2.6f, .001f);
}

TEST_F(Properties, WhatStandsOnATableStaysThereWhenThatGetsItsUsualSizeBack) {
    Floor& floor = *RoomNumber().Floor();
    const auto table = Put("761", floor, {2, 2}), lamp = Put("845", floor, {2, 2});
    const float usual = table->Height();
    table->SetScale({1, 1.5f, 1});
    // The lamp is put on top of the stretched table. When the table shrinks from 1.5 to 1, the
    // lamp has to come down by half of the usual height.
    lamp->SetPlaneOffset(usual * 1.5f);
    driver.Frames(3);
    // The setup must not remain as a step: after one Undo nothing may be left, which shows that
    // the table and the lamp changed together.
    Session().History().Clear();
    const auto list = Make<FurnitureSizeList>(table->Info(), table);
    list->SetSelectedItem(list->Items().at(0));
    EXPECT_EQ(table->Scale().y, 1);
    EXPECT_NEAR(lamp->PlaneOffset(), usual, .01f);
    Session().History().Undo();
    EXPECT_EQ(table->Scale().y, 1.5f);
    EXPECT_FALSE(Session().History().CanUndo());
}

TEST_F(Properties, AWindowGetsItsUsualSizeBackAsIfThatWereTyped) {
    const auto window = Put("011", *RoomShown().WallSides()[0], {0, 1}).As<Opening>();
    const auto choose = [&] {
        const auto list = Make<FurnitureSizeList>(window->Info(), window);
        list->SetSelectedItem(list->Items().at(0));
    };
    // Choosing the size that the window already has must not lock it as a typed size would.
    choose();
    EXPECT_FALSE(window->Locked()) << "it had that size";
    window->SetScale({.5f, .7f, 1});
    driver.Frames(3);
    choose();
    EXPECT_NEAR(window->Scale().x, 1, .001f);
    EXPECT_NEAR(window->Scale().y, 1, .001f);
}

TEST_F(Properties, ADoorGetsItsUsualSizeWithoutMovingAWallAndThatCountsAsNotTyped) {
    const Ref<Wall> wall = &Face(kForward).ParentWall()->GetWall();
    const auto
        door =
            Put(FurnitureCatalog::GetFurniture({"Door"}, false).at(0)->id, Face(kForward).Side(), {0, 0}).As<Opening>(),
        niche =
            Put(FurnitureCatalog::GetFurniture({"Niche"}, false).at(0)->id, Face(kRight).Side(), {0, 1}).As<Opening>();
    // Makes the list anew each time, so it describes the opening as it is now.
    const auto choose = [&](const Ref<Opening>& opening) {
        const auto list = Make<FurnitureSizeList>(opening->Info(), opening);
        list->SetSelectedItem(list->Items().at(0));
        driver.Frames(3);
    };
    for (const float width : {1.5f, .7f, 1.2f}) {
        // The width and the distances on both sides are locked as if typed. The usual width has to
        // win over these locks without the wall giving way, so it stays 4 long.
        Change([&] {
            door->SetScale({width, 1, 1}), door->SetLocked(true);
            for (const int side : {-1, 1}) Face(kForward).Fragments().SetLock(*door, side, true);
        });
        // The last width goes back through the reset button, the others through the chips; both
        // ways have to end alike.
        if (width == 1.2f) {
            Select(door);
            Make<ResetSizeFurniture>(std::vector<Ref<ChangeDimensionBase>>{
                                         Make<ChangeDimension>(IChangeLengthController::Length, false, "Width")})
                ->Click();
        } else {
            choose(door);
        }
        EXPECT_NEAR(door->Scale().x, 1, .001f);
        EXPECT_NEAR(wall->Length(), 4, .001f);
        EXPECT_FALSE(door->Locked());
    }
    // Only the distance on the left is locked this time, so the door has to grow to the right and
    // its left edge stays.
    Change([&] { door->SetScale({.7f, 1, 1}), Face(kForward).Fragments().SetLock(*door, -1, true); });
    const float left = WallSideController::HoleOf(*door).left;
    choose(door);
    EXPECT_NEAR(door->Scale().x, 1, .001f);
    EXPECT_NEAR(WallSideController::HoleOf(*door).left, left, .001f) << "this distance was typed";

    // The narrowed door fits between the two windows placed next. Each is 1.48 wide with its
    // middle 1.16 from the door's, so it reaches from .42 to 1.9 and leaves .84 between them.
    // Their widths are locked, and the usual door needs more than that.
    Change([&] { door->SetScale({.7f, .8f, 1}), door->SetPosition({0, 0}); });
    for (const float side : {-1.f, 1.f}) {
        const auto window = Put("011", Face(kForward).Side(), {1.16f * side, 1}).As<Opening>();
        Change([&] { window->SetScale({1.48f / window->Width(), 1, 1}), window->SetLocked(true); });
    }
    // The whole text is compared, so a refused choice may not leave even a part of the change
    // behind.
    const std::string before = Text();
    choose(door);
    EXPECT_TRUE(NotificationBox::IsShown());
    EXPECT_EQ(Text(), before) << "typed widths leave no room, and only the wall could give way";
    // Waits until the message has gone, or the check for the niche would still see this one.
    driver.Seconds(NotificationBox::kSeconds + 1);

    // The wall is made only .1 deep. The niche gets its usual width back, but its depth ends at
    // that of the wall.
    Change([&] { Face(kRight).ParentWall()->GetWall().SetDepth(.1f), niche->SetScale({.5f, .7f, .4f}); });
    choose(niche);
    EXPECT_FALSE(NotificationBox::IsShown());
    EXPECT_NEAR(niche->Scale().x, 1, .001f);
    EXPECT_NEAR(FurnitureDimensions::SizeOf(*niche).z, .1f, .001f);
}

TEST_F(Properties, WhatStandsOnATableGoesAlongWhenItsPlaceIsTyped) {
    Floor& floor = *RoomNumber().Floor();
    const auto table = Put("761", floor, {2, 2});
    const auto lamp = Put("845", floor, {2.2f, 2}, 0, table->Height());
    driver.Frames(3);
    Select(table);
    // Typing a place has to carry along what stands on the table: both rise by .3.
    Make<ChangeDimension>(IChangeLengthController::PlaneOffset, true, "Above the floor")->SetValue(.3f);
    EXPECT_EQ(table->PlaneOffset(), .3f);
    EXPECT_NEAR(lamp->PlaneOffset(), table->Height() + .3f, .01f);

    const Vec3 label = Shown(table).ParentPlain()->ProjectTo3D({.5f, 2});
    // The marker shows a distance of 1, and .6 is typed. The .4 between them moves the table from
    // 2 to 1.6 and the lamp from 2.2 to 1.8.
    Make<ChangeByMarkerFurniturePos>("Length", 1.f, label, Vec2(1, 0))->SetValue(.6f);
    EXPECT_AT(table->Position(), 1.6f, 2);
    EXPECT_AT(lamp->Position(), 1.8f, 2);
}

TEST_F(Properties, ASlideIsOneStepAlsoForWhatStandsOnTheFloor) {
    const auto item = Put(Tiltable(), *RoomNumber().Floor(), {2, 2});
    Session().History().Clear();
    Show(item);
    EXPECT_FALSE(Session().History().CanUndo()) << "opening changes nothing";
    // The drag passes through many angles but may leave one step, so two slides are taken back by
    // exactly two Undos.
    Slide(0, .5f);
    EXPECT_NEAR(item->Rotation(), 180, 10);
    Slide(1, .5f);
    EXPECT_NEAR(item->Tilt(), 45, 5);
    EXPECT_GT(item->PlaneOffset(), 0) << "it rests on its lowest corner";

    // The tilt and the lift that keeps the lowest corner on the floor belong to the same step.
    Session().History().Undo();
    EXPECT_EQ(item->Tilt(), 0);
    EXPECT_EQ(item->PlaneOffset(), 0);
    Session().History().Undo();
    EXPECT_EQ(item->Rotation(), 0);
    EXPECT_FALSE(Session().History().CanUndo());
}

TEST_F(Properties, ATableThatSlidesHalfWayAroundIsBackAtItsWall) {
    // The table starts close to its wall and needs more room while it turns. At half a turn it has
    // to be back near the wall, not where the widest angle pushed it.
    const auto table = Put("761", *RoomNumber().Floor(), {2, .56f});
    Show(table);
    Slide(0, .5f);
    EXPECT_NEAR(table->Rotation(), 180, 10);
    EXPECT_LT(table->Position().Y, .75f);
}

TEST_F(Properties, ALongRugThatSlidesPastASmallOneLeavesItWhereItIs) {
    const auto small = Put("205", *RoomNumber().Floor(), {2.55f, 2}), rug = Put("202", *RoomNumber().Floor(), {2, 2});
    // The long rug becomes a narrow strip, which misses the small one at 0 and 180 degrees but
    // sweeps over it in between.
    Change([&] { small->SetScale({.2f, 1, .2f}), rug->SetScale({.2f, 1, 1}); });
    driver.Frames(3);
    // Done after the frames, so that the small rug starts at this height. The checks below tell
    // the floor from the top of another rug by .004.
    Change([&] { small->SetPlaneOffset(.003f); });  // as rugs lie
    const Point place = small->Position();
    Show(rug);
    Slide(0, .5f);
    EXPECT_NEAR(rug->Rotation(), 180, 10);
    EXPECT_LT(Point::Distance(small->Position(), place), .001f);
    EXPECT_LT(small->PlaneOffset(), .004f) << "it lies on the floor";
    // .285 of the way is about 103 degrees, where the strip still covers the small rug, which now
    // has to lie higher.
    Slide(0, .285f);
    EXPECT_GT(small->PlaneOffset(), .004f) << "it lies on the long one";
}

TEST_F(Properties, APictureSlidesToAndFroAboutItsMiddle) {
    Open3D();
    const auto picture = Put("085", Face(kForward).Side(), {0, .8f});
    const Vec3 middle = BoxOf(picture).Center();
    Show(picture);
    // Goes forth and back, so an error that adds up from one angle to the next would move the
    // middle.
    for (const float share : {.3f, .8f, .5f}) {
        Slide(0, share);
        EXPECT_NEAR(picture->Rotation(), share * 360, 15);
        EXPECT_LT(glm::distance(BoxOf(picture).Center(), middle), .001f) << share;
    }
    // Back at 0 the position has to be the first one almost exactly, within 1e-5, so the turns
    // leave no drift.
    Slide(0, 0);
    EXPECT_EQ(picture->Rotation(), 0);
    EXPECT_LT(glm::distance(Vec2(picture->Position()), {0, .8f}), 1e-5f);
}

TEST_F(Properties, APictureGoesOnTurningWhenItComesToTheNextPieceOfItsWall) {
    Open3D(PlanWithWallInPieces());
    // A pointer rather than a reference, because it is compared later with the piece that then
    // holds the picture.
    WallSideController* piece = &ShortPiece();
    const Point start = piece->ProjectTo2D({3.2f, 1, 3.9f});
    const auto picture = Put("085", piece->Side(), start);
    Session().History().Clear();
    Show(picture);
    Slide(0, .3f);
    EXPECT_NEAR(picture->Rotation(), 100, 10);
    // Turned about its middle, the picture has passed to the neighbouring piece, and the slide had
    // to go on across that change.
    EXPECT_NE(Shown(picture).ParentPlain(), piece);
    const auto left = [] {
        return Part("FurnitureInfoPopup")->Find("Left")->Find("ValueText")->GetBelow<Label>()->Text();
    };
    const std::string before = left();
    // Moved past the popup's own controls, to see that its row follows the document. This is a
    // step of its own: the first Undo takes back only the .1, the second the turn.
    picture->SetPosition({picture->Position().X - .1f, 1});
    driver.Frames(3);
    EXPECT_NE(left(), before);
    Session().History().Undo();
    driver.Frames(3);
    EXPECT_EQ(left(), before);
    Tap("Left");
    EXPECT_TRUE(Part("NumericKeypadPopup")) << "there is room on its left now";
    // Undone while the keypad is open. The picture goes back to its first piece, and the popup and
    // the selection have to survive that.
    Session().History().Undo();
    EXPECT_EQ(picture->Rotation(), 0);
    EXPECT_EQ(Shown(picture).ParentPlain(), piece);
    EXPECT_AT(picture->Position(), start.X, start.Y);
    EXPECT_FALSE(Session().History().CanUndo());
    driver.Seconds(1);
    EXPECT_TRUE(Part("FurnitureInfoPopup"));
    EXPECT_EQ(Session().selection->Get(), picture);
}

TEST_F(Properties, TheSizePickerNamesTheSizesAsTheItemLies) {
    const auto shelf = Add(FurnitureCatalog::GetFurniture({"WallShelf"}, false).at(0)->id);
    for (const bool isTurned : {false, true}) {
        // Both scales start at 1 in each round, so whichever differs afterwards is the one that
        // was typed.
        shelf->SetScale(Vec3(1));
        Select(shelf);
        FurnitureCatalogController::ExpandResizeFurniture(shelf->Info(), isTurned, false);
        driver.Seconds(1);
        Tap("1");  // into the first row, "Width"
        Tap("Apply");
        // The row called "Width" changes the x scale of a shelf that isn't turned and the y scale
        // of a turned one. The other must stay exactly 1.
        EXPECT_EQ(shelf->Scale().x == 1, isTurned);
        EXPECT_EQ(shelf->Scale().y == 1, !isTurned);
    }
}

TEST_F(Properties, AnglesAndLengthsAreTyped) {
    const auto item = Put("741", *RoomNumber().Floor(), {2, 2});
    Session().History().Clear();
    Show(item);
    Tap("Input");
    driver.Press(Key::A, true);
    driver.Type("400");
    driver.Press(Key::Return);
    driver.Frames(3);
    // An angle of 400 is held at 359 and not wrapped around to 40.
    EXPECT_EQ(item->Rotation(), 359);
    Session().History().Undo();
    EXPECT_FALSE(Session().History().CanUndo());

    Tap("Above the floor");
    Tap("1");
    Tap("Apply");
    EXPECT_NEAR(item->PlaneOffset(), 1, 1e-4f);

    // The item goes while its popup is open, and the popup has to close by itself.
    RoomNumber().Floor()->Furniture().Remove(item);
    driver.Seconds(1);
    EXPECT_FALSE(Part("FurnitureInfoPopup"));
}

TEST_F(Properties, ABlockThatIsTiltedBelowAnotherStaysBelowIt) {
    const std::string id = FurnitureCatalog::GetFurniture({"Cube"}, false).at(0)->id;
    const auto block = Put(id, *RoomNumber().Floor(), {2, 2});
    // This block is at the same place but 2 above the floor. The lower one must be lifted only as
    // far as its own corner needs, not onto this one.
    Put(id, *RoomNumber().Floor(), {2, 2}, 0, 2);
    Show(block);
    Slide(1, .5f);
    EXPECT_NEAR(block->Tilt(), 45, 5);
    EXPECT_NEAR(BoxOf(block).min.y, 0, .01f);
}

TEST_F(Properties, TheCurtainsOfAWideWindowGetTheSizeAndTheDistanceThatAreTyped) {
    Open3D();
    const auto window = Put("011", Face(kForward).Side(), {0, 1}).As<Opening>();
    const auto curtains = New("221");
    // The curtains belong to a window 1.5 times as wide as usual, so their usual width has to suit
    // that window; the reset button stays hidden.
    Change([&] { window->SetScale({1.5f, 1, 1}), window->SetCurtain(curtains); });
    Select(curtains);
    const auto width = Make<ChangeDimension>(IChangeLengthController::Length, true, "Width"),
               height = Make<ChangeDimension>(IChangeLengthController::Height, true, "Height");
    const auto reset = Make<ResetSizeFurniture>(std::vector<Ref<ChangeDimensionBase>>{width, height});
    EXPECT_FALSE(reset->Visible());
    const float usual = width->Value();
    const auto chips = Make<FurnitureSizeList>(curtains->Info(), curtains);
    chips->Shown();
    // Height is typed first and the width must not change with it; then the width, which must
    // leave the height alone.
    height->SetValue(2);
    driver.Frames(3);
    EXPECT_NEAR(width->Value(), usual, .001f);
    width->SetValue(1.6f);
    driver.Frames(3);
    EXPECT_NEAR(width->Value(), 1.6f, .001f);
    EXPECT_NEAR(height->Value(), 2, .001f);
    // The chip is read in centimetres, so 1.6 and 2 appear as 160 and 200.
    EXPECT_EQ(chips->Items().at(1)->caption.Text(), "Custom: 160 x 200 cm");
    reset->Click();
    driver.Frames(3);
    EXPECT_NEAR(width->Value(), usual, .001f);

    const float place = BoxOf(curtains).Center().z;
    Make<ChangeDimension>(IChangeLengthController::PlaneOffset, true, "From the wall")->SetValue(.1f);
    driver.Frames(3);
    // This wall faces towards smaller z, so .1 from the wall lowers the middle's z by .1.
    EXPECT_NEAR(BoxOf(curtains).Center().z, place - .1f, .001f);
}

}  // namespace app
