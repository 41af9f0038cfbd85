#include "engine/base/Files.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/SoftwarePicture.h"
#include "engine/canvas/Templates.h"
#include "engine/render/Drawing.h"
#include "engine/resources/Pictures.h"

namespace engine {
namespace {

// The sheet of all elements, once through the renderer and once pixel by pixel in this process. The picture stays in the
// build folder, to be looked at.
TEST_F(Drawing, EveryElementLooksAsItShould) {
    theWindow->Resize(1280, 800);
    Frame::Run();
    const auto sheet = Templates::Instantiate("samples/elements", &Canvas::BackgroundLayer().Owner());
    ASSERT_TRUE(sheet);
    auto* typed = sheet->Find("Typed")->Get<InputField>();
    typed->SetText("Typed שלום text");
    typed->Activate();
    typed->Select(3, 9);
    for (int i = 0; i < 12; i++) Frame::Run(0.05f);
    const auto shown = Graphics::TakeScreenshot();
    ASSERT_TRUE(shown);
    WriteFile("elements.png", Pictures::EncodePng(*shown));

    SoftwarePicture expected(1280, 800, {0, 0, 0, 1});
    expected.DrawAll();
    int different = 0;
    for (int y = 0; y < 800; y++)
        for (int x = 0; x < 1280; x++) {
            const Color a = expected.At(x, y), b = shown->PixelAt(x, y);
            different += std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b)}) > 6 / 255.f;
        }
    EXPECT_LT(different, 300);
    EventSystem::Reset();
    theWindow->Resize(64, 48);
    Frame::Run();
}

}  // namespace
}  // namespace engine
