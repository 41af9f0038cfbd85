/*
 * Checks how areas are laid out in containers and how an entity's attributes are read into an
 * area. A container places its children again when they are added or changed, unless its layout is
 * suspended, and one made without a size takes the size its children need. Children keep a
 * position and rotation relative to their container, from which those in the room follow.
 * Clearances and back sides belong to the area itself and have rotated forms for use in the
 * container.
 */
#include <gtest/gtest.h>

#include "document/furnishing/EntityParser.h"
#include "document/furnishing/LayoutArea.h"

namespace document {
namespace {

using Spacing = LayoutArea::Spacing;

// The alignments say where in its container the area wants to stand; backSides is a sum of flags
// such as LayoutArea::Left.
Ref<LayoutArea> Area(Vec3 size, HorizontalAlign across = HorizontalAlign::None,
                     VerticalAlign inDepth = VerticalAlign::None, int backSides = 0, Spacing spacing = {}) {
    const auto area = Make<LayoutArea>(size);
    area->SetHorizontal(across), area->SetVertical(inDepth), area->SetBackSides(backSides);
    area->SetClearances(spacing);
    return area;
}

// A macro rather than a function, so that a failure shows the line of the test and takes a message
// with <<.
#define EXPECT_AT(area, place) EXPECT_LT(glm::distance((area)->LocalPosition(), place), 1e-5f)

TEST(LayoutAreaTest, GoesAndTurnsWithItsContainer) {
    const auto room = Make<ContainerArea>(Vec3(5, 3, 4));
    const auto table = Area({1, 1, .5f});
    room->Add({table});
    room->SetPosition({10, 0, 20}), room->SetRotation(350);
    table->SetLocalRotation(20);
    // 350 + 20 = 370, which is brought back below a full turn.
    EXPECT_FLOAT_EQ(table->Rotation(), 10);
    room->SetRotation(90);
    table->SetPosition({11, 0, 20});
    EXPECT_AT(table, Vec3(0, 0, 1));  // the room's top looks along x
    EXPECT_LT(glm::distance(table->Position(), Vec3(11, 0, 20)), 1e-5f);

    const auto wardrobe = Area({1, 2, .6f}, {}, {}, LayoutArea::Bottom, {.left = .1f, .front = .8f});
    wardrobe->SetLocalRotation(90);
    // After a quarter turn the front looks to the right and the left side to the front; width and
    // depth change places.
    EXPECT_EQ(wardrobe->ClearancesRotated(), (Spacing{.right = .8f, .front = .1f}));
    EXPECT_LT(glm::distance(wardrobe->DimensionsRotated(), Vec3(.6f, 2, 1)), 1e-5f);
    // Angles go to the nearest quarter turn: 45 still counts as none and 46 as one, while 270 and
    // -90 are the same.
    const std::pair<float, int> turns[] = {{45, LayoutArea::Bottom}, {46, LayoutArea::Left},
                                           {136, LayoutArea::Top},   {270, LayoutArea::Right},
                                           {-90, LayoutArea::Right}, {359, LayoutArea::Bottom}};
    for (const auto& [angle, side] : turns) {
        wardrobe->SetLocalRotation(angle);
        EXPECT_EQ(wardrobe->BackSidesRotated(), side) << angle;
    }
}

TEST(ContainerAreaTest, PutsChildrenWhereTheyWantToStand) {
    using H = HorizontalAlign;
    using V = VerticalAlign;
    // The room reaches 2 to either side and 1.5 in depth. An area 1 wide at the left therefore
    // stands at -2 + .5 = -1.5, and one .5 deep at the top at 1.5 - .25 = 1.25. Only aligned
    // directions change: the height of .3 stays, and so does the -3 of the one outside.
    const struct {
        const char* what;
        Ref<LayoutArea> area;
        Vec3 from, to;
    } cases[] = {
        {"at a side", Area({1, 1, .5f}, H::Left), {0, .3f, 0}, {-1.5f, .3f, 0}},
        {"in a corner", Area({1, 1, .5f}, H::Right, V::Top), Vec3(0), {1.5f, 0, 1.25f}},
        {"its back to a wall, whatever the alignment",
         Area({1, 1, .5f}, H::Right, {}, LayoutArea::Left),
         Vec3(0),
         {-1.5f, 0, 0}},
        {"where it was put", Area({1, 1, .5f}), {.5f, 0, .5f}, {.5f, 0, .5f}},
        {"in the middle", Area({1, 1, .5f}, H::Center, V::Middle), {.5f, 0, .5f}, Vec3(0)},
        {"outside", Area({1, 1, .5f}, H::OuterLeft, V::Bottom), {-3, 0, 0}, {-3, 0, -1.25f}},
    };
    for (const auto& each : cases) {
        const auto room = Make<ContainerArea>(Vec3(4, 3, 3));
        each.area->SetLocalPosition(each.from);
        room->Add({each.area});
        EXPECT_AT(each.area, each.to) << each.what;
        // A container that was given a size keeps it, whatever is put in.
        EXPECT_EQ(room->Dimensions(), Vec3(4, 3, 3));
    }
}

TEST(ContainerAreaTest, TakesTheSizeThatItsChildrenNeed) {
    const auto left = Area({1, 2, 1}, HorizontalAlign::Left, {}, 0, {.right = .5f});
    const auto middle = Area({1, 1, .6f}, HorizontalAlign::Center, {}, 0, {.front = .9f});
    const auto room = Make<ContainerArea>(Vec3(8, 3, 6)), group = Make<ContainerArea>();
    room->Add({group});
    group->Add({left, middle});
    // Side by side they need 1 + .5 + 1 = 2.5, the .5 being what the left one wants free; height
    // and depth are those of the largest.
    EXPECT_EQ(group->Dimensions(), Vec3(2.5f, 2, 1));
    EXPECT_AT(left, Vec3(-.75f, 0, 0));
    // The middle of the group would be 0, but the left one ends at -.25 and wants .5 free, so this
    // one begins at .25.
    EXPECT_AT(middle, Vec3(.75f, 0, 0));  // as far as it was asked to
    // What a child wants free beyond the group, less what the group leaves.
    EXPECT_FLOAT_EQ(group->Clearances().front, .7f);
    EXPECT_EQ(group->Clearances().back, 0);

    // With its back to both sides the group must reach from wall to wall, so it takes the room's
    // width of 8. Changing the child is enough to lay out the group again.
    middle->SetBackSides(LayoutArea::Left | LayoutArea::Right);
    EXPECT_EQ(group->Dimensions(), Vec3(8, 2, 1));
    EXPECT_EQ(group->BackSides(), LayoutArea::Left | LayoutArea::Right);
}

TEST(ContainerAreaTest, WhatIsNarrowerThanItsColumnHasItsClearanceToo) {
    const auto wardrobe = Area({.6f, 2, 1}, HorizontalAlign::Left);
    // The bench makes the middle column .8 wide, which leaves the table .2 on its left where it
    // wants .3. The missing .1 has to come from the distance to the wardrobe.
    const auto table = Area({.4f, 1, .3f}, HorizontalAlign::Center, {}, 0, {.left = .3f});
    const auto bench = Area({.8f, 1, .1f}, HorizontalAlign::Center, VerticalAlign::Bottom);
    const auto group = Make<ContainerArea>();
    group->Add({wardrobe, table, bench});
    EXPECT_FALSE(table->IntersectsWith(*wardrobe));
}

TEST(ContainerAreaTest, SeveralChangesAreOneLayout) {
    const auto room = Make<ContainerArea>(Vec3(4, 3, 3));
    int layouts = 0;
    const Subscription counting = room->Changed.Subscribe([&] { layouts++; });
    const auto first = Area(Vec3(1));
    // Until UnsuspendLayout the three calls of Add only collect children; then one layout serves
    // them all.
    room->SuspendLayout();
    for (int i = 0; i < 3; i++) room->Add({i ? Area(Vec3(1)) : first});
    EXPECT_EQ(layouts, 0);
    room->UnsuspendLayout();
    EXPECT_EQ(layouts, 1);

    // Neither the removal nor a later change of the removed child counts as a layout of the room.
    room->Remove(*first);
    EXPECT_FALSE(first->Parent());
    first->SetDimensions(Vec3(2));
    EXPECT_EQ(layouts, 1);

    const auto other = Make<ContainerArea>(Vec3(4, 3, 3));
    // The two children still in the room leave it as they join the other container, since an area
    // has one parent.
    other->Add(room->Children());  // all move over
    EXPECT_EQ(other->Children().size(), 2);
    EXPECT_TRUE(room->Children().empty());
}

TEST(EntityParserTest, ReadsWhatAnEntityAsksFor) {
    const auto entity = Make<Entity>();
    // Lengths are in centimetres and become metres. Height is the depth on the plan, so it goes to
    // the third dimension, and the real height becomes 1. Spacing holds for the sides that have no
    // value of their own, and an attribute like MaxSize does no harm.
    entity->attributes = {{"Width", "120"},
                          {"Height", "60"},
                          {"Spacing", "5"},
                          {"SpacingLeft", "10"},
                          {"SpacingFront", "30"},
                          {"BackSides", "Left, bottom"},
                          {"Position", "Right Center"},
                          {"Angle", "90"},
                          {"MaxSize", "?"}};
    const auto area = Make<LayoutArea>(Vec3(0));
    EntityParser::Parse(*entity, *area);
    EXPECT_EQ(area->Dimensions(), Vec3(1.2f, 1, .6f));
    EXPECT_EQ(area->Clearances(), (Spacing{.1f, .05f, .05f, .3f}));
    EXPECT_EQ(area->BackSides(), LayoutArea::Left | LayoutArea::Bottom);
    EXPECT_EQ(area->Horizontal(), HorizontalAlign::Right);
    EXPECT_EQ(area->Vertical(), VerticalAlign::Middle);
    EXPECT_EQ(area->LocalRotation(), 90);

    entity->attributes = {{"Position", "5, 1"}};  // as numbers
    EntityParser::Parse(*entity, *area);
    EXPECT_EQ(area->Horizontal(), HorizontalAlign::OuterRight);
    EXPECT_EQ(area->Vertical(), VerticalAlign::OuterTop);

    // Position needs two parts, is strict about capitals, unlike BackSides above, and takes no
    // numbers out of range such as 6 or -1.
    const std::pair<const char*, const char*> wrong[] = {{"Width", "wide"},       {"SpacingLeft", "much"},
                                                         {"Position", "Left"},    {"Position", "left Top"},
                                                         {"Position", "Left, 6"}, {"Position", "-1 Top"}};
    for (const auto& [name, text] : wrong) {
        const auto room = Make<ContainerArea>(Vec3(4));
        const auto child = Area(Vec3(1), HorizontalAlign::Left);
        entity->attributes = {{"BackSides", "Top"}, {name, text}};
        EXPECT_THROW(EntityParser::Parse(*entity, *room), std::runtime_error) << text;
        // What could be read is kept although Parse throws.
        EXPECT_EQ(room->BackSides(), LayoutArea::Top);
        room->Add({child});  // it isn't suspended for ever
        // At -2 + .5 the child stands at its side, which shows that a layout took place.
        EXPECT_AT(child, Vec3(-1.5f, 0, 0));
    }
}

// The carpet is 3 by 2, but in the group's layout it counts as no more than 1.5 either way.
TEST(EntityParserTest, ACarpetMakesLittleRoom) {
    const auto item = Make<FurnitureInfo>(Vec3(3, .01f, 2));
    item->id = "12";
    item->SetTags({"Carpet"});
    const auto group = Make<ContainerArea>();
    const auto carpet = Make<LayoutArea>(item);
    EXPECT_EQ(carpet->name, "Box12");
    group->Add({carpet});
    EXPECT_EQ(group->Dimensions(), Vec3(1.5f, .01f, 1.5f));
}

}  // namespace
}  // namespace document
