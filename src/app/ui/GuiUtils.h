#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "document/core/Device.h"
#include "document/core/UnitBase.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Label.h"

namespace app {

using namespace document;

// Small services that every screen leans on. The layers are Canvas::ToolbarLayer() and its sisters; parts of a template
// are found by SceneObject::Find(); what is to run later goes through RunAsync().
class GuiUtils {
public:
    // Once at start-up: the interface follows the device's size, density and safe area, the language and the user's
    // unit; errors become notices.
    static void Start();

    // ---- Measures, in interface units ----
    // The bars at the screen's edges, with what covers the edge.
    static int TopMenuHeight() { return Device::TopOffset() + 56; }
    static int BottomMenuHeight() { return Device::BottomOffset() + 64; }
    static constexpr int TabsPanelHeight = 64;
    // The screen's size.
    static Vec2 ScreenSize();
    // A length meant for a tablet 1024 or a phone 668 units wide, on this screen.
    static int ToPixelFactor(int tablet, int phone);

    // ---- A finger's moves, in pixels ----
    // Squared lengths: a tap moves less than a tenth of a finger, a drag at least half of one.
    static int TouchSqrMagnitude() { return int(FingerSquared() / 100); }
    static int DragSqrMagnitude() { return int(FingerSquared() / 4); }
    static bool IsTapped(Vec2 move) { return glm::dot(move, move) < float(TouchSqrMagnitude()); }

    // ---- Places: pixels from the screen's upper left corner, y down, as menus beside something are placed ----
    static Vec2 InputToGui(Vec2 pixels) { return {pixels.x, float(Device::Height()) - pixels.y}; }

    // ---- The unit that the user works in, kept over restarts and in the open project ----
    static Ref<UnitBase> UsedUnit();
    static void SetUsedUnit(Ref<UnitBase> unit);
    static bool UseInches() { return UsedUnit()->IsImperial(); }
    static void SetUseInches(bool use);
    static inline auto& UseInchesChanged = *new Event<>();  // whenever the unit changed

    // ---- Icons: paths below Gui/Icons or Gui/Icons2 ----
    // In its own colour unless another is wanted. Without a path the image is hidden; a missing icon is also logged.
    static void SetIcon(Image& image, const std::string& iconPath, std::optional<Color> color = {});
    static void SetIcon(Image& image, const Ref<Texture>& texture);
    // The glyph or picture at `prefix` + `iconPath`, or none; nothing is logged. Each is looked for once.
    static Ref<Sprite> GetIconTexture(const std::string& iconPath, const std::string& prefix = "");

    // Breaks a centred text, which stands in a group, into lines of about one length within that width.
    static void BalanceLines(Label& label, float width);
    // At most about that many characters, then "...". 0: no limit.
    static std::string GetTruncatedTitle(const std::string& title, int maxTitleLength);
    // The category of usage events that come from this element: the view, and the template in which it stands.
    static std::string GetEventCategory(const SceneObject& object);
    // The screen flashes as if a photo was taken; then `callback` runs.
    static void MakePhotoAnimation(std::function<void()> callback);

private:
    static float FingerSquared() { return Device::FingerSizeInPixels() * Device::FingerSizeInPixels(); }
};

}  // namespace app
