/*
 * Shows one room's name, type, finishes, sizes and areas, and writes edits back to it. Init()
 * builds the blocks, subscribes to the floor and wall sides, and then fills the rows it has made.
 * Two refreshes share the work: UpdateAllData() for title, lengths and areas, UpdateIconData() for
 * the finish samples. The room is held weakly, so callbacks that may come late check for it first.
 */
#include "app/editor/furniture_edit/RoomInfoPopup.h"

#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/finishes/ReplaceColor.h"
#include "app/editor/furniture_edit/ChangeRoomType.h"
#include "app/editor/plan2d/WallCommands.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/state/EditStep.h"
#include "document/core/AppAnalytics.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "document/core/Settings.h"
#include "engine/base/Frame.h"
#include "engine/base/Text.h"

namespace app {

void RoomProperties::OnSelectionChanged() { SetVisible(clickedObject.As<Floor>() || selectedObject.As<Floor>()); }

void RoomInfoPopup::Create() {
    const auto* floor = dynamic_cast<FloorController*>(ActiveController());
    // A selected floor that belongs to no room also falls back to the viewed room.
    AbstractRoomController* room = floor && floor->ParentRoom() ? floor->ParentRoom() : BaseEditorView::ViewRoom();
    if (room) Make<RoomInfoPopup>(*room);
}

RoomInfoPopup::RoomInfoPopup(AbstractRoomController& room) : room_(&room) {}
RoomInfoPopup::~RoomInfoPopup() = default;

void RoomInfoPopup::Init() {
    PropertiesSheet::Init();
    InitSettingBlock();
    InitRoomDimensionsBlock();
    InitInfoBlock();
    if (const auto remove = Make<RemoveRoom>(); remove->Visible())
        AddButton(InitBlock("#OtherItem"), remove, "Delete", true);

    // A change to the floor or a wall side refreshes just the samples. The wall sides are those
    // the room has on opening.
    const auto changed = [this](DomainObject&, const PropertyChange&) { UpdateIconData(); };
    room_->GetRoom().Floor()->PropertyChanged.Subscribe(*Instance(), changed);
    for (const Ref<WallSide>& side : room_->WallSides()) side->PropertyChanged.Subscribe(*Instance(), changed);
    // Looks once a frame, late, whether the room is gone, unless the sheet is already closing.
    Frame::On(Frame::Phase::Late).Subscribe(*this, [this] {
        if (!IsClosing() && (!room_ || room_->IsDisposed())) Dispose();
    });

    UpdateAllData();
    UpdateIconData();
    Show();
}

void RoomInfoPopup::InitSettingBlock() {
    SceneObject& block = InitBlock("#Properties");
    roomType_ = &InitToolbar(block, "#RoomType", [this] { RoomTypeAction(); });
    // The row for the type is built but hidden in the kitchen app, so UpdateAllData() can fill it
    // there too.
    roomType_->SetActive(Settings::App() != Settings::AppType::Kitchen);

    roomName_ = &CreateInputField(
        block, "#RoomName", "", [this](const std::string& text) { OnEndInput(text); }, "#RoomNamePlaceholder",
        kLongestName);
    SetInvisibleInput(*roomName_);
    roomName_->SetSelectsOnEntry(true);
    ShowName();

    // A size that is typed here may give the room other walls.
    const auto update = [self = WeakRef(this)] {
        if (self && self->Instance() && self->room_) self->UpdateIconData();
    };
    // Asks for the wall sides at the tap rather than keeping those from opening. If the room is
    // gone the list is empty and nothing opens.
    const auto chooseWalls = [room = room_, update] {
        const auto sides = room ? room->WallSides() : std::vector<Ref<WallSide>>();
        if (!sides.empty())
            ShowFinishes(sides[0], {.hideApplyToAll = true, .destroyAllActivePopup = false, .onClose = update});
    };
    wallColor_ = &AddFinish(block, "Wall Color", Make<CustomActionCommand>(chooseWalls));
    const ReplaceColorOptions floor{.destroyAllActivePopup = false, .otherDomainObject = room_->GetRoom().Floor()};
    flooring_ = &AddFinish(block, "#Flooring", Make<ReplaceColor<Floor>>(floor));
}

void RoomInfoPopup::RoomTypeAction() {
    // The name is shown again as well, since it may depend on the type.
    const auto changed = [self = WeakRef(this)] {
        if (self && self->Instance() && self->room_) self->ShowName(), self->UpdateAllData();
    };
    // Made at the first tap and used again for later ones; DestroyPopup() disposes it.
    if (!selectRoomType_) selectRoomType_ = Make<NavigateSelectRoomType>(Make<ChangeRoomType>(), nullptr, changed);
    selectRoomType_->Click();
    AppAnalytics::LogEvent("RoomTypes", "RoomTypesOpen");
}

void RoomInfoPopup::DestroyPopup() {
    if (selectRoomType_) std::exchange(selectRoomType_, nullptr)->Dispose();
    PropertiesSheet::DestroyPopup();
}

void RoomInfoPopup::InitRoomDimensionsBlock() {
    SceneObject& block = InitBlock("Room Dimensions");
    // Each row gets its own command for one measure of this room; the sheet owns them through
    // AddDimension().
    for (const auto& [dim, name] : {std::pair(ChangeRoomDimension::WallThickness, "Walls Thickness"),
                                    {ChangeRoomDimension::Width, "Room Width"},
                                    {ChangeRoomDimension::Length, "Room Length"},
                                    {ChangeRoomDimension::CeilingHeight, "Ceiling Height"}})
        AddDimension(block, name, Make<ChangeRoomDimension>(dim, name, room_.Get()));
}

void RoomInfoPopup::InitInfoBlock() {
    SceneObject& block = InitBlock("#Information");
    wallArea_ = &InitInfoToolbar(block, "#AreaWalls", "#AreaWallsDesc");
    floorArea_ = &InitInfoToolbar(block, "#AreaFloor");
    windowArea_ = &InitInfoToolbar(block, "#AreaWindow");
}

// Also runs after a length is typed, when a new size changes the areas as well.
void RoomInfoPopup::UpdateAllData() {
    if (!room_) return;
    PropertiesSheet::UpdateAllData();
    InitTitle(I18n::Concat({"Settings", ":", " ", Caption::Key(room_->Info().translationKey)}));
    UpdateText(*roomType_, room_->Info().Title());
    UpdateValue(*wallArea_, room_->WallWithoutOpeningArea(), Measure::Area);
    UpdateValue(*floorArea_, room_->GetArea(), Measure::Area);
    UpdateValue(*windowArea_, room_->WindowArea(), Measure::Area);
}

void RoomInfoPopup::UpdateIconData() {
    if (!room_ || !wallColor_) return;
    // The first side stands for all walls. If they differ, the false passed here takes the product
    // button away. With fewer than two sides the row keeps what it shows.
    if (const auto sides = room_->WallSides(); sides.size() > 1)
        UpdateFinish(*wallColor_, sides[0]->Material(), room_->WallsMaterialIsEqual());
    UpdateFinish(*flooring_, room_->GetRoom().Floor()->Material());
}

void RoomInfoPopup::ShowName() { roomName_->SetText(ToReadingOrder(room_->RoomName())); }

void RoomInfoPopup::OnEndInput(const std::string& text) {
    // Compares with the text as shown, in reading order, so leaving the field unchanged makes no
    // undo step.
    if (!room_ || text == ToReadingOrder(room_->RoomName())) return;
    const EditStep step;
    room_->SetRoomName(text);
    // A blank entry would leave the field empty, so it shows again what the room now gives as its
    // name.
    if (Trimmed(text).empty() && roomName_) ShowName();
}

}  // namespace app
