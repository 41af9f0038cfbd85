#pragma once

#include "engine/scene/Renderers.h"

namespace engine {

inline float Brightness(Vec3 light) { return glm::dot(light, Vec3(.2126f, .7152f, .0722f)); }

// What a surface does with light at one of its points. Colours are shares of that light.
struct Skin {
    Vec3 matt{0};            // scattered into all directions
    float translucency = 0;  // the part of this that comes out behind, as through a lampshade
    Vec3 shine{0};           // thrown back by something looked at head on; more of it at an angle
    float blur = 1;          // of what it reflects. 0: a mirror
    Vec3 clear{0};           // let through without a bend, as by a window pane
    Vec3 glow{0};            // given by the surface itself, where 1 is white paper in full light

    bool IsMirror() const { return blur < .1f; }
    // `slant`: the cosine between the light's way and the surface's normal.
    Vec3 Reflected(float slant) const { return shine + (Vec3(1) - shine) * std::pow(1 - std::min(slant, 1.f), 5.f); }
    // What goes on behind it without a bend.
    Vec3 Passed(float slant) const { return IsMirror() ? clear * (Vec3(1) - Reflected(slant)) : clear; }
};

// A material, read for light.
class Surface {
public:
    // `isOfBody`: of something solid, such as a wall.
    Surface(const MeshRenderer& object, const Material& material, bool isOfBody = false);

    // That makes a screen show the colour.
    static Vec3 LightOf(Color color);

    // What only covers for light that the renderer hasn't: shadows drawn as pictures.
    bool IsMadeUp() const { return isMadeUp_; }
    // Shows its own colours, whatever shines on it.
    bool IsPicture() const { return isPicture_; }
    // The eye doesn't meet it at all, or from behind.
    bool IsHidden(bool isBack) const { return isHidden_ || (isOneSided_ && isBack); }
    // Of a body that is there for all but the eye.
    bool IsCutAway() const { return isOfBody_ && isHidden_ && !isPicture_; }
    // What is hidden from the eye can still be seen in a mirror, but not this.
    bool OnlyGivesLight() const { return onlyGivesLight_; }
    // A picture of something far away.
    bool LetsLightPass() const { return isPicture_ && !castsShadow_; }
    bool IsSeeThrough() const { return isSeeThrough_; }
    // Stops every ray, whoever looks.
    bool IsSolid() const { return !isHidden_ && !isOneSided_ && !LetsLightPass() && cutoff_ == 0 && !isSeeThrough_; }
    bool Glows() const { return glow_ != Vec3(0) && !isPicture_; }
    // How much more light it gives than its glow shows. The renderer has no other way to make a lamp brighter than to
    // let it glow more ("_Brightened" times); here its shade would be burnt out.
    float Strength() const { return strength_; }

    bool IsHole(Vec2 uv) const { return cutoff_ > 0 && color_.a * picture_.At(Turned(uv)).a < cutoff_; }
    Skin At(Vec2 uv) const;
    // Its relief: a normal where z points away from the surface, and x and y where the texture's axes do.
    Vec3 NormalAt(Vec2 uv) const;
    bool HasRelief() const { return bumps_.texture.Raw() || fineBumps_.texture.Raw(); }

private:
    // A texture in its place; white without one.
    struct Layer {
        Ref<Texture> texture;
        Vec2 scale{1}, offset{0};
        bool isColor = true;

        Layer() = default;
        Layer(const Material& material, std::string_view property, std::string_view place, bool isColor);
        Vec4 At(Vec2 uv) const;
    };
    void ReadLit(const Material& material);
    Vec2 Turned(Vec2 uv) const { return {uv.x * turn_.x - uv.y * turn_.y, uv.y * turn_.x + uv.x * turn_.y}; }

    bool isMadeUp_ = false, isPicture_ = false, isHidden_ = false, isOneSided_ = false, isSeeThrough_ = false;
    bool castsShadow_ = true, onlyGivesLight_ = false, isOfBody_ = false;
    Vec4 color_{1};
    Vec3 glow_{0}, shine_{0};
    float metal_ = 0, blur_ = 1, cutoff_ = 0, translucency_ = 0, strength_ = 1;
    Vec2 turn_{1, 0};
    Layer picture_, detail_, bumps_, fineBumps_;
};

}  // namespace engine
