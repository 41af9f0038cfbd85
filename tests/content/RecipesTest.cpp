/*
 * Checks the shape builders by their volume, the recipe language by small texts, and then the
 * catalog's own recipes as a whole. The volume helpers turn a closed surface into one signed
 * number that can be compared with a product of sizes. Small texts go through a temporary folder
 * into a book, which is then built into shapes by material slot. The catalog tests read their
 * recipes and finishes from the content folder once, share them through two functions, and look at
 * the built shapes, at the looks or at the definition written from them.
 */
#include <gtest/gtest.h>

#include <pugixml.hpp>
#include <set>

#include "content/CatalogFiles.h"
#include "content/ColorFamily.h"
#include "engine/base/Text.h"

namespace content {
namespace {

// The space inside a closed surface; negative when it is turned inside out.
double VolumeOf(const Shape& shape) {
    // The sum is kept in double because many small terms of both signs are added.
    double volume = 0;
    for (size_t i = 0; i < shape.triangles.size(); i += 3) {
        const Vec3 a = shape.points[shape.triangles[i]], b = shape.points[shape.triangles[i + 1]],
                   c = shape.points[shape.triangles[i + 2]];
        // A triangle and the origin span a tetrahedron with the signed volume a·(b×c)/6. Over a
        // closed surface the parts outside it cancel, wherever the origin lies. With a hole in the
        // surface the result would depend on the place of the shape.
        volume += double(glm::dot(a, glm::cross(b, c))) / 6;
    }
    return volume;
}

// Gives 1 for the expected volume and about -1 for the same shape turned inside out, so one
// tolerance suits large and small shapes alike.
double Share(const Shape& shape, double of) { return VolumeOf(shape) / of; }

TEST(Shapes, AreClosedAndLookOutwards) {
    // 40 * 20 * 10 is 8000, and without rounding nothing is missing, hence the narrow tolerance.
    EXPECT_NEAR(Share(RoundedBox({40, 20, 10}, 0, 1), 8000), 1, 1e-4);
    // Rounded edges take a little away, so from .96 to 1 of the full box is accepted.
    EXPECT_NEAR(Share(RoundedBox({40, 20, 10}, 1, 3, {3, 2, 4}), 8000), .98, .02);
    EXPECT_NEAR(Share(RoundedBox({10, 20, 40}, 1, 3), 8000), .98, .02);
    EXPECT_NEAR(Share(RoundedBox({40, 20, 10}, 1, 2, {12, 1, 1}).BendWidth(120), 8000), .95, .1);
    // A cylinder of radius 10 and height 10 holds 3.1416 * 100 * 10.
    EXPECT_NEAR(Share(Loft({{0, 20, 20}, {10, 20, 20}}, 64, 0), 1000 * 3.1416), 1, .01);
    // The section is 2 * 2 = 4 and the path measures 50 + 30 = 80; 78 leaves a little for the
    // corner that the bend cuts off.
    EXPECT_NEAR(Share(Tube({{0, 0, 0}, {0, 50, 0}, {30, 50, 0}}, {2, 2}, 4, 4), 4 * 78), 1, .06);
    // The full block would be 50 * 14 * 50 = 35000; a cushion may lack up to 18 percent of it.
    EXPECT_NEAR(Share(Cushion({.size = {50, 14, 50}, .puff = 0}, 1), 35000), .9, .08);
    // Mirroring turns the triangles inside out unless their order is reversed as well, and then
    // the share would be near -1. Turning and moving must leave the volume as it was.
    EXPECT_NEAR(Share(RoundedBox({40, 20, 10}, 1, 1).Mirror(0).Turn({20, 30, 40}).Move({5, 6, 7}), 8000), .99, .02);
}

TEST(Shapes, ABowlHasAnInside) {
    // Out and up, over the rim, and down again on the inside.
    const Shape bowl = Loft({{0, 20, 20}, {10, 20, 20}, {10, 18, 18}, {1, 18, 18}}, 48, 0);
    // The outer cylinder has radius 10 and height 10, the hollow radius 9 and height 9, as its
    // floor lies at 1. That leaves 3.1416 * (1000 - 729), about 851.
    EXPECT_NEAR(Share(bowl, 3.1416 * (100 * 10 - 81 * 9)), 1, .02);
}

TEST(Shapes, BroadFacesStayFlatBesideRoundEdges) {
    Shape box = RoundedBox({100, 10, 50}, .5f, 1);
    box.Map(-1, 1).Shade(60);
    // The box stands on y = 0, so points above 9.99 belong to its top. The smallest upward part of
    // their normals is kept; above .99 means that no normal leans more than about 8 degrees, and
    // the light on the face stays even.
    float flattest = 1;
    for (size_t i = 0; i < box.points.size(); i++)
        if (box.points[i].y > 9.99f) flattest = std::min(flattest, box.normals[i].y);
    EXPECT_GT(flattest, .99f);
}

TEST(Recipes, NumbersMayBeFormulas) {
    // With W = 100 and i = 2, "W/2-4" gives 50 - 4 = 46, "-(W-10)/3" gives -90 / 3 = -30, and
    // "mod(i*5,3)" is the rest of 10 by 3, which is 1. "cos(60)*2" gives 1 because angles are in
    // degrees.
    const Values values{{"W", 100}, {"i", 2}};
    for (const auto& [text, expected] : std::initializer_list<std::pair<const char*, float>>{{"W/2-4", 46},
                                                                                             {"-(W-10)/3", -30},
                                                                                             {"max(1,2*3,4)", 6},
                                                                                             {"if(i>1,7,8)", 7},
                                                                                             {"mod(i*5,3)", 1},
                                                                                             {"cos(60)*2", 1}})
        EXPECT_NEAR(Evaluate(text, values), expected, 1e-3f) << text;
    // The same call with the same values must give the same number, or an item would change its
    // shape from one build to the next.
    EXPECT_EQ(Evaluate("rnd(3,9)", values), Evaluate("rnd(3,9)", values));
    // In turn: an unfinished sum, an open bracket, an unknown name, too few arguments, a second
    // number left over, and no text at all. They must throw rather than yield some number.
    for (const char* wrong : {"W+", "(3", "x", "max(1)", "3 4", ""})
        EXPECT_THROW(Evaluate(wrong, values), RecipeError) << wrong;
}

// The folder object ends with this function, so the book has to take in the text while it is
// constructed. The file name a.txt is part of the messages expected further down.
RecipeBook BookOf(const std::string& text) {
    const TemporaryFolder folder;
    WriteFile(folder / "a.txt", text);
    return RecipeBook(folder);
}

TEST(Recipes, PiecesRepeatAndMirror) {
    // The piece has a side of 2 unless its caller gives another. The first foot is mirrored in x
    // and z, which makes four; the second takes side=4 and is repeated twice.
    const RecipeBook book = BookOf(
        "piece foot h side=2\n"
        "  box side h side  round 0\n"
        "item 1 tables \"Table\" 42 12 42\n"
        "  look Plain wood=#ffffff\n"
        "  box W 2 D  round 0  at 0 10 0  : wood\n"
        "  foot 10  at 20 0 20  mirror xz  : wood\n"
        "  foot 10 side=4  at i*4 0 0  repeat 2  : wood\n");
    const auto slots = book.Build(book.Items()[0]);
    ASSERT_EQ(slots.size(), 1u);
    // A box without rounding has 12 triangles, and there are 1 top, 4 mirrored feet and 2 repeated
    // ones: 7 boxes.
    EXPECT_EQ(slots.at("wood").TriangleCount(), 12 * 7);
    // The top is 42 * 42 * 2 = 3528, a thin foot 2 * 10 * 2 = 40 and a thick one 4 * 10 * 4 = 160,
    // together 3528 + 160 + 320 = 4008. A copy that was mirrored without turning its triangles
    // would be subtracted instead.
    EXPECT_NEAR(VolumeOf(slots.at("wood")), 42 * 42 * 2 + 4 * 40 + 2 * 160, 1);
}

TEST(Recipes, ErrorsNameTheirLine) {
    const std::string head = "item 1 tables \"Table\" 10 10 10\n  look Plain wood=#ffffff\n";
    for (const auto& [text, message] : std::initializer_list<std::pair<std::string, const char*>>{
             {head + "  bax 1 2 3  : wood\n", "a.txt:3: there is no shape or piece \"bax\""},
             {head + "  box 1 2  : wood\n", "a.txt:3: it needs 3 numbers"},
             {head + "  box 1 2 3\n", "a.txt:3: it needs a material slot"},
             {head + "  box 10 30 10  : wood\n", "item 1 is 10 x 30 x 10, not 10 x 10 x 10"},
             {"piece a\n  a\n" + head + "  a  : wood\n", "circle"},
             {"oops\n", "a.txt:1: a part begins with"},
             {head + head, "a.txt:3: there are two items 1"}})
        try {
            // Reading and building both stand inside the try, since a mistake may come to light in
            // either step.
            const RecipeBook book = BookOf(text);
            book.Build(book.Items()[0]);
            // Reached only when nothing was thrown; the text tells which case went through.
            ADD_FAILURE() << text;
        } catch (const RecipeError& error) {
            EXPECT_TRUE(Contains(error.what(), message)) << error.what();
        }
}

// ---- The catalog's own recipes -----------------------------------------------------------------------------------

const RecipeBook& Recipes() {
    // Read at the first call and kept until the process ends, so the tests that use the catalog
    // pay for the reading once. It is const, and the tests share it.
    static const auto* book = new RecipeBook(Path(CONTENT_FOLDER) / "items");
    return *book;
}
const FinishBook& Finishes() {
    static const auto* book = new FinishBook(Path(CONTENT_FOLDER) / "finishes");
    return *book;
}

TEST(Catalog, EveryItemFillsItsSizeAndWearsFinishes) {
    for (const ItemRecipe& item : Recipes().Items()) {
        SCOPED_TRACE(item.id + " " + item.caption);
        try {
            const auto slots = Recipes().Build(item);
            // Box and triangle count run over the slots of the item together, because a single
            // slot may fill just a part of the size.
            Box box;
            int triangles = 0;
            for (const auto& [slot, shape] : slots) {
                box.Grow(shape.Bounds());
                triangles += shape.TriangleCount();
                // From slots to finishes: whatever look is chosen, each built part needs a colour
                // that starts with '#' or a finish that the book knows.
                for (size_t look = 0; look < item.looks.size(); look++) {
                    const std::string finish = FinishIn(item, look, slot);
                    EXPECT_TRUE(finish[0] == '#' || Finishes().Find(finish)) << finish;
                }
                // The three lists run in parallel, one entry for each point. A failed ASSERT
                // leaves the whole test, so the items after this one are then not looked at.
                ASSERT_EQ(shape.points.size(), shape.normals.size());
                ASSERT_EQ(shape.points.size(), shape.uvs.size());
                // Normals must have the length 1, give or take .01, or the light on the part would
                // be too strong or too weak.
                for (const Vec3& normal : shape.normals) ASSERT_NEAR(glm::length(normal), 1, .01f) << slot;
            }
            // The distance joins the errors of the three axes, so together they must stay below
            // .1. An item that builds no shapes has no box to compare.
            if (!slots.empty()) EXPECT_LT(glm::distance(box.Size(), item.size), .1f);
            EXPECT_LE(triangles, 12000);
            EXPECT_FALSE(item.tags.empty());
            // An item without looks needs modules or the tag InteriorWall.
            EXPECT_TRUE(!item.looks.empty() || !item.modules.empty() || item.HasTag("InteriorWall"));
            // From finishes to slots, the other way round than above: a look that names a part
            // which isn't built would colour nothing.
            for (const Look& look : item.looks)
                for (const auto& [slot, finish] : look.finishes)
                    EXPECT_TRUE(slots.contains(slot))
                        << look.caption << " colours a part \"" << slot << "\" that isn't there";
        } catch (const RecipeError& error) {
            ADD_FAILURE() << error.what();
        }
    }
}

// The plan draws it so, and it comes as near to a wall whichever way it is turned.
TEST(Catalog, WhatIsRoundSaysSo) {
    for (const ItemRecipe& item : Recipes().Items()) {
        if (item.HasTag("Lamp")) continue;  // they have a symbol of their own
        // The largest distance of a point from the vertical axis, with the height left out.
        float reach = 0;
        for (const auto& [slot, shape] : Recipes().Build(item))
            for (const Vec3& point : shape.points) reach = std::max(reach, glm::length(Vec2(point.x, point.z)));
        // A square item of 60 by 60 reaches 42.4 at its corners, a round one 30. With the limit at
        // 1.01 * 30 = 30.3 just the round one has to carry the tag. A reach of 0 means that
        // nothing was built.
        if (reach > 0 && reach < 1.01f * std::min(item.size.x, item.size.z) / 2)
            EXPECT_TRUE(item.HasTag("Rounded")) << item.id << " " << item.caption;
    }
}

TEST(Catalog, AnArchGoesOnWithTheRowsOfItsWall) {
    // The result of Find is used without a check, so the item has to stay in the catalog under
    // this id.
    const auto slots = Recipes().Build(*Recipes().Find("591"));
    const Shape& wall = slots.at("wall");
    int seen = 0;
    for (size_t i = 0; i < wall.points.size(); i++)
        if (wall.normals[i].z > .9f) {
            // On the faces that look along +z the second texture coordinate is the height divided
            // by 100, so a point at a height of 250 has 2.5. Patterns then depend on the height
            // alone and not on where the arch begins.
            EXPECT_NEAR(wall.uvs[i].y, wall.points[i].y / 100, 1e-4f);
            seen++;
        }
    // Without enough such points the comparison above would have shown nothing.
    EXPECT_GT(seen, 100);
}

TEST(Catalog, NoLightFallsBetweenAnArchAndItsWall) {
    for (const char* id : {"591", "595"}) {
        const ItemRecipe& item = *Recipes().Find(id);
        const auto slots = Recipes().Build(item);
        // Looks at the item from the front, along z, and tells whether some triangle of any slot
        // covers the place.
        const auto isFilled = [&](Vec2 place) {
            for (const auto& [slot, shape] : slots)
                for (size_t i = 0; i < shape.triangles.size(); i += 3) {
                    const auto side = [&](size_t from, size_t to) {
                        // Turning the point into a Vec2 drops its z.
                        const Vec2 start = shape.points[shape.triangles[i + from]];
                        const Vec2 way = Vec2(shape.points[shape.triangles[i + to]]) - start, there = place - start;
                        // The cross product of the edge and the way to the place: its sign tells
                        // on which side of the edge the place lies.
                        return way.x * there.y - way.y * there.x;
                    };
                    const float a = side(0, 1), b = side(1, 2), c = side(2, 0);
                    // Three equal signs mean inside, positive or negative by the way the triangle
                    // faces. The margin of .001 lets a place on the edge between two triangles
                    // count as covered.
                    if (std::min({a, b, c}) > -.001f || std::max({a, b, c}) < .001f) return true;
                }
            return false;
        };
        // The arc is half as high as the item is wide, and its centre lies one radius below the
        // top.
        const float radius = item.size.x / 2;
        int gaps = 0;
        for (float degrees = 1.1f; degrees < 90; degrees += .7f)
            for (const float inwards : {.1f, .3f, .5f, .8f}) {
                // The angle is counted from straight up, so the sine goes to x and the cosine to
                // y. With radius 50, 30 degrees and .1 inwards, the place is 49.9 * .5 = 24.95 to
                // the right of the centre and 49.9 * .866 = 43.21 above it.
                const float angle = glm::radians(degrees);
                gaps += !isFilled(Vec2(0, item.size.y - radius) +
                                  (radius - inwards) * Vec2(std::sin(angle), std::cos(angle)));
            }
        EXPECT_EQ(gaps, 0) << item.caption;
    }
}

TEST(Catalog, AnArchIsRoundAndItsLiningLiesBeforeTheWall) {
    for (const char* id : {"591", "595"}) {
        const ItemRecipe& item = *Recipes().Find(id);
        const auto slots = Recipes().Build(item);
        const Shape& lining = slots.at("trim");
        const float radius = item.size.x / 2, middle = item.size.y - radius;
        // Starts at the full radius and can only shrink.
        float nearest = radius;
        for (size_t i = 0; i < lining.triangles.size(); i += 3)
            for (const auto& [from, to] : {std::pair(0, 1), {1, 2}, {2, 0}}) {
                // The middle of an edge is taken since a straight piece between two points of a
                // circle comes closest to the centre there. With radius 50 and steps of 30 degrees
                // it lies 50 * (1 - cos 15°) = 1.7 further in than its ends.
                const Vec2 edge = (lining.points[lining.triangles[i + size_t(from)]] +
                                   lining.points[lining.triangles[i + size_t(to)]]) /
                                      2.f -
                                  Vec3(0, middle, 0);
                // Below the centre the sides run straight down, and their distance from it says
                // nothing about the arc.
                if (edge.y > 0) nearest = std::min(nearest, glm::length(edge));
            }
        EXPECT_GT(nearest, radius - 3.2f) << item.caption << " has no corners";
        const Box front = lining.Bounds(), wall = slots.at("wall").Bounds();
        // The lining must stand out on both sides. Faces in the same plane as the wall would
        // flicker when drawn.
        EXPECT_TRUE(front.max.z > wall.max.z + .01f && front.min.z < wall.min.z - .01f) << item.caption;
    }
}

TEST(Catalog, ALookIsShownByWhatTellsItApartAndTheMainPartComesFirst) {
    // The leaves are oak in both looks and the pot differs, so the pot must be named first within
    // a look. The leaves are built first and count as the main part, so their caption precedes
    // that of the pot.
    const RecipeBook recipes = BookOf(
        "looks pots\n  Sand pot=linen-sand\n  Blue pot=stripes-navy\n"
        "item 1 x \"Plant\" 10 10 10\n  tags Plant\n  looks leaves=oak pots\n"
        "  box W H/2 D : leaves\n  box W H/2 D at 0 H/2 0 : pot\n");
    const ItemRecipe copy = recipes.Items()[0];
    const std::string definition = DefinitionOf(copy, recipes.Build(copy), recipes, Finishes());
    std::vector<size_t> places;
    for (const char* text :
         {"Id=\"1\"", "For=\"pot\"", "For=\"leaves\"", "Id=\"1-2\"", "Caption=\"Leaves\"", "Caption=\"Pot\""})
        places.push_back(definition.find(text));
    // A text that isn't found gives npos, the largest value. If the places are sorted and the last
    // isn't npos, then all six were found, and in this order.
    EXPECT_TRUE(std::ranges::is_sorted(places) && places.back() != definition.npos) << definition;
}

// One chooses a look by the dot of its first finish, and then reads its name.
TEST(Catalog, ALookIsCalledByTheColourOfItsDot) {
    // The families that a dot may fall into under a given name. Names that aren't listed here are
    // not judged.
    const std::map<std::string_view, std::set<std::string>> colors = {
        {"White", {"White", "Beige"}},
        {"Black", {"Black"}},
        {"Grey", {"Grey", "Wood"}},
        {"Graphite", {"Black", "Grey"}},
        {"Cream", {"Beige"}},
        {"Sand", {"Beige"}},
        {"Oat", {"Beige"}},
        {"Linen", {"Beige"}},
        {"Brass", {"Beige"}},
        {"Steel", {"Grey"}},
        {"Chrome", {"Grey", "White"}},
        {"Oak", {"Wood"}},
        {"Walnut", {"Wood"}},
        {"Teak", {"Wood"}},
        {"Pine", {"Wood"}},
    };
    for (const ItemRecipe& item : Recipes().Items()) {
        // With fewer than two looks there is nothing to choose.
        if (item.looks.size() < 2) continue;
        pugi::xml_document definition;
        definition.load_string(DefinitionOf(item, Recipes().Build(item), Recipes(), Finishes()).c_str());
        for (const auto look : definition.first_child().child("Variations")) {
            const auto dot = look.first_child();
            const std::string name = look.attribute("Caption").value();
            // The dot is the first child of the look; its texture counts before its plain colour.
            const std::string finish = dot.attribute(dot.attribute("Texture") ? "Texture" : "Color").value();
            if (const auto expected = colors.find(name); expected != colors.end())
                EXPECT_TRUE(expected->second.contains(ColorFamilyOf(finish, Finishes())))
                    << item.id << " " << item.caption << ": the dot of " << name << " shows " << finish;
        }
    }
}

TEST(Catalog, ItemsThatTheEditorTakesByTheirIdAreThere) {
    // The number is the least count of looks; 0 asks only that the item exists.
    const std::map<const char*, size_t> looksOf = {{"999", 1},
                                                   {"998", 1},
                                                   {"1499", 0},
                                                   {"1141", 0},
                                                   {"1141-sp", 0},
                                                   {"011", 2},
                                                   {"582", 4},
                                                   {"583", 1},
                                                   {"609", 1},
                                                   {"1220", 1},
                                                   {"420", 1},
                                                   {"1007", 1},
                                                   {"273", 2},
                                                   {"1018", 1},
                                                   {"1495", 1},
                                                   {"1496", 1},
                                                   {"163", 1},
                                                   {"2176", 1},
                                                   {"029", 1},
                                                   {"088", 1},
                                                   {"082-200x140", 1},
                                                   {"082-15x15", 1},
                                                   {"1497-97x210_doors", 1},
                                                   {"1498-cutout-man-1", 1},
                                                   {"1498-30x30_app", 1},
                                                   {"1498", 1},
                                                   {"h90-w61-d61-us-base-dishwasher", 0}};
    for (const auto& [id, looks] : looksOf) {
        const ItemRecipe* item = Recipes().Find(id);
        // Ends the test on a missing item, because the pointer is used on the next line.
        ASSERT_TRUE(item) << id;
        EXPECT_GE(item->looks.size(), looks) << id;
    }
    // The comparison goes by the option "name", with the id handed over to stand in for it.
    for (const char* finish :
         {"default", "defaultMetal", "defaultOutdoorWall", "white", "defaultGlass", "metal-bronze", "granite29"})
        EXPECT_TRUE(std::any_of(Finishes().Finishes().begin(), Finishes().Finishes().end(), [&](const auto& each) {
            return each.Option("name", each.id) == finish;
        })) << finish;
}

}  // namespace
}  // namespace content
