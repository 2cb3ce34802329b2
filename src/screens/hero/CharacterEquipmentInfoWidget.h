#pragma once
#include "ui/Widget.h"
#include "ui/items/CharacterEquipmentToggleElement.h"

// What the player's character wears, place by place, and the presets to change between. A place opens the window that
// manages it.
class CharacterEquipmentInfoWidget : public Widget {
 public:
  std::vector<Ref<CharacterEquipmentToggleElement>> _characterEquipmentToggleElements;  // by `eEquipmentType`
  Ref<Text> _battlePowerText;

  void InitializeWidget(const Value& gameTables) override;
  using Widget::InitializeWidget;
  void OnCSChangeGameDataTable(const ChangedNames&) override { Set(); }
  static ComponentParts Parts();

 protected:
  virtual const char* ManagingWidget() const { return "Widgets/CharacterEquipmentManagementWidget"; }

 private:
  void Set();
  void OnEquipmentInfo(Tolvane::Item::eEquipmentType equipmentType, int itemType);
  void OnChangeEquipGroup(int preset);
};

// The same with the gems in the first sockets.
class CharacterEquipmentAttribGemWidget : public CharacterEquipmentInfoWidget {
 protected:
  const char* ManagingWidget() const override { return "Widgets/EquippedItemAttribGemWidget"; }
};
