/*
 * Checks that the same key can be kept in a temporary and a permanent cache, and that the
 * temporary entry answers first until it is too old.
 */
#include "document/core/CacheProvider.h"

#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/PerRun.h"

using namespace document;

TEST(CacheProvider, ReadsBothCachesAndForgetsOldFiles) {
    const TemporaryFolder data, cache;
    SetFolders(data.Get(), cache.Get());
    EXPECT_FALSE(CacheProvider::SaveItem("", "x", false));
    EXPECT_FALSE(CacheProvider::Exists(""));
    EXPECT_TRUE(CacheProvider::SaveItem("https://a/b?c", "temporary", false));
    EXPECT_TRUE(CacheProvider::SaveItem("https://a/b?c", "permanent", true));
    EXPECT_EQ(CacheProvider::GetItem("https://a/b?c"), "temporary");
    EXPECT_EQ(Path(CacheProvider::GetItemPath("https://a/b?c")).filename().string().size(), 38u);
    // A key that is not cached comes back unchanged as its own path.
    EXPECT_EQ(CacheProvider::GetItemPath("https://other"), "https://other");

    // After 15 days the temporary entry no longer counts, so the permanent one answers.
    Clock::SetUtcNow([now = Clock::UtcNow()] { return now + 15 * Clock::kTicksPerDay; });
    EndRun();  // the next start
    EXPECT_EQ(CacheProvider::GetItem("https://a/b?c"), "permanent");
    Clock::SetUtcNow({});

    const LogCapture log;
    // With its file gone the item is empty, and the log names the key.
    DeleteFileOrFolder(CacheProvider::GetItemPath("https://a/b?c"));
    EXPECT_FALSE(CacheProvider::GetItem("https://a/b?c"));
    EXPECT_TRUE(log.Contains("key(Get): https://a/b?c"));
    SetFolders({}, {});
}
