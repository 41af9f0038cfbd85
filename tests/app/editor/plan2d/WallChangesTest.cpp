#include <gtest/gtest.h>

#include <random>
#include <set>

#include "app/editor/OpenHome.h"
#include "app/editor/PlanOfRooms.h"
#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/dimensions/MarkerCommands.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/plan2d/PlanSpan.h"
#include "app/editor/plan2d/RoomSizes.h"
#include "app/editor/plan2d/WallCorners.h"
#include "app/editor/plan2d/WallMover.h"
#include "app/editor/plan2d/WallSizes.h"
#include "app/editor/plan2d/WallsBefore.h"
#include "app/state/EditStep.h"
#include "app/ui/GuiUtils.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/catalog/SpecialVariations.h"
#include "document/core/Distance.h"
#include "document/core/PolyLabel.h"
#include "document/core/VectorUtils.h"
#include "document/core/XmlWriter.h"
#include "document/furnishing/LevelFurniture.h"
#include "document/model/FloorOutline.h"
#include "engine/scene/Renderers.h"
#include "support/Wished.h"

namespace app {
namespace {

using enum ClickZone;

// A home whose walls are changed by the plan's tools.
struct Home : OpenHome {
    using OpenHome::OpenHome;
    Level& level = FirstLevel();
    HistoryManager& history = *project->history;

    LevelController& Shown() const { return *AbstractController::For<LevelController>(&level); }
    static WallController& Shown(const Ref<Wall>& wall) { return *AbstractController::For<WallController>(wall.Get()); }
    std::string Text() const {
        XmlWriter writer;
        project->building->Serialize(writer, "Building");
        return writer.Result();
    }
    Ref<Wall> At(Vec2 center) const {
        for (Wall* wall : level.Walls())
            if (VectorUtils::Equal(wall->Center(), center, .001f)) return wall;
        throw std::logic_error("no wall has its middle there");
    }
    bool Draw(Vec2 from, Vec2 to, float depth = .2f, float reach = 0) {
        return PlanEdit::Try([&] {
            PlanEdit edit(Shown());
            const auto wall = ProjectHelper::CreateWall(from, to, level.Height(), depth, nullptr, true, true);
            level.Walls().Add(wall);
            return edit.Apply({.wall = wall, .isDrawn = true, .reach = reach});
        });
    }
    bool Move(const Ref<Wall>& wall, Vec2 offset, ClickZone zone) {
        return PlanEdit::Try([&] {
            PlanEdit edit(Shown());
            WallMover mover(Shown(wall));
            if (zone == Center) mover.KeepCornersSquare();
            for (const float share : {.4f, 1.2f, 1.f}) edit.Restore(), mover.Move(offset * share, zone);
            return edit.Apply(mover.Change(zone));
        });
    }
    // After the home was closed nobody knows any more what was typed before.
    bool TypeLater(const Ref<Room>& room, int axis, float metres) {
        Ref<Room> against;
        history.Clear();
        return RoomSizes::TryType(*room, axis, metres, against);
    }
    // On the front, with its middle above that point of the middle line.
    template <class T>
    Ref<T> Hang(const Ref<Wall>& wall, Vec2 place, bool onFront = true, float width = .8f) {
        const auto item = Make<T>(width, .8f, .1f);
        const WallSideController& face = *(onFront ? Shown(wall).Front() : Shown(wall).Back());
        item->SetPosition({face.ProjectTo2D({place.x, 0, place.y}).X, 1});
        if constexpr (std::is_same_v<T, Opening>) face.Side().Openings().Add(item);
        else face.Side().Furniture().Add(item);
        return item;
    }
    // On its wall's middle line.
    Vec2 PlaceOf(const Ref<Furniture>& item) const {
        const auto* shown = AbstractController::For<AbstractController>(item.Get());
        const auto* face = shown ? dynamic_cast<WallSideController*>(shown->Parent()) : nullptr;
        if (!face) return Vec2(-99);
        const Vec3 place = face->ProjectTo3D(item->Position()) + face->Normal() * face->Side().Thickness() / 2.f;
        return {place.x, place.z};
    }
    // Doors and windows count once for each face.
    static int ItemsOn(const Wall& wall) {
        int count = 0;
        for (const auto& face : {wall.Front(), wall.Back()})
            count += face->Openings().Count() + face->Furniture().Count();
        return count;
    }
    int Items() const {
        int count = 0;
        for (const Wall* wall : level.Walls()) count += ItemsOn(*wall);
        return count;
    }
    std::string Count() const { return Concat(level.Rooms().Count(), " rooms, ", level.Walls().Count(), " walls"); }
};

float AreaOf(const Mesh& mesh) {
    float area = 0;
    const auto& points = mesh.positions;
    const auto& corners = mesh.parts[0];
    for (size_t i = 0; i + 2 < corners.size(); i += 3)
        area += glm::length(glm::cross(points[corners[i + 1]] - points[corners[i]],
                                       points[corners[i + 2]] - points[corners[i]])) /
                2;
    return area;
}

// What is wrong with the plan, whatever has been done to it.
std::string FaultsOf(const Home& home) {
    std::string faults;
    const auto note = [&](auto... what) { faults += Concat(what..., "; "); };
    const auto at = [](Vec2 point) { return Point(point).ToString(); };
    LevelPlan &plan = home.Shown().Plan(), anew(&home.level);
    for (const Wall* wall : home.level.Walls())
        for (const Wall* other : home.level.Walls())
            if (wall < other && AreParallel(*wall, *other) && VectorUtils::Equal(wall->Center(), other->Center()))
                note("two walls in the same place, at ", at(wall->Center()));
    const auto loops = Level::GetRoomShapes(home.level.GetFullHeightWalls(home.level));
    if (int(loops.size()) != home.level.Rooms().Count())
        note(loops.size(), " loops of walls, but ", home.level.Rooms().Count(), " rooms");
    for (const Room* room : home.level.Rooms()) {
        const auto& shown = *AbstractController::For<AbstractRoomController>(room);
        const std::vector<Vec2> outline = room->Shape();
        if (!Level::GetCurrentRoomShape(loops, outline)) note("no walls around the room at ", at(room->Center()));
        if (plan.Of(*room).shape.walls != anew.Of(*room).shape.walls ||
            plan.Of(*room).innerFaces != anew.Of(*room).innerFaces)
            note("other walls than those around it belong to the room at ", at(room->Center()));
        if (shown.Shape().size() < 3 || shown.GetArea() <= 0)
            note("no floor between the walls at ", at(room->Center()));
        const float area = VectorUtils::GetPolygonArea(outline);
        const float drawn = AreaOf(*shown.Floor()->FrontSide()->Get<MeshRenderer>()->SharedMesh());
        if (std::abs(drawn - area) > .01f) note("of ", area, " m2 of floor ", drawn, " are drawn");
        for (const Furniture* item : room->Floor()->Furniture())
            if (plan.RoomAt(item->Position()) != room)
                note("the item at ", item->Position().ToString(), " belongs to a room where it isn't");
    }
    for (const Furniture* item : home.level.Floor()->Furniture())
        if (plan.RoomAt(item->Position())) note("the item at ", item->Position().ToString(), " belongs to no room");
    for (Wall* wall : home.level.Walls())
        for (const auto* face : {Home::Shown(wall).Front(), Home::Shown(wall).Back()})
            for (const Opening* opening : face->Side().Openings()) {
                const WallHole hole = WallSideController::HoleOf(*opening);
                const WallStretch extent = face->Extent();
                if (hole.left < extent.left - .002f || hole.right > extent.right + .002f)
                    note("an opening from ", hole.left, " to ", hole.right, " on a face from ", extent.left, " to ",
                         extent.right, " at ", at(wall->Center()));
            }
    return faults;
}

// They leave a corner nearly the same way, and so stand in one another.
bool HasWallsInOthers(const Home& home) {
    const auto isInOther = [](const WallTip& tip) {
        return std::ranges::any_of(tip.Siblings(), [&](const WallTip& other) {
            return std::min(tip.wall->Length(), other.wall->Length()) > ModelSettings::WallMinLength() &&
                   glm::dot(tip.Outwards(), other.Outwards()) > .9976f;
        });
    };
    for (Wall* wall : home.level.Walls())
        if (isInOther({wall, Start}) || isInOther({wall, End})) return true;
    return false;
}

// Empty for the same text.
std::string Difference(const std::string& a, const std::string& b) {
    const size_t from = std::max<size_t>(size_t(std::ranges::mismatch(a, b).in1 - a.begin()), 100) - 100;
    return a == b ? "" : a.substr(from, 200) + " | " + b.substr(from, 200);
}

#define EXPECT_AT(point, x, y) \
    EXPECT_LT(glm::distance(Vec2(point), Vec2(x, y)), .001f) << "it is at " << Point(point).ToString()

// Nothing but these walls; what they enclose are rooms.
void DrawAnew(Home& home, const std::vector<std::pair<Vec2, Vec2>>& walls) {
    home.history.OpenTransaction();
    home.level.Walls().Clear(), home.level.Rooms().Clear();
    home.history.CommitTransaction();
    for (const auto& [from, to] : walls) ASSERT_TRUE(home.Draw(from, to));
    home.history.Clear();
}

// Two and two, with partitions at 6 and 3 metres.
void DrawFourRooms(Home& home) {
    DrawAnew(home, {{{0, 0}, {0, 6}},
                    {{0, 6}, {9, 6}},
                    {{9, 6}, {9, 0}},
                    {{9, 0}, {0, 0}},
                    {{0, 3}, {9, 3}},
                    {{6, 0}, {6, 3}},
                    {{3, 3}, {3, 6}}});
}

Ref<Furniture> Stand(const Home& home, Vec2 place, Vec2 size = Vec2(.5f)) {
    const auto item = Make<Furniture>(size.x, .5f, size.y);
    item->SetPosition(place);
    home.Shown().Plan().RoomAt(place)->Floor()->Furniture().Add(item);
    return item;
}

TEST(WallChanges, AWallThatComesInLineOrACornerOnTheNextLeavesAPlainRoom) {
    const std::vector<Vec2> corners{{0, 0}, {6, 0}, {6, 3}, {3, 3}, {3, 6}, {0, 6}};
    for (const bool isRoomViewed : {false, true}) {
        SCOPED_TRACE(isRoomViewed);
        Home home(PlanOfRooms());
        std::vector<std::pair<Vec2, Vec2>> walls;
        for (size_t i = 0; i < 6; i++) walls.emplace_back(corners[i], corners[(i + 1) % 6]);
        DrawAnew(home, walls);
        home.viewedRoom = isRoomViewed ? Ref<Room>(home.level.Rooms()[0]) : &home.level;
        ASSERT_TRUE(home.Move(home.At({4.5f, 3}), {0, 3}, Center));
        EXPECT_FLOAT_EQ(VectorUtils::GetPolygonArea(home.level.Rooms()[0]->Shape()), 36);
        EXPECT_EQ(home.Count(), "1 rooms, 5 walls");
        for (const Wall* wall : home.level.Walls()) EXPECT_TRUE(IsOrthogonal(*wall));
        home.history.Undo();

        const auto notch = home.At({4.5f, 3});
        const WallTip corner{notch, notch->Start().x < 4 ? Start : End};
        ASSERT_TRUE(home.Move(notch, {0, 3}, corner.end));
        EXPECT_FLOAT_EQ(VectorUtils::GetPolygonArea(home.level.Rooms()[0]->Shape()), 31.5f);
        EXPECT_EQ(home.Count(), "1 rooms, 5 walls");
    }
}

TEST(WallChanges, NoWallTakesTheFloorOfARoom) {
    for (const int rooms : {1, 2}) {
        Home home(PlanOfRooms(rooms, 1));
        home.viewedRoom = home.level.Rooms()[0];
        const std::string before = home.Text();
        EXPECT_FALSE(home.Move(home.At({4, 2}), {-3.9f, 0}, Center));
        EXPECT_FALSE(home.Move(home.At({4, 2}), {-4, 0}, Center));
        EXPECT_EQ(home.Text(), before);
    }
}

// Its outline is the same as before, but the wall there may be another one.
TEST(WallChanges, ARoomHasItsOwnWallsWhateverIsDoneBesideIt) {
    Home home(PlanOfRooms(2, 2));
    for (const float by : {-1.f, 1.f}) {
        ASSERT_TRUE(home.Move(home.At({2, 4}), {0, by}, Center));
        EXPECT_EQ(FaultsOf(home), "") << by;
        home.history.Undo();
        EXPECT_EQ(FaultsOf(home), "") << by;
    }
    EXPECT_FALSE(home.Move(home.At({2, 0}), {0, 4.1f}, Center)) << "beyond the next wall";
    EXPECT_EQ(FaultsOf(home), "");

    ASSERT_TRUE(home.Draw({1, 2}, {3, 2}));
    ASSERT_TRUE(home.Move(home.At({2, 2}), {4, 0}, Center)) << "a free one, into the next room";
    home.history.Undo();
    EXPECT_EQ(FaultsOf(home), "");
}

TEST(WallChanges, AStepLooksLikeTheRoomsThatItParts) {
    Home home(PlanOfRooms(2, 2));
    LevelPlan& plan = home.Shown().Plan();
    for (Wall* wall : home.level.Walls())
        for (WallSide* face : wall->Sides()) face->TogglePlinth(false), face->ToggleMolding(false);
    std::map<const Room*, Ref<MaterialData>> finishes;
    for (const Room* room : home.level.Rooms()) {
        const auto& finish = finishes[room] = Make<MaterialData>(Color::Bytes(uint8_t(50 * finishes.size()), 0, 0));
        for (const auto& face : plan.Of(*room).shape.wallSides) face->SetMaterial(Clone(finish));
    }
    const auto check = [&] {
        for (const Room* room : home.level.Rooms())
            for (const auto& face : plan.Of(*room).shape.wallSides) {
                EXPECT_TRUE(face->Material()->Equals(*finishes[room])) << "in the finish of another room";
                EXPECT_TRUE(face->Plinth()->IsHidden() && face->CeilingMolding()->IsHidden());
            }
    };
    // Inner walls between two others and outer ones.
    for (const auto& [center, way] :
         {std::pair{Vec2(2, 4), Vec2(0, 1)}, {{4, 6}, {1, 0}}, {{2, 0}, {0, 1}}, {{0, 6}, {1, 0}}})
        for (const float by : {-.73f, .73f}) {
            SCOPED_TRACE(Concat(Point(center).ToString(), " by ", by));
            ASSERT_TRUE(home.Move(home.At(center), way * by, Center));
            check();
            home.history.Undo();
        }
    Ref<Room> against;
    for (int i = 0; i < 4; i++)
        ASSERT_TRUE(RoomSizes::TrySet(*home.level.Rooms()[i], i % 2, 3 + .2f * float(i), against));
    check();
}

bool IsFinished(const DomainObject& part, const MaterialData& finish) {
    return part.Material() && part.Material()->Equals(finish);
}

TEST(WallChanges, ADrawnWallLooksLikeTheRoomsOnItsSides) {
    using Lines = std::vector<std::pair<Vec2, Vec2>>;
    const auto red = [](int value) { return Make<MaterialData>(Color::Bytes(uint8_t(value), 0, 0)); };
    for (const auto& [lines, count] : {std::pair<Lines, const char*>{{{{2, 0}, {2, 4}}}, "3 rooms, 10 walls"},
                                       {{{{3, 2}, {1, 2}}}, "2 rooms, 8 walls"},
                                       {{{{6, 4}, {6, 3}}, {{6, 3}, {6, 2}}}, "2 rooms, 9 walls"},
                                       {{{{0, 2}, {8, 2}}}, "4 rooms, 12 walls"},
                                       {{{{2, 5}, {2, -1}}}, "3 rooms, 12 walls"},
                                       {{{{8, 4}, {10, 4}}}, "2 rooms, 8 walls"}}) {
        SCOPED_TRACE(Concat(Point(lines[0].first).ToString(), " to ", Point(lines[0].second).ToString()));
        Home home(PlanOfRooms(2, 1));
        // Outdoors, in the first room, in the second one.
        const auto forFaces = [&](const auto& act) {
            for (const Wall* wall : home.level.Walls())
                for (const bool isFront : {true, false}) {
                    const Vec2 at = wall->Center() + wall->Normal() * (isFront ? .2f : -.2f);
                    const bool isWithin = at.x > 0 && at.x < 8 && at.y > 0 && at.y < 4;
                    act(*(isFront ? wall->Front() : wall->Back()), isWithin ? at.x < 4 ? 1 : 2 : 0);
                }
        };
        forFaces([&](WallSide& face, int place) {
            face.SetMaterial(red(50 * place));
            face.TogglePlinth(place == 1), face.ToggleMolding(place == 2);
            face.Plinth()->SetMaterial(red(50 * place + 10)), face.CeilingMolding()->SetMaterial(red(50 * place + 20));
        });
        for (const auto& [from, to] : lines) ASSERT_TRUE(home.Draw(from, to));
        EXPECT_EQ(home.Count(), count);
        forFaces([&](const WallSide& face, int place) {
            EXPECT_TRUE(IsFinished(face, *red(50 * place))) << place;
            EXPECT_TRUE(IsFinished(*face.Plinth(), *red(50 * place + 10))) << place;
            EXPECT_TRUE(IsFinished(*face.CeilingMolding(), *red(50 * place + 20))) << place;
            EXPECT_TRUE(face.Plinth()->IsHidden() == (place != 1) && face.CeilingMolding()->IsHidden() == (place != 2));
        });
        for (const WallSide* face : home.level.Walls()[home.level.Walls().Count() - 1]->Sides())
            if (lines[0].first == Vec2(3, 2)) EXPECT_TRUE(IsFinished(*face, *red(50))) << "also at its ends";
    }
}

TEST(WallChanges, ADrawnWallLeavesAWallpaperToItsOwnWall) {
    for (const Vec2 papered : {Vec2(0, 2), Vec2(4, 2), Vec2(2, 0), Vec2(2, 4)})
        for (const auto& [from, to] : {std::pair{Vec2(0, 2), Vec2(4, 2)}, {Vec2(2, 0), Vec2(2, 4)}}) {
            Home home(PlanOfRooms());
            const auto wall = home.At(papered);
            for (const Wall* each : home.level.Walls())
                for (WallSide* face : each->Sides()) face->SetMaterial(Make<MaterialData>(Color(each == wall, 0, 0)));
            ASSERT_TRUE(home.Draw(from, to));
            for (const WallSide* face : home.At({2, 2})->Sides())
                EXPECT_TRUE(IsFinished(*face, *Make<MaterialData>(Color(0, 0, 0)))) << Point(papered).ToString();
        }
}

// One wall moves along a line behind which four other rooms lie, each with a wall in its own finish.
TEST(WallChanges, BehindAStepEachRoomStaysAsItIs) {
    const auto red = [](int value) { return Make<MaterialData>(Color::Bytes(uint8_t(value), 0, 0)); };
    for (int i = 0; i < 10; i++) {
        const float by = std::array{-2.7f, -.7f, .7f, 2.f, 2.7f}[size_t(i / 2)];
        const bool isDownwards = i % 2;  // the line
        SCOPED_TRACE(Concat(by, isDownwards ? ", downwards" : ""));
        Home home(PlanOfRooms(2, 1));
        DrawAnew(home, {{{0, 0}, {0, 10}},
                        {{0, 10}, {8, 10}},
                        {{8, 10}, {8, 0}},
                        {{8, 0}, {0, 0}},
                        {{4, isDownwards ? 10 : 0}, {4, isDownwards ? 0 : 10}},
                        {{0, 5}, {4, 5}},
                        {{4, 3}, {8, 3}},
                        {{4, 5}, {8, 5}},
                        {{4, 7}, {8, 7}}});
        const auto behind = [](float y) { return y < 3 ? 10 : y < 5 ? 20 : y < 7 ? 30 : 40; };
        const auto forLine = [&](const auto& act) {
            for (Wall* wall : home.level.Walls())
                if (const Vec2 center = wall->Center(); std::abs(center.x - 4) < .01f)
                    wall->Normal().x > 0 ? act(center.y, *wall->Back(), *wall->Front())
                                         : act(center.y, *wall->Front(), *wall->Back());
        };
        forLine([&](float y, WallSide& face, WallSide& other) {
            face.SetMaterial(red(y < 5 ? 50 : 60)), other.SetMaterial(red(behind(y)));
        });
        const auto roomsBehind = [&] {
            std::vector<Ref<Room>> rooms;
            for (const float y : {1.f, 4.f, 6.f, 8.f}) rooms.push_back(home.Shown().Plan().RoomAt({6, y}));
            return rooms;
        };
        const auto rooms = roomsBehind();
        ASSERT_TRUE(home.Move(home.At({2, 5}), {0, by}, Center));
        EXPECT_EQ(roomsBehind(), rooms) << "with their names and floors";
        forLine([&](float y, const WallSide& face, const WallSide& other) {
            EXPECT_TRUE(face.Material()->Equals(*red(y < 5 + by ? 50 : 60))) << y;
            EXPECT_TRUE(other.Material()->Equals(*red(behind(y)))) << y;
        });
    }
}

// Between the two rooms in the middle, past the walls that end on both sides of them.
TEST(WallChanges, AWallThatPassesOthersLeavesBothItsRoomsAsTheyAre) {
    for (const bool isUpwards : {true, false}) {
        SCOPED_TRACE(isUpwards);
        const auto y = [&](float value) { return isUpwards ? value : 6 - value; };
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {0, 6}},
                        {{0, 6}, {9, 6}},
                        {{9, 6}, {9, 0}},
                        {{9, 0}, {0, 0}},
                        {{3, 0}, {3, 6}},
                        {{6, 0}, {6, 6}},
                        {{0, y(3)}, {3, y(3)}},
                        {{3, y(2.5f)}, {6, y(2.5f)}},
                        {{6, y(3.5f)}, {9, y(3.5f)}}});
        LevelPlan& plan = home.Shown().Plan();
        const Ref<Room> first = plan.RoomAt({4.5f, y(1)}), second = plan.RoomAt({4.5f, y(5)});
        ASSERT_TRUE(home.Move(home.At({4.5f, y(2.5f)}), {0, y(4) - y(2.5f)}, Center));
        EXPECT_EQ(plan.RoomAt({4.5f, y(1)}), first);
        EXPECT_EQ(plan.RoomAt({4.5f, y(5)}), second);
    }
}

// Measures as a hand leaves them.
TEST(WallChanges, BehindAWallThatPassesTheNextOneStaysARoomButNoDeadEnd) {
    const float left = -2.937755f, next = 2.0571487f, right = 4.0646915f, top = 3.190515f, bottom = -.81323385f;
    const float middle = (top + bottom) / 2;
    for (const bool isNextThere : {true, false}) {
        Home home(PlanOfRooms());
        DrawAnew(home, {{{left, top}, {right, top}},
                        {{right, top}, {right, bottom}},
                        {{right, bottom}, {left, bottom}},
                        {{left, bottom}, {left, top}},
                        {{next, bottom}, {next, top}}});
        if (!isNextThere) WallCorners::Remove(home.At({next, middle}));
        for (float to = next - .5f; to > left + 1; to -= .1731f) {
            SCOPED_TRACE(to);
            ASSERT_TRUE(home.Move(home.At({right, middle}), {to - right, 0}, Center));
            float last = -INFINITY;
            for (const Wall* wall : home.level.Walls()) last = std::max({last, wall->Start().x, wall->End().x});
            EXPECT_NEAR(last, isNextThere ? next : to, .001f);
            EXPECT_EQ(home.level.Rooms().Count(), isNextThere ? 2 : 1);
            home.history.Undo();
        }
    }
}

// The outer walls are in pieces.
TEST(WallChanges, AWindowBehindAWallThatPassesItComesToAPieceThatIsLongEnough) {
    for (const float to : {7.f, 4.8f, 4.2f, 3.f}) {
        SCOPED_TRACE(to);
        Home home(PlanOfRooms(3));
        for (const float between : {4.f, 8.f}) WallCorners::Remove(home.At({between, 2}));
        for (const float y : {0.f, 4.f})
            for (const auto& [center, corner] : {std::pair(6.f, 8.f), {4.f, 4.f}})
                ASSERT_TRUE(PlanEdit(home.Shown()).Split(home.At({center, y}), {corner, y}));
        const auto window = home.Hang<Opening>(home.At({10, 4}), {10, 4});
        ASSERT_TRUE(home.Move(home.At({12, 2}), {to - 12, 0}, Center));
        EXPECT_LT(home.PlaceOf(window).x, to);
        EXPECT_FLOAT_EQ(window->Scale().x, 1);
        EXPECT_EQ(FaultsOf(home), "");
    }
}

TEST(WallChanges, ALowWallInLineWithTheHouseIsStillThereWhenThatHasGrownOverItAndBack) {
    Home home(PlanOfRooms());
    const auto low = ProjectHelper::CreateWall({4, 4}, {7, 4}, 1.1f, .1f, nullptr, true, true);
    home.level.Walls().Add(low);
    const auto right = home.At({4, 2});
    for (const float by : {4.f, -4.f}) {
        ASSERT_TRUE(home.Move(right, {by, 0}, Center));
        EXPECT_TRUE(home.level.Walls().Contains(low)) << by;
    }
}

TEST(WallChanges, ARoomThatGrowsOverAFreeWallLeavesThatAsLongAsItWas) {
    for (const float from : {-2.f, 2.f}) {
        SCOPED_TRACE(from);
        Home home(PlanOfRooms());
        ASSERT_TRUE(home.Draw({6, from}, {6, -from}));
        ASSERT_TRUE(home.Move(home.At({4, 2}), {3, 0}, Center));
        EXPECT_NO_THROW(home.At({6, -1}));
        EXPECT_NO_THROW(home.At({6, 1}));
    }
}

// Three rooms in a row beside a long one. Who pushes a wall through the whole next room takes its place; that one then
// lies behind the wall that was its other one.
TEST(WallChanges, AWallThatPassesTheNextOneLeavesAllRoomsInTheirOrder) {
    for (const bool isFromLeft : {true, false})
        for (const bool isFirstLeft : {true, false}) {  // in the list
            SCOPED_TRACE(Concat(isFromLeft, isFirstLeft));
            const auto x = [&](float value) { return isFromLeft ? value : 9 - value; };
            Home home(PlanOfRooms());
            DrawAnew(home, {{{0, 0}, {0, 6}}, {{0, 6}, {9, 6}}, {{9, 6}, {9, 0}}, {{9, 0}, {0, 0}}, {{0, 3}, {9, 3}}});
            for (const float wall : {isFirstLeft ? 3.f : 6.f, isFirstLeft ? 6.f : 3.f})
                ASSERT_TRUE(home.Draw({wall, 3}, {wall, 6}));
            LevelPlan& plan = home.Shown().Plan();
            const Ref<Room> pushing = plan.RoomAt({x(1), 5}), next = plan.RoomAt({x(4.5f), 5}),
                            behind = plan.RoomAt({x(8), 5});
            ASSERT_TRUE(home.Move(home.At({x(3), 4.5f}), {x(7) - x(3), 0}, Center));
            EXPECT_EQ(FaultsOf(home), "");
            EXPECT_EQ(plan.RoomAt({x(5), 5}), pushing);
            EXPECT_EQ(plan.RoomAt({x(6.5f), 5}), next);
            EXPECT_EQ(plan.RoomAt({x(8), 5}), behind);
        }
}

// What is shown while a wall is held past the ends of others is what one gets.
TEST(WallChanges, AWallThatIsHeldPastOthersShowsThePlanAsItWillBe) {
    const std::vector<std::pair<Vec2, Vec2>> outer{
        {{0, 0}, {0, 6}}, {{0, 6}, {9, 6}}, {{9, 6}, {9, 0}}, {{9, 0}, {0, 0}}};
    const struct {
        std::vector<std::pair<Vec2, Vec2>> inner;
        Vec2 held, by;
        bool hasDoors = true;  // else the wall of one of them goes
    } cases[] = {
        {{{{3, 0}, {3, 6}}, {{6, 0}, {6, 6}}, {{0, 3}, {3, 3}}, {{3, 2.5f}, {6, 2.5f}}, {{6, 3.5f}, {9, 3.5f}}},
         {4.5f, 2.5f},
         {0, 1.5f}},
        {{{{4, 0}, {4, 6}}, {{0, 3}, {4, 3}}, {{4, 2}, {9, 2}}}, {2, 3}, {0, -1.5f}},
        {{{{0, 3}, {9, 3}}, {{3, 3}, {3, 6}}, {{6, 3}, {6, 6}}}, {3, 4.5f}, {4, 0}},
        {{{{0, 3}, {9, 3}}, {{3, 3}, {3, 6}}, {{6, 3}, {6, 6}}}, {6, 4.5f}, {-4, 0}},
        {{{{0, 3}, {9, 3}}, {{4, 0}, {4, 3}}, {{5, 3}, {5, 6}}}, {4, 1.5f}, {2, 0}},
        {{{{0, 3}, {9, 3}}}, {4.5f, 3}, {0, 5}},
        {{{{0, 3}, {9, 3}}, {{4, 3}, {4, 6}}}, {2, 6}, {0, -3.8f}, false},
        {{{{7, 6}, {7, 0}}, {{7, 1.5f}, {0, 1.5f}}}, {7, .75f}, {-3, 0}},
        {{{{4, 0}, {4, 6}}, {{4, 2}, {9, 2}}, {{4, 4}, {9, 4}}}, {9, 3}, {-6, 0}, false},
    };
    for (const auto& each : cases) {
        Home home(PlanOfRooms());
        DrawAnew(home, outer);
        for (const auto& [from, to] : each.inner) ASSERT_TRUE(home.Draw(from, to));
        std::vector<Ref<Opening>> doors;
        for (const auto& wall :
             home.level.Walls().FindAll([&](const Wall& wall) { return each.hasDoors && wall.Length() > 1.3f; }))
            doors.push_back(home.Hang<Opening>(wall, wall->Center()));
        const auto plan = [&] {
            std::multiset<std::string> areas;
            std::string places;
            for (const Room* room : home.level.Rooms())
                areas.insert(Concat(std::lround(100 * VectorUtils::GetPolygonArea(room->Shape()))));
            for (const auto& door : doors) places += Point(home.PlaceOf(door)).ToString() + " ";
            return Concat(Join(std::vector(areas.begin(), areas.end()), ", "), " | ", places);
        };
        const std::string before = plan();
        PlanEdit::Try([&] {
            PlanEdit edit(home.Shown());
            const auto wall = home.At(each.held);
            WallMover mover(home.Shown(wall));
            mover.KeepCornersSquare();
            const auto hold = [&](float share) {
                edit.Restore();
                mover.Move(each.by * share, Center);
                EXPECT_TRUE(edit.Preview(mover.Change(Center)));
            };
            hold(1), hold(0);
            EXPECT_EQ(plan(), before) << "a hand that goes back leaves no trace";
            hold(1);
            const std::string held = plan();
            EXPECT_TRUE(edit.Apply(mover.Change(Center)));
            EXPECT_EQ(held, plan()) << &each - cases;
            return true;
        });
        EXPECT_EQ(FaultsOf(home), "");
    }
}

// A wall comes nearer to the next one in its line, to that and past it. The door between them keeps its place, or
// moves aside, but it neither goes nor becomes a slit.
TEST(WallChanges, ADoorStaysADoorWhereverTheWallBesideItGoes) {
    const struct {
        float to, door;
        bool isTyped = false;
    } cases[] = {{5, 4.5f}, {4.4f, 3.9f}, {3.95f, 4.5f}, {3.6f, 4.5f}, {3, 4.5f}, {2, 4.5f}, {3, 4.5f, true}};
    for (const auto& [to, place, isTyped] : cases) {
        SCOPED_TRACE(Concat(to, isTyped ? ", typed" : ""));
        Home home(PlanOfRooms());
        DrawFourRooms(home);
        const auto door = home.Hang<Opening>(home.At({4.5f, 3}), {4.5f, 3});
        const auto picture = home.Hang<Furniture>(home.At({4.5f, 3}), {4.5f, 3}, false);
        const auto drawnAt = [&] {
            Frame::Run();
            return AbstractController::For<AbstractController>(door.Get())->Owner().Position().x;
        };
        const auto move = [&] { return home.Move(home.At({6, 1.5f}), {to - 6, 0}, Center); };
        drawnAt();
        PlanEdit::Try([&] { return move() && false; });
        EXPECT_NEAR(drawnAt(), 4.5f, .01f) << "a try that was taken back";
        Ref<Room> against;
        if (isTyped) ASSERT_TRUE(RoomSizes::TrySet(*home.Shown().Plan().RoomAt({1, 1}), 0, to - .2f, against));
        else ASSERT_TRUE(move());
        EXPECT_AT(home.PlaceOf(door), place, 3);
        EXPECT_AT(home.PlaceOf(picture), place, 3);
        EXPECT_FLOAT_EQ(door->Scale().x, 1);
        EXPECT_NEAR(drawnAt(), place, .01f);
        EXPECT_EQ(FaultsOf(home), "");
    }
}

// Also where a wall of the room behind leaves only a short piece of the one on which it hangs.
TEST(WallChanges, AWallLeavesNoPictureInTheNextRoomThatItHasNotPassedAsAWhole) {
    Home home(PlanOfRooms());
    DrawFourRooms(home);
    const auto picture = home.Hang<Furniture>(home.At({4.5f, 3}), {3.6f, 3}, false);
    ASSERT_TRUE(home.Move(home.At({6, 1.5f}), {-2.5f, 0}, Center));
    EXPECT_AT(home.PlaceOf(picture), 3, 3);
}

// A partition slides along a wall: what hangs on the other side of that doesn't care.
TEST(WallChanges, AWallPushesOnlyWhatHangsOnItsSideOfTheNextOne) {
    Home home(PlanOfRooms());
    DrawAnew(
        home,
        {{{0, 0}, {0, 6}}, {{0, 6}, {9, 6}}, {{9, 6}, {9, 0}}, {{9, 0}, {0, 0}}, {{0, 3}, {9, 3}}, {{3, 3}, {3, 6}}});
    const auto wall = home.At({6, 3});
    const bool isFrontAbove = wall->Normal().y < 0;
    const auto isAbove = [&](bool above) { return above == isFrontAbove; };
    std::vector<Ref<Furniture>> cabinets;
    for (const float x : {3.5f, 4.3f, 5.1f}) cabinets.push_back(home.Hang<Furniture>(wall, {x, 3}, isAbove(true)));
    const auto picture = home.Hang<Furniture>(wall, {3.6f, 3}, isAbove(false));
    for (const float to : {4.f, 7.f, 2.f}) {
        const Vec2 center =
            home.level.Walls()
                .FindAll([](const Wall& each) {
                    return std::abs(each.Center().y - 4.5f) < .01f && each.Center().x > 1 && each.Center().x < 8;
                })[0]
                ->Center();
        ASSERT_TRUE(home.Move(home.At(center), {to - center.x, 0}, Center));
        for (size_t i = 0; i < 3; i++) EXPECT_AT(home.PlaceOf(cabinets[i]), 3.5f + .8f * float(i), 3) << to;
        EXPECT_GT(std::abs(home.PlaceOf(picture).x - to), .49f) << to;
    }
}

// A room grows into the next one, past a wall between two others behind that.
TEST(WallChanges, AStepOfSeveralWallsLooksLikeItsRoom) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {0, 8}},
                    {{0, 8}, {8, 8}},
                    {{8, 8}, {8, 0}},
                    {{8, 0}, {0, 0}},
                    {{0, 4}, {8, 4}},
                    {{4, 0}, {4, 4}},
                    {{4, 3}, {8, 3}}});
    LevelPlan& plan = home.Shown().Plan();
    const Ref<Room> room = plan.RoomAt({4, 6});
    const auto finish = Make<MaterialData>(Color::Bytes(50, 0, 0));
    for (const auto& face : plan.Of(*room).shape.wallSides) face->SetMaterial(Clone(finish));
    ASSERT_TRUE(home.Move(home.At({2, 4}), {0, -2}, Center));
    EXPECT_EQ(plan.RoomAt({2, 3}), room);
    for (const auto& face : plan.Of(*room).shape.wallSides) EXPECT_TRUE(face->Material()->Equals(*finish));
}

// Each face another one.
std::vector<std::pair<Ref<WallSide>, Ref<MaterialData>>> GiveFinishes(const Home& home) {
    std::vector<std::pair<Ref<WallSide>, Ref<MaterialData>>> finishes;
    for (Wall* wall : home.level.Walls())
        for (WallSide* face : wall->Sides()) {
            finishes.emplace_back(face, Make<MaterialData>(Color::Bytes(uint8_t(4 * finishes.size()), 0, 0)));
            face->SetMaterial(Clone(finishes.back().second));
        }
    return finishes;
}

// A larger one beside it pushes it by more than its own width.
TEST(WallChanges, ANarrowRoomTakesItsFinishesAlong) {
    Home home(PlanOfRooms(3, 1));
    Ref<Room> against;
    for (const int i : {0, 2}) ASSERT_TRUE(RoomSizes::TrySet(*home.level.Rooms()[i], 0, 1.5f, against));
    const auto finishes = GiveFinishes(home);
    ASSERT_TRUE(RoomSizes::TrySet(*home.level.Rooms()[1], 0, 7, against));
    for (const auto& [face, finish] : finishes) EXPECT_TRUE(face->Material()->Equals(*finish));
}

// The wall between it and a bay turns round.
TEST(WallChanges, AWallThatMovesPastTheNextCornerChangesNoFinish) {
    Home home("BayWindow1");
    const auto finishes = GiveFinishes(home);
    for (const float by : {2.f, -2.f}) {
        ASSERT_TRUE(home.Move(home.At({by > 0 ? 0.f : 2.f, 2}), {by, 0}, Center));
        for (const auto& [face, finish] : finishes) EXPECT_TRUE(face->Material()->Equals(*finish)) << by;
    }
}

TEST(WallChanges, WhatStandsInARoomBelongsToItAndIsNeverInAWall) {
    Home home(PlanOfRooms(2, 1));
    LevelPlan& plan = home.Shown().Plan();
    const Ref<Room> first = plan.RoomAt({2, 2}), second = plan.RoomAt({6, 2});
    const auto atWall = Stand(home, {3.65f, 1}), beside = Stand(home, {3.15f, 1}),
               far = Stand(home, {1, 3}, {.8f, .8f});
    const auto middle = home.At({4, 2});
    ASSERT_TRUE(home.Move(middle, {-1, 0}, Center));
    EXPECT_AT(atWall->Position(), 2.65f, 1);
    EXPECT_AT(beside->Position(), 2.15f, 1) << "it was pushed by the other one";
    EXPECT_AT(far->Position(), 1, 3);
    EXPECT_EQ(first->Floor()->Furniture().Count(), 3);
    home.history.Undo();
    EXPECT_AT(atWall->Position(), 3.65f, 1);

    // There is no room left for the largest one: it stands in the next room now.
    ASSERT_TRUE(home.Move(middle, {-3.2f, 0}, Center));
    EXPECT_TRUE(second->Floor()->Furniture().Contains(far));
    EXPECT_EQ(FaultsOf(home), "");
    home.history.Undo();

    // Nor anywhere else: it reaches into both walls.
    ASSERT_TRUE(WallCorners::Remove(home.At({8, 2})));
    ASSERT_TRUE(home.Move(middle, {-3.2f, 0}, Center));
    EXPECT_TRUE(first->Floor()->Furniture().Contains(far));
    EXPECT_AT(far->Position(), .4f, 3);
    EXPECT_EQ(FaultsOf(home), "");
    home.history.Undo(), home.history.Undo();

    // A room around what stands there.
    const Vec2 corners[] = {{.5f, 2}, {1.8f, 2}, {1.8f, 3.7f}, {.5f, 3.7f}};
    for (int i = 0; i < 4; i++) ASSERT_TRUE(home.Draw(corners[i], corners[(i + 1) % 4], .1f));
    EXPECT_TRUE(plan.RoomAt({1, 3})->Floor()->Furniture().Contains(far));
    ASSERT_TRUE(home.Draw({.5f, 2}, {0, 2}, .1f));
    EXPECT_EQ(FaultsOf(home), "") << "a room around another one that one wall joins to it";
}

TEST(WallChanges, WhatStandsWithItsBackToAWallFollowsItOutwards) {
    Home home(PlanOfRooms(2, 1));
    std::vector<Ref<Furniture>> items;
    const auto put = [&](const char* id, Vec2 back, Vec2 front = {0, 1}, float above = 0) {
        const auto item = FurnitureCatalog::GetFurnitureById(id)->DefaultVariation()->CreateFurniture();
        item->SetPosition(back + front * FurnitureDimensions::SizeOf(*item).z / 2.f);
        item->SetRotation(ToDegrees(std::atan2(front.x, front.y)));
        item->SetPlaneOffset(above);
        home.Shown().Plan().RoomAt(item->Position())->Floor()->Furniture().Add(item);
        return items.emplace_back(item);
    };
    const auto wardrobe = put("861", {1, .1f}), nightstand = put("746", {3, .12f});
    const auto lamp = put("845", {3, .15f}, {0, 1}, FurnitureDimensions::SizeOf(*nightstand).y);
    put("781", {2, .1f}), put("801", {2, 1.5f});  // has no back that counts, and stands away from any wall
    const auto left = put("746", {3.9f, 3}, {-1, 0}), right = put("746", {4.1f, 3}, {1, 0});
    home.history.Clear();
    std::vector<Vec2> before;
    for (const auto& item : items) before.push_back(item->Position());
    const auto expectMoved = [&](const std::vector<Ref<Furniture>>& moved, Vec2 way) {
        for (size_t i = 0; i < items.size(); i++) {
            const Vec2 place = before[i] + (std::ranges::count(moved, items[i]) ? way : Vec2(0));
            EXPECT_AT(items[i]->Position(), place.x, place.y) << ", item " << i;
        }
    };
    const auto back = home.At({2, 0}), middle = home.At({4, 2});
    ASSERT_TRUE(home.Move(back, {0, -.5f}, Center));
    expectMoved({wardrobe, nightstand, lamp}, {0, -.5f});
    home.history.Undo();
    expectMoved({}, {});
    ASSERT_TRUE(home.Move(back, {0, .3f}, Center) && home.Move(back, {0, -.3f}, Center));
    EXPECT_AT(wardrobe->Position(), before[0].x, before[0].y);
    home.history.Undo(), home.history.Undo();
    ASSERT_TRUE(home.Move(middle, {-.3f, 0}, Center));
    expectMoved({left, right}, {-.3f, 0});
    home.history.Undo();

    ASSERT_TRUE(WallCorners::Remove(middle));
    expectMoved({}, {});
    home.history.Undo();
    // Something outside that comes into the room.
    const auto bench = Make<Furniture>(.5f, .5f, .5f);
    bench->SetPosition({1, -.5f});
    home.level.Floor()->Furniture().Add(bench);
    ASSERT_TRUE(home.Move(back, {0, -1}, Center));
    expectMoved({nightstand, lamp}, {0, -1});
}

// A room whose walls nearly touch has a floor on one side of there.
TEST(WallChanges, WhatStandsBehindANarrowPlaceIsLeftOutsideToo) {
    Home home(PlanOfRooms());
    const std::vector<Vec2> corners{{0, 0}, {4, 0},    {4, 1.9f},     {5, 1.9f},     {5, 1},    {7, 1},
                                    {7, 3}, {5.3f, 3}, {5.3f, 2.05f}, {4.3f, 2.05f}, {4.3f, 4}, {0, 4}};
    std::vector<std::pair<Vec2, Vec2>> walls;
    for (size_t i = 0; i < corners.size(); i++) walls.emplace_back(corners[i], corners[(i + 1) % corners.size()]);
    DrawAnew(home, walls);
    const auto item = Stand(home, {6.5f, 2});
    ASSERT_TRUE(home.Move(home.At({7, 2}), {-1.2f, 0}, Center));
    EXPECT_TRUE(home.level.Floor()->Furniture().Contains(item));
}

TEST(WallChanges, TypedSizesHoldInAnyOrder) {
    Home home(PlanOfRooms(3, 1));
    const auto room = [&](int i) { return home.Shown().Plan().RoomAt({2 + 4 * float(i), 2}); };
    const std::array rooms{room(0), room(1), room(2)};
    Ref<Room> against;
    const auto widths = [&] {
        std::string all;
        for (const auto& each : rooms)
            all += Concat(std::lround(1000 * PlanSpan::Of(*each, home.Shown(), 0)->SettledLength()), " ");
        return all;
    };
    for (const std::array<int, 3> order : {std::array{0, 2, 1}, {1, 0, 2}, {2, 1, 0}}) {
        for (const int i : order) ASSERT_TRUE(RoomSizes::TrySet(*rooms[size_t(i)], 0, 3 + .111f * float(i), against));
        EXPECT_EQ(widths(), "3000 3111 3222 ");
        for (int i = 0; i < 3; i++) home.history.Undo();
        EXPECT_EQ(widths(), "3800 3800 3800 ");
    }

    // The walls go on in one line, so the next rooms get the same length, unless theirs was typed.
    ASSERT_TRUE(RoomSizes::TrySet(*rooms[0], 1, 4.2f, against));
    EXPECT_EQ(home.Count(), "3 rooms, 10 walls");
    EXPECT_NEAR(PlanSpan::Of(*rooms[2], home.Shown(), 1)->SettledLength(), 4.2f, 1e-4f);
    ASSERT_TRUE(RoomSizes::TrySet(*rooms[2], 1, 4.15f, against));
    EXPECT_NEAR(PlanSpan::Of(*rooms[0], home.Shown(), 1)->SettledLength(), 4.2f, 1e-4f);
    EXPECT_NEAR(PlanSpan::Of(*rooms[2], home.Shown(), 1)->SettledLength(), 4.15f, 1e-4f);
    for (const Wall* wall : home.level.Walls()) EXPECT_TRUE(IsOrthogonal(*wall));
}

// The room is longer with it, so its own typed size holds nothing any more; the walls beside the niche still have it.
TEST(WallChanges, ANichesTypedDepthLeavesTheRoomItsTypedWidth) {
    for (const float first : {2.f, 4.f})  // its side that is drawn first
        for (const std::array<float, 2> order : {std::array{2.f, 4.f}, {4.f, 2.f}}) {
            SCOPED_TRACE(Concat(first, " ", order[0]));
            Home home(PlanOfRooms());
            DrawAnew(home, {{{0, 0}, {0, 6}}, {{0, 6}, {4, 6}}, {{4, 6}, {4, 0}}, {{4, 0}, {0, 0}}});
            Ref<Room> against;
            for (const int axis : {0, 1})
                ASSERT_TRUE(RoomSizes::TrySet(*home.Shown().Plan().RoomAt({2, 2}), axis, 3.8f + 2 * axis, against));
            ASSERT_TRUE(home.Draw({4, first}, {5, first}));
            ASSERT_TRUE(home.Draw({5, first}, {5, 6 - first}));
            ASSERT_TRUE(home.Draw({5, 6 - first}, {4, 6 - first}));
            ASSERT_TRUE(WallCorners::Remove(home.At({4, 3})));
            const auto within = [](const Ref<Wall>& wall) {
                return PlanSpan::Of(*wall->Front())->room ? wall->Front() : wall->Back();
            };
            const std::array beside{home.At({2, 0}), home.At({2, 6})};
            for (const Ref<Wall>& side : {home.At({4.5f, order[0]}), home.At({4.5f, order[1]})}) {
                const auto* face = AbstractController::For<WallSideController>(within(side).Get());
                ASSERT_TRUE(WallSizes::TrySetLength(side, .6f, face->IsPrimaryLength()));
                EXPECT_NEAR(PlanSpan::Of(*within(side))->SettledLength(), .6f, 1e-3f);
                for (const Ref<Wall>& wall : beside)
                    EXPECT_NEAR(PlanSpan::Of(*within(wall))->SettledLength(), 3.8f, 1e-3f);
            }
        }
}

TEST(WallChanges, AWallWhoseWholeLengthWasTypedIsOneAgainOnceItsRoomIsUndivided) {
    for (const float y : {0.f, 4.f})
        for (const bool isForward : {true, false}) {
            Home home(PlanOfRooms());
            ASSERT_TRUE(WallSizes::TryTypeLength(home.At({2, y}), 3.8f, true));
            const size_t typed = PlanSpan::Typed(home.Shown()).size();
            ASSERT_TRUE(home.Draw({1.5f, isForward ? 0 : 4}, {1.5f, isForward ? 4 : 0}));
            ASSERT_EQ(home.Count(), "2 rooms, 7 walls");
            ASSERT_TRUE(WallCorners::Remove(home.At({1.5f, 2})));
            EXPECT_EQ(home.Count(), "1 rooms, 4 walls");
            EXPECT_EQ(PlanSpan::Typed(home.Shown()).size(), typed);
        }
}

// The whole was typed before.
TEST(WallChanges, ThePartitionMovesForThePartOfATypedRoomThatItParts) {
    for (const bool isLeft : {true, false})
        for (const float place : {3.f, 4.f, 5.f}) {
            SCOPED_TRACE(Concat(isLeft, " ", place));
            Home home(PlanOfRooms(1, 1, 6));
            for (const int axis : {0, 1}) ASSERT_TRUE(home.TypeLater(home.level.Rooms()[0], axis, axis ? 3.8f : 7.8f));
            float left = INFINITY, low = INFINITY;
            for (const Vec2 corner : home.level.Rooms()[0]->Shape())
                left = std::min(left, corner.x), low = std::min(low, corner.y);
            ASSERT_TRUE(home.Draw({left + place, low}, {left + place, low + 4}));
            const auto room = home.Shown().Plan().RoomAt({isLeft ? left + 1 : left + 7, low + 2});
            ASSERT_TRUE(home.TypeLater(room, 0, 7.3f));
            for (const Room* each : home.level.Rooms())
                EXPECT_GT(each->Size().Width, .99f) << "one can still walk through";
            home.history.Undo();

            Ref<Room> against;
            ASSERT_TRUE(RoomSizes::TryType(*room, 0, 3.5f, against));
            for (const float x : {left, left + 8, isLeft ? left + 3.7f : left + 4.3f})
                EXPECT_NO_THROW(home.At({x, low + 2}));
        }
}

TEST(WallChanges, TheLastPartOfATypedRoomIsWhatTheOthersLeave) {
    Home home(PlanOfRooms(1, 1, 8));
    const Ref<Room> whole = home.level.Rooms()[0];
    ASSERT_TRUE(home.TypeLater(whole, 0, 7.8f));
    for (const float x : {2.5f, 5.f}) ASSERT_TRUE(home.Draw({x, 0}, {x, 8}));
    for (const auto& [x, metres] : {std::pair(4.f, 3.f), {1, 1.9f}})
        ASSERT_TRUE(home.TypeLater(home.Shown().Plan().RoomAt({x, 2}), 0, metres));
    for (const float x : {0.f, 8.f}) EXPECT_NO_THROW(home.At({x, 4}));
}

// Nothing else is typed yet: its back moves, not the front of both rooms.
TEST(WallChanges, AnAlcovesTypedDepthLeavesTheFrontWhereItIs) {
    for (const bool isFromBack : {false, true})
        for (const float side : {6.f, 7.2f}) {
            SCOPED_TRACE(Concat(isFromBack, " ", side));
            Home home(PlanOfRooms());
            DrawAnew(home, {{{0, 0}, {0, 4}}, {{0, 4}, {9, 4}}, {{9, 4}, {9, 0}}, {{9, 0}, {0, 0}}, {{4, 0}, {4, 4}}});
            for (const float x : {6.f, 7.2f})
                ASSERT_TRUE(isFromBack ? home.Draw({x, 5}, {x, 4}) : home.Draw({x, 4}, {x, 5}));
            ASSERT_TRUE(home.Draw({6, 5}, {7.2f, 5}));
            ASSERT_TRUE(WallCorners::Remove(home.At({6.6f, 4})));
            ASSERT_TRUE(WallSizes::TrySetLength(home.At({side, 4.5f}), .8f, true));
            for (const Vec2 front : {Vec2(2, 4), {5, 4}, {8.1f, 4}}) EXPECT_NO_THROW(home.At(front));
        }
}

// Each attempt moved them with their walls, and drew them there.
TEST(WallChanges, WhatIsTakenBackIsDrawnWhereItWas) {
    Home home(PlanOfRooms(2, 1));
    Ref<Room> against;
    const Ref<Room> room = home.Shown().Plan().RoomAt({2, 2});
    std::vector<std::pair<AbstractController*, Vec3>> drawn;
    for (const auto& [wall, place] : {std::pair{home.At({0, 2}), Vec2(0, 1)},
                                      {home.At({4, 2}), Vec2(4, 3)},
                                      {home.At({2, 0}), Vec2(1, 0)},
                                      {home.At({6, 4}), Vec2(6.5f, 4)}}) {
        auto* door = AbstractController::For<AbstractController>(home.Hang<Opening>(wall, place).Get());
        drawn.emplace_back(door, door->Owner().Position());
    }
    const auto attempt = [&](const std::function<bool()>& change) {
        PlanEdit::Try([&] {
            EXPECT_TRUE(change());
            SceneUpdates::DomainUpdate();
            return false;
        });
    };
    for (const int axis : {0, 1}) attempt([&] { return RoomSizes::TrySet(*room, axis, 2.9f, against); });
    attempt([&] { return WallSizes::TrySetLength(home.At({2, 0}), 3, true); });
    for (const auto& [door, place] : drawn) {
        EXPECT_FALSE(door->IsDisposed());
        EXPECT_LT(glm::distance(door->Owner().Position(), place), 1e-4f);
    }
}

TEST(WallChanges, ARoomOfAnyShapeHasTheTypedSizeOrStaysAsItIs) {
    const struct {
        const char* shape;
        int axis;
        float metres;
        bool isPossible;
    } cases[] = {{"Rounded1", 0, 7, true},    {"Rounded1", 1, 3, false},  {"BayWindow1", 0, 5.1f, true},
                 {"BayWindow1", 0, 4, false}, {"BayWindow1", 1, 3, true}, {"Zshape", 0, 5, true},
                 {"Zshape", 0, .5f, false}};
    for (const auto& [shape, axis, metres, isPossible] : cases) {
        SCOPED_TRACE(Concat(shape, " ", metres));
        Home home(shape);
        const std::string before = home.Text();
        Ref<Room> against;
        EXPECT_EQ(RoomSizes::TrySet(*home.level.Rooms()[0], axis, metres, against), isPossible);
        const auto& room = *AbstractController::For<AbstractRoomController>(home.level.Rooms()[0]);
        if (isPossible) EXPECT_NEAR(Vec2(room.Size())[axis], metres, 5e-4f);
        else EXPECT_EQ(home.Text(), before);
    }
}

TEST(WallChanges, ATypedLengthLeavesARoomSquare) {
    using enum IChangeLengthController::Dimension;
    Home home(PlanOfRooms());
    home.viewedRoom = home.level.Rooms()[0];
    const auto bottom = home.At({2, 0});
    ASSERT_TRUE(WallSizes::TrySetLength(bottom, 3.2f, true));
    EXPECT_NEAR(home.Shown(bottom).GetLength(Length), 3.2f, 1e-4f);
    for (const Wall* wall : home.level.Walls()) EXPECT_TRUE(IsOrthogonal(*wall));
    EXPECT_NEAR(VectorUtils::GetPolygonArea(home.level.Rooms()[0]->Shape()), 3.4f * 4, 1e-3f);

    // A slanted one: its corner follows, and what is straight stays so.
    ASSERT_TRUE(home.Move(home.At({3.4f, 2}), {.8f, 0}, home.At({3.4f, 2})->End().y > 1 ? End : Start));
    const auto slanted = home.At({3.8f, 2});
    ASSERT_TRUE(WallSizes::TrySetLength(slanted, 5, true));
    EXPECT_NEAR(home.Shown(slanted).GetLength(Length), 5, 1e-3f);
    EXPECT_EQ(home.level.Walls().FindAll([](const Wall& wall) { return !IsOrthogonal(wall); }).size(), 1u);
}

TEST(WallChanges, WhatHangsOnAWallOutlivesIt) {
    const struct {
        const char* what;
        Vec2 from, to;
        float depth;
        const char* result;
    } cases[] = {{"covered", {9, 0}, {17, 0}, .2f, "1 rooms, 6 walls"},
                 {"covered by a thicker one", {9, 0}, {17, 0}, .4f, "1 rooms, 6 walls"},
                 {"covered by a thinner one, the other way", {17, 0}, {9, 0}, .08f, "1 rooms, 6 walls"},
                 {"drawn on with another thickness", {16, 0}, {19, 0}, .4f, "1 rooms, 7 walls"},
                 {"reached across another wall", {6, 0}, {10, 0}, .2f, "1 rooms, 8 walls"},
                 {"left across another wall", {10, 0}, {6, 0}, .2f, "1 rooms, 8 walls"}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        Home home(PlanOfRooms());
        home.Draw({10, 0}, {16, 0}), home.Draw({8, -1}, {8, 1});
        const auto wall = home.At({13, 0});
        const auto window = home.Hang<Opening>(wall, {11, 0});
        const auto picture = home.Hang<Furniture>(wall, {14, 0}, false);
        const std::string before = home.Text();

        ASSERT_TRUE(home.Draw(each.from, each.to, each.depth));
        EXPECT_EQ(home.Count(), each.result);
        EXPECT_EQ(home.Items(), 3);
        EXPECT_AT(home.PlaceOf(window), 11, 0);
        EXPECT_AT(home.PlaceOf(picture), 14, 0);
        home.history.Undo();
        EXPECT_EQ(home.Text(), before);
    }
}

TEST(WallChanges, ItemsStayWhereTheyAreUntilAnEndPushesThem) {
    Home home(PlanOfRooms());
    const auto bottom = home.At({2, 0}), right = home.At({4, 2});
    const auto window = home.Hang<Opening>(bottom, {3, 0});
    const auto cabinet = home.Hang<Furniture>(home.At({2, 4}), {3.2f, 4}, false);
    const auto carried = home.Hang<Furniture>(right, {4, 1});

    ASSERT_TRUE(WallSizes::TryMoveWall(right, {1.5f, 0}));
    EXPECT_AT(home.PlaceOf(window), 3, 0);
    EXPECT_AT(home.PlaceOf(cabinet), 3.2f, 4);
    EXPECT_AT(home.PlaceOf(carried), 5.5f, 1);

    ASSERT_TRUE(WallSizes::TryMoveWall(right, {-2.5f, 0}));
    EXPECT_AT(home.PlaceOf(window), 2.5f, 0) << "against the inner face at 2.9";
    EXPECT_AT(home.PlaceOf(cabinet), 2.5f, 4);

    // Its front looks into the room, where X grows towards x = 0.
    home.Shown(bottom).Front()->Fragments().SetLock(*window, -1, true);
    ASSERT_TRUE(WallSizes::TryMoveWall(right, {1, 0}));
    EXPECT_AT(home.PlaceOf(window), 3.5f, 0) << "a locked stretch keeps its length";
}

TEST(WallChanges, AWallThatMovesPastTheNextOneLeavesTheDoorsBetweenThem) {
    for (const bool isBackwards : {false, true}) {
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {0, 8}},
                        {{0, 8}, {10, 8}},
                        {{10, 8}, {10, 0}},
                        {{10, 0}, {0, 0}},
                        {{isBackwards ? 10 : 0, 4}, {isBackwards ? 0 : 10, 4}},
                        {{5, 4}, {5, 8}},
                        {{3, 0}, {3, 4}},
                        {{7, 0}, {7, 4}}});
        const auto door = home.Hang<Opening>(home.At({4, 4}), {3.8f, 4});
        const auto picture = home.Hang<Furniture>(home.At({4, 4}), {4.4f, 4}, false);
        ASSERT_TRUE(home.Move(home.At({5, 6}), {-3, 0}, Center));
        EXPECT_AT(home.PlaceOf(door), 3.8f, 4);
        EXPECT_AT(home.PlaceOf(picture), 4.4f, 4);
        EXPECT_FLOAT_EQ(door->Scale().x, 1);
        EXPECT_EQ(FaultsOf(home), "");
    }
}

TEST(WallChanges, TilesStayWhereTheyAreWhenTheirRoomIsDivided) {
    for (const auto& [width, x] : {std::pair(3.8f, 3.f), {3.8f, 1.f}, {2.f, 1.5f}}) {
        SCOPED_TRACE(x);
        Home home(PlanOfRooms());
        const auto info = Make<MaterialRegionVariationInfo>(Make<MaterialData>(Color(1, 0, 0)), "WallRegion");
        const auto panel = info->CreateFurniture();
        panel->SetScale({width / panel->Width(), 1, .01f});
        auto& face = *home.Shown(home.At({2, 0})).Front();
        panel->SetPosition({0, 1});
        face.Side().Furniture().Add(panel);
        ASSERT_TRUE(home.Draw({x, 0}, {x, 4}));
        EXPECT_AT(home.PlaceOf(panel), 2, 0);
        const auto part = AbstractController::For<AbstractController>(panel.Get())->Owner().Find("panel");
        const Box box = part->Get<MeshRenderer>()->WorldBounds();
        EXPECT_NEAR(box.min.x, x == 3 ? .1f : x + .1f, .001f);
        EXPECT_NEAR(box.max.x, x == 3 ? 2.9f : 2 + width / 2, .001f);
    }
}

// A door with a transom as wide as itself, or a narrower one.
TEST(WallChanges, OpeningsAboveEachOtherStayThere) {
    for (const float width : {.8f, .5f}) {
        SCOPED_TRACE(width);
        Home home(PlanOfRooms(2, 1));
        const auto door = home.Hang<Opening>(home.At({2, 4}), {2, 4}),
                   transom = home.Hang<Opening>(home.At({2, 4}), {2, 4}, true, width);
        transom->SetPosition({transom->Position().X, 2});
        ASSERT_TRUE(home.Move(home.At({4, 2}), {-.5f, 0}, Center));
        for (const auto& each : {door, transom}) EXPECT_AT(home.PlaceOf(each), 2, 4);
        ASSERT_TRUE(home.Move(home.At({3.5f, 2}), {-1.5f, 0}, Center));
        for (const auto& each : {door, transom}) EXPECT_AT(home.PlaceOf(each), 1.5f, 4);
        EXPECT_FLOAT_EQ(transom->Scale().x, 1);
        ASSERT_TRUE(home.Draw({1, 0}, {1, 4}));
        EXPECT_FLOAT_EQ(home.PlaceOf(door).x, home.PlaceOf(transom).x);
        EXPECT_EQ(FaultsOf(home), "");
    }
}

TEST(WallChanges, DoorsBelowALongWindowStayOnTheirSidesOfANewPartition) {
    Home home(PlanOfRooms());
    const auto window = home.Hang<Opening>(home.At({2, 4}), {2.1f, 4}, true, 2.4f),
               left = home.Hang<Opening>(home.At({2, 4}), {1.3f, 4}),
               right = home.Hang<Opening>(home.At({2, 4}), {2.7f, 4});
    window->SetPosition({window->Position().X, 2.2f});
    const std::string before = home.Text();
    ASSERT_TRUE(home.Draw({2, 0}, {2, 4}));
    EXPECT_AT(home.PlaceOf(left), 1.3f, 4);
    EXPECT_AT(home.PlaceOf(right), 2.7f, 4);
    EXPECT_NEAR(home.PlaceOf(window).x, 2.7f, .01f) << "it ends at the partition";
    EXPECT_EQ(FaultsOf(home), "");
    home.history.Undo();
    EXPECT_EQ(Difference(home.Text(), before), "");
}

TEST(WallChanges, ADoorBelowALongWindowKeepsItsWidthWhereANewPartitionMeetsIt) {
    Home home(PlanOfRooms());
    const auto window = home.Hang<Opening>(home.At({2, 4}), {2, 4}, true, 3);
    window->SetPosition({window->Position().X, 2.2f});
    std::vector<Ref<Opening>> doors;
    for (const float x : {.8f, 2.1f, 3.3f}) doors.push_back(home.Hang<Opening>(home.At({2, 4}), {x, 4}));
    ASSERT_TRUE(home.Draw({2, 0}, {2, 4}));
    for (const auto& each : doors) EXPECT_FLOAT_EQ(each->Scale().x, 1);
    EXPECT_AT(home.PlaceOf(doors[0]), .8f, 4);
    EXPECT_GT(home.PlaceOf(doors[1]).x, 2.4f);
    EXPECT_LT(window->Scale().x, .7f) << "it ends at the partition";
    EXPECT_EQ(FaultsOf(home), "");
}

TEST(WallChanges, DoorsThatComeToOneWallShareIt) {
    for (const float by : {2.5f, 2.8f, 3.2f}) {
        SCOPED_TRACE(by);
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {0, 7}},
                        {{0, 7}, {8, 7}},
                        {{8, 7}, {8, 0}},
                        {{8, 0}, {0, 0}},
                        {{0, 3.5f}, {8, 3.5f}},
                        {{0, 2}, {8, 2}}});
        const auto first = home.Hang<Opening>(home.At({0, 1}), {0, 1}),
                   second = home.Hang<Opening>(home.At({0, 2.75f}), {0, 2.75f});
        const std::string before = home.Text();
        ASSERT_TRUE(home.Move(home.At({4, 0}), {0, by}, Center));
        const float widths =
            std::abs(first->Width() * first->Scale().x) + std::abs(second->Width() * second->Scale().x);
        EXPECT_GT(glm::distance(home.PlaceOf(first), home.PlaceOf(second)), widths / 2 - .001f);
        EXPECT_EQ(FaultsOf(home), "");
        home.history.Undo();
        EXPECT_EQ(Difference(home.Text(), before), "");
    }
}

TEST(WallChanges, ADoorForWhichAPieceOfWallIsTooShortGoesToTheNext) {
    for (const bool isFirstAdded : {true, false}) {
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {0, 6}}, {{0, 6}, {8, 6}}, {{8, 6}, {8, 0}}, {{8, 0}, {0, 0}}, {{0, 3}, {8, 3}}});
        Ref<Opening> first, second;
        if (isFirstAdded) first = home.Hang<Opening>(home.At({4, 3}), {.55f, 3});
        second = home.Hang<Opening>(home.At({4, 3}), {1.4f, 3});
        if (!isFirstAdded) first = home.Hang<Opening>(home.At({4, 3}), {.55f, 3});
        ASSERT_TRUE(home.Draw({1.7f, 0}, {1.7f, 6}));
        EXPECT_AT(home.PlaceOf(first), .55f, 3);
        EXPECT_AT(home.PlaceOf(second), 2.2f, 3);
        EXPECT_FLOAT_EQ(first->Scale().x * second->Scale().x, 1);
        EXPECT_EQ(FaultsOf(home), "");
    }
}

TEST(WallChanges, ADoorStaysOnAPieceOfAThickWallThatHasJustEnoughRoom) {
    for (const float partition : {1.1f, 1.f}) {
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {0, 6}}, {{0, 6}, {8, 6}}, {{8, 6}, {8, 0}}, {{8, 0}, {0, 0}}, {{0, 3}, {8, 3}}});
        home.At({4, 3})->SetDepth(.4f);
        const auto door = home.Hang<Opening>(home.At({4, 3}), {.55f, 3});
        ASSERT_TRUE(home.Draw({partition, 0}, {partition, 6}));
        EXPECT_AT(home.PlaceOf(door), partition == 1 ? .5f : .55f, 3);
        EXPECT_EQ(FaultsOf(home), "");
    }
}

// Held against the others or let go, each is where it is to be.
TEST(WallChanges, WallCabinetsMakeWayForAWallAndForEachOther) {
    const struct {
        Vec2 wall, by;
        std::vector<float> places;
    } cases[] = {{{5.8f, 5.4f}, {.9144f, 0}, {7.0794f, 7.6844f, 8.2894f, 8.9744f}},
                 {{9.6f, 5.4f}, {-.6f, 0}, {6.625f, 7.23f, 7.835f, 8.52f}}};
    for (const auto& [center, by, places] : cases) {
        Home home("Tutorial");
        home.history.OpenTransaction();
        for (const Room* room : home.level.Rooms()) room->Floor()->Furniture().Clear();
        auto& row = home.At({8, 3.4f})->Front()->Furniture();
        for (const auto& base : row.FindAll([](const Furniture& each) { return each.Position().Y == 0; }))
            row.Remove(base);
        home.history.CommitTransaction();
        std::vector<Ref<Furniture>> cabinets;
        for (Furniture* each : home.At({8, 3.4f})->Front()->Furniture()) cabinets.emplace_back(each);
        std::ranges::sort(cabinets, {}, [&](const auto& each) { return home.PlaceOf(each).x; });
        const auto expectThere = [&](const char* when) {
            for (size_t i = 0; i < places.size(); i++)
                EXPECT_NEAR(home.PlaceOf(cabinets[i]).x, places[i], .001f) << when;
        };
        const std::string before = home.Text();
        PlanEdit::Try([&] {
            PlanEdit edit(home.Shown());
            WallMover mover(home.Shown(home.At(center)));
            mover.KeepCornersSquare();
            mover.Move(by, Center);
            EXPECT_TRUE(edit.Preview(mover.Change(Center)));
            expectThere("held");
            return edit.Apply(mover.Change(Center));
        });
        expectThere("let go");
        home.history.Undo();
        EXPECT_EQ(Difference(home.Text(), before), "");
    }
}

TEST(WallChanges, SocketsStayAboveTheCabinetsThatAWallPushesAndKeepOutOfEachOther) {
    Home home(PlanOfRooms());
    auto& face = *home.Shown(home.At({2, 0})).Front();
    const auto hang = [&](const Ref<Furniture>& item, float x, float foot) {
        item->SetPosition({face.ProjectTo2D({x, 0, 0}).X, foot});
        face.Side().Furniture().Add(item);
        return item;
    };
    const auto socket = [] { return FurnitureCatalog::GetFurnitureById("636")->DefaultVariation()->CreateFurniture(); };
    const auto first = hang(Make<Furniture>(.6f, .9f, .6f), .4f, 0), next = hang(Make<Furniture>(.6f, .9f, .6f), 1, 0);
    const auto above = hang(socket(), 1.1f, 1.1f), left = hang(socket(), .2f, 1.5f), right = hang(socket(), .4f, 1.5f);
    ASSERT_TRUE(home.Move(home.At({0, 2}), {.5f, 0}, Center));
    EXPECT_AT(home.PlaceOf(first), .9f, 0);
    EXPECT_AT(home.PlaceOf(next), 1.5f, 0);
    EXPECT_AT(home.PlaceOf(above), 1.1f, 0);
    EXPECT_AT(home.PlaceOf(left), .64f, 0);
    EXPECT_AT(home.PlaceOf(right), .72f, 0);
}

// The middle of something huge comes out a few hundredths of a millimetre beside itself.
TEST(WallChanges, BesideSomethingHugeAWallPushesWhatHangs) {
    Home home(PlanOfRooms());
    const auto wall = home.At({2, 4});
    const auto picture = home.Hang<Furniture>(wall, {3.4f, 4}, Home::Shown(wall).Front()->Normal().z > 0);
    for (int i = 0; i < 20; i++) Stand(home, {1 + .1f * float(i), 3}, {2000.f + 173.f * float(i), .5f});
    ASSERT_TRUE(home.Move(home.At({4, 2}), {-1, 0}, Center));
    EXPECT_LT(home.PlaceOf(picture).x, 2.6f);
}

TEST(WallChanges, APictureThatAWallPushesFindsAPlaceBesideTheDoor) {
    Home home(PlanOfRooms());
    const auto picture = home.Hang<Furniture>(home.At({2, 4}), {1, 4}, false);
    home.Hang<Opening>(home.At({2, 4}), {2, 4});
    ASSERT_TRUE(home.Move(home.At({0, 2}), {1, 0}, Center));
    EXPECT_AT(home.PlaceOf(picture), 2.8f, 4);
}

// A partition is let go at another place of the wall that it meets, past one on the other side.
TEST(WallChanges, ThingsMakeWayWhereAWallIsHeldAndNowhereElse) {
    struct Thing {
        bool isDoor, isBehind;
        float place, width, expected;
    };
    const struct {
        float to;
        std::vector<Thing> things;
        float depth = .2f;  // of the wall that it meets
    } cases[] = {{7.74f, {{false, true, .804f, .45f, .804f}, {false, true, 3.036f, .76f, 3.036f}}},
                 {6.75f, {{true, false, 7.2f, .8f, 7.25f}, {false, false, 8.3f, .4f, 8.3f}}},
                 // Only one of the doors has to leave its room.
                 {4.4f, {{true, false, 3.8f, .8f, 3.8f}, {true, false, 5.2f, .8f, 5.2f}}},
                 // Nothing hangs yet on the wall that takes over the place.
                 {1, {{false, false, 1.5f, 1, 1.6f}, {false, false, 2.45f, .8f, 2.5f}}},
                 // The walls that meet a thick one take less of it than it is thick.
                 {4.9f, {{true, false, 5.45f, .8f, 5.45f}}, .4f}};
    for (const auto& [to, things, depth] : cases) {
        SCOPED_TRACE(to);
        Home home(PlanOfRooms());
        DrawFourRooms(home);
        for (const float x : {1.5f, 4.5f, 7.5f}) home.At({x, 3})->SetDepth(depth);
        std::vector<Ref<Furniture>> items;
        for (const auto& [isDoor, isBehind, place, width, expected] : things) {
            const auto wall = home.At({place < 3 ? 1.5f : place < 6 ? 4.5f : 7.5f, 3});
            const bool onFront = (home.Shown(wall).Front()->Normal().z < 0) != isBehind;
            if (isDoor) items.push_back(home.Hang<Opening>(wall, {place, 3}, true, width));
            else items.push_back(home.Hang<Furniture>(wall, {place, 3}, onFront, width));
        }
        const auto expectThere = [&](const char* when) {
            for (size_t i = 0; i < items.size(); i++)
                EXPECT_NEAR(home.PlaceOf(items[i]).x, things[i].expected, .001f) << when << ", number " << i;
        };
        PlanEdit::Try([&] {
            PlanEdit edit(home.Shown());
            WallMover mover(home.Shown(home.At({3, 4.5f})));
            mover.KeepCornersSquare();
            mover.Move({to - 3, 0}, Center);
            EXPECT_TRUE(edit.Preview(mover.Change(Center)));
            expectThere("held");
            return edit.Apply(mover.Change(Center));
        });
        expectThere("let go");
        EXPECT_EQ(FaultsOf(home), "");
    }
}

// A corner may come so near that the wall there has no room for its door.
TEST(WallChanges, AWallTooShortForItsDoorIsRefusedWhileItIsHeld) {
    Home home(PlanOfRooms());
    const auto wall = home.At({2, 0});
    home.Hang<Opening>(wall, {2, 0});
    const Vec2 corner = wall->Start();
    for (const float length : {1.f, .2f})
        PlanEdit::Try([&] {
            PlanEdit edit(home.Shown());
            WallMover mover(home.Shown(wall));
            mover.Move((wall->End() - corner) * (1 - length / 4), Start);
            EXPECT_EQ(edit.Preview(mover.Change(Start)), length > .5f);
            EXPECT_EQ(edit.Apply(mover.Change(Start)), length > .5f);
            return false;
        });
}

TEST(WallChanges, AWallThatEndsBesideACornerPushesTheWindowBehindIt) {
    Home home(PlanOfRooms(2, 1));
    const auto window = home.Hang<Opening>(home.At({6, 0}), {4.5f, 0});
    ASSERT_TRUE(home.Draw({3.95f, -1}, {3.95f, 0}, .4f));
    EXPECT_EQ(FaultsOf(home), "");
    EXPECT_AT(home.PlaceOf(window), 4.55f, 0);
    home.history.Undo();

    ASSERT_TRUE(home.Draw({3.95f, -1}, {3.95f, 0}, .1f));
    EXPECT_AT(home.PlaceOf(window), 4.5f, 0);
    ASSERT_TRUE(WallSizes::TrySetDepth(home.At({3.95f, -.5f}), .4f));
    EXPECT_EQ(FaultsOf(home), "");
    EXPECT_AT(home.PlaceOf(window), 4.55f, 0);
}

TEST(WallChanges, NoWallHidesInAnother) {
    Home home(PlanOfRooms());
    const std::string before = home.Text();
    EXPECT_FALSE(home.Draw({4, 4}, {4.05f, 1})) << "one degree beside the right wall";
    EXPECT_FALSE(home.Draw({3.9f, 6}, {4.05f, 3})) << "its lower half would be";
    EXPECT_FALSE(home.Draw({4.05f, 6}, {3.95f, 2})) << "both halves of both";
    EXPECT_FALSE(home.Move(home.At({4, 2}), {7e-5f - 4, 0}, Center)) << "onto the left wall, but for rounding";
    EXPECT_EQ(Difference(home.Text(), before), "");

    // Without the corner at (3, -3) the wall there would cover the short one and its window.
    DrawAnew(home, {{{0, 0}, {1.6f, 0}}, {{0, 0}, {3, -3}}, {{3, -3}, {7, -.8f}}, {{7, -.8f}, {7, -4}}});
    const auto window = home.Hang<Opening>(home.At({.8f, 0}), {.8f, 0});
    const std::string withWindow = home.Text();
    EXPECT_FALSE(WallCorners::RemoveCorner({home.At({1.5f, -1.5f}), End}));
    EXPECT_EQ(Difference(home.Text(), withWindow), "");
}

TEST(WallChanges, AWallThatShrinksAwayLeavesTheNextOneStraight) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 3}, {2, .5f}}, {{2, .5f}, {2.5f, 0}}, {{2.5f, 0}, {6, 0}}});
    const auto slanted = home.At({1, 1.75f}), shrinking = home.At({2.25f, .25f}), straight = home.At({4.25f, 0});
    ASSERT_TRUE(PlanEdit::Try([&] {
        PlanEdit edit(home.Shown());
        slanted->SetEnd({2.495f, .004f}), shrinking->SetStart({2.495f, .004f});
        return edit.ApplyMoves();
    }));
    EXPECT_EQ(home.Count(), "0 rooms, 2 walls");
    EXPECT_TRUE(IsOrthogonal(*straight)) << Point(straight->Start()).ToString();
    EXPECT_EQ(slanted->End(), straight->Start());

    // Nor do windows stick out of one that has become a little shorter.
    DrawAnew(home, {{{0, 0}, {3, 1.2f}}, {{3, 1.2f}, {4, 4}}});
    const auto shortened = home.At({1.5f, .6f});
    const auto window = home.Hang<Opening>(shortened, {1.5f, .6f});
    window->SetPosition({Home::Shown(shortened).Front()->HoleExtent().left + .4f, 1});
    ASSERT_TRUE(home.Draw(shortened->End() - shortened->Vector() * .007f, shortened->End()));
    EXPECT_EQ(FaultsOf(home), "");
}

TEST(WallChanges, NoWallGoesWhereFurnitureCannotFollow) {
    Home home(PlanOfRooms());
    const auto bottom = home.At({2, 0});
    ASSERT_TRUE(WallSizes::TryMoveWall(bottom, {0, -95}));
    const std::string before = home.Text();
    EXPECT_FALSE(WallSizes::TryMoveWall(bottom, {0, -10}));
    EXPECT_EQ(home.Text(), before);
}

TEST(WallChanges, TypedLengthsMoveTheEndThatIsHeldLeast) {
    using enum IChangeLengthController::Dimension;
    Home home(PlanOfRooms());
    home.viewedRoom = home.level.Rooms()[0];
    const auto bottom = home.At({2, 0}), left = home.At({0, 2}), right = home.At({4, 2});
    const std::string before = home.Text();

    ASSERT_TRUE(WallSizes::TrySetLength(bottom, 5.125f, true));
    EXPECT_NEAR(home.Shown(bottom).GetLength(Length), 5.125f, 1e-4f);
    EXPECT_NEAR(bottom->Start().x, 0, 1e-4f);
    EXPECT_TRUE(bottom->Locked());
    EXPECT_EQ(right->Start(), bottom->End());
    home.history.Undo();
    EXPECT_EQ(home.Text(), before);

    right->SetLocked(true);
    home.viewedRoom = &home.level;
    ASSERT_TRUE(WallSizes::TrySetLength(bottom, 3, false));
    EXPECT_NEAR(home.Shown(bottom).GetLength(SecondaryLength), 3, 1e-4f);
    EXPECT_EQ(bottom->End(), Vec2(4, 0));
    home.history.Undo();

    // Something stands in the way of one end, then of both.
    home.Draw({-1, -1}, {-1, 1});
    ASSERT_TRUE(WallSizes::TrySetLength(bottom, 6, true));
    EXPECT_EQ(bottom->Start(), Vec2(0, 0));
    home.history.Undo();
    home.Draw({5, -1}, {5, 1});
    home.history.OpenTransaction();
    left->SetLocked(true);
    const std::string blocked = home.Text();
    EXPECT_FALSE(WallSizes::TrySetLength(bottom, 6, true));
    home.history.CommitTransaction();
    EXPECT_EQ(home.Text(), blocked) << "what came before it in the step stays";

    // Nor is a wall typed away.
    ASSERT_TRUE(home.Draw({8, 8}, {10, 8}));
    EXPECT_FALSE(WallSizes::TrySetLength(home.At({9, 8}), 1e-4f, true));
}

TEST(WallChanges, AThicknessLeavesTheViewedRoomAsItIs) {
    Home home(PlanOfRooms());
    const auto bottom = home.At({2, 0});
    ASSERT_TRUE(WallSizes::TrySetDepth(bottom, .3f));
    EXPECT_AT(bottom->Center(), 2, 0);

    home.viewedRoom = home.level.Rooms()[0];
    const auto& room = *AbstractController::For<AbstractRoomController>(home.viewedRoom.Get());
    const float area = room.GetArea();
    ASSERT_TRUE(WallSizes::TrySetDepth(bottom, .5f));
    EXPECT_AT(bottom->Center(), 2, -.1f);
    EXPECT_NEAR(room.GetArea(), area, 1e-4f);
}

TEST(WallChanges, AWallStepsOutOfItsLine) {
    for (const float by : {-1.f, 1.f}) {
        Home home(PlanOfRooms(2, 1));
        ASSERT_TRUE(home.Move(home.At({2, 0}), {.7f, by}, Center));
        EXPECT_EQ(home.Count(), "2 rooms, 8 walls");
        EXPECT_NO_THROW(home.At({2, by})) << "only across itself";
        EXPECT_NO_THROW(home.At({6, 0})) << "the next one stays";
        EXPECT_NO_THROW(home.At({4, by / 2}));
        EXPECT_FLOAT_EQ(VectorUtils::GetPolygonArea(home.Shown().Plan().RoomAt({2, 2})->Shape()), 16 - 4 * by);
    }
}

// In several drags or in one.
TEST(WallChanges, AStepIsAsThickAsTheWallThatItCarriesOn) {
    const auto isFar = [](float by) { return by < -.36f; };  // out of the house
    for (const auto& drags : std::vector<std::vector<float>>{{.12f},
                                                             {.17f, .6f},
                                                             {.6f, .15f},
                                                             {.23f},
                                                             {-.15f},
                                                             {-1},
                                                             {-.23f, -1.02f},
                                                             {-1, -.3f},
                                                             {-.5f, -.8f, -.2f},
                                                             {.6f, -1},
                                                             {-1, .6f, -1}}) {
        Home home(PlanOfRooms(2, 1));
        home.At({4, 2})->SetDepth(.12f);
        for (const Vec2 outer : {Vec2(2, 0), {6, 0}}) home.At(outer)->SetDepth(.36f);
        const auto* next = AbstractController::For<AbstractRoomController>(home.Shown().Plan().RoomAt({2, 2}).Get());
        const float area = VectorUtils::GetPolygonArea(next->Shape());
        float at = 0;
        for (const float by : drags) {
            SCOPED_TRACE(Concat("from ", at, " to ", by));
            ASSERT_TRUE(home.Move(home.At({6, at}), {0, by - at}, Center));
            at = by;
            EXPECT_FLOAT_EQ(home.At({4, at / 2})->Depth(), isFar(at) ? .36f : .12f) << "beyond, it is an outer wall";
            EXPECT_NEAR(VectorUtils::GetPolygonArea(next->Shape()), area, 1e-4f) << "nobody has touched that room";
        }
    }
    Home home(PlanOfRooms(2, 1));
    home.At({4, 2})->SetDepth(.12f);
    for (const Vec2 outer : {Vec2(2, 0), {6, 0}}) home.At(outer)->SetDepth(.36f);
    ASSERT_TRUE(home.Move(home.At({6, 0}), {0, -.9f}, Center) && home.Move(home.At({2, 0}), {0, -2}, Center));
    EXPECT_FLOAT_EQ(home.At({4, -1.45f})->Depth(), .36f) << "also beyond the next room, when that was moved first";
}

TEST(WallChanges, ACornerOfFourWallsStaysClosedHoweverLittleOneMoves) {
    for (const float by : {1e-4f, 1.2e-4f, 2e-4f, 3e-4f, 6e-4f}) {
        Home home(PlanOfRooms(2, 2));
        home.Move(home.At({2, 4}), {0, by}, Center);
        EXPECT_EQ(home.Count(), "4 rooms, 12 walls") << by;
    }
}

TEST(WallChanges, AStepTooSmallForAWallIsRefused) {
    Home home(PlanOfRooms(2, 1));
    const std::string before = home.Text();
    EXPECT_FALSE(home.Move(home.At({2, 0}), {0, .006f}, Center)) << "the next one would become crooked";
    EXPECT_EQ(Difference(home.Text(), before), "");
}

TEST(WallChanges, TheFirstPieceOfABowTurnsAboutTheStraightWallsEnd) {
    Home home("Rounded1");
    const std::string before = home.Text();
    const Vec2 center{4.3825f, 3.924f};
    for (const float away : {-.5f, -.1f, .1f, .5f}) {
        ASSERT_TRUE(home.Move(home.At(center), home.At(center)->Normal() * away, Center)) << away;
        EXPECT_EQ(home.Count(), "1 rooms, 11 walls");
        EXPECT_TRUE(IsOrthogonal(*home.At({2, 4})));
        home.history.Undo();
        EXPECT_EQ(Difference(home.Text(), before), "");
    }
}

TEST(WallChanges, ASlantedWallWithAFreeEndKeepsItsLength) {
    for (const bool isTurned : {false, true}) {
        Home home(PlanOfRooms());
        const std::array ends{Vec2(1, 0), Vec2(1.8f, .8f)};
        ASSERT_TRUE(home.Draw(ends[isTurned], ends[!isTurned]));
        const auto wall = home.At({1.4f, .4f});
        const float towardsRight = wall->Normal().x > 0 ? 1.f : -1.f;
        ASSERT_TRUE(home.Move(wall, wall->Normal() * towardsRight * std::sqrt(2.f), Center));
        EXPECT_AT(isTurned ? wall->End() : wall->Start(), 3, 0);
        EXPECT_AT(wall->Center(), 3.4f, .4f);
        EXPECT_EQ(home.Count(), "1 rooms, 6 walls");
        EXPECT_EQ(FaultsOf(home), "");
    }
}

TEST(WallChanges, ASlantedWallMovesTheSameWayAgainAfterItsUndo) {
    Home home(PlanOfRooms(3, 2));
    const auto wall = home.At({6, 8});
    ASSERT_TRUE(home.Move(wall, {.9f, -.3f}, wall->Start().x < 5 ? Start : End));
    const std::string before = home.Text();
    for (int i = 0; i < 3; i++) {
        const auto slanted = home.At({6.45f, 7.85f});
        const Vec2 inwards = slanted->Normal() * (slanted->Normal().y > 0 ? -.3f : .3f);
        EXPECT_TRUE(home.Move(slanted, inwards, Center)) << i;
        home.history.Undo();
        EXPECT_EQ(Difference(home.Text(), before), "");
    }
}

TEST(WallChanges, ASlantedWallStaysInItsRoomWhereFourWallsMeet) {
    for (const Vec2 far : {Vec2(0, 8), Vec2(8, 6)})
        for (const float side : {-.3f, .3f}) {
            Home home(PlanOfRooms(2, 2));
            ASSERT_TRUE(home.Draw({4, 4}, far));
            for (const char* when : {"at first", "after its undo"}) {
                const auto wall = home.At((Vec2(4, 4) + far) / 2.f);
                EXPECT_TRUE(home.Move(wall, wall->Normal() * side, Center)) << Point(far).ToString() << side << when;
                EXPECT_EQ(home.Count(), "5 rooms, 15 walls");
                home.history.Undo();
            }
        }
}

// Where four walls meet, both neighbours of a moved one go on to where it was.
TEST(WallChanges, ASmallStepAtACrossingLeavesAllWallsStraight) {
    Home home(PlanOfRooms(2, 2));
    const auto areStraight = [&] {
        return home.level.Walls().FindAll([](const Wall& wall) { return !IsOrthogonal(wall); }).empty();
    };
    const std::string before = home.Text();
    EXPECT_FALSE(home.Move(home.At({6, 4}), {0, .006f}, Center)) << "there is no step that small";
    EXPECT_EQ(Difference(home.Text(), before), "");
    // Rounding makes it a little less than a centimetre.
    EXPECT_TRUE(home.Move(home.At({6, 4}), {0, .00998f}, Center));
    EXPECT_TRUE(areStraight());
    home.history.Undo();

    struct Size {
        Vec2 room;
        int axis;
        float metres;
    };
    Ref<Room> against;
    for (const Size& each : {Size{{2, 6}, 1, 3.78f}, {{6, 6}, 1, 3.81f}, {{6, 2}, 0, 3.82f}, {{6, 6}, 0, 3.81f}}) {
        EXPECT_TRUE(RoomSizes::TrySet(*home.Shown().Plan().RoomAt(each.room), each.axis, each.metres, against));
        EXPECT_TRUE(areStraight()) << each.metres;
    }
    EXPECT_EQ(FaultsOf(home), "");
}

// Older plans have such walls.
TEST(WallChanges, AWallThatLiesBesideAnotherHoldsUpNoOtherChange) {
    Home home(PlanOfRooms());
    home.level.Walls().Add(ProjectHelper::CreateWall({4, 4}, {4.05f, 1}, 3, .2f, nullptr, true, true));
    EXPECT_TRUE(home.Move(home.At({2, 0}), {0, -1}, Center));
    EXPECT_TRUE(PlanEdit(home.Shown()).Split(home.At({4, 1.5f}), {4, 2}));
    EXPECT_EQ(FaultsOf(home), "");
}

TEST(WallChanges, AWindowThatFillsItsWallFollowsAnotherThickness) {
    Home home("Rounded1");
    EXPECT_TRUE(WallSizes::TrySetDepth(home.At({5.924f, 2.3825f}), .3f));
    EXPECT_EQ(FaultsOf(home), "");
}

TEST(WallChanges, AWallThatIsHardlyBentCanBeMadeStraight) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {2, .05f}}, {{2, .05f}, {4, 0}}, {{4, 0}, {4, 3}}, {{4, 3}, {0, 3}}, {{0, 3}, {0, 0}}});
    EXPECT_TRUE(WallCorners::RemoveCorner({home.At({1, .025f}), End}));
    EXPECT_EQ(home.Count(), "1 rooms, 4 walls");
}

// A stored plan may have one of less than a centimetre, whose neighbours come together then.
TEST(WallChanges, AWallCanBeRemovedWhateverTinyOneStandsElsewhere) {
    Home home(PlanOfRooms());
    DrawAnew(home, {});
    for (const auto& [from, to] :
         {std::pair(Vec2(6, 0), Vec2(9, 0)), {{6, 0}, {6, .005f}}, {{6, .005f}, {8, .1f}}, {{8, 8}, {10, 8}}})
        home.level.Walls().Add(ProjectHelper::CreateWall(from, to, home.level.Height(), .2f, nullptr, true, true));
    EXPECT_TRUE(WallCorners::Remove(home.At({9, 8})));
}

TEST(WallChanges, AShortPieceThatIsLeftAloneGrowsIntoNoOther) {
    Home home(PlanOfRooms());
    DrawAnew(home, {});
    for (const auto& [from, to, depth] : {std::tuple(Vec2(2, 0), Vec2(2.07f, 1.9f), .4f),
                                          {{2, 0}, {2, .04f}, .4f},
                                          {{2, .04f}, {1.1f, .04f}, .24f},
                                          {{2, 0}, {3.5f, .65f}, .08f}}) {
        const auto wall = ProjectHelper::CreateWall(from, to, home.level.Height(), depth, nullptr, true, true);
        home.level.Walls().Add(wall);
    }
    ASSERT_TRUE(WallCorners::Remove(home.At({1.55f, .04f})));
    EXPECT_FALSE(HasWallsInOthers(home));
}

// Alone it would keep the long tip of that corner.
TEST(WallChanges, AWallThatIsLeftAloneDoesNotComeOutOfTheHouse) {
    Home home(PlanOfRooms());
    ASSERT_TRUE(home.Draw({.3f, 2}, {2.5f, 2}) && home.Draw({.3f, 2}, {2.5f, 1.3f}));
    ASSERT_TRUE(WallCorners::Remove(home.At({1.4f, 1.65f})));
    const Ref<Wall> left = home.level.Walls()[home.level.Walls().Count() - 1];
    EXPECT_GE(std::min(left->Start().x, left->End().x), 0);
}

TEST(WallChanges, AWallCanBeRemovedWhateverStandsBesideIt) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{5.414f, .586f}, {5.7015f, .338f}},
                    {{5.7015f, .338f}, {5.5754f, .313f}},
                    {{5.5754f, .313f}, {5.1939f, .8384f}},
                    {{6.574f, 1.091f}, {5.414f, .586f}}});
    EXPECT_TRUE(WallCorners::Remove(home.At({5.994f, .8385f})))
        << "with it the next one gets longer, and meets another";
    EXPECT_EQ(home.Count(), "0 rooms, 3 walls");
}

TEST(WallChanges, RoomsTypedACentimetreApartHaveBothSizes) {
    for (const float second : {3.59f, 3.61f}) {
        Home home(PlanOfRooms(2, 1));
        Room &room = *home.level.Rooms()[0], &next = *home.level.Rooms()[1];
        Ref<Room> against;
        ASSERT_TRUE(RoomSizes::TrySet(room, 1, 3.6f, against));
        ASSERT_TRUE(RoomSizes::TrySet(next, 1, second, against));
        EXPECT_NEAR(PlanSpan::Of(room, home.Shown(), 1)->SettledLength(), 3.6f, 1e-4f);
        EXPECT_NEAR(PlanSpan::Of(next, home.Shown(), 1)->SettledLength(), second, 1e-4f);
    }
}

TEST(WallChanges, ARoomWithASlantedWallStepsOutOfALineToo) {
    Home home(PlanOfRooms(2, 1));
    ASSERT_TRUE(home.Move(home.At({8, 2}), {-1, 0}, Start));
    Room &room = *home.Shown().Plan().RoomAt({2, 2}), &slanted = *home.Shown().Plan().RoomAt({5, 2});
    Ref<Room> against;
    const float width = PlanSpan::Of(slanted, home.Shown(), 0)->SettledLength();
    ASSERT_TRUE(RoomSizes::TrySet(room, 1, 3.7f, against));
    ASSERT_TRUE(RoomSizes::TrySet(slanted, 0, width, against));
    ASSERT_TRUE(RoomSizes::TrySet(slanted, 1, 3.8f, against));
    EXPECT_NEAR(PlanSpan::Of(room, home.Shown(), 1)->SettledLength(), 3.7f, 1e-4f);
    EXPECT_NEAR(PlanSpan::Of(slanted, home.Shown(), 1)->SettledLength(), 3.8f, 1e-4f);
    EXPECT_NEAR(PlanSpan::Of(slanted, home.Shown(), 0)->SettledLength(), width, 1e-4f);
}

TEST(WallChanges, AWallThatCannotKeepItsSlantTurnsForATypedSize) {
    Home home(PlanOfRooms(2, 2));
    PlanEdit(home.Shown()).Split(home.At({6, 8}), {6, 8});
    ASSERT_TRUE(home.Move(home.At({8, 6}), {0, -.3f}, home.At({8, 6})->Start().y > 7 ? Start : End));
    Ref<Room> against;
    for (const Vec2 typed : {Vec2(2, 2), Vec2(6, 2), Vec2(2, 6)})
        ASSERT_TRUE(RoomSizes::TrySet(*home.Shown().Plan().RoomAt(typed), 1, 3.8f, against));
    Room& room = *home.Shown().Plan().RoomAt({6, 6});
    ASSERT_TRUE(RoomSizes::TrySet(room, 1, 4.3f, against));
    EXPECT_NEAR(PlanSpan::Of(room, home.Shown(), 1)->SettledLength(), 4.3f, 1e-4f);
    EXPECT_EQ(FaultsOf(home), "");
}

// Three rooms behind a slanted front.
TEST(WallChanges, ASlantedFrontStaysStraightWhenTheWallsBehindItMove) {
    const std::pair<const char*, std::function<bool(Home&)>> changes[] = {
        {"a dragged wall",
         [](Home& home) {
             return home.Move(home.At({4, 2.25f}), {-1, 0}, Center);
         }},
        {"a dragged side wall",
         [](Home& home) {
             return home.Move(home.At({12, 2.75f}), {1, 0}, Center);
         }},
        {"a room's width",
         [](Home& home) {
             Ref<Room> against;
             return RoomSizes::TrySet(*home.Shown().Plan().RoomAt({2, 2}), 0, 2.8f, against);
         }},
        {"an inner wall's length",
         [](Home& home) {
             return WallSizes::TrySetLength(home.At({4, 2.25f}), 4, true);
         }},
        {"the length of the side",
         [](Home& home) {
             return WallSizes::TrySetLengthAt(home.At({0, 2}), home.At({0, 2})->End().y > 2 ? End : Start, 3.5f, true);
         }},
    };
    for (const auto& [what, change] : changes) {
        SCOPED_TRACE(what);
        Home home(PlanOfRooms(3, 1));
        ASSERT_TRUE(PlanEdit::Try([&] {
            PlanEdit edit(home.Shown());
            const auto slant = [](Vec2 point) { return point.y > 3 ? Vec2(point.x, 4 + point.x / 8) : point; };
            for (Wall* wall : home.level.Walls()) wall->SetStartEnd(slant(wall->Start()), slant(wall->End()));
            return edit.ApplyMoves();
        }));
        ASSERT_TRUE(change(home));
        std::vector<Ref<Wall>> front;
        for (Wall* wall : home.level.Walls())
            if (!IsOrthogonal(*wall)) front.push_back(wall);
        ASSERT_EQ(front.size(), 3u);
        for (const auto& wall : front) EXPECT_NEAR(std::abs(glm::dot(wall->Normal(), front[0]->Vector())), 0, 1e-4f);
        EXPECT_EQ(FaultsOf(home), "");
    }
}

// The sizes are those of a drawing, in whole centimetres, so the front is a little bent from the start.
TEST(WallChanges, ASlantedFrontGetsAnotherThicknessAsAWhole) {
    for (const bool isRoomViewed : {false, true}) {
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {12, 0}},
                        {{12, 0}, {12, 5.5f}},
                        {{12, 5.5f}, {0, 4}},
                        {{0, 4}, {0, 0}},
                        {{4, 0}, {4, 4.5f}},
                        {{8, 0}, {8, 5}}});
        std::vector<Ref<Wall>> front;
        for (Wall* wall : home.level.Walls())
            if (!IsOrthogonal(*wall)) front.push_back(wall);
        const std::pair<Ref<Room>, float> typed[] = {{home.Shown().Plan().RoomAt({2, 2}), 4.2f},
                                                     {home.Shown().Plan().RoomAt({6, 2}), 4.7f},
                                                     {home.Shown().Plan().RoomAt({10, 2}), 5.2f}};
        Ref<Room> against;
        for (const auto& [room, length] : typed) ASSERT_TRUE(RoomSizes::TrySet(*room, 1, length, against));
        std::vector<Vec2> ways;
        for (const auto& wall : front) ways.push_back(wall->Vector());
        if (isRoomViewed) home.viewedRoom = typed[1].first;
        for (const auto& wall : front) {
            ASSERT_TRUE(WallSizes::TrySetDepth(wall, .36f));
            for (size_t i = 0; i < front.size(); i++) EXPECT_LT(glm::distance(front[i]->Vector(), ways[i]), 1e-3f);
        }
        for (const auto& [room, length] : typed)
            EXPECT_NEAR(PlanSpan::Of(*room, home.Shown(), 1)->SettledLength(), length, 5e-4f);
        EXPECT_EQ(home.Count(), "3 rooms, 10 walls");
    }
}

TEST(WallChanges, AThickerWallAcrossACornerKeepsItsInnerFace) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {4, 0}}, {{4, 0}, {4, 3}}, {{4, 3}, {3, 4}}, {{3, 4}, {0, 4}}, {{0, 4}, {0, 0}}});
    home.viewedRoom = home.Shown().Plan().RoomAt({2, 2});
    const Ref<Wall> across = home.At({3.5f, 3.5f});
    ASSERT_TRUE(WallSizes::TrySetDepth(across, .4f));
    EXPECT_AT(across->Center(), 3.5f + .1f * std::sqrt(.5f), 3.5f + .1f * std::sqrt(.5f));
    EXPECT_NO_THROW(home.At({0, 2}));
}

TEST(WallChanges, AThickerWallTurnsNoSlantedOneBesideIt) {
    for (const Vec2 place : {Vec2(4, 1.5f), {1.5f, 4}}) {
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {4, 0}}, {{4, 0}, {4, 3}}, {{4, 3}, {3, 4}}, {{3, 4}, {0, 4}}, {{0, 4}, {0, 0}}});
        home.viewedRoom = home.Shown().Plan().RoomAt({2, 2});
        const Ref<Wall> slanted = home.At({3.5f, 3.5f});
        const Vec2 way = slanted->Vector();
        ASSERT_TRUE(WallSizes::TrySetDepth(home.At(place), .36f));
        EXPECT_LT(glm::distance(slanted->Vector(), way), 1e-3f);
    }
}

TEST(WallChanges, AThicknessOfASlantedWallThatIsThereTwiceIsAnswered) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {4, 0}}, {{4, 0}, {4, 3}}, {{4, 3}, {0, 4}}, {{0, 4}, {0, 0}}});
    const Ref<Wall> slanted = home.At({2, 3.5f});
    home.history.OpenTransaction();
    home.level.Walls().Add(ProjectHelper::CreateWall({4, 3}, {0, 4}, 3, .2f, nullptr, true, true));
    home.history.CommitTransaction();
    home.viewedRoom = home.level.Rooms()[0];
    const bool isDone = WallSizes::TrySetDepth(slanted, .3f);
    EXPECT_FLOAT_EQ(slanted->Depth(), isDone ? .3f : .2f);
    EXPECT_EQ(home.level.Rooms().Count(), 1);
}

TEST(WallChanges, AThickerPieceOfABowKeepsBothFacesAndItsWindow) {
    std::vector<Vec2> corners{{0, 0}, {4, 0}};
    for (int i = 1; i < 8; i++) {
        const float angle = ToRadians(22.5f * float(i));
        corners.emplace_back(4 + 2 * std::sin(angle), 2 - 2 * std::cos(angle));
    }
    corners.insert(corners.end(), {{4, 4}, {0, 4}});
    std::vector<std::pair<Vec2, Vec2>> walls;
    for (size_t i = 0; i < corners.size(); i++) walls.emplace_back(corners[i], corners[(i + 1) % corners.size()]);
    for (const size_t piece : {1, 2, 4})
        for (const bool hasWindow : {false, true}) {
            SCOPED_TRACE(Concat(piece, hasWindow ? " with a window" : ""));
            Home home(PlanOfRooms());
            DrawAnew(home, walls);
            home.viewedRoom = home.level.Rooms()[0];
            const Ref<Wall> wall = home.At((corners[piece] + corners[piece + 1]) / 2.f);
            if (hasWindow) home.Hang<Opening>(wall, wall->Center(), true, .6f);
            for (const float depth : {.25f, .3f, .4f}) ASSERT_TRUE(WallSizes::TrySetDepth(wall, depth)) << depth;
            for (const auto* face : {Home::Shown(wall).Front(), Home::Shown(wall).Back()})
                EXPECT_GT(face->Extent().right - face->Extent().left, .3f);
            EXPECT_EQ(Home::ItemsOn(*wall), hasWindow ? 2 : 0);
            EXPECT_EQ(FaultsOf(home), "");
        }
}

TEST(WallChanges, ADeadEndKeepsItsLengthAlongASlantedFront) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {4, 0}}, {{4, 0}, {4, 8}}, {{4, 8}, {0, 4}}, {{0, 4}, {0, 0}}, {{2, 6}, {2, 5}}});
    const auto wall = home.At({2, 5.5f});
    for (const float by : {-1.5f, 3.f}) {
        ASSERT_TRUE(home.Move(wall, {by, 0}, Center)) << by;
        EXPECT_NEAR(wall->Length(), 1, 1e-4f) << by;
        EXPECT_AT(wall->Center(), by < 0 ? .5f : 3.5f, by < 0 ? 4 : 7);
    }
}

TEST(WallChanges, AWallMovesAlongASlantedFrontThoughAnotherOneGoesOnBeyondIt) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {8, 0}}, {{8, 0}, {8, 8}}, {{8, 8}, {0, 4}}, {{0, 4}, {0, 0}}, {{4, 0}, {4, 8}}});
    const auto wall = home.At({4, 3});
    for (const float by : {-1.f, 2.f}) {
        ASSERT_TRUE(home.Move(wall, {by, 0}, Center)) << by;
        EXPECT_AT(wall->Center(), by < 0 ? 3 : 5, by < 0 ? 2.75f : 3.25f);
        EXPECT_NO_THROW(home.At({4, 7}));
        EXPECT_EQ(home.level.Rooms().Count(), 2);
    }
}

// The front turns a little for the second one, as a whole, which leaves the first one some millimetres wrong.
TEST(WallChanges, RoomsBehindASlantedFrontGetTheirLengthsWithoutAStep) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {8, 0}}, {{8, 0}, {8, 5}}, {{8, 5}, {0, 4}}, {{0, 4}, {0, 0}}, {{4, 0}, {4, 4.5f}}});
    const std::pair<Ref<Room>, float> typed[] = {{home.Shown().Plan().RoomAt({6, 2}), 4.8f},
                                                 {home.Shown().Plan().RoomAt({2, 2}), 4.2f}};
    Ref<Room> against;
    for (const auto& [room, length] : typed) ASSERT_TRUE(RoomSizes::TrySet(*room, 1, length, against));
    for (const auto& [room, length] : typed)
        EXPECT_NEAR(PlanSpan::Of(*room, home.Shown(), 1)->SettledLength(), length, 5e-4f);
    EXPECT_EQ(home.Count(), "2 rooms, 7 walls");
    std::vector<Ref<Wall>> front;
    for (Wall* wall : home.level.Walls())
        if (!IsOrthogonal(*wall)) front.push_back(wall);
    ASSERT_EQ(front.size(), 2u);
    EXPECT_NEAR(glm::dot(front[0]->Normal(), front[1]->Vector()), 0, 1e-3f) << "a straight front stays so";
}

// The lengths first, then a width; and a front that was drawn crooked, before rooms of the same length.
TEST(WallChanges, AFrontOfTwoRoomsStaysOneLineWhateverIsTypedFirst) {
    struct Typed {
        float x;
        int axis;
        float metres;
    };
    const struct {
        float right;
        std::vector<Typed> typed;
    } cases[] = {{5, {{6, 1, 4.8f}, {2, 1, 4.2f}, {6, 0, 3.2f}}},
                 {4.2f, {{2, 1, 4}, {6, 1, 4}}},
                 {4.2f, {{6, 1, 4}, {2, 1, 4}}},
                 {3.8f, {{2, 1, 4}, {6, 1, 4}}}};
    for (const auto& [right, typed] : cases) {
        SCOPED_TRACE(Concat(right, ", first the room at ", typed[0].x));
        Home home(PlanOfRooms());
        const float middle = (4 + right) / 2;
        DrawAnew(
            home,
            {{{0, 0}, {8, 0}}, {{8, 0}, {8, right}}, {{8, right}, {0, 4}}, {{0, 4}, {0, 0}}, {{4, 0}, {4, middle}}});
        const Ref<Wall> left = home.At({2, (4 + middle) / 2}), next = home.At({6, (right + middle) / 2});
        const std::array<Ref<Room>, 2> rooms{home.Shown().Plan().RoomAt({2, 2}), home.Shown().Plan().RoomAt({6, 2})};
        Ref<Room> against;
        for (const auto& [x, axis, metres] : typed)
            ASSERT_TRUE(RoomSizes::TrySet(*rooms[x > 4], axis, metres, against));
        for (const auto& [x, axis, metres] : typed)
            EXPECT_NEAR(PlanSpan::Of(*rooms[x > 4], home.Shown(), axis)->SettledLength(), metres, 5e-4f);
        EXPECT_EQ(home.Count(), "2 rooms, 7 walls");
        EXPECT_NEAR(glm::dot(left->Normal(), next->Vector()), 0, 1e-3f);
    }
}

// It would have to fall steeply to be as much shorter at its corner.
TEST(WallChanges, ASlantedFrontDoesNotPlungeForAFewCentimetres) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {8, 0}}, {{8, 0}, {8, 5}}, {{8, 5}, {0, 4}}, {{0, 4}, {0, 0}}, {{4, 0}, {4, 4.5f}}});
    const Ref<Wall> side = home.At({8, 2.5f});
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TrySet(*home.Shown().Plan().RoomAt({2, 2}), 1, 4.2f, against));
    RoomSizes::TrySet(*home.Shown().Plan().RoomAt({6, 2}), 1, 4.16f, against);
    EXPECT_GT(side->Length(), 4);
}

TEST(WallChanges, ARoomsWidthAndLengthLeaveTheSlantedWallBesideItStraight) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {8, 0}}, {{8, 0}, {9, 6}}, {{9, 6}, {0, 6}}, {{0, 6}, {0, 0}}, {{0, 3}, {8.5f, 3}}});
    const Ref<Room> room = home.Shown().Plan().RoomAt({2, 2});
    Ref<Room> against;
    for (const int axis : {0, 1}) ASSERT_TRUE(RoomSizes::TrySet(*room, axis, axis ? 3.3f : 8.5f, against));
    for (const Wall* wall : home.level.Walls())
        if (!IsOrthogonal(*wall)) EXPECT_NEAR(wall->Vector().x / wall->Vector().y, 1 / 6.f, 1e-3f);
}

// The first one leaves the door on the piece that it has uncovered; the second one would leave nothing of that, and
// beyond hangs another door.
TEST(WallChanges, TwoWallsThatMoveOneAfterTheOtherTakeNoDoorAway) {
    for (const float by : {1.1f, 1.5f}) {
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {8, 0}},
                        {{8, 0}, {8, 6}},
                        {{8, 6}, {0, 6}},
                        {{0, 6}, {0, 0}},
                        {{4, 0}, {4, 6}},
                        {{4, 3}, {8, 3}},
                        {{6.2f, 0}, {6.2f, 3}}});
        home.Hang<Opening>(home.At({7.1f, 3}), {7.1f, 3}, true, 1.4f);
        home.Hang<Opening>(home.At({5.1f, 3}), {4.8f, 3}, true, 1.3f);
        const int items = home.Items();
        for (const float y : {4.5f, 1.5f}) home.Move(home.At({4, y}), {by, 0}, Center);
        EXPECT_EQ(home.Items(), items) << by;
    }
}

// While only one of two in line is thick, it stands out; then both are in one line again.
TEST(WallChanges, ThicknessesLeaveATypedFlatWithoutAStep) {
    Home home(PlanOfRooms(1, 2));
    const std::array rooms{home.Shown().Plan().RoomAt({2, 2}), home.Shown().Plan().RoomAt({2, 6})};
    Ref<Room> against;
    for (const auto& room : rooms)
        for (const int axis : {0, 1}) ASSERT_TRUE(RoomSizes::TrySet(*room, axis, 3.8f, against));
    std::vector<Ref<Wall>> walls;
    for (const Vec2 at : {Vec2(0, 6), {0, 2}, {4, 6}, {2, 4}, {4, 2}}) walls.push_back(home.At(at));
    for (const Ref<Wall>& wall : walls) {
        ASSERT_TRUE(WallSizes::TrySetDepth(wall, wall == walls[3] ? .1f : .34f));
        for (const auto& room : rooms)
            for (const int axis : {0, 1})
                EXPECT_NEAR(PlanSpan::Of(*room, home.Shown(), axis)->SettledLength(), 3.8f, 1e-4f);
    }
    EXPECT_EQ(home.Count(), "2 rooms, 7 walls");
}

// All lengths are typed before the thickness that makes them agree. The recess below isn't what they have parted.
TEST(WallChanges, AThicknessBringsBackIntoLineWhatTypedLengthsHaveParted) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {5, 0}},
                    {{5, 0}, {5, -.15f}},
                    {{5, -.15f}, {6, -.15f}},
                    {{6, -.15f}, {6, 0}},
                    {{6, 0}, {8, 0}},
                    {{0, 0}, {0, 8}},
                    {{8, 0}, {8, 8}},
                    {{0, 8}, {8, 8}},
                    {{0, 4}, {8, 4}},
                    {{4, 4}, {4, 8}}});
    const std::string before = home.Count();
    std::vector<std::pair<Ref<Wall>, float>> depths;
    for (const Vec2 place : {Vec2(0, 2), {8, 2}, {4, 6}, {0, 6}, {8, 6}})
        depths.emplace_back(home.At(place), place.x == 4 ? .15f : .34f);
    const auto type = [&](Vec2 inside, float width) {
        Ref<Room> against;
        return RoomSizes::TrySet(*home.Shown().Plan().RoomAt(inside), 0, width, against);
    };
    ASSERT_TRUE(type({4, 2}, 7.75f) && type({2, 6}, 3.8f) && type({6, 6}, 3.8f));
    ASSERT_NE(home.Count(), before);
    home.viewedRoom = home.Shown().Plan().RoomAt({4, 2});
    for (const auto& [wall, depth] : depths) {
        ASSERT_TRUE(WallSizes::TrySetDepth(wall, depth));
        home.viewedRoom = &home.level;
    }
    EXPECT_EQ(home.Count(), before);
    for (const auto& [inside, width] : {std::pair(Vec2(4, 2), 7.75f), {{2, 6}, 3.8f}, {{6, 6}, 3.8f}})
        EXPECT_NEAR(PlanSpan::Of(*home.Shown().Plan().RoomAt(inside), home.Shown(), 0)->SettledLength(), width, 5e-4f);
}

// Homes that were stored before don't tell which steps a hand has made.
TEST(WallChanges, AThicknessLeavesShallowRecessesAndShafts) {
    for (const float depth : {.15f, -.15f})
        for (const bool isTyped : {false, true}) {
            SCOPED_TRACE(testing::Message() << depth << (isTyped ? ", typed" : ""));
            Home home(PlanOfRooms());
            DrawAnew(home, {{{0, 0}, {8, 0}},
                            {{8, 0}, {8, 4}},
                            {{0, 0}, {0, 4}},
                            {{4, 0}, {4, 4}},
                            {{0, 4}, {1, 4}},
                            {{1, 4}, {1, 4 + depth}},
                            {{1, 4 + depth}, {2, 4 + depth}},
                            {{2, 4 + depth}, {2, 4}},
                            {{2, 4}, {8, 4}}});
            Ref<Room> against;
            for (const int axis : {0, 1})
                if (isTyped) ASSERT_TRUE(RoomSizes::TrySet(*home.Shown().Plan().RoomAt({2, 2}), axis, 3.9f, against));
            const std::string before = home.Count();
            ASSERT_TRUE(WallSizes::TrySetDepth(home.level.Walls()[1], .3f));  // far from there
            EXPECT_EQ(home.Count(), before);
        }
}

// Typed widths have left two steps of some centimetres below; setting the lengths again could open the corner there.
TEST(WallChanges, AThicknessBehindASlantedFrontLeavesEveryRoom) {
    struct Piece {
        Vec2 from, to;
        float depth, front, back;  // the lengths that were typed for its faces
    };
    const auto project = PlanOfRooms();
    const Ref<Level> level = project->building->Levels()[0];
    level->Walls().Clear(), level->Rooms().Clear();
    for (const auto& [from, to, depth, front, back] :
         {Piece{{-.0389f, 8.86185f}, {-.0389f, -.048876f}, .24f, 8.647575f, 0},
          {{10.5511f, 7.013002f}, {10.5511f, -.07048f}, .2f, 0, 6.859125f},
          {{8.0511f, -.029402f}, {8.0511f, 7.449463f}, .2f, 7.274395f, 7.260436f},
          {{5.2411f, -.029402f}, {5.2411f, 7.940045f}, .28f, 7.771671f, 0},
          {{5.2411f, -.048876f}, {-.0389f, -.048876f}, .24f, 0, 5.02f},
          {{8.0511f, -.029402f}, {5.2411f, -.029402f}, .2f, 0, 2.57f},
          {{10.5511f, -.07048f}, {8.0511f, -.07048f}, .24f, 0, 2.3f},
          {{-.0389f, 8.86185f}, {5.2411f, 7.940045f}, .24f, 0, 0},
          {{8.0511f, 7.449463f}, {5.2411f, 7.940045f}, .24f, 0, 0},
          {{8.0511f, 7.449463f}, {10.5511f, 7.013002f}, .24f, 0, 0},
          {{8.0511f, -.029402f}, {8.0511f, -.07048f}, .2f, 0, 0},
          {{5.2411f, -.048876f}, {5.2411f, -.029402f}, .28f, 0, 0}}) {
        const auto wall = ProjectHelper::CreateWall(from, to, 3, depth, nullptr, true, true);
        wall->Front()->SetTypedLength(front), wall->Back()->SetTypedLength(back);
        level->Walls().Add(wall);
    }
    for (const RoomShape& loop : Level::GetRoomShapes(level->Walls().FindAll([](const Wall&) { return true; }))) {
        const auto room = Make<Room>(3.f);
        room->Floor()->SetShape(loop.shape), room->Ceiling()->SetShape(loop.shape);
        level->Rooms().Add(room);
    }
    Home home(project);
    ASSERT_EQ(home.Count(), "3 rooms, 12 walls");
    home.viewedRoom = home.Shown().Plan().RoomAt({9.3f, 3.7f});
    WallSizes::TrySetDepth(level->Walls()[2], .08f);
    EXPECT_EQ(level->Rooms().Count(), 3);
}

// The others get it with the first one, where the typed rooms leave no step between them.
TEST(WallChanges, EachPieceOfTheWallBetweenTypedRoomsCanGetItsThicknessFirst) {
    for (const auto& [first, isLastTyped] : {std::pair(2.085f, false), {2.085f, true}, {4.7f, true}, {7.025f, true}}) {
        SCOPED_TRACE(Concat(first, " ", isLastTyped));
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {0, 7.52f}},
                        {{0, 7.52f}, {8.82f, 7.52f}},
                        {{8.82f, 7.52f}, {8.82f, 0}},
                        {{8.82f, 0}, {0, 0}},
                        {{0, 4.06f}, {8.82f, 4.06f}},
                        {{4.17f, 4.06f}, {4.17f, 7.52f}},
                        {{5.23f, 4.06f}, {5.23f, 0}}});
        home.viewedRoom = &home.level;
        const std::string before = home.Count();
        std::vector<Ref<Wall>> pieces;
        for (const float x : {2.085f, 4.7f, 7.025f}) pieces.push_back(home.At({x, 4.06f}));
        std::ranges::partition(pieces,
                               [&, x = first](const Ref<Wall>& wall) { return std::abs(wall->Center().x - x) < .01f; });
        for (Wall* wall : home.level.Walls())
            if (Home::Shown(wall).IsExteriorWall()) wall->SetDepth(.36f);
        home.At({4.17f, 5.79f})->SetDepth(.24f), home.At({5.23f, 2.03f})->SetDepth(.12f);
        std::vector<std::pair<Ref<WallSide>, float>> typed;
        for (const Vec2 place : {Vec2(0, 2.03f),
                                 {7.025f, 0},
                                 {8.82f, 5.79f},
                                 {2.085f, 7.52f},
                                 {0, 5.79f},
                                 {6.495f, 7.52f},
                                 {2.615f, 0},
                                 {8.82f, 2.03f}}) {
            if (place == Vec2(8.82f, 2.03f) && !isLastTyped) continue;
            const Ref<Wall> wall = home.At(place);
            const Ref<WallSide> face = Home::Shown(wall).Front()->IsInnerSide() ? wall->Front() : wall->Back();
            const auto span = PlanSpan::Of(*face);
            span->SetTyped(span->SettledLength());
            typed.emplace_back(face, span->SettledLength());
        }
        for (Wall* wall : home.level.Walls()) wall->SetLocked(true);
        for (const Ref<Wall>& piece : pieces) {
            EXPECT_TRUE(WallSizes::TrySetDepth(piece, .12f)) << piece->Center().x;
            for (const auto& [face, length] : typed) EXPECT_NEAR(PlanSpan::Of(*face)->SettledLength(), length, 5e-4f);
        }
        EXPECT_EQ(home.Count(), before);
    }
}

// Nothing is left of its sides, and they take their windows along.
TEST(WallChanges, ABayWithWindowsInItsSidesIsPushedFlat) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {6, 0}},
                    {{6, 0}, {6, 4}},
                    {{6, 4}, {4, 4}},
                    {{4, 4}, {4, 5}},
                    {{4, 5}, {2, 5}},
                    {{2, 5}, {2, 4}},
                    {{2, 4}, {0, 4}},
                    {{0, 4}, {0, 0}}});
    for (const float x : {2.f, 4.f}) home.Hang<Opening>(home.At({x, 4.5f}), {x, 4.5f}, true, .6f);
    const Ref<Wall> front = home.At({3, 5});
    {
        PlanEdit edit(home.Shown());
        WallMover mover(home.Shown(front));
        mover.KeepCornersSquare(), mover.Move({0, -1}, Center);
        EXPECT_TRUE(edit.Preview(mover.Change(Center)));
        edit.Restore();
    }
    EXPECT_TRUE(home.Move(front, {0, -1}, Center));
    EXPECT_EQ(home.Count(), "1 rooms, 6 walls");
}

// They are some tenths of a millimetre off, as after many changes, and each that is set again turns the front a little:
// once the wall is thicker, it would go on without end.
TEST(WallChanges, TypedLengthsBehindASlantedFrontDoNotUndoEachOtherForEver) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 6}, {0, 7.72f}},
                    {{1.96f, 6}, {1.96f, 8.593f}},
                    {{7.58f, 11.096f}, {7.58f, 0}},
                    {{7.58f, 0}, {1.96f, 0}},
                    {{1.96f, 8.593f}, {0, 7.72f}},
                    {{1.96f, 8.593f}, {7.58f, 11.096f}},
                    {{1.96f, 6}, {1.96f, 0}},
                    {{0, 6}, {1.96f, 6}}});
    for (Wall* wall : home.level.Walls())
        if (!IsOrthogonal(*wall) || wall->Center().y < 1 || wall->Center().x < .5f) wall->SetDepth(.4f);
    const Ref<Wall> left = home.At({0, 6.86f}), right = home.At({7.58f, 5.548f}), between = home.At({1.96f, 7.2965f});
    right->SetDepth(.12f), home.At({1.96f, 3})->SetDepth(.3f);
    const Ref<Room> small = home.Shown().Plan().RoomAt({1, 7}), large = home.Shown().Plan().RoomAt({5, 5});
    const auto faceIn = [](const Ref<Room>& room, const Ref<Wall>& wall) -> const WallSide& {
        return PlanSpan::Of(*wall->Front())->room == room ? *wall->Front() : *wall->Back();
    };
    for (const auto& [span, off] : {std::pair(PlanSpan::Of(*small, home.Shown(), 1), 0.f),
                                    {PlanSpan::Of(faceIn(small, left)), 2e-4f},
                                    {PlanSpan::Of(faceIn(large, right)), -4e-4f},
                                    {PlanSpan::OfLine(faceIn(large, between)), 3e-4f}})
        span->SetTyped(span->SettledLength() + off);
    home.viewedRoom = small;
    ASSERT_TRUE(WallSizes::TrySetDepth(between, .3f));
    EXPECT_EQ(FaultsOf(home), "");
}

// Its side wall goes on beside a corridor, and the whole of it moves along the front.
TEST(WallChanges, ARoomsWidthAfterItsLengthLeavesTheFrontStraight) {
    for (const bool isRoom : {true, false}) {
        SCOPED_TRACE(isRoom ? "the room's size" : "the wall's length");
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {8, 0}},
                        {{8, 0}, {8, 7}},
                        {{8, 7}, {0, 6}},
                        {{0, 6}, {0, 0}},
                        {{0, 2}, {8, 2}},
                        {{4, 2}, {4, 6.5f}}});
        const Ref<Room> room = home.Shown().Plan().RoomAt({2, 4});
        const Ref<Wall> beside = home.At({2, 2});
        Ref<Room> against;
        ASSERT_TRUE(RoomSizes::TrySet(*room, 1, 4.5f, against));
        ASSERT_TRUE(isRoom ? RoomSizes::TrySet(*room, 0, 4.1f, against) : WallSizes::TrySetLength(beside, 4.1f, false));
        EXPECT_NEAR(PlanSpan::Of(*room, home.Shown(), 0)->SettledLength(), 4.1f, 5e-4f);
        EXPECT_EQ(home.Count(), "3 rooms, 10 walls");
        std::vector<Ref<Wall>> front;
        for (Wall* wall : home.level.Walls())
            if (!IsOrthogonal(*wall)) front.push_back(wall);
        ASSERT_EQ(front.size(), 2u);
        EXPECT_NEAR(glm::dot(front[0]->Normal(), front[1]->Vector()), 0, 1e-3f);
    }
}

// The upper wall at the left is thicker and stands further out, so the step to it lies within it.
TEST(WallChanges, AStepWithinAThickWallCountsNothingInATypedLine) {
    Home home(PlanOfRooms(1, 2));
    const Ref<Wall> left = home.At({0, 6}), between = home.At({2, 4});
    left->SetDepth(.36f);
    ASSERT_TRUE(home.Move(left, {-.08f, 0}, Center));
    const Ref<Room> room = home.Shown().Plan().RoomAt({2, 6});
    const Ref<WallSide> face = PlanSpan::Of(*between->Front())->room == room ? between->Front() : between->Back();
    EXPECT_NEAR(PlanSpan::OfLine(*face)->SettledLength(), 3.8f, 1e-4f);
    ASSERT_TRUE(WallSizes::TrySetLineLength(*face, 3.6f));
    EXPECT_NEAR(PlanSpan::Of(*room, home.Shown(), 0)->SettledLength(), 3.6f, 1e-4f);
}

// Another one stands against the wall between them from below.
TEST(WallChanges, ATypedLengthMovesAnInnerWallPastAnotherOneRatherThanTheHouse) {
    for (const float width : {4.7f, 3.f}) {
        SCOPED_TRACE(width);
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {8, 0}},
                        {{8, 0}, {8, 6}},
                        {{8, 6}, {0, 6}},
                        {{0, 6}, {0, 0}},
                        {{0, 3}, {8, 3}},
                        {{4, 3}, {4, 6}},
                        {{4.5f, 0}, {4.5f, 3}},
                        {{3.5f, 0}, {3.5f, 3}}});
        const std::string before = home.Count();
        const Ref<Room> room = home.Shown().Plan().RoomAt({2, 4.5f});
        ASSERT_TRUE(WallSizes::TrySetLength(home.At({2, 6}), width, true));
        EXPECT_NEAR(PlanSpan::Of(*room, home.Shown(), 0)->SettledLength(), width, 5e-4f);
        for (const float outer : {0.f, 8.f}) EXPECT_NO_THROW(home.At({outer, 4.5f}));
        EXPECT_EQ(home.Count(), before);
    }
}

// At a wall between two rooms, the other one of which was typed before.
TEST(WallChanges, AWrongLengthLeavesTheRoomSquareAndIsCorrectedWhereItWasTyped) {
    for (const float wrong : {3.06f, 3.1f, 2.9f}) {
        SCOPED_TRACE(wrong);
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {8, 0}},
                        {{8, 0}, {8, 6.4f}},
                        {{8, 6.4f}, {0, 6.4f}},
                        {{0, 6.4f}, {0, 0}},
                        {{0, 3.2f}, {8, 3.2f}},
                        {{3.2f, 0}, {3.2f, 3.2f}},
                        {{2.4f, 3.2f}, {2.4f, 6.4f}},
                        {{4.8f, 3.2f}, {4.8f, 6.4f}}});
        const std::string before = home.Count();
        ASSERT_TRUE(WallSizes::TryTypeLength(home.At({0, 1.6f}), 3, true));
        const Ref<Room> room = home.Shown().Plan().RoomAt({6, 1});
        home.viewedRoom = room;
        const Ref<Wall> shared = home.At({3.2f, 1.6f});
        const auto type = [&](float length) {
            return WallSizes::TryTypeLength(shared, length, Home::Shown(shared).ActiveRoomSide()->IsPrimaryLength());
        };
        ASSERT_TRUE(type(wrong));
        EXPECT_NEAR(VectorUtils::GetPolygonArea(room->Shape()), 4.8f * (wrong + .2f), 1e-3f);
        EXPECT_TRUE(type(3));
        EXPECT_EQ(home.Count(), before);
    }
}

// Three rooms below, two above: with walls of this thickness the rounded lengths of both rows differ by 3 mm.
TEST(WallChanges, AWrongLengthIsCorrectedWhereTheRightOneDiffersByMillimetres) {
    for (const auto& [wrong, isRoom] : std::vector<std::pair<float, bool>>{{4.35f, 0}, {4.35f, 1}, {4.5f, 0}}) {
        SCOPED_TRACE(Concat(wrong, isRoom ? " room" : ""));
        Home home(PlanOfRooms());
        home.history.OpenTransaction();
        home.level.Walls().Clear(), home.level.Rooms().Clear();
        home.history.CommitTransaction();
        const std::vector<std::pair<Vec2, Vec2>> walls{{{0, 0}, {8, 0}},
                                                       {{8, 0}, {8, 6.4f}},
                                                       {{8, 6.4f}, {0, 6.4f}},
                                                       {{0, 6.4f}, {0, 0}},
                                                       {{0, 3.2f}, {8, 3.2f}},
                                                       {{3.2f, 0}, {3.2f, 3.2f}},
                                                       {{2.4f, 3.2f}, {2.4f, 6.4f}},
                                                       {{4.8f, 3.2f}, {4.8f, 6.4f}}};
        for (const auto& [from, to] : walls) ASSERT_TRUE(home.Draw(from, to, .2032f));
        const std::string before = home.Count();
        const Ref<Wall> last = home.At({5.6f, 0});
        const auto type = [&](const Ref<Wall>& wall, float length) {
            const auto& face = PlanSpan::Of(*wall->Front())->room ? wall->Front() : wall->Back();
            const auto* shown = AbstractController::For<WallSideController>(face.Get());
            return WallSizes::TryTypeLength(wall, length, shown->IsPrimaryLength());
        };
        const std::vector<std::pair<Ref<Wall>, float>> lengths{{home.At({1.6f, 0}), 2.8f},
                                                               {home.At({1.2f, 6.4f}), 2.2f},
                                                               {home.At({3.6f, 6.4f}), 2},
                                                               {home.At({6.4f, 6.4f}), 2.9f}};
        for (const auto& [wall, length] : lengths) ASSERT_TRUE(type(wall, length));
        ASSERT_TRUE(type(last, wrong));
        const Ref<Room> room = home.Shown().Plan().RoomAt({6, 1});
        Ref<Room> against;
        EXPECT_TRUE(isRoom ? RoomSizes::TrySet(*room, 0, 4.5f, against) : type(last, 4.5f));
        EXPECT_NEAR(PlanSpan::Of(*room, home.Shown(), 0)->SettledLength(), 4.5f, 5e-4f);
        EXPECT_EQ(home.Count(), before);
    }
}

// The shorter room's outer wall then stands against the wall between them, whose other face was typed.
TEST(WallChanges, ATypedLengthHoldsWhereAStepDividesItsWall) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {8, 0}},
                    {{8, 0}, {8, 6.4f}},
                    {{8, 6.4f}, {0, 6.4f}},
                    {{0, 6.4f}, {0, 0}},
                    {{0, 3.2f}, {8, 3.2f}},
                    {{3.2f, 0}, {3.2f, 3.2f}},
                    {{4.8f, 3.2f}, {4.8f, 6.4f}}});
    const Ref<Room> below = home.Shown().Plan().RoomAt({6, 5});
    const auto type = [&](const Ref<Wall>& wall, const Ref<Room>& room, float length) {
        const auto& face = PlanSpan::Of(*wall->Front())->room == room ? wall->Front() : wall->Back();
        const auto* shown = AbstractController::For<WallSideController>(face.Get());
        return WallSizes::TryTypeLength(wall, length, shown->IsPrimaryLength());
    };
    ASSERT_TRUE(type(home.At({1.6f, 0}), home.Shown().Plan().RoomAt({1, 1}), 3));
    ASSERT_TRUE(type(home.At({2.4f, 6.4f}), home.Shown().Plan().RoomAt({1, 5}), 4.6f));
    ASSERT_TRUE(type(home.At({6.4f, 3.2f}), below, 3));
    EXPECT_TRUE(type(home.At({5.6f, 0}), home.Shown().Plan().RoomAt({6, 1}), 4.45f));
    EXPECT_NEAR(PlanSpan::Of(*below, home.Shown(), 0)->SettledLength(), 3, 5e-4f);
}

// The room beside it was typed, too, the one behind the other wall wasn't.
TEST(WallChanges, ACorrectedRoomComesBackIntoLine) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {8, 0}},
                    {{8, 0}, {8, 6.5f}},
                    {{8, 6.5f}, {0, 6.5f}},
                    {{0, 6.5f}, {0, 0}},
                    {{0, 3.2f}, {4.8f, 3.2f}},
                    {{4.8f, 3.2f}, {4.8f, 6.5f}},
                    {{2.4f, 3.2f}, {2.4f, 6.5f}}});
    const std::string before = home.Count();
    Ref<Room> against;
    for (const auto& [x, length] : {std::pair(1.f, 3.1f), {3.f, 3.f}, {3.f, 3.1f}})
        ASSERT_TRUE(RoomSizes::TrySet(*home.Shown().Plan().RoomAt({x, 5}), 1, length, against));
    EXPECT_EQ(home.Count(), before);
}

// The piece of its line that the wrong length had made goes with it.
TEST(WallChanges, ACorrectedLengthIsUndoneAsAWhole) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {8, 0}},
                    {{8, 0}, {8, 6.4f}},
                    {{8, 6.4f}, {0, 6.4f}},
                    {{0, 6.4f}, {0, 0}},
                    {{0, 3.2f}, {8, 3.2f}},
                    {{4.8f, 3.2f}, {4.8f, 6.4f}}});
    const auto roomAt = [&](Vec2 place) { return home.Shown().Plan().RoomAt(place); };
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TrySet(*roomAt({4, 1}), 0, 7.8f, against));
    ASSERT_TRUE(RoomSizes::TrySet(*roomAt({6, 5}), 0, 3, against));
    const Ref<Wall> beside = home.At({2.4f, 3.2f});
    const Ref<WallSide> face =
        PlanSpan::Of(*beside->Front())->room == roomAt({2, 5}) ? beside->Front() : beside->Back();
    const auto* shown = AbstractController::For<WallSideController>(face.Get());
    ASSERT_TRUE(WallSizes::TryTypeLength(beside, 4.65f, shown->IsPrimaryLength()));
    const std::string before = home.Text();
    ASSERT_TRUE(WallSizes::TryTypeLength(beside, 4.6f, shown->IsPrimaryLength()));
    home.history.Undo();
    EXPECT_EQ(Difference(home.Text(), before), "");
}

// Rounded lengths of some rooms and of the one beside them miss each other by up to a centimetre: a wall between two of
// them takes it up, whichever is typed last.
TEST(WallChanges, RoundedLengthsAreHadInAnyOrder) {
    const std::vector<std::vector<std::pair<Vec2, float>>> rows{
        {{{1, 5}, 2.07f}, {{4, 5}, 3.39f}, {{3, 1}, 5.57f}},
        {{{1, 5}, 2.16f}, {{4, 5}, 2.5f}, {{6, 5}, 2.85f}, {{3, 1}, 7.73f}},
    };
    for (const auto& all : rows)
        for (int run = 0; run < 2 * int(all.size()); run++) {
            SCOPED_TRACE(Concat(all.size(), " lengths, run ", run));
            // Each of them last, after the others from either end.
            auto order = all;
            std::ranges::rotate(order, order.begin() + run / 2);
            if (run % 2) std::reverse(order.begin(), order.end() - 1);
            const float end = all.size() == 3 ? 5.8f : 8;
            Home home(PlanOfRooms());
            DrawAnew(home, {{{0, 0}, {end, 0}},
                            {{end, 0}, {end, 6.5f}},
                            {{end, 6.5f}, {0, 6.5f}},
                            {{0, 6.5f}, {0, 0}},
                            {{0, 3.2f}, {end, 3.2f}},
                            {{2.2f, 3.2f}, {2.2f, 6.5f}}});
            if (all.size() == 4) ASSERT_TRUE(home.Draw({5, 3.2f}, {5, 6.5f}));
            for (Wall* wall : home.level.Walls())
                if (!home.Shown().Plan().IsExteriorWall(*wall)) wall->SetDepth(.115f);
            const std::string before = home.Count();
            const auto roomAt = [&](Vec2 place) { return home.Shown().Plan().RoomAt(place); };
            Ref<Room> against;
            for (const auto& [place, length] : order)
                EXPECT_TRUE(RoomSizes::TrySet(*roomAt(place), 0, length, against));
            EXPECT_EQ(home.Count(), before);
            for (const auto& [place, length] : all)
                EXPECT_NEAR(PlanSpan::Of(*roomAt(place), home.Shown(), 0)->SettledLength(), length, 5e-4f);
        }
}

// The front steps back, and the wall of the step goes on into the house as a thin one. In the plan they have one face
// in line, but were drawn along one middle line.
void DrawSteppedFront(Home& home) {
    DrawAnew(home, {{{-.15f, -.15f}, {6.4f, -.15f}},
                    {{6.4f, -.15f}, {6.4f, .45f}},
                    {{6.4f, .45f}, {10.5f, .45f}},
                    {{10.5f, .45f}, {10.5f, 8.4f}},
                    {{10.5f, 8.4f}, {-.15f, 8.4f}},
                    {{-.15f, 8.4f}, {-.15f, -.15f}},
                    {{-.15f, 3.45f}, {10.5f, 3.45f}},
                    {{-.15f, 4.8f}, {6.4f, 4.8f}},
                    {{6.4f, .45f}, {6.4f, 4.8f}},
                    {{4.05f, -.15f}, {4.05f, 3.45f}}});
    for (Wall* wall : home.level.Walls()) wall->SetDepth(home.Shown().Plan().IsExteriorWall(*wall) ? .3f : .115f);
}

// Some lengths at the front's labels, the others as the rooms' sizes.
TEST(WallChanges, AStepOfTheFrontThatGoesOnAsAThinWallIsTypedInAnyOrder) {
    const std::vector<std::pair<Vec2, Vec2>> rooms{
        {{1, 1}, {4.01f, 3.38f}}, {{5, 2}, {2.13f, 3.38f}}, {{8, 2}, {4.01f, 2.77f}}, {{3, 4.2f}, {6.26f, 1.26f}}};
    for (unsigned seed = 1; seed <= 12; seed++) {
        std::array order{0, 1, 2, 3, 4, 5, 6};
        std::shuffle(order.begin(), order.end(), std::mt19937(seed));
        SCOPED_TRACE(seed);
        Home home(PlanOfRooms());
        DrawSteppedFront(home);
        const auto roomAt = [&](Vec2 place) { return home.Shown().Plan().RoomAt(place); };
        const auto frontOf = [&](const Ref<Room>& room) {
            for (const Ref<Wall>& wall : home.Shown().Plan().Of(*room).shape.walls)
                if (wall->Center().y < .6f && std::abs(wall->Vector().x) > .9f && wall->Length() > .2f) {
                    const auto own = PlanSpan::Of(*wall->Front());
                    return own->room == room ? *own : *PlanSpan::Of(*wall->Back());
                }
            throw std::logic_error("no front");
        };
        for (const int each : order) {
            const auto& [place, size] = rooms[size_t(each % 4)];
            const Ref<Room> room = roomAt(place);
            Ref<Room> against;
            for (const int axis : {0, 1})
                if (each < 4) EXPECT_TRUE(RoomSizes::TrySet(*room, axis, size[axis], against)) << each;
            if (each < 4) continue;
            const Ref<WallSide> face = frontOf(room).face;
            const auto* shown = AbstractController::For<WallSideController>(face.Get());
            EXPECT_TRUE(WallSizes::TrySetLineLength(*face, size.x) ||
                        WallSizes::TryTypeLength(&shown->ParentWall()->GetWall(), size.x, shown->IsPrimaryLength()))
                << each;
        }
        for (const auto& [place, size] : rooms) {
            for (const int axis : {0, 1})
                EXPECT_NEAR(PlanSpan::Of(*roomAt(place), home.Shown(), axis)->SettledLength(), size[axis], 5e-4f);
            if (place.y > 3) continue;
            const PlanSpan front = frontOf(roomAt(place)), whole = PlanSpan::OfLine(*front.face).value_or(front);
            EXPECT_NEAR(whole.SettledLength(), size.x, 5e-4f);
        }
        for (const Wall* wall : home.level.Walls())
            EXPECT_TRUE(wall->Length() > .2f || std::abs(wall->Center().x - 6.4f) < .2f) << "a step in the outer wall";
    }
}

// The lengths of two rooms hold the thin wall: only the thick one moves, until they have one face in line.
TEST(WallChanges, AThickWallStepsWhereItGoesOnAsAThinOne) {
    Home home(PlanOfRooms());
    DrawSteppedFront(home);
    const Ref<Wall> step = home.At({6.4f, .15f}), thin = home.At({6.4f, 1.95f}), corridor = home.At({6.4f, 4.125f});
    const Ref<Wall> front = home.At({5.225f, -.15f});
    const auto roomAt = [&](Vec2 place) { return home.Shown().Plan().RoomAt(place); };
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TrySet(*roomAt({1, 1}), 0, 4.01f, against));
    ASSERT_TRUE(RoomSizes::TrySet(*roomAt({3, 4.2f}), 0, 6.26f, against));
    const auto* face = Home::Shown(front).Front();
    if (!PlanSpan::Of(face->Side())->room) face = face->Opposite();
    EXPECT_TRUE(WallSizes::TryTypeLength(front, 2.13f, face->IsPrimaryLength()));
    EXPECT_NEAR(face->GetLength(IChangeLengthController::Length), 2.13f, 5e-4f);
    EXPECT_FLOAT_EQ(thin->Center().x, corridor->Center().x);
    EXPECT_NEAR(step->Center().x - thin->Center().x, (.3f - .115f) / 2, .01f);
}

// Houses with rooms in some cells of a grid. Their outer walls are thicker than the inner ones, and were drawn in one
// line with them.
TEST(WallChanges, TheRoomsOfAnyHouseHaveWhatWasTypedInAnyOrder) {
    const std::vector<std::vector<std::string>> houses{
        {"11", "10"}, {"010", "111"}, {"110", "011"}, {"101", "111"}, {"111", "110"}};
    for (const auto& cells : houses)
        for (unsigned seed = 1; seed <= 3; seed++) {
            SCOPED_TRACE(Concat(cells[0], "/", cells[1], ", ", seed));
            const auto isRoom = [&](int x, int y) {
                return x >= 0 && y >= 0 && y < 2 && x < int(cells[0].size()) && cells[size_t(y)][size_t(x)] == '1';
            };
            const auto widthOf = [](int x) { return 3 + .37f * float(x); };
            const auto lengthOf = [](int y) { return 2.8f + .45f * float(y); };
            std::vector<std::pair<Vec2, Vec2>> walls;
            std::vector<std::pair<Vec2, Vec2>> rooms;  // places and sizes
            const auto at = [](int x, int y) { return Vec2(3.4f * float(x), 3.2f * float(y)); };
            for (const bool isOuter : {true, false})
                for (int x = 0; x <= int(cells[0].size()); x++)
                    for (int y = 0; y <= 2; y++) {
                        if (isRoom(x - 1, y) != isRoom(x, y) ? isOuter : !isOuter && isRoom(x, y))
                            walls.push_back({at(x, y), at(x, y + 1)});
                        if (isRoom(x, y - 1) != isRoom(x, y) ? isOuter : !isOuter && isRoom(x, y))
                            walls.push_back({at(x, y), at(x + 1, y)});
                        if (isOuter && isRoom(x, y))
                            rooms.push_back({(at(x, y) + at(x + 1, y + 1)) / 2.f, {widthOf(x), lengthOf(y)}});
                    }
            Home home(PlanOfRooms());
            DrawAnew(home, walls);
            for (Wall* wall : home.level.Walls())
                wall->SetDepth(home.Shown().Plan().IsExteriorWall(*wall) ? .3f : .115f);
            struct Typed {
                Ref<Room> room;
                int axis;
                float length;
            };
            std::vector<Typed> all;
            for (const auto& [place, size] : rooms)
                for (const int axis : {0, 1}) all.push_back({home.Shown().Plan().RoomAt(place), axis, size[axis]});
            std::shuffle(all.begin(), all.end(), std::mt19937(seed));
            Ref<Room> against;
            for (const auto& [room, axis, length] : all) EXPECT_TRUE(RoomSizes::TryType(*room, axis, length, against));
            for (const auto& [room, axis, length] : all)
                EXPECT_NEAR(PlanSpan::Of(*room, home.Shown(), axis)->SettledLength(), length, 5e-4f);
            for (const Room* room : home.level.Rooms())
                EXPECT_EQ(AbstractController::For<AbstractRoomController>(room)->Shape().size(), 4) << "a pillar";
            // No front has a step.
            for (Wall* wall : home.level.Walls()) {
                int outer = 0;
                for (const ClickZone end : {Start, End})
                    for (const WallTip& tip : WallTip{wall, end}.Siblings())
                        outer += AreSquare(*tip.wall, *wall) && home.Shown().Plan().IsExteriorWall(*tip.wall);
                EXPECT_TRUE(wall->Length() > .2f || !home.Shown().Plan().IsExteriorWall(*wall) || outer < 2);
            }
            for (const Room* room : home.level.Rooms()) {
                const auto& shown = *AbstractController::For<AbstractRoomController>(room);
                float faces = 0, floor = 0;
                for (const Ref<WallSide>& side : shown.ContourWallSides()) {
                    const WallStretch face = AbstractController::For<WallSideController>(side.Get())->Extent();
                    faces += std::max(0.f, face.right - face.left);
                }
                const std::vector<Vec2> corners = shown.Shape();
                for (size_t i = 0; i < corners.size(); i++)
                    floor += glm::distance(corners[i], corners[(i + 1) % corners.size()]);
                EXPECT_NEAR(faces, floor, .001f) << "the walls are open";
            }
            EXPECT_EQ(FaultsOf(home), "");
        }
}

// Traced on the middle lines, though in the drawing one side of the living room is a single straight one.
TEST(WallChanges, ARoomAtTheInnerCornerOfAHouseIsAsLongAsTypedEverywhere) {
    struct House {
        std::vector<std::pair<Vec2, Vec2>> walls;
        std::vector<std::pair<Vec2, Vec2>> rooms;  // places and sizes
        float outer, inner;
    };
    const House u{{{{0, 0}, {12.9f, 0}},
                   {{0, 0}, {0, 8.1f}},
                   {{0, 8.1f}, {4.4f, 8.1f}},
                   {{4.4f, 8.1f}, {4.4f, 4.2f}},
                   {{4.4f, 4.2f}, {8.9f, 4.2f}},
                   {{8.9f, 4.2f}, {8.9f, 9.5f}},
                   {{8.9f, 9.5f}, {12.9f, 9.5f}},
                   {{12.9f, 9.5f}, {12.9f, 0}},
                   {{0, 4.2f}, {4.4f, 4.2f}},
                   {{8.9f, 4.2f}, {12.9f, 4.2f}},
                   {{3.7f, 0}, {3.7f, 4.2f}},
                   {{9.4f, 0}, {9.4f, 4.2f}},
                   {{8.9f, 6.5f}, {12.9f, 6.5f}}},
                  {{{6, 2}, {5.6f, 4}},
                   {{2, 2}, {3.5f, 4}},
                   {{11, 2}, {3.3f, 4}},
                   {{2, 6}, {4.1f, 3.6f}},
                   {{11, 5.5f}, {3.7f, 2.2f}},
                   {{11, 8}, {3.7f, 2.8f}}},
                  .3f,
                  .1f};
    const House l{{{{0, 0}, {9, 0}},
                   {{0, 0}, {0, 8}},
                   {{0, 8}, {4, 8}},
                   {{4, 8}, {4, 4.5f}},
                   {{4, 4.5f}, {9, 4.5f}},
                   {{9, 4.5f}, {9, 0}},
                   {{0, 4.5f}, {4, 4.5f}},
                   {{3.2f, 0}, {3.2f, 4.5f}}},
                  {{{6, 2}, {5.1f, 4.2f}}, {{2, 2}, {3, 4.2f}}, {{2, 6}, {3.6f, 3.1f}}},
                  .36f,
                  .12f};
    const House slanted{{{{0, 0}, {11.05f, 0}},
                         {{11.05f, 0}, {10.4f, 5.4f}},
                         {{10.4f, 5.4f}, {5.6f, 5.4f}},
                         {{5.6f, 5.4f}, {5.6f, 8.5f}},
                         {{5.6f, 8.5f}, {0, 8.5f}},
                         {{0, 8.5f}, {0, 0}},
                         {{0, 4}, {7.5f, 4}},
                         {{7.5f, 0}, {7.5f, 5.4f}},
                         {{4.5f, 0}, {4.5f, 4}},
                         {{0, 5.4f}, {5.6f, 5.4f}},
                         {{2.4f, 5.4f}, {2.4f, 8.5f}}},
                        {{{2, 2}, {4.3f, 3.8f}},
                         {{6, 2}, {2.9f, 3.8f}},
                         {{9, 2}, {3.3f, 5.1f}},
                         {{3, 4.7f}, {7.3f, 1.2f}},
                         {{1, 7}, {2.2f, 3}},
                         {{4, 7}, {3, 3}}},
                        .3f,
                        .1f};
    for (const House* house : {&u, &l, &slanted})
        for (unsigned seed = 0; seed < 4; seed++) {
            if (house == &slanted && seed % 2 == 1) continue;  // whose front turns for thicknesses that come last
            SCOPED_TRACE(Concat(house == &u ? "U " : house == &l ? "L " : "slanted ", seed));
            Home home(PlanOfRooms());
            DrawAnew(home, house->walls);
            const auto setDepths = [&] {
                for (const Ref<Wall>& wall : home.level.Walls().FindAll([](const Wall&) { return true; }))
                    if (home.level.Walls().Contains(wall) && wall->Length() > .2f)
                        EXPECT_TRUE(WallSizes::TrySetDepth(
                            wall, home.Shown().Plan().IsExteriorWall(*wall) ? house->outer : house->inner));
            };
            if (seed % 2 == 0) setDepths();
            std::vector<std::pair<size_t, int>> order;
            for (size_t i = 0; i < house->rooms.size(); i++)
                for (const int axis : {0, 1}) order.emplace_back(i, axis);
            if (seed > 0) std::shuffle(order.begin(), order.end(), std::mt19937(seed));
            std::vector<Ref<Room>> rooms;
            for (const auto& [place, size] : house->rooms) rooms.push_back(home.Shown().Plan().RoomAt(place));
            Ref<Room> against;
            for (const auto& [room, axis] : order)
                EXPECT_TRUE(RoomSizes::TryType(*rooms[room], axis, house->rooms[room].second[axis], against));
            if (seed % 2 == 1) setDepths();
            for (const auto& [room, axis] : order)
                EXPECT_NEAR(PlanSpan::Of(*rooms[room], home.Shown(), axis)->SettledLength(),
                            house->rooms[room].second[axis], 5e-4f)
                    << room << " " << axis;
            for (const auto& room : rooms) {
                const RoomShape& shape = home.Shown().Plan().Of(*room).shape;
                EXPECT_EQ(FloorOutline(shape.shape, DepthsOf(shape.walls)).Corners().size(), 4u);
            }
            for (const Wall* wall : home.level.Walls())
                EXPECT_TRUE(wall->Length() > .2f || !home.Shown().Plan().IsExteriorWall(*wall)) << "a step in a front";
            EXPECT_EQ(FaultsOf(home), "");
        }
}

// 20 cm were typed for a wall that was 8 inches thick, but not for the one that goes on from it.
TEST(WallChanges, ALengthThatUnlikeThicknessesMissByMillimetresCanBeTyped) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {4, 0}}, {{4, 0}, {4, 6}}, {{4, 6}, {0, 6}}, {{0, 6}, {0, 0}}, {{0, 3}, {4, 3}}});
    for (Wall* wall : home.level.Walls()) wall->SetDepth(wall->Center().x < .1f && wall->Center().y > 3 ? .2f : .2032f);
    Ref<Room> against;
    for (const float y : {4.5f, 1.5f})
        EXPECT_TRUE(RoomSizes::TryType(*home.Shown().Plan().RoomAt({2, y}), 0, 4, against));
    for (const float y : {4.5f, 1.5f})
        EXPECT_NEAR(PlanSpan::Of(*home.Shown().Plan().RoomAt({2, y}), home.Shown(), 0)->SettledLength(), 4, 5e-4f);
    EXPECT_EQ(home.Count(), "2 rooms, 7 walls");
}

// Also where the rooms above had been given that length already.
TEST(WallChanges, WhatWasTypedAsItStoodHoldsAndCanBeCorrected) {
    Home home(PlanOfRooms(2, 2));
    const auto type = [&](Vec2 center, float length) {
        const auto wall =
            std::ranges::min(home.level.Walls().FindAll([](const Wall&) { return true; }), {},
                             [&](const Ref<Wall>& each) { return glm::distance(each->Center(), center); });
        const WallController& shown = Home::Shown(wall);
        const bool isFront = !shown.Front()->IsExternalWallSide();
        return WallSizes::TryTypeLength(wall, length, (isFront ? shown.Front() : shown.Back())->IsPrimaryLength());
    };
    const auto width = [&](Vec2 place) {
        return PlanSpan::Of(*home.Shown().Plan().RoomAt(place), home.Shown(), 0)->SettledLength();
    };
    ASSERT_TRUE(type({2, 0}, 4) && type({6, 0}, 3.5f) && type({2, 8}, 4) && type({6, 8}, 3.3f));
    for (const auto& [place, metres] : {std::pair(Vec2(2, 2), 4.f), {{6, 2}, 3.5f}, {{2, 6}, 4.f}, {{6, 6}, 3.3f}})
        EXPECT_NEAR(width(place), metres, 5e-4f) << place.x << " " << place.y;
    ASSERT_TRUE(type({6, 8}, 3.5f));
    for (const float y : {2.f, 6.f}) EXPECT_NEAR(width({6, y}), 3.5f, 5e-4f);
    for (const Wall* wall : home.level.Walls()) EXPECT_GT(wall->Length(), .2f) << "a step is left";
}

// Of the wall whose middle is nearest, on that room's side.
WallSideController& FaceAt(const Home& home, Vec2 center, Vec2 room) {
    const auto walls = home.level.Walls().FindAll([](const Wall&) { return true; });
    const auto wall =
        std::ranges::min(walls, {}, [&](const auto& each) { return glm::distance(each->Center(), center); });
    auto* face = Home::Shown(wall).Front();
    return PlanSpan::Of(face->Side())->room == home.Shown().Plan().RoomAt(room) ? *face : *face->Opposite();
}

// Older projects have such lengths noted at the wall, and not at the room.
bool TypeAt(const WallSideController& face, float length, bool isRooms = true) {
    const Ref<Wall> wall = &face.ParentWall()->GetWall();
    return (isRooms ? WallSizes::TryTypeLength : WallSizes::TrySetLength)(wall, length, face.IsPrimaryLength(),
                                                                          nullptr);
}
bool TypeAt(const Home& home, Vec2 center, Vec2 room, float length, bool isRooms = true) {
    return TypeAt(FaceAt(home, center, room), length, isRooms);
}

// A house around a yard. Of the middle room's side a step parts from its line: the yard stays where it is.
TEST(WallChanges, AStepThatPartsFromItsLineIsNotAsLongAsThat) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {7.9f, 0}},
                    {{0, 0}, {0, 3.1f}},
                    {{2.8f, 0}, {2.8f, 3.1f}},
                    {{5, 0}, {5, 3.1f}},
                    {{7.9f, 0}, {7.9f, 3.1f}},
                    {{0, 3.1f}, {7.9f, 3.1f}},
                    {{0, 3.1f}, {0, 6.5f}},
                    {{2.8f, 3.1f}, {2.8f, 6.5f}},
                    {{5, 3.1f}, {5, 6.5f}},
                    {{7.9f, 3.1f}, {7.9f, 6.5f}},
                    {{0, 6.5f}, {2.8f, 6.5f}},
                    {{5, 6.5f}, {7.9f, 6.5f}}});
    for (Wall* wall : home.level.Walls()) wall->SetDepth(home.Shown().Plan().IsExteriorWall(*wall) ? .36f : .12f);
    const auto roomAt = [&](Vec2 place) { return home.Shown().Plan().RoomAt(place); };
    Ref<Room> against;
    ASSERT_TRUE(TypeAt(home, {2.8f, 1.55f}, {4, 1}, 2.85f, false));
    ASSERT_TRUE(RoomSizes::TryType(*roomAt({1, 1}), 1, 2.85f, against));
    ASSERT_TRUE(RoomSizes::TryType(*roomAt({1, 1}), 0, 2.62f, against));
    ASSERT_TRUE(TypeAt(home, {1.4f, 3}, {1, 5}, 2.62f));
    EXPECT_NEAR(PlanSpan::Of(*roomAt({4, 1}), home.Shown(), 1)->SettledLength(), 2.85f, 5e-4f);
    EXPECT_NEAR(PlanSpan::Of(*roomAt({6.5f, 5}), home.Shown(), 1)->SettledLength(), 3.2f, .2f);
}

// Two of them leave 12 cm for the wall in between, which is 20 cm thick: so there has to be a step.
TEST(WallChanges, ALengthTypedAtAWallHoldsThereNotOnlyForItsRoom) {
    const std::array<std::tuple<Vec2, Vec2, float>, 4> lengths{
        {{{2, 0}, {2, 1}, 5.4f}, {{7.4f, 7}, {7.4f, 6}, 3.2f}, {{1.4f, 7}, {1.4f, 6}, 2.6f}, {{4, 7}, {4, 6}, 2.68f}}};
    std::array order{0, 1, 2, 3};
    do {
        SCOPED_TRACE(Concat(order[0], order[1], order[2], order[3]));
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {9.1f, 0}},
                        {{9.1f, 0}, {9.1f, 7}},
                        {{9.1f, 7}, {0, 7}},
                        {{0, 7}, {0, 0}},
                        {{5.65f, 0}, {5.65f, 7}},
                        {{0, 3.5f}, {5.65f, 3.5f}},
                        {{2.85f, 3.5f}, {2.85f, 7}}});
        for (const int i : order) {
            const auto& [center, room, length] = lengths[size_t(i)];
            EXPECT_TRUE(TypeAt(home, center, room, length)) << length;
        }
        for (const Wall* wall : home.level.Walls())
            for (const auto& face : {wall->Front(), wall->Back()})
                if (face->TypedLength() > 0)
                    EXPECT_NEAR(PlanSpan::Of(*face)->SettledLength(), face->TypedLength(), 5e-4f);
    } while (std::ranges::next_permutation(order).found);
}

// The step that the second length needs cuts the wall of the first one: its short piece isn't to be as long as that.
TEST(WallChanges, NoPieceOfAWallGetsTheLengthTypedForAllOfIt) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {9.6f, 0}},
                    {{9.6f, 0}, {9.6f, 6.2f}},
                    {{9.6f, 6.2f}, {0, 6.2f}},
                    {{0, 6.2f}, {0, 0}},
                    {{5.95f, 0}, {5.95f, 6.2f}},
                    {{0, 3.95f}, {9.6f, 3.95f}}});
    for (Wall* wall : home.level.Walls()) wall->SetDepth(home.Shown().Plan().IsExteriorWall(*wall) ? .3f : .115f);
    ASSERT_TRUE(TypeAt(home, {5.95f, 5.075f}, {3, 5}, 2.01f));
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TryType(*home.Shown().Plan().RoomAt({8, 5}), 1, 2.19f, against));
    for (const Wall* wall : home.level.Walls()) EXPECT_LT(std::max(wall->Start().y, wall->End().y), 6.5f);
}

TEST(WallChanges, TheLengthThatWasTypedLastHolds) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {11, 0}},
                    {{11, 0}, {11, 3.5f}},
                    {{11, 3.5f}, {6.6f, 3.5f}},
                    {{6.6f, 3.5f}, {6.6f, 6}},
                    {{6.6f, 6}, {0, 6}},
                    {{0, 6}, {0, 0}},
                    {{0, 3.5f}, {6.6f, 3.5f}}});
    for (Wall* wall : home.level.Walls()) wall->SetDepth(home.Shown().Plan().IsExteriorWall(*wall) ? .2f : .15f);
    ASSERT_TRUE(TypeAt(home, {0, 1.75f}, {3, 1}, 3.31f));
    ASSERT_TRUE(TypeAt(home, {11, 1.75f}, {3, 1}, 3.32f));
    const WallController& last = Home::Shown(
        std::ranges::max(home.level.Walls().FindAll([](const Wall& each) { return std::abs(each.Vector().y) > .9f; }),
                         {}, [](const Ref<Wall>& each) { return each->Center().x; }));
    const auto* face = last.Front()->IsExternalWallSide() ? last.Back() : last.Front();
    EXPECT_NEAR(face->GetLength(IChangeLengthController::Length), 3.32f, 5e-4f);
}

// The last one makes a step within the outer wall's end, from which that wall alone would be measured.
TEST(WallChanges, WhatWasTypedAtAWallHoldsForItsRoom) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {8.5f, 0}},
                    {{8.5f, 0}, {8.5f, 3.9f}},
                    {{8.5f, 3.9f}, {3.35f, 3.9f}},
                    {{3.35f, 3.9f}, {3.35f, 7.4f}},
                    {{3.35f, 7.4f}, {0, 7.4f}},
                    {{0, 7.4f}, {0, 0}},
                    {{0, 3.9f}, {3.35f, 3.9f}},
                    {{3.35f, 3.9f}, {3.35f, 0}}});
    for (Wall* wall : home.level.Walls()) wall->SetDepth(home.Shown().Plan().IsExteriorWall(*wall) ? .4f : .15f);
    const auto roomAt = [&](Vec2 place) { return home.Shown().Plan().RoomAt(place); };
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TryType(*roomAt({6, 1}), 1, 3.52f, against));
    ASSERT_TRUE(RoomSizes::TryType(*roomAt({1, 1}), 0, 3.08f, against));
    ASSERT_TRUE(TypeAt(home, {1.7f, 7.4f}, {1, 6}, 3.08f));
    ASSERT_TRUE(TypeAt(home, {3.35f, 5.6f}, {1, 6}, 3.26f));
    ASSERT_TRUE(TypeAt(home, {3.35f, 1.9f}, {1, 1}, 3.52f));
    for (const auto& [place, axis, metres] : {std::tuple(Vec2(1, 6), 0, 3.08f),
                                              {{1, 6}, 1, 3.26f},
                                              {{1, 1}, 0, 3.08f},
                                              {{1, 1}, 1, 3.52f},
                                              {{6, 1}, 1, 3.52f}})
        EXPECT_NEAR(PlanSpan::Of(*roomAt(place), home.Shown(), axis)->SettledLength(), metres, 5e-4f)
            << place.x << " " << place.y << " " << axis;
}

// Three in a row, and one below the middle. All have their sizes already.
TEST(WallChanges, CorrectedRoomsLeaveNoStepBehind) {
    for (const auto& order : {std::array{0, 1, 2}, {0, 2, 1}, {1, 0, 2}, {1, 2, 0}, {2, 0, 1}, {2, 1, 0}})
        for (const float corrected : {3.7f, 3.95f}) {
            SCOPED_TRACE(Concat(order[0], order[1], " ", corrected));
            Home home(PlanOfRooms());
            DrawAnew(home, {{{0, 0}, {11.5f, 0}},
                            {{11.5f, 0}, {11.5f, 4}},
                            {{11.5f, 4}, {7.5f, 4}},
                            {{7.5f, 4}, {7.5f, 8}},
                            {{7.5f, 8}, {4.2f, 8}},
                            {{4.2f, 8}, {4.2f, 4}},
                            {{4.2f, 4}, {0, 4}},
                            {{0, 4}, {0, 0}},
                            {{4.2f, 4}, {7.5f, 4}},
                            {{4.2f, 4}, {4.2f, 0}},
                            {{7.5f, 4}, {7.5f, 0}}});
            for (Wall* wall : home.level.Walls()) wall->SetDepth(home.Shown().Plan().IsExteriorWall(*wall) ? .3f : .1f);
            const auto roomAt = [&](int i) { return home.Shown().Plan().RoomAt({2 + 4 * float(i), 2}); };
            Ref<Room> against;
            const std::array widths{4.f, 3.f, 3.8f};
            for (const int i : {0, 1, 2}) {
                EXPECT_TRUE(RoomSizes::TryType(*roomAt(i), 0, widths[size_t(i)], against));
                EXPECT_TRUE(RoomSizes::TryType(*roomAt(i), 1, 3.8f, against));
            }
            for (const Ref<Wall>& wall : home.Shown().Plan().Of(*roomAt(0)).shape.walls)
                if (wall->Center().x < .1f)  // typed at the wall as well
                    EXPECT_TRUE(WallSizes::TrySetLength(wall, 3.8f,
                                                        Home::Shown(wall).Front()->IsPrimaryLength() ==
                                                            !Home::Shown(wall).Front()->IsExternalWallSide()));
            for (const int i : order) EXPECT_TRUE(home.TypeLater(roomAt(i), 1, corrected)) << i;
            for (const int i : order) {
                const RoomShape& shape = home.Shown().Plan().Of(*roomAt(i)).shape;
                EXPECT_EQ(FloorOutline(shape.shape, DepthsOf(shape.walls)).Corners().size(), 4u) << i;
                EXPECT_NEAR(PlanSpan::Of(*roomAt(i), home.Shown(), 1)->SettledLength(), corrected, 5e-4f) << i;
                EXPECT_NEAR(PlanSpan::Of(*roomAt(i), home.Shown(), 0)->SettledLength(), widths[size_t(i)], 5e-4f) << i;
            }
            for (const Wall* wall : home.level.Walls())
                EXPECT_TRUE(wall->Length() > .2f || !home.Shown().Plan().IsExteriorWall(*wall)) << "a step in a front";
        }
}

// The corridor goes on beside the thick front of the house, whose other rooms already have their sizes.
TEST(WallChanges, ACorridorThatIsTypedLastPartsFromTheThickWallInItsLine) {
    for (const float up : {1.f, -1.f}) {
        SCOPED_TRACE(up);
        Home home(PlanOfRooms());
        std::vector<std::pair<Vec2, Vec2>> walls{
            {{-5.46f, 4.22f}, {5.56f, 4.22f}},   {{5.56f, 4.22f}, {4.92f, -1.18f}},
            {{4.92f, -1.18f}, {.14f, -1.18f}},   {{.14f, -1.18f}, {.14f, -4.38f}},
            {{.14f, -4.38f}, {-5.46f, -4.38f}},  {{-5.46f, -4.38f}, {-5.46f, 4.22f}},
            {{-5.46f, .22f}, {2.04f, .22f}},     {{2.04f, 4.22f}, {2.04f, -1.18f}},
            {{-.96f, .22f}, {-.96f, 4.22f}},     {{-5.46f, -1.18f}, {.14f, -1.18f}},
            {{-3.06f, -4.38f}, {-3.06f, -1.18f}}};
        for (auto& [from, to] : walls) from.y *= up, to.y *= up;
        DrawAnew(home, walls);
        for (Wall* wall : home.level.Walls()) wall->SetDepth(home.Shown().Plan().IsExteriorWall(*wall) ? .3f : .1f);
        const std::vector<std::pair<Vec2, Vec2>> rooms{{{-3, 2}, {4.3f, 3.8f}},  {{.5f, 2}, {2.9f, 3.8f}},
                                                       {{-1, -3}, {3, 3}},       {{3.5f, 2}, {3.3f, 5.1f}},
                                                       {{-4.5f, -3}, {2.2f, 3}}, {{-1, -.5f}, {7.3f, 1.2f}}};
        const auto roomAt = [&](Vec2 place) { return home.Shown().Plan().RoomAt({place.x, place.y * up}); };
        Ref<Room> against;
        for (const auto& [place, size] : rooms)
            for (const int axis : {0, 1}) EXPECT_TRUE(RoomSizes::TryType(*roomAt(place), axis, size[axis], against));
        for (const auto& [place, size] : rooms) {
            const Ref<Room> room = roomAt(place);
            for (const int axis : {0, 1})
                EXPECT_NEAR(PlanSpan::Of(*room, home.Shown(), axis)->SettledLength(), size[axis], 5e-4f);
            const RoomShape& shape = home.Shown().Plan().Of(*room).shape;
            EXPECT_EQ(FloorOutline(shape.shape, DepthsOf(shape.walls)).Corners().size(), 4u);
        }
        EXPECT_EQ(FaultsOf(home), "");
    }
}

// At the outer wall along that side of the room.
bool TypeAtWall(const Home& home, const Room& room, int axis, float metres) {
    LevelPlan& plan = home.Shown().Plan();
    for (const Ref<Wall>& wall : std::vector(plan.Of(room).shape.walls))
        for (const auto& face : {wall->Front(), wall->Back()})
            if (const auto span = PlanSpan::Of(*face);
                span && span->room == &room && std::abs(span->along[axis]) > .9f && plan.IsExteriorWall(*wall)) {
                const auto* shown = AbstractController::For<WallSideController>(face.Get());
                return WallSizes::TryTypeLength(wall, metres, shown->IsPrimaryLength());
            }
    return false;
}

// Two sizes of a flat were mistyped, by which it got notches, was narrower as a whole, or its rows of rooms were
// shifted.
TEST(WallChanges, AFlatIsARectangleAgainWhenItsMistypedRoomsAreCorrected) {
    const std::vector<std::pair<Vec2, Vec2>> rooms{
        {{2, 2}, {3.9f, 3.5f}}, {{6, 2}, {4.6f, 3.5f}}, {{2, 5.6f}, {3.6f, 3.7f}}, {{6, 5.6f}, {4.9f, 3.7f}}};
    struct Wrong {
        size_t room;
        int axis;
        float lack;
    };
    for (const auto& [order, first, second, isAtWalls] :
         {std::tuple(std::array{0, 1, 3, 2}, Wrong{3, 1, .45f}, Wrong{1, 0, .6f}, false),
          {{0, 1, 2, 3}, {3, 0, .45f}, {1, 0, .6f}, false},
          {{0, 1, 2, 3}, {3, 0, .45f}, {1, 0, .6f}, true},
          {{1, 0, 2, 3}, {0, 0, .45f}, {3, 1, .6f}, false},
          {{0, 1, 3, 2}, {3, 1, .45f}, {1, 0, -.6f}, false},
          {{3, 2, 0, 1}, {3, 0, -.45f}, {2, 0, -.6f}, false},
          {{2, 3, 1, 0}, {3, 1, -.45f}, {1, 0, -.6f}, true}}) {
        SCOPED_TRACE(Concat(order[0], order[1], order[2], isAtWalls));
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {8.9f, 0}},
                        {{8.9f, 0}, {8.9f, 7.6f}},
                        {{8.9f, 7.6f}, {0, 7.6f}},
                        {{0, 7.6f}, {0, 0}},
                        {{0, 3.7f}, {8.9f, 3.7f}},
                        {{4.1f, 0}, {4.1f, 3.7f}},
                        {{3.8f, 3.7f}, {3.8f, 7.6f}}});
        for (Wall* wall : home.level.Walls()) wall->SetDepth(home.Shown().Plan().IsExteriorWall(*wall) ? .3f : .1f);
        const std::string before = home.Count();
        const auto picture = Make<Blueprint>(20.f, 0.f, 16.f);
        home.level.SetBlueprint(picture);
        std::vector<Ref<Room>> all;
        for (const auto& each : rooms) all.push_back(home.Shown().Plan().RoomAt(each.first));
        Ref<Room> against;
        for (const int each : order)
            for (const int axis : {0, 1}) {
                const auto room = size_t(each);
                const auto isWrong = [&](Wrong wrong) { return wrong.room == room && wrong.axis == axis; };
                const float lack = isWrong(first) ? first.lack : isWrong(second) ? second.lack : 0;
                RoomSizes::TryType(*all[room], axis, rooms[room].second[axis] - lack, against);
            }
        for (const Wrong& each : {second, first})
            for (const int axis : {0, 1}) {
                const float metres = rooms[each.room].second[axis];
                EXPECT_TRUE(isAtWalls ? TypeAtWall(home, *all[each.room], axis, metres)
                                      : home.TypeLater(all[each.room], axis, metres));
            }
        Vec2 low(INFINITY), high(-INFINITY);
        for (const Wall* wall : home.level.Walls())
            low = glm::min(low, glm::min(wall->Start(), wall->End())),
            high = glm::max(high, glm::max(wall->Start(), wall->End()));
        EXPECT_EQ(home.Count(), before) << "a piece of the step is left in the front";
        EXPECT_AT(low, picture->Position().X, picture->Position().Y);  // from which it was traced
        EXPECT_NEAR(high.x - low.x, 8.9f, .001f);
        EXPECT_NEAR(high.y - low.y, 7.6f, .001f);
        for (size_t i = 0; i < 4; i++)
            for (const int axis : {0, 1})
                EXPECT_NEAR(PlanSpan::Of(*all[i], home.Shown(), axis)->SettledLength(), rooms[i].second[axis], 5e-4f);
    }
}

// A corridor between three rooms and two. With walls of 8 inches their lengths in whole centimetres miss each other by
// 3 mm, which a wall takes up.
TEST(WallChanges, CorrectedLengthsThatMissByMillimetresLeaveNoStep) {
    struct Size {
        Vec2 place;
        int axis;
        float metres, wrong;
    };
    const std::vector<Size> sizes{{{1, 1}, 1, 3.45f, 0}, {{7, 1}, 1, 3.45f, 4.35f}, {{1, 3.3f}, 1, 1.2f, 0},
                                  {{1, 5}, 1, 4.1f, 0},  {{1, 1}, 0, 3.2f, 0},      {{4, 1}, 0, 2.6f, 2.06f},
                                  {{7, 1}, 0, 2.8f, 0},  {{1, 5}, 0, 4.1f, 0},      {{6, 5}, 0, 4.7f, 0}};
    for (const auto& order : {std::array{1, 5}, {5, 1}}) {
        SCOPED_TRACE(order[0]);
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {8.4f, 0}},
                        {{8.4f, 0}, {8.4f, 6.6f}},
                        {{8.4f, 6.6f}, {0, 6.6f}},
                        {{0, 6.6f}, {0, 0}},
                        {{0, 2.8f}, {8.4f, 2.8f}},
                        {{0, 3.8f}, {8.4f, 3.8f}},
                        {{3, 0}, {3, 2.8f}},
                        {{5.7f, 0}, {5.7f, 2.8f}},
                        {{3.9f, 3.8f}, {3.9f, 6.6f}}});
        for (Wall* wall : home.level.Walls()) wall->SetDepth(.2032f);
        const std::string before = home.Count();
        std::vector<Ref<Room>> rooms;
        for (const Size& each : sizes) rooms.push_back(home.Shown().Plan().RoomAt(each.place));
        Ref<Room> against;
        for (size_t i = 0; i < sizes.size(); i++) {
            const float typed = sizes[i].wrong > 0 ? sizes[i].wrong : sizes[i].metres;
            ASSERT_TRUE(RoomSizes::TryType(*rooms[i], sizes[i].axis, typed, against));
        }
        EXPECT_NE(home.Count(), before);
        for (const int i : order)
            EXPECT_TRUE(home.TypeLater(rooms[size_t(i)], sizes[size_t(i)].axis, sizes[size_t(i)].metres));
        for (size_t i = 0; i < sizes.size(); i++)
            EXPECT_NEAR(PlanSpan::Of(*rooms[i], home.Shown(), sizes[i].axis)->SettledLength(), sizes[i].metres, 5e-4f);
        EXPECT_EQ(home.Count(), before);
    }
}

// The last of three rooms is to be 60 cm longer than the others. Then a hand changes walls, by which some of what was
// typed holds no more.
TEST(WallChanges, ATypedStepStaysWhateverAHandDoesBesideIt) {
    const std::vector<std::function<bool(Home&)>> hands{[](Home& home) {
                                                            return home.Draw({8, 2}, {12, 2});
                                                        },
                                                        [](Home& home) {
                                                            return WallCorners::Remove(home.At({8, 2}));
                                                        },
                                                        [](Home& home) {
                                                            return std::ranges::all_of(
                                                                std::array{2.f, 6.f, 10.f}, [&](float x) {
                                                                    return home.Move(home.At({x, 4}), {0, .5f}, Center);
                                                                });
                                                        }};
    for (const auto& change : hands) {
        SCOPED_TRACE(&change - hands.data());
        Home home(PlanOfRooms(3));
        Ref<Room> against;
        const auto type = [&](float x, int axis, float metres) {
            return RoomSizes::TryType(*home.Shown().Plan().RoomAt({x, 3}), axis, metres, against);
        };
        ASSERT_TRUE(type(2, 1, 3.8f) && type(6, 1, 3.8f) && type(10, 1, 4.4f));
        const Ref<Wall> step = home.At({8, -.3f});
        ASSERT_TRUE(change(home));
        EXPECT_TRUE(type(2, 0, 3.5f));
        ASSERT_TRUE(home.level.Walls().Contains(step));
        EXPECT_NEAR(step->Length(), .6f, .001f);
    }
}

// Three rooms above a corridor, of which the last one reaches down beside it, and two below.
void DrawFlatWithASlantedWall(Home& home) {
    DrawAnew(home, {{{-5.5f, 4.2f}, {5.5f, 4.2f}},
                    {{5.5f, 4.2f}, {4.9f, -1.2f}},
                    {{4.9f, -1.2f}, {.16f, -1.2f}},
                    {{.16f, -1.2f}, {.16f, -4.26f}},
                    {{.16f, -4.26f}, {-5.5f, -4.26f}},
                    {{-5.5f, -4.26f}, {-5.5f, 4.2f}},
                    {{-5.5f, .2f}, {2, .2f}},
                    {{-5.5f, -1.2f}, {.16f, -1.2f}},
                    {{-1, .2f}, {-1, 4.2f}},
                    {{2, -1.2f}, {2, 4.2f}},
                    {{-3.06f, -1.2f}, {-3.06f, -4.26f}}});
    for (Wall* wall : home.level.Walls()) wall->SetDepth(home.Shown().Plan().IsExteriorWall(*wall) ? .3f : .1f);
}

// A digit is missing or doubled, by which the wall between the rooms went through the house, the slanted one turned and
// a cabinet was pushed along.
TEST(WallChanges, ACorrectedSizeLeavesNothingOfTheWrongOne) {
    struct Size {
        Vec2 place;
        int axis;
        float metres;
    };
    const std::vector<Size> sizes{{{-2, -.5f}, 1, 1.2f}, {{-2, -.5f}, 0, 7.3f}, {{3, 1}, 1, 5.1f}, {{0, 2}, 1, 3.8f},
                                  {{0, 2}, 0, 2.9f},     {{-1, -3}, 0, 3},      {{-1, -3}, 1, 3},  {{-3, 2}, 0, 4.3f}};
    for (const auto& [at, wrong] : {std::pair(size_t(2), .5f), {3, .38f}, {5, 30.f}, {1, .73f}}) {
        SCOPED_TRACE(wrong);
        Home home(PlanOfRooms());
        DrawFlatWithASlantedWall(home);
        std::vector<Ref<Room>> rooms;
        for (const Size& each : sizes) rooms.push_back(home.Shown().Plan().RoomAt(each.place));
        const auto cabinet = Make<Furniture>(.6f, .9f, .6f);
        cabinet->SetPosition({0, 3.7f});
        rooms[3]->Floor()->Furniture().Add(cabinet);
        const int before = home.history.Count();
        Ref<Room> against;
        const auto type = [&](size_t i, float metres) {
            return RoomSizes::TryType(*rooms[i], sizes[i].axis, metres, against);
        };
        for (size_t i = 0; i < sizes.size(); i++) ASSERT_TRUE(type(i, sizes[i].metres));
        const std::string right = home.Text();
        while (home.history.Count() > before) home.history.Undo();

        for (size_t i = 0; i < sizes.size(); i++) type(i, i == at ? wrong : sizes[i].metres);
        rooms[0]->SetRoomName("Hall");
        const std::string mistyped = home.Text();
        EXPECT_TRUE(type(at, sizes[at].metres));
        rooms[0]->SetRoomName("");
        EXPECT_EQ(home.Text(), right);
        home.history.Undo(), home.history.Undo();
        EXPECT_EQ(home.Text(), mistyped);
    }
}

// What was done since then stays, and the walls are those that they would be.
TEST(WallChanges, AMistypedSizeIsCorrectedAlsoOnceTheHomeIsFurnished) {
    struct Size {
        Vec2 place, size;
    };
    const std::vector<Size> sizes{{{3, 1}, {3.3f, 5.1f}}, {{-3, 2}, {4.3f, 3.8f}}, {{-2, -.5f}, {7.3f, 1.2f}}};
    AbstractRoomController::TrySetLength.Set(RoomSizes::TryType);
    const auto finish = Make<MaterialData>(Color::Bytes(9, 9, 9));
    Home home(PlanOfRooms());
    DrawFlatWithASlantedWall(home);
    home.history.Clear();
    const Ref<Wall> wall = home.At({-1, 2.2f});
    std::vector<Ref<Room>> rooms;
    for (const Size& each : sizes) rooms.push_back(home.Shown().Plan().RoomAt(each.place));
    Ref<Room> against;
    Ref<Furniture> table, door;
    const auto type = [&](float length) {
        for (size_t i = 0; i < sizes.size(); i++)
            for (const int axis : {0, 1}) {
                const float metres = i == 0 && axis == 1 ? length : sizes[i].size[axis];
                EXPECT_TRUE(RoomSizes::TryType(*rooms[i], axis, metres, against));
            }
        EXPECT_TRUE(Home::Shown(wall).Front()->SetLength(2.8f, IChangeLengthController::Height));
        EXPECT_TRUE(Home::Shown(wall).SetLength(2.6f, IChangeLengthController::Height));
        EXPECT_TRUE(WallSizes::TrySetDepth(wall, .12f));
        door = home.Hang<Opening>(wall, wall->Center());
        table = Stand(home, rooms[1]->Center());
        rooms[1]->Floor()->SetMaterial(finish);
    };
    const auto walls = [&] {
        std::ostringstream all;
        for (const Wall* each : home.level.Walls())
            for (const float number : {each->Start().x, each->Start().y, each->End().x, each->End().y, each->Depth()})
                all << std::lround(number * 1000) << (number == each->Depth() ? "\n" : " ");
        return all.str();
    };
    type(sizes[0].size.y);
    const std::string right = walls();
    while (home.history.CanUndo()) home.history.Undo();
    type(51);
    const std::string mistyped = home.Text();
    EXPECT_TRUE(RoomSizes::TryType(*rooms[0], 1, sizes[0].size.y, against));
    EXPECT_EQ(walls(), right);
    EXPECT_EQ(home.level.Height(), 2.6f);
    EXPECT_AT(home.PlaceOf(door), wall->Center().x, wall->Center().y);
    EXPECT_EQ(home.Shown().Plan().RoomAt(table->Position()), rooms[1]);
    EXPECT_TRUE(IsFinished(*rooms[1]->Floor(), *finish));
    home.history.Undo();
    EXPECT_EQ(Difference(home.Text(), mistyped), "");
    AbstractRoomController::TrySetLength.Reset();
}

// A chair is put into the next room before anybody sees the mistake.
TEST(WallChanges, WhatAMistypedSizeHasPushedReturnsThoughFurnitureCame) {
    for (const float wrong : {.38f, 3.f}) {
        SCOPED_TRACE(wrong);
        Home home(PlanOfRooms(3));
        home.history.Clear();
        const Ref<Room> left = home.Shown().Plan().RoomAt({2, 2}), middle = home.Shown().Plan().RoomAt({6, 2}),
                        right = home.Shown().Plan().RoomAt({10, 2});
        Ref<Room> against;
        for (const auto& room : {left, right}) ASSERT_TRUE(RoomSizes::TryType(*room, 0, 3.8f, against));
        const auto table = Stand(home, {4.5f, 3});
        const auto door = home.Hang<Opening>(home.At({6, 0}), {5, 0});
        ASSERT_TRUE(RoomSizes::TryType(*middle, 0, wrong, against));
        const auto chair = Stand(home, right->Center());
        const std::string mistyped = home.Text();
        ASSERT_TRUE(RoomSizes::TryType(*middle, 0, 3.8f, against));
        EXPECT_TRUE(middle->Floor()->Furniture().Contains(table));
        EXPECT_TRUE(right->Floor()->Furniture().Contains(chair));
        EXPECT_AT(table->Position(), 4.5f, 3);
        EXPECT_AT(home.PlaceOf(door), 5, 0);
        home.history.Undo();
        EXPECT_EQ(Difference(home.Text(), mistyped), "");
    }
}

TEST(WallChanges, ADoorThatWasHungAfterAMistypedSizeStaysWithinItsWall) {
    Home home(PlanOfRooms());
    DrawFlatWithASlantedWall(home);
    home.history.Clear();
    const Ref<Room> hall = home.Shown().Plan().RoomAt({-2, -.5f});
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TryType(*hall, 0, .73f, against));
    const Ref<Wall> wall = home.At({-2.785f, .2f});
    home.Hang<Opening>(wall, wall->Center());
    ASSERT_TRUE(RoomSizes::TryType(*hall, 0, 7.3f, against));
    EXPECT_EQ(FaultsOf(home), "");
    EXPECT_EQ(home.Items(), 2);
}

// Once the home is furnished, the narrow room is a wish rather than a mistake, and typed after all others.
TEST(WallChanges, ASizeThatIsOnlyTriedOutLeavesTheHomeAsItWas) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {0, 9.65f}},
                    {{0, 9.65f}, {7.8f, 9.65f}},
                    {{7.8f, 9.65f}, {7.8f, 0}},
                    {{7.8f, 0}, {0, 0}},
                    {{0, 3.709f}, {7.8f, 3.709f}},
                    {{4.767f, 3.709f}, {4.767f, 9.65f}},
                    {{0, 6.824f}, {4.767f, 6.824f}},
                    {{4.787f, 0}, {4.787f, 3.709f}}});
    const Ref<Room> room = home.Shown().Plan().RoomAt({2, 2}), upper = home.Shown().Plan().RoomAt({2, 8}),
                    right = home.Shown().Plan().RoomAt({6, 2});
    const auto type = [](const Ref<Room>& of, int axis, float metres) {
        Ref<Room> against;
        ASSERT_TRUE(RoomSizes::TryType(*of, axis, metres, against)) << metres;
    };
    type(room, 0, 4.59f), type(upper, 0, 4.57f), type(upper, 1, 2.63f), type(right, 0, 2.81f), type(right, 1, 3.51f);
    Stand(home, {6, 8});
    const std::string before = home.Text();
    type(room, 0, 2.83f);
    type(room, 0, 4.59f);
    EXPECT_EQ(Difference(home.Text(), before), "");
}

// Typed by mistake, the room reaches out of the house, and gets a window there.
TEST(WallChanges, AWindowInAWallThatAMistypedSizeHasMadeComesBackWithTheRoom) {
    Home home(PlanOfRooms());
    DrawFlatWithASlantedWall(home);
    home.history.Clear();
    const Ref<Room> living = home.Shown().Plan().RoomAt({-3, 2}), kitchen = home.Shown().Plan().RoomAt({0, 2}),
                    bedroom = home.Shown().Plan().RoomAt({3, 1});
    Ref<Room> against;
    for (const auto& [room, size] :
         {std::pair(living, Vec2(4.3f, 3.8f)), {bedroom, {3.3f, 5.1f}}, {kitchen, {2.9f, 8.3f}}})
        for (const int axis : {0, 1}) ASSERT_TRUE(RoomSizes::TryType(*room, axis, size[axis], against));
    const auto made =
        home.level.Walls().FindAll([](const Wall& wall) { return wall.IsTypedStep() && wall.Length() > 2; });
    ASSERT_FALSE(made.empty());
    const auto window = home.Hang<Opening>(made[0], made[0]->Center());
    ASSERT_TRUE(RoomSizes::TryType(*kitchen, 1, 3.8f, against));
    const auto* shown = AbstractController::For<AbstractController>(window.Get());
    const auto* face = shown ? dynamic_cast<const WallSideController*>(shown->Parent()) : nullptr;
    ASSERT_TRUE(face);
    EXPECT_TRUE(home.level.Walls().Contains(&face->ParentWall()->GetWall()));
    EXPECT_LT(glm::distance(home.PlaceOf(window), face->ParentWall()->GetWall().Center()),
              face->ParentWall()->GetWall().Length() / 2);
    EXPECT_EQ(AbstractController::For<AbstractRoomController>(kitchen.Get())->Shape().size(), 4u);
}

struct HomeOfTwoRooms : Home {
    HomeOfTwoRooms() : Home(PlanOfRooms(2)) {}
    const Ref<Room> left = Shown().Plan().RoomAt({2, 2}), right = Shown().Plan().RoomAt({6, 2});

    static bool Type(const Ref<Room>& room, int axis, float metres) {
        Ref<Room> against;
        return RoomSizes::TryType(*room, axis, metres, against);
    }
    // The right one becomes a tenth as long. Beyond it the wall between them is an outer one, which is the answer.
    Ref<Wall> MistypeLength() {
        history.Clear();
        EXPECT_TRUE(Type(left, 1, 3.8f) && Type(right, 1, .38f));
        return At({4, 1.71f});
    }
};

// The walls next to it are full, a further one isn't.
TEST(WallChanges, AWindowFromAMistypedWallComesToWhereThereIsRoom) {
    HomeOfTwoRooms home;
    for (const float y : {0.f, 4.f}) home.Hang<Opening>(home.At({2, y}), {2, y}, true, 3.4f);
    const Ref<Wall> piece = home.MistypeLength();
    const auto window = home.Hang<Opening>(piece, piece->Center(), Home::Shown(piece).Front()->IsInnerSide());
    window->SetCurtain(Make<Furniture>(1.f, 1.f, .1f));
    ASSERT_TRUE(home.Type(home.right, 1, 3.8f));
    EXPECT_AT(home.PlaceOf(window), 0, 1.71f);
    EXPECT_TRUE(window->Curtain());
}

TEST(WallChanges, APictureIsLostWithNoPieceOfAWallThatGoesOn) {
    for (const bool isFront : {true, false}) {
        SCOPED_TRACE(isFront);
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {0, 7}},
                        {{0, 7}, {10, 7}},
                        {{10, 7}, {10, 0}},
                        {{10, 0}, {0, 0}},
                        {{5, 0}, {5, 7}},
                        {{0, 4}, {5, 4}},
                        {{5, 3}, {10, 3}},
                        {{2, 0}, {2, 4}},
                        {{7.5f, 0}, {7.5f, 3}}});
        const auto type = [&](Vec2 room, int axis, float metres) {
            Ref<Room> against;
            return RoomSizes::TryType(*home.Shown().Plan().RoomAt(room), axis, metres, against);
        };
        for (const float x : {6.2f, 8.7f}) ASSERT_TRUE(type({x, 1}, 0, 2.3f));
        ASSERT_TRUE(type({1, 1}, 0, 1.8f));
        const auto picture = home.Hang<Furniture>(home.At({3.5f, 4}), {4, 4}, isFront, .3f);
        ASSERT_TRUE(type({8, 5}, 0, 7.2f));
        EXPECT_AT(home.PlaceOf(picture), 2.35f, 4);
    }
}

// In its own room or the one behind the wall.
TEST(WallChanges, AWindowFromAMistypedWallComesBehindNoCabinet) {
    for (const bool isBehind : {false, true}) {
        SCOPED_TRACE(isBehind);
        HomeOfTwoRooms home;
        for (const float y : {0.f, 4.f}) {
            const Ref<Wall> wall = home.At({2, y});
            home.Hang<Furniture>(wall, {2, y}, Home::Shown(wall).Front()->IsInnerSide() != isBehind, 3.4f);
        }
        const Ref<Wall> piece = home.MistypeLength();
        const auto window = home.Hang<Opening>(piece, piece->Center(), Home::Shown(piece).Front()->IsInnerSide());
        ASSERT_TRUE(home.Type(home.right, 1, 3.8f));
        EXPECT_AT(home.PlaceOf(window), 0, 1.71f);
    }
}

// Its wall comes back into line with others, though nobody knows any more what was typed before.
TEST(WallChanges, AMistypedSizeIsCorrectedOnTheNextDay) {
    Home home(PlanOfRooms());
    DrawFlatWithASlantedWall(home);
    const std::pair<Vec2, Vec2> sizes[] = {
        {{3, 1}, {3.3f, 5.1f}}, {{0, 2}, {2.9f, 3.8f}}, {{-1, -3}, {3, 3}}, {{-3, 2}, {4.3f, 3.8f}}};
    const Ref<Room> hall = home.Shown().Plan().RoomAt({-2, -.5f});
    const auto type = [](const Ref<Room>& room, Vec2 size) {
        Ref<Room> against;
        for (const int axis : {0, 1}) EXPECT_TRUE(RoomSizes::TryType(*room, axis, size[axis], against)) << size[axis];
    };
    type(hall, {7.3f, 1.2f});
    for (const auto& [place, size] : sizes) type(home.Shown().Plan().RoomAt(place), size);
    type(hall, {.7f, 1.2f});
    home.history.Clear();
    type(hall, {7.3f, 1.2f});
    EXPECT_EQ(FaultsOf(home), "");
}

TEST(WallChanges, ALengthThatIsNoLongerTheRoomsStaysWhenThatIsTyped) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {0, 4}}, {{0, 4}, {4, 4}}, {{4, 4}, {3.4f, 0}}, {{3.4f, 0}, {0, 0}}});
    const Ref<Wall> top = home.At({2, 4});
    const auto* face = Home::Shown(top).Front()->IsInnerSide() ? Home::Shown(top).Front() : Home::Shown(top).Back();
    ASSERT_TRUE(
        WallSizes::TryTypeLength(top, 3, face->IsPrimaryLength()));  // the room is 3.195 now: the lower wall is longer
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TryType(*home.Shown().Plan().RoomAt({1, 2}), 0, 3.8f, against));
    EXPECT_NEAR(face->GetLength(IChangeLengthController::Length), 3, .001f);
}

// Beside a slanted wall the length isn't the room's afterwards.
TEST(WallChanges, AThicknessAndALengthThatWereTypedTogetherCanBeCorrected) {
    for (const float corner : {4.f, 3.4f}) {
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {0, 4}}, {{0, 4}, {4, 4}}, {{4, 4}, {corner, 0}}, {{corner, 0}, {0, 0}}});
        const Ref<Wall> top = home.At({2, 4});
        {
            const EditStep step;
            ASSERT_TRUE(WallSizes::TrySetDepth(top, .3f));
            ASSERT_TRUE(WallSizes::TryTypeLength(top, 3, Home::Shown(top).Front()->IsPrimaryLength()));
        }
        EXPECT_TRUE(home.history.Steps().back()->Origin()) << corner;
    }
}

// It stood a little in a wall, and so was outside the room meanwhile.
TEST(WallChanges, WhatAMistypedSizeHasPutOutsideComesBackOnce) {
    Home home(PlanOfRooms());
    DrawFourRooms(home);
    const auto item = Stand(home, {5.8f, 1}), other = Stand(home, {2, 1.5f});
    const Ref<Room> room = home.Shown().Plan().RoomAt({2, 1.5f});
    Ref<Room> against;
    for (const float length : {2.8f, 1.f}) ASSERT_TRUE(RoomSizes::TryType(*room, 1, length, against));
    ASSERT_TRUE(home.level.Floor()->Furniture().Contains(item));
    other->SetPosition(other->Position() + Point(.01f, 0));
    const LogCapture log;
    ASSERT_TRUE(RoomSizes::TryType(*room, 1, 2.8f, against));
    EXPECT_FALSE(log.Contains("Two controllers"));
    EXPECT_TRUE(room->Floor()->Furniture().Contains(item));
    const auto* shown = AbstractController::For<DraggableFurnitureController>(item.Get());
    EXPECT_TRUE(shown && shown->ParentPlain()) << "and is seen there";
}

TEST(WallChanges, AWindowThatWasPaintedSinceAMistypedSizeKeepsItsStreet) {
    HomeOfTwoRooms home;
    const Ref<Wall> wall = home.At({6, 0});
    const auto window = home.Hang<Opening>(wall, {7, 0});
    wall->Front()->SetView(Make<MaterialData>(Color(0, 1, 0)));
    home.history.Clear();
    for (const float metres : {3.8f, 1.4f}) ASSERT_TRUE(home.Type(home.right, 0, metres));
    window->SetMaterial(Make<MaterialData>());
    ASSERT_TRUE(home.Type(home.right, 0, 3.8f));
    EXPECT_TRUE(wall->Front()->View());
}

// It has a typed distance to the other one, which goes along with its corner.
TEST(WallChanges, ADoorThatWasAddedSinceAMistypedSizeKeepsItsWidth) {
    for (const int side : {-1, 1}) {
        Home home(PlanOfRooms());
        const Ref<Wall> wall = home.At({2, 0});
        WallSideController& face = *Home::Shown(wall).Front();
        const auto type = [&](float width) {
            Ref<Room> against;
            return RoomSizes::TryType(*home.level.Rooms()[0], 0, width, against);
        };
        const auto hang = [&](int at) {
            const auto door = home.Hang<Opening>(wall, wall->Center());
            door->SetPosition({at > 0 ? face.Extent().right - .5f : face.Extent().left + .5f, 1});
            return door;
        };
        ASSERT_TRUE(type(3.7f));
        hang(side);
        ASSERT_TRUE(type(5.7f));
        const auto door = hang(-side);
        face.Fragments().SetLock(*door, side, true);
        ASSERT_TRUE(type(3.7f));
        EXPECT_NEAR(door->Width() * std::abs(door->Scale().x), .8f, .001f) << side;
    }
}

TEST(WallChanges, AWindowFromAMistypedWallComesIntoNoOther) {
    Home home(PlanOfRooms());
    DrawFlatWithASlantedWall(home);
    const auto first = home.Hang<Opening>(home.At({.16f, -2.73f}), {.16f, -3.1f});
    home.history.Clear();
    const Ref<Room> room = home.Shown().Plan().RoomAt({-1, -3});
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TryType(*room, 0, 30, against));
    Ref<Wall> made;
    for (Wall* wall : home.level.Walls())
        if (wall->Center().x > 10 && std::abs(wall->Center().y + 1.2f) < .1f) made = wall;
    ASSERT_TRUE(made);
    const auto next = home.Hang<Opening>(made, made->Center() + Vec2(5, 0), false, 1.7f);
    ASSERT_TRUE(RoomSizes::TryType(*room, 0, 3, against));
    EXPECT_GT(glm::distance(home.PlaceOf(first), home.PlaceOf(next)), 1.2f);
}

// Each wall to which it comes gives it another image in the other face.
TEST(WallChanges, ADoorIsThereOnceHoweverOftenASizeIsCorrected) {
    for (const bool isFront : {true, false}) {
        SCOPED_TRACE(isFront);
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {0, 9}},
                        {{0, 9}, {11, 9}},
                        {{11, 9}, {11, 0}},
                        {{11, 0}, {0, 0}},
                        {{5, 0}, {5, 9}},
                        {{0, 5}, {5, 5}},
                        {{5, 4}, {11, 4}}});
        const Ref<Room> below = home.Shown().Plan().RoomAt({8, 2}), above = home.Shown().Plan().RoomAt({8, 7});
        Ref<Room> against;
        ASSERT_TRUE(RoomSizes::TryType(*below, 0, 58, against));
        ASSERT_TRUE(RoomSizes::TryType(*above, 0, 5.8f, against));
        const Ref<Wall> between = home.At({31.1f, 4});
        home.Hang<Opening>(between, between->Center(), isFront);
        for (const float metres : {5.8f, .5f, 5.8f}) {
            ASSERT_TRUE(RoomSizes::TryType(*below, 0, metres, against));
            EXPECT_EQ(home.Items(), 2) << metres;
        }
    }
    // The mistake brings it around a corner, where it is painted.
    Home home(PlanOfRooms());
    DrawFlatWithASlantedWall(home);
    home.Hang<Opening>(home.At({1.08f, -1.2f}), {1.08f, -1.2f});
    home.history.Clear();
    const Ref<Room> room = home.Shown().Plan().RoomAt({-1, -3});
    Ref<Room> against;
    const auto doors = [&] {
        std::vector<Ref<Opening>> all;
        for (const Wall* wall : home.level.Walls())
            for (Opening* door : wall->Front()->Openings()) all.emplace_back(door);
        return all;
    };
    ASSERT_TRUE(RoomSizes::TryType(*room, 0, 33, against));
    doors().front()->SetMaterial(Make<MaterialData>(Color::Bytes(9, 0, 0)));
    ASSERT_TRUE(RoomSizes::TryType(*room, 0, 3, against));
    ASSERT_EQ(doors().size(), 1u);
    EXPECT_TRUE(doors().front()->Material());
    EXPECT_AT(home.PlaceOf(doors().front()), 1.08f, -1.2f);
}

// Where that was hung, there was no other one as long as the size was wrong.
TEST(WallChanges, ADoorThatReturnsIsInNoOther) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {0, 8}},
                    {{0, 8}, {8, 8}},
                    {{8, 8}, {8, 0}},
                    {{8, 0}, {0, 0}},
                    {{4, 0}, {4, 8}},
                    {{0, 3}, {8, 3}},
                    {{0, 6}, {4, 6}}});
    const auto first = home.Hang<Opening>(home.At({2, 3}), {3, 3}, true, .7f);
    home.history.Clear();
    const auto type = [&](Vec2 room, float metres) {
        Ref<Room> against;
        return RoomSizes::TryType(*home.Shown().Plan().RoomAt(room), 0, metres, against);
    };
    ASSERT_TRUE(type({6, 5}, 3.8f));
    ASSERT_TRUE(type({6, 1}, .8f));
    ASSERT_TRUE(type({5, 1}, 3.8f));
    const auto next = home.Hang<Opening>(home.At({5.5f, 3}), {6, 3}, true, .7f);
    ASSERT_TRUE(type({3.5f, 4}, 3.8f));
    ASSERT_TRUE(type({7.5f, 1}, 3.8f));
    EXPECT_AT(home.PlaceOf(first), 3, 3);
    EXPECT_EQ(home.Items(), 4);
    EXPECT_GT(glm::distance(home.PlaceOf(next), home.PlaceOf(first)), .69f);
}

// A piece of the wall between two rooms is an outer one until the size is corrected.
TEST(WallChanges, WhatWasHungBesideADoorThatAMistypedSizeHasPushedStaysInItsRoom) {
    for (const bool hasWindow : {false, true}) {
        SCOPED_TRACE(hasWindow);
        HomeOfTwoRooms home;
        const auto door = home.Hang<Opening>(home.At({4, 2}), {4, 1});
        const Ref<Wall> piece = home.MistypeLength();
        const bool isLeftInFront = Home::Shown(piece).Front()->IsInnerSide();
        const auto picture = home.Hang<Furniture>(piece, {4, 2.6f}, isLeftInFront, .3f);
        if (hasWindow) home.Hang<Opening>(piece, {4, 2.2f}, true, .4f);
        door->SetOpenOutside(!door->OpenOutside());
        const std::string mistyped = home.Text();
        ASSERT_TRUE(home.Type(home.right, 1, 3.8f));
        EXPECT_AT(home.PlaceOf(picture), 4, 2.6f);
        EXPECT_AT(home.PlaceOf(door), 4, 1);
        const auto* shown = AbstractController::For<AbstractController>(picture.Get());
        EXPECT_EQ(&static_cast<WallSideController*>(shown->Parent())->ParentRoom()->GetRoom(), home.left.Get());
        for (const Wall* wall : home.level.Walls())
            EXPECT_EQ(wall->Front()->Openings().Count(), wall->Back()->Openings().Count());
        EXPECT_EQ(home.Items(), hasWindow ? 5 : 3);
        EXPECT_EQ(FaultsOf(home), "");
        home.history.Undo();
        EXPECT_EQ(Difference(home.Text(), mistyped), "");
    }
}

// Another colour puts another object in the place of each.
TEST(WallChanges, WhatAMistypedSizeHasPushedGoesBack) {
    enum Since {
        Nothing,
        Flipped,
        Painted,
        Recoloured,
        RecolouredAndFlipped,
        RecolouredTwice,
        WallPainted,
        TypedAtAWall
    };
    for (const Since since :
         {Nothing, Flipped, Painted, Recoloured, RecolouredAndFlipped, RecolouredTwice, WallPainted, TypedAtAWall}) {
        SCOPED_TRACE(since);
        HomeOfTwoRooms home;
        auto door = home.Hang<Opening>(home.At({4, 2}), {4, 3.2f}), lower = home.Hang<Opening>(home.At({6, 0}), {7, 0});
        auto picture =
            home.Hang<Furniture>(home.At({6, 4}), {7, 4}, Home::Shown(home.At({6, 4})).Front()->IsInnerSide());
        auto table = Stand(home, {7, 2});
        home.history.Clear();
        for (const float metres : {3.8f, 1.4f}) ASSERT_TRUE(home.Type(home.right, 0, metres));
        ASSERT_GT(glm::distance(home.PlaceOf(lower), Vec2(7, 0)), .5f);
        ASSERT_GT(glm::distance(home.PlaceOf(picture), Vec2(7, 4)), .5f);
        ASSERT_GT(glm::distance(Vec2(table->Position()), Vec2(7, 2)), .5f);
        const auto recolour = [&](auto& item) {
            const EditStep step;
            const auto other = Clone(*item);
            ASSERT_TRUE(LevelFurniture::Replace(item, other, home.level));
            item = other;
        };
        for (int i = since == RecolouredTwice ? 2 : since == Recoloured || since == RecolouredAndFlipped; i > 0; i--)
            recolour(door), recolour(lower), recolour(picture), recolour(table);
        if (since == Flipped || since == RecolouredAndFlipped) lower->SetOpenOutside(!lower->OpenOutside());
        const auto finish = Make<MaterialData>(Color::Bytes(9, 9, 9));
        const Ref<WallSide> wall = AbstractController::For<AbstractRoomController>(home.right.Get())->WallSides()[0];
        if (since == WallPainted) wall->SetMaterial(finish);
        if (since == Painted) lower->SetMaterial(Make<MaterialData>());
        const std::string mistyped = home.Text();
        if (since == TypedAtAWall) {
            for (Wall* wall : home.level.Walls())
                if (wall->Front()->Openings().Contains(lower.Get()))
                    ASSERT_TRUE(WallSizes::TryTypeLength(wall, 3.8f, Home::Shown(wall).Front()->IsPrimaryLength()));
        } else ASSERT_TRUE(home.Type(home.right, 0, 3.8f));
        EXPECT_AT(home.PlaceOf(door), 4, 3.2f);
        EXPECT_AT(home.PlaceOf(lower), 7, 0);
        EXPECT_AT(home.PlaceOf(picture), 7, 4);
        EXPECT_AT(table->Position(), 7, 2);
        EXPECT_EQ(IsFinished(*wall, *finish), since == WallPainted);
        EXPECT_EQ(home.Items(), 5);
        EXPECT_EQ(FaultsOf(home), "");
        home.history.Undo();
        EXPECT_EQ(Difference(home.Text(), mistyped), "");
    }
}

// The middle one of three gets longer, and one of the others slides as a whole.
TEST(WallChanges, ARoomThatSlidesTakesItsFurnitureAlong) {
    Home home(PlanOfRooms(3));
    Ref<Room> against;
    for (Room* room : home.level.Rooms()) ASSERT_TRUE(RoomSizes::TryType(*room, 0, 3.8f, against));
    struct Item {
        Ref<Furniture> item;
        Ref<Room> room;
        Vec2 place{0};
    };
    std::vector<Item> items;
    for (const float x : {2.f, 10.f}) {
        const Ref<Room> room = home.Shown().Plan().RoomAt({x, 2});
        const auto add = [&](auto& to, Vec3 size, Vec2 place) {
            const auto item = Make<Furniture>(size.x, size.y, size.z);
            item->SetPosition(place);
            to.Furniture().Add(item);
            items.push_back({item, room});
        };
        add(*room->Floor(), {1.6f, .7f, .8f}, {x, 2});
        for (const float side : {-1.f, 1.f}) {
            add(*room->Floor(), {.4f, 1.8f, .4f}, {x + side * 1.7f, 1.5f});
            home.Hang<Furniture>(home.At({x + side * 2, 2}), {x + side * 2, 2}, side < 0);
        }
        add(*room->Ceiling(), {.2f, .3f, .2f}, {-x - .8f, 1});
    }
    const auto placeOf = [](const Item& each) {
        const bool isAbove = each.room->Ceiling()->Furniture().Contains(each.item);
        const Point place = each.item->Position();
        return Vec2(isAbove ? -place.X : place.X, place.Y) - each.room->Center();
    };
    for (Item& each : items) each.place = placeOf(each);
    const auto width = [&] { return items.back().room->Center().x - items[0].room->Center().x; };
    const float before = width();
    ASSERT_TRUE(RoomSizes::TryType(*home.Shown().Plan().RoomAt({6, 2}), 0, 4.5f, against));
    EXPECT_NEAR(width(), before + .7f, .001f);
    for (const Item& each : items) EXPECT_AT(placeOf(each), each.place.x, each.place.y);
}

// A room that becomes wider doesn't slide, but the smaller ones behind it do, and the pieces of the wall with them.
TEST(WallChanges, WhatHangsInARoomStaysWhenThoseBehindTheWallSlide) {
    Home home(PlanOfRooms(2));
    ASSERT_TRUE(home.Draw({0, 0}, {0, -3}) && home.Draw({0, -3}, {8, -3}) && home.Draw({8, -3}, {8, 0}));
    for (const float x : {.6f, 1.4f, 2.2f, 3.f}) ASSERT_TRUE(home.Draw({x, 0}, {x, -3}));
    const auto type = [&](float x, float y, float width) {
        Ref<Room> against;
        return RoomSizes::TryType(*home.Shown().Plan().RoomAt({x, y}), 0, width, against);
    };
    const Ref<Room> room = home.Shown().Plan().RoomAt({2, 2});
    for (const float x : {2.f, 6.f}) ASSERT_TRUE(type(x, 2, 3.8f));
    for (const float x : {1.f, 1.8f, 2.6f}) ASSERT_TRUE(type(x, -1, .6f));
    ASSERT_TRUE(type(6, -1, 4.8f));
    std::vector<Ref<Furniture>> items;
    for (const float x : {1.f, 1.8f, 2.6f}) {
        const Ref<Wall> wall = home.At({x, 0});
        const bool isFront = Home::Shown(wall).Front()->ParentRoom()->Domain() == room;
        items.push_back(home.Hang<Furniture>(wall, {x, 0}, isFront, .3f));
    }
    const std::string before = home.Text();
    ASSERT_TRUE(type(6, 2, 4.3f));
    EXPECT_NEAR(room->Center().x, 2, .001f);
    for (size_t i = 0; i < items.size(); i++) EXPECT_AT(home.PlaceOf(items[i]), 1 + .8f * float(i), 0);
    ASSERT_TRUE(type(6, 2, 3.8f));
    EXPECT_EQ(Difference(home.Text(), before), "");
}

// These keep their places, and so do most pieces of the wall.
TEST(WallChanges, WhatHangsInARoomSlidesWithItPastTheRoomsBehindTheWall) {
    Home home(PlanOfRooms(3));
    ASSERT_TRUE(home.Draw({0, 0}, {0, -3}) && home.Draw({0, -3}, {12, -3}) && home.Draw({12, -3}, {12, 0}));
    for (const float x : {.6f, 1.4f, 2.2f, 3.f, 9.f, 9.8f, 10.6f, 11.4f}) ASSERT_TRUE(home.Draw({x, 0}, {x, -3}));
    const auto type = [&](float x, float y, float width) {
        Ref<Room> against;
        return RoomSizes::TryType(*home.Shown().Plan().RoomAt({x, y}), 0, width, against);
    };
    for (const float x : {2.f, 6.f, 10.f}) ASSERT_TRUE(type(x, 2, 3.8f));
    for (const float x : {1.f, 1.8f, 2.6f, 9.4f, 10.2f, 11.f}) ASSERT_TRUE(type(x, -1, .6f));
    ASSERT_TRUE(type(6, -1, 5.8f));
    const Ref<Room> room = home.Shown().Plan().RoomAt({2, 2});
    const Ref<Wall> wall = home.At({1.8f, 0});
    const bool isFront = Home::Shown(wall).Front()->ParentRoom()->Domain() == room;
    const auto picture = home.Hang<Furniture>(wall, {1.8f, 0}, isFront, .3f);
    const std::string before = home.Text();
    ASSERT_TRUE(type(6, 2, 4.3f));
    EXPECT_NEAR(room->Center().x, 1.5f, .001f);
    EXPECT_AT(wall->Center(), 1.8f, 0);
    EXPECT_AT(home.PlaceOf(picture), 1.3f, 0);
    EXPECT_EQ(Home::ItemsOn(*home.At({1, 0})), 1) << "the piece at which it now hangs";
    ASSERT_TRUE(type(6, 2, 3.8f));
    EXPECT_EQ(Difference(home.Text(), before), "");
}

// The rooms behind the wall keep their typed lengths, so that it gets a step and the room now reaches past its end.
TEST(WallChanges, WhatSlidesPastTheEndOfItsWallHangsOnTheNextOne) {
    Home home(PlanOfRooms(3, 2));
    const auto type = [&](float x, float y, float width) {
        Ref<Room> against;
        return RoomSizes::TryType(*home.Shown().Plan().RoomAt({x, y}), 0, width, against);
    };
    for (const float x : {2.f, 6.f, 10.f}) ASSERT_TRUE(type(x, 2, 3.8f) && type(x, 6, 3.8f));
    std::vector<Ref<Furniture>> pictures;
    for (const float x : {2.f, 10.f})
        for (const float side : {-1.5f, 0.f, 1.5f}) {
            const Ref<Wall> wall = home.At({x, 4});
            const bool isFront =
                Home::Shown(wall).Front()->ParentRoom()->Domain() == home.Shown().Plan().RoomAt({x, 6});
            pictures.push_back(home.Hang<Furniture>(wall, {x + side, 4}, isFront, .3f));
        }
    const std::string before = home.Text();
    ASSERT_TRUE(type(6, 6, 5));
    for (const auto& picture : pictures) {
        const auto* shown = AbstractController::For<AbstractController>(picture.Get());
        const auto* face = shown ? dynamic_cast<WallSideController*>(shown->Parent()) : nullptr;
        ASSERT_TRUE(face);
        EXPECT_LT(std::abs(picture->Position().X), face->ParentWall()->GetWall().Length() / 2)
            << "at " << home.PlaceOf(picture).x;
    }
    ASSERT_TRUE(type(6, 6, 3.8f));
    EXPECT_EQ(Difference(home.Text(), before), "");
}

TEST(WallChanges, ARoomThatSlidesTakesTheWallsWithinItAlong) {
    struct Case {
        const char* what;
        float height;
        std::vector<std::pair<Vec2, Vec2>> lines;  // from the middle of the room
    };
    const Vec2 a(-.5f, -.5f), b(.5f, -.5f), c(.5f, .5f), d(-.5f, .5f);
    for (const auto& [what, height, lines] :
         {Case{"low", 1.2f, {{{-1, -1}, {-1, .5f}}}}, Case{"low, from a wall", 1.2f, {{{-2, 1}, {-.5f, 1}}}},
          Case{"free, near a wall", 3, {{{-1.5f, -1}, {-1.5f, .5f}}}},
          Case{"dead ends", 3, {{{-2, 1}, {-.5f, 1}}, {{2, 0}, {1.5f, 0}}}},
          Case{"from a wall that runs that way", 3, {{{0, 2}, {0, 1}}}},
          Case{"with a stub in line", 3, {{{-1, 1}, {-1, .4f}}, {{-2, 1}, {-1, 1}}, {{-1, 1}, {-.4f, 1}}}},
          Case{"shaft", 3, {{a, b}, {b, c}, {c, d}, {d, a}}}}) {
        SCOPED_TRACE(what);
        Home home(PlanOfRooms(3));
        struct Inner {
            Ref<Room> room;
            Ref<Wall> wall;
            Ref<Furniture> picture;
            Vec2 from, to;
        };
        std::vector<Inner> walls;
        std::vector<std::pair<Ref<Room>, Ref<Furniture>>> stools;
        const Ref<Room> left = home.Shown().Plan().RoomAt({2, 2}), middle = home.Shown().Plan().RoomAt({6, 2}),
                        right = home.Shown().Plan().RoomAt({10, 2});
        Ref<Room> against;
        for (const auto& room : {left, middle, right}) ASSERT_TRUE(RoomSizes::TryType(*room, 0, 3.8f, against));
        for (const auto& room : {left, right}) {
            const Vec2 center = room->Center();
            for (const auto& [from, to] : lines) {
                if (height == 3) ASSERT_TRUE(home.Draw(center + from, center + to));
                else
                    home.level.Walls().Add(
                        ProjectHelper::CreateWall(center + from, center + to, height, .1f, nullptr, true, true));
                const auto wall = home.At(center + (from + to) / 2.f);
                walls.push_back({room, wall, home.Hang<Furniture>(wall, wall->Center(), true, .3f), from, to});
            }
            stools.emplace_back(room, Stand(home, center + lines[0].second + Vec2(.6f, 0)));
        }
        const auto expectAlong = [&] {
            for (const auto& [room, wall, picture, from, to] : walls) {
                const Vec2 start = wall->Start() - room->Center(), end = wall->End() - room->Center();
                EXPECT_AT(start, from.x, from.y);
                EXPECT_AT(end, to.x, to.y);
                EXPECT_AT(home.PlaceOf(picture), wall->Center().x, wall->Center().y);
            }
            for (const auto& [room, stool] : stools) {
                const Vec2 place = Vec2(stool->Position()) - room->Center();
                EXPECT_AT(place, lines[0].second.x + .6f, lines[0].second.y);
            }
            EXPECT_EQ(FaultsOf(home), "");
        };
        const std::string before = home.Text();
        const float width = right->Center().x - left->Center().x;
        ASSERT_TRUE(RoomSizes::TryType(*middle, 0, 4.5f, against));
        EXPECT_NEAR(right->Center().x - left->Center().x, width + .7f, .001f);
        expectAlong();
        home.history.Undo();
        EXPECT_EQ(Difference(home.Text(), before), "");
        ASSERT_TRUE(RoomSizes::TryType(*middle, 0, 4.5f, against));
        ASSERT_TRUE(RoomSizes::TryType(*middle, 0, 3.8f, against));
        EXPECT_EQ(Difference(home.Text(), before), "");
    }
}

// With the walls that meet it. What is in the way slides, too, where both rooms do.
TEST(WallChanges, AWallThatCannotSlideWithItsRoomStaysBehind) {
    for (const bool areTyped : {false, true}) {
        SCOPED_TRACE(areTyped);
        Home home(PlanOfRooms(3));
        ASSERT_TRUE(home.Draw({0, 4}, {0, 8}) && home.Draw({0, 8}, {12, 8}) && home.Draw({12, 8}, {12, 4}));
        if (areTyped) ASSERT_TRUE(home.Draw({4, 4}, {4, 8}) && home.Draw({8, 4}, {8, 8}));
        Ref<Room> against;
        for (Room* room : home.level.Rooms())
            if (room->Center().y < 4) ASSERT_TRUE(RoomSizes::TryType(*room, 0, 3.8f, against));
        std::vector<Ref<Wall>> walls;
        const auto draw = [&](Vec2 from, Vec2 to) {
            ASSERT_TRUE(home.Draw(from, to));
            walls.push_back(home.At((from + to) / 2.f));
        };
        for (const bool isRight : {false, true}) {
            const auto at = [&](float x, float y) { return Vec2(isRight ? 12 - x : x, y); };
            draw(at(1.6f, 4), at(1.6f, 3)), draw(at(2.4f, 4), at(2.4f, 3)), draw(at(2.4f, 3), at(2.8f, 3));
            for (const float x : {2.f, 1.2f}) draw(at(x, 4), at(x, areTyped ? 5 : 8));
        }
        const auto places = [&] {
            std::vector<float> all;
            for (const auto& wall : walls) all.push_back(wall->Center().x);
            return all;
        };
        const std::vector<float> before = places();
        const auto middle = home.Shown().Plan().RoomAt({6, 2});
        const float from = middle->Center().x;
        ASSERT_TRUE(RoomSizes::TryType(*middle, 0, 4.5f, against));
        const float shift = areTyped ? 2 * (middle->Center().x - from) : 0;
        const std::vector<float> after = places();
        for (size_t i = 0; i < after.size(); i++)
            EXPECT_NEAR(after[i] - before[i], (shift > 0) == (i >= 5) ? shift : 0, .001f) << i;
        EXPECT_EQ(FaultsOf(home), "");
    }
}

TEST(WallChanges, ARoomOfATurnedHouseTakesTheWallsWithinItAlong) {
    Home home(PlanOfRooms());
    home.level.Walls().Clear(), home.level.Rooms().Clear();
    const Vec2 along(std::cos(.5f), std::sin(.5f)), across(-along.y, along.x);
    const auto at = [&](float x, float y) { return along * x + across * y; };
    ASSERT_TRUE(home.Draw(at(0, 0), at(12, 0)) && home.Draw(at(0, 4), at(12, 4)));
    for (const float x : {0.f, 4.f, 8.f, 12.f}) ASSERT_TRUE(home.Draw(at(x, 0), at(x, 4)));
    std::vector<std::pair<Ref<Wall>, Ref<Room>>> walls;
    std::vector<float> places;
    const auto type = [&](float x, float metres) { return WallSizes::TryTypeLength(home.At(at(x, 0)), metres, true); };
    ASSERT_TRUE(type(2, 3.8f) && type(6, 3.8f) && type(10, 3.8f));
    const auto place = [&](const auto& each) { return glm::dot(each.first->Center() - each.second->Center(), along); };
    for (const float x : {2.f, 10.f})
        for (const bool isLow : {false, true}) {
            const auto room = home.Shown().Plan().RoomAt(at(x, 2));
            const Vec2 from = at(x + .5f, isLow ? 2 : 4), to = at(x + .5f, isLow ? 1 : 3);
            if (!isLow) ASSERT_TRUE(home.Draw(from, to));
            else home.level.Walls().Add(ProjectHelper::CreateWall(from, to, 1.2f, .1f, nullptr, true, true));
            walls.emplace_back(home.At((from + to) / 2.f), room);
            places.push_back(place(walls.back()));
        }
    ASSERT_TRUE(type(6, 4.5f));
    for (size_t i = 0; i < walls.size(); i++) EXPECT_NEAR(place(walls[i]), places[i], .001f);
    EXPECT_EQ(FaultsOf(home), "");
}

// Both stand on one sheet, and are applied as one step.
TEST(WallChanges, AWidthAndALengthThatWereMistakenForEachOtherAreCorrectedAtOnce) {
    struct Size {
        Vec2 place, size;
    };
    const std::vector<Size> sizes{{{0, 2}, {2.9f, 3.8f}}, {{-2, -.5f}, {7.3f, 1.2f}}, {{-3, 2}, {4.3f, 3.8f}}};
    Home home(PlanOfRooms());
    DrawFlatWithASlantedWall(home);
    home.history.Clear();
    std::vector<Ref<Room>> rooms;
    for (const Size& each : sizes) rooms.push_back(home.Shown().Plan().RoomAt(each.place));
    const auto type = [&](size_t i, Vec2 size) {
        return PlanEdit::Try([&] {
            Ref<Room> against;
            return RoomSizes::TryType(*rooms[i], 0, size.x, against) &&
                   RoomSizes::TryType(*rooms[i], 1, size.y, against);
        });
    };
    for (size_t i = 0; i < sizes.size(); i++) ASSERT_TRUE(type(i, sizes[i].size));
    const std::string right = home.Text();
    while (home.history.CanUndo()) home.history.Undo();

    for (size_t i = 0; i < sizes.size(); i++)
        ASSERT_TRUE(type(i, i == 0 ? Vec2(sizes[i].size.y, sizes[i].size.x) : sizes[i].size));
    const std::string mistyped = home.Text();
    EXPECT_TRUE(type(0, sizes[0].size));
    EXPECT_EQ(Difference(home.Text(), right), "");
    home.history.Undo();
    EXPECT_EQ(Difference(home.Text(), mistyped), "");
}

void DrawTwoRoomsWithASlantedFront(Home& home) {
    DrawAnew(home, {{{0, 0}, {8, 0}},
                    {{8, 0}, {7.4f, 5.4f}},
                    {{7.4f, 5.4f}, {0, 5.4f}},
                    {{0, 5.4f}, {0, 0}},
                    {{4, 0}, {4, 5.4f}}});
}

// On the first sheet a height was typed, too, and a width was refused.
TEST(WallChanges, WhatElseWasOnTheSheetOfAMistypedSizeStays) {
    Home home(PlanOfRooms());
    DrawTwoRoomsWithASlantedFront(home);
    const Ref<Room> left = home.Shown().Plan().RoomAt({2, 2}), right = home.Shown().Plan().RoomAt({6, 2});
    const Ref<Furniture> atFront = Stand(home, {6, .4f}), atBack = Stand(home, {6, 5});
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TryType(*left, 0, 3.8f, against) && RoomSizes::TryType(*left, 1, 5.2f, against));
    const auto type = [&](float length, float width) {
        EditStep step;
        EXPECT_TRUE(RoomSizes::TryType(*right, 1, length, against));
        EXPECT_EQ(RoomSizes::TryType(*right, 0, width, against), width > 1);
        EXPECT_TRUE(RoomSizes::TryType(*right, 2, 2.5f, against));
    };
    type(2.5f, .2f);
    EXPECT_GT(glm::distance(Vec2(atFront->Position()), {6, .4f}) + glm::distance(Vec2(atBack->Position()), {6, 5}), 1);
    type(5.2f, 3.3f);
    EXPECT_AT(atFront->Position(), 6, .4f);
    EXPECT_AT(atBack->Position(), 6, 5);
    EXPECT_EQ(home.level.Height(), 2.5f);
}

// So narrow that it had three corners: those that it had before count.
TEST(WallChanges, ARoomThatWasTypedTooNarrowForItsSlantedWallIsWholeAgain) {
    Home home(PlanOfRooms());
    DrawTwoRoomsWithASlantedFront(home);
    const Ref<Room> left = home.Shown().Plan().RoomAt({2, 2}), right = home.Shown().Plan().RoomAt({6, 2});
    const auto corners = [&] { return AbstractController::For<AbstractRoomController>(right.Get())->Shape().size(); };
    Ref<Room> against;
    for (const auto& [room, axis, metres] : {std::tuple(left, 0, 3.8f), {left, 1, 5.2f}, {right, 0, .39f}})
        ASSERT_TRUE(RoomSizes::TryType(*room, axis, metres, against));
    ASSERT_EQ(corners(), 3u);
    EXPECT_TRUE(RoomSizes::TryType(*right, 0, 3.3f, against));
    EXPECT_EQ(corners(), 4u);
    for (const Wall* wall : home.level.Walls())
        if (!IsOrthogonal(*wall)) EXPECT_NEAR(std::abs(wall->Vector().x), .6f / 5.4f, .005f) << "it has turned";
}

// The bedroom at the end of a corridor is mistyped before other rooms are typed, and corrected at last.
TEST(WallChanges, ACorridorIsAsWideAsTypedOnceTheRoomAtItsEndIsCorrected) {
    struct Size {
        Vec2 place, size;
    };
    const std::vector<Size> all{{{-2, -.5f}, {7.3f, 1.2f}}, {{3, 1}, {3.3f, 4.1f}},  {{-1, -3}, {3, 3}},
                                {{-4, -3}, {2.2f, 3}},      {{-3, 2}, {4.3f, 3.8f}}, {{0, 2}, {2.9f, 3.8f}},
                                {{3, 1}, {3.3f, 5.1f}}};
    const std::vector<Size> some{all[0], {{3, 1}, {3.3f, 1.5f}}, all[2], all[6]};
    const std::vector<Size> shorter{all[0], all[4], all[5], {{3, 1}, {3.3f, 1.5f}}, all[6]};
    const std::vector<Size> longer{{{0, 2}, {2.9f, 8.3f}}, all[6], all[0], all[5]};
    for (const auto* sizes : {&all, &some, &shorter, &longer}) {
        SCOPED_TRACE(sizes->size());
        Home home(PlanOfRooms());
        DrawFlatWithASlantedWall(home);
        std::vector<Ref<Room>> rooms;
        for (const Size& each : *sizes) rooms.push_back(home.Shown().Plan().RoomAt(each.place));
        for (size_t i = 0; i < rooms.size(); i++)
            for (const int axis : {0, 1})
                EXPECT_TRUE(home.TypeLater(rooms[i], axis, (*sizes)[i].size[axis])) << i << " " << axis;
        for (size_t i = 0; i < rooms.size(); i++)
            for (const int axis : {0, 1})
                if (std::find(rooms.begin() + long(i) + 1, rooms.end(), rooms[i]) == rooms.end())
                    EXPECT_NEAR(PlanSpan::Of(*rooms[i], home.Shown(), axis)->SettledLength(), (*sizes)[i].size[axis],
                                5e-4f);
        EXPECT_EQ(AbstractController::For<AbstractRoomController>(rooms[0].Get())->Shape().size(), 4u);
        const auto isStep = [](const Wall& wall) { return wall.IsTypedStep() && wall.Length() > .2f; };
        EXPECT_TRUE(home.level.Walls().FindAll(isStep).empty());
        for (const Wall* wall : home.level.Walls())
            if (!IsOrthogonal(*wall)) EXPECT_NEAR(std::abs(wall->Vector().x), .6f / 5.4f, .025f) << "it has turned";
    }
}

TEST(WallChanges, ACorridorThatWasTypedTooNarrowIsStraightOnceItIsCorrected) {
    Home home(PlanOfRooms());
    DrawFlatWithASlantedWall(home);
    struct Size {
        Vec2 place;
        int axis;
        float metres;
    };
    const Vec2 corridor{-2, -.5f}, bedroom{3, 1}, study{-1, -3}, bath{-4, -3}, living{-3, 2}, kitchen{0, 2};
    const std::vector<Size> sizes{{corridor, 1, .3f},  {kitchen, 1, 3.8f}, {bath, 0, 2.2f},    {study, 0, 3},
                                  {corridor, 0, 7.3f}, {living, 0, 4.3f},  {bath, 1, 3},       {bedroom, 0, 3.3f},
                                  {study, 1, 3},       {living, 1, 3.8f},  {bedroom, 1, 5.1f}, {kitchen, 0, 2.9f},
                                  {corridor, 1, 1.2f}};
    std::vector<Ref<Room>> rooms;
    for (const Size& each : sizes) rooms.push_back(home.Shown().Plan().RoomAt(each.place));
    for (size_t i = 0; i < sizes.size(); i++)
        EXPECT_TRUE(home.TypeLater(rooms[i], sizes[i].axis, sizes[i].metres)) << i;
    for (size_t i = 1; i < sizes.size(); i++)
        EXPECT_NEAR(PlanSpan::Of(*rooms[i], home.Shown(), sizes[i].axis)->SettledLength(), sizes[i].metres, 5e-4f);
    EXPECT_EQ(AbstractController::For<AbstractRoomController>(rooms[0].Get())->Shape().size(), 4u);
}

// While the room behind it is short, that wall is an outer one.
TEST(WallChanges, AFrontThatComesBackAlongAnotherRoomLeavesTheWallBetweenThemAsThin) {
    Home home(PlanOfRooms());
    DrawAnew(
        home,
        {{{0, 0}, {0, 5}}, {{0, 5}, {8, 5}}, {{8, 5}, {8, 0}}, {{8, 0}, {0, 0}}, {{4, 0}, {4, 5}}, {{0, 2}, {4, 2}}});
    for (Wall* wall : home.level.Walls()) wall->SetDepth(home.Shown().Plan().IsExteriorWall(*wall) ? .3f : .1f);
    ASSERT_TRUE(home.Move(home.At({6, 0}), {0, 3.5f}, Center) && home.Move(home.At({6, 3.5f}), {0, -3.5f}, Center));
    EXPECT_FLOAT_EQ(home.At({4, 1})->Depth(), .1f);
}

// The living room lacks a digit, and the last size finds no good place for the corridor's walls.
TEST(WallChanges, TypedSizesMakeNoRoom) {
    Home home(PlanOfRooms());
    DrawFlatWithASlantedWall(home);
    const Vec2 corridor{-2, -.5f}, bedroom{3, 1}, study{-1, -3}, bath{-4, -3}, living{-3, 2}, kitchen{0, 2};
    const std::vector<std::tuple<Vec2, int, float>> sizes{{kitchen, 1, 3.8f}, {kitchen, 0, 2.9f},  {corridor, 1, 1.3f},
                                                          {bedroom, 1, 5.1f}, {bath, 0, 2.24f},    {living, 0, .43f},
                                                          {bath, 1, 2.86f},   {study, 1, 2.86f},   {living, 1, 3.9f},
                                                          {study, 0, 3.02f},  {corridor, 0, 7.3f}, {bedroom, 0, 3.28f}};
    std::vector<Ref<Room>> rooms;
    for (const auto& size : sizes) rooms.push_back(home.Shown().Plan().RoomAt(std::get<0>(size)));
    Ref<Room> against;
    for (size_t i = 0; i < sizes.size(); i++) {
        RoomSizes::TryType(*rooms[i], std::get<1>(sizes[i]), std::get<2>(sizes[i]), against);
        EXPECT_EQ(home.level.Rooms().Count(), 6) << i;
    }
}

// One room of six is typed longer, and the others hold the lines on both sides of its steps. Then a hand moves its
// front or divides it.
TEST(WallChanges, ARoomBesideATypedStepStaysAsAHandHasLeftIt) {
    for (const bool isDivided : {false, true}) {
        SCOPED_TRACE(isDivided);
        Home home(PlanOfRooms(3, 2));
        Ref<Room> against;
        const Ref<Room> longer = home.Shown().Plan().RoomAt({6, 2});
        for (Room* room : home.level.Rooms())
            ASSERT_TRUE(RoomSizes::TryType(*room, 1, room == longer.Get() ? 4.4f : 3.8f, against));
        ASSERT_TRUE(isDivided ? home.Draw({4, 2}, {8, 2}) : home.Move(home.At({6, 0}), {0, -.2f}, Center));
        const auto lengths = [&] {
            std::vector<float> all;
            for (const Room* room : home.level.Rooms())
                all.push_back(PlanSpan::Of(*room, home.Shown(), 1)->SettledLength());
            return all;
        };
        const std::vector<float> before = lengths();
        EXPECT_TRUE(RoomSizes::TryType(*home.Shown().Plan().RoomAt({2, 2}), 0, 3.6f, against));
        for (size_t i = 0; i < before.size(); i++) EXPECT_NEAR(lengths()[i], before[i], .001f);
    }
}

// On their way walls are tried out in places where they don't stay.
TEST(WallChanges, AMistypedRoomLeavesTheFurnitureAndFinishesOfTheOthers) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {8.9f, 0}},
                    {{8.9f, 0}, {8.9f, 7.6f}},
                    {{8.9f, 7.6f}, {0, 7.6f}},
                    {{0, 7.6f}, {0, 0}},
                    {{0, 3.8f}, {8.9f, 3.8f}},
                    {{4.1f, 0}, {4.1f, 3.8f}},
                    {{3.8f, 3.8f}, {3.8f, 7.6f}}});
    LevelPlan& plan = home.Shown().Plan();
    for (Wall* wall : home.level.Walls()) wall->SetDepth(plan.IsExteriorWall(*wall) ? .3f : .1f);
    std::map<const Room*, Ref<MaterialData>> finishes;
    Ref<Room> against;
    for (Room* room : home.level.Rooms()) {
        const auto& finish = finishes[room] = Make<MaterialData>(Color::Bytes(50 * int(finishes.size()), 0, 0));
        for (const auto& face : plan.Of(*room).shape.wallSides) face->SetMaterial(Clone(finish));
        for (const int axis : {0, 1})
            ASSERT_TRUE(
                RoomSizes::TryType(*room, axis, PlanSpan::Of(*room, home.Shown(), axis)->SettledLength(), against));
    }
    const Ref<Room> changed = plan.RoomAt({6, 2});
    const Ref<Furniture> cabinet = Stand(home, {2, .4f});
    const std::string before = home.Count();
    for (const auto& [axis, wrong, right] : {std::tuple(1, 3.2f, 3.6f), {0, 5.1f, 4.6f}}) {
        SCOPED_TRACE(axis);
        for (const float metres : {wrong, right}) {
            ASSERT_TRUE(RoomSizes::TryType(*changed, axis, metres, against));
            if (axis == 1) EXPECT_AT(cabinet->Position(), 2, .4f);
        }
        EXPECT_EQ(home.Count(), before);
        for (const Room* room : home.level.Rooms())
            for (const auto& face : plan.Of(*room).shape.wallSides) EXPECT_TRUE(IsFinished(*face, *finishes[room]));
    }
}

// Meanwhile some walls belong to other rooms.
TEST(WallChanges, WhatWasPaintedSinceAMistypedSizeIsThatRoom) {
    for (const size_t painted : {1, 3}) {
        SCOPED_TRACE(painted);
        Home home(PlanOfRooms());
        DrawFourRooms(home);
        std::vector<Ref<MaterialData>> finishes;
        const auto paint = [&](const Room* room) {
            finishes.push_back(Make<MaterialData>(Color::Bytes(uint8_t(finishes.size()), 0, 0)));
            for (const auto& face : home.Shown().Plan().Of(*room).shape.wallSides) face->SetMaterial(finishes.back());
        };
        for (const Room* room : home.level.Rooms()) paint(room);
        Ref<Room> against;
        const Ref<Room> mistyped = home.Shown().Plan().RoomAt({6, 5});
        for (const float width : {5.8f, 2.3f}) ASSERT_TRUE(RoomSizes::TryType(*mistyped, 0, width, against));
        paint(home.level.Rooms()[int(painted)]);
        std::swap(finishes[painted], finishes.back());
        ASSERT_TRUE(RoomSizes::TryType(*mistyped, 0, 5.8f, against));
        for (size_t i = 0; i < 4; i++)
            for (const auto& face : home.Shown().Plan().Of(*home.level.Rooms()[int(i)]).shape.wallSides)
                EXPECT_TRUE(IsFinished(*face, *finishes[i])) << i;
    }
}

// Its long wall comes back in two pieces.
// Each of its walls has a colour of its own.
struct MistypedRoom : Home {
    MistypedRoom() : Home(PlanOfRooms()) {
        DrawFourRooms(*this);
        room = Shown().Plan().RoomAt({6, 5});
        for (const auto& face : Faces()) face->SetMaterial(FinishOf(*face));
        for (const float width : {5.8f, 2.3f}) Type(width);
    }
    void Type(float width) const {
        Ref<Room> against;
        EXPECT_TRUE(RoomSizes::TryType(*room, 0, width, against));
    }
    std::vector<Ref<WallSide>> Faces() const { return Shown().Plan().Of(*room).shape.wallSides; }
    static Ref<MaterialData> FinishOf(const WallSide& face) {
        const Vec3 way = AbstractController::For<WallSideController>(&face)->Normal();
        return Make<MaterialData>(Color::Bytes(uint8_t(100 + 50 * way.x), 0, uint8_t(100 + 50 * way.z)));
    }

    Ref<Room> room;
};

TEST(WallChanges, APaintedWallLeavesTheOthersOfAMistypedRoomAsTheyWere) {
    const MistypedRoom home;
    const auto painted = Make<MaterialData>(Color::Bytes(0, 200, 0));
    const auto now = home.Faces();
    const Ref<WallSide> side = *std::ranges::find_if(now, [](const auto& face) {
        return AbstractController::For<WallSideController>(face.Get())->Normal().x > .9f;
    });
    side->SetMaterial(painted);
    home.Type(5.8f);
    for (const auto& face : home.Faces())
        EXPECT_TRUE(IsFinished(*face, face == side ? *painted : *home.FinishOf(*face)));
}

// The living room is in its way, so the walls of all rooms are tried out elsewhere first.
TEST(WallChanges, AMistypedRoomLeavesTheDoorsAndWindowsOfTheOthers) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{-5.9f, 4.3f}, {4.9f, 4.3f}},
                    {{4.9f, 4.3f}, {4.9f, -2.8f}},
                    {{4.9f, -2.8f}, {3.2f, -4.5f}},
                    {{3.2f, -4.5f}, {.8f, -4.5f}},
                    {{.8f, -4.5f}, {.8f, -.5f}},
                    {{4.9f, -.5f}, {-5.9f, -.5f}},
                    {{-1.5f, -.5f}, {-1.5f, -5.4f}},
                    {{-1.5f, -5.4f}, {-5.9f, -5.4f}},
                    {{-5.9f, -5.4f}, {-5.9f, 4.3f}},
                    {{-5.9f, .9f}, {4.9f, .9f}},
                    {{-1.6f, .9f}, {-1.6f, 4.3f}},
                    {{1.1f, .9f}, {1.1f, 4.3f}}});
    LevelPlan& plan = home.Shown().Plan();
    for (Wall* wall : home.level.Walls()) wall->SetDepth(plan.IsExteriorWall(*wall) ? .35f : .12f);
    struct Size {
        Vec2 at, size;
    };
    Ref<Room> against;
    for (const auto& [at, size] : {Size{{3, -2}, {3.8f, 3.9f}},
                                   {{3, 2}, {3.6f, 3.2f}},
                                   {{0, 2}, {2.6f, 3.2f}},
                                   {{-4, 2}, {4, 3.2f}},
                                   {{-3, .2f}, {10.44f, 1.2f}},
                                   {{-4, -3}, {4, 4.8f}}})
        for (const int axis : {0, 1}) ASSERT_TRUE(RoomSizes::TryType(*plan.RoomAt(at), axis, size[axis], against));
    const Ref<Room> bedroom = plan.RoomAt({3, -2}), study = plan.RoomAt({3, 2});
    ASSERT_EQ(home.level.Rooms().Count(), 6);
    const Vec2 middle = study->Center();
    std::vector<std::pair<Ref<Furniture>, Vec2>> items;
    for (const Vec2 place : {middle + Vec2(-.1f, 1.8f), middle + Vec2(-.9f, -1.7f)}) {
        const Ref<Wall> wall = *std::ranges::min_element(
            plan.Of(*study).shape.walls, {}, [&](const auto& each) { return glm::distance(each->Center(), place); });
        const auto item = home.Hang<Opening>(wall, place);
        items.emplace_back(item, home.PlaceOf(item) - middle);
    }
    for (const float metres : {7.f, 3.8f, 8.3f}) {
        ASSERT_TRUE(home.TypeLater(bedroom, 0, metres));
        for (const auto& [item, place] : items) EXPECT_AT(home.PlaceOf(item) - study->Center(), place.x, place.y);
    }
}

TEST(WallChanges, AFreeWallThatGetsLongerLeavesThePictureBelowTheOthers) {
    Home home(PlanOfRooms(3));
    ASSERT_TRUE(home.Draw({1, 2}, {2, 2}));
    const auto picture = Make<Blueprint>(20.f, 0.f, 16.f);
    home.level.SetBlueprint(picture);
    ASSERT_TRUE(WallSizes::TryTypeLength(home.At({1.5f, 2}), 2, true));
    EXPECT_AT(picture->Position(), 0, 0);
}

TEST(WallChanges, AMistypedThicknessLeavesThePictureBelowTheHouse) {
    Home home(PlanOfRooms(3, 2));
    Ref<Room> against;
    for (Room* room : home.level.Rooms())
        for (const int axis : {0, 1}) ASSERT_TRUE(RoomSizes::TryType(*room, axis, 3.8f, against));
    const auto picture = Make<Blueprint>(20.f, 0.f, 16.f);
    home.level.SetBlueprint(picture);
    const Ref<Wall> front = home.At({0, 2}), inner = home.At({4, 2});
    for (const float depth : {.1f, .2f}) ASSERT_TRUE(WallSizes::TrySetDepth(inner, depth));
    EXPECT_NEAR(front->Start().x, picture->Position().X, .001f);
}

// Two rooms are traced, and one of them gets another size than in the picture: walls that are traced next find the
// others in their places.
TEST(WallChanges, APictureStaysBelowTheRoomsThatAreLikeIt) {
    for (const float place : {2.f, 7.f})
        for (const float more : {1.f, -.6f}) {
            SCOPED_TRACE(Concat(place, " ", more));
            Home home(PlanOfRooms());
            DrawAnew(home, {{{0, 0}, {9, 0}}, {{9, 0}, {9, 4}}, {{9, 4}, {0, 4}}, {{0, 4}, {0, 0}}, {{4, 0}, {4, 4}}});
            const auto picture = Make<Blueprint>(20.f, 0.f, 16.f);
            home.level.SetBlueprint(picture);
            const auto inPlace = [&] {
                int count = 0;
                for (const Wall* wall : home.level.Walls())
                    for (const float line : {0.f, 4.f, 9.f})
                        count += std::abs(wall->Vector().y) > .5f &&
                                 std::abs(wall->Center().x - picture->Position().X - line) < .001f;
                return count;
            };
            const Ref<Room> room = home.Shown().Plan().RoomAt({place, 2});
            const float width = PlanSpan::Of(*room, home.Shown(), 0)->SettledLength();
            Ref<Room> against;
            EXPECT_TRUE(RoomSizes::TryType(*room, 0, width + more, against));
            EXPECT_EQ(inPlace(), 2);
            EXPECT_TRUE(RoomSizes::TryType(*room, 0, width, against));
            EXPECT_EQ(inPlace(), 3) << "it was mistyped";
            home.history.Undo(), home.history.Undo();
            EXPECT_AT(picture->Position(), 0, 0);
            EXPECT_EQ(inPlace(), 3);
        }
}

// Nothing stands so far up, and a picture that lay elsewhere would be of no use.
TEST(WallChanges, APictureFollowsTheWallsOnlyAsFarAsItCan) {
    for (const auto& [from, to] : {std::pair(-98.f, -99.f), {-99.5f, -99.5f}}) {
        Home home(PlanOfRooms());
        const auto picture = Make<Blueprint>(20.f, 0.f, 16.f);
        picture->SetPosition({0, from});
        home.level.SetBlueprint(picture);
        const WallsBefore before(home.Shown());
        home.history.OpenTransaction();
        for (Wall* wall : home.level.Walls()) wall->SetStartEnd(wall->Start() - Vec2(0, 1), wall->End() - Vec2(0, 1));
        EXPECT_EQ(before.MovePicture(), from != to);
        EXPECT_AT(picture->Position(), 0, to);
        home.history.CancelTransaction();
    }
}

// The house grows there instead, and its front is one line again once the whole row is corrected: rooms by their
// sizes, the last one at its outer wall.
TEST(WallChanges, ACorrectedRoomLeavesTheTypedCorridorBesideItItsWidth) {
    for (const auto& order : {std::array{0, 1, 2}, {1, 2, 0}, {2, 0, 1}}) {
        SCOPED_TRACE(Concat(order[0], order[1], order[2]));
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {12, 0}},
                        {{12, 0}, {12, 7.6f}},
                        {{12, 7.6f}, {0, 7.6f}},
                        {{0, 7.6f}, {0, 0}},
                        {{0, 3.2f}, {12, 3.2f}},
                        {{0, 4.6f}, {12, 4.6f}},
                        {{4, 0}, {4, 3.2f}},
                        {{8, 0}, {8, 3.2f}},
                        {{5, 4.6f}, {5, 7.6f}}});
        const std::string before = home.Count();
        const auto roomAt = [&](Vec2 place) { return home.Shown().Plan().RoomAt(place); };
        const Ref<Room> corridor = roomAt({6, 4});
        const std::array rooms{roomAt({2, 1}), roomAt({6, 1}), roomAt({10, 1})};
        const Ref<Wall> last = home.At({12, 1.6f});
        const auto* face = Home::Shown(last).Front();
        if (face->IsExternalWallSide()) face = face->Opposite();
        Ref<Room> against;
        for (const auto& room : rooms) ASSERT_TRUE(RoomSizes::TryType(*room, 1, 3, against));
        ASSERT_TRUE(RoomSizes::TryType(*corridor, 1, 1.2f, against));
        for (const int i : order) {
            EXPECT_TRUE(i == 2 ? WallSizes::TryTypeLength(last, 3.2f, face->IsPrimaryLength())
                               : home.TypeLater(rooms[size_t(i)], 1, 3.2f));
            EXPECT_NEAR(PlanSpan::Of(*rooms[size_t(i)], home.Shown(), 1)->SettledLength(), 3.2f, 5e-4f);
            const auto& shown = *AbstractController::For<AbstractRoomController>(corridor.Get());
            EXPECT_EQ(shown.Shape().size(), 4u) << "it is narrower along room " << i;
            EXPECT_NEAR(Vec2(shown.Size()).y, 1.2f, 5e-4f);
        }
        EXPECT_EQ(home.Count(), before);
    }
}

// Three rooms above each other, and one beside the lowest: the outer wall of the upper two goes on as a thin one.
TEST(WallChanges, AFrontStaysOneWhereItPartsFromAThinWall) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {6.8f, 0}},
                    {{6.8f, 0}, {6.8f, 9.6f}},
                    {{6.8f, 9.6f}, {3.4f, 9.6f}},
                    {{3.4f, 9.6f}, {3.4f, 3.2f}},
                    {{3.4f, 3.2f}, {0, 3.2f}},
                    {{0, 3.2f}, {0, 0}},
                    {{3.4f, 0}, {3.4f, 3.2f}},
                    {{3.4f, 3.2f}, {6.8f, 3.2f}},
                    {{3.4f, 6.4f}, {6.8f, 6.4f}}});
    for (Wall* wall : home.level.Walls()) wall->SetDepth(home.Shown().Plan().IsExteriorWall(*wall) ? .3f : .115f);
    Ref<Room> against;
    for (const float y : {4.8f, 1.6f})
        EXPECT_TRUE(RoomSizes::TrySet(*home.Shown().Plan().RoomAt({5, y}), 0, 3.3f, against));
    for (const float y : {1.6f, 4.8f, 8.f})
        EXPECT_NEAR(PlanSpan::Of(*home.Shown().Plan().RoomAt({5, y}), home.Shown(), 0)->SettledLength(), 3.3f, 5e-4f);
}

// Typed widths have brought the upper room's thick outer wall and the thin one below it to have one face in line.
TEST(WallChanges, AWallBesideAThickAndAThinOneSlidesAlongEitherOfThem) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {6, 0}},
                    {{6, 0}, {6, 3}},
                    {{6, 3}, {3, 3}},
                    {{3, 3}, {3, 5}},
                    {{3, 5}, {0, 5}},
                    {{0, 5}, {0, 0}},
                    {{0, 3}, {3, 3}},
                    {{3, 3}, {3, 0}}});
    for (Wall* wall : home.level.Walls()) wall->SetDepth(home.Shown().Plan().IsExteriorWall(*wall) ? .2f : .1f);
    const auto widthAt = [&](Vec2 place) {
        return PlanSpan::Of(*home.Shown().Plan().RoomAt(place), home.Shown(), 0)->SettledLength();
    };
    Ref<Room> against;
    for (const Vec2 place : {Vec2(1, 4), Vec2(1, 1)})
        ASSERT_TRUE(RoomSizes::TrySet(*home.Shown().Plan().RoomAt(place), 0, 2.8f, against));
    const auto wallAt = [&](Vec2 place) -> Ref<Wall> {
        for (Wall* wall : home.level.Walls())
            if (glm::distance(wall->Center(), place) < .1f) return wall;
        throw std::logic_error("no wall is near");
    };
    for (const auto& [place, way] :
         {std::pair(Vec2(1.5f, 3), .8f), {{1.5f, 3}, -.8f}, {{4.5f, 3}, .8f}, {{4.5f, 3}, -.8f}}) {
        SCOPED_TRACE(Concat(place.x, ", ", way));
        const Ref<Wall> moved = wallAt(place);
        ASSERT_TRUE(home.Move(moved, {0, way}, Center));
        EXPECT_EQ(FaultsOf(home), "");
        for (const Wall* wall : home.level.Walls())
            for (const Wall* other : home.level.Walls()) {
                const Vec2 apart = glm::abs(wall->Center() - other->Center());
                const bool isBeside = apart.x > .001f && apart.x < (wall->Depth() + other->Depth()) / 2 &&
                                      apart.y < (wall->Length() + other->Length()) / 2 - .1f;
                EXPECT_FALSE(isBeside && std::abs(wall->Vector().y * other->Vector().y) > .9f)
                    << "two walls stand in each other at " << Point(wall->Center()).ToString();
            }
        if (place.x < 3)
            for (const Vec2 room : {Vec2(1, 4.5f), Vec2(1, 1)}) EXPECT_NEAR(widthAt(room), 2.8f, 5e-4f);
        home.history.Undo();
    }
}

// With one face in line their middles are 12 cm apart.
TEST(WallChanges, AStepThatAHandHasMadeWhereAThickWallGoesOnAsAThinOneStays) {
    for (const auto& [by, corners] : {std::pair(.05f, 6u), {.11f, 4u}, {.18f, 6u}}) {
        SCOPED_TRACE(by);
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {9, 0}},
                        {{0, 0}, {0, 8}},
                        {{0, 8}, {4, 8}},
                        {{4, 8}, {4, 4.5f}},
                        {{4, 4.5f}, {9, 4.5f}},
                        {{9, 4.5f}, {9, 0}},
                        {{0, 4.5f}, {4, 4.5f}}});
        for (Wall* wall : home.level.Walls()) wall->SetDepth(home.Shown().Plan().IsExteriorWall(*wall) ? .36f : .12f);
        ASSERT_TRUE(home.Move(home.At({6.5f, 4.5f}), {0, by}, Center));
        for (Wall* wall : home.level.Walls()) wall->SetLocked(wall->Length() <= .2f);  // as a drag does
        const Ref<Room> room = home.Shown().Plan().RoomAt({6, 2});
        Ref<Room> against;
        ASSERT_TRUE(RoomSizes::TryType(*room, 1, 4.4f, against));
        const RoomShape& shape = home.Shown().Plan().Of(*room).shape;
        EXPECT_EQ(FloorOutline(shape.shape, DepthsOf(shape.walls)).Corners().size(), corners);
    }
}

// Partitions above and below one line, a little beside each other.
TEST(WallChanges, AWallThatPassedAJointComesBackAndGoesOnBeyondIt) {
    const float joint = 4.15f;
    for (const auto& [center, way] : {std::pair(Vec2(2, 3), .8f), {Vec2((joint + 9) / 2, 3), -.8f}}) {
        SCOPED_TRACE(center.x);
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {9, 0}},
                        {{9, 0}, {9, 6}},
                        {{9, 6}, {0, 6}},
                        {{0, 6}, {0, 0}},
                        {{0, 3}, {9, 3}},
                        {{4, 0}, {4, 3}},
                        {{joint, 3}, {joint, 6}}});
        const Ref<Wall> wall = home.At(center);
        const float length = wall->Length();
        const std::string before = home.Count();
        ASSERT_TRUE(home.Move(wall, {0, way}, Center));
        EXPECT_NEAR(wall->Length(), length + .15f, .001f) << "as far as the other partition";
        for (const float by : {-way, -way}) {
            ASSERT_TRUE(home.Move(wall, {0, by}, Center));
            EXPECT_NEAR(wall->Length(), length, .001f);
            EXPECT_EQ(FaultsOf(home), "");
            if (wall->Center().y == 3) EXPECT_EQ(home.Count(), before);
        }
    }
}

// Partitions that could pass each other, but not with a step between them that is as thick as the moved wall.
TEST(WallChanges, AThickWallBetweenTwoThinOnesLeavesNoStepBesideThem) {
    for (const float apart : {.12f, .15f})
        for (const auto& [center, way] : {std::pair(Vec2(2, 3), .8f), {Vec2((13 + apart) / 2, 3), -.8f}}) {
            SCOPED_TRACE(Concat(apart, ", ", way));
            Home home(PlanOfRooms());
            DrawAnew(home, {{{0, 0}, {9, 0}},
                            {{9, 0}, {9, 6}},
                            {{9, 6}, {0, 6}},
                            {{0, 6}, {0, 0}},
                            {{0, 3}, {9, 3}},
                            {{4, 0}, {4, 3}},
                            {{4 + apart, 3}, {4 + apart, 6}}});
            for (const float y : {1.5f, 4.5f}) home.At({y < 3 ? 4 : 4 + apart, y})->SetDepth(.1f);
            const Ref<Wall> wall = home.At(center);
            const float length = wall->Length();
            EXPECT_FALSE(home.Move(wall, {0, 5 * way}, Center)) << "beyond the house it would end in the open";
            for (const float by : {way, -2 * way, 2 * way}) {  // also past the joint at once
                ASSERT_TRUE(home.Move(wall, {0, by}, Center));
                EXPECT_NEAR(wall->Length(), length + (by * way > 0 ? apart : 0), .001f) << by;
                EXPECT_EQ(FaultsOf(home), "");
            }
        }
}

// Only one of the two walls at the end of the door's own moves. The wall beyond goes on in line, or begins
// elsewhere.
TEST(WallChanges, ATypedDistanceOfADoorLastsWhileAWallOfOneRoomComesAndGoes) {
    for (const float beyond : {3.f, 4.f})
        for (const bool isUpper : {false, true})
            for (const float by : {.8f, -.8f}) {
                SCOPED_TRACE(Concat(beyond, isUpper ? ", upper by " : ", lower by ", by));
                Home home(PlanOfRooms());
                DrawAnew(home, {{{0, 0}, {0, 6}},
                                {{0, 6}, {9, 6}},
                                {{9, 6}, {9, 0}},
                                {{9, 0}, {0, 0}},
                                {{0, 3}, {4, 3}},
                                {{4, 0}, {4, 3}},
                                {{4, 3}, {4, 6}},
                                {{4, beyond}, {9, beyond}}});
                for (Wall* wall : home.level.Walls())
                    if (!home.Shown().Plan().IsExteriorWall(*wall)) wall->SetDepth(.1f);
                const auto door = home.Hang<Opening>(home.At({2, 3}), {2.95f, 3});
                home.Shown(home.At({2, 3})).Front()->Fragments().SetLock(*door, -1, true);
                const Ref<Wall> moved = home.At({4, isUpper ? (3 + (beyond > 3 ? beyond : 6)) / 2 : 1.5f});
                for (int i = 0; i < 2; i++) {
                    ASSERT_TRUE(home.Move(moved, {by, 0}, Center));
                    EXPECT_AT(home.PlaceOf(door), by > 0 ? 2.95f : 2.15f, 3);
                    ASSERT_TRUE(home.Move(moved, {-by, 0}, Center));
                    EXPECT_AT(home.PlaceOf(door), 2.95f, 3);
                }
            }
}

// At the inner corner of a house, where the thick wall and the thin one below it may have one face in line.
TEST(WallChanges, ATypedDistanceOfAWindowLastsWhileTheWallBesideItComesAndGoes) {
    for (const bool isInLine : {false, true})
        for (const float by : {.65f, -.65f}) {
            SCOPED_TRACE(Concat(isInLine ? "in line, " : "", by));
            Home home(PlanOfRooms());
            DrawAnew(home, {{{0, 0}, {6, 0}},
                            {{6, 0}, {6, 3}},
                            {{6, 3}, {3, 3}},
                            {{3, 3}, {3, 6}},
                            {{3, 6}, {0, 6}},
                            {{0, 6}, {0, 0}},
                            {{0, 3}, {3, 3}},
                            {{3, 3}, {3, 0}}});
            for (Wall* wall : home.level.Walls()) wall->SetDepth(home.Shown().Plan().IsExteriorWall(*wall) ? .2f : .1f);
            const Ref<Wall> outer = home.At({3, 4.5f}), moved = home.At({1.5f, 3});
            Ref<Room> against;
            for (const Vec2 place : {Vec2(1, 5), Vec2(1, 1)})
                if (isInLine) ASSERT_TRUE(RoomSizes::TrySet(*home.Shown().Plan().RoomAt(place), 0, 2.8f, against));
            const auto window = home.Hang<Opening>(outer, {3, 4});
            home.Shown(outer).Front()->Fragments().SetLock(*window, 1, true);
            for (int i = 0; i < 2; i++) {
                ASSERT_TRUE(home.Move(moved, {0, by}, Center));
                if (by > 0) EXPECT_NEAR(home.PlaceOf(window).y, 4.65f, .001f);
                ASSERT_TRUE(home.Move(moved, {0, -by}, Center));
                EXPECT_NEAR(home.PlaceOf(window).y, 4, .001f);
            }
        }
}

// By less than the thickness of the wall that stays in the corner.
TEST(WallChanges, ATypedDistanceLastsWhileAWallMakesASmallStep) {
    for (const float by : {.02f, .06f, .1f}) {
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {8, 0}},
                        {{8, 0}, {8, 3}},
                        {{8, 3}, {3, 3}},
                        {{3, 3}, {3, 6}},
                        {{3, 6}, {0, 6}},
                        {{0, 6}, {0, 0}},
                        {{0, 3}, {3, 3}},
                        {{3, 3}, {3, 0}}});
        const Ref<Wall> outer = home.At({3, 4.5f}), moved = home.At({5.5f, 3});
        const auto window = home.Hang<Opening>(outer, {3, 4.5f});
        home.Shown(outer).Front()->Fragments().SetLock(*window, 1, true);
        for (const float way : {by, -by}) {
            ASSERT_TRUE(home.Move(moved, {0, way}, Center));
            EXPECT_AT(home.PlaceOf(window), 3, 4.5f);
        }
    }
}

// Three rooms; its outer walls go on as thin ones between them.
void DrawAngledHouse(Home& home) {
    DrawAnew(home, {{{0, 0}, {8, 0}},
                    {{8, 0}, {8, 3.5f}},
                    {{8, 3.5f}, {4, 3.5f}},
                    {{4, 3.5f}, {4, 8}},
                    {{4, 8}, {0, 8}},
                    {{0, 8}, {0, 0}},
                    {{0, 3.5f}, {4, 3.5f}},
                    {{4, 3.5f}, {4, 0}}});
    for (Wall* wall : home.level.Walls()) wall->SetDepth(home.Shown().Plan().IsExteriorWall(*wall) ? .3f : .1f);
}

// The piece that the outer wall gets meanwhile is thicker than the wall between the rooms.
TEST(WallChanges, ATypedDistanceIsBackWithTheThinWallInItsCorner) {
    Home home(PlanOfRooms());
    DrawAngledHouse(home);
    const Ref<Wall> outer = home.At({6, 3.5f}), moved = home.At({2, 3.5f});
    const auto window = home.Hang<Opening>(outer, {5.85f, 3.5f});
    const int side = home.Shown(outer).Front()->ProjectTo2D({4, 0, 3.5f}).X > 0 ? 1 : -1;
    home.Shown(outer).Front()->Fragments().SetLock(*window, side, true);
    ASSERT_TRUE(home.Move(moved, {0, -.65f}, Center));
    EXPECT_AT(home.PlaceOf(window), 5.95f, 3.5f);
    ASSERT_TRUE(home.Move(moved, {0, .65f}, Center));
    EXPECT_AT(home.PlaceOf(window), 5.85f, 3.5f);
}

// In its corner a piece of the wall between the rooms becomes as thick as the outer one.
TEST(WallChanges, ATypedDistanceLastsWhereAStepGetsThicker) {
    Home home(PlanOfRooms());
    DrawAngledHouse(home);
    Ref<Room> against;
    for (const auto& [place, width] : {std::pair(Vec2(2, 6), 3.7f), {{2, 2}, 3.8f}, {{6, 2}, 3.8f}})
        ASSERT_TRUE(RoomSizes::TryType(*home.Shown().Plan().RoomAt(place), 0, width, against));
    const Ref<Wall> wall = home.At({4, 1.75f});
    const auto door = home.Hang<Opening>(wall, {4, 1.75f});
    home.Shown(wall).Front()->Fragments().SetLock(*door, 1, true);
    ASSERT_TRUE(RoomSizes::TryType(*home.Shown().Plan().RoomAt({2, 2}), 0, 3.5f, against));
    EXPECT_AT(home.PlaceOf(door), wall->Center().x, 1.75f);
}

// On one side of the wall its ends are other ones than on the other side: walls meet it from above and from below.
TEST(WallChanges, ADoorThatIsSqueezedKeepsItsTypedDistance) {
    for (const bool isBelow : {false, true}) {
        Home home(PlanOfRooms());
        DrawFourRooms(home);
        const Ref<Wall> moved = home.At(isBelow ? Vec2(6, 1.5f) : Vec2(3, 4.5f));
        const auto door = home.Hang<Opening>(home.At({4.5f, 3}), {isBelow ? 5.2f : 3.8f, 3});
        home.Shown(home.At({4.5f, 3})).Front()->Fragments().SetLock(*door, isBelow ? -1 : 1, true);
        const auto toWall = [&] {
            return std::abs(moved->Center().x - home.PlaceOf(door).x) - door->Width() * door->Scale().x / 2;
        };
        EXPECT_NEAR(toWall(), .4f, .001f);
        ASSERT_TRUE(home.Move(moved, {isBelow ? -1.9f : 1.9f, 0}, Center));
        EXPECT_NEAR(toWall(), .4f, .001f);
        EXPECT_EQ(FaultsOf(home), "");
    }
}

// It lies between other walls then, to which nobody has typed a distance.
TEST(WallChanges, ADoorWithATypedDistanceThatAWallPassesAndPushesBackKeepsItsWidth) {
    for (const int side : {1, -1}) {
        Home home(PlanOfRooms());
        DrawFourRooms(home);
        const Ref<Wall> moved = home.At({3, 4.5f}), wall = home.At({4.5f, 3});
        const auto door = home.Hang<Opening>(wall, {4.1f, 3});
        home.Shown(wall).Front()->Fragments().SetLock(*door, side, true);
        home.history.Clear();
        const std::string before = home.Text();
        ASSERT_TRUE(home.Move(moved, {2.2f, 0}, Center));
        EXPECT_AT(home.PlaceOf(door), 4.1f, 3);
        ASSERT_TRUE(home.Move(moved, {-2.2f, 0}, Center));
        EXPECT_NEAR(door->Width() * std::abs(door->Scale().x), .8f, .001f);
        EXPECT_EQ(FaultsOf(home), "");
        home.history.Undo(), home.history.Undo();
        EXPECT_EQ(Difference(home.Text(), before), "");
    }
}

// The window beside it got another colour meanwhile.
// To the corner, or to a window that the mistake has pushed.
TEST(WallChanges, ADoorThatWasAddedSinceAMistypedSizeKeepsItsTypedDistance) {
    for (const float wrong : {2.8f, 4.8f, 5.7f})
        for (const int side : {-1, 1})
            for (const bool isBesideWindow : {false, true}) {
                SCOPED_TRACE(Concat(wrong, " ", side, " ", isBesideWindow));
                Home home(PlanOfRooms());
                const Ref<Wall> wall = home.At({2, 0});
                WallSideController& face = *Home::Shown(wall).Front();
                const auto add = [&](float toCorner, int corner) {
                    const WallStretch extent = face.Extent();
                    const auto opening = Make<Opening>(.6f, 2.f, .1f);
                    opening->SetPosition(
                        {corner < 0 ? extent.left + toCorner + .3f : extent.right - toCorner - .3f, 1});
                    const EditStep step;
                    face.Side().Openings().Add(opening);
                    return opening;
                };
                Ref<Room> against;
                const auto type = [&](float width) {
                    return RoomSizes::TryType(*home.level.Rooms()[0], 0, width, against);
                };
                ASSERT_TRUE(type(3.8f));
                const auto window = add(.3f, isBesideWindow ? side : -side);
                if (isBesideWindow) face.Fragments().SetLock(*window, side, true);
                ASSERT_TRUE(type(wrong));
                const auto door = add(isBesideWindow ? 1.2f : .3f, side);
                face.Fragments().SetLock(*door, side, true);
                window->SetMaterial(Make<MaterialData>(Color(1, 0, 0)));
                ASSERT_TRUE(type(3.8f));
                const WallHole hole = WallSideController::HoleOf(*door), next = WallSideController::HoleOf(*window);
                const WallStretch extent = face.Extent();
                const float left = isBesideWindow ? next.right : extent.left,
                            right = isBesideWindow ? next.left : extent.right;
                EXPECT_NEAR(side < 0 ? hole.left - left : right - hole.right, .3f, .001f);
                EXPECT_NEAR(hole.right - hole.left, .6f, .001f);
            }
}

// Its long wall comes back in two pieces.
TEST(WallChanges, AMistypedRoomWithoutSkirtingBoardsKeepsItsColours) {
    const MistypedRoom home;
    for (const auto& face : home.Faces()) face->TogglePlinth(false);
    home.Type(5.8f);
    for (const auto& face : home.Faces()) EXPECT_TRUE(IsFinished(*face, *home.FinishOf(*face)));
}

TEST(WallChanges, WhereAWallWasRemovedTheOthersAreWhole) {
    for (const bool isPainted : {false, true}) {
        Home home(PlanOfRooms(2, 1));
        const std::string before = home.Text();
        const auto window = home.Hang<Opening>(home.At({6, 0}), {6, 0});
        if (isPainted) home.At({2, 0})->Front()->SetMaterial(Make<MaterialData>(Color(1, 0, 0)));
        const std::string count = home.Count();
        ASSERT_TRUE(WallCorners::Remove(home.At({4, 2})));
        EXPECT_EQ(home.Count(), isPainted ? "1 rooms, 5 walls" : "1 rooms, 4 walls");
        EXPECT_AT(home.PlaceOf(window), 6, 0);
        home.history.Undo();
        EXPECT_EQ(home.Count(), count);
    }
}

TEST(WallChanges, OnlyTheSeamOfARemovedWallIsKnownWhateverIsCutAndJoinedBesideIt) {
    Home home(PlanOfRooms(2, 1));
    home.At({2, 0})->Front()->SetMaterial(Make<MaterialData>(Color(1, 0, 0)));
    const auto removed = [&](Vec2 place) { return WallCorners::Remove(home.At(place)); };
    const auto seams = [&] {
        std::string places;
        for (Wall* wall : home.level.Walls())
            for (const ClickZone end : {Start, End})
                if (const WallTip tip{wall, end}; tip.HasSeam())
                    places += Concat(tip.Point().x, ",", tip.Point().y, " ");
        return places;
    };
    const std::pair<const char*, std::function<bool()>> changes[] = {
        {"remove",
         [&] {
             return removed({4, 2});
         }},
        {"cut",
         [&] {
             return PlanEdit(home.Shown()).Split(home.At({2, 0}), {1, 0});
         }},
        {"remove the corner",
         [&] {
             return WallCorners::RemoveCorner({home.At({.5f, 0}), End});
         }},
        {"draw",
         [&] {
             return home.Draw({6, 0}, {6, 2});
         }},
        {"remove its free end",
         [&] {
             return WallCorners::RemoveCorner({home.At({6, 1}), End});
         }},
        {"draw there",
         [&] {
             return home.Draw({4, 0}, {4, 4});
         }},
        {"remove again", [&] {
             return removed({4, 2});
         }}};
    for (const auto& [name, change] : changes) {
        ASSERT_TRUE(change()) << name;
        EXPECT_EQ(seams(), "4,0 4,0 ") << name;
    }
}

// The slanted wall hides the other piece nearly whole, and would hide as much of both.
TEST(WallChanges, PiecesOfEqualThicknessStayWhereADoorWouldLoseItsPlace) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {0, 2}}});
    const auto add = [&](Vec2 from, Vec2 to, float depth) {
        home.level.Walls().Add(ProjectHelper::CreateWall(from, to, 3, depth, nullptr, true, true));
    };
    add({0, 2}, {0, 3.35f}, .4f), add({0, 0}, {.14f, 1.47f}, .4f), add({0, 3.35f}, {-3, 3.35f}, .2f);
    const auto wall = home.At({0, 2.675f});
    home.Hang<Opening>(wall, {0, 2.675f}, true, 1.1f);
    ASSERT_TRUE(WallSizes::TrySetDepth(wall, .2f));
    EXPECT_EQ(home.Items(), 2) << "one for each face";
}

TEST(WallChanges, WhereAWallWasRemovedAnotherOneStaysThoughItEndsFreelyOrIsHidden) {
    Home home(PlanOfRooms());
    ASSERT_TRUE(home.Draw({0, 2}, {3, 2}) && home.Draw({2, 2}, {2, 4}));
    ASSERT_TRUE(WallCorners::Remove(home.At({2, 3})));
    EXPECT_NO_THROW(home.At({1.5f, 2}));

    Home other(PlanOfRooms(2, 1));
    for (const Vec2 hidden : {Vec2(2, 0), {6, 0}, {2, 4}}) other.At(hidden)->SetIsHidden(true);
    ASSERT_TRUE(WallCorners::Remove(other.At({4, 2})));
    EXPECT_TRUE(other.At({4, 0})->IsHidden());
    EXPECT_TRUE(other.At({2, 4})->IsHidden() && !other.At({6, 4})->IsHidden());
}

TEST(WallChanges, ADeletedRoomTakesItsOwnWallsAndNoOthers) {
    AbstractRoomController::RemoveWalls.Set([](const std::vector<Ref<Wall>>& walls) { WallCorners::Remove(walls); });
    Home home(PlanOfRooms());
    const auto removeAt = [&](Vec2 place) {
        AbstractController::For<AbstractRoomController>(home.Shown().Plan().RoomAt(place).Get())->Remove();
    };
    DrawAnew(home, {{{4, 0}, {4, 4}}, {{0, 0}, {8, 0}}, {{0, 4}, {8, 4}}, {{0, 0}, {0, 4}}});
    removeAt({2, 2});
    EXPECT_EQ(home.Count(), "0 rooms, 2 walls") << "those that go on beyond it";

    DrawAnew(home, {{{0, 0}, {8, 0}}, {{8, 0}, {8, 4}}, {{8, 4}, {0, 4}}, {{0, 4}, {0, 0}}});
    ASSERT_TRUE(home.Draw({2, 4}, {2, 7}) && home.Draw({2, 7}, {6, 7}) && home.Draw({6, 7}, {6, 4}));
    removeAt({4, 5});
    EXPECT_EQ(home.Count(), "1 rooms, 4 walls") << "the one against which it stood is whole again";
    AbstractRoomController::RemoveWalls.Reset();
}

// The sizes written into plans are rounded, and those of a whole flat never add up.
TEST(WallChanges, AWallTakesUpTheMillimetresThatTypedRoomsLeave) {
    for (const float last : {2.306f, 2.293f}) {
        Home home(PlanOfRooms(1, 2));
        home.Draw({1.5f, 0}, {1.5f, 4});
        const auto width = [&](Vec2 inside, float metres) {
            Ref<Room> against;
            return RoomSizes::TrySet(*home.Shown().Plan().RoomAt(inside), 0, metres, against);
        };
        const auto read = [&](Vec2 inside) {
            return PlanSpan::Of(*home.Shown().Plan().RoomAt(inside), home.Shown(), 0)->SettledLength();
        };
        ASSERT_TRUE(width({2, 6}, 3.8f));
        ASSERT_TRUE(width({.7f, 2}, 1.3f));
        ASSERT_TRUE(width({3, 2}, 2.3f));
        EXPECT_FALSE(WallSizes::TrySetDepth(home.At({1.5f, 2}), .206f)) << "they would take it back at once";
        ASSERT_TRUE(width({3, 2}, last));
        EXPECT_NEAR(read({2, 6}), 3.8f, 1e-4f);
        EXPECT_NEAR(read({.7f, 2}), 1.3f, 1e-4f);
        EXPECT_NEAR(read({3, 2}), last, 1e-4f);
        for (const Wall* wall : home.level.Walls()) EXPECT_TRUE(IsOrthogonal(*wall));
    }
}

TEST(WallChanges, ATypedRoomSizeLeavesTheNextRoomAsItWasTyped) {
    Home home(PlanOfRooms(2, 1));
    auto& room = *AbstractController::For<AbstractRoomController>(home.Shown().Plan().RoomAt({2, 2}).Get());
    const Ref<Room> next = home.Shown().Plan().RoomAt({6, 2});
    next->SetTypedSize({3.8f, 3.8f});
    const auto door = home.Hang<Opening>(home.At({4, 2}), {4, 2.5f});
    home.viewedRoom = &room.GetRoom();
    const std::string before = home.Text();
    for (const auto& [length, walls] : {std::pair(4.8f, 8), {3.8f, 7}, {3.3f, 8}, {5.f, 8}, {3.f, 8}}) {
        SCOPED_TRACE(length);
        Ref<Room> against;
        ASSERT_TRUE(RoomSizes::TrySet(room.GetRoom(), 1, length, against));
        EXPECT_AT(room.Size(), 3.8f, length);
        EXPECT_EQ(home.Count(), Concat("2 rooms, ", walls, " walls"));
        EXPECT_FLOAT_EQ(VectorUtils::GetPolygonArea(next->Shape()), 16);
        for (const Wall* wall : home.level.Walls()) EXPECT_TRUE(IsOrthogonal(*wall));
        EXPECT_AT(home.PlaceOf(door), 4, 2.5f);
    }
    for (int i = 0; i < 5; i++) home.history.Undo();
    EXPECT_EQ(Difference(home.Text(), before), "");
}

// Walls that differ by less than they are thick are equally long, and of those the outer one moves.
TEST(WallChanges, ATypedWidthLeavesTheNextRoomThoughItsWallIsLongerByAStep) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {8, 0}},
                    {{8, 0}, {8, 4}},
                    {{8, 4}, {2, 4}},
                    {{2, 4}, {2, 3.85f}},
                    {{2, 3.85f}, {0, 3.85f}},
                    {{0, 3.85f}, {0, 0}},
                    {{4, 0}, {4, 4}}});
    const auto outer = home.At({0, 1.925f}), partition = home.At({4, 2});
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TrySet(*home.Shown().Plan().RoomAt({3, 2}), 0, 3.5f, against));
    EXPECT_AT(outer->Center(), .3f, 1.925f);
    EXPECT_AT(partition->Center(), 4, 2);
}

TEST(WallChanges, AWallThatNearlyMeetsAnotherTakesItsRowAlong) {
    Home home(PlanOfRooms(2, 1));
    home.Draw({-3, 0}, {-.03f, 0});
    const auto first = home.At({2, 0}), second = home.At({6, 0}), right = home.At({8, 2});
    PlanEdit edit(home.Shown());
    ASSERT_TRUE(WallMover(home.Shown(first)).MeetNearby());
    EXPECT_AT(first->Start(), -.03f, 0);
    EXPECT_AT(second->Center(), 5.97f, 0);
    EXPECT_EQ(right->Start(), second->End());
    EXPECT_FALSE(WallMover(home.Shown(first)).MeetNearby());
}

TEST(WallChanges, CornersComeAndGo) {
    Home home(PlanOfRooms(2, 1));
    const Ref<Room> room = home.Shown().Plan().RoomAt({2, 2});
    const auto left = home.At({0, 2});
    const auto window = home.Hang<Opening>(left, {0, 1}), other = home.Hang<Opening>(left, {0, 3});
    left->Back()->SetMaterial(Make<MaterialData>(Color(1, 0, 0)));
    left->Back()->TogglePlinth(true), left->Back()->ToggleMolding(false);
    left->Back()->Plinth()->SetMaterial(Make<MaterialData>(Color(0, 1, 0)));
    ASSERT_TRUE(PlanEdit(home.Shown()).Split(left, {0, 1.5f}));
    EXPECT_EQ(home.At({0, 2.75f})->Back()->Material()->color, Color(1, 0, 0));
    EXPECT_AT(home.PlaceOf(other), 0, 3);

    EXPECT_FALSE(WallCorners::CanRemoveCorner({home.At({2, 0}), End})) << "three walls go on from there";
    ASSERT_TRUE(WallCorners::RemoveCorner({left, End}));
    EXPECT_EQ(home.Count(), "2 rooms, 7 walls");
    EXPECT_AT(home.PlaceOf(window), 0, 1);
    EXPECT_AT(home.PlaceOf(other), 0, 3);
    const WallSide& back = *home.At({0, 2})->Back();
    EXPECT_EQ(back.Material()->color, Color(1, 0, 0));
    EXPECT_EQ(back.Plinth()->Material()->color, Color(0, 1, 0));
    EXPECT_TRUE(back.CeilingMolding()->IsHidden() && !back.Plinth()->IsHidden());

    const std::string before = home.Text();
    ASSERT_TRUE(WallCorners::RemoveCorner({home.At({0, 2}), Start}));
    EXPECT_EQ(home.Count(), "2 rooms, 6 walls");
    EXPECT_FLOAT_EQ(VectorUtils::GetPolygonArea(room->Shape()), 8) << "it is the same room";
    EXPECT_EQ(Home::ItemsOn(*home.At({2, 2})), 4);
    home.history.Undo();
    EXPECT_EQ(home.Text(), before);

    // The two walls that are left alone reach as far as the outer face did.
    ASSERT_TRUE(WallCorners::Remove(home.At({8, 2})));
    EXPECT_NO_THROW(home.At({6.05f, 0}));
    EXPECT_NO_THROW(home.At({6.05f, 4}));
}

TEST(WallChanges, RoomsAreKnownWithinTheStep) {
    Home home(PlanOfRooms());
    const auto& outer = *AbstractController::For<AbstractRoomController>(home.level.Rooms()[0]);
    home.history.OpenTransaction();
    const int before = home.history.Mark();
    const Vec2 corners[] = {{1, 1}, {3, 1}, {3, 3}, {1, 3}};
    for (int i = 0; i < 4; i++) ASSERT_TRUE(home.Draw(corners[i], corners[(i + 1) % 4]));
    EXPECT_EQ(AbstractController::For<AbstractRoomController>(home.level.Rooms()[1])->WallSides().size(), 4u);
    EXPECT_EQ(outer.WallSides().size(), 8u) << "its own and the outside of the inner one";
    EXPECT_NEAR(outer.GetArea(), 3.8f * 3.8f - 2.2f * 2.2f, 1e-3f);
    EXPECT_NEAR(home.Shown().GetArea(), 12.84f, 1e-3f);
    home.history.RollBack(before);
    EXPECT_EQ(outer.WallSides().size(), 4u);
    home.history.CommitTransaction();
}

TEST(WallChanges, OnlyAnotherOutlineChangesARoom) {
    Home home(PlanOfRooms());
    home.viewedRoom = home.level.Rooms()[0];
    home.Draw({10, 0}, {12, 0});
    EXPECT_FALSE(home.session.roomShapeChanged);
    WallSizes::TryMoveWall(home.At({2, 0}), {0, -1});
    EXPECT_TRUE(home.session.roomShapeChanged);
    EXPECT_EQ(home.viewedRoom->Ceiling()->Furniture().Count(), 0) << "only a new room gets a lamp";
}

TEST(WallChanges, TheLampOfARoomThatIsDividedHangsInTheMiddleOfItsPart) {
    for (const float x : {2.f, 1.99f, 2.01f, 1.7f}) {
        SCOPED_TRACE(x);
        Home home(PlanOfRooms());
        const auto lamp = Make<Furniture>(.46f, .85f, .46f);
        lamp->SetPosition({-2, 2});
        home.level.Rooms()[0]->Ceiling()->Furniture().Add(lamp);
        ASSERT_TRUE(home.Draw({x, 0}, {x, 4}));
        Vec2 middle(0);
        for (const Room* room : home.level.Rooms())
            if (room->Ceiling()->Furniture().Contains(lamp)) middle = room->Floor()->Center();
        EXPECT_AT(Vec2(-lamp->Position().X, lamp->Position().Y), middle.x, middle.y);
    }
}

TEST(WallChanges, AGardenHasNoLamp) {
    Home home(PlanOfRooms());
    home.project->roomType = RoomTypes::Outdoor;
    DrawAnew(home, {{{0, 0}, {0, 6}}, {{0, 6}, {6, 6}}, {{6, 6}, {6, 0}}, {{6, 0}, {0, 0}}});
    ASSERT_EQ(home.level.Rooms().Count(), 1);
    EXPECT_EQ(home.level.Rooms()[0]->Ceiling()->Furniture().Count(), 0);
}

// As one draws it to lay another floor there.
TEST(WallChanges, WithinASmallRoomThereIsItsOwnCeiling) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {0, 6}}, {{0, 6}, {12, 6}}, {{12, 6}, {12, 0}}, {{12, 0}, {0, 0}}, {{5, 0}, {5, 6}}});
    ASSERT_EQ(home.level.Rooms().Count(), 2);
    for (Room* room : home.level.Rooms())
        room->Ceiling()->SetMaterial(Make<MaterialData>(Color(room->Center().x < 5, 0, 1)));
    for (const auto& [from, to] :
         {std::pair<Vec2, Vec2>({1, 1}, {1, 4}), {{1, 4}, {4, 4}}, {{4, 4}, {4, 1}}, {{4, 1}, {1, 1}}})
        ASSERT_TRUE(home.Draw(from, to));
    ASSERT_EQ(home.level.Rooms().Count(), 3);
    EXPECT_EQ(home.level.Rooms()[2]->Ceiling()->Material()->color, Color(1, 0, 1));
}

TEST(WallChanges, TheFirstLampOfARoomRoundACornerHangsInIt) {
    Home home(PlanOfRooms());
    DrawAnew(
        home,
        {{{0, 0}, {0, 6}}, {{0, 6}, {2, 6}}, {{2, 6}, {2, 2}}, {{2, 2}, {6, 2}}, {{6, 2}, {6, 0}}, {{6, 0}, {0, 0}}});
    const Room& room = *home.level.Rooms()[0];
    ASSERT_EQ(room.Ceiling()->Furniture().Count(), 1);
    const Point place = room.Ceiling()->Furniture()[0]->Position();
    EXPECT_GT(PolyLabel::PointToPolygonDist({-place.X, place.Y}, room.Shape()), .9f);
}

TEST(WallChanges, ATypedLengthMovesWallsInLineTogetherThoughOneIsThicker) {
    Home home(PlanOfRooms());
    ASSERT_TRUE(home.Draw({4, 2}, {7, 2}));
    const auto bottom = home.At({2, 0});
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TrySet(*home.level.Rooms()[0], 0, 3.8f, against));
    ASSERT_TRUE(WallSizes::TrySetDepth(home.At({4, 1}), .22f));
    const std::string before = home.Count();
    for (const float length : {3.4f, 4.4f}) {
        ASSERT_TRUE(WallSizes::TrySetLength(bottom, length, true)) << length;
        EXPECT_NEAR(home.Shown(bottom).GetLength(IChangeLengthController::Length), length, 1e-4f);
        EXPECT_EQ(home.Count(), before) << "without a step";
    }
}

// The wall at the right is in two pieces, only one of which gets another thickness. So the room and the wall below no
// longer have the same length: the one that was typed last keeps it.
TEST(WallChanges, AThicknessLeavesWhatWasTypedForARoomOrForAWallInIt) {
    for (const bool isRoom : {false, true})
        for (const bool isRoomViewed : {false, true})
            for (const float depth : {.1f, .3f}) {
                SCOPED_TRACE(Concat(isRoom, " ", isRoomViewed, " ", depth));
                Home home(PlanOfRooms());
                ASSERT_TRUE(home.Draw({4, 2}, {7, 2}));
                Room& room = *home.level.Rooms()[0];
                if (isRoomViewed) home.viewedRoom = &room;
                const auto bottom = home.At({2, 0}), right = home.At({4, 1});
                const auto length = [&](bool ofRoom) {
                    return ofRoom ? PlanSpan::Of(room, home.Shown(), 0)->SettledLength()
                                  : home.Shown(bottom).GetLength(IChangeLengthController::Length);
                };
                Ref<Room> against;
                ASSERT_TRUE(WallSizes::TryTypeLength(bottom, 3.7f, true));
                if (isRoom) ASSERT_TRUE(RoomSizes::TryType(room, 0, 3.7f, against));
                const std::string before = home.Text();
                ASSERT_TRUE(WallSizes::TrySetDepth(right, depth));
                EXPECT_NEAR(length(isRoom), 3.7f, 1e-4f);
                ASSERT_TRUE(WallSizes::TrySetDepth(right, .2f));
                for (const bool ofRoom : {false, true}) EXPECT_NEAR(length(ofRoom), 3.7f, 1e-4f) << ofRoom;
                home.history.Undo(), home.history.Undo();
                EXPECT_EQ(home.Text(), before);
            }
}

// The two walls at the left meet the typed one in the same corner; only the one that got thinner may leave their
// line.
TEST(WallChanges, AThicknessLeavesWhatWasTypedOnBothSidesOfAWall) {
    for (const float changed : {1.f, 3.f}) {
        SCOPED_TRACE(changed);
        Home home(PlanOfRooms());
        ASSERT_TRUE(home.Draw({0, 2}, {4, 2}));
        const Ref<Room> room = home.Shown().Plan().RoomAt({2, changed}),
                        other = home.Shown().Plan().RoomAt({2, 4 - changed});
        home.viewedRoom = room;
        const auto between = home.At({2, 2});
        Ref<Room> against;
        ASSERT_TRUE(RoomSizes::TrySet(*other, 0, 3.8f, against));
        ASSERT_TRUE(WallSizes::TrySetLength(between, 3.8f, true));
        home.viewedRoom = &home.level;
        ASSERT_TRUE(WallSizes::TrySetDepth(home.At({0, changed}), .15f));
        home.viewedRoom = room;
        EXPECT_NEAR(PlanSpan::Of(*other, home.Shown(), 0)->SettledLength(), 3.8f, 1e-4f);
        EXPECT_NEAR(home.Shown(between).GetLength(IChangeLengthController::Length), 3.8f, 1e-4f);
    }
}

// A chimney in the corner of a home: its own wall moves, though that was drawn or typed just now.
TEST(WallChanges, ATypedInnerWallLeavesTheOuterOnes) {
    Home home(PlanOfRooms());
    const auto outer = home.At({0, 2});
    ASSERT_TRUE(home.Draw({0, 3}, {1, 3}) && home.Draw({1, 3}, {1, 4}));
    const auto front = home.At({.5f, 3}), side = home.At({1, 3.5f});
    side->SetLocked(true);
    for (const float length : {.6f, 1.2f}) {
        ASSERT_TRUE(WallSizes::TrySetLength(front, length, true));
        EXPECT_EQ(outer->Center().x, 0);
        EXPECT_NEAR(home.Shown(front).GetLength(IChangeLengthController::Length), length, 1e-4f);
    }
}

TEST(WallChanges, ATypedWallLeavesTheRoomWhereItIsThatWasTypedBefore) {
    for (const bool isDrawn : {false, true}) {
        SCOPED_TRACE(isDrawn);
        Home home(PlanOfRooms(2));
        for (Wall* wall : home.level.Walls()) wall->SetLocked(isDrawn);
        const auto outer = home.At({0, 2}), between = home.At({4, 2}), next = home.At({6, 0});
        ASSERT_TRUE(WallSizes::TrySetLength(home.At({2, 0}), 3.5f, true));
        const Vec2 place = between->Center();
        EXPECT_LT(place.x, 3.9f) << "the wall between, not the house";
        ASSERT_TRUE(WallSizes::TrySetLength(next, 5, true));
        EXPECT_EQ(outer->Center().x, 0);
        EXPECT_EQ(between->Center(), place);
    }
}

TEST(WallChanges, BothFacesOfAWallAtAFreeCornerTakeATypedLength) {
    Home home(PlanOfRooms());
    ASSERT_TRUE(home.Draw({6, 1}, {9, 1}) && home.Draw({9, 1}, {9, 3}));
    const auto wall = home.At({7.5f, 1});
    for (const auto& [isPrimary, length] : {std::pair(true, 2.5f), {false, 2.2f}}) {
        ASSERT_TRUE(WallSizes::TrySetLength(wall, length, isPrimary)) << isPrimary;
        const bool isFront = home.Shown(wall).Front()->IsPrimaryLength() == isPrimary;
        EXPECT_NEAR(PlanSpan::Of(isFront ? *wall->Front() : *wall->Back())->SettledLength(), length, 1e-4f);
    }
}

// In each plan the last wall is drawn over the one before it.
TEST(WallChanges, NoTwoWallsAreInTheSamePlace) {
    const std::vector<std::pair<Vec2, Vec2>> plans[] = {
        // from just beside the corner, and on past the other one
        {{{0, 3}, {3, 3}}, {{3, 3}, {3, 0}}, {{3, 2.997f}, {3, -2}}},
        // past a corner that it bends to
        {{{2, 3}, {2, 0}}, {{2.06f, .006f}, {4, -3}}, {{2, 0}, {2.06f, .006f}}, {{2, 0}, {5, 0}}}};
    for (const auto& walls : plans) {
        Home home(PlanOfRooms());
        DrawAnew(home, walls);
        EXPECT_EQ(FaultsOf(home), "");
    }
}

// The free end of one of them comes to the drawn one's, where the other one is already.
TEST(WallChanges, AWallThatBringsTwoOthersTogetherLeavesOneOfThem) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{1, 0}, {1, 3}}, {{4, .5f}, {1, .5f}}, {{4.15f, 2.9f}, {4, .5f}}});
    home.level.Walls().Add(ProjectHelper::CreateWall({4.02f, .85f}, {4.15f, 2.9f}, 3, .4f, nullptr, true, true));
    ASSERT_TRUE(home.Draw({4, .5f}, {.8f, 2.1f}, .4f, .4f));
    EXPECT_EQ(FaultsOf(home), "");
}

TEST(WallChanges, ATypedWallThatIsAllButStraightLeavesTheNextOneStraight) {
    Home home(PlanOfRooms());
    ASSERT_TRUE(home.Draw({0, 2}, {1.5f, 2}) && home.Draw({1.5f, 2}, {2.5f, 2.0007f}));
    ASSERT_TRUE(home.Draw({2.5f, 2.0007f}, {4, 2.0007f}));
    ASSERT_TRUE(WallSizes::TrySetLength(home.At({2, 2.00035f}), 1.8f, true));
    EXPECT_EQ(home.level.Walls().FindAll([](const Wall& wall) { return !IsOrthogonal(wall); }).size(), 1u);
}

// It crosses the straight one just before its end, below which that one's free end is.
TEST(WallChanges, AWallThatEndsJustBesideAStraightOnesLineLeavesItStraight) {
    Home home(PlanOfRooms());
    ASSERT_TRUE(home.Draw({4, 2}, {1.5f, 2}));
    ASSERT_TRUE(home.Draw({2.5f, .5f}, {1.53f, 2.006f}, .4f, .4f));
    const auto slanted = home.level.Walls().FindAll([](const Wall& wall) { return !IsOrthogonal(wall); });
    ASSERT_EQ(slanted.size(), 1u);
    EXPECT_EQ(slanted[0]->End().y, 2);
}

TEST(WallChanges, ARoomIsNotPushedFlat) {
    for (const float way : {1.6f, -1.6f}) {
        Home home(PlanOfRooms());
        DrawAnew(home, {{{-1.02f, 4}, {7.2f, 1.78f}}, {{7.2f, 1.78f}, {7.2f, 0}}, {{7.2f, 0}, {-1.02f, 4}}});
        const Ref<Wall> wall = home.At({3.09f, 2});
        WallSizes::TryMoveWall(wall, wall->Normal() * way);
        EXPECT_EQ(FaultsOf(home), "");
        EXPECT_EQ(home.Count(), "1 rooms, 3 walls");
    }
}

// The corner at the slanted wall comes to the free-standing one, which has to stay as it is.
TEST(WallChanges, ARoomSizeLeavesAWallStraightThatACornerComesTo) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {2, 0}},
                    {{2, 0}, {4, 2}},
                    {{4, 2}, {4, 4}},
                    {{4, 4}, {0, 4}},
                    {{0, 4}, {0, 0}},
                    {{.5f, 2}, {3.6f, 2}}});
    Ref<Room> against;
    Room& room = *home.level.Rooms()[0];
    ASSERT_TRUE(RoomSizes::TrySet(room, 0, 2.8f, against));
    EXPECT_NEAR(PlanSpan::Of(room, home.Shown(), 0)->SettledLength(), 2.8f, 1e-4f);
    EXPECT_NO_THROW(home.At({1.75f, 2})) << "from where it began to the corner";
    EXPECT_EQ(FaultsOf(home), "");
}

TEST(WallChanges, AFreeEndThatComesToACornerLaysNoWallOntoAnother) {
    Home home(PlanOfRooms());
    home.level.Walls().Clear(), home.level.Rooms().Clear();
    const auto add = [&](Vec2 from, Vec2 to) {
        const auto wall = ProjectHelper::CreateWall(from, to, 3, .4f, nullptr, true, true);
        home.level.Walls().Add(wall);
        return wall;
    };
    const Vec2 corner(5.0945f, .9387f), next(3.3493f, .9387f), top(2.4717f, 3.0345f);
    const auto wall = add(top, next);
    add(corner, next), add(corner, top);
    const auto free = add(corner, {3.3645f, 1.1658f});
    add({6.7293f, 4.827f}, corner), add(next, {3.6468f, .2284f});
    AddRooms(home.level);
    ASSERT_TRUE(WallSizes::TrySetLength(wall, 1.1621f, true));
    for (const Wall* one : home.level.Walls())
        for (const Wall* other : home.level.Walls())
            EXPECT_TRUE(one == other || !VectorUtils::Equal(one->Center(), other->Center()));
    EXPECT_FALSE(home.level.Walls().Contains(free));
}

// 3.8 m is what the room shows between its walls.
TEST(WallChanges, AWallThatIsTypedAsLongAsItsRoomIsWideDividesThat) {
    for (const auto& [length, rooms] :
         {std::pair(3.7f, 1), {3.797f, 2}, {3.8f, 2}, {3.803f, 2}, {3.85f, 0}, {3.95f, 0}}) {
        SCOPED_TRACE(length);
        Home home(PlanOfRooms());
        ASSERT_TRUE(home.Draw({0, 2}, {3.2f, 2}));
        const Ref<Wall> wall = home.At({1.6f, 2});
        const std::string before = home.Text();
        EXPECT_EQ(WallSizes::TryTypeLength(wall, length, true), rooms > 0);
        if (rooms == 0) EXPECT_EQ(Difference(home.Text(), before), "") << "no other wall makes way for a free end";
        else EXPECT_EQ(home.level.Rooms().Count(), rooms);
        EXPECT_EQ(FaultsOf(home), "");
        for (const PlanSpan& each : PlanSpan::Typed(home.Shown())) EXPECT_TRUE(each.IsAsTyped());
        if (rooms < 2) continue;
        EXPECT_AT(wall->End(), 4, 2);
        EXPECT_TRUE(WallSizes::TryTypeLength(wall, 3, true));
        EXPECT_AT(wall->End(), 3.1f, 2) << "it was mistyped";
        EXPECT_EQ(home.level.Rooms().Count(), 1);
    }
    Home home(PlanOfRooms());
    const auto wall = ProjectHelper::CreateWall({.1f, 2}, {3.5f, 2}, 3, .2f, nullptr, true, true);
    home.level.Walls().Add(wall);
    EXPECT_TRUE(WallSizes::TryTypeLength(wall, 3.8f, true));
    EXPECT_EQ(home.Count(), "2 rooms, 7 walls") << "it meets both walls";
}

// The front of a house goes on behind a bay: a typed size moves all of it, or its other end.
TEST(WallChanges, ABayKeepsItsShapeAndTheFrontBesideItItsLine) {
    const auto sizeOf = [](const Home& home, Vec2 place, int axis) {
        return PlanSpan::Of(*home.Shown().Plan().RoomAt(place), home.Shown(), axis)->SettledLength();
    };
    const auto type = [](const Ref<Wall>& wall, float metres) {
        const WallController& shown = Home::Shown(wall);
        return WallSizes::TryTypeLength(wall, metres,
                                        shown.Front()->IsPrimaryLength() != shown.Front()->IsExternalWallSide());
    };
    for (const Vec2 side : {Vec2(0, 2), Vec2(6, 2)}) {
        Home home("BayWindow1");
        ASSERT_TRUE(type(home.At(side), 4.5f));
        EXPECT_NEAR(sizeOf(home, {3, 2}, 1), 5.5f, .001f) << "with the bay";
        EXPECT_EQ(home.Count(), "1 rooms, 8 walls");
        // Each side may have its own length.
        const Ref<Wall> other = home.At({6 - side.x, home.At({3, 0})->Start().y + 2.35f});
        ASSERT_TRUE(type(other, 4));
        EXPECT_NEAR(other->Length(), 4.2f, .001f);
        EXPECT_EQ(PlanSpan::Typed(home.Shown()).size(), 2u);
    }
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {5.67f, 0}},
                    {{5.67f, 0}, {5.67f, 8}},
                    {{5.67f, 8}, {0, 8}},
                    {{0, 8}, {0, 0}},
                    {{0, 4}, {5.67f, 4}},
                    {{0, 5}, {-.8f, 5.5f}},
                    {{-.8f, 5.5f}, {-.8f, 6.8f}},
                    {{-.8f, 6.8f}, {0, 7.3f}}});
    ASSERT_TRUE(WallCorners::Remove(home.At({0, 6.15f})));
    ASSERT_TRUE(type(home.At({2.835f, 8}), 6));
    EXPECT_NEAR(sizeOf(home, {2, 6}, 0), 6.8f, .001f);
    EXPECT_NEAR(sizeOf(home, {2, 2}, 0), 6, .001f);
    // The front is held by what was typed, so the bay gets deeper.
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TryType(*home.Shown().Plan().RoomAt({2, 6}), 0, 7, against));
    EXPECT_NEAR(sizeOf(home, {2, 2}, 0), 6, .001f);
    EXPECT_EQ(home.Count(), "2 rooms, 11 walls");
}

TEST(WallChanges, ALowWallGetsATypedLengthAndStaysAtItsWall) {
    // The last two were pushed against its face.
    for (const auto& [from, to] : {std::pair(Vec2(0, 2), Vec2(3, 2)),
                                   {{3, 2}, {0, 2}},
                                   {{1, 2}, {3, 2}},
                                   {{.1f, 2}, {3, 2}},
                                   {{3, 2}, {.1f, 2}}}) {
        SCOPED_TRACE(Point(from).ToString());
        Home home(PlanOfRooms());
        ASSERT_TRUE(home.Draw(from, to));
        const Ref<Wall> wall = home.At((from + to) / 2.f);
        WallController& shown = Home::Shown(wall);
        const Vec3 size = shown.GetUserDimensions();
        shown.SetDimensions({size.x, 1, size.z});
        const std::string before = home.Text(), others = home.Count();
        EXPECT_FALSE(WallSizes::TryTypeLength(wall, 4.5f, true)) << "it would leave the house";
        EXPECT_EQ(Difference(home.Text(), before), "");
        for (const float length : {1.f, 2.5f}) {
            EXPECT_TRUE(WallSizes::TryTypeLength(wall, length, true));
            EXPECT_NEAR(shown.GetLength(IChangeLengthController::Length), length, 1e-4f);
        }
        EXPECT_EQ(std::min(wall->Start().x, wall->End().x), std::min(from.x, to.x));
        EXPECT_EQ(home.Count(), others);
    }
}

TEST(WallChanges, ALowWallStillStandsAtTheOneThatHasMoved) {
    for (const bool isTyped : {false, true})
        for (const float by : {.5f, -.5f}) {
            Home home(PlanOfRooms());
            const auto low = ProjectHelper::CreateWall({2, 2}, {.1f, 2}, 1, .1f, nullptr, true, true);
            home.history.OpenTransaction();
            home.level.Walls().Add(low);
            home.history.CommitTransaction();
            const std::string before = home.Text();
            Ref<Room> against;
            EXPECT_TRUE(isTyped ? RoomSizes::TryType(*home.level.Rooms()[0], 0, 3.8f + by, against)
                                : home.Move(home.At({0, 2}), {-by, 0}, Center));
            EXPECT_EQ(low->Start(), Vec2(2, 2));
            EXPECT_LT(glm::distance(low->End(), Vec2(.1f - by, 2)), .001f);
            home.history.Undo();
            EXPECT_EQ(Difference(home.Text(), before), "");
        }
}

TEST(WallChanges, ALowWallStaysWhereTheOneBesideItHasTurnedAway) {
    Home home(PlanOfRooms());
    ASSERT_TRUE(home.Draw({2, 0}, {2, 2}));
    const auto low = ProjectHelper::CreateWall({2, 1.5f}, {3, 1.5f}, 1, .1f, nullptr, true, true);
    home.history.OpenTransaction();
    home.level.Walls().Add(low);
    home.history.CommitTransaction();
    EXPECT_TRUE(home.Move(home.At({2, 1}), {-1.6f, -1.5f}, End));
    EXPECT_EQ(low->Start(), Vec2(2, 1.5f));
}

// The other room's face of the wall may be the one that counts when it is set again.
TEST(WallChanges, ALengthThatWasTypedInOneRoomStaysThereWhenASizeIsCorrectedFromTheNext) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {6, 0}},
                    {{6, 0}, {6, 6}},
                    {{6, 6}, {0, 6}},
                    {{0, 6}, {0, 0}},
                    {{2.4f, 0}, {2.4f, 2.7f}},
                    {{2.4f, 2.7f}, {0, 2.7f}}});
    const Ref<Room> closet = home.Shown().Plan().RoomAt({1, 1}), hall = home.Shown().Plan().RoomAt({5, 5});
    const Ref<Wall> wall = home.At({2.4f, 1.35f});
    const auto& besideHall = home.Shown().Plan().Of(*hall).shape.wallSides;
    const Ref<WallSide> face = std::ranges::count(besideHall, wall->Front()) > 0 ? wall->Front() : wall->Back();
    Ref<Room> against;
    home.viewedRoom = closet;
    ASSERT_TRUE(RoomSizes::TryType(*closet, 0, 2.5f, against));
    home.viewedRoom = hall;
    const auto* side = AbstractController::For<WallSideController>(face.Get());
    ASSERT_TRUE(WallSizes::TryTypeLength(wall, 2.1f, side->IsPrimaryLength()));
    ASSERT_NEAR(PlanSpan::Of(*face)->SettledLength(), 2.1f, .001f);
    home.viewedRoom = closet;
    ASSERT_TRUE(RoomSizes::TryType(*closet, 0, 2.05f, against));
    EXPECT_NEAR(PlanSpan::Of(*face)->SettledLength(), 2.1f, .001f);
}

TEST(WallChanges, PiecesOfAHiddenWallCanBeDrawnAndStayHiddenWhenItChanges) {
    Home home(PlanOfRooms(2));
    const auto hide = [&](const Ref<Wall>& wall) {
        home.history.OpenTransaction();
        wall->SetIsHidden(true);
        home.history.CommitTransaction();
    };
    hide(home.At({4, 2}));
    ASSERT_TRUE(home.Draw({4, 0}, {4, 1.5f}));
    EXPECT_FALSE(home.At({4, .75f})->IsHidden());
    EXPECT_TRUE(home.At({4, 2.75f})->IsHidden());
    home.history.Undo();

    const Ref<Wall> wall = home.At({4, 2});
    ASSERT_TRUE(PlanEdit(home.Shown()).Split(wall, {4, 1}));
    const Ref<Wall> piece = home.At({4, .5f});
    const WallTip corner{piece, piece->Start().y > .5f ? Start : End};
    ASSERT_TRUE(WallCorners::RemoveCorner(corner));
    EXPECT_TRUE(home.At({4, 2})->IsHidden());
}

TEST(WallChanges, ALowWallGetsNoTypedLengthThatLeadsIntoTheNextWall) {
    Home home(PlanOfRooms());
    ASSERT_TRUE(home.Draw({0, 2}, {1, 2}) && home.Draw({1.5f, 2}, {3, 2}));
    const Ref<Wall> wall = home.At({.5f, 2});
    WallController& shown = Home::Shown(wall);
    const Vec3 size = shown.GetUserDimensions();
    shown.SetDimensions({size.x, 1, size.z});
    const std::string before = home.Text();
    for (const float length : {1.6f, 2.5f, 3.5f}) {
        EXPECT_FALSE(WallSizes::TryTypeLength(wall, length, true)) << length;
        EXPECT_EQ(Difference(home.Text(), before), "");
    }
    EXPECT_TRUE(WallSizes::TryTypeLength(wall, 1.2f, true));
    WallController& next = Home::Shown(home.At({2.25f, 2}));
    next.SetDimensions({next.GetUserDimensions().x, 1, size.z});
    EXPECT_FALSE(WallSizes::TryTypeLength(wall, 1.8f, true)) << "into another low one";
}

TEST(WallChanges, ARoomThatComesBackHasWhatWasTypedForIt) {
    Home home(PlanOfRooms());
    const Ref<Room> room = home.level.Rooms()[0];
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TryType(*room, 0, 4, against));
    const std::string before = home.Text();
    const auto span = PlanSpan::Of(*room, home.Shown(), 0);
    EXPECT_FALSE(PlanEdit::Try([&] {
        home.level.Rooms().Remove(room);
        span->SetTyped(0);
        return false;
    }));
    EXPECT_EQ(Difference(home.Text(), before), "");
}

TEST(WallChanges, AShortWallThatIsLeftAloneIsNotTurnedRound) {
    Home home(PlanOfRooms());
    home.level.Walls().Clear(), home.level.Rooms().Clear();
    const auto add = [&](Vec2 from, Vec2 to, float depth) {
        const auto wall = ProjectHelper::CreateWall(from, to, 3, depth, nullptr, true, true);
        home.level.Walls().Add(wall);
        return wall;
    };
    const Vec2 corner(3.357f, 4.219f), end(3.346f, 4.2157f);
    const auto removed = add(end, {1.746f, 4.2157f}, .24f);
    add(end, corner, .4f), add(corner, {8.057f, 5.754f}, .4f);
    add({3.656f, 5.326f}, corner, .24f), add(corner, {2.546f, 1.216f}, .24f);
    ASSERT_TRUE(WallCorners::Remove(removed));
    EXPECT_FALSE(HasWallsInOthers(home));
}

// It grows along a free one that begins at its corner.
TEST(WallChanges, ATypedSizeTurnsNoWallIntoAnother) {
    for (const float metres : {1.7f, 1.8f, 1.9f}) {
        SCOPED_TRACE(metres);
        Home home(PlanOfRooms());
        DrawAnew(home,
                 {{{4, 0}, {0, 0}}, {{0, 0}, {0, 1}}, {{0, 1}, {3.5f, 1}}, {{3.5f, 1}, {4, 0}}, {{4, 0}, {3, 4}}});
        ASSERT_EQ(home.Count(), "1 rooms, 5 walls");
        Ref<Room> against;
        RoomSizes::TryType(*home.level.Rooms()[0], 1, metres, against);
        EXPECT_FALSE(HasWallsInOthers(home));
    }
}

TEST(WallChanges, ASlantedWallAndTheDepthOfItsRoomAreTypedInAnyOrder) {
    for (const bool isDepthFirst : {true, false}) {
        SCOPED_TRACE(isDepthFirst);
        Home home(PlanOfRooms());
        DrawAnew(home,
                 {{{0, 0}, {8.7f, 0}}, {{8.7f, 0}, {9.75f, 2.8f}}, {{9.75f, 2.8f}, {0, 2.8f}}, {{0, 2.8f}, {0, 0}}});
        const Ref<Room> room = home.viewedRoom = home.level.Rooms()[0];
        const Ref<Wall> wall = home.At({9.225f, 1.4f});
        const WallSide& face = Home::Shown(wall).ActiveRoomSide()->Side();
        const auto typeWall = [&](float metres) {
            return WallSizes::TryTypeLength(wall, metres, Home::Shown(wall).ActiveRoomSide()->IsPrimaryLength());
        };
        const auto typeDepth = [&](float metres) {
            Ref<Room> against;
            return RoomSizes::TryType(*room, 1, metres, against);
        };
        const float length = std::round(PlanSpan::Of(face)->SettledLength() * 100) / 100 + .02f;
        EXPECT_TRUE(isDepthFirst ? typeDepth(2.5f) && typeWall(length) : typeWall(length) && typeDepth(2.5f));
        EXPECT_NEAR(PlanSpan::Of(face)->SettledLength(), length, 5e-4f);
        EXPECT_NEAR(PlanSpan::Of(*room, home.Shown(), 1)->SettledLength(), 2.5f, 5e-4f);
    }
}

// Walls that meet it from the other side divide the slanted partition: its pieces keep their line and length.
TEST(WallChanges, ATypedSlantedPartitionStaysStraightWhenTheRoomsBesideItAreTyped) {
    struct Plan {
        Vec2 size, top, bottom;
        std::vector<std::pair<Vec2, Vec2>> partitions;
        Vec2 room;                                                 // in which the slanted one is typed
        std::vector<std::pair<std::optional<Vec2>, float>> typed;  // widths of the rooms there, or that length
    };
    const Plan plans[] = {
        {{9, 6},
         {4, 0},
         {5, 6},
         {{{13.f / 3, 2}, {9, 2}}},
         {1, 3},
         {{{}, 5.78f}, {{{8, 5}}, 4.81f}, {{{8, 1}}, 5.29f}}},
        {{8.51f, 5.61f},
         {4.09f, 0},
         {4.59f, 5.61f},
         {{{4.289644f, 2.24f}, {8.51f, 2.24f}}, {{0, 3.71f}, {4.4206595f, 3.71f}}},
         {7, 4},
         {{{{7, 1}}, 4.19f}, {{}, 3.22f}, {{{7, 4}}, 3.99f}}},
    };
    for (const auto& [size, top, bottom, partitions, place, typed] : plans) {
        SCOPED_TRACE(size.x);
        Home home(PlanOfRooms());
        DrawAnew(home, {});
        const std::vector<Vec2> outline{{0, 0}, {size.x, 0}, size, {0, size.y}, {0, 0}};
        for (size_t i = 1; i < outline.size(); i++) ASSERT_TRUE(home.Draw(outline[i - 1], outline[i], .3f));
        ASSERT_TRUE(home.Draw(top, bottom, .12f));
        for (const auto& [from, to] : partitions) ASSERT_TRUE(home.Draw(from, to, .12f));
        const auto& shape = home.Shown().Plan().Of(*home.Shown().Plan().RoomAt(place)).shape;
        const auto slanted = std::ranges::find_if(shape.walls, [](const auto& wall) { return !IsOrthogonal(*wall); });
        const Ref<WallSide> face = shape.wallSides[size_t(slanted - shape.walls.begin())];
        Ref<Room> against;
        float length = 0;
        for (const auto& [at, metres] : typed) {
            if (at) {
                const Ref<Room> room = home.Shown().Plan().RoomAt(*at);
                EXPECT_TRUE(RoomSizes::TryType(*room, 0, metres, against));
                EXPECT_NEAR(PlanSpan::Of(*room, home.Shown(), 0)->SettledLength(), metres, 5e-4f);
            } else {
                ASSERT_TRUE(WallSizes::TrySetLineLength(*face, length = metres));
            }
            const auto line = PlanSpan::OfLine(*face);
            ASSERT_TRUE(line) << "it has bent for " << metres;
            if (length > 0) EXPECT_NEAR(line->SettledLength(), length, 5e-4f);
        }
    }
}

// It slides along its own slanted wall, which begins at the partition: the other room stays whole.
TEST(WallChanges, TheWidthOfASlantedRoomMovesItsOuterWallRatherThanTheNextRoom) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{1, 0}, {5, 0}},
                    {{5, 0}, {7, 2}},
                    {{7, 2}, {7, 4}},
                    {{7, 4}, {0, 4}},
                    {{0, 4}, {0, 1}},
                    {{0, 1}, {1, 0}},
                    {{5, 0}, {5, 4}}});
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TryType(*home.Shown().Plan().RoomAt({2, 2}), 0, 4.8f, against));
    const Ref<Wall> far = home.At({.5f, .5f});
    const float length = far->Length();
    ASSERT_TRUE(RoomSizes::TryType(*home.Shown().Plan().RoomAt({6, 3}), 0, 1.87f, against));
    EXPECT_NEAR(far->Length(), length, 1e-4f);
}

// Two rooms below a hall, whose sizes leave the wall between them a few millimetres less than it had.
TEST(WallChanges, TheShortSideOfASlantedRoomIsTypedAfterThatsSize) {
    for (const float metres : {3.65f, 3.71f}) {
        Home home(PlanOfRooms());
        DrawAnew(home, {});
        for (const auto& [from, to, depth] : {std::tuple(Vec2(0, 0), Vec2(8.7f, 0), .3f),
                                              {{8.7f, 0}, {9.75f, 2.8f}, .3f},
                                              {{9.75f, 2.8f}, {9.75f, 4.2f}, .3f},
                                              {{9.75f, 4.2f}, {0, 4.2f}, .3f},
                                              {{0, 4.2f}, {0, 0}, .3f},
                                              {{0, 2.8f}, {9.75f, 2.8f}, .12f},
                                              {{4.9f, 0}, {4.9f, 2.8f}, .12f}})
            ASSERT_TRUE(home.Draw(from, to, depth));
        Ref<Room> against;
        const auto type = [&](Vec2 at, int axis, float length) {
            return RoomSizes::TryType(*home.Shown().Plan().RoomAt(at), axis, length, against);
        };
        ASSERT_TRUE(type({5, 3.5f}, 0, 9.4f) && type({2, 1.5f}, 0, 4.63f) && type({7, 1.5f}, 0, 4.63f));
        const Ref<Room> room = home.Shown().Plan().RoomAt({7, 1.5f});
        home.viewedRoom = room;
        const auto& shape = home.Shown().Plan().Of(*room).shape;
        const auto side = std::ranges::find_if(shape.wallSides, [](const auto& face) {
            return AbstractController::For<WallSideController>(face.Get())->Center3().z < .3f;
        });
        const Ref<WallSide> face = *side;
        const Ref<Wall> wall = shape.walls[size_t(side - shape.wallSides.begin())];
        const auto* shown = AbstractController::For<WallSideController>(face.Get());
        EXPECT_TRUE(WallSizes::TryTypeLength(wall, metres, shown->IsPrimaryLength()));
        EXPECT_NEAR(PlanSpan::Of(*face)->SettledLength(), metres, 5e-4f);
        for (const auto& [at, width] : {std::pair(Vec2(5, 3.5f), 9.4f), {{2, 1.5f}, 4.63f}, {{7, 1.5f}, 4.63f}})
            EXPECT_NEAR(PlanSpan::Of(*home.Shown().Plan().RoomAt(at), home.Shown(), 0)->SettledLength(), width, 5e-4f);
    }
}

// Other walls go on in the line between them.
TEST(WallChanges, TwoSidesOfARoomAroundAClosetHaveOneLength) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 0}, {5, 0}},
                    {{5, 0}, {5, 6}},
                    {{5, 6}, {0, 6}},
                    {{0, 6}, {0, 0}},
                    {{0, 2}, {1.5f, 2}},
                    {{1.5f, 2}, {1.5f, 4}},
                    {{1.5f, 4}, {0, 4}}});
    Ref<Room> against;
    const Ref<Room> room = home.Shown().Plan().RoomAt({4, 3});
    home.viewedRoom = room;
    ASSERT_TRUE(home.TypeLater(room, 0, 4.8f));
    for (const float y : {0.f, 6.f}) {
        home.history.Clear();
        const Ref<Wall> wall = home.At({home.At({2.5f, y})->Center().x, y});
        const bool isFrontInside = !Home::Shown(wall).Front()->IsExternalWallSide();
        const auto* side = isFrontInside ? Home::Shown(wall).Front() : Home::Shown(wall).Back();
        EXPECT_TRUE(WallSizes::TryTypeLength(wall, y == 0 ? 5.1f : 4.9f, side->IsPrimaryLength())) << y;
        if (y == 0) ASSERT_TRUE(home.TypeLater(room, 0, 4.8f));
    }
}

// Not even where another one would come instead.
TEST(WallChanges, NoTypedLengthOpensARoom) {
    Home home(PlanOfRooms());
    home.level.Walls().Clear(), home.level.Rooms().Clear();
    const auto add = [&](Vec2 from, Vec2 to, float depth = .2f) {
        const auto wall = ProjectHelper::CreateWall(from, to, 3, depth, nullptr, true, true);
        home.level.Walls().Add(wall);
        return wall;
    };
    const Vec2 top(4, 4), side(4.141374f, .7093556f), right(4.547518f, 1.572511f), front(4.034907f, .0069357f),
        corner(3.676714f, 0), below(4.967149f, -2.866479f);
    const auto wall = add({1.2f, 0}, {1.2f, 4});
    add({1.2f, 4}, top), add(top, side), add(side, right), add({5.414f, .586f}, {4.765f, .152f});
    add({4.765f, .152f}, front), add({4.0098386f, 0}, corner), add({3.6425f, .076f}, corner, .08f);
    add(corner, below, .08f)->SetLocked(true), add(corner, {1.2f, 0}, .4f)->SetLocked(true);
    add({3.2942629f, 2.2897952f}, front, .24f), add(front, below, .24f);
    add(right, {5.414f, 3.414f}), add(right, {5.414f, .586f}), add(top, {7.2f, 4}, .08f);
    AddRooms(home.level);
    const Ref<Room> room = home.level.Rooms()[0];
    const auto width = PlanSpan::Of(*room, home.Shown(), 0);
    width->SetTyped(width->SettledLength());
    WallSizes::TrySetLength(wall, 2.89f, true);
    EXPECT_TRUE(home.level.Rooms().Contains(room));
}

// The step that a moved wall leaves is as thick as the next one, and then the door beside it has no place.
TEST(WallChanges, AStepGetsNoThicknessThatCoversADoor) {
    Home home(PlanOfRooms());
    home.level.Walls().Clear(), home.level.Rooms().Clear();
    const auto add = [&](Vec2 from, Vec2 to, float depth = .12f) {
        const auto wall = ProjectHelper::CreateWall(from, to, 3, depth, nullptr, true, true);
        home.level.Walls().Add(wall);
        return wall;
    };
    const Vec2 corner(5.66f, 4.14f), top(5.66f, 5.92378f), beside(5.233f, 4.14f);
    const auto moved = add(corner, {9, 4.14f}), carrier = add(corner, top);
    add(top, {5.66f, 10}, .4f), add({5.66f, 10}, {9, 10}), add({9, 10}, {9, 4.14f});
    add(corner, beside), add(beside, top, .4f);
    AddRooms(home.level);
    home.Hang<Opening>(carrier, {5.66f, 4.51f}, true, .6f);
    ASSERT_EQ(FaultsOf(home), "");
    EXPECT_TRUE(WallSizes::TryMoveWall(moved, {0, 1.6f}));
    EXPECT_EQ(FaultsOf(home), "");
}

TEST(WallChanges, ASlantedWallThatBeginsAtAPartitionIsMovedBothWays) {
    for (const auto& [by, corner] : {std::pair(.3f, Vec2(3.4243f, 0)), {-.3f, {3, .4243f}}}) {
        SCOPED_TRACE(by);
        Home home(PlanOfRooms());
        DrawAnew(home, {{{0, 0}, {3, 0}},
                        {{3, 0}, {5, 2}},
                        {{5, 2}, {5, 4}},
                        {{5, 4}, {0, 4}},
                        {{0, 4}, {0, 0}},
                        {{3, 0}, {3, 4}}});
        const auto slanted = home.At({4, 1});
        ASSERT_TRUE(home.Move(slanted, Normalized(Vec2(1, -1)) * by, Center));
        EXPECT_AT(slanted->Start(), corner.x, corner.y);
        EXPECT_EQ(home.Count(), "2 rooms, 8 walls");
        EXPECT_EQ(home.level.Walls().FindAll([](const Wall& wall) { return !IsOrthogonal(wall); }).size(), 1);
    }
}

// Beyond the short wall there is no place for its end.
TEST(WallChanges, ASlantedWallThatPassesTheNextOneLosesNoRoom) {
    Home home(PlanOfRooms());
    DrawAnew(home, {{{0, 1}, {2.5f, 1}},
                    {{2.5f, 1}, {2.5f, 0}},
                    {{2.5f, 0}, {3, 0}},
                    {{3, 0}, {5, -2}},
                    {{5, -2}, {8, -2}},
                    {{8, -2}, {8, 4}},
                    {{8, 4}, {0, 4}},
                    {{0, 4}, {0, 1}},
                    {{3, 0}, {3, 4}}});
    for (const float by : {.3f, .4f, .8f, 1.5f}) {
        const bool isDone = home.Move(home.At({4, -1}), Normalized(Vec2(-1, -1)) * by, Center);
        EXPECT_EQ(home.level.Rooms().Count(), 2) << by;
        if (isDone) home.history.Undo();
    }
}

// Drawn by eye, with a slanted wall that begins at a partition. Its length is typed last.
TEST(WallChanges, RoomsWithCutCornersHaveWhatWasTypedInAnyOrder) {
    struct Flat {
        std::vector<std::pair<std::vector<Vec2>, float>> walls;  // decimetres; and how thick, metres
        std::vector<std::pair<Vec2, Vec2>> rooms;                // the last one is the corner
        float slanted;
    };
    const Flat flats[] = {
        {{{{{9, 24}, {24, 9}, {59, 9}, {59, 39}, {89, 39}, {104, 54}, {104, 79}, {9, 79}, {9, 24}}, .3f},
          {{{9, 39}, {59, 39}}, .12f},
          {{{34, 39}, {34, 79}}, .12f},
          {{{59, 39}, {59, 79}}, .12f},
          {{{89, 39}, {89, 79}}, .12f}},
         {{{4, 3}, {4.7f, 2.79f}},
          {{2, 6}, {2.29f, 3.79f}},
          {{5, 6}, {2.38f, 3.79f}},
          {{7, 6}, {2.88f, 3.7f}},
          {{9.5f, 7}, {1.29f, 3.58f}}},
         1.82f},
        {{{{{1.5f, 1.5f}, {68.5f, 1.5f}, {98.5f, 16.5f}, {98.5f, 78.5f}, {1.5f, 78.5f}, {1.5f, 1.5f}}, .3f},
          {{{1.5f, 36.5f}, {98.5f, 36.5f}}, .12f},
          {{{1.5f, 49.5f}, {98.5f, 49.5f}}, .12f},
          {{{38.5f, 1.5f}, {38.5f, 36.5f}}, .12f},
          {{{68.5f, 1.5f}, {68.5f, 36.5f}}, .12f},
          {{{53.5f, 49.5f}, {53.5f, 78.5f}}, .12f}},
         {{{2, 2}, {3.49f, 3.29f}},
          {{5, 2}, {2.88f, 3.29f}},
          {{5, 4.3f}, {9.4f, 1.18f}},
          {{2, 6}, {4.99f, 2.69f}},
          {{7, 6}, {4.29f, 2.69f}},
          {{8.5f, 3}, {2.79f, 3.24f}}},
         3.12f}};
    UnitsList::UsedUnit().Set([] { return UnitsList::GetUnit("m", 0); });
    for (unsigned round = 0; round < 16; round++) {
        SCOPED_TRACE(round);
        const auto& [walls, sizes, slantedLength] = flats[round % 2];
        std::mt19937 chance(round);
        std::map<std::pair<int, float>, float> lines;
        const auto drawn = [&](Vec2 place) {
            for (const int axis : {0, 1}) {
                const float missed = float(int(chance() % 9) - 4) / 100;
                place[axis] = lines.try_emplace({axis, place[axis]}, place[axis] / 10 + missed).first->second;
            }
            return place;
        };
        Home home(PlanOfRooms());
        DrawAnew(home, {});
        for (const auto& [way, depth] : walls)
            for (size_t i = 1; i < way.size(); i++) {
                const Vec2 from = drawn(way[i - 1]), to = drawn(way[i]);
                ASSERT_TRUE(home.Draw(from, to, depth));
            }
        const std::string count = home.Count();
        std::vector<std::tuple<Ref<Room>, int, float>> lengths;
        for (const auto& [place, size] : sizes)
            for (const int axis : {0, 1}) lengths.emplace_back(home.Shown().Plan().RoomAt(place), axis, size[axis]);
        std::ranges::shuffle(lengths, chance);
        Ref<Room> against;
        for (const auto& [room, axis, metres] : lengths)
            EXPECT_TRUE(RoomSizes::TryType(*room, axis, metres, against)) << metres;

        const Ref<Room> corner = home.Shown().Plan().RoomAt(sizes.back().first);
        home.viewedRoom = corner;
        const auto& shape = home.Shown().Plan().Of(*corner).shape;
        const auto slanted = std::ranges::find_if(shape.walls, [](const auto& wall) { return !IsOrthogonal(*wall); });
        const Ref<WallSide> face = shape.wallSides[size_t(slanted - shape.walls.begin())];
        const bool isPrimary = AbstractController::For<WallSideController>(face.Get())->IsPrimaryLength();
        EXPECT_TRUE(WallSizes::TryTypeLength(*slanted, slantedLength, isPrimary, &against));
        const auto expectRead = [](const std::optional<PlanSpan>& span, float metres) {
            ASSERT_TRUE(span);
            EXPECT_EQ(Distance(span->SettledLength()).ToStringMeters(), Distance(metres).ToStringMeters());
        };
        expectRead(PlanSpan::Of(*face), slantedLength);
        for (const auto& [room, axis, metres] : lengths) expectRead(PlanSpan::Of(*room, home.Shown(), axis), metres);
        EXPECT_EQ(home.Count(), count) << "a step";
    }
    UnitsList::UsedUnit().Reset();
}

// The wall on the left comes to within a third of a millimetre of the next one's line.
TEST(WallChanges, ATypedSizePullsNoStraightWallAsideByItsEnd) {
    Home home(PlanOfRooms());
    DrawAnew(home, {});
    const Vec2 above{.0333338f, 3}, left{-.0725012f, 4.67f}, below{-.0825014f, 4.67f}, right{10.0275f, 3};
    const Vec2 top{4.87701f, 0}, bottom{5.08145f, 3};
    const std::vector<std::vector<Vec2>> outer{
        {{above.x, 0}, top, {right.x, 0}, right, {right.x, left.y}, {right.x, 7.67f}, {below.x, 7.67f}, below},
        {left, {left.x, 3}},
        {above, {above.x, 0}}};
    const std::vector<std::vector<Vec2>> inner{
        {{left.x, 3}, above}, {top, bottom}, {above, bottom, right}, {left, {right.x, left.y}}, {left, below}};
    for (const auto& [ways, depth] : {std::pair(outer, .3f), {inner, .12f}})
        for (const auto& way : ways)
            for (size_t i = 1; i < way.size(); i++) ASSERT_TRUE(home.Draw(way[i - 1], way[i], depth));
    const auto at = [&](Vec2 place) { return home.Shown().Plan().RoomAt(place); };
    at({7, 1})->SetTypedSize({4.93013f, 0}), at({7, 4})->SetTypedSize({9.8f, 0});
    for (Wall* wall : home.level.Walls()) wall->SetIsTypedStep(wall->Length() < .02f);
    Ref<Room> against;
    for (const float metres : {4.99f, 4.94f}) EXPECT_TRUE(RoomSizes::TryType(*at({2, 1}), 0, metres, against));
    EXPECT_EQ(home.level.Walls().FindAll([](const Wall& wall) { return !IsOrthogonal(wall); }).size(), 1);
}

// The ways are decimetres; the first one is the house, thicker than its partitions.
void DrawFlat(Home& home, const std::vector<std::vector<Vec2>>& ways, float outer, float inner) {
    DrawAnew(home, {});
    for (const auto& way : ways)
        for (size_t i = 1; i < way.size(); i++)
            ASSERT_TRUE(home.Draw(way[i - 1] / 10.f, way[i] / 10.f, &way == &ways[0] ? outer : inner));
    home.history.Clear();
}

Vec2 ExtentOf(const Home& home) {
    std::vector<Vec2> corners;
    for (const Wall* wall : home.level.Walls()) corners.insert(corners.end(), {wall->Start(), wall->End()});
    return Vec2(VectorUtils::GetPolygonSize(corners));
}

// They miss each other by up to 15 cm, so there have to be steps, which cut walls whose length was typed.
TEST(WallChanges, TypedLengthsThatContradictEachOtherTearNoHouse) {
    struct Typed {
        Vec2 wall, room;
        float metres;
        bool isLengthOfRoom = false;
    };
    struct Flat {
        float outer, inner;
        std::vector<std::vector<Vec2>> ways;
        std::vector<Typed> lengths;
    };
    const Flat flats[] = {{.25f,
                           .115f,
                           {{{0, 0}, {94.5f, 0}, {94.5f, 26.5f}, {66.5f, 26.5f}, {66.5f, 66.5f}, {0, 66.5f}, {0, 0}},
                            {{66.5f, 0}, {66.5f, 26.5f}},
                            {{0, 25.5f}, {66.5f, 25.5f}},
                            {{41.5f, 0}, {41.5f, 25.5f}},
                            {{0, 46}, {66.5f, 46}},
                            {{30.5f, 25.5f}, {30.5f, 46}},
                            {{21.5f, 0}, {21.5f, 25.5f}}},
                           {{{9.45f, 1.325f}, {8, 1.3f}, 2.34f},
                            {{3.05f, 3.575f}, {1.5f, 3.6f}, 2.08f},
                            {{6.65f, 3.65f}, {4.85f, 3.65f}, 1.84f}}},
                          {.3f,
                           .115f,
                           {{{0, 0}, {88, 0}, {88, 32.5f}, {63, 32.5f}, {63, 58.5f}, {0, 58.5f}, {0, 0}},
                            {{63, 0}, {63, 32.5f}},
                            {{45, 0}, {45, 58.5f}},
                            {{45, 35.5f}, {63, 35.5f}}},
                           {{{6.3f, 1.625f}, {5.4f, 1.8f}, 3.22f},
                            {{5.4f, 5.85f}, {5.4f, 4.7f}, 1.48f},
                            {{8.8f, 1.7f}, {7.5f, 1.7f}, 3.1f},
                            {{5.4f, 0}, {5.4f, 1.8f}, 1.76f},
                            {{4.6f, 1.76f}, {2.3f, 2.9f}, 3.4f}}},
                          {.3f,
                           .1f,
                           {{{0, 0}, {82.5f, 0}, {82.5f, 52.5f}, {70, 65.5f}, {0, 65.5f}, {0, 0}},
                            {{55, 0}, {55, 65.5f}},
                            {{0, 25.5f}, {55, 25.5f}},
                            {{55, 25.5f}, {82.5f, 25.5f}},
                            {{30.5f, 25.5f}, {30.5f, 65.5f}},
                            {{18.5f, 0}, {18.5f, 25.5f}}},
                           {{{}, {4.3f, 4.5f}, 3.85f, true}, {{5.5f, 4.6f}, {6.9f, 4.6f}, 3.7f}}},
                          // Its rooms' faces could be in line but for the last length.
                          {.25f,
                           .15f,
                           {{{0, 0}, {101.5f, 0}, {101.5f, 22.5f}, {64, 22.5f}, {64, 56}, {0, 56}, {0, 0}},
                            {{0, 22.5f}, {64, 22.5f}},
                            {{83, 0}, {83, 22.5f}}},
                           {{{}, {4.15f, 1.1f}, 2.16f, true},
                            {{6.4f, 3.9f}, {3.2f, 3.9f}, 3.06f},
                            {{8.3f, 1.07f}, {4.15f, 1.07f}, 2.08f}}}};
    for (const Flat& flat : flats) {
        SCOPED_TRACE(&flat - flats);
        Home home(PlanOfRooms());
        DrawFlat(home, flat.ways, flat.outer, flat.inner);
        const Vec2 before = ExtentOf(home);
        for (const auto& [wall, place, metres, isLengthOfRoom] : flat.lengths) {
            Ref<Room> room = home.Shown().Plan().RoomAt(place), against;
            std::optional<PlanSpan> span;
            if (isLengthOfRoom) {
                EXPECT_TRUE(RoomSizes::TryType(*room, 1, metres, against));
                span = PlanSpan::Of(*room, home.Shown(), 1);
            } else {
                const WallSideController& face = FaceAt(home, wall, place);
                EXPECT_TRUE(TypeAt(face, metres));
                span = PlanSpan::Of(face.Side());
            }
            EXPECT_NEAR(span->SettledLength(), metres, 5e-4f);
        }
        const Vec2 more = ExtentOf(home) - before;
        EXPECT_LT(std::max(more.x, more.y), .3f);
        EXPECT_EQ(FaultsOf(home), "");
    }
}

// The second length leaves short pieces of the partition, which now stand in another room.
TEST(WallChanges, ATypedLengthLeavesNoFinishOfTheNextRoom) {
    Home home(PlanOfRooms());
    DrawFlat(home,
             {{{0, 0}, {93.5f, 0}, {93.5f, 33.5f}, {55.5f, 33.5f}, {55.5f, 65.5f}, {0, 65.5f}, {0, 0}},
              {{0, 33.5f}, {55.5f, 33.5f}},
              {{53.9f, 0}, {53.9f, 33.5f}},
              {{31, 0}, {31, 33.5f}}},
             .25f, .175f);
    std::map<const Room*, Ref<MaterialData>> finishes;
    for (const Room* room : home.level.Rooms()) {
        const auto& finish = finishes[room] = Make<MaterialData>(Color::Bytes(uint8_t(50 * finishes.size()), 0, 0));
        for (const auto& face : home.Shown().Plan().Of(*room).shape.wallSides) face->SetMaterial(Clone(*finish));
    }
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TryType(*home.Shown().Plan().RoomAt({4.2f, 1.6f}), 1, 3.23f, against));
    ASSERT_TRUE(TypeAt(home, {3.1f, 1.63f}, {1.5f, 1.63f}, 3.18f));
    for (const Room* room : home.level.Rooms())
        for (const auto& face : home.Shown().Plan().Of(*room).shape.wallSides)
            EXPECT_TRUE(face->Material()->Equals(*finishes[room])) << PlanSpan::Of(*face)->SettledLength();
}

// By so much the lengths of a room's walls are more than one sees between its corners. Where a thick wall goes on as a
// thin one, its end counts for none.
float CoveredIn(const Room& room) {
    const auto& shown = *AbstractController::For<AbstractRoomController>(&room);
    const std::vector<Vec2> corners = shown.Shape();
    float covered = 0;
    for (size_t i = 0; i < corners.size(); i++) covered -= glm::distance(corners[i], corners[(i + 1) % corners.size()]);
    for (const Ref<WallSide>& face : shown.ContourWallSides()) covered += PlanSpan::Of(*face)->SettledLength();
    return covered;
}

// The partition misses the house's inner corner. Beside it two lengths leave steps that the walls cover.
TEST(WallChanges, LengthsOfWallsEndWhereTheirRoomDoes) {
    for (const float beside : {.3f, 1.3f, 2.5f}) {
        SCOPED_TRACE(beside);
        Home home(PlanOfRooms());
        DrawFlat(home,
                 {{{0, 0}, {82, 0}, {82, 37}, {43, 37}, {43, 63}, {0, 63}, {0, 0}},
                  {{0, 37}, {43, 37}},
                  {{43 - beside, 0}, {43 - beside, 37}},
                  {{19, 37}, {19, 63}}},
                 .2f, .1f);
        const auto type = [&](Vec2 place, Vec2 size) {
            Ref<Room> against;
            for (const int axis : {0, 1})
                EXPECT_TRUE(RoomSizes::TryType(*home.Shown().Plan().RoomAt(place), axis, size[axis], against));
        };
        type({2, 2}, {4.2f, 3.6f}), type({6, 2}, {3.8f, 3.5f});
        for (const Room* room : home.level.Rooms()) {
            EXPECT_NEAR(CoveredIn(*room), 0, .001f);
            // So do the stretches beside a door.
            for (const Ref<WallSide>& face : home.Shown().Plan().Of(*room).shape.wallSides) {
                auto& shown = *AbstractController::For<WallSideController>(face.Get());
                const WallStretch row = shown.ExtentToCorner();
                // A covered one lies behind the face that one sees there.
                EXPECT_EQ(shown.FrontSide()->LocalPosition().z > 0, PlanSpan::Of(*face)->SettledLength() == 0)
                    << "its colour shows through, or there is a gap";
                if (!PlanSpan::OfLine(*face) && row.left < row.right)
                    EXPECT_NEAR(row.right - row.left, PlanSpan::Of(*face)->SettledLength(), .001f);
            }
        }
    }
}

// A partition that misses the house's inner corner by 5 cm goes on behind it as a step, which the corner covers.
TEST(WallChanges, ALengthTypedBesideACoveredStepIsTheWallsOwn) {
    for (const float metres : {2.3f, 2.55f, 2.8f}) {
        Home home(PlanOfRooms());
        DrawFlat(home,
                 {{{0, 0}, {80, 0}, {80, 48.5f}, {53, 48.5f}, {53, 77}, {0, 77}, {0, 0}},
                  {{0, 48.5f}, {53, 48.5f}},
                  {{52.5f, 0}, {52.5f, 48.5f}}},
                 .36f, .115f);
        const WallSideController& face = FaceAt(home, {6.65f, 4.85f}, {6.6f, 2.4f});
        EXPECT_TRUE(TypeAt(face, metres));
        EXPECT_NEAR(face.GetLength(IChangeLengthController::Length), metres, 5e-4f);
    }
}

// They could only be had behind walls that cover their steps.
TEST(WallChanges, ALengthThatOneWouldNotSeeIsRefused) {
    Home home(PlanOfRooms());
    DrawFlat(home,
             {{{.5f, -.5f}, {102.5f, -.5f}, {102.5f, 78.5f}, {.5f, 78.5f}, {.5f, -.5f}},
              {{.5f, 45}, {102.5f, 45}},
              {{74, -.5f}, {74, 45}},
              {{25, 45}, {25, 78.5f}},
              {{.5f, 63}, {25, 63}}},
             .24f, .115f);
    EXPECT_TRUE(TypeAt(home, {1.27f, 4.5f}, {3.73f, 2.22f}, 2.37f));
    EXPECT_TRUE(TypeAt(home, {1.29f, 7.85f}, {1.3f, 7.07f}, 2.45f));
    const WallSideController& beside = FaceAt(home, {1.16f, 6.3f}, {1.23f, 7.07f});
    const float before = beside.GetLength(IChangeLengthController::Length);
    EXPECT_FALSE(TypeAt(beside, 2.45f));
    EXPECT_NEAR(beside.GetLength(IChangeLengthController::Length), before, 5e-4f);

    DrawFlat(home,
             {{{0, 0}, {86, 0}, {86, 54.5f}, {73.5f, 67.5f}, {0, 67.5f}, {0, 0}},
              {{47, 0}, {47, 67.5f}},
              {{47, 40.5f}, {86, 40.5f}},
              {{0, 25}, {47, 25}},
              {{23, 0}, {23, 25}},
              {{23.5f, 25}, {23.5f, 67.5f}},
              {{0, 44}, {23.5f, 44}}},
             .2f, .1f);
    Ref<Room> against;
    EXPECT_TRUE(TypeAt(home, {3.5f, 2.5f}, {3.5f, 1}, 2.25f));
    EXPECT_TRUE(RoomSizes::TryType(*home.Shown().Plan().RoomAt({3.5f, 5}), 0, 2.2f, against));
    const WallSideController& face = FaceAt(home, {3.5f, 2.5f}, {3.5f, 1});
    EXPECT_FALSE(TypeAt(face, 2.39f));
    EXPECT_NEAR(face.GetLength(IChangeLengthController::Length), 2.25f, 5e-4f);
}

// As long as the room, it holds the length rather than the wall across, for which that was typed first.
TEST(WallChanges, TheWallForWhichALengthWasTypedLastHoldsIt) {
    Home home(PlanOfRooms(2, 3));
    ASSERT_TRUE(WallCorners::Remove(home.At({2, 4})));
    const WallSideController &first = FaceAt(home, {2, 0}, {2, 4}), &last = FaceAt(home, {2, 8}, {2, 4});
    ASSERT_TRUE(TypeAt(first, 3.7f) && TypeAt(last, 3.7f));
    for (Wall* wall : home.level.Walls())
        if (std::abs(wall->Center().x - 4) < .2f && std::abs(wall->Center().y - 6) < .1f)
            ASSERT_TRUE(WallSizes::TrySetDepth(wall, .4f));
    EXPECT_NEAR(last.GetLength(IChangeLengthController::Length), 3.7f, 5e-4f);
}

// Opposite each other in a room that isn't quite as wide there.
TEST(WallChanges, WallsOfOneRoomHoldLengthsThatDifferByAStep) {
    Home home(PlanOfRooms());
    DrawFlat(home,
             {{{0, 0}, {97.5f, 0}, {97.5f, 23.5f}, {61, 23.5f}, {61, 65}, {0, 65}, {0, 0}}, {{61, 0}, {61, 23.5f}}},
             .3f, .1f);
    const WallSideController &top = FaceAt(home, {3.05f, 0}, {2, 2}), &bottom = FaceAt(home, {3.05f, 6.5f}, {2, 2});
    ASSERT_TRUE(TypeAt(top, 5.8f) && TypeAt(bottom, 5.89f));
    EXPECT_NEAR(top.GetLength(IChangeLengthController::Length), 5.8f, 5e-4f);
    EXPECT_NEAR(bottom.GetLength(IChangeLengthController::Length), 5.89f, 5e-4f);
}

// Where they can't both be had, the second one is refused.
TEST(WallChanges, ALengthTypedOnOneSideOfAWallHoldsWhenTheOtherIsTyped) {
    Home home(PlanOfRooms());
    DrawFlat(home,
             {{{0, 0}, {81, 0}, {81, 41}, {53.5f, 41}, {53.5f, 66}, {0, 66}, {0, 0}},
              {{52.5f, 0}, {52.5f, 41}, {53.5f, 41}},
              {{52.5f, 20}, {81, 20}}},
             .28f, .1f);
    Ref<Room> against;
    EXPECT_TRUE(RoomSizes::TryType(*home.Shown().Plan().RoomAt({2, 3}), 1, 6.36f, against));
    const WallSideController &face = FaceAt(home, {5.25f, 3}, {6.7f, 3}), &other = FaceAt(home, {5.25f, 3}, {2, 3});
    ASSERT_TRUE(TypeAt(face, 1.99f));
    const float before = other.GetLength(IChangeLengthController::Length), wanted = before + .14f;
    const bool isDone = TypeAt(other, wanted);
    EXPECT_NEAR(face.GetLength(IChangeLengthController::Length), 1.99f, 5e-4f);
    EXPECT_NEAR(other.GetLength(IChangeLengthController::Length), isDone ? wanted : before, 5e-4f);
}

TEST(WallChanges, ALengthThatWouldLoseTheOneOnTheOtherSideIsRefused) {
    Home home(PlanOfRooms());
    DrawFlat(home,
             {{{0, 0}, {102, 0}, {102, 37.5f}, {66.5f, 37.5f}, {66.5f, 63.5f}, {0, 63.5f}, {0, 0}},
              {{66.5f, 0}, {66.5f, 37.5f}}},
             .28f, .13f);
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TryType(*home.Shown().Plan().RoomAt({3.3f, 3}), 0, 6.6f, against));
    const WallSideController& face = FaceAt(home, {6.7f, 1.9f}, {8.4f, 1.9f});
    ASSERT_TRUE(TypeAt(face, 3.46f));
    const Ref<Wall> partition = &face.ParentWall()->GetWall();
    EXPECT_FALSE(WallSizes::TryTypeLength(partition, 3.67f, face.Opposite()->IsPrimaryLength(), &against));
    EXPECT_EQ(against, home.Shown().Plan().RoomAt({8.4f, 1.9f}));
    EXPECT_NEAR(face.GetLength(IChangeLengthController::Length), 3.46f, 5e-4f);
}

// A front goes on as a thin partition, from which it has to part by 2.5 cm. For the room behind that nothing was typed.
TEST(WallChanges, ALengthThatPartsAFrontFromAPartitionLeavesTheRoomBehindThat) {
    Home home(PlanOfRooms());
    DrawFlat(
        home,
        {{{0, 0}, {78, 0}, {78, 38}, {58, 38}, {58, 62}, {0, 62}, {0, 0}}, {{58, 0}, {58, 38}}, {{0, 38}, {58, 38}}},
        .365f, .115f);
    const auto roomAt = [&](Vec2 place) { return home.Shown().Plan().RoomAt(place); };
    const auto widthAt = [&](Vec2 place) { return PlanSpan::Of(*roomAt(place), home.Shown(), 0)->SettledLength(); };
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TryType(*roomAt({2.9f, 1.9f}), 0, 5.68f, against));
    const float behind = widthAt({6.8f, 1.9f});
    ASSERT_TRUE(TypeAt(home, {2.85f, 3.8f}, {2.85f, 5}, 5.53f));
    EXPECT_NEAR(widthAt({2.9f, 1.9f}), 5.68f, 5e-4f);
    EXPECT_NEAR(widthAt({2.85f, 5}), 5.53f, 5e-4f);
    EXPECT_NEAR(widthAt({6.8f, 1.9f}), behind, .05f);
}

// The last one is the length of a step, whose place another wall would take then.
TEST(WallChanges, ALengthForWhichItsWallWouldGoIsRefused) {
    Home home(PlanOfRooms());
    DrawFlat(home,
             {{{0, 0}, {82, 0}, {82, 37}, {43, 37}, {43, 63}, {0, 63}, {0, 0}},
              {{0, 36.7f}, {43, 36.7f}},
              {{40.9f, 0}, {40.9f, 36.7f}},
              {{19, 36.7f}, {19, 63}}},
             .2f, .1f);
    for (const auto& [center, isFront, metres] : {std::tuple(Vec2(4.3f, 5), false, 2.59f),
                                                  {{0, 4.985f}, true, 2.18f},
                                                  {{8.2f, 1.855f}, false, 3.91f},
                                                  {{6.25f, 3.71f}, true, 3.97f},
                                                  {{4.09f, 1.835f}, false, 3.33f},
                                                  {{6.215f, 3.71f}, true, 3.72f},
                                                  {{1.9f, 3.725f}, true, .44f},
                                                  {{4.09f, 3.505f}, true, .1f}}) {
        const WallController& wall = Home::Shown(home.At(center));
        const std::string before = home.Text();
        const bool isDone = TypeAt(*(isFront ? wall.Front() : wall.Back()), metres);
        EXPECT_EQ(isDone, metres != .1f);
        if (home.Text() != before) home.history.Undo();
        EXPECT_EQ(Difference(home.Text(), before), "");
        if (isDone) home.history.Redo();
        EXPECT_EQ(FaultsOf(home), "");
    }
}

TEST(WallChanges, AllWallsOfARoomGetTheThicknessThatIsTypedForThem) {
    WallController::TrySetDepth.Set(WallSizes::TrySetDepth);
    for (const float second : {3.5f, 3.65f, 3.7f, 3.45f, 3.48f, 3.75f, 3.42f, 3.55f})
        for (const int index : {0, 1}) {
            Home home(PlanOfRooms(2, 1));
            Ref<Room> against;
            ASSERT_TRUE(RoomSizes::TryType(*home.level.Rooms()[0], 1, 3.6f, against));
            ASSERT_TRUE(RoomSizes::TryType(*home.level.Rooms()[1], 1, second, against));
            auto* room = AbstractController::For<AbstractRoomController>(home.level.Rooms()[index]);
            ChangeRoomDimension thickness(ChangeRoomDimension::WallThickness, "", room);
            thickness.SetValue(.28f);
            EXPECT_FLOAT_EQ(thickness.Value(), .28f) << second << " " << index;
        }
    WallController::TrySetDepth.Reset();
}

TEST(WallChanges, AStepOfTypedSizesGetsTheThicknessThatIsTypedForIt) {
    for (const float second : {3.5f, 3.65f, 3.7f, 3.45f}) {
        Home home(PlanOfRooms(2, 1));
        Ref<Room> against;
        ASSERT_TRUE(RoomSizes::TryType(*home.level.Rooms()[0], 1, 3.6f, against));
        ASSERT_TRUE(RoomSizes::TryType(*home.level.Rooms()[1], 1, second, against));
        const auto steps = home.level.Walls().FindAll([](const Wall& each) { return each.Length() < .2f; });
        ASSERT_EQ(steps.size(), 1u);
        EXPECT_TRUE(WallSizes::TrySetDepth(steps[0], .28f));
        EXPECT_TRUE(home.level.Walls().Contains(steps[0]));
        EXPECT_EQ(steps[0]->Depth(), .28f) << second;
    }
}

// What a wall's length ends at isn't always in the outline of the room's floor.
TEST(WallChanges, LengthsEndAtFreeWallsAndGoOnAroundABow) {
    Home home(PlanOfRooms());
    DrawFlat(home, {{{0, 0}, {30, 0}, {30, 3}, {60, 3}, {60, 40}, {0, 40}, {0, 0}}, {{30, 3}, {30, 20}}}, .2f, .1f);
    const WallSideController& beside = FaceAt(home, {4.5f, .3f}, {4.5f, 2});
    EXPECT_NEAR(beside.GetLength(IChangeLengthController::Length), 2.85f, .001f);
    for (const float depth : {.1f, .3f}) {
        SCOPED_TRACE(depth);
        std::vector<Vec2> bow{{0, 0}};
        for (int i = 0; i <= 9; i++) {
            const float angle = glm::radians(10 * float(i));
            bow.push_back({60 + 25 * std::sin(angle), 25 - 25 * std::cos(angle)});
        }
        bow.insert(bow.end(), {{85, 50}, {0, 50}, {0, 0}});
        DrawFlat(home, {bow}, .2f, .1f);
        ASSERT_TRUE(WallSizes::TrySetDepth(home.level.Walls()[5], depth));
        for (Wall* wall : home.level.Walls())
            for (const auto* face : {Home::Shown(wall).Front(), Home::Shown(wall).Back()}) {
                const WallStretch drawn = face->Extent();
                EXPECT_NEAR(face->GetLength(IChangeLengthController::Length), drawn.right - drawn.left, .01f);
            }
    }
}

TEST(WallChanges, APillarThatComesIntoTheNextRoomKeepsItsTiles) {
    Home home(PlanOfRooms());
    DrawFlat(home,
             {{{0, 0}, {30, 0}, {30, 1.5f}, {31.5f, 1.5f}, {31.5f, 0}, {100, 0}, {100, 40}, {0, 40}, {0, 0}},
              {{40, 0}, {40, 40}}},
             .1f, .1f);
    const auto tiles = Make<MaterialData>(Color::Bytes(200, 0, 0));
    const auto pillar = home.level.Walls().FindAll([](const Wall& wall) { return wall.Length() < .2f; });
    for (const auto& wall : pillar)
        for (const auto& face : {wall->Front(), wall->Back()}) face->SetMaterial(Clone(*tiles));
    ASSERT_TRUE(home.Move(home.At({4, 2}), {-1.3f, 0}, Center));
    for (const auto& wall : pillar)
        for (const auto& face : {wall->Front(), wall->Back()}) EXPECT_TRUE(face->Material()->Equals(*tiles));
}

// As long as the mistake lasts, that wall is the whole side of its room.
TEST(WallChanges, ALengthTypedAtAWallStaysThereWhenAnotherSizeIsCorrected) {
    Home home(PlanOfRooms());
    DrawFlat(home,
             {{{0, 0}, {100, 0}, {100, 45}, {60, 45}, {60, 80}, {0, 80}, {0, 0}},
              {{0, 30}, {100, 30}},
              {{50, 0}, {50, 30}},
              {{0, 40}, {60, 40}, {60, 45}}},
             .2f, .1f);
    const Ref<Room> wide = home.Shown().Plan().RoomAt({7, 1}), corridor = home.Shown().Plan().RoomAt({3, 3.5f});
    const WallSideController& face = FaceAt(home, {0, 3.5f}, {3, 3.5f});
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TryType(*wide, 0, .95f, against));
    ASSERT_TRUE(RoomSizes::TryType(*corridor, 1, 1.1f, against, &face.Side()));
    ASSERT_TRUE(RoomSizes::TryType(*wide, 0, 4.8f, against));
    EXPECT_NEAR(face.GetLength(IChangeLengthController::Length), 1.1f, 5e-4f);
}

// The partition between the rooms moves.
TEST(WallChanges, ATypedWidthLeavesMostWallsWhereTheyAre) {
    Home home(PlanOfRooms());
    DrawFlat(home,
             {{{0, 0}, {91, 0}, {91, 39.5f}, {52, 39.5f}, {52, 58}, {0, 58}, {0, 0}},
              {{0, 39.5f}, {52, 39.5f}},
              {{52, 0}, {52, 39.5f}},
              {{26, 39.5f}, {26, 58}},
              {{52, 19.75f}, {91, 19.75f}}},
             .3f, .1f);
    const auto type = [&](Vec2 place, float metres) {
        Ref<Room> against;
        ASSERT_TRUE(RoomSizes::TryType(*home.Shown().Plan().RoomAt(place), 0, metres, against));
    };
    const auto left = [&] {
        float least = INFINITY;
        for (const Wall* wall : home.level.Walls()) least = std::min({least, wall->Start().x, wall->End().x});
        return least;
    };
    type({3.9f, 4.9f}, 2.3f), type({7.1f, 1}, 3.83f), type({1.3f, 4.9f}, 2.5f);
    const float before = left();
    type({7.1f, 3}, 3.96f);
    EXPECT_NEAR(left(), before, .001f);
}

// Sizes of random flats that contradict each other by up to 15 cm. ACTIONS=5000 types more of them, SEED=8 others.
TEST(WallChanges, RandomSizesTearNoHouse) {
    UnitsList::UsedUnit().Set([] { return UnitsList::GetUnit("m", 0); });
    int left = Wished("ACTIONS").value_or(60);
    for (unsigned seed = unsigned(Wished("SEED").value_or(7)) * 1000; left > 0; seed++) {
        std::mt19937 chance(seed);
        const auto below = [&](int count) { return int(chance() % unsigned(count)); };
        const auto between = [&](float low, float high) { return low + .5f * float(below(int((high - low) * 2))); };
        const Vec2 size(between(75, 110), between(55, 80));
        const Vec2 inner(between(50, size.x - 18), between(22, size.y - 22));
        std::vector<std::vector<Vec2>> ways;
        std::vector<std::pair<Vec2, Vec2>> rooms;
        if (below(3)) {  // around a corner
            ways = {{{0, 0}, {size.x, 0}, {size.x, inner.y}, inner, {inner.x, size.y}, {0, size.y}, {0, 0}},
                    {{inner.x, 0}, inner}};
            rooms = {{{}, {inner.x, size.y}}, {{inner.x, 0}, {size.x, inner.y}}};
        } else {  // with a slanted wall
            ways = {{{0, 0}, {size.x, 0}, {size.x, size.y - 13}, {size.x - 12.5f, size.y}, {0, size.y}, {0, 0}},
                    {{inner.x - 10, 0}, {inner.x - 10, size.y}},
                    {{inner.x - 10, inner.y}, {size.x, inner.y}}};
            rooms = {{{}, {inner.x - 10, size.y}}};
        }
        for (int cuts = 1 + below(4); cuts > 0; cuts--) {
            auto& room = rooms[size_t(below(int(rooms.size())))];
            const auto [low, high] = room;
            const int axis = high.x - low.x < high.y - low.y;
            if (high[axis] - low[axis] < 39) continue;
            Vec2 from = low, to = high;
            from[axis] = to[axis] = between(low[axis] + 18, high[axis] - 18);
            ways.push_back({from, to});
            room = {low, to}, rooms.push_back({from, high});
        }
        Home home(PlanOfRooms());
        DrawFlat(home, ways, .2f + .08f * float(below(3)), .1f + .015f * float(below(3)));
        for (int round = 0; round < 8; round++, left--) {
            Frame::Run();
            const Ref<Wall> wall = home.level.Walls()[below(home.level.Walls().Count())];
            const auto* face = below(2) ? Home::Shown(wall).Front() : Home::Shown(wall).Back();
            auto span = PlanSpan::Of(face->Side());
            if (!span->room || wall->Length() < .5f) continue;
            const bool isAtWall = below(2);
            const int axis = below(2);
            if (!isAtWall) span = PlanSpan::Of(*span->room, home.Shown(), axis);
            const float now = span->SettledLength();
            const float metres = std::max(.5f, std::round(now * 100 + float(below(31) - 15)) / 100);
            SCOPED_TRACE(Concat("seed ", seed, ", round ", round, ": ", now, " to ", metres));
            const Vec2 extent = ExtentOf(home);
            const std::string before = home.Text();
            const auto straight = home.level.Walls().FindAll(IsOrthogonal);
            Ref<Room> against;
            const bool isDone =
                isAtWall ? TypeAt(*face, metres) : RoomSizes::TryType(*span->room, axis, metres, against);
            const std::string after = home.Text();
            if (!isDone) ASSERT_EQ(Difference(after, before), "");
            if (after == before) continue;
            const auto isRead = [&](const std::optional<PlanSpan>& each) {
                return each && PlanSpan::IsReadAs(each->SettledLength(), metres);
            };
            ASSERT_TRUE(isRead(span->Anew(home.Shown())) || (isAtWall && isRead(PlanSpan::OfLine(*span->face))));
            const Vec2 more = ExtentOf(home) - extent;
            ASSERT_LT(std::max(more.x, more.y), std::abs(metres - now) + .5f);
            ASSERT_TRUE(std::ranges::all_of(straight, [&](const Ref<Wall>& each) {
                return !home.level.Walls().Contains(each) || IsOrthogonal(*each);
            }));
            ASSERT_EQ(FaultsOf(home), "");
            ASSERT_FALSE(HasWallsInOthers(home));
            for (const Room* room : home.level.Rooms()) ASSERT_LT(CoveredIn(*room), .001f);
            home.history.Undo();
            ASSERT_EQ(Difference(home.Text(), before), "");
            home.history.Redo();
            ASSERT_EQ(Difference(home.Text(), after), "");
        }
    }
    UnitsList::UsedUnit().Reset();
}

// Whatever is done to the walls: undo gives back the very text, no item vanishes unless its wall does, what was
// straight stays so, and what was typed stays until somebody drags it. ACTIONS=5000 searches longer and in more
// homes, SEED=8 elsewhere.
TEST(WallChanges, RandomChangesLoseNothing) {
    const auto more = Wished("ACTIONS");
    for (const char* name : more ? std::vector{"Square", "Tutorial", "Rounded1", "BayWindow1", "Zshape"}
                                 : std::vector{"Square", "Tutorial"}) {
        Home home(name);
        for (const Room* room : home.level.Rooms())
            for (const Vec2 place : {Vec2(-.8f, -.8f), Vec2(.6f, .3f)}) {
                const auto item = Make<Furniture>(.5f, .5f, .5f);
                item->SetPosition(room->CenterOfMass() + place);
                room->Floor()->Furniture().Add(item);
            }
        home.history.Clear();
        std::mt19937 chance(unsigned(Wished("SEED").value_or(7)));
        const auto below = [&](int count) { return int(chance() % unsigned(count)); };
        // Mostly on a coarse grid, so that walls often meet and cover each other.
        const auto way = [&] { return float(below(9) - 4) * (below(3) ? .8f : .37f); };
        // Slanted ones that a room's size has made straight: they aren't when it is corrected.
        std::vector<Ref<Wall>> straightened;
        int lost = 0;  // items, since a size was typed
        for (int round = 0; round < more.value_or(40); round++) {
            Frame::Run();  // frees what the last change has destroyed
            if (home.level.Walls().Count() > 30 || home.Items() == 0)
                while (home.history.CanUndo()) home.history.Undo();
            const Ref<Wall> wall = home.level.Walls()[below(home.level.Walls().Count())];
            const Vec2 offset(way(), below(2) ? way() : 0), along = wall->Vector();
            home.viewedRoom = below(2) && home.level.Rooms()[0] ? home.level.Rooms()[0] : &home.level;
            std::vector<std::pair<Ref<Wall>, int>> carriers;
            for (Wall* each : home.level.Walls()) carriers.emplace_back(each, Home::ItemsOn(*each));
            const std::string before = home.Text();
            const int items = home.Items(), kind = below(12);
            // A long wall counts as straight with more of that than a piece of it would.
            const auto slantOf = [](const Wall& each) {
                const Vec2 way = glm::abs(each.End() - each.Start());
                return std::min(way.x, way.y);
            };
            std::vector<std::pair<Ref<Wall>, float>> straight;
            for (Wall* each : home.level.Walls())
                if (IsOrthogonal(*each) && (kind != 10 || !std::ranges::count(straightened, each, &Ref<Wall>::Get)))
                    straight.emplace_back(each, slantOf(*each));
            auto typed = PlanSpan::Typed(home.Shown());
            // What a hand has changed can come near to it again by chance.
            std::erase_if(typed,
                          [](const PlanSpan& each) { return std::abs(each.SettledLength() - each.typed) > 1e-4f; });
            std::optional<PlanSpan> target;  // that is typed anew
            SCOPED_TRACE(Concat(name, ", round ", round, ", kind ", kind));

            const float depth = .08f + .16f * float(below(3));
            const WallTip corner{wall, below(2) ? Start : End};
            const std::function<bool()> changes[] = {
                [&] {
                    return home.Draw(wall->Start() + along * offset.x, wall->End() + along * offset.y, depth, depth);
                },
                [&] { return home.Draw(corner.Point(), corner.Point() + offset * 2.f, depth, depth); },
                [&] { return home.Draw(wall->Center() - offset, wall->Center() + wall->Normal() * 3.f, depth, depth); },
                [&] { return home.Move(wall, offset, corner.end); },
                [&] { return home.Move(wall, wall->Normal() * offset.x, Center); },
                [&] { return WallSizes::TryMoveWall(wall, wall->Normal() * offset.x); },
                [&] {
                    const WallController& shown = Home::Shown(wall);
                    target = PlanSpan::Of(shown.Front()->IsPrimaryLength() ? *wall->Front() : *wall->Back());
                    // A step within a corner counts nothing: then it is the length of the whole line.
                    const auto line = target ? PlanSpan::OfLine(*target->face) : std::nullopt;
                    if (line && std::abs(line->length() - target->length()) < 1e-4f) target = line;
                    return WallSizes::TrySetLength(wall, wall->Length() + offset.x, true);
                },
                [&] { return WallSizes::TrySetDepth(wall, depth); },
                [&] { return WallCorners::CanRemoveCorner(corner) && WallCorners::RemoveCorner(corner); },
                [&] { return WallCorners::Remove(wall); },
                [&] {
                    Ref<Room> room = home.level.Rooms()[below(std::max(1, home.level.Rooms().Count()))], against;
                    const int axis = below(2);
                    if (room) target = PlanSpan::Of(*room, home.Shown(), axis);
                    return target && RoomSizes::TryType(*room, axis, target->length() + offset.x / 2, against);
                },
                [&] {
                    for (const WallSide* face : wall->Sides())
                        if (auto* shown = AbstractController::For<OpeningFurnitureController>(face->Openings()[0])) {
                            const float beside = shown->ParentWallSide()->Fragments().Row().StretchLength(0);
                            const Ref<ChangeDimensionBase> lengths[] = {
                                Make<ChangeByMarkerOpeningLength>("", shown),
                                Make<ChangeByMarkerOpeningPos>("", shown, beside, -1)};
                            const auto& length = lengths[below(2)];
                            length->SetValue(std::max(length->Value() + offset.x, .1f));
                            break;
                        }
                    return home.Text() != before;
                }};
            const bool isDone = changes[kind]();
            const std::string after = home.Text();
            ASSERT_TRUE(home.history.TransactionClosed());
            if (!isDone) ASSERT_EQ(Difference(after, before), "");
            if (after == before) continue;
            ASSERT_EQ(FaultsOf(home), "");
            ASSERT_FALSE(HasWallsInOthers(home));
            const auto isCrooked = [&](const auto& was) {
                const auto& [each, slant] = was;
                // What a hand leads past a corner by less comes to it.
                const float least = kind < 6 ? PlanEdit::ShortestKept : 1e-4f;
                return home.level.Walls().Contains(each) && !IsOrthogonal(*each) && slantOf(*each) > slant + least;
            };
            if (kind != 3) ASSERT_TRUE(std::ranges::none_of(straight, isCrooked));
            if (kind == 10)
                for (const auto& [each, items] : carriers)
                    if (IsOrthogonal(*each) && !std::ranges::count(straight, each, &std::pair<Ref<Wall>, float>::first))
                        straightened.push_back(each);
            // Only beside slanted walls it may be what one reads as that.
            const auto isKept = [&, isExact = home.level.Walls().FindAll(std::not_fn(IsOrthogonal)).empty()](
                                    const PlanSpan& each) { return isExact ? each.IsAsTyped() : each.IsSetAsTyped(); };
            if (kind == 6 || kind == 7 || kind == 10)
                for (const PlanSpan& each : typed) {
                    // Beside walls in line of unlike thickness only the room keeps what was typed for both.
                    const bool isRepeated =
                        kind == 7 && std::any_of(std::as_const(typed).data(), &each,
                                                 [&](const PlanSpan& other) { return other.Repeats(each); });
                    // A room's size corrects what was typed for a wall along that side.
                    const bool isCorrected =
                        kind == 10 && each.face && each.room == target->room && each.face->TypedLength() == 0;
                    const auto line = each.face ? PlanSpan::OfLine(*each.face) : std::nullopt;  // a step may divide it
                    ASSERT_TRUE(isKept(each) || (line && isKept(*line)) || isRepeated || isCorrected ||
                                (target && (each.Repeats(*target) || (each.face && each.face == target->face))))
                        << "it was " << each.typed << " and is " << each.SettledLength();
                }

            int mayGo = 0;
            for (const auto& [each, count] : carriers)
                if (!home.level.Walls().Contains(each) && (kind >= 8 || each->Length() < PlanEdit::ShortestKept))
                    mayGo += count;
            // A size that is corrected brings back what the mistake has removed.
            if (kind < 6 || kind == 8 || kind == 9) lost = 0;
            ASSERT_LE(home.Items(), items + lost);
            lost = std::max(lost + items - home.Items(), 0);
            ASSERT_GE(home.Items(), items - mayGo);
            home.history.Undo();
            ASSERT_EQ(Difference(home.Text(), before), "");
            home.history.Redo();
            ASSERT_EQ(Difference(home.Text(), after), "");
        }
    }
}

}  // namespace

}  // namespace app
