/*
 * Keeps the tree of scene objects, works out their places and activity, and calls their
 * components. World matrices are made when read: a write marks the object and the children that
 * had read theirs as old, and the next read builds them anew from the parent down. Activity goes
 * the other way, pushed down the tree as soon as a switch or a parent changes. Components join
 * through Attach() and are started and stepped by the phases of the frame. Changes to the tree go
 * through Leave(), which needs PlaceChanged() after it if the object lives on.
 */
#include "engine/scene/SceneObject.h"

#include <algorithm>

#include "engine/base/Frame.h"
#include "engine/base/Log.h"

namespace engine {

namespace {

// Never deleted, so the list can still be used while other statics are destroyed at exit.
std::vector<Ref<SceneObject>>& AllRoots() {
    static auto* roots = new std::vector<Ref<SceneObject>>();
    return *roots;
}

}  // namespace

// Calls the components' callbacks in their phases of the frame.
class ComponentCalls {
public:
    static ComponentCalls& Instance() {
        static auto* calls = new ComponentCalls();
        return *calls;
    }

    // Whatever the callbacks, the component first waits in notStarted_; the lists for the phases
    // hold it only weakly.
    void Add(Component* component, int callbacks) {
        notStarted_.push_back(component);
        if (callbacks & Component::CallsStep) step_.components.emplace_back(component);
        if (callbacks & Component::CallsLateStep) lateStep_.components.emplace_back(component);
        if (callbacks & Component::CallsFixedStep) fixedStep_.components.emplace_back(component);
    }

private:
    struct List {
        void (Component::*callback)();
        std::vector<WeakRef<Component>> components;  // in the order they were added
    };

    ComponentCalls() {
        const auto on = [this](Frame::Phase phase, List& list) {
            // The references to the lists stay valid because the one instance is never deleted.
            // Each phase starts the waiting components first, so Started() comes before a
            // component's first step.
            subscriptions_.push_back(Frame::On(phase).Subscribe([this, &list] {
                Start();
                Call(list);
            }));
        };
        on(Frame::Phase::Fixed, fixedStep_), on(Frame::Phase::Step, step_), on(Frame::Phase::Late, lateStep_);
    }

    void Start() {
        // Takes the list away first: components added by a Started() land in the new one and wait
        // for the next phase, as do those that are still inactive.
        for (const auto& component : std::exchange(notStarted_, {})) {
            if (!component) continue;
            if (component->IsActive()) {
                component->isStarted_ = true;
                Guarded(ClassName(component), [&] { component->Started(); });
            } else {
                notStarted_.push_back(component);
            }
        }
    }

    static void Call(List& list) {
        std::erase_if(list.components, [](const auto& each) { return !each; });
        // By index, for a call may add more. Those aren't started yet and wait for the next frame.
        for (size_t i = 0; i < list.components.size(); i++) {
            // The strong reference keeps the component in memory during its own call, even if it
            // destroys itself there.
            const Ref<Component> component = list.components[i].Lock();
            if (component && component->isStarted_ && component->IsActive())
                Guarded(ClassName(component), [&] { (component.Get()->*list.callback)(); });
        }
    }

    std::vector<Ref<Component>> notStarted_;
    List step_{&Component::Step}, lateStep_{&Component::LateStep}, fixedStep_{&Component::FixedStep};
    std::vector<Subscription> subscriptions_;
};

// ---- Tree ------------------------------------------------------------------------------------------------------

Ref<SceneObject> SceneObject::Create(std::string name, SceneObject* parent) {
    auto object = Make<SceneObject>(std::move(name));
    object->parent_ = parent;
    // Siblings() goes by parent_, which must be set before.
    object->Siblings().push_back(object);
    // Set directly, for there are no components yet to tell. Below a template the new object is
    // inactive too.
    object->isActiveInHierarchy_ = !parent || parent->isActiveInHierarchy_;
    return object;
}

SceneObject::~SceneObject() = default;

const std::vector<Ref<SceneObject>>& SceneObject::Roots() { return AllRoots(); }

Ref<SceneObject> SceneObject::FindInScene(std::string_view name) {
    for (const auto& root : AllRoots())
        if (auto found = root->Find(name)) return found;
    return nullptr;
}

void SceneObject::DestroyAll() {
    // A copy, because each root takes itself out of the list while it is destroyed.
    const auto roots = AllRoots();
    for (const auto& root : roots) root->Destroy();
}

std::vector<Ref<SceneObject>>& SceneObject::Siblings() const { return parent_.Raw() ? parent_->children_ : AllRoots(); }

// Takes the object out of its siblings and out of the parent's upToDate_, which holds plain
// pointers. parent_ stays as it was, and the list may have held the last reference, so callers
// that go on keep one of their own.
void SceneObject::Leave() {
    TellPlacer();
    if (parent_.Raw()) std::erase(parent_->upToDate_, this);
    auto& siblings = Siblings();
    const auto self =
        std::find_if(siblings.begin(), siblings.end(), [this](const auto& each) { return each.Raw() == this; });
    if (self != siblings.end()) siblings.erase(self);
}

void SceneObject::TellPlacer() {
    if (placer_) placer_->ObjectChanged();
}

void SceneObject::OnDestroy() {
    Leave();
    // With children_ emptied first, the children find nothing to erase when they leave, and the
    // loop isn't disturbed.
    const auto children = std::exchange(children_, {});
    for (const auto& child : children) child->Destroy();
    // Not taken out before: a component that is dying may still ask for the others.
    const auto components = components_;
    for (const auto& component : components) component->Destroy();
    components_.clear();
}

void SceneObject::SetParent(SceneObject* parent, bool keepWorldPlace) {
    // IsBelow() is true for the object itself, so this refuses both a circle and being one's own
    // parent.
    if (IsDestroyed() || (parent && (parent->IsDestroyed() || parent->IsBelow(*this)))) return;
    const Ref<SceneObject> self(this);
    // Read before Leave(), for WorldMatrix() may enter the object in the upToDate_ of the old
    // parent.
    const Vec3 position = Position(), scale = WorldScale();
    const Quat rotation = Rotation();
    Leave();
    parent_ = parent, isTemplate_ = false;
    Siblings().push_back(self);
    if (keepWorldPlace) {
        const Vec3 above = parent ? parent->WorldScale() : Vec3(1);
        // A world scale of 6 below a parent of 2 becomes a local 3. Below a scale of 0 nothing
        // could restore it, so the world value is taken as it is.
        for (int i = 0; i < 3; i++) scale_[i] = above[i] != 0 ? scale[i] / above[i] : scale[i];
        SetRotation(rotation);
        SetPosition(position);
    }
    PlaceChanged();
    TellPlacer();
    UpdateActive();
}

void SceneObject::LeaveScene() {
    const Ref<SceneObject> self(this);
    Leave();
    parent_ = nullptr, isTemplate_ = true;
    PlaceChanged();
    UpdateActive();
}

bool SceneObject::IsBelow(const SceneObject& ancestor) const {
    for (const SceneObject* object = this; object; object = object->parent_.Raw())
        if (object == &ancestor) return true;
    return false;
}

int SceneObject::SiblingIndex() const {
    const auto& siblings = Siblings();
    return int(std::find_if(siblings.begin(), siblings.end(), [this](const auto& each) { return each.Raw() == this; }) -
               siblings.begin());
}

void SceneObject::SetSiblingIndex(int index) {
    if (IsDestroyed()) return;
    const Ref<SceneObject> self(this);
    Leave();
    auto& siblings = Siblings();
    // The size is taken after leaving, so the index counts without the object: of A, B, C, moving
    // A to 2 gives B, C, A. A larger index is clamped to the end.
    siblings.insert(siblings.begin() + std::clamp(index, 0, int(siblings.size())), self);
    // Needed though the object hasn't moved: Leave() took it off the parent's upToDate_, and with
    // a matrix still marked as fresh it would miss later moves of the parent.
    PlaceChanged();
    TellPlacer();
}

void SceneObject::SetAsLastSibling() { SetSiblingIndex(int(Siblings().size())); }

Ref<SceneObject> SceneObject::Find(std::string_view name) const {
    if (name_ == name) return const_cast<SceneObject*>(this);
    for (const auto& child : children_)
        if (auto found = child->Find(name)) return found;
    return nullptr;
}

Ref<SceneObject> SceneObject::Clone(SceneObject* parent) const {
    auto copy = Create(name_, parent ? parent : parent_.Get());
    copy->tag_ = tag_;
    copy->layer_ = layer_;
    copy->position_ = position_, copy->rotation_ = rotation_, copy->scale_ = scale_;
    // Inactive while it is put together, so that nothing starts half-made.
    copy->isActive_ = false;
    // Brings the hierarchy flag down as well, so that the children cloned below start out
    // inactive. The SetActive() at the end then wakes the whole copy at once, if the original is
    // switched on.
    copy->UpdateActive();
    const auto components = components_;
    for (const auto& component : components) component->CopyTo(*copy);
    const auto children = children_;
    for (const auto& child : children) child->Clone(copy.Get());
    copy->SetActive(isActive_);
    return copy;
}

// ---- Switches --------------------------------------------------------------------------------------------------

void SceneObject::SetActive(bool active) {
    if (isActive_ == active) return;
    isActive_ = active;
    TellPlacer();
    UpdateActive();
}

// Goes further down only where the result flips, since the children depend on nothing else above
// them. The flag is set before they are asked, as they read it. The lists are copied because
// callbacks may change them.
void SceneObject::UpdateActive() {
    const bool active = isActive_ && !isTemplate_ && (!parent_.Raw() || parent_->isActiveInHierarchy_);
    if (active == isActiveInHierarchy_) return;
    isActiveInHierarchy_ = active;
    const auto components = components_;
    for (const auto& component : components)
        if (component) component->NoticeActive();
    const auto children = children_;
    for (const auto& child : children)
        if (child) child->UpdateActive();
}

void SceneObject::SetLayer(int layer, bool withAllBelow) {
    if (layer_ != layer) {
        layer_ = int8_t(layer);
        // The layer counts as part of the place, so those who watch moves hear of it too.
        for (Component* component : moveWatchers_) component->Moved();
        TellPlacer();
    }
    if (!withAllBelow) return;
    for (const auto& child : children_) child->SetLayer(layer, true);
}

// ---- Place -----------------------------------------------------------------------------------------------------

Vec3 SceneObject::LocalPosition() const {
    // The placer is asked only while the matrix is old; its answer is kept in position_ until the
    // next change.
    if (placer_ && isMatrixOld_) position_ = placer_->PlaceInParent();
    return position_;
}

void SceneObject::SetLocalPosition(Vec3 position) {
    if (placer_) placer_->PutInParent(position);
    position_ = position;
    PlaceChanged();
}

void SceneObject::SetLocalRotation(Quat rotation) {
    rotation_ = glm::normalize(rotation);
    PlaceChanged();
    TellPlacer();
}

void SceneObject::SetLocalScale(Vec3 scale) {
    scale_ = scale;
    PlaceChanged();
    TellPlacer();
}

// Reading the parent's matrix first makes the whole chain above fresh. So a fresh object has fresh
// ancestors and stands in its parent's upToDate_, which is what PlaceChanged() relies on.
const Mat4& SceneObject::WorldMatrix() const {
    if (isMatrixOld_) {
        const Mat4 local = Placement(LocalPosition(), rotation_, scale_);
        matrix_ = parent_.Raw() ? parent_->WorldMatrix() * local : local;
        if (IsDestroyed()) return matrix_;  // nobody will tell it of moves any more
        isMatrixOld_ = false;
        if (parent_.Raw()) parent_->upToDate_.push_back(const_cast<SceneObject*>(this));
    }
    return matrix_;
}

void SceneObject::SetPosition(Vec3 position) {
    SetLocalPosition(parent_.Raw() ? parent_->ToLocal(position) : position);
}

// Multiplied from the turns themselves, since uneven scales would distort a rotation taken from
// the matrix.
Quat SceneObject::Rotation() const {
    Quat rotation = rotation_;
    for (const SceneObject* object = parent_.Raw(); object; object = object->parent_.Raw())
        rotation = object->rotation_ * rotation;
    return rotation;
}

void SceneObject::SetRotation(Quat rotation) {
    // Takes the parent's turn off: 120 degrees in the world below a parent turned by 90 about the
    // same axis leaves 30.
    SetLocalRotation(parent_.Raw() ? glm::inverse(parent_->Rotation()) * rotation : rotation);
}

Vec3 SceneObject::WorldScale() const {
    Vec3 scale = scale_;
    for (const SceneObject* object = parent_.Raw(); object; object = object->parent_.Raw()) scale *= object->scale_;
    return scale;
}

void SceneObject::SetPlacer(Placer* placer) {
    placer_ = placer;
    PlaceChanged();
}

void SceneObject::PlaceChanged() {
    // Where the matrix is old already, so are all below it, and everyone was told.
    if (isMatrixOld_) return;
    // Marked before anyone is told, so a watcher that reads the place in Moved() gets the new one.
    isMatrixOld_ = true;
    for (Component* component : moveWatchers_) component->Moved();
    // Taken out first, because a child that reads its matrix during the loop enters itself again.
    // In that case the new list is kept and the old memory is dropped.
    auto told = std::exchange(upToDate_, {});
    for (SceneObject* child : told) child->PlaceChanged();
    if (upToDate_.empty()) told.clear(), upToDate_ = std::move(told);  // keeps its memory
}

// ---- Components ------------------------------------------------------------------------------------------------

void SceneObject::Attach(Ref<Component> component, int callbacks) {
    // The owner must be known before any callback. Created() comes before the first
    // ActiveChanged(), and Started() only in a later phase.
    component->owner_ = this;
    components_.push_back(component);
    component->Created();
    component->NoticeActive();
    if (callbacks) ComponentCalls::Instance().Add(component.Get(), callbacks);
}

void Component::SetEnabled(bool enabled) {
    isEnabled_ = enabled;
    NoticeActive();
}

void Component::OnDestroy() {
    NoticeActive();
    Destroyed();
    // The watchers are plain pointers, so a dead component must not stay among them.
    std::erase(owner_->moveWatchers_, this);
    std::erase_if(owner_->components_, [this](const auto& each) { return each.Raw() == this; });
}

void Component::NoticeActive() {
    if (IsActive() == wasActive_) return;
    // Flipped before the call, so that a nested NoticeActive() doesn't report the same change
    // again.
    wasActive_ = !wasActive_;
    ActiveChanged();
}

// Adds an entry at each call; a component that calls twice hears of each move twice.
void Component::WatchMoves() { owner_->moveWatchers_.push_back(this); }

}  // namespace engine
