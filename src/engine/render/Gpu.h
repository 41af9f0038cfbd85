#pragma once

// The graphics library's side of the border: only what includes this header knows of it.

#include <filament/Engine.h>
#include <math/mat4.h>
#include <utils/Entity.h>

#include <cstring>
#include <utility>
#include <vector>

#include "engine/base/Maths.h"

namespace engine {

class Gpu {
public:
    // False, after a logged error, without a display.
    static bool Start();
    // Everything that came from the engine must be gone or in DestroyLater() by now.
    static void Stop();
    static bool IsRunning() { return engine_ != nullptr; }
    static filament::Engine& Engine() { return *engine_; }
    static filament::Renderer& Renderer() { return *renderer_; }
    // How many parts of a scene the library has room for.
    static int MostParts();

    // Puts an entity at its place in the scene.
    static void Place(utils::Entity entity, const Mat4& place);

    // Frees something once all that used it has been brought up to date.
    static void DestroyLater(void* what, void (*destroy)(void*)) { rubbish_.push_back({what, destroy}); }
    static void EmptyRubbish();

private:
    struct Rubbish {
        void* what;
        void (*destroy)(void*);
    };
    static inline filament::Engine* engine_ = nullptr;
    static inline filament::Renderer* renderer_ = nullptr;
    static inline std::vector<Rubbish> rubbish_;
};

// Owns an object of the graphics library.
template <class T>
class Own {
public:
    Own() = default;
    Own(T* raw) : raw_(raw) {}
    Own(Own&& other) noexcept : raw_(std::exchange(other.raw_, nullptr)) {}
    Own& operator=(Own other) noexcept {
        std::swap(raw_, other.raw_);
        return *this;
    }
    ~Own() {
        if (raw_) Gpu::DestroyLater(raw_, Destroy);
    }

    T* Get() const { return raw_; }
    T* operator->() const { return raw_; }
    explicit operator bool() const { return raw_ != nullptr; }

private:
    static void Destroy(void* raw) { Gpu::Engine().destroy(static_cast<T*>(raw)); }

    T* raw_ = nullptr;
};

// Owns an entity and every component on it; they go at once.
class OwnEntity {
public:
    OwnEntity();
    OwnEntity(const OwnEntity&) = delete;
    ~OwnEntity();
    operator utils::Entity() const { return entity_; }

private:
    utils::Entity entity_;
};

// The scene is left-handed, the graphics library right-handed: what crosses the border is mirrored in z.
inline filament::math::float3 Across(Vec3 point) { return {point.x, point.y, -point.z}; }
// For objects. Turned to the other hand, their triangles still show the same side.
inline filament::math::mat4f Across(const Mat4& matrix) {
    filament::math::mat4f across;
    std::memcpy(&across, &matrix, sizeof(across));
    for (int column = 0; column < 4; column++) across[column][2] = -across[column][2];
    return across;
}
inline filament::math::float4 ToFloat4(Color color) { return {color.r, color.g, color.b, color.a}; }
inline float ToLinear(float coded) {
    return coded <= 0.04045f ? coded / 12.92f : std::pow((coded + 0.055f) / 1.055f, 2.4f);
}
inline filament::math::float4 ToLinear(Color color) {
    return {ToLinear(color.r), ToLinear(color.g), ToLinear(color.b), color.a};
}

// Hands a list over to the graphics library, which reads it later on its own thread and then frees it.
template <class Descriptor, class T, class... Kind>
Descriptor Handed(std::vector<T> list, Kind... kind) {
    auto* owned = new std::vector<T>(std::move(list));
    return Descriptor(
        owned->data(), owned->size() * sizeof(T), kind...,
        [](void*, size_t, void* user) { delete static_cast<std::vector<T>*>(user); }, owned);
}

}  // namespace engine
