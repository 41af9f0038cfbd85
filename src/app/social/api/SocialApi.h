#pragma once

#include "app/social/api/CommentInfo.h"
#include "document/storage/IProjectData.h"

namespace app {

class OnlineProjectData;

// The backend's calls for what people do with each other's designs, and what this run knows of the user's likes and of
// whom they follow.
//
// Each callback runs once, on the main thread; what asked may be gone by then. Who isn't signed in is asked to, except
// for a like. A missing id fails at once. A failure changes nothing here, and nothing is retried.
class SocialApi {
public:
    using Done = std::function<void(bool success)>;
    using Project = Ref<document::IProjectData>;

    static constexpr int MaxCommentLength = 2000;  // characters

    // ---- Publishing ----
    // The status is 403, without a request, for what isn't the signed-in user's own or isn't on the server.
    static void Publish(Project projectData, bool publish, std::optional<bool> editable,
                        std::function<void(bool success, int status)> callback);
    // The ids of the user's photos that aren't published; none after a failure.
    static void GetPhotos(std::function<void(const std::optional<std::vector<std::string>>& ids)> callback);
    static void DeletePhoto(const Project& projectData, Done callback);

    // ---- Comments ----
    // It gets its id and joins the comments of an online project. One with a bad word does so without being sent or
    // getting an id. Tells the person of a failure.
    static void SendComment(Project projectData, Ref<CommentInfo> comment, Done callback);
    static void EditComment(const std::string& projectId, const CommentInfo& comment, Done callback);
    static void DeleteComment(const std::string& projectId, const std::string& commentId, Done callback);
    static void SendCommentLike(const std::string& projectId, const std::string& commentId, Done callback);

    // ---- Likes ----
    // GetValidLikes knows of it at once, and no longer after a failure, of which the person is told.
    static void SendLike(const Project& projectData, bool like, Done callback);
    // Of the user's own project. None after a failure.
    static void GetProjectLikes(const Project& projectData,
                                std::function<void(const std::optional<UserTopInfo::List>& likers)> callback);
    struct Likes {
        bool liked;
        int likesCount;
    };
    // What the server said of a project, with what the user has done since.
    static Likes GetValidLikes(const std::string& projectId, bool liked, int likesCount);

    // ---- Following ----
    static void FollowProfile(const Ref<UserTopInfo>& user, bool follow, Done callback);
    static const std::vector<std::string>& FollowingIds();
    static int FollowingCount();
    static bool IsFollowing(const Ref<UserTopInfo>& user);

    // ---- Reports. `reason` is one of ReportCommand's words, or empty ----
    static void SendCommentReport(const std::string& projectId, const std::string& commentId, const std::string& reason,
                                  Done callback);
    static void SendProjectReport(const std::string& projectId, const std::string& reason, Done callback);
    static void SendProfileReport(const std::string& accountId, const std::string& reason, Done callback);

    // "Done", or that it didn't work. Nothing to who has just declined to sign in for it.
    static void Tell(bool success);
    // Forgets the likes: they were another person's.
    static void ForgetLikes();

private:
    static void AddOrRemoveFollowing(const std::string& userId, bool follow);
};

}  // namespace app
