/*
 * Runs the whole application in a temporary folder, with two editor views that set up real cameras
 * but only note the gestures reaching them. A test opens a project by navigating to the editor,
 * acts through the driver, then reads the notes or the session. The notes are static and shared by
 * both views; Start clears them. Kill followed by Start imitates a new launch over the same data
 * folder.
 */
#pragma once

#include "app/editor/PlanOfRooms.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/session/ProjectController.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/start/Application.h"
#include "document/core/Device.h"
#include "document/storage/AutosaveStorage.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Files.h"
#include "engine/base/Frame.h"
#include "engine/base/Text.h"
#include "support/Driver.h"

namespace app::test {

// Views that write down what reaches them. They take the places of the real ones.
class NotingView : public BaseEditorView {
public:
    Ref<CameraPosition> SavePosition() override {
        auto camera = Make<CameraPosition>();
        camera->personHeight = 1.5f;
        return camera;
    }
    void PanToController(IDomainController& tapped, Vec3, bool) override { Note("pan to " + ClassName(tapped)); }
    void StartDrag(const TouchInfo&) override { Note("start"); }
    void DoDrag(const TouchInfo&) override { Note("drag"); }
    void EndDrag() override { Note("end"); }
    // A delta of exactly 0 is noted as farther.
    void OnPinch(const PinchEvent& event) override { Note(event.delta > 0 ? "nearer" : "farther"); }
    void EndPinch(bool) override {}
    void OnTap(const TouchInfo&) override { Note("tap"); }

    // Repeats in a row are folded, so a drag over many frames reads "start, drag, end" however
    // many frames it took.
    static void Note(const std::string& what) {
        if (notes.empty() || notes.back() != what) notes.push_back(what);
    }
    // Reading empties the list, so each call tells what has happened since the last one.
    static std::string Notes() { return Join(std::exchange(notes, {}), ", "); }
    static inline std::vector<std::string> notes;
};

// From above. A metre is 100 pixels, and the middle of the screen is the plan's (2, 2).
class Plan2DView final : public NotingView {
public:
    EditorHelper::View Kind() const override { return EditorHelper::View::Plan; }
    // Null while no room is viewed.
    BasePlainController* ActivePlain() override { return ViewRoom() ? ViewRoom()->Floor() : nullptr; }
    void EnterView(const Parameters& parameters) override {
        BaseEditorView::EnterView(parameters);
        Main::MainCamera().isOrthographic = true;
        // The size is half the visible height in metres: a screen 800 pixels high gives 4, so 8 m
        // fill it at 100 pixels each. At relies on this scale.
        Main::MainCamera().orthographicSize = Camera::ScreenSize().y / 200;
        SetCamera({2, 20, 2}, FromEuler(90, 0, 0));
    }
    void ExitView() override {
        // The main camera is shared, so the next view would otherwise inherit the flat projection.
        Main::MainCamera().isOrthographic = false;
        BaseEditorView::ExitView();
    }
    // On a screen of 800 by 600, plan (3, 2) gives (400, 300) + (100, 0) = (500, 300).
    static Vec2 At(Vec2 plan) { return Camera::ScreenSize() / 2.f + (plan - Vec2(2)) * 100.f; }
};

// From a corner of the room at (0, 0), towards its middle.
class PanoramaView final : public NotingView {
public:
    EditorHelper::View Kind() const override { return EditorHelper::View::Panorama; }
    void EnterView(const Parameters& parameters) override {
        BaseEditorView::EnterView(parameters);
        SetCamera({.5f, 1.6f, .5f}, LookRotation({1, -.3f, 1}));
    }
    WallSideController* ViewWallSide() override {
        WallSideController* faced = EditingContext::GetWallInFrontCamera(ViewRoom());
        // With no wall in front of the camera, the base class decides.
        return faced ? faced : BaseEditorView::ViewWallSide();
    }
};

// The whole application, in a data folder of its own.
class EditorTest : public testing::Test {
protected:
    EditorTest() { Start(); }
    ~EditorTest() override { Kill(); }

    void Start() {
        // The views are registered once the application exists and before any frames run. The
        // folder outlives each application, so a second start finds the files of the first.
        application.emplace(Surroundings{.folder = folder.Get()});
        AppScreen::RegisterView<Plan2DView>();
        AppScreen::RegisterView<PanoramaView>();
        NotingView::notes.clear();
        driver.Seconds(2);
    }
    // The process ends where it is: nothing is saved or tidied up.
    void Kill() {
        application.reset();
        driver.Frames(2);
    }
    void Open(const Ref<Project>& project, const std::string& query = "") {
        auto parameters = std::make_shared<Parameters::element_type>();
        (*parameters)["projectInfo"] = project;
        App::Navigate("/HomeAppScreen/EditorAppScreen?" + query, parameters);
        driver.Seconds(2);
    }

    // Until all pictures have come, which are read by threads of their own.
    void AwaitPictures() {
        int framesAlone = 0;
        ASSERT_TRUE(driver.WaitFor([&] {
            // Linux lists one entry here per thread of the process, so a count of 1 means that
            // just the calling thread is left.
            const std::filesystem::directory_iterator threads("/proc/self/task");
            framesAlone = std::distance(threads, {}) == 1 ? framesAlone + 1 : 0;
            // Six checks in a row must find it alone, since one reader may end shortly before the
            // next begins; any other thread resets the count.
            return framesAlone > 5;
        }));
    }

    static ProjectController& Session() { return *ProjectController::Instance(); }
    static Level& FirstLevel() { return *Session().project->building->Levels()[0]; }
    static float Height() { return FirstLevel().Walls()[0]->Height(); }
    // A change that the person makes.
    static void SetHeight(float height) {
        // The transaction makes the change one finished step in the history, as an edit by hand
        // would be.
        Session().History().OpenTransaction();
        FirstLevel().Walls()[0]->SetHeight(height);
        Session().History().CommitTransaction();
    }
    static std::string ScreenName() { return App::CurrentScreen() ? ClassName(*App::CurrentScreen()) : ""; }

    // Declared before the application and therefore destroyed after it, so the data folder is
    // there for as long as the application is.
    TemporaryFolder folder;
    Driver driver;
    std::optional<Application> application;
};

}  // namespace app::test
