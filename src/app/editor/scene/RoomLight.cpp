/*
 * Keeps a light and a reflection probe as two objects below the room's owner. Place() finds their
 * position from the ceiling and its lamps, and SetOn() switches both together. Either asks for new
 * reflections only while the probe is on, and the request waits in a routine until no model is
 * loading.
 */
#include "app/editor/scene/RoomLight.h"

#include "app/editor/scene/Layers.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/Device.h"
#include "engine/scene/Renderers.h"

namespace app {

namespace {

// One frame passes before the count is looked at. The probe is held weakly and checked after the
// wait, since it may be gone or switched off by then.
Routine ReflectWhenLoaded(WeakRef<ReflectionProbe> probe) {
    do co_await NextFrame();
    while (SceneObjectFactory::AllLoadingAssetObjectsCount() > 0);
    if (probe && probe->IsActive()) probe->Request();
}

}  // namespace

Daylight RoomLight::OfHomes() {
    Daylight light;
    light.around = {1.21f, 1.19f, 1.16f};
    light.sun = .2f, light.sunSize = 70;
    light.sunDirection = {.45f, -.8f, .3f};
    light.horizon = Color::Bytes(224, 230, 236);  // white walls stand out from it
    light.shade = .66f;
    light.shadingLayers = Layers::Mask(Layers::FloorFurniture, Layers::WallFurniture);
    return light;
}

void RoomLight::UpdateReflections() {
    if (!Device::SupportsRealtimeReflectionProbes()) return;
    for (ReflectionProbe* probe : ReflectionProbe::All())
        if (probe->IsActive()) StartRoutine(*probe, ReflectWhenLoaded(probe));
}

RoomLight::RoomLight(AbstractRoomController& room)
    : room_(room),
      light_(SceneObject::Create("DefaultLight", &room.Owner())),
      probe_(SceneObject::Create("ReflectionProbe", &room.Owner())) {
    // Off before Place() runs, so that a new room asks for no reflections; the first SetOn(true)
    // does.
    light_->SetActive(false), probe_->SetActive(false);
    probe_->Add<ReflectionProbe>();
    light_->Add<Light>()->intensity = .2f;
    Place();
}

RoomLight::~RoomLight() { light_->Destroy(), probe_->Destroy(); }

void RoomLight::Place() {
    const CeilingController* ceiling = room_.Ceiling();
    Vec3 place = ceiling->Center3();
    std::vector<const Furniture*> lamps;
    for (const Furniture* item : ceiling->Domain<Ceiling>().Furniture())
        if (const auto* variation = item->Info(); variation && variation->item->IsCeilingLamp()) lamps.push_back(item);
    // With no lamp or several, the ceiling's centre stands.
    if (lamps.size() == 1) place = ceiling->ProjectTo3D(lamps[0]->Position());
    // A whole level is seen from above. In its middle there may be a wall, on which a lamp would leave a spot.
    const float above = room_.IsLevel() ? room_.GetRoom().Size().Max() / 2 : -.5f;
    // For a level whose larger side is 10 the light hangs 5 above the ceiling's centre, for a room
    // half a metre below its place.
    light_->SetPosition(place + Vec3(-.1f, above, 0));
    light_->Get<Light>()->range = room_.GetRoom().Size().Max() * 5;
    // Read after the light was placed: the probe takes over its x and z, but stays at the height
    // of a person.
    const Vec3 below = light_->LocalPosition();
    probe_->SetLocalPosition({below.x, ModelSettings::DefaultPersonHeight(), below.z});
    if (probe_->IsActive()) UpdateReflections();
}

void RoomLight::SetOn(bool on) {
    // Without this, each repeated call would have the room reflected again.
    if (light_->IsActive() == on) return;
    light_->SetActive(on), probe_->SetActive(on);
    if (on) UpdateReflections();
}

}  // namespace app
