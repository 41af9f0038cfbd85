#pragma once

#include "app/ui/commands/Command.h"
#include "document/catalog/CategoryInfo.h"

namespace app {

using namespace document;

// The button that opens the catalog: on the category of that name, or without one on all of it. It is there once the
// viewed level has a wall or a room.
class AddFurniture final : public Command {
public:
    // `sort`: for a name that the catalog doesn't know.
    explicit AddFurniture(std::string categoryName = "", SortType sort = SortType::PriceLow, bool isTutorial = false);

    bool Visible() const override;
    void Click() override;

private:
    std::string categoryName_;
    SortType sort_;
    bool isTutorial_;
};

}  // namespace app
