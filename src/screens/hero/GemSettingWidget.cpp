/*
 * Runs the gem screens: one shared flow in the base class and two kinds of gems on top of it. The
 * base lists the fitting gems, describes the chosen one and sends the requests to equip or remove.
 * The derived classes decide through the virtual methods which gems fit, how sockets are drawn and
 * which one is free: ordinary gems use the places from 1 on, attribute gems place 0. Both call
 * Show at the start and again when game data changes, and it renews item_, gem_ and gems_, which
 * the callbacks read later.
 */
#include "screens/hero/GemSettingWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/ItemRequests.h"
#include "protocol/ItemTypes.h"
#include "tables/Messages.h"
#include "ui/ItemForUI.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/items/ItemHead.h"

using Database::game::t_inventory;
using GameSlice::eItemGemType;
using System::Linq::MessageExtentions;
using TBL::ItemTable::Item;
using Tolvane::Item::eEquipmentType;
using UIExtension::TextExtension;
using UIExtension::Table::Item::Function;

ComponentParts GemSettingWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(GemSettingWidget, _large_itemicon, _small_itemicon, Itemname, _itemTitleBar, _socketItemElementObj,
              _socketDescUITextIDs, GemItemIvenElement, _showObjectWhenGemExist, _showObjectWhenGemNotExist,
              _titleBar_OfGemInfoPopup, _gemIcon_OfGemInfoPopup, _gemName_OfGemInfoPopup, _gemDesc_OfGemInfoPopup,
              GemitemEquipButton);
  return {fields, {}};
}

void GemSettingWidget::FinalizeWidget() {
  item_ = gem_ = nullptr;
  Widget::FinalizeWidget();
}

void GemSettingWidget::Show(OwnedItem item) {
  item_ = std::move(item);
  // The gem rows are fetched anew below, so the choice is carried over by uid. If 42 was chosen
  // among 40, 42 and 45, it's chosen again; once 42 is gone, the choice falls on 40. 0 stands for
  // no earlier choice.
  const std::int64_t before = gem_ ? gem_->item_uid : 0;
  gem_ = nullptr;
  if (item_) {
    ItemHead{_large_itemicon, _small_itemicon, Itemname, _itemTitleBar}.Show(*item_);
    ShowSockets(item_, {this, &GemSettingWidget::OnClickGemItem});
  }
  const auto gems = OwnedItems([this](const Item& row) { return IsFitting(row); });
  // Kept in the member before a gem is chosen, because OnGemItemManagement goes through gems_ to
  // update the marks.
  gems_ = Global::UIManager()->GetListElementArray(GemItemIvenElement, static_cast<int>(gems.size()));
  for (std::size_t i = 0; i < gems_.size(); ++i) {
    gems_[i]->Set(gems[i], {this, &GemSettingWidget::OnGemItemManagement});
  }
  SetActive(_showObjectWhenGemExist, !gems.empty());
  SetActive(_showObjectWhenGemNotExist, gems.empty());
  if (gems.empty()) return;
  const auto chosen = std::ranges::find(gems, before, &t_inventory::item_uid);  // stays so
  OnGemItemManagement(chosen == gems.end() ? gems[0] : *chosen);
}

void GemSettingWidget::OnGemItemManagement(const OwnedItem& gem) {
  const auto row = Item::Find(gem->item_id);
  if (!row) return;
  gem_ = gem;
  for (const auto& each : gems_) each->SetChosen(gem);
  ItemHead{nullptr, _gemIcon_OfGemInfoPopup, _gemName_OfGemInfoPopup, _titleBar_OfGemInfoPopup}.Show(*gem);
  SetText(_gemDesc_OfGemInfoPopup, Describe(*row, item_));
  if (!GemitemEquipButton) return;
  // No item and no free socket both end as -1, so both lock the button with the text of the
  // derived class. The place found here goes into the callback, and each Show that chooses a gem
  // works it out again.
  const int socket = item_ ? EmptySocket(*item_) : -1;
  if (socket < 0) return GemitemEquipButton->Lock(NoRoomText());
  GemitemEquipButton->SetButtonAction(true, {this, [this, socket] { OnEquipGem(socket); }});
}

void GemSettingWidget::OnEquipGem(int socket) {
  // The item is named by its uid, but the gem by its item_id.
  Requests<ItemRequests>().RequestItemGemEquip(item_->item_uid, socket, gem_->item_id, {}, ShowFailure());
}

void GemSettingWidget::OnClickGemItem(int socket, bool isRemove) {
  constexpr int kRemove = 10000049;
  // The gem's own table row is needed for the cost in the question. A touch that doesn't ask for
  // removal, or a socket whose gem has no row, ends without a popup.
  const auto gem = item_ ? Item::Find(item_->gem_sockets[static_cast<std::size_t>(socket)]->equip_item_id) : nullptr;
  if (!isRemove || !gem) return;
  // Copies the uid when the question is asked. A refresh may replace item_ while the popup is
  // open, and a yes must still mean the item that was asked about.
  const auto remove = [uid = item_->item_uid, socket] {
    Requests<ItemRequests>().RequestRemoveItemSocket(uid, socket, {}, ShowFailure());
  };
  const std::string question = MessageExtentions::SystemMessage(kRemove, "Remove? Cost:{0:n0}gold");
  Global::UIManager()->OnPopUp(ePopup::TwoBtn, StringUtil::Format(question, gem->Removal_cost), {this, remove});
}

// ---- Ordinary gems

void EquippedItemGemWindowWidget::InitializeWidget(const Value& inventory) {
  const auto* const item = inventory.Get<OwnedItem>();
  if (!item || !*item) return OnRemoveSelf();
  // Only the uid is kept from the value passed in, so that each data change can look up the
  // current row instead of showing an old one.
  uid_ = (*item)->item_uid;
  Show(*item);
  Widget::InitializeWidget(inventory);
}

void EquippedItemGemWindowWidget::OnCSChangeGameDataTable(const ChangedNames&) {
  Show(DataExtension::Function::GetInventoryData(*Global::DataManager()->GameDataTable(), uid_));
}

bool EquippedItemGemWindowWidget::IsFitting(const Item& gem) const {
  return gem.ItemType == static_cast<int>(eItemGemType::ITEM_GEM_GENERAL);
}

void EquippedItemGemWindowWidget::ShowSockets(const OwnedItem& item, const Callback<int, bool>& action) {
  SocketItemElement::ShowAll(_socketItemElementObj, *item, _socketDescUITextIDs, action);
}

int EquippedItemGemWindowWidget::EmptySocket(const t_inventory& item) const {
  // Starts at 1 because place 0 is the one for an attribute gem. With 0 and 2 empty and 1 filled
  // the result is 2; an item with one socket or none gives -1.
  for (std::size_t place = 1; place < item.gem_sockets.size(); ++place) {
    if (Function::IsEmpty(item.gem_sockets[place])) return static_cast<int>(place);
  }
  return -1;
}

std::string EquippedItemGemWindowWidget::Describe(const Item& gem, const OwnedItem&) const {
  return SocketItemElement::EffectOf(gem, gem.ItemType);
}

std::string EquippedItemGemWindowWidget::NoRoomText() const { return MessageExtentions::SystemMessage(11000191, ""); }

// ---- Gems with an attribute

ComponentParts EquippedItemAttribGemWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(EquippedItemAttribGemWidget, _characterEquipmentToggleElements,
                                             _showObjectWhenEquipmentExist, _showObjectWhenEquipmentNotExist);
  return {fields, {}};
}

void EquippedItemAttribGemWidget::InitializeWidget(const Value& itemType) {
  const int* const type = itemType.Get<int>();
  if (!type) return OnRemoveSelf();
  // OnEquipmentInfo also serves as the callback of the equipment slots, which explains its first
  // parameter. It isn't read, so None will do here.
  OnEquipmentInfo(eEquipmentType::None, *type);
  Widget::InitializeWidget(itemType);
}

void EquippedItemAttribGemWidget::OnEquipmentInfo(eEquipmentType, int itemtype) {
  // Stored so that later data changes redraw the place that was chosen last, not the one the
  // widget was opened with.
  itemType_ = itemtype;
  RefreshData();
}

void EquippedItemAttribGemWidget::RefreshData() {
  CharacterEquipmentToggleElement::ShowAll(_characterEquipmentToggleElements, -1,
                                           {this, &EquippedItemAttribGemWidget::OnEquipmentInfo});
  CharacterEquipmentToggleElement::Choose(_characterEquipmentToggleElements, itemType_);
  const OwnedItem worn = FindWorn(itemType_);
  SetActive(_showObjectWhenEquipmentExist, worn != nullptr);
  SetActive(_showObjectWhenEquipmentNotExist, !worn);
  // Called even when nothing is worn there: the fitting gems are still listed, and the equip
  // button is locked for want of a socket.
  Show(worn);
}

bool EquippedItemAttribGemWidget::IsFitting(const Item& gem) const {
  // Relies on the attribute gems forming one unbroken run in the enum. A type inserted between
  // ruby and amber would count as fitting too.
  return gem.ItemType >= static_cast<int>(eItemGemType::ITEM_GEM_RUBY) &&
         gem.ItemType <= static_cast<int>(eItemGemType::ITEM_GEM_AMBER);
}

void EquippedItemAttribGemWidget::ShowSockets(const OwnedItem& item, const Callback<int, bool>& action) {
  const auto rows = Global::UIManager()->GetListElementArray(_socketItemElementObj, 1);
  if (rows.empty()) return;
  // An item without sockets still gets its row, drawn as locked with the first description text,
  // or 0 if no texts are set.
  if (item->gem_sockets.empty()) {
    return rows[0]->SetLockState(_socketDescUITextIDs.empty() ? 0 : _socketDescUITextIDs[0]);
  }
  // The element reports the gem that was touched, while the action expects a socket number. This
  // adapter drops the gem and passes 0, the one place this widget deals with.
  const auto tell = [action](const SocketItemElement::Gem&, bool isRemove) { action(0, isRemove); };
  rows[0]->Set(item->gem_sockets[0], {this, tell}, item);
}

int EquippedItemAttribGemWidget::EmptySocket(const t_inventory& item) const {
  return !item.gem_sockets.empty() && Function::IsEmpty(item.gem_sockets[0]) ? 0 : -1;
}

// What counts for this item is white.
std::string EquippedItemAttribGemWidget::Describe(const Item& gem, const OwnedItem& item) const {
  const auto row = item ? Item::Find(item->item_id) : nullptr;
  const bool isWeapon = row && Function::GetEquipmentType(row->ItemType) == eEquipmentType::Weapon;
  std::vector<std::string> lines = GeneralClassForUI::ItemForUI::AttribGemLines(gem);
  for (std::size_t i = 0; i < lines.size(); ++i) {
    // The first line is white for a weapon, and the lines after it are white for other equipment.
    // For two lines a weapon gives white and grey, a piece of armor grey and white. Without an
    // item isWeapon is false, so the text is colored as for armor.
    lines[i] = fmt::format("<color={}>{}</color>", isWeapon == (i == 0) ? "white" : "grey", lines[i]);
  }
  return fmt::format("{}", fmt::join(lines, "\n\n"));
}

std::string EquippedItemAttribGemWidget::NoRoomText() const { return TextExtension::GetText(160450); }
