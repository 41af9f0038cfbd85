#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "app/server/account/AssetMetaInfo.h"
#include "app/server/assets/ConversionTask.h"
#include "engine/base/Routine.h"

namespace app {

// The import service, which converts models and takes their pictures, and the account's list of models. An asset has
// one task there. Anybody who knows its id may read a task; only who made it, as an account or as a device, changes it.
// Every callback runs once; nothing is tried again.
class ImportServiceApi {
public:
    using TaskCallback = std::function<void(const std::optional<ConversionTask>&)>;  // none after a failure
    using Tasks = OrderedMap<ConversionTask>;
    static constexpr int MaxIdsPerRequest = 20;
    // Among the ids of the variations to render, it asks for the shadow.
    static constexpr char ShadowKey[] = "shadow_key";

    static std::string TasksUrl();
    // Below it lie the converted models and the temporary thumbnails.
    static std::string FilesUrl();

    // ---- Tasks ----
    static void SubmitCreateBundleTask(std::string zipBytes, TaskCallback callback);
    static void SubmitTempThumbnail(std::string jpgBytes, const std::string& serverId, const std::string& variationId,
                                    TaskCallback callback);

    struct Definition {
        std::string xml;
        std::string serverId;  // without one a new task is made, for a model of the package
        bool renderThumbnails = true;
        std::optional<std::vector<std::string>> variationIdsToRender;  // none: all, and the shadow
        // For a new task, in place of that list: the pictures that need not be taken, by variation. Empty where the
        // file is missing.
        std::optional<OrderedMap<std::string>> keptThumbnails;
        std::string keptShadow;
    };
    static void SubmitUpdateDefinitionTask(const Definition& definition, TaskCallback callback);

    // One call for each request that it takes; none stands for a failed one. Unknown ids are left out.
    static Routine RequestTasks(std::vector<std::string> taskIds,
                                std::function<void(const std::optional<Tasks>&)> callback);
    // The archive that was uploaded for the model with that bundle. None after a failure.
    static void DownloadSource(const std::string& bundlePath, std::function<void(std::optional<std::string>)> callback);

    // ---- The account's list ----
    static void SubmitUserModel(const AssetMetaInfo& assetMetaInfo, bool newModel, std::function<void()> onSuccess,
                                std::function<void(const std::string&)> onError);
    // Its answer is still awaited.
    static bool IsSubmitting(const std::string& id);
    static void DeleteUserModel(const std::string& id, std::function<void(bool success, int status)> callback);
    // Writes status and time into the assets' shared records. Throws for an entry without id or status, and for an id
    // that comes twice; no record has changed then.
    static AssetTable ParseAssets(const Json& models);

    // The service writes "$" and "." in keys as %24 and %2E.
    static std::string MongoUnescape(std::string_view key);
};

}  // namespace app
