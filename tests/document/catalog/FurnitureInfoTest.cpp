/*
 * Checks what a FurnitureInfo derives from its entity: sizes, paths, age, kind, variations and the
 * symbol on the plan. Small helpers parse an XML item and wrap the resulting entity, while tests
 * of the catalog lookup go through FurnitureCatalog. What a tag means is set in Config.xml, and
 * the symbols come from a plan file, so tests that depend on either keep a TestCatalog in scope.
 * The test of the item's age also replaces the shared clock and has to restore it.
 */
#include "document/catalog/FurnitureInfo.h"

#include <gtest/gtest.h>

#include "TestCatalog.h"
#include "document/catalog/CatalogServices.h"
#include "document/catalog/EntityReader.h"
#include "document/catalog/Wire2DFurnitureHelper.h"
#include "engine/base/Log.h"

using namespace document;

namespace {

using Texts = std::vector<std::string>;

// Parent folder and id are fixed, so each item made here has the id Models/sofas/021/021, whatever
// its XML says.
Ref<FurnitureInfo> Item(const std::string& xml) {
    pugi::xml_document document;
    document.load_string(xml.c_str());
    return Make<FurnitureInfo>(
        EntityReader::Read(document.document_element(), {}, {.parentPath = "Models/sofas/021", .id = "021"}));
}

// The tags are pasted into a single-quoted attribute, so they must not contain a single quote, an
// ampersand or an opening angle bracket.
Ref<FurnitureInfo> Tagged(const std::string& tags) {
    return Item("<Item Width='1' Height='1' Depth='1' Tags='" + tags + "'/>");
}

// CeilingLamp is listed both for ceilings and for table tops, so one tag can give an item two
// roles.
const char* const kConfig =
    "<Config WallFurniture='Shelf,Mirror' CeilingFurniture='CeilingLamp' OpeningFurniture='Door,Window'"
    " InteriorWallFurniture='InteriorWall' ModuleFurniture='Facade' TableTopFurniture='Vase,CeilingLamp'"
    " RotatableWallFurniture='Mirror'/>";

TEST(FurnitureInfo, ReadsItsEntity) {
    const auto item =
        Item(R"(<Item Tags="Sofa,CollectionOak,BrandAcme,Grey" Model="Model/021.glb" Width="250" Height="80"
        Depth="0.5" Added="2024-01-31" GroundSize="120,60" Animator="Open"><Description><Care>Wash</Care></Description>
        <Position x="10"/></Item>)");
    EXPECT_EQ(item->id, "Models/sofas/021/021");
    // The model file is resolved against the item's folder, which is why the id's last part
    // doesn't appear before Model.
    EXPECT_EQ(item->path, "Assets/Resources/Models/sofas/021/Model/021.glb");
    // Sizes are divided by 100 like positions: 250 becomes 2.5 and 0.5 becomes .005.
    EXPECT_TRUE(AlmostEqual(item->Size(), Vec3(2.5f, .8f, .005f)));
    EXPECT_TRUE(AlmostEqual(*item->groundSize, Vec2(1.2f, .6f)));
    EXPECT_EQ(item->description.Get("Care"), "Wash");
    // Collection and brand tags are left out of the search tags.
    EXPECT_EQ(item->SearchTags(), (Texts{"Sofa", "Grey"}));
    EXPECT_TRUE(AlmostEqual(item->position, Vec3(.1f, 0, 0)));
    // An item stays new for 30 days, the last moment included: 31 January plus 30 days is midnight
    // on 1 March in a leap year, and just after that it is over.
    const struct {
        DateParts now;
        bool isNew;
    } days[] = {{{2024, 2, 29, 12}, true}, {{2024, 3, 1, 0}, true}, {{2024, 3, 1, 0, 1}, false}};
    for (const auto& [now, isNew] : days) {
        // The binding is captured through a named reference because C++17 lambdas can't capture
        // structured bindings directly. The function therefore refers to an element of days.
        Clock::SetUtcNow([&now = now] { return Clock::ToUtc(Clock::Join(now)); });
        EXPECT_EQ(item->IsNew(), isNew);
        // Dates written as year, month and day sort correctly as text. Just after midnight on 1
        // March the first new day must already be later than 31 January, or the search and the
        // item would disagree.
        EXPECT_EQ("2024-01-31" >= EntityReader::FirstNewDay(), isNew) << "the search asks by day";
    }
    // Must happen before days goes out of scope, since the clock still holds a function that
    // refers to it.
    Clock::SetUtcNow({});
    // A model with this placeholder gives the entity's own path without a file name.
    EXPECT_EQ(Item("<Item Model='!TEMP!' Tags='Debug'/>")->path, "Models/sofas/021/021");
    // A width of zero is raised to .01 so the item keeps some extent; the Debug item in the next
    // check keeps its 0.
    EXPECT_EQ(Item("<Item Width='0' Height='1' Depth='1' Tags='Sofa'/>")->width, .01f);
    EXPECT_EQ(Item("<Item Width='0' Tags='Debug'/>")->width, 0);
}

TEST(FurnitureInfo, ItsTagsSayWhatItIs) {
    const TestCatalog catalog({{"Config.xml", kConfig}});
    using Test = bool (FurnitureInfo::*)() const;
    // Combinations matter more than single tags here. Mirror alone is wall furniture that can
    // rotate, but with Floor it has several planes and loses the rotation. Wall and Floor likewise
    // stop Vase from being a table top item, and Door wins over Window. The lower-case shelf shows
    // that tags are compared with their case.
    const struct {
        const char* tags;
        std::vector<Test> are, areNot;
        int type;
    } cases[] = {
        {"",
         {&FurnitureInfo::IsFloorFurniture, &FurnitureInfo::ShouldHaveShadow},
         {&FurnitureInfo::IsWallFurniture},
         1},
        {"Mirror",
         {&FurnitureInfo::IsWallFurniture, &FurnitureInfo::IsRotatableWallFurniture},
         {&FurnitureInfo::IsFloorFurniture},
         2},
        {"Mirror,Floor", {&FurnitureInfo::IsMultiPlane}, {&FurnitureInfo::IsRotatableWallFurniture}, 1},
        {"CeilingLamp",
         {&FurnitureInfo::IsTableTopFurniture, &FurnitureInfo::RequiresProportionalResize},
         {&FurnitureInfo::IsCarpet},
         8},
        {"Wall,Floor,Vase", {&FurnitureInfo::IsWallFurniture}, {&FurnitureInfo::IsTableTopFurniture}, 1},
        {"Door,Window",
         {&FurnitureInfo::IsDoor, &FurnitureInfo::CanAddCurtains},
         {&FurnitureInfo::IsWindow, &FurnitureInfo::IsDoorWithDirection},
         5},
        {"GarageDoor",
         {&FurnitureInfo::IsDoor, &FurnitureInfo::IsGarageDoor},
         {&FurnitureInfo::IsDoorWithDirection},
         1},
        {"InteriorWall", {&FurnitureInfo::IsWall}, {&FurnitureInfo::ShouldHaveShadow}, 17},
        {"Dog,AnimalFurniture", {}, {&FurnitureInfo::IsAlive}, 1},
        {"HighCabinet",
         {&FurnitureInfo::IsBaseCabinet, &FurnitureInfo::HasModularThumbnails},
         {&FurnitureInfo::IsCountertop},
         1},
        {"CollectionVallentuna,Facade", {&FurnitureInfo::IsModuleFurniture}, {&FurnitureInfo::IsModularSofa}, 1},
        {"shelf", {}, {&FurnitureInfo::IsWallFurniture}, 1},
    };
    for (const auto& [tags, are, areNot, type] : cases) {
        const auto item = Tagged(tags);
        // The outer parentheses are required, because a call binds more tightly than the member
        // pointer operator.
        for (size_t i = 0; i < are.size(); ++i) EXPECT_TRUE(((*item).*are[i])()) << tags << " " << i;
        for (size_t i = 0; i < areNot.size(); ++i) EXPECT_FALSE(((*item).*areNot[i])()) << tags << " " << i;
        EXPECT_EQ(item->GetFurnitureType(), type) << tags;
    }
    // Built from a size without an entity, this item remains floor furniture even with a tag that
    // rules it out for the Mirror item above.
    const auto sizeOnly = Make<FurnitureInfo>(Vec3(1, 2, 3));
    sizeOnly->SetTags({"Mirror"});
    EXPECT_TRUE(sizeOnly->IsFloorFurniture());
    EXPECT_TRUE(sizeOnly->IsWallFurniture());
}

TEST(FurnitureInfo, ItsOwnGroupListsItsVariations) {
    const TestCatalog catalog({{"Models/a/1/1.xml", R"(<Item Tags="Sofa" Caption="Sofa" Model="Model/1.glb">
            <Variations For="2" Caption="Legs"><Item Color="#ff0000"/></Variations>
            <Variations For="1"><Item Id="oak" Caption="Oak" Color="#aa8866"/><Item Id="ash" Color="#ccbbaa"/></Variations>
            <Variations Source="Textures/cloth" For="3"/></Item>)"},
                               {"Models/a/2/2.xml", R"(<Item Tags="Lamp" Caption="Lamp" Width="x"/>)"},
                               {"Textures/cloth/red.xml", "<Item Color='#ff0000'/>"}});
    const auto item = FurnitureCatalog::GetFurnitureById("1");
    // Of the three groups only the one marked For="1" is listed here; the others describe further
    // parts of the same item.
    const auto variations = item->GetVariations();
    ASSERT_EQ(variations.size(), 2u);
    EXPECT_EQ(variations[0]->caption, "Oak");
    EXPECT_EQ(variations[1]->caption, "Sofa") << "the item's own, where the variation has none";
    EXPECT_EQ(variations[1]->UniqueId(), "Models/a/1/1@ash");
    EXPECT_EQ(variations[1]->MaterialInfo().Materials().Count(), 3);
    // Asking again gives the same variation as before, so a caller may compare it with one it
    // kept.
    EXPECT_EQ(item->GetVariations()[1], variations[1]);

    // Each filter pairs tags with a caption, or with an id after "#". The Lamp filter doesn't
    // concern this sofa. Oak matches by caption and ash passes for lack of one, which makes two.
    const VariationFilters byCaption = {{{"Lamp"}, "Oak"}, {{"Sofa"}, "Oak"}}, byId = {{{"Sofa"}, "#ash"}};
    EXPECT_EQ(item->GetVariations(&byCaption).size(), 2u) << "a variation without a caption passes";
    EXPECT_EQ(item->GetVariations(&byId)[0]->id, "ash");

    const LogCapture log;
    // The width "x" is not a number, so the lookup gives null, and the list for both tags below
    // holds only the sofa.
    EXPECT_FALSE(FurnitureCatalog::GetFurnitureById("2")) << "a damaged item is left out";
    EXPECT_EQ(FurnitureCatalog::GetFurniture({"Sofa|Lamp"}, false).size(), 1u);
}

TEST(FurnitureInfo, HasASymbolOnThePlan) {
    const TestCatalog catalog({{"Gui/PlanView/furniture.xml", R"(<items><excludedItem tags="Door"/>
        <item id="exception" tags="Bed" symbol="no"/><item id="a" tags="Sofa,3" length="3" symbol="long"/>
        <item id="b" tags="Sofa,Bed" symbol="sofa"/></items>)"}});
    // The symbol "long" needs both Sofa and 3, whatever their order, while the entry for Sofa and
    // Bed is satisfied by one of them. The entry with the id "exception" is passed over, so Bed
    // gives the sofa symbol. Without a match the rectangle is used.
    const struct {
        const char *tags, *symbol;
    } cases[] = {{"3,Sofa", "long"},
                 {"2,Sofa", "sofa"},
                 {"3", "rectangle"},
                 {"Bed", "sofa"},
                 {"Lamp", "rectangle"}};
    for (const auto& [tags, symbol] : cases)
        EXPECT_EQ(Wire2DFurnitureHelper::GetSymbol(*Tagged(tags)), std::string("furniture/") + symbol)
            << tags;
    // An excluded tag beats a matching one: Bed alone has a symbol, but with Door the result is
    // empty.
    EXPECT_EQ(Wire2DFurnitureHelper::GetSymbol(*Tagged("Bed,Door")), "");
}

}  // namespace
