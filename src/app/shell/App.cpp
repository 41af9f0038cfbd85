/*
 * Turns paths, links and the way back into screens. Navigate and NavigateBack first let
 * CheckModified save the open project; Open then resolves the path and either hands it to a lookup
 * (profile, online project, details list) or records the new path and starts DoNavigate. That
 * routine swaps the screens over several frames, while isNavigating makes further wishes to
 * navigate fall flat. Path, way back and current screen live in one State, whose host carries the
 * routines of navigation and waiting. Callers that can't go at once wait, frame by frame, for a
 * quiet moment.
 */
#include "app/shell/App.h"

#include <algorithm>
#include <map>

#include "app/server/account/AccountHooks.h"
#include "app/server/api/ServerApi.h"
#include "app/server/assets/UserAssetEntityStorage.h"
#include "app/shell/AppScreen.h"
#include "app/shell/FirstSteps.h"
#include "app/shell/LateAnswer.h"
#include "app/shell/Main.h"
#include "app/shell/Screens.h"
#include "app/ui/popups/Background.h"
#include "app/ui/popups/BigLoadingImage.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "document/core/DateTimeHelper.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "document/core/RunAsync.h"
#include "document/core/Settings.h"
#include "document/model/Project.h"
#include "document/storage/AutosaveStorage.h"
#include "engine/base/Clock.h"
#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/base/Regex.h"
#include "engine/base/Text.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/input/Input.h"

namespace app {

namespace {

class NavigationHost : public Object {};

struct State {
    Ref<Object> host = Make<NavigationHost>();  // of the routines that mean nothing once the application has ended
    std::string path;
    std::vector<Parameters> back;  // for each step forward, what restores the screen that was left
    // Set by DoNavigate and cleared by its guard, so it covers the whole change, up to the last
    // wait after the new screen has appeared.
    bool isNavigating = false;
    WeakRef<AppScreen> screen;
    WeakRef<Project> offered;  // for recovery; it lives until the answer has been carried out
    AppSessionInfo session;
};

// Made at the first use and never freed, so it can still be used while other statics are being
// destroyed. Reset assigns a new value to the same object.
State& Now() {
    static auto* state = new State();
    return *state;
}

// A class with opensByLink false can be reached from inside the application, while Open answers a
// link to it with the 404 message.
struct ScreenClass {
    AppScreen* (*make)(SceneObject& host);
    bool opensByLink;
};

std::map<std::string, ScreenClass, std::less<>>& Classes() {
    static auto* classes = new std::map<std::string, ScreenClass, std::less<>>();
    return *classes;
}

// Also a path whose queries hold slashes can be cut between two screens: a query ends at the next one.
size_t LastSeparator(const std::string& path) { return path.rfind('/'); }

// The message needs a screen below it, so the home page is asked for first when there is none.
void ShowError(const Caption& message) {
    if (!App::CurrentScreen()) App::Navigate(App::HomePage);
    NotificationBox::Show(message, true);
}

// Unseen, over the whole interface: it takes every touch.
Ref<SceneObject> MakeShield() {
    Rectangle* area = Rectangle::Create("NavigationShield", &Canvas::PopupLayer().Owner());
    area->Fill();
    area->Owner().Add<Image>()->SetColor(Background::kClear);
    return &area->Owner();
}

// Takes both functions by value, because the routine's frame must own them: references would
// dangle after the first wait. There is no time limit; it asks again in every frame until the
// condition holds.
Routine WaitingUntilReady(std::function<bool()> isReady, std::function<void()> callback) {
    while (!isReady()) co_await EndOfFrame();
    if (callback) callback();
}

// Closed without an answer, the question comes again at the next start.
void OfferRecovery() {
    // What an earlier run has fetched is there at once; the service's answer is for the next time it is opened.
    const Ref<Project> copy = AutosaveStorage::Open([](const std::string& text) {
        StartRoutine(ServerApi::Host(), UserAssetEntityStorage::DownloadUserAssets(
                                            UserAssetEntityStorage::FindUserAssets(text), false, true));
    });
    if (!copy) return;
    // This reference is weak; the button actions below hold the strong ones. So Holds reports the
    // folder for as long as an answer can still act on the project.
    Now().offered = copy;
    DialogParameters question;
    question.title = "#RecoverProject";
    question.activeButton = 1;
    question.cancelButton = DialogButton("Delete", [copy] {
        AppAnalytics::LogEvent("Autosave", "Restore autosave project", "Skip");
        // Asks for the next copy only after a successful deletion, as otherwise the same copy
        // could be offered again and again.
        if (AutosaveStorage::Delete(*copy)) OfferRecovery();  // another one may wait
    });
    question.buttons = {DialogButton("Recover", [copy] {
        AppAnalytics::LogEvent("Autosave", "Restore autosave project", "Restore");
        AutosaveStorage::Recover(*copy);
        App::CheckIsReadyForNavigate([copy] {
            // The explicit std::string matters: a bare literal would put a const char* into the
            // std::any, whereas the values parsed from a path are std::string.
            Screens::OpenInEditor(copy, Screens::WayBack::Home, {{"dirty", std::string("true")}});
        });
    })};
    // Several may wait.
    const int64_t saved = LastWriteTicks(Path(copy->directoryPath) / ProjectStorage::ProjectFileName);
    question.text = document::JoinInReadingOrder(
        {I18n::Drawn(copy->title), DateTimeHelper::GetRelativeDate(Clock::ToLocal(saved))}, "\n");
    MessageBoxCanvas::Show(std::move(question), true);
}

// Leaves path and way back alone: the profile opens through AccountHooks, not as a screen of this
// path. Without a user, the error appears only if the answer can still be taken.
void OpenProfile(const std::string& userId) {
    const auto answer = LateAnswer::Await();
    ServerApi::GetUserFullData(userId, [answer](Ref<UserInfo> user) {
        if (user) answer->Open([user] { AccountHooks::OpenProfile(user); });
        else if (answer->Take()) ShowError("#ErrorNavigating404");
    });
}

// The last condition matters when idleTime is 0: with Main::IdleTime() also 0, the comparison
// before it would pass, though a touch is just going on.
bool IsReady(float idleTime) {
    return App::CurrentScreen() && !App::IsNavigating() && Main::IdleTime() >= idleTime && Main::IdleTime() > 0;
}

}  // namespace

// The closing slash keeps starts_with from accepting another application whose id merely begins
// with this one's.
std::string App::RootPath() { return AppSettingsController::BackendUrl() + "/" + Settings::AppId() + "/"; }

// Looks at the project offered for recovery and at those kept in the way back. The project of the
// screen that is open now isn't considered. A null pointer, as from an offer that has ended,
// matches nothing.
bool App::Holds(const std::string& projectFolder) {
    const auto isIt = [&](const Project* project) { return project && project->directoryPath == projectFolder; };
    return isIt(Now().offered.Get()) || std::ranges::any_of(Now().back, [&](const Parameters& left) {
               return isIt(GetValue<Ref<Project>>(left, "projectInfo").Get());
           });
}

AppSessionInfo& App::Session() { return Now().session; }
const std::string& App::Path() { return Now().path; }
bool App::IsNavigating() { return Now().isNavigating; }
AppScreen* App::CurrentScreen() { return Now().screen.Get(); }

// A name registered twice keeps the later factory.
void App::Register(std::string name, Factory factory, bool opensByLink) {
    Classes()[std::move(name)] = {factory, opensByLink};
}

std::vector<std::string> App::ScreenNames() {
    const auto names = std::views::keys(Classes());
    return {names.begin(), names.end()};
}

// The host goes first, while the old state is still there for whatever its routines clean up. The
// registered classes stay, since they live outside State.
void App::Reset() {
    Now().host->Destroy();
    Now() = State();
}

// ---- Paths -------------------------------------------------------------------------------------------------------

bool App::IsRootPath(const std::string& path) {
    // What is no root path is taken as relative: "EditorAppScreen?room=3" is appended to the
    // present path, "/EditorAppScreen?room=3" replaces it.
    return path.empty() || path.starts_with('/') || path.starts_with(RootPath()) || path.starts_with(NativeRootPath);
}

// Expects a page without a query and names that need no escaping, as only values are escaped. "A"
// with id 3 and tab x gives "A?id=3&tab=x"; without parameters the page comes back unchanged.
std::string App::AddParametersString(const std::string& page, const Query& parameters) {
    std::vector<std::string> pairs;
    for (const auto& [name, value] : parameters) pairs.push_back(name + "=" + UriEscaped(value));
    return pairs.empty() ? page : page + "?" + Join(pairs, "&");
}

// A fragment counts as more parameters: "a=1#b=2" gives a and b. Of a name that comes twice, the
// last value stays.
Parameters App::ParseParametersString(const std::string& text) {
    auto parameters = std::make_shared<Parameters::element_type>();
    for (const std::string& pair : Split(Replaced(text, "#", "&"), "&", false)) {
        // Splits before unescaping, so that an escaped "&" or "=" inside a value survives. A raw
        // "=" would end the value, therefore values must come escaped.
        const auto parts = Split(pair, "=");
        const std::string value = parts.size() > 1 ? UriUnescaped(parts[1]) : std::string();
        if (!Main::DebugStartupProcessParams(parts[0], value)) (*parameters)[parts[0]] = value;
    }
    return parameters;
}

std::string App::FormatProjectUrl(const std::string& projectUrl) {
    if (projectUrl.empty() || projectUrl.starts_with(NativeRootPath) || Contains(projectUrl, "/invite"))
        return projectUrl;
    const std::string lower = ToLower(projectUrl);
    // Searches the text as it was given, so the 24 characters must be lower-case; just the words
    // around them are compared without regard to case.
    const auto id = Regex("([a-f0-9]{24,24})").Find(projectUrl);
    if (id && Contains(lower, "marbelvine"))
        return (Contains(lower, "profile") ? "marbelvine://profile/" : "marbelvine://project/") +
               std::string(id->Text());
    // Both sides are compared as http, so an address matches whichever of the two schemes it or
    // the configured host uses.
    const std::string address = Replaced(projectUrl, "https://", "http://");
    // What follows that host; empty for another one.
    const auto behind = [&](const std::string& url) {
        const std::string host = "http://" + Split(url, "://").back();
        return !url.empty() && address.starts_with(host) ? address.substr(host.size()) : "";
    };
    const std::string rest = behind(AppSettingsController::BackendUrl());
    // "/projects/7/project" yields project 7; what follows in the address is dropped.
    if (const auto project = Regex("^/projects/([^/]+)/project").Find(rest))
        return "marbelvine://project/" + project->Group(1);
    if (const std::string_view detail = "/admin/gallery/detail/"; rest.starts_with(detail))
        return "marbelvine://project/" + rest.substr(detail.size());
    // The edition is cut off and the rest becomes a native path: "/all/EditorAppScreen?room=3"
    // leaves "EditorAppScreen?room=3" behind the native root.
    for (const std::string& path : {rest, behind(ShareUrl())})
        for (const std::string_view edition : {"/all/", "/kitchen/"})
            if (path.starts_with(edition)) return NativeRootPath + path.substr(edition.size());
    return projectUrl;
}

// ---- Going -------------------------------------------------------------------------------------------------------

void App::Navigate(std::string path, Parameters customParams) {
    if (IsNavigating()) return;  // path and way back stay those of the screen that is coming
    CheckModified([path, customParams] {
        // CheckModified may call back later, after another navigation has begun, so this is asked
        // a second time.
        if (!IsNavigating()) Open(path, customParams, false);
    });
}

// Path and way back change only near the end, once the class is known and its parameters are
// complete; each earlier return leaves them as they were. A native link "project/7?tab=2" first
// becomes "/project/7?tab=2", then the details screen below the home page with "?id=7&tab=2".
void App::Open(std::string path, const Parameters& customParams, bool isBack) {
    if (path == "/") path = HomePage;
    const std::string source = path;
    // Decided before the prefix is cut off and before anything is put in front, because it later
    // chooses between a new way back and a longer one.
    const bool isRoot = IsRootPath(path);
    bool isLink = false;
    for (const std::string& prefix : {RootPath(), std::string(NativeRootPath)})
        if (path.starts_with(prefix)) path = "/" + path.substr(prefix.size()), isLink = true;
    // "/?code=1" becomes "/invite?code=1". This has to precede the next replacement, which would
    // take away the slash it looks for.
    if (isLink && (path == "/" || path.starts_with("/?"))) path.insert(1, "invite");  // to the application itself
    path = Replaced(path, "/?", "?");
    // The id is read as a parameter of its own: "/profile/7?x=1" is parsed as "id=7&x=1", which
    // separates the 7 from the query.
    if (path.starts_with("/profile/"))
        return OpenProfile(GetText(ParseParametersString("id=" + Replaced(path.substr(9), "?", "&")), "id"));
    if (path.starts_with("/project/"))
        path = Concat(HomePage, "/", Screens::Details, "?id=") + Replaced(path.substr(9), "?", "&");
    else if (isLink && !path.starts_with(HomePage)) path = HomePage + path;
    if (!isRoot) path = Now().path + "/" + path;

    // For "/HomeAppScreen/EditorAppScreen?room=3" the segment is "EditorAppScreen?room=3", the
    // name "EditorAppScreen" and the query "room=3". A slash in this last query must be escaped,
    // or the cut would fall inside it.
    const std::string segment = path.substr(LastSeparator(path) + 1);
    const std::string name = segment.substr(0, segment.find('?'));
    const Parameters parameters =
        ParseParametersString(name.size() < segment.size() ? segment.substr(name.size() + 1) : std::string());
    // Given parameters win over those of the same name in the path.
    if (customParams)
        for (const auto& [key, value] : *customParams) parameters->insert_or_assign(key, value);

    // isNavigating isn't set yet, so the Navigate behind this call isn't refused.
    if (name == "invite") return NavigateHomePage();
    const auto project = parameters->find("projectInfo");  // not a text, as a link would have it
    const bool needsProject =
        name == Screens::Editor && (project == parameters->end() || project->second.type() != typeid(Ref<Project>));
    if (const std::string id = GetText(parameters, "id"); needsProject && !id.empty()) return OpenOnlineProject(id);
    // FindDetails comes back here with the same source and parameters, which by then hold the
    // "command", so the second pass goes on. It gets the source because the path has already been
    // rewritten.
    if (name == Screens::Details && !GetValue<Ref<Object>>(parameters, "command"))
        return FindDetails(source, parameters, isBack);
    // The test with contains comes first, since operator[] would insert an empty entry for an
    // unknown name.
    if (!Classes().contains(name) || needsProject || (isLink && !Classes()[name].opensByLink)) {
        const Regex queries("\\?[^/]*");  // may hold secrets
        ErrorHelper::LogError("Unable to navigate to Path: " + queries.Replace(path, "") +
                              ", sourcePath: " + queries.Replace(source, ""));
        ShowError("#ErrorNavigating404");
        // Leaving out the home page itself prevents an endless round if that is what can't be
        // opened. After a bad link the present screen stays.
        if (CurrentScreen() && path != HomePage && !isLink) NavigateHomePage();
        return;
    }
    // A new start forgets the way back, a relative step adds to it, and going back changes nothing
    // here, as NavigateBack has already taken its entry.
    if (isRoot && !isBack) {
        Now().back.clear();
    } else if (!isRoot && CurrentScreen()) {
        ScreenView* view = CurrentScreen()->CurrentView();
        Parameters back = view ? view->GetBackParameters() : nullptr;
        // An entry is pushed even when it holds nothing, so that entries and appended path steps
        // stay in pace.
        if (!back) back = std::make_shared<Parameters::element_type>();
        // AppScreen::Started reads this name and shows the same view again.
        if (view) back->insert_or_assign("ScreenView", ClassName(*view));
        Now().back.push_back(back);
    }
    LateAnswer::Drop();
    // From here Path() names the coming screen, while CurrentScreen() is still the old one.
    Now().path = path;
    StartRoutine(*Now().host, DoNavigate(name, parameters));
}

// Path and way back stay as they are until the list is there.
void App::FindDetails(const std::string& path, const Parameters& parameters, bool isBack) {
    PleaseWaitPopup::End();  // who asked for the screen may have begun it
    const auto answer = LateAnswer::Await();
    CreateProjectCommand(parameters, [=](const Ref<Object>& list, const std::string& error) {
        if (list) answer->Open([=] { Open(path, parameters, isBack); });
        else if (answer->Take()) ShowError(error.empty() ? Caption("#ErrorUnableToOpenPhoto") : Caption::Key(error));
    });
}

Routine App::DoNavigate(std::string name, Parameters parameters) {
    // Lives in the routine's frame across all waits, so its destructor tidies up at the normal end
    // as well as at the early return.
    struct Guard {
        Ref<SceneObject> shield = MakeShield();
        Ref<Background> cover;
        bool isWaiting = false;
        ~Guard() {
            if (shield) shield->Destroy();
            if (cover) cover->Hide();
            if (isWaiting) PleaseWaitPopup::End();
            Now().isNavigating = false;
        }
    } guard;
    Now().isNavigating = true;

    const Ref<AppScreen> old = Now().screen.Lock();
    const bool isOther = old && ClassName(old) != name;
    // An explicit "NoFade" decides alone: "true" prevents the fade, any other text asks for it.
    // Without it, the cover comes only between screens of different classes.
    const bool fades = parameters->contains("NoFade") ? GetText(parameters, "NoFade") != "true" : isOther;
    if (fades && !BigLoadingImage::Enabled()) {
        guard.cover = Background::Show(AnimationTime, Color::Bytes(246, 247, 249));
        co_await EndOfFrame();
        // Waits until the cover has faded in, so that the old screen isn't seen falling apart.
        co_await Seconds(AnimationTime);
    }
    if (name == Screens::Editor || name == Screens::OnlineProjects) PleaseWaitPopup::Begin();
    guard.isWaiting = PleaseWaitPopup::IsShown();  // also for who began it before this screen was asked for
    co_await EndOfFrame();
    if (old) {
        // The result is ignored: the change goes on even if the old screen fails to clean up.
        Guarded(name, [&] { old->Dispose(); });
        Now().screen = nullptr;
        co_await EndOfFrame();
    }

    AppScreen* screen = nullptr;
    if (!Guarded(name, [&] { screen = Classes()[name].make(Main::Instance()->Owner()); })) {
        // isNavigating is still true here; the routine started by this call waits until the guard
        // has cleared it.
        ForceNavigateBack();
        co_return;
    }
    Now().screen = screen;
    // No wait may come between making the screen and this line, because Started already reads the
    // parameters.
    screen->parameters = parameters;
    ScreenChanged.Raise();
    AppAnalytics::ScreenChanged(name);

    co_await EndOfFrame();
    co_await EndOfFrame();
    if (guard.cover) guard.cover->Hide(AnimationTime);
    // Otherwise the guard would hide the cover a second time, without the fade.
    guard.cover = nullptr;
    // The shield outlasts the cover's fade, 0.25 against 0.15 seconds, so no touch gets through a
    // half-visible screen.
    co_await Seconds(0.25f);
    // The first picture of a room may take long, and shows what nobody has tapped on meanwhile.
    if (name == Screens::Editor) Input::SkipPressesUntilShown();
}

// In "/HomeAppScreen/EditorAppScreen" the last slash is at 14, so there is a way back. In
// "/HomeAppScreen?tab=1" it is at 0, and an empty path has none.
bool App::CanNavigateBack() {
    const std::string& path = Now().path;
    return IsRootPath(path) && path != HomePage && LastSeparator(path) != 0 && LastSeparator(path) != std::string::npos;
}

void App::NavigateBack() {
    if (!CanNavigateBack() || IsNavigating()) return;
    CheckModified([] {
        if (!CanNavigateBack() || IsNavigating()) return;
        Parameters parameters;
        // The way back is empty after a link with several steps; the screen then opens with just
        // the query in its path.
        if (!Now().back.empty()) {
            parameters = Now().back.back();
            Now().back.pop_back();
        }
        Open(Now().path.substr(0, LastSeparator(Now().path)), parameters, true);
    });
}

void App::ForceNavigate(std::string path) {
    CheckIsReadyForNavigate([path] { Navigate(path); });
}

void App::ForceNavigateBack() {
    // Waits for the end of the navigation and not for IsReady, which requires a current screen:
    // after a failed start there is none.
    StartRoutine(*Now().host, WaitingUntilReady([] { return !IsNavigating(); },
                                                [] {
                                                    if (CanNavigateBack()) NavigateBack();
                                                    else Navigate(HomePage);
                                                }));
}

void App::NavigateHomePage() {
    if (!FirstSteps::Welcome()) Navigate(HomePage);
}

// Changes the path alone: no screen is made and nothing is saved.
void App::NavigateReset() {
    if (Screens::IsShown(Screens::Home)) Now().path = HomePage;
}

void App::Quit() { QuitWished.Raise(); }

// ---- Waiting -----------------------------------------------------------------------------------------------------

void App::CheckIsReadyForNavigate(std::function<void()> callback, float idleTime) {
    StartRoutine(*Now().host, WaitingUntilReady([idleTime] { return IsReady(idleTime); }, std::move(callback)));
}

// Stricter than the wait for navigation, which may also go ahead while a dialog or hint is shown.
bool App::IsReadyForPopups(float idleTime) {
    return IsReady(idleTime) && !Dialog::IsShown() && !FirstSteps::IsHintShown();
}

void App::CheckIsReadyForPopups(std::function<void()> callback, float idleTime) {
    StartRoutine(*Now().host,
                 WaitingUntilReady([idleTime] { return IsReadyForPopups(idleTime); }, std::move(callback)));
}

// ---- Start -------------------------------------------------------------------------------------------------------

Routine App::Start() {
    // These frames give a link that started the application time to set the path.
    for (int i = 0; i < 3; i++) co_await EndOfFrame();
    if (Settings::IsDebug() && Main::WasCrashed()) NotificationBox::Show("App was recovered after crash.", true);
    if (!Path().empty() && Path() != "/") co_return;  // a link has opened something
    NavigateHomePage();
    // Reached only without such a link, so a start by link brings no question about recovery.
    OfferRecovery();
}

}  // namespace app
