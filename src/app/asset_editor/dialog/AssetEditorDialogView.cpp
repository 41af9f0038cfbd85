/*
 * Switches the parts of the sheet's preview between upload, wait, model and failure. Each state
 * first goes through ShowOnly, which hides what the state before had shown; texts and colours are
 * set afterwards. It keeps no state besides the reference to the sheet, so it can be made anew for
 * each call.
 */
#include "app/asset_editor/dialog/AssetEditorDialogView.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/Label.h"

namespace app {

void AssetEditorDialogView::ShowOnly(std::initializer_list<std::string_view> names) const {
    for (const char* name : {"UploadArea", "UploadIcon", "ViewerArea", "Spinner", "ViewerError", "Pivot", "Reupload",
                             "GreyArea", "Variations"})
        Part(name).SetActive(std::ranges::count(names, name) > 0);
    // The area takes clicks only together with its icon. After a failed upload it is shown without
    // one, and the reupload button is used instead.
    Part("UploadArea").Get<Button>()->SetInteractable(Part("UploadIcon").IsActive());
}

void AssetEditorDialogView::ShowUpload(const std::string& hint) const {
    ShowOnly({"UploadArea", "UploadIcon"});
    Label& message = *Part("Message").Get<Label>();
    message.SetText(hint);
    // ShowError paints the same label in the danger colour, so it is set back here.
    message.SetColor(Colors::kText);
}

void AssetEditorDialogView::ShowModelAwait() const { ShowOnly({"ViewerArea", "Spinner"}); }

void AssetEditorDialogView::ShowFailedUpload() const { ShowOnly({"UploadArea", "Reupload"}); }

void AssetEditorDialogView::ShowModel(bool withColors) const {
    ShowOnly({"ViewerArea", "Pivot", "Reupload", "GreyArea", withColors ? "Variations" : ""});
}

void AssetEditorDialogView::ShowError(const std::string& error, bool withinViewer) const {
    // Within the viewer the model stays visible and only the label is added, so this must come
    // after ShowModel, which hides it.
    if (!withinViewer) ShowFailedUpload();
    Label& label = *Part(withinViewer ? "ViewerError" : "Message").Get<Label>();
    label.Owner().SetActive(true);
    label.SetText(error);
    label.SetColor(Colors::kDanger);
}

void AssetEditorDialogView::ShowSizes(const std::string& declared, bool isValid,
                                      const std::optional<std::string>& model) const {
    Label& size = *Part("SizeText").Get<Label>();
    size.SetText(isValid ? declared : declared + " (!)");
    size.SetColor(isValid ? Colors::kText : Colors::kDanger);
    size.SetWeight(isValid ? FontWeight::Regular : FontWeight::Bold);
    Part("ModelSizeRow").SetActive(model.has_value());
    Part("ModelSizeText").Get<Label>()->SetText(model.value_or(""));
}

}  // namespace app
