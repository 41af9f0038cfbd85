#pragma once

#include "app/editor/furniture_edit/PropertiesSheet.h"

namespace app {

class TextureScale;
class WallSideController;

// The finish, plinth, moulding, sizes and areas of the selected face of a wall; of a selected wall, those of its face
// that looks into the viewed room.
class WallInfoPopup final : public PropertiesSheet {
public:
    // Nothing while no wall is selected.
    static void Create();

    explicit WallInfoPopup(WallSideController& side);
    ~WallInfoPopup() override;

private:
    void Init() override;
    void InitOwnPictureRows(SceneObject& block);
    void InitStyleBlock();
    void ApplyToAll();
    void InitSettingBlock();
    void InitDimensionsBlock();
    void InitInfoBlock();
    void UpdateAllData() override;
    void UpdateIconData();

    WeakRef<WallSideController> side_;
    WeakRef<SceneObject> color_, scaleRow_, wallArea_, windowArea_;
    Ref<RotationSliderController> rotation_;
    Ref<TextureScale> textureScale_;
};

// Opens that sheet. Not for a corner, and not where the plan shows a wall or a ceiling from the front.
class WallProperties final : public DomainCommand {
public:
    bool Visible() const override;
    void Click() override { WallInfoPopup::Create(); }

private:
    void OnSelectionChanged() override;
};

}  // namespace app
