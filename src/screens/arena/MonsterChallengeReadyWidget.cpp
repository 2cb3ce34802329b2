/*
 * Shows the rounds of a challenge with the party that fights them, and handles the choice to go on
 * or give up. The ready widget copies the challenge it is opened with, brings the copy's rounds up
 * to date and prints the rows, the detail panel and the buttons from it. Starting hands that copy
 * to the matching page; giving up goes by way of a popup and a request. The party reads from the
 * player's tables instead, where the run keeps the hit points. CurrentRound counts from 0, and 1
 * is added where a round is printed.
 */
#include "screens/arena/MonsterChallengeReadyWidget.h"

#include "base/Numbers.h"
#include "battle/stats/CombatPower.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "network/requests/ChallengeRequests.h"
#include "player/DataExtension.h"
#include "protocol/Arena.h"
#include "screens/arena/ArenaPage.h"
#include "screens/campaign/PartySettingWidget.h"
#include "ui/Marks.h"
#include "ui/PageManager.h"
#include "ui/UIExtension.h"
#include "ui/UIManager.h"

using GeneralClassForUI::MonsterChallengeForUI;
using RoundState = MonsterChallengeForUI::eRoundsState;
using UIExtension::TextExtension;

// ---- A round

ComponentParts MonsterChallengeRoundInfoElement::Parts() {
  using Element = MonsterChallengeRoundInfoElement;
  static constexpr Member fields[] = MEMBERS(Element, _roundNumText, _rewardUIModule, _clearStateObjectList,
                                             _failStateObjectList, _readyStateObjectList, _closeStateObjectList);
  return {fields, {}};
}

void MonsterChallengeRoundInfoElement::PrintAll(const MonsterChallengeForUI& challenge, int round) {
  SetText(_roundNumText, std::to_string(round + 1));
  PrintReward(challenge, static_cast<std::size_t>(round));
  const bool isPresent = round == challenge.CurrentRound;
  // The order of the tests matters: only the present round gets as far as the question whether it
  // was lost. With CurrentRound 2, rounds 0 and 1 are shown as cleared, 2 as ready or failed, and
  // 3 onwards as closed. Once all is cleared, the first test takes every round.
  const auto* const shown = round < challenge.CurrentRound || challenge.RoundState == RoundState::AllClear
                                ? &_clearStateObjectList
                            : !isPresent                               ? &_closeStateObjectList
                            : challenge.RoundState == RoundState::Fail ? &_failStateObjectList
                                                                       : &_readyStateObjectList;
  for (const auto* const list :
       {&_clearStateObjectList, &_failStateObjectList, &_readyStateObjectList, &_closeStateObjectList}) {
    // The lists are compared by address, so one is switched on and the other three off. That also
    // undoes what an earlier printing left.
    for (const Ref<SceneObject>& object : *list) SetActive(object, list == shown);
  }
}

void MonsterChallengeRoundInfoElement::PrintReward(const MonsterChallengeForUI& challenge, std::size_t round) {
  if (!_rewardUIModule || !challenge.ChallengeRecord) return;
  const auto& row = *challenge.ChallengeRecord;
  // The round indexes the row's arrays directly, so _roundInfoUIList may hold no more elements
  // than the tables have rounds. Arena points go in as an item beside the row's own item, while
  // gold and cash have fields of their own.
  const RewardItemCollection::Item items[] = {{kArenaPointItem, row.RewardArenaPoint[round]},
                                              {row.RewardItem_ID[round], row.RewardItem_Quantity[round]}};
  RewardItemCollection rewards;
  rewards.AddRewards({.gold = row.RewardGold[round], .cash = row.RewardCash[round]}, items);
  _rewardUIModule->SetInfo(rewards);
}

// ---- All of them

ComponentParts MonsterChallengeReadyWidget::Parts() {
  static constexpr Member fields[] = MEMBERS(MonsterChallengeReadyWidget, _roundInfoUIList, _detailPanelStateList,
                                             _titleOfDetailPanelText, _commentOfDetailPanelText, _buttonSetStateList);
  return {fields, {}};
}

void MonsterChallengeReadyWidget::InitializeWidget(const Value& monsterChallenge) {
  const auto* const challenge = monsterChallenge.Get<MonsterChallengeForUI>();
  if (!challenge) return OnPageTransition("ArenaPage");
  // Works on a copy, so that bringing the rounds up to date leaves the caller's challenge as it
  // was.
  _monsterChallenge = *challenge;
  _monsterChallenge.UpdateRoundsInfo();
  SetCustomButton(0, {this, [this] { OnPageTransition("ArenaPage"); }});
  SetCustomButton(1, {this, &MonsterChallengeReadyWidget::OnMatchingStartButton});
  SetCustomButton(2, {this, &MonsterChallengeReadyWidget::OnGiveupButton});
  PrintAll();
  Widget::InitializeWidget(monsterChallenge);
}

void MonsterChallengeReadyWidget::PrintAll() {
  for (std::size_t i = 0; i < _roundInfoUIList.size(); ++i) {
    if (_roundInfoUIList[i]) _roundInfoUIList[i]->PrintAll(_monsterChallenge, static_cast<int>(i));
  }
  PrintDatailPanel();
  // RoundState::Ready is the state of the challenge, while the plain Ready and Confirm are this
  // widget's sets of buttons. Any state but Ready, such as a lost round or a finished challenge,
  // gets Confirm.
  const auto buttons = _monsterChallenge.RoundState == RoundState::Ready ? Ready : Confirm;
  ShowOnly(_buttonSetStateList, buttons);
}

void MonsterChallengeReadyWidget::PrintDatailPanel() {
  constexpr int kRound = 120124, kLost = 120128, kLostRound = 120129, kChoose = 130369;
  const auto panel = _monsterChallenge.RoundState == RoundState::AllClear ? AllClear : Info;
  ShowOnly(_detailPanelStateList, panel);
  const int round = _monsterChallenge.CurrentRound + 1;
  const bool isLost = _monsterChallenge.RoundState == RoundState::Fail;
  // After a defeat the title is plain and the comment names the round; otherwise the title names
  // the round and the comment is plain. CurrentRound 0 is printed as 1.
  SetText(_titleOfDetailPanelText, isLost ? TextExtension::GetText(kLost) : TextExtension::GetText(kRound, round));
  SetText(_commentOfDetailPanelText,
          isLost ? TextExtension::GetText(kLostRound, round) : TextExtension::GetText(kChoose));
}

void MonsterChallengeReadyWidget::OnMatchingStartButton() {
  constexpr int kNobodyComes = 11000353;
  // With a party the matching starts at once. Without one the player is warned first, and the
  // popup is handed StartMatching to go on with.
  if (MonsterChallengeForUI::CalcHaveParty()) return StartMatching();
  Global::UIManager()->OnPopUp(ePopup::TwoBtn, TextExtension::GetMessageText(kNobodyComes),
                               {this, &MonsterChallengeReadyWidget::StartMatching});
}

void MonsterChallengeReadyWidget::StartMatching() {
  OnPageTransition("MonsterChallengeMatchingPage", _monsterChallenge);
}

void MonsterChallengeReadyWidget::OnGiveupButton() {
  constexpr int kGiveUp = 130372;
  // The steps are written from last to first: the popup is given `ask`, which sends the request,
  // and its answer reaches `leave`. The page changes only if the answer reports success.
  const auto leave = [this](bool isDone) {
    if (isDone) OnPageTransition("ArenaPage");
  };
  const auto ask = [this, leave] {
    Requests<ChallengeRequests>().RequestArenaGameChallengeGiveUp({this, leave}, ShowFailure());
  };
  Global::UIManager()->OnPopUp(ePopup::TwoBtn, TextExtension::GetText(kGiveUp), {this, ask});
}

void MonsterChallengeReadyWidget::FinalizeWidget() {
  Widget::FinalizeWidget();
  PageManager& pages = *Global::PageManager();
  // Null while the page manager is busy or when the current page is not the arena's, and then
  // nothing is set up anew.
  const auto arena = pages.IsBusy() ? nullptr : CastTo<ArenaPage>(pages.CurrentPage());
  if (arena) arena->SetFirstSetting();
}

// ---- The party

ComponentParts MonsterChallengePartyMemberEdit::Parts() {
  static constexpr Member fields[] = MEMBERS(MonsterChallengePartyMemberEdit, _partyElementList, _battlePowerText);
  return {fields, {}};
}

void MonsterChallengePartyMemberEdit::Set() {
  PartyMemberEdit::Set();
  int power = DataExtension::GetPlayerCombatPower();
  // A null place adds nothing to the sum.
  for (const auto& place : _partyElementList) power += place ? place->Power() : 0;
  SetText(_battlePowerText, Numbers::Format(std::int64_t{power}, "n0"));
}

void MonsterChallengePartyMemberEdit::SetPartyIcons() {
  const auto& player = *Global::DataManager()->GameDataTable();
  const auto& run = *player.m_t_arena_challenge;
  std::vector<std::shared_ptr<Database::game::t_challenge_companion>> party;
  // Drops null entries and companions outside the party but keeps the order, so those who remain
  // stand without gaps.
  std::ranges::copy_if(run.companion_info, std::back_inserter(party),
                       [](const auto& member) { return member && member->is_party; });
  for (std::size_t i = 0; i < _partyElementList.size(); ++i) {
    const Ref<PartySettingElement>& place = _partyElementList[i];
    if (!place) continue;
    if (i == 0) {
      place->Set(*player.m_t_character);
      place->SetCurrentHP(run.character_hp);
      continue;
    }
    // Place 0 belongs to the character, so party[0] goes to place 1. With two companions, places 1
    // and 2 are filled and place 3 gets null, which is still passed to Set so that the place is
    // told it has nobody.
    const auto member = i <= party.size() ? party[i - 1] : nullptr;
    place->Set(member ? DataExtension::Function::GetCompanionData(player, member->character_id) : nullptr, {}, {});
    // The hit points come from the run's own entry, not from the companion's data.
    if (member) place->SetCurrentHP(member->hp);
  }
}

void MonsterChallengePartyMemberEdit::PartyGroupSetting() {
  constexpr std::size_t kCompanions = 3;
  std::vector<int> ids = MonsterChallengeForUI::CalcPartyCompanionIDListExceptDeath();
  // Brings the list to exactly three ids, with zeros for those who are absent: 11 and 12 become
  // 11, 12, 0.
  ids.resize(kCompanions);
  OpenEditor("Widgets/HPUsePartySettingWidget", std::move(ids));
}

void MonsterChallengePartyMemberEdit::OnPartyGroupSetting(const std::vector<int>& groupMemberids) {
  // The callback for the answer is empty, so nothing is printed again from here; only a failure
  // has a handler.
  Requests<ChallengeRequests>().RequestArenaGameChallengeCompanionGroupAsync(groupMemberids, {}, ShowFailure());
}
