#pragma once
#include "core/AssetBundleManager.h"
#include "core/Global.h"
#include "engine/World.h"
#include "server/ContentFiles.h"
#include "tables/TableText.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <thread>

// Content from the disk that a client without a server takes for downloaded: for tests, and for tools that draw.

// All tables, those too that otherwise come from the game server. `content` is the made one.
inline void ReadAllTables(const std::filesystem::path& content, std::string_view language = "eng") {
  for (const TableFile* file : AllTableFiles()) {
    std::ifstream source(content / "tables" / fmt::format("{}.json", file->name), std::ios::binary);
    const std::string text(std::istreambuf_iterator<char>(source), {});
    if (source) ReadTableFile(*file, PackTableText(*file, text, language));
  }
}

// `folder` as assets name it: "Monsters/ReefCrab".
inline void AddBundle(const std::string& folder, const std::vector<Engine::Bundle::Entry>& entries) {
  const std::string bytes = Engine::Bundle::Pack(entries);
  std::string name = "resources/" + folder;
  std::ranges::transform(name, name.begin(), [](unsigned char letter) { return std::tolower(letter); });
  const Tolvane::Resource::AssetInfo info{"local/" + name, Engine::BundleHash(bytes)};
  const std::filesystem::path kept =
      Engine::BundleCache{.folder = Engine::Files().dataFolder + "/bundles"}.FileOf(info.url, info.hash);
  std::filesystem::create_directories(kept.parent_path());
  std::ofstream(kept, std::ios::binary) << bytes;
  auto& loader = Global::AssetBundleManager()->Loader();
  const auto request = loader.Request(info);
  while (request->keepWaiting()) std::this_thread::yield();
  if (!request->Error().empty()) throw std::runtime_error(request->Error());
  loader.Add(name, info, *request);
}

// A folder of the content's resources. Without looks: only models and templates.
inline void AddContentFolder(const std::filesystem::path& resources, const std::string& folder, bool withLooks = true) {
  std::vector<Engine::Bundle::Entry> entries;
  for (const auto& file : std::filesystem::directory_iterator(resources / folder)) {
    const std::string extension = file.path().extension();
    if (!file.is_regular_file() || (!withLooks && extension != ".json" && extension != ".glb")) continue;
    entries.push_back(ReadAsset(file.path().stem(), file.path(), resources));
  }
  if (!entries.empty()) AddBundle(folder, entries);
}

inline void AddAllContent(const std::filesystem::path& resources) {
  std::vector<std::filesystem::path> folders;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(resources)) {
    if (entry.is_directory()) folders.push_back(entry.path());
  }
  for (const auto& folder : folders) {
    AddContentFolder(resources, std::filesystem::relative(folder, resources).string());
  }
}

// What is built into the program, with all layouts, since nothing is downloaded. `content` is the made one.
inline std::unique_ptr<Engine::Bundle> PackBuiltIn(const std::filesystem::path& content,
                                                   std::vector<Engine::Bundle::Entry> entries = {}) {
  namespace fs = std::filesystem;
  for (const auto& file : fs::recursive_directory_iterator(content / "layouts")) {
    if (file.is_regular_file()) entries.push_back(ReadAsset("layouts/" + file.path().stem().string(), file.path()));
  }
  for (const auto& file : fs::recursive_directory_iterator(content / "builtin")) {
    if (!file.is_regular_file()) continue;
    const fs::path name = fs::relative(file.path(), content / "builtin").replace_extension();
    entries.push_back(ReadAsset(name.string(), file.path()));
  }
  return std::make_unique<Engine::Bundle>(Engine::Bundle::Pack(entries));
}
