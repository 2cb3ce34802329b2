/*
 * Packs assets into one string of bytes, reads them back, and fetches such bundles over HTTP with
 * a cache on disk. A request with a hash uses the cached file if there is one; otherwise the
 * download goes to a ".part" file, which gets its final name once its hash fits. Take then checks
 * the bytes, keeps the cache within its size and opens the bundle. Assets become objects when they
 * are first loaded, and DestroyLoaded removes those objects again.
 */
#include "engine/Bundle.h"

#include "base/Encoding.h"
#include "base/Numbers.h"
#include "engine/Template.h"
#include "engine/World.h"

#include <algorithm>
#include <filesystem>
#include <fmt/format.h>
#include <fstream>

namespace fs = std::filesystem;

namespace Engine {

static constexpr std::uint32_t kMark = 0x4C444E42;  // "BNDL"

// Writes the mark and the count, then for each entry a byte for its kind, the name and the
// content, both with a 32-bit length before them. The constructor below reads in this order, so
// the two must change together.
std::string Bundle::Pack(const std::vector<Entry>& entries) {
  ByteWriter writer;
  const auto writeText = [&](std::string_view text) {
    writer.Write(static_cast<std::uint32_t>(text.size()));
    writer.WriteText(text);
  };
  writer.Write(kMark);
  writer.Write(static_cast<std::uint32_t>(entries.size()));
  for (const Entry& entry : entries) {
    writer.Write(static_cast<std::uint8_t>(entry.kind));
    writeText(entry.name);
    writeText(entry.content);
  }
  return std::string(ToText(writer.Bytes()));
}

Bundle::Bundle(std::string bytes) : bytes_(std::move(bytes)) {
  // Reads from the member, as the parameter has been moved from.
  ByteReader reader(ToBytes(bytes_));
  const auto readText = [&] { return reader.ReadText(reader.Read<std::uint32_t>()); };
  if (reader.Read<std::uint32_t>() != kMark) throw DataError("This is no bundle.");
  for (auto count = reader.Read<std::uint32_t>(); count > 0; --count) {
    const auto kind = reader.Read<std::uint8_t>();
    // Checked before the cast, so that no number outside the known kinds becomes a Kind.
    if (kind > Template) throw DataError("The bundle holds an asset of an unknown kind.");
    const std::string_view name = readText();
    assets_.push_back({std::string(name), static_cast<Kind>(kind), readText(), nullptr});
  }
}

// Gives the first asset of that name, or null. An asset is built at the first call, and later
// calls give the same object until DestroyLoaded.
Ref<Object> Bundle::Load(std::string_view name) {
  const auto asset = std::ranges::find(assets_, name, &Asset::name);
  if (asset == assets_.end()) return nullptr;
  if (asset->loaded) return asset->loaded;
  if (asset->kind == Template) {
    asset->loaded = ReadTemplate(asset->content, asset->name);
  } else {
    // The world owns the text asset; the bundle just refers to it.
    auto& assets = World::Current().loadedAssets;
    assets.push_back(std::make_unique<TextAsset>(asset->name, std::string(asset->content)));
    asset->loaded = assets.back().get();
  }
  return asset->loaded;
}

std::vector<std::string> Bundle::Names() const {
  std::vector<std::string> names;
  for (const Asset& asset : assets_) names.push_back(asset.name);
  return names;
}

void Bundle::DestroyLoaded() {
  for (Asset& asset : assets_) {
    if (asset.kind == Template) {
      Destroy(Ref<SceneObject>(static_cast<SceneObject*>(asset.loaded.Get())));
    } else {
      // Erasing the owning pointer frees the text asset. An asset that was never loaded matches
      // nothing here.
      std::erase_if(World::Current().loadedAssets, [&](const auto& loaded) { return asset.loaded == loaded.get(); });
    }
    // Lets the next Load build the asset anew.
    asset.loaded = nullptr;
  }
}

BundleManifest BundleManifest::Parse(std::string_view text) {
  BundleManifest manifest;
  while (!text.empty()) {
    const std::string_view line = text.substr(0, text.find('\n'));
    // The last line may lack its line break, so the cut is held within the text.
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    const std::size_t first = line.find('\t'), second = line.rfind('\t');
    const auto size = second == line.npos ? std::nullopt : Numbers::Read<std::int64_t>(line.substr(second + 1));
    // A line is a name, a hash of 64 characters and a size, with tabs between them. For a name of
    // two letters the tabs are at 2 and 67, which is 65 apart. An empty line fails as well.
    if (!size || first == second || second - first != 65)
      throw DataError("The manifest has a line that can't be read.");
    manifest.bundles.push_back(
        {std::string(line.substr(0, first)), std::string(line.substr(first + 1, 64)), static_cast<std::size_t>(*size)});
  }
  return manifest;
}

std::string BundleManifest::ToText() const {
  std::string text;
  for (const Entry& bundle : bundles) text += fmt::format("{}\t{}\t{}\n", bundle.name, bundle.hash, bundle.size);
  return text;
}

static std::string ReadFile(const std::string& name) {
  std::ifstream file(name, std::ios::binary);
  // A file that can't be opened reads as empty, which the callers notice by its hash.
  return {std::istreambuf_iterator<char>(file), {}};
}

static std::string HashOf(std::string_view bytes) { return ToHex(Sha256(ToBytes(bytes))); }

// The name tells the hash and the address, and nothing of it can lead out of the folder.
std::string BundleCache::FileOf(std::string_view url, std::string_view hash) const {
  // A new hash for the same address leads to another file, so an older version isn't taken for the
  // new one.
  return fmt::format("{}/{}", folder, HashOf(fmt::format("{}\n{}", hash, url)));
}

bool BundleCache::Has(std::string_view url, std::string_view hash) const { return fs::exists(FileOf(url, hash)); }

void BundleCache::Trim() const {
  std::vector<std::pair<fs::file_time_type, fs::path>> files;
  std::uintmax_t size = 0;
  for (const auto& entry : fs::directory_iterator(folder)) {
    files.emplace_back(entry.last_write_time(), entry.path());
    size += entry.file_size();
  }
  // Oldest first by time of writing. Take renews that time, so the bundles that went unused
  // longest are removed first.
  std::ranges::sort(files);
  for (const auto& [time, path] : files) {
    if (size <= largestSize) break;
    size -= fs::file_size(path);
    fs::remove(path);
  }
}

BundleRequest::BundleRequest(const BundleCache& cache, std::string url, std::string hash)
    : cache_(cache), hash_(std::move(hash)) {
  if (!hash_.empty()) {
    file_ = cache.FileOf(url, hash_);
    // Without an HTTP request, Take knows that it has just the stored file to read.
    if (fs::exists(file_)) return;
    fs::create_directories(cache.folder);
  }
  HttpQuery query;
  query.url = std::move(url);
  // Without a hash there is no file, and the bundle stays in memory as the body of the answer.
  if (!file_.empty()) {
    query.file = file_ + ".part";
    query.accept = [part = query.file, file = file_, hash = hash_] {
      // Renaming after the check keeps half-written or wrong data from ever standing under the
      // final name, where the next request would find it.
      if (HashOf(ReadFile(part)) == hash) return fs::rename(part, file);
      fs::remove(part);
      throw DataError("The bundle that came isn't the one that the manifest names.");
    };
  }
  http_ = std::make_unique<HttpRequest>(std::move(query));
}

// Failures don't leave as exceptions: the result is null and the reason is kept in `error_`.
std::unique_ptr<Bundle> BundleRequest::Take() {
  try {
    if (http_ && !http_->Error().empty()) throw DataError(http_->Error());
    std::string bytes = file_.empty() ? http_->Body() : ReadFile(file_);
    if (!file_.empty() && HashOf(bytes) != hash_) {
      // With the damaged file gone, the next request downloads it again.
      fs::remove(file_);
      throw DataError("The stored bundle is damaged.");
    }
    // The folder grows by downloads, so a bundle from the cache needs no trimming.
    if (http_ && !file_.empty()) cache_.Trim();
    if (!file_.empty()) fs::last_write_time(file_, fs::file_time_type::clock::now());
    return std::make_unique<Bundle>(std::move(bytes));
  } catch (const std::exception& error) {
    error_ = error.what();
    return nullptr;
  }
}

}  // namespace Engine
