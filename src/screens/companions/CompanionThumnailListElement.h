/*
 * Declares the roster entry, which remembers the row, the ownership and the stone numbers of its
 * last Set, so that the list can ask for them and mark the chosen entry without another look at
 * the tables.
 */
#pragma once
#include "core/EventHanlder.h"
#include "player/HeldItems.h"
#include "tables/CharacterTable.h"
#include "ui/controls/ButtonUIModule.h"
#include "ui/icons/CompanionIcon.h"

// A companion in the roster: whether he is there, hunts with the player, or could be summoned.
class CompanionThumnailListElement : public EventHanlder, public CharacterThumbnail {
 public:
  Ref<CompanionIcon> _companionIcon;
  Ref<Image> _summonStoneSliderImage;
  Ref<Text> _summonStoneText;
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<SceneObject> _equippedMarkObj;
  Ref<Text> _conditionNotifyText;
  std::vector<Ref<SceneObject>> _backgroundimage;  // of one who is there, and of one who isn't
  Ref<SceneObject> _notifyImage;

  using Row = TBL::CharacterTable::Character::Handle;
  // A caller that fills many entries should pass one HeldItems to them all; left out, each call
  // builds its own.
  void Set(const Row& tbl_character, Callback<int> action, const HeldItems& held = {});
  void ShowCharacter(int characterId) override { Set(TBL::CharacterTable::Character::Find(characterId), {}); }
  void OnCSChangeGameDataTable(const ChangedNames&) override;
  void OnClick();
  void SetChosen(bool isChosen) {
    if (_buttonUIModule) _buttonUIModule->SetChosen(isChosen);
  }
  int CharacterId() const { return row_ ? row_->character_id : 0; }
  int GetHoildingCount() const { return hoidingCount_; }
  int GetStoneCost() const { return stoneCost_; }
  static ComponentParts Parts();

 private:
  void SetStones(const HeldItems& held);
  void SetConditionNotifyText(const HeldItems& held);
  void SetNotify();

  // Empty until the first Set, and after one with an unknown id, so methods that can run then must
  // check it.
  Row row_;
  bool isOwned_ = false;
  int hoidingCount_ = 0, stoneCost_ = 0;
  Callback<int> action_;
};
