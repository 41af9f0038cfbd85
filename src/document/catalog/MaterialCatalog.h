#pragma once

#include <string>
#include <utility>
#include <vector>

#include "document/model/MaterialData.h"

namespace document {

// The catalog's finishes: wood, tiles, fabrics, colours. Each call makes new records.
class MaterialCatalog {
public:
    // All below a path or id, without the hidden ones.
    static std::vector<Ref<MaterialData>> GetMaterials(const std::string& query);
    // The one of that id or caption in a list; else the list's first, which is logged. None for an unknown list.
    static Ref<MaterialData> FindMaterial(const std::pair<std::string, std::string>& pathAndName);
    // One finish by id or path. A list of one stands for that one.
    static Ref<MaterialData> CreateMaterialById(const std::string& textureId);
    // Who paints a wall or a ceiling as the sky means that there is none.
    static bool IsSky(const Ref<MaterialData>& finish);
};

}  // namespace document
