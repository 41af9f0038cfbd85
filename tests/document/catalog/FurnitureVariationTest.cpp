/*
 * Checks how a furniture variation gets from the catalog's XML to prices, thumbnails, short texts
 * and objects in the plan, and how it survives being stored in a project and read back. Each test
 * first puts up a TestCatalog over a few files, mostly kFiles, and then asks FurnitureCatalog or
 * MaterialCatalog. The catalog, the culture and the CatalogServices callbacks are shared by the
 * whole process, so a test that sets a callback also resets it. Stored and ReadStored are the two
 * halves of the round trip, and tests clone a catalog variation before changing it.
 */
#include <gtest/gtest.h>

#include "TestCatalog.h"
#include "document/catalog/CatalogServices.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/catalog/SpecialVariations.h"
#include "document/core/I18n.h"
#include "document/core/TextureUtils.h"
#include "document/core/XmlWriter.h"
#include "document/model/Opening.h"
#include "document/model/Wall.h"
#include "engine/base/Log.h"

using namespace document;

namespace {

using Texts = std::vector<std::string>;

// The variation as a project holds it.
std::string Stored(const FurnitureVariationInfo& variation) {
    XmlWriter writer;
    variation.Serialize(writer, "Info");
    return writer.Result();
}

// The pugi nodes belong to the local document, which is gone on return, so the variation read here
// must not keep any of them. Text without a root element gives Read a null node.
Ref<FurnitureVariationInfo> ReadStored(const std::string& xml) {
    pugi::xml_document document;
    document.load_string(xml.c_str());
    return FurnitureVariationInfo::Read(document.document_element());
}

// Sizes are in centimetres and become metres in the objects. The sofa has two material slots: slot
// 1 gets its finish from the chosen variation, slot 2 draws one from the folder Textures/legs,
// which holds only #aa8866 and #888888.
const std::map<std::string, std::string> kFiles = {
    {"Config.xml", "<Config OpeningFurniture='Window' InteriorWallFurniture='InteriorWall'/>"},
    {"Models/sofas/1/1.xml", R"(<Item Tags="Sofa" Caption="Sofa" Model="Model/1.glb" Width="200" Height="80" Depth="90">
        <Variations><Item Id="red" Caption="Red" Price="12.5" PriceGB="99" OnSale="us,gb" Color="#ff0000" For="1"/>
                    <Item Id="blue" Caption="Blue" Price="13.5" For="1" Source="blue.png"/></Variations>
        <Variations For="2" Source="Textures/legs"/></Item>)"},
    {"Models/openings/2/2.xml", R"(<Item Tags="Window" Width="120" Height="140" Depth="9" Price="50"/>)"},
    {"Models/walls/1499/1499.xml", R"(<Item Tags="InteriorWall" Width="120" Height="250" Depth="20"/>)"},
    {"Models/lamps/4/4.xml",
     R"(<Item Tags="Lamp" Width="50" Height="50" Depth="50" LightIntensity="0.8" LightHeight="250"
        LightColor="#ff0000"/>)"},
    {"Textures/legs/oak.xml", "<Item Color='#aa8866'/>"},
    {"Textures/legs/steel.xml", "<Item Color='#888888'/>"}};

TEST(FurnitureVariationInfo, LoadsPricesPicturesAndStock) {
    const TestCatalog catalog(kFiles);
    I18n::SetCultureName("en-GB");
    // Both come from the same item: red has a price of its own for Britain and a list of
    // countries, blue has neither.
    const auto variations = FurnitureCatalog::GetFurnitureById("1")->GetVariations();
    EXPECT_EQ(variations[0]->UIPrice(), 99);
    // Without a PriceGB the plain Price of 13.5 counts, even under en-GB. It lies halfway between
    // 13 and 14 and goes to the even 14.
    EXPECT_EQ(variations[1]->UIPrice(), 14) << "halves go to the even number";
    EXPECT_EQ(variations[0]->thumbnail, "Assets/Resources/Models/sofas/1/Thumbnail/red.jpg");
    EXPECT_TRUE(variations[0]->InStock());
    EXPECT_FALSE(variations[1]->InStock());
    // The window's file does say Price 50, so the 0 comes from its being an opening and not from a
    // price left out.
    EXPECT_EQ(FurnitureCatalog::GetFurnitureById("2")->DefaultVariation()->UIPrice(), 0) << "openings have no price";
    I18n::SetCultureName("de-DE");
    EXPECT_FALSE(variations[0]->InStock());
    // The culture outlives the test, so it must not end on the German one.
    I18n::SetCultureName("en-US");
    // A Source with a file name is sought beside the model: Model/1.glb and blue.png give
    // Model/blue.png within the item's folder.
    EXPECT_EQ(*variations[1]->MaterialInfo().Materials().Get("1")->texturePath,
              "Assets/Resources/Models/sofas/1/Model/blue.png");
}

TEST(FurnitureVariationInfo, TellsItselfInAFewWords) {
    const TestCatalog catalog(kFiles);
    const auto red = FurnitureCatalog::GetFurnitureById("1")->GetVariations()[0];
    EXPECT_EQ(red->GetBriefText(true).title, "Sofa");
    EXPECT_EQ(red->GetBriefText(true).color, "Red");
    // The catalog hands out its own object, so the changes below go to a clone.
    const auto several = Clone(red);
    several->moduleInfo->name = "parts";
    // For a variation made of parts the semicolon divides the caption: what stands before it
    // becomes the title, what follows it the color.
    several->caption = "A;B";
    const BriefText brief = several->GetBriefText(true);
    EXPECT_EQ(brief.title + "/" + brief.color, "A/B");
    EXPECT_TRUE(brief.texts.empty());
    // With an empty title the first text steps in, and the second, x, is left out.
    EXPECT_EQ((BriefText{"", {"Table", "x"}, "Oak"}).ToString(true), "Table, Oak");
}

TEST(FurnitureVariationInfo, MakesObjectsForThePlan) {
    const TestCatalog catalog(kFiles);
    const auto create = [](const char* id) {
        return FurnitureCatalog::GetFurnitureById(id)->DefaultVariation()->CreateFurniture();
    };
    EXPECT_FLOAT_EQ(create("1")->Width(), 2);
    EXPECT_TRUE(create("2").As<Opening>());
    // The interior wall takes its height from the viewed room, 2.7, and not the 250 in its file;
    // its depth still comes from the file, 20 becoming .2. The callback must be set before the
    // wall is created.
    CatalogServices::Instance().viewedRoom.Set(
        [] { return CatalogServices::ViewedRoom{.type = "bedroom", .height = 2.7f}; });
    const auto wall = create("1499").As<Wall>();
    CatalogServices::Instance().viewedRoom.Reset();
    EXPECT_FLOAT_EQ(wall->Height(), 2.7f);
    EXPECT_FLOAT_EQ(wall->Depth(), .2f);
    const auto lamp = create("4");
    EXPECT_FLOAT_EQ(lamp->Light()->position.y, 2.5f);
    // The Refs are compared as objects here. Two lamps that shared a light would also share its
    // position.
    EXPECT_NE(lamp->Light(), create("4")->Light()) << "each lamp has its own light";
    EXPECT_FALSE(create("1")->Light());
}

TEST(FurnitureVariationInfo, ComesBackFromAProjectWithTheCatalogsValues) {
    const TestCatalog catalog(kFiles);
    const auto blue = FurnitureCatalog::GetFurnitureById("1")->GetVariations()[1];
    const std::string stored = Stored(*blue);
    const auto read = ReadStored(stored);
    EXPECT_TRUE(read->Equals(*blue));
    // Equal in content, and yet a new object: changing what was read must not change the catalog.
    EXPECT_NE(read, blue);
    EXPECT_EQ(Stored(*read), stored);
    EXPECT_TRUE(read->MaterialInfo().ContentEquals(blue->MaterialInfo()));

    // What the user changed stays; of the rest, the catalog knows better.
    const auto custom = Clone(blue);
    // CustomId marks a variation as the user's own. Caption and finish are then taken from the
    // project; under a catalog id the stored caption gives way to the catalog's, as "Old" does to
    // "Blue" below.
    custom->id = FurnitureVariationInfo::CustomId;
    custom->caption = "Mine";
    custom->MaterialInfo().Materials().Set("1", Make<MaterialData>(Color{0, 1, 0}));
    EXPECT_EQ(ReadStored(Stored(*custom))->caption, "Mine");
    EXPECT_EQ(ReadStored(Stored(*custom))->MaterialInfo().Materials().Get("1")->color, (Color{0, 1, 0}));
    EXPECT_EQ(ReadStored(Replaced(stored, "Caption=\"Blue\"", "Caption=\"Old\""))->caption, "Blue");
    // If the item still exists but its variation does not, the item's first one, red, stands in.
    EXPECT_EQ(ReadStored(Replaced(stored, "Id=\"blue\"", "Id=\"gone\""))->id, "red");

    const LogCapture log;
    // Without an item to be found there is nothing to fall back on, so the result is null: no
    // FurnitureId, an unknown one, and no element at all.
    EXPECT_FALSE(ReadStored("<Info Id='x'/>"));
    EXPECT_FALSE(ReadStored("<Info Id='x' FurnitureId='Models/gone/77'/>"));
    EXPECT_FALSE(ReadStored(""));
}

TEST(FurnitureVariationInfo, SpecialKindsBringTheirOwnItem) {
    const TestCatalog catalog(kFiles);
    const auto dummy = Make<DummyFurnitureVariationInfo>();
    EXPECT_TRUE(AlmostEqual(dummy->item->Size(), Vec3(1, 1, .05f)));
    const auto again = ReadStored(Stored(*dummy));
    EXPECT_TRUE(again.As<DummyFurnitureVariationInfo>());
    // The kind survives the round trip, but the id does not: a dummy gets a new one when it is
    // read.
    EXPECT_NE(again->id, dummy->id);

    const auto finish = Make<MaterialData>(Color{1, 0, 0});
    const struct {
        const char* category;
        Vec3 scale;
        bool isWall;
    } cases[] = {{"WallRegion", {2, 2, .01f}, true},
                 {"FloorRegion", {2, .01f, 2}, false},
                 {"CeilingRegion", {2, .01f, 2}, false}};
    // The thin side of .01 shows which way a panel faces: a wall panel is thin in depth, panels
    // for floor and ceiling in height. The scale is checked after a round trip, so it has to
    // follow from what was stored.
    for (const auto& [category, scale, isWall] : cases) {
        const auto panel = ReadStored(Stored(*Make<MaterialRegionVariationInfo>(finish, category)));
        EXPECT_EQ(panel->caption, category);
        EXPECT_EQ(panel->IsWallPanel(), isWall);
        EXPECT_EQ(panel->GetColorMaterial()->color, (Color{1, 0, 0}));
        EXPECT_TRUE(AlmostEqual(panel->CreateFurniture()->Scale(), scale)) << category;
    }
    // A region is nothing but its finish, so one stored without any cannot be read.
    EXPECT_FALSE(ReadStored("<Info FurnitureId='Models/x-region-1' FurnitureCategory='WallRegion'/>"));
}

TEST(UserAvatarFurnitureVariationInfo, BringsItsPictureIntoTheProject) {
    const TestCatalog catalog(kFiles);
    const TemporaryFolder folder;
    const std::string file = (folder / "me.png").string();
    WriteFile(file, TextureUtils::SaveAsPng(TextureUtils::CreateTexture({1, 0, 0}, 40, 20)));
    auto& services = CatalogServices::Instance();
    // The callback refers to the local file name, so it has to be reset before this test returns.
    services.user.Set([&] { return CatalogServices::User{"Ada", file}; });
    // Calls done at once, so the path is already in slot 2 when AddImageToProject returns. The
    // size in the path shows what was handed over: the picture of 40 by 20 arrives as a square of
    // 512.
    services.addCustomPicture.Set([](const Ref<Texture>& picture, const std::string&, const auto& done) {
        done(Concat("[custom]", picture->Width(), "x", picture->Height()));
    });
    const auto avatar = Make<UserAvatarFurnitureVariationInfo>();
    avatar->AddImageToProject();
    EXPECT_EQ(avatar->caption, "Ada");
    EXPECT_EQ(avatar->MaterialInfo().Materials().Get("2")->texturePath, "[custom]512x512");
    EXPECT_EQ(ReadStored(Stored(*avatar))->MaterialInfo().Materials().Get("2")->texturePath, "[custom]512x512");
    services.user.Reset();
    services.addCustomPicture.Reset();
}

TEST(FurnitureVariationInfo, ACloneHasTheFinishesThatNobodyHasAskedForYet) {
    const TestCatalog catalog(kFiles);
    // The clone is made before anything has called MaterialInfo on the original, so cloning must
    // not lose finishes that are still to be loaded.
    EXPECT_TRUE(Clone(FurnitureCatalog::GetFurnitureById("1")->DefaultVariation())->MaterialInfo().HasSlots());
}

TEST(VariationMaterialInfo, KeepsWhatWasChosenByChance) {
    const TestCatalog catalog(kFiles);
    const auto item = FurnitureCatalog::GetFurnitureById("1");
    const auto red = item->GetVariations()[0], mine = Clone(red);
    // Slot 2 is the one filled from a folder. Blue is not among the finishes there, so it can be
    // told from a drawn one.
    mine->MaterialInfo().Materials().Set("2", Make<MaterialData>(Color{0, 0, 1}));
    EXPECT_TRUE(red->MaterialInfo().ContentEquals(mine->MaterialInfo())) << "the legs are a matter of chance";
    EXPECT_EQ(ReadStored(Stored(*mine))->MaterialInfo().Materials().Get("2")->color, (Color{0, 0, 1}));
    // With true the slot left to chance keeps what mine has; with false it is overwritten too.
    // Both leg finishes differ from blue, so the check holds whichever was drawn.
    red->MaterialInfo().CopyTo(mine->MaterialInfo(), true);
    EXPECT_EQ(mine->MaterialInfo().Materials().Get("2")->color, (Color{0, 0, 1}));
    red->MaterialInfo().CopyTo(mine->MaterialInfo(), false);
    EXPECT_NE(mine->MaterialInfo().Materials().Get("2")->color, (Color{0, 0, 1}));
    // Slot 1 does count: red has a color there, the other variation a picture.
    EXPECT_FALSE(red->MaterialInfo().ContentEquals(item->GetVariations()[1]->MaterialInfo()));
}

TEST(MaterialCatalog, FindsFinishes) {
    const TestCatalog catalog({{"Textures/floor/wood.xml", R"(<Items><Item Id="default" Caption="Oak" Color="#aa8866"/>
        <Item Caption="Ash" Color="#ccbbaa"/><Item Caption="Old" Hidden="True" Color="#000000"/></Items>)"},
                               {"Textures/furniture/red.xml", "<Item Color='#ff0000'/>"}});
    // The file holds three finishes, but the hidden one is not offered.
    EXPECT_EQ(MaterialCatalog::GetMaterials("Textures/floor").size(), 2u);
    EXPECT_EQ(MaterialCatalog::FindMaterial({"Textures/floor/wood", "Ash"})->caption, "Ash");
    // An unknown name within a known file gives the default finish; only an unknown file gives
    // null.
    EXPECT_EQ(MaterialCatalog::FindMaterial({"Textures/floor/wood", "gone"})->caption, "Oak");
    EXPECT_EQ(MaterialCatalog::CreateMaterialById("red")->color, (Color{1, 0, 0}));
    EXPECT_FALSE(MaterialCatalog::FindMaterial({"Textures/gone", "x"}));
}

}  // namespace
