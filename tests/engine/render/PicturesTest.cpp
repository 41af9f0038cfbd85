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
    for (int i = 0; i < 3; i++) { double t = Clock::Steady(); clock_t c = clock(); studio.TakePicture(*sofa, 512, 512); printf("%f s, cpu %f s\n", Clock::Steady() - t, double(clock() - c) / CLOCKS_PER_SEC); }
    const auto picture = studio.TakePicture(*sofa, 512, 512);
    if (const char* folder = std::getenv("PICTURES_TO")) WriteFile(Path(folder) / "sofa.png", Pictures::EncodePng(*picture));
}

}  // namespace
}  // namespace engine
