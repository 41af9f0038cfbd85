#pragma once

#include "app/editor/furniture/WallFurnitureController.h"

namespace app {

// Shows the curtain of a door or window. It hangs in front of the wall from the upper edge of the opening, as wide as
// that asks for, and ends at the floor. Near a corner it is as wide as the walls there let it be.
class CurtainController final : public WallFurnitureController {
public:
    Vec3 DomainScale() const override;
    // Its width counts relative to its window's.
    void SetDimensions(Vec3 size) override;
    void SetTemporarySize(std::optional<Vec3> size) override;
    float GetOriginalLength(Dimension which) const override;
    void DomainUpdate() override;

private:
    float WindowScale() const;
};

}  // namespace app
