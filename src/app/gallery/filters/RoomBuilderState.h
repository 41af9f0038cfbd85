#pragma once

#include "app/gallery/filters/RoomFilterInfo.h"
#include "app/ui/gallery/ItemTypeEnum.h"
#include "document/model/RoomTypes.h"
#include "engine/base/Routine.h"

namespace app {

struct ProjectListQuery;

// The kind of room that the person is after: what the gallery is filtered for, and what a new room is to be like. Every
// filter control writes here, and lists hear of a whole burst of changes once.
class RoomBuilderState final : public Object {
public:
    static constexpr char DefaultState[] = "any";
    static constexpr double kQuietSeconds = 1;

    static RoomBuilderState& Current();
    // A fresh one takes its place; who listened to the former one hears no more.
    static void Reset(std::string_view roomType);

    // Raised kQuietSeconds after the last change.
    Event<> FilterChange;
    // As if something had changed.
    void AnnounceChange();

    RoomFilterInfo& Filter() { return filter_; }
    const RoomFilterInfo& Filter() const { return filter_; }

    // ---- The kind of room; the edition's own until one is chosen ----
    const RoomTypeInfo& RoomType() const { return roomType_ ? *roomType_ : RoomBuilderStorage::DefaultRoomTypeInfo(); }
    // An entry of the table.
    void SetRoomType(const RoomTypeInfo& type);
    const std::string& RoomTypeFilter() const { return RoomType().type; }
    void SetRoomTypeFilter(std::string_view type) { SetRoomType(RoomBuilderStorage::GetRoomTypeInfo(type)); }
    // At once, and of whichever is the current one.
    static inline auto& RoomTypeChanged = *new Event<>();

    // ---- Its size: "small", "medium", "large", "smallMedium" or "any" for its kind, which sets the filter's area.
    // Any other text leaves that as it is. What a preset has set goes with its kind of room; what a person has chosen
    // stays for the next one ----
    const std::string& RoomSizeFilter() const { return roomSizeFilter_; }
    void SetRoomSizeFilter(std::string size, bool isOfPreset = false);
    static std::optional<ItemTypeEnum> GetSizeFromString(std::string_view text);
    // Medium where there is no telling.
    static ItemTypeEnum GetSizeFromArea(const RoomTypeInfo& type, float area);

    // The gallery is there to pick a room to begin from, so it shows only those that may be changed.
    bool isEditableRoomCreate = false;

    ProjectListQuery Query() const;

protected:
    void Init() override;

private:
    void SetAreaFromAreaTo();
    Routine SendFilterChange();

    RoomFilterInfo filter_;
    const RoomTypeInfo* roomType_ = nullptr;
    std::string roomSizeFilter_ = DefaultState;
    bool isSizeOfPreset_ = false;
    RunningRoutine announcing_;
    double filterChangeTime_ = 0;
};

}  // namespace app
