/*
 * Asks the system for uptime, free space and network address, and keeps the notch in step with the
 * screen's size.
 */
#include "engine/device/Device.h"

#include "engine/device/Screen.h"

#include <arpa/inet.h>
#include <filesystem>
#include <ifaddrs.h>
#include <net/if.h>
#include <time.h>

double Engine::SecondsSinceBoot() {
#ifdef CLOCK_BOOTTIME
  constexpr clockid_t clock = CLOCK_BOOTTIME;
#else
  constexpr clockid_t clock = CLOCK_MONOTONIC;  // counts sleep where there is no other
#endif
  timespec time{};
  clock_gettime(clock, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

void Engine::SetScreenSize(int width, int height) {
  Device& device = ThisDevice();
  // Taken before the old width is overwritten. From 1280 to 640 pixels a notch of 40 becomes 20.
  const float change = static_cast<float>(width) / static_cast<float>(device.screenWidth);
  for (float& pixels : device.notch) pixels *= change;
  device.screenWidth = width;
  device.screenHeight = height;
}

// Where that can't be told there counts as enough.
std::uintmax_t Engine::FreeSpace(const std::string& folder) {
  std::error_code failure;
  // With an error code it doesn't throw; a failure gives the largest number there is.
  return std::filesystem::space(folder, failure).available;
}

std::string Engine::OwnAddress() {
  ifaddrs* all = nullptr;
  getifaddrs(&all);
  // Frees the list on every way out. If the call fails, the list stays null and the loopback
  // address is returned.
  const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> owner(all, freeifaddrs);
  for (const ifaddrs* each = all; each; each = each->ifa_next) {
    if (!each->ifa_addr || each->ifa_addr->sa_family != AF_INET) continue;
    // The first IPv4 address of an interface that is up counts.
    if (!(each->ifa_flags & IFF_UP) || each->ifa_flags & IFF_LOOPBACK) continue;
    char text[INET_ADDRSTRLEN] = "";
    inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(each->ifa_addr)->sin_addr, text, sizeof text);
    return text;
  }
  return "127.0.0.1";
}
