#pragma once

#include "app/gallery/data/OnlineProjectList.h"

namespace app {

// Two tabs over a gallery of designs, which then shows their rooms or their plans.
class OnlineProjectViewModeTabs final : public ListCommand {
public:
    explicit OnlineProjectViewModeTabs(const Ref<OnlineProjectList>& projectList) : projectList_(projectList) {}

protected:
    void Init() override;

private:
    WeakRef<OnlineProjectList> projectList_;
};

}  // namespace app
