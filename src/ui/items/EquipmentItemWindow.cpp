/*
 * Shows one item in detail, and items as elements of a list. Both Set overloads of the window look
 * up the table row and then fill the head, the sockets and the options; only the one for the
 * player's own item goes on to SetButtons and SetNotify, which read inventory_ and need it set.
 * Fill reads compared_, so RegEquippedItemTypeUid has to come before Set for its item to count. In
 * the list, a click tells the owner first and then saves and redraws the badges.
 */
#include "ui/items/EquipmentItemWindow.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "player/NotificationManager.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "tables/SkillInfoTable.h"
#include "tables/TableIndex.h"
#include "ui/Display.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/data/SmithyData.h"
#include "ui/items/ItemHead.h"

using TBL::SkillInfoTable::SkillInfo;
using UIExtension::TextExtension;
using UIExtension::Table::Item::Function;

// ---- A line

ComponentParts EquipmentOptionStateElement::Parts() {
  static constexpr Member fields[] = MEMBERS(EquipmentOptionStateElement, _titleText, _valueText, _compareAbilityState);
  return {fields, {}};
}

void EquipmentOptionStateElement::Set(std::string_view tag, std::string title, std::string value, float compareValue) {
  SetTitleText(std::move(title));
  SetValueText(std::move(value));
  const bool isBetter = compareValue > 0;
  // A loss is passed on as 0, which hides the mark: 15 against 12 gives a mark of 3, 12 against 15
  // gives none.
  _compareAbilityState.SetValue(isBetter ? tag : "", isBetter ? compareValue : 0);
  SetActive(Host(), true);
}

void EquipmentOptionStateElement::ShowAll(const Ref<EquipmentOptionStateElement>& element,
                                          const std::vector<ItemOptionEntity>& options,
                                          const std::vector<ItemOptionEntity>& compared) {
  const auto rows = Global::UIManager()->GetListElementArray(element, static_cast<int>(options.size()));
  for (std::size_t i = 0; i < rows.size(); ++i) {
    const ItemOptionEntity& option = options[i];
    // Matched by tag and not by position, since two items may list different options. An option
    // that the other item lacks counts as a difference of 0 and has no mark.
    const auto other = std::ranges::find(compared, option.tag, &ItemOptionEntity::tag);
    rows[i]->Set(option.tag, option.title, option.valueText, other == compared.end() ? 0 : option.value - other->value);
  }
}

// ---- The window

int ReinforcementLock(ItemReinforcementToggleType type, const Database::game::t_inventory& item) {
  using enum ItemReinforcementToggleType;
  constexpr int kNoEnchant = 160124, kNoSkill = 160125, kNoSocket = 160126;
  const auto row = TBL::ItemTable::Item::Find(item.item_id);
  if (type == enchant) {
    return TableIndex<&TBL::ItemTable::ItemEnchant::Item_ID>::Find(item.item_id).empty() ? kNoEnchant : 0;
  }
  if (type == socket) return row && Function::HasSocket(*row) ? 0 : kNoSocket;
  // Whatever is neither enchant nor socket ends here, so a type added to the enum would be judged
  // by its skill.
  return row && SkillInfo::Find(row->BindingSkill_ID) ? 0 : kNoSkill;
}

ComponentParts EquipmentItemWindow::Parts() {
  static constexpr Member fields[] =
      MEMBERS(EquipmentItemWindow, _socketDescUITextIDs, _informationPanel, _emptySlot, _itemIcon_Large,
              _itemIcon_Small, _itemNameText, _itemNameBackgroundImage, _itemAbilityTitleText, _itemAbilityValueText,
              _itemAbilityCompareAbilityState, _equipmentOptionStateElement, _skillOptionNameText,
              _skillOptionValueText, _socketItemElementObj, _itemInforceButtons, _notifieObjects);
  static constexpr NamedOperation operations[] = {OPERATION(EquipmentItemWindow, OnClose)};
  return {fields, operations};
}

void EquipmentItemWindow::Set(const Inventory& inventory, Callback<> equipaction, Callback<> closeAction) {
  SetActive(Host(), true);
  inventory_ = inventory;
  equip_ = std::move(equipaction);
  close_ = std::move(closeAction);
  row_ = inventory ? TBL::ItemTable::Item::Find(inventory->item_id) : nullptr;
  // An item that the tables don't know is shown as an empty slot. The return below keeps the rest
  // from reading a null row_.
  SetActive(_emptySlot, !row_);
  SetActive(_informationPanel, row_ != nullptr);
  if (!row_) return;
  ItemHead{_itemIcon_Large, _itemIcon_Small, _itemNameText, _itemNameBackgroundImage}.Show(*inventory);
  SocketItemElement::ShowAll(_socketItemElementObj, *inventory, _socketDescUITextIDs);
  Fill(inventory->enchant_grade);
  SetButtons();
  SetNotify();
}

void EquipmentItemWindow::Set(const std::shared_ptr<GameSlice::RedisInventory>& redisInventory) {
  // Cleared before Fill, which compares inventory_ with compared_: otherwise the item shown before
  // would be compared in place of this one.
  inventory_ = nullptr;
  equip_ = close_ = {};
  row_ = redisInventory ? TBL::ItemTable::Item::Find(redisInventory->item_id) : nullptr;
  SetActive(Host(), row_ != nullptr);
  if (!row_) return;
  SetActive(_emptySlot, false);
  SetActive(_informationPanel, true);
  ItemHead{_itemIcon_Large, _itemIcon_Small, _itemNameText, _itemNameBackgroundImage}.Show(*redisInventory);
  SocketItemElement::ShowAll(_socketItemElementObj, *redisInventory, _socketDescUITextIDs);
  Fill(redisInventory->enchant_grade);
  // The buttons and marks work on inventory_, which is null here. They may still be visible from
  // one of the player's own items, since the same window serves both.
  for (const Ref<ButtonUIModule>& button : _itemInforceButtons) SetActive(button, false);
  for (const Ref<SceneObject>& mark : _notifieObjects) SetActive(mark, false);
}

void EquipmentItemWindow::Fill(int enchantGrade) {
  const ItemOptionEntity main = Function::GetPrimaryOption(*row_, enchantGrade);
  SetText(_itemAbilityTitleText, main.title);
  SetText(_itemAbilityValueText, main.valueText);
  _itemAbilityCompareAbilityState.SetCompareInventoryItem(compared_, inventory_);

  const auto comparedRow = compared_ && inventory_ ? TBL::ItemTable::Item::Find(compared_->item_id) : nullptr;
  EquipmentOptionStateElement::ShowAll(
      _equipmentOptionStateElement, Function::GetItemOptionEntitys(*row_, enchantGrade, false),
      comparedRow ? Function::GetItemOptionEntitys(*comparedRow, compared_->enchant_grade, false)
                  : std::vector<ItemOptionEntity>());

  const auto skill = SkillInfo::Find(row_->BindingSkill_ID);
  // Written even without a skill, so that the texts of the item shown before don't stay.
  SetText(_skillOptionNameText, skill ? skill->Desc : "");
  SetText(_skillOptionValueText, skill ? skill->Description : "");
}

void EquipmentItemWindow::SetButtons() {
  enum Place { kEvolve, kEnchant, kSockets, kSkill, kWear };
  constexpr int kNotEnchantedYet = 160122, kLastOfItsLine = 160123, kLevelTooLow = 130062;
  const auto set = [this](Place place, bool isOpen, int lockText, auto action) {
    const Ref<ButtonUIModule> button = GetItemInforceButton(place);
    if (!button) return;
    // The overload for another player's item hides the buttons, so each is shown again before it
    // is opened or locked.
    SetActive(button, true);
    if (isOpen) {
      button->SetButtonAction(true, {this, action});
    } else {
      button->Lock(TextExtension::GetText(lockText));
    }
  };
  const auto setTab = [this, &set](Place place, ItemReinforcementToggleType tab) {
    // One number does two jobs: 0 opens the button, and another one is the text of its lock.
    const int lock = ReinforcementLock(tab, *inventory_);
    set(place, lock == 0, lock,
        [this, tab] { OpenScreen("Widgets/ItemReinforcementWidget", ItemReinforcementTargetInfo(tab, *inventory_)); });
  };
  // Reads row_ when the button is pressed, not when it is set up, so it goes by the item that the
  // window holds then.
  const auto evolve = [this] {
    OpenScreen("Widgets/SmithyManufactureWidget",
               SmithyManufactureData(Function::GetEquipmentType(row_->ItemType), row_->Next_itemID, true));
  };
  set(kEvolve, Function::CanEvolve(*inventory_), row_->Next_itemID ? kNotEnchantedYet : kLastOfItsLine, evolve);
  setTab(kEnchant, ItemReinforcementToggleType::enchant);
  setTab(kSockets, ItemReinforcementToggleType::socket);
  setTab(kSkill, ItemReinforcementToggleType::skill);
  // Without a character the button is locked, as for a level that is too low. With a Require_lv of
  // 20, level 20 is enough and 19 isn't.
  const auto& character = Global::DataManager()->GameDataTable()->m_t_character;
  set(kWear, character && character->level >= row_->Require_lv, kLevelTooLow, [this] { equip_(); });
}

void EquipmentItemWindow::SetNotify() {
  const auto* const found = Global::NotificationManager()->GetCharacterEquipmentNotify(inventory_->item_uid);
  // Where no record is found a default one stands in, so that the marks left by the item shown
  // before are still overwritten.
  const CharacterEquipmentNotify marks = found ? *found : CharacterEquipmentNotify();
  // The order has to match _notifieObjects, since the marks are set by index.
  const std::array isLit = {marks.Evolution, marks.Enchant, marks.Gem, marks.Skill};
  for (std::size_t i = 0; i < isLit.size() && i < _notifieObjects.size(); ++i) SetActive(_notifieObjects[i], isLit[i]);
}

Ref<ButtonUIModule> EquipmentItemWindow::GetItemInforceButton(int idx) {
  const auto* const button = EntryOf(_itemInforceButtons, idx);
  return button ? *button : nullptr;
}

void EquipmentItemWindow::OnClose() {
  SetActive(Host(), false);
  // Called through a copy, because the action may call Set, which replaces close_ while it runs.
  const Callback<> action = close_;
  action();
}

// ---- In a list

ComponentParts EquipmentItemElement::Parts() {
  static constexpr Member fields[] = MEMBERS(EquipmentItemElement, _itemicon, _toggle, _newNotifyImage, _NotifyImage);
  static constexpr NamedOperation operations[] = {OPERATION(EquipmentItemElement, OnClick)};
  return {fields, operations};
}

static ContentsConditionsAttrib BadgeOfNew(const Database::game::t_inventory& item) {
  const auto row = TBL::ItemTable::Item::Find(item.item_id);
  // The number of the kind is added to the badge of the weapon, so these badges must keep the
  // order of eEquipmentType. An item without a row goes by type 0.
  return ContentsConditionsAttrib::new_character_equipment_Weapon + Function::GetEquipmentType(row ? row->ItemType : 0);
}

// The item must not be null, as SetNotifyImages reads its ids.
void EquipmentItemElement::Set(const Inventory& inventory, Callback<const Inventory&> action) {
  inventory_ = inventory;
  action_ = std::move(action);
  if (_itemicon) _itemicon->SetIcon(*inventory);
  SetChosen(false);
  SetNotifyImages();
  SetActive(Host(), true);
}

void EquipmentItemElement::SetChosen(bool isChosen) {
  SetToggle(_toggle, isChosen);
  SetActive(_toggle, isChosen);
}

void EquipmentItemElement::SetNotifyImages() {
  const NotificationManager& badges = *Global::NotificationManager();
  const auto kind = BadgeOfNew(*inventory_);
  // The two marks exclude each other, and the one for new items goes first. An element without
  // _newNotifyImage doesn't count as new, so its other mark can still be lit.
  const bool isNew = _newNotifyImage && badges.GetContentsNotify(kind) && Badges::IsNew(kind, inventory_->item_id);
  SetActive(_newNotifyImage, isNew);
  const auto* const found = badges.GetCharacterEquipmentNotify(inventory_->item_uid);
  SetActive(_NotifyImage, !isNew && found && (found->Evolution || found->Enchant || found->Gem || found->Skill));
}

void EquipmentItemElement::OnClick() {
  if (!inventory_ || !action_) return;
  // Held in a copy, as the action may call Set on this element and change inventory_. The badge
  // saved below is then still that of the item that was clicked.
  const Inventory inventory = inventory_;
  action_(inventory);
  // Comes after the action, since a Set called from there would take the choice away again.
  SetChosen(true);
  Global::NotificationManager()->SaveNewContentsCondition(BadgeOfNew(*inventory), inventory->item_id);
  SetNotifyImages();
}

static constexpr Member listMembers[] = MEMBERS(EquipmentInvenList, _obj, _equipmentItemElement);
constinit const Type EquipmentInvenList::type = StructType<EquipmentInvenList>(listMembers);
