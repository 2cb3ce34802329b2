/*
 * Fills the tab that raises the skill of one item. Set looks the item up by its uid and draws
 * everything anew, both on opening and at a change of the player's data, which is also how a
 * finished upgrade comes to be seen. The row of the next level, or null where there is none,
 * steers the material, the second stat text and the button. A press of the button leads to the
 * gold shop, to a message about the material, or to OnSkillUpgrade, which sends the request.
 */
#include "screens/hero/ItemSkillManagementWidget.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/SkillRequests.h"
#include "player/HeldItems.h"
#include "player/Item.h"
#include "protocol/Characters.h"
#include "protocol/Skills.h"
#include "screens/inventory/ItemLists.h"
#include "tables/Messages.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/WealthOffer.h"
#include "ui/data/AcquisitionPathData.h"
#include "ui/items/ItemHead.h"

using TBL::ItemTable::Item;
using TBL::SkillInfoTable::SkillInfo;
using TBL::SkillLevelTable::ItemSkill_Level;
using UIExtension::TextExtension;
using UIExtension::Table::Item::Function;

static constexpr Member materialMembers[] = MEMBERS(ItemSkillMaterial, _obj, _buttonUIModule, _itemicon, _quantityText);
constinit const Type ItemSkillMaterial::type = StructType<ItemSkillMaterial>(materialMembers);

// Any material for skills is as good as the one that the table names.
static std::int64_t HeldOf(const Item& material) { return HeldItems().CountOfType(material.ItemType); }

void ItemSkillMaterial::Set(const ItemSkill_Level* next) const {
  const auto material = next ? Item::Find(next->Material_ID) : nullptr;
  // A Material_ID that the item table doesn't know hides the element just as a missing next level
  // does.
  SetActive(_obj, material != nullptr);
  if (!material) return;
  if (_itemicon) _itemicon->SetIconByTable(material.get());
  SetText(_quantityText, UIExtension::CountText(HeldOf(*material), next->Material_quantity));
  const AcquisitionPathData wanted(material->Item_ID, next->Material_quantity,
                                   AcquisitionLinkState::CharacterEquipment);
  // Captures a copy of the target, since the press comes long after Set has returned.
  const auto ask = [wanted] { OpenScreen("Widgets/AcquisitionPathWidget", wanted); };
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {_buttonUIModule, ask});
}

ComponentParts ItemSkillManagementWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(ItemSkillManagementWidget, _large_itemicon, _small_itemicon, Itemname, _itemTitleBar, _itemSkillMaterial,
              _maxLevelNoticeObject, _enchantCostObject, _buttonUIModule, _enchantCostText, _skillNameText,
              _skillDescText, _skillcurrSkillStat, _skillnextSkillStat, _materialDynamicList, _noMaterials);
  return {fields, {}};
}

void ItemSkillManagementWidget::InitializeWidget(const Value& inventoryUid) {
  const auto* const uid = inventoryUid.Get<std::int64_t>();
  // A value that holds no 64-bit uid gives null here, and the widget goes away before anything is
  // drawn.
  if (!uid) return OnRemoveSelf();
  // Must come before Set, which finds the item by it.
  uid_ = *uid;
  Widget::InitializeWidget(inventoryUid);
  Set();
}

void ItemSkillManagementWidget::Set() {
  const auto item = DataExtension::Function::GetInventoryData(*Global::DataManager()->GameDataTable(), uid_);
  // With the item gone the tab is only finalized, as the reinforcement widget does with a closed
  // tab, and not removed.
  if (!item) return FinalizeWidget();
  ItemHead{_large_itemicon, _small_itemicon, Itemname, _itemTitleBar}.Show(*item);
  // Held to the end of Set, because the calls below get only a bare pointer to the row.
  const auto next = Function::NextSkillLevel(*item);
  _itemSkillMaterial.Set(next.get());
  SetButton(*item, next.get());
  const bool hasSkill = !item->skill_list.empty();
  // Only the first skill of the item is read. Without one, both id and level are 0.
  SetTexts(hasSkill ? item->skill_list[0]->skill_id : 0, hasSkill ? item->skill_list[0]->level : 0, next != nullptr);
  ShowMaterials(_materialDynamicList, _noMaterials, GameSlice::eItemType::ITEM_TYPE_ITEM_SKILL_INTENSION_ITEM);
}

void ItemSkillManagementWidget::SetTexts(int skillId, int level, bool hasNext) {
  const auto skill = SkillInfo::Find(skillId);
  SetText(_skillNameText, skill ? skill->Desc : "");
  SetText(_skillDescText, skill ? skill->Description : "");
  const int character = Global::DataManager()->GameDataTable()->m_t_character->character_id;
  // An item at level 3 shows 3 here and 4 below; without a next level the second one is given null
  // instead of the skill.
  _skillcurrSkillStat.Show(skill.get(), character, level);
  _skillnextSkillStat.Show(hasNext ? skill.get() : nullptr, character, level + 1);
}

// Without a next level it is as good as it gets, or this item can't have one at all: then there is no button.
void ItemSkillManagementWidget::SetButton(const Database::game::t_inventory& item, const ItemSkill_Level* next) {
  // Ids of two kinds: the first is looked up among the texts, the second among the system
  // messages.
  constexpr int kHighest = 160123, kNoMaterial = 11000202;
  const auto row = Item::Find(item.item_id);
  const int skill = row ? row->BindingSkill_ID : 0;
  // A missing next level alone doesn't prove the highest one. The item must also carry the very
  // skill that its row binds to it, and that skill must have levels in the table.
  const bool isHighest = !next && skill != 0 && !item.skill_list.empty() && item.skill_list[0]->skill_id == skill &&
                         ItemSkill_Level::Find(skill);
  const auto material = next ? Item::Find(next->Material_ID) : nullptr;
  // Where the next level wants grade 4, an item of grade 3 gets neither cost nor button, though
  // its material is still shown.
  const bool isPossible = material && row->Item_grade >= next->Possible_Item_Grade;
  SetActive(_enchantCostObject, isPossible);
  SetActive(_maxLevelNoticeObject, isHighest);
  // Stays visible at the highest level too, where it is locked with a text.
  SetActive(_buttonUIModule, isPossible || isHighest);
  if (!_buttonUIModule) return;
  if (isHighest) return _buttonUIModule->Lock(TextExtension::GetText(kHighest));
  if (!isPossible) return;
  SetText(_enchantCostText, Numbers::Format(std::int64_t{next->Cost_Gold}, "n0"));
  const auto offerShop = [] { OfferWealth(Wealth::Gold); };
  const auto refuse = [] {
    Global::UIManager()->ShowToast(System::Linq::MessageExtentions::SystemMessage(kNoMaterial, ""));
  };
  // The order counts: with 400 gold for a cost of 500 the shop is offered, even if material is
  // lacking too. The conditions are worked out now and not at the press, so they stay right only
  // because a change of the player's data runs Set again.
  _buttonUIModule->BindFirst({{!HeldItems().CanPay(kGold, next->Cost_Gold), false, {this, offerShop}},
                              {HeldOf(*material) < next->Material_quantity, false, {this, refuse}},
                              {true, true, {this, [this, skill] { OnSkillUpgrade(skill); }}}});
}

void ItemSkillManagementWidget::OnSkillUpgrade(int skillId) {
  // No action is given for success; the new level appears when the changed data reaches Set.
  Requests<SkillRequests>().RequestItemSkillUpgrade(uid_, skillId, {}, ShowFailure());
}
