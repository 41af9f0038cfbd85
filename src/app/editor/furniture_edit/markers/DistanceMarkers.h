#pragma once

#include <array>
#include <optional>

#include "app/editor/furniture_edit/markers/ItemMarkers.h"
#include "document/core/VectorUtils.h"

namespace app {

class DimensionMarker;
class MarkerFurnitureController;

// How far it is from the item to the next wall, door, window or item, in the four directions of the surface. Rugs and
// curtains don't count; a gap of a hand's width or less isn't shown. A curtain shows the distances of its window. A tap
// on one lets it be typed.
class DistanceMarkers final : public ItemMarkers {
public:
    // In the surface's frame: up, right, down, left.
    static constexpr std::array<Vec2, 4> Directions{Vec2(0, 1), Vec2(1, 0), Vec2(0, -1), Vec2(-1, 0)};

    explicit DistanceMarkers(DraggableFurnitureController& item);
    ~DistanceMarkers() override;
    // Of the measure in that direction; its length is 0 while it isn't shown. None where it can't be typed.
    MarkerFurnitureController* Controller(size_t direction) const;

private:
    struct Line {
        Vec3 from, to;
    };

    void Create() override;
    void UpdateInternal(BasePlainController& plain) override;
    const DraggableFurnitureController& Measured() const;
    std::optional<Line> Measure(const BasePlainController& plain, Vec3 way, const AbstractRoomController& room,
                                const VectorUtils::Polygon& walls) const;
    void Draw(DimensionMarker& marker, const BasePlainController& plain, Vec3 way, std::optional<Line> line) const;

    std::array<WeakRef<DimensionMarker>, 4> markers_;
};

}  // namespace app
