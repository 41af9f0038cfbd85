#pragma once

#include "document/model/Furniture.h"

namespace document {

// The strip along the foot of a wall's face, or the moulding along its top. A face keeps both and shows or hides them.
class Plinth final : public Furniture {
public:
    using Furniture::Furniture;

    bool IsHidden() const { return isHidden_; }
    void SetIsHidden(bool value) { SetProperty("IsHidden", isHidden_, value); }

    const PropertyList& Properties() const override;
    void SerializeInner(XmlWriter& writer) const override;
    bool Deserialize(pugi::xml_node node) override;

private:
    SerializableObjectBase* MakeCopy() const override { return new Plinth(*this); }

    bool isHidden_ = false;
};

}  // namespace document
