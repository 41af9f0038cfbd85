/*
 * Fills an asset from the shop's stores, starting from the article numbers of its variations. A
 * Run does the work in three steps that must follow one another: ReadProducts copies what the
 * stores say of each variation and its colours, ReadRelated finds further numbers and colours, and
 * Translate completes the descriptions and reports the change. The steps share the form, its asset
 * and the flag that allows new variations. Since copying can merge variations and colours can add
 * some, the steps work on copies of lists and look variations up again by number.
 */
#include "app/asset_editor/import/AutofillFromIkea.h"

#include <algorithm>

#include "app/asset_editor/import/IkeaImportApi.h"
#include "app/retail/ikea/IkeaProductPage.h"
#include "app/retail/ikea/IkeaSearchApi.h"
#include "app/server/services/GoogleTranslateApi.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/retail/IkeaUtils.h"
#include "document/retail/ShopAddresses.h"

namespace app {

namespace {

using Texts = std::vector<std::string>;
using Api = IkeaImportApi;

std::vector<IkeaStore> AllStores() {
    const Texts locales = IkeaParserParams().languageCodes;
    return {locales.begin(), locales.end()};
}

bool IsEnglish(const IkeaStore& store) { return store.languageCode == "en"; }

// What the stores said of one variation.
struct Findings {
    // In the order found, English stores first. A store can appear twice, once from its search and
    // once from its web page.
    std::vector<std::pair<IkeaStore, IkeaVariation>> products;
    Texts answered;  // the countries whose store did
};

// The result goes into the caller's object, which has to live until this has been awaited.
Routine SearchProductInAllStores(Ref<FurnitureVariationInfo> variation, bool allowWebSearch, Findings& findings) {
    constexpr int kMostPages = 2;
    auto stores = AllStores();
    std::erase_if(stores, [](const IkeaStore& store) { return !store.SupportsJsonSearch(); });
    // The partition is stable, so within the English stores and within the others the configured
    // order stays.
    std::ranges::stable_partition(stores, IsEnglish);
    int pages = 0;
    for (const IkeaStore& store : stores) {
        IkeaSearchApi::Result found;
        // Both searches below report here, so "found" holds the latest result while each article
        // is added to the findings.
        const auto keep = [&](const IkeaSearchApi::Result& result) {
            found = result;
            if (result.article) findings.products.emplace_back(store, *result.article);
        };
        co_await IkeaSearchApi::SearchProduct(
            variation, store, keep,
            {.onlyById = true, .allowRelatedSearch = false, .trySearchWebIfJsonEmpty = IsEnglish(store)});
        if (found.wasAnswered) findings.answered.push_back(store.countryCode);
        // Web pages are read for English stores alone, after their search has found the article,
        // and only until two have counted.
        if (!found.article || !allowWebSearch || !IsEnglish(store) || pages >= kMostPages) continue;
        co_await IkeaSearchApi::SearchProductWeb({found.url}, store, keep, true, variation->item->IsWallFurniture());
        // A result without a name doesn't use up the limit: if the first page yields none and the
        // next two do, the count goes 0, 1, 2 and a fourth page isn't read.
        pages += found.article && !found.article->name.empty();
    }
}

class Run {
public:
    // asset_ is read from form_, as the parameter has been moved from by then. This relies on
    // form_ being declared before asset_.
    Run(Ref<IAssetForm> form, bool allowAddVariations)
        : form_(std::move(form)), asset_(&form_->GetAsset()), allowAddVariations_(allowAddVariations) {}

    Routine ReadProducts() {
        // A copy, because the loop below can add variations to the asset or merge them. The
        // selected one comes first, the rest keep their order.
        auto variations = asset_->variations;
        std::ranges::stable_partition(variations, [&](const auto& each) { return each == form_->SelectedVariation(); });
        for (const auto& variation : variations) {
            if (!variation->info || !IkeaUtils::IsIkeaFurniture(*variation->info)) continue;
            Findings findings;
            co_await SearchProductInAllStores(variation->info, true, findings);
            // Each country is confirmed anew; one whose store was silent says nothing against it.
            std::erase_if(variation->onSale, [&](const auto& country) {
                // The stores' codes are compared with the country in lower case. With "se" and
                // "de" on sale and an answer from "se" alone, "de" stays.
                return std::ranges::count(findings.answered, ToLower(country)) > 0;
            });
            for (const auto& [store, product] : findings.products) {
                // Looked up for each product, since copying the one before may have merged this
                // variation away.
                Api::CopyFromIkeaVariation(Surviving(variation), *form_, product, store);
                for (const IkeaVariation& color : product.colors)
                    if (Api::Normalized({color.articleNumber, product.articleNumber}).size() == 2)
                        co_await TakeColor(color, variation, store);
            }
        }
    }

    Routine ReadRelated() {
        Texts numbers;
        for (const auto& variation : asset_->variations)
            std::ranges::copy(variation->ArticleNumbers(), std::back_inserter(numbers));
        std::vector<IkeaVariation> collected;
        // True while no collected article has this number, compared in normalized form.
        const auto collect = [&](const std::string& number) {
            return std::ranges::count(collected, Api::Normalized({number}),
                                      [](const auto& each) { return Api::Normalized({each.articleNumber}); }) == 0;
        };
        for (const std::string& number : Api::Normalized(numbers)) {
            // Found by number at this moment, as the variations can have changed since the numbers
            // were gathered. A number that an earlier answer has brought along needs no request of
            // its own.
            const auto variation = WithNumber(number);
            if (!collect(number) || !variation || !variation->info) continue;
            co_await IkeaSearchApi::SearchProductRelatedIds(
                variation->info, "", [&](const IkeaSearchApi::Related& found) {
                    Texts all = variation->ArticleNumbers();
                    for (const IkeaVariation& same : found.exact) all.push_back(same.articleNumber);
                    // Exact matches are the same article under other numbers, so this variation
                    // takes those numbers. Related ones are merely collected as candidates for new
                    // variations.
                    variation->SetArticleNumbers(asset_->FreeNumbers(*variation, Api::Normalized(all)));
                    for (const auto* list : {&found.exact, &found.related})
                        for (const IkeaVariation& each : *list)
                            if (collect(each.articleNumber)) collected.push_back(each);
                });
        }
        if (!allowAddVariations_) co_return;
        // The numbers assigned above count here, so what remains are articles that no variation
        // has yet.
        std::erase_if(collected, [&](const auto& each) { return bool(WithNumber(each.articleNumber)); });
        // TakeColor compares colour names with captions, and of two entries for one article the
        // first is taken. This puts the one with an English address in front.
        std::ranges::stable_partition(collected, [](const auto& each) { return Contains(each.url, "/en/"); });
        for (const IkeaVariation& color : collected)
            if (const auto parsed = IkeaProductPage::TryParseProductUrl(color.url))
                co_await TakeColor(color, form_->SelectedVariation(), parsed->store);
            else Log::Error("Unable to parse url: " + color.url);
    }

    Routine Translate() {
        const std::string english = asset_->GetProductTypeDescription("en");
        // Without an English text there is no source, so the loop gets no stores.
        for (const IkeaStore& store : english.empty() ? std::vector<IkeaStore>() : AllStores()) {
            const std::string language = store.LanguageCodeTwoLetter();
            // Tested for each store, so a language that several stores share is translated once,
            // and a text already there isn't replaced. An answer equal to the English one isn't
            // stored.
            if (asset_->GetProductTypeDescription(language).empty())
                co_await GoogleTranslateApi::TranslateAsync(english, "en", language, [&](const std::string& text) {
                    if (!text.empty() && text != english) asset_->SetProductTypeDescription(text, language);
                });
        }
        // The one notice for the whole run; it is given even if nothing had to be translated.
        form_->NotifyChanged();
    }

private:
    Ref<AssetVariation> WithNumber(const std::string& number) const {
        for (const auto& variation : asset_->variations)
            if (Api::HasNumber(*variation, number)) return variation;
        return nullptr;
    }

    // It may have been merged into another one.
    Ref<AssetVariation> Surviving(const Ref<AssetVariation>& variation) const {
        // A variation still in the list is returned as it is. Otherwise the one that carries its
        // id as a number takes its place, and if there is none, the caller gets the detached
        // variation back.
        const auto other = std::ranges::count(asset_->variations, variation) ? nullptr : WithNumber(variation->id);
        return other ? other : variation;
    }

    // The parameters are copies, because the variations and the caller's lists may change while
    // this waits.
    Routine TakeColor(IkeaVariation color, Ref<AssetVariation> model, IkeaStore store) {
        const auto known = std::ranges::find_if(asset_->variations, [&](const auto& each) {
            return Api::HasNumber(*each, color.articleNumber) || EqualIgnoringCase(each->caption, color.color);
        });
        // A match by number or by caption is updated even when no variations may be added.
        if (known != asset_->variations.end()) co_return Api::CopyFromIkeaVariation(Ref(*known), *form_, color, store);
        if (!allowAddVariations_) co_return;

        // The model's name would get it merged back, and its prices are another article's.
        const auto added = model->Clone();
        added->url.clear(), added->onSale.clear(), added->caption.clear(), added->prices.Clear();
        // The clone still has its model's numbers; they are replaced before it joins the asset, so
        // that no two variations answer to the same one.
        added->SetArticleNumbers(Api::Normalized({color.articleNumber}));
        asset_->AddVariation(added);
        if (added->GetColorMaterial())
            form_->SetVariationMaterial(added->id, {.forKeys = Split(added->materialsData[0].materialName, ",")},
                                        MaterialNamed(color.color));
        Api::CopyFromIkeaVariation(added, *form_, color, store);
        // The new variation is looked for in the stores as well, without web pages. The colours of
        // these products aren't followed, which keeps one colour from leading to endless others.
        Findings findings;
        if (added->info) co_await SearchProductInAllStores(added->info, false, findings);
        for (const auto& [other, product] : findings.products)
            Api::CopyFromIkeaVariation(Surviving(added), *form_, product, other);
    }

    // Magenta, which nobody overlooks, where none is.
    Ref<MaterialData> MaterialNamed(const std::string& name) {
        // Asked for at the first colour that needs it, then kept for the rest of the run.
        if (!recommended_) recommended_ = form_->RecommendedMaterials();
        for (const auto& material : *recommended_)
            if (EqualIgnoringCase(TextOf(material->caption), name)) return material;
        return Make<MaterialData>(Color{1, 0, 1});
    }

    Ref<IAssetForm> form_;
    Ref<Asset> asset_;
    bool allowAddVariations_;
    std::optional<std::vector<Ref<MaterialData>>> recommended_;
};

// The work is handed over by value and moved, so it stays alive in this coroutine during the half
// second before it is awaited.
Routine AfterAMoment(Routine work) {
    co_await Seconds(.5f);
    co_await std::move(work);
}

}  // namespace

std::string AutofillFromIkea::Title() { return I18n::Translate("#AutofillFrom", {"IKEA"}); }

bool AutofillFromIkea::Visible() const {
    const auto selected = viewModel_->SelectedVariation();
    if (ShopAddresses::Current().search.empty() || !selected || !selected->info ||
        !IkeaUtils::IsIkeaFurniture(*selected->info))
        return false;
    // The number may belong to any variation, not just the selected one, because the run goes
    // through all of them.
    for (const auto& variation : viewModel_->GetAsset().variations)
        for (const std::string& number : variation->ArticleNumbers())
            if (IkeaUtils::IsIkeaId(number)) return true;
    return false;
}

void AutofillFromIkea::Click() {
    // Calling run merely builds the button's action; the autofill starts when that is pressed. The
    // action holds the form itself and so doesn't depend on this command.
    const auto run = [form = viewModel_](bool allowAddVariations) -> std::function<void()> {
        return [=] {
            PleaseWaitPopup::Show(
                "Autofill", AfterAMoment(AutofillByArticleNumber(form, allowAddVariations)),
                [] { NotificationBox::Show(I18n::Translate("Done")); }, true);
        };
    };
    MessageBox::Show(
        {.title = Title(),
         .buttons = {DialogButton("#UpdateVariations", run(false)), DialogButton("#UpdateAndAddVariations", run(true))},
         .cancelButton = DialogButton("Cancel"),
         .hidePopups = false},
        true);
}

Routine AutofillFromIkea::AutofillByArticleNumber(Ref<IAssetForm> viewModel, bool allowAddVariations) {
    // The object lives in this coroutine's frame, where its three steps can use it across their
    // waits. ReadRelated also starts from numbers that ReadProducts has added, and Translate comes
    // last because it reports the result.
    Run run(std::move(viewModel), allowAddVariations);
    co_await run.ReadProducts();
    co_await run.ReadRelated();
    co_await run.Translate();
}

}  // namespace app
