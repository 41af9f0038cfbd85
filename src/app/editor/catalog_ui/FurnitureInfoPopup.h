#pragma once

#include <array>
#include <optional>

#include "app/editor/furniture_edit/PropertiesSheet.h"
#include "document/model/Furniture.h"
#include "document/model/OneStep.h"

namespace app {

class DraggableFurnitureController;
class FurnitureDirectionList;
class MarkerFurnitureController;

// The properties of the selected item: its colour and side, where it stands and how it is turned, its sizes. Each row
// leads to what changes it. It closes when the item is no longer selected.
class FurnitureInfoPopup final : public PropertiesSheet {
public:
    // Nothing unless an item of the catalog is selected.
    static void Create();

    explicit FurnitureInfoPopup(DraggableFurnitureController& controller);
    ~FurnitureInfoPopup() override;
    void DestroyPopup() override;

private:
    struct DistanceRow {
        WeakRef<SceneObject> row;
        WeakRef<MarkerFurnitureController> heard;
    };

    void Init() override;
    float PreferredHeight() const override { return 600; }
    void InitSettingBlock();
    void InitLocationBlock();
    void InitDimensionsBlock();
    void InitInfoBlock();
    void InitOtherBlock();
    // Of `DistanceMarkers::Directions`.
    MarkerFurnitureController* Distance(size_t direction) const;
    void ListenToDistances();
    const char* PlaneOffsetTitle() const;
    void UpdateAllData() override;
    void UpdateIconData();
    void Step();

    // All that one slide, or one typed angle, does is one step of the history.
    void AddSlider(SceneObject& block, bool isTilt);
    void Turn(float degrees, bool isTilt);
    void EndTurning();

    WeakRef<DraggableFurnitureController> controller_;  // another one when it comes to another wall
    const Ref<Furniture> furniture_;
    Ref<FurnitureDirectionList> flip_;
    Ref<ChangeDimensionBase> planeOffset_;
    std::vector<Ref<ChangeDimensionBase>> dims_;  // of those shown, in the order width, height, depth
    WeakRef<SceneObject> colorRow_, flipRow_, offsetRow_, areaRow_;
    std::array<DistanceRow, 4> distances_;
    std::optional<document::OneStep> turning_;
    Vec3 pivot_{0};  // of the whole turn, also after a way through other angles
};

}  // namespace app
