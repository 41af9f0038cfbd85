/*
 * Reads and writes notifications as JSON, makes their display text and handles what all taps have
 * in common. Deserialize parses the text, and FromDictionary makes an object for its "type" and
 * lets the virtual DeserializeInner fill it by way of TryGetValue. Serialize goes the other way
 * through SerializeInner. A subclass with fields of its own overrides both inner methods and calls
 * the base versions. Changes of unread and isNew are announced through NotificationStorage.
 */
#include "app/social/notifications/Notification.h"

#include <charconv>
#include <nlohmann/json.hpp>

#include "app/server/api/ServerTime.h"
#include "app/shell/App.h"
#include "app/social/notifications/NotificationStorage.h"
#include "app/social/profile/ProfileNavigation.h"
#include "app/ui/GuiUtils.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/canvas/TextMarkup.h"

namespace app {

namespace {

constexpr int kLongestMessage = 300;                      // characters that are shown
constexpr int64_t kLastTick = 3'155'378'975'999'999'999;  // of the year 9999

// For a number, an object or another non-text value get throws the type_error that FromDictionary
// catches.
std::optional<std::string> TextOrNull(const Notification::Dictionary& value) {
    return value.is_null() ? std::nullopt : std::optional(value.get<std::string>());
}

}  // namespace

std::string Notification::Text() const {
    if (!message || message->empty()) return DefaultMessage();
    // Cut before Literal is applied, so the limit counts the message's own characters and no cut
    // falls inside an escaped one.
    std::string text = Literal(GuiUtils::GetTruncatedTitle(*message, kLongestMessage));
    // Looks for the bold tags in the form that Literal gave them and turns them back; other markup
    // stays plain text.
    for (const char* tag : {"<b>", "</b>"}) text = Replaced(text, Literal(tag), tag);
    return I18n::Drawn(text);
}

void Notification::DoClick() {
    // Keeps the object alive if the announcement or Click drops the last other reference to it.
    const Ref<Notification> self = this;
    MarkAsRead();
    Click();
}

void Notification::MarkAsRead() {
    if (!unread) return;
    unread = isNew = false;
    NotificationStorage::NotifyUpdated();
}

void Notification::MarkAsSeen() {
    // Seen is less than read: unread stays, and there is no announcement without a change.
    if (std::exchange(isNew, false)) NotificationStorage::NotifyUpdated();
}

void Notification::NavigateToSender(Ref<UserTopInfo> sender) const {
    if (!sender) sender = Sender();
    if (!sender->IsQuenderby()) NavigateUserProfile(sender);
}

// ---- Reading ----

Ref<Notification> Notification::Deserialize(const std::string& text) {
    const Json parsed = ParseJson(text);  // refuses what is nested too deeply
    if (!parsed.is_object() && !parsed.is_null()) Log::Error(std::string("Invalid cast for ") + parsed.type_name());
    // Parsed a second time to get the ordered Dictionary, this time without exceptions; the first
    // parse has shown that it is an object.
    const auto notification = parsed.is_object() ? FromDictionary(Dictionary::parse(text, nullptr, false)) : nullptr;
    if (!notification) ErrorHelper::LogError("invalid notification, str:" + text);
    return notification;
}

// The try spans the whole body, so a wrong value met in a subclass's DeserializeInner also yields
// null, not a half-filled record.
Ref<Notification> Notification::FromDictionary(const Dictionary& dictionary) try {
    std::optional<std::string> type;
    if (!TryGetValue(dictionary, "type", type) || !type) return nullptr;
    const auto notification = MakeOfType(*type);
    if (notification) notification->DeserializeInner(dictionary);
    return notification;
} catch (const Dictionary::type_error&) {
    return nullptr;
}

bool Notification::TryGetValue(const Dictionary& dictionary, const std::string& key, std::optional<std::string>& text) {
    // The call on the payload is recursive, and what it finds wins:
    // {"payload":{"id":"a"},"id":"b"} gives "a". A payload that is no object holds no keys, and
    // the search goes on outside it.
    if (const auto payload = dictionary.find("payload");
        payload != dictionary.end() && TryGetValue(*payload, key, text))
        return true;
    auto entry = dictionary.find(key);
    if (entry == dictionary.end()) entry = dictionary.find(UpperFirst(key));
    if (entry == dictionary.end()) return false;
    text = TextOrNull(*entry);
    return true;
}

void Notification::DeserializeInner(const Dictionary& dictionary) {
    std::optional<std::string> text;
    // Without a text here the fresh id from NewGuid stays.
    if (TryGetValue(dictionary, "id", text) && text) id = *text;
    TryGetValue(dictionary, "message", message);
    TryGetValue(dictionary, "logId", logEventLabel);
    // Anything but "0" counts as unread, even null.
    if (dictionary.contains("unread")) unread = TextOrNull(dictionary["unread"]) != "0";
    // Must follow the line above, as a missing "isNew" takes over the value of unread.
    isNew = dictionary.contains("isNew") ? TextOrNull(dictionary["isNew"]) != "0" : unread;

    // The application's own record comes back as that, so that it is still known after a restart.
    const Dictionary& sender = dictionary.contains("payload") ? dictionary["payload"] : dictionary;
    rawSender = UserTopInfo::QuenderbyUser();
    // Without a "userId" the application remains the sender.
    if (TryGetValue(sender, "userId", text) && text != rawSender->id)
        rawSender = UserTopInfo::Deserialize(Json(sender));

    ReadPage(dictionary);
    ReadDate(dictionary);
}

// What else a pushed message holds travels to the page that it opens.
void Notification::ReadPage(const Dictionary& dictionary) {
    std::optional<std::string> path;
    if (!TryGetValue(dictionary, "page", path) || !path) return;
    App::Query query;
    // Every named entry but the page becomes a parameter, "type" and "date" included; a value that
    // is no text, such as 5, becomes an empty one.
    for (const auto& [key, value] : dictionary.items())
        if (!key.empty() && !EqualIgnoringCase(key, "page"))
            query.emplace_back(UriEscaped(key), value.is_string() ? value.get<std::string>() : "");
    page = App::AddParametersString(*path, query);
}

void Notification::ReadDate(const Dictionary& dictionary) {
    std::optional<std::string> text;
    if (TryGetValue(dictionary, "date", text) && text) {
        const std::string digits = Trimmed(*text);
        int64_t ticks = 0;
        const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), ticks);
        // The whole trimmed text must be a number: "12x" stops at the x, so date keeps its earlier
        // value. The test for zero is needed because from_chars accepts a minus sign.
        if (error == std::errc() && end == digits.data() + digits.size() && ticks >= 0 && ticks <= kLastTick)
            date = ticks;
    }
    // Read last, so a valid "created" wins over "date".
    if (TryGetValue(dictionary, "created", text) && text)
        if (const auto utc = ServerTime::Read(*text)) date = Clock::ToLocal(*utc);
}

// ---- Writing ----

std::string Notification::Serialize() const {
    Dictionary dictionary;
    SerializeInner(dictionary);
    // Broken UTF-8 is replaced by a substitute character, where the default handler would throw.
    return dictionary.dump(-1, ' ', false, Dictionary::error_handler_t::replace);
}

void Notification::SerializeInner(Dictionary& dictionary) const {
    const auto orNull = [](const std::optional<std::string>& text) { return text ? Dictionary(*text) : Dictionary(); };
    dictionary["id"] = id;
    std::map<std::string, std::string> sender;
    Sender()->Serialize(sender);
    // Written beside the other entries, where DeserializeInner looks for the sender when there is
    // no payload.
    for (const char* key : {"userId", "fullName", "avatar", "loggedIn", "skills", "skillLevel"})
        if (sender.contains(key)) dictionary[key] = sender[key];
    dictionary["type"] = Type();
    dictionary["logId"] = orNull(logEventLabel);
    // Written as text, since a JSON number would make the reader throw.
    dictionary["date"] = std::to_string(date);
    dictionary["message"] = orNull(message);
    if (!page.empty()) dictionary["page"] = page;
    if (!unread) dictionary["unread"] = "0";
    // Left out only when both flags are true, which is what a reader assumes. A record seen but
    // unopened writes "isNew" as "0" alone; an opened one writes both flags.
    if (!isNew || !unread) dictionary["isNew"] = isNew ? "1" : "0";
}

}  // namespace app
