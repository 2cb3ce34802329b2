#pragma once
#include "core/Singleton.h"

#include <map>
#include <string>
#include <string_view>
#include <vector>

enum class Langauge { Korean = 1, English = 2 };
template <>
struct TypeFor<Langauge> {
  static const Type type;
};

struct StringPair {
  std::string keyString;
  std::string valueStringForKorean;
  std::string valueStringForEnglish;
  static const Type type;
};

// Texts by key in one of two languages, given in a scene. The first table stays over all scenes; later ones go.
class StringTable : public SingletonComponent<StringTable> {
 public:
  Langauge langaugeMode = Langauge::Korean;
  std::vector<StringPair> stringPairList;

  // Null for a key that isn't there.
  const std::string* GetString(std::string_view key) const;

  static ComponentParts Parts();
  void OnCreated() override;
  void OnStarted() override;

 private:
  std::map<std::string, StringPair, std::less<>> pairs_;
};
