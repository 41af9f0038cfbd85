/*
 * Makes flat parts of meshes reflect. Each mirror stands in one shared list for as long as it
 * lives; DrawSome picks from that list those a camera sees, sorts them by apparent size and has
 * some of them drawn. Draw takes the glass for a window, looks through it from the eye's mirror
 * image, and tells the material how the resulting picture lies on the mesh.
 */
#include "engine/render/GpuMirror.h"

#include <filament/TextureSampler.h>

#include <algorithm>

#include "engine/render/Exposure.h"
#include "engine/render/GpuTexture.h"

namespace engine {

namespace {

// The list is never freed, so a mirror destroyed while the program ends can still strike itself
// off.
std::vector<GpuMirror*>& Mirrors() {
    static auto* mirrors = new std::vector<GpuMirror*>();
    return *mirrors;
}

}  // namespace

std::unique_ptr<GpuMirror> GpuMirror::For(const MeshRenderer& object, const std::vector<uint32_t>& part) {
    Box box;
    const auto& positions = object.SharedMesh()->positions;
    for (const uint32_t index : part)
        if (index < positions.size()) box.Grow(positions[index]);
    // Flatness is judged at the size in the world, since an uneven scale can flatten a part or
    // thicken it. The thinnest axis may measure at most a tenth of the smaller of the others: 1 by
    // 2 by 0.05 is a mirror, 1 by 2 by 0.2 isn't.
    const Vec3 size = box.Size() * glm::abs(object.Owner().WorldScale());
    const int thin = size.x < size.y ? (size.x < size.z ? 0 : 2) : (size.y < size.z ? 1 : 2);
    if (size[thin] > .1f * std::min(size[(thin + 1) % 3], size[(thin + 2) % 3])) return nullptr;
    return std::unique_ptr<GpuMirror>(new GpuMirror(object, box, thin));
}

GpuMirror::GpuMirror(const MeshRenderer& object, const Box& box, int thin)
    : object_(object), box_(box), thin_(thin), material_(Shaders::NewInstance(Shader::Mirror)) {
    Mirrors().push_back(this);
    // Until its turn comes it is a white glass.
    material_->setParameter("picture", Kept::Of<GpuTexture>(GpuTexture::White()).AsItIs(), filament::TextureSampler());
    for (const char* side : {"across", "up"}) material_->setParameter(side, filament::math::float4(0));
}

GpuMirror::~GpuMirror() { std::erase(Mirrors(), this); }

size_t GpuMirror::DrawSome(const Camera& camera, float pixels, size_t right, size_t count) {
    if (camera.isOrthographic) return kMost;
    std::vector<std::pair<float, GpuMirror*>> seen;  // by how large it looks
    for (GpuMirror* mirror : Mirrors()) {
        const Box bounds = mirror->object_.WorldBounds();
        if (camera.mask >> mirror->object_.Owner().Layer() & 1 && camera.Sees(bounds))
            seen.emplace_back(glm::length(bounds.Size()) / glm::distance(bounds.Center(), camera.Owner().Position()),
                              mirror);
    }
    // `right` is a place in this order, so it means something only as long as the order stays the
    // same.
    std::ranges::sort(seen, std::greater());
    const size_t end = std::min(right + count, kMost);
    // Beyond `end`, a few mirrors that have no picture yet get their first. With 30 seen, `right`
    // 0 and `count` 2, the two largest are drawn and up to two such others, and the answer is 2.
    size_t newOnes = kAtOnce;
    for (size_t i = right; i < seen.size(); i++)
        if (i < end || (seen[i].second->width_ == 0 && newOnes > 0 && newOnes--)) seen[i].second->Draw(camera, pixels);
    return end < seen.size() ? end : kMost;
}

void GpuMirror::Draw(const Camera& camera, float pixels) {
    const int i = (thin_ + 1) % 3, j = (thin_ + 2) % 3;
    const Mat4& place = object_.Owner().WorldMatrix();
    const Vec3 eye = camera.Owner().Position();

    // The glass's side that faces the eye: a corner, and two edges from there.
    Vec3 corner = box_.min, across(0), up(0);
    // The eye is brought into the object's coordinates to tell which of the two thin faces it
    // looks at.
    if (Vec3(glm::inverse(place) * Vec4(eye, 1))[thin_] > box_.Center()[thin_]) corner[thin_] = box_.max[thin_];
    across[i] = box_.Size()[i], up[j] = box_.Size()[j];
    const Vec3 from = place * Vec4(corner, 1), right = place * Vec4(across, 0), top = place * Vec4(up, 0);
    Vec3 out = Normalized(glm::cross(right, top));
    if (glm::dot(eye - from, out) < 0) out = -out;
    const float distance = glm::dot(eye - from, out);
    // An eye almost in the plane of the glass sees nothing in it, and the window would have no
    // depth; the last picture stays.
    if (distance < .01f) return;

    // An eye 2 m before the glass moves 4 m along the normal, to 2 m behind it.
    const Vec3 behind = eye - out * (2 * distance);
    const Quat turn = LookRotation(out, top);
    // Two opposite corners as seen from behind. The edge `across` may run leftwards there, which
    // the window evens out and the mapping below must undo.
    const Vec3 a = glm::inverse(turn) * (from - behind), b = glm::inverse(turn) * (from + right + top - behind);
    const bool isFlipped = b.x < a.x;
    const Rect window{std::min(a.x, b.x), a.y, std::abs(b.x - a.x), b.y - a.y};

    // The picture gets about as many pixels as the glass covers on the screen. At 1080 pixels, 60
    // degrees and 2 m, one metre takes 468, rounded up to 480. Steps of 32 spare a new target for
    // each small move.
    const float perMetre = pixels / (2 * std::tan(ToRadians(camera.fieldOfView) / 2) * std::max(distance, .3f));
    const auto fitting = [&](float metres) {
        return std::clamp(int(std::ceil(metres * perMetre / 32)) * 32, 32, 1024);
    };
    if (const int width = fitting(window.width), height = fitting(window.height);
        width != width_ || height != height_) {
        width_ = width, height_ = height;
        picture_ = TargetTexture(width, height, filament::Texture::InternalFormat::RGBA8, true);
        material_->setParameter("picture", picture_.Picture(),
                                filament::TextureSampler(filament::TextureSampler::MagFilter::LINEAR));
    }
    DrawThroughWindow(camera, behind, turn, window, distance, picture_.Target(), width_, height_);

    // Both mappings are a dot product with the point in the object's coordinates and 1. With the
    // corner at -1 and an edge of 2, x from -1 to 1 gives 0 to 1, or 1 to 0 when flipped.
    filament::math::float4 toAcross{0}, toUp{0};
    toAcross[i] = (isFlipped ? -1 : 1) / across[i],
    toAcross.w = isFlipped ? 1 + corner[i] / across[i] : -corner[i] / across[i];
    toUp[j] = 1 / up[j], toUp.w = -corner[j] / up[j];
    material_->setParameter("across", toAcross);
    material_->setParameter("up", toUp);
}

}  // namespace engine
