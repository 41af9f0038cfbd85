#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/scene/Texture.h"

namespace engine {

// Takes pictures of single objects as a shop's catalog shows them: from a little above, on white, with a soft shadow
// under them. The object may stand anywhere; nothing else is in the picture.
class Studio {
public:
    float yaw = 210, pitch = 16;  // where the camera looks, in degrees; 180 sees the front, which faces +z
    float margin = 0.06f;         // left free on each side, as a share of the picture
    Color background;             // one without alpha leaves the picture see-through around the object and its shadow
    bool hasShadow = true;

    // None without a renderer, or for an object that shows nothing.
    Ref<Texture> TakePicture(SceneObject& object, int width, int height) const;
};

}  // namespace engine
