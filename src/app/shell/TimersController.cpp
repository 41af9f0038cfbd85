/*
 * Starts a waiting sync, raises Due and gives the rating prompt its chance at each call. Once a
 * wished cleanup is more than two seconds old, it also drops unused sprites and returns free
 * memory.
 */
#include "app/shell/TimersController.h"

#include <malloc.h>

#include <optional>

#include "app/server/sync/ProjectsSyncController.h"
#include "app/shell/prompts/RateAppController.h"
#include "engine/base/Frame.h"
#include "engine/base/PerRun.h"
#include "engine/canvas/Sprite.h"

namespace app {

using namespace engine;

namespace {

PerRun<std::optional<double>> cleanupWishedAt;

}  // namespace

void TimersController::ProcessTimers() {
    if (ProjectsSyncController::WaitingForSync()) ProjectsSyncController::Start();
    Due.Raise();
    RateAppController::ShowAskPreferencesIfAvailable();
    if (!*cleanupWishedAt || Frame::Now() - **cleanupWishedAt <= CleanupTimeInSeconds) return;
    cleanupWishedAt->reset();
    Sprite::ForgetUnused();
    malloc_trim(0);  // what a closed project left free goes back to the system
}

void TimersController::ResetCleanupTimer() {
    // A wish already pending keeps its time, so repeated calls can't put the cleanup off.
    if (!*cleanupWishedAt) cleanupWishedAt = Frame::Now();
}

}  // namespace app
