/*
 * Ranks the player's side by the damage dealt and shows a row for each, with a bar and a number
 * that count up. ShowBattleStatistics sorts the characters, sums their damage and calls Set on the
 * rows; Set stores the goal, and Update approaches it frame by frame. The bar has to be set before
 * the text, since the number's place follows from the bar's fill.
 */
#include "screens/battle/end/BattleStatisticsItem.h"

#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "core/util/StringUtil.h"
#include "protocol/CharacterTypes.h"
#include "protocol/PlayerState.h"
#include "ui/UIManager.h"

#include <algorithm>

ComponentParts BattleStatisticsItem::Parts() {
  using Item = BattleStatisticsItem;
  static constexpr Member fields[] =
      MEMBERS(Item, _obj, _companionIcon, _damageText, _rankText, _nameText, _damageSliderImage, _sliderStepratio);
  return {fields, {}};
}

void BattleStatisticsItem::Set(const TBL::CharacterTable::Character::Handle& tbl_Character, int damage,
                               float damageratio, int rank) {
  SetActive(_obj, true);
  if (_companionIcon) _companionIcon->SetIcon(tbl_Character);
  SetText(_rankText, StringUtil::Format("{0:n0}", rank));
  Set_nameText(tbl_Character);
  _damage = damage;
  _damageratio = damageratio;
  // A row may be set again, so the count starts over.
  _age = 0;
  SetDamageSlider(0);
  SetDamageText(0);
  SetActive(this, true);
}

void BattleStatisticsItem::Set_nameText(const TBL::CharacterTable::Character::Handle& tbl_Character) {
  // Whoever isn't a companion, or has no table row, appears under the player's nickname.
  const bool isCompanion = tbl_Character && tbl_Character->Character_division ==
                                                static_cast<int>(GameSlice::eCharacterDivisionType::COMPANION);
  SetText(_nameText, isCompanion ? tbl_Character->Name : Plain(Global::DataManager()->GameDataTable()->nick_name));
}

void BattleStatisticsItem::Update() {
  // A `_sliderStepratio` of 0 also returns here, before the division.
  if (_damage < 1 || _damageratio <= 0 || _age >= _sliderStepratio) return;
  // At frame 25 of 100, a damage of 2000 with a share of 0.6 shows 500 and a bar at 0.15.
  const float way = static_cast<float>(++_age) / static_cast<float>(_sliderStepratio);
  SetDamageSlider(way * _damageratio);
  // The last step takes the damage itself, as a float can't hold every large whole number.
  SetDamageText(_age == _sliderStepratio ? _damage : static_cast<int>(way * static_cast<float>(_damage)));
}

void BattleStatisticsItem::SetDamageSlider(float damageratio) {
  if (_damageSliderImage) _damageSliderImage->fillAmount = damageratio;
}

// The number follows the end of the bar as far as there is room for it.
void BattleStatisticsItem::SetDamageText(int damage) {
  if (!_damageText || !_damageSliderImage) return;
  SetText(_damageText, StringUtil::Format("{0:n0}", damage));
  constexpr float kGap = 10;
  const float bar = _damageSliderImage->Host()->Get<Box>()->Size().x, end = bar * _damageSliderImage->fillAmount;
  const auto number = _damageText->Host()->Get<Box>();
  // With a bar of 300 and a number 60 wide, half a bar gives 160; at 0.9 the limit of 230 holds
  // instead of 280.
  number->offset = {std::min(end + kGap, bar - number->Size().x - kGap), 0};
}

void ShowBattleStatistics(const Ref<BattleStatisticsItem>& source) {
  std::vector<Ref<Character>> side;
  if (const IngameManager* const battle = Level::IngameManager()) {
    std::ranges::copy_if(battle->AllCharacters(), std::back_inserter(side), [](const Ref<Character>& character) {
      return character && !character->IsMonster() && character->characterTeam != CharacterTeam::RedTeam;
    });
  }
  const auto damage = [](const Ref<Character>& character) { return character->tally.GivenDamageSum; };
  // Stable, so that equal damage keeps the battle's order.
  std::ranges::stable_sort(side, std::greater(), damage);
  std::int64_t total = 0;
  for (const Ref<Character>& character : side) total += static_cast<int>(damage(character));
  const auto rows = Global::UIManager()->GetListElementArray(source, static_cast<int>(side.size()));
  for (std::size_t i = 0; i < rows.size(); ++i) {
    // Name and icon come from the original character, the damage from `side[i]` itself.
    const Character& self = side[i]->OriginalCharacter ? *side[i]->OriginalCharacter : *side[i];
    // The floor of 1 prevents a division by zero when nobody has dealt damage.
    rows[i]->Set(TBL::CharacterTable::Character::Find(self.characterTableIDX), static_cast<int>(damage(side[i])),
                 damage(side[i]) / static_cast<float>(std::max<std::int64_t>(total, 1)), static_cast<int>(i) + 1);
  }
}
