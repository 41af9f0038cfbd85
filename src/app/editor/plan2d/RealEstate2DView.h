#pragma once

#include "app/editor/plan2d/Plan2DView.h"

namespace app {

// The plan as estate agents and architects print it: black walls on white floors, without the grid. Lengths are shown
// only in the architects' style (EditorHelper::isDesignProject2D). A drag selects nothing.
class RealEstate2DView final : public Plan2DView {
public:
    EditorHelper::View Kind() const override { return EditorHelper::View::RealEstatePlan; }

    void EnterView(const Parameters& parameters) override;
    void StartDrag(const TouchInfo&) override {}
    void EndDrag() override {}
    uint32_t GetCullingMask(uint32_t currentMask) override;
};

}  // namespace app
