// Two people on their own devices, and the real backend between them.

#include <gtest/gtest.h>

#include "app/server/account/UserProfile.h"
#include "app/social/Running.h"
#include "app/social/notifications/NotificationStorage.h"
#include "app/social/profile/ProfileNavigation.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Label.h"

using namespace app;

namespace {

// One application runs at a time, and Start() moves to the other person's device by ending one and
// starting the next. What a person has on the device stays in a folder of its own under devices_,
// and what both share is in the backend, which lives as long as the test.
class SocialJourney : public testing::Test, public asking::People {
protected:
    // A start of the application on that person's device; the first one signs them in.
    void Start(const std::string& name) {
        // The application holds on to the driver, so it has to end before the driver is replaced.
        running_.reset();
        driver_.emplace();
        // Asked before the application gets the folder, since afterwards it may exist in any case.
        const bool isFirst = !FolderExists(devices_ / name);
        running_.emplace(*driver_, backend, devices_ / name);
        if (isFirst) ASSERT_TRUE(SignInAs(*driver_, backend, name));
    }
    void TearDown() override { running_.reset(); }

    void Tap(std::initializer_list<const char*> steps) {
        // An exception ends the whole journey at the first step that fails. An assertion would
        // only leave this method, and the later steps would run on the wrong page.
        for (const char* what : steps)
            if (const auto tapped = running_->Tap(what); !tapped) throw std::runtime_error(tapped.message());
    }
    void Write(const std::string& text) {
        driver_->Type(text);
        driver_->Press(Key::Return);
    }
    testing::AssertionResult Sees(const std::string& text) { return running_->Sees(text); }
    // A profile's counters have two labels each: the followers' number is the third.
    testing::AssertionResult Reads(const char* part, const std::string& text, size_t label = 0) {
        // Keeps the text that was read last, for the message of a failure. It stays empty if the
        // part never appeared. The part must have more labels than the index given.
        std::string shown;
        const auto isSo = driver_->WaitFor([&] {
            const SceneObject* found = driver_->Find(part);
            return found && (shown = found->GetAllBelow<Label>()[label]->Text()) == text;
        });
        return isSo ? isSo : testing::AssertionFailure() << part << " shows " << shown;
    }
    // The back key closes a notice first, and ends the typing.
    void CloseSheet() {
        // Three presses are enough for a notice, the typing and the sheet itself. The limit ends
        // the loop if something refuses to close.
        for (int i = 0; i < 3 && PopupsManager::IsAnyActive(); i++) driver_->Press(Key::Escape), running_->Rest();
    }
    // Of the last comment in the sheet.
    void OpenCommentMenu() { driver_->Find("CommentBottomPanel")->Children().back()->Get<Button>()->Click(); }

    // The order matters at the end: the application goes first, then the driver, then the folders.
    TemporaryFolder devices_;
    std::optional<Driver> driver_;
    std::optional<Running> running_;
};

}  // namespace

TEST_F(SocialJourney, OnePublishesAndTheOtherAnswers) {
    const Person ada = Enter("Ada");
    TakePhoto(ada, "Sunny room");

    Start("Ada");
    Tap({"My portfolio", "Start publishing", "ProjectItem", "Publish", "Description"});
    // Typed in small letters, and shown below with a capital first letter.
    driver_->Type("my first room");
    Tap({"Publish"});
    ASSERT_TRUE(Sees("Your design is published"));
    ASSERT_TRUE(Sees("My first room"));

    Start("Bob");
    Tap({"Find ideas", "LikeButtonImage"});
    EXPECT_TRUE(Reads("LikeButtonText", "1"));
    Tap({"InputArea"});
    Write("Lovly");
    // The description counts as the first comment, Bob's is the second.
    ASSERT_TRUE(Sees("Comments (2)"));
    running_->Rest();
    OpenCommentMenu();
    Tap({"Edit"});
    running_->Rest();
    Write(", I mean lovely");
    ASSERT_TRUE(Sees("Done"));
    CloseSheet();
    Tap({"ProfileButton", "Follow"});
    EXPECT_TRUE(Reads("FollowerToolbar", "1", 2));
    Tap({"-ShowProfileMenu", "Report", "Piracy"});
    ASSERT_TRUE(Sees("Done"));

    Start("Ada");
    Tap({"My portfolio"});
    EXPECT_TRUE(Reads("FollowerToolbar", "1", 2));
    // The sheet keeps to what was there when it opened.
    ASSERT_TRUE(driver_->WaitFor([] { return NotificationStorage::GetNotifications().size() >= 4; }));
    Tap({"-SocialNotificationCommand"});
    // Three of the four notifications that were waited for. The fourth, about the comment, is
    // tapped next.
    for (const char* text : {"Bob liked your design", "Bob started following you", "Your photo is ready"})
        EXPECT_TRUE(Sees(text));
    Tap({"Bob commented on your design"});
    ASSERT_TRUE(Sees("Comments (2)"));
    EXPECT_TRUE(Sees("Lovly, I mean lovely"));
    // This like is for a comment and not for the design, whose own count stays at Bob's 1 below.
    Tap({"Like", "InputField"});
    Write("Thank you");
    ASSERT_TRUE(Sees("Comments (3)"));
    CloseSheet();
    EXPECT_TRUE(Reads("LikeButtonText", "1"));
    // Enough points for a new level, whose popup has to be closed before the journey goes on.
    UserProfile::Current().AddSkills(100, true);
    EXPECT_TRUE(Sees("You have reached a new level."));
    Tap({"Continue"});

    // What Bob sees after this must come from what the backend has stored, not from its memory.
    backend.Kill();
    backend.Start();
    Start("Bob");
    Tap({"Find ideas"});
    EXPECT_TRUE(Reads("LikeButtonText", "1"));
    Tap({"ShowAllCommentButton"});
    EXPECT_TRUE(Sees("Comments (3)") && Sees("Thank you"));
    EXPECT_TRUE(Reads("LikeCount", "1"));

    Start("Ada");
    Tap({"My portfolio", "ProjectItem", "-ShowPhotoMenu", "Unpublish", "Unpublish"});
    ASSERT_TRUE(Sees("Done"));
    // Asked without anybody signed in, so this is what the public gets.
    EXPECT_EQ(Get("/accounts/" + ada.id + "/profile", {})["projects"].size(), 0u);
    EXPECT_TRUE(Sees("Start publishing")) << "the empty stream has gone back";

    Tap({"Start publishing", "ProjectItem", "Publish", "Description"});
    driver_->Type("my room, tidied");
    Tap({"Publish"});
    ASSERT_TRUE(Sees("Your design is published"));
    EXPECT_TRUE(Sees("My room, tidied")) << "instead of the former description, before what others said";
    EXPECT_FALSE(driver_->Shows("My first room"));
}

TEST_F(SocialJourney, ALinkThatOpensSomethingElseLeavesNoTextUnsaved) {
    Start("Ada");
    NavigateMyProfile();
    running_->Rest();
    ASSERT_TRUE(driver_->Tap("Desc"));
    driver_->Type("Small flats");
    // The field is still being edited when the link takes the person elsewhere, so leaving the
    // page has to save the text.
    Native::LinkActivated.Raise(App::NativeRootPath + std::string("HomeAppScreen?ScreenView=MyPhotosView"));
    EXPECT_TRUE(driver_->WaitFor([] { return UserProfile::Current().aboutText == "Small flats"; }));
}
