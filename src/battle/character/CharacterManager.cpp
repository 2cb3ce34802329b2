/*
 * Loads characters, monsters and NPC models from their templates, sets them up and keeps them in
 * one list for reuse. A request looks for a fitting entry or adds one, marks it busy, loads what
 * is missing, applies stats and records, and hands the result to a callback. Releasing parks an
 * object out of sight, while forgetting destroys it and notes its bundles, which ClearCharacters
 * unloads. Requests are coroutines, so other code runs at each wait: the busy mark guards the
 * entry, and references are tested again afterwards.
 */
#include "battle/character/CharacterManager.h"

#include "battle/actions/CharacterBattle.h"
#include "battle/animation/CharacterAnimation.h"
#include "battle/animation/CharacterRoot.h"
#include "battle/appearance/CharacterRootPart.h"
#include "battle/appearance/MaterialEffector.h"
#include "battle/buffs/BuffManager.h"
#include "battle/camera/PlayerCamera.h"
#include "battle/character/CharacterInfoHelper.h"
#include "battle/character/CharacterKinds.h"
#include "battle/control/PlayerController.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "battle/movement/CharacterMovement.h"
#include "battle/stats/ConstValues.h"
#include "battle/stats/StatusFactory.h"
#include "battle/stats/StatusManager.h"
#include "core/AssetBundleManager.h"
#include "core/DataManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/LogManager.h"
#include "core/ResourceManager.h"
#include "engine/graphics/Camera.h"
#include "engine/widgets/Box.h"
#include "player/DataExtension.h"
#include "protocol/CharacterTypes.h"
#include "protocol/Characters.h"
#include "protocol/Companions.h"
#include "protocol/Matches.h"
#include "tables/CharacterTable.h"
#include "tables/MonsterTable.h"
#include "tables/PathInfoTable.h"

#include <fmt/format.h>

// Where nobody sees them.
static constexpr Vector3 kInstantiatePosition{0, -2000, 0}, kParkingPosition{0, -10000, 0};

ComponentParts CharacterManagerSetting::Parts() {
  // The list of fields is static, so it outlives the call that returns it.
  static constexpr Member fields[] = MEMBERS(CharacterManagerSetting, temporaryCharacterCachedCount);
  return {fields};
}

ComponentParts NpcOutGamePosition::Parts() {
  static constexpr Member fields[] = MEMBERS(NpcOutGamePosition, headPosition);
  return {fields};
}

// Grades 0 and 1 both give place 0, and grade 4 in a list of three gives min(3, 2) = 2, the last.
// An empty list also gives 0, which is no valid place in it, so whoever indexes with the result
// needs a list with entries.
std::size_t EvolutionIndex(int evolutionGrade, std::size_t count) {
  // The lower bound comes before the cast: grade 0 would give -1, which turns into a huge unsigned
  // number and would end up at the last entry instead of the first.
  const auto index = static_cast<std::size_t>(std::max(0, evolutionGrade - 1));
  return count == 0 ? 0 : std::min(index, count - 1);
}

void CharacterManager::OnAppStart(const Ref<ManagerSetting>& managerSetting) {
  GlobalManager::OnAppStart(managerSetting);
  CreateRootObject("CharacterManager");
  Global::DataManager()->TablesRead.Add({this, [] { Tolvane::Status::CurrentConstValues().Init(); }});
}

// All buffs end with the level. Their ends only undo what they have changed.
void CharacterManager::OnLevelEnd() {
  // The flag is global, so it is put back right after the loop, or code that runs later would
  // still be under it.
  Global::DestroyRecycleObjectImmediately = true;
  for (const Held& entry : entries_) {
    // NPCs and entries that still load have no character.
    if (entry->character) entry->character->NewBuffManager->Update(0);
  }
  Global::DestroyRecycleObjectImmediately = false;
}

void CharacterManager::OnAppEnd() {
  entries_.clear();
  DestroyRootObject();
}

// Whoever loads or sets up a character holds this. When its task is stopped, the entry is free again, or gone where
// nothing had been made.
struct CharacterManager::Busy {
  CharacterManager& manager;
  Held entry;

  Busy(CharacterManager& owner, Held held) : manager(owner), entry(std::move(held)) { entry->isBusy = true; }
  // A copy would end the same work twice and free the entry while the other still uses it.
  Busy(const Busy&) = delete;
  ~Busy() { End(); }
  // Requests call this before their callback, so that a callback asking for the same character
  // finds the entry free. The destructor covers a task stopped earlier and does nothing after an
  // explicit call.
  void End() {
    if (!entry) return;
    entry->isBusy = false;
    // Requests waiting for this entry hold it themselves. They wake, find nothing in the list and
    // load anew.
    if (!entry->object) std::erase(manager.entries_, entry);
    entry = nullptr;
  }
};

// May return a busy entry, for which the caller has to wait. An entry with neither an object nor
// somebody at work on it is a leftover and doesn't count; Add sweeps those out.
CharacterManager::Held CharacterManager::Find(Kind kind, int id, bool isPlayerOwned) const {
  for (const Held& entry : entries_) {
    if (entry->kind == kind && entry->id == id && entry->isPlayerOwned == isPlayerOwned &&
        (entry->object || entry->isBusy)) {
      return entry;
    }
  }
  return nullptr;
}

// For requests that need an instance of their own: one in use or being set up is passed over.
// Those of the player's group are left out too, so that nobody else's looks are put on them.
CharacterManager::Held CharacterManager::FindParked(Kind kind, int id) const {
  for (const Held& entry : entries_) {
    if (entry->kind == kind && entry->id == id && entry->isParked && !entry->isGroup && !entry->isBusy &&
        entry->character) {
      return entry;
    }
  }
  return nullptr;
}

// The object must not be null: an entry that still loads has none and would match. Null as a
// result means that the object isn't in the list, and the callers then destroy it directly.
CharacterManager::Held CharacterManager::Holder(const Ref<SceneObject>& object) const {
  const auto found = std::ranges::find_if(entries_, [&](const Held& entry) { return entry->object == object; });
  return found == entries_.end() ? nullptr : *found;
}

// Battles keep everybody; screens only so many beside the player's group.
CharacterManager::Held CharacterManager::Add(Kind kind, int id, std::string resourcePath, bool isPlayerOwned) {
  // Leftovers go first, or they would count against the limit below.
  std::erase_if(entries_, [](const Held& entry) { return !entry->object && !entry->isBusy; });
  auto entry = std::make_shared<Entry>();
  entry->kind = kind;
  entry->id = id;
  entry->resourcePath = std::move(resourcePath);
  entry->isPlayerOwned = isPlayerOwned;
  // Decided once, when the entry is made. ClearCharacters asks again, since the group may have
  // changed by then.
  entry->isGroup = isPlayerOwned && kind == Kind::Character && GetGroupMember(id);
  if (!entry->isGroup && !Global::IsInGame()) {
    const auto isTemporary = [](const Held& other) { return !other->isGroup; };
    // New entries go to the end, so the first match is the oldest. Busy ones are passed over
    // because a task still works on them.
    const auto oldest =
        std::ranges::find_if(entries_, [](const Held& other) { return !other->isGroup && !other->isBusy; });
    // With a limit of 7 and seven temporary entries, the oldest idle one makes room and the new
    // one is the seventh again. Monsters and NPCs count as well. If all temporary ones are busy,
    // none goes and the list grows past the limit.
    if (std::ranges::count_if(entries_, isTemporary) >= Setting()->temporaryCharacterCachedCount &&
        oldest != entries_.end()) {
      // A copy, since Forget erases the very element that the iterator points to.
      Forget(Held(*oldest));
    }
  }
  entries_.push_back(entry);
  return entry;
}

void CharacterManager::Forget(const Held& entry) {
  using Tolvane::Resource::Common::ExtractBundleNames;
  if (entry->character) {
    entry->character->Battle->ClearHitAttachedCharacters();  // whom it carries would go with it
    // Weapons come from bundles of their own, and their paths have to be read before the object is
    // destroyed.
    for (const auto& weapon : entry->character->Part->WeaponInfos) {
      if (!weapon->weaponResourcePath.empty()) unusedBundles_.insert(ExtractBundleNames(weapon->weaponResourcePath));
    }
  }
  // Only noted here. The unloading waits for RemoveBundles, and the set keeps a bundle shared by
  // several characters from being listed twice.
  unusedBundles_.insert(ExtractBundleNames(entry->resourcePath));
  Destroy(entry->object);
  // The copy matters: the argument may refer to an element of this list, which erasing moves about
  // while it still compares.
  std::erase(entries_, Held(entry));
}

void CharacterManager::RemoveBundles() {
  for (const std::string& bundle : unusedBundles_) Global::AssetBundleManager()->UnLoadBundle(bundle);
  unusedBundles_.clear();
}

// Looks at the signed-in player's own character and at the companions chosen for the hunt. Before
// the player's data is there, nobody belongs to the group.
bool CharacterManager::GetGroupMember(int characterid) const {
  const auto& tables = Global::DataManager()->GameDataTable();
  if (!tables) return false;
  if (tables->m_t_character && tables->m_t_character->character_id == characterid) return true;
  const auto& group = tables->m_t_companion_hunt_group;
  return group && std::ranges::count(group->selected_character_ids, characterid) > 0;
}

// ---- Creation

Task CharacterManager::Load(Held entry) {
  // The leading colons pick the free function; without them the member of the same name would be
  // found.
  const Ref<SceneObject> loaded = co_await ::Load<SceneObject>(entry->resourcePath, this);
  // The entry stays without an object, and Busy::End then takes it out of the list.
  if (!loaded) co_return;
  entry->object = Instantiate(loaded, kInstantiatePosition, {});
  // An NPC is a bare model without a character; GetNpcObject places it and switches it on.
  if (entry->kind == Kind::Npc) co_return;
  SetActive(entry->object, true);  // its modules exist from now on
  entry->character = entry->object->Get<Character>();
  if (!entry->character) {
    Destroy(entry->object);
    co_return;
  }
  // Marks that no tables were applied yet: the number differs from the version of the player's
  // data, so GetCharacterObject applies them on the first request.
  entry->character->gameDataTableVersion = -1;
  entry->character->ResourcePath = entry->resourcePath;
}

namespace {

using CharacterInfoHelper::Records;

std::string ResourcePathOf(int pathId) {
  const auto path = TBL::PathInfoTable::PathInfo::Find(pathId);
  return path ? path->Path : std::string();
}

bool IsCompanion(const TBL::CharacterTable::Character& row) {
  return row.Character_division == static_cast<int>(GameSlice::eCharacterDivisionType::COMPANION);
}

// The record of the companion: that of the other player where there is one, else the player's own.
std::shared_ptr<Database::game::t_companion> FindCompanion(int id, const CharacterRequest& request) {
  if (request.companion) return request.companion;
  if (request.characterInfoForMulti) {
    for (const auto& info : request.characterInfoForMulti->m_companion_info_List) {
      if (info && info->m_t_companion && info->m_t_companion->character_id == id) return info->m_t_companion;
    }
    Global::LogManager()->AddLog(LOG_TYPE::ERROR, "Not Found Companion From Display Table(in InstanceInfo)");
  }
  const auto& tables = Global::DataManager()->GameDataTable();
  return tables ? DataExtension::Function::GetCompanionData(*tables, id) : nullptr;
}

// That of the other player, or else the player's own. Whoever is neither looks as his row says, and so does one who is
// only being made.
std::shared_ptr<Database::game::t_character> FindCharacter(const CharacterRequest& request) {
  if (request.characterInfoForMulti) {
    if (request.characterInfoForMulti->m_t_character) return request.characterInfoForMulti->m_t_character;
    Global::LogManager()->AddLog(LOG_TYPE::ERROR, "Not Found Character From Display Table");
  }
  const auto& tables = Global::DataManager()->GameDataTable();
  const auto character = tables ? tables->m_t_character : nullptr;
  // The same id is not enough: a request that isn't marked as the player's own, such as a preload,
  // gets no record even for the character the player uses.
  const bool isOwn = character && request.isPlayerOwnedCharacter && character->character_id == request.id;
  return isOwn ? character : nullptr;
}

// Fills in either the companion or the character, by the division in the row. A companion without
// a record in the request falls back to the player's own even when it isn't marked as owned, so a
// preload already picks the template of the player's grade.
Records FindRecords(const TBL::CharacterTable::Character& row, const CharacterRequest& request) {
  Records records;
  records.characterInfoForMulti = request.characterInfoForMulti;
  records.isPlayerOwnedCharacter = request.isPlayerOwnedCharacter;
  records.describeInstance = request.isPlayerOwnedCharacter || request.characterInfoForMulti || request.companion;
  if (IsCompanion(row)) {
    records.companion = FindCompanion(row.character_id, request);
  } else {
    records.character = FindCharacter(request);
  }
  return records;
}

// 0 stands for no record, and EvolutionIndex turns it into the first entry.
int GradeOf(const Records& records) { return records.companion ? records.companion->evolution_grade : 0; }

std::string ResourcePathOf(const TBL::CharacterTable::Character& row, const Records& records) {
  if (!IsCompanion(row)) return ResourcePathOf(row.Resource_Path_ID);
  // One path for each evolution grade: grade 3 takes the entry at place 2, and a grade beyond the
  // list takes the last. The list must not be empty.
  const auto& paths = row.Evolution_Resource_Path_ID;
  return ResourcePathOf(paths[EvolutionIndex(GradeOf(records), paths.size())]);
}

// The rate of a companion is chosen by the same grade as its template, so looks and strength go
// together. Other characters have no rate.
void SetStats(Character& character, const TBL::CharacterTable::Character& row, const Records& records, int level) {
  if (IsCompanion(row)) {
    const auto& rates = row.Evolution_StatsRate;
    const float rate = rates[EvolutionIndex(GradeOf(records), rates.size())];
    CharacterManager::SetCompanionStat(*character.StatusManager, row.character_id, level, rate, records.companion);
  } else {
    CharacterManager::SetPlayerStat(*character.StatusManager, row.character_id, level, records.characterInfoForMulti);
  }
}

// The player's own character bears the player's name.
void SetPlayerName(Character& character, const Records& records) {
  const auto& tables = Global::DataManager()->GameDataTable();
  // Compares the id that BeginSetup has written, so the name must be set after it.
  if (records.isPlayerOwnedCharacter && !records.companion && tables && tables->m_t_character &&
      tables->m_t_character->character_id == character.characterTableIDX) {
    character.displayName = Plain(tables->nick_name);
  }
}

// Ready to become somebody; it counts as released until it is complete.
void BeginSetup(Character& character, const TBL::CharacterTable::Character& row) {
  character.IsReleasedCharacter = true;
  character.Part->SetEnabled(true);
  character.Part->ResetTrailMufflers();
  // SetPlayerName and later users identify the character by this id, so it is written before the
  // records are applied.
  character.characterTableIDX = row.character_id;
  character.characterDivision = static_cast<GameSlice::eCharacterDivisionType>(row.Character_division);
  character.Movement->EnableCharacterController(false);
  character.InitAnimatorControllerPath(row);
}

// What the tables and the records say of it. The character may be gone afterwards.
Task ApplyRecords(Ref<Character> character, CharacterInfoHelper::CharacterRow row, Records records, int level,
                  bool isInitItem) {
  // Read before the first wait. If the data goes from version 12 to 13 during the loading, the
  // character is stamped 12, and the next request sees the difference and applies it again.
  const int version = Global::DataManager()->GameDataTableVersion;
  // Stays at -1 until the end, so a task stopped halfway leaves a character that the next request
  // sets up from the start.
  character->gameDataTableVersion = -1;
  co_await CharacterInfoHelper::SetCharacterInfo(character, row, records, 0);
  // The character can be destroyed during a wait, for example by ClearCharacters, so it is tested
  // after each one.
  if (!character) co_return;
  if (character->Animation->CharacterRoot) {
    character->Animation->CharacterRoot->SetAnimatorController(Global::IsInGame());
  }
  co_await CharacterInfoHelper::SetCharacterInstanceInfo(character, row, records, level, 0, isInitItem);
  if (!character) co_return;
  character->gameDataTableVersion = version;
  SetPlayerName(*character, records);
}

}  // namespace

// Whatever way this ends, the callback is called once, with null on failure, unless the task is
// stopped before. The steps are: find the records, then the path they lead to, then an entry, then
// load and set up.
Task CharacterManager::GetCharacterObject(CharacterRequest request, Give action) {
  const auto row = TBL::CharacterTable::Character::Find(request.id);
  if (!row) {
    const std::string text = fmt::format("Not Found Character_id From  CharacterList _ {}", request.id);
    Global::LogManager()->AddLog(LOG_TYPE::ERROR, text);
    action(nullptr);
    co_return;
  }
  const LogManager::LocalElaspsedProfile profile("CharacterManager.OnGetCharacterObject",
                                                 fmt::format("Character ID {}", request.id));
  // The records come before the search, because the grade of a companion decides which template is
  // the right one.
  const Records records = FindRecords(*row, request);
  const std::string path = ResourcePathOf(*row, records);

  // The same character for everybody who asks for one of the player's; whoever comes second waits for the first.
  Held entry;
  if (request.isPlayerOwnedCharacter) {
    // A loop, since another waiter may have taken the entry first when this one wakes. If the
    // first load failed, the entry is gone, Find returns null and this request loads by itself.
    while ((entry = Find(Kind::Character, request.id, true)) && entry->isBusy) {
      co_await Until([entry] { return !entry->isBusy; });
    }
    // A companion that went up a grade may have another template, so the old object can't be kept.
    if (entry && entry->resourcePath != path) {  // it has evolved since
      Forget(entry);
      entry = nullptr;
    }
  } else if (!request.isPreload) {
    // A preload skips this search and makes a further instance, even when one is already parked.
    entry = FindParked(Kind::Character, request.id);
  }
  if (!entry) entry = Add(Kind::Character, request.id, path, request.isPlayerOwnedCharacter);
  // Nothing may wait between the search and this line, or two requests could take the same entry.
  Busy busy(*this, entry);
  if (!entry->object) co_await Load(entry);
  const Ref<Character> character = entry->character;
  if (!character) {
    // Takes the failed entry out before the callback, which may ask again at once.
    busy.End();
    action(nullptr);
    co_return;
  }

  // Set on every request, even when the records are still current, because the level may be
  // another one.
  SetStats(*character, *row, records, request.level);
  // From here on FindParked no longer offers this entry to others.
  Unpark(*entry);
  BeginSetup(*character, *row);

  // Tables and records are applied anew only when the player's state has changed since.
  const bool isForeign = request.characterInfoForMulti || request.companion;
  // A new character has version -1 and therefore counts as changed.
  const bool hasChanged = character->gameDataTableVersion != Global::DataManager()->GameDataTableVersion;
  // Other players' records have no part in the version, so they are applied each time. The mark
  // they leave makes the next ordinary request apply its own records once, even at an equal
  // version; the one after that can skip it.
  if (hasChanged || isForeign || entry->hasForeignRecords) {
    // Written before the wait, so the mark is right even if the task is stopped during it.
    entry->hasForeignRecords = isForeign;
    co_await ApplyRecords(character, row, records, request.level, request.isInitItem);
  }
  // The entry was busy, but ClearCharacters forgets busy entries too once they have an object.
  if (!character) {
    Global::LogManager()->AddLog(LOG_TYPE::WARNING, "CharacterManager.OnGetCharacterObject() -> (character == null)");
    action(nullptr);
    co_return;
  }

  Unpark(*entry);  // somebody else may have given it back meanwhile
  // These steps also undo what Park does to the character, which may have happened during the
  // wait.
  character->InitializeForOutgame();
  character->Animation->SetLookAtPauseState(false);
  character->IsCheckingGroundBound = false;
  // Comes last, since the flag tells others that the character is complete.
  character->IsReleasedCharacter = false;
  busy.End();
  action(character);
}

// The monster's stats, and out of its rest. False where it has none.
bool CharacterManager::InitMonster(const Ref<Character>& monster, int statID) {
  // The result is the monster's level, or a negative number when there are no stats for this id.
  // In that case the monster is left marked as released.
  const int level =
      Tolvane::Status::StatusFactory::SetMonsterStat(*monster->StatusManager, monster->characterTableIDX, statID);
  if (level < 0) return false;
  monster->Level = level;
  monster->InitializeForOutgame();
  monster->Animation->SetLookAtPauseState(false);
  monster->IsCheckingGroundBound = false;
  monster->IsReleasedCharacter = false;
  return true;
}

Task CharacterManager::GetMonsterObject(int id, int statID, Give action, bool isPreload) {
  const auto row = TBL::MonsterTable::Monster::Find(id);
  if (!row) {
    Global::LogManager()->AddLog(LOG_TYPE::ERROR, fmt::format("Not Found Monster From  MonsterTbl _ {}", id));
    action(nullptr);
    co_return;
  }
  const LogManager::LocalElaspsedProfile profile("CharacterManager.OnGetMonsterObject",
                                                 fmt::format("Monster ID {}", id));
  // Monsters are not shared: a request gets a parked one or a new one, and a preload gets a new
  // one.
  Held entry = isPreload ? nullptr : FindParked(Kind::Monster, id);
  const bool isNew = !entry;
  if (isNew) entry = Add(Kind::Monster, id, ResourcePathOf(row->Resource_Path_ID), false);
  Busy busy(*this, entry);
  // The table's information is applied once, when the monster is made. Unlike characters, monsters
  // don't depend on the player's records and need no version.
  if (isNew) {
    co_await Load(entry);
    if (entry->character) {
      entry->character->IsReleasedCharacter = true;
      entry->object->SetPosition(kParkingPosition);
      co_await CharacterInfoHelper::SetMonsterInfo(entry->character, row, -1);
    }
  }
  // Read after the waits, as the monster may be missing or destroyed by now.
  const Ref<Character> monster = entry->character;
  if (monster) {
    Unpark(*entry);
    // Parking switched a reused one off. Other than GetCharacterObject, this hands over a monster
    // that is switched on.
    SetActive(entry->object, true);
    // Without stats it is destroyed together with its entry, which is why the reference is tested
    // again below.
    if (!InitMonster(monster, statID)) Forget(entry);
  }
  // The class comes from the component in the template, so it is asked before the cast.
  if (monster && monster->IsMonster()) {
    static_cast<MonsterCharacter&>(*monster).monsterType = static_cast<MonsterType>(row->MonsterType);
  }
  busy.End();
  action(monster);
}

Task CharacterManager::GetNpcObject(int npcIndex, Ref<SceneObject> slotTransform,
                                    Callback<const Ref<SceneObject>&> action) {
  Held entry;
  // There is one model for each index. A second request waits for the first and then moves the
  // same model to its own slot.
  while ((entry = Find(Kind::Npc, npcIndex, false)) && entry->isBusy) {
    co_await Until([entry] { return !entry->isBusy; });
  }
  // The 0 in the name is plain text and not padding: index 3 gives npc_03, and index 12 would give
  // npc_012.
  if (!entry) entry = Add(Kind::Npc, npcIndex, fmt::format("Character/NPC/npc_0{0}/npc_0{0}", npcIndex), false);
  Busy busy(*this, entry);
  if (!entry->object) co_await Load(entry);
  if (const Ref<SceneObject> model = entry->object) {
    const Ref<NpcOutGamePosition> position = model->Get<NpcOutGamePosition>();
    // The parent comes first, because the position, scale and rotation below are relative to it.
    model->SetParent(slotTransform);
    // Without the component the model stands at the height of the slot itself.
    model->SetLocalPosition({0, position ? position->headPosition.y : 0, 0});
    model->SetLocalScale({1, 1, 1});
    model->SetLocalRotation({});
    SetActive(model, true);
  }
  busy.End();
  action(entry->object);
}

void CharacterManager::PreloadCharacter(int characterId, int characterLevel) {
  // Runs as a global coroutine, so the caller neither waits for it nor has to keep it.
  Global::StartCoroutine(ImplPreloadCharacter(characterId, characterLevel));
}

Task CharacterManager::ImplPreloadCharacter(int characterId, int characterLevel) {
  // Shared with the callback, which therefore has a valid place to write to whenever it is called.
  const auto made = std::make_shared<Ref<Character>>();
  const Give keep{this, [made](const Ref<Character>& character) { *made = character; }};
  // The character table is asked first, so an id found in both tables is taken as a character. An
  // id in neither leaves nothing made.
  if (TBL::CharacterTable::Character::Find(characterId)) {
    CharacterRequest request;
    request.id = characterId;
    request.level = characterLevel;
    request.isPreload = true;
    co_await GetCharacterObject(request, keep);
  } else if (const auto monster = TBL::MonsterTable::Monster::Find(characterId)) {
    co_await GetMonsterObject(characterId, monster->Summon_Stat_ID, keep, true);
  }
  if (!*made) co_return;
  (*made)->InitializeForIngame();
  // Parks it, and FindParked then gives it to a later request for this id that isn't the player's
  // own.
  ReleaseCharacter(*made);
}

// Makes no entry and no object. An unknown id is passed over silently.
Task CharacterManager::MonsterPreLoad(int id) {
  const auto row = TBL::MonsterTable::Monster::Find(id);
  if (!row) co_return;
  co_await Global::ResourceManager()->LoadAssetAsync<SceneObject>(ResourcePathOf(row->Resource_Path_ID), {}, false);
}

// ---- Detail

static void SetAlwaysCoarse(const Ref<Character>& character, bool isCoarse) {
  for (const Ref<Renderer>& renderer : character->Host()->GetAllBelow<Renderer>(Visit::All)) {
    renderer->isAlwaysCoarse = isCoarse;
  }
}

void CharacterManager::SetCharacterLodLow() {
  // Set even when there is no battle. Park reads it to decide whether the detail has to be
  // restored.
  isDetailLow_ = true;
  const IngameManager* battle = Level::IngameManager();
  if (!battle) return;
  for (const Ref<Character>& character : battle->AllCharacters()) {
    if (character && character != battle->PlayerCharacter && !character->IsMonster()) SetAlwaysCoarse(character, true);
  }
}

void CharacterManager::SetShaderLow(const Ref<Character>& character, int maxLOD) {
  // Reaches only renderers that have an effector; others keep their detail and shadows.
  for (const Ref<MaterialEffector>& effector : character->Host()->GetAllBelow<MaterialEffector>(Visit::All)) {
    const Ref<Renderer> renderer = effector->GetRenderer();
    if (!renderer) continue;
    renderer->maximumDetail = maxLOD;
    renderer->castsShadows = maxLOD == -1;
  }
}

void CharacterManager::SetLayerCullDistance(int layer, int culldistance) {
  const IngameManager* battle = Level::IngameManager();
  const Ref<Camera> camera =
      battle && battle->PlayerCamera ? battle->PlayerCamera->Host()->GetBelow<Camera>() : nullptr;
  // Layers are numbered 0 to 31, and the check must come before the cast, which would turn -1 into
  // a huge place.
  if (!camera || layer < 0 || layer >= 32) return;
  // Resets the other layers, so one limit holds at a time: after a call for layer 8 and one for
  // layer 9, only 9 has it.
  camera->layerCullDistances = {};
  camera->layerCullDistances[static_cast<std::size_t>(layer)] = static_cast<float>(culldistance);
}

// ---- Release

void CharacterManager::Park(Entry& entry) {
  if (const Ref<Character> character = entry.character) {
    character->IsReleasedCharacter = true;
    character->Animation->SetLookAtPauseState(true);
    character->Part->ResetTrailMufflers();
    character->Movement->EnableCharacterController(false);
    // The next user may not be the one who steers it, so the controller goes and has to be added
    // anew.
    Destroy(Ref<Component>(character->Host()->Get<PlayerController>()));
    character->DestroyUI();
    character->InitializeForOutgame();
    // With -1 the materials get their full detail and their shadows back.
    if (isDetailLow_ || Global::GameManager()->Setting()->_initShaderLOD) SetShaderLow(character, -1);
    if (isDetailLow_) SetAlwaysCoarse(character, false);  // the next screen shows it from near
  }
  entry.isParked = true;
  // The parent comes before the rotation and scale, which are relative to it.
  entry.object->SetParent(RootObject());
  entry.object->SetPosition(kParkingPosition);
  entry.object->SetLocalRotation({});
  entry.object->SetLocalScale({1, 1, 1});
  SetActive(entry.object, false);
}

void CharacterManager::Unpark(Entry& entry) {
  // Matters for the player's characters, which several callers share: one already in use must not
  // be torn from the parent its user gave it. An unparked object stays switched off and at the
  // parking place until the caller moves it.
  if (!entry.isParked) return;
  entry.isParked = false;
  entry.object->SetParent({});
}

void CharacterManager::ReleaseCharacter(const Ref<Character>& character) {
  if (character) ReleaseCharacter(character->Host());
}

void CharacterManager::ReleaseCharacter(const Ref<SceneObject>& object) {
  if (!object) return;
  const Held entry = Holder(object);
  if (!entry) {
    // Not from this list, so nobody could ask for it again.
    Destroy(object);
  } else if (!entry->isParked) {
    Park(*entry);
  }
}

// For monsters that won't be needed again: the entry goes instead of being parked, and its bundles
// are unloaded at the next clearing.
void CharacterManager::DestroyMonster(const Ref<Character>& monster) {
  if (!monster) return;
  if (const Held entry = Holder(monster->Host())) {
    Forget(entry);
  } else {
    Destroy(monster->Host());
  }
}

void CharacterManager::ClearCharacters(bool destroyAllGameobject) {
  // Goes through a copy, because Forget erases from the list itself.
  for (const Held& entry : std::vector(entries_)) {
    if (!entry->object) continue;  // it still loads, for somebody who comes after this
    // Needs both the mark from when the entry was made and membership now, so a companion who has
    // since left the group is destroyed.
    const bool stays = entry->isGroup && !destroyAllGameobject && GetGroupMember(entry->id);
    if (!stays) {
      Forget(entry);
    } else if (!entry->isParked) {
      Park(*entry);
    }
  }
  // After the loop, so that the bundles of those just forgotten go in the same clearing.
  RemoveBundles();
}
