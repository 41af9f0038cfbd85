/*
 * Checks assets from several sides: their XML, written and read back; the files that are packed
 * from an upload; the rig that shows a model; and the storage of the catalog's own items. The last
 * tests write to a tree of folders in the test's own folder and compare whole listings of files,
 * so that a file too many is noticed as well as a missing one.
 */
#include "app/asset_editor/Importing.h"
#include "app/asset_editor/model/BuiltinAssetStorage.h"
#include "app/asset_editor/model/UserAssetStorage.h"
#include "app/asset_editor/viewer/AssetViewerWindow.h"
#include "app/server/assets/AssetInfoStorage.h"
#include "app/server/assets/FurnitureAssetHelper.h"
#include "app/ui/GuiUtils.h"
#include "document/catalog/AssetDefinition.h"
#include "document/catalog/EntityStorage.h"
#include "document/storage/CustomImages.h"
#include "engine/base/Regex.h"

namespace app::test {

using namespace model_files;
using Texts = std::vector<std::string>;

namespace {

// Takes out line breaks with the indentation after them, so that expected texts fit on a line.
// Where nothing was written it gives "none", which then shows in the failed comparison.
std::string InOneLine(const std::optional<std::string>& xml) {
    return Replaced(Regex("\n *").Replace(xml.value_or("none"), ""), " />", "/>");
}

Ref<FurnitureInfo> Read(const std::string& xml, const std::string& id) {
    pugi::xml_document document;
    return AssetDefinition::ItemOf(AssetDefinition::Parse(document, xml, id), id);
}

// Names are relative to the folder and in the order of ListFiles(). The tests compare entire
// lists, so the order counts.
Texts FilesIn(const Path& folder) {
    Texts names;
    for (const Path& file : ListFiles(folder, true)) names.push_back(file.lexically_relative(folder));
    return names;
}

}  // namespace

class Assets : public Importing {};

TEST_F(Assets, WriteOnlyWhatTheyHaveToSay) {
    Start();
    const auto asset = Make<Asset>();
    // A new asset has one variation already, with the id 1.
    EXPECT_EQ(InOneLine(asset->ToXml(false)), R"(<Item Tags=""><Variations><Item Id="1"/></Variations></Item>)");
    // The doubled Sofa is written once, and BrandOther gives way to a tag made from the brand,
    // without its space and ampersand.
    asset->tags = {"BrandOther", "Sofa", "Sofa"};
    asset->brand = "H&M Home";
    // The first is written as 120: the stray fraction of a float doesn't reach the file.
    asset->width = 120.00004f, asset->height = 120.5f;
    // Positions are written a hundred times as large, so .002 becomes 0.2.
    asset->position = {.002f, 0, 0};
    asset->added = Clock::Join({2016, 1, 2});
    AssetVariation& first = *asset->DefaultVariation();
    // The 1 stays the Id although it comes second; A and C follow as Id2 and Id3.
    first.SetArticleNumbers({"A", "1", "C"});
    first.thumbnail = "Assets/Resources/Models/Imports/5/Thumbnail/2.jpg";
    // The price of 0 leaves no trace in the XML, the 10 does.
    first.SetPrice("us", 10), first.SetPrice("de", 0);
    // The copy gets the next id, 2, and keeps the price, but neither the article numbers nor the
    // thumbnail.
    asset->AddVariation(first.Clone());
    EXPECT_EQ(
        InOneLine(asset->ToXml(false)),
        R"(<Item Tags="Sofa,BrandHMHome" Brand="H&amp;M Home" Width="120" Height="120.5" Added="2016-01-02">)"
        R"(<Position x="0.2" y="0" z="0"/><Variations><Item Thumbnail="Thumbnail/2.jpg" Price="10" Id="1" Id2="A" Id3="C"/>)"
        R"(<Item Price="10" Id="2"/></Variations></Item>)");
    EXPECT_EQ(asset->FreeNumbers(*asset->variations[1], {"A", "7"}), Texts{"7"}) << "the other one has A";
    EXPECT_EQ(asset->TryRemoveVariationById("7").second, "There's no such variation");
    EXPECT_TRUE(asset->TryRemoveVariationById("1").first);
    // By now this is the last variation, and an asset keeps at least one.
    EXPECT_FALSE(asset->TryRemoveVariationById("2").first);
    // XML allows no space in a name, so ToXml() gives nothing instead of a text that can't be
    // read.
    asset->description.Set("no name", "x");
    EXPECT_FALSE(asset->ToXml(false));
}

TEST_F(Assets, DescribeTheCatalogsItemsInBothFormsAsTheyWere) {
    Start();
    int count = 0;
    for (const auto& item : FurnitureCatalog::GetFurniture({}, false)) {
        // Every fourth item is tried, to save time. The count includes those passed over, so the
        // check at the end is about the size of the catalog.
        if (++count % 4 != 0 || item->HasModularThumbnails()) continue;
        const auto asset = Make<Asset>(item);
        if (asset->HasForeignParts()) continue;
        const auto before = item->GetVariations();
        for (const bool forHumans : {false, true}) {
            // If nothing was written, value() throws and the test fails here.
            const std::string xml = asset->ToXml(forHumans).value();
            const auto after = Read(xml, item->id)->GetVariations();
            // Has to stop the test, as the loop below uses the same index for both lists.
            ASSERT_EQ(after.size(), before.size()) << xml;
            for (size_t i = 0; i < before.size(); ++i) {
                ASSERT_TRUE(FurnitureAssetHelper::ContentEquals(after[i].Get(), before[i].Get())) << item->id << "\n"
                                                                                                  << xml;
                ASSERT_EQ(std::tie(after[i]->caption, after[i]->thumbnail, after[i]->colors),
                          std::tie(before[i]->caption, before[i]->thumbnail, before[i]->colors))
                    << xml;
            }
        }
    }
    EXPECT_GT(count, 100);
}

TEST_F(Assets, SayOnceWhatVariationsShareAndKeepATexturesPlacement) {
    Start();
    // Reads the variations as part of an item and writes them in the form for humans.
    const auto readable = [](const std::string& variations) {
        return InOneLine(Make<Asset>(Read(R"(<Item Tags="Debug"><Variations>)" + variations + "</Variations></Item>",
                                          "Models/x/5/5"))
                             ->ToXml(true));
    };
    // Both cost 5, so the price moves up to the item. Both have black legs, which are written once
    // and without an Id. Only the seats differ and keep a line for each variation.
    EXPECT_EQ(
        readable(R"(<Item Id="a" Price="5"><Item For="seat" Color="#FF0000"/><Item For="leg" Color="#000000"/></Item>
                          <Item Id="b" Price="5"><Item For="seat" Color="#00FF00"/><Item For="leg" Color="#000000"/></Item>)"),
        R"(<Item Tags="Debug" Price="5"><Variations For="seat"><Item Id="a" Color="#FF0000"/><Item Id="b" Color="#00FF00"/>)"
        R"(</Variations><Variations For="leg"><Item Color="#000000"/></Variations></Item>)");
    // One seat has a picture and the other a colour; the tiling of the picture has to survive the
    // regrouping by parts.
    EXPECT_TRUE(Contains(readable(R"(<Item Id="a"><Item For="seat" Source="a.jpg"><Tiling x="2" y="3"/></Item></Item>
                                     <Item Id="b"><Item For="seat" Color="#00FF00"/></Item>)"),
                         R"(<Tiling x="2" y="3"/>)"));
}

TEST_F(Assets, ArePackedWithOneModelAndHarmlessNames) {
    Start();
    // The files lie both in the zip and loose beside it, and `picked` decides which of the two is
    // imported. The result lists what the packed archive holds; it is empty if packing or
    // unpacking fails.
    const auto packed = [&](const Files& files, const char* picked = "in.ZIP") -> Texts {
        const TemporaryFolder work;
        WriteFile(work / "in.ZIP", Zip(files));
        for (const auto& [name, bytes] : files) WriteFile(work / name, bytes);
        const auto bytes = UserAssetStorage::CreateAsset()->Storage().Zip(work / picked);
        return bytes && WriteFile(work / "out.zip", *bytes) && Archive::Unpack(work / "out.zip", work / "out")
                   ? FilesIn(work / "out")
                   : Texts();
    };
    // Of two models the .fbx is taken and the .obj left out. The .max may come along, and the
    // picture keeps its folder.
    EXPECT_EQ(packed({{"a.fbx", "1"}, {"b.obj", "2"}, {"c.max", "3"}, {"maps/d.png", "4"}}),
              (Texts{"a.fbx", "c.max", "maps/d.png"}));
    // A .max alone is no model that can be used, whatever the case of its ending.
    EXPECT_EQ(packed({{"a.max", "1"}, {"b.MAX", "2"}}), Texts());
    // Such codes stand for characters: 00e9 becomes é. 002F is a slash, which would turn the name
    // into a path out of the folder, so it stays as it is, and so does its wide form FF0F.
    EXPECT_EQ(packed({{"..#U002Fout.png", "1"}, {"caf#U00e9.png", "2"}, {"x#UFF0Fy", "3"}}),
              (Texts{"..#U002Fout.png", "café.png", "x#UFF0Fy"}));
    // An .obj that is picked alone brings what it wears, and nothing else.
    EXPECT_EQ(packed({{"my sofa.obj", "mtllib my sofa.mtl"},
                      {"my sofa.mtl", "map_Kd C:\\maps\\Blue.PNG"},
                      {"blue.png", "1"},
                      {"other.mtl", "2"},
                      {"holiday.png", "3"},
                      {"ue.png", "4"}},
                     "my sofa.obj"),
              (Texts{"blue.png", "my sofa.mtl", "my sofa.obj"}));
    // %20 in the uri is a space in the file's name. c.bin isn't mentioned in the model and stays
    // behind.
    EXPECT_EQ(packed({{"a.gltf", R"({"buffers":[{"uri":"my%20a.bin"}],"images":[{"uri":"b.png"}]})"},
                      {"my a.bin", "1"},
                      {"b.png", "2"},
                      {"c.bin", "3"}},
                     "a.gltf"),
              (Texts{"a.gltf", "b.png", "my a.bin"}));
    // %C3%BC is ü in UTF-8. The folder counts too: the file of the same name under holiday isn't
    // taken.
    EXPECT_EQ(packed({{"a.gltf", R"({"images":[{"uri":"my%20textures/T%C3%BCr.png"}]})"},
                      {"my textures/Tür.png", "1"},
                      {"my textures/c.png", "2"},
                      {"holiday/Tür.png", "3"}},
                     "a.gltf"),
              (Texts{"a.gltf", "my textures/Tür.png"}));
}

// ---- The viewer ----

TEST_F(Assets, AreSeenWholeAlsoAcrossACorner) {
    Start();
    // Filled by the callback, once the model is shown.
    WeakRef<FurnitureController> cube;
    const auto window = Make<AssetViewerWindow>(FurnitureCatalog::GetFurnitureById("1496")->GetVariations()[0], 200,
                                                [&](FurnitureController& shown) { cube = &shown; });
    ASSERT_TRUE(driver.WaitFor([&] { return bool(cube); }));
    AssetCapturer& rig = *AssetCapturer::All().at(0);
    // Looks down by 30 degrees and across a corner, where a box is at its widest.
    rig.SetCameraAngleAndFit({30, 225, 0}, true);
    for (const MeshRenderer* part : cube->Asset()->GetAllBelow<MeshRenderer>(false))
        for (const Vec3 corner : part->WorldBounds().Corners()) {
            // In the camera's space, sideways distance over depth is the tangent of the angle from
            // the middle. With a field of view of 60 degrees the limit is tan 30, about .577: a
            // corner 1.1 aside at depth 2 gives .55 and is seen. The same limit serves for width
            // and height.
            const Vec3 seen = rig.ViewCamera().Owner().ToLocal(corner);
            EXPECT_LE(std::max(std::abs(seen.x), std::abs(seen.y)) / seen.z,
                      std::tan(ToRadians(rig.ViewCamera().fieldOfView / 2)) + .001f);
        }
    window->Dispose();
}

TEST_F(Assets, NeedNoWindowAboveASheetThatFillsTheScreen) {
    Start();
    // The sheet leaves 10 of the screen's height, too little for a viewer, which then has no size
    // at all.
    const auto window = Make<AssetViewerWindow>(FurnitureCatalog::GetFurnitureById("1496")->GetVariations()[0],
                                                GuiUtils::ScreenSize().y - 10, nullptr);
    EXPECT_EQ(Rectangle::Of(Canvas::PopupLayer().Owner().Find("AssetViewerWindow").Get())->Size(), Vec2(0));
    window->Dispose();
}

TEST_F(Assets, AreShownByARigThatKeepsThePivotNearTheModel) {
    Start();
    const auto first = AssetCapturer::Create(true), second = AssetCapturer::Create(false);
    first->Owner().Destroy();
    // The place of the destroyed rig is free again and is taken first; the next rig goes above the
    // second.
    EXPECT_EQ(AssetCapturer::Create(false)->Owner().Position().y, 100);
    EXPECT_EQ(AssetCapturer::Create(false)->Owner().Position().y, 300);
    // Dragging this far would turn the camera by about 200 degrees, but the pitch stops at 88.
    second->RotateAsset({0, -200 / AssetCapturer::RotationSpeed}, AssetCapturer::Floor);
    EXPECT_NEAR(second->GetCameraAngle().x, 88, .01);
    // On a wall the yaw has a limit as well, and stops at 285 however far the drag goes.
    second->RotateAsset({1000, 0}, AssetCapturer::Wall);
    EXPECT_NEAR(second->GetCameraAngle().y, 285, .05);
    // Clears the list, so that the rig at 0 further down is the window's.
    AssetCapturer::DestroyAllCapturers();

    const auto sofas = FurnitureCatalog::GetFurnitureById("701")->GetVariations();
    int loads = 0;
    const auto window = Make<AssetViewerWindow>(sofas[0], 200, [&](FurnitureController&) { ++loads; });
    ASSERT_TRUE(driver.WaitFor([&] { return loads == 1; }));
    AssetCapturer& rig = *AssetCapturer::All().at(0);
    ASSERT_TRUE(driver.Drag("Imported Model", Vec2(60, 0)));
    const float yaw = rig.GetCameraAngle().y;
    EXPECT_GT(yaw, 215);
    // Two changes in a row, the first to a copy of what is shown already, may cost just one more
    // load. The angle that the user has dragged to must outlast it.
    window->SetVariation(Clone(sofas[0]));
    window->SetVariation(sofas[1]);
    driver.Seconds(1);
    EXPECT_EQ(loads, 2);
    EXPECT_NEAR(rig.GetCameraAngle().y, yaw, .01);

    const Vec3 size = sofas[0]->item->Size();
    rig.SetCameraAngleAndFit({0, 180, 0}, true);
    rig.ShowPivot();
    rig.SetOffsetRotation({0, .1f, 0}, Vec3(0));
    EXPECT_NEAR(rig.Offset().first.y, .1f, 1e-4);
    // The pivot can't leave the model's surroundings: a move of 100 ends at the width of the item.
    rig.MovePivot({100, 0});
    EXPECT_NEAR(rig.Offset().first.x, size.x, .03);
    // Turned by a quarter, the item shows its depth sideways, so the limit changes with it. A sofa
    // 2 wide and .9 deep would go from 2 to .9.
    rig.Rotate("y", 90);
    EXPECT_NEAR(rig.Offset().first.x, size.z, .03);
    EXPECT_NEAR(rig.Offset().second.y, 90, .01);
    rig.Reset();
    EXPECT_TRUE(AlmostEqual(rig.Offset().first, Vec3(0)));
    window->Dispose();
    // The window takes its rig with it.
    EXPECT_TRUE(AssetCapturer::All().empty());
}

// ---- The catalog's own ----

class Authoring : public Importing {
protected:
    // Lets the storage write below the test's folder. Members are set before this body runs, so
    // root is ready although it is declared further down.
    Authoring() { AssetSettings::SetAuthoringFolder(root); }

    // Saves an item that shares its folder and its model with the others made here; what belongs
    // to it alone carries its name. That makes them the neighbours of the tests below.
    Ref<Asset> Picture(const std::string& name) {
        const auto asset = BuiltinAssetStorage::CreateAsset();
        asset->id = "Models/decor/1498/1498-" + name;
        asset->model = "Model/1498.glb";
        asset->tags = {"Debug", "AbstractPicture"};
        asset->DefaultVariation()->id = "1498-" + name;
        asset->DefaultVariation()->materialsData = {
            {"sticker", Make<MaterialData>(CustomImages::AddCustomTexture(*Texture::Of({1, 0, 0}), name), 0, 0)}};
        asset->SetStatus(AssetStatus::BundleReady);
        // Save() answers with what went wrong, so an empty text is success.
        EXPECT_EQ(Save(*asset), "");
        return asset;
    }
    // Throws if the asset is kept in another kind of storage, which fails the test.
    static BuiltinAssetStorage& StorageOf(Asset& asset) { return dynamic_cast<BuiltinAssetStorage&>(asset.Storage()); }

    const Path root = folder / "tree/resources";
};

TEST_F(Authoring, AnItemIsImportedPublishedMovedAndDeleted) {
    StartBackend();
    Start();
    auto asset = BuiltinAssetStorage::CreateAsset();
    const std::string name = Path(asset->id).filename();
    // The new name must not belong to an item of the catalog.
    EXPECT_FALSE(EntityStorage::IdMapping().Has(name));
    asset->tags.push_back("CoffeeTable");
    EXPECT_EQ(Upload(asset, "table.zip", Zip(ObjTable())), "");
    ASSERT_EQ(Settled(*asset), "Ready");
    const Texts files = {name + ".xml", name + "_meta.json", "Model/" + name + ".glb", "Model/" + name + "_shadow.jpg",
                         "Thumbnail/1.jpg.bytes"};
    EXPECT_EQ(FilesIn(root / "Models/Imports" / name), files);
    // The uploaded model is kept under the item's name, but outside the folder listed above.
    const Path source = StorageOf(*asset).ResourcesMaxFilePath();
    EXPECT_EQ(source.filename(), name + ".obj");

    // The upload itself goes well and only the import fails. The files of the last good import and
    // its source have to be left as they were.
    EXPECT_EQ(Upload(asset, "letter.fbx", "Dear Ada, this is no model at all."), "");
    EXPECT_NE(Settled(*asset), "Ready");
    EXPECT_EQ(FilesIn(root / "Models/Imports" / name), files);
    EXPECT_TRUE(FileExists(source));
    EXPECT_EQ(Upload(asset, "sail.gltf", GltfSail()), "");
    ASSERT_EQ(Settled(*asset), "Ready");
    // A successful import replaces the source: the .obj goes when the .gltf takes its place.
    EXPECT_FALSE(FileExists(source));

    std::erase(asset->tags, "Debug");
    // The sofa shows where the item belongs: its folder moves from Imports to sofas, with the same
    // files.
    StorageOf(*asset).CorrectAssetId(FurnitureCatalog::GetFurnitureById("701").Get());
    EXPECT_EQ(asset->id, Concat("Models/sofas/", name, "/", name));
    EXPECT_EQ(FilesIn(root / "Models/sofas" / name), files);
    EXPECT_FALSE(FolderExists(root / "Models/Imports" / name));

    // Starts again to find the item from its files. It must be there once, and not also at its old
    // place.
    Start();
    EXPECT_EQ(std::ranges::count(MyItems(), asset->id + "@1"), 1);
    asset = Make<Asset>(FurnitureCatalog::GetFurnitureById(name));
    EXPECT_TRUE(asset->furnitureInfo->entity->HasTag("Published"));
    // The polygons of the sail, which was the last model to be imported.
    EXPECT_EQ(asset->metaInfo->fbxPolyCount, 2);
    EXPECT_EQ(FurnitureAssetHelper::GetAssetBundlePath(*asset->furnitureInfo), "");
    asset->Storage().Delete();
    EXPECT_FALSE(FolderExists(root / "Models/sofas" / name));
    EXPECT_FALSE(asset->Storage().IsSaved());
}

TEST_F(Authoring, NeverTouchesTheFilesOfANeighbour) {
    Start();
    const Path shared = root / "Models/decor/1498";
    // The tree starts out empty, so the shared model is copied into it from the program's
    // resources.
    WriteFile(shared / "Model/1498.glb",
              Resources::Read("Models/decor/1498/Model/1498", Resources::Kind::Model).value());
    Picture("stays");
    const Texts neighbours = FilesIn(shared);
    // The shared model, and the neighbour's definition, meta file, picture and thumbnail.
    EXPECT_EQ(neighbours.size(), 5u);

    const auto deleted = Picture("deleted");
    WriteFile(shared / "Model/deleted.png.meta", "");
    WriteFile(shared / "Model/old.png", "old");
    // Only old.png is unused, with its 3 bytes. The .meta beside a picture in use isn't reported,
    // yet it has to go with the item, as the next listing shows.
    EXPECT_EQ(StorageOf(*deleted).GetUnusedFiles(), (std::map<Path, int64_t>{{shared / "Model/old.png", 3}}));
    BuiltinAssetStorage::DeleteFiles({shared / "Model/old.png"});
    deleted->Storage().Delete();
    EXPECT_EQ(FilesIn(shared), neighbours);

    const auto moved = Picture("moved");
    const auto sofa = FurnitureCatalog::GetFurnitureById("701");
    const Path target = root / "Models/sofas/1498-moved";
    // Another item's file is in the target folder already, so the move must not take place.
    WriteFile(target / "other.xml", "<Item/>");
    StorageOf(*moved).CorrectAssetId(sofa.Get());
    EXPECT_EQ(FilesIn(target), Texts{"other.xml"});
    DeleteFileOrFolder(target);
    Resources::Mount(root);
    // With the folder out of the way the same call succeeds. The shared model is now in both
    // places, since the neighbour still needs it.
    StorageOf(*moved).CorrectAssetId(sofa.Get());
    EXPECT_EQ(FilesIn(shared), neighbours);
    EXPECT_EQ(FilesIn(target), (Texts{"1498-moved.xml", "1498-moved_meta.json", "Model/1498.glb", "Model/moved.png",
                                      "Thumbnail/1498-moved.jpg.bytes"}));
}

TEST_F(Authoring, NeverPaintsOverThePicturesOfANeighbour) {
    Start();
    // Gives each asset a variation with the same id, 1, and a picture of the same name. In a
    // shared folder their files would collide if they were named by these alone.
    const auto addVariation = [&](Asset& asset, Color color) {
        const auto added = asset.DefaultVariation()->Clone();
        added->materialsData = {
            {"sticker", Make<MaterialData>(CustomImages::AddCustomTexture(*Texture::Of(color), "photo"), 0, 0)}};
        asset.AddVariation(added);
        EXPECT_EQ(added->id, "1");
        EXPECT_EQ(Save(asset), "");
    };
    // Reads the thumbnail and the picture by the paths that the catalog gives for the added
    // variation, and returns their bytes.
    const auto shown = [](const Asset& asset) {
        const auto info = FurnitureCatalog::GetFurnitureById(asset.id)->GetVariations().at(1);
        const AssetVariation variation(info, {});
        const Path finish = TextOf(variation.GetColorMaterial()->texturePath),
                   thumbnail = BuiltinAssetStorage::ThumbnailFile(variation);
        return std::pair(ReadFile(thumbnail).value(),
                         ReadFile(thumbnail.parent_path() / "../Model" / finish.filename()).value());
    };
    const auto first = Picture("first"), second = Picture("second");
    addVariation(*first, {0, 1, 0});
    const auto green = shown(*first);
    addVariation(*second, {0, 0, 1});
    // Saving the second asset must leave the first one's files as they were, byte for byte.
    EXPECT_TRUE(shown(*first) == green);
    EXPECT_TRUE(shown(*second).first != green.first && shown(*second).second != green.second);
    second->Storage().Delete();
    // Deleting the second must not take them away either.
    EXPECT_TRUE(shown(*first) == green);
}

TEST_F(Authoring, ADefinitionThatCantBeWrittenIsNoSuccess) {
    Start();
    const auto asset = BuiltinAssetStorage::CreateAsset();
    // Puts a folder where the XML file should go, with another inside, so that writing has to
    // fail.
    MakeFolder(Path(asset->Storage().XmlPath()) / "in the way");
    EXPECT_TRUE(Contains(Save(*asset), "can't be written"));
    EXPECT_FALSE(asset->Storage().IsSaved());
}

}  // namespace app::test
