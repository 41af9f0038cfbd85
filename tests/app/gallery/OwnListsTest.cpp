// A person's photos and portfolio, against the real backend.

#include "app/gallery/Designs.h"
#include "app/gallery/cards/ProjectGalleryItem.h"
#include "app/gallery/data/NonPublishedProjectList.h"
#include "app/gallery/data/PublishedProjectList.h"
#include "app/gallery/filters/OnlineChangeRoomType.h"
#include "app/home/ProjectCommands.h"
#include "app/social/notifications/NotificationPolls.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "app/ui/popups/PopupsManager.h"
#include "app/ui/toolbars/ToolbarButton.h"
#include "backend/People.h"
#include "document/core/Device.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Clock.h"

namespace app {
namespace {

// Each test gets a backend of its own, where Ada has an account before anybody signs in. Photos
// are made on the server through people_ and on the device through Keep; Show opens a list and
// Holds reads it. SignIn may come before or after Show, because a list that is already open has to
// follow the sign-in too.
class OwnLists : public Ideas {
protected:
    void SetUp() override { Start(people_.backend.Url()); }
    // The lists are disposed before the base fixture takes down its own part. The exchange leaves
    // lists_ empty and keeps the lists alive just for the loop.
    void TearDown() override {
        for (const auto& list : std::exchange(lists_, {})) list->Dispose();
        Ideas::TearDown();
    }
    // An ASSERT that fails in here ends this method and not the test that called it; the test goes
    // on and fails at its next check.
    void SignIn() {
        ASSERT_TRUE(SignInAs(*driver_, people_.backend, "Ada"));
        driver_->Frames(3);
        PopupsManager::DestroyAll();
    }
    // The photo of that id is on this device too.
    static Ref<ProjectData> Keep(const std::string& id, const std::string& title, bool isPublished = false) {
        const auto record = Make<ProjectData>();
        // The remoteId is what ties the record to the server's photo. With an empty one the photo
        // is known to this device alone.
        record->remoteId = id, record->title = title, record->project = "<Project/>";
        record->renderingStatus = RenderingStatus::Complete;
        record->published = isPublished;
        EXPECT_TRUE(MyProjectsStorage::Instance().SaveProjectData(record, false, true));
        return record;
    }
    // The list is noted before it is shown, so that TearDown disposes it even when the test ends
    // early at a failed ASSERT.
    Ref<OnlineProjectList> Show(Ref<OnlineProjectList> list) {
        lists_.push_back(list);
        list->Shown();
        return list;
    }
    // Their titles, sorted, once it has loaded.
    std::string Holds(const Ref<OnlineProjectList>& list) {
        EXPECT_TRUE(driver_->WaitFor([&] { return !list->IsLoading(); }));
        auto titles = Titles(*list);
        std::ranges::sort(titles);
        return Join(titles, " ");
    }
    // Throws instead of returning null, so a missing card ends the test here and not at a later
    // use of a null card.
    static Ref<ProjectGalleryItem> CardOf(const Ref<OnlineProjectList>& list, const std::string& id) {
        for (const auto& item : list->Items())
            if (item->id == id) return item.As<ProjectGalleryItem>();
        throw std::runtime_error("No such card");
    }

    // Has to stand before ada_, which is made from it: members are initialised in the order of
    // their declaration.
    asking::People people_;
    const asking::People::Person ada_ = people_.Enter("Ada");
    std::vector<Ref<OnlineProjectList>> lists_;
};

TEST_F(OwnLists, PhotosHereAndOnTheServerAreShownOnceAndTheServerKnowsWhatIsPublished) {
    people_.TakePhoto(ada_, "there");
    // The published flags of both records are the wrong way round on purpose: the server has twin
    // as a draft and post as published.
    const auto draft = Keep(people_.TakePhoto(ada_, "twin"), "draft", true);
    const auto post = Keep(people_.Publish(ada_), "post", false);
    const auto drafts = Show(Make<NonPublishedProjectList>(false));
    // Signed out, the list goes by the device's flags. The draft is marked published and falls
    // out, and "there" is known to the server alone.
    EXPECT_EQ(Holds(drafts), "post");

    SignIn();
    ASSERT_TRUE(driver_->WaitFor([&] { return !draft->published && post->published; }));
    // The twin comes under the device's title "draft" and not a second time as "twin"; post has
    // left the list, now that its flag is true.
    EXPECT_EQ(Holds(drafts), "draft there");
    // Reading the storage again shows that the corrected flag was saved and not just changed in
    // memory.
    MyProjectsStorage::Instance().Reload();
    EXPECT_TRUE(MyProjectsStorage::Instance().GetProjectById(post->remoteId)->published);
    // With true the list takes published photos as well, so post is back beside the two drafts.
    EXPECT_EQ(Holds(Show(Make<NonPublishedProjectList>(true))), "draft post there");
}

TEST_F(OwnLists, APhotoThatWasOrderedHereComesOnceAndInItsPlace) {
    SignIn();
    // Who signs in is told by the mailbox that photos are ready; and frames without a pause soon pass the minutes after
    // which that is asked.
    const auto waitFor = [&](const std::function<bool()>& condition) {
        return driver_->WaitFor([&] {
            ProfileNotificationController::ResetTimer(), RenderingNotificationController::ResetTimer();
            return condition();
        });
    };
    // The moment is taken once, when the lambda is made, so the polls compare with a fixed time
    // and .3 seconds of real time pass.
    ASSERT_TRUE(waitFor([until = Clock::Steady() + .3] { return Clock::Steady() > until; }));
    const std::string id = people_.TakePhoto(ada_, "new");
    people_.TakePhoto(ada_, "there");
    const auto ordered = Keep(id, "new");
    // The server has this photo as well, but while the device's record is pending neither that
    // record nor the server's card may be shown.
    ordered->renderingStatus = RenderingStatus::Pending;
    const auto photos = Show(Make<NonPublishedProjectList>(true));
    ASSERT_TRUE(waitFor([&] { return !photos->IsLoading(); }));
    EXPECT_EQ(Holds(photos), "there") << "its picture isn't here yet";
    ordered->project.clear();
    ASSERT_TRUE(MyProjectsStorage::Instance().SaveRenderedProjectData(ordered));
    // Read without Holds, as sorting would hide a wrong place. One "new" also shows that the
    // server's card wasn't added beside the device's.
    EXPECT_EQ(Titles(*photos), (std::vector<std::string>{"new", "there"}));
}

TEST_F(OwnLists, ADeletedPhotoDoesNotComeBackAsTheServersCard) {
    SignIn();
    const std::string twin = people_.TakePhoto(ada_, "twin"), there = people_.TakePhoto(ada_, "there"),
                      post = people_.Publish(ada_);
    // The titles here differ from the server's: the twin is "here" on the device. If deleting the
    // record merely uncovered the server's card, "twin" would turn up in the last check.
    Keep(twin, "here"), Keep(people_.TakePhoto(ada_), "stays"), Keep(post, "post", true);
    const auto photos = Show(Make<NonPublishedProjectList>(true));
    ASSERT_EQ(Holds(photos), "here post stays there");
    photos->SetSelectableMode(true);
    // One of each sort is ticked: a photo on both sides, one on the server alone and a published
    // one. "stays" is left unticked.
    for (const std::string& id : {twin, there, post}) CardOf(photos, id)->SetTicked(true);

    // A photo saved now changes the list while three cards are ticked.
    Keep("", "new");
    ASSERT_EQ(photos->GetSelectedItems().size(), 3u) << "a photo that comes meanwhile takes no tick away";
    Make<DeleteProject>(photos)->Click();
    driver_->Seconds(.5f);
    ASSERT_TRUE(driver_->Tap("Delete (3)"));
    // Ticking ends with the confirmation; the server's answer is waited for further down.
    EXPECT_FALSE(photos->SelectableMode());
    const std::string left = "/projects/list?ids=" + Join({twin, there, post}, ",");
    // The server is asked directly, since the list could hide photos that are still there.
    EXPECT_TRUE(driver_->WaitFor([&] { return people_.Get(left, ada_).empty(); })) << people_.Get(left, ada_);
    EXPECT_EQ(Holds(photos), "new stays");
}

TEST_F(OwnLists, WhatAGuestDeletesDoesNotComeBackWithTheSignIn) {
    // Sent with the device's identifier and an empty token, so this photo was ordered by a guest
    // on this device and doesn't belong to Ada's account.
    const asking::Fields order{{"export", "<Scene/>"}, {"title", "gone"}, {"device", Device::UniqueIdentifier()}};
    const std::string id =
        asking::IdOf(people_.backend.Ask("POST", "/projects/", asking::Upload("render", "<Project/>", order), ""));
    ASSERT_FALSE(id.empty());
    // Three cases to delete while signed out: the guest's own order, a photo of Ada's account, and
    // one that the server doesn't know.
    Keep(id, "gone"), Keep(people_.TakePhoto(ada_), "account"), Keep("", "here");
    const auto photos = Show(Make<NonPublishedProjectList>(true));
    ASSERT_EQ(Holds(photos), "account gone here");
    photos->SetSelectableMode(true);
    for (const auto& item : photos->Items()) item.As<ProjectGalleryItem>()->SetTicked(true);
    Make<DeleteProject>(photos)->Click();
    driver_->Seconds(.5f);
    ASSERT_TRUE(driver_->Tap("Delete (3)"));
    // The check below says something only after the deletion has ended; before that a message
    // could still be on its way.
    ASSERT_TRUE(driver_->WaitFor([] { return !PleaseWaitPopup::IsShown(); }));
    EXPECT_FALSE(NotificationBox::IsShown()) << "who has signed out can't delete there, and isn't bothered with it";
    SignIn();
    // Ada's photo couldn't be deleted on the server without her sign-in, so it comes back, under
    // the server's title and not the device's "account". The guest's order doesn't.
    EXPECT_EQ(Holds(Show(Make<NonPublishedProjectList>(true))), "Sunny room");
}

TEST_F(OwnLists, MorePhotosThanTheServerTellsOfAtOnceAreDeletedThereToo) {
    SignIn();
    const std::string there = people_.TakePhoto(ada_, "there");
    // The server knows none of these 110 ids. They surround the one real photo, which a deletion
    // that asks about just one batch of ids could miss.
    for (int i = 0; i < 110; i++) Keep(Concat("gone-", i), "here");
    Keep(there, "here");
    const auto photos = Show(Make<NonPublishedProjectList>(true));
    // The shared title "here" is one word, so splitting at spaces counts cards: 110 and the real
    // one make 111.
    ASSERT_EQ(Split(Holds(photos), " ").size(), 111u);
    photos->SetSelectableMode(true);
    for (const auto& item : photos->Items()) item.As<ProjectGalleryItem>()->SetTicked(true);
    Make<DeleteProject>(photos)->Click();
    driver_->Seconds(.5f);
    ASSERT_TRUE(driver_->Tap("Delete (111)"));
    EXPECT_TRUE(driver_->WaitFor([&] { return people_.Get("/projects/list?ids=" + there, ada_).empty(); }));
}

TEST_F(OwnLists, APortfolioIsForAnybodyAndTheOwnOneFollowsTheSignIn) {
    people_.Publish(ada_, "one"), people_.Publish(ada_, "two"), people_.TakePhoto(ada_, "draft");
    const auto ada = Make<UserTopInfo>();
    ada->id = ada_.id, ada->name = "Ada";
    // With a person given the list is that person's, whoever looks; without one it is that of
    // whoever is signed in.
    const auto hers = Show(Make<PublishedProjectList>(ada)), own = Show(Make<PublishedProjectList>());
    EXPECT_EQ(Holds(hers), "one two");
    EXPECT_EQ(Holds(own), "");
    EXPECT_EQ(own->EmptyItemsTitle(), "#NotSignedIn");
    EXPECT_TRUE(own->EmptyItemsButton());
    // A copy taken before the sign-in. Comparing the items and not their titles also notices a
    // list that was loaded anew with the same content.
    const auto looked = hers->Items();
    SignIn();
    // Nothing reloads the list here: it was opened by a guest and has to fill by itself.
    EXPECT_EQ(Holds(own), "one two");
    EXPECT_EQ(hers->Items(), looked) << "who signs in to comment on one goes on looking at it";

    people_.backend.Kill();
    // Ada is still signed in, so the empty list can't be put down to that; its title has to name
    // the connection.
    const auto unreached = Show(Make<PublishedProjectList>());
    EXPECT_EQ(Holds(unreached), "");
    EXPECT_EQ(unreached->EmptyItemsTitle(), "#NoInternetError");
    people_.backend.Start();
    // The button's command loads the same list again, without a new one being made.
    unreached->EmptyItemsButton()->GetCommand()->Click();
    EXPECT_EQ(Holds(unreached), "one two");
}

TEST_F(OwnLists, PhotosThatCouldNotBeAskedForAreNotTakenForNone) {
    people_.TakePhoto(ada_, "there");
    // Signing in comes before the backend is stopped, as it needs the server.
    SignIn();
    people_.backend.Kill();
    const auto photos = Show(Make<NonPublishedProjectList>(true));
    EXPECT_EQ(Holds(photos), "");
    EXPECT_EQ(photos->EmptyItemsTitle(), "#NoInternetError");
    people_.backend.Start();
    // An ASSERT, because the next line goes through the button.
    ASSERT_TRUE(photos->EmptyItemsButton());
    photos->EmptyItemsButton()->GetCommand()->Click();
    EXPECT_EQ(Holds(photos), "there");
}

TEST_F(OwnLists, WhoHasOrderedTheirFirstPhotoIsToldWhenItWillBeReady) {
    const auto photos = Show(Make<NonPublishedProjectList>(true));
    EXPECT_EQ(Holds(photos), "");
    EXPECT_EQ(photos->EmptyItemsTitle(), "#NoPhotosYet");
    // The status changes after the record was saved, and the title follows without the list being
    // loaded again.
    Keep("1", "Den")->renderingStatus = RenderingStatus::Pending;
    EXPECT_EQ(photos->EmptyItemsTitle(), "#RenderingStartedHd");
    EXPECT_FALSE(photos->EmptyItemsButton());
}

TEST_F(OwnLists, HeartsAreThoseOfWhoLooks) {
    const std::string id = people_.Publish(ada_, "one");
    // The like is made with Ada's token outside the app, so the app can learn of it from the
    // server alone.
    people_.backend.Ask("POST", "/projects/" + id + "/like/", {}, ada_.token);
    const auto list = Show(Make<OnlineProjectList>(std::vector{id}));
    ASSERT_EQ(Holds(list), "one");
    const auto card = CardOf(list, id);
    // Asks the card for its data at each poll and doesn't hold on to the data of the first load.
    const auto isLiked = [&] { return card->OnlineData()->Liked(); };
    EXPECT_FALSE(isLiked());
    SignIn();
    EXPECT_TRUE(driver_->WaitFor(isLiked));
    UserProfile::SignOut();
    EXPECT_TRUE(driver_->WaitFor([&] { return !isLiked(); }));
}

TEST_F(OwnLists, ADesignGetsAnotherKindOfRoomOnlyFromItsOwnerAndOnlyWhenTheServerHasIt) {
    const std::string id = people_.Publish(ada_, "one");
    const auto list = Show(Make<OnlineProjectList>(std::vector{id}));
    ASSERT_EQ(Holds(list), "one");
    const auto card = CardOf(list, id);
    const auto kinds = Make<OnlineChangeRoomType>(card);
    EXPECT_EQ(kinds->SelectedItem()->id, RoomTypes::Livingroom);
    EXPECT_FALSE(kinds->Visible());
    // Old popups go first, so that the box waited for is the answer to this choice. It returns
    // what the card's data hold afterwards, which tells a change that was accepted from one that
    // was refused.
    const auto choose = [&](const std::string& kind) {
        PopupsManager::DestroyAll();
        driver_->Seconds(1);
        for (const auto& tile : kinds->Items())
            if (tile->id == kind) kinds->SetSelectedItem(tile);
        EXPECT_TRUE(driver_->WaitFor([] { return NotificationBox::IsShown() && !PleaseWaitPopup::IsShown(); }));
        return Join(card->OnlineData()->roomTypes, ",");
    };
    // A guest's choice is answered with a box too, but the card keeps its living room.
    EXPECT_EQ(choose(RoomTypes::Hall), RoomTypes::Livingroom);

    SignIn();
    EXPECT_TRUE(kinds->Visible());
    EXPECT_EQ(choose(RoomTypes::Bedroom), RoomTypes::Bedroom);
    // The server finds the design under its new kind, so more than the card's own data has
    // changed.
    EXPECT_EQ(people_.Get("/projects/list?roomType=bedroom", ada_).size(), 1u);
    // TearDown disposes what Show was given, and this filter isn't among that.
    kinds->Dispose();
}

}  // namespace
}  // namespace app
