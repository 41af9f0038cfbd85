#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/start/Connect.h"
#include "app/ui/AppHooks.h"
#include "document/storage/AutosaveStorage.h"

namespace app {

void ConnectShell() {
    AppHooks::CurrentViewName.Set([] {
        const AppScreen* screen = App::CurrentScreen();
        if (!screen) return std::string("Default");
        return screen->CurrentView() ? screen->CurrentViewName() : ClassName(*screen);
    });
    AppHooks::IsNavigating.Set([] { return App::IsNavigating(); });
    AppHooks::BottomToolbar.Set([] { return &Main::BottomToolbar().Owner(); });
    AutosaveStorage::WhenReadyForNavigate.Set(
        [](std::function<void()> action) { App::CheckIsReadyForNavigate(action); });
}

}  // namespace app
