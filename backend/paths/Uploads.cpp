/*
 * Checks pictures by reading their size from the bytes, then puts them into the file store as they
 * came, or shrunk and encoded again in their own format.
 */
#include "paths/Uploads.h"

#include "document/core/TextureUtils.h"
#include "engine/resources/Pictures.h"
#include "service/Call.h"

namespace backend {

namespace {

bool IsPng(const std::string& bytes) { return bytes.starts_with("\x89PNG"); }

}  // namespace

std::string Uploads::AddPicture(FileStore& files, const std::string& bytes) {
    if (Pictures::SizeOf(bytes).x <= 0) throw Refusal{400, "That is no picture"};
    return files.Add(bytes, IsPng(bytes) ? ".png" : ".jpg");
}

std::string Uploads::AddSmallCopy(FileStore& files, const std::string& bytes, int side) {
    const Vec2 size = Pictures::SizeOf(bytes);
    // With a side of 512, 2048 x 1024 gets a scale of .25 and becomes 512 x 256. The 1 keeps a
    // size of zero from dividing by zero.
    const float scale = float(side) / std::max({size.x, size.y, 1.f});
    if (scale >= 1) return AddPicture(files, bytes);
    const auto picture = Pictures::Decode(bytes, "upload");
    if (picture->Width() == 0) throw Refusal{400, "That picture is damaged"};
    document::TextureUtils::Shrink(*picture, std::max(1, int(size.x * scale)), std::max(1, int(size.y * scale)));
    return AddPicture(files, IsPng(bytes) ? Pictures::EncodePng(*picture) : Pictures::EncodeJpeg(*picture, 88));
}

}  // namespace backend
