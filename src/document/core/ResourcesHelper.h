#pragma once

#include <functional>
#include <string>

#include "document/core/ErrorHelper.h"
#include "engine/base/Numbers.h"
#include "engine/base/Routine.h"
#include "engine/resources/Models.h"
#include "engine/scene/Material.h"

namespace document {

using namespace engine;

// Where the model of a catalog item lies: "Furniture/Sofas/1234/Model/sofa_1234" has the id 1234.
struct AssetResourceInfo {
    std::string Id, ModelDirPath, Name;
};

// A model to load: the item's resource path; for a user's own asset its id; and an address when one is known.
struct ModelSource {
    std::string path;
    std::string userAssetId = {};
    std::string url = {};
};

// Models from the package or from the models' host, and what else the package holds.
class ResourcesHelper {
public:
    // "/" as separator, without the package's own folder and the extension.
    static std::string FixResourcePath(const std::string& path);
    static AssetResourceInfo GetAssetInfoByPath(const std::string& path);

    // ---- Models ----
    // Everything of a model, or none: exactly one call, in the same step when the package holds the model or when it is
    // in use already. All who load the same model share it as long as one of them keeps the bundle.
    using Callback = std::function<void(Ref<Bundle> bundle)>;
    static Routine LoadAssets(ModelSource source, Callback callback);
    static Routine LoadAssetsAtUrl(std::string url, Callback callback);
    static constexpr int MaxRequestsCount = 7;  // at once
    static int LoadingCount();
    // The models' host, without a slash at the end. Filled by the backend's client.
    static inline auto& AssetBundlesUrl = *new Hook<std::string()>("ResourcesHelper::AssetBundlesUrl");
    static std::string GetBundlesPathPart() { return "2019/linux"; }

    // The part of that name, the model itself among them. A missing one is told.
    template <class T>
    static Ref<T> GetAsset(const std::string& name, const Ref<Bundle>& bundle, const std::string& path) {
        if (!bundle) return nullptr;
        auto found = bundle->Find<T>(name);
        if (!found)
            ErrorHelper::LogError(
                Concat(bundle->Find<Object>(name) ? "Asset found but a different type" : "Asset not found",
                       " for: ", name, ", path:", path));
        return found;
    }
    // A picture of the model, else a packaged one.
    static Ref<Texture> LoadFromModelAssets(const std::string& texturePath, const Ref<Bundle>& bundle);
};

}  // namespace document
