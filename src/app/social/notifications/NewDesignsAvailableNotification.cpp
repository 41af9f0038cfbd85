/*
 * Plans a series of reminders that open the gallery with a search suited to a room, and turns a
 * running series to another room. A Search comes from the editor's room or from the gallery's
 * filter, becomes a page path, and goes into each record of the series, which
 * LocalNotificationController stores and schedules. Reading a stored record appends parameters to
 * its page, so pages pass through WithFirstQuery before they are compared or opened.
 */
#include "app/social/notifications/NewDesignsAvailableNotification.h"

#include <nlohmann/json.hpp>

#include "app/editor/scene/AbstractRoomController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/gallery/filters/RoomBuilderState.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/social/notifications/LocalNotificationController.h"
#include "document/core/I18n.h"
#include "engine/base/Numbers.h"

namespace app {

namespace {

// Counted from the day of planning; each number also becomes its reminder's log label.
constexpr int kDays[] = {1, 3, 7, 14, 21, 28, 35, 42};

// Accepts null, so callers may test and dereference in that order.
bool HasType(const AbstractRoomController* room) {
    return room && !room->IsLevel() && !room->GetRoom().RoomType().empty();
}

}  // namespace

Ref<NewDesignsAvailableNotification> NewDesignsAvailableNotification::For(const Search& search, int64_t date) {
    const auto made = Make<NewDesignsAvailableNotification>();
    made->rawSender = UserTopInfo::QuenderbyUser();
    made->date = date;
    made->page = GetNavigationPath(search);
    // The type is in the page already, but the default message needs it on its own.
    made->roomType_ = search.roomType;
    return made;
}

NewDesignsAvailableNotification::Search NewDesignsAvailableNotification::GetRoomSearchFilter(
    const AbstractRoomController* room) {
    const AppScreen* screen = App::CurrentScreen();
    // Outside an editor the gallery's filter decides, and `room` isn't looked at.
    if (!screen || !dynamic_cast<BaseEditorView*>(screen->CurrentView())) {
        const RoomBuilderState& state = RoomBuilderState::Current();
        return {state.RoomTypeFilter(), state.RoomSizeFilter(), state.Filter().AreaFrom(), state.Filter().AreaTo()};
    }
    if (!room) room = BaseEditorView::ViewRoom();
    // The other fields keep the defaults of Search: any size, and an area from 0 to MaxAreaSize.
    if (!HasType(room)) return {.roomType = RoomBuilderStorage::DefaultRoomTypeFilter()};
    // Fifteen percent either way: a room of 20 square metres asks for 17 to 23.
    return {
        .roomType = room->GetRoom().RoomType(), .areaFrom = 0.85f * room->GetArea(), .areaTo = 1.15f * room->GetArea()};
}

// Equal searches must give equal strings, because Schedule compares the result with a stored page.
std::string NewDesignsAvailableNotification::GetNavigationPath(const Search& search) {
    return App::AddParametersString("/HomeAppScreen/OnlineProjectsAppScreen", {{"roomType", search.roomType},
                                                                               {"roomSize", search.roomSize},
                                                                               {"areaFrom", ToText(search.areaFrom)},
                                                                               {"areaTo", ToText(search.areaTo)}});
}

std::string NewDesignsAvailableNotification::WithFirstQuery(const std::string& page) {
    // "/A/B?x=1?y=2" has its first "?" at 4 and its second at 8, which leaves "/A/B?x=1". With a
    // single "?" the search finds nothing and substr keeps the whole page.
    const size_t screen = page.rfind('/'), query = page.find('?', screen == std::string::npos ? 0 : screen);
    return query == std::string::npos ? page : page.substr(0, page.find('?', query + 1));
}

void NewDesignsAvailableNotification::Schedule() {
    using Reminders = LocalNotificationController;
    // Only reminders still to come count as pending, so a new series can begin after the last one
    // has come due.
    if (!Reminders::CanSchedule() || !Reminders::LoadPendingLocalNotifications().empty()) return;
    const Search search = GetRoomSearchFilter();
    Reminders::List series;
    for (const int day : kDays) {
        series.push_back(For(search, Reminders::GetNotificationDateTime(day)));
        series.back()->logEventLabel = std::to_string(day);
    }
    Reminders::ScheduleLocalNotifications(series);
}

void NewDesignsAvailableNotification::Schedule(const AbstractRoomController* newRoom) {
    using Reminders = LocalNotificationController;
    if (!HasType(newRoom) || !Reminders::CanSchedule()) return;
    Reminders::List series = Reminders::LoadPendingLocalNotifications();
    if (series.empty()) return Schedule();
    const Search search = GetRoomSearchFilter(newRoom);
    // The whole series shares one search, so its first page speaks for all. An unchanged search
    // spares cancelling and scheduling again.
    if (WithFirstQuery(series[0]->page) == GetNavigationPath(search)) return;
    for (Ref<Notification>& reminder : series) {
        // Taken first, because the next line replaces the old record in the list.
        const auto label = reminder->logEventLabel;
        reminder = For(search, reminder->date);
        reminder->logEventLabel = label;
    }
    // Reminders that have come due aren't in this list, so it may be shorter than kDays.
    Reminders::ScheduleLocalNotifications(series);
}

bool NewDesignsAvailableNotification::IsSame(const Notification& other) const {
    // The type alone decides; room and date play no part.
    return dynamic_cast<const NewDesignsAvailableNotification*>(&other);
}

void NewDesignsAvailableNotification::Click() {
    RoomBuilderState::Current().Filter().SetUseRecentlyDesign(true);
    // Without a stored page the search is made at the moment of the tap.
    App::ForceNavigate(page.empty() ? GetNavigationPath(GetRoomSearchFilter()) : WithFirstQuery(page));
}

std::string NewDesignsAvailableNotification::DefaultMessage() const {
    return I18n::Translate("#PushNewRoomPlansAvailable", {RoomBuilderStorage::GetRoomTypeInfo(roomType_).Title()});
}

void NewDesignsAvailableNotification::DeserializeInner(const Dictionary& dictionary) {
    Notification::DeserializeInner(dictionary);
    // Without the key roomType_ stays as it was; a null empties it.
    if (std::optional<std::string> text; TryGetValue(dictionary, "roomType", text)) roomType_ = text.value_or("");
}

void NewDesignsAvailableNotification::SerializeInner(Dictionary& dictionary) const {
    Notification::SerializeInner(dictionary);
    dictionary["roomType"] = roomType_;
}

}  // namespace app
