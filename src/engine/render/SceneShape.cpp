/*
 * Fits 32 scene layers into the eight layer bits of the graphics library. BitOf() lends a bit to a
 * camera's mask, and SetBits() gives a shape the bits of the masks that include its layer,
 * together with its part in casting shadows. A new mask or a changed CastFrom() goes through all
 * registered shapes, so a shape stays registered until it is destroyed. Moves, births and deaths
 * note their layers for TakeChangedLayers().
 */
#include "engine/render/SceneShape.h"

#include <algorithm>
#include <array>
#include <unordered_set>

namespace engine {

namespace {

filament::Scene* scene = nullptr;

std::unordered_set<SceneShape*>& Shapes() {
    static auto* shapes = new std::unordered_set<SceneShape*>();
    return *shapes;
}

struct UsedMask {
    uint32_t mask = 0;
    int64_t lastUse = 0;
};
std::array<UsedMask, 8> masks;
int64_t uses = 0;

uint32_t castingLayers = ~0u;
bool doHiddenCast = true;

}  // namespace

SceneShape::SceneShape(filament::RenderableManager::Builder& builder, const Mat4& place, int layer, bool isHidden)
    : isHidden_(isHidden) {
    builder.build(Gpu::Engine(), entity_);
    const auto& renderables = Gpu::Engine().getRenderableManager();
    // Read before Place(), since SetBits() overwrites the flag and needs the builder's choice to
    // return to.
    castsShadow_ = renderables.isShadowCaster(renderables.getInstance(entity_));
    Place(place, layer);
    Scene()->addEntity(entity_);
    Shapes().insert(this);
}

SceneShape::~SceneShape() {
    NoteChange(1u << layer_);
    Scene()->remove(entity_);
    Shapes().erase(this);
}

void SceneShape::Place(const Mat4& place, int layer) {
    Gpu::Place(entity_, place);
    NoteChange(1u << layer_ | 1u << layer);
    layer_ = layer;
    SetBits();
}

void SceneShape::SetBits() {
    uint8_t bits = 0;
    // With masks[0] = 0b1000, masks[2] = 0b1001 and the rest empty, a shape on layer 3 gets 0b101
    // and one on layer 0 gets 0b100.
    for (size_t i = 0; i < masks.size(); i++) bits |= uint8_t((masks[i].mask >> layer_ & 1) << i);
    auto& renderables = Gpu::Engine().getRenderableManager();
    const auto instance = renderables.getInstance(entity_);
    renderables.setLayerMask(instance, 0xff, isHidden_ && !doHiddenCast ? 0 : bits);
    renderables.setCastShadows(instance, castsShadow_ && (castingLayers >> layer_ & 1));
}

void SceneShape::CastFrom(uint32_t layers, bool hiddenToo) {
    if (layers == castingLayers && hiddenToo == doHiddenCast) return;
    castingLayers = layers, doHiddenCast = hiddenToo;
    for (SceneShape* shape : Shapes()) shape->SetBits();
}

uint8_t SceneShape::BitOf(uint32_t mask) {
    auto found = std::find_if(masks.begin(), masks.end(), [&](const UsedMask& each) { return each.mask == mask; });
    if (found == masks.end()) {
        // A ninth mask takes over the bit asked for longest ago, so a bit is good only until then
        // and must be asked for anew.
        found = std::min_element(masks.begin(), masks.end(),
                                 [](const UsedMask& a, const UsedMask& b) { return a.lastUse < b.lastUse; });
        found->mask = mask;
        for (SceneShape* shape : Shapes()) shape->SetBits();
    }
    found->lastUse = ++uses;
    return uint8_t(1 << (found - masks.begin()));
}

filament::Scene* SceneShape::Scene() {
    if (!scene) scene = Gpu::Engine().createScene();
    return scene;
}

void SceneShape::ForgetScene() {
    if (scene) Gpu::Engine().destroy(std::exchange(scene, nullptr));
}

}  // namespace engine
