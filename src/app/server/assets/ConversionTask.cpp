/*
 * Reads the service's JSON about one asset into a task, and picks the bundle that suits this
 * platform. Reading is all or nothing: the helpers gather texts and note any member of a wrong
 * type, and one check at the end decides whether there is a task at all.
 */
#include "app/server/assets/ConversionTask.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "app/server/assets/AssetInfoStorage.h"
#include "app/server/assets/ImportServiceApi.h"
#include "document/core/ResourcesHelper.h"

namespace app {

namespace {

// In the order of TaskStatus, for the position here is the status's value in both directions.
constexpr std::array<std::string_view, 6> kNames = {"new_task", "running", "bundle_complete", "definition_complete",
                                                    "complete", "error"};

// An id becomes a part of addresses and of cache keys.
bool IsId(const std::string& text) {
    // An empty text passes, so whoever needs an id must check for that. The cast matters: isalnum
    // is undefined for negative values, which a plain char may have.
    return std::ranges::all_of(text, [](char c) { return std::isalnum(uint8_t(c)) || c == '_' || c == '-'; });
}

}  // namespace

std::string NameOf(TaskStatus status) { return std::string(kNames[size_t(status)]); }

std::string ConversionTask::BundleAddress() const {
    // The platform's own bundle comes first; the general one stands in when there is none.
    const std::string own = bundles.Get(document::ResourcesHelper::GetBundlesPathPart());
    return own.empty() ? bundle : own;
}

std::optional<ConversionTask> ConversionTask::Read(const Json& json) {
    bool isSound = json.is_object();
    const auto text = [&](const Json& value) {
        // A null counts as empty text. Any other type only clears the flag, and reading goes on to
        // the check below.
        isSound &= value.is_string() || value.is_null();
        return value.is_string() ? value.get<std::string>() : "";
    };
    const auto member = [&](const char* key) { return text(JsonMember(json, key)); };
    const auto map = [&](const char* key) {
        OrderedMap<std::string> texts;
        const Json& object = JsonMember(json, key);
        isSound &= object.is_object() || object.is_null();
        if (object.is_object())
            for (const auto& [name, value] : object.items())
                texts.Set(ImportServiceApi::MongoUnescape(name), text(value));
        return texts;
    };
    ConversionTask task{.id = member("id"),
                        .error = member("error"),
                        .source = member("source"),
                        .bundle = member("bundle"),
                        .manifest = member("manifest"),
                        .definition = member("definition"),
                        .shadow = member("shadow"),
                        .bundles = map("bundles"),
                        .thumbs = map("thumbs")};
    const std::string status = member("status"), updated = member("updated");
    // No status means the first one, new_task. An unknown name ends up at end() and makes the
    // whole task unreadable.
    const auto name = status.empty() ? kNames.begin() : std::ranges::find(kNames, status);
    const auto time = updated.empty() ? 0 : ParseRoundTripText(updated);
    if (!isSound || name == kNames.end() || !time || !IsId(task.id)) return {};
    task.status = TaskStatus(name - kNames.begin());
    task.updated = *time;
    return task;
}

}  // namespace app
