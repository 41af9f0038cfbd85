/*
 * Decides whether the publish command is offered for a card, and chains signing in, the post
 * dialog and the move to the user's profile. PerformClick builds the steps backwards as callbacks:
 * the sign-in check calls publish, and the dialog gets onPublished. Both hold the card itself, so
 * a later change of the list's selection doesn't matter.
 */
#include "app/social/comments/ShowPublishDialog.h"

#include "app/gallery/cards/ProjectGalleryItem.h"
#include "app/server/account/SignInDialogController.h"
#include "app/server/account/UserProfile.h"
#include "app/shell/App.h"
#include "app/social/comments/NewPostDialog.h"
#include "app/social/profile/ProfileNavigation.h"

namespace app {

namespace {

// Null for an item that is no IProjectCard, as well as for no item.
Ref<document::IProjectData> RecordOf(const Ref<GalleryItem>& item) {
    const auto* card = dynamic_cast<const IProjectCard*>(item.Get());
    return card ? card->Record() : nullptr;
}

}  // namespace

Ref<GalleryItem> ShowPublishDialog::Item() const {
    return projectGalleryItem_ || !projectList_ ? projectGalleryItem_ : projectList_->SelectedItem();
}

bool ShowPublishDialog::Visible() const {
    const auto item = Item();
    const auto record = RecordOf(item);
    // A record proves that the item is an IProjectCard, so the reference cast at the end, which
    // would throw otherwise, must stay behind that test.
    return Command::Visible() && record && record->IsPhoto() && !record->Published() && !record->RemoteId().empty() &&
           dynamic_cast<const IProjectCard&>(*item).IsMine();
}

void ShowPublishDialog::PerformClick(const Ref<GalleryItem>& projectItem) const {
    if (!RecordOf(projectItem)) return;
    const auto onPublished = [list = projectList_, projectItem] {
        NavigateUserProfileStream(UserProfile::Current().UserTopInfo());
        // Afterwards: a screen whose last card goes would go back by itself.
        App::CheckIsReadyForNavigate([list, projectItem] {
            // The list is held weakly and may be gone by now.
            if (list && !list->IsDisposed()) list->RemoveItems({projectItem});
        });
    };
    const auto publish = [projectItem, onPublished](bool isSignedIn) {
        const auto card = projectItem.As<ProjectGalleryItem>();
        const Ref<Texture> picture = card ? card->GetShownTexture() : projectItem->GetTexture();
        if (isSignedIn) NewPostDialog::Create(RecordOf(projectItem), picture, onPublished);
    };
    SignInDialogController::CheckAuthorised(publish, false, "#NotSignedIn");
}

}  // namespace app
