#pragma once

#include <optional>

#include "app/editor/dimensions/ChangeDimensionBase.h"
#include "app/ui/popups/PopupsManager.h"

namespace app {

struct SizePickerOptions {
    // On tablets: in a balloon beside the button, or without one beside the selection.
    bool isBesideSelection = false;
    const Rectangle* button = nullptr;
    // The keypad offers to keep the proportions; that is on from the start.
    bool showAR = false, enableAR = false;
};

// What stands behind every size button: opens the keypad for some lengths, or the wheels where the settings say so.
//
//     ShowSizePicker::Open("Size", {{"", {Make<ChangeDimension>(IChangeLengthController::Length, false, "Width")}}});
class ShowSizePicker final : public Command {
public:
    // Makes one and clicks it.
    static void Open(document::Caption title, std::vector<SizePickerTab> tabs, const SizePickerOptions& options = {});

    ShowSizePicker(document::Caption title, std::vector<SizePickerTab> tabs, const SizePickerOptions& options = {});
    // Nothing while its sheet is open.
    void Click() override;
    // Also the lengths' commands.
    void Dispose() override;

private:
    document::Caption title_;
    std::vector<SizePickerTab> tabs_;
    bool showAR_, enableAR_, isBalloon_;
    std::optional<Rect> target_;  // pixels, y from the top
    WeakRef<IPopup> popup_;
};

}  // namespace app
