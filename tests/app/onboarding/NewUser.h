/*
 * Runs the real application inside a test, on a pretended screen, with a temporary folder and a
 * recording stand for the native side, and works it as a person would. Start must come before the
 * helpers that tap or look, because it sets up the screen if Sit hasn't chosen one. Time passes
 * through the driver, so most helpers end by letting a second go by for the interface to settle.
 * What a test changes in static settings outlives the application, which is why Start and TearDown
 * put some of it back.
 */
#pragma once

#include <gtest/gtest.h>

#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/session/ProjectController.h"
#include "app/home/ProjectCommands.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/start/Application.h"
#include "app/state/EditorHelper.h"
#include "app/ui/Screens.h"
#include "document/core/Settings.h"
#include "engine/base/Text.h"
#include "engine/input/Input.h"
#include "engine/resources/Resources.h"
#include "support/RecordingNative.h"

namespace app::test {

// Somebody who starts the application for the first time.
class NewUser : public testing::Test {
protected:
    void SetUp() override {
        // The skip returns from this function alone. A derived SetUp goes on running and has to
        // ask IsSkipped itself.
        if (!Resources::Has("NewProjects/Rectangular/metadata")) GTEST_SKIP() << "the package isn't made";
    }
    void TearDown() override {
        // The application goes first, while the settings it ran with still hold.
        application_.reset();
        Input::SetMouseIsFinger(false);
        Settings::SetAppId("all");
    }

    void Sit(const Screen& screen, const char* language = "en") {
        on_.emplace(screen, language);
        Input::SetMouseIsFinger(screen.kind != Device::Kind::Desktop);
    }
    // What ran before is killed.
    void Start(ServerAddresses server = {}, bool firstSteps = true) {
        if (!on_) Sit(kScreens[0]);
        // The old application must be gone before its leftover objects are cleared and the new one
        // is made.
        application_.reset();
        // Goes through a copy of the list, since destroying a child may change the original.
        for (const auto& left : std::vector(Canvas::BackgroundLayer().Owner().Children())) left->Destroy();
        // The folder stays the same through a test, so what one run stores there is found by the
        // next; the fixed seed makes runs repeatable.
        application_.emplace(Surroundings{.folder = folder_.Get(),
                                          .native = std::make_unique<RecordingNative>(),
                                          .seed = 7,
                                          .server = std::move(server),
                                          .firstSteps = firstSteps});
        GuiUtils::SetUseInches(false);
        Person().Seconds(1.5f);
    }
    // Past the welcome, in the plan of a new room.
    void StartInRoom(const char* type, ServerAddresses server = {}, const char* shape = "#RoomShapeRectangular") {
        Start();
        // Set between two starts, so that the second one begins with the welcome already seen.
        Settings::OnboardingIsShowed.Set(true);
        Start(std::move(server));
        App::Navigate("/HomeAppScreen/HomeAppScreen?ScreenView=RoomShapesView&roomType=" + std::string(type));
        Person().Seconds(1);
        ChooseShape(shape);
    }
    void ChooseShape(const char* shape = "#RoomShapeRectangular") {
        Tap(shape);
        Require(Person().WaitFor(
            [] { return EditorHelper::IsLoaded() && Session().allFurnitureDownloaded && !App::IsNavigating(); }));
    }
    void Turn() {
        const Vec2 size = Camera::ScreenSize();
        // Keeps the density while width and height change places.
        Device::SetFacts({.dpi = Device::ScreenDpi()});
        Camera::SetScreenSize({size.y, size.x});
        Person().Seconds(1);
    }

    // ---- Hands ----
    Driver& Person() { return on_->driver; }
    // A step that fails ends the test.
    static void Require(const testing::AssertionResult& step) {
        // An ASSERT would leave just the helper it stands in. The exception leaves the whole test
        // body, and googletest reports it as a failure.
        if (!step) throw std::runtime_error(step.message());
    }
    // By a name, or by the key of its text.
    void Tap(const std::string& what) {
        // A name on the screen wins; otherwise the text is translated and looked for, so
        // "#ShowTips" finds the button by its caption.
        Require(Person().Tap(Person().Find(what) ? what : I18n::Translate(what)));
        Person().Seconds(1);
    }
    void TapBeside() { Person().TapAt(Camera::ScreenSize() * Vec2(.02f, .4f)), Person().Seconds(1); }

    // ---- Eyes ----
    static SessionInfo& Session() { return *EditorHelper::Session(); }
    static std::string ScreenName() { return ClassName(*App::CurrentScreen()); }
    static Rect PlaceOf(const SceneObject* element) {
        // Lets callers pass the result of a search straight in: a missing element fails the test
        // with a message instead of a null access.
        if (!element) throw std::runtime_error("it isn't shown");
        return Rectangle::Of(element)->ScreenRect();
    }
    SceneObject* Find(const std::string& key) { return Person().Find(I18n::Translate(key)); }
    // The one that is seen, of that class or of any.
    static SceneObject* Hint(const std::string& name = "") {
        for (const Rectangle* layer : {&Canvas::ToolbarLayer(), &Canvas::PopupLayer()})
            for (const auto& child : layer->Owner().Children())
                if (child->IsActive() && Contains(child->Name(), " : " + name)) return child.Get();
        return nullptr;
    }
    void Await(const std::string& what, const std::function<bool()>& isThere, float seconds = 25) {
        // Some wait for the backend, which has its own clock and little of a busy machine.
        const double end = Clock::Steady() + 10;
        // Goes on until both limits are spent: 25 s of the application's time in quarter steps,
        // which may fly by, and 10 s of real time.
        for (; !isThere() && (seconds > 0 || Clock::Steady() < end); seconds -= .25f) Person().Seconds(.25f);
        Require(testing::AssertionResult(isThere()) << what << " doesn't come: " << Join(Person().Texts(), " | "));
        Person().Seconds(1);
    }
    void AwaitHint(const std::string& name) {
        Await(name, [&] { return Hint(name); });
    }
    void AwaitText(const std::string& key) {
        Await(key, [&] { return Find(key); });
    }
    // It is whole on the screen, beside the target, and its arrow nearly touches that.
    static void ExpectPointsAt(const std::string& name, Rect target, float reach = 20) {
        const Rect body = PlaceOf(Hint(name));
        const Vec2 tip = PlaceOf(Hint(name)->Find("Arrow").Get()).Center(), screen = Camera::ScreenSize();
        // The point of the target closest to the arrow. With a target from 50 to 90 in y and the
        // arrow at 100 right above it, the distance is 10, which at a scale of 2 counts as 5.
        const Vec2 nearest = glm::clamp(tip, {target.x, target.y}, Vec2(target.Right(), target.Top()));
        EXPECT_LT(glm::distance(tip, nearest) / Canvas::Scale(), reach) << name;
        EXPECT_FALSE(body.Overlaps(target)) << name;
        EXPECT_TRUE(body.x >= 0 && body.y >= 0 && body.Right() <= screen.x && body.Top() <= screen.y) << name;
    }
    void Look(const std::string& name) { on_->SavePicture(Settings::AppId() + "-" + name); }

private:
    // The order matters: members are destroyed from the last to the first, so the application goes
    // before the screen and the folder it uses.
    TemporaryFolder folder_;
    std::optional<OnScreen> on_;
    std::optional<Application> application_;
};

}  // namespace app::test
