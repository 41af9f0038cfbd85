#pragma once

#include <optional>
#include <string_view>

#include "document/catalog/FurnitureInfo.h"
#include "document/model/MaterialData.h"

namespace app {

using namespace document;

// Some items can be stretched a great deal: the simple solids, pictures, wall panels. Their textures keep their real size and
// stay where they are in the middle of each side.
struct TextureFit {
    Vec2 scale, offset;

    // For one slot of an item's model at that scale. None for items whose texture is stretched with them.
    static std::optional<TextureFit> Of(const FurnitureInfo& item, std::string_view slot, const MaterialData& finish, Vec3 scale);
};

}  // namespace app
