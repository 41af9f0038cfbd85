// A design over the whole screen, and the way from there into the editor.

#include "app/editor/PackagedHome.h"
#include "app/editor/session/ProjectController.h"
#include "app/gallery/cards/DeviceMotion.h"
#include "app/gallery/cards/WithDesigns.h"
#include "app/gallery/data/OnlineProjectsStorage.h"
#include "app/gallery/screens/GalleryNavigation.h"
#include "app/gallery/screens/OpenOnlineProject.h"
#include "app/home/ProjectCommands.h"
#include "app/shell/Main.h"
#include "app/social/api/SocialApi.h"
#include "app/ui/popups/BigLoadingImage.h"
#include "document/storage/MyProjectsStorage.h"

using namespace app;

namespace {

class Details : public WithDesigns {
protected:
    void SetUp() override { Start(Backend().Url()); }

    // The choices of the menu among all that it can have.
    std::vector<std::string> Menu() {
        // Takes the last button of the right toolbar for the menu and clicks its command directly,
        // not a place on the screen. The menu is still open on return, so the caller either taps a
        // choice next or has to tap "Cancel".
        EXPECT_TRUE(driver_->WaitFor([] { return !NotificationBox::IsShown(); }));
        AppScreen::RightToolbar().ToolbarButtons().back()->GetCommand()->Click();
        driver_->Seconds(.5f);
        std::vector<std::string> choices;
        // The result keeps the order of this list, whatever the order on the screen, so expected
        // lists have to follow it. A choice that isn't named here goes unnoticed.
        for (const char* each : {"Don’t let others edit", "Let others edit", "Unpublish", "Delete", "Report"})
            if (driver_->Shows(each)) choices.push_back(each);
        return choices;
    }
    testing::AssertionResult EditorOpens() {
        return driver_->WaitFor([] { return ProjectController::Instance() && !App::IsNavigating(); });
    }
    // The id serves as title and remoteId alike, so a test can open the photo with
    // OpenDetails("a"). The status Complete is what makes the record a photo and not a project.
    static void SavePhoto(const std::string& id) {
        const auto photo = Make<ProjectData>();
        photo->title = photo->remoteId = id, photo->project = "<Project/>";
        photo->renderingStatus = RenderingStatus::Complete, photo->screenshot = Jpeg(64, 40);
        MyProjectsStorage::Instance().SaveProjectData(photo, false, true);
    }
    // The records come back in the order of the storage, not of the ids. Tests about neighbours
    // therefore index this result.
    static MyProjectsStorage::Records SaveFourPhotos() {
        for (const char* id : {"a", "b", "c", "d"}) SavePhoto(id);
        return MyProjectsStorage::Instance().GetProjects(MyProjectType::Render, {});
    }
    const Vec2 middle_{640, 400};
};

}  // namespace

TEST_F(Details, SlidesZoomsAndClosesByAPull) {
    Publish("One"), Publish("Two");
    const auto first = OpenGallery();
    TapPart(first, "ProjectItem");
    ASSERT_EQ(Shown(), first);
    EXPECT_TRUE(driver_->Shows("Ada"));
    EXPECT_FALSE(driver_->Shows("Save"));

    // Zoomed in, a drag moves the picture and not the slides.
    const float fitted = first->ZoomFactor();
    // The exact 3.5 expected below is where zooming stops, so there must be enough turns of the
    // wheel to run into that limit. With fewer the zoom could end somewhere on the way.
    for (int i = 0; i < 12; i++) driver_->Wheel({0, 1}, middle_), driver_->Seconds(.4f);
    driver_->Seconds(1);
    EXPECT_FLOAT_EQ(first->ZoomFactor(), 3.5f);
    driver_->DragFrom(middle_, middle_ - Vec2(400, 0));
    driver_->Seconds(1.5f);
    ASSERT_EQ(Shown(), first);
    // The pivot holds how far the picture is moved: .5 is the centre, and a drag to the left
    // raises x. The size alone would not tell whether the drag had reached the picture.
    EXPECT_GT(PartOf(first, "2-Foreground").Get<Rectangle>()->Pivot().x, .55f);
    // While the picture is enlarged, a double tap goes back to the fitted size and centre. The
    // check of Liked below makes sure that the same gesture isn't taken for a like as well; only
    // the taps at the fitted size may do that.
    DoubleTap(middle_);
    driver_->Seconds(2);
    EXPECT_FLOAT_EQ(first->ZoomFactor(), fitted);
    EXPECT_EQ(PartOf(first, "2-Foreground").Get<Rectangle>()->Pivot(), Vec2(.5f));
    EXPECT_FALSE(first->OnlineData()->Liked());
    for (int i = 0; i < 2; i++) {  // the second time takes nothing back
        DoubleTap(middle_);
        driver_->Seconds(1.5f);
        EXPECT_TRUE(first->OnlineData()->Liked());
    }

    // The very drag that moved the enlarged picture above now changes the slide, because the
    // picture is fitted again.
    driver_->DragFrom(middle_, middle_ - Vec2(400, 0));
    driver_->Seconds(.5f);
    const auto second = Shown();
    ASSERT_NE(second, first);

    // A slow pull lets go again, a quick one closes.
    driver_->DragFrom({640, 600}, {640, 300}, 120);
    // The picture fades as it is pulled. Once it is let go, the two seconds below must bring back
    // its full alpha, or the design would stay half transparent.
    EXPECT_LT(PartOf(second, "2-Foreground").Get<Image>()->Alpha(), .9f);
    driver_->Seconds(2);
    ASSERT_TRUE(DetailsView::Current());
    EXPECT_FLOAT_EQ(PartOf(second, "2-Foreground").Get<Image>()->Alpha(), 1);
    // 400 pixels in 6 steps are about 67 a step, against 300 in 120, or 2.5 a step, for the slow
    // pull above.
    driver_->DragFrom({640, 600}, {640, 200}, 6);
    EXPECT_TRUE(Arrives("OnlineProjectsView"));
    EXPECT_EQ(Cards().size(), 2u);
}

TEST_F(Details, OneLooksAroundInAPanorama) {
    Publish("All around", {{"pano", "true"}});
    const auto card = OpenGallery();
    TapPart(card, "PanoramaButton");
    ASSERT_EQ(Shown(), card);
    ASSERT_TRUE(card->IsControlMode());
    EXPECT_FALSE(driver_->Shows("Ada"));
    EXPECT_TRUE(Main::TopToolbar().Panel("Ground").Get<Image>()->IsEnabled()) << "the white button needs its shade";
    const auto& viewer = *card->panoramaCameraController;
    const auto heading = [&] { return viewer.GetSphere()->LocalEuler().y; };
    float before = heading();
    // The remainder folds the difference into -180 to 180, so passing 360 does no harm: from 2 to
    // 356 degrees is 354 and counts as -6. Both lambdas read their values anew at each call, so
    // setting `before` starts a new measurement.
    const auto turned = [&] { return std::remainder(heading() - before, 360.f); };
    driver_->Seconds(1);
    EXPECT_NEAR(turned(), -6, .3f);  // by itself

    before = heading();
    driver_->DragFrom({400, 400}, {720, 400}, 40);
    // The drag covers 320 pixels, a quarter of a screen 1280 wide, so the sphere should turn by a
    // quarter of the angle that is seen across the screen.
    EXPECT_NEAR(turned(), viewer.AngleWidth() / 4, 3);  // with the finger
    before = heading();
    driver_->Seconds(3);
    EXPECT_GT(turned(), 2);  // and a little further
    before = heading();
    // The three seconds before let the swing run out. In this one neither the swing nor the
    // turning by itself may move the sphere any more.
    driver_->Seconds(1);
    EXPECT_NEAR(turned(), 0, .01f);

    for (int i = 0; i < 4; i++) driver_->DragFrom({640, 100}, {640, 700});
    EXPECT_GT(viewer.Pitch(), 80);
    // Up().y is positive only while the camera is tilted by less than 90 degrees. The four drags
    // add up to 2400 pixels, so they would go past that point if nothing held the pitch back.
    EXPECT_GT(viewer.Instance()->Up().y, 0);  // never over the top

    driver_->TapAt({38, 772});  // the first "back" only ends the steering
    driver_->Seconds(.5f);
    ASSERT_TRUE(DetailsView::Current());
    EXPECT_EQ(viewer.Pitch(), 0);
    EXPECT_TRUE(driver_->Shows("Ada"));

    TapPart(card, "PanoramaButton");
    ASSERT_TRUE(card->IsControlMode());
    driver_->Press(Key::Escape);  // does the same
    driver_->Seconds(.5f);
    ASSERT_TRUE(DetailsView::Current());
    EXPECT_FALSE(card->IsControlMode());
    driver_->TapAt({38, 772});
    EXPECT_TRUE(Arrives("OnlineProjectsView"));
    // The same card object goes back into the gallery, so its cell must offer the button again
    // after two rounds of steering.
    EXPECT_TRUE(Has(card, "PanoramaButton"));
}

TEST_F(Details, AfterASlowFrameAPanoramaTurnsOnAsFarAsElsewhere) {
    Publish("All around", {{"pano", "true"}});
    const auto card = OpenGallery();
    TapPart(card, "PanoramaButton");
    ASSERT_EQ(Shown(), card);
    driver_->Seconds(1);
    const auto heading = [&] { return card->panoramaCameraController->GetSphere()->LocalEuler().y; };
    // Twenty steps of 8 pixels at 60 frames a second make 160 pixels in a third of a second. The
    // finger is equally fast in every call below; only the division into frames differs.
    constexpr int kSteps = 20;
    // What comes after the first `smooth` steps happens during one frame.
    const auto turnedOn = [&](int smooth, float frameAfter = 1 / 60.f) {
        Input::MouseMove({400, 400}), driver_->Frames();
        Input::MouseDown(MouseButton::Left);
        for (int i = 1; i <= kSteps; i++) {
            // The frame comes before the move. With `smooth` = 0 there is none between the press
            // and the last move, so all of them reach the application at once.
            if (i <= smooth) driver_->Frames();
            Input::MouseMove({400 + 8 * i, 400});
        }
        // The one long frame lasts as long as the steps it stands for. With `smooth` = 5 the 15
        // remaining steps take 15 / 60 = .25 seconds, so a speed worked out from distance and time
        // comes out the same.
        if (smooth < kSteps) Frame::Run(float(kSteps - smooth) / 60);
        driver_->Frames();
        // Measured just before the release, so the result holds what the sphere turns after it and
        // nothing of the drag itself.
        const float before = heading();
        Input::MouseUp(MouseButton::Left), driver_->Frames();
        Frame::Run(frameAfter), driver_->Seconds(3);
        return std::remainder(heading() - before, 360.f);
    };
    const float smoothly = turnedOn(kSteps);
    // Without this the comparisons below would also pass if the sphere never turned on at all.
    EXPECT_GT(smoothly, 4);
    EXPECT_NEAR(turnedOn(5), smoothly, 1);
    EXPECT_NEAR(turnedOn(0), smoothly, 1) << "with the press";
    EXPECT_NEAR(turnedOn(kSteps, .5f), smoothly, 1) << "after the release";
}

TEST_F(Details, ADoubleClickOnThePanoramasButtonOpensItAndNothingElse) {
    Publish("All around", {{"pano", "true"}});
    const auto card = OpenGallery();
    // The second tap lands on the same spot when the button has already done its work. On the
    // picture two taps would mean a like, so Liked is checked after the steering has had time to
    // settle.
    DoubleTap(Middle(PartOf(card, "PanoramaButton")));
    ASSERT_EQ(Shown(), card);
    EXPECT_TRUE(card->IsControlMode());
    driver_->Seconds(2);
    EXPECT_FALSE(card->OnlineData()->Liked());
    driver_->Press(Key::Escape);  // from steering
    driver_->Press(Key::Escape);
    EXPECT_TRUE(Arrives("OnlineProjectsView"));
    EXPECT_TRUE(Has(card, "PanoramaButton"));
}

TEST_F(Details, ATurnedDeviceTurnsThePanoramaUntilAFingerTakesOver) {
    struct Held : Native {
        Quat attitude = TurnAbout(kRight, 90);  // upright
        Orientation locked = Orientation::Any;
        std::optional<Quat> Attitude() override { return attitude; }
        void LockOrientation(Orientation orientation) override { locked = orientation; }
    };
    auto native = std::make_unique<Held>();
    // Native::Use takes over the pointer, which is empty after the move. The reference has to be
    // fetched first, and it holds only as long as this Native lives.
    Held& device = *native;
    Native::Use(std::move(native));
    const auto card = OpenDetails(Publish("All around", {{"pano", "true"}}));
    TapPart(card, "PanoramaButton");
    DeviceMotion::EnableGyroscope(true);  // as on a phone
    // Steering by the gyroscope keeps the screen in landscape, and ResetControlMode at the end has
    // to release it. Otherwise the rest of the application would stay locked too.
    EXPECT_EQ(device.locked, Native::Orientation::Landscape);
    const auto& viewer = *card->panoramaCameraController;
    const auto turnLeft = [&](float degrees) {
        // Each turn is multiplied onto the attitude so far, so the calls add up: 30, 5 and 45
        // degrees make the 80 that the last one expects.
        device.attitude = TurnAbout(kForward, degrees) * device.attitude;
        driver_->Seconds(1);
        return std::remainder(viewer.Instance()->Euler().y, 360.f);
    };
    EXPECT_NEAR(turnLeft(30), -30, .1f);

    driver_->DragFrom({640, 10}, {640, 700}, 30);
    driver_->DragFrom({640, 10}, {640, 700}, 30);
    EXPECT_NEAR(turnLeft(5), -30, 1);  // it stays where the finger left it
    EXPECT_GT(viewer.Pitch(), 45);
    // After a small turn the finger's view holds, but a large one gives the view back to the
    // device. Its whole attitude counts then: the heading is -80 and not -30 - 45 = -75, and the
    // pitch from the finger is gone.
    EXPECT_NEAR(turnLeft(45), -80, .1f);
    EXPECT_LT(viewer.Pitch(), 1);
    card->ResetControlMode();
    EXPECT_EQ(device.locked, Native::Orientation::Any);
}

TEST_F(Details, ADesignBecomesOnesOwn) {
    const std::string id = Publish("Calm");
    for (const char* title : {"Bedroom", "Bedroom 1"}) {
        // Two ways lead into the editor, the button and a path, and both have to make a copy.
        // `title` is a plain pointer, so the std::string is needed to compare the text and not the
        // address.
        if (title == std::string("Bedroom")) TapPart(OpenDetails(id), "EditButton");
        else App::Navigate("/HomeAppScreen/EditorAppScreen?id=" + id);
        ASSERT_TRUE(EditorOpens());
        const auto project = ProjectController::Instance()->project;
        EXPECT_EQ(project->title, title);
        project->building->Levels()[0]->Rooms()[0]->Floor()->Furniture().RemoveAt(0);
        // The change gives the editor something to store when it is left. The second round depends
        // on that: its copy is called "Bedroom 1" because "Bedroom" is taken by then.
        ProjectController::Instance()->SetIsModified(true);
        App::Navigate("/HomeAppScreen");
        ASSERT_TRUE(driver_->WaitFor([] { return !ProjectController::Instance() && !App::IsNavigating(); }));
    }
    const auto& mine = MyProjectsStorage::Instance().Projects();
    ASSERT_EQ(mine.size(), 2u);
    // A copy that kept the id of the published design would pass for that design.
    for (const auto& record : mine) EXPECT_NE(record->remoteId, id);
}

TEST_F(Details, WhatWasDeletedSaysSoAndLeavesThePersonWhereTheyAre) {
    const std::string id = Publish("Calm");
    const auto card = OpenGallery();
    const std::string path = App::Path();
    // Deleted at the backend directly, so the application still shows the card and learns of the
    // loss only when it asks for the project.
    AsAda("DELETE", "/accounts/photos/" + id);
    TapPart(card, "EditButton");
    EXPECT_TRUE(Says("This design is no longer there"));
    // What is shown during the wait has to go after a failure too, not only when the editor opens.
    EXPECT_TRUE(driver_->WaitFor([] { return !BigLoadingImage::Enabled(); }));

    NavigatePhoto(id);
    EXPECT_TRUE(Says("The photo can’t be opened"));
    EXPECT_TRUE(driver_->WaitFor([] { return !PleaseWaitPopup::IsShown(); }));
    EXPECT_EQ(App::Path(), path);
}

TEST_F(Details, WhoComesBackFindsTheirPhotoOrGoesFurtherBackWhenItIsGone) {
    const auto photos = SaveFourPhotos();
    const auto comeBackWithout = [&](const Ref<ProjectData>& photo) {
        NavigateMyPhotos();
        EXPECT_TRUE(Arrives("MyPhotosView"));
        // Deleted while the list is in front, so DetailsView meets the change only when the way
        // back leads to it.
        MyProjectsStorage::Instance().Delete(photo, false);
        App::NavigateBack();
    };
    OpenDetails(photos.at(1)->remoteId);
    // Held weakly, so that the test doesn't keep the list alive itself. The last check wants it
    // destroyed once its screen is gone from the way back.
    const WeakRef<Object> list = GetValue<Ref<Object>>(App::CurrentScreen()->parameters, "command");
    comeBackWithout(photos[0]);
    EXPECT_EQ(Shown()->Record(), photos[1]);
    // Now the photo that was being looked at is gone. No neighbour is put in its place; the way
    // back goes one step further, to the screen before.
    comeBackWithout(photos[1]);
    EXPECT_TRUE(Arrives("RoomTypesView"));
    EXPECT_FALSE(log_.Contains("in DetailsView"));
    EXPECT_FALSE(list) << "it would go on following the storage";
}

TEST_F(Details, AListThatChangesOnTheWayThereStillShowsTheTappedPhotoUnlessItIsGone) {
    SaveFourPhotos();
    for (const bool isTappedOne : {false, true}) {
        App::Navigate("/HomeAppScreen?ScreenView=MyPhotosView");
        ASSERT_TRUE(Arrives("MyPhotosView"));
        driver_->Seconds(1);
        const auto tapped = Cards().at(0)->Record(), other = Cards().at(1)->Record();
        driver_->TapAt(Middle(Cards()[0]->ItemTemplate()->Owner()));
        // The deletion has to fall between the tap and the arrival of the new screen. This makes
        // sure that the test really hits that moment.
        ASSERT_TRUE(App::IsNavigating() && !DetailsView::Current());
        auto& storage = MyProjectsStorage::Instance();
        storage.Delete((isTappedOne ? tapped : other).As<ProjectData>(), false);
        driver_->Seconds(3);
        if (isTappedOne) EXPECT_TRUE(Arrives("MyPhotosView"));
        else EXPECT_EQ(Shown()->Record(), tapped);
    }
    EXPECT_FALSE(log_.Contains("in DetailsView"));
}

TEST_F(Details, WhenAPhotoGoesAnotherIsShownWithItsButtons) {
    auto& storage = MyProjectsStorage::Instance();
    const auto photos = SaveFourPhotos();
    OpenDetails(photos.at(3)->remoteId);
    storage.Delete(photos[3], false);  // the last one
    EXPECT_EQ(Shown()->Record(), photos[2]);
    // This moves the shown photo from index 2 to index 1, so the view has to follow the record and
    // not the position.
    storage.Delete(photos[0], false);  // another one
    EXPECT_EQ(Shown()->Record(), photos[2]);
    driver_->TapAt({38, 772});
    EXPECT_TRUE(driver_->WaitFor([] { return !DetailsView::Current(); }));
}

TEST_F(Details, APhotoThatArrivesLeavesTheOneThatIsLookedAtAsItIs) {
    SaveFourPhotos();
    const auto card = OpenDetails("b");
    for (int i = 0; i < 4; i++) driver_->Wheel({0, 1}, middle_), driver_->Seconds(.4f);
    driver_->Seconds(1);
    const float zoom = card->ZoomFactor();
    ASSERT_GT(zoom, 1.2f);
    SavePhoto("e");
    driver_->Seconds(1);
    EXPECT_EQ(Shown(), card);
    // Compared exactly: a card that was filled again for the new photo would be back at its fitted
    // size.
    EXPECT_EQ(card->ZoomFactor(), zoom);

    NavigateMyPhotos();
    EXPECT_TRUE(Arrives("MyPhotosView"));
    App::NavigateBack();
    // The screen may have been built anew on the way back, so the records are compared and not the
    // cards. The list then has to hold the four photos and the new one.
    EXPECT_EQ(Shown()->Record(), card->Record());
    const auto list = GetValue<Ref<Object>>(App::CurrentScreen()->parameters, "command").As<ListCommand>();
    EXPECT_EQ(list->Items().size(), 5u);
}

TEST_F(Details, OnesOwnPhotoIsOfferedOnlyToTheApplicationsThatAreThere) {
    SaveFourPhotos();
    Device::SetKind(Device::Kind::Tablet);
    for (const bool areThere : {true, false}) {
        native_->isAvailable = areThere;
        OpenDetails("a");
        EXPECT_TRUE(driver_->Shows("Save"));
        const auto& buttons = AppScreen::BottomLeftToolbar().ToolbarButtons();
        EXPECT_EQ(std::ranges::count_if(
                      buttons, [](const auto& each) { return each->ItemTemplate()->Owner().IsActiveInHierarchy(); }),
                  areThere ? 2 : 0);
        App::NavigateBack();
        EXPECT_TRUE(driver_->WaitFor([] { return !DetailsView::Current() && !App::IsNavigating(); }));
    }
    // The kind of device is shared by the whole process and would otherwise reach the tests after
    // this one.
    Device::SetKind(Device::Kind::Desktop);
}

TEST_F(Details, ADoubleClickSavesAPhotoOnce) {
    SaveFourPhotos();
    OpenDetails("a");
    native_->pictures = folder_.Get();
    ASSERT_TRUE(driver_->Tap("Save photo"));
    driver_->Seconds(.15f);
    // The second click goes to the same place while the first save may still be under way.
    driver_->TapAt(Input::MousePosition());
    const auto isShown = [](const std::string& call) { return call.starts_with("OpenFolder"); };
    EXPECT_TRUE(driver_->WaitFor([&] { return std::ranges::any_of(native_->calls, isShown); }));
    // Saving ends with a call of "OpenFolder", so the calls tell how often it was done. The two
    // seconds give a second save time to show itself.
    driver_->Seconds(2);
    EXPECT_EQ(std::ranges::count_if(native_->calls, isShown), 1);
}

TEST_F(Details, WhoPublishesIsToldWhatAnAccountIsFor) {
    SaveFourPhotos();
    OpenDetails("a");
    ASSERT_TRUE(driver_->Tap(I18n::Translate("#Publish")));
    driver_->Seconds(.5f);
    driver_->Keep("publish-without-an-account");
    EXPECT_TRUE(driver_->Shows("Sign in to publish your designs"));
    driver_->Press(Key::Return);  // the button that stands out
    driver_->Seconds(.5f);
    EXPECT_TRUE(Contains(OpenedPage(*native_), "/signin/"));
}

TEST_F(Details, WhoCommentsIsToldWhatAnAccountIsFor) {
    const auto card = OpenDetails(Publish("Calm"));
    const auto comment = Make<CommentInfo>(UserProfile::Current().UserTopInfo());
    comment->text = "Nice";
    // Begins as true, so the check at the end passes only if the callback was really called, and
    // with false.
    bool isSent = true;
    SocialApi::SendComment(card->Record(), comment, [&](bool success) { isSent = success; });
    driver_->Seconds(.5f);
    EXPECT_TRUE(driver_->Shows("Sign in to comment"));
    ASSERT_TRUE(driver_->Tap("No, thanks"));
    EXPECT_FALSE(isSent);
}

TEST_F(Details, TheMenuGoesByWhoseItIs) {
    using Choices = std::vector<std::string>;
    const std::string id = Publish("Calm");
    OpenDetails(id);
    EXPECT_EQ(Menu(), Choices{"Report"});
    ASSERT_TRUE(driver_->Tap("Cancel"));

    ASSERT_TRUE(SignInAs(*driver_, Backend(), "Ada"));
    ASSERT_TRUE(driver_->WaitFor([] { return !App::IsNavigating(); }));
    const auto card = OpenDetails(id);
    EXPECT_EQ(Menu(), (Choices{"Don’t let others edit", "Unpublish"}));
    // With the backend gone the change can't be stored. The card must then keep its old state and
    // not show what was merely asked for.
    Backend().Kill();
    ASSERT_TRUE(driver_->Tap("Don’t let others edit"));
    ASSERT_TRUE(driver_->WaitFor(NotificationBox::IsShown));
    EXPECT_TRUE(card->OnlineData()->editable);  // as it still is for everybody
    Backend().Start();
    // Called to open the menu again; its result doesn't matter here. It first waits until the
    // notice of the failure is gone.
    Menu();
    ASSERT_TRUE(driver_->Tap("Don’t let others edit"));
    EXPECT_TRUE(Says("Visit room"));

    const auto unpublished = Shown();
    EXPECT_EQ(Menu(), (Choices{"Let others edit", "Unpublish"}));
    // The first tap takes the choice from the menu, the second the button of the same name that
    // confirms it.
    for (int i = 0; i < 2; i++) {
        ASSERT_TRUE(driver_->Tap("Unpublish"));
        driver_->Seconds(.5f);
    }
    EXPECT_TRUE(driver_->WaitFor([] { return App::Path() == App::HomePage; }));  // nothing is left to show
    EXPECT_FALSE(unpublished->IsPublished()) << "who comes back to it can't like it";
    EXPECT_EQ(Backend().Ask("GET", "/projects/" + id + "/project").status, 404);
}

TEST_F(Details, ANewRoomCanBeginWithADesign) {
    const auto begin = [&] {
        Make<NavigateCreateProject>("bedroom")->Click();
        driver_->Seconds(.5f);
        ASSERT_TRUE(driver_->Tap(I18n::Translate("#FindIdeasTab")));
    };
    begin();  // there is none
    EXPECT_TRUE(Says("No designs of this kind yet"));
    ASSERT_TRUE(Arrives("RoomShapesView"));

    Publish("Calm");
    // The empty answer from the first try could otherwise be used again, and the new design would
    // not be found.
    OnlineProjectsStorage::ClearCache();
    begin();
    ASSERT_TRUE(Arrives("OnlineProjectsView"));
    EXPECT_EQ(ClassName(*App::CurrentScreen()), "OnlineProjectsAppScreen");
    EXPECT_EQ(Cards().size(), 1u);

    // Of the collections only those are offered that have a design.
    Publish("Cosy", {{"furniture", "TwinBed"}});
    OpenGallery();
    // The twin bed brings the second design into the collection for teens. No kitchen was
    // published, so that collection must be missing at the same moment as the other two are there.
    EXPECT_TRUE(driver_->WaitFor([&] {
        return driver_->Find("Teen bedrooms") && driver_->Find("Recent designs") && !driver_->Find("White kitchens");
    }));
}

TEST_F(Details, AForcedKindGoesToRoomsWithoutOneAndToThoseAlone) {
    const auto flat = PackagedHome("Tutorial"), single = PackagedHome("Square");
    const auto& rooms = flat->building->Levels()[0]->Rooms();
    rooms[0]->SetRoomType("");
    // The flat has several rooms, so the forced kind goes only to the one whose kind was emptied;
    // the kitchen keeps its own. A room that is the only one of its home takes the forced kind.
    OpenOnlineProject::ForceRoomType(*flat, "gym"), OpenOnlineProject::ForceRoomType(*single, "gym");
    EXPECT_EQ(rooms[0]->RoomType(), "gym");
    EXPECT_EQ(rooms[1]->RoomType(), "kitchens");
    EXPECT_EQ(single->building->Levels()[0]->Rooms()[0]->RoomType(), "gym");

    rooms[0]->SetRoomType("");
    OpenOnlineProject::ForceRoomType(*flat, RoomTypes::FloorPlan);
    EXPECT_EQ(flat->roomType, RoomTypes::FloorPlan);
    EXPECT_EQ(rooms[0]->RoomType(), "") << "a flat is no kind of room";
}
