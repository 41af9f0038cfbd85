#pragma once

#include "app/ui/gallery/UIGalleryBase.h"

namespace app {

// An item of a gallery that a slide show leaves out.
class IHideAtFullscreen {
public:
    virtual ~IHideAtFullscreen() = default;
};

// An item of a gallery whose picture can be zoomed, and pulled away upwards or downwards.
class IZoomableSlide {
public:
    virtual ~IZoomableSlide() = default;
    // Not while it is zoomed in: then a drag moves the picture.
    virtual bool CanSlide() const = 0;
    // Interface units since the press, y down.
    virtual void OnReduceDrag(float /*y*/) {}
};

// One item at a time, across the whole gallery. A swipe or a notch of the wheel brings in its neighbour; the ground
// takes the slide's average colour. The slide that is seen is the selected one.
class UISlideShow final : public UIGalleryBase, public PointerHandler {
public:
    static constexpr float kSlideSeconds = 0.125f;

    // A tap on the slide with that index.
    Event<int> OnClick;

    bool ignoreGesture = false;     // until the present touch ends
    bool isScrollDisabled = false;  // taps still count
    bool saveItems = false;         // slides that were loaded stay so
    // Nothing is clipped at its edges.
    void SetFullScreen(bool isFullScreen);

    // Of the first slide that is shown; the number of items when there is none.
    int GetFirstItemIndex() const;

    // Always a row that never scrolls by itself.
    void SetForm(const GalleryForm& form) override;
    void LateStep() override;
    bool Handles(PointerAction action) const override;
    void OnPointer(PointerAction action, PointerEvent& event) override;

private:
    float PlaceItems() override;
    Rectangle* CreateGalleryItemInstance(int index) override;
    float VisibilityFactor() const override { return 1; }
    Reach CellReach() const override { return {2.5f, .5f}; }  // two slides before, one after
    bool KeepsCells() const override { return saveItems; }

    // The selected slide, or the first one while none is.
    int Current() const;
    // The nearest slide that is shown, one `step` after the other; -1 when there is none.
    int Neighbour(int index, int step) const;
    // The slide that comes in while the present one is that far to the right.
    int ComingIn(float offset) const;
    IZoomableSlide* Zoomable() const;
    bool IsSliding(Vec2 move) const;

    void Drag(Vec2 move);
    void Release(Vec2 move);
    static Routine Sliding(WeakRef<UISlideShow> show, int to, float target);
    void BlendGround(int towards, float share);

    bool isPressed_ = false, isTouched_ = false;
    Vec2 move_{0};          // since the press, interface units
    float offset_ = 0;      // of the present slide
    double strokeAt_ = -1;  // the last notch of the wheel that belongs to a slide

    RunningRoutine sliding_;
};

}  // namespace app
