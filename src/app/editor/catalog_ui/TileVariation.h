#pragma once

#include "document/catalog/FurnitureVariationInfo.h"

namespace app {

using namespace document;

// The variation of a tile. A long list would hold as much of the catalog as was scrolled through, so a tile that is far
// from the view lets go of it and keeps only its ids. Whoever looks at it then has it read again.
class TileVariation {
public:
    explicit TileVariation(Ref<FurnitureVariationInfo> variation) : held_(std::move(variation)) {}

    operator Ref<FurnitureVariationInfo>() const { return Get(); }
    FurnitureVariationInfo* operator->() const { return Get(); }
    FurnitureVariationInfo& operator*() const { return *Get(); }
    FurnitureVariationInfo* Get() const;

    // Where the catalog can give it again.
    void Release();
    // These two read nothing.
    bool IsHeld() const { return bool(held_); }
    bool Is(const FurnitureVariationInfo& other) const;

private:
    mutable Ref<FurnitureVariationInfo> held_;
    std::string itemId_, id_;
};

}  // namespace app
