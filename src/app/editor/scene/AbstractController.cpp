/*
 * Puts an object of the plan into the scene and keeps the two in step until the controller is
 * disposed. Create() makes the wrapper, chooses what stands for the object (a gap, a box until a
 * model comes, a flat body or the wrapper itself) and then runs Attach(), Build(), AssetChanged()
 * and OnDomainUpdate() in that order. Later changes of the object only mark the controller and
 * queue it with SceneUpdates. A table from objects to controllers, filled by Attach() and cleared
 * by Dispose(), answers AllFor(). The size methods start from initialBounds_ and initialRotation_,
 * so SetAsset() sets these before it redraws.
 */
#include "app/editor/scene/AbstractController.h"

#include <algorithm>
#include <unordered_map>

#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/scene/SceneUpdates.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "document/core/ErrorHelper.h"
#include "document/core/VectorUtils.h"
#include "document/storage/Backward.h"
#include "engine/base/Log.h"
#include "engine/physics/Primitives.h"

namespace app {

namespace {

// Holds raw pointers on both sides: Attach() adds a controller, Dispose() takes it out, and until
// then its domain_ keeps the key alive. The map is made on first use and never freed, so
// controllers that end late in the program's life still find it.
std::unordered_map<const Object*, std::vector<AbstractController*>>& ByObject() {
    static auto* map = new std::unordered_map<const Object*, std::vector<AbstractController*>>();
    return *map;
}

// Compares the exact type, so a class derived from Furniture doesn't count, where As<Furniture>()
// would accept it.
bool IsPlainFurniture(const DomainObject& object) { return typeid(object) == typeid(Furniture); }

// Takes null as well, because Create() also comes here from the error that it throws for a missing
// object.
std::string Describe(const Ref<DomainObject>& object) {
    if (!object) return "null";
    const auto furniture = object.As<Furniture>();
    const auto* variation = furniture ? furniture->Info() : nullptr;
    return variation ? Concat("id:", variation->UniqueId(), ", path:", variation->item->path) : ClassName(object);
}

// Somebody's own item may get its model long after it was placed.
bool WantsModel(const FurnitureInfo& item) { return item.IsAsset() || item.IsUserAsset(); }

// A model that comes at once takes the box's place before anybody has seen it.
Routine HideForTwoFrames(Ref<SceneObject> placeholder) {
    placeholder->SetActive(false);
    co_await EndOfFrame();
    co_await EndOfFrame();
    // SetAsset() may have destroyed the box during these two frames, so it is looked at again
    // before it is shown.
    if (placeholder) placeholder->SetActive(true);
}

// Stands in for a model: a box in the item's size on the wrapper's origin.
Ref<SceneObject> CreatePlaceholder(Vec3 size, SceneObject& wrapper) {
    auto placeholder = SceneObject::Create(SceneObjectFactory::TempObjectName, &wrapper);
    placeholder->SetLocalScale(size);
    // One material for all placeholders: the function runs at the first call only, later boxes
    // share what it made.
    static auto* material = new Ref<Material>([] {
        auto made = Make<Material>("Standard");
        made->SetMainColor(Color::Bytes(225, 228, 232));
        return made;
    }());
    // The cube has the size 1 and is lifted by half of that, so it stands on the origin once its
    // parent is scaled: with a height of 2 its centre comes to 1 and it reaches from 0 to 2.
    CreatePrimitive(Primitive::Cube, "box", placeholder.Get(), *material)->SetLocalPosition({0, .5f, 0});
    return placeholder;
}

// The hole of a gap is only there to be touched; a niche has a back.
Ref<SceneObject> CreateGap(const Furniture& furniture, const FurnitureInfo& item, SceneObject& wrapper) {
    auto gap = CreatePrimitive(item.IsNiche() ? Primitive::Quad : Primitive::Cube, SceneObjectFactory::RealObjectName,
                               &wrapper);
    if (!item.IsNiche()) gap->Get<MeshRenderer>()->Destroy();
    gap->SetLocalScale({furniture.Width(), furniture.Height(), furniture.Depth()});
    return gap;
}

}  // namespace

AbstractController::AbstractController() {
    // A parent's constructor has run before its Build() makes children, so counting up is enough
    // to give parents the lower numbers.
    static int64_t count = 0;
    number_ = ++count;
}

AbstractController::~AbstractController() = default;

// ---- Life ------------------------------------------------------------------------------------------------------

Ref<AbstractController> AbstractController::Create(Factory factory, Ref<DomainObject> object, SceneObject* place,
                                                   AbstractController* parent, const Loaded& loaded) {
    // Both are declared outside the try block, so that the cleanup at the end can reach whatever
    // was made before a failure.
    Ref<SceneObject> wrapper;
    Ref<AbstractController> controller;
    try {
        if (!object) throw std::invalid_argument("no object");
        auto result = SceneObjectFactory::Create(*object, place);
        wrapper = result.object;
        controller = factory(*wrapper);
        // These come before Attach() and Build(), which may already ask for the parent, the bounds
        // or the asset. The wrapper is the asset until something else is chosen below.
        controller->parent_ = parent;
        controller->initialBounds_ = result.bounds;
        controller->asset_ = wrapper;

        const auto furniture = object.As<Furniture>();
        const Ref<FurnitureVariationInfo> variation = furniture ? furniture->Info() : nullptr;
        const FurnitureInfo* item = variation ? variation->item.Get() : nullptr;
        const bool isGap = item && item->IsGap();
        // Modules are shown by the class that shows the whole, so only plain furniture has any, whatever a file says.
        const bool isModular = item && IsPlainFurniture(*object) && !variation->moduleInfo->IsEmpty();
        const bool needsModel =
            item && !isGap && (WantsModel(*item) || (isModular && !variation->moduleInfo->modules.IsEmpty()));
        const bool isUnknown =
            furniture && furniture->UnknownInfo() && !object.As<Wall>();  // there will never be a model
        // Each of the three conditions implies that `furniture` is set, which the size below
        // relies on: a gap and a model need `item`, and that comes from the furniture.
        if (isGap || needsModel || isUnknown) {
            const Vec3 size{furniture->Width(), furniture->Height(), furniture->Depth()};
            // What stands on the floor, and what isn't known, is measured from the floor up like
            // the placeholder: at a height of 2 the box lies around 1, from 0 to 2. Other items
            // keep the bounds that came with the wrapper.
            if (!isGap && (!item || item->IsFloorFurniture()))
                controller->initialBounds_ = Box::Around({0, size.y / 2, 0}, size);
            controller->asset_ = isGap ? CreateGap(*furniture, *item, *wrapper) : CreatePlaceholder(size, *wrapper);
            controller->initialScale_ = size;
            // Only a box that waits for a model is hidden at first. The one for an unknown item is
            // there to stay and shows at once.
            if (needsModel) StartRoutine(*controller->asset_, HideForTwoFrames(controller->asset_));
        } else if (item && !object.As<Wall>() && !object.As<Plinth>()) {  // these two draw themselves
            const auto body = SceneObjectFactory::CreateFlatBody(*furniture, *wrapper);
            controller->asset_ = body.object, controller->initialBounds_ = body.bounds;
        }

        // Attach() goes first, since Build() and DomainUpdate() read the domain object. From here
        // on a change of the object can already mark the controller as dirty.
        controller->Attach(object);
        controller->Build(parent);
        controller->AssetChanged();
        controller->OnDomainUpdate();

        if (needsModel && isModular) {
            // An empty object replaces the placeholder. This must come before CreateModules(),
            // which hangs the parts below asset_; the other way round they would be destroyed
            // together with the box.
            controller->SetAsset(SceneObject::Create(SceneObjectFactory::RealObjectName, wrapper.Get()), nullptr,
                                 controller->initialBounds_, kNoTurn, Vec3(1));
            controller->CreateModules(factory, parent, *variation->moduleInfo);
            // The box is still the one of the placeholder; it is measured again by this routine
            // when the parts are in place.
            StartRoutine(*controller, SceneObjectFactory::RecalculateInitialBounds(controller));
            // The parts are created without a callback of their own, so this one doesn't wait for
            // their models.
            if (loaded) loaded(*controller);
        } else if (needsModel) {
            // The call returns with the placeholder still standing; `loaded` is handed on to the
            // loading.
            SceneObjectFactory::LoadAssetObject(*controller, loaded);
        } else if (isGap && loaded) {
            // Of the objects that load nothing, only a gap reports back. For a wall, a flat body
            // or an unknown item `loaded` isn't called.
            loaded(*controller);
        }
        return controller;
    } catch (const std::exception& error) {
        ErrorHelper::LogError(Concat("Unable to create domain controller: ", error.what(), "\nfor ", Describe(object),
                                     "\n", CallStack()));
    }
    // If the factory threw, there is a wrapper but no controller, so each is cleaned up by itself.
    // Dispose() also undoes Attach() as far as that had come.
    if (controller) controller->Dispose();
    if (wrapper) wrapper->Destroy();
    return nullptr;
}

void AbstractController::Attach(Ref<DomainObject> object) {
    domain_ = std::move(object);
    ByObject()[domain_.Raw()].push_back(this);
    // The object may be in the middle of a change here, so nothing is drawn yet: SetDirty() only
    // asks for a redraw once the plan has settled.
    changing_ = domain_->PropertyChanging.Subscribe([this](DomainObject&, std::string_view) { SetDirty(); });
    SceneUpdates::Add(*this);
}

void AbstractController::Build(AbstractController* parent) {
    // A level that was set before by SetParentLevel() stays; otherwise it is inherited, so it
    // comes down from parent to child through all generations.
    if (!parentLevel_ && parent) parentLevel_ = parent->parentLevel_;
    if (RefreshesMarkersWhen() & SizesChange) UpdateMarkersLater();
}

void AbstractController::SetParentLevel(LevelController* level) { parentLevel_ = level; }

// Makes a controller for each part of a modular item and then goes down into the part's own
// modules. All of them, at whatever depth, hang directly below asset_, so each module's position,
// turn and scale count from there and not from the module around it.
void AbstractController::CreateModules(Factory factory, AbstractController* parent, const ModuleInfo& modules) {
    std::optional<VariationFilters> filters;
    for (const auto& [name, module] : modules.modules) {
        Ref<FurnitureVariationInfo> variation = module->GetCachedVariation();
        if (!variation) {
            // The filters are made at the first module without a cached variation and then serve
            // the rest of this call.
            if (!filters) filters = Backward::GetFilterByFurniture(Domain<Furniture>());
            variation = module->GetVariation(&*filters);
        }
        const Ref<Furniture> part = variation ? variation->CreateFurniture() : nullptr;
        // A module that yields no plain furniture is left out, and the modules within it too, as
        // the recursion below is skipped.
        if (!part || !IsPlainFurniture(*part)) continue;
        auto place = SceneObject::Create(name, asset_.Get());
        place->SetLocalPosition(module->position);
        place->SetLocalEuler(module->rotation);
        place->SetLocalScale(module->scale);
        // The part gets this controller's parent as its own, not this controller, though its
        // wrapper lies below this one's.
        if (const auto controller = Create(factory, part, place.Get(), parent)) {
            // The part's wrapper is set to neutral values, as `place` above it already carries the
            // module's position, turn and scale; anything left here would be added to them.
            controller->Owner().SetLocalPosition(Vec3(0));
            controller->Owner().SetLocalRotation(kNoTurn);
            controller->Owner().SetLocalScale(Vec3(1));
        }
        CreateModules(factory, parent, *module);
    }
}

void AbstractController::Dispose() {
    // The flag is set before anything else, because destroying the wrapper at the end can lead
    // back here through Destroyed().
    if (std::exchange(isDisposed_, true)) return;
    // Keeps the controller alive until the method is done, even if the steps below drop the last
    // other reference to it.
    const Ref<AbstractController> self(this);
    if (isSelected_) {
        // Cleared before the selection is told, so that whoever is asked meanwhile already sees it
        // as not selected.
        isSelected_ = false;
        if (SelectionManager* selection = EditorHelper::Selection()) selection->SetIsSelected(domain_, this, false);
    }
    SceneUpdates::Remove(*this);
    changing_.End();
    // Nothing is found when Create() failed before Attach(). The last controller of an object
    // takes the entry with it, so the table doesn't keep keys of objects that may be gone.
    const auto found = ByObject().find(domain_.Raw());
    if (found != ByObject().end()) {
        std::erase(found->second, this);
        if (found->second.empty()) ByObject().erase(found);
    }
    Owner().Destroy();
}

// Leads an end that begins at the scene object to the same cleanup as a direct Dispose().
void AbstractController::Destroyed() { Dispose(); }

// Gives controllers in the order in which they were attached, so For() finds the oldest that fits.
// The list is the live one: creating or disposing a controller of the same object changes it, so
// copy it before a loop that does so.
const std::vector<AbstractController*>& AbstractController::AllFor(const Object* object) {
    static const std::vector<AbstractController*> kNone;
    const auto found = ByObject().find(object);
    return found == ByObject().end() ? kNone : found->second;
}

// ---- Following the plan ------------------------------------------------------------------------------------------

void AbstractController::SetDirty() {
    // Ten changes in a row queue the controller once; the flag stays set until the update has been
    // dealt with.
    if (isDisposed_ || std::exchange(isDirty_, true)) return;
    SceneUpdates::SetDirty(*this);
}

void AbstractController::OnDomainUpdate() {
    if (isDisposed_) return;
    DomainUpdate();
    if (RefreshesMarkersWhen() & SizesChange) UpdateMarkersLater();
}

void AbstractController::UpdateMarkersLater() {
    if (isDisposed_ || std::exchange(isMarkerRefreshDue_, true)) return;
    SceneUpdates::RefreshMarkers(*this);
}

// ---- What is seen ------------------------------------------------------------------------------------------------

void AbstractController::SetVisible(bool visible) {
    // The same answer is passed over, unless isForced_ says that the renderers must be set
    // although isVisible_ hasn't changed.
    if (visible == isVisible_ && !isForced_) return;
    isVisible_ = visible;
    HideShowObject(Owner(), IsShown());
    if (EditorHelper::IsLoaded()) UpdateMarkers();
    VisibleChanged.Raise(*this);
}

void AbstractController::SetParentVisible(bool visible) {
    // isVisible_ keeps its own answer while the parent hides the object, so the object comes back
    // as it was. As that value doesn't change here, SetVisible() has to be forced.
    if (visible == isParentVisible_) return;
    isParentVisible_ = visible;
    isForced_ = true;
    SetVisible(isVisible_);
    isForced_ = false;
}

// A renderer stays on one of the two ways for good: hiding moves the others between On and Only,
// never to Off, so showing them again can tell which kind they are. Child controllers are left
// out, and the recursion names this class, so an override isn't called again for every object
// below.
void AbstractController::HideShowObject(SceneObject& object, bool visible) {
    for (const auto& component : object.Components()) {
        auto* renderer = dynamic_cast<MeshRenderer*>(component.Get());
        if (!renderer) continue;
        // What never casts a shadow is simply switched off.
        if (renderer->Shadows() == ShadowMode::Off) renderer->SetEnabled(visible);
        else renderer->SetShadows(visible ? ShadowMode::On : ShadowMode::Only);
    }
    for (const auto& child : object.Children())
        if (!child->Get<AbstractController>()) AbstractController::HideShowObject(*child, visible);
}

bool AbstractController::IsShownIn2D() const {
    return parentLevel_ && parentLevel_->Domain() == EditorHelper::ViewedLevel();
}

// With level 1 in view, levels 0 and 1 are shown and level 2 isn't. An object without a level is
// always shown, as is everything while the viewed level has no controller.
bool AbstractController::IsShownIn3D() const {
    const Ref<Level> viewed = EditorHelper::ViewedLevel();
    const auto* controller = For<LevelController>(viewed.Get());
    return !parentLevel_ || !controller || parentLevel_->LevelIndex() <= controller->LevelIndex();
}

void AbstractController::UpdateVisibleState(bool force) {
    if (isDisposed_) return;
    // Must exist before the questions below are asked, as its slack is read after they are
    // answered.
    Viewpoint::Notes notes;
    isForced_ = force;
    if (EditorHelper::Is2D()) SetVisible(IsShownIn2D());
    else if (EditorHelper::Is3D()) SetVisible(IsShownIn3D());
    isForced_ = false;
    // SetVisible() raises an event whose receivers may have disposed the controller, hence the
    // second check.
    if (!isDisposed_ && AsksOnlyViewpoint()) SceneUpdates::AskAgainAfter(*this, notes.slack);
}

// ---- Selection ---------------------------------------------------------------------------------------------------

void AbstractController::SetIsSelected(bool selected) {
    SelectionManager* selection = EditorHelper::Selection();
    if (!selection) return;
    // The selection manager is told first, as it decides which controller is active. With several
    // controllers for one object, only the active one goes on to be marked as selected.
    selection->SetIsSelected(domain_, this, selected);
    if (selected && selection->ActiveController() != this) return;
    const bool wasSelected = std::exchange(isSelected_, selected);
    // Without force, only a real change draws anything. With it, a selected object that stays
    // selected is hidden and shown again, and one that stays unselected is just hidden.
    const bool isForced = ForceProcessSelection(wasSelected, selected);
    if ((wasSelected && !selected) || isForced) HideSelection();
    if ((!wasSelected && selected) || (isForced && selected)) ShowSelection();
}

// Decides whether this object is the selected one. After a click on module furniture only that
// part is; otherwise another active controller rules this one out. Without either, the clicked
// object counts, but where nothing or a room was clicked, the new value of the selection does.
void AbstractController::SelectionChanged(const SelectionChange& change) {
    const auto clicked = change.clicked.As<Furniture>();
    const auto* variation = clicked ? clicked->Info() : nullptr;
    const auto active = EditorHelper::Selection()->ActiveController();
    if (variation && variation->item && variation->item->IsModuleFurniture()) SetIsSelected(change.clicked == domain_);
    else if (active && active != this) SetIsSelected(false);
    else SetIsSelected((!change.clicked || change.clicked.As<Room>() ? change.newValue : change.clicked) == domain_);
}

// ---- The model ---------------------------------------------------------------------------------------------------

void AbstractController::SetAsset(Ref<SceneObject> asset, Ref<Bundle> assets, const Box& bounds, Quat rotation,
                                  Vec3 scale) {
    const Ref<SceneObject> before = std::exchange(asset_, std::move(asset));
    // The wrapper serves as asset for what has no model, and it must survive the exchange; so must
    // an asset that is set once more.
    if (before && before != asset_ && before != &Owner()) before->Destroy();
    assets_ = std::move(assets);
    SetInitialBounds(bounds);
    initialRotation_ = rotation, initialScale_ = scale;
    // The highlight belonged to the former model and is drawn for the new one.
    if (isSelected_) ShowSelection();
    AssetChanged();
    OnDomainUpdate();
}

void AbstractController::AssetChanged() {
    if (SelectionManager* selection = EditorHelper::Selection(); selection && selection->GetClicked() == domain_)
        SelectionChanged({nullptr, selection->Get(), selection->GetClicked()});
    // Several changes of the model before the check ask for it only once.
    if (!std::exchange(isCheckDue_, true)) SceneUpdates::CheckVisibility(*this);
}

// ---- Sizes -------------------------------------------------------------------------------------------------------

Vec3 AbstractController::DomainScale() const {
    const auto furniture = domain_.As<Furniture>();
    return furniture ? furniture->Scale() : Vec3(1);
}

// The scale is given along the item's axes but the bounds lie in the model's, so it is first
// turned back by the model's own rotation. For a model with a quarter turn about the vertical, a
// doubled width acts on the model's depth.
Box AbstractController::GetDimensions(std::optional<Vec3> domainScale) const {
    const Vec3 scale = VectorUtils::RotateAbsolute(domainScale.value_or(DomainScale()), glm::inverse(initialRotation_));
    return SceneObjectFactory::GetDimensions(initialBounds_, initialRotation_, scale);
}

std::array<Vec3, 8> AbstractController::GetBoxVertices(std::optional<Vec3> position,
                                                       std::optional<Vec3> domainScale) const {
    const Vec3 place = position.value_or(Owner().Position());
    auto corners = SceneObjectFactory::GetBoxVertices(place, Owner().Rotation(), 0, GetDimensions(domainScale));
    // A mirrored model lies on the other side of its origin, so the box is shifted sideways. The
    // shift is 0 when the box is centred, as the right and left corners are then equally far from
    // the origin.
    if (asset_ && asset_->LocalScale().x < 0) {
        const float shift = 2 * (glm::distance(place, corners[0]) - glm::distance(place, corners[3]));
        const Vec3 left = FromEuler(0, Owner().LocalEuler().y, 0) * -kRight;
        for (Vec3& corner : corners) corner += left * shift;
    }
    return corners;
}

Vec3 AbstractController::GetBoxCenter(std::optional<Vec3> domainScale) const {
    const auto corners = GetBoxVertices({}, domainScale);
    // Corners 0 and 7 are opposite ends of a diagonal, so the middle between them is the centre,
    // however the box is turned.
    return (corners[0] + corners[7]) * .5f;
}

Vec3 AbstractController::GetUserDimensions() const {
    return domain_.As<Furniture>() ? GetDimensions().Size() + GetUserDimensionsDelta() * glm::abs(DomainScale())
                                   : Vec3(0);
}

// What must be added to the model's size at scale 1 to get the catalog's. The diagonals are
// compared: 1.0 against 0.8 is near enough and the catalog wins; 1.0 against 0.6 is below 0.7, so
// the model's own size is kept, except for curtains and multiproduct variations.
Vec3 AbstractController::GetUserDimensionsDelta() const {
    const auto furniture = domain_.As<Furniture>();
    const auto* variation = furniture ? furniture->Info() : nullptr;
    if (!variation || !variation->item) return Vec3(0);
    const FurnitureInfo& item = *variation->item;
    const Vec3 catalog = VectorUtils::RotateAbsolute(item.Size(), item.rotation), model = GetInitialSize();
    const auto [shorter, longer] = std::minmax({glm::length(catalog), glm::length(model)});
    const bool isCatalogRight = shorter >= longer * .7f || item.IsCurtains() || item.IsMultiproductVariation();
    return isCatalogRight ? catalog - model : Vec3(0);
}

void AbstractController::SetUserDimensions(Vec3 size) {
    if (!domain_.As<Furniture>()) return;
    // Turns typed sizes into model sizes, the reverse of GetUserDimensions(). If the model is 0.78
    // wide and the catalog says 0.8, a typed 1.6 becomes 1.56, which SetDimensions() makes a scale
    // of 2; read back, 1.56 + 0.02 * 2 gives 1.6 again.
    const Vec3 initial = GetInitialSize(), shown = initial + GetUserDimensionsDelta();
    for (int i = 0; i < 3; i++)
        if (shown[i] != 0) size[i] *= initial[i] / shown[i];
    SetDimensions(size);
}

void AbstractController::SetDimensions(Vec3 size) {
    const auto furniture = domain_.As<Furniture>();
    if (!furniture) return;
    const Vec3 initial = GetInitialSize();
    // An axis in which the model has no extent keeps the scale 1, as nothing could be divided
    // there.
    Vec3 scale(1);
    for (int i = 0; i < 3; i++)
        if (initial[i] != 0) scale[i] = size[i] / initial[i];
    // Sizes have no sign, so the mirroring is taken from the old scale: a width doubled at -1
    // gives -2.
    if (furniture->Scale().x < 0) scale.x = -scale.x;
    furniture->SetScale(scale);
}

std::vector<Vec3> AbstractController::GetScreenPoints(bool, bool) const {
    const auto corners = GetBoxVertices();
    return {corners.begin(), corners.end()};
}

Rect AbstractController::GetScreenBounds(bool withRotateMarkers, bool withMoveMarkers) const {
    return SceneObjectFactory::GetScreenBounds(GetScreenCenter(), GetScreenPoints(withRotateMarkers, withMoveMarkers));
}

void AbstractController::LogDisposedError(const char* operation) const {
    // Calls that arrive after the project was closed are not reported.
    if (EditorHelper::OpenProject())
        ErrorHelper::LogError(Concat("controller is disposed in \"", operation, ", type:", ClassName(*this)));
}

}  // namespace app
