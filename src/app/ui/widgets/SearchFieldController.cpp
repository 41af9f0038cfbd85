#include "app/ui/widgets/SearchFieldController.h"

#include "document/core/I18n.h"
#include "engine/canvas/Templates.h"

namespace app {

SearchFieldController::SearchFieldController(Rectangle& parent, std::function<void(const std::string&)> onEndEdit,
                                             std::function<void()> onClean)
    : instance_(Templates::Instantiate("search-field", &parent.Owner())),
      onEndEdit_(std::move(onEndEdit)),
      onClean_(std::move(onClean)) {}

void SearchFieldController::Init() {
    const auto search = [this](const std::string& text) {
        searched_ = text;
        if (onEndEdit_) onEndEdit_(text);
    };
    SearchInputField().Placeholder()->SetText(document::I18n::Translate("Search"));
    const WeakRef<SceneObject> clean = instance_->Find("CleanButton");
    // Who leaves the field as it was may be on the way to one of the results.
    SearchInputField().EditEnded.Subscribe(*this, [this, search](const std::string& text) {
        if (text != searched_) search(text);
    });
    SearchInputField().Submitted.Subscribe(*this, search);
    SearchInputField().Changed.Subscribe(*this, [clean](const std::string& text) { clean->SetActive(!text.empty()); });
    instance_->Find("SearchButton")->Get<Button>()->Clicked.Subscribe(*this, [this, search] {
        search(std::string(SearchInputField().Text()));
    });
    clean->Get<Button>()->Clicked.Subscribe(*this, [this] { Clean(); });
}

void SearchFieldController::Clean() {
    if (!instance_ || SearchInputField().Text().empty()) return;
    const Ref<SearchFieldController> self = this;  // its owner may drop it on hearing of this
    searched_.clear();
    if (onClean_) onClean_();
    if (instance_) SearchInputField().SetText("");
}

void SearchFieldController::Dispose() {
    onEndEdit_ = nullptr;  // a field that is destroyed while it has the focus ends its editing
    if (instance_) instance_->Destroy();
}

}  // namespace app
