#include "document/core/CommonArea.h"

#include <array>

namespace document {

namespace {

using Exact = glm::dvec2;
using Triangle = std::array<Exact, 3>;

double Cross(Exact a, Exact b) { return a.x * b.y - a.y * b.x; }

// Twice that, as for a triangle with another sign for each way round.
double SignedArea(const Triangle& corners) { return Cross(corners[1] - corners[0], corners[2] - corners[0]); }

// Cuts the first along the edges of the second. Both run counter-clockwise.
double CommonArea(const Triangle& a, const Triangle& b) {
    std::array<Exact, 8> shape{a[0], a[1], a[2]}, cut;
    size_t count = 3;
    for (size_t edge = 0; edge < 3; edge++) {
        const Exact from = b[edge], along = b[(edge + 1) % 3] - from;
        size_t kept = 0;
        for (size_t i = 0; i < count; i++) {
            const Exact here = shape[i], next = shape[(i + 1) % count];
            const double inside = Cross(along, here - from), then = Cross(along, next - from);
            if (inside >= 0) cut[kept++] = here;
            if ((inside >= 0) != (then >= 0)) cut[kept++] = here + (next - here) * (inside / (inside - then));
        }
        shape = cut, count = kept;
    }
    double area = 0;
    for (size_t i = 2; i < count; i++) area += SignedArea({shape[0], shape[i - 1], shape[i]});
    return area / 2;
}

}  // namespace

// An outline is the sum of the triangles between its first corner and its edges, some of which count against it.
float CommonArea(const std::vector<Vec2>& a, const std::vector<Vec2>& b) {
    double area = 0;
    for (size_t i = 2; i < a.size(); i++)
        for (size_t j = 2; j < b.size(); j++) {
            Triangle first{a[0], a[i - 1], a[i]}, second{b[0], b[j - 1], b[j]};
            double sign = 1;
            for (Triangle* each : {&first, &second})
                if (SignedArea(*each) < 0) std::swap((*each)[1], (*each)[2]), sign = -sign;
            area += sign * CommonArea(first, second);
        }
    return float(area);
}

}  // namespace document
