// Cards and details on every device, and for people who read from the right. PICTURES=folder keeps what is seen.

#include "app/gallery/cards/WithDesigns.h"
#include "app/ui/Screens.h"
#include "document/storage/MyProjectsStorage.h"
#include "document/storage/ProjectStorage.h"

using namespace app;

namespace {

// Each of the card's buttons that is shown lies on the screen, and nothing covers it.
void ExpectWithinReach(const Ref<ProjectGalleryItem>& card, const std::string& where) {
    // Only the centre of a button is tested, so one whose edge is cut off still passes. The
    // topmost hit may be a part of the button, such as its label. Whether there are hits is asked
    // before the first is read.
    for (const Button* button : card->ItemTemplate()->Owner().GetAllBelow<Button>(false)) {
        const Rect place = button->Area().ScreenRect(), safe = Device::SafeArea();
        const auto hits = EventSystem::HitsAt(place.Center());
        EXPECT_TRUE(safe.Contains(place.Center()) && !hits.empty() && hits[0].object->IsBelow(button->Owner()))
            << where << ": " << button->Owner().Name();
    }
}

}  // namespace

using CardLooks = WithDesigns;

TEST_F(CardLooks, FitEveryScreen) {
    // Published once for all rounds; the server outlives the applications that are started below.
    Publish("One", {{"pano", "true"}});
    const std::string id = Publish("Two", {{"hdrender", "true"}, {"width", "3840"}});
    for (const char* text : {"The light in here is lovely, and so is the rug by the window", "Yes"}) Comment(id, text);
    for (const Screen& screen : kScreens)
        for (const char* language : {"en", "ar"}) {
            // The order of these three matters: they go in reverse, so the application ends before
            // its screen and its folder do. A new folder each round keeps photos and settings of
            // the last one out.
            const TemporaryFolder folder;
            OnScreen on(screen, language);
            const Application application({.folder = folder.Get(), .server = Backend().Url()});
            Settings::OnboardingIsShowed.Set(true);
            // Waits until no navigation is under way and the condition holds, then half a second
            // more, so that the picture isn't taken in mid-movement.
            const auto arrives = [&](const std::function<bool()>& isThere) {
                const bool isInTime =
                    on.driver.WaitFor([&] { return App::CurrentScreen() && !App::IsNavigating() && isThere(); });
                on.driver.Seconds(.5f);
                return isInTime;
            };
            const auto hasPicture = [] { return !Cards().empty() && Cards()[0]->GetTexture(); };
            ASSERT_TRUE(arrives([] { return true; }));
            App::Navigate("/HomeAppScreen?ScreenView=OnlineProjectsView");
            ASSERT_TRUE(arrives(hasPicture));
            on.SavePicture("cards");

            App::Navigate("marbelvine://project/" + id);
            ASSERT_TRUE(arrives([&] { return DetailsView::Current() && hasPicture(); }));
            on.SavePicture("details");
            ExpectWithinReach(Cards()[0], Concat(screen.name, " ", language));

            const auto photo = Make<ProjectData>();
            photo->title = "Mine", photo->project = "<Project/>", photo->remoteId = "mine";
            photo->renderingStatus = RenderingStatus::Complete, photo->renderQuality = RenderQualityType::FullHD;
            photo->screenshot = Jpeg(640, 400);
            MyProjectsStorage::Instance().SaveProjectData(photo, false, true);
            App::Navigate("marbelvine://project/mine");
            // The details of the design before had a picture as well; IsMine tells that the new
            // page has really come.
            ASSERT_TRUE(arrives([&] { return hasPicture() && Cards()[0]->IsMine(); }));
            on.SavePicture("own-photo");
            // Looked up through the translation, so the check holds in Arabic as in English.
            EXPECT_TRUE(on.driver.Shows(I18n::Translate("#Publish")));
        }
}
