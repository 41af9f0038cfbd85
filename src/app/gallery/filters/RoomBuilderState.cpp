/*
 * Holds the one current choice of room and turns it into a list query. Changes to the filter or
 * the room type restart a quiet period, after which a single routine raises FilterChange;
 * RoomTypeChanged is raised at once. A size class is translated into an area through the ranges of
 * the room type, so it is applied again when that type changes.
 */
#include "app/gallery/filters/RoomBuilderState.h"

#include "app/server/api/ServerApi.h"
#include "engine/base/Frame.h"
#include "engine/base/PerRun.h"

namespace app {

namespace {

PerRun<Ref<RoomBuilderState>> current;

}  // namespace

RoomBuilderState& RoomBuilderState::Current() {
    if (!*current) current = Make<RoomBuilderState>();
    return **current;
}

void RoomBuilderState::Reset(std::string_view roomType) {
    const RoomTypeInfo& type = RoomBuilderStorage::GetRoomTypeInfo(roomType);
    if (*current) std::exchange(*current, nullptr)->Destroy();
    Current().SetRoomType(type);
}

void RoomBuilderState::Init() {
    // Set before subscribing, so this starting value isn't announced as a change.
    filter_.SetAreaTo(RoomBuilderStorage::DefaultRoomTypeInfo().MediumAreaSizeUI());
    filter_.FilterChange.Subscribe(*this, [this] { AnnounceChange(); });
}

void RoomBuilderState::AnnounceChange() {
    if (!FilterChange.HasHandlers()) return;
    filterChangeTime_ = Frame::Now();
    // One routine serves a whole burst, as later changes just move the time it waits for. Changes
    // at 0, 0.4 and 0.9 seconds are announced once, on the first frame from 1.9 on.
    if (!announcing_.IsRunning()) announcing_ = StartRoutine(*this, SendFilterChange());
}

Routine RoomBuilderState::SendFilterChange() {
    do co_await NextFrame();
    while (Frame::Now() - filterChangeTime_ < kQuietSeconds);
    announcing_ = {};  // what a listener changes is announced in its turn
    FilterChange.Raise();
}

void RoomBuilderState::SetRoomType(const RoomTypeInfo& type) {
    // Types are compared by address, hence the need for entries of the table. The first call
    // passes even with the default type, as roomType_ is still null.
    if (roomType_ == &type) return;
    roomType_ = &type;
    // There may be a bed among it, which no kitchen has.
    filter_.SetFurniture({});
    // A preset's "small" becomes "any" here, while a person's "small" stays and takes the new
    // type's range.
    SetRoomSizeFilter(isSizeOfPreset_ ? DefaultState : roomSizeFilter_);
    RoomTypeChanged.Raise();
    AnnounceChange();
}

void RoomBuilderState::SetRoomSizeFilter(std::string size, bool isOfPreset) {
    // Who comes back to the list sets the same once more.
    isSizeOfPreset_ = isOfPreset || (isSizeOfPreset_ && size == roomSizeFilter_);
    roomSizeFilter_ = std::move(size);
    SetAreaFromAreaTo();
}

void RoomBuilderState::SetAreaFromAreaTo() {
    // Until a type is set there are no ranges to read, so just the text is kept.
    const auto size = GetSizeFromString(roomSizeFilter_);
    if (!size || !roomType_) return;
    const RoomTypeInfo::Range range = roomType_->GetRoomSizeRanges()[size_t(*size)];
    filter_.SetAreaFrom(range.from);
    filter_.SetAreaTo(range.to);
}

// The order of names has to follow ItemTypeEnum, as the place found is cast to it: "large" gives
// 2.
std::optional<ItemTypeEnum> RoomBuilderState::GetSizeFromString(std::string_view text) {
    constexpr std::string_view names[] = {"small", "medium", "large", "smallMedium", DefaultState};
    const auto found = std::ranges::find(names, text);
    if (found == std::end(names)) return {};
    return ItemTypeEnum(found - names);
}

ItemTypeEnum RoomBuilderState::GetSizeFromArea(const RoomTypeInfo& type, float area) {
    const auto ranges = type.GetRoomSizeRanges();
    // The upper end is excluded and the first match wins: with ranges 0 to 15 and 15 to 25, an
    // area of 15 gets the second.
    for (size_t size = 0; size < ranges.size(); ++size)
        if (ranges[size].from <= area && area < ranges[size].to) return ItemTypeEnum(size);
    return ItemTypeEnum::Medium;
}

ProjectListQuery RoomBuilderState::Query() const {
    return {.showOnlyFollowing = filter_.ShowOnlyFollowing(),
            .showOnlyEditable = filter_.ShowOnlyEditable() || isEditableRoomCreate,
            .useRecentlyDesign = filter_.UseRecentlyDesign(),
            .showOnlyPano = filter_.ShowOnlyPano(),
            .roomType = RoomTypeFilter(),
            .roomParams = filter_.GetUrlParamsString()};
}

}  // namespace app
