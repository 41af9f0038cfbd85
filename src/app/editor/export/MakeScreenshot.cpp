#include "app/editor/export/MakeScreenshot.h"

#include "app/editor/export/ExportFactory.h"
#include "app/editor/plan2d/MarkersController.h"
#include "app/editor/plan2d/Plan2DView.h"
#include "app/editor/scene/PlanDrawing.h"
#include "app/editor/session/PrintSizeCalculator.h"
#include "app/editor/session/ProjectController.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/RunAsync.h"
#include "document/storage/MyProjectsStorage.h"

namespace app {

namespace {

Plan2DView* PlanView() { return dynamic_cast<Plan2DView*>(BaseEditorView::Current()); }

void ScreenshotMode(bool on) {
    EditorHelper::isScreenshot2D = on;
    EditorHelper::UpdateRoomSizeMarkers();  // the view's layers follow, too
}

Routine SavingPhoto(MakeScreenshot::Loaded done) {
    Ref<ProjectData> photo;
    try {
        co_await MyProjectsStorage::Instance().Save(ProjectController::Instance(), true, true,
                                                    [&](Ref<ProjectData> saved) { photo = saved; });
    } catch (const std::exception& error) {
        Log::Exception(error, "Keeping a picture of the plan");
    }
    done("");  // first: a change of the view closes notices
    if (!photo) co_return NotificationBox::Show("#RenderingError", true);
    NotificationButton::Show("#RenderingCompleteMessageBox_Title", photo->screenshot.value_or(""),
                             [photo] { MakeScreenshot::PhotoWanted.Raise(photo); });
}

void SaveScreenshotToMyPhotos(MakeScreenshot::Loaded done) {
    StartRoutine(RoutineHost(), SavingPhoto(std::move(done)));
}

}  // namespace

void MakeScreenshot::Click() {
    Dialog::HideAllPopups();
    if (isShare) return ShareProjectFromEditor::Click();
    StartRoutine(RoutineHost(), PrepareForShot(this, SaveScreenshotToMyPhotos, [](const std::string&) {}));
}

void MakeScreenshot::LoadProjectPhoto(Loaded action) {
    const auto take = [isPng = toPng](Loaded done) { ExportFactory::RunScreenshot(isPng, done, true); };
    StartRoutine(RoutineHost(), PrepareForShot(this, take, std::move(action)));
}

void MakeScreenshot::LoadProjectRemoteId(Loaded action) {
    const auto take = [isPng = toPng](Loaded done) { ExportFactory::RunExportScreenshot(isPng, done); };
    StartRoutine(RoutineHost(), PrepareForShot(this, take, std::move(action)));
}

Routine MakeScreenshot::PrepareForShot(Ref<MakeScreenshot> command, Take takeShot, Loaded action) {
    const WeakRef<ProjectController> session = ProjectController::Instance();
    const auto isOpen = [session] {
        return EditorHelper::IsLoaded() && ProjectController::Instance() == session.Get();
    };
    // One at a time.
    if (!isOpen() || EditorHelper::isScreenshot2D) co_return action("");
    // The picture's modes also end when the application does, before there is a picture.
    struct Unfinished {
        Ref<MakeScreenshot> command;
        ~Unfinished() {
            if (command) command->ChangeAfter(false);
        }
    };
    const auto unfinished = std::make_shared<Unfinished>(command);
    const auto finish = [=](const std::string& result) {
        unfinished->command = nullptr;
        command->ChangeAfter(isOpen());
        action(result);
    };

    command->ChangeBefore();
    co_await EndOfFrame();
    co_await EndOfFrame();
    co_await Seconds(.3f);
    PleaseWaitPopup::End();
    const auto hasFlashed = std::make_shared<bool>();
    GuiUtils::MakePhotoAnimation([hasFlashed] { *hasFlashed = true; });
    while (!*hasFlashed) co_await NextFrame();
    if (isOpen()) command->FitToPicture();
    co_await NextFrame();
    co_await EndOfFrame();
    if (isOpen()) takeShot(finish);
    else finish("");
}

// ---- The styles ------------------------------------------------------------------------------------------------

// While it lives, what is written in the plan has the size for the printed picture.
class MakeScreenshot2D::PrintedTexts {
public:
    explicit PrintedTexts(Camera& camera) : markers_(camera, PixelsPerUnit(), PictureHeight(camera)) {
        PlanDrawing::SetUnit(2 * camera.orthographicSize * PixelsPerUnit() / PictureHeight(camera));
    }
    ~PrintedTexts() { PlanDrawing::SetUnit(unit_); }

private:
    static float PixelsPerUnit() { return Device::DpiScale() * PrintSizeCalculator::TextEnlargement(); }
    static float PictureHeight(const Camera& camera) {
        return PrintSizeCalculator::ShouldSwapScreenSides() ? camera.PixelSize().x : camera.PixelSize().y;
    }

    float unit_ = PlanDrawing::Unit();
    MarkersController::SeenBy markers_;
};

MakeScreenshot2D::MakeScreenshot2D() = default;
MakeScreenshot2D::~MakeScreenshot2D() = default;

void MakeScreenshot2D::ChangeBefore() {
    AppScreen& screen = *App::CurrentScreen();
    wasIn3D_ = EditorHelper::Is3D();
    if (wasIn3D_) ProjectController::Instance()->info.recent3DView = screen.CurrentViewName();
    // From a wall or a ceiling back to the floor, too.
    screen.AddCustomParameter(Plan2DView::TargetPlainParamName, Ref<AbstractPlain>());
    screen.SetCurrentView(ViewName(), !EditorHelper::IsFloor2D());
    ScreenshotMode(true);
    EditorHelper::Selection()->Set(nullptr);
    if (Plan2DView* view = PlanView()) view->SetFloorplanActive();
}

void MakeScreenshot2D::FitToPicture() {
    Plan2DView* view = PlanView();
    if (!view) return;
    view->UpdateCameraZoomAndPosition();
    texts_ = std::make_unique<PrintedTexts>(Main::MainCamera());
    EditorHelper::UpdateRoomSizeMarkers();
}

void MakeScreenshot2D::ChangeAfter(bool isStillOpen) {
    texts_ = nullptr;
    ScreenshotMode(false);
    if (!isStillOpen || !PlanView()) return;
    if (wasIn3D_) {
        // One doesn't walk through all rooms at once.
        const std::string recent = ProjectController::Instance()->info.recent3DView;
        return App::CurrentScreen()->SetCurrentView(BaseEditorView::ViewRoom()->IsLevel() ? "PanoramaView" : recent);
    }
    App::CurrentScreen()->SetCurrentView("Plan2DView");
    PlanView()->NormalizeCamera();
    PlanView()->MoveCamera();
}

void MakeDesignProject2D::ChangeBefore() {
    EditorHelper::isDesignProject2D = true;
    MakeRealEstate2D::ChangeBefore();
}

void MakeDesignProject2D::ChangeAfter(bool isStillOpen) {
    EditorHelper::isDesignProject2D = false;
    MakeRealEstate2D::ChangeAfter(isStillOpen);
}

}  // namespace app
