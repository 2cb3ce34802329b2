/*
 * Packs named assets into one string of bytes, reads them back, and fetches such bundles over HTTP
 * with a folder as a cache. The constructor of Bundle only lists what is inside; Load unpacks and
 * builds an asset when it is first asked for and remembers it in `loaded`. A manifest pairs each
 * bundle with the SHA-256 of its bytes, and BundleCache checks what it reads against such a hash.
 * BundleRequest joins the two: its query looks in the cache, and a download is checked, renamed
 * into place and followed by a trim.
 */
#include "engine/assets/Bundle.h"

#include "base/Encoding.h"
#include "engine/Sound.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "engine/animation/AnimatorController.h"
#include "engine/assets/Model.h"

#include <algorithm>
#include <filesystem>
#include <fmt/format.h>
#include <fstream>
#include <set>
#include <zlib.h>

namespace fs = std::filesystem;

namespace Engine {

// By kind. Templates are no assets of their own.
using MakeAsset = std::unique_ptr<Asset> (*)(std::string name, std::string_view content);
// Load uses the Kind as the index, so the order must follow that enum. Load returns for Template
// and Model before it comes to this table.
static constexpr MakeAsset makers[] = {
    [](std::string name, std::string_view content) -> std::unique_ptr<Asset> {
      return std::make_unique<TextAsset>(std::move(name), std::string(content));
    },
    nullptr,
    [](std::string name, std::string_view content) -> std::unique_ptr<Asset> {
      auto texture = std::make_unique<Texture>(std::move(name));
      texture->png = content;
      return texture;
    },
    [](std::string name, std::string_view content) -> std::unique_ptr<Asset> {
      return std::make_unique<MotionSet>(std::move(name), content);
    },
    [](std::string name, std::string_view content) -> std::unique_ptr<Asset> {
      const auto motions = [](std::string_view path) { return AssetAs<MotionSet>(FindContent(path)); };
      // No ReadText is given, so the text must be joined already, as AnimatorController::Join
      // leaves it: a "like" would call an empty function.
      return std::make_unique<AnimatorController>(std::move(name), content, nullptr, motions);
    },
    nullptr,
    [](std::string name, std::string_view content) -> std::unique_ptr<Asset> {
      return std::make_unique<AudioClip>(std::move(name), std::string(content));
    },
    [](std::string name, std::string_view content) -> std::unique_ptr<Asset> {
      return std::make_unique<AudioMixer>(std::move(name), content);
    }};

static constexpr std::uint32_t kMark = 0x4C444E42;  // "BNDL"

// Names are compared without case; only the letters of their own alphabet have any.
static std::string SmallLetters(std::string_view text) {
  std::string small(text);
  for (char& letter : small) {
    if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
  }
  return small;
}

// The mark of a kind whose content is compressed, with its full size in front.
static constexpr std::uint8_t kCompressed = 0x80;

static std::string Compress(std::string_view content) {
  // First the most that the result can need, then, after compress2, what it really takes.
  uLongf size = compressBound(content.size());
  std::string bytes(size, '\0');
  const auto* const from = reinterpret_cast<const Bytef*>(content.data());
  if (compress2(reinterpret_cast<Bytef*>(bytes.data()), &size, from, content.size(), 9) != Z_OK) throw std::bad_alloc();
  bytes.resize(size);
  return bytes;
}

static std::string Decompress(std::string_view bytes, std::uint32_t size) {
  // Deflate gains little more than 1000 to 1, so a larger claim is false and is refused before
  // memory is taken for it. With 10 bytes, a size of 12099 still passes and 12100 doesn't.
  if (size / 1100 > bytes.size()) throw DataError("The bundle holds an asset of an impossible size.");
  std::string content(size, '\0');
  uLongf got = size;
  const auto* const from = reinterpret_cast<const Bytef*>(bytes.data());
  if (uncompress(reinterpret_cast<Bytef*>(content.data()), &got, from, bytes.size()) != Z_OK || got != size) {
    throw DataError("The bundle holds a damaged asset.");
  }
  return content;
}

std::string Bundle::Pack(const std::vector<Entry>& entries, bool isCompressed) {
  ByteWriter writer;
  const auto writeText = [&](std::string_view text) {
    writer.Write(static_cast<std::uint32_t>(text.size()));
    writer.WriteText(text);
  };
  std::set<std::string> names;
  writer.Write(kMark);
  writer.Write(static_cast<std::uint32_t>(entries.size()));
  for (const Entry& entry : entries) {
    // Compared in small letters, as Load looks them up: "Hit" and "hit" can't be in the same
    // bundle.
    if (!names.insert(SmallLetters(entry.name)).second) {
      throw std::invalid_argument(fmt::format("two assets are called {}", entry.name));
    }
    const std::string small = isCompressed ? Compress(entry.content) : "";
    // Compressed only if that saves about a tenth. The division comes first and drops the rest:
    // 1005 bytes have to shrink below 900, and fewer than 10 are always stored as they are.
    const bool isSmaller = isCompressed && small.size() < entry.content.size() / 10 * 9;  // pictures aren't
    // The highest bit marks compression, so a kind must stay below 0x80. The constructor reads
    // these parts in the same order: form, name, full size if compressed, content.
    writer.Write(static_cast<std::uint8_t>(entry.kind | (isSmaller ? kCompressed : 0)));
    writeText(entry.name);
    if (isSmaller) writer.Write(static_cast<std::uint32_t>(entry.content.size()));
    writeText(isSmaller ? small : entry.content);
  }
  return std::string(ToText(writer.Bytes()));
}

Bundle::Bundle(std::string bytes) : bytes_(std::move(bytes)) {
  // Names and contents in assets_ are views into bytes_, which therefore must not change while the
  // bundle is in use.
  ByteReader reader(ToBytes(bytes_));
  const auto readText = [&] { return reader.ReadText(reader.Read<std::uint32_t>()); };
  if (reader.Read<std::uint32_t>() != kMark) throw DataError("This is no bundle.");
  for (auto count = reader.Read<std::uint32_t>(); count > 0; --count) {
    const auto form = reader.Read<std::uint8_t>();
    const auto kind = static_cast<std::uint8_t>(form & ~kCompressed);
    // Keeps the index into `makers` within the table.
    if (kind >= std::size(makers)) throw DataError("The bundle holds an asset of an unknown kind.");
    const std::string_view name = readText();
    std::optional<std::uint32_t> size;
    if (form & kCompressed) size = reader.Read<std::uint32_t>();
    names_.emplace_back(name);
    // The asset is named by what follows the last slash: "Icons/Hit" becomes "Hit". Without a
    // slash, npos + 1 is 0 and the whole name stays. Braces evaluate from left to right, and
    // readText here takes the content, the last part of the entry.
    assets_.emplace(SmallLetters(name),
                    Asset{name.substr(name.rfind('/') + 1), static_cast<Kind>(kind), readText(), size});
  }
  if (reader.Remaining() > 0) throw DataError("The bundle goes on behind its end.");
}

Ref<Object> Bundle::Load(std::string_view name) {
  const auto found = assets_.find(SmallLetters(name));
  if (found == assets_.end()) return nullptr;
  // A copy, since its content may be pointed at the unpacked text below, which lives only until
  // this call ends.
  Asset asset = found->second;
  // Makes an empty entry, which stays empty if building fails, so the next call tries again. The
  // reference is held while LoadModel adds to `loaded`, so that container must keep references
  // valid as it grows.
  Ref<Object>& made = loaded[found->first];
  if (made) return made;
  const std::string content = asset.size ? Decompress(asset.content, *asset.size) : "";
  if (asset.size) asset.content = content;
  if (asset.kind == Template) return made = ReadTemplate(asset.content, asset.name);
  if (asset.kind == Model) return made = LoadModel(found->first, asset);
  auto fresh = makers[asset.kind](std::string(asset.name), asset.content);
  // Taken before the asset is handed over, since `fresh` is empty afterwards.
  made = fresh.get();
  KeepAsset(std::move(fresh));
  return made;
}

// Its meshes and materials are kept, and go, with what else was loaded.
Ref<Object> Bundle::LoadModel(const std::string& name, const Asset& asset) {
  std::vector<std::unique_ptr<Engine::Asset>> parts;
  const Ref<SceneObject> model = ReadModel(asset.name, asset.content, parts);
  for (auto& part : parts) {
    // The parts are entered beside the model under its name, "//" and their id, so that
    // DestroyAssets finds them too.
    loaded.emplace(fmt::format("{}//{}", name, part->Id()), part.get());
    KeepAsset(std::move(part));
  }
  return model;
}

Ref<Object> Bundle::Loaded(std::string_view name) const {
  // Only looks: unlike Load, it builds nothing.
  const auto found = loaded.find(SmallLetters(name));
  return found == loaded.end() ? nullptr : found->second;
}

void DestroyAssets(Bundle::LoadedAssets& assets) {
  // The map is emptied before the first asset is destroyed, so nothing can be found in it halfway.
  for (const auto& [name, asset] : std::exchange(assets, {})) {
    Destroy(AssetAs<SceneObject>(asset));  // a template
    Destroy(AssetAs<Engine::Asset>(asset));
  }
}

BundleManifest BundleManifest::Parse(std::string_view text) {
  BundleManifest manifest;
  while (!text.empty()) {
    const std::string_view line = text.substr(0, text.find('\n'));
    // The last line may lack its line break, and then there is one character less to remove.
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    const std::size_t tab = line.find('\t');
    const std::string_view name = line.substr(0, tab);
    // 65 is the tab and the 64 hexadecimal digits of a SHA-256. A line without a tab is all name
    // and fails here too, so the hash can be cut out below without another test.
    if (name.empty() || name.starts_with('/') || name.find("..") != name.npos || line.size() != name.size() + 65) {
      throw DataError("The manifest has a line that can't be used.");
    }
    manifest.bundles.push_back({std::string(name), std::string(line.substr(tab + 1))});
  }
  return manifest;
}

std::string BundleManifest::ToText() const {
  std::string text;
  for (const Entry& bundle : bundles) text += fmt::format("{}\t{}\n", bundle.name, bundle.hash);
  return text;
}

std::string BundleHash(std::string_view bytes) { return ToHex(Sha256(ToBytes(bytes))); }

static std::string ReadFile(const std::string& name) {
  std::string bytes(fs::file_size(name), '\0');
  std::ifstream(name, std::ios::binary).read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
  return bytes;
}

// The name tells the hash and the path on the server, and nothing of it can lead out of the folder.
std::string BundleCache::FileOf(std::string_view url, std::string_view hash) const {
  // A server that has moved, such as one on another port each time, still has the same bundles.
  if (const std::size_t server = url.find("://"); server != url.npos) {
    url.remove_prefix(std::min(url.find('/', server + 3), url.size()));
  }
  return fmt::format("{}/{}", folder, BundleHash(fmt::format("{}\n{}", hash, url)));
}

bool BundleCache::Has(std::string_view url, std::string_view hash) const { return fs::exists(FileOf(url, hash)); }

std::unique_ptr<Bundle> BundleCache::Read(std::string_view url, std::string_view hash) const {
  const std::string file = FileOf(url, hash);
  if (!fs::exists(file)) return nullptr;
  std::string bytes = ReadFile(file);
  std::error_code ignored;  // another request may trim at the same time
  // A file whose bytes don't fit the hash is removed and counts as missing, so it can be fetched
  // again.
  if (BundleHash(bytes) != hash) {
    fs::remove(file, ignored);
    return nullptr;
  }
  // Marks the file as just used, because Trim removes those with the oldest time first.
  fs::last_write_time(file, fs::file_time_type::clock::now(), ignored);
  return std::make_unique<Bundle>(std::move(bytes));
}

void BundleCache::Trim() const {
  struct File {
    fs::file_time_type time;
    std::uintmax_t size;
    fs::path path;
  };
  std::vector<File> files;
  std::uintmax_t size = 0;
  std::error_code isGone;
  for (const auto& entry : fs::directory_iterator(folder)) {
    File file{entry.last_write_time(isGone), entry.file_size(isGone), entry.path()};
    if (isGone) continue;
    size += file.size;
    files.push_back(std::move(file));
  }
  std::ranges::sort(files, {}, &File::time);
  // With a limit of 100 and files of 60, 50 and 30 from old to new, only the 60 goes, as the other
  // two make 80.
  for (const File& file : files) {
    if (size <= largestSize) break;
    size -= file.size;
    fs::remove(file.path, isGone);
  }
}

static HttpQuery QueryFor(const BundleCache& cache, const std::string& url, const std::string& hash,
                          std::unique_ptr<Bundle>& bundle) {
  HttpQuery query;
  query.url = url;
  // Without a hash there is nothing to check or to find again, so the body goes straight into a
  // bundle and the cache is left alone.
  if (hash.empty()) {
    query.accept = [&bundle](const std::string& body) { bundle = std::make_unique<Bundle>(body); };
    return query;
  }
  const std::string file = cache.FileOf(url, hash);
  query.file = file + ".part";
  query.largest = cache.largestSize;
  // The cache and the texts are copied into the callbacks, but `bundle` is a reference, so it must
  // stay in place as long as they can run.
  query.isThere = [=, &bundle] {
    fs::create_directories(cache.folder);
    bundle = cache.Read(url, hash);
    return bundle != nullptr;
  };
  query.accept = [=, part = query.file, &bundle](const std::string&) {
    std::string bytes = ReadFile(part);
    if (BundleHash(bytes) != hash) {
      fs::remove(part);
      throw DataError("The bundle that came isn't the one that the manifest names.");
    }
    // Renamed only after the check, so an unfinished download never has the final name. The bytes
    // were read before the trim, so the bundle can be made even if its file is removed at once.
    fs::rename(part, file);
    cache.Trim();
    bundle = std::make_unique<Bundle>(std::move(bytes));
  };
  return query;
}

BundleRequest::BundleRequest(const BundleCache& cache, const std::string& url, const std::string& hash)
    : http_(QueryFor(cache, url, hash, bundle_)) {}

}  // namespace Engine
