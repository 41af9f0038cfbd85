#pragma once

#include <functional>

#include "app/server/api/ExportParameters.h"
#include "engine/base/PerRun.h"

namespace app {

// The order for a photo that is being prepared in render mode.
class RenderController {
public:
    static constexpr int kNeutralBrightness = 50;

    // The controls of render mode change it field by field.
    static inline PerRun<ExportParameters> RenderState;

    // When render mode begins or ends: the brightness is neutral again.
    static void InitRenderState();
    // The view shows the order's brightness, or its own.
    static void UpdateAmbientLight(bool show);

    // A flash, then the order. True in the callback when it was accepted.
    static void StartRender(std::function<void(bool)> callback) { StartRender(RenderState, std::move(callback)); }
    static void StartRender(ExportParameters parameters, std::function<void(bool)> callback);

    // "Full HD"; empty for the least quality of a panorama.
    static std::string GetQualityStr(RenderQualityType quality, bool isPanorama);
};

}  // namespace app
