/*
 * Decides from the debug settings and one shared authoring folder what can be edited.
 */
#include "document/catalog/AssetSettings.h"

#include "document/core/Settings.h"

namespace document {

namespace {

Path& TheFolder() {
    // Never deleted, so it can still be read while other statics are destroyed.
    static auto* folder = new Path();
    return *folder;
}

}  // namespace

bool AssetSettings::SupportsUserAssets() { return Settings::IsDebug(); }

bool AssetSettings::SupportsBuiltinAssets() {
    return Settings::IsDebug() && IsAuthoring() && Settings::DebugFurnitureMode();
}

const Path& AssetSettings::AuthoringFolder() { return TheFolder(); }
void AssetSettings::SetAuthoringFolder(const Path& folder) { TheFolder() = folder; }

}  // namespace document
