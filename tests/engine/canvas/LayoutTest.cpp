/*
 * Checks where layout groups and fitters place their children and how large they make them.
 * Wanting components report fixed sizes, changes are made through the setters, and Layout::Now or
 * a frame then works out the result. Place turns a child's rectangle into a short text, measured
 * from the parent's lower left corner, so an expected place can be read as x, y and size. Since y
 * counts upwards, the first child of a column has the largest y. One test counts the measurements
 * to show that many changes cost one pass.
 */
#include "engine/canvas/Layout.h"

#include <gtest/gtest.h>

#include "engine/base/Frame.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Label.h"
#include "engine/scene/Camera.h"

using namespace engine;

namespace {

// Wants a size, and counts how often it is asked.
class Wanting : public CanvasPart {
public:
    explicit Wanting(Vec2 size) : CanvasPart(Measures), size(size) {}
    // Gives half the size as the least, the full size as the preferred one, and no share of spare
    // room. The counter is mutable because measuring is const.
    Wanted Measure(int axis) const override {
        ++asked;
        return {size[axis] / 2, size[axis], 0};
    }
    Vec2 size;
    mutable int asked = 0;
};

class Layouts : public testing::Test {
protected:
    void SetUp() override { Camera::SetScreenSize({800, 600}); }
    void TearDown() override { SceneObject::DestroyAll(); }

    // Adds a LayoutElement just when a flexible size is asked for, so the other children are
    // measured by Wanting alone.
    Rectangle* Add(Rectangle* parent, Vec2 wanted, Vec2 flexible = {0, 0}) {
        Rectangle* child = Rectangle::Create("child", &parent->Owner());
        child->Owner().Add<Wanting>(wanted);
        if (flexible != Vec2(0)) child->Owner().Add<LayoutElement>()->SetFlexibleSize(flexible);
        return child;
    }
    // Lower left corner from the parent's, and size.
    static std::string Place(const Rectangle* child) {
        // Works from the rectangles and not the anchored position, so the result holds whatever
        // anchors and pivot a group has given the child. Rounding hides small float errors.
        const Rect parent = child->Parent()->LocalRect(), own = child->LocalRect();
        const Vec2 corner = child->PointIn(*child->Parent(), {own.x, own.y}) - Vec2(parent.x, parent.y);
        const auto number = [](float value) { return std::to_string(Round(value)); };
        return number(corner.x) + " " + number(corner.y) + " " + number(own.width) + "x" + number(own.height);
    }
    // Created with the fixture, before SetUp runs, and destroyed with the other objects in
    // TearDown.
    Rectangle* panel = Rectangle::Create("panel", &Canvas::ToolbarLayer().Owner());
};

}  // namespace

TEST_F(Layouts, RowsAndColumnsShareTheirRoom) {
    struct Case {
        const char* what;
        float width;
        bool control, expand, reversed;
        Align align;
        std::vector<const char*> places;
    };
    // The padding of 10 and spacing of 5 put the first row's children at 10, 10 + 40 + 5 = 55 and
    // 55 + 60 + 5 = 120. Centred, they take 130 of 280, so they start 75 further on. Too narrow,
    // 90 remain for wishes of 120 and minimums of 60, so each gets halfway between its two sizes.
    // Expanded, the spare 150 is split into 50 each, whatever the child's own width.
    for (const Case& c : {
             Case{"at the start",
                  300,
                  true,
                  false,
                  false,
                  Align::TopLeft,
                  {"10 60 40x20", "55 50 60x30", "120 60 20x20"}},
             Case{"in the middle",
                  300,
                  true,
                  false,
                  false,
                  Align::Center,
                  {"85 40 40x20", "130 35 60x30", "195 40 20x20"}},
             Case{"reversed, at the end",
                  300,
                  true,
                  false,
                  true,
                  Align::BottomRight,
                  {"250 20 40x20", "185 20 60x30", "160 20 20x20"}},
             Case{"too narrow", 120, true, false, false, Align::TopLeft, {"10 60 30x20", "45 50 45x30", "95 60 15x20"}},
             Case{"expanded", 300, true, true, false, Align::TopLeft, {"10 20 90x60", "105 20 110x60", "220 20 70x60"}},
             Case{"own sizes",
                  400,
                  false,
                  false,
                  false,
                  Align::TopLeft,
                  {"10 -20 100x100", "115 -20 100x100", "220 -20 100x100"}},
         }) {
        Rectangle* row = Rectangle::Create("row", &panel->Owner());
        row->SetSize({c.width, 100});
        auto* group = row->Owner().Add<HorizontalGroup>();
        group->SetPadding({10, 20, 10, 20});
        group->SetSpacing(5);
        // Without control the group moves children but leaves their size. In the last case they
        // keep 100 by 100 and reach 20 below the row.
        group->SetControl(c.control, c.control);
        group->SetExpand(c.expand, c.expand);
        group->SetReversed(c.reversed);
        group->SetAlignment(c.align);
        const Rectangle* children[] = {Add(row, {40, 20}), Add(row, {60, 30}), Add(row, {20, 20})};
        Layout::Now();
        for (int i = 0; i < 3; i++) EXPECT_EQ(Place(children[i]), c.places[i]) << c.what;
    }
}

TEST_F(Layouts, GridsAndWrappingRows) {
    panel->SetSize({200, 200});
    auto* grid = panel->Owner().Add<GridGroup>();
    // Three cells and two gaps fill the 200 exactly, so the fourth child starts a new row at 200 -
    // 40 - 5 - 40 = 115. The sizes the children want don't count.
    grid->SetCellSize({60, 40});
    grid->SetSpacing({10, 5});
    std::vector<Rectangle*> children;
    for (int i = 0; i < 4; i++) children.push_back(Add(panel, {float(50 + 20 * i), 20}));
    Layout::Now();
    EXPECT_EQ(Place(children[2]), "140 160 60x40");
    EXPECT_EQ(Place(children[3]), "0 115 60x40");

    grid->Destroy();
    // The children are 50, 70, 90 and 110 wide. The first two fit together with 130, but 90 and
    // 110 with their gap need 210 and must part.
    auto* flow = panel->Owner().Add<FlowGroup>();
    flow->SetSpacing({10, 5});
    flow->SetAlignment(Align::TopRight);
    auto* fitter = panel->Owner().Add<SizeFitter>();
    fitter->SetFit(SizeFitter::Fit::Free, SizeFitter::Fit::Preferred);
    Layout::Now();
    // Three rows of 20 and two gaps of 5. The fitter changes the height within the same call, and
    // the places below already count from the new lower edge.
    EXPECT_EQ(panel->Height(), 70) << "three rows";
    EXPECT_EQ(Place(children[0]), "70 50 50x20");
    EXPECT_EQ(Place(children[1]), "130 50 70x20");
    EXPECT_EQ(Place(children[3]), "90 0 110x20");
}

TEST_F(Layouts, SizesFlowFromTextsThroughFittersAtOnce) {
    auto* column = panel->Owner().Add<VerticalGroup>();
    column->SetExpand(true, false);
    // Leaves 130 of the 150 for the text. The width has to be settled before the height, because
    // it decides how many lines there are.
    column->SetPadding({10, 10, 10, 10});
    panel->Owner().Add<SizeFitter>()->SetFit(SizeFitter::Fit::Free, SizeFitter::Fit::Preferred);
    panel->SetWidth(150);
    auto* label = Rectangle::Create("text", &panel->Owner())->Owner().Add<Label>();
    label->SetText("Short");
    Layout::Now();
    const float oneLine = panel->Height();
    // 20 is the padding above and below, and 15 * 1.21 = 18.15 is the height of one line.
    EXPECT_NEAR(oneLine, 20 + 15 * 1.21, 0.1);
    label->SetText("A text that needs three lines when it has so little room");
    Layout::Now(*panel);
    EXPECT_EQ(label->LineCount(), 3);
    EXPECT_NEAR(panel->Height(), 20 + 3 * 15 * 1.21, 0.2);
    panel->SetWidth(1000);
    Layout::Now();
    EXPECT_NEAR(panel->Height(), oneLine, 0.01);
}

TEST_F(Layouts, GroupsAreReplacedWithinACall) {
    panel->Owner().Add<HorizontalGroup>();
    Rectangle *first = Add(panel, {40, 20}), *second = Add(panel, {40, 20});
    Rectangle* ignored = Add(panel, {40, 20});
    // Keeps its place among the children but takes no room, so its size is still the untouched 100
    // by 100 at the end.
    ignored->Owner().Add<LayoutElement>()->SetIgnored(true);
    Layout::Now();
    EXPECT_EQ(Place(second), "40 80 40x20");
    // The new group has to take over without a frame in between. The second child moves from
    // beside the first to below it, at 100 - 20 - 20 = 60.
    panel->Owner().Get<HorizontalGroup>()->Destroy();
    panel->Owner().Add<VerticalGroup>();
    Layout::Now();
    EXPECT_EQ(Place(second), "0 60 40x20");
    // An inactive child gives up its room, so the second moves to the top at 80.
    first->Owner().SetActive(false);
    Layout::Now();
    EXPECT_EQ(Place(second), "0 80 40x20");
    first->Owner().Destroy();
    // The ignored child now comes before this one. If it took room, the second would no longer be
    // at the top.
    second->Owner().SetAsLastSibling();
    Layout::Now();
    EXPECT_EQ(Place(second), "0 80 40x20");
    EXPECT_EQ(ignored->Size(), Vec2(100, 100));
}

TEST_F(Layouts, EachElementIsMeasuredOnceAFrameHoweverMuchChanges) {
    auto* group = panel->Owner().Add<HorizontalGroup>();
    Rectangle* child = Add(panel, {40, 20});
    Layout::Now();
    auto* wanting = child->Owner().Get<Wanting>();
    wanting->asked = 0;
    for (int i = 1; i < 50; i++) {
        group->SetSpacing(float(i));
        panel->SetWidth(float(100 + i));
        // The last round has i = 49, so the child ends active and has to be measured.
        child->Owner().SetActive(i % 2 == 1);
    }
    Frame::Run();
    // The 49 rounds of changes just mark the layout as stale. The frame then measures once for
    // each axis, and the next frame asks nothing.
    EXPECT_EQ(wanting->asked, 2) << "width and height";
    Frame::Run();
    EXPECT_EQ(wanting->asked, 2) << "nothing changed";
}

TEST_F(Layouts, ProportionsAndSafeAreas) {
    panel->SetSize({200, 100});
    Rectangle* picture = Rectangle::Create("picture", &panel->Owner());
    auto* fitter = picture->Owner().Add<AspectFitter>();
    fitter->SetRatio(1);
    // Takes the largest square that fits inside the parent, thus its shorter side. EnvelopeParent
    // below covers the parent and goes by the longer one.
    fitter->SetMode(AspectFitter::Mode::FitInParent);
    Layout::Now();
    EXPECT_EQ(picture->Size(), Vec2(100, 100));
    panel->SetSize({300, 200});
    Layout::Now();
    EXPECT_EQ(picture->Size(), Vec2(200, 200)) << "follows its parent";
    fitter->SetMode(AspectFitter::Mode::EnvelopeParent);
    Layout::Now();
    EXPECT_EQ(picture->Size(), Vec2(300, 300));

    Rectangle* safe = Rectangle::Create("safe", &Canvas::ToolbarLayer().Owner());
    safe->Owner().Add<SafeArea>();
    // The insets take 34 and 44 from the height, 600 - 78 = 522, and leave the width alone.
    SafeArea::SetInsets({0, 34, 0, 44});
    Layout::Now();
    EXPECT_EQ(safe->Size(), Vec2(800, 522));
    // Insets are set for the class, not for one object, so they would outlast this test if they
    // weren't cleared.
    SafeArea::SetInsets({});
    Layout::Now();
    EXPECT_EQ(safe->Size(), Vec2(800, 600));
}
