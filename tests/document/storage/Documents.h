/*
 * Gives document tests a fixture that answers catalog lookups without a real catalog. DocumentTest
 * puts a reader into the ModelServices singleton that turns furniture nodes into AnyVariation
 * objects, and clears the singleton again when the test ends.
 */
#pragma once

#include <gtest/gtest.h>

#include "document/core/XmlWriter.h"
#include "document/model/ModelServices.h"
#include "document/model/Project.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace document {

// A catalog that knows every item but "lost", and writes back what it read.
class AnyVariation final : public SerializableObjectBase {
public:
    void SerializeInner(XmlWriter& writer) const override { writer.Attribute("FurnitureId", id); }
    // A missing attribute reads as an empty id and is accepted. The id is set even when the answer
    // is false.
    bool Deserialize(pugi::xml_node node) override {
        id = node.attribute("FurnitureId").value();
        return id != "lost";
    }

    bool Equals(const SerializableObjectBase& other) const override {
        const auto* variation = dynamic_cast<const AnyVariation*>(&other);
        return variation && variation->id == id;
    }

    std::string id;

private:
    SerializableObjectBase* MakeCopy() const override { return new AnyVariation(*this); }
};

class DocumentTest : public testing::Test {
protected:
    DocumentTest() {
        ModelServices::Instance().readVariation.Set([](pugi::xml_node info) {
            const auto variation = Make<AnyVariation>();
            return variation->Deserialize(info) ? Ref<SerializableObjectBase>(variation) : nullptr;
        });
    }
    // Resets the whole singleton, so any other service that a test has set goes as well.
    ~DocumentTest() override { ModelServices::Instance() = {}; }

    LogCapture log;
};

// Where two texts part, with what stands around; empty for equal ones.
inline std::string Difference(std::string_view a, std::string_view b) {
    if (a == b) return "";
    // The form with four iterators stops at the shorter text. If a is the beginning of b, the
    // result is a.size(), which substr still accepts for both.
    const size_t at = size_t(std::mismatch(a.begin(), a.end(), b.begin(), b.end()).first - a.begin());
    // A difference at 400 shows characters 250 to 549; one at 100 shows the text from its start.
    const size_t from = at > 150 ? at - 150 : 0;
    return std::string(a.substr(from, 300)) + "\n   <>   \n" + std::string(b.substr(from, 300));
}

}  // namespace document
