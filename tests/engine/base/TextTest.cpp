/*
 * Checks the helpers for text, numbers, patterns, files and dates against fixed results. Many
 * inputs are chosen so that a careless version would fail: letters of several bytes, broken
 * escapes, rounding ties and writes that can't succeed. LogCapture counts the errors that failing
 * calls report besides their empty or false result. The folder test changes the process
 * environment step by step, so its lines depend on their order.
 */
#include "engine/base/Text.h"

#include <gtest/gtest.h>
#include <pwd.h>
#include <unistd.h>

#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Regex.h"

using namespace engine;

TEST(Text, CountsCharactersNotBytes) {
    EXPECT_EQ(CharacterCount("Дом é"), 5);
    EXPECT_EQ(Characters("Дом", 1, 1), "о");
    EXPECT_EQ(Characters("Дом", 5), "");
    EXPECT_EQ(Reversed("Дом"), "моД");
    EXPECT_EQ(UpperFirst("éclair"), "Éclair");
    EXPECT_TRUE(EqualIgnoringCase("СТОЛ", "стол"));
    EXPECT_TRUE(ContainsIgnoringCase("Großer Tisch", "tisch"));
    EXPECT_EQ(Trimmed("\u00a0 a b\n"), "a b");
    // This character lies above U+FFFF, so UTF-16 needs a surrogate pair for it.
    EXPECT_EQ(ToUtf16("𝄞").size(), 2u);
    EXPECT_EQ(MakeValidUtf8("a\xff"), "a\uFFFD");
}

TEST(Text, FillsSplitsAndEscapes) {
    // Inserted text isn't searched again, so the "{0}" given as the second value stays. Places
    // without a value, unknown names and a lone brace stay as well.
    EXPECT_EQ(Filled("{0} of {1}, {2} {x} {", {"1", "{0}"}), "1 of {0}, {2} {x} {");
    EXPECT_EQ(Split("a,,b", ",").size(), 3u);
    EXPECT_EQ(Split("a,,b,", ",", false), (std::vector<std::string>{"a", "b"}));
    EXPECT_EQ(UriEscaped("a b/é~"), "a%20b%2F%C3%A9~");
    // A plus becomes a space, while "%zz" and the cut off "%4" are kept as they are instead of
    // failing the whole text.
    EXPECT_EQ(UriUnescaped("a+b%2F%C3%A9%zz%4"), "a b/é%zz%4");
    EXPECT_EQ(FromBase64(ToBase64("ab\0c")), "ab");
    EXPECT_EQ(Md5Hex("a"), "0cc175b9c0f1b6a831c399e269772661");
}

TEST(Numbers, TextsDontDependOnTheLocaleAndReadBack) {
    const std::pair<float, const char*> cases[] = {{0, "0"},
                                                   {2.5f, "2.5"},
                                                   {-0.1f, "-0.1"},
                                                   {100, "100"},
                                                   {0.00001f, "1E-05"},
                                                   {1.5e12f, "1.5E+12"},
                                                   {1 / 3.f, "0.33333334"}};
    for (const auto& [value, text] : cases) {
        EXPECT_EQ(ToText(value), text);
        EXPECT_EQ(ParseFloat(text), value);
    }
    EXPECT_EQ(ToGeneralText(1 / 3., 7), "0.3333333");
    EXPECT_EQ(ToGeneralText(12345678, 7), "1.234568E+07");
    // 0.125 is exact in binary and thus a true tie, which goes to the even digit. The next line
    // shows that a value rounded to zero loses its minus sign.
    EXPECT_EQ(ToFixedText(0.125, 2), "0.12");
    EXPECT_EQ(ToFixedText(-0.001, 2), "0.00");
    for (const char* wrong : {"", "a", "1,5", "1 2", "0x10", "--1", "+-1"}) EXPECT_FALSE(ParseFloat(wrong)) << wrong;
    // The number is too large for 32 bits and is refused, not cut down.
    EXPECT_FALSE(ParseInt("99999999999"));
}

TEST(Regex, KnowsAllScriptsAndCantBeHung) {
    const Regex word("\\b(стол)(ы)?\\b", Regex::IgnoreCase);
    const auto match = word.Find("мой Стол тут");
    ASSERT_TRUE(match);
    EXPECT_EQ(match->Text(), "Стол");
    EXPECT_FALSE(match->groups[2]);
    // An empty pattern matches before, between and after the two characters. Going by bytes would
    // give four matches, one of them inside the "é".
    EXPECT_EQ(Regex("").FindAll("éa").size(), 3u);
    EXPECT_EQ(Regex("\\d+").Replace("a1b22", "#"), "a#b#");
    LogCapture capture;
    // Nested repeats can split the 5000 letters in an enormous number of ways before failing, so
    // the search has to give up and log an error.
    EXPECT_FALSE(Regex("(a+)+$").Matches(std::string(5000, 'a') + "b"));
    EXPECT_FALSE(Regex("(").Matches("("));
    EXPECT_GE(capture.Count(Log::Channel::Error), 2);
}

TEST(Files, AFailedWriteLeavesTheOldFile) {
    const TemporaryFolder folder;
    const Path path = folder / "deep" / "a.txt";
    EXPECT_FALSE(ReadFile(path));
    EXPECT_TRUE(WriteFile(path, "old"));
    EXPECT_TRUE(WriteFile(path, "new"));
    EXPECT_EQ(ReadFile(path), "new");
    // Counts one file after two writes, so no temporary file may be left beside it.
    EXPECT_EQ(ListFiles(folder, true).size(), 1u);
    LogCapture capture;
    // The first path needs a folder where a file stands, the second names an existing folder. Both
    // fail, log one error each and leave the number of files as it was.
    EXPECT_FALSE(WriteFile(path / "below a file", "x"));
    EXPECT_FALSE(WriteFile(folder / "deep", "a folder stands here"));
    EXPECT_EQ(ListFiles(folder, true).size(), 1u);
    EXPECT_EQ(capture.Count(Log::Channel::Error), 2);
}

TEST(Files, FoldersFollowTheDesktopAndTests) {
    setenv("XDG_DATA_HOME", "/data", 1);
    // A relative path doesn't count here, so the cache falls back to .cache in the home folder.
    setenv("XDG_CACHE_HOME", "not absolute", 1);
    setenv("HOME", "/home/ann", 1);
    EXPECT_EQ(DataFolder(), "/data/marbelvine");
    EXPECT_EQ(CacheFolder(), "/home/ann/.cache/marbelvine");
    unsetenv("HOME");
    // Without HOME the folder comes from the user database. This is checked just where that folder
    // can be written to.
    if (const passwd* user = getpwuid(getuid()); user && access(user->pw_dir, W_OK) == 0)
        EXPECT_EQ(CacheFolder(), Path(user->pw_dir) / ".cache/marbelvine");
    setenv("HOME", "/home/ann", 1);
    SetFolders("/a", "/b");
    EXPECT_EQ(DataFolder(), "/a");
    // Empty paths take the override back, and the environment decides again.
    SetFolders({}, {});
    EXPECT_EQ(DataFolder(), "/data/marbelvine");
}

TEST(Clock, TicksAndDates) {
    // Ticks count from the start of year 1, for which Join gives 0 below. This value is 737,424
    // days of 864,000,000,000 ticks.
    const int64_t ticks = 637'134'336'000'000'000;  // 2020-01-01
    const DateParts parts = Clock::Split(ticks + 13 * 3600 * Clock::kTicksPerSecond);
    EXPECT_EQ(parts.year, 2020);
    EXPECT_EQ(parts.hour, 13);
    EXPECT_EQ(Clock::Join({2020, 1, 1}), ticks);
    EXPECT_EQ(Clock::Join({1, 1, 1}), 0);
    EXPECT_EQ(Clock::ToUtc(Clock::ToLocal(ticks)), ticks);
    EXPECT_EQ(NewGuid().size(), 36u);
}
