/*
 * Opens each project that a new home can start from, checks that it loads without complaints and
 * saves to the very same text, and then looks at its rooms from above. Furniture and door swings
 * become four-cornered boxes on the plan; furniture must lie within its room and, unless it is a
 * carpet or raised, clear of swings and other pieces. The test is skipped when the package isn't
 * up to date.
 */
#include <gtest/gtest.h>

#include "content/BuiltPackage.h"
#include "document/Document.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/I18n.h"
#include "document/core/VectorUtils.h"
#include "document/model/Project.h"
#include "document/storage/NewProjectsStorage.h"
#include "document/storage/ProjectStorage.h"
#include "engine/base/Log.h"
#include "engine/resources/Resources.h"

using namespace document;

namespace {

using Corners = std::vector<Vec2>;

// On the plan; `front` metres in front of it count too.
Corners Footprint(const Furniture& item, float front = 0) {
    // The width's scale can be negative, and without its absolute value left and right would
    // change places.
    const Vec2 half(item.Width() * std::abs(item.Scale().x) / 2, item.Depth() * item.Scale().z / 2);
    // The corners go round the box in turn, because the overlap test takes the first three as two
    // adjoining sides.
    Corners corners{{-half.x, -half.y}, {-half.x, half.y + front}, {half.x, half.y + front}, {half.x, -half.y}};
    // Turned about its own centre first and moved afterwards; the other way round it would swing
    // about the plan's origin.
    for (Vec2& corner : corners) corner = VectorUtils::Rotate(corner, Vec2(0), item.Rotation()) + Vec2(item.Position());
    return corners;
}

// Two boxes are apart when a line along one of their sides keeps them apart. A centimetre doesn't matter.
bool Overlap(const Corners& a, const Corners& b) {
    // Opposite sides are parallel, so two directions for each box are enough. Both boxes must be
    // asked, since they may be turned differently.
    for (const Corners* box : {&a, &b})
        for (int i = 0; i < 2; ++i) {
            const Vec2 axis = Normalized((*box)[size_t(i) + 1] - (*box)[size_t(i)]);
            const auto range = [&](const Corners& corners) {
                float low = 1e9f, high = -1e9f;
                for (const Vec2 corner : corners)
                    low = std::min(low, glm::dot(corner, axis)), high = std::max(high, glm::dot(corner, axis));
                return Vec2(low, high);
            };
            const Vec2 first = range(a), second = range(b);
            // With ranges 0 to 1 and 0.995 to 2 the boxes still count as apart, because 1 is less
            // than 0.995 + 0.01.
            if (first.y < second.x + 0.01f || second.y < first.x + 0.01f) return false;
        }
    return true;
}

// The floor that a door needs to swing, on the side that it stands on.
Corners SwingOf(const Wall& wall, bool isFront, const Opening& door) {
    // Positions on the front run against the wall's direction, hence the minus.
    const float along = isFront ? -door.Position().X : door.Position().X,
                half = door.Width() * std::abs(door.Scale().x) / 2;
    // The wall's normal points out of its front, so it is reversed for the back. Half the depth
    // leads from the wall's middle line to its surface, where the swing begins.
    const Vec2 inwards = wall.Normal() * (isFront ? 1.f : -1.f),
               center = wall.Center() + wall.Vector() * along + inwards * (wall.Depth() / 2);
    const Vec2 side = wall.Vector() * half;
    return {center - side, center - side + inwards * 0.9f, center + side + inwards * 0.9f, center + side};
}

}  // namespace

// What people see first: rooms that can be walked through, with nothing in anything else.
TEST(Homes, AreRoomsToLiveIn) {
    if (!content::IsPackageBuilt() || !Resources::Has("NewProjects/Rectangular/project.kveproj"))
        GTEST_SKIP() << "the package isn't built, or older than its recipes";
    ConnectDocument();
    I18n::SetCultureName("en-GB");
    for (const std::string_view name : NewProjectsStorage::AllProjectNames) {
        SCOPED_TRACE(name);
        const auto record = NewProjectsStorage::GetProject(name);
        EXPECT_EQ(record->Id(), name);
        EXPECT_TRUE(Resources::Has(record->GetScreenshotPath3x()));
        LogCapture log;
        const auto text = Resources::Read(record->GetProjectPath());
        const auto project = ProjectStorage::OpenProjectFromXml(text.value_or(""), std::string(name));
        ASSERT_TRUE(project);
        EXPECT_TRUE(log.Lines().empty()) << log.Lines()[0].text;
        EXPECT_TRUE(project->Save() == text);
        // Stops here if it fails, because the next line takes the first level.
        ASSERT_EQ(project->building->Levels().Count(), 1);
        const Level& level = *project->building->Levels()[0];
        const bool isEmpty = name == NewProjectsStorage::Empty || name == NewProjectsStorage::ImportFloorplanImage;
        EXPECT_EQ(level.Rooms().IsEmpty(), isEmpty);
        // Collected from both sides of all walls before any room is looked at, so each piece of
        // furniture can be held against every door of the level.
        std::vector<Corners> swings;
        for (const Wall* wall : level.Walls())
            for (const WallSide* side : {wall->Front().Get(), wall->Back().Get()})
                for (const Opening* opening : side->Openings())
                    if (opening->Info()->item->IsDoor())
                        swings.push_back(SwingOf(*wall, side == wall->Front(), *opening));
        for (const Room* room : level.Rooms()) {
            EXPECT_FALSE(level.GetBoundingWalls(*room).empty());
            EXPECT_GT(room->GetArea(level.GetBoundingWalls(*room)), 2);
            const auto floor = room->GetSimilarShape(level.GetBoundingWalls(*room), true);
            std::vector<const Furniture*> placed;
            for (const Furniture* item : room->Floor()->Furniture()) {
                const auto box = Footprint(*item);
                const std::string what = item->Info()->item->DefaultCaption();
                for (const Vec2 corner : box) {
                    // Each corner is drawn 3% towards the middle, so that what stands flush with a
                    // wall isn't taken to be inside it: a corner 1 m from the middle moves by 3
                    // cm.
                    const Vec2 inner = glm::mix(corner, Vec2(item->Position()), 0.03f);
                    EXPECT_TRUE(VectorUtils::PolygonContainsPoint(floor, inner)) << what << " stands in a wall";
                }
                // Carpets may lie under other things, and raised items leave the floor free. They
                // must still be within the room, but are compared with nothing and not remembered.
                if (item->Info()->item->IsCarpet() || item->PlaneOffset() > 0) continue;
                for (const auto& swing : swings) EXPECT_FALSE(Overlap(box, swing)) << what << " stands in a doorway";
                // Only with those placed before it, so each pair is compared once and nothing with
                // itself.
                for (const Furniture* other : placed)
                    EXPECT_FALSE(Overlap(box, Footprint(*other)))
                        << what << " stands in " << other->Info()->item->DefaultCaption();
                placed.push_back(item);
            }
        }
    }
}
