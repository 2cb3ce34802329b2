#pragma once
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "tables/CharacterTable.h"
#include "ui/controls/ButtonUIModule.h"
#include "ui/icons/CompanionIcon.h"

// A tile of a party editor: a place in the party, or somebody who can be picked.
class PartySettingElement : public Component {
 public:
  using Companion = std::shared_ptr<Database::game::t_companion>;

  Ref<SceneObject> _noneSelectObject, _CharacterObject;  // without and with somebody
  Ref<CompanionIcon> _companionIcon;
  Ref<Text> _battlePowText;
  Ref<SceneObject> _equippedMarkObj;  // is in the party
  Ref<SceneObject> _hpObject;         // all that tells of its health
  Ref<Image> _hpGaugeImage;
  Ref<Text> _hpText;
  Ref<SceneObject> _deathObject;
  Ref<ButtonUIModule> _buttonUIModule;

  void Set(const Companion& companion, const std::vector<int>& groupMemberids,
           Callback<const Ref<PartySettingElement>&> action);
  void Set(const Database::game::t_character& player);
  void Set(const TBL::CharacterTable::Character::Handle& row);  // none leaves it empty
  void DisSelect();
  const Companion& GetCompanionInfo() const { return companion_; }
  int Power() const { return power_; }
  void SetCurrentHP(float hpRate);
  void OnBroadCastMemberSetting(const std::vector<int>& groupMemberids);  // who is in the party now

  // Binds the click; a subclass may lock it.
  virtual void OnButtonUIModule(bool isrelease, Callback<> action);
  static ComponentParts Parts();

 private:
  void SetCharacterObject(bool isShown);

  Companion companion_;
  int power_ = 0, maxHP_ = 0;
};
