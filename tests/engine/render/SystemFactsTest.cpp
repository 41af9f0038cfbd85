/*
 * Opens a window and then checks that the facts read about the machine all have text and that
 * graphics memory is above zero.
 */
#include "engine/native/SystemFacts.h"

#include <gtest/gtest.h>

#include "engine/render/Window.h"

using namespace engine;

TEST(SystemFacts, WithAWindowTheGraphicsAreKnownToo) {
    const auto window = Window::Open("facts", 64, 64);
    ASSERT_TRUE(window);
    const SystemFacts facts = SystemFacts::Read();
    for (const std::string& fact : {facts.name, facts.model, facts.system, facts.graphics, facts.shaderLevel})
        EXPECT_NE(fact, "");
    EXPECT_GT(facts.graphicsMemory, 0);
}
