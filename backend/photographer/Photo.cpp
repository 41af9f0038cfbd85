#include "photographer/Photo.h"

#include <set>

#include "app/editor/export/RenderSceneLights.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/scene/BuildingController.h"
#include "app/editor/scene/Layers.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/RoomController.h"
#include "app/editor/scene/RoomLight.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/shell/Main.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/core/PolyLabel.h"
#include "engine/physics/Primitives.h"

namespace backend {

using namespace app;
using Opening = Illumination::Opening;

namespace {

constexpr Vec3 kSky{5, 5.4f, 6}, kGround{1.6f, 1.6f, 1.5f}, kSun{30, 27, 23};
constexpr float kNight = .02f;                                                   // of the daylight
constexpr Vec3 kSummerHorizon{.5f, .7f, .85f}, kSummerZenith{.16f, .37f, .66f};  // as one sees it

Opening HoleIn(const WallSideController& face, const app::Opening& opening) {
    const WallHole hole = WallSideController::HoleOf(opening);
    const Vec3 middle = face.ProjectTo3D({(hole.left + hole.right) / 2, (hole.foot + hole.top) / 2});
    return {middle + face.Normal() * face.Side().Thickness(), face.Right() * ((hole.right - hole.left) / 2),
            kUp * ((hole.top - hole.foot) / 2)};
}

// Cloth at a window glows in the daylight behind it.
void LetLightThrough(AbstractController& curtain) {
    for (auto* part : curtain.Owner().GetAllBelow<MeshRenderer>(false))
        for (size_t i = 0; i < part->SharedMaterials().size(); i++)
            if (const auto& material = part->SharedMaterials()[i]; material && material->GetFloat("_Glossiness") < .1f)
                part->OwnMaterial(i)->SetFloat("_Translucency", .5f);
}

// A window has a model in each face of its wall. The one outside isn't seen from within, and would leave the wall
// beside the glass in the dark.
void RemoveHiddenModel(const OpeningFurnitureController& opening) {
    SceneObject* model = opening.Asset();
    if (model && model != &opening.Owner() && !opening.Visible()) model->SetActive(false);
}

// A wall that is seen without its plinth and its moulding isn't darker there.
void RemoveHiddenStrips(const WallSide& side) {
    for (const auto& strip : {side.Plinth(), side.CeilingMolding()})
        if (auto* shown = AbstractController::For<AbstractController>(strip.Get()); shown && !shown->IsShown())
            shown->Owner().SetActive(false);
}

// A room without a window may have no lamp either, and then it would be dark: there the photographer hangs up a soft
// light, which nobody sees.
Ref<SceneObject> HangLight(const RoomController& room) {
    const auto glowing = Make<Material>("Standard");
    glowing->SetKeyword("_EMISSION", true);
    glowing->SetColor("_EmissionColor", {1, 1, 1});
    glowing->SetFloat("_OnlyLight", 1);
    const CeilingController& ceiling = *room.Ceiling();
    const auto light = CreatePrimitive(Primitive::Quad, "PhotoLight", &room.Owner(), glowing);
    light->SetLayer(ceiling.Owner().Layer());
    // In a narrow closet a larger one would shine through the wall into the next room.
    const std::vector<Vec2> outline = room.Shape();
    const Vec2 middle = PolyLabel::GetPolyLabel(outline, .05f);
    light->SetLocalScale(Vec3(std::clamp(1.4f * PolyLabel::PointToPolygonDist(middle, outline), .01f, .7f)));
    light->SetPosition({middle.x, ceiling.Center3().y - .02f, middle.y});
    light->SetRotation(FromEuler(-90, 0, 0));
    light->Get<MeshRenderer>()->SetShadows(ShadowMode::Only);
    return light;
}

bool IsInTheOpen(const AbstractRoomController& room) {
    return MaterialCatalog::IsSky(room.Ceiling()->Plain().Material()) || CeilingController::IsOpenAir(room);
}

// What was hung there stays, but not the lamp that the room came with.
void TakeOff(const CeilingController& ceiling) {
    ceiling.Owner().Get<MeshRenderer>()->SetEnabled(false);
    for (const auto* item : ceiling.Furniture().All())
        if (!item->IsShown() || CeilingController::IsDefaultLight(item->Domain<document::Furniture>()))
            item->Owner().SetActive(false);
}

bool IsOutside(const WallSideController& face) {
    return face.IsExternalWallSide() || face.ParentRoom()->IsLevel() || IsInTheOpen(*face.ParentRoom());
}

// A wall isn't there when whoever sees it from within a room sees the sky.
bool IsOpen(const WallController& wall) {
    bool isSky = false;
    for (const WallSideController* face : {wall.Front(), wall.Back()}) {
        if (!face || face->IsExternalWallSide()) continue;
        if (!MaterialCatalog::IsSky(face->Side().Material())) return false;
        isSky = true;
    }
    return isSky;
}

// Who looks into a storey from above has those on top of it taken off. They are hidden only from the eye, and would
// keep the daylight from the tops of its walls.
void TakeOffStoreysAbove(const LevelController& level) {
    if (Main::MainCamera().Owner().Position().y < level.GetAltitude() + level.GetLevel().Height()) return;
    for (const auto* other : ProjectController::Instance()->building->Levels().All<LevelController>())
        if (other->LevelIndex() > level.LevelIndex()) other->Owner().SetActive(false);
}

// What one sees there through a window, or through that door, is a night.
bool IsNightBehind(const WallSideController& face, const OpeningFurnitureController& opening) {
    Ref<SceneObject> view = opening.Owner().Find("OpeningView");
    if (!view || !view->IsActive()) view = face.Owner().Find("WallSideView");
    const auto& material = view ? view->Get<MeshRenderer>()->SharedMaterials()[0] : nullptr;
    const Ref<Texture> picture = material ? material->MainTexture() : nullptr;
    if (!picture || picture->IsEmpty()) return false;
    constexpr int kSamples = 16;  // in a row
    constexpr float kDark = .33f;
    float sum = 0;
    for (int i = 0; i < kSamples * kSamples; i++)
        sum +=
            picture->PixelAt(i % kSamples * picture->Width() / kSamples, i / kSamples * picture->Height() / kSamples).g;
    return sum < kDark * kSamples * kSamples;
}

// How well it looks when the sun comes in there: the larger the window, and the better one sees where it shines.
float Beauty(const Opening& opening, Vec3 toSun, float floor) {
    const SceneObject& eye = Main::MainCamera().Owner();
    const Vec3 spot = opening.middle - toSun * ((opening.middle.y - floor) / toSun.y);
    const float seen = glm::dot(Normalized(spot - eye.Position()), eye.Forward());
    return glm::length(opening.right) * glm::length(opening.up) * (.3f + std::max(seen, 0.f));
}

}  // namespace

Photo::Photo(const AbstractRoomController& room) {
    const Daylight& seen = Main::MainCamera().Light();
    light_.horizon = Surface::LightOf(seen.horizon), light_.zenith = Surface::LightOf(seen.zenith);
    light_.sky = kSky, light_.ground = kGround, light_.lamps = 8;
    TakeOffStoreysAbove(*BaseEditorView::ViewLevel());
    float best = 0;
    int days = 0, nights = 0;  // behind the windows that are seen
    std::set<const AbstractRoomController*> withDaylight;
    for (auto* wall : BaseEditorView::ViewLevel()->Walls().All<WallController>()) {
        if (IsOpen(*wall)) wall->Owner().SetActive(false);
        for (const auto& face : wall->Sides()) {
            if (!face) continue;
            RemoveHiddenStrips(face->Side());
            if (face->Side().Openings().IsEmpty()) continue;
            if (IsOutside(*face))
                for (const auto* opening : face->Openings().All<OpeningFurnitureController>())
                    RemoveHiddenModel(*opening);
            if (IsOutside(*face) || !face->Opposite() || !IsOutside(*face->Opposite())) continue;
            for (const auto* opening : face->Openings().All<OpeningFurnitureController>()) {
                if (opening->Curtain()) LetLightThrough(*opening->Curtain());
                if (!opening->Info() || !RenderSceneLights::LetsDaylightIn(*opening->Info())) continue;
                withDaylight.insert(face->ParentRoom());
                const Opening& hole = light_.openings.emplace_back(HoleIn(*face, opening->GetOpening()));
                if (face->ParentRoom() != &room && !room.IsLevel()) continue;
                // A door may lead to rooms that the home doesn't have.
                const bool isOutdoors =
                    !opening->Info()->IsDoorOrArch() || face->Side().View() || opening->GetOpening().View();
                if (isOutdoors) ++(IsNightBehind(*face, *opening) ? nights : days);
                for (const float aside : {-24.f, 24.f}) {
                    const Vec3 toSun = LookRotation(face->Normal()) * FromEuler(-33, aside, 0) * kForward;
                    const float beauty = Beauty(hole, toSun, face->Start3().y);
                    if (beauty > best) best = beauty, light_.toSun = toSun, light_.sun = kSun;
                }
            }
        }
    }
    const bool isNight = nights > 0 && days == 0;
    if (isNight) light_.sky *= kNight, light_.ground *= kNight, light_.sun = Vec3(0);
    std::vector<Ref<SceneObject>> lights;
    for (const auto* each : BaseEditorView::ViewLevel()->Rooms().All<RoomController>())
        if (IsInTheOpen(*each)) {
            TakeOff(*each->Ceiling());
            if (each != &room) continue;
            StandInTheOpen({-1, 1, .2f});
            light_.horizon = kSummerHorizon, light_.zenith = kSummerZenith;
        } else if (isNight || !withDaylight.contains(each)) {
            lights.push_back(HangLight(*each));
        }
    scene_.emplace(Main::MainCamera(), Layers::Mask(Layers::Wall3D));
    for (const auto& light : lights) light->Destroy();
}

Ref<Texture> Photo::Take(int width, int height) const {
    return Take(Lens::Of(Main::MainCamera(), float(width) / float(height)), width, height);
}

void Photo::StandInTheOpen(Vec3 toSun) {
    light_.openings.clear();
    light_.sun = kSun * 2.f;  // no window takes a part of it
    light_.toSun = glm::normalize(Main::MainCamera().Owner().Rotation() * toSun);
}

Ref<Texture> Photo::TakeModel(int width, int height) {
    const Illumination inside = light_;
    StandInTheOpen({-.6f, 1, -.3f});
    light_.isSkySeen = false, light_.sun = kSun, light_.sunSize = 6;
    const Ref<Texture> picture = Take(width, height);
    light_ = inside;
    return picture;
}

Ref<Texture> Photo::TakePanorama(int width, int height) const {
    return Take(Lens::AllAround(Main::MainCamera()), width, height);
}

Ref<Texture> Photo::Take(const Lens& lens, int width, int height) const {
    constexpr double kRays = 6e8, kUsualSize = 1024 * 640, kMostSeconds = 600;
    // A larger picture takes longer, but not as much as it is larger: its pixels have more others that tell the same.
    const double size = double(width) * height / kUsualSize;
    const double rays = care * kRays * std::min(size, std::pow(size, .6));
    Photograph photograph(*scene_, light_, lens, width, height);
    photograph.Expose(rays, kMostSeconds);
    return photograph.Develop(Main::MainCamera().Light().around.g / RoomLight::OfHomes().around.g);
}

}  // namespace backend
