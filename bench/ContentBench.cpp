/*
 * Compares two pairs of costs: reusing a pooled object against making a new one, and loading a
 * bundle's assets against reading its bytes. Both object runs copy the same kind of template, and
 * both asset runs use the same file, which BundleFile writes on its first call.
 */
#include "app/Managers.h"
#include "core/Global.h"
#include "core/RecycleManager.h"
#include "engine/Bundle.h"
#include "engine/World.h"

#include <benchmark/benchmark.h>

#include <fstream>

// A pooled object taken and given back, against one that is made and destroyed.
static Ref<SceneObject> Spark() {
  const Ref<SceneObject> spark = SceneObject::CreateOutside("Spark");
  spark->Add<RecycleObject>();
  for (int i = 0; i < 3; ++i) SceneObject::CreateOutside("Part")->SetParent(spark);
  return spark;
}

static void PooledObject(benchmark::State& state) {
  World world;
  RegisterAllTypes();
  Global::ManagerMakers = AllManagers();
  SceneObject::Create("Global")->Add<Global>();
  // The flag is static and outlives this run, so it is set to false afterwards for the runs that
  // follow.
  Global::DestroyRecycleObjectImmediately = true;
  const Ref<SceneObject> spark = Spark();
  for (auto _ : state) Global::RecycleManager()->GetInstance(spark)->Get<RecycleObject>()->Destroy();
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

// 1,000 assets of 20 KB from a bundle in the cache, against the same bytes read from a file.
static constexpr int kAssets = 1000;

// The name is a static local, so the bundle is packed and written once per process, and later
// calls return the same path. That path is derived from the hash of the bytes.
static const std::string& BundleFile() {
  static const std::string name = [] {
    std::vector<Bundle::Entry> entries;
    for (int i = 0; i < kAssets; ++i) {
      entries.push_back(
          {fmt::format("asset{}", i), Bundle::Text, std::string(20'000, static_cast<char>('a' + i % 26))});
    }
    const std::string bytes = Bundle::Pack(entries);
    const BundleCache cache{.folder = "/tmp"};
    std::string file = cache.FileOf("bench", BundleHash(bytes));
    std::ofstream(file, std::ios::binary) << bytes;
    return file;
  }();
  return name;
}

static std::string ReadWhole(const std::string& name) {
  std::ifstream file(name, std::ios::binary);
  // 20 << 20 is 20,971,520 bytes, room for 1,000 * 20,000 = 20,000,000 and the names. Anything
  // beyond it would be cut off, so it must grow with kAssets. The resize then drops the part that
  // wasn't filled.
  std::string bytes(20 << 20, '\0');
  file.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  bytes.resize(static_cast<std::size_t>(file.gcount()));
  return bytes;
}

static void AssetsFromBundle(benchmark::State& state) {
  World world;
  // Hashing the file's bytes again gives the value its path was made from, so the cache can find
  // it.
  const std::string hash = BundleHash(ReadWhole(BundleFile()));
  const BundleCache cache{.folder = "/tmp"};
  for (auto _ : state) {
    const auto bundle = cache.Read("bench", hash);
    for (const std::string& name : bundle->Names()) benchmark::DoNotOptimize(bundle->Load(name));
    // Destroys what this round has loaded, so that the assets of many rounds don't add up.
    bundle->DestroyLoaded();
  }
}
BENCHMARK(AssetsFromBundle)->Unit(benchmark::kMillisecond);

static void BytesFromFile(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(ReadWhole(BundleFile()));
}
BENCHMARK(BytesFromFile)->Unit(benchmark::kMillisecond);
