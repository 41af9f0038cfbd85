/*
 * Looks for a store's article in one source after another: the variation's own numbers, those of
 * related articles from the backend, search words, and the store's pages. ProductSearch keeps this
 * order and folds the reports of the sources into one result, stopping as soon as it has enough.
 * The three source methods pass their addresses, best first, to TakingFirst, which waits frame by
 * frame for the first acceptable answer. The two that ask the store also report whether it really
 * answered, so that a missing product can be told from a failing network.
 */
#include "app/retail/ikea/IkeaSearchApi.h"

#include <algorithm>

#include "app/retail/ikea/HtmlParseHelper.h"
#include "app/retail/ikea/IkeaProductPage.h"
#include "app/server/api/ServerApi.h"
#include "app/server/downloads/UrlHelper.h"
#include "app/server/services/GoogleTranslateApi.h"
#include "document/retail/IkeaUtils.h"
#include "document/retail/ShopAddresses.h"
#include "document/retail/ShopJson.h"
#include "engine/base/Log.h"

namespace app {

using namespace shop_json;

namespace {

using Result = IkeaSearchApi::Result;
using Related = IkeaSearchApi::Related;
using Texts = std::vector<std::string>;

// The first of several addresses whose answer will do.
struct Taken {
    std::string url, text;  // empty when none did
    bool wasAnswered = false;
};

// `accepts` may outlive the caller, so it holds what it needs. `taken` is the awaiting routine's.
Routine TakingFirst(Texts urls, std::function<bool(const std::string& url, const std::string& text)> accepts,
                    Taken& taken) {
    // Shared with the lambdas, because the download may still call them after the awaiting routine
    // and its `taken` are gone. That is why `taken` is written only after the loop has ended.
    struct Walk {
        Taken taken;
        int answers = 0, failures = 0;
        bool isOver = false;
    };
    const auto walk = std::make_shared<Walk>();
    const auto look = [walk, accepts](const std::string& url, const UrlHelper::DownloadInfo& answer) {
        // A 404 counts as an answer, since it says that nothing is there. Other HTTP errors and
        // network errors are failures.
        const bool isAnswer = !answer.isNetworkError && (!answer.isHttpError || answer.responseCode == 404);
        (isAnswer ? walk->answers : walk->failures)++;
        if (answer.responseText.empty() || !accepts(url, answer.responseText)) return false;
        walk->taken = {url, answer.responseText};
        return true;
    };
    UrlHelper::EnumerateUrls(
        std::move(urls), look, [walk](bool) { walk->isOver = true; }, true);
    while (!walk->isOver) co_await NextFrame();
    taken = walk->taken;
    // Answers of 200, 404 and 200 count as 3 and 0, which gives true. One network error among them
    // gives false even if a later address was taken, and so does an empty list.
    taken.wasAnswered = walk->answers > 0 && walk->failures == 0;
}

// ---- The store's search service ----

std::optional<IkeaVariation> ReadSearchAnswer(const std::string& text, bool isWallFurniture) {
    const Json answer = ParseJson(text);
    const Json& box = Member(answer, "searchBox");
    const Json& results = List(box, box.contains("products") ? "products" : "universal");
    if (results.empty()) return {};
    const Json& product = Member(results.front(), "product");
    if (Text(product, "id").empty()) return {};
    IkeaVariation article{.name = Text(product, "typeName"),
                          .articleNumber = Text(product, "id"),
                          .url = Text(product, "pipUrl"),
                          .images = OnlyWeb(Texts{Text(product, "mainImageUrl")}),
                          .saleOnline = Flag(product, "onlineSellable"),
                          .priceNumeric = Number(product, "priceNumeral"),
                          .currencyCode = Text(product, "currencyCode"),
                          .dimensions = Text(product, "itemMeasureReferenceText")};
    if (Contains(article.dimensions, "cm"))
        article.dimensionsNumeric = IkeaUtils::ParseDimensions(article.dimensions, 0, isWallFurniture, false);
    return article;
}

// ---- The backend's related articles ----

std::string GetRelatedFurnitureSearchQuery(const std::string& id) {
    return ServerApi::BackendUrl() + "/furniture/search?query=" + UriEscaped(IkeaUtils::WithoutSetLetter(id));
}

// Without the names of the product.
std::string ColorOf(const std::string& articleName, const Texts& productNames) {
    std::string color = IkeaNames::GetVariationColorName(articleName);
    for (const std::string& name : productNames) color = IkeaNames::CutCaseInsensitive(color, name);
    return IkeaNames::GetVariationColorName(color);
}

// `isAboutItself`: the question was for one of the variation's own numbers.
Related ReadRelatedAnswer(const std::string& text, const FurnitureVariationInfo& variation,
                          const std::string& colorName, bool isAboutItself) {
    const Json answer = ParseJson(text);
    if (!answer.is_array() || answer.empty()) return {};
    const Json& product = answer.front();
    const Texts ids = IkeaUtils::GetArticleNumbers(variation);
    const Texts productNames{variation.Collection(), Text(product, "name"), variation.item->DefaultCaption()};
    Texts ownColors{variation.caption, variation.colors.empty() ? "" : variation.colors.front(), colorName};
    for (std::string& color : ownColors) color = IkeaNames::FixColorName(color);
    // Every text contains the empty string, so one left in here would make every article below
    // count as alike.
    std::erase(ownColors, "");

    Related found;
    std::vector<IkeaVariation> unlike;
    for (const Json& group : List(product, "variations")) {
        for (const Json& each : List(group, "articles")) {
            const std::string id = Text(each, "id"), name = Text(each, "name"), color = IkeaNames::FixColorName(name);
            // Comparing the endings also skips the variation itself under a prefixed id: with
            // 12345678 as its own number, S12345678 is passed over.
            if (id.empty() || std::ranges::any_of(ids, [&](const auto& own) { return id.ends_with(own); })) continue;
            const IkeaVariation article{.collection = variation.Collection(),
                                        .color = ColorOf(name, productNames),
                                        .articleNumber = id,
                                        .url = Text(Member(each, "url").is_string() ? each : product, "url")};
            // The group's `exact` mark counts only if the question was for one of the variation's
            // own numbers. After a question for a sibling, only an equal colour makes an article
            // exact.
            if ((isAboutItself && Flag(group, "exact")) || std::ranges::count(ownColors, color) > 0) {
                Log::Debug("Exactly matched: " + name);
                found.exact.push_back(article);
            }
            // With `white` among the own colours, an article in `white stained oak` is alike and
            // one in `black` is not. Exact articles pass through here too, so `exact` never holds
            // one that `related` lacks.
            const bool isAlike = !variation.caption.empty() &&
                                 std::ranges::any_of(ownColors, [&](const auto& own) { return Contains(color, own); });
            Log::Debug((isAlike ? "Inclusion match: " : "Related match: ") + name);
            (isAlike ? found.related : unlike).push_back(article);
        }
    }
    found.related.insert(found.related.end(), unlike.begin(), unlike.end());
    return found;
}

// ---- One search, from source to source ----

class ProductSearch {
public:
    ProductSearch(Ref<FurnitureVariationInfo> variation, IkeaStore store, IkeaSearchApi::Options options)
        : variation_(std::move(variation)), store_(std::move(store)), options_(options) {}

    Routine Run() {
        if (!store_.SupportsJsonSearch()) co_return co_await OnPages();
        if (IkeaUtils::IsIkeaId(*variation_)) co_await ByNumbers();
        // A variation without a number has nothing but words to go by, so they are tried for it
        // even when related search is off.
        const bool triesWords = options_.allowRelatedSearch || !IkeaUtils::IsIkeaId(*variation_);
        Texts keywords;
        // An article may have no page of its own. Then these lead to the store's search.
        if (found_.url.empty() && !options_.onlyById) co_await TranslatingKeywords(keywords);
        // With `onlyById` the keywords have stayed empty, and Asking ends at once without a
        // request.
        if (!found_.article && triesWords && IkeaUtils::IsIkeaFurniture(*variation_)) co_await Asking(keywords);
        if (!found_.url.empty() || (found_.article && options_.onlyById)) co_return;

        if (options_.trySearchWebIfJsonEmpty) co_await OnPages();
        if (!found_.url.empty()) co_return;
        // The article of the index is the last resort of a search by number. It overwrites
        // nothing, since a found article has already led to a return above.
        if (options_.onlyById) found_.article = ofIndex_;
        else if (!keywords.empty()) found_.url = store_.GetUrl("", keywords.front());
    }

    const Result& Found() const { return found_; }

private:
    // The callback holds `this`, so it must run while the search exists. It does, because each
    // source is awaited and calls back before it ends.
    IkeaSearchApi::Callback Noting() {
        return [this](const Result& result) {
            // Worked out before the assignment below, which overwrites `found_`. Reports of true,
            // false and true end as false, and a later source that finds nothing leaves an earlier
            // article in place.
            const bool wasAnswered = result.wasAnswered && (found_.wasAnswered || !hasAsked_);
            if (result.article) found_ = result;
            found_.wasAnswered = wasAnswered, hasAsked_ = true;
        };
    }

    Routine Asking(Texts keywords) {
        if (keywords.empty()) co_return;
        co_await IkeaSearchApi::SearchProductJson(keywords, store_, variation_->item->IsWallFurniture(), Noting());
    }

    Routine OnPages() {
        co_await IkeaSearchApi::SearchProductWeb(IkeaUtils::GetUrls(*variation_, store_), store_, Noting(),
                                                 options_.onlyById, false);
    }

    // Its own; then those of related articles.
    Routine ByNumbers() {
        const Texts ids = IkeaUtils::GetArticleNumbers(*variation_);
        co_await Asking(ids);
        if (found_.article || !options_.allowRelatedSearch) co_return;
        // Kept in a member because it serves twice: its colour helps to match related articles
        // here, and Run falls back on it at the end.
        ofIndex_ = IkeaNames::SearchProductIn2012(*variation_);
        Related others;
        co_await IkeaSearchApi::SearchProductRelatedIds(variation_, ofIndex_ ? ofIndex_->color : "",
                                                        [&](const Related& related) { others = related; });
        if (options_.onlyById) others.related.clear();
        Texts numbers;
        // Exact articles go first, as the order is the preference. They are in both lists, and
        // SearchProductJson drops the repeated addresses.
        for (const auto* articles : {&others.exact, &others.related})
            for (const IkeaVariation& article : *articles)
                if (std::ranges::none_of(ids, [&](const auto& id) { return Contains(article.articleNumber, id); }))
                    numbers.push_back(article.articleNumber);
        co_await Asking(numbers);
    }

    // The first one is put into the store's language, but for the product's own name.
    Routine TranslatingKeywords(Texts& keywords) {
        // Takes the name's place during translation: with the name `Foo`, `Foo shelf` is sent as
        // `YHGRC1 shelf`. It has to come back recognisable, or the name can't be put back.
        static constexpr char kPlaceholder[] = "YHGRC1";
        keywords = IkeaNames::GetSearchKeywords(*variation_, store_.languageCode);
        if (keywords.empty() || store_.languageCode == "en") co_return;
        const std::string name = variation_->Collection();
        co_await GoogleTranslateApi::TranslateAsync(
            IkeaNames::ReplaceCaseInsensitive(keywords.front(), name, kPlaceholder), "en", store_.languageCode,
            [&](const std::string& text) {
                keywords.front() = IkeaNames::ReplaceCaseInsensitive(text, kPlaceholder, name);
            });
    }

    const Ref<FurnitureVariationInfo> variation_;
    const IkeaStore store_;
    const IkeaSearchApi::Options options_;
    Result found_;
    std::optional<IkeaVariation> ofIndex_;
    // Tells the first report from later ones, as `found_.wasAnswered` is false both before the
    // first question and after a failure.
    bool hasAsked_ = false;
};

}  // namespace

Routine IkeaSearchApi::SearchProduct(Ref<FurnitureVariationInfo> variation, IkeaStore store, Callback callback,
                                     Options options) {
    ProductSearch search(std::move(variation), std::move(store), options);
    try {
        co_await search.Run();
    } catch (const std::exception& error) {
        Log::Exception(error, "Searching a store");
    }
    // Stands after the try block, so that a search broken off by an exception still calls back,
    // with what it had found until then.
    callback(search.Found());
}

Routine IkeaSearchApi::SearchProductJson(Texts keywords, IkeaStore store, bool isWallFurniture, Callback callback) {
    if (!store.SupportsJsonSearch()) co_return callback({});
    Texts urls;
    for (const std::string& keyword : keywords)
        if (std::string url = store.GetJsonSearchUrl(keyword); std::ranges::count(urls, url) == 0)
            urls.push_back(std::move(url));
    const auto namesArticle = [](const std::string& url, const std::string& text) {
        Log::Debug("Parse JSON from " + url);
        // The flag affects only the dimensions, which are thrown away here. The taken text is read
        // again below with the real flag.
        return ReadSearchAnswer(text, false).has_value();
    };
    Taken taken;
    co_await TakingFirst(urls, namesArticle, taken);

    Result result{.article = ReadSearchAnswer(taken.text, isWallFurniture), .wasAnswered = taken.wasAnswered};
    if (result.article) {
        result.url = result.article->url;
        // Goes back from the address to the first keyword that gives it. The dereference needs a
        // match, so GetJsonSearchUrl must give the same address as above and the walk must report
        // it unchanged.
        result.keyword =
            *std::ranges::find(keywords, taken.url, [&](const auto& each) { return store.GetJsonSearchUrl(each); });
    }
    callback(result);
}

Routine IkeaSearchApi::SearchProductWeb(Texts urls, IkeaStore store, Callback callback, bool onlyById,
                                        bool isWallFurniture) {
    std::erase_if(urls, [](const std::string& url) { return !IkeaUtils::IsIkeaUrl(url); });
    if (ShopAddresses::Current().store.empty()) urls.clear();
    const auto isRealPage = [](const std::string&, const std::string& text) {
        return !Contains(text, "gateway-header") && !IkeaProductPage::Is404Page(text);
    };
    // With no address to ask this is false, so finding nothing is not taken as proof that the
    // product is missing.
    Result result{.wasAnswered = !urls.empty()};
    while (!urls.empty() && !result.article) {
        Taken page;
        co_await TakingFirst(urls, isRealPage, page);
        result.wasAnswered &= page.wasAnswered;
        if (page.url.empty()) break;
        // Drops the taken address and those refused before it. If A is refused and B is taken but
        // can't be read, only C of A, B and C is left. Each round shortens the list, so the loop
        // ends.
        urls.erase(urls.begin(), std::ranges::find(urls, page.url) + 1);

        if (onlyById && !ShopAddresses::Current().pageCleaner.empty()) {
            co_await HtmlParseHelper::DownloadAsXhtml(page.url,
                                                      [&](std::string cleaned) { page.text = std::move(cleaned); });
            result.wasAnswered &= !page.text.empty();
        }
        result.article = onlyById ? IkeaProductPage::Read(page.text, page.url, store, isWallFurniture)
                                  : IkeaVariation{.url = page.url};
        if (result.article) result.url = page.url;
    }
    callback(result);
}

Routine IkeaSearchApi::SearchProductRelatedIds(Ref<FurnitureVariationInfo> variation, std::string colorName,
                                               std::function<void(const Related&)> callback) {
    // Each address is put in front, so the last number is asked first. The list also serves below
    // to tell the variation's own questions from those for its siblings.
    Texts own;
    for (const std::string& id : IkeaUtils::GetArticleNumbers(*variation))
        own.insert(own.begin(), GetRelatedFurnitureSearchQuery(id));
    if (own.empty() || !ServerApi::HasBackend()) co_return callback({});
    Texts urls = own;
    for (const auto& other : variation->item->GetVariations())
        if (other->UniqueId() != variation->UniqueId())
            for (const std::string& id : IkeaUtils::GetArticleNumbers(*other))
                urls.push_back(GetRelatedFurnitureSearchQuery(id));

    const auto found = std::make_shared<Related>();
    const auto listsOthers = [=](const std::string& url, const std::string& text) {
        Log::Debug("Parse Related JSON from " + url);
        *found = ReadRelatedAnswer(text, *variation, colorName, std::ranges::count(own, url) > 0);
        // Exact articles are also among the related ones, so a refused answer leaves both lists of
        // `found` empty and nothing of it reaches the callback.
        return !found->related.empty();
    };
    Taken taken;
    co_await TakingFirst(urls, listsOthers, taken);
    callback(*found);
}

}  // namespace app
