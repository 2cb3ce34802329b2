/*
 * Writes a character's name, level, experience, combat power and stats into the page. The power is
 * worked out from id and level alone, the stat rows from the whole record.
 */
#include "battle/character/CharacterManager.h"
#include "core/util/StringUtil.h"
#include "engine/Log.h"
#include "protocol/Characters.h"
#include "screens/characters/CharacterSelectPage1.h"
#include "tables/LevelTable.h"
#include "ui/UIExtension.h"

// What the selection page tells of a character.

void CharacterSelectPage1::ShowSummary(const GameSlice::DisplayGameServerInfo& entry) {
  constexpr int kLevel = 130032;
  const auto& character = *entry.m_t_character;
  UIExtension::SetPlayerText(_characterNameText, entry.nick_name);
  SetText(_characterLevelText, fmt::format("{} {}", UIExtension::TextExtension::GetText(kLevel), character.level));
  SetCharacterExp(character.character_id, character.exp);
  const auto power = CharacterManager::GetPlayerStatusManager(character.character_id, character.level);
  SetText(_characterCombatPowerText, power ? StringUtil::Format("{0:n0}", power->GetCombatPoint()) : "");
  const auto status = CharacterManager::GetPlayerStatusManager(character);
  // Leaves the stat rows as they were; the texts above are already set by then.
  if (!status) return LogError("There are no stats for the chosen character.");
  StatRows::Show(_characterStatInfoElement, StatRows::OfPlayer(*status));
}

void CharacterSelectPage1::SetCharacterExp(int characterid, std::int64_t exp) {
  // Both bounds belong to the level. Experience outside every row hides text and bar.
  const auto level = TBL::LevelTable::Character::FindIf(
      [=](const auto& row) { return row.character_id == characterid && row.MinExp <= exp && exp <= row.MaxExp; });
  SetActive(_characterExpText, level != nullptr);
  SetActive(_characterExpImage, level != nullptr);
  if (!level) return;
  const auto gained = static_cast<float>(exp - level->MinExp), span = static_cast<float>(level->MaxExp - level->MinExp);
  // Counted from the start of the level: with bounds of 100 and 300, 150 gives 50 / 200 and a bar
  // of 0.25. A level without a span shows a full bar instead of dividing by zero.
  if (_characterExpImage) _characterExpImage->fillAmount = span <= 0 ? 1 : gained / span;
  SetText(_characterExpText, StringUtil::Format("{0:f0} / {1:f0}", gained, span));
}
