/*
 * Turns gathered pictures into a PDF or a set of PNG files, and asks which of the two it shall be.
 * Both commands hand their items to ExportProgress::Gather with a callback that takes the finished
 * pages, so nothing is written or shared before Gather calls back. RunExport disposes a command
 * right after its click, so a callback has to bring along what it needs.
 */
#include "app/editor/export/pages/ExportCommands.h"

#include "app/editor/export/pages/ExportItemsHelper.h"
#include "app/editor/export/pages/ExportProgress.h"
#include "app/editor/export/pages/PdfDocument.h"
#include "app/editor/export/share/ExportFolder.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/AppAnalytics.h"
#include "engine/base/UnusedPath.h"
#include "engine/native/Native.h"

namespace app {

using namespace document;

namespace {

void WritePdf(const std::vector<ExportProgress::Page>& pages) {
    PdfDocument document;
    for (const auto& page : pages) document.AddPage(page.heading, page.png);
    const auto bytes = document.Save();
    const Path folder = ExportFolder::Get();
    // The stamp is no finer than a second, so two quick exports can ask for the same name; hence
    // UnusedPath.
    const Path file = UnusedPath(folder / ("export_" + ExportFolder::Now("hh-mm-ss_dd-MM-yy") + ".pdf"));
    if (!bytes || !WriteFile(file, *bytes)) return ExportFolder::ShowError(folder);
    NotificationBox::Show("#ExportPdfSaved");
    Native::Get().OpenFolder(folder);
}

void AskForKind(const std::vector<Ref<ExportItem>>& items, const char* imagesLabel) {
    // The buttons are pressed after this function has returned, so both lambdas copy the items. Of
    // `imagesLabel` they copy just the pointer: pass a literal, or other text that lasts.
    const auto pdf = [items] { RunExport(Make<ExportPdf>(items), "ExportHelper", "ExportPDF"); };
    const auto images = [items, imagesLabel] { RunExport(Make<ExportImages>(items), "ExportHelper", imagesLabel); };
    MessageBox::Show({.title = "#ExportProjectTitle",
                      .buttons = {DialogButton("#ExportPDF", pdf), DialogButton("#ExportImageSaveToGallery", images)},
                      .cancelButton = DialogButton("Cancel"),
                      .hidePopups = false,  // the sheet knows what is ticked
                      .isVertical = true});
}

}  // namespace

// Only a missing list brings in the fixed set; an empty one is passed on as it is.
void ExportPdf::Click() { ExportProgress::Gather(items_ ? *items_ : ExportItemsHelper::FixedItems(), WritePdf); }

void ExportImages::Click() {
    // The Ref keeps the command in memory until the pages have come. They are taken by value, so
    // that the PNG strings can be moved out rather than copied.
    ExportProgress::Gather(items_, [self = Ref<ExportImages>(this)](std::vector<ExportProgress::Page> pages) {
        std::vector<std::string> pictures;
        for (auto& page : pages) pictures.push_back(std::move(page.png));
        self->SharePictures(std::move(pictures));
    });
}

void RunExport(const Ref<Command>& command, const char* category, const char* label) {
    AppAnalytics::LogEvent(category, ClassName(*command), label);
    command->Click();
    command->Dispose();
}

void ExportHelper::ShowExportAllMessageBox() { AskForKind(ItemsOf(ExportItemsHelper::CommonItems()), "ExportImages"); }

void ExportHelper::ShowExportMessageBox(const Ref<ExportItem>& item) {
    if (!item) return ErrorHelper::LogError("ExportGroup is empty");
    if (item->WantedCount() > 0) AskForKind({item}, "ExportImage");
}

}  // namespace app
