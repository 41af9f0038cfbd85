/*
 * Keeps the order for a photo and shows its brightness in the view by changing the scene's ambient
 * light. The light's own colour is put aside while it is changed, and each update puts it back
 * first, so changes never pile up. The order itself goes out after a flash, and only if the same
 * project is still open.
 */
#include "app/editor/export/RenderController.h"

#include "app/editor/export/ExportFactory.h"
#include "app/editor/session/ProjectController.h"
#include "app/state/EditorHelper.h"
#include "app/ui/GuiUtils.h"
#include "document/core/AppAnalytics.h"
#include "engine/scene/Daylight.h"

namespace app {

void RenderController::InitRenderState() {
    // The quality and the panorama flag are read from the old order before it is replaced. Fields
    // that aren't named here fall back to their defaults.
    RenderState = ExportParameters{.renderQualityType = RenderState->renderQualityType,
                                   .isPublic = true,
                                   .brightness = kNeutralBrightness,
                                   .isPanoramaRender = RenderState->isPanoramaRender};
    UpdateAmbientLight(EditorHelper::RenderMode());
}

// A step of brightness adds a hundredth to a light of (0.83, 0.81, 0.81); the scene's own changes in that proportion.
void RenderController::UpdateAmbientLight(bool show) {
    static std::optional<Color> own;
    Color& around = Daylight::OfScene().around;
    if (own) around = *std::exchange(own, std::nullopt);
    if (!show || RenderState->brightness == kNeutralBrightness) return;
    own = around;
    // At a brightness of 60 `more` is .1, so red is multiplied by 1 + .1 / .83, about 1.12.
    const float more = float(RenderState->brightness - kNeutralBrightness) * .01f;
    around = Color(own->r * (1 + more / .83f), own->g * (1 + more / .81f), own->b * (1 + more / .81f));
}

void RenderController::StartRender(ExportParameters parameters, std::function<void(bool)> callback) {
    // The parameters are captured by value, so controls moved during the flash don't change this
    // order.
    GuiUtils::MakePhotoAnimation(
        [=, session = WeakRef(ProjectController::Instance()), order = ExportFactory::Orders()] {
            // The project may have been left during the flash.
            if (!session || session.Get() != ProjectController::Instance()) return callback ? callback(false) : void();
            AppAnalytics::LogEvent("Render", "StartRender");
            ExportFactory::RunRenderSnapshot(parameters, callback);
        });
}

std::string RenderController::GetQualityStr(RenderQualityType quality, bool isPanorama) {
    switch (quality) {
        case RenderQualityType::UltraHD: return isPanorama ? "4K" : "4K Ultra HD";
        case RenderQualityType::FullHD: return isPanorama ? "HD" : "Full HD";
        default: return isPanorama ? "" : "HD";
    }
}

}  // namespace app
