#pragma once

#include <optional>

#include "app/asset_editor/viewer/PreviewController.h"
#include "engine/scene/Camera.h"
#include "engine/scene/Renderers.h"

namespace app {

// The fixed views of a model.
enum class AssetViewSide { FrontSide, BackSide, Left, Right, Top, Bottom };

// A small studio high above the scene for one model: a camera that circles it with its light, a chequered floor, and a
// marker with guide lines for the point that becomes the model's origin. It draws into its texture for as long as it
// lives; destroy its object to end it. Metres and degrees; a camera angle of (0, 180, 0) sees the front.
class AssetCapturer final : public Listed<AssetCapturer> {
public:
    // Where the model belongs, as flags: it limits the orbit and shapes the guide lines.
    enum FurnitureType { None = 0, Floor = 1, Wall = 2, Ceiling = 4 };
    static constexpr int Side = 512;              // of its square picture, pixels
    static constexpr float RotationSpeed = 1.5f;  // degrees for a unit of drag

    // Each at a height of its own.
    static Ref<AssetCapturer> Create(bool orthographic);
    static void DestroyAllCapturers();

    // Takes in a controller whose model is loaded, and fits it into the picture; without an angle, from the present
    // one.
    Routine Initialize(Ref<PreviewController> furnitureController, std::optional<Vec3> angle, bool checker);
    // As wide for its height as the place where it is shown; a square until then.
    void SetPictureShape(Vec2 place);
    const Ref<RenderTexture>& GetTexture() const { return camera_->target; }
    // What it sees now; none without a renderer.
    Ref<Texture> TakePicture() { return camera_->TakePicture(Side, Side); }
    const Camera& ViewCamera() const { return *camera_; }

    // ---- The camera ----
    Vec3 GetCameraAngle() const { return cameraPivot_->LocalEuler(); }
    void SetCameraAngleAndFit(Vec3 angle, bool fit);
    // Never from under a floor item, from above a ceiling item, or from behind a wall item.
    void RotateAsset(Vec2 drag, int type);

    // ---- The pivot. All but the first do nothing to a marker that isn't there ----
    SceneObject& ShowPivot();
    void EnableGuideLines(int type);
    // Across the picture, in halves of the model's size; it stays near the model.
    void MovePivot(Vec2 delta);
    void SetPivotPosition(Vec3 position);
    // The model, about the camera's "y" or "z". The marker keeps its place in the model's box.
    void Rotate(std::string_view axis, int deltaAngle);
    void Reset();
    // What an asset stores as its position and rotation.
    std::pair<Vec3, Vec3> Offset() const;
    // Shows those of the item without a change to the picture.
    void SetOffsetRotation(Vec3 position, Vec3 rotation);

    // ---- The look ----
    void SetTransparent();
    void ToggleChecker(bool isOn) { hasFloor_ = isOn, CameraMoved(); }

private:
    void Build(bool orthographic);
    bool HasModel() const { return controller_ && controller_->Asset(); }
    SceneObject& Rendered() const { return controller_->Owner(); }
    SceneObject& Model() const { return *controller_->Asset(); }
    SceneObject& Marker();
    // The floor hides nothing from who looks from below it, nor does the model hide the marker and its lines.
    void CameraMoved();
    void FitToScreen();
    void CalculateBounds();
    void SetGuideLines();

    WeakRef<Camera> camera_;
    WeakRef<Light> light_;
    WeakRef<SceneObject> cameraPivot_, objectHolder_, checkerBoard_, marker_, guides_;
    bool hasFloor_ = false;
    std::array<WeakRef<LineRenderer>, 3> lines_;
    WeakRef<PreviewController> controller_;
    Box bounds_;                    // of the model, in the world
    std::optional<int> linesType_;  // none: no lines
};

}  // namespace app
