#pragma once

#include <optional>
#include <string>

namespace app {

class ProjectController;

// Writes the render scene: one XML text with all that the 3D view shows of the open project, from which a photo is
// made elsewhere. Metres and degrees, with z up.
//
//     Scene ┬ Level ┬ Floor, Furniture        the ground, below the lowest level, and what stands outside the rooms
//           │       ├ Floor, Ceiling          of each room, with their furniture
//           │       └ Walls ─ Furniture, Wall the top of each wall, and its faces with all that is on them
//           └ Camera
class Export3dsScene {
public:
    struct Options {
        int brightness = 50;  // 0 to 100
        bool nightMode = false;
        bool optimizeScene = false;  // leaves out what the main camera can't see
    };
    // None, logged, without a project.
    static std::optional<std::string> ExportAsXml(const ProjectController* session, const Options& options);
};

}  // namespace app
