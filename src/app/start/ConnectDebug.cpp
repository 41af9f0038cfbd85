/*
 * Hooks up the debugging tools: a command that refreshes thumbnails, rows for the main menu, and a
 * button that opens an online project by link. The handlers are subscribed whether or not
 * debugging is on.
 */
#include "app/debug/DebugCommands.h"
#include "app/debug/DebugGenerateModularThumbnails.h"
#include "app/editor/catalog_ui/CatalogEditing.h"
#include "app/home/menu/MainMenuController.h"
#include "app/shell/AppScreen.h"
#include "app/start/Connect.h"
#include "app/ui/toolbars/ToolbarButton.h"
#include "document/core/Settings.h"

namespace app {

// On the page with which the edition begins.
static void OfferOpeningByLink(AppScreen& screen) {
    // Asked at every change of view, so switching the debug mode shows its effect on this button
    // with the next change.
    if (!Settings::IsDebug()) return;
    const std::string view = screen.CurrentViewName();
    if (view == "RoomTypesView" || (view == "MyProjectsView" && Settings::AppId() == "kitchen"))
        AppScreen::RightToolbar().AddButton(Make<ToolbarButton>(Make<DebugOpenOnlineProjectByLink>(), "Open"));
}

void ConnectDebug() {
    CatalogEditing::RefreshThumbnails.Set(
        [](const auto& variation) -> Ref<Command> { return Make<DebugGenerateModularThumbnails>(variation); });
    // Assigned over at each start, which replaces the handlers of the one before.
    static auto* offers = new std::array<Subscription, 2>();
    *offers = {MainMenuController::AddingDebugRows.Subscribe(AddDebugRows),
               AppScreen::ViewChanged.Subscribe(OfferOpeningByLink)};
}

}  // namespace app
