#pragma once

#include <string_view>

#include "app/shell/Parameters.h"
#include "engine/base/Object.h"

namespace document {
class Project;
}

// What paths and links call the screens: the names of their classes, which stand on higher floors.
namespace app::Screens {

inline constexpr char Home[] = "HomeAppScreen", Editor[] = "EditorAppScreen", Details[] = "DetailsAppScreen",
                      OnlineProjects[] = "OnlineProjectsAppScreen", Onboarding[] = "OnboardingAppScreen",
                      OnboardingPref[] = "OnboardingPrefAppScreen";

bool IsShown(std::string_view name);

// Opens a project in the editor. The way back leads to the screen that is there, or to a new home screen.
enum class WayBack { Present, Home };
void OpenInEditor(const engine::Ref<document::Project>& project, WayBack wayBack,
                  Parameters::element_type parameters = {});

}  // namespace app::Screens
