/*
 * Checks the lifetime of shared objects, and events and hooks that change while in use. A
 * destroyed object reads as none through each reference at once, yet its memory stays while a
 * reference holds it or a Graveyard scope is open. The counter living tells the two apart.
 */
#include "engine/base/Object.h"

#include <gtest/gtest.h>

#include "engine/base/Event.h"

using namespace engine;

namespace {

int living = 0;

class Thing : public Object {
public:
    Thing() { ++living; }
    ~Thing() override { --living; }
    Ref<Thing> other;
    std::string name = "thing";

protected:
    // Runs once the object is complete, so Kind reaches the derived class. Called from the
    // constructor it would give the question mark for a SpecialThing too.
    void Init() override { name += Kind(); }
    virtual std::string Kind() { return "?"; }
};

class SpecialThing : public Thing {
    std::string Kind() override { return "!"; }
};

template <class T>
class Boxed : public Thing {};

}  // namespace

TEST(Object, DestroyedReadsAsNoneEverywhereAtOnce) {
    {
        Ref<Thing> a = Make<SpecialThing>(), b = a;
        const WeakRef<Thing> weak = a;
        EXPECT_EQ(a->name, "thing!");
        EXPECT_TRUE(a && weak && a == b);
        a->Destroy();
        EXPECT_TRUE(!a && !b && !weak && b == nullptr && weak.Lock() == nullptr && a.Get() == nullptr);
        EXPECT_EQ(b->name, "thing!") << "its memory stays while somebody holds it";
        EXPECT_EQ(living, 1);
    }
    EXPECT_EQ(living, 0);
}

TEST(Object, MemoryStaysUntilTheFrameEnds) {
    {
        const Graveyard::Scope frame;
        Ref<Thing> a = Make<Thing>();
        a->other = Make<Thing>();
        Thing* raw = a.Get();
        const WeakRef<Thing> weak = a;
        // Nothing refers to the object now, but the open scope delays its end, and that of the
        // object it holds, so raw can still be read.
        a = nullptr;
        EXPECT_FALSE(weak);
        EXPECT_EQ(raw->name, "thing?");
        EXPECT_EQ(living, 2);
    }
    EXPECT_EQ(living, 0);
}

TEST(Object, ClassNameIsShortAndOfTheMostDerivedClass) {
    const Ref<Thing> thing = Make<SpecialThing>();
    EXPECT_EQ(ClassName(thing), "SpecialThing");
    EXPECT_EQ(ClassName<Boxed<std::vector<int>>>(), "Boxed");
}

TEST(Event, HandlersMayAddRemoveAndDestroyWhileItRuns) {
    Event<int> event;
    std::string log;
    auto owner = Make<Thing>();
    std::vector<Subscription> later;
    auto first = event.Subscribe([&](int value) {
        // During the first run d is added and the owner of b destroyed: b is skipped at once, d
        // waits for the next run. The second run lacks the ended a and adds c and d.
        log += "a" + std::to_string(value);
        later.push_back(event.Subscribe([&](int) { log += "d"; }));
        if (owner) owner->Destroy();
    });
    event.Subscribe(*owner, [&](int) { log += "b"; });
    auto last = event.Subscribe([&](int) { log += "c"; });
    event.Raise(1);
    EXPECT_EQ(log, "a1c");
    first.End();
    event.Raise(2);
    EXPECT_EQ(log, "a1ccd");
}

TEST(Hook, AnswersHarmlesslyUntilFilled) {
    Hook<int(int)> price("price");
    // An empty hook answers with the zero value of its result type.
    EXPECT_EQ(price(3), 0);
    price.Set([](int count) { return count * 2; });
    EXPECT_EQ(price(3), 6);
    price.Reset();
    EXPECT_EQ(price(3), 0);
}
