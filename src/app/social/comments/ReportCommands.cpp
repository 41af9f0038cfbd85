/*
 * Turns a click into a dialog of reasons and the chosen reason into one request; the base class
 * runs that sequence, while each subclass's Send picks the request and supplies its ids.
 */
#include "app/social/comments/ReportCommands.h"

#include "app/social/api/SocialApi.h"
#include "app/ui/popups/MessageBox.h"

namespace app {

void ReportCommand::AskForReason(std::function<void(const std::string&)> onReasonSelected) {
    DialogParameters question;
    // The bare word goes to the callback and the key to the button: "Piracy" is labelled by
    // "#Piracy".
    for (const std::string reason : {"Insult", "Violence", "Pornography", "Piracy", "Other"})
        question.buttons.emplace_back(document::Caption::Key("#" + reason), [=] { onReasonSelected(reason); });
    question.cancelButton = DialogButton("Cancel");
    question.hidePopups = false;
    MessageBoxCanvas::Show(std::move(question), false, "", false, true);
}

void ReportCommand::Click() {
    AskForReason([self = Ref(this)](const std::string& reason) {
        // The inner callback holds the command too, until the answer is in. A failure is told as
        // well, but onReported_ stays uncalled.
        self->Send(reason, [self](bool success) {
            SocialApi::Tell(success);
            if (success && self->onReported_) self->onReported_();
        });
    });
}

void ReportCommentCommand::Send(const std::string& reason, Done done) const {
    SocialApi::SendCommentReport(projectId_, commentId_, reason, std::move(done));
}

void ReportProjectCommand::Send(const std::string& reason, Done done) const {
    SocialApi::SendProjectReport(projectId_, reason, std::move(done));
}

void ReportProfileCommand::Send(const std::string& reason, Done done) const {
    SocialApi::SendProfileReport(profileId_, reason, std::move(done));
}

}  // namespace app
