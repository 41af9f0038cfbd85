/*
 * Asks the backend for the shop's products and turns its JSON into variations.
 * LoadFurnitureByCategory and LoadPicturesAndCarpets both start the routine GetHouzzFurniture,
 * which builds the query, retries, and answers its callback with a response or with nothing. The
 * first passes the products on as a page; the second puts them into two shared lists, which
 * HouzzPictures and HouzzCarpets expose.
 */
#include "app/retail/affiliate/HouzzCatalog.h"

#include "app/server/api/ServerApi.h"
#include "app/server/downloads/UrlHelper.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Settings.h"
#include "document/retail/HouzzPictureOrCarpetVariationInfo.h"
#include "document/retail/ShopAddresses.h"
#include "document/retail/ShopJson.h"
#include "engine/base/Log.h"
#include "engine/base/PerRun.h"

namespace app {

namespace {

constexpr int kAttempts = 3;
constexpr int kUsualDecorCount = 20;  // where the feature settings name no number

struct HouzzResponse {
    std::vector<HouzzFurniture> items;
    std::string afterId;
};
using Answered = std::function<void(std::optional<HouzzResponse>)>;

// The flag serves as the index: rugs are at 0, pictures at 1.
HouzzCatalog::Variations& Decor(bool isPicture) {
    static PerRun<std::array<HouzzCatalog::Variations, 2>> lists;
    return (*lists)[isPicture];
}

HouzzResponse Read(const Json& answer) {
    HouzzResponse response;
    for (const Json& record : shop_json::List(answer, "Items"))
        if (auto product = HouzzFurniture::FromJson(record)) response.items.push_back(std::move(*product));
    // The backend gives the next page as an address, of which only the AfterId parameter is kept,
    // unescaped: "a%2Fb" becomes "a/b". Without that parameter afterId stays empty, which marks
    // the last page.
    for (const auto& [name, value] : UrlHelper::ParseQueryString(shop_json::Text(answer, "nextpageuri")))
        if (name == "AfterId") response.afterId = UriUnescaped(value);
    if (Settings::IsDebug() && response.items.empty()) Log::Warning("Load Houzz Furniture Failed. Count: 0");
    else if (Settings::IsDebug()) Log::Info(Concat("Load Houzz Furniture Success. Count: ", response.items.size()));
    return response;
}

// The strings are taken by value because the coroutine outlives the call that starts it;
// references could dangle after the first suspension. The callback comes once, after the last
// attempt.
Routine GetHouzzFurniture(std::string category, int pageSize, std::string lastItemId, bool silent, Answered callback) {
    // Category "Rugs" gives "Category='Rugs' AND StockAvailability='InStock'"; an empty one leaves
    // only the stock condition.
    HouzzCatalog::Parameters query{
        {"Query", (category.empty() ? "" : "Category='" + category + "' AND ") + "StockAvailability='InStock'"},
        {"PageSize", ToText(pageSize)}};
    if (!lastItemId.empty()) query.emplace_back("AfterId", lastItemId);
    std::optional<HouzzResponse> response;
    // The captured locals live in the coroutine's frame, so they last through the co_await. An
    // answer that isn't an object leaves the response unset and costs an attempt; an object
    // without items counts as an answer and ends the loop.
    const auto read = [&](const Json& answer) {
        if (answer.is_object()) response = Read(answer);
    };
    for (int attempt = 0; attempt < kAttempts && !response; attempt++)
        co_await ServerApi::SendFormRequest(HouzzCatalog::GetApiUrl("", query), read, {}, silent);
    if (!response) Log::Warning("Failed");
    callback(std::move(response));
}

}  // namespace

bool HouzzCatalog::IsOpen() { return ShopAddresses::Current().hasAffiliateShop && ServerApi::HasBackend(); }

void HouzzCatalog::LoadFurnitureByCategory(const Ref<CategoryInfo>& category, int pageSize,
                                           const std::string& lastItemId,
                                           std::function<void(const std::optional<Page>&)> callback) {
    if (!category) return Log::Warning("Failed: category is null"), callback({});
    // Captures copies, since the category and the callback are needed long after this function has
    // returned.
    const auto wrap = [=](std::optional<HouzzResponse> response) {
        if (!response) return callback({});
        Page page{.afterId = response->afterId};
        for (HouzzFurniture& product : response->items)
            page.products.push_back(Make<HouzzFurnitureVariationInfo>(std::move(product), category));
        callback(page);
    };
    StartRoutine(ServerApi::Host(), GetHouzzFurniture(category->request, pageSize, lastItemId, false, wrap));
}

// Product "42" gives a path ending in "/products/42", an empty id the whole collection. Names and
// values are escaped because a category such as "Home & Garden" would otherwise break the query at
// its '&'.
std::string HouzzCatalog::GetApiUrl(const std::string& productId, const Parameters& additionalParams) {
    std::string url =
        ServerApi::BackendUrl() + "/products" + (productId.empty() ? "" : "/" + ServerApi::PathPart(productId));
    for (const auto& [name, value] : additionalParams)
        url = UrlHelper::AppendQueryToUrl(url, UriEscaped(name) + "=" + UriEscaped(value));
    return url;
}

// ---- Posters and rugs ----

void HouzzCatalog::LoadPicturesAndCarpets() {
    using Placeable = HouzzPictureOrCarpetVariationInfo;
    // 0 turns the lists off, a negative number asks for the usual 20, and a positive one is used
    // as it is.
    const int count = AppSettingsController::AppSettingsData().houzzProductsCount;
    if (!IsOpen() || count == 0) return;
    for (const bool isPicture : {true, false}) {
        const auto keep = [isPicture](std::optional<HouzzResponse> response) {
            if (!response) return;
            // Cleared only once an answer is there, so a failed reload keeps the former list.
            Decor(isPicture).clear();
            for (HouzzFurniture& product : response->items)
                if (const auto variation = Placeable::Create(std::move(product), isPicture);
                    variation && !variation->thumbnail.empty())
                    Decor(isPicture).push_back(variation);
        };
        const auto& category = isPicture ? Placeable::PicturesCategory() : Placeable::CarpetsCategory();
        StartRoutine(ServerApi::Host(),
                     GetHouzzFurniture(category->request, count < 0 ? kUsualDecorCount : count, "", true, keep));
    }
}

// Both return the shared list itself, not a copy: a later load clears and refills what the caller
// holds.
const HouzzCatalog::Variations& HouzzCatalog::HouzzPictures() { return Decor(true); }
const HouzzCatalog::Variations& HouzzCatalog::HouzzCarpets() { return Decor(false); }
}  // namespace app
