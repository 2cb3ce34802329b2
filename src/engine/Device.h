#pragma once
#include "engine/Object.h"

#include <functional>
#include <map>
#include <string>

namespace Engine {

// Something loaded from the content.
class Asset : public Object {
 public:
  explicit Asset(std::string name) : name_(std::move(name)) {}
  const std::string& Name() const { return name_; }

 private:
  std::string name_;
};

class Texture : public Asset {
 public:
  using Asset::Asset;
};

double SecondsSinceBoot();

enum class Platform { Desktop, Android, IPhone };

struct Device {
  Platform platform = Platform::Desktop;
  std::string model = "Desktop";
  std::string system = "Linux";                       // its name and version
  std::function<double()> uptime = SecondsSinceBoot;  // with the device's sleep; no clock that can be set
  std::string uniqueId = "";                          // a secret; empty where the platform tells none
  enum class Network { NotReachable, CarrierData, LocalArea } network = Network::LocalArea;
  int memoryMegabytes = 4096;
  int stencilBits = 8;
  int screenWidth = 1280;
  int screenHeight = 720;
  bool fullScreen = true;
  bool staysAwake = false;
};

// What drawing reads. Setting it is all that game code does.
struct Graphics {
  int qualityLevel = 2;
  int maximumShaderDetail = 2000;
  int verticalSync = 0;  // frames of the display for each of ours; 0 doesn't wait
  std::map<std::string, float, std::less<>> shaderFloats;
  std::map<std::string, Ref<Texture>, std::less<>> shaderTextures;
};

// What was loaded, as the type that it may have, or none: a template is a SceneObject, everything else an Asset.
template <class T>
Ref<T> AssetAs(const Ref<Object>& loaded) {
  T* target = dynamic_cast<T*>(loaded.Get());
  return target ? Ref<T>(target) : nullptr;
}

// An asset that is part of the program, or none where there is none.
Ref<Object> FindBuiltIn(std::string_view path);

Device& ThisDevice();
Graphics& RenderState();

}  // namespace Engine
