#pragma once

#include "app/editor/finishes/MaterialCommands.h"
#include "document/model/HistoryManager.h"

namespace app {

// The fields that edit a finish one property at a time: its kind, its colour, its texture with the size of one repeat,
// and its turn. They follow the selection and the undo history. It ends with its object.
class TextureSettingsTab final : public Component {
public:
    // Fills `parent`, but for `top` units, behind everything else in it.
    static TextureSettingsTab& Create(SceneObject& parent, float top, EditedFinish finish);

    void Step() override;
    void Destroyed() override;

private:
    void InitMaterialList(SceneObject& column);
    void InitColorField(SceneObject& column);
    void InitTextureField(SceneObject& column);
    void InitRotationSlider(SceneObject& column);
    // From 0 to 359.
    float Angle() const;
    void Turn(int degrees);
    void EndSlide();

    EditedFinish finish_;
    Ref<RotateMaterial> rotate_;
    WeakRef<SceneObject> slider_;
    Ref<HistoryManager> sliding_;  // has the step open that one slide makes
    bool isSettingSlider_ = false, areFieldsOld_ = false, isSliderOld_ = false;
};

}  // namespace app
