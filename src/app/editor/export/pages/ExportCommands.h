#pragma once

#include "app/editor/export/pages/ExportItem.h"
#include "app/editor/export/share/ShareCommands.h"

// Both take the wanted pictures of their items, wait for those that aren't made yet, and go on after they were
// disposed.
namespace app {

// Writes a new PDF with a page for each into the export folder, and shows that folder.
class ExportPdf final : public Command {
public:
    // Without items, the fixed set of ExportItemsHelper.
    explicit ExportPdf(std::optional<std::vector<Ref<ExportItem>>> items = {}) : items_(std::move(items)) {}
    void Click() override;

private:
    std::optional<std::vector<Ref<ExportItem>>> items_;
};

// Shares them as PNG files.
class ExportImages final : public ShareImageBase {
public:
    explicit ExportImages(std::vector<Ref<ExportItem>> items) : items_(std::move(items)) { toPng = true; }
    void Click() override;

private:
    std::vector<Ref<ExportItem>> items_;
};

// Logs the usage event, clicks the command and disposes it.
void RunExport(const Ref<Command>& command, const char* category, const char* label);

// Ask whether it shall be a PDF or pictures.
struct ExportHelper {
    static void ShowExportAllMessageBox();
    // Not when none of its pictures is wanted.
    static void ShowExportMessageBox(const Ref<ExportItem>& item);
};

}  // namespace app
