#pragma once
#include "base/Bytes.h"
#include "engine/Device.h"
#include "engine/Http.h"

#include <map>
#include <string>
#include <vector>

namespace Engine {

// A text or other bytes from the content.
class TextAsset : public Asset {
 public:
  TextAsset(std::string name, std::string text) : Asset(std::move(name)), text(std::move(text)) {}
  const std::string text;
};

// A file of named assets. A template is a tree of scene objects as engine/Template.h reads it.
class Bundle {
 public:
  enum Kind : std::uint8_t { Text, Template };
  struct Entry {
    std::string name;
    Kind kind;
    std::string content;
  };

  static std::string Pack(const std::vector<Entry>& entries);
  // Throws DataError for anything else than what `Pack` made.
  explicit Bundle(std::string bytes);

  // The asset of that name, made at the first call; none where there is none.
  Ref<Object> Load(std::string_view name);
  std::vector<std::string> Names() const;  // in the order of packing
  // Destroys what was loaded from it, which otherwise outlives the bundle.
  void DestroyLoaded();

 private:
  struct Asset {
    std::string name;
    Kind kind;
    std::string_view content;
    Ref<Object> loaded;
  };

  std::string bytes_;
  std::vector<Asset> assets_;
};

// What a folder of bundles holds: each bundle's name, the SHA-256 of its file in hexadecimal, and its size. As text one
// line each, with tabs between.
struct BundleManifest {
  struct Entry {
    std::string name;
    std::string hash;
    std::size_t size = 0;
  };
  std::vector<Entry> bundles;

  static BundleManifest Parse(std::string_view text);
  std::string ToText() const;
};

// Bundles on the device, by address and hash. A file is used only when its hash is right.
class BundleCache {
 public:
  std::string folder;
  std::uintmax_t largestSize = 2'147'483'648;

  bool Has(std::string_view url, std::string_view hash) const;
  std::string FileOf(std::string_view url, std::string_view hash) const;
  // Removes what was used longest ago until the rest is no larger than allowed.
  void Trim() const;
};

// Gets a bundle from the cache, or into it from its address. Without a hash it is always fetched, and not kept.
class BundleRequest : public WaitObject {
 public:
  BundleRequest(const BundleCache& cache, std::string url, std::string hash);

  bool keepWaiting() const override { return http_ && http_->keepWaiting(); }
  float Progress() const { return http_ ? http_->Progress() : 1; }
  // Once nobody has to wait: none when it failed, and then the error says why.
  std::unique_ptr<Bundle> Take();
  const std::string& Error() const { return error_; }

 private:
  const BundleCache& cache_;
  std::string file_;
  std::string hash_;
  std::unique_ptr<HttpRequest> http_;
  std::string error_;
};

}  // namespace Engine
