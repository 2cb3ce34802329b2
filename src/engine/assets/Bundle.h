#pragma once
#include "base/Bytes.h"
#include "engine/Http.h"
#include "engine/assets/Asset.h"

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

namespace Engine {

// A file of named assets. A template is a tree of scene objects as engine/Template.h reads it, motions are a glTF file
// of clips, and a controller is the text of an AnimatorController that needs no others. A model, a glTF file too, also
// gives a template: its bones and a renderer for each mesh. A sound is an Ogg Vorbis file, a
// mixer the text of an AudioMixer.
class Bundle {
 public:
  enum Kind : std::uint8_t { Text, Template, Texture, Motions, Controller, Model, Sound, Mixer };
  struct Entry {
    std::string name;
    Kind kind;
    std::string content;
  };

  // Throws where two names differ by case alone. What players download is compressed, and stays so in memory until it
  // is loaded.
  static std::string Pack(const std::vector<Entry>& entries, bool isCompressed = false);
  // Throws DataError for anything else than what `Pack` made.
  explicit Bundle(std::string bytes);
  Bundle(const Bundle&) = delete;

  // The asset of that name, in any case, made at the first call; none where there is none. Throws where it is damaged.
  Ref<Object> Load(std::string_view name);
  Ref<Object> Loaded(std::string_view name) const;                  // the same, but none where it wasn't made yet
  const std::vector<std::string>& Names() const { return names_; }  // in the order of packing

  // What was loaded, by name in small letters. It outlives the bundle. Given to another one of the same content, it is
  // used there instead of being made again.
  using LoadedAssets = std::unordered_map<std::string, Ref<Object>>;
  LoadedAssets loaded;

 private:
  struct Asset {
    std::string_view name;
    Kind kind;
    std::string_view content;
    std::optional<std::uint32_t> size;  // of the content, where it is compressed
  };

  Ref<Object> LoadModel(const std::string& name, const Asset& asset);

  std::string bytes_;
  std::vector<std::string> names_;
  std::unordered_map<std::string, Asset> assets_;  // by name in small letters
};

void DestroyAssets(Bundle::LoadedAssets& assets);

// What a folder of bundles holds: each bundle's name and the SHA-256 of its file in hexadecimal. As text one line each,
// with a tab between.
struct BundleManifest {
  struct Entry {
    std::string name;
    std::string hash;
  };
  std::vector<Entry> bundles;

  static BundleManifest Parse(std::string_view text);
  std::string ToText() const;
};

std::string BundleHash(std::string_view bytes);

// Bundles on the device, by their path on the server and hash. A file is used only when its hash is right.
class BundleCache {
 public:
  std::string folder;
  std::uintmax_t largestSize = 2'147'483'648;

  bool Has(std::string_view url, std::string_view hash) const;
  std::string FileOf(std::string_view url, std::string_view hash) const;
  // None where it isn't there. A damaged file is removed and counts as none.
  std::unique_ptr<Bundle> Read(std::string_view url, std::string_view hash) const;
  // Removes what was used longest ago until the rest is no larger than allowed.
  void Trim() const;
};

// Gets a bundle from the cache, or into it from its address. Without a hash it is always fetched, and not kept.
// Of two requests for the same bundle at the same time one may fail.
class BundleRequest : public WaitObject {
 public:
  BundleRequest(const BundleCache& cache, const std::string& url, const std::string& hash);
  BundleRequest(const BundleRequest&) = delete;

  bool keepWaiting() const override { return http_.keepWaiting(); }
  float Progress() const { return http_.Progress(); }

  // Once nobody has to wait: either there is an error, or a bundle for the first who takes it.
  const std::string& Error() const { return http_.Error(); }
  std::unique_ptr<Bundle> Take() { return std::move(bundle_); }

 private:
  std::unique_ptr<Bundle> bundle_;
  HttpRequest http_;  // last: its thread sets the other
};

}  // namespace Engine
