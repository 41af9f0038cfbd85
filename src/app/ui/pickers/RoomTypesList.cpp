/*
 * Offers the known room types as tiles and puts that list on a sheet. Two handlers listen to the
 * list's SelectionChanged: the one from Init hands the type to the subclass, the one from
 * NavigateSelectRoomType::Click closes the sheet. Only the first looks at isHighlighting_, so
 * marking the present type has to happen before the second is subscribed. An active choosing_
 * stands for an open sheet, and Dispose decides by it who disposes the list.
 */
#include "app/ui/pickers/RoomTypesList.h"

#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "app/ui/AppHooks.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/ViewPanelController.h"
#include "document/core/AppSettingsController.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Label.h"

namespace app {

// ---- RoomTypeGalleryItem ----

RoomTypeGalleryItem::RoomTypeGalleryItem(const RoomTypeInfo& type) : type(type) {
    // The member is a reference to the caller's info, not a copy, so that info must stay in place
    // as long as the tile exists.
    id = type.type;
    caption = type.Title();
}

void RoomTypeGalleryItem::SetSelected(bool selected) {
    ImageGalleryItem::SetSelected(selected);
    // Without a template only the base keeps the state. Load calls this again to bring the ring up
    // to date.
    if (ItemTemplate()) ItemTemplate()->Owner().Find("Border")->SetActive(selected);
}

void RoomTypeGalleryItem::Load(Rectangle* itemTemplate) {
    ImageGalleryItem::Load(itemTemplate);
    if (!ItemTemplate()) return;
    ItemTemplate()->Owner().GetBelow<Label>()->SetText(caption.Text());
    SetSelected(IsSelected());
}

void RoomTypeGalleryItem::LoadContent() {
    ImageGalleryItem::LoadContent();
    LoadImageFromCacheAsync(type.photoIcon);
}

void RoomTypeGalleryItem::UpdateImage() {
    if (!ItemTemplate()) return;
    const auto photo = ItemTemplate()->Owner().Find("Photo");
    // The picture is loaded asynchronously, so the photo stays hidden until there is a texture.
    photo->SetActive(GetTexture() != nullptr);
    if (GetTexture()) photo->Get<Image>()->SetSprite(Make<Sprite>(GetTexture()));
}

// ---- RoomTypesList ----

void RoomTypesList::Init() {
    ListCommand::Init();
    forceSelectionChanged = true;
    SetItems(GetGalleryItems());
    SelectionChanged.Subscribe(*this, [this] {
        // The cast gives null when nothing is selected, and then the subclass isn't told.
        if (const auto tile = SelectedItem().As<RoomTypeGalleryItem>(); tile && !isHighlighting_)
            OnSelectionChanged(tile->type);
    });
}

ListCommand::ItemList RoomTypesList::GetGalleryItems() const {
    ItemList items;
    for (const RoomTypeInfo& each : RoomBuilderStorage::RoomTypesInfo()) {
        // The first two types must be allowed by the options, so default Options leave both out.
        // The kitchen is there unless the application's settings hide it.
        const bool isLeftOut =
            (each.type == RoomTypes::AnyRoom && !options_.allowAnyRoom) ||
            (each.type == RoomTypes::FloorPlan && !options_.allowFloorPlanRoom) ||
            (each.type == RoomTypes::Kitchen && AppSettingsController::AppSettingsData().hideKitchen);
        if (!isLeftOut) items.push_back(Make<RoomTypeGalleryItem>(each));
    }
    return items;
}

std::string RoomTypesList::Title() const { return I18n::Translate("#RoomTypeText"); }

void RoomTypesList::HighlightSelection(const std::string& roomType) {
    // The flag only helps while SetSelectedItem runs, so it relies on SelectionChanged being
    // raised within that call. A type that isn't in the list leaves the selection as it is.
    isHighlighting_ = true;
    for (const auto& item : Items())
        if (item->id == roomType && item != SelectedItem()) SetSelectedItem(item);
    isHighlighting_ = false;
}

bool RoomTypesList::IsPortrait() const { return Device::IsPortraitPhone() || options_.forcePhoneLayout; }

int RoomTypesList::RowsPadding() const {
    // Off the phone layout it is one hundredth of the width, rounded down: 1920 gives 19. In full
    // screen a safe area starting at 88 with a scale of 2 adds 44, which makes 63.
    return IsPortrait() ? 10
                        : int(GuiUtils::ScreenSize().x * .01f) +
                              (options_.isFullscreen ? int(Device::SafeArea().x / Device::DpiScale()) : 0);
}

std::vector<std::vector<int>> RoomTypesList::RowsPattern() const {
    if (IsPortrait()) return {{1}, {2}, {3}};
    return {{1}, {2}, {3}, {4}, {5}};
}

// ---- NavigateSelectRoomType ----

bool NavigateSelectRoomType::Visible() const {
    if (!list_->Visible() || Settings::App() == Settings::AppType::Kitchen || !Command::Visible()) return false;
    // Without a selection manager the command is offered freely. With one, the 2D floor must be
    // shown and either a level be viewed or a floor be clicked.
    const SelectionManager* selection = EditorHelper::Selection();
    return !selection || (EditorHelper::IsFloor2D() &&
                          (EditorHelper::ViewedRoom().As<Level>() || selection->GetClicked().As<Floor>()));
}

void NavigateSelectRoomType::Click() {
    const WeakRef<NavigateSelectRoomType> self = this;
    ToolBarData bar{.title = list_->Title(), .closeEventId = "CloseNavigateSelectRoomType"};
    // The clear action may do away with this command, so self is tested again before Chosen.
    const auto clear = [self] {
        if (self) self->clearAction_();
        if (self) self->Chosen();
    };
    if (clearAction_)
        bar.leftButtons.push_back(Make<ToolbarButton>(Make<CustomActionCommand>(clear, "ClearRoomTypeList"), "Clear"));
    // Ends the subscription of an earlier click before HighlightOnShow changes the selection.
    // Otherwise the mark would count as a choice and close the sheet.
    choosing_.End();
    AppHooks::HideContextToolbar();
    list_->HighlightOnShow();
    const auto closed = [self = Ref(this)] {  // it lives as long as its sheet
        if (!self || ViewPanelController::IsShown()) return;
        self->choosing_.End();
        // Dispose may have left the list alive for the open sheet. In that case it goes here.
        if (self->IsDisposed()) self->list_->Dispose();
    };
    // The panel must not dispose the list, which is needed again at the next click.
    ViewPanelController::ShowViewPanel(bar, list_, {.showBg = true, .onCloseAction = closed, .disposeCommands = false});
    choosing_ = list_->SelectionChanged.Subscribe([self] {
        if (self) self->Chosen();
    });
}

void NavigateSelectRoomType::Chosen() {
    // Hiding the panel or running the action may drop the last other reference to this command.
    const Ref<NavigateSelectRoomType> self = this;
    // Ended before the panel is hidden, so a Dispose on the way finds no open sheet and doesn't
    // hide it a second time.
    choosing_.End();
    ViewPanelController::HideViewPanel();
    if (selectionChangedAction_) selectionChangedAction_();
}

// Disposes the list too, unless the sheet is open and neither action is set. Then the sheet's
// close callback does it later.
void NavigateSelectRoomType::Dispose() {
    Command::Dispose();
    // A menu's buttons are made anew when the device is turned. Unless somebody waits for the choice, the sheet stays.
    if (choosing_.IsActive() && !clearAction_ && !selectionChangedAction_) return;
    if (choosing_.IsActive()) choosing_.End(), ViewPanelController::HideViewPanel();
    list_->Dispose();
}

}  // namespace app
