#pragma once
#include "engine/Forward.h"

#include <array>
#include <cstdint>
#include <functional>
#include <string>

namespace Engine {

double SecondsSinceBoot();
std::uintmax_t FreeSpace(const std::string& folder);
std::string OwnAddress();  // in the network that it is in: "192.168.0.12"

enum class Platform { Desktop, Android, IPhone };

struct Device {
  Platform platform = Platform::Desktop;
  std::string model = "Desktop";
  std::string system = "Linux";  // its name and version
  std::string uniqueId = "";     // a secret; empty where the platform tells none
  enum class Network { NotReachable, CarrierData, LocalArea } network = Network::LocalArea;
  int memoryMegabytes = 4096;
  int stencilBits = 8;
  int screenWidth = 1280;
  int screenHeight = 720;
  std::array<float, 4> notch{};  // pixels that it takes of the screen: left, top, right, bottom
  bool fullScreen = true;
  bool staysAwake = false;
  std::function<double()> uptime = SecondsSinceBoot;  // with its sleep, and whatever its clock is set to
  std::function<std::uintmax_t(const std::string& folder)> freeSpace = FreeSpace;  // in bytes
};

Device& ThisDevice();

}  // namespace Engine
