#pragma once
#include "player/Item.h"
#include "ui/controls/ButtonUIModule.h"
#include "ui/data/ItemReinforcementTargetInfo.h"
#include "ui/items/CompareAbilityState.h"
#include "ui/items/SocketItemElement.h"

class ItemIcon;

// A line of what an item gives, with a mark where it gives more than the one that it is compared with.
class EquipmentOptionStateElement : public Component {
 public:
  Ref<Text> _titleText, _valueText;
  CompareAbilityState _compareAbilityState;

  void SetTitleText(std::string title) { SetText(_titleText, std::move(title)); }
  void SetValueText(std::string value) { SetText(_valueText, std::move(value)); }
  void Set(std::string_view tag, std::string title, std::string value, float compareValue);
  // As many lines as there are options, each compared with the one of its kind among the others.
  static void ShowAll(const Ref<EquipmentOptionStateElement>& element, const std::vector<ItemOptionEntity>& options,
                      const std::vector<ItemOptionEntity>& compared);
  static ComponentParts Parts();
};

// Why an item can't be reinforced in that way, as the number of a text; 0 where it can.
int ReinforcementLock(ItemReinforcementToggleType type, const Database::game::t_inventory& item);

// One piece of equipment: what it gives, its gems and its skill, and what can be done with it next.
class EquipmentItemWindow : public Component {
 public:
  std::vector<int> _socketDescUITextIDs;           // what the sockets say that the item doesn't have
  Ref<SceneObject> _informationPanel, _emptySlot;  // an empty slot shows nothing but a sentence
  Ref<ItemIcon> _itemIcon_Large, _itemIcon_Small;
  Ref<Text> _itemNameText;
  Ref<Image> _itemNameBackgroundImage;
  Ref<Text> _itemAbilityTitleText, _itemAbilityValueText;
  CompareAbilityState _itemAbilityCompareAbilityState;
  Ref<EquipmentOptionStateElement> _equipmentOptionStateElement;
  Ref<Text> _skillOptionNameText, _skillOptionValueText;
  Ref<SocketItemElement> _socketItemElementObj;
  std::vector<Ref<ButtonUIModule>> _itemInforceButtons;  // evolve, enchant, gems, skill, wear
  std::vector<Ref<SceneObject>> _notifieObjects;         // of the first four

  using Inventory = std::shared_ptr<Database::game::t_inventory>;
  // One of the player's own; none for an empty slot. The actions are for the buttons that wear it and close the window.
  void Set(const Inventory& inventory, Callback<> equipaction, Callback<> closeAction);
  // Of another player, who alone can change it; none hides the window.
  void Set(const std::shared_ptr<GameSlice::RedisInventory>& redisInventory);
  // What the items shown from now on are compared with.
  void RegEquippedItemTypeUid(Inventory compare_Target_inventory) { compared_ = std::move(compare_Target_inventory); }

  bool IsActive() const { return isActive_; }
  void OnClose();
  Ref<ButtonUIModule> GetItemInforceButton(int idx);

  void OnEnabled() override { isActive_ = true; }
  void OnDisabled() override { isActive_ = false; }
  static ComponentParts Parts();

 private:
  void Fill(int enchantGrade);
  void SetButtons();
  void SetNotify();

  std::shared_ptr<const TBL::ItemTable::Item> row_;
  Inventory inventory_, compared_;
  Callback<> equip_, close_;
  bool isActive_ = false;
};

// A piece of equipment in a list, with a mark for one that the player hasn't touched yet.
class EquipmentItemElement : public Component {
 public:
  Ref<ItemIcon> _itemicon;
  Ref<Toggle> _toggle;  // seen while it is the one that was touched
  Ref<SceneObject> _newNotifyImage, _NotifyImage;

  using Inventory = std::shared_ptr<Database::game::t_inventory>;
  void Set(const Inventory& inventory, Callback<const Inventory&> action);
  void OnClick();
  static ComponentParts Parts();

 private:
  void SetChosen(bool isChosen);
  void SetNotifyImages();

  Inventory inventory_;
  Callback<const Inventory&> action_;
};

struct EquipmentInvenList {
  Ref<SceneObject> _obj;
  Ref<EquipmentItemElement> _equipmentItemElement;

  void SetActive(bool isactive) const { Engine::SetActive(_obj, isactive); }
  static const Type type;
};
