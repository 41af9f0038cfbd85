/*
 * Derives picture and text sizes from the viewed level and the device's screen. The text sizes
 * build on each other: the A3 factor sets the limits for a readable height, which gives the marker
 * font and from that the enlargement.
 */
#include "app/editor/session/PrintSizeCalculator.h"

#include <algorithm>
#include <cmath>

#include "app/editor/scene/LevelController.h"
#include "app/editor/session/BaseEditorView.h"
#include "document/core/Device.h"

namespace app {

namespace {

constexpr float kLargestSide = 8192, kPixelsPerMetre = 150;
constexpr float kUsualFont = 30, kLargestFont = 75;
constexpr float kTextHeight = 13;  // of a measure, interface units

}  // namespace

bool PrintSizeCalculator::ShouldSwapScreenSides() {
    const LevelController* level = BaseEditorView::ViewLevel();
    if (!level) return false;
    const Size size = level->Size();
    return (size.Width > size.Height && Device::IsPortrait()) || (size.Width < size.Height && Device::IsLandscape());
}

float PrintSizeCalculator::GetResolutionCoefficient(Vec2 size) {
    const LevelController* level = BaseEditorView::ViewLevel();
    if (!level || size.x < float(Device::Width()) || size.y < float(Device::Height())) return 1;
    if (ShouldSwapScreenSides()) std::swap(size.x, size.y);
    const Vec2 wanted = Vec2(level->Size().Width, level->Size().Height) * kPixelsPerMetre / size;
    // The side that needs more decides: a 20 by 10 m level at 1920 by 1080 gives 1.56. The outer
    // max keeps 1 even where the size limit falls below it.
    return std::max(std::min(std::max(wanted.x, wanted.y), kLargestSide / std::max(size.x, size.y)), 1.f);
}

float PrintSizeCalculator::GetScaleFactorA3() {
    return float(std::max(Device::Width(), Device::Height())) * Device::DpiScale() / A3.y;
}

// With a factor of 2 the limits are 78 and 118: 20 becomes 39, 50 stays, 59.5 becomes 59, 70
// becomes 78 and 200 becomes 118.
float PrintSizeCalculator::GetBetterFontInPixels(float font) {
    const float low = 39 * GetScaleFactorA3(), high = 59 * GetScaleFactorA3();
    if (font < std::ceil(low / 2)) return std::ceil(low / 2);
    if (font < std::ceil(high / 2)) return font;
    if (font * 1.3f < low) return std::ceil(high / 2);
    return std::clamp(font, low, high);
}

float PrintSizeCalculator::GetScreenshotFontSize(float height) {
    if (height < .0001f) return kUsualFont;
    return std::clamp(std::ceil(GetBetterFontInPixels(height) * kUsualFont / height), kUsualFont, kLargestFont);
}

float PrintSizeCalculator::TextEnlargement() {
    // The font's range of 30 to 75 keeps this between 1 and 2.5.
    return GetScreenshotFontSize(kTextHeight * Device::DpiScale()) / kUsualFont;
}

}  // namespace app
