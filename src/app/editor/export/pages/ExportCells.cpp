/*
 * Two kinds of cells for the export pages: one runs an action when clicked, the other shows a
 * picture with a tick that says whether it is exported. A cell keeps its own state and can be
 * without a template, so each access to the visible parts has to allow for that. Load() brings the
 * state and the template together.
 */
#include "app/editor/export/pages/ExportCells.h"

#include "app/ui/GuiUtils.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "engine/canvas/Colors.h"

namespace app {

// ---- ExportFilesGalleryItem --------------------------------------------------------------------------------------

ExportFilesGalleryItem::ExportFilesGalleryItem(const std::string& iconName, std::string title,
                                               std::function<void()> action)
    : icon_("ExportPages/" + iconName), action_(std::move(action)) {
    id = "ExportFilesGalleryItem_" + iconName;
    caption = std::move(title);
}

void ExportFilesGalleryItem::Load(Rectangle* itemTemplate) {
    GalleryItem::Load(itemTemplate);
    if (!itemTemplate) return;
    itemTemplate->Owner().GetBelow<Label>()->SetText(caption.Text());
    GuiUtils::SetIcon(*itemTemplate->Owner().Find("Icon")->Get<Image>(), icon_, Colors::kAccent);
}

void ExportFilesGalleryItem::OnClick() const {
    if (action_) action_();
}

// ---- ExportPlanGalleryItem ---------------------------------------------------------------------------------------

ExportPlanGalleryItem::ExportPlanGalleryItem(Ref<Texture> picture, std::string filter) : filter(std::move(filter)) {
    GalleryItem::SetTexture(std::move(picture));
}

// Null while the cell has no template, which callers test before they touch a part.
Ref<SceneObject> ExportPlanGalleryItem::Part(const char* name) const {
    return ItemTemplate() ? ItemTemplate()->Owner().Find(name) : nullptr;
}

void ExportPlanGalleryItem::Load(Rectangle* itemTemplate) {
    ImageGalleryItem::Load(itemTemplate);
    // Stands before the test for a template, so the picture is ticked without one too.
    SetCheckForExport(true);
    if (!itemTemplate) return;
    if (!GetTexture()) LoadingImage::Show(Part("2-Loading")->Find("Icon"));
    Button& check = *Part("left-content")->GetBelow<Button>();
    // Load can meet a button that still has a handler. Two of them on one cell would switch the
    // tick on and off again with one click.
    check.Clicked.Clear();
    check.Clicked.Subscribe(*this, [this] { SetCheckForExport(!isChecked_); });
}

void ExportPlanGalleryItem::SetCheckForExport(bool check) {
    // Stores the new state and compares the old one, so listeners hear of real changes and not of
    // repeats.
    if (std::exchange(isChecked_, check) == check) return;
    if (const auto mark = Part("CheckMark")) mark->SetActive(check);
    ExportChanged.Raise();
}

void ExportPlanGalleryItem::OnTextureLoaded(Ref<Texture> picture) {
    // The cell stays as it was, with its loading icon if that is showing.
    if (!picture) return ErrorHelper::LogError("export project screenshot not loaded");
    SetTexture(std::move(picture));
}

void ExportPlanGalleryItem::UpdateImage() {
    const Ref<SceneObject> foreground = Part("2-Foreground");
    const Ref<Texture> picture = GetTexture();
    if (!foreground) return;
    foreground->SetActive(bool(picture));
    if (!picture) return;
    LoadingImage::Hide(Part("2-Loading")->Find("Icon"));
    GuiUtils::SetIcon(*foreground->Get<Image>(), picture);
    // Converted before dividing, as whole numbers would make 1 of 1920 / 1080.
    foreground->Get<AspectFitter>()->SetRatio(float(picture->Width()) / float(picture->Height()));
}

}  // namespace app
