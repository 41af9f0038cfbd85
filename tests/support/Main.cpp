#include <gtest/gtest.h>

#include "engine/base/PerRun.h"

// Each test finds the program as if it had just started.
class EachTestIsARun : public testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override { engine::EndRun(); }
};

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    testing::UnitTest::GetInstance()->listeners().Append(new EachTestIsARun());
    return RUN_ALL_TESTS();
}
