/*
 * Converts screen measures into metres and lists the visible knobs, reading the main camera and
 * the editor's canvas afresh at each call.
 */
#include "app/editor/furniture/AbstractMarkers.h"

#include <algorithm>
#include <cmath>

#include "app/editor/scene/EditorCanvas.h"
#include "document/core/Device.h"
#include "engine/scene/Camera.h"

namespace app {

using namespace engine;

float AbstractMarkers::CameraScale(Vec3 position) {
    const Camera* camera = Camera::Main();
    if (!camera) return 0;
    // Depth counts along the view direction; the near clip is its least value, so a point behind
    // the camera gives no negative size.
    const float depth =
        std::max(glm::dot(position - camera->Owner().Position(), camera->Owner().Forward()), camera->nearClip);
    const float halfHeight =
        camera->isOrthographic ? camera->orthographicSize : depth * std::tan(ToRadians(camera->fieldOfView) / 2);
    // With an orthographicSize of 5, 1000 pixels of height and 200 dpi, this is 5 / 1000 * 200 = 1
    // metre.
    return halfHeight / camera->PixelSize().y * document::Device::ScreenDpi();
}

std::vector<const SceneObject*> AbstractMarkers::ShownKnobs() {
    std::vector<const SceneObject*> knobs;
    if (const SceneObject* canvas = EditorCanvas::Get())
        for (const auto& marker : canvas->Children())
            if ((marker->Name() == "RotateMarker" || marker->Name() == "MoveMarker") && marker->LocalScale().x > 0 &&
                marker->IsActiveInHierarchy())
                knobs.push_back(marker->Find("Disc").Get());
    return knobs;
}

}  // namespace app
