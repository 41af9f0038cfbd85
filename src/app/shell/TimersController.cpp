#include "app/shell/TimersController.h"

#include <optional>

#include "engine/base/Frame.h"

namespace app {

namespace {

std::optional<double> cleanupWishedAt;

}  // namespace

void TimersController::ProcessTimers() {
    if (!cleanupWishedAt || Frame::Now() - *cleanupWishedAt <= CleanupTimeInSeconds) return;
    cleanupWishedAt.reset();
    CleanupMemory.Raise();
}

void TimersController::ResetCleanupTimer() {
    if (!cleanupWishedAt) cleanupWishedAt = Frame::Now();
}

}  // namespace app
