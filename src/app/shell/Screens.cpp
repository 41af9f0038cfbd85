/*
 * Tells by class name whether a screen is the current one, and opens a project by adding it to the
 * parameters and navigating to the editor, with home before it in the path if wished.
 */
#include "app/shell/Screens.h"

#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "document/model/Project.h"

namespace app::Screens {

bool IsShown(std::string_view name) { return App::CurrentScreen() && ClassName(*App::CurrentScreen()) == name; }

void OpenInEditor(const Ref<Project>& project, WayBack wayBack, Parameters::element_type parameters) {
    parameters["projectInfo"] = project;
    App::Navigate(wayBack == WayBack::Home ? Concat(App::HomePage, "/", Editor) : Editor,
                  std::make_shared<Parameters::element_type>(std::move(parameters)));
}

}  // namespace app::Screens
