#pragma once

#include <optional>

#include "app/ui/context_menu/ContextToolbarPositioning.h"

// What the buttons of the menu beside the selection are called and look like, in the order in which they stand.
// ContextCommands.cpp gives them their commands.
namespace app::ContextButtons {

// A button in the ring or the bar.
struct Main {
    const char *caption, *icon;
    HorizontalAlign align = HorizontalAlign::Center;
    VerticalAlign vAlign = VerticalAlign::Top;
    std::optional<bool> showCaption = {};
};
// A button in the row.
struct Row {
    const char *caption, *icon = "";
};

using H = HorizontalAlign;
using V = VerticalAlign;

inline constexpr Main kSize{"Size", "icon_3d_editor/edit_furniture/size"};  // of a room or a wall
inline constexpr Main kItemSize{kSize.caption, kSize.icon, H::Right, V::Top};
inline constexpr Main kWallSizeInPlan{kSize.caption, kSize.icon, H::Center, V::Top, true};
inline constexpr Main kItemColor{"Color", "icon_3d_editor/edit_furniture/color_new", H::Right, V::Middle};
inline constexpr Main kColor{kItemColor.caption, kItemColor.icon};  // of a surface or a plinth
inline constexpr Main kProperties{"#Properties", "filter/dialog/filter_white", H::Right, V::Bottom};
inline constexpr Main kItemInfo{"#Properties", "icon_3d_editor/edit_furniture/info", H::Right, V::Bottom};
inline constexpr Main kAddPlinths{"#AddPlinths", "icon_3d_editor/edit_furniture/plinth"};
inline constexpr Main kAddCorner{"Add Corner", "icon_3d_editor/edit_furniture/corner", H::Center, V::Top, true};
inline constexpr Main kAddWindow{"Add Window", "icon_3d_editor/edit_furniture/add_window", H::Center, V::Top, true};
inline constexpr Main kAddDoor{"Add Door", "icon_3d_editor/edit_furniture/door", H::Center, V::Top, true};
inline constexpr Main kRotate{"Rotate", "icon_3d_editor/edit_furniture/rotate_blue", H::Left, V::Top};
inline constexpr Main kClone{"Clone", "icon_3d_editor/edit_furniture/copy", H::Left, V::Middle};
inline constexpr Main kOpen2D{"#Open2DPlan", "icon_3d_editor/icon/2d"};
inline constexpr Main kOpen3D{"#Open3DPlan", "filter/dialog/3d"};
inline constexpr Main kRemove{"Remove", "icon_3d_editor/edit_furniture/delete", H::Left, V::Bottom};

inline constexpr Row kEnterRoom{"#EnterRoom", "icon_3d_editor/edit_furniture/enter_door"};
inline constexpr Row kReplace{"Replace"}, kSelectView{"#SelectView"}, kCurtains{"Curtains"}, kFlip{"Flip"};
inline constexpr Row kChangeRoom{"#ChangeRoom"}, kRoomType{"#RoomTypeText"};
inline constexpr Row kInfoAsText{"#Properties"}, kInfoAsIcon{"", kItemInfo.icon};
inline constexpr Row kDone{"Done"};

// ---- What the menu asks besides a command's own visibility ----
bool IsFloorClicked();
// The floor of a room, while not the whole level is viewed.
bool IsFloorOfViewedRoomClicked();
bool IsRoomActive();
inline bool IsNoRoomActive() { return !IsRoomActive(); }
// The level has several rooms, or nobody has said yet what its one room is.
bool MayChooseRoomType();
// The picture under the plan is being edited, and selected.
bool IsBlueprintActive();

}  // namespace app::ContextButtons
