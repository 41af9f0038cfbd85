/*
 * Fetches projects in pages and turns them into cards, one for each id. Shown and changes of the
 * filters lead to RestartGallery, scrolling to ExtendItems; both go through LoadItems, which asks
 * GetProjectsIds for the ids and then LoadPage for a page. AddCards puts the new records behind
 * the old ones, and SetStatus ends the load. `items_` holds what was loaded, while Items() is what
 * is shown. The callbacks of a load remember `loads_` from when they were made, and do nothing if
 * DropCards or Dispose has raised it since.
 */
#include "app/gallery/data/OnlineProjectList.h"

#include "app/gallery/filters/RoomBuilderState.h"
#include "app/gallery/screens/OpenOnlineProject.h"
#include "app/server/account/UserProfile.h"
#include "app/social/profile/FollowCommand.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "app/ui/toolbars/ToolbarButton.h"
#include "document/core/AppAnalytics.h"
#include "engine/base/Frame.h"
#include "engine/base/Text.h"

namespace app {

// The pause in ExtendItems after a failure or a page without anything new. RestartGallery doesn't
// wait for it, since DropCards sets it back to 0.
constexpr double kRestSeconds = 10;

OnlineProjectList::OnlineProjectList(std::optional<Ids> idsToLoad)
    : idsToLoad_(std::move(idsToLoad)), commandLifeTimeStart_(Frame::Now()) {}

void OnlineProjectList::Init() {
    ProjectList::Init();
    if (Device::TopOffset() > 0 || Device::LeftOffset() > 0) SetColCellMargin(2), SetRowCellMargin(2);
    forceSelectionChanged = true;
    cardActions_ = MakeCardActions();
    userIdChanged_ = UserProfile::UserIdChanged.Subscribe([this] { OnUserIdChanged(); });
}

void OnlineProjectList::Dispose() {
    // Index 0 isn't enough: usage is reported once a card behind the first has loaded. With the
    // deepest at index 7, the depth sent is 7.
    if (maxLoadedItemIndex_ > 0) {
        if (isIdeasList) {
            AppAnalytics::LogEvent(ClassName(*this), "ProjectsViewingDepth", "Ideas", maxLoadedItemIndex_);
            AppAnalytics::LogEvent(ClassName(*this), "ProjectsViewingTime", "Ideas",
                                   int64_t(std::nearbyint(Frame::Now() - commandLifeTimeStart_)));
        }
        maxLoadedItemIndex_ = -1;
        commandLifeTimeStart_ = Frame::Now();
    }
    filterChange_.End();
    userIdChanged_.End();
    // Makes isWanted() false for requests that are still out, so their answers can't add cards to
    // a disposed list.
    ++loads_;
    // A load that is cut off ends as failed, which also lets a running WaitUntilLoad go on. The
    // indicator is ended here because SetStatus is told to leave it alone.
    if (IsLoading()) {
        SetStatus(LoadStatusTypes::Error, false);
        if (PleaseWaitPopup::IsShown()) PleaseWaitPopup::End();
    }
    ProjectList::Dispose();
}

// ---- When it loads ----

void OnlineProjectList::Shown() {
    ProjectList::Shown();
    if (IsFiltered())
        filterChange_ = RoomBuilderState::Current().FilterChange.Subscribe([this] {
            if (keepsCards_) isOutdated_ = true;
            else RestartGallery();
        });
    // The filters that it was waiting for may have been replaced while it wasn't shown.
    if (awaitsFilters_ || (Items().empty() && !IsLoading())) RestartGallery();
}

void OnlineProjectList::ExtendItems() {
    if (!IsLoading() && !IsDisposed() && !items_.empty() && Frame::Now() >= restsUntil_) LoadItems(loadedItemsCount_);
}

void OnlineProjectList::KeepCards(bool keep) {
    keepsCards_ = keep;
    if (!keep && isOutdated_) RestartGallery();
}

void OnlineProjectList::DropCards() {
    ++loads_;
    awaitsFilters_ = isOutdated_ = false;
    restsUntil_ = 0;
    status_ = LoadStatusTypes::Loading;
    debugErrorText_.clear();
    // The list is emptied before the first card is disposed, so whatever a card sets off finds no
    // half-disposed cards in it.
    for (const auto& card : std::exchange(items_, {})) card->Dispose();
    loadedIds_.Clear();
    askedIds_.Clear();
    loadedItemsCount_ = 0;
}

void OnlineProjectList::RestartGallery() {
    DropCards();
    LoadItems(0);
}

void OnlineProjectList::ResetGallery() {
    DropCards();
    // Set after DropCards, which clears it. The status stays Loading with no request behind it, so
    // ExtendItems asks for nothing until the filters' change or Shown starts the load.
    awaitsFilters_ = true;
    SetItems({});
    // Also when the choice has changed nothing.
    RoomBuilderState::Current().AnnounceChange();
}

void OnlineProjectList::OnUserIdChanged() {
    for (const auto& item : items_)
        if (const auto card = item.As<ProjectGalleryItem>()) card->Social().ForgetUnsentComments();
    if (!refreshOnUserIdChanged && !IsOfFriends()) return RefreshLikes();
    // A running load may finish first. The list can be disposed of in those frames, hence the
    // test.
    StartRoutine(*this, WaitUntilLoad([this](LoadStatusTypes) {
        if (!IsDisposed()) RestartGallery();
    }));
}

void OnlineProjectList::RefreshLikes() {
    const auto take = [list = WeakRef(this)](const OnlineProjectsStorage::Page& page) {
        if (!list) return;
        for (const auto& record : page.records)
            for (const auto& item : list->items_)
                if (const auto card = item.As<ProjectGalleryItem>(); card && card->Record()->Id() == record->id)
                    card->Social().TakeLikes(*record);
    };
    // One request for each page's worth of cards: if a page held 20, 45 cards would go out as 20,
    // 20 and 5. The cache is passed over, as its pages carry the former user's likes. A failure
    // leaves the likes as they are.
    for (size_t first = 0; first < items_.size(); first += ProjectsPerPage) {
        Ids ids;
        for (size_t i = first; i < std::min(first + ProjectsPerPage, items_.size()); i++) ids.push_back(items_[i]->id);
        OnlineProjectsStorage::GetProjectsAsync(
            ServerApi::GetProjectListUrlById(Join(ids, ",")), take, [](const std::string&) {}, true);
    }
}

Routine OnlineProjectList::WaitUntilLoad(std::function<void(LoadStatusTypes)> action) {
    // Keeps the list alive through the frames until `action` has run.
    const Ref<OnlineProjectList> list = this;
    while (IsLoading()) co_await NextFrame();
    action(status_);
}

bool OnlineProjectList::IsOfFriends() const {
    return IsFiltered() && RoomBuilderState::Current().Filter().ShowOnlyFollowing();
}

bool OnlineProjectList::NeedAuthorize() const { return IsOfFriends() && !UserProfile::Current().IsAuthenticated(); }

// ---- How it loads ----

void OnlineProjectList::GetProjectsIds(std::function<void(const std::optional<Ids>&)> onSuccess,
                                       std::function<void()>) {
    onSuccess(idsToLoad_);
}

void OnlineProjectList::LoadItems(int skip) {
    const bool isFirst = skip == 0;
    if (isFirst) {
        DropCards();
        OnItemsLoaded({});
    }
    // The state is Error though nothing was asked for. EmptyItemsTitle and EmptyItemsButton
    // therefore test NeedAuthorize before the status, and offer the sign-in instead of a retry.
    if (NeedAuthorize()) return SetStatus(LoadStatusTypes::Error, false);
    status_ = LoadStatusTypes::Loading;
    debugErrorText_.clear();
    // Read after DropCards has raised `loads_`; taken earlier, the first page's own answer would
    // be dropped as outdated. The lambdas hold `this` without owning it, so they test this before
    // they touch the list.
    const auto isWanted = [list = WeakRef(this), load = loads_] { return list && list->loads_ == load; };
    GetProjectsIds(
        [=, this](const std::optional<Ids>& ids) {
            if (isWanted()) LoadPage(ids, isFirst);
        },
        [=, this] {
            if (isWanted()) SetStatus(LoadStatusTypes::Error, isFirst);
        });
}

void OnlineProjectList::LoadPage(const std::optional<Ids>& ids, bool isFirst) {
    // The ids that come next are those not yet asked for, however the list of them has changed meanwhile.
    Ids run;
    if (ids) {
        for (const std::string& id : *ids)
            if (run.size() < ProjectsPerPage && !askedIds_.Contains(id)) run.push_back(id);
        if (run.empty()) return SetStatus(LoadStatusTypes::Ready, isFirst);
    }
    // Filters are paged by position, ids by what `askedIds_` lacks: with ids a, b, c and a already
    // asked for, the run is b, c.
    const std::string url = ids ? ServerApi::GetProjectListUrlById(Join(run, ","))
                                : ServerApi::GetProjectListUrl(RoomBuilderState::Current().Query(), loadedItemsCount_);
    const auto isWanted = [list = WeakRef(this), load = loads_] { return list && list->loads_ == load; };
    OnlineProjectsStorage::GetProjectsAsync(
        url,
        [=, this](const OnlineProjectsStorage::Page& page) {
            if (!isWanted()) return;
            // Marked only once the page has come, so a page that failed is asked for again.
            for (const std::string& id : run) askedIds_.Insert(id);
            // Deleted projects don't hide those behind them.
            const bool hasNew = AddCards(page);
            // This can't go on for ever: each round marks its ids as asked for, and an empty run
            // ends the load as Ready.
            if (!hasNew && ids) return LoadPage(ids, isFirst);
            // A gallery near its end asks for more in every frame in which it moves.
            if (!hasNew && !page.unreadable) restsUntil_ = Frame::Now() + kRestSeconds;
            // Tested again because AddCards runs OnItemsLoaded, which may have restarted or
            // disposed of the list.
            if (isWanted()) SetStatus(LoadStatusTypes::Ready, isFirst);
        },
        [=, this](const std::string& error) {
            if (isWanted()) SetStatus(LoadStatusTypes::Error, isFirst, error);
        },
        ids.has_value());
}

bool OnlineProjectList::AddCards(const OnlineProjectsStorage::Page& page) {
    const size_t before = items_.size();
    for (const auto& record : page.records)
        if (loadedIds_.Insert(record->id)) items_.push_back(CreateGalleryItem(record));
    // Cards that were there already don't count, so the next page overlaps this one rather than
    // leaving a gap. With 20 counted, a page with 6 new, 3 known and 1 unreadable gives 27.
    // Unreadable entries must count, or a page of nothing else would be asked for again and again.
    loadedItemsCount_ += int(items_.size() - before) + page.unreadable;
    // A row that isn't full waits for the next page, as long as there may be one.
    const bool hasNew = items_.size() > before;
    // A full page from the filters sets the cropping. When the next one brings nothing new, the
    // old value is still true, and the cards are shown once more with the last row no longer held
    // back.
    const bool wasCropped =
        std::exchange(cropUnfulfilledColumns, hasNew && IsFiltered() && page.records.size() >= ProjectsPerPage);
    if (hasNew || wasCropped) OnItemsLoaded(items_);
    return hasNew;
}

void OnlineProjectList::SetStatus(LoadStatusTypes value, bool showWaitIcon, std::string errorText) {
    // A handler of LoadFailed may let go of the last reference to the list.
    const Ref<OnlineProjectList> keep = this;
    if (showWaitIcon && allowShowLoading) PleaseWaitPopup::End();
    status_ = value;
    if (value == LoadStatusTypes::Error) restsUntil_ = Frame::Now() + kRestSeconds;
    debugErrorText_ = std::move(errorText);
    // An empty gallery shows its state.
    if (Items().empty()) SetItems({});
    if (value == LoadStatusTypes::Error) LoadFailed.Raise();
}

// ---- Its cards ----

std::string OnlineProjectList::ForcedRoomType() const {
    return IsFiltered() ? RoomBuilderState::Current().RoomTypeFilter() : "";
}

Ref<ProjectGalleryItem> OnlineProjectList::CreateGalleryItem(Ref<OnlineProjectData> record) {
    const auto card = Make<ProjectGalleryItem>(record);
    card->SetIs2DView(is2DViewMode_);
    card->actions = cardActions_;
    return card;
}

std::shared_ptr<const ProjectGalleryItem::Actions> OnlineProjectList::MakeCardActions() {
    const auto actions = std::make_shared<ProjectGalleryItem::Actions>();
    // Weak, because the list holds these actions itself, and a strong reference would keep it
    // alive for ever.
    const WeakRef<OnlineProjectList> list = this;
    actions->editButtonAction = [list](ProjectGalleryItem& item, bool visitRoomMode) {
        if (!list) return;
        AppAnalytics::LogEvent(ClassName(*list), "EditButtonClick", visitRoomMode ? "True" : "False");
        OpenOnlineProject::PerformOpen(&item, list->is2DViewMode_, visitRoomMode, list->ForcedRoomType());
    };
    actions->viewButtonAction = [list] {
        if (!list) return;
        AppAnalytics::LogEvent(ClassName(*list), "ViewButtonClick");
        list->SetIs2DViewMode(!list->is2DViewMode_);
    };
    actions->loadedAction = [list](ProjectGalleryItem& item) {
        if (!list) return;
        // Only what lies behind the deepest one so far can be deeper.
        const ItemList& shown = list->Items();
        for (int index = list->maxLoadedItemIndex_ + 1; index < int(shown.size()); ++index)
            if (shown[size_t(index)].Get() == &item) list->maxLoadedItemIndex_ = index;
        item.InitHeaderRightToolbar(list.Lock());
    };
    return actions;
}

void OnlineProjectList::SetIs2DViewMode(bool is2D) {
    if (is2DViewMode_ == is2D) return;
    is2DViewMode_ = is2D;
    // Loops over a copy, so a Reload that changes the shown list can't break the loop. Cards
    // without a plan take the setting but aren't loaded again.
    for (const auto& item : ItemList(Items()))
        if (const auto card = item.As<ProjectGalleryItem>()) {
            card->SetIs2DView(is2D);
            if (card->Record()->Supports2DPlanView()) card->Reload();
        }
}

void OnlineProjectList::SetOnlyImage(bool enable, const ItemList& items) {
    for (const auto& item : items)
        if (const auto card = item.As<ProjectGalleryItem>()) card->SetIsImageOnly(enable);
}

void OnlineProjectList::RemoveItems(const ItemList& items) {
    // `loadedIds_` keeps the ids, so a removed project doesn't come back before a fresh start.
    // With 40 counted and 2 removed, the filters' next page begins at 38.
    const size_t removed = std::erase_if(items_, [&](const auto& card) { return std::ranges::count(items, card) > 0; });
    // What stood behind them has moved up on the server, and no page that was kept is true any more.
    loadedItemsCount_ -= int(removed);
    OnlineProjectsStorage::ClearCache();
    ProjectList::RemoveItems(items);
    if (removed > 0 && items_.empty() && !idsToLoad_) RestartGallery();
}

Ref<Command> OnlineProjectList::GetOpenCommand() { return Make<OpenOnlineProject>(this, ForcedRoomType()); }

// ---- How it is shown ----

Caption OnlineProjectList::EmptyItemsTitle() const {
    if (NeedAuthorize()) return "#NotSignedInFriends";
    if (IsLoading()) return "#Loading";
    if (status_ == LoadStatusTypes::Ready) return Items().empty() ? "#NoRoomsFound" : "";
    return Settings::IsDebug() && !debugErrorText_.empty() ? Caption(debugErrorText_) : "#NoInternetError";
}

Ref<ToolbarButton> OnlineProjectList::EmptyItemsButton() {
    return NeedAuthorize() ? MakeEmptyButton(Make<ChooseSignIn>(), "Sign in", LoadStatusTypes::Error) : RetryButton();
}

Ref<ToolbarButton> OnlineProjectList::RetryButton() {
    if (!ServerApi::HasBackend()) return nullptr;
    const auto retry = [list = WeakRef(this)] {
        if (list) list->RestartGallery();
    };
    return MakeEmptyButton(Make<CustomActionCommand>(retry, "TryAgain"), "Try again", LoadStatusTypes::Error);
}

Ref<ToolbarButton> OnlineProjectList::MakeEmptyButton(Ref<Command> command, const Caption& caption,
                                                      LoadStatusTypes whileIn) {
    // The state is tested twice: here for whether to make the button, and in the visibility
    // command for as long as the button exists. A tap on "Try again" sets Loading, and so hides
    // it.
    if (status_ != whileIn) return nullptr;
    command->visibilityCommand =
        Make<VisibilityCommand>([list = WeakRef(this), whileIn] { return list && list->status_ == whileIn; });
    return Make<ToolbarButton>(std::move(command), caption, "", "Buttons/blue-button");
}

std::vector<std::vector<int>> OnlineProjectList::RowsPattern() const {
    if (auto pattern = ProjectList::RowsPattern(); !pattern.empty()) return pattern;
    if (Device::IsTablet() && Device::IsLandscape()) return {{1}, {2}, {3}};
    if (Device::IsPortraitPhone()) return {{1}};
    return {{1}, {2}};
}

int OnlineProjectList::RowsPadding() const {
    return std::max(ListCommand::RowsPadding(), GuiUtils::ToPixelFactor(4, Device::LeftOffset() + 3));
}

}  // namespace app
