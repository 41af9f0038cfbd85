/*
 * Checks which requests reach the desktop and in what form. Native::Use puts an implementation
 * behind Native::Get: first one that records calls, later the desktop's own with shell scripts in
 * the place of its programs. The tests end with Use(nullptr), since the choice is shared by the
 * whole process.
 */
#include "engine/native/Native.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "engine/base/Log.h"
#include "support/RecordingNative.h"
#include "support/TestServer.h"

using namespace engine;

TEST(Native, OpensOnlyAddressesOfTheWebAndMail) {
    const LogCapture log;
    auto& native = RecordingNative::Use();
    EXPECT_TRUE(Native::Get().OpenAddress("https://example.org/a?b=c"));
    EXPECT_TRUE(Native::Get().OpenAddress("MAILTO:me@example.org"));
    // The scheme must stand at the very start, so a leading space is enough to refuse an address,
    // while capitals as in MAILTO are accepted. What is refused leaves no entry in calls.
    for (const char* address :
         {"file:///etc/passwd", "javascript:alert(1)", "--version", "", "ssh://host", " https://x"})
        EXPECT_FALSE(Native::Get().OpenAddress(address)) << address;
    EXPECT_EQ(native.calls, (std::vector<std::string>{"Open https://example.org/a?b=c", "Open MAILTO:me@example.org"}));
    Native::Use(nullptr);
    EXPECT_FALSE(Native::Get().OpenAddress("https://example.org"));  // nothing is there to do it
}

TEST(Native, SavedPicturesStayInTheirFolder) {
    const TemporaryFolder folder;
    auto& native = RecordingNative::Use();
    native.pictures = folder / "Pictures";
    // Slashes become dashes and a name that starts with a dot gets an underscore in front. So
    // "../../a.png" turns into the single file name "_..-..-a.png" and can't climb out of the
    // folder.
    EXPECT_EQ(Native::Get().SavePicture({"My/room"}, "../../a.png", "bytes"),
              native.pictures / "My-room" / "_..-..-a.png");
    EXPECT_EQ(ReadFile(native.pictures / "My-room" / "_..-..-a.png"), "bytes");
    Native::Use(nullptr);
    EXPECT_FALSE(Native::Get().SavePicture({"a"}, "b", "c"));
}

// With programs of the desktop's names that note how they were called.
TEST(Native, TheDesktopGetsArgumentsAsTheyStand) {
    const TemporaryFolder folder;
    const auto program = [&](const char* name, const std::string& last) {
        // Each argument gets its own line, which shows where one ends. The file is overwritten at
        // every start and holds the last call only.
        WriteFile(folder / name, "#!/bin/sh\nfor each in \"$@\"; do echo \"$each\"; done >" +
                                     (folder / "called").string() + "\n" + last);
        chmod((folder / name).c_str(), 0755);
    };
    program("xdg-open", "");
    program("zenity", "printf '/a b.png\\n/c.png\\n'");
    const std::string path = std::getenv("PATH");
    // The folder comes first, so that the scripts are found before real programs of the same
    // names.
    setenv("PATH", (folder.Get().string() + ":" + path).c_str(), 1);
    Native::Use(MakeDesktopNative());
    const auto called = [&] { return ReadFile(folder / "called").value_or(""); };

    EXPECT_TRUE(Native::Get().OpenAddress("https://x.org/$(id);`id` 'a'"));
    // The program runs beside the test. Waiting for the whole text, not just for the file, avoids
    // reading it half written.
    EXPECT_TRUE(TestServer::WaitFor([&] { return called() == "https://x.org/$(id);`id` 'a'\n"; }));
    std::vector<Path> picked;
    EXPECT_TRUE(Native::Get().PickFiles({.title = "Open; it", .isMany = true},
                                        [&](std::vector<Path> files) { picked = files; }));
    EXPECT_TRUE(TestServer::WaitFor([&] { return !picked.empty(); }));
    EXPECT_EQ(picked, (std::vector<Path>{"/a b.png", "/c.png"}));
    // The separator is itself a line break, hence the empty line after it. It lets "/a b.png" keep
    // its space.
    EXPECT_EQ(called(), "--file-selection\n--separator=\n\n--title=Open; it\n--multiple\n");

    program("zenity", "exit 1");
    bool isCancelled = false;
    EXPECT_TRUE(Native::Get().PickPicture("Photo", [&](std::optional<Path> file) { isCancelled = !file; }));
    EXPECT_TRUE(TestServer::WaitFor([&] { return isCancelled; }));

    // Without a program to start, the call returns false and the callback must not run.
    setenv("PATH", "/nowhere", 1);
    EXPECT_FALSE(Native::Get().PickPicture("Photo", [](std::optional<Path>) { ADD_FAILURE(); }));
    setenv("PATH", path.c_str(), 1);
    Native::Use(nullptr);
}
