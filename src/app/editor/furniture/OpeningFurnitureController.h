#pragma once

#include "app/editor/furniture/OpeningPlan.h"
#include "app/editor/furniture/VerticalFurnitureController.h"
#include "document/model/Opening.h"

namespace app {

class WallSideController;

// Shows a door, window, arch, gap or niche in its hole, with the hole's inner sides, what one sees through it, its
// curtain and its place in the plan. Each long face of the wall has an opening for it (see WallSyncController), which
// fills the half of the wall on its side; an arch fills all of it.
class OpeningFurnitureController : public VerticalFurnitureController {
public:
    Opening& GetOpening() const { return Domain<Opening>(); }
    WallSideController* ParentWallSide() const;
    AbstractController* Curtain() const { return curtain_.Get(); }
    // What stands for it in the plan, whichever face's opening draws that.
    SceneObject* BarInPlan() const;

    // What one sees through it where nobody chose a picture: bright daylight.
    static Ref<MaterialData> WindowViewDefaultMaterial();

    Vec3 GetPosition(Point point, const BasePlainController& plain, float planeOffset) const override;
    // A niche is never deeper than its wall, also after that was made thinner.
    Vec3 DomainScale() const override;
    bool SetLength(float metres, Dimension which) override;
    // That of the catalog, as far as its wall allows it. Others on the wall make way, but the wall doesn't, and the
    // width doesn't count as typed. False, and nothing has changed, when it can't be had.
    static bool SetUsualLength(const Ref<Opening>& opening, Dimension which);
    // A step of a handle's drag, within its transaction. `size` is as GetDimensions() measures it.
    void Resize(Point position, Vec3 size);
    // Whether it keeps its width whatever happens beside it.
    void SetLock(bool isLocked);
    std::vector<Vec2> GetBaseResizeMarkers() const override;
    bool NeedShowMarkers(AbstractMarkers::Kind kind) const override;
    // Also while its wall is selected in the plan.
    bool NeedShowMarkers() const override;

    void DomainUpdate() override;
    void Dispose() override;
    void SetVisible(bool visible) override;
    bool IsShownIn2D() const override;
    bool IsShownIn3D() const override;
    void ShowSelection() override;
    void HideSelection() override;
    int RefreshesMarkersWhen() const override { return RoomMarkersChange; }
    void UpdateMarkers() override;

protected:
    int GetLayer() const override { return Layers::Wall3D; }
    void UpdateMaterial() override;
    void UpdateSymbol() override;

private:
    friend class OpeningPlan;

    // The same door or window in the other face.
    OpeningFurnitureController* Behind() const;

    // The model goes through the whole wall and brings the inner sides of the hole.
    bool IsThroughWall() const { return Info() && (Info()->IsArch() || Info()->HasSlopes()); }
    void FitModel();
    void UpdateView();
    void UpdateCurtain();

    OpeningPlan plan_;
    Ref<SceneObject> view_;
    Ref<AbstractController> curtain_;
};

}  // namespace app
