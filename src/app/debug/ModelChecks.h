#pragma once

#include "app/debug/DebugCheckModelBase.h"

namespace app {

// Holds each model in front of the camera, within its box. It never goes on by itself.
class DebugCheckModelBounds final : public DebugCheckModelBase {
public:
    bool Visible() const override;

private:
    bool FurnitureAdded(AbstractController& controller) override;
};

// A check that opens the asset editor on what it finds. Meanwhile the catalog is the developer's.
class EditingModelCheck : public DebugCheckModelBase {
private:
    void SetSettingsBeforeStart() override;
    void RestoreSettingsAfterClose() override;

    bool editingMode_ = false;
};

// Has the shadow drawn for each model that lacks one.
class DebugCheckModelShadow final : public EditingModelCheck {
private:
    bool SkipFurniture(const FurnitureInfo& item) const override;
    bool FurnitureAdded(AbstractController& controller) override;
};

// Stops at each model whose size differs from what the catalog tells.
class DebugCheckModelXmlSize final : public EditingModelCheck {
private:
    bool SkipFurniture(const FurnitureInfo& item) const override;
    bool FurnitureAdded(AbstractController& controller) override;
};

}  // namespace app
