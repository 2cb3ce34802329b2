/*
 * Fills one row of the skill list: icon, name, cost of use, and the price and button of the next
 * level. Set stores the skill first, since its helpers read it from there, then works out a single
 * NextLevel that decides the price, the mark and the button alike. A press on the row goes to the
 * caller's callback, while the upgrade button sends its request from here.
 */
#include "screens/skills/SkillListElement.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/NetworkManager.h"
#include "network/requests/SkillRequests.h"
#include "protocol/CharacterTypes.h"
#include "protocol/Characters.h"
#include "protocol/PlayerState.h"
#include "tables/ItemTable.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/WealthOffer.h"
#include "ui/data/AcquisitionPathData.h"

using SkillMangementUtility::NextLevel;
using UIExtension::TextExtension;

ComponentParts SkillListElement::Parts() {
  static constexpr Member fields[] = MEMBERS(SkillListElement, _skilIcon, _skillNameText, _skillSpCostText,
                                             _skillUpgradeCostImage, _skillUpgradeCostText, _skillbuttontext,
                                             _skillUpButtonUIModule, _buttonUIModule, _Levelupfx, _notifyObject);
  static constexpr NamedOperation operations[] = {OPERATION(SkillListElement, OnLevelupShown)};
  return {fields, operations};
}

void SkillListElement::OnLevelupShown() { _Levelupfx->SetTrigger(NameHash("Idle")); }

static bool IsUltra(const TBL::SkillInfoTable::SkillInfo& skill) {
  return skill.SkillType == static_cast<int>(GameSlice::eSkillType::UltraSkill);
}

void SkillListElement::Set(const SkillInfo::Handle& tbl_skillinfo, Callback<const SkillInfo::Handle&> action) {
  tbl_skillinfo_ = tbl_skillinfo;
  const auto& character = *Global::DataManager()->GameDataTable()->m_t_character;
  if (_skilIcon) _skilIcon->Set(character.character_id, tbl_skillinfo);
  SetText(_skillNameText, tbl_skillinfo->Desc);
  SetSPCostText();
  // Worked out once for both helpers, so that the price shown and the state of the button can't
  // disagree.
  const NextLevel next = SkillMangementUtility::NextLevelOf(character, *tbl_skillinfo);
  SetSkillCost(next);
  SetUpgradeButton(next, SkillMangementUtility::LevelOf(character, *tbl_skillinfo));
  // The handle and the callback are copied into the action, which is run long after this call has
  // returned.
  const auto choose = [tbl_skillinfo, action = std::move(action)] { action(tbl_skillinfo); };
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, choose});
}

void SkillListElement::SetSPCostText() {
  constexpr int kSkillPoints = 160127, kMana = 160212;
  const bool isUltra = IsUltra(*tbl_skillinfo_);
  // Ultra skills are paid for with SPCost and the others with EPCost, and the label changes along
  // with the number. A cost of 0 leaves the text empty, while 1500 is written with its thousands
  // separated.
  const int cost = isUltra ? tbl_skillinfo_->SPCost : tbl_skillinfo_->EPCost;
  SetText(
      _skillSpCostText,
      cost > 0 ? StringUtil::Format("{0} {1:n0}", TextExtension::GetText(isUltra ? kSkillPoints : kMana), cost) : "");
}

void SkillListElement::SetSkillCost(const NextLevel& next) {
  // An item that isn't in the table hides the picture, but the cost is still written.
  const auto item = TBL::ItemTable::Item::Find(next.item);
  SetActive(_skillUpgradeCostImage, item != nullptr);
  if (item) SetIcon(_skillUpgradeCostImage, item->Icon_path);
  // At the highest level there is nothing to pay. For an ultra skill the player also sees how many
  // of the item he holds; the others show the cost alone.
  SetText(_skillUpgradeCostText, next.obstacle == NextLevel::IsHighest ? ""
                                 : IsUltra(*tbl_skillinfo_) ? UIExtension::CountText(HeldItems()[next.item], next.cost)
                                                            : StringUtil::Format("{0:n0}", next.cost));
}

void SkillListElement::SetUpgradeButton(const NextLevel& next, int level) {
  constexpr int kLearn = 160194, kUpgrade = 160197, kHighest = 110311, kLevelTooLow = 130061;
  constexpr int kIsHighest = 11000203, kIsAboveCharacter = 11000204, kOpensAtLevel = 11000205;
  // Done before the return below, so the mark is right even on a row without an upgrade button.
  SetActive(_notifyObject, next.obstacle == NextLevel::None);
  if (!_skillUpButtonUIModule) return;
  const bool isUltra = IsUltra(*tbl_skillinfo_);
  // Two obstacles share one label here, but the switch below gives each its own message.
  const bool isTooLow = next.obstacle == NextLevel::CantBeLearned || next.obstacle == NextLevel::IsAboveCharacter;
  // The obstacles come before the level: an ultra skill at level 0 that can't be learned yet reads
  // "too low" and not "learn". Other skills read "upgrade" even at level 0.
  SetText(_skillbuttontext, TextExtension::GetText(next.obstacle == NextLevel::IsHighest ? kHighest
                                                   : isTooLow                            ? kLevelTooLow
                                                   : isUltra && level == 0               ? kLearn
                                                                                         : kUpgrade));
  switch (next.obstacle) {
    case NextLevel::None:
      return _skillUpButtonUIModule->SetButtonAction(true, {this, &SkillListElement::OnSkillUpgrade});
    case NextLevel::IsHighest:
      return _skillUpButtonUIModule->Lock(TextExtension::GetMessageText(kIsHighest));
    case NextLevel::CantBeLearned:
      // This message names the level to reach, taken from Learn_CharLevel.
      return _skillUpButtonUIModule->Lock(
          StringUtil::Format(TextExtension::GetMessageText(kOpensAtLevel), tbl_skillinfo_->Learn_CharLevel));
    case NextLevel::IsAboveCharacter:
      return _skillUpButtonUIModule->Lock(TextExtension::GetMessageText(kIsAboveCharacter));
    case NextLevel::IsTooDear:
      // Unlike the locked cases, this one keeps an action: a press leads to where the missing gold
      // or item can be had. `next` is captured by value because it refers to a local of Set, which
      // is gone by then.
      return _skillUpButtonUIModule->SetButtonAction(
          false, {this, [isUltra, next] {
                    if (!isUltra) return OfferWealth(Wealth::Gold);
                    OpenScreen("Widgets/AcquisitionPathWidget",
                               AcquisitionPathData(next.item, next.cost, AcquisitionLinkState::CharacterSkill));
                  }});
  }
}

// Asks for the skill's group, not for the single skill. Only the effect is played here; the new
// level and cost appear when SkillManagementWidget sees the changed data and calls Set again.
void SkillListElement::OnSkillUpgrade() {
  const auto celebrate = [this](bool isDone) {
    if (isDone && _Levelupfx) _Levelupfx->SetTrigger(NameHash("Levelup"));
  };
  Requests<SkillRequests>().RequestCharacterSkillUpgrade(tbl_skillinfo_->Skill_Group_ID, {this, celebrate},
                                                         ShowFailure());
}
