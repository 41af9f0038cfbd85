#pragma once

#include "app/editor/scene/AbstractRoomController.h"
#include "engine/light/Photograph.h"

namespace backend {

using namespace engine;

// Photographs a home as it stands in the editor, from where the main camera stands, by day: the sky shines in through
// every window, the sun through the best one, and the lamps are on. It is as much brighter as the editor shows.
class Photo {
public:
    // `room`: the one that is seen.
    explicit Photo(const app::AbstractRoomController& room);

    // `care`: the share of the usual time that it gets.
    Ref<Texture> Take(int width, int height, double care = 1) const;
    // All around, longitude across and latitude up; the camera's heading is in the middle.
    Ref<Texture> TakePanorama(int width, int height) const;

private:
    Ref<Texture> Take(const Lens& lens, int width, int height, double care) const;

    Illumination light_;
    std::optional<LitScene> scene_;
};

}  // namespace backend
