/*
 * Collects failures from web requests, textures and calculations and passes them on. The checks
 * build a text and hand it to LogError, which remembers the texts already seen and decides what
 * reaches the log, the reporter and the analytics. Callers get back a verdict or a usable value
 * and carry on.
 */
#include "document/core/ErrorHelper.h"

#include <algorithm>
#include <set>

#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Settings.h"
#include "document/core/WebWatch.h"
#include "engine/base/Log.h"
#include "engine/base/Masking.h"
#include "engine/base/Numbers.h"
#include "engine/base/PerRun.h"
#include "engine/net/WebRequest.h"
#include "engine/scene/Texture.h"

namespace document {

namespace {

std::set<std::string>& SentErrors() {
    static PerRun<std::set<std::string>> errors;
    return *errors;
}

template <int N>
std::string Shown(const glm::vec<N, float>& value) {
    std::string text;
    for (int i = 0; i < N; ++i) text += Concat(i ? ", " : "", value[i]);
    return text;
}

template <int N>
glm::vec<N, float> Fixed(glm::vec<N, float> value, glm::vec<N, float> fallback, const std::string& error) {
    // Infinity or NaN in one part carries over to the length, so this single test covers all
    // parts.
    if (std::isfinite(glm::length(value))) return value;
    const auto before = value;
    for (int i = 0; i < N; ++i)
        if (!std::isfinite(value[i])) value[i] = fallback[i];
    // Large finite parts, such as 1e30, pass the loop but overflow when squared for the length;
    // then the whole value gives way to the fallback.
    if (!std::isfinite(glm::length(value))) value = fallback;
    // With the default empty text LogError does nothing, and only the line below is written.
    ErrorHelper::LogError(error);
    Log::Info(Concat("Was: ", Shown<N>(before), ". Fixed to: ", Shown<N>(value)));
    return value;
}

}  // namespace

void ErrorHelper::LogError(const std::string& error, const std::string& reportData) {
    if (error.empty()) return;
    // The full text is the key, so a text with a changing number in it counts as a new error each
    // time.
    const bool isNew = SentErrors().insert(error).second;
    if (isNew || Settings::IsDebug()) Log::Error(error);
    if (!isNew) return;
    // Data made up of nothing but line breaks counts as none. The analytics below get the error
    // either way.
    if (reportData.find_first_not_of("\r\n") != std::string::npos &&
        AppSettingsController::AppSettingsData().reportFrequentErrors)
        ReportError(error, CallStack(), reportData);
    AppAnalytics::LogError(error);
}

bool ErrorHelper::ProcessWebError(const WebRequest& request, const std::string& message,
                                  const std::vector<int64_t>& expected, bool silent) {
    const int64_t status = request.Status();
    const bool isExpected = std::ranges::find(expected, status) != expected.end();
    // WebWatch hears of successes too, so this has to come before the early return. Its answer
    // tells whether the user need not be shown this failure again.
    const bool isTold = WebWatch::Judged(request, !request.IsOk() && !isExpected && !silent);
    if (request.IsOk()) return false;
    std::string text = Concat(message, " Error:", request.Error(), ", url:", request.url);
    // Status 0 means that no answer came. A request that failed in spite of status 200 is treated
    // the same way: a warning, with no message to the user.
    const bool wasAnswered = status != 0 && status != 200;
    if (wasAnswered) text += Concat(", status: ", status);
    if (wasAnswered && !isExpected) {
        LogError(text);
        if (!silent && !isTold) ShowError(WithoutSecrets(text));
    } else {
        Log::Warning(text);
    }
    // An expected status is still a failure to the caller: with 404 in `expected`, only a warning
    // is logged, but the result is true.
    return true;
}

void ErrorHelper::LogTextureError(const Texture* texture, const std::string& path) {
    // A texture with either side 0 is reported like a missing one. The path is part of the text,
    // so each path is told separately.
    if (texture && texture->Width() && texture->Height()) return;
    const std::string size = texture ? Concat(texture->Width(), ":", texture->Height()) : "null";
    LogError(Concat("invalid texture, size:", size, ", path:", path));
}

float ErrorHelper::FixNaN(float value, float fallback, const std::string& error) {
    return Fixed<1>(glm::vec1(value), glm::vec1(fallback), error).x;
}
Vec2 ErrorHelper::FixNaN(Vec2 value, Vec2 fallback, const std::string& error) { return Fixed(value, fallback, error); }
Vec3 ErrorHelper::FixNaN(Vec3 value, Vec3 fallback, const std::string& error) { return Fixed(value, fallback, error); }

void ErrorHelper::ForgetErrors() { SentErrors().clear(); }

}  // namespace document
