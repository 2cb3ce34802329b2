/*
 * Ends a battle's page: the battle's interface is hidden, the outcome is copied from the battle's
 * setting into the shared `_battleResultData`, and the request that suits the mode goes out. A
 * table keyed by the battle's type names the request, the widget and the pages that follow, so the
 * steps themselves hardly ask about modes. SingleGameEnd leaves the request to a task that waits
 * for an idle network; MultiGameEnd sends it at once and guards against a second run. The answers
 * return through callbacks, which show a result, offer a retry, close the room or go on to
 * OutgameTransition.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "engine/Time.h"
#include "network/BattleRequest.h"
#include "network/NetworkManager.h"
#include "network/requests/ChallengeRequests.h"
#include "network/requests/CompanionBattleRequests.h"
#include "network/requests/DailyDungeonRequests.h"
#include "network/requests/MatchRequests.h"
#include "network/requests/MineAttackRequests.h"
#include "network/requests/PartyRaidRequests.h"
#include "network/requests/SingleGameRequests.h"
#include "protocol/Arena.h"
#include "protocol/Battles.h"
#include "protocol/Companions.h"
#include "protocol/Matches.h"
#include "protocol/PlayerState.h"
#include "protocol/Rewards.h"
#include "protocol/Stages.h"
#include "screens/battle/IngameBattlePage.h"
#include "screens/battle/end/IngameMonsterChallengeResultWidget.h"
#include "screens/battle/end/IngameSingleResultWidget.h"
#include "screens/chat/ChatWidget.h"
#include "tables/Messages.h"
#include "tables/MonsterAssaultTable.h"
#include "ui/PageManager.h"
#include "ui/ScreenPaths.h"
#include "ui/UIManager.h"
#include "ui/data/DungeonData.h"

// How a battle's page settles the battle with the server, shows its result, and leaves.

using enum IngameBattleType;
using GameSlice::eErrorCode;
using GameSlice::eGameResult;

// ---- What the modes differ in

struct IngameBattlePage::Settlement {
  IngameBattleType type;
  void (*ask)(IngameBattlePage& page, const IngameSetting& battle);  // settles it; none where nobody needs to know
  std::string_view won, otherwise;                                   // pages that follow; empty for the previous one
  enum { Result, Raids, Nothing, Room } tells = Result;              // to that page; Room only closes its room
  // The widget that ReceivedSingleGameEnd adds. The companion battle has null here, because its
  // own callback goes to the next page without a widget.
  const char* result = "Widgets/IngameSingleResultWidget";
  // ReceivedCompanionBattleEnd doesn't hide the waiting text, so the row that uses it sets this to
  // false.
  bool isWaitingShown = true;

  static const Settlement& Current();

  // Whether the server still waits for the end of this battle.
  static bool IsOpen() {
    using Database::game::GameTables;
    // Modes with a request of their own keep their running game in their own member of the
    // player's data; the stages fall to the default.
    const auto game = [] {
      switch (CurrentIngameSetting().IngameBattleType) {
        case ArenaChellange_1st:
          return GameOf(&GameTables::m_t_arena_challenge);
        case InfinityDungeon:
          return GameOf(&GameTables::m_t_infinite_dungeon);
        case DailyDungeon:
          return GameOf(&GameTables::m_t_daily_dungeon);
        case CompanionBattle:
          return GameOf(&GameTables::m_t_companion_battle);
        default:
          return GameOf(&GameTables::m_t_single_game);
      }
    };
    // An entry that is still filled means that the end hasn't been settled, and OfferRetry takes
    // it as leave to ask again.
    return !game().empty();
  }

  static void OfStage(IngameBattlePage& page, const IngameSetting&) {
    // Whole seconds are sent, cut off rather than rounded: 83.7 goes out as 83.
    Requests<SingleGameRequests>().RequestSingleGameEnd(static_cast<int>(page._battleResultData->BattleElapsedTime),
                                                        page._battleResultData, Received(page), Failed(page));
  }
  static void OfChallenge(IngameBattlePage& page, const IngameSetting& battle) {
    const Ref<Character> player = Level::IngameManager() ? Level::IngameManager()->PlayerCharacter : nullptr;
    // Without a battle or a player character the share of health is sent as 1, which is full
    // health.
    Requests<ChallengeRequests>().RequestArenaGameChallengeEndAsync(
        IsWon(battle), battle.ArenaChallengeId, battle.ArenaChallengeRound, player ? HealthShare(*player) : 1,
        CompanionHealth(), Received(page), Failed(page));
  }
  static void OfMine(IngameBattlePage& page, const IngameSetting& battle) {
    Requests<MineAttackRequests>().MonsterAssaultMineAttackEnd(IsWon(battle), Received(page), Failed(page));
  }
  static void OfDailyDungeon(IngameBattlePage& page, const IngameSetting& battle) {
    // A missing table row is sent as id 0, so the request goes out even then.
    Requests<DailyDungeonRequests>().RequestMonsterAssaultDailyEndDungeon(
        battle.tbl_DailyDungeon ? battle.tbl_DailyDungeon->DailyDungeon_ID : 0, battle.GameResult, Received(page),
        Failed(page));
  }
  static void OfCompanions(IngameBattlePage& page, const IngameSetting& battle) {
    // The count comes from SetBattleResultData and is narrowed to 16 bits here, so it must stay at
    // or below 32767.
    Requests<CompanionBattleRequests>().RequestCompanionBattleEndAsync(
        static_cast<std::int16_t>(page._battleResultData->_killCount), battle.GameResult,
        {&page, &IngameBattlePage::ReceivedCompanionBattleEnd}, Failed(page));
  }
  // A raid or a duel whose end fails isn't offered again: LeaveRoom shows the error and closes the
  // room.
  static void OfRaid(IngameBattlePage& page, const IngameSetting&) {
    Requests<PartyRaidRequests>().RequestMonsterAssaultDenEnd({&page, &IngameBattlePage::ReceiveMonsterAssaultDenEnd},
                                                              {&page, &IngameBattlePage::LeaveRoom});
  }
  static void OfDuel(IngameBattlePage& page, const IngameSetting&) {
    Requests<MatchRequests>().RequestArenaDualMatchGameEndAsync({&page, &IngameBattlePage::ReceivedDualMatchGameEnd},
                                                                {&page, &IngameBattlePage::LeaveRoom});
  }

 private:
  static bool IsWon(const IngameSetting& battle) { return battle.GameResult == eGameResult::GameResult_Win; }
  // Stages, challenges, mines and daily dungeons share this answer, which is why
  // ReceivedSingleGameEnd looks up its widget in the current row.
  static Callback<eErrorCode, bool> Received(IngameBattlePage& page) {
    return {&page, &IngameBattlePage::ReceivedSingleGameEnd};
  }
  static RequestFailed Failed(IngameBattlePage& page) { return {&page, &IngameBattlePage::OfferRetry}; }
};

const IngameBattlePage::Settlement& IngameBattlePage::Settlement::Current() {
  constexpr std::string_view kCampaign = "CampaignResultSettlePage", kArena = "ArenaPage", kDungeons = "DungeonPage",
                             kDuel = "DualMatchResultSettlePage", kCompanions = "CompanionMatchResultPage";
  constexpr const char* kRound = "Widgets/IngameMonsterChallengeResultWidget";
  // The members stand in the order of their declaration, and those left out at the end keep their
  // defaults. The search takes the first match, so a second row for the same type would have no
  // effect.
  static constexpr Settlement all[] = {
      {SingleNormal, OfStage, kCampaign, ""},
      {SingleHard, OfStage, kCampaign, ""},
      {HuntMission, OfStage, kCampaign, ""},
      {ArenaChellange_1st, OfChallenge, kArena, kArena, Nothing, kRound},
      {ArenaChellange_2nd, OfChallenge, kArena, kArena, Nothing},
      {ArenaChellange_3th, OfChallenge, kArena, kArena, Nothing},
      {ArenaDualMatch, OfDuel, kDuel, kDuel},
      {ArenaTeamMatch, nullptr, "", "", Room},
      {InfinityDungeon, OfMine, "MineAttackResultPage", ""},
      {DailyDungeon, OfDailyDungeon, "ElementResultPage", ""},
      {LowRaid, OfRaid, kDungeons, kDungeons, Raids},
      {CompanionBattle, OfCompanions, kCompanions, kCompanions, Result, nullptr, false},
  };
  // For a type without a row: no request and no pages, so OutgameTransition goes back to the
  // previous page. It is static because a reference to it is returned.
  static constexpr Settlement none{};
  const auto* const found = std::ranges::find(all, CurrentIngameSetting().IngameBattleType, &Settlement::type);
  return found == std::end(all) ? none : *found;
}

// ---- Battles of one player

void IngameBattlePage::SingleGameEnd() {
  // This is also what the retry popup runs, so a second pass has to fill the same data again from
  // the setting.
  ShowIngameUIs(false);
  ChatWidget::Close();
  const IngameSetting& setting = CurrentIngameSetting();
  // The battle may be gone by now; the elapsed time then stays as it was.
  if (IngameManager* const battle = Level::IngameManager()) {
    battle->SetMotionBlur(false);
    _battleResultData->BattleElapsedTime = battle->BattleElapsedTime;
  }
  BattleResultData& result = *_battleResultData;
  result.GameResult = setting.GameResult;
  result.BattleType = setting.IngameBattleType;
  result.Tbl_MonsterHunt = setting.MonsterHuntItem;
  result.infinity_isInvasion = setting.IsInvasion;
  result.tbl_InfiniteDungeon = setting.tbl_InfiniteDungeon;
  result.tbl_DailyDungeon = setting.tbl_DailyDungeon;
  result.tbl_MonsterDen = setting.tbl_MonsterDen;
  // Without a network server there is nothing to settle, and the way out is taken at once.
  if (!Global::GameManager()->Setting()->isNetworkServerVersion) return OutgameTransition();
  StartTask(this, Settle());
}

// A request that is made while another one runs would be lost.
Task IngameBattlePage::Settle() {
  // Rows are static, so this reference stays valid over the frames in which the task is suspended.
  const Settlement& settlement = Settlement::Current();
  SetActive(waitingForResponseText, settlement.isWaitingShown);
  while (Global::NetworkManager()->IsNotworkProcessing()) co_await NextFrame();
  // A type without a row ends here as well, since `none` has no request.
  if (!settlement.ask) co_return OutgameTransition();
  settlement.ask(*this, CurrentIngameSetting());
}

float IngameBattlePage::HealthShare(const Character& character) {
  // Both numbers become floats before the division, so that the share keeps its fraction: 450 of
  // 600 gives 0.75. The character must have its `Battle`.
  return static_cast<float>(character.Battle->HealthPoint()) / static_cast<float>(character.Battle->MaxHealthPoint());
}

// Of those who belong to the challenge's party.
List<std::shared_ptr<GameSlice::UseCompanionHPInfo>> IngameBattlePage::CompanionHealth() {
  List<std::shared_ptr<GameSlice::UseCompanionHPInfo>> health;
  const auto& challenge = Global::DataManager()->GameDataTable()->m_t_arena_challenge;
  const IngameManager* const battle = Level::IngameManager();
  // Without a battle or a challenge the request gets an empty list.
  if (!battle || !challenge) return health;
  for (const Ref<Character>& companion : battle->AllyCompanions) {
    if (!companion) continue;
    const int id = companion->characterTableIDX;
    // Entries of the party list may be null, so that is tested before the id.
    const auto isIt = [id](const auto& member) { return member && member->character_id == id; };
    const auto member = std::ranges::find_if(challenge->companion_info, isIt);
    // The test for the end has to come first, because the second half reads through the iterator.
    if (member == challenge->companion_info.end() || !(*member)->is_party) continue;
    auto info = std::make_shared<GameSlice::UseCompanionHPInfo>();
    info->id = id;
    info->hp = HealthShare(*companion);
    health.Items().push_back(std::move(info));
  }
  return health;
}

void IngameBattlePage::ReceivedSingleGameEnd(eErrorCode code, bool result) {
  HideWaitingForResponse();
  // A lost answer leaves open whether the end has arrived, so it must be told apart from a plain
  // refusal, which goes back a page.
  if (!result && Global::NetworkManager()->IsAnswerLost()) return OfferRetry(code, nullptr);
  if (!result) return Global::PageManager()->OnBackPage();
  if (code != eErrorCode::SUCCESS) return;
  const auto leave = [this](auto widget) {
    if (widget) widget->SetConfirmAction({this, &IngameBattlePage::OutgameTransition});
  };
  // The opened widget is one of two classes, depending on the row. The cast that doesn't fit gives
  // null and is passed over, so the fitting one gets the confirm action.
  const auto opened = [leave](const Ref<Widget>& widget) {
    leave(CastTo<IngameSingleResultWidget>(widget));
    leave(CastTo<IngameMonsterChallengeResultWidget>(widget));
  };
  // The way out waits for the player: OutgameTransition is attached once the widget is open, and
  // runs when it is confirmed.
  Global::PageManager()->AddWidget(Settlement::Current().result, _battleResultData, {this, opened});
}

void IngameBattlePage::ReceivedCompanionBattleEnd(
    bool result, const std::shared_ptr<GameSlice::CompanionBattleResultInfo>& resultInfo) {
  // This answer brings no error code, so FAILURE fills the parameter, which OfferRetry doesn't
  // read.
  if (!result && Global::NetworkManager()->IsAnswerLost()) return OfferRetry(eErrorCode::FAILURE, nullptr);
  if (!result) return Global::PageManager()->OnBackPage();
  // This has to be stored before OutgameTransition, which hands the shared data to the page that
  // follows.
  _battleResultData->resultInfo = resultInfo;
  OutgameTransition();
}

// What the server doesn't know of isn't shown as won.
void IngameBattlePage::Leave() {
  if (IngameManager* const battle = Level::IngameManager()) battle->GameEnd();
  Global::PageManager()->OnBackPage();
}

void IngameBattlePage::OfferRetry(eErrorCode, const std::exception_ptr&) {
  HideWaitingForResponse();
  if (!Settlement::IsOpen()) return Leave();  // it has arrived, and only its answer was lost
  // One button runs the whole of SingleGameEnd again, including the wait for the network; the
  // other leaves without showing a result.
  Global::UIManager()->OnPopUp(ePopup::TwoBtn, System::Linq::MessageExtentions::SystemMessage(17000057, ""),
                               {this, &IngameBattlePage::SingleGameEnd}, {this, &IngameBattlePage::Leave});
}

// ---- Battles of several players

void IngameBattlePage::MultiGameEnd() {
  ShowIngameUIs(false);
  ChatWidget::Close();
  HideWaitingForResponse();
  // The steps up to here stand before the guard, so a later call still hides the interface and
  // sets time back to its normal pace.
  Time().scale = 1;
  // The exchange gives back the old flag: false for the first call, which goes on, and true for
  // later ones, which stop before a second request is sent.
  if (std::exchange(hasEnded_, true)) return;
  const IngameSetting& setting = CurrentIngameSetting();
  BattleResultData& result = *_battleResultData;
  if (IngameManager* const battle = Level::IngameManager()) {
    battle->SetMotionBlur(false);
    result.BattleElapsedTime = battle->BattleElapsedTime;
  }
  result.GameResult = setting.GameResult;
  result.BattleType = setting.IngameBattleType;
  result.dropitemids = result.classitemids = {};
  const Settlement& settlement = Settlement::Current();
  // Team matches have no request; for them OutgameTransition closes the room.
  if (!settlement.ask) return OutgameTransition();
  settlement.ask(*this, setting);
}

void IngameBattlePage::ReceiveMonsterAssaultDenEnd(
    bool isDone, eGameResult result, const List<std::shared_ptr<GameSlice::RaidBattleResultInfo>>& players,
    const std::shared_ptr<GameSlice::RewardItem>& reward) {
  if (!isDone) return CloseRoom();
  // The server's verdict replaces the one that MultiGameEnd took from the setting.
  _battleResultData->GameResult = result;
  _battleResultData->tbl_MonsterDen = CurrentIngameSetting().tbl_MonsterDen;
  _battleResultData->raid_battle_result_list = players;
  // The list holds entries that are lists themselves, so one reward is wrapped in one entry.
  // Without a reward it stays empty, and nothing from before remains.
  _battleResultData->rewardList = {};
  if (reward) {
    auto entry = std::make_shared<GameSlice::RewardListItem>();
    entry->reward_item_list.Items().push_back(reward);
    _battleResultData->rewardList.Items().push_back(std::move(entry));
  }
  Global::PageManager()->AddWidget("Widgets/LowRaidInGameResultWidget", _battleResultData);
}

void IngameBattlePage::ReceivedDualMatchGameEnd(bool isDone, const std::shared_ptr<BattleResultData>& resultData) {
  // An answer without data counts as failed, because its fields are read right below.
  if (!isDone || !resultData) return CloseRoom();
  // The three values are copied one by one, so that what MultiGameEnd has gathered in the shared
  // data is kept.
  _battleResultData->addScore = resultData->addScore;
  _battleResultData->addArenaPoint = resultData->addArenaPoint;
  _battleResultData->previousRank = resultData->previousRank;
  OutgameTransition();
}

void IngameBattlePage::LeaveRoom(eErrorCode code, const std::exception_ptr&) {
  Global::UIManager()->ShowError(code);
  CloseRoom();
}

// The end of a room leads out of its battle.
void IngameBattlePage::CloseRoom() {
  // Where there is no session, no room can lead out by ending, so Leave does it directly.
  if (const auto& room = Global::NetworkManager()->NetworkGameSessionProxy()) {
    room->CloseSession();
  } else {
    Leave();
  }
}

// ---- The way out

void IngameBattlePage::OutgameTransition() {
  const Settlement& way = Settlement::Current();
  // This comes before the pages are looked at, since a team match names none and would otherwise
  // just go back.
  if (way.tells == Settlement::Room) return CloseRoom();
  const bool isWon = CurrentIngameSetting().GameResult == eGameResult::GameResult_Win;
  // A lost stage has an empty `otherwise` and so returns to the previous page, while a won one
  // goes to the campaign's result page. A challenge goes to the arena either way.
  const std::string page(isWon ? way.won : way.otherwise);
  if (!Global::IsInGame() || page.empty() || !IsScreenBuilt(page)) return Global::PageManager()->OnBackPage();
  if (way.tells == Settlement::Nothing) return OnPageTransition(page);
  // After a raid the dungeon page is told which contents to open; the other pages get the result
  // of the battle.
  OnPageTransitions(
      page, way.tells == Settlement::Raids ? Value(DungeonData{DungeonContents::LowRaid}) : Value(_battleResultData));
}

// ---- For layouts and the battle

void IngameBattlePage::OnGameEnd(int result) {
  // `result` must be a value of eGameResult, as the cast doesn't check it.
  if (Global::GameManager()->Setting()->isNetworkServerVersion && Level::IngameManager()) {
    Level::IngameManager()->GameOver(static_cast<eGameResult>(result));
  }
}

void IngameBattlePage::GameContinue() {
  // In a multiplayer game the pause is left untouched.
  if (!CurrentIngameSetting().IsMultiPlayerGame() && Level::IngameManager()) Level::IngameManager()->SetIsPaused(false);
}

void IngameBattlePage::SetBattleResultData(const std::string& name, int value) {
  // Other names are ignored. OfCompanions sends this count to the server.
  if (name == "killCount") _battleResultData->_killCount = value;
}
