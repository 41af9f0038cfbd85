#pragma once

#include "app/asset_editor/commands/AssetCommands.h"

namespace app {

// A menu of where more is to be found of an asset: its folder, a search for pictures, its shops.
class AssetGoTo final : public AssetFormCommand {
public:
    using AssetFormCommand::AssetFormCommand;
    bool Visible() const override;
    void Click() override;
    std::string GetGoogleUrl() const;
};

}  // namespace app
