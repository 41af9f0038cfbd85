#pragma once

#include "app/editor/furniture_edit/PropertiesSheet.h"

namespace app {

class AbstractRoomController;

// The name, finishes, sizes and areas of one room: the one whose floor is selected when it opens, else the viewed one.
// It closes when that room is gone.
class RoomInfoPopup final : public PropertiesSheet {
public:
    // Nothing without a room.
    static void Create();

    explicit RoomInfoPopup(AbstractRoomController& room);
    ~RoomInfoPopup() override;
    void DestroyPopup() override;

private:
    static constexpr int kLongestName = 35;

    void Init() override;
    float PreferredHeight() const override { return 600; }
    void InitSettingBlock();
    void InitRoomDimensionsBlock();
    void InitInfoBlock();
    void UpdateAllData() override;
    void UpdateIconData();
    void ShowName();
    void RoomTypeAction();
    void OnEndInput(const std::string& text);

    WeakRef<AbstractRoomController> room_;
    WeakRef<InputField> roomName_;
    Ref<Command> selectRoomType_;
    WeakRef<SceneObject> roomType_, wallColor_, flooring_, wallArea_, floorArea_, windowArea_;
};

// Opens that sheet for a selected floor.
class RoomProperties final : public DomainCommand {
public:
    void Click() override { RoomInfoPopup::Create(); }

private:
    void OnSelectionChanged() override;
};

}  // namespace app
