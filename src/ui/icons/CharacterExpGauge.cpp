/*
 * Draws a character's level and experience, and lets a fresh gain climb into the bar. Set stores
 * both ends of the climb and draws the lower one; Update then advances step_ once per call and
 * redraws until it reaches _sliderIncreseRatio. Show turns a total into a level row, a fill and
 * two texts. A full step_ or a characterId_ of 0 keeps Update idle.
 */
#include "ui/icons/CharacterExpGauge.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/Log.h"
#include "player/DataExtension.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "tables/CharacterTable.h"
#include "tables/LevelTable.h"
#include "tables/TableIndex.h"

#include <algorithm>

using LevelRow = TBL::LevelTable::Character;

// The level at which a character has that much experience, or null.
static const LevelRow* FindLevel(int characterId, std::int64_t exp) {
  const auto levels = TableIndex<&LevelRow::character_id>::Find(characterId);
  // Both borders belong to the level, and the first fitting row wins.
  const auto found =
      std::ranges::find_if(levels, [exp](const LevelRow* row) { return row->MinExp <= exp && exp <= row->MaxExp; });
  return found == levels.end() ? nullptr : *found;
}

ComponentParts CharacterExpGauge::Parts() {
  static constexpr Member fields[] = MEMBERS(CharacterExpGauge, _companionThumnailListElement, _expGaugeImage,
                                             _levelText, _levelUpImage, _expText, _sliderIncreseRatio);
  return {fields, {}};
}

void CharacterExpGauge::Set(int CharacterId, std::int64_t gain_Exp) {
  constexpr int kCompanion = 2;
  characterId_ = CharacterId;
  if (_companionThumnailListElement) {
    for (const auto& thumbnail : _companionThumnailListElement->GetAll<CharacterThumbnail>()) {
      thumbnail->ShowCharacter(CharacterId);
    }
  }
  const auto& player = *Global::DataManager()->GameDataTable();
  const auto row = TBL::CharacterTable::Character::Find(CharacterId);
  target_ = player.m_t_character->exp;
  if (row && row->Character_division == kCompanion) {
    const auto companion = DataExtension::Function::GetCompanionData(player, CharacterId);
    // A companion that the player doesn't have rests at 0, whatever gain was passed.
    target_ = companion ? companion->exp : 0;
    if (!companion) gain_Exp = 0;
  }
  // The gain can't exceed the total, so from_ never falls below 0.
  gain_Exp = std::clamp<std::int64_t>(gain_Exp, 0, target_);
  from_ = target_ - gain_Exp;
  // Without a gain the climb counts as done. This has to precede Show, which may end the climb
  // itself.
  step_ = gain_Exp > 0 ? 0 : _sliderIncreseRatio;
  shownLevel_ = 0;
  SetActive(_levelUpImage, false);
  SetActive(Host(), true);
  Show(from_);
}

void CharacterExpGauge::Update() {
  if (characterId_ == 0 || step_ >= _sliderIncreseRatio) return;
  ++step_;
  const std::int64_t gain = target_ - from_;
  // From 100 to 150 in 5 steps this shows 110, 120, 130, 140 and 150.
  Show(step_ == _sliderIncreseRatio ? target_ : from_ + gain * step_ / _sliderIncreseRatio);
}

void CharacterExpGauge::Show(std::int64_t exp) {
  const LevelRow* const level = FindLevel(characterId_, exp);
  if (!level) {
    LogError(fmt::format("Character {} has no level with {} experience.", characterId_, exp));
    // Ends the climb, so that Update doesn't log the same error on each frame.
    step_ = _sliderIncreseRatio;
    return;
  }
  // A row from 100 to 300 and a total of 150 give a fill of 0.25 and "50/200". The span is at
  // least 1, which keeps the division valid.
  const std::int64_t gained = exp - level->MinExp, span = std::max<std::int64_t>(1, level->MaxExp - level->MinExp);
  if (_expGaugeImage)
    _expGaugeImage->fillAmount = static_cast<float>(static_cast<double>(gained) / static_cast<double>(span));
  SetText(_levelText, std::to_string(level->Level));
  SetText(_expText, fmt::format("{}/{}", Numbers::Format(gained, "n0"), Numbers::Format(span, "n0")));
  // 0 marks the first drawing after Set, which is no rise in level.
  const int before = std::exchange(shownLevel_, level->Level);
  if (before != 0 && level->Level > before) SetActive(_levelUpImage, true);
}

void CharacterExpGauge::Disable() { SetActive(Host(), false); }

void CharacterExpGauge::OnDisabled() {
  characterId_ = 0;
  SetActive(_levelUpImage, false);
}
