#include "app/ui/gallery/FilterListItem.h"

#include "app/ui/GuiUtils.h"
#include "document/core/I18n.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Label.h"

namespace app {

FilterListItem::FilterListItem(const std::string& text, std::string icon) : icon_(std::move(icon)) {
    caption = I18n::Translate(text);
}

void FilterListItem::SetSelected(bool selected) {
    ImageGalleryItem::SetSelected(selected);
    ShowSelected();
}

void FilterListItem::Load(Rectangle* itemTemplate) {
    ImageGalleryItem::Load(itemTemplate);
    if (!itemTemplate) return;
    itemTemplate->Owner().GetBelow<Label>()->SetText(caption);
    GuiUtils::SetIcon(*itemTemplate->Owner().Find("Image")->Get<Image>(), icon_);
    ShowSelected();
}

void FilterListItem::ShowSelected() {
    if (!ItemTemplate()) return;
    SceneObject& cell = ItemTemplate()->Owner();
    cell.Find("Circle")->SetActive(IsSelected());
    cell.GetBelow<Label>()->SetColor(IsSelected() ? Colors::kAccent : Colors::kText);
}

}  // namespace app
