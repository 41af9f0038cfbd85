/*
 * Fills rows of text chips that show and change the size or the facing of a furniture item.
 * Pressing a chip runs its action instead of storing a selection. When that changes the item, its
 * PropertyChanged signal makes the list build all chips anew, so the highlighted chip follows from
 * the item's state.
 */
#include "app/editor/catalog_ui/FurniturePropertyLists.h"

#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/furniture_edit/ItemCommands.h"
#include "app/state/EditStep.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/furnishing/LevelFurniture.h"
#include "engine/canvas/Colors.h"

namespace app {

// ---- FurniturePropertyListItem ----

FurniturePropertyListItem::FurniturePropertyListItem(std::string text, bool isChosen,
                                                     std::function<void()> onClickAction)
    : isChosen(isChosen), onClickAction(std::move(onClickAction)) {
    // `id` has to copy the text before `caption` moves it away.
    id = text, caption = std::move(text);
}

// Seven units for each character plus 32, but at least 130: 10 characters give 130, 20 give 172.
Vec2 FurniturePropertyListItem::Size() const { return {std::max(130, CharacterCount(caption.Text()) * 7 + 32), 33}; }

void FurniturePropertyListItem::Load(Rectangle* itemTemplate) {
    GalleryItem::Load(itemTemplate);
    if (!itemTemplate) return;
    SceneObject& cell = itemTemplate->Owner();
    Label* text = cell.GetBelow<Label>();
    // A template without a label or button is hidden rather than half filled. One that passes must
    // also have an Image next to its Button, as the chosen chip colours it.
    if (!text || !cell.Get<Button>()) return cell.SetActive(false);
    text->SetText(caption.Text());
    if (!isChosen) return;
    text->SetColor(Colors::kWhite);
    cell.Get<Image>()->SetColor(Colors::kAccent);
}

// ---- FurniturePropertyList ----

void FurniturePropertyList::Init() {
    ListCommand::Init();
    SetRowsPattern({{1}});
    if (!variation_) return;
    SetItems(CreateItems());
    // With only a variation and no placed item there is nothing to follow, so the chips are built
    // once.
    if (furniture_)
        furniture_->PropertyChanged.Subscribe(*this, [this](DomainObject&, const PropertyChange&) {
            if (!IsDisposed()) SetItems(CreateItems());
        });
}

void FurniturePropertyList::SetSelectedItem(Ref<GalleryItem> item) {
    // `item` keeps the chip alive while its action runs, even if that action makes the list
    // replace its chips.
    if (const auto chip = item.As<FurniturePropertyListItem>(); chip && chip->onClickAction) chip->onClickAction();
}

// ---- FurnitureSizeList ----

// As wide as curtains are seen, which widen with their window.
static std::string OwnSize(const Furniture& item) {
    const auto* shown = AbstractController::For<DraggableFurnitureController>(&item);
    if (!shown || !shown->Whole()) return FurnitureDimensions::GetTextDimensionsFurniture(item);
    return FurnitureDimensions::GetTextDimensionsFurniture(
        FurnitureDimensions::GetFurnitureDimensions(*item.Info(), false), shown->GetUserDimensions(), true, false);
}

ListCommand::ItemList FurnitureSizeList::CreateItems() {
    const auto* placed = AbstractController::For<DraggableFurnitureController>(furniture_.Get());
    // Sizes are compared without their sign, because a mirrored item has a negative x scale.
    const Vec3 usual = placed ? placed->StandardScale() : variation_->StandardScale(),
               usualSize = glm::abs(FurnitureDimensions::SizeOf(*variation_->item) * usual);
    const Vec3 change = furniture_ ? glm::abs(FurnitureDimensions::SizeOf(*furniture_) - usualSize) : Vec3(0);
    // The tolerance absorbs rounding: a width of 2.00005 against a usual 2 is still standard, 2.1
    // is custom. Without a placed item the change is zero, so the standard chip is the chosen one.
    const bool isCustom = std::max({change.x, change.y, change.z}) > .0001f;
    ItemList chips;
    // Stairs are as high as the storey.
    const std::string standard = usual == Vec3(1) ? FurnitureDimensions::GetTextDimensionsFurniture(*variation_)
                                                  : FurnitureDimensions::GetTextDimensionsFurniture(
                                                        FurnitureDimensions::GetFurnitureDimensions(*variation_, false),
                                                        usualSize, variation_->item->IsWallFurniture(), false);
    if (!standard.empty() && variation_->id != FurnitureVariationInfo::CustomId)
        chips.push_back(Make<FurniturePropertyListItem>(standard, !isCustom, [furniture = furniture_, usual] {
            if (const auto opening = furniture.As<Opening>()) {
                using Sizes = IChangeLengthController;
                // Length, height and depth belong together: if one of them can't be set, those
                // already set are rolled back as well.
                EditStep step;
                for (const auto which : {Sizes::Length, Sizes::Height, Sizes::Depth})
                    if (!OpeningFurnitureController::SetUsualLength(opening, which)) return step.RollBack();
                return;
            }
            auto* shown = AbstractController::For<DraggableFurnitureController>(furniture.Get());
            // Keeps the side of a flipped item: with a usual scale of (1, 1.2, 1) and a current x
            // of -1 the result is (-1, 1.2, 1).
            if (shown)
                shown->ChooseSize([&] { furniture->SetScale(usual * Vec3(furniture->Scale().x < 0 ? -1 : 1, 1, 1)); });
        }));
    if (!furniture_) return chips;
    const std::string own =
        isCustom ? I18n::Concat({"Custom", ":", " ", OwnSize(*furniture_)}) : I18n::Translate("Custom");
    // This chip sets no size itself; it passes the variation on to the catalog controller.
    chips.push_back(Make<FurniturePropertyListItem>(own, isCustom, [variation = variation_] {
        FurnitureCatalogController::ExpandResizeFurniture(variation, false, false);
    }));
    return chips;
}

// ---- FurnitureDirectionList ----

Caption FurnitureDirectionList::Caption() const {
    const FurnitureInfo* item = furniture_ ? CatalogItemOf(*furniture_) : nullptr;
    return item ? I18n::Translate(item->IsOpening() ? "Direction" : "Facing") : "";
}

std::string FurnitureDirectionList::SideCaption() const {
    return furniture_ ? I18n::Translate(furniture_->Scale().x < 0 ? "#LeftHand" : "#RightHand") : "";
}

// The item must allow flipping, in addition to what the base class asks for.
bool FurnitureDirectionList::Visible() const {
    const FurnitureInfo* item = furniture_ ? CatalogItemOf(*furniture_) : nullptr;
    return ListCommand::Visible() && item && item->AllowFlip();
}

void FurnitureDirectionList::Click() {
    if (furniture_) Flip::StaticClick(*furniture_);
}

ListCommand::ItemList FurnitureDirectionList::CreateItems() {
    if (!furniture_) return {};
    // `sign` is the sign of the x scale that the chip stands for. At a scale of -1 the left chip
    // gives -1 * -1 = 1 and is chosen, while the right one gives -1 and isn't.
    const auto chip = [&](const char* key, float sign) -> Ref<GalleryItem> {
        return Make<FurniturePropertyListItem>(
            I18n::Translate(key), furniture_->Scale().x * sign > 0,
            [furniture = furniture_, sign] { Flip::ChangeDirection(furniture.Get(), sign < 0); });
    };
    return {chip("#LeftHand", -1), chip("#RightHand", 1)};
}

}  // namespace app
