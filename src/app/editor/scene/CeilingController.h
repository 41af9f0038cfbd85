#pragma once

#include "app/editor/scene/BasePlainController.h"
#include "app/editor/scene/CollectionController.h"
#include "document/model/Ceiling.h"

namespace app {

// Shows the ceiling of a room, seen from below, with the lamps that hang from it. Its 2D frame is the plan mirrored in
// x: a point (X, Y) lies at (-X, height, Y). A level's own ceiling carries lamps but is never seen.
class CeilingController : public BasePlainController {
public:
    CollectionController& Furniture() const { return *furniture_; }
    // In the world.
    float GetYPosition() const;

    Vec3 Normal() const override { return kUp; }
    Point ProjectTo2D(Vec3 world) const override { return {-world.x, world.z}; }
    Vec3 ProjectTo3D(Point point) const override { return {-point.X, GetYPosition(), point.Y}; }
    std::vector<Vec3> Shape() const override;
    Vec3 Center3() const override;

    void DomainUpdate() override;
    void Dispose() override;
    // With all its lamps. What else hangs there is also seen in the open air.
    void SetVisible(bool visible) override;
    // Without a shadow: who looks into a room from above sees it in the sun.
    void HideShowObject(SceneObject& object, bool visible) override;
    bool IsShownIn2D() const override;
    // Only from below, and none in the open air.
    bool IsShownIn3D() const override;
    // A garden, terrace or balcony without one of its outer walls, around a house or too large for a roof, or with
    // nothing between it and such a garden; also a pool there: a room of no kind, without any wall in sight.
    static bool IsOpenAir(const AbstractRoomController& room, bool isNeighbour = false);
    bool AsksOnlyViewpoint() const override { return true; }

    // Hangs the catalog's standard lamp in the middle of a ceiling without any.
    void AddDefaultLight();
    static bool IsDefaultLight(const document::Furniture& lamp);

protected:
    void Build(AbstractController* parent) override;

private:
    bool IsSeenFromBelow() const;
    void Place();

    std::unique_ptr<CollectionController> furniture_;
};

}  // namespace app
