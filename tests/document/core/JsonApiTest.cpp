/*
 * Checks that JSON reading reports failure through a returned message, empty on success, and that
 * a failed read changes nothing in the record passed in.
 */
#include "document/core/JsonApi.h"

#include <gtest/gtest.h>

using namespace document;

namespace {

struct Product {
    std::string name = "none";
    int price = 0;
};
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Product, name, price)

}  // namespace

TEST(JsonApi, AFailureLeavesTheRecordAsItWas) {
    Product product;
    EXPECT_EQ(JsonApi::TryDeserialize(R"({"name": "Chair", "unknown": [1]})", product), "");
    EXPECT_EQ(product.name, "Chair");
    EXPECT_EQ(product.price, 0);
    for (const char* text : {R"({"name": "Sofa", "price": "much"})", R"({"name": )", ""})
        EXPECT_NE(JsonApi::TryDeserialize(text, product), "") << text;
    EXPECT_EQ(product.name, "Chair");
    // The byte 0xFF never occurs in valid UTF-8, so the writer has to put U+FFFD in its place.
    product.name = "\xff";
    EXPECT_EQ(JsonApi::Serialize(product), "{\"name\":\"\uFFFD\",\"price\":0}");
}
