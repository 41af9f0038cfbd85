/*
 * Puts a search field above the row of categories that the filter supplies, and closes once the
 * filter reports a final choice. Text goes from the field to DoSearch, and each change of the rows
 * writes the filter's text back, which may by then be the name of a chosen category.
 */
#include "app/asset_editor/categories/AssetCategoryPopup.h"

#include "app/ui/popups/CloseButtonToolbar.h"
#include "document/core/I18n.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Templates.h"

namespace app {

Toolbar& AssetCategoryPopup::InitializeToolbar() {
    const auto close = [this] { Dispose(); };
    const auto cancel = Make<ToolbarButton>(Make<CustomActionCommand>(close, "Back"), "Cancel");
    cancel->color = Colors::kAccent;
    return CreateCloseButtonToolbar(*Instance(), close, {.isLeft = true, .closeButton = cancel});
}

void AssetCategoryPopup::SetSize() { galleryArea_->GetOrAdd<LayoutElement>()->SetPreferredHeight(120); }

void AssetCategoryPopup::Init() {
    MaterialsPopupBase::Init();
    InitTitle(I18n::Translate("Category"));
    ContentContainer().Get<LinearGroup>()->SetSpacing(16);
    ContentContainer().Get<LinearGroup>()->SetPadding({.bottom = 20});

    search_ = Templates::Instantiate("Popup/ImportDialogue/input-field-search", &ContentContainer());
    search_->SetSiblingIndex(0);
    InputField& input = *search_->GetBelow<InputField>(true);
    input.Placeholder()->SetText(I18n::Translate("#SearchCategoryHint", {"Armchair"}));
    const auto search = [this](const std::string& text) {
        // Editing can also end because the sheet closes, and no search may start then.
        if (!IsClosing()) filter_->DoSearch(Trimmed(text));
    };
    input.EditEnded.Subscribe(input, search);
    search_->Find("Options")->Get<Button>()->Clicked.Subscribe(input, [search, &input] { search(input.Text()); });
    search_->Find("Clear")->Get<Button>()->Clicked.Subscribe(input, [search] { search(""); });

    LoadGalleryTab(filter_, true);
    RefreshSearchField();
    filter_->ItemsChanged.Subscribe(*Instance(), [this] { RefreshSearchField(); });
    filter_->CategorySelected.Subscribe(*Instance(), [this] { Dispose(); });
    BottomSheetPopup::Show(Behind::Dimmed);
}

void AssetCategoryPopup::RefreshSearchField() {
    const std::string& text = filter_->LastSearchText();
    // Names of kinds begin with "-", which is cut off here: "-Sofas" is shown as "Sofas". If the
    // text is empty or has nothing but dashes, the position found is npos; the minimum turns it
    // into the text's size, where substr gives an empty string instead of throwing.
    search_->GetBelow<InputField>(true)->SetTextSilently(
        text.substr(std::min(text.find_first_not_of('-'), text.size())));
    search_->Find("Clear")->SetActive(!text.empty());
}

}  // namespace app
