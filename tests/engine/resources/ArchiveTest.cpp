/*
 * Packs folders into zip files and unpacks them again, in temporary folders. It checks that names
 * and contents survive, that existing files are replaced only on request, and that altered names
 * can't lead out of the target folder.
 */
#include "engine/resources/Archive.h"

#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/base/Text.h"

using namespace engine;

TEST(Archive, BringsAFolderBackWhole) {
    const TemporaryFolder folder;
    WriteFile(folder / "in" / "a" / "\xc3\xa4 b.txt", "one");
    WriteFile(folder / "in" / "empty", "");
    ASSERT_TRUE(Archive::Pack(folder / "in", folder / "x.zip"));
    ASSERT_TRUE(Archive::Unpack(folder / "x.zip", folder / "out"));
    EXPECT_EQ(ReadFile(folder / "out" / "a" / "\xc3\xa4 b.txt"), "one");
    EXPECT_TRUE(FileExists(folder / "out" / "empty"));

    const LogCapture log;
    WriteFile(folder / "out" / "empty", "mine");
    // Without the last argument a file in the way makes unpacking fail and stays as it was.
    EXPECT_FALSE(Archive::Unpack(folder / "x.zip", folder / "out"));
    EXPECT_EQ(ReadFile(folder / "out" / "empty"), "mine");
    EXPECT_TRUE(Archive::Unpack(folder / "x.zip", folder / "out", true));
    EXPECT_EQ(ReadFile(folder / "out" / "empty"), "");
    EXPECT_FALSE(Archive::Pack(folder / "none", folder / "y.zip"));
    // Just "in" and "out", after a refused unpacking and a failed packing.
    EXPECT_EQ(ListFolders(folder).size(), 2u);  // nothing is left over
}

// The names in it are changed to ones of the same length that lead elsewhere.
TEST(Archive, NeverWritesOutsideItsFolder) {
    const TemporaryFolder folder;
    WriteFile(folder / "in" / "aa" / "target", "text");
    ASSERT_TRUE(Archive::Pack(folder / "in", folder / "x.zip"));
    const std::string bytes = *ReadFile(folder / "x.zip");
    // Nine characters each, like aa/target, so the lengths and offsets stored in the zip stay
    // right.
    for (const char* name : {"../target", "/a/target", "..\\target", "a/../../t"}) {
        const LogCapture log;
        WriteFile(folder / "x.zip", Replaced(bytes, "aa/target", name));
        // One level below "out", so that a file climbing out by one step would still land where
        // the listing below finds it.
        EXPECT_FALSE(Archive::Unpack(folder / "x.zip", folder / "out" / "deep")) << name;
        EXPECT_EQ(log.Count(Log::Channel::Error), 1);
    }
    EXPECT_TRUE(ListFiles(folder / "out", true).empty());
}
