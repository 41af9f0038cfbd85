#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Event.h"
#include "engine/base/Files.h"

namespace document {

using namespace engine;

class FurnitureInfo;

// Whether catalog items can be made and edited here. Without debug mode they can't.
class AssetSettings {
public:
    static bool IsSupported() { return SupportsUserAssets() || SupportsBuiltinAssets(); }
    // Models that a person keeps in their account.
    static bool SupportsUserAssets();
    // The catalog's own items: while authoring, in the developer's view of the catalog.
    static bool SupportsBuiltinAssets();

    // Authoring changes the catalog's files in a folder of resources. Empty while nobody does.
    static const Path& AuthoringFolder();
    static void SetAuthoringFolder(const Path& folder);
    static bool IsAuthoring() { return !AuthoringFolder().empty(); }

    // When an item was last saved, in local ticks; 0 for one that isn't being edited.
    static inline auto& LastEdit = *new Hook<int64_t(const FurnitureInfo&)>("AssetSettings::LastEdit");
};

}  // namespace document
