/*
 * Builds and runs a small rig of camera, light, floor and guides that shows one model in a
 * texture. Initialize takes in a controller's model, and FitToScreen measures it and places the
 * camera. The measured bounds_ then size and limit the marker and its lines, so they must be fresh
 * after each turn of the model. CameraMoved follows each change of view to set the floor's
 * visibility and the place of the guides. The marker stands for the item's origin: Offset reads
 * the stored position from it, and SetOffsetRotation puts it back.
 */
#include "app/asset_editor/viewer/AssetCapturer.h"

#include <algorithm>

namespace app {

namespace {

constexpr Color kAccent = Color::Bytes(18, 139, 240), kMarkerColor = Color::Bytes(255, 85, 76);

Ref<Material> Plain(const char* shader, Color color) {
    const auto material = Make<Material>(shader);
    material->SetMainColor(color);
    return material;
}

// The camera's mask takes in the ModelPreview layer alone, so a part made without this would not
// be in the picture.
Ref<SceneObject> Part(const char* name, SceneObject& parent) {
    const auto part = SceneObject::Create(name, &parent);
    part->SetLayer(Layers::ModelPreview);
    return part;
}

// The picture is two squares wide, hence half as many repeats as squares. Pixels 0 and 3 lie on
// one diagonal and get the lighter colour; point filtering keeps the edges sharp.
Ref<Material> CheckerMaterial(float squares) {
    const auto picture = Make<Texture>(2, 2);
    for (int i = 0; i < 4; ++i)
        picture->SetPixel(i % 2, i / 2, i == 0 || i == 3 ? Color::Bytes(246, 247, 249) : Color::Bytes(232, 235, 239));
    picture->filter = Texture::Filter::Point;
    const auto material = Make<Material>("Unlit/Texture");
    material->SetMainTexture(picture);
    material->SetTextureScale("_MainTex", Vec2(squares / 2));
    return material;
}

// The marker and its lines stand so many of the model's longest side before their place: it may lie as far behind it.
constexpr float kBefore = 2;

float Longest(Vec3 size) { return std::max({size.x, size.y, size.z}); }

// Out of the range, to its nearer end.
float InverseClamp(float value, float min, float max) {
    // With 88 to 345 barred, 95 goes to 88 and 300 to 345; 10 and 350 stay. The exact middle goes
    // to the upper end.
    return value <= min || value >= max ? value : value - min < max - value ? min : max;
}

void TurnAround(SceneObject& object, Vec3 axis, float degrees) {
    // The turn is multiplied from the left, so the axis is one of the world and not of the object.
    object.SetRotation(TurnAbout(axis, degrees) * object.Rotation());
}

}  // namespace

Ref<AssetCapturer> AssetCapturer::Create(bool orthographic) {
    constexpr float kApart = 100;
    // Takes the lowest free storey: with rigs at 100 and 200 the next stands at 300, and once the
    // one at 100 is gone its place is used again. The rig is added to its object only afterwards,
    // so it doesn't meet itself in All().
    float height = kApart;
    while (std::ranges::any_of(
        All(), [&](auto* other) { return std::abs(other->Owner().Position().y - height) <= kApart / 2; }))
        height += kApart;
    const auto object = SceneObject::Create("imported-model-capturer");
    object->SetPosition({0, height, 0});
    const Ref<AssetCapturer> rig = object->Add<AssetCapturer>();
    rig->Build(orthographic);
    return rig;
}

// Relies on Destroy taking the capturer out of All() at once; otherwise the loop would not end.
void AssetCapturer::DestroyAllCapturers() {
    while (!All().empty()) All().back()->Owner().Destroy();
}

// The light hangs on the camera and the camera on its pivot, so turning the pivot moves both. The
// guides have a parent of their own under the holder, so that CameraMoved can shift the marker and
// its lines together.
void AssetCapturer::Build(bool orthographic) {
    cameraPivot_ = Part("CameraPivot", Owner());
    objectHolder_ = Part("ObjectHolder", Owner());
    guides_ = Part("Guides", *objectHolder_);
    const auto eye = Part("Camera", *cameraPivot_);
    camera_ = eye->Add<Camera>();
    camera_->target = Make<RenderTexture>(Side, Side);
    camera_->isOrthographic = orthographic;
    camera_->fieldOfView = 30;
    camera_->mask = Layers::Mask(Layers::ModelPreview);
    camera_->clear = Camera::Clear::Color, camera_->background = Color();
    camera_->daylight =
        Daylight{.around = {.8f, .8f, .8f}, .sun = .9f, .sunDirection = {-.25f, -.85f, -.45f}, .sunSize = 20};
    light_ = Part("Light", *eye)->Add<Light>();
    light_->intensity = .3f;

    // Four squares to each unit of width, 14 for 3.5 and 80 for 20, so that they are equally large
    // on both floors.
    const float width = orthographic ? 3.5f : 20;
    checkerBoard_ = Part("CheckerBoard", Owner());
    checkerBoard_->Add<MeshRenderer>(Mesh::Quad(), CheckerMaterial(width * 4))->SetShadows(ShadowMode::Off);
    checkerBoard_->SetLocalEuler({90, 0, 0});
    checkerBoard_->SetLocalScale(Vec3(width));
}

void AssetCapturer::SetPictureShape(Vec2 place) {
    if (place.x <= 0 || place.y <= 0) return;
    // The shorter side gets Side pixels: a place of 800 by 400 gives 1024 by 512. The target is a
    // new texture, so one taken from GetTexture before is no longer drawn into.
    const Vec2 size = float(Side) * place / std::min(place.x, place.y);
    camera_->target = Make<RenderTexture>(Round(size.x), Round(size.y));
    if (HasModel()) FitToScreen();
}

Routine AssetCapturer::Initialize(Ref<PreviewController> furnitureController, std::optional<Vec3> angle, bool checker) {
    // The rig may be destroyed during the wait for a frame, so it is held weakly and tested
    // afterwards.
    const WeakRef<AssetCapturer> self = this;
    ToggleChecker(checker);
    controller_ = furnitureController;
    if (!HasModel()) co_return;
    Rendered().SetParent(objectHolder_.Get());
    Rendered().SetLocalPosition(Vec3(0));
    Rendered().SetLayer(Layers::ModelPreview, true);
    co_await NextFrame();  // the controller draws its new model first
    // Also ends if another call has set a different controller in the meantime; that call does the
    // rest.
    if (!self || !furnitureController || controller_ != furnitureController) co_return;

    controller_->HoldPose();
    Model().SetLocalRotation(controller_->InitialRotation());
    Model().SetLocalPosition(Vec3(0));
    // The model stands at the holder's origin, so this is the point that ShowPivot marks, and the
    // camera circles it.
    cameraPivot_->SetLocalPosition(-controller_->Info()->position);
    SetCameraAngleAndFit(angle.value_or(GetCameraAngle()), true);
    // Needs the bounds from the fit above. The small gap keeps the floor from flickering through a
    // flat underside at the same height.
    checkerBoard_->SetPosition({0, bounds_.min.y - .002f, 0});
    // Once more, as the floor has moved and is shown only while the camera is above it.
    CameraMoved();
    co_await NextFrame();
}

// ---- The camera ----

void AssetCapturer::CalculateBounds() {
    bounds_ = {};
    for (const MeshRenderer* renderer : Model().GetAllBelow<MeshRenderer>(false)) bounds_.Grow(renderer->WorldBounds());
    // A model without renderers gets a box around its position, so that the fit has a size to work
    // with.
    if (bounds_.IsEmpty()) bounds_ = Box::Around(Model().Position(), Vec3(1));
}

void AssetCapturer::SetCameraAngleAndFit(Vec3 angle, bool fit) {
    cameraPivot_->SetLocalEuler(angle);
    if (fit && HasModel()) FitToScreen();
    CameraMoved();
}

void AssetCapturer::CameraMoved() {
    const SceneObject& eye = camera_->Owner();
    checkerBoard_->SetActive(hasFloor_ && eye.Position().y > checkerBoard_->Position().y);
    // Along an orthographic view nothing changes its place in the picture.
    const float nearer = camera_->isOrthographic ? kBefore * Longest(bounds_.Size()) : 0;
    // An orthographic camera stands 4 longest sides from the centre of the bounds, so guides moved
    // 2 sides towards it come to stand between the model and the camera. In perspective they would
    // seem to shift, so they stay in place there.
    guides_->SetPosition(objectHolder_->Position() - nearer * eye.Forward());
}

// Keeps the camera's direction and changes only its distance and place, so a new angle has to be
// set before the call.
void AssetCapturer::FitToScreen() {
    CalculateBounds();
    const float side = Longest(bounds_.Size());
    // Below 1 only in a picture taller than wide, where the width sets the limit: 512 by 1024
    // gives .5, which doubles the orthographic size.
    const float narrowing = std::min(1.f, float(camera_->target->Width()) / float(camera_->target->Height()));
    float distance = 2 * kBefore * side;
    if (camera_->isOrthographic) {
        camera_->orthographicSize = .55f * side / narrowing;
    } else {
        const float slope = std::tan(ToRadians(camera_->fieldOfView) / 2) * narrowing;
        // Fits the near face of a cube around the model. With a field of 30 degrees and a square
        // picture the slope is about .268, so a side of 1 gives .5 + 1.87, about 2.37.
        distance = side / 2 + side / (2 * slope);
        // Seen across a corner, a deep model is wider than its longest side.
        for (const Vec3 corner : bounds_.Corners()) {
            const Vec3 seen = glm::inverse(camera_->Owner().Rotation()) * (corner - bounds_.Center());
            // A corner at depth distance + seen.z fits if its offset is at most slope times that
            // depth. Solved for the distance, this is the least that shows it; the largest one
            // wins.
            distance = std::max(distance, std::max(std::abs(seen.x), std::abs(seen.y)) / slope - seen.z);
        }
    }
    camera_->nearClip = distance / 50, camera_->farClip = distance + side + 20;
    light_->range = 2 * distance;
    camera_->Owner().SetPosition(bounds_.Center() - distance * camera_->Owner().Forward());
    CameraMoved();
}

void AssetCapturer::RotateAsset(Vec2 drag, int type) {
    const Vec3 angle = cameraPivot_->Euler();
    float pitch = WrapDegrees(angle.x - drag.y * RotationSpeed), yaw = angle.y + drag.x * RotationSpeed;
    // Wrapped degrees make the allowed pitch two pieces around 0, hence InverseClamp. A floor
    // item, or one without a place, can be seen from 345 (that is -15) up to 88: from 80, a drag
    // of -10 gives 95 and stops at 88. Floor goes before Ceiling if both are set.
    if (type == None || type & Floor) pitch = InverseClamp(pitch, 88, 345);
    else if (type & Ceiling) pitch = InverseClamp(pitch, 15, 272);
    // Comes on top of the limits above. The yaw may leave the front, at 180, by 105 degrees to
    // each side.
    if (type & Wall) pitch = InverseClamp(pitch, 88, 272), yaw = std::clamp(yaw, 75.f, 285.f);
    cameraPivot_->SetEuler({pitch, yaw, 0});
    CameraMoved();
}

// ---- The pivot ----

SceneObject& AssetCapturer::Marker() {
    // Two objects: marker_ holds the true place, and the cube below guides_ is what is seen,
    // nearer to the camera in an orthographic view. Measurements must use marker_.
    if (!marker_) {
        marker_ = Part("Pivot", *objectHolder_);
        Part("Marker", *guides_)
            ->Add<MeshRenderer>(Mesh::Cube(), Plain("Unlit/Color", kMarkerColor))
            ->SetShadows(ShadowMode::Off);
    }
    guides_->Find("Marker")->SetLocalScale(Vec3(.05f * Longest(bounds_.Size())));
    return *marker_;
}

SceneObject& AssetCapturer::ShowPivot() {
    SceneObject& marker = Marker();
    // The reverse of Offset, which subtracts the marker's position from the model's.
    if (HasModel()) SetPivotPosition(Model().Position() - controller_->Info()->position);
    return marker;
}

void AssetCapturer::SetPivotPosition(Vec3 position) {
    // The cube takes the local position, not the world one, or the shift of guides_ towards the
    // camera would be lost.
    if (marker_) marker_->SetPosition(position), guides_->Find("Marker")->SetLocalPosition(marker_->LocalPosition());
    SetGuideLines();
}

void AssetCapturer::MovePivot(Vec2 delta) {
    if (!marker_ || delta == Vec2(0)) return;
    const Vec3 half = bounds_.Extents();
    const Vec3 way = (delta.x * camera_->Owner().Right() + delta.y * camera_->Owner().Up()) * Longest(half);
    // Half the model's size is left on each side: on an axis where the box runs from 0 to 2, the
    // marker may go from -1 to 3.
    SetPivotPosition(glm::clamp(marker_->Position() + way, bounds_.min - half, bounds_.max + half));
}

void AssetCapturer::Rotate(std::string_view axis, int deltaAngle) {
    if (!HasModel()) return;
    // Taken before the turn, as a share of the box. A marker at the middle of the underside has .5
    // in y, and after the turn it is again half the new height below the centre. The least size of
    // 1e-4 avoids a division by zero for a flat model.
    const Vec3 share =
        marker_ ? (bounds_.Center() - marker_->Position()) / glm::max(bounds_.Size(), Vec3(1e-4f)) : Vec3(0);
    if (axis == "z") TurnAround(Rendered(), camera_->Owner().Forward(), float(deltaAngle));
    if (axis == "y") TurnAround(Rendered(), camera_->Owner().Up(), float(deltaAngle));
    // Measures the turned model anew; the line below needs those bounds.
    FitToScreen();
    SetPivotPosition(bounds_.Center() - share * bounds_.Size());
}

void AssetCapturer::Reset() {
    if (!HasModel()) return;
    Rendered().SetRotation(kNoTurn);
    Model().SetLocalPosition(Vec3(0));
    FitToScreen();
    // The model is back at the holder's origin, so with the marker there too Offset gives zero for
    // both.
    SetPivotPosition(objectHolder_->Position());
}

std::pair<Vec3, Vec3> AssetCapturer::Offset() const {
    if (!HasModel()) return {Vec3(0), Vec3(0)};
    // Without a marker nobody can have moved the origin, so the stored position is still right.
    return {marker_ ? Model().Position() - marker_->Position() : controller_->Info()->position, Rendered().Euler()};
}

void AssetCapturer::SetOffsetRotation(Vec3 position, Vec3 rotation) {
    if (!HasModel()) return;
    // Undoes in the model what the next line does to its parent: rotation times its inverse leaves
    // the model turned as before. The model's rotation must be read before the parent is turned.
    Model().SetLocalRotation(glm::inverse(FromEuler(rotation)) * Model().Rotation());
    Rendered().SetEuler(rotation);
    SetPivotPosition(Model().Position() - position);
}

void AssetCapturer::EnableGuideLines(int type) {
    // Kept even while there is no marker; the lines then appear with the first SetPivotPosition
    // after it is made.
    linesType_ = type;
    SetGuideLines();
}

// Through the marker, and half the model's size beyond it: on a wall or on the floor as a cross from corner to corner.
void AssetCapturer::SetGuideLines() {
    if (!marker_ || !linesType_) return;
    const int type = *linesType_;
    // Wall together with Floor or Ceiling is neither: it gets straight lines along x and z, as
    // None does.
    const bool isWall = type == Wall, isFlat = type & (Floor | Ceiling) && !(type & Wall);
    const Vec3 p = marker_->Position(), low = bounds_.min - bounds_.Extents(), high = bounds_.max + bounds_.Extents();
    using Line = std::vector<Vec3>;
    // The upright line stops at the side where the item touches its room. For a model from 0 to 2
    // in height it runs from 0 to 3 on a floor, from -1 to 2 on a ceiling and from -1 to 3 on a
    // wall. The marker is the middle point of each line, so the crosses bend when it is off the
    // centre.
    const Line lines[] = {{{p.x, isWall || type & Ceiling ? low.y : bounds_.min.y, p.z},
                           p,
                           {p.x, isWall || type & Floor ? high.y : bounds_.max.y, p.z}},
                          isWall   ? Line{{low.x, low.y, p.z}, p, {high.x, high.y, p.z}}
                          : isFlat ? Line{{low.x, p.y, low.z}, p, {high.x, p.y, high.z}}
                                   : Line{{low.x, p.y, p.z}, p, {high.x, p.y, p.z}},
                          isWall   ? Line{{high.x, low.y, p.z}, p, {low.x, high.y, p.z}}
                          : isFlat ? Line{{high.x, p.y, low.z}, p, {low.x, p.y, high.z}}
                                   : Line{{p.x, p.y, low.z}, p, {p.x, p.y, high.z}}};
    for (size_t i = 0; i < lines_.size(); ++i) {
        // The renderers are made once and kept; later calls change only their width and points.
        if (!lines_[i]) {
            lines_[i] = Part(std::array{"VerticalLine", "HorizontalLine1", "HorizontalLine2"}[i], *guides_)
                            ->Add<LineRenderer>();
            lines_[i]->SetSharedMaterial(Plain("Unlit/Color", kAccent));
            lines_[i]->SetShadows(ShadowMode::Off);
        }
        Line points = lines[i];
        // In the holder's space, so that the lines move along when CameraMoved shifts guides_.
        for (Vec3& point : points) point = objectHolder_->ToLocal(point);
        lines_[i]->SetWidth(.006f * Longest(bounds_.Size()));
        lines_[i]->SetPoints(std::move(points));
    }
}

void AssetCapturer::SetTransparent() {
    if (!HasModel()) return;
    const auto glass = Plain("StandardDoubleSide", kAccent.WithAlpha(.35f));
    glass->SetBlendMode(Material::Blend::Fade);
    // Each renderer keeps its number of material slots, all filled with the one glass material.
    // The former materials aren't kept here, so this can't be taken back.
    for (Renderer* renderer : Rendered().GetAllBelow<Renderer>())
        renderer->SetSharedMaterials(std::vector(renderer->SharedMaterials().size(), glass));
}

}  // namespace app
