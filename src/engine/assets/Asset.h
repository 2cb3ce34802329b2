#pragma once
#include "engine/Object.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine {

// Something loaded from the content.
class Asset : public Object {
 public:
  explicit Asset(std::string name) : name_(std::move(name)) {}
  const std::string& Name() const { return name_; }

 private:
  std::string name_;
};

// A picture: a PNG file as it is, or raw pixels that code may change.
class Texture : public Asset {
 public:
  using Asset::Asset;
  std::string png;
  int width = 0, height = 0;
  std::vector<std::uint8_t> pixels;  // red, green, blue, alpha, from the upper left corner
  int version = 0;                   // raise it after a change
};

// A text or other bytes from the content.
class TextAsset : public Asset {
 public:
  TextAsset(std::string name, std::string text) : Asset(std::move(name)), text(std::move(text)) {}
  const std::string text;
};

// What was loaded, as the type that it may have, or none: a template is a SceneObject, everything else an Asset.
template <class T>
Ref<T> AssetAs(const Ref<Object>& loaded) {
  T* target = dynamic_cast<T*>(loaded.Get());
  return target ? Ref<T>(target) : nullptr;
}

// An asset that code makes, such as a mesh or a material of its own, lives until it is destroyed: then at once.
void KeepAsset(std::unique_ptr<Asset> asset);
void Destroy(const Ref<Asset>& asset);
template <class T>
Ref<T> CreateAsset(std::string name) {
  auto made = std::make_unique<T>(std::move(name));
  const Ref<T> asset = made.get();
  KeepAsset(std::move(made));
  return asset;
}

// Where assets find others that they name, as a controller its clips: told by whoever keeps the downloaded content.
using ContentSource = std::function<Ref<Object>(std::string_view path)>;
void SetContentSource(ContentSource source);
// None where there is no such asset, or nobody keeps any content.
Ref<Object> FindContent(std::string_view path);

// An asset that is part of the program, or none where there is none.
Ref<Object> FindBuiltIn(std::string_view path);

}  // namespace Engine
