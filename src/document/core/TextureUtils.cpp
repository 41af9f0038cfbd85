/*
 * Fetches pictures, encodes them and converts their pixels. Methods that read the pixels of a Ref
 * go through CreateReadableTexture, which reads back a render texture and hands on other textures
 * as they are. The conversions to RGB and ARGB therefore share Changed, which works on a copy,
 * while PutOnWhite changes the texture it is given. Pixels are four bytes with alpha last.
 * TextureToMat and MatToTexture both reverse the order of rows, so a round trip restores it.
 */
#include "document/core/TextureUtils.h"

#include "document/core/ErrorHelper.h"
#include "document/core/ImageLoader.h"
#include "document/core/RunAsync.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Camera.h"

namespace document {

// ---- Getting pictures ------------------------------------------------------------------------------------------

Ref<Texture> TextureUtils::LoadFromAssets(const std::string& texturePath) { return Pictures::Packaged(texturePath); }

Ref<Texture> TextureUtils::LoadFromBytes(std::string_view bytes, const std::string& name) {
    return Pictures::Decode(bytes, name);
}

Ref<Texture> TextureUtils::LoadFromDisk(const Path& filePath) {
    // When reading yields nothing, Decode gets empty bytes.
    return Pictures::Decode(ReadFile(filePath).value_or(""), filePath.string());
}

Ref<Texture> TextureUtils::Load(const std::vector<std::string>& paths, bool logError) {
    const auto find = [](const std::string& path) -> Ref<Texture> {
        const bool isRaw = ToLower(path).ends_with(".bytes");
        // Cuts the 6 characters of ".bytes": for "a/sofa.bytes" the file is "a/sofa".
        const Path file = isRaw ? path.substr(0, path.size() - 6) : path;
        if (path.empty()) return nullptr;
        // A plain path is tried as packaged, then on disk, then as a resource with ".bytes" added.
        // A raw one is tried as a resource first, then on disk without its ending.
        if (auto packaged = isRaw ? nullptr : LoadFromAssets(path)) return packaged;
        if (!isRaw && FileExists(file)) return LoadFromDisk(file);
        if (const auto bytes = Resources::Read(isRaw ? path : path + ".bytes", Resources::Kind::Bytes))
            return LoadFromBytes(*bytes, path);
        return isRaw && FileExists(file) ? LoadFromDisk(file) : nullptr;
    };
    Ref<Texture> texture;
    // Stops at the first path that yields a texture, so the order of paths is an order of
    // preference.
    for (size_t i = 0; i < paths.size() && !texture; i++) texture = find(paths[i]);
    if (logError && !texture) ErrorHelper::LogError("load texture is null, path: " + Join(paths, ","));
    else if (logError) ErrorHelper::LogTextureError(texture.Get(), Join(paths, ","));
    return texture;
}

void TextureUtils::LoadTextureAsync(const std::string& url, std::function<void(Ref<Texture>)> callback) {
    // The callback moves into the lambda, so it doesn't depend on this call's parameter staying
    // alive.
    StartRoutine(RoutineHost(),
                 ImageLoader::LoadTextureAsyncInternal(
                     url, [callback = std::move(callback)](Ref<Texture> texture, const Ref<WebRequest>&) {
                         callback(std::move(texture));
                     }));
}

// ---- Giving them away ------------------------------------------------------------------------------------------

std::string TextureUtils::SaveAsJpeg(const Ref<Texture>& texture, int quality) {
    const auto readable = CreateReadableTexture(texture);
    // A quality below 1 stands for JpgQuality.
    return readable ? Pictures::EncodeJpeg(*readable, quality < 1 ? JpgQuality : quality) : "";
}

std::string TextureUtils::SaveAsPng(const Ref<Texture>& texture) {
    const auto readable = CreateReadableTexture(texture);
    return readable ? Pictures::EncodePng(*readable) : "";
}

// ---- Copies and conversions ------------------------------------------------------------------------------------

namespace {

// A copy with each pixel changed.
template <class Change>
Ref<Texture> Changed(const Ref<Texture>& texture, bool hasAlpha, const Change& change) {
    const auto readable = TextureUtils::CreateReadableTexture(texture);
    if (!readable) return nullptr;
    // readable may be the caller's own texture, hence the copy.
    auto changed = readable->Copy();
    changed->hasAlpha = hasAlpha, changed->hasMipmaps = false;
    auto& pixels = changed->MutablePixels();
    for (size_t i = 0; i + 3 < pixels.size(); i += 4) change(&pixels[i]);
    changed->Changed();
    return changed;
}

}  // namespace

// The result can be the same object that came in: copy it before writing to it, as GetClone does.
Ref<Texture> TextureUtils::CreateReadableTexture(const Ref<Texture>& texture) {
    const auto target = texture.As<RenderTexture>();
    return target ? Camera::ReadBack(*target) : texture;
}

Ref<Texture> TextureUtils::GetClone(const Ref<Texture>& texture) {
    const auto readable = CreateReadableTexture(texture);
    return readable ? readable->Copy() : nullptr;
}

Ref<Texture> TextureUtils::GetPart(const Ref<Texture>& texture, const Rect& pixels) {
    const auto readable = CreateReadableTexture(texture);
    if (!readable) return nullptr;
    // Fractions are cut off: a width of 12.7 gives 12 pixels.
    auto part = Make<Texture>(int(pixels.width), int(pixels.height));
    part->name = texture->name, part->hasAlpha = texture->hasAlpha, part->hasMipmaps = false;
    part->wrap = texture->wrap, part->filter = texture->filter;
    for (int y = 0; y < part->Height(); y++)
        for (int x = 0; x < part->Width(); x++)
            part->SetPixel(x, y, readable->PixelAt(int(pixels.x) + x, int(pixels.y) + y));
    return part;
}

Ref<Texture> TextureUtils::CreateTexture(Color color, int width, int height, bool isSelected) {
    auto texture = Make<Texture>(width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            // Distance to the nearest border. When selected, 0 to 3 form the frame, 4 is a line in
            // the default Color{}, and the fill starts at 5.
            const int edge = std::min({x, y, width - 1 - x, height - 1 - y});
            texture->SetPixel(x, y,
                              !isSelected || edge > 4 ? color
                              : edge < 4              ? Color{0.439f, 0.572f, 0.745f}
                                                      : Color{});
        }
    return texture;
}

Ref<Texture> TextureUtils::ConvertToRGB(const Ref<Texture>& texture) {
    return Changed(texture, false, [](uint8_t* pixel) {
        // Fully transparent pixels become white, whatever colour they hold. Half transparent ones
        // keep their colour at full strength, where PutOnWhite would blend them.
        if (pixel[3] == 0) pixel[0] = pixel[1] = pixel[2] = 255;
        pixel[3] = 255;
    });
}

Ref<Texture> TextureUtils::ConvertToARGB(const Ref<Texture>& texture, bool fromGrayscale) {
    return Changed(texture, true, [&](uint8_t* pixel) {
        if (fromGrayscale) {
            // Alpha has to be taken before the inversion: grey 200 becomes alpha 200 with colour
            // 55.
            pixel[3] = pixel[0];
            for (int i = 0; i < 3; i++) pixel[i] = uint8_t(255 - pixel[i]);
        } else if (pixel[0] + pixel[1] + pixel[2] == 0 && pixel[3] == 255) {
            // Opaque pure black becomes transparent; other pixels stay as they are.
            pixel[3] = 0;
        }
    });
}

void TextureUtils::PutOnWhite(Texture& texture) {
    std::vector<uint8_t>& pixels = texture.MutablePixels();
    for (size_t i = 0; i < pixels.size(); i += 4) {
        // The distance from white is scaled by alpha: colour 100 with alpha 51 gives 255 - 155 *
        // 51 / 255 = 224. Alpha is needed here, so it is overwritten afterwards.
        for (size_t channel = 0; channel < 3; channel++)
            pixels[i + channel] = uint8_t(255 - (255 - pixels[i + channel]) * pixels[i + 3] / 255);
        pixels[i + 3] = 255;
    }
    texture.Changed();
}

Texture2DData TextureUtils::ConvertToJpgIfNotTransparent(const Texture2DData& data) {
    const auto readable = CreateReadableTexture(data.Texture);
    if (!IsPng(readable)) return data;
    // Looks at the alpha of one pixel in five; 252 and above passes as opaque.
    for (size_t i = 3; i < readable->Pixels().size(); i += 5 * 4)
        if (readable->Pixels()[i] < 252) return data;
    // A name like "a/sofa.png" becomes "sofa.jpg", without its folder.
    return {ConvertToRGB(readable), data.Name.empty() ? "" : Path(data.Name).stem().string() + ".jpg"};
}

ImageMatrix TextureUtils::TextureToMat(const Ref<Texture>& texture) {
    const auto readable = CreateReadableTexture(texture);
    if (!readable) return {};
    ImageMatrix mat{readable->Width(), readable->Height(), 3, {}};
    // Starts at the last row, which becomes row 0 of the matrix. Alpha is dropped.
    for (int y = mat.height - 1; y >= 0; y--)
        for (int x = 0; x < mat.width; x++) {
            const uint8_t* pixel = &readable->Pixels()[(size_t(y) * size_t(mat.width) + size_t(x)) * 4];
            mat.data.insert(mat.data.end(), pixel, pixel + 3);
        }
    return mat;
}

Ref<Texture> TextureUtils::MatToTexture(const ImageMatrix& mat) {
    std::vector<uint8_t> pixels;
    const size_t channels = size_t(mat.channels);
    for (int y = mat.height - 1; y >= 0; y--)
        for (int x = 0; x < mat.width; x++) {
            const uint8_t* from = &mat.data[(size_t(y) * size_t(mat.width) + size_t(x)) * channels];
            // With fewer than three channels the first one serves as grey for red, green and blue.
            // Unless there are four, the pixel is opaque.
            for (size_t i = 0; i < 3; i++) pixels.push_back(from[channels < 3 ? 0 : i]);
            pixels.push_back(channels == 4 ? from[3] : 255);
        }
    return Make<Texture>(mat.width, mat.height, std::move(pixels));
}

}  // namespace document
