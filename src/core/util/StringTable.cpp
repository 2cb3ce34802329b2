/*
 * Keeps texts by key and gives out the one in the current language. The scene's list is copied
 * into a map when the component starts, so a lookup before that finds nothing, and later changes
 * to the list don't reach it.
 */
#include "core/util/StringTable.h"

static constexpr Enumerator languages[] = {{"Korean", 1}, {"English", 2}};
constinit const Type TypeFor<Langauge>::type = EnumType<Langauge>(languages);

static constexpr Member pairMembers[] = MEMBERS(StringPair, keyString, valueStringForKorean, valueStringForEnglish);
constinit const Type StringPair::type = StructType<StringPair>(pairMembers);

ComponentParts StringTable::Parts() {
  static constexpr Member fields[] = MEMBERS(StringTable, langaugeMode, stringPairList);
  return {.fields = fields};
}

void StringTable::OnCreated() {
  // A table is there already: this one goes with its whole object and leaves the shared instance
  // as it was.
  if (Instance()) {
    Destroy(Host());
    return;
  }
  instance_ = this;
  KeepAcrossScenes(Host());
}

void StringTable::OnStarted() {
  // Of two pairs with the same key, the later one wins.
  for (const StringPair& pair : stringPairList) pairs_.insert_or_assign(pair.keyString, pair);
}

const std::string* StringTable::GetString(std::string_view key) const {
  const auto found = pairs_.find(key);
  if (found == pairs_.end()) return nullptr;
  // The language is read at each call, so a switch shows at the next lookup.
  return langaugeMode == Langauge::English ? &found->second.valueStringForEnglish : &found->second.valueStringForKorean;
}
