// tool_Homes RECIPES RESOURCES PACKAGE: makes the projects that new ones start from, and from their rooms the list of
// what goes together. The catalog stands in PACKAGE already.

#include <cstdio>
#include <map>
#include <set>

#include "content/Home.h"
#include "content/Recipe.h"
#include "document/Document.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/I18n.h"
#include "document/furnishing/LevelFurniture.h"
#include "document/model/RoomTypes.h"
#include "document/storage/ProjectStorage.h"
#include "engine/resources/Resources.h"

using namespace document;

namespace {

// A line for each look of each item in a furnished room, with the numbers of the rooms that hold the item: "702&702-2:0
// 4".
class Recommendations {
public:
    // Takes the rooms of the first level only. Numbers run on from one project to the next, so
    // each furnished room has its own across all homes.
    void Add(const Project& project) {
        for (const auto& room : project.building->Levels()[0]->Rooms()) {
            // A room with nothing on its floor is skipped before the count goes up, so it leaves
            // no gap in the numbers.
            if (room->Floor()->Furniture().IsEmpty()) continue;
            LevelFurniture::Items items;
            LevelFurniture::Append(items, *room);
            // The room counts for all looks of an item, not just the one that stands in it. As the
            // numbers form a set, four equal chairs in a room enter it once.
            for (const auto& furniture : items)
                for (const auto& variation : furniture->Info()->item->GetVariations())
                    rooms_[Path(variation->item->id).filename().string() + "&" + variation->id].insert(count_);
            count_++;
        }
    }
    std::string Text() const {
        std::string text;
        for (const auto& [key, rooms] : rooms_) {
            std::vector<std::string> numbers;
            for (const int room : rooms) numbers.push_back(std::to_string(room));
            text += Concat(key, ":", Join(numbers, " "), "\n");
        }
        return text;
    }

private:
    // Sorted by key, and the rooms by number, so the same homes give the same text.
    std::map<std::string, std::set<int>> rooms_;
    int count_ = 0;
};

}  // namespace

// Makes one project after another, and one that fails doesn't stop the others. The recommendations
// build up along the way and are written last, when all rooms have their numbers.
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
    Recommendations recommendations;
    for (const auto recipe : homes.first_child().children("Project")) {
        const std::string name = recipe.attribute("name").value();
        try {
            const auto project = content::ProjectOf(recipe);
            // Added before anything is saved, so a project whose files can't be written still
            // counts here. One whose recipe fails has already left for the handler below and takes
            // no numbers.
            recommendations.Add(*project);
            ProjectData record;
            record.directoryPath = (package / "NewProjects" / name).string();
            record.title = name;
            record.roomType = project->roomType;
            record.project = project->Save();
            // A project without rooms keeps the record's initial measures.
            if (!project->building->Levels()[0]->Rooms().IsEmpty()) {
                // Width and length are those of the first room, the shorter side first: 5 by 4
                // metres gives width 4 and length 5. The area is that of the whole level.
                const Size size = project->building->Levels()[0]->Rooms()[0]->Size();
                record.roomWidth = size.Min(), record.roomLength = size.Max();
                record.roomArea = project->building->Levels()[0]->GetArea();
            }
            // Stops at the first step that fails, so a picture is only written for a project whose
            // data and metadata were saved.
            const bool isWritten = ProjectStorage::SaveProject(record) && ProjectStorage::SaveMetadata(record) &&
                                   WriteFile(record.GetScreenshotPath3x(), content::PictureOf(*project, 600));
            // A whole home is shown by its plan.
            const Path photo = package / RoomBuilderStorage::GetRoomTypeInfo(RoomTypes::FloorPlan).photoIcon;
            // Only "Tutorial" also supplies the photo for the floor plan type, and then counts as
            // made only if that is written too. For other names `isWritten` alone decides.
            ++(isWritten && (name != "Tutorial" || WriteFile(photo, content::PictureOf(*project, 600))) ? made
                                                                                                        : failed);
        } catch (const content::RecipeError& error) {
            std::fprintf(stderr, "%s: %s\n", name.c_str(), error.what());
            ++failed;
        }
    }
    // Written even when some projects failed, with the rooms of those that were built. A failure
    // here also makes the exit code 1.
    if (!WriteFile(package / "Recommendations.txt", recommendations.Text())) ++failed;
    std::printf("Homes: %d\n", made);
    return failed ? 1 : 0;
}
