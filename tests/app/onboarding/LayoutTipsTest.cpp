/*
 * Checks the tips that offer furniture on buttons laid over a room, taken from designs that a
 * backend calls similar. The first test calls the parser that carries a foreign room's furniture
 * over into ours, on rooms built in memory. Most of the others run the whole application against a
 * TestServer: OpenRoom enters a new room and waits for the list of similar projects, Load taps a
 * button and waits for the tips, and Shown collects what is on the screen. The server's request
 * log then tells what was asked for and how often.
 */
#include "app/editor/layout_tips/LayoutTipButtons.h"
#include "app/editor/plan2d/RoomSizes.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/scene/AbstractRoomController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/NewRoom.h"
#include "app/gallery/Designs.h"
#include "app/onboarding/NewUser.h"
#include "app/ui/gallery/UIGalleryBase.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "support/TestServer.h"

namespace app::test {
namespace {

class LayoutTips : public NewUser {
protected:
    // Its door is in the third wall.
    static Ref<Project> RoomOf(const std::vector<Vec2>& corners) {
        return NewRoom::WithShape(RoomBuilderStorage::GetRoomTypeInfo("bedroom"), corners, 2.7f);
    }
    static Level& LevelOf(const Ref<Project>& project) { return *project->building->Levels()[0]; }
    static void Put(AbstractPlain& plain, const char* id, Vec2 place) {
        const auto item = FurnitureCatalog::GetFurnitureById(id)->GetVariations()[0]->CreateFurniture();
        item->SetPosition(place);
        plain.Furniture().Add(item);
    }

    // In a new room whose questions are over.
    void OpenRoom(const std::string& backend, const char* type = "bedroom") {
        // This has to come first: the session and the controller used below belong to the room
        // that it opens.
        StartInRoom(type, backend);
        Session().skipAllHints = true;
        for (const auto& flag :
             {Settings::MoveWallHintShowed, Settings::Room2d3dHintShowed, Settings::Joystick3DHintShowed})
            flag.Set(true);
        Require(Person().WaitFor([] { return LayoutTipsController::Viewed()->IsLoaded(); }));
        Person().Seconds(1);
    }
    // Returns when the wait popup has gone, so a test that must act during the wait uses Tap
    // instead.
    void Load(const char* button) {
        Tap(button);
        Require(Person().WaitFor([] { return !PleaseWaitPopup::IsShown(); }));
        Person().Seconds(1.5f);
    }
    static std::vector<Button*> Shown() {
        // Without a toolbar the list is empty, so to the callers a missing toolbar and one without
        // buttons are the same.
        const auto toolbar = Canvas::BackgroundLayer().Owner().Find("LayoutTipsToolbar");
        return toolbar ? toolbar->GetAllBelow<Button>(false) : std::vector<Button*>();
    }
};

TEST_F(LayoutTips, ARoomIsTurnedToOurDoorAndStretchedToOurSize) {
    Start();
    const auto theirs = RoomOf({{0, 0}, {0, 3}, {4, 3}, {4, 0}});  // the door is in the east
    const Room& other = *LevelOf(theirs).Rooms()[0];
    // The bed stands at 3 of 4 m towards the door wall, that is at three quarters. In a room 5 m
    // long this gives 10 + 3.75 = 13.75 in the first case, and 3.75 along y in the second, where
    // the door wall is the northern one and the bed turns by 270 degrees.
    Put(*other.Floor(), "801", {3, 1.5f});
    other.Floor()->Furniture()[0]->SetPlaneOffset(.4f);
    // On the ceiling x is mirrored, so this lamp hangs right above the bed; the expected place
    // below is mirrored in the same way.
    Put(*other.Ceiling(), "421", {-3, 1.5f});
    // A place on a wall is stretched along the wall but not in height: 1 of 4 m becomes 1.25 of 5
    // m, and 1.4 stays.
    Put(*LevelOf(theirs).GetAllWalls(&other)[1], "084", {1, 1.4f});

    const struct {
        std::vector<Vec2> corners;
        Vec2 bed;
        float rotation;
    } cases[] = {{{{10, 0}, {10, 3}, {15, 3}, {15, 0}}, {13.75f, 1.5f}, 0},
                 {{{3, 0}, {0, 0}, {0, 5}, {3, 5}}, {1.5f, 3.75f}, 270}};  // the door is in the north
    for (const auto& each : cases) {
        const auto ours = RoomOf(each.corners);
        const Room& room = *LevelOf(ours).Rooms()[0];
        std::map<std::string, FurnitureTemplateInfo> items;
        for (const auto& item : RoomTemplateParser::Parse(*theirs, LevelOf(ours), room))
            items[Split(item.furniture->id, "/").back()] = item;
        EXPECT_LT(glm::distance(Vec2(items["801"].position), each.bed), .001f);
        // The remainder brings the difference into -180 to 180, so that 360 degrees and 0 count as
        // equal.
        EXPECT_NEAR(std::remainder(items["801"].rotation - each.rotation, 360), 0, .01f);
        EXPECT_EQ(items["801"].offset, .4f);
        EXPECT_LT(glm::distance(Vec2(items["421"].position), each.bed * Vec2(-1, 1)), .001f);
        EXPECT_TRUE(items["084"].plain == LevelOf(ours).GetAllWalls(&room)[1]);
        EXPECT_LT(glm::distance(Vec2(items["084"].position), {1.25f, 1.4f}), .001f);
    }
    // Nothing comes outside a room of another shape.
    const auto lShaped = RoomOf({{0, 0}, {0, 3}, {2, 3}, {2, 1}, {4, 1}, {4, 0}});
    // Neither the bed 801 nor the lamp 421 may be among the items here.
    for (const auto& item : RoomTemplateParser::Parse(*theirs, LevelOf(lShaped), *LevelOf(lShaped).Rooms()[0]))
        EXPECT_TRUE(item.furniture->id.ends_with("420") || item.furniture->id.ends_with("084")) << item.furniture->id;
    EXPECT_TRUE(RoomTemplateParser::Parse(*Make<Project>(Make<Building>()), LevelOf(theirs), other).empty());
}

TEST_F(LayoutTips, OneTapPutsAnItemWhereSomebodyElseHasOne) {
    // Declared before the server, whose handler refers to it, so that it outlives the server.
    const std::string design = *Resources::Read("Designs/NightGardenBedroom/project.xml");
    TestServer server([&](const TestServer::Request& request) -> TestServer::Answer {
        // Of these three entries just one counts as a similar project.
        if (request.path == "/projects/similar") return {R"([{"id": "good"}, {"id": ""}, 7])"};
        return {.body = design, .status = request.path == "/projects/good/project" ? 200 : 404};
    });
    const auto asked = [&](const char* path) {
        return std::ranges::count(server.Requests(), path, &TestServer::Request::path);
    };
    OpenRoom(server.Url(""));
    EXPECT_EQ(LayoutTipsController::Viewed()->SimilarProjectsCount(), 1);
    Load("#ShowTips"), Look("tips");
    ASSERT_GE(Shown().size(), 4);
    for (const Button* one : Shown())
        for (const Button* other : Shown())
            EXPECT_TRUE(one == other || !PlaceOf(&one->Owner()).Overlaps(PlaceOf(&other->Owner())));

    // The bed is the first; once it stands, its place is taken.
    const Ref<SceneObject> bed = &Shown()[0]->Owner();
    const Vec2 place = PlaceOf(bed.Get()).Center();
    const Rect caption = PlaceOf(bed->Find("Text Bg").Get());
    // The tap lands 3 pixels inside the left edge of the caption, so the caption itself has to
    // answer it.
    Person().TapAt({caption.x + 3, caption.Center().y}), Person().Seconds(2);
    const auto lists = Canvas::PopupLayer().Owner().GetAllBelow<UIGalleryBase>(false);
    ASSERT_FALSE(lists.empty());
    Person().TapAt(lists.back()->VisibleItems().at(0).item->ItemTemplate()->ScreenRect().Center()), Person().Seconds(2);
    const auto& placed = EditorHelper::ViewedRoom()->Floor()->Furniture();
    ASSERT_EQ(placed.Count(), 1);
    // The y of the plan is the z of the world, and the floor lies at height 0.
    const Vec3 middle(placed[0]->Position().X, 0, placed[0]->Position().Y);
    EXPECT_LT(glm::distance(Vec2(Camera::Main()->WorldToScreen(middle)), place), 60);
    // The list and the selection are put away first, so that what is checked next depends on the
    // placed bed alone.
    Dialog::HideAllPopups(), EditorHelper::Selection()->Set(nullptr), Person().Seconds(2);
    EXPECT_FALSE(bed->IsActive() || Shown().empty());

    Show3D(), Person().Seconds(3);
    EXPECT_FALSE(Shown().empty());
    EditorHelper::SetRenderMode(true), LayoutTipButtons::UpdateVisibility(true), Person().Frames(2);
    EXPECT_TRUE(Shown().empty());
    EditorHelper::SetRenderMode(false), Person().Seconds(1), Load("#MoreTips");
    EXPECT_FALSE(Shown().empty());
    ShowPlan(), Person().Seconds(3);
    // The check at the top of the second round also proves that the tips came back after the first
    // mode was left.
    for (void (*setMode)(bool) : {EditorHelper::SetIsMeasuringMode, EditorHelper::SetDrawWallsMode}) {
        EXPECT_FALSE(Shown().empty());
        setMode(true), Person().Seconds(1);
        EXPECT_TRUE(Shown().empty()) << "they are in the way of the tape, or of a new wall";
        setMode(false), Person().Seconds(1);
    }
    // Placing the bed, changing views and asking for more tips all made do with the first answers.
    EXPECT_EQ(asked("/projects/similar"), 1) << "furniture changes nothing";
    EXPECT_EQ(asked("/projects/good/project"), 1);

    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TrySet(BaseEditorView::ViewRoom()->GetRoom(), 0, 6, against));
    // A new size takes the tips away, but the next request isn't sent at once: after 4 s there is
    // still one, and the second comes later.
    Person().Seconds(4);
    EXPECT_TRUE(Shown().empty());
    EXPECT_EQ(asked("/projects/similar"), 1);
    ASSERT_TRUE(Person().WaitFor([&] { return asked("/projects/similar") == 2; }));
}

TEST_F(LayoutTips, OnlyWhatTheRoomLacksIsOfferedAndBareRoomsAreSkipped) {
    const std::string design = *Resources::Read("Designs/NightGardenBedroom/project.xml"),
                      bare = *Resources::Read("NewProjects/Rectangular/project.kveproj");
    TestServer server([&](const TestServer::Request& request) -> TestServer::Answer {
        if (request.path == "/projects/similar") return {R"([{"id": "bare"}, {"id": "good"}, {"id": "none"}])"};
        // Both "bare" and "none" get the empty room, so "good" is the one design with something to
        // offer.
        return {Contains(request.path, "good") ? design : bare};
    });
    OpenRoom(server.Url(""));
    const auto captions = [] {
        std::set<std::string> all;
        for (const Button* tip : Shown()) all.insert(tip->Owner().GetBelow<Label>()->Text());
        return all;
    };
    // With a single useful design, each further tap has to come round to it again instead of
    // stopping at an empty room.
    for (const char* button : {"#ShowTips", "#MoreTips", "#MoreTips"}) {
        Load(button);
        EXPECT_FALSE(Shown().empty());
    }
    const std::string first = Shown()[0]->Owner().GetBelow<Label>()->Text();
    const auto all = FurnitureCatalog::GetFurniture({}, false);
    // Goes back from a caption to a catalog item by building the tip for each item. It has to be
    // floor furniture, as it is put on the floor below.
    const auto same = std::ranges::find_if(all, [&](const Ref<FurnitureInfo>& item) {
        return item->IsFloorFurniture() && Make<AddFurnitureByTip>(item, nullptr, Point(), 0)->caption == first;
    });
    ASSERT_NE(same, all.end()) << first;
    Put(*EditorHelper::ViewedRoom()->Floor(), (*same)->id.c_str(), EditorHelper::ViewedRoom()->Center());
    Load("#MoreTips");
    EXPECT_FALSE(captions().contains(first)) << first;
}

TEST_F(LayoutTips, TheBackendsOwnDesignsGiveTipsWithinOurWalls) {
    const PublishedDesigns designs;
    for (const char* type : {"bedroom", "livingroom", "kitchens", "kids"}) {
        OpenRoom(designs.backend.Url(), type);
        const int count = LayoutTipsController::Viewed()->SimilarProjectsCount();
        ASSERT_GE(count, 2) << type;
        std::vector<std::vector<std::string>> seen;
        // One load more than there are designs, to see the round close: with 3 designs the loads
        // show 0, 1, 2 and 0 again, so the first and the last captions agree.
        for (int i = 0; i <= count; i++) {
            Load(i == 0 ? "#ShowTips" : "#MoreTips"), Look(Concat("tips-", type, i));
            EXPECT_GE(Shown().size(), 3) << type;
            seen.emplace_back();
            for (const Button* tip : Shown()) {
                seen.back().push_back(tip->Owner().GetBelow<Label>()->Text());
                const Vec3 place = Camera::Main()->ScreenRay(PlaceOf(&tip->Owner()).Center()).origin;
                const Room& room = *EditorHelper::ViewedRoom();
                // How far the tip lies outside the box around the room; negative means inside. In
                // a room 5 m wide a tip 2.55 m from the centre gives 0.05, which still passes.
                const Vec2 beyond = glm::abs(Vec2(place.x, place.z) - room.CenterOfMass()) - Vec2(room.Size()) / 2.f;
                EXPECT_LT(std::max(beyond.x, beyond.y), .1f) << type << ": " << seen.back().back();
            }
        }
        EXPECT_NE(seen[0], seen[1]) << type;
        EXPECT_EQ(seen.front(), seen.back()) << type;
    }
}

TEST_F(LayoutTips, AreNamedForOneItem) {
    Start();
    std::set<std::string> captions;
    // Just the caption matters here, so the tip gets no plain and no real place.
    for (const auto& item : FurnitureCatalog::GetFurniture({}, false))
        captions.insert(Make<AddFurnitureByTip>(item, nullptr, Point(), 0)->caption);
    for (const char* caption : {"Add Chest of Drawers", "Add Shelf", "Add Arch", "Add Gap or Niche",
                                "Add Basket or Box", "Add Children's Bed"})
        EXPECT_TRUE(captions.contains(caption)) << caption;
}

TEST_F(LayoutTips, AreAskedForAgainAfterAFailure) {
    // Atomic, since the test changes it while the server's handler may be reading it.
    std::atomic<bool> isDown = true;
    TestServer server([&](const TestServer::Request& request) -> TestServer::Answer {
        if (request.path != "/projects/similar") return {"{}"};
        return {.body = R"([{"id": "good"}])", .status = isDown ? 503 : 200};
    });
    // OpenRoom won't do here, as it waits for the list to be loaded and the first answers are
    // failures.
    StartInRoom("bedroom", server.Url(""));
    const auto hasAsked = [&] {
        return std::ranges::count(server.Requests(), "/projects/similar", &TestServer::Request::path) > 0;
    };
    ASSERT_TRUE(Person().WaitFor(hasAsked));
    // Leaves time for the failure to arrive before the server recovers.
    Person().Seconds(1);
    isDown = false;
    Put(*EditorHelper::ViewedRoom()->Floor(), "801", EditorHelper::ViewedRoom()->Center());
    EXPECT_TRUE(Person().WaitFor([] { return LayoutTipsController::Viewed()->SimilarProjectsCount() == 1; }));
}

TEST_F(LayoutTips, ARoomThatCannotBeHadIsToldAndLeavesNoWait) {
    TestServer server([](const TestServer::Request& request) -> TestServer::Answer {
        // The id would lead out of the projects path, and the body is cut off XML, so no tips can
        // come of either.
        return {request.path == "/projects/similar" ? R"([{"id": "../x"}])" : "<Project"};
    });
    OpenRoom(server.Url(""));
    // Load itself checks that the wait ends, since it throws if the popup stays.
    Load("#ShowTips");
    EXPECT_TRUE(Find("#NoTipsMessage") && Shown().empty());
    for (const auto& request : server.Requests()) EXPECT_FALSE(Contains(request.path, "../"));
}

TEST_F(LayoutTips, ARoomThatChangesMeanwhileIsNotSaidToHaveNone) {
    TestServer server([](const TestServer::Request& request) -> TestServer::Answer {
        if (request.path == "/projects/similar") return {R"([{"id": "one"}, {"id": "two"}])"};
        // The delay keeps the designs on their way while the room is resized below. Both are
        // unreadable, so without the resize there would be no tips to show.
        return {.body = "<Project", .delay = 1};
    });
    OpenRoom(server.Url(""));
    Tap("#ShowTips");
    Ref<Room> against;
    ASSERT_TRUE(RoomSizes::TryType(*EditorHelper::ViewedRoom(), 0, 6.5f, against));
    ASSERT_TRUE(Person().WaitFor([] { return !PleaseWaitPopup::IsShown(); }));
    Person().Seconds(.5f);
    EXPECT_FALSE(Find("#NoTipsMessage"));
}

}  // namespace
}  // namespace app::test
