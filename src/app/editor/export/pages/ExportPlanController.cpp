/*
 * Builds the column of the export sheet and takes it down again. Init shows the tiles and starts a
 * routine that adds the groups over later frames; each group gets a list with some cells of the
 * "all" list, and its item goes into the queue that loads pictures. Dispose stops the routine and
 * the queue before it disposes the groups and lists that they work on.
 */
#include "app/editor/export/pages/ExportPlanController.h"

#include "app/editor/export/pages/ExportCommands.h"
#include "app/editor/export/pages/ExportItemsHelper.h"

namespace app {

// The members are initialised in the order of their declaration, and each of these needs the one
// before it.
ExportPlanController::ExportPlanController(SceneObject& parent, float width)
    : instance_(Templates::Instantiate("Projects/ExportPlan/export-plan-container", &parent)),
      leftContent_(instance_->Find("LeftContent")),
      galleryWidth_(width - leftContent_->Get<LinearGroup>()->GetPadding().Along(0)) {}

void ExportPlanController::Init() {
    // A list kept from before may hold rooms that have changed since, so it is dropped and made
    // anew.
    ExportItemsHelper::Clear();
    instance_->SetAsFirstSibling();
    files_ = Make<FilesCommand>();
    groups_.push_back(Make<ExportPlanGroup>(*leftContent_, files_));
    filling_ = StartRoutine(*this, CreateThumbnailsGroupsAsync());
}

Routine ExportPlanController::CreateThumbnailsGroupsAsync() {
    // A copy, because a Clear during the waits below would destroy the kept list under the loop.
    // The items themselves are shared.
    const ExportList list = ExportItemsHelper::CommonItems();
    allPages_ = Make<PagesCommand>(PagesCommand::AllFilter);
    for (const ExportEntry& entry : list) {
        for (int frame = 0; frame < 5; frame++) co_await EndOfFrame();
        if (!leftContent_) co_return;
        if (entry.title != PagesCommand::AllFilter)
            Templates::Instantiate("Projects/ExportPlan/room-heading", leftContent_.Get())
                ->GetBelow<Label>()
                ->SetText(entry.title);
        // An item without slots, such as the photos of a room that has no renders, gets no group:
        // ExportPlanGroup measures the first cell and needs one.
        for (const auto& item : entry.items)
            if (!item->Pictures().empty()) CreateGroup(item);
    }
}

void ExportPlanController::CreateGroup(const Ref<ExportItem>& item) {
    const auto pages = pages_.emplace_back(Make<PagesCommand>("", allPages_));
    // The cells must be there before the group is made, which reads their size and count, and
    // before SetCommand, which looks them up by slot.
    pages->SetItems(allPages_->GetItemsByFilter(item->filter));
    groups_.push_back(Make<ExportPlanGroup>(*leftContent_, galleryWidth_, pages, item->translatedTitle, item->room,
                                            [item] { ExportHelper::ShowExportMessageBox(item); }));
    item->SetCommand(pages);
    queue_->RunAsync(item);
}

int ExportPlanController::GetCheckedCount() const { return allPages_ ? allPages_->CheckedCount() : 0; }

void ExportPlanController::Dispose() {
    // The queue exists from construction until the first Dispose, so a second call ends here.
    if (!queue_) return;
    filling_.Stop();
    std::exchange(queue_, nullptr)->Destroy();
    for (const auto& group : std::exchange(groups_, {})) group->Dispose();
    for (const auto& pages : std::exchange(pages_, {})) pages->Dispose();
    if (allPages_) std::exchange(allPages_, nullptr)->Dispose();
    std::exchange(files_, nullptr)->Dispose();
    ExportItemsHelper::Clear();
    if (instance_) instance_->Destroy();
}

}  // namespace app
