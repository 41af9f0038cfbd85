/*
 * Registers a link scheme with the desktop inside a temporary folder, where a shell script plays
 * the desktop's tool. What counts is read back from two files: the script's log of calls and the
 * written desktop entry.
 */
#include "engine/native/LinkScheme.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "engine/base/Log.h"
#include "engine/base/Text.h"

using namespace engine;

TEST(LinkScheme, IsRegisteredOnceAndAgainWhenTheProgramMovedOrItFailed) {
    const LogCapture log;
    const TemporaryFolder folder;
    const std::string path = std::getenv("PATH");
    // With the empty folder as the whole PATH, the first Register finds no xdg-mime and fails.
    setenv("PATH", folder.Get().c_str(), 1);
    const auto read = [&](const char* name) { return ReadFile(folder / name).value_or(""); };

    LinkScheme scheme{"plan", "Plan", {"/opt/plan", "--server", "http://127.0.0.1:1"}};
    EXPECT_FALSE(scheme.Register(folder / "applications"));

    WriteFile(folder / "xdg-mime", "#!/bin/sh\necho \"$@\" >> '" + (folder / "called").string() + "'\n");
    chmod((folder / "xdg-mime").c_str(), 0700);
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(scheme.Register(folder / "applications"));
    // The script appends, so a single line shows that the second of the two registrations called
    // nothing.
    EXPECT_EQ(read("called"), "default plan.desktop x-scheme-handler/plan\n");
    EXPECT_TRUE(Contains(read("applications/plan.desktop"), "\nExec=/opt/plan --server http://127.0.0.1:1 %u\n"));

    scheme.command = {"/my 100%/$a\"\nExec=b"};
    EXPECT_TRUE(scheme.Register(folder / "applications"));
    // The line break is written as a backslash and an n, so it can't begin a second Exec line.
    EXPECT_TRUE(read("applications/plan.desktop")
                    .ends_with(R"(Exec="/my 100%%/\\$a\\"\nExec=b" %u)"
                               "\n"));
    setenv("PATH", path.c_str(), 1);
}
