/*
 * Encodes a texture as PNG or JPEG and, for a panorama, adds photo sphere metadata to the finished
 * bytes. The encoder runs first; one XMP packet is then built from the picture's size and inserted
 * into the encoded string in place, by the function for that format.
 */
#include "app/editor/export/ExportPictureUtils.h"

#include <zlib.h>

#include "document/core/ErrorHelper.h"
#include "document/core/TextureUtils.h"

namespace app {

using namespace document;
using namespace std::string_literals;

namespace {

std::string PhotoSphereXmp(int width, int height) {
    std::string properties;
    const auto add = [&](const char* name, const auto& value) { properties += Concat(" ", name, "=\"", value, "\""); };
    add("GPano:ProjectionType", "equirectangular");
    add("GPano:UsePanoramaViewer", "True");
    add("GPano:PoseHeadingDegrees", "180.0");
    add("GPano:InitialViewHeadingDegrees", "0.0");
    add("GPano:InitialViewPitchDegrees", "0.0");
    add("GPano:InitialViewRollDegrees", "0.0");
    add("GPano:InitialHorizontalFOVDegrees", "75.0");
    // A cropped area that starts at 0, 0 and has the full size declares the picture to be the
    // whole sphere.
    add("GPano:CroppedAreaLeftPixels", 0), add("GPano:CroppedAreaTopPixels", 0);
    add("GPano:CroppedAreaImageWidthPixels", width), add("GPano:CroppedAreaImageHeightPixels", height);
    add("GPano:FullPanoWidthPixels", width), add("GPano:FullPanoHeightPixels", height);
    add("tiff:Orientation", 1);
    add("exif:PixelXDimension", width), add("exif:PixelYDimension", height);
    return "<?xpacket begin=\"\xEF\xBB\xBF\" id=\"W5M0MpCehiHzreSzNTczkc9d\"?>"
           "<x:xmpmeta xmlns:x=\"adobe:ns:meta/\">"
           "<rdf:RDF xmlns:rdf=\"http://www.w3.org/1999/02/22-rdf-syntax-ns#\">"
           "<rdf:Description rdf:about=\"\" xmlns:GPano=\"http://ns.google.com/photos/1.0/panorama/\""
           " xmlns:tiff=\"http://ns.adobe.com/tiff/1.0/\" xmlns:exif=\"http://ns.adobe.com/exif/1.0/\"" +
           properties + "/></rdf:RDF></x:xmpmeta><?xpacket end=\"w\"?>";
}

// The highest byte first.
std::string Number(size_t value, int bytes) {
    // 0x1234 in 2 bytes becomes 0x12, 0x34. Higher bits that don't fit are dropped.
    std::string text;
    while (bytes-- > 0) text += char(value >> (8 * bytes));
    return text;
}

// As an APP1 segment, behind the JFIF header, which must come first.
void AddToJpeg(std::string& jpeg, const std::string& xmp) {
    // The `s` suffix keeps the closing zero byte, which is part of the identifier; a plain literal
    // would lose it.
    const std::string content = "http://ns.adobe.com/xap/1.0/\0"s + xmp;
    const bool hasHeader = jpeg.compare(2, 2, "\xFF\xE0") == 0;
    // The header's length counts its own two bytes but not the marker. With a length of 16 the
    // place is 2 + 2 + 16 = 20, right behind the header.
    const size_t place = hasHeader ? 4 + size_t(uint8_t(jpeg[4]) << 8 | uint8_t(jpeg[5])) : 2;
    // The segment length includes its own two bytes, hence the 2. As it is a two-byte number, the
    // content may have at most 65533 bytes.
    jpeg.insert(place, "\xFF\xE1" + Number(content.size() + 2, 2) + content);
}

void AddToPng(std::string& png, const std::string& xmp) {
    // The signature has 8 bytes, the IHDR chunk 25: length 4, type 4, data 13, checksum 4.
    constexpr size_t kBehindHeader = 8 + 25;
    // The zeros end the keyword, set no compression (flag and method) and leave language and
    // translated keyword empty. The checksum covers type and data, while the length below leaves
    // out the 4 bytes of the type.
    const std::string chunk = "iTXtXML:com.adobe.xmp\0\0\0\0\0"s + xmp;
    const auto sum = crc32(0, reinterpret_cast<const Bytef*>(chunk.data()), uInt(chunk.size()));
    png.insert(kBehindHeader, Number(chunk.size() - 4, 4) + chunk + Number(sum, 4));
}

}  // namespace

std::string ExportPictureUtils::GetTextureBytes(const Ref<Texture>& picture, bool isPanorama, bool isPng) {
    std::string bytes = isPng ? TextureUtils::SaveAsPng(picture) : TextureUtils::SaveAsJpeg(picture);
    // Empty bytes mean that encoding failed; the inserting functions need a real header to find
    // their place.
    if (!isPanorama || bytes.empty()) return bytes;
    if (isPng) ErrorHelper::LogError("Perhaps an error, the panorama must be in jpg format");
    (isPng ? AddToPng : AddToJpeg)(bytes, PhotoSphereXmp(picture->Width(), picture->Height()));
    return bytes;
}

}  // namespace app
