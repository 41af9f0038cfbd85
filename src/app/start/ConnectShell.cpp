/*
 * Fills the hooks by which other layers reach the shell: applied settings, the message about a
 * project that is too new, the view's name, navigation and the bottom toolbar.
 */
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/start/Connect.h"
#include "app/ui/AppHooks.h"
#include "app/ui/popups/MessageBox.h"
#include "document/core/AppSettingsController.h"
#include "document/storage/ProjectStorage.h"
#include "engine/native/Native.h"

namespace app {

namespace {

// The newer version is on the backend's site; without a backend there is nowhere to send the person.
void TellProjectIsTooNew() {
    DialogParameters box{.title = "#ProjectRevisionError", .cancelButton = DialogButton("Cancel")};
    if (const std::string site = AppSettingsController::BackendUrl(); !site.empty()) {
        // The button keeps its own copy of the address, as it is pressed after this function has
        // returned.
        box.buttons = {DialogButton("#UpdateApp", [site] { Native::Get().OpenAddress(site); })};
        box.activeButton = 1;
    }
    MessageBox::Show(std::move(box));
}

}  // namespace

void ConnectShell() {
    AppSettingsController::Applied.Set(Main::AppSettingsIsLoaded);
    ProjectStorage::ShowRevisionErrorMessageBox.Set(TellProjectIsTooNew);
    AppHooks::CurrentViewName.Set([] {
        const AppScreen* screen = App::CurrentScreen();
        // With no screen yet the name is Default; a screen without a view goes by its class name.
        if (!screen) return std::string("Default");
        return screen->CurrentView() ? screen->CurrentViewName() : ClassName(*screen);
    });
    AppHooks::IsNavigating.Set([] { return App::IsNavigating(); });
    AppHooks::BottomToolbar.Set([] { return &Main::BottomToolbar().Owner(); });
}

}  // namespace app
