/*
 * Works out from the user's standing in a ranking whether a reward is held, and words it. Update
 * gets position and count from the subclass through StandingIn and turns them into a level key
 * such as "3" or "20%". PlaceText, Title and Worded read that key, so they tell of the last Update
 * and not of the ranking as it is now.
 */
#include "app/social/rewards/TopReward.h"

#include "app/server/account/UserProfile.h"
#include "document/core/CityNames.h"
#include "document/core/I18n.h"

namespace app {

using namespace document;

// The ranking of a city or a country has no title where nobody knows which.
bool TopReward::IsSupported() const {
    const UserProfile& user = UserProfile::Current();
    // An empty optional differs from "", so the rankings that name no place pass here. What fails
    // is a place whose text is empty.
    return user.userTop && user.IsAuthenticated() && CityOrCountry() != "";
}

void TopReward::Update() {
    // userTop must be set by now, which IsSupported tests.
    const auto [position, count] = StandingIn(*UserProfile::Current().userTop);
    // Cleared before the early return, so that no key of an earlier standing outlives it.
    groupLevelKey_.clear();
    progress = 0;
    if (!UserTopResponse::IsRanking(count)) {
        received = false;
        return;
    }
    if (position > 0 && position <= kMaxCongratsPlace) {
        groupLevelKey_ = std::to_string(position);
    } else if (const int hundredth = count / 100; position > 0 && hundredth > 0) {
        // Place 150 of 1000: a hundredth is 10 users, percent is 15, the key "20%", and the
        // progress 10 - 14 % 10 = 6. Below 100 users a hundredth would be 0, so there only the
        // first places count.
        if (const int percent = position / hundredth; percent < kMaxCongratsPercent) {
            groupLevelKey_ = std::to_string(percent / 10 * 10 + 10) + "%";
            progress = 10 - int((int64_t(position) * 100 - 100) / count % 10);
        }
    }
    received = !groupLevelKey_.empty();
}

std::string TopReward::PlaceText() const {
    return IsPercent() ? I18n::Translate("#Percent", {Replaced(groupLevelKey_, "%", "")}) : groupLevelKey_;
}

std::string TopReward::Title() const { return TitleWith({PlaceText(), CityOrCountry().value_or("")}); }

std::string TopReward::Worded(const std::string& purpose, bool namesApplication) const {
    const auto place = CityOrCountry();
    std::vector<Caption> arguments{PlaceText()};
    if (place) arguments.push_back(*place);
    if (namesApplication) arguments.push_back(Settings::AppName());
    // A text that names no place has the group in its key, as in "#GroupLevelCongratsPercentWeek";
    // one with a place ends at "Percent" or "Place". Without a place the application's name moves
    // up to be the second argument.
    return I18n::Translate("#GroupLevel" + purpose + (IsPercent() ? "Percent" : "Place") + (place ? "" : group_), arguments);
}

TopReward::Standing WeekTopReward::StandingIn(const UserTopResponse& top) const {
    return {top.weekTopPosition, top.weekTopTotal};
}
TopReward::Standing CityTopReward::StandingIn(const UserTopResponse& top) const {
    return {top.cityTopPosition, top.cityTopTotal};
}
TopReward::Standing CountryTopReward::StandingIn(const UserTopResponse& top) const {
    return {top.countryTopPosition, top.countryTopTotal};
}
TopReward::Standing WorldTopReward::StandingIn(const UserTopResponse& top) const {
    return {top.topPosition, top.topTotal};
}

std::optional<std::string> CityTopReward::CityOrCountry() const {
    return GetCityLocationText(UserProfile::Current().City());
}
std::optional<std::string> CountryTopReward::CityOrCountry() const {
    return GetCityLocationText(UserProfile::Current().Country());
}

}  // namespace app
