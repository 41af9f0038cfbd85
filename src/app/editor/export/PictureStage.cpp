#include "app/editor/export/PictureStage.h"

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
}

void PictureStage::Show(Ref<WallSide> side) {
    pictured_.side = std::move(side);
    SceneUpdates::UpdateAllVisibility();
}

}  // namespace app
