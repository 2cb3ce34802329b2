#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

namespace Engine {

// The files of the game: its content, which is only read, and the folder where it keeps its own data on the device.
// File names are relative to their folder and can't leave it.
class Storage {
 public:
  std::string contentFolder;
  std::string dataFolder;

  // None where there is no such file; an exception where it can't be read.
  std::optional<std::string> ReadContent(std::string_view name) const { return Read(contentFolder, name); }
  std::optional<std::string> ReadData(std::string_view name) const { return Read(dataFolder, name); }
  // A crash leaves the old file or the new one.
  void WriteData(std::string_view name, std::string_view text) const;

 private:
  static std::optional<std::string> Read(const std::string& folder, std::string_view name);
};

Storage& Files();

// Small values by name that outlive the run. They are written by Flush alone.
class KeyValueStore {
 public:
  using Entry = std::variant<std::string, int, float>;

  template <class T>
  T Get(std::string_view key, T otherwise = {}) {
    const auto found = Entries().find(key);
    const T* value = found == Entries().end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : otherwise;
  }
  bool Has(std::string_view key) { return Entries().contains(key); }
  void Set(std::string key, Entry value) { Entries().insert_or_assign(std::move(key), std::move(value)); }
  void Remove(std::string_view key);
  void Flush();

 private:
  std::map<std::string, Entry, std::less<>>& Entries();  // reads the file at the first use

  std::optional<std::map<std::string, Entry, std::less<>>> entries_;
};

KeyValueStore& Preferences();

}  // namespace Engine
