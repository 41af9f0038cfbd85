/*
 * Puts catalog items on the surfaces of generated rooms and checks in rendered pictures that
 * something is to be seen where they hang or stand. The tests change the home inside one
 * transaction, commit it, load the scene, and only then aim the camera. Take keeps the last
 * picture and At finds the pixel of a point in the world through the current camera, so the camera
 * must not move between the two.
 */
#include <cstdlib>

#include "app/editor/PlanOfRooms.h"
#include "app/editor/RunningHome.h"
#include "app/editor/walls/WallSideController.h"
#include "document/catalog/FurnitureCatalog.h"
#include "engine/render/Drawing.h"
#include "support/KeepPicture.h"

namespace app {
namespace {

// Looks at the catalog's furniture, doors and windows in a home. With PICTURES=folder the pictures are written
// there, large enough to judge.
class FurniturePictures : public Drawing {
protected:
    // The point is in the surface's own coordinates, not the world's. An unknown id throws with
    // its number, which tells more than a crash on an empty item would.
    template <class T>
    static Ref<T> Place(DomainCollection<T>& list, const std::string& id, Point at, float rotation = 0,
                        float offset = 0) {
        const auto item = FurnitureCatalog::GetFurnitureById(id);
        if (!item) throw std::runtime_error("The catalog has no item " + id);
        const Ref<T> placed = item->DefaultVariation()->CreateFurniture().As<T>();
        placed->SetPosition(at), placed->SetRotation(rotation), placed->SetPlaneOffset(offset);
        list.Add(placed);
        return placed;
    }
    // The face of the room that one sees when looking in that direction.
    static WallSide& Face(const Room& room, Vec3 direction) {
        // Normals and directions have length 1, so .9 allows about 25 degrees between them. The
        // normal that fits points the way one looks, out of the room.
        for (const auto& side : AbstractController::For<AbstractRoomController>(&room)->WallSides())
            if (glm::dot(AbstractController::For<WallSideController>(side.Get())->Normal(), direction) > .9f)
                return *side;
        throw std::runtime_error("no wall there");
    }
    static void Paint(RunningHome& home) {
        // The two sides get different colours that are also unlike the floor's, so a picture tells
        // which side it shows.
        for (Wall* wall : home.FirstLevel().Walls()) {
            wall->Front()->SetMaterial(Make<MaterialData>(Color::Bytes(150, 190, 170)));
            wall->Back()->SetMaterial(Make<MaterialData>(Color::Bytes(200, 170, 150)));
        }
        for (Room* room : home.FirstLevel().Rooms())
            room->Floor()->SetMaterial(Make<MaterialData>(Color::Bytes(190, 170, 140)));
    }
    void Take(RunningHome& home, const std::string& name, int width = 640, int height = 480) {
        // Without PICTURES a side is a quarter as long, 160 x 120 for the default size, which
        // keeps the suite quick.
        const int divided = std::getenv("PICTURES") ? 1 : 4;
        picture_ = home.Eye().TakePicture(width / divided, height / divided);
        ASSERT_TRUE(picture_);
        KeepPicture(*picture_, name);
    }
    // What the last picture shows there.
    Color At(const RunningHome& home, Vec3 world) const {
        // After the division by w the picture reaches from -1 to 1, and half of that plus .5 gives
        // a share of its width and height. A point straight ahead has the share .5, which is pixel
        // (80, 60) of 160 x 120. Using the picture's own size makes this work at either scale. The
        // point must lie within the view, as nothing is clamped here.
        const Vec2 size(picture_->Width(), picture_->Height());
        const Vec4 clip = home.Eye().Projection() * home.Eye().View() * Vec4(world, 1);
        const Vec2 share = Vec2(clip) / clip.w * .5f + .5f;
        return picture_->PixelAt(int(share.x * size.x), int(share.y * size.y));
    }
    // The differences of the three channels are added up, so .04 is about 10 steps of 255 in one
    // channel, or fewer in each of several. Alpha doesn't count.
    static bool AreDifferent(Color a, Color b) {
        return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) > .04f;
    }

    Ref<Texture> picture_;
};

TEST_F(FurniturePictures, OnEachSurface) {
    RunningHome home;
    home.Open(PlanOfRooms(2, 1));
    Room& room = *home.FirstLevel().Rooms()[0];
    home.View(room);
    ProjectController::Instance()->History().OpenTransaction();
    Paint(home);
    const Vec2 c = room.Center();
    auto& floor = room.Floor()->Furniture();
    Place(floor, "201", {c.x, c.y - .2f});
    Place(floor, "701", {c.x, c.y + 1.35f}, 180);
    Place(floor, "741", {c.x, c.y - .1f});
    Place(floor, "846", {c.x - .3f, c.y - .1f}, 0, .4f);
    Place(floor, "1496", {c.x - 1.4f, c.y - .9f}, 30);
    auto& wall = Face(room, kForward).Furniture();
    Place(wall, "084", {-1, 1.5f});
    Place(wall, "083", {.1f, 1.5f}, 20);
    Place(wall, "875", {1.1f, 1.5f});
    Place(wall, "1496", {1.2f, 2.f});
    auto& left = Face(room, -kRight).Furniture();
    Place(left, "091", {.3f, 1.3f});
    Place(left, "342", {.3f, .15f});
    Place(left, "851", {-.8f, 1.6f});
    auto& ceiling = room.Ceiling()->Furniture();
    // The ceiling's x runs against the floor's, so what hangs at c.x + .9 in the room is given as
    // -c.x - .9.
    Place(ceiling, "420", {-c.x - .9f, c.y});
    Place(ceiling, "426", {-c.x + .8f, c.y + .5f}, 30);
    Place(ceiling, "1496", {-c.x + 1.f, c.y + 1.5f}, 30);
    ProjectController::Instance()->History().CommitTransaction();
    home.Load();
    home.Look({c.x + 1.7f, 1.7f, c.y - 1.7f}, {c.x - .5f, 1.3f, c.y + .7f}, 75);
    Take(home, "surfaces", 1280, 800);
    // A bare spot of the wall straight ahead, to compare with two points on the same wall and one
    // over the furniture on the floor.
    const Color bare = At(home, {c.x - .45f, 1.3f, 3.9f});
    for (const Vec3 there : {Vec3(c.x - 1, 1.85f, 3.9f), Vec3(c.x + .1f, 1.85f, 3.9f), Vec3(c.x, .6f, c.y + 1.2f)})
        EXPECT_TRUE(AreDifferent(At(home, there), bare)) << there.x;
}

// Doors and windows from both sides of their walls: all of the catalog when the pictures are wanted.
TEST_F(FurniturePictures, DoorsAndWindowsInWalls) {
    std::vector<std::string> ids = {"011", "582", "592", "1220"};
    if (std::getenv("PICTURES"))
        ids = {"011", "012", "013", "014", "015", "016", "017",  "609", "582", "583",
               "584", "585", "586", "587", "591", "592", "1220", "593", "594"};
    RunningHome home;
    // A room takes three items, rounded up: 4 ids need (4 + 2) / 3 = 2 rooms side by side, and 19
    // need 7.
    home.Open(PlanOfRooms(int(ids.size() + 2) / 3, 2));
    ProjectController::Instance()->History().OpenTransaction();
    Paint(home);
    std::vector<Room*> row;
    for (Room* room : home.FirstLevel().Rooms())
        if (room->Center().y < 4) row.push_back(room);
    // Items are dealt out by row[i / 3], so the rooms have to be in order from left to right,
    // whatever order the level lists them in.
    std::sort(row.begin(), row.end(), [](Room* a, Room* b) { return a->Center().x < b->Center().x; });
    // Three to a room: in the outer wall, in the one to the next room, in the one on the left.
    const auto wayOf = [](size_t i) { return std::array{-kForward, kForward, -kRight}[i % 3]; };
    std::vector<Ref<Opening>> openings;
    for (size_t i = 0; i < ids.size(); i++) {
        const auto item = Place(Face(*row[i / 3], wayOf(i)).Openings(), ids[i], {0, 0});
        const bool isGap = item->Info()->item->IsGap();
        // A gap is set at half its height but not below .9 m: one of 2.2 m goes to 1.1, one of 1.5
        // m to .9. A window goes to .7 m and a door to the floor.
        item->SetPosition({0, isGap ? std::max(item->Height() / 2, .9f) : item->Info()->item->IsWindow() ? .7f : 0});
        openings.push_back(item);
    }
    ProjectController::Instance()->History().CommitTransaction();
    home.Load();
    EditorHelper::CurrentView.Set([] { return EditorHelper::View::Walk; });  // no wall is cut away
    for (size_t i = 0; i < ids.size(); i++) {
        const WallSideController& face = *AbstractController::For<WallSideController>(&Face(*row[i / 3], wayOf(i)));
        // The hole's edges are in the coordinates of the wall's face, which is why ProjectTo3D can
        // turn them into points to look at.
        const WallHole hole = WallSideController::HoleOf(*openings[i]);
        const Vec3 way = wayOf(i), aside = glm::cross(kUp, way);
        for (const bool isBehind : {false, true}) {
            // The second picture moves its middle .2 m through the wall and turns round. The
            // camera stands 2.3 m back and .9 m aside, so that the item is seen at a slant.
            const Vec3 middle = face.ProjectTo3D({0, 1.3f}) + way * (isBehind ? .2f : 0),
                       towards = isBehind ? -way : way;
            home.Look(middle - towards * 2.3f + aside * .9f, middle, 62);
            Take(home, "opening-" + ids[i] + (isBehind ? "-b" : "-a"));
            const auto onWall = [&](float x, float y) { return face.ProjectTo3D({x, y}) + way * (isBehind ? .2f : 0); };
            // One point lies on the wall 15 cm beside the hole, the other just inside the hole's
            // upper corner, where a frame should differ from the wall's finish.
            const Color wall = At(home, onWall(hole.right + .15f, 1.3f)),
                        own = At(home, onWall(hole.right - .04f, hole.top - .05f));
            // These four are only in the long list, so without PICTURES each item is checked.
            const bool isSeen = ids[i] != "593" && ids[i] != "594" && ids[i] != "591" &&
                                ids[i] != "015";  // with the wall's finish there
            if (isSeen) EXPECT_TRUE(AreDifferent(wall, own)) << ids[i] << (isBehind ? " from behind" : "");
        }
    }
}

}  // namespace
}  // namespace app
