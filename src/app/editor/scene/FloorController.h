#pragma once

#include "app/editor/scene/BasePlainController.h"
#include "app/editor/scene/CollectionController.h"
#include "document/model/Floor.h"

namespace app {

// Shows the floor of a room, or the ground of a whole level, with the furniture that stands on it. Its 2D frame is the
// plan.
//
// In the plan a flat picture takes its place: the same finish, pale, or a plain ground while another room is viewed.
// It is paler while only rooms are edited, and translucent while walls are drawn or a picture lies below.
// The ground of a level isn't drawn; it is there to be touched.
class FloorController : public BasePlainController {
public:
    CollectionController& Furniture() const { return *furniture_; }
    // In the world.
    float GetYPosition() const;

    Vec3 Normal() const override { return -kUp; }
    Point ProjectTo2D(Vec3 world) const override { return {world.x, world.z}; }
    Vec3 ProjectTo3D(Point point) const override { return {point.X, GetYPosition(), point.Y}; }
    std::vector<Vec3> Shape() const override;
    Vec3 Center3() const override;

    void DomainUpdate() override;
    void Dispose() override;
    bool IsShownIn2D() const override;
    bool IsShownIn3D() const override;
    bool AsksOnlyViewpoint() const override { return true; }
    int RefreshesMarkersWhen() const override { return RoomMarkersChange; }
    void UpdateMarkers() override;
    // What its part of the screen, and its room's, encloses.
    std::vector<Vec3> ScreenPoints() const;
    // A floor's finish as the plan shows it, under a white veil that lets 1 - `veil` of it through.
    static Ref<Material> PlanFinish(const Ref<MaterialData>& finish, float veil = 0);
    // What the plan shows at present, for drawing it over a wall; none for the ground.
    Ref<Material> PlanMaterial() const;

protected:
    void Build(AbstractController* parent) override;
    std::vector<Vec3> GetScreenPoints(bool, bool) const override { return ScreenPoints(); }

private:
    bool IsGround() const;
    // The plan shows its finish.
    bool IsInView() const;

    std::unique_ptr<CollectionController> furniture_;
    Ref<SceneObject> inPlan_;
    Ref<MaterialData> finish_;  // when it was last drawn
};

}  // namespace app
