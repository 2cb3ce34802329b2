/*
 * Leads from the arena into one round of the challenge. Entry sets two things going side by side:
 * the request that brings the wave group, and a coroutine that keeps the time, shows a monster and
 * starts the battle. They meet in _waveGroupID. The visit number rises on entry and on exit, so
 * that a callback of the request which comes late finds a different number and does nothing. A
 * missing record, a failed request or an answer that takes too long sends the player back.
 */
#include "screens/arena/MonsterChallengeMatchingPage.h"

#include "battle/character/Character.h"
#include "battle/level/IngameSetting.h"
#include "core/Global.h"
#include "engine/Time.h"
#include "network/NetworkManager.h"
#include "network/requests/ChallengeRequests.h"
#include "player/DataExtension.h"
#include "tables/MonsterStatusInfo.h"
#include "tables/MonsterTable.h"
#include "tables/WaveTable.h"
#include "ui/PageManager.h"
#include "ui/UIManager.h"

using GeneralClassForUI::MonsterChallengeForUI;

ComponentParts MonsterChallengeMatchingPage::Parts() {
  static constexpr Member fields[] =
      MEMBERS(MonsterChallengeMatchingPage, _waitingTimeText, _searchImageObject, _monsterInfoObject, _canvasGroup,
              _objectSlot, _monsterNameText, _monsterElementText, _monsterBattlePowerText);
  return {fields, {}};
}

Task MonsterChallengeMatchingPage::OnEnterPage(Value monsterChallenge) {
  const auto* const challenge = monsterChallenge.Get<MonsterChallengeForUI>();
  ++visit_;
  // The page can be entered more than once. A group left from the last round would pass for an
  // answer to the new request.
  _waveGroupID = 0;
  ShowMonsterInfoPanel(false);
  if (challenge && challenge->ChallengeRecord) {
    _monsterChallenge = *challenge;
    // The player may have left by the time this runs, so the visit is compared before anything is
    // sent.
    Global::NetworkManager()->WhenFree({this, [this, visit = visit_] {
                                          if (visit == visit_) RequestStart();
                                        }});
    StartCustomCoroutine(LeadIntoBattle());
  } else {
    Global::PageManager()->OnBackPage();
  }
  co_await Page::OnEnterPage(monsterChallenge);
}

void MonsterChallengeMatchingPage::OnExitPage() {
  ++visit_;
  model_.Release();
  Page::OnExitPage();
}

void MonsterChallengeMatchingPage::RequestStart() {
  const auto received = [this, visit = visit_](bool result, int waveGroup) {
    if (visit != visit_) return;
    _waveGroupID = waveGroup;
    // A group below 1 counts as a failure even where the result is good, since 0 already stands
    // for no answer.
    if (!result || waveGroup < 1) Global::PageManager()->OnBackPage();
  };
  const auto failed = [this, visit = visit_](GameSlice::eErrorCode code, const std::exception_ptr&) {
    if (visit != visit_) return;
    Global::UIManager()->ShowError(code);
    Global::PageManager()->OnBackPage();
  };
  Requests<ChallengeRequests>().RequestArenaGameChallengeStartAsync(
      _monsterChallenge.ChallengeRecord, _monsterChallenge.CurrentRound,
      MonsterChallengeForUI::CalcPartyCompanionIDListExceptDeath(), {}, {this, received}, {this, failed});
}

Task MonsterChallengeMatchingPage::LeadIntoBattle() {
  constexpr double kSearching = 3, kShowing = 3;
  const double begin = Time().sinceStart;
  // The search lasts 3 seconds at least and 6 without an answer. An answer after 1 second shows
  // the monster at 3, one after 4.5 seconds at about 4.5. The battle begins at 6 either way, so a
  // late answer shortens the time for which the monster is seen.
  const auto isWaiting = [=, this] {
    const double passed = Time().sinceStart - begin;
    return passed < kSearching || (_waveGroupID == 0 && passed < kSearching + kShowing);
  };
  while (isWaiting()) co_await NextFrame();
  if (_waveGroupID == 0) co_return Global::PageManager()->OnBackPage();
  ShowMonster();
  while (Time().sinceStart - begin < kSearching + kShowing) co_await NextFrame();
  StartBattle();
}

void MonsterChallengeMatchingPage::ShowMonsterInfoPanel(bool isShown) {
  SetActive(_searchImageObject, !isShown);
  SetActive(_monsterInfoObject, isShown);
}

// The first one of the first wave.
void MonsterChallengeMatchingPage::ShowMonster() {
  using TBL::WaveTable::WaveTable;
  const auto wave = WaveTable::FindIf([this](const WaveTable& each) { return each.WaveGroup == _waveGroupID; });
  const auto monster = wave ? TBL::MonsterTable::Monster::Find(wave->SummonMonster_ID[0]) : nullptr;
  // Without a wave or a monster the search image stays up, and the battle still starts on time.
  if (!monster) return;
  const int status = wave->SummonMonster_Status[0];
  const auto stats = TBL::MonsterStatusInfo::MonsterStatusInfo::Find(status);
  SetText(_monsterNameText, monster->Name);
  SetText(_monsterElementText, DataExtension::Function::GetMonsterElementName(monster->Element));
  SetText(_monsterBattlePowerText, stats ? std::to_string(stats->AttackPower) : "");
  model_.LoadMonster(monster->Monster_ID, status, {this, [this](const Ref<Character>& shown) {
                                                     if (_objectSlot) _objectSlot->Init(shown->Host());
                                                     // The panels change over only when the model has
                                                     // arrived; the texts are filled in before that.
                                                     ShowMonsterInfoPanel(true);
                                                   }});
}

void MonsterChallengeMatchingPage::StartBattle() {
  BattleDescription battle;
  battle.IngameBattleType = IngameBattleType::ArenaChellange_1st;
  battle.tbl_ArenaChallenge = _monsterChallenge.ChallengeRecord;
  battle.ArenaChallengeId = _monsterChallenge.ChallengeRecord->MonsterChallenge_ID;
  battle.ArenaChallengeRound = _monsterChallenge.CurrentRound;
  battle.WaveGroupID = _waveGroupID;
  // Read before `battle` is moved into the call below. The leading `::` there picks the free
  // function, as the plain name would find this method, which takes no arguments.
  const int area = battle.tbl_ArenaChallenge->Hunt_Stage;
  if (!::StartBattle(std::move(battle), area)) Global::PageManager()->OnBackPage();
}
