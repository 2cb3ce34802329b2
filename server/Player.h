#pragma once
#include "base/DateTime.h"
#include "base/Random.h"
#include "protocol/ContentTypes.h"
#include "protocol/MailTypes.h"
#include "protocol/PlayerState.h"
#include "server/GameData.h"
#include "server/Rows.h"
#include "tables/KnownRows.h"
#include "tables/LevelTable.h"

#include <functional>

namespace Database::game {
struct t_gem;
struct t_companion;
}  // namespace Database::game
class People;

// A character's state while an operation changes it. What isn't allowed throws a Refusal, and may leave the state
// changed in part: whoever calls works on a copy.
class Player {
 public:
  Player(const GameData& data, Random& random, Database::game::GameTables& tables, DateTime now = DateTime::Now(),
         People* people = nullptr)
      : data(data), random(random), tables(tables), now(now), people_(people) {}

  // A new character, with all that the game gives it.
  void Begin(int characterId, const List<std::int64_t>& appearance);
  // After all else: brings up to date what follows from the rest of the state.
  void Settle();

  int Class() const;  // 1 to 4, as items and rewards name it
  std::int64_t Count(int itemId) const;
  bool HasCleared(int huntGroup) const;
  bool HasClearedChapter(int chapter) const;  // also one without a boss
  bool IsWorn(std::int64_t itemUid) const;    // in any preset
  bool IsOpen(int content) const;             // as clients lock their buttons

  void Pay(int currency, std::int64_t amount);  // as prices name it: 1 gold, 2 cash, 100 money
  // Also gold and cash. Of equipment first the piece that is named, then what nobody wears and was least enchanted; its
  // gems stay in the bag.
  void Take(int itemId, std::int64_t count, std::int64_t firstUid = 0);
  // Takes the materials and the gold that making an item costs, as many times. One that is equipment may have to be
  // enchanted: the piece is named then. A price in cash is for the caller to ask.
  void UseRecipe(int itemId, int count = 1, std::int64_t usedUid = 0);
  // Pays for the removal, and the gem returns to the bag. Refuses where the socket is empty.
  void TakeOutGem(Database::game::t_gem& socket);
  // Also what isn't kept as an item, such as gold. What finds no place in the bag comes by mail. Item 0 is nothing, as
  // in rewards of the tables.
  void Give(int itemId, std::int64_t count);
  void GiveExperience(std::int64_t amount);
  void TrainParty(std::int64_t amount);  // the companions that hunt with the character
  // No companion grows above the character. Whoever has all the experience that his level allows gains none.
  void Train(Database::game::t_companion& companion, std::int64_t amount);
  void Wear(int preset, std::int64_t itemUid);  // in place of what is worn there
  void AddCompanion(int characterId);
  // Puts them into the party in place of those who are in it. Each comes once, and no place stays empty.
  void ChooseParty(List<int>& party, const List<int>& companions) const;
  void LearnPromotionSkills(Database::game::t_companion& companion) const;  // those of its levels so far
  void OfferQuest(int id);
  void CountKillsForQuests(int monster, int count);
  Database::game::t_mail_box& SendMail(int type, const std::vector<std::pair<int, int>>& items);
  void MeetPeople();  // once a day: rivals who want to be friends, and friends who think of the player
  void RestoreStamina();
  // What drop groups yield by chance, for the player's class; tells the entries that came. A hot time gives more of
  // each.
  List<int> DropFrom(std::span<const int> groups, float ratio = 1);
  // Whatever missions and achievements count is told here: by the rule that does it, once it is certain.
  void CountDuty(GameSlice::eDutiesType duty, int count = 1);
  // One of the entries that each day has of a content: refuses where none is left.
  void UseEntry(GameSlice::eContentType content, std::string_view limitTag, GameSlice::eErrorCode none);
  bool HasEntry(GameSlice::eContentType content, std::string_view limitTag) const;
  void GiveBackEntry(GameSlice::eContentType content);
  void OfferHuntMissions();

  // Changes another player's state, such as his friends or mails; his client hears of it with its next answer. It can't
  // be taken back: do it last. False where there is nobody, for rivals, and for the player himself.
  bool ChangeOther(std::int64_t uid, const std::function<void(Player&)>& change) const;
  // The others and their rooms. Refuses where rules are tried without a server.
  People& Others() const;
  bool IsAlone() const { return !people_; }

  // A tuning value, without its fraction; 0 where there is none.
  int Weight(std::string_view tag) const { return data.Weight(tag); }

  const GameData& data;
  Random& random;
  Database::game::GameTables& tables;
  const DateTime now;

 private:
  const TBL::LevelTable::Character* LevelAt(int characterId, std::int64_t exp) const;
  void AddItem(int itemId, int count);
  void BeginDay();
  void OfferMissions(int lastDay);  // with the day that they were offered last
  void PayForRank();                // for the week that has ended, by the campaign's ranking
  void PayForDuels();               // the same by the league of duels
  void CountLevel();
  void CountForQuests();
  void OfferTutorials();
  void LearnSkills(std::span<const int> ids);

  People* const people_;
};

// What mails carry as an amount, and the items for it.
inline constexpr std::pair<GameSlice::eMailBoxItemType, int> kMailAmounts[] = {
    {GameSlice::eMailBoxItemType::MAIL_BOX_ITEM_TYPE_GOLD, kGoldItem},
    {GameSlice::eMailBoxItemType::MAIL_BOX_ITEM_TYPE_CASH, kCashItem},
    {GameSlice::eMailBoxItemType::MAIL_BOX_ITEM_TYPE_STAMINA, kStaminaItem},
    {GameSlice::eMailBoxItemType::MAIL_BOX_ITEM_TYPE_ARENA_POINT, kArenaPointItem},
    {GameSlice::eMailBoxItemType::MAIL_BOX_ITEM_TYPE_FRIENDSHIP_POINT, kFriendshipItem}};
