/*
 * Fills one tile with a companion, the player's own character, a bare table row or nobody. For
 * somebody, both overloads of Set that take a person go through the row overload first, which
 * empties the stored companion and power and switches between the empty and the filled look. They
 * then store the maximum health, which SetCurrentHP scales, so Set has to come before it.
 */
#include "screens/campaign/PartySettingElement.h"

#include "base/Numbers.h"
#include "battle/character/CharacterManager.h"
#include "battle/stats/StatusManager.h"

#include <algorithm>

using CharacterRow = TBL::CharacterTable::Character;

ComponentParts PartySettingElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(PartySettingElement, _noneSelectObject, _CharacterObject, _companionIcon, _battlePowText,
              _equippedMarkObj, _hpObject, _hpGaugeImage, _hpText, _deathObject, _buttonUIModule);
  return {fields, {}};
}

void PartySettingElement::Set(const Companion& companion, const std::vector<int>& groupMemberids,
                              Callback<const Ref<PartySettingElement>&> action) {
  if (!companion) return DisSelect();
  Set(CharacterRow::Find(companion->character_id));
  // Stored only after the row overload, which sets companion_ to null, and before
  // OnBroadCastMemberSetting, which does nothing without it.
  companion_ = companion;
  const auto status = CharacterManager::GetCompanionStatusManager(companion);
  power_ = status ? status->GetCombatPoint() : 0;
  maxHP_ = status ? status->MaxHP() : 0;
  SetText(_battlePowText, Numbers::Format(std::int64_t{power_}, "n0"));
  OnBroadCastMemberSetting(groupMemberids);
  OnButtonUIModule(true, {this, [this, action] { action(this); }});
}

void PartySettingElement::Set(const Database::game::t_character& player) {
  Set(CharacterRow::Find(player.character_id));
  const auto status = CharacterManager::GetPlayerStatusManager(player);
  maxHP_ = status ? status->MaxHP() : 0;
}

void PartySettingElement::Set(const CharacterRow::Handle& row) {
  companion_ = nullptr;
  power_ = 0;
  SetText(_battlePowText, "");
  SetCharacterObject(row != nullptr);
  if (!row) return;
  if (_companionIcon) _companionIcon->SetIcon(row);
  SetActive(Host(), true);
}

void PartySettingElement::DisSelect() {
  companion_ = nullptr;
  power_ = 0;
  SetCharacterObject(false);
}

void PartySettingElement::SetCharacterObject(bool isShown) {
  SetActive(_noneSelectObject, !isShown);
  SetActive(_CharacterObject, isShown);
  SetActive(_hpObject, isShown);
}

void PartySettingElement::SetCurrentHP(float hpRate) {
  // The cast drops the fraction: 250 at a rate of 0.5 gives 125, while 0.003 gives 0.75 and so 0,
  // which shows the death mark. The gauge is worked out from the same whole number, so that it
  // agrees with the text.
  const int hp = static_cast<int>(static_cast<float>(maxHP_) * hpRate);
  if (_hpGaugeImage && maxHP_ > 0) _hpGaugeImage->fillAmount = static_cast<float>(hp) / static_cast<float>(maxHP_);
  SetText(_hpText, fmt::format("{}/{}", hp, maxHP_));
  SetActive(_deathObject, hp <= 0);
}

void PartySettingElement::OnBroadCastMemberSetting(const std::vector<int>& groupMemberids) {
  if (companion_) SetActive(_equippedMarkObj, std::ranges::count(groupMemberids, companion_->character_id) > 0);
}

void PartySettingElement::OnButtonUIModule(bool isrelease, Callback<> action) {
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(isrelease, std::move(action));
}
