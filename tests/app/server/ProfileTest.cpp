/*
 * Checks how the user's profile is kept, uploaded and merged with what the backend answers. SetUp
 * starts the application and lets the first upload end, so that later counts and answers belong to
 * the test. A test then sets answer_ for the account and others_ for other paths, changes the
 * profile and waits with Uploads or Settle. Restarts use the same folder and so show what was
 * really stored. Several tests change the profile while an answer is delayed, to see which side
 * wins.
 */
#include <nlohmann/json.hpp>

#include "app/server/OnlineApplication.h"
#include "app/server/account/AccountApi.h"
#include "app/server/assets/AssetInfoStorage.h"
#include "app/server/assets/ImportServiceApi.h"
#include "document/core/Device.h"
#include "document/core/TextureUtils.h"
#include "engine/base/Text.h"
#include "engine/resources/Preferences.h"

using namespace app;

class TheProfile : public OnlineApplication {
protected:
    void SetUp() override {
        Start(server_.Url(""));
        ASSERT_TRUE(driver_->WaitFor([] { return bool(Profile().userTop); }));
        // The upload that starting causes has to be over, or it would mix with the requests a test
        // counts.
        ASSERT_TRUE(Uploads());
    }
    size_t Count(const std::string& path) { return Asked(server_, path).size(); }
    static std::string Models() {
        std::string list;
        for (const auto& [id, info] : Profile().assets) list += Concat(id, ":", NameOf(info->status), " ");
        return list;
    }
    // Account calls go one after another, so this one ends after all before it.
    void Settle() {
        bool isDone = false;
        AccountApi::RequestProfileNotifications([&](const Json&) { isDone = true; });
        ASSERT_TRUE(driver_->WaitFor([&] { return isDone; }));
    }

    TestServer::Answer answer_{"{}"};
    std::map<std::string, TestServer::Answer> others_;  // by path
    // The answer is looked up on each request, so a test can change it while the application runs.
    // An entry in others_ for the account path itself would have no effect.
    TestServer server_{[this](const TestServer::Request& request) {
        if (request.path == "/accounts/") return answer_;
        return others_.contains(request.path) ? others_[request.path] : TestServer::Answer{"{}"};
    }};
};

TEST_F(TheProfile, IsUploadedOnceAMinuteAndPointsOnceInTwo) {
    // Only differences are compared, since starting has already caused uploads.
    const size_t before = Count("/accounts/");
    Profile().AddToFavorites("a");
    Profile().AddSkills(5, false);
    Settle();
    EXPECT_EQ(Count("/accounts/") + Count("/accounts/skills"), before);

    PassSeconds(61);
    // The minute is over, so adding b sends b,a at once. The duplicate, the empty id, c and the
    // removal come within the next minute and wait, though they are stored.
    for (const char* id : {"b", "a", "", "c"}) Profile().AddToFavorites(id);
    Profile().RemoveFromFavorites("b");
    Settle();
    ASSERT_EQ(Count("/accounts/"), before + 1);
    const Json sent = ParseJson(Asked(server_, "/accounts/").back().body);
    EXPECT_EQ(sent["favourites"], "b,a");
    EXPECT_EQ(sent["device"], Device::UniqueIdentifier());
    EXPECT_FALSE(sent.contains("deviceToken"));

    // The clock stands at 131, 201 and 271 seconds in these rounds. The points go out at 201 as 5
    // + 5 + 5 = 15; the last five are too soon for another request and are only kept.
    for (int i = 0; i < 3; ++i) PassSeconds(70), Profile().AddSkills(5, false), Settle();
    ASSERT_EQ(Count("/accounts/skills"), 1u);
    EXPECT_EQ(ParseJson(Asked(server_, "/accounts/skills")[0].body)["skills"], 15);

    // The server answers with an empty object, so these values can come only from the folder: b is
    // gone, and a and the empty id were not added again.
    Start(server_.Url(""));
    EXPECT_EQ(Profile().favorites, "c,a");
    EXPECT_EQ(Profile().skills, 20);
}

TEST_F(TheProfile, TakesTheAnswerButKeepsWhatWasChangedMeanwhile) {
    int changes = 0;
    const auto changing = UserProfile::UserIdChanged.Subscribe([&] { ++changes; });
    // The null has to clear the old address, and the points come as text but count as the number
    // 40.
    answer_.body = R"({"id":"7","username":"Ada","email":null,"favourites":"x","skills":"40","skillLevel":3})";
    Profile().email = "old";
    for (int i = 0; i < 2; ++i) Uploads(), driver_->Frames(2);
    // The second upload brings the same id, which is no change.
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(Concat(Profile().UserId(), Profile().fullName, Profile().email, Profile().favorites, Profile().skills),
              "7Adax40");

    answer_.body = R"({"favourites":"elsewhere,gone,x","skills":50})";  // ten points came from another device
    Profile().favorites = "gone,x";
    // Sent with gone,x and 40 points. What follows happens before the answer is taken, and must be
    // applied on top of it: y is added, gone is removed although the answer still has it, and 50 +
    // 5 gives 55.
    UserProfile::SaveChanges(true);
    Profile().AddToFavorites("y");
    Profile().RemoveFromFavorites("gone");
    Profile().AddSkills(5, false);
    Settle();
    EXPECT_EQ(Concat(Profile().favorites, Profile().skills), "y,elsewhere,x55");
}

TEST_F(TheProfile, KeepsTheModelsThatWereImportedAndDeletedWhileAnAnswerWasOnItsWay) {
    answer_.body = R"({"models":[{"id":"a","status":"Ready"},{"id":"b","status":"Ready"},
                                 {"id":"c","status":"BundleAwaited"}]})";
    PretendSignedIn();
    ASSERT_TRUE(driver_->WaitFor([&] { return Count("/projects/sync"); })) << "which begins with an upload of its own";
    ASSERT_EQ(Models(), "a:Ready b:Ready c:BundleAwaited ");

    // Compared with what was sent, the account has lost a and gained one from elsewhere, and it
    // doesn't know of the changes made below.
    answer_.body = R"({"models":[{"id":"b","status":"Ready"},{"id":"c","status":"BundleAwaited"},
                                 {"id":"elsewhere","status":"Ready"}]})";
    UserProfile::SaveChanges(true);
    const auto imported = Make<AssetMetaInfo>(), finished = Profile().assets.Get("c");
    imported->status = AssetStatus::BundleAwaited, finished->status = AssetStatus::Ready;
    ASSERT_TRUE(AssetInfoStorage::Save("new", true, imported) && AssetInfoStorage::Save("c", true, finished));
    AssetInfoStorage::Remove("b");
    Settle();
    // The account decides about a and elsewhere. This device decides about the rest: b stays
    // deleted, c keeps its newer status and new isn't lost.
    EXPECT_EQ(Models(), "c:Ready elsewhere:Ready new:BundleAwaited ");
}

TEST_F(TheProfile, TakesWhatAnotherDeviceDidWithTheModelsAlsoWhenTheirTasksAreReadMeanwhile) {
    answer_.body = R"({"models":[{"id":"a","status":"Ready"},{"id":"b","status":"BundleAwaited"}]})";
    PretendSignedIn();
    ASSERT_TRUE(Uploads());
    // The account answers after two seconds and the tasks after half a second, so the tasks are
    // read in between.
    answer_ = {.body = R"({"models":[{"id":"b","status":"Ready"}]})", .delay = 2};
    others_["/tasks/a,b"] = {.body = R"({"a":{"id":"a","status":"complete","updated":"2026-01-02T03:04:05Z"},
                                         "b":{"id":"b","status":"complete","updated":"2026-01-02T03:04:05Z"}})",
                             .delay = 0.5f};
    Start(server_.Url(""));
    // The edit time shows that the tasks have arrived. What they tell isn't a change by the user,
    // so it must not protect a from the account's answer.
    ASSERT_TRUE(driver_->WaitFor([] { return Profile().assets.Get("b")->lastEdited > 0; }));
    ASSERT_EQ(Models(), "a:Ready b:BundleAwaited ") << "the account's answer is still on its way";
    ASSERT_TRUE(driver_->WaitFor([] { return Models() != "a:Ready b:BundleAwaited "; }));
    EXPECT_EQ(Models(), "b:Ready ");
}

TEST_F(TheProfile, KeepsAModelOfWhichTheAccountIsJustBeingTold) {
    answer_.body = R"({"models":[]})";
    // Telling the account about the model takes a second, during which a profile upload gets an
    // answer that doesn't list it yet.
    others_["/accounts/models/"] = {.body = "OK", .delay = 1};
    PretendSignedIn();
    ASSERT_TRUE(Uploads());
    const auto imported = Make<AssetMetaInfo>();
    imported->serverId = "new", imported->status = AssetStatus::BundleAwaited;
    ASSERT_TRUE(AssetInfoStorage::Save("new", true, imported));
    bool isSubmitted = false;
    const auto submitted = [&] { isSubmitted = true; };
    ImportServiceApi::SubmitUserModel(*imported, true, submitted, nullptr);
    ASSERT_TRUE(Uploads());
    // Makes sure that the upload really ended while the model was still being submitted; otherwise
    // the next line would prove nothing.
    ASSERT_FALSE(isSubmitted);
    EXPECT_EQ(Models(), "new:BundleAwaited ");

    // From here on the account knows the model, so its absence from the list means a deletion.
    ASSERT_TRUE(driver_->WaitFor([&] { return isSubmitted; }));
    ASSERT_TRUE(Uploads());
    EXPECT_EQ(Models(), "") << "another device has deleted it";
}

TEST_F(TheProfile, AnAnswerThatComesAfterASignOutDoesNotBringTheAccountBack) {
    PretendSignedIn();
    // The delay puts the sign-out between the request and its answer. The callback still has to be
    // called, but the name and id must not be taken over.
    answer_ = {.body = R"({"id":"7","gml":"g1","username":"Ada"})", .delay = 0.2f};
    bool isAnswered = false;
    UserProfile::SaveChanges(true, [&] { isAnswered = true; });
    UserProfile::SignOut();
    ASSERT_TRUE(driver_->WaitFor([&] { return isAnswered; }));
    EXPECT_EQ(Profile().fullName + Profile().ServerUserId(), "");

    Start({});  // ended before the backend has answered
    EXPECT_EQ(Profile().googleUserId + UserProfile::UserToken(), "");
}

TEST_F(TheProfile, PointsFillOneLevelAtATime) {
    // Level 1 takes 100 points, so 95 + 5 starts level 2 at 0, and 400 leaves 300 there. Level 12
    // takes 2500. Level 13 is the last, and its points just add up.
    const struct {
        int level, skills, added, newLevel, newSkills;
    } cases[] = {
        {1, 90, 5, 1, 95}, {1, 95, 5, 2, 0}, {1, 0, 400, 2, 300}, {12, 2499, 1, 13, 0}, {13, 4000, 5, 13, 4005}};
    for (const auto& [level, skills, added, newLevel, newSkills] : cases) {
        Profile().skillLevel = level, Profile().skills = skills;
        Profile().AddSkills(added, false);
        EXPECT_EQ(std::pair(Profile().skillLevel, Profile().skills), std::pair(newLevel, newSkills));
    }
    // The session counts what was added, whatever the level: 5 + 5 + 400 + 1 + 5.
    EXPECT_EQ(App::Session().skillsCount, 416);
}

TEST_F(TheProfile, PointsForWhatWasDoneBeforeThereWereAnyAreGivenOnce) {
    Settings::AddedFurnitureCount.Set(10);
    Start({});
    ASSERT_TRUE(driver_->WaitFor([] { return Profile().skills > 0; }));
    // Signing out clears the points but must not clear the record that they were given, or the
    // next start would give them again.
    UserProfile::SignOut();
    Start({});
    driver_->Seconds(1);
    EXPECT_EQ(Profile().skills, 0) << "the next person would have them";
}

TEST_F(TheProfile, AModelThatOnlyThisDeviceKnowsBelongsToWhoMadeIt) {
    // Switches the account and applies an empty list from the server, as an answer without models
    // would.
    const auto hasModel = [](const char* account) {
        Profile().SetServerUserId(account);
        Profile().UpdateModels(Json::array(), false);
        return bool(Profile().assets.Get("temp1"));
    };
    PretendSignedIn();
    Profile().SetServerUserId("ada");
    ASSERT_TRUE(AssetInfoStorage::Save("temp1", true, Make<AssetMetaInfo>()));
    EXPECT_TRUE(hasModel("ada"));
    EXPECT_FALSE(hasModel("bob"));
    // For bob the model was only put aside, not deleted, so it returns with its owner.
    EXPECT_TRUE(hasModel("ada"));
}

TEST_F(TheProfile, RankingsAreRefreshedFromTheSecondLevelOn) {
    PretendSignedIn();
    int refreshes = 0;
    const auto counting = UserProfile::TopUpdated.Subscribe([&] { ++refreshes; });
    // Just over ten minutes, so time is no longer what holds the refresh back; only the level is.
    PassSeconds(601);
    driver_->Seconds(2);
    Settle();
    EXPECT_EQ(refreshes, 0);
    Profile().skillLevel = 2;
    EXPECT_TRUE(driver_->WaitFor([&] { return refreshes; }));
    driver_->Seconds(3);
    Settle();
    // More seconds have passed since the refresh, and it must not have been asked for again.
    EXPECT_EQ(Count("/accounts/g1/top"), 1u);
}

TEST_F(TheProfile, ReadsWhatEarlierVersionsStored) {
    // Recreates the old state: no sign-in type, only an id, and the token among the plain settings
    // instead of the secrets.
    const auto restart = [&](const char* token) {
        Settings::ResetSetting("UserSignInType");
        Settings::SetString("FacebookUserId", "f1");
        Secrets::Delete("UserToken");
        if (token) Settings::SetString("UserToken", token);
        Start({});
        return Profile().IsFacebookUser();
    };
    EXPECT_TRUE(restart("plain"));
    // The token is moved, not copied: it must be gone from the preferences.
    EXPECT_EQ(Secrets::Get("UserToken"), "plain");
    EXPECT_FALSE(Preferences::Has("UserToken"));
    // An error text stored in the token's place must not count as a sign-in.
    EXPECT_FALSE(restart("Error: no such user"));
    EXPECT_FALSE(restart(nullptr));
    EXPECT_TRUE(log_.Contains("UserToken IsNullOrEmpty(get Current)"));
}

TEST_F(TheProfile, OnlyTheBuildNamesAdministrators) {
    // The link may switch debugging on, but its other parameters must not make anyone an
    // administrator. That depends only on the ids in the server addresses.
    Native::LinkActivated.Raise("marbelvine://HomeAppScreen?debug=1&appsettings&IsDebugAdmin=true&admin=1");
    ASSERT_TRUE(driver_->WaitFor(Settings::IsDebug));
    EXPECT_FALSE(Profile().UserTopInfo()->admin);
    Settings::SetIsDebug(false);
    ServerAddresses::Current().administratorIds = {Profile().UserId()};
    EXPECT_TRUE(Profile().UserTopInfo()->admin);
}

TEST_F(TheProfile, AnAvatarIsFetchedOrTheDefaultOneButNeverAFileThatOthersName) {
    const std::string picture = TextureUtils::SaveAsPng(TextureUtils::CreateTexture({1, 0, 0, 1}, 3, 3));
    // Other paths succeed with an empty body, so a failed picture is tested without a failed
    // request.
    const TestServer pictures(
        [&](const auto& request) { return TestServer::Answer{request.path == "/a" ? picture : ""}; });
    const std::string file = folder_ / "private.png";
    WriteFile(file, picture);
    const auto widthOf = [&](const std::string& avatar) {
        const auto person = Make<UserTopInfo>();
        person->avatar = avatar;
        // Stays at -1 until the callback comes; 0 would mean that it came without a texture.
        int width = -1;
        person->LoadAvatar([&](Ref<Texture> texture) { width = texture ? texture->Width() : 0; });
        EXPECT_TRUE(driver_->WaitFor([&] { return width >= 0; }));
        return width;
    };
    EXPECT_EQ(widthOf(pictures.Url("/a")), 3);
    // The default picture is wider than the test picture, so the width tells them apart.
    EXPECT_GT(widthOf(""), 3);
    for (const std::string& avatar : {pictures.Url("/b"), file, "file://" + file})
        EXPECT_EQ(widthOf(avatar), widthOf(""));

    // One's own, in a record from before signing out.
    const LogCapture log;
    WriteFile(UserProfile::AvatarLocalPath(), picture);
    EXPECT_EQ(widthOf(UserProfile::AvatarLocalPath()), 3);
    DeleteFileOrFolder(UserProfile::AvatarLocalPath());
    EXPECT_EQ(widthOf(UserProfile::AvatarLocalPath()), widthOf(""));
    // That one's own picture has been deleted is normal and must not be logged as an error.
    EXPECT_EQ(log.Count(Log::Channel::Error), 0);
}

TEST_F(TheProfile, PeopleAreShownAsThemselvesAsTheUserOrAsTheApplication) {
    Profile().SetServerUserId("me");
    Profile().fullName = "Ada";
    const std::pair<const char*, const char*> cases[] = {
        // their entry in an answer, what is shown
        {R"({"userId":"1","id":"2","username":"Bob","fullName":"x"})", "1 Bob true"},
        {R"({"id":"1","firstName":"B","lastName":"C","loggedIn":"FALSE"})", "1 B C false"},
        {R"({"id":"1","fullName":"B","loggedIn":true,"avatar":"/anonymous/a"})", "1 B false"},
        {R"({"id":"1","avatar":"a","loggedIn":null,"skills":[]})", "1   true"},
        {R"({"accountId":"me","username":"Old name"})", "me Ada false"},
        {R"({"id":"1"})", "quenderby Marbelvine false"},
        {R"({"accountId":5,"id":"1","username":"Bob"})", "quenderby Marbelvine false"},
        {"[1]", "quenderby Marbelvine false"}};
    for (const auto& [entry, shown] : cases) {
        // Each entry is read as it came and again from its stored form, where the values are
        // strings, and both must show the same person.
        std::map<std::string, std::string> stored;
        UserTopInfo::Deserialize(ParseJson(entry))->Serialize(stored);
        for (const Json& json : {ParseJson(entry), Json(stored)}) {
            const auto person = UserTopInfo::FixCurrent(UserTopInfo::Deserialize(json));
            EXPECT_EQ(Concat(person->id, " ", person->Name(), " ", person->loggedIn), shown) << entry;
        }
    }
    // Entries of the wrong kind are skipped and a list that isn't one counts as empty, so the
    // sizes are 1, 0 and 1.
    const auto full = UserInfo::Read(ParseJson(R"({"firstName":"A","lastName":"B","following":[3,{"id":"9"}],
                                                   "projects":[{"id":"p"},null],"followers":"none"})"));
    EXPECT_EQ(Concat(full->Name(), full->following.size(), full->followers.size(), full->projects.size()), "A B101");
}
