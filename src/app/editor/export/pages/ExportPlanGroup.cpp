/*
 * Puts one titled group into the column: a heading, a subtitle and a share button where they are
 * wanted, and a gallery that doesn't scroll by itself. Both constructors work out the height that
 * all cells need together and leave the rest to Build, so the lists must have their cells before a
 * group is made.
 */
#include "app/editor/export/pages/ExportPlanGroup.h"

#include "app/ui/gallery/GalleryController.h"
#include "app/ui/gallery/UITileGallery.h"
#include "app/ui/toolbars/ButtonController.h"

namespace app {

ExportPlanGroup::ExportPlanGroup(SceneObject& parent, const Ref<FilesCommand>& files) {
    // The first tile stands for the height of all, so there must be one. Four tiles make two rows
    // of 150, which is 300.
    const float height = float(files->RowCount()) * files->Items().front()->Size().y;
    Build(parent, files, height, document::I18n::Translate("Files"), "", nullptr);
}

ExportPlanGroup::ExportPlanGroup(SceneObject& parent, float width, const Ref<PagesCommand>& pages,
                                 const std::string& title, const std::string& subtitle,
                                 std::function<void()> exportAction) {
    const Vec2 cell = pages->Items().front()->Size();
    // Cells stand one below the other, as wide as the gallery, and keep their proportions. At a
    // width of 640 a cell of 320 x 200 becomes 400 high, so the step is 420 with the gap of 20,
    // and three cells take 3 * 420 - 20 = 1240, as no gap follows the last.
    const float gap = float(pages->CellMargin()), step = width * cell.y / cell.x + gap;
    Build(parent, pages, float(pages->Items().size()) * step - gap, title, subtitle, std::move(exportAction));
}

ExportPlanGroup::~ExportPlanGroup() = default;

void ExportPlanGroup::Build(SceneObject& parent, const Ref<ListCommand>& list, float height, const std::string& title,
                            const std::string& subtitle, std::function<void()> exportAction) {
    instance_ = Templates::Instantiate("Projects/ExportPlan/export-plan-group", &parent);
    instance_->Find("LeftTitle")->Get<Label>()->SetText(title);
    SceneObject &second = *instance_->Find("Subtitle"), &share = *instance_->Find("ShareButton");
    second.Get<Label>()->SetText(subtitle);
    second.SetActive(!subtitle.empty());
    if (exportAction) ButtonController::Create(share, Make<CustomActionCommand>(std::move(exportAction), "Share"));
    else share.Destroy();

    SceneObject& cells = *instance_->Find("GroupRect");
    cells.Get<LayoutElement>()->SetPreferredHeight(height);
    gallery_ = Make<GalleryController>(*UIGalleryBase::Create<UITileGallery>(cells, {.scrolls = false}), list);
}

void ExportPlanGroup::Dispose() {
    // The gallery goes first, while the objects it was built on still exist. The exchange lets a
    // second call pass it by.
    if (const auto gallery = std::exchange(gallery_, nullptr)) gallery->Dispose();
    if (instance_) instance_->Destroy();
}

}  // namespace app
