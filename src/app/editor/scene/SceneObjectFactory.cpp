/*
 * Builds the scene objects that stand for furniture. For a model, a routine waits for its share of
 * the frame's time, fetches the bundle, and has the model cloned, scaled, given colliders and a
 * shadow, and handed to the controller. The controller may go away during a wait, so it is checked
 * again before it is used. The count of models still loading is shared: the measuring of assembled
 * furniture waits for it to reach zero. The functions at the end turn bounds into boxes, corners
 * and a rectangle on the screen.
 */
#include "app/editor/scene/SceneObjectFactory.h"

#include <algorithm>

#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/AbstractController.h"
#include "app/server/assets/AssetInfoStorage.h"
#include "app/server/assets/FurnitureAssetHelper.h"
#include "app/shell/gestures/GestureSystem.h"
#include "app/state/EditorHelper.h"
#include "document/catalog/AssetSettings.h"
#include "document/core/CacheProvider.h"
#include "document/core/ResourcesHelper.h"
#include "document/core/RunAsync.h"
#include "document/core/VectorUtils.h"
#include "document/model/Opening.h"
#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/physics/Primitives.h"
#include "engine/resources/Pictures.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

constexpr float kThinnest = .005f;  // of the box around a flat model, metres

int loading = 0;

// While it lives, a model counts as still to come.
struct LoadingCount {
    LoadingCount() { ++loading; }
    // A copy would count down without having counted up.
    LoadingCount(const LoadingCount&) = delete;
    ~LoadingCount() { --loading; }
};

// How long a frame puts models into the scene; the rest wait for the next one. Where drawing takes long, a third of the
// time, or a large home would come for ever.
class LoadingTime {
public:
    LoadingTime() : start_(Clock::Steady()) {}
    // Time is booked only here, so the scope of an instance decides what is counted as spent.
    ~LoadingTime() { spent_ += Clock::Steady() - start_; }

    // The first call in a new frame clears the account and sets the allowance from the time since
    // the first call in the frame before: .09 s allows .03 s, while .02 s would give less than the
    // minimum and so allows .012 s. If frames were left out in between, that time says nothing
    // about drawing, and the minimum holds.
    static bool IsLeft() {
        if (const int64_t before = std::exchange(frame_, Frame::Count()); before != frame_) {
            const double now = Clock::Steady(), passed = now - std::exchange(frameStart_, now);
            spent_ = 0, allowed_ = before + 1 == frame_ ? std::clamp(passed / 3, .012, .5) : .012;
        }
        return spent_ < allowed_;
    }

private:
    double start_;
    static inline double spent_ = 0, allowed_ = 0, frameStart_ = 0;
    static inline int64_t frame_ = -1;
};

// Compared exactly: a size that differs at all from the box counts as chosen and is kept.
bool IsSizedAsBox(const Furniture& furniture) {
    return furniture.Info()->item->IsUserAsset() &&
           Vec3(furniture.Width(), furniture.Height(), furniture.Depth()) == FurnitureInfo::BoxSize;
}

// One that was placed as a box gets the size of its model, which `show` puts there. It stays clear of the walls, as
// with a size that is typed.
void ShowInItsSize(AbstractController& controller, const SceneObject& model, const std::function<void()>& show) {
    auto& furniture = controller.Domain<Furniture>();
    // A reference, so that the assignment below replaces the definition which the furniture's
    // variation holds, and not just a local one.
    Ref<FurnitureInfo>& item = furniture.Info()->item;
    if (item->IsBox()) {  // known from before the model
        Box bounds;
        for (const Renderer* renderer : model.GetAllBelow<Renderer>()) bounds.Grow(renderer->WorldBounds());
        // Nothing to measure: the model is shown and the size stays.
        if (bounds.IsEmpty()) return show();
        // To the millimetre, as its definition will say.
        const Vec3 size = glm::roundEven(bounds.Size() * glm::abs(item->scale) * 1000.f) / 1000.f;
        // A new definition is made and filled, while whoever holds the old one still has it
        // unchanged.
        item = Make<FurnitureInfo>(item->entity);
        item->width = size.x, item->height = size.y, item->depth = size.z;
    }
    // Also reached with a definition that already knew its size. If that is just the size of the
    // box, there is nothing to change.
    if (item->Size() == FurnitureInfo::BoxSize) return show();
    const Ref<Project> project = EditorHelper::OpenProject();
    // Without an open project a history of its own serves, so that the change takes the same path.
    const Ref<HistoryManager> history = project ? project->history : Make<HistoryManager>();
    // The conversion is given twice: for a "Scale" held as a property value, and for the furniture
    // itself.
    history->ChangeForGood(
        furniture, "Scale", [&](PropertyValue& scale) { scale = item->ScaleAfterBox(std::get<Vec3>(scale)); },
        [&] {
            controller.ChangeSize([&] {
                furniture.SetScale(item->ScaleAfterBox(furniture.Scale()));
                furniture.SetWidth(item->width);
                furniture.SetHeight(item->height);
                furniture.SetDepth(item->depth);
                show();
            });
        });
}

// Each turn of the loop is one try. It ends when the model is shown or can't be built, when the
// controller is gone, or, where AssetSettings::IsSupported(), when a bundle that should be there
// doesn't come. `loaded` is called only after a model was shown.
Routine LoadModel(WeakRef<AbstractController> controller, std::function<void(AbstractController&)> loaded) {
    // A host that can't be reached now may answer later, and somebody's own model may still be converted; nobody waits
    // for that.
    for (bool isFirst = true;; isFirst = false) {
        if (!isFirst) co_await Seconds(10);
        // Lives for one try only, so the ten seconds between two tries don't hold up those who
        // wait for the count to reach zero. While AtOnce::count isn't zero, the loop below doesn't
        // wait for time in the frame.
        const LoadingCount count;
        while (!SceneObjectFactory::AtOnce::count && !LoadingTime::IsLeft()) co_await NextFrame();
        if (!controller || controller->IsDisposed()) co_return;

        const auto& furniture = controller->Domain<Furniture>();
        FurnitureAssetHelper::FollowToModel(*furniture.Info());
        // A reference of its own keeps this definition alive through the waits, even if
        // ShowInItsSize() puts another in its place.
        const Ref<FurnitureInfo> item = furniture.Info()->item;
        const std::string url = FurnitureAssetHelper::GetAssetBundlePath(*item);
        // Where own models are edited, this run learns when the conversion has ended. One without a model is nowhere.
        const bool isConverting = item->IsUserAsset() && url.empty() &&
                                  (AssetSettings::IsSupported() || AssetInfoStorage::IsTemporary(item->id));
        // Shared with the callback, which can then still write to it if this routine has ended
        // before the delivery.
        auto bundle = std::make_shared<Ref<Bundle>>();
        if (!isConverting) {
            const LoadingTime time;
            co_await ResourcesHelper::LoadAssets(
                {.path = item->path, .userAssetId = item->IsUserAsset() ? item->entity->id : "", .url = url},
                [bundle](const Ref<Bundle>& delivered) { *bundle = delivered; });
        }
        if (!controller || controller->IsDisposed()) co_return;
        // Only the first try reports the failure; the later ones would repeat it every ten
        // seconds. A model that is still being converted has not failed.
        if (!*bundle && isFirst && !isConverting) SceneObjectFactory::ModelFailed.Raise(furniture);
        if (!*bundle && !isConverting && AssetSettings::IsSupported())
            co_return Log::Error(Concat("Unable to load bundle assets for ", item->id, ". Bundle path: ", url));
        if (!*bundle) continue;

        // What gets larger may move, but neither under a finger nor in the midst of an undo.
        for (bool isDue = !IsSizedAsBox(furniture); !isDue; isDue = GestureSystem::TouchCount() == 0)
            co_await NextFrame();
        // The wait for the finger to lift may have lasted for many frames.
        if (!controller || controller->IsDisposed()) co_return;

        const LoadingTime time;
        // Several items may keep their models in one folder, and so in one bundle.
        const auto own = (*bundle)->Find<SceneObject>(ResourcesHelper::GetAssetInfoByPath(item->path).Name);
        const auto model = own ? own : (*bundle)->Find<SceneObject>();
        // Stays false if the bundle holds no model as well as if building it fails, so that both
        // end in ModelFailed below.
        bool isBuilt = false;
        const auto show = [&] {
            SceneObjectFactory::Result result;
            isBuilt = Guarded("Loading " + item->path, [&] {
                result = SceneObjectFactory::CreateForAssetFurniture(furniture, *model, *bundle, &controller->Owner());
            });
            if (!isBuilt) return;
            result.object->SetName(SceneObjectFactory::RealObjectName);
            result.object->SetLocalPosition(item->position);
            result.object->SetLocalRotation(result.rotation);
            result.object->SetLocalScale(result.scale);
            controller->SetAsset(result.object, *bundle, result.bounds, result.rotation, result.scale);
        };
        if (model && IsSizedAsBox(furniture)) ShowInItsSize(*controller, *model, show);
        else if (model) show();
        if (!isBuilt) co_return SceneObjectFactory::ModelFailed.Raise(furniture);
        if (loaded && controller) loaded(*controller);
        co_return;
    }
}

// The size (2, 1, .5) after a quarter turn about the vertical is (.5, 1, 2). This gives the sides
// of a turned box for quarter turns, not for angles between them.
Vec3 AbsTurned(Quat rotation, Vec3 size) { return glm::abs(rotation * size); }

// None without a picture of it. All instances of a model share what came with it.
Ref<Material> ShadowMaterial(const std::string& name, const FurnitureInfo& item, const Ref<Bundle>& assets) {
    // Found here from the second instance on, if the first one added it below.
    if (auto known = assets ? assets->Find<Material>(name) : nullptr) return known;
    const auto shared = assets ? assets->Find<Texture>(name) : nullptr;
    auto texture = shared;
    if (!texture && item.IsUserAsset() && CacheProvider::Exists(name))
        texture = Pictures::Decode(CacheProvider::GetItem(name).value_or(""), name);
    if (!texture || texture->IsEmpty()) return nullptr;
    texture->wrap = Texture::Wrap::Clamp;
    auto material = Make<Material>("MaskedTexture");
    material->SetMainColor({.06f, .04f, .03f, .35f});
    material->SetMainTexture(texture);
    // Only a material whose picture came with the bundle is kept there. One from the cache is made
    // anew for each instance.
    if (shared) assets->Add(name, material);
    return material;
}

// The shadow hangs below the model's object and so inherits its turn and scale; what is worked out
// here in upright axes is converted back to undo both. `all` must therefore be measured with the
// scale that the object has now.
void AddShadow(const SceneObjectFactory::Result& result, const FurnitureVariationInfo& variation, const Box& all,
               const Ref<Bundle>& assets) {
    const FurnitureInfo& item = *variation.item;
    if (!item.IsFloorFurniture() || item.IsOpening() || !variation.moduleInfo->IsEmpty() || item.IsModuleFurniture())
        return;
    const std::string name = MaterialUtils::GetShadowName(variation);
    const auto material = ShadowMaterial(name, item, assets);
    if (!material) return;
    auto shadow = CreatePrimitive(Primitive::Plane, name, result.object.Get(), material);
    // The shadow is only to be seen; with a collider it could be hit in place of the furniture.
    shadow->Get<Collider>()->Destroy();
    shadow->Get<MeshRenderer>()->SetShadows(ShadowMode::Off);
    // Flat on the floor however the model is turned, and a tenth larger. High enough to fall on a rug, which itself
    // only darkens the floor around it.
    const Quat upright = glm::inverse(result.rotation);
    // A rug .01 high gets its shadow at .002, a table at .02.
    const float height = AbsTurned(result.rotation, all.Size()).y > .03f ? .02f : .002f;
    const Vec3 size = AbsTurned(result.rotation, all.Size()) * 1.1f, center = result.rotation * all.Center();
    const Vec3 scale = result.object->LocalScale();
    shadow->SetLocalRotation(upright);
    // The object will be put at item.position, so its height is taken off first. Dividing by the
    // scale keeps distances true: at a scale of 2, an offset of .02 is set as .01.
    shadow->SetLocalPosition(upright * Vec3(center.x, height - item.position.y, center.z) / scale);
    shadow->SetLocalScale(Vec3(size.x, 1, size.z) / AbsTurned(result.rotation, scale));
}

}  // namespace

SceneObjectFactory::Result SceneObjectFactory::Create(const DomainObject& object, SceneObject* parent) {
    Result result;
    std::string name = "obj" + ClassName(object);
    const auto* furniture = dynamic_cast<const Furniture*>(&object);
    const FurnitureInfo* item = furniture && furniture->Info() ? furniture->Info()->item.Get() : nullptr;
    if (item && !item->id.empty()) name = item->id;
    // Centred on the origin in height too, unlike the flat body, which stands on it. Anything but
    // furniture keeps the default bounds.
    if (furniture) result.bounds = Box::Around(Vec3(0), {furniture->Width(), furniture->Height(), furniture->Depth()});
    result.object = SceneObject::Create(std::move(name), parent);
    return result;
}

SceneObjectFactory::Result SceneObjectFactory::CreateFlatBody(const Furniture& furniture, SceneObject& wrapper) {
    // A depth of zero would give a box without volume, so it gets the least thickness.
    const Vec3 size(furniture.Width(), furniture.Height(), std::max(furniture.Depth(), kThinnest));
    const Result result{SceneObject::Create(RealObjectName, &wrapper), Box::Around({0, size.y / 2, 0}, size)};
    const auto quad = CreatePrimitive(Primitive::Quad, "body", result.object.Get());
    quad->SetLocalPosition({0, size.y / 2, 0});
    quad->SetLocalRotation(TurnAbout(kUp, 180));
    quad->SetLocalScale(size);
    return result;
}

// ---- Models ----------------------------------------------------------------------------------------------------

void SceneObjectFactory::LoadAssetObject(AbstractController& controller,
                                         std::function<void(AbstractController&)> loaded) {
    StartRoutine(controller, LoadModel(&controller, std::move(loaded)));
}

int SceneObjectFactory::AllLoadingAssetObjectsCount() { return loading; }

// The object is built without a parent, at the origin and unturned, so that the world bounds of
// its colliders are measured along its own axes. Scaling comes before measuring, and the parent
// last. The turn is not applied but returned in the result, for the caller to set.
SceneObjectFactory::Result SceneObjectFactory::CreateForAssetFurniture(const Furniture& furniture,
                                                                       const SceneObject& model,
                                                                       const Ref<Bundle>& assets, SceneObject* parent) {
    const FurnitureVariationInfo& variation = *furniture.Info();
    const FurnitureInfo& item = *variation.item;
    Result result;

    // A model that is turned about one axis keeps that turn apart, so that it can be sized along its own axes.
    const Vec3 turn = glm::abs(model.Euler());
    const int turnedAxes = (turn.x > .1f) + (turn.y > .1f) + (turn.z > .1f);
    // A model at (0, 90, 0) is cloned as it is and its turn goes into the result. One at (90, 90,
    // 0) keeps its turn inside an unturned wrapper, and the result starts without one.
    if (turnedAxes > 1) {
        result.object = SceneObject::Create(item.id);
        model.Clone(result.object.Get())->SetName(RealInternalObjectName);
    } else {
        result.object = model.Clone();
        result.rotation = model.Rotation();
    }
    SceneObject& object = *result.object;
    // If anything below throws, the half-built object is destroyed instead of staying in the
    // scene. Clearing the reference at the end releases it.
    struct Guard {
        Ref<SceneObject> object;
        ~Guard() {
            if (object) object->Destroy();
        }
    } guard{result.object};
    object.SetLocalPosition(Vec3(0));
    object.SetLocalRotation(kNoTurn);
    // The scale of the definition is meant for the turned model, so it is brought to the axes of
    // the object first.
    object.SetLocalScale(object.LocalScale() * AbsTurned(result.rotation, item.scale));
    // The model's own turn applies first, that of the definition on top of it.
    result.rotation = FromEuler(item.rotation) * result.rotation;

    const auto isPlant = std::find(item.Tags().begin(), item.Tags().end(), "Plant") != item.Tags().end();
    Box all, solid;
    for (MeshRenderer* renderer : object.GetAllBelow<MeshRenderer>()) {
        const auto& materials = renderer->SharedMaterials();
        for (const auto& material : materials)
            if (material) MaterialUtils::AssetMaterialBackward(*material, nullptr);
        // all_of is true for an empty list, hence the check before it: a part without materials
        // isn't glass.
        const bool isGlass =
            !materials.empty() && std::all_of(materials.begin(), materials.end(), [](const auto& each) {
                return each && each->BlendMode() >= Material::Blend::Fade;
            });
        if (isGlass) renderer->SetShadows(ShadowMode::Off);
        const Collider& collider = AddCollider(renderer->Owner(), variation);
        all.Grow(collider.WorldBounds());
        // Leaves reach far beyond what a plant stands on.
        if (!isPlant || dynamic_cast<const BoxCollider*>(&collider)) solid.Grow(collider.WorldBounds());
    }
    // A plant may have nothing but mesh colliders, which leaves no solid part to speak of; then
    // the whole counts.
    if (glm::length(solid.Size()) < .1f) solid = all;
    Vec3 center = solid.Center(), size = glm::max(solid.Size(), Vec3(kThinnest));

    const Vec3 wanted{furniture.Width(), furniture.Height(), furniture.Depth()};
    if (item.IsMultiproductVariation() && wanted != Vec3(0)) {
        // The wanted size is given in the axes of the furniture and turned into those of the
        // object. If it is 1.2 wide and the model 1, the scale along that axis is 1.2, and the
        // boxes measured before are scaled along.
        const Vec3 sized = AbsTurned(result.rotation, wanted), scale = sized / glm::max(size, Vec3(1e-4f));
        object.SetLocalScale(object.LocalScale() * scale);
        center *= scale, size = sized;
        all = Box::Around(all.Center() * scale, all.Size() * scale);
    }
    // Changes only the bounds, not the model: the footprint is taken from the definition, the
    // height from what was measured. Both are put together upright and then turned back.
    if (item.groundSize) {
        const float height = AbsTurned(result.rotation, size).y;
        size = AbsTurned(glm::inverse(result.rotation), {item.groundSize->x, height, item.groundSize->y});
    }
    // Curtains follow the width of their window, which carries them.
    const auto* window =
        item.IsCurtains() && parent && parent->Parent() ? parent->Parent()->GetAbove<AbstractController>() : nullptr;
    if (const auto opening = window ? window->Domain().As<Opening>() : nullptr) {
        // Only the width follows; height and depth stay. Curtains without such a window keep their
        // own width.
        const float stretch = opening->Width() * CurtainKoefForWindow / std::max(size.x, 1e-4f);
        object.SetLocalScale(object.LocalScale() * Vec3(stretch, 1, 1));
        size.x *= stretch;
    }
    // Read after the last scaling, as LoadModel() sets this scale on the object once more.
    result.scale = object.LocalScale();
    // The offset is given in the axes of the parent, the centre in those of the object, so the
    // offset is turned back before they are added.
    result.bounds = Box::Around(center + glm::inverse(result.rotation) * item.position, size);
    AddShadow(result, variation, all, assets);
    object.SetParent(parent);
    guard.object = nullptr;
    return result;
}

Collider& SceneObjectFactory::AddCollider(SceneObject& part, const FurnitureVariationInfo& variation) {
    const FurnitureInfo& item = *variation.item;
    const Vec3 scale = part.LocalScale();
    const Quat rotation = part.Rotation();
    // A box is given up where it would fit badly: for a mirrored part, for one that is turned (w
    // of a rotation is 1 or -1 only without a turn), and for arches, wall panels and sloped
    // ceilings.
    bool needsMesh = std::min({scale.x, scale.y, scale.z}) < 0 || std::abs(std::abs(rotation.w) - 1) > 1e-5f ||
                     item.IsArch() || variation.IsWallPanel() || item.IsSloppedCeiling();
    const std::string name = ToLower(part.Name());
    if (!needsMesh && !name.starts_with("line")) {
        const auto* renderer = part.Get<MeshRenderer>();
        const Vec3 size = renderer ? renderer->WorldBounds().Size() : Vec3(0);
        // A part of 2 x 1 x .5 has one long side, a volume of 1 and no side under .35, so it gets
        // its mesh. A sheet of 2 x 2 x .02 gets it for its two long sides, unless its name starts
        // with "box".
        const int longSides = (size.x > 1.5f) + (size.y > 1.5f) + (size.z > 1.5f);
        const bool isLarge = size.x * size.y * size.z > .9f && std::min({size.x, size.y, size.z}) > .35f;
        needsMesh = (isLarge && longSides >= 1) || (longSides >= 2 && !name.starts_with("box"));
    }
    // A part that came with a collider would otherwise have two, and the old one would still be
    // hit.
    if (Collider* before = part.Get<Collider>()) before->Destroy();
    if (needsMesh) return *part.Add<MeshCollider>();
    return *part.Add<BoxCollider>();
}

// Waits until no model at all is loading, not just those of this controller, since the count is
// common to all. Only then are the colliders of all modules there to be measured.
Routine SceneObjectFactory::RecalculateInitialBounds(Ref<AbstractController> controller) {
    co_await EndOfFrame();
    while (controller && loading > 0) co_await NextFrame();
    if (!controller) co_return;
    const SceneObject& modules = *controller->Asset();
    const auto* variation = controller->Domain<Furniture>().Info();
    const auto& tags = variation->item->Tags();
    const bool isPlant = std::find(tags.begin(), tags.end(), "Plant") != tags.end();
    // As if the whole stood at the origin, neither turned nor sized nor mirrored.
    const Mat4 toObject = glm::inverse(modules.WorldMatrix());
    Box all, solid;
    for (const Collider* collider : modules.GetAllBelow<Collider>()) {
        // Taken from the collider's own box through the world into the space of the whole, so that
        // a turned whole isn't measured by a larger box along the world's axes.
        const Box box = collider->LocalBounds().Transformed(toObject * collider->Owner().WorldMatrix());
        all.Grow(box);
        if (!isPlant || dynamic_cast<const BoxCollider*>(collider)) solid.Grow(box);
    }
    // Without colliders the bounds stay as they were.
    if (all.IsEmpty()) co_return;
    if (glm::length(solid.Size()) < .1f) solid = all;
    controller->SetInitialBounds(Box::Around(solid.Center() + variation->item->position, solid.Size()));
    controller->OnDomainUpdate();
}

// ---- Boxes -----------------------------------------------------------------------------------------------------

Box SceneObjectFactory::GetDimensions(const Box& initialBounds, Quat initialRotation, Vec3 scale) {
    // Scaled along its own axes first, then turned. Mirrored by a scale of -1, a centre at x = .2
    // moves to -.2, while the size stays positive.
    return Box::Around(initialRotation * (scale * initialBounds.Center()),
                       glm::abs(initialRotation * (scale * initialBounds.Size())));
}

std::array<Vec3, 8> SceneObjectFactory::GetBoxVertices(Vec3 position, Quat rotation, float extendOffset,
                                                       const Box& bounds) {
    // The first four corners are the upper ones, the last four the lower ones. Corners 0, 1, 2 and
    // 3 stand above 5, 6, 7 and 4.
    constexpr Vec3 kSigns[8] = {{1, 1, 1},   {1, 1, -1}, {-1, 1, -1}, {-1, 1, 1},
                                {-1, -1, 1}, {1, -1, 1}, {1, -1, -1}, {-1, -1, -1}};
    // The offset is added on both sides: .1 makes the box .2 longer along each axis.
    const Vec3 half = bounds.Extents() + Vec3(extendOffset);
    std::array<Vec3, 8> corners;
    for (size_t i = 0; i < 8; i++) corners[i] = position + rotation * (bounds.Center() + kSigns[i] * half);
    return corners;
}

Rect SceneObjectFactory::GetScreenBounds(Vec3 center, const std::vector<Vec3>& points) {
    const Camera* camera = Camera::Main();
    if (!camera) return {};
    // Starting from the centre makes it part of the rectangle, and gives a valid one even without
    // points.
    Vec2 min = camera->WorldToScreen(center), max = min;
    for (const Vec3 point : points) {
        const Vec2 screen = camera->WorldToScreen(point);
        min = glm::min(min, screen), max = glm::max(max, screen);
    }
    // Heights on the screen count from below, those of the rectangle from above. On a screen 1000
    // high, a highest point at 700 gives a top edge at 300.
    return {min.x, Camera::ScreenSize().y - max.y, max.x - min.x, max.y - min.y};
}

}  // namespace app
