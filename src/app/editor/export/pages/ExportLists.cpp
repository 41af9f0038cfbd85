/*
 * Fills the two kinds of list in the export sheet: the picture cells, and the tiles that export
 * everything as one kind of file. The "all" list makes the cells, and GetItemsByFilter hands out
 * those same objects for the groups, so a mark set in a group also counts in the CheckedCount of
 * the "all" list. A choice in a group is passed on to its master, while choosing a tile runs its
 * action at once.
 */
#include "app/editor/export/pages/ExportLists.h"

#include <algorithm>

#include "app/editor/export/pages/ExportCommands.h"
#include "app/editor/export/pages/ExportItemsHelper.h"
#include "app/editor/export/share/Export3dsMax.h"
#include "app/editor/export/share/ShareProject.h"
#include "document/core/AppAnalytics.h"

namespace app {

using namespace document;

// ---- PagesCommand ------------------------------------------------------------------------------------------------

void PagesCommand::Init() {
    ProjectList::Init();
    forceSelectionChanged = true;
    // The other lists make no cells of their own; they are given some of the master's through
    // SetItems.
    if (filter_ != AllFilter) return;
    ItemList cells;
    // The order matters: cells of an item follow its slots, and GetItemsByFilter keeps that order,
    // so ExportItem can find the cell of a slot by index. Pictures that aren't made yet give a
    // null preview.
    for (const auto& item : ItemsOf(ExportItemsHelper::CommonItems()))
        for (const ExportItem::Picture& picture : item->Pictures())
            cells.push_back(Make<ExportPlanGalleryItem>(picture.preview, item->filter));
    SetItems(std::move(cells));
}

ListCommand::ItemList PagesCommand::GetItemsByFilter(const std::string& filter) const {
    ItemList cells;
    for (const auto& item : Items())
        if (item.As<ExportPlanGalleryItem>()->filter == filter) cells.push_back(item);
    return cells;
}

int PagesCommand::CheckedCount() const {
    const auto isChecked = [](const Ref<GalleryItem>& item) {
        return item.As<ExportPlanGalleryItem>()->CheckForExport();
    };
    return int(std::ranges::count_if(Items(), isChecked));
}

void PagesCommand::SetSelectedItem(Ref<GalleryItem> item) {
    ProjectList::SetSelectedItem(item);
    // The "all" list has no master, and a group's master may be gone, as it is held weakly.
    if (master_) master_->SetSelectedItem(item);
}

// ---- FilesCommand ------------------------------------------------------------------------------------------------

void FilesCommand::Init() {
    ListCommand::Init();
    ItemList tiles;
    const auto add = [&](const char* title, const char* icon, std::function<void()> action) {
        tiles.push_back(Make<ExportFilesGalleryItem>(icon, I18n::Translate(title), std::move(action)));
    };
    // The items are looked up on the click, not here, so a tile exports the list that is current
    // then.
    add("#FileExportPdf", "export_pdf.png",
        [] { RunExport(Make<ExportPdf>(ItemsOf(ExportItemsHelper::CommonItems())), "FilesCommand", "ExportPDF"); });
    add("#FileExportImages", "export_jpg.png", [] {
        RunExport(Make<ExportImages>(ItemsOf(ExportItemsHelper::CommonItems())), "FilesCommand", "ExportImages");
    });
    // This tile and the link may be missing, which leaves two to four tiles. RowCount gives (4 +
    // 2) / 3 = 2 rows for four, and one row for two or three.
    if (Export3dsMax::IsAvailable())
        add("#FileExportMax", "export_max.png", [] { RunExport(Make<Export3dsMax>(), "FilesCommand", "Send3dsMax"); });
    if (ShareProjectBase::HasShareSite())
        add("#FileExportLink", "share_link.png", [] {
            // RunExport would call Click, but this tile needs ShareLink, so it logs, acts and
            // disposes by itself in the same order.
            const auto share = Make<ShareProjectFromEditor>();
            AppAnalytics::LogEvent("FilesCommand", ClassName(*share), "ShareLink");
            share->ShareLink(), share->Dispose();
        });
    else Log::Debug("Can not share link");
    SetItems(std::move(tiles));
}

void FilesCommand::SetSelectedItem(Ref<GalleryItem> item) {
    ListCommand::SetSelectedItem(item);
    if (const auto tile = item.As<ExportFilesGalleryItem>()) tile->OnClick();
}

}  // namespace app
