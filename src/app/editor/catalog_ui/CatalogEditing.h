#pragma once

#include "app/ui/commands/Command.h"
#include "document/catalog/FurnitureVariationInfo.h"

namespace app {

using namespace document;

// The ways from the catalog into the asset editor and the makers' tools. Asked only in debug mode.
struct CatalogEditing {
    using CommandFor = Hook<Ref<Command>(const Ref<FurnitureVariationInfo>&)>;

    static inline auto& AddAsset = *new Hook<void()>("CatalogEditing::AddAsset");
    static inline auto& EditAsset = *new CommandFor("CatalogEditing::EditAsset");
    static inline auto& RefreshThumbnails = *new CommandFor("CatalogEditing::RefreshThumbnails");
};

}  // namespace app
