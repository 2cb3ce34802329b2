/*
 * Decides what the start button and the ticket buttons of a stage show and do. SetHuntPlayButton
 * asks for the stage's condition and turns it into one of three outcomes: the caller's action, a
 * lock with its reason, or an offer to get what is missing, be it stamina or entries. The player's
 * rows are read afresh on each call and again on some clicks, because stamina and entry counts
 * change while the button is on screen. The ticket buttons follow the same idea with their own
 * test of tickets, stamina and stars.
 */
#include "screens/campaign/CampaignStartButtonUIModule.h"

#include "base/Numbers.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/requests/SingleGameRequests.h"
#include "player/HeldItems.h"
#include "player/LockTexts.h"
#include "player/MonsterHunt.h"
#include "protocol/Containers.h"
#include "protocol/Player.h"
#include "protocol/PlayerState.h"
#include "screens/shops/CashPopupWidget.h"
#include "tables/Lookups.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/WealthOffer.h"

using TBL::HuntTable::ChapterInfo;
using UIExtension::TextExtension;
using UIExtension::Table::GlobalWeight::Function;
using UIExtension::Table::MonsterHunt::HuntCondition;

namespace {

// Gives null when the player has no row for the group, and callers have to expect that.
std::shared_ptr<Database::game::t_hunt_entry> FindEntry(int huntGroup) {
  const auto& player = *Global::DataManager()->GameDataTable();
  return FindRow(player.m_t_hunt_entry_List, &Database::game::t_hunt_entry::hunt_group, huntGroup);
}

bool HasStamina(const TBL::HuntTable::MonsterHunt& stage, int runs = 1) {
  // Widens the cost before multiplying, so many runs of a costly stage cannot overflow an int. At
  // 6 stamina each, 10 runs need 60.
  return Global::DataManager()->GameDataTable()->m_t_stamina->point >= std::int64_t{stage.Need_Stamina} * runs;
}

// The chapter that has to be cleared before the stage's own.
std::string ChapterBefore(int chapterId) {
  // Takes two lookups: the chapter's row names the chapter to clear, and that one's row has the
  // title. If either is missing the result is an empty string.
  const auto chapter = ChapterInfo::FindIf([=](const auto& row) { return row.ChapterID == chapterId; });
  const auto before =
      chapter ? ChapterInfo::FindIf([&](const auto& row) { return row.ChapterID == chapter->Clear_ChapterID; })
              : nullptr;
  return before ? before->ChapterName : "";
}

}  // namespace

ComponentParts CampaignStartButtonUIModule::Parts() {
  static constexpr Member fields[] = MEMBERS(CampaignStartButtonUIModule, _entryCount, _staminaCount);
  return {fields, {}};
}

void CampaignStartButtonUIModule::SetHuntPlayButton(const Stage& stage, Callback<const Stage&> action) {
  if (!stage) return;
  // Cost and entries are written before the condition is looked at, so a locked stage shows them
  // too.
  SetStaminaCountText(stage->Need_Stamina);
  SetEntryCountText(stage);
  switch (UIExtension::Table::MonsterHunt::ConditionFunction::IsPlayable(*stage)) {
    case HuntCondition::Playable:
      // Stage and action are captured by value, because the click comes long after this call has
      // returned.
      return SetButtonAction(true, {this, [=] { action(stage); }});
    case HuntCondition::LevleLimit:
      return Lock(OpensAtLevel(stage->LimitLV));
    case HuntCondition::LowStamina:
      // The action is given along with false, since a click still has something to do: offer
      // stamina or, if enough has come back, play.
      return SetButtonAction(false, {this, [this, stage, action] {
                                       // It comes back with time, of which no event tells.
                                       if (HasStamina(*stage)) {
                                         // Say the stage needs 10 stamina and the player had 8
                                         // when the button was set. If there are 10 by the click,
                                         // the button is set up again from the current condition,
                                         // and the second click runs whatever that gave it.
                                         // Calling the action directly would skip the other
                                         // conditions.
                                         SetHuntPlayButton(stage, action);
                                         return _button->Click();
                                       }
                                       OfferWealth(Wealth::Stamina);
                                     }});
    case HuntCondition::EntryLimit:
      return OfferEntries(stage);
    case HuntCondition::NoClearChapterCondition:
      return Lock(ClearFirst(ChapterBefore(stage->ChapterID)));
    case HuntCondition::NoRelease:
      return Lock(UIExtension::Table::MonsterHunt::MessageFunction::GetMessageReleaseLimit(*stage));
    case HuntCondition::OncePlayAble:
      return Lock(OnlyOnce());
    case HuntCondition::Error:
      return SetButtonAction(false, {});
  }
}

void CampaignStartButtonUIModule::OfferEntries(const Stage& stage) {
  constexpr int kNoneLeft = 11000208, kTitle = 120123, kAgainToday = 130366, kLeft = 130367;
  // Counts the refills that remain, and is a function so that it can be asked again on the click.
  // With a limit of 3 and one reset used it gives 2, and without a row the whole limit. It keeps
  // the group's number instead of the stage reference, which may be gone by then.
  const auto left = [huntGroup = stage->HuntGroup] {
    const auto entry = FindEntry(huntGroup);
    const int limit = static_cast<int>(Function::GetValue("HuntHard_EntryCountRecharge_LimitCount", 0));
    return limit - (entry ? entry->reset_count : 0);
  };
  // With no refills left there is nothing to sell, so the button is locked instead of opening the
  // popup.
  if (left() <= 0) return Lock(TextExtension::GetMessageText(kNoneLeft));
  // Price and remaining refills are read when the popup opens, not when the button is set. The
  // request is sent from the popup's callback, so opening it alone costs nothing.
  const auto offer = [this, left, huntGroup = stage->HuntGroup] {
    const auto cost = static_cast<std::int64_t>(Function::GetValue("HuntHard_EntryCountRecharge_NeedCash", 0));
    Global::PageManager()->AddWidget(
        "Widgets/CashPopupWidget", CashPopupData{TextExtension::GetText(kTitle),
                                                 TextExtension::GetText(kAgainToday),
                                                 TextExtension::GetText(kLeft, left()),
                                                 cost,
                                                 {this, [this, huntGroup] { RequestHuntMissionRefresh(huntGroup); }}});
  };
  SetButtonAction(false, {this, offer});
}

// The answer brings the new count, and the screen refreshes itself.
void CampaignStartButtonUIModule::RequestHuntMissionRefresh(int huntGroup) {
  Requests<SingleGameRequests>().RequestSingleGameEntryTicketReset(huntGroup, {}, ShowFailure());
}

void CampaignStartButtonUIModule::SetMissionLock(const Stage& stage) {
  constexpr int kAllDone = 11000228;
  Lock(TextExtension::GetMessageText(kAllDone));
  // The stage may be null here, in which case the entry count is hidden. The stamina text is not
  // touched.
  SetEntryCountText(stage);
}

void CampaignStartButtonUIModule::SetStaminaCountText(int count) {
  SetText(_staminaCount, Numbers::Format(std::int64_t{count}, "n0"));
}

void CampaignStartButtonUIModule::SetEntryCountText(const Stage& stage) {
  constexpr int kEntries = 110055;
  // A limit of 0 or less means the stage has no limit on entries, and the count is hidden.
  const bool isLimited = stage && stage->Entry_limitation > 0;
  SetActive(_entryCount, isLimited);
  if (!isLimited) return;
  const auto entry = FindEntry(stage->HuntGroup);
  // The entry is passed on even when it is null, which stands for a group the player has no row
  // for.
  SetText(_entryCount, TextExtension::GetText(kEntries) + " " +
                           UIExtension::Table::MonsterHunt::MessageFunction::GetMessageEntryLimit(
                               entry.get(), stage->Entry_limitation));
}

// ---- Tickets

static constexpr Member buttonMembers[] = MEMBERS(moppingUpButton, _needcount, _obj, _buttonUIModule, _text);
// With constinit the type is set up at compile time, so it can be used during the start of other
// globals whatever their order.
constinit const Type moppingUpButton::type = StructType<moppingUpButton>(buttonMembers);

std::int64_t GetMoppingUpItemCount() {
  constexpr int kTickets = 201;
  return HeldItems().CountOfType(kTickets);
}

void moppingUpButton::SetLabel() const {
  constexpr int kClearTimes = 110233;
  SetText(_text, TextExtension::GetText(kClearTimes, _needcount));
}

void moppingUpButton::Set(const CampaignStartButtonUIModule::Stage& stage, Callback<int> action) const {
  constexpr int kAllStars = 3;
  // The label comes before the checks, so the button names its number of runs even without a stage
  // or module.
  SetLabel();
  if (!_buttonUIModule || !stage) return;
  // Tickets and stamina count for the whole batch, stars for the stage. A button for 10 runs of a
  // stage that costs 6 needs 10 tickets, 60 stamina and 3 stars.
  const bool isReady = GetMoppingUpItemCount() >= _needcount && HasStamina(*stage, _needcount) &&
                       UIExtension::Table::MonsterHunt::Function::GetClearPoint(*stage) >= kAllStars;
  // The count is copied into the callback instead of this, because the panel calls Set on
  // short-lived copies of its buttons. The action is passed even when the button is not ready, and
  // the panel's handler checks the same needs again.
  _buttonUIModule->SetButtonAction(isReady, {_buttonUIModule, [action, count = _needcount] { action(count); }});
}

void moppingUpButton::SetLock(std::string why) const {
  SetLabel();
  // The label is still written when there is no module to lock.
  if (_buttonUIModule) _buttonUIModule->Lock(std::move(why));
}

void moppingUpButton::SetHardModeLock() const {
  constexpr int kHardModeIsClosed = 11000219;
  SetLock(TextExtension::GetMessageText(kHardModeIsClosed));
}
