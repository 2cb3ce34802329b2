/*
 * Shows the mine's floors, its daily gold and its invasions. Opening the section sends a request,
 * and its answer fills the gold, the alarm and then the list. Collecting gold ends in the same
 * request, so everything is drawn again from the new state. The floors' states come from
 * `MineFloors`, and a chosen floor passes through `Open` to `FillPanel`, which also marks it in
 * the list.
 */
#include "screens/dungeons/MineAttack.h"

#include "battle/stats/CombatPower.h"
#include "core/Global.h"
#include "network/requests/MineAttackRequests.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"
#include "ui/icons/BattlePower.h"

using UIExtension::TextExtension;
using Floor = MineFloors::Floor;

// ---- A floor

ComponentParts MineAttackElement::Parts() {
  static constexpr Member fields[] = MEMBERS(
      MineAttackElement, _recommandCombatPowObject, _recommandCombatPowText, _titleText, _buttonUIModule, _goldObject,
      _goldRewardText, _canGainGoldMark, _clearedMask, _invasionObject, _entryEnableMark, _blockmark, _lockmark);
  return {fields, {}};
}

// A floor has one state, and the marks below are switched on or off by it every time, since list
// elements may be used again for other floors.
void MineAttackElement::SetInfo(const Floor& floor, int partyPower, Callback<int> action) {
  using State = MineFloors::State;
  constexpr int kClearBefore = 11000184, kClearAbove = 11000306, kIsCleared = 11000305;
  const MineFloors mine;
  const State state = mine.StateOf(floor);
  const bool isInvaded = state == State::Invaded, isBlocked = state == State::Blocked, isOpen = state == State::Open,
             isCleared = state == State::Cleared;
  SetText(_titleText, isInvaded || isBlocked ? fmt::format("<color=#ffa257>{}</color>", floor.InfiniteDungeon_Title)
                                             : floor.InfiniteDungeon_Title);
  SetText(_goldRewardText, StringUtil::Format("{0:n0}", floor.Profit_reward));
  SetActive(_lockmark, state == State::Locked);
  SetActive(_invasionObject, isInvaded || isBlocked);
  SetActive(_blockmark, isBlocked);
  SetActive(_recommandCombatPowObject, isInvaded || isOpen);
  SetActive(_entryEnableMark, isInvaded || isOpen);
  // The gold is shown where it has been won, also on a blocked floor, whose share can't be
  // collected for now.
  SetActive(_goldObject, isBlocked || isCleared);
  // Of this mask and the next mark a cleared floor has exactly one: the mask after today's gold
  // was collected, the mark before.
  SetActive(_clearedMask, isCleared && mine.IsCollected());
  SetActive(_canGainGoldMark, isCleared && !mine.IsCollected());
  if (isInvaded || isOpen) {
    const auto monster = mine.MonsterOf(floor);
    // An open floor asks for its own power, an invaded one for that of its invader, or 0 if none
    // is found.
    const int power = isOpen ? floor.RecommandPower : monster ? monster->RecommandPower : 0;
    SetText(_recommandCombatPowText, PartyPower::Text(power, partyPower));
  }
  if (!_buttonUIModule) return;
  if (isInvaded || isOpen) {
    // Copies the id, because the press comes after `floor` has gone out of reach.
    const auto choose = [action = std::move(action), id = floor.InfiniteDungeon_ID] { action(id); };
    return _buttonUIModule->SetButtonAction(true, {this, choose});
  }
  // What remains here is locked, blocked or cleared; pressing such a floor explains why it can't
  // be entered.
  const int why = state == State::Locked ? kClearBefore : isBlocked ? kClearAbove : kIsCleared;
  const auto explain = [text = TextExtension::GetMessageText(why)] { Global::UIManager()->ShowToast(text); };
  _buttonUIModule->SetButtonAction(isCleared, {this, explain});  // what is done isn't locked
}

void MineAttackElement::Mark(bool isChosen) {
  if (_buttonUIModule) _buttonUIModule->SetChosen(isChosen);
}

// ---- All of them

void MineAttackList::Set(Callback<int> action) {
  // Stored before `SetContents`, as `OnAddItem` reads both this and the power for the elements
  // that the list asks for.
  action_ = std::move(action);
  // Worked out once, so that all floors are compared with the same power.
  partyPower_ = DataExtension::GetPartyCombatPower();
  ResetPosition();
  SetContents(static_cast<int>(Floor::Count()));
  const MineFloors mine;
  const int invaded = mine.FirstInvadedFloor();
  // An invasion comes first: with floor 3 invaded and floor 7 the last cleared, the list moves to
  // 3. If nothing is cleared and the id has no row, it stays at the start.
  ShowFloor(invaded >= 0 ? invaded : mine.LastCleared());
}

// The list counts positions while the rest of the code speaks of ids, so ids are turned into
// positions here; -1 means that there is no such floor.
static int IndexOf(int id) {
  const auto floors = Floor::Rows();
  const auto found = std::ranges::find(floors, id, &Floor::InfiniteDungeon_ID);
  return found == floors.end() ? -1 : static_cast<int>(found - floors.begin());
}

void MineAttackList::ShowFloor(int id) {
  if (const int index = IndexOf(id); index >= 0) MoveToGrid(index);
}

void MineAttackList::OnAddItem(const Ref<DynamicListElement>& element, int index) {
  const auto shown = CastTo<MineAttackElement>(element);
  if (!shown) return;
  // `index` is a place in the table's rows, which holds because `Set` gives the list as many items
  // as there are rows.
  shown->SetInfo(Floor::Rows()[static_cast<std::size_t>(index)], partyPower_, action_);
}

void MineAttackList::Mark(const Ref<DynamicListElement>& element, bool isChosen) {
  if (const auto shown = CastTo<MineAttackElement>(element)) shown->Mark(isChosen);
}

// An id without a floor becomes -1. `ClearMarks` relies on this when it passes 0, so no floor may
// have that id.
void MineAttackList::ChooseFloor(int id) { Choose(IndexOf(id)); }

// ---- The section

ComponentParts MineAttack::Parts() {
  static constexpr Member fields[] =
      MEMBERS(MineAttack, _mineAttackList, _mineAttackStageInfoWidget, _alarmObject, _alarmText, _alarmButtonUIModule,
              _miningGoldObject, _miningGoldNotify, _miningGoldButtonUIModule, _miningGoldText);
  return {fields, {}};
}

void MineAttack::InitializeWidget() {
  Init();
  SlideSection::InitializeWidget();
}

RequestFailed MineAttack::CloseOnFailure() {
  // Given to both requests of the section: after a failure its numbers can't be relied on, so it
  // tells the error and closes.
  return {this, [this](GameSlice::eErrorCode code, const std::exception_ptr&) {
            Global::UIManager()->ShowError(code);
            FinalizeWidget();
          }};
}

void MineAttack::Init() {
  // Gold and alarm stay hidden until the answer has come, so that old values aren't shown
  // meanwhile.
  SetActive(_miningGoldObject, false);
  SetActive(_alarmObject, false);
  Requests<MineAttackRequests>().MonsterAssaultMineAttackInfo({this, &MineAttack::ReceiveMonsterAssaultMineAttackInfo},
                                                              CloseOnFailure());
}

void MineAttack::ReceiveMonsterAssaultMineAttackInfo(bool result) {
  if (!result) return FinalizeWidget();  // its button asks again
  SetMiningGold();
  SetAlarmMessage();
  if (_mineAttackList) _mineAttackList->Set({this, &MineAttack::Open});  // in the room that they leave
}

// An unknown floor leaves the panel as it was, and the list is then left without a chosen one.
void MineAttack::FillPanel(int floorId) {
  const auto floor = Floor::Find(floorId);
  if (floor && _mineAttackStageInfoWidget) _mineAttackStageInfoWidget->Set(floor);
  if (_mineAttackList) _mineAttackList->ChooseFloor(floorId);
}

void MineAttack::ClearMarks() {
  if (_mineAttackList) _mineAttackList->ChooseFloor(0);
}

void MineAttack::SetMiningGold() {
  constexpr int kCollected = 110238, kClearFirst = 11000312, kCollectedToday = 11000187;
  const MineFloors mine;
  // There is something to collect once a floor is cleared, and just once a day.
  const bool isReady = mine.LastCleared() >= 1 && !mine.IsCollected();
  SetActive(_miningGoldObject, true);
  SetActive(_miningGoldNotify, isReady);
  if (!isReady) {
    // Tells the two reasons apart: nothing cleared yet shows "0" and asks for a first floor,
    // otherwise the gold has been collected today.
    const bool hasNone = mine.LastCleared() < 1;
    SetText(_miningGoldText, hasNone ? "0" : TextExtension::GetText(kCollected));
    if (_miningGoldButtonUIModule) {
      _miningGoldButtonUIModule->Lock(TextExtension::GetMessageText(hasNone ? kClearFirst : kCollectedToday));
    }
    return;
  }
  const MineFloors::Gold gold = mine.GoldOfToday();
  // The blocked part is in the total: 1500 with 300 blocked reads 1,500 (-300), of which 1200 can
  // be collected.
  SetText(_miningGoldText, StringUtil::Format(gold.blocked > 0 ? "{0:n0}<color=red>(-{1:n0})</color>" : "{0:n0}",
                                              gold.total, gold.blocked));
  if (_miningGoldButtonUIModule) {
    _miningGoldButtonUIModule->SetButtonAction(true, {this, [this, gold] { Collect(gold); }});
  }
}

// Asks first if part of the gold would be missed, since the day's gold is collected in one go.
// With nothing blocked the request goes out at once.
void MineAttack::Collect(MineFloors::Gold gold) {
  constexpr int kSomeIsBlocked = 11000194;
  const int free = gold.total - gold.blocked;
  if (gold.blocked < 1) return RequestMineAttackReward(free);
  Global::UIManager()->OnPopUp(ePopup::TwoBtn, TextExtension::GetMessageText(kSomeIsBlocked),
                               {this, [this, free] { RequestMineAttackReward(free); }});
}

void MineAttack::RequestMineAttackReward(int miningGold) {
  constexpr int kCollected = 11000186;
  const auto tell = [this](bool result, int gold) {
    if (!result) return;
    // Names the amount in the answer, not the one that was asked for.
    Global::UIManager()->ShowToast(StringUtil::Format(TextExtension::GetMessageText(kCollected), gold));
    // Loads the mine again, so that the button locks and the floors change from the gold mark to
    // the mask.
    Init();
  };
  Requests<MineAttackRequests>().MonsterAssaultMineAttackReward(miningGold, {this, tell}, CloseOnFailure());
}

void MineAttack::SetAlarmMessage() {
  constexpr int kInvaded = 130350;
  const MineFloors mine;
  SetActive(_alarmObject, mine.InvasionCount() > 0);
  if (mine.InvasionCount() == 0) return;
  SetText(_alarmText, TextExtension::GetText(kInvaded, mine.InvasionCount()));
  if (!_alarmButtonUIModule) return;
  const int first = mine.FirstInvadedFloor();
  // The button leads to a floor, so it is hidden if the first invaded one isn't in the table.
  SetActive(_alarmButtonUIModule, Floor::Find(first) != nullptr);
  // Moves the list without choosing the floor, so no panel opens.
  _alarmButtonUIModule->SetButtonAction(true, {this, [this, first] {
                                                 if (_mineAttackList) _mineAttackList->ShowFloor(first);
                                               }});
}
