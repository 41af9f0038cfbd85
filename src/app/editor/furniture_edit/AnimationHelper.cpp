/*
 * Plays the coming, going and sliding of items as coroutines that advance by fixed steps. Growing
 * and shrinking share one scaling routine. An exploding item is split at its colliders into parts
 * that fly by a small simulation of their own and shrink through that same routine at the end.
 * Objects can vanish during a wait, so references are tested again before they are used. A
 * screenshot doesn't wait for an animation: handlers kept in the coroutine frames bring the item
 * to its final state at once, or hide the copy of a removed one.
 */
#include "app/editor/furniture_edit/AnimationHelper.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/Screenshot.h"
#include "document/core/Easing.h"
#include "document/model/Opening.h"
#include "engine/base/Clock.h"
#include "engine/base/Frame.h"
#include "engine/canvas/EventSystem.h"
#include "engine/physics/Colliders.h"

namespace app {

namespace {

// From 0 to 1, for an animation that began then.
float Progress(double start) {
    // The cap matters on a late step: .52 seconds after the start would give 1.04, past the end of
    // the curve.
    return Easing::InOut(Easing::Quint, 0, 1,
                         std::min(1.f, float(Frame::Now() - start) / AnimationHelper::AnimationTime));
}

bool IsOver(double start) { return Frame::Now() > start + AnimationHelper::AnimationTime; }

// A part of one kilogram, which meets nothing but the floor.
class Splinter {
public:
    // Each Step advances the flight by this much, so it looks right only while NextFixedStep waits
    // equally long.
    static constexpr float kStep = .02f;  // seconds

    // The blast is somewhere near the part, and pushes for one step as if it came from further below.
    explicit Splinter(BoxCollider& body) : body_(&body) {
        // The blast is less than .87 metres away, well within kRadius, so the force stays positive
        // and the push always leads upwards. With a force of 300 and the blast half a metre off,
        // one kilogram gets 300 * .75 * .02 = 4.5 metres a second.
        constexpr float kRadius = 2, kBelow = 4;
        const Vec3 toBlast{Random::NextFloat() - .5f, Random::NextFloat() / 2, Random::NextFloat() - .5f};
        const float force = float(300 + Random::Next(200)) * (1 - glm::length(toBlast) / kRadius);
        speed_ = Normalized(kUp * kBelow - toBlast) * force * kStep;
        spin_ = glm::cross(toBlast, speed_);
    }

    SceneObject* Object() const { return body_ ? &body_->Owner() : nullptr; }

    void Step(float floor) {
        if (!body_) return;
        SceneObject& part = body_->Owner();
        speed_.y -= 9.81f * kStep;
        part.SetRotation(TurnAbout(Normalized(spin_), ToDegrees(glm::length(spin_) * kStep)) * part.Rotation());
        part.SetPosition(part.Position() + speed_ * kStep);
        // Measured after the turn and the move, since turning alone can push a corner below the
        // floor.
        const float sunk = floor - body_->WorldBounds().min.y;
        if (sunk <= 0) return;
        part.SetPosition(part.Position() + kUp * sunk);
        // Only a falling part bounces: 3 metres a second down become .9 up. Without the test, one
        // that already rises would be thrown down again.
        if (speed_.y < 0) speed_ *= Vec3(.6f, -.3f, .6f), spin_ *= .6f;
    }

private:
    Ref<BoxCollider> body_;
    Vec3 speed_, spin_;  // metres and radians a second
};

}  // namespace

Routine AnimationHelper::ShowAdded(Ref<AbstractController> controller) {
    if (!controller || controller->IsDisposed() || controller->Domain().As<Opening>()) co_return;
    co_await AnimateScaleFunc(Ref<SceneObject>(&controller->Owner()), true);
    if (controller) controller->OnDomainUpdate();  // what was drawn for it meanwhile has grown with it
}

Routine AnimationHelper::ShowRemoved(Ref<AbstractController> controller, bool explodes) {
    if (controller->Domain().As<Opening>()) co_return;
    // Destroys the copy however the routine ends, also if its frame is dropped during a wait.
    struct Copy {
        Ref<SceneObject> object;
        ~Copy() {
            if (object) object->Destroy();
        }
    } copy{controller->Owner().Clone()};
    // Declared after the copy, so it goes first: its handler refers to the copy.
    const auto hiding = Screenshot::Taking.Subscribe([&copy] {
        if (copy.object) copy.object->SetActive(false);
    });
    // What is needed of the controller is read before the first wait, as the item may be gone
    // after it.
    const float floor = controller->ParentLevel()->GetAltitude();
    const auto item = controller->Domain().As<Furniture>();
    const auto shadow = item && item->Info() ? copy.object->Find(MaterialUtils::GetShadowName(*item->Info())) : nullptr;
    if (explodes && shadow) shadow->Destroy();
    if (explodes) co_await Explode(copy.object, floor);
    else co_await AnimateScaleFunc(copy.object, false);
}

Routine AnimationHelper::AnimateScaleFunc(Ref<SceneObject> object, bool isAdd) {
    if (!object) co_return;
    // An object of scale 2 grows from 1 to 2, or shrinks from 2 to .1.
    const Vec3 own = object->LocalScale(), from = isAdd ? own * AddScale : own, to = isAdd ? own : own * RemoveScale;
    bool isOver = false;
    const auto ending = Screenshot::Taking.Subscribe([&] {
        if (object) object->SetLocalScale(to);
        isOver = true;
    });
    for (const double start = Frame::Now(); !isOver && !IsOver(start);) {
        object->SetLocalScale(glm::mix(from, to, Progress(start)));
        co_await NextFixedStep();
        if (!object) co_return;
    }
    // The loop's last pass can fall short of the end, so the exact size is set here.
    object->SetLocalScale(to);
    // Leaves that size in place for a frame before the caller goes on, perhaps to destroy the
    // object.
    co_await NextFrame();
}

Routine AnimationHelper::SlideFrom(Ref<DraggableFurnitureController> item, Point from) {
    const double start = Frame::Now();
    bool isOver = false;
    const auto ending = Screenshot::Taking.Subscribe([&] {
        if (item && !item->IsDisposed()) item->ShowAt({});
        isOver = true;
    });
    do {
        // Read anew at each step, so the slide still ends at the right place if the item's own
        // changes meanwhile.
        ItemPlacement place = item->DomainPlacement();
        place.point = from + Progress(start) * (place.point - from);
        item->ShowAt(place);
        item->UpdateMarkersLater();
        co_await NextFixedStep();
        if (!item || item->IsDisposed()) co_return;
    } while (!isOver && !IsOver(start) && EventSystem::PointersDown() == 0);
    item->ShowAt({});
    item->UpdateMarkersLater();
}

Routine AnimationHelper::Explode(Ref<SceneObject> object, float floor) {
    std::vector<Splinter> splinters;
    for (BoxCollider* body : object->GetAllBelow<BoxCollider>()) splinters.emplace_back(*body);
    if (splinters.empty()) co_return co_await AnimateScaleFunc(object, false);

    // Captures nothing: a coroutine's frame keeps its parameters, but a lambda's captures stay in
    // the lambda object.
    const auto fly = [](std::vector<Splinter>* all, float floor, float seconds) -> Routine {
        for (const double end = Frame::Now() + seconds; Frame::Now() < end;) {
            co_await NextFixedStep();
            for (Splinter& each : *all) each.Step(floor);
        }
    };
    co_await fly(&splinters, floor, 1);
    // Started without waiting, so that all parts shrink together while the second flight keeps
    // them falling.
    for (const Splinter& each : splinters)
        StartRoutine(RoutineHost(), AnimateScaleFunc(Ref<SceneObject>(each.Object()), false));
    co_await fly(&splinters, floor, AnimationTime);
}

}  // namespace app
