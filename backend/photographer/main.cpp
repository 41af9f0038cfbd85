// marbelvine-photographer BACKEND WIDTH HEIGHT photo|panorama
//
// Opens "project.xml" of the folder that it runs in with the application itself, stands where the camera of "scene.xml"
// stands, and leaves "photo.jpg" there, and the level's plan as "floor.png" and "feet.png".

#include <sys/resource.h>
#include <unistd.h>

#include <cstdio>
#include <pugixml.hpp>

#include "app/editor/export/RenderController.h"
#include "app/editor/export/RenderSceneNodes.h"
#include "app/editor/export/ScreenshotController.h"
#include "app/editor/scene/CameraHelper.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/server/account/UserProfile.h"
#include "app/server/api/ServerApi.h"
#include "app/server/assets/UserAssetEntityStorage.h"
#include "app/server/downloads/ImagesApi.h"
#include "app/shell/App.h"
#include "app/shell/Main.h"
#include "app/shell/Screens.h"
#include "app/start/Application.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Settings.h"
#include "document/storage/CustomImages.h"
#include "engine/base/Frame.h"
#include "engine/render/Graphics.h"
#include "engine/resources/Pictures.h"
#include "photographer/Photo.h"

using namespace app;
using backend::Photo;

namespace {

constexpr int kLargestSide = 4096;

struct Order {
    std::string backend, project;
    int width = 0, height = 0;
    bool isPanorama = false;
    Vec3 eye{0}, target{0}, up = kUp;
    float fieldOfView = 0;  // across
    int brightness = 0;
};

std::optional<Vec3> VectorOf(pugi::xml_node element) {
    Vec3 vector;
    if (std::sscanf(element.child_value(), " [%f,%f,%f]", &vector.x, &vector.y, &vector.z) != 3 ||
        !std::isfinite(glm::length(vector)))
        return {};
    return RenderSceneNodes::TransformXYZ(vector);
}

Vec3 PlaceOf(pugi::xml_node element) {
    if (const auto place = VectorOf(element)) return *place;
    throw std::runtime_error("the scene has no camera");
}

Order ReadOrder(char** arguments) {
    pugi::xml_document scene;
    scene.load_file("scene.xml");
    const pugi::xml_node camera = scene.child("Scene").child("Camera");
    // An order for a scene's file names no size.
    const auto side = [](const char* text, int usual) {
        const int asked = ParseInt(text).value_or(0);
        return asked > 0 ? std::clamp(asked, 16, kLargestSide) : usual;
    };
    return {
        .backend = arguments[1],
        .project = ReadFile("project.xml").value_or(""),
        .width = side(arguments[2], 1024),
        .height = side(arguments[3], 640),
        .isPanorama = std::string(arguments[4]) == "panorama",
        .eye = PlaceOf(camera.child("Position")),
        .target = PlaceOf(camera.child("Target")),
        .up = VectorOf(camera.child("Up")).value_or(kUp),
        .fieldOfView = std::clamp(ParseFloat(camera.child_value("Fov")).value_or(80), 5.f, 160.f),
        .brightness = std::clamp(camera.attribute("Brightness").as_int(RenderController::kNeutralBrightness), 0, 100)};
}

// A quarter of a second each.
void Frames(int count) {
    for (int i = 0; i < count; i++) Frame::Run(.25f);
}

// People's own models are part of the catalog only in debug mode.
void FetchModels(const Order& order) {
    const auto fetching =
        StartRoutine(ServerApi::Host(), UserAssetEntityStorage::DownloadUserAssets(
                                            UserAssetEntityStorage::FindUserAssets(order.project), false, false));
    while (fetching.IsRunning()) Frames(1);
    if (!UserAssetEntityStorage::UserAssetEntities().IsEmpty()) Settings::SetIsDebug(true);
}

void Open(const Order& order) {
    Frames(8);
    FetchModels(order);
    const auto project = ProjectStorage::OpenProjectFromXml(order.project, "");
    if (!project) throw std::runtime_error("the project can't be read");
    const std::string view = project->initialViewName == "WalkView" ? "WalkView" : "PanoramaView";
    Screens::OpenInEditor(project, Screens::WayBack::Home, {{"ScreenView", view}});
    const auto isOpen = [] { return ProjectController::Instance() && EditorHelper::Session()->allFurnitureDownloaded; };
    for (const double end = Clock::Steady() + 300; !isOpen() || App::IsNavigating(); Frames(1))
        if (Clock::Steady() > end) throw std::runtime_error("the project doesn't open");
    Frames(8);
}

// The project knows which level and room were viewed, unless it was saved from somewhere else.
void Stand(const Order& order) {
    BaseEditorView& view = *BaseEditorView::Current();
    const auto& saved = ProjectController::Instance()->project->initialCameraPosition;
    const bool isFromThere = saved && glm::distance(saved->position, order.eye) <= .01f;
    if (!isFromThere || saved->viewRoomIndex < 0) {  // a low view of all rooms would open as one of the largest
        LevelController& level = *BaseEditorView::ViewLevel();
        view.SetViewRoom(isFromThere ? &level : RoomSearch::GetRoomByPosition(order.eye, level));
        Frames(8);
    }
    RenderController::RenderState->brightness = order.brightness;  // the photo is as bright as the editor shows
    RenderController::UpdateAmbientLight(true);
    for (int frames : {4, 0}) {
        view.SetCamera(order.eye, LookRotation(order.target - order.eye, order.up));
        Main::MainCamera().fieldOfView =
            CameraHelper::GetVerticalFOV(order.fieldOfView, float(order.width) / float(order.height));
        Frames(frames);
    }
}

// The editor would show them whenever they arrive, which may be after the photo.
void FetchOwnPictures(const Order& order) {
    const auto fetching =
        StartRoutine(ServerApi::Host(),
                     ImagesApi::DownloadCustomImages(CustomImages::FindCustomImages(order.project), false, false));
    while (fetching.IsRunning()) Frames(1);
}

void Fulfil(const Order& order) {
    const Application application({.folder = std::filesystem::current_path(), .server = order.backend});
    // Nobody is here to be given tips on furnishing, which would be fetched for every photo.
    AppSettingsController::ApplyStartupAppSettings("?appsettings&enableLayoutTips=false");
    // Nor are there points to report: the backend would open an account for every photo's device.
    UserProfile::Current().lastSkillsUploadTime = Clock::LocalNow();
    FetchOwnPictures(order);
    Open(order);
    Stand(order);
    const Photo photo(*BaseEditorView::ViewRoom());
    const auto picture =
        order.isPanorama ? photo.TakePanorama(order.width, order.height) : photo.Take(order.width, order.height);
    if (!picture || !WriteFile("./photo.jpg", Pictures::EncodeJpeg(*picture, 92)))
        throw std::runtime_error("nothing was drawn");
    if (const auto plan = ScreenshotController::GetArchitecturalScreenshotMeters())
        WriteFile("./floor.png", Pictures::EncodePng(*plan));
    if (const auto plan = ScreenshotController::GetArchitecturalScreenshotFeets())
        WriteFile("./feet.png", Pictures::EncodePng(*plan));
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 5) {
        std::fprintf(stderr, "usage: %s BACKEND WIDTH HEIGHT photo|panorama\n", arguments[0]);
        return 2;
    }
    setpriority(PRIO_PROCESS, 0, 19);  // whoever ordered the photo goes on furnishing meanwhile
    if (!std::getenv("DISPLAY")) {
        std::vector<const char*> command = {"xvfb-run", "-a"};
        command.insert(command.end(), arguments, arguments + count + 1);
        return execvp(command[0], const_cast<char**>(command.data()));
    }
    return !Guarded("Photographer", [&] {
        const Order order = ReadOrder(arguments);
        // Frames in between are drawn too: in a window this small they cost next to nothing.
        const auto window = Window::OffScreen(48, std::clamp(48 * order.height / order.width, 16, 144));
        if (!Graphics::Start(*window)) throw std::runtime_error("there is no renderer");
        const std::unique_ptr<Window, void (*)(Window*)> drawing(window.get(), [](Window*) { Graphics::Stop(); });
        Fulfil(order);
    });
}
