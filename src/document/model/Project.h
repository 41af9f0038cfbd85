#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "document/core/UnitBase.h"
#include "document/model/Building.h"
#include "document/model/HistoryManager.h"
#include "document/model/RoomStyles.h"

namespace document {

// One opened project: the plan, the settings around it, and its undo history. Its values raise no events.
class Project final : public Object {
public:
    static constexpr int kCurrentRevision = 11;

    // A building that is shown anew goes on with its history.
    explicit Project(Ref<Building> building = nullptr, Ref<HistoryManager> history = Make<HistoryManager>());

    int revision = kCurrentRevision;  // of the document that it was read from
    std::string title;                // kept beside the document
    std::string directoryPath;        // the project's folder
    std::vector<RoomStyles> styles;
    Ref<UnitBase> units = Make<UnitBase>();
    Ref<CameraPosition> initialCameraPosition;
    std::string initialViewName;
    std::string roomType;                // a key of the room-type table
    std::optional<int64_t> workingTime;  // kept as it was read
    std::string cultureName;
    std::string sourceXml;               // what it was read from, for error reports
    std::vector<std::string> parentsId;  // the projects that it was derived from
    Ref<Building> building;
    const Ref<HistoryManager> history;

    // The document's text.
    std::string Save() const;
    // Throws when the text can't be read.
    static Ref<Project> Open(std::string_view xml);
    // Reads the camera into `camera` when one is given. Without `loadProject` only the settings; the building is empty.
    static Ref<Project> CreateProjectFromXml(std::string_view xml, Ref<CameraPosition> camera, bool loadProject);

    // Gives the light of a lamp on a ceiling its standard settings.
    static void CalculateCeilingLight(const Furniture& lamp);
};

}  // namespace document
