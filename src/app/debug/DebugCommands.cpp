/*
 * Fills the debug group of the menu and holds the click handlers of its smaller commands. Each row
 * wraps a command in a toolbar button, and DebugCommand::Visible() gives these commands a common
 * condition for being shown. The handlers open a project by its address, pause the application,
 * export the scene as XML or open a file dialog.
 */
#include "app/debug/DebugCommands.h"

#include "app/debug/DebugCheckModelPerformance.h"
#include "app/debug/DebugGenerateModularThumbnails.h"
#include "app/debug/DebugUpdateOnlineProjectsMetadata.h"
#include "app/debug/ModelChecks.h"
#include "app/debug/TestCvImageLoader.h"
#include "app/editor/export/Export3dsScene.h"
#include "app/editor/session/ProjectController.h"
#include "app/retail/ikea/IkeaDataTool.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/shell/Screens.h"
#include "app/ui/FileDialog.h"
#include "app/ui/popups/InputBox.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/toolbars/ToolbarButtons.h"
#include "document/core/Device.h"
#include "document/core/Settings.h"
#include "engine/native/Native.h"

namespace app {

void AddDebugRows(ToolbarCanvasController& rows, bool isEditor) {
    const auto add = [&](const char* caption, Ref<Command> command) {
        rows.AddButton(Make<MainMenuToolbarButton>(std::move(command), caption, "", true));
    };
    add("Open project URL", Make<DebugOpenOnlineProjectByLink>());
    add("Update IKEA catalog", Make<DebugCheckIkeaFurnitureOnSale>());
    add("Pause", Make<DebugPause>());
    // Outside the editor the list ends after the three rows above. The rest is offered in the
    // editor only.
    if (!isEditor) return;
    add("Generate Render Xml", Make<DebugGenerateRenderXml>());
    add("Generate 2D floorplans", Make<DebugUpdateOnlineProjectsMetadata>(true));
    add("Update projects metadata", Make<DebugUpdateOnlineProjectsMetadata>(false));
    add("Generate modular thumbnails", Make<DebugGenerateModularThumbnails>(nullptr));
    add("Check model bounds", Make<DebugCheckModelBounds>());
    add("Check model xml size", Make<DebugCheckModelXmlSize>());
    add("Check model shadow", Make<DebugCheckModelShadow>());
    add("Bitmap", Make<DebugBitmap>());
    add("Check model performance", Make<DebugCheckModelPerformance>());
    add("Test background removal", Make<CustomActionCommand>([] { Make<TestCvImageLoader>(); }, "TestCvImageLoader"));
}

// All conditions must hold. The desktop test applies only to commands that asked for it in their
// constructor, such as DebugPause and DebugBitmap.
bool DebugCommand::Visible() const {
    return Command::Visible() && Settings::IsDebug() && (!needsDesktop_ || Device::IsDesktop());
}

// Takes a link that contains the home address as typed, or one that begins with the native root
// once it is formatted. The click handler formats the link in the same way before it navigates.
bool DebugOpenOnlineProjectByLink::IsAccepted(const std::string& link) {
    return Contains(link, Screens::Home) || App::FormatProjectUrl(link).starts_with(App::NativeRootPath);
}

void DebugOpenOnlineProjectByLink::Click() {
    InputBoxParameters box;
    box.title = "Project URL", box.cancelButton = DialogButton("Cancel"), box.activeButton = 1;
    box.buttons.emplace_back("Open Url",
                             [](const std::string& link) { App::ForceNavigate(App::FormatProjectUrl(link)); });
    // Checks the typed text, and the message below is what a refused link shows.
    box.validate = IsAccepted;
    box.validationErrorMessage = "URL should start with " + App::RootPath() + " or marbelvine://project";
    InputBox::Show(std::move(box));
}

// Read from the present state, so the row names what the next click will do.
Caption DebugPause::Caption() const { return Main::IsPaused() ? "Unpause" : "Pause"; }

void DebugPause::Click() { Main::IsPaused() ? Main::Instance()->Resume() : Main::Instance()->Pause(); }

void DebugGenerateRenderXml::Click() {
    const auto xml = Export3dsScene::ExportAsXml(ProjectController::Instance(), {});
    // Without an exported scene there is nothing to show, so the click ends without a message.
    if (!xml) return;
    // Logged before the copy is tried, so the text is at hand even if the clipboard refuses it.
    // The title then says which of the two to look at.
    Log::Info("RenderXml:\n" + *xml);
    const bool isCopied = Native::Get().WriteClipboard(*xml);
    MessageBox::Show(
        {.title = isCopied ? "Xml is generated and copied to clipboard" : "Xml is generated and written to the log",
         .cancelButton = DialogButton("Ok")});
}

void DebugBitmap::Click() {
    // The chosen path is ignored, since only the dialog itself is being tried.
    FileDialog::Open("#ChooseModel", "#ModelFilesFilter", {"jpg", "png", "bmp"}, [](const Path&) {});
}

}  // namespace app
