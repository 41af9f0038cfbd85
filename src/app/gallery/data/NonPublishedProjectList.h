#pragma once

#include "app/gallery/data/OnlineProjectList.h"

namespace app {

class MyProjectList;

// The user's photos that aren't published: those on this device, then those that only the server has. Several can be
// ticked. Where the two disagree on what is published, the server is right.
class NonPublishedProjectList final : public OnlineProjectList {
public:
    // `isMyPhotos`: the published ones on this device are among them too, and they stand as the cards of projects do.
    explicit NonPublishedProjectList(bool isMyPhotos);
    bool IsMyPhotos() const { return isMyPhotos_; }

    void Shown() override;
    void RemoveItems(const ItemList& items) override;
    void Dispose() override;
    bool EnableSelectable() const override { return true; }
    document::Caption EmptyItemsTitle() const override;
    Ref<ToolbarButton> EmptyItemsButton() override;
    std::vector<std::vector<int>> RowsPattern() const override;
    int RowsPadding() const override;

protected:
    ~NonPublishedProjectList() override;
    void Init() override;
    void OnSelectableModeChange() override;
    void OnUserIdChanged() override;
    void LoadItems(int skip) override;
    void OnItemsLoaded(const ItemList& items) override;
    void GetProjectsIds(std::function<void(const std::optional<Ids>&)> onSuccess,
                        std::function<void()> onError) override;
    bool IsFiltered() const override { return false; }

private:
    Routine FetchIds(std::function<void(const std::optional<Ids>&)> onSuccess, std::function<void()> onError);
    void RepairPublished(const Ids& ids, bool published);
    void OnOwnItemsChanged();

    const bool isMyPhotos_;
    Ref<MyProjectList> myProjectsList_;
    std::optional<Ids> projectIds_;
    // Of photos that are shown from this device, or come to it. When one is deleted or published, the server's card
    // stays away too.
    std::set<std::string> idsHere_;
};

}  // namespace app
