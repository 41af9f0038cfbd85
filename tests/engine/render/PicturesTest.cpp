#include <cstdlib>

#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/render/Drawing.h"
#include "engine/render/Room.h"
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
    if (std::getenv("PICTURES_TO")) {
        theWindow->Resize(960, 600);
        for (int i = 0; i < 4; i++) {
            room.Eye().Owner().SetPosition(room.Eye().Owner().Position() + Vec3(.01f, 0, 0));
            double t = Clock::Steady();
            Frame::Run();
            Graphics::TakeScreenshot();
            printf("%f ms\n", (Clock::Steady() - t) * 1000);
            room.Eye().Owner().SetPosition(room.Eye().Owner().Position() - Vec3(.01f, 0, 0));
            t = Clock::Steady();
            WriteFile("/tmp/render-exp/first.png", Pictures::EncodePng(*Graphics::TakeScreenshot()));
            printf("shot %f ms\n", (Clock::Steady() - t) * 1000);
        }
        theWindow->Resize(64, 48);
    }
}

}  // namespace
}  // namespace engine
