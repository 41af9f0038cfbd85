#pragma once

#include <memory>
#include <optional>

#include "app/editor/scene/AbstractController.h"
#include "document/model/Furniture.h"
#include "document/model/HistoryManager.h"

namespace app {

// Turns the selected item by hand, all in one step of the history, also when it ends after each notch of the wheel. In
// line with a wall of the room it stays until the hand has clearly turned on.
class RotateAction {
public:
    // Somebody turned an item this way.
    static inline auto& Ended = *new Event<>();

    // None unless something is selected that can be turned freely. What was only turned since `before` began turns
    // about the same point, and so comes back to its wall.
    static std::optional<RotateAction> OfSelection(const std::optional<RotateAction>& before = {});

    // Degrees, clockwise from above.
    void Add(float degrees);
    void End();
    // It hasn't ended, or only just now, and nothing else has happened since.
    bool GoesOn() const;

    // In line with one of the walls or square to it, when that is less than 3 degrees away. All in degrees.
    static std::optional<float> Snap(float degrees, const std::vector<float>& walls);

private:
    RotateAction(Ref<Furniture> item, bool isAbove, Ref<HistoryManager> history, Vec3 pivot)
        : item_(std::move(item)), history_(std::move(history)), sense_(isAbove ? -1 : 1), pivot_(pivot) {}

    bool IsNewest() const;

    Ref<Furniture> item_;
    Ref<HistoryManager> history_;
    float sense_;  // a ceiling's own frame is upside down
    Vec3 pivot_;
    float waiting_ = 0;  // turned by the hand, not yet by the item
    bool isOpen_ = false;
    double endedAt_ = 0;
    int count_ = 0;                         // of all steps then
    std::shared_ptr<HistoryCommand> step_;  // what it has changed, once it has ended; none when it was turned back
};

}  // namespace app
