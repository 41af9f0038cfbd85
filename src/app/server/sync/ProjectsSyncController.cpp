#include "app/server/sync/ProjectsSyncController.h"

#include "app/server/account/UserProfile.h"
#include "app/server/sync/ProjectsSyncApi.h"
#include "app/server/sync/SyncLedger.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/shell/Screens.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/PerRun.h"
#include "engine/base/Text.h"

namespace app {

namespace {

using SyncStatus = ProjectsSyncController::SyncStatus;

struct State {
    SyncStatus status = SyncStatus::Pending;
    std::string progressText;
    std::optional<double> endedAt;
    int64_t seenOnClock = 0;       // which goes on while the computer sleeps
    std::optional<double> wokeAt;  // since the last one that succeeded
};

State& Now() {
    static PerRun<State> state;
    return *state;
}

void SetStatus(SyncStatus status) {
    Now().progressText.clear();
    Now().status = status;
}

Routine Syncing(int signOuts) {
    bool success = false;
    try {
        co_await ProjectsSyncApi::Sync([](const std::string& text) { Now().progressText = text; },
                                       [&](bool isDone) { success = isDone; });
    } catch (const std::exception& error) {
        Log::Exception(error, "Synchronising");
    }
    const bool isForThem = signOuts == UserProfile::SignOuts();
    Now().endedAt = isForThem ? std::optional(Frame::Now()) : std::nullopt;  // the next person's begins at once
    if (success) Now().wokeAt.reset();
    SetStatus(success && isForThem ? SyncStatus::Ready : SyncStatus::Pending);
}

std::string ThisPerson() {
    const UserProfile& profile = UserProfile::Current();
    const std::string person = Concat(profile.ServerUserId(), " ", profile.fullName);
    return person == " " ? "" : person;  // else nobody would ever be that one
}

// A change that hasn't reached the backend waits for the next sync, and is seen to.
void NoteChange(bool isSent) {
    if (!isSent && Now().status == SyncStatus::Ready) SetStatus(SyncStatus::Pending);
}

// Or minutes in which nothing was seen.
void NoticeSleep() {
    if (Main::IsPaused()) return;
    const int64_t before = std::exchange(Now().seenOnClock, Clock::UtcNow());
    if (before && Now().seenOnClock - before > ProjectsSyncController::SyncIntervalSeconds * Clock::kTicksPerSecond)
        Now().wokeAt = Frame::Now();
}

bool IsDue() {
    constexpr int kInterval = ProjectsSyncController::SyncIntervalSeconds, kUntilNetwork = 10;
    const auto [endedAt, wokeAt] = std::pair(Now().endedAt, Now().wokeAt);
    const double now = Frame::Now();
    if (!endedAt) return true;
    if (wokeAt && now - *wokeAt < kInterval) return now - std::max(*endedAt, *wokeAt) > kUntilNetwork;
    return now - *endedAt > kInterval;
}

// The editor needs none, but for what another device has made of its project while nobody was at this one.
bool IsWatched() {
    const bool wasAlone = Now().wokeAt || Main::IdleTime() > ProjectsSyncController::SyncIntervalSeconds;
    return Screens::IsShown(Screens::Home) || (wasAlone && Screens::IsShown(Screens::Editor));
}

bool TakesPart(const Ref<ProjectData>& record) {
    return record && !record->IsPhoto() && ProjectsSyncController::SyncAllowed();
}

}  // namespace

bool ProjectsSyncController::SyncAllowed() { return UserProfile::Current().IsAuthenticated(); }

bool ProjectsSyncController::WaitingForSync() {
    NoticeSleep();
    return SyncAllowed() && ServerApi::HasBackend() && Status() != SyncStatus::InProcess && IsDue() && IsWatched();
}

void ProjectsSyncController::Start() {
    if (Status() == SyncStatus::InProcess || !SyncAllowed()) return;
    SetStatus(SyncStatus::InProcess);
    UserProfile::SaveChanges(true,
                             [asked = UserProfile::SignOuts()] { StartRoutine(ServerApi::Host(), Syncing(asked)); });
}

void ProjectsSyncController::StartForOpening() {
    constexpr int kJustNow = 5;  // seconds
    NoticeSleep();
    const bool isOld = Status() == SyncStatus::Ready && Now().endedAt && Frame::Now() - *Now().endedAt > kJustNow;
    if ((Now().wokeAt || isOld) && ServerApi::HasBackend()) Start();
}

SyncStatus ProjectsSyncController::Status() { return Now().status; }
const std::string& ProjectsSyncController::ProgressText() { return Now().progressText; }

void ProjectsSyncController::ProjectChanges(ProjectData& record) {
    if (record.IsPhoto() || !SyncAllowed()) return;
    // What somebody goes on with is theirs, beside what the other one has.
    if (WaitsForSomebodyElse(record)) record.remoteId.clear();
    record.waitsFor = ThisPerson();
}

void ProjectsSyncController::ProjectSaved(const Ref<ProjectData>& record) {
    if (!TakesPart(record) || WaitsForSomebodyElse(*record)) return;
    const bool isThere = SyncLedger::VersionOf(record->remoteId) == record->updated;  // but perhaps not its picture
    StartRoutine(ServerApi::Host(),
                 isThere ? ProjectsSyncApi::SendPicture(record) : ProjectsSyncApi::ProjectSaved(record, NoteChange));
}

void ProjectsSyncController::ProjectRemoved(const Ref<ProjectData>& record) {
    if (!TakesPart(record)) return;
    record->waitsFor = ThisPerson();  // it may be somebody else's, and the backend out of reach until that one is back
    StartRoutine(ServerApi::Host(), ProjectsSyncApi::ProjectRemoved(record, NoteChange));
}

void ProjectsSyncController::ForgetServerIds(const std::string& formerAccount) {
    for (const auto& record : MyProjectsStorage::Instance().Projects()) {
        if (record->IsPhoto() || record->isDeleted) continue;
        SyncLedger::Forget(std::exchange(record->remoteId, ""));
        if (record->waitsFor.starts_with(formerAccount + " ")) record->waitsFor = ThisPerson();
        ProjectStorage::SaveMetadata(*record);
    }
    Settings::SetPublishedCustomImages({});
}

// People change their names, and a backend that has lost its data gives them another id.
bool ProjectsSyncController::WaitsForSomebodyElse(const ProjectData& record) {
    if (record.waitsFor.empty()) return false;
    const UserProfile& profile = UserProfile::Current();
    const size_t end = record.waitsFor.find(' ');
    const std::string id = record.waitsFor.substr(0, end), name = record.waitsFor.substr(end + 1);
    return (id.empty() || id != profile.ServerUserId()) && (name.empty() || !EqualIgnoringCase(name, profile.fullName));
}

}  // namespace app
