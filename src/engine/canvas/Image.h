#pragma once

#include "engine/canvas/CanvasPart.h"
#include "engine/canvas/Sprite.h"

namespace engine {

// Something that is seen and, unless told otherwise, touched.
class Graphic : public CanvasPart {
public:
    Color GetColor() const { return color_; }
    void SetColor(Color color) { SetLook(color_, color); }
    float Alpha() const { return color_.a; }
    void SetAlpha(float alpha) { SetColor(color_.WithAlpha(alpha)); }
    // Multiplied with the colour. Buttons use it to show their state.
    Color StateTint() const { return stateTint_; }
    void SetStateTint(Color tint) { SetLook(stateTint_, tint); }
    // A touch stops here, also where the colour is clear.
    bool CatchesTouches() const { return catchesTouches_; }
    void SetCatchesTouches(bool catches) { catchesTouches_ = catches; }

protected:
    explicit Graphic(int roles) : CanvasPart(roles | Paints | TakesTouches) {}
    void CopyGraphic(Graphic& copy) const { copy.color_ = color_, copy.catchesTouches_ = catchesTouches_; }
    Color Drawn() const { return color_ * stateTint_; }

    Color color_, stateTint_;
    bool catchesTouches_ = true;
};

// Round corners in interface units: one radius for all, or none at some of them.
struct Corners {
    float radius = 0;
    bool topLeft = true, topRight = true, bottomLeft = true, bottomRight = true;
    friend bool operator==(const Corners&, const Corners&) = default;
};

struct Shadow {
    Vec2 offset{0, -6};
    float blur = 18;  // as wide as the soft edge is
    Color color = Color::Bytes(13, 26, 38, 15);
    friend bool operator==(const Shadow&, const Shadow&) = default;
};

// A picture, or without one a plain rectangle; with round corners, an outline and soft shadows where wanted. All of it
// is crisp at any scale.
class Image : public Graphic {
public:
    enum class Kind {
        Simple,
        Filled  // only a share of it, for ratings and progress
    };
    enum class Fill { LeftToRight, RightToLeft, BottomToTop, TopToBottom, Clockwise };

    Image() : Graphic(Measures) {}

    const Ref<Sprite>& GetSprite() const { return sprite_; }
    void SetSprite(Ref<Sprite> sprite) { SetLayout(sprite_, std::move(sprite)); }
    // Shown instead of the sprite while there is one.
    const Ref<Sprite>& OverrideSprite() const { return overrideSprite_; }
    void SetOverrideSprite(Ref<Sprite> sprite) { SetLayout(overrideSprite_, std::move(sprite)); }
    const Ref<Sprite>& ShownSprite() const { return overrideSprite_ ? overrideSprite_ : sprite_; }
    Kind GetKind() const { return kind_; }
    void SetKind(Kind kind) { SetLook(kind_, kind); }
    void SetPreserveAspect(bool preserve) { SetLook(preservesAspect_, preserve); }
    void SetFillFrom(Fill fill) { SetLook(fill_, fill); }
    void SetFillAmount(float share) { SetLook(fillAmount_, share); }

    const Corners& GetCorners() const { return corners_; }
    void SetCorners(Corners corners) { SetLook(corners_, corners); }
    void SetCornerRadius(float radius) { SetCorners({radius}); }
    // Inside the rectangle's edge. Width 0: none.
    void SetOutline(float width, Color color) { SetLook(outlineWidth_, width), SetLook(outlineColor_, color); }
    const std::vector<Shadow>& Shadows() const { return shadows_; }
    void SetShadows(std::vector<Shadow> shadows) { SetLook(shadows_, std::move(shadows)), LookChanged(true); }
    // The two usual ones.
    static std::vector<Shadow> CardShadow();
    static std::vector<Shadow> BarShadow();

    void CopyTo(SceneObject& target) const override;

private:
    Wanted Measure(int axis) const override;
    void Paint(Painter& painter) const override;
    Rect PaintedArea() const override;

    Ref<Sprite> sprite_, overrideSprite_;
    Kind kind_ = Kind::Simple;
    bool preservesAspect_ = false;
    Fill fill_ = Fill::LeftToRight;
    float fillAmount_ = 1;
    Corners corners_;
    float outlineWidth_ = 0;
    Color outlineColor_;
    std::vector<Shadow> shadows_;
};

// A texture as it is, such as a photo or a camera's picture.
class RawImage : public Graphic {
public:
    RawImage() : Graphic(0) {}

    const Ref<Texture>& GetTexture() const { return texture_; }
    void SetTexture(Ref<Texture> texture) { SetLook(texture_, std::move(texture)); }
    // The part that is shown, in shares of the texture.
    void SetUvRect(Rect uv) { SetLook(uv_, uv); }
    const Corners& GetCorners() const { return corners_; }
    void SetCorners(Corners corners) { SetLook(corners_, corners); }

    void CopyTo(SceneObject& target) const override;

private:
    void Paint(Painter& painter) const override;

    Ref<Texture> texture_;
    Rect uv_{0, 0, 1, 1};
    Corners corners_;
};

// Clips everything below its object to its rectangle, with round corners where wanted.
class Mask : public CanvasPart {
public:
    Mask() : CanvasPart(Clips) {}
    float Radius() const { return radius_; }
    void SetRadius(float radius) { SetLook(radius_, radius); }
    void CopyTo(SceneObject& target) const override { target.Add<Mask>()->radius_ = radius_; }

private:
    float ClipRadius() const override { return radius_; }

    float radius_ = 0;
};

// One opacity, and one switch for touches, for everything below its object.
class TransparencyGroup : public CanvasPart {
public:
    TransparencyGroup() : CanvasPart(Fades) {}
    float Alpha() const { return alpha_; }
    void SetAlpha(float alpha) { SetLook(alpha_, alpha); }
    // Off: touches go through.
    bool TakesTouches() const { return takesTouches_; }
    void SetTakesTouches(bool takes) { takesTouches_ = takes; }
    void CopyTo(SceneObject& target) const override;

private:
    float Opacity() const override { return alpha_; }

    float alpha_ = 1;
    bool takesTouches_ = true;
};

}  // namespace engine
