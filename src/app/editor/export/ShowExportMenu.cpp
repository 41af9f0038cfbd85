/*
 * Puts together a box with one button for each way out that is possible at the moment, and shows
 * it. Click() merely collects the offers; the work runs when a button is pressed, after its event
 * is logged.
 */
#include "app/editor/export/ShowExportMenu.h"

#include "app/editor/export/FloorPlanCommands.h"
#include "app/editor/export/pages/ExportPlanPopup.h"
#include "app/editor/export/share/Export3dsMax.h"
#include "app/editor/export/share/ShareProject.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/MessageBox.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Settings.h"

namespace app {

namespace {

// The command is disposed of as soon as its click returns, so it suits commands that don't need
// themselves afterwards.
void RunOnce(const Ref<Command>& command) { command->Click(), command->Dispose(); }

}  // namespace

bool ShowExportMenu::Visible() const { return Command::Visible() && !EditorHelper::EditRoomModeStrict(); }

void ShowExportMenu::Click() {
    Dialog::HideAll(false);
    DialogParameters box{.title = "#ExportProjectTitle", .cancelButton = DialogButton("Cancel"), .isVertical = true};
    // The button copies what it needs, as it is pressed after this call has ended. The texts are
    // kept as bare pointers, so pass literals.
    const auto offer = [&](const char* caption, const char* action, const char* label, std::function<void()> run) {
        box.buttons.emplace_back(caption, [=] { AppAnalytics::LogEvent("ShowExportMenu", action, label), run(); });
    };
    // One command answers both questions below, and the buttons that use it keep it alive through
    // their copies of the reference.
    const auto share = Make<ShareProjectFromEditor>();
    if (share->CanSharePhoto())
        offer("#ExportProjectImage", "ShareProjectFromEditor", "SharePhoto",
              [share] { share->SharePhoto(), share->Dispose(); });
    offer("#ExportFloorplan", "ShareFloorplanFromEditor", "ExportFloorplan",
          [] { RunOnce(Make<ShareFloorplanFromEditor>()); });
    if ((Settings::IsDebug() || IsAdmin()) && EditorHelper::IsLoaded())
        offer("#ExportPDF", "ExportPDF  ", "ExportPDF", ExportPlanPopup::Create);
    if (share->CanShareLink())
        offer("#ExportProjectLink", "ShareProjectFromEditor", "ShareLink",
              [share] { share->ShareLink(), share->Dispose(); });
    if (Export3dsMax::IsAvailable())
        offer("#Send3dsMax", "Export3dsMax", "Send3dsMax", [] { RunOnce(Make<Export3dsMax>()); });
    MessageBox::Show(std::move(box));
}

}  // namespace app
