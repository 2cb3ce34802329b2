/*
 * Turns changes of the player's state into lit badges. Notify picks the rules that a change
 * concerns; Run switches a rule's badges off, lets the rule light them or list ids, and then
 * compares those ids with what the device remembers as looked at. SaveNewContentsCondition adds to
 * that memory and judges its one badge anew from the ids of the last run. Listeners are called
 * after the badges are settled.
 */
#include "player/badges/Badges.h"

#include "base/Numbers.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/Log.h"
#include "engine/Storage.h"
#include "player/MonsterHunt.h"
#include "protocol/Characters.h"
#include "tables/ContentsManagerTable.h"

#include <algorithm>

namespace {

// A row's place is the badge's number, since both come from the same list; NameOf relies on that.
constexpr Enumerator badgeNames[] = {
#define ROW(Name) {#Name, static_cast<std::int64_t>(ContentsConditionsAttrib::Name)},
    FOR_EACH_BADGE(ROW)
#undef ROW
};

std::string_view NameOf(ContentsConditionsAttrib badge) { return badgeNames[static_cast<std::size_t>(badge)].name; }

// Pieces from which no number can be read are skipped. The last piece has no comma after it, so
// both ends are held to the text's size: ",3,7" gives 3 and 7.
std::vector<int> ReadIds(std::string_view text) {
  std::vector<int> ids;
  while (!text.empty()) {
    const std::size_t end = std::min(text.find(','), text.size());
    if (const auto id = Numbers::Read<int>(text.substr(0, end))) ids.push_back(*id);
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return ids;
}

template <class Records, class Key>
const typename Records::mapped_type* FindRecord(const Records& records, Key key) {
  const auto found = records.find(key);
  return found == records.end() ? nullptr : &found->second;
}

}  // namespace

constinit const Type TypeFor<ContentsConditionsAttrib>::type = EnumType<ContentsConditionsAttrib>(badgeNames);

void Badges::Notify(const DataManager::ChangedNames& modifiedDataTypes) {
  const auto& player = Global::DataManager()->GameDataTable();
  // A state that is gone locks to null, so a new one at the same address isn't taken for it.
  const bool isOther = player_.lock() != player;  // a delta doesn't name lists that have no rows
  player_ = player;
  for (const BadgeRule& rule : BadgeRules()) {
    const bool isConcerned = std::ranges::find_first_of(rule.tables, modifiedDataTypes) != rule.tables.end();
    if (isOther || rule.tables.empty() || isConcerned) Run(rule);
  }
  OnNotify();
}

void Badges::Refresh(FindBadges* rule) { Run(*std::ranges::find(BadgeRules(), rule, &BadgeRule::find)); }

void Badges::Run(const BadgeRule& rule) {
  const auto switchOff = [&] {
    for (const auto badge : rule.badges) {
      state_.lit.reset(static_cast<std::size_t>(badge));
      state_.open.erase(badge);
    }
  };
  // Done before the checks, so that a sign-out or a content that got locked leaves nothing lit
  // from the last run.
  switchOff();
  const auto player = Global::DataManager()->GameDataTable();
  if (!player || (rule.content && !CheckContentsManager(rule.content))) return;
  try {
    if (rule.find) {
      rule.find(*player, state_);
    } else {
      // An empty list is enough for HasNew: it lights the badge until an id is remembered for it,
      // such as -1.
      for (const auto badge : rule.badges) state_.open[badge];
    }
    for (const auto badge : rule.badges) {
      if (HasNew(badge)) state_.Light(badge);
    }
  } catch (const std::exception& error) {
    LogError(fmt::format("The badge {} and its like stay off: {}", NameOf(rule.badges[0]), error.what()));
    switchOff();
  }
}

bool Badges::HasNew(ContentsConditionsAttrib badge) const {
  const std::vector<int>* const open = FindRecord(state_.open, badge);
  if (!open) return false;
  const auto looked = LoadContentsOpenCondition(badge);
  if (!looked) return true;
  std::vector<int> seen = ReadIds(*looked);
  std::ranges::sort(seen);
  // With 3 and 5 open, a remembered ",3" leaves 5 over and the badge is new; ",3,5" leaves
  // nothing. The ids are sorted for the binary search, as they are kept in the order of looking.
  return !seen.empty() && !std::ranges::all_of(*open, [&](int id) { return std::ranges::binary_search(seen, id); });
}

void Badges::OnNotify() const {
  try {
    changed_();
  } catch (const std::exception& error) {
    LogError(fmt::format("Not everybody heard of the new badges: {}", error.what()));
  }
}

const CharacterEquipmentNotify* Badges::GetCharacterEquipmentNotify(std::int64_t uid) const {
  return FindRecord(state_.equipment, uid);
}

const CompanionNotify* Badges::GetCompanionNotify(int characterid) const {
  return FindRecord(state_.companions, characterid);
}

std::optional<std::string> Badges::LoadContentsOpenCondition(ContentsConditionsAttrib badge) {
  const std::string key = KeyOfCharacter(NameOf(badge));
  if (!Preferences().Has(key)) return std::nullopt;
  return Preferences().Get<std::string>(key);
}

bool Badges::IsNew(ContentsConditionsAttrib badge, int value) {
  return std::ranges::count(ReadIds(LoadContentsOpenCondition(badge).value_or("")), value) == 0;
}

// An id that is already remembered changes nothing and tells nobody. Else the text grows by a
// comma and the id: from nothing to ",3", then ",3,7".
void Badges::SaveNewContentsCondition(ContentsConditionsAttrib badge, int value) {
  const std::string looked = LoadContentsOpenCondition(badge).value_or("");
  if (std::ranges::count(ReadIds(looked), value)) return;
  Preferences().Set(KeyOfCharacter(NameOf(badge)), fmt::format("{},{}", looked, value));
  Preferences().Flush();
  // One new stage is enough to look at: the badge comes back with the next change.
  const bool isLit = badge != ContentsConditionsAttrib::new_campaign && HasNew(badge);
  state_.lit.set(static_cast<std::size_t>(badge), isLit);
  OnNotify();
}

bool Badges::CheckContentsManager(int contentsManagerIndex) {
  using TBL::ContentsManagerTable::ContentsManager;
  enum OpenCondition { kStage = 1, kLevel = 2, kChapter = 3 };
  // A table without rows closes every content, while a row missing from a filled table leaves its
  // content open.
  if (ContentsManager::Count() == 0) return false;
  const auto content = ContentsManager::Find(contentsManagerIndex);
  if (!content) return true;
  if (content->DevLock) return false;
  const int value = content->OpenCondtionValue;
  switch (content->OpenCondtionType) {
    case kStage:
      return !TBL::HuntTable::MonsterHunt::Find(value) || IsStageCleared(value);
    case kLevel:
      return Global::DataManager()->GameDataTable()->m_t_character->level >= value;
    case kChapter: {
      const auto* const boss = FindChapterBoss(value);
      // A chapter's condition counts in the release configuration; in others the content is open
      // at once.
      const bool isRelease = Global::GameManager()->Setting()->buildConfig == BuildConfig::RELEASE;
      return !boss || !isRelease || IsStageCleared(boss->HuntGroup);
    }
    default:
      return true;
  }
}

std::vector<std::string> BadgeChanges(const BadgeSet& before, const BadgeSet& after) {
  std::vector<std::string> changes;
  for (const Enumerator& badge : badgeNames) {
    const auto place = static_cast<std::size_t>(badge.value);
    if (before[place] == after[place]) continue;
    changes.push_back(fmt::format("badge {} {}", badge.name, after[place] ? "lit" : "cleared"));
  }
  return changes;
}

// Characters on one device are kept apart by nick name and character id. A change to this form or
// to a badge's name loses sight of what was stored under the old key.
std::string KeyOfCharacter(std::string_view name) {
  const auto& player = *Global::DataManager()->GameDataTable();
  return fmt::format("{}/{}/{}", player.nick_name, player.m_t_character->character_id, name);
}
