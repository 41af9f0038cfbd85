#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "app/server/api/Json.h"
#include "engine/base/Event.h"
#include "engine/scene/Texture.h"

namespace app {

using namespace engine;

// What everybody may know of a person: what their card shows. Its texts come from other people; show them plain.
class UserTopInfo : public Object {
public:
    using List = std::vector<Ref<UserTopInfo>>;

    std::optional<std::string> name;  // read it by Name()
    std::string username, id, accountId;
    int skills = 0, skillLevel = 0;
    std::string avatar;  // an address, or the path of a picture on this device
    std::string location, about;
    bool loggedIn = true;
    bool admin = false;         // only in the user's own record
    List following, followers;  // only in full profiles
    std::string deviceId;       // of an author without an account; never shown or logged
    Event<> FollowingUpdated, FollowerUpdated;

    virtual std::string Name() const { return name.value_or(""); }
    // What the backend knows the person by.
    const std::string& UserId() const { return accountId.empty() ? id : accountId; }
    bool IsCurrent() const;
    bool IsCurrentSigned() const;
    bool IsCurrentUnsigned() const;

    // The application itself, as the sender of its messages; a new record each time.
    static Ref<UserTopInfo> QuenderbyUser();
    bool IsQuenderby() const { return isQuenderby_; }
    // The record to show, never none: the user's own fresh one for them, the application's for nobody.
    static Ref<UserTopInfo> FixCurrent(Ref<UserTopInfo> record);

    // A person inside another answer, or as Serialize wrote them. The application's own record without an id.
    static Ref<UserTopInfo> Deserialize(const Json& dictionary);
    void Serialize(std::map<std::string, std::string>& dictionary) const;
    // From an object whose keys are the fields' names; none for anything else.
    static Ref<UserTopInfo> Read(const Json& json);

    // The picture or the default one, at once or later.
    void LoadAvatar(std::function<void(Ref<Texture>)> callback) const;

    // Takes `other` out of the list, or adds them.
    void UpdateFollowing(Ref<UserTopInfo> other);
    void UpdateFollower(Ref<UserTopInfo> other);
    static void UpdateFollowList(List& list, Ref<UserTopInfo> other);

protected:
    void ReadFields(const Json& json);

private:
    bool isQuenderby_ = false;
};

// A published project in a full profile.
struct UserInfoProjectData {
    std::string id, name, image, thumb;
};

// A person's full profile.
class UserInfo final : public UserTopInfo {
public:
    std::string firstName, lastName, email;
    std::vector<UserInfoProjectData> projects;

    std::string Name() const override { return name.value_or(firstName + " " + lastName); }
    static Ref<UserInfo> Read(const Json& json);
};

// The rankings by points, each with the user's own place in it and the number of people ranked.
class UserTopResponse final : public Object {
public:
    UserTopInfo::List top, countryTop, weekTop, friends, cityTop;
    int topPosition = 0, countryTopPosition = 0, weekTopPosition = 0, cityTopPosition = 0, friendsPosition = 0;
    std::string country, city;
    int topTotal = 0, weekTopTotal = 0, countryTopTotal = 0, cityTopTotal = 0;

    // Few people make no ranking. 0 is a server that doesn't say how many they are.
    static bool IsRanking(int total) { return total == 0 || total >= 10; }

    static Ref<UserTopResponse> Read(const Json& json);
};

}  // namespace app
