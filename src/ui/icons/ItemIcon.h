#pragma once
#include "engine/widgets/Box.h"
#include "protocol/Items.h"
#include "protocol/Profiles.h"
#include "tables/ItemTable.h"
#include "ui/ItemForUI.h"

#include <array>

// What an icon of an item shows, whatever tells of the item.
struct ItemIconView {
  std::string icon;
  int grade = 0;  // 10 to 50
  std::string count = {}, enchanted = {};
  bool isEquipped = false;
  int sockets = 0, gems = 0;  // for ordinary gems, at most 3
  int attributeGem = 0;       // the item type of the gem in its own socket: 301 to 305
};

// An item: its picture on the colour of its grade, how many there are, its level and gems. Each filling sets every
// part.
class ItemIcon : public Component {
 public:
  bool _isVisible_Count = true, _isVisible_Equip = true;
  Ref<Image> _gradeImage, _iconImage;
  Ref<Text> _itemCountText;
  Ref<Image> Icon_Equipped_Mark;
  Ref<Text> EnchantedText;
  std::vector<Ref<Image>> _socketOfGeneralGemSocketImageList, _gemOfGeneralGemSocketImageList;  // 3 each
  Ref<Image> _fireGemOfAttribGemSocketImage, _waterGemOfAttribGemSocketImage, _treeGemOfAttribGemSocketImage,
      _metalGemOfAttribGemSocketImage, _soilGemOfAttribGemSocketImage;

  void Show(const ItemIconView& view);

  void SetIconByTable(const TBL::ItemTable::Item* tbl_item);  // null changes nothing
  void SetIconByData(std::string icon_path, int item_grade);
  void SetIcon(const Database::game::t_inventory& inventory);        // of the player who is signed in
  void SetIcon(const Database::game::t_sharing_inventory& sharing);  // in the warehouse
  void SetIcon(const GameSlice::RedisInventory& item);               // of another player
  // With the count that its screen works with.
  void SetIconByItemForUI(const GeneralClassForUI::ItemForUI& itemForUI);
  void SetGradeImage(int itemGrade);

  // Weapons and armour have larger pictures.
  static bool IsUsableLargeIconByItemType(int itemType);

  static ComponentParts Parts();
};
