/*
 * Compares loading assets out of a cached bundle with reading the same file as plain bytes, which
 * shows what unpacking it and making the assets adds. Both runs build a Cached, which writes the
 * bundle to the path the cache gives for its hash, in a folder of this process, and removes that
 * folder at the end.
 */
#include "engine/World.h"
#include "engine/assets/Bundle.h"

#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

// A bundle of a thousand texts of 4 KB, as the cache holds it.
struct Cached {
  Cached() {
    std::vector<Bundle::Entry> entries;
    for (int i = 0; i < 1000; ++i) entries.push_back({fmt::format("Asset{}", i), Bundle::Text, std::string(4096, 'x')});
    const std::string bytes = Bundle::Pack(entries);
    hash = BundleHash(bytes);
    fs::create_directories(cache.folder);
    // The temporary stream closes at the end of this statement, so the file is written out before
    // a run reads it.
    std::ofstream(cache.FileOf("url", hash), std::ios::binary) << bytes;
  }
  ~Cached() { fs::remove_all(cache.folder); }

  World world;
  const BundleCache cache{.folder = fs::temp_directory_path() / fmt::format("bundle-bench-{}", getpid())};
  std::string hash;
};

void LoadThousandAssets(benchmark::State& state) {
  const Cached cached;
  for (auto _ : state) {
    const auto bundle = cached.cache.Read("url", cached.hash);
    for (const std::string& name : bundle->Names()) benchmark::DoNotOptimize(bundle->Load(name));
    // Each round loads its assets anew, so they are destroyed here and don't pile up.
    DestroyAssets(bundle->loaded);
  }
}
BENCHMARK(LoadThousandAssets)->Unit(benchmark::kMicrosecond);

void ReadTheSameBytes(benchmark::State& state) {
  const Cached cached;
  for (auto _ : state) {
    const std::string file = cached.cache.FileOf("url", cached.hash);
    std::string bytes(fs::file_size(file), '\0');
    std::ifstream(file, std::ios::binary).read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    benchmark::DoNotOptimize(bytes.data());
  }
}
BENCHMARK(ReadTheSameBytes)->Unit(benchmark::kMicrosecond);

}  // namespace
