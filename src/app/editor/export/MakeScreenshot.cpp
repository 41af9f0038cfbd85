/*
 * Takes the plan's picture behind a flash and keeps it or passes it on as bytes. To keep one, the
 * project is saved through a PlanSession, which wraps the open project and supplies the sheet as
 * its picture; KeepView saves the open session itself. The two loading methods encode a sheet and
 * answer through their callback. These paths go through AfterFlash, since the project may be
 * closed before their turn comes.
 */
#include "app/editor/export/MakeScreenshot.h"

#include "app/editor/export/ExportFactory.h"
#include "app/editor/export/ExportPictureUtils.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/state/EditorHelper.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/RunAsync.h"
#include "document/storage/MyProjectsStorage.h"

namespace app {

namespace {

// The open project, whose picture is that of its plan: so it opens as a plan, too.
class PlanSession final : public IProjectSession {
public:
    PlanSession(ProjectController& open, PlanPicture::Style style) : open_(&open), style_(style) {}
    Ref<ProjectData> CreateProjectData() override {
        const LevelController& level = *BaseEditorView::ViewLevel();
        const Ref<Project> plan = open_->CreateProject();
        plan->initialViewName = "Plan2DView";
        // A new position, in which only the level's index is set: the saved plan opens on the
        // viewed level, not at the editor's present camera.
        plan->initialCameraPosition = Make<CameraPosition>();
        plan->initialCameraPosition->viewLevelIndex = level.LevelIndex();
        return ProjectController::RecordOf(*plan, &level);
    }
    // Calls back before it returns; the flag makes no difference here.
    void TakeShot(std::function<void(Ref<Texture>)> callback, bool) override {
        callback(PlanPicture::TakeSheet(*BaseEditorView::ViewLevel(), style_));
    }
    bool IsModified() const override { return open_->IsModified(); }
    bool IsSaveDue() const override { return open_->IsSaveDue(); }
    // Both setters do nothing, so a save through this session cannot mark the open project as
    // unmodified or move it to the photo's directory.
    void SetIsModified(bool) override {}
    void SetDirectoryPath(const std::string&) override {}

private:
    Ref<ProjectController> open_;
    PlanPicture::Style style_;
};

// The session is taken by value: the coroutine's frame then holds it across the co_await, after
// the caller's reference is gone.
Routine KeepingPhoto(Ref<IProjectSession> session) {
    Ref<ProjectData> photo;
    try {
        co_await MyProjectsStorage::Instance().Save(session, true, true,
                                                    [&](Ref<ProjectData> saved) { photo = saved; });
    } catch (const std::exception& error) {
        Log::Exception(error, "Keeping a picture");
    }
    // Still null after an exception, but also when Save ends without having reported a project;
    // both show the same error.
    if (!photo) co_return NotificationBox::Show("#RenderingError", true);
    NotificationButton::Show("#RenderingCompleteMessageBox_Title", photo->screenshot.value_or(""),
                             [photo] { MakeScreenshot::PhotoWanted.Raise(photo); });
}

// False when the project was closed meanwhile.
void AfterFlash(std::function<void(bool isOpen)> action) {
    // A weak reference, so that the wait does not keep a closed project alive. If another project
    // was opened meanwhile, Instance() is no longer the one remembered here, and the action gets
    // false.
    const WeakRef<ProjectController> session = ProjectController::Instance();
    GuiUtils::MakePhotoAnimation(
        [=] { action(session && EditorHelper::IsLoaded() && ProjectController::Instance() == session.Get()); });
}

// Needs a viewed level, so callers ask isOpen first.
std::string Encoded(PlanPicture::Style style, bool isPng, bool atScreenSize) {
    const auto picture = PlanPicture::TakeSheet(*BaseEditorView::ViewLevel(), style, atScreenSize);
    return ExportPictureUtils::GetTextureBytes(picture, false, isPng);
}

}  // namespace

void MakeScreenshot::Click() {
    Dialog::HideAllPopups();
    if (isShare) return ShareProjectFromEditor::Click();
    AfterFlash([style = style_](bool isOpen) {
        // The session is made only after the check, because it dereferences the controller.
        if (isOpen) StartRoutine(RoutineHost(), KeepingPhoto(Make<PlanSession>(*ProjectController::Instance(), style)));
    });
}

void MakeScreenshot::KeepView() {
    Dialog::HideAllPopups();
    AfterFlash([](bool isOpen) {
        if (isOpen) StartRoutine(RoutineHost(), KeepingPhoto(ProjectController::Instance()));
    });
}

void MakeScreenshot::LoadProjectPhoto(Loaded action) {
    AfterFlash([=, style = style_, isPng = toPng](bool isOpen) {
        // A closed project gives an empty answer without a notice; a failed picture gives the
        // empty answer and then the error.
        const std::string bytes = isOpen ? Encoded(style, isPng, false) : "";
        action(bytes);
        if (isOpen && bytes.empty()) NotificationBox::Show("#RenderingError", true);
    });
}

void MakeScreenshot::LoadProjectRemoteId(Loaded action) {
    AfterFlash([=, style = style_, isPng = toPng](bool isOpen) {
        const std::string bytes = isOpen ? Encoded(style, isPng, true) : "";
        // From here the export has the callback, and the return keeps the empty answer below from
        // being sent as well.
        if (!bytes.empty()) return ExportFactory::RunExportScreenshot(bytes, action, nullptr);
        action("");
        if (isOpen) NotificationBox::Show("#RenderingError", true);
    });
}

}  // namespace app
