#include "document/core/StartValues.h"

#include <gtest/gtest.h>

#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"

using namespace document;

TEST(StartValues, SetEditionDeviceAndLanguage) {
    const StartValues values =
        StartValues::Apply({"--edition=kitchen", "--device", "phone", "marbelvine://project/7", "--language", "he"});
    EXPECT_EQ(values.error, "");
    EXPECT_EQ(values.link, "marbelvine://project/7");
    EXPECT_EQ(Settings::App(), Settings::AppType::Kitchen);
    EXPECT_TRUE(Device::IsMobile());
    EXPECT_TRUE(I18n::IsRtl());
    EXPECT_EQ(StartValues::Apply({"--edition", "all", "--device", "desktop", "--language", "en"}).error, "");

    EXPECT_EQ(StartValues::Apply({"--device", "watch"}).error, "Not understood: --device watch");
    EXPECT_EQ(StartValues::Apply({"--edition"}).error, "Not understood: --edition");
    EXPECT_TRUE(Device::IsDesktop());
}
