#pragma once

#include "app/debug/DebugCommands.h"
#include "document/catalog/FurnitureVariationInfo.h"

namespace app {

using namespace document;

// For each layout of modular furniture, in each colour of the fronts: writes the scene from which its thumbnail is
// drawn, beside that thumbnail. It takes all furniture out of the viewed level, and says so before.
class DebugGenerateModularThumbnails final : public DebugCommand {
public:
    // With a variation only for its item.
    explicit DebugGenerateModularThumbnails(Ref<FurnitureVariationInfo> variation) : variation_(std::move(variation)) {}

    bool Visible() const override;
    void Click() override;
    // `onlyNew`: for those that have no thumbnail.
    static Routine DoWork(Ref<FurnitureVariationInfo> restriction, bool onlyNew);
    // The open project's furniture alone.
    static std::string GetThumbnailSceneXml();

private:
    Ref<FurnitureVariationInfo> variation_;
};

}  // namespace app
