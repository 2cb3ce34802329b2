#pragma once
#include "ui/Page.h"
#include "ui/Widget.h"
#include "ui/data/CharacterManagementDataType.h"
#include "ui/icons/CharacterUISlot.h"
#include "ui/icons/DisplayModel.h"

// The player's character with his stats, skills, equipment and gems: a tab for each, which is a widget of its own.
class CharacterManagementPage : public Page {
 public:
  Ref<CharacterUISlot> _characterUISlot;
  std::vector<Ref<ButtonUIModule>> _buttonUIModules;  // in the order of `CharacterManagementType`

  // With the tab to show; else it opens where the player left it.
  Task OnEnterPage(Value characterManagementDataType) override;
  void OnExitPage() override;
  // Ignored while another tab is being opened.
  void SetCharacterManagementType(CharacterManagementType characterManagementType);
  static ComponentParts Parts();

 private:
  void ShowChosen();
  void SetCharacter();
  Task OnSetCharacter();

  CharacterManagementType type_ = CharacterManagementType::info;  // kept from visit to visit
  Ref<Widget> tab_;
  Task opening_;
  DisplayModel model_{this};
};

// After a request that changes what the player's character wears: shows him so, where his page does. He may also have
// changed where the answer was lost.
void RefreshWornModel(bool isDone);
