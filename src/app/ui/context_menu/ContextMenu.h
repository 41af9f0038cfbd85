#pragma once

#include <optional>

#include "app/ui/context_menu/ContextToolbarPositioning.h"
#include "app/ui/toolbars/ToolbarCanvasController.h"

namespace app {

// Buttons beside something on the screen. The main ones stand in a ring around what is small, else in one bar; a row
// with further ones stands beyond them. Each button shows while its command is visible.
//
// No part of it leaves the screen, covers another part or lies under another bar, and it covers the object only where
// that leaves no room. A ring that would do any of this gives way to the bar.
class ContextMenu final : public Object {
public:
    // What it stands beside. Interface units from the screen's upper left corner, y down.
    struct Target {
        Rect object;
        // With a ring wanted: what that stands around, and the same without markers where buttons may come nearer.
        std::optional<Rect> ring, ringWithoutMarkers;
        // Of the bar, degrees from -180 to 180. It is upright within 45 of 0 (right of the object) and of 180 (left of
        // it); else it lies above the object for positive angles, and below it for the others.
        float angle = 90;
        bool isClose = false;  // a lying bar stands nearer
        // A floor: where it leaves no room near its upper or lower edge, the menu stands on it rather than far away.
        bool isGround = false;
        // Lengths beside the object that one may tap: a bar covers them only rather than go far away.
        std::vector<Rect> texts{};
    };

    // It owns the buttons and their commands. One that stands at the lower left is red. Without `showCaption` a feature
    // switch decides.
    void AddButton(Ref<ToolbarButton> button, HorizontalAlign align, VerticalAlign vAlign,
                   std::optional<bool> showCaption = {});
    // To the row, in place of one with the same caption and class of command.
    void AddToolbarButton(Ref<ToolbarButton> button);
    // The first main button whose command is a T, or none.
    template <class T>
    Ref<ToolbarButton> GetButton() const {
        for (const ButtonInfo& info : buttons_)
            if (info.button->GetCommand().template As<T>()) return info.button;
        return nullptr;
    }

    // Any command is visible.
    bool HasButtons() const;
    // Also to move it. `taken` is what other bars cover.
    void Show(const Target& target, const std::vector<Rect>& taken);
    void Hide();
    bool IsShown() const { return panel_ && panel_->IsActive(); }
    // A touch there would land on it.
    bool Covers(Vec2 pixels) const;
    void SuspendInteraction(float seconds);
    void Dispose();

    // The part of the screen that an element covers, as a Target measures it.
    static Rect PlaceOf(const SceneObject& element);

private:
    struct ButtonInfo {
        Ref<ToolbarButton> button;
        HorizontalAlign align;
        VerticalAlign vAlign;
        std::string barTemplate;
    };
    enum class Form { None, Ring, Bar };

    void Init() override;
    // Makes the main buttons anew when the form is another one, and shows those that apply.
    void SetForm(Form form);
    // Each answers where the row would like to stand, and adds what it covers to `taken`. A ring may not fit.
    std::optional<Rect> PlaceRing(const Target& target, Vec2 row, std::vector<Rect>& taken);
    Rect PlaceBar(const Target& target, Vec2 row, std::vector<Rect>& taken);
    Vec2 ArrangeBar(bool isHorizontal);

    std::vector<ButtonInfo> buttons_;
    WeakRef<SceneObject> panel_, row_;
    Form form_ = Form::None;
    double suspendedUntil_ = 0;
};

}  // namespace app
