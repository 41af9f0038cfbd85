/*
 * Removes noise from a picture's light while keeping edges, with the help of the place, normal and
 * size of what each pixel shows. Smooth first tames single bright pixels and evens the doubts,
 * then SmoothEvened runs Fitted at full size and repeats itself at half size to catch broad
 * blotches. Fitted works tile by tile: Read copies the data, Weigh rates each neighbour, Fit
 * gathers weighted sums, and Sums::Solve draws each pixel's light from them. A thing whose size is
 * 0 marks a pixel without a surface, which Fitted leaves as it is.
 */
#include "engine/light/Smoothing.h"

#include <algorithm>

#include "engine/light/Cores.h"
#include "engine/light/Surface.h"

namespace engine {

namespace {

constexpr int kReach = 10;  // how far from a pixel others are looked at
constexpr int kPatch = 2;   // around both, what is compared to tell whether they are in the same light
// The patch around the farthest neighbour just fits in: 12 pixels on each side make a tile of 56
// by 40.
constexpr int kMargin = kReach + kPatch;
constexpr int kWide = 32, kHigh = 16;  // pixels that are smoothed together
constexpr int kAllWide = kWide + 2 * kMargin, kAllHigh = kHigh + 2 * kMargin;
constexpr int kGuides = 7;  // a number, the place and the normal
constexpr int kProducts = kGuides * (kGuides + 1) / 2;

using Line = std::array<float, kWide>;

// The position in this list is also the index into Tile::weights. The pixel itself, (0, 0), is
// among them.
const std::vector<std::pair<int, int>> kNeighbours = [] {
    std::vector<std::pair<int, int>> all;
    for (int v = -kReach; v <= kReach; v++)
        for (int u = -kReach; u <= kReach; u++)
            if (u * u + v * v <= kReach * kReach) all.emplace_back(u, v);
    return all;
}();

// The weighted sums from which a fit follows: light as a number plus shares of what the guides say.
struct Sums {
    std::array<Line, kProducts> products{};
    std::array<std::array<Line, 3>, kGuides> light{};

    // The fit's value where all guides but the number are 0. Those that tell nothing there are left out softly.
    Vec3 Solve(size_t x) const {
        float matrix[kGuides][kGuides];
        Vec3 sums[kGuides];
        // The matrix is symmetric, so only its lower half is stored, in the same order in which
        // Fit writes it.
        for (size_t i = 0, at = 0; i < kGuides; i++) {
            sums[i] = {light[i][0][x], light[i][1][x], light[i][2][x]};
            for (size_t j = 0; j <= i; j++) matrix[i][j] = products[at++][x];
        }
        const float whole = matrix[0][0];
        const Vec3 mean = sums[0] / std::max(whole, 1e-6f);
        // Eliminates the guides from the last to the first, until only the number is left. Take
        // one guide, a pixel with light 2 at 0 and a neighbour with light 4 at 1, both of weight
        // 1: the mean is 3, but the fit gives about 2.01, so a slope in the light isn't flattened.
        for (int k = kGuides - 1; k > 0; k--) {
            // The addition keeps this above 0 where a guide never varies, as the normals on a flat
            // wall. A pixel with a surface has weight 1 for itself, so whole is at least 1 there.
            const float own = matrix[k][k] + .002f * whole;
            for (int i = 0; i < k; i++) {
                const float share = matrix[k][i] / own;
                for (int j = 0; j <= i; j++) matrix[i][j] -= share * matrix[k][j];
                sums[i] -= share * sums[k];
            }
        }
        // Beside a lamp a fit may go far beyond all that it was made from.
        return glm::clamp(sums[0] / std::max(matrix[0][0], whole * 1e-3f), mean * .3f, mean * 3.f);
    }
};

}  // namespace

// A piece of the picture with all that counts for it, number by number so that many are computed at once.
struct Smoothing::Tile {
    using Plane = std::array<std::array<float, kAllWide>, kAllHigh>;
    Plane light[3], doubt, normal[3], place[3], size, isThere;
    std::vector<std::array<Line, kHigh>> weights{kNeighbours.size()};

    void Read(const Smoothing& all, int left, int low, const std::vector<Vec3>& lights,
              const std::vector<float>& doubts) {
        // Places are stored relative to the tile's middle, because small differences between large
        // coordinates would lose precision.
        const Vec3 middle = all.things_[all.At(left + kWide / 2, low + kHigh / 2)].place;
        for (int y = 0; y < kAllHigh; y++)
            for (int x = 0; x < kAllWide; x++) {
                const int column = left + x - kMargin, row = low + y - kMargin;
                const size_t at = all.At(column, row), i = size_t(y), j = size_t(x);
                const Thing& thing = all.things_[at];
                for (int k = 0; k < 3; k++) {
                    light[k][i][j] = lights[at][k];
                    normal[k][i][j] = thing.normal[k];
                    place[k][i][j] = thing.place[k] - middle[k];
                }
                // Squared, since the squares of independent errors can be added, as Weigh does.
                doubt[i][j] = doubts[at] * doubts[at];
                size[i][j] = std::max(thing.size, 1e-6f);
                // At repeats the border for places outside the picture. Patches may read those
                // copies, but as neighbours they must not count again.
                const bool isInside =
                    row >= 0 && row < all.height_ && (all.isRound_ || (column >= 0 && column < all.width_));
                isThere[i][j] = isInside && thing.size > 0;
            }
    }

    // How much each neighbour counts: less, the farther it lies above or below the surface, and the more its
    // surroundings on that surface differ beyond what noise explains.
    void Weigh(size_t neighbour) {
        // Rows and columns here reach kPatch beyond the tile's own pixels on every side, so index
        // 0 stands for kReach in the planes.
        constexpr size_t kRows = kHigh + 2 * kPatch, kColumns = kWide + 2 * kPatch, kFirst = kReach;
        const size_t right = size_t(kFirst + kNeighbours[neighbour].first),
                     up = size_t(kFirst + kNeighbours[neighbour].second);
        std::array<std::array<float, kColumns>, kRows> different, level;
        for (size_t y = 0; y < kRows; y++)
            for (size_t x = 0; x < kColumns; x++) {
                const size_t i = y + kFirst, j = x + kFirst, v = y + up, u = x + right;
                const float noise = doubt[i][j] + doubt[v][u];
                float squares = 0, height = 0;
                for (int k = 0; k < 3; k++) {
                    const float difference = light[k][i][j] - light[k][v][u];
                    squares += difference * difference;
                    height += normal[k][i][j] * (place[k][v][u] - place[k][i][j]);
                }
                // In units of ten pixel sizes: a neighbour 5 sizes off the plane gets a level of 1
                // - .25 = .75, and one at 10 sizes or more gets 0.
                height /= size[i][j] * kReach;
                level[y][x] = std::max(1 - height * height, 0.f);
                // Noise alone makes squares 3 * noise on average, once for each colour. The
                // difference then wavers around 0 and cancels out over the patch, and only a real
                // change in the light remains.
                different[y][x] = level[y][x] * (squares - 3 * noise) / (noise + 1e-4f);
            }
        // Sums each patch first along the rows, then down the columns: 10 additions in place of
        // 25.
        std::array<Line, kRows> differences, levels;
        for (size_t y = 0; y < kRows; y++)
            for (size_t x = 0; x < kWide; x++) {
                float difference = 0, count = 0;
                for (size_t i = 0; i <= 2 * kPatch; i++) difference += different[y][x + i], count += level[y][x + i];
                differences[y][x] = difference, levels[y][x] = count;
            }
        for (size_t y = 0; y < kHigh; y++)
            for (size_t x = 0; x < kWide; x++) {
                float difference = 0, count = 0;
                for (size_t i = 0; i <= 2 * kPatch; i++) difference += differences[y + i][x], count += levels[y + i][x];
                const float apart = std::max(difference, 0.f) / (3 * std::max(count, 1.f));
                // The fourth power makes doubtful neighbours fade quickly: level 1 and apart 2
                // give near .5 and a weight of .0625.
                const float near = std::max(level[y + kPatch][x + kPatch] - apart / 4, 0.f), square = near * near;
                weights[neighbour][y][x] = square * square * isThere[y + kPatch + up][x + kPatch + right];
            }
    }

    // Adds up one row of the tile, for which Weigh must have rated all neighbours. The guides are
    // differences from the pixel itself, so they are 0 at that pixel, and that is where Solve
    // reads the fit.
    void Fit(size_t y, Sums& sums) const {
        for (size_t neighbour = 0; neighbour < weights.size(); neighbour++) {
            const Line& weight = weights[neighbour][y];
            const size_t i = y + kMargin, v = size_t(int(i) + kNeighbours[neighbour].second),
                         shift = size_t(kMargin + kNeighbours[neighbour].first);
            std::array<Line, kGuides> guides;
            for (size_t x = 0; x < kWide; x++) {
                const float scale = 1 / (size[i][x + kMargin] * kReach);
                guides[0][x] = 1;
                for (size_t k = 0; k < 3; k++) {
                    guides[1 + k][x] = (place[k][v][x + shift] - place[k][i][x + kMargin]) * scale;
                    guides[4 + k][x] = normal[k][v][x + shift] - normal[k][i][x + kMargin];
                }
            }
            for (size_t a = 0, at = 0; a < kGuides; a++) {
                Line share;
                for (size_t x = 0; x < kWide; x++) share[x] = weight[x] * guides[a][x];
                for (size_t b = 0; b <= a; b++, at++)
                    for (size_t x = 0; x < kWide; x++) sums.products[at][x] += share[x] * guides[b][x];
                for (size_t k = 0; k < 3; k++)
                    for (size_t x = 0; x < kWide; x++) sums.light[a][k][x] += share[x] * light[k][v][x + shift];
            }
        }
    }
};

Smoothing::Smoothing(int width, int height, bool isRound, std::vector<Thing> things)
    : width_(width), height_(height), isRound_(isRound), things_(std::move(things)) {}

// Rows stop at the border. Columns do too, unless the picture goes all around: at a width of 100,
// column -3 is then 97. That holds down to one width below 0, no further.
size_t Smoothing::At(int x, int y) const {
    const int column = isRound_ ? (x + width_) % width_ : std::clamp(x, 0, width_ - 1);
    return size_t(std::clamp(y, 0, height_ - 1)) * size_t(width_) + size_t(column);
}

// A doubt says little by itself, for it was found by chance too.
void Smoothing::Spread(std::vector<float>& doubts) const {
    // Rows run at the same time and read each other's pixels, so they read from a copy. Doubts are
    // joined by their squares: .1 and .3 give about .22.
    const std::vector<float> single = doubts;
    ForEachOnAllCores(height_, [&](int y) {
        for (int x = 0; x < width_; x++) {
            const Thing& own = things_[At(x, y)];
            float sum = 0, count = 0;
            for (int v = -3; v <= 3; v++)
                for (int u = -3; u <= 3; u++)
                    if (const size_t at = At(x + u, y + v); AreOnePlane(own, things_[at]))
                        sum += single[at] * single[at], count++;
            doubts[At(x, y)] = std::sqrt(sum / std::max(count, 1.f));
        }
    });
}

// Pixels that are far brighter than all but one around them were lucky. Those that are just the brightest stay: without
// them a wall gets darker, and the edge of a shadow blurs.
void Smoothing::CutOutliers(std::vector<Vec3>& light) const {
    constexpr float kFar = 1.5f;
    const std::vector<Vec3> found = light;
    ForEachOnAllCores(height_, [&](int y) {
        for (int x = 0; x < width_; x++) {
            float brightest = 0, most = 0;
            for (int v = -1; v <= 1; v++)
                for (int u = -1; u <= 1; u++) {
                    if (!u && !v) continue;
                    const float other = Brightness(found[At(x + u, y + v)]);
                    // Keeps the second brightest of the eight, and has to use brightest before it
                    // is raised. After 2, 5 and 3, most is 3 and brightest 5.
                    most = std::max(most, std::min(other, brightest)), brightest = std::max(brightest, other);
                }
            const float own = Brightness(found[At(x, y)]);
            // With most at 2, a pixel of 10 is scaled down to 2, while one of 2.5 stays as it is.
            if (own > kFar * most) light[At(x, y)] *= most / own;
        }
    });
}

bool Smoothing::IsEdge(int x, int y) const {
    const Thing& own = things_[At(x, y)];
    const auto differs = [&](size_t at) {
        const Thing& other = things_[at];
        // Two pixels without a surface don't make an edge between them.
        return (own.size > 0 || other.size > 0) && !AreOnePlane(own, other);
    };
    return differs(At(x - 1, y)) || differs(At(x + 1, y)) || differs(At(x, y - 1)) || differs(At(x, y + 1));
}

Smoothing::Shares Smoothing::Alike(const Thing& thing, int x, int y) const {
    Shares shares;
    float sum = 0;
    size_t i = 0;
    for (int v = -kPatch; v <= kPatch; v++)
        for (int u = -kPatch; u <= kPatch; u++, i++) {
            const size_t at = At(x + u, y + v);
            const Thing& other = things_[at];
            const float height = glm::dot(thing.normal, other.place - thing.place) / std::max(other.size, 1e-6f);
            // Adds up the distance from the plane in pixel sizes, the turn of the normal and the
            // way across the picture. On one flat wall the middle pixel weighs 100, the one beside
            // it, .2 apart, about 86, and a corner of the patch, 1.6 apart, only .15.
            const float apart =
                std::abs(height) + 4 * (1 - glm::dot(thing.normal, other.normal)) + .2f * float(u * u + v * v);
            const float square = apart * apart;
            sum += (shares.each[i] = {at, other.size > 0 ? 1 / (square * square + .01f) : 0}).second;
        }
    // Without any surface around, the pixel's own light is taken. The other entries keep their
    // share of 0, so Of can still add up all of them.
    if (sum > 0)
        for (auto& [at, share] : shares.each) share /= sum;
    else shares.each[0] = {At(x, y), 1};
    return shares;
}

Vec3 Smoothing::Shares::Of(const std::vector<Vec3>& light) const {
    Vec3 sum(0);
    for (const auto& [at, share] : each) sum += light[at] * share;
    return sum;
}

std::vector<Vec3> Smoothing::Smooth(std::vector<Vec3> light, std::vector<float> doubts) const {
    // Both steps are done once, at full size. They change the values, which is why the lists are
    // taken by copy.
    CutOutliers(light);
    Spread(doubts);
    return SmoothEvened(light, doubts);
}

std::vector<Vec3> Smoothing::Fitted(const std::vector<Vec3>& light, const std::vector<float>& doubts) const {
    std::vector<Vec3> result = light;
    // Rounded up so that the last tiles cover the rest: 70 pixels across need three, the last with
    // 6 columns in use.
    const int across = (width_ + kWide - 1) / kWide, up = (height_ + kHigh - 1) / kHigh;
    ForEachOnAllCores(across * up, [&](int index) {
        const int left = index % across * kWide, low = index / across * kHigh;
        // Each thread uses its tile again and again. That works because Read and Weigh overwrite
        // all that Fit looks at.
        thread_local const auto tile = std::make_unique<Tile>();
        tile->Read(*this, left, low, light, doubts);
        for (size_t neighbour = 0; neighbour < kNeighbours.size(); neighbour++) tile->Weigh(neighbour);
        for (int y = 0; y < std::min(kHigh, height_ - low); y++) {
            Sums sums;
            tile->Fit(size_t(y), sums);
            // Tiles share no pixels of their own, so they can write their results at the same
            // time.
            for (int x = 0; x < std::min(kWide, width_ - left); x++)
                if (const size_t at = At(left + x, low + y); things_[at].size > 0) result[at] = sums.Solve(size_t(x));
        }
    });
    return result;
}

// ---- Half the size ---------------------------------------------------------------------------------------------

bool Smoothing::AreOnePlane(const Thing& one, const Thing& other) const {
    // The normals may be about 37 degrees apart, and the other place up to two pixel sizes off the
    // plane of the first. A pixel without a surface is on no plane, not even with itself.
    return one.size > 0 && other.size > 0 && glm::dot(one.normal, other.normal) > .8f &&
           std::abs(glm::dot(one.normal, other.place - one.place)) < 2 * std::max(one.size, other.size);
}

template <class T>
std::vector<T> Smoothing::Halved(const std::vector<T>& values) const {
    // An odd last row or column is dropped, which matches the halved width and height in
    // SmoothEvened.
    std::vector<T> halved;
    for (int y = 0; y + 1 < height_; y += 2)
        for (int x = 0; x + 1 < width_; x += 2)
            halved.push_back(
                (values[At(x, y)] + values[At(x + 1, y)] + values[At(x, y + 1)] + values[At(x + 1, y + 1)]) * .25f);
    return halved;
}

std::vector<Smoothing::Thing> Smoothing::Halved() const {
    std::vector<Thing> halved;
    for (int y = 0; y + 1 < height_; y += 2)
        for (int x = 0; x + 1 < width_; x += 2) {
            const Thing& first = things_[At(x, y)];
            Thing sum;
            bool isPlane = true;
            for (const size_t at : {At(x, y), At(x + 1, y), At(x, y + 1), At(x + 1, y + 1)}) {
                isPlane = isPlane && AreOnePlane(first, things_[at]);
                sum.normal += things_[at].normal, sum.place += things_[at].place * .25f;
            }
            // Four pixels across an edge have no common plane, so the larger pixel counts as
            // having no surface. Otherwise its size doubles, as it covers twice the width.
            halved.push_back(isPlane ? Thing{Normalized(sum.normal), sum.place, first.size * 2} : Thing());
        }
    return halved;
}

std::vector<Vec3> Smoothing::SmoothEvened(const std::vector<Vec3>& light, const std::vector<float>& doubts) const {
    constexpr int kSmallest = 200;  // pixels across, from which it isn't worth it
    std::vector<Vec3> result = Fitted(light, doubts);
    // A picture 1600 wide is also smoothed at 800, 400 and 200, where this ends the descent.
    if (width_ < 2 * kSmallest) return result;
    const int width = width_ / 2, height = height_ / 2;
    const Smoothing half(width, height, isRound_, Halved());
    std::vector<float> halfDoubts = Halved(doubts);
    // The mean of four independent errors is about half as large as one of them.
    for (float& doubt : halfDoubts) doubt /= 2;
    std::vector<Vec3> changes = half.SmoothEvened(Halved(light), halfDoubts);
    const std::vector<Vec3> before = Halved(result);
    // What is left is only what the coarse smoothing changed beyond the fine one. Adding that,
    // instead of the coarse light itself, keeps the fine detail.
    for (size_t i = 0; i < changes.size(); i++) changes[i] -= before[i];
    ForEachOnAllCores(height_, [&](int y) {
        for (int x = 0; x < width_; x++) {
            const size_t at = At(x, y);
            // The centre of pixel x lies at (x - .5) / 2 among the larger ones. Pixel 1 is at .25,
            // so it takes .75 of the change at 0 and .25 of that at 1.
            const Vec2 place = (Vec2(x, y) - .5f) / 2.f, low = glm::floor(place), rest = place - low;
            Vec3 sum(0);
            float weights = 0;
            for (const int v : {0, 1})
                for (const int u : {0, 1}) {
                    const size_t other = half.At(int(low.x) + u, int(low.y) + v);
                    if (!AreOnePlane(things_[at], half.things_[other])) continue;
                    const float weight = (u ? rest.x : 1 - rest.x) * (v ? rest.y : 1 - rest.y);
                    sum += changes[other] * weight, weights += weight;
                }
            // Divides by the weights that were used, since larger pixels on other planes were
            // skipped. Where none fits, the fine result stays, and a negative change can't push
            // light below 0.
            if (weights > 0) result[at] = glm::max(result[at] + sum / weights, Vec3(0));
        }
    });
    return result;
}

}  // namespace engine
