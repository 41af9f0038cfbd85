/*
 * Lists that read and change the finish of modular furniture in the open project. They reach the
 * project through StyleChoice, which looks up the style controller for each call and does its
 * reading and writing through Request and RequestValue, so that applyToAll is respected. One list
 * shows finishes directly; the other shows cabinet fronts as furniture and remembers which finish
 * belongs to which variation, so that a tapped tile can be turned back into a finish.
 */
#include "app/editor/catalog_ui/StyleLists.h"

#include <algorithm>

#include "app/editor/catalog_ui/FurnitureColors.h"
#include "app/editor/finishes/MaterialTiles.h"
#include "app/editor/finishes/ReplaceColor.h"
#include "app/editor/styles/ModularFurnitureController.h"
#include "app/state/EditStep.h"
#include "app/ui/commands/TagsFilter.h"
#include "app/ui/toolbars/ToolbarButton.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureSortingHelper.h"
#include "document/core/ReadingOrder.h"

namespace app {

// ---- StyleChoice ----

BaseModularStyleController* StyleChoice::Style() const {
    ModularFurnitureController* styles = ModularFurnitureController::OfSession();
    if (!styles) return nullptr;
    // The order must follow StyleChoice::Kind, since the kind is the index: Countertop is 3 and
    // gives the fourth entry. A new kind needs its entry at the same place.
    BaseModularStyleController* byKind[] = {&styles->baseCabinets, &styles->wallCabinets, &styles->frames,
                                            &styles->countertop, &styles->vallentuna};
    return byKind[kind];
}

Ref<MaterialData> StyleChoice::Get() const {
    auto* style = Style();
    return style ? style->RequestValue([&] { return style->GetMaterialData(); }, applyToAll) : nullptr;
}

void StyleChoice::Set(const Ref<MaterialData>& finish, bool forceUseBuiltInVariation) const {
    auto* style = Style();
    if (!style) return;
    // Lives until the end of the method and so also spans the change to the additional style.
    const EditStep step;
    style->Request([&] { style->SetMaterialData(finish); }, applyToAll, forceUseBuiltInVariation);
    // The second choice is made without an additional one, so this goes only one level deep.
    if (additional) StyleChoice{*additional, applyToAll}.Set(finish, forceUseBuiltInVariation);
}

bool StyleChoice::HasCustomColor() const {
    auto* style = Style();
    return style && style->RequestValue([&] { return style->HasCustomColor(); }, applyToAll);
}

// ---- ModularFurnitureVariationList ----

void ModularFurnitureVariationList::Shown() {
    MaterialList::Shown();
    auto* style = style_.Style();
    // The tiles are made once; a list that already has some keeps them, and without a project
    // there is nothing to ask.
    if (!Items().empty() || !style) return;
    Materials finishes = style->RequestValue([&] { return style->GetVariationMaterials(); }, style_.applyToAll);
    // A style without finishes takes its whole list out of view.
    if (finishes.empty()) return SetVisible(false), SetEnabled(false);
    Sort(finishes);

    ItemList tiles;
    for (const auto& finish : finishes) {
        tiles.push_back(Make<MaterialListItem>(finish));
        if (Contains(tiles.back()->caption.Name(), " "))  // a series, then its colour
            tiles.back()->caption = BaseModularStyleController::TranslateMaterialCaption(TextOf(finish->caption));
    }
    // Has to stay the last tile, because DomainToItem takes the last one for a custom colour.
    if (const auto more = showMoreColors_ ? CustomTexturesGalleryItem::GetMoreColorsGalleryItem(false) : nullptr)
        tiles.push_back(more);
    if (isLargeThumbnail_)
        for (const auto& tile : tiles) tile->SetSize(LargeCatalogSize);
    SetItems(std::move(tiles));
}

// Fronts of several shapes come in one colour: only the caption tells them apart.
Ref<MaterialListItem> ModularFurnitureVariationList::DomainToItem(const Ref<MaterialData>& value) {
    if (!value || Items().empty()) return nullptr;
    // If the last tile is not the one for more colours, the cast gives null and no tile is
    // matched.
    if (style_.HasCustomColor()) return Items().back().As<CustomTexturesGalleryItem>();
    for (const auto& item : Items())
        if (const auto tile = item.As<MaterialListItem>(); tile->GetMaterialData()->caption == value->caption)
            return tile;
    // No caption fits, so the base class tries its own comparison.
    return MaterialList::DomainToItem(value);
}

void ModularFurnitureVariationList::SetValue(Ref<MaterialData> value) {
    if (!value) return;
    style_.Set(value, false);
    Chosen.Raise(*this);
}

void ModularFurnitureVariationList::SetSelectedItem(Ref<GalleryItem> item) {
    // The tile for more colours stands for no finish of its own, so it is only marked as selected,
    // and then the colours open.
    if (!item.As<CustomTexturesGalleryItem>()) return MaterialList::SetSelectedItem(std::move(item));
    BaseSetSelectedItem(std::move(item));
    FurnitureColors::ShowElements();
}

// ---- CountertopVariationList ----

MaterialFilters::Kinds CountertopVariationList::GetFilterItems() const {
    using enum MaterialFilters::Kind;
    // The first four kinds bear the same names as the tags given to the textures below; keep the
    // two in step.
    return {Marble, Granite, Wood, Tile, Color};
}

ListCommand::ItemList CountertopVariationList::CreateTextureItems() {
    ItemList items{CreateCustomImageItem()};
    AddItemsWithTag(items, "Marble", {"Textures/floor/stone/marble"});
    AddItemsWithTag(items, "Granite", {"Textures/floor/stone/granite"});
    AddItemsWithTag(items, "Wood", {"Textures/furniture/wood"});
    AddItemsWithTag(items, "Tile", {"Textures/floor/tile"});
    AddPalette(items);
    return items;
}

// ---- ReplaceCabinetStyle ----

void ReplaceCabinetStyle::Init() {
    FurnitureList::Init();
    DrawSettings settings;
    settings.hasColorCaption = true, settings.hasSizeCaption = false, settings.outlineSelected = true;
    SetDrawSettings(settings);
    SetCellMargin(10);

    // Making the tiles fills furnitureMaterials_, which Value() searches. The selection further
    // down therefore has to wait until the tiles are there.
    ItemList tiles = GetItems(GetFurnitureVariations());
    if (const auto more = CustomTexturesGalleryItem::GetMoreColorsGalleryItem(false)) tiles.push_back(more);
    SetItems(std::move(tiles));
    BaseSetSelectedItem(DomainToItem(Value()));

    filter = Make<Tags>();
    // The second strings must equal the tags that CreateGalleryItem puts on the tiles, or the
    // filter would match none.
    filter->SetItems({Make<MaterialTextItem>("#StyleContemporary", "Contemporary"),
                      Make<MaterialTextItem>("#StyleTraditional", "Traditional")});
    filter->SetFitColumns(2);
    filter->preferredGalleryHeight = filter->Items()[0]->Size().y;
}

FurnitureList::Variations ReplaceCabinetStyle::GetFurnitureVariations() const {
    Variations variations;
    const auto* style = style_.Style();
    if (!style) return variations;
    const VariationFilters plain{{{style->traits.furnitureSearchTag}, "#white-frame"},
                                 {{"KitchenCabinetLayout"}, "#single-door"}};
    const auto special = BaseModularStyleController::RequiredTags();
    // An item that shares even one tag with the special ones is left out: with tags a and b, and b
    // special, the search stops at b and the item is skipped.
    for (const auto& item : FurnitureCatalog::GetFurniture(style->traits.thumbnailSearchTags, false))
        if (std::ranges::find_first_of(item->Tags(), special) == item->Tags().end())
            std::ranges::copy(item->GetVariations(&plain), std::back_inserter(variations));
    FurnitureSortingHelper::Sort(SortType::Caption, variations);
    return variations;
}

Ref<FurnitureListItem> ReplaceCabinetStyle::CreateGalleryItem(const Ref<FurnitureVariationInfo>& variation) {
    const auto tile = FurnitureList::CreateGalleryItem(variation);
    auto* style = style_.Style();
    // The finish can only be asked of a piece of furniture, so one is made for the question. The
    // style is not tested for null: without a project GetFurnitureVariations gives Init no
    // variations to make tiles from.
    const auto finish = style->RequestValue([&] { return style->GetFurnitureMaterial(*variation->CreateFurniture()); },
                                            style_.applyToAll);
    // Such a tile gets no style tag here and no entry in furnitureMaterials_, so choosing it
    // changes nothing.
    if (!finish) return tile;
    furnitureMaterials_.emplace_back(variation, finish);

    // The series in bold, then the colour.
    const std::string name =
        ToReadingOrder(BaseModularStyleController::TranslateMaterialCaption(TextOf(finish->caption)));
    // "abc light grey" gives a bold "abc" and the caption "light grey". Without a blank the whole
    // name is bold and the caption is empty.
    const size_t blank = name.find(' ');
    tile->captionBold = I18n::Drawn(name.substr(0, blank));
    tile->caption = blank == std::string::npos ? "" : I18n::Drawn(name.substr(blank + 1));
    const RoomStyles look = ModularFurnitureController::GetFacadeStyle(TextOf(finish->caption));
    // Whatever is not traditional counts as contemporary, so a tile with a finish falls under one
    // of the two filters.
    tile->tags.push_back(look == RoomStyles::Traditional ? "Traditional" : "Contemporary");
    return tile;
}

Ref<FurnitureVariationInfo> ReplaceCabinetStyle::Value() {
    auto* style = style_.Style();
    if (!style) return nullptr;
    const std::string caption = style->RequestValue([&] { return style->VariationCaption(); }, style_.applyToAll);
    // Compared by caption, and the first match wins. Null means that the current finish is on none
    // of these fronts.
    for (const auto& [variation, finish] : furnitureMaterials_)
        if (finish->caption == caption) return variation;
    return nullptr;
}

void ReplaceCabinetStyle::SetValue(Ref<FurnitureVariationInfo> value) {
    // A variation without a recorded finish is ignored. The flag asks for the built-in variation,
    // which ModularFurnitureVariationList does not do.
    for (const auto& [variation, finish] : furnitureMaterials_)
        if (variation == value) return style_.Set(finish, true);
}

void ReplaceCabinetStyle::SetSelectedItem(Ref<GalleryItem> item) {
    if (!item.As<CustomTexturesGalleryItem>()) return FurnitureList::SetSelectedItem(std::move(item));
    // style_ is still read after the selection, so the list must not be destroyed before this
    // method ends.
    const Ref<ReplaceCabinetStyle> self = this;  // its panel closes
    BaseSetSelectedItem(std::move(item));
    if (const auto* style = style_.Style())
        ShowFinishes(nullptr, {.furnitureSearchTag = style->traits.furnitureSearchTag});
}

}  // namespace app
