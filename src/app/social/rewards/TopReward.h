/*
 * Rewards that hang on the user's place in a ranking, one class for each ranking. The base does
 * the reckoning and the wording; a subclass supplies the numbers through StandingIn and, where the
 * ranking belongs to a place, its name through CityOrCountry. Update has to run before the titles
 * are asked for, because they are built from the key it stores.
 */
#pragma once

#include <optional>

#include "app/social/rewards/Reward.h"

namespace app {

class UserTopResponse;

// The reward for one of the first ten places in a ranking, or one among its best 10%, 20%, ... 90%. It is lost with the
// place.
class TopReward : public Reward {
public:
    // For the group "Week" this is "UserWeekRate", so renaming a group changes the reward's
    // identity as well as its text keys.
    std::string Id() const override { return "User" + group_ + "Rate"; }
    std::string Title() const override;
    std::string DialogTitle() const override { return Worded("Congrats", false); }
    std::string ShareTitle() const override { return Worded("Share", true); }
    // "3" or "20%"; empty for neither.
    std::string DialogLevelKey() const override { return groupLevelKey_; }
    std::string PlaceText() const override;
    bool IsSupported() const override;
    // Read from the key's last character, so the "%" that Update appends must stay at the end.
    bool IsPercent() const { return groupLevelKey_.ends_with('%'); }

protected:
    struct Standing {
        int position, usersCount;  // position 0: not ranked
    };
    TopReward(std::string group, std::string caption, std::string icon)
        : Reward(std::move(caption), std::move(icon), 10), group_(std::move(group)) {}

    void Update() override;
    virtual Standing StandingIn(const UserTopResponse& top) const = 0;
    // As it stands after "in"; none for a ranking of no place.
    virtual std::optional<std::string> CityOrCountry() const { return {}; }

private:
    // The place limit is included and the percent limit is not: place 10 still counts, and a
    // percent of 89 gives "90%", but 90 gives nothing.
    static constexpr int kMaxCongratsPlace = 10, kMaxCongratsPercent = 90;

    std::string Worded(const std::string& purpose, bool namesApplication) const;

    // After Update, groupLevelKey_ is empty exactly when the reward isn't received.
    std::string group_, groupLevelKey_;
};

class WeekTopReward final : public TopReward {
public:
    WeekTopReward() : TopReward("Week", "#RewardTopWeek", "ill_better_week@2x") {}

protected:
    Standing StandingIn(const UserTopResponse& top) const override;
};

// Shares its caption with CountryTopReward; the place that Title fills in tells the two apart.
class CityTopReward final : public TopReward {
public:
    CityTopReward() : TopReward("City", "#RewardTop10", "ill_better_city@2x") {}

protected:
    Standing StandingIn(const UserTopResponse& top) const override;
    std::optional<std::string> CityOrCountry() const override;
};

class CountryTopReward final : public TopReward {
public:
    CountryTopReward() : TopReward("Country", "#RewardTop10", "ill_better_country@2x") {}

protected:
    Standing StandingIn(const UserTopResponse& top) const override;
    std::optional<std::string> CityOrCountry() const override;
};

class WorldTopReward final : public TopReward {
public:
    WorldTopReward() : TopReward("World", "#RewardTopWorld", "ill_better_world@2x") {}

protected:
    Standing StandingIn(const UserTopResponse& top) const override;
};

}  // namespace app
