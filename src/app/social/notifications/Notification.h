#pragma once

#include <nlohmann/json_fwd.hpp>

#include "app/server/account/UserTopInfo.h"
#include "engine/base/Clock.h"

namespace app {

// Something that the user is told of: by whom, when, and what a tap on it does. It is stored, and arrives from the
// server, as a JSON object of texts whose "type" names its kind.
class Notification : public Object {
public:
    using Dictionary = nlohmann::ordered_json;
    // Encoded bytes, or a texture, or neither.
    using Thumbnail = std::function<void(const std::string& bytes, Ref<Texture> texture)>;

    int64_t date = Clock::LocalNow();  // local ticks
    std::string id = NewGuid();        // each is handled once
    std::optional<std::string> logEventLabel;
    std::optional<std::string> message;  // in reading order, names between <b> and </b>; show it by Text()
    std::string page;                    // a path of App
    Ref<UserTopInfo> rawSender;
    bool unread = true;  // never opened
    bool isNew = true;   // never seen in the list

    Ref<UserTopInfo> Sender() const { return UserTopInfo::FixCurrent(rawSender); }
    // As the server calls it; NotificationTypes.cpp lists them all.
    std::string Type() const;
    // What is shown, as markup that is bold at most. Without a message, the application's own words for it.
    std::string Text() const;

    // It stays on the screen until it is tapped.
    virtual bool Required() const { return false; }
    // One call, at once or later.
    virtual void LoadThumbnail(Thumbnail callback) { callback("", nullptr); }

    // What every tap does.
    void DoClick();
    void MarkAsRead();
    void MarkAsSeen();
    // To that person's profile, else to the sender's; the application has none.
    void NavigateToSender(Ref<UserTopInfo> sender = nullptr) const;

    // None, with an error in the log, for what is no notification.
    static Ref<Notification> Deserialize(const std::string& text);
    // None without a known type, or when a value that is read is no text.
    static Ref<Notification> FromDictionary(const Dictionary& dictionary);
    std::string Serialize() const;

protected:
    virtual void Click() {}
    virtual std::string DefaultMessage() const { return ""; }
    // Throws for a value that is neither a text nor null.
    virtual void DeserializeInner(const Dictionary& dictionary);
    virtual void SerializeInner(Dictionary& dictionary) const;
    // First within "payload"; also with a capital first letter. A null is found, and is no text.
    static bool TryGetValue(const Dictionary& dictionary, const std::string& key, std::optional<std::string>& text);

private:
    static Ref<Notification> MakeOfType(const std::string& type);
    void ReadPage(const Dictionary& dictionary);
    void ReadDate(const Dictionary& dictionary);
};

// A notification that stands for what several people did.
class ICombinedNotification {
public:
    virtual ~ICombinedNotification() = default;
    UserTopInfo::List authors;
};

// Of those that are the same, only the newest is kept.
class ISingleNotification {
public:
    virtual ~ISingleNotification() = default;
    virtual bool IsSame(const Notification& other) const = 0;
};

}  // namespace app
