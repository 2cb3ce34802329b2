#pragma once
#include "protocol/ResultCodes.h"
#include "screens/battle/control/InGamePotionElement.h"
#include "ui/Widget.h"

// Chooses the two potions that the player's character takes into its battles. Nothing is stored before the player
// confirms.
class InGameItemSettingWidget : public Widget {
 public:
  static constexpr int kSlots = 2;

  // From its layout.
  std::vector<Ref<InGamePotionElement>> _equipped_InGamePotionElement;  // the slots
  Ref<InGamePotionElement> _inGamePotionElement;                        // the template of the list
  Ref<ButtonUIModule> _confirm_buttonUIModule;

  void InitializeWidget() override;
  void Set();
  void SelectItem(int itemid);
  void OnDeSelectItem(int itemid);
  void RequestIngameItmeUseSelect();
  const std::vector<int>& EquippedItems() const { return equippedItems_; }
  const std::vector<Ref<InGamePotionElement>>& Listed() const { return list_; }
  static ComponentParts Parts();

 private:
  void ShowChoice();
  void ReceiveIngameItmeUseSelect(bool result);

  std::vector<int> equippedItems_;
  std::vector<Ref<InGamePotionElement>> list_;
};
