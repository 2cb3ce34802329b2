/*
 * Compares two ways to get a short-lived object, both starting from the same Spark, a parent with
 * three children. One takes an instance from the recycle manager and gives it back through
 * RecycleObject, the other instantiates and destroys a copy.
 */
#include "app/Managers.h"
#include "core/Global.h"
#include "core/RecycleManager.h"
#include "engine/World.h"

#include <benchmark/benchmark.h>

// A pooled object taken and given back, against one that is made and destroyed.
static Ref<SceneObject> Spark() {
  const Ref<SceneObject> spark = SceneObject::CreateOutside("Spark");
  spark->Add<RecycleObject>();
  for (int i = 0; i < 3; ++i) SceneObject::CreateOutside("Part")->SetParent(spark);
  return spark;
}

static void PooledObject(benchmark::State& state) {
  World world;
  world.files.dataFolder = "/tmp/pool-bench";
  RegisterAllTypes();
  Global::ManagerMakers = AllManagers();
  SceneObject::Create("Global")->Add<Global>();
  Global::DestroyRecycleObjectImmediately = true;
  const Ref<SceneObject> spark = Spark();
  for (auto _ : state) Global::RecycleManager()->GetInstance(spark)->Get<RecycleObject>()->Destroy();
  // The flag is static and outlives this World, so it is put back for whatever runs next.
  Global::DestroyRecycleObjectImmediately = false;
}
BENCHMARK(PooledObject);

static void CreatedObject(benchmark::State& state) {
  World world;
  RegisterAllTypes();
  const Ref<SceneObject> spark = Spark();
  int count = 0;
  for (auto _ : state) {
    DestroyNow(Instantiate(spark));
    if (++count % 1000 == 0) world.RunFrame(0.01);  // frees their memory
  }
}
BENCHMARK(CreatedObject);
