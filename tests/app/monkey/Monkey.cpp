/*
 * Plays random input against a whole application and turns what goes wrong into test failures. The
 * constructor derives the setting from the seed and hooks the log, the wish to quit and the web
 * requests. Play starts the application and repeats Act, which picks a habit by weight; the habits
 * feed Input or the driver, and Pass moves the simulated time on. Note records an action before it
 * is carried out, which gives Fail and LastWords their story. Start may run again in the middle of
 * a game: it replaces application and driver, but keeps the folder, the clock and the screen size.
 */
#include "app/monkey/Monkey.h"

#include <nlohmann/json.hpp>
#include <thread>

#include "app/asset_editor/import/AssetProcessor.h"
#include "app/asset_editor/import/ModelUploader.h"
#include "app/asset_editor/model/UserAssetStorage.h"
#include "app/editor/catalog_ui/FurnitureAdding.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/server/account/SignInDialogController.h"
#include "app/server/api/ServerApi.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/ui/popups/PopupsManager.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "document/storage/ProjectStorage.h"
#include "engine/base/Clock.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Layout.h"
#include "engine/resources/Resources.h"
#include "support/ModelFiles.h"

namespace app {

namespace {

struct Gadget {
    const char* name;
    Vec2 size;
    float dpi;
};
const Gadget kGadgets[] = {{"desktop", {1280, 800}, 96}, {"phone", {1170, 2532}, 460}, {"tablet", {2048, 1536}, 264}};
// "all" stands here twice, so it gets two seeds of seven.
constexpr const char* kEditions[] = {"all", "livingroom", "all", "bedroom", "kitchen", "bathroom", "kids"};
constexpr const char* kLanguages[] = {"en-US", "en-GB", "de-DE", "ar", "ru-RU", "ja-JP"};

// clang-format off
const std::string kTexts[] = {
    "0", "1", "3", "45", "250", "-5", "2.5", "0,001", "99999999999", "1e38", "NaN", "5' 3 1/2\"", "1/0", " ", "sofa",
    "lamp", "Ada's room", "#Cancel", "<b>&amp;</color>", "../../x", "%s {0} {1", "([*\\", "غرفة 12", "居間 🛋",
    "a@example.org", std::string(300, 'W')};
// Delete stands here twice, which makes it twice as likely as another key.
constexpr Key kKeys[] = {
    Key::Return, Key::Tab, Key::Space, Key::Backspace, Key::Delete, Key::Delete, Key::Home, Key::End, Key::PageUp,
    Key::PageDown, Key::Left, Key::Right, Key::Up, Key::Down, Key::A, Key::C, Key::D, Key::S, Key::V, Key::W, Key::X,
    Key::Digit1, Key::Digit2, Key::Digit7, Key::PadPeriod, Key::PadEnter};
// clang-format on

// Without a window nothing is drawn; the others are notes to the makers, in debug mode.
constexpr const char* kNoFaults[] = {"export project screenshot not loaded",
                                     "SearchFurnitureFailed: ", "Scene.xml size is ",
                                     "Unable to find furniture that matches condition: ", ": there is no room"};

// AnswerAsShop tells pictures from lists of products by this prefix, and the items that it invents
// point here.
constexpr char kShop[] = "https://shop.example/";

std::string Shown(Vec2 place) { return Concat(int(place.x), ",", int(place.y)); }

// Class name of the screen, a slash and the view. This is the key under which visits are counted,
// and IsInEditor depends on it beginning with the class name.
std::string Whereabouts() {
    const AppScreen* screen = App::CurrentScreen();
    return screen ? ClassName(*screen) + "/" + screen->CurrentViewName() : "no screen";
}

bool IsInEditor() { return Whereabouts().starts_with("EditorAppScreen"); }

// Adds the first label that isn't empty and is shorter than 60 bytes, because taps are counted by
// this name: two buttons built from the same template would otherwise share one count.
std::string NameOf(SceneObject& object) {
    std::string name = (object.Parent() ? object.Parent()->Name() + "/" : "") + object.Name();
    for (const Label* label : object.GetAllBelow<Label>(false))
        if (!label->Text().empty() && label->Text().size() < 60) return Concat(name, " \"", label->Text(), "\"");
    return name;
}

}  // namespace

Monkey::Monkey(uint32_t seed, const TestBackend& backend)
    : seed_(seed), backend_(backend), chance_(seed), now_(Clock::UtcNow()) {
    // The sink, the subscription and the request handler all hold this, so the destructor has to
    // take them away again.
    logBefore_ = Log::SetSink([this](Log::Channel channel, std::string_view text) { OnLog(channel, text); });
    ErrorHelper::ForgetErrors();
    ServerApi::SecondsToAnswer = LastWords::kSecondsOfAHang;  // a busy machine is no failure
    quitting_ = App::QuitWished.Subscribe([this] { wantsToQuit_ = true; });
    WebRequest::Answering.Set([this](WebRequest& request) {
        requests_.emplace_back(&request);
        // Has to come before the test for the backend, as the list of products lies at the
        // backend's address too and would be asked for there.
        if (hasShop_ && (request.url.starts_with(kShop) || request.url.starts_with(backend_.Url("/products"))))
            return AnswerAsShop(request), true;
        // True says that the request was finished here. Files and the test backend get false and
        // are asked for real.
        if (request.url.starts_with("file:") || ServerAddresses::IsAt(request.url, backend_.Url())) return false;
        Fail("A stranger is asked: " + request.url);
        request.Finish(0, "", {}, "no such host");
        return true;
    });

    // Seeds in a row go through all of these.
    const Gadget& gadget = kGadgets[seed % std::size(kGadgets)];
    // Seed 3, for example, is a desktop with the bedroom edition, first steps, an account and an
    // own model, but no shop. The remainders 1 and 3 of five sign in, so whoever has a model has
    // an account too. First steps need an odd seed and the shop an even one, so these two don't
    // meet. Apart from the language, the combination repeats after 420 seeds.
    hasModel_ = seed % 5 == 3, hasShop_ = seed % 2 == 0;  // who brings models has the tools for these
    const char *edition = kEditions[seed % std::size(kEditions)], *language = AnyOf(kLanguages);
    firstSteps_ = seed % 4 == 3;
    signsIn_ = seed % 5 % 2 == 1;
    setting_ = Concat(edition, ", ", gadget.name, ", ", language, firstSteps_ ? ", first steps" : "",
                      signsIn_ ? ", signed in" : "", hasModel_ ? ", own model" : "", hasShop_ ? ", shop" : "");
    Settings::SetIsDebug(hasModel_);
    Settings::SetAppId(edition);
    Device::SetKind(gadget.name);
    I18n::SetCultureName(language);
    // SetScreen hands dpi_ on to Device, so it has to be known first.
    dpi_ = gadget.dpi;
    SetScreen(gadget.size);
}

Monkey::~Monkey() {
    Note("end");
    // The application ends while the log sink and the request handler are still in place, so an
    // error on its way out counts as a failure too.
    application_.reset();
    driver_.reset();
    WebRequest::Answering.Reset();
    // These settings are global to the process, and the next test would inherit them.
    Settings::SetIsDebug(false);
    Input::SetMouseIsFinger(false);
    Settings::SetAppId("all");
    Device::SetKind(Device::Kind::Desktop);
    Device::SetFacts({});
    I18n::SetCultureName("en-US");
    Log::SetSink(std::move(logBefore_));
}

void Monkey::Play(int actions) {
    Start();
    if (signsIn_) SignIn();
    if (hasModel_) ImportModel();
    // What is noted before this loop, such as the start, the first sign-in and the import, carries
    // the number 0.
    for (done_ = 1; done_ <= actions; done_++) {
        visits_[Whereabouts()]++;
        Act();
        // Mostly it sees what came of it; sometimes it is quicker than the animations.
        if (!OneIn(5)) Pass(0.4f);
        // A game of 50 actions looks for the way out once, at its end, and reads the saved
        // projects at 25 and at 50.
        if (done_ % 250 == 0 || done_ == actions) FindWayOut();
        if (done_ % 25 == 0 || done_ == actions) OpenSavedProjects();
        // The subscription only sets the flag. Quitting happens here, between two actions, and not
        // in the middle of the event that asked for it; Start clears the flag.
        if (wantsToQuit_) {
            Note("quit");
            Main::Instance()->Quit();
            Start();
        }
    }
}

// ---- Actions ----

void Monkey::Act() {
    // Of a thousand, outside the editor and in it: most of what can go wrong is there, so it stays longer.
    static constexpr struct {
        void (Monkey::*action)();
        int outside, inside;
    } kHabits[] = {{&Monkey::TapSomething, 740, 460}, {&Monkey::TapAnywhere, 30, 170}, {&Monkey::DragSomething, 70, 60},
                   {&Monkey::DragAnywhere, 20, 150},  {&Monkey::Pinch, 15, 25},        {&Monkey::Type, 20, 10},
                   {&Monkey::PressKey, 15, 30},       {&Monkey::Undo, 2, 45},          {&Monkey::GoBack, 40, 10},
                   {&Monkey::TurnScreen, 20, 12},     {&Monkey::Pause, 10, 6},         {&Monkey::Wait, 12, 9},
                   {&Monkey::SignIn, 3, 1},           {&Monkey::Kill, 3, 2},           {&Monkey::PlaceModel, 0, 10}};
    // A focused field gets text half of the time, whatever the shares below say.
    if (EventSystem::Focused() && OneIn(2)) return Type();
    // Both columns add up to 1000, so a habit is found for every lot; whoever changes one share
    // has to take it from another. Outside the editor a lot of 780 leaves 40 after TapSomething,
    // 10 after TapAnywhere and falls below zero at DragSomething.
    int lot = Below(1000);
    for (const auto& habit : kHabits)
        if ((lot -= IsInEditor() ? habit.inside : habit.outside) < 0) return (this->*habit.action)();
}

void Monkey::TapSomething() {
    const auto targets = Targets(false);
    if (targets.empty()) return Wait();
    // Of three, what it has tried least: it is curious.
    const Target* target = &AnyOf(targets);
    // The draws may hit the same target again, and on a tie the earlier one stays. The counts
    // outlive a restart of the application.
    for (int i = 0; i < 2; i++)
        if (const Target& other = AnyOf(targets); taps_[other.name] < taps_[target->name]) target = &other;
    Tap(*target);
}

// These taps share the one count "at", whatever lies beneath them.
void Monkey::TapAnywhere() { Tap({"at", Anywhere()}); }

void Monkey::Tap(const Target& target) {
    // What leads back is soon tired of, or it would never get far.
    const bool leadsBack = std::ranges::any_of(std::array{"Back", "Prev", "Close", "Cancel"},
                                               [&](const char* word) { return Contains(target.name, word); });
    // One tap on "Close" weighs as much as eight on another target when TapSomething compares.
    taps_[target.name] += leadsBack ? 8 : 1;
    const bool isLong = OneIn(25), isDouble = !isLong && OneIn(15);
    Note(Concat(isLong ? "hold " : isDouble ? "tap twice " : "tap ", target.name, " ", Shown(target.place)));
    Stroke(target.place, target.place, isLong ? 0.8f : 0);
    if (isDouble) Stroke(target.place, target.place);
}

void Monkey::DragSomething() {
    const auto targets = Targets(true);
    if (targets.empty()) return DragAnywhere();
    const Target& target = AnyOf(targets);
    const Vec2 to = Anywhere();
    Note(Concat("drag ", target.name, " ", Shown(target.place), " to ", Shown(to)));
    Stroke(target.place, to, OneIn(4) ? 0.8f : 0);
}

void Monkey::DragAnywhere() {
    // A share above 1 goes beyond the second point: from x 100 towards 300, a share of 1.5 ends at
    // 400. So a drag can leave the screen.
    const Vec2 from = Anywhere(), to = glm::mix(from, Anywhere(), Between(0.1f, 1.5f));
    Note(Concat("drag ", Shown(from), " to ", Shown(to)));
    if (OneIn(2)) Stroke(from, from);  // what is selected can be moved
    // These run while the button is still down, so undo, a turn of the screen or a pause hits an
    // unfinished drag.
    static constexpr void (Monkey::*kInterruptions[])() = {&Monkey::Undo, &Monkey::PressKey, &Monkey::TurnScreen,
                                                           &Monkey::Pause, &Monkey::GoBack};
    Stroke(from, to, OneIn(6) ? 0.8f : 0, [this] {
        if (OneIn(12)) (this->*AnyOf(kInterruptions))();
    });
}

// With equal ends no movement is sent, which makes this a tap, or a long press if hold is given;
// meanwhile isn't called then.
void Monkey::Stroke(Vec2 from, Vec2 to, float hold, const std::function<void()>& meanwhile) {
    Input::MouseMove(from);
    Input::MouseDown(MouseButton::Left);
    driver_->Frames();
    if (hold > 0) Pass(hold);
    for (int step = 1; from != to && step <= 4; step++) {
        Input::MouseMove(glm::mix(from, to, float(step) / 4));
        Frame::Run(0.05f);
        // Two of the four movements are still to come, so the drag has to go on after the
        // interruption.
        if (step == 2 && meanwhile) meanwhile();
    }
    Input::MouseUp(MouseButton::Left);
    driver_->Frames(2);
}

void Monkey::Pinch() {
    const Vec2 middle = Anywhere();
    if (Device::IsDesktop()) {
        // From -8 to 8; 0 is possible and turns the wheel by nothing.
        const int notches = Below(17) - 8;
        Note(Concat("wheel ", notches, " at ", Shown(middle)));
        return driver_->Wheel({0, notches}, middle);
    }
    // The first finger starts halfway between two points of the screen and so is on it; the second
    // mirrors it around the middle and may lie outside. One time in eight both end on the same
    // point, where their distance is zero.
    const Vec2 from = (Anywhere() - middle) / 2.f, to = OneIn(8) ? Vec2(0) : (Anywhere() - middle) / 2.f;
    Note(Concat("pinch at ", Shown(middle), " from ", Shown(from), " to ", Shown(to)));
    Input::FingerDown(1, middle + from);
    Input::FingerDown(2, middle - from);
    for (int step = 0; step <= 4; step++) {
        const Vec2 half = glm::mix(from, to, float(step) / 4);
        Input::FingerMove(1, middle + half);
        Input::FingerMove(2, middle - half);
        Frame::Run(0.05f);
    }
    Input::FingerUp(1, middle + to);
    // The fingers leave either one after the other or without a frame in between.
    if (OneIn(2)) driver_->Frames();
    Input::FingerUp(2, middle - to);
    driver_->Frames(2);
}

void Monkey::Type() {
    const std::string& text = AnyOf(kTexts);
    const bool replaces = OneIn(2), enters = !OneIn(3);
    Note(Concat(replaces ? "replace by \"" : "type \"", text.substr(0, 30), enters ? "\" and enter" : "\""));
    // Control and A select what is there, so that the text takes its place.
    if (replaces) driver_->Press(Key::A, true);
    driver_->Type(text);
    if (enters) driver_->Press(Key::Return);
}

void Monkey::PressKey() {
    const Key key = AnyOf(kKeys);
    const bool withControl = OneIn(3);
    Note(Concat("key ", int(key), withControl ? " with control" : ""));
    driver_->Press(key, withControl);
}

void Monkey::Undo() {
    const int undone = 1 + Below(4), redone = Below(4);
    Note(Concat("undo ", undone, ", redo ", redone));
    // With 2 undone and 1 redone the keys are Z, Z, Y. More may be redone than was undone.
    for (int i = 0; i < undone + redone; i++) driver_->Press(i < undone ? Key::Z : Key::Y, true);
}

void Monkey::GoBack() {
    Note("back");
    driver_->Press(Key::Escape);
}

void Monkey::TurnScreen() {
    // A phone or tablet swaps its sides; a desktop window gets a new size from 640 x 480 to 2039 x
    // 1279.
    Vec2 size(Device::Height(), Device::Width());
    if (Device::IsDesktop()) size = {640 + Below(1400), 480 + Below(800)};
    Note("screen " + Shown(size));
    SetScreen(size);
    driver_->Frames(2);
}

void Monkey::Pause() {
    const int seconds = AnyOf(std::array{1, 60, 3600, 3 * 86400});
    Note(Concat("pause for ", seconds, " s"));
    Main::Instance()->Pause();
    driver_->Frames();
    // The clock jumps by up to three days between Pause and Resume, with no frame that lasts that
    // long.
    now_ += seconds * Clock::kTicksPerSecond;
    Main::Instance()->Resume();
    driver_->Frames();
}

void Monkey::Wait() {
    Note("wait");
    Pass(Between(1, 20));
}

// On the page that the application opens in the browser.
void Monkey::SignIn() {
    Note("sign in");
    // Otherwise the loop below would also follow addresses that were opened earlier.
    native_->calls.clear();
    SignInDialogController::SignIn(SignInType::Google, [](bool) {});
    // Goes through a copy, because following the link can make the application call native_ again
    // and change the list.
    for (const std::string& call : std::vector(native_->calls))
        if (call.starts_with("Open "))
            Native::LinkActivated.Raise(backend_.FillInSignInPage(call.substr(5), Concat("Monkey ", seed_)));
    Pass(1);
}

// What the backend's workers make of it takes real time, on a busy machine much.
void Monkey::ImportModel() {
    Note("import a model");
    const Path file = folder_ / "table.zip";
    WriteFile(file, model_files::Zip(model_files::ObjTable()));
    const auto asset = UserAssetStorage::CreateAsset();
    AssetProcessor::SetEditingAsset(asset);
    ModelUploader::UploadModel(asset, file, [](const std::string&) {});
    const std::set ends = {AssetStatus::Ready, AssetStatus::BundleError, AssetStatus::ThumbnailsError};
    // Pass lets the application go on asking for the status, and the sleep gives the workers real
    // time. The loop has no limit of its own: if no end comes, the alarm from the last Note
    // reports a hang.
    while (!ends.contains(asset->GetStatus())) {
        Pass(2);
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    if (asset->GetStatus() != AssetStatus::Ready) Fail("A model isn't imported: " + asset->metaInfo->statusText);
}

void Monkey::PlaceModel() {
    const auto mine = Make<SearchInfo>(*FurnitureCategoriesStorage::GetCategory("My Items"));
    std::vector<Ref<FurnitureVariationInfo>> models;
    for (auto found = FurnitureCatalog::SearchFurnitureVariations(mine); found.Next();)
        if (found.Value()) models.push_back(found.Value());
    // Without an own model in the catalog the turn becomes a tap.
    if (models.empty()) return TapSomething();
    Note("place an own model");
    FurnitureAdding::EmulateFurnitureAdd(Anywhere(), AnyOf(models), OneIn(2));
    driver_->Frames(2);
}

void Monkey::Kill() {
    Note("kill");
    // Unlike the quitting in Play, this drops the application without calling Quit, and the new
    // one finds whatever was saved until then.
    Start();
}

// ---- Checks ----

// The back key leads to the first screen; where a question wants its answer first, some button does.
void Monkey::FindWayOut() {
    // Having no page to go back to isn't enough: a modal popup has to be gone and something has to
    // be there to tap. The wish to quit counts as a way out too.
    const auto isOut = [this] {
        return wantsToQuit_ || (App::CurrentScreen() && !App::IsNavigating() && !App::CanNavigateBack() &&
                                !PopupsManager::Any(&IPopup::IsModal) && !Targets(false).empty());
    };
    for (int step = 0; step < 100 && !isOut(); step++) {
        // The first 20 steps press only the back key; from then on a tap and the back key take
        // turns.
        if (step < 20 || step % 2) GoBack();
        else TapSomething();
        Pass(1);
    }
    if (isOut()) return;
    Fail(Concat("No way out of ", App::Path(), ", which shows: ", Join(driver_->Texts(), " | ")));
    // Starts afresh, so that the remaining actions aren't spent on the screen without a way out.
    Kill();
}

// What is wrong in a document that opens all the same is logged, and fails as any error.
void Monkey::OpenSavedProjects() {
    // Takes the error if the folder doesn't exist yet; the loop then has nothing to go through,
    // where the other constructor would throw.
    std::error_code none;
    for (const auto& folder : std::filesystem::directory_iterator(ProjectStorage::MyProjectsPath(), none)) {
        const auto text = ReadFile(folder.path() / ProjectStorage::ProjectFileName);
        // Remembers the hash of the content and not the path, so a project is read again once it
        // has changed.
        if (!text || !openedDocuments_.insert(std::hash<std::string>()(*text)).second) continue;
        Note("read " + folder.path().filename().string());
        // As the home screen does it. Right after a start the account's list of models may still be on its way.
        StartRoutine(ServerApi::Host(), UserAssetEntityStorage::DownloadUserAssets(
                                            UserAssetEntityStorage::FindUserAssets(*text), true, true));
        if (!ProjectStorage::OpenProjectFromXml(*text, folder.path())) Fail("A saved project doesn't open");
    }
}

void Monkey::OnLog(Log::Channel channel, std::string_view text) {
    if (channel != Log::Channel::Error && channel != Log::Channel::Exception) return;
    if (std::ranges::any_of(kNoFaults, [&](const char* part) { return Contains(text, part); })) return;
    Fail(Concat("Logged: ", text));
}

void Monkey::Fail(const std::string& what) {
    // The same text fails once for each monkey, or a repeated error would bury the others.
    if (failures_.insert(what).second) ADD_FAILURE() << what << "\n" << Story() << CallStack();
}

// ---- Its world ----

void Monkey::Start() {
    Note("start");
    // Read before the old driver goes, as the new one is made with this size. So a turned screen
    // stays turned after a restart.
    const Vec2 size = Camera::ScreenSize();
    application_.reset();
    driver_.reset();
    driver_.emplace(int(size.x), int(size.y));
    wantsToQuit_ = false;

    auto native = std::make_unique<RecordingNative>();
    // The application owns it from here on; this pointer is valid until the next Start and lets
    // SignIn read the recorded calls.
    native_ = native.get();
    native->pictures = folder_ / "pictures";
    native->files = {folder_ / "picked.jpg"};
    WriteFile(native->files[0], ReadFile(Resources::Find("DesignStyles/Other-livingroom.jpg.bytes").value()).value());
    ServerAddresses addresses(backend_.Url());
    addresses.shops.hasAffiliateShop = hasShop_;
    // Its seed comes from chance_ and its time from now_, so what the application draws and dates
    // follows the monkey's seed and clock.
    application_.emplace(Surroundings{.folder = folder_.Get(),
                                      .native = std::move(native),
                                      .utcNow = [this] { return now_; },
                                      .seed = chance_(),
                                      .server = addresses,
                                      .firstSteps = firstSteps_});
    Input::SetMouseIsFinger(Device::IsMobile());
    Pass(3);
}

void Monkey::SetScreen(Vec2 size) {
    Camera::SetScreenSize(size);
    Device::SetFacts({.dpi = dpi_});
}

// In few long frames, as on a slow device.
void Monkey::Pass(float seconds) {
    // 0.4 seconds are four frames of 0.1, and 20 seconds are twelve of 1.67.
    const int frames = seconds < 1 ? 4 : 12;
    for (int i = 0; i < frames; i++) {
        Frame::Run(seconds / float(frames));
        // Cut to whole milliseconds: Pass(1) is twelve frames of 83.3 ms, of which the clock gets
        // 83 each.
        now_ += int64_t(seconds / float(frames) * 1000) * (Clock::kTicksPerSecond / 1000);
        AwaitAnswers();
    }
}

// How many frames answers and models take depends on the machine. So those frames take no time, and a few more follow,
// for what goes on from frame to frame.
void Monkey::AwaitAnswers() {
    // There is no limit here either; an answer that doesn't come ends in the alarm of LastWords.
    while (!requests_.empty() || SceneObjectFactory::AllLoadingAssetObjectsCount() > 0) {
        std::erase_if(requests_, [](const auto& request) { return !request || request->IsDone(); });
        if (!requests_.empty()) std::this_thread::sleep_for(std::chrono::milliseconds(2));
        for (int i = requests_.empty() ? 6 : 1; i > 0; i--) Frame::Run(0);
    }
}

void Monkey::AnswerAsShop(WebRequest& request) {
    // Everything in the answer follows from the hash of the address, so asking twice gives the
    // same list and the same picture.
    const size_t lot = std::hash<std::string>()(request.url);
    if (request.url.starts_with(kShop))
        return request.Finish(200, model_files::Png({float(lot % 7) / 7, float(lot % 5) / 5, 1}));
    Json items = Json::array();
    // Up to 19 items, or none. A hash of 7 gives 7 of them at the price 7: numbers 0 and 4 have
    // the overlong name, 0 and 5 a size that can't be read, and number 1 has "50 x 57 cm". The
    // next page is then "/p?AfterId=7".
    for (size_t i = 0; i < lot % 20; i++)
        items.push_back({{"Id", Concat(lot, ".", i)},
                         {"Name", i % 4 ? Concat("Thing ", i, ", Wool") : std::string(200, 'W')},
                         {"Size", i % 5 ? Concat(30 + i * 20, " x ", 50 + lot % 150, " cm") : "big"},
                         {"Currency", "USD"},
                         {"CurrentPrice", Concat(lot % 1000)},
                         {"StockAvailability", "InStock"},
                         {"Url", Concat(kShop, "thing/", i)},
                         {"ImageUrl", Concat(kShop, "photo/", lot, "/", i)}});
    const bool isLast = lot % 3 == 0;
    request.Finish(200, Json{{"Items", items}, {"nextpageuri", isLast ? "" : Concat("/p?AfterId=", lot)}}.dump());
}

void Monkey::Note(const std::string& action) {
    lastActions_.push_back(Concat("  ", done_, " [", Whereabouts(), "] ", action, "\n"));
    if (std::getenv("MONKEY_TRACE")) std::fputs(lastActions_.back().c_str(), stderr);
    if (lastActions_.size() > 20) lastActions_.pop_front();
    // This also starts the time for a hang anew, so one action may take that long.
    lastWords_.Set(Story());
}

std::string Monkey::Story() const {
    std::string story = Concat("SEED=", seed_, " (", setting_, "), last actions:\n");
    for (const std::string& action : lastActions_) story += action;
    return story;
}

std::vector<Monkey::Target> Monkey::Targets(bool ofDrags) {
    // Brings the rectangles up to date, or places from before the last change would be tapped.
    Layout::Now();
    const Vec2 screen = Camera::ScreenSize();
    const PointerAction action = ofDrags ? PointerAction::Drag : PointerAction::Click;
    std::vector<Target> targets;
    for (const Canvas* canvas : Canvas::Active())
        canvas->Owner().ForEach(
            [&](SceneObject& object) {
                const Rectangle* element = Rectangle::Of(&object);
                // An object whose event would be handled by a parent is left out; the parent gets
                // its own turn.
                if (!element || EventSystem::HandlerAtOrAbove(&object, action) != &object) return;
                const Vec2 place = element->ScreenRect().Center();
                // Written as a negation so that a place that is not a number is dropped too, since
                // its comparisons are false.
                if (!(place.x >= 0 && place.y >= 0 && place.x < screen.x && place.y < screen.y)) return;
                const auto hits = EventSystem::HitsAt(place);
                if (!hits.empty() && hits[0].object->IsBelow(object)) targets.push_back({NameOf(object), place});
            },
            false);
    // The order in which labels were made differs from run to run.
    std::ranges::stable_sort(targets, {}, [](const Target& each) { return std::pair(each.place.x, each.place.y); });
    return targets;
}

// More often near the middle, where the room is.
Vec2 Monkey::Anywhere() {
    const auto share = [this] {
        // The sum of two equal shares of one half lies between 0 and 1 and is likeliest at 0.5.
        const float first = Between(0, 0.5f);
        return first + Between(0, 0.5f);
    };
    // Braces fix the order of the two calls, so x gets its chance before y with whichever
    // compiler.
    return Camera::ScreenSize() * Vec2{share(), share()};
}

}  // namespace app
