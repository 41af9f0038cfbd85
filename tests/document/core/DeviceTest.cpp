/*
 * Checks what Device derives from the kind of device, the screen size and the reported facts:
 * density, size classes, safe offsets, change events and the system report. Use sets all three
 * inputs together, since the results depend on their combination.
 */
#include "document/core/Device.h"

#include <gtest/gtest.h>

#include "document/core/Settings.h"
#include "engine/base/Files.h"
#include "engine/base/Frame.h"
#include "engine/base/Text.h"
#include "engine/scene/Camera.h"

using namespace document;

namespace {

class DeviceTest : public testing::Test {
protected:
    // Device and Camera keep global state, so each test leaves a desktop without size or facts
    // behind.
    ~DeviceTest() override { Use(Device::Kind::Desktop, {0, 0}, {}); }
    static void Use(Device::Kind kind, Vec2 size, Device::Facts facts) {
        Device::SetKind(kind);
        Camera::SetScreenSize(size);
        Device::SetFacts(facts);
    }
};

}  // namespace

TEST_F(DeviceTest, ScreensAreMeasuredInInches) {
    using enum Device::Kind;
    // A density that makes no sense for the kind is replaced. The phone 540 wide at 96 dpi would
    // measure 5.6 inches, so 2.7 are assumed: 540 / 2.7 = 200. The tablet gets 870 / 5.8 = 150.
    // Inches shrink when the shorter side holds fewer than 2.5 of them: 640 / 2.5 = 256 pixels an
    // inch, so half an inch is 128, not 163.
    const struct {
        Device::Kind kind;
        Vec2 size;
        float reported, dpi;
        bool isTablet, isSmall;
        float halfInch;
    } cases[] = {
        {Phone, {1080, 2280}, 400, 400, false, false, 200},
        {Phone, {640, 1136}, 326, 326, false, true, 128},
        {Tablet, {2048, 1536}, 264, 264, true, false, 132},
        {Phone, {540, 1080}, 96, 200, false, false, 100},  // a window on a desktop
        {Tablet, {1160, 870}, 300, 150, true, false, 75},
        {Phone, {1000, 2000}, 0, 1000 / 2.7f, false, false, 500 / 2.7f},
        {Desktop, {1920, 1080}, 0, 96, true, false, 48},
        {Desktop, {800, 600}, 300, 300, false, true, 120},  // 2.5 inches always fit
    };
    for (const auto& each : cases) {
        Use(each.kind, each.size, {.dpi = each.reported});
        EXPECT_FLOAT_EQ(Device::ScreenDpi(), each.dpi) << each.size.x;
        EXPECT_EQ(Device::IsTablet(), each.isTablet) << each.size.x;
        EXPECT_EQ(Device::IsSmallScreenPhone(), each.isSmall) << each.size.x;
        EXPECT_FLOAT_EQ(Device::InchesToPixels(0.5f), each.halfInch) << each.size.x;
    }
    // An unknown name is refused and leaves the kind alone, here the desktop of the last case.
    EXPECT_FALSE(Device::SetKind("watch"));
    EXPECT_TRUE(Device::IsDesktop());
    EXPECT_TRUE(Device::SetKind("tablet"));
    EXPECT_TRUE(Device::IsMobile());
}

TEST_F(DeviceTest, RoundedCornersAreNoOffset) {
    // The rectangle is x, y, width and height, with y counted from the bottom. At scale 2 the gap
    // on the left is 32 / 2 = 16 and is dropped, the one below is 34 / 2 = 17 and stays. Above
    // remain (1968 - 34 - 1846) / 2 = 44.
    Use(Device::Kind::Phone, {984, 1968}, {.dpi = 328, .safeArea = Rect{32, 34, 952, 1846}});
    EXPECT_FLOAT_EQ(Device::DpiScale(), 2);
    EXPECT_EQ(Device::LeftOffset(), 0);  // 16 units
    EXPECT_EQ(Device::BottomOffset(), 17);
    EXPECT_EQ(Device::RightOffset(), 0);
    EXPECT_EQ(Device::TopOffset(), 44);
}

TEST_F(DeviceTest, ANewScreenSizeIsToldAfterTheNextFrame) {
    std::vector<Vec2> before;
    // The handler is given the size before the change, not the new one.
    const auto subscription = Device::ScreenResolutionChanged.Subscribe([&](Vec2 size) { before.push_back(size); });
    const auto frame = [](Vec2 size) {
        Camera::SetScreenSize(size);
        Device::Update();
        Frame::Run();
    };
    // Sets the size to start from, so that the next change has a known predecessor.
    frame({0, 0});
    for (int i = 0; i < 3; ++i) frame({1080, 2280});
    EXPECT_EQ(before, (std::vector<Vec2>{{0, 0}}));
    for (int i = 0; i < 3; ++i) frame({2280, 1080});
    EXPECT_EQ(before, (std::vector<Vec2>{{0, 0}, {1080, 2280}}));
}

TEST_F(DeviceTest, TheReportKeepsTheUserOutWhenItIsPublic) {
    const TemporaryFolder folder;
    SetFolders(folder / "data", folder / "cache");
    Settings::Clean();
    Use(Device::Kind::Phone, {1080, 2280}, {.dpi = 400.5f, .system = {.name = "Ann's phone", .system = "Linux"}});
    Device::UserLines.Set([] { return "- Email: ann@example.com\n"; });
    const std::string open = Device::GetSystemInfo(true), full = Device::GetSystemInfo(false);
    EXPECT_FALSE(Contains(open, "ann@") || Contains(open, "Ann") || Contains(open, Device::UniqueIdentifier()));
    EXPECT_TRUE(Contains(full, "ann@") && Contains(full, Device::UniqueIdentifier()));
    // The density of 400.5 is printed without its fraction.
    EXPECT_TRUE(Contains(open, "- Screen: 1080x2280 400dpi\n"));
    // Empty parts must be left out together with their separator.
    EXPECT_FALSE(Contains(Device::GetSystemSimpleInfo(), " /  / "));
    Device::UserLines.Reset();
    SetFolders({}, {});
}
