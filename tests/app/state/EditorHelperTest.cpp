/*
 * Tests the selection and the modes of the editor without an editor. EditorHelper gets its view,
 * level, room, session and selection through hooks, which the fixture points at its own members,
 * so a test changes a member and the static helper sees it at once. Changes of the selection are
 * recorded in order and can be answered by a reaction, which lets a test select again while
 * listeners are still being told. Since hooks and modes are static, the fixture clears them after
 * each test.
 */
#include "app/state/EditorHelper.h"

#include <gtest/gtest.h>

#include "app/state/SelectionManager.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Settings.h"
#include "document/model/Opening.h"
#include "engine/base/Files.h"
#include "engine/scene/Camera.h"

using namespace app;

namespace {

// A controller whose answers a test sets directly. A click selects its own object unless byClick
// names another one, as a side of a wall does with the wall.
struct Controller : IDomainController {
    Ref<DomainObject> domain, byClick;
    bool hasParts = false;

    explicit Controller(Ref<DomainObject> object) : domain(std::move(object)) {}
    Ref<DomainObject> Domain() const override { return domain; }
    Ref<DomainObject> SelectedByClick() const override { return byClick ? byClick : domain; }
    bool HasSelectableParts() const override { return hasParts; }
};

class EditorTest : public testing::Test {
protected:
    EditorTest() {
        SetFolders(folder_ / "data", folder_ / "cache");
        Settings::Clean();
        AppSettingsController::SetAppSettingsData("<Items><Item editRoomMode='true'><RenderInfo/></Item></Items>",
                                                  false);
        // The functions read the members on each call instead of copying them, so assigning view_
        // in the middle of a test is enough to change the view.
        EditorHelper::CurrentView.Set([this] { return view_; });
        EditorHelper::CurrentPlane.Set([] { return EditorHelper::Plane::Floor; });
        EditorHelper::ViewedLevel.Set([this] { return level_; });
        // A new Level already has a room, which the tests use without adding one.
        EditorHelper::ViewedRoom.Set([this] { return Ref<Room>(level_->Rooms()[0]); });
        EditorHelper::Session.Set([this] { return &session_; });
        EditorHelper::Selection.Set([this] { return selection_.Get(); });
        EditorHelper::IsLoaded.Set([] { return true; });
        subscription_ = selection_->SelectionChanged.Subscribe([this](const SelectionChange& change) {
            // Recorded before the reaction runs, so a change made by the reaction comes after the
            // one that caused it.
            changes_.push_back(change);
            if (reaction_) reaction_(change);
        });
    }
    ~EditorTest() override {
        // The modes are ended while the hooks are still filled, since ending one may ask for the
        // selection or the view.
        EditorHelper::SetDrawWallsMode(false);
        EditorHelper::SetResizeMode(false);
        EditorHelper::SetIsMeasuringMode(false);
        // The hooks hold functions that point into this fixture and must not outlive it.
        EditorHelper::CurrentView.Reset(), EditorHelper::CurrentPlane.Reset(), EditorHelper::IsLoaded.Reset();
        EditorHelper::ViewedLevel.Reset(), EditorHelper::ViewedRoom.Reset();
        EditorHelper::Session.Reset(), EditorHelper::Selection.Reset();
        SceneObject::DestroyAll();
        Settings::Clean();
        SetFolders({}, {});
    }
    static Ref<Controller> Show(Ref<DomainObject> object) {
        return SceneObject::Create("controller")->Add<Controller>(std::move(object));
    }

    TemporaryFolder folder_;
    EditorHelper::View view_ = EditorHelper::View::Plan;
    Ref<Level> level_ = Make<Level>();
    SessionInfo session_;
    Ref<SelectionManager> selection_ = Make<SelectionManager>();
    std::vector<SelectionChange> changes_;
    std::function<void(const SelectionChange&)> reaction_;
    // Declared last and so destroyed first, before the list and the reaction that its callback
    // uses.
    Subscription subscription_;
};

using SelectionTest = EditorTest;

}  // namespace

// Three things that aren't selected themselves: a side leads to its wall through the controller's
// byClick, a floor to its room and a curtain to its window without any controller. GetClicked
// still tells what was really hit.
TEST_F(SelectionTest, AClickSelectsWhatTheObjectBelongsTo) {
    const Ref<Wall> wall = Make<Wall>();
    level_->Walls().Add(wall);
    const Ref<Opening> window = Make<Opening>();
    window->SetCurtain(Make<Furniture>());
    wall->Front()->Openings().Add(window);
    const Ref<Controller> side = Show(wall->Front());
    side->byClick = wall;
    Room* room = level_->Rooms()[0];

    const struct {
        Ref<DomainObject> clicked, selected;
        Ref<Controller> controller;
    } cases[] = {{wall->Front(), wall, side}, {room->Floor(), room, nullptr}, {window->Curtain(), window, nullptr}};
    for (const auto& each : cases) {
        selection_->Set(each.clicked, each.controller);
        EXPECT_EQ(selection_->Get(), each.selected);
        EXPECT_EQ(selection_->GetClicked(), each.clicked);
        EXPECT_EQ(selection_->ActiveController(), each.controller);
    }
}

TEST_F(SelectionTest, TheControllerOfTheObjectTakesOverWhileItIsTold) {
    const Ref<Furniture> chair = Make<Furniture>();
    const Ref<Controller> controller = Show(chair);
    // Runs inside the first Set, as a controller would that learns of its object's selection and
    // reports itself.
    reaction_ = [&](const SelectionChange& change) {
        if (change.newValue == chair) selection_->SetIsSelected(chair, controller, true);
    };
    selection_->Set(chair);
    EXPECT_EQ(selection_->ActiveController(), controller);
    // First the chair is selected without a controller, then the same chair with one, so the
    // second change has the chair as its old value too.
    ASSERT_EQ(changes_.size(), 2u);
    EXPECT_EQ(changes_[1].oldValue, chair);

    changes_.clear();
    selection_->Set(chair, controller);
    // The same object with the same controller is no news, and listeners are left alone.
    EXPECT_TRUE(changes_.empty());
    controller->hasParts = true;  // its corner now, its middle before
    // With selectable parts the same pair is announced again, as another part may be meant.
    selection_->Set(chair, controller);
    EXPECT_EQ(changes_.size(), 1u);

    // Clearing can't be undone by a listener.
    changes_.clear();
    reaction_ = [&](const SelectionChange&) { selection_->Set(chair, controller); };
    selection_->Set(nullptr);
    EXPECT_EQ(selection_->Get(), nullptr);
    EXPECT_EQ(selection_->ActiveController(), nullptr);
    EXPECT_EQ(changes_.back().oldValue, chair);
}

TEST_F(SelectionTest, AControllerThatShowsSomethingElseIsDropped) {
    const Ref<Controller> controller = Show(Make<Furniture>());
    selection_->Set(controller->domain, controller);
    // The new selection names no controller, and the old one must not stay active for an object it
    // doesn't show.
    selection_->Set(Make<Furniture>());
    EXPECT_EQ(selection_->ActiveController(), nullptr);
}

TEST_F(EditorTest, RoomsAreEditedInTheFloorPlanOnly) {
    EXPECT_TRUE(EditorHelper::EditRoomModeMixed());  // until the first hints were shown
    // Switching the mode off has no effect yet. It takes both hints, for furniture and for walls,
    // before the choice made here counts.
    EditorHelper::SetEditRoomMode(false);
    EXPECT_TRUE(EditorHelper::EditRoomMode());
    Settings::AddFurnitureHintShowed.Set(true);
    Settings::MoveWallHintShowed.Set(true);
    EXPECT_FALSE(EditorHelper::EditRoomMode());
    EditorHelper::SetEditRoomMode(true);
    EXPECT_TRUE(EditorHelper::EditRoomModeStrict());
    // The mode is still switched on, but a walk is a 3D view, where it doesn't apply.
    view_ = EditorHelper::View::Walk;
    EXPECT_TRUE(EditorHelper::Is3D());
    EXPECT_FALSE(EditorHelper::EditRoomMode());
}

TEST_F(EditorTest, MeasuringEndsTheDrawingOfWalls) {
    std::string order;
    const auto drawing = EditorHelper::DrawWallsModeChanged.Subscribe([&] { order += "d"; });
    const auto measuring = EditorHelper::MeasuringModeChanged.Subscribe([&] { order += "m"; });
    EditorHelper::SetDrawWallsMode(true);
    // Drawing walls needs no object, so the selection goes to the room.
    EXPECT_EQ(selection_->Get(), level_->Rooms()[0]);
    EditorHelper::SetIsMeasuringMode(true);
    EXPECT_FALSE(EditorHelper::DrawWallsMode());
    EditorHelper::SetIsMeasuringMode(false);
    // One d for starting to draw, one for the end that measuring brings about, then m for its
    // start and its end. The second d before the first m shows that drawing is over before
    // measuring is announced.
    EXPECT_EQ(order, "ddmm");
}

TEST_F(EditorTest, ResizingNeedsFurnitureAndEndsWithTheSelection) {
    // With nothing selected the request is ignored.
    EditorHelper::SetResizeMode(true);
    EXPECT_FALSE(EditorHelper::ResizeMode());
    const Ref<Controller> controller = Show(Make<Furniture>());
    selection_->Set(controller->domain, controller);
    EditorHelper::SetResizeMode(true);
    EXPECT_TRUE(EditorHelper::ResizeMode());
    selection_->Set(nullptr);
    EXPECT_FALSE(EditorHelper::ResizeMode());
}

TEST_F(EditorTest, UsageEventsNameTheKindAndTheStyleOfTheRoom) {
    const Ref<Project> project = Make<Project>(Make<Building>());
    project->building->Levels().Add(level_);
    // The function refers to the local project, so it has to be taken out again before the test
    // ends.
    EditorHelper::OpenProject.Set([&] { return project; });
    level_->Rooms()[0]->SetRoomType("kitchens");
    project->styles = {RoomStyles::Traditional};
    EXPECT_EQ(EditorHelper::GetRoomTypeAndStyleLog(), "kitchens::Traditional");
    EditorHelper::OpenProject.Reset();
}

TEST_F(EditorTest, NewWallsHaveTheSessionsThickness) {
    const float usual = EditorHelper::DefaultThickness();
    session_.customWallThickness = 0.3f;
    EXPECT_EQ(EditorHelper::DefaultThickness(), 0.3f);
    // Far too thin for a wall, so it counts as not set and the usual thickness returns. It stays
    // in the session, so the walls below aren't hidden by a custom value.
    session_.customWallThickness = 0.00001f;
    EXPECT_EQ(EditorHelper::DefaultThickness(), usual);
    const Ref<Wall> wall = Make<Wall>();
    // Eight inches are 8 × 0.0254 = 0.2032 metres. New walls take over that thickness from the
    // wall in the level, but not the odd .198.
    for (const float thickness : {.198f, .2032f}) {  // typed for that one; eight inches
        wall->SetDepth(thickness);
        // Added in the first round only; the second changes the depth of the same wall while it
        // stands in the level.
        if (thickness == .198f) level_->Walls().Add(wall);
        EXPECT_EQ(EditorHelper::DefaultThickness(), thickness == .198f ? usual : thickness);
    }
}
