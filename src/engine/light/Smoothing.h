#pragma once

#include <vector>

#include "engine/base/Maths.h"

namespace engine {

// Takes the noise out of light that was found by chance. Around each pixel it looks for others in much the same light,
// and how their light changes with where they are and how their surface leans: so folds, edges and shadows stay. What
// is left changes slowly, like clouds on a white wall, and goes by doing the same in a picture of half the size.
class Smoothing {
public:
    // What lies at a pixel.
    struct Thing {
        Vec3 normal{0}, place{0};
        float size = 0;  // metres that the pixel covers there; 0 where there is nothing to smooth
    };
    // Row after row from the bottom. `isRound`: the ends of each row meet.
    Smoothing(int width, int height, bool isRound, std::vector<Thing> things);

    // `doubts`: how much of each light's brightness may be noise.
    std::vector<Vec3> Smooth(std::vector<Vec3> light, std::vector<float> doubts) const;

    // Whether a pixel may show more than one thing, or lies beside one that does.
    bool IsEdge(int x, int y) const;
    // Of a pixel and those around it, how much each tells of the light on this thing.
    struct Shares {
        std::array<std::pair<size_t, float>, 25> each;
        Vec3 Of(const std::vector<Vec3>& light) const;
    };
    Shares Alike(const Thing& thing, int x, int y) const;

private:
    struct Tile;
    size_t At(int x, int y) const;
    bool AreOnePlane(const Thing& one, const Thing& other) const;
    std::vector<Vec3> SmoothEvened(const std::vector<Vec3>& light, const std::vector<float>& doubts) const;
    std::vector<Vec3> Fitted(const std::vector<Vec3>& light, const std::vector<float>& doubts) const;
    // In the picture of half the size: things that lie in one plane, and the mean of their values.
    std::vector<Thing> Halved() const;
    template <class T>
    std::vector<T> Halved(const std::vector<T>& values) const;
    void Spread(std::vector<float>& doubts) const;
    void CutOutliers(std::vector<Vec3>& light) const;

    const int width_, height_;
    const bool isRound_;
    const std::vector<Thing> things_;
};

}  // namespace engine
