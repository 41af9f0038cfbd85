#pragma once

#include "app/editor/scene/AbstractController.h"

namespace app {

// The least that shows an item in 3D, on whatever surface its parent shows. It serves until the folder that knows more about
// furniture brings its own controllers.
class SimpleFurnitureController : public AbstractController {
public:
    void DomainUpdate() override;
};

}  // namespace app
