/*
 * Turns social actions into backend requests and passes each outcome to the caller's callback. Two
 * pieces of local knowledge sit beside the requests: a map of likes by project id, which corrects
 * what the server said earlier, and the followed ids, kept as comma-separated text in the user's
 * profile and parsed on demand. SendLike and FollowProfile note the sign-out count when they ask
 * and compare it when the answer comes, so that an answer for one account doesn't alter what is
 * known of the next.
 */
#include "app/social/api/SocialApi.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "app/server/account/UserProfile.h"
#include "app/social/api/SocialRequests.h"
#include "app/ui/popups/NotificationBox.h"
#include "engine/base/Log.h"
#include "engine/base/PerRun.h"
#include "engine/base/Text.h"

namespace app {

using namespace social;

namespace {

constexpr char kFailed[] = "#CheckInternetConnectionAndTryAgain";

// By the server's id: only what this run has changed or read among the likers.
PerRun<std::map<std::string, bool>> likeByProjectCache;

// The reason is left out of the form when it is empty. A missing id has already made the url
// empty, which Send turns into a failure.
void Report(const std::string& url, const std::string& reason, SocialApi::Done callback) {
    Form fields;
    if (!reason.empty()) fields.Add("reason", reason);
    Send(WebRequestMethod::POST, url, std::move(callback), fields);
}

}  // namespace

// ---- Photos ----

void SocialApi::GetPhotos(std::function<void(const std::optional<std::vector<std::string>>&)> callback) {
    const auto take = [callback](const Json& photos) {
        // No value means that the request failed; an empty list means that it worked and no photo
        // qualified.
        if (photos.is_null()) return callback({});
        std::vector<std::string> ids;
        for (const Json& photo : photos)
            if (JsonMember(photo, "id").is_string() && !JsonText(photo, "id").empty() &&
                !JsonBool(JsonMember(photo, "visibility"), "public"))
                ids.push_back(JsonText(photo, "id"));
        callback(ids);
    };
    ServerApi::GetAuthorizedRequest(Address("/accounts/photos/"), JsonKind::List, take, "Get profile photo error");
}

void SocialApi::DeletePhoto(const Project& projectData, Done callback) {
    // A project without a remote id gives an empty address, so Send fails without a request. The
    // calls for comments below rely on the same rule.
    Send(WebRequestMethod::DELETE, Address("/accounts/photos/{0}", {projectData->RemoteId()}), std::move(callback));
}

// ---- Comments ----

void SocialApi::EditComment(const std::string& projectId, const CommentInfo& comment, Done callback) {
    Form fields;
    fields.Add("text", comment.text);
    Send(WebRequestMethod::PUT, Address("/projects/{0}/comments/{1}", {projectId, comment.id}), std::move(callback),
         fields);
}

void SocialApi::DeleteComment(const std::string& projectId, const std::string& commentId, Done callback) {
    Send(WebRequestMethod::DELETE, Address("/projects/{0}/comments/{1}", {projectId, commentId}), std::move(callback));
}

void SocialApi::SendCommentLike(const std::string& projectId, const std::string& commentId, Done callback) {
    Send(WebRequestMethod::POST, Address("/projects/{0}/comments/{1}/like", {projectId, commentId}),
         std::move(callback));
}

// ---- Likes ----

void SocialApi::SendLike(const Project& projectData, bool like, Done callback) {
    const std::string id = projectData->RemoteId();
    // This request doesn't go through Send, so the missing id has to be caught here. It also keeps
    // an empty key out of the map.
    if (id.empty()) return callback(false);
    // A repeated like is only logged; the request still goes out.
    if (const auto cached = likeByProjectCache->find(id); cached != likeByProjectCache->end() && cached->second == like)
        Log::Error("Like: conflict with cached value");
    (*likeByProjectCache)[id] = like;
    ServerApi::SendAnonymousRequest(Address(like ? "/projects/{0}/like/" : "/projects/{0}/unlike/", {id}),
                                    [id, like, callback, asked = UserProfile::SignOuts()](bool success, int status) {
                                        if (!success) {
                                            // The entry was changed before the request, so a
                                            // failure turns it back. If the count was 2 when
                                            // asking and is 3 now, the map is no longer this
                                            // person's and stays as it is.
                                            if (asked == UserProfile::SignOuts()) (*likeByProjectCache)[id] = !like;
                                            NotificationBox::Show(status == 404 ? "#ProjectIsGone" : kFailed, true);
                                        }
                                        callback(success);
                                    });
}

void SocialApi::GetProjectLikes(const Project& projectData,
                                std::function<void(const std::optional<UserTopInfo::List>&)> callback) {
    const std::string id = projectData->RemoteId();
    const bool isOwn = OwnerOf(*projectData)->IsCurrent();
    // Both refusals come before any request, and give no value rather than an empty list.
    if (!isOwn || id.empty()) {
        NotificationBox::Show(isOwn ? kFailed : "Method is supported only for user's own projects", true);
        return callback({});
    }
    const auto take = [id, callback](const Json& list) {
        if (list.is_null()) return callback({});
        // Whether the user is among these likers replaces the cached like, whatever it was.
        UserTopInfo::List likers;
        for (const Json& entry : list) likers.push_back(UserTopInfo::FixCurrent(UserTopInfo::Deserialize(entry)));
        (*likeByProjectCache)[id] = std::ranges::any_of(likers, [](const auto& liker) { return liker->IsCurrent(); });
        callback(likers);
    };
    ServerApi::GetAuthorizedRequest(Address("/projects/{0}/likes/", {id}), JsonKind::List, take, "Get likes error");
}

// When the cache agrees with `liked`, the count already includes the user's choice. Otherwise it
// moves by one: not liked with 7 becomes liked with 8. The sum is made in 64 bits and clamped, so
// 0 doesn't become -1 and the largest int doesn't overflow.
SocialApi::Likes SocialApi::GetValidLikes(const std::string& projectId, bool liked, int likesCount) {
    const auto cached = likeByProjectCache->find(projectId);
    if (cached == likeByProjectCache->end() || cached->second == liked) return {liked, likesCount};
    return {cached->second, int(std::clamp<int64_t>(int64_t(likesCount) + (cached->second ? 1 : -1), 0, INT32_MAX))};
}

void SocialApi::ForgetLikes() { likeByProjectCache->clear(); }

// ---- Following ----

void SocialApi::FollowProfile(const Ref<UserTopInfo>& user, bool follow, Done callback) {
    // Following oneself is refused, while unfollowing oneself is let through.
    if (user->id.empty() || (follow && user->IsCurrent()) || !user->loggedIn) return callback(false);
    const std::string id = user->UserId();
    Send(WebRequestMethod::POST, Address(follow ? "/accounts/{0}/follow" : "/accounts/{0}/unfollow", {id}),
         [id, follow, callback, asked = UserProfile::SignOuts()](bool success) {
             // Unlike a like, this is recorded only once the server has accepted it.
             if (success && asked == UserProfile::SignOuts()) AddOrRemoveFollowing(id, follow);
             callback(success);
         });
}

// The list is parsed again only when the profile's text differs from the last one seen, which also
// covers a change of account. The reference is to one shared vector that a later call may refill,
// so copy it before changing the followings.
const std::vector<std::string>& SocialApi::FollowingIds() {
    static auto& text = *new std::string();
    static auto& ids = *new std::vector<std::string>();
    if (const std::string& now = UserProfile::Current().followings; now != text) {
        text = now;
        // Empty text is handled apart, so that following nobody counts as 0 ids.
        ids = text.empty() ? std::vector<std::string>() : Split(text, ",");
    }
    return ids;
}

int SocialApi::FollowingCount() { return UserProfile::Current().IsAuthenticated() ? int(FollowingIds().size()) : 0; }

bool SocialApi::IsFollowing(const Ref<UserTopInfo>& user) {
    const auto& ids = FollowingIds();
    return user && std::ranges::find(ids, user->UserId()) != ids.end();
}

void SocialApi::AddOrRemoveFollowing(const std::string& userId, bool follow) {
    // Works on a copy, because SetFollowings changes the text that FollowingIds is parsed from.
    std::vector<std::string> ids = FollowingIds();
    // Removing first prevents a duplicate and moves a repeated follow to the front: with "a,b,c",
    // following b gives "b,a,c" and unfollowing it gives "a,c".
    if (const auto listed = std::ranges::find(ids, userId); listed != ids.end()) ids.erase(listed);
    if (follow) ids.insert(ids.begin(), userId);
    UserProfile::Current().SetFollowings(Join(ids, ","));
}

// ---- Reports ----

void SocialApi::SendCommentReport(const std::string& projectId, const std::string& commentId, const std::string& reason,
                                  Done callback) {
    Report(Address("/projects/{0}/comments/{1}/report", {projectId, commentId}), reason, std::move(callback));
}

void SocialApi::SendProjectReport(const std::string& projectId, const std::string& reason, Done callback) {
    Report(Address("/projects/{0}/report", {projectId}), reason, std::move(callback));
}

void SocialApi::SendProfileReport(const std::string& accountId, const std::string& reason, Done callback) {
    Report(Address("/accounts/{0}/report", {accountId}), reason, std::move(callback));
}

void SocialApi::Tell(bool success) {
    if (UserProfile::Current().IsAuthenticated()) NotificationBox::Show(success ? "Done" : kFailed, !success);
}

}  // namespace app
