// The main screens on a small phone, in five languages; with ALL_LANGUAGES=1 in every one. PICTURES=folder shows
// each screen.

#include <gtest/gtest.h>

#include <set>

#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/scene/AbstractController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/home/menu/MainMenuController.h"
#include "app/languages/Proofreader.h"
#include "app/server/SignInAs.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/start/Application.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "app/ui/Screens.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "backend/People.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Settings.h"
#include "document/model/Project.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Frame.h"
#include "engine/resources/Resources.h"

namespace app {
namespace {

// 375 x 667 units.
const Screen kUpright{"upright", Device::Kind::Phone, 375, 667, 164, {0, 0, 375, 667}};
const Screen kTurned{"turned", Device::Kind::Phone, 667, 375, 164, {0, 0, 667, 375}};

// One run of the tour. The screen is a pointer to one of the constants above, so {"de"} alone
// means German on the upright phone.
struct Tourist {
    const char* language;
    const Screen* screen = &kUpright;
};

// The helpers throw when they can't go on, which leaves the test from any depth, and gtest reports
// it as a failure. Flaws in texts only add failures, so one run tells about all the places it
// reaches.
class PhoneTour : public testing::TestWithParam<Tourist> {
protected:
    void SetUp() override {
        if (!Resources::Has("NewProjects/Tutorial/metadata")) GTEST_SKIP() << "the package isn't made";
        Input::SetMouseIsFinger(true);
    }
    void TearDown() override {
        application_.reset();
        Input::SetMouseIsFinger(false);
    }
    void Start(const std::string& server = "", bool firstSteps = false) {
        application_.emplace(Surroundings{.folder = folder_.Get(),
                                          .native = std::make_unique<RecordingNative>(),
                                          .seed = 7,
                                          .server = server,
                                          .firstSteps = firstSteps});
        // Otherwise the welcome would come before the home screen; only the test of the first
        // steps wants it.
        if (!firstSteps) Settings::OnboardingIsShowed.Set(true);
        Rest();
    }

    // Until no screen is on its way and what slides has arrived.
    void Rest() {
        // Eight rounds of an eighth of a second make at least one second of frames. A navigation
        // that begins during one round is waited for in the next.
        for (int i = 0; i < 8; i++) {
            Await([] { return App::CurrentScreen() && !App::IsNavigating() && !PleaseWaitPopup::IsShown(); });
            Frame::Run(.125f);
        }
    }
    void Await(const std::function<bool()>& condition) {
        // The texts on the screen go into the message, since they tell where the tour got stuck.
        if (!driver_.WaitFor(condition)) throw std::runtime_error("it stays at " + Join(driver_.Texts(), " | "));
    }
    // A key, a name, or "-Name" for the button of that command.
    std::string Named(const std::string& what) const {
        // An object of that name goes first, and otherwise the words are translated, so
        // "#Furnished" becomes what the button says in this language.
        if (!what.starts_with('-')) return driver_.Find(what) ? what : I18n::Translate(what);
        // Searched from the end, so that of several buttons for one command the last in the
        // hierarchy is taken.
        for (const Button* button : Canvas::Screen().Owner().GetAllBelow<Button>(false) | std::views::reverse)
            if (button->Owner().Name().ends_with(what)) return button->Owner().Name();
        return what;
    }
    void Tap(const std::string& what) {
        // Named is asked anew each time, as the button may appear only while waiting. The result
        // isn't needed: if the wait was in vain, the tap below fails with its own message.
        driver_.WaitFor([&] { return driver_.Find(Named(what)) && !NotificationBox::IsShown(); });
        if (const auto tapped = driver_.Tap(Named(what)); !tapped) throw std::runtime_error(tapped.message());
        Rest();
    }
    // Also when it has been scrolled out of sight.
    void Press(const std::string& what) {
        // Clicks the button itself without going through a position on the screen, so nothing has
        // to be in view.
        const auto button = Canvas::Screen().Owner().Find(Named(what));
        if (!button) throw std::runtime_error("there is no " + what);
        button->GetBelow<Button>()->Click(), Rest();
    }
    void Open(const std::string& what) { CloseAll(), Tap(what); }
    void CloseAll() { Dialog::HideAll(false), MainMenuController::Hide(), Rest(); }
    void Back() { driver_.Press(Key::Escape), Rest(); }

    // Each flaw is told once.
    void Read(const std::string& place) {
        // The place isn't part of what is remembered, so a flaw in a bar that many screens share
        // is told only where it was first seen.
        for (const std::string& flaw : Proofread())
            if (told_.insert(flaw).second) ADD_FAILURE() << GetParam().language << ", " << place << ": " << flaw;
        // The name is made of screen, language and place, such as "upright-de-home".
        driver_.Keep(Concat(GetParam().screen->name, "-", GetParam().language, "-", place));
    }
    void Visit(const std::string& what, const std::string& place) { Tap(what), Read(place); }
    void Peek(const std::string& what, const std::string& place) { Visit(what, place), CloseAll(); }

    void AwaitSight(const std::string& what) {
        // The comma runs a quarter of a second at each try and then gives the result of the
        // search.
        Await([&] { return Frame::Run(.25f), driver_.Find(what); });
        Rest();
    }
    void AwaitEditor() {
        Await([] {
            const ProjectController* session = ProjectController::Instance();
            return session && session->IsLoaded() && session->info.allFurnitureDownloaded;
        });
        Rest();
    }
    void Select(DomainObject* object) {
        // Open dialogs and menus go first. The selection is made by code, so the object may be
        // anywhere, even out of view, and the toolbar is shown once the selection has settled.
        CloseAll();
        EditorHelper::Selection()->Set(object, AbstractController::For<AbstractController>(object));
        Rest(), ContextToolbar::Show(), Rest();
    }

    // Made before SetUp, so screen and language are set when the application starts. It has to
    // stand before driver_, which refers into it, and before application_, which must be destroyed
    // earlier.
    OnScreen on_{*GetParam().screen, GetParam().language};
    Driver& driver_ = on_.driver;

private:
    TemporaryFolder folder_;
    std::optional<Application> application_;
    std::set<std::string> told_;
};

TEST_P(PhoneTour, Welcome) {
    Start("", true);
    // Each slide is read before the tap that leaves it.
    for (int slide = 1; slide <= 4; slide++) Read(Concat("slide", slide)), Tap("NEXT");
    Read("which-room");
    Visit("#RoomBedroom", "how-large");
    Visit("button-next", "ready");
    Visit("button-buy", "styles");
    Visit("button-next", "first-shapes");
    Tap("#RoomShapeRectangular"), AwaitEditor();
    AwaitSight("Highlight(Clone)"), Read("hint");
    Show3D();
    for (int question = 1; question <= 4; question++) {
        // The next question takes its time after a tap, so its button is awaited before anything
        // is read.
        AwaitSight("SkipAllButton"), Read(Concat("question", question));
        Tap("NextButton");
    }
}

TEST_P(PhoneTour, Planning) {
    Start();
    Read("home");
    Visit("#MyPhotosTab", "no-photos");
    Tap("RoomManyMy");
    Visit("-NavigateMainMenu", "home-menu");
    Peek("-ChangeInchCm", "units");
    Open("-NavigateMainMenu"), Peek("-ChangeLanguage", "languages");
    CloseAll();
    Visit("#RoomAllAdd", "new-plan");
    Visit("#StartFromScratch", "plan-shapes");
    Back(), Back();
    Visit("#RoomLivingroomAdd", "shapes");
    Tap("#Furnished"), AwaitEditor();
    Read("3d");
    Room& room = *EditorHelper::ViewedLevel()->Rooms()[0];
    // Takes the piece with the largest front: 2.0 by 0.8 makes 1.6 and beats 0.5 by 1.8, which
    // makes 0.9. On a tie the first one stays. The pointer is used until the plan is read, so no
    // step before that may remove or replace the piece.
    Furniture* item = nullptr;
    for (Furniture* each : room.Floor()->Furniture())
        if (!item || each->Width() * each->Height() > item->Width() * item->Height()) item = each;
    Peek("-NavigateMainMenu", "3d-menu");
    Peek("-ShowExportMenu", "export");
    AppSettingsController::BackendUrl.Set([] { return "http://127.0.0.1:1"; });  // without one there is no photo mode
    Visit("-RenderModeState", "photo-help");
    CloseAll(), Read("photo");
    Peek("-RenderQualityState", "quality");
    Peek("-AdjustBrightness", "brightness");
    Tap("Done");
    // The setting is static and would outlive this test, so it is put back as soon as the photo
    // mode is done.
    AppSettingsController::BackendUrl.Reset();
    Visit("-AddFurniture", "catalog");
    // Scrolls at most eight times. If the category still isn't found, the visit below fails and
    // says so.
    for (int i = 0; i < 8 && !driver_.Find(Named("Sofas")); i++)
        driver_.Wheel({0, -2}, Rectangle::Of(driver_.Find("Items"))->ScreenRect().Center()), Rest();
    Visit("Sofas", "items");
    CloseAll();
    Select(item), Read("item");
    Peek("-FurnitureColors", "item-colors");
    // Each Peek ends with CloseAll, so the piece is selected anew before its next command.
    Select(item), Peek("-FurnitureProperties", "item-properties");
    Select(item), Peek("-FurnitureDetailsInfo", "item-info");
    Select(item), Peek("-ReplaceSimilarFurniture", "replace");
    Select(item), Peek("-EnterResizeMode", "item-size");
    Select(room.Floor().Get()), Read("floor");
    Visit("Color", "finishes");
    Visit("Tile", "tiles");
    Press("-filter-settings"), Read("finish-settings");
    CloseAll();
    Select(EditorHelper::ViewedLevel()->GetAllWalls(&room)[0].Get()), Read("wall");
    Peek("-WallProperties", "wall-properties");
    CloseAll();
    Visit("Joystick", "walk");
    Visit("#Open2DPlan", "plan");
    Peek("-NavigateMainMenu", "plan-menu");
    // Statistics are a second menu inside the main one, and closing ends both, so the way begins
    // at the main menu each time.
    Open("-NavigateMainMenu"), Tap("-ShowStatisticsMenu"), Peek("#RoomStatistics", "statistics");
    Open("-NavigateMainMenu"), Tap("-ShowStatisticsMenu"), Peek("#GetRoomDecorationCosts", "costs");
    Open("-NavigateMainMenu"), Peek("-ShowFurnitureShoppingList", "shopping-list");
    Select(item), Read("plan-item");
    Select(room.Floor().Get()), Read("plan-room");
    Peek("-RoomProperties", "room-properties");
    CloseAll();
    Peek("-ResizeRoom", "keypad");
    Peek("-AddFurniture", "building-catalog");
    Select(EditorHelper::ViewedLevel()->Walls()[0]), Read("plan-wall");
    CloseAll();
    Open("-NavigateMainMenu"), Press("-AddLevel"), Read("add-level");
    // An Arabic name in every language, so that joined letters written from right to left also
    // stand among other scripts.
    driver_.Type("قبو"), driver_.Press(Key::Return), Rest(), Read("storey");
    Peek("-Levels", "levels");
    // One Escape may close only a menu or a view, so it is pressed until the session is gone, four
    // times at most.
    for (int i = 0; i < 4 && ProjectController::Instance(); i++) Back();
    // Goes to the projects by address, wherever the steps back have ended.
    App::Navigate("/HomeAppScreen/HomeAppScreen?ScreenView=MyProjectsView"), Rest(), Read("projects");
    EXPECT_FALSE(Contains(MyProjectsStorage::Instance().GetLastProject(MyProjectType::Room)->title, "\uFE94"))
        << "a title is stored as it is typed, not as it is drawn";
}

TEST_P(PhoneTour, AmongPeople) {
    const asking::People people;
    // One Latin and one Arabic name, so that every language meets a script which isn't its own.
    const auto ada = people.Enter("Ada"), bob = people.Enter("ليلى");
    people.TakePhoto(ada, "غرفتي");
    for (const std::string& design : {people.Publish(ada, "Attic"), people.Publish(bob, "شرفة")})
        for (const char* text : {"Lovely", "غرفة جميلة", "いいね"}) people.Comment(bob, design, text);
    // Started only now, so that the designs, the photo and the comments are there when it first
    // asks the server.
    Start(people.backend.Url());
    Visit("#MyPortfolio", "signed-out");
    Open("-NavigateMainMenu"), Press("-ChooseSignIn"), Read("sign-in"), CloseAll();
    ASSERT_TRUE(SignInAs(driver_, people.backend, "Ada"));
    Rest(), Read("signed-in");
    CloseAll();
    Tap("#FindIdeasTab"), AwaitSight("ProfileButton"), Read("ideas");
    Press("FilterAll"), Read("filters"), CloseAll();
    Peek("FilterSize", "filter-size");
    Peek("FilterStyle", "filter-style");
    Peek("FilterColor", "filter-color");
    // Comments come from the server after the panel has opened, so one of them is awaited before
    // reading.
    Press("ShowAllCommentButton"), Await([&] { return bool(driver_.Shows("Lovely")); }), Read("comments");
    CloseAll();
    Visit("ProfileButton", "profile");
    Visit("ProjectItem", "design");
    Visit("#MyPortfolio", "portfolio");
    Peek("-SocialNotificationCommand", "notifications");
    Peek("Followers", "followers");
    Visit("3-Rewards-ProfileTabs", "rewards");
    Visit("#Drafts", "drafts");
    Visit("ProjectItem", "details");
    Peek("-ShowPhotoMenu", "photo-menu");
    // The same word is on two buttons in turn: the first opens the form, and the second publishes.
    Visit("#Publish", "publishing");
    Visit("#Publish", "published");
}

// The longest words, and each script with rules of its own.
std::vector<Tourist> Tourists() {
    std::vector<Tourist> all{{"ar"}, {"de"}, {"ja"}, {"ru"}, {"th"}, {"ar", &kTurned}, {"ru", &kTurned}};
    // Being set is enough; the value isn't looked at.
    if (!std::getenv("ALL_LANGUAGES")) return all;
    for (const char* language : {"cs", "da", "en", "es", "fr", "he", "hu", "id", "it", "ko", "nb", "nl", "pl", "pt",
                                 "ro", "sv", "tr", "zh-Hans", "zh-Hant"})
        all.push_back({language});
    // Arabic and Russian are turned in the short list already. Adding them again would give two
    // tests one name, which gtest refuses.
    for (const char* language : {"de", "ja", "th"}) all.push_back({language, &kTurned});
    return all;
}

// Names of tests can't contain a hyphen, so "zh-Hans" on the upright phone becomes
// "zhHans_upright".
INSTANTIATE_TEST_SUITE_P(In, PhoneTour, testing::ValuesIn(Tourists()), [](const auto& each) {
    return Concat(Replaced(each.param.language, "-", ""), "_", each.param.screen->name);
});

}  // namespace
}  // namespace app
