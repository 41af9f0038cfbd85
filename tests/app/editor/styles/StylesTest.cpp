/*
 * Puts finishes on cabinets, worktops and sofas through the session's style controllers and checks
 * what the furniture wears afterwards, in the open project, after undo and redo, and in a copy
 * that went through XML. A test opens a plan, adds items with the current styles, lets Choose send
 * a material through a controller's request, and compares the slot's finish ids from Worn with
 * those built by Times. The controllers belong to the session, so opening comes before any use of
 * them. The last test needs no editor and calls the texture helper directly.
 */
#include "app/editor/finishes/ApplyMaterialToAll.h"
#include "app/editor/furnishing/FurnishedEditor.h"
#include "app/editor/styles/ModularFurnitureController.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/storage/ProjectStorage.h"

namespace app {
namespace {

using Helper = FurnitureMaterialHelper;
constexpr char kBase[] = "h90-w61-d61-base-door", kDrawers[] = "h90-w61-d61-base-drawers",
               kHigh[] = "h206-w61-d61-high-doors", kWall[] = "h76-w61-d38-wall-door";

class Styles : public FurnishedEditor {
protected:
    // Dereferences what the session holds, so a project has to be open before the first call.
    static ModularFurnitureController& Kitchen() { return *ModularFurnitureController::OfSession(); }
    // Asked anew on each call, so a check after a change sees what is selected by then and not the
    // item the test once selected.
    static Ref<Furniture> Selected() { return Session().selection->Get().As<Furniture>(); }
    // As the catalog adds it.
    Ref<Furniture> AddInStyle(const std::string& id) {
        const auto variation = FurnitureCatalog::GetFurnitureById(id)->GetVariations().at(0);
        Ref<Furniture> added;
        // The variation goes through the style controller before furniture is made of it, so the
        // new item is born with the styles chosen so far. The adding is an undo step of its own.
        Change([&] {
            added = ProjectHelper::AddFurniture(
                ModularFurnitureController::ProcessCreatedVariationInfo(variation)->CreateFurniture());
        });
        return added;
    }
    // The first material with that caption. A caption that is missing throws here, which names the
    // cause, instead of handing a null finish to the test.
    static Ref<MaterialData> Offered(BaseModularStyleController& style, const std::string& caption) {
        for (const auto& each : style.GetVariationMaterials())
            if (each->caption == caption) return each;
        throw std::logic_error("the catalog lacks " + caption);
    }
    // With forAll false the request is meant for the selection, so the test has to select an item
    // first. The tests pass force when a front is to replace whatever is worn.
    void Choose(BaseModularStyleController& style, const Ref<MaterialData>& material, bool forAll, bool force = false) {
        style.Request([&] { style.SetMaterialData(material); }, forAll, force);
        // The new finish may need assets. Checks wait until none is loading and then three frames
        // more, so that they don't look at a half-finished change.
        driver.WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; });
        driver.Frames(3);
    }
    // What all that has such a slot wears there, sorted.
    static std::string Worn(const std::string& slot, const Level& level = FirstLevel()) {
        std::vector<std::string> worn;
        // Furniture without the slot yields no finish and is left out, so the number of ids also
        // tells how many items have the slot.
        for (const auto& item : ProjectHelper::FindAllFurniture(level))
            if (const auto finish = Helper::GetModuleFurnitureMaterial(*item->Info(), {.forKeys = {slot}}, ""))
                worn.push_back(finish->Id());
        // The order of the furniture in the level must not matter: one grey and two oak fronts
        // give the same text whichever cabinet was added first.
        std::ranges::sort(worn);
        return Join(worn, " ");
    }
    // Compares the end of the id, so "500" finds an item whose id has something before it. The
    // first match is returned, and a missing one throws.
    static Ref<FurnitureVariationInfo> InfoOf(const std::string& id, const Level& level = FirstLevel()) {
        for (const auto& item : ProjectHelper::FindAllFurniture(level))
            if (item->Info()->item->id.ends_with(id)) return item->Info();
        throw std::logic_error("the home lacks " + id);
    }
    // The text that Worn gives when that many items wear the same finish: Times(2, red) is red's
    // id twice with a space between.
    static std::string Times(int count, const Ref<MaterialData>& finish) {
        return Join(std::vector(size_t(count), finish->Id()), " ");
    }
    // Reads the first level of a second project made from the session's data, so a finish that was
    // shown but not written is noticed. The open project stays as it is.
    static std::string WornAfterReopening(const std::string& slot) {
        const auto again = ProjectStorage::OpenProjectFromXml(Session().CreateProjectData()->project, "again");
        return Worn(slot, *again->building->Levels()[0]);
    }
    // One entry for each part, as in "Two-seat sofa=fabric | Legs=legs". Slots that share a part
    // are joined by commas, and an item without parts gives an empty text.
    static std::string Titles(const Furniture& item) {
        std::vector<std::string> parts;
        for (const auto& part : Helper::GetMaterialCategories(item))
            parts.push_back(part.title + "=" + Join(part.forKeys, ","));
        return Join(parts, " | ");
    }

    // Made here and not taken from a style's list: it serves as a finish of one's own.
    const Ref<MaterialData> red = Make<MaterialData>(Color(1, 0, 0));
};

TEST_F(Styles, OneFrontForAllIsOneStepAndNewCabinetsFollow) {
    // Created before the plan is opened, so that it also hears what is logged while opening and
    // adding.
    LogCapture log;
    OpenPlan();
    for (const char* id : {kBase, kHigh, kWall}) AddInStyle(id);
    auto& fronts = Kitchen().baseCabinets;
    const std::string before = Worn("facade");
    const auto oak = Offered(fronts, "Smooth oak"), grey = Offered(fronts, "Bodbyn gray");
    ASSERT_EQ(before, Times(3, grey));

    // One request for two cabinets. The single undo below must take back both, or it wasn't one
    // step.
    Choose(fronts, oak, true, true);
    EXPECT_EQ(Worn("facade"), Times(1, grey) + " " + Times(2, oak)) << "wall cabinets have a style of their own";
    EXPECT_EQ(WornAfterReopening("facade"), Worn("facade"));
    Session().History().Undo();
    EXPECT_EQ(Worn("facade"), before);
    // The oak has to be in force again before the drawers are added, as they are expected to
    // follow it.
    Session().History().Redo();

    EXPECT_EQ(fronts.GetFurnitureMaterial(*AddInStyle(kDrawers))->caption, "Smooth oak");
    EXPECT_FALSE(log.Contains("Unable"));
}

TEST_F(Styles, EachKitchenHasFrontsOfItsOwn) {
    OpenPlan(PlanOfRooms(2));
    auto& fronts = Kitchen().baseCabinets;
    const char* captions[] = {"Smooth oak", "Bodbyn gray"};
    // The second gives the change of room time to take effect before anything is added or asked.
    const auto view = [&](int room) {
        BaseEditorView::Current()->SetViewRoom(&RoomShown(room));
        driver.Seconds(1);
    };
    // The commas keep the order: look at the room, put a cabinet there, choose its front. Room 0
    // gets oak and room 1 gray.
    for (const int room : {0, 1})
        view(room), AddInStyle(kBase), Choose(fronts, Offered(fronts, captions[room]), true, true);
    // Both rooms are visited again after both choices, so a single front shared by the kitchens
    // would show the gray in room 0.
    for (const int room : {0, 1}) {
        view(room);
        EXPECT_EQ(fronts.RequestValue([&] { return fronts.VariationCaption(); }, true), captions[room]);
    }
    // What was chosen there is also meant after a look at all rooms.
    BaseEditorView::Current()->SetViewRoom(BaseEditorView::ViewLevel());
    driver.Seconds(1);
    // Room 1 was the last one looked at before the whole level, so its gray is the answer.
    EXPECT_EQ(fronts.RequestValue([&] { return fronts.VariationCaption(); }, true), captions[1]);
}

TEST_F(Styles, AFrontThatWasTakenBackDoesNotComeWithTheNextCabinet) {
    OpenPlan();
    auto& fronts = Kitchen().baseCabinets;
    const auto oak = Offered(fronts, "Smooth oak"), grey = Offered(fronts, "Bodbyn gray");
    // No cabinet stands here yet, so the choice itself has to be remembered for those to come.
    Choose(fronts, oak, true, true);
    AddInStyle(kBase);
    // Takes back the adding of the cabinet and not the choice made before it.
    Session().History().Undo();
    const auto newFront = [&] { return fronts.RequestValue([&] { return fronts.VariationCaption(); }, true); };
    EXPECT_EQ(newFront(), "Smooth oak") << "chosen for an empty kitchen";
    Session().History().Redo();
    Choose(fronts, oak, true, true);

    // Three ways to change the front: gray for all, gray for the selected cabinet alone, and a
    // colour of one's own for all.
    for (const auto& [forAll, chosen] : {std::pair(true, grey), {false, grey}, {true, red}}) {
        driver.Seconds(1);
        // The cabinet is looked up in the level in each round, because undo and redo have been at
        // work since it was added.
        for (const auto& item : ProjectHelper::FindAllFurniture(FirstLevel()))
            if (!forAll && item->Info()->item->IsBaseCabinet()) Session().selection->Set(item);
        Choose(fronts, chosen, forAll, true);
        Session().History().Undo();
        EXPECT_EQ(newFront(), "Smooth oak");
        Session().History().Redo();
        EXPECT_EQ(newFront(), TextOf(chosen->caption));
        // Leaves oak in force, from which the next round starts.
        Session().History().Undo();
    }
}

TEST_F(Styles, TheSelectedCabinetAloneChangesAndStaysSelected) {
    OpenPlan();
    const auto other = AddInStyle(kBase), cabinet = AddInStyle(kDrawers);
    Session().selection->Set(cabinet);
    // The other cabinet has the same slot, so its white frame below shows that the choice went no
    // further than the selection.
    Choose(Kitchen().frames, Offered(Kitchen().frames, "Black"), false);
    ASSERT_TRUE(Selected());
    EXPECT_EQ(Selected()->Position(), cabinet->Position());
    EXPECT_FALSE(Helper::IsCustom(Selected()->Info())) << "the catalog has it";
    EXPECT_EQ(Kitchen().frames.GetFurnitureMaterial(*Selected())->caption, "Black");
    EXPECT_EQ(Kitchen().frames.GetFurnitureMaterial(*other)->caption, "White");
}

TEST_F(Styles, AFrontOfOnesOwnLastsUntilASeriesIsChosen) {
    OpenPlan();
    AddInStyle(kBase);
    auto& fronts = Kitchen().baseCabinets;
    // Not forced, and yet the drawers added next must come in red too.
    Choose(fronts, red, true);
    AddInStyle(kDrawers);
    EXPECT_EQ(Worn("facade"), Times(2, red));
    // Another slot is changed in between: the red fronts have to survive a new frame colour, also
    // in the reopened copy.
    Choose(Kitchen().frames, Offered(Kitchen().frames, "Black"), true);
    EXPECT_EQ(Worn("karkas"), Times(2, Offered(Kitchen().frames, "Black")));
    EXPECT_EQ(WornAfterReopening("facade"), Times(2, red));
    EXPECT_EQ(WornAfterReopening("karkas"), Worn("karkas"));
    // An item fresh from the catalog must not be red, which it would be if the choice had been
    // written into data that the catalog shares.
    EXPECT_NE(fronts.GetFurnitureMaterial(*New(kBase))->Id(), red->Id()) << "the catalog's own stay as they are";

    // Forced, so it replaces even the front of one's own on both cabinets.
    Choose(fronts, Offered(fronts, "Flipstad blue"), true, true);
    EXPECT_EQ(Worn("facade"), Times(2, Offered(fronts, "Flipstad blue")));
}

// It has kept the name of the catalog's.
TEST_F(Styles, ATintedFrontComesWithTheNextCabinet) {
    OpenPlan();
    AddInStyle(kBase);
    auto& fronts = Kitchen().baseCabinets;
    // Cloned, so that the tint doesn't get into the offered material. The caption stays while the
    // colour differs.
    const auto tinted = Clone(Offered(fronts, "Smooth white"));
    tinted->color = Color(0, 1, 0);
    Choose(fronts, tinted, true);
    // These drawers are made without the style controller and already wear a finish with the
    // tinted one's caption. Whoever compared captions alone would leave them untinted; the check
    // of ids below catches that.
    const auto next = FurnitureCatalog::GetFurnitureById(kDrawers)->GetVariations().at(0);
    EXPECT_EQ(fronts.GetFurnitureMaterial(*next->CreateFurniture())->caption, "Smooth white") << "it has that shape";
    AddInStyle(kDrawers);
    EXPECT_EQ(Worn("facade"), Times(2, tinted));
    EXPECT_EQ(WornAfterReopening("facade"), Times(2, tinted));
    Choose(fronts, Offered(fronts, "Bodbyn gray"), true);
    AddInStyle(kDrawers);
    EXPECT_EQ(Worn("facade"), Times(3, Offered(fronts, "Bodbyn gray")));
}

TEST_F(Styles, WorktopsOutliveNewFrontsAndReopening) {
    OpenPlan();
    AddInStyle(kBase);
    auto& worktops = Kitchen().countertop;
    EXPECT_EQ(Worn("tabletop"), Times(1, Offered(worktops, "Carrara White")));

    // A clone, since its size is changed next and the style's own list must keep its values.
    const auto fine = Clone(worktops.GetVariationMaterials().back());
    fine->width = fine->height = 49.9f;
    Choose(worktops, fine, true);
    // The cabinet's worktop is 100 wide although 49.9 was chosen, and the chosen object keeps its
    // 49.9: the size is adapted on a copy. The ids are still expected to match below.
    EXPECT_EQ(CountertopStyleController::GetCountertopMaterial(*AddInStyle(kDrawers)->Info())->width, 100);
    EXPECT_EQ(fine->width, 49.9f);
    Choose(Kitchen().baseCabinets, Offered(Kitchen().baseCabinets, "Smooth white"), true, true);
    EXPECT_EQ(Worn("tabletop"), Times(2, fine));
    EXPECT_EQ(WornAfterReopening("tabletop"), Times(2, fine));
    EXPECT_NE(CountertopStyleController::GetCountertopMaterial(*New(kBase)->Info())->Id(), fine->Id());
}

TEST_F(Styles, AWorktopWithAPhotoLeavesTheCabinetItsNameAndPrice) {
    OpenPlan();
    // Holds the info from before the choice, to compare caption and price with after the project
    // went through XML.
    const Ref<FurnitureVariationInfo> before = AddInStyle(kBase)->Info();
    const auto photo = Make<MaterialData>("[custom]1.jpg", 100, 100);
    Choose(Kitchen().countertop, photo, true);
    EXPECT_EQ(WornAfterReopening("tabletop"), Times(1, photo));
    const auto again = ProjectStorage::OpenProjectFromXml(Session().CreateProjectData()->project, "again");
    const auto after = InfoOf(kBase, *again->building->Levels()[0]);
    EXPECT_EQ(after->caption, before->caption);
    EXPECT_EQ(after->Price(), before->Price());
}

TEST_F(Styles, AWorktopForAllIsTheKitchenIslandsToo) {
    OpenPlan();
    const Ref<FurnitureVariationInfo> before = AddInStyle("500")->Info();
    AddInStyle(kBase);
    // The two worktops before the choice. One undo must bring back both, the island's and the
    // cabinet's.
    const std::string own = Worn("tabletop");
    const auto black = MaterialCatalog::CreateMaterialById("marble-black");
    Choose(Kitchen().countertop, black, true);
    EXPECT_EQ(Worn("tabletop"), Times(2, black));
    EXPECT_EQ(WornAfterReopening("tabletop"), Times(2, black));
    EXPECT_EQ(InfoOf("500")->caption, before->caption);
    EXPECT_EQ(InfoOf("500")->Price(), before->Price());
    Session().History().Undo();
    EXPECT_EQ(Worn("tabletop"), own);
}

TEST_F(Styles, ToAllIsOnlyWhatTheSelectedCabinetHas) {
    OpenPlan();
    AddInStyle(kBase);
    Choose(Kitchen().countertop, MaterialCatalog::CreateMaterialById("marble-black"), true);
    const std::string before = Worn("tabletop");
    for (const char* id : {kWall, kHigh}) {
        // The added cabinet has no worktop slot and so adds no id to Worn. The text stays equal
        // only if the worktops already there are left alone too.
        Session().selection->Set(AddInStyle(id));
        ApplyMaterialToAllCabinets::ApplyStyleToAll(Kitchen().countertop);
        EXPECT_EQ(Worn("tabletop"), before) << id;
    }
}

TEST_F(Styles, OnlyTheSelectedSofaGetsAFabric) {
    OpenPlan();
    const auto other = AddInStyle("732"), sofa = AddInStyle("732");
    auto& fabric = Kitchen().vallentuna;
    const std::string before = fabric.GetFurnitureMaterial(*other)->Id();
    Session().selection->Set(sofa);
    // For all is asked, and still the other sofa keeps its fabric.
    Choose(fabric, red, true);
    // A sofa of this kind is a layout of parts, and each of them has to carry the fabric.
    for (const auto& part : Selected()->Info()->moduleInfo->GetModuleLayout())
        EXPECT_EQ(fabric.GetVariationMaterial(*part)->Id(), red->Id());
    EXPECT_EQ(fabric.GetFurnitureMaterial(*other)->Id(), before);
}

TEST_F(Styles, PartsAreNamedAndNoSlotIsInTwo) {
    Open3D();
    EXPECT_EQ(Titles(*Add("701")), "Two-seat sofa=fabric | Legs=legs");
    EXPECT_EQ(Titles(*AddInStyle(kBase)),
              "Cabinet frames=karkas,cokol | Base cabinet fronts=facade | Worktop=tabletop | Material=handle");
    EXPECT_EQ(Titles(*Add("1496")), "") << "a cube";
}

TEST_F(Styles, APartThatIsCalledLikeOnesOwnModelIsNotTranslated) {
    OpenPlan();
    const auto sofa = Add("701");
    FurnitureInfo& item = *sofa->Info()->item;
    // A copy, since the tags are replaced below. They and the language are put back at the end so
    // that later tests find them as before.
    const auto tags = item.Tags();
    I18n::SetLanguageCodeUI("de");
    EXPECT_EQ(Titles(*sofa), "2er-Sofa=fabric | Beine=legs");
    // With the "UserAsset" tag the sofa's title is taken as it stands, while the legs, a part's
    // name, are still translated.
    item.SetTags({"Sofa", "UserAsset"});
    EXPECT_EQ(Titles(*sofa), "Two-seat sofa=fabric | Beine=legs");
    item.SetTags(tags);
    I18n::SetLanguageCodeUI("en");
}

TEST_F(Styles, APartOfOneItemIsRepainted) {
    Open3D();
    const auto other = Add("701"), sofa = Add("701");
    const std::string legs = Worn("legs"), fabric = Helper::GetMaterial(other.Get(), nullptr)->Id();
    Session().selection->Set(sofa);
    // The first part is the fabric and the second the legs. The list has to outlive the pointers
    // to its entries that are passed below.
    const auto parts = Helper::GetMaterialCategories(*sofa);
    Helper::SetMaterial(Ref<DomainObject>(sofa), &parts.at(0), red);

    EXPECT_TRUE(Helper::IsCustom(Selected()->Info()));
    // An item painted this way counts as custom and loses its price, unlike the cabinets above
    // whose worktop was exchanged.
    EXPECT_EQ(Selected()->Info()->Price(), 0);
    EXPECT_EQ(Helper::GetMaterial(Selected().Get(), &parts[0])->Id(), red->Id());
    EXPECT_EQ(Helper::GetMaterial(other.Get(), &parts[0])->Id(), fabric);
    EXPECT_EQ(Worn("legs"), legs);
    EXPECT_EQ(WornAfterReopening("fabric"), Worn("fabric"));
    Session().History().Undo();
    EXPECT_EQ(Worn("fabric"), fabric + " " + fabric);
}

TEST(ModelTextures, StayUnderAnotherFinish) {
    const auto wicker = Make<MaterialData>("Models/1/Model/wicker.png", 10, 10);
    wicker->materialName = "mtl_mesh", wicker->modelBumpPath = "Models/1/Model/bump.png";
    const auto red = Make<MaterialData>(Color(1, 0, 0)), photo = Make<MaterialData>("[custom]1.jpg", 10, 10);
    // A bare colour takes over the picture and the relief of the model's finish. The result must
    // be another object, as red itself may not gain a texture.
    const auto painted = Helper::RestoreModelGeometryTextures(red, wicker);
    EXPECT_EQ(painted->texturePath, wicker->texturePath);
    EXPECT_EQ(painted->modelBumpPath, wicker->modelBumpPath);
    EXPECT_FALSE(red->HasTexture());
    // A finish with a picture of its own keeps that picture.
    EXPECT_EQ(Helper::RestoreModelGeometryTextures(photo, wicker)->texturePath, photo->texturePath);
    // Over a plain photo there is nothing to restore, and red itself comes back, not a copy.
    EXPECT_EQ(Helper::RestoreModelGeometryTextures(red, photo), red);

    // What was changed of the model's own finish isn't taken back.
    const auto plain = Clone(wicker);
    plain->materialName.reset();
    EXPECT_EQ(Helper::RestoreModelGeometryTextures(plain, wicker)->materialName, std::nullopt);
}

}  // namespace
}  // namespace app
