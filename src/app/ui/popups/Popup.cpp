/*
 * Builds a popup from its template, lists it with PopupsManager and takes both down again. A popup
 * whose template gives no instance is not listed.
 */
#include "app/ui/popups/Popup.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"

namespace app {

void Popup::Init() {
    if (destroysOthers_) PopupsManager::DisposeAll();
    instance_ = Templates::Instantiate(templateName_, parent_ ? parent_.Get() : &Canvas::PopupLayer().Owner());
    if (instance_) PopupsManager::AddPopup(this);
}

void Popup::InitBackgroundPanel(bool showBlackout, std::function<void()> onClickAction) {
    if (!background_) background_ = Background::Show(0.35f, showBlackout ? Background::kDim : Background::kClear);
    if (instance_) background_->PutUnder(*instance_);
    if (onClickAction) background_->OnTap(std::move(onClickAction));
}

void Popup::DestroyPopup() {
    // RemovePopup may drop the last reference from the list, and the members are still needed
    // after it.
    const Ref<Popup> self = this;
    PopupsManager::RemovePopup(*this);
    if (const auto background = std::exchange(background_, nullptr)) background->Hide();
    if (instance_) instance_->Destroy();
}

void Popup::HidePopup() {
    if (instance_) instance_->SetActive(false);
}

}  // namespace app
