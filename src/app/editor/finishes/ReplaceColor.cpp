/*
 * Chooses the list of finishes that fits an object and opens it in a sheet. ShowFinishes makes an
 * item of its own if a search tag is given, SheetFor tests what kind of object it has, and
 * OpenSheet turns the result into a TexturesPopup. A Sheet without a list means that nothing fits,
 * which is logged instead of shown. The button classes decide from the selection which object to
 * hand over and whether the button is offered.
 */
#include "app/editor/finishes/ReplaceColor.h"

#include "app/editor/catalog_ui/FurnitureColors.h"
#include "app/editor/catalog_ui/ReplaceRegionMaterial.h"
#include "app/editor/finishes/ApplyMaterialToAll.h"
#include "app/editor/finishes/FurnitureMaterialLists.h"
#include "app/editor/finishes/SurfaceMaterialLists.h"
#include "app/editor/finishes/TexturesPopup.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "document/catalog/SpecialVariations.h"
#include "document/core/Device.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

// What the sheet is opened with.
struct Sheet {
    Ref<MaterialList> list;
    Ref<Command> applyToAll = {}, back = {};
    bool fromTop = false, withSettingsButton = true;
};

void OpenSheet(const Sheet& sheet, const ReplaceColorOptions& options) {
    const auto popup = Make<TexturesPopup>(options.destroyAllActivePopup, options.onClose);
    if (sheet.applyToAll) popup->AddApplyToAll(sheet.applyToAll);
    if (sheet.back) popup->AddBackButton(MaterialList::OldStyle() ? "Back" : "", sheet.back);
    popup->Show(sheet.list, sheet.withSettingsButton, sheet.fromTop, options.category);
}

Sheet SheetForItem(const Ref<Furniture>& item, const FurnitureInfo& kind, const ReplaceColorOptions& options) {
    // The list for a region depends on the tags of the kind, not on the item. Returning here also
    // skips the buttons for going back and for applying to all.
    if (dynamic_cast<const MaterialRegionVariationInfo*>(item->Info()))
        return {.list = Make<ReplaceRegionMaterial>(MaterialRegionHelper::GetCategoryByTags(kind.Tags())),
                .withSettingsButton = false};

    Sheet sheet{Make<ReplaceFurnitureMaterial>(item, options.category, options.isSlope)};
    // A primitive gets no way back, and of the primitives just curtains get the button for all.
    if (kind.IsPrimitive()) {
        if (kind.IsCurtains() && !options.hideApplyToAll) sheet.applyToAll = Make<ApplyMaterialToAllCurtains>();
    } else if (options.isShowBackCommand && options.furnitureSearchTag.empty()) {
        // The command runs long after this function has returned, so it holds a Ref of its own to
        // the item.
        const auto showParts = [item] { FurnitureColors::ShowMaterialNames(item); };
        if (options.isSlope || !FurnitureColors::CanShowMaterialNames(*item))
            sheet.back = FurnitureColors::BackCommand(item);
        else sheet.back = Make<CustomActionCommand>(showParts, "ElementColorsAfterBack");
    }
    return sheet;
}

Sheet SheetFor(const Ref<DomainObject>& object, const ReplaceColorOptions& options) {
    // One flag steers two things. If it is set, the list itself spreads each choice and there is
    // no button; if not, the list changes the one object and the button does the rest.
    const bool toAll = options.hideApplyToAll;
    if (object.As<Ceiling>()) return {Make<ReplaceCeilingMaterial>(object)};
    if (object.As<Wall>() || object.As<WallSide>())
        return {Make<ReplaceWallMaterial>(toAll, object),
                toAll ? nullptr : Make<ApplyMaterialToAllWalls>(nullptr, object)};
    if (object.As<Floor>()) return {.list = Make<ReplaceFloorMaterial>(object), .fromTop = Device::IsPortraitPhone()};
    // This test has to come before the one for Furniture, or a plinth that is also an item would
    // get the list for items.
    if (object.As<Plinth>())
        return {Make<ReplacePlinthOrCeilingMoldingMaterial>(toAll),
                toAll ? nullptr : Make<ApplyMaterialToPlinthOrCeilingMolding>()};
    const auto item = object.As<Furniture>();
    // An item without a catalog entry ends as an empty Sheet, as does an object of another kind.
    return item && CatalogItemOf(*item) ? SheetForItem(item, *CatalogItemOf(*item), options) : Sheet();
}

}  // namespace

void ShowFinishes(Ref<DomainObject> object, ReplaceColorOptions options) {
    if (!options.furnitureSearchTag.empty()) {
        const auto kind = Make<FurnitureInfo>();
        kind->SetTags({options.furnitureSearchTag});
        // From here on the new item replaces whatever was passed in, even null.
        object = Make<FurnitureVariationInfo>(kind)->CreateFurniture();
    }
    const Sheet sheet = SheetFor(object, options);
    if (sheet.list) OpenSheet(sheet, options);
    else ErrorHelper::LogError("No finishes for " + (object ? ClassName(object) : "nothing"));
}

Ref<DomainObject> ReplaceColorBase::GetDomainObject() const {
    if (options_.otherDomainObject) return options_.otherDomainObject;
    return IsOfKind(clickedObject) ? clickedObject : selectedObject;
}

void ReplaceColorBase::OnSelectionChanged() {
    const auto face = activeController.As<WallSideController>();
    // A face can be selected while its wall is hidden; then there is nothing to see a new finish
    // on.
    const bool isHidden = face && face->ParentWall() && face->ParentWall()->GetWall().IsHidden();
    const bool isOffered =
        IsOfKind(GetDomainObject()) && !clickedObject.As<Room>() && !EditorHelper::EditRoomModeStrict() && !isHidden;
    SetEnabled(isOffered), SetVisible(isOffered);
}

void ReplacePlinthOrCeilingMoldingColor::OnSelectionChanged() {
    // The base class has to go first, since Enabled() below reads what it has just set. The
    // clicked object itself must then be a plinth; a selected one is not enough.
    ReplaceColor::OnSelectionChanged();
    const bool isOffered = Enabled() && clickedObject.As<Plinth>();
    SetEnabled(isOffered), SetVisible(isOffered);
}

}  // namespace app
