#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/Maths.h"
#include "engine/base/Object.h"
#include "engine/scene/Mirror.h"

namespace engine {

// A picture in memory, 4 bytes a pixel (red, green, blue, alpha), the bottom row first. The renderer takes it over when
// it is first drawn and again after Changed(). A texture of 0 x 0 stands for a picture that couldn't be read.
class Texture : public Object {
public:
    enum class Wrap { Repeat, Clamp };
    enum class Filter { Point, Linear, Trilinear };

    Texture() = default;
    Texture(int width, int height, std::vector<uint8_t> pixels = {});
    // One colour, 1 x 1.
    static Ref<Texture> Of(Color color);

    int Width() const { return width_; }
    int Height() const { return height_; }
    bool IsEmpty() const { return width_ == 0 || height_ == 0; }

    const std::vector<uint8_t>& Pixels() const { return pixels_; }
    // For writing; call Changed() afterwards.
    std::vector<uint8_t>& MutablePixels() { return pixels_; }
    void Changed() { mirror.Changed(); }
    Color PixelAt(int x, int y) const;
    void SetPixel(int x, int y, Color color);
    void Reset(int width, int height, std::vector<uint8_t> pixels = {});
    Ref<Texture> Copy() const;

    std::string name;
    bool hasAlpha = true;  // decides between PNG and JPEG when it is stored
    bool hasMipmaps = true;
    bool isLinear = false;  // true for normal maps and other pictures that hold no colours
    Wrap wrap = Wrap::Repeat;
    Filter filter = Filter::Trilinear;

    MirrorSlot mirror;
    // What a camera draws into: its pixels are in the renderer's memory until they are read back.
    virtual bool IsRenderTarget() const { return false; }

protected:
    void OnDestroy() override { mirror.Set(nullptr); }

private:
    int width_ = 0, height_ = 0;
    std::vector<uint8_t> pixels_;
};

// Something that cameras draw into and materials and images show.
class RenderTexture : public Texture {
public:
    RenderTexture(int width, int height) {
        hasMipmaps = false, wrap = Wrap::Clamp;
        Reset(width, height);
    }
    bool IsRenderTarget() const override { return true; }
};

}  // namespace engine
