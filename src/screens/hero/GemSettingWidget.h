#pragma once
#include "screens/inventory/ItemLists.h"
#include "ui/Widget.h"
#include "ui/items/CharacterEquipmentToggleElement.h"
#include "ui/items/GemItemIvenElement.h"
#include "ui/items/SocketItemElement.h"

// Puts gems into the sockets of one item: what it holds now, all gems that fit, and what the chosen one gives.
class GemSettingWidget : public Widget {
 public:
  Ref<ItemIcon> _large_itemicon, _small_itemicon;
  Ref<Text> Itemname;
  Ref<Image> _itemTitleBar;
  Ref<SocketItemElement> _socketItemElementObj;
  std::vector<int> _socketDescUITextIDs;  // of sockets that the item doesn't have
  Ref<::GemItemIvenElement> GemItemIvenElement;
  Ref<SceneObject> _showObjectWhenGemExist, _showObjectWhenGemNotExist;
  Ref<Image> _titleBar_OfGemInfoPopup;
  Ref<ItemIcon> _gemIcon_OfGemInfoPopup;
  Ref<Text> _gemName_OfGemInfoPopup, _gemDesc_OfGemInfoPopup;
  Ref<ButtonUIModule> GemitemEquipButton;

  using Widget::InitializeWidget;
  void FinalizeWidget() override;
  static ComponentParts Parts();

 protected:
  void Show(OwnedItem item);  // none: the gems are listed all the same

  virtual bool IsFitting(const TBL::ItemTable::Item& gem) const = 0;
  virtual void ShowSockets(const OwnedItem& item, const Callback<int, bool>& action) = 0;
  virtual int EmptySocket(const Database::game::t_inventory& item) const = 0;  // its place; -1 for none
  virtual std::string Describe(const TBL::ItemTable::Item& gem, const OwnedItem& item) const = 0;
  virtual std::string NoRoomText() const = 0;

 private:
  void OnGemItemManagement(const OwnedItem& gem);
  void OnClickGemItem(int socket, bool isRemove);
  void OnEquipGem(int socket);

  OwnedItem item_, gem_;
  std::vector<Ref<::GemItemIvenElement>> gems_;
};

// A tab of the reinforcement: the sockets for ordinary gems of one of the player's items.
class EquippedItemGemWindowWidget : public GemSettingWidget {
 public:
  void InitializeWidget(const Value& inventory) override;
  void OnCSChangeGameDataTable(const ChangedNames&) override;

 private:
  bool IsFitting(const TBL::ItemTable::Item& gem) const override;
  void ShowSockets(const OwnedItem& item, const Callback<int, bool>& action) override;
  int EmptySocket(const Database::game::t_inventory& item) const override;
  std::string Describe(const TBL::ItemTable::Item& gem, const OwnedItem& item) const override;
  std::string NoRoomText() const override;

  std::int64_t uid_ = 0;
};

// The first socket of what is worn, place by place: it takes a gem with an attribute.
class EquippedItemAttribGemWidget : public GemSettingWidget {
 public:
  std::vector<Ref<CharacterEquipmentToggleElement>> _characterEquipmentToggleElements;  // by `eEquipmentType`
  Ref<SceneObject> _showObjectWhenEquipmentExist, _showObjectWhenEquipmentNotExist;

  // With the type of item that belongs to the place.
  void InitializeWidget(const Value& itemType) override;
  void OnCSChangeGameDataTable(const ChangedNames&) override { RefreshData(); }
  static ComponentParts Parts();

 private:
  void OnEquipmentInfo(Tolvane::Item::eEquipmentType equipmentType, int itemtype);
  void RefreshData();
  bool IsFitting(const TBL::ItemTable::Item& gem) const override;
  void ShowSockets(const OwnedItem& item, const Callback<int, bool>& action) override;
  int EmptySocket(const Database::game::t_inventory& item) const override;
  std::string Describe(const TBL::ItemTable::Item& gem, const OwnedItem& item) const override;
  std::string NoRoomText() const override;

  int itemType_ = 0;
};
