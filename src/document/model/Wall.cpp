/*
 * Moves a wall by computing new end points, and keeps its faces in step with it. The setters of
 * width, position and rotation replace NaN, then hand the new value and the two current ones to
 * Place, which writes both ends together through SetStartEnd. A change of an end, the height or
 * the depth arrives in OnPropertyChanged, which lays the faces out again.
 */
#include "document/model/Wall.h"

#include "document/core/ErrorHelper.h"
#include "document/core/VectorUtils.h"
#include "document/model/ModelSettings.h"

namespace document {

Wall::Wall()
    : Wall(ModelSettings::DefaultWallLength(), ModelSettings::DefaultCeilingHeight(),
           ModelSettings::DefaultWallThickness()) {}

Wall::Wall(float width, float height, float depth, const MaterialData* material)
    : Furniture(0, height, depth),
      back_(Make<WallSide>()),
      front_(Make<WallSide>()),
      left_(Make<WallSide>()),
      right_(Make<WallSide>()),
      start_(-width / 2, 0),
      end_(width / 2, 0) {
    // The initializers fill the fields without a setter, so the faces get their first measures
    // here.
    UpdateWallSize();
    if (!material) return;
    for (WallSide* side : Sides()) side->SetMaterial(Clone(*material));
}

Wall::Wall(Bare) : Furniture(0, ModelSettings::DefaultCeilingHeight(), ModelSettings::DefaultWallThickness()) {}

void Wall::SetStartEnd(Vec2 start, Vec2 end) {
    SetTwoPropertiesAtOnce("Start", start_, ErrorHelper::FixNaN(start, Vec2(0), "invalid newStart"),  //
                           "End", end_, ErrorHelper::FixNaN(end, Vec2(0), "invalid newEnd"));
}

// Before it is turned, the start lies towards +x, because Rotation() looks from end to start:
// width 4 around (0, 0) at 0 degrees gives start (2, 0) and end (-2, 0).
void Wall::Place(float width, Vec2 center, float rotation) {
    const Vec2 half(width / 2, 0);
    SetStartEnd(VectorUtils::Rotate(center + half, center, rotation),
                VectorUtils::Rotate(center - half, center, rotation));
}

void Wall::SetWidth(float value) { Place(ErrorHelper::FixNaN(value, 1, "Set width to NaN"), Center(), Rotation()); }

void Wall::SetPosition(Point value) {
    Place(Width(), ErrorHelper::FixNaN(value, Vec2(0), "Set position to NaN"), Rotation());
}

void Wall::SetRotation(float value) { Place(Width(), Center(), ErrorHelper::FixNaN(value, 0, "Set rotation to NaN")); }

void Wall::SetHeight(float value) {
    Furniture::SetHeight(ErrorHelper::FixNaN(value, ModelSettings::DefaultCeilingHeight(), "Set height to NaN"));
}

void Wall::SetDepth(float value) {
    Furniture::SetDepth(ErrorHelper::FixNaN(value, ModelSettings::DefaultWallThickness(), "Set depth to NaN"));
}

float Wall::Rotation() const {
    const Vec2 direction = Vector();
    // atan2 answers from -180 to 180. A wall from (0, 0) to (0, 1) gives 90; one to (0, -1) gives
    // -90, which becomes 270.
    const float angle = -ToDegrees(std::atan2(-direction.y, -direction.x));
    return angle < 0 ? angle + 360 : angle;
}

void Wall::UpdateWallSize() {
    const float x = Width() / 2, y = Depth() / 2;
    // In the wall's own frame, with the middle at (0, 0) and the start towards +x. The faces form
    // a closed ring: for length 4 and depth 0.2, front ends at (-2, -0.1), where left begins, and
    // right ends at (2, -0.1), where front begins.
    const struct {
        WallSide* side;
        Vec2 start, end;
        float thickness;
    } faces[] = {{front_.Get(), {x, -y}, {-x, -y}, Depth()},
                 {back_.Get(), {-x, y}, {x, y}, Depth()},
                 {left_.Get(), {-x, -y}, {-x, y}, 0.001f},
                 {right_.Get(), {x, y}, {x, -y}, 0.001f}};
    for (const auto& [side, start, end, thickness] : faces) {
        // A bare wall has no faces to lay out.
        if (!side) continue;
        side->SetStart(start);
        side->SetEnd(end);
        side->SetHeight(Height());
        side->SetThickness(thickness);
    }
}

void Wall::OnPropertyChanged(std::string_view name) {
    if (name == "Start" || name == "End" || name == "Height" || name == "Depth") UpdateWallSize();
}

const PropertyList& Wall::Properties() const {
    static const auto* list = new PropertyList(
        Furniture::Properties(),
        {Recorded<&Wall::locked_>("Locked"), Recorded<&Wall::front_>("Front"), Recorded<&Wall::back_>("Back"),
         Recorded<&Wall::left_>("Left"), Recorded<&Wall::right_>("Right"), Recorded<&Wall::start_>("Start"),
         Recorded<&Wall::end_>("End"), Recorded<&Wall::isHidden_>("IsHidden"),
         Recorded<&Wall::isTypedStep_>("IsTypedStep"), Recorded<&Wall::hasSeamAtStart_>("SeamAtStart"),
         Recorded<&Wall::hasSeamAtEnd_>("SeamAtEnd"), Recorded<&Wall::offPicture_>("OffPicture")});
    return *list;
}

}  // namespace document
