#pragma once

#include <filament/RenderableManager.h>
#include <filament/Scene.h>

#include "engine/render/Gpu.h"

namespace engine {

// Something drawn in the scene, on one of its 32 layers.
//
// The graphics library has only 8 bits for that: each mask that cameras use holds one of them, and the shapes are told
// only when a new mask takes a bit over.
class SceneShape {
public:
    // A hidden one is there only for its shadow.
    SceneShape(filament::RenderableManager::Builder& builder, const Mat4& place, int layer, bool isHidden = false);
    SceneShape(const SceneShape&) = delete;
    ~SceneShape();

    void Place(const Mat4& place, int layer);

    // The layers on which anything looks different since the last question. By default all may.
    static uint32_t TakeChangedLayers() { return std::exchange(changedLayers_, 0); }
    static void NoteChange(uint32_t layers = ~0u) { changedLayers_ |= layers; }

    // The bit of a camera that draws the layers of `mask`.
    static uint8_t BitOf(uint32_t mask);
    // Which shapes cast the shadows of the next pictures.
    static void CastFrom(uint32_t layers, bool hiddenToo);
    static filament::Scene* Scene();
    static void ForgetScene();

private:
    void SetBits();

    static inline uint32_t changedLayers_ = ~0u;
    OwnEntity entity_;
    int layer_ = 0;
    bool isHidden_, castsShadow_ = false;
};

}  // namespace engine
