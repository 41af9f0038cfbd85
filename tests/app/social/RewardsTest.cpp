/*
 * Runs the rewards through a whole started application: each test starts it, changes the profile,
 * the device or the stored projects, and then looks at the reward object or at what the screen
 * shows. Profile, device kind and interface language outlive a single step, so tests that change
 * the device or the language put it back. Points reach a reward through the profile, while
 * rankings are written straight into userTop and evaluated by calling AddUserReward. Dialogs need
 * a few frames after the cause before they can be seen.
 */
#include "app/server/OnlineApplication.h"
#include "app/social/profile/TopUserGroupsController.h"
#include "app/social/rewards/Rewards.h"
#include "app/social/rewards/RewardsList.h"
#include "app/social/rewards/TopReward.h"
#include "document/core/Device.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/canvas/Canvas.h"

using namespace app;

using UserRewards = OnlineApplication;

// Up to the tenth place the key is a place, beyond that a share of all people. Without a sign-in
// the reward isn't supported at all, which is why that is checked before PretendSignedIn.
TEST_F(UserRewards, ARankingGivesAPlaceOrAShare) {
    Start("");
    const auto reward = Rewards::GetReward<WorldTopReward>();
    EXPECT_FALSE(reward->IsSupported());
    PretendSignedIn();
    Profile().userTop = Make<UserTopResponse>();
    struct Case {
        int position, total;
        const char* key;
        int progress;
    };
    // A share is named by the upper end of its band: 15 of 1000 is 1.5% and gives "10%", while 100
    // of 1000 is exactly 10% and already belongs to "20%". From 900 of 1000 on there is nothing.
    // Neither 11 of 99 nor 1 of 9 counts, because too few people take part, and position 0 is no
    // place.
    for (const Case& each : {Case{3, 50, "3", 0}, Case{10, 5000, "10", 0}, Case{15, 1000, "10%", 9},
                             Case{100, 1000, "20%", 1}, Case{130, 1000, "20%", 8}, Case{899, 1000, "90%", 1},
                             Case{900, 1000, "", 0}, Case{11, 99, "", 0}, Case{0, 1000, "", 0}, Case{1, 9, "", 0}}) {
        Profile().userTop->topPosition = each.position, Profile().userTop->topTotal = each.total;
        // The same reward object goes through all the cases, so evaluating it must also take a
        // reward back: 899 of 1000 has it, and 900 right after must not.
        reward->AddUserReward(true);
        EXPECT_EQ(reward->DialogLevelKey(), each.key) << each.position << " of " << each.total;
        EXPECT_EQ(reward->progress, each.progress) << each.position << " of " << each.total;
        EXPECT_EQ(reward->received, *each.key != 0);
    }
    Profile().userTop->topPosition = 100, Profile().userTop->topTotal = 1000;
    reward->AddUserReward(true);
    // Turkish writes the percent sign before the number, so the title has to take the whole share
    // from the translation instead of appending a sign.
    document::I18n::SetLanguageCodeUI("tr");
    EXPECT_TRUE(Contains(reward->ShareTitle(), "%20")) << reward->ShareTitle();
    // The title compared below is English, and the language would otherwise stay Turkish for
    // whatever runs next.
    document::I18n::SetLanguageCodeUI("en");

    Profile().userTop->city = "Oslo", Profile().userTop->cityTopPosition = 2;
    Rewards::Grant<CityTopReward>(true);
    EXPECT_EQ(Rewards::GetReward<CityTopReward>()->ShareTitle(),
              "I am number 2 in Oslo on " + Settings::AppName() + "!");
}

// Position 1 stays the same in both rounds, so the total alone decides: with 9 people the world
// list is left out, with 10 it appears.
TEST_F(UserRewards, FewPeopleMakeNoRankingToBeListedIn) {
    Start("");
    PretendSignedIn();
    for (const int total : {9, 10}) {
        const auto top = Profile().userTop = Make<UserTopResponse>();
        top->top = {Profile().UserTopInfo()};
        top->topPosition = 1, top->topTotal = total;
        const auto list = Make<TopUserGroupsController>("#TopUsers", Canvas::BackgroundLayer().Owner(), false);
        EXPECT_EQ(driver_->Shows("In the world"), total == 10);
        list->Dispose();
    }
}

// 300 points before the second start and 300 after it make 600 together, but just the later 300
// count. The next 200 bring this run to exactly 500, which is enough.
TEST_F(UserRewards, PointsCountWithinOneRunAndAreCelebratedOnce) {
    Start("");
    Profile().AddSkills(300, false);
    Start("");
    Profile().AddSkills(300, false);
    EXPECT_FALSE(Rewards::GetReward<EarnedPointsReward>()->received);
    Profile().AddSkills(200, false);
    driver_->Frames(2);
    EXPECT_TRUE(driver_->Shows("You have earned 500 points in one go."));
    ASSERT_TRUE(driver_->Tap("Twitter"));
    // The text travels inside an address, so its spaces arrive as %20.
    EXPECT_TRUE(Contains(native_->calls.back(), "earned%20500%20points"));
    ASSERT_TRUE(driver_->Tap("Continue"));
    // The run now stands at 505, still over the limit, and must not bring the dialog back.
    Profile().AddSkills(5, false);
    driver_->Frames(2);
    EXPECT_FALSE(driver_->Shows("Congratulations!"));

    Start("");
    Rewards::Grant<EarnedPointsReward>(false);
    EXPECT_TRUE(Rewards::GetReward<EarnedPointsReward>()->received);
}

// 499 and 5 would make 504 if signing out kept the count, so a reward here would mean that one
// person's points went to the next.
TEST_F(UserRewards, TheNextPersonsPointsAreCountedFromNone) {
    Start("");
    PretendSignedIn();
    Profile().AddSkills(499, false);
    UserProfile::SignOut();
    driver_->Seconds(1);
    Profile().AddSkills(5, false);
    EXPECT_FALSE(Rewards::GetReward<EarnedPointsReward>()->received);
}

TEST_F(UserRewards, AreOfferedOnlyToApplicationsThatAreThere) {
    Start("");
    document::Device::SetKind(document::Device::Kind::Tablet);
    for (const bool areThere : {true, false}) {
        // Twitter is offered either way, but Facebook only when the device reports the application
        // as available.
        native_->isAvailable = areThere;
        Rewards::GetReward<ReachedLevelReward>()->ShowCongratsDialog();
        driver_->Frames(2);
        EXPECT_TRUE(driver_->Shows("Twitter"));
        EXPECT_EQ(bool(driver_->Shows("Facebook")), areThere);
        EXPECT_TRUE(driver_->Tap("Continue"));
    }
    document::Device::SetKind(document::Device::Kind::Desktop);
}

// Expects received rewards at the front, and a stored record that can't be read to cost a log
// entry but not the list.
TEST_F(UserRewards, TheListPutsReceivedOnesFirstAndCelebratesOnlyThose) {
    Start("");
    Settings::SetString("kitchensUserRewards.RoomDesignerReward", "{damaged");
    // The two projects differ in their rendering status: the bathroom with a pending rendering
    // earns its reward, the bedroom with none doesn't. That gives the count of 1 below and puts
    // the bathroom first.
    for (const auto [type, status] :
         {std::pair("bedroom", RenderingStatus::None), {"bathroom", RenderingStatus::Pending}}) {
        const auto record = Make<ProjectData>();
        record->title = record->roomType = type, record->project = "<Project/>", record->renderingStatus = status;
        ASSERT_TRUE(MyProjectsStorage::Instance().SaveProjectData(record, false, true));
    }
    const auto list = Make<RewardsList>();
    std::vector<std::string> titles;
    for (const auto& tile : list->Items()) titles.push_back(tile.As<RewardsListItem>()->reward->Title());
    EXPECT_EQ(Join(titles, ", "),
              "Bathroom designer, Bedroom designer, Level 1, 500 points in one go, 5 friends invited, "
              "Living room designer, Kitchen designer");
    EXPECT_EQ(list->ReceivedRewardCount(), 1);
    EXPECT_TRUE(log_.Contains("Reward Load Error, data:'{damaged'"));

    // The reward not received is selected first, because the dialog opened by index 0 would still
    // be on the screen when the other one is checked.
    for (const size_t index : {1u, 0u}) {
        list->SetSelectedItem(list->Items()[index]);
        driver_->Frames(2);
        EXPECT_EQ(bool(driver_->Shows("Congratulations!")), index == 0);
    }
}
