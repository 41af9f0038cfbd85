/*
 * Checks the rooms that are built from an order: their size, their doors, windows and lamps, their
 * materials, and what happens when somebody's finished design is given instead. Build makes a room
 * without opening it and keeps it in project, and the accessors below it read that member, so they
 * need a Build first. The last test calls BuildRoom instead, which opens the editor, and follows
 * the questions on the screen.
 */
#include "app/editor/session/RoomBuilder.h"

#include "app/editor/scene/WallFrame.h"
#include "app/onboarding/NewUser.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/VectorUtils.h"
#include "document/storage/NewProjectsStorage.h"

namespace app::test {
namespace {

class NewRooms : public NewUser {
protected:
    void SetUp() override {
        NewUser::SetUp();
        // When the package is missing the base class has marked the test as skipped but returned
        // here, and starting would fail.
        if (!IsSkipped()) Start();
    }
    void Build(RoomOrder order, const char* shape = "Rectangular") {
        // The named shape counts only if the order brings no corners of its own. The order is
        // taken by value because it is completed here.
        if (order.shape.empty()) order.shapeProjectPath = NewProjectsStorage::GetProject(shape)->GetProjectPath();
        project = RoomBuilder::Build(order);
        Require(testing::AssertionResult(bool(project)) << "it isn't built");
    }
    Level& GetLevel() const { return *project->building->Levels()[0]; }
    Room& GetRoom() const { return *GetLevel().Rooms()[0]; }
    Vec2 InnerSize() const {
        // Measured between the inner faces of the walls, so their thickness isn't part of it.
        return Vec2(
            VectorUtils::GetPolygonSize(GetRoom().GetSimilarShape(GetLevel().GetBoundingWalls(GetRoom()), true)));
    }
    std::vector<Opening*> Openings() const {
        // These pointers belong to the current project. The next Build replaces it, so they
        // mustn't be kept beyond that.
        std::vector<Opening*> all;
        for (const auto& side : GetLevel().GetAllWalls())
            for (Opening* opening : side->Openings()) all.push_back(opening);
        return all;
    }
    // The ids of its openings and lamps, sorted.
    std::string Fittings() const {
        std::vector<std::string> ids;
        for (const Furniture* item : Openings()) ids.push_back(Split(item->Info()->item->id, "/").back());
        for (const Furniture* item : GetRoom().Ceiling()->Furniture())
            ids.push_back(Split(item->Info()->item->id, "/").back());
        // Sorted, so that the result doesn't depend on the order of the walls; an id that occurs
        // twice is listed twice.
        std::ranges::sort(ids);
        return Join(ids, " ");
    }

    Ref<Project> project;
};

TEST_F(NewRooms, HaveWholeMetresWithinTheAreaThatWasWished) {
    // Without a wish a rectangle is 5 by 4. That is 20, so a wish for 10 to 25 leaves it alone,
    // while one from 28 gives 6 by 5, or 30. A limit of 8 still gives 3 by 3, which is 9, slightly
    // more than was asked.
    const struct {
        const char* shape;
        float from, to;
        Vec2 size;
    } cases[] = {{"Rectangular", 0, 0, {5, 4}}, {"Rectangular", 10, 25, {5, 4}}, {"Rectangular", 28, 1000, {6, 5}},
                 {"Rectangular", 0, 8, {3, 3}}, {"Zshape", 0, 0, {6, 6}},        {"Rounded1", 0, 0, {6, 4}}};
    for (const auto& each : cases) {
        Build({.areaFrom = each.from, .areaTo = each.to}, each.shape);
        EXPECT_LT(glm::distance(InnerSize(), each.size), .001f) << each.shape << " " << each.to;
    }
    GuiUtils::SetUseInches(true);
    Build({});
    // The document stays in metres, and dividing by 0.0254 gives inches: 189 of them are about 4.8
    // m. The flag is static, and the next Start switches it off.
    EXPECT_NEAR(InnerSize().x / .0254f, 189, .01f);
    EXPECT_NEAR(GetLevel().Walls()[0]->Depth() / .0254f, 8, .01f);
}

TEST_F(NewRooms, WindowsGrowWithTheirWallsAndDoorsDoNot) {
    const auto widths = [&] {
        // The key tells doors (true) from windows (false). If there are several of a kind, the
        // last one counts.
        std::map<bool, float> byKind;
        for (const Opening* each : Openings()) byKind[each->Info()->item->IsDoor()] = each->Width() * each->Scale().x;
        return byKind;
    };
    Build({});
    // Copied out as numbers, because the openings themselves are gone after the next Build.
    auto before = widths();
    EXPECT_FALSE(project->initialCameraPosition);
    Build({.areaFrom = 80});
    // An area of 80 doubles the sides of 5 and 4 to 10 and 8. With 0.2 added for the walls, the
    // long one grows from 5.2 to 10.2, and the window by the same ratio.
    EXPECT_NEAR(widths()[false] / before[false], 10.2f / 5.2f, .001f);
    EXPECT_EQ(widths()[true], before[true]);
    Build({.areaTo = 5});
    ASSERT_TRUE(project->initialCameraPosition) << "a small room gets a wider lens";
    EXPECT_EQ(project->initialCameraPosition->personHeight, GetRoom().Height() / 2);
}

TEST_F(NewRooms, AreFittedOutByTheirKind) {
    const std::pair<const char*, const char*> cases[] = {{"bedroom", "011 011 420 582"},
                                                         {"garage", "1007 1220 609 609"},
                                                         {"cinema", "1007 582"},
                                                         {"outdoor", "1497-97x210_doors"}};
    for (const auto& [type, fittings] : cases) {
        Build({.roomType = type});
        EXPECT_EQ(Fittings(), fittings);
        EXPECT_EQ(GetRoom().RoomType(), type);
        EXPECT_EQ(Contains(GetRoom().Ceiling()->Material()->Id(), "sky"), type == std::string("outdoor"));
        for (const auto& side : GetLevel().GetAllWalls(&GetRoom())) {
            const Opening* opening = side->Openings().Count() > 0 ? side->Openings()[0] : nullptr;
            EXPECT_TRUE(side->Plinth()->IsHidden() && side->CeilingMolding()->IsHidden());
            // A side that has a window first among its openings needs a view to show behind it.
            EXPECT_TRUE(side->View() || !opening || !opening->Info()->item->IsWindow()) << type;
            // Checked both ways: brick is on the outdoor walls with an opening, and on no other
            // wall of these rooms.
            EXPECT_EQ(Contains(side->Material()->Id(), "brick"), opening && type == std::string("outdoor")) << type;
        }
    }
    Build({.shape = {{0, 0}, {0, 3}, {3, 3}, {3, 0}}, .roomType = "bathroom"});
    EXPECT_TRUE(Contains(GetRoom().Floor()->Material()->Id(), "tile"));
    // Calls RoomBuilder directly, since the helper would throw when nothing is built.
    EXPECT_FALSE(RoomBuilder::Build({.shapeProjectPath = "NewProjects/Missing"}));
}

// Whatever the shape: over its whole width a hole opens into the room.
TEST_F(NewRooms, DoorsAndWindowsFitIntoTheirWalls) {
    for (const char* shape : {"Rounded1", "BayWindow1", "BayWindow2", "Zshape", "Corner1"})
        for (const char* type : {"garage", "bathroom"}) {
            // The small area makes the walls short, where an opening is the most likely to stick
            // out.
            Build({.roomType = type, .areaTo = 8}, shape);
            const auto floor = GetRoom().GetSimilarShape(GetLevel().GetBoundingWalls(GetRoom()), true);
            EXPECT_FALSE(Openings().empty()) << shape << " " << type;
            for (const Wall* wall : GetLevel().Walls())
                for (const Opening* each : wall->Front()->Openings())
                    for (const float side : {-1.f, 1.f}) {
                        // The scale may be negative for a mirrored opening, hence its absolute
                        // value. One at 2 with a width of 0.9 and a scale of -1 has its ends at
                        // 1.55 and 2.45.
                        const float end = each->Position().X + side * each->Width() * std::abs(each->Scale().x) / 2;
                        // A centimetre beyond the face of the wall. The room may lie on either
                        // side of it, so both are tried below.
                        const float face = wall->Depth() / 2 + .01f;
                        const auto isInside = [&](float y) {
                            return VectorUtils::PolygonContainsPoint(floor, WallFrame(*wall).ToPlan(WallPoint(end, y)));
                        };
                        EXPECT_TRUE(isInside(face) || isInside(-face)) << shape << " " << type << " " << end;
                    }
        }
}

TEST_F(NewRooms, SomebodysDesignOnlyGetsATitleAndAQuestionAboutItsShapeBeforeTheOthers) {
    // The flags are set before another Start so that the welcome and the size tutorial don't come
    // in between.
    Settings::OnboardingIsShowed.Set(true), Settings::EditRoomSizeTutorialShowed.Set(true), Start();
    const auto design = Project::Open(*Resources::Read("Designs/IslandKitchen/project.xml"));
    const std::string before = design->Save();
    // The saved text has to stay the same to the letter; the title is checked on the object.
    EXPECT_EQ(RoomBuilder::Build({.furnitureProject = design, .roomType = "kitchens"})->Save(), before);
    EXPECT_EQ(design->title, "Kitchen");
    for (const char* answer : {"No", "Yes"}) {
        RoomBuilder::BuildRoom({.furnitureProject = design, .roomType = "kitchens"});
        Require(Person().WaitFor([] { return EditorHelper::IsLoaded() && Session().allFurnitureDownloaded; }));
        AwaitText("#EditRoomSizeOnlineProjectHint");
        EXPECT_FALSE(Person().Find("NextButton"));
        Tap(answer), Person().Seconds(3);
        // "Yes" leads to editing the room and holds back the next question, while "No" goes
        // straight on to it.
        EXPECT_EQ(EditorHelper::EditRoomMode(), answer == std::string("Yes"));
        EXPECT_EQ(bool(Find("#OnboardingPref4Title")), answer == std::string("No")) << Join(Person().Texts(), " | ");
    }
}

}  // namespace
}  // namespace app::test
