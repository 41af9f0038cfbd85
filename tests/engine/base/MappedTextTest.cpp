/*
 * Checks that a mapped text keeps its content when the file is written anew, that moving empties
 * the source, and that empty or missing files read as empty.
 */
#include "engine/base/MappedText.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(MappedText, StaysAsItWasWhenTheFileIsReplaced) {
    const TemporaryFolder folder;
    WriteFile(folder / "a", "first");
    WriteFile(folder / "empty", "");
    MappedText text(folder / "a"), moved;
    moved = std::move(text);
    WriteFile(folder / "a", "2nd");
    EXPECT_EQ(moved.Get(), "first");
    EXPECT_EQ(text.Get(), "");
    EXPECT_EQ(MappedText(folder / "empty").Get(), "");
    EXPECT_EQ(MappedText(folder / "missing").Get(), "");
    EXPECT_EQ(MappedText(std::string("own")).Get(), "own");
}
