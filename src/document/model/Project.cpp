/*
 * Sets up a new project with the current culture, and the light of ceiling lamps.
 */
#include "document/model/Project.h"

#include "document/core/I18n.h"

namespace document {

Project::Project(Ref<Building> building, Ref<HistoryManager> history)
    : cultureName(I18n::CultureName()), building(std::move(building)), history(std::move(history)) {}

void Project::CalculateCeilingLight(const Furniture& lamp) {
    const auto& light = lamp.Light();
    // The light is changed in place, even though the lamp is const; a lamp without one is left
    // alone.
    if (!light) return;
    light->range = 300;
    light->intensity = 4;
    light->color = {0.06666667f, 0.06666667f, 0.06666667f, 1};
}

}  // namespace document
