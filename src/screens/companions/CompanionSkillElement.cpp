/*
 * Shows a companion's skill and either the reason why it can't rise or the buttons that raise it.
 * Set stores companion, skill and action, then calls Refresh, which also runs when the player's
 * data changes. Refresh asks WhyNot first and goes on to SetUpgradeButtons only when there is no
 * reason. The upgrade buttons send requests and don't change the level here; the new level is read
 * from the companion's record at the next Refresh.
 */
#include "screens/companions/CompanionSkillElement.h"

#include "core/Changes.h"
#include "core/Global.h"
#include "network/requests/SkillRequests.h"
#include "player/CompanionMangementUtility.h"
#include "protocol/Companions.h"
#include "protocol/Skills.h"
#include "tables/CharacterTable.h"
#include "tables/CompanionGrowthTable.h"
#include "tables/SkillLevelTable.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/WealthOffer.h"

using CompanionMangementUtility::Owned;
using Database::game::t_skill;
using TBL::SkillLevelTable::Skill_Level;
using UIExtension::TextExtension;

// Returns 0 both for a companion the player doesn't have and for a skill missing from his list, so
// callers needn't tell the two apart.
static int Learned(const Database::game::t_companion* companion, int skillid) {
  if (!companion) return 0;
  const auto found =
      std::ranges::find_if(companion->skill_list, [skillid](const auto& skill) { return skill->skill_id == skillid; });
  return found == companion->skill_list.end() ? 0 : (*found)->level;
}

void CompanionSkillIcon::Set(int target_character_id, const SkillInfo::Handle& tbl_skillinfo) {
  const int level = Learned(Owned(target_character_id).get(), tbl_skillinfo->Skill_ID);
  SetDisableImage(level > 0);
  SetSkillImage(tbl_skillinfo->skillIconResourcePath);
  // An unlearned skill is shown with level 1, in line with LevelOf.
  SetSkillLevelText(std::max(level, 1));
  SetSkillNameText(tbl_skillinfo->Desc);
  SetSkillType(tbl_skillinfo->SkillType);
  SetActive(Host(), true);
}

ComponentParts CompanionSkillElement::Parts() {
  static constexpr Member fields[] = MEMBERS(
      CompanionSkillElement, _companionSkillIcon, _skillUpGradeObject, _skillUpgradeStateText, _skillUpgradeCostText,
      _buttonUIModule, _skillUpgrade_buttonUIModule, _skillUpgrade_Max_buttonUIModule, _Levelupfx, _notifyObject);
  static constexpr NamedOperation operations[] = {OPERATION(CompanionSkillElement, OnLevelupShown)};
  return {fields, operations};
}

void CompanionSkillElement::OnLevelupShown() { _Levelupfx->SetTrigger(NameHash("Idle")); }

int CompanionSkillElement::LevelOf(int characterid, int skillid) {
  return std::max(Learned(Owned(characterid).get(), skillid), 1);
}

void CompanionSkillElement::Set(int target_character_id, const SkillInfo::Handle& tbl_skillinfo, Action action) {
  characterId_ = target_character_id;
  skill_ = tbl_skillinfo;
  action_ = std::move(action);
  // The level is looked up when the button is pressed, so after an upgrade the action gets the
  // current one without another Set.
  const auto tell = [this] { action_(characterId_, skill_, LevelOf(characterId_, skill_->Skill_ID)); };
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, tell});
  Refresh();
}

void CompanionSkillElement::SetChosen(bool isChosen) const {
  if (_buttonUIModule) _buttonUIModule->SetChosen(isChosen);
}

void CompanionSkillElement::OnCSChangeGameDataTable(const ChangedNames& modifiedDataTypes) {
  // A change can arrive before Set, when skill_ is still null and Refresh would dereference it.
  if (skill_ && HasAny(modifiedDataTypes, {"m_t_companion_List", "m_t_player", "m_t_inventory_List"})) Refresh();
}

void CompanionSkillElement::Refresh() {
  if (_companionSkillIcon) _companionSkillIcon->Set(characterId_, skill_);
  const auto companion = Owned(characterId_);
  // There are three outcomes: no reason lets the skill rise, a reason with text is shown, and an
  // empty reason blocks the upgrade while the text stays hidden.
  const std::optional<std::string> reason = WhyNot(companion.get());
  SetText(_skillUpgradeStateText, reason.value_or(""));
  SetActive(_skillUpgradeStateText, reason && !reason->empty());
  SetActive(_skillUpGradeObject, !reason);
  if (reason) return SetActive(_skillUpgradeCostText, false);
  // Dereferencing companion relies on WhyNot giving a reason whenever it is null.
  SetUpgradeButtons(*companion, LevelOf(characterId_, skill_->Skill_ID));
}

// The checks run from the companion to the skill: whether the player has him, his level, his
// promotion, and last whether the table has a further level. The first that fails gives the
// reason.
std::optional<std::string> CompanionSkillElement::WhyNot(const Companion* companion) const {
  constexpr int kOpensAtLevel = 11000205, kOpensAtGrade = 160268, kIsHighest = 11000203;
  if (!companion) return "";
  if (companion->level < skill_->Learn_CharLevel) {
    return StringUtil::Format(TextExtension::GetMessageText(kOpensAtLevel), skill_->Learn_CharLevel);
  }
  const auto row = TBL::CharacterTable::Character::Find(characterId_);
  const auto* const growth = CompanionMangementUtility::GrowthThatTeaches(characterId_, skill_->Skill_ID);
  // The first skill of the row needs no promotion, so a missing growth row doesn't block it.
  const bool isFirst = row && row->Skill_Info[0] == skill_->Skill_ID;
  if (!isFirst && (!growth || companion->promotion_level < growth->PromotionLV)) {
    if (!growth) return "";
    const Color color = UIGlobalReferValue::GetTextGradeColor(UIManager::GetGradeType(growth->Grade));
    const std::string grade =
        fmt::format("<color=#{}>{}</color>", UIGlobalReferValue::ColorToHex(color), growth->Description);
    return TextExtension::GetText(kOpensAtGrade, grade);
  }
  if (Skill_Level::Find(LevelOf(characterId_, skill_->Skill_ID) + 1)) return std::nullopt;
  return TextExtension::GetMessageText(kIsHighest);
}

void CompanionSkillElement::SetUpgradeButtons(const Companion& companion, int level) {
  constexpr int kIsAboveHim = 11000204;
  // The price that is shown is that of the grade at which he learned it.
  const auto* const growth = CompanionMangementUtility::GrowthThatTeaches(characterId_, skill_->Skill_ID);
  const auto price = TBL::SkillLevelTable::CompanionSkill_Level::Find(level + 1);
  // Grade 10 gives index 0 and grade 30 gives index 2. A grade below 10, or no growth row, gives
  // -1, which hides the price, as does an index past the end of Skill_Cost.
  const int grade = growth ? growth->Grade / 10 - 1 : -1;
  const bool isKnown = price && grade >= 0 && grade < std::ssize(price->Skill_Cost);
  SetActive(_skillUpgradeCostText, isKnown);
  if (isKnown && _skillUpgradeCostText) {
    _skillUpgradeCostText->Show(kGold, price->Skill_Cost[static_cast<std::size_t>(grade)]);
  }

  const HeldItems held;
  // Adds up the cost of the levels after the current one up to target, separately for each item.
  // From level 3 to 5 it reads rows 4 and 5; if they cost 100 and 150 of one item, CanPay is asked
  // for 100 and then for 250, because cost refers to the running sum. One failure keeps isPayable
  // false.
  const auto bind = [&](std::size_t place, const Ref<ButtonUIModule>& button, int target, auto request) {
    std::map<int, std::int64_t> costs;
    bool isPayable = true;
    for (int next = level + 1; next <= target; ++next) {
      const auto row = Skill_Level::Find(next);
      if (!row) break;
      std::int64_t& cost = costs[row->Character_NormalSkill_ItemID];
      cost += row->Character_NormalSkill_Cost;
      isPayable = isPayable && held.CanPay(row->Character_NormalSkill_ItemID, cost);
    }
    // A skill can't pass the companion's own level. With both at 10, the single step aims at 11
    // and the other button at 10, so both are locked. Empty costs mean that the very next level
    // has no row.
    const bool isReachable = target > level && target <= companion.level && !costs.empty();
    if (place < _notifyObject.size()) SetActive(_notifyObject[place], isReachable && isPayable);
    if (!button) return;
    if (!isReachable) return button->Lock(TextExtension::GetMessageText(kIsAboveHim));
    const auto offer = [] { OfferWealth(Wealth::Gold); };
    // The button keeps an action when the cost can't be met: pressing it offers gold instead of
    // sending the request.
    if (!isPayable) return button->SetButtonAction(false, {this, offer});
    const auto celebrate = [this](bool isDone) {
      if (isDone && _Levelupfx) _Levelupfx->SetTrigger(NameHash("Levelup"));
    };
    // The request is captured by value because the action outlives this call; companion and skill
    // are read from the element when it is pressed.
    const auto ask = [this, request, celebrate] {
      (Requests<SkillRequests>().*request)(characterId_, skill_->Skill_ID, {this, celebrate}, ShowFailure());
    };
    button->SetButtonAction(true, {this, ask});
  };
  // The first argument is also the index into _notifyObject, so the marks must be listed in the
  // order of these two calls.
  bind(0, _skillUpgrade_buttonUIModule, level + 1, &SkillRequests::RequestCompanionSkillUpgrade);
  bind(1, _skillUpgrade_Max_buttonUIModule, companion.level, &SkillRequests::RequestCompanionSkillMaxUpgrade);
}
