/*
 * Fills the panel with a companion's level, power, stones, promotion and stats. Set works from the
 * table row and adds the player's record if there is one; without a record it falls back to the
 * values of a beginner, so that a companion can be looked at before he is owned.
 */
#include "screens/companions/CompanionStatInfoWidget.h"

#include "battle/character/CharacterManager.h"
#include "player/CompanionMangementUtility.h"
#include "protocol/Companions.h"
#include "tables/CompanionStatInfo.h"
#include "tables/ItemTable.h"
#include "tables/TableIndex.h"
#include "ui/CompanionGrowth.h"
#include "ui/ScreenLinks.h"
#include "ui/data/AcquisitionPathData.h"

using namespace CompanionMangementUtility;

ComponentParts CompanionStatInfoWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CompanionStatInfoWidget, _evolutionbackgroudImages, _evolutionImages, _combatPowerText, _summonStoneImage,
              _summonStoneSlider, _summonStoneSliderText, _summonLinkButtonUIModule, _companionPromotionGradeText,
              _companionLevelText);
  return {fields, {}};
}

void CompanionStatInfoWidget::Set() {
  const auto& row = GetTableData();
  if (!row) return;
  FindRecord();
  const auto& companion = GetCompanionData();
  companion ? ShowHead(companion->level, companion->exp) : ShowHead(1, 0);
  const int id = row->character_id, stone = row->StoneID;
  // Comes after ShowHead, so that no experience text remains for a companion without a record.
  if (!companion) SetText(_expText, "");

  if (const auto item = TBL::ItemTable::Item::Find(stone)) SetIcon(_summonStoneImage, item->Icon_path);
  // One call both takes the slider to set and returns the text that goes beside it.
  SetText(_summonStoneSliderText, SetSummonStoneSlider(_summonStoneSlider, id));
  Set_evolutionImage(id, _evolutionbackgroudImages, _evolutionImages);
  // The ids are copied into the action, but the number of stones needed is worked out when the
  // button is pressed, so it follows changes made since.
  const auto find = [id, stone] {
    OpenScreen("Widgets/AcquisitionPathWidget",
               AcquisitionPathData(stone, Function::GetNeedStonecost(id), AcquisitionLinkState::Companion));
  };
  if (_summonLinkButtonUIModule) _summonLinkButtonUIModule->SetButtonAction(true, {this, find});
  SetText(_combatPowerText, GetCombatPowerText(id));
  SetPromotionGradeText(_companionPromotionGradeText, id);
  SetText(_companionLevelText, GetLevelText(id));

  using Stat = TBL::CompanionStatInfo::Companion_Type_Base_Stat;
  const auto stats = TableIndex<&Stat::character_id>::Find(id);
  // The status comes from the player's record where there is one, otherwise from the id with 1 and
  // 1 for the remaining arguments.
  const auto status = companion ? CharacterManager::GetCompanionStatusManager(companion)
                                : CharacterManager::GetCompanionStatusManager(id, 1, 1);
  // Main_Element is taken from the first stat row, so an empty result has to be ruled out. Without
  // a row or a status the stat rows are left untouched.
  if (!stats.empty() && status) {
    StatRows::Show(_characterStatInfoElement, StatRows::OfCompanion(*status, stats[0]->Main_Element));
  }
}
