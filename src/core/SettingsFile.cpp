/*
 * Keeps settings as text: the first line is a version number, and each line after it is one value.
 * Read takes the values only if that number equals the expected version; otherwise the result is
 * false as a bool and holds no lines. Standard exceptions from the storage end here in the log.
 */
#include "core/SettingsFile.h"

#include "engine/Log.h"
#include "engine/Storage.h"

#include <algorithm>
#include <sstream>

bool SettingsFile::Values::IsTrue(std::size_t index) const {
  constexpr std::string_view yes = "true";
  // Setting bit 0x20 turns 'T' (0x54) into 't' (0x74), so "TRUE" and "True" count too, while
  // "true1" fails by its length.
  return std::ranges::equal((*this)[index], yes, [](char a, char b) { return (a | 0x20) == b; });
}

SettingsFile::Values SettingsFile::Read() const {
  Values values;
  try {
    const auto text = Engine::Files().ReadData(name);
    std::istringstream lines(text.value_or(""));
    std::string line;
    std::getline(lines, line);
    const auto found = Numbers::Read<int>(line);
    // A file that doesn't exist gives no text and isn't logged as damage.
    if (text && !found) Engine::LogError(fmt::format("{} is damaged, so the defaults hold.", name));
    values.isOurs = found == version;
    while (values.isOurs && std::getline(lines, line)) values.lines.emplace_back(Numbers::Trim(line));
  } catch (const std::exception& error) {
    Engine::LogError(fmt::format("{} can't be read, so the defaults hold: {}", name, error.what()));
  }
  return values;
}

void SettingsFile::WriteLines(const std::vector<std::string>& lines) const {
  try {
    Engine::Files().WriteData(name, fmt::format("{}\n{}\n", version, fmt::join(lines, "\n")));
  } catch (const std::exception& error) {
    Engine::LogError(fmt::format("{} can't be saved, so it holds until the client ends: {}", name, error.what()));
  }
}
