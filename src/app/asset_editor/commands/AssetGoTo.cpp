/*
 * Builds the menu that leads from an asset to its folder, a picture search and its shops. Click
 * gathers the buttons into one DialogParameters and shows it at once, unless the shops must first
 * be asked for; then the menu is finished in the callback of that request, behind a wait popup.
 * The search address is made by GetGoogleUrl from what the form holds at that moment.
 */
#include "app/asset_editor/commands/AssetGoTo.h"

#include "app/asset_editor/import/IkeaImportApi.h"
#include "app/asset_editor/model/BuiltinAssetStorage.h"
#include "app/retail/OpenProductPage.h"
#include "app/retail/ikea/IkeaStoreLocator.h"
#include "app/server/downloads/UrlHelper.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/I18n.h"
#include "document/retail/IkeaUtils.h"
#include "engine/native/Native.h"

namespace app {

bool AssetGoTo::Visible() const {
    const Asset& asset = viewModel_->GetAsset();
    // A captioned asset that isn't empty is enough where built-in storage is supported; otherwise
    // the selected variation must have a product page.
    if (BuiltinAssetStorage::Supported() && asset.GetStatus() != AssetStatus::Empty && !asset.caption.empty())
        return true;
    return viewModel_->SelectedInfo() && OpenProductPage::IsProductPageExist(*viewModel_->SelectedInfo());
}

void AssetGoTo::Click() {
    Asset& asset = viewModel_->GetAsset();
    DialogParameters menu{
        .title = "#GoTo", .cancelButton = DialogButton("Cancel"), .hidePopups = false, .isVertical = true};
    // The label drops the root: an id of "Models/Sofas/Alba" gives "Folder Sofas".
    if (const Path folder = Path(asset.Storage().XmlPath()).parent_path(); asset.IsBuiltin() && FolderExists(folder))
        menu.buttons.emplace_back("Folder " + Replaced(Path(asset.id).parent_path().string(), "Models/", ""),
                                  [folder] { Native::Get().OpenFolder(folder); });
    menu.buttons.emplace_back("#FindInGoogle", [url = GetGoogleUrl()] { UrlHelper::OpenUrl(url); });

    const auto info = viewModel_->SelectedInfo();
    const bool isIkea = info && IkeaUtils::IsIkeaFurniture(*info);
    // The shops needn't be asked for here, so the menu is shown right away, with at most one shop
    // button.
    if (!isIkea || viewModel_->SelectedVariation()->onSale.empty()) {
        if (isIkea || (info && !info->url.empty()))
            menu.buttons.emplace_back("#GoToStore", [info] { Make<OpenProductPage>(info)->Click(); });
        return MessageBox::Show(std::move(menu));
    }
    PleaseWaitPopup::Begin(true);
    // The menu is captured by value, as Click has returned when the answer comes; `mutable` lets
    // the callback add to its copy.
    IkeaImportApi::GetIkeaUrls(
        &asset, viewModel_->SelectedVariation(), 5, [menu, info](const IkeaImportApi::Stores& stores) mutable {
            PleaseWaitPopup::End();
            for (const auto& [store, isPreferred] : stores) {
                const auto urls = IkeaUtils::GetUrls(*info, store);
                const auto parts = Split(urls.empty() ? "" : urls[0], "/", false);
                const std::string host = parts.size() > 1 ? Replaced(parts[1], "www.", "") + " " : "";
                menu.buttons.emplace_back(
                    (isPreferred ? "" : I18n::Translate("#other") + ": ") + host + IkeaStoreLocator::TitleOf(store),
                    [info, store] { OpenProductPage::OpenIkeaProductUrl(info, store); });
            }
            MessageBox::Show(menu);
        });
}

std::string AssetGoTo::GetGoogleUrl() const {
    std::vector<std::string> parts;
    if (const auto info = viewModel_->SelectedInfo(); info && IkeaUtils::IsIkeaId(*info)) {
        // Each number is quoted and they are joined as alternatives: A and B become ("A"|"B"),
        // which finds pages with either.
        auto numbers = viewModel_->SelectedVariation()->ArticleNumbers();
        for (std::string& number : numbers) number = '"' + IkeaUtils::GetFormattedArticleNumber(number) + '"';
        parts = {"(" + Join(numbers, "|") + ")"};
    } else {
        parts = {viewModel_->VariationTitle(), viewModel_->Caption(), viewModel_->Collection()};
        // The category stands in only when title, caption and collection are all empty.
        if (const auto category = viewModel_->Category().category; category && Join(parts, "").empty())
            parts = {I18n::TranslateToEnglish(category->GetTranslatedTitle())};
    }
    parts.push_back(viewModel_->Brand());
    // Empty parts would leave stray spaces in the query.
    std::erase(parts, "");
    return "https://www.google.com/search?q=" + UriEscaped(Join(parts, " ")) + "&source=lnms&tbm=isch";
}

}  // namespace app
