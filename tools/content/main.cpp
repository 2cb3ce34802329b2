/*
 * Command line tool that turns table texts into the client's data files and prints such files as
 * JSON. Run picks the command by its name and the number of arguments. Which tables a file holds
 * follows from its name alone, through FileNamed, so a misnamed file is refused. Failures travel
 * as exceptions up to main, which prints them and returns 1.
 */
#include "server/ContentFiles.h"
#include "tables/TableText.h"

#include <algorithm>
#include <filesystem>
#include <fmt/format.h>
#include <fstream>
#include <iterator>

namespace fs = std::filesystem;

namespace {

constexpr const char* kUsage =
    "content show FILE [ROW]              prints a data file's rows as JSON, one a line, by ascending key\n"
    "content pack SOURCE FILE [LANGUAGE]  makes a data file from its text\n"
    "content build SOURCES TARGET         makes all data files in all languages, and checks their ids\n"
    "content bundle CONTENT TABLES TARGET makes the files of a content server, and what is part of the program\n"
    "The name of FILE says which tables it holds.\n";

std::string ReadFile(const fs::path& path) {
  std::ifstream file(path, std::ios::binary);
  std::string text(std::istreambuf_iterator<char>(file), {});
  // The iterators read the buffer directly and leave the stream's state alone, so reaching the end
  // doesn't count as a failure here. Folders are checked separately because some platforms let
  // them be opened. An empty file gives an empty text.
  if (!file || fs::is_directory(path)) throw std::runtime_error(fmt::format("{} can't be read", path.string()));
  return text;
}

void WriteFile(const fs::path& path, ByteSpan bytes) {
  if (path.has_parent_path()) fs::create_directories(path.parent_path());
  std::ofstream file(path, std::ios::binary);
  file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
  // Closing flushes what is still buffered, so a full disk shows up in the check below.
  file.close();
  if (!file) throw std::runtime_error(fmt::format("{} can't be written", path.string()));
}

const TableFile& FileNamed(const fs::path& path) {
  // The extension doesn't matter: both "MessageTable" and "MessageTable.json" lead to
  // MessageTable.
  const TableFile* file = FindTableFile(path.stem().string());
  if (!file) throw std::runtime_error(fmt::format("there is no data file called {}", path.stem().string()));
  return *file;
}

void Show(const fs::path& path, std::string_view row) {
  const TableFile& file = FileNamed(path);
  if (!row.empty() && std::ranges::find(file.rowClasses, row, &RowClass::name) == file.rowClasses.end()) {
    throw std::runtime_error(fmt::format("{} has no rows called {}", file.name, row));
  }
  ReadTableFile(file, ToBytes(ReadFile(path)));
  for (const std::string& line : TableRowsAsText(file, row)) fmt::print("{}\n", line);
}

std::vector<std::uint8_t> Pack(const fs::path& source, const TableFile& file, std::string_view language) {
  try {
    return PackTableText(file, ReadFile(source), language);
  } catch (const DataError& error) {
    // An error in the data doesn't say where the text came from, so the path is put in front.
    throw std::runtime_error(fmt::format("{}: {}", source.string(), error.what()));
  }
}

// A file without a source has no rows.
int Build(const fs::path& sources, const fs::path& target) {
  // Run for its exception only: a misspelled source would otherwise be passed over as a table
  // without rows. This happens before anything is written.
  for (const auto& entry : fs::directory_iterator(sources)) FileNamed(entry.path());
  std::size_t faults = 0;
  for (const std::string_view language : kLanguages) {
    for (const TableFile* file : AllTableFiles()) {
      const fs::path source = sources / fmt::format("{}.json", file->name);
      const auto bytes = fs::exists(source) ? Pack(source, *file, language) : PackTableText(*file, "{}", language);
      // Loads the packed bytes as the client would, which tests them and also fills the tables
      // that FindBrokenReferences looks through.
      ReadTableFile(*file, bytes);
      WriteFile(target / language / file->name, bytes);
    }
    // Once faults were found, later languages are still written but not checked, so that the same
    // lines aren't printed again.
    if (faults > 0) continue;  // the ids are the same in every language
    for (const std::string& line : FindBrokenReferences()) {
      fmt::print(stderr, "{}\n", line);
      ++faults;
    }
  }
  // Broken references don't stop the files from being written; they show only in the exit code and
  // on stderr.
  return faults == 0 ? 0 : 1;
}

int Run(const std::vector<std::string>& arguments) {
  const std::string command = arguments.empty() ? "" : arguments[0];
  const std::size_t count = arguments.size();
  // The count includes the command itself, so `show FILE` has two.
  if (command == "show" && (count == 2 || count == 3)) {
    Show(arguments[1], count == 3 ? arguments[2] : "");
  } else if (command == "pack" && (count == 3 || count == 4)) {
    // The target's name chooses the tables, so the source may be called anything.
    WriteFile(arguments[2], Pack(arguments[1], FileNamed(arguments[2]), count == 4 ? arguments[3] : "eng"));
  } else if (command == "build" && count == 3) {
    return Build(arguments[1], arguments[2]);
  } else if (command == "bundle" && count == 4) {
    PackContent(arguments[1], arguments[2], arguments[3]);
  } else {
    fmt::print(stderr, "{}", kUsage);
    return 1;
  }
  return 0;
}

}  // namespace

int main(int count, char** arguments) {
  try {
    return Run({arguments + 1, arguments + count});
  } catch (const std::exception& error) {
    fmt::print(stderr, "content: {}.\n", error.what());
    return 1;
  }
}
