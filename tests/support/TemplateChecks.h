#pragma once

#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/Templates.h"

// A template is sound when it can be built and laid out without a word in the log.
inline void ExpectToBuildQuietly(const std::string& name) {
    using namespace engine;
    LogCapture log;
    const auto made = Templates::Instantiate(name, &Canvas::PopupLayer().Owner());
    Layout::Now();
    EXPECT_TRUE(made) << name;
    for (const auto& line : log.Lines()) ADD_FAILURE() << name << ": " << line.text;
    if (made) made->Destroy();
}
