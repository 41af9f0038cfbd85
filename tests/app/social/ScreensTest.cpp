// Profile, comments, notifications and a reward on every device, empty and then full of what people may write. No text
// may be cut or leave its place.

#include <gtest/gtest.h>

#include "app/gallery/cards/ProjectGalleryItem.h"
#include "app/gallery/screens/GalleryNavigation.h"
#include "app/server/account/UserProfile.h"
#include "app/social/Running.h"
#include "app/social/comments/CommentsPopup.h"
#include "app/social/comments/NewPostDialog.h"
#include "app/social/notifications/NotificationPolls.h"
#include "app/social/notifications/NotificationPopup.h"
#include "app/social/notifications/NotificationStorage.h"
#include "app/social/profile/ProfileNavigation.h"
#include "app/social/profile/ProfileView.h"
#include "app/social/profile/UserListPopups.h"
#include "app/social/rewards/Rewards.h"
#include "app/ui/Screens.h"
#include "engine/canvas/Fonts.h"

using namespace app;
using asking::People;

namespace {

// The first name closes a tag that was never opened and starts two more, so it would restyle its
// surroundings if it were read as markup. The second runs from right to left and ends in an emoji.
constexpr char kMarkup[] = "</b><size=90><color=#FF0000>Eve", kHebrew[] = "שרה כהן 😀";

// The first card of the gallery that is shown, once it is there.
Ref<ProjectGalleryItem> FirstCard(Driver& driver) {
    Ref<ProjectGalleryItem> card;
    // Running out of time marks the test as failed but doesn't stop it, so the card returned may
    // then be null or still lack its texture.
    EXPECT_TRUE(driver.WaitFor([&] {
        const auto* gallery = Canvas::BackgroundLayer().Owner().GetBelow<UIGalleryBase>(false);
        // The card is looked up anew in each poll, because the gallery may not exist yet, may
        // still be empty or may belong to a screen that is being left.
        card = gallery && !gallery->Contents().empty() ? gallery->Contents()[0].As<ProjectGalleryItem>() : nullptr;
        return card && card->GetTexture() && !App::IsNavigating();
    }));
    return card;
}

// Walks through the social screens twice on one device: first with nothing in them, then after
// three people have written, liked and followed. The pictures are for looking at; the checks in
// between cover what can be measured. The order matters, as later steps use the people, the
// project and the notifications made by earlier ones.
void Look(const Screen& screen, const char* language) {
    People people;
    const People::Person ada = people.Enter("Ada King");
    const TemporaryFolder folder;
    OnScreen on(screen, language);
    Running running(on.driver, people.backend, folder.Get());
    const auto picture = [&](const char* name) {
        running.Rest(0.5f);
        on.SavePicture(name);
    };
    // Popups lie over the screens and would be in the next picture. The two frames let their
    // removal take effect.
    const auto close = [&] {
        PopupsManager::DestroyAll();
        on.driver.Frames(2);
    };

    NavigateMyProfile();
    picture("profile-empty");
    NotificationPopup::Create();
    picture("notifications-empty");
    close();
    ASSERT_TRUE(SignInAs(on.driver, people.backend, "Ada King"));
    close();

    std::string photo;
    // Photo keeps the id of the second project, which nobody has commented on yet.
    for (int i = 0; i < 2; i++) photo = people.Publish(ada);
    NavigatePhotoInStream(photo);
    on.driver.Frames(5);
    CommentsPopup::Create(FirstCard(on.driver));
    picture("comments-empty");

    // What people write goes to a third project, apart from the one whose empty comments were just
    // shown.
    photo = people.Publish(ada);
    // Grows in pieces of 26 characters until it has at least 9900: 381 pieces make 9906. The last
    // person's text is then filled up with 94 letters W to exactly 10,000, so it ends in a long
    // run without any place to break.
    std::string endless;
    while (endless.size() < 9900) endless += "So calm <b>and</b> bright ";
    People::Person last;
    // Each round brings a person with a difficult name and text, who fills in a profile, comments
    // on the project, likes it and follows Ada. Their texts bring markup with a line break,
    // right-to-left writing with an emoji, and sheer length.
    for (const auto& [name, text] :
         {std::pair<std::string, std::string>(kMarkup, "<size=200>Huge</size> <i>and</i>\nmore"),
          {kHebrew, "איזה חדר יפה 😀 wow"},
          {std::string(60, 'W'), endless + std::string(10'000 - endless.size(), 'W')}}) {
        last = people.Enter(name);
        asking::Post(people.backend, "/accounts/", {{"about", text}, {"skillLevel", 3}, {"skills", 40}}, last.token);
        const std::string comment = people.Comment(last, photo, text);
        // Ada likes the comment with her own token, so that comments with a like are in the
        // pictures too.
        people.backend.Ask("POST", "/projects/" + photo + "/comments/" + comment + "/like", {}, ada.token);
        for (const std::string& path : {"/projects/" + photo + "/like", "/accounts/" + ada.id + "/follow"})
            people.backend.Ask("POST", path, {}, last.token);
    }
    NavigatePhotoInStream(photo);
    on.driver.Frames(5);
    const auto card = FirstCard(on.driver);
    picture("stream");
    LikesListPopup::Create(card->Record());
    // The title carries the number of likes, one from each of the three people, and seeing it
    // shows that the list has been loaded.
    ASSERT_TRUE(running.Sees(I18n::Translate("#LikesListTitle", {"3"})));
    picture("likers");
    NewPostDialog::Create(card->Record(), card->GetTexture(), nullptr);
    picture("new-post");
    CommentsPopup::Create(card);
    picture("comments");
    EXPECT_TRUE(Fonts::Has(Fonts::For(U'😀', FontWeight::Regular, false, 0), U'😀'));
    // The tags must be readable as plain text. Had they been taken as markup, they would have
    // vanished from the label.
    EXPECT_TRUE(on.driver.Shows("<size=200>Huge</size> <i>and</i>"));

    close();
    ProfileNotificationController::CheckNotificationMailbox(true);
    // Three people with a comment, a like and a follow each make 9 notifications. Without the wait
    // the picture could show a half-filled list.
    ASSERT_TRUE(on.driver.WaitFor([] { return NotificationStorage::GetNotifications().size() >= 9; }));
    NotificationPopup::Create();
    picture("notifications");
    const auto rows = PopupsManager::GetActive<NotificationPopup>()->Instance()->GetAllBelow<Label>();
    // Notifications can quote what was written, and a text of 10,000 characters must not stretch
    // its row.
    for (const Label* label : rows) EXPECT_LT(label->Laid().Size().y, 60) << label->Text();

    close();
    UserProfile::Current().SetAboutText("Small flats with a lot of light");
    UserProfile::Current().AddSkills(130, false);
    UserProfile::Current().RefreshUserTop(true);
    // The ranking comes from the backend, so the profile is opened only after at least three
    // people are in it.
    ASSERT_TRUE(on.driver.WaitFor([] { return UserProfile::Current().userTop->top.size() >= 3; }));
    NavigateMyProfile();
    on.driver.Frames(5);
    // Called just for its wait, so that the picture isn't taken before the first card has its
    // texture.
    FirstCard(on.driver);
    picture("profile");
    ASSERT_TRUE(running.Tap("Followers"));
    picture("followers");
    close();
    NavigateMyProfile(ProfileTabs::RewardsTabId);
    picture("rewards");
    Rewards::GetReward<ReachedLevelReward>()->ShowCongratsDialog();
    picture("congratulations");

    close();
    // Last is the person from the final round, with the name of 60 letters W, and the profile is
    // read with Ada as the one who asks.
    NavigateUserProfile(UserTopInfo::Read(app::Json(people.Get("/accounts/" + last.id + "/profile", ada))));
    picture("profile-other");
}

}  // namespace

TEST(SocialScreens, FitEveryDevice) {
    for (const Screen& screen : kScreens) Look(screen, "en");
    // Arabic is written from right to left, so one of the screens goes through everything a second
    // time in it.
    Look(kScreens[3], "ar");
}

// The own profile is opened while nobody is signed in, Bob's is put on top of it, and the sign-in
// happens there. Going back must then lead to the profile of the person who has just signed in,
// not to Bob's.
TEST(SocialScreens, WhoSignsInOnTheWayComesBackToTheirOwnProfile) {
    People people;
    const People::Person bob = people.Enter("Bob");
    const TemporaryFolder folder;
    Driver driver;
    Running running(driver, people.backend, folder.Get());
    NavigateMyProfile();
    running.Rest();
    NavigateUserProfile(UserTopInfo::Read(app::Json(people.Get("/accounts/" + bob.id + "/profile", bob))));
    running.Rest();
    ASSERT_TRUE(SignInAs(driver, people.backend, "Ada"));
    running.Rest(2);
    App::NavigateBack();
    running.Rest();
    // Stops here when no profile is shown, as the next line goes through the pointer.
    ASSERT_TRUE(ProfileView::Current());
    EXPECT_FALSE(ProfileView::Current()->IsOtherUser());
}

// These are names of categories, too. One who is called like another one is the same to the backend.
TEST(SocialScreens, WhatPeopleWriteIsNoKeyOfAText) {
    // Both people, and the design, bear names that are also keys of translated texts. In German a
    // name wrongly sent through the translation would come out as a different word.
    People people;
    const People::Person ada = people.Enter("Storage"), bob = people.Enter("Curtains");
    const std::string design = people.Publish(ada, "Storage");
    people.Comment(bob, design, "Storage");
    for (const std::string& path : {"/projects/" + design + "/like", "/accounts/" + ada.id + "/follow"})
        people.backend.Ask("POST", path, {}, bob.token);
    const TemporaryFolder folder;
    OnScreen on(kScreens[0], "de");
    Running running(on.driver, people.backend, folder.Get());
    // If German used the same word, the checks below would pass without proving anything.
    ASSERT_NE(I18n::Translate("Storage"), "Storage");
    ASSERT_TRUE(SignInAs(on.driver, people.backend, "Storage"));
    PopupsManager::DestroyAll();

    // Waits for the name as it was written, and then looks for the translation of either key. The
    // search comes after the rest, so that a late label is caught as well.
    const auto read = [&](const char* place, const char* name) {
        EXPECT_TRUE(running.Sees(name)) << place;
        running.Rest();
        for (const char* key : {"Storage", "Curtains"}) EXPECT_FALSE(on.driver.Shows(I18n::Translate(key))) << place;
        on.SavePicture(place);
    };
    NavigatePhotoInStream(design);
    on.driver.Frames(5);
    const auto card = FirstCard(on.driver);
    read("named-stream", "Storage");
    // The commas keep the order within a line: open the popup, read it, and take it away before
    // the next one could be mistaken for it.
    CommentsPopup::Create(card), read("named-comments", "Curtains"), PopupsManager::DestroyAll();
    LikesListPopup::Create(card->Record()), read("named-likers", "Curtains"), PopupsManager::DestroyAll();
    ProfileNotificationController::CheckNotificationMailbox(true);
    // Bob's comment, like and follow make the three.
    ASSERT_TRUE(on.driver.WaitFor([] { return NotificationStorage::GetNotifications().size() >= 3; }));
    NotificationPopup::Create(), read("named-notifications", "Curtains"), PopupsManager::DestroyAll();
    NavigateMyProfile(), read("named-profile", "Storage");
    ASSERT_TRUE(running.Tap("Followers"));
    read("named-followers", "Curtains");
}

TEST(SocialScreens, TheHeadOfAProfileSlidesAwayWithManyPostsAndLeavesItsTabs) {
    People people;
    const People::Person ada = people.Enter("Ada");
    // There must be enough cards for the page to be longer than the screen, or nothing would
    // scroll.
    for (int i = 0; i < 18; i++) people.Publish(ada);
    const TemporaryFolder folder;
    OnScreen on(kScreens[3], "en");
    Running running(on.driver, people.backend, folder.Get());
    ASSERT_TRUE(SignInAs(on.driver, people.backend, "Ada"));
    NavigateMyProfile();
    on.driver.Frames(5);
    FirstCard(on.driver);
    running.Rest(2);
    PopupsManager::DestroyAll();  // the welcome, and the question about a rating
    // Finds the tab anew on each call and gives its height on the screen, where larger values are
    // further up.
    const auto tabs = [&] { return Rectangle::Of(on.driver.Find("Drafts"))->ScreenRect().y; };
    const float resting = tabs();
    // The finger moves up by 1400. The tabs need to rise by more than 400, but stay on the screen,
    // which the tap on one of them then relies on.
    on.driver.DragFrom({585, 500}, {585, 1900}, 20);
    running.Rest();
    on.SavePicture("profile-scrolled");
    EXPECT_GT(tabs(), resting + 400);
    ASSERT_TRUE(running.Tap("Drafts"));
    running.Rest();
    EXPECT_EQ(tabs(), resting) << "there are no drafts to scroll";
}
