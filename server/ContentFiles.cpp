/*
 * Turns folders of source files into bundles on the disk. ReadAsset makes one entry of a file;
 * PackFiles, PackResources and PackBuiltIn gather entries from whole folders and pack them, and
 * WriteFolder writes packed bundles together with a manifest of their hashes. PackContent drives
 * them: it writes the built-in bundle at once, but holds the served ones in memory until all are
 * packed, since the list of sizes needs them and both platforms get the same bytes. A file that
 * can't be read or written ends the run with an exception.
 */
#include "server/ContentFiles.h"

#include "engine/animation/AnimatorController.h"
#include "engine/assets/Bundle.h"
#include "engine/assets/Glb.h"

#include <algorithm>
#include <fmt/format.h>
#include <fstream>
#include <map>

namespace fs = std::filesystem;
using Engine::Bundle;

namespace {

using Bundles = std::map<std::string, std::string>;  // by name

std::string ReadFile(const fs::path& path) {
  std::ifstream file(path, std::ios::binary);
  // These iterators take bytes straight from the buffer and leave the stream's state alone, so
  // reaching the end is no failure, and the check below tells whether the file was opened. An
  // empty file gives an empty string.
  std::string bytes(std::istreambuf_iterator<char>(file), {});
  if (!file) throw std::runtime_error(fmt::format("{} can't be read", path.string()));
  return bytes;
}

void WriteFile(const fs::path& path, const std::string& bytes) {
  fs::create_directories(path.parent_path());
  std::ofstream file(path, std::ios::binary);
  file << bytes;
  // Closing writes out what is still buffered, so the check after it also notices a failure of the
  // last bytes, as on a full disk.
  file.close();
  if (!file) throw std::runtime_error(fmt::format("{} can't be written", path.string()));
}

// In the order of their names; none where there is no such folder.
std::vector<fs::path> FilesBelow(const fs::path& folder) {
  std::vector<fs::path> files;
  if (!fs::exists(folder)) return files;
  for (const auto& entry : fs::recursive_directory_iterator(folder)) {
    if (entry.is_regular_file()) files.push_back(entry.path());
  }
  // A directory is walked in no particular order. Sorting gives the entries of a bundle the same
  // order on every machine.
  std::ranges::sort(files);
  return files;
}

// A model has a mesh; a file of clips only has the bones that they move.
Bundle::Kind KindOfModel(std::string_view glb) {
  return Engine::GlbFile(glb).document.contains("meshes") ? Bundle::Model : Bundle::Motions;
}

// A controller names those that it is like by their path in `resources`.
std::string JoinController(const fs::path& file, const fs::path& resources) {
  // A controller writes such a path without folder or extension: "Units/Base" is read from
  // resources/Units/Base.animator.
  const auto read = [&](std::string_view path) { return ReadFile(resources / (std::string(path) + ".animator")); };
  return Engine::AnimatorController::Join(file.string(), ReadFile(file), read);
}

}  // namespace

Bundle::Entry ReadAsset(const std::string& name, const fs::path& file, const fs::path& resources) {
  const std::string extension = file.extension();
  // Controllers leave early because JoinController reads the file itself and joins in those that
  // it names.
  if (extension == ".animator") return {name, Bundle::Controller, JoinController(file, resources)};
  std::string bytes = ReadFile(file);
  // The kind must be settled before the bytes are moved away below, since a .glb is told apart by
  // its content. Extensions are compared with their case.
  const Bundle::Kind kind = extension == ".json"    ? Bundle::Template
                            : extension == ".png"   ? Bundle::Texture
                            : extension == ".ogg"   ? Bundle::Sound
                            : extension == ".mixer" ? Bundle::Mixer
                            : extension == ".glb"   ? KindOfModel(bytes)
                                                    : Bundle::Text;
  return {name, kind, std::move(bytes)};
}

namespace {

std::string PackFiles(const fs::path& folder) {
  std::vector<Bundle::Entry> entries;
  for (const fs::path& file : FilesBelow(folder)) entries.push_back(ReadAsset(file.stem(), file));
  return Bundle::Pack(entries);
}

// The layouts of pages and widgets are downloaded; all others are part of the client.
bool IsDownloaded(const fs::path& layout) {
  // Only the folder right above the file counts: layouts/Pages/Login.json is downloaded,
  // layouts/Pages/Parts/Login.json is built in.
  const fs::path folder = layout.parent_path().filename();
  return folder == "Pages" || folder == "Widgets";
}

// A bundle for each folder that holds files itself: Pages/Login.json lies in resources/pages. The layouts of pages and
// widgets lie there too.
Bundles PackResources(const fs::path& resources, const fs::path& layouts) {
  std::map<std::string, std::vector<Bundle::Entry>> entries;
  for (const fs::path& folder : {resources, layouts}) {
    for (const fs::path& file : FilesBelow(folder)) {
      if (folder == layouts && !IsDownloaded(file)) continue;
      // Both folders are replaced by "resources", so resources/Pages/Icon.png and
      // layouts/Pages/Login.json end up in the same bundle, "resources/pages".
      std::string name = fs::path("resources") / file.parent_path().lexically_relative(folder);
      // A file directly in the folder has the relative path ".", which makes "resources/."; this
      // cuts it to "resources".
      if (name.ends_with("/.")) name.resize(name.size() - 2);
      // std::tolower is undefined for negative values, which a plain char may have; hence the
      // unsigned char.
      std::ranges::transform(name, name.begin(), [](unsigned char letter) { return std::tolower(letter); });
      entries[name].push_back(ReadAsset(file.stem(), file, resources));
    }
  }
  Bundles bundles;
  for (const auto& [name, assets] : entries) bundles.emplace(name, Bundle::Pack(assets, true));
  return bundles;
}

void WriteFolder(const fs::path& folder, const Bundles& bundles) {
  Engine::BundleManifest manifest;
  for (const auto& [name, bytes] : bundles) {
    WriteFile(folder / (name + ".bundle"), bytes);
    manifest.bundles.push_back({name, Engine::BundleHash(bytes)});
  }
  // The manifest is named after its folder, so Android_Hotfix holds Android_Hotfix.bundle. It is
  // written last and doesn't list itself.
  WriteFile(folder / (folder.filename().string() + ".bundle"),
            Bundle::Pack({{"ContentManifest", Bundle::Text, manifest.ToText()}}));
}

std::string PackBuiltIn(const fs::path& folder, const fs::path& layouts, const fs::path& tables) {
  std::vector<Bundle::Entry> entries;
  for (const fs::path& file : FilesBelow(layouts)) {
    if (!IsDownloaded(file)) entries.push_back(ReadAsset("layouts" / file.stem(), file));
  }
  for (const fs::path& file : FilesBelow(folder)) {
    // Names keep the path below the folder but lose the extension: builtin/Fonts/Main.txt becomes
    // "Fonts/Main".
    entries.push_back(ReadAsset(file.lexically_relative(folder).replace_extension(), file));
  }
  for (const fs::path& file : FilesBelow(tables)) {
    if (file.filename() != "LoginMessageTable") continue;
    // The language stays in the name, as in "ScriptTable/eng/LoginMessageTable", which keeps the
    // tables of all languages apart in one bundle.
    entries.push_back(ReadAsset("ScriptTable" / file.lexically_relative(tables), file));
  }
  return Bundle::Pack(entries);
}

}  // namespace

void PackContent(const fs::path& content, const fs::path& tables, const fs::path& target) {
  // Bundles of an earlier run would otherwise stay and be served after their source folder is
  // gone.
  fs::remove_all(target / "server");
  WriteFile(target / "builtin", PackBuiltIn(content / "builtin", content / "layouts", tables));
  // The keys are what follows the platform in a folder's name: "" becomes Android, "_Table/eng"
  // becomes Android_Table/eng.
  std::map<std::string, Bundles> folders;
  folders[""] = PackResources(content / "resources", content / "layouts");
  folders["_Hotfix"].emplace("hotfix", PackFiles(content / "hotfix"));
  // Unlike FilesBelow, this throws when the folder doesn't exist.
  for (const auto& language : fs::directory_iterator(tables)) {
    if (!language.is_directory()) continue;
    folders["_Table/" + language.path().filename().string()].emplace("table-bundle", PackFiles(language));
  }
  std::map<std::string, std::size_t> sizes;  // the largest of each name
  for (const auto& [folder, bundles] : folders) {
    // Each language has a "table-bundle", but the list has one line for a name: sizes of 300 and
    // 500 give 500. A new name starts at 0.
    for (const auto& [name, bytes] : bundles) sizes[name] = std::max(sizes[name], bytes.size());
  }
  std::string sizeList;
  for (const auto& [name, size] : sizes) sizeList += fmt::format("{}\t{}\n", name, size);
  for (const std::string platform : {"Android", "iOS"}) {
    for (const auto& [folder, bundles] : folders) WriteFolder(target / "server" / (platform + folder), bundles);
    // This one list covers the hotfix and table folders too, and has no .bundle at its end because
    // it isn't a bundle.
    WriteFile(target / "server" / platform / "bundlesizeinfo", sizeList);
  }
  if (fs::exists(content / "notice.txt")) WriteFile(target / "server/notice.txt", ReadFile(content / "notice.txt"));
}
