#pragma once
#include "screens/inventory/ItemLists.h"
#include "ui/controls/ButtonUIModule.h"
#include "ui/icons/ItemIcon.h"
#include "ui/lists/DynamicListGrid.h"

enum class eInventoryType { EXPENDABLE = 0, MATERAIL = 1, JEWELRY = 2, ATTRIBUTE = 3, COMPANION_PIECE = 4, All = 5 };

// What the player has of a kind, the best first; of all kinds one after another. Equipment and money aren't among them.
std::vector<OwnedItem> ItemsOfKind(eInventoryType type);

// Whole stacks are sold. A request can't name more than 32,767 of one.
int CountToSell(const Database::game::t_inventory& item);
std::int64_t PriceOf(const Database::game::t_inventory& item, int count);
std::string NobodyBuysIt();  // what is said of things without a price

// The tab of a kind, with the number of its stacks.
class InvenTypeButton : public Component {
 public:
  eInventoryType _eInventoryType = eInventoryType::All;
  Ref<Text> _countText;
  Ref<ButtonUIModule> _buttonUIModule;

  void SetCount();
  static ComponentParts Parts();
};

class InventoryListElement : public DynamicListElement {
 public:
  Ref<ItemIcon> _itemicon;
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<SceneObject> _toggleimage;  // shown for a chosen one

  void Set(const OwnedItem& item, Callback<const OwnedItem&> action, bool ison);
  static ComponentParts Parts();
};

// The stacks that are chosen, by their uids.
using ChosenItems = std::vector<std::int64_t>;

class InventoryList : public DynamicListGrid {
 public:
  // From the beginning. The action hears of each that is touched.
  void Set(std::vector<OwnedItem> items, const ChosenItems& chosen, Callback<const OwnedItem&> action);
  // As the player's state has them now, without those that are gone, and none are added.
  void OnRefresh(const ChosenItems& chosen);
  const std::vector<OwnedItem>& Items() const { return items_; }
  void OnAddItem(const Ref<DynamicListElement>& element, int index) override;

 private:
  std::vector<OwnedItem> items_;
  ChosenItems chosen_;
  Callback<const OwnedItem&> action_;
};
