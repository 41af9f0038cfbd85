/*
 * Checks how scene controllers keep up with the document, by opening a home on a small plan,
 * editing the plan and looking at the controllers that result. Probe stands in as the controller
 * for furniture on floors and counts its own calls, so the tests can tell when work is done as
 * well as what comes of it. The fixture registers Probe and resets its counters before each test,
 * then registers the regular controllers afterwards. Some effects must show at once after an edit,
 * while others are checked only after Frame::Run.
 */
#include <gtest/gtest.h>

#include "app/editor/OpenHome.h"
#include "app/editor/PlanOfRooms.h"
#include "app/editor/scene/RoomController.h"
#include "document/core/I18n.h"
#include "engine/base/Log.h"

namespace app {
namespace {

// Shows an item as a cube, and counts what happens to it.
struct Probe : AbstractController {
    // Static because the scene makes the probes, not the test. The fixture resets updates and
    // markers but not living, which balances itself through constructor and destructor, so a probe
    // that outlives its test would upset later counts.
    static inline int updates = 0, living = 0, markers = 0;
    static inline bool fails = false;
    bool hasHighlight = false;

    Probe() { ++living; }
    ~Probe() override { --living; }
    void Build(AbstractController* parent) override {
        AbstractController::Build(parent);
        Owner().Add<MeshRenderer>(Mesh::Cube(), Make<Material>());
        Owner().Add<BoxCollider>();
        // Thrown after the base class has built and both components are added, so a failure leaves
        // a half-made object that has to be cleared away.
        if (fails) throw std::runtime_error("no luck");
    }
    void DomainUpdate() override { ++updates; }
    int RefreshesMarkersWhen() const override { return SizesChange | SelectionChanges; }
    void UpdateMarkers() override { ++markers; }
    void ShowSelection() override { hasHighlight = true; }
    void HideSelection() override { hasHighlight = false; }
};

class ControllersTest : public testing::Test {
protected:
    ControllersTest() {
        OpenHome::Connect();
        Controllers::Use<Probe>(Shown::FloorFurniture);
        Probe::updates = Probe::markers = 0;
    }
    ~ControllersTest() override {
        // Registrations outlast a test, so the regular ones are made again here. Resetting fails
        // here as well means that a test which ends early cannot make later probes throw.
        RegisterControllers();
        Probe::fails = false;
    }
    // Returns the item so that a test still holds it after it has left the list, and can look up
    // its controller or add it again.
    static Ref<Furniture> AddItem(OpenHome& home) {
        auto item = Make<Furniture>(1.f, 1.f, 1.f);
        home.FirstLevel().Rooms()[0]->Floor()->Furniture().Add(item);
        return item;
    }
};

TEST_F(ControllersTest, FollowACollectionWithinTheSameStatement) {
    OpenHome home(PlanOfRooms());
    auto& list = home.FirstLevel().Rooms()[0]->Floor()->Furniture();
    const auto first = AddItem(home), second = AddItem(home);
    const auto* floor = AbstractController::For<FloorController>(home.FirstLevel().Rooms()[0]->Floor().Get());
    ASSERT_TRUE(floor);
    // No frame has run since the item was added, so the controller must exist by the time Add
    // returns.
    auto* controller = AbstractController::For<Probe>(second.Get());
    ASSERT_TRUE(controller);
    EXPECT_EQ(controller->ParentLevel(), AbstractController::For<LevelController>(&home.FirstLevel()));
    EXPECT_EQ(floor->Furniture().All(), (std::vector{AbstractController::For<AbstractController>(first.Get()),
                                                     static_cast<AbstractController*>(controller)}));
    list.Clear();
    EXPECT_EQ(floor->Furniture().Count(), 0);
    // The test still owns the item, so a null result means that the controller is gone, not the
    // furniture.
    EXPECT_FALSE(AbstractController::For<Probe>(second.Get()));

    // Undo brings the same objects back, and each gets a controller again.
    list.Add(first);
    EXPECT_TRUE(AbstractController::For<Probe>(first.Get()));
    Frame::Run();
    // Three probes were made in all: two for the first items and one for the item added again. A
    // count of one shows that both earlier ones were destroyed.
    EXPECT_EQ(Probe::living, 1);
}

TEST_F(ControllersTest, OneThatFailsLeavesNothingBehind) {
    OpenHome home(PlanOfRooms());
    const LogCapture log;
    const auto* floor = AbstractController::For<FloorController>(home.FirstLevel().Rooms()[0]->Floor().Get());
    // Taken before the failing item is added, so that an object left under the floor would show as
    // one child more.
    const size_t before = floor->Owner().Children().size();
    Probe::fails = true;
    const auto item = AddItem(home);
    EXPECT_TRUE(log.Contains("no luck"));
    EXPECT_EQ(floor->Owner().Children().size(), before);
    EXPECT_FALSE(AbstractController::For<Probe>(item.Get()));
}

TEST_F(ControllersTest, RedrawOnceWhenThePlanHasSettled) {
    OpenHome home(PlanOfRooms());
    const auto item = AddItem(home), other = AddItem(home);
    Frame::Run();
    // Opening the home and adding items also raise the counters, so they start from zero here.
    Probe::updates = Probe::markers = 0;
    home.project->history->OpenTransaction();
    item->SetWidth(2), item->SetHeight(3);
    EXPECT_EQ(Probe::updates, 0);
    home.project->history->CommitTransaction();
    // Two setters in one transaction cost one update. The untouched second item adds none, or the
    // count would be 2.
    EXPECT_EQ(Probe::updates, 1);
    home.project->history->Undo();
    EXPECT_EQ(Probe::updates, 2);
    // Markers wait for the frame, where the commit and the undo together cost a single refresh.
    EXPECT_EQ(Probe::markers, 0);
    Frame::Run();
    EXPECT_EQ(Probe::markers, 1);
}

TEST_F(ControllersTest, AChangeCostsTheSameInEveryHome) {
    // How many meshes were made anew, and how many controllers were asked.
    const auto cost = [](int rooms) {
        OpenHome home(PlanOfRooms(rooms, rooms));
        Frame::Run();
        const int64_t before = Mesh::Changes();
        home.FirstLevel().Walls()[0]->SetDepth(.3f);
        // Read before the undo, so it covers the wall change alone, while the mesh count covers
        // the change and its undo.
        const int dirty = SceneUpdates::DirtyCount();
        home.project->history->Undo();
        return std::pair(Mesh::Changes() - before, dirty);
    };
    const auto small = cost(2);
    // Without this, two counts of zero would compare as equal and prove nothing.
    EXPECT_GT(small.first, 0);
    EXPECT_EQ(cost(7), small);
}

TEST_F(ControllersTest, WhatAParentHidesStaysHidden) {
    OpenHome home(PlanOfRooms());
    const auto item = AddItem(home);
    auto* controller = AbstractController::For<Probe>(item.Get());
    const auto* renderer = controller->Owner().Get<MeshRenderer>();
    Frame::Run();
    EXPECT_EQ(renderer->Shadows(), ShadowMode::On);
    controller->SetParentVisible(false);
    EXPECT_EQ(renderer->Shadows(), ShadowMode::Only);
    controller->SetVisible(true);
    // An item's own visibility and its parent's are kept apart, and both must be true for it to
    // show. A hidden item still casts its shadow.
    EXPECT_EQ(renderer->Shadows(), ShadowMode::Only);
    controller->SetParentVisible(true);
    EXPECT_EQ(renderer->Shadows(), ShadowMode::On);
    // The floor hides without what stands on it.
    AbstractController::For<FloorController>(home.FirstLevel().Rooms()[0]->Floor().Get())->SetVisible(false);
    EXPECT_EQ(renderer->Shadows(), ShadowMode::On);
}

TEST_F(ControllersTest, LevelsAboveTheViewedOneAreHidden) {
    const auto project = PlanOfRooms();
    // The upper storey comes from a second plan, so the two levels don't share rooms.
    project->building->Levels().Add(PlanOfRooms()->building->Levels()[0]);
    OpenHome home(project);
    home.Look({2, 9, -5}, {2, 0, 2});
    const auto isSeen = [&](int level) {
        const Floor* floor = home.project->building->Levels()[level]->Rooms()[0]->Floor().Get();
        return AbstractController::For<FloorController>(floor)->Visible();
    };
    EXPECT_TRUE(isSeen(0));
    EXPECT_FALSE(isSeen(1));
    home.viewedLevel = project->building->Levels()[1];
    EditorHelper::CameraMoved.Raise();
    Frame::Run();
    EXPECT_TRUE(isSeen(0) && isSeen(1));
    home.view = EditorHelper::View::Plan;  // a frame notices that by itself
    Frame::Run();
    // Plan view shows the viewed level alone, whereas the view before it also showed the level
    // below.
    EXPECT_FALSE(isSeen(0));
    EXPECT_TRUE(isSeen(1));

    // The upper storey stands on the lower one.
    const auto* upper = AbstractController::For<LevelController>(home.viewedLevel.Get());
    // The upper level sits at the height of the lower one plus .001, so a height of 4 gives 4.001
    // further down.
    EXPECT_FLOAT_EQ(upper->Owner().Position().y, 3.001f);
    home.FirstLevel().SetHeight(4);
    SceneUpdates::DomainUpdate();
    EXPECT_FLOAT_EQ(upper->Owner().Position().y, 4.001f);
    EXPECT_FLOAT_EQ(upper->Rooms().All<RoomController>()[0]->Floor()->FrontSide()->Position().y, 4.001f);
}

TEST_F(ControllersTest, TheSelectedOneIsHighlighted) {
    OpenHome home(PlanOfRooms());
    const auto item = AddItem(home), other = AddItem(home);
    const auto isLit = [](const Ref<Furniture>& each) {
        return AbstractController::For<Probe>(each.Get())->hasHighlight;
    };
    home.selection->Set(item);
    EXPECT_TRUE(isLit(item) && !isLit(other));
    EXPECT_EQ(home.selection->ActiveController(), AbstractController::For<Probe>(item.Get()));
    home.selection->Set(other);
    EXPECT_TRUE(!isLit(item) && isLit(other));
    home.FirstLevel().Rooms()[0]->Floor()->Furniture().Remove(other);
    // Removing the selected item from the plan must also clear the selection.
    EXPECT_FALSE(home.selection->Get());
}

TEST_F(ControllersTest, BoxesFollowScaleTurnAndMirroring) {
    OpenHome home(PlanOfRooms());
    const auto item = AddItem(home);
    auto* controller = AbstractController::For<Probe>(item.Get());
    controller->SetInitialBounds(Box::Around({0, .5f, 0}, {1, 1, 2}));
    item->SetScale({2, 1, 1});
    // The initial size (1, 1, 2) times the scale (2, 1, 1) gives (2, 1, 2), and the initial size
    // itself stays as it was.
    EXPECT_EQ(controller->GetDimensions().Size(), Vec3(2, 1, 2));
    EXPECT_EQ(controller->GetInitialSize(), Vec3(1, 1, 2));
    controller->Owner().SetPosition({1, 0, 1});
    controller->Owner().SetEuler({0, 90, 0});
    // A quarter turn takes the scaled corner (1, 1, 1) to (1, 1, -1), and the position (1, 0, 1)
    // then moves it to (2, 1, 0).
    EXPECT_TRUE(AlmostEqual(controller->GetBoxVertices()[0], Vec3(2, 1, 0)));
    EXPECT_TRUE(AlmostEqual(controller->GetBoxCenter(), Vec3(1, .5f, 1)));

    item->SetScale({-1, 1, 1});
    controller->SetDimensions({3, 2, 2});
    // The wanted size over the initial one is (3/1, 2/1, 2/2), and x keeps its minus sign so that
    // the item stays mirrored.
    EXPECT_EQ(item->Scale(), Vec3(-3, 2, 1));
    controller->SetInitialBounds(Box::Around({0, .5f, 0}, {1, 1, 0}));
    controller->SetDimensions({1, 1, 5});
    // The box has no depth, so no scale can stretch it to 5, and z must come out as 1 rather than
    // as a division by zero.
    EXPECT_EQ(item->Scale(), Vec3(-1, 1, 1));
}

TEST_F(ControllersTest, OpeningAgainAndAgainKeepsNothing) {
    const auto project = PlanOfRooms(2, 2);
    const auto objects = [] {
        int count = 0;
        // Walks down from every root, so objects left outside the home's own tree are counted too.
        for (const auto& root : SceneObject::Roots()) root->ForEach([&](SceneObject&) { ++count; });
        return count;
    };
    for (int i = 0; i < 5; i++) {
        OpenHome home(project);
        AddItem(home);
        Frame::Run();
    }
    // The last home is closed by now, and this frame lets any work still waiting finish before the
    // counts.
    Frame::Run();
    EXPECT_EQ(Probe::living, 0);
    EXPECT_EQ(objects(), 0);
    EXPECT_EQ(SceneUpdates::DirtyCount(), 0);
}

TEST_F(ControllersTest, FloorsAreCountedAsPeopleDo) {
    // Titles run from the lowest level up, and their number also sets how many levels the building
    // gets. The zh-CN case goes from 3 to 5, as it skips the fourth floor.
    const struct {
        const char* culture;
        int basements;
        std::vector<std::string> titles;
    } cases[] = {{"en-US", 0, {"#Floor1", "#Floor2"}},
                 {"en-GB", 0, {"#Floor0", "#Floor1"}},
                 {"en-GB", 1, {"#LowerLevel", "#Floor0"}},
                 {"de-DE", 1, {"#LowerLevel", "#Floor0", "#Floor1"}},
                 {"ru-RU", 1, {"#LowerLevel", "#Floor1", "#Floor2"}},
                 {"zh-CN", 0, {"#Floor1", "#Floor2", "#Floor3", "#Floor5", "#Floor6"}}};
    for (const auto& [culture, basements, titles] : cases) {
        I18n::SetCultureName(culture);
        const auto project = Make<Project>(Make<Building>());
        for (size_t i = 0; i < titles.size(); i++) {
            project->building->Levels().Add(Make<Level>(3.f));
            // The lowest levels are the basements: with a count of 1, only index 0 is marked.
            project->building->Levels()[int(i)]->SetIsLowerLevel(int(i) < basements);
        }
        OpenHome home(project);
        for (size_t i = 0; i < titles.size(); i++)
            EXPECT_EQ(home.building->GetLevelTitleByIndex(int(i)), titles[i]) << culture << " " << i;
    }
    // The culture is shared by the whole process, so it must not stay at the last case's value.
    I18n::SetCultureName("en-GB");
}

}  // namespace
}  // namespace app
