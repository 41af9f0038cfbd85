#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Files.h"
#include "engine/scene/Texture.h"

namespace document {

using namespace engine;

// A picture and the name of the file that it came from or goes to.
struct Texture2DData {
    Ref<Texture> Texture;
    std::string Name;
};

// Bytes in rows, the top row first: what filters for photographs work on. `channels` are 1 (grey), 3 or 4.
struct ImageMatrix {
    int width = 0, height = 0, channels = 3;
    std::vector<uint8_t> data;

    uint8_t* At(int x, int y) { return &data[(size_t(y) * size_t(width) + size_t(x)) * size_t(channels)]; }
};

// How a product stands in its photograph, on white or on nothing.
struct TextureParsingInfo {
    Vec2 CropTopLeft{0};      // background at the left edge and from the first (lowest) row, pixels
    Vec2 CropBottomRight{0};  // at the right edge and the last row
    float RotationAngle = 0;  // degrees
    float PerspectiveAngle = 0;
};

// Work on pictures. Whoever holds a texture keeps it alive, so none need be released; what is packaged is shared, so
// the functions that change a texture are for one's own.
class TextureUtils {
public:
    // ---- Getting pictures ----
    // Packaged, or none.
    static Ref<Texture> LoadFromAssets(const std::string& texturePath);
    // 0 x 0 when they can't be read.
    static Ref<Texture> LoadFromBytes(std::string_view bytes, const std::string& name = "");
    static Ref<Texture> LoadFromDisk(const Path& filePath);
    // The first that is there: packaged, as a file, or packaged as raw bytes.
    static Ref<Texture> Load(const std::vector<std::string>& paths, bool logError = true);
    static Ref<Texture> Load(const std::string& path, bool logError = true) {
        return Load(std::vector{path}, logError);
    }
    // From an address or a file. The callback gets none after a failure.
    static void LoadTextureAsync(const std::string& url, std::function<void(Ref<Texture>)> callback);

    // ---- Giving them away ----
    static constexpr int JpgQuality = 95;
    // Empty for none.
    static std::string SaveAsJpeg(const Ref<Texture>& texture, int quality = JpgQuality);
    static std::string SaveAsPng(const Ref<Texture>& texture);
    // Whether it can be transparent.
    static bool IsPng(const Ref<Texture>& texture) { return texture && texture->hasAlpha; }

    // ---- Copies and conversions: each a new texture ----
    // The texture itself, or what was drawn into it.
    static Ref<Texture> CreateReadableTexture(const Ref<Texture>& texture);
    static Ref<Texture> GetClone(const Ref<Texture>& texture);
    // A part, from the lower left.
    static Ref<Texture> GetPart(const Ref<Texture>& texture, const Rect& pixels);
    // One colour, with a frame when it is selected.
    static Ref<Texture> CreateTexture(Color color, int width, int height, bool isSelected = false);
    // In place. Nothing is transparent any more.
    static void PutOnWhite(Texture& texture);
    // What is wholly transparent becomes white.
    static Ref<Texture> ConvertToRGB(const Ref<Texture>& texture);
    // Black becomes transparent; from a grey picture: inverted, and as opaque as it was light.
    static Ref<Texture> ConvertToARGB(const Ref<Texture>& texture, bool fromGrayscale = false);
    // A picture that shows no transparency becomes a ".jpg".
    static Texture2DData ConvertToJpgIfNotTransparent(const Texture2DData& data);
    static ImageMatrix TextureToMat(const Ref<Texture>& texture);  // 3 channels
    static Ref<Texture> MatToTexture(const ImageMatrix& mat);

    // ---- Sizes ----
    // In place. Each new pixel is the mean of those that it covers: for making thumbnails.
    static void Shrink(Texture& texture, int newWidth, int newHeight);
    // In place, to any size: from the four pixels around a place, or from the nearest one before it.
    static void Bilinear(Texture& texture, int newWidth, int newHeight) { Scale(texture, newWidth, newHeight, true); }
    static void Point(Texture& texture, int newWidth, int newHeight) { Scale(texture, newWidth, newHeight, false); }
    // In place. Cuts or pads at the right and the top.
    static void ResizeTextureCanvas(Texture& texture, int width, int height);
    // The part of `source` from an offset on, scaled and turned about the target's middle.
    static Ref<Texture> ResampleAndCrop(const Texture& source, int targetWidth, int targetHeight, int xOffset,
                                        int yOffset, float scale, float angle);
    // The middle part that fills the target.
    static Ref<Texture> ResampleAndCrop(const Texture& source, int targetWidth, int targetHeight, float angle = 0);
    // Keeps its size; the corners that come in are transparent.
    static Ref<Texture> RotateTexture(const Texture& texture, float angle);
    static Ref<Texture> CutTextureToSquare(const Ref<Texture>& source);
    // The texture itself when neither side is longer.
    static Ref<Texture> ResizeLargeTexture(const Ref<Texture>& texture, float maxSize);

    // ---- Colours ----
    // The colour of the picture that is nearest to its mean; with `onlySidesForScreenRatio`, of the two sides that a
    // screen of another shape leaves free.
    static Color GetTextureAverageColor(const Ref<Texture>& texture, Color defaultColor = {},
                                        bool onlySidesForScreenRatio = false);
    static Color GetAverageColor(const Texture& texture);

    // ---- Photographs of products ----
    static TextureParsingInfo GetTextureParsingInfo(const Texture& texture, bool allowRotate);
    // Looks at every second line, and measures no angles.
    static TextureParsingInfo GetFullTextureParsingInfo(const Texture& texture);
    // Leaves up to `maxCropSize` pixels of background around the content.
    static Ref<Texture> CropWhiteMargins(const Ref<Texture>& texture, int maxCropSize, bool getFullInfo);

private:
    static void Scale(Texture& texture, int newWidth, int newHeight, bool useBilinear);
};

}  // namespace document
