/*
 * Gives a screen its exchangeable view and its place in the shared toolbars. Views are registered
 * by class name; SetCurrentView makes one on the active camera's object, and Show lets it take
 * over from the old one, which then exits and is destroyed. Started picks the first view from the
 * parameters, Step turns the back key into closing popups or going back, and Dispose takes
 * everything down before the next screen comes.
 */
#include "app/shell/AppScreen.h"

#include <map>

#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/shell/TimersController.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/MessageBox.h"
#include "document/core/AppAnalytics.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/input/Input.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

std::map<std::string, ScreenView* (*)(SceneObject&), std::less<>>& Views() {
    static auto* views = new std::map<std::string, ScreenView* (*)(SceneObject&), std::less<>>();
    return *views;
}

}  // namespace

void AppScreen::Register(std::string name, Factory factory) { Views()[std::move(name)] = factory; }

bool AppScreen::HasView(const std::string& name) { return Views().contains(name); }

std::vector<std::string> AppScreen::ViewNames() {
    const auto names = std::views::keys(Views());
    return {names.begin(), names.end()};
}

// ---- The view ----------------------------------------------------------------------------------------------------

std::string AppScreen::CurrentViewName() const { return view_ ? ClassName(*view_) : std::string(); }

void AppScreen::SetCurrentView(const std::string& name, bool force) {
    // Without a view the current name is empty, so an empty name then does nothing either.
    if (name == CurrentViewName() && !force) return;
    const auto factory = Views().find(name);
    if (factory == Views().end()) {
        // An empty name is the regular way to show no view and isn't logged.
        if (!name.empty()) Log::Error("No view is called " + name);
        Show(nullptr);
        return;
    }
    Show(factory->second(Main::ActiveCamera().Owner()));
}

void AppScreen::Show(ScreenView* view) {
    const Ref<ScreenView> next(view), old = view_.Lock();
    // Must come before ExitView, while the old view still has what the new one takes over.
    if (old && next && parameters) next->TakeOver(*old, parameters);
    if (old) {
        Guarded(ClassName(old), [&] { old->ExitView(); });
        old->Destroy();
    }
    // Set before EnterView, so that CurrentView() already gives the new view to whatever runs in
    // there.
    view_ = next;
    if (next && !Guarded(ClassName(next), [&] { next->EnterView(parameters); })) {
        Guarded(ClassName(next), [&] { next->ExitView(); });  // what it had begun
        next->Destroy();
        view_ = nullptr;
        // ForceNavigate waits until the application is ready. A plain Navigate would be ignored
        // here when the view fails during the change of screens, as it can when called from
        // Started.
        App::ForceNavigate(App::HomePage);
    }
    if (parameters) parameters->erase("animate");  // it holds for one change
    ViewChanged.Raise(*this);
    // While disposing, the view is only being cleared, and App reports the next screen itself.
    if (!isDisposing_) AppAnalytics::ScreenChanged(ClassName(*this), CurrentViewName());
}

// With ifNotExist a value that is already there stays; otherwise it is replaced. The map is
// shared, so others who hold these parameters see the change.
void AppScreen::AddCustomParameter(const std::string& name, std::any value, bool ifNotExist) {
    if (!parameters) parameters = std::make_shared<Parameters::element_type>();
    if (ifNotExist) parameters->emplace(name, std::move(value));
    else parameters->insert_or_assign(name, std::move(value));
}

// ---- The toolbars ------------------------------------------------------------------------------------------------

ToolbarCanvasController& AppScreen::LeftToolbar() { return Main::TopToolbar().Left(); }
ToolbarCanvasController& AppScreen::MiddleToolbar() { return Main::TopToolbar().Middle(); }
ToolbarCanvasController& AppScreen::RightToolbar() { return Main::TopToolbar().Right(); }
ToolbarCanvasController& AppScreen::MiddleBottomToolbar() { return Main::TopToolbar().MiddleBottom(); }
ToolbarCanvasController& AppScreen::BottomLeftToolbar() { return Main::BottomToolbar().Left(); }
ToolbarCanvasController& AppScreen::BottomMiddleToolbar() { return Main::BottomToolbar().Middle(); }
ToolbarCanvasController& AppScreen::BottomRightToolbar() { return Main::BottomToolbar().Right(); }

// The toolbars belong to Main and outlive the screen, so buttons left behind would show up on the
// next one.
void AppScreen::DisposeToolbars() {
    for (auto* toolbar : {&LeftToolbar(), &BottomLeftToolbar(), &RightToolbar(), &BottomRightToolbar(),
                          &MiddleToolbar(), &MiddleBottomToolbar(), &BottomMiddleToolbar()})
        toolbar->Dispose();
}

void AppScreen::ShowTitle(const Caption& title, const Caption& subtitle) {
    Main::TopToolbar().SetTitle(title.Text());
    // An empty subtitle leaves the present one standing; HideSubtitle is what clears it.
    if (!subtitle.IsEmpty()) Main::TopToolbar().SetSubtitle(subtitle.Text());
}

void AppScreen::HideSubtitle() { Main::TopToolbar().SetSubtitle(""); }

// ---- Its life ----------------------------------------------------------------------------------------------------

void AppScreen::Started() {
    // The title bar is shared and may still bear the previous screen's texts.
    ShowTitle("");
    HideSubtitle();
    Device::ScreenResolutionChanged.Subscribe(*this, [this](Vec2) {
        if (App::CurrentScreen() == this) OnScreenResolutionChanged();
    });
    if (const std::string view = GetText(parameters, "ScreenView"); !view.empty()) SetCurrentView(view);
}

// The Android back key comes as Escape, and counts when it goes down.
bool AppScreen::IsBackPressed() {
    return Device::IsMobile() ? Input::WentDown(Key::Escape) : Input::WentUp(Key::Escape);
}

void AppScreen::Step() {
    if (!IsBackPressed() || App::IsNavigating()) return;
    // One press does one thing: it closes what floats above, and the next press goes back.
    if (Dialog::IsShown() || Dialog::IsShownModal()) Dialog::HideAll(true);
    else OnBackKey();
}

// Where there is no way back, a mobile device quits at once, while others ask first.
void AppScreen::OnBackKey() {
    if (App::CanNavigateBack()) return App::NavigateBack();
    if (Device::IsMobile()) return App::Quit();
    DialogParameters question;
    question.title = "#AppQuitMessage";
    question.cancelButton = DialogButton("Cancel");
    question.buttons = {DialogButton("Quit", [] { App::Quit(); })};
    question.activeButton = 1;
    MessageBox::Show(std::move(question));
}

void AppScreen::LateStep() {
    if (!Device::IsPhone()) return;
    Label* title = Main::TopToolbar().Title();
    const bool isWide = Device::IsPortraitPhone() && LeftToolbar().GetRectWidth() > 150;
    // Acts only when the state has to change: in portrait, a left toolbar 180 wide hides an
    // enabled title, and the next frame finds nothing to do. At 150 or less, or in landscape, the
    // title returns.
    if (title && title->IsEnabled() == isWide) title->SetEnabled(!isWide);
}

void AppScreen::Dispose() {
    if (isDisposing_) return;
    // Set before the rest, so that a second call returns at once and Show reports no empty view.
    isDisposing_ = true;
    Show(nullptr);
    DisposeToolbars();
    Destroy();
    Dialog::HideAllPopups();
    TimersController::ResetCleanupTimer();
}

}  // namespace app
