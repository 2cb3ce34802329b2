/*
 * Keeps friends, friend requests and daily gifts, both between players and with rivals. Everybody
 * and Strangers gather the people who can be met as Person values, and Note writes such a value
 * into a list of friends, of requests or of people to display. A friendship between players stands
 * in both their lists, so the handlers change the other side through ChangeOther. For rivals the
 * answer is given on the spot, and MeetPeople adds what they do unasked.
 */
#include "protocol/Characters.h"
#include "protocol/Friends.h"
#include "protocol/GameServer.h"
#include "protocol/Mail.h"
#include "protocol/MailTypes.h"
#include "protocol/Player.h"
#include "protocol/Social.h"
#include "server/ComeFar.h"
#include "server/People.h"
#include "server/Rivals.h"
#include "server/Rules.h"

using namespace Database::game;
using namespace GameSlice::GameServer;
using Code = GameSlice::eErrorCode;

// Rivals are glad of every friend: they say yes at once, return each gift, and ask too. Other players are asked.

namespace {

// Holds copies, so it stays valid when the record it was made from is removed.
struct Person {
  std::int64_t uid;
  std::string name;
  int characterId, level;
};

constexpr TimeSpan kDay(TimeSpan::kTicksPerDay);

Person Describe(const GameTables& player) {
  return {player.uid, player.nick_name, player.m_t_character->character_id, player.m_t_character->level};
}

// All who can be met now.
std::vector<Person> Everybody(const Player& player) {
  std::vector<Person> all;
  const std::vector<std::int64_t> present = player.IsAlone() ? std::vector<std::int64_t>() : player.Others().Present();
  for (const Rival& rival : AllRivals(player.data)) {
    // A player who is alone meets all rivals; among others, only those rivals who are present.
    if (!player.IsAlone() && std::ranges::count(present, rival.uid) == 0) continue;
    all.push_back({rival.uid, rival.name, rival.characterId, rival.level});
  }
  for (const std::int64_t uid : present) {
    // Present may name rivals too. They were added above with their own data, so they are left out
    // here, as is the player.
    if (!IsRival(uid) && uid != player.tables.uid) all.push_back(Describe(*player.Others().StateOf(uid)));
  }
  return all;
}

// Those whom the player doesn't know yet, the nearest in level first.
std::vector<Person> Strangers(const Player& player) {
  std::vector<Person> all = Everybody(player);
  std::erase_if(all, [&](const Person& person) {
    return Find(player.tables.m_t_friend_List, &t_friend::uid, person.uid) ||
           Find(player.tables.m_t_friend_apply_List, &t_friend_apply::uid, person.uid);
  });
  const int level = player.tables.m_t_character->level;
  // At level 10, people of levels 8, 11 and 12 come out as 11, 8, 12. The sort is stable, so equal
  // distances keep the order of Everybody, with rivals before players.
  std::ranges::stable_sort(all, {}, [level](const Person& person) { return std::abs(person.level - level); });
  return all;
}

template <class Record>
Record& Note(RowList<Record>& list, const Person& person) {
  // One record for each uid: noting a person again refreshes name, character and level and adds no
  // second entry.
  Record& one = FindOrAdd(list, &Record::uid, person.uid);
  one.nick_name = person.name;
  one.character_id = person.characterId;
  // The lists may store the level in different types, so the cast follows the field.
  one.level = static_cast<decltype(one.level)>(person.level);
  return one;
}

void Befriend(Player& player, const Person& person, DateTime since) {
  // A friend is no longer someone who asks. This also runs when there was no request, as when a
  // rival accepts at once.
  Remove(player.tables.m_t_friend_apply_List, &t_friend_apply::uid, person.uid);
  t_friend& one = Note(player.tables.m_t_friend_List, person);
  one.last_api_date = player.now;
  // FriendCancel counts its waiting time from this date.
  one.regist_date = since;
}

void BeAsked(Player& player, const Person& by) {
  Note(player.tables.m_t_friend_apply_List, by).regist_date = player.now;
}

bool IsFull(const Player& player) {
  return static_cast<int>(player.tables.m_t_friend_List.size()) >= player.Weight("Friend_MaxCount");
}

// Both agree.
void Join(Player& player, const Person& person) {
  if (IsFull(player)) throw Refusal{Code::GAME_FRIEND_MAX_ADD};
  bool hasRoom = true;
  // For a rival the second half isn't run at all. For a player it writes the other's list at once
  // if there is room, and reports through hasRoom if there isn't.
  const bool isThere = IsRival(person.uid) || player.ChangeOther(person.uid, [&](Player& other) {
    hasRoom = !IsFull(other);
    if (hasRoom) Befriend(other, Describe(player.tables), other.now);
  });
  if (!isThere) throw Refusal{Code::GAME_FRIEND_TO_EMPTY};
  if (!hasRoom) throw Refusal{Code::GAME_FRIEND_TO_MAX_ADD};
  // The player's own side comes last, after the refusals, so that he doesn't get a friend whose
  // list has no place for him.
  Befriend(player, person, player.now);
}

// The first ones of a day bring more.
void ReceiveGift(Player& player, std::int64_t uid, const std::string& name, bool isRich) {
  constexpr int kFriendship = 10, kGold = 100, kStamina = 2;
  std::vector<std::pair<int, int>> gift = {{kFriendshipItem, kFriendship}};
  if (isRich) gift.insert(gift.end(), {{kGoldItem, kGold}, {kStaminaItem, kStamina}});
  t_mail_box& mail = player.SendMail(static_cast<int>(GameSlice::eMailBoxSenderType::FRIENDSHIP_POINT), gift);
  // The sender is filled in afterwards, on the mail that SendMail has put in the box.
  mail.sender_uid = uid;
  mail.sender_name = name;
}

void SendGift(Player& player, t_friend& to) {
  constexpr int kRich = 5;
  const int today = player.now.DayNumber();
  if (to.friendship_date == today) throw Refusal{Code::GAME_FRIEND_TO_ALREADY_FRIENDSHIP};
  // Counts the friends who have had a gift today, before this one is marked. The first five gifts
  // see 0 to 4 and are rich; the sixth sees 5 and is plain. Marking first would leave only four
  // rich ones.
  const bool isRich = std::ranges::count(player.tables.m_t_friend_List, today,
                                         [](const auto& each) { return each->friendship_date; }) < kRich;
  to.friendship_date = today;
  if (IsRival(to.uid)) return ReceiveGift(player, to.uid, to.nick_name, isRich);
  const Person me = Describe(player.tables);
  player.ChangeOther(to.uid, [&](Player& other) { ReceiveGift(other, me.uid, me.name, isRich); });
}

auto Described(const auto& people) {
  List<std::shared_ptr<GameSlice::DisplayGameFriendInfo>> players;
  for (const Person& person : people) Note(players, person);
  return players;
}

}  // namespace

// Lets the rivals among the friends show up, has one of them send a plain gift, and fills the
// requests up to two.
void Player::MeetPeople() {
  constexpr std::size_t kMostRequests = 2;
  std::vector<t_friend*> rivals;
  for (const auto& one : tables.m_t_friend_List) {
    if (IsRival(one->uid)) rivals.push_back(one.get());
  }
  for (t_friend* const one : rivals) {  // most are there every day
    // The draw is 0, 1 or 2, so two out of three rivals on average get a new date, between a
    // minute and just under 20 hours ago. The others keep their old one.
    if (random.Between(0, 3) > 0) one->last_api_date = now - TimeSpan::Seconds(random.Between(60, 20 * 3600));
  }
  if (!rivals.empty()) {
    const t_friend& one = *rivals[random.Between<std::size_t>(0, rivals.size())];
    ReceiveGift(*this, one.uid, one.nick_name, false);
  }
  const std::size_t waiting = tables.m_t_friend_apply_List.size();
  // The second test also protects the subtraction below: the numbers are unsigned, so 2 - 3 would
  // wrap round to a huge count.
  if (tables.m_t_character->level < 2 || waiting >= kMostRequests) return;
  std::vector<Person> strangers = Strangers(*this);
  // Real players send their requests themselves, through FriendApply.
  std::erase_if(strangers, [](const Person& person) { return !IsRival(person.uid); });
  for (const Person& rival : strangers | std::views::take(kMostRequests - waiting)) BeAsked(*this, rival);
}

static std::string Lower(std::string text) {
  // Changes the letters A to Z alone; other bytes, such as those of accented letters in UTF-8,
  // stay as they are.
  for (char& letter : text) letter = letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 32) : letter;
  return text;
}

const AddLateState late([](Player& player) {
  constexpr int kFriends = 6;
  for (const Person& person : Strangers(player) | std::views::take(kFriends)) {
    // Dated a day back, so FriendCancel's waiting time is already over for these friends.
    Befriend(player, person, player.now - kDay);
  }
});

const AddRules rules{
    On<FriendSearch>([](Player& player, const auto& in, auto& out) {
      std::vector<Person> found = Everybody(player);
      // Finds the text anywhere in a name, whatever the case of A to Z: "ann" finds "Joanna". An
      // empty text finds everybody. Friends are found as well, since the search starts from
      // Everybody.
      std::erase_if(found, [name = Lower(in.nick_name)](const Person& person) {
        return Lower(person.name).find(name) == std::string::npos;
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
      const std::vector<Person> all = Everybody(player);
      const auto person = std::ranges::find(all, in.to_uid, &Person::uid);
      if (person == all.end()) throw Refusal{Code::GAME_FRIEND_TO_EMPTY};
      const bool hasAsked = Find(player.tables.m_t_friend_apply_List, &t_friend_apply::uid, in.to_uid);
      // If the other has asked already, this request counts as the acceptance, and the friendship
      // is made at once.
      if (hasAsked || IsRival(in.to_uid)) return Join(player, *person);
      // The request goes into the other's list. Asking again refreshes the same entry, as Note
      // keeps one for each uid.
      player.ChangeOther(in.to_uid, [me = Describe(player.tables)](Player& other) { BeAsked(other, me); });
    }),
    On<FriendAccept>([](Player& player, const auto& in, auto&) {
      const t_friend_apply& by =
          Get(player.tables.m_t_friend_apply_List, &t_friend_apply::uid, in.to_uid, Code::GAME_FRIEND_APPLY_EMPTY);
      // The fields are copied into a new Person because Befriend removes the very record that by
      // refers to.
      Join(player, {by.uid, by.nick_name, by.character_id, by.level});
    }),
    On<FriendAcceptCancel>([](Player& player, const auto& in, auto&) {
      // The one who asked isn't told; his own lists stay as they are.
      Remove(player.tables.m_t_friend_apply_List, &t_friend_apply::uid, in.to_uid);
    }),
    On<FriendCancel>([](Player& player, const auto& in, auto&) {
      auto& friends = player.tables.m_t_friend_List;
      const t_friend& one = Get(friends, &t_friend::uid, in.to_uid, Code::GAME_FRIEND_EMPTY);
      if (player.now - one.regist_date < kDay) throw Refusal{Code::GAME_FRIEND_NO_DELETE};
      Remove(friends, &t_friend::uid, in.to_uid);
      // Both sides must go, or the other would keep a friend who no longer has him in his list.
      player.ChangeOther(in.to_uid, [me = player.tables.uid](Player& other) {
        Remove(other.tables.m_t_friend_List, &t_friend::uid, me);
      });
    }),
    On<FriendShipSend>([](Player& player, const auto& in, auto&) {
      SendGift(player, Get(player.tables.m_t_friend_List, &t_friend::uid, in.to_uid, Code::GAME_FRIEND_EMPTY));
    }),
    On<FriendShipSendAll>([](Player& player, const auto&, auto&) {
      for (const auto& one : Copy(player.tables.m_t_friend_List)) {
        // SendGift refuses a second gift on the same day by throwing, which would end the loop
        // before the remaining friends had theirs.
        if (one->friendship_date != player.now.DayNumber()) SendGift(player, *one);
      }
    })};
