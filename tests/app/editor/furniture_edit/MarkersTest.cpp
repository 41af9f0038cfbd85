/*
 * Plays a user's fingers, keys and typed lengths against the plan and 3D views, and checks the
 * resize, move and rotate handles and the distance lengths around a selected item. A test puts
 * items into a room, selects one, works out where a handle lies in the world, turns that into
 * pixels and drags there. It then compares the item's box, the plan's text and the selection with
 * what they were. Input is followed by driver frames or seconds, since the editor needs them to
 * act on it. The rooms share their numbers: the inner faces of the first room's walls are at 0.1
 * and 3.9 m, and its ceiling is at 3 m.
 */
#include "app/editor/dimensions/ContextResizeModeToolbar.h"
#include "app/editor/dimensions/DimensionMarker.h"
#include "app/editor/dimensions/MarkerControllers.h"
#include "app/editor/furnishing/Tidiness.h"
#include "app/editor/furniture_edit/SelectionEditor.h"
#include "app/editor/furniture_edit/markers/DistanceMarkers.h"
#include "app/editor/furniture_edit/markers/HandleFrame.h"
#include "app/editor/plan2d/MarkersController.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/scene/EditorCanvas.h"
#include "app/editor/session/EditingContext.h"
#include "app/ui/GuiUtils.h"
#include "document/catalog/SpecialVariations.h"

namespace app {
namespace {

// Fixture that adds finger drags and marker lookups to SelectionEditor. A drag has two halves,
// Pull and Lift, so that a test can look at the state while the finger is still down. The plan's
// text from before an action is kept in the inherited "before".
class MarkersTest : public SelectionEditor {
protected:
    // Those that are seen.
    static std::vector<SceneObject*> Handles(const std::string& name = "ResizeMarker") {
        std::vector<SceneObject*> found;
        // A marker that is active but scaled to nothing counts as unseen. The search covers the
        // canvas's direct children and no deeper ones.
        for (const auto& each : EditorCanvas::Get()->Children())
            if (each->Name() == name && each->IsActive() && each->LocalScale().x > 0) found.push_back(each.Get());
        return found;
    }
    // Takes the first seen marker of that name, and at(0) throws when there is none, so the item
    // has to be selected first. The place is that of the image inside the marker, which need not
    // be the marker's own.
    static Vec2 KnobOf(const std::string& name) {
        return PixelsOf(Handles(name).at(0)->Find("ImageContainer")->Position());
    }
    // Up, right, down, left in centimetres; 0 for one that isn't shown.
    static std::vector<int> Distances(const Ref<Furniture>& item) {
        // The cast is to a reference, so a marker object of another type throws here instead of
        // giving wrong lengths.
        const auto& markers = dynamic_cast<DistanceMarkers&>(*Shown(item).Markers(AbstractMarkers::Distance));
        std::vector<int> lengths;
        // A direction without a controller yields -1, which keeps it apart from a measured length
        // of 0. Others are rounded to whole centimetres: 1.654 m gives 165.
        for (size_t i = 0; i < 4; i++)
            lengths.push_back(markers.Controller(i) ? Round(markers.Controller(i)->Length() * 100) : -1);
        return lengths;
    }
    // The tolerance of 1 cm covers the rounding in Distances. It also means that an expected 0 is
    // met by -1, a direction without a controller. The list needs four entries, in the order up,
    // right, down, left.
    static void ExpectDistances(const Ref<Furniture>& item, const std::vector<float>& metres) {
        for (size_t i = 0; i < 4; i++) EXPECT_NEAR(Distances(item)[i], metres[i] * 100, 1) << "direction " << i;
    }

    // The assertion leaves only this helper when it fails; the calling test goes on. Two seconds
    // pass before the check so that the change of view can finish.
    void ShowFromFront(BasePlainController& plain) {
        ShowPlan(&plain.Plain());
        driver.Seconds(2);
        ASSERT_EQ(EditingContext::CurrentPlain(), &plain);
    }
    // Types a length the way a user does: tap the length, enter the digits, press Return. The
    // direction must have a controller, as it is used unchecked. The digits are read in the unit
    // in use, so callers switch to metres first and put the old unit back at their end.
    void TypeDistance(const Ref<Furniture>& item, size_t direction, const std::string& metres) {
        Select(item);
        const auto& markers = dynamic_cast<DistanceMarkers&>(*Shown(item).Markers(AbstractMarkers::Distance));
        driver.TapAt(PixelsOf(markers.Controller(direction)->Owner().Position()));
        driver.Seconds(1);
        driver.Type(metres);
        driver.Press(Key::Return);
        driver.Seconds(1);
    }
    // Selects before it sets the mode, because the handles belong to the selected item.
    void Resize(const Ref<Furniture>& item) {
        Select(item);
        EditorHelper::SetResizeMode(true);
        driver.Seconds(1.5f);
    }
    // Gives the world place of a handle from the item's size and not from a marker, so it also
    // works for a handle that is hidden. The direction is in the item's own frame: {1, 0} is a
    // side, {-1, 1} a corner. In 2D the frame lies on the plain being shown, in 3D on the one the
    // item belongs to.
    static Vec3 HandleAt(const Ref<Furniture>& item, Vec2 direction) {
        BasePlainController* plain = EditorHelper::Is2D() ? EditingContext::CurrentPlain() : Shown(item).ParentPlain();
        return HandleFrame::ForSize(Shown(item), *plain).At(direction);
    }
    // Goes in six equal steps with a frame after each, so the editor sees a drag and not a jump:
    // over 60 pixels the finger moves 10 at a time. The finger stays down, and Lift must follow.
    void Pull(Vec2 from, Vec2 to) {
        Input::FingerDown(1, from);
        driver.Frames();
        for (int i = 1; i <= 6; i++) Input::FingerMove(1, glm::mix(from, to, float(i) / 6)), driver.Frames();
        finger = to;
    }
    // Releases where the finger was last. The drag is written to the plan only after this, hence
    // the wait.
    void Lift() {
        Input::FingerUp(1, finger);
        driver.Seconds(.3f);
    }
    // Keeps the plan's text just before the drag, so that the result can be compared with it
    // afterwards. Both arguments are in world metres and are projected with the camera as it
    // stands now, so the view must be set up before the call.
    void DragHandle(Vec3 at, Vec3 by) {
        before = Text();
        Pull(PixelsOf(at), PixelsOf(at + by));
        Lift();
    }

    // Where finger 1 is, in pixels. Pull sets it and Lift releases there; a test that moves the
    // finger on by itself has to update it.
    Vec2 finger{0};
};

// ---- Resizing ----

TEST_F(MarkersTest, HandlesComeWithTheResizeModeAndGoWithTheSelection) {
    OpenPlan();
    const auto bed = Put(kBed, Floor(), {2, 2});
    Select(bed);
    EXPECT_TRUE(Handles().empty());
    ASSERT_TRUE(Choose("Size"));
    EXPECT_EQ(Handles().size(), 8u);

    // They have one size at every zoom.
    const auto width = [] { return Rectangle::Of(Handles()[0]->Find("ClickedArea").Get())->ScreenRect().width; };
    const float zoom = Main::MainCamera().orthographicSize, pixels = width();
    // The touch area is 0.325 inch wide whatever the zoom: at 96 dots per inch that is 31.2
    // pixels.
    EXPECT_NEAR(pixels, .325f * Device::ScreenDpi(), 1);
    // The gesture events are raised directly, without fingers. The first says that the two fingers
    // pinch, the second by how much.
    GestureSystem::TwoFinger.Raise(TwoFingerAction::Pinch), GestureSystem::Pinch.Raise({.delta = 60});
    driver.Seconds(1);
    // Without a real change of zoom the equal widths below would prove nothing.
    ASSERT_NE(Main::MainCamera().orthographicSize, zoom);
    EXPECT_NEAR(width(), pixels, .5f);

    ASSERT_TRUE(driver.Tap("Change size"));
    driver.Seconds(1);
    EXPECT_TRUE(driver.Shows("Width"));
    driver.Press(Key::Escape);
    Select(nullptr);
    EXPECT_TRUE(Handles().empty() && Handles("MoveMarker").empty() && Handles("DistanceMarker").empty());
    EXPECT_FALSE(ContextResizeModeToolbar::IsShown());
}

// Escape takes back one layer at a time: the first press closes the keypad and leaves the resize
// mode on, the second ends the mode and brings back the top toolbar. The editor's screen must
// still be there after both.
TEST_F(MarkersTest, EscapeClosesTheKeypadThenEndsTheResizeMode) {
    OpenPlan();
    const auto table = Put(kTable, Floor(), {2, 3.2f});
    Resize(table);
    ASSERT_TRUE(driver.Tap("Change size"));
    driver.Seconds(1);
    // The handle lies outside the keypad, yet touching it must not close the keypad as a tap
    // elsewhere might.
    driver.TapAt(PixelsOf(HandleAt(table, {0, 1})));
    driver.Seconds(1);
    EXPECT_TRUE(driver.Shows("Width")) << "a tap on a handle isn't beside it";

    driver.Press(Key::Escape), driver.Seconds(1);
    EXPECT_TRUE(!driver.Shows("Width") && ContextResizeModeToolbar::IsShown());
    driver.Press(Key::Escape), driver.Seconds(1);
    ASSERT_EQ(ScreenName(), "EditorAppScreen");
    EXPECT_TRUE(Handles().empty() && Main::TopToolbar().Owner().IsActive());
}

TEST_F(MarkersTest, ASideFollowsTheFingerAndTheOppositeOneStays) {
    OpenPlan();
    const auto table = Put(kTable, Floor(), {2, 2}, 90);
    Resize(table);
    const Box start = BoxOf(table);
    const Vec3 handle = HandleAt(table, {0, 1});  // its front looks along x
    // The finger also strays 0.2 m along z, across the handle's line. Only the 0.3 m along x may
    // count, so the size along z is checked to be the same later on.
    Pull(PixelsOf(handle), PixelsOf(handle + Vec3(.3f, 0, .2f)));
    EXPECT_NEAR(BoxOf(table).max.x, start.max.x + .3f, .005f);
    EXPECT_TRUE(Text() == before) << "the plan waits for the end";
    Lift();
    EXPECT_NEAR(BoxOf(table).max.x, start.max.x + .3f, .005f);
    EXPECT_NEAR(BoxOf(table).min.x, start.min.x, .002f);
    EXPECT_NEAR(BoxOf(table).Size().z, start.Size().z, .001f);
    ExpectOneStep();

    // Asks for more than the room has: the edge stops at the wall's inner face, x = 3.9.
    DragHandle(HandleAt(table, {0, 1}), {1.6f, 0, 0});
    EXPECT_NEAR(BoxOf(table).max.x, 3.9f, .005f) << "at the wall";
    // From 3.9 the finger goes to x = 0.7, past the opposite edge. The table doesn't turn inside
    // out but keeps a least size of 5 cm, with the opposite edge where it was.
    DragHandle(HandleAt(table, {0, 1}), {-3.2f, 0, 0});
    EXPECT_NEAR(BoxOf(table).Size().x, .05f, .001f);
    EXPECT_NEAR(BoxOf(table).min.x, start.min.x, .002f);
}

TEST_F(MarkersTest, ALampStaysWhereItStandsWhenItsTableIsShortened) {
    OpenPlan();
    const auto table = Put(kTable, Floor(), {2, 2});
    const Point place(BoxOf(table).min.x + .1f, 2);
    const auto lamp = Put(kLamp, Floor(), place, 0, table->Height());
    Resize(table);
    DragHandle(HandleAt(table, {1, 0}), {-.6f, 0, 0});
    EXPECT_NEAR(table->Position().X, 1.7f, .01f);
    EXPECT_AT(lamp->Position(), place.X, place.Y);
}

TEST_F(MarkersTest, NightstandsStayBesideABedWhoseWidthIsPulledOrTyped) {
    OpenPlan();
    const auto bed = Put("803", Floor(), {2, 2.84f}, 180);
    const auto left = Put("746", Floor(), {2 - .74f, 3.68f}, 180), right = Put("746", Floor(), {2 + .75f, 3.68f}, 180);
    // The free space left and right of the bed. The nightstands have to move with its edges, so
    // both gaps stay within 2 mm while the width changes by tens of centimetres.
    const auto gaps = [&] { return Vec2(BoxOf(bed).min.x - BoxOf(left).max.x, BoxOf(right).min.x - BoxOf(bed).max.x); };
    const Vec2 start = gaps();
    const auto expectBeside = [&] {
        EXPECT_LT(glm::distance(gaps(), start), .002f) << gaps().x << " " << gaps().y;
        ExpectOneStep();
    };
    Resize(bed);
    for (const float by : {.4f, -.3f}) {
        SCOPED_TRACE(by);
        const float width = BoxOf(bed).Size().x;
        // The bed is turned by 180 degrees, so the handle's side in the world is looked up: it is
        // right of the middle at x = 2 or left of it. The sign is chosen so that a positive amount
        // widens the bed on either side.
        DragHandle(HandleAt(bed, {1, 0}), HandleAt(bed, {1, 0}).x > 2 ? Vec3(by, 0, 0) : Vec3(-by, 0, 0));
        EXPECT_NEAR(BoxOf(bed).Size().x, width + by, .05f);
        expectBeside();
    }
    for (const float width : {1.8f, 1.4f}) {
        SCOPED_TRACE(width);
        // Typing goes through SetLength and not through DragHandle, so the text to compare with is
        // taken by hand.
        before = Text();
        EXPECT_TRUE(Shown(bed).SetLength(width, IChangeLengthController::Length));
        driver.Frames(3);
        EXPECT_NEAR(BoxOf(bed).Size().x, width, .01f);
        expectBeside();
    }
}

// The corner cabinet may push a row of neighbours together as long as they have gaps, but it must
// not grow into a row that is full. In that case the plan stays exactly as it was.
TEST_F(MarkersTest, ACornerCabinetIsPulledIntoNoFullRow) {
    for (const bool isFull : {true, false}) {
        SCOPED_TRACE(isFull);
        OpenPlan();
        // There it stands with its side to the wall.
        auto& next = Face(-kRight);
        const auto cabinet = Put("h90-w89-d89-base-corner", Face(kForward).Side(), {-1.455f, 0});
        // Five cabinets, with their far ends at 3.01, 2.43, 1.85, 1.27 and 0.69. At 0.58 m wide
        // they fill the wall down to 0.11, 1 cm from the corner. At 0.5 m each leaves 8 cm, 0.4 m
        // in all, which is enough for the pull of 0.2 m.
        for (float end = 3.01f; end > .5f; end -= .58f) {
            const auto each = Put(kBase, next.Side(), next.ProjectTo2D({0, 0, end - .29f}));
            Change([&] { Shown(each).SetUserDimensions({isFull ? .58f : .5f, .9f, .61f}); });
        }
        Resize(cabinet);
        const Box was = BoxOf(cabinet);
        DragHandle(HandleAt(cabinet, {1, 0}), {0, 0, -.2f});
        EXPECT_NEAR(BoxOf(cabinet).min.z, was.min.z - (isFull ? 0 : .2f), .01f);
        EXPECT_NEAR(BoxOf(cabinet).max.z, was.max.z, .001f);
        EXPECT_EQ(Tidiness::Since({}, FirstLevel()), "");
        EXPECT_TRUE(Shown(cabinet).IsSelected() && EditorHelper::ResizeMode());
        EXPECT_EQ(Text() == before, isFull);
    }
}

// The bed is mirrored by a scale of -1 along x. A corner handle changes width and depth by the
// same factor, so the scale must become -1.2 and 1.2: the sign survives and the height stays 1.
TEST_F(MarkersTest, ACornerKeepsTheProportionsAndTheMirroring) {
    OpenPlan();
    const auto bed = Put(kBed, Floor(), {2, 2});
    Change([&] { bed->SetScale({-1, 1, 1}); });
    Resize(bed);
    const Box start = BoxOf(bed);
    // Outwards by a fifth of the width and a fifth of the depth, which keeps the finger on the
    // line of equal proportions. The corner across from it is the fixed point.
    DragHandle(HandleAt(bed, {-1, 1}), Vec3(-start.Size().x, 0, start.Size().z) * .2f);
    EXPECT_LT(glm::distance(bed->Scale(), Vec3(-1.2f, 1, 1.2f)), .005f);
    EXPECT_AT(Vec2(BoxOf(bed).max.x, BoxOf(bed).min.z), start.max.x, start.min.z);
}

// While a finger drags, the item already looks changed but the plan isn't. A second finger or a
// lost selection must bring the item back to the plan's state, close the transaction and leave no
// marker dragging.
TEST_F(MarkersTest, AnInterruptedDragLeavesWhatThePlanSays) {
    OpenPlan();
    const auto table = Put(kTable, Floor(), {2, 2});
    const Box start = BoxOf(table);
    const std::function<void()> interruptions[] = {[&] {
                                                       Input::FingerDown(2, {300, 300});
                                                   },
                                                   [&] { Session().selection->Set(nullptr); }};
    for (const bool isTurn : {false, true})
        for (const auto& interrupt : interruptions) {
            isTurn ? Select(table) : Resize(table);
            Pull(isTurn ? KnobOf("RotateMarker") : PixelsOf(HandleAt(table, {1, 0})), PixelsOf({3.5f, 0, 2.4f}));
            // Makes sure that the drag had an effect before it is interrupted; otherwise finding
            // the old box again would say nothing.
            ASSERT_GT(glm::distance(BoxOf(table).max, start.max), .1f);
            interrupt();
            driver.Frames(2);
            Lift();
            // Finger 2 is lifted in both cases, also where it was never put down, so that none is
            // left over for the next round.
            Input::FingerUp(2, {300, 300});
            driver.Seconds(.5f);
            EXPECT_TRUE(Text() == before);
            EXPECT_LT(glm::distance(BoxOf(table).max, start.max), .001f);
            EXPECT_TRUE(Session().History().TransactionClosed());
            for (const auto kind : {AbstractMarkers::Resize, AbstractMarkers::Rotate})
                EXPECT_FALSE(Shown(table).Markers(kind)->IsDragging());
            Select(nullptr);
        }
}

TEST_F(MarkersTest, AWindowHasTwoHandlesInThePlanAlsoWhileItsWallIsSelected) {
    OpenPlan();
    WallSideController& face = Face(kForward);
    const auto window = Put(kWindow, face.Side(), {0, 1}).As<Opening>();
    EditorHelper::SetEditRoomMode(true);
    driver.Seconds(1);
    Wall& wall = face.ParentWall()->GetWall();
    // It is the wall that is selected here, not the window, and still the window's two handles are
    // shown.
    Select(&wall, AbstractController::For<Wall2DController>(&wall));
    ASSERT_EQ(Handles().size(), 2u);
    EXPECT_TRUE(Handles("MoveMarker").empty());

    const WallHole start = WallSideController::HoleOf(*window);
    // Hole edges count from the wall's middle, which is at x = 2, and the wall runs along z = 4.
    // The 0.1 m along z leads off the wall's line and must not matter.
    DragHandle({2 + start.right, 0, 4}, {.4f, 0, .1f});
    EXPECT_NEAR(WallSideController::HoleOf(*window).right, start.right + .4f, .02f);
    EXPECT_NEAR(WallSideController::HoleOf(*window).left, start.left, .01f);
    // The opening exists on both sides of the wall, mirrored on the other one, so the scales along
    // x must stay equal with opposite signs after a resize.
    EXPECT_NEAR(face.Opposite()->Side().Openings()[0]->Scale().x, -window->Scale().x, .001f);
    ExpectOneStep();

    const float handle = Handles()[0]->Position().z;
    // The plan's y is the world's z, which is why the wall's centre can be compared with the
    // handle's z.
    const float place = wall.Center().y;
    DragHandle({.5f, 0, 4}, {0, 0, .5f});
    ASSERT_GT(wall.Center().y, place + .3f);
    EXPECT_NEAR(Handles()[0]->Position().z - handle, wall.Center().y - place, .001f) << "they go with their wall";
    Select(nullptr);
    EXPECT_TRUE(Handles().empty());
}

// Runs once in the plan and once with the wall seen from the front, as the handle is found
// differently in each. A pull of 2 m would go well into the second window; it must stop at that
// one's near edge and leave it unchanged.
TEST_F(MarkersTest, AWindowIsPulledNoFartherThanToTheNextOne) {
    for (const bool isFromFront : {false, true}) {
        OpenPlan();
        WallSideController& face = Face(kForward);
        const auto window = Put(kWindow, face.Side(), {-1, 1}).As<Opening>(),
                   next = Put(kWindow, face.Side(), {1, 1}).As<Opening>();
        if (isFromFront) ShowFromFront(face);
        else EditorHelper::SetEditRoomMode(true);
        Resize(window);
        const WallHole start = WallSideController::HoleOf(*window), other = WallSideController::HoleOf(*next);
        DragHandle(isFromFront ? HandleAt(window, {1, 0}) : Vec3(2 + start.right, 0, 4), {2, 0, 0});
        EXPECT_NEAR(WallSideController::HoleOf(*window).right, other.left, .01f);
        EXPECT_EQ(WallSideController::HoleOf(*next), other) << isFromFront;
        ExpectOneStep();
    }
}

// The wall between two rooms is at x = 4, and both ends of the window are pulled straight off it
// by 1 m. Nothing moves along the wall, so no entry may be added to the history, neither for the
// window nor for the selected wall.
TEST_F(MarkersTest, AHandleThatIsPulledAcrossItsLineMakesNoStep) {
    OpenPlan(PlanOfRooms(2, 1));
    WallSideController& face = Face(kRight);
    const auto window = Put(kWindow, face.Side(), {0, 1});
    EditorHelper::SetEditRoomMode(true);
    driver.Seconds(1);
    Wall& wall = face.ParentWall()->GetWall();
    Select(&wall, AbstractController::For<Wall2DController>(&wall));
    const int steps = Session().History().Count();
    const float half = window->Width() / 2;
    for (const float end : {-half, half}) DragHandle({4, 0, 2 + end}, {-1, 0, 0});
    EXPECT_EQ(Session().History().Count(), steps);
}

TEST_F(MarkersTest, OnAWallACabinetCatchesAtItsNeighbourAndEndsAtTheCeiling) {
    Open3D();
    WallSideController& face = Face(kForward);
    const auto cabinet = Put(kUpper, face.Side(), {-1, 1.4f}), other = Put(kUpper, face.Side(), {.3f, 1.4f});
    ShowFromFront(face);
    Resize(cabinet);
    const Box start = BoxOf(cabinet);
    // Stops 4 cm short of the neighbour. The edge must still end up touching it, which shows the
    // catch at work.
    DragHandle(HandleAt(cabinet, {1, 0}), {BoxOf(other).min.x - start.max.x - .04f, 0, 0});
    EXPECT_NEAR(BoxOf(cabinet).max.x, BoxOf(other).min.x, .003f);
    EXPECT_NEAR(BoxOf(cabinet).min.x, start.min.x, .002f);
    ExpectOneStep();
    // The upper edge is pulled by a whole metre and ends at the room's height of 3 m, while the
    // lower one stays.
    DragHandle(HandleAt(cabinet, {0, 1}), {0, 1, 0});
    EXPECT_NEAR(BoxOf(cabinet).max.y, 3, .005f);
    EXPECT_NEAR(BoxOf(cabinet).min.y, start.min.y, .002f);
}

// The picture is 1 m wide around x = 3.1. Taking 0.4 m off its right moves its middle to 2.9,
// which is on another piece of the wall. The picture changes its parent plain there, and the
// selection has to survive that.
TEST_F(MarkersTest, APictureWhoseMiddleComesToTheNextPieceOfItsWallStaysSelected) {
    Open3D(PlanWithWallInPieces());
    WallSideController& piece = ShortPiece();
    const auto picture = Put(kPicture, piece.Side(), piece.ProjectTo2D({3.1f, 1.2f, 3.9f}));
    Change([&] { Shown(picture).SetUserDimensions({1, .7f, .03f}); });
    Resize(picture);
    Look({2.9f, 1.5f, 1}, {2.9f, 1.5f, 3.9f});
    const Box start = BoxOf(picture);
    DragHandle(HandleAt(picture, {1, 0}), {-.4f, 0, 0});
    EXPECT_NE(Shown(picture).ParentPlain(), &piece);
    EXPECT_NEAR(BoxOf(picture).min.x, start.min.x, .003f);
    EXPECT_NEAR(BoxOf(picture).max.x, start.max.x - .4f, .005f);
    EXPECT_EQ(Session().selection->Get(), picture);
    ExpectOneStep();
}

TEST_F(MarkersTest, WhatIsPulledWiderGoesOnOverTheNextPieceOfItsWall) {
    for (const bool isPanel : {false, true}) {
        SCOPED_TRACE(isPanel);
        Open3D(PlanWithWallInPieces());
        WallSideController& piece = ShortPiece();
        const auto item =
            isPanel
                ? Make<MaterialRegionVariationInfo>(Make<MaterialData>(Color(1, 0, 0)), "WallRegion")->CreateFurniture()
                : New(kPicture);
        // At 0.6 m wide the item reaches from 3.2 to 3.8. The pull of 1.5 m takes its left edge to
        // 1.7 and its middle from 3.5 to 2.75, across the end of the short piece.
        item->SetPosition(piece.ProjectTo2D({3.5f, 1.2f, 3.9f}));
        Change([&] { piece.Side().Furniture().Add(item); });
        Change([&] { Shown(item).SetUserDimensions({.6f, .7f, .03f}); });
        Resize(item);
        Look({2.5f, 1.5f, .3f}, {2.5f, 1.5f, 3.9f});
        const Box start = BoxOf(item);
        DragHandle(HandleAt(item, {-1, 0}), {-1.5f, 0, 0});
        EXPECT_NEAR(BoxOf(item).min.x, start.min.x - 1.5f, .01f);
        EXPECT_NEAR(BoxOf(item).max.x, start.max.x, .005f);
        EXPECT_NE(Shown(item).ParentPlain(), &piece) << "its middle is on the other one";
        EXPECT_EQ(Session().selection->Get(), item);
        EXPECT_TRUE(EditorHelper::ResizeMode()) << "the other edge may be next";
        ExpectOneStep();
    }
}

TEST_F(MarkersTest, DistancesReachTheCornerPastAWallThatMeetsItsOwnFromBehind) {
    Open3D(PlanWithWallInPieces());
    WallSideController& piece = ShortPiece();
    const auto picture = Put(kPicture, piece.Side(), piece.ProjectTo2D({3.4f, 1.2f, 3.9f}));
    Look({2, 1.5f, .3f}, {2, 1.5f, 3.9f});
    Select(picture);
    const float left = BoxOf(picture).min.x, right = BoxOf(picture).max.x;
    // Left is measured to the room's corner at x = 0.1, hence the 10 cm taken off, and not to the
    // place where the other wall meets this one.
    EXPECT_NEAR(Distances(picture)[3], left * 100 - 10, 1);
    // The unit is shared beyond this test, so it is put back at the end.
    const Ref<UnitBase> unit = GuiUtils::UsedUnit();
    GuiUtils::SetUsedUnit(UnitsList::Meters()[0]);
    // 0.3 m from the corner at 0.1 puts the left edge at 0.4, on another piece of the wall.
    TypeDistance(picture, 3, "0.3");
    EXPECT_NEAR(BoxOf(picture).min.x, .4f, .01f);
    ExpectOneStep();
    EXPECT_NE(Shown(picture).ParentPlain(), &piece);
    const auto other = Put(kPicture, piece.Side(), piece.ProjectTo2D({3.4f, 1.2f, 3.9f}));
    Select(other);
    // The second picture stands where the first one was, so the first one's old edges serve for
    // it, too. To its left it now meets the moved picture, to its right the corner at 3.9.
    EXPECT_NEAR(Distances(other)[3], (left - BoxOf(picture).max.x) * 100, 1);
    EXPECT_NEAR(Distances(other)[1], 390 - right * 100, 1);
    GuiUtils::SetUsedUnit(unit);
}

TEST_F(MarkersTest, BesideAHouseOnlyWhatIsThereIsMeasuredTo) {
    OpenPlan(PlanOfRooms(2));
    const auto parasol = Put("645", *FirstLevel().Floor(), {-3, 2});
    Select(parasol);
    // Counts lengths above zero, so a direction without a controller, -1, is left out like a zero.
    // The parasol stands at x = -3, and one of its four directions leads to the house.
    EXPECT_EQ(std::ranges::count_if(Distances(parasol), [](int length) { return length > 0; }), 1);
}

TEST_F(MarkersTest, ATypedSizeLeavesItsItemSelectedAlsoWhereThereIsNoRoomForIt) {
    Open3D(PlanWithWallInPieces());
    WallSideController& piece = ShortPiece();
    const auto cabinet = Put(kUpper, piece.Side(), piece.ProjectTo2D({3.5f, 1.4f, 3.9f}));
    Select(cabinet);
    const auto type = [&](float metres) { return Shown(cabinet).SetLength(metres, IChangeLengthController::Length); };
    // Spread evenly around x = 3.5, 2 m would reach 4.5, beyond the corner at 3.9. The cabinet
    // must move aside instead, which takes its middle to another piece.
    EXPECT_TRUE(type(2));
    EXPECT_NE(Shown(cabinet).ParentPlain(), &piece);
    EXPECT_EQ(Session().selection->Get(), cabinet);
    // Takes the new size back, so that the second half starts from the first place and width.
    Session().History().Undo();
    const auto other = Put(kUpper, piece.Side(), piece.ProjectTo2D({2.5f, 1.4f, 3.9f}));
    Change([&] { Shown(other).SetUserDimensions({1.4f, .76f, .38f}); });
    Select(cabinet);
    // The other cabinet, 1.4 m wide around x = 2.5, takes up 1.8 to 3.2. There is no stretch of 3
    // m left, so the length is refused, and the selection must hold in this case as well.
    EXPECT_FALSE(type(3));
    EXPECT_EQ(Session().selection->Get(), cabinet);
}

// The curtain belongs to its window and stays centred on it. Pulling one side out by 0.2 m moves
// the other side out by as much, 0.4 m in all, and there is no handle to move it on its own.
TEST_F(MarkersTest, ACurtainGrowsOnBothSidesAndMeasuresFromItsWindow) {
    Open3D();
    WallSideController& face = Face(kForward);
    const auto window = Put(kWindow, face.Side(), {0, 1}).As<Opening>();
    const auto curtain = New(kCurtains);
    Change([&] { window->SetScale({1.2f, 1, 1}), window->SetCurtain(curtain); });
    ShowFromFront(face);
    Resize(curtain);
    EXPECT_EQ(Handles().size(), 5u);
    EXPECT_TRUE(Handles("MoveMarker").empty());
    EXPECT_NEAR(Distances(curtain)[2], 93, 1) << "to the plinth";
    const Box start = BoxOf(curtain);
    DragHandle(HandleAt(curtain, {1, 0}), {.2f, 0, 0});
    EXPECT_NEAR(BoxOf(curtain).max.x, start.max.x + .2f, .005f);
    EXPECT_NEAR(BoxOf(curtain).min.x, start.min.x - .2f, .005f);
    ExpectOneStep();
}

TEST_F(MarkersTest, In3DACoveredHandleIsGoneAndAFingerAboveTheHorizonChangesNothing) {
    Open3D();
    const auto bed = Put(kBed, Floor(), {2, 2.5f});
    Resize(bed);
    Look({2, 1.4f, .2f}, {2, .6f, 2.5f});
    // The camera is at z = 0.2 and the handle at the far end of the bed, hidden by the bed itself.
    // A hidden handle must not take a finger.
    EXPECT_FALSE(Shown(bed).Markers(AbstractMarkers::Resize)->ContainPoint(PixelsOf(HandleAt(bed, {0, 1}))));
    const Vec3 handle = HandleAt(bed, {1, -1});
    Pull(PixelsOf(handle), PixelsOf(handle + Vec3(.2f, 0, -.2f)));
    const Box pulled = BoxOf(bed);
    // The point is at a height of 1.6 m and the camera at 1.4, so the line through the finger
    // rises and doesn't meet the floor. The size of the last good move has to stay. The finger's
    // place is stored for Lift.
    Input::FingerMove(1, finger = PixelsOf({3, 1.6f, 3}));
    driver.Frames();
    Lift();
    EXPECT_GT(bed->Scale().x, 1.05f);
    EXPECT_LT(glm::distance(BoxOf(bed).max, pulled.max), .002f);
}

TEST_F(MarkersTest, ACubeBetweenWallAndFloorHasHandlesForAllThreeSizes) {
    Open3D();
    const auto cube = Put(kCube, Floor(), {2, 2.5f}, 180);
    Change([&] { cube->SetScale(Vec3(2)); });
    Select(cube);
    Look({2, 2.2f, .3f}, {2, .5f, 3.4f});
    // The cube is 1 m high at this scale. It is dragged from the room's middle towards the far
    // wall and becomes an item of that wall which also touches the floor.
    Pull(PixelsOf({2, 1, 2.5f}), PixelsOf({2, 1, 3.45f}));
    Lift();
    ASSERT_EQ(Shown(cube).ParentPlain(), &Face(kForward));
    ASSERT_EQ(Shown(cube).NeighbourPlane(), RoomShown().Floor());
    Resize(cube);
    Look({2, 2.2f, .3f}, {2, .5f, 3.4f});
    // The wall's plane alone gives width and height. The three more handles lie on the neighbour
    // plane, the floor, and give the depth.
    EXPECT_EQ(Handles().size(), 5u + 3);
    // Pulls the depth handle 0.4 m into the room: the depth goes from 1 to 1.4 m, and the back
    // stays at the wall's face, 3.9.
    DragHandle(HandleFrame::On(Shown(cube), *RoomShown().Floor()).At({0, 1}) + kForward * .11f, {0, 0, -.4f});
    EXPECT_NEAR(BoxOf(cube).Size().z, 1.4f, .02f);
    EXPECT_NEAR(BoxOf(cube).max.z, 3.9f, .003f);
    ExpectOneStep();
}

// ---- Moving and turning ----

TEST_F(MarkersTest, TheMoveHandleIsAtTheLowerRightAndDragsTheItem) {
    OpenPlan();
    for (const float rotation : {0.f, 90.f, 180.f}) {
        const auto chair = Put(kChair, Floor(), {1, 2}, rotation);
        Select(chair);
        const Vec2 knob = KnobOf("MoveMarker"), corner = PixelsOf({BoxOf(chair).max.x, 0, BoxOf(chair).min.z});
        EXPECT_TRUE(knob.x > corner.x && knob.y < corner.y && glm::distance(knob, corner) < 30) << rotation;
        // These bounds count y from the top of the screen while the knob's y counts from the
        // bottom, so it is flipped before the test.
        const Rect bounds = Shown(chair).GetScreenBounds();
        EXPECT_TRUE(bounds.Contains({knob.x, Camera::ScreenSize().y - knob.y})) << "the menu keeps off it";
        // Moves the finger by the pixels that one metre along x takes up. The knob isn't at the
        // chair's middle, so the finger's shift counts and not its place.
        Pull(knob, knob + PixelsOf({2, 0, 2}) - PixelsOf({1, 0, 2}));
        Lift();
        EXPECT_AT(chair->Position(), 2, 2);
        // Frees the floor, so that the next chair isn't put onto this one.
        Change([&] { Floor().Furniture().Remove(chair); });
    }
}

TEST_F(MarkersTest, TheMoveHandleOfAWindowCoversNoneOfItsLengths) {
    OpenPlan();
    for (const Vec3 way : {kForward, -kForward, kRight, -kRight})
        for (const float place : {-.9f, .9f}) {
            const auto window = Put(kWindow, Face(way).Side(), {place, 1});
            Select(window);
            const Vec2 knob = KnobOf("MoveMarker");
            // Half the width of the knob's touch area: 15.6 pixels at 96 dots per inch.
            const float half = .325f * Device::ScreenDpi() / 2;
            int lengths = 0;
            for (const DimensionMarker* marker : DimensionMarker::All()) {
                if (!marker->Owner().IsActive()) continue;
                const Rect text = marker->TextOnScreen();
                // Clamping the knob's middle to the text's rectangle gives the nearest point of
                // the text. For a text from x = 100 to 140 and a knob at 150 on the same height,
                // that point is at 140 and the distance is 10.
                const Vec2 nearest = glm::clamp(knob, Vec2(text.x, text.y), Vec2(text.Right(), text.Top()));
                EXPECT_GT(glm::distance(nearest, knob), half) << way.x << ' ' << way.z << " at " << place;
                lengths++;
            }
            // Also guards the loop above, which would pass without checking anything if no length
            // were shown.
            EXPECT_GE(lengths, 5) << "two beside it, its own, the wall's, and the others'";
            Change([&] { Face(way).Side().Openings().Remove(window.As<Opening>()); });
        }
}

// The handles at its ends are near, and a finger takes them beside the wall, too.
TEST_F(MarkersTest, TheMoveHandleOfAWindowMovesItWhereverItIsTouched) {
    OpenPlan();
    EditorHelper::SetEditRoomMode(true);
    driver.Seconds(1);
    const float radius = .3f * .65f * Device::ScreenDpi() / 2;  // just within its disc
    for (const Vec3 way : {kForward, -kForward, kRight, -kRight}) {
        // A thin wall lets a touch at the rim of the disc fall beside the wall, where it still has
        // to move the window.
        Change([&] { Face(way).ParentWall()->GetWall().SetDepth(.08f); });
        const auto window = Put(kWindow, Face(way).Side(), {0, 1});
        // The difference of two projected points is a shift in pixels: half a metre along the
        // wall. For a wall facing along z it runs along x, and the other way round.
        const Vec2 along = PixelsOf({way.z / 2, 0, way.x / 2}) - PixelsOf(Vec3(0));
        for (const Vec2 side : {Vec2(0, 1), {0, -1}, {1, 0}, {-1, 0}}) {
            Select(window);
            const Vec3 scale = window->Scale();
            // This is the window's place along its wall; it hides the inherited text of the same
            // name inside the loop.
            const float before = window->Position().X;
            const Vec2 touched = KnobOf("MoveMarker") + side * radius;
            Pull(touched, touched + along);
            Lift();
            // A changed scale would mean that a resize handle at the window's end had taken the
            // finger instead.
            EXPECT_EQ(window->Scale(), scale) << way.x << ' ' << way.z << " touched at " << side.x << ' ' << side.y;
            EXPECT_GT(std::abs(window->Position().X - before), .2f);
            // Each of the four touches starts from the same size and place.
            Change([&] { window->SetScale(scale), window->SetPosition({0, 1}); });
        }
        Change([&] { Face(way).Side().Openings().Remove(window.As<Opening>()); });
    }
}

TEST_F(MarkersTest, TheRotateHandleFollowsTheFingerOnFloorAndCeiling) {
    Open3D();
    const auto chair = Put(kChair, Floor(), {2, 2}), lamp = Put(kPendant, *RoomNumber().Ceiling(), {-2, 2});
    const std::pair<Ref<Furniture>, BasePlainController*> cases[] = {{chair, RoomShown().Floor()},
                                                                     {lamp, RoomShown().Ceiling()}};
    for (const auto& [item, plain] : cases) {
        ShowFromFront(*plain);
        Select(item);
        const Vec2 middle = PixelsOf(Shown(item).Owner().Position());
        // The finger is 200 pixels to the right and 10 up, about 2.9 degrees off the horizontal,
        // and the turn is expected to catch at the quarter.
        Pull(KnobOf("RotateMarker"), middle + Vec2(200, 10));  // within the catch
        EXPECT_TRUE(Handles("MoveMarker").empty());
        EXPECT_TRUE(Text() == before);
        Lift();
        // The remainder accepts 90 as well as 270 degrees. The direction on the screen is settled
        // by the knob's place in the next check.
        EXPECT_NEAR(std::fmod(item->Rotation(), 180.f), 90, .01f);
        EXPECT_LT(glm::distance(Normalized(KnobOf("RotateMarker") - middle), Vec2(1, 0)), .01f);
        EXPECT_EQ(Handles("MoveMarker").size(), 1u);
        ExpectOneStep();
        Select(nullptr);
        Show3D();
        driver.Seconds(2);
    }
}

// ---- Distances ----

TEST_F(MarkersTest, DistancesRunFromTheOutlineToWhatIsInTheWay) {
    OpenPlan();
    const auto cube = Put(kCube, Floor(), {1, .4f});  // half a metre
    Put(kCube, Floor(), {3, .5f}), Put(kRug, Floor(), {1.5f, 2.5f});
    Select(cube);
    // The cube covers 0.75 to 1.25 in x and 0.15 to 0.65 in z. That leaves 3.9 - 0.65 = 3.25 up,
    // 2.75 - 1.25 = 1.5 to the second cube and 0.75 - 0.1 = 0.65 to the left wall. The rug doesn't
    // shorten the way up.
    ExpectDistances(cube, {3.25f, 1.5f, 0, .65f});

    // A tap on one lets it be typed.
    driver.TapAt(PixelsOf({2, 0, .4f}));
    driver.Seconds(1);
    driver.Type("1");
    driver.Press(Key::Return);
    driver.Seconds(1);
    // The unit isn't set here, so the checks don't rely on what "1" stands for. The cube must have
    // gone right, and the shown length must equal 2.75 less its right edge, x + 0.25, which is 2.5
    // - x.
    EXPECT_GT(cube->Position().X, 1.4f);
    EXPECT_NEAR(Distances(cube)[1], (2.5f - cube->Position().X) * 100, 1);
    ExpectOneStep();
}

TEST_F(MarkersTest, DistancesEndAtTheWallAlsoBeforeADoorAndADoorway) {
    constexpr char kDoorway[] = "591";
    OpenPlan();
    Put(kDoor, Face(kForward).Side(), {0, 0}), Put(kDoorway, Face(-kForward).Side(), {0, 0});
    const auto cube = Put(kCube, Floor(), {2, 2});  // half a metre
    Select(cube);
    // From the cube's edge at 2.25 to the wall's face at 3.9 it is 1.65, and the same holds the
    // other ways. The openings in two of the walls must not lengthen it.
    ExpectDistances(cube, {1.65f, 1.65f, 1.65f, 1.65f});
}

TEST_F(MarkersTest, In3DTheGapBesideADoorwayIsShownAlsoBehindAFridge) {
    Open3D();
    const auto doorway = Put("591", Face(kForward).Side(), {0, 0});
    Select(doorway);
    const auto gaps = Distances(doorway);
    EXPECT_GT(std::min(gaps[1], gaps[3]), 0);
    // The selection goes to the fridge and back, so the doorway is selected afresh with the fridge
    // in front of the wall.
    Select(Put("511", Floor(), {1.3f, 3.5f}));
    Select(doorway);
    EXPECT_EQ(Distances(doorway), gaps);
}

TEST_F(MarkersTest, DistancesAreRightToTheTenthOfAMillimetre) {
    // An item in the middle has equal lengths left and right. They are read unrounded, since
    // Distances would hide a difference of less than a centimetre. The undo takes the item away
    // again, so that each round starts from the same plan.
    const auto expectInTheMiddle = [&](const Ref<Furniture>& item) {
        Select(item);
        const auto& markers = dynamic_cast<DistanceMarkers&>(*Shown(item).Markers(AbstractMarkers::Distance));
        EXPECT_NEAR(markers.Controller(1)->Length(), markers.Controller(3)->Length(), 2e-4f);
        Session().History().Undo();
        driver.Frames(3);
    };
    OpenPlan();
    for (int i = 0; i < 3; i++) expectInTheMiddle(Put(kCube, Floor(), {2, 2}));
    Open3D();
    ShowFromFront(Face(kForward));
    for (int i = 0; i < 3; i++) expectInTheMiddle(Put(kPicture, Face(kForward).Side(), {0, 1.5f}));
}

TEST_F(MarkersTest, ATypedDistanceMovesNothingWhereItCannotBe) {
    const Ref<UnitBase> unit = GuiUtils::UsedUnit();
    GuiUtils::SetUsedUnit(UnitsList::Meters()[0]);
    const auto type = [this](const Ref<Furniture>& item, size_t direction, const std::string& metres) {
        TypeDistance(item, direction, metres);
    };
    const auto expectRefused = [&](const char* why) {
        EXPECT_TRUE(Text() == before) << why;
        EXPECT_TRUE(driver.Shows(I18n::Translate("#NoRoomThere"))) << why;
        // Lets the message go away; otherwise it could be taken for that of the next refusal.
        driver.Seconds(5);
    };
    OpenPlan();
    const auto cube = Put(kCube, Floor(), {1, 2});
    // 3.6 m from the wall at 3.9 would put the right edge at 0.3 and the left one at -0.2, through
    // the opposite wall. With 2 m the right edge is at 1.9 and the middle at 1.65, which fits.
    type(cube, 1, "3.6");
    expectRefused("it would stand outside the house");
    type(cube, 1, "2");
    EXPECT_NEAR(cube->Position().X, 1.65f, .01f);
    ExpectOneStep();
    Put(kBase, Floor(), {1, 3.595f});
    const auto end = Put(kBase, Floor(), {1.61f, 3.595f});
    // The right edge would come to 1.6 and push the cabinet into the one around x = 1.
    type(end, 1, "2.3");
    expectRefused("it would stand in the next cabinet");

    Open3D();
    WallSideController& face = Face(kForward);
    const auto window = Put(kWindow, face.Side(), {.8f, 1}), other = Put(kWindow, face.Side(), {-1, 1});
    ShowFromFront(face);
    for (const size_t direction : {1, 3}) {
        type(window, direction, "2");
        expectRefused("it would hang beyond the wall's end, or over the other one");
    }
    const auto picture = Put(kPicture, face.Side(), {-.1f, 1});
    type(picture, 2, "2.9");
    expectRefused("it would hang above the ceiling");
    GuiUtils::SetUsedUnit(unit);
}

TEST_F(MarkersTest, OnAWallTheyEndAtItsCornersAndAreListedInTheItemsSheet) {
    Open3D();
    WallSideController& face = Face(kForward);
    const auto door = Put(kDoor, face.Side(), {1, 0}), cabinet = Put(kUpper, face.Side(), {-1, 1.2f});
    ShowFromFront(face);
    Select(door);
    const float top = 3 - face.Side().CeilingMolding()->Height(), foot = face.Side().Plinth()->Height();
    const Box hung = BoxOf(cabinet), box = BoxOf(door);
    // The door is measured leftwards to the corner, past the hanging cabinet, whereas the cabinet
    // is measured rightwards to the door's edge. Upwards both end below the ceiling moulding, and
    // the cabinet's lower end counts from the top of the plinth.
    ExpectDistances(door, {top - box.max.y, 3.9f - box.max.x, 0, box.min.x - .1f});
    Select(cabinet);
    ExpectDistances(cabinet, {top - hung.max.y, box.min.x - hung.max.x, 1.2f - foot, hung.min.x - .1f});
    ASSERT_TRUE(Choose("Properties"));
    EXPECT_TRUE(driver.Shows("Bottom"));
}

// Only what stands close to the wall is shown with it.
TEST_F(MarkersTest, BeforeAWallTheyPassWhatIsNotSeen) {
    Open3D();
    WallSideController& face = Face(kForward);
    const auto picture = Put(kPicture, face.Side(), {-1, .8f}), cube = Put(kCube, Floor(), {3, 2.9f});
    // The cube is 1.5 m deep now and ends at z = 3.65, 25 cm before the wall's face. That is too
    // far to count, so the picture is measured past it to the corner.
    Change([&] { cube->SetScale(Vec3(3)); });
    ShowFromFront(face);
    Select(picture);
    EXPECT_NEAR(Distances(picture)[1], 100 * (3.9f - BoxOf(picture).max.x), 1);
    // Now the cube ends at 3.85, 5 cm before the wall, and becomes what the picture is measured
    // to.
    Change([&] { cube->SetPosition({3, 3.1f}); });
    Select(nullptr), Select(picture);
    EXPECT_NEAR(Distances(picture)[1], 100 * (BoxOf(cube).min.x - BoxOf(picture).max.x), 1);
    // A short wall between the picture and the cube, but standing more than half a metre off the
    // face. It must not be measured to.
    Change([&] {
        FirstLevel().Walls().Add(ProjectHelper::CreateWall({1.9f, 3.3f}, {2.1f, 3.3f}, 3, .1f, nullptr, false, false));
    });
    Select(nullptr), Select(picture);
    EXPECT_NEAR(Distances(picture)[1], 100 * (BoxOf(cube).min.x - BoxOf(picture).max.x), 1);
}

TEST_F(MarkersTest, BehindASideboardASocketIsMeasuredToTheFloorAndNotToHiddenFeet) {
    Open3D();
    WallSideController& face = Face(kForward);
    const auto socket = Put("636", face.Side(), {0, .3f}), sideboard = Put("867", Floor(), {2, 3.65f});
    // The sideboard has to reach past the socket's left edge, or it wouldn't be in the socket's
    // way downwards.
    ASSERT_LT(BoxOf(sideboard).min.x, BoxOf(socket).min.x);
    ShowFromFront(face);
    Select(socket);
    EXPECT_NEAR(Distances(socket)[2], 100 * (BoxOf(socket).min.y - face.Side().Plinth()->Height()), 1);
}

TEST_F(MarkersTest, TilesAndTheCabinetBeforeThemAreBothMeasuredToTheRoom) {
    Open3D();
    WallSideController& face = Face(kForward);
    const auto tiles =
        Make<MaterialRegionVariationInfo>(Make<MaterialData>(Color(1, 0, 0)), "WallRegion")->CreateFurniture();
    tiles->SetPosition({-.5f, 1});
    Change([&] { face.Side().Furniture().Add(tiles); });
    const auto cabinet = Put(kUpper, face.Side(), {-.5f, 1.2f});
    ShowFromFront(face);
    Select(tiles);
    const Box box = BoxOf(tiles);
    const float top = 3 - face.Side().CeilingMolding()->Height(), foot = face.Side().Plinth()->Height();
    // The cabinet overlaps the tiles, but none of the four lengths may end at it.
    ExpectDistances(tiles, {top - box.max.y, 3.9f - box.max.x, box.min.y - foot, box.min.x - .1f});
    // Also where their upper edge is behind it.
    for (const float height : {1.f, .4f}) {
        Change([&] { tiles->SetPosition({-.5f, height}); });
        Select(tiles);
        Select(cabinet);
        const Box hung = BoxOf(cabinet);
        ExpectDistances(cabinet, {top - hung.max.y, 3.9f - hung.max.x, 1.2f - foot, hung.min.x - .1f});
    }
}

TEST_F(MarkersTest, TheMenuKeepsOffTheLengthsOfTheSelection) {
    OpenPlan();
    const auto window = Put(kWindow, Face(kForward).Side(), {0, 1.5f});
    // Checks the middle of each length's text against the menu. An assertion that fails in here
    // leaves the lambda and not the test.
    const auto expectClear = [&](const char* what) {
        ContextToolbar::Show(), driver.Seconds(1);
        const auto texts = MarkersController::Instance()->TextsOfSelection();
        ASSERT_FALSE(texts.empty()) << what;
        for (const SceneObject* text : texts)
            EXPECT_FALSE(ContextToolbar::Menu()->Covers(Rectangle::Of(text)->ScreenRect().Center())) << what;
    };
    Select(&RoomNumber());
    expectClear("the room");
    EditorHelper::SetEditRoomMode(true);
    for (const auto& [what, way] : {std::pair{"far", kForward}, {"near", -kForward}, {"right", kRight}}) {
        Wall& wall = Face(way).ParentWall()->GetWall();
        Select(&wall, AbstractController::For<Wall2DController>(&wall));
        expectClear(what);
    }
    // High on the screen, where only its other side has room.
    BaseEditorView::Current()->SetCamera({2, 20, .5f}, FromEuler(90, 0, 0));
    Main::MainCamera().orthographicSize = 5;
    Select(window);
    expectClear("a window");
}

TEST_F(MarkersTest, OnAWallAtTheSideTheyAreReadUpright) {
    Open3D();
    const auto picture = Put(kPicture, Face(kRight).Side(), {-.8f, 1.2f});
    Look({2.5f, 1.5f, .2f}, {2.3f, 1.5f, 4});
    Select(picture);
    const auto markers = Handles("DistanceMarker");
    ASSERT_EQ(markers.size(), 4u);
    // Above 0.99 means that the text leans by less than about 8 degrees from upright.
    for (const SceneObject* marker : markers) EXPECT_GT(marker->Find("SizeMarker")->Up().y, .99f);
}

TEST_F(MarkersTest, AClickWithinOneFrameOnAButtonThatClosesTheMenuSelectsNothingBehindIt) {
    OpenPlan();
    const auto chair = Put(kChair, Floor(), {2, 2});
    Select(chair);
    ContextToolbar::Show(), driver.Seconds(1);
    Input::MouseMove(Rectangle::Of(driver.Find("Size"))->ScreenRect().Center());
    // Press and release come without a frame between them. The button closes the menu in the same
    // frame, and what lies behind it must not get the rest of the click.
    Input::MouseDown(MouseButton::Left), Input::MouseUp(MouseButton::Left);
    driver.Seconds(1);
    EXPECT_EQ(Session().selection->Get(), chair);
    EXPECT_TRUE(EditorHelper::ResizeMode());
}

TEST_F(MarkersTest, TheSecondOfTwoQuickClicksOnSizeIsNotForAWallsLengthBehindTheMenu) {
    OpenPlan();
    const auto chair = Put(kChair, Floor(), {2, 2});
    Select(chair);
    ContextToolbar::Show(), driver.Seconds(1);
    const Vec2 button = Rectangle::Of(driver.Find("Size"))->ScreenRect().Center();
    // By the second tap the menu may be gone, and the tap lands on whatever is behind the button.
    // It must neither change the selection nor end the resize mode that the first one began.
    driver.TapAt(button), driver.Frames(3), driver.TapAt(button);
    driver.Seconds(1);
    EXPECT_EQ(Session().selection->Get(), chair);
    EXPECT_TRUE(EditorHelper::ResizeMode());
}

TEST_F(MarkersTest, AVisitorSeesNone) {
    Open(PlanOfRooms(), "ScreenView=Plan2DView&visitRoomMode=true");
    const auto chair = Put(kChair, Floor(), {2, 2});
    Select(chair);
    // Asks for the markers outright, so that their absence doesn't come from a missing update.
    Shown(chair).UpdateMarkers();
    EXPECT_TRUE(Handles("MoveMarker").empty() && Handles("RotateMarker").empty() && Handles("DistanceMarker").empty());
}

}  // namespace
}  // namespace app
