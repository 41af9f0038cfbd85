/*
 * Sends what is done with a comment to the server, and changes the comment or its card only after
 * the server has agreed. The menu command decides its buttons on each click and runs a fresh
 * command for the one that is tapped. Callbacks that wait for an answer hold a Ref to their
 * command or copies of what they need, so neither the menu nor the row has to live that long.
 */
#include "app/social/comments/CommentCommands.h"

#include "app/gallery/data/OnlineProjectData.h"
#include "app/social/api/SocialApi.h"
#include "app/social/comments/ReportCommands.h"
#include "app/ui/popups/MessageBox.h"
#include "document/core/AppAnalytics.h"

namespace app {

namespace {

bool IsOnServer(const CommentInfo& comment) { return !comment.text.empty() && !comment.id.empty(); }

// The answer to a request may come after Dispose. The callback in DeleteCommentCommand then still
// finds its fields, because its own Ref keeps the object.
void Run(const Ref<Command>& command) {
    command->Click();
    command->Dispose();
}

}  // namespace

bool LikeCommentCommand::Visible() const {
    return Command::Visible() && IsOnServer(*commentInfo_) && !commentInfo_->liked;
}

void LikeCommentCommand::Click() {
    if (!Enabled()) return;
    // Disabled while the request is out, so a second tap sends no second like. The answer enables
    // it again even after a failure, which allows another try.
    SetEnabled(false);
    SocialApi::SendCommentLike(projectItem_.RemoteId(), commentInfo_->id, [self = Ref(this)](bool success) {
        self->SetEnabled(true);
        if (!success) return SocialApi::Tell(false);
        // Counts only if the comment wasn't marked as liked yet: 4 becomes 5 once, and a second
        // pass leaves it at 5.
        if (!std::exchange(self->commentInfo_->liked, true)) self->commentInfo_->likesCount++;
        if (const auto record = self->projectItem_->OnlineData())
            record->EditCommentFromCacheProject(*self->commentInfo_);
        if (self->onLiked_) self->onLiked_();
    });
}

bool DeleteCommentCommand::IsVisible(const CommentInfo& commentInfo) {
    return !commentInfo.id.empty() && commentInfo.Sender()->IsCurrent();
}

void DeleteCommentCommand::Click() {
    SocialApi::DeleteComment(projectItem_.RemoteId(), commentInfo_->id, [self = Ref(this)](bool success) {
        SocialApi::Tell(success);
        if (!success) return;
        // The card comes first, as the sheet's callback rebuilds its rows from the card's
        // comments.
        self->projectItem_->DeleteComment(self->commentInfo_);
        if (self->onDeleted_) self->onDeleted_();
    });
}

bool ShowCommentMenu::Visible() const { return Command::Visible() && IsOnServer(*commentInfo_); }

void ShowCommentMenu::Click() {
    const Ref<ShowCommentMenu> self = this;
    DialogParameters menu;
    menu.cancelButton = DialogButton("Cancel");
    menu.isVertical = true;
    menu.hidePopups = false;
    if (DeleteCommentCommand::IsVisible(*commentInfo_)) {
        menu.buttons.emplace_back("Edit", [self] { Run(Make<CustomActionCommand>(self->onEdit_, "EditComment")); });
        menu.buttons.emplace_back("Delete", [self] {
            Run(Make<DeleteCommentCommand>(self->projectItem_, self->commentInfo_, self->onGone_));
        });
        menu.buttons.back().isDelete = true;
    } else {
        menu.buttons.emplace_back("#ReportProblem", [self] { self->Report(); });
    }
    MessageBox::Show(std::move(menu), true);
}

void ShowCommentMenu::Report() const {
    const auto report = Make<ReportCommentCommand>(projectItem_, *commentInfo_,
                                                   [card = projectItem_, comment = commentInfo_, onGone = onGone_] {
                                                       card->DeleteComment(comment);
                                                       if (onGone) onGone();
                                                   });
    document::AppAnalytics::LogEvent(GetLogEventId(), report->GetLogEventId());
    Run(report);
}

}  // namespace app
