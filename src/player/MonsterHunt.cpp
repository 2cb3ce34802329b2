#include "player/MonsterHunt.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Characters.h"
#include "protocol/Collection.h"
#include "protocol/Containers.h"
#include "tables/TableIndex.h"

namespace {

using Row = TBL::HuntTable::MonsterHunt;

enum HuntSubType { kGeneral = 0, kChapterBoss = 2 };

std::shared_ptr<Database::game::t_dictionary_hunt> FindCleared(int huntGroup) {
  const auto& player = *Global::DataManager()->GameDataTable();
  return FindRow(player.m_t_dictionary_hunt_List, &Database::game::t_dictionary_hunt::hunt_group, huntGroup);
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
  return boss && IsStageCleared(boss->HuntGroup);
}

namespace UIExtension::Table::MonsterHunt {

bool ConditionFunction::CheckRelease(const Row& tbl_huntItem) {
  return tbl_huntItem.Clear_ID == 0 ||
         (tbl_huntItem.Hunt_SubType != kGeneral && IsStageCleared(tbl_huntItem.HuntGroup)) ||
         IsStageCleared(tbl_huntItem.Clear_ID);
}

bool ConditionFunction::CheckLevelLimit(const Row& tbl_huntItem) {
  return Global::DataManager()->GameDataTable()->m_t_character->level < tbl_huntItem.LimitLV;
}

int Function::GetClearPoint(const Row& tbl_huntItem) {
  const auto cleared = tbl_huntItem.Hunt_SubType == kGeneral ? nullptr : FindCleared(tbl_huntItem.HuntGroup);
  return cleared ? cleared->clear_point : 0;
}

}  // namespace UIExtension::Table::MonsterHunt
