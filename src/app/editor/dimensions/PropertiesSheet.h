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
    SceneObject& AddDimension(SceneObject& block, const std::string& name, Ref<ChangeDimensionBase> dim);
    // Above this sheet, in place of the one before. None for a length of zero when that is to be ignored.
    Ref<NumericKeypadPopup> OpenNumericKeypadPopup(std::vector<Ref<ChangeDimensionBase>> dims, const std::string& title,
                                                   Action onApplyAction, bool ignoreZeroValue);
    // Also shows the user's own pictures, and tints.
    static void UpdateIcon(SceneObject& row, const Ref<document::MaterialData>& material, bool isEqualColor = true);

    // Fills in all values, also after the keypad. Subclasses call the base's.
    virtual void UpdateAllData();

private:
    struct Dimension {
        WeakRef<SceneObject> row;
        Ref<ChangeDimensionBase> command;
    };
    std::vector<Dimension> dimensions_;
    WeakRef<NumericKeypadPopup> keypad_;
};

}  // namespace app
