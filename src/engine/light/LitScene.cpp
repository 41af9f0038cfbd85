/*
 * Gathers the triangles of the scene's meshes in world space and lets Embree find what a ray
 * meets, or how much light gets through along it. The constructor fills corners_, triangles_ and
 * surfaces_, solid parts first, and then builds Rays on them; Embree reads the corners in place,
 * so these arrays must not change afterwards. Solid triangles need no callback. For the others,
 * IsMet and Stops decide by the surface and by whom the ray is for, and leave what they notice in
 * the Question that travels with the ray. LitScene::Find turns the raw hit into a place, normals
 * and a texture position.
 */
#include "engine/light/LitScene.h"

#include <embree3/rtcore.h>

#include <algorithm>
#include <numeric>

namespace engine {

// Triangles that stop whatever comes are tested by the library alone; about each of the others it asks.
class LitScene::Rays {
public:
    // The solid triangles are attached first, so Embree numbers their geometry 0 and the other one
    // 1, as first_ expects. With 100 solid triangles, hit 5 on geometry 1 is triangle 105.
    Rays(const LitScene& scene, size_t solidCount) : scene_(scene), first_{0, uint32_t(solidCount)} {
        Attach(solidCount, false);
        Attach(scene.triangles_.size() - solidCount, true);
        rtcSetSceneFlags(tree_, RTC_SCENE_FLAG_ROBUST);  // no ray slips through between two triangles
        rtcCommitScene(tree_);
    }
    ~Rays() { rtcReleaseScene(tree_), rtcReleaseDevice(device_); }
    // Embree keeps this object's address for the callbacks, so it must stay where it was built.
    Rays(const Rays&) = delete;

    struct Hit {
        uint32_t triangle;
        Vec2 share;
        float distance;
        // No more than a hint: Embree may offer a cut-away triangle beyond the hit before it finds
        // the hit. LitScene::Find takes it as a reason to look closer.
        bool isBehindBody;
    };
    std::optional<Hit> Find(const Ray& ray, For whom) const {
        Question question(whom);
        // Whatever is more than 10000 ray lengths away isn't found. The geometry number must be
        // invalid beforehand, since a miss leaves it as it was.
        RTCRayHit found{.ray = RayOf(ray, 1e4f)};
        found.hit.geomID = RTC_INVALID_GEOMETRY_ID;
        rtcIntersect1(tree_, &question, &found);
        if (found.hit.geomID == RTC_INVALID_GEOMETRY_ID) return {};
        return Hit{first_[found.hit.geomID] + found.hit.primID,
                   {found.hit.u, found.hit.v},
                   found.ray.tfar,
                   question.hasCutAway};
    }
    // Starts with full light, which Stops multiplies by the colour of each see-through surface
    // that it lets the ray cross. Embree sets tfar below 0 once something ends the ray; then
    // nothing arrives, whatever was gathered before.
    Vec3 Passage(const Ray& ray, float distance) const {
        Question question(For::Light);
        RTCRay asked = RayOf(ray, distance);
        rtcOccluded1(tree_, &question, &asked);
        return asked.tfar < 0 ? Vec3(0) : question.passage;
    }
    // What comes first on the way to the eye is the inner side of a body that is cut away. Where two of them meet, one
    // is left and the other entered at the same place.
    bool IsWithinBody(const Ray& toEye, float distance) const {
        constexpr float kSamePlace = 3e-5f;
        // For a mirror the cut-away triangles count as there, so they can be found at all.
        const auto first = Find(toEye, For::Mirror);
        if (!first || first->distance >= distance) return false;
        Question question(For::Eye);
        // Find returns only one of two walls at the same place, perhaps the one that is entered.
        // This second ray goes a little further and lets Stops take note of both.
        RTCRay asked = RayOf(toEye, first->distance + kSamePlace);
        rtcOccluded1(tree_, &question, &asked);
        return question.leavesBody;
    }

private:
    // Embree hands the context back to the callbacks, which cast it to this type. A query on this
    // tree must therefore pass a Question, and a new one each time, as its notes add up.
    struct Question : RTCIntersectContext {
        explicit Question(For whom) : whom(whom) { rtcInitIntersectContext(this); }
        For whom;
        Vec3 passage{1};
        bool hasCutAway = false;  // on the way, or behind its end
        bool leavesBody = false;
    };

    static RTCRay RayOf(const Ray& ray, float distance) {
        return {.org_x = ray.origin.x,
                .org_y = ray.origin.y,
                .org_z = ray.origin.z,
                .dir_x = ray.direction.x,
                .dir_y = ray.direction.y,
                .dir_z = ray.direction.z,
                .tfar = distance,
                .mask = ~0u};
    }

    void Attach(size_t count, bool asks) {
        const RTCGeometry geometry = rtcNewGeometry(device_, RTC_GEOMETRY_TYPE_TRIANGLE);
        const size_t start = asks ? first_[1] : 0;
        // Embree gets the corners without a copy. With 100 solid triangles the second geometry
        // starts at corner 300.
        rtcSetSharedGeometryBuffer(geometry, RTC_BUFFER_TYPE_VERTEX, 0, RTC_FORMAT_FLOAT3, scene_.corners_.data(),
                                   start * 3 * sizeof(Vec3), sizeof(Vec3), count * 3);
        auto* indices = static_cast<uint32_t*>(
            rtcSetNewGeometryBuffer(geometry, RTC_BUFFER_TYPE_INDEX, 0, RTC_FORMAT_UINT3, 3 * sizeof(uint32_t), count));
        // No corners are shared: triangle n has the corners 3n to 3n + 2, just as At reads them.
        std::iota(indices, indices + count * 3, 0u);
        if (asks) {
            rtcSetGeometryUserData(geometry, this);
            rtcSetGeometryIntersectFilterFunction(geometry, IsMet);
            rtcSetGeometryOccludedFilterFunction(geometry, Stops);
        }
        rtcCommitGeometry(geometry);
        rtcAttachGeometry(tree_, geometry);
        rtcReleaseGeometry(geometry);
    }

    // What the library tells of a hit that it asks about.
    struct Asked {
        // Rays are asked about one at a time, so Embree's pointers lead to a plain RTCRay and
        // RTCHit. Only the second geometry has callbacks, hence first_[1].
        explicit Asked(const RTCFilterFunctionNArguments* call)
            : question(*static_cast<Question*>(call->context)), hit(*reinterpret_cast<const RTCHit*>(call->hit)) {
            const auto& rays = *static_cast<const Rays*>(call->geometryUserPtr);
            const auto& ray = *reinterpret_cast<const RTCRay*>(call->ray);
            const uint32_t triangle = rays.first_[1] + hit.primID;
            const Triangle corners = rays.scene_.At(triangle);
            surface = corners.surface;
            uv = rays.scene_.UvAt(triangle, {hit.u, hit.v});
            // A ray along (0, 0, -1) that meets a triangle facing (0, 0, 1) gives 1; from the
            // other side it gives -1.
            slant = -glm::dot(glm::normalize(glm::cross(corners.b - corners.a, corners.c - corners.a)),
                              Vec3(ray.dir_x, ray.dir_y, ray.dir_z));
        }
        Question& question;
        const RTCHit& hit;
        const Surface* surface;
        Vec2 uv;
        float slant;  // below 0: from behind
    };
    // Clearing valid[0] drops the candidate, and Embree searches on. The cut-away mark is set for
    // dropped candidates too, for those are what the eye looks through.
    static void IsMet(const RTCFilterFunctionNArguments* call) {
        const Asked asked(call);
        const For whom = asked.question.whom;
        const bool isThere = whom == For::Eye     ? !asked.surface->IsHidden(asked.slant < 0)
                             : whom == For::Light ? !asked.surface->LetsLightPass()
                                                  : !asked.surface->OnlyGivesLight();
        asked.question.hasCutAway |= asked.surface->IsCutAway();
        if (!isThere || asked.surface->IsHole(asked.uv)) call->valid[0] = 0;
    }
    // For the eye this only takes notes and drops every candidate. For light, a see-through
    // surface is dropped once its colour is multiplied in: after two that pass .5 and .2, a tenth
    // is left and the ray goes on. At a thousandth or less in all colours the hit stands and ends
    // the search.
    static void Stops(const RTCFilterFunctionNArguments* call) {
        const Asked asked(call);
        const Surface& surface = *asked.surface;
        if (asked.question.whom == For::Eye) {
            asked.question.leavesBody |= asked.slant < 0 && surface.IsCutAway();
            call->valid[0] = 0;
        } else if (surface.LetsLightPass() || surface.IsHole(asked.uv)) call->valid[0] = 0;
        else if (surface.IsSeeThrough()) {
            Vec3& passage = asked.question.passage;
            passage *= surface.At(asked.uv).Passed(std::abs(asked.slant));
            if (std::max({passage.x, passage.y, passage.z}) > .001f) call->valid[0] = 0;
        }
    }

    const LitScene& scene_;
    const std::array<uint32_t, 2> first_;  // triangle of each of the library's two shapes
    // Has to be declared before tree_, which is made from it.
    const RTCDevice device_ = rtcNewDevice(nullptr);
    const RTCScene tree_ = rtcNewScene(device_);
};

// ---- Reading the scene -----------------------------------------------------------------------------------------

LitScene::LitScene(const Camera& camera, uint32_t bodies) {
    size_t solidCount = 0;
    // Goes over the scene twice, because Rays needs all solid triangles in one run at the start,
    // and a single mesh may have parts of both kinds.
    for (const bool areSolid : {true, false}) {
        for (const auto& root : SceneObject::Roots())
            root->ForEach(
                [&](SceneObject& object) {
                    const auto* renderer = object.Get<MeshRenderer>();
                    if (renderer && renderer->IsEnabled() && renderer->SharedMesh() &&
                        (camera.mask >> object.Layer() & 1))
                        Add(*renderer, *renderer->SharedMesh(), areSolid, bodies >> object.Layer() & 1);
                },
                false);
        if (areSolid) solidCount = triangles_.size();
    }
    // Must be added before Rays takes the address of corners_, which may move when it grows.
    corners_.emplace_back(0);  // the library reads a little further than it needs
    rays_ = std::make_unique<Rays>(*this, solidCount);
}

// Stands here because the unique_ptr needs the complete Rays to delete it.
LitScene::~LitScene() = default;

// corners_ and triangles_ grow together, three to one. Whatever makes a triangle unfit has to be
// found before either of them grows, or all later indices are off.
void LitScene::Add(const MeshRenderer& object, const Mesh& mesh, bool areSolid, bool isBody) {
    const Mat4& place = object.Owner().WorldMatrix();
    // With the plain matrix, normals would lean off the surface of an unevenly stretched object.
    const glm::mat3 turn = glm::transpose(glm::inverse(glm::mat3(place)));
    // A mirroring matrix reverses the winding and so swaps front and back. Exchanging two corners
    // undoes that, which the slant in Asked relies on.
    const bool isMirrored = glm::determinant(glm::mat3(place)) < 0;
    const auto& materials = object.SharedMaterials();
    const size_t count = mesh.positions.size();
    for (size_t part = 0; part < std::min(mesh.parts.size(), materials.size()); part++) {
        if (!materials[part]) continue;
        const Surface surface(object, *materials[part], isBody);
        if (surface.IsMadeUp() || surface.IsSolid() != areSolid) continue;
        surfaces_.push_back(surface);
        const auto& indices = mesh.parts[part];
        for (size_t i = 0; i + 2 < indices.size(); i += 3) {
            std::array<uint32_t, 3> order{indices[i], indices[i + 1], indices[i + 2]};
            if (isMirrored) std::swap(order[1], order[2]);
            if (std::ranges::any_of(order, [&](uint32_t corner) { return corner >= count; })) continue;
            Vec3 corners[3];
            for (size_t k = 0; k < 3; k++) corners[k] = Vec3(place * Vec4(mesh.positions[order[k]], 1));
            // A NaN or infinity in any corner carries into the sum, so one test covers all nine
            // numbers.
            if (!std::isfinite(glm::dot(corners[0] + corners[1] + corners[2], Vec3(1))))
                continue;  // of a damaged model
            corners_.insert(corners_.end(), corners, corners + 3);
            // An index, not a pointer, since surfaces_ may still move while parts are added.
            Shading shading{.surface = uint32_t(surfaces_.size() - 1)};
            for (size_t k = 0; k < 3; k++) {
                // A list that doesn't match the positions is ignored and leaves zeros, for which
                // LitScene::Find falls back to the flat normal and skips the relief.
                if (mesh.normals.size() == count) shading.normals[k] = Normalized(turn * mesh.normals[order[k]]);
                if (mesh.uvs.size() == count) shading.uvs[k] = mesh.uvs[order[k]];
            }
            triangles_.push_back(shading);
        }
    }
}

LitScene::Triangle LitScene::At(size_t index) const {
    const Vec3* corners = &corners_[index * 3];
    return {corners[0], corners[1], corners[2], &surfaces_[triangles_[index].surface]};
}

Vec2 LitScene::UvAt(size_t triangle, Vec2 share) const {
    const auto& uvs = triangles_[triangle].uvs;
    return uvs[0] * (1 - share.x - share.y) + uvs[1] * share.x + uvs[2] * share.y;
}

// ---- Asking ----------------------------------------------------------------------------------------------------

Vec3 LitScene::Passage(const Ray& ray, float distance) const { return rays_->Passage(ray, distance); }

std::optional<RayEnd> LitScene::Find(const Ray& ray, For whom) const {
    const auto hit = rays_->Find(ray, whom);
    if (!hit) return {};
    const Shading& shading = triangles_[hit->triangle];
    const Triangle triangle = At(hit->triangle);
    const Vec3 across = triangle.b - triangle.a, along = triangle.c - triangle.a;
    const Vec3 weights(1 - hit->share.x - hit->share.y, hit->share.x, hit->share.y);
    // Mixed from the corners, the place stays on the triangle; a step along the ray would lose
    // precision with distance.
    RayEnd end{.place = triangle.a * weights.x + triangle.b * weights.y + triangle.c * weights.z,
               .face = glm::normalize(glm::cross(across, along)),
               .distance = hit->distance,
               .surface = triangle.surface,
               .uv = UvAt(hit->triangle, hit->share)};
    const Vec3 round = shading.normals[0] * weights.x + shading.normals[1] * weights.y + shading.normals[2] * weights.z;
    // Absent normals, or ones that cancel each other out, leave next to nothing to normalize.
    end.normal = glm::dot(round, round) > .01f ? glm::normalize(round) : end.face;
    if (end.surface->HasRelief()) {
        // Where the texture's axes point on the triangle.
        const Vec2 u = shading.uvs[1] - shading.uvs[0], v = shading.uvs[2] - shading.uvs[0];
        // Solves across = right * u.x + up * u.y and along = right * v.x + up * v.y. With across
        // (1, 0, 0), along (0, 1, 0), u (-1, 0) and v (0, 1), area is -1 and right becomes (-1, 0,
        // 0), so the relief follows a mirrored texture. At area 0 the texture has no two axes to
        // solve for.
        if (const float area = u.x * v.y - u.y * v.x; area != 0) {
            const auto level = [&](Vec3 axis) { return Normalized(axis - end.normal * glm::dot(axis, end.normal)); };
            const Vec3 right = level((across * v.y - along * u.y) / area),
                       up = level((along * u.x - across * v.x) / area);
            const Vec3 relief = end.surface->NormalAt(end.uv);
            end.normal = glm::normalize(right * relief.x + up * relief.y + end.normal * relief.z);
        }
    }
    // Comes after the relief, which is laid on the outer side. The face turns towards the ray
    // first, then the normal follows the face.
    if (glm::dot(end.face, ray.direction) > 0) end.face = -end.face;
    if (glm::dot(end.normal, end.face) < 0) end.normal = -end.normal;
    // The extra rays are spent only if something cut away was noticed. They start a little off the
    // face so as not to meet the triangle itself.
    end.isCut = whom == For::Eye && hit->isBehindBody &&
                rays_->IsWithinBody({end.place + end.face * 1e-4f, -ray.direction}, end.distance);
    return end;
}

}  // namespace engine
