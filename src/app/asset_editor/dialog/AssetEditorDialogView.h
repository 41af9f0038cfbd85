#pragma once

#include "app/asset_editor/viewer/AssetViewer.h"

namespace app {

// The model's half of the editor's sheet: which of its parts are seen while there is no model, while one is awaited,
// and when it is there. The parts are those of the template "asset-preview".
class AssetEditorDialogView {
public:
    explicit AssetEditorDialogView(SceneObject& sheet) : sheet_(sheet) {}

    SceneObject& Part(std::string_view name) const { return *sheet_.Find(name); }
    AssetViewer& Viewer() const { return *Part("Viewer").GetOrAdd<AssetViewer>(); }

    void ShowUpload(const std::string& hint) const;
    void ShowModelAwait() const;
    void ShowFailedUpload() const;
    void ShowModel(bool withColors) const;
    // Plain text, below the model or in its place.
    void ShowError(const std::string& error, bool withinViewer) const;
    // Without a text the model's row is hidden.
    void ShowSizes(const std::string& declared, bool isValid, const std::optional<std::string>& model) const;

private:
    void ShowOnly(std::initializer_list<std::string_view> names) const;

    SceneObject& sheet_;
};

}  // namespace app
