/*
 * Renders pictures with one disabled camera that the ways of taking them share, apart from the
 * accurate shot, which copies the screen. TakeViewPicture copies the editor's camera onto it; Aim
 * sets it up for chosen objects or a template, and TakeSnapshot then draws. Objects to be pictured
 * are moved to Layers::Screenshot for that moment, the one layer the aimed camera sees. Settings
 * stay on the camera between pictures, so each way must set what it relies on before drawing.
 */
#include "app/editor/session/Screenshot.h"

#include <cmath>

#include "app/editor/scene/CameraHelper.h"
#include "app/editor/scene/EdgeLines.h"
#include "app/editor/scene/Layers.h"
#include "app/shell/Main.h"
#include "document/core/RunAsync.h"
#include "engine/base/Routine.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"
#include "engine/render/Graphics.h"

namespace app {

namespace {

// Metres. Without perspective the camera stands further back, which changes nothing but lets nothing lie behind it.
constexpr float kStepBack = 20, kFar = 60;
constexpr float kEdgeWidth = 2;  // pixels

Camera& OwnCamera() { return *Screenshot::CameraObject().Get<Camera>(); }

Ref<Texture> WithoutAlpha(Ref<Texture> picture) {
    if (picture) picture->hasAlpha = false;
    return picture;
}

// Whatever the light in the editor is, and without a sun: its shadows and gleams would be taken for things.
Daylight EvenLight() {
    Daylight light;
    light.around = {1.25f, 1.25f, 1.25f};
    light.sun = 0;
    light.hasLamps = false;
    return light;
}

// Objects lie on Layers::Screenshot while it lives.
class Borrowed {
public:
    Borrowed() = default;
    Borrowed(const Borrowed&) = delete;
    // Backwards: one may have been listed twice.
    ~Borrowed() {
        for (auto each = layers_.rbegin(); each != layers_.rend(); ++each)
            if (each->first) each->first->SetLayer(each->second);
    }
    // An object added twice is stored first with its own layer, then with Layers::Screenshot;
    // undoing this backwards ends with its own.
    void Add(SceneObject& object) {
        layers_.emplace_back(&object, object.Layer());
        object.SetLayer(Layers::Screenshot);
    }

private:
    std::vector<std::pair<Ref<SceneObject>, int>> layers_;
};

Ref<Texture> GrabScreenshot() {
    struct HiddenCanvas {
        HiddenCanvas() { Canvas::Screen().SetEnabled(false); }
        ~HiddenCanvas() { Canvas::Screen().SetEnabled(true); }
    } const hidden;
    return WithoutAlpha(Graphics::TakeScreenshot());
}

// Parameters are held by value, as the coroutine outlives the call that starts it. An accurate
// shot takes no notice of the size, and the callback may be handed a null picture.
Routine Shooting(Screenshot::Callback callback, Vec2 size, bool accurate) {
    co_await EndOfFrame();
    const Ref<Texture> picture =
        accurate ? GrabScreenshot() : Screenshot::TakeViewPicture(size, Layers::Mask(Layers::UI));
    if (callback) callback(picture);
}

}  // namespace

SceneObject& Screenshot::CameraObject() {
    // The reference is weak: if the object has been destroyed, the next call makes another.
    static auto& object = *new WeakRef<SceneObject>();
    if (!object) {
        object = SceneObject::Create("ScreenshotCamera").Get();
        object->Add<Camera>()->SetEnabled(false);
    }
    return *object;
}

Ref<Texture> Screenshot::TakeSnapshot(Color backgroundColor, int width, int height) {
    Camera& camera = OwnCamera();
    camera.clear = Camera::Clear::Color, camera.background = backgroundColor;
    return camera.TakePicture(width, height);
}

// ---- What the editor shows -------------------------------------------------------------------------------------

void Screenshot::TakeShot(Callback callback, bool accurate) {
    TakeShot(std::move(callback), Camera::ScreenSize(), accurate);
}

void Screenshot::TakeShot(Callback callback, Vec2 size, bool accurate) {
    StartRoutine(document::RoutineHost(), Shooting(std::move(callback), size, accurate));
}

Ref<Texture> Screenshot::TakeViewPicture(Vec2 size, uint32_t hiddenLayers, bool isRough, float part) {
    Taking.Raise();
    const Camera& main = Main::MainCamera();
    Camera& camera = OwnCamera();
    camera.CopyFrom(main);
    // Aim leaves its even light on this shared camera, so the editor's is set anew.
    camera.daylight = main.daylight;
    camera.mask &= ~hiddenLayers;
    camera.isSmooth &= !isRough;
    camera.orthographicSize *= part;
    // Floored before the ratio is taken, so that the angle fits the whole pixels drawn. A height
    // of 0 would mean a division by zero, so the copied angle is left then.
    size = glm::floor(size);
    if (size.y > 0) camera.fieldOfView = CameraHelper::GetVerticalFOV(main.HorizontalFieldOfView(), size.x / size.y);
    return WithoutAlpha(camera.TakePicture(int(size.x), int(size.y)));
}

// ---- Parts of the scene ----------------------------------------------------------------------------------------

glm::ivec2 Screenshot::Framing::Pixels() const {
    return {int(std::nearbyint(width * scale)), int(std::nearbyint(height * scale))};
}

Camera& Screenshot::Aim(const Framing& framing) {
    Camera& camera = OwnCamera();
    camera.Owner().SetPosition(framing.center - framing.normal * (framing.orthographic ? kStepBack : 1));
    camera.Owner().SetRotation(LookRotation(framing.normal, framing.up));
    camera.mask = Layers::Mask(Layers::Screenshot);
    camera.isOrthographic = framing.orthographic;
    camera.orthographicSize = framing.height / 2;
    // A perspective camera stands 1 from the centre, so half the height over 1 is the tangent of
    // half the angle: a height of 2 gives 90 degrees. The framing's width isn't needed, as the
    // picture's proportions settle it.
    camera.fieldOfView = ToDegrees(2 * std::atan(framing.height / 2));
    camera.nearClip = .1f, camera.farClip = kFar;
    camera.hasAmbientOcclusion = false, camera.isSmooth = true;
    camera.daylight = EvenLight();
    return camera;
}

void Screenshot::GetTransformsRecursively(SceneObject& object, const Rule& needBreak, std::vector<SceneObject*>& list) {
    if (needBreak && needBreak(object)) return;
    list.push_back(&object);
    for (const auto& child : object.Children())
        if (child) GetTransformsRecursively(*child, needBreak, list);
}

Ref<Texture> Screenshot::ScreenshotSceneObjects(const std::vector<SceneObject*>& objects, const Framing& framing,
                                                const Rule& needBreak, uint32_t layers) {
    std::vector<SceneObject*> all;
    for (SceneObject* object : objects) GetTransformsRecursively(*object, needBreak, all);
    Borrowed borrowed;
    // Pixels over pixels per metre: 2 at a scale of 100 makes lines .02 metres wide.
    EdgeLines edges(framing.normal, kEdgeWidth / framing.scale);
    for (SceneObject* object : all) {
        // The layer must be read before Add changes it. An object on none of the wanted layers is
        // left where it is, though those below it have been listed and are judged on their own.
        const uint32_t layer = layers & Layers::Mask(object->Layer());
        if (const auto* model = object->Get<MeshRenderer>(); model && (layer & framing.tracedLayers))
            edges.Trace(*model);
        if (layer) borrowed.Add(*object);
    }
    edges.Show(Layers::Screenshot);
    Aim(framing);
    return WithoutAlpha(TakeSnapshot(framing.background, framing.Pixels().x, framing.Pixels().y));
}

// ---- Templates -------------------------------------------------------------------------------------------------

Ref<Texture> Screenshot::TakeTemplateSnapshot(const std::string& path, int width, int height,
                                              const std::optional<std::string>& text, Color backgroundColor) {
    const Ref<SceneObject> canvas = &Canvas::CreateInWorld("TemplateCanvas")->Owner();
    Ref<Texture> picture;
    if (const auto instance = Templates::Instantiate(path, canvas.Get()); instance && width > 0 && height > 0) {
        canvas->SetLayer(Layers::Screenshot, true);
        if (auto* label = text ? instance->GetBelow<Label>() : nullptr) label->SetText(*text);
        // Corners are measured below, so the layout must take in the new text first.
        Layout::Now();
        Box box;
        for (const Vec3 corner : Rectangle::Of(instance.Get())->WorldCorners()) box.Grow(corner);
        // The height to show must also leave room for the width: a template 4 wide and 1 high in a
        // picture of 200 by 100 needs a height of 2, which shows 4 across.
        const float seen = std::max(box.Size().y, box.Size().x * float(height) / float(width));
        Aim({.center = box.Center(), .height = seen, .normal = kForward, .up = kUp});
        picture = TakeSnapshot(backgroundColor, width, height);
    }
    canvas->Destroy();
    return picture;
}

}  // namespace app
