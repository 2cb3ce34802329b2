/*
 * Draws the player's character with its skills, a tooltip that a touch opens and closes, and the
 * card of somebody in a matching room. DisplayCahracterInfo::Set reads the player's state, fills
 * the icons and keeps the learned skills by icon position. onClickSkillButton looks a touched
 * index up in that list and hands the skill to the tooltip, so Set has to run before a touch can
 * show anything. NetworkMatchPlayerInfo works apart from these: Init shows a waiting place and
 * SetPlayerInfo fills it.
 */
#include "screens/arena/DisplayCahracterInfo.h"

#include "base/Entries.h"
#include "battle/stats/CombatPower.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "tables/CharacterTable.h"
#include "ui/SkillTexts.h"
#include "ui/Tooltips.h"
#include "ui/UIExtension.h"

using SkillInfo = TBL::SkillInfoTable::SkillInfo;
using UIExtension::TextExtension;

// Goes through the data manager on each call instead of keeping a reference. The character must
// already be loaded, as both pointers are followed unchecked.
static const Database::game::t_character& Player() { return *Global::DataManager()->GameDataTable()->m_t_character; }

// ---- The tooltip

ComponentParts DisplaySkillTooltip::Parts() {
  static constexpr Member fields[] =
      MEMBERS(DisplaySkillTooltip, text_skillType, text_skillName, text_skillLevel, text_skillEp, text_skillEffect);
  return {fields, {}};
}

// Kinds 0 to 3 pick consecutive texts, so kind 2 reads 110278 + 2 = 110280, and another kind
// leaves the line blank. An ultra skill shows its SPCost and the others their EPCost; a cost below
// 1 leaves that line blank too.
void DisplaySkillTooltip::Set(const SkillInfo& skill) {
  constexpr int kLevel = 130002, kKinds = 110278, kUltra = 1, kLastKind = 3, kSkillPoints = 160127, kMana = 160212;
  const int level = SkillMangementUtility::LevelOf(Player(), skill);
  const bool isUltra = skill.SkillType == kUltra;
  const auto cost = isUltra ? skill.SPCost : skill.EPCost;
  SetText(text_skillType,
          skill.SkillType >= 0 && skill.SkillType <= kLastKind ? TextExtension::GetText(kKinds + skill.SkillType) : "");
  SetText(text_skillName, skill.Desc);
  SetText(text_skillLevel, fmt::format("{} {}", TextExtension::GetText(kLevel), level));
  SetText(
      text_skillEp,
      cost < 1 ? "" : StringUtil::Format("{0} {1:n0}", TextExtension::GetText(isUltra ? kSkillPoints : kMana), cost));
  SetText(text_skillEffect, SkillMangementUtility::Function::GetSkillInfoString(skill, Player().character_id, level));
}

// ---- The character

ComponentParts DisplayCahracterInfo::Parts() {
  static constexpr Member fields[] =
      MEMBERS(DisplayCahracterInfo, chrImg, chrLevelText, chrBattleNumText, skillIcons, lockImg, tooltip);
  static constexpr NamedOperation operations[] = {OPERATION(DisplayCahracterInfo, onClickSkillButton)};
  return {fields, operations};
}

void DisplayCahracterInfo::Set() {
  constexpr float kDimmed = 0.5f;
  const auto row = TBL::CharacterTable::Character::Find(Player().character_id);
  if (!row) return;
  UIExtension::ImageExtension::SetSprite(chrImg, row->DisplayIconSprite_path);
  SetText(chrLevelText, std::to_string(Player().level));
  SetText(chrBattleNumText, std::to_string(DataExtension::GetPlayerCombatPower()));
  const auto listed = SkillMangementUtility::Listed(*row, Player().selected_skill_group_uid);
  skills_.clear();
  bool isAnyLocked = false;
  for (std::size_t i = 0; i < skillIcons.size(); ++i) {
    const SkillInfo::Handle skill = At(listed, static_cast<std::ptrdiff_t>(i));
    const bool isLearned = skill && SkillMangementUtility::LevelOf(Player(), *skill) > 0;
    // An unlearned skill still takes a place, as null, so that positions here stay equal to icon
    // indexes.
    skills_.push_back(isLearned ? skill : nullptr);
    SetActive(skillIcons[i], skill != nullptr);
    if (!skill || !skillIcons[i]) continue;
    UIExtension::ImageExtension::SetSprite(skillIcons[i], skill->skillIconResourcePath);
    skillIcons[i]->Host()->Get<Box>()->look.alpha = isLearned ? 1 : kDimmed;
    // Icons without a skill were passed over above, so an unused place doesn't bring up the lock.
    isAnyLocked |= !isLearned;
  }
  SetActive(lockImg, isAnyLocked);
  SetActive(tooltip, false);
  // Forgets the open tooltip together with hiding it; otherwise the next touch of the same icon
  // would count as closing it.
  currentTooltipIndex_ = -1;
}

void DisplayCahracterInfo::onClickSkillButton(int index) {
  const SkillInfo::Handle skill = At(skills_, index);
  if (!skill || !tooltip) return;
  // A second touch closes: with 2 open, touching 2 gives -1 and hides the tooltip, while touching
  // 1 moves it there.
  const bool isShown = currentTooltipIndex_ != index;
  currentTooltipIndex_ = isShown ? index : -1;
  SetActive(tooltip, isShown);
  if (!isShown) return;
  tooltip->Set(*skill);
  PlaceTooltip(tooltip, skillIcons[static_cast<std::size_t>(index)]);
}

// ---- Somebody in a matching room

ComponentParts NetworkMatchPlayerInfo::Parts() {
  static constexpr Member fields[] = MEMBERS(NetworkMatchPlayerInfo, ClassImage, PlayerName, WaitingPanel);
  return {fields, {}};
}

void NetworkMatchPlayerInfo::Init() {
  SetText(PlayerName, "");
  SetActive(WaitingPanel, true);
}

void NetworkMatchPlayerInfo::SetPlayerInfo(int character_id, const std::string& playerName, int level) {
  constexpr int kLevel = 130032;
  const auto row = TBL::CharacterTable::Character::Find(character_id);
  SetActive(WaitingPanel, false);
  // An unknown character hides the whole card, and a later known one brings it back.
  SetActive(Host(), row != nullptr);
  if (!row) return;
  UIExtension::ImageExtension::SetSprite(ClassImage, row->DisplayIconSprite_path);
  UIExtension::SetPlayerText(PlayerName, fmt::format("{}.{} {}", TextExtension::GetText(kLevel), level, playerName));
}
