#pragma once

#include <map>

#include "app/asset_editor/model/AbstractAssetStorage.h"

namespace app {

// An item of the catalog itself, as files in the authoring folder (AssetSettings). For the id "Models/Imports/12/12":
//
//     Models/Imports/12/12.xml, 12_meta.json, Model/12.glb, Model/12_shadow.jpg, Thumbnail/<variation>.jpg.bytes
//     <folder of sources>/12/    what was uploaded
//
// Several items may share a folder, a model and pictures: nothing that another one names is moved, deleted or painted
// over. An item of the package is changed by a definition here that covers its own.
class BuiltinAssetStorage final : public AbstractAssetStorage {
public:
    using AbstractAssetStorage::AbstractAssetStorage;
    static constexpr char DraftAssetTag[] = "Debug";

    static bool Supported();
    // At start-up: the catalog learns of what was authored since its indexes were written.
    static void ListAuthored();
    // The folder of sources.
    static Path Resources3dsMaxPath();
    // Whether it exists.
    static bool CheckValid(const Failed& onError);
    // A draft with the next free number.
    static Ref<Asset> CreateAsset();
    // The drafts, then the published ones. `unprocessedOnly`: those that aren't Ready.
    static std::vector<Ref<Asset>> GetAssets(bool unprocessedOnly);
    // The file of a variation's thumbnail; it need not exist.
    static Path ThumbnailFile(const AssetVariation& variation);

    std::string XmlPath() const override;
    Path ShadowPath() const;
    // Its model among the sources, of whatever format; the .max file where there is none.
    Path ResourcesMaxFilePath() const;

    bool IsSaved() const override;
    Routine Saving() override;
    void SaveXml() override;
    void Delete(Done onDeleted) override;
    Routine TakeModel(std::string bundleUrl, std::string sourceUrl) override;
    Routine SaveTempThumbnail(Ref<AssetVariation> variation, std::string jpgBytes) override;
    Routine SaveThumbnailsAndShadow(OrderedMap<std::string> variationThumbnailUrls, std::string shadowUrl,
                                    std::function<void(const std::string&)> onThumbnailSaved) override;
    std::string GetTempThumbnailPath(const std::string& variationId) const override;
    bool ShadowRendered() const override { return FileExists(ShadowPath()); }
    void DeleteShadow() { DeleteFiles({ShadowPath()}); }

    // ---- Tidying up ----
    // Below "Model", what no definition of the folder names, with its size in bytes.
    std::map<Path, int64_t> GetUnusedFiles() const;
    // The model files below "Model", with their bytes.
    std::map<Path, std::string> GetFbxFiles() const;
    // Each with its ".meta" companion.
    static void DeleteFiles(const std::vector<Path>& files);

    // Moves it among the items like `furnitureInfo`, which may be none, and of its brand. Where its files can't be
    // moved, which is logged, all stays.
    void CorrectAssetId(const FurnitureInfo* furnitureInfo);
    std::string GetFixedAssetId(const FurnitureInfo* furnitureInfo) const;

private:
    void PrepareUpload(const Path& folder, const Path& file) override;
    std::string Name() const;
    Path Folder() const;
    // The text of the folder's other definitions, in lower case.
    std::string Neighbours() const;
    // Of a variation's thumbnail: its id, unless a neighbour's picture has that name.
    std::string PictureName(const std::string& variationId) const;
    // The files that it needs, and whether a neighbour needs them too.
    std::map<Path, bool> OwnFiles() const;
    bool MoveAsset(const std::string& newAssetId);
    void TakeCustomImages();
    void SaveThumbnail(AssetVariation& variation, const std::string& jpgBytes, bool isTempThumbnail);
};

}  // namespace app
