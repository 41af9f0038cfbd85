/*
 * Checks what a furnished plan costs, in the shopping list and in the sheet of decoration costs,
 * against sums worked out by hand. Furnish lays out the same goods for most tests, FromMenu opens
 * a dialog afresh the way a user does, and Value reads the amount as it is written on the screen.
 * Culture and exchange rates are global state that the currency tests change before they open the
 * dialog again. The two views differ in scope: the list leaves out the curtain that RoomCostData
 * counts.
 */
#include "Shops.h"
#include "app/editor/catalog_ui/CustomFurniture.h"
#include "app/editor/styles/FurnitureMaterialHelper.h"
#include "app/home/menu/MainMenuController.h"
#include "app/retail/costs/FurnitureShoppingListDialog.h"
#include "app/retail/costs/RoomCostData.h"
#include "app/ui/popups/Dialog.h"
#include "document/retail/CurrencyController.h"
#include "engine/canvas/InputField.h"

namespace app {

namespace {

// Two rooms. In the first a sofa for 890, three chairs for 130 each, one of them in another colour, and a window with a
// curtain for 95; in the second a bookcase for 280. Each has 3.8 x 3.8 m of floor and
// four walls of 4 x 3 m.
class Costs : public AmongShops {
protected:
    // The chair in the other colour is added last, as tests rely on one Undo taking away exactly
    // that chair and its 130.
    void Furnish() {
        OpenPlan(PlanOfRooms(2));
        for (const char* id : {"701", "781", "781"}) Put(id, *RoomNumber().Floor(), {1, 1});
        Put("868", *RoomNumber(1).Floor(), {1, 1});
        const auto window = FurnitureCatalog::GetFurniture({"Window"}, false)
                                .at(0)
                                ->GetVariations()
                                .at(0)
                                ->CreateFurniture()
                                .As<Opening>();
        window->SetPosition({1, 1});
        window->SetCurtain(New("221"));
        Change([&] { RoomShown().WallSides()[0]->Openings().Add(window); });
        Change([&] { RoomNumber().Floor()->Furniture().Add(Variation("781", 1)->CreateFurniture()); });
    }
    // Closes whatever is open first, so a list that is already showing is built again from the
    // current plan, culture and rates.
    void FromMenu(const char* button) {
        Dialog::HideAllPopups();
        MainMenuController::Show(true, true);
        driver.Seconds(.8f);
        Tap(I18n::Translate(button));
    }
    // Takes the last label below the part, where the amount stands, and turns no-break spaces into
    // plain ones so that expectations can be typed normally.
    static std::string Value(const char* part) {
        return Replaced(Part(part)->GetAllBelow<Label>().back()->Text(), "\u00A0", " ");
    }
    // Finds the two chairs of the same colour by their amount, the one row with 2. It throws once
    // that amount has been changed, so a test that edits it must hold on to the row.
    static SceneObject& RowOfTwo() {
        for (const auto& row : Gallery("Gallery").Contents())
            if (row.As<FurnitureShoppingListItem>()->Amount() == 2) return row->ItemTemplate()->Owner();
        throw std::logic_error("no such row");
    }
    // Taps by position and not by name, because the rows share the names of their parts.
    void TapOn(const SceneObject& part) {
        driver.TapAt(part.Get<Rectangle>()->ScreenRect().Center()), driver.Seconds(.8f);
    }
};

TEST_F(Costs, TheShoppingListAddsUpAndFollowsTicksAmountsAndUndo) {
    Furnish();
    FromMenu("#ShoppingList");
    driver.Keep("shopping-list");
    // Sofa, two equal chairs, the chair in another colour and the bookcase. Their sum is 890 + 2 *
    // 130 + 130 + 280 = 1560, without the 95 for the curtain.
    EXPECT_EQ(Gallery("Gallery").Contents().size(), 4u);
    EXPECT_EQ(Value("TotalPrice"), "$1,560");
    // Kept as a reference, since RowOfTwo would no longer find the row after 5 is typed.
    SceneObject& chairs = RowOfTwo();
    TapOn(*chairs.Find("Tick"));
    // Unticked, the row takes its 2 * 130 out of the sum; a tap on its picture ticks it again.
    EXPECT_EQ(Value("TotalPrice"), "$1,300");
    TapOn(*chairs.Find("Picture"));
    EXPECT_EQ(Value("TotalPrice"), "$1,560");
    // Five chairs make 1300 + 5 * 130 = 1950. A lone minus and a negative number are refused, and
    // the field goes back to 5.
    for (const char* typed : {"5", "-", "-3"}) {
        TapOn(*chairs.Find("Amount"));
        driver.Type(typed), driver.Press(Key::Return);
        EXPECT_EQ(Value("TotalPrice"), "$1,950") << typed;
        EXPECT_EQ(chairs.GetBelow<InputField>()->Text(), "5");
    }
    TapOn(*chairs.Find("buy-button"));
    EXPECT_TRUE(driver.Find("AddToRoomButton"));
    EXPECT_FALSE(driver.Find("TotalPrice"));

    // Undo takes back the last chair and not the typed amount, and the reopened list counts from
    // the plan again: 1560 - 130 = 1430.
    Session().History().Undo();
    FromMenu("#ShoppingList");
    EXPECT_EQ(Value("TotalPrice"), "$1,430");
    Tap("CloseListButton");
    EXPECT_FALSE(driver.Find("TotalPrice"));
}

TEST_F(Costs, WhatOneAlreadyOwnsStaysUntickedAfterALookAtTheDetails) {
    Furnish();
    FromMenu("#ShoppingList");
    TapOn(*RowOfTwo().Find("Tick"));
    TapOn(*RowOfTwo().Find("buy-button"));
    FromMenu("#ShoppingList");
    EXPECT_EQ(Value("TotalPrice"), "$1,300");
    // Built just for its side effects: making a list for another room must not forget what was
    // unticked in this one.
    const FurnitureShoppingList other(RoomShown(1));
    FromMenu("#ShoppingList");
    EXPECT_EQ(Value("TotalPrice"), "$1,300") << "after a look at another room's";
    TapOn(*RowOfTwo().Find("Tick"));
    FromMenu("#ShoppingList");
    EXPECT_EQ(Value("TotalPrice"), "$1,560");
}

// The total is the sum of what is written, though each price is rounded as a shop would.
TEST_F(Costs, TheShoppingListReadsRightInEurosAndYen) {
    Furnish();
    const auto list = [&](const char* culture) {
        I18n::SetCultureName(culture);
        FromMenu("#ShoppingList");
        return Replaced(RowOfTwo().Find("price")->Get<Label>()->Text(), "\u00A0", " ") + " of " + Value("TotalPrice");
    };
    // The sum uses the rounded prices: 699 for the sofa, 3 * 99 for the chairs and 229 for the
    // bookcase make 1225.
    EXPECT_EQ(list("de-DE"), "99 € of 1.225 €");
    EXPECT_EQ(list("ja-JP"), "￥13,499 of ￥162,095");
    CurrencyController::SetCurrencyRateText(R"({"rates":{"USD":1,"JPY":100}})");
    EXPECT_EQ(list("ja-JP"), "￥12,999 of ￥155,995");
    // 5.49 each, which is written as 5.
    CurrencyController::SetCurrencyRateText(R"({"rates":{"USD":1,"EUR":0.043}})");
    EXPECT_EQ(list("de-DE"), "5 € of 62 €");
    // One's own model can have a price in euros.
    const auto own = Make<Entity>();
    own->attributes.Set("PriceDE", "7");
    // Just the row of two gets the new price, so 2 * 7 replaces 2 * 5 and 62 becomes 66; the third
    // chair stays at 5.
    for (const auto& row : Gallery("Gallery").Contents())
        if (const auto item = row.As<FurnitureShoppingListItem>(); item->Amount() == 2) item->variation->Load(own);
    EXPECT_EQ(list("de-DE"), "7 € of 66 €");
}

TEST_F(Costs, WhatIsPaintedInOnesOwnColoursCostsAsMuchAsInTheCatalogs) {
    Furnish();
    Put("h90-w76-d61-base-sink", *RoomNumber().Floor(), {2, 3});
    for (const char* id : {"781", "h90-w76-d61-base-sink"}) {
        // Matches the end of the id, so an id with something in front of it is found too. The last
        // match is the one that gets painted.
        const auto placed = RoomNumber().Floor()->Furniture().FindAll(
            [&](const Furniture& each) { return each.Info()->item->id.ends_with(id); });
        const auto red = Make<MaterialData>(Color(1, 0, 0));
        Change([&] { FurnitureMaterialHelper::SetCustomMaterial(*placed.back()->Info(), red, nullptr, nullptr); });
    }
    Change([&] { RoomNumber().Floor()->Furniture().Add(CustomFurniture::CreateRug("[custom]rug.jpg", 1)); });
    EXPECT_EQ(RoomCostData(&RoomShown()).furnituresPrice, 1375 + 480) << "nobody sells a rug with one's own photo";
    FromMenu("#ShoppingList");
    // The list's usual 1560 and 480 for the sink; the painted chair still counts as 130 and the
    // rug as nothing.
    EXPECT_EQ(Value("TotalPrice"), "$2,040");
    OpenPlan(Project::Open(Session().project->Save()));
    EXPECT_EQ(RoomCostData(&RoomShown()).furnituresPrice, 1375 + 480) << "also once it was stored";
}

TEST_F(Costs, OfSeveralStoreysTheTitlesNameTheOneThatIsCounted) {
    const auto shown = [&](const char* list, const char* costs) {
        FromMenu("#ShoppingList");
        EXPECT_TRUE(driver.Shows(list));
        FromMenu("#StatisticButton");
        Tap(I18n::Translate("#GetRoomDecorationCosts"));
        EXPECT_TRUE(driver.Shows(costs));
    };
    OpenPlan(PlanOfRooms(2));
    BaseEditorView::Current()->SetFloorplanActive();
    // With a single level there is nothing to tell apart, so the list has no suffix and the costs
    // speak of the floor plan.
    shown("Shopping list", "Costs: Floor plan");
    Change([&] { Session().project->building->Levels().Add(Clone(FirstLevel())); });
    // The tags must appear as typed in both titles and not turn the name bold.
    Session().project->building->Levels()[1]->SetLevelName("<b>Attic</b>");
    shown("Shopping list: 1st floor", "Costs: 1st floor");
    LevelController& attic = *Session().building->Levels().All<LevelController>()[1];
    BaseEditorView::SetViewLevel(attic);
    shown("Shopping list: <b>Attic</b>", "Costs: <b>Attic</b>");
    // With one room in view the costs narrow down to it, while the list still names the level.
    BaseEditorView::Current()->SetViewRoom(attic.Rooms().All<AbstractRoomController>()[0]);
    shown("Shopping list: <b>Attic</b>", "Costs: Room");
}

TEST_F(Costs, AnEmptyLevelCostsNothingInEuros) {
    StartIn("de-DE");
    OpenPlan();
    FromMenu("#ShoppingList");
    EXPECT_EQ(Value("TotalPrice"), "0 €");
    EXPECT_TRUE(driver.Find("Empty"));
}

TEST_F(Costs, ThoseOfARoomAndALevelAgreeWithASumMadeByHand) {
    Furnish();
    const RoomCostData room(&RoomShown());
    // The curtain's 95 is included here, which makes 1375; the whole level adds the 280 of the
    // bookcase in the second room.
    EXPECT_EQ(room.furnituresPrice, 890 + 3 * 130 + 95);
    EXPECT_NEAR(room.floorPrice, 3.8 * 3.8 * 62.2, .1);
    EXPECT_NEAR(room.wallsPrice, 4 * 3.8 * 3 * 39, .1);
    const RoomCostData level(AbstractController::For<AbstractRoomController>(&FirstLevel()));
    EXPECT_EQ(level.furnituresPrice, 1375 + 280);
    EXPECT_NEAR(level.wallsPrice, float(FirstLevel().Rooms().Count()) * room.wallsPrice, .1) << "none for the outside";
    // A chair put on the level's own ceiling, and not into a room, is neither found among the
    // level's furniture nor paid for.
    const auto hidden = Put("781", *FirstLevel().Ceiling(), {1, 1});
    EXPECT_EQ(std::ranges::count(ProjectHelper::FindAllFurniture(FirstLevel()), hidden), 0) << "what designs tell of";
    const RoomCostData withHidden(AbstractController::For<AbstractRoomController>(&FirstLevel()));
    EXPECT_EQ(withHidden.furnituresPrice, level.furnituresPrice) << "it waits for its room";
    // The first Undo removes that hidden chair and the second the chair in the other colour, hence
    // 1375 - 130.
    Session().History().Undo();
    Session().History().Undo();
    EXPECT_EQ(RoomCostData(&RoomShown()).furnituresPrice, 1375 - 130);
    EXPECT_EQ(RoomCostData(nullptr).TotalPrice(), 0);
}

TEST_F(Costs, TheSheetReadsRightInDollarsEurosAndYen) {
    OpenPlan();
    Put("701", *RoomNumber().Floor(), {1, 1});
    const auto sheet = [&](const char* culture) {
        I18n::SetCultureName(culture);
        FromMenu("#StatisticButton");
        Tap(I18n::Translate("#GetRoomDecorationCosts"));
        return Value("InfoItem") + " + " + Value("FinishItem") + " = " + Value("TotalItem");
    };
    // The finishes are 3.8 * 3.8 * 62.2 for the floor and 4 * 3.8 * 3 * 39 for the walls, 898.2 +
    // 1778.4 = 2676.6, written as 2,677.
    EXPECT_EQ(sheet("en-US"), "$890 + $2,677 = $3,567");
    driver.Keep("costs");
    EXPECT_EQ(sheet("de-DE"), "699 € + 2.199 € = 2.898 €");
    EXPECT_EQ(sheet("ja-JP"), "￥92,499 + ￥278,199 = ￥370,698");
    // Rates count relative to the dollar's, so 890 * 1 / 2 = 445, which a shop would write as 399.
    CurrencyController::SetCurrencyRateText(R"({"rates":{"USD":2,"EUR":1}})");
    EXPECT_EQ(sheet("de-DE"), "399 € + 1.299 € = 1.698 €");
    for (int i = 0; i < 2; i++) Put("701", *RoomNumber().Floor(), {1, 1});
    // The price is rounded before it is multiplied: 3 * 399 = 1197.
    EXPECT_EQ(sheet("de-DE"), "1.197 € + 1.299 € = 2.496 €") << "three times 399, as in the shopping list";
}

}  // namespace

}  // namespace app
