#include "photographer/Photo.h"

#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/scene/Layers.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallSideController.h"
#include "app/shell/Main.h"
#include "document/catalog/FurnitureInfo.h"
#include "engine/physics/Primitives.h"

namespace backend {

using namespace app;

namespace {

constexpr float kEvenShare = .8f;  // of the room's own light that stays

// Light adds up; the numbers of a picture don't.
float Decoded(uint8_t coded) {
    static const auto table = [] {
        std::array<float, 256> light;
        for (size_t i = 0; i < light.size(); i++) light[i] = std::pow(float(i) / 255, 2.2f);
        return light;
    }();
    return table[coded];
}

uint8_t Coded(float light) { return uint8_t(std::lround(255 * std::pow(std::clamp(light, 0.f, 1.f), 1 / 2.2f))); }

// An afternoon's sun and nothing else.
Daylight Sun(Vec3 inward) {
    Daylight light;
    light.around = {0, 0, 0};
    light.hasLamps = false;
    light.sun = 3, light.sunSize = 2, light.sunColor = Color::Bytes(255, 236, 208);
    light.sunDirection = LookRotation(inward) * FromEuler(30, 24, 0) * kForward;
    return light;
}

// They shine through walls, so not far.
void SwitchLampsOn(const AbstractRoomController& room) {
    for (const auto& item : ProjectHelper::FindAllFurniture(BaseEditorView::ViewLevel()->GetLevel())) {
        auto* lamp = AbstractController::For<DraggableFurnitureController>(item.Get());
        if (!lamp || !lamp->Info() || (!room.IsLevel() && RoomSearch::GetRoomByController(lamp) != &room)) continue;
        const auto is = [&](const char* tag) { return std::ranges::count(lamp->Info()->Tags(), tag) > 0; };
        if (!is("TableLamp") && !is("FloorLamp") && !is("WallSconces")) continue;
        const auto bulb = SceneObject::Create("Bulb", &lamp->Owner());
        bulb->SetPosition(lamp->GetBoxCenter() + kUp * (lamp->GetDimensions().Size().y * .3f));
        const auto light = bulb->Add<Light>();
        light->color = Color::Bytes(255, 200, 140), light->intensity = .09f, light->range = 2.5f;
    }
}

// A ceiling is too thin to keep the sun out of its corners.
void AddRoof(const AbstractRoomController& room) {
    Box box;
    for (const Vec2 corner : room.Shape()) box.Grow({corner.x, room.Ceiling()->Center3().y + .3f, corner.y});
    const auto roof = CreatePrimitive(Primitive::Cube, "Roof", &room.Owner());
    roof->SetPosition(box.Center());
    roof->SetLocalScale(box.Size() + .56f);
    roof->SetLayer(Layers::Wall3D);
    roof->Get<MeshRenderer>()->SetShadows(ShadowMode::Only);
}

// The many samples of a picture smooth its edges, and its fabrics with them: this brings those back.
void Sharpen(Texture& picture) {
    constexpr float kAmount = .6f;
    const std::vector<uint8_t> soft = picture.Pixels();
    const size_t row = size_t(picture.Width()) * 4;
    auto& pixels = picture.MutablePixels();
    for (size_t start = row; start + row < soft.size(); start += row)
        for (size_t i = start + 4; i < start + row - 4; i++) {
            const float around = float(soft[i - 4] + soft[i + 4] + soft[i - row] + soft[i + row]) / 4;
            pixels[i] = uint8_t(std::clamp(std::lround(soft[i] + (soft[i] - around) * kAmount), 0l, 255l));
        }
}

Vec4 Between(const Texture& picture, Vec2 share) {
    const Vec2 last(picture.Width() - 1, picture.Height() - 1);
    const Vec2 at = glm::clamp(share * (last + 1.f) - .5f, Vec2(0), last - .001f), rest = glm::fract(at);
    const auto pixel = [&](int right, int up) {
        const uint8_t* bytes =
            &picture.Pixels()[(size_t(int(at.y) + up) * size_t(picture.Width()) + size_t(int(at.x) + right)) * 4];
        return Vec4(bytes[0], bytes[1], bytes[2], bytes[3]);
    };
    return glm::mix(glm::mix(pixel(0, 0), pixel(1, 0), rest.x), glm::mix(pixel(0, 1), pixel(1, 1), rest.x), rest.y);
}

}  // namespace

Photo::Photo(const AbstractRoomController& room) {
    const Vec3 eye = Main::MainCamera().Owner().Position();
    for (const Vec2 corner : BaseEditorView::ViewLevel()->Shape())
        reach_ = std::max(reach_, glm::distance(eye, Vec3(corner.x, 0, corner.y)) + 1);
    SwitchLampsOn(room);
    if (!room.IsLevel()) AddRoof(room);
    float largest = 0;
    for (const auto& side : room.WallSides()) {
        auto* face = AbstractController::For<WallSideController>(side.Get());
        if (!face || !face->IsInnerSideOfExternalWall()) continue;
        float area = 0;
        for (const auto* opening : face->Openings().All<OpeningFurnitureController>())
            if (opening->Info() && opening->Info()->IsWindow())
                area += opening->Item().Width() * opening->Item().Height();
        if (area > largest) largest = area, inward_ = -face->Normal();
    }
    for (auto* renderer : ProjectController::Instance()->building->Owner().GetAllBelow<MeshRenderer>(false))
        if (const auto& name = renderer->Owner().Name(); name == "OpeningView" || name == "WallSideView")
            views_.push_back(&renderer->Owner());
}

Ref<Texture> Photo::Take(int width, int height) const {
    Camera& camera = Main::MainCamera();
    camera.isSmooth = camera.hasAmbientOcclusion = true;
    camera.clear = Camera::Clear::Sky;
    camera.daylight = Daylight::OfScene();
    Color& around = camera.daylight->around;
    if (inward_) around = {around.r * kEvenShare, around.g * kEvenShare, around.b * kEvenShare};
    const Ref<Texture> photo = camera.TakePicture(width, height);
    if (photo) Sharpen(*photo);
    if (!photo || !inward_) return photo;

    const float farClip = std::exchange(camera.farClip, reach_);
    camera.hasAmbientOcclusion = false;
    camera.clear = Camera::Clear::Color, camera.background = {0, 0, 0, 1};
    camera.daylight = Sun(*inward_);
    for (const auto& view : views_) view->SetActive(false);
    const Ref<Texture> sunlit = camera.TakePicture(width, height);
    for (const auto& view : views_) view->SetActive(true);
    camera.farClip = farClip;
    if (!sunlit) return nullptr;

    // As on film, what is bright already gains less.
    auto& pixels = photo->MutablePixels();
    for (size_t i = 0; i < pixels.size(); i++)
        pixels[i] = Coded(1 - (1 - Decoded(pixels[i])) * (1 - Decoded(sunlit->Pixels()[i])));
    return photo;
}

// Six photos that overlap, one passing softly into the next.
Ref<Texture> Photo::TakePanorama(int width, int height) const {
    constexpr float kReach = 1.2f;  // of each from its middle, where a cube's side ends at 1
    Camera& camera = Main::MainCamera();
    const float heading = camera.Owner().Euler().y;
    camera.fieldOfView = ToDegrees(2 * std::atan(kReach));
    const int side = Round(float(width) * kReach / kPi);
    std::vector<Vec4> sums(size_t(width) * size_t(height), Vec4(0));
    for (const Vec2 look : {Vec2(0, 0), Vec2(0, 90), Vec2(0, 180), Vec2(0, 270), Vec2(90, 0), Vec2(-90, 0)}) {
        camera.Owner().SetRotation(FromEuler(look.x, heading + look.y, 0));
        const Ref<Texture> photo = Take(side, side);
        if (!photo) return nullptr;
        const Quat back = glm::inverse(FromEuler(look.x, look.y, 0));
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++) {
                const float across = ((float(x) + .5f) / float(width) - .5f) * 2 * kPi,
                            up = ((float(y) + .5f) / float(height) - .5f) * kPi;
                const Vec3 way =
                    back * Vec3(std::sin(across) * std::cos(up), std::sin(up), std::cos(across) * std::cos(up));
                if (way.z <= 0) continue;
                const Vec2 at = Vec2(way) / (way.z * kReach);
                const float weight = 1 - std::max(std::abs(at.x), std::abs(at.y));
                if (weight > 0)
                    sums[size_t(y) * size_t(width) + size_t(x)] +=
                        Vec4(Vec3(Between(*photo, at / 2.f + .5f)), 1) * weight;
            }
    }
    std::vector<uint8_t> pixels;
    for (const Vec4 sum : sums)
        for (int i = 0; i < 4; i++) pixels.push_back(i == 3 ? 255 : uint8_t(std::lround(sum[i] / sum.w)));
    return Make<Texture>(width, height, std::move(pixels));
}

}  // namespace backend
