#pragma once

#include "app/gallery/data/OnlineProjectList.h"

namespace app {

// What one person has published: their portfolio.
class PublishedProjectList final : public OnlineProjectList {
public:
    // None: the user's own.
    explicit PublishedProjectList(Ref<UserTopInfo> filterByUser = nullptr);

    // The button of the user's own empty portfolio was tapped: their photos are to be shown.
    Event<> StartPublishing;

    // Never none.
    Ref<UserTopInfo> GetUser() const;
    // Its cards are so small that they show their pictures alone.
    bool IsImageOnly() const;
    // The cards follow it.
    void SetRowsPattern(std::vector<std::vector<int>> pattern);

    void SetItems(ItemList items) override;
    void RemoveItems(const ItemList& items) override;
    document::Caption EmptyItemsTitle() const override;
    Ref<ToolbarButton> EmptyItemsButton() override;

protected:
    void OnUserIdChanged() override;
    void GetProjectsIds(std::function<void(const std::optional<Ids>&)> onSuccess,
                        std::function<void()> onError) override;
    bool IsFiltered() const override { return false; }

private:
    Ref<UserTopInfo> filterByUser_;
    std::optional<Ids> projectIds_;
};

}  // namespace app
