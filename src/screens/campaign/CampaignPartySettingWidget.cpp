/*
 * Extends the shared party editor with a leader: Set() starts showing them before the base fills
 * the rest, and FinalizeWidget() releases them before the base cleans up.
 */
#include "screens/campaign/CampaignPartySettingWidget.h"

#include "base/Numbers.h"
#include "battle/stats/CombatPower.h"
#include "core/Global.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

#include <algorithm>

ComponentParts CampaignPartySettingWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(CampaignPartySettingWidget, _partyLeader);
  return {fields, {}};
}

void CampaignPartySettingWidget::Set() {
  // The leader appears in a coroutine of its own, and an exception there closes the editor.
  if (_partyLeader) StartCustomCoroutine(_partyLeader->Show(), [this](const std::exception&) { OnRemoveSelf(); });
  PartySettingWidget::Set();
}

// Against the party that is saved.
void CampaignPartySettingWidget::SetPartyBattlePowerText() {
  constexpr int kPartyPower = 130162;
  const int companions = GetPartyBattlePoint(), saved = DataExtension::GetCompanionGroupCombatPower();
  const int power = companions + (_partyLeader ? _partyLeader->Power() : 0);
  std::string number = Numbers::Format(std::int64_t{power}, "n0");
  // The leader is in the number but not in the comparison: companions of 900 against 800 saved,
  // with a leader of 200, give 1,100 in green. Equal powers stay uncoloured.
  if (companions != saved) number = fmt::format("<color={}>{}</color>", companions > saved ? "green" : "red", number);
  SetText(_partyBattlePowText, fmt::format("{} {}", UIExtension::TextExtension::GetText(kPartyPower), number));
}

void CampaignPartySettingWidget::OnSelectCompleteButtonUIModule() {
  constexpr int kPlaceIsEmpty = 11000229;
  // One id of 0 or below counts as an empty place and brings the pop-up, whose callback closes the
  // editor without Complete().
  const bool isFull = std::ranges::all_of(_groupMemberids, [](int id) { return id > 0; });
  if (isFull) return Complete();
  Global::UIManager()->OnPopUp(ePopup::TwoBtn, UIExtension::TextExtension::GetMessageText(kPlaceIsEmpty),
                               {this, [this] { OnRemoveSelf(); }});
}

void CampaignPartySettingWidget::FinalizeWidget() {
  if (_partyLeader) _partyLeader->Release();
  PartySettingWidget::FinalizeWidget();
}
