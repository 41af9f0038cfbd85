#pragma once

#include <memory>
#include <string>

#include "document/model/DomainObject.h"
#include "document/model/LightData.h"

namespace document {

class FurnitureVariationInfo;  // document/catalog

// A placed item: on a floor, hanging from a ceiling, fixed to a wall's face. Also the base of the other placed objects.
class Furniture : public DomainObject {
public:
    Furniture() = default;
    Furniture(float width, float height, float depth);

    // The catalog variation that it was made from, shared with the catalog. Include FurnitureVariationInfo.h to use it.
    template <class Variation = FurnitureVariationInfo>
    Variation* Info() const {
        return static_cast<Variation*>(info_.Get());
    }
    void SetInfo(Ref<SerializableObjectBase> value);

    const Ref<LightData>& Light() const { return light_; }
    void SetLight(Ref<LightData> value);

    // Metres.
    virtual float Width() const { return width_; }
    virtual void SetWidth(float value);
    virtual float Height() const { return height_; }
    virtual void SetHeight(float value);
    virtual float Depth() const { return depth_; }
    virtual void SetDepth(float value);
    // In the frame of the surface that carries it.
    virtual Point Position() const { return position_; }
    virtual void SetPosition(Point value);
    // Metres. A place beyond it is taken for a fault, so no wall and no drag goes there.
    static constexpr float kLeastY = -100;
    // The distance from that surface, metres.
    float PlaneOffset() const { return planeOffset_; }
    void SetPlaneOffset(float value);
    // Degrees; the rotation is about the surface's normal.
    virtual float Rotation() const { return rotation_; }
    virtual void SetRotation(float value);
    virtual float Tilt() const { return tilt_; }
    virtual void SetTilt(float value);
    // Of the catalog's model.
    virtual Vec3 Scale() const { return scale_; }
    virtual void SetScale(Vec3 value);

    // While the catalog lacks the item: its "Info" element as it was read, to be written back. Info() is none then.
    const std::shared_ptr<const std::string>& UnknownInfo() const { return unknownInfo_; }
    void SetUnknownInfo(std::string xml) { unknownInfo_ = std::make_shared<const std::string>(std::move(xml)); }

    const PropertyList& Properties() const override;
    void SerializeInner(XmlWriter& writer) const override;
    bool Deserialize(pugi::xml_node node) override;

private:
    SerializableObjectBase* MakeCopy() const override { return new Furniture(*this); }

    float depth_ = 0, height_ = 0;
    Ref<SerializableObjectBase> info_;
    Owned<LightData> light_;
    float planeOffset_ = 0;
    Point position_;
    float rotation_ = 0, tilt_ = 0;
    Vec3 scale_{1};
    float width_ = 0;
    std::shared_ptr<const std::string> unknownInfo_;
};

}  // namespace document
