/*
 * Types widths for rooms, and lengths for walls, into plans that already hold furniture, and
 * checks where everything ends up. Most tests follow one path: put things in, type a wrong size,
 * change or add something while it holds, type the right size, then compare places with those
 * noted before. The fixture opens a plan and sets its room to 3.8 m; tests about several rooms
 * open the packaged home or a row of rooms instead. Whatever has to be drawn first gets a few
 * frames before it is measured, and asserts along the way make sure that a mistake really had an
 * effect.
 */
#include "app/editor/PackagedHome.h"
#include "app/editor/catalog_ui/CustomFurniture.h"
#include "app/editor/furnishing/FurnishedEditor.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/PlanSpan.h"
#include "app/editor/plan2d/RoomSizes.h"
#include "app/editor/plan2d/WallSizes.h"
#include "document/catalog/FurnitureDimensions.h"

namespace app {
namespace {

// A furnished room gets a wrong size, is changed, and gets the right one.
class CorrectedSizes : public FurnishedEditor {
protected:
    // The width is checked with EXPECT because gtest's ASSERT macros return from the function,
    // which a constructor doesn't allow. A test that calls OpenPlan again starts from a new plan,
    // without this typed width.
    CorrectedSizes() {
        OpenPlan();
        EXPECT_TRUE(Type(3.8f));
    }
    // The 0 stands for the size that is read back as Width in the tests below. TryType also wants
    // a Ref<Room> to fill, which is dropped here, so a refusal shows only as false.
    static bool Type(float width) {
        Ref<Room> against;
        return RoomSizes::TryType(RoomNumber(), 0, width, against);
    }
    // Projects onto the floor whatever the item stands on or hangs on, so that a picture or a
    // window can be compared in the same two coordinates as a wardrobe. It reads the object that
    // is shown, not the stored position.
    static Point InPlan(const Ref<Furniture>& item) {
        return RoomShown().Floor()->ProjectTo2D(Shown(item).Owner().Position());
    }
};

// The first pass replaces the cabinet under the hob, the second the hob itself. Both must find
// their way back together, although one of them is a new object that wasn't there before the
// mistake.
TEST_F(CorrectedSizes, WhatStandsOnARecolouredCabinetGoesBackWithIt) {
    auto& face = Face(-kForward);
    std::vector<Ref<Furniture>> cabinets;
    // The centres are .61 m apart, at 1.9, 2.51 and 3.12 m. That makes 1.22 m from the first to
    // the last, so a room of .7 m has to push them.
    for (int i = 0; i < 3; i++)
        cabinets.push_back(
            Put("h90-w61-d61-base-door", face.Side(), face.ProjectTo2D({1.9f + .61f * float(i), 0, .1f})));
    const Point middle = InPlan(cabinets[1]);
    auto hob = Put("501", *RoomNumber().Floor(), middle, 0, .9f);
    for (const bool isHob : {false, true}) {
        SCOPED_TRACE(isHob);
        ASSERT_TRUE(Type(.7f));
        // A reference, so that the replacement lands in the vector or in hob. With a copy, the
        // checks below would look for a piece that is no longer in the room.
        auto& recoloured = isHob ? hob : cabinets[1];
        Change([&] { recoloured = ProjectHelper::ReplaceFurniture(recoloured, Clone(*recoloured)); });
        ASSERT_TRUE(Type(3.8f));
        driver.Frames(3);
        EXPECT_AT(InPlan(cabinets[1]), middle.X, middle.Y);
        EXPECT_AT(InPlan(hob), middle.X, middle.Y);
        EXPECT_NEAR(hob->PlaneOffset(), .9f, .002f);
    }
}

// Also where the right size is further from the first one than the mistake was.
TEST_F(CorrectedSizes, WhatAMistakeHasPushedIsWhereTheRightSizeWouldHaveLeftIt) {
    for (const bool isTypedBefore : {false, true}) {
        SCOPED_TRACE(isTypedBefore);
        // One entry for each list of mistakes. The first list is empty, so boxes[0] holds the
        // places that the other three runs have to reproduce.
        std::vector<std::vector<Box>> boxes;
        for (const std::vector<float>& mistakes : {std::vector<float>(), {1.5f}, {1.5f, 1.2f}, {1.5f, 4.6f}}) {
            OpenPlan();
            // With 3.9 m the room has a typed size before anything is put in; otherwise the first
            // mistake is also the first size typed in this plan.
            if (isTypedBefore) ASSERT_TRUE(Type(3.9f));
            auto& face = Face(-kForward);
            std::vector items{Put("863", *RoomNumber().Floor(), {3.2f, 3.62f}, 180),
                              Put("863", *RoomNumber().Floor(), {1, 3.62f}, 180),
                              Put("h90-w61-d61-base-door", face.Side(), face.ProjectTo2D({1.9f, 0, .1f})),
                              Put("011", face.Side(), {face.ProjectTo2D({3, 0, .1f}).X, 1.2f})};
            for (const float width : mistakes) ASSERT_TRUE(Type(width));
            // This cabinet comes after the mistakes and so has no place from before them. It must
            // still end where it does in the run without any.
            items.push_back(Put("h90-w61-d61-base-door", face.Side(), face.ProjectTo2D({.5f, 0, .1f})));
            ASSERT_TRUE(Type(5.1f));
            driver.Frames(3);
            boxes.emplace_back();
            for (const auto& item : items) boxes.back().push_back(BoxOf(item));
        }
        for (const int mistakes : {1, 2, 3})
            for (size_t i = 0; i < boxes[0].size(); i++) {
                // Comparing both corners of the box covers the size as well as the place: a piece
                // that stayed squeezed would fail even if its middle were right.
                EXPECT_LT(glm::distance(boxes[0][i].min, boxes[size_t(mistakes)][i].min), .01f) << mistakes << " " << i;
                EXPECT_LT(glm::distance(boxes[0][i].max, boxes[size_t(mistakes)][i].max), .01f) << mistakes << " " << i;
            }
    }
}

// The house gets larger rather than the hall, for which nothing was typed, too narrow. The living room then slides with
// what stands in it, such as a low wall, or one that begins at its outer wall.
TEST_F(CorrectedSizes, TypedRoomsLeaveTheHallWideEnough) {
    for (const float height : {1.2f, 3.f}) {
        SCOPED_TRACE(height);
        OpenPlan(PackagedHome("Tutorial"));
        // A function rather than a value, because the living room moves when other rooms are typed
        // and its centre has to be read anew each time.
        const auto living = [] { return RoomNumber(0).Center(); };
        const auto outline = RoomNumber(0).Shape();
        const float front = std::ranges::max(outline, {}, &Vec2::y).y;
        // The wall starts 1.2 m beside the middle of the room and runs 1.3 m towards smaller y.
        // The high one starts at the largest y of the outline, which is where the outer wall is.
        const Vec2 from(living().x + 1.2f, height == 3 ? front : living().y);
        const auto wall = ProjectHelper::CreateWall(from, from - Vec2(0, 1.3f), height, .1f, nullptr, true, true);
        Change([&] {
            // Only the high wall goes through Apply, as if somebody had drawn it, so that it is
            // joined to the wall at which it begins. The low one is merely added and stands free.
            PlanEdit edit(*AbstractController::For<LevelController>(&FirstLevel()));
            FirstLevel().Walls().Add(wall);
            if (height == 3) EXPECT_TRUE(edit.Apply({.wall = wall, .isDrawn = true}));
        });
        Ref<Room> against;
        ASSERT_TRUE(RoomSizes::TryType(RoomNumber(0), 0, 4.36f, against));
        // Noted after the first width, relative to the room's centre. The second width may move
        // the living room, and the wall has to keep this distance although its own coordinates
        // change.
        const float place = wall->Center().x - living().x;
        ASSERT_TRUE(RoomSizes::TryType(RoomNumber(2), 0, 4.36f, against));
        for (const int room : {0, 2}) EXPECT_NEAR(RoomShown(room).Size().Width, 4.36f, .001f);
        for (int room = 0; room < 5; room++) EXPECT_GT(RoomShown(room).Size().Width, 1.3f) << room;
        EXPECT_NEAR(wall->Center().x - living().x, place, .01f);
    }
}

// Its wall stays: behind it another room's wall meets it.
TEST_F(CorrectedSizes, AKitchenThatSlidesTakesItsWallCabinetsAlong) {
    OpenPlan(PackagedHome("Tutorial"));
    Room &kitchen = RoomNumber(1), &hall = RoomNumber(3), &bathroom = RoomNumber(4);
    // Looks for the side of a kitchen wall that holds more than two pieces. The last one found
    // counts, and the assert stops the test before a null pointer is used.
    WallSideController* row = nullptr;
    for (const auto& side : RoomShown(1).WallSides())
        if (side->Furniture().Count() > 2) row = AbstractController::For<WallSideController>(side.Get());
    ASSERT_TRUE(row);
    for (const float x : {6.9f, 8.5f}) {
        // The second piece is put on top of the shelf: it takes its depth in the room from the
        // middle of the shelf's box and its height from the upper edge. It belongs to the floor
        // all the same, so both surfaces have to slide alike.
        const Box shelf = BoxOf(Put("875", row->Side(), row->ProjectTo2D({x, 2.5f, 3.5f})));
        Put("102", *kitchen.Floor(), {x, shelf.Center().z}, 0, shelf.max.y);
    }
    std::vector<Ref<Furniture>> items;
    // The casts give both entries one type, without which the braced list could not be deduced.
    // What was just put on the wall and on the shelves is collected too.
    for (const AbstractPlain* surface :
         {static_cast<AbstractPlain*>(&row->Side()), static_cast<AbstractPlain*>(kitchen.Floor().Get())})
        for (Furniture* each : surface->Furniture()) items.emplace_back(each);
    // The boxes are only worth comparing once the models are there, so this waits until no asset
    // is loading and then lets three frames pass.
    const auto type = [&](Room& room, float width) {
        Ref<Room> against;
        EXPECT_TRUE(RoomSizes::TryType(room, 0, width, against));
        driver.WaitFor([] { return SceneObjectFactory::AllLoadingAssetObjectsCount() == 0; });
        driver.Frames(3);
    };
    type(kitchen, 3.8f), type(hall, 2.3f);
    // Taken after the kitchen and the hall have been typed, so that the single undo at the end has
    // to take back the bathroom's width, with all that slid, and nothing more.
    const std::string before = Text();
    const float middle = kitchen.Center().x;
    std::vector<Vec3> places;
    for (const auto& item : items) places.push_back(BoxOf(item).Center());
    type(bathroom, 2.6f);
    // Stops here if the kitchen slid by another distance than .6 m, since each comparison below
    // subtracts just that from the earlier places.
    ASSERT_NEAR(kitchen.Center().x, middle - .6f, .001f);
    for (size_t i = 0; i < items.size(); i++)
        EXPECT_LT(glm::distance(BoxOf(items[i]).Center(), places[i] - Vec3(.6f, 0, 0)), .01f) << i;
    Session().History().Undo();
    EXPECT_EQ(Text(), before);
}

// Also where a typed room would have to go along, and whichever size comes last.
TEST_F(CorrectedSizes, TheHouseGrowsForTypedWidthsInAnyOrder) {
    using Widths = std::vector<std::pair<int, float>>;
    // Room index and width. The last two lists below use the same five pairs and differ only in
    // whether the living room or the hall comes last.
    const std::pair living{0, 5.f}, kitchen{1, 3.8f}, bedroom{2, 3.9f}, hall{3, 2.3f}, bathroom{4, 3.1f};
    for (const Widths& widths :
         {Widths{{3, 5.5f}}, Widths{{3, 6.5f}}, Widths{{0, 5.6f}, {2, 3.8f}, {1, 3.6f}, {3, 4.8f}},
          Widths{{1, 3.6f}, {4, 4.6f}}, Widths{{1, 3.6f}, {4, 4.9f}}, Widths{kitchen, bedroom, bathroom, living, hall},
          Widths{kitchen, bedroom, bathroom, hall, living}}) {
        SCOPED_TRACE(testing::PrintToString(widths));
        OpenPlan(PackagedHome("Tutorial"));
        for (const auto& [room, width] : widths) {
            Ref<Room> against;
            EXPECT_TRUE(RoomSizes::TryType(RoomNumber(room), 0, width, against)) << room;
        }
        // Checked only after the whole list was typed, so a later width that takes something from
        // an earlier one is found. Rooms that weren't typed need only stay wider than 1.3 m.
        for (const auto& [room, width] : widths) EXPECT_NEAR(RoomShown(room).Size().Width, width, .001f) << room;
        for (int room = 0; room < 5; room++) EXPECT_GT(RoomShown(room).Size().Width, 1.3f) << room;
    }
}

TEST_F(CorrectedSizes, WhatWasPutIntoTheWrongPartOfARoomStandsInNothingElse) {
    OpenPlan();
    const auto put = [&](float x) { return Put("863", *RoomNumber().Floor(), {x, 3.62f}, 180); };
    const std::vector there{put(.9f), put(3.1f)};
    ASSERT_TRUE(Type(8));
    driver.Frames(3);
    // The room may have grown to either side. Its centre was at 2, so a larger one means that it
    // grew to the right; -3.2 is 7.2 mirrored there, as 4 - 7.2 = -3.2.
    const auto next = put(RoomNumber().Center().x > 2 ? 7.2f : -3.2f);
    ASSERT_TRUE(Type(3.8f));
    driver.Frames(3);
    const Box own = BoxOf(next);
    // It is enough to be clear in one direction: left of the other piece, right of it, or in front
    // of it. The added centimetre lets pieces touch.
    for (const Box other : {BoxOf(there[0]), BoxOf(there[1])})
        EXPECT_TRUE(own.max.x < other.min.x + .01f || other.max.x < own.min.x + .01f || own.max.z < other.min.z + .01f);
}

TEST_F(CorrectedSizes, AnotherWishAfterACorrectionLeavesNothingOfTheMistake) {
    for (const bool isChanged : {false, true}) {
        SCOPED_TRACE(isChanged);
        OpenPlan();
        const std::vector items{Put("863", *RoomNumber().Floor(), {1, 3.62f}, 180),
                                Put("863", *RoomNumber().Floor(), {3.3f, 3.62f}, 180)};
        std::vector<Point> before;
        for (const auto& item : items) before.push_back(InPlan(item));
        ASSERT_TRUE(Type(2.4f));
        driver.Frames(3);
        // A third piece put into the narrow room makes the plan differ from the one that the
        // mistake left. It isn't among the items, whose places must come out the same with or
        // without it.
        if (isChanged) Put("863", *RoomNumber().Floor(), {RoomNumber().Center().x, 2}, 180);
        // Both widths are typed without a frame in between, so the second one meets a plan whose
        // first correction hasn't been drawn yet.
        for (const float width : {3.8f, 5.7f}) ASSERT_TRUE(Type(width));
        driver.Frames(3);
        for (size_t i = 0; i < items.size(); i++) EXPECT_AT(InPlan(items[i]), before[i].X, before[i].Y);
    }
}

// Whether five rooms in a row have been typed, or none, and whichever of its lengths it is.
TEST_F(CorrectedSizes, ARowOfRoomsKeepsItsWidthsAroundALargerOne) {
    for (const float width : {7.4f, 12.f}) {
        OpenPlan(PlanOfRooms(5, 1));
        Ref<Room> against;
        EXPECT_TRUE(RoomSizes::TryType(RoomNumber(2), 0, width, against));
        // A room of 4 m loses .1 m to the wall on either side, which leaves the 3.8 m that all its
        // neighbours must keep.
        for (const int other : {0, 1, 3, 4}) EXPECT_NEAR(RoomShown(other).Size().Width, 3.8f, .001f) << width;
    }
}

// Which would come into another room.
TEST_F(CorrectedSizes, ALengthTypedInARoomStaysThereWhateverSlidesPast) {
    OpenPlan(PackagedHome("Tutorial"));
    // Finds a length by the centre of its wall and by its present measure, as the two faces of a
    // wall can differ. The centre is compared exactly, so it must be given just as the plan holds
    // it. The last argument of TryTypeLength is true for the front if that has the primary length,
    // and for the back if the front doesn't.
    const auto type = [](Vec2 center, float before, float metres) {
        for (Wall* wall : FirstLevel().Walls())
            for (const auto& face : {wall->Front(), wall->Back()})
                if (const auto span = PlanSpan::Of(*face);
                    wall->Center() == center && span && std::abs(span->length() - before) < .01f)
                    return WallSizes::TryTypeLength(
                        wall, metres,
                        (face == wall->Front()) ==
                            AbstractController::For<WallController>(wall)->Front()->IsPrimaryLength());
        ADD_FAILURE() << "no such length";
        return false;
    };
    const auto lengths = [] {
        std::vector<float> lengths;
        for (Wall* wall : FirstLevel().Walls())
            for (const auto& face : {wall->Front(), wall->Back()})
                if (const auto span = PlanSpan::Of(*face); span && span->room == &RoomNumber(3))
                    lengths.push_back(span->length());
        return lengths;
    };
    ASSERT_TRUE(type({4.9f, 3.4f}, 1.74f, 3));
    // The result isn't checked, as this length may be refused or accepted. What counts is that the
    // hall still has its 3 m afterwards. A wall that isn't found fails the test all the same.
    type({2.9f, 7.4f}, 5.9f, 2.9f);
    EXPECT_TRUE(std::ranges::any_of(lengths(), [](float length) { return std::abs(length - 3) < .001f; }));
}

// The typed sizes leave 88 cm between the corners for the hall's door to the living room, which is 90 cm wide.
TEST_F(CorrectedSizes, ADoorRatherLosesALittleThanToLeadToAnotherRoom) {
    OpenPlan(PackagedHome("Tutorial"));
    Ref<Opening> door;
    for (Wall* wall : FirstLevel().Walls())
        if (wall->Center() == Vec2(4.9f, 3.4f)) door = wall->Front()->Openings()[0];
    ASSERT_TRUE(door);
    Ref<Room> against;
    for (const auto& [room, metres] : {std::pair(3, 2.7f), {0, 5.2f}, {1, 4.3f}, {4, 2.48f}})
        ASSERT_TRUE(RoomSizes::TryType(RoomNumber(room), 0, metres, against));
    // Plan y is z in the scene. Points .3 m before and behind the middle of the door lie beyond
    // the wall on both sides, so they tell which two rooms it joins.
    const Vec3 place = BoxOf(door).Center();
    EXPECT_EQ(BaseEditorView::ViewLevel()->Plan().RoomAt({place.x, place.z + .3f}).Get(), &RoomNumber(0));
    EXPECT_EQ(BaseEditorView::ViewLevel()->Plan().RoomAt({place.x, place.z - .3f}).Get(), &RoomNumber(3));
}

TEST_F(CorrectedSizes, AnotherModelGoesBackToTheWallWhereTheFirstOneStood) {
    OpenPlan();
    auto wardrobe = Put("863", *RoomNumber().Floor(), {1, 3.62f}, 180);
    const float wall = BoxOf(wardrobe).max.z;
    ASSERT_TRUE(Type(1.8f));
    driver.Frames(3);
    // Without a real push the rest would prove nothing: the wardrobe has to be more than half a
    // metre from where it was put.
    ASSERT_GT(std::abs(BoxOf(wardrobe).Center().x - 1), .5f);
    Change([&] { wardrobe = ProjectHelper::ReplaceFurniture(wardrobe, New("862")); });  // wider and deeper
    for (const float width : {2.6f, 3.8f}) ASSERT_TRUE(Type(width));
    driver.Frames(3);
    // The new model has other measures, so its middle can't be compared. Its edges can: .1 is the
    // inner face of the left wall, and the back must touch the same wall as before.
    EXPECT_NEAR(BoxOf(wardrobe).min.x, .1f, .01f);
    EXPECT_NEAR(BoxOf(wardrobe).max.z, wall, .01f);
}

TEST_F(CorrectedSizes, AWiderWindowGoesBackAndIsAsWideAsItIsMade) {
    WallSideController& face = Face(kForward);
    auto window = Put("011", face.Side(), {face.ProjectTo2D({1.5f, 0, 3.9f}).X, .8f});
    const Point place = InPlan(window);
    face.Side().SetView(Make<MaterialData>(Color(0, 1, 0)));
    ASSERT_TRUE(Type(1.4f));
    Change([&] { window = ProjectHelper::ReplaceFurniture(window, New("013")); });
    // Makes sure that the narrow room really squeezed the new window. The absolute value is taken
    // because a mirrored piece has a negative scale.
    ASSERT_LT(std::abs(window->Scale().x), .9f);
    ASSERT_TRUE(Type(3.8f));
    driver.Frames(3);
    EXPECT_FLOAT_EQ(std::abs(window->Scale().x), 1);
    EXPECT_AT(InPlan(window), place.X, place.Y);
    EXPECT_TRUE(face.Side().View()) << "its street";
}

TEST_F(CorrectedSizes, APictureStaysWhereItWasHungBesideARecolouredWindow) {
    WallSideController& face = Face(kForward);
    auto window = Put("011", face.Side(), {face.ProjectTo2D({3, 0, 3.9f}).X, .8f});
    ASSERT_TRUE(Type(2.8f));
    driver.Frames(3);
    // Hung while the window is out of its place. The window has to return to x = 3 on correction,
    // but the picture was placed on purpose and has no earlier place to return to.
    const auto picture = Put("083", face.Side(), face.ProjectTo2D({1.7f, 1.5f, 3.9f}));
    const Point place = InPlan(picture);
    Change([&] { window = ProjectHelper::ReplaceFurniture(window, Clone(*window)); });
    ASSERT_TRUE(Type(3.8f));
    driver.Frames(3);
    EXPECT_NEAR(InPlan(window).X, 3, .01f);
    EXPECT_AT(InPlan(picture), place.X, place.Y);
}

TEST_F(CorrectedSizes, WhatWasPutIntoARoomThatWasTypedTooLargeStaysThere) {
    for (const float width : {5.8f, 6.2f}) {
        SCOPED_TRACE(width);
        OpenPlan();
        const float middle = RoomNumber().Center().x;
        ASSERT_TRUE(Type(6));
        driver.Frames(3);
        // Beyond the old room, on the side to which it grew: 5.3 or, mirrored at the middle of 2,
        // 4 - 5.3 = -1.3.
        const float end = RoomNumber().Center().x > middle ? 5.3f : -1.3f;
        const auto wardrobe = Put("863", *RoomNumber().Floor(), {end, 3.62f}, 180);
        WallSideController& face = Face(-kForward);
        const auto picture = Put("083", face.Side(), face.ProjectTo2D({end, 1.5f, .1f}));
        const Point places[] = {InPlan(wardrobe), InPlan(picture)};
        ASSERT_TRUE(Type(width));
        driver.Frames(3);
        // From 6 m to 5.8 or 6.2 m a wall moves by .2 m, so nothing may be pushed further than
        // that, plus a centimetre.
        EXPECT_LT(Point::Distance(InPlan(wardrobe), places[0]), .21f);
        EXPECT_LT(Point::Distance(InPlan(picture), places[1]), .21f);
    }
}

// The wall has no other one. It looks onto a street and has a skirting board, maybe only since the mistake.
TEST_F(CorrectedSizes, ARecolouredWindowKeepsItsStreetAndGoesBack) {
    for (const bool isLater : {false, true}) {
        SCOPED_TRACE(isLater);
        OpenPlan();
        ASSERT_TRUE(Type(3.8f));
        WallSideController& face = Face(kForward);
        auto window = Put("011", face.Side(), {face.ProjectTo2D({1.5f, 0, 3.9f}).X, .8f});
        const Point place = InPlan(window);
        const auto choose = [&] {
            Change([&] { face.Side().SetView(Make<MaterialData>(Color(0, 1, 0))); });
            // Clearing the skirting board first lets the toggle start from none, whatever the wall
            // had before.
            Change([&] { face.Side().SetPlinth(nullptr), face.Side().TogglePlinth(true); });
        };
        if (!isLater) choose();
        ASSERT_TRUE(Type(1.4f));
        if (isLater) choose();
        Change([&] { window = ProjectHelper::ReplaceFurniture(window, Clone(*window)); });
        EXPECT_TRUE(face.Side().View());
        const Ref<Furniture> outside = face.Opposite()->Side().Openings()[0];
        Change([&] { ProjectHelper::ReplaceFurniture(outside, Clone(*outside)); });
        EXPECT_TRUE(face.Side().View());
        // Read from the wall again, because after a replacement from the outside the piece held so
        // far need not be the one that is in it.
        window = face.Side().Openings()[0];
        ASSERT_TRUE(Type(3.8f));
        driver.Frames(3);
        EXPECT_AT(InPlan(window), place.X, place.Y);
        EXPECT_TRUE(face.Side().View());
        EXPECT_TRUE(face.Side().Plinth() && !face.Side().Plinth()->IsHidden());
    }
}

TEST_F(CorrectedSizes, AnotherPhotoInAFrameHasItsOwnShape) {
    const auto photo = [](float ratio) {
        return CustomFurniture::CreatePicture("Textures/floor/wood/floor-herringbone", ratio);
    };
    WallSideController& face = Face(kForward);
    auto picture = photo(.5f);
    picture->SetPosition(face.ProjectTo2D({3, 1.6f, 3.9f}));
    Change([&] { face.Side().Furniture().Add(picture); });
    const Point place = InPlan(picture);
    ASSERT_TRUE(Type(1.4f));
    picture = CustomFurniture::AddFurniture(photo(2), picture);
    // Measured in the narrow room. The correction may bring back the place of the first picture,
    // but not its shape, whose ratio was .5 instead of 2.
    const Vec3 size = FurnitureDimensions::SizeOf(*picture);
    ASSERT_TRUE(Type(3.8f));
    driver.Frames(3);
    EXPECT_EQ(FurnitureDimensions::SizeOf(*picture), size);
    EXPECT_AT(InPlan(picture), place.X, place.Y);
}

TEST_F(CorrectedSizes, ADoorThatWasSqueezedAndFlippedIsAsWideAsBefore) {
    WallSideController& face = Face(kForward);
    const auto door = Put("582", face.Side(), {face.ProjectTo2D({2, 0, 3.9f}).X, 0});
    const Vec3 scale = door->Scale();
    ASSERT_TRUE(Type(.6f));
    ASSERT_LT(door->Scale().x, scale.x);
    // A negative x mirrors the door while it is squeezed. The correction has to restore the amount
    // of the scale and keep this sign.
    door->SetScale(door->Scale() * Vec3(-1, 1, 1));
    ASSERT_TRUE(Type(3.8f));
    EXPECT_EQ(door->Scale(), scale * Vec3(-1, 1, 1));
}

}  // namespace
}  // namespace app
