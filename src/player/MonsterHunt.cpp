/*
 * Answers from the player's data and the hunt tables whether stages and chapters are cleared,
 * whether a stage can be started, and what to tell the player about it. A stage is cleared once
 * the player's list has a row for its HuntGroup, and a chapter once its boss stage is. IsPlayable
 * runs its checks in a fixed order and returns the first obstacle, so a caller learns of one
 * reason even where several hold. GetFieldinfo chooses a battle field by the game's day and night.
 */
#include "player/MonsterHunt.h"

#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/util/StringUtil.h"
#include "network/NetworkManager.h"
#include "player/OpeningHours.h"
#include "protocol/Characters.h"
#include "protocol/Collection.h"
#include "protocol/Containers.h"
#include "protocol/Player.h"
#include "tables/Messages.h"
#include "tables/TableIndex.h"

namespace {

using Row = TBL::HuntTable::MonsterHunt;

enum HuntSubType { kGeneral = 0, kChapterBoss = 2 };

std::shared_ptr<Database::game::t_dictionary_hunt> FindCleared(int huntGroup) {
  const auto& player = *Global::DataManager()->GameDataTable();
  return FindRow(player.m_t_dictionary_hunt_List, &Database::game::t_dictionary_hunt::hunt_group, huntGroup);
}

using Database::game::t_hunt_entry;

// How often the stage was played today.
int PlayedToday(const t_hunt_entry* entry) {
  // The count belongs to the date stored with it. A record from another day counts as 0, so
  // nothing has to be reset at midnight.
  return entry && entry->date == Global::NetworkManager()->Now().DayNumber() ? entry->count : 0;
}

}  // namespace

bool IsStageCleared(int huntGroup) { return FindCleared(huntGroup) != nullptr; }

const Row* FindChapterBoss(int chapterId) {
  const auto stages = TableIndex<&Row::ChapterID>::Find(chapterId);
  const auto boss = std::ranges::find(stages, kChapterBoss, &Row::Hunt_SubType);
  return boss == stages.end() ? nullptr : *boss;
}

bool IsChapterCleared(int chapterId) {
  const Row* const boss = FindChapterBoss(chapterId);
  // Without a boss stage there is nothing to clear, so the answer is false.
  return boss && IsStageCleared(boss->HuntGroup);
}

namespace UIExtension::Table::MonsterHunt {

HuntCondition ConditionFunction::IsPlayable(const Row& tbl_huntItem) {
  using enum HuntCondition;
  using TBL::HuntTable::ChapterInfo;
  // Debug builds skip all conditions, stamina and entries included.
  if (Global::GameManager()->Setting()->buildConfig == BuildConfig::DEBUG) return Playable;
  if (!CheckRelease(tbl_huntItem)) return NoRelease;
  const auto chapter =
      ChapterInfo::FindIf([&](const ChapterInfo& row) { return row.ChapterID == tbl_huntItem.ChapterID; });
  // For a stage whose chapter has no row, the release is the only condition; the checks below
  // aren't reached.
  if (!chapter) return Playable;
  if (CheckLevelLimit(tbl_huntItem)) return LevleLimit;
  // General stages can be played until they are cleared; the other subtypes can be repeated.
  if (tbl_huntItem.Hunt_SubType == kGeneral && IsStageCleared(tbl_huntItem.HuntGroup)) return OncePlayAble;
  // IsChapterCleared won't do here: it is false for a chapter without a boss stage, which would
  // lock this stage for good. Here a missing boss means that there is no condition.
  const Row* const boss = FindChapterBoss(chapter->Clear_ChapterID);
  if (boss && !IsStageCleared(boss->HuntGroup)) return NoClearChapterCondition;
  const auto& player = *Global::DataManager()->GameDataTable();
  // Exactly the needed stamina is enough.
  if (player.m_t_stamina->point < tbl_huntItem.Need_Stamina) return LowStamina;
  // A limit of 0 or less means that entries aren't limited.
  if (tbl_huntItem.Entry_limitation <= 0) return Playable;
  const auto entry = FindRow(player.m_t_hunt_entry_List, &t_hunt_entry::hunt_group, tbl_huntItem.HuntGroup);
  return CheckEntryLimit(entry.get(), tbl_huntItem.Entry_limitation) ? EntryLimit : Playable;
}

bool ConditionFunction::CheckEntryLimit(const t_hunt_entry* t_hunt_entry, int entryLimitation) {
  // With a limit of 3, a record of 3 from today uses the entries up, and one of 3 from yesterday
  // doesn't.
  return t_hunt_entry && PlayedToday(t_hunt_entry) >= entryLimitation;
}

bool ConditionFunction::CheckRelease(const Row& tbl_huntItem) {
  // A Clear_ID of 0 means that no stage has to come first. A stage other than a general one also
  // stays open once it has been cleared itself, whatever the state of the stage before it.
  return tbl_huntItem.Clear_ID == 0 ||
         (tbl_huntItem.Hunt_SubType != kGeneral && IsStageCleared(tbl_huntItem.HuntGroup)) ||
         IsStageCleared(tbl_huntItem.Clear_ID);
}

bool ConditionFunction::CheckLevelLimit(const Row& tbl_huntItem) {
  return Global::DataManager()->GameDataTable()->m_t_character->level < tbl_huntItem.LimitLV;
}

std::string MessageFunction::GetMessageReleaseLimit(const Row& tbl_huntItem) {
  using System::Linq::MessageExtentions;
  return tbl_huntItem.Hunt_Type != 0 ? MessageExtentions::UITextMessage(130210)
                                     : MessageExtentions::SystemMessage(11000184, "");
}

std::string MessageFunction::GetMessageLevelLimit(const Row& tbl_huntItem) {
  return StringUtil::Format(System::Linq::MessageExtentions::UITextMessage(130102), tbl_huntItem.LimitLV);
}

std::string MessageFunction::GetMessageEntryLimit(const t_hunt_entry* t_hunt_entry, int entryLimitation) {
  // The count may exceed the limit, so what is left is kept from going below 0: 4 entries of 3
  // show a red 0 and "/3".
  const int left = std::max(0, entryLimitation - PlayedToday(t_hunt_entry));
  const std::string number = left > 0 ? std::to_string(left) : "<color=red>0</color>";
  return fmt::format("({}/{})", number, entryLimitation);
}

int Function::GetClearPoint(const Row& tbl_huntItem) {
  // General stages report 0 points, even when they are cleared and have a record.
  const auto cleared = tbl_huntItem.Hunt_SubType == kGeneral ? nullptr : FindCleared(tbl_huntItem.HuntGroup);
  return cleared ? cleared->clear_point : 0;
}

}  // namespace UIExtension::Table::MonsterHunt

TBL::HuntTable::FieldInfo::Handle UIExtension::Table::FieldInfo::Function::GetFieldinfo(int AreaGroup) {
  using Field = TBL::HuntTable::FieldInfo;
  enum AreaType { kDay = 0, kNight = 1 };
  const int wanted = GameIsDayTime().isDay ? kDay : kNight;
  const auto fits = [&](const Field& row) { return row.AreaGroup == AreaGroup && row.AreaType == wanted; };
  // A row for the present time of day comes first. If the area has none, its first row of either
  // kind serves, so an area with a single field works by day and by night.
  const auto now = Field::FindIf(fits);
  return now ? now : Field::FindIf([&](const Field& row) { return row.AreaGroup == AreaGroup; });
}
