#pragma once

#include <string_view>

#include "document/storage/ProjectData.h"

namespace document {

// The shapes that a new project can start from: packaged projects below "NewProjects". Each record's id is its
// template's name. Which of them exist is settled; what they show is made by `tools`.
class NewProjectsStorage {
public:
    static constexpr std::string_view MeasureWithCamera = "MeasureWithCamera",
                                      ImportFloorplanImage = "ImportFloorplanImage", Empty = "Empty";
    static constexpr std::string_view AllProjectNames[] = {
        "Corner1",         "Rectangular",        "Tutorial",     "Square",  "Zshape",
        "BayWindow1",      "BayWindow2",         "BlankProject", "Corner2", "Rounded1",
        MeasureWithCamera, ImportFloorplanImage, Empty};
    // Those that are offered, in this order.
    static constexpr std::string_view ProjectNamesToView[] = {
        "Rectangular", "Corner1", "BayWindow2", "Corner2", "Rounded1", "Zshape", Empty, MeasureWithCamera};

    // None for a name that is no template.
    static Ref<ProjectData> GetProject(std::string_view name);
};

}  // namespace document
