/*
 * Fills an information sheet with measures taken while it is initialized. Init collects the levels
 * and passes their data to InitSummary and InitRoom, which build named blocks of subtitles, rows
 * and pairs of rows. The order of these calls is the order in which the rows are made, and Show
 * comes when all of them are in place.
 */
#include "app/editor/dimensions/RoomStatisticsPopup.h"

#include "app/editor/dimensions/LevelInfoData.h"
#include "app/editor/dimensions/RoomInfoData.h"
#include "app/editor/scene/BuildingController.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/ProjectController.h"
#include "app/state/EditorHelper.h"
#include "app/ui/GuiUtils.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "engine/base/Text.h"
#include "engine/canvas/Templates.h"

namespace app {

namespace {

std::string SummaryOf(const std::string& what) { return JoinInReadingOrder({what, I18n::Translate("#Summary")}, " "); }

}  // namespace

bool RoomStatistics::Visible() const { return Command::Visible() && EditorHelper::HasRooms(); }

void RoomStatisticsPopup::Init() {
    BaseInfoPopup::Init();
    InitTitle(I18n::Translate("#Statistics"));
    const ProjectController* session = ProjectController::Instance();
    // Without a session the list is empty, and the sheet shows its title alone.
    const auto levels = session ? session->building->Levels().All<LevelController>() : std::vector<LevelController*>();
    // One level gives one plain summary and its rooms. Two levels give a summary of the building,
    // one for each level, and then for each level a block with its title followed by its rooms.
    const bool hasLevels = levels.size() > 1;

    if (hasLevels) InitSummary(BuildingInfoData(levels), SummaryOf(I18n::Translate("Building")));
    for (const LevelController* level : levels)
        InitSummary(LevelInfoData(*level),
                    hasLevels ? SummaryOf(I18n::Drawn(level->Title())) : I18n::Translate("#Summary"));
    for (const LevelController* level : levels) {
        if (hasLevels) InitNamedBlock("LevelTitleBlock_", level->Title());
        for (const auto* room : level->Rooms().All<AbstractRoomController>()) InitRoom(RoomInfoData(*room));
    }
    Show();
}

void RoomStatisticsPopup::InitSummary(const ILevelInfoData& data, const std::string& title) {
    SceneObject& block = InitNamedBlock("LevelSummaryBlock_", title);
    InitSubTitle(block, "#Surface");
    // Only the first entry spells out its type; the braced ones after it take theirs from it, so
    // it has to stay a std::pair if the order changes.
    for (const auto& [name, area] : {std::pair("#GroundSurfaceWithWalls", data.floorAreaWithWalls),
                                     {"#GroundSurfaceWithoutWalls", data.floorAreaWithoutWalls},
                                     {"#GroundSurfaceWithInteriorwalls", data.floorAreaWithInteriorWalls},
                                     {"#WallWithOpening", data.wallsArea},
                                     {"#WallsWithoutOpening", data.wallWithoutOpeningArea},
                                     {"#LivingArea", data.livingArea},
                                     {"Doors", data.doorArea},
                                     {"Windows", data.windowArea}})
        AddRow(block, {name, area, Measure::Area});
    InitSubTitle(block, "#Perimeter");
    AddRow(block, {"#ExteriorPerimeter", data.perimeter, Measure::Length});
    InitSubTitle(block);
    AddRow(block, {"#Volume", data.volume, Measure::Volume});

    InitSubTitle(block);
    // The number travels as a float without a measure, which makes AddRow print it as a whole
    // number without a unit.
    const auto count = [](const char* name, int number) { return Row{name, float(number), {}}; };
    AddRow(block, count("#Rooms", data.roomCount));
    CombineToolbar(block, count("Bedroom", data.bedroomCount), count("Bathroom", data.bathroomCount));
    CombineToolbar(block, count("Dining", data.diningCount), count("#RoomGarage", data.garageCount));
    // Without a kitchen the other rooms get a full row, instead of standing beside a zero.
    if (data.kitchenCount == 0) AddRow(block, count("#OtherItem", data.otherCount));
    else CombineToolbar(block, count("Kitchen", data.kitchenCount), count("#OtherItem", data.otherCount));
    CombineToolbar(block, count("Doors", data.doorCount), count("Windows", data.windowCount));
}

void RoomStatisticsPopup::InitRoom(const RoomInfoData& room) {
    SceneObject& block = InitNamedBlock("RoomBlock_", room.title);
    // The dimensions are a finished text already, so they go in by UpdateText and not as a value
    // with a measure.
    UpdateText(InitInfoToolbar(block, "#MainDimensions"), room.dimension);
    InitSubTitle(block, "#Surface");
    AddRow(block, {"Floor", room.floorArea, Measure::Area});
    AddRow(block, {"#WallWithOpening", room.wallsArea, Measure::Area});
    AddRow(block, {"#WallsWithoutOpening", room.wallWithoutOpeningArea, Measure::Area});
    CombineToolbar(block, {"Doors", room.doorArea, Measure::Area}, {"Windows", room.windowArea, Measure::Area});
    InitSubTitle(block, "#Perimeter");
    CombineToolbar(block, {"Floor", room.perimeter, Measure::Length},
                   {"Ceiling", room.ceilingPerimeter, Measure::Length});
    InitSubTitle(block);
    AddRow(block, {"#Volume", room.volume, Measure::Volume});
}

SceneObject& RoomStatisticsPopup::InitNamedBlock(const std::string& kind, const std::string& title) {
    SceneObject& block = InitBlock(title);
    // The index keeps blocks of the same title apart: two bedrooms may become "RoomBlock_Bedroom3"
    // and "RoomBlock_Bedroom4". It is read after InitBlock, because a block has its place among
    // its siblings only once it exists.
    block.SetName(kind + title + std::to_string(block.SiblingIndex()));
    return block;
}

void RoomStatisticsPopup::InitSubTitle(SceneObject& block, const std::string& title) {
    const auto row = Templates::Instantiate("Popup/info-group-title", &block);
    // Returns here, so that only a row without a title is made lower. Unlike the titles of blocks,
    // this one comes as a key and is translated here.
    if (!title.empty()) return row->Get<Label>()->SetText(I18n::Translate(title));
    auto* size = row->Get<LayoutElement>();
    // Half of the template's own height: 40 becomes 20.
    size->SetPreferredHeight(size->PreferredSize().y / 2);
}

SceneObject& RoomStatisticsPopup::AddRow(SceneObject& block, const Row& row) {
    SceneObject& object = InitInfoToolbar(block, row.name);
    // The cast cuts off fractions, which is harmless only because rows without a measure are whole
    // counts.
    if (row.measure) UpdateValue(object, row.value, *row.measure);
    else UpdateText(object, std::to_string(int(row.value)));
    return object;
}

void RoomStatisticsPopup::CombineToolbar(SceneObject& block, const Row& first, const Row& second) {
    const auto pair = Templates::Instantiate("Popup/info-pair", &block);
    for (const Row& row : {first, second}) {
        // The pair stands in for the block, so both rows become its children and AddRow needs no
        // case of its own for them.
        SceneObject& half = AddRow(*pair, row);
        // With no preferred width and equal flexible shares, the halves divide the row evenly and
        // not by the length of their texts.
        half.Get<LayoutElement>()->SetPreferredWidth(0);
        half.Get<LayoutElement>()->SetFlexibleWidth(1);
    }
}

}  // namespace app
