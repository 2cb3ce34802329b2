#pragma once
#include "core/EventHanlder.h"
#include "screens/battle/control/InGamePotionElement.h"

// Shows on a screen which potions the player takes into battle, and leads to where they are chosen.
class InGameItemUIModule : public EventHanlder {
 public:
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<InGamePotionElement> _inGamePotionElement;  // the template of the row

  static std::vector<int> ChosenItems();  // as the server has them

  void Set();
  void OnInGameItemSettingWidget();
  void OnEnabled() override;
  void OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) override;
  static ComponentParts Parts();
};
