/*
 * Checks how the category tree is trimmed for a room and an edition, how categories are found by
 * name or by tags and split into groups, and how typed search words are normalised. The cleanup
 * tests hand a parsed XML tree straight to the storage, while the others put their files into a
 * TestCatalog first and then ask static functions. Those functions take no catalog argument, so
 * the TestCatalog has to be built before the first call and stay in scope until the last one.
 */
#include <gtest/gtest.h>

#include "TestCatalog.h"
#include "document/catalog/CatalogServices.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "engine/base/Log.h"

using namespace document;

namespace {

using Texts = std::vector<std::string>;

Texts Names(const FurnitureCategoriesStorage::Categories& categories) {
    Texts names;
    for (const auto& category : categories) names.push_back(category->name);
    return names;
}

// All names of a prepared tree: "Seats(Sofas Chairs) Beds".
std::string Tree(pugi::xml_node node) {
    // Works from the leaves up: a leaf yields an empty string, so its parent adds no parentheses,
    // and siblings are joined by one space in document order. A moved category therefore changes
    // the text as much as a missing one.
    Texts parts;
    for (const auto child : node.children()) {
        const std::string below = Tree(child);
        parts.push_back(child.attribute("name").value() + (below.empty() ? "" : "(" + below + ")"));
    }
    return Join(parts, " ");
}

TEST(FurnitureCategoriesStorage, FollowsTheRoomAndTheEdition) {
    const char* const catalog = R"(<Catalog><Category name="Seats" expandfor="livingroom"><Category name="Sofas"/>
        <Category name="Chairs" aliases="seat"/></Category><Category name="Beds" topfor="bedroom,kids"/>
        <Category name="Hobs" room="kitchens,cafe"/><Category name="Toys" room="!kitchens"/><Category name="Other Rooms"/></Catalog>)";
    // In the first case Beds moves to the front through topfor, and Hobs, meant for kitchens and
    // cafes, moves below Other Rooms. The edition "bedroom" drops Hobs instead, together with the
    // empty Other Rooms. An empty room counts as a match for topfor, expandfor and a plain room
    // list, but not for a negated one, so Toys ends up below Other Rooms.
    const struct {
        const char *edition, *room, *tree;
    } cases[] = {
        {"all", "bedroom", "Beds Seats(Sofas Chairs) Toys Other Rooms(Hobs)"},
        {"bedroom", "bedroom", "Beds Seats(Sofas Chairs) Toys"},
        {"all", "kitchens", "Seats(Sofas Chairs) Beds Hobs Other Rooms(Toys)"},
        {"all", "livingroom", "Sofas Chairs Beds Toys Other Rooms(Hobs)"},
        {"kitchen", "cafe", "Seats(Sofas Chairs) Beds Hobs Toys"},
        {"all", "", "Beds Sofas Chairs Hobs Other Rooms(Toys)"},
    };
    for (const auto& [edition, room, tree] : cases) {
        // Parsed anew for each case because the cleanup edits the tree in place.
        pugi::xml_document document;
        document.load_string(catalog);
        FurnitureCategoriesStorage::CleanupCategories(edition, room, document.document_element());
        EXPECT_EQ(Tree(document.document_element()), tree) << edition << " " << room;
        // The room is a plain character pointer, so it needs the std::string to be compared by
        // content. For this room Seats is replaced by its children, and its name lives on as an
        // added alias, turning "seat" into "seat,Seats".
        if (room == std::string("livingroom"))
            EXPECT_STREQ(
                document.document_element().find_child_by_attribute("name", "Chairs").attribute("aliases").value(),
                "seat,Seats");
    }
}

TEST(FurnitureCategoriesStorage, RemovesExcludedCategoriesWithinExcludedOnes) {
    std::string catalog = "<Catalog><Category name='Beds'/>";
    // Outer and inner category are both excluded. Removing the outer node destroys the inner one
    // with it, so a cleanup that still held the inner node would then work on a destroyed one.
    for (int i = 0; i < 2000; i++)
        catalog += "<Category name='Hobs' room='kitchens'><Category name='Gas' room='kitchens'/></Category>";
    pugi::xml_document document;
    document.load_string((catalog + "<Category name='Other Rooms'/></Catalog>").c_str());
    FurnitureCategoriesStorage::CleanupCategories("bedroom", "bedroom", document.document_element());
    EXPECT_EQ(Tree(document.document_element()), "Beds");
}

const std::map<std::string, std::string> kTree = {
    {"Catalog.xml", R"(<Catalog>
    <Category name="Seats" thumbnailPhoto="0"><Category name="Sofas" tags="Sofa|Couch,Soft" thumbnailPhoto="1"/>
        <Category name="Chairs" tags="Chair" filter="Wood" thumbnailPhoto="2"/><Category name="Secret" tags="Chair" hidden="true" thumbnailPhoto="3"/></Category>
    <Category name="&quot;Kids'&quot; &amp; co" tags="Toy"/><Category name="Brands"><Category name="IKEA" thumbnail="i"/><Category name="Acme" tags="BrandAcme" thumbnail="a"/></Category>
    <Category name="Other Rooms"/></Catalog>)"},
    {"Config.xml", R"(<Config><Filters><Filter name="Wood" showCaption="True">
    <Item tags="Oak, Brown" thumbnailColor="1,2,3"/><Item tags="Ash" caption="Pale" thumbnail="t"/></Filter></Filters></Config>)"}};

TEST(FurnitureCategoriesStorage, FindsByNameAndByTags) {
    using Storage = FurnitureCategoriesStorage;
    const TestCatalog catalog(kTree);
    EXPECT_EQ(Names(Storage::GetSubcategories(CategoryInfo())),
              (Texts{"Seats", "\"Kids'\" & co", "Brands", "Other Rooms"}));
    // This name contains both kinds of quote, which a single XPath string literal cannot hold.
    EXPECT_EQ(Storage::GetCategoryTags("\"Kids'\" & co"), Texts{"Toy"}) << "any name can be asked for";
    // Pasted between single quotes into an XPath condition, this text would match every category;
    // taken as a name it matches none.
    EXPECT_FALSE(Storage::GetCategory("x' or '1'='1"));
    // Sofas asks for Soft and for either Sofa or Couch. The additional Floor does no harm.
    EXPECT_EQ(Names(Storage::GetCategoriesByTags({"Couch", "Soft", "Floor"})), Texts{"Sofas"});
    EXPECT_EQ(Names(Storage::GetCategoriesByTags({"Chair"})), Texts{"Chairs"}) << "hidden ones aren't offered";
    EXPECT_EQ(Names(Storage::GetCategoriesByTags({"Toy"})), Texts{"\"Kids'\" & co"}) << "unless there is no other";
    // A path runs from the outermost category down to the match.
    EXPECT_EQ(Names(Storage::GetCategoryPathsByTags({"Chair"}, false, true)[0]), (Texts{"Seats", "Chairs"}));
    EXPECT_TRUE(Storage::GetCategoriesByTags({"BrandAcme", "Lamp"}).empty());
    // The first brand has no tags, so its key comes from its name, with the capitals after the
    // first letter lowered.
    EXPECT_EQ(Storage::GetBrandThumbnails(),
              (std::map<std::string, std::string>{{"BrandIkea", "i"}, {"BrandAcme", "a"}}));
}

TEST(CategoryInfo, IsSplitIntoGroups) {
    const TestCatalog catalog(kTree);
    const auto sofas = FurnitureCategoriesStorage::GetCategory("Sofas"),
               chairs = FurnitureCategoriesStorage::GetCategory("Chairs");
    // The tags "Sofa|Couch,Soft" give one group for each alternative, and Soft is repeated in
    // both.
    ASSERT_EQ(sofas->Groups().size(), 2u);
    EXPECT_EQ(sofas->Groups()[1]->Tags(), (Texts{"Couch", "Soft"}));
    // The two items of the Wood filter take the places 1 and 2, after a first group.
    ASSERT_EQ(chairs->Groups().size(), 3u);
    // The category's own tag comes first, followed by the trimmed tags of the filter item.
    EXPECT_EQ(chairs->Groups()[1]->Tags(), (Texts{"Chair", "Oak", "Brown"}));
    // Without a caption the first tag of the item serves as the title; the Ash item has one and is
    // called Pale.
    EXPECT_EQ(chairs->Groups()[1]->title, "Oak");
    EXPECT_EQ(chairs->Groups()[1]->thumbnailPhoto, "1,2,3");
    EXPECT_EQ(chairs->Groups()[2]->title, "Pale");
}

TEST(FurnitureSearchStorage, UnderstandsWhatPeopleType) {
    const TestCatalog catalog(
        {{"Catalog.xml", "<Catalog><Category name='Lamps' aliases='light'/><Category name='Other Rooms'/></Catalog>"},
         {"SearchAliases/FurnitureSearchAliases.txt",
          "Couch;Sofa\r\ntvstand;tv stand\nchair;\none;two\ntwo;one\nnonsense\n"}});
    // Aliases work in one direction: couch brings sofa, but sofa doesn't bring couch. The lines
    // for one and two point at each other and must not loop. A misspelt word stays in front of its
    // correction, whether a letter is wrong, extra or missing.
    const struct {
        Texts typed, fixed;
    } cases[] = {
        {{"the", "sofas", "is"}, {"sofa"}}, {{"couches"}, {"couch", "sofa"}},
        {{"sofq"}, {"sofq", "sofa"}},       {{"soffa"}, {"soffa", "sofa"}},
        {{"sfa"}, {"sfa", "sofa"}},         {{"tvstand"}, {"tvstand", "tv", "stand"}},
        {{"lights"}, {"light", "lamp"}},    {{"one"}, {"one", "two"}},
        {{"glass", "glass"}, {"glass"}},    {{}, {}},
    };
    // Has to exist before the first lookup, as the complaint about the malformed alias line is
    // expected while the loop runs.
    const LogCapture log;
    for (const auto& [typed, fixed] : cases)
        EXPECT_EQ(FurnitureSearchStorage::GetFixedKeywords(typed), fixed) << Join(typed, " ");
    EXPECT_TRUE(log.Contains("nonsense"));
    for (const auto& [many, one] : {std::pair("s", ""), {"shelves", "shelf"}, {"children's", "children"}})
        EXPECT_EQ(FurnitureSearchStorage::ToSingleNumber(many), one);
    // A possessive ending stays on its word, where ToSingleNumber can strip it, but the French
    // elision is split.
    EXPECT_EQ(GetWords("the children's lit d'enfant"), (Texts{"the", "children's", "lit", "d", "enfant"}));
    EXPECT_EQ(GetWords("KitchenCabinets/wall-unit"), (Texts{"Kitchen", "Cabinets", "wall", "unit"}));
}

}  // namespace
