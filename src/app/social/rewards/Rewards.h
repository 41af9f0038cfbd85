#pragma once

#include "app/social/rewards/Reward.h"

namespace app {

using namespace engine;

// The rewards of this run, in the order in which they are shown.
class Rewards {
public:
    static const std::vector<Ref<Reward>>& All();
    // The first T whose id holds that text, or none.
    template <class T>
    static Ref<T> GetReward(const std::string& idPrefix = "") {
        for (const auto& reward : All())
            if (const auto found = reward.As<T>(); found && found->Id().find(idPrefix) != std::string::npos)
                return found;
        return nullptr;
    }
    template <class T>
    static void Grant(bool silent, const std::string& idPrefix = "") {
        if (const auto reward = GetReward<T>(idPrefix)) reward->AddUserReward(silent);
    }
};

// The reward for a level, received from the second one on.
class ReachedLevelReward final : public Reward {
public:
    ReachedLevelReward() : Reward("#RewardReachedLevel", "ill_reached_level@2x", 0) {}
    std::string DialogTitle() const override;
    std::string ShareTitle() const override;
    std::string DialogLevelKey() const override;

protected:
    void Update() override;
};

// The reward for the points of one run.
class EarnedPointsReward final : public Reward {
public:
    static constexpr int EARNED_POINTS = 500;
    EarnedPointsReward();

protected:
    void Update() override;
};

class InvitedFriendsReward final : public Reward {
public:
    static constexpr int MAX_FRIENDS_COUNT = 5;
    InvitedFriendsReward() : Reward("#RewardInvitedFriends", "ill_invited_friends@2x", MAX_FRIENDS_COUNT) {}
    std::string Title() const override;
    std::string DialogLevelKey() const override;

protected:
    void Update() override;
};

// The reward for a kind of room: half way with a room, received with a photo of one.
class RoomDesignerReward final : public Reward {
public:
    RoomDesignerReward(std::string roomType, std::string icon, std::string caption)
        : Reward(std::move(caption), std::move(icon), 100), roomType_(std::move(roomType)) {}
    std::string Id() const override { return roomType_ + Reward::Id(); }
    std::string DialogTitle() const override;
    std::string ShareTitle() const override;
    bool IsSupported() const override;

protected:
    void Update() override;

private:
    std::string roomType_;
};

// A reward that has its name in the preferences, and can't be earned.
class UnsupportedReward : public Reward {
public:
    bool IsSupported() const final { return false; }

protected:
    UnsupportedReward(std::string caption, std::string icon) : Reward(std::move(caption), std::move(icon), 100) {}
};
struct LikedByOthersReward final : UnsupportedReward {
    LikedByOthersReward() : UnsupportedReward("#RewardLikedByOthers", "ill_liked_project@2x") {}
};
struct FriendLinkReward final : UnsupportedReward {
    FriendLinkReward() : UnsupportedReward("#RewardFriendLink", "ill_link@2x") {}
};
struct WorkedMoreReward final : UnsupportedReward {
    WorkedMoreReward() : UnsupportedReward("#RewardWorkedMore", "ill_worked_more@2x") {}
};

}  // namespace app
