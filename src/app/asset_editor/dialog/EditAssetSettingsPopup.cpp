/*
 * Lays out a sheet of controls that all work on one shared view model. Init() builds the rows,
 * brings them up to date once, subscribes to the model's Changed and only then shows the sheet.
 * Each later change runs UpdateControls(), which reads the option toggles again and hides what the
 * asset's category or placement doesn't call for.
 */
#include "app/asset_editor/dialog/EditAssetSettingsPopup.h"

#include "app/asset_editor/dialog/AssetFormControls.h"
#include "app/asset_editor/geometry/PlacementTabList.h"
#include "app/ui/popups/CloseButtonToolbar.h"
#include "document/core/I18n.h"

namespace app {

EditAssetSettingsPopup::EditAssetSettingsPopup(Ref<AssetEditorDialogViewModel> viewModel)
    : viewModel_(std::move(viewModel)) {}
EditAssetSettingsPopup::~EditAssetSettingsPopup() = default;

Toolbar& EditAssetSettingsPopup::InitializeToolbar() {
    return CreateCloseButtonToolbar(*Instance(), [this] { Dispose(); }, {.isLeft = true});
}

void EditAssetSettingsPopup::Init() {
    BottomSheetPopup::Init();
    InitTitle(I18n::Translate("Settings"));
    SceneObject& content = ContentContainer();
    // The rows' callbacks hold their own Ref to the model, so they don't depend on the popup's
    // members.
    const auto model = viewModel_;
    InputFieldController::Create(
        content, "Tags", "Tags",
        {[model] { return model->TagsString(); }, [model](const std::string& text) { model->SetTagsString(text); }});
    placementLabel_ = &LabelController::Create(content, I18n::Translate("Placement")).Owner();
    placements_ = Make<PlacementTabList>(model);
    placementTabs_ = &TabSwitcherController::Create(content, placements_);

    using enum AssetEditorDialogViewModel::Option;
    for (const auto& [option, label] : {std::pair{TablePlaneFurniture, "#IsTablePlaneFurniture"},
                                        {TableTopFurniture, "#IsTableTopFurniture"},
                                        {Flippable, "#IsFlippableFurniture"},
                                        {RoundedShape, "#HasRoundedShape"}})
        toggles_.emplace_back(option, &ToggleController::Create(
                                          content, label, [model, option] { return model->Has(option); },
                                          [model, option](bool on) { model->Set(option, on); }));
    UpdateControls();
    model->Changed.Subscribe(*Instance(), [this] { UpdateControls(); });
    Show(Behind::Dimmed);
}

void EditAssetSettingsPopup::UpdateControls() {
    // The model may still report changes while the sheet is closing; its rows are left alone then.
    if (IsClosing()) return;
    for (const auto& [option, toggle] : toggles_) {
        const bool isOffered = viewModel_->IsSupported(option);
        toggle->RefreshValue();
        toggle->Owner().SetActive(isOffered);
        // Hiding the toggle isn't enough: an option switched on under an earlier category would
        // stay on the asset unseen. As Init() comes through here too, merely opening the sheet can
        // clear an option.
        if (!isOffered) viewModel_->Set(option, false);  // the category says it already
    }
    // The label and the tabs are separate rows, so they have to be switched together.
    placementLabel_->SetActive(placements_->Visible());
    placementTabs_->SetActive(placements_->Visible());
}

}  // namespace app
