/*
 * Asks the server for new mailbox entries and for the photos that are still being rendered, and
 * hands the results to NotificationController. Each poll has a Period that restarts whenever it
 * asks. The mailbox allows one request at a time, guarded by isAsking, and isOutdated makes an
 * answer for the previous user be thrown away and asked for again. The photo poll goes over the
 * local records, and since its answers come later, each record is tested again before anything is
 * done with it.
 */
#include "app/social/notifications/NotificationPolls.h"

#include <nlohmann/json.hpp>

#include "app/server/account/AccountApi.h"
#include "app/server/account/UserProfile.h"
#include "app/server/api/ProjectsApi.h"
#include "app/shell/Main.h"
#include "app/social/notifications/NotificationController.h"
#include "app/social/notifications/NotificationStorage.h"
#include "app/social/notifications/NotificationTypes.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Frame.h"
#include "engine/base/PerRun.h"

namespace app {

using namespace document;

namespace {

// By the frames' time, which stands still while the machine sleeps, and by the clock, which may be turned back.
class Period {
public:
    bool IsOver(double minutes) const {
        const double byClock = double(Clock::UtcNow() - beganAt_) / Clock::kTicksPerSecond;
        // The larger of the two counts. After ten minutes of sleep the frames may show 5 seconds
        // but the clock 605, so two minutes are over. With the clock set back an hour its count is
        // negative, and the frames decide.
        return std::max(byClock, Frame::Now() - beganInFrames_) > minutes * 60;
    }
    void Begin() { beganAt_ = Clock::UtcNow(), beganInFrames_ = Frame::Now(); }

private:
    // A Period that has not begun counts from zero on the clock, so it is over at once.
    int64_t beganAt_ = 0;
    double beganInFrames_ = 0;
};

PerRun<Period> mailbox, renders;
// A request is on its way; and somebody else has signed in or out since it left.
PerRun<bool> isAsking, isOutdated;

Routine AskingMailbox(bool isLaunch) {
    co_await NextFrame();
    co_await EndOfFrame();
    // Cleared only as the request leaves: a change of user during the wait above is already
    // covered by it.
    isOutdated = false;
    AccountApi::RequestProfileNotifications([isLaunch, asked = UserProfile::SignOuts()](const Json& list) {
        // Before anything else, or the repeated check in the next line would find the flag still
        // set and return.
        isAsking = false;
        if (isOutdated) return ProfileNotificationController::CheckNotificationMailbox(true);
        if (asked != UserProfile::SignOuts()) return;  // it is asked again once the sign-out is complete
        // An entry that gives no notification is ignored by ProcessProfileNotification.
        for (const Json& entry : list)
            NotificationController::ProcessProfileNotification(Notification::FromDictionary(entry), isLaunch);
    });
}

bool IsAwaited(const Ref<ProjectData>& record) {
    return !record->remoteId.empty() && !record->isDeleted && record->renderingStatus == RenderingStatus::Pending;
}

// Without its picture it isn't told, and stays awaited.
void TakePhoto(const Ref<ProjectData>& record) {
    // Tested again because the answer comes later: the record may have been deleted or finished
    // since the question.
    if (!IsAwaited(record) || !MyProjectsStorage::Instance().GetProject(*record)) return;
    const auto notification = ProjectRenderedNotification::Of(record->remoteId);
    notification->LoadThumbnail([notification](const std::string& bytes, const Ref<Texture>& texture) {
        // Passed on as not at launch, so it is shown as a toast and not opened.
        if (!bytes.empty() || texture) NotificationController::ProcessLocalNotification(notification, false);
    });
}

void GiveUp(const Ref<ProjectData>& record) {
    // As in TakePhoto. A record that was deleted meanwhile must not bring up an error message.
    if (!IsAwaited(record) || !MyProjectsStorage::Instance().GetProject(*record)) return;
    MyProjectsStorage::Instance().Delete(record, true);
    NotificationBox::Show("#RenderingError", true);
}

}  // namespace

// ---- The mailbox ----

void ProfileNotificationController::Init() {
    isAsking = false;
    CheckNotificationMailbox(true);
    Main::AppLoadedOrResumed.Subscribe(ServerApi::Host(), [] { CheckNotificationMailbox(true); });
    UserProfile::UserIdChanged.Subscribe(ServerApi::Host(), [] {
        // Set before the check. If a request is under way, the check returns at once and its
        // answer sees the flag and asks again. If none is, the check asks now and the routine
        // clears the flag.
        isOutdated = true;
        CheckNotificationMailbox(true);
    });
}

int ProfileNotificationController::CheckPeriodInMinutes() { return UserProfile::Current().IsAuthenticated() ? 2 : 10; }

void ProfileNotificationController::CheckPendingNotifications() {
    if (ServerApi::HasBackend() && mailbox->IsOver(CheckPeriodInMinutes())) CheckNotificationMailbox(false);
}

void ProfileNotificationController::CheckNotificationMailbox(bool isLaunch) {
    // The backend is tested first, since the exchange sets isAsking and without a request nothing
    // would clear it.
    if (!ServerApi::HasBackend() || std::exchange(*isAsking, true)) return;
    ResetTimer();
    StartRoutine(ServerApi::Host(), AskingMailbox(isLaunch));
}

void ProfileNotificationController::ResetTimer() { mailbox->Begin(); }

// ---- Photos ----

void RenderingNotificationController::Init() {
    if (Settings::IsDebug())
        for (const auto& record : MyProjectsStorage::Instance().GetProjects(MyProjectType::Render, {}))
            if (!record->remoteId.empty())
                NotificationStorage::AddNotification(ProjectRenderedNotification::Of(record->remoteId));
    // A fresh Period is over at once, so the next call from the main loop asks without waiting
    // half a minute.
    Main::AppLoadedOrResumed.Subscribe(ServerApi::Host(), [] { renders = Period(); });
}

void RenderingNotificationController::CheckPendingNotifications() {
    if (!ServerApi::HasBackend() || !renders->IsOver(CheckForRendersPeriodEachMinutes)) return;
    ResetTimer();
    // Goes over a copy, as GiveUp deletes from the storage and would otherwise disturb the loop if
    // an answer came at once.
    for (const auto& record : MyProjectsStorage::Records(MyProjectsStorage::Instance().Projects()))
        if (IsAwaited(record))
            ProjectsApi::CheckRenderingIsComplete(
                *record, [record] { TakePhoto(record); }, [record] { GiveUp(record); });
}

void RenderingNotificationController::ResetTimer() { renders->Begin(); }

}  // namespace app
