/*
 * Fills socket rows for the player's own items and for those of other players. Both ShowAll()
 * overloads go through ShowRows(), which gives a row either a gem record or a lock text. The gem,
 * empty and locked states all end in Show(), which sets the picture, button, lock and text
 * together, so that a reused row keeps nothing of its former state. Only a missing record, or an
 * unknown item of another player, hides the row instead.
 */
#include "ui/items/SocketItemElement.h"

#include "core/Global.h"
#include "core/LogManager.h"
#include "player/Item.h"
#include "protocol/ItemTypes.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using TBL::ItemTable::Item;

namespace {

constexpr int kRows = 3;

// Row i stands for socket i + 1, as the first socket isn't shown here. With 3 sockets, rows 0 and
// 1 show sockets 1 and 2, and row 2 is locked with lockTexts[2]. Lock texts therefore go by row,
// not by socket. Adding to i rather than subtracting from the unsigned size keeps an item without
// sockets right: all its rows are locked.
template <class Record, class Fill>
void ShowRows(const Ref<SocketItemElement>& element, const Record& sockets, std::span<const int> lockTexts,
              const Fill& fill) {
  const auto rows = Global::UIManager()->GetListElementArray(element, kRows);
  for (std::size_t i = 0; i < rows.size(); ++i) {
    if (i + 1 < sockets.size()) {
      fill(*rows[i], i + 1);
    } else {
      rows[i]->SetLockState(i < lockTexts.size() ? lockTexts[i] : 0);
    }
  }
}

}  // namespace

ComponentParts SocketItemElement::Parts() {
  static constexpr Member fields[] = MEMBERS(SocketItemElement, Socketimage, EffectText, RemoveButton,
                                             SocketManageMentButton, _toggle, _lockImage, _equipEffect);
  static constexpr NamedOperation operations[] = {
      OPERATION(SocketItemElement, OnRemove), OPERATION(SocketItemElement, OnClick),
      OPERATION(SocketItemElement, OnToggle), OPERATION(SocketItemElement, OnEquipEffect)};
  return {fields, operations};
}

std::string SocketItemElement::EffectOf(const Item& gem, int itemType) {
  using UIExtension::Table::Item::Function;
  const int level = UIManager::GetGemEnchantLevel();
  const auto line = [](const ItemOptionEntity& option) { return fmt::format("{} {}", option.title, option.valueText); };
  // Ordinary gems are settled here whatever the item type is, so callers may pass 0 for them.
  // Other gems give their primary option in a weapon, and elsewhere the first of their options, or
  // no text if there are none.
  if (gem.ItemType == static_cast<int>(GameSlice::eItemGemType::ITEM_GEM_GENERAL) ||
      Function::GetEquipmentType(itemType) == Tolvane::Item::eEquipmentType::Weapon) {
    return line(Function::GetPrimaryOption(gem, level));
  }
  const auto options = Function::GetItemOptionEntitys(gem, level, false);
  return options.empty() ? "" : line(options[0]);
}

void SocketItemElement::Set(const Gem& gem, Callback<const Gem&, bool> action, const Inventory& item) {
  constexpr int kEmpty = 130349;
  if (!gem) return SetActive(Host(), false);
  gem_ = gem;
  if (action) action_ = std::move(action);
  const auto row = Item::Find(gem->equip_item_id);
  // The record exists but names no known item: the socket is there and empty, so the row stays
  // visible with a text.
  if (!row) return Show(UIExtension::TextExtension::GetText(kEmpty), false, false);
  const auto holder = item ? Item::Find(item->item_id) : nullptr;
  // Only an ordinary gem can do without the item that holds it. Another gem is still shown then,
  // but without an effect, and the error is logged.
  const bool isKnown = holder || row->ItemType == static_cast<int>(GameSlice::eItemGemType::ITEM_GEM_GENERAL);
  if (!isKnown) Global::LogManager()->AddLog(LOG_TYPE::ERROR, "equipment wrong");
  ShowGem(*row, isKnown ? EffectOf(*row, holder ? holder->ItemType : 0) : "");
}

void SocketItemElement::Set(const std::shared_ptr<GameSlice::RedisInventoryGem>& redisInventoryGem) {
  const auto row = redisInventoryGem ? Item::Find(redisInventoryGem->item_id) : nullptr;
  if (!row) return SetActive(Host(), false);
  // Dropping the action makes Show() hide the remove button.
  action_ = {};
  ShowGem(*row, EffectOf(*row, row->ItemType));
}

void SocketItemElement::ShowGem(const Item& gem, std::string effect) {
  UIExtension::ImageExtension::SetSprite(Socketimage, gem.Icon_path);
  Show(std::move(effect), true, false);
}

void SocketItemElement::SetLockState(int UITextID) { Show(UIExtension::TextExtension::GetText(UITextID), false, true); }

void SocketItemElement::Show(std::string text, bool isFilled, bool isLocked) {
  SetActive(Socketimage, isFilled);
  SetActive(RemoveButton, isFilled && action_);  // for who can do it
  SetActive(_lockImage, isLocked);
  SetText(EffectText, std::move(text));
  SetActive(Host(), true);
}

void SocketItemElement::OnToggle() {
  // Only switching on counts as a click; when another toggle takes over, this one's switching off
  // is ignored.
  if (_toggle && _toggle->isOn) OnClick();
}

void SocketItemElement::ShowAll(const Ref<SocketItemElement>& element, const Database::game::t_inventory& item,
                                std::span<const int> lockTexts, const Callback<int, bool>& action) {
  const auto& sockets = item.gem_sockets;
  ShowRows(element, sockets, lockTexts, [&](SocketItemElement& row, std::size_t place) {
    // Captured by value, because a click comes long after this call has ended. The place is the
    // index in gem_sockets, so the first row reports 1.
    const auto tell = [action, place](const Gem&, bool isRemove) { action(static_cast<int>(place), isRemove); };
    row.Set(sockets[place], action ? Callback<const Gem&, bool>(&row, tell) : nullptr, nullptr);
  });
}

void SocketItemElement::ShowAll(const Ref<SocketItemElement>& element, const GameSlice::RedisInventory& item,
                                std::span<const int> lockTexts) {
  const auto& sockets = item.gem_list;
  ShowRows(element, sockets, lockTexts, [&](SocketItemElement& row, std::size_t place) { row.Set(sockets[place]); });
}
