#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/Object.h"
#include "engine/base/OrderedMap.h"

namespace app {

using namespace engine;

// How far the import of a model has come. Files and the server know the members by name.
enum class AssetStatus { Empty, BundleAwaited, BundleError, BundleReady, ThumbnailsAwaited, ThumbnailsError, Ready };

// What is known of one model's import. The model, the storages and the user's profile share one record.
class AssetMetaInfo final : public Object {
public:
    std::string serverId;  // at the import service; empty for what was never uploaded
    AssetStatus status = AssetStatus::Empty;
    std::string statusText;  // the error or warning that came with the status
    std::string bundlePath;  // the address of the converted model
    int64_t lastEdited = 0;  // ticks
    int maxPolyCount = 0, fbxPolyCount = 0;
    std::vector<std::string> customImages;  // the user's pictures that its materials use
    std::vector<std::string> replacedIds;   // earlier uploads, which leave the account once this one is converted
};

// By the model's id.
using AssetTable = OrderedMap<Ref<AssetMetaInfo>>;

}  // namespace app
