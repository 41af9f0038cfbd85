#pragma once

#include "document/model/AbstractPlain.h"

namespace document {

// A room's ceiling, with the lamps that hang from it. The outline is in plan coordinates; the lamps' positions are in
// the plan mirrored in x, as seen from below.
class Ceiling final : public AbstractPlain {
public:
    // Above its floor, metres: the height of the room.
    float Height() const { return height_; }
    void SetHeight(float value) { SetProperty("Height", height_, value); }

    Outline Shape() const override { return shape_; }
    // A lamp near the centre comes to the new one, if that is another.
    void SetShape(Outline value);

    const PropertyList& Properties() const override;
    void SerializeInner(XmlWriter& writer) const override;
    bool Deserialize(pugi::xml_node node) override;

private:
    SerializableObjectBase* MakeCopy() const override { return new Ceiling(*this); }

    float height_ = 0;
    Outline shape_;
};

}  // namespace document
