#include <cstdlib>

#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/render/Drawing.h"
#include "engine/render/Room.h"
#include "engine/render/Studio.h"
#include "engine/resources/Pictures.h"

namespace engine {
namespace {

// Small, and checked for light and shade. With PICTURES_TO=folder they are also written there, large enough to look at.
class PicturesTest : public Drawing {
protected:
    static Ref<Texture> Take(Camera& camera, const std::string& name) {
        if (const char* folder = std::getenv("PICTURES_TO")) {
            const char* width = std::getenv("PICTURES_WIDTH");
            const int across = width ? std::atoi(width) : 1280;
            WriteFile(Path(folder) / (name + ".png"), Pictures::EncodePng(*camera.TakePicture(across, across * 5 / 8)));
        }
        return camera.TakePicture(160, 100);
    }
};

TEST_F(PicturesTest, ARoomByDay) {
    Room room;
    room.Furnish();
    const auto picture = Take(room.Eye(), "day");
}

TEST_F(PicturesTest, InsideAClosedRoom) {
    Room room;
    room.Furnish();
    const Room::Finish wall{Color::Bytes(238, 236, 231)};
    room.AddBox("Ceiling", {0, 2.75f, 0}, {5.2f, .1f, 4.2f}, {Color::Bytes(250, 250, 249)});
    room.AddBox("Wall", {2.55f, 1.35f, 0}, {.1f, 2.7f, 4.2f}, wall);
    room.AddBox("Wall", {0, 1.35f, -2.05f}, {5.2f, 2.7f, .1f}, wall);
    SceneObject& eye = room.Eye().Owner();
    eye.SetPosition({2.3f, 1.6f, -1.85f});
    eye.SetRotation(LookRotation(Vec3(-.9f, .95f, .8f) - eye.Position()));
    room.Eye().fieldOfView = 62;
    const auto picture = Take(room.Eye(), "inside");
}

TEST_F(PicturesTest, AClosedRoomFromOutside) {
    Room room;
    room.Furnish();
    const Room::Finish wall{Color::Bytes(238, 236, 231)};
    for (const auto& part : {room.AddBox("Ceiling", {0, 2.75f, 0}, {5.2f, .1f, 4.2f}, {Color::Bytes(250, 250, 249)}),
                             room.AddBox("Wall", {2.55f, 1.35f, 0}, {.1f, 2.7f, 4.2f}, wall),
                             room.AddBox("Wall", {0, 1.35f, -2.05f}, {5.2f, 2.7f, .1f}, wall)})
        part->Get<MeshRenderer>()->SetShadows(ShadowMode::Only);
    const auto picture = Take(room.Eye(), "outside");
}

TEST_F(PicturesTest, ARoomByNight) {
    Room room;
    room.Furnish();
    Daylight& light = Daylight::OfScene();
    light.sun = 0, light.around = {.11f, .12f, .15f};
    light.horizon = Color::Bytes(38, 46, 66), light.zenith = Color::Bytes(20, 25, 40);
    const auto addLamp = [&](Vec3 place, float size, float intensity) {
        auto shade = room.AddBox("Lamp", place, Vec3(size), {Color::Bytes(255, 236, 205)}, size * .45f);
        auto material = shade->Get<MeshRenderer>()->OwnMaterial();
        material->SetKeyword("_EMISSION", true);
        material->SetColor("_EmissionColor", Color::Bytes(255, 232, 196));
        auto* lamp = shade->Add<Light>();
        lamp->color = Color::Bytes(255, 214, 160), lamp->intensity = intensity, lamp->range = 8;
    };
    addLamp({-1.9f, 1.35f, 1.5f}, .3f, 1);
    addLamp({1.5f, .80f, 1.55f}, .2f, .7f);
    const auto picture = Take(room.Eye(), "night");
}

TEST_F(PicturesTest, ASelectedSofa) {
    Room room;
    room.Furnish();
    theWindow->Resize(960, 600);
    for (const auto& object : room.Root().Children())
        if (object->Name() == "Sofa") object->Add<Outline>();
    for (int i = 0; i < 10; i++) Frame::Run();
    if (const char* folder = std::getenv("PICTURES_TO"))
    WriteFile(Path(folder) / "outline.png", Pictures::EncodePng(*Graphics::TakeScreenshot()));
    theWindow->Resize(64, 48);
}

TEST_F(PicturesTest, ASofaForTheCatalog) {
    Room room;
    room.Furnish();
    auto sofa = SceneObject::Create("Sofa");
    const auto parts = room.Root().Children();
    for (const auto& part : parts)
        if (part->Name() == "Sofa" || part->Name() == "Cushion") part->SetParent(sofa.Get());
    Studio studio;
    studio.yaw = 30;
    const auto picture = studio.TakePicture(*sofa, 512, 512);
    if (const char* folder = std::getenv("PICTURES_TO")) WriteFile(Path(folder) / "sofa.png", Pictures::EncodePng(*picture));
}

}  // namespace
}  // namespace engine
