// ACTIONS=200000 searches long, with a new monkey and the next seed every thousand actions. SEED is the first one;
// MONKEY_TRACE=1 prints every action. `addr2line -Cfpe PROGRAM ADDRESS...` reads a failure's call stack.

#include "app/monkey/Monkey.h"

#include "app/gallery/Designs.h"
#include "support/Wished.h"

using namespace app;

TEST(Monkeys, BreakNothing) {
    if (!Resources::Has("Designs/List")) GTEST_SKIP() << "the package isn't made";
    const int actions = Wished("ACTIONS").value_or(150), each = Wished("ACTIONS") ? 1000 : 50;
    auto seed = uint32_t(Wished("SEED").value_or(1));
    std::map<std::string, int> visits;
    for (int done = 0; done < actions; done += each) {
        const PublishedDesigns designs;
        Monkey monkey(seed++, designs.backend);
        monkey.Play(std::min(each, actions - done));
        for (const auto& [place, count] : monkey.Visits()) visits[place] += count;
    }
    for (const auto& [place, count] : visits) std::printf("%7d  %s\n", count, place.c_str());
}
