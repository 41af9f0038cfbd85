/*
 * Chooses which colours, parts or finishes an item is offered, and the way between those sheets.
 * Show is the fork: it looks at the item's variation and kind, and opens the finishes, the parts
 * or the catalog's colours. ShowElements makes a second choice by the number of parts, and
 * BackCommand leads from the parts to Show again. ShowElements takes its item from the editor's
 * selection, not from its caller, so the selection has to be on the item that is meant.
 */
#include "app/editor/catalog_ui/FurnitureColors.h"

#include "app/editor/catalog_ui/CatalogPages.h"
#include "app/editor/catalog_ui/FurnitureVariationList.h"
#include "app/editor/catalog_ui/OpeningSlopesList.h"
#include "app/editor/catalog_ui/StyleLists.h"
#include "app/editor/finishes/ApplyMaterialToAll.h"
#include "app/editor/finishes/FurnitureMaterialLists.h"
#include "app/editor/finishes/MaterialsPopup.h"
#include "app/editor/finishes/ReplaceColor.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "app/ui/commands/ViewSelectorCommand.h"
#include "app/ui/widgets/GalleryWidget.h"
#include "document/catalog/SpecialVariations.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

using Tabs = std::vector<Ref<View>>;

// The list is wrapped in a gallery here; ShowMaterials takes that of the active tab out again for
// its sheet.
Ref<View> Tab(const Caption& caption, const Ref<ListCommand>& list) {
    const auto tab = Make<View>(caption);
    tab->widgets.push_back(Make<GalleryWidget>(list, GalleryWidget::Settings{.showFilters = false}));
    return tab;
}

Ref<ListCommand> StyleList(StyleChoice::Kind kind, bool showMoreColors = true) {
    return Make<ModularFurnitureVariationList>(StyleChoice{kind}, showMoreColors);
}

// The fronts come first because ShowMaterials opens tab 0. A base cabinet with a worktop gets
// three tabs, a wall cabinet without one gets two.
Tabs GetCabinetViewTabs(const FurnitureInfo& kind) {
    Tabs tabs{kind.IsWallCabinet() ? Tab("WallCabinetFront", StyleList(StyleChoice::WallCabinets))
                                   : Tab("BaseCabinetFront", StyleList(StyleChoice::BaseCabinets))};
    if (kind.IsCountertop()) tabs.push_back(Tab("Countertop", Make<CountertopVariationList>(false)));
    tabs.push_back(Tab("Cabinet Frames", StyleList(StyleChoice::Frames)));
    return tabs;
}

Tabs GetOpeningViewTabs(const Ref<FurnitureVariationInfo>& variation) {
    const FurnitureInfo& kind = *variation->item;
    // Garage doors are tested before doors, so a kind that answers to both gets the narrower
    // caption. What is neither counts as a window.
    const char* caption = kind.IsGarageDoor() ? "GarageDoor" : kind.IsDoor() ? "Door" : "Window";
    return {kind.IsNiche() ? Tab("Niche", Make<OpeningSlopesList>(false))
                           : Tab(caption, Make<FurnitureVariationList>(variation, true, true)),
            Tab("#OpeningSlopes", Make<OpeningSlopesList>(true))};
}

// Painting an item puts a copy in its place.
Ref<Furniture> NowInPlaceOf(const Ref<Furniture>& item) {
    const auto clicked = EditorHelper::Selection() ? EditorHelper::Selection()->GetClicked().As<Furniture>() : nullptr;
    return clicked ? clicked : item;
}

}  // namespace

// ---- FurnitureColors ----

void FurnitureColors::OnSelectionChanged() {
    ReplaceFurniture::OnSelectionChanged();
    // An item without a kind gets no button, nor does a living one.
    OfferIf(KindOf(furniture) && !KindOf(furniture)->IsAlive());
}

void FurnitureColors::Click() {
    if (!Visible()) ReplaceFurniture::Click();
    else if (clickedFurniture) Show(Ref(clickedFurniture), true);
}

void FurnitureColors::Show(const Ref<Furniture>& item, bool allowShowElementsForCustomized) {
    const FurnitureInfo* kind = KindOf(item);
    if (!kind) return;
    // The first match wins. A repainted item with only one part falls through to the catalog's
    // colours, as a list of one part would offer no choice.
    if (dynamic_cast<const MaterialRegionVariationInfo*>(item->Info())) ShowFinishes(item);
    else if (kind->IsPrimitive()) ShowElements();
    else if (allowShowElementsForCustomized && FurnitureMaterialHelper::IsCustom(item->Info()) &&
             CanShowMaterialNames(*item))
        ShowMaterialNames(item);
    else ShowMaterials(item);
}

Ref<ListCommand> FurnitureColors::CreateVariationListCommand(const Ref<FurnitureVariationInfo>& variation,
                                                             bool showMoreColors) {
    const FurnitureInfo& kind = *variation->item;
    if (!kind.HasModularThumbnails())
        return Make<FurnitureVariationList>(variation, true, showMoreColors || !variation->HasColorVariations());
    // A modular kind that is neither sort of cabinet is taken for a sofa.
    return StyleList(kind.IsBaseCabinet()   ? StyleChoice::BaseCabinets
                     : kind.IsWallCabinet() ? StyleChoice::WallCabinets
                                            : StyleChoice::Sofa,
                     showMoreColors);
}

void FurnitureColors::ShowMaterials(const Ref<Furniture>& item) {
    const Ref<FurnitureVariationInfo> variation = item->Info();
    const FurnitureInfo& kind = *variation->item;
    const bool hasReveals = kind.IsOpening() && !kind.IsArch() && !kind.HasSlopes();
    // A gap that is no niche has nothing but reveals, so it gets their list without tabs. A niche
    // or a window gets two tabs. An arch has hasReveals false and gets the plain list of colours.
    const bool isOnlyReveals = hasReveals && kind.IsGap() && !kind.IsNiche();
    const auto sheet = Make<MaterialsPopup>(true);

    Tabs views;
    if (kind.IsBaseCabinet() || kind.IsWallCabinet()) views = GetCabinetViewTabs(kind);
    else if (hasReveals && !isOnlyReveals) views = GetOpeningViewTabs(variation);
    Ref<ListCommand> list;
    if (views.empty()) {
        list = isOnlyReveals ? Make<OpeningSlopesList>(true) : CreateVariationListCommand(variation, true);
    } else {
        const auto tabs = Make<ViewSelectorCommand>(std::move(views), 0);
        sheet->AddTabs(tabs);
        // The sheet needs a list to begin with, and it has to be the one that belongs to the open
        // tab.
        list = GalleryWidget::GetListCommandFromView(tabs->ActiveView());
    }
    sheet->AddApplyToAll(Make<ApplyMaterialToAllCabinets>());
    if (kind.IsCurtains()) sheet->AddApplyToAll(Make<ApplyMaterialToAllCurtains>());
    sheet->Show(list);
}

bool FurnitureColors::CanShowMaterialNames(const Furniture& item) {
    return FurnitureMaterialHelper::GetMaterialCategories(item).size() > 1;
}

void FurnitureColors::ShowMaterialNames(const Ref<Furniture>& item) {
    const auto sheet = Make<MaterialsPopup>(true);
    // A simple shape has nothing before its parts.
    if (KindOf(item) && !KindOf(item)->IsPrimitive()) sheet->AddBackButton("Colors", BackCommand(item));
    sheet->Show(Make<SelectFurnitureMaterial>());
}

Ref<Command> FurnitureColors::BackCommand(const Ref<Furniture>& item) {
    // The item is looked up at the click, not when the button is made, since it may have been
    // replaced in between. The false keeps Show from opening the parts of a repainted item again,
    // which would make this button lead nowhere.
    return Make<CustomActionCommand>([item] { Show(NowInPlaceOf(item), false); }, "FurnitureColorsAfterBack");
}

void FurnitureColors::ShowElements(bool isSlope) {
    SelectionManager* selection = EditorHelper::Selection();
    if (!selection) return;
    const auto clicked = selection->GetClicked().As<Furniture>(),
               item = clicked ? clicked : selection->Get().As<Furniture>();
    if (!item) return;
    ReplaceColorOptions options{.isSlope = isSlope};
    if (!isSlope) {
        const auto parts = FurnitureMaterialHelper::GetMaterialCategories(*item);
        // Two parts or more lead to their list. A single one is set as the category at once, and
        // with none the category stays as it was. For reveals the parts aren't asked for at all.
        if (parts.size() > 1) return ShowMaterialNames(item);
        if (!parts.empty()) options.category = parts[0];
    }
    ShowFinishes(item, options);
}

}  // namespace app
