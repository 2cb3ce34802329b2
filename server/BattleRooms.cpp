/*
 * Keeps the battle rooms and decides who meets whom: humans looking for each other, humans with
 * rivals, and guests who were invited. A player's calls are led to whichever room has a place for
 * him, and a room's verdict comes back through the settle callback, to lie in results_ until
 * EndBattle collects it. Matchmaking works by repeated asking: a search that yields nullptr must
 * be asked again, and the time between the first question and the latest decides when rivals will
 * do. Pass drives everything that depends on time and has to be called regularly.
 */
#include "server/BattleRooms.h"

#include "protocol/Characters.h"
#include "protocol/Chat.h"
#include "protocol/PlayerState.h"
#include "rpc/encoding/Exceptions.h"
#include "server/Battles.h"
#include "server/ChatRooms.h"
#include "server/Rivals.h"
#include "tables/CharacterTable.h"
#include "tables/MonsterAssaultTable.h"

#include <nlohmann/json.hpp>

using Code = GameSlice::eErrorCode;

// The callback captures this object, and a later result for the same player replaces one he hasn't
// collected.
BattleRooms::BattleRooms(StandInServer& server, People& people, const GameData& data, std::function<DateTime()> clock)
    : around_{server, people, data, std::move(clock),
              [this](std::int64_t uid, BattleResult result) { results_[uid] = std::move(result); }} {}

std::shared_ptr<const void> BattleRooms::Answer(std::int64_t uid, const ReceivedCall& call) {
  BattleRoom* const room = RoomOf(uid);
  const auto cutOff = cutOff_.find(uid);
  // An expired cut-off needs no removal, since its end is compared with the clock at each call.
  if (!room || (cutOff != cutOff_.end() && cutOff->second > around_.clock())) throw Rpc::ObjectNotExistException();
  using Invitation = ChannelSlice::GameChannelRoom::MultyplaygameInvite;
  if (const auto* in = call.As<Invitation>()) return std::make_shared<const Invitation::Out>(Invite(uid, in->uid));
  return room->Answer(uid, call);
}

void BattleRooms::Replied(int connection, int push) {
  for (const auto& room : rooms_) room->Replied(connection, push);
}
void BattleRooms::Left(int connection) {
  for (const auto& room : rooms_) room->Left(connection);
}

void BattleRooms::Dismiss(std::int64_t uid, bool isForAnother) {
  seekers_.erase(uid);
  BattleRoom* const room = RoomOf(uid);
  // Told before Leave, because TellOnce finds him by his place in the room.
  if (room && isForAnother) room->TellOnce<ChannelSlice::GameCallback::OnClosed>(uid, {room->index, true});
  Leave(uid);
}

// He keeps his place; merely his calls are refused until the time is up.
void BattleRooms::CutOff(std::int64_t uid, TimeSpan duration) {
  cutOff_[uid] = around_.clock() + duration;
  if (BattleRoom* const room = RoomOf(uid)) room->CutOff(uid);
}

// ---- Places

BattleRoom* BattleRooms::RoomOf(std::int64_t uid) const {
  const auto found = std::ranges::find_if(rooms_, [uid](const auto& room) { return room->Has(uid); });
  return found == rooms_.end() ? nullptr : found->get();
}

BattleRoom* BattleRooms::Find(std::int64_t index) const {
  const auto found = std::ranges::find_if(rooms_, [index](const auto& room) { return room->index == index; });
  return found == rooms_.end() ? nullptr : found->get();
}

void BattleRooms::Leave(std::int64_t uid) {
  if (BattleRoom* const room = RoomOf(uid)) room->Leave(uid);
}

BattleRoom& BattleRooms::Open(const Den* den) {
  return *rooms_.emplace_back(std::make_unique<BattleRoom>(around_, ++lastIndex_, den));
}

const BattleResult* BattleRooms::ResultOf(std::int64_t uid) const {
  const auto result = results_.find(uid);
  return result == results_.end() ? nullptr : &result->second;
}

// The result is copied before it is forgotten, as the pointer leads into results_. Should EndGame
// throw, the result stays for another attempt.
BattleResult EndBattle(Player& player, std::string& openGame, const std::string& ended, Code otherwise) {
  BattleRooms& rooms = player.Others().Battles();
  const BattleResult* const result = rooms.ResultOf(player.tables.uid);
  if (!result) throw Refusal{Code::GAME_ROOM_NO_END};
  EndGame(openGame, ended, otherwise);
  const BattleResult told = *result;
  rooms.ForgetResult(player.tables.uid);
  return told;
}

// ---- Duels

static constexpr TimeSpan kPatience = TimeSpan::Seconds(5);  // for which nobody but humans will do

TimeSpan BattleRooms::Seek(Seekers& seekers, std::int64_t uid) const {
  constexpr TimeSpan kLongestSilence = TimeSpan::Seconds(15);
  const DateTime now = around_.clock();
  // Whoever has been silent for too long loses his waiting time, the asker included. Asking at 0,
  // 4 and 8 s gives a wait of 8 s; asking next at 24 s, after 16 s of silence, starts again from
  // zero.
  std::erase_if(seekers, [=](const auto& each) { return now - each.second.askedAt > kLongestSilence; });
  Seeker& seeker = seekers.try_emplace(uid, Seeker{now, now}).first->second;
  seeker.askedAt = now;
  return now - seeker.since;
}

BattleRoom* BattleRooms::SeekOpponent(std::int64_t uid) {
  if (BattleRoom* const room = RoomOf(uid)) {
    if (!room->den && !room->IsOver()) return room;  // he asks again
    room->Leave(uid);
  }
  const TimeSpan waited = Seek(seekers_, uid);
  const auto other = std::ranges::find_if(seekers_, [uid](const auto& seeker) { return seeker.first != uid; });
  // Another seeker is taken at once, a rival only from 5 s on. 0 stands for nobody, also when no
  // rival is free.
  const std::int64_t opponent = other != seekers_.end() ? other->first : waited >= kPatience ? NearestRival(uid) : 0;
  if (opponent == 0) return nullptr;
  // Both must stop before the new room opens: StopSeeking takes a player out of a waiting duel, so
  // afterwards it would empty this one. The opponent gets the same room when he asks next.
  StopSeeking(uid);
  StopSeeking(opponent);
  BattleRoom& room = Open(nullptr);
  room.Enter(uid);
  room.Enter(opponent);
  return &room;
}

// Somebody may have been found for him just now, who would wait in vain.
void BattleRooms::StopSeeking(std::int64_t uid) {
  seekers_.erase(uid);
  BattleRoom* const room = RoomOf(uid);
  // A duel past waiting is kept, and so is a raid's room.
  if (room && !room->den && room->IsWaiting()) room->Leave(uid);
}

// ---- Raids

BattleRoom& BattleRooms::Create(std::int64_t uid, const Den& den) {
  BattleRoom* const room = RoomOf(uid);
  // Dens are compared by address, so callers must pass the same table entry, not a copy of it.
  if (room && room->den == &den && room->IsWaiting() && room->owner == uid) return *room;  // he asks again
  Leave(uid);
  BattleRoom& created = Open(&den);
  created.Enter(uid);
  return created;
}

BattleRoom* BattleRooms::JoinAny(std::int64_t uid, const Den& den) {
  if (BattleRoom* const room = RoomOf(uid); room && room->den == &den && room->IsWaiting()) return room;
  const auto find = [&](const auto& isFit) {
    const auto found = std::ranges::find_if(rooms_, [&](const auto& room) {
      return room->den == &den && room->isOpen && room->IsWaiting() && isFit(*room);
    });
    return found == rooms_.end() ? nullptr : found->get();
  };
  BattleRoom* const free = find([](const BattleRoom& room) { return room.HasFreePlace(); });
  // Second choice: a full room where a rival can make way, which Join sees to.
  BattleRoom* const other = free ? free : find([](const BattleRoom& room) { return room.HasRival(); });
  // The wait starts to count when no open room fits, and after 5 s he gets a room of his own.
  if (!other && Seek(joiners_, uid) < kPatience) return nullptr;
  joiners_.erase(uid);
  if (other) return Join(uid, den, other->index);
  BattleRoom& own = Create(uid, den);  // rivals come to it, and whoever looks for others next
  own.isOpen = true;
  return &own;
}

BattleRoom* BattleRooms::Join(std::int64_t uid, const Den& den, std::int64_t index) {
  BattleRoom* const room = Find(index);
  if (!room || room->den != &den || !room->IsWaiting()) return nullptr;
  if (room->Has(uid)) return room;
  // The place is secured before he leaves his old room, so a failed attempt leaves him where he
  // was.
  if (!room->HasFreePlace()) room->DismissRival();
  if (!room->HasFreePlace()) return nullptr;
  Leave(uid);
  room->Enter(uid);
  return room;
}

// ---- Rivals

std::int64_t BattleRooms::NearestRival(std::int64_t uid) const {
  const auto levelOf = [this](std::int64_t id) { return around_.people.StateOf(id)->m_t_character->level; };
  std::vector<std::int64_t> free = around_.people.Present();
  std::erase_if(free, [this](std::int64_t id) { return !IsRival(id) || RoomOf(id); });
  if (free.empty()) return 0;
  // For a player of level 30 and free rivals of levels 27, 32 and 33, the distances are 3, 2 and
  // 3, so the second is chosen. Among equals the first one wins.
  return *std::ranges::min_element(free, {}, [&](std::int64_t id) { return std::abs(levelOf(id) - levelOf(uid)); });
}

// He hears of it in the public room, and comes through the game server. Rivals come by themselves.
Code BattleRooms::Invite(std::int64_t from, std::int64_t to) {
  constexpr int kPartyRaid = 7;
  ChatRooms& chats = around_.people.Chats();
  // The inviter must be in a room; Answer has checked that.
  const BattleRoom& room = *RoomOf(from);
  if (!room.den || !room.IsWaiting()) return Code::FAILURE;
  if (!chats.IsPresent(to)) return Code::NOT_LOGIN_USER;
  if (IsRival(to)) {
    // The guest remembers the room's index, not its address, since the room may be gone when he is
    // due.
    guests_.push_back({to, room.index, around_.clock() + TimeSpan::Seconds(random_.Between(1.f, 4.f))});
    return Code::SUCCESS;
  }
  const auto player = around_.people.StateOf(from);
  const auto& character = *player->m_t_character;
  const nlohmann::json invitation{
      {"contentsType", kPartyRaid},
      {"room_index", room.index},
      {"from_uid", from},
      {"contents_index", room.den->MonsterDenRaid_ID},
      {"from_name", player->nick_name},
      {"class_type", around_.data.Get<TBL::CharacterTable::Character>(character.character_id).class_type},
      {"character_level", character.level}};
  // With the replace handler, a name that isn't valid UTF-8 gets substitute characters; by default
  // dump would throw.
  chats.Tell<ChannelSlice::PublicCallback::OnSystemNotify>(
      to, {SystemNotify::eNotifyType::eNotifyType_invite,
           invitation.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace)});
  return Code::SUCCESS;
}

void BattleRooms::SendRivals() {
  const DateTime now = around_.clock();
  const auto enter = [&](BattleRoom* room, std::int64_t uid) {
    // Checked at the moment of arrival, because meanwhile the room may have closed, filled up or
    // begun, or the rival may have found another.
    if (room && room->IsWaiting() && room->HasFreePlace() && uid != 0 && !RoomOf(uid)) room->Enter(uid);
  };
  for (const Guest& guest : guests_) {
    if (guest.due <= now) enter(Find(guest.room), guest.uid);
  }
  // A due guest is dropped whether he got in or not, so he tries once.
  std::erase_if(guests_, [now](const Guest& guest) { return guest.due <= now; });
  for (const auto& room : rooms_) {
    if (!room->isOpen || !room->IsWaiting()) continue;
    // A default DateTime means nothing is planned yet: the first pass merely sets a time 2 to 5 s
    // ahead. Once that is reached, a rival is tried and the next time drawn, even if none could
    // enter.
    const bool isDue = room->rivalAt != DateTime() && room->rivalAt <= now;
    if (isDue) enter(room.get(), NearestRival(room->owner));
    if (isDue || room->rivalAt == DateTime()) room->rivalAt = now + TimeSpan::Seconds(random_.Between(2.f, 5.f));
  }
}

void BattleRooms::Pass() {
  for (const auto& room : rooms_) room->Pass();
  // Rooms without humans go before rivals are sent, which frees the rivals in them for other
  // rooms. Pointers to such rooms are invalid from here on.
  std::erase_if(rooms_, [](const auto& room) { return !room->HasHumans(); });
  SendRivals();
}
