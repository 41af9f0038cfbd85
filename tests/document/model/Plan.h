#pragma once

#include <gtest/gtest.h>

#include "document/core/UnitBase.h"
#include "document/core/XmlWriter.h"
#include "document/model/Building.h"
#include "document/model/ModelServices.h"
#include "engine/base/Log.h"

namespace document {

// A user of metres, a catalog of two items (plinth and ceiling moulding), and an empty log.
class PlanTest : public testing::Test {
protected:
    PlanTest() {
        UnitsList::UsedUnit().Set([] { return UnitsList::Meters()[0]; });
        ModelServices::Instance().createFurniture.Set([](const std::string& id) {
            return id == "998" || id == "999" ? Ref<Furniture>(Make<Plinth>(1.f, 0.1f, 0.01f)) : nullptr;
        });
    }
    ~PlanTest() override {
        UnitsList::UsedUnit().Reset();
        ModelServices::Instance() = {};
    }

    LogCapture log;
};

inline Ref<Wall> WallBetween(Vec2 start, Vec2 end) {
    auto wall = Make<Wall>();
    wall->SetStartEnd(start, end);
    return wall;
}

// Everything that a file would hold: two equal texts are two equal plans.
inline std::string TextOf(const SerializableObjectBase& object) {
    XmlWriter writer;
    object.Serialize(writer, "Object");
    return writer.Result();
}

}  // namespace document
