/*
 * Fills a heading's cell with its translated, capitalised title; with rows above it, the layout
 * gets 10 units of padding, the difference between the heights of 32 and 22 in `Size`.
 */
#include "app/ui/gallery/TitleGalleryItem.h"

#include "document/core/I18n.h"
#include "engine/base/Text.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Layout.h"

namespace app {

void TitleGalleryItem::Load(Rectangle* itemTemplate) {
    GalleryItem::Load(itemTemplate);
    if (!ItemTemplate()) return;
    SceneObject& cell = ItemTemplate()->Owner();
    cell.Find("Title")->Get<Label>()->SetText(UpperFirst(document::I18n::Translate(title_)));
    auto& row = *cell.Get<LayoutGroup>();
    Padding padding = row.GetPadding();
    padding.top = useTopOffset_ ? 10 : 0;
    row.SetPadding(padding);
}

}  // namespace app
