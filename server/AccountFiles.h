#pragma once
#include "protocol/Classes.h"
#include "protocol/PlayerState.h"
#include "rpc/encoding/BasicStream.h"

#include <cstdio>
#include <map>
#include <memory>
#include <string>
#include <vector>

// Keeps the characters of each account in a file of its own.
class AccountFiles {
 public:
  using Characters = std::vector<std::shared_ptr<const Database::game::GameTables>>;

  // Nothing is kept in an empty folder, nor in one that another server uses. Throws where there can't be such a folder.
  explicit AccountFiles(std::string folder);

  // By the names of the accounts. What makes no sense is put aside.
  std::map<std::string, Characters> ReadAll();
  void Write(const std::string& account, const Characters& characters);
  void Rename(const std::string& account, const std::string& name);

  const std::string& Warning() const { return warning_; }  // for whoever runs the server; else empty

 private:
  std::string PathOf(const std::string& account) const;
  Characters Read(const std::string& path);
  void TakeOver();

  std::string folder_, warning_;
  std::unique_ptr<std::FILE, int (*)(std::FILE*)> lock_{nullptr, std::fclose};
  const RpcInternal::ClassRegistry classes_{ProtocolClasses()};
  RpcInternal::StreamContext context_{classes_};
};
