/*
 * Checks that the bounds of an object's colliders follow the scale it inherits, but not its
 * position or turn.
 */
#include "app/editor/scene/SceneTools.h"

#include <gtest/gtest.h>

using namespace app;

TEST(SceneTools, ColliderBoundsIgnoreWhereTheObjectStands) {
    const Ref<SceneObject> room = SceneObject::Create("room"), chair = SceneObject::Create("chair", room.Get());
    EXPECT_TRUE(GetColliderBounds(*chair).IsEmpty());
    chair->Add<BoxCollider>()->SetLocalBounds(Box::Around({0, 1, 0}, {1, 2, 3}));
    room->SetLocalScale({2, 2, 2});
    chair->SetLocalPosition({5, 5, 5});
    chair->SetLocalEuler({0, 30, 0});
    const Box box = GetColliderBounds(*chair);
    // The parent's scale of 2 doubles centre and size; (5, 5, 5) and the 30 degrees leave no
    // trace.
    EXPECT_TRUE(AlmostEqual(box.Center(), Vec3(0, 2, 0)));
    EXPECT_TRUE(AlmostEqual(box.Size(), Vec3(2, 4, 6)));
    SceneObject::DestroyAll();
}
