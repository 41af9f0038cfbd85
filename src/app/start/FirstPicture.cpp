/*
 * Drives the app without a person: waits until a screen has settled, opens the Tutorial project by
 * a command's click, waits for its furniture, writes a screenshot as PNG and quits. The result
 * goes through isTaken, which must outlive the routine.
 */
#include "app/start/FirstPicture.h"

#include "app/editor/session/ProjectController.h"
#include "app/home/ProjectCommands.h"
#include "app/shell/App.h"
#include "document/storage/NewProjectsStorage.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/render/Graphics.h"
#include "engine/resources/Pictures.h"

namespace app {

Routine TakeFirstPicture(std::string file, bool* isTaken) {
    co_await Until([] { return App::CurrentScreen() && !App::IsNavigating(); });
    Make<OpenNewProject>(NewProjectsStorage::GetProject("Tutorial"), RoomTypes::Livingroom)->Click();
    co_await Until([] {
        const ProjectController* session = ProjectController::Instance();
        return session && session->info.allFurnitureDownloaded && !App::IsNavigating();
    });
    co_await Seconds(2);
    co_await EndOfFrame();
    // When there is no picture, the test below stops before WriteFile and false is reported.
    const auto picture = Graphics::TakeScreenshot();
    *isTaken = picture && WriteFile(file, Pictures::EncodePng(*picture));
    if (*isTaken) Log::Info("A picture of a first home is in " + file);
    else Log::Error("No picture could be written to " + file);
    App::Quit();
}

}  // namespace app
