/*
 * Shows the level and combat power of the player's character and puts its model into a slot. Each
 * call of Show renews the texts, while the model is loaded only if there is none yet. The weapons
 * are hidden while the model stands here and are shown again before it is released.
 */
#include "screens/campaign/PartyLeader.h"

#include "base/Numbers.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/character/Character.h"
#include "battle/stats/CombatPower.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"

ComponentParts PartyLeader::Parts() {
  static constexpr Member fields[] = MEMBERS(PartyLeader, _characterUISlot, _pcLevelText, _pcBattlePowText);
  return {fields, {}};
}

Task PartyLeader::Show() {
  const auto player = Global::DataManager()->GameDataTable()->m_t_character;
  power_ = DataExtension::GetPlayerCombatPower();
  SetText(_pcLevelText, std::to_string(player->level));
  SetText(_pcBattlePowText, Numbers::Format(std::int64_t{power_}, "n0"));
  // IsLoading covers a second call while the first still waits for its model: Character() is empty
  // then, and a second load would begin.
  if (model_.Character() || model_.IsLoading()) co_return;
  CharacterRequest request;
  request.id = player->character_id;
  request.level = player->level;
  request.isPlayerOwnedCharacter = true;
  co_await model_.Load(request, {this, [this](const Ref<Character>& character) {
                                   if (_characterUISlot) _characterUISlot->Init(character->Host());
                                   // ShowWeapons gets the character from model_ and not from this
                                   // argument, so model_ must already hold it when the callback
                                   // runs.
                                   ShowWeapons(false);
                                 }});
  if (!model_.Character()) throw std::runtime_error("character == null");
}

void PartyLeader::Release() {
  // This has to come before the release, because the weapons are reached through the model's
  // character. Without a character it does nothing.
  ShowWeapons(true);
  model_.Release();
}

void PartyLeader::ShowWeapons(bool isShown) const {
  if (!model_.Character()) return;
  for (const auto& weapon : model_.Character()->Part->WeaponInfos) SetActive(weapon->weaponObject, isShown);
}
