/*
 * Draws interface elements with the renderer and judges the pixels. The sheet of elements is
 * compared with SoftwarePicture, which draws the same canvases without the renderer. A label in
 * the world is measured by how many pixels are dark and how many lie between text and ground. Both
 * tests hand their picture to KeepPicture before checking it.
 */
#include "engine/canvas/Canvas.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/SoftwarePicture.h"
#include "engine/canvas/Templates.h"
#include "engine/render/Drawing.h"
#include "support/KeepPicture.h"

namespace engine {
namespace {

// The sheet of all elements, once through the renderer and once pixel by pixel in this process.
TEST_F(Drawing, EveryElementLooksAsItShould) {
    theWindow->Resize(1280, 800);
    Frame::Run();
    const auto sheet = Templates::Instantiate("samples/elements", &Canvas::BackgroundLayer().Owner());
    ASSERT_TRUE(sheet);
    auto* typed = sheet->Find("Typed")->Get<InputField>();
    typed->SetText("Typed שלום text");
    typed->Activate();
    // The selection begins in the Latin word and ends in the Hebrew one, so it crosses a change of
    // writing direction.
    typed->Select(3, 9);
    for (int i = 0; i < 12; i++) Frame::Run(0.05f);
    const auto shown = Graphics::TakeScreenshot();
    ASSERT_TRUE(shown);
    KeepPicture(*shown, "elements");

    SoftwarePicture expected(1280, 800, {0, 0, 0, 1});
    expected.DrawAll();
    int different = 0;
    for (int y = 0; y < 800; y++)
        for (int x = 0; x < 1280; x++) {
            const Color a = expected.At(x, y), b = shown->PixelAt(x, y);
            // A pixel counts once if its worst channel is off by more than 6 of 255. Fewer than
            // 300 of 1,024,000 may be.
            different += std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b)}) > 6 / 255.f;
        }
    EXPECT_LT(different, 300);
    // The field is still active and the window is shared, so both are put back for the tests that
    // follow.
    EventSystem::Reset();
    theWindow->Resize(64, 48);
    Frame::Run();
}

// A plan's labels stand in the world. In a large picture they are as sharp as it is.
TEST_F(Drawing, LabelsInTheWorldAreSharp) {
    Camera& camera = PlanCamera();
    camera.background = Color::Bytes(244, 236, 223);
    Tile({0, 0, 0}, 1, Painted("Unlit/Color", Color::Bytes(57, 67, 77)));
    Canvas* canvas = Canvas::CreateInWorld("EditorCanvas");
    Rectangle* pill = Rectangle::Create("Label", &canvas->Owner());
    pill->SetSize({90, 26});
    // 90 by 26 units become 1.44 by 0.416 metres. At 375 pixels per metre, 750 for the camera's
    // two, that is 540 by 156 pixels.
    pill->Owner().SetLocalScale(Vec3(.016f));
    pill->Owner().SetLocalEuler({90, 0, 0});
    pill->Owner().SetPosition({0, 1, 0});
    auto* image = pill->Owner().Add<Image>();
    image->SetCornerRadius(13);
    image->SetShadows(Image::CardShadow());
    Rectangle* inside = Rectangle::Create("Text", &pill->Owner());
    inside->Fill();
    auto* label = inside->Owner().Add<Label>();
    label->SetText("5.00 m");
    label->SetWeight(FontWeight::Medium);
    label->SetAlignment(Align::Center);
    const auto picture = camera.TakePicture(1000, 750);
    KeepPicture(*picture, "label");
    int dark = 0, between = 0;
    // This part lies wholly within the pill, so its rim, its shadow and the dark tile aren't
    // counted.
    for (int y = 310; y < 440; y++)
        for (int x = 300; x < 700; x++) {
            const float light = picture->PixelAt(x, y).r;
            dark += light<0.25f, between += light> 0.3f && light < 0.9f;
        }
    EXPECT_GT(dark, 3000) << "the text covers its pill";
    EXPECT_LT(between, dark) << "letters have hard edges";
}

}  // namespace
}  // namespace engine
