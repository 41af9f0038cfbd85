/*
 * Cuts objects out of photographs by brightness. Threshold::Set turns a picture into a mask,
 * Erodion shrinks the mask by a pixel a pass, and BR3 chains them and copies the pixels that
 * remain. Rows must be packed without padding, since all loops walk the data straight through.
 */
#include "document/core/CustomFilters.h"

#include <cstring>

namespace document {

namespace {

size_t PixelsOf(const ImageMatrix& picture) { return size_t(picture.width) * size_t(picture.height); }

ImageMatrix EmptyLike(const ImageMatrix& picture, int channels) {
    return {picture.width, picture.height, channels, std::vector<uint8_t>(PixelsOf(picture) * size_t(channels))};
}

}  // namespace

ImageMatrix Threshold::Set(const ImageMatrix& picture) const {
    ImageMatrix mask = EmptyLike(picture, 1);
    const uint8_t* pixel = picture.data.data();
    for (uint8_t *kept = mask.data.data(), *end = kept + PixelsOf(mask); kept != end; kept++, pixel += 3) {
        // Apart, so that no processor fuses them and rounds otherwise.
        const float first = .0721f * pixel[0], second = .7154f * pixel[1], third = .2125f * pixel[2];
        // The weights add up to 1 and the fraction is cut off: 10, 200, 100 gives 165.051, hence
        // 165.
        const int grey = int(first + second + third);
        if (grey >= min && grey <= max) *kept = 255;
    }
    return mask;
}

ImageMatrix CustomFilters::Erodion(const ImageMatrix& mask) {
    // Reads the old mask and writes a copy; in place, one removal would set off the next. Only the
    // four direct neighbours count.
    ImageMatrix eroded = mask;
    const int width = mask.width, height = mask.height;
    const uint8_t* from = mask.data.data();
    uint8_t* to = eroded.data.data();
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++, from++, to++)
            if ((x > 0 && !from[-1]) || (x + 1 < width && !from[1]) || (y > 0 && !from[-width]) ||
                (y + 1 < height && !from[width]))
                *to = 0;
    return eroded;
}

ImageMatrix CustomFilters::BR3(const ImageMatrix& picture, int threshold, int border) {
    ImageMatrix mask = Threshold(0, threshold).Set(picture);
    for (int pass = 0; pass < border; pass++) mask = Erodion(mask);

    ImageMatrix result = EmptyLike(picture, 4);
    const uint8_t *kept = mask.data.data(), *from = picture.data.data();
    uint8_t* to = result.data.data();
    // Pixels outside the mask keep the zeros from EmptyLike.
    for (size_t i = 0, count = PixelsOf(picture); i < count; i++)
        if (kept[i]) std::memcpy(to + 4 * i, from + 3 * i, 3), to[4 * i + 3] = 255;
    return result;
}

}  // namespace document
