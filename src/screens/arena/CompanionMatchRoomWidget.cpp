/*
 * Runs the league's room, where the player sees his party, opponents, tickets and daily rewards.
 * The entrance passes in the standing, which supplies the rank, and the rest is read from the
 * player's data. Requests made here don't redraw the room themselves: when the data changes,
 * OnCSChangeGameDataTable prints it again. The battles are started by the elements of the grid,
 * and the party is changed in a window of its own.
 */
#include "screens/arena/CompanionMatchRoomWidget.h"

#include "core/DataManager.h"
#include "core/Global.h"
#include "network/requests/CompanionBattleRequests.h"
#include "player/DataExtension.h"
#include "protocol/Battles.h"
#include "screens/arena/ArenaPage.h"
#include "screens/arena/CompanionLeague.h"
#include "tables/CompanionBattle.h"
#include "tables/Lookups.h"
#include "tables/Messages.h"
#include "ui/Marks.h"
#include "ui/PageManager.h"
#include "ui/ScreenLinks.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/items/ItemToolTipWidget.h"
#include "ui/rewards/RewardItemCollection.h"

using TBL::CompanionBattle::DailyReward;
using UIExtension::TextExtension;

static constexpr int kNextTicket = 160366;

ComponentParts CompanionMatchRoomWidget::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CompanionMatchRoomWidget, _companionElements, _battlePower, _rank, _tickets, _refreshTime, _honorCount,
              _rewardGauge, _rewardIcon, _rewardItem, _matchGrid, _timeGauge, _remainTime, _rewardTooltip);
  static constexpr NamedOperation operations[] = {OPERATION(CompanionMatchRoomWidget, OnClickChangeCompanion),
                                                  OPERATION(CompanionMatchRoomWidget, OnClilckBattleRecord),
                                                  OPERATION(CompanionMatchRoomWidget, OnClickRefresh),
                                                  OPERATION(CompanionMatchRoomWidget, OnClickRewardTooltip)};
  return {fields, operations};
}

void CompanionMatchRoomWidget::InitializeWidget(const Value& standing) {
  constexpr int kRank = 160353;
  const auto* const info = standing.Get<std::shared_ptr<GameSlice::CompanionBattleResultInfo>>();
  // Without a standing the room closes before anything is set up.
  if (!info || !*info) return OnRemoveSelf();
  Widget::InitializeWidget(standing);
  SetText(_rank, TextExtension::GetText(kRank, (*info)->ranking));
  PrintTickets();
  InitUser();
  InitCompanion();
  InitReward();
  CompanionLeague::ShowHours(_timeGauge, _remainTime);
}

// Closed by the player, it leaves the arena's page as new.
void CompanionMatchRoomWidget::FinalizeWidget() {
  Widget::FinalizeWidget();
  PageManager& pages = *Global::PageManager();
  // While the page manager is busy, the arena is left alone. Otherwise Show selects the league's
  // tab again, which makes the entrance ask for a new standing.
  const auto arena = pages.IsBusy() ? nullptr : CastTo<ArenaPage>(pages.CurrentPage());
  if (arena) arena->Show(ArenaPage::eArenaType::kCompanionLeague);
}

// The league's record is never named among what has changed.
void CompanionMatchRoomWidget::OnCSChangeGameDataTable(const ChangedNames&) {
  // For that reason the names are ignored and everything taken from the record is printed anew.
  // The rank isn't, because it comes from the standing given at the start.
  PrintTickets();
  InitUser();
  InitCompanion();
  InitReward();
}

static std::string TicketTime() {
  constexpr std::int64_t kHour = 60;
  // The value is in minutes: 135 becomes 2 hours and 15 minutes. The text doesn't run down by
  // itself but is renewed with the tickets.
  const std::int64_t minutes = CompanionLeague::Record().change_tick;
  return TextExtension::GetText(kNextTicket, minutes / kHour, minutes % kHour);
}

void CompanionMatchRoomWidget::PrintTickets() {
  constexpr int kTickets = 160365;
  const float most = UIExtension::Table::GlobalWeight::Function::GetValue("CompanionBattle_MaxPossessCount", 0);
  SetText(_tickets, TextExtension::GetText(kTickets, CompanionLeague::Record().ticket, most));
  SetText(_refreshTime, TicketTime());
}

void CompanionMatchRoomWidget::InitUser() {
  // Setting the list again also checks anew whether the party is full, which decides if the start
  // buttons are locked.
  if (_matchGrid) _matchGrid->Show(CompanionLeague::Record().battle_user_list);
}

void CompanionMatchRoomWidget::InitCompanion() {
  const auto& player = *Global::DataManager()->GameDataTable();
  const std::vector<int> party = CompanionLeague::Party();
  for (std::size_t i = 0; i < _companionElements.size(); ++i) {
    if (!_companionElements[i]) continue;
    // Places beyond the party are set too, with id 0, so that nobody drawn there earlier remains.
    const int id = i < party.size() ? party[i] : 0;
    _companionElements[i]->Set(DataExtension::Function::GetCompanionData(player, id), {}, {});
  }
  SetText(_battlePower, std::to_string(CompanionLeague::PartyPower()));
}

// ---- Rewards

void CompanionMatchRoomWidget::InitReward() {
  const auto& record = CompanionLeague::Record();
  SetText(_honorCount, fmt::format("x{}", record.honor));
  ShowFirst(_rewardGauge, record.honor);
  for (std::size_t i = 0; i < _rewardIcon.size(); ++i) {
    // Steps count from 1, in the table as well as in daily_reward, so the first icon stands for
    // step 1.
    const int step = static_cast<int>(i) + 1;
    const auto row = DailyReward::Find(step);
    const Ref<AccumulateRewardButtonUIModule>& icon = _rewardIcon[i];
    const RewardItemEntity held{row ? TBL::ItemTable::Item::Find(row->Reward_ID) : nullptr,
                                row ? row->Reward_Value : 0};
    // A step without a row or a known item clears its place.
    if (i < _rewardItem.size() && _rewardItem[i]) _rewardItem[i]->Set(held.item ? &held : nullptr);
    SetActive(icon, row != nullptr);
    if (!icon || !row) continue;
    // Being taken goes before being reached. With 12 honour, a step at 10 can be taken until it is
    // listed in daily_reward, and one at 20 is still closed.
    const bool isTaken = std::ranges::count(record.daily_reward, step) > 0, isReached = record.honor >= row->StarPoint;
    icon->SetText(std::to_string(row->StarPoint));
    icon->SetAccumulateRewardState(isTaken     ? AccumulateRewardState::clear
                                   : isReached ? AccumulateRewardState::able
                                               : AccumulateRewardState::disable);
    // The button works in every state. Where there is nothing to take, it says whether the reward
    // has been taken already or honour is lacking. The reason is fixed here and renewed when the
    // rewards are printed again.
    const auto tell = [code = isTaken ? GameSlice::eErrorCode::GAME_COMPANION_BATTLE_REWARD_ALREADY
                                      : GameSlice::eErrorCode::GAME_COMPANION_BATTLE_HONOR_SHORTAGE] {
      Global::UIManager()->ShowToast(System::Linq::EnumExtensions::GetErrorMessage(code));
    };
    const auto take = [this, step] { OnClickReward(step); };
    icon->SetButtonAction(true, isReached && !isTaken ? Callback<>(this, take) : Callback<>(this, tell));
  }
}

void CompanionMatchRoomWidget::OnClickReward(int step) {
  constexpr int kHonourReward = 160370;
  const auto received = [](bool success, int id) {
    // What is shown comes from the table, by the step that the answer names. The icon's state
    // isn't changed here but follows from the player's data.
    const auto row = DailyReward::Find(id);
    if (!success || !row) return;
    const auto rewards = std::make_shared<RewardItemCollection>();
    rewards->Additem(row->Reward_ID, row->Reward_Value);
    Global::UIManager()->ShowRewards(TextExtension::GetText(kHonourReward), rewards);
  };
  Requests<CompanionBattleRequests>().RequestCompanionBattleRewardAsync(step, {this, received}, ShowFailure());
}

// ---- Buttons

void CompanionMatchRoomWidget::OnClickChangeCompanion() {
  // The editor gets a copy of the party, so changes made there don't touch the record before they
  // are sent.
  OpenScreen("Widgets/CompanionMatchPartySettingWidget", CompanionLeague::Party());
}

void CompanionMatchRoomWidget::OnClilckBattleRecord() { OpenScreen("Widgets/CompanionMatchRecordWidget"); }

void CompanionMatchRoomWidget::OnClickRefresh() {
  // Success needs no callback, since the new opponents are read from the record when the player's
  // data changes.
  Requests<CompanionBattleRequests>().RequestCompanionBattleUserRefreshAsync({}, ShowFailure());
}

void CompanionMatchRoomWidget::OnClickRewardTooltip() {
  const auto fill = [this](const Ref<Widget>& widget) {
    // The time is worked out when the window is filled, not when the button is pressed.
    if (const auto tooltip = CastTo<ItemToolTipWidget>(widget)) tooltip->SetData(_rewardTooltip, TicketTime());
  };
  Global::PageManager()->AddWidget("Widgets/ItemToolTipWidget", {}, {this, fill});
}
