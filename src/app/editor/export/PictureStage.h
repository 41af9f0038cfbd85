#pragma once

#include "app/state/Pictured.h"

namespace app {

// While it lives, the scene is drawn as a picture needs it, whichever view is on the screen. It leaves all as it was.
// No frame may pass in between.
class PictureStage {
public:
    explicit PictureStage(Pictured pictured);
    ~PictureStage();
    PictureStage(const PictureStage&) = delete;

    // Goes on to another face of a wall.
    void Show(Ref<WallSide> side);

private:
    Pictured pictured_;
    bool wasDesignProject_;
};

}  // namespace app
