#include "app/editor/export/PictureStage.h"

#include "app/editor/plan2d/MarkersController.h"
#include "app/editor/scene/SceneUpdates.h"

namespace app {

namespace {

void Redraw() {
    SceneUpdates::UpdateAllVisibility();
    EditorHelper::UpdateRoomSizeMarkers();
}

}  // namespace

PictureStage::PictureStage(Pictured pictured)
    : pictured_(std::move(pictured)),
      wasDesignProject_(std::exchange(*EditorHelper::isDesignProject2D, pictured_.isDesignProject)) {
    Pictured::now = &pictured_;
    Redraw();
}

PictureStage::~PictureStage() {
    Pictured::now = nullptr;
    EditorHelper::isDesignProject2D = wasDesignProject_;
    Redraw();
    // Before the rooms' names are placed again, which would make way for the picture's lengths.
    if (MarkersController* markers = MarkersController::Instance()) markers->Update();
}

void PictureStage::Show(Ref<WallSide> side) {
    pictured_.side = std::move(side);
    SceneUpdates::UpdateAllVisibility();
}

}  // namespace app
