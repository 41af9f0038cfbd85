/*
 * Plays several starts of one program within one process, with threads as the later ones. Starts
 * that name the same folder compete for it: a later one passes its link to the first through
 * StartedAgain, or takes over once the first is gone.
 */
#include "engine/native/SingleInstance.h"

#include <gtest/gtest.h>

#include <atomic>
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
        std::atomic<bool> isDone = false;
        std::thread later([&] {
            // A link with a line break or of 5000 characters arrives as an empty one: the start is
            // still told, its link is dropped.
            for (const std::string& link :
                 {std::string("app://project/1"), std::string("a\nb"), std::string(5000, 'a')})
                EXPECT_FALSE(SingleInstance(folder / "data", link).IsFirst());
            isDone = true;
        });
        while (!isDone) Frame::Run(), usleep(1000);
        later.join();
        EXPECT_EQ(heard, (std::vector<std::string>{"app://project/1", "", ""}));
    }
    // While the first one ends, a later one waits, also if it has called in the last moment.
    for (const bool isListening : {true, false}) {
        auto ending = std::make_unique<SingleInstance>(folder / "data", "");
        // Without listening the later start finds nobody to call. Otherwise it can call first and
        // loses its listener 200 ms later. Both must end up as the first.
        if (!isListening) ending->StopListening();
        std::thread later([&] { EXPECT_TRUE(SingleInstance(folder / "data", "link").IsFirst()); });
        usleep(200'000);
        ending->StopListening();
        usleep(200'000);
        ending.reset();
        later.join();
    }
}
