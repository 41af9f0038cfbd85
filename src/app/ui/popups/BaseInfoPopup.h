#pragma once

#include <functional>
#include <string>

#include "app/ui/popups/BottomSheetPopup.h"
#include "document/model/MaterialData.h"
#include "engine/canvas/InputField.h"

namespace app {

class RotationSliderController;

// The base of sheets that tell about something, in blocks of rows: a name on one side, a value on the other. Opening
// one closes the popup that was opened last.
//
//     BaseInfoPopup::Init();
//     SceneObject& block = InitBlock("Dimensions");
//     UpdateValue(InitToolbar(block, "Length", [] { ... }), 2.5f);
//     Show();
class BaseInfoPopup : public BottomSheetPopup {
public:
    void DestroyPopup() override;

protected:
    using Action = std::function<void()>;

    BaseInfoPopup();
    void Init() override;
    // Dims what is behind it.
    void Show();

    // ---- Its size, in interface units. On a phone that is held upright it is as wide as the screen ----
    virtual float PreferredWidth() const { return 400; }
    virtual float PreferredHeight() const { return 500; }  // of the content; more of it scrolls
    bool fullscreenOnLandscape = true;                     // there the content may be as high as the screen allows
    float ContentHeight() const;

    // A tap anywhere on a row counts, not only on its value.
    virtual bool UseAllToolbarAsButton() const { return false; }

    // ---- Blocks and rows: each is added at the end ----
    // Under its title in capitals. The rows go into what it answers.
    SceneObject& InitBlock(const document::Caption& title);
    // With an action its value is blue. `hasIcon`: with room for a sample of a finish.
    SceneObject& InitToolbar(SceneObject& block, const document::Caption& name, Action action = nullptr,
                             bool hasIcon = false, const document::Caption& desc = {});
    // One that only tells.
    SceneObject& InitInfoToolbar(SceneObject& block, const document::Caption& name,
                                 const document::Caption& desc = {}) {
        return InitToolbar(block, name, nullptr, false, desc);
    }
    SceneObject& InitToggle(SceneObject& block, const document::Caption& title, bool currentValue,
                            std::function<void(bool)> onToggle, const document::Caption& desc = {});
    InputField& CreateInputField(SceneObject& block, const document::Caption& title, const std::string& value,
                                 std::function<void(const std::string&)> onEndInput,
                                 const document::Caption& placeholder = {}, int characterLimit = 0);
    // Whole degrees; `maxValue` 0: up to 359.
    Ref<RotationSliderController> CreateRotationSlider(SceneObject& block, float startValue,
                                                       std::function<void(int)> onSliderValueChange,
                                                       std::function<void(const std::string&)> onEndInput,
                                                       const document::Caption& title, float maxValue = 0);
    // A row that is one button, blue or red, and seen while the command is visible. The sheet owns the command.
    SceneObject& AddButton(SceneObject& block, Ref<Command> command, const document::Caption& title,
                           bool isDelete = false);
    // Directly below a row, to the finish's page on the web. None where it has no http or https address.
    SceneObject* AddMaterialOpenProductButton(const Ref<document::MaterialData>& material, SceneObject& insertAfter);

    // ---- Values ----
    static void UpdateText(SceneObject& row, const std::string& text);
    enum class Measure { Length, Area, Volume };
    // Metres, square metres or cubic metres, in the user's unit. Zero reads "-" unless that is ignored.
    static void UpdateValue(SceneObject& row, float value, Measure measure = Measure::Length,
                            bool ignoreZeroValue = false);
    // A sample of the finish, and its name where it is a colour. Not `isEqualColor`: it is one of several.
    static void UpdateIcon(SceneObject& row, const Ref<document::MaterialData>& material, bool isEqualColor = true);
    // Without the grey ground.
    static void SetInvisibleInput(InputField& input);

private:
    void RecalculateToolbarHeight();
};

}  // namespace app
