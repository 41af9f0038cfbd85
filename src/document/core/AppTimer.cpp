#include "document/core/AppTimer.h"

#include "document/core/ErrorHelper.h"
#include "document/core/Settings.h"
#include "engine/base/Clock.h"
#include "engine/base/Numbers.h"

namespace document {

namespace {

constexpr Setting<std::string> kTotalWorkTimeTicks{"TotalWorkTimeTicks"};
int64_t startTime = 0;

}  // namespace

int64_t AppTimer::TotalWorkTime() {
    const std::string text = kTotalWorkTimeTicks();
    const auto stored = ParseInt64(text);
    if (!stored && !text.empty()) ErrorHelper::LogError("ticks long.TryParse crashed");
    // Each stretch of use counts a tenth of a second more than it took.
    return stored.value_or(0) + Clock::kTicksPerSecond / 10 + Clock::LocalNow() - startTime;
}

void AppTimer::ResumeTimer() { startTime = Clock::LocalNow(); }

void AppTimer::PauseTimer() {
    kTotalWorkTimeTicks.Set(ToText(TotalWorkTime()));
    ResumeTimer();
}

}  // namespace document
