/*
 * Holds what a scene object shows and passes changes on to its mirror. A renderer has no mirror
 * until it is active and the Appeared hook gives it one; from then on the setters report through
 * Changed() and the scene object through Moved(). Materials and meshes stay shared until somebody
 * asks for an own copy.
 */
#include "engine/scene/Renderers.h"

namespace engine {

Hook<void(Renderer&)> Renderer::Appeared("Renderer::Appeared");

void Renderer::ActiveChanged() {
    // A mirror stays through switching off and on; it is only told.
    if (mirror.Get()) return Changed();
    if (IsActive()) Appeared(*this);
    // Moves matter only once there is a mirror. WatchMoves() doesn't look for an earlier entry, so
    // watchesMoves_ keeps this to one call.
    if (mirror.Get() && !watchesMoves_) watchesMoves_ = true, WatchMoves();
}

void Renderer::Moved() {
    if (mirror.Get()) mirror.Get()->Moved();
}

void Renderer::SetSharedMaterials(std::vector<Ref<Material>> materials) {
    materials_ = std::move(materials);
    // All count as shared again, even one that was an own copy before, so the next OwnMaterial()
    // makes a new one.
    isOwn_.assign(materials_.size(), false);
    Changed();
}

Ref<Material> Renderer::OwnMaterial(size_t part) {
    if (part >= materials_.size() || !materials_[part]) return nullptr;
    if (!isOwn_[part]) {
        materials_[part] = materials_[part]->Copy();
        // The copy of an instance may have the suffix already and gets no second one.
        if (!materials_[part]->name.ends_with(" (Instance)")) materials_[part]->name += " (Instance)";
        isOwn_[part] = true;
        Changed();
    }
    return materials_[part];
}

void Renderer::SetShadows(ShadowMode mode) {
    if (shadows_ != mode) shadows_ = mode, Changed();
}

void Renderer::SetReceivesShadows(bool receives) {
    if (receivesShadows_ != receives) receivesShadows_ = receives, Changed();
}

void MeshRenderer::SetSharedMesh(Ref<Mesh> mesh) {
    mesh_ = std::move(mesh), isOwnMesh_ = false;
    Changed();
}

Ref<Mesh> MeshRenderer::OwnMesh() {
    if (mesh_ && !isOwnMesh_) {
        mesh_ = mesh_->Copy(), isOwnMesh_ = true;
        Changed();
    }
    return mesh_;
}

Box MeshRenderer::WorldBounds() const { return mesh_ ? mesh_->Bounds().Transformed(Owner().WorldMatrix()) : Box(); }

namespace {

void CopySettings(const Renderer& from, Renderer& to) {
    to.SetSharedMaterials(from.SharedMaterials());
    to.SetShadows(from.Shadows());
    to.SetReceivesShadows(from.ReceivesShadows());
    to.SetEnabled(from.IsEnabled());
}

}  // namespace

void MeshRenderer::CopyTo(SceneObject& target) const {
    auto* copy = target.Add<MeshRenderer>();
    // Marks the mesh as shared in the copy, whose OwnMesh() will then make another.
    copy->SetSharedMesh(mesh_);
    CopySettings(*this, *copy);
}

void LineRenderer::SetPoints(std::vector<Vec3> points, bool isClosed) {
    points_ = std::move(points), isClosed_ = isClosed;
    Changed();
}

void LineRenderer::SetWidth(float metres) { width_ = metres, Changed(); }
void LineRenderer::SetColors(Color start, Color end) { start_ = start, end_ = end, Changed(); }

Box LineRenderer::WorldBounds() const {
    Box bounds;
    // Covers the points alone, without the width; with no points the box stays as constructed.
    for (const Vec3& point : points_) bounds.Grow(Owner().ToWorld(point));
    return bounds;
}

void LineRenderer::CopyTo(SceneObject& target) const {
    auto* copy = target.Add<LineRenderer>();
    copy->SetPoints(points_, isClosed_);
    copy->SetWidth(width_);
    copy->SetColors(start_, end_);
    CopySettings(*this, *copy);
}

void Light::CopyTo(SceneObject& target) const {
    auto* copy = target.Add<Light>();
    copy->kind = kind, copy->color = color, copy->intensity = intensity, copy->range = range;
    copy->SetEnabled(IsEnabled());
}

}  // namespace engine
