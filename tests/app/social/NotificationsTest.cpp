/*
 * Follows notifications from the JSON of a server to the storage, the notices on the screen and
 * the list behind the bell, and does the same for the reminders that the device itself is asked to
 * show. A test sets what the server answers, moves the clock with PassSeconds until the next
 * request is due, and then waits for a text or reads the storage. A second Start() within a test
 * is a restart on the same stored data. Reminders are checked in the pending list and in the calls
 * that native_ records.
 */
#include <nlohmann/json.hpp>

#include "app/editor/PlanOfRooms.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/home/menu/LanguagePopup.h"
#include "app/server/OnlineApplication.h"
#include "app/shell/Screens.h"
#include "app/social/notifications/LocalNotificationController.h"
#include "app/social/notifications/NewDesignsAvailableNotification.h"
#include "app/social/notifications/NotificationController.h"
#include "app/social/notifications/NotificationPopup.h"
#include "app/social/notifications/NotificationStorage.h"
#include "app/social/notifications/NotificationTypes.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/I18n.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/resources/Pictures.h"

using namespace app;

namespace {

// Against a server whose mailbox and photo the test sets.
class Notifications : public OnlineApplication {
protected:
    void Start() { OnlineApplication::Start(server_.Url("")); }

    // The id doubles as the person's name, so one word identifies the notification both in
    // Stored() and on the screen. The second argument is raw JSON put before the closing brace, so
    // it has to begin with a comma.
    static Ref<Notification> Followed(const std::string& id, const std::string& more = "") {
        return Notification::Deserialize(
            Concat(R"({"type":"Followed","id":")", id, R"(","userId":"u","fullName":")", id, "\"", more, "}"));
    }
    // The ids in the order of the storage, which has the newest first.
    static std::string Stored() {
        std::vector<std::string> ids;
        for (const auto& notification : NotificationStorage::GetNotifications()) ids.push_back(notification->id);
        return Join(ids, " ");
    }
    // The pending state and the remote id "p1" are what make the application ask the server for
    // this photo. The project is stored locally, as after a real order.
    static Ref<ProjectData> OrderPhoto() {
        const auto record = Make<ProjectData>();
        record->remoteId = "p1", record->title = "Den", record->project = "<Project/>";
        record->renderingStatus = RenderingStatus::Pending;
        EXPECT_TRUE(MyProjectsStorage::Instance().SaveProjectData(record, false, true));
        return record;
    }
    testing::AssertionResult ComesUp(const std::string& text) {
        return driver_->WaitFor([&] { return bool(driver_->Shows(text)); });
    }

    // By default the mailbox is empty, the photo isn't rendered, and its picture can't be fetched.
    // The handler below reads these fields, so they are declared before the server.
    std::string mailbox_ = "[]", rendering_ = "false", photo_;
    float mailboxDelay_ = 0;
    TestServer server_{[this](const TestServer::Request& request) -> TestServer::Answer {
        if (request.path == "/notifications") return {.body = mailbox_, .delay = mailboxDelay_};
        // Twice the mailbox's delay, so a mailbox that is asked for at the same time is answered
        // before the account.
        if (request.path == "/accounts/") return {.delay = 2 * mailboxDelay_};
        if (request.path == "/projects/p1/rendering.complete") return {rendering_};
        if (request.path == "/projects/p1/image.url") return {server_.Url("/photo.jpg")};
        if (request.path == "/photo.jpg" && !photo_.empty()) return {photo_};
        return {"", request.path == "/status" ? 200 : 404};
    }};
};

}  // namespace

TEST_F(Notifications, AreReadFromWhatServersSend) {
    Start();
    const LogCapture log;
    // Refused are a text that is no object, a missing, empty or unknown type, and values of the
    // wrong kind: the id 7 and the false would have to be strings.
    for (const char* text : {"", "[]", "{}", R"({"type":""})", R"({"type":"Other"})", R"({"type":"Followed","id":7})",
                             R"({"type":"Followed","unread":false})"})
        EXPECT_FALSE(Notification::Deserialize(text)) << text;
    EXPECT_TRUE(log.Contains("Unknown notification type: Other"));

    // The payload's type wins over the outer "Followed", while the id and the flags come from
    // outside it. "Id" is accepted in place of "id", and "0" and "1" stand for false and true.
    const auto nested = Notification::Deserialize(
        R"({"type":"Followed","Id":"7","date":"5","created":"2021-03-07T14:05:09Z","unread":"0","isNew":"1",)"
        R"("payload":{"type":"ProjectLiked","userId":"u","username":"Ada","projectId":"p"}})");
    ASSERT_TRUE(nested.As<ProjectLikedNotification>());
    // "created" is taken and not the "date" of 5, and it is turned from UTC into local time.
    EXPECT_EQ(nested->date, Clock::ToLocal(Clock::Join({2021, 3, 7, 14, 5, 9})));
    // The same checks on a copy that went through Serialize() show that storing loses nothing.
    for (const auto& each : {nested, Notification::Deserialize(nested->Serialize())}) {
        EXPECT_EQ(Concat(each->Type(), " ", each->id, " ", each->Text()),
                  "ProjectLiked 7 <b>Ada</b> liked your design");
        EXPECT_EQ(each->date, nested->date);
        EXPECT_TRUE(!each->unread && each->isNew && each.As<ProjectBaseNotification>()->IsAbout("p"));
    }
    I18n::SetLanguageCodeUI("de");
    // "loggedIn" is false, so the name is the word for a guest and gets translated. A name that
    // somebody has chosen would not be.
    const auto ofGuest = Notification::Deserialize(
        R"({"type":"ProjectLiked","id":"8","userId":"g","username":"Guest","loggedIn":"False","projectId":"p"})");
    EXPECT_TRUE(Contains(ofGuest->Text(), "<b>Gast</b>")) << ofGuest->Text();
    I18n::SetLanguageCodeUI("en");
    // The type and the id are added to the page as its query, with the blank encoded as %20.
    EXPECT_EQ(Notification::Deserialize(R"({"type":"Followed","page":"/A","id":"a b"})")->page,
              "/A?type=Followed&id=a%20b");
}

TEST_F(Notifications, OutlastARestartForTwoWeeksAndComeOnlyOnce) {
    Start();
    // One day beyond the two weeks and one day within them.
    for (const int days : {15, 13}) {
        const auto old = Followed(Concat("old", days));
        old->date -= days * Clock::kTicksPerDay;
        NotificationStorage::AddNotification(old);
    }
    // A new reminder takes the place of the former, so only "second" is left.
    for (const char* id : {"first", "second"}) {
        const auto reminder = NewDesignsAvailableNotification::For({}, Clock::LocalNow());
        reminder->id = id;
        NotificationStorage::AddNotification(reminder);
    }
    driver_->Frames(2);
    Start();
    EXPECT_EQ(Stored(), "second old13");
    NotificationStorage::ClearExceptQuenderbyNotifications();
    EXPECT_EQ(Stored(), "second") << "the application's own stay at a sign-out";
    // It has been dropped for its age, but its id is still remembered. Otherwise a server that
    // sends it again would bring it back.
    EXPECT_FALSE(NotificationStorage::AddNotification(Followed("old15")));
}

TEST_F(Notifications, TheMailboxIsStoredAtAStartAndShownLaterOneByOne) {
    mailbox_ = "[" + Followed("Ada")->Serialize() + "]";
    Start();
    ASSERT_TRUE(driver_->WaitFor([] { return NotificationStorage::HasNewNotifications(); }));
    driver_->Seconds(1);
    EXPECT_FALSE(driver_->Shows("Ada started following you"));

    // The entry in the middle can't be read. It is skipped, and the one behind it still arrives.
    mailbox_ = Concat("[", Followed("Bob")->Serialize(), R"(,{"type":5},)", Followed("Cy")->Serialize(), "]");
    // The start has already asked for the mailbox, so only the requests beyond this number count.
    const size_t asked = Asked(server_, "/notifications").size();
    // 590 seconds and the one after them stay below the 600 of the interval, and the further 20 go
    // beyond it.
    PassSeconds(590);
    driver_->Seconds(1);
    EXPECT_EQ(Asked(server_, "/notifications").size(), asked) << "every ten minutes for who isn't signed in";
    PassSeconds(20);
    ASSERT_TRUE(ComesUp("Bob started following you"));
    // Both came in one answer, but the second waits until the first has had its time on the
    // screen.
    driver_->Seconds(0.4f);
    EXPECT_FALSE(driver_->Shows("Cy started following you"));
    EXPECT_TRUE(ComesUp("Cy started following you"));
}

TEST_F(Notifications, TheMailboxOfWhoHasSignedOutIsNotForTheNextPerson) {
    Start();
    PretendSignedIn();
    // The answer takes two seconds, which leaves time to sign out before it arrives.
    mailbox_ = "[" + Followed("Ada")->Serialize() + "]", mailboxDelay_ = 2;
    const size_t asked = Asked(server_, "/notifications").size();
    PassSeconds(610);
    // The server must have the request before its mailbox is emptied, or the late answer would
    // have nothing in it to go wrong.
    ASSERT_TRUE(driver_->WaitFor([&] { return Asked(server_, "/notifications").size() > asked; }));
    mailbox_ = "[]";
    UserProfile::SignOut();
    // Longer than the delay, so the answer for the former person has come by now and must have
    // been ignored.
    driver_->Seconds(3);
    EXPECT_EQ(Stored(), "");
    // The mailbox is asked for anew after the sign-out, although the earlier answer was dropped.
    EXPECT_TRUE(driver_->WaitFor([&] { return Asked(server_, "/notifications").size() > asked + 1; }));
}

TEST_F(Notifications, WhatIsStillToComeUpGoesWithWhoeverSignsOut) {
    Start();
    PretendSignedIn();
    mailbox_ = Concat("[", Followed("Ada")->Serialize(), ",", Followed("Bob")->Serialize(), "]");
    PassSeconds(610);
    ASSERT_TRUE(ComesUp("Ada started following you"));
    // Emptied so that "Bob" could come up only from what is already waiting in the application.
    mailbox_ = "[]";
    UserProfile::SignOut();
    driver_->Seconds(1.5f);
    EXPECT_FALSE(driver_->Shows("Bob started following you"));
}

TEST_F(Notifications, APhotoWhosePictureCannotBeFetchedIsNotOpened) {
    Start();
    OrderPhoto();
    // photo_ is empty, so the picture's address answers 404 although the notification says that
    // the photo is ready.
    mailbox_ = R"([{"type":"ProjectRendered","id":"p1","payload":{"projectId":"p1"}}])";
    PassSeconds(610);
    ASSERT_TRUE(ComesUp("Your photo is ready"));
    ASSERT_TRUE(driver_->Tap("Your photo is ready"));
    EXPECT_TRUE(ComesUp(I18n::Translate("#ErrorUnableToOpenPhoto")));
    EXPECT_TRUE(Screens::IsShown(Screens::Home));
}

TEST_F(Notifications, TheListHasBlocksAndClosingItMarksAllAsSeen) {
    now_ = Clock::ToUtc(Clock::Join({2027, 6, 17, 12}));  // a Thursday
    Start();
    // Counted from 17 June, these are 7 July, 8 May, 5 June, Tuesday the 15th and Wednesday the
    // 16th. Each past date falls into a block of its own, and the one that lies ahead isn't listed
    // at all.
    for (const auto [name, days] :
         {std::pair("Future", -20), {"Earlier", 40}, {"Month", 12}, {"Week", 2}, {"Eve", 1}}) {
        const auto seen = Followed(name, R"(,"isNew":"0")");
        seen->date -= days * Clock::kTicksPerDay;
        NotificationStorage::AddNotification(seen);
    }
    NotificationStorage::AddNotification(Followed("Ada"));
    // Headings and notifications are rows of the same gallery, so the first label of every row
    // gives both in their order.
    const auto listed = [] {
        std::vector<std::string> texts;
        const auto& gallery = *PopupsManager::GetActive<NotificationPopup>()->Instance()->GetBelow<UIGalleryBase>();
        for (const auto& row : gallery.Contents())
            texts.push_back(
                Replaced(row->ItemTemplate()->Owner().GetBelow<Label>()->Text(), " started following you", ""));
        return Join(texts, " ");
    };
    const auto bell = Make<SocialNotificationCommand>();
    EXPECT_TRUE(Contains(bell->Icon(), "with_point"));
    bell->Click();
    driver_->Seconds(1);
    EXPECT_EQ(listed(),
              "New <b>Ada</b> Yesterday <b>Eve</b> This week <b>Week</b> This month <b>Month</b> Earlier "
              "<b>Earlier</b>");
    driver_->Press(Key::Escape);
    driver_->Seconds(1);
    EXPECT_FALSE(Contains(bell->Icon(), "with_point"));
    bell->Click();
    driver_->Seconds(1);
    // Closing the list, not opening it, has marked Ada's as seen. It moves from "New" to the block
    // of its date.
    EXPECT_TRUE(listed().starts_with("Today <b>Ada</b>"));
}

TEST_F(Notifications, APhotoIsToldWhenItsPictureHasComeAndAFailedOneIsDropped) {
    Start();
    OrderPhoto();
    rendering_ = "failed";
    // Long enough for the next question about the rendering to be due.
    PassSeconds(31);
    EXPECT_TRUE(ComesUp("The photo couldn’t be made."));
    // A photo that failed is removed from the projects, and the test has to order a new one.
    EXPECT_FALSE(MyProjectsStorage::Instance().GetProjectById("p1"));

    const auto record = OrderPhoto();
    rendering_ = "true";
    PassSeconds(31);
    ASSERT_TRUE(driver_->WaitFor([&] { return log_.Contains("Unable to download project photo"); }));
    // The server calls it rendered, but its picture can't be fetched. It stays pending and untold,
    // so that the next round tries again.
    EXPECT_EQ(record->renderingStatus, RenderingStatus::Pending);
    EXPECT_EQ(Stored(), "");

    photo_ = Pictures::EncodeJpeg(*Make<Texture>(64, 48));
    // Turns the screenshot's path into a folder with a file in it, where no picture can be
    // written.
    WriteFile(Path(record->GetScreenshotPath()) / "in the way", "");
    PassSeconds(31);
    ASSERT_TRUE(driver_->WaitFor([&] { return !Asked(server_, "/photo.jpg").empty(); }));
    driver_->Seconds(1);
    EXPECT_EQ(record->renderingStatus, RenderingStatus::Pending) << "it couldn't be written";
    // With the folder gone, the next round can store the picture, and only then is the person
    // told.
    DeleteFileOrFolder(record->GetScreenshotPath());
    PassSeconds(31);
    ASSERT_TRUE(ComesUp("Your photo is ready"));
    EXPECT_EQ(ReadFile(record->GetScreenshotPath()), photo_);
    driver_->Seconds(5);

    // A damaged file mustn't leave the application waiting.
    WriteFile(record->GetScreenshotPath(), "no picture"), WriteFile(record->GetThumbnailPath(), "no picture");
    ASSERT_TRUE(driver_->Tap("Your photo is ready")) << "the first one stays until it is tapped";
    EXPECT_TRUE(
        driver_->WaitFor([] { return Contains(App::Path(), "DetailsAppScreen") && !PleaseWaitPopup::IsShown(); }));
}

TEST_F(Notifications, RemindersComeOnEightEveningsAlsoAfterARestart) {
    now_ = Clock::ToUtc(Clock::Join({2027, 6, 14, 21, 30}));
    const auto pending = LocalNotificationController::LoadPendingLocalNotifications;
    Start();
    ASSERT_TRUE(driver_->WaitFor([&] { return !pending().empty(); }));
    ASSERT_EQ(pending().size(), 8u);
    EXPECT_EQ(pending().front()->date, Clock::Join({2027, 6, 15, 20}));
    // 42 days after the start on 14 June. The first evening is the 15th, since 20:00 has passed on
    // the day itself.
    EXPECT_EQ(pending().back()->date, Clock::Join({2027, 7, 26, 20}));

    PassSeconds(2 * 86400);
    Start();
    driver_->Seconds(6);
    const auto isPlanned = [](const std::string& call) { return call.starts_with("ScheduleNotification"); };
    // Two days later the evening of 15 June is over, which leaves 8 - 1 = 7. The next is that of
    // 17 June, the third day, hence the label "3" below.
    EXPECT_EQ(std::ranges::count_if(native_->calls, isPlanned), 7) << "the rest of the series, and no new one";
    EXPECT_EQ(pending().front()->logEventLabel, "3");

    Native::NotificationReceived.Raise(pending().front()->id, true);
    EXPECT_TRUE(driver_->WaitFor([] { return Contains(App::Path(), "OnlineProjectsAppScreen?roomType="); }));
    // The page has a query of its own, so the type and the id must be joined to it with "&" and
    // not with a second question mark.
    EXPECT_EQ(std::ranges::count(App::Path(), '?'), 1) << App::Path();
    // The reminder that was opened is no longer pending.
    EXPECT_EQ(pending().size(), 6u);
}

TEST_F(Notifications, RemindersKeepTheirDatesAndTurnToTheRoomInView) {
    const auto pending = LocalNotificationController::LoadPendingLocalNotifications;
    Start();
    ASSERT_TRUE(driver_->WaitFor([&] { return !pending().empty(); }));
    // Planned before any room is in view. Turning to a room later may change what a reminder says,
    // but not when it comes.
    const int64_t first = pending().front()->date;
    PassSeconds(3600);

    const auto project = PlanOfRooms(2);
    const auto& rooms = project->building->Levels()[0]->Rooms();
    rooms[0]->SetRoomType(RoomTypes::Kitchen), rooms[1]->SetRoomType(RoomTypes::Bedroom);
    Screens::OpenInEditor(project, Screens::WayBack::Home);
    ASSERT_TRUE(driver_->WaitFor([] { return BaseEditorView::Current() && !App::IsNavigating(); }));
    // Walks to and fro with a second in each room and ends in the kitchen, which is the room that
    // the reminders should turn to.
    for (const int room : {0, 1, 0, 1, 0}) {
        BaseEditorView::Current()->SetViewRoom(AbstractController::For<AbstractRoomController>(rooms[room]));
        driver_->Seconds(1);
    }
    ASSERT_TRUE(driver_->WaitFor([&] { return Contains(pending().front()->page, "roomType=kitchens"); }))
        << pending().front()->page;
    ASSERT_EQ(pending().size(), 8u);
    EXPECT_EQ(pending().front()->date, first);
    EXPECT_EQ(pending().back()->logEventLabel, "42");
    EXPECT_TRUE(Contains(pending().back()->page, "areaFrom=12.")) << pending().back()->page;
    EXPECT_TRUE(Contains(pending().back()->Text(), "Kitchen"));
    // Eight cancellations are one new plan for the eight reminders. A plan for each of the five
    // changes would cancel far more.
    EXPECT_EQ(std::ranges::count_if(native_->calls, [](const auto& call) { return call.starts_with("CancelNot"); }), 8)
        << "once, not at every doorway";
}

TEST_F(Notifications, ANameStaysOnItsLine) {
    Start();
    // In the raw string \n is JSON's escape, so the name that is read has a real line break, which
    // its text mustn't show.
    EXPECT_FALSE(Contains(Followed(R"(a|b\nc)")->Text(), "\n"));
}

TEST_F(Notifications, SpeakTheLanguageThatIsChosenNow) {
    Start();
    const auto reminder =
        NewDesignsAvailableNotification::For({.roomType = RoomTypes::Bedroom}, Clock::LocalNow() + Clock::kTicksPerDay);
    LocalNotificationController::ScheduleLocalNotifications({reminder});
    const auto photo = ProjectRenderedNotification::Of("p1");
    // Both notifications are checked as they are and after being stored and read, so the text has
    // to be made when it is asked for and not kept from their creation. The last native call shows
    // what the device was told.
    const auto expect = [&](const std::string& reminded, const std::string& photographed) {
        for (const Ref<Notification>& each : {Ref<Notification>(reminder), Ref<Notification>(photo)})
            for (const auto& one : {each, Notification::Deserialize(each->Serialize())})
                EXPECT_EQ(one->Text(), each == photo ? photographed : reminded);
        EXPECT_TRUE(native_->calls.back().ends_with(reminded)) << native_->calls.back();
    };
    expect("Bedroom: take a look at the latest designs", "Your photo is ready");
    Make<LanguagePopup>();
    driver_->Seconds(1);
    EXPECT_TRUE(driver_->Tap("Deutsch"));
    // Nothing was scheduled here by the test: choosing the language has to hand the reminder to
    // the device again in the new one.
    expect("Schlafzimmer: Sieh dir die neuesten Designs an", "Dein Foto ist fertig");

    I18n::SetLanguageCodeUI("ar");
    // The language was set directly this time and not through the popup, so the test schedules the
    // reminder itself.
    LocalNotificationController::ScheduleLocalNotifications({reminder});
    EXPECT_TRUE(Contains(native_->calls.back(), "غرفة")) << "the desktop orders the letters itself";
    // The language outlives the test, so it is put back for the tests that follow.
    I18n::SetLanguageCodeUI("en");
}
