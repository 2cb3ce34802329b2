#pragma once
#include "engine/widgets/Box.h"
#include "protocol/Items.h"
#include "ui/controls/UIModule.h"

// Tells of one stack of items: icon, name, count and description.
class StackItemInfoUIModule : public MonoUIModule {
 public:
  Ref<Image> _itemICon;
  Ref<Text> _itemDescription, _itemNameText, _itemStackText;

  // Of the inventory or the warehouse; null hides it.
  void SetInfo(const Database::game::t_inventory* inventory);
  void SetInfo(const Database::game::t_sharing_inventory* sharing_inventory);
  static ComponentParts Parts();

 private:
  void Show(int itemId, int count);
};

// Announces a content that has opened.
class ContentsOpenUIModule : public SimpleUIModule {
 public:
  std::vector<std::string> _contentsResource;  // icons by their type
  Ref<Image> _contentIconImage;
  Ref<Text> _contentsOpenTitle, _contentsOpenDescription;

  void SetInfo(int iconType, std::string title, std::string description);
  static const Type type;
};
