#pragma once

#include "app/asset_editor/model/Asset.h"
#include "app/server/assets/ConversionTask.h"
#include "engine/base/Routine.h"

namespace app {

// The first half of an import: a model file goes to the service (BundleAwaited), and what that made of it is taken over
// into the asset (BundleReady). A failure ends in BundleError, with its reason as the status text.
class ModelUploader {
public:
    static inline const std::vector<std::string> SupportedFileFormats = {"zip", "obj",  "fbx", "3ds",
                                                                         "dae", "gltf", "glb"};
    static inline auto& StatusChanged = *new Event<const Ref<Asset>&>();

    // `callback` runs once, with an empty text when the service has the model. An asset that has a model keeps it, and
    // its status, when the service doesn't take the new one; a notice then tells why.
    static void UploadModel(const Ref<Asset>& asset, const Path& path,
                            std::function<void(const std::string& error)> callback);
    // For a task that is converted or has failed. Goes on to order the pictures.
    static Routine ProcessBundleComplete(Ref<Asset> asset, ConversionTask task);
};

}  // namespace app
