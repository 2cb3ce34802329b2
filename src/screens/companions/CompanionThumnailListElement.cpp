/*
 * Draws one entry of the roster from a table row, the player's data and the stones he holds. Set
 * does the whole work: it keeps the row and the action, finds out whether the companion is owned,
 * and from that derives the pictures, the stone count and the hint that he can be summoned. A
 * later change of the player's data renews just the hint and the notify mark.
 */
#include "screens/companions/CompanionThumnailListElement.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "player/CompanionMangementUtility.h"
#include "player/DataExtension.h"
#include "player/NotificationManager.h"
#include "tables/CompanionGrowthTable.h"
#include "ui/CompanionGrowth.h"
#include "ui/UIExtension.h"

using CompanionMangementUtility::Function;

ComponentParts CompanionThumnailListElement::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CompanionThumnailListElement, _companionIcon, _summonStoneSliderImage, _summonStoneText, _buttonUIModule,
              _equippedMarkObj, _conditionNotifyText, _backgroundimage, _notifyImage);
  return {fields, {}};
}

void CompanionThumnailListElement::Set(const Row& tbl_character, Callback<int> action, const HeldItems& held) {
  row_ = tbl_character;
  action_ = std::move(action);
  // Without a row the old pictures stay, and CharacterId answers 0.
  if (!row_) return;
  const auto& player = *Global::DataManager()->GameDataTable();
  const int id = row_->character_id;
  // Must come before the steps below, which all work from isOwned_ or from the cost that depends
  // on it.
  isOwned_ = DataExtension::Function::GetCompanionData(player, id) != nullptr;
  if (_companionIcon) _companionIcon->SetIcon(row_);
  // Both pictures are needed, as one is switched on and the other off.
  if (_backgroundimage.size() > 1) {
    SetActive(_backgroundimage[0], isOwned_);
    SetActive(_backgroundimage[1], !isOwned_);
  }
  SetActive(_equippedMarkObj, std::ranges::count(player.m_t_companion_hunt_group->selected_character_ids, id) > 0);
  SetStones(held);
  SetConditionNotifyText(held);
  if (_buttonUIModule) _buttonUIModule->SetButtonAction(true, {this, &CompanionThumnailListElement::OnClick});
  SetNotify();
}

void CompanionThumnailListElement::OnClick() { action_(row_->character_id); }

// The last step of the table is never told here.
void CompanionThumnailListElement::SetStones(const HeldItems& held) {
  using TBL::CompanionGrowthTable::StoneQuantity;
  hoidingCount_ = static_cast<int>(held[row_->StoneID]);
  // A negative cost counts as 0, and 0 hides the stone text further on. An owned companion also
  // gets 0 once his grade plus one reaches the number of rows: with 6 rows, grade 4 keeps its cost
  // and grade 5 has none.
  stoneCost_ = std::max(0, Function::GetNeedStonecost(row_->character_id));
  if (isOwned_) {
    const auto& companion = *CompanionMangementUtility::Owned(row_->character_id);
    if (companion.evolution_grade + 1 >= static_cast<int>(StoneQuantity::Count())) stoneCost_ = 0;
  }
  SetText(_summonStoneText, CompanionMangementUtility::StoneText(hoidingCount_, stoneCost_));
}

// Shows the hint or the stone count, not both, and neither for an owned companion. It reads
// stoneCost_, so SetStones has to run first.
void CompanionThumnailListElement::SetConditionNotifyText(const HeldItems& held) {
  constexpr int kCanBeSummoned = 160191;
  const bool canBeSummoned = !isOwned_ && row_->useCharacter && Function::GetSummonPossable(row_->character_id, held);
  SetText(_conditionNotifyText, canBeSummoned ? UIExtension::TextExtension::GetText(kCanBeSummoned) : "");
  SetActive(_conditionNotifyText, canBeSummoned);
  SetActive(_summonStoneText, !isOwned_ && !canBeSummoned && stoneCost_ > 0);
}

void CompanionThumnailListElement::SetNotify() {
  // No record for this companion means nothing to tell, so the mark is hidden.
  const auto* const found = Global::NotificationManager()->GetCompanionNotify(row_->character_id);
  SetActive(_notifyImage, found && found->Any());
}

void CompanionThumnailListElement::OnCSChangeGameDataTable(const ChangedNames&) {
  // A change may arrive before Set has given this entry a row.
  if (!row_) return;
  // The empty braces build a new HeldItems, so the hint follows the present stock.
  SetConditionNotifyText({});
  SetNotify();
}
