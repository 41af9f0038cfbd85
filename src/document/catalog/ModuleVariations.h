#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "document/catalog/VariationFilter.h"
#include "engine/base/Object.h"

namespace document {

using namespace engine;

// Turns a layout of modules with choices in it into variations: one for each combination that goes together.
class ModuleVariations {
public:
    static constexpr size_t kMaxCount = 101;

    // Empty when a module can't be filled. A layout without choices gives the template itself.
    static std::vector<Ref<FurnitureVariationInfo>> GetAll(const Ref<FurnitureVariationInfo>& layout,
                                                           const VariationFilters* filters);
    // The price is that of all parts and of putting them together; it is on sale where all of them are.
    static void AdjustPriceAndAvailability(FurnitureVariationInfo& variation);
    // An id that tells all parts, such as "frame[oak,steel,#0]", and the picture of that layout.
    static void SetModularIdAndThumbnail(FurnitureVariationInfo& variation);
    static std::string GetThumbnailPath(const std::string& thumbnail, const std::string& uniqueId);

    // The parts that fill a place are looked up once; this forgets them.
    static void Reload();
};

}  // namespace document
