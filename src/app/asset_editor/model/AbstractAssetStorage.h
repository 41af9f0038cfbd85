#pragma once

#include <functional>
#include <optional>
#include <string>

#include "app/asset_editor/model/Asset.h"
#include "engine/base/Routine.h"

namespace app {

// Thrown by a step of saving or importing. Its text is for the person.
struct AssetFailure : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Where an asset lives: its definition, pictures and model. The asset owns its storage.
//
// What takes time is a routine that throws an AssetFailure, and whoever runs one holds the asset meanwhile. Start()
// does both for those who want callbacks.
class AbstractAssetStorage {
public:
    using Done = std::function<void()>;
    using Failed = std::function<void(const std::string& error)>;

    explicit AbstractAssetStorage(Asset& asset) : asset_(asset) {}
    virtual ~AbstractAssetStorage() = default;

    // Exactly one of the two is called, at once or later; either may be none.
    void Start(Routine work, Done onSuccess, Failed onError);

    // A file's path, or a key of the cache.
    virtual std::string XmlPath() const = 0;
    virtual bool IsSaved() const = 0;

    // ---- Saving ----
    // All of it, and orders the pictures that are due.
    void Save(Done onSuccess, Failed onError) { Start(Saving(), std::move(onSuccess), std::move(onError)); }
    virtual Routine Saving() = 0;
    // The definition and the import's record alone, within this call; the catalog shows it afterwards. Throws.
    virtual void SaveXml() = 0;
    // A failure is told to the person, and all stays as it was. `onDeleted` may come later.
    virtual void Delete(Done onDeleted = nullptr) = 0;

    // ---- The model ----
    // The upload's archive from a model file or an archive. None after a failure, which is logged.
    std::optional<std::string> Zip(const Path& path);
    // Some packers write é in a file's name as #U00E9. Mends the last such escape of each file in the folder.
    static void FixUTFSymbols(const Path& folder);
    // Whether it is another one than before. The model from before stays until the new one is converted.
    virtual bool UpdateServerId(const std::string& serverId);
    // The converted model takes the place of the one before. `sourceUrl`: of the archive that it was made from.
    virtual Routine TakeModel(std::string bundleUrl, std::string sourceUrl) = 0;

    // ---- Pictures ----
    // One that was taken here, for the time until the service's is there.
    virtual Routine SaveTempThumbnail(Ref<AssetVariation> variation, std::string jpgBytes) = 0;
    // The service's, by variation. `onThumbnailSaved` is told the id of each one that is new.
    virtual Routine SaveThumbnailsAndShadow(OrderedMap<std::string> variationThumbnailUrls, std::string shadowUrl,
                                            std::function<void(const std::string&)> onThumbnailSaved) = 0;
    virtual std::string GetTempThumbnailPath(const std::string& variationId) const;
    bool HasTempThumbnail(const AssetVariation& variation) const;
    bool AllThumbnailsRendered() const;
    virtual bool ShadowRendered() const = 0;

protected:
    // While packing: `file` is the model among the files in `folder`.
    virtual void PrepareUpload(const Path& /*folder*/, const Path& /*file*/) {}

    Asset& asset_;
};

}  // namespace app
