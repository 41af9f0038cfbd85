#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Event.h"
#include "engine/base/Maths.h"

namespace engine {
class Texture;
class WebRequest;
}  // namespace engine

namespace document {

using namespace engine;

// Where failures are told: to the log, to the crash reporter and, once a run, to the backend. The caller goes on with a
// default.
class ErrorHelper {
public:
    // Each distinct text counts once a run; debug mode logs every time. `reportData` (server answers, counts, ...) goes
    // to the backend, when the feature settings ask for it.
    static void LogError(const std::string& error, const std::string& reportData = "");

    // Whether the finished request failed. A failure is logged as `message`, and shown to the user unless it is silent.
    // Statuses in `expected` and missing answers are only noted.
    static bool ProcessWebError(const WebRequest& request, const std::string& message,
                                const std::vector<int64_t>& expected = {}, bool silent = false);
    // Reports a texture that is none or has no size.
    static void LogTextureError(const Texture* texture, const std::string& path);

    // The value, or the fallback for each part of it that is no number.
    static float FixNaN(float value, float fallback, const std::string& error = "");
    static Vec2 FixNaN(Vec2 value, Vec2 fallback, const std::string& error = "");
    static Vec3 FixNaN(Vec3 value, Vec3 fallback, const std::string& error = "");

    // Filled by the interface: shows the user a text.
    static inline auto& ShowError = *new Hook<void(const std::string& text)>("ErrorHelper::ShowError");
    // Filled by the backend's client.
    static inline auto& ReportError =
        *new Hook<void(const std::string& error, const std::string& stack, const std::string& data)>(
            "ErrorHelper::ReportError");
    // Errors of earlier tests no longer count as told.
    static void ForgetErrors();
};

}  // namespace document
