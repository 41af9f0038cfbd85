/*
 * Drives a whole application through its navigation, frame by frame, and checks where it ends up.
 * The fixture registers small screens and views, then runs frames until the home screen stands;
 * each test asks for a screen or link, runs more frames and reads the path, the current screen and
 * the popups. Navigation finishes only as frames pass, so every check depends on the number run
 * before it. Hooks set on App are shared by the tests and must be reset by the one that sets them.
 */
#include "app/shell/App.h"

#include <gtest/gtest.h>

#include "app/shell/AppScreen.h"
#include "app/shell/LateAnswer.h"
#include "app/shell/Main.h"
#include "app/shell/TimersController.h"
#include "app/shell/gestures/GestureSystem.h"
#include "app/start/Application.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/Settings.h"
#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/canvas/Sprite.h"
#include "engine/input/Input.h"

using namespace app;

namespace {

class FirstView : public ScreenView {
public:
    // NavigateBack hands these to the home screen, where the first test finds "scrolled" among its
    // parameters although the path doesn't show it.
    Parameters GetBackParameters() const override {
        auto parameters = std::make_shared<Parameters::element_type>();
        (*parameters)["scrolled"] = std::string("7");
        return parameters;
    }
};
// Fails when the view is entered, a later moment than BrokenAppScreen, which fails while the
// screen itself is being created.
class FailingView : public ScreenView {
public:
    void EnterView(const Parameters&) override { throw std::runtime_error("can't be shown"); }
};
class HomeAppScreen : public AppScreen {
public:
    void Started() override {
        // Set before the base class starts, so that the name of the view is already there when
        // AppScreen::Started runs.
        AddCustomParameter("ScreenView", std::string("FirstView"), true);
        AppScreen::Started();
    }
};
class RoomAppScreen : public AppScreen {};
class BrokenAppScreen : public AppScreen {
public:
    void Created() override { throw std::runtime_error("no memory"); }
};

// Each frame lasts a twentieth of a second, so 40 frames are two seconds.
void Frames(int count) {
    for (int i = 0; i < count; i++) Frame::Run(0.05f);
}

class Shell : public testing::Test {
protected:
    void SetUp() override {
        App::RegisterScreen<HomeAppScreen>();
        App::RegisterScreen<RoomAppScreen>();
        App::RegisterScreen<BrokenAppScreen>();
        AppScreen::RegisterView<FirstView>();
        AppScreen::RegisterView<FailingView>();
        Frames(40);
    }

    // Declared before application_, which takes its path: the folder is made first and removed
    // last.
    TemporaryFolder folder_;
    Application application_{{.folder = folder_.Get()}};
    std::string Screen() { return App::CurrentScreen() ? ClassName(*App::CurrentScreen()) : "none"; }
    // Needs a current screen; unlike Screen(), it doesn't check for null.
    std::string Parameter(const std::string& name) { return GetText(App::CurrentScreen()->parameters, name); }
};

}  // namespace

TEST_F(Shell, OpensHomeAndGoesThereAndBack) {
    EXPECT_EQ(App::Path(), "/HomeAppScreen");
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "FirstView");
    EXPECT_FALSE(App::CanNavigateBack());

    // The value holds a slash, a space and an ampersand, which must be escaped in the path and
    // come back unchanged as a parameter.
    App::Navigate(App::AddParametersString("RoomAppScreen", {{"name", "a/b &c"}}));
    EXPECT_TRUE(App::IsNavigating());
    // Carries no name, so if it weren't ignored while the first navigation runs, the checks of
    // "name" below would fail.
    App::Navigate("RoomAppScreen");  // a second tap
    Frames(40);
    EXPECT_EQ(Screen(), "RoomAppScreen");
    EXPECT_EQ(Parameter("name"), "a/b &c");
    EXPECT_EQ(App::Path(), "/HomeAppScreen/RoomAppScreen?name=a%2Fb%20%26c");

    App::NavigateBack();
    Frames(40);
    EXPECT_EQ(App::Path(), "/HomeAppScreen");
    EXPECT_EQ(Parameter("scrolled"), "7");
}

TEST_F(Shell, WhatCantBeShownLeadsHomeAndNotIntoTheWay) {
    // Made before the first navigation, so that it also catches what is logged about the unknown
    // screen; the query of a link must not get into the log.
    LogCapture log;
    App::Navigate("NoSuchScreen?code=secret");
    Frames(40);
    EXPECT_EQ(Screen(), "HomeAppScreen");
    EXPECT_EQ(App::Path(), "/HomeAppScreen");
    App::Navigate("BrokenAppScreen");
    // Twice the usual time, since the failed opening is followed by the way back home.
    Frames(80);
    EXPECT_EQ(Screen(), "HomeAppScreen");
    EXPECT_FALSE(App::CanNavigateBack());
    // A leading slash gives the whole path, home included. The room is dropped because its view
    // throws, and home remains.
    App::Navigate("/HomeAppScreen/RoomAppScreen?ScreenView=FailingView");
    Frames(80);
    EXPECT_EQ(App::Path(), "/HomeAppScreen");
    EXPECT_FALSE(log.Contains("secret"));
}

TEST_F(Shell, ReadsLinks) {
    // The share address loses its first folder too: /kitchen/HomeAppScreen becomes HomeAppScreen.
    // The host share.example.org begins with the same letters as the share address but is another
    // host, so that link must stay as it is.
    const std::pair<const char*, const char*> links[] = {
        {"https://www.marbelvine.example/x/0123456789abcdef01234567?profile",
         "marbelvine://profile/0123456789abcdef01234567"},
        {"https://marbelvine.example/p/0123456789abcdef01234567", "marbelvine://project/0123456789abcdef01234567"},
        {"https://share.example/kitchen/HomeAppScreen", "marbelvine://HomeAppScreen"},
        {"https://share.example.org/all/HomeAppScreen", "https://share.example.org/all/HomeAppScreen"},
        {"marbelvine://HomeAppScreen", "marbelvine://HomeAppScreen"},
        {"https://elsewhere.example/", "https://elsewhere.example/"}};
    App::ShareUrl.Set([] { return "https://share.example"; });
    for (const auto& [from, to] : links) EXPECT_EQ(App::FormatProjectUrl(from), to);
    App::ShareUrl.Reset();
    EXPECT_EQ(GetText(App::ParseParametersString("a=1+2&debug=0#b=%2F&c"), "b"), "/");
    // The # separates like an &, which makes four names in the text, but only three entries come
    // out.
    EXPECT_EQ(App::ParseParametersString("a=1+2&debug=0#b=%2F&c")->size(), 3u);
    App::Navigate("marbelvine://RoomAppScreen?a=1");
    Frames(40);
    EXPECT_EQ(App::Path(), "/HomeAppScreen/RoomAppScreen?a=1");
    EXPECT_TRUE(App::CanNavigateBack());
}

TEST_F(Shell, ALinkThatCantBeOpenedLeavesThePersonWhereTheyAre) {
    App::Navigate("RoomAppScreen");
    Frames(40);
    for (const char* link : {"EditorAppScreen?projectInfo=x", "OnboardingAppScreen", "NoSuchScreen"}) {
        // A link with the native root goes through the same Navigate as a plain screen name, but a
        // failure here keeps the room open instead of leading home.
        App::Navigate(App::NativeRootPath + std::string(link));
        Frames(40);
        EXPECT_EQ(Screen(), "RoomAppScreen") << link;
        EXPECT_TRUE(Dialog::IsShown() || NotificationBox::IsShown()) << link;
    }
}

TEST_F(Shell, WhatAServerIsAskedForOpensOnlyForWhoStillWaits) {
    App::ListFound answer;
    // Keeps the callback instead of answering, so that the test decides when the server's answer
    // comes.
    App::CreateProjectCommand.Set([&](const Parameters&, App::ListFound found) { answer = std::move(found); });
    // An earlier test may have left it.
    if (const auto notice = Canvas::PopupLayer().Owner().Find("NotificationBox")) notice->Destroy();
    int saves = 0;
    // Counts the request to save and goes on at once, as if saving had succeeded.
    App::CheckModified.Set([&](const std::function<void()>& then) { saves++, then(); });
    // Opens a project link, lets the caller act while the answer is awaited, then answers with a
    // failure. The wait popup must be missing after 5 frames (0.25 s) and there after 15 (0.75 s).
    const auto follow = [&](const std::function<void()>& meanwhile) {
        App::Navigate("marbelvine://project/5");
        Frames(5);
        EXPECT_FALSE(PleaseWaitPopup::IsShown()) << "most answers are quick";
        Frames(10);
        EXPECT_TRUE(PleaseWaitPopup::IsShown() && Dialog::IsShownModal());
        meanwhile();
        // Whatever happened meanwhile may have saved as well; only saves after the answer are to
        // be returned.
        saves = 0;
        answer(nullptr, "gone");
        Frames(40);
        EXPECT_FALSE(PleaseWaitPopup::IsShown() || Dialog::IsShownModal());
        return std::exchange(saves, 0);
    };
    follow([] { Dialog::HideAll(true); });
    EXPECT_FALSE(NotificationBox::IsShown()) << "nobody waits for it";
    follow([] { App::Navigate("RoomAppScreen"), Frames(40); });
    EXPECT_FALSE(NotificationBox::IsShown());
    EXPECT_EQ(Screen(), "RoomAppScreen");
    // The counterpart of the two cases above: the person still waits, so the failure is told.
    follow([] {});
    EXPECT_TRUE(NotificationBox::IsShown());
    App::Navigate("marbelvine://project/5");
    Frames(2);
    Dialog::HideAll(true);  // before one sees that it takes its time
    Frames(40);
    EXPECT_FALSE(PleaseWaitPopup::IsShown());

    const auto late = LateAnswer::Await();
    GestureSystem::Start();
    // The finger stays down, which holds back what Open was given until it is lifted.
    Input::FingerDown(1, {9, 9}), Frames(1);
    late->Open([] { App::Navigate("/HomeAppScreen"); });
    Frames(9);
    EXPECT_TRUE(late->IsAwaited()) << "something is being dragged";
    Input::FingerUp(1, {9, 9});
    Frames(40);
    EXPECT_GE(saves, 1) << "what is open is saved first";
    EXPECT_EQ(Screen(), "HomeAppScreen");
    // Both handlers refer to locals of this test, so they must go before it returns.
    App::CheckModified.Reset();
    App::CreateProjectCommand.Reset();
}

TEST_F(Shell, AnInvitationLeadsHomeWithoutAWord) {
    // Its page has a link that names nothing.
    for (const char* link : {"marbelvine://invite?from=1", "marbelvine://", "marbelvine://?from=1"}) {
        App::Navigate("RoomAppScreen");
        Frames(40);
        App::Navigate(link);
        Frames(20);
        EXPECT_EQ(App::Path(), "/HomeAppScreen") << link;
        EXPECT_FALSE(Dialog::IsNotificationShown()) << link;
        // Lets the screen settle before the next round, because a request made during a navigation
        // can be dropped.
        Frames(20);
    }
}

TEST_F(Shell, ASubtitleStandsBelowTheTitleUntilTheNextScreen) {
    AppScreen::ShowTitle("Loft", "Second floor");
    Frames(2);
    const auto line = Main::TopToolbar().Owner().Find("ViewSubtitle");
    ASSERT_TRUE(line);
    // The y axis points up, so a smaller y is further down.
    EXPECT_LT(line->Position().y, Main::TopToolbar().Title()->Owner().Position().y - 10);
    App::Navigate("RoomAppScreen");
    Frames(40);
    // The handle turns false once the line is destroyed, so this shows that the subtitle is gone
    // and not just hidden.
    EXPECT_FALSE(line);
}

TEST_F(Shell, TheCleanUpLetsGoOfPicturesThatNobodyShows) {
    const Ref<Sprite> used = Sprite::Load("icon:anchor");
    // Only a weak reference, yet the picture is still there on the next line: being unused doesn't
    // free it before the cleanup.
    const WeakRef<Sprite> unused = Sprite::Load("icon:android");
    ASSERT_TRUE(unused);
    TimersController::ResetCleanupTimer();
    // 250 frames are 12.5 seconds, enough for the restarted timer to run out.
    Frames(250);
    EXPECT_FALSE(unused);
    EXPECT_EQ(Sprite::Load("icon:anchor"), used);
}
