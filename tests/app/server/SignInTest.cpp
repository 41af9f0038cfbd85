/*
 * Drives signing in and out against a real backend process and checks that each person's profile,
 * picture and projects reach that person and nobody else. A sign-in opens a page, the test fills
 * it in at the backend, and the return link is raised as if the browser had sent it. Tests kill,
 * empty or restart the backend between those steps, and restart the application with Start while
 * backend_ lives on. A second device is played by requests sent straight to the backend with a
 * token of its own. Most waits poll a condition; where nothing may happen, Settle gives a mistake
 * time to show.
 */
#include <sys/stat.h>

#include "app/server/OnlineApplication.h"
#include "app/server/account/AccountApi.h"
#include "app/server/account/SignInCommand.h"
#include "app/sync/Synced.h"
#include "app/ui/popups/MessageBox.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "document/core/TextureUtils.h"
#include "engine/base/Regex.h"
#include "engine/base/Text.h"
#include "engine/resources/Pictures.h"

using namespace app;

// The helpers that use ASSERT_TRUE return void, and a failure there ends only the helper; the
// calling test goes on with a failure recorded.
class SigningIn : public OnlineApplication {
protected:
    // What the backend answers to another device of that person.
    Json Ask(const std::string& name, const std::string& path, const std::string& body) {
        // Signs the person in at the backend alone for a token, so the application's own sign-in
        // isn't touched.
        const Headers headers = {{"Authorization", "Bearer " + backend_.SignIn(name)},
                                 {"Content-Type", "application/json"}};
        return ParseJson(backend_.Send("POST", path, body, headers).body);
    }
    // With the default "{}" nothing is changed and the answer is just the profile as the backend
    // has it.
    Json ProfileOf(const std::string& name, const std::string& change = "{}") {
        return Ask(name, "/accounts/", change);
    }
    // Sends no projects, so whatever comes back was already at the backend.
    Json ProjectsOf(const std::string& name) { return Ask(name, "/projects/sync", R"({"projects":[]})"); }
    // The backend is stopped first, so that it neither uses the files nor writes them again while
    // they go. Matching "sqlite" anywhere in the name also takes the files a database keeps beside
    // its main one.
    void LoseBackendsData() {
        backend_.Kill();
        for (const Path& file : ListFiles(backend_.Folder()))
            if (Contains(file.filename().string(), "sqlite")) DeleteFileOrFolder(file);
        backend_.Start();
    }
    void SetUp() override { Start(backend_.Url()); }
    void TearDown() override {
        OnlineApplication::TearDown();
        Device::SetKind(Device::Kind::Desktop);
    }
    // The link by which the browser returns from the page that the application opened.
    std::string Return(const std::string& name) { return backend_.FillInSignInPage(OpenedPage(*native_), name); }
    // The pauses let a dialog finish moving before the tap, and let what follows from the tap
    // appear before the caller looks.
    void Choose(const std::string& button) {
        driver_->Seconds(0.6f);
        ASSERT_TRUE(driver_->Tap(button));
        driver_->Seconds(0.6f);
    }
    // A see-through one, which stands on white.
    void ChooseAvatar() {
        bool hasAvatar = false;
        const auto loading = UserProfile::CustomAvatarLoaded.Subscribe([&] { hasAvatar = true; });
        Profile().UploadCustomAvatar(TextureUtils::CreateTexture({0, 0, 0, 0}, 8, 8), true);
        // Waits for the notices to go as well, so that a later check for a notice doesn't see one
        // from here.
        ASSERT_TRUE(driver_->WaitFor([&] { return hasAvatar && !NotificationBox::IsShown(); }));
        // The picture is see-through black; a green value near 1 shows that it was laid on white
        // before it was saved, as a JPEG can't hold transparency.
        EXPECT_GT(TextureUtils::LoadFromDisk(Profile().AvatarPath())->PixelAt(4, 4).g, 0.95f);
    }
    // Long enough for a sign-in to have gone through, had one begun: the requests after it have their answers.
    void Settle() {
        // The result of Uploads is ignored on purpose: here it only passes time, and a test may
        // have nothing to upload.
        for (int i = 0; i < 4; ++i) driver_->Frames(5), Uploads();
    }
    // Goes through the command as a person would. The success flag is ignored, since signing out
    // has to finish even when the backend is dead.
    void SignOut() {
        bool isDone = false;
        const auto command = Make<SignOutCommand>([&](bool) { isDone = true; });
        command->Click();
        ASSERT_TRUE(driver_->WaitFor([&] { return isDone; }));
        EXPECT_FALSE(PleaseWaitPopup::IsShown());
    }

    // Ada makes "Loft" without a connection and signs out; then somebody else makes a project.
    void LeaveLoft(const std::string& nameOnLeaving) {
        // The backend dies before "Loft" is saved, so the project exists on this device only. The
        // name is overwritten before signing out to let a test choose whether it could serve to
        // recognise the owner. "Nobody's" is saved while no one is signed in.
        ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
        backend_.Kill();
        synced::Save("Loft", "mine");
        Profile().fullName = nameOnLeaving;
        SignOut();
        synced::Save("Nobody's", "new");
    }
    void ExpectEachToGetTheirOwn() {
        // Bob comes first on purpose: he takes the project without an owner but must not receive
        // "Loft", which is still waiting for Ada on the same device.
        for (const auto& [name, projects] : {std::pair("Bob", "Nobody's"), {"Ada", "Loft"}}) {
            Start(backend_.Url());
            ASSERT_TRUE(SignInAs(*driver_, backend_, name));
            EXPECT_EQ(synced::Sync(*driver_), synced::Status::Ready);
            std::string titles;
            // The titles are joined without a separator, so one project too many changes the text,
            // as in "LoftNobody's".
            for (const Json& each : ProjectsOf(name)) titles += JsonText(each, "title");
            EXPECT_EQ(titles, projects) << name;
            SignOut();
        }
        // Being sent to one account removes nothing here: both projects stay on the device.
        EXPECT_EQ(synced::OnDevice(), "Loft:mine Nobody's:new");
    }

    TestBackend backend_;
};

TEST_F(SigningIn, ByTheDialogWithEachProviderAndStaysAcrossARestart) {
    // Filled in the first round only, so the second round proves that the same person gets the
    // same account by the other provider.
    std::string id;
    for (const auto& [button, type] :
         {std::pair{"Continue with Facebook", SignInType::Facebook}, {"Continue with Google", SignInType::Google}}) {
        int closed = 0;
        SignInDialogController::Create(nullptr, "", [&] { ++closed; });
        EXPECT_FALSE(driver_->Find("Continue with Apple"));
        Choose(button);
        EXPECT_FALSE(PleaseWaitPopup::IsShown());
        // Choosing a provider only opens the browser; the dialog stays until the return link has
        // been accepted.
        EXPECT_EQ(closed, 0);
        Native::LinkActivated.Raise(Return("Ada King"));
        ASSERT_TRUE(driver_->WaitFor([&] { return closed; }));
        driver_->Seconds(0.5f);
        EXPECT_TRUE(driver_->Shows("Welcome, Ada!"));
        EXPECT_FALSE(PleaseWaitPopup::IsShown() || MessageBox::IsDialogShown());
        EXPECT_FALSE(Make<SignInCommand>(type)->Visible());
        EXPECT_TRUE(driver_->WaitFor([] { return Profile().skills > 0; }));
        // Looked at again after the points have arrived, to catch a second call of the closing
        // callback.
        EXPECT_EQ(closed, 1);

        // From here on everything must come from what was stored, as the application is a new one.
        Start(backend_.Url());
        EXPECT_EQ(Profile().UserSignInType(), type);
        EXPECT_TRUE(Profile().IsAuthenticated());
        EXPECT_EQ(Profile().fullName, "Ada King");
        if (id.empty()) id = Profile().ServerUserId();
        EXPECT_EQ(Profile().UserId(), id);
        SignOut();
        EXPECT_NE(Profile().UserId(), id);
    }
}

TEST_F(SigningIn, ByAnotherProviderLeavesTheFirstAccountBehindFirst) {
    ProfileOf("Bob", R"({"about":"I am Bob"})");
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
    Profile().SetAboutText("I am Ada");
    Profile().AddToFavorites("0123456789abcdef01234567");
    // No sign-out comes before this. What Ada has just changed may still be unsent, so it has to
    // reach her account before Bob's profile takes its place.
    SignInDialogController::SignIn(SignInType::Facebook, nullptr);
    Native::LinkActivated.Raise(Return("Bob"));
    ASSERT_TRUE(driver_->WaitFor([] { return Profile().aboutText == "I am Bob"; }));
    Settle();
    // Her favourite must neither stay on the screen nor go into Bob's account.
    EXPECT_EQ(Profile().favorites, "");
    EXPECT_EQ(JsonText(ProfileOf("Bob"), "about"), "I am Bob");
    const Json ada = ProfileOf("Ada");
    EXPECT_EQ(JsonText(ada, "about") + JsonText(ada, "favourites"), "I am Ada0123456789abcdef01234567");
}

TEST_F(SigningIn, WithAppleWhereTheBuildOffersIt) {
    ServerAddresses::Current().hasAppleSignIn = true;
    SignInDialogController::CheckAuthorised(nullptr);
    Choose("Continue with Apple");
    // The opened page answers with a redirect, which is followed by hand because the form to fill
    // in lies behind it.
    const std::string page = backend_.Url(backend_.Ask("GET", OpenedPage(*native_)).location);
    Native::LinkActivated.Raise(backend_.FillInSignInPage(page, "Ada"));
    EXPECT_TRUE(driver_->WaitFor([] { return Profile().IsAppleUser(); }));
}

TEST_F(SigningIn, AReturnThatNobodyAskedForIsIgnored) {
    // A properly made link whose state is "x", a mark that this application never gave out.
    const std::string strangers = backend_.FillInSignInPage(backend_.Url("/signin/google?state=x"), "Mallory");
    const auto expectIgnored = [&](const std::string& link, const char* why) {
        Native::LinkActivated.Raise(link);
        // Without this time a sign-in begun by mistake might still be under way, and the check
        // below would pass too early.
        Settle();
        EXPECT_FALSE(Profile().IsAuthenticated()) << why;
    };
    expectIgnored(strangers, "no sign-in was begun");

    SignInDialogController::SignIn(SignInType::Google, nullptr);
    const std::string own = Return("Ada");
    // Each of these three links is wrong in one respect only: the mark differs, the mark is
    // missing, or the provider isn't the one that was chosen.
    expectIgnored(strangers, "another mark");
    expectIgnored(strangers.substr(0, strangers.find("&state")), "no mark");
    expectIgnored(Replaced(own, "://google", "://facebook"), "another provider");
    EXPECT_TRUE(MessageBox::IsDialogShown()) << "the real one is still waited for";

    Native::LinkActivated.Raise(own);
    ASSERT_TRUE(driver_->WaitFor([] { return Profile().fullName == "Ada" && NotificationBox::IsShown(); }));
    SignOut();
    // The page is still the one opened before, so this link carries the right provider and the
    // mark that Ada's return has used up.
    expectIgnored(Return("Mallory"), "a mark counts once");

    SignInDialogController::SignIn(SignInType::Google, nullptr);
    PassSeconds(3600);
    // The mark and the provider are right here; only the hour that has passed makes the link
    // worthless.
    expectIgnored(Return("Ada"), "too late");
}

TEST_F(SigningIn, TheReturnMayStartTheApplicationAnew) {
    SignInDialogController::SignIn(SignInType::Facebook, nullptr);
    // The link is built before the restart and handed to the new application, so the mark has to
    // outlast the one that made it.
    Start(backend_.Url(), Return("Ada"));
    EXPECT_TRUE(driver_->WaitFor([&] { return driver_->Find("Welcome, Ada!"); }));
    EXPECT_TRUE(Profile().IsFacebookUser());
}

TEST_F(SigningIn, ACallThatNeedsAnAccountAsksAndGoesOnOrEndsOnce) {
    const std::string picture = TextureUtils::SaveAsJpeg(TextureUtils::CreateTexture({1, 0, 0, 1}, 8, 8));
    // A list rather than a single value, so that a callback called twice shows as two entries.
    std::vector<int> statuses;
    const auto upload = [&] {
        statuses.clear();
        AccountApi::UploadAvatar(picture, false,
                                 [&](bool, int status, const std::string&) { statuses.push_back(status); });
    };
    upload();
    Choose("No, thanks");
    // Declining ends the waiting call with status 0, which no server sends.
    EXPECT_EQ(statuses, std::vector{0});

    upload();
    Choose("Continue with Google");
    Choose("Cancel");
    // Cancelling after the browser was opened ends the call in the same way, and again just once.
    EXPECT_EQ(statuses, std::vector{0});

    // Where no browser opens there is a second try, and the address for another one.
    native_->isAvailable = false;
    upload();
    Choose("Continue with Google");
    EXPECT_TRUE(driver_->Shows("No browser could be opened"));
    EXPECT_FALSE(PleaseWaitPopup::IsShown());
    native_->isAvailable = true;
    Choose("Copy the address");
    const std::string page = native_->clipboard;
    Choose("Open the browser again");
    // The second try opens the same address that was copied, so whichever browser is used returns
    // the mark that is waited for.
    EXPECT_EQ(OpenedPage(*native_), page);
    // A browser that doesn't open is no refusal: the upload keeps waiting for the sign-in.
    EXPECT_TRUE(statuses.empty());

    // The sign-in's own upload and this one don't wait for each other.
    Native::LinkActivated.Raise(Return("Ada"));
    EXPECT_TRUE(driver_->WaitFor([&] { return !statuses.empty(); }));
    EXPECT_EQ(statuses, std::vector{200});
}

TEST_F(SigningIn, EndsWithoutAWaitWhenTheBackendDiesInTheMiddle) {
    std::vector<bool> results;
    SignInDialogController::SignIn(SignInType::Google, [&](bool success) { results.push_back(success); });
    // Made while the backend still runs, since it is the backend that fills in the page.
    const std::string link = Return("Ada");
    backend_.Kill();
    Native::LinkActivated.Raise(link);
    ASSERT_TRUE(driver_->WaitFor([&] { return !results.empty(); }));
    // Time for a second, wrong result to arrive before the list is compared.
    driver_->Seconds(0.5f);
    EXPECT_EQ(results, std::vector{false});
    EXPECT_FALSE(Profile().IsAuthenticated() || PleaseWaitPopup::IsShown() || MessageBox::IsDialogShown());
    EXPECT_TRUE(driver_->Shows("Signing in didn’t work. Please try again."));

    backend_.Start();
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
    // Waits until the friends are loaded, as otherwise their absence after signing out would prove
    // nothing.
    ASSERT_TRUE(driver_->WaitFor([] { return bool(Profile().userTop); }));
    backend_.Kill();
    SignOut();
    EXPECT_FALSE(Profile().IsAuthenticated());
    EXPECT_EQ(UserProfile::UserToken(), "");
    EXPECT_FALSE(Profile().userTop) << "the next person sees her friends";
}

TEST_F(SigningIn, SigningOutLeavesNothingToTheNextPersonAndLosesNothing) {
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
    const std::string token = UserProfile::UserToken();
    ChooseAvatar();
    // Too soon after the last upload to be sent.
    Profile().AddToFavorites("0123456789abcdef01234567");
    Profile().AddSkills(120, false);
    const int skills = Profile().skills;

    int changes = 0;
    const auto changing = UserProfile::UserIdChanged.Subscribe([&] { ++changes; });
    SignOut();
    EXPECT_GE(changes, 1);
    // The old token is refused, so signing out ended the session at the backend too and not just
    // on this device.
    EXPECT_EQ(backend_.Ask("POST", "/accounts/avatar", {}, token).status, 401);
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Bob"));
    // Joined into one text, which is empty only if all three are.
    EXPECT_EQ(Profile().favorites + Profile().AvatarPath() + Profile().customAvatarUrl, "");
    EXPECT_EQ(Profile().skillLevel, 1);

    SignOut();
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
    EXPECT_EQ(Profile().favorites, "0123456789abcdef01234567");
    // The 120 points lifted her to level 2; both the level and the exact points must return,
    // whereas Bob began at level 1.
    EXPECT_EQ(std::pair(Profile().skillLevel, Profile().skills), std::pair(2, skills));
    EXPECT_TRUE(driver_->WaitFor([] { return !Profile().AvatarPath().empty(); }));
}

TEST_F(SigningIn, APictureThatCannotBeSentIsToldInTheirLanguage) {
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
    // The welcome has to be gone first, so that the notice found below can only be the one about
    // the picture.
    ASSERT_TRUE(driver_->WaitFor([] { return !NotificationBox::IsShown(); }));
    backend_.Kill();
    I18n::SetLanguageCodeUI("de");
    Profile().UploadCustomAvatar(TextureUtils::CreateTexture({1, 0, 0, 1}, 8, 8), true);
    const std::string notice = I18n::Translate("#CheckInternetConnectionAndTryAgain");
    EXPECT_TRUE(driver_->WaitFor([&] { return bool(driver_->Shows(notice)); }));
    // The language is static and would otherwise stay German for the tests that follow.
    I18n::SetLanguageCodeUI("en");
}

TEST_F(SigningIn, TheirOwnPictureComesFromTheOtherDeviceAndIsNotSentBack) {
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
    const std::string tablet = backend_.SignIn("Ada");
    const auto comes = [&](int width) {
        // A file that is missing or can't be read counts as empty, so the wait just goes on until
        // the picture is there.
        return driver_->WaitFor(
            [&] { return Pictures::SizeOf(ReadFile(UserProfile::AvatarLocalPath()).value_or("")).x == width; });
    };
    // The second width proves that a newer picture replaces one already on the device, which a
    // single round couldn't show.
    for (const int width : {8, 16}) {
        Form form;
        form.AddFile("avatar", TextureUtils::SaveAsJpeg(TextureUtils::CreateTexture({1, 0, 0, 1}, width, width)));
        ASSERT_EQ(backend_.Ask("POST", "/accounts/avatar", form, tablet).status, 200);
        // The profile's round trip is what tells this device of the tablet's new picture.
        ASSERT_TRUE(Uploads());
        EXPECT_TRUE(comes(width));
    }
    const std::string address = Profile().customAvatarUrl;
    DeleteFileOrFolder(UserProfile::AvatarLocalPath());  // as when it couldn't be fetched
    Start(backend_.Url());
    EXPECT_TRUE(comes(16));
    Settle();
    // The address was noted before the restart; it must still work, so fetching the picture again
    // hasn't put a new one in its place.
    EXPECT_EQ(backend_.Ask("GET", address).status, 200) << "the tablet shows it from there";
}

TEST_F(SigningIn, SigningOutOfASignInThatHasEndedAlarmsNobody) {
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
    ASSERT_TRUE(driver_->WaitFor([] { return !NotificationBox::IsShown(); }));
    Settle();  // what is on its way would still be told
    Form form;
    form.Add("device", Device::UniqueIdentifier());
    // Ends this device's sign-in at the backend while the application still believes in it.
    ASSERT_EQ(backend_.Ask("DELETE", "/accounts/", form).status, 200);
    // Gives the sign-out something to send, and so a request that the backend will refuse.
    Profile().AddToFavorites("kept");
    SignOut();
    EXPECT_FALSE(driver_->Shows("turned a request down"));
}

TEST_F(SigningIn, WhatWasChangedOfflineWaitsForItsOwnerAfterASignOut) {
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
    for (const char* id : {"kept", "gone", "removed"}) Profile().AddToFavorites(id);
    Settle();
    const Headers phone = {{"Authorization", "Bearer " + backend_.SignIn("Ada")}, {"Content-Type", "application/json"}};
    backend_.Send("POST", "/accounts/", "{}", phone);
    // Drops "gone" from another device, leaving "removed,kept" at the backend.
    backend_.Send("POST", "/accounts/", R"({"favourites":"removed,kept"})", phone);

    backend_.Kill();
    Profile().AddToFavorites("new");
    Profile().RemoveFromFavorites("removed");
    Profile().SetAboutText("I am Ada");
    SignOut();
    backend_.Start();
    // The restart shows that the waiting changes are stored and don't live in memory alone.
    Start(backend_.Url());
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Bob"));
    EXPECT_EQ(Profile().favorites + Profile().aboutText, "");
    SignOut();
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
    // Changes are merged, not the whole list: "removed,kept" without "removed" and with "new" in
    // front gives "new,kept". "gone" doesn't return, although this device had it when the
    // connection was lost.
    EXPECT_EQ(Profile().favorites + " " + Profile().aboutText, "new,kept I am Ada");
    SignOut();
    // Changes the text after the waiting one was delivered. Were that one sent a second time, it
    // would overwrite this.
    backend_.Send("POST", "/accounts/", R"({"favourites":"new,kept","about":"I am Ada King"})", phone);
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
    EXPECT_EQ(Profile().favorites + " " + Profile().aboutText, "new,kept I am Ada King") << "it had waited once";
}

TEST_F(SigningIn, WhatWasWrittenBeforeTheAccountWasKnownGoesToNobodyElse) {
    ASSERT_TRUE(Uploads());  // the device has an id of its own
    const std::string token = backend_.SignIn("Ada");
    backend_.Kill();
    // She has a token, but with the backend dead the application can't learn which account it
    // belongs to. What is written now therefore has no known owner.
    PretendSignedIn(token);
    Profile().AddToFavorites("hers");
    Profile().SetAboutText("I am Ada");
    SignOut();
    backend_.Start();
    Start(backend_.Url());
    ASSERT_TRUE(Uploads());
    // Checked before anyone signs in, and again with Bob, as either could have picked up the
    // unowned changes.
    EXPECT_EQ(Profile().favorites + Profile().aboutText, "");
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Bob"));
    EXPECT_EQ(Profile().favorites + Profile().aboutText, "");
    EXPECT_EQ(JsonText(ProfileOf("Bob"), "about"), "");
}

// The first text is written offline and put aside at sign-out. A later one is then written, on
// this device in the first round and at the backend in the second, and must win over the older
// text both times.
TEST_F(SigningIn, WhatWaitedForItsOwnerReplacesNoLaterText) {
    for (const bool isWrittenHere : {true, false}) {
        SCOPED_TRACE(isWrittenHere);
        ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
        backend_.Kill();
        Profile().SetAboutText("I am Ada");
        SignOut();
        backend_.Start();
        // The token has to be fetched while the backend runs; it is killed again below, so that
        // she comes back without being able to fetch her profile.
        const std::string token = backend_.SignIn("Ada"), later = isWrittenHere ? "I am Ada King" : "I am the Countess";
        if (!isWrittenHere) ProfileOf("Ada", Json{{"about", later}}.dump());
        backend_.Kill();
        PretendSignedIn(token);
        if (isWrittenHere) Profile().SetAboutText(later);
        backend_.Start();
        Start(backend_.Url());
        ASSERT_TRUE(Uploads());
        EXPECT_EQ(Profile().aboutText, later);
        SignOut();
    }
}

TEST_F(SigningIn, ThePointsOfAWelcomeGoToNobodyElse) {
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Bob"));
    bool isDone = false;
    // Calls the profile directly and doesn't wait for the welcome to end, so Bob's is still on the
    // screen when Ada signs in.
    UserProfile::SignOut([&](bool) { isDone = true; });
    ASSERT_TRUE(driver_->WaitFor([&] { return isDone; }));
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));  // Bob's welcome makes way for hers
    ASSERT_TRUE(driver_->WaitFor([] { return !NotificationBox::IsShown(); }));
    // Exactly one welcome's worth: had the points of Bob's reached her, she would have more.
    EXPECT_EQ(Profile().skills, SkillValues::SkillFbLogin);
}

// Serves both to recognise the notice and as the text that is tapped.
constexpr char kEnded[] = "The server no longer knows you. Tap here to sign in again.";

TEST_F(SigningIn, AgainAtABackendThatLostItsDataBringsEverythingBackThere) {
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
    Profile().AddToFavorites("0123456789abcdef01234567");
    ChooseAvatar();
    synced::Save("Loft", "mine");
    ASSERT_EQ(synced::Sync(*driver_), synced::Status::Ready);
    LoseBackendsData();

    Start(backend_.Url());
    ASSERT_TRUE(driver_->WaitFor([&] { return driver_->Find(kEnded); }));
    // Projects stay pending rather than failing, and are sent once somebody known has signed in.
    EXPECT_EQ(synced::Sync(*driver_), synced::Status::Pending);
    EXPECT_FALSE(NotificationBox::IsShown()) << "one notice is enough";
    driver_->Seconds(1), driver_->Keep("sign-in-ended");
    Choose(kEnded);
    driver_->Keep("sign-in-again");
    Choose("Continue with Google");
    Choose("Cancel");  // the browser's page stays open
    // Cancelling closed the dialog's wait but didn't use up the mark, so the page left open still
    // counts. The name in small letters must be taken for the same person as "Ada".
    Native::LinkActivated.Raise(Return("ada"));
    ASSERT_TRUE(driver_->WaitFor([&] { return driver_->Find("Welcome, ada!"); }));
    EXPECT_EQ(synced::Sync(*driver_), synced::Status::Ready);

    // The backend was emptied, so the project, the favourite and the picture can only have come
    // from this device.
    EXPECT_EQ(ProjectsOf("Ada").size(), 1u);
    EXPECT_EQ(JsonText(ProfileOf("Ada"), "favourites"), "0123456789abcdef01234567");
    EXPECT_EQ(synced::OnDevice(), "Loft:mine");
    EXPECT_TRUE(driver_->WaitFor([] { return Profile().IsCustomUser(); }));
    EXPECT_NE(Profile().AvatarPath(), "");
    // The backend must hold the very address the profile uses, not one from before the loss.
    EXPECT_EQ(JsonText(ProfileOf("Ada"), "avatar"), Profile().customAvatarUrl);
}

TEST_F(SigningIn, AsSomebodyElseAfterTheFirstSignInHasEndedBringsNothingAlong) {
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
    Profile().SetAboutText("I am Ada");
    ChooseAvatar();
    synced::Save("Loft", "mine");
    ASSERT_EQ(synced::Sync(*driver_), synced::Status::Ready);
    LoseBackendsData();
    // Written after the loss, so that Bob has a profile that Ada's text could overwrite.
    ProfileOf("Bob", R"({"about":"I am Bob"})");
    Start(backend_.Url());
    ASSERT_TRUE(driver_->WaitFor([&] { return driver_->Find(kEnded); }));
    // Made after her sign-in had ended but before anyone else came, so it still counts as Ada's
    // and not as Bob's.
    synced::Save("Made since", "mine");
    Choose(kEnded);
    Choose("Continue with Google");
    Native::LinkActivated.Raise(Return("Bob"));
    ASSERT_TRUE(driver_->WaitFor([&] { return driver_->Find("Welcome, Bob!"); }));
    EXPECT_EQ(synced::Sync(*driver_), synced::Status::Ready);
    Settle();
    EXPECT_EQ(Profile().aboutText + Profile().AvatarPath(), "I am Bob");
    EXPECT_EQ(JsonText(ProfileOf("Bob"), "avatar"), "");
    EXPECT_EQ(JsonText(ProfileOf("Bob"), "about"), "I am Bob");
    EXPECT_EQ(ProjectsOf("Bob").size(), 0u);
    // Both projects stay on the device for their owner, though Bob's account has received neither.
    EXPECT_EQ(synced::OnDevice(), "Loft:mine Made since:mine");
}

TEST_F(SigningIn, WhatWasMadeWithoutConnectionWaitsForItsAccountAndGoesIntoNobodyElses) {
    // With an empty name, the owner has to be recognised by something other than what she is
    // called.
    LeaveLoft("");  // some providers tell no name, and people change theirs
    backend_.Start();
    ExpectEachToGetTheirOwn();
}

TEST_F(SigningIn, WhatWasMadeWithoutConnectionFindsItsPersonAtABackendThatLostItsData) {
    // Here it's the other way round: the accounts are gone from the backend, while the name she
    // left with is still known.
    LeaveLoft("Ada");
    LoseBackendsData();
    ExpectEachToGetTheirOwn();
}

TEST_F(SigningIn, AnotherBackendGetsNoTokenAndTheFirstOneStillTakesIt) {
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
    // Answers every request with an empty object, so nothing fails merely because the server is
    // silent.
    const TestServer other([](const auto&) { return TestServer::Answer{"{}"}; });
    Start(other.Url(""));
    EXPECT_EQ(synced::Sync(*driver_), synced::Status::Pending);
    EXPECT_TRUE(driver_->Find(kEnded));
    // Neither the token nor the device's password may go to a server that didn't issue them.
    for (const auto& request : other.Requests())
        EXPECT_FALSE(request.headers.contains("Authorization") || Contains(request.body, Profile().password));

    // The sign-in was only set aside, so back at its own backend it works without asking again.
    Start(backend_.Url());
    EXPECT_EQ(synced::Sync(*driver_), synced::Status::Ready);

    Start(other.Url(""));
    ASSERT_TRUE(driver_->WaitFor([&] { return driver_->Find(kEnded); }));
    Choose(kEnded);
    Choose("Sign out");
    // Leaving must be possible even where the server can't know the token.
    EXPECT_TRUE(driver_->WaitFor([] { return !Profile().IsAuthenticated() && !PleaseWaitPopup::IsShown(); }));
}

namespace {

// Collects all that is told to analytics in one text, to be searched together with the logs.
struct Listener : AnalyticsService {
    std::string heard;
    void LogEvent(const AnalyticsEventData& event) override { heard += event.action + " " + event.label + "\n"; }
    void LogError(const std::string& error) override { heard += error + "\n"; }
};

}  // namespace

TEST_F(SigningIn, NoSecretStandsInALogAnEventAMessageOrAFileThatOthersCanRead) {
    Device::SetKind(Device::Kind::Tablet);  // a desktop tells no usage at all
    Log::ShowDebug(true);
    const auto listener = Make<Listener>();
    AppAnalytics::AddService(listener);
    std::string told;
    // The comma makes it always return true, so it can stand in a wait's condition and gather the
    // screen's texts at each look.
    const auto watch = [&] { return told += Join(driver_->Texts(), "\n"), true; };

    // Once with a grant that the backend refuses, and once with a good one.
    std::vector<std::string> secrets;
    // The "x" is added to the end of the grant, before "&state", which leaves the mark intact and
    // makes the backend refuse. The empty text leaves the link as it was.
    for (const char* spoilt : {"x", ""}) {
        bool isDone = false;
        SignInDialogController::SignIn(SignInType::Facebook, [&](bool) { isDone = true; });
        const std::string link = Return("Ada");
        const auto values = Regex("access_token=([^&]+)&state=(.+)").Find(link);
        secrets.insert(secrets.end(), {values->Group(1), values->Group(2)});
        Native::LinkActivated.Raise(Replaced(link, "&state", spoilt + std::string("&state")));
        ASSERT_TRUE(driver_->WaitFor([&] { return watch() && isDone; }));
        // The same secrets arrive by links that lead nowhere, since a link that isn't understood
        // gets logged too.
        for (const char* place : {"marbelvine://nowhere", "https://elsewhere.example/"})
            Native::LinkActivated.Raise(Replaced(link, "marbelvine://facebook", place));
        for (int i = 0; i < 10; ++i) driver_->Seconds(0.1f), watch();
    }
    ASSERT_TRUE(Profile().IsFacebookUser());
    // Read now, because signing out clears them and changes the user's id.
    secrets.insert(secrets.end(), {UserProfile::UserToken(), Profile().password, Device::UniqueIdentifier()});
    Settle();
    const auto readableFiles = [&] {
        std::string all;
        for (const Path& folder : {folder_.Get(), backend_.Folder()})
            for (const Path& file : ListFiles(folder, true))
                if (struct stat facts; stat(file.c_str(), &facts) == 0 && facts.st_mode & 077)
                    all += ReadFile(file).value_or("");
        return all;
    };
    told += readableFiles();
    // Signed out, the device's id is the user's; what fails is logged with its address.
    backend_.Kill();
    SignOut();
    Settle();
    Log::ShowDebug(false);

    told += listener->heard;
    for (const auto& line : log_.Lines()) told += line.text;
    // Proves first that the link was logged with its grant masked; with an empty log the search
    // below would find no secret either.
    ASSERT_TRUE(Contains(told, "access_token=***") && Contains(told, "Deeplink marbelvine://facebook"));
    told += readableFiles();
    for (const std::string& secret : secrets)
        EXPECT_FALSE(Contains(told, secret)) << told.substr(std::max<size_t>(told.find(secret), 200) - 200, 300);
    listener->Destroy();
}

TEST_F(SigningIn, TheDialogFitsEveryScreenAndLeavesByNotNow) {
    for (const auto& [kind, width, height] :
         {std::tuple{"desktop", 1280, 800}, {"phone", 412, 892}, {"phone", 892, 412}}) {
        // The application goes before the driver whose screen it uses, and both are built anew
        // because the size is given when the driver is made. The folder and the backend stay the
        // same.
        application_.reset();
        Device::SetKind(kind);
        driver_.reset();
        driver_.emplace(width, height);
        application_.emplace(Surroundings{.folder = folder_.Get(), .server = backend_.Url()});
        driver_->Seconds(3);
        int closed = 0;
        SignInDialogController::Create(nullptr, "", [&] { ++closed; });
        driver_->Seconds(0.6f);
        driver_->Keep(Concat("sign-in-", width));
        EXPECT_TRUE(driver_->Shows("Continue with Facebook"));
        ASSERT_TRUE(driver_->Tap("Not now"));
        driver_->Frames(2);
        // "Not now" has to call back as well, and once only, or whoever opened the dialog would go
        // on waiting.
        EXPECT_EQ(closed, 1);
        EXPECT_FALSE(driver_->Find("Not now"));
    }
}
