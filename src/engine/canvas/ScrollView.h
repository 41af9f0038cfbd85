#pragma once

#include "engine/canvas/Slider.h"

namespace engine {

// Shows a part of something larger: the content, which moves by drags, the wheel and code behind the viewport.
//
// Scroll views may stand in one another. A drag that goes where this one doesn't scroll belongs to the handlers above.
class ScrollView : public CanvasPart, public PointerHandler {
public:
    enum class Ends {
        Elastic,  // gives way a little, then comes back
        Hard,
        Open  // no ends at all
    };

    // The normalised position after every move.
    Event<Vec2> Scrolled;

    void SetContent(PartBelow<Rectangle> content) { content_ = std::move(content); }
    Rectangle* Content() const { return content_.In(Owner()); }
    // The part through which the content is seen; this view's own rectangle until another is set.
    void SetViewport(PartBelow<Rectangle> viewport) { viewport_ = std::move(viewport); }
    Rectangle& Viewport() const;
    bool ScrollsHorizontally() const { return axes_[0]; }
    bool ScrollsVertically() const { return axes_[1]; }
    void SetAxes(bool horizontal, bool vertical) { axes_ = {horizontal, vertical}; }
    void SetEnds(Ends ends) { ends_ = ends; }
    void SetInertia(bool inertia) { hasInertia_ = inertia; }
    // Interface units for one notch of the wheel.
    float Sensitivity() const { return sensitivity_; }
    // Off: every drag stays here, whatever its direction.
    void SetPassesOnDrags(bool passes) { passesOnDrags_ = passes; }
    void SetHorizontalBar(PartBelow<ScrollBar> bar) { bars_[0] = {std::move(bar), {}}; }
    void SetVerticalBar(PartBelow<ScrollBar> bar) { bars_[1] = {std::move(bar), {}}; }

    // (0, 0) shows the content's lower left, (1, 1) its upper right corner.
    Vec2 NormalizedPosition() const;
    void SetNormalizedPosition(Vec2 position);
    float VerticalPosition() const { return NormalizedPosition().y; }  // 1 is the top
    void SetVerticalPosition(float position) { SetNormalizedPosition({NormalizedPosition().x, position}); }
    float HorizontalPosition() const { return NormalizedPosition().x; }
    void SetHorizontalPosition(float position) { SetNormalizedPosition({position, NormalizedPosition().y}); }
    // Moves as little as needed for the whole of `area` to be seen.
    void Reveal(const Rectangle& area);
    // Interface units a second.
    Vec2 Velocity() const { return velocity_; }
    void Stop() { velocity_ = Vec2(0); }
    bool IsDragged() const { return isDragged_; }

    ScrollView() : CanvasPart(0) {}
    void LateStep() override;
    void ActiveChanged() override;
    bool Handles(PointerAction action) const override;
    void OnPointer(PointerAction action, PointerEvent& event) override;
    void CopyTo(SceneObject& target) const override;

protected:
    void CopySettings(ScrollView& copy) const;

private:
    void OnBeginDrag(PointerEvent& event);
    void OnDrag(PointerEvent& event);
    void OnEndDrag(PointerEvent& event);
    void OnWheel(PointerEvent& event);
    // Every move of the content goes through here.
    void PlaceContent(Vec2 anchoredPosition);
    // The content's edges as seen from the viewport's lower left corner.
    Rect ContentInViewport() const;
    // How far the content, moved by `delta`, would stand beyond its ends.
    Vec2 Beyond(Vec2 delta) const;
    void UpdateBars();

    PartBelow<Rectangle> content_, viewport_;
    struct Bar {
        PartBelow<ScrollBar> part;
        Subscription listening;
    };
    std::array<Bar, 2> bars_;
    std::array<bool, 2> axes_{false, true};
    Ends ends_ = Ends::Elastic;
    bool hasInertia_ = true, passesOnDrags_ = true, isDragged_ = false, isPassedOn_ = false, isUpdatingBars_ = false;
    float sensitivity_ = 60;
    Vec2 velocity_{0}, dragStart_{0}, contentStart_{0}, before_{0};
};

}  // namespace engine
