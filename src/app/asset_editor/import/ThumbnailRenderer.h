#pragma once

#include "app/asset_editor/model/AbstractAssetStorage.h"
#include "app/server/assets/ConversionTask.h"

namespace app {

// The second half of an import: the service is asked for the thumbnails and the shadow (ThumbnailsAwaited), and they
// are taken over (Ready, or ThumbnailsError). Until then the catalog shows quick pictures that are taken here.
class ThumbnailRenderer {
public:
    static inline auto& StatusChanged = *new Event<const Ref<Asset>&>();
    static inline auto& ThumbnailRendered = *new Event<const Ref<Asset>&, const std::string& /* variation */>();

    // The variations that need a picture; none while the asset has no model.
    static std::vector<Ref<AssetVariation>> Due(const Asset& asset);
    // Ends when the service has the order for those. Throws an AssetFailure; the status is then as it was.
    static Routine MakeThumbnails(Ref<Asset> asset);
    // The same for the definition without an order.
    static Routine SendDefinition(Ref<Asset> asset);
    static void RequestShadowRender(const Ref<Asset>& asset, AbstractAssetStorage::Done onSuccess,
                                    AbstractAssetStorage::Failed onError);
    // For a task that is complete or has failed.
    static Routine ProcessRenderingComplete(Ref<Asset> asset, ConversionTask task);
};

}  // namespace app
