/*
 * Checks how furniture made of parts becomes a list of variations, and how their ids, prices,
 * thumbnails and filters are worked out. A cabinet's Module names each part either outright, by
 * furnitureId and variationId, or as a list of a kind from which one is to be chosen; the choices
 * are combined, and the chosen parts give the combination its id, caption, price and countries.
 * The tests vary the files of kKitchen and read the outcome through FurnitureCatalog, while those
 * for ids and filters build their objects by hand.
 */
#include "document/catalog/ModuleInfo.h"

#include <gtest/gtest.h>

#include "TestCatalog.h"
#include "document/catalog/CatalogServices.h"
#include "document/catalog/ModuleVariations.h"
#include "document/core/XmlWriter.h"

using namespace document;

namespace {

using Texts = std::vector<std::string>;

// The variations are put in as raw XML, so attribute values within them must stand in single or
// double quotes and be escaped by the caller.
std::string Part(const std::string& tags, const std::string& variations) {
    return "<Item Width='1' Height='1' Depth='1' Tags='" + tags + "'><Variations>" + variations +
           "</Variations></Item>";
}

// A cabinet with a frame, a front and a handle to choose.
const std::map<std::string, std::string> kKitchen = {
    {"Config.xml", "<Config ModuleFurniture='Front,Handle,Frame'/>"},
    {"Models/kitchen/c1/c1.xml",
     R"(<Item Tags="Cabinet" Caption="Cabinet" Width="60" Height="90" Depth="60"><Variations>
        <Item Id="c1" Caption="Cabinet"><Module><Module name="frame" furnitureId="frame" variationId="white"/>
        <Module name="handle" list="Handle"/><Module name="front" list="Front"><Position x="50" z="20"/></Module></Module></Item>
        </Variations></Item>)"},
    {"Models/kitchen/frame/frame.xml", Part("Frame", "<Item Id='white' Price='100' OnSale='us,gb'/>")},
    {"Models/kitchen/front/front.xml", Part("Front",
                                            "<Item Id='oak' Caption='Oak' Colors='Brown' Price='50' OnSale='gb,de'/>"
                                            "<Item Id='red' Caption='Red' Colors='Red' Price='60'/>")},
    {"Models/kitchen/handle/handle.xml",
     Part("Handle", "<Item Id='bar' Caption='Bar'/><Item Id='red' Caption='Red' Colors='Red'/>")}};

TEST(ModuleVariations, CombineWhatGoesTogether) {
    const TestCatalog catalog(kKitchen);
    const auto variations = FurnitureCatalog::GetFurnitureById("c1")->GetVariations();
    Texts ids, captions;
    for (const auto& variation : variations) ids.push_back(variation->id), captions.push_back(variation->caption);
    // Two handles and two fronts would make four, but the red handle does not go with the brown
    // oak front. The bar names no colors and goes with both. The ids follow the order of the parts
    // in the file, and #1 stands for the same variation id as at position 1, counted from 0.
    EXPECT_EQ(ids, (Texts{"c1[white,bar,oak]", "c1[white,bar,red]", "c1[white,red,#1]"}));
    EXPECT_EQ(captions, (Texts{"Cabinet;Oak", "Cabinet;Red", "Cabinet;Red"}));
    // Frame 100 and oak 50 make 150, for the handle has no price. With 12 % that is 168, which
    // ends up as 170.
    EXPECT_EQ(variations[0]->Price(), 170) << "150, and 12 % for putting it together";
    // Only countries in which all parts are sold remain. Frame and oak share gb, but the bar names
    // no country, so nothing is left.
    EXPECT_EQ(variations[0]->onSale, "") << "the handle is sold nowhere";
    // Positions are in centimetres in the file, and an axis that is left out is 0.
    EXPECT_EQ(variations[0]->moduleInfo->modules.Get("front")->position, Vec3(.5f, 0, .2f));
    EXPECT_EQ(variations[0]->moduleInfo->GetModuleLayout().size(), 3u);

    XmlWriter writer;
    variations[0]->Serialize(writer, "Info");
    pugi::xml_document document;
    document.load_string(writer.Result().c_str());
    const auto read = FurnitureVariationInfo::Read(document.document_element());
    EXPECT_EQ(read->id, variations[0]->id);
    // The parts are looked up again from the stored ids, so the front that was chosen must come
    // back and not merely the cabinet.
    EXPECT_EQ(read->moduleInfo->modules.Get("front")->GetCachedVariation()->caption, "Oak");
    XmlWriter again;
    read->Serialize(again, "Info");
    EXPECT_EQ(again.Result(), writer.Result());
}

TEST(ModuleVariations, FixedPartsHaveTheirPriceToo) {
    auto files = kKitchen;
    files["Models/kitchen/c2/c2.xml"] = Part("Cabinet", R"(<Item Id="c2"><Module>
        <Module name="left" furnitureId="frame" variationId="white"/>
        <Module name="right" furnitureId="frame" variationId="white"/></Module></Item>)");
    const TestCatalog catalog(files);
    const auto variation = FurnitureCatalog::GetFurnitureById("c2")->GetVariations().at(0);
    // Two frames of 100 make 200, with 12 % 224, which ends up as 225.
    EXPECT_EQ(variation->Price(), 225);
    EXPECT_EQ(variation->onSale, "us,gb");
}

TEST(ModuleVariations, StopAtAHundred) {
    std::string many;
    // No item names colors, so each handle goes with each front: 12 times 12 would be 144
    // combinations, of which the list keeps 101.
    for (int i = 0; i < 12; ++i) many += Concat("<Item Id='", i, "' Caption='x'/>");
    auto files = kKitchen;
    files["Models/kitchen/front/front.xml"] = Part("Front", many);
    files["Models/kitchen/handle/handle.xml"] = Part("Handle", many);
    {
        // The block ends this catalog before the next is mounted, since both work on the same
        // global mounts.
        const TestCatalog catalog(files);
        EXPECT_EQ(FurnitureCatalog::GetFurnitureById("c1")->GetVariations().size(), 101u);
    }
    // A list without candidates leaves its place empty, and a cabinet with an empty place is not
    // offered at all, however many fronts there are.
    files.erase("Models/kitchen/handle/handle.xml");
    const TestCatalog catalog(files);
    EXPECT_TRUE(FurnitureCatalog::GetFurnitureById("c1")->GetVariations().empty()) << "nothing fits the handle's place";
}

// The id becomes a file name in the folder of the given thumbnail. Slashes, backslashes and dots
// are dropped, so "../../etc/a" ends as etca.jpg within F and cannot lead out of it. The closing
// bracket goes too, and a thumbnail without a folder stays as it is.
TEST(ModuleVariations, NameThumbnailsWithinTheirFolder) {
    const struct {
        const char *thumbnail, *id, *path;
    } cases[] = {{"x.jpg", "a", "x.jpg"},
                 {"F/x.jpg", "a[b]", "F/a[b.jpg"},
                 {"F/x.jpg", "c-d38-x[white-frame,20265424]", "F/c-d61-x[,50265427.jpg"},
                 {"F/x.jpg", "../../etc/a", "F/etca.jpg"},
                 {"F/x.jpg", "/a..\\b", "F/ab.jpg"}};
    for (const auto& [thumbnail, id, path] : cases) EXPECT_EQ(ModuleVariations::GetThumbnailPath(thumbnail, id), path);
}

TEST(ModuleInfo, RepeatedPartsAreCounted) {
    const TestCatalog catalog({{"Models/a/1/1.xml", "<Item Tags='x' Width='1' Height='1' Depth='1'/>"}});
    const auto variation = Make<FurnitureVariationInfo>(FurnitureCatalog::GetFurnitureById("1"));
    variation->id2 = "X";
    for (const char* id : {"B", "B", "B", "C"}) {
        const auto module = Make<ModuleInfo>();
        // The modules are kept by name, so the count so far gives each its own: m0 to m3.
        module->name = Concat("m", variation->moduleInfo->modules.Count());
        module->variationId = id;
        variation->moduleInfo->modules.Set(module->name, module);
    }
    ModuleVariations::SetModularIdAndThumbnail(*variation);
    // A repeated part is written as # and the position of the equal one just before it, counted
    // from 0: the second B points to 0, the third to 1. C is new and stands in full, and the part
    // before the bracket comes from id2.
    EXPECT_EQ(variation->id, "X[B,#0,#1,C]");
}

TEST(VariationFilter, MatchesByIdOrCaption) {
    const auto entity = [](OrderedMap<std::string> attributes) {
        const auto made = Make<Entity>();
        made->attributes = std::move(attributes);
        return made;
    };
    // A value beginning with # is compared with the Id, and with Id2 only if there is no Id, which
    // is why 13 fails although its Id2 is 12. Other values are compared with the Caption. An
    // entity without the attribute in question passes, as does any entity when the value is empty.
    const struct {
        const char* value;
        OrderedMap<std::string> attributes;
        bool isMatched;
    } cases[] = {{"", {{"Id", "1"}}, true},
                 {"#12", {{"Id", "12"}}, true},
                 {"#12", {{"Id2", "12"}}, true},
                 {"#12", {}, true},
                 {"#12", {{"Id", "13"}, {"Id2", "12"}}, false},
                 {"Oak", {{"Caption", "Oak"}}, true},
                 {"Oak", {{"Caption", "Ash"}}, false},
                 {"Oak", {}, true}};
    for (const auto& [value, attributes, isMatched] : cases)
        EXPECT_EQ(VariationFilter({"A"}, value).IsMatched(*entity(attributes)), isMatched) << value;
    EXPECT_EQ((VariationFilter({"A", "B"}, "V")).ToString(), "[A,B=V]");
}

}  // namespace
