/*
 * Takes notifications from the mailbox, push messages, the photo poll and reminders, stores each
 * one, and then shows it as a toast, opens it, or leaves it in the store. NotificationStorage
 * decides what is new: when AddNotification returns false, nothing is shown or opened. A toast
 * takes two steps, first its picture, then a routine that waits for its turn, so the store is
 * asked again just before showing. The On... methods mark stored notifications as read once their
 * subject has been looked at elsewhere. The push methods run the caller's action whether or not a
 * token results.
 */
#include "app/social/notifications/NotificationController.h"

#include "app/server/account/UserProfile.h"
#include "app/server/services/FirebaseController.h"
#include "app/shell/App.h"
#include "app/social/api/SocialRequests.h"
#include "app/social/notifications/LocalNotificationController.h"
#include "app/social/notifications/NewDesignsAvailableNotification.h"
#include "app/social/notifications/NotificationPolls.h"
#include "app/social/notifications/NotificationStorage.h"
#include "app/social/notifications/NotificationTypes.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/NotificationPrompt.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Device.h"
#include "document/core/TextureUtils.h"
#include "document/model/RoomTypes.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Frame.h"
#include "engine/base/PerRun.h"
#include "engine/native/Native.h"

namespace app {

namespace {

constexpr double kToastSpacing = 1;  // seconds

// Shared by the waiting Toasting routines: the first to pass the test sets it anew, which holds
// back the others for another second. Empty until the first toast of a run, which therefore
// doesn't wait.
PerRun<std::optional<double>> lastShownAt;
PerRun<bool> hasOfferedPush;

Routine Toasting(Ref<Notification> notification, std::string picture) {
    while (*lastShownAt && Frame::Now() - **lastShownAt < kToastSpacing) co_await NextFrame();
    // Read after the wait, not before: the list may change in any frame, and no co_await follows
    // that could make this reference stale.
    const auto& stored = NotificationStorage::GetNotifications();
    if (std::ranges::find(stored, notification) == stored.end()) co_return;  // its owner has signed out
    lastShownAt = Frame::Now();
    NotificationButton::Show(
        notification->Text(), picture, [notification] { notification->DoClick(); }, !notification->Required());
}

// Goes through the stored notifications of type T, or derived from it, that meet the predicate.
// As<T>() gives null for other types, so the predicate sees only T.
template <class T, class Predicate>
void MarkAsRead(Predicate&& predicate) {
    for (const auto& stored : NotificationStorage::GetNotifications())
        if (const auto notification = stored.As<T>(); notification && predicate(*notification))
            notification->MarkAsRead();
}

// Notifications know a project by its remote id, so one without an id or unpublished can't be
// matched and is left alone.
bool IsPublic(const Ref<IProjectData>& project) {
    return project && !project->RemoteId().empty() && project->Published();
}

Ref<UserTopInfo> SampleUser(const char* id, const char* name) {
    const auto user = Make<UserTopInfo>();
    user->id = id, user->name = name;
    return user;
}

// Raised also when the token comes long after the question.
Routine NotingToken() {
    // The event is raised from a routine a frame later, not from inside the native callback.
    co_await NextFrame();
    NotificationController::PushPermissionsReceived.Raise();
}

}  // namespace

void NotificationController::Init() {
    // Must come first: it replaces the whole state of the store, so anything added earlier would
    // be lost. The debug samples and the polls below add to it.
    NotificationStorage::Init();
    if (Settings::IsDebug()) AddDebugNotifications();
    LocalNotificationController::Init();
    RenderingNotificationController::Init();
    ProfileNotificationController::Init();
    Native::PushTokenReceived.Subscribe(ServerApi::Host(),
                                        [](const std::string&) { StartRoutine(ServerApi::Host(), NotingToken()); });
}

void NotificationController::ResetTimers() {
    ProfileNotificationController::ResetTimer();
    RenderingNotificationController::ResetTimer();
}

// ---- Coming in ----

void NotificationController::ProcessProfileNotification(const Ref<Notification>& notification, bool isLaunch) {
    if (!notification) return;
    // While the application is running everything is shown. At a launch only what
    // AlwaysShowNotification picks is shown, so a full mailbox doesn't become a row of toasts.
    if (!isLaunch || AlwaysShowNotification(*notification)) ShowNotification(notification);
    else NotificationStorage::AddNotification(notification);
}

bool NotificationController::AlwaysShowNotification(const Notification& notification) {
    // The cast gives null for other types, which makes the answer false. A finished photo counts
    // only if its project is found on this device.
    const auto* rendered = dynamic_cast<const ProjectRenderedNotification*>(&notification);
    return rendered && rendered->project && MyProjectsStorage::Instance().GetProject(*rendered->project);
}

void NotificationController::ProcessLocalNotification(const Ref<Notification>& notification, bool isLaunch) {
    // At a launch the tap has already happened outside the application, so a toast would ask for a
    // second one.
    if (isLaunch) ClickNotification(notification);
    else ShowNotification(notification);
}

void NotificationController::ClickNotification(const Ref<Notification>& notification) {
    // Stored before it is opened, so it is in the list even if navigation has to wait. The lambda
    // holds its own reference until then.
    if (notification && NotificationStorage::AddNotification(notification))
        App::CheckIsReadyForNavigate([notification] { notification->DoClick(); });
}

void NotificationController::ShowNotification(const Ref<Notification>& notification) {
    // Storing comes before logging and loading, so a notification that arrives twice, say by push
    // and by mailbox under one id, is logged and shown once.
    if (!notification || !NotificationStorage::AddNotification(notification)) return;
    AppAnalytics::LogEvent(notification->Type(), "ShowNotification");
    notification->LoadThumbnail([notification](const std::string& bytes, const Ref<Texture>& texture) {
        // The toast takes its picture as encoded bytes, whereas LoadThumbnail may answer with a
        // texture instead. Bytes are passed on as they are; only without them is the texture
        // encoded.
        StartRoutine(ServerApi::Host(),
                     Toasting(notification, bytes.empty() ? TextureUtils::SaveAsJpeg(texture) : bytes));
    });
}

// ---- Seen elsewhere ----

void NotificationController::OnProfileVisited(const Ref<UserTopInfo>& user) {
    // One's own profile says nothing about the people one follows.
    if (!user || user->IsCurrent()) return;
    MarkAsRead<FollowedUserPublishedNewProjectNotification>(
        [&](const Notification& each) { return each.Sender()->id == user->id; });
}

void NotificationController::OnProjectViewed(const Ref<IProjectData>& project) {
    // Only for the user's own project: viewing somebody else's leaves the likes unread.
    if (!IsPublic(project) || !social::OwnerOf(*project)->IsCurrent()) return;
    MarkAsRead<ProjectLikedNotification>([&](const auto& each) { return each.IsAbout(project->RemoteId()); });
}

void NotificationController::OnProjectCommentsViewed(const Ref<IProjectData>& project) {
    if (!IsPublic(project)) return;
    // Unlike OnProjectViewed there is no test for the owner, so notifications about comments on
    // another person's project are marked too.
    const auto isAboutIt = [&](const ProjectBaseNotification& each) { return each.IsAbout(project->RemoteId()); };
    MarkAsRead<CommentLikedNotification>(isAboutIt);
    MarkAsRead<ProjectCommentedNotification>(isAboutIt);
}

// ---- Push messages ----

bool NotificationController::HasPushPermissions() { return !UserProfile::DevicePushToken().empty(); }

void NotificationController::RequestPushPermissions(std::function<void()> action) {
    // Nothing to ask on a desktop or with a token at hand: the action runs at once, if there is
    // one.
    if (!Device::IsMobile() || HasPushPermissions()) return action ? action() : void();
    AppAnalytics::LogEvent("Notification", "RequestedPushPermissions");
    FirebaseController::RequestPermissions([action] {
        // Raised before the action and without regard to the answer, as the callback gets none. A
        // listener has to look at HasPushPermissions itself.
        PushPermissionsReceived.Raise();
        if (action) action();
    });
}

void NotificationController::OfferPushForPhoto(std::function<void()> action) {
    // The exchange stands last, so the one offer of a run is used up only on a mobile device
    // without a token. It is used up even if Firebase then turns out to be unavailable. Unlike in
    // RequestPushPermissions, `action` must not be empty here.
    if (!Device::IsMobile() || HasPushPermissions() || std::exchange(*hasOfferedPush, true)) return action();
    FirebaseController::Init([action](bool isAvailable) {
        if (!isAvailable) return action();
        // The prompt answers with the caption of the button, so `yes` must be translated from the
        // same key as the button below. Any other caption counts as a refusal and just goes on
        // with the action.
        const auto answer = [action, yes = I18n::Translate("Ok, sure")](const std::string& caption) {
            caption == yes ? RequestPushPermissions(action) : action();
        };
        NotificationPrompt::Show(I18n::Translate("#RenderingNotify"),
                                 {I18n::Translate("No, thanks"), I18n::Translate("Ok, sure")}, false, answer,
                                 {.activeButton = 2});
    });
}

// ---- Something to look at in debug mode ----

void NotificationController::AddDebugNotifications() {
    const auto first = SampleUser("sample-1", "First Tester"), second = SampleUser("sample-2", "Second Tester");
    const int64_t now = Clock::LocalNow();
    // Rendered projects are preferred; without one, any project will do. If there is none at all,
    // the loop below does nothing.
    MyProjectsStorage::Records projects = MyProjectsStorage::Instance().GetProjects(MyProjectType::Render, {});
    if (projects.empty()) projects = MyProjectsStorage::Instance().Projects();

    for (int i = 0; i < 5 && !projects.empty(); i++) {
        UserTopInfo::List senders{UserTopInfo::QuenderbyUser(), first, second};
        Random::Shuffle(senders);
        // Next(n) stays below n, as its use as an index below shows, so one or two of the three
        // shuffled senders remain.
        senders.resize(size_t(1 + Random::Next(2)));
        // A day from 1 to 4 in March or April of the current year, to fill the older headings of
        // the list.
        const int64_t date = Clock::Join({Clock::Split(now).year, 3 + Random::Next(2), 1 + Random::Next(4)});
        const std::string& id = projects[size_t(Random::Next(int(projects.size())))]->remoteId;
        // A project that was never sent has no remote id. Its turn is skipped, so fewer than five
        // may be added.
        if (id.empty()) continue;
        // A single sender always gives a comment; two give a comment in two cases of three,
        // otherwise a like. So about five in six are comments.
        if (senders.size() == 1 || Random::Next(3) > 0)
            NotificationStorage::AddNotification(ProjectCommentedNotification::Create(id, date, senders));
        else NotificationStorage::AddNotification(ProjectLikedNotification::Create(id, date, senders));
    }
    NotificationStorage::AddNotification(ProjectLikedNotification::Create("sample-project", now, {first}));

    const auto followed = Make<FollowedNotification>();
    followed->rawSender = second;
    // Exactly at the age limit of the store: it is listed in this run and dropped when the store
    // is next read.
    followed->date = now - 14 * Clock::kTicksPerDay;
    followed->message = second->Name() + " started following you";
    NotificationStorage::AddNotification(followed);
    NotificationStorage::AddNotification(
        NewDesignsAvailableNotification::For({.roomType = RoomTypes::Kitchen}, now - Clock::kTicksPerDay));
}

}  // namespace app
