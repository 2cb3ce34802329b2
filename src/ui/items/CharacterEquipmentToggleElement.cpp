/*
 * Fills a place for worn equipment from one of two sources, a record of the player's own or one of
 * another player's, and brings both to the same parts through ShowParts. ShowAll hands the uids of
 * a preset to the places by index, and SetEquipment keeps the record and the type that a later
 * press is judged by. The gem place replaces only the texts and the badge, through ElementPower
 * and HasNews.
 */
#include "ui/items/CharacterEquipmentToggleElement.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "player/HeldItems.h"
#include "player/NotificationManager.h"
#include "tables/TableIndex.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/icons/ItemIcon.h"

using TBL::ItemTable::Item;
using UIExtension::TextExtension;
using UIExtension::Table::Item::Function;

ComponentParts CharacterEquipmentToggleElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CharacterEquipmentToggleElement, Itemicon, _emptyIcon, _eEquipmentType, _elementTitleText,
              _elementValueText, _itemTypeCountText, NotifyImage, _buttonUIModule);
  return {fields, {}};
}

void CharacterEquipmentToggleElement::SetEquipment(std::int64_t inven_uid, Callback<eEquipmentType, int> action) {
  const auto& player = *Global::DataManager()->GameDataTable();
  action_ = std::move(action);
  inventory_ = DataExtension::Function::GetInventoryData(player, inven_uid);
  const auto row = inventory_ ? Item::Find(inventory_->item_id) : nullptr;
  // An empty place, or an item that the tables don't know, takes its type from the place itself,
  // so that the count below and the check in OnClick still have a type to go by.
  itemType_ = row ? row->ItemType : DataExtension::Function::GetEquipmentItemType(player, _eEquipmentType);
  if (inventory_ && Itemicon) Itemicon->SetIcon(*inventory_);
  ShowParts(inventory_ != nullptr, inventory_ ? ElementPower(*inventory_) : ItemOptionEntity());
  SetText(_itemTypeCountText, Numbers::Format(HeldItems().CountOfType(itemType_), "n0"));
}

void CharacterEquipmentToggleElement::SetRedisInventory(const RedisItem& RedisInventory,
                                                        Callback<const RedisItem&> action) {
  redisItem_ = RedisInventory;
  redisAction_ = std::move(action);
  const auto row = RedisInventory ? Item::Find(RedisInventory->item_id) : nullptr;
  if (RedisInventory && Itemicon) Itemicon->SetIcon(*RedisInventory);
  // ElementPower isn't asked here, since it takes the player's own kind of record. So the gem
  // place, too, shows the primary option of another player's item.
  ShowParts(RedisInventory != nullptr,
            row ? Function::GetPrimaryOption(*row, RedisInventory->enchant_grade) : ItemOptionEntity());
}

void CharacterEquipmentToggleElement::ShowParts(bool isFilled, const ItemOptionEntity& power) {
  SetText(_elementTitleText, power.title);
  SetText(_elementValueText, power.valueText);
  SetActive(Itemicon, isFilled);
  SetActive(_emptyIcon, !isFilled);
  if (!isFilled) ShowWhatBelongsHere();
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, &CharacterEquipmentToggleElement::OnClick});
}

void CharacterEquipmentToggleElement::ShowWhatBelongsHere() const {
  constexpr std::string_view pictures[] = {"Item_10101_Gray", "Item_20201_Gray", "Item_20601_Gray", "Item_20401_Gray",
                                           "Item_20301_Gray", "Item_20501_Gray", "Item_20701_Gray"};
  // A negative number turns into a huge one in this cast, so the one check against the size, 7,
  // guards both ends: 0 to 6 have a picture, and for others the image stays as it was.
  const auto place = static_cast<std::size_t>(_eEquipmentType);
  if (_emptyIcon && place < std::size(pictures)) SetIcon(_emptyIcon->GetOrAdd<Image>(), pictures[place]);
}

ItemOptionEntity CharacterEquipmentToggleElement::ElementPower(const Database::game::t_inventory& item) const {
  const auto row = Item::Find(item.item_id);
  return row ? Function::GetPrimaryOption(*row, item.enchant_grade) : ItemOptionEntity();
}

bool CharacterEquipmentToggleElement::HasNews() const {
  using enum ContentsConditionsAttrib;
  const NotificationManager& badges = *Global::NotificationManager();
  // The number of the place is added to the badge of the weapon, so the badges must stay in the
  // order of eEquipmentType.
  return badges.GetContentsNotify(character_equipment_Weapon + _eEquipmentType) ||
         badges.GetContentsNotify(new_character_equipment_Weapon + _eEquipmentType);
}

void CharacterEquipmentToggleElement::OnClick() {
  constexpr int kNothingToPutHere = 130111;
  // A type without items in the tables counts as fillable too, so the toast comes only where the
  // tables have such items and the player holds none. A filled place skips the toast.
  const bool canBeFilled = TableIndex<&Item::ItemType>::Find(itemType_).empty() || HeldItems().HasType(itemType_);
  if (!redisItem_ && !inventory_ && !canBeFilled) {
    return Global::UIManager()->ShowToast(TextExtension::GetText(kNothingToPutHere));
  }
  action_(_eEquipmentType, itemType_);
  if (redisItem_) redisAction_(redisItem_);
}

void CharacterEquipmentToggleElement::SetChosen(bool isChosen) const {
  if (_buttonUIModule) _buttonUIModule->SetChosen(isChosen);
}

void CharacterEquipmentToggleElement::ShowAll(const std::vector<Ref<CharacterEquipmentToggleElement>>& places,
                                              int preset, const Callback<eEquipmentType, int>& action) {
  const auto worn = DataExtension::Function::GetEquipItemSetArray(*Global::DataManager()->GameDataTable(), preset);
  // Stops at the shorter list: with 7 uids and 5 places, the last two uids are left out. A missing
  // place is skipped but keeps its index, so the others still get their own uid.
  for (std::size_t i = 0; i < worn.size() && i < places.size(); ++i) {
    if (!places[i]) continue;
    places[i]->SetEquipment(worn[i], action);
    SetActive(places[i]->NotifyImage, preset < 0 && places[i]->HasNews());
  }
}

void CharacterEquipmentToggleElement::Choose(const std::vector<Ref<CharacterEquipmentToggleElement>>& places,
                                             int itemType) {
  const eEquipmentType kind = Function::GetEquipmentType(itemType);
  for (const auto& place : places) {
    if (place) place->SetChosen(place->_eEquipmentType == kind);
  }
}

ItemOptionEntity CharacterEquipmentAttribGemToggleElement::ElementPower(const Database::game::t_inventory& item) const {
  constexpr int kNoSocket = 160075, kEmptySocket = 160074;
  const auto saying = [](int text) { return ItemOptionEntity{"", TextExtension::GetText(text), "", 0}; };
  // Must come before gem_sockets[0] is read, which an item without sockets doesn't have. A gem
  // that the tables don't know is told as an empty socket.
  if (item.gem_sockets.empty()) return saying(kNoSocket);
  const auto row = Item::Find(item.item_id), gem = Item::Find(item.gem_sockets[0]->equip_item_id);
  if (!gem) return saying(kEmptySocket);
  const int level = UIManager::GetGemEnchantLevel();
  // A gem in a weapon speaks through its primary option, in other equipment through the first of
  // its options. Both go by the gem level, not by the enchant_grade of the item.
  if (row && Function::GetEquipmentType(row->ItemType) == eEquipmentType::Weapon) {
    return Function::GetPrimaryOption(*gem, level);
  }
  const auto options = Function::GetItemOptionEntitys(*gem, level, false);
  return options.empty() ? ItemOptionEntity() : options[0];
}

bool CharacterEquipmentAttribGemToggleElement::HasNews() const {
  return Global::NotificationManager()->GetContentsNotify(ContentsConditionsAttrib::character_attribGem_Weapon +
                                                          _eEquipmentType);
}
