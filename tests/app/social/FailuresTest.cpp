// What the person sees while a server is slow, and after it has refused.

#include "app/gallery/cards/ProjectGalleryItem.h"
#include "app/gallery/data/OnlineProjectData.h"
#include "app/server/OnlineApplication.h"
#include "app/server/services/GoogleTranslateApi.h"
#include "app/social/api/SocialApi.h"
#include "app/social/api/TextCensorship.h"
#include "app/social/comments/CommentsPopup.h"
#include "app/social/comments/NewPostDialog.h"
#include "app/social/profile/ProfileNavigation.h"
#include "app/social/profile/UserListPopups.h"
#include "app/ui/popups/MessageBox.h"
#include "document/core/I18n.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/canvas/InputField.h"

using namespace app;

namespace {

constexpr char kFailed[] = "Please check your internet connection and try again.";

// A signed-in Bob, Ada's published project "p1", and a server that answers changes to either of
// them with whatever status_ returns. Tests set the status and the canned bodies, act on the
// screen, and compare Changes() with the requests they expect.
class SocialCalls : public OnlineApplication {
protected:
    void SetUp() override {
        ServerAddresses addresses(server_.Url(""));
        addresses.translation = server_.Url("/translator");
        Start(addresses);
        PretendSignedIn();
        Profile().fullName = "Bob";
        ada_->id = "ada", ada_->name = "Ada";
        project_ = Make<OnlineProjectData>("p1", ada_);
        project_->published = true;
    }
    // "POST /path body" of all that changes something about projects or people.
    std::vector<std::string> Changes() const {
        std::vector<std::string> lines;
        for (const auto& request : server_.Requests())
            if (IsChange(request)) lines.push_back(Trimmed(request.method + " " + request.path + " " + request.body));
        return lines;
    }
    // Reads are left out, and so is traffic about anything but "p1" and "ada", so that the exact
    // lists in the tests aren't upset by what the application sends on its own.
    static bool IsChange(const TestServer::Request& request) {
        return request.method != "GET" && (Contains(request.path, "/p1") || Contains(request.path, "/ada/"));
    }
    void Tap(const std::string& what, int times = 1) {
        // A failed assertion leaves only this method, and the test itself goes on.
        ASSERT_TRUE(driver_->WaitFor([&] { return driver_->Find(what); })) << what;
        driver_->Seconds(0.5f);
        // The place is taken once, before the first tap. A second tap thus lands on the same spot
        // even if the button there has changed or gone in the meantime, as it does for an
        // impatient finger.
        const Vec2 place = Rectangle::Of(driver_->Find(what))->ScreenRect().Center();
        while (times--) driver_->TapAt(place);
    }
    // A notice comes, and is waited out.
    void ExpectNotice(const std::string& text) {
        EXPECT_TRUE(driver_->WaitFor([&] { return bool(driver_->Shows(text)); })) << text;
        // Without waiting for the end, a later call with the same text could be satisfied by the
        // old notice.
        EXPECT_TRUE(driver_->WaitFor([&] { return !driver_->Shows(text); }));
    }
    static const std::string& Typed() {
        // Needs an open bottom sheet on top. It serves the comments and the dialog for a new post
        // alike.
        return PopupsManager::GetActive<BottomSheetPopup>()->Instance()->GetBelow<InputField>()->Text();
    }

    // The handler of server_ reads these fields from its requests, so they are declared before it:
    // they exist when it starts and are destroyed after it.
    std::function<int(const std::string& path)> status_ = [](const std::string&) { return 500; };
    std::string translation_, profile_;
    float profileDelay_ = 0.4f;
    TestServer server_{[this](const TestServer::Request& request) -> TestServer::Answer {
        // The delay leaves time for a second tap or a sign-out while the request is under way. The
        // id is the one a posted comment gets, which is why its deletion later goes to
        // ".../comments/42".
        if (IsChange(request)) return {.body = R"({"id":42})", .status = status_(request.path), .delay = 0.4f};
        if (request.path.starts_with("/translator") && !translation_.empty()) return {translation_};
        if (request.path == "/accounts/ada/profile" && !profile_.empty())
            return {.body = profile_, .delay = profileDelay_};
        // An empty translation_ or profile_ also ends here, so by default translations and Ada's
        // profile fail with 404.
        return {"", request.path == "/status" ? 200 : 404};
    }};
    const Ref<UserTopInfo> ada_ = Make<UserTopInfo>();
    Ref<OnlineProjectData> project_;
};

int Accept(const std::string&) { return 200; }

}  // namespace

TEST_F(SocialCalls, ARefusedLikeOrFollowIsTakenBack) {
    project_->SetLikesCount(3);
    SocialApi::SendLike(project_, true, [](bool) {});
    // The like counts at once, before the server has answered: 3 becomes 4, and the refusal brings
    // it back to 3.
    EXPECT_TRUE(project_->Liked() && project_->LikesCount() == 4);
    ExpectNotice(kFailed);
    EXPECT_TRUE(!project_->Liked() && project_->LikesCount() == 3);

    // It was taken back on another device, or by its author.
    status_ = [](const std::string&) { return 404; };
    SocialApi::SendLike(project_, true, [](bool) {});
    ExpectNotice("This design is no longer there");
    SocialApi::SendComment(project_, Make<CommentInfo>(ada_), [](bool) {});
    ExpectNotice("This design is no longer there");
    status_ = [](const std::string&) { return 500; };

    FollowerListPopup::Create({ada_}, true, nullptr);
    // Two quick taps make one request. The second must neither follow again nor undo the first, so
    // the list below has one follow for each of the two pairs and no unfollowing.
    Tap("FollowButton", 2);
    ExpectNotice(kFailed);
    EXPECT_FALSE(SocialApi::IsFollowing(ada_));
    status_ = Accept;
    Tap("FollowButton", 2);
    EXPECT_TRUE(driver_->WaitFor([&] { return driver_->Find("UnfollowButton"); }));
    EXPECT_EQ(Changes(), (std::vector<std::string>{"POST /projects/p1/like/", "POST /projects/p1/like/",
                                                   "POST /projects/p1/comments/ text=", "POST /accounts/ada/follow",
                                                   "POST /accounts/ada/follow"}));
}

TEST_F(SocialCalls, ALateAnswerChangesNothingForTheNextPerson) {
    // One call of each outcome: the refused like would be taken back and the accepted follow would
    // be noted, and either could leave its trace in the wrong account.
    status_ = [](const std::string& path) { return path.ends_with("/follow") ? 200 : 500; };
    int answers = 0;
    SocialApi::SendLike(project_, true, [&](bool) { ++answers; });
    SocialApi::FollowProfile(ada_, true, [&](bool) { ++answers; });
    // Both answers take 0.4 seconds, so they arrive after the next person has signed in.
    UserProfile::SignOut();
    PretendSignedIn("Bob's");
    // The callbacks still run for both calls, whoever is signed in by then.
    ASSERT_TRUE(driver_->WaitFor([&] { return answers == 2; }));
    EXPECT_TRUE(SocialApi::GetValidLikes("p1", true, 3).liked);
    EXPECT_EQ(Profile().followings, "");
}

TEST_F(SocialCalls, ACommentIsKeptAfterAFailureAndPostedOnce) {
    CommentsPopup::Create(Make<ProjectGalleryItem>(project_));
    Tap("InputField");
    driver_->Type("Nice");
    // The second tap falls into the wait for the first answer and must not post the text twice.
    Tap("Send", 2);
    ExpectNotice(kFailed);
    EXPECT_EQ(Typed(), "Nice");
    // The refused comment doesn't stay in the list either, its text is only back in the field.
    EXPECT_TRUE(driver_->Shows("No comments yet"));

    status_ = Accept;
    Tap("Send", 2);
    ASSERT_TRUE(driver_->WaitFor([&] { return bool(driver_->Shows("Comments (1)")); }));
    EXPECT_EQ(Typed(), "");

    // Deleting it ends its editing: what comes next is a new one.
    const auto choose = [&](const char* deed) {
        // The last child belongs to the latest comment, and its button opens the menu that has the
        // deed.
        driver_->Find("CommentBottomPanel")->Children().back()->Get<Button>()->Click();
        Tap(deed);
    };
    driver_->Seconds(1);
    // A new comment is begun before the editing, to see that the editing puts it aside and doesn't
    // lose it.
    Tap("InputField"), driver_->Type("Also");
    // The first round stops the editing, gets "Also" back and empties the field. The second leaves
    // the editing open, for the deletion below to end it.
    for (int time = 0; time < 2; time++) {
        choose("Edit");
        ASSERT_TRUE(driver_->WaitFor([&] { return Typed() == "Nice"; }));
        EXPECT_TRUE(driver_->Shows("Editing your comment"));
        driver_->Keep("editing-a-comment");
        if (time > 0) continue;
        Tap("StopEditing");
        EXPECT_EQ(Typed(), "Also") << "it was begun before";
        driver_->Find("MyComment")->GetBelow<InputField>()->SetText("");
    }
    // The text is still the "Nice" that was posted, and no request for it appears in the list at
    // the end.
    Tap("Send");
    choose("Delete");
    ExpectNotice("Done");
    // Both texts leave the field and are counted in the sheet, but only "Again" reaches the
    // server. The count is 1 for "Nice", 0 after its deletion, then 2.
    for (const char* text : {"Again", "What bullshit"}) {
        Tap("InputField");
        driver_->Type(text);
        driver_->Press(Key::Return);
        EXPECT_TRUE(driver_->WaitFor([&] { return Typed().empty(); }));
    }
    EXPECT_TRUE(driver_->Shows("Comments (2)"));
    EXPECT_EQ(Changes(), (std::vector<std::string>{
                             "POST /projects/p1/comments/ text=Nice", "POST /projects/p1/comments/ text=Nice",
                             "DELETE /projects/p1/comments/42", "POST /projects/p1/comments/ text=Again"}));
}

TEST_F(SocialCalls, ACommentThatWasBegunIsThereWhenTheSheetIsOpenedAgain) {
    // All popups are destroyed first, so what the new sheet shows can't come from the old one's
    // field.
    const auto reopen = [&] {
        PopupsManager::DestroyAll();
        CommentsPopup::Create(Make<ProjectGalleryItem>(project_));
        driver_->Seconds(1);
    };
    reopen();
    Tap("InputField");
    driver_->Type("Nice");
    // A tap beside the sheet closes it, as a person would.
    driver_->TapAt({5, 5});
    ASSERT_TRUE(driver_->WaitFor([] { return !PopupsManager::IsShown<CommentsPopup>(); }));
    reopen();
    EXPECT_EQ(Typed(), "Nice");

    // Also one that couldn't be sent, but none that is under way.
    Tap("Send");
    reopen();
    // A text that is being sent is left out, or it could be posted a second time from the new
    // sheet. It is back in the sheet that is opened after the refusal.
    EXPECT_EQ(Typed(), "");
    ExpectNotice(kFailed);
    reopen();
    EXPECT_EQ(Typed(), "Nice");
    status_ = Accept;
    Tap("Send");
    ASSERT_TRUE(driver_->WaitFor([&] { return bool(driver_->Shows("Comments (1)")); }));
    reopen();
    EXPECT_EQ(Typed(), "");

    Tap("InputField");
    driver_->Type("Mine");
    EXPECT_EQ(Typed(), "Mine");
    // What was begun belongs to the account, so signing out has to drop it.
    UserProfile::SignOut();
    PretendSignedIn("Bob's");
    reopen();
    EXPECT_EQ(Typed(), "") << "somebody else's";
}

// Once the answer comes, the person may read or write something else.
TEST_F(SocialCalls, ACommentFromACardOpensTheOthersOnlyForWhoStillLooksAtIt) {
    status_ = Accept;
    const auto earlier = Make<CommentInfo>(ada_);
    earlier->text = "First";
    // With one comment there from the beginning, the project has two after the first sending and
    // three after the second.
    project_->comments = {earlier};
    auto* gallery = UIGalleryBase::Create<UISlideShow>(Canvas::PopupLayer().Owner());
    gallery->SetContents({Make<ProjectGalleryItem>(project_)});
    const auto send = [&](const char* text) {
        Tap("InputField");
        driver_->Type(text);
        Tap("Send");
    };
    send("Nice");
    // Opened while the answer is still under way: the person has turned to another popup, and the
    // comments mustn't cover it.
    FollowerListPopup::Create({ada_}, true, nullptr);
    auto& input = *gallery->Owner().GetBelow<InputField>();
    input.SetText("And");
    ASSERT_TRUE(driver_->WaitFor([&] { return project_->comments.size() == 2; }));
    // Time in which a sheet that wrongly opens would show up, since its absence can't be waited
    // for.
    driver_->Seconds(1);
    EXPECT_TRUE(PopupsManager::IsShown<FollowerListPopup>());
    EXPECT_FALSE(PopupsManager::IsShown<CommentsPopup>());
    // Typed after the sending, so the answer to "Nice" mustn't clear it.
    EXPECT_EQ(input.Text(), "And");

    PopupsManager::DestroyAll();
    send(" more");
    // A message box keeps the comments from opening just as another sheet does.
    MessageBox::Show("A menu", "");
    ASSERT_TRUE(driver_->WaitFor([&] { return project_->comments.size() == 3; }));
    driver_->Seconds(1);
    EXPECT_FALSE(PopupsManager::IsShown<CommentsPopup>());
    driver_->Press(Key::Return);

    // A passing notice is no sign that the person has turned away, so this time the comments do
    // open and the field is emptied.
    NotificationBox::Show("Welcome");
    send("At last");
    EXPECT_TRUE(driver_->WaitFor([] { return PopupsManager::IsShown<CommentsPopup>(); }));
    EXPECT_EQ(input.Text(), "");
}

TEST_F(SocialCalls, WhoDeclinesToSignInKeepsWhatTheyTyped) {
    // Without a token and a sign-in type Bob counts as a guest, whom "Send" first asks to sign in.
    UserProfile::SetUserToken("");
    Profile().SetUserSignInType(SignInType::None);
    CommentsPopup::Create(Make<ProjectGalleryItem>(project_));
    Tap("InputField");
    driver_->Type("Nice");
    Tap("Send");
    Tap("No, thanks");
    driver_->Seconds(1);
    ASSERT_TRUE(PopupsManager::IsShown<CommentsPopup>());
    EXPECT_EQ(Typed(), "Nice");
    EXPECT_TRUE(Changes().empty());
    Tap("Send");
    EXPECT_TRUE(driver_->WaitFor([&] { return driver_->Find("No, thanks"); })) << "it can be sent again";
}

TEST_F(SocialCalls, APhotoIsMarkedAsPublishedOnlyWhenItIsAndItsDescriptionGoesOnce) {
    const auto photo = Make<ProjectData>();
    // The remote id is the one that IsChange looks for, which brings the photo's requests into
    // Changes().
    photo->remoteId = "p1", photo->title = "Den", photo->project = "<Project/>";
    photo->renderingStatus = RenderingStatus::Complete;
    ASSERT_TRUE(MyProjectsStorage::Instance().SaveProjectData(photo, false, true));
    int published = 0;
    NewPostDialog::Create(photo, Make<Texture>(4, 3), [&] { published++; });
    Tap("Description");
    driver_->Type("ömy");
    // Turns off what is sent as "editable", hence the "False" in the requests below.
    Tap("Switch");
    Tap("Publish", 2);
    ExpectNotice(kFailed);
    // A refusal leaves the photo unpublished and the dialog open with its text, ready for another
    // try.
    EXPECT_FALSE(photo->published);
    EXPECT_EQ(Typed(), "ömy");

    status_ = Accept;
    Tap("Publish");
    // Two requests to publish, one refused and one accepted, and then the description, which goes
    // out as a comment.
    ASSERT_TRUE(driver_->WaitFor([&] { return Changes().size() == 3; }));
    // Clicks the button directly while the description is still being sent. Neither a further
    // request nor a second callback may come of it.
    driver_->Find("Publish")->Parent()->Get<Button>()->Click();
    ExpectNotice("Your design is published");
    EXPECT_TRUE(photo->published && published == 1);
    // The first letter is made a capital: "ömy" is sent as "Ömy", whose Ö is the two UTF-8 bytes
    // C3 96, written as %C3%96.
    EXPECT_EQ(Changes(), (std::vector<std::string>{"POST /projects/p1/publish/ editable=False",
                                                   "POST /projects/p1/publish/ editable=False",
                                                   "POST /projects/p1/comments/ text=%C3%96my"}));

    int status = 0;
    // The status is read right after the call, so the refusal has to come from within it, without
    // a request.
    SocialApi::Publish(project_, true, {}, [&](bool, int answer) { status = answer; });
    EXPECT_EQ(status, 403) << "Ada's, and not asked for";
}

TEST_F(SocialCalls, FollowersAreShownAlsoWhenTheyComeAfterTheTap) {
    NavigateUserProfile(ada_);
    // profile_ is still empty, so the profile fails with 404 and the tap ends in a notice. The
    // next tap has to ask again and must not settle for that failure.
    Tap("Followers");
    ExpectNotice(kFailed);
    profile_ = R"({"id": "ada", "name": "Ada", "followers": [{"id": "eve", "name": "Eve"}]})";
    Tap("Followers");
    EXPECT_TRUE(driver_->WaitFor([&] { return bool(driver_->Shows("Eve")); }));
}

TEST_F(SocialCalls, WhoFollowsBeforeTheProfileIsThereCountsAsAFollower) {
    // Four seconds leave time to follow before the profile arrives. Its list has only Eve and
    // knows nothing of Bob, who must be added to it: 1 + 1 = 2.
    profile_ = R"({"id": "ada", "name": "Ada", "followers": [{"id": "eve", "name": "Eve"}]})", profileDelay_ = 4;
    status_ = Accept;
    NavigateUserProfile(ada_);
    Tap("Follow");
    driver_->Seconds(5);
    const SceneObject* counters = driver_->Find("FollowerToolbar");
    ASSERT_TRUE(counters);
    EXPECT_EQ(counters->Find("Followers")->Find("Count")->GetBelow<Label>()->Text(), "2");
}

TEST_F(SocialCalls, ATappedListOpensAsSoonAsTheProfileIsThereUnlessThePersonHasLeft) {
    profile_ = R"({"id": "ada", "name": "Ada", "following": [{"id": "eve", "name": "Eve"}]})";
    for (const bool leaves : {true, false}) {
        profileDelay_ = 4;
        NavigateUserProfile(ada_);
        ASSERT_TRUE(driver_->WaitFor([&] { return driver_->Find("Following"); }));
        // Lets the page's own request reach the server while the delay is still four seconds.
        driver_->Seconds(0.5f);
        // Any request from here on would be answered only after a minute. The list can therefore
        // open in time only from the profile that is already on its way.
        profileDelay_ = 60;
        Tap("Following", 2);
        Tap("Followers");  // which the wait covers
        if (leaves) App::NavigateHomePage();
        // More than the rest of the four seconds, so the profile has arrived in both rounds.
        driver_->Seconds(5);
        EXPECT_EQ(bool(driver_->Shows("Eve")), !leaves);
        EXPECT_FALSE(PleaseWaitPopup::IsShown());
    }
}

TEST_F(SocialCalls, AnIdStaysOneStepOfThePath) {
    status_ = Accept;
    bool isDone = false;
    // Left as it is, this id would climb out of the project's path and turn its end into a query.
    // Encoded, it stays the last step behind "comments/".
    SocialApi::DeleteComment("p1", "../../../accounts?x", [&](bool) { isDone = true; });
    ASSERT_TRUE(driver_->WaitFor([&] { return isDone; }));
    ASSERT_EQ(Changes().size(), 1u);
    EXPECT_TRUE(Changes()[0].starts_with("DELETE /projects/p1/comments/")) << Changes()[0];
    EXPECT_EQ(server_.Requests().back().query.find('x'), std::string::npos);
}

TEST_F(SocialCalls, ATranslationThatFailedIsAskedForAgain) {
    // There is nothing to offer for a text marked as English here, nor for one of blanks only.
    EXPECT_FALSE(Make<TranslateTextCommand>("Hello", "en", nullptr)->Visible());
    EXPECT_FALSE(Make<TranslateTextCommand>("  ", "de", nullptr)->Visible());
    std::vector<std::string> shown;
    const auto command =
        Make<TranslateTextCommand>(" Schön ", "de", [&](const std::string& text) { shown.push_back(text); });
    const auto click = [&] {
        command->Click();
        // The command is disabled while it waits for the translator, so being enabled again means
        // that the caption is final.
        driver_->WaitFor([&] { return command->Enabled(); });
        return command->Caption();
    };
    // translation_ is still empty and the translator answers 404, so the command goes on offering
    // to translate.
    EXPECT_EQ(click(), "#Translate");
    translation_ = R"([[["Nice","Schön"]]])";
    GoogleTranslateApi::Reset();
    EXPECT_EQ(click(), "#ToOriginal");
    EXPECT_EQ(click(), "#Translate");
    // The blanks around the text are gone, and the original comes back after the translation.
    EXPECT_EQ(shown, (std::vector<std::string>{"Schön", "Nice", "Schön"}));
}

TEST_F(SocialCalls, BadWordsAreWholeWordsButInRussian) {
    struct Case {
        const char *language, *text;
        bool isBad;
    };
    // "Shitake" and "Scunthorpe" only contain a bad word and pass. The German word counts in
    // German but not in English, while the English one counts in German too. The Russian word is a
    // longer form, and the Chinese one stands in a sentence without blanks.
    for (const Case& each :
         {Case{"en", "What SHIT.", true}, Case{"en", "Shitake in Scunthorpe", false}, Case{"en", "Scheiße", false},
          Case{"de", "Scheiße", true}, Case{"de", "shit", true}, Case{"ru", "Наговнял", true},
          Case{"zh-hant", "你是傻逼吗", true}, Case{"en", "Lovely", false}}) {
        // The language is a setting of the whole application. The last case is English, so that is
        // what stays behind.
        I18n::SetLanguageCodeUI(each.language);
        EXPECT_EQ(TextCensorship::HasBadWord(each.text), each.isBad) << each.language << ": " << each.text;
    }
}
