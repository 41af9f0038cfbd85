/*
 * Plays the first run of the app against a local host that serves a real clip for one video, plain
 * text for others and a long delayed answer for the third. Each test picks whether the app is
 * given that host's address, then acts through Person as somebody at the screen would, so offers,
 * player and error messages come from the app's own requests.
 */
#include <thread>

#include "app/onboarding/NewUser.h"
#include "app/shell/FirstSteps.h"
#include "app/ui/popups/PopupsManager.h"
#include "support/Clip.h"
#include "support/TestServer.h"

namespace app::test {
namespace {

class Tutorials : public NewUser {
protected:
    Tutorials() { setenv("SDL_AUDIODRIVER", "dummy", 1); }
    ServerAddresses Host() const {
        ServerAddresses addresses;
        addresses.videos = host.Url("");
        return addresses;
    }
    // In the editor, during the first run.
    void OpenRoom(ServerAddresses addresses) {
        Start(std::move(addresses));
        App::Navigate("/HomeAppScreen?ScreenView=RoomShapesView"), Person().Seconds(1);
        ChooseShape();
        Settings::MoveWallHintShowed.Set(true);
    }

    // Has to stand before host, whose lambda reads it: members are built in this order and
    // destroyed in reverse, so the clip outlives the server.
    const std::string clip = MakeClip();
    TestServer host{[this](const TestServer::Request& request) -> TestServer::Answer {
        if (request.path == "/intro1.mp4") return {clip};
        return {.body = "no video", .delay = request.path == "/intro3.mp4" ? 1e6f : 0};
    }};
};

TEST_F(Tutorials, WithoutAHostNothingOffersThem) {
    OpenRoom({});
    Person().Seconds(12);
    EXPECT_FALSE(FirstSteps::HasVideoTutorials() || Find("#WatchTutorialVideoMessage"));
}

TEST_F(Tutorials, TheFirstIsOfferedUntilThePersonHasDecided) {
    OpenRoom(Host());
    // Putting the offer off is no decision, so the next start must make it again, while after
    // Watch now the third start must stay quiet.
    AwaitText("#WatchTutorialVideoMessage"), Look("offer"), Tap("Ask me later");
    OpenRoom(Host());
    AwaitText("#WatchTutorialVideoMessage");
    ASSERT_TRUE(Person().Tap("Watch now"));
    // The player's patience counts in frames, and the decoder works in real time.
    ASSERT_TRUE(Person().WaitFor([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        return Person().Find("Screen");
    }));
    Person().Seconds(3), Look("player"), Tap("Close");
    EXPECT_FALSE(PopupsManager::IsAnyActive() || Find("#CheckInternetConnectionAndTryAgain"));
    OpenRoom(Host());
    Person().Seconds(12);
    EXPECT_FALSE(Find("#WatchTutorialVideoMessage"));
}

TEST_F(Tutorials, ABrokenVideoAndOneThatNeverComesAreTold) {
    Start(Host());
    FirstSteps::ShowVideoTutorials(), Person().Seconds(1), Look("videos");
    // The second video is tapped twice, as a failure must be told anew at each attempt.
    for (const char* tile : {"#VideoTutorial2Caption", "#VideoTutorial2Caption", "#VideoTutorial3Caption"}) {
        Tap(tile);
        EXPECT_TRUE(Person().WaitFor([&] { return Find("#CheckInternetConnectionAndTryAgain"); })) << tile;
        EXPECT_FALSE(Person().Find("Controls"));
        Person().Seconds(6);
    }
    EXPECT_TRUE(Find("#VideoTutorialsTitle"));
}

}  // namespace
}  // namespace app::test
