/*
 * Makes the list of rewards and defines how each supported kind measures its progress. An Update
 * override reads its figure from the profile, the session, the invited friends or the stored
 * projects, and all but the one for levels then leave the decision to Reward::Update. The same
 * objects are handed out for the whole run, so the list on the screen and Grant work on shared
 * state.
 */
#include "app/social/rewards/Rewards.h"

#include "app/server/account/UserProfile.h"
#include "app/shell/App.h"
#include "app/social/profile/InviteFriendController.h"
#include "app/social/rewards/TopReward.h"
#include "document/core/I18n.h"
#include "document/model/RoomTypes.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/PerRun.h"

namespace app {

namespace {

PerRun<std::vector<Ref<Reward>>> all;

int InvitedCount() { return int(InviteFriendController::GetInvitedFriends().size()); }

}  // namespace

const std::vector<Ref<Reward>>& Rewards::All() {
    // Filled at the first call. The order matters beyond the display: GetReward takes the first
    // match, and the list uses the position in its score. The four rewards for rooms share a class
    // and differ by the room type in their id, which is what `idPrefix` picks them by.
    if (all->empty())
        all = {Make<ReachedLevelReward>(),
               Make<EarnedPointsReward>(),
               Make<InvitedFriendsReward>(),
               Make<WeekTopReward>(),
               Make<CityTopReward>(),
               Make<CountryTopReward>(),
               Make<WorldTopReward>(),
               Make<RoomDesignerReward>(RoomTypes::Bedroom, "ill_bedroom@2x", "#RewardBedroom"),
               Make<RoomDesignerReward>(RoomTypes::Livingroom, "ill_living_room@2x", "#RewardLivingroom"),
               Make<RoomDesignerReward>(RoomTypes::Kitchen, "ill_kitchen@2x", "#RewardKitchen"),
               Make<RoomDesignerReward>(RoomTypes::Bathroom, "ill_bathroom@2x", "#RewardBathroom"),
               Make<LikedByOthersReward>(),
               Make<FriendLinkReward>(),
               Make<WorkedMoreReward>()};
    return all;
}

// ---- A level ----

void ReachedLevelReward::Update() {
    // The base Update isn't called: `received` follows the level each time, and the progress
    // counts towards the next level instead of going back to 0. At level 1 it isn't received, at
    // level 2 it is. The maximum is 0 until this has run.
    const UserProfile& user = UserProfile::Current();
    received = user.skillLevel > 1;
    progress = user.skills;
    maxProgress = user.SkillPerLevel();
    captionParameters = {DialogLevelKey()};
}

std::string ReachedLevelReward::DialogLevelKey() const { return std::to_string(UserProfile::Current().skillLevel); }
// The dialog shows the level as its value, so the argument in this text stays empty.
std::string ReachedLevelReward::DialogTitle() const { return I18n::Translate("#SkillLevelCongratulations", {""}); }
std::string ReachedLevelReward::ShareTitle() const { return I18n::Translate("#ShareLevelTitle", {DialogLevelKey()}); }

// ---- Points ----

EarnedPointsReward::EarnedPointsReward() : Reward("#RewardEarnedPoints", "ill_erned_points@2x", EARNED_POINTS) {
    captionParameters = {std::to_string(EARNED_POINTS)};
}

void EarnedPointsReward::Update() {
    // Without this the session's points would overwrite the 0 that a received reward has. With 520
    // points the progress is 520, the base sees at least 500, marks it received and sets 0; from
    // then on this returns at once.
    if (received) return;
    progress = App::Session().skillsCount;
    Reward::Update();
}

// ---- Friends ----

void InvitedFriendsReward::Update() {
    // Counted afresh at each call, also when the reward has been received, and so is the number in
    // the caption.
    progress = InvitedCount();
    captionParameters = {DialogLevelKey()};
    Reward::Update();
}

std::string InvitedFriendsReward::DialogLevelKey() const { return std::to_string(InvitedCount()); }

std::string InvitedFriendsReward::Title() const {
    // Names the goal until it is passed: 2 friends give 5, 8 friends give 8.
    return TitleWith({std::to_string(std::max(InvitedCount(), MAX_FRIENDS_COUNT))});
}

// ---- Rooms ----

bool RoomDesignerReward::IsSupported() const { return Settings::App() == Settings::AppType::All; }
std::string RoomDesignerReward::DialogTitle() const {
    // The four rooms share this text; the caption goes in as a key, which names the kind of room.
    return I18n::Translate("#RewardDialog", {Caption::Key(caption)});
}
std::string RoomDesignerReward::ShareTitle() const { return I18n::Translate("#RewardShare", {Caption::Key(caption)}); }

void RoomDesignerReward::Update() {
    if (received) return;
    for (const auto& project : MyProjectsStorage::Instance().Projects())
        if (!project->isDeleted && project->roomType == roomType_)
            progress = std::max(progress, project->IsPhoto() ? maxProgress : maxProgress / 2);
    Reward::Update();
}

}  // namespace app
