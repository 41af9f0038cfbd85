/*
 * Shows a project's comments as rows and lets one input field serve both new comments and edits.
 * The project's own list is the source: after a comment is added or removed, UpdateRows derives
 * the rows from it again. `editedComment_` decides what the field's text means, and only text
 * typed without an edit goes into the draft. Answers from the server may come after the sheet has
 * closed, so their callbacks keep the object alive and check Instance() before they touch any
 * widget.
 */
#include "app/social/comments/CommentsPopup.h"

#include <map>

#include "app/gallery/data/OnlineProjectData.h"
#include "app/server/account/UserProfile.h"
#include "app/social/api/SocialApi.h"
#include "app/social/api/SocialRequests.h"
#include "app/social/notifications/NotificationController.h"
#include "app/social/widgets/SocialParts.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/I18n.h"
#include "engine/base/PerRun.h"
#include "engine/canvas/InputField.h"

namespace app {

using namespace social;

// How high the field stands, and the line above it that tells of an edit.
constexpr float kField = 64, kEditing = 40;

// By project, and by who has begun it.
static PerRun<std::map<std::pair<std::string, int>, std::string>> drafts;

void CommentsPopup::Create(const CardRef& projectItem) {
    // The other methods use OnlineData() without a check and rely on this one.
    if (!projectItem->OnlineData()) return;
    Dialog::HideLastPopup();
    Make<CommentsPopup>(projectItem);
    NotificationController::OnProjectCommentsViewed(projectItem->OnlineData());
}

void CommentsPopup::Init() {
    ListSheet::Init();
    // Wraps a method or a lambda so that it holds the sheet weakly and does nothing once the sheet
    // is closed. It takes whatever arguments it is called with, so one wrapper suits taps, rows
    // and the input field.
    const auto whileOpen = [self = WeakRef(this)](auto action) {
        return [self, action](const auto&... arguments) {
            if (self && self->Instance()) std::invoke(action, *self, arguments...);
        };
    };
    forRows_ = std::make_shared<const CommentRow::Sheet>(whileOpen(&CommentsPopup::OnEditComment),
                                                         whileOpen(&CommentsPopup::OnCommentGone),
                                                         whileOpen(&CommentsPopup::UpdateRows));
    // Made once, so that UpdateRows finds its row again by the same reference.
    authorRow_ = Make<CommentInfo>(OwnerOf(*projectItem_->OnlineData()));

    SceneObject& inputRow = *Instance()->Find("MyComment");
    InitInputComment(inputRow, whileOpen(&CommentsPopup::SendComment), Part<Image>(inputRow, "Icon"), false, true);
    Input().SetText(Draft());
    // During an edit the draft stays as it was, and comes back into the field when the edit ends.
    Input().Changed.Subscribe(*this, [this](const std::string& text) {
        if (!editedComment_) Draft() = text;
    });
    OnTap(inputRow, "Send", whileOpen(&CommentsPopup::SendComment));
    OnTap(*Instance(), "StopEditing", whileOpen([](CommentsPopup& popup) {
        popup.SetEdited(nullptr);
        popup.Input().SetText(popup.Draft());
    }));
    Show(Behind::Dimmed);
    UpdateRows();
}

Vec2 CommentsPopup::PreferredSize() const {
    // A screen 1000 high with offsets of 40 and 20 gives 900. Only landscape uses it.
    const float tall = GuiUtils::ScreenSize().y - float(Device::TopOffset() + Device::BottomOffset()) - 40;
    return {400, Device::IsLandscape() ? tall : 500};
}

void CommentsPopup::DestroyPopup() {
    // The first one is shown by the card too.
    for (size_t i = 1; i < Comments().size(); i++) Comments()[i]->Dispose();
    ListSheet::DestroyPopup();
}

// ---- The list ----

const CommentInfo::List& CommentsPopup::Comments() const { return projectItem_->OnlineData()->comments; }
InputField& CommentsPopup::Input() const { return *Part<InputField>(*Instance(), "InputField"); }

Ref<CommentRow> CommentsPopup::RowOf(const Ref<CommentInfo>& comment) const {
    for (const auto& item : Gallery().Contents())
        if (const auto row = item.As<CommentRow>(); row->comment == comment) return row;
    return nullptr;
}

void CommentsPopup::UpdateRows() {
    // Rows are found again by their comment, not by position. Making them anew would lose a shown
    // translation and the disabled state of a like that is on its way.
    std::unordered_map<Ref<CommentInfo>, Ref<GalleryItem>> known;
    for (const auto& item : Gallery().Contents()) known[item.As<CommentRow>()->comment] = item;
    UIGalleryBase::ItemList rows;
    const auto add = [&](const Ref<CommentInfo>& comment) {
        const auto row = known.find(comment);
        rows.push_back(row != known.end() ? row->second : Make<CommentRow>(projectItem_, comment, forRows_));
    };
    // The author's row is left out when the first comment is the author's own. The title counts
    // comments only: three of them below the author's row make four rows, but "3" in the title.
    if (Comments().empty() || Comments()[0]->Sender()->id != authorRow_->Sender()->id) add(authorRow_);
    for (const auto& comment : Comments()) add(comment);
    Gallery().SetContents(std::move(rows));

    InitTitle(I18n::Translate("#Comments", {std::to_string(Comments().size())}));
    ShowPart(*Instance(), "NoCommentsText", Comments().empty());
}

void CommentsPopup::ScrollToComment(const Ref<CommentInfo>& comment) {
    if (const auto row = Instance() ? RowOf(comment) : nullptr) Gallery().SetScrollPos(row->rect.y);
}

// ---- Writing ----

void CommentsPopup::OnEditComment(const Ref<CommentInfo>& comment) {
    // Comes before SetText, so that a Changed it raises finds the edit on and doesn't put the
    // comment's text into the draft.
    SetEdited(comment);
    Input().SetText(comment->text);
    Input().Activate();
}

void CommentsPopup::SetEdited(const Ref<CommentInfo>& comment) {
    editedComment_ = comment;
    ShowPart(*Instance(), "Editing", bool(comment));
    // The list ends above it.
    Rectangle* list = Rectangle::Of(Instance()->Find("Header").Get());
    // Leaves 64 free for the field alone, and 104 when the editing line stands above it.
    list->Fill(0, comment ? kField + kEditing : kField, 0, 0);
}

void CommentsPopup::OnCommentGone(const Ref<CommentInfo>& comment) {
    if (editedComment_ == comment) {
        SetEdited(nullptr);
        // Only an unchanged text is taken out of the field. If the user had already altered it, it
        // stays and now counts as a new comment.
        ClearInput(comment->text);
    }
    UpdateRows();
}

void CommentsPopup::SendComment() {
    // SetSending disables the button, but Return in the field gets here as well.
    if (isSending_) return;
    const std::string text = Input().Text();
    if (!editedComment_) SendNew(text);
    else if (!IsBlank(text) && text != editedComment_->text) SendEdit(text);
}

// The sign-out count is part of the key, so after a sign-out the next user starts with an empty
// draft. A missing entry is created empty.
std::string& CommentsPopup::Draft() const { return (*drafts)[{projectItem_.RemoteId(), UserProfile::SignOuts()}]; }

void CommentsPopup::SendNew(const std::string& text) {
    SetSending(true);
    // Emptied before the answer, so that ClearInput puts an empty text into the field on success,
    // or whatever was typed since.
    Draft().clear();
    projectItem_->SendComment(text, [self = Ref(this), text, by = UserProfile::SignOuts()](const auto& comment) {
        // A failed text becomes the draft again, even if the sheet is closed, unless the user has
        // signed out or typed something newer. If "hi" fails after the field was changed to "hi
        // there", the latter stays.
        if (!comment && by == UserProfile::SignOuts() && self->Draft().empty()) self->Draft() = text;
        if (!self->Instance()) return;
        self->SetSending(false);
        if (!comment) return;
        self->ClearInput(text);
        self->UpdateRows();
    });
}

void CommentsPopup::SendEdit(const std::string& text) {
    SetSending(true);
    // The new text travels in a separate object, so the shown comment keeps its old text until the
    // server accepts the change.
    const auto edit = Make<CommentInfo>(editedComment_->Sender());
    edit->id = editedComment_->id, edit->text = text;
    SocialApi::EditComment(projectItem_.RemoteId(), *edit,
                           [self = Ref(this), comment = editedComment_, text](bool success) {
                               SocialApi::Tell(success);
                               if (success) {
                                   comment->text = text;
                                   comment->Dispose();  // its translation is of the old text
                                   self->projectItem_->EditComment(comment);
                               }
                               if (!self->Instance()) return;
                               self->SetSending(false);
                               if (!success) return;
                               // Another comment may have been picked for editing while this one
                               // was being sent; that edit goes on.
                               if (self->editedComment_ == comment) self->SetEdited(nullptr);
                               self->ClearInput(text);
                               if (const auto row = self->RowOf(comment)) row->UpdateText();
                           });
}

void CommentsPopup::SetSending(bool isSending) {
    isSending_ = isSending;
    Part<Button>(*Instance(), "Send")->SetInteractable(!isSending);
}

void CommentsPopup::ClearInput(const std::string& sent) const {
    if (Input().Text() == sent) Input().SetText(Draft());
}

}  // namespace app
