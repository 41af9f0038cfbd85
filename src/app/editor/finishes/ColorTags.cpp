/*
 * Fills a strip with eight named colour chips and, in the new style, carries the choice of a
 * family on to the palette that the strip filters. The palette's selection is changed only after
 * the strip's own, so that the chip read back is the new one.
 */
#include "app/editor/finishes/ColorTags.h"

#include <algorithm>

#include "app/editor/finishes/MaterialList.h"
#include "app/editor/finishes/MaterialTiles.h"

namespace app {

void ColorTags::Init() {
    constexpr std::pair<const char*, Color> kFamilies[] = {
        {"Whites", Color::Bytes(236, 230, 219)},  {"Neutrals", Color::Bytes(165, 153, 154)},
        {"Reds", Color::Bytes(234, 122, 145)},    {"Yellows", Color::Bytes(255, 217, 106)},
        {"Violets", Color::Bytes(131, 101, 155)}, {"Blues", Color::Bytes(122, 162, 183)},
        {"Oranges", Color::Bytes(246, 147, 98)},  {"Greens", Color::Bytes(140, 197, 137)}};
    Tags::Init();
    SetFitColumns(4);
    ItemList chips;
    for (const auto& [name, color] : kFamilies)
        if (MaterialList::OldStyle()) chips.push_back(Make<TextureListItem>(name, color));
        else chips.push_back(Make<RoundTextureListItem>(name, color));
    SetItems(std::move(chips));
}

void ColorTags::SetSelectedItem(Ref<GalleryItem> item) {
    Tags::SetSelectedItem(std::move(item));
    const auto chip = SelectedItem().As<MaterialListItem>();
    TagsFilter* palette = FilteredList();
    // An empty palette has to be ruled out here, as its first tile is the fallback below.
    if (!chip || !palette || palette->Items().empty() || MaterialList::OldStyle()) return;

    // Prefers the tile with exactly the chip's colour, such as 234, 122, 145 for "Reds". If there
    // is none, the first tile is taken.
    const auto same = std::ranges::find_if(palette->Items(), [&](const Ref<GalleryItem>& each) {
        const auto tile = each.As<SmallColorListItem>();
        return tile && tile->GetMaterialData()->color == chip->GetMaterialData()->color;
    });
    const auto chosen = (same == palette->Items().end() ? palette->Items()[0] : *same).As<SmallColorListItem>();
    // A tile that is already selected isn't selected again.
    if (chosen && palette->SelectedItem() != chosen) palette->SetSelectedItem(chosen);
}

}  // namespace app
