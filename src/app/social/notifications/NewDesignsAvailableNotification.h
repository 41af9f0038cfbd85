#pragma once

#include "app/gallery/filters/RoomFilterInfo.h"
#include "app/social/notifications/Notification.h"

namespace app {

class AbstractRoomController;

// Reminds of the gallery's new designs for the kind of room that the user works on: eight evenings within six weeks.
class NewDesignsAvailableNotification final : public Notification, public ISingleNotification {
public:
    // What the gallery is opened with.
    struct Search {
        std::string roomType, roomSize = "any";
        float areaFrom = 0, areaTo = RoomFilterInfo::MaxAreaSize;  // square metres
    };

    static Ref<NewDesignsAvailableNotification> For(const Search& search, int64_t date);
    // In the editor, designs like that room or the one in view; elsewhere what the gallery was last asked for.
    static Search GetRoomSearchFilter(const AbstractRoomController* room = nullptr);
    static std::string GetNavigationPath(const Search& search);
    // A page without what was appended to it behind a second "?".
    static std::string WithFirstQuery(const std::string& page);

    // A new series, unless one is running.
    static void Schedule();
    // The running series keeps its dates and is about this room from now on. Not for a level or a room of no type.
    static void Schedule(const AbstractRoomController* newRoom);

    bool IsSame(const Notification& other) const override;

protected:
    void Click() override;
    std::string DefaultMessage() const override;
    void DeserializeInner(const Dictionary& dictionary) override;
    void SerializeInner(Dictionary& dictionary) const override;

private:
    std::string roomType_;
};

}  // namespace app
