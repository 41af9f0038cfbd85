#pragma once

#include "document/model/Level.h"

namespace document {

// The root of a project's plan: its storeys, the lowest first.
class Building final : public DomainObject {
public:
    DomainCollection<Level>& Levels() const { return *levels_; }
    // Of the lowest level's floor, metres.
    float Altitude() const { return altitude_; }
    void SetAltitude(float value) { SetProperty("Altitude", altitude_, value); }
    // The height of the level's floor.
    float GetLevelAltitude(const Level* level) const;

    const PropertyList& Properties() const override;
    void SerializeInner(XmlWriter& writer) const override;
    bool Deserialize(pugi::xml_node node) override;

private:
    SerializableObjectBase* MakeCopy() const override { return new Building(*this); }

    Owned<DomainCollection<Level>> levels_ = Make<DomainCollection<Level>>();
    float altitude_ = 0;
};

}  // namespace document
