#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Label.h"

namespace app {

using namespace engine;

// A wheel of values. It follows a finger or the mouse, runs on when it is flung, steps for a notch of the mouse's wheel
// or a tap above or below its middle, and always comes to rest on a value.
//
// Its object's first child is a label, the pattern of a row. There is one row more than can be seen, however many
// values there are. After the last value comes the first again, unless there are too few to fill the wheel.
class InfiniteVerticalScrollController final : public Component, public PointerHandler {
public:
    float selectedItemTextSize = 22, passiveItemTextSize = 17;

    // `onSelected` hears of each value that the person turns it to.
    void SetValues(int initialIndex, int count, std::function<std::string(int)> label,
                   std::function<void(int)> onSelected = nullptr);
    void SetAlignment(Align alignment);
    // The value in its middle, or the one that it is sliding to.
    int CurrentIndex() const;

    void Step() override;
    bool Handles(PointerAction action) const override;
    void OnPointer(PointerAction action, PointerEvent& event) override;

private:
    struct Row {
        WeakRef<Label> label;
        std::optional<int> place;
    };
    struct Slide {
        float from, to, share = 0;
        bool reportsAtEnd = false;
    };
    Rectangle& Area() const { return *Rectangle::Of(&Owner()); }
    float RowHeight() const { return rows_[0].label->Area().Height(); }
    bool Loops() const { return count_ >= int(rows_.size()) - 1; }
    float Limited(float position) const;
    int Target() const;
    void SlideTo(int place, bool reportsAtEnd = false);
    void Report();
    void Show();

    std::vector<Row> rows_;
    std::function<std::string(int)> label_;
    std::function<void(int)> onSelected_;
    int count_ = 0;
    // In rows, counted on beyond the last value; and rows a second.
    float position_ = 0, before_ = 0, dragStart_ = 0, velocity_ = 0, notches_ = 0;
    bool isDragging_ = false, isCoasting_ = false;
    std::optional<Slide> slide_;
};

}  // namespace app
