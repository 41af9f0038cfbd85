#include "paths/Paths.h"

namespace backend {

// No shop can be reached from here, and no product is invented: each question gets the answer for "nothing known".
void AddShops(Service& service) {
    service.On("GET", "/products", [](Call&) -> Answer { return Json{{"Items", Json::array()}, {"nextpageuri", ""}}; });
    service.On("GET", "/furniture/search", [](Call&) -> Answer { return Json(Json::array()); });
    const auto unknown = [](Call&) -> Answer { throw Refusal{404, "No such product"}; };
    service.On("GET", "/products/:id", unknown);
    service.On("POST", "/products/blacklist/:id", unknown);
    service.On("GET", "/furniture/scrape", unknown);
}

}  // namespace backend
