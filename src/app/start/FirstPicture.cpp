#include "app/start/FirstPicture.h"

#include "app/editor/session/ProjectController.h"
#include "app/home/ProjectCommands.h"
#include "app/shell/App.h"
#include "document/storage/NewProjectsStorage.h"
#include "engine/base/Files.h"
#include "engine/render/Graphics.h"
#include "engine/resources/Pictures.h"

namespace app {

Routine TakeFirstPicture(std::string file) {
    co_await Until([] { return App::CurrentScreen() && !App::IsNavigating(); });
    Make<OpenNewProject>(NewProjectsStorage::GetProject("Tutorial"), RoomTypes::Livingroom)->Click();
    co_await Until([] {
        const ProjectController* session = ProjectController::Instance();
        return session && session->info.allFurnitureDownloaded && !App::IsNavigating();
    });
    co_await Seconds(2);
    co_await EndOfFrame();
    if (const auto picture = Graphics::TakeScreenshot()) WriteFile(file, Pictures::EncodePng(*picture));
    App::Quit();
}

}  // namespace app
