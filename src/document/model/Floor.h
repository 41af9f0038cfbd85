#pragma once

#include "document/model/AbstractPlain.h"

namespace document {

// A room's floor. Its outline, in plan coordinates, is the room's outline.
class Floor final : public AbstractPlain {
public:
    Outline Shape() const override { return shape_; }
    void SetShape(Outline value) { SetProperty("Shape", shape_, std::move(value)); }

    const PropertyList& Properties() const override;
    void SerializeInner(XmlWriter& writer) const override;
    bool Deserialize(pugi::xml_node node) override;

private:
    SerializableObjectBase* MakeCopy() const override { return new Floor(*this); }

    Outline shape_;
};

}  // namespace document
