#include "protocol/Characters.h"
#include "protocol/Friends.h"
#include "protocol/GameServer.h"
#include "protocol/Mail.h"
#include "protocol/MailTypes.h"
#include "protocol/Player.h"
#include "protocol/Social.h"
#include "server/ComeFar.h"
#include "server/Rivals.h"
#include "server/Rules.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;

// Rivals are glad of every friend: they say yes at once, return each gift, and ask too.

static bool IsFull(const Player& player) {
  return static_cast<int>(player.tables.m_t_friend_List.size()) >= player.Weight("Friend_MaxCount");
}

static t_friend& FriendOf(Player& player, std::int64_t uid) {
  return Get(player.tables.m_t_friend_List, &t_friend::uid, uid, Code::GAME_FRIEND_EMPTY);
}

static std::optional<Rival> RivalWith(const Player& player, std::int64_t uid) {
  const std::vector<Rival> all = AllRivals(player.data);
  const auto found = std::ranges::find(all, uid, &Rival::uid);
  return found == all.end() ? std::nullopt : std::optional(*found);
}

static void Befriend(Player& player, const Rival& rival, DateTime since) {
  t_friend& one = Add(player.tables.m_t_friend_List, &t_friend::uid, rival.uid);
  one.nick_name = rival.name;
  one.character_id = rival.characterId;
  one.level = static_cast<std::int16_t>(rival.level);
  one.last_api_date = player.now;
  one.regist_date = since;
}

// Those whom the player doesn't know yet, the nearest in level first.
static std::vector<Rival> Strangers(const Player& player) {
  std::vector<Rival> all = AllRivals(player.data);
  std::erase_if(all, [&](const Rival& rival) {
    return Find(player.tables.m_t_friend_List, &t_friend::uid, rival.uid) ||
           Find(player.tables.m_t_friend_apply_List, &t_friend_apply::uid, rival.uid);
  });
  const int level = player.tables.m_t_character->level;
  std::ranges::stable_sort(all, {}, [level](const Rival& rival) { return std::abs(rival.level - level); });
  return all;
}

static void Ask(Player& player, std::size_t count) {
  for (const Rival& rival : Strangers(player) | std::views::take(count)) {
    t_friend_apply& request = Add(player.tables.m_t_friend_apply_List, &t_friend_apply::uid, rival.uid);
    request.nick_name = rival.name;
    request.character_id = rival.characterId;
    request.level = static_cast<std::int16_t>(rival.level);
    request.regist_date = player.now;
  }
}

void Player::MeetPeople() {
  constexpr std::size_t kMostRequests = 2;
  for (const auto& one : tables.m_t_friend_List) {  // some are there every day
    if (random.Between(0, 3) > 0) one->last_api_date = now - TimeSpan::Seconds(random.Between(60, 20 * 3600));
  }
  const std::size_t waiting = tables.m_t_friend_apply_List.size();
  if (tables.m_t_character->level > 1 && waiting < kMostRequests) Ask(*this, kMostRequests - waiting);
}

// The first ones of a day bring more.
static void SendGift(Player& player, t_friend& to) {
  constexpr int kFriendship = 10, kGold = 100, kStamina = 2, kRich = 5;
  const int today = player.now.DayNumber();
  if (to.friendship_date == today) throw Refusal{Code::GAME_FRIEND_TO_ALREADY_FRIENDSHIP};
  const auto sent =
      std::ranges::count(player.tables.m_t_friend_List, today, [](const auto& each) { return each->friendship_date; });
  to.friendship_date = today;
  std::vector<std::pair<int, int>> gift = {{kFriendshipItem, kFriendship}};
  if (sent < kRich) gift.insert(gift.end(), {{kGoldItem, kGold}, {kStaminaItem, kStamina}});
  t_mail_box& answer = player.SendMail(static_cast<int>(GameSlice::eMailBoxSenderType::FRIENDSHIP_POINT), gift);
  answer.sender_uid = to.uid;
  answer.sender_name = to.nick_name;
}

static auto Described(const auto& rivals) {
  List<std::shared_ptr<GameSlice::DisplayGameFriendInfo>> players;
  for (const Rival& rival : rivals) {
    auto& one = Add(players, &GameSlice::DisplayGameFriendInfo::uid, rival.uid);
    one.nick_name = rival.name;
    one.character_id = rival.characterId;
    one.level = rival.level;
  }
  return players;
}

static std::string Lower(std::string text) {
  for (char& letter : text) letter = letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter;
  return text;
}

const AddLateState late([](Player& player) {
  constexpr int kFriends = 6;
  const TimeSpan day(TimeSpan::kTicksPerDay);
  for (const Rival& rival : Strangers(player) | std::views::take(kFriends)) Befriend(player, rival, player.now - day);
  Ask(player, 2);
});

const AddRules rules{
    On<FriendSearch>([](Player& player, const auto& in, auto& out) {
      std::vector<Rival> found = AllRivals(player.data);
      std::erase_if(found, [name = Lower(in.nick_name)](const Rival& rival) {
        return Lower(rival.name).find(name) == std::string::npos;
      });
      out.friend_info_list = Described(found);
    }),
    On<FriendRecommendList>([](Player& player, const auto&, auto& out) {
      constexpr int kMost = 10;
      out.friend_recommend_info_list = Described(Strangers(player) | std::views::take(kMost));
    }),
    On<FriendApply>([](Player& player, const auto& in, auto&) {
      if (IsFull(player)) throw Refusal{Code::GAME_FRIEND_MAX_ADD};
      if (Find(player.tables.m_t_friend_List, &t_friend::uid, in.to_uid)) throw Refusal{Code::GAME_FRIEND_ALREADY};
      const auto rival = RivalWith(player, in.to_uid);
      if (!rival) throw Refusal{Code::GAME_FRIEND_TO_EMPTY};
      Remove(player.tables.m_t_friend_apply_List, &t_friend_apply::uid, in.to_uid);
      Befriend(player, *rival, player.now);
    }),
    On<FriendAccept>([](Player& player, const auto& in, auto&) {
      Get(player.tables.m_t_friend_apply_List, &t_friend_apply::uid, in.to_uid, Code::GAME_FRIEND_APPLY_EMPTY);
      if (IsFull(player)) throw Refusal{Code::GAME_FRIEND_ACCEPT_MAX_ADD};
      Remove(player.tables.m_t_friend_apply_List, &t_friend_apply::uid, in.to_uid);
      if (const auto rival = RivalWith(player, in.to_uid)) Befriend(player, *rival, player.now);
    }),
    On<FriendAcceptCancel>([](Player& player, const auto& in, auto&) {
      Remove(player.tables.m_t_friend_apply_List, &t_friend_apply::uid, in.to_uid);
    }),
    On<FriendCancel>([](Player& player, const auto& in, auto&) {
      if ((player.now - FriendOf(player, in.to_uid).regist_date).TotalDays() < 1) {
        throw Refusal{Code::GAME_FRIEND_NO_DELETE};
      }
      Remove(player.tables.m_t_friend_List, &t_friend::uid, in.to_uid);
    }),
    On<FriendShipSend>([](Player& player, const auto& in, auto&) { SendGift(player, FriendOf(player, in.to_uid)); }),
    On<FriendShipSendAll>([](Player& player, const auto&, auto&) {
      for (const auto& one : Copy(player.tables.m_t_friend_List)) {
        if (one->friendship_date != player.now.DayNumber()) SendGift(player, *one);
      }
    })};
