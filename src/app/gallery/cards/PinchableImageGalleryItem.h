#pragma once

#include <memory>

#include "app/gallery/cards/PanoramaCameraController.h"
#include "app/ui/gallery/ImageGalleryItem.h"
#include "app/ui/gallery/UISlideShow.h"
#include "document/core/Inertia.h"
#include "engine/input/Input.h"

namespace app {

struct PinchEvent;
struct SwipeEvent;
struct TouchEvent;

// A picture that can be looked into while it fills the screen: zoomed by a pinch or the wheel, moved, pulled down to
// close it, and, as a panorama, turned by a finger or by the device. In a list it only hears of double taps.
//
// The zoom is the scale of "2-Foreground" (of "3-PanoramaImage" for a panorama), and moving it moves its pivot.
class PinchableImageGalleryItem : public ImageGalleryItem, public IZoomableSlide {
public:
    static constexpr float DefaultZoomIn = 1.25f, MinZoom = 1;

    // Cells stand in a slide show over the whole screen.
    static bool IsFullScreen();

    // Made and disposed by the derived class.
    Ref<PanoramaCameraController> panoramaCameraController;
    bool canAnimatePanorama = false;  // it spins slowly until it is touched
    bool ignoreTouchBegan = false;    // once

    virtual float MaxZoom() const { return 3.5f; }
    virtual float GetDefaultZoomFactor() const;
    float ZoomFactor() const { return Hand().zoom.value; }
    virtual bool IsPanoramaRender() const { return false; }
    // A room's floor is worth more than its ceiling; from above or from far away the rooms are in the middle.
    virtual bool IsFromOutside() const { return false; }
    // The person is steering the panorama.
    bool IsControlMode() const { return isControlMode_; }
    virtual void SetIsControlMode(bool on) { isControlMode_ = on; }
    virtual bool IsShownPopup() const;
    // The part of the cell that the picture covers.
    virtual SceneObject* GetMainItemTemplate() const { return Part("ProjectItem"); }

    bool CanSlide() const override;
    void OnReduceDrag(float delta) override;

    void SetTexture(Ref<Texture> texture) override;
    void Load(Rectangle* itemTemplate) override;
    void Unload() override;
    void OnScrollGallery(Vec2 scrolled, float sensitivity) override;

protected:
    // A double tap that doesn't zoom out; a stroke down while it is pulled; a stroke up while it isn't zoomed.
    virtual void DoubleTapAction(const TouchInfo&) {}
    virtual void SwipeDownAction() {}
    virtual void SwipeUpAction() {}

    void LoadContent() override;
    // Of the cell, by its name; none when either is missing.
    SceneObject* Part(std::string_view name) const;
    Image* GetMainImage() const;
    // In a list a panorama turns a little as its cell crosses the screen.
    void SetPanoramaRotation();

private:
    // What fingers have done to the picture in its present cell. Most items of a long list have neither.
    struct Handling {
        document::Inertia zoom{0.9f, MinZoom, 3.5f, true};
        document::Inertia2D drag{0.9f, Vec2(0), Vec2(1), true};
        bool pinchMode = false, reduceMode = false;
        float reduceStartZoom = 1;
        std::optional<Vec2> startPosition;  // of the pointer when the present touch began; pixels
        Vec2 startTouchPos{0}, speed{0};    // pixels, and pixels a second
        double lastDragTime = -1;
        bool gyroSuspend = false;
        Quat lastGyro = kNoTurn;

        Subscription tap;
        std::vector<Subscription> gestures;  // while it has the focus
        RunningRoutine updating;
    };
    // Made when first asked for. Unload() ends it, so keep it across no action.
    Handling& Hand() const;

    // ---- Focus: only the slide that is seen follows gestures ----
    UISlideShow* SlideShow() const;
    bool IsSeenSlide() const;
    bool IsFocusedFullScreen() const { return IsSeenSlide() && !IsShownPopup(); }
    void UpdateFocus();
    static Routine Updating(WeakRef<PinchableImageGalleryItem> cell);
    void Update();

    // ---- Gestures ----
    void OnTap(const TouchInfo& touch);
    void OnSwipe(const SwipeEvent& swipe);
    void OnPinch(const PinchEvent& pinch);
    void OnDrag(const TouchInfo& touch);
    void OnTouchBegan(const TouchEvent& event);
    void OnTouchEnded(const TouchEvent& event);

    // ---- Zoom and place ----
    Rectangle* ImageArea() const;
    bool IsOriginalSize() const;
    bool IsMatchOrientation() const;
    Vec2 DefaultPivot() const;
    Vec2 Pivot() const;
    void ShowZoom();
    void SetDefaultPositionAndZoom();
    void StartAlignToCenterAnimation();
    void OnReduceStarted(float zoom);
    void OnReduceUpdate();

    // ---- The panorama ----
    bool CanUsePanoramaController() const;
    bool IsCameraInDeadZone() const;
    void Gyro2Camera(SceneObject& camera, float resetThreshold);

    bool isControlMode_ = false;
    mutable std::unique_ptr<Handling> handling_;
};

}  // namespace app
