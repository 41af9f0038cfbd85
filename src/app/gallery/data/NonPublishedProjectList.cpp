/*
 * Merges the projects the server lists for the signed-in person with those on this device. Pages
 * from the server and changes in the device's own list both end in OnItemsLoaded, which puts the
 * device's cards first, drops server cards with the same remote id and carries ticks and selection
 * over. The fetched ids are kept until items are removed or the user changes. Server answers also
 * correct the published flag of the records here.
 */
#include "app/gallery/data/NonPublishedProjectList.h"

#include "app/gallery/screens/ShowPhotoMenu.h"
#include "app/home/ProjectCommands.h"
#include "app/server/account/UserProfile.h"
#include "app/social/api/SocialApi.h"
#include "app/social/profile/FollowCommand.h"
#include "app/ui/popups/ViewPanelController.h"
#include "document/core/Device.h"
#include "document/storage/ProjectStorage.h"
#include "engine/base/Log.h"

namespace app {

namespace {

// Null for an item that is no card; RecordOf then passes on a null record, which its callers have
// to expect.
IProjectCard* CardOf(const Ref<GalleryItem>& item) { return dynamic_cast<IProjectCard*>(item.Get()); }

Ref<IProjectData> RecordOf(const Ref<GalleryItem>& item) { return CardOf(item) ? CardOf(item)->Record() : nullptr; }

bool IsSignedIn() { return UserProfile::Current().IsAuthenticated(); }

// The photos that were ordered and aren't there yet, the newest first.
std::vector<Ref<ProjectData>> ComingPhotos() {
    auto photos = MyProjectsStorage::Instance().GetProjects(MyProjectType::PendingAndCompletedRender, {});
    // The query also brings finished photos, which are dropped here. The order is kept, and
    // EmptyItemsTitle relies on it when it takes the first.
    std::erase_if(photos, [](const auto& photo) { return photo->renderingStatus != RenderingStatus::Pending; });
    return photos;
}

}  // namespace

NonPublishedProjectList::NonPublishedProjectList(bool isMyPhotos) : isMyPhotos_(isMyPhotos) {
    refreshOnUserIdChanged = true;
}
NonPublishedProjectList::~NonPublishedProjectList() = default;

void NonPublishedProjectList::Init() {
    // Made before the base class is set up, since overrides such as RowsPattern and OnItemsLoaded
    // use this list without testing it for null.
    myProjectsList_ = Make<MyProjectList>(true);
    OnlineProjectList::Init();
    if (isMyPhotos_) {
        const int gap = myProjectsList_->CellMargin();
        SetColCellMargin(gap), SetRowCellMargin(gap), SetStartPadding(gap);
    }
    myProjectsList_->ItemsChanged.Subscribe(*this, [this] {
        if (!IsDisposed()) OnOwnItemsChanged();
    });
}

void NonPublishedProjectList::Shown() {
    myProjectsList_->Shown();
    OnlineProjectList::Shown();
}

void NonPublishedProjectList::Dispose() {
    // Comes first, while the cards still exist: leaving the mode goes over them and closes the
    // panel.
    SetSelectableMode(false);
    myProjectsList_->Dispose();
    OnlineProjectList::Dispose();
}

// ---- What the server has ----

void NonPublishedProjectList::LoadItems(int skip) {
    if (skip == 0 && IsSignedIn())
        ServerApi::GetUserFullData(UserProfile::Current().UserId(), [list = WeakRef(this)](Ref<UserInfo> profile) {
            if (!profile || !list || list->IsDisposed()) return;
            Ids ids;
            for (const UserInfoProjectData& project : profile->projects) ids.push_back(project.id);
            list->RepairPublished(ids, true);
        });
    // Emptied only for the first page, then filled further. An id stays when its card goes, so a
    // later page doesn't bring back what was just deleted here.
    if (skip == 0) idsHere_.clear();
    OnlineProjectList::LoadItems(skip);
}

void NonPublishedProjectList::GetProjectsIds(std::function<void(const std::optional<Ids>&)> onSuccess,
                                             std::function<void()> onError) {
    StartRoutine(*this, FetchIds(std::move(onSuccess), std::move(onError)));
}

Routine NonPublishedProjectList::FetchIds(std::function<void(const std::optional<Ids>&)> onSuccess,
                                          std::function<void()> onError) {
    // The server may still list what is being deleted.
    while (IsSignedIn() && DeleteProject::IsUnderWay()) co_await NextFrame();
    // Being signed out is no error but an empty answer, so the device's own projects can still be
    // shown.
    if (!IsSignedIn()) co_return onSuccess(Ids());
    if (projectIds_) co_return onSuccess(projectIds_);
    SocialApi::GetPhotos(
        [=, list = WeakRef(this), user = UserProfile::Current().UserId()](const std::optional<Ids>& ids) {
            if (!ids || !list || list->IsDisposed()) return onError();
            // The account may have changed while the request ran; its ids are then not kept for
            // the next one.
            if (user == UserProfile::Current().UserId()) list->projectIds_ = ids;
            list->RepairPublished(*ids, false);
            onSuccess(ids);
        });
}

// Sets the flag on records here whose remote id is in the list and whose flag differs, and saves
// them. For ids {a} and true, an unpublished record a becomes published and leaves the list unless
// isMyPhotos_ is set. The list is rebuilt once at the end, and only if something changed.
void NonPublishedProjectList::RepairPublished(const Ids& ids, bool published) {
    bool hasChanged = false;
    for (const auto& item : ItemList(myProjectsList_->Items())) {
        const auto record = RecordOf(item).As<ProjectData>();
        if (!record || record->published == published || record->remoteId.empty() ||
            !std::ranges::count(ids, record->remoteId))
            continue;
        Log::Info(Concat("Fix project published state: ", !published, " => ", published));
        record->published = published;
        ProjectStorage::SaveMetadata(*record);
        hasChanged = true;
    }
    if (hasChanged) OnItemsLoaded(LoadedItems());
}

void NonPublishedProjectList::RemoveItems(const ItemList& items) {
    // Forgotten so that the next load asks the server again and doesn't bring back what was
    // removed.
    projectIds_.reset();
    OnlineProjectList::RemoveItems(items);
}

void NonPublishedProjectList::OnUserIdChanged() {
    projectIds_.reset();
    OnlineProjectList::OnUserIdChanged();
}

// ---- Together with what this device has ----

void NonPublishedProjectList::OnOwnItemsChanged() {
    ItemList deleted = Items();
    std::erase_if(deleted, [](const auto& item) { return !item->IsDisposed(); });
    // Calls the ProjectList version on purpose: the override here would also throw away the
    // fetched ids.
    if (!deleted.empty()) ProjectList::RemoveItems(deleted);
    OnItemsLoaded(LoadedItems());
}

// Given a and b on the device and b and c from the server, the list is a, b, c, with b as the
// device's card. Each server item must be a card with a record, as that isn't tested.
void NonPublishedProjectList::OnItemsLoaded(const ItemList& items) {
    ItemList shown;
    for (const auto& item : myProjectsList_->Items())
        if (const auto record = RecordOf(item);
            record && !item->IsDisposed() && (isMyPhotos_ || !record->Published())) {
            shown.push_back(item);
            idsHere_.insert(record->RemoteId());
        }
    for (const auto& photo : ComingPhotos()) idsHere_.insert(photo->remoteId);  // ready there, it soon comes here, too
    for (const auto& item : items)
        if (!idsHere_.contains(RecordOf(item)->RemoteId())) shown.push_back(item);
    SetOnlyImage(true, shown);

    // This device's cards are made anew whenever a photo comes.
    std::set<std::string> ticked;
    // Ticks and selection are matched by id, because a new card for the same project is a
    // different object.
    for (const auto& item : GetSelectedItems()) ticked.insert(item->id);
    const Ref<GalleryItem> selected = BaseGetSelectedItem();
    for (const auto& item : shown) {
        if (SelectableMode()) CardOf(item)->SetTicked(ticked.contains(item->id));
        if (selected && selected->id == item->id) KeepSelected(item);
    }
    // An unchanged list is left alone, but an empty one is set even over an empty one.
    if (shown != Items() || shown.empty()) SetItems(std::move(shown));
}

void NonPublishedProjectList::OnSelectableModeChange() {
    // False gives a card an empty tick, no value takes the tick away altogether.
    for (const auto& item : Items()) CardOf(item)->SetTicked(SelectableMode() ? std::optional(false) : std::nullopt);
    if (!SelectableMode()) return ViewPanelController::HideViewPanel();
    ToolBarData bar;
    bar.leftButtons = {Make<ToolbarButton>(Make<app::SelectableModeChange>(this, false), "Cancel"),
                       Make<ToolbarButton>(Make<SelectAllMyProjects>(this), "#SelectAll")};
    bar.rightButtons = {
        Make<ToolbarButton>(Make<DeleteProject>(this), "", "icon_3d_editor/edit_furniture/delete_red@2x.png"),
        Make<ToolbarButton>(Make<ShowPhotoMenu>(this), "", "icon_3d_editor/more_black@2x.png")};
    ViewPanelController::Options options;
    options.onCloseAction = [list = WeakRef(this)] {
        if (list) list->SetSelectedItem(nullptr);
        // Leads back into OnSelectableModeChange, which hides the panel. The reference is tested
        // again, as clearing the selection runs other code first.
        if (list) list->SetSelectableMode(false);
    };
    ViewPanelController::ShowViewPanel(bar, nullptr, std::move(options));
}

// ---- How it is shown ----

Caption NonPublishedProjectList::EmptyItemsTitle() const {
    if (LoadStatus() != LoadStatusTypes::Ready) return OnlineProjectList::EmptyItemsTitle();
    const auto coming = ComingPhotos();
    if (coming.empty()) return "#NoPhotosYet";
    // The newest photo on its way names the quality; whatever is neither HD nor FullHD gets the
    // Ultra HD text.
    const RenderQualityType quality = coming[0]->renderQuality;
    return quality == RenderQualityType::HD       ? "#RenderingStartedHd"
           : quality == RenderQualityType::FullHD ? "#RenderingStartedFullHd"
                                                  : "#RenderingStartedUltraHd";
}

Ref<ToolbarButton> NonPublishedProjectList::EmptyItemsButton() {
    if (LoadStatus() != LoadStatusTypes::Ready) return RetryButton();
    // Signing in is offered only to someone signed out with no photo on its way, and not on a
    // phone held sideways.
    if (IsSignedIn() || Device::IsLandscapePhone() || !ComingPhotos().empty()) return nullptr;
    return MakeEmptyButton(Make<ChooseSignIn>(), "Sign in", LoadStatusTypes::Ready);
}

std::vector<std::vector<int>> NonPublishedProjectList::RowsPattern() const {
    // Photos take the grid of the device's own list, whose margins Init has copied already.
    return isMyPhotos_ ? myProjectsList_->RowsPattern() : OnlineProjectList::RowsPattern();
}

int NonPublishedProjectList::RowsPadding() const {
    return isMyPhotos_ ? myProjectsList_->RowsPadding() : OnlineProjectList::RowsPadding();
}

}  // namespace app
