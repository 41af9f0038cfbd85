#include "app/start/Application.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/base/Text.h"
#include "support/Driver.h"

using namespace app;

TEST(Application, FillsEveryHookThatHasNoReasonToBeEmpty) {
    std::vector<std::string> excused;
    for (const std::string& line : Split(ReadFile(SOURCE_FOLDER "/../tests/app/start/empty-hooks.txt").value(), "\n"))
        if (!line.empty() && line[0] != '#') excused.push_back(line);

    const TemporaryFolder folder;
    Driver driver;
    const Application application({.folder = folder.Get()});
    driver.Seconds(2);

    const auto empty = HookBase::Empty();
    for (const std::string& name : empty) EXPECT_TRUE(std::ranges::count(excused, name)) << "nobody fills " << name;
    for (const std::string& name : excused)
        EXPECT_TRUE(std::ranges::count(empty, name)) << name << " needs no excuse any more";
}
