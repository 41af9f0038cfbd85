#pragma once

#include <cstdint>

#include "engine/base/Maths.h"

namespace engine {

// The numbers from 0 to 1 that decide one sample of a pixel. Each is chance, but all samples of the pixel together are
// spread evenly, so that few of them tell as much as many that fall where they like. Always the same for the same
// pixel.
class Chance {
public:
    Chance(uint32_t pixel, uint32_t sample) : seed_(Mixed(pixel)), sample_(sample) {}

    float One() { return FirstAxis(NextIndex()); }
    Vec2 Pair() {
        const uint32_t index = NextIndex();
        return {FirstAxis(index), Share(Shuffled(SecondAxis(index), seed_ ^ 0x02e5be93u))};
    }

private:
    // Of up to 65,536 samples, each time in another order.
    uint32_t NextIndex() {
        seed_ = Mixed(seed_ + 0x9e3779b9u);
        return Shuffled(sample_, seed_) & 0xffff;
    }
    float FirstAxis(uint32_t index) const { return Share(Shuffled(Reversed(index), seed_ ^ 0x68bc21ebu)); }

    static constexpr uint32_t Mixed(uint32_t v) {
        v = (v ^ v >> 16) * 0x7feb352du;
        v = (v ^ v >> 15) * 0x846ca68bu;
        return v ^ v >> 16;
    }
    static constexpr uint32_t Reversed(uint32_t v) {
        v = v >> 16 | v << 16;
        v = (v & 0xff00ff00u) >> 8 | (v & 0x00ff00ffu) << 8;
        v = (v & 0xf0f0f0f0u) >> 4 | (v & 0x0f0f0f0fu) << 4;
        v = (v & 0xccccccccu) >> 2 | (v & 0x33333333u) << 2;
        return (v & 0xaaaaaaaau) >> 1 | (v & 0x55555555u) << 1;
    }
    // Swaps halves of the range, halves of each half and so on, by chance: points that are spread evenly stay so.
    static constexpr uint32_t Shuffled(uint32_t v, uint32_t seed) {
        v = Reversed(v);
        v ^= v * 0x3d20adeau;
        v += seed;
        v *= seed >> 16 | 1;
        v ^= v * 0x05526c56u;
        v ^= v * 0x53a22864u;
        return Reversed(v);
    }
    // With the reversed index as the first, the second axis of points that fill a square evenly.
    static constexpr uint32_t SecondAxis(uint32_t index) {
        uint32_t result = 0;
        for (uint32_t digit = 1u << 31; index; index >>= 1, digit ^= digit >> 1)
            if (index & 1) result ^= digit;
        return result;
    }
    static constexpr float Share(uint32_t v) { return float(v >> 8) * 0x1p-24f; }

    uint32_t seed_, sample_;
};

}  // namespace engine
