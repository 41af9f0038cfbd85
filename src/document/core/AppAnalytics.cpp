/*
 * Passes usage events, errors and screen changes on to the registered services, on mobile devices
 * only. A service is put in three lists: events and user ids use one that keeps its members, while
 * errors and screens each use one that is replaced by the services that coped. The last screen is
 * kept in the shared state and stamped on the events that go out.
 */
#include "document/core/AppAnalytics.h"

#include <algorithm>
#include <set>
#include <vector>

#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "engine/base/Log.h"
#include "engine/base/Masking.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace document {

namespace {

// Compared with the action alone, in exactly this spelling, whatever the category is.
constexpr std::string_view kUnnecessary[] = {
    "AddFurniture",      "AddToRoom",     "RotateFurniture", "Undo",           "EnterResizeMode",
    "RemoveFurniture",   "BackTo3D",      "BackTo2D",        "DrawWall",       "EditRoomModeSwitch",
    "NavigateBack",      "MyProjectList", "ReplaceColor",    "CloneFurniture", "FurnitureVariationList",
    "OpenMyProject",     "RemoveCorner",  "ResizeFurniture", "PrevSlide",      "NavigateCreateProject",
    "RemoveWallSegment", "NextSlide",     "MessageBox"};

using Services = std::vector<Ref<AnalyticsService>>;

struct State {
    Services services, hearingErrors, hearingScreens;
    std::set<std::string> sentOnce;
    std::string screen = "Start";
};

State& Get() {
    static auto* state = new State();
    return *state;
}

// Answers those that it went well with.
template <class Action>
Services Tell(Services services, Action action) {
    // Returning the whole list here keeps a desktop from dropping services that were not even
    // asked.
    if (!Device::IsMobile()) return services;
    // Works on a copy, so a caller's list shrinks only when it assigns the result. Null services
    // are dropped too.
    std::erase_if(services, [&](const auto& service) {
        return !service || !Guarded("An analytics service", [&] { action(*service); });
    });
    return services;
}

// The word "null" in upper or lower case counts as missing, just like an empty text.
std::string Named(const std::string& text, const char* ifMissing) {
    return text.empty() || EqualIgnoringCase(text, "null") ? ifMissing : text;
}

}  // namespace

void AppAnalytics::AddService(Ref<AnalyticsService> service) {
    for (Services* list : {&Get().services, &Get().hearingErrors, &Get().hearingScreens}) list->push_back(service);
}

void AppAnalytics::LogEvent(const std::string& category, const std::string& action, const std::string& label,
                            std::optional<int64_t> value) {
    LogEvent({category, action, label, "", value});
}

void AppAnalytics::LogEvent(AnalyticsEventData event) {
    if (!Device::IsMobile() || std::ranges::find(kUnnecessary, event.action) != std::end(kUnnecessary)) return;
    const std::string action = Named(event.action, "EmptyEventAction");
    // Named changes the text only when it was missing, so a difference means just that. Such an
    // event is reported as an error and still sent, under the substitute name.
    if (action != event.action)
        ErrorHelper::LogError(Concat("Analytic event action empty:(Category:", event.category, ", Event:", event.action,
                                     ", Label:", event.label, ")"));
    event.action = action;
    event.category = Named(event.category, "EmptyEventCategory");
    event.label = WithoutSecrets(Named(event.label, "EmptyEventLabel"));
    // Replaces whatever screen the caller had put into the event.
    event.screen = Get().screen.empty() ? "EmptyScreen" : Get().screen;
    Tell(Get().services, [&](AnalyticsService& service) { service.LogEvent(event); });
}

void AppAnalytics::LogEventOnce(const std::string& category, const std::string& action, const std::string& label,
                                std::optional<int64_t> value) {
    // Without a value, A, B and C give the key "A-B-C--1". The insertion succeeds only for a new
    // key, and so the event goes out once.
    if (Get().sentOnce.insert(Concat(category, "-", action, "-", label, "-", value.value_or(-1))).second)
        LogEvent(category, action, label, value);
}

void AppAnalytics::ScreenChanged(const std::string& screen, const std::string& view) {
    // Stored before the services are told, because the action below reads it from the state:
    // "Editor" and "2D" give "Editor_2D".
    Get().screen = view.empty() ? screen : Concat(screen, "_", view);
    Get().hearingScreens =
        Tell(Get().hearingScreens, [](AnalyticsService& service) { service.ScreenChanged(Get().screen); });
}

void AppAnalytics::UpdateUserId(const std::string& id) {
    if (id.empty()) return;
    Tell(Get().services, [&](AnalyticsService& service) { service.SetUserId(id); });
    LogEvent("Default", "UserId", id);
}

void AppAnalytics::LogError(const std::string& error) {
    Get().hearingErrors =
        Tell(Get().hearingErrors, [&](AnalyticsService& service) { service.LogError(WithoutSecrets(error)); });
}

}  // namespace document
