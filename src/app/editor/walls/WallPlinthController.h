#pragma once

#include "app/editor/scene/AbstractController.h"

namespace app {

class WallSideController;

// Shows the plinth or the ceiling moulding of a wall's face. A plinth stops at doors; both run on around the corners.
class WallPlinthController final : public AbstractController {
public:
    const WallSideController& Face() const;
    bool IsMolding() const;
    void DomainUpdate() override;
    bool IsShownIn2D() const override;
    // On faces that are seen from within a room with a ceiling.
    bool IsShownIn3D() const override;
    bool AsksOnlyViewpoint() const override { return true; }
    void ShowSelection() override;
    void HideSelection() override;

protected:
    void Build(AbstractController* parent) override;
};

}  // namespace app
