/*
 * Checks how files in mounted folders are found, listed and hidden. The mounts are shared by the
 * whole process, so each test clears them before its first mount and again at its end.
 */
#include "engine/resources/Resources.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Resources, AreFoundWhateverTheCaseAndSeparators) {
    const TemporaryFolder first, second;
    WriteFile(first / "Langs" / "en.xml", "old");
    // Differs from the first folder's file only in case. The folder mounted later wins, hence
    // "new" below.
    WriteFile(second / "langs" / "EN.xml", "new");
    WriteFile(first / "Langs" / "en.png", "picture");
    WriteFile(first / "a.b" / "img.png.bytes", "raw");
    Resources::UnmountAll();
    Resources::Mount(first);
    Resources::Mount(second);
    for (const char* path : {"langs/en", "Assets/Resources/Langs/en", "Langs\\EN.xml", "/langs/en.txt"})
        EXPECT_EQ(Resources::Read(path), "new") << path;
    EXPECT_EQ(Resources::Read("langs/en", Resources::Kind::Texture), "picture");
    EXPECT_EQ(Resources::Read("a.b/img.png", Resources::Kind::Bytes), "raw");
    EXPECT_FALSE(Resources::Has("langs/de"));
    // Reading gives one winner, but the list names the files of both folders, each in its own
    // spelling.
    EXPECT_EQ(Resources::List("Langs", Resources::Kind::Text), (std::vector<std::string>{"Langs/en", "langs/EN"}));
    Resources::UnmountAll();
}

TEST(Resources, AreFoundByTheFoldersOwnList) {
    const TemporaryFolder folder;
    WriteFile(folder / "Models" / "Sofa.glb", "sofa");
    Resources::WriteContents(folder);
    // Written after the list, so it stays unknown until the list is forgotten and the folder
    // mounted again.
    WriteFile(folder / "Models" / "Bed.glb", "bed");
    Resources::UnmountAll();
    Resources::Mount(folder);
    EXPECT_EQ(Resources::Read("models/sofa", Resources::Kind::Model), "sofa");
    EXPECT_FALSE(Resources::Has("models/bed"));
    Resources::ForgetContents(folder);
    Resources::Mount(folder);
    EXPECT_TRUE(Resources::Has("models/bed"));
    Resources::UnmountAll();
}
