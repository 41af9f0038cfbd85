/*
 * Shows a shopping list and its total in a bottom sheet, and opens one for the level being edited.
 * Init fills the sheet, subscribes to changes, fits the height and then builds the gallery. An
 * edited row comes back as the list's event and rewrites the total, while a new screen resolution
 * fits the rows again. DestroyPopup takes these parts down before the popup itself.
 */
#include "app/retail/costs/FurnitureShoppingListDialog.h"

#include "app/editor/session/EditingContext.h"
#include "app/state/EditorHelper.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/gallery/TileParts.h"
#include "app/ui/gallery/UITileGallery.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/toolbars/ButtonController.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "document/retail/CurrencyController.h"

namespace app {

namespace {

constexpr float kWidth = 440, kEmptyHeight = 96;
constexpr float kAroundRows = 200;  // the bar, the total, and some of the screen above

}  // namespace

void FurnitureShoppingListDialog::Create(const AbstractRoomController& room) {
    Make<FurnitureShoppingListDialog>(Make<FurnitureShoppingList>(room));
}

FurnitureShoppingListDialog::FurnitureShoppingListDialog(Ref<FurnitureShoppingList> list)
    : BottomSheetPopup(
          {.destroyLastPopup = true, .width = kWidth, .itemTemplate = "Dialogs/furniture-shopping-list-dialog"}),
      list_(std::move(list)) {}

void FurnitureShoppingListDialog::Init() {
    BottomSheetPopup::Init();
    SceneObject& sheet = *Instance();
    sheet.SetActive(true);
    InitTitle(list_->Title());
    ShowPart(sheet, "Empty", list_->Items().empty());
    ShowText(*sheet.Find("CloseListButton"), "Text", document::I18n::Translate("Close"));
    ButtonController::Create(*sheet.Find("CloseListButton"), Make<CustomActionCommand>([this] { Dispose(); }, "Close"));
    list_->CurrentFurnitureListChanged.Subscribe(*this, [this] { UpdateTotalPrice(); });
    UpdateTotalPrice();
    Device::ScreenResolutionChanged.Subscribe(*this, [this](Vec2) { FitRows(); });
    FitRows();
    gallery_ = UIGalleryBase::Create<UITileGallery>(*sheet.Find("Gallery"), {.isVertical = true});
    controller_ = Make<GalleryController>(*gallery_, list_);
    Show(Behind::Dimmed);
}

void FurnitureShoppingListDialog::FitRows() {
    // A resolution change may arrive when the sheet is already gone.
    if (!Instance()) return;
    UpdateSize();  // rows are as high as their width asks
    const auto& rows = list_->Items();
    const float width = Rectangle::Of(Instance())->Width();
    // Every row is taken to have the first one's proportions. With rows of 390 by 80, three of
    // them at a width of 440 need 3 * 440 * 80 / 390, about 271.
    const float wanted =
        rows.empty() ? kEmptyHeight : float(rows.size()) * width * rows[0]->Size().y / rows[0]->Size().x;
    // What the screen leaves for rows: a height of 900 with offsets of 50 leaves 650, so eight
    // such rows, about 722, are cut to 650.
    const float room = GuiUtils::ScreenSize().y - float(Device::TopOffset() + Device::BottomOffset()) - kAroundRows;
    Instance()->Find("Gallery")->Get<LayoutElement>()->SetPreferredHeight(std::min(wanted, room));
    // The sheet is measured again, now with the gallery's new height.
    UpdateSize();
}

void FurnitureShoppingListDialog::UpdateTotalPrice() {
    if (!Instance()) return;
    ShowText(*Instance(), "TotalPrice", CurrencyController::GetLocalPriceString(list_->TotalPrice()));
}

void FurnitureShoppingListDialog::DestroyPopup() {
    // Keeps the dialog alive to the end, in case the teardown drops the last other reference.
    const Ref<FurnitureShoppingListDialog> self = this;
    // The member is emptied before Dispose, so a repeated call finds null and skips this. The
    // controller goes before the gallery that it was built on.
    if (const auto controller = std::exchange(controller_, nullptr)) controller->Dispose(), list_->Dispose();
    if (const auto gallery = std::exchange(gallery_, nullptr)) gallery->Dispose();
    BottomSheetPopup::DestroyPopup();
}

bool ShowFurnitureShoppingList::Enabled() const { return Command::Enabled() && EditorHelper::Session(); }

void ShowFurnitureShoppingList::Click() {
    // Open dialogs are closed even if no level is being edited, in which case nothing opens.
    Dialog::HideAll(false);
    if (const LevelController* level = EditingContext::EditingLevel()) FurnitureShoppingListDialog::Create(*level);
}

}  // namespace app
