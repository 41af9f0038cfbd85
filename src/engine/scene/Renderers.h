#pragma once

#include <vector>

#include "engine/base/Event.h"
#include "engine/scene/Component.h"
#include "engine/scene/Material.h"
#include "engine/scene/Mesh.h"

namespace engine {

enum class ShadowMode {
    Off,
    On,
    Only  // not drawn itself, but still casts its shadow and can be hit by rays
};

// Something that is drawn on a scene object.
class Renderer : public Component {
public:
    // The materials as they are shared with others, one a mesh part.
    const std::vector<Ref<Material>>& SharedMaterials() const { return materials_; }
    void SetSharedMaterials(std::vector<Ref<Material>> materials);
    void SetSharedMaterial(Ref<Material> material) { SetSharedMaterials({std::move(material)}); }
    // This renderer's own copy, made on the first call and named "... (Instance)": changing it changes no other.
    Ref<Material> OwnMaterial(size_t part = 0);

    ShadowMode Shadows() const { return shadows_; }
    void SetShadows(ShadowMode mode);
    bool ReceivesShadows() const { return receivesShadows_; }
    void SetReceivesShadows(bool receives);

    virtual Box WorldBounds() const = 0;

    void ActiveChanged() override;
    void Moved() override;
    void Destroyed() override { mirror.Set(nullptr); }

    // Filled by the renderer: one that is active has no mirror yet.
    static Hook<void(Renderer&)> Appeared;
    MirrorSlot mirror;

protected:
    void Changed() { mirror.Changed(); }

private:
    std::vector<Ref<Material>> materials_;
    std::vector<bool> isOwn_;
    ShadowMode shadows_ = ShadowMode::On;
    bool receivesShadows_ = true, watchesMoves_ = false;
};

class MeshRenderer : public Renderer {
public:
    MeshRenderer() = default;
    MeshRenderer(Ref<Mesh> mesh, Ref<Material> material) : mesh_(std::move(mesh)) { SetSharedMaterial(std::move(material)); }

    Ref<Mesh> SharedMesh() const { return mesh_; }
    void SetSharedMesh(Ref<Mesh> mesh);
    // This renderer's own copy, made on the first call.
    Ref<Mesh> OwnMesh();
    Box WorldBounds() const override;
    void CopyTo(SceneObject& target) const override;

private:
    Ref<Mesh> mesh_;
    bool isOwnMesh_ = false;
};

// A line of one width through points, in the object's own space, always facing the camera.
class LineRenderer : public Renderer {
public:
    void SetPoints(std::vector<Vec3> points, bool isClosed = false);
    const std::vector<Vec3>& Points() const { return points_; }
    bool IsClosed() const { return isClosed_; }
    void SetWidth(float metres);
    float Width() const { return width_; }
    void SetColors(Color start, Color end);
    Color StartColor() const { return start_; }
    Color EndColor() const { return end_; }
    Box WorldBounds() const override;
    void CopyTo(SceneObject& target) const override;

private:
    std::vector<Vec3> points_;
    bool isClosed_ = false;
    float width_ = 0.01f;
    Color start_, end_;
};

// A coloured rim around everything drawn on this object and below it.
class Outline : public Listed<Outline> {
public:
    Color color = Color::Bytes(60, 145, 200);
    float strength = 1;  // 0 to 1, for fading
};

// A lamp, which casts no shadow. The sun belongs to Daylight.
class Light : public Listed<Light> {
public:
    enum class Kind { Directional, Point };

    Kind kind = Kind::Point;
    Color color;
    float intensity = 1;  // 1 is an ordinary lamp, or as much as the sun gives on a clear day
    float range = 10;     // metres
    void CopyTo(SceneObject& target) const override;
};

// Catches what stands around it: while it is active, smooth surfaces reflect that. It looks anew only on request.
class ReflectionProbe : public Listed<ReflectionProbe> {
public:
    void Request() { ++requests_; }
    int Requests() const { return requests_; }

private:
    int requests_ = 0;
};

}  // namespace engine
