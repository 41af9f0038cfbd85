/*
 * Drives saving, sharing, linking and uploading of pictures and projects, and judges each by what
 * it leaves outside the program: files under Exports(), the log in native.calls, and the
 * clipboard. GoOnline puts lambdas in the place of the network hooks; they answer at once and note
 * what they were given in `sent` and `allowed`. Tests that need other timing or a refusal change
 * isAnswering or set a hook of their own. The hooks are static and outlive a test, so the
 * fixture's destructor puts them back.
 */
#include "app/editor/export/ExportFactory.h"
#include "app/editor/export/ExportingEditor.h"
#include "app/editor/export/share/SavePhotoAction.h"
#include "app/editor/export/share/ShareProject.h"
#include "app/editor/export/share/ShareRender.h"
#include "app/editor/export/share/SocialActions.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/home/ProjectLists.h"
#include "app/server/account/UserProfile.h"
#include "app/server/api/ServerAddresses.h"
#include "app/shell/LateAnswer.h"
#include "engine/canvas/InputField.h"
#include "engine/resources/Pictures.h"
#include "support/TestServer.h"

namespace app::test {
namespace {

class Sharing : public ExportingEditor {
protected:
    ~Sharing() override {
        // Some of the lambdas set on these hooks capture the fixture or locals of a test, so one
        // left in place would be called with dangling captures by the next test.
        App::ShareUrl.Reset(), AppSettingsController::BackendUrl.Reset();
        ExportFactory::Upload.Reset(), ShareImageBase::GetShareUrl.Reset(), ShareImageBase::AllowLink.Reset();
        LetBackendSendScenes(false);
        ServerAddresses::Current() = {};
    }
    static void LetBackendSendScenes(bool does) {
        // The settings are handed out as const and shared by the whole process, so this writes
        // through the cast, and the destructor has to set the flag back to false.
        const_cast<AppSettingsInfo&>(AppSettingsController::AppSettingsData()).sendsScenes = does;
    }
    // In the backend's place: each upload gets the next number.
    void GoOnline() {
        App::ShareUrl.Set([] { return "https://share.example"; });
        AppSettingsController::BackendUrl.Set([] { return "http://127.0.0.1:1"; });
        ShareImageBase::GetShareUrl.Set([](const std::string& id) { return "https://share.example/" + id; });
        ShareImageBase::AllowLink.Set([this](const std::string& id, auto done) {
            // Ids are appended without a separator, so comparing `allowed` with one id also shows
            // that permission was asked once. An empty error means yes.
            allowed += id, done(isAnswering ? "" : "#ErrorUnableToFindPhoto");
        });
        ExportFactory::Upload.Set([this](const ExportParameters& parameters, Ref<ProjectData> record, auto done) {
            sent.push_back(parameters);
            // Uploading the open plan brings no record, so one is made from the session; a gallery
            // card brings its own.
            if (!record) record = Session().CreateProjectData();
            // The count is taken after push_back, so the first upload gets "1". The id is written
            // into the record that was passed in, not into a copy.
            record->remoteId = ToText(sent.size());
            done(record, "");
        });
    }
    // With its picture, as a gallery would have it.
    static Ref<GalleryItem> CardOf(const Ref<ProjectData>& record) {
        const auto card = Make<MyProjectsGalleryItem>(record);
        card->SetTexture(Plain({}, 4, 2));
        return card;
    }

    std::vector<ExportParameters> sent;
    std::string allowed;
    bool isAnswering = true;
};

// The empty picture in the middle is skipped but keeps its place, so "a" and "c" become image_0
// and image_2. The second run falls on the same time stamp and gets the suffix _2 instead of
// overwriting. The single picture has no index.
TEST_F(Sharing, SavedPicturesKeepTheirNumbersAndReplaceNothing) {
    OpenPlan();
    int followUps = 0;
    for (const char* first : {"a", "b"})
        SavePhotoAction::Run(
            Names{first, "", "c"}, [&] { followUps++; }, true);
    SavePhotoAction::Run(std::string("d"), nullptr, false);
    // After half a second the message is up while the follow-ups still wait; by one and a half
    // seconds both have run. The third save passes no follow-up, hence two and not three.
    driver.Seconds(.5f);
    EXPECT_TRUE(driver.Shows("The picture is saved"));
    EXPECT_EQ(followUps, 0);
    driver.Seconds(1);
    EXPECT_EQ(followUps, 2);
    const Path album = Exports() / RoomShown().Info().Title();
    EXPECT_EQ(NamesIn(album), (Names{"image_0_2024-03-05_14-07-09.png", "image_0_2024-03-05_14-07-09_2.png",
                                     "image_2024-03-05_14-07-09.jpg", "image_2_2024-03-05_14-07-09.png",
                                     "image_2_2024-03-05_14-07-09_2.png"}));
    // The content shows which run owns the plain name: "b" from the second run must have gone to
    // the _2 file.
    EXPECT_EQ(ReadFile(album / "image_0_2024-03-05_14-07-09.png"), "a");
    EXPECT_EQ(native.calls.back(), "OpenFolder " + album.string());
}

TEST_F(Sharing, ASaveThatFailsIsToldAndNeverFollowedUp) {
    const LogCapture log;
    int followUps = 0;
    SavePhotoAction::Run(
        Names{"", ""}, [&] { followUps++; }, true);
    EXPECT_TRUE(log.Contains("snapshots are empty in SavePhotoAction"));
    // With nothing to save the follow-up runs straight away, before any time passes. The exchange
    // sets the counter back to zero, so the last check counts just the saves below.
    EXPECT_EQ(std::exchange(followUps, 0), 1);

    // A plain file at the folder's path keeps the folder from being made, which forces a real
    // write error.
    WriteFile(Exports(), "a file in the folder's place");
    SavePhotoAction::Run(
        std::string("a"), [&] { followUps++; }, true);
    driver.Seconds(2);
    EXPECT_TRUE(driver.Shows("Couldn’t save to"));
    EXPECT_EQ(native.calls, Names());

    DeleteFileOrFolder(Exports());
    // Once the obstacle is gone saving works again, also with a null follow-up. The two seconds
    // here also show that the failed save's follow-up was not merely late.
    SavePhotoAction::Run(std::string("a"), nullptr, true);
    driver.Seconds(2);
    EXPECT_EQ(NamesIn(Exports()).size(), 1u);
    EXPECT_EQ(followUps, 0);
}

TEST_F(Sharing, APhoneUsesItsSheetOrElseSaves) {
    // The using declaration makes SharePictures callable from the test.
    struct Sharer : ShareImageBase {
        using ShareImageBase::SharePictures;
    };
    Device::SetKind(Device::Kind::Phone);
    const auto sharer = Make<Sharer>();
    sharer->SharePictures({"a", "", "c"});
    Make<ShareLink>("https://a.example")->Click();
    FacebookAction::Run("jpeg", "#tag", nullptr), InstagramAction::Run("jpeg", "#tag", nullptr);
    TwitterAction::Run("a&b #c", nullptr);
    // Each share is logged as text, number of files and target app, so "Share  2 " is no text, two
    // files and no particular app. The tag reaches Facebook but is left out for Instagram. In the
    // tweet "&" and "#" must be escaped, or they would end the text parameter.
    EXPECT_EQ(native.calls,
              (Names{"Share  2 ", "Share https://a.example 0 ", "Share #tag 1 com.facebook.katana",
                     "Share  1 com.instagram.android", "Open https://twitter.com/intent/tweet?text=a%26b%20%23c"}));
    // The file name keeps the index in the list: the third picture is shared2.jpg although just
    // two were shared.
    EXPECT_EQ(ReadFile(CacheFolder() / "shared2.jpg"), "c");
    EXPECT_EQ(NamesIn(Exports()), Names());

    // Without a native sheet the same call falls back to saving into Exports().
    native.isAvailable = false;
    sharer->SharePictures({"a"});
    EXPECT_EQ(NamesIn(Exports()).size(), 1u);
}

TEST_F(Sharing, TheMenuOffersWhatCanBeDone) {
    // Opens the menu, lists the words it shows in a fixed order and closes it again, so that the
    // next call starts from a closed menu and results compare as plain text.
    const auto offers = [&] {
        Tap(ButtonOf("ShowExportMenu"));
        std::string found;
        for (const char* word : {"picture", "floor plan", "PDF", "link", "3D scene"})
            if (driver.Shows(word)) found += Concat(word, ";");
        Tap("Cancel");
        return found;
    };
    OpenPlan();
    EXPECT_EQ(offers(), "picture;floor plan;");
    GoOnline(), Settings::SetIsDebug(true);
    EXPECT_EQ(offers(), "picture;floor plan;PDF;link;");
    LetBackendSendScenes(true);
    EXPECT_EQ(offers(), "picture;floor plan;PDF;link;3D scene;");

    Tap(ButtonOf("ShowExportMenu")), Tap("Send as a 3D scene", 2);
    driver.Type("me@home.example");
    Tap("Send", 2);
    // An assertion, because the next line reads sent[0].
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_TRUE(sent[0].isSend3DsMaxProject && !sent[0].isPublic && sent[0].sceneXml.starts_with("<Scene"));
}

// A view from inside the kitchen must be uploaded with that room type, and one from above it must
// not. Two storeys are used because the room has to be looked up on the storey being viewed.
TEST_F(Sharing, APhotoFromWithinARoomIsOfItsKindOnEachStorey) {
    const auto project = PlanOfRooms();
    project->building->Levels().Add(PlanOfRooms()->building->Levels()[0]);
    for (const auto& level : project->building->Levels()) level->Rooms()[0]->SetRoomType(RoomTypes::Kitchen);
    Open3D(project);
    // Upload is not replaced here, so the real request goes to this local server, which gives
    // every request the same id. It has to live until the last answer is in.
    const TestServer backend([](const auto&) { return TestServer::Answer{.body = R"({"_id": "a"})"}; });
    ServerAddresses::Current() = backend.Url("");
    for (const auto& level : project->building->Levels()) {
        auto& shown = *AbstractController::For<LevelController>(level);
        BaseEditorView::SetViewLevel(shown);
        BaseEditorView::Current()->SetViewRoom(RoomSearch::GetRoomByPosition({2, 0, 2}, shown));
        // Heights are measured from the storey's own floor: 1.6 is expected to count as inside the
        // room, 3.5 as above it.
        for (const float height : {1.6f, 3.5f}) {
            Look({2, shown.GetAltitude() + height, 1}, {2, shown.GetAltitude(), 3});
            // Declared inside the loop, so that the wait below can't be satisfied by the record of
            // the round before.
            Ref<ProjectData> record;
            ExportFactory::SendToServer({.exportType = ExportType::Link}, nullptr,
                                        [&](Ref<ProjectData> sent, const std::string&) { record = sent; });
            ASSERT_TRUE(driver.WaitFor([&] { return record != nullptr; }));
            EXPECT_EQ(record->roomType == RoomTypes::Kitchen, height < 3) << shown.LevelIndex() << ", " << height;
        }
    }
}

TEST_F(Sharing, ASceneGoesToOnesOwnAddressUntilAnotherIsTyped) {
    OpenPlan(), GoOnline(), LetBackendSendScenes(true);
    UserProfile::Current().email = "own@home.example";
    // Sends once through the dialog, checks the address offered in the field, and answers what is
    // remembered afterwards.
    const auto send = [&](const char* offered, const char* typed) {
        Tap(ButtonOf("ShowExportMenu")), Tap("Send as a 3D scene", 2);
        InputField& field = *Canvas::PopupLayer().Owner().GetBelow<InputField>();
        EXPECT_EQ(field.Text(), offered);
        field.SetText(typed);
        Tap("Send", 10);
        return UserProfile::ExportCustomEmail();
    };
    EXPECT_EQ(send("own@home.example", "builder@work.example"), "builder@work.example");
    // Typing the profile's own address clears the remembered one instead of storing a copy, so a
    // later change of the profile will show.
    EXPECT_EQ(send("builder@work.example", "own@home.example"), "") << "it follows the profile again";
}

TEST_F(Sharing, AProjectIsUploadedForEachLinkAndARenderIsNot) {
    OpenPlan();
    const auto project = NewRender(Plain({})), render = NewRender(Plain({}));
    // Both start as renders. Status None makes the first count as a project, and the known id
    // makes the second one already uploaded.
    project->renderingStatus = RenderingStatus::None, render->remoteId = "known";
    Store(project), Store(render);
    GoOnline();
    const auto list = Make<MyProjectList>(false);
    // The project comes twice and gets a new number each time, "1" then "2"; the render keeps the
    // id it had.
    for (const auto& [record, id] : {std::pair(project, "1"), {project, "2"}, {render, "known"}}) {
        Make<ShareProject>(list, false, CardOf(record))->Click();
        driver.Seconds(1);
        EXPECT_EQ(bool(driver.Shows("Share as a picture")), record == render);
        Tap("Share a link", 2);
        EXPECT_EQ(native.clipboard, Concat("https://share.example/", id));
        // GoOnline gives a loopback backend but a public share address, so the warning has to
        // follow the link and not the backend.
        EXPECT_FALSE(driver.Shows("It opens on this computer only"));
        Tap("Open it");
        EXPECT_EQ(native.calls.back(), "Open " + native.clipboard);
    }
    // Three ways to write this computer's own address; in the last, the colons inside the brackets
    // are not a port.
    for (const char* link : {"http://127.0.0.1:8080/all/project/1", "http://localhost/1", "http://[::1]:80"}) {
        Make<ShareLink>(link)->Click();
        driver.Seconds(1);
        EXPECT_TRUE(driver.Shows("It opens on this computer only")) << link;
        EXPECT_FALSE(ShareProfileCommand::IsVisible({"ada", "Ada", link}));
        Tap("Cancel");
    }
    // The stub wrote an id into the record it was handed, yet the listed project has none, which
    // is why its second link meant a second upload.
    EXPECT_EQ(project->remoteId, "");
    EXPECT_EQ(allowed, "known") << "it may have been taken out of the gallery";

    // The clipboard still holds the last link, so it is emptied before the refusal is tried.
    isAnswering = false, native.clipboard = "";
    Make<ShareProject>(list, false, CardOf(render))->ShareLink();
    driver.Seconds(1);
    EXPECT_EQ(native.clipboard, "");
    EXPECT_TRUE(driver.Shows("The photo couldn’t be found."));

    std::function<void(const std::string&)> answer;
    // Holds the answer back, so that the test can drop the waiting action first and deliver the
    // answer afterwards.
    ShareImageBase::AllowLink.Set([&](const std::string&, auto done) { answer = done; });
    Make<ShareProject>(list, false, CardOf(render))->ShareLink();
    LateAnswer::Drop();  // the person goes elsewhere
    answer("");
    driver.Seconds(1);
    EXPECT_EQ(native.clipboard, "");

    // With the real upload back in place the action has to report the missing connection and open
    // nothing.
    ExportFactory::Upload.Reset(), native.calls.clear();
    Make<ShareProject>(list, false, CardOf(project))->ShareLink();
    driver.Seconds(2);
    EXPECT_TRUE(driver.Shows("No internet connection"));
    EXPECT_EQ(native.calls, Names());
    list->Dispose();
}

TEST_F(Sharing, ALinkThatNobodyWaitsForAnyMoreOpensNothing) {
    OpenPlan();
    GoOnline();
    const auto project = NewRender(Plain({}));
    project->renderingStatus = RenderingStatus::None;
    Store(project);
    std::function<void()> answer;
    // Keeps the finished upload in `answer`. The lambda copies record and done, as it runs long
    // after this call has returned.
    ExportFactory::Upload.Set([&](const ExportParameters&, Ref<ProjectData> record, auto done) {
        record->remoteId = "1";
        answer = [=] { done(record, ""); };
    });
    const auto list = Make<MyProjectList>(false);
    // The cancelled round goes first while the clipboard is still empty; after the other round a
    // link would be left in it.
    for (const bool waits : {false, true}) {
        Make<ShareProject>(list, false, CardOf(project))->ShareLink();
        driver.Seconds(20);
        if (!waits) Tap("Cancel");
        answer();
        driver.Seconds(1);
        EXPECT_EQ(native.clipboard, waits ? "https://share.example/1" : "");
    }
    list->Dispose();
}

// Walks through the gallery itself: the share button does nothing while two photos are ticked, and
// with one ticked it saves that one.
TEST_F(Sharing, OneTickedPanoramaIsSavedWholeAndAsAPanorama) {
    OpenPlan();
    for (const char* title : {"Round", "Other"}) {
        const auto render = NewRender(Plain({1, 0, 0, 1}, 1200, 600));
        render->title = title, render->isPanoramaRender = true;
        Store(render);
    }
    App::Navigate("/HomeAppScreen?ScreenView=MyProjectsView&no_tabs=false");
    driver.Seconds(2);
    for (const char* step : {"My photos", "Edit", "Round", "Other"}) Tap(step);
    driver.Tap(ButtonOf("ShareProject")), driver.Seconds(1);
    EXPECT_EQ(NamesIn(Exports()), Names()) << "two are ticked";

    // A second tap on the card takes its tick away and leaves "Round" alone.
    Tap("Other");
    const Button* share = driver.Find(ButtonOf("ShareProject"))->Get<Button>();
    ASSERT_TRUE(driver.WaitFor([&] { return share->IsInteractable(); })) << "once the card has its picture";
    Tap(ButtonOf("ShareProject"));
    ASSERT_TRUE(driver.WaitFor([&] { return !NamesIn(Exports()).empty(); }));
    // With -s3 exiftool prints bare values, one to a line, in the order asked for. A width of 1200
    // shows that the 1200 by 600 picture was not made smaller.
    EXPECT_EQ(OutputOf({"exiftool", "-s3", "-ProjectionType", "-FullPanoWidthPixels", "-FileType",
                        Exports() / NamesIn(Exports())[0]}),
              "equirectangular\n1200\nJPEG\n");
}

TEST_F(Sharing, RendersArePostedAndSaved) {
    OpenPlan();
    Names done;
    // Declared after `done`, so it stops listening before the list it writes to is destroyed.
    const Subscription listening = RenderSharing::Done.Subscribe([&](std::string what) { done.push_back(what); });
    Device::SetKind(Device::Kind::Tablet);
    for (const bool isPanorama : {false, true}) {
        Make<ShareRenderOnInstagram>(Plain({}), isPanorama)->Click();
        driver.Seconds(1);
        // The picture is 40 by 20. Posted as a panorama it keeps that shape, otherwise it comes
        // out as a 20 by 20 square. A missing file reads as empty and fails the comparison.
        EXPECT_EQ(Pictures::SizeOf(ReadFile(CacheFolder() / "shared.jpg").value_or("")),
                  Vec2(isPanorama ? 40 : 20, 20));
    }
    const auto render = Store(NewRender(Plain({})));
    const auto save = Make<SaveRenderedPhoto>(nullptr, CardOf(render));
    ASSERT_TRUE(save->Visible());
    save->Click();
    // Two posts and one save make three reports; waiting for the third means that the file can be
    // read below.
    ASSERT_TRUE(driver.WaitFor([&] { return done.size() == 3; }));
    EXPECT_EQ(done, (Names{"ShareRenderOnInstagram", "ShareRenderOnInstagram", "SaveImage"}));
    EXPECT_EQ(Pictures::SizeOf(*ReadFile(Exports() / NamesIn(Exports()).at(0))), Vec2(40, 20));
    render->published = true, render->remoteId = "7";
    EXPECT_FALSE(save->Visible());
}

}  // namespace
}  // namespace app::test
