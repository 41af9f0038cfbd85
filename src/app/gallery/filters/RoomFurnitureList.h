#pragma once

#include "app/ui/commands/ListCommand.h"

namespace app {

// What the present kind of room usually has, as tiles of which any number can be ticked: the gallery's filter then asks
// for designs with all of that. It follows the kind of room.
class RoomFurnitureList final : public ListCommand {
public:
    // The filter was changed by somebody else.
    void UpdateCheckmarks();

    bool ScrollToSelection() const override { return false; }

protected:
    void Init() override;

private:
    void FillItems();
    void Toggle(const std::string& category);
};

}  // namespace app
