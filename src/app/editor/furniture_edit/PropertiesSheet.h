#pragma once

#include <vector>

#include "app/editor/dimensions/ChangeDimensionBase.h"
#include "app/ui/popups/BaseInfoPopup.h"

namespace app {

class NumericKeypadPopup;

// An information sheet of the editor, with rows whose lengths are typed on the keypad.
class PropertiesSheet : public BaseInfoPopup {
public:
    // Also the keypad above it.
    void DestroyPopup() override;

protected:
    PropertiesSheet();
    ~PropertiesSheet() override;

    bool UseAllToolbarAsButton() const override { return true; }

    // A row that shows the length, which the sheet then owns. A tap opens the keypad under the row's name, unless the
    // length is zero.
    SceneObject& AddDimension(SceneObject& block, const document::Caption& name, Ref<ChangeDimensionBase> dim);
    // Above this sheet, in place of the one before. None for a length of zero when that is to be ignored.
    Ref<NumericKeypadPopup> OpenNumericKeypadPopup(std::vector<Ref<ChangeDimensionBase>> dims,
                                                   const document::Caption& title, Action onApplyAction,
                                                   bool ignoreZeroValue);
    // A row with a sample of a finish; a tap clicks `choose`, which it owns. While the finishes are shown this sheet
    // steps aside, so that one sees what they do.
    SceneObject& AddFinish(SceneObject& block, const document::Caption& name, Ref<Command> choose);
    // Also the button below the row, which leads to the finish's maker. `isEqualColor`: all that it stands for wear it.
    void UpdateFinish(SceneObject& row, const Ref<document::MaterialData>& material, bool isEqualColor = true);

    // Fills in all values, also after the keypad. Subclasses call the base's.
    virtual void UpdateAllData();

private:
    struct Dimension {
        WeakRef<SceneObject> row;
        Ref<ChangeDimensionBase> command;
    };
    struct Finish {
        WeakRef<SceneObject> row, productButton;
        Ref<Command> choose;
        std::string address;  // that the button leads to
    };
    std::vector<Dimension> dimensions_;
    std::vector<Finish> finishes_;
    WeakRef<NumericKeypadPopup> keypad_;
};

}  // namespace app
