#pragma once

#include "engine/scene/Texture.h"

namespace app {

// Square pictures for those who have none. They are shared: don't change them.
struct PlainAvatars {
    static engine::Ref<engine::Texture> Person();       // head and shoulders, grey
    static engine::Ref<engine::Texture> Application();  // a white house on the accent colour
};

}  // namespace app
