#pragma once

#include "app/editor/scene/AbstractController.h"
#include "document/model/AbstractPlain.h"

namespace app {

class AbstractRoomController;

// Shows a flat surface that carries furniture: a floor, a ceiling or a face of a wall. What lies on it has its place in
// the surface's own 2D frame; this goes from there to the world and back.
class BasePlainController : public AbstractController {
public:
    AbstractPlain& Plain() const { return Domain<AbstractPlain>(); }
    // The room or level that the surface belongs to.
    virtual AbstractRoomController* ParentRoom() const;

    // From the room into the surface: down for a floor, up for a ceiling.
    virtual Vec3 Normal() const = 0;
    // Faces the room: distances are positive inside.
    engine::Plane Plane() const { return engine::Plane::Through(Owner().Position(), -Normal()); }
    virtual Point ProjectTo2D(Vec3 world) const = 0;
    virtual Vec3 ProjectTo3D(Point point) const = 0;
    Vec3 ProjectToSurface(Vec3 world) const;
    // In the world.
    virtual std::vector<Vec3> Shape() const = 0;
    virtual Vec3 Center3() const { return ProjectTo3D(Plain().Center()); }
    virtual document::Size Size() const { return Plain().Size(); }
    // That is seen, square metres.
    virtual float Area() const { return Size().Square(); }

    // The part that carries the surface's mesh, named "FRONT_SIDE"; the ceiling's is its wrapper.
    SceneObject* FrontSide() const { return frontSide_.Get(); }

protected:
    Vec3 GetScreenCenter() const override { return Center3(); }

    Ref<SceneObject> frontSide_;
};

}  // namespace app
