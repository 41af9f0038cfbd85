#pragma once

#include <array>
#include <optional>

#include "engine/canvas/Label.h"
#include "engine/scene/Camera.h"

namespace app {

using namespace engine;

// A measure that stands in the world: a line from one point to another, and its length in a pill on the middle. It
// lies on a canvas in the world, so any camera whose mask holds its layer draws it. For the camera that looks at it,
// it has one size at every zoom and is never upside down or mirrored. MarkerControllers.h makes it tappable.
//
//     DimensionMarker* marker = DimensionMarker::Create(*editorCanvas, DimensionMarker::Size, Layers::SizeMarkersNew);
//     marker->Place(from, to, floor.Normal());
//     marker->Owner().Add<MarkerWallController>(wall);
//
//     const DimensionMarker::SeenBy seen(exportCamera, 2);   // all markers, until the end of the scope
//     exportCamera.Render();
class DimensionMarker final : public Listed<DimensionMarker> {
public:
    enum Kind {
        Size,     // with strokes across its ends; the text runs along the line
        Distance  // the text stays level
    };
    // On a new object below `parent`, which its maker destroys. None without the template.
    static DimensionMarker* Create(SceneObject& parent, Kind kind, int layer);

    // `normal` points into the surface that it lies on. It shows the distance of the two points.
    void Place(Vec3 from, Vec3 to, Vec3 normal);
    // Shows another length, in metres and in the user's unit.
    void SetLength(float metres);
    float Length() const { return length_; }
    // Shows that in place of any length.
    void SetCaption(std::string caption);
    Kind GetKind() const { return kind_; }

    // ---- Look ----
    Label& Text() const { return *text_; }
    void ChangeLinesColor(Color color);
    void ShowLock(bool isLocked);
    // A ring around the pill.
    void ShowFrame(bool isShown);
    // Without it only the line is left.
    void ShowText(bool isShown);
    // On a short line the pill shrinks, down to kLeastShare of its size. False where it is longer even so.
    static constexpr float kLeastShare = .75f;
    // It then stands across the line instead.
    void TurnTextOnShortLine(bool on);
    bool TextFits() const { return textFits_; }
    // Of the pill, in the world.
    std::array<Vec3, 4> TextCorners() const;
    // Around the pill, in the viewer's pixels.
    Rect TextOnScreen() const;
    // Larger than the pill; inactive until somebody wants taps.
    Rectangle& ClickArea() const { return *clickArea_; }

    // ---- Cameras ----
    // The one that it is fitted to: that of the screen, unless a SeenBy lives.
    static Camera* Viewer();
    // The metres that an interface unit covers at that point, for the viewer.
    static float Unit(Vec3 point);
    // For pictures: all markers are fitted to another camera, at so many of its pixels for an interface unit. The
    // picture's size is the camera's own unless another is given.
    class SeenBy {
    public:
        SeenBy(Camera& camera, float pixelsPerUnit, std::optional<float> pictureHeight = {});
        ~SeenBy();
        SeenBy(const SeenBy&) = delete;

    private:
        friend class DimensionMarker;
        Camera& camera_;
        float unitsHigh_;
        const SeenBy* before_;
    };
    // It has another size or turn for its viewer, or its viewer is another one.
    Event<> Fitted;

    explicit DimensionMarker(Kind kind) : kind_(kind) {}
    void Created() override;
    void LateStep() override { Fit(false); }

private:
    void UpdateText();
    void Fit(bool isForced);

    Kind kind_;
    Vec3 from_{0}, to_{0}, normal_{0, -1, 0};
    float length_ = 0;
    std::string caption_;
    WeakRef<Label> text_;
    WeakRef<Rectangle> holder_, pill_, icon_, clickArea_;
    float unit_ = 0;  // metres for an interface unit
    Vec3 right_{0}, forward_{0}, level_{0};
    bool textFits_ = true, turnsText_ = false;
    static inline const SeenBy* seenBy_ = nullptr;
};

}  // namespace app
