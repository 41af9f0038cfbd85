/*
 * Checks how a runner orders its hints, where a balloon stands beside its target, and how the XML
 * of the welcome slides is read. In the runner tests Noting items write to one shared string as
 * they start and end, and After turns the runner by hand, so each expected string is the whole
 * history so far. The other tests call static functions with literal input.
 */
#include <gtest/gtest.h>

#include "app/onboarding/flow/HintRunner.h"
#include "app/onboarding/hints/BalloonHint.h"
#include "app/onboarding/welcome/OnboardingController.h"
#include "engine/base/Clock.h"
#include "engine/base/Frame.h"

namespace app {
namespace {

// Writes "a" when it is started and "." when it is ended.
class Noting final : public BaseOnboardingFlowItem {
public:
    Noting(std::string& notes, char name) : notes_(notes), name_(name) {}
    bool isReady = true;
    bool IsActive() override { return isReady && BaseOnboardingFlowItem::IsActive(); }
    void StartHint() override { BaseOnboardingFlowItem::StartHint(), notes_ += name_; }
    void EndHint() override { BaseOnboardingFlowItem::EndHint(), notes_ += '.'; }

private:
    std::string& notes_;
    char name_;
};

class Runner : public testing::Test {
protected:
    // A coroutine, so the names come by value: its frame keeps the copy, while a reference could
    // dangle before the runner asks for the next item. A '-' yields a null item, which leaves no
    // mark in the notes.
    Hints Named(std::string names) {
        for (const char name : names) co_yield name == '-' ? nullptr : Make<Noting>(notes, name);
    }
    void Run(std::initializer_list<const char*> sequences) {
        HintScript script;
        for (const char* names : sequences) script.Add(Named(names));
        runner.Run(std::move(script));
    }
    std::string After(int steps) {
        for (int i = 0; i < steps; i++) runner.Update();
        return notes;
    }

    // Declared before the runner and so destroyed after it, since the items hold a reference to
    // this string.
    std::string notes;
    HintRunner runner;
};

TEST_F(Runner, ANewScriptComesAfterTheSequenceThatHasBegunAndBeforeTheRest) {
    Run({"a-b", "", "c"});
    EXPECT_EQ(After(1), "a");
    Run({"x", "y"});
    // The new script ends the running item at once, without an update. Then b still follows,
    // because its sequence has begun, and c waits for x and y.
    EXPECT_EQ(notes, "a.");
    EXPECT_EQ(After(9), "a.b.x.y.c.");
    EXPECT_FALSE(runner.ActiveItem());
}

TEST_F(Runner, StopSparesTheSequenceThatHasBegunAndClearDoesNot) {
    Run({"ab", "c"});
    After(1), runner.Stop();
    EXPECT_EQ(After(9), "a.b.");
    Run({"xy", "z"});
    After(1), runner.Clear();
    EXPECT_EQ(After(9), "a.b.x.");
}

TEST_F(Runner, WhatIsNotReadyWaitsAsideAndComesFirstWhenItIs) {
    const auto late = Make<Noting>(notes, 'L'), gone = Make<Noting>(notes, 'G');
    late->isReady = gone->isReady = false;
    runner.Run(std::move(HintScript().Add(gone).Add(late).Add(Named("ab"))));
    EXPECT_EQ(After(1), "a");
    late->isReady = gone->isReady = true;
    gone->Destroy();
    // L was passed over while it wasn't ready and now comes between a and b. G, destroyed
    // meanwhile, leaves no mark.
    EXPECT_EQ(After(9), "a.L.b.");
}

TEST_F(Runner, ATimerCountsFromItsStart) {
    runner.Run(std::move(HintScript().Add(Make<TimerFlowItem>(200)).Add(Named("a"))));
    // The first 0.3 s pass before an update has started the timer and don't count. The 0.15 s
    // after it fall short of 200 ms; with another 0.1 s it is over.
    Frame::Run(.3f), After(1), Frame::Run(.15f);
    EXPECT_EQ(After(3), "");
    Frame::Run(.1f);
    EXPECT_EQ(After(1), "a");
}

TEST(Balloons, StandWhereThereIsRoomAndPointAtTheMiddle) {
    // Here y grows upwards. In the second row a balloon above would end at 780 + 10 + 80 = 870,
    // past 800, so it goes to 740 - 10 - 80 = 650. In the last, one to the right would end at 430
    // and one to the left begin at -30, so it goes below.
    const struct {
        Rect target;
        BalloonSide side;
        Vec2 corner, arrow;
    } cases[] = {{{180, 100, 40, 40}, BalloonSide::Above, {100, 150}, {200, 150}},
                 {{180, 740, 40, 40}, BalloonSide::Above, {100, 650}, {200, 730}},  // below instead
                 {{340, 0, 60, 40}, BalloonSide::Above, {200, 50}, {370, 50}},      // in a corner
                 {{320, 380, 40, 40}, BalloonSide::Right, {110, 360}, {310, 400}},
                 {{180, 380, 40, 40}, BalloonSide::Right, {100, 290}, {200, 370}}};  // room at neither side
    for (const auto& each : cases) {
        const auto [body, arrow] = BalloonHint::Place({200, 80}, each.target, each.side, 10, {0, 0, 400, 800});
        EXPECT_EQ(Vec2(body.x, body.y), each.corner);
        EXPECT_EQ(arrow, each.arrow);
    }
}

TEST(WelcomeFiles, SlidesAreReadWithTheirOwnTexts) {
    const auto info = OnboardingController::ParseXml(
        "\xEF\xBB\xBF<Items><Item slides='False' tutorial='TRUE'><Translations><en><Key name='#Own'>Hello</Key></en>"
        "</Translations><Slides><Slide Background='a.jpg' Title='#Own' Texts=' a,,c ' SplitTexts='x,,y'/>"
        "<Slide OnlyInApp='kitchen'/><Slide OnlyInApp='all' Visible='FALSE'/></Slides></Item></Items>");
    // The kitchen slide is dropped, but the invisible one is kept and marked, hence two of three.
    ASSERT_TRUE(info && info->slides.size() == 2);
    EXPECT_TRUE(!info->slidesEnabled && info->tutorialEnabled && info->id.empty() && !info->slides[1].visible);
    const OnboardingSlideInfo& first = info->slides[0];
    EXPECT_EQ(first.title, "Hello");
    EXPECT_EQ(first.backgroundPortrait, "Gui/Icons2/onBoarding/all/a.jpg");
    // An empty piece keeps its place in texts but is dropped from splitTexts.
    EXPECT_EQ(first.texts, (std::vector<std::string>{"a", "", "c"}));
    EXPECT_EQ(first.splitTexts, (std::vector<std::string>{"x", "y"}));
}

TEST(WelcomeFiles, AVariantIsDrawnAndWhatIsBrokenIsRefused) {
    const std::string two =
        "<Items><Item id='a'><Slides><Slide Index='1'/></Slides></Item>"
        "<Item id='b'><Slides><Slide/></Slides></Item></Items>";
    // The fixed seed makes the twenty draws repeatable.
    Random::SetSeed(1);
    std::set<std::string> drawn, asked;
    for (int i = 0; i < 20; i++)
        drawn.insert(OnboardingController::ParseXml(two)->id),
            asked.insert(OnboardingPrefController::ParseXml(two)->id);
    EXPECT_EQ(drawn.size(), 2);
    EXPECT_EQ(asked, std::set<std::string>{"a"});
    for (const char* broken : {"", "<Items", "<Items/>", "<Items><Item><Slides/></Item></Items>"})
        EXPECT_FALSE(OnboardingController::ParseXml(broken)) << broken;
    EXPECT_FALSE(OnboardingPrefController::ParseXml("<Items><Item><Slides><Slide Index='x'/></Slides></Item></Items>"));
}

}  // namespace
}  // namespace app
