/*
 * Sets the properties of a placed item, each through SetProperty under the name that Properties
 * lists for the same field. Position, rotation, tilt and scale first go to FixNaN with a neutral
 * fallback, 0 or, for scale, 1. Sizes and PlaneOffset are passed on as given.
 */
#include "document/model/Furniture.h"

#include "document/core/ErrorHelper.h"

namespace document {

Furniture::Furniture(float width, float height, float depth) : depth_(depth), height_(height), width_(width) {}

void Furniture::SetInfo(Ref<SerializableObjectBase> value) {
    // Null is logged but not refused: it is stored all the same.
    if (!value) ErrorHelper::LogError("Furniture Info is set to null");
    SetProperty("Info", info_, std::move(value));
}

void Furniture::SetLight(Ref<LightData> value) { SetProperty("Light", light_, std::move(value)); }
void Furniture::SetWidth(float value) { SetProperty("Width", width_, value); }
void Furniture::SetHeight(float value) { SetProperty("Height", height_, value); }
void Furniture::SetDepth(float value) { SetProperty("Depth", depth_, value); }
void Furniture::SetPlaneOffset(float value) { SetProperty("PlaneOffset", planeOffset_, value); }

void Furniture::SetPosition(Point value) {
    value = ErrorHelper::FixNaN(value, Vec2(0), "invalid position value");
    // This comes after FixNaN, as a comparison with NaN is false and would let it by. A Y of -150
    // becomes 0, not the limit; exactly -100 is kept.
    if (value.Y < kLeastY) {
        ErrorHelper::LogError("Y was very negative");
        value.Y = 0;
    }
    SetProperty("Position", position_, value);
}

void Furniture::SetRotation(float value) {
    SetProperty("Rotation", rotation_, ErrorHelper::FixNaN(value, 0, "invalid rotation value"));
}

void Furniture::SetTilt(float value) {
    SetProperty("Tilt", tilt_, ErrorHelper::FixNaN(value, 0, "invalid tilt value"));
}

void Furniture::SetScale(Vec3 value) {
    SetProperty("Scale", scale_, ErrorHelper::FixNaN(value, Vec3(1), "invalid scale value"));
}

const PropertyList& Furniture::Properties() const {
    // Undo finds properties here by name and throws for one that is missing, so the names must
    // match those in the setters.
    static const auto* list =
        new PropertyList(DomainObject::Properties(),
                         {Recorded<&Furniture::info_>("Info"), Recorded<&Furniture::light_>("Light"),
                          Recorded<&Furniture::depth_>("Depth"), Recorded<&Furniture::height_>("Height"),
                          Recorded<&Furniture::width_>("Width"), Recorded<&Furniture::position_>("Position"),
                          Recorded<&Furniture::rotation_>("Rotation"), Recorded<&Furniture::tilt_>("Tilt"),
                          Recorded<&Furniture::planeOffset_>("PlaneOffset"), Recorded<&Furniture::scale_>("Scale")});
    return *list;
}

}  // namespace document
