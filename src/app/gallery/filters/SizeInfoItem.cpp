#include "app/gallery/filters/SizeInfoItem.h"

#include "app/editor/dimensions/NumericKeypadPopup.h"
#include "app/gallery/filters/RoomBuilderState.h"
#include "app/ui/GuiUtils.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Distance.h"
#include "engine/canvas/Templates.h"

namespace app {

// ---- RoomDimensionFilter ----

float RoomDimensionFilter::Stored() const {
    const RoomFilterInfo& filter = RoomBuilderState::Current().Filter();
    return side_ == kLength ? filter.Length() : filter.Width();
}

float RoomDimensionFilter::Value() const {
    if (Stored() > 0) return Stored();
    const RoomBuilderState& state = RoomBuilderState::Current();
    const float largest = std::min(state.Filter().AreaTo(), state.RoomType().MaxAreaSizeUI());
    return std::ceil(std::sqrt((state.Filter().AreaFrom() + largest) / 2));
}

void RoomDimensionFilter::SetValue(float value) {
    if (std::abs(value - Stored()) < kSame) return;
    RoomFilterInfo& filter = RoomBuilderState::Current().Filter();
    if (side_ == kLength) filter.SetLength(value);
    else filter.SetWidth(value);
    Changed.Raise();
}

float RoomDimensionFilter::MaxValue() const { return float(ModelSettings::WallMaxLength()); }

// ---- SizeInfoItem ----

SizeInfoItem& SizeInfoItem::Create(SceneObject& parent, Ref<RoomDimensionFilter> command) {
    const auto object = Templates::Instantiate("Dialogs/filters-dialog/room-size-info-item", &parent);
    object->SetName(command->Title().Name());
    object->Find("Title")->Get<Label>()->SetText(command->Title().Text());
    auto* row = object->Add<SizeInfoItem>();
    row->command_ = command;
    row->UpdateSize();
    GuiUtils::UseInchesChanged.Subscribe(*row, [row] { row->UpdateSize(); });
    command->Changed.Subscribe(*row, [row] {
        row->UpdateSize();
        AppAnalytics::LogEvent(GuiUtils::GetEventCategory(row->Owner()),
                               row->command_->Dim() == RoomDimensionFilter::kLength ? "filterLength" : "filterWidth",
                               ToGeneralText(row->command_->Stored(), 7));
    });
    object->Get<Button>()->Clicked.Subscribe(*row, [row] {
        row->keypad_ = Make<NumericKeypadPopup>(
            SizeSheetOptions{.title = row->command_->Title(), .tabs = {{"", {row->command_}}}});
    });
    return *row;
}

void SizeInfoItem::UpdateSize() {
    const auto size = Owner().Find("Size");
    size->Get<Label>()->SetText(Distance::FromMeters(command_->Stored()).ToStringMeters({.trim = true}));
    size->SetActive(command_->Stored() > 0);
}

void SizeInfoItem::Destroyed() {
    if (keypad_) keypad_->Dispose();
    command_->Dispose();
}

}  // namespace app
