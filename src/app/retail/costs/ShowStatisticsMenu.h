#pragma once

#include "app/ui/popups/BaseInfoPopup.h"

namespace app {

// Asks what is to be seen: the rooms' measures, or the costs.
class ShowStatisticsMenu final : public Command {
public:
    void Click() override;
};

// The sheet with the costs of the viewed room.
class RoomDecorationCostsPopup final : public BaseInfoPopup {
public:
    static void Create() { Make<RoomDecorationCostsPopup>(); }

private:
    void Init() override;
};

// Opens that sheet.
class RoomDecorationCosts final : public Command {
public:
    bool Visible() const override;
    void Click() override { RoomDecorationCostsPopup::Create(); }
};

}  // namespace app
