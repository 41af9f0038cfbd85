// A project as the text of its document, and back.

#include <stdexcept>

#include "document/core/I18n.h"
#include "document/core/XmlHelper.h"
#include "document/model/Project.h"
#include "document/storage/Backward.h"
#include "document/storage/DocumentLimits.h"
#include "document/storage/Elements.h"
#include "engine/base/Text.h"

namespace document {

namespace {

// Older documents hold some elements elsewhere than below the root.
pugi::xml_node Anywhere(pugi::xml_node root, const char* name) {
    // A child of the root wins, as the search below goes depth first and could meet one of that
    // name deeper inside. When there is none anywhere, the node is empty.
    if (const auto child = elements::Child(root, name)) return child;
    return root.find_node([name](pugi::xml_node node) { return std::string_view(node.name()) == name; });
}

Ref<Building> ReadBuilding(pugi::xml_node root, Project& project) {
    const auto building = Make<Building>();
    // The building of a newer revision isn't read, as its form is unknown. It stays empty and no
    // error is raised, so that OpenProjectFromXml can look at the revision and tell the user.
    if (project.revision > Project::kCurrentRevision) return building;
    if (project.revision >= 10) {
        const auto element = Anywhere(root, "Building");
        if (!element) throw std::runtime_error("The document has no building");
        building->Deserialize(element);
    } else if (project.revision >= 7) {
        // Revisions 7 to 9 held one floor plan, which becomes the building's single level.
        // Revision 6 and below go to Backward instead.
        const auto level = Make<Level>();
        if (!level->Deserialize(Anywhere(root, "FloorPlan")))
            throw std::runtime_error("The document has no floor plan");
        building->Levels().Add(level);
    } else {
        building->Levels().Add(Backward::CreateLevelFromRoom(root, project));
    }
    return building;
}

}  // namespace

std::string Project::Save() const {
    XmlWriter writer;
    writer.Begin("Project");
    SerializeProperty(writer, "WorkingTime", workingTime);
    // Cabinets have been converted to the sizes of this culture.
    SerializeProperty(writer, "Culture", I18n::CultureName());
    SerializeProperty(writer, "Revision", revision);
    SerializeProperty(writer, "ViewName", initialViewName);
    SerializeProperty(writer, "RoomType", roomType);
    SerializeProperty(writer, "Styles", JoinStyles(styles));
    SerializeProperty(writer, "ParentsId", Join(parentsId, ","));
    SerializeProperty(writer, "CameraPosition", initialCameraPosition);
    // Without a building an empty one is written, since ReadBuilding throws when a document from
    // revision 10 on has none.
    SerializeProperty(writer, "Building", building ? building : Make<Building>());
    SerializeProperty(writer, "Units", units);
    writer.End();
    return writer.Result();
}

Ref<Project> Project::Open(std::string_view xml) { return CreateProjectFromXml(xml, Make<CameraPosition>(), true); }

// Throws for a text that is too long, is no project document or lacks its building or floor plan.
// Without loadProject the building stays empty and the rest is read as usual.
Ref<Project> Project::CreateProjectFromXml(std::string_view xml, Ref<CameraPosition> camera, bool loadProject) {
    if (xml.size() > DocumentLimits::kMostBytes) throw std::runtime_error("The text is too long for a project");
    const auto project = Make<Project>();
    project->sourceXml = xml;
    pugi::xml_document document;
    const auto root = XmlHelper::Parse(document, project->sourceXml, "project");
    if (!root) throw std::runtime_error("The text is no project document");
    DocumentLimits::Apply(root);

    // A document without a number counts as revision 1, the oldest. This comes first because the
    // camera and the building below are read by it.
    project->revision = DeserializeProperty(root, "Revision", 1);
    project->styles = SplitStyles(root.attribute("Styles").value());
    project->workingTime = DeserializeProperty(root, "WorkingTime", std::optional<int64_t>());
    project->initialViewName = root.attribute("ViewName").value();
    project->roomType = root.attribute("RoomType").value();
    if (const auto culture = root.attribute("Culture")) project->cultureName = culture.value();
    if (const std::string_view parents = root.attribute("ParentsId").value(); !parents.empty())
        project->parentsId = Split(parents, ",");
    // The camera is taken over when the document has a readable one; for a newer revision it is
    // taken unread.
    if (project->revision > kCurrentRevision || (camera && camera->Deserialize(Anywhere(root, "CameraPosition"))))
        project->initialCameraPosition = camera;
    if (const auto units = Anywhere(root, "Units")) project->units->Deserialize(units);
    // This comes last, since the conversion of an old room is handed the project and may look at
    // what was read above.
    project->building = loadProject ? ReadBuilding(root, *project) : Make<Building>();
    return project;
}

}  // namespace document
