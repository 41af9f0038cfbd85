/*
 * Fills a filter's cell with its caption and icon and recolours it when the selection changes.
 * Both Load and SetSelected let the base class act first and then call ShowSelected, which reads
 * the stored selection and does nothing without a cell. A filter chosen before it has a cell
 * therefore looks chosen once loaded. The feature switch is read anew at each use.
 */
#include "app/ui/gallery/FilterListItem.h"

#include "app/ui/GuiUtils.h"
#include "document/core/AppSettingsController.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Label.h"

namespace app {

namespace {

bool IsPlain() { return !AppSettingsController::AppSettingsData().newTexturesGallery; }

}  // namespace

FilterListItem::FilterListItem(Caption text, std::string icon) : icon_(std::move(icon)) { caption = std::move(text); }

std::string FilterListItem::ItemTemplateName() const {
    return IsPlain() ? "Galleries/filter-list-item" : "Toolbar/popup-round-toolbar-button";
}

void FilterListItem::SetSelected(bool selected) {
    ImageGalleryItem::SetSelected(selected);
    ShowSelected();
}

void FilterListItem::Load(Rectangle* itemTemplate) {
    ImageGalleryItem::Load(itemTemplate);
    if (!itemTemplate) return;
    itemTemplate->Owner().GetBelow<Label>()->SetText(caption.Text());
    ShowSelected();
}

void FilterListItem::ShowSelected() {
    if (!ItemTemplate()) return;
    SceneObject& cell = ItemTemplate()->Owner();
    cell.Find("Circle")->SetActive(IsSelected());
    const Color color = IsSelected() ? Colors::kAccent : IsPlain() ? Colors::kIcon : Colors::kText;
    cell.GetBelow<Label>()->SetColor(color);
    Image& image = *cell.Find("Image")->Get<Image>();
    // Only the plain symbol is tinted; a picture gets no colour and keeps its own.
    GuiUtils::SetIcon(image, icon_, IsPlain() ? std::optional(color) : std::nullopt);
    if (!image.ShownSprite() || image.ShownSprite()->IsIcon()) return;
    // A picture fills the circle.
    if (!IsPlain()) image.Area().Fill();
}

}  // namespace app
