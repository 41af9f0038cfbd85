#pragma once

#include "app/gallery/cards/ProjectGalleryItem.h"
#include "app/gallery/data/OnlineProjectsStorage.h"
#include "app/ui/commands/ProjectList.h"
#include "engine/base/Fingerprints.h"

namespace app {

// The list behind every gallery of projects on the server. It fetches them page by page as its gallery is scrolled, and
// shows none twice. Made without ids, it holds what the filters (RoomBuilderState) find, and follows them.
//
// Nothing is fetched before it is Shown(), or RestartGallery() is called.
class OnlineProjectList : public ProjectList {
public:
    using Ids = std::vector<std::string>;
    enum class LoadStatusTypes { Ready, Loading, Error };
    static constexpr size_t ProjectsPerPage = OnlineProjectsStorage::kFullPage;

    explicit OnlineProjectList(std::optional<Ids> idsToLoad = {});

    bool allowShowLoading = true;  // the end of its first page is that of the wait indicator
    bool isIdeasList = true;       // how long and how far it was looked at counts in usage events
    bool refreshOnUserIdChanged = false;

    // ---- Loading ----
    LoadStatusTypes LoadStatus() const { return status_; }
    bool IsLoading() const override { return status_ == LoadStatusTypes::Loading; }
    Event<> LoadFailed;
    void Shown() override;
    void ExtendItems() override;
    // From the first page again.
    void RestartGallery();
    // Empties it, for who is changing the filters: it is filled again once they have come to rest.
    void ResetGallery();
    // While one of its cards is open, a change of the filters waits: it would take that card away.
    void KeepCards(bool keep);
    // Calls `action` when it isn't loading, which may be at once.
    Routine WaitUntilLoad(std::function<void(LoadStatusTypes)> action);
    // It is to show the designs of whom the user follows, and nobody is signed in.
    bool NeedAuthorize() const;

    // ---- Its cards ----
    // They show the plan instead of the room.
    bool Is2DViewMode() const { return is2DViewMode_; }
    void SetIs2DViewMode(bool is2D);
    void SetOnlyImage(bool enable) const { SetOnlyImage(enable, Items()); }
    static void SetOnlyImage(bool enable, const ItemList& items);
    void RemoveItems(const ItemList& items) override;
    Ref<Command> GetOpenCommand() override;
    void Dispose() override;

    // ---- How it is shown ----
    document::Caption EmptyItemsTitle() const override;
    Ref<ToolbarButton> EmptyItemsButton() override;
    // The one that was set, else by the device.
    std::vector<std::vector<int>> RowsPattern() const override;
    int RowsPadding() const override;
    int EndPadding() const override { return 0; }

protected:
    void Init() override;
    virtual void OnUserIdChanged();
    // 0 begins anew.
    virtual void LoadItems(int skip);
    // All cards that were loaded so far.
    virtual void OnItemsLoaded(const ItemList& items) { SetItems(items); }
    // Asked before each page. None stands for what the filters find.
    virtual void GetProjectsIds(std::function<void(const std::optional<Ids>&)> onSuccess,
                                std::function<void()> onError);
    // Whether the filters decide what it holds.
    virtual bool IsFiltered() const { return !idsToLoad_; }

    const ItemList& LoadedItems() const { return items_; }
    // For an empty list, as long as it is in that state.
    Ref<ToolbarButton> MakeEmptyButton(Ref<Command> command, const document::Caption& caption, LoadStatusTypes whileIn);
    // The way on after a failure; none in any other state.
    Ref<ToolbarButton> RetryButton();

private:
    // It shows the designs of whom the user follows.
    bool IsOfFriends() const;
    void LoadPage(const std::optional<Ids>& ids, bool isFirst);
    // Somebody else looks at the same cards.
    void RefreshLikes();
    // Whether there was a new one.
    bool AddCards(const OnlineProjectsStorage::Page& page);
    Ref<ProjectGalleryItem> CreateGalleryItem(Ref<OnlineProjectData> record);
    std::shared_ptr<const ProjectGalleryItem::Actions> MakeCardActions();
    void SetStatus(LoadStatusTypes value, bool showWaitIcon, std::string errorText = "");
    void DropCards();
    std::string ForcedRoomType() const;

    const std::optional<Ids> idsToLoad_;
    LoadStatusTypes status_ = LoadStatusTypes::Ready;
    std::string debugErrorText_;
    bool is2DViewMode_ = false;
    bool awaitsFilters_ = false;  // it is loading, and has asked for nothing yet
    bool keepsCards_ = false, isOutdated_ = false;
    double restsUntil_ = 0;  // after a page with nothing new
    ItemList items_;
    std::shared_ptr<const ProjectGalleryItem::Actions> cardActions_;
    Fingerprints loadedIds_, askedIds_;
    int loadedItemsCount_ = 0;  // where the filters' next page begins
    int loads_ = 0;             // counts fresh starts: an answer for an earlier one is dropped
    int maxLoadedItemIndex_ = -1;
    double commandLifeTimeStart_;
    Subscription filterChange_, userIdChanged_;
};

}  // namespace app
