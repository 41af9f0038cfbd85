#pragma once

#include <atomic>

#include "engine/light/Film.h"
#include "engine/light/Lens.h"
#include "engine/light/Smoothing.h"
#include "engine/light/Tracer.h"

namespace engine {

// A picture that light draws as it would in a camera.
class Photograph {
public:
    Photograph(const LitScene& scene, const Illumination& illumination, const Lens& lens, int width, int height);

    // Lets in light until that many rays were followed: the same order gives the same picture on any machine. Only when
    // that takes more than `seconds` it gets less light.
    void Expose(double rays, double seconds);
    int64_t Rays() const { return rays_; }
    // The finished picture. Nothing is left to expose afterwards. `brightness`: 1, or more or less than usual.
    Ref<Texture> Develop(float brightness = 1);

    // The light that arrived, as it is: row after row from the bottom.
    std::vector<Vec3> Light() const;

private:
    struct Pixel {
        Look sum;
        // Of every other sample, to tell how much is chance.
        float matt = 0, shine = 0, color = 0;
    };
    // Through anywhere in that pixel.
    Ray RayAt(int x, int y, Chance& chance) const;
    void Expose(int samples);
    // Where a pixel shows the edge of a thing and what is behind, the light on both together is that on neither: each
    // is seen in the light that was found beside.
    Vec3 SeenAtEdge(int x, int y, const Smoothing& smoothing, const Film& film, const std::vector<Vec3>& light,
                    const std::vector<Vec3>& shine) const;

    // The colours of what the light meter sees; the rest is black.
    std::vector<Vec3> Metered(std::vector<Vec3> colors) const;

    const Illumination illumination_;
    const Sources sources_;
    const Tracer tracer_;
    const Lens lens_;
    const int width_, height_;
    int samples_ = 0;
    std::atomic<int64_t> rays_ = 0;
    std::vector<Pixel> pixels_;
};

}  // namespace engine
