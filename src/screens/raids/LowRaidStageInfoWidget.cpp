/*
 * Tells of a den and leads into a room for it, either one made by the player or one found by a
 * search. Both ways end in EnterRoom, which opens the room page with the den, the room and its
 * address. A search is a coroutine that carries its own number. StartQuickJoin and EndSearch both
 * raise search_, so a loop or an answer with an older number knows that it has been given up.
 */
#include "screens/raids/LowRaidStageInfoWidget.h"

#include "core/Global.h"
#include "engine/Time.h"
#include "network/NetworkManager.h"
#include "network/requests/PartyRaidRequests.h"
#include "protocol/ContentTypes.h"
#include "screens/shops/EntryOffer.h"
#include "tables/Lookups.h"
#include "ui/DailyEntries.h"
#include "ui/PageManager.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/data/ArenaData.h"

using UIExtension::TextExtension;

static DailyEntries Entries() {
  return DailyEntries::Get("MonsterDen_EntryCount", GameSlice::eContentType::CONTENT_MONSTER_ASSAULT_DEN);
}

// ---- What is told of a den

ComponentParts LowRaidStageInfoBaseWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(LowRaidStageInfoBaseWidget, _entryCountText, _titleText, _contribution_rewardItemUIModule);
  return {fields, {}};
}

RewardItemCollection LowRaidStageInfoBaseWidget::RewardsOf(const MonsterDen& den) {
  std::vector<RewardItemCollection::Item> items;
  // Items and quantities are paired by index, so the quantity list must be at least as long as the
  // item list.
  for (std::size_t i = 0; i < den.MonsterDen_reward_Item.size(); ++i) {
    items.push_back({den.MonsterDen_reward_Item[i], den.MonsterDen_reward_Quantity[i]});
  }
  RewardItemCollection rewards;
  rewards.AddRewards({.gold = den.MonsterDen_reward_gold, .cash = den.MonsterDen_reward_cash}, items,
                     eRewardItemType::LowRaidReward);
  return rewards;
}

void LowRaidStageInfoBaseWidget::Set(const MonsterDen::Handle& den) {
  _tbl_MonsterDen = den;
  if (!den) return;
  if (_rewardItemUIModule) _rewardItemUIModule->SetInfo(RewardsOf(*den));
  RewardItemCollection contribution;
  const RewardItemCollection::Item item{den->Contribution_reward_Item, den->Contribution_reward_Quantity};
  contribution.AddRewards({}, std::span(&item, 1));
  if (_contribution_rewardItemUIModule) _contribution_rewardItemUIModule->SetInfo(contribution);
  // The den's row must have at least two entries in SubMonster.
  SetMonsterInfoUI(std::array{den->MainMonster, den->SubMonster[0], den->SubMonster[1]});
  SetText(_titleText, den->MonsterDen_Title);
  Set_entryCount();
}

void LowRaidStageInfoBaseWidget::Set_entryCount() {
  const DailyEntries entries = Entries();
  // With none left of three, the text reads 0 / 3 with the 0 in red.
  const char* const format = entries.left > 0 ? "{0:n0} / {1:n0}" : "<color=red>{0:n0}</color> / {1:n0}";
  SetText(_entryCountText, StringUtil::Format(format, entries.left, entries.max));
}

// Returns true and leaves the button alone while entries are left, so the caller binds its own
// action. On false the offer to buy is already bound, and the caller must not bind over it. The
// room page uses it in the same way.
bool LowRaidStageInfoBaseWidget::CheckEntry(const Ref<ButtonUIModule>& button) {
  constexpr int kBuyEntries = 11000290;
  if (Entries().left > 0) return true;
  // The new entries come with the answer, and the panel is filled anew.
  const auto buy = [] { Requests<PartyRaidRequests>().RequestMonsterAssaultDenEntryReset({}, ShowFailure()); };
  const auto offer = [button, buy] { OfferEntries("MonsterDen_Refresh_Cost", kBuyEntries, {button, buy}); };
  if (button) button->SetButtonAction(false, {button, offer});
  return false;
}

// ---- The ways into a room

ComponentParts LowRaidStageInfoWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(LowRaidStageInfoWidget, _quickJoin_ButtonUIModule, _makeRoom_ButtonUIModule, _waitingPanel);
  return {fields, {}};
}

void LowRaidStageInfoWidget::Set(const MonsterDen::Handle& den) {
  LowRaidStageInfoBaseWidget::Set(den);
  // Picking another den or refreshing this one gives up a search that is still running for the old
  // contents.
  EndSearch();
  if (!den) return;
  if (_quickJoin_ButtonUIModule && CheckEntry(_quickJoin_ButtonUIModule)) {
    _quickJoin_ButtonUIModule->SetButtonAction(true, {this, &LowRaidStageInfoWidget::StartQuickJoin});
  }
  if (_makeRoom_ButtonUIModule && CheckEntry(_makeRoom_ButtonUIModule)) {
    _makeRoom_ButtonUIModule->SetButtonAction(true, {this, &LowRaidStageInfoWidget::CreateParty});
  }
  RegRefreshAction({this, [this] { Set(_tbl_MonsterDen); }});
}

void LowRaidStageInfoWidget::OnDisabled() {
  LowRaidStageInfoBaseWidget::OnDisabled();
  EndSearch();
}

void LowRaidStageInfoWidget::EnterRoom(std::int64_t room, const std::string& address) {
  OpenScreen("LowRaidRoomSettingPage", LowRaidRoomSettingData(_tbl_MonsterDen, room, address));
}

void LowRaidStageInfoWidget::CreateParty() {
  const auto enter = [this](bool isDone, std::int64_t room, const std::string& address) {
    if (isDone) EnterRoom(room, address);
  };
  Requests<PartyRaidRequests>().RequestMonsterAssaultDenCreateParty(_tbl_MonsterDen->MonsterDenRaid_ID, {this, enter},
                                                                    ShowFailure());
}

void LowRaidStageInfoWidget::StartQuickJoin() {
  // A second press while a search runs changes nothing.
  if (std::exchange(isSearching_, true)) return;
  SetActive(_waitingPanel, true);
  // Lets the back action end the search. EndSearch removes it by comparison, so each call of
  // Cancel has to give an equal callback.
  Global::PageManager()->CurrentPage()->BackAction.push_back(Cancel());
  StartTask(this, Search(++search_));
}

void LowRaidStageInfoWidget::EndSearch() {
  // Raised even if no search is running, which does no harm; the back action is touched only if
  // one was.
  ++search_;
  SetActive(_waitingPanel, false);
  if (!std::exchange(isSearching_, false)) return;
  if (const Ref<Page> page = Global::PageManager()->CurrentPage()) std::erase(page->BackAction, Cancel());
}

// Asks every two seconds. A room that is found too late is left again.
Task LowRaidStageInfoWidget::Search(int search) {
  constexpr int kNothingFound = 11000296;
  constexpr double kPause = 2;
  // A value of 0 or less means no time limit. With 10 seconds and a pause of 2, it asks about five
  // times before giving up.
  const float longest = UIExtension::Table::GlobalWeight::Function::GetValue("MonsterDen_MatchingWatingTime", 0);
  const double end = Time().sinceStart + longest;
  const auto found = [this, search](bool, std::int64_t room, const std::string& address) {
    const bool isFound = room > 0 && !address.empty();
    if (!isFound) return;
    // The server has already put the player into that room, so he must be taken out again. The
    // request is tied to a global object because this widget may be gone before the network is
    // free.
    if (search != search_) {
      return Global::NetworkManager()->WhenFree(
          {Global::SceneObject(), [] { Requests<PartyRaidRequests>().RequestMonsterAssaultDenPartyLeave(); }});
    }
    // Has to come before EnterRoom, while the current page is still the one that holds the back
    // action.
    EndSearch();
    EnterRoom(room, address);
  };
  const auto failed = [this, search](GameSlice::eErrorCode code, const std::exception_ptr&) {
    // The error of a search that was given up is not shown.
    if (search != search_) return;
    EndSearch();
    Global::UIManager()->ShowError(code);
  };
  while (search == search_ && (longest <= 0 || Time().sinceStart < end)) {
    // While another request is under way, this round is skipped and the next comes after the
    // pause.
    if (!Global::NetworkManager()->IsNotworkProcessing()) {
      Requests<PartyRaidRequests>().RequestMonsterAssaultDenQuickJoinPart(_tbl_MonsterDen->MonsterDenRaid_ID,
                                                                          {this, found}, {this, failed});
    }
    co_await RealSeconds(kPause);
  }
  // A search that was ended elsewhere stops without a word. If the time has run out, EndSearch
  // raises the number, so a room that is still reported afterwards counts as too late and is left.
  if (search != search_) co_return;
  EndSearch();
  Global::UIManager()->ShowToast(TextExtension::GetMessageText(kNothingFound));
}
