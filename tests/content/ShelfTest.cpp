/*
 * Checks the store that puts files into a package folder and keeps their contents in a cache which
 * several packages share. A path and a key decide whether the maker has to run, and finishing
 * clears away what is no longer wanted. The tests count the runs of the maker and then look at the
 * files on disk.
 */
#include "content/Shelf.h"

#include <gtest/gtest.h>

namespace content {
namespace {

TEST(Shelf, MakesEachFileOnceForAllPackages) {
    const TemporaryFolder folder;
    int made = 0;
    const auto put = [&](Shelf& shelf, const char* path, const char* key) {
        // Counts the run and gives the key back as content, so a file shows which key it was made
        // with.
        shelf.Put(path, key, [&] { return made++, std::string(key); });
    };
    Shelf first(folder / "a", folder / "cache");
    put(first, "x/one.txt", "1"), put(first, "x/two.txt", "2");
    first.Finish();
    EXPECT_EQ(made, 2);

    Shelf other(folder / "b", folder / "cache");
    EXPECT_FALSE(other.Lacks("x/one.txt", "1"));
    EXPECT_TRUE(other.Lacks("x/one.txt", "new"));
    put(other, "x/one.txt", "1");
    // Still 2: the second package got its file from the cache.
    EXPECT_EQ(made, 2);
    EXPECT_EQ(ReadFile(folder / "b/x/one.txt"), "1");

    // Another key makes it anew; what nobody puts goes.
    Shelf again(folder / "a", folder / "cache");
    put(again, "x/one.txt", "new");
    again.Finish();
    EXPECT_EQ(ReadFile(folder / "a/x/one.txt"), "new");
    EXPECT_FALSE(FileExists(folder / "a/x/two.txt"));

    // Failures are counted, and nothing is kept of them.
    Shelf bad(folder / "c", folder / "cache");
    bad.Put("empty", "1", [] { return ""; });
    put(bad, "twice", "1"), put(bad, "twice", "2");
    // One failure for the empty content and one for putting the same path a second time.
    EXPECT_EQ(bad.Failed(), 2);
    EXPECT_TRUE(bad.Lacks("empty", "1"));
}

// The folder may be anybody's.
TEST(Shelf, OnlyItsOwnFilesGoWhenTheyAreOld) {
    const TemporaryFolder folder;
    const Path own = folder / std::string(40, 'a'), letter = folder / "letter.txt", music = folder / "music/song";
    for (const Path& file : {own, letter, music}) WriteFile(file, "1");
    const auto longAgo = std::filesystem::file_time_type::clock::now() - std::chrono::hours(24 * 100);
    // The dates are set after the writing, since a new file would give its folder a fresh date
    // again.
    for (const Path& file : {own, letter, music, music.parent_path()}) std::filesystem::last_write_time(file, longAgo);
    Shelf(folder / "package", folder.Get()).Finish();
    EXPECT_FALSE(FileExists(own));
    EXPECT_TRUE(FileExists(letter) && FileExists(music));
}

}  // namespace
}  // namespace content
