/*
 * Turns PNG and JPEG bytes into textures of four bytes per pixel and back, and shares the textures
 * that come from the package. Read picks a decoder by the first bytes and returns the texture with
 * a description of any problem; Told logs it afterwards, so decoding on another thread does no
 * logging itself. Textures keep the bottom row first while both formats begin with the top one, so
 * the readers and writers flip the rows. TurnUpright is a separate step that needs the file's
 * bytes again. Both ways to a packaged picture use one set of shared textures.
 */
#include "engine/resources/Pictures.h"

#include <png.h>
#include <turbojpeg.h>

#include <algorithm>
#include <future>
#include <memory>

#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/SharedObjects.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace engine {

namespace {

using JpegHandle = std::unique_ptr<void, int (*)(tjhandle)>;

const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
bool IsPng(std::string_view bytes) { return bytes.starts_with("\x89PNG\r\n\x1a\n"); }
bool IsJpeg(std::string_view bytes) { return bytes.starts_with("\xff\xd8\xff"); }
// The sides come in 64 bits so that their product can't overflow. 16384 x 4096 is just allowed
// with its 67108864 pixels; 16384 x 4097 keeps to the longest side but has too many pixels.
bool IsAllowed(int64_t width, int64_t height) {
    return width > 0 && height > 0 && std::max(width, height) <= Pictures::kLargestSide &&
           width * height <= Pictures::kMostPixels;
}

// Each fills the texture, or says what is wrong.
std::string ReadPng(std::string_view bytes, Texture& texture) {
    png_image image{.version = PNG_IMAGE_VERSION};
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) return image.message;
    if (!IsAllowed(image.width, image.height)) {
        // libpng cleans up by itself when a call fails and when the pixels have been read; only
        // this early return has to do it.
        png_image_free(&image);
        return "it is too large";
    }
    // Must be read before the format is replaced by RGBA below, which has the alpha flag for every
    // picture.
    texture.hasAlpha = image.format & PNG_FORMAT_FLAG_ALPHA;
    image.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;  // one of 16 bits that doesn't say how bright it is is like the others
    image.format = PNG_FORMAT_RGBA;
    std::vector<uint8_t> pixels(PNG_IMAGE_SIZE(image));
    // The negative stride makes libpng put the top row at the end of the buffer.
    if (!png_image_finish_read(&image, nullptr, pixels.data(), -int(image.width) * 4, nullptr)) return image.message;
    texture.Reset(int(image.width), int(image.height), std::move(pixels));
    return "";
}

std::string ReadJpeg(std::string_view bytes, Texture& texture) {
    const JpegHandle reader(tjInitDecompress(), tjDestroy);
    int width = 0, height = 0, sampling = 0, space = 0;
    if (tjDecompressHeader3(reader.get(), Bytes(bytes), bytes.size(), &width, &height, &sampling, &space) != 0)
        return tjGetErrorStr2(reader.get());
    if (!IsAllowed(width, height)) return "it is too large";
    // TurboJPEG gives such pictures only as four inks, never as RGB, so they are mixed into
    // colours below.
    const bool isPrint = space == TJCS_CMYK || space == TJCS_YCCK;
    std::vector<uint8_t> pixels(size_t(width) * size_t(height) * 4);
    // A few bytes too many between two parts harm nothing; after any other complaint some of the picture is missing.
    if (tjDecompress2(reader.get(), Bytes(bytes), bytes.size(), pixels.data(), width, 0, height,
                      isPrint ? TJPF_CMYK : TJPF_RGBA, TJFLAG_BOTTOMUP | TJFLAG_LIMITSCANS) != 0) {
        // Mere warnings also count as a failure of the call, though the pixels are written by
        // then, so the code and the text have to tell them apart.
        const std::string problem = tjGetErrorStr2(reader.get());
        if (tjGetErrorCode(reader.get()) == TJERR_FATAL || !Contains(problem, "extraneous")) return problem;
    }
    for (size_t i = 0; isPrint && i < pixels.size(); i += 4) {  // the inks are stored inverted
        // Inverted, 255 means no ink, so a colour is its ink times the black: 200 with a black of
        // 128 gives 200 * 128 / 255 = 100. All three channels need the black before it is
        // overwritten with an opaque alpha.
        for (size_t channel = 0; channel < 3; channel++)
            pixels[i + channel] = uint8_t(pixels[i + channel] * pixels[i + 3] / 255);
        pixels[i + 3] = 255;
    }
    texture.hasAlpha = false;
    texture.Reset(width, height, std::move(pixels));
    return "";
}

// 1 to 8, as Exif numbers them; 1 is upright.
int OrientationOf(std::string_view jpeg) {
    // Reads a number in either byte order: 01 12 is 0x112, and so is 12 01 when little. One that
    // doesn't lie wholly within the bytes reads as 0, so an offset from the file can't lead
    // outside them.
    const auto number = [](std::string_view from, size_t at, size_t length, bool isLittle) {
        size_t value = 0;
        for (size_t i = 0; i < length && at < from.size() && length <= from.size() - at; i++)
            value = value << 8 | uint8_t(from[isLittle ? at + length - 1 - i : at + i]);
        return value;
    };
    // Walks the segments from behind the two opening bytes up to the image data at FF DA. A
    // segment's length counts its own two bytes but not the marker's: one at 2 with length 16 is
    // followed by one at 20.
    for (size_t at = 2; at + 4 <= jpeg.size() && jpeg[at] == '\xff' && jpeg[at + 1] != '\xda';
         at += 2 + number(jpeg, at + 2, 2, false)) {
        std::string_view note = jpeg.substr(at + 4, number(jpeg, at + 2, 2, false));
        if (jpeg[at + 1] != '\xe1' || !note.starts_with(std::string_view("Exif\0\0", 6))) continue;
        note.remove_prefix(6);
        const bool isLittle = note.starts_with("II");
        // Offsets count from the byte order mark, which is why the six bytes before it are cut
        // off. The list starts with its count, then come entries of 12 bytes with the tag at 0 and
        // the value at 8. Tag 0x112 is the orientation.
        const size_t list = number(note, 4, 4, isLittle), count = number(note, list, 2, isLittle);
        for (size_t i = 0, entry = list + 2; i < count && entry + 12 <= note.size(); i++, entry += 12)
            if (number(note, entry, 2, isLittle) == 0x112) return int(number(note, entry + 8, 2, isLittle));
        return 1;
    }
    return 1;
}

bool HasPixels(const Texture& texture, const char* format) {
    if (!texture.IsEmpty() && !texture.Pixels().empty()) return true;
    Log::Error(Concat("A picture without pixels can't be written as ", format, ": ", texture.name));
    return false;
}

// The texture is there even after a failure, with its name but no picture, so callers get an
// object either way.
struct Decoded {
    Ref<Texture> texture;
    std::string problem;

    Ref<Texture> Told() const {
        if (!problem.empty()) Log::Error(Concat("Can't read the picture ", texture->name, ": ", problem));
        return texture;
    }
};

Decoded Read(std::string_view bytes, std::string_view name) {
    Decoded decoded{Make<Texture>()};
    decoded.texture->name = name;
    decoded.problem = IsPng(bytes)    ? ReadPng(bytes, *decoded.texture)
                      : IsJpeg(bytes) ? ReadJpeg(bytes, *decoded.texture)
                                      : "it is neither PNG nor JPEG";
    return decoded;
}

}  // namespace

Ref<Texture> Pictures::Decode(std::string_view bytes, std::string_view name) { return Read(bytes, name).Told(); }

Routine Pictures::DecodeAside(std::string bytes, std::string name, std::function<void(Ref<Texture>)> done) {
    // The lambda refers to the routine's own copies of both arguments. Should the routine be
    // destroyed early, the future's destructor waits for the thread before those copies go.
    auto decoding = std::async(std::launch::async, [&] { return Read(bytes, name); });
    co_await Until([&] { return decoding.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
    done(decoding.get().Told());
}

// This is the size as stored: the limits of Decode aren't applied, and a JPEG that TurnUpright
// would turn by a quarter still has its sides the other way round.
Vec2 Pictures::SizeOf(std::string_view bytes) {
    int width = 0, height = 0, sampling = 0, space = 0;
    if (IsPng(bytes)) {
        png_image image{.version = PNG_IMAGE_VERSION};
        if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size())) return {0, 0};
        png_image_free(&image);
        return {image.width, image.height};
    }
    const JpegHandle reader(tjInitDecompress(), tjDestroy);
    if (!IsJpeg(bytes) ||
        tjDecompressHeader3(reader.get(), Bytes(bytes), bytes.size(), &width, &height, &sampling, &space) != 0)
        return {0, 0};
    return {width, height};
}

// Fetches each pixel of the new picture from the old one, into a second buffer because the places
// overlap. A PNG, an upright picture and a number outside 1 to 8 leave the texture as it is.
void Pictures::TurnUpright(Texture& texture, std::string_view bytes) {
    const int orientation = IsJpeg(bytes) ? OrientationOf(bytes) : 1;
    if (orientation < 2 || orientation > 8 || texture.IsEmpty()) return;
    const bool isTurned = orientation > 4;  // lines become columns
    const bool fromRight = orientation == 2 || orientation == 3 || orientation == 7 || orientation == 8;
    const bool fromBelow = orientation == 3 || orientation == 4 || orientation == 6 || orientation == 7;
    const int width = texture.Width(), height = texture.Height();
    const int newWidth = isTurned ? height : width, newHeight = isTurned ? width : height;
    std::vector<uint8_t> pixels(texture.Pixels().size());
    for (int y = 0; y < newHeight; y++)  // from above
        for (int x = 0; x < newWidth; x++) {
            // For orientation 6, an old picture of 4 x 3 becomes 3 x 4. The new top left (x = 0, y
            // = 0) takes column 0 of row 0, the old bottom left; the new top right (x = 2) takes
            // row 2, the old top left.
            const int across = isTurned ? y : x, down = isTurned ? x : y;
            const int column = fromRight ? width - 1 - across : across, row = fromBelow ? down : height - 1 - down;
            std::copy_n(&texture.Pixels()[(size_t(row) * size_t(width) + size_t(column)) * 4], 4,
                        &pixels[(size_t(newHeight - 1 - y) * size_t(newWidth) + size_t(x)) * 4]);
        }
    texture.Reset(newWidth, newHeight, std::move(pixels));
}

std::string Pictures::EncodePng(const Texture& texture) {
    if (!HasPixels(texture, "PNG")) return "";
    const size_t channels = texture.hasAlpha ? 4 : 3;
    png_image image{.version = PNG_IMAGE_VERSION};
    image.width = png_uint_32(texture.Width()), image.height = png_uint_32(texture.Height());
    image.format = texture.hasAlpha ? PNG_FORMAT_RGBA : PNG_FORMAT_RGB;
    std::vector<uint8_t> packed;
    if (!texture.hasAlpha) {
        packed.resize(texture.Pixels().size() / 4 * 3);
        // Skips each fourth byte: packed byte 5, the third channel of the second pixel, comes from
        // 5 / 3 * 4 + 5 % 3 = 6.
        for (size_t i = 0; i < packed.size(); i++) packed[i] = texture.Pixels()[i / 3 * 4 + i % 3];
    }
    const uint8_t* pixels = texture.hasAlpha ? texture.Pixels().data() : packed.data();
    const int stride = -texture.Width() * int(channels);
    // An upper bound; writing replaces it with the real length, to which the string is then cut.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string bytes(size, '\0');
    if (!png_image_write_to_memory(&image, bytes.data(), &size, false, pixels, stride, nullptr)) {
        Log::Error(
            Concat("Can't write the picture ", texture.name, " as PNG: ", static_cast<const char*>(image.message)));
        return "";
    }
    bytes.resize(size);
    return bytes;
}

std::string Pictures::EncodeJpeg(const Texture& texture, int quality) {
    if (!HasPixels(texture, "JPEG")) return "";
    const JpegHandle writer(tjInitCompress(), tjDestroy);
    unsigned char* buffer = nullptr;
    unsigned long size = 0;
    // The null buffer makes TurboJPEG allocate one, which has to go back through tjFree. A failed
    // call leaves the string empty, and that is what triggers the log entry.
    const int result = tjCompress2(writer.get(), texture.Pixels().data(), texture.Width(), 0, texture.Height(),
                                   TJPF_RGBA, &buffer, &size, TJSAMP_420, std::clamp(quality, 1, 100), TJFLAG_BOTTOMUP);
    std::string bytes(reinterpret_cast<char*>(buffer), result == 0 ? size : 0);
    tjFree(buffer);
    if (bytes.empty())
        Log::Error(
            Concat("Can't write the picture ", texture.name, " as JPEG: ", std::string(tjGetErrorStr2(writer.get()))));
    return bytes;
}

namespace {

// Never destroyed, so it outlasts other static objects at the program's end.
SharedObjects<Path, Texture>& PackagedOnes() {
    static auto* shared = new SharedObjects<Path, Texture>();
    return *shared;
}

}  // namespace

// Sharing goes by the file found, so different spellings of a path meet in one texture. A file
// that is found but can't be read gives an empty texture and an error, not null.
Ref<Texture> Pictures::Packaged(std::string_view path) {
    const auto file = Resources::Find(path, Resources::Kind::Texture);
    if (!file) return nullptr;
    return PackagedOnes().Get(*file, [&] { return Decode(ReadFile(*file).value_or(""), path); });
}

Routine Pictures::PackagedAside(std::string path, std::function<void(Ref<Texture>)> done) {
    const auto file = Resources::Find(path, Resources::Kind::Texture);
    Ref<Texture> texture = file ? PackagedOnes().Find(*file) : nullptr;
    if (file && !texture) {
        // The file is read before the other thread starts; only decoding happens there. The
        // callback fills a variable of this routine, which lives on across the wait.
        co_await DecodeAside(ReadFile(*file).value_or(""), path, [&](Ref<Texture> decoded) { texture = decoded; });
        PackagedOnes().Add(*file, texture);
    }
    done(texture);
}

}  // namespace engine
