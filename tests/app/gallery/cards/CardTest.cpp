// A design's card in a list.

#include "app/editor/export/share/ExportFolder.h"
#include "app/editor/export/share/ShareProject.h"
#include "app/gallery/cards/InviteFromFacebook.h"
#include "app/gallery/cards/MyProjectsGalleryItem.h"
#include "app/gallery/cards/WithDesigns.h"
#include "app/gallery/data/OnlineProjectData.h"
#include "app/gallery/screens/DetailsView.h"
#include "app/home/ProjectLists.h"
#include "app/social/comments/CommentsPopup.h"
#include "app/social/profile/InviteFriendController.h"
#include "app/ui/GuiUtils.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"

using namespace app;

using Card = WithDesigns;

TEST_F(Card, IsLikedKeptAndFollowsTheUnit) {
    Start(Backend().Url());
    const std::string id = Publish("Calm");
    const auto card = OpenGallery();
    EXPECT_TRUE(driver_->Shows("Ada"));
    // Whichever unit is set at the start, the area must read differently after the switch.
    const std::string area = PartOf(card, "AreaText").Get<Label>()->Text();
    GuiUtils::SetUseInches(!GuiUtils::UseInches());
    EXPECT_NE(PartOf(card, "AreaText").Get<Label>()->Text(), area);

    // The width of the picture tells which plan has come: 360 with inches, 300 without. Waiting
    // for a texture alone would accept the one shown before.
    const auto showsPlan = [&] {
        const int width = GuiUtils::UseInches() ? 360 : 300;
        return driver_->WaitFor([&] { return card->GetTexture() && card->GetTexture()->Width() == width; });
    };
    TapPart(card, "ViewButton");
    ASSERT_TRUE(showsPlan());
    // The unit changes while the plan is open, and the card has to fetch the other plan by itself.
    GuiUtils::SetUseInches(!GuiUtils::UseInches());
    ASSERT_TRUE(showsPlan());
    native_->pictures = folder_ / "pictures";
    Make<ShareProject>(Make<MyProjectList>(false), false, card)->SharePhoto();
    EXPECT_TRUE(driver_->WaitFor([] {
        const auto saved = ListFiles(ExportFolder::Get(), true);
        // A height of 200 tells the plan from the design's other picture. A file that can't be
        // read counts as empty and the wait goes on.
        return !saved.empty() && Pictures::SizeOf(ReadFile(saved[0]).value_or("")).y == 200;
    })) << "the plan is shared";

    const auto likes = [&] { return PartOf(card, "LikeButtonText").GetBelow<Label>()->Text(); };
    // The heart can't be pressed while its request is under way, so being able to press it again
    // means that the server has answered or the request has failed.
    const auto isAnswered = [&] { return PartOf(card, "LikeButtonImage").Get<Button>()->IsInteractable(); };
    TapPart(card, "LikeButtonImage");
    // The count goes up at once, before the answer; the server's own count is compared after it.
    EXPECT_EQ(likes(), "1");
    ASSERT_TRUE(driver_->WaitFor(isAnswered));
    EXPECT_EQ(AsAda("GET", "/projects/list?ids=" + id)[0]["visibility"]["likesCount"], 1);

    // The first tap moves the card's contents, and the second then falls on another part. It must
    // neither open the details nor take the mark back.
    DoubleTap(Middle(PartOf(card, "FavoritesButton")));
    driver_->Seconds(1);
    EXPECT_FALSE(DetailsView::Current()) << "the card's picture has come to that place";
    EXPECT_EQ(Profile().FavoritesProjectsIds(), std::vector{id});
    EXPECT_TRUE(driver_->Shows("Added to Saved ideas"));

    for (const auto& line : log_.Lines()) EXPECT_FALSE(Contains(line.text, "unable load")) << line.text;

    // With the server gone the heart is taken back on the card first; when the request fails the
    // count has to return to 1.
    Backend().Kill();
    TapPart(card, "LikeButtonImage");
    ASSERT_TRUE(driver_->WaitFor(isAnswered));
    EXPECT_EQ(likes(), "1");  // the server hasn't heard that it was taken back

    Backend().Start();
    App::CurrentScreen()->SetCurrentView("SavedIdeasView");
    ASSERT_TRUE(driver_->WaitFor([&] { return Cards().size() == 1 && Cards()[0]->id == id; }));
}

TEST_F(Card, KeptOnesAreThoseOfWhoLooks) {
    Start(Backend().Url());
    Publish("Calm");
    ASSERT_TRUE(SignInAs(*driver_, Backend(), "Grace"));
    driver_->Seconds(6);
    const auto card = OpenGallery();
    TapPart(card, "FavoritesButton");
    TapPart(card, "InputArea");
    driver_->Type("What bullshit");
    TapPart(card, "Send");
    ASSERT_TRUE(driver_->WaitFor([&] { return card->OnlineData()->comments.size() == 1; }));
    // These words are typed but not sent, so that signing out finds a draft in the field.
    TapPart(card, "InputArea");
    driver_->Type("Mine");
    const auto isMarked = [&] { return driver_->Shows("Added to Saved ideas"); };
    ASSERT_TRUE(isMarked());
    UserProfile::SignOut();
    EXPECT_TRUE(driver_->WaitFor([&] { return !isMarked(); }));
    EXPECT_EQ(PartOf(card, "InputField").Get<InputField>()->Text(), "") << "nobody sends another one's words";
    EXPECT_TRUE(card->OnlineData()->comments.empty()) << "nor is taken for who wrote them";
    // The same person signs in again and the mark returns to the same card, without the gallery
    // being opened anew.
    ASSERT_TRUE(SignInAs(*driver_, Backend(), "Grace"));
    EXPECT_TRUE(driver_->WaitFor(isMarked));
    App::CurrentScreen()->SetCurrentView("SavedIdeasView");
    ASSERT_TRUE(driver_->WaitFor([] { return Cards().size() == 1; }));
    // The view of saved ideas stays open through signing out and in, so it has to empty and fill
    // by itself.
    UserProfile::SignOut();
    EXPECT_TRUE(Says("No ideas saved"));
    EXPECT_TRUE(Cards().empty());
    ASSERT_TRUE(SignInAs(*driver_, Backend(), "Grace"));
    EXPECT_TRUE(driver_->WaitFor([] { return Cards().size() == 1; }));
}

TEST_F(Card, TwoTapsLikeItOnlyOnItsPicture) {
    Start(Backend().Url());
    Publish("Calm");
    const auto card = OpenGallery();
    // Taken once, so that the blocked and the free double tap below fall on the very same pixels.
    const Vec2 picture = Middle(PartOf(card, "ProjectItem"));
    // Tells whether the card is liked two seconds later, so that a like that comes late would be
    // noticed too.
    const auto likes = [&](Vec2 pixels) {
        DoubleTap(pixels);
        driver_->Seconds(2);
        return card->OnlineData()->Liked();
    };
    EXPECT_FALSE(likes(Middle(PartOf(card, "ViewButton"))));  // to the plan and back
    // The two taps have switched the view twice; the picture has to be back before its place is
    // tapped.
    ASSERT_TRUE(driver_->WaitFor([&] { return bool(card->GetTexture()); }));

    // An image over the whole popup layer lies above the card and takes the taps, though the card
    // is still where it was.
    Rectangle& sheet = *Rectangle::Create("Sheet", &Canvas::PopupLayer().Owner());
    sheet.Fill();
    sheet.Owner().Add<Image>();
    EXPECT_FALSE(likes(picture));
    sheet.Owner().Destroy();
    EXPECT_TRUE(likes(picture));
}

TEST_F(Card, ShowsTheOldestCommentAndTakesANewOne) {
    Start(Backend().Url());
    const std::string id = Publish("Calm");
    Comment(id, "<b>First</b>");
    ASSERT_TRUE(SignInAs(*driver_, Backend(), "Grace"));
    driver_->Seconds(6);
    const auto card = OpenGallery();
    EXPECT_TRUE(Has(card, "Comments"));
    // The single comment is on the card already, so there are no more to offer.
    EXPECT_FALSE(Has(card, "ShowAllCommentButton"));

    TapPart(card, "InputArea");
    // Blanks alone are not a comment: Send leaves the count at one.
    driver_->Type("   ");
    TapPart(card, "Send");
    driver_->Seconds(.3f);
    EXPECT_EQ(card->OnlineData()->comments.size(), 1u);
    TapPart(card, "InputArea");
    driver_->Type("Lovely");
    for (int i = 0; i < 2; i++) TapPart(card, "ProjectItem"), driver_->Seconds(.5f);  // the first one ends the typing
    ASSERT_TRUE(Arrives("DetailsView"));
    // The unsent words have to survive the way to the details and back.
    App::NavigateBack();
    ASSERT_TRUE(Arrives("OnlineProjectsView"));
    driver_->Seconds(.5f);
    // Trimmed, because the blanks typed earlier may still stand before the word.
    ASSERT_EQ(Trimmed(PartOf(card, "InputField").Get<InputField>()->Text()), "Lovely");
    TapPart(card, "Send");
    ASSERT_TRUE(driver_->WaitFor([] { return PopupsManager::IsShown<CommentsPopup>(); }));
    EXPECT_EQ(AsAda("GET", "/projects/list?ids=" + id)[0]["comments"].size(), 2u);
    // Two comments, one of them on the card, leave one more.
    EXPECT_EQ(PartOf(card, "ShowAllCommentButton").GetBelow<Label>()->Text(), "More comments (1)");

    // Refreshing takes a comment in another language out of the card's data, so one of the two is
    // left.
    card->OnlineData()->comments[0]->lang = "ja";
    card->Refresh();
    EXPECT_EQ(card->OnlineData()->comments.size(), 1u);
}

TEST_F(Card, SaysThatItsPictureFailedAndTriesAgainQuietly) {
    // The server's handler holds this by reference, so setting it to true later turns the answers
    // from errors into pictures.
    bool isThere = false;
    TestServer pictures([&](const TestServer::Request&) {
        return isThere ? TestServer::Answer{Jpeg(64, 48)} : TestServer::Answer{"", 500};
    });
    Start(Backend().Url());
    const auto record = Make<OnlineProjectData>("1", nullptr);
    record->mediumUrl3D = pictures.Url("/small.jpg");
    const auto card = Make<ProjectGalleryItem>(record);
    auto* gallery = UIGalleryBase::Create<UISlideShow>(Canvas::PopupLayer().Owner());
    gallery->SetContents({card});
    ASSERT_TRUE(driver_->WaitFor([&] { return Has(card, "Failure"); }));
    EXPECT_FALSE(Has(card, "Spinner"));
    // The card asks again without a tap; four requests show that it doesn't give up after the
    // first failure.
    ASSERT_TRUE(driver_->WaitFor([&] { return pictures.Requests().size() == 4; }));
    EXPECT_FALSE(NotificationBox::IsShown());

    isThere = true;
    // Again nothing is tapped: one of the card's own later tries finds the picture.
    ASSERT_TRUE(driver_->WaitFor([&] { return bool(card->GetTexture()); }));
    EXPECT_FALSE(Has(card, "Failure"));

    // A picture that comes after its cell has gone is dropped.
    record->mediumUrl3D = pictures.Url("/other.jpg");
    card->Reload();
    // The gallery is disposed only once the request has reached the server, so an answer is under
    // way to a cell that is gone.
    ASSERT_TRUE(driver_->WaitFor([&] { return pictures.Requests().back().path == "/other.jpg"; }));
    gallery->Dispose();
    // Leaves time for that answer to arrive; checked at once, the card would have no texture in
    // any case.
    driver_->Seconds(1);
    EXPECT_FALSE(card->GetTexture());
}

TEST_F(Card, TellsItsDate) {
    // Noon on 3 January makes the cases sure: 30 hours back is six in the morning of the 2nd, and
    // three days back is 31 December 2029, which needs its year.
    now_ = Clock::ToUtc(Clock::Join({2030, 1, 3, 12}));
    Start("");
    const auto record = Make<OnlineProjectData>("1", nullptr);
    const int64_t minute = 60 * Clock::kTicksPerSecond;
    // Created nine days ago, so a caption that went by this date instead of the update couldn't
    // say "Just now" or "yesterday".
    record->created = Clock::LocalNow() - 9 * Clock::kTicksPerDay;
    // The first case lies a minute in the future, as when two clocks differ, and counts as now.
    for (const auto& [ago, text] : {std::pair(-minute, "Just now"),
                                    {3 * minute, "Just now"},
                                    {30 * 60 * minute, "yesterday"},
                                    {3 * Clock::kTicksPerDay, "2029"}}) {
        record->updated = Clock::LocalNow() - ago;
        // The caption may hold more than the date, so just a part is looked for. The predicate
        // form prints both texts when it fails.
        EXPECT_PRED2([](auto whole, auto part) { return Contains(whole, part); }, CardSocial::GetDateCaption(*record),
                     text);
    }
}

TEST_F(Card, InvitingFriendsEarnsPointsOnce) {
    Start("");
    // Stays empty until the callback has run, which tells "not sent" from "not answered".
    std::optional<bool> sent;
    const auto invite = Make<InviteFromFacebook>([&](bool isSent) { sent = isSent; });
    PretendSignedIn();
    EXPECT_FALSE(invite->Visible());
    const int before = Profile().skills;
    invite->OnFacebookCallback({.isCancelled = true});
    EXPECT_EQ(sent, false);
    // Not cancelled, but with no friends named: that earns nothing either.
    invite->OnFacebookCallback({});
    EXPECT_EQ(Profile().skills, before);
    invite->OnFacebookCallback({.values = {{"to", "1,2,3"}}});
    EXPECT_EQ(sent, true);
    // Five points for the whole invitation to three friends, not for each of them.
    EXPECT_EQ(Profile().skills, before + 5);
    // Friend 3 was invited before, so 1, 2, 3 and 4 make four and not five.
    invite->OnFacebookCallback({.values = {{"to", "3,4"}}});
    EXPECT_EQ(InviteFriendController::GetInvitedFriends().size(), 4u) << "for the reward, each friend once";
}

TEST_F(Card, OfAProjectKnowsWhetherItsPictureIsFromOutside) {
    const TemporaryFolder folder;
    const auto record = Make<ProjectData>();
    record->directoryPath = folder.Get();
    // A plan counts as outside. A panorama does when it looks straight down, at 90, or when its
    // zoom offset is negative, as with -1. The walk has that same offset and is still inside, so
    // the offset counts for the panorama alone.
    for (const auto& [view, tilt, zoom, isFromOutside] : {std::tuple("Plan2DView", 0, 0, true),
                                                          {"PanoramaView", 90, 0, true},
                                                          {"PanoramaView", 5, 0, false},
                                                          {"PanoramaView", 5, -1, true},
                                                          {"WalkView", -20, -1, false}}) {
        WriteFile(record->GetProjectPath(), Concat("<Project ViewName=\"", view, "\"><CameraPosition VerticalAngle=\"",
                                                   tilt, "\" ZoomDistanceOffset=\"", zoom, "\"/></Project>"));
        // A new card in each round, as the file under the same path has just been rewritten. There
        // is no cell here: Load(nullptr) is enough to read the view.
        const auto card = Make<MyProjectsGalleryItem>(record);
        card->Load(nullptr);
        EXPECT_EQ(card->IsFromOutside(), isFromOutside) << view << ' ' << tilt << ' ' << zoom;
    }
}

TEST_F(Card, OfAProjectGrowsOlderWhileItIsLookedAt) {
    Start("");
    const auto record = Make<ProjectData>();
    record->updated = now_ - 5 * Clock::kTicksPerSecond;
    const auto card = Make<MyProjectsGalleryItem>(record);
    const auto cell = Templates::Instantiate(card->ItemTemplateName(), &Canvas::PopupLayer().Owner());
    card->Load(Rectangle::Of(cell.Get()));
    const auto* note = cell->Find("Note")->Get<Label>();
    EXPECT_EQ(note->Text(), "5 seconds ago");
    // The clock jumps an hour, but the note changes only when the card renews it, for which the 20
    // seconds of frames leave time. The card isn't loaded again.
    PassSeconds(3600);
    driver_->Seconds(20);
    EXPECT_EQ(note->Text(), "an hour ago");
    // The card lets go of its cell before the cell is destroyed. The frames that follow would show
    // a renewal that still reaches for the note.
    card->Unload();
    cell->Destroy();
    driver_->Seconds(20);
}

TEST_F(Card, OfAPhotoShowsAllOfAPlanThatIsHigherThanWide) {
    const TemporaryFolder folder;
    const auto record = Make<ProjectData>();
    record->directoryPath = folder.Get();
    // Being rendered makes this record a photo; the next test leaves it out and so looks at a
    // project.
    record->renderingStatus = RenderingStatus::Complete;
    // The panorama at 90 looks down like a plan but is cropped all the same; only the plan view is
    // shown whole.
    for (const auto& [view, tilt, isWhole] :
         {std::tuple("Plan2DView", 0, true), {"WalkView", 0, false}, {"PanoramaView", 90, false}}) {
        WriteFile(record->GetProjectPath(),
                  Concat("<Project ViewName=\"", view, "\"><CameraPosition VerticalAngle=\"", tilt, "\"/></Project>"));
        const auto card = Make<MyProjectsGalleryItem>(record);
        const auto cell = Templates::Instantiate(card->ItemTemplateName(), &Canvas::PopupLayer().Owner());
        card->Load(Rectangle::Of(cell.Get()));
        card->SetTexture(Make<Texture>(40, 64));
        // The texture has just been set; without this the sizes read below would be those of the
        // layout before it.
        Layout::Now();
        const SceneObject& picture = *cell->Find("2-Foreground");
        const float height = Rectangle::Of(&picture)->ScreenRect().height,
                    room = Rectangle::Of(picture.Parent())->ScreenRect().height;
        // One pixel is allowed for rounding. A picture that is cropped reaches beyond its parent
        // by more than that.
        EXPECT_EQ(height < room + 1, isWhole) << view;
        card->Unload();
        cell->Destroy();
    }
}

// Others are, on a screen that is less wide than they are.
TEST_F(Card, OfAPlanIsNotEnlarged) {
    const TemporaryFolder folder;
    const auto record = Make<ProjectData>();
    record->directoryPath = folder.Get();
    for (const auto& [view, isEnlarged] : {std::pair("Plan2DView", false), {"WalkView", true}}) {
        WriteFile(record->GetProjectPath(), Concat("<Project ViewName=\"", view, "\"/>"));
        const auto card = Make<MyProjectsGalleryItem>(record);
        const auto cell = Templates::Instantiate(card->ItemTemplateName(), &Canvas::PopupLayer().Owner());
        card->Load(Rectangle::Of(cell.Get()));
        // As high as the screen and twice as wide, so the picture is wider in shape than any
        // screen the test runs on and would have to be enlarged to fill the height.
        card->SetTexture(Make<Texture>(2 * Device::Width(), Device::Height()));
        // A scale above 1 is the enlargement; the plan keeps its scale, so that nothing of it is
        // cut off.
        EXPECT_EQ(cell->Find("2-Foreground")->LocalScale().x > 1, isEnlarged) << view;
        card->Unload();
        cell->Destroy();
    }
}
