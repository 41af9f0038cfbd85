#pragma once

#include "document/core/SerializableObjectBase.h"
#include "engine/base/Maths.h"

namespace document {

// The light of a lamp. A plain record, replaced as a whole.
class LightData final : public SerializableObjectBase {
public:
    Vec3 position{0};  // relative to its item, metres
    Vec3 rotation{0};  // degrees
    Color color{0, 0, 0, 0};
    float intensity = 0, range = 0, shadowStrength = 0;

    void SerializeInner(XmlWriter& writer) const override;
    bool Deserialize(pugi::xml_node node) override;

private:
    SerializableObjectBase* MakeCopy() const override { return new LightData(*this); }
};

// The camera that a project opens with.
class CameraPosition final : public SerializableObjectBase {
public:
    int viewLevelIndex = -1, viewRoomIndex = -1;  // the room within its level
    // The 3D views.
    float verticalAngle = 0, horizontalAngle = 0;
    float fieldOfView = 0;  // horizontal, degrees
    float personHeight = 0, zoomDistanceOffset = 0;
    Vec3 position{0}, rotation{0};
    // The 2D plan.
    float orthographicSize = 0;
    Vec3 cameraViewPosition{0};

    void SerializeInner(XmlWriter& writer) const override;
    bool Deserialize(pugi::xml_node node) override;

private:
    SerializableObjectBase* MakeCopy() const override { return new CameraPosition(*this); }
};

}  // namespace document
