#pragma once

#include "app/editor/session/ProjectController.h"
#include "app/shell/App.h"
#include "app/shell/Screens.h"
#include "app/state/EditorHelper.h"
#include "engine/base/Clock.h"
#include "engine/base/Frame.h"
#include "engine/resources/Pictures.h"

// For the tools in which the running application takes pictures. What fails throws.
namespace stage {

using namespace app;

// A quarter of a second each.
inline void Frames(int count) {
    for (int i = 0; i < count; i++) Frame::Run(.25f);
}

// Shows that project's file in the editor, with all its furniture.
inline void Open(const Path& file, const std::string& view = "PanoramaView") {
    Screens::OpenInEditor(ProjectStorage::OpenProjectFromXml(ReadFile(file).value_or(""), ""), Screens::WayBack::Home,
                          {{"ScreenView", view}});
    const auto isOpen = [] { return ProjectController::Instance() && EditorHelper::Session()->allFurnitureDownloaded; };
    for (const double end = Clock::Steady() + 120; App::IsNavigating() || !isOpen(); Frames(1))
        if (Clock::Steady() > end) throw std::runtime_error(file.string() + " doesn't open");
    Frames(8);
}

// As PNG or JPEG, by the file's ending.
inline void Write(const Path& file, const Ref<Texture>& picture) {
    if (!picture || !WriteFile(file, file.extension() == ".png" ? Pictures::EncodePng(*picture)
                                                                : Pictures::EncodeJpeg(*picture, 88)))
        throw std::runtime_error(file.string() + " can't be made");
}

}  // namespace stage
