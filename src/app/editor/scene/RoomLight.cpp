#include "app/editor/scene/RoomLight.h"

#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/Device.h"

namespace app {

namespace {

constexpr float kIntensity = .3f;

}  // namespace

RoomLight::RoomLight(AbstractRoomController& room)
    : room_(room),
      light_(SceneObject::Create("DefaultLight", &room.Owner())),
      probe_(SceneObject::Create("ReflectionProbe", &room.Owner())) {
    light_->SetActive(false), probe_->SetActive(false);
    auto* light = light_->Add<Light>();
    light->intensity = kIntensity;
    probe_->Add<ReflectionProbe>();
    Place();
}

RoomLight::~RoomLight() { light_->Destroy(), probe_->Destroy(); }

void RoomLight::Place() {
    const CeilingController* ceiling = room_.Ceiling();
    Vec3 place = ceiling->Center3();
    std::vector<const Furniture*> lamps;
    for (const Furniture* item : ceiling->Domain<Ceiling>().Furniture())
        if (const auto* variation = item->Info(); variation && variation->item->IsCeilingLamp()) lamps.push_back(item);
    if (lamps.size() == 1) place = ceiling->ProjectTo3D(lamps[0]->Position());

    const document::Size size = room_.GetRoom().Size();
    light_->Get<Light>()->range = size.Max() * 5;
    light_->SetPosition(place + Vec3(-.1f, -.5f, 0));
    const Vec3 local = light_->LocalPosition();
    probe_->SetLocalPosition({local.x, ModelSettings::DefaultPersonHeight(), local.z});
    probe_->Get<ReflectionProbe>()->size = Vec3(size.Width, room_.GetRoom().Height(), size.Height) * 1.2f;
    UpdateReflections();
}

void RoomLight::SetOn(bool on) {
    if (light_->IsActive() == on) return;
    light_->SetActive(on), probe_->SetActive(on);
    UpdateReflections();
}

void RoomLight::UpdateReflections() {
    if (Device::SupportsRealtimeReflectionProbes() && probe_->IsActive()) probe_->Get<ReflectionProbe>()->Request();
}

}  // namespace app
