#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/base/Object.h"

namespace document {

using namespace engine;

struct AnalyticsEventData {
    std::string category = "Default", action = "Empty", label = "Empty";
    std::string screen;  // filled when it is sent
    std::optional<int64_t> value;
};

// Something outside the application that usage, errors and screens are told to. One that throws at an error or at
// a screen is told no more of those; after any other throw it is asked again.
class AnalyticsService : public Object {
public:
    virtual void LogEvent(const AnalyticsEventData& /*event*/) {}
    virtual void LogError(const std::string& /*error*/) {}
    virtual void ScreenChanged(const std::string& /*screen*/) {}
    virtual void SetUserId(const std::string& /*id*/) {}
};

// The one way in which usage is reported. Nothing leaves a desktop.
class AppAnalytics {
public:
    static void AddService(Ref<AnalyticsService> service);

    // Frequent actions of no interest are left out.
    static void LogEvent(const std::string& category, const std::string& action, const std::string& label = "",
                         std::optional<int64_t> value = {});
    static void LogEvent(AnalyticsEventData event);
    // Only the first time in a run that all four are the same.
    static void LogEventOnce(const std::string& category, const std::string& action, const std::string& label = "",
                             std::optional<int64_t> value = {});
    // `view` may be empty.
    static void ScreenChanged(const std::string& screen, const std::string& view = "");
    static void UpdateUserId(const std::string& id);
    static void LogError(const std::string& error);
};

}  // namespace document
