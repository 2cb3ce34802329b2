#pragma once
#include "battle/Forward.h"
#include "battle/character/CharacterTypes.h"
#include "core/Global.h"
#include "core/ManagerBase.h"
#include "engine/Event.h"
#include "engine/Math.h"
#include "engine/Task.h"

#include <memory>
#include <set>
#include <string>
#include <vector>

namespace Database::game {
struct t_character;
struct t_companion;
}  // namespace Database::game
namespace GameSlice {
struct DisplayGameTables;
}

class CharacterManagerSetting : public ManagerSetting {
 public:
  int temporaryCharacterCachedCount = 7;  // characters kept beside the player's group, out of battles

  static ComponentParts Parts();
};

// Which character is wanted.
struct CharacterRequest {
  int id = 0;  // of the character table
  int level = 1;
  bool isPlayerOwnedCharacter = false;  // this client's player's: everybody who asks gets the same one
  bool isPreload = false;               // only made ready for a later request
  bool isInitItem = true;               // also its items for battle
  // Another player's records, in place of those of the player who is signed in.
  std::shared_ptr<GameSlice::DisplayGameTables> characterInfoForMulti;
  std::shared_ptr<Database::game::t_companion> companion;  // the record, where the caller has it
};

// An NPC of the screens stands as high as its template says.
class NpcOutGamePosition : public Component {
 public:
  Vector3 headPosition;
  static ComponentParts Parts();
};

// Makes all characters and takes them back. It owns each of them from the first moment, in one list, and keeps them for
// reuse: those of the player's group over page changes, others until the next one.
//
//   co_await Global::CharacterManager()->GetCharacterObject(request, {this, &Panel::ShowCharacter});
//   ...
//   Global::CharacterManager()->ReleaseCharacter(character);
//
// A request hands over its character once, set up and ready for screens, or none; it may be switched off and anywhere:
// the caller places it and switches it on. A task that is stopped meanwhile costs nothing.
class CharacterManager : public GlobalManager<CharacterManagerSetting> {
 public:
  using Give = Callback<const Ref<Character>&>;

  Task GetCharacterObject(CharacterRequest request, Give action);
  // Gives none where the monster can't be made.
  Task GetMonsterObject(int id, int statID, Give action, bool isPreload = false);
  Task GetNpcObject(int npcIndex, Ref<SceneObject> slotTransform, Callback<const Ref<SceneObject>&> action);
  // Makes a character or monster in the background, for a summon that must not wait.
  void PreloadCharacter(int characterId, int characterLevel);
  Task MonsterPreLoad(int id);  // only its template

  // Takes effect at once: it is hidden and kept, or destroyed where nobody will ask for it.
  void ReleaseCharacter(const Ref<Character>& character);
  void ReleaseCharacter(const Ref<SceneObject>& object);
  void DestroyMonster(const Ref<Character>& monster);
  // At each page's exit: only the player's group stays.
  void ClearCharacters(bool destroyAllGameobject);
  bool GetGroupMember(int characterid) const;

  // For battles of many: everybody but the player and the monsters is shown in the coarsest way.
  void SetCharacterLodLow();
  // The most detail of its materials; anything but -1, which is all, also takes its shadow.
  static void SetShaderLow(const Ref<Character>& character, int maxLOD);
  static void SetLayerCullDistance(int layer, int culldistance);  // for the battle's camera; 0 for no limit
  std::size_t Count() const { return entries_.size(); }

  // Stats and equipment, also without a character, for panels.
  using Status = Tolvane::Status::StatusManager;
  static void SetPlayerStat(Status& status, int id, int level,
                            const std::shared_ptr<GameSlice::DisplayGameTables>& characterInfoForMulti);
  static void SetCompanionStat(Status& status, int id, int level, float gradeRate,
                               const std::shared_ptr<Database::game::t_companion>& record);
  static std::shared_ptr<Status> GetPlayerStatusManager(int id, int level);
  static std::shared_ptr<Status> GetPlayerStatusManager(const Database::game::t_character& player);
  static std::shared_ptr<Status> GetCompanionStatusManager(int id, int level, int evolutionGrade);
  static std::shared_ptr<Status> GetCompanionStatusManagerByRate(int id, int level, float gradeRate);
  static std::shared_ptr<Status> GetCompanionStatusManager(const std::shared_ptr<Database::game::t_companion>& record);
  static std::shared_ptr<Status> GetMonsterStatusManager(int monsterID, int statID);

  void OnAppStart(const Ref<ManagerSetting>& managerSetting) override;
  void OnAppEnd() override;
  void OnLevelEnd() override;

 private:
  enum class Kind { Character, Monster, Npc };
  struct Entry {
    Kind kind{};
    int id = 0;
    std::string resourcePath;
    bool isGroup = false;  // of the player's group
    bool isPlayerOwned = false;
    bool hasForeignRecords = false;  // set up by another player's
    bool isParked = false;
    bool isBusy = false;       // being loaded or set up by somebody
    Ref<SceneObject> object;   // none while it loads
    Ref<Character> character;  // none for NPCs
  };
  using Held = std::shared_ptr<Entry>;
  struct Busy;

  Held Find(Kind kind, int id, bool isPlayerOwned) const;
  Held FindParked(Kind kind, int id) const;
  Held Add(Kind kind, int id, std::string resourcePath, bool isPlayerOwned);
  void Forget(const Held& entry);  // with its object and bundles
  void Park(Entry& entry);
  void Unpark(Entry& entry);
  Held Holder(const Ref<SceneObject>& object) const;
  Task Load(Held entry);  // leaves it without an object where there is no such template
  Task ImplPreloadCharacter(int characterId, int characterLevel);
  bool InitMonster(const Ref<Character>& monster, int statID);
  void RemoveBundles();

  std::vector<Held> entries_;            // the oldest first
  bool isDetailLow_ = false;             // some of them show less than they can
  std::set<std::string> unusedBundles_;  // unloaded at the next clearing
};

// The place in every list that has an entry for each evolution grade. Grades count from 1; none has the first entry.
std::size_t EvolutionIndex(int evolutionGrade, std::size_t count);

// For routines: `const Ref<Character> hero = co_await GetCharacter(request, this);`
template <class Owner>
Engine::Wanted<Ref<Character>> GetCharacter(CharacterRequest request, const Owner& owner) {
  return Engine::Want<Ref<Character>>(owner, [&](auto give) {
    return Global::CharacterManager()->GetCharacterObject(std::move(request), std::move(give));
  });
}
template <class Owner>
Engine::Wanted<Ref<Character>> GetMonster(int id, int statID, const Owner& owner) {
  return Engine::Want<Ref<Character>>(
      owner, [&](auto give) { return Global::CharacterManager()->GetMonsterObject(id, statID, std::move(give)); });
}
