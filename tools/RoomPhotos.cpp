// tool_RoomPhotos PACKAGE: photographs each kind of room that the furnished flat has, with the application itself. They
// are the examples that render mode shows; its plan shows the styles of a picture. Needs a display; nothing is done
// while the flat is the same.

#include <cstdio>

#include "Stage.h"
#include "app/editor/export/ScreenshotController.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/shell/Main.h"
#include "app/start/Application.h"
#include "document/core/TextureUtils.h"
#include "engine/render/Graphics.h"
#include "engine/resources/Resources.h"

using namespace stage;

namespace {

constexpr int kWidth = 1080, kHeight = 720;

// The corner that is farthest from all furniture sees most of it.
Vec2 Standpoint(const AbstractRoomController& room, Vec2 middle) {
    const auto freedom = [&](Vec2 corner) {
        float sum = 0;
        for (const Furniture* item : room.GetRoom().Floor()->Furniture())
            sum += std::min(glm::distance(corner, Vec2(item->Position())), 2.f);
        return sum;
    };
    const Vec2 corner = std::ranges::max(room.Shape(), {}, freedom);
    return corner + glm::normalize(middle - corner) * .35f;
}

void WriteStyle(const Ref<Texture>& plan, const Path& file) {
    constexpr int kTileWidth = 640;
    if (plan) TextureUtils::Shrink(*plan, kTileWidth, plan->Height() * kTileWidth / plan->Width());
    Write(file, plan);
}

void TakePhotos(const Path& flat, const Path& folder, const Path& styles) {
    const TemporaryFolder own;
    const Application application({.folder = own.Get()});
    Frames(8);
    Open(flat);
    for (auto* room : BaseEditorView::ViewLevel()->Rooms().All<AbstractRoomController>()) {
        BaseEditorView::Current()->SetViewRoom(room);
        Frames(8);
        const Vec2 middle = room->GetRoom().Center(), from = Standpoint(*room, middle);
        const Vec3 eye(from.x, 1.45f, from.y);
        BaseEditorView::Current()->SetCamera(eye, LookRotation(Vec3(middle.x, 1.05f, middle.y) - eye));
        Main::MainCamera().fieldOfView = 62;
        Frames(3);
        Write(folder / (room->Info().type + "@3x.jpg"), Main::MainCamera().TakePicture(kWidth, kHeight));
    }
    WriteStyle(ScreenshotController::GetFloorPlan2DScreenshotWithFurniture(), styles / "Regular.png");
    WriteStyle(ScreenshotController::GetRealEstateScreenshot(), styles / "RealEstate.png");
    WriteStyle(ScreenshotController::GetArchitecturalScreenshotMeters(), styles / "InteriorDesign.png");
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2) {
        std::fprintf(stderr, "usage: %s PACKAGE\n", arguments[0]);
        return 2;
    }
    const Path package = arguments[1], folder = package / "Gui/Icons/icon_3d_editor/icon/render";
    const Path flat = package / "NewProjects/Tutorial/project.kveproj";
    const std::string mark = ToText(std::hash<std::string>()(ReadFile(flat).value_or("")));
    const Path styles = package / "Gui/Icons/floorplan";
    if (ReadFile(folder / "Taken") == mark && std::filesystem::exists(styles)) return 0;
    // Frames in between are drawn too: in a window this small they cost next to nothing.
    const auto window = Window::OffScreen(48, 32);
    if (!Graphics::Start(*window)) return 1;
    const bool isDone =
        Guarded("Room photos", [&] { TakePhotos(flat, folder, styles); }) && WriteFile(folder / "Taken", mark);
    Graphics::Stop();
    return isDone ? 0 : 1;
}
