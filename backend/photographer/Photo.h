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

    // The share of the usual time that each picture gets.
    double care = 1;

    Ref<Texture> Take(int width, int height) const;
    // Like a model of the home that stands in the open. The picture is transparent where there is nothing.
    Ref<Texture> TakeModel(int width, int height);
    // All around, longitude across and latitude up; the camera's heading is in the middle.
    Ref<Texture> TakePanorama(int width, int height) const;

private:
    // `toSun`: as the photographer sees it.
    void StandInTheOpen(Vec3 toSun);
    Ref<Texture> Take(const Lens& lens, int width, int height) const;

    Illumination light_;
    std::optional<LitScene> scene_;
};

}  // namespace backend
