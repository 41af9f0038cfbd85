/*
 * Shows the line of advice about drawing walls at most once a session, and holds it by a weak
 * reference so that DestroyHint can remove it.
 */
#include "app/onboarding/flow/DrawWallsHintController.h"

#include "app/editor/plan2d/MeasuringModeController.h"
#include "app/state/EditorHelper.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"

namespace app {

namespace {

// Never deleted, so it has no place in the order of destruction at exit.
WeakRef<SceneObject>& Panel() {
    static auto* panel = new WeakRef<SceneObject>();
    return *panel;
}

}  // namespace

void DrawWallsHintController::ShowHint() {
    SessionInfo* session = EditorHelper::Session();
    // The exchange tests and marks in one step, so a second call does nothing.
    if (!session || std::exchange(session->drawWallsHintShowed, true)) return;
    Panel() = MeasuringModeController::CreateHintsInstance(
        I18n::Translate(Device::IsDesktop() ? "#DrawWallsStartHintDesktop" : "#DrawWallsStartHint"));
}

void DrawWallsHintController::DestroyHint() {
    // Empty before the first hint, so this may be called at any time.
    if (Panel()) Panel()->Destroy();
}

}  // namespace app
