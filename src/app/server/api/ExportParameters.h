#pragma once

#include <string>
#include <vector>

#include "document/storage/ProjectData.h"

namespace app {

using namespace document;

enum class ExportType { Render, Link, Project };

// A room as the gallery searches for it: form fields, in their order.
using RoomFields = std::vector<std::pair<std::string, std::string>>;

// What is asked of the backend with an uploaded project.
struct ExportParameters {
    ExportType exportType = ExportType::Render;
    RenderQualityType renderQualityType = RenderQualityType::HD;
    bool isPublic = false;
    bool isSend3DsMaxProject = false;  // the scene is sent by e-mail instead of being drawn
    int brightness = 0;                // 0 to 100; 50 changes nothing
    bool isPanoramaRender = false;
    int width = 0, height = 0;    // of the picture to draw, pixels; 0: not said
    std::string screenshotBytes;  // of a link: an encoded picture
    std::string sceneXml;         // see Export3dsScene
    std::string roomType;         // of the room that the camera stands in; empty: the project's
    RoomFields roomMetadata;
    // Of the user's own copy: the time of the server's version that it was made from, UTC ticks; 0: not known. A server
    // that has another one by now keeps both, and answers a new id.
    int64_t basedOn = 0;
    std::string unanswered;  // the times of its uploads since then that got no answer, with commas
};

}  // namespace app
