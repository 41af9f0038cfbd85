#pragma once

#include "app/editor/export/pages/ExportPlanGroup.h"
#include "app/editor/export/pages/LoadTexturesHelper.h"

namespace app {

// The scrolling column of the export sheet: the kinds of file at once, then every few frames the groups of one room.
class ExportPlanController final : public Object {
public:
    // Fills `parent`, which is `width` wide.
    ExportPlanController(SceneObject& parent, float width);

    int GetCheckedCount() const;
    // Also drops the export list, and the pictures that aren't made yet.
    void Dispose();

protected:
    void Init() override;

private:
    Routine CreateThumbnailsGroupsAsync();
    void CreateGroup(const Ref<ExportItem>& item);

    WeakRef<SceneObject> instance_, leftContent_;
    float galleryWidth_;
    Ref<FilesCommand> files_;
    Ref<PagesCommand> allPages_;  // the others share its cells
    std::vector<Ref<PagesCommand>> pages_;
    std::vector<Ref<ExportPlanGroup>> groups_;
    Ref<LoadTexturesHelper> queue_ = Make<LoadTexturesHelper>();
    RunningRoutine filling_;
};

}  // namespace app
