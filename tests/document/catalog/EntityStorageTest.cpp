/*
 * Follows catalog entities from their XML to the lookups built on them. EntityReader turns an
 * element into an Entity, the index writer lists ids, tags and words in text files, and
 * EntityStorage answers by id, path, tag or search word. The storage is a single shared instance,
 * so tests that need files build a TestCatalog before they ask it. Other tests cover damaged
 * input, entities saved or deleted at run time, and the search for the data root.
 */
#include "document/catalog/EntityStorage.h"

#include <gtest/gtest.h>

#include "TestCatalog.h"
#include "document/catalog/EntityReader.h"
#include "document/catalog/FileSystem.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"

using namespace document;

namespace {

// Keeps the order of the list, so the comparisons below check the sorting as well as the content.
std::vector<std::string> Paths(const EntityList& entities) {
    std::vector<std::string> paths;
    for (const auto& entity : entities) paths.push_back(entity->path);
    return paths;
}

using Texts = std::vector<std::string>;

// The entity outlives the XML document, which is gone on return. Parent folder and id are fixed,
// which gives the path Models/a/1, and the result is null for an element that isn't an entity.
Ref<Entity> Parse(const std::string& xml) {
    pugi::xml_document document;
    document.load_string(xml.c_str());
    return EntityReader::Read(document.document_element(), {}, {.parentPath = "Models/a", .id = "1"});
}

TEST(EntityReader, ReadsTagsDatesAndPlacement) {
    // The clock is shared by the whole process. With this date the item below is ten days old, as
    // 2024 has a 29 February.
    Clock::SetUtcNow([] { return Clock::Join({2024, 3, 1}); });
    const auto item = Parse(R"(<Item Tags="Sofa, Soft ,IsNew" Collection="Nordic Line/Oak" Added="2024-02-20" Id="7">
        <Position x="50" z="-20"/><Rotation y="90"/><Description><en>Soft</en><de/></Description></Item>)");
    Clock::SetUtcNow({});
    // IsNew is written in the file and the date is recent as well, yet the tag is expected once.
    // Each part of the collection between slashes becomes a tag of its own, without its spaces.
    EXPECT_EQ(item->tags, (Texts{"Sofa", "Soft", "IsNew", "CollectionNordicLine", "CollectionOak"}));
    // The path uses the id handed to the reader, although the Id attribute says 7.
    EXPECT_EQ(item->path, "Models/a/1");
    EXPECT_EQ(item->attributes.Get("Id"), "7");
    // The text of a nested element is stored under both element names joined together; the empty
    // one leaves no entry.
    EXPECT_EQ(item->attributes.Get("Descriptionen"), "Soft");
    EXPECT_FALSE(item->attributes.Has("Descriptionde"));
    // Positions are divided by 100, so 50 becomes .5, and the missing y counts as 0.
    EXPECT_TRUE(AlmostEqual(item->position, Vec3(.5f, 0, -.2f)));
    EXPECT_EQ(item->scale, Vec3(1));
    EXPECT_FALSE(Parse("<Thing/>"));
}

TEST(EntityReader, VariationsTakeTheDefaultsOfTheirGroup) {
    const auto item = Parse(R"(<Item Model="a.glb">
        <Variations For="1" Price="10"><Item Id="a"/><Other/><Item Id="b" Price="20"/></Variations>
        <Variations For="2" Source="Textures/wood"/>
        <Module name="frame"><Position x="100"/></Module></Item>)");
    // Stops the test here on a wrong count, since the indexes below would be out of range.
    ASSERT_EQ(item->variations.size(), 2u);
    const auto& items = item->variations[0].items;
    ASSERT_EQ(items.size(), 2u);
    // The group's Price fills in for the first item, while the second keeps its own 20. The
    // unknown element between them is skipped.
    EXPECT_EQ(items[0]->attributes.Get("Price"), "10");
    EXPECT_EQ(items[1]->attributes.Get("Price"), "20");
    EXPECT_EQ(item->variations[1].source, "Textures/wood");
    // One module still leaves the item a piece of its own; with two, as in the last check, it no
    // longer counts as one.
    EXPECT_TRUE(item->IsMaterialOrFurniture());
    EXPECT_EQ(item->Children()[0]->position, Vec3(1, 0, 0));
    EXPECT_FALSE(Parse(R"(<Item Model="a.glb"><Module name="a"/><Module name="b"/></Item>)")->IsMaterialOrFurniture());
}

TEST(Entity, ResolvesPathsAgainstItsFolder) {
    const auto item = Parse("<Item><Item/></Item>");
    // Relative paths start at the folder Models/a, not at the entity's path Models/a/1, and ".."
    // is folded away. Paths already below Assets/Resources, web addresses and the empty path come
    // back unchanged.
    const struct {
        const char *path, *resolved;
    } cases[] = {{"wood.jpg", "Assets/Resources/Models/a/wood.jpg"},
                 {"../b/wood.jpg", "Assets/Resources/Models/b/wood.jpg"},
                 {"Assets/Resources/x.jpg", "Assets/Resources/x.jpg"},
                 {"https://a.example/x.jpg", "https://a.example/x.jpg"},
                 {"", ""}};
    for (const auto& [path, resolved] : cases) {
        EXPECT_EQ(item->ResolveFilePath(path), resolved);
        EXPECT_EQ(item->Children()[0]->ResolveFilePath(path), resolved) << "a nested entity has its parent's folder";
    }
}

TEST(EntityStorage, FindsByIdByKeyAndByTag) {
    const TestCatalog catalog(
        {{"Models/sofas/021/021.xml", R"(<Item Model="a" Tags="Sofa,Leather" Caption="Big sofa"/>)"},
         {"Models/chairs/022/022.xml", R"(<Item Model="a" Tags="Chair,Leather"/>)"},
         {"Models/chairs/023/023.xml", R"(<Item Model="a" Tags="Chair,Debug"/>)"},
         {"Textures/wood.xml", R"(<Items><Item Id="oak" Color="#000000"/><Item Color="#ffffff"/></Items>)"}});
    EntityStorage& storage = EntityStorage::Instance();
    // The id comes from the file name, as the XML states none.
    EXPECT_EQ(storage.Get("021")->path, "Models/sofas/021/021");
    EXPECT_EQ(storage.Get("Models/chairs/022/022")->id, "022");
    // A folder can be asked for like an entity and gives access to what lies in it, just as a file
    // with a list of items does.
    EXPECT_EQ(storage.Get("Models/chairs")->FindMaterialOrFurniture().size(), 2u);
    EXPECT_EQ(storage.Get("Textures/wood")->FindMaterialOrFurniture().size(), 2u);

    // All entries of the list must match, and "|" or a space inside an entry separates
    // alternatives. Alternatives also set the order: Sofa before Chair puts the sofa first,
    // although its path sorts last. A search ignores case and reads captions, so BIG finds the
    // sofa, while a tag lookup for Big finds nothing. An empty list gives all models sorted by
    // path, without the textures.
    const struct {
        Texts tags;
        bool isSearch;
        Texts found;
    } cases[] = {
        {{"Sofa|Chair", "Leather"}, false, {"Models/sofas/021/021", "Models/chairs/022/022"}},
        {{"Leather", "Chair Table"}, false, {"Models/chairs/022/022"}},
        {{"BIG"}, true, {"Models/sofas/021/021"}},
        {{"Big"}, false, {}},
        {{}, false, {"Models/chairs/022/022", "Models/chairs/023/023", "Models/sofas/021/021"}},
    };
    for (const auto& [tags, isSearch, found] : cases)
        EXPECT_EQ(Paths(storage.Get(tags, isSearch)), found) << Join(tags, ",");

    const LogCapture log;
    EXPECT_FALSE(storage.Get("nothing"));
    EXPECT_TRUE(log.Contains("No such model: nothing"));
}

TEST(EntityStorage, ADamagedFileCostsOnlyItself) {
    TestCatalog catalog({{"Models/a/1/1.xml", R"(<Item Model="a" Tags="Sofa"/>)"},
                         {"Models/a/2/2.xml", R"(<Item Model="a" Tags="Sofa"/>)"},
                         {"Models/b/1/1.xml", R"(<Item Model="a" Tags="Lamp"/>)"}});
    // Damaged after the catalog was built, so the tag Sofa still leads to this file and the
    // failure shows up only on loading.
    catalog.Replace("Models/a/1/1.xml", "<Item");
    const LogCapture log;
    EXPECT_EQ(Paths(EntityStorage::Instance().Get({"Sofa"}, false)), Texts{"Models/a/2/2"});
    EXPECT_TRUE(log.Contains("Unable to load Models/a/1/1.xml"));
    // Two files share the id 1. The first one decides even though it can't be read, so the result
    // is null and not the lamp.
    EXPECT_FALSE(EntityStorage::Instance().Get("1")) << "the first of its files is the one that counts";
    EXPECT_TRUE(log.Contains("Multiple IdMapping entity(2) for '1'"));
}

TEST(EntityStorage, AMissingListItemGivesWhiteOrTheFirst) {
    // When b is asked for, paint falls back to white even though a comes first, and wood gives
    // oak, the only item it has.
    const TestCatalog catalog({{"Textures/paint/a.xml", "<Item Color='#000000'/>"},
                               {"Textures/paint/white.xml", "<Item Color='#ffffff'/>"},
                               {"Textures/wood/oak.xml", "<Item Color='#ffffff'/>"}});
    EntityStorage& storage = EntityStorage::Instance();
    EXPECT_EQ(storage.Get("Textures/paint", "a")->id, "a");
    EXPECT_EQ(storage.Get("Textures/paint", "b")->id, "white");
    EXPECT_EQ(storage.Get("Textures/wood", "b")->id, "oak");
}

TEST(EntityStorage, EditedAssetsAreFoundUntilTheyAreDeleted) {
    const TestCatalog catalog({{"Models/a/1/1.xml", R"(<Item Model="a" Tags="Sofa"/>)"}});
    EntityStorage& storage = EntityStorage::Instance();
    const auto mine = Make<Entity>();
    mine->path = "Models/Imports/9";
    mine->tags = {"Sofa", "Mine"};
    // Registers the entity under its tags and under the last part of its path, so "9" finds it
    // without an id having been set.
    storage.SaveEntity(mine->path, mine);
    EXPECT_EQ(storage.Get({"Sofa"}, false).size(), 2u);
    EXPECT_EQ(storage.Get("9"), mine);
    storage.DeleteEntity(mine->path, false);
    EXPECT_EQ(storage.Get({"Sofa"}, false).size(), 1u);
    // No other entity had this tag, so its entry has to disappear from the shared mapping and not
    // stay behind empty.
    EXPECT_FALSE(EntityStorage::TagMapping().Has("Mine"));
}

TEST(TextIndex, DamagedLinesAreLeftOut) {
    const LogCapture log;
    // A line is a key, a colon and files separated by semicolons. Two lines count as errors: the
    // one without a colon and the second Sofa, whose file is dropped in favour of the first. The
    // blank line and the closing semicolon are accepted silently.
    const TextIndex index(MappedText(std::string("Sofa:a.xml;b.xml\r\n\r\nnonsense\nSofa:d.xml\nLamp:e.xml;")),
                          "TagsIndex");
    EXPECT_EQ(index.Find("Sofa"), (Texts{"a.xml", "b.xml"}));
    EXPECT_EQ(index.Find("Lamp"), Texts{"e.xml"});
    EXPECT_EQ(log.Count(Log::Channel::Error), 2);
}

TEST(CatalogIndexWriter, ListsIdsTagsAndWords) {
    const TestCatalog catalog(
        {{"Models/a/1/1.xml", R"(<Item Tags="CornerSofa" Caption="Grey corner" Added="2020-01-01"/>)"},
         {"Models/a/2/2.xml", R"(<Item Tags="Lamp"/>)"},
         {"Models/a/2/readme.txt", "no"}});
    EXPECT_EQ(catalog.Read("Index"), "Models/a/1/1.xml\nModels/a/2/2.xml\n");
    EXPECT_EQ(catalog.Read("EntityIndex"), "1:Models/a/1/1.xml\n2:Models/a/2/2.xml\n");
    // The line with the empty key lists all items, which serves a lookup without tags. IsNew is
    // listed even for a date in 2020, so this index alone doesn't tell that an item is still new.
    EXPECT_EQ(catalog.Read("TagsIndex"),
              ":Models/a/1/1.xml;Models/a/2/2.xml\nCornerSofa:Models/a/1/1.xml\nIsNew:Models/a/1/1.xml\nLamp:Models/a/"
              "2/2.xml\n");
    // The equals sign marks a whole caption in lower case. CornerSofa is listed whole and by its
    // parts, and corner names the file once although caption and tag both contain it.
    EXPECT_EQ(catalog.Read("KeywordsIndex"),
              "=grey "
              "corner:Models/a/1/1.xml\ncorner:Models/a/1/1.xml\ncornersofa:Models/a/1/1.xml\ngrey:Models/a/1/"
              "1.xml\nlamp:Models/a/2/2.xml\n"
              "sofa:Models/a/1/1.xml\n");
}

TEST(FileSystem, TheDataRootIsFoundAboveATemporaryFolder) {
    const TemporaryFolder folder;
    MakeFolder(folder / "Project/Assets/Resources");
    // Uses forward slashes on every platform, so the expected roots can be appended as plain text.
    const std::string base = folder.Get().generic_string();
    // Only Project has a data folder, and it is found from below its Temp folder. A name that
    // merely begins with Temp doesn't count, and without data above it the working folder itself
    // becomes the base.
    const struct {
        const char *working, *root;
    } cases[] = {{"/Project/Temp/Build", "/Project/Assets/Resources"},
                 {"/Other", "/Other/Assets/Resources"},
                 {"/Templates/x", "/Templates/x/Assets/Resources"},
                 {"/Temp", "/Temp/Assets/Resources"}};
    for (const auto& [working, root] : cases) EXPECT_EQ(FileSystemFactory::RootPath(base + working), base + root);
}

}  // namespace
