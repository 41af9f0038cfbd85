// From the button beside the selection to what is drawn, by the real sheets.
#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/catalog_ui/FurnitureColors.h"
#include "app/editor/finishes/FinishesEditor.h"
#include "app/editor/finishes/StreetViewPopup.h"
#include "app/editor/styles/ModularFurnitureController.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/SpecialVariations.h"

namespace app {
namespace {

// Goes from a click on an item through its sheet to the material that is drawn. Many tests end
// with Reopen, to show that the choice is in the saved project and not just on the screen.
class Choosing : public FinishesEditor {
protected:
    void OpenCategory(const std::string& name) {
        Close();
        FurnitureCatalogController::Instance().AddFurniture(FurnitureCategoriesStorage::GetCategory(name));
        driver.Seconds(1);
        driver.Keep("catalog-" + name);
    }
    // Looks at the first level only, and finds the cabinets anew on each call, so it also works
    // after Reopen.
    static std::vector<Ref<Furniture>> Cabinets() {
        auto all = ProjectHelper::FindAllFurniture(FirstLevel());
        std::erase_if(all, [](const auto& each) { return !each->Info()->item->IsBaseCabinet(); });
        return all;
    }
    static int CabinetsWith(const std::string& texture) {
        return int(
            std::ranges::count_if(Cabinets(), [&](const auto& each) { return bool(Drawn(each.Get(), texture)); }));
    }
    // As it is after saving and opening.
    void Reopen() {
        Close();
        // The project is saved and read back before Kill, because it is taken from the running
        // session. References a test took earlier still point into the old project, so it has to
        // look items up again afterwards.
        const auto project = Project::Open(Session().project->Save());
        Kill(), Start();
        Open3D(project);
        // A material can be checked as drawn once its assets have loaded; the extra frames let the
        // scene take them up.
        driver.WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; });
        driver.Frames(3);
    }
};

TEST_F(Choosing, ARoomIsFinishedSurfaceBySurfaceAndLooksTheSameAfterReopening) {
    // Two rooms, so that the second can show that nothing spread beyond the one being viewed.
    Open3D(PlanOfRooms(2, 1));
    BaseEditorView::Current()->SetViewRoom(&RoomShown());
    driver.Seconds(1);
    Click(&Face(kNorth).Side());
    ASSERT_TRUE(Choose("Colour"));
    Tap("Bricks");
    ASSERT_TRUE(Pick("brick-white"));
    driver.Keep("wall");
    EXPECT_EQ(FacesWith("brick-white"), 1);
    const auto drawn = Drawn(&Face(kNorth).Side(), "brick-white");
    ASSERT_TRUE(drawn);
    // The texture repeats by the material's own width: a width of 50 would give a scale of 2.
    EXPECT_FLOAT_EQ(drawn->TextureScale("_MainTex").x, 100 / Face(kNorth).Side().Material()->width);
    ExpectOneStep();
    Tap("Apply to all");
    // Four are the walls of this room; the walls of the second room must not be counted in.
    EXPECT_EQ(FacesWith("brick-white"), 4);
    ExpectOneStep();
    Close();

    Click(RoomNumber().Floor());
    ASSERT_TRUE(Choose("Colour"));
    Tap("Tile");
    ASSERT_TRUE(Pick("tile-checker"));
    ExpectOneStep();
    Close();

    Click(RoomNumber().Ceiling());
    ASSERT_TRUE(Choose("Colour"));
    Tap("Marble");
    ASSERT_TRUE(Pick("marble-green"));
    ExpectOneStep();
    Close();

    // The plinths have to be switched on before one can be clicked.
    Change([] {
        for (const auto& face : FirstLevel().GetAllWalls()) face->TogglePlinth(true);
    });
    Click(Face(kNorth).Side().Plinth());
    ASSERT_TRUE(Choose("Colour"));
    Tap("Wood");
    ASSERT_TRUE(Pick("floor-walnut"));
    // The north plinth was picked, so the east one must still be plain until "Apply to all".
    EXPECT_FALSE(Drawn(Face(kEast).Side().Plinth().Get(), "floor-walnut"));
    ExpectOneStep();
    Tap("Apply to all");
    ExpectOneStep();

    // The same checks run twice, on the live scene and on the reopened one, with room 1 expected
    // to be untouched both times.
    for (const bool isReopened : {false, true}) {
        SCOPED_TRACE(isReopened);
        if (isReopened) Reopen();
        for (const int room : {0, 1}) {
            EXPECT_EQ(bool(Drawn(&Face(kNorth, room).Side(), "brick-white")), room == 0);
            EXPECT_EQ(bool(Drawn(RoomNumber(room).Floor().Get(), "tile-checker")), room == 0);
            EXPECT_EQ(bool(Drawn(RoomNumber(room).Ceiling().Get(), "marble-green")), room == 0);
            EXPECT_EQ(bool(Drawn(Face(kEast, room).Side().Plinth().Get(), "floor-walnut")), room == 0);
        }
    }
}

TEST_F(Choosing, EachPartOfASofaChangesAloneAndNoOtherSofaDoes) {
    Open3D();
    const auto other = Put(kSofa, Floor(), {2, 1});
    Click(Put(kSofa, Floor(), {2, 3}));
    ASSERT_TRUE(Choose("Colour"));
    driver.Keep("sofa-colours");
    ASSERT_TRUE(Pick("CustomTextures"));
    driver.Keep("sofa-parts");

    const auto parts = FurnitureMaterialHelper::GetMaterialCategories(*Clicked());
    const char* marbles[] = {"marble-green", "marble-black", "marble-beige", "marble-carrara"};
    // With a single part there would be nothing to show about parts changing alone, and each part
    // needs a marble of its own to be told apart.
    ASSERT_GT(parts.size(), 1u);
    ASSERT_LE(parts.size(), std::size(marbles));
    for (size_t i = 0; i < parts.size(); i++) {
        ASSERT_TRUE(Pick(parts[i].title));
        Tap("Tile");
        ASSERT_TRUE(Pick("tile-checker"));
        ExpectOneStep();
        // Two sofas stand on the floor; this takes the one that isn't `other`, whichever place it
        // has in the list.
        Click(Floor().Furniture()[Floor().Furniture()[0] == other.Get() ? 1 : 0]);
        // Paints over the tile just picked with this part's own marble. If a later part's change
        // spilled over, an earlier marble would be missing in the checks below.
        FurnitureMaterialHelper::SetMaterial(Clicked(), &parts[i], MaterialCatalog::CreateMaterialById(marbles[i]));
        Close();
        ASSERT_TRUE(Choose("Colour"));  // one that was repainted begins at its parts
    }
    for (size_t i = 0; i < parts.size(); i++) {
        EXPECT_TRUE(Drawn(Clicked().Get(), marbles[i])) << parts[i].title;
        EXPECT_FALSE(Drawn(other.Get(), marbles[i]));
    }
    // Each part got its marble after the tile, so a trace of the tile would mean that a repaint
    // had missed its part.
    EXPECT_FALSE(Drawn(Clicked().Get(), "tile-checker"));
    EXPECT_AT(Clicked()->Position(), 2, 3);

    Tap("< Colours");
    EXPECT_TRUE(driver.Shows("More colours"));
    EXPECT_FALSE(driver.Find("Add furniture")) << "the editor's buttons came back when the sheet before had gone";
    Close();
    EXPECT_TRUE(driver.Find("Add furniture"));

    Reopen();
    // After reopening `other` is no longer one of these sofas, so they are told apart by place:
    // the painted one was put at 3, the plain one at 1.
    for (const Furniture* sofa : Floor().Furniture())
        for (size_t i = 0; i < parts.size(); i++)
            EXPECT_EQ(bool(Drawn(sofa, marbles[i])), sofa->Position().Y > 2) << parts[i].title;
}

TEST_F(Choosing, AWorktopGoesOnOneCabinetThenOnAll) {
    Open3D();
    Put(kBase, Floor(), {1, 3.5f});
    Click(Put(kBase, Floor(), {2.5f, 3.5f}));
    ASSERT_TRUE(Choose("Colour"));
    driver.Keep("cabinet-fronts");
    // Answers the caption of the front a cabinet has now. The style is fetched on every call
    // instead of being kept from an earlier one.
    const auto fronts = [](const Ref<Furniture>& cabinet) {
        auto& style = ModularFurnitureController::OfSession()->baseCabinets;
        return style.RequestValue([&] { return TextOf(style.GetFurnitureMaterial(*cabinet)->caption); }, true);
    };
    auto& style = ModularFurnitureController::OfSession()->baseCabinets;
    const auto offered = style.RequestValue([&] { return style.GetVariationMaterials(); }, true);
    // Takes the last front on offer, or the first if the cabinet already has the last, so that
    // picking it makes a visible change.
    const std::string wanted = *offered[offered.back()->caption == fronts(Clicked()) ? 0 : offered.size() - 1]->caption;
    // Tiles go by the translated caption, while `wanted` keeps the untranslated one for comparing.
    ASSERT_TRUE(Pick(BaseModularStyleController::TranslateMaterialCaption(wanted)));
    EXPECT_EQ(std::ranges::count(Cabinets(), wanted, fronts), 1);

    Tap("Countertop");
    ASSERT_TRUE(Pick("marble-green"));
    driver.Keep("cabinet-worktop");
    EXPECT_EQ(CabinetsWith("marble-green"), 1);

    // The front and the worktop were picked without a check in between, so the text to compare
    // with is taken anew and just "Apply to all" is measured.
    before = Text();
    Tap("Apply to all");
    EXPECT_EQ(CabinetsWith("marble-green"), 2);
    // Applying to all carries over the front as well as the worktop, though the worktop's tab is
    // the one open.
    EXPECT_EQ(std::ranges::count(Cabinets(), wanted, fronts), 2);
    ExpectOneStep();
    Reopen();
    EXPECT_EQ(CabinetsWith("marble-green"), 2);
}

TEST_F(Choosing, AWindowGetsRevealsAViewAndCurtains) {
    Open3D();
    // The second window shows what stays with one opening and what goes to the whole room; the
    // door shows that "Whole room" leaves doors out.
    const auto second = Put(kWindow, Face(kEast).Side(), {0, 1.5f}).As<Opening>();
    const auto door = Put(kDoor, Face(-kEast).Side(), {0, 1}).As<Opening>();
    const auto window = Put(kWindow, Face(kNorth).Side(), {0, 1.5f}).As<Opening>();
    Click(window);
    ASSERT_TRUE(Choose("Colour"));
    Tap("Reveals");
    driver.Keep("reveals");
    ASSERT_TRUE(Pick("CustomTextures"));
    Tap("Tile");
    ASSERT_TRUE(Pick("tile-checker"));
    // Checked both in the document and in the scene, as either could be right without the other.
    EXPECT_TRUE(Has(window->SlopesMaterial(), "tile-checker"));
    EXPECT_TRUE(Drawn(window.Get(), "tile-checker"));
    EXPECT_FALSE(Drawn(second.Get(), "tile-checker"));
    ExpectOneStep();
    Close();

    Click(window);
    // Taken while no view is chosen, so the same object can be watched as it goes off with the
    // forest and comes back without it.
    const auto daylight = AbstractController::For<AbstractController>(window.Get())->Owner().Find("OpeningView");
    ASSERT_TRUE(daylight && daylight->IsActive());
    ASSERT_TRUE(Choose("Choose a view"));
    ASSERT_TRUE(Pick("137_Forest"));
    driver.Keep("street-view");
    EXPECT_FALSE(daylight->IsActive()) << "it would hide the forest";
    // The view belongs to the wall's side and not to the window, so it is looked up on the face.
    EXPECT_TRUE(Has(Face(kNorth).Side().View(), "Forest"));
    EXPECT_FALSE(Has(Face(kEast).Side().View(), "Forest"));
    ExpectOneStep();
    ASSERT_TRUE(Pick(StreetViewList::NoImageItemId));
    EXPECT_FALSE(Face(kNorth).Side().View());
    EXPECT_TRUE(daylight->IsActive());
    Close();

    Click(window);
    ASSERT_TRUE(Choose("Curtains"));
    ASSERT_TRUE(Pick("223"));
    driver.Keep("curtains");
    ASSERT_TRUE(window->Curtain());
    EXPECT_FALSE(second->Curtain());
    constexpr Vec3 kHalf(1, .5f, 1);
    // A scale that differs from the default, so that losing it when the colour changes, or when
    // the curtains are copied, would show.
    Change([&] { window->Curtain()->SetScale(kHalf); });
    ASSERT_TRUE(Pick("223-2"));
    EXPECT_EQ(window->Curtain()->Scale(), kHalf) << "in another colour";
    ExpectOneStep();
    before = Text();
    Tap("Whole room");
    ASSERT_TRUE(second->Curtain());
    EXPECT_EQ(second->Curtain()->Scale(), kHalf);
    // The other window gets the curtain in its present colour, the one picked last.
    EXPECT_TRUE(second->Curtain()->Info()->Equals(*window->Curtain()->Info()));
    EXPECT_FALSE(door->Curtain());
    ExpectOneStep();

    Reopen();
    // `window` and `second` belong to the project before reopening, so the openings are found
    // again through their walls.
    EXPECT_TRUE(Drawn(Face(kNorth).Side().Openings()[0], "tile-checker"));
    EXPECT_FALSE(Drawn(Face(kEast).Side().Openings()[0], "tile-checker"));
}

TEST_F(Choosing, InThePlanADoorsCurtainsHangInTheViewedRoom) {
    OpenPlan(PlanOfRooms(2, 1));
    Put(kDoor, Face(kEast).Side(), {0, 1});
    for (int room : {0, 1}) {
        BaseEditorView::Current()->SetViewRoom(&RoomShown(room));
        driver.Seconds(1);
        // One door seen from both sides: it is in the east wall of room 0 and in the west wall of
        // room 1.
        const WallSideController& face = Face(room == 0 ? kEast : -kEast, room);
        // Moves the tapped point .1 from the wall towards the viewed room, so that seen from above
        // the tap falls on that room's side of the door.
        driver.TapAt(PixelsOf(face.ProjectTo3D({0, 3}) + face.Normal() * .1f));
        driver.Seconds(1);
        ASSERT_TRUE(Session().selection->Get().As<Opening>());
        ASSERT_TRUE(Choose("Replace"));
        Tap("Curtains");
        ASSERT_TRUE(Pick("221"));
        EXPECT_TRUE(face.Side().Openings()[0]->Curtain()) << "room " << room;
        EXPECT_FALSE(face.Opposite()->Side().Openings()[0]->Curtain()) << "room " << room;
        ExpectOneStep();
        Close();
        // Takes the curtains away again; otherwise the next room would find them on its opposite
        // side and fail.
        Session().History().Undo();
    }
}

// Seen through a doorway.
TEST_F(Choosing, CurtainsOfAnotherRoomsWindowHangWithinTheHouse) {
    Open3D(PlanOfRooms(2, 1));
    const WallSideController& face = Face(kEast, 1);
    // The window is in the far wall of room 1, while the room being viewed is room 0.
    Put(kWindow, Face(kEast, 1).Side(), {0, .8f});
    BaseEditorView::Current()->SetViewRoom(&RoomShown());
    Look({5, 1.5f, 2}, {8, 1.5f, 2});
    driver.TapAt(PixelsOf(face.ProjectTo3D({0, 1.5f})));
    driver.Seconds(1);
    ASSERT_TRUE(Session().selection->Get().As<Opening>());
    ASSERT_TRUE(Choose("Curtains"));
    ASSERT_TRUE(Pick("221"));
    EXPECT_TRUE(face.Side().Openings()[0]->Curtain());
    // The opposite side of this wall faces outdoors, where the curtains must not end up.
    EXPECT_FALSE(face.Opposite()->Side().Openings()[0]->Curtain());
}

TEST_F(Choosing, TheCatalogsFinishesGoOnTheWholeRoom) {
    Open3D(PlanOfRooms(2, 1));
    BaseEditorView::Current()->SetViewRoom(&RoomShown());
    driver.Seconds(1);
    Put(kBase, Floor(), {1, 3.5f}), Put(kBase, Floor(), {2.5f, 3.5f});
    // The floor is selected on purpose: wallpaper has to go on the four walls all the same and
    // leave the floor as it is.
    Click(RoomNumber().Floor());
    OpenCategory("Wallpapers");
    ASSERT_TRUE(Pick("paper-dots"));
    EXPECT_EQ(FacesWith("paper-dots"), 4);
    EXPECT_FALSE(Has(RoomNumber().Floor()->Material(), "paper-dots"));
    Session().History().Undo();
    ASSERT_TRUE(Pick("paper-dots"));
    EXPECT_EQ(FacesWith("paper-dots"), 4) << "what was undone can be chosen again";
    ExpectOneStep();

    // With nothing selected a countertop goes on both cabinets.
    Select(nullptr);
    OpenCategory("Countertop");
    ASSERT_TRUE(Pick("marble-black"));
    EXPECT_EQ(CabinetsWith("marble-black"), 2);
    ExpectOneStep();

    OpenCategory("CabinetFrame");
    OpenCategory("BaseCabinetFront");
    Tap("Traditional");
    const auto& tiles = Canvas::PopupLayer().Owner().Find("Items")->GetBelow<UIGalleryBase>()->Contents();
    ASSERT_FALSE(tiles.empty());
    // Takes a tile that isn't selected yet, so that the tap makes a change which can be counted as
    // a step.
    const auto chosen = *std::ranges::find(tiles, false, &GalleryItem::IsSelected);
    before = Text();
    // Tapped by its place on the screen, since the test doesn't know which front it will be.
    driver.TapAt(chosen->ItemTemplate()->ScreenRect().Center());
    driver.Seconds(1);
    EXPECT_TRUE(chosen->IsSelected());
    // New fronts must leave the worktops chosen before as they were.
    EXPECT_EQ(CabinetsWith("marble-black"), 2);
    ExpectOneStep();

    OpenCategory("Baseboards");
    ASSERT_TRUE(Pick("floor-walnut"));
    // Looks at room 1 although room 0 is viewed: baseboards, unlike wallpaper, reach the other
    // room too.
    EXPECT_TRUE(Has(Face(kEast, 1).Side().Plinth()->Material(), "floor-walnut"));
    ExpectOneStep();
    OpenCategory("FloorRegion");
}

TEST_F(Choosing, APanelIsReplacedByOneOfAnotherFinish) {
    Open3D();
    const auto panel = Make<MaterialRegionVariationInfo>(MaterialCatalog::CreateMaterialById("brick"), "FloorRegion")
                           ->CreateFurniture();
    Change([&] { ProjectHelper::AddFurniture(panel); });
    Click(panel);
    ASSERT_TRUE(Choose("Colour"));
    Tap("Tile");
    // A finish is changed by putting another panel in the old one's place, so the count must stay
    // at one and Clicked() must find the new panel.
    for (const char* tile : {"tile-checker", "terrazzo"}) {
        ASSERT_TRUE(Pick(tile));
        ASSERT_EQ(Floor().Furniture().Count(), 1);
        EXPECT_TRUE(Drawn(Clicked().Get(), tile));
    }
    // Both picks were made in one open sheet and together count as a single step.
    ExpectOneStep();
    Reopen();
    ASSERT_EQ(Floor().Furniture().Count(), 1);
    EXPECT_TRUE(Drawn(Floor().Furniture()[0], "terrazzo"));
}

TEST_F(Choosing, TheSheetKeepsClearOfTheItem) {
    Open3D();
    const auto chair = Put(kChair, Floor(), {2, 3});
    // The camera is at height 1.2. Aimed down at -.4 it shows the chair high on the screen, aimed
    // at 1.3 it shows it low, so the sheet can't pass both rounds by staying where the chair is.
    for (const float height : {-.4f, 1.3f}) {
        Close();
        Look({2, 1.2f, .2f}, {2, height, 3});
        Click(chair);
        FurnitureColors::Show(chair, false);
        driver.Seconds(1);
        const Rect sheet = Rectangle::Of(PopupsManager::GetActivePopup()->Instance())->ScreenRect();
        // Only the middle of the chair has to stay uncovered; the sheet may overlap its edges.
        EXPECT_FALSE(sheet.Contains(PixelsOf(BoxOf(chair).Center()))) << height;
    }
}

}  // namespace
}  // namespace app
