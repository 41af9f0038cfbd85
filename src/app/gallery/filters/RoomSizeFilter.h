#pragma once

#include "app/ui/commands/ListCommand.h"

namespace app {

// Tabs for small, medium and large rooms. The active one follows the filter.
class RoomSizeFilter final : public ListCommand {
public:
    // The person chose one, and the filter has its area.
    Event<> Chosen;

    bool Enabled() const override;
    void SetSelectedItem(Ref<GalleryItem> item) override;

protected:
    void Init() override;

private:
    void UpdateSelectedItemToCurrentState();
};

}  // namespace app
