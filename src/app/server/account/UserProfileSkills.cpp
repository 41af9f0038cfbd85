// The points, levels and rankings of UserProfile.
#include "app/server/account/AccountApi.h"
#include "app/server/account/AccountHooks.h"
#include "app/server/account/UserProfile.h"
#include "app/shell/App.h"
#include "app/shell/Screens.h"
#include "app/ui/popups/PopupController.h"
#include "engine/base/Clock.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace app {

// The session's count takes the whole amount, while `skills` loses a level's worth whenever a
// level is reached. Rewards are granted after the counting, and saving comes last.
void UserProfile::AddSkills(int skillAmount, bool showPopup) {
    if (showPopup && !Screens::IsShown(Screens::Home))
        PopupController::Create(Concat("+", skillAmount), "icon_3d_editor/top/medal@2x.png", 0.7f, 1);
    App::Session().skillsCount += skillAmount;

    // CountSkills must stay on the left of &&: it does the counting, and behind a false
    // `showPopup` it would be skipped and the points lost.
    if (CountSkills(skillAmount) && showPopup) AccountHooks::GrantReachedLevelReward();
    AccountHooks::GrantEarnedPointsReward();
    SaveSkillsChanges();
}

// The numbers may be a server's.
bool UserProfile::CountSkills(int amount) {
    // The sum is 64 bits wide so that large numbers can't overflow. The threshold is read before
    // skillLevel rises, since it depends on the level. With a threshold of 100, 90 points and 30
    // more make 120: one level up, and 20 remain. A call raises the level by one at most; what is
    // left over stays in `skills` for the next call.
    int64_t sum = int64_t(skills) + amount;
    const int threshold = SkillPerLevel();
    const bool isNewLevel = sum >= threshold;
    if (isNewLevel) skillLevel += skillLevel < std::numeric_limits<int>::max(), sum -= threshold;
    skills = int(std::min<int64_t>(sum, std::numeric_limits<int>::max()));
    return isNewLevel;
}

// For what was done before there were points. Who signs out leaves none behind, and the next person gets none.
void UserProfile::AddSkillsDefaults() {
    if (Settings::HasKey("Skills") || skillLevel != 1) return;
    AddSkills(SkillValues::SkillPerFurniture * Settings::AddedFurnitureCount(), false);
    AddSkills(SkillValues::SkillPerPhoto * Settings::RenderedProjectCount(), false);
}

void UserProfile::SaveSkillsChanges() {
    Save();
    // Noted before the early return below, so that points earned between two uploads aren't taken
    // as sent.
    AccountApi::NoteUnsentChanges();
    const int64_t now = Clock::LocalNow();
    // At most one upload starts in 120 seconds: 60 seconds after the last one, points are only
    // saved here. The time is set when the upload starts, so a failed one has to wait as well.
    if (!ServerApi::HasBackend() ||
        now - lastSkillsUploadTime <= ProfileSkillsUploadPeriodInSec * Clock::kTicksPerSecond)
        return;
    lastSkillsUploadTime = now;
    StartRoutine(ServerApi::Host(), AccountApi::SubmitCurrentUserSkillsChanges([](bool success) {
                     if (success) Current().Save();
                 }));
}

// TopUpdated is raised on every way out, also without a backend or an answer, so that a waiting
// screen can stop waiting. userTop has to be set before FollowFriends, which reads the friends
// from it.
void UserProfile::RefreshUserTop(bool silent) {
    if (!ServerApi::HasBackend()) return TopUpdated.Raise();
    const bool followsFriends = silent && IsAuthenticated();
    ServerApi::GetUserTopFullData(UserId(),
                                  [this, silent, followsFriends, asked = signOuts_](Ref<UserTopResponse> top) {
                                      if (top && asked == signOuts_) {
                                          userTop = top;
                                          AccountHooks::GrantTopRewards(silent);
                                      }
                                      TopUpdated.Raise();
                                      if (followsFriends) FollowFriends();
                                  });
}

Routine UserProfile::KeepUserTopFresh() {
    int64_t checked = Clock::UtcNow();
    while (true) {
        co_await Seconds(1);
        // The period is looked up anew each second instead of being slept through, so signing in
        // takes effect at once: 15 minutes after the last request, the next pass finds more than
        // 10 minutes gone and asks. 1440 minutes are a day.
        const int minutes = Current().IsAuthenticated() ? 10 : 1440;
        if (Current().skillLevel <= 1 || Clock::UtcNow() - checked <= minutes * 60 * Clock::kTicksPerSecond) continue;
        Current().RefreshUserTop(false);
        checked = Clock::UtcNow();
    }
}

void UserProfile::TakeFollows(const UserInfo& full) {
    std::vector<std::string> ids;
    for (const auto& followed : full.following) ids.push_back(followed->UserId());
    followings = Join(ids, ",");
    SetFollowers(full.followers);
}

void UserProfile::FollowFriends() {
    if (!IsAuthenticated()) return;
    ServerApi::GetUserFullData(UserId(), [this](Ref<UserInfo> user) {
        if (!user || !user->IsCurrentSigned()) return;
        TakeFollows(*user);
        // A sign-out or a reset during the request may have emptied it.
        if (!userTop) return;
        app::UserTopInfo::List unfollowed;
        for (const auto& person : userTop->friends) {
            // The same person can have different ids in the two lists, so an equal avatar together
            // with an equal name counts too; neither is enough alone.
            const auto isThem = [&](const Ref<app::UserTopInfo>& entry) {
                return entry->id == person->UserId() ||
                       (entry->avatar == person->avatar && entry->username == person->Name());
            };
            if (!person->IsCurrent() && std::ranges::none_of(user->following, isThem)) unfollowed.push_back(person);
        }
        AccountHooks::FollowFriends(unfollowed);
    });
}

}  // namespace app
