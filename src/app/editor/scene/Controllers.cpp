/*
 * Looks up the factory registered for a kind of view and creates the controller with it, or
 * returns null without one.
 */
#include "app/editor/scene/Controllers.h"

namespace app {

Ref<AbstractController> Controllers::Create(Shown what, Ref<DomainObject> object, SceneObject* place,
                                            AbstractController* parent, const AbstractController::Loaded& loaded) {
    const auto factory = factories_[size_t(what)];
    return factory ? AbstractController::Create(factory, std::move(object), place, parent, loaded) : nullptr;
}

}  // namespace app
