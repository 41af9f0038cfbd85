/*
 * Gives each kind of notification its stored name, its wording, its picture and what a click on it
 * does. Type and MakeOfType go through one table in both directions, so a notification can be
 * written and made again. Those about a project hold the local record if there is one, otherwise a
 * bare record with the remote id and the sender as owner. LoadThumbnail finds the picture from
 * that, and for a rendered photo it also saves the result into the project, which is why its click
 * loads before navigating.
 */
#include "app/social/notifications/NotificationTypes.h"

#include <nlohmann/json.hpp>

#include "app/gallery/screens/GalleryNavigation.h"
#include "app/server/api/ProjectsApi.h"
#include "app/shell/LateAnswer.h"
#include "app/social/api/SocialRequests.h"
#include "app/social/notifications/NewDesignsAvailableNotification.h"
#include "app/social/notifications/NotificationPolls.h"
#include "app/social/profile/ProfileNavigation.h"
#include "app/social/widgets/SocialParts.h"
#include "document/core/CacheProvider.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "document/core/TextureUtils.h"
#include "document/storage/MyProjectsStorage.h"
#include "document/storage/ProjectStorage.h"
#include "engine/base/Log.h"

namespace app {

using namespace document;
using social::BoldName;

namespace {

void LoadPicture(ProjectData& record, const Notification::Thumbnail& callback) {
    // Answers with a texture and no bytes, whereas cached and fetched pictures come as bytes and
    // no texture. Receivers have to handle both.
    record.LoadTextureAsync([callback](Ref<Texture> picture) { callback("", std::move(picture)); }, false, false);
}

// Of a picture that was fetched for somebody else's project. Empty when it can't be read.
std::string KeepThumbnail(ProjectData& record, const std::string& cacheKey) {
    // Takes the full picture out of the record, so only the smaller thumbnail stays in memory.
    // Without a screenshot the bytes are empty and no picture results.
    const auto picture = TextureUtils::LoadFromBytes(std::exchange(record.screenshot, {}).value_or(""));
    if (!picture || picture->IsEmpty()) return "";
    ProjectStorage::ResizeIfNeed(*picture, record.ThumbnailMaxWidth());
    record.thumbnail = TextureUtils::SaveAsJpeg(picture);
    CacheProvider::SaveItem(cacheKey, *record.thumbnail, true);
    return *record.thumbnail;
}

// What is stored and sent: names that stay, whatever the classes are called.
struct Kind {
    std::string_view name;
    const std::type_info* type;
    Ref<Notification> (*make)();
};
template <class T>
Kind Named(std::string_view name) {
    return {name, &typeid(T), []() -> Ref<Notification> { return Make<T>(); }};
}
// A new class needs a row here, or Type throws for it. Changing a name makes notifications stored
// under the old one unknown.
const Kind kKinds[] = {
    Named<ProjectBaseNotification>("ProjectBase"),
    Named<ProjectLikedNotification>("ProjectLiked"),
    Named<ProjectCommentedNotification>("ProjectCommented"),
    Named<CommentLikedNotification>("CommentLiked"),
    Named<ProjectRenderedNotification>("ProjectRendered"),
    Named<FollowedUserPublishedNewProjectNotification>("FollowedUserPublishedNewProject"),
    Named<FollowedNotification>("Followed"),
    Named<NewDesignsAvailableNotification>("NewDesignsAvailable"),
};

}  // namespace

std::string Notification::Type() const {
    // Compares the exact class of the object, so a derived class isn't taken for its base,
    // ProjectBase for instance.
    for (const Kind& kind : kKinds)
        if (*kind.type == typeid(*this)) return std::string(kind.name);
    throw std::logic_error(ClassName(*this) + " has no name to be stored under");
}

Ref<Notification> Notification::MakeOfType(const std::string& type) {
    for (const Kind& kind : kKinds)
        if (kind.name == type) return kind.make();
    // Only a warning: the name comes from stored or sent data, which may know kinds that this
    // program doesn't. Callers must expect null.
    Log::Warning("Unknown notification type: " + type);
    return nullptr;
}

// ---- About a project ----

void ProjectBaseNotification::SetRemoteProject(const std::string& remoteId) {
    project = Make<ProjectData>();
    project->remoteId = remoteId;
    // Sender() must already give its answer here, which is why Of sets rawSender before calling
    // this.
    project->owner = Sender();
}

void ProjectBaseNotification::DeserializeInner(const Dictionary& dictionary) {
    Notification::DeserializeInner(dictionary);
    std::optional<std::string> projectId;
    // Without an id the project stays null, which Click, LoadThumbnail and SerializeInner allow
    // for.
    if (!TryGetValue(dictionary, "projectId", projectId) || !projectId || projectId->empty()) return;
    // The record on this device comes first, since it may have its own picture and rendering
    // status.
    project = MyProjectsStorage::Instance().GetProjectById(*projectId);
    if (!project) SetRemoteProject(*projectId);
}

void ProjectBaseNotification::SerializeInner(Dictionary& dictionary) const {
    Notification::SerializeInner(dictionary);
    if (project) dictionary["projectId"] = project->Id();
}

void ProjectBaseNotification::Click() {
    if (!project || project->remoteId.empty()) return;
    if (ShowPhotoInFullScreen()) NavigatePhoto(project->remoteId, ShowCommentsOnNavigate());
    else NavigatePhotoInStream(project->remoteId, ShowCommentsOnNavigate());
}

// Tries the nearest source first. Somebody else's project uses its thumbnail, then the cache; a
// local one that isn't pending uses its own texture. Only a pending local record or an unknown
// picture is downloaded. Where there is no picture, the callback still gets "" and null, as a
// toast is started from it.
void ProjectBaseNotification::LoadThumbnail(Thumbnail callback) {
    if (!project) return callback("", nullptr);
    const Ref<ProjectData> local = MyProjectsStorage::Instance().GetProject(*project);
    if (local && local->isDeleted) return callback("", nullptr);
    // KeepThumbnail saves under the same key, so a picture that was fetched once is found here the
    // next time.
    const std::string key = "[projects]/" + project->remoteId;
    if (!local) {
        if (const auto bytes = project->thumbnail ? project->thumbnail : CacheProvider::GetItem(key))
            return callback(*bytes, nullptr);
    } else if (local->renderingStatus != RenderingStatus::Pending) {
        return LoadPicture(*local, callback);
    }

    // Begins the photo poll's period anew, so it doesn't soon ask about a record whose picture is
    // just being fetched.
    RenderingNotificationController::ResetTimer();
    const Ref<ProjectData> record = local ? local : project;
    // Runs after a successful download. Another's picture is shrunk and cached, while a local one
    // is saved into its project first and then loaded from there.
    const auto take = [record, isLocal = bool(local), key, callback] {
        if (!isLocal) return callback(KeepThumbnail(*record, key), nullptr);
        MyProjectsStorage& storage = MyProjectsStorage::Instance();
        // It may have been deleted meanwhile.
        if (record->isDeleted || !storage.GetProject(*record) || !storage.SaveRenderedProjectData(record))
            return callback("", nullptr);
        LoadPicture(*record, callback);
    };
    // One's own picture is fetched from "url", that of others from "big_thumb_url". A project on
    // this device counts as one's own.
    const bool isOwn = local || social::OwnerOf(*project)->IsCurrent();
    ProjectsApi::DownloadProjectImage(record, isOwn ? "url" : "big_thumb_url",
                                      [take, callback](const std::string& error) {
                                          if (error.empty()) return take();
                                          Log::Warning("Unable to download project photo: " + error);
                                          callback("", nullptr);
                                      });
}

// ---- Likes and comments ----

std::string ProjectLikedNotification::Worded(const UserTopInfo::List& users) {
    // `users` must not be empty. One gets the singular text; for three the text gets the names of
    // the first two and "3", the count of all, not of those left over.
    if (users.size() == 1) return I18n::Translate("#LikeNotificationMessage", {BoldName(*users[0]), ""});
    return I18n::Translate("#LikeNotificationMessageMultiple",
                           {BoldName(*users[0]), BoldName(*users[1]), std::to_string(users.size()), ""});
}

std::string ProjectCommentedNotification::Worded(const UserTopInfo::List& users) {
    // Names only the first, however many have commented.
    return I18n::Translate("#CommentNotificationMessage", {BoldName(*users[0]), ""});
}

std::string CommentLikedNotification::Worded(const UserTopInfo::List& users) {
    if (users.size() == 1) return I18n::Translate("#LikeCommentNotificationMessage", {BoldName(*users[0])});
    return I18n::Translate("#LikeCommentNotificationMessageMultiple",
                           {BoldName(*users[0]), BoldName(*users[1]), std::to_string(users.size())});
}

// ---- A photo ----

Ref<ProjectRenderedNotification> ProjectRenderedNotification::Of(const std::string& remoteId) {
    const auto made = Make<ProjectRenderedNotification>();
    // The remote id serves as the notification's id, so the store accepts one per photo, however
    // often it is reported.
    made->id = remoteId;
    made->rawSender = UserTopInfo::QuenderbyUser();
    made->project = MyProjectsStorage::Instance().GetProjectById(remoteId);
    if (!made->project) made->SetRemoteProject(remoteId);
    return made;
}

// True until a finished photo has been opened through Click once. NotificationController passes
// the opposite on to the toast.
bool ProjectRenderedNotification::Required() const { return !Settings::RenderingCompeteNotificationShowed(); }

void ProjectRenderedNotification::Click() {
    const auto answer = LateAnswer::Await();
    // For a pending local project this downloads and saves the photo, so it is there when the
    // screen opens. The result is ignored: a failed load still goes on to the answer.
    LoadThumbnail([self = Ref(this), answer](const std::string&, const Ref<Texture>&) {
        answer->Open([self] {
            Settings::RenderingCompeteNotificationShowed.Set(true);
            // Named with its class to reach the base version. A plain Click() would come back here
            // and load again.
            self->ProjectBaseNotification::Click();
        });
    });
}

std::string ProjectRenderedNotification::DefaultMessage() const {
    return I18n::Translate("#RenderingCompleteMessageBox_Title");
}

// ---- Following ----

void FollowedUserPublishedNewProjectNotification::Click() { NavigateUserProfile(Sender()); }

std::string FollowedUserPublishedNewProjectNotification::DefaultMessage() const {
    return I18n::Translate("#PublishedNotificationMessage", {BoldName(*Sender())});
}

std::string FollowedNotification::DefaultMessage() const {
    return I18n::Translate("#FollowedNotificationMessage", {BoldName(*Sender())});
}

}  // namespace app
