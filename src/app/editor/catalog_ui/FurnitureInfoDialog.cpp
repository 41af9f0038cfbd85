/*
 * Shows one variation at a time in a bottom sheet. Create either hands the variation to the sheet
 * that is already open or makes a new one, whose Init builds the view and calls Fill. Fill makes a
 * short-lived data source, lets the view draw from it, then asks the store; the answer comes back
 * through Fill with a product. A late step in the frame follows the clicked item. Closing by hand
 * runs through OnCloseHandle and Leave, which disposes the sheet and may reopen the catalog's
 * page.
 */
#include "app/editor/catalog_ui/FurnitureInfoDialog.h"

#include "app/editor/catalog_ui/CatalogEditing.h"
#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/catalog_ui/FurnitureInfoDatasource.h"
#include "app/server/assets/FurnitureAssetHelper.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "app/ui/AppHooks.h"
#include "app/ui/RectTools.h"
#include "app/ui/popups/CloseButtonToolbar.h"
#include "document/core/Settings.h"
#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/canvas/Animator.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/ScrollView.h"

namespace app {

namespace {

// The catalog's page from which the sheet was opened. The catalog keeps it.
WeakRef<View>& CachedView() {
    // Allocated once and never freed, so no destructor runs for it at program exit, whatever other
    // statics are gone by then.
    static auto* view = new WeakRef<View>();
    return *view;
}

}  // namespace

void FurnitureInfoDialog::Create(const Ref<FurnitureVariationInfo>& variation, bool isCatalog, const Ref<View>& view) {
    if (!variation) return;
    if (!FurnitureAssetHelper::CanShowInfoDialog(*variation)) return CatalogEditing::EditAsset(variation)->Click();
    // From the catalog without a page, the page stored earlier stays. Opened from elsewhere, it is
    // overwritten even by none, so that Leave then leads to no page.
    if (!isCatalog || view) CachedView() = view;
    if (const auto open = PopupsManager::GetActive<FurnitureInfoDialog>()) open->Update(variation);
    else Make<FurnitureInfoDialog>(variation);
}

void FurnitureInfoDialog::ResetView() { CachedView() = nullptr; }

FurnitureInfoDialog::FurnitureInfoDialog(Ref<FurnitureVariationInfo> variation)
    : BottomSheetPopup({.destroyLastPopup = true,
                        .width = 560,
                        .itemTemplate = "Dialogs/furniture-info-dialog/furniture-info-dialog"}),
      variation_(std::move(variation)) {}

// The order matters: the base makes the instance that is used from here on, and Fill needs view_
// to be there already.
void FurnitureInfoDialog::Init() {
    BottomSheetPopup::Init();
    SceneObject& sheet = *Instance();
    Button& handle = *sheet.Find("Handle")->Get<Button>();
    handle.Clicked.Subscribe(handle, [this] { OnCloseHandle(); });
    view_.emplace(sheet);
    sheet.SetActive(true);
    Fill();
    Frame::On(Frame::Phase::Late).Subscribe(sheet, [this] { FollowItem(); });
    Show(Behind::Open);
    dim_ = Background::Show(0.35f);
    dim_->PutUnder(sheet);
    dim_->OnTap([this] { OnCloseHandle(); });
}

Toolbar& FurnitureInfoDialog::InitializeToolbar() {
    return CreateCloseButtonToolbar(*Instance(), [this] { OnCloseHandle(); });
}

bool FurnitureInfoDialog::IsShown() const {
    return Instance() && Instance()->IsActive() && Instance()->Get<Animator>()->IsFullyShown();
}

void FurnitureInfoDialog::Update(const Ref<FurnitureVariationInfo>& variation) {
    if (!IsShown()) return;
    variation_ = variation;
    Fill();
}

void FurnitureInfoDialog::Fill(const IkeaFurniture* product) {
    // The callback holds the sheet weakly, so a command that outlives the sheet does not keep it
    // alive. It calls Dispose, not Leave: adding the item must not lead back to the catalog's
    // page.
    FurnitureInfoDatasource source(variation_, [sheet = WeakRef(this)] {
        if (sheet) sheet->Dispose();
    });
    placed_ = source.Placed();
    if (product) source.SetIkeaData(*product);
    if (Settings::IsDebug()) Log::Info(source.IsCustomizedProduct() ? variation_->item->id : variation_->UniqueId());
    ShowEditButton();
    InitTitle(source.Title());
    UpdateSize();  // the texts need its width
    view_->Initialize(source);
    UpdateSize();
    if (product) return;
    // An answer may come late. If the user has gone from A to B meanwhile, `asked` is A and
    // variation_ is B, and the answer is dropped. The call with a product returns above, so the
    // store is not asked again.
    source.GetDataFromIkea([sheet = WeakRef(this), asked = variation_](const IkeaFurniture& told) {
        if (sheet && sheet->Instance() && !sheet->IsClosing() && sheet->variation_ == asked) sheet->Fill(&told);
    });
}

void FurnitureInfoDialog::FollowItem() {
    const SelectionManager* selection = placed_ && !IsClosing() ? EditorHelper::Selection() : nullptr;
    const auto clicked = selection ? selection->GetClicked().As<Furniture>() : nullptr;
    if (!clicked || clicked == placed_ || !clicked->Info()) return;
    Rectangle& content = *Instance()->Find("View")->Get<ScrollView>()->Content();
    // Filling the view scrolls it to the top; the position is kept here and put back, so that
    // following an item does not make the sheet jump.
    const float scrolled = GetPosY(content);
    Update(clicked->Info());
    SetPosY(content, scrolled);
}

void FurnitureInfoDialog::ShowEditButton() {
    // Fill comes here each time, and the button's command is bound to one variation, so the old
    // button goes before another is added.
    if (editButton_) GetToolbar().Left().RemoveButton(std::exchange(editButton_, nullptr));
    if (!Settings::IsDebug()) return;
    editButton_ = variation_->item->HasModularThumbnails()
                      ? Make<ToolbarButton>(CatalogEditing::RefreshThumbnails(variation_), "Refresh Thumbnails")
                      : Make<ToolbarButton>(CatalogEditing::EditAsset(variation_), "Edit");
    editButton_->color = Colors::kAccent;
    GetToolbar().Left().AddButton(editButton_);
}

void FurnitureInfoDialog::OnCloseHandle() {
    if (IsShown()) Leave();  // the tap that opened it may be the first of two
}

void FurnitureInfoDialog::Leave() {
    // Locked before Dispose, so that the page cannot vanish while the sheet closes.
    const Ref<View> page = CachedView().Lock();
    Dispose();
    if (page) FurnitureCatalogController::Instance().AddFurniture(Make<CategoryInfo>(), page);
}

void FurnitureInfoDialog::Dispose() {
    // Taking dim_ out lets the fade start just once; DestroyPopup then finds none and does not cut
    // it short.
    if (const auto dim = std::exchange(dim_, nullptr)) dim->Hide(0.2f);
    BottomSheetPopup::Dispose();
}

void FurnitureInfoDialog::DestroyPopup() {
    // Holds the sheet until the end of the method, should the base class release the last other
    // reference.
    const Ref<FurnitureInfoDialog> self = this;
    if (dim_) dim_->Hide();
    if (view_) view_->Dispose();
    BottomSheetPopup::DestroyPopup();
    // A sheet brings the toolbars back, but the catalog may have taken their place again.
    if (FurnitureCatalogController::Instance().IsOpen()) AppHooks::ShowEditorToolbars(false);
}

}  // namespace app
