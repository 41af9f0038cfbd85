/*
 * Follows random rays through each pixel, adds up what they bring and turns the sums into a
 * texture. Expose adds passes of samples to pixels_ and can be called again for more; Light gives
 * their plain mean. Develop splits the sums into light, surface colour and shine, smooths light
 * and shine, and joins them through Film, with a second look at pixels on edges. It needs an
 * Expose before it and empties pixels_, so Expose and Light have to come earlier.
 */
#include "engine/light/Photograph.h"

#include "engine/base/Clock.h"
#include "engine/light/Cores.h"

namespace engine {

namespace {

constexpr int kPass = 8;  // samples of each pixel between two looks at the clock

// The lower bound keeps a black surface from causing a division by 0.
Vec3 Share(Vec3 part, Vec3 whole) { return part / glm::max(whole, Vec3(1e-4f)); }

}  // namespace

// Sources and tracer are given the member illumination_, not the argument, so the members must
// stay declared in this order.
Photograph::Photograph(const LitScene& scene, const Illumination& illumination, const Lens& lens, int width, int height)
    : illumination_(illumination),
      sources_(scene, illumination_),
      tracer_(scene, sources_, illumination_),
      lens_(lens),
      width_(width),
      height_(height),
      pixels_(size_t(width) * size_t(height)) {}

Ray Photograph::RayAt(int x, int y, Chance& chance) const {
    return lens_.At((Vec2(x, y) + chance.Pair()) / Vec2(width_, height_));
}

void Photograph::Expose(double rays, double seconds) {
    const double end = Clock::Steady() + seconds;
    // One pass is made in any case. Then the loop reckons where another would lead: 2 million rays
    // after 16 samples would be 3 million after 24, so a limit of 2.5 million ends it here.
    do Expose(kPass);
    while (double(rays_) * (1 + double(kPass) / samples_) <= rays && Clock::Steady() < end);
}

void Photograph::Expose(int samples) {
    ForEachOnAllCores(height_, [&](int y) {
        int64_t rays = 0;
        for (int x = 0; x < width_; x++) {
            const size_t at = size_t(y) * size_t(width_) + size_t(x);
            Pixel& pixel = pixels_[at];
            for (int i = samples_; i < samples_ + samples; i++) {
                // Seeded by pixel and sample number, so it doesn't matter which core takes the row
                // or how the samples are split into passes.
                Chance chance{uint32_t(at), uint32_t(i)};
                const Look look = tracer_.Follow(RayAt(x, y, chance), chance);
                pixel.sum += look, rays += look.rays;
                // Only samples with odd numbers go on. As kPass is even, they are exactly half of
                // all, which Develop counts on.
                if (i % 2 == 0) continue;
                pixel.matt += Brightness(look.matt), pixel.shine += Brightness(look.shine);
                pixel.color += Brightness(look.color);
            }
        }
        rays_ += rays;
    });
    // Raised only after the last row, because all rows number their samples from it.
    samples_ += samples;
}

std::vector<Vec3> Photograph::Light() const {
    std::vector<Vec3> light;
    for (const Pixel& pixel : pixels_)
        light.push_back((pixel.sum.shown + pixel.sum.matt + pixel.sum.shine) / float(samples_));
    return light;
}

Vec3 Photograph::SeenAtEdge(int x, int y, const Smoothing& smoothing, const Film& film, const std::vector<Vec3>& light,
                            const std::vector<Vec3>& shine) const {
    constexpr uint32_t kSamples = 16;
    const size_t own = size_t(y) * size_t(width_) + size_t(x);
    Vec3 sum(0);
    for (uint32_t i = 0; i < kSamples; i++) {
        Chance chance{uint32_t(own), i};
        const Look look = tracer_.See(RayAt(x, y, chance), chance);
        if (look.surfaces) {
            // Colour and shown are this sample's own. Light and shine are too noisy in a single
            // sample, so they come from smoothed pixels nearby that lie on a similar surface.
            const auto alike = smoothing.Alike({look.normal, look.place}, x, y);
            sum += film.Seen({alike.Of(light), look.color, alike.Of(shine), look.shown});
        } else {
            sum += film.Seen({light[own], look.color, shine[own], look.shown});
        }
    }
    return sum / float(kSamples);
}

// All around, a row far above or below is as long as the horizon's, though it shows much less: a lamp over the camera
// would darken the whole room. Only as many of its points count as there is to see.
std::vector<Vec3> Photograph::Metered(std::vector<Vec3> colors) const {
    if (!lens_.IsAllAround()) return colors;
    for (int y = 0; y < height_; y++) {
        // Keeps a pixel only where x * share passes a whole number. With 8 by 4 pixels, row 0 has
        // a share of .38 and keeps x = 2, 5 and 7; row 1 has .92 and keeps seven.
        const float share = std::sin(kPi * (float(y) + .5f) / float(height_));
        for (int x = 0; x < width_; x++)
            if (int(float(x) * share) == int(float(x + 1) * share)) colors[size_t(y) * size_t(width_) + size_t(x)] = {};
    }
    return colors;
}

Ref<Texture> Photograph::Develop(float brightness) {
    const size_t count = pixels_.size();
    std::vector<Smoothing::Thing> things(count);
    std::vector<Vec3> light(count), shine(count), colors(count), shown(count);
    std::vector<float> doubts(count), shineDoubts(count);
    std::vector<uint8_t> pixels(count * 4, 255);
    for (size_t i = 0; i < count; i++) {
        const Pixel& pixel = pixels_[i];
        const Look& sum = pixel.sum;
        const float samples = std::max(float(samples_) - sum.nothing, 1.f);
        // If 4 of 16 samples met nothing, alpha is 255 * .75, rounded to 191.
        pixels[i * 4 + 3] = uint8_t(std::lround(255 * (1 - sum.nothing / float(samples_))));
        // A slanted window mostly reflects, but what is seen behind it is what there is.
        if (sum.surfaces > (samples - sum.reflected) / 2)
            things[i] = {Normalized(sum.normal), sum.place / sum.surfaces,
                         lens_.Spread(sum.distance / sum.surfaces) / float(height_)};
        // With the surface's colour divided out, smoothing evens the light and leaves textures
        // sharp. Film gets the colour back as a value of its own.
        light[i] = Share(sum.matt, sum.color), shine[i] = sum.shine / samples;
        colors[i] = sum.color / samples, shown[i] = sum.shown / samples;
        // The odd half's result less that of all samples. That is half the gap between the two
        // halves, and so an estimate of the error left in the whole.
        doubts[i] =
            pixel.matt / std::max(pixel.color, 1e-4f) - Brightness(sum.matt) / std::max(Brightness(sum.color), 1e-4f);
        // The same for shine: if the odd half of 8 samples holds 6 of a total of 10, this is (12 -
        // 10) / 8 = .25.
        shineDoubts[i] = (2 * pixel.shine - Brightness(sum.shine)) / samples;
    }
    pixels_ = {};
    const Smoothing smoothing(width_, height_, lens_.IsAllAround(), std::move(things));
    light = smoothing.Smooth(std::move(light), std::move(doubts));
    shine = smoothing.Smooth(std::move(shine), std::move(shineDoubts));

    const Film film(light, Metered(colors), brightness);
    ForEachOnAllCores(height_, [&](int y) {
        for (int x = 0; x < width_; x++) {
            const size_t i = size_t(y) * size_t(width_) + size_t(x);
            std::ranges::copy(
                Film::Develop(smoothing.IsEdge(x, y) ? SeenAtEdge(x, y, smoothing, film, light, shine)
                                                     : film.Seen({light[i], colors[i], shine[i], shown[i]})),
                &pixels[i * 4]);
        }
    });
    return Make<Texture>(width_, height_, std::move(pixels));
}

}  // namespace engine
