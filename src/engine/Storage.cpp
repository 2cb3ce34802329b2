/*
 * Reads and writes whole files below two folders, and keeps the preferences as a map in memory.
 * File names pass through Inside before the disk is touched. The map is filled from the data
 * folder at its first use, and changes reach the disk only when Flush writes all of it. Storage
 * throws on failure, while the preferences log it and carry on.
 */
#include "engine/Storage.h"

#include "engine/World.h"

#include <filesystem>
#include <fmt/format.h>
#include <fstream>
#include <nlohmann/json.hpp>
#include <sstream>

namespace Engine {

namespace {

constexpr std::string_view kStoreFile = "Preferences.json";

std::filesystem::path Inside(const std::string& folder, std::string_view name) {
  // Normalising leaves '..' in a relative path only at its front, so one look there is enough:
  // 'a/../b' becomes 'b' and passes, 'a/../../b' becomes '../b' and is refused.
  const std::filesystem::path path = std::filesystem::path(name).lexically_normal();
  if (folder.empty() || path.empty() || path.is_absolute() || *path.begin() == "..") {
    throw std::invalid_argument(fmt::format("'{}' names no file in the folder '{}'.", name, folder));
  }
  return folder / path;
}

}  // namespace

std::optional<std::string> Storage::Read(const std::string& folder, std::string_view name) {
  const std::filesystem::path path = Inside(folder, name);
  if (!std::filesystem::exists(path)) return std::nullopt;
  std::ifstream file(path, std::ios::binary);
  std::ostringstream text;
  // Streaming out an empty file sets the fail bit too, so peek tells it from a real error, and the
  // result is an empty string.
  if (!std::filesystem::is_regular_file(path) || !file || !(text << file.rdbuf() || file.peek() == EOF)) {
    throw std::runtime_error(fmt::format("{} can't be read.", path.string()));
  }
  return std::move(text).str();
}

void Storage::WriteData(std::string_view name, std::string_view text) const {
  const std::filesystem::path path = Inside(dataFolder, name);
  std::filesystem::create_directories(path.parent_path());
  const std::filesystem::path beside = path.string() + ".new";
  std::ofstream file(beside, std::ios::binary);
  file << text;
  // Closing writes out what is still buffered, so the check has to come after it. Only a complete
  // file is then renamed over the old one.
  file.close();
  if (!file) throw std::runtime_error(fmt::format("{} can't be written.", beside.string()));
  std::filesystem::rename(beside, path);
}

Storage& Files() { return World::Current().files; }
KeyValueStore& Preferences() { return World::Current().preferences; }

std::map<std::string, KeyValueStore::Entry, std::less<>>& KeyValueStore::Entries() {
  if (entries_) return *entries_;
  // Set before reading, so that a failed read leaves an empty map and isn't tried again at each
  // call.
  entries_.emplace();
  try {
    const auto json = nlohmann::json::parse(Files().ReadData(kStoreFile).value_or("{}"));
    for (const auto& [key, value] : json.items()) {
      // The type in the file decides the type of the entry, and Get gives its default for another
      // one: 3 is an int, 3.0 a float. Values of other kinds are left out.
      if (value.is_string()) entries_->emplace(key, value.get<std::string>());
      if (value.is_number_integer()) entries_->emplace(key, value.get<int>());
      if (value.is_number_float()) entries_->emplace(key, value.get<float>());
    }
  } catch (const std::exception& error) {
    LogError(fmt::format("The stored preferences are lost: {}", error.what()));
  }
  return *entries_;
}

void KeyValueStore::Remove(std::string_view key) {
  const auto found = Entries().find(key);
  if (found != Entries().end()) Entries().erase(found);
}

void KeyValueStore::Flush() {
  nlohmann::json json = nlohmann::json::object();
  for (const auto& [key, value] : Entries()) std::visit([&](const auto& data) { json[key] = data; }, value);
  try {
    // Text that isn't valid UTF-8 gets replacement characters, where dump would otherwise throw
    // and nothing would be saved.
    Files().WriteData(kStoreFile, json.dump(2, ' ', false, nlohmann::json::error_handler_t::replace));
  } catch (const std::exception& error) {
    LogError(fmt::format("The preferences can't be saved, so they hold until the client ends: {}", error.what()));
  }
}

}  // namespace Engine
