#pragma once

#include <map>
#include <set>

#include "app/editor/dimensions/DimensionMarker.h"
#include "app/editor/plan2d/WallMeasures.h"

namespace app {

// Writes the lengths of the viewed level's walls beside them (WallMeasures says which). They stand on the editor's
// canvas, on the layer SizeMarkersNew. No text covers another one: the less important gives way until one comes nearer.
//
// It follows the plan by itself, at the end of the frame, and asks only the walls that have changed. For a picture:
//
//     EditorHelper::isDesignProject2D = true;   // all lengths, from any view; else those that the plan shows
//     const MarkersController::SeenBy seen(camera, 2, pictureHeight);
//     camera.TakePicture(...);
class MarkersController final : public Component {
public:
    // None outside the editor.
    static MarkersController* Instance();

    // Its lengths may be other ones.
    static void WallChanged(const Wall& wall);
    // Now, instead of at the end of the frame.
    void Update();

    // The corners of the texts that are seen, in the plan: for whatever else is written there.
    using Outline = std::array<Vec2, 4>;
    const std::vector<Outline>& Texts() const { return texts_; }
    std::vector<const SceneObject*> TextsOfSelection() const;
    // Another number whenever they have moved.
    int TextsVersion() const { return textsVersion_; }

    // While it lives, the measures are made for another camera (see DimensionMarker::SeenBy), on that layer.
    class SeenBy {
    public:
        SeenBy(Camera& camera, float pixelsPerUnit, std::optional<float> pictureHeight = {},
               int layer = Layers::SizeMarkersNew);
        ~SeenBy();
        SeenBy(const SeenBy&) = delete;

    private:
        std::optional<DimensionMarker::SeenBy> seen_;
    };

    void Created() override;
    void LateStep() override { Update(); }

private:
    struct Shown {
        SizeMarkerData data;
        WeakRef<DimensionMarker> marker;
        Outline text{};
    };

    void Remake(int layer);
    bool ReadWalls();
    void Show(WallMeasures::List measures, bool isAllNew);
    void Place(Shown& shown) const;
    void MakeTappable(const Shown& shown) const;
    bool ReadOtherTexts(uint32_t hiddenLayers = 0);
    void KeepTextsApart();

    std::map<const Wall*, WallMeasures::List> ofWalls_;  // only of those that have any
    std::set<const Wall*> changed_;
    bool isAllDue_ = true;
    std::vector<Shown> shown_;
    std::vector<Outline> texts_, otherTexts_;
    float unit_ = 0, height_ = 0;  // metres: of an interface unit, and where they lie
    int textsVersion_ = 0;
    int layer_ = Layers::SizeMarkersNew;
};

}  // namespace app
