#include "engine/native/SingleInstance.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/base/Frame.h"

using namespace engine;

TEST(SingleInstance, ALaterStartTellsTheFirstAndGetsTheFolderOnlyAfterIt) {
    const TemporaryFolder folder;
    {
        SingleInstance first(folder / "data", "unheard");
        ASSERT_TRUE(first.IsFirst());
        EXPECT_TRUE(SingleInstance(folder / "other", "").IsFirst());
        std::vector<std::string> heard;
        const auto hearing = first.StartedAgain.Subscribe([&](const std::string& link) { heard.push_back(link); });
        for (const std::string& link : {std::string("app://project/1"), std::string("a\nb"), std::string(5000, 'a')})
            EXPECT_FALSE(SingleInstance(folder / "data", link).IsFirst());
        Frame::Run();
        EXPECT_EQ(heard, (std::vector<std::string>{"app://project/1", "", ""}));
    }
    // While the first one ends, a later one waits.
    auto ending = std::make_unique<SingleInstance>(folder / "data", "");
    ending->StopListening();
    std::thread later([&] { EXPECT_TRUE(SingleInstance(folder / "data", "link").IsFirst()); });
    usleep(200'000);
    ending.reset();
    later.join();
}
