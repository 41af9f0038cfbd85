/*
 * Sorts the wall faces of a room into straight runs, from left to right, and photographs them one
 * run at a time. The constructor fixes the order, TakeRun() joins the faces of one run into a
 * framed picture, and TakeNext() collects these until it can put the strip of them all in front.
 * The length of the caller's list is the progress, so nothing else is remembered between calls.
 * The runs hold bare pointers to the faces, which must outlive this object.
 */
#include "app/editor/export/WallPictures.h"

#include <algorithm>

#include "app/editor/export/PictureStage.h"
#include "app/editor/export/ScreenshotController.h"
#include "app/editor/scene/AbstractRoomController.h"
#include "app/editor/scene/PlanLook.h"
#include "app/editor/session/Screenshot.h"
#include "app/editor/walls/WallController.h"

namespace app {

namespace {

constexpr float kLeastWidth = .001f;  // metres; nothing is left of a face that lies within a corner

Vec2 SizeOf(const WallSideController& face) { return {face.Extent().right - face.Extent().left, face.Side().Height()}; }

// Two walls on one line may be drawn in opposite directions, so either sign will do. Positions
// aren't compared, so the answer has a meaning just for neighbours in the outline.
bool AreInLine(const WallSideController* a, const WallSideController* b) {
    const Vec2 one = a->ParentWall()->GetWall().Vector(), other = b->ParentWall()->GetWall().Vector();
    return std::min(glm::distance(one, other), glm::distance(one, -other)) < .00001f;
}

// Anything without a controller or a catalog entry isn't furniture, and stays in the picture when
// furniture is hidden.
bool IsFurniture(const SceneObject& object) {
    const auto* item = object.Get<DraggableFurnitureController>();
    const FurnitureInfo* info = item ? item->Info() : nullptr;
    return info && !item->Domain().As<Opening>() && !info->IsPrimitive() && !info->IsWallElectricity();
}

// Cabinets belong to the wall that they stand against, also where the floor carries them.
std::vector<SceneObject*> ObjectsAt(const WallSideController& face, const AbstractRoomController& room) {
    std::vector<SceneObject*> objects{&face.Owner()};
    for (const auto* item : room.Floor()->Furniture().All<DraggableFurnitureController>())
        if (item->IsShown() && item->Info() && item->Info()->IsWallFurniture()) objects.push_back(&item->Owner());
    return objects;
}

// Side by side on one line; above a lower one it is white.
Ref<Texture> Joined(const std::vector<Ref<Texture>>& pictures) {
    // A single picture is handed back itself, not as a copy.
    if (pictures.size() == 1) return pictures[0];
    size_t width = 0, height = 0, left = 0;
    for (const auto& each : pictures) width += size_t(each->Width()), height = std::max(height, size_t(each->Height()));
    // Four bytes a pixel, opaque white to begin with, so a lower picture leaves white where it has
    // no rows.
    std::vector<uint8_t> pixels(width * height * 4, 255);
    for (const auto& each : pictures) {
        // With pictures 300 and 200 wide, row 1 of the second starts at pixel 1 * 500 + 300.
        const size_t across = size_t(each->Width());
        for (size_t row = 0; row < size_t(each->Height()); row++)
            std::copy_n(&each->Pixels()[row * across * 4], across * 4, &pixels[(row * width + left) * 4]);
        left += across;
    }
    const auto joined = Make<Texture>(int(width), int(height), std::move(pixels));
    joined->hasAlpha = joined->hasMipmaps = false;
    return joined;
}

// Along its edge, so that one sees in the strip where the room turns a corner.
Ref<Texture> Framed(Ref<Texture> picture) {
    const int right = picture->Width() - 1, top = picture->Height() - 1;
    // Two pixels thick, drawn into the given texture. The limit keeps a tiny picture within its
    // edges: one that is 2 pixels wide gets a single round, one of 1 pixel none.
    for (int in = 0; in < std::min({2, right, top}); in++) {
        for (int x = 0; x <= right; x++)
            for (const int y : {in, top - in}) picture->SetPixel(x, y, PlanLook::Wall);
        for (int y = 0; y <= top; y++)
            for (const int x : {in, right - in}) picture->SetPixel(x, y, PlanLook::Wall);
    }
    return picture;
}

}  // namespace

WallPictures::WallPictures(const AbstractRoomController& room) : room_(room) {
    std::vector<WallSideController*> faces;
    float turn = 0;  // positive where the outline runs to the right
    for (const auto& side : room.ContourWallSides())
        if (auto* face = AbstractController::For<WallSideController>(side.Get()); face && SizeOf(*face).x > kLeastWidth)
            faces.push_back(face);
    // Adds up how far each next face lies to the right of the one before, as seen from its front.
    // The remainder closes the ring from the last face to the first.
    for (size_t i = 0; i < faces.size(); i++)
        turn += glm::dot(faces[(i + 1) % faces.size()]->Center3() - faces[i]->Center3(), faces[i]->Right());
    // Turns the direction but keeps the first face: A B C D becomes A D C B. With no faces the sum
    // is 0, so begin() + 1 isn't reached.
    if (turn < 0) std::reverse(faces.begin() + 1, faces.end());

    for (WallSideController* face : faces) {
        if (runs_.empty() || !AreInLine(runs_.back().back(), face)) runs_.emplace_back();
        runs_.back().push_back(face);
    }
    // The outline may begin in the middle of a wall.
    if (runs_.size() > 1 && AreInLine(faces.back(), faces.front())) {
        // The last run continues into the first, so its faces go in front: A1, B, C, D, A2 becomes
        // A2 A1, B, C, D. A lone run is excluded above, as it would be inserted into itself.
        runs_[0].insert(runs_[0].begin(), runs_.back().begin(), runs_.back().end());
        runs_.pop_back();
    }
}

std::vector<Ref<Texture>> WallPictures::Take(bool hideFurniture) const {
    std::vector<Ref<Texture>> taken;
    while (!TakeNext(taken, hideFurniture)) continue;
    return taken;
}

bool WallPictures::TakeNext(std::vector<Ref<Texture>>& taken, bool hideFurniture) const {
    // The number of pictures taken is the index of the next run, so the caller must leave the list
    // alone between calls. Another call after the answer was true would empty it.
    Ref<Texture> picture = taken.size() < runs_.size() ? TakeRun(taken.size(), hideFurniture) : nullptr;
    // A failure also answers true, with an empty list, which ends the loop in Take().
    if (!picture) return taken.clear(), true;
    taken.push_back(std::move(picture));
    if (taken.size() < runs_.size()) return false;
    // Comes last, since the strip would upset the count. With one run it is the same texture as
    // the picture behind it.
    taken.insert(taken.begin(), Joined(taken));
    return true;
}

Ref<Texture> WallPictures::TakeRun(size_t index, bool hideFurniture) const {
    // One scale for every run, set by the face that needs the smallest. Faces of 4 x 2.7 and 6 x
    // 2.7 metres allow 400 and 320, so both get 320. Faces are measured singly, so a run of
    // several can be wider than the frame.
    float scale = std::numeric_limits<float>::max();
    for (const auto& run : runs_)
        for (const WallSideController* face : run)
            scale = std::min(scale, ScreenshotController::GetScale(SizeOf(*face)));

    PictureStage stage({.plane = EditorHelper::Plane::Wall, .room = &room_.GetRoom()});
    std::vector<Ref<Texture>> parts;
    for (WallSideController* face : runs_[index]) {
        // At least one pixel each way: at 320 pixels a metre, a face of .002 metres is widened to
        // 1/320.
        const Vec2 size = glm::max(SizeOf(*face), 1 / scale);
        const Vec3 center = face->ProjectTo3D({face->Extent().left + size.x / 2, size.y / 2});
        stage.Show(&face->Side());
        parts.push_back(Screenshot::ScreenshotSceneObjects(
            ObjectsAt(*face, room_), {center, size.x, size.y, face->Normal(), scale, kUp, true, Layers::In3D},
            hideFurniture ? IsFurniture : Screenshot::Rule(), Layers::In3D & ~Layers::Mask(Layers::UI)));
        // One missing face gives up the run, and TakeNext then drops the others as well.
        if (!parts.back()) return nullptr;
    }
    // The frame goes around the joined run, so no line appears between faces that continue each
    // other.
    return Framed(Joined(parts));
}

}  // namespace app
