#pragma once

#include <functional>

#include "app/editor/scene/AbstractController.h"

namespace app {

// What a controller shows. One object of the plan may be shown in two ways: a wall stands in the room, and is an
// outline with handles in the plan.
enum class Shown {
    Building,
    Level,
    Room,
    Floor,
    Ceiling,
    Wall,
    WallInPlan,
    WallSide,
    Opening,
    FloorFurniture,
    CeilingFurniture,
    WallFurniture,
    Plinth,  // also a ceiling moulding
    Blueprint,
    Count
};

// Which class shows what. A folder with controllers names them at start-up, in editor/RegisterControllers.cpp; whoever
// creates a controller needs to know only what it is to show.
class Controllers {
public:
    template <class T>
    static void Use(Shown what) {
        factories_[size_t(what)] = AbstractController::FactoryOf<T>();
    }

    // See AbstractController::Create. None, without a word, for what nobody shows.
    static Ref<AbstractController> Create(Shown what, Ref<DomainObject> object, SceneObject* place,
                                          AbstractController* parent, const AbstractController::Loaded& loaded = {});

private:
    static inline AbstractController::Factory factories_[size_t(Shown::Count)] = {};
};

// Call it once, before the first project is opened.
void RegisterControllers();

}  // namespace app
