#pragma once
#include <functional>
#include <string>
#include <string_view>

namespace RpcInternal::PropertyNames {

// A name that the run time knows. A '*' in it stands for any characters but blanks.
struct Name {
  std::string_view text;
  bool isDeprecated = false;
  std::string_view replacement{};  // of a deprecated one: its last part; empty for none
};

// All names of a scope, such as "Rpc", in the order in which they are tried; none for a scope of others. `visit`
// returns false to stop. The text lasts only as long as its call.
void ForEach(std::string_view scope, const std::function<bool(const Name&)>& visit);

// The scope that a name belongs to, whatever the case of its letters; empty for one of others.
std::string_view ScopeOf(std::string_view key);

// Which name a value is stored under, and what there is to warn of.
struct Verdict {
  std::string key;
  std::string warning;
};
Verdict Check(std::string_view key);

}  // namespace RpcInternal::PropertyNames
