#pragma once

#include <string>

#include "app/server/account/AssetMetaInfo.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "engine/base/Event.h"

namespace app {

using namespace document;

// What the rest of the application asks about catalog items that are assets: the models that people imported and, while
// authoring, the built-in ones. Any other item is Ready and has no bundle, no server id and no last edit.
class FurnitureAssetHelper {
public:
    static AssetStatus GetAssetStatus(const FurnitureInfo& info);
    // A published built-in item has neither of these two: its model is the package's.
    static std::string GetAssetBundlePath(const FurnitureInfo& info);
    static std::string GetAssetServerId(const FurnitureInfo& info);
    // Local ticks.
    static int64_t GetAssetLastEdit(const FurnitureInfo& info);
    // Whether it has a model to show.
    static bool CanShowInfoDialog(const FurnitureVariationInfo& furnitureVariation);

    // Whether both would show the same model in the same way. Either may be none.
    static bool ContentEquals(const FurnitureVariationInfo* info, const FurnitureVariationInfo* prevInfo);
    // A placed item that had no model yet, and has another id since it was given one, becomes that one. No undo step:
    // all that share the variation follow, and it must never go back.
    static void FollowToModel(FurnitureVariationInfo& placed);
    static inline auto& FollowedToModel = *new Event<>();

    // Where the converted model is fetched; empty for an empty id.
    static std::string CreateBundlePath(const std::string& serverId);

    // An asset has another status or thumbnail, and this is its item now. For the lists that show it.
    static inline auto& ItemChanged = *new Event<const Ref<FurnitureInfo>&>();
};

}  // namespace app
