#pragma once

#include <array>
#include <functional>
#include <memory>
#include <vector>

#include "engine/base/Maths.h"

namespace engine {
class SceneObject;
}

namespace app {

class BasePlainController;
class DraggableFurnitureController;

// What is drawn around a selected item to measure or change it: distances to its neighbours, handles. Each kind is made
// by the tool that knows it; until a tool has said how, there are none.
class AbstractMarkers {
public:
    enum Kind { Distance, Resize, Rotate, Move, Count };
    using Factory = std::function<std::unique_ptr<AbstractMarkers>(DraggableFurnitureController&)>;
    // For all controllers that are built from now on.
    static void Use(Kind kind, Factory factory) { Factories()[kind] = std::move(factory); }
    static std::unique_ptr<AbstractMarkers> Make(Kind kind, DraggableFurnitureController& controller) {
        const Factory& factory = Factories()[kind];
        return factory ? factory(controller) : nullptr;
    }

    // The metres at that point which cover half an inch of the screen, and those that a marker covers.
    static float CameraScale(engine::Vec3 position);
    static float GetMarkerSize(engine::Vec3 position) { return CameraScale(position) * .65f; }

    // The knobs that turn and move the selection, which nothing else may cover.
    static std::vector<const engine::SceneObject*> ShownKnobs();

    virtual ~AbstractMarkers() = default;
    // The item has been selected. They ask its controller whether they are wanted, now and at every update.
    virtual void Show() = 0;
    // On the surface that the item is being dragged over; none: where they are.
    virtual void Update(BasePlainController* dragPlain) = 0;
    virtual void Hide() = 0;
    virtual bool IsDragging() const { return false; }
    // A touch at these pixels takes one of its handles.
    virtual bool ContainPoint(engine::Vec2 /*pixels*/) const { return false; }

private:
    static std::array<Factory, Count>& Factories() {
        static auto* factories = new std::array<Factory, Count>();
        return *factories;
    }
};

}  // namespace app
