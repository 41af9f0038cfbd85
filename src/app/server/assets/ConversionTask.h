#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "app/server/api/Json.h"
#include "engine/base/OrderedMap.h"

namespace app {

using namespace engine;

// Spelt as the service spells them.
enum class TaskStatus { new_task, running, bundle_complete, definition_complete, complete, error };
std::string NameOf(TaskStatus status);

// What the import service has of one asset. All but the id and the error are addresses, and empty until they exist.
struct ConversionTask {
    std::string id;  // the asset's server id
    TaskStatus status = TaskStatus::new_task;
    std::string error;    // also a warning, of a task that hasn't failed
    int64_t updated = 0;  // local ticks
    std::string source, bundle, manifest, definition, shadow;
    OrderedMap<std::string> bundles;  // by platform
    OrderedMap<std::string> thumbs;   // by variation

    // The bundle for this platform.
    std::string BundleAddress() const;
    // None when a member can't be read as what it is.
    static std::optional<ConversionTask> Read(const Json& json);
};

}  // namespace app
