/*
 * Offers a vertical menu of what can be done with one project card and carries out the choice.
 * Click finds the card once, works out from ownership, admin rights and published state which
 * buttons apply, and gives each a closure that holds the card, the list or both by counted
 * reference. The helpers before it run the choices as commands of a single use. Unpublishing and
 * reporting hand on a callback that takes the card out of the list.
 */
#include "app/gallery/screens/ShowPhotoMenu.h"

#include "app/editor/export/share/ShareProject.h"
#include "app/gallery/cards/ProjectGalleryItem.h"
#include "app/gallery/data/NonPublishedProjectList.h"
#include "app/gallery/data/OnlineProjectData.h"
#include "app/gallery/filters/OnlineChangeRoomType.h"
#include "app/home/ProjectCommands.h"
#include "app/server/account/SignInDialogController.h"
#include "app/server/account/UserProfile.h"
#include "app/social/api/SocialApi.h"
#include "app/social/comments/PublishPhoto.h"
#include "app/social/comments/ReportCommands.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/AppAnalytics.h"

namespace app {

namespace {

using List = Ref<ProjectList>;
using Card = Ref<ProjectGalleryItem>;

// The command is disposed as soon as Click returns, so it can serve for one run only.
void Run(const Ref<Command>& command) { command->Click(), command->Dispose(); }

DialogParameters Menu(Caption title = {}) {
    return {.title = std::move(title), .cancelButton = DialogButton("Cancel"), .hidePopups = false, .isVertical = true};
}

DialogButton Destructive(const Caption& caption, std::function<void()> action) {
    DialogButton button(caption, std::move(action));
    button.isDelete = true;
    return button;
}

// Among all of one's photos it stays, published or not.
void RemoveProject(const List& list, const Card& card) {
    const auto photos = list.As<NonPublishedProjectList>();
    // This runs from callbacks, by when the list may have been disposed. A list of another type
    // gives null for photos and so loses the card.
    if (!(photos && photos->IsMyPhotos()) && !list->IsDisposed()) list->RemoveItems({card});
}

void ReportProject(const List& list, const Card& card) {
    const auto report = Make<ReportProjectCommand>(card, [=] { RemoveProject(list, card); });
    AppAnalytics::LogEvent("ShowPhotoMenu", report->GetLogEventId());
    Run(report);
}

void Delete(const List& list, const Card& card) {
    const auto command = Make<DeleteProject>(list);
    AppAnalytics::LogEvent("ShowPhotoMenu", command->GetLogEventId());
    command->Delete({card});
    command->Dispose();
}

void UnpublishPhoto(const List& list, const Card& card) {
    // Called with the outcome of the sign-in check. Without a sign-in nothing is sent and the card
    // stays.
    const auto unpublish = [=](bool isSignedIn) {
        if (isSignedIn) Run(Make<PublishPhoto>(card->Record(), false, [=] { RemoveProject(list, card); }));
    };
    DialogParameters question = Menu("#UnpublishMessage");
    question.buttons = {Destructive("#Unpublish", [=] { SignInDialogController::CheckAuthorised(unpublish); })};
    MessageBox::Show(std::move(question));
}

void MakeProjectEditable(const Card& card, bool editable) {
    PleaseWaitPopup::Begin();
    SocialApi::Publish(card->Record(), true, editable, [=](bool success, int) {
        // Comes before the check of success, so that a failed request doesn't leave the wait popup
        // on the screen.
        PleaseWaitPopup::End();
        if (!success) return NotificationBox::Show("#CheckInternetConnectionAndTryAgain", true);
        // Record and card change only once the request has succeeded. After a failure the menu
        // therefore offers the same choice again.
        const Ref<OnlineProjectData> record = card->OnlineData();
        record->editable = editable;
        record->UpdateEditableCacheProject(editable);
        card->Refresh();
        NotificationBox::Show("Done");
    });
}

}  // namespace

ShowPhotoMenu::ShowPhotoMenu(const Ref<ProjectList>& projectList, ProjectGalleryItem* item)
    : projectList_(projectList), item_(item) {}

Ref<ProjectGalleryItem> ShowPhotoMenu::GetProjectItem() const {
    if (!projectList_) return nullptr;
    // An item that isn't a project card becomes null in the cast, which hides and disables the
    // button and makes Click do nothing.
    return (item_ ? item_.Lock() : projectList_->GetSelectedItem()).As<ProjectGalleryItem>();
}

bool ShowPhotoMenu::Visible() const { return Command::Visible() && GetProjectItem(); }
bool ShowPhotoMenu::Enabled() const { return bool(GetProjectItem()); }

void ShowPhotoMenu::Click() {
    const Card card = GetProjectItem();
    if (!card) return;
    const List list = projectList_.Lock();
    const bool isAdmin = UserProfile::Current().IsAdmin(), isOwn = card->IsMine(), isPublished = card->IsPublished();

    DialogParameters menu = Menu();
    auto& choices = menu.buttons;
    choices.emplace_back("#ExportProjectTitle", [=] { Run(Make<ShareProject>(list, true, card)); });
    // Somebody else's project gets this only in selectable mode, if its room may be edited and it
    // is unpublished; an admin gets it regardless.
    if (isOwn || isAdmin || (list->SelectableMode() && card->AllowEditRoom() && !isPublished))
        choices.emplace_back("#ChangeRoom", [=] { card->Open(false); });
    if (isAdmin)
        choices.emplace_back("#RoomTypeText",
                             [=] { Make<NavigateSelectRoomType>(Make<OnlineChangeRoomType>(card))->Click(); });
    // The closure carries the opposite of the present state: an editable project shows
    // "#DisableEditing" and sends false.
    if (const auto online = card->OnlineData(); online && isOwn && isPublished)
        choices.emplace_back(online->editable ? "#DisableEditing" : "#EnableEditing",
                             [card, editable = !online->editable] { MakeProjectEditable(card, editable); });
    // At most one of the last three buttons appears: one's own published project can be
    // unpublished, one's own unpublished one deleted, another's published one reported. Another's
    // unpublished project gets none of them.
    if (isOwn && isPublished) choices.push_back(Destructive("#Unpublish", [=] { UnpublishPhoto(list, card); }));
    if (isOwn && !isPublished) choices.push_back(Destructive("Delete", [=] { Delete(list, card); }));
    if (!isOwn && isPublished) choices.emplace_back("#Report", [=] { ReportProject(list, card); });
    MessageBox::Show(std::move(menu));
}

}  // namespace app
