#include "app/editor/plan2d/AngleCorrection.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace app {

using namespace document;

namespace {

// Pixels of the working copy: its shorter side, and the most that the other one may have.
constexpr int kLength = 200, kLongest = 2000;
// Around it, so that a wall at which the picture was cut off counts, too.
constexpr int kMargin = 20;

// One channel; lines are lit.
struct Grey {
    int width, height;
    std::vector<uint8_t> data = std::vector<uint8_t>(size_t(width) * size_t(height));

    uint8_t& At(int x, int y) { return data[size_t(y) * size_t(width) + size_t(x)]; }
    // Black beyond its edges.
    float Pixel(int x, int y) const {
        return x < 0 || y < 0 || x >= width || y >= height ? 0 : data[size_t(y) * size_t(width) + size_t(x)];
    }
    uint8_t Sample(float x, float y) const {
        const int left = int(std::floor(x)), top = int(std::floor(y));
        const auto row = [&](int at) { return std::lerp(Pixel(left, at), Pixel(left + 1, at), x - float(left)); };
        return uint8_t(std::lround(std::lerp(row(top), row(top + 1), y - float(top))));
    }
};

// The left half of the middle half, inverted.
Grey Region(const ImageMatrix& picture) {
    Grey region{picture.width / 2, picture.height / 2};
    const int top = picture.height / 2 - picture.height / 4;
    for (int y = 0; y < region.height; y++)
        for (int x = 0; x < region.width; x++) {
            const uint8_t* rgb = &picture.data[(size_t(top + y) * size_t(picture.width) + size_t(x)) * 3];
            region.At(x, y) = uint8_t(255 - std::lround(.114f * rgb[0] + .587f * rgb[1] + .299f * rgb[2]));
        }
    return region;
}

// Black or white, split at the mean of the pixels that lie on edges.
void SISThreshold(Grey& image) {
    double weights = 0, sum = 0;
    for (int y = 1; y < image.height - 1; y++)
        for (int x = 1; x < image.width - 1; x++) {
            const int weight = std::max(std::abs(image.At(x + 1, y) - image.At(x - 1, y)),
                                        std::abs(image.At(x, y + 1) - image.At(x, y - 1)));
            weights += weight, sum += weight * image.At(x, y);
        }
    const int threshold = weights > 0 ? int(sum / weights) : 0;
    for (uint8_t& value : image.data) value = value > threshold ? 255 : 0;
}

Grey Preprocessing(const ImageMatrix& picture) {
    Grey region = Region(picture);
    SISThreshold(region);
    const double scale = double(std::min(region.width, region.height)) / kLength;
    const auto scaled = [&](int size) { return std::min(int(size / scale), kLongest); };
    const int width = scaled(region.width), height = scaled(region.height);
    Grey small{width + 2 * kMargin, height + 2 * kMargin};
    const auto source = [&](int at, int size) {
        return std::clamp(float((at + .5) * scale - .5), 0.f, float(size - 1));
    };
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            small.At(kMargin + x, kMargin + y) = region.Sample(source(x, region.width), source(y, region.height));
    return small;
}

// Of the image turned by that angle: the ordered pairs of rows whose first lit pixels are less than two columns apart.
// Rows that are lit at the very edge say nothing.
int64_t CalcAver(const Grey& image, float degrees) {
    const float sine = std::sin(ToRadians(degrees)), cosine = std::cos(ToRadians(degrees));
    const float middleX = float(image.width) / 2, middleY = float(image.height) / 2;
    const auto isLit = [&](int x, int y) {
        const float across = float(x) - middleX, down = float(y) - middleY;
        return image.Sample(middleX + across * cosine + down * sine, middleY - across * sine + down * cosine) > 0;
    };
    std::vector<int64_t> rows(size_t(image.width) + 1);  // by the column in which they begin
    for (int y = 0; y < image.height; y++) {
        if (isLit(3, y)) continue;
        int x = 1;
        while (x < image.width && !isLit(x, y)) x++;
        if (x < image.width) rows[size_t(x)]++;
    }
    int64_t score = 0;
    for (size_t x = 0; x + 1 < rows.size(); x++) score += rows[x] * (rows[x] - 1) + 2 * rows[x] * rows[x + 1];
    return score;
}

float BestAngle(const Grey& image, float from, float till, float step) {
    float best = 0;
    int64_t bestScore = 0;
    for (float angle = from; angle < till; angle += step) {
        // Of equally good ones the smaller turn: what is straight stays so.
        const int64_t score = CalcAver(image, angle);
        if (score > bestScore || (score == bestScore && std::abs(angle) < std::abs(best)))
            bestScore = score, best = angle;
    }
    return best;
}

// A straight wall scores about as well half a degree to each side: the middle of what is nearly the best.
float MiddleOfTheBest(const Grey& image, float around) {
    constexpr int kSteps = 4;
    constexpr float kStep = .5f;
    std::array<int64_t, 2 * kSteps + 1> scores;
    for (int i = -kSteps; i <= kSteps; i++) scores[size_t(i + kSteps)] = CalcAver(image, around + float(i) * kStep);
    const int64_t best = *std::max_element(scores.begin(), scores.end());
    float sum = 0, count = 0;
    for (int i = -kSteps; i <= kSteps; i++)
        if (scores[size_t(i + kSteps)] * 10 >= best * 9) sum += float(i), count++;
    return best > 0 ? around + std::round(sum / count) * kStep : 0;
}

ImageMatrix RowsAsColumns(const ImageMatrix& picture) {
    ImageMatrix turned{picture.height, picture.width, 3, {}};
    for (int x = 0; x < picture.width; x++)
        for (int y = 0; y < picture.height; y++) {
            const uint8_t* rgb = &picture.data[(size_t(y) * size_t(picture.width) + size_t(x)) * 3];
            turned.data.insert(turned.data.end(), rgb, rgb + 3);
        }
    return turned;
}

float TurnOf(const Grey& image) {
    float angle = BestAngle(image, -45, 45, 10);
    angle = BestAngle(image, angle - 10, angle + 10, 2);
    return MiddleOfTheBest(image, angle);
}

}  // namespace

float AngleCorrection::GetAngle(const ImageMatrix& picture) {
    if (picture.width < 2 || picture.height < 2 || picture.channels != 3) return 0;
    const Grey down = Preprocessing(picture), across = Preprocessing(RowsAsColumns(picture));
    // How straight the walls that run down and those that run across are together. By the former alone, a leaning wall,
    // a window or the ends of words at the left can pass for a turned photo.
    const auto straightness = [&](float turn) {
        const auto share = [](const Grey& image, float angle) {
            const double rows = image.height - 2 * kMargin;
            return double(CalcAver(image, angle)) / (rows * rows);
        };
        return share(down, turn) + share(across, -turn);
    };
    const float turn = TurnOf(down), other = -TurnOf(across);
    const double enough = .85 * straightness(turn);
    if (straightness(0) >= enough) return 0;
    // Where they disagree, one of them leans: a photo is rarely turned by much.
    return std::abs(other) + 1 < std::abs(turn) && straightness(other) >= enough ? other : turn;
}

}  // namespace app
