/*
 * Sends the request that publishes or withdraws a photo, then stores a given description as a
 * comment. Control runs from Click through OnPublished and Describe to Complete, each step started
 * by the answer to the one before, and a failure or a lack of further work leads straight to
 * Complete. The callbacks hold a Ref to the command, so it outlives its requests. Click lowers
 * isEnabled_ and begins the wait popup, and Complete undoes both, so a new path must also end
 * there.
 */
#include "app/social/comments/PublishPhoto.h"

#include "app/gallery/data/OnlineProjectsStorage.h"
#include "app/server/account/UserProfile.h"
#include "app/server/api/ServerApi.h"
#include "app/social/api/SocialApi.h"
#include "app/social/api/TextCensorship.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/RunAsync.h"
#include "engine/base/Text.h"

namespace app {

namespace {

constexpr char kFailed[] = "#CheckInternetConnectionAndTryAgain";

}  // namespace

void PublishPhoto::Click() {
    // Tests and clears the flag in one step, so a click during a running request returns before a
    // second popup begins.
    if (!std::exchange(isEnabled_, false)) return;
    PleaseWaitPopup::Begin();
    // Project and description are copied here, because UpdateProjectData or a new descriptionText
    // may change the members before the answer comes.
    SocialApi::Publish(project_, publish_, allowEdit,
                       [self = Ref(this), project = project_, description = descriptionText](bool success, int status) {
                           if (success) self->OnPublished(project, description);
                           else self->Complete(status == 403 ? "#PublishOldPhotoErrorMessage" : kFailed);
                       });
}

void PublishPhoto::OnPublished(const Ref<document::IProjectData>& project, const std::string& description) {
    // Withdrawing needs no description, and a blank one leaves the comments alone. Both count as
    // success.
    if (!publish_ || IsBlank(description)) return Complete("");
    OnlineProjectsStorage::GetProjectsAsync(
        ServerApi::GetProjectListUrlById(project->RemoteId()),
        [self = Ref(this), project, description](const OnlineProjectsStorage::Page& page) {
            self->Describe(page.records.empty() ? project : page.records.front(), description);
        },
        [self = Ref(this), project, description](const std::string&) { self->Describe(project, description); }, true);
}

// What was in the gallery before has its comments still, and the first one is its description.
void PublishPhoto::Describe(const Ref<document::IProjectData>& project, const std::string& description) {
    const auto online = project.As<OnlineProjectData>();
    // Null unless the record is an OnlineProjectData with at least one comment.
    const auto former = online && !online->comments.empty() ? online->comments.front() : nullptr;
    // A first comment by somebody else is no description of this user's, so the text then goes out
    // as a new comment.
    if (former && former->Sender()->IsCurrent() && !TextCensorship::HasBadWord(description)) {
        former->text = description;
        return SocialApi::EditComment(online->id, *former, [self = Ref(this), online, former](bool success) {
            // The cached project follows only once the server has accepted the edit.
            if (success) online->EditCommentFromCacheProject(*former);
            self->Complete(success ? "" : kFailed);
        });
    }
    const auto comment = Make<CommentInfo>(UserProfile::Current().UserTopInfo());
    comment->text = description;
    SocialApi::SendComment(project, comment,
                           [self = Ref(this)](bool success) { self->Complete(success ? "" : kFailed); });
}

void PublishPhoto::Complete(const std::string& error) {
    isEnabled_ = true;
    PleaseWaitPopup::End();
    // An error ends here, so the callback and the later notice belong to success alone.
    if (!error.empty()) return NotificationBox::Show(document::Caption::Key(error), true);
    if (onProjectPublished_) onProjectPublished_();
    // On the screen that comes next.
    document::RunAsync([publish = publish_] { NotificationBox::Show(publish ? "#PublishedNotification" : "Done"); },
                       0.5f, true);
}

}  // namespace app
