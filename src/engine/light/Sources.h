#pragma once

#include <unordered_map>

#include "engine/light/Chance.h"
#include "engine/light/Illumination.h"
#include "engine/light/LitScene.h"

namespace engine {

// All that gives light, for those who look for some of it from a place in the scene.
class Sources {
public:
    Sources(const LitScene& scene, const Illumination& illumination);

    struct Beam {
        Vec3 way;        // to the source
        float distance;  // up to which nothing may be in its way
        Vec3 light;
        float likelihood;  // of this way, per steradian
    };
    // From a lamp or the sky, more often from where much comes from.
    std::optional<Beam> Choose(Vec3 place, Chance& chance) const;
    // How likely that would have chosen this way, on which something else ended in a glowing triangle, or in the sky.
    float LikelihoodOfLamp(Vec3 place, const RayEnd& lamp) const;
    float LikelihoodOfSky(Vec3 place, Vec3 way) const;

    // The same from all of a lamp.
    Vec3 LightOf(const RayEnd& lamp) const;

    // The sun, through one of the openings; none where it can't shine.
    std::optional<Beam> Sun(Vec3 place, Chance& chance) const;
    // From a spot that the sun shines on, which is the brightest lamp of many rooms.
    std::optional<Beam> ChooseSunSpot(Vec3 place, Chance& chance) const;
    // How likely that would have chosen what this way ended on.
    float LikelihoodOfSunSpot(Vec3 place, const RayEnd& spot) const;

private:
    struct Lamp {
        Vec3 light{0};
        std::vector<uint32_t> triangles;
        std::vector<float> areas;  // how much all triangles up to each of them cover
    };
    // How much light each source promises to a place. That is asked for every ray: hence of eight sources at once.
    class Promises {
    public:
        static constexpr size_t kLanes = 8;
        using Lanes = std::array<float, kLanes>;

        // `power`: brightness times area. `size`: metres from the middle to the farthest part.
        void Add(Vec3 middle, float power, float size);
        size_t Count() const { return count_; }
        float Of(size_t source, Vec3 place) const { return blocks_[source / kLanes].Of(place)[source % kLanes]; }
        float Total(Vec3 place) const;
        // The source up to which all before it promise `sum`, of which what is left is its own.
        size_t Find(Vec3 place, float& sum) const;

    private:
        struct Block {
            Lanes x{}, y{}, z{}, power{}, size{};  // size squared
            Lanes Of(Vec3 place) const;
        };
        std::vector<Block> blocks_;
        size_t count_ = 0;
    };

    struct SunSpot {
        Vec3 place, face, light, lightBehind;
    };
    void FindLamps();
    void FindSunSpots();

    const LitScene& scene_;
    const Illumination& illumination_;
    std::vector<Vec3> waysToSun_;  // all over its disc
    std::vector<SunSpot> sunSpots_;
    float spotsPerArea_ = 0;  // the likelihood of a spot, per square metre across the sun's rays
    Promises promises_;       // of the openings, then of the lamps
    std::vector<Lamp> lamps_;
    std::unordered_map<const Surface*, size_t> lampOf_;  // the lamp that a surface is
};

}  // namespace engine
