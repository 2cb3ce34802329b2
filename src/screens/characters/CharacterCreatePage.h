#pragma once
#include "engine/widgets/InputField.h"
#include "tables/CharacterTable.h"
#include "ui/Page.h"
#include "ui/icons/CharacterUISlot.h"
#include "ui/icons/DisplayModel.h"

// Makes a character of the kind that it is opened with, as the table has it.
class CharacterCreatePage : public Page {
 public:
  Ref<::CharacterUISlot> CharacterUISlot;
  Ref<InputField> nickname_Input;

  Task OnEnterPage(Value data) override;
  void OnExitPage() override;
  void OnCreateCharacter();
  static ComponentParts Parts();

 private:
  TBL::CharacterTable::Character::Handle character_;
  DisplayModel model_{this};
};

// The same as a small panel, which names the character by itself first.
class AccountCreationWidget : public EventHanlder {
 public:
  Ref<InputField> _nicknameInput;
  CustomButton _createButton;

  void Set(const TBL::CharacterTable::Character& tbl_character, Callback<> action);  // called once it is made
  void SetRandomNickName();
  void OnCreateCharacter();
  static ComponentParts Parts();

 private:
  Callback<> action_;
  int characterID_ = 0;
};
