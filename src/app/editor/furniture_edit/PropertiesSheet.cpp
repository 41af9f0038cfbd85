/*
 * Builds the rows of an information sheet and keeps them in step with the plan. A length row opens
 * the keypad, whose apply action calls UpdateAllData() to fill in the values again; a finish row
 * clicks its command and is refreshed through UpdateFinish(). The sheet owns the commands behind
 * both kinds of row and disposes them, after the keypad, when it is destroyed.
 */
#include "app/editor/furniture_edit/PropertiesSheet.h"

#include "app/editor/dimensions/NumericKeypadPopup.h"
#include "app/editor/finishes/MaterialListItem.h"
#include "app/editor/finishes/MaterialsPopupBase.h"
#include "engine/base/Frame.h"

namespace app {

PropertiesSheet::PropertiesSheet() = default;
PropertiesSheet::~PropertiesSheet() = default;

SceneObject& PropertiesSheet::AddDimension(SceneObject& block, const Caption& name, Ref<ChangeDimensionBase> dim) {
    SceneObject& row = InitToolbar(block, name, [this, name, dim] {
        // Weak, as the keypad's action may run when the sheet is already gone.
        const auto update = [self = WeakRef<PropertiesSheet>(this)] {
            if (self && self->Instance()) self->UpdateAllData();
        };
        OpenNumericKeypadPopup({dim}, name, update, true);
    });
    dimensions_.push_back({&row, std::move(dim)});
    return row;
}

Ref<NumericKeypadPopup> PropertiesSheet::OpenNumericKeypadPopup(std::vector<Ref<ChangeDimensionBase>> dims,
                                                                const Caption& title, Action onApplyAction,
                                                                bool ignoreZeroValue) {
    // The former keypad goes even when no new one is opened below.
    if (keypad_) keypad_->Dispose();
    if (dims.empty() || (ignoreZeroValue && dims[0]->Value() == 0)) return nullptr;
    const auto keypad = Make<NumericKeypadPopup>(SizeSheetOptions{.title = title, .tabs = {{"", std::move(dims)}}},
                                                 KeypadOptions{.onAfterApply = std::move(onApplyAction)});
    keypad_ = keypad;
    return keypad;
}

SceneObject& PropertiesSheet::AddFinish(SceneObject& block, const Caption& name, Ref<Command> choose) {
    // Subscribed with the first finish row, so that several rows don't do it several times.
    if (finishes_.empty())
        Frame::On(Frame::Phase::Late).Subscribe(*this, [this] {
            StepAside(PopupsManager::IsShown<MaterialsPopupBase>());
        });
    SceneObject& row = InitToolbar(
        block, name, [choose] { choose->Click(); }, true);
    finishes_.push_back({.row = &row, .choose = std::move(choose)});
    return row;
}

void PropertiesSheet::UpdateFinish(SceneObject& row, const Ref<MaterialData>& material, bool isEqualColor) {
    UpdateIcon(row, material, isEqualColor);
    MaterialListItem::SetImageMaterial(*row.Find("Image")->Get<Image>(), material);

    // Walls in differing colours have no single product to lead to: the address is then empty and
    // the button goes.
    const std::string address = material && isEqualColor ? TextOf(material->url) : "";
    for (Finish& finish : finishes_) {
        // The address is exchanged just for the matching row, and an unchanged one keeps its
        // button instead of making it anew.
        if (finish.row.Get() != &row || std::exchange(finish.address, address) == address) continue;
        if (finish.productButton) finish.productButton->Destroy();
        finish.productButton = address.empty() ? nullptr : AddMaterialOpenProductButton(material, row);
    }
}

void PropertiesSheet::UpdateAllData() {
    for (const auto& [row, command] : dimensions_) UpdateValue(*row, command->Value());
}

void PropertiesSheet::DestroyPopup() {
    // Keeps the sheet alive until the base has finished, whatever the disposals below let go of.
    const Ref<PropertiesSheet> self = this;
    if (keypad_) keypad_->Dispose();
    for (const Dimension& dimension : std::exchange(dimensions_, {})) dimension.command->Dispose();
    for (const Finish& finish : std::exchange(finishes_, {})) finish.choose->Dispose();
    BaseInfoPopup::DestroyPopup();
}

}  // namespace app
