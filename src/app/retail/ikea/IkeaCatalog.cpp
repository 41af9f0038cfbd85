/*
 * Sends the product's page addresses, joined by commas and escaped, to the backend in one request,
 * and turns the JSON answer into a product record and the article in it that matches the
 * variation.
 */
#include "app/retail/ikea/IkeaCatalog.h"

#include "app/server/api/ServerApi.h"
#include "document/core/ErrorHelper.h"
#include "document/retail/IkeaUtils.h"
#include "engine/base/Log.h"

namespace app {

void IkeaCatalog::GetIkeaVariation(const Ref<FurnitureVariationInfo>& variation, Callback callback,
                                   const IkeaStore& store) {
    if (!IkeaUtils::IsIkeaFurniture(*variation) || !ServerApi::HasBackend()) return;
    const auto pages = IkeaUtils::GetUrls(*variation, store);
    if (pages.empty()) return;
    const std::string url = ServerApi::BackendUrl() + "/furniture/scrape?urls=" + UriEscaped(Join(pages, ","));
    // Captures by value, because the answer comes after this method has returned and its reference
    // parameters may be gone.
    const auto read = [=](const Json& answer) {
        const auto product = IkeaFurniture::FromJson(answer);
        if (!product) return callback({}, {});
        Log::Debug(product->name);
        for (const IkeaVariation& article : product->variations)
            if (Contains(Join(article.images, " "), "missingImage"))
                ErrorHelper::LogError("missingImage exist, url:" + url);
        callback(product->GetIkeaVariation(*variation), product);
    };
    StartRoutine(ServerApi::Host(), ServerApi::SendFormRequest(url, read));
}

}  // namespace app
