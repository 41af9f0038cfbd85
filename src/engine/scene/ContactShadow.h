#pragma once

#include <vector>

#include "engine/scene/Texture.h"

namespace engine {

// The soft shadow that a body leaves on the ground it stands on, for a ground a tenth larger than its footprint: the
// lighter the picture, the darker the shadow. `corners`: three for each triangle, in centimetres.
Ref<Texture> ContactShadow(const std::vector<Vec3>& corners);

}  // namespace engine
