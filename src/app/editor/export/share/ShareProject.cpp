/*
 * Turns a project into an encoded picture or a server id and hands that to the sharing base.
 * Click() picks the way, by a question or directly, and SharePhoto() and ShareLink() then call the
 * virtual loaders, which draw on the open editor or on a gallery card. The loaders answer through
 * a callback, possibly much later, and an empty string ends the sharing quietly. Closures
 * therefore hold their own references or copies and don't rely on the selection staying the same.
 */
#include "app/editor/export/share/ShareProject.h"

#include "app/editor/export/ExportFactory.h"
#include "app/editor/export/ExportPictureUtils.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/shell/App.h"
#include "app/shell/LateAnswer.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/AppAnalytics.h"
#include "document/core/I18n.h"

namespace app {

namespace {

// None for what isn't a project.
const IProjectCard* CardOf(const Ref<GalleryItem>& item) {
    // The record is tested as well, so a caller may use Record() of any card it gets. The pointer
    // is borrowed from `item`, whose reference must be held for as long as the card is used.
    const auto* card = dynamic_cast<const IProjectCard*>(item.Get());
    return card && card->Record() ? card : nullptr;
}

}  // namespace

// ---- ShareProjectBase --------------------------------------------------------------------------------------------

bool ShareProjectBase::HasShareSite() { return !App::ShareUrl().empty(); }

void ShareProjectBase::Click() {
    // Keeps the command alive while popups are hidden, and later in the box's buttons, which can
    // be pressed after this method has returned.
    const Ref<ShareProjectBase> self = this;
    if (!keepPopups) Dialog::HideAllPopups();
    const std::string category = ClassName(*this);
    // Without a link there is nothing to choose between, so the photo is shared without a
    // question. When neither is possible, that is logged as an error.
    if (!CanShareLink()) {
        if (!CanSharePhoto()) return ErrorHelper::LogError("ShareProjectBase error, not id and image");
        AppAnalytics::LogEvent(category, "ShareMyProjectPhoto");
        return SharePhoto();
    }
    const auto log = [category](const char* label) {
        AppAnalytics::LogEvent(category, "ShareProjectMessageBox", label);
    };
    DialogParameters box{.title = "#ExportProjectTitle",
                         .cancelButton = DialogButton("Cancel", [log] { log("Cancel"); }),
                         .activeButton = 1,
                         .hidePopups = !keepPopups,
                         .isVertical = true};
    if (CanSharePhoto())
        box.buttons.emplace_back("#ExportProjectImage", [self, log] { log("SharePhoto"), self->SharePhoto(); });
    // This button needs no test of its own: the box is reached only when a link can be shared.
    box.buttons.emplace_back("#ExportProjectLink", [self, log] { log("ShareLink"), self->ShareLink(); });
    log("Show");
    MessageBox::Show(std::move(box));
}

void ShareProjectBase::SharePhoto() {
    // The command is held until the picture arrives, because SharePicture() still reads its
    // `toPng`.
    LoadProjectPhoto([self = Ref<ShareProjectBase>(this)](const std::string& bytes) {
        if (!bytes.empty()) self->SharePicture(bytes);
    });
}

void ShareProjectBase::ShareLink() {
    // ShareRemoteProject() is static, so this callback needs no reference to the command.
    LoadProjectRemoteId([](const std::string& id) {
        if (!id.empty()) ShareRemoteProject(id);
    });
}

// ---- ShareProjectFromEditor --------------------------------------------------------------------------------------

bool ShareProjectFromEditor::Visible() const {
    return !EditorHelper::SimplifiedUI() && Command::Visible() && BaseEditorView::Current() &&
           !EditorHelper::RenderMode() && !EditorHelper::EditRoomModeStrict();
}

// The project may be closed during the flash.
void ShareProjectFromEditor::LoadProjectPhoto(Loaded action) {
    // The format is copied when the flash begins. A later change of `toPng` doesn't touch this
    // picture, and the closure doesn't need the command.
    GuiUtils::MakePhotoAnimation([isPng = toPng, action] {
        EditorHelper::IsLoaded() ? ExportFactory::RunScreenshot(isPng, action) : action("");
    });
}

void ShareProjectFromEditor::LoadProjectRemoteId(Loaded action) {
    GuiUtils::MakePhotoAnimation([isPng = toPng, action] {
        EditorHelper::IsLoaded() ? ExportFactory::RunExportScreenshot(isPng, action) : action("");
    });
}

// ---- ShareProject ------------------------------------------------------------------------------------------------

ShareProject::ShareProject(Ref<ProjectList> projectListCmd, bool keepsPopups, Ref<GalleryItem> projectItem)
    : projectListCmd_(projectListCmd), projectItem_(std::move(projectItem)) {
    // A field of the base class can't be set in this constructor's initializer list.
    keepPopups = keepsPopups;
    SetVisible(bool(projectListCmd)), SetEnabled(bool(projectListCmd));
}

Ref<GalleryItem> ShareProject::GetSelectedItem() const {
    // A fixed item wins over the selection. The list is held weakly and may be gone; the null that
    // results is turned into "no card" by CardOf().
    if (projectItem_) return projectItem_;
    return projectListCmd_ ? projectListCmd_->GetSelectedItem() : nullptr;
}

bool ShareProject::Enabled() const {
    return Command::Enabled() && CardOf(GetSelectedItem()) && (CanShareLink() || CanSharePhoto());
}

bool ShareProject::CanSharePhoto() const {
    const Ref<GalleryItem> item = GetSelectedItem();
    const IProjectCard* card = CardOf(item);
    // A ProjectData record must be a photo, while other kinds of record need only the card's
    // texture. A stored project that is no photo can thus go out as a link but not as a picture.
    return card && item->GetTexture() && (!card->Record().As<ProjectData>() || card->Record()->IsPhoto());
}

void ShareProject::Dispose() {
    // Only the list is let go. Loads that have begun hold their own record and callback, so they
    // can still finish.
    projectListCmd_ = nullptr;
    SetEnabled(false);
    ShareProjectBase::Dispose();
}

// The card itself holds only a thumbnail.
void ShareProject::LoadProjectPhoto(Loaded action) {
    const Ref<GalleryItem> item = GetSelectedItem();
    if (!CardOf(item)) return action("");
    // The record is kept by reference and the view's kind is read now, since the selection may
    // have changed by the time the texture arrives.
    const Ref<IProjectData> record = CardOf(item)->Record();
    const bool is2D = CardOf(item)->Is2DView();
    // The thumbnail stands in when the whole texture is null. A panorama record shown in 2D is
    // encoded as a plain picture: true && !true gives false.
    const auto encode = [record, action, is2D, isPng = toPng, small = item->GetTexture()](const Ref<Texture>& whole) {
        action(ExportPictureUtils::GetTextureBytes(whole ? whole : small, record->IsPanoramaRender() && !is2D, isPng));
    };
    record->LoadTextureAsync(encode, true, is2D);
}

void ShareProject::LoadProjectRemoteId(Loaded action) {
    const Ref<GalleryItem> item = GetSelectedItem();
    if (!CardOf(item)) return action("");
    const Ref<IProjectData> record = CardOf(item)->Record();
    const Ref<ProjectData> stored = record.As<ProjectData>();
    // Goes to the static overload, which can upload a copy. A stored photo that already has an id
    // goes on below, like the records of other kinds.
    if (stored && (!stored->IsPhoto() || stored->remoteId.empty()))
        return LoadProjectRemoteId(stored, std::move(action));
    const std::string id = record->RemoteId();
    // Published records answer at once, and so do those that are neither stored nor the person's
    // own. An unpublished stored photo gives !(true || ...), which is false, so it must be allowed
    // first.
    if (record->Published() || !(stored || CardOf(item)->IsMine())) return action(id);
    PleaseWaitPopup::Begin();
    // End() comes before the test for a late answer, so the wait indicator is closed even when the
    // answer is dropped. On an error the message takes the place of `action`, which is then not
    // called.
    AllowLink(id, [id, action, answer = LateAnswer::Await()](const std::string& error) {
        PleaseWaitPopup::End();
        if (!answer->Take()) return;  // the person is looking at something else now
        error.empty() ? action(id) : NotificationBox::Show(I18n::Translate(error), true);
    });
}

void ShareProject::LoadProjectRemoteId(const Ref<ProjectData>& source, Loaded action) {
    if (!source) return action("");
    // Both are needed: an id alone doesn't do while its rendering isn't complete.
    if (!source->remoteId.empty() && source->renderingStatus == RenderingStatus::Complete)
        return action(source->remoteId);
    // The export is given this copy, which the closure keeps alive through the flash. A missing
    // screenshot is passed as an empty string.
    const Ref<ProjectData> copy = source->Clone();
    if (!copy) return action("");
    GuiUtils::MakePhotoAnimation(
        [copy, action] { ExportFactory::RunExportScreenshot(copy->screenshot.value_or(""), action, copy); });
}

}  // namespace app
