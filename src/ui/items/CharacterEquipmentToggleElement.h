#pragma once
#include "core/EventHanlder.h"
#include "player/Item.h"
#include "protocol/Items.h"
#include "protocol/Profiles.h"
#include "ui/controls/ButtonUIModule.h"

class ItemIcon;

// A place where equipment is worn: what is there, its main value, and how many of the kind the player has.
class CharacterEquipmentToggleElement : public Component {
 public:
  using eEquipmentType = Tolvane::Item::eEquipmentType;

  Ref<ItemIcon> Itemicon;
  Ref<SceneObject> _emptyIcon;  // gets the grey picture of what belongs there
  eEquipmentType _eEquipmentType = eEquipmentType::None;
  Ref<Text> _elementTitleText, _elementValueText, _itemTypeCountText;
  Ref<SceneObject> NotifyImage;  // a mark for the preset in use
  Ref<ButtonUIModule> _buttonUIModule;

  // One of the player's own items; 0 for an empty place. The action hears the place and the type of items for it. It
  // isn't called where the player has nothing to put there: a toast says so.
  void SetEquipment(std::int64_t inven_uid, Callback<eEquipmentType, int> action);
  // Another player's; none for an empty place, which can't be touched.
  using RedisItem = std::shared_ptr<GameSlice::RedisInventory>;
  void SetRedisInventory(const RedisItem& RedisInventory, Callback<const RedisItem&> action);
  eEquipmentType GetEquipmentType() const { return _eEquipmentType; }
  void DeSelect() const { SetChosen(false); }

  // All places of a screen, in the order of `eEquipmentType`, for a preset of the player's; -1 for the one in use.
  static void ShowAll(const std::vector<Ref<CharacterEquipmentToggleElement>>& places, int preset,
                      const Callback<eEquipmentType, int>& action);
  // Marks the place that a type of items belongs to.
  static void Choose(const std::vector<Ref<CharacterEquipmentToggleElement>>& places, int itemType);
  static ComponentParts Parts();

 protected:
  // The two texts of an item.
  virtual ItemOptionEntity ElementPower(const Database::game::t_inventory& item) const;
  // Whether something can be done with what belongs there.
  virtual bool HasNews() const;

 private:
  void SetChosen(bool isChosen) const;
  void OnClick();
  void ShowWhatBelongsHere() const;
  void ShowParts(bool isFilled, const ItemOptionEntity& power);

  std::shared_ptr<Database::game::t_inventory> inventory_;
  RedisItem redisItem_;
  int itemType_ = -1;
  Callback<eEquipmentType, int> action_;
  Callback<const RedisItem&> redisAction_;
};

// The same place, with the gem in the first socket of what is worn there.
class CharacterEquipmentAttribGemToggleElement : public CharacterEquipmentToggleElement {
 protected:
  ItemOptionEntity ElementPower(const Database::game::t_inventory& item) const override;
  bool HasNews() const override;
};
