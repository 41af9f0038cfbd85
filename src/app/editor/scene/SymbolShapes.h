#pragma once

#include <string>
#include <vector>

#include "app/editor/scene/PlanDrawing.h"

namespace app {

// What stands for an item, a door or a window on the drawn plan, as the resource "Gui/PlanView/symbols.txt" describes
// it. A symbol fits itself to any size: its round corners, and small circles, stay round.
class SymbolShapes {
public:
    struct Colors {
        Color line{}, fill{};
    };

    // None without such a symbol.
    static const SymbolShapes* Find(const std::string& name);

    // Around the origin; what is in front of the item lies towards y. A negative width mirrors it.
    void DrawOn(PlanDrawing& drawing, Vec2 size, const Colors& colors, float lineWidth) const;
    // Width / depth, as it was designed.
    float Aspect() const { return size_.x / size_.y; }

private:
    struct Shape {
        std::string kind;
        std::vector<float> values;
    };
    static std::vector<std::pair<std::string, SymbolShapes>> Read();

    Vec2 size_{1};  // centimetres
    std::vector<Shape> shapes_;
};

}  // namespace app
