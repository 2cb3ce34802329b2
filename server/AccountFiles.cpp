/*
 * Reads and writes the characters of accounts as packed files, one for each account name, in a
 * folder that one server holds at a time. The constructor moves an older single file into the
 * folder and takes the lock; ReadAll then loads what is there, and Write and Rename keep it up to
 * date. An empty folder_ is the sign that nothing is kept: the constructor clears it when it can't
 * get the lock, and those three methods then do nothing.
 */
#include "server/AccountFiles.h"

#include "base/Bzip2.h"
#include "engine/Storage.h"
#include "protocol/Characters.h"
#include "protocol/Containers.h"
#include "protocol/PlayerState.h"

#include <charconv>
#include <filesystem>
#include <fmt/format.h>
#include <sys/file.h>
#include <system_error>

using Database::game::GameTables;
namespace fs = std::filesystem;

static constexpr std::size_t kLargestFile = 64 << 20;
// For std::filesystem a name whose only dot comes first has no extension, so ReadAll must leave
// this file out by its name.
static constexpr std::string_view kLock = ".lock";

// Names come from outside: only plain letters and digits stand for themselves. "%" is the account without a name.
static std::string FileOf(const std::string& account) {
  // "a b.c" becomes "a%20b%2ec": with dots and slashes encoded, a name can't lead out of the
  // folder, nor look like the lock or like a file put aside.
  std::string file = account.empty() ? "%" : "";
  for (const char letter : account) {
    // A negative char is undefined for isalnum, and would be printed with a sign instead of as two
    // digits.
    const auto byte = static_cast<unsigned char>(letter);
    std::isalnum(byte) ? file += letter : file += fmt::format("%{:02x}", byte);
  }
  return file;
}

static std::string AccountOf(const std::string& file) {
  std::string account;
  for (std::size_t i = 0; i < file.size(); ++i) {
    int byte = file[i];
    // In "%20" the two digits give 32, a space. A lone "%" has none after it, so it adds nothing
    // and gives the empty name.
    if (byte == '%' && i + 2 < file.size()) {
      std::from_chars(&file[i + 1], &file[i + 3], byte, 16);
      i += 2;
    }
    if (byte != '%') account += static_cast<char>(byte);
  }
  return account;
}

AccountFiles::AccountFiles(std::string folder) : folder_(std::move(folder)) {
  if (folder_.empty()) return;
  // This comes before create_directories, which fails where a plain file has that path.
  TakeOver();
  fs::create_directories(folder_);
  // Two servers would each undo what the other writes.
  const std::string lock = fs::path(folder_) / kLock;
  lock_.reset(std::fopen(lock.c_str(), "we"));
  if (!lock_) throw std::system_error(errno, std::generic_category(), lock);
  // The lock lasts as long as lock_ is open, thus as long as this object. LOCK_NB returns at once
  // instead of waiting for the other server to end.
  if (flock(fileno(lock_.get()), LOCK_EX | LOCK_NB) == 0) return;
  warning_ = fmt::format("Another server uses the accounts in {}. This one has new accounts, which aren't kept.",
                         std::exchange(folder_, ""));
}

// A single file in place of the folder is older than accounts with names: it belongs to the first who signs in.
void AccountFiles::TakeOver() {
  if (!fs::is_regular_file(folder_)) return;
  const std::string aside = folder_ + ".old";
  fs::rename(folder_, aside);
  fs::create_directories(folder_);
  fs::rename(aside, PathOf(""));
}

std::string AccountFiles::PathOf(const std::string& account) const { return fs::path(folder_) / FileOf(account); }

std::map<std::string, AccountFiles::Characters> AccountFiles::ReadAll() {
  std::map<std::string, Characters> all;
  if (folder_.empty()) return all;
  // The files are listed first, because damaged ones are renamed below, and a running iterator may
  // or may not show the new names.
  std::vector<fs::path> files;
  for (const auto& entry : fs::directory_iterator(folder_)) {
    const fs::path& file = entry.path();
    if (entry.is_regular_file() && file.filename() != kLock && !file.has_extension()) files.push_back(file);
  }
  for (const fs::path& file : files) {
    try {
      all.emplace(AccountOf(file.filename()), Read(file));
    } catch (const std::exception& error) {
      std::string aside = file.string() + ".damaged";
      for (int more = 2; fs::exists(aside); ++more) aside = fmt::format("{}.damaged{}", file.string(), more);
      fs::rename(file, aside);
      warning_ = fmt::format("The account in {} can't be read ({}). It begins anew, and the old file is now {}.",
                             file.string(), error.what(), aside);
    }
  }
  return all;
}

AccountFiles::Characters AccountFiles::Read(const std::string& path) {
  const Engine::Storage storage{.contentFolder = {}, .dataFolder = fs::absolute(folder_)};
  const auto packed = storage.ReadData(fs::path(path).filename().string());
  if (!packed) throw std::runtime_error("it is no file");
  std::vector<std::uint8_t> bytes = Bzip2::Decompress(ToBytes(*packed), kLargestFile);
  RpcInternal::BasicStream stream(context_, Rpc::Util::Encoding_1_0, bytes);
  std::vector<std::shared_ptr<GameTables>> all;
  stream.Read(all);
  stream.readPendingObjects();
  for (const auto& tables : all) {
    if (!tables || !tables->m_t_character) throw DataError("a character is missing");
    // A negative number becomes a huge one here, so that the one comparison below catches it too.
    const auto worn = static_cast<std::size_t>(tables->m_t_character->equip_group_uid);
    if (worn >= tables->m_t_equip_preset_List.size()) throw DataError("what a character wears is missing");
    ArrangeContainer(*tables);
  }
  return {all.begin(), all.end()};
}

void AccountFiles::Write(const std::string& account, const Characters& characters) {
  if (folder_.empty()) return;
  std::vector<std::shared_ptr<GameTables>> all;
  for (const auto& tables : characters) all.push_back(std::const_pointer_cast<GameTables>(tables));
  RpcInternal::BasicStream stream(context_, Rpc::Util::Encoding_1_0);
  stream.Write(all);
  stream.writePendingObjects();
  const Engine::Storage storage{.contentFolder = {}, .dataFolder = fs::absolute(folder_)};
  storage.WriteData(FileOf(account), ToText(Bzip2::Compress(stream.Bytes())));
}

void AccountFiles::Rename(const std::string& account, const std::string& name) {
  if (!folder_.empty() && fs::exists(PathOf(account))) fs::rename(PathOf(account), PathOf(name));
}
