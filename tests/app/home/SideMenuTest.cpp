/*
 * Works the main menu the way a user does, from the home view and from the editor, and checks what
 * its rows offer and where they lead. Open finds the menu button in the top toolbar, and Tap
 * presses rows by their visible text, so most steps depend on the current language and units.
 * Which rows appear follows from the server addresses given to Start, the signed-in user and the
 * view on screen. Tests that need a server run a TestBackend of their own and put its files in
 * place before the application starts.
 */
#include <gtest/gtest.h>

#include "app/editor/session/ProjectController.h"
#include "app/home/ProjectCommands.h"
#include "app/home/menu/MainMenuController.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/sync/Synced.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/Screens.h"
#include "app/ui/popups/DetailsPopup.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/StartValues.h"
#include "engine/canvas/Button.h"

using namespace app;

namespace {

void OpenInEditor(Driver& driver, const Ref<ProjectData>& record) {
    OpenMyProject::PerformOpen(Make<MyProjectsGalleryItem>(record));
    // The session can exist while the navigation is still under way, so both conditions are needed
    // before the editor is used.
    ASSERT_TRUE(driver.WaitFor([] { return ProjectController::Instance() && !App::IsNavigating(); }));
    driver.Seconds(1);
}

class SideMenu : public OnlineApplication {
protected:
    // Culture and translations are static state that outlives the application; without this, a
    // test that ends in Arabic would make later ones look for English rows in vain.
    ~SideMenu() override { I18n::SetCultureName("en-US"), I18n::TranslateUI(); }

    void Open() {
        driver_->Seconds(1);
        // The button is found by the end of its object name, so it doesn't matter what precedes
        // "NavigateMainMenu". Returning from inside the loop skips the failure below.
        for (const Button* button : Main::TopToolbar().Owner().GetAllBelow<Button>(false))
            if (const std::string name = button->Owner().Name(); name.ends_with("NavigateMainMenu"))
                return Tap({name.c_str()});
        FAIL() << "no menu button";
    }
    void Tap(std::initializer_list<const char*> steps) {
        for (const char* step : steps) {
            ASSERT_TRUE(driver_->Tap(step));
            driver_->Seconds(1);
        }
    }
};

}  // namespace

TEST_F(SideMenu, ChangesUnitsAndLanguageForGood) {
    Start({});
    // Fixes the starting unit, as the row to tap has to read "Units: Feet".
    GuiUtils::SetUseInches(true);
    Open();
    EXPECT_FALSE(driver_->Shows("Sign in")) << "there is no backend";
    Tap({"Units: Feet", "Centimetres", "Close"});
    EXPECT_TRUE(driver_->Shows("Units: Centimetres"));
    Tap({"Language: English"});
    // Scrolls the list of languages down with the pointer over it, to bring the Arabic row within
    // reach.
    driver_->Wheel({0, -40}, {640, 400}), driver_->Seconds(1);
    Tap({"العربية"});
    EXPECT_FALSE(MainMenuController::IsVisible());
    // Arabic is written from right to left, so the toolbar has to be mirrored as soon as the
    // language is chosen.
    EXPECT_TRUE(Main::TopToolbar().Owner().Get<Rectangle>()->IsMirrored());
    EXPECT_FALSE(driver_->Shows("My photos"));

    // Puts the culture back to the system's, so that the next start can get Arabic from nowhere
    // but the stored choice.
    I18n::SetCultureName(CultureInfoHelper::SystemCultureName());
    Start({});
    EXPECT_EQ(I18n::LanguageCodeUI(), "ar");
    EXPECT_FALSE(GuiUtils::UseInches());

    StartValues::Apply({"--language", "en"});
    Start({});
    EXPECT_EQ(I18n::LanguageCodeUI(), "en") << "for this run, as the command line says";
    // Start values stay in force until others are applied, so the language option is taken back
    // here.
    StartValues::Apply({});
}

TEST_F(SideMenu, ClosesByItsButtonBesideItAndByTheBackKey) {
    Start({});
    for (const auto& close : std::initializer_list<std::function<void()>>{[&] {
                                                                              driver_->TapAt({1250, 772});
                                                                          },
                                                                          [&] {  // by two quick presses
                                                                              // The second press arrives with no time passing in
                                                                              // between, and must neither keep the menu open nor
                                                                              // open it again.
                                                                              driver_->TapAt({1250, 772});
                                                                              driver_->TapAt({1250, 772});
                                                                          },
                                                                          [&] {
                                                                              driver_->TapAt({100, 400});
                                                                          },
                                                                          [&] { driver_->Press(Key::Escape); }}) {
        Open();
        ASSERT_TRUE(MainMenuController::IsVisible());
        close();
        driver_->Seconds(.5f);
        EXPECT_FALSE(MainMenuController::IsVisible() || Background::Shown());
    }
}

TEST_F(SideMenu, OffersInTheEditorWhatSuitsTheView) {
    Start({});
    OpenInEditor(*driver_, synced::Save("Loft", ""));
    App::CurrentScreen()->SetCurrentView("PanoramaView");
    GuiUtils::SetUseInches(true);
    Open();
    // The label is held by reference while the units change, which shows that an open menu
    // rewrites its text in place.
    const Label& area = *driver_->Find("Area")->Get<Label>();
    EXPECT_TRUE(Contains(area.Text(), "ft²")) << area.Text();
    GuiUtils::SetUseInches(false);
    EXPECT_TRUE(Contains(area.Text(), "m²")) << area.Text();
    EXPECT_TRUE(driver_->Shows("Realistic photo"));
    EXPECT_FALSE(driver_->Shows("Measure"));
    Tap({"Save a copy"});
    // The saved project and its copy make two.
    EXPECT_TRUE(driver_->WaitFor([] { return synced::Storage().Projects().size() == 2; }));
    driver_->Seconds(1);
    Open();
    Tap({"My photos"});
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "MyPhotosView");
    EXPECT_FALSE(MainMenuController::IsVisible());
}

TEST_F(SideMenu, OffersThePagesThatTheBuildNames) {
    Start({});
    Open();
    // These rows are looked up by translation key, so a change of wording can't make their absence
    // pass unnoticed.
    for (const char* key : {"#FrequentlyAskedQuestions", "#Support", "#JoinUs"})
        EXPECT_FALSE(driver_->Shows(I18n::Translate(key))) << key;

    ServerAddresses addresses;
    addresses.pages = {.faq = "https://a.example/faq", .pinterest = "https://b.example/us"};
    Start(addresses);
    Open();
    EXPECT_FALSE(driver_->Shows("Instagram"));
    Tap({"Questions and answers"});
    EXPECT_EQ(OpenedPage(*native_), "https://a.example/faq");
    Tap({"Pinterest"});
    EXPECT_EQ(OpenedPage(*native_), "https://b.example/us");
}

TEST_F(SideMenu, SupportGetsALinkToTheNewestProjectAndTheAccountRowsFollowTheUser) {
    const TestBackend backend;
    ServerAddresses addresses(backend.Url());
    addresses.pages.supportMail = "help@a.example";
    Start(addresses);
    synced::Save("Loft", "mine");
    Open();
    EXPECT_FALSE(driver_->Shows("Articles")) << "a new backend has none";
    Tap({"Support", "Write to us"});
    // The mail opens after a delay, so its address is awaited and not read at once.
    ASSERT_TRUE(driver_->WaitFor([&] { return OpenedPage(*native_).starts_with("mailto:help@a.example?"); }));
    const std::string body = UriUnescaped(OpenedPage(*native_));
    ASSERT_TRUE(Contains(body, "?body=\n\nLast Project: " + backend.Url("/all/project/"))) << body;
    // "/project/" is 9 characters long, so the id starts 9 after its beginning and runs for 24
    // characters.
    const std::string id = body.substr(body.find("/project/") + 9, 24);
    // Asking the backend for that id proves that the link leads to the project just saved, with
    // its contents uploaded.
    EXPECT_EQ(synced::MarkOf(backend.Ask("GET", "/projects/" + id + "/project").body), "mine");

    ASSERT_TRUE(SignInAs(*driver_, backend, "Ada"));
    driver_->Seconds(8);
    // Clears whatever dialogs are up after signing in, so that the menu can be opened again.
    Dialog::HideAll(false);
    Open();
    EXPECT_FALSE(driver_->Shows("Share")) << "nobody else could open the profile's link";
    Tap({"Sign out"});
    EXPECT_TRUE(driver_->WaitFor([] { return !Profile().IsAuthenticated(); }));
}

TEST_F(SideMenu, LeadsToTheBackendsArticles) {
    TestBackend backend;
    // The list starts with two entries that can't be shown, the bare number 5 and an article
    // without an image. With the 25 good ones added below, 27 are served and 25 are expected.
    Json articles{5, {{"title", "No picture"}}};
    for (int i = 0; i < 25; i++)
        articles.push_back({{"title", Concat("Article ", i)}, {"image", backend.Url("/status")}, {"body", "Paint it"}});
    WriteFile(backend.Folder() / "articles.json", articles.dump());
    Start(backend.Url());
    Open();
    ASSERT_TRUE(driver_->WaitFor([&] { return bool(driver_->Shows("Articles")); }));
    Tap({"Articles", "Article 0"});
    EXPECT_TRUE(PopupsManager::IsShown<DetailsPopup>());
    EXPECT_TRUE(driver_->Shows("Paint it"));
    Dialog::HideAll(false);
    auto& gallery = *Canvas::BackgroundLayer().Owner().GetBelow<UIGalleryBase>();
    // Scrolling far past the end is repeated at each poll, since the gallery fills up while it is
    // being scrolled. The comma operator makes the size the value that is waited for.
    EXPECT_TRUE(driver_->WaitFor([&] { return gallery.SetScrollPos(1e6), gallery.Contents().size() > 18; }));
    EXPECT_EQ(gallery.Contents().size(), 25u) << "each once, and none of those that can't be shown";
}

TEST_F(SideMenu, LooksRightOnEveryScreen) {
    const TestBackend backend;
    for (const Screen& screen : kScreens)
        for (const char* language : {"en", "ar"}) {
            // Declared before the application, so the screen and language are in place when it
            // starts and outlast it when it is destroyed.
            OnScreen on(screen, language);
            const Application application({.folder = folder_.Get(), .server = backend.Url()});
            // Marks the onboarding as seen, so that it doesn't cover the home view in the
            // pictures.
            Settings::OnboardingIsShowed.Set(true);
            on.driver.Seconds(2);
            const auto look = [&](const char* name) {
                on.driver.Seconds(.5f);
                on.SavePicture(name);
            };
            look("my-rooms");
            MainMenuController::Show();
            // Two frames in, the panel is still sliding, so part of it must lie beyond the left or
            // right side of the screen. A panel already at rest would fail the check below.
            on.driver.Frames(2);
            const Rect panel = Rectangle::Of(Canvas::PopupLayer().Owner().Find("Main").Get())->ScreenRect();
            EXPECT_TRUE(panel.x < 0 || panel.Right() > float(screen.width)) << language << ": comes in from its edge";
            look("menu-home");
            OpenInEditor(on.driver, synced::Save("Loft", ""));
            MainMenuController::Show();
            look("menu-editor");
        }
}
