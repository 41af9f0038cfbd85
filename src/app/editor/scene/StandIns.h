#pragma once

#include "app/editor/scene/BasePlainController.h"
#include "app/editor/scene/CollectionController.h"
#include "app/editor/scene/WallFrame.h"

namespace app {

// The least that shows an object in 3D. Each serves until the folder that knows more about its kind brings its own controller.

// An item on whatever surface its parent shows.
class SimpleFurnitureController : public AbstractController {
public:
    void DomainUpdate() override;
};

// A face of a wall, for what hangs on it. Its wall draws it.
class SimpleWallSideController : public BasePlainController {
public:
    Vec3 Normal() const override;
    Point ProjectTo2D(Vec3 world) const override;
    Vec3 ProjectTo3D(Point point) const override;
    std::vector<Vec3> Shape() const override;
    void DomainUpdate() override;
    void Dispose() override;

protected:
    void Build(AbstractController* parent) override;

private:
    const Wall& GetWall() const { return Parent()->Domain<Wall>(); }

    std::unique_ptr<CollectionController> openings_, furniture_;
};

// A wall as boxes around its openings.
class SimpleWallController : public AbstractController {
public:
    void DomainUpdate() override;
    void Dispose() override;

protected:
    void Build(AbstractController* parent) override;

private:
    std::vector<Ref<AbstractController>> sides_;
    std::vector<Subscription> openings_;
};

}  // namespace app
