#pragma once

#include "document/catalog/FurnitureVariationInfo.h"

namespace app {

using namespace document;

// The variation of a tile. A long list would hold as much of the catalog as was scrolled through, so a tile that is far
// from the view lets go of it. Whoever looks at it then has it read again, by the tile's id.
class TileVariation {
public:
    // The id of its tile.
    static std::string IdOf(const FurnitureVariationInfo& variation) { return variation.item->id + ":" + variation.id; }

    // `tileId` is the tile's own field, not a copy of it.
    TileVariation(Ref<FurnitureVariationInfo> variation, const std::string& tileId)
        : held_(std::move(variation)), tileId_(tileId) {}
    TileVariation(const TileVariation&) = delete;

    operator Ref<FurnitureVariationInfo>() const { return Get(); }
    FurnitureVariationInfo* operator->() const { return Get(); }
    FurnitureVariationInfo& operator*() const { return *Get(); }
    FurnitureVariationInfo* Get() const;
    // A newer state of the same one.
    void Renew(Ref<FurnitureVariationInfo> variation) { held_ = std::move(variation); }

    // Where the catalog can give it again.
    void Release();
    // These two read nothing.
    bool IsHeld() const { return bool(held_); }
    bool Is(const FurnitureVariationInfo& other) const;

private:
    std::string_view ItemId() const { return std::string_view(tileId_).substr(0, itemIdLength_); }
    std::string_view VariationId() const { return std::string_view(tileId_).substr(itemIdLength_ + 1); }

    mutable Ref<FurnitureVariationInfo> held_;
    const std::string& tileId_;
    size_t itemIdLength_ = 0;
};

}  // namespace app
