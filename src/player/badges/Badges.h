#pragma once
#include "core/DataManager.h"
#include "engine/Event.h"
#include "player/DataExtension.h"

#include <bitset>
#include <map>
#include <optional>
#include <unordered_map>

// The marks on buttons. Those that begin with "new" stand for what the player hasn't looked at yet: the device keeps
// what was looked at under these names. The others say that something can be done now.
#define FOR_EACH_BADGE(DO)              \
  DO(new_campaign_hard)                 \
  DO(new_campaign_exploration)          \
  DO(new_campaign_mission)              \
  DO(new_campaign_rank)                 \
  DO(campaign_normal_stagereward)       \
  DO(campaign_hard_stagereward)         \
  DO(campaign_exploration_complete)     \
  DO(new_character_equipment_Weapon)    \
  DO(new_character_equipment_Armor)     \
  DO(new_character_equipment_BRACELET)  \
  DO(new_character_equipment_EARRINGS)  \
  DO(new_character_equipment_NECKLACE)  \
  DO(new_character_equipment_RING)      \
  DO(new_character_equipment_SUB_PARTS) \
  DO(character_equipment_Weapon)        \
  DO(character_equipment_Armor)         \
  DO(character_equipment_BRACELET)      \
  DO(character_equipment_EARRINGS)      \
  DO(character_equipment_NECKLACE)      \
  DO(character_equipment_RING)          \
  DO(character_equipment_PARTS)         \
  DO(character_skill)                   \
  DO(character_attribGem_Weapon)        \
  DO(character_attribGem_Armor)         \
  DO(character_attribGem_BRACELET)      \
  DO(character_attribGem_EARRINGS)      \
  DO(character_attribGem_NECKLACE)      \
  DO(character_attribGem_RING)          \
  DO(character_attribGem_PARTS)         \
  DO(new_hiddenStore)                   \
  DO(new_smithly)                       \
  DO(companion_notify)                  \
  DO(manufacture_equipment_Weapon)      \
  DO(manufacture_equipment_Armor)       \
  DO(manufacture_equipment_BRACELET)    \
  DO(manufacture_equipment_EARRINGS)    \
  DO(manufacture_equipment_NECKLACE)    \
  DO(manufacture_equipment_RING)        \
  DO(manufacture_equipment_PARTS)       \
  DO(achievement_notify)                \
  DO(contentsmission_DAILY)             \
  DO(contentsmission_Weekly)            \
  DO(mail_notify)                       \
  DO(new_mineAttack)                    \
  DO(mineAttackCollectGold)             \
  DO(hiddenStore_notify)                \
  DO(new_dailyDungeon)                  \
  DO(friendship_point_notify)           \
  DO(friendAccept_notify)               \
  DO(new_campaign)                      \
  DO(levelupEvent_notify)               \
  DO(loginEvent_notify)

enum class ContentsConditionsAttrib {
#define DECLARE(Name) Name,
  FOR_EACH_BADGE(DECLARE)
#undef DECLARE
      max
};
template <>
struct TypeFor<ContentsConditionsAttrib> {
  static const Type type;
};

// From the weapon's badge of a family to that of another kind of equipment.
constexpr ContentsConditionsAttrib operator+(ContentsConditionsAttrib weapon, Tolvane::Item::eEquipmentType kind) {
  return static_cast<ContentsConditionsAttrib>(static_cast<int>(weapon) + static_cast<int>(kind));
}

// What can be done with an item, and with a companion.
struct CharacterEquipmentNotify {
  bool Evolution = false;
  bool Enchant = false;
  bool Gem = false;
  bool Skill = false;
  bool AttribGem = false;
};
struct CompanionNotify {
  bool Summon = false;
  bool Evolution = false;
  bool Manufacture = false;
  bool Promotion = false;
  bool Skill = false;

  bool Any() const { return Summon || Evolution || Manufacture || Promotion || Skill; }
};

using BadgeSet = std::bitset<static_cast<std::size_t>(ContentsConditionsAttrib::max)>;

// What the rules found.
struct BadgeState {
  BadgeSet lit;
  // For badges of what is new: the ids that can be looked at now. The badge is lit while one of them wasn't, or while
  // nothing of the kind ever was, even without any id.
  std::map<ContentsConditionsAttrib, std::vector<int>> open;
  std::unordered_map<std::int64_t, CharacterEquipmentNotify> equipment;  // by the item's uid
  std::unordered_map<int, CompanionNotify> companions;                   // by character id

  void Light(ContentsConditionsAttrib badge) { lit.set(static_cast<std::size_t>(badge)); }
};

// Looks for what lights a rule's badges. Before it runs they are off, and their lists in `open` are gone. What it
// throws is logged and leaves them off: an odd row that others must not suffer from is for the rule to skip.
using FindBadges = void(const Database::game::GameTables& player, BadgeState& badges);

struct BadgeRule {
  FindBadges* find;  // none for content that is looked at as a whole: new as soon as it is open to the player
  std::vector<ContentsConditionsAttrib> badges;
  std::vector<std::string_view> tables;  // the members of the player's state whose change makes it run; none for any
  int content = 0;                       // a row of ContentsManager: while that is locked the badges are off
};
std::span<const BadgeRule> BadgeRules();

// Keeps the badges of the player who is signed in; what was looked at and what is open can only be asked while somebody
// is.
class Badges {
 public:
  // Runs the rules that a change concerns, and all for another player's state. Then whoever shows badges hears of it.
  void Notify(const DataManager::ChangedNames& modifiedDataTypes);

  void ConnectNotifyhandler(Callback<> notifyhandler) { changed_.Add(std::move(notifyhandler)); }
  void DisConnectNotifyhandler(const Callback<>& notifyhandler) { changed_.Remove(notifyhandler); }
  void OnNotify() const;

  bool GetContentsNotify(ContentsConditionsAttrib badge) const { return Lit()[static_cast<std::size_t>(badge)]; }
  const BadgeSet& Lit() const { return state_.lit; }
  // Null where there is no such item or companion. Good until the next change.
  const CharacterEquipmentNotify* GetCharacterEquipmentNotify(std::int64_t uid) const;
  const CompanionNotify* GetCompanionNotify(int characterid) const;

  // The player has looked at something: -1 stands for the content as a whole.
  void SaveNewContentsCondition(ContentsConditionsAttrib badge, int value);
  // What the player has looked at, each id after a comma; none when it was nothing yet.
  static std::optional<std::string> LoadContentsOpenCondition(ContentsConditionsAttrib badge);
  // Whether the player hasn't looked at this one yet.
  static bool IsNew(ContentsConditionsAttrib badge, int value);

  // Whether a content is open to the player.
  static bool CheckContentsManager(int contentsManagerIndex);

  // Asks a rule anew where no change of the player's state does, without telling anybody: the hidden shop, for one,
  // closes by itself.
  void Refresh(FindBadges* rule);

 private:
  void Run(const BadgeRule& rule);
  bool HasNew(ContentsConditionsAttrib badge) const;

  BadgeState state_;
  std::weak_ptr<Database::game::GameTables> player_;
  Event<> changed_;
};

// "badge mail_notify lit" or "badge mail_notify cleared" for each that differs.
std::vector<std::string> BadgeChanges(const BadgeSet& before, const BadgeSet& after);

// Where the device keeps something for the character who is signed in.
std::string KeyOfCharacter(std::string_view name);
