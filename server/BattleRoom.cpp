/*
 * Runs one room, in which players gather, load and fight: a raid if there is a den, else a duel.
 * The state goes from Waiting to Loading and Playing, then back to Waiting after a raid or to End
 * after a duel. Calls arrive in Answer, which handles those about the room and relays the others
 * to the other players, while Note keeps the damage and what a returning client must be told. The
 * Pass without arguments checks the time limits, so it must be called again and again. Leave,
 * CutOff and Register cope with players who go, vanish or return.
 */
#include "server/BattleRoom.h"

#include "protocol/Arena.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/Items.h"
#include "protocol/PlayerState.h"
#include "protocol/Rewards.h"
#include "protocol/Skills.h"
#include "rpc/encoding/Exceptions.h"
#include "server/Rivals.h"
#include "server/Rows.h"
#include "tables/CharacterTable.h"
#include "tables/MonsterAssaultTable.h"
#include "tables/WaveTable.h"

using namespace ChannelSlice;
using Code = GameSlice::eErrorCode;
using GameSlice::eGameResult;
using enum ChannelSlice::eChannelState;
namespace Room = ChannelSlice::GameChannelRoom;
namespace Push = ChannelSlice::GameCallback;

// Objects of the scene: players from 1 on, their companions from ten times that on, monsters from 51 on. What belongs
// to one of them, such as a weapon, has the same last two digits.
static constexpr std::size_t kRaidPlaces = 4, kDuelPlaces = 2;
// Companions of four players have tens up to 4, such as 41, so numbers from 51 on can't meet
// theirs.
static constexpr int kFirstMonster = 51;

// What the others need to make his characters.
static std::shared_ptr<GameSlice::DisplayGameTables> Show(const Database::game::GameTables& player, int id,
                                                          bool isDuel) {
  const Database::game::t_character& character = *player.m_t_character;
  auto shown = std::make_shared<GameSlice::DisplayGameTables>();
  // In a duel the second place is the red team. In a raid all are blue.
  shown->team_type = isDuel && id == kDuelPlaces ? eTeamType::eTeamType_Red : eTeamType::eTeamType_Blue;
  shown->uid = player.uid;
  shown->network_scene_id = id;
  shown->name = player.nick_name;
  shown->exp = character.exp;
  shown->level = character.level;
  shown->is_connected = true;
  shown->battle_power = PowerOf(player);
  if (const auto& standing = player.m_t_arena_dual_match) {
    shown->score = standing->score;
    shown->league = standing->league;
    shown->rank = standing->rank;
    shown->win_count = standing->accum_win_count;
    shown->draw_count = standing->accum_draw_count;
    shown->lose_count = standing->accum_lose_count;
    shown->con_win_count = standing->con_win_count;
  }
  shown->m_t_character = player.m_t_character;
  shown->m_t_inventory_List =
      player.m_t_equip_preset_List[static_cast<std::size_t>(character.equip_group_uid)]->item_list;
  shown->m_t_skill_preset_item_List =
      player.m_t_skill_preset_List[static_cast<std::size_t>(character.selected_skill_group_uid)]->skill_preset_list;
  if (isDuel) return shown;
  // The companions of player 2 become 21, 22 and so on. One that is chosen but not owned is
  // skipped without using up a number.
  int companionId = 10 * id;
  for (const int chosen : player.m_t_companion_hunt_group->selected_character_ids) {
    const auto& all = player.m_t_companion_List;
    const auto found = std::ranges::find(all, chosen, [](const auto& companion) { return companion->character_id; });
    if (found == all.end()) continue;
    auto& info = Add(shown->m_companion_info_List, &GameSlice::CompanionInfo::network_scene_id, ++companionId);
    info.using_companion = true;
    info.m_t_companion = *found;
    // In a raid the power shown is that of the player and his companions together; a duel has
    // returned above without them.
    shown->battle_power += PowerOf(**found);
  }
  return shown;
}

// A null den makes the room a duel, here and in all decisions below. A duel has no monsters.
BattleRoom::BattleRoom(const RoomSurroundings& around, std::int64_t index,
                       const TBL::MonsterAssaultTable::MonsterDen* den)
    : index(index), den(den), around_(around), openedAt_(around.clock()), since_(openedAt_) {
  if (!den) return;
  for (const auto& wave : around.data.All<TBL::WaveTable::WaveTable>()) {
    if (wave.WaveGroup != den->WaveGroup) continue;
    for (const int id : wave.SummonMonster_ID) {
      if (id <= 0) continue;
      auto& monster = *monsters_.emplace_back(std::make_shared<GameSlice::raidMonster>());
      monster.mon_id = id;
      // The monster is in the list already, so the size is at least 1: the first gets 50 + 1 = 51,
      // the next 52. Ids of 0 or less are skipped and take no number.
      monster.net_id = kFirstMonster - 1 + static_cast<int>(monsters_.size());
    }
  }
}

// The last part is the number of battles that have ended here, so two battles in the same raid
// room have different names, such as "...-3-0" and "...-3-1".
std::string BattleRoom::BattleName() const { return fmt::format("{:x}-{}-{}", openedAt_.Ticks(), index, battles_); }

// ---- Who is here

const BattleRoom::Place* BattleRoom::FindPlace(std::int64_t uid) const {
  // Who left during a battle keeps his entry until it ends, for the results, but is no longer
  // found by his uid.
  const auto found = std::ranges::find_if(places_, [=](const Place& each) { return each.uid == uid && !each.isGone; });
  return found == places_.end() ? nullptr : &*found;
}

BattleRoom::Place* BattleRoom::PlaceOf(int object) {
  // Only the last two digits count: 2 and 102 belong to place 2, and so do 21 and 121, by their
  // tens. Monster 51 gives 5, which no place has, so the result is null.
  const int owner = object % 100 < 10 ? object % 100 : object % 100 / 10;
  const auto found = std::ranges::find(places_, owner, &Place::id);
  return found == places_.end() ? nullptr : &*found;
}

bool BattleRoom::HasHumans() const { return std::ranges::any_of(places_, &Place::IsHuman); }
bool BattleRoom::HasRival() const { return std::ranges::any_of(places_, &Place::isRival); }
std::shared_ptr<GameSlice::DisplayGameTables> BattleRoom::OpponentOf(std::int64_t uid) const {
  const auto other = std::ranges::find_if(places_, [uid](const Place& place) { return place.uid != uid; });
  return other == places_.end() ? nullptr : other->shown;
}
bool BattleRoom::IsInBattle() const { return state_ == Loading || state_ == Playing; }
bool BattleRoom::HasFreePlace() const { return places_.size() < (den ? kRaidPlaces : kDuelPlaces); }

void BattleRoom::Enter(std::int64_t uid) {
  // Takes the lowest free number: if 1 and 3 are here, the new one is 2.
  int id = 1;
  while (std::ranges::count(places_, id, &Place::id) > 0) ++id;
  // StateOf must know the uid, since its result isn't checked. He counts as away from now on, so
  // one who doesn't connect at all is removed in time.
  Place place{.uid = uid, .id = id, .shown = Show(*around_.people.StateOf(uid), id, !den), .awaySince = Now()};
  if (IsRival(uid)) {
    // No client will connect for a rival, so he is complete and ready at once.
    place.isRival = place.hasCome = place.shown->is_bot = place.shown->is_ready = true;
    place.shown->sync_step = 1;
    TellAll<Push::OnJoin>({index, uid, place.shown});
  } else if (owner == 0) {
    owner = uid;
  }
  places_.push_back(std::move(place));
}

void BattleRoom::DismissRival() {
  const auto rival = std::ranges::find(places_, true, &Place::isRival);
  if (state_ == Waiting && rival != places_.end()) Leave(rival->uid);
}

void BattleRoom::Leave(std::int64_t uid, bool isBanned) {
  // In a battle the entry stays, marked as gone, and the loss is settled at once. Otherwise it is
  // erased, which makes the pointer invalid: this is why the id is copied and the others are told
  // before.
  Place* const place = FindPlace(uid);
  if (!place) return;
  const int id = place->id;
  const bool wasInBattle = IsInBattle();
  if (state_ != End) TellOthers<Push::OnRoomExit>(place, {index, uid, id});
  if (isBanned) TellOnce<Push::OnRoomExit>(uid, {index, uid, id});
  if (wasInBattle) {
    place->isGone = true;
    place->connection = 0;
    around_.settle(uid, {eGameResult::GameResult_Lose, true});
  } else {
    // The pointer's distance from the start of the vector is the index to erase.
    places_.erase(places_.begin() + (place - places_.data()));
    if (!den) state_ = End;  // nobody else comes
  }
  const auto next = std::ranges::find_if(places_, &Place::IsHuman);
  if (owner == uid && next != places_.end()) {
    owner = next->uid;
    if (state_ != End) TellAll<Push::OnChangeOwner>({owner});
  }
  if (!wasInBattle) return;
  ChooseHost();
  TellStatus(nullptr);
  // The others may have been waiting only for him to load. In a duel there is nobody left to
  // fight, so it ends instead.
  if (den) return StartWhenLoaded();
  Finish([](const Place&) { return eGameResult::GameResult_Win; });
}

// ---- What they hear

int BattleRoom::Send(const Place& place, const ::Operation& push, const void* in, bool expectsReply) const {
  // The number identifies the push when its reply comes. 0 means that it wasn't sent, for want of
  // a connection.
  return place.connection == 0 ? 0 : around_.server.Send(place.connection, place.object, push, in, expectsReply);
}

void BattleRoom::Tell(Place& place, const ::Operation& push, const std::shared_ptr<const void>& in) {
  // The event is kept even if it couldn't be sent. It stays until Replied removes it, and Return
  // sends it again over a new connection.
  if (place.IsHuman()) place.events.push_back({Send(place, push, in.get(), true), &push, in});
}

void BattleRoom::Replied(int connection, int push) {
  for (Place& place : places_) {
    if (place.connection == connection) std::erase_if(place.events, [=](const Event& e) { return e.number == push; });
  }
}

// Tells who is connected and who plays the host. The exception is for CutOff, which has just lost
// that player.
void BattleRoom::TellStatus(const Place* except) {
  Push::OnGamePlayersStatus::In in{index, host_, {}, {}};
  for (const Place& place : places_) {
    (place.IsConnected() ? in.connected_users : in.disconnected_users).Items().push_back(place.id);
  }
  for (const Place& place : places_) {
    if (&place != except) Send(place, Push::OnGamePlayersStatus::info, &in, false);
  }
}

// The host's client plays the monsters, the rivals, and whoever is away.
void BattleRoom::ChooseHost() {
  const auto isFit = [](const Place& place) { return place.IsHuman() && place.IsConnected(); };
  // A host who is still fit stays, so that the monsters don't change hands needlessly. Otherwise
  // the first connected human takes over; 0 is nobody.
  if (std::ranges::any_of(places_, [&](const Place& place) { return place.id == host_ && isFit(place); })) return;
  const auto next = std::ranges::find_if(places_, isFit);
  host_ = next == places_.end() ? 0 : next->id;
}

// ---- Connections that break

void BattleRoom::Register(Place& place, int connection, const Rpc::Identity& object) {
  // The same connection may register twice without effect.
  if (place.connection == connection) return;
  if (place.connection != 0) CutOff(place);  // he noticed first
  // An empty name means that he hasn't registered before, so there is nothing to return to.
  const bool isFirst = place.object.name.empty();
  place.connection = connection;
  place.object = object;
  if (!isFirst) Return(place);
}

void BattleRoom::Return(Place& place) {
  // The events go out in their old order and get new numbers, since replies now come over the new
  // connection.
  for (Event& event : place.events) event.number = Send(place, *event.push, event.in.get(), true);
  if (state_ == Waiting && place.hasCome) TellOthers<Push::OnJoin>(&place, {index, place.uid, place.shown});
  if (!IsInBattle()) return;
  ChooseHost();
  TellStatus(nullptr);
  // If he hasn't loaded yet, he catches up when he reports that he has.
  if (place.isLoaded) CatchUp(place);
}

void BattleRoom::CutOff(Place& place) {
  // The connection is cleared before anything is sent, so that nothing more goes to it, and a
  // later Left for the same connection doesn't find him.
  const int connection = std::exchange(place.connection, 0);
  place.awaySince = Now();
  // The old numbers belonged to the broken connection; the events themselves wait for his return.
  for (Event& event : place.events) event.number = 0;
  if (state_ == Waiting && place.hasCome) {
    place.shown->is_ready = false;
    TellOthers<Push::OnLeave>(&place, {index, place.uid, place.shown->name, place.id});
  } else if (IsInBattle()) {
    ChooseHost();
    TellStatus(&place);
    // Loading doesn't wait for those who are away, so the battle may start now if he was the last
    // one missing.
    StartWhenLoaded();
  }
  around_.server.Cut(connection);  // so that his client notices too
}

void BattleRoom::CutOff(std::int64_t uid) {
  Place* const place = FindPlace(uid);
  if (place && place->connection != 0) CutOff(*place);
}

void BattleRoom::Left(int connection) {
  const auto place = std::ranges::find(places_, connection, &Place::connection);
  if (place != places_.end()) CutOff(*place);
}

// What has changed while he was away.
void BattleRoom::CatchUp(const Place& place) {
  Push::OnPlayerInfo::In info{host_, {}};
  for (const auto& [id, thing] : things_) {
    for (std::size_t i = 0; i < thing.last.size(); ++i) {
      if (thing.last[i]) Send(place, *kDescriptions[i], thing.last[i].get(), false);
    }
    // The cast holds because Note files a push under the index of its own kind.
    const auto* const at = static_cast<const Push::TF3::In*>(thing.last[kPosition].get());
    // Health is told only together with a position, and only where it is known. After Revive it is
    // unknown until the next hit or heal.
    if (!thing.hp || !at) continue;
    auto& player = Add(info.list, &GameSlice::MultiPlayerInfo::networkSceneId, id);
    player.cur_hp = thing.isDead ? 0 : *thing.hp;
    player.pos_x = at->position_x;
    player.pos_y = at->position_y;
    player.pos_z = at->position_z;
  }
  Send(place, Push::OnPlayerInfo::info, &info, false);
}

// ---- What they ask for

std::shared_ptr<const void> BattleRoom::Answer(std::int64_t uid, const ReceivedCall& call) {
  // The uid must have a place that isn't gone, as the result isn't checked.
  Place& place = *FindPlace(uid);
  const auto success = Services::EmptySuccess(*call.operation);
  const auto answer = [](auto out) { return std::make_shared<const decltype(out)>(std::move(out)); };
  // Registering comes before the comparison of connections, because it is what brings a new one.
  // Any other call over an old connection is refused.
  if (const auto* in = call.As<Room::RegistNotify>()) {
    Register(place, call.connection, in->ident);
    return success;
  }
  if (call.connection != place.connection) throw Rpc::ObjectNotExistException();

  if (call.As<Room::RequestChannelJoinCompleted>()) return Join(place);
  if (call.As<Room::RequestGameStart>()) return answer(Room::RequestGameStart::Out{StartGame(place)});
  if (call.As<Room::RequestRoomState>()) return answer(Room::RequestRoomState::Out{state_, Code::SUCCESS});
  if (call.As<Room::LoadingProgressCompleted>()) {
    if (!IsInBattle()) {  // it may have ended while he was loading: he has heard how
      return answer(Room::LoadingProgressCompleted::Out{battles_ > 0 ? Code::SUCCESS : Code::NO_ENTER_GAME_ROOM});
    }
    // Taken before isLoaded is set and StartWhenLoaded runs: otherwise the last one to load, who
    // starts the battle, would count as late himself.
    const bool isLate = state_ == Playing && !place.isLoaded;
    place.isLoaded = true;
    StartWhenLoaded();
    if (isLate) {
      TellStatus(nullptr);
      CatchUp(place);
    }
  } else if (const auto* ready = call.As<Room::Ready>()) {
    place.shown->is_ready = ready->isReady;
    TellAll<Push::OnReady>({uid, ready->isReady});
  } else if (call.As<Room::RaidRoomOpenFlagChange>()) {
    // Only the owner can open the room, and nothing here closes it again.
    if (uid != owner) return answer(Room::RaidRoomOpenFlagChange::Out{Code::FAILURE});
    isOpen = true;
    TellAll<Push::OnRoomOpenState>({true});
  } else if (call.As<Room::RequestGiveup>() || call.As<Room::Leave>()) {
    // Leave may erase the place, so "place" mustn't be used after this. The answer was made
    // before.
    Leave(uid);
  } else if (const auto* line = call.As<Room::C>()) {
    const auto& character = *place.shown->m_t_character;
    const auto& row = around_.data.Get<TBL::CharacterTable::Character>(character.character_id);
    TellOthers<Push::OnChat>(
        &place, {index, uid, place.shown->name, static_cast<GameSlice::eCharacterClassType>(row.class_type),
                 character.level, line->msg});
  } else {
    Pass(call, place);
  }
  return success;
}

std::shared_ptr<const void> BattleRoom::Join(Place& place) {
  Room::RequestChannelJoinCompleted::Out out{{}, {}, owner, isOpen, Code::FAILURE};
  if (state_ == End) {
    out.ret = Code::NO_ENTER_GAME_ROOM;
    return std::make_shared<const Room::RequestChannelJoinCompleted::Out>(out);
  }
  if (!den && !std::ranges::all_of(places_, &Place::IsConnected)) {
    return std::make_shared<const Room::RequestChannelJoinCompleted::Out>(out);  // the opponent isn't here yet
  }
  out.ret = Code::SUCCESS;
  // Set before the list below is filled, so that he is in it himself.
  place.hasCome = true;
  if (den && state_ == Waiting) {
    place.shown->is_ready = false;
    TellOthers<Push::OnJoin>(&place, {index, place.uid, place.shown});
  }
  for (const Place& each : places_) {
    const bool isHere = each.hasCome && each.IsConnected();
    // In a raid that waits, only those who are really here are listed. In a duel or a battle it is
    // everybody, also who is away at the moment.
    if (isHere || !den || IsInBattle()) out.out_exists_players.Items().emplace(each.id, each.shown);
  }
  out.out_monster = monsters_;
  auto answer = std::make_shared<const Room::RequestChannelJoinCompleted::Out>(std::move(out));
  // A duel needs no owner to start it: it begins when the last one has come.
  if (!den && state_ == Waiting && std::ranges::all_of(places_, &Place::hasCome)) StartLoading();
  return answer;
}

Code BattleRoom::StartGame(const Place& place) {
  if (IsInBattle()) return Code::SUCCESS;  // the answer was lost
  int count = 0;
  for (const Place& each : places_) {
    if (!each.hasCome) continue;
    ++count;
    // Everybody who has come must be connected, and ready unless he is the owner. Who hasn't come
    // yet doesn't count, and StartLoading removes him.
    if (!each.IsConnected() || (each.uid != owner && !each.shown->is_ready)) return Code::FAILURE;
  }
  // Only the owner starts a raid, and not alone: with a count of 1 it fails.
  if (place.uid != owner || count < 2) return Code::FAILURE;
  StartLoading();
  return Code::SUCCESS;
}

// ---- The battle

void BattleRoom::StartLoading() {
  state_ = Loading;
  since_ = Now();
  std::erase_if(places_, [](const Place& place) { return !place.hasCome; });
  things_.clear();
  allDeadSince_.reset();
  // Without a host from the last battle, ChooseHost takes the first connected human.
  host_ = 0;
  ChooseHost();
  Push::OnStartLoading::In in{index, host_, {}};
  for (Place& place : places_) {
    place.isLoaded = false;
    // A raid room can have several battles, and each one counts from zero.
    place.dealt = place.taken = place.healed = 0;
    Add(in.list, &GameSlice::MultiPlayerInfo::networkSceneId, place.id);
  }
  TellAll<Push::OnStartLoading>(in);
}

void BattleRoom::StartWhenLoaded() {
  // Starts when at least one human is connected and all connected ones have loaded. With three
  // loaded and a fourth away, the battle begins; the fourth catches up later.
  const auto isPresent = [](const Place& place) { return place.IsHuman() && place.IsConnected(); };
  const auto isMissed = [&](const Place& place) { return isPresent(place) && !place.isLoaded; };
  if (state_ != Loading || std::ranges::none_of(places_, isPresent) || std::ranges::any_of(places_, isMissed)) return;
  state_ = Playing;
  // From here on since_ is the start of the battle, by which Finish and Judge measure its length.
  since_ = askedAt_ = Now();
  TellAll<Push::OnStartGame>({index});
  TellStatus(nullptr);
}

void BattleRoom::Finish(const std::function<eGameResult(const Place&)>& resultOf) {
  const TimeSpan elapsed = state_ == Playing ? Now() - since_ : TimeSpan();
  // A battle can end while it is loading, if an opponent leaves. The clients then hear of a start
  // before the end, and the length is zero.
  if (state_ == Loading) TellAll<Push::OnStartGame>({index});
  BattleResult result;
  result.isGivenUp = !den && std::ranges::any_of(places_, &Place::isGone);
  // There must be at least one place. Those with the same highest damage are all the best, so if
  // nobody has dealt any, everybody is.
  const float best = std::ranges::max_element(places_, {}, &Place::dealt)->dealt;
  for (const Place& place : places_) {
    auto& tally = Add(result.tallies, &GameSlice::RaidBattleResultInfo::uid, place.uid);
    tally.is_mvp = place.dealt == best;
    tally.attack_damage = place.dealt;
    tally.receive_damage = place.taken;
    tally.heal = place.healed;
  }
  for (Place& place : places_) {
    if (!place.IsHuman()) continue;
    result.result = resultOf(place);
    // Settled before the player hears of the end, so that his rewards are there when his client
    // asks.
    around_.settle(place.uid, result);
    Tell<Push::OnGameEnd>(place, {elapsed, result.result});
    place.shown->is_ready = false;
  }
  std::erase_if(places_, &Place::isGone);
  // Counted after the settling, so that BattleName still means this battle until then.
  ++battles_;
  state_ = den ? Waiting : End;
  since_ = Now();
}

void BattleRoom::Pass() {
  constexpr std::chrono::seconds kLongestSilence(10);
  constexpr TimeSpan kLongestAbsence = TimeSpan::Seconds(90), kLongestLoading = TimeSpan::Seconds(45);
  // Collected first, because Leave can erase places or end the battle, which would disturb the
  // loop.
  std::vector<std::int64_t> lost;
  for (Place& place : places_) {
    if (place.connection != 0 && around_.server.SilenceOf(place.connection) > kLongestSilence) CutOff(place);
    // Who was cut off just above is away since now, so he still has the full 90 seconds to return.
    if (place.IsHuman() && place.connection == 0 && Now() - place.awaySince >= kLongestAbsence)
      lost.push_back(place.uid);
  }
  for (const std::int64_t uid : lost) Leave(uid);
  if (state_ == Loading && Now() - since_ >= kLongestLoading) {
    // Loading gets another 45 seconds instead of failing at each pass. This is set before the
    // loop, since cutting off the last slow one may start the battle, which sets since_ itself.
    since_ = Now();
    for (Place& place : places_) {
      if (place.connection != 0 && !place.isLoaded) CutOff(place);
    }
  }
  if (state_ == Playing) Judge();
}

void BattleRoom::Judge() {
  constexpr TimeSpan kBetweenQuestions = TimeSpan::Seconds(10);
  const DateTime now = Now();
  // askedAt_ is set at the start too, so the first question comes 10 seconds into the battle.
  if (now - askedAt_ >= kBetweenQuestions) {
    askedAt_ = now;
    const Nothing nothing;
    for (const Place& place : places_) Send(place, Push::OnCondition::info, &nothing, false);
  }
  // A duel that nobody has won when its time is over is a draw.
  if (!den) {
    if (now - since_ >= TimeSpan::Seconds(around_.data.Weight("DuelMatch_MatchTime")))
      Finish([](const Place&) { return eGameResult::GameResult_Draw; });
    return;
  }
  if (std::ranges::any_of(places_, [this](const Place& place) { return !things_[place.id].isDead; })) {
    return allDeadSince_.reset();
  }
  // The wait begins when all are first seen dead, and one who lives again resets it above. Only if
  // it runs out without a revival is the raid lost.
  if (!allDeadSince_) allDeadSince_ = now;
  if (now - *allDeadSince_ >= TimeSpan::Seconds(around_.data.Weight("ResurrectionWatingTime")))
    Finish([](const Place&) { return eGameResult::GameResult_Lose; });
}

// ---- Relays

// What the others hear of a call: the push of that name. A twin for fewer players has a P before it.
static const ::Operation* PushOf(const ::Operation& call) {
  if (&call == &Room::CC::info) return nullptr;
  const std::string_view pushes = Push::P::info.interfaceId;
  // The push with the call's own name is preferred. Only if there is none is a leading P taken
  // off: PB would then be looked up as B. Null means that the call isn't relayed.
  const ::Operation* const same = FindOperation(pushes, call.name);
  return same || !call.name.starts_with('P') ? same : FindOperation(pushes, call.name.substr(1));
}

void BattleRoom::Pass(const ReceivedCall& call, const Place& sender) {
  if (!IsInBattle()) return;
  if (const auto* message = call.As<Room::NB>()) {
    const Push::B::In in{sender.id, message->bytes};
    // This message is for one player, so it goes to him alone and isn't noted.
    const auto to = std::ranges::find(places_, message->networkSceneId, &Place::id);
    if (to != places_.end() && &*to != &sender) Send(*to, Push::B::info, &in, false);
    return;
  }
  const ::Operation* const push = PushOf(*call.operation);
  if (!push) return;
  // What was received is handed on as it is, which needs a call and its push to have the same
  // parameters. B is the exception: its push also names the sender, so it is built anew.
  std::shared_ptr<const void> in = call.in;
  if (push == &Push::B::info) {
    in = std::make_shared<const Push::B::In>(sender.id, static_cast<const Room::B::In*>(call.in.get())->bytes);
  }
  for (const Place& place : places_) {
    if (&place != &sender) Send(place, *push, in.get(), false);
  }
  // Noted by the push rather than the call, so that a twin counts like the call it stands for.
  Note(*push, in);
}

void BattleRoom::Note(const ::Operation& push, const std::shared_ptr<const void>& in) {
  // The operation is compared before the cast, so the pointer is null unless the input really has
  // that type.
  const auto as = [&]<class Op>(const Op&) {
    return &push == &Op::info ? static_cast<const typename Op::In*>(in.get()) : nullptr;
  };
  const auto count = [this](int object, float Place::* sum, int amount) {
    // A companion's damage counts for its player: object 21 adds to place 2. Monsters have no
    // place, so theirs isn't summed up.
    if (Place* const place = PlaceOf(object)) place->*sum += static_cast<float>(amount);
  };
  if (const auto* hit = as(Push::CD())) {
    things_[hit->networkSceneId].hp = hit->hp;
    count(hit->attackerNetworkSceneId, &Place::dealt, hit->damage);
    count(hit->networkSceneId, &Place::taken, hit->damage);
  } else if (const auto* heal = as(Push::CH())) {
    things_[heal->networkSceneId].hp = heal->hp;
    count(heal->healerNetworkSceneId, &Place::healed, heal->heal);
  } else if (const auto* revival = as(Push::CR())) {
    things_[revival->networkSceneId].hp = revival->healthPoint;
    things_[revival->networkSceneId].isDead = false;
  } else if (const auto* death = as(Push::CDH())) {
    things_[death->networkSceneId].hp = 0;
    things_[death->networkSceneId].isDead = true;
    NoteDeath(death->networkSceneId);
  }
  const auto kind = std::ranges::find(kDescriptions, &push);
  if (kind == std::end(kDescriptions)) return;
  // Each of these pushes must have the object's number as its first parameter, an int. The
  // const_cast is only for reading it.
  const int id = *static_cast<const int*>(push.in.type.members[0].In(const_cast<void*>(in.get())));
  // Only the latest of each kind is kept for an object, which is what CatchUp sends.
  things_[id].last[static_cast<std::size_t>(kind - std::begin(kDescriptions))] = in;
}

void BattleRoom::NoteDeath(int object) {
  if (!den) {
    // In a duel the players are 1 and 2. If 2 dies, place 2 loses and place 1 wins; other objects
    // decide nothing.
    if (object > static_cast<int>(kDuelPlaces)) return;
    return Finish([object](const Place& place) {
      return place.id == object ? eGameResult::GameResult_Lose : eGameResult::GameResult_Win;
    });
  }
  // A raid is won when the main monster dies; other monsters don't end it. Whether all players are
  // dead is for Judge to see.
  const auto monster = std::ranges::find(monsters_, object, [](const auto& each) { return each->net_id; });
  if (monster != monsters_.end() && (*monster)->mon_id == den->MainMonster)
    Finish([](const Place&) { return eGameResult::GameResult_Win; });
}

// ---- What the game server does

void BattleRoom::Revive(std::int64_t uid) {
  // The player's full health isn't worked out here: his clients are sent the highest number
  // instead.
  constexpr int kAllHealth = std::numeric_limits<std::int32_t>::max();
  const Place* const place = FindPlace(uid);
  if (!place || state_ != Playing) throw Refusal{Code::FAILURE};
  things_[place->id].isDead = false;
  // Forgotten rather than set to that number, so that CatchUp doesn't pass it on as his real
  // health.
  things_[place->id].hp.reset();
  Push::OnPlayerRevival::In in;
  Add(in.list, &GameSlice::MultiPlayerInfo::networkSceneId, place->id).cur_hp = kAllHealth;
  for (const Place& each : places_) Send(each, Push::OnPlayerRevival::info, &in, false);
}

void BattleRoom::ShowPlayer(const Database::game::GameTables& player) {
  Place* const place = FindPlace(player.uid);
  if (!place) return;
  const auto shown = Show(player, place->id, !den);
  // Show makes a new object that knows nothing of the room, so whether he is ready must be carried
  // over.
  shown->is_ready = place->shown->is_ready;
  place->shown = shown;
  TellAll<Push::OnChangeGameTable>({index, shown});
}

void BattleRoom::ShowItemUse(std::int64_t uid, int item, int countLeft) {
  const Place* const user = FindPlace(uid);
  // Outside a battle this does nothing, while Revive refuses: the use of an item is only shown
  // here.
  if (!user || state_ != Playing) return;
  const Push::OnPlayerItemUse::In in{user->id, item, countLeft};
  for (const Place& place : places_) {
    if (&place != user) Send(place, Push::OnPlayerItemUse::info, &in, false);
  }
}
