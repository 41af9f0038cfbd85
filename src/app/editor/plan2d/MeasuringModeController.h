#pragma once

#include <optional>

#include "app/editor/dimensions/DimensionMarker.h"

namespace app {

// The tape measure, while EditorHelper::IsMeasuringMode() lasts. A target stands in the middle of the screen, and the
// person moves the plan under it: a segment begins at the point under the target, and its end follows until it is
// frozen. Around the target stand the distances to the nearest walls.
//
// While a new picture is laid under the plan, freezing a segment asks for its real length, which scales the picture.
class MeasuringModeController : public Component {
public:
    // Begins or ends the tool that the editor's modes ask for: this one, or SpecifySizeController.
    static void FollowMode();
    // None outside the measuring mode.
    static MeasuringModeController* Instance();

    // None: idle. True: the end of the last segment follows the target. False: it is frozen, or has no length yet.
    static std::optional<bool> IsActive();
    // True begins a segment, false freezes it.
    static void SetIsActive(bool value);
    static bool HasSegment();
    static void RemoveLastSegment();
    // Of the last segment, in the plan, twice as far out: what a view of everything leaves room for.
    static std::vector<Vec2> GetPoints();
    // The segments as they are drawn, for a picture of the plan.
    static std::vector<SceneObject*> Drawn();

    // A line of advice below the top bar. Its maker destroys it.
    static Ref<SceneObject> CreateHintsInstance(const std::string& text);
    static void SetHintText(SceneObject* hint, const std::string& text);
    static void HideShowHints(bool show);

    // Of the last segment, metres.
    float GetDistance() const;

    void Created() override;
    void LateStep() override;
    void Destroyed() override;

protected:
    struct Segment {
        Vec3 start, end;  // on the surface
        WeakRef<DimensionMarker> marker;
    };

    virtual void StartMeasuringProcess();
    // The picture has grown by that factor, and the segment goes with it.
    void UpdateScale(float factor);
    // On the surface that the plan shows.
    static std::optional<Vec3> PointAt(Vec2 pixels);
    void CreateMarker(Vec3 start, Vec3 end);
    void UpdateMarker(const Segment& segment) const;

    std::optional<bool> isActive_;
    std::vector<Segment> segments_;
    Ref<SceneObject> hints_;

private:
    void UpdateHints();
    void AskForRealLength() const;
    void ShowDistanceMarkers(Vec3 point);
    void KeepTextsApart() const;
    void DropSegments(size_t toKeep);

    Ref<SceneObject> target_;
    std::array<WeakRef<DimensionMarker>, 4> distances_;
    std::optional<Vec3> point_;  // under the target
};

}  // namespace app
