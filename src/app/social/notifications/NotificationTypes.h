#pragma once

#include "app/social/notifications/Notification.h"
#include "document/core/ReadingOrder.h"
#include "document/storage/ProjectData.h"

// The kinds of notifications that come from the server.
namespace app {

// About one project, whose picture it shows and which a tap opens.
class ProjectBaseNotification : public Notification {
public:
    Ref<document::ProjectData> project;  // may be none

    // A photo that is fetched for it becomes that of the project on this device, which is then finished.
    void LoadThumbnail(Thumbnail callback) override;
    bool IsAbout(const std::string& remoteId) const { return project && project->remoteId == remoteId; }
    // A record of a project that may be only on the server; it is the sender's.
    void SetRemoteProject(const std::string& remoteId);

protected:
    virtual bool ShowCommentsOnNavigate() const { return false; }
    virtual bool ShowPhotoInFullScreen() const { return false; }
    void Click() override;
    void DeserializeInner(const Dictionary& dictionary) override;
    void SerializeInner(Dictionary& dictionary) const override;
};

// What one or more people did with a project of the user's, or with a comment on one.
template <class Self>
class CombinedNotification : public ProjectBaseNotification, public ICombinedNotification {
public:
    // `users`: at least one.
    static Ref<Self> Create(const std::string& projectId, int64_t date, const UserTopInfo::List& users) {
        const auto made = Make<Self>();
        made->rawSender = users[0];
        made->SetRemoteProject(projectId);
        made->date = date;
        made->authors = users;
        made->message = document::ToReadingOrder(Self::Worded(users));
        return made;
    }

protected:
    std::string DefaultMessage() const override { return Self::Worded({Sender()}); }
};

class ProjectLikedNotification final : public CombinedNotification<ProjectLikedNotification> {
public:
    static std::string Worded(const UserTopInfo::List& users);
};

class ProjectCommentedNotification final : public CombinedNotification<ProjectCommentedNotification> {
public:
    static std::string Worded(const UserTopInfo::List& users);

protected:
    bool ShowCommentsOnNavigate() const override { return true; }
};

class CommentLikedNotification final : public CombinedNotification<CommentLikedNotification> {
public:
    static std::string Worded(const UserTopInfo::List& users);

protected:
    bool ShowCommentsOnNavigate() const override { return true; }
};

// An ordered photo is ready. Its id is the project's on the server, so it is told once, whichever way it comes.
class ProjectRenderedNotification final : public ProjectBaseNotification {
public:
    static Ref<ProjectRenderedNotification> Of(const std::string& remoteId);
    // Until the user has opened one.
    bool Required() const override;

protected:
    bool ShowPhotoInFullScreen() const override { return true; }
    void Click() override;
    std::string DefaultMessage() const override;
};

class FollowedUserPublishedNewProjectNotification final : public ProjectBaseNotification {
protected:
    void Click() override;
    std::string DefaultMessage() const override;
};

class FollowedNotification final : public Notification {
protected:
    void Click() override { NavigateToSender(); }
    std::string DefaultMessage() const override;
};

}  // namespace app
