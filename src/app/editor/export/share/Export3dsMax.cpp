/*
 * Offers and starts the sending of the open project through the render controller. A click adds
 * the skill points and logs the event before the request starts, whatever becomes of it. Click()
 * doesn't ask IsAvailable() itself.
 */
#include "app/editor/export/share/Export3dsMax.h"

#include "app/editor/export/RenderController.h"
#include "app/server/account/UserProfile.h"
#include "app/state/EditorHelper.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"

namespace app {

bool Export3dsMax::IsAvailable() {
    return EditorHelper::IsLoaded() && !AppSettingsController::BackendUrl().empty() &&
           AppSettingsController::AppSettingsData().sendsScenes;
}

void Export3dsMax::Click() {
    UserProfile::Current().AddSkills(SkillValues::SkillPerMaxExport, true);
    AppAnalytics::LogEvent("Send3DsMaxProjectClick", "Send3DsMaxProjectClick");
    RenderController::StartRender({.isSend3DsMaxProject = true, .brightness = RenderController::kNeutralBrightness},
                                  nullptr);
}

}  // namespace app
