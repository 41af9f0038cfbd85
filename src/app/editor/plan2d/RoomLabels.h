#pragma once

#include <map>
#include <optional>

#include "app/editor/plan2d/FreeSpace.h"
#include "app/editor/scene/LevelController.h"
#include "engine/canvas/Label.h"
#include "engine/scene/Camera.h"

namespace app {

// The names of the rooms and their areas, written into the plan where nothing else is drawn, in one size at every zoom.
// What doesn't fit beside the furniture is left out: first the area, then, when it doesn't even fit in two lines or a
// little smaller, the name.
//
// They lie on the editor's canvas above the walls, as large as PlanDrawing::Unit() says: any camera that looks down and
// draws their layer sees them. The plan's view has one set, and each picture makes its own.
class RoomLabels {
public:
    // `hasMeasures`: it is seen together with the plan's lengths, and keeps clear of them.
    explicit RoomLabels(int layer = Layers::Floor2D, bool hasMeasures = true)
        : layer_(layer), hasMeasures_(hasMeasures) {}
    ~RoomLabels() { Hide(); }

    // The plan has changed, or how it is measured.
    void PlanChanged() { isPlanNew_ = true; }
    // Only its outline.
    void RoomChanged(const Room& room);
    // Of a room, or of all rooms of a level; once a frame. With a camera, only those that it sees are placed.
    void Show(const AbstractRoomController& subject, const Camera* camera = nullptr);
    void Hide();
    void SetLayer(int layer);

private:
    // A room's texts, one over the other.
    struct Entry {
        std::vector<FreeSpace::Polygon> drawn, edges;  // the room's outline and what stands in it; the edges of rugs
        std::vector<FreeSpace::Polygon> measures;      // those in the room, when they left its name no place
        std::optional<FreeSpace> space, overEdges;
        Vec2 middle{0}, wish{0}, low{0}, high{0};  // the best place in an empty room; that now; the room's box
        std::optional<Vec2> place;                 // in the plan
        Vec2 extent{0};
        float height = 0;  // in the world
        Ref<Rectangle> area;
        Ref<Label> name, size;
        std::string text;                  // the name, on one line
        bool isUsed = true, isDue = true;  // isDue: its place is to be found
        bool waits = false;                // for the measures to come to rest
    };
    void Read(const AbstractRoomController& room, Entry& entry);
    // Its name lies under a measure now, or those that crowded it out have moved.
    static bool FeelsMeasures(const Entry& entry);
    void Place(Entry& entry, float unit, int& searches);

    int layer_, measuresSeen_ = 0;
    const bool hasMeasures_;
    std::pair<Vec3, Vec3> corners_{};  // of what the camera saw
    bool areAllPlaced_ = false;        // of those in sight
    bool hadMeasuresMoved_ = false;    // in the frame before
    std::map<const Room*, Entry> entries_;
    bool isPlanNew_ = true;
    float unit_ = 0;  // metres that an interface unit covers
};

}  // namespace app
