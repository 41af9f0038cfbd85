// tool_Homes RECIPES PACKAGE: makes the projects that new ones start from. The catalog stands in PACKAGE already.

#include <cstdio>

#include "content/Home.h"
#include "content/Recipe.h"
#include "document/Document.h"
#include "document/core/I18n.h"
#include "document/storage/ProjectStorage.h"
#include "engine/resources/Resources.h"

using namespace document;

int main(int count, char** arguments) {
    if (count != 4) {
        std::fprintf(stderr, "usage: %s RECIPES RESOURCES PACKAGE\n", arguments[0]);
        return 2;
    }
    const Path package = arguments[3];
    Resources::UnmountAll();
    Resources::Mount(arguments[2]);
    Resources::Mount(package);
    ConnectDocument();
    // The same files on every machine, in round metres.
    I18n::SetCultureName("en-GB");
    UnitsList::UsedUnit().Set([] { return UnitsList::Meters()[0]; });
    pugi::xml_document homes;
    if (!homes.load_file((Path(arguments[1]) / "homes.xml").c_str())) return 1;
    int made = 0, failed = 0;
    for (const auto recipe : homes.first_child().children("Project")) {
        const std::string name = recipe.attribute("name").value();
        try {
            const auto project = content::ProjectOf(recipe);
            ProjectData record;
            record.directoryPath = (package / "NewProjects" / name).string();
            record.title = name;
            record.roomType = project->roomType;
            record.project = project->Save();
            if (!project->building->Levels()[0]->Rooms().IsEmpty()) {
                const Size size = project->building->Levels()[0]->Rooms()[0]->Size();
                record.roomWidth = size.Min(), record.roomLength = size.Max();
                record.roomArea = project->building->Levels()[0]->GetArea();
            }
            const bool isWritten = ProjectStorage::SaveProject(record) && ProjectStorage::SaveMetadata(record) &&
                                   WriteFile(record.GetScreenshotPath3x(), content::PictureOf(*project, 600));
            ++(isWritten ? made : failed);
        } catch (const content::RecipeError& error) {
            std::fprintf(stderr, "%s: %s\n", name.c_str(), error.what());
            ++failed;
        }
    }
    std::printf("Homes: %d\n", made);
    return failed ? 1 : 0;
}
