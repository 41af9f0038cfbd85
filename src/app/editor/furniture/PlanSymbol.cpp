#include "app/editor/furniture/PlanSymbol.h"

#include "engine/physics/Primitives.h"
#include "engine/resources/Pictures.h"
#include "engine/scene/Renderers.h"

namespace app {

namespace {

constexpr float kPixelsPerMetre = 400;

// These serve many sizes. So much of their edge, in metres, is never stretched: lines keep their width.
Vec2 FirmEdge(const std::string& picture) {
    if (picture.ends_with("rectangle.png")) return Vec2(.04f);
    return picture.ends_with("plan_window.png") || picture.ends_with("plan_garage_door.png") ? Vec2(.02f, 0) : Vec2(0);
}

// A square of 1 x 1 in x and z whose picture has the edge that it needs at that size.
Ref<Mesh> Framed(Vec2 size, Vec2 edge, Vec2 pixels) {
    auto mesh = Make<Mesh>();
    const Vec2 at = glm::min(edge / size, Vec2(.5f)), inPicture = edge * kPixelsPerMetre / pixels;
    for (uint32_t y = 0; y < 4; y++)
        for (uint32_t x = 0; x < 4; x++) {
            const auto pick = [&](Vec2 e) {
                const float steps[2][4] = {{0, e.x, 1 - e.x, 1}, {0, e.y, 1 - e.y, 1}};
                return Vec2(steps[0][x], steps[1][y]);
            };
            const Vec2 place = pick(at) - .5f;
            mesh->positions.emplace_back(place.x, 0, place.y);
            mesh->uvs.push_back(pick(inPicture));
            const uint32_t i = y * 4 + x;
            if (x < 3 && y < 3) mesh->parts[0].insert(mesh->parts[0].end(), {i, i + 4, i + 5, i, i + 5, i + 1});
        }
    mesh->normals.assign(16, kUp);
    mesh->Changed();
    return mesh;
}

}  // namespace

bool PlanSymbol::Show(SceneObject& owner, const std::string& picture, int layer, const char* name) {
    if (picture != picture_) Hide();
    if (!object_) {
        const Ref<Texture> texture = picture.empty() ? nullptr : Pictures::Packaged(picture);
        if (!texture || texture->IsEmpty()) return false;
        texture->wrap = Texture::Wrap::Clamp;
        auto material = Make<Material>("Sprites/Default");
        material->SetMainTexture(texture);
        object_ = CreatePrimitive(Primitive::Plane, name, &owner, material);
        object_->Get<MeshRenderer>()->SetShadows(ShadowMode::Off);
        picture_ = picture;
        picturePixels_ = Vec2(texture->Width(), texture->Height());
    }
    object_->SetLayer(layer);
    return true;
}

void PlanSymbol::Hide() {
    if (object_) object_->Destroy();
    object_ = nullptr;
    picture_.clear();
}

void PlanSymbol::Place(Vec3 position, Quat rotation, Vec2 size) {
    if (!object_) return;
    if (const Vec2 edge = FirmEdge(picture_); edge.x > 0)
        object_->Get<MeshRenderer>()->SetSharedMesh(Framed(glm::max(glm::abs(size), Vec2(.001f)), edge, picturePixels_));
    object_->SetPosition(position);
    object_->SetRotation(rotation);
    object_->SetLocalScale(Vec3(size.x, 1, size.y) / object_->Parent()->WorldScale());
}

}  // namespace app
