/*
 * Writes preferences and secrets into a temporary folder and reads them as a newly started program
 * would. Restart() stands between writing and reading, so that what is compared comes from the
 * disk and not from memory. Each test finally resets the folders, since its own is about to be
 * deleted.
 */
#include "engine/resources/Preferences.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "engine/base/Files.h"
#include "engine/base/Log.h"

using namespace engine;

namespace {

// Looks at another folder and back, so that the next question reads the file.
void Restart(const Path& data) {
    const TemporaryFolder other;
    SetFolders(other.Get(), other.Get());
    // The answers don't matter. Asking makes each of the two stores turn to the other folder and
    // drop what it held.
    Preferences::Has("");
    Secrets::Get("");
    SetFolders(data, data);
}

}  // namespace

TEST(Preferences, AreOnTheDiskWhenAWriteReturns) {
    const TemporaryFolder folder;
    Restart(folder);
    EXPECT_TRUE(Preferences::SetInt("count", -3));
    // The last byte is no valid UTF-8 and comes back as the replacement character, three bytes
    // long.
    EXPECT_TRUE(Preferences::SetText("name", "J\xc3\xbcrgen \"\n\xff"));
    EXPECT_TRUE(Preferences::SetText("gone", "x"));
    EXPECT_TRUE(Preferences::Delete("gone"));
    Restart(folder);
    EXPECT_EQ(Preferences::GetInt("count"), -3);
    EXPECT_EQ(Preferences::GetText("name"), "J\xc3\xbcrgen \"\n\xef\xbf\xbd");
    EXPECT_FALSE(Preferences::Has("gone"));
    // A text asked for as a number gives the fallback.
    EXPECT_EQ(Preferences::GetInt("name", 7), 7);
    EXPECT_TRUE(Preferences::DeleteAll());
    Restart(folder);
    EXPECT_FALSE(Preferences::Has("count"));
    SetFolders({}, {});
}

TEST(Preferences, DamagedFilesAreSetAsideAndFailedWritesTold) {
    const TemporaryFolder folder;
    const LogCapture log;
    // The closing brace is missing.
    WriteFile(folder / "preferences.json", "{\"count\": 3");
    Restart(folder);
    EXPECT_FALSE(Preferences::Has("count"));
    EXPECT_EQ(ReadFile(folder / "preferences.json.damaged"), "{\"count\": 3");
    EXPECT_EQ(log.Count(Log::Channel::Error), 1);

    MakeFolder(folder / "preferences.json");  // stands in the way
    EXPECT_FALSE(Preferences::SetInt("count", 4));
    // The same value again: it must not pass for stored after the first failure.
    EXPECT_FALSE(Preferences::SetInt("count", 4));
    DeleteFileOrFolder(folder / "preferences.json");
    EXPECT_TRUE(Preferences::SetInt("count", 4));
    Restart(folder);
    EXPECT_EQ(Preferences::GetInt("count"), 4);
    SetFolders({}, {});
}

TEST(Secrets, AreForTheUserAlone) {
    const TemporaryFolder folder;
    Restart(folder);
    EXPECT_FALSE(Secrets::Get("token"));
    EXPECT_TRUE(Secrets::Set("token", "abc"));
    struct stat file {};
    ASSERT_EQ(stat((folder / "secrets.json").c_str(), &file), 0);
    // Only the owner may read and write.
    EXPECT_EQ(file.st_mode & 0777, 0600u);
    Restart(folder);
    EXPECT_EQ(Secrets::Get("token"), "abc");
    EXPECT_TRUE(Secrets::Delete("token"));
    EXPECT_FALSE(Secrets::Get("token"));
    SetFolders({}, {});
}
