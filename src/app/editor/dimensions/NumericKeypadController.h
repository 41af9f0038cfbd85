#pragma once

#include "app/editor/dimensions/KeypadValues.h"
#include "engine/canvas/EventSystem.h"

namespace engine {
class Button;
class Label;
}  // namespace engine

namespace app {

// The keypad on the screen: shows KeypadValues in the template "Popup/numeric-keypad-vertical", and brings taps and
// the keys of a real keyboard to them. On narrow screens the keys stand below the rows, on others beside them.
class NumericKeypadController final : public Component, public KeyHandler {
public:
    static constexpr char kTemplate[] = "Popup/numeric-keypad-vertical";

    // `showAR`: with a switch that keeps the proportions.
    NumericKeypadController(std::vector<SizePickerTab> tabs, bool showAR, bool keepAspectRatio)
        : values_(std::move(tabs), keepAspectRatio), showAR_(showAR) {}

    // It shows by itself what is done to them.
    KeypadValues& Values() { return values_; }
    // For its sheet to say what they do. Return clicks the first.
    Button& DoneButton() const { return ButtonOf("done-button"); }
    Button& CancelButton() const { return ButtonOf("cancel-button"); }
    Button& ResetButton() const { return ButtonOf("reset-button"); }
    // An item is selected whose size isn't the catalog's, and its proportions are free.
    bool CanShowResetButton() const;

    void Created() override;
    void Destroyed() override;
    void LateStep() override;
    void OnText(std::string_view text) override;
    void OnKey(EditKey key, bool extend, bool byWord) override;
    void OnFocus(bool) override {}

private:
    SceneObject& Part(const std::string& name) const { return *Owner().Find(name); }
    Button& ButtonOf(const std::string& name) const;
    Label& TitleOf(int row) const;
    void BindKey(const std::string& name, std::function<void()> action);
    void BindRow(int row);
    void ChooseFraction(int row);
    void Arrange();
    void ShowUnit();
    void ShowTexts();
    bool IsUppermost() const;

    KeypadValues values_;
    bool showAR_;
    std::array<std::array<WeakRef<SceneObject>, KeypadValues::FieldCount>, KeypadValues::kRows> fields_;
    double blinkStart_ = 0, tapTime_ = 0;
    char32_t typedBefore_ = 0;
};

}  // namespace app
