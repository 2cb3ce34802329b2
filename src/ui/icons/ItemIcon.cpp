/*
 * Draws an item icon from whichever record describes the item. The SetIcon overloads build an
 * ItemIconView, with ViewOf for the table's picture and grade and AddGems for the sockets, and
 * pass it to Show, which writes it to the images and texts. Because Show also writes the fields
 * left at their defaults, an icon used again for another item loses the earlier count, mark and
 * gems.
 */
#include "ui/icons/ItemIcon.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "player/DataExtension.h"
#include "player/Item.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using TBL::ItemTable::Item;

namespace {

constexpr int kFireGem = 301;

// The picture, grade and level of an item; no row gives none.
std::optional<ItemIconView> ViewOf(int itemId, int enchantGrade) {
  const auto row = Item::Find(itemId);
  if (!row) return std::nullopt;
  ItemIconView view{.icon = row->Icon_path, .grade = row->Item_grade};
  if (enchantGrade >= 1) view.enchanted = fmt::format("+{}", enchantGrade);
  return view;
}

// The first socket is for a gem with an attribute. Ordinary gems are drawn side by side, whichever sockets hold them.
template <class Gem>
void AddGems(ItemIconView& view, const List<std::shared_ptr<Gem>>& sockets, std::int32_t Gem::* itemId) {
  // A list without sockets, or with more than four, adds nothing, which keeps sockets and gems
  // within the three images that Show has for each.
  if (sockets.empty() || sockets.size() > 4) return;
  // Another player's profile may lack one.
  const auto gemIn = [itemId](const std::shared_ptr<Gem>& socket) { return socket ? (*socket).*itemId : 0; };
  // The item id is read through a member pointer, as the two gem types name that field
  // differently.
  if (const auto gem = Item::Find(gemIn(sockets[0]))) view.attributeGem = gem->ItemType;
  // Four sockets that hold an attribute gem, a gem, nothing and a gem give sockets 3 and gems 2,
  // so the first two of the three sockets are drawn filled.
  view.sockets = static_cast<int>(sockets.size()) - 1;
  for (std::size_t i = 1; i < sockets.size(); ++i) view.gems += gemIn(sockets[i]) != 0;
}

}  // namespace

ComponentParts ItemIcon::Parts() {
  static constexpr Member fields[] =
      MEMBERS(ItemIcon, _isVisible_Count, _isVisible_Equip, _gradeImage, _iconImage, _itemCountText, Icon_Equipped_Mark,
              EnchantedText, _socketOfGeneralGemSocketImageList, _gemOfGeneralGemSocketImageList,
              _fireGemOfAttribGemSocketImage, _waterGemOfAttribGemSocketImage, _treeGemOfAttribGemSocketImage,
              _metalGemOfAttribGemSocketImage, _soilGemOfAttribGemSocketImage);
  return {fields, {}};
}

void ItemIcon::Show(const ItemIconView& view) {
  Engine::SetIcon(_iconImage, view.icon);
  SetGradeImage(view.grade);
  SetText(_itemCountText, view.count);
  SetText(EnchantedText, view.enchanted);
  SetActive(Icon_Equipped_Mark, view.isEquipped);
  const auto showFirst = [](const std::vector<Ref<Image>>& images, int count) {
    for (int i = 0; i < std::ssize(images); ++i) SetActive(images[static_cast<std::size_t>(i)], i < count);
  };
  showFirst(_socketOfGeneralGemSocketImageList, view.sockets);
  showFirst(_gemOfGeneralGemSocketImageList, view.gems);
  const std::array attributeGems = {_fireGemOfAttribGemSocketImage, _waterGemOfAttribGemSocketImage,
                                    _treeGemOfAttribGemSocketImage, _metalGemOfAttribGemSocketImage,
                                    _soilGemOfAttribGemSocketImage};
  for (int i = 0; i < std::ssize(attributeGems); ++i) {
    // The order of the array has to follow the item types from 301 on: type 303 lights index 2,
    // the tree image, and the default 0 lights none.
    SetActive(attributeGems[static_cast<std::size_t>(i)], view.attributeGem == kFireGem + i);
  }
}

void ItemIcon::SetIconByTable(const Item* tbl_item) {
  if (tbl_item) SetIconByData(tbl_item->Icon_path, tbl_item->Item_grade);
}

void ItemIcon::SetIconByData(std::string icon_path, int item_grade) {
  Show({.icon = std::move(icon_path), .grade = item_grade});
}

void ItemIcon::SetIcon(const Database::game::t_inventory& inventory) {
  auto view = ViewOf(inventory.item_id, inventory.enchant_grade);
  // An item without a table row leaves the icon as it was; the next two overloads do the same.
  if (!view) return;
  if (_isVisible_Count) view->count = std::to_string(inventory.count);
  // IsEquipped is asked only where the mark can be shown. The player's data is dereferenced for
  // it, so it must be loaded by then.
  view->isEquipped =
      _isVisible_Equip && DataExtension::Function::IsEquipped(*Global::DataManager()->GameDataTable(), inventory);
  AddGems(*view, inventory.gem_sockets, &Database::game::t_gem::equip_item_id);
  Show(*view);
}

void ItemIcon::SetIcon(const Database::game::t_sharing_inventory& sharing) {
  auto view = ViewOf(sharing.item_id, sharing.enchant_grade);
  if (!view) return;
  if (_isVisible_Count) view->count = std::to_string(sharing.count);
  AddGems(*view, sharing.gem_sockets, &Database::game::t_gem::equip_item_id);
  Show(*view);
}

void ItemIcon::SetIcon(const GameSlice::RedisInventory& item) {
  auto view = ViewOf(item.item_id, item.enchant_grade);
  if (!view) return;
  AddGems(*view, item.gem_list, &GameSlice::RedisInventoryGem::item_id);
  Show(*view);
}

void ItemIcon::SetIconByItemForUI(const GeneralClassForUI::ItemForUI& itemForUI) {
  if (!itemForUI.IsInInventoryInfo()) return SetIconByTable(itemForUI.TableRecord.get());
  SetIcon(*itemForUI.InventoryInfo);
  // Comes after SetIcon, which has just written the inventory's own count: with 50 held and a
  // Count of 5, the icon shows 5.
  if (_isVisible_Count) SetText(_itemCountText, std::to_string(itemForUI.Count));
}

void ItemIcon::SetGradeImage(int itemGrade) {
  UIExtension::SetColor(_gradeImage, UIGlobalReferValue::GetIconGradeColor(UIManager::GetGradeType(itemGrade)));
}

bool ItemIcon::IsUsableLargeIconByItemType(int itemType) {
  using enum Tolvane::Item::eEquipmentType;
  const auto kind = UIExtension::Table::Item::Function::GetEquipmentType(itemType);
  return kind == Weapon || kind == Armor;
}
