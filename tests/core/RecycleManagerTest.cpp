/*
 * Checks the pools that hand out copies of a template and take them back for the next use. Free
 * instances hang below the manager's root object, so counting its children tells how many there
 * are. An instance normally returns at the end of the frame, which is why the tests run frames
 * between giving back and counting. The fixture starts a level because the pools are not filled
 * outside one.
 */
#include "core/RecycleManager.h"

#include "tests/core/Boot.h"

class RecycleManagerTest : public BootTest {
 protected:
  RecycleManagerTest() {
    Boot();
    Global::OnLevelStart();
    world.RunFrame(0.02);
  }

  // A template with these settings.
  Ref<SceneObject> Spark(int first, int granularity, float lifeTime = 0) {
    const Ref<SceneObject> spark = SceneObject::CreateOutside("Spark");
    const Ref<RecycleObject> settings = spark->Add<RecycleObject>();
    settings->FirstAllocationCount = first;
    settings->AllocationGranularity = granularity;
    settings->lifeTime = lifeTime;
    return spark;
  }
  std::size_t Free() const { return pools().RootObject()->ChildCount(); }
  // Goes in small steps, so that lifetimes run out over many frames as in play. Rounding can add a
  // step, so the tests stay clear of the exact limits.
  void Run(double seconds) {
    for (; seconds > 0; seconds -= 0.1) world.RunFrame(0.1);
  }
  static RecycleManager& pools() { return *Global::RecycleManager(); }
};

TEST_F(RecycleManagerTest, InstancesAreTakenInTurnAndMadeWhenNoneIsFree) {
  const Ref<SceneObject> spark = Spark(2, 1);
  // The first request makes two and hands out one, so one stays free. The second takes that one,
  // and the third finds none and has one more made.
  const Ref<SceneObject> first = pools().GetInstance(spark, {1, 2, 3}, {});
  EXPECT_EQ(Free(), 1u);
  EXPECT_TRUE(first->IsActiveInScene());
  EXPECT_EQ(first->Position(), Vector3(1, 2, 3));
  const Ref<SceneObject> second = pools().GetInstance(spark);
  const Ref<SceneObject> third = pools().GetInstance(spark);  // made alone
  EXPECT_TRUE(third && third != second && third != first);
  EXPECT_FALSE(pools().GetInstance(nullptr));

  int given = 0;
  first->Get<RecycleObject>()->OnDestroyCallback.Add({first, [&] { ++given; }});
  // Two requests in one frame count as one: the callback runs once.
  first->Get<RecycleObject>()->Destroy();
  first->Get<RecycleObject>()->Destroy();
  EXPECT_EQ(Free(), 0u);  // not before the end of the frame
  world.RunFrame(0.1);
  EXPECT_EQ(given, 1);
  EXPECT_FALSE(first->IsActiveSelf());
  EXPECT_EQ(pools().GetInstance(spark), first);
}

TEST_F(RecycleManagerTest, ADestroyedInstanceIsNeverHandedOut) {
  const Ref<SceneObject> spark = Spark(2, 2);
  SetActive(spark, false);  // then its copies have never been active, and no hook tells of their end
  pools().AllocateInstances(spark, 2);
  // The pool still lists both copies while they await their end, so each request has to pass over
  // them and make others.
  for (const Ref<SceneObject>& free : pools().RootObject()->Children()) Destroy(free);
  EXPECT_TRUE(pools().GetInstance(spark));
  world.RunFrame(0.1);
  EXPECT_TRUE(pools().GetInstance(spark));
}

TEST_F(RecycleManagerTest, WhatIsFreeIsNotTakenFromItsNextUser) {
  const Ref<SceneObject> spark = Spark(1, 1);
  const Ref<RecycleObject> instance = pools().GetInstance(spark)->Get<RecycleObject>();
  instance->Destroy();
  // The first Destroy waits for the end of the frame, but the next one gives the instance back at
  // once. The waiting request must then not take it from the user who gets it below.
  Global::DestroyRecycleObjectImmediately = true;
  instance->Destroy();
  Global::DestroyRecycleObjectImmediately = false;
  instance->Destroy();  // it is free already
  EXPECT_EQ(pools().GetInstance(spark), instance->Host());
  world.RunFrame(0.1);
  EXPECT_TRUE(instance->IsUsing());
}

// Remembers where its first hook found it.
struct Placed : Component {
  Vector3 place;
  void OnCreated() override { place = Host()->Position(); }
};

TEST_F(RecycleManagerTest, ASingleCopyIsInItsPlaceFromTheFirstHookOn) {
  RegisterComponent<Placed>();
  // Without a RecycleObject the template has no pool settings, and GetInstance makes a single
  // copy. Had it been moved only after its creation, place would hold the origin.
  const Ref<SceneObject> spark = SceneObject::CreateOutside("Spark");
  spark->Add<Placed>();
  EXPECT_EQ(pools().GetInstance(spark, {1, 2, 3}, {})->Get<Placed>()->place, Vector3(1, 2, 3));
}

TEST_F(RecycleManagerTest, AnExpiredInstanceComesBackAndAnIdleOneGoes) {
  const Ref<SceneObject> spark = Spark(1, 1, 2);
  const Ref<SceneObject> instance = pools().GetInstance(spark);
  // Replaces the template's lifetime of 2 for this use: after 3 seconds the instance is still in
  // use, after 5 it is back.
  instance->Get<RecycleObject>()->OneTimeLifeTime = 4;
  Run(3);
  EXPECT_TRUE(instance->Get<RecycleObject>()->IsUsing());
  Run(2);
  EXPECT_FALSE(instance->Get<RecycleObject>()->IsUsing());
  // Unused for this long, the free instance is destroyed and the reference becomes empty.
  Run(45);
  EXPECT_FALSE(instance);
}

TEST_F(RecycleManagerTest, TheEndOfALevelEmptiesThePools) {
  const Ref<SceneObject> spark = Spark(3, 1, 2);
  const Ref<SceneObject> paused = pools().GetInstance(spark);
  // A pause does not spare an instance from the end of the level.
  paused->Get<RecycleObject>()->IsPauseState = true;
  Global::OnLevelEnd();
  world.RunFrame(0.1);
  EXPECT_FALSE(paused);
  EXPECT_EQ(Free(), 0u);
  pools().Preload(spark);  // only in a level
  EXPECT_EQ(Free(), 0u);
}
