/*
 * Answers for one room by asking the plan of its level, and does without where there is no parent
 * level: no walls, not inscribed, the area of the base class. A change of size goes the other way
 * and marks the plan as changed. An empty stored name stands for the title of the room's type.
 */
#include "app/editor/scene/RoomController.h"

#include <algorithm>

#include "app/editor/scene/LevelController.h"
#include "document/core/ReadingOrder.h"
#include "document/core/Settings.h"
#include "engine/base/Text.h"

namespace app {

const RoomTypeInfo& RoomController::Info() const {
    return RoomBuilderStorage::GetRoomTypeInfo(Settings::App() == Settings::AppType::Kitchen ? RoomTypes::Kitchen
                                                                                             : GetRoom().RoomType());
}

std::string RoomController::RoomName() const {
    return GetRoom().RoomName().empty() ? Info().Title() : GetRoom().RoomName();
}

// A name of blanks alone is stored as empty, so that RoomName() falls back to the title. Other
// names keep their blanks.
void RoomController::SetRoomName(const std::string& name) { GetRoom().SetRoomName(Trimmed(name).empty() ? "" : name); }

void RoomController::CheckResetRoomName(const std::string& oldTitle) {
    const std::string name = GetRoom().RoomName(), title = ToReadingOrder(Info().Title()),
                      old = ToReadingOrder(oldTitle);
    // With "Bedroom" as the old title and "Kitchen" as the new one, "Bedroom 2" becomes "Kitchen
    // 2".
    const std::string renamed = old.empty() ? name : Replaced(name, old, title);  // "Anna" stays
    SetRoomName(renamed == title ? "" : renamed);  // called by its type alone, it is so in every language
}

std::vector<Ref<WallSide>> RoomController::WallSides() const {
    if (!ParentLevel()) return {};
    LevelPlan& plan = ParentLevel()->Plan();
    const auto& around = plan.Of(GetRoom());
    // A copy, as the plan keeps the original and faces are added to this one.
    auto sides = around.shape.wallSides;
    // Not those within a smaller room that stands in this one.
    std::ranges::copy_if(around.innerFaces, std::back_inserter(sides), [&](const auto& face) {
        // A face that has no controller is kept.
        const auto* shown = For<BasePlainController>(face.Get());
        return !shown || shown->ParentRoom() == this;
    });
    return sides;
}

std::vector<Ref<Wall>> RoomController::GetBoundingWalls() const {
    return ParentLevel() ? ParentLevel()->Plan().Of(GetRoom()).shape.walls : std::vector<Ref<Wall>>();
}

bool RoomController::IsInscribedRoom() const { return ParentLevel() && ParentLevel()->Plan().IsInscribed(GetRoom()); }

float RoomController::GetArea() const {
    if (!ParentLevel()) return AbstractRoomController::GetArea();
    const bool hasIslands = ParentLevel()->Plan().HasRoomsWithin(GetRoom());
    // The default shape has no walls, so a room without others in it takes the area of the base
    // class.
    const RoomShape shape = hasIslands ? ParentLevel()->GetLevel().GetRoomShape(GetRoom()) : RoomShape();
    return shape.walls.empty() ? AbstractRoomController::GetArea() : shape.Area();
}

void RoomController::RoomSizeChanged() {
    if (ParentLevel()) ParentLevel()->Plan().Changed();
}

}  // namespace app
