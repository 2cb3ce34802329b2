/*
 * Carries chat between registered connections, in a public room and one room for each guild, and
 * lets rivals talk in the public one. Registering puts a player into the list of guests; his other
 * calls are refused until then. A line goes straight out to the guests of the same room, while a
 * rival's answer to a whisper is queued and sent from Pass, which has to be called regularly.
 * Leaving, presence and the limit on lines rest on the same list of guests.
 */
#include "server/ChatRooms.h"

#include "protocol/Characters.h"
#include "protocol/GameServer.h"
#include "protocol/Player.h"
#include "protocol/Social.h"
#include "rpc/encoding/Exceptions.h"
#include "server/ChatRivals.h"
#include "server/Player.h"
#include "server/Rivals.h"
#include "server/Rules.h"
#include "tables/CharacterTable.h"

#include <cmath>

using namespace ChannelSlice;
using Code = GameSlice::eErrorCode;
using Database::game::GameTables;

static constexpr const char* kChannel = "1";

// ---- The addresses

static std::int64_t GuildOf(const GameTables& player) { return player.m_t_guild ? player.m_t_guild->guild_uid : 0; }

// Answer compares the name of the called object with "guild", so the name given out here has to
// match it.
const AddRules rules{On<GameSlice::GameServer::JoinPublicChannel>([](Player& player, const auto&, auto& out) {
                       out.channel = kChannel;
                       out.channel_room = player.Others().AddressOf(player.tables.uid, "public");
                     }),
                     On<GameSlice::GameServer::GuildJoinChannel>([](Player& player, const auto&, auto& out) {
                       if (GuildOf(player.tables) == 0) throw Refusal{Code::FAILURE};
                       out.channel_room = player.Others().AddressOf(player.tables.uid, "guild");
                     })};

// ---- Who is there

void ChatRooms::Left(int connection) {
  // One connection may stand in the list twice, for the public room and for a guild; both entries
  // go.
  std::erase_if(guests_, [=](const Guest& guest) { return guest.connection == connection; });
}

void ChatRooms::Dismiss(std::int64_t uid, bool isForAnother) {
  const PublicCallback::OnClosed::In closed{kChannel, isForAnother, false};
  // Tell looks him up among the guests, so the notice has to go out before he is removed.
  if (isForAnother) Tell<PublicCallback::OnClosed>(uid, closed);
  std::erase_if(guests_, [uid](const Guest& guest) { return guest.uid == uid; });
}

bool ChatRooms::IsPresent(std::int64_t uid) const {
  if (IsRival(uid)) return std::ranges::count(people_.Present(), uid) > 0;
  // Somebody registered in his guild's room alone doesn't count as present.
  return std::ranges::any_of(guests_, [uid](const Guest& guest) { return guest.uid == uid && guest.guild == 0; });
}

// ---- What they say

template <class Push>
static auto SpeakerOf(const GameTables& player, const GameData& data) {
  typename Push::In in{};
  in.uid = player.uid;
  in.player_name = player.nick_name;
  const auto* const row = data.Find<TBL::CharacterTable::Character>(player.m_t_character->character_id);
  // Without a row, class_type keeps the zero it got from the braces above.
  if (row) in.class_type = static_cast<GameSlice::eCharacterClassType>(row->class_type);
  in.character_level = static_cast<std::int16_t>(player.m_t_character->level);
  return in;
}

void ChatRooms::Say(std::int64_t uid, std::int64_t guild, const std::string& text) {
  const auto player = people_.StateOf(uid);
  if (!player) return;
  // Send takes an untyped pointer, so push has to describe the very type of in.
  const auto say = [&](auto in, const ::Operation& push) {
    in.channel = kChannel;
    in.msg = text;
    for (const Guest& guest : guests_) {
      if (guest.guild == guild && guest.uid != uid) Send(guest, push, &in);
    }
  };
  if (guild == 0) {
    say(SpeakerOf<PublicCallback::C>(*player, data_), PublicCallback::C::info);
  } else {
    say(SpeakerOf<GuildCallback::OnChat>(*player, data_), GuildCallback::OnChat::info);
  }
}

void ChatRooms::SayTo(std::int64_t listener, std::int64_t uid, const std::string& text) {
  const auto player = people_.StateOf(uid);
  if (!player) return;
  auto in = SpeakerOf<PublicCallback::OnWhisper>(*player, data_);
  in.msg = text;
  Tell<PublicCallback::OnWhisper>(listener, in);
}

// Whoever says too much has to wait, so many seconds; else 0.
static int SecondsToWait(std::deque<DateTime>& lines, DateTime now) {
  constexpr std::size_t kLines = 5;
  constexpr TimeSpan kWithin = TimeSpan::Seconds(10);
  while (!lines.empty() && now - lines.front() >= kWithin) lines.pop_front();
  // The limit is five lines in ten seconds. After lines at 0, 1, 2, 3 and 4 s, one at 6.5 s has to
  // wait 3.5 s, rounded up to 4. It isn't noted, so trying again doesn't prolong the wait.
  if (lines.size() >= kLines) return static_cast<int>(std::ceil((lines.front() + kWithin - now).TotalSeconds()));
  lines.push_back(now);
  return 0;
}

std::shared_ptr<const void> ChatRooms::Answer(std::int64_t uid, const ReceivedCall& call) {
  const std::int64_t guild = call.current.id.name == "guild" ? GuildOf(*people_.StateOf(uid)) : 0;
  const auto enter = [&](const Rpc::Identity& object) {
    // Registering again replaces the old entry, also one of an earlier connection, so he doesn't
    // hear lines twice.
    std::erase_if(guests_, [&](const Guest& guest) { return guest.uid == uid && guest.guild == guild; });
    guests_.push_back({uid, guild, call.connection, object});
    return std::make_shared<const Nothing>();
  };
  // Registering is handled before the search below, which would refuse somebody who isn't listed
  // yet.
  if (const auto* in = call.As<PublicChannelRoom::RegistNotify>()) return enter(in->ident);
  if (const auto* in = call.As<GuildChannelRoom::RegistNotify>()) return enter(in->ident);

  // The first entry of this connection is taken, whichever room it is for, so its limit covers
  // whispers and both rooms.
  const auto guest = std::ranges::find_if(
      guests_, [&](const Guest& each) { return each.uid == uid && each.connection == call.connection; });
  if (guest == guests_.end()) throw Rpc::ObjectNotExistException();
  if (const auto* in = call.As<PublicChannelRoom::GetOnlineUsers>()) {
    PublicChannelRoom::GetOnlineUsers::Out out;
    std::ranges::copy_if(in->players, std::back_inserter(out.ret.Items()),
                         [this](std::int64_t player) { return IsPresent(player); });
    return std::make_shared<const PublicChannelRoom::GetOnlineUsers::Out>(out);
  }

  PublicChannelRoom::C::Out out{SecondsToWait(guest->lines, clock_()), Code::SUCCESS};
  if (out.chat_cd_time > 0) {
    out.ret = Code::CHAT_LOCK_CD;
  } else if (const auto* in = call.As<PublicChannelRoom::Whisper>()) {
    out.ret = IsPresent(in->target_uid) ? Code::SUCCESS : Code::NOT_LOGIN_USER;
    // Reaches no rival, as he is no guest; his answer is queued below.
    SayTo(in->target_uid, uid, in->msg);
    if (out.ret == Code::SUCCESS && IsRival(in->target_uid)) {
      const TimeSpan pause = TimeSpan::Seconds(random_.Between(2.f, 6.f));
      whispers_.push_back(
          {clock_() + pause, in->target_uid, uid, RivalAnswer(*people_.StateOf(in->target_uid), in->msg, random_)});
    }
  } else if (const auto* in = call.As<PublicChannelRoom::C>()) {
    Say(uid, guild, in->msg);
  } else if (const auto* in = call.As<GuildChannelRoom::C>()) {
    Say(uid, guild, in->msg);
  }
  return std::make_shared<const PublicChannelRoom::C::Out>(out);  // all three have these results
}

// ---- As time goes by

void ChatRooms::LetRivalsSpeak() {
  const DateTime now = clock_();
  // Those not yet due move to the front, and due is the rest, which is copied before it is erased.
  const auto due = std::ranges::partition(whispers_, [now](const Whisper& whisper) { return whisper.due > now; });
  const std::vector<Whisper> said(due.begin(), due.end());
  whispers_.erase(due.begin(), due.end());
  for (const Whisper& whisper : said) {
    if (!whisper.text.empty()) SayTo(whisper.to, whisper.from, whisper.text);
  }
  if (now < nextLine_) return;
  // The first pass with guests only sets a time two to six seconds ahead; no rival says a line in
  // it.
  const bool isFirst = nextLine_ == DateTime();
  nextLine_ = now + TimeSpan::Seconds(isFirst ? random_.Between(2.f, 6.f) : random_.Between(30.f, 120.f));
  std::vector<std::int64_t> rivals = people_.Present();
  std::erase_if(rivals, [](std::int64_t uid) { return !IsRival(uid); });
  if (isFirst || rivals.empty()) return;
  const std::int64_t speaker = rivals[random_.Between<std::size_t>(0, rivals.size())];
  if (const std::string text = RivalLine(*people_.StateOf(speaker), random_); !text.empty()) Say(speaker, 0, text);
}

void ChatRooms::Pass() {
  constexpr TimeSpan kInterval = TimeSpan::Seconds(10);
  // With nobody there, time stands still for rivals: queued answers wait until a pass with guests.
  if (guests_.empty()) return;
  // Before the interval check, since answers fall due after two to six seconds, not ten.
  LetRivalsSpeak();
  const DateTime now = clock_();
  if (now - toldAt_ < kInterval) return;
  toldAt_ = now;
  const Nothing nothing;
  TellAll<PublicCallback::P>({now.Ticks()});
  for (const Guest& guest : guests_) {
    if (guest.guild != 0) Send(guest, GuildCallback::P::info, &nothing);
  }
}
