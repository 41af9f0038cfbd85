/*
 * Photos of an open room are ordered here through the export code, with a local backend and a
 * local photographer that returns a small JPEG. The fixture opens a project in its 3D view; a test
 * then orders, lets time pass until the photo is in the project storage, and checks storage or
 * backend for what else has or hasn't changed.
 */
#include <gtest/gtest.h>

#include "app/editor/export/ExportFactory.h"
#include "app/editor/export/RenderController.h"
#include "app/editor/session/ProjectController.h"
#include "app/home/ProjectCommands.h"
#include "app/shell/AppScreen.h"
#include "app/sync/Synced.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/RunAsync.h"
#include "document/model/Project.h"
#include "engine/render/Window.h"
#include "engine/resources/Pictures.h"
#include "support/StandIn.h"

using namespace app;
using synced::Storage;

namespace {

// A room is open in 3D, and the backend's photographer is quick.
class PhotoOrder : public OnlineApplication {
protected:
    void SetUp() override {
        Start(backend_.Url());
        OpenMyProject::PerformOpen(Make<MyProjectsGalleryItem>(synced::Save("Loft", "")));
        ASSERT_TRUE(driver_->WaitFor([] { return ProjectController::Instance() && !App::IsNavigating(); }));
        App::CurrentScreen()->SetCurrentView("PanoramaView");
        driver_->Seconds(1);
    }
    bool Order(bool isPanorama) {
        // This is a list and not a single value, so that a second call of the callback shows. The
        // two seconds after the first answer leave time for one.
        std::vector<bool> told;
        ExportFactory::RunRenderSnapshot({.brightness = 50, .isPanoramaRender = isPanorama},
                                         [&](bool isOrdered) { told.push_back(isOrdered); });
        EXPECT_TRUE(driver_->WaitFor([&] { return !told.empty(); }));
        driver_->Seconds(2);
        EXPECT_EQ(told.size(), 1u);
        EXPECT_FALSE(PleaseWaitPopup::IsShown());
        return told.at(0);
    }
    static MyProjectsStorage::Records Photos() { return Storage().GetProjects(MyProjectType::Render, {}); }
    testing::AssertionResult WaitForPhotos(size_t count) {
        // Each look at the storage first moves the clock on by a second; the comma then hands the
        // comparison to the wait.
        return driver_->WaitFor([&] { return PassSeconds(1), Photos().size() == count; });
    }

    const StandIn photographer_ = StandIn::Photographer(Pictures::EncodeJpeg(*Make<Texture>(320, 240)));
    // `backend_` takes the photographer's setting when it is built, so it must stay below
    // `photographer_`.
    TestBackend backend_{{}, {photographer_.Setting()}};
};

}  // namespace

TEST_F(PhotoOrder, APhotoAndAPanoramaComeIntoTheListWithoutAnAccount) {
    ASSERT_TRUE(Order(false) && Order(true));
    ASSERT_TRUE(WaitForPhotos(2));
    EXPECT_TRUE(driver_->WaitFor([&] { return bool(driver_->Shows("Your photo is ready")); }));
    // The order of the list isn't assumed: whichever comes first, one is a panorama and the other
    // isn't.
    EXPECT_NE(Photos()[0]->isPanoramaRender, Photos()[1]->isPanoramaRender);
    for (const auto& photo : Photos())
        EXPECT_EQ(Pictures::SizeOf(*ReadFile(photo->GetScreenshotPath())), Vec2(320, 240));
    EXPECT_EQ(Storage().GetLastProject(MyProjectType::Room)->remoteId, "") << "the room itself is no order";
}

TEST_F(PhotoOrder, WithoutTheBackendNothingWaitsForAPhoto) {
    backend_.Kill();
    EXPECT_FALSE(Order(false));
    EXPECT_TRUE(NotificationBox::IsShown());
    // The one project is the room, so a refused order leaves no entry behind.
    EXPECT_EQ(Storage().Projects().size(), 1u);
}

TEST_F(PhotoOrder, WhoClosesTheWindowRightAfterwardsStillHasTheirPhoto) {
    RenderController::StartRender(nullptr);
    RunAsync([] { App::Quit(); });
    application_->Run(*Window::OffScreen(1280, 800));
    // Two are the room and the photo's entry, which is there although the program was told to quit
    // at once.
    EXPECT_EQ(Storage().Projects().size(), 2u);
}

TEST_F(PhotoOrder, APhotoOfAChangedRoomDoesNotBecomeARoomOfTheAccount) {
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
    ProjectController& session = *ProjectController::Instance();
    session.History().OpenTransaction();
    session.project->building->Levels()[0]->Walls()[0]->SetHeight(2);
    session.History().CommitTransaction();
    ASSERT_TRUE(Order(false));
    EXPECT_EQ(synced::Sync(*driver_), synced::Status::Ready);
    EXPECT_TRUE(WaitForPhotos(1));
    const auto reply =
        backend_.Send("POST", "/projects/sync", R"({"projects":[]})",
                      {{"Authorization", "Bearer " + backend_.SignIn("Ada")}, {"Content-Type", "application/json"}});
    // The empty list in the question makes the backend name what the account has. Room and photo
    // are both on the device, yet the answer has one entry.
    EXPECT_EQ(ParseJson(reply.body).size(), 1u) << reply.body;
}

TEST_F(PhotoOrder, DeletingOnesPhotoDeletesItOnTheBackendToo) {
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
    ASSERT_TRUE(Order(false));
    ASSERT_TRUE(WaitForPhotos(1));
    const std::string address = "/projects/" + Photos()[0]->remoteId + "/project", token = backend_.SignIn("Ada");
    // Without this look beforehand, a wrong address would give 404 too and pass for a deletion
    // below.
    ASSERT_EQ(backend_.Ask("GET", address, {}, token).status, 200);
    App::Navigate(App::HomePage);
    driver_->Seconds(2);
    Dialog::HideAll(false);
    const auto list = Make<MyProjectList>(true);
    Make<DeleteProject>(list)->Delete(list->Items());
    driver_->Seconds(1);
    ASSERT_TRUE(driver_->Tap("Delete"));
    EXPECT_TRUE(driver_->WaitFor([&] { return backend_.Ask("GET", address, {}, token).status == 404; }));
    EXPECT_TRUE(driver_->WaitFor([] { return !PleaseWaitPopup::IsShown(); }));
    EXPECT_TRUE(Photos().empty() && list->Items().empty());
}
