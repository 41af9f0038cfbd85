#pragma once

#include "app/gallery/data/OnlineProjectList.h"

namespace app {

// The designs that the user has kept, the last one first.
class SavedIdeasProjectList final : public OnlineProjectList {
public:
    document::Caption EmptyItemsTitle() const override;
    Ref<ToolbarButton> EmptyItemsButton() override;
    int StartPadding() const override;
    int EndPadding() const override;

protected:
    void GetProjectsIds(std::function<void(const std::optional<Ids>&)> onSuccess,
                        std::function<void()> onError) override;
    bool IsFiltered() const override { return false; }
};

}  // namespace app
