/*
 * Checks the life of components, the world values of nested objects and the tree of the scene.
 * Components write short marks into one shared string, so a single comparison shows both what ran
 * and in which order. The fixture empties that string before each test and destroys all objects
 * after it, so that no mark or object reaches the next one.
 */
#include "engine/scene/SceneObject.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "engine/base/Frame.h"
#include "engine/base/Log.h"

using namespace engine;

namespace {

// A mark is the component's name and one sign: c created, s started, 1 step, 2 late step, d
// destroyed. "as a1 " means that a was started and then stepped.
std::string calls;

class Speaking : public Component {
public:
    explicit Speaking(std::string name = "x") : name(std::move(name)) {}
    void Created() override { calls += name + "c "; }
    void Started() override { calls += name + "s "; }
    void Step() override { calls += name + "1 "; }
    void LateStep() override { calls += name + "2 "; }
    void Destroyed() override { calls += name + "d "; }
    // The added apostrophe tells a clone's component from its original: "h" becomes "h'".
    void CopyTo(SceneObject& target) const override { target.Add<Speaking>(name + "'"); }
    std::string name;
};

class Failing : public Component {
public:
    void Step() override { throw std::runtime_error("broken"); }
};

class Watching : public Component {
public:
    void Created() override { WatchMoves(); }
    void Moved() override { ++moves; }
    int moves = 0;
};

class Scene : public testing::Test {
protected:
    void SetUp() override { calls.clear(); }
    void TearDown() override { SceneObject::DestroyAll(); }
    Ref<SceneObject> root = SceneObject::Create("root");
};

}  // namespace

TEST_F(Scene, ComponentsAreCreatedStartedSteppedAndDestroyedInOrder) {
    root->Add<Speaking>("a");
    EXPECT_EQ(calls, "ac ");
    auto sleeping = SceneObject::Create("sleeping", root.Get());
    sleeping->SetActive(false);
    sleeping->Add<Speaking>("b");
    Frame::Run(0.001f);
    // On an inactive object a component is created at once, but neither started nor stepped.
    EXPECT_EQ(calls, "ac bc as a1 a2 ");
    calls.clear();
    sleeping->SetActive(true);
    Frame::Run(0.001f);
    // All first steps come before the late ones, so a late step can count on what every step has
    // done.
    EXPECT_EQ(calls, "bs a1 b1 a2 b2 ");
    calls.clear();
    root->Destroy();
    Frame::Run(0.001f);
    // What lies below goes first, so b is told before a.
    EXPECT_EQ(calls, "bd ad ");
    // The reference is still held here, yet it tests false once its object is destroyed.
    EXPECT_FALSE(sleeping);
    EXPECT_FALSE(SceneObject::FindInScene("sleeping"));
}

TEST_F(Scene, AFailingStepEndsOnlyThatCall) {
    LogCapture capture;
    root->Add<Failing>();
    root->Add<Speaking>("a");
    Frame::Run(0.001f);
    // The failing component stands first on the same object; the one after it still gets both of
    // its steps.
    EXPECT_EQ(calls, "ac as a1 a2 ");
    EXPECT_EQ(capture.Count(Log::Channel::Exception), 1);
}

TEST_F(Scene, WorldValuesFollowEveryWriteAtOnce) {
    auto child = SceneObject::Create("child", root.Get()), deep = SceneObject::Create("deep", child.Get());
    deep->SetLocalPosition({0, 0, 1});
    auto* watching = deep->Add<Watching>();
    EXPECT_EQ(deep->Position(), Vec3(0, 0, 1));
    root->SetLocalEuler({0, 90, 0});
    child->SetLocalScale(Vec3(2));
    // Two writes above it, but no read in between, so only the first one is told.
    EXPECT_EQ(watching->moves, 1) << "told once, until somebody reads the place again";
    // The scale makes (0, 0, 1) into (0, 0, 2), and the quarter turn about y carries that to x =
    // 2. Moving the root by 10 then gives 12.
    EXPECT_NEAR(deep->Position().x, 2, 1e-5);
    root->SetPosition({10, 0, 0});
    EXPECT_NEAR(deep->Position().x, 12, 1e-5);

    auto other = SceneObject::Create("other");
    // The new parent mirrors and stretches unevenly, so the local values must be worked out anew
    // for place, scale and turn to stay as they are in the world.
    other->SetLocalScale({2, 2, -4});
    const Vec3 before = deep->Position();
    deep->SetParent(other.Get(), true);
    EXPECT_LT(glm::length(deep->Position() - before), 1e-4);
    EXPECT_NEAR(deep->WorldScale().z, 2, 1e-5);
    EXPECT_NEAR(deep->Euler().y, 90, 1e-3);
    deep->SetPosition({1, 2, 3});
    EXPECT_LT(glm::length(deep->Position() - Vec3(1, 2, 3)), 1e-5);
}

TEST_F(Scene, FindsOrdersAndClones) {
    auto a = SceneObject::Create("a", root.Get()), b = SceneObject::Create("b", root.Get());
    auto hidden = SceneObject::Create("b", a.Get());
    hidden->SetActive(false);
    hidden->Add<Speaking>("h");
    EXPECT_EQ(root->Find("b"), hidden) << "depth first, inactive ones included";
    EXPECT_EQ(root->GetBelow<Speaking>(false), nullptr);
    EXPECT_EQ(root->GetBelow<Speaking>()->name, "h");
    b->SetAsFirstSibling();
    EXPECT_EQ(b->SiblingIndex(), 0);
    // The hidden object is itself below the root, so this would close a circle; the call leaves
    // the tree as it was.
    root->SetParent(hidden.Get());
    EXPECT_EQ(root->Parent(), nullptr) << "not below itself";

    auto copy = a->Clone();
    // The clone joins the same parent at the end, after b and a.
    EXPECT_EQ(copy->SiblingIndex(), 2);
    EXPECT_EQ(copy->GetBelow<Speaking>()->name, "h'");
    EXPECT_FALSE(copy->Find("b")->IsActive());
    a->Destroy();
    EXPECT_EQ(root->Children().size(), 2u);
    // The clone holds a "b" too, but the real one was made the first sibling and is met earlier.
    EXPECT_EQ(root->Find("b"), b);
}
