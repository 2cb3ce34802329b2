/*
 * Shows another player's profile: texts, worn items and companions at once, the character model
 * when it has loaded. InitializeWidget takes the profile and keeps it in `profile_`, which the
 * fillers and the loading coroutine read, so it has to be set before them. While the model loads
 * the canvas takes no input, and if loading fails the widget removes itself. ShowPanel switches
 * between the two panels and closes the item window each time.
 */
#include "screens/friends/UserInfoWidget.h"

#include "battle/character/Character.h"
#include "core/Global.h"
#include "engine/widgets/Canvas.h"
#include "protocol/Characters.h"
#include "protocol/Items.h"
#include "protocol/Matches.h"
#include "tables/ItemTable.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/icons/CompanionIcon.h"
#include "ui/items/EquipmentItemWindow.h"

using ItemFunction = UIExtension::Table::Item::Function;

// ---- A companion

ComponentParts RedisCompanionElement::Parts() {
  static constexpr Member fields[] = MEMBERS(RedisCompanionElement, _companionIcon, _combatPowerText);
  return {fields, {}};
}

void RedisCompanionElement::Set(const GameSlice::RedisCompanionBase& companion) {
  if (_companionIcon) _companionIcon->SetIcon(companion);
  SetText(_combatPowerText, StringUtil::Format("{0:n0}", companion.battle_power));
}

// ---- The player

ComponentParts UserInfoWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(UserInfoWidget, _infoPanel, _invenPanel, _characterUISlot, _loadingimg, _canvasGroup, _infoButtonUIModule,
              _invenButtonUIModule, _closeButtonUIModule, _nickNameText, _levelText, _combatPowerText,
              _redisCompanionElement, _characterEquipmentToggleElements, _equipmentItemWindow);
  return {fields, {}};
}

void UserInfoWidget::InitializeWidget(const Value& profile) {
  const auto* const given = profile.Get<CharacterRequests::Profile>();
  // Two cases end here: a value of another type, and a profile pointer that is null. Past this
  // line `profile_` can be used without a check.
  if (!given || !*given) return OnRemoveSelf();
  profile_ = *given;
  if (_closeButtonUIModule) _closeButtonUIModule->SetButtonAction(true, {this, &UserInfoWidget::OnRemoveSelf});
  // Hidden at each opening, so SetEnableCloseButton has an effect only when it is called after
  // InitializeWidget.
  SetActive(_closeButtonUIModule, false);
  UIExtension::SetPlayerText(_nickNameText, profile_->nick_name);
  SetText(_levelText, UIManager::ChangeLevelToString(profile_->level));
  SetText(_combatPowerText, StringUtil::Format("{0:n0}", profile_->battle_power));
  SetRedisInventorys();
  SetRedisCompanionElements();
  // The order of the buttons gives the tab numbers that ShowPanel compares: 0 for info, 1 for the
  // inventory.
  tabs_.Bind({_infoButtonUIModule, _invenButtonUIModule}, {this, &UserInfoWidget::ShowPanel});
  tabs_.Select(0);
  Widget::InitializeWidget(profile);
  // Ends the loading begun for a player shown before, which would otherwise run beside the new one
  // and use the same `model_` and `profile_`.
  StopTasks(this);
  StartCustomCoroutine(OnSetCharacter(), [this](const std::exception&) { OnRemoveSelf(); });
}

void UserInfoWidget::FinalizeWidget() {
  model_.Release();
  Widget::FinalizeWidget();
}

void UserInfoWidget::SetEnableCloseButton() { SetActive(_closeButtonUIModule, true); }

// The profile tells what he wears, but nothing of his face and hair.
static std::shared_ptr<GameSlice::DisplayGameTables> LooksOf(const GameSlice::RedisCharacter& profile) {
  auto looks = std::make_shared<GameSlice::DisplayGameTables>();
  looks->m_t_character = std::make_shared<Database::game::t_character>();
  looks->m_t_character->character_id = profile.character_id;
  looks->m_t_character->level = profile.level;
  // Each worn item becomes an inventory record with nothing but its item id filled in, and null
  // entries are left out. Whoever reads these records can't count on a uid or a level.
  for (const auto& worn : profile.equip_item) {
    if (!worn) continue;
    const auto item = std::make_shared<Database::game::t_inventory>();
    item->item_id = worn->item_id;
    looks->m_t_inventory_List.Items().push_back(item);
  }
  return looks;
}

// Blocks input until the model is there. An exception skips the last SetBlock, which does no harm
// to the player because the handler given in InitializeWidget then removes the widget.
Task UserInfoWidget::OnSetCharacter() {
  SetBlock(true);
  CharacterRequest request;
  request.id = profile_->character_id;
  request.level = profile_->level;
  request.characterInfoForMulti = LooksOf(*profile_);
  co_await model_.Load(request, {this, [this](const Ref<Character>& shown) {
                                   if (_characterUISlot) _characterUISlot->Init(shown->Host(), profile_->character_id);
                                 }});
  // Load can also end without a model and without an exception. Throwing here sends that case the
  // same way as any other failure.
  if (!model_.Character()) throw std::runtime_error(fmt::format("Character {} has no model.", profile_->character_id));
  SetBlock(false);
}

void UserInfoWidget::SetBlock(bool isLoading) {
  SetActive(_loadingimg, isLoading);
  if (_canvasGroup) _canvasGroup->interactable = !isLoading;
}

// Of two items for one place the later one is worn.
void UserInfoWidget::SetRedisInventorys() {
  // One slot for each element, null at first. The nulls are handed on below as well, so a place
  // where this player wears nothing is set anew and does not keep the item of the one before.
  std::vector<Item> worn(_characterEquipmentToggleElements.size());
  for (const Item& item : profile_->equip_item) {
    const auto row = item ? TBL::ItemTable::Item::Find(item->item_id) : nullptr;
    // A null item or an id without a table row gives -1 and is dropped, and so is a place beyond
    // the elements: with 8 of them, 7 is kept and 8 is not.
    const int place = row ? static_cast<int>(ItemFunction::GetEquipmentType(row->ItemType)) : -1;
    if (place >= 0 && place < std::ssize(worn)) worn[static_cast<std::size_t>(place)] = item;
  }
  for (std::size_t i = 0; i < worn.size(); ++i) {
    const auto& element = _characterEquipmentToggleElements[i];
    if (element) element->SetRedisInventory(worn[i], {this, &UserInfoWidget::OnEquipmentInfo});
  }
}

void UserInfoWidget::SetRedisCompanionElements() {
  constexpr int kShown = 0;
  const auto* const group = profile_->companion.Find(kShown);
  // A missing or null group counts as an empty list, which asks for 0 elements.
  auto companions = group && *group ? (*group)->info : decltype((*group)->info)();
  // Has to come before the count is taken: the loop below dereferences each companion, and element
  // i belongs to companion i.
  std::erase(companions.Items(), nullptr);
  const auto elements =
      Global::UIManager()->GetListElementArray(_redisCompanionElement, static_cast<int>(companions.size()));
  for (std::size_t i = 0; i < elements.size(); ++i) elements[i]->Set(*companions[i]);
}

void UserInfoWidget::ShowPanel(int tab) {
  SetActive(_infoPanel, tab == 0);
  SetActive(_invenPanel, tab == 1);
  OnCloseEquipmentItemWindow();
}

void UserInfoWidget::OnEquipmentInfo(const Item& item) {
  const auto row = TBL::ItemTable::Item::Find(item->item_id);
  // An item without a table row passes type 0 on, and its window is still filled.
  CharacterEquipmentToggleElement::Choose(_characterEquipmentToggleElements, row ? row->ItemType : 0);
  if (_equipmentItemWindow) _equipmentItemWindow->Set(item);
}

void UserInfoWidget::OnCloseEquipmentItemWindow() {
  SetActive(_equipmentItemWindow, false);
  for (const auto& element : _characterEquipmentToggleElements) {
    if (element) element->DeSelect();
  }
}
