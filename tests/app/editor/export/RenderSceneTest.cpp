/*
 * Exports the open home as an XML scene for rendering, parses it with pugixml and compares it with
 * the editor's own scene. Export() fills `scene`, which Count() and Number() then query by XPath,
 * so a test must export again after a change before it asks. Read() and Placed() bring the file's
 * coordinates back into the editor's frame, so that meshes can be compared by their boxes. Further
 * tests cover the strength of lamps and daylight, what is left out as hidden, and how a material
 * is described.
 */
#include <cstdio>

#include "app/editor/PackagedHome.h"
#include "app/editor/export/Export3dsScene.h"
#include "app/editor/export/RenderSceneNodes.h"
#include "app/editor/furnishing/FurnishedEditor.h"

namespace app {
namespace {

using Nodes = RenderSceneNodes;

// Back in the scene's frame.
Vec3 Read(const char* text) {
    // The file has z before y, so "[1,2,3]" is read as x = 1, y = 3, z = 2. Numbers that can't be
    // read stay NaN, and a NaN distance is below no limit, so such a position fails.
    Vec3 v(NAN);
    std::sscanf(text, " [%f,%f,%f]", &v.x, &v.z, &v.y);
    return v;
}

// Where a reader puts the mesh of `owner`, placed like `object`.
Box Placed(pugi::xml_node owner, pugi::xml_node object) {
    const auto mesh = owner.child("Mesh");
    const Vec3 position = Read(object.child_value("Position")), turn = Read(object.child_value("Rotation"));
    // Without a pivot of its own the mesh is turned and scaled about the object's position.
    const Vec3 pivot = mesh.child("Pivot") ? Read(mesh.child_value("Pivot")) : position;
    Box box;
    // The pivot is taken off first, then the vertex is scaled, turned and moved to its place;
    // another order would give another box. The turn about y is stored as 180 minus the editor's,
    // so 180 in the file means not turned.
    for (const auto part : mesh.child("Vertices"))
        for (const std::string& vertex : Split(part.child_value(), ", ", false))
            box.Grow(position + FromEuler(turn.x, 180 - turn.y, turn.z) *
                                    ((Read(vertex.c_str()) - pivot) * Read(object.child_value("Scale"))));
    return box;
}

bool IsSame(const Box& a, const Box& b) { return glm::distance(a.min, b.min) + glm::distance(a.max, b.max) < .005f; }

class RenderScene : public FurnishedEditor {
protected:
    void Export(const Export3dsScene::Options& options = {}) {
        // Loading drops the tree of the export before, and with it the nodes that were taken from
        // it.
        ASSERT_TRUE(scene.load_string(Export3dsScene::ExportAsXml(&Session(), options).value().c_str()));
    }
    int Count(const std::string& path) const { return int(scene.select_nodes(path.c_str()).size()); }
    // A path that finds nothing gives 0, so a light that is left out reads the same as one of
    // strength 0.
    int Number(const std::string& path) const { return scene.select_node(path.c_str()).node().text().as_int(); }
    // The slashes on both sides keep one id from matching a longer one that contains it.
    static std::string Item(const std::string& id) { return "//*[contains(Path,'/" + id + "/')]"; }

    pugi::xml_document scene;
};

TEST_F(RenderScene, AFurnishedHomeIsWholeAndInItsPlace) {
    LogCapture log;
    Open3D(PackagedHome("Tutorial"));
    Change([] {});
    Export();
    EXPECT_EQ(Count("/Scene[@Version=3]/Level/Ceiling[CeilingObject and Mesh]"), FirstLevel().Rooms().Count());
    // There is one floor more than there are rooms. It comes first, and the check of the rooms'
    // floors below passes over it.
    EXPECT_EQ(Count("/Scene/Level/Floor[Mesh and Material]"), FirstLevel().Rooms().Count() + 1);

    // Every model, modules too.
    int models = 0;
    for (const auto* shown : Session().building->Owner().GetAllBelow<DraggableFurnitureController>()) {
        if (!shown->Info() || !shown->Info()->IsAsset() || shown->Info()->IsWall()) continue;
        // Openings and curtains that aren't shown needn't be in the file, so they aren't looked
        // for.
        if ((shown->Info()->IsOpening() || shown->Info()->IsCurtains()) && !shown->IsShown()) continue;
        models++;
        EXPECT_TRUE(std::ranges::any_of(
            scene.select_nodes(Concat("//*[Path='", shown->Info()->path, "']").c_str()),
            [&](const auto& found) {
                const auto element = found.node();
                const Vec3 turn = Read(element.child_value("Rotation"));
                const Quat rotation = shown->Owner().Rotation() * FromEuler(shown->Info()->rotation);
                const Vec3 scale = shown->Asset()->WorldScale() / shown->InitialScale();
                // A quaternion and its negative are the same turn, hence the abs. The limit .9999
                // allows for 2 * acos(.9999), about 1.6 degrees. Variations and curtains are
                // spared the comparison of scales.
                return glm::distance(Read(element.child_value("Position")), shown->Asset()->Position()) < .001f &&
                       std::abs(glm::dot(FromEuler(turn.x, 180 - turn.y, turn.z), rotation)) > .9999f &&
                       (shown->Info()->IsMultiproductVariation() || shown->Info()->IsCurtains() ||
                        glm::distance(Read(element.child_value("Scale")), scale) < .01f);
            }))
            << shown->Info()->id;
    }
    EXPECT_GT(models, 20);

    // Every mesh lies where the scene has one.
    std::vector<Box> drawn;
    for (const auto* renderer : Session().building->Owner().GetAllBelow<MeshRenderer>()) {
        Box& box = drawn.emplace_back();
        if (renderer->SharedMesh())
            for (const Vec3 point : renderer->SharedMesh()->positions) box.Grow(renderer->Owner().ToWorld(point));
    }
    for (const auto& found : scene.select_nodes("//*[Mesh/Vertices/Part/text() and not(self::Floor)]")) {
        // Walls and ceilings keep their place in a child node; the others carry it themselves.
        const auto owner = found.node(), object = owner.select_node("WallObject|CeilingObject").node();
        const Box box = Placed(owner, object ? object : owner);
        EXPECT_TRUE(std::ranges::any_of(drawn, [&](const Box& each) { return IsSame(each, box); })) << owner.path();
    }
    // A floor has no place of its own: its vertices are the world's.
    for (const auto& found : scene.select_nodes("/Scene/Level/Floor[position() > 1]")) {
        Box box;
        for (const auto part : found.node().child("Mesh").child("Vertices"))
            for (const std::string& vertex : Split(part.child_value(), ", ", false)) box.Grow(Read(vertex.c_str()));
        EXPECT_LT(box.Size().y, .001f);
        EXPECT_TRUE(std::ranges::any_of(drawn, [&](const Box& each) { return IsSame(each, box); })) << "a floor";
    }
    for (const auto& found : scene.select_nodes("//VariationXml"))
        EXPECT_TRUE(pugi::xml_document().load_string(found.node().child_value()));
    EXPECT_GT(Count("//Wall/Material[Color='204,204,204']"), 3) << "white outer walls";
    EXPECT_FALSE(log.Contains("null"));
}

TEST_F(RenderScene, LampsAreBalancedAgainstWindows) {
    Open3D();
    for (const auto& side : RoomShown().WallSides()) side->SetMaterial(Make<MaterialData>(Color(.5f, .5f, .5f)));
    Change([] { RoomShown().Ceiling()->AddDefaultLight(); });
    const auto window = Put("011", Face({0, 0, 1}).Side(), {0, 1});
    Look({2, 1.5f, 1}, {2, 1.5f, 4});
    const float area = window->Width() * window->Height(), lamp = 3000 * 3.8f / 4.1231055f;
    // The lamp comes to about 2765. Full brightness multiplies daylight by 8 and lamps by the root
    // of 8, the lowest divides by the same. Lamps stay between 1000 and 20000: 2765 / 2.83 = 978
    // is raised to 1000, and 5 * 2.83 * 2765, about 39100, is cut to 20000.
    const struct {
        Export3dsScene::Options options;
        float daylight, lamp;
    } cases[] = {{{}, 1500 * area, lamp},
                 {{.nightMode = true}, 0, 5 * lamp},
                 {{.brightness = 100}, 8 * 1500 * area, std::sqrt(8.f) * lamp},
                 {{.brightness = 0}, 1500 * area / 8, 1000},
                 {{.brightness = 100, .nightMode = true}, 0, 20000}};
    for (const auto& each : cases) {
        Export(each.options);
        // The tolerance is a tenth of the value, so at night, with 0 expected, it has to be
        // exactly 0.
        EXPECT_NEAR(Number("//Opening/Light/Intensity"), each.daylight, each.daylight * .1f);
        EXPECT_NEAR(Number("//Ceiling/Furniture/Light/Intensity"), each.lamp, 2);
    }
}

TEST_F(RenderScene, APhotoLeavesOutWhatWallsHide) {
    Open3D(PlanOfRooms(2, 1));
    Put("701", *RoomNumber(0).Floor(), {2, 3});
    Put("741", *RoomNumber(1).Floor(), {6, 2});
    Look({.5f, 1.5f, .5f}, {6, 1, 2});
    Export({.optimizeScene = true});
    EXPECT_EQ(Count(Item("701") + "[not(@Visible)]"), 1);
    // It lies in the direction of view, but the wall between the rooms covers it, so it is missing
    // from the file altogether.
    EXPECT_EQ(Count(Item("741")), 0);
    EXPECT_LT(glm::distance(Read(scene.select_node("//Camera/Position").node().child_value()), {.5f, 1.5f, .5f}),
              .001f);

    // Each side of the wall has its own material, so both the first room's face and the second
    // room's must be made transparent.
    Change([] {
        for (const auto& side : {Ref(&Face({1, 0, 0}).Side()), Ref(&Face({-1, 0, 0}, 1).Side())})
            side->SetMaterial(Make<MaterialData>(Color(1, 1, 1, .3f)));
    });
    Export({.optimizeScene = true});
    EXPECT_EQ(Count(Item("741")), 1) << "behind glass";

    // The camera now stands outside, at z = -3, with the front wall between it and the first room.
    Look({2, 2, -3}, {2, 1, 2});
    Export({.optimizeScene = true});
    EXPECT_EQ(Count(Item("701") + "[not(@Visible)]"), 1) << "behind a wall that is cut away";
}

TEST(RenderSceneMaterial, SaysOnlyWhatIsSet) {
    const auto describe = [](const MaterialData& material, bool forVariation = false) {
        std::string text;
        for (const auto& [key, value] : Nodes::GetMaterialInfo(material, forVariation, false, {2, 1}))
            if (key != "Type") text += key + "=" + value + " ";
        return text;
    };
    const auto red = Make<MaterialData>(Color(1, 0, .5f)), tiles = Make<MaterialData>("t.jpg", 30, 40);
    // The size in the description grows with the last argument, {2, 1}: 30 * 2 = 60 wide and 40 *
    // 1 = 40 high.
    red->SetTiling({2, 2}), tiles->SetTiling({2, 2});
    tiles->shininess = 0, tiles->rotation = 90, tiles->renderAttributes.Set("><x", "1");
    // Half of 255 is rounded up to 128, or 80 in the hex form that variations use. The attribute
    // named "><x" appears in none of the texts for the tiles, as it can't be an XML name.
    EXPECT_EQ(describe(*red), "Color=255,0,128 Refraction=0 Tiling=[2,2] ");
    EXPECT_EQ(describe(*red, true), "Color=#FF0080 Refraction=0 Tiling=[2,2] ");
    EXPECT_EQ(describe(*tiles, true), "Source=t.jpg Width=60 Height=40 Shininess=0 Refraction=0 Angle=90 ");
    // Refraction is what the alpha leaves: (1 - .2) * 255 = 204, and 0 for an opaque colour.
    EXPECT_EQ(describe(*Make<MaterialData>(Color(1, 1, 1, .2f))), "Color=255,255,255 Refraction=204 ");
}

}  // namespace
}  // namespace app
