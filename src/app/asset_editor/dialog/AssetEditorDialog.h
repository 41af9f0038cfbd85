#pragma once

#include "app/asset_editor/dialog/AssetEditorDialogView.h"
#include "app/asset_editor/dialog/AssetEditorDialogViewModel.h"
#include "app/ui/popups/BottomSheetPopup.h"

namespace app {

class ICanRefreshValue;

// The sheet in which an asset is made and edited. It follows the asset's import: a place to upload a model, a wait,
// then the model with its colours and sizes, or what went wrong. All values live in its view model.
class AssetEditorDialog final : public BottomSheetPopup {
public:
    using Callback = std::function<void()>;
    static constexpr float NonPhoneMAXWidth = 400;  // of one column

    // In place of all other popups. `title` is a key. Of the callbacks, which may be none, at most one runs: after the
    // close button, or when the asset is saved.
    static Ref<AssetEditorDialog> Show(const std::string& title, const Ref<Asset>& asset,
                                       const std::string& selectedVariationId, Callback closeCallback,
                                       Callback onDoneCallback);
    static bool Is2ColumnedDesign();

    AssetEditorDialogViewModel& ViewModel() const { return *viewModel_; }
    void Cancel();
    // What was changed is kept back until "Done", so it asks.
    void Leave() override;
    // When that fails the person is told, and it stays open.
    void SaveAndClose();
    // Without a callback.
    void Dispose() override;
    void DestroyPopup() override;

private:
    template <class T, class... Args>
    friend Ref<T> engine::Make(Args&&... args);
    AssetEditorDialog(Ref<AssetEditorDialogViewModel> viewModel, Callback onCancel, Callback onSave);

    Toolbar& InitializeToolbar() override;
    void UpdateSize() override;
    void InitializeAndShow(const std::string& title);
    void InitNameRows();
    void InitVariationList();
    void InitProductRows();
    void InitModelButtons();
    void ShowSizeOptions();
    // A member as a callback that may outlive the sheet.
    Callback Later(void (AssetEditorDialog::*member)());
    void StopListening();
    // The definition, also with a text that is still being typed.
    std::string Typed() const;
    // Does what the application itself changes, which is no reason to ask.
    void Follow(const std::function<void()>& change);

    void OnStatusChanged();
    void OnModelReady();
    void OnViewModelChanged();
    void RefreshControls();
    void OnSizeChanged();
    void OnError(std::string message);
    void RefreshParents();
    bool HasModel() const { return viewModel_->GetAsset().GetStatus() > AssetStatus::BundleError; }
    bool IsPicture() const;
    AssetEditorDialogView View() const { return AssetEditorDialogView(*Instance()); }

    Ref<AssetEditorDialogViewModel> viewModel_;
    Callback onCancel_, onSave_;
    std::string unchanged_;
    std::vector<WeakRef<ICanRefreshValue>> controls_;
    std::vector<WeakRef<SceneObject>> parentChangers_;  // rows that stand below the model once it is there
    Subscription changes_, statuses_;
};

}  // namespace app
