// Profiles, who follows whom, and the rankings by points. The service doesn't know where people are, so it ranks no
// city and no country.

#include "app/server/account/SkillValues.h"
#include "paths/Accounts.h"
#include "paths/Paths.h"
#include "paths/Social.h"

namespace backend {

namespace {

// `weekStarts` holds where an account stood before its first points of the latest week in which it earned some.
constexpr char kTables[] = R"(
    CREATE TABLE IF NOT EXISTS follows (follower TEXT, followed TEXT, created INTEGER, PRIMARY KEY (follower, followed));
    CREATE INDEX IF NOT EXISTS followers ON follows (followed);
    CREATE TABLE IF NOT EXISTS weekStarts (account TEXT PRIMARY KEY, week TEXT, skillLevel INTEGER, skills INTEGER);
    CREATE TRIGGER IF NOT EXISTS noteWeekStart AFTER UPDATE OF skills, skillLevel ON accounts BEGIN
        DELETE FROM weekStarts WHERE account = old.id AND week != date('now', 'weekday 0');
        INSERT OR IGNORE INTO weekStarts (account, week, skillLevel, skills)
            VALUES (old.id, date('now', 'weekday 0'), old.skillLevel, old.skills);
    END)";

constexpr size_t kListed = 10;  // of a ranking

// The account that the path names; only one that somebody signed in to has a profile.
std::string Member(Call& call) {
    if (!call.db.One("SELECT 1 FROM accounts WHERE id = ? AND signedIn", {call.Id()}))
        throw Refusal{404, "There is no such person"};
    return call.Id();
}

// ---- Following ----

Answer Follow(Call& call) {
    const std::string follower = Accounts::SignedIn(call), followed = Member(call);
    if (follower == followed) throw Refusal{400, "Nobody follows themselves"};
    // The pair is the primary key, so following somebody twice keeps the first row, with its time
    // and its place in the profile's lists.
    call.db.Run("INSERT OR IGNORE INTO follows (follower, followed, created) VALUES (?, ?, ?)",
                {follower, followed, Now()});
    Mailbox::Post(call.db, followed, "Followed", follower, followed);
    return "OK";
}

Answer Unfollow(Call& call) {
    const std::string follower = Accounts::SignedIn(call);
    // Unlike Follow, this doesn't ask for a Member: one can let go of an account that has no
    // profile, and removing a row that isn't there is no error.
    call.db.Run("DELETE FROM follows WHERE follower = ? AND followed = ?", {follower, call.Id()});
    // Has to name the same kind and the same pair that Follow posted.
    Mailbox::Withdraw(call.db, "Followed", follower, call.Id());
    return "OK";
}

// ---- Profiles ----

Json Card(Service& service, const std::string& id) {
    Json card = Social::Person(service, id);
    card["name"] = card["username"];
    return card;
}

Answer Profile(Call& call) {
    const std::string id = Member(call);
    // `statement` takes the profile's id as its single parameter and must name its result column
    // "id", hence the aliases below.
    const auto people = [&](const char* statement) {
        Json cards = Json::array();
        for (const Row& row : call.db.All(statement, {id})) cards.push_back(Card(call.service, row.Text("id")));
        return cards;
    };
    Json profile = Card(call.service, id);
    // Rows get rising rowids as they are added, so the latest follow comes first.
    profile["following"] = people("SELECT followed AS id FROM follows WHERE follower = ? ORDER BY rowid DESC");
    profile["followers"] = people("SELECT follower AS id FROM follows WHERE followed = ? ORDER BY rowid DESC");
    profile["projects"] = Json::array();
    // Commas around both sides make whole entries match: "bath" isn't found in
    // ",bathroom,kitchen,", but "kitchen" is. An empty roomType lets all of the owner's public
    // projects through. Projects::Delete clears `public`, so deleted ones need no test here.
    for (const Row& row : call.db.All("SELECT * FROM projects WHERE owner = ?1 AND public AND (?2 = '' OR "
                                      "instr(',' || roomTypes || ',', ',' || ?2 || ',')) ORDER BY updated DESC",
                                      {id, call.Field("roomType")}))
        profile["projects"].push_back({{"id", row.Text("id")},
                                       {"name", row.Text("title")},
                                       {"image", call.service.FileUrl(row.Text("image"))},
                                       {"thumb", call.service.FileUrl(row.Text("thumb"))}});
    return profile;
}

// ---- Rankings ----

struct Score {
    std::string account;
    int64_t points;
};

// Of equal scores, the earlier one stays ahead.
void AddRanking(Call& call, Json& answer, const std::string& name, std::vector<Score> scores, const std::string& of) {
    // Rankings reads accounts by rowid, so between equal scores the account with the lower rowid
    // leads.
    std::ranges::stable_sort(scores, std::greater(), &Score::points);
    Json listed = Json::array();
    for (size_t i = 0; i < std::min(scores.size(), kListed); i++)
        listed.push_back(Card(call.service, scores[i].account));
    // Searched in the whole ranking and not just in the listed part: somebody at index 10 gets
    // position 11 although ten are shown. Position 0 means that `of` isn't ranked.
    const auto own = std::ranges::find(scores, of, &Score::account);
    answer[name] = std::move(listed);
    answer[name + "Position"] = own == scores.end() ? 0 : own - scores.begin() + 1;
    answer[name + "Total"] = scores.size();
}

// A person's friends are those whom they follow. `of` may be nobody.
Answer Rankings(Call& call, const std::string& of) {
    const auto total = [](const Row& row, const char* level, const char* skills) {
        return app::SkillValues::GetTotalSkills(int(row.Number(level)), int(row.Number(skills)));
    };
    std::vector<Score> world, week, friends;
    // The week is tested in the join and not in WHERE, so that accounts without a row for this
    // week stay in with hasWeek false. A week goes by the date of the Sunday that ends it, in UTC,
    // and the trigger must write it the same way.
    for (const Row& row : call.db.All(
             "SELECT id, a.skillLevel, a.skills, week IS NOT NULL AS hasWeek, w.skillLevel AS weekLevel, "
             "w.skills AS weekSkills, EXISTS (SELECT 1 FROM follows WHERE follower = ? AND followed = id) AS isFriend "
             "FROM accounts a LEFT JOIN weekStarts w ON account = id AND week = date('now', 'weekday 0') "
             "WHERE signedIn ORDER BY a.rowid",
             {of})) {
        const Score score{row.Text("id"), total(row, "skillLevel", "skills")};
        // With 120 points at the start of the week and 150 now, 30 are earned. Without a start row
        // nothing has changed this week, which gives 0.
        const int64_t earned = row.Flag("hasWeek") ? score.points - total(row, "weekLevel", "weekSkills") : 0;
        if (score.points > 0) world.push_back(score);
        if (earned > 0) week.push_back({score.account, earned});
        // Unlike the other two rankings, this one takes in people without points, and the person
        // too, so that they can compare themselves.
        if (row.Flag("isFriend") || score.account == of) friends.push_back(score);
    }
    Json answer = Json::object();
    AddRanking(call, answer, "top", std::move(world), of);
    AddRanking(call, answer, "weekTop", std::move(week), of);
    // A single entry would be the person alone, with nobody to compare to; then the answer has
    // none of the "friends" keys.
    if (friends.size() > 1) AddRanking(call, answer, "friends", std::move(friends), of);
    return answer;
}

}  // namespace

void AddPeople(Service& service) {
    // The trigger hangs on accounts, so that table must exist by now. The first change of points
    // in a week drops the row of an older week and keeps the values from before the change; later
    // changes in that week find the row and are ignored.
    service.db.Upgrade("people", {kTables});
    service.On("POST", "/accounts/:id/follow", Follow);
    service.On("POST", "/accounts/:id/unfollow", Unfollow);
    service.On("POST", "/accounts/:id/report",
               [](Call& call) { return Social::Report(call, "account", Member(call)); });
    service.On("GET", "/accounts/:id/profile", Profile);
    // The id isn't checked by Member: an unknown one still gets the rankings, with its positions
    // at 0.
    service.On("GET", "/accounts/:id/top", [](Call& call) { return Rankings(call, call.Part("id")); });
    service.On("GET", "/accounts/combinedTop", [](Call& call) { return Rankings(call, ""); });
}

}  // namespace backend
