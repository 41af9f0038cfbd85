/*
 * Builds the list of what the viewed level can export, and finds the stored renders that belong to
 * each room. An item gets a loader that remembers the room and a drawing function, so the drawing
 * waits until the item is loaded. CommonItems keeps one list, through which its callers share the
 * same items and their pictures; it doesn't notice changes to rooms or renders, so Clear has to be
 * called for a fresh one. Renders are matched by kind, area and shape, and records that lack area
 * or shape are completed from disk first.
 */
#include "app/editor/export/pages/ExportItemsHelper.h"

#include "app/editor/export/ScreenshotController.h"
#include "app/editor/export/WallPictures.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/BaseEditorView.h"
#include "document/furnishing/LevelFurniture.h"
#include "document/storage/MyProjectsStorage.h"

namespace app {

namespace {

using Shots = ScreenshotController;
using Textures = std::vector<Ref<Texture>>;
using AnyRoom = const AbstractRoomController&;

// Serves two ends: an area below it counts as unknown, and two areas that differ by no more than
// it count as equal.
constexpr float kNoArea = 1e-4f;  // square metres

// The optional tells a list that wasn't made yet from one that is empty. It is allocated once and
// not freed, so no destructor runs for it at exit.
std::optional<ExportList>& Cached() {
    static auto* list = new std::optional<ExportList>();
    return *list;
}

// Gives no pictures once the room is gone, or another level is viewed.
ExportItem::Loader StepsOf(AbstractRoomController& room, std::function<std::optional<Textures>(AnyRoom)> step) {
    // Room and level are held weakly, as a loader may be called many frames after the list was
    // made. The empty vector is a final answer, unlike nullopt: Loading stops asking and leaves
    // the slots empty.
    return [room = WeakRef(&room), level = WeakRef(BaseEditorView::ViewLevel()), step]() -> std::optional<Textures> {
        if (!room || room->IsDisposed() || !level || level.Get() != BaseEditorView::ViewLevel()) return Textures();
        return step(*room);
    };
}

// For pictures that are drawn in one go: the first call already answers, with a single texture.
ExportItem::Loader LoaderOf(AbstractRoomController& room, std::function<Ref<Texture>(AnyRoom)> draw) {
    return StepsOf(room, [draw](AnyRoom shown) { return Textures{draw(shown)}; });
}

// One wall in a frame: all at once would stop the window for seconds.
Ref<ExportItem> WallsOf(AbstractRoomController& room, std::string filter, std::string roomTitle, std::string title,
                        bool hideFurniture) {
    // `taken` lives in the closure and carries the walls from one call to the next. Until TakeNext
    // returns true the answer is nullopt, which makes Loading call again a frame later; then the
    // exchange hands the walls over and leaves the closure empty.
    const auto step = [hideFurniture, taken = Textures()](AnyRoom shown) mutable -> std::optional<Textures> {
        if (!WallPictures(shown).TakeNext(taken, hideFurniture)) return std::nullopt;
        return std::exchange(taken, {});
    };
    // The slots are counted now, before a wall is drawn, so that the cells can be made at once.
    // Loading later fits the result to this count.
    return Make<ExportItem>(std::move(filter), std::move(roomTitle), std::move(title),
                            Shots::GetAllWallsScreenshotsCount(room), StepsOf(room, step));
}

Ref<ExportItem> PhotosOf(AnyRoom room, std::string filter, ExportItem::Records renders) {
    // `renders` is this function's own copy, so erasing doesn't disturb the other rooms. The
    // records in it are shared, and IsSameRoom may complete them.
    std::erase_if(renders, [&](const auto& record) { return !ExportItemsHelper::IsSameRoom(room, *record); });
    return Make<ExportItem>(std::move(filter), I18n::Translate("#PhotosHeading"), std::move(renders));
}

ExportEntry EntryOfLevel(LevelController& level, const ExportItem::Records& renders) {
    // The type of the pointer picks the overloads without a room; in EntryOfRoom it picks those
    // that take one.
    const auto item = [&](const char* key, Ref<Texture> (*draw)()) {
        return Make<ExportItem>(key, "", I18n::Translate(key), 1, LoaderOf(level, [draw](AnyRoom) { return draw(); }));
    };
    // The keys of rooms end in their index, so the first room has "#PhotosHeading0". The "00" here
    // can't be the text of an index, which keeps the two apart.
    return {
        "all",
        {item("#FullColorPlan", Shots::GetFloorPlan2DScreenshotWithFurniture),
         item("#RealEstatePlan", Shots::GetRealEstateScreenshot),
         item("#ArchitecturalPlan", Shots::GetArchitecturalScreenshot),
         item("#CeilingPlan", Shots::GetCeilingScreenshot), PhotosOf(level, Concat("#PhotosHeading", "00"), renders)}};
}

// `index` makes the filters differ between rooms, even between two with the same title. That
// matters because PagesCommand picks the cells of a group by filter alone: at index 2 the walls
// have the key "#Wall2DPlan2".
ExportEntry EntryOfRoom(AbstractRoomController& room, size_t index, const ExportItem::Records& renders) {
    const std::string title = room.Info().Title();
    const auto item = [&](const std::string& filter, const char* key, auto draw) {
        return Make<ExportItem>(filter, title, I18n::Translate(key), 1, LoaderOf(room, draw));
    };
    const auto plan = [&](const char* key, Ref<Texture> (*draw)(AnyRoom)) {
        return item(Concat(key, index), key, draw);
    };
    return {title,
            {plan("#FullColorRoomPlan", Shots::GetRoom2DScreenshotWithFurniture),
             plan("#RealEstateRoomPlan", Shots::GetRealEstateScreenshot),
             plan("#ArchitecturalRoomPlan", Shots::GetArchitecturalScreenshot),
             item(Concat("#CeilingRoomPlan", index), "#CeilingPlan",
                  [](AnyRoom shown) { return Shots::GetCeilingScreenshot(shown.GetRoom()); }),
             WallsOf(room, Concat("#Wall2DPlan", index), title, I18n::Translate("#Wall2DPlan"), false),
             PhotosOf(room, Concat("#PhotosHeading", index), renders)}};
}

bool IsKnown(const ProjectData& record) { return record.RoomArea() >= kNoArea && !record.roomShapeIndex.empty(); }

}  // namespace

const ExportList& ExportItemsHelper::CommonItems() {
    if (Cached()) return *Cached();
    ExportList list;
    if (LevelController* level = BaseEditorView::ViewLevel()) {
        const auto renders = MyProjectsStorage::Instance().GetProjects(MyProjectType::Render, std::nullopt);
        const auto rooms = level->Rooms().All<AbstractRoomController>();
        if (rooms.size() > 1) list.push_back(EntryOfLevel(*level, renders));
        for (size_t i = 0; i < rooms.size(); i++) list.push_back(EntryOfRoom(*rooms[i], i, renders));
    }
    // Without a viewed level an empty list is kept, and returned until Clear. The reference is
    // good only until then too, so whoever walks the list over several frames needs a copy.
    return Cached().emplace(std::move(list));
}

void ExportItemsHelper::Clear() { Cached().reset(); }

std::vector<Ref<ExportItem>> ExportItemsHelper::FixedItems() {
    std::vector<Ref<ExportItem>> items;
    AbstractRoomController* room = BaseEditorView::ViewRoom();
    if (!room) return items;
    // The title is the filter as well. These items aren't kept: each call makes new ones with
    // empty slots.
    const auto add = [&](const char* title, auto draw) {
        items.push_back(Make<ExportItem>(title, "", title, 1, LoaderOf(*room, draw)));
    };
    add("Real Estate 2D", [](AnyRoom) { return Shots::GetRealEstateScreenshot(); });
    add("Design Project 2D", [](AnyRoom) { return Shots::GetArchitecturalScreenshot(); });
    add("Floor Layout", [](AnyRoom) { return Shots::GetFloorPlan2DScreenshot(); });
    if (!room->IsLevel())
        add("Ceiling Layout", [](AnyRoom shown) { return Shots::GetCeilingScreenshot(shown.GetRoom()); });
    add("3D Floorplan Layout", [](AnyRoom) { return Shots::GetFloorPlan3DScreenshot(); });
    if (room->IsLevel()) return items;
    for (const bool isBare : {false, true}) {
        const char* title = isBare ? "All Walls Electricity" : "All Walls Full";
        items.push_back(WallsOf(*room, title, "", title, isBare));
    }
    return items;
}

bool ExportItemsHelper::IsSameRoom(const AbstractRoomController& room, ProjectData& record) {
    // The kind is compared first because it costs nothing, while UpdateProjectData may have to
    // read and parse a project.
    if (room.Info().type != record.roomType) return false;
    UpdateProjectData(record);
    const float area = room.GetArea();
    // The level is handled as a room here and stands for its own level. A room without a parent
    // level matches no render.
    const LevelController* level = room.IsLevel() ? &dynamic_cast<const LevelController&>(room) : room.ParentLevel();
    // A room of 12 square metres takes a record of 12.00005, but not one of 12.001.
    return level && record.RoomArea() >= kNoArea && std::abs(area - record.RoomArea()) <= kNoArea &&
           LevelFurniture::GetRoomShapeIndex(level->GetLevel(), room.GetRoom(), area) == record.roomShapeIndex;
}

// Goes from cheap to costly: what the record holds, then its metadata on disk, then the whole
// project file. If the project can't be read, the record stays incomplete and the next call tries
// again.
void ExportItemsHelper::UpdateProjectData(ProjectData& record) {
    if (record.RoomArea() < kNoArea) ProjectStorage::LoadMetadataInfoFromDisk(record);
    if (IsKnown(record)) return;
    const auto text = record.LoadFile(ProjectStorage::ProjectFileName);
    const auto camera = Make<CameraPosition>();
    Ref<Project> project;
    if (text)
        Guarded("Reading a render's project", [&] { project = Project::CreateProjectFromXml(*text, camera, true); });
    // The camera was filled while the project was read, and tells what the render showed. A
    // negative level index is taken as the first level.
    const int levelIndex = std::max(camera->viewLevelIndex, 0), roomIndex = camera->viewRoomIndex;
    if (!project || levelIndex >= project->building->Levels().Count()) return;

    const Ref<Level> level = project->building->Levels()[levelIndex];
    const bool isRoom = roomIndex >= 0 && roomIndex < level->Rooms().Count();
    // With a room index of -1, or one beyond the list, the level itself is measured in place of a
    // room.
    const Ref<Room> room = isRoom ? Ref<Room>(level->Rooms()[roomIndex]) : Ref<Room>(level);
    // An area that came with the metadata is kept, and only the shape is worked out, from that
    // area.
    if (record.RoomArea() < kNoArea)
        record.roomArea = isRoom ? room->GetArea(level->GetBoundingWalls(*room)) : level->GetArea();
    record.roomShapeIndex = LevelFurniture::GetRoomShapeIndex(*level, *room, record.RoomArea());
    // An area that is still too small isn't stored, so it is worked out anew next time.
    if (record.RoomArea() > kNoArea) ProjectStorage::SaveMetadata(record);
}

}  // namespace app
