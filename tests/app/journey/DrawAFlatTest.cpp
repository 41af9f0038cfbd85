/*
 * Draws, measures and extends a flat in the plan editor, once with a mouse in metres and once with
 * a finger in feet and inches. Build holds the steps and checks; each test hands it a stroke that
 * draws a wall and a typist that fills the keypad and returns the text to expect. The steps build
 * on each other: room counts, centres and sizes are read back from the model and place the next
 * strokes and taps.
 */
#include "app/editor/measuring/MeasuredPlan.h"
#include "app/editor/plan2d/LevelsPopup.h"
#include "app/editor/walls/RoomSearch.h"

namespace app {
namespace {

// From "Draw your own" to a flat of three rooms on two storeys, with lengths as they were measured.
class DrawAFlat : public MeasuredPlan {
protected:
    using Stroke = std::function<void(Vec2, Vec2)>;
    // Types the length that has that number into the open keypad, and says how it has to read.
    using Typist = std::function<std::string(int)>;

    // Gives the wheel up to 30 turns, half a second apart, with the pointer 150 pixels from the
    // right edge. The tap is attempted even if the tile never turned up.
    void TapInCatalog(const char* tile) {
        for (int turns = 0; turns < 30 && !driver.Find(tile); turns++)
            driver.Wheel({0, -3}, {Camera::ScreenSize().x - 150, 300}), driver.Seconds(.5f);
        Tap(tile);
    }

    // A failed ASSERT only leaves this function, so steps that a test adds after Build would still
    // run. The numbers passed to the typist index four values, so they must stay within 0 to 3.
    void Build(const Stroke& stroke, const Typist& type) {
        const auto inside = [](int room) { return RoomNumber(room).Floor()->Center(); };
        const auto retype = [&](Vec2 near, int length) {
            LookAt(RoomShown().ParentLevel()->GetRoom().Center(), 5.5f);
            driver.Seconds(1);
            Tap(PlaceOf(MeasureNear(near)));
            const std::string typed = type(length);
            driver.Seconds(1);
            EXPECT_EQ(MeasureNear(near).Text().Text(), typed);
        };
        Tap("New floor plan"), Tap("Start from scratch"), Tap("Draw your own");
        ASSERT_TRUE(driver.WaitFor([] { return EditorHelper::DrawWallsMode() && !App::IsNavigating(); }));
        driver.Seconds(2);

        stroke({-3, -2}, {3, -2}), stroke({3, -2}, {3, 2}), stroke({3, 2}, {-3, 2}), stroke({-3, 2}, {-3, -2});
        Tap("Done");
        ASSERT_EQ(FirstLevel().Rooms().Count(), 1);
        // The points only have to be nearest to the right measure: {0, 4} lies 2 m beyond the wall
        // drawn at y = 2.
        retype({0, 4}, 0), retype({-5, 0}, 1);
        const document::Size outer = RoomShown().Size();

        // The extra 5 cm carries the strokes past half the room's size, to meet its walls. The
        // first stroke crosses the whole depth and the second only the +x half, which makes one
        // room on the left and two on the right.
        const Vec2 middle = inside(0), half = Vec2(outer) / 2.f + .05f;
        Tap("Draw walls");
        stroke(middle - Vec2(0, half.y), middle + Vec2(0, half.y)), stroke(middle, middle + Vec2(half.x, 0));
        Tap("Done");
        ASSERT_EQ(FirstLevel().Rooms().Count(), 3);
        const auto enter = [&](Vec2 point) {
            BaseEditorView::Current()->SetViewRoom(
                RoomSearch::GetRoomByPosition({point.x, 0, point.y}, *BaseEditorView::ViewLevel()));
            driver.Seconds(1);
        };
        enter(middle + half / 2.f);
        retype(middle + Vec2(half.x / 2, half.y + .3f), 2), retype(middle + Vec2(half.x + .3f, half.y / 2), 3);
        EXPECT_EQ(FirstLevel().Rooms().Count(), 3);

        enter(middle - half / 2.f);
        // Centre and size are read anew, as the lengths typed for the neighbouring room can have
        // moved the wall between them.
        const Vec2 left = BaseEditorView::ViewRoom()->GetRoom().Floor()->Center();
        const Vec2 reach = Vec2(BaseEditorView::ViewRoom()->Size()) / 2.f + .05f;
        Tap(left + Vec2(0, -reach.y)), Tap("Add door");
        Tap(left + Vec2(-reach.x, 0)), Tap("Add window");
        int openings = 0;
        for (const Wall* wall : FirstLevel().Walls()) openings += wall->Front()->Openings().Count();
        EXPECT_EQ(openings, 2);

        Tap(left + Vec2(-reach.x - 2, 0));
        Tap("Add");
        TapInCatalog("Add floor"), Tap("Add floor");
        const auto& levels = Session().project->building->Levels();
        ASSERT_EQ(levels.Count(), 2);
        // The new storey has to have three rooms although nothing was drawn on it.
        EXPECT_EQ(levels[1]->Rooms().Count(), 3);
        Tap(BaseEditorView::ViewLevel()->Title().c_str());
        EXPECT_TRUE(PopupsManager::IsShown<LevelsPopup>());
        Tap("level-0");
        EXPECT_EQ(BaseEditorView::ViewLevel()->LevelIndex(), 0);
    }
};

TEST_F(DrawAFlat, ByMouseInMetres) {
    Build([&](Vec2 from, Vec2 to) { Drag(from, to); },
          [&](int length) {
              const std::string text = std::array{"7.25", "4.65", "3.15", "2.05"}[size_t(length)];
              Enter(text);
              return text + " m";
          });
}

TEST_F(DrawAFlat, ByTouchInFeetAndInches) {
    Use("ft", 3);
    const auto stroke = [&](Vec2 from, Vec2 to) {
        const Vec2 first = Pixels(from), last = Pixels(to);
        Input::FingerDown(1, first);
        // Small steps come first: on a 6 m wall the finger is 12, 30 and 60 cm along before it
        // leaps to the middle.
        for (const float share : {0.f, .02f, .05f, .1f, .5f, 1.f})
            Input::FingerMove(1, glm::mix(first, last, share)), driver.Frames(2);
        Input::FingerUp(1, last), driver.Seconds(.7f);
    };
    Build(stroke, [&](int length) {
        const std::string feet = std::array{"23", "15", "10", "6"}[size_t(length)], inches = std::to_string(3 + length);
        driver.Type(feet);
        Tap("input-inches-0"), driver.Type(inches);
        // The wheel begins at the fraction that the wall happened to have.
        std::string fraction = "0";
        for (const float notches : {-1.f, -2.f}) {
            // A first notch that lands on "0" is followed by two more. The starting fraction is
            // unknown, so the result is read from the label and becomes part of the expected text,
            // such as 23' 3 1/2" for length 0.
            if (fraction != "0") break;
            Tap("input-fraction-0");
            driver.Wheel({0, notches}, Rectangle::Of(driver.Find("left-container"))->ScreenRect().Center());
            driver.Seconds(1);
            Tap("done-button");
            fraction = driver.Find("input-fraction-0")->GetBelow<Label>()->Text();
        }
        Tap("done-button");
        EXPECT_TRUE(Contains(fraction, "/")) << fraction;
        return feet + "' " + inches + " " + fraction + "\"";
    });
}

}  // namespace
}  // namespace app
